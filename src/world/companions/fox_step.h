#pragma once

#include "base/random.h"
#include "world/companions/behaviour.h"
#include "world/companions/fox.h"

#include <algorithm>

// One update of the fox, in unit px from the left edge of its monitor.
struct FoxStep {
    Fox& fox;
    float dt;
    float width;  // of the monitor
    const Pile& ground;
    const std::unordered_map<WindowHandle, Pile>& window_piles;
    std::span<const SurfaceSpan> windows;
    std::optional<Vec2> pointer;
    std::vector<Snowball>& balls;
    std::vector<Particle>& particles;
    std::optional<FoxPrey> prey;

    float surface = 0;  // snow or window top under it
    Span range{};       // where it may walk
    std::optional<uint32_t> knocked{};

    struct Range {
        float low = 0;
        float high = 0;

        float draw() const { return low + (high - low) * rng_unit(); }
    };

    void live();

    // The laser dot goes before everything else.
    bool sees_red_dot() const;
    void follow_red_dot();

    // Walks the way that it faces; at the end of its range it turns round.
    void advance(float speed, float leg_rate);
    void wander();

    // Feet on the snow, unless it is hopping.
    void settle();

    // On windows and in the air.
    void ride_window();
    bool take_to_window();  // true when it climbs or leaps now
    bool jump_off();        // at the end of a window top; true when it does
    void fly();
    void climb();
    void pull_up();
    void slide_off();
    void lose_hold();

    // Play with snowballs.
    void look_for_prey();
    bool stalk();  // true while it has a ball to stalk
    void bat_ball_in_air();
    bool land_among_balls();  // true when it rests after a catch leap
    void balance_ball();
    bool is_busy_with_ball() const;

    void enter(FoxState state, float seconds) const {
        fox.state = state;
        fox.state_time = seconds;
        fox.state_clock = 0;
    }

    void face(float direction) const {
        fox.facing = direction < 0 ? -1.0f : 1.0f;
        fox.turn = 0;
    }

    float snow_at(float x) const { return ground.height_at(x).value_or(ground.top_y); }
    float snow_on(const SurfaceSpan& window) const;  // its surface under the fox

    // Goes to a target at a rate per second.
    void ease(float& value, float target, float rate) const { value += (target - value) * std::min(rate * dt, 1.0f); }

    // Snow flies from around `place`, each clump at its own speed.
    struct Spray {
        Vec2 place;
        Vec2 spread{};  // to each side
        Range vx;
        Range rise;  // upward speed
    };
    void kick_snow(int count, const Spray& spray) const;
};

// Climbing, flying or falling: it can't be called or led away.
bool on_windows_or_in_air(FoxState state);

// Squashed by a landing, s.
inline constexpr float fox_landing_time = 0.28f;
