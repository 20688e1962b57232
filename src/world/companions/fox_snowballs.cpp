/*
 * Gives the fox its two games with snowballs, both remembered in Fox by ball id from one update to
 * the next. For a hunt, look_for_prey() sets chase_ball, stalk() creeps up and leaps,
 * bat_ball_in_air() hits the ball and land_among_balls() ends the leap. For a catch,
 * balance_ball() spots a flying ball and leaps with nose_ball set, then catches it, carries it
 * while balancing is true and flicks it off. Neither game begins while chase_ball or nose_ball is
 * set, so they exclude each other.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "world/companions/fox_step.h"

#include <algorithm>
#include <cmath>

// The fox stalks what it may leap for, kicks what lies at its feet and carries home on its nose what flies past.

namespace {

using enum FoxState;

bool is_at_leisure(FoxState state) {
    switch (state) {
        case Wander:
        case Idle:
        case Doze:
        case Beg:
        case Wash:
        case Cower:
            return true;
        default:
            return false;
    }
}

// Null without an id, for a ball that is gone, and for one that flies or is held. The pointer
// leads into step.balls and is good only until that vector changes.
Snowball* lying_ball(const FoxStep& step, std::optional<uint32_t> id) {
    Snowball* ball = id ? find_snowball(step.balls, *id) : nullptr;
    return ball && !ball->airborne && !ball->held ? ball : nullptr;
}

void bat(FoxStep& step, Snowball& ball) {
    const float f = step.fox.facing;
    launch_snowball(ball, (120 + 70 * rng_unit()) * f, -(140 + 70 * rng_unit()));
    step.knocked = ball.id;
    // Forgetting the ball here keeps the same leap from hitting it twice.
    step.fox.chase_ball.reset();
}

bool carries_another(const std::vector<Snowball>& balls, const Snowball& ball) {
    return std::any_of(balls.begin(), balls.end(),
                       [&](const Snowball& other) { return other.stacked && other.parent_id == ball.id; });
}

// Somebody's work of art that a hard kick might reach.
bool snowman_ahead(const FoxStep& step) {
    constexpr float farthest = 220;
    return std::any_of(step.balls.begin(), step.balls.end(), [&](const Snowball& ball) {
        // Measured along the facing, so a negative way lies behind. The 40 px behind still count,
        // as a snowman may stand right beside the fox.
        const float way = (ball.x - step.fox.x) * step.fox.facing;
        return ball.stacked && way > -40 && way < farthest;
    });
}

void kick_balls(const FoxStep& step) {
    const Fox& fox = step.fox;
    const float strength = snowman_ahead(step) ? 0.35f : 1.0f;
    for (Snowball& ball : step.balls) {
        const bool at_feet = std::fabs(ball.x - fox.x) < 34 && std::fabs(ball.y - (step.snow_at(fox.x) - 16)) < 36;
        // The lowest ball of a snowman need not be marked as stacked itself, so it is known by the
        // ball that names it as parent.
        if (!at_feet || !is_free(ball) || ball.stacked || carries_another(step.balls, ball)) continue;
        const float vx = 90 + 90 * rng_unit();
        const float up = 100 + 100 * rng_unit();
        launch_snowball(ball, vx * fox.facing * strength, -up * strength);
    }
}

// Where a flying ball comes within reach, after how many seconds.
struct Interception {
    float time;
    Vec2 place;
};

std::optional<Interception> intercept(const FoxStep& step, const Snowball& ball) {
    constexpr float drag = 0.8f;
    const Fox& fox = step.fox;
    // Scale turns the balls' gravity into the fox's unit px. The floor of 0.1 keeps a scale of 0
    // from dividing by zero.
    const float gravity = 920 / std::max(fox.scale, 0.1f);
    // Tries 14 moments from 0.22 s to 0.61 s and takes the first within reach. At scale 1 a level
    // throw 60 px above the feet has dropped 22 px after 0.22 s, and the 38 px left are enough.
    for (int i = 0; i <= 13; ++i) {
        const float t = 0.22f + 0.03f * static_cast<float>(i);
        // Sideways speed fades with drag, so the way is its integral: 300 px/s for 0.22 s makes
        // about 60.5 px instead of 66. The fall leaves drag out.
        const Vec2 place{ball.x + ball.vx * (1 - std::exp(-drag * t)) / drag,
                         ball.y + ball.vy * t + 0.5f * gravity * t * t};
        const float height = fox.y - place.y;
        if (std::fabs(place.x - fox.x) < 150 && height >= 30 && height <= 118) return Interception{t, place};
    }
    return std::nullopt;
}

bool flies_past(const FoxStep& step, const Snowball& ball) {
    const Fox& fox = step.fox;
    const float way = ball.x - fox.x;
    // Opposite signs of way and vx mean that the ball comes nearer. Within 40 px the direction
    // doesn't matter. The last ball seen is left out, so it gets no second try.
    return ball.airborne && !ball.on_nose && !ball.held && !ball.stacked && ball.id != fox.last_ball_seen &&
           std::hypot(ball.vx, ball.vy) >= 140 && std::fabs(way) <= 260 && (std::fabs(way) <= 40 || way * ball.vx < 0);
}

void leap_for(const FoxStep& step, const Snowball& ball, const Interception& catching) {
    Fox& fox = step.fox;
    const auto& [t, place] = catching;
    const float way = place.x - fox.x;
    // With the meeting place almost overhead, it faces the side that the ball comes from.
    const float direction = std::fabs(way) > 4 ? facing_to(0, way) : ball.vx > 0 ? -1.0f : 1.0f;
    // Solves the fall for the starting speed that puts the feet 24 px below the meeting place
    // after t seconds. Leaps that would be too wild or too feeble are left alone.
    const float vy = -fox_gravity / 2 * t + (place.y + 24 - fox.y) / t;
    if (vy < -560 || vy > -110) return;
    // The nose, not the middle of the fox, has to be there at time t. For a radius of 10 it is 25
    // px ahead, so a way of 60 px in 0.3 s needs 35 / 0.3, about 117 px/s.
    const float nose = 0.75f * ball.radius + 8.5f + 9;
    const float vx = clamp_to((way - nose * direction) / t, -320, 320);
    step.face(direction);
    step.enter(Leap, 1.2f);
    fox.vx = std::copysign(std::max(std::fabs(vx), 10.5f), vx);
    fox.vy = vy;
    fox.squash = 0.18f;
    fox.nose_ball = ball.id;
    step.kick_snow(4, {{fox.x, fox.y - 2}, {8, 0}, {-20 * direction, -70 * direction}, {30, 80}});
}

void look_at_flying_balls(const FoxStep& step) {
    Fox& fox = step.fox;
    const bool attentive = fox.is_free() && fox.balance_cooldown <= 0 && !fox.ride && !fox.red_dot && !fox.chase_ball &&
                           !fox.nose_ball &&
                           (is_at_leisure(fox.state) || fox.state == LieAwake || fox.state == BounceHappily);
    if (!attentive) return;
    for (const Snowball& ball : step.balls) {
        if (!flies_past(step, ball)) continue;
        const std::optional<Interception> catching = intercept(step, ball);
        if (!catching) continue;
        // Marked before the draw: otherwise a ball once ignored would be drawn for again in the
        // next update, until the fox leaps after all.
        fox.last_ball_seen = ball.id;
        if (rng_unit() >= 0.4f) leap_for(step, ball, *catching);
        return;
    }
}

void hold_on_nose(Snowball& ball, Vec2 nose) {
    ball.x = nose.x;
    ball.y = nose.y;
    ball.vx = ball.vy = 0;
}

void catch_on_nose(const FoxStep& step, Snowball& ball) {
    Fox& fox = step.fox;
    // The leap is over or the ball has come down, so the catch has failed.
    if (fox.state != Leap || !ball.airborne) {
        fox.nose_ball.reset();
        return;
    }
    const Vec2 nose = fox.head_anchor(step.surface, ball.radius);
    if (length_of(Vec2{ball.x, ball.y} - nose) > ball.radius + 14) return;
    ball.on_nose = true;
    // From now on carry_on_nose() places the ball, so it must no longer count as flying.
    ball.airborne = false;
    hold_on_nose(ball, nose);
    fox.balancing = true;
    fox.balance_walk = false;
    fox.balance_left = 1.3f + 0.6f * rng_unit();
    fox.squash = 0.18f;
    step.kick_snow(5, {.place = nose, .vx = {-70, 70}, .rise = {30, 90}});
}

void lose_ball(Fox& fox) {
    fox.nose_ball.reset();
    fox.balancing = false;
}

void flick_off(const FoxStep& step, Snowball& ball) {
    Fox& fox = step.fox;
    launch_snowball(ball, 45 * fox.facing, -30);
    lose_ball(fox);
    fox.tossed_ball = ball.id;
    fox.tossed_left = 1.2f;
    fox.balance_cooldown = 20 + 15 * rng_unit();
    fox.vx = 0;
    step.enter(Idle, 2.4f);
    step.particles.push_back(spawn_heart(fox.x, fox.y - 44));
}

void carry_on_nose(const FoxStep& step, Snowball& ball) {
    Fox& fox = step.fox;
    // Somebody took the ball away. It is let go without a flick, and the fox pays no heed to
    // others for 8 s.
    if (!ball.on_nose || ball.held) {
        lose_ball(fox);
        fox.balance_cooldown = 8;
        return;
    }
    hold_on_nose(ball, fox.head_anchor(step.surface, ball.radius));
    turn_snowball(ball, 0.2f * fox.vx * step.dt);
    // In the air the ball just follows the head. balance_left begins to run once the fox walks.
    if (on_windows_or_in_air(fox.state) || !fox.is_free()) return;
    if (!fox.balance_walk) {
        fox.balance_walk = true;
        // One second longer than the balancing, so the walk doesn't end and choose another act
        // with the ball still on the nose.
        step.enter(Wander, fox.balance_left + 1);
        fox.squash = 0.22f;
    }
    fox.balance_left -= step.dt;
    if (fox.balance_left <= 0) flick_off(step, ball);
}

}  // namespace

void FoxStep::look_for_prey() {
    if (fox.ride || fox.chase_cooldown > 0 || fox.chase_ball || fox.nose_ball ||
        !(is_at_leisure(fox.state) || fox.state == Sleep))
        return;
    if (!prey || prey->x < range.x0 || prey->x > range.x1) return;
    face(facing_to(fox.x, prey->x));
    enter(Stalk, 60);
    fox.crouch_time = 0.55f;
    fox.chase_ball = prey->ball;
    fox.leap_windup = 0;
    fox.leaped = false;
    ease(fox.head_tilt, 0, 6);
}

bool FoxStep::stalk() {
    if (fox.state != Stalk || !fox.chase_ball) return false;
    // The hunt holds for one ball. If the prey is gone or has changed, the fox gives up rather
    // than switch in mid-stalk.
    if (!prey || prey->ball != *fox.chase_ball) {
        fox.chase_ball.reset();
        fox.leap_windup = 0;
        fox.leaped = false;
        enter(Wander, 4 + 2 * rng_unit());
        return false;
    }
    const float way = prey->x - fox.x;
    const float distance = std::fabs(way);
    fox.facing = facing_to(0, way);
    if (fox.crouch_time > 0) return true;
    // The order of a hunt is crouching, creeping, 0.72 s of windup within 68 px, then the leap.
    // Each call does one part and returns.
    if (fox.leap_windup > 0) {
        fox.leg_phase = wrap_phase(fox.leg_phase + 10 * dt);
        fox.body_phase = wrap_phase(fox.body_phase + 8 * dt);
        count_down(fox.leap_windup, dt);
        if (fox.leap_windup > 0) return true;
        enter(Leap, 1.4f);
        // Aims 18 px above the ball, within 74 to 110 px: a head 45 px up gives 63, raised to 74.
        // vx then covers the way in the time to the top.
        fox.vy = -std::sqrt(clamp_to(surface - prey->y + 18, 74, 110) * 2 * fox_gravity);
        fox.vx = distance < 20 ? 55 * fox.facing : clamp_to(way / std::max(-fox.vy / fox_gravity, 0.25f), -220, 220);
        fox.squash = 0.22f;
        fox.leaped = true;
        // Counts from the leap, whether or not it hits.
        fox.chase_cooldown = 180;
    } else if (distance < 68) {
        fox.leap_windup = 0.72f;
    } else {
        const bool far = distance > 160;
        fox.x = clamp_to(fox.x + (far ? 95.0f : 42.0f) * fox.facing * dt, range.x0, range.x1);
        fox.leg_phase = wrap_phase(fox.leg_phase + (far ? 13.0f : 7.0f) * dt);
    }
    return true;
}

void FoxStep::bat_ball_in_air() {
    if (!fox.chase_ball) return;
    // A ball that flies, is held or is gone can't be batted any more, so the hunt for it ends.
    Snowball* ball = lying_ball(*this, fox.chase_ball);
    if (!ball) {
        fox.chase_ball.reset();
        return;
    }
    if (std::fabs(fox.x - ball->x) >= 34 || std::fabs(fox.y - 16 - ball->y) >= 42) return;
    const Vec2 place{ball->x, ball->y};
    bat(*this, *ball);
    kick_snow(10, {place, {10, 8}, {35 * fox.facing, 110 * fox.facing}, {50, 130}});
}

bool FoxStep::land_among_balls() {
    // A second chance for a leap that missed in the air, with a wider reach of 70 px.
    if (Snowball* ball = lying_ball(*this, fox.chase_ball); ball && std::fabs(fox.x - ball->x) < 70) bat(*this, *ball);
    fox.chase_ball.reset();
    // leaped tells a hunting leap from other landings, which just kick what lies about. After a
    // hunt the fox rests even if it hit nothing.
    if (!fox.leaped) {
        kick_balls(*this);
        return false;
    }
    fox.leaped = false;
    enter(Idle, 25);
    fox.snowy_nose_left = 25;
    particles.push_back(spawn_heart(fox.x, fox.y - 42));
    return true;
}

void FoxStep::balance_ball() {
    count_down(fox.balance_cooldown, dt);
    count_down(fox.tossed_left, dt);
    if (fox.tossed_left <= 0) fox.tossed_ball.reset();
    look_at_flying_balls(*this);
    if (!fox.nose_ball) return;
    // Looked up by id each time, because balls may be added or removed between updates and a kept
    // pointer would dangle.
    Snowball* ball = find_snowball(balls, *fox.nose_ball);
    if (!ball) {
        lose_ball(fox);
    } else if (fox.balancing) {
        carry_on_nose(*this, *ball);
    } else {
        catch_on_nose(*this, *ball);
    }
}

bool FoxStep::is_busy_with_ball() const {
    return fox.chase_ball || fox.nose_ball;
}
