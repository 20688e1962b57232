/*
 * Advances the marks that moving things leave in the world by one tick, and smooths the pointer's
 * speed on the way. The held ice ledge grows from the pointer's position, while walkers are
 * reduced to a common Walker record so that one routine can decide whether and where a print
 * appears. The state lives in World: lists with upper limits, timers and running averages, which
 * the helpers change in place. Randomness decides where icicles, sparkles and ripples turn up.
 */
#include "base/num.h"
#include "base/random_range.h"
#include "base/vectors.h"
#include "world/queries.h"
#include "world/tick/tick.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>

// What is drawn or left behind: ice ledges, footprints, ripples; and the way of the shooting stars.

namespace {

// --- The ice brush.

void add_point(IceLedge& ledge, Vec2 point) {
    constexpr float column_width = 6;
    ledge.points.push_back(point);
    // Icicles are measured from the left end.
    const float grown_left = std::max(ledge.x_min - point.x, 0.0f);
    // Since dx counts from x_min, moving the left end would drag the icicles along. With x_min at
    // 100, a new point at 88 gives grown_left 12, so an icicle with dx 5 gets 17 and still hangs
    // at 105. This must happen before x_min changes.
    for (LedgeIcicle& icicle : ledge.icicles) icicle.dx += grown_left;
    ledge.x_min = std::fmin(ledge.x_min, point.x);
    ledge.x_max = std::fmax(ledge.x_max, point.x);
    float sum = 0;
    for (const Vec2 each : ledge.points) sum += each.y;
    // The ledge is level at the mean height of its points, so every new point shifts the whole of
    // it a little.
    ledge.y = sum / static_cast<float>(ledge.points.size());
    // A ledge 50 wide needs ceil(50 / 6) = 9 columns. There are at least two, and the list never
    // shrinks, so snow already there stays.
    const float columns = std::max(std::ceil((ledge.x_max - ledge.x_min) / column_width), 2.0f);
    ledge.snow.resize(std::max(ledge.snow.size(), to_whole<size_t>(columns)));
}

void draw_ledge(World& world, const TickContext& tick) {
    constexpr float least_way = 6;
    constexpr size_t most_icicles = 24;
    if (!world.held.ledge || !tick.settings.ice_brush_on) return;
    const auto ledge = std::find_if(world.ice_ledges.begin(), world.ice_ledges.end(),
                                    [&](const IceLedge& each) { return each.id == *world.held.ledge; });
    if (ledge == world.ice_ledges.end()) return;

    // Keeps the brush 24 above the ground, but the limit is never less than 56. As that exceeds
    // the upper bound of 54, the range in the next line can't turn inside out on a very low strip.
    const float lowest = std::max(strip_ground_y(world, tick.pointer.x) - 24, 56.0f);
    const Vec2 point{tick.pointer.x, std::min(std::max(tick.pointer.y, 54.0f), lowest)};
    if (ledge->points.empty() || length_of(point - ledge->points.back()) >= least_way) {
        add_point(*ledge, point);
        // Rolled only when a point was added, so a resting pointer grows no icicles. x_min already
        // includes the point here, hence the distance can't be negative.
        if (rng_unit() < 0.35f && ledge->icicles.size() < most_icicles) {
            ledge->icicles.push_back({std::max(point.x - ledge->x_min, 2.0f), rng_between(6, 17)});
        }
    }
    if (rng_unit() < 0.35f && world.particles.size() < most_particles) {
        world.particles.push_back(
            spawn_sparkle(tick.pointer.x + rng_spread(16), tick.pointer.y + rng_spread(16), rng_spread(50), 0));
    }
}

// Needs dt above zero, and prev_cursor still holding the position of the last tick. Where that
// isn't finite, the speed counts as 0.
void measure_pointer(World& world, const TickContext& tick) {
    constexpr float fastest = 1800;  // px/s
    const auto speed = [&](float now, float last) {
        return std::isfinite(last) ? clamp_to((now - last) / tick.dt, -fastest, fastest) : 0.0f;
    };
    const Vec2 v{speed(tick.pointer.x, world.prev_cursor.x), speed(tick.pointer.y, world.prev_cursor.y)};
    // The length is capped again because two axes at 1800 each make about 2546. From rest, a
    // steady 1800 gives 504 after one tick and about 867 after two.
    world.pointer_speed = 0.28f * std::min(length_of(v), fastest) + 0.72f * world.pointer_speed;
    world.pointer_vx = 0.3f * v.x + 0.7f * world.pointer_vx;
    world.pointer_vy = 0.3f * v.y + 0.7f * world.pointer_vy;
}

// --- Footprints.

struct Walker {
    float x = 0;
    float y = 0;  // feet; 0 or less = on the ground
    std::optional<WindowHandle> window;
    bool paw = false;
    float reach = 0;  // how far its feet may be from the snow
};

// Adds nothing once 140 prints exist, or where the walker's surface has no snow depth to offer.
void leave_print(World& world, const Walker& walker) {
    constexpr size_t most_prints = 140;
    if (world.footprints.size() >= most_prints) return;
    const SnowballSurface surface = walker.window ? SnowballSurface::WindowTop : SnowballSurface::Ground;
    const std::optional<SnowDepth> snow = window_pile_depth_at(world, walker.x, surface, walker.window.value_or(0));
    // A y of 0 or less skips the height test, which is why the penguins can do with a reach of 0.
    // The negated comparison also turns away a y that is not a number.
    if (!snow || (walker.y > 0 && !(std::fabs(walker.y - snow->surface_y) < walker.reach))) return;
    // In deep snow a foot sinks in.
    const float y = snow->depth < 4.5f
                        ? snow->surface_y - 0.8f
                        : std::min(snow->surface_y + clamp_to(0.25f * snow->depth, 1.6f, 3.2f), snow->top_y - 1.5f);
    world.footprints.push_back({.x = walker.x, .y = y, .paw = walker.paw, .on_ground = !walker.window});
}

bool leaves_paw_prints(Species species) {
    return build_of(species) != PetBuild::Bird;
}

void leave_prints(World& world) {
    const float scale = unit_scale(world);
    const Fox& fox = world.fox;
    // Relies on the order of FoxState: whatever is declared before Idle leaves prints.
    if (fox.is_free() && fox.state < FoxState::Idle) leave_print(world, {fox.x, fox.y, fox.ride, true, 6 * scale});
    for (const Pet& pet : world.companions) {
        const bool walks =
            pet.action == PetAction::Walk || pet.action == PetAction::Sliding || std::fabs(pet.vx) > 14 * scale;
        if (!pet.active || pet.carried || pet.busy() || !walks) continue;
        leave_print(world, {pet.x, pet.y, pet.perch, leaves_paw_prints(pet.species), 5 * scale});
    }
    const Penguin& leader = world.penguin_leader;
    if (leader.active && !leader.held) leave_print(world, {leader.x, 0, leader.window});
    for (const Penguin& chick : leader.followers) {
        if (chick.active) leave_print(world, {chick.x, 0, chick.window});
    }
}

// Prints age on each tick, but new ones come at most once per 0.18 s; at 60 ticks a second that is
// every 11th tick. The timer restarts from 0, so a long tick doesn't cause a burst of prints.
void step_prints(World& world, float dt) {
    constexpr float interval = 0.18f;
    for (Footprint& print : world.footprints) print.age += dt;
    retain_live_pile_glints(world);
    world.footprint_timer += dt;
    if (world.footprint_timer < interval) return;
    world.footprint_timer = 0;
    leave_prints(world);
}

// --- Rain on wet ground, and the sky.

void step_ripples(World& world, float dt) {
    constexpr size_t enough_ripples = 36;
    // The test also does the ageing, which works because erase_if asks it exactly once per ripple.
    std::erase_if(world.ripples, [dt](Ripple& ripple) { return (ripple.age += dt) >= ripple.life; });
    if (world.weather_effect != WeatherEffect::Rain || world.ripples.size() >= enough_ripples) return;
    if (rng_unit() >= 0.14f || world.strips.empty()) return;
    const std::vector<size_t> wet = collect_enabled_strips(world.strips);
    const size_t choice = wet.empty() ? 0 : wet[static_cast<size_t>(rng_index(static_cast<int>(wet.size())))];
    const MonitorStrip& strip = world.strips[choice];
    const float left = strip.x0 + 20;
    // Keeps the range at least 20 wide: on a strip 50 wide, right becomes x0 + 40 instead of x0 +
    // 30, with left at x0 + 20.
    const float right = std::max(strip.x1 - 20, strip.x0 + 40);
    world.ripples.push_back({rng_between(left, right), strip.ground - 1.5f, 0, 0.25f});
}

void move_shooting_stars(World& world, const TickContext& tick) {
    constexpr float margin = 140;
    std::erase_if(world.shooting_stars, [&](ShootingStar& star) {
        star.age += tick.dt;
        star.x += star.vx * tick.dt;
        star.y += star.vy * tick.dt;
        return !(star.age < star.life && star.x > tick.outer.x0 - margin && star.x < tick.outer.x1 + margin);
    });
}

}  // namespace

void print_phase(World& world, TickContext& tick) {
    draw_ledge(world, tick);
    measure_pointer(world, tick);
    step_prints(world, tick.dt);
    step_ripples(world, tick.dt);
    move_shooting_stars(world, tick);
}
