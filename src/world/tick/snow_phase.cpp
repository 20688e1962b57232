/*
 * Runs the snow toys for one tick: icicles, snowballs, loose clothing, a snowman that builds
 * itself and the faces of finished ones. The automatic build is a small state machine kept in
 * World; it alternates between rolling a ball near the base and letting it hop on top, and gives
 * up when one of its balls is taken or lost. Balls are referred to by id and looked up afresh,
 * since adding to the list can move them in memory. Faces are chosen at the end, from the
 * positions this tick has produced.
 */
#include "base/num.h"
#include "base/random.h"
#include "world/placement.h"
#include "world/queries.h"
#include "world/tick/tick.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float first_radius = 3.5f;  // of a ball that begins to roll

// Icicles.

// A companion near the place where one comes down looks up.
void show_falling_icicles(World& world) {
    const float scale = unit_scale(world);
    for (const FallingIcicle& icicle : world.icicle_field.falling) {
        // Written as a negation so that a vy that is not a number is skipped too.
        if (!(icicle.vy >= 30.0f) || !std::isfinite(icicle.x) || !std::isfinite(icicle.y)) continue;
        const float ground = ground_at(world, icicle.x);
        // Only an icicle whose tip is within 110 units of the ground is worth a glance.
        if (icicle.y + icicle.length < ground - 110.0f * scale) continue;
        for (Pet& pet : world.companions) {
            const UnitFrame frame(world, pet, 0.0f);
            // The first companion that takes notice ends the search, so an icicle turns at most
            // one head per tick. Position and ground are both divided by the scale, so they stay
            // comparable.
            if (pet.notice_falling_icicle({icicle.x / scale, icicle.y / scale}, ground / scale)) break;
        }
    }
}

void step_icicles(World& world, const TickContext& tick) {
    // Either setting being off removes the icicles at once, including those already falling.
    if (!tick.settings.icicles || !tick.settings.pile_on_windows) {
        clear_icicles(world.icicle_field);
        return;
    }
    std::vector<IcicleWindow> windows;
    windows.reserve(world.windows.size());
    for (const WindowRect& window : world.windows) windows.push_back({window.handle, window.left, window.bottom});
    sync_icicle_windows(world.icicle_field, tick.dt, windows);
    update_falling_icicles(world.icicle_field, tick.dt, world.world_height, world.particles, world.windows,
                           world.strips);
    show_falling_icicles(world);
}

// Hats, noses and scarves.

void carry_loose_item(World& world, const TickContext& tick) {
    if (!world.held.loose_item) return;
    // The held item is an index, which may point past the end once the list has become shorter.
    if (*world.held.loose_item >= world.loose_items.size()) {
        world.held.loose_item.reset();
        return;
    }
    LooseItem& item = world.loose_items[*world.held.loose_item];
    const Vec2 at = tick.pointer + world.held.loose_item_offset;
    // Must come before the item is moved: its old position is what the speed is measured from. The
    // running average evens out a jerky hand.
    const Vec2 speed = (at - Vec2{item.x, item.y}) * (1.0f / tick.dt);
    world.held.loose_item_velocity = speed * 0.4f + world.held.loose_item_velocity * 0.6f;
    item.x = at.x;
    item.y = at.y;
    // The item swings back upright while the motion tilts it: at 500 px/s to the right each tick
    // adds -0.2. The remainder lets it unwind the short way, so two and a quarter turns count as a
    // quarter.
    item.angle = (1.0f - std::min(9.0f * tick.dt, 1.0f)) * std::remainder(item.angle, two_pi) -
                 0.0004f * world.held.loose_item_velocity.x;
}

void step_loose_items(World& world, const TickContext& tick) {
    carry_loose_item(world, tick);
    const float left = tick.outer.x0 + 6.0f;
    const float right = tick.outer.x1 - 6.0f;
    for (LooseItem& item : world.loose_items) {
        item.step(tick.dt, 920.0f, world);
        if (item.x < left) {
            item.x = left;
            // Keeps 40% of the pace. With fabs the item always leaves the edge inwards, even if it
            // was already on its way back.
            item.vx = 0.4f * std::fabs(item.vx);
        } else if (item.x > right) {
            item.x = right;
            item.vx = -0.4f * std::fabs(item.vx);
        }
    }
}

// The snowman that builds itself.

enum BuildStage : uint8_t { RollBase, RollBody, HopBody, RollHead, HopHead };

// The building flag marks the ball as part of a build, which also keeps wait_for_build from
// starting another.
void add_rolling_ball(World& world, uint32_t id, float x) {
    Snowball ball = make_snowball(id, x, strip_ground_y(world, x) - 2.0f);
    ball.on_ground = true;
    ball.building = true;
    world.snowballs.push_back(ball);
}

void release_balls(World& world, const AutoSnowmanBuild& build) {
    for (const uint32_t id : build.ids) {
        if (Snowball* ball = find_snowball(world.snowballs, id)) ball->building = false;
    }
}

bool balls_in_place(World& world, const AutoSnowmanBuild& build) {
    // Balls come into being one by one: one during RollBase, two up to HopBody, three from
    // RollHead on. Asking for a later one would end the build at once.
    const size_t count = build.stage == RollBase ? 1 : build.stage < RollHead ? 2 : 3;
    return std::all_of(build.ids.begin(), build.ids.begin() + static_cast<std::ptrdiff_t>(count), [&](uint32_t id) {
        const Snowball* ball = find_snowball(world.snowballs, id);
        // A ball in its hop passes this test, as roll only clears on_ground and leaves airborne
        // alone.
        return ball && !ball->held && !ball->airborne;
    });
}

void next_stage(AutoSnowmanBuild& build) {
    ++build.stage;
    build.elapsed = 0.0f;
}

void roll(World& world, AutoSnowmanBuild& build) {
    const size_t index = build.stage == RollBase ? 0 : build.stage == RollBody ? 1 : 2;
    const uint32_t id = build.ids[index];
    const float full_radius = AutoSnowmanBuild::radii[index];
    // The base takes 2.4 s, the others 1.5 s.
    const float t = std::min(build.elapsed / (build.stage == RollBase ? 2.4f : 1.5f), 1.0f);
    // Body and head halt beside the base with a gap of 3. Were the radii 20 and 14 and dir 1, the
    // body would stop 37 to the left of target_x.
    const float stop_short =
        build.stage == RollBase ? 0.0f : (AutoSnowmanBuild::radii[0] + full_radius + 3.0f) * build.dir;
    const float end = build.target_x - stop_short;
    const float x = build.start_x + (end - build.start_x) * smoothstep(t);
    // The ball grows faster at first than it travels: at t = 0.5 it has covered half the way but
    // gained three quarters of its size.
    land_snowball(world, id, x, first_radius + (full_radius - first_radius) * (1.0f - (1.0f - t) * (1.0f - t)));
    if (t < 1.0f) return;

    if (build.stage == RollBase) {
        add_rolling_ball(world, build.ids[1], build.start_x);
    } else if (Snowball* ball = find_snowball(world.snowballs, id)) {
        // The hop starts from where the ball came to rest. If the ball is missing here, the stage
        // still advances and hop then ends the build.
        build.hop_from = {ball->x, ball->y};
        ball->on_ground = false;
        const float ground = strip_ground_y(world, x);
        for (int i = 0; i < 4; ++i) {
            // The puffs fly backwards, against the direction of rolling, and upwards, as negative
            // y is up.
            const float vx = -(40.0f * rng_unit() + 20.0f) * build.dir;
            const float vy = -(50.0f * rng_unit() + 40.0f);
            spawn_burst_particle(world, x, ground - 2.0f, vx, vy, source_build_puff);
        }
    }
    next_stage(build);
}

// True when the snowman is done.
bool hop(World& world, AutoSnowmanBuild& build, float dt) {
    const size_t index = build.stage == HopBody ? 1 : 2;
    Snowball* ball = find_snowball(world.snowballs, build.ids[index]);
    const Snowball* below = find_snowball(world.snowballs, build.ids[index - 1]);
    if (!ball || !below) return true;
    // A hop takes half a second.
    const float t = std::min(2.0f * build.elapsed, 1.0f);
    // The balls sink into each other by 15%: radii of 14 and 10 put the centres 20.4 apart.
    const Vec2 top{below->x, below->y - 0.85f * (below->radius + ball->radius)};
    const Vec2 at = hop_arc(build.hop_from, top, t, 0.6f * ball->radius + 16.0f);
    ball->x = at.x;
    ball->y = at.y;
    ball->roll_angle += 7.0f * dt * build.dir;
    if (t < 1.0f) return false;

    stack_snowball(world, build.ids[index], build.ids[index - 1]);
    // Looked up again because stack_snowball has had the whole world to work on. The lower ball is
    // released now; the upper one stays marked until the next hop or release_balls.
    if (Snowball* lower = find_snowball(world.snowballs, build.ids[index - 1])) lower->building = false;
    if (build.stage == HopHead) return true;
    add_rolling_ball(world, build.ids[2], build.start_x);
    next_stage(build);
    return false;
}

void step_build(World& world, float dt) {
    AutoSnowmanBuild& build = *world.auto_build;
    bool ends = !balls_in_place(world, build);
    if (!ends) {
        build.elapsed += dt;
        if (build.stage == HopBody || build.stage == HopHead) {
            ends = hop(world, build, dt);
        } else {
            roll(world, build);
        }
    }
    if (!ends) return;
    // Release comes first: build refers into auto_build, which the reset destroys. Balls of an
    // interrupted build stay in the world as ordinary ones.
    release_balls(world, build);
    world.auto_build.reset();
}

// Mean depth of the first monitor's snow between two places; none when they lie beyond it.
std::optional<float> mean_depth(const Pile& pile, float from, float to) {
    if (from < pile.x0 || to > pile.x0 + pile.width) return std::nullopt;
    float sum = 0.0f;
    int count = 0;
    for (float x = from; x <= to; x += Pile::column_width) {
        if (const auto column = pile.column_at(x)) {
            sum += pile.heights[*column];
            ++count;
        }
    }
    if (count == 0) return std::nullopt;
    return sum / static_cast<float>(count);
}

// Tries the first strip only, which must exist. A false return leaves the world unchanged, as ids
// are drawn after the last check.
bool start_build(World& world) {
    if (world.snowballs.size() > 23 || find_snowmen(world.snowballs).size() >= 4) return false;
    const MonitorStrip& strip = world.strips.front();
    if (strip.excluded) return false;
    const float left = strip.x0;
    const float width = std::max(strip.x1 - left, 1.0f);
    // Somewhere in the middle half of the strip; the points at 40% and 60% are offered as
    // alternatives.
    const float wanted = left + 0.25f * width + 0.5f * width * rng_unit();
    const float spot =
        place_on_strip(world, 0, {wanted, left + 0.4f * width, left + 0.6f * width}, 34.0f, GroundThingKind::None);

    constexpr float run_up = 126.0f;
    // The left side needs room for the run-up. With room on both sides chance decides; if the
    // right side lacks it, the left is taken.
    const bool from_left = left < spot - run_up && (rng_unit() < 0.5f || spot + run_up > left + width);
    AutoSnowmanBuild build;
    build.dir = from_left ? 1.0f : -1.0f;
    build.start_x = spot - 96.0f * build.dir;
    build.target_x = spot;
    // For a spot at 500 approached from the left, the balls start at 404 and the snow is measured
    // from 394 to 510. Its mean depth must be at least 10.
    const auto depth =
        mean_depth(world.ground_pile, std::min(spot, build.start_x) - 10.0f, std::max(spot, build.start_x) + 10.0f);
    if (!depth || *depth < 10.0f) return false;

    // All three ids are reserved now, though the second and third ball are made only in later
    // stages.
    for (uint32_t& id : build.ids) id = world.next_snowball_id++;
    add_rolling_ball(world, build.ids[0], build.start_x);
    world.auto_build = build;
    return true;
}

// Doesn't run during a build, so the wait continues after the snowman is done or abandoned. It is
// 10 s while balls or items are in use, 30 s when something else disturbs or no place is found,
// and 20 to 30 minutes after a start.
void wait_for_build(World& world, float dt) {
    world.auto_snowman_timer -= dt;
    if (world.auto_snowman_timer > 0.0f) return;
    const bool in_use = world.held.snowball || world.held.loose_item || world.held.scooped ||
                        std::any_of(world.snowballs.begin(), world.snowballs.end(), [](const Snowball& ball) {
                            return ball.airborne || ball.held || ball.building || ball.pop_state;
                        });
    const bool disturbed = world.scene_director.running() || world.snowplow.active || world.santa_visit.flying ||
                           world.slingshot.aiming || world.held.tree;
    if (in_use) {
        world.auto_snowman_timer = 10.0f;
    } else if (disturbed || !start_build(world)) {
        world.auto_snowman_timer = 30.0f;
    } else {
        world.auto_snowman_timer = 1200.0f + 600.0f * rng_unit();
    }
}

// Faces of the snowmen.

bool comes_flying(const Snowball& ball, const Snowball& head) {
    if (ball.id == head.id || ball.stacked || ball.held) return false;
    const float pace = std::hypot(ball.vx, ball.vy);
    // A ball on the ground must be faster than one in the air to cause alarm: above 140 instead of
    // 90. Its direction plays no part.
    if (!(pace > 90.0f) || !(ball.airborne || pace > 140.0f)) return false;
    // A ball of radius 8 startles a head of radius 10 from less than 80 away.
    return std::hypot(ball.x - head.x, ball.y - head.y) < ball.radius + 2.6f * head.radius + 46.0f;
}

bool has_company(const World& world, const Settings& settings, const Snowball& head) {
    const float reach = 120.0f * std::max(world.character_scale, 0.6f);
    const auto near = [&](float x, float y) {
        // A y of 0 or less stands for the ground, so the real height has to be fetched.
        const float feet = y > 0.0f ? y : strip_ground_y(world, x);
        // From 30 above the centre of the head to 260 below it, so company at the snowman's foot
        // counts but not what walks high above.
        return std::fabs(x - head.x) < reach && feet > head.y - 30.0f && feet < head.y + 260.0f;
    };
    if (settings.fox_on && world.fox.present && near(world.fox.x, world.fox.y)) return true;
    return settings.cute_pet_on && std::any_of(world.companions.begin(), world.companions.end(),
                                               [&](const Pet& pet) { return near(pet.x, pet.y); });
}

// Fire, or the snow being swept away.
bool in_danger(const World& world, const Snowball& head) {
    // Sweeping alarms the snowmen wherever they stand; the fire only those near it.
    if (world.pile_clear_timer > 0.0f) return true;
    if (!world.campfire.enabled) return false;
    return std::fabs(world.campfire.x - head.x) < 110.0f * unit_scale(world) &&
           std::fabs(head.y - world.strips.front().ground) < 260.0f;
}

void make_faces(World& world, const TickContext& tick) {
    for (Snowball& head : world.snowballs) {
        if (head.role != SnowballRole::Head || head.hidden) continue;
        const bool alarmed = std::any_of(world.snowballs.begin(), world.snowballs.end(),
                                         [&](const Snowball& ball) { return comes_flying(ball, head); });
        // The fright lasts 1.1 s after the last ball has gone, and runs down even while another
        // face is shown.
        head.startle_time = alarmed ? 1.1f : std::max(head.startle_time - tick.dt, 0.0f);

        SnowmanFace face = SnowmanFace::Content;
        // The order is the priority: danger hides surprise, surprise hides sadness, and any bit in
        // accessory_flags hides delight.
        if (in_danger(world, head)) {
            face = SnowmanFace::Nervous;
        } else if (head.startle_time > 0.0f) {
            face = SnowmanFace::Surprised;
        } else if (head.accessory_flags != 0) {
            face = SnowmanFace::Sad;
        } else if (has_company(world, tick.settings, head)) {
            face = SnowmanFace::Delighted;
        }
        // Time spent in the present expression; a change of face restarts it from 0.
        head.expression_time = face == head.expression ? head.expression_time + static_cast<double>(tick.dt) : 0.0;
        head.expression = face;
    }
}

}  // namespace

void snow_phase(World& world, TickContext& tick) {
    step_icicles(world, tick);
    // The icicles have had their step by now, so they go on when the snowball toys are switched
    // off.
    if (!world.snowball_toys_enabled) return;

    if (world.held.snowball) {
        drag_held_snowball(world, tick.dt, tick.pointer.x, tick.pointer.y);
    } else if (!world.slingshot.aiming && !world.held.tree && !world.held.loose_item) {
        cursor_scoop_update(world, tick.pointer.x, tick.pointer.y);
    }
    update_snowballs(world, tick.dt);
    step_loose_items(world, tick);
    if (world.auto_build) {
        step_build(world, tick.dt);
    } else {
        wait_for_build(world, tick.dt);
    }
    step_hop_builds(world, tick.dt);
    make_faces(world, tick);
}
