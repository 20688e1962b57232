/*
 * Gives a test a 1920 by 1080 world whose time passes just when the test calls for it. Each tick
 * hands the same windows, pointer and settings to the world, so a test changes those fields and
 * then ticks. Presses and releases go in as input events between ticks. A small stopwatch beside
 * it finds figures that walk on the spot.
 */
#pragma once

#include "world/input/events.h"
#include "world/input/pointer.h"
#include "world/world.h"

#include <algorithm>
#include <utility>

// A desktop with a hand on the mouse. Nobody lives there until a test lets them in.
struct TestDesk {
    Settings settings = quiet();
    World world{1920, 1080, settings};
    std::vector<WindowRect> windows;
    Vec2 pointer{-500, -500};

    explicit TestDesk(std::vector<WindowRect> open = {}) : windows(std::move(open)) {
        // The ticks come before the snow, since `at` below needs the pile of each window to exist.
        tick(2);
        for (const WindowRect& window : windows) lay_snow(world.window_piles.at(window.handle), 12);
        lay_snow(world.ground_pile, 12);
    }

    static Settings quiet() {
        Settings settings;
        settings.fox_on = settings.cute_pet_on = settings.yeti_on = false;
        settings.amount = 0;
        return settings;
    }

    static void lay_snow(Pile& pile, float depth) { std::fill(pile.heights.begin(), pile.heights.end(), depth); }

    void tick(int count = 1) {
        for (int i = 0; i < count; ++i) world.update(0.02f, windows, false, 0, pointer.x, pointer.y, settings);
    }

    void move(Vec2 to, int ticks = 10) {
        const Vec2 step = (to - pointer) * (1 / static_cast<float>(ticks));
        for (int i = 1; i < ticks; ++i) {
            pointer = pointer + step;
            tick();
        }
        // Set outright, so that rounding in the steps doesn't add up. With 10 ticks there are nine
        // steps and this one; with 1 tick it jumps.
        pointer = to;
        tick();
    }

    bool press(Vec2 at) {
        pointer = at;
        InputEvent event{.kind = InputKind::LeftClick};
        event.x = at.x;
        event.y = at.y;
        return apply_input_events(world, {event}, settings, false).click_handled;
    }

    // A press, a way and a release.
    void drag(Vec2 from, Vec2 to, int ticks = 10) {
        press(from);
        move(to, ticks);
        release();
    }

    void release() { apply_input_events(world, {InputEvent{.kind = InputKind::Release}}, settings, false); }
};

// How long somebody has walked without getting anywhere, s.
struct OnTheSpot {
    Span place;
    float seconds = 0;

    void watch(float x, bool walks, float dt) {
        place = {std::min(place.x0, x), std::max(place.x1, x)};
        // Swinging between 100 and 106 counts as no progress; reaching 109 makes the range 9 and
        // starts it afresh from there.
        const bool gets_on = !walks || place.x1 - place.x0 > 8;
        if (gets_on) place = {x, x};
        seconds = gets_on ? 0 : seconds + dt;
    }
};
