/*
 * Moves a prop on by one frame: `Prop::update` ages the thing inside it, fades it, lets it slide,
 * fall or sail off, and keeps it between the margins. What differs between kinds comes from
 * `traits()` and from the members a thing has. y grows downwards, so a negative `vy` means up, and
 * the floor lies a kind's `height` above `ground_y`. Apart from that, `move_places` hands on the
 * stored coordinates for shifting and scaling.
 */
#include "world/scenes/prop.h"

#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <cmath>

// How the things on a stage move, age and fade.

namespace {

// Which kinds take part is decided at compile time by the members they have: a new kind with an
// `age` or a `run(float)` joins in without a change here.
void grow_older(Prop& prop, float dt) {
    std::visit(
        [dt](auto& thing) {
            if constexpr (requires { thing.age; }) thing.age += dt;
            if constexpr (requires { thing.run(dt); }) thing.run(dt);
        },
        prop.thing);
}

void fade(Prop& prop, const PropTraits& traits, float dt) {
    constexpr float life_of_a_sparkle = 0.28f;
    // A sparkle starts to fade by itself. Its pace is 3.2, so without sideways speed its phase
    // reaches 0.28 * 3.2 = 0.896 after 0.28 s; at 5 a second the alpha is then gone in 0.2 s.
    if (prop.is<stage::Sparkle>() && !prop.fading && prop.phase >= life_of_a_sparkle * traits.pace) {
        prop.fading = true;
        prop.fade_delay = 0;
    }
    if (!prop.fading) return;
    if (prop.fade_delay > 0 && !traits.fades_at_once) {
        prop.fade_delay = std::max(prop.fade_delay - dt, 0.0f);
    } else {
        prop.alpha = std::max(prop.alpha - traits.fade * dt, 0.0f);
    }
}

void remember_place(stage::ThrownSnowball& ball, Vec2 place) {
    // A full trail drops its oldest place first: the length goes 5, 4, 5 and the index stays
    // within the array.
    if (ball.trail_len == ball.trail.size()) {
        std::shift_left(ball.trail.begin(), ball.trail.end(), 1);
        --ball.trail_len;
    }
    ball.trail[ball.trail_len++] = place;
}

void level_to(Prop& prop, float step) {
    prop.angle = step * std::round(prop.angle / step);
}

// A cloth sails down and stays where it falls.
void float_down(Prop& prop, float floor, float dt) {
    prop.vy = std::min(prop.vy + (prop.vy < 0 ? 620 : 200) * dt, 78.0f);
    prop.y += prop.vy * dt;
    prop.angle += prop.spin * dt;
    if (prop.vy > 0) {
        prop.x += 24 * std::sin(1.6f * prop.phase) * dt;
        prop.spin *= std::max(1 - 2.5f * dt, 0.0f);
    }
    // An end that touches the ground lies down.
    const float half_length = 38 * prop.as<stage::LooseScarf>().length;
    // The higher the middle, the steeper the cloth may hang: 19 px up with a half length of 38
    // gives asin(0.5), about 0.52 rad from the nearest flat angle. At the floor nothing is left,
    // so the cloth lands flat.
    const float steepest = std::asin(clamp_to((floor - prop.y) / half_length, 0, 1));
    const float flat = pi * std::round(prop.angle / pi);
    prop.angle = clamp_to(prop.angle, flat - steepest, flat + steepest);
    if (prop.y < floor) return;
    prop.y = floor;
    prop.vx *= 0.25f;
    prop.vy = prop.spin = 0;
    prop.grounded = true;
    level_to(prop, pi);
}

void burst(Prop& snowball, SceneContext& context) {
    // The puffs need the speed of the impact, so they come before it is cleared.
    spawn_scene_puffs(context, snowball.x, context.ground_y - 2, 0.25f * snowball.vx, 5);
    snowball.vx = snowball.vy = snowball.spin = 0;
    snowball.grounded = true;
    snowball.as<stage::ThrownSnowball>().trail_len = 0;
    snowball.fading = true;
    snowball.alpha = std::min(snowball.alpha, 0.25f);
}

void fly(Prop& prop, float floor, SceneContext& context) {
    constexpr float gravity = 680;
    constexpr float softest_bounce = 140;
    prop.vy += gravity * context.dt;
    prop.y += prop.vy * context.dt;
    prop.angle += prop.spin * context.dt;
    if (prop.y < floor) return;
    prop.y = floor;
    if (prop.is<stage::ThrownSnowball>()) {
        burst(prop, context);
        return;
    }
    level_to(prop, two_pi);
    // A hit at 300 px/s goes back up at 84, which is too slow for a second bounce, so the next
    // landing is the last.
    if (prop.vy > softest_bounce) {
        spawn_scene_puffs(context, prop.x, context.ground_y - 2, 0.3f * prop.vx, 4);
        prop.vy *= -0.28f;
        prop.spin *= 0.4f;
    } else {
        prop.grounded = true;
        prop.vy = 0;
    }
}

void roll(Prop& prop, float way) {
    std::visit(
        [way](auto& thing) {
            if constexpr (requires { thing.roll; }) thing.roll += way / std::max(thing.radius, 3.5f);
        },
        prop.thing);
}

void move(Prop& prop, SceneContext& context) {
    const float dt = context.dt;
    const float floor = context.ground_y - prop.traits().height;
    // Being grounded isn't enough to slide: a negative `vy` sends the prop up again, although
    // `grounded` is still set.
    if (prop.grounded && prop.vy >= 0) {
        const float slower = prop.friction * dt;
        // Friction stops the prop instead of turning it round: a step of 9 px/s takes 5 to 0, not
        // to -4.
        prop.vx = slower >= std::fabs(prop.vx) ? 0 : prop.vx - std::copysign(slower, prop.vx);
    } else if (prop.is<stage::LooseScarf>()) {
        float_down(prop, floor, dt);
    } else {
        if (auto* ball = std::get_if<stage::ThrownSnowball>(&prop.thing)) remember_place(*ball, {prop.x, prop.y});
        fly(prop, floor, context);
    }
    prop.x += prop.vx * dt;
    roll(prop, prop.vx * dt);
}

// Higher and higher, until it has left the desktop.
void sail_away(Prop& kite, const SceneContext& context) {
    constexpr float out_of_sight = 60;
    constexpr float lift = 40;  // px/s²
    kite.vy -= lift * context.dt;
    kite.x += kite.vx * context.dt;
    kite.y += kite.vy * context.dt;
    const auto [left, right] = context.desktop;
    if (kite.x < left - out_of_sight || kite.x > right + out_of_sight || kite.y < -out_of_sight) kite.alpha = 0;
}

void stay_on_stage(Prop& prop, float margin, float width) {
    // At most 48% of the width, so left stays below right: a margin of 38 on a stage 50 wide
    // becomes 24, and the range is 24 to 26.
    const float left = std::min(margin, 0.48f * width);
    const float right = width - left;
    if (prop.x < left) {
        prop.x = left;
        prop.vx = 0.5f * std::fabs(prop.vx);
    } else if (prop.x > right) {
        prop.x = right;
        prop.vx = -0.5f * std::fabs(prop.vx);
    }
}

}  // namespace

PropTraits Prop::traits() const {
    return std::visit([](const auto& any) { return any.traits(); }, thing);
}

void Prop::update(SceneContext& context) {
    const float dt = context.dt;
    grow_older(*this, dt);
    const PropTraits traits = this->traits();
    fade(*this, traits, dt);
    const auto* kite = std::get_if<stage::Kite>(&thing);
    // A loose kite has to leave here, since `stay_on_stage` would hold it back at the edge.
    if (kite && kite->is_loose()) return sail_away(*this, context);

    if (!kite && !pinned) move(*this, context);
    if (is<stage::ParadeSnowflake>()) angle += 0.9f * dt;
    phase += traits.pace * dt + vx * dt / 2.2f;  // wheels
    stay_on_stage(*this, traits.margin, context.stage_width);
}

void Prop::move_places(const stage::Place& move) {
    move(x, y);
    std::visit(
        [&move](auto& any) {
            if constexpr (requires { any.move_places(move); }) any.move_places(move);
        },
        thing);
}

void Prop::shift_x(float dx) {
    move_places([dx](float& place_x, float&) { place_x += dx; });
}

void Prop::scale(float k) {
    move_places([k](float& place_x, float& place_y) {
        place_x *= k;
        place_y *= k;
    });
}
