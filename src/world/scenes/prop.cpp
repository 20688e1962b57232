#include "world/scenes/prop.h"

#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <array>
#include <cmath>

// How the things on a stage move, age and fade.

namespace {

bool is_rolling_ball(const Prop& prop) {
    return prop.kind == PropKind::SnowmanBall || prop.kind == PropKind::GiantSnowball;
}

bool is_loose_kite(const Prop& prop) {
    return prop.kind == PropKind::Kite && prop.variant != 0;
}

bool is_loose_scarf(const Prop& prop) {
    return prop.kind == PropKind::Scarf && prop.variant == static_cast<uint8_t>(ScarfMode::Loose);
}

// px at the ends of a stage of that width where its reference point doesn't go.
float stage_margin(const Prop& prop, float width) {
    switch (prop.kind) {
        case PropKind::Scarf:
        case PropKind::DeliveryTree:
            return 38;
        case PropKind::Sled:
            return 34;
        case PropKind::Treat:
            return 14;
        case PropKind::IceSlide:
            return std::min(0.5f * prop.p0 + 6, 0.48f * width);
        case PropKind::IceRink:
        case PropKind::FishingHole:
            return std::min(0.5f * prop.p0 + 8, 0.48f * width);
        case PropKind::Sparkle:
        case PropKind::SleepBubble:
        case PropKind::TowerStar:
            return 16;
        case PropKind::SnowAngel:
            return std::min(26 * prop.p0, 0.45f * width);
        case PropKind::Campfire:
            return 24;
        case PropKind::RoastingStick:
        case PropKind::SnowBrick:
            return 12;
        case PropKind::SnowFort:
            return 60;
        case PropKind::WarmGlow:
            return 36;
        case PropKind::TeamFort:
            return 28;
        case PropKind::Igloo:
            return 44;
        case PropKind::CocoaStand:
            return 30;
        case PropKind::Marshmallow:
            return 10;
        case PropKind::GiantSnowball:
            return clamp_to(prop.p0 + 6, 16, 0.45f * width);
        case PropKind::LeafPile:
            return clamp_to(prop.p0 * prop.p2, 12, 0.45f * width);
        case PropKind::SoggyBoot:
            return 18;
        default:
            return 20;
    }
}

void run_clocks(Prop& prop, float dt) {
    const auto fall = [](float& value, float amount) { value = std::max(value - amount, 0.0f); };
    switch (prop.kind) {
        case PropKind::Snowman:
            fall(prop.p7, dt);
            break;
        case PropKind::IceRink:
            fall(prop.p1, dt);
            fall(prop.p4, 1.4f * dt);
            break;
        case PropKind::MusicBox:
            if (prop.variant != 0) prop.p1 += dt;
            break;
        case PropKind::Kite:
            prop.p0 += (prop.variant != 0 ? 7.2f : 5.4f) * dt;
            break;
        case PropKind::Campfire:
        case PropKind::RoastingStick:
        case PropKind::WarmGlow:
        case PropKind::TowerStar:
            prop.p0 += dt;
            break;
        case PropKind::SnowFort:
            prop.p1 += dt;
            break;
        case PropKind::SleepBubble:
            prop.p3 += dt;
            break;
        case PropKind::CocoaStand:
            prop.p2 += dt;
            break;
        case PropKind::LeafPile:
            fall(prop.p4, 1.6f * dt);
            break;
        case PropKind::FishingHole:
            fall(prop.p1, 0.95f * dt);
            fall(prop.p2, dt);
            break;
        case PropKind::SoggyBoot:
            prop.p0 += dt;
            fall(prop.p1, 0.24f * dt);
            break;
        default:
            break;
    }
}

// Alpha a second.
float fade_speed(PropKind kind) {
    switch (kind) {
        case PropKind::Sparkle:
            return 5;
        case PropKind::TeamFort:
            return 3.4f;
        case PropKind::Campfire:
        case PropKind::RoastingStick:
        case PropKind::SnowFort:
        case PropKind::WarmGlow:
        case PropKind::SleepBubble:
        case PropKind::CocoaStand:
        case PropKind::TowerStar:
            return 0.85f;
        case PropKind::IceRink:
        case PropKind::MusicBox:
        case PropKind::FishingHole:
        case PropKind::SoggyBoot:
            return 0.8f;
        default:
            return 0.72f;
    }
}

bool waits_to_fade(PropKind kind) {
    return kind != PropKind::IceRink && kind != PropKind::MusicBox && kind != PropKind::FishingHole;
}

void fade(Prop& prop, float dt) {
    if (prop.kind == PropKind::Sparkle && !prop.fading && prop.phase >= 0.896f) {
        prop.fading = true;
        prop.fade_delay = 0;
    }
    if (!prop.fading) return;
    const bool melts = prop.kind == PropKind::Snowman;
    float& delay = melts ? prop.p8 : prop.fade_delay;
    if (delay > 0 && waits_to_fade(prop.kind)) {
        delay = std::max(delay - dt, 0.0f);
    } else if (melts) {
        prop.p9 = std::min(prop.p9 + 0.5f * dt, 1.0f);
        prop.alpha = 1 - prop.p9;
    } else {
        prop.alpha = std::max(prop.alpha - fade_speed(prop.kind) * dt, 0.0f);
    }
}

void remember_place(Prop& prop) {
    if (prop.trail_len == prop.trail.size()) {
        std::shift_left(prop.trail.begin(), prop.trail.end(), 1);
        --prop.trail_len;
    }
    prop.trail[prop.trail_len++] = {prop.x, prop.y};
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
    if (prop.y < floor) return;
    prop.y = floor;
    prop.vx *= 0.25f;
    prop.vy = prop.spin = 0;
    prop.grounded = true;
    level_to(prop, pi);
}

void burst(Prop& snowball, SceneContext& context) {
    spawn_scene_puffs(context, snowball.x, context.ground_y - 2, 0.25f * snowball.vx, 5);
    snowball.vx = snowball.vy = snowball.spin = 0;
    snowball.grounded = true;
    snowball.trail_len = 0;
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
    if (prop.kind == PropKind::ThrownSnowball) {
        burst(prop, context);
        return;
    }
    level_to(prop, two_pi);
    if (prop.vy > softest_bounce) {
        spawn_scene_puffs(context, prop.x, context.ground_y - 2, 0.3f * prop.vx, 4);
        prop.vy *= -0.28f;
        prop.spin *= 0.4f;
    } else {
        prop.grounded = true;
        prop.vy = 0;
    }
}

void move(Prop& prop, SceneContext& context) {
    const float dt = context.dt;
    const float floor = context.ground_y - prop_height(prop);
    if (prop.grounded && prop.vy >= 0) {
        prop.trail_len = 0;
        const float slower = prop.friction * dt;
        prop.vx = slower >= std::fabs(prop.vx) ? 0 : prop.vx - std::copysign(slower, prop.vx);
    } else if (prop.kind == PropKind::Scarf) {
        float_down(prop, floor, dt);
    } else {
        if (is_rolling_ball(prop) || prop.kind == PropKind::ThrownSnowball) remember_place(prop);
        fly(prop, floor, context);
    }
    prop.x += prop.vx * dt;
    if (is_rolling_ball(prop)) prop.p1 += prop.vx * dt / std::max(prop.p0, 3.5f);
}

void run_phase(Prop& prop, float dt) {
    switch (prop.kind) {
        case PropKind::ParadeSnowflake:
            prop.angle += 0.9f * dt;
            [[fallthrough]];
        case PropKind::IceSlide:
        case PropKind::IceRink:
        case PropKind::Sparkle:
        case PropKind::SnowAngel:
        case PropKind::FishingHole:
            prop.phase += 3.2f * dt;
            break;
        case PropKind::LeafPile:
            prop.phase += 14 * dt;
            break;
        default:
            break;
    }
    if (is_loose_kite(prop)) return;
    prop.phase += prop.vx * dt / 2.2f;  // wheels
    if (prop.kind == PropKind::Scarf && !prop.pinned) prop.phase += 3.2f * dt;
}

void stay_on_stage(Prop& prop, float width) {
    const float left = stage_margin(prop, width);
    const float right = std::max(width - left, left);
    if (prop.x < left) {
        prop.x = left;
        prop.vx = 0.5f * std::fabs(prop.vx);
    } else if (prop.x > right) {
        prop.x = right;
        prop.vx = -0.5f * std::fabs(prop.vx);
    }
}

}  // namespace

void Prop::update(SceneContext& context) {
    const float dt = context.dt;
    run_clocks(*this, dt);
    if (is_loose_kite(*this)) {
        constexpr float out_of_sight = 60;
        if (!pinned) {
            x += vx * dt;
            y += vy * dt;
        }
        if (x < -out_of_sight || x > context.stage_width + out_of_sight || y < -out_of_sight) {
            alpha = 0;
            return;
        }
    }
    fade(*this, dt);
    if (is_loose_scarf(*this)) p2 += 5 * dt;
    if (kind != PropKind::Kite && !pinned) move(*this, context);
    run_phase(*this, dt);
    if (!is_loose_kite(*this)) stay_on_stage(*this, context.stage_width);
}

void Prop::move_places(const std::function<void(float& x, float& y)>& move) {
    float no_height = y;
    if (is_rolling_ball(*this)) {
        move(p4, p6);
        move(p5, p7);
    } else if (kind == PropKind::RaceCourse) {
        move(p0, no_height);
        move(p1, no_height);
    } else if (kind == PropKind::CoachBear) {
        move(p0, no_height);
    }
    move(x, y);
    if (tow_point) move(tow_point->x, tow_point->y);
    for (size_t i = 0; i < trail_len; ++i) move(trail[i].x, trail[i].y);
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

float prop_height(const Prop& prop) {
    switch (prop.kind) {
        case PropKind::Skateboard:
            return 4.6f;
        case PropKind::SnowmanBall:
        case PropKind::GiantSnowball:
            return prop.p0;
        case PropKind::Snowman:
            return prop.p1;
        case PropKind::Sled:
        case PropKind::MusicBox:
            return 6;
        case PropKind::ThrownSnowball:
            return 4.2f * prop.p0;
        case PropKind::Treat:
            return 4.2f;
        case PropKind::Scarf:
            return is_loose_scarf(prop) ? 3.5f : 0.0f;
        case PropKind::SnowBrick:
            return 3.5f * prop.p0;
        case PropKind::Marshmallow:
            return 3.2f * prop.p0;
        case PropKind::SoggyBoot:
            return 9.5f;
        default:
            return 0;
    }
}

float prop_top(const Prop& prop) {
    switch (prop.kind) {
        case PropKind::Skateboard:
        case PropKind::SnowballPile:
        case PropKind::ThrownSnowball:
        case PropKind::Scarf:
        case PropKind::SnowDrift:
        case PropKind::MusicBox:
        case PropKind::DeliveryTree:
        case PropKind::TeamFort:
        case PropKind::Igloo:
            return prop.y - 1.4f;
        case PropKind::SnowmanBall:
        case PropKind::GiantSnowball:
            return prop.y - prop.p0;
        case PropKind::Snowman:
            return prop.y - prop.p1 - 1.6f * (prop.p2 + prop.p3);
        case PropKind::Sled:
            return prop.y - 2.2f;
        case PropKind::Treat:
            return prop.y - 3.5f;
        case PropKind::SnowBrick:
            return prop.y - 3.5f * prop.p0;
        case PropKind::CocoaStand:
            return prop.y - 16;
        case PropKind::Marshmallow:
            return prop.y - 3.2f * prop.p0;
        case PropKind::SoggyBoot:
            return prop.y - 6;
        default:
            return prop.y;
    }
}

float prop_obstacle(const Prop& prop) {
    if (prop.fading) return 0;
    switch (prop.kind) {
        case PropKind::Snowman:
            return prop.p1 + 8;
        case PropKind::SnowHeap:
        case PropKind::SnowballPile:
            return 20;
        case PropKind::SnowDrift:
            return prop.p2 + 8;
        case PropKind::IceRink:
            return prop.p0 / 2 + 8;
        case PropKind::MusicBox:
            return 18;
        case PropKind::Campfire:
            return 28;
        case PropKind::SnowFort:
        case PropKind::DeliveryTree:
            return 34;
        case PropKind::TeamFort:
            return 24;
        case PropKind::Igloo:
            return 36;
        case PropKind::CocoaStand:
            return 30;
        default:
            return 0;
    }
}
