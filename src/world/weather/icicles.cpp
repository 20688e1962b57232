/*
 * Grows rows of icicles under windows, lets long ones drip, and moves what has come loose until it
 * lands. grow_icicle_row fills a window's row in IcicleField; sync_icicle_windows ages the rows
 * and records where the windows are. Shaking, knocking and removing a window turn hanging icicles
 * into FallingIcicle entries, and update_falling_icicles moves these and the drips and turns them
 * into particles where they strike. knock_icicles is given no window position, so it relies on the
 * one last recorded by a sync or a shake.
 */
#include "world/weather/icicles.h"

#include "base/num.h"
#include "base/random.h"
#include "world/queries.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr size_t most_drips = 80;
constexpr float dripping_length = 16.5f;  // px, only longer ones drip
constexpr float growth = 1.8f;            // px/s
constexpr float landing_depth = 16.0f;    // px below a window's top that still count as on it

bool runs(float dt) {
    return dt > 0.0f && std::isfinite(dt);
}

// A position that is not finite is dropped, so the last good one stays in use.
void note_position(IcicleField& field, WindowHandle window, float left, float bottom) {
    if (std::isfinite(left) && std::isfinite(bottom)) field.positions[window] = {left, bottom};
}

Icicle new_icicle(float x) {
    Icicle icicle;
    icicle.x = x;
    // The power makes short ones common: a draw of 0.5 gives 24 * 0.22 + 4, about 9 px, and not
    // the 16 halfway.
    icicle.max_length = clamp_to(24.0f * std::pow(rng_unit(), 2.2f) + 4.0f, 4.0f, 28.0f);
    const float over = icicle.max_length - 4.0f;
    icicle.width = clamp_to(2.6f + 0.19f * over + rng_between(-0.35f, 0.75f), 2.8f, 7.6f);
    // It starts with part of its growth still to come: with a max_length of 24, between 11 and 21
    // px.
    icicle.length = std::min(icicle.max_length, std::max(4.0f, 4.0f + over * rng_between(0.35f, 0.85f)));
    icicle.drip_timer = rng_between(2.5f, 9.5f);
    return icicle;
}

// What has broken off leaves its place to a new one, which takes its time like those under a part that was added.
void grow_anew(Icicle& icicle) {
    icicle = new_icicle(icicle.x);
    icicle.length = 0.0f;
    icicle.rest = rng_between(20, 90);
}

// Grows, and now and then lets a drop go; true when it has.
bool drips(Icicle& icicle, float dt) {
    if (icicle.rest > 0.0f) {
        icicle.rest -= dt;
        return false;
    }
    if (icicle.length < icicle.max_length) icicle.length = std::min(icicle.length + growth * dt, icicle.max_length);
    // An icicle must first outgrow 16.5 px, then wait out the timer, then fill the phase, which
    // takes about 2.2 s at 0.45 a second.
    if (!(icicle.length > dripping_length)) return false;
    if (icicle.drip_timer > 0.0f) {
        icicle.drip_timer -= dt;
        return false;
    }
    icicle.drip_phase += 0.45f * dt;
    if (icicle.drip_phase < 1.0f) return false;
    icicle.drip_phase = 0.0f;
    icicle.drip_timer = rng_between(3.5f, 10.5f);
    return true;
}

FallingIcicle broken_off(const Icicle& icicle, WindowHandle window, Vec2 corner, Vec2 speed, float spin) {
    FallingIcicle falling;
    falling.window = window;
    falling.x = corner.x + icicle.x;
    falling.y = corner.y;
    falling.vx = speed.x;
    falling.vy = speed.y;
    falling.length = icicle.length;
    falling.width = icicle.width;
    falling.spin = spin;
    return falling;
}

// What ice and water can fall on.
struct Surfaces {
    const std::vector<WindowRect>& windows;
    const std::vector<MonitorStrip>& strips;
    float floor_y;

    // The surface that something at x has reached on its way from `y0` down to `y1`.
    std::optional<float> reached(WindowHandle from, float x, float y0, float y1) const {
        for (const WindowRect& window : windows) {
            if (window.handle == from || x < window.left || x > window.right) continue;
            // Start and end of the step are both compared, so a long step cannot jump over the
            // edge: one from 590 to 640 meets a top at 600. Something that starts more than 16 px
            // below the top has passed it and goes on.
            if (y0 <= window.top + landing_depth && y1 >= window.top) return window.top;
        }
        if (const auto strip = landing_strip(strips, x, y0); strip && y1 >= strips[*strip].ground) {
            return strips[*strip].ground;
        }
        if (y1 >= floor_y) return floor_y;
        return std::nullopt;
    }
};

// Fills the gap with the last element, so the order changes. The loops that call it run from the
// back, where the element moved in has already been dealt with.
template <typename T>
void remove_at(std::vector<T>& list, size_t i) {
    list[i] = list.back();
    list.pop_back();
}

}  // namespace

void clear_icicles(IcicleField& field) {
    field.falling.clear();
    field.drips.clear();
    field.rows.clear();
    field.positions.clear();
}

void grow_icicle_row(IcicleField& field, WindowHandle window, float width) {
    // A group ends with a step of up to 11 px and one of up to 82 follows, so a free stretch of 93
    // px can be mere chance and calls for no new icicles.
    constexpr float widest_gap = 93.0f;  // between two groups
    if (!(width >= 100.0f)) return;
    const auto [entry, is_new] = field.rows.try_emplace(window);
    std::vector<Icicle>& row = entry->second;
    // The cap also bounds the loop below for an infinite width.
    const float end = std::min(width, 16384.0f) - 16.0f;
    float last = 0.0f;
    // Searched for, since remove_at may have left the row out of order.
    for (const Icicle& icicle : row) last = std::max(last, icicle.x);
    if (!is_new && end - last <= widest_gap) return;
    float x = last + (row.empty() ? rng_between(16, 42) : rng_between(24, 82));
    while (x < end) {
        const float u = rng_unit();
        const int count = u < 0.25f ? 1 : u < 0.7f ? 3 : 4;
        for (int i = 0; i < count && x < end; ++i) {
            row.push_back(new_icicle(x));
            if (!is_new) grow_anew(row.back());
            x += rng_between(4.5f, 11);
        }
        x += rng_between(24, 82);
    }
}

void sync_icicle_windows(IcicleField& field, float dt, const std::vector<IcicleWindow>& windows) {
    for (const IcicleWindow& window : windows) note_position(field, window.window, window.left, window.bottom);
    if (!runs(dt)) return;
    const float step = std::min(dt, 0.25f);
    for (auto& [handle, row] : field.rows) {
        for (Icicle& icicle : row) {
            // drips comes first so that growth and timers run on even with 80 drips in the field;
            // a drop that falls due then is lost, as its timer has started again.
            if (!drips(icicle, step) || field.drips.size() >= most_drips) continue;
            const auto window = std::ranges::find(windows, handle, &IcicleWindow::window);
            // A row whose window is not in the list goes on growing but lets no drop into the
            // field.
            if (window == windows.end()) continue;
            IcicleDrip drip;
            drip.window = handle;
            drip.x = window->left + icicle.x;
            drip.y = window->bottom + icicle.length + 7.0f;
            drip.radius = rng_between(1.9f, 2.8f);
            field.drips.push_back(drip);
        }
    }
}

void shake_icicles(IcicleField& field, WindowHandle window, float left, float bottom, float vx, float vy, float width) {
    note_position(field, window, left, bottom);
    const auto found = field.rows.find(window);
    if (found == field.rows.end()) return;
    std::vector<Icicle>& row = found->second;
    const Vec2 kick{clamp_to(0.35f * vx, -300.0f, 300.0f), clamp_to(0.2f * vy, -100.0f, 150.0f)};
    for (size_t i = row.size(); i-- > 0;) {
        const bool in_the_air = row[i].x > width;  // the window has become narrower
        if (!in_the_air && !(row[i].length > 5.0f)) continue;
        // About 65 in 100 of those left here break off, but within 10 px of the right edge, or
        // beyond it, all do.
        if (rng_unit() >= 0.65f && !(row[i].x > width - 10.0f)) continue;
        const Vec2 speed = kick + Vec2{rng_between(-25, 25), rng_between(10, 40)};
        field.falling.push_back(broken_off(row[i], window, {left, bottom}, speed, rng_between(-4, 4)));
        // Nothing is left above it to hang from, so it gets no successor.
        if (in_the_air)
            remove_at(row, i);
        else
            grow_anew(row[i]);
    }
}

std::vector<Vec2> knock_icicles(IcicleField& field, float x, float y, float radius,
                                const std::vector<MonitorStrip>& strips) {
    std::vector<Vec2> hits;
    if (!std::isfinite(x) || !std::isfinite(y) || !(radius > 0.0f) || !std::isfinite(radius)) return hits;
    for (auto& [window, row] : field.rows) {
        const auto position = field.positions.find(window);
        const Vec2 corner = position == field.positions.end() ? Vec2{} : position->second;
        for (size_t i = row.size(); i-- > 0;) {
            Icicle& icicle = row[i];
            if (!(icicle.length > 3.0f)) continue;
            const float dx = corner.x + icicle.x - x;
            if (behind_taskbar(strips, corner.x + icicle.x, corner.y)) continue;
            // The icicle counts as an upright line, and y is drawn to its nearest point: with the
            // root at 100 and a length of 20, a hit at 105 has a dy of 0 and one at 130 has -10.
            const float dy = clamp_to(y, corner.y, corner.y + icicle.length) - y;
            const float reach = icicle.width / 2.0f + radius;
            if (!(dx * dx + dy * dy <= reach * reach)) continue;
            // It flies away from the hit; struck within half a pixel of its middle, it takes a
            // random side.
            const float direction = std::fabs(dx) > 0.5f ? std::copysign(1.0f, dx) : rng_unit() < 0.5f ? -1.0f : 1.0f;
            const Vec2 speed{direction * rng_between(24, 82), rng_between(12, 44)};
            // The falling copy and the hit point need the present length, so both come before
            // grow_anew sets it to 0.
            field.falling.push_back(broken_off(icicle, window, corner, speed, rng_between(-5.5f, 5.5f)));
            hits.push_back({corner.x + icicle.x, corner.y + icicle.length / 2.0f});
            grow_anew(icicle);
        }
    }
    return hits;
}

void update_falling_icicles(IcicleField& field, float dt, float floor_y, std::vector<Particle>& particles,
                            const std::vector<WindowRect>& windows, const std::vector<MonitorStrip>& strips) {
    if (!runs(dt)) return;
    const float step = std::min(dt, 0.1f);
    const Surfaces surfaces{windows, strips, floor_y};

    for (size_t i = field.falling.size(); i-- > 0;) {
        FallingIcicle& icicle = field.falling[i];
        if (behind_taskbar(strips, icicle.x, icicle.y)) {
            remove_at(field.falling, i);
            continue;
        }
        const float tip = icicle.y + icicle.length;
        icicle.vy += 920.0f * step;
        icicle.x += icicle.vx * step;
        icicle.y += icicle.vy * step;
        icicle.angle += icicle.spin * step;
        const auto surface = surfaces.reached(icicle.window, icicle.x, tip, icicle.y + icicle.length);
        if (!surface) continue;
        // With particles at their limit the icicle still goes, just without chips.
        if (particles.size() < most_particles) {
            const std::vector<Particle> chips = spawn_chip_burst(icicle.x, *surface - 2.0f, icicle.vx, 6);
            particles.insert(particles.end(), chips.begin(), chips.end());
        }
        remove_at(field.falling, i);
    }

    for (size_t i = field.drips.size(); i-- > 0;) {
        IcicleDrip& drip = field.drips[i];
        if (behind_taskbar(strips, drip.x, drip.y)) {
            remove_at(field.drips, i);
            continue;
        }
        const float before = drip.y;
        drip.vy += 625.6f * step;
        drip.y += drip.vy * step;
        // The streak lengthens with speed and is full at 500 px/s: 6 + 0.032 * 500 = 22.
        drip.streak = clamp_to(6.0f + 0.032f * drip.vy, 6.0f, 22.0f);
        const auto surface = surfaces.reached(drip.window, drip.x, before, drip.y);
        if (!surface) continue;
        for (int streak = 0; streak < 3; ++streak) {
            const float x = drip.x + rng_between(-2, 2);
            const float vx = rng_between(-42, 42);
            particles.push_back(spawn_streak(x, *surface - 1.0f, vx, -rng_between(28, 74)));
        }
        remove_at(field.drips, i);
    }
}

void remove_window_icicles(IcicleField& field, WindowHandle window, float left, float bottom) {
    field.positions.erase(window);
    // The whole row leaves the map here, so it cannot fall twice; icicles of up to 4 px vanish
    // without a fall.
    const auto row = field.rows.extract(window);
    if (!row) return;
    for (const Icicle& icicle : row.mapped()) {
        if (!(icicle.length > 4.0f)) continue;
        const Vec2 speed{rng_between(-20, 20), rng_between(10, 40)};
        field.falling.push_back(broken_off(icicle, window, {left, bottom}, speed, rng_between(-3, 3)));
    }
}
