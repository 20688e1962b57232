/*
 * Recognises a snowman by following parent_id from head to body to base, turns such stacks into
 * saved records and back, and moves new ones in hop by hop. The balls in world.snowballs are the
 * only record of a standing snowman, so each query walks the links afresh. A hop build refers to
 * its balls by id and is advanced by step_hop_builds until finish settles them. The building flag
 * ties the halves together: step_hops needs it on all three balls, while trunk_of rejects a base
 * that still has it, so an arriving snowman is neither found nor saved before it has landed for
 * good.
 */
#include "world/toys/snowman.h"

#include "base/num.h"
#include "base/random.h"
#include "world/placement.h"
#include "world/queries.h"
#include "world/toys/snowball_stack.h"

#include <algorithm>
#include <array>
#include <cmath>

// Snowmen among the snowballs: finding, keeping and restoring them, and those that hop in.

namespace {

constexpr float hop_time = 0.42f;
constexpr float settle_time = 0.28f;

SnowballRole role_of(uint8_t look) {
    return look == 1 ? SnowballRole::Head : look == 2 ? SnowballRole::Body : SnowballRole::Plain;
}

// Hops in.

struct HopPose {
    float x = 0;
    float lift = 0;
    float tilt = 0;  // squash
    bool done = false;
};

// One hop covers at most 78 until the cap of 14 is reached; beyond 1092 the hops grow longer
// instead. A way of 200 gives 2.56, so 3 hops of about 66.7. The lower bound of 1 keeps the
// division in hop_pose valid when start and target are equal.
int hop_count(const SnowmanHopBuild& build) {
    return std::clamp(to_whole<int>(std::ceil(std::fabs(build.target_x - build.start_x) / 78)), 1, 14);
}

// Crouch, jump and landing of one hop; `step` is the part of its way.
struct Hop {
    float step = 0;
    float lift = 0;
    float tilt = 0;
};

// `u` runs from 0 to 1 within one hop. Up to 0.2 the ball crouches in place, then it flies, and
// from 0.92 it is squashed at the landing point. The flight is a parabola that peaks at v = 0.5,
// which is u = 0.56. There a base of radius 22.5 is lifted by 22, and one of radius 13 by about
// 12.7.
Hop hop_at(float u, float radius) {
    if (u < 0.2f) return {0, 0, 0.2f * std::sin(pi * u / 0.2f)};
    if (u >= 0.92f) return {1, 0, 0.24f * std::sin(0.5f * pi * (u - 0.92f) / 0.08f)};
    const float v = (u - 0.2f) / 0.72f;
    return {smoothstep(v), 4 * v * (1 - v) * 22 * clamp_to(radius / 22.5f, 0.5f, 1.2f), -0.12f * std::sin(pi * v)};
}

// A pure function of the elapsed time, so a long frame lands on the right pose without replaying
// hops. Three hops take 1.26 s, after which the stack rocks at the target for 0.28 s with a fading
// squash, and `done` is reported at about 1.54 s.
HopPose hop_pose(const SnowmanHopBuild& build) {
    const auto hops = static_cast<float>(hop_count(build));
    const float settling = build.elapsed - hop_time * hops;
    if (settling >= settle_time) return {build.target_x, 0, 0, true};
    if (settling >= 0) {
        const float p = settling / settle_time;
        return {build.target_x, 0, std::cos(1.6f * pi * p) * 0.22f * (1 - p), false};
    }
    const float done = std::floor(build.elapsed / hop_time);
    const Hop hop = hop_at(build.elapsed / hop_time - done, build.base_radius);
    const float x = build.start_x + (build.target_x - build.start_x) / hops * (done + hop.step);
    return {x, hop.lift, hop.tilt, false};
}

void spray_landing(World& world, float x, float ground, float radius) {
    for (int i = 0; i < 5; ++i) {
        const float snow_x = x + radius * (2 * rng_unit() - 1);
        const float vx = 100 * rng_unit() - 50;
        spawn_burst_particle(world, snow_x, ground - 2, vx, -(50 * rng_unit() + 30), source_build_puff);
    }
    world.sound_cues.push_back(SoundCue::SnowThump);
}

// Hands the balls back to the ordinary rules. Only the base counts as on the ground, since
// trunk_of asks that of it.
void finish(World& world, const std::array<Snowball*, 3>& balls, float ground) {
    const Snowball& base = *balls[0];
    const Snowball& head = *balls[2];
    for (Snowball* ball : balls) {
        ball->building = false;
        ball->squash = 0;
        ball->on_ground = ball == balls[0];
        ball->idle_time = 0;
    }
    world.snowman_looks.erase(base.id);
    snow_puff_at(world, base.x, ground, base.radius, std::max(ground - (head.y - head.radius), 20.0f));
    world.desktop_changed = true;
}

// False when it is done, or when somebody has taken a ball away.
bool step_hops(World& world, SnowmanHopBuild& build, float dt) {
    std::array<Snowball*, 3> balls{};
    const std::array<uint32_t, 3> ids{build.base_id, build.body_id, build.head_id};
    for (size_t i = 0; i < 3; ++i) balls[i] = find_snowball(world.snowballs, ids[i]);
    const bool together = std::all_of(balls.begin(), balls.end(), [](const Snowball* ball) {
        return ball && ball->building && !ball->held && !ball->airborne;
    });
    // A ball that is gone, held or airborne ends the whole build. The balls that remain must lose
    // their building flag here, because nothing else would advance them once the build is dropped.
    if (!together) {
        for (Snowball* ball : balls) {
            if (!ball) continue;
            ball->building = false;
            ball->squash = 0;
        }
        return false;
    }
    if (build.delay > 0) {
        build.delay -= dt;
        // The frame in which the delay runs out goes on to the first movement; earlier ones leave
        // the balls where they are.
        if (build.delay > 0) return true;
    }
    build.elapsed += dt;

    const HopPose pose = hop_pose(build);
    const float ground = strip_ground_y(world, pose.x);
    Snowball& base = *balls[0];
    base.x = pose.x;
    // The base sinks 1.5 into the ground, as in add_snowman, so there is no jump when the build
    // ends. It has to be placed before seat_stack, which works from it.
    base.y = ground - base.radius + 1.5f - pose.lift;
    seat_stack(world.snowballs, base);
    for (Snowball* ball : balls) {
        ball->vx = ball->vy = 0;
        ball->squash = pose.tilt;
        ball->squash_anchor_y = ground;
        ball->on_ground = ball == &base && pose.lift <= 0.01f;
    }
    // Whole hops completed so far. Comparing with puffs_done gives one spray for a landing however
    // many frames follow it, and a frame that spans two landings still gives just one.
    const auto landed = to_whole<uint32_t>(build.elapsed / hop_time);
    if (build.puffs_done < landed && static_cast<int>(landed) <= hop_count(build)) {
        build.puffs_done = landed;
        spray_landing(world, base.x, ground, base.radius);
    }
    if (pose.done) finish(world, balls, ground);
    return !pose.done;
}

// Keeping.

// What a head stands on, or stood.
struct Trunk {
    const Snowball& base;
    const Snowball& body;
};

bool is_settled(const Snowball* ball) {
    return ball && !ball->airborne && !ball->held && !ball->hidden && !ball->pop_state;
}

// Demands exactly two settled balls below the head: the body must be stacked, the base must not
// be. In a stack of four the top ball therefore has no trunk, because the ball two below it is
// itself stacked.
std::optional<Trunk> trunk_of(const std::vector<Snowball>& balls, const Snowball& head) {
    const Snowball* body = find_snowball(balls, head.parent_id);
    if (!is_settled(body) || !body->stacked) return std::nullopt;
    const Snowball* base = find_snowball(balls, body->parent_id);
    if (!is_settled(base) || base->building || base->stacked || !base->on_ground) return std::nullopt;
    return Trunk{*base, *body};
}

// Nobody has put another head in its place.
bool is_missing(const std::vector<Snowball>& balls, const Snowball& head) {
    return trunk_of(balls, head) && !ball_on(balls, head.parent_id);
}

SavedSnowman to_keep(const World& world, const Trunk& trunk, const Snowball& head) {
    SavedSnowman snowman;
    // The home position wins over the present one, so a snowman that was moved aside is saved
    // where it belongs.
    snowman.x = trunk.base.home_x.value_or(trunk.base.x);
    snowman.ground = home_ground(world.strips, trunk.base);
    snowman.bottom_radius = trunk.base.radius;
    snowman.middle_radius = trunk.body.radius;
    snowman.top_radius = head.radius;
    snowman.bottom_look = static_cast<uint8_t>(trunk.base.role);
    snowman.middle_look = static_cast<uint8_t>(trunk.body.role);
    snowman.top_look = static_cast<uint8_t>(head.role);
    snowman.accent = head.scarf_color;
    snowman.head_style = static_cast<uint8_t>(head.hat);
    snowman.head_variant = head.hat_color;
    return snowman;
}

}  // namespace

// An already known home ground is returned as it is. Otherwise a value results only if the strip
// the base rests on differs from the one strip_under finds for its x; in the ordinary case the
// result is empty.
std::optional<float> home_ground(const std::vector<MonitorStrip>& strips, const Snowball& base) {
    const auto strip = landing_strip(strips, base.x, base.y);
    if (base.home_ground || !strip || strip == strip_under(strips, base.x)) return base.home_ground;
    return strips[*strip].ground;
}

// The role isn't checked: the top of any settled stack of three counts, whatever its balls looked
// like before. A ball lying on the head disqualifies it.
std::vector<SnowmanRef> find_snowmen(const std::vector<Snowball>& balls) {
    std::vector<SnowmanRef> snowmen;
    for (const Snowball& head : balls) {
        if (!head.stacked || !is_settled(&head) || ball_on(balls, head.id)) continue;
        if (const auto trunk = trunk_of(balls, head)) snowmen.push_back({trunk->base.id, head.id, head.x, head.y});
    }
    return snowmen;
}

std::vector<SavedSnowman> snowmen_to_save(const World& world) {
    const std::vector<Snowball>& balls = world.snowballs;
    std::vector<SavedSnowman> groups;
    for (const SnowmanRef& snowman : find_snowmen(balls)) {
        const Snowball& head = *find_snowball(balls, snowman.head_id);
        // trunk_of can be dereferenced here and below because find_snowmen and is_missing have
        // just had a result from it for the same unchanged balls.
        groups.push_back(to_keep(world, *trunk_of(balls, head), head));
    }
    for (const Snowball& head : world.stolen_heads) {
        if (is_missing(balls, head)) groups.push_back(to_keep(world, *trunk_of(balls, head), head));
    }
    return groups;
}

// Must be called while the ball is still in world.snowballs and still names its body in parent_id,
// since the copy made here is what snowmen_to_save later reads. At most one head is kept for each
// body, and entries whose trunk is gone or has a new head are cleared on the way.
void remember_stolen_head(World& world, uint32_t ball) {
    const Snowball* head = find_snowball(world.snowballs, ball);
    if (!head || head->role != SnowballRole::Head) return;
    std::erase_if(world.stolen_heads, [&](const Snowball& other) {
        return other.parent_id == head->parent_id || !is_missing(world.snowballs, other);
    });
    world.stolen_heads.push_back(*head);
}

// A head that was never remembered gives false, so it may go on any body.
bool belongs_elsewhere(const World& world, uint32_t head, uint32_t body) {
    return std::ranges::any_of(world.stolen_heads,
                               [=](const Snowball& stolen) { return stolen.id == head && stolen.parent_id != body; });
}

// Takes three consecutive ids and appends the balls in the order base, body, head. With 40 as the
// next id they become 40, 41 and 42 with parents 0, 40 and 41, and 40 is returned. Callers rely on
// both the id order and the position at the end of the vector. Appending can move the vector's
// storage, so references to balls taken earlier are no longer valid.
uint32_t add_snowman(World& world, float x, float ground, const std::array<float, 3>& radii) {
    const uint32_t id = world.next_snowball_id;
    world.next_snowball_id += 3;
    for (uint32_t i = 0; i < 3; ++i) {
        Snowball ball = make_snowball(id + i, x, ground - radii[0] + 1.5f);
        ball.radius = radii[i];
        ball.on_ground = i == 0;
        ball.stacked = i > 0;
        ball.parent_id = i > 0 ? id + i - 1 : 0;
        world.snowballs.push_back(ball);
    }
    world.snowballs[world.snowballs.size() - 2].role = SnowballRole::Body;
    world.snowballs.back().role = SnowballRole::Head;
    seat_stack(world.snowballs, world.snowballs[world.snowballs.size() - 3]);
    world.snowman_looks.erase(id);
    return id;
}

void restore_snowmen(World& world, const std::vector<SavedSnowman>& snowmen) {
    for (const SavedSnowman& kept : snowmen) {
        const float x = kept.x;
        // Skipped only if neither the present strips nor the home strips reach this x.
        if (!strip_under(world, x) && !strip_under(world.home_strips, x)) continue;
        add_snowman(world, x, strip_ground_y(world, x), {kept.bottom_radius, kept.middle_radius, kept.top_radius});
        const std::array<uint8_t, 3> looks{kept.bottom_look, kept.middle_look, kept.top_look};
        // Points at the base just appended; it holds because nothing is added to the vector before
        // the loop ends.
        Snowball* balls = &world.snowballs.back() - 2;
        balls[0].home_ground = kept.ground;
        for (size_t i = 0; i < 3; ++i) balls[i].role = role_of(looks[i]);
        balls[1].scarf_color = balls[2].scarf_color = kept.accent;
        // The saved byte may be out of range, so it is limited before the cast: 200 becomes 3.
        // role_of does the same for looks by turning unknown values into Plain.
        balls[2].hat = static_cast<SnowmanHat>(std::min(kept.head_style, uint8_t{3}));
        balls[2].hat_color = kept.head_variant;
    }
}

void forget_snowman_looks_near(World& world, float x) {
    if (world.snowman_looks.empty()) return;
    for (const SnowmanRef& snowman : find_snowmen(world.snowballs)) {
        if (std::fabs(snowman.head_x - x) < 80) world.snowman_looks.erase(snowman.base_id);
    }
}

// The first call gives the default style; later ones depend only on the counter, so the sequence
// is the same for the same starting count. Of the 20 choices, 7 give a stocking cap, 5 a top hat,
// 6 a beanie and 2 no hat. The colour, 0 to 5, comes from higher bits of the same hash.
SnowmanStyle next_snowman_style(World& world) {
    const uint64_t number = world.snowman_style_counter++;
    if (number == 0) return {};
    uint64_t hash = (number * 0x9E3779B97F4A7C15u) ^ 0xA5A55A5AC3C33C3Cu;
    hash = (hash ^ (hash >> 31)) * 0xBF58476D1CE4E5B9u;
    hash ^= hash >> 29;
    const uint64_t choice = hash % 20;
    const SnowmanHat hat = choice < 7    ? SnowmanHat::StockingCap
                           : choice < 12 ? SnowmanHat::TopHat
                           : choice < 18 ? SnowmanHat::Beanie
                                         : SnowmanHat::None;
    return {hat, static_cast<uint8_t>((hash >> 8) % 6)};
}

void step_hop_builds(World& world, float dt) {
    std::erase_if(world.hop_builds, [&](SnowmanHopBuild& build) { return !step_hops(world, build, dt); });
}
