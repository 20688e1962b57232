/*
 * Finds free places in the world and starts small effects at given points. place_on_strip tries
 * the wanted spots, steps outward from the first, repeats that without the figures and at last
 * takes the least crowded spot. find_window_landing_spot looks for a visible window top and
 * otherwise steps out from under windows and panels to the ground. These searches only read the
 * world, so the caller has to put the thing there. sky_click and snow_puff_at change it: they add
 * particles, stars and sounds.
 */
#include "world/placement.h"

#include "base/num.h"
#include "base/random.h"
#include "world/queries.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace {

constexpr float gap_to_edge = 14;
constexpr float search_step = 16;

// Those who would have to step aside. They move on by themselves, so they only count while there is room elsewhere.
std::vector<Obstacle> figures_on_strip(const World& world, size_t strip) {
    const float scale = std::max(world.character_scale, 0.01f);
    std::vector<Obstacle> figures;
    const auto add = [&](float x, float half_width) {
        if (nearest_strip(world, x) == strip) figures.push_back({x, half_width});
    };
    for (const Pet& pet : world.companions) {
        if (pet.active && !pet.carried && !pet.busy()) add(pet.x, (pet.species == Species::SnowFox ? 23 : 22) * scale);
    }
    if (world.fox.is_free()) add(world.fox.x, 26 * scale);
    for (const GroundThing& thing : ground_things(world)) {
        if (thing.passing > 0) add(thing.x, thing.passing);
    }
    return figures;
}

// The least room between the place and any obstacle.
float clearance(float x, float half_width, const std::vector<Obstacle>& obstacles) {
    // With no obstacles this stays at the largest float, so roomiest_place keeps its first spot.
    // An overlap makes the result negative, and the least bad spot still wins.
    float least = std::numeric_limits<float>::max();
    for (const Obstacle& other : obstacles) {
        least = std::min(least, std::fabs(x - other.x) - (other.half_width + half_width));
    }
    return least;
}

float roomiest_place(float low, float high, float half_width, const std::vector<Obstacle>& obstacles) {
    float best = low;
    float most = clearance(low, half_width, obstacles);
    for (float x = low + search_step; x <= high; x += search_step) {
        const float room = clearance(x, half_width, obstacles);
        if (room <= most) continue;
        best = x;
        most = room;
    }
    return best;
}

// The highest window top at the height of `y` or below it. A little lift lets a thing drop onto the window it touches.
const SurfaceSpan* window_top_below(const World& world, const std::vector<SurfaceSpan>& surfaces, float x, float y) {
    for (const SurfaceSpan& surface : surfaces) {
        // A top up to 40 above y is accepted: for y = 500 that is 460 or lower on the screen. The
        // outer 8 px at both ends don't carry anything.
        if (surface.is_ice() || surface.top < y - 40 || x < surface.left + 8 || x > surface.right - 8) continue;
        const auto window = std::find_if(world.windows.begin(), world.windows.end(),
                                         [&](const WindowRect& other) { return other.handle == surface.handle; });
        // Windows earlier in the list lie in front, so only those before the surface's own window
        // can hide it. If its handle isn't in the list, the search ended at the end and all
        // windows are checked.
        const bool hidden = std::any_of(world.windows.begin(), window,
                                        [&](const WindowRect& front) { return front.holds(x, surface.top - 4); });
        if (!hidden) return &surface;
    }
    return nullptr;
}

// The nearer end, or the other one when no monitor is there.
std::optional<float> way_out(const World& world, float x, float left, float right) {
    // Puts the nearer end first for the loop; at equal distance the left one is tried first.
    if (x - left > right - x) std::swap(left, right);
    for (const float end : {left, right}) {
        if (strip_under(world, end)) return end;
    }
    return std::nullopt;
}

// Out from under the windows that reach down to the ground; stays when they leave no room.
float clear_of_windows(const World& world, float x, float half_width) {
    float free_x = x;
    // The way out from under one window may lead under the next, or onto a strip with another
    // ground, so both are looked up anew after a move. After four moves, or with no end on a
    // monitor, the original x is returned.
    for (int tries = 0; tries < 4; ++tries) {
        const float ground = strip_ground_y(world, free_x);
        const auto window = std::find_if(world.windows.begin(), world.windows.end(),
                                         [&](const WindowRect& other) { return other.holds(free_x, ground - 4); });
        if (window == world.windows.end()) return free_x;
        const auto end = way_out(world, free_x, window->left - half_width - 4, window->right + half_width + 4);
        if (!end) return x;
        free_x = *end;
    }
    return x;
}

// side is -1 or 1. The crumb starts 0.55 to 1.3 widths out on that side and flies further outward
// and up, since y grows downward.
void add_crumb(World& world, float side, float x, float y, float width, float height) {
    WandSparkle crumb;
    crumb.x = x + side * (0.55f + 0.75f * rng_unit()) * width;
    crumb.y = y - (0.25f + 0.7f * rng_unit()) * height;
    crumb.vx = side * (14 + 18 * rng_unit());
    crumb.vy = -(18 + 26 * rng_unit());
    crumb.angle = two_pi * rng_unit();
    crumb.life = 0.48f + 0.24f * rng_unit();
    crumb.size = 4.2f + 2.6f * rng_unit();
    world.wand_sparkles.push_back(crumb);
}

}  // namespace

std::vector<Obstacle> collect_obstacles(const World& world, GroundThingKind kind) {
    std::vector<Obstacle> obstacles;
    for (const GroundThing& thing : ground_things(world)) {
        // A thing's own kind is left out, or it would be in its own way when it is placed anew.
        if (thing.kind != kind && thing.room > 0) obstacles.push_back({thing.x, thing.room});
    }
    return obstacles;
}

float clear_of_panels(const World& world, float x, float half_width) {
    for (const Obstacle& panel : panels_on_ground(world)) {
        const float reach = panel.half_width + half_width;
        // For a panel at 500 with half width 40 and a thing with half width 20, reach is 60: x =
        // 490 moves to 440, the nearer end, rather than to 560.
        if (std::fabs(x - panel.x) < reach) return way_out(world, x, panel.x - reach, panel.x + reach).value_or(x);
    }
    return x;
}

size_t first_open_strip(const World& world) {
    const std::vector<size_t> open = strips_with_effects(world.strips);
    return open.empty() ? 0 : open.front();
}

bool on_dark_strip(const World& world, float x) {
    const std::optional<size_t> strip = strip_under(world, x);
    return strip && world.strips[*strip].switched_off;
}

float place_on_strip(const World& world, size_t strip, const std::vector<float>& candidates, float half_width,
                     GroundThingKind kind) {
    const bool known = strip < world.strips.size();
    const float left = known ? world.strips[strip].x0 + icon_band_on(world, strip) : 0.0f;
    const float right = known ? world.strips[strip].x1 : world.world_width;
    const float high = right - half_width - gap_to_edge;
    // On a strip too narrow for the thing, low falls back to high and the range shrinks to one
    // point: 0 to 100 with half width 60 gives 26 for both.
    const float low = std::min(left + half_width + gap_to_edge, high);

    const std::vector<Obstacle> obstacles = collect_obstacles(world, kind);
    std::vector<Obstacle> figures = figures_on_strip(world, strip);
    const float apart = half_width + 14 * std::max(world.character_scale, 0.01f);
    // Holds figures by reference. Clearing the list further down is what lets the second search
    // ignore them, so a copy in the capture would make that search pointless.
    const auto free = [&](float x) {
        return ground_spot_free(world, strip, x, half_width, obstacles) &&
               std::none_of(figures.begin(), figures.end(), [&](const Obstacle& figure) {
                   return std::fabs(x - figure.x) < figure.half_width + apart;
               });
    };
    const auto search = [&]() -> std::optional<float> {
        for (const float candidate : candidates) {
            const float x = clamp_to(candidate, low, high);
            if (std::isfinite(candidate) && free(x)) return x;
        }
        const float wanted = candidates.empty() || !std::isfinite(candidates[0]) ? (low + high) / 2 : candidates[0];
        const float start = clamp_to(wanted, low, high);
        // Walks outward in steps of 16, right before left: from 300 it tries 316, 284, 332, 268.
        // The first free spot is therefore also about the nearest.
        for (float offset = search_step; offset <= high - low; offset += search_step) {
            if (start + offset <= high && free(start + offset)) return start + offset;
            if (start - offset >= low && free(start - offset)) return start - offset;
        }
        return std::nullopt;
    };

    if (const std::optional<float> x = search()) return *x;
    if (!figures.empty()) {
        figures.clear();
        if (const std::optional<float> x = search()) return *x;
    }
    return roomiest_place(low, high, half_width, obstacles);
}

bool snowman_spot_is_free(const World& world, float x, float radius, Span ends, std::span<const Obstacle> placed) {
    const float icons = icon_band_on(world, nearest_strip(world, x));
    // Written as a negated range so that a NaN x, which fails both comparisons, is refused too.
    // The icon band takes room at the left end only.
    if (!(x >= ends.x0 + icons + radius + 16 && x <= ends.x1 - radius - 16)) return false;
    for (const Obstacle& other : collect_obstacles(world, GroundThingKind::None)) {
        if (std::fabs(x - other.x) < other.half_width + radius + 10) return false;
    }
    return std::ranges::none_of(
        placed, [&](const Obstacle& other) { return std::fabs(x - other.x) < other.half_width + radius + 12; });
}

std::optional<LandingSpot> find_window_landing_spot(const World& world, float x, float y, float half_width) {
    if (!std::isfinite(x) || !std::isfinite(y)) return std::nullopt;
    std::vector<SurfaceSpan> surfaces;
    fairy_light_anchors(world, surfaces);
    if (const SurfaceSpan* top = window_top_below(world, surfaces, x, y)) {
        return LandingSpot{SurfaceKind::WindowTop, top->handle, x, top->top};
    }
    const float free_x = clear_of_panels(world, clear_of_windows(world, x, half_width), half_width);
    // The ground is read at the moved x, since stepping aside may have led to another strip.
    return LandingSpot{SurfaceKind::Ground, 0, free_x, ground_at(world, free_x)};
}

void sky_click(World& world, float x, float y, WeatherEffect effect) {
    if (effect != WeatherEffect::Starfall) {
        world.fireworks_show.launch_rocket_to(x, y, landing_ground_y(world, x, y));
        return;
    }
    // It passes the point after this time.
    constexpr float lead = 0.22f;
    NightSky& sky = world.night_sky;
    ShootingStar star;
    const float side = xorshift64_unit(sky.rng) < 0.5f ? 1.0f : -1.0f;
    const float speed = 460 + 140 * xorshift64_unit(sky.rng);
    star.vx = side * speed;
    star.vy = (0.22f + 0.14f * xorshift64_unit(sky.rng)) * speed;
    // Sets the star back along its path by 0.22 seconds of flight, so that it crosses the clicked
    // point: at 500 px a second it starts 110 px to the side. Its life of 1.25 outlasts that lead.
    star.x = x - lead * star.vx;
    star.y = y - lead * star.vy;
    star.life = 1.25f;
    world.shooting_stars.push_back(star);
    world.sound_cues.push_back(SoundCue::Arpeggio);
}

void snow_puff_at(World& world, float x, float y, float width, float height) {
    world.sound_cues.push_back(SoundCue::SnowThump);
    // The cap is checked before each particle, so a full list cuts the puff short or drops it,
    // while the thump is still heard. The crumbs below have their own cap.
    for (int i = 0; i < 12 && world.particles.size() < most_particles; ++i) {
        const float puff_x = x + width * (1.7f * rng_unit() - 0.85f);
        const float puff_y = y - (1 + 7 * rng_unit());
        const float vx = 136 * rng_unit() - 68;
        const float vy = -(45 + 80 * rng_unit());
        world.particles.push_back(
            make_burst_particle(puff_x, puff_y, vx, vy, source_build_puff, world.world_time + 0.35));
    }
    float side = -1;
    for (int i = 0; i < 4 && world.wand_sparkles.size() < most_wand_sparkles; ++i) {
        add_crumb(world, side, x, y, width, height);
        side = -side;
    }
}
