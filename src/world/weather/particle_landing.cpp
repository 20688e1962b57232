/*
 * Decides whether a particle that has just moved came down on something, and leaves its trace
 * there: snow, a resting leaf, a wet spot or a splash. `land_particle` packs the move into a
 * `Fall` and tries ice ledges, windows, icons and the ground in turn; the first that returns true
 * ends the search, so the order is a priority. Surfaces are tested against the way from the old
 * position to the new one, so `old` must be where the particle was before this tick.
 * `visible_windows` must run from the nearest window to the farthest, since the tests for covered
 * places split it by index.
 */
#include "base/num.h"
#include "base/random.h"
#include "world/queries.h"
#include "world/weather/falling.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr size_t most_splashes = 35;  // from which on no new ones are made in a tick
constexpr size_t most_ripples = 64;
constexpr size_t most_spots = 36;
constexpr float ledge_cell = 6.0f;  // px
constexpr float ledge_depth = 14.0f;
constexpr float ripple_life = 0.25f;   // s
constexpr float deepest_snow = 48.0f;  // px on a window

// A falling particle between two ticks, and where its splashes go.
struct Fall {
    World& world;
    const TickContext& tick;
    Particle& p;
    Vec2 old;
    std::vector<Particle>& splashes;

    // y grows downwards. Only one end is included, so a line is crossed in one tick alone: with
    // the line at 500, 495 to 500 doesn't count, but 500 to 505 does.
    bool crosses(float line) const { return old.y <= line && line < p.y; }
    // Puffs land like other flakes but add nothing to the pile.
    bool leaves_snow() const { return p.source != source_puff && p.source != source_fox_puff; }

    // Shed from there a moment ago.
    bool comes_from(const WindowRect& window) const {
        return p.source == static_cast<int64_t>(window.handle) && world.world_time < p.stamp;
    }
    bool just_left(int64_t source) const { return p.source == source && world.world_time < p.stamp; }

    // Snow for the column that it hits: by size, or a fixed amount for a lump.
    float snow(float for_size, float for_lump) const { return p.burst ? for_lump : for_size * p.size; }
};

bool hidden_behind(std::span<const WindowRect> windows, float x, float y) {
    return std::any_of(windows.begin(), windows.end(), [=](const WindowRect& window) { return window.holds(x, y); });
}

// A resting leaf has no kind, so a petal must be marked by its shape.
uint8_t leaf_shape(const Particle& p) {
    return p.kind == ParticleKind::Petal ? petal_shape : p.shape;
}

struct Splash {
    float drift;   // px/s to either side, of all streaks
    float spread;  // px/s that part them
    float lift;
};

// Two to four streaks that fan out, and a ring.
void splash(Fall& fall, float y, float ripple_y, const Splash& kind) {
    // Checked once for the whole splash, so one that has begun gets all its streaks.
    if (fall.splashes.size() > most_splashes) return;
    // Never below 2, as the spread divides by count - 1; the inner `min` guards against a product
    // that rounds up to 3.
    const int count = 2 + std::min(to_whole<int>(std::floor(3.0f * rng_unit())), 2);
    for (int j = 0; j < count; ++j) {
        // Runs evenly from -1 to 1, for three streaks -1, 0, 1. The outer ones rise with only
        // three quarters of the speed of a middle one.
        const float a = 2.0f * static_cast<float>(j) / static_cast<float>(count - 1) - 1.0f;
        const float drift = kind.drift * (2.0f * rng_unit() - 1.0f);
        const float vx = drift + (26.0f * rng_unit() + kind.spread) * a;
        const float vy = -(1.0f - a * a / 4.0f) * (24.0f * rng_unit() + kind.lift);
        fall.splashes.push_back(spawn_streak(fall.p.x + 1.5f * a, y, vx, vy));
    }
    if (fall.world.ripples.size() < most_ripples) {
        fall.world.ripples.push_back({fall.p.x, ripple_y, 0.0f, ripple_life});
    }
}

bool lands_on_ledge(Fall& fall) {
    const Particle& p = fall.p;
    for (IceLedge& ledge : fall.world.ice_ledges) {
        // Ledges narrower than 14 px catch nothing; 3 px beyond either end still count.
        if (!(ledge.x_max - ledge.x_min >= 14.0f && p.x >= ledge.x_min - 3.0f && p.x <= ledge.x_max + 3.0f)) continue;
        const float x = clamp_to(p.x, ledge.x_min, ledge.x_max);
        float* cell = nullptr;
        if (!ledge.snow.empty()) {
            const auto index = to_whole<size_t>(std::floor((x - ledge.x_min) / ledge_cell));
            // At the right end the division can give one past the last cell: 60 px / 6 = 10, while
            // ten cells end at 9.
            cell = &ledge.snow[std::min(index, ledge.snow.size() - 1)];
        }
        const float surface = ice_ledge_y(ledge, x) - 4.0f - (cell ? *cell : 0.0f);
        // Wider than `crosses`: a flake that began up to 5 px below the surface still lands, for
        // instance when others have just raised the snow over it.
        if (!(fall.old.y <= surface + 5.0f && p.y >= surface - 1.0f)) continue;
        if (cell && fall.leaves_snow()) *cell = std::min(*cell + fall.snow(0.22f, 1.4f), ledge_depth);
        return true;
    }
    return false;
}

// A flake that the wind drives against the side of a window slips down along it, until the wind has it back below.
void bounce_off_windows(Fall& fall) {
    Particle& p = fall.p;
    const std::span<const WindowRect> windows = fall.world.visible_windows;
    constexpr float depth = 52.0f;  // px behind the edge that still count as its side
    for (size_t k = 0; k < windows.size(); ++k) {
        const WindowRect& window = windows[k];
        if (!(p.y > window.top + 1.0f && p.y < window.bottom - 1.0f) || fall.comes_from(window)) continue;
        // The flake must have been outside, or at most 3 px inside, before the move. With the edge
        // at 500 that is old x up to 503 and new x from 498.5 to 552; one that was already deep
        // behind the window is left alone.
        const bool left = p.x <= window.left + depth && fall.old.x <= window.left + 3.0f && p.x >= window.left - 1.5f;
        const bool right =
            !left && fall.old.x >= window.right - 3.0f && p.x <= window.right + 1.5f && p.x >= window.right - depth;
        if (!left && !right) continue;
        const float direction = left ? -1.0f : 1.0f;
        const float side_x = left ? window.left - 2.5f : window.right + 2.5f;
        // A nearer window covers this edge, so nobody would see the flake slide there.
        if (hidden_behind(windows.first(k), side_x, p.y)) continue;
        if (rng_unit() < 0.6f) return;  // lost behind the window, or they would fall as a rope
        p.x = side_x + direction * 0.35f * (19.0f * rng_unit() + 3.0f);
        p.vx = direction * (22.0f * rng_unit() + 8.0f);
        // Raises only slow flakes, to 90..120 px/s; faster ones keep their speed.
        if (p.vy < 90.0f) p.vy = 90.0f + 30.0f * rng_unit();
        return;
    }
}

// Once the window has its 36 spots, a new one replaces a random old one in a quarter of the cases,
// so the list stays bounded but keeps changing.
void wet_window(Fall& fall, const WindowRect& window) {
    std::vector<WindowSpot>& spots = fall.world.window_spots[window.handle];
    const WindowSpot spot = new_window_spot(fall.p.x - window.left);
    if (spots.size() < most_spots) {
        spots.push_back(spot);
    } else if (rng_unit() < 0.25f) {
        spots[static_cast<size_t>(rng_index(static_cast<int>(spots.size())))] = spot;
    }
    if (rng_unit() < 0.32f) splash(fall, window.top - 0.5f, window.top - 0.5f, {6.0f, 18.0f, 22.0f});
}

// False when the window has no pile, the column is blocked or the flake is still above the snow;
// the caller then goes on to farther windows.
bool lands_in_window_snow(Fall& fall, const WindowRect& window) {
    if (fall.world.weather_effect != WeatherEffect::Snow) return false;
    const auto found = fall.world.window_piles.find(window.handle);
    if (found == fall.world.window_piles.end()) return false;
    Pile& pile = found->second;
    const auto column = pile.column_at(fall.p.x);
    if (!column || pile.blocked[*column] || !fall.crosses(pile.top_y - pile.heights[*column])) return false;
    if (fall.leaves_snow()) {
        pile.deposit_on_window(static_cast<int>(*column), fall.snow(0.42f, 1.1f), fall.tick.wind_base,
                               fall.tick.settings.amount);
    }
    return true;
}

// What passes in front of the windows lands only where a top lies over a farther window: nothing else gets there.
bool lands_on_window(Fall& fall) {
    const Particle& p = fall.p;
    const std::span<const WindowRect> windows = fall.world.visible_windows;
    for (size_t k = 0; k < windows.size(); ++k) {
        const WindowRect& window = windows[k];
        // Snow can rise up to 48 px above the top, so a particle higher than that can't touch it
        // yet, and one that began below the top has missed it.
        if (fall.old.y > window.top + 1.0f || p.y < window.top - deepest_snow) continue;  // most are elsewhere
        if (!(p.x >= window.left + 2.0f && p.x <= window.right - 2.0f) || fall.comes_from(window)) continue;
        // The windows after k are the farther ones.
        if (p.passes_windows && !hidden_behind(windows.subspan(k + 1), p.x, window.top - 1.0f)) continue;
        if (fall.tick.settings.keep_active_clear && fall.world.active_window == window.handle) continue;
        if (p.kind == ParticleKind::Snowflake) {
            if (lands_in_window_snow(fall, window)) return true;
            // Missing this pile doesn't rule out a farther window at the same x.
            continue;
        }
        // Leaves and rain meet the bare top edge, and only where no nearer window covers it.
        if (!fall.crosses(window.top) || hidden_behind(windows.first(k), p.x, window.top - 1.0f)) continue;
        if (p.kind == ParticleKind::RainDrop) {
            wet_window(fall, window);
        } else {
            rest_leaf_on_window(fall.world, window.handle, p.x - window.left, window.right - window.left, p.size,
                                p.angle, p.variant, leaf_shape(p));
        }
        return true;
    }
    return false;
}

// Puffs are refused outright and fall on past the icons, as does snow that has just come off a
// cap.
bool lands_on_icon(Fall& fall) {
    if (!fall.leaves_snow() || fall.just_left(source_icon_snow)) return false;
    for (IconCap& cap : fall.world.icon_caps) {
        Pile& pile = cap.cap_pile;
        if (!(fall.p.x >= pile.x0 + 1.0f && fall.p.x <= pile.x0 + pile.width - 1.0f)) continue;
        const auto column = pile.column_at(fall.p.x);
        if (!column || pile.blocked[*column] || !fall.crosses(pile.top_y - pile.heights[*column])) continue;
        // A full cap lets the flake fall on, with no look at other caps.
        if (pile.heights[*column] >= pile.capacities[*column] - 0.05f) return false;
        pile.deposit(static_cast<int>(*column), fall.snow(0.16f, 0.8f));
        return true;
    }
    return false;
}

// On a strip with a taskbar, a pile of another kind grows about twice as fast: size 3 adds 0.36,
// or 0.74 there.
void deposit_on_ground(Fall& fall, const MonitorStrip& strip, Pile& pile, size_t column) {
    const auto index = static_cast<int>(column);
    if (pile.kind == PileKind::Taskbar) {
        pile.deposit_on_taskbar(index, fall.snow(0.62f, 1.3f), fall.tick.wind_base, fall.tick.settings.amount);
    } else {
        pile.deposit(index, fall.snow(0.12f, 1.6f) * (strip.has_taskbar ? 2.05f : 1.0f));
    }
}

bool lands_in_ground_snow(Fall& fall, size_t index) {
    World& world = fall.world;
    Pile* pile = strip_pile(world, index);
    if (!pile) return false;
    const auto column = pile->column_at(fall.p.x);
    if (!column) return false;
    const float surface = pile->top_y - pile->heights[*column];
    // With several monitors a flake that was already more than 12 px below the surface is let
    // through; with a single one any depth counts, so a fast flake can't slip past.
    if (!(fall.p.y > surface) || !(world.strips.size() == 1 || fall.old.y <= surface + 12.0f)) return false;
    // A blocked column still ends the flake, but gets no snow.
    if (!pile->blocked[*column] && fall.leaves_snow()) {
        deposit_on_ground(fall, world.strips[index], *pile, *column);
    }
    return true;
}

bool lands_on_ground(Fall& fall) {
    World& world = fall.world;
    const Particle& p = fall.p;
    // Looked up with the old y, because the new one may already lie beyond the strip that the
    // particle fell onto.
    const auto index = landing_strip(world.strips, p.x, fall.old.y);
    if (!index) return false;
    const MonitorStrip& strip = world.strips[*index];
    const bool near = world.strips.size() == 1 || fall.old.y <= strip.y1 + 12.0f;
    // On an excluded monitor everything ends at the ground without a trace.
    if (strip.excluded) return near && p.y >= strip.ground;

    switch (p.kind) {
        case ParticleKind::Leaf:
        case ParticleKind::Petal:
            if (!near || !(p.y >= strip.ground - 2.0f) || fall.just_left(source_ground_leaf)) return false;
            // Behind a window the leaf just ends, as nobody would see it lie there.
            if (!hidden_behind(world.visible_windows, p.x, strip.ground - 2.0f)) {
                // The same x and old y as in the lookup above, so `rest_leaf_on_ground` finds the
                // same strip.
                rest_leaf_on_ground(world, {p.x, fall.old.y}, p.size, p.angle, p.variant, leaf_shape(p));
            }
            return true;
        case ParticleKind::RainDrop:
            if (!near || !(p.y >= strip.ground)) return false;
            if (rng_unit() < 0.26f) splash(fall, strip.ground - 0.8f, strip.ground - 1.0f, {5.0f, 16.0f, 18.0f});
            return true;
        default:
            // Where no snow lies, the flakes that somebody naps in melt on the ground.
            if (world.weather_effect != WeatherEffect::Snow) return near && p.y >= strip.ground;
            return lands_in_ground_snow(fall, *index);
    }
}

}  // namespace

// True means that the particle has come down and is done with. Otherwise it flies on, though
// `bounce_off_windows` may have changed its place and speed.
bool land_particle(World& world, const TickContext& tick, Particle& particle, Vec2 old,
                   std::vector<Particle>& splashes) {
    Fall fall{world, tick, particle, old, splashes};
    const bool flake = particle.kind == ParticleKind::Snowflake;
    // Flakes can also fly in other weather, but then they find no ledge or icon to settle on.
    const bool settles = flake && world.weather_effect == WeatherEffect::Snow;
    if (settles && lands_on_ledge(fall)) return true;
    if (tick.settings.pile_on_windows) {
        // Must come before the landing tests, since it can move the flake sideways out of the
        // window's range.
        if (flake && !particle.passes_windows) bounce_off_windows(fall);
        if (lands_on_window(fall)) return true;
    }
    if (settles && !particle.passes_windows && tick.settings.snow_on_icons && lands_on_icon(fall)) return true;
    return lands_on_ground(fall);
}

// Covers what ends without landing: below the screens, behind a window or over an excluded
// monitor. Only lumps are dropped for being too far to the side.
bool is_out_of_sight(const World& world, const TickContext& tick, const Particle& particle) {
    const float x = particle.x;
    const float y = particle.y;
    if (y > tick.outer.y1 + 25.0f) return true;
    if (particle.burst && (x < tick.outer.x0 - 100.0f || x > tick.outer.x1 + 100.0f)) return true;
    if (!particle.passes_windows && hidden_behind(world.visible_windows, x, y)) return true;
    const auto index = landing_strip(world.strips, x, y);
    // An excluded monitor hides particles from 40 px above its top edge down to its lower edge, as
    // far as `landing_strip` assigns them to it.
    if (!index || !world.strips[*index].excluded) return false;
    return y >= world.strips[*index].y0 - 40.0f && y < world.strips[*index].y1;
}
