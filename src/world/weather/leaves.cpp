/*
 * Turns falling leaves and petals into resting ones on the ground or on window tops, and sends
 * those of a vanished window back into the air. Both ways of coming to rest go alike: jitter x,
 * count the neighbours there, perhaps refuse the leaf, then make room and append it. Appending
 * keeps each list in order of age, and `make_room` relies on that when it takes the front as the
 * oldest. Refusal comes before making room, so a leaf that finds no place costs no older one.
 */
#include "world/weather/leaves.h"

#include "base/num.h"
#include "base/random.h"
#include "world/queries.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// Leaves gather round these shares of a monitor's width.
constexpr std::array<float, 3> heaps{0.16f, 0.5f, 0.83f};

// Makes room for one more: near the limit the oldest starts to fade, at the limit it goes.
void make_room(std::vector<RestingLeaf>& leaves, size_t fade_from, size_t limit) {
    if (leaves.size() >= fade_from) {
        // Skipping those that already fade lets each call start one more, so the fade moves from
        // the front of the list to the back.
        const auto oldest = std::find_if(leaves.begin(), leaves.end(), [](const auto& leaf) { return !leaf.fading; });
        if (oldest != leaves.end()) oldest->fading = true;
    }
    if (leaves.size() >= limit && !leaves.empty()) leaves.erase(leaves.begin());
}

// Fading leaves don't count, so a newcomer can take their place before they are gone.
float count_near(const std::vector<RestingLeaf>& leaves, float x, float radius) {
    return static_cast<float>(std::count_if(leaves.begin(), leaves.end(), [&](const RestingLeaf& leaf) {
        return !leaf.fading && std::fabs(leaf.x - x) < radius;
    }));
}

// With 28 px for each and bounds of 6 and 20, a width of 100 gives 3.57, rounded to 4 and raised
// to 6.
size_t limit_by_width(float width, float px_each, float least, float most) {
    return to_whole<size_t>(clamp_to(std::round(width / px_each), least, most));
}

// How far the neighbours lift a leaf that comes to lie at x; none when the place is full.
std::optional<float> lift_on_ground(const std::vector<RestingLeaf>& leaves, float x, const MonitorStrip& strip,
                                    bool petal) {
    // Petals are never refused; the lift stops growing at the seventh neighbour, as 7 * 0.35 =
    // 2.45 is cut to 2.2.
    if (petal) return std::min(0.35f * count_near(leaves, x, 18), 2.2f);
    const float width = std::max(strip.x1 - strip.x0, 40.0f);
    // On a strip 1920 px wide from x = 0 the heaps centre on about 307, 960 and 1594, each
    // reaching 46 px to either side.
    const bool in_heap = std::any_of(heaps.begin(), heaps.end(),
                                     [&](float share) { return std::fabs(x - (strip.x0 + share * width)) < 46; });
    const float near = count_near(leaves, x, in_heap ? 16.0f : 22.0f);
    // A heap takes a leaf with up to four neighbours within 16 px, the fourth lifting it by 3.4
    // px; with five it is full.
    if (in_heap) return near > 4 ? std::nullopt : std::optional(std::min(0.85f * near, 4.2f));
    // Outside the heaps one neighbour is enough to turn away about two leaves in three, which
    // keeps the ground between them thin.
    if (near >= 1 && rng_unit() < 0.65f) return std::nullopt;
    return std::min(0.35f * near, 1.2f);
}

}  // namespace

// Does nothing where `landing_strip` finds no strip. The list is shared by the ground of all
// monitors, so each leaf notes its strip for `keep_leaves_on_strips`.
void rest_leaf_on_ground(World& world, Vec2 at, float size, float angle, uint8_t variant, uint8_t shape) {
    const std::optional<size_t> under = landing_strip(world.strips, at.x, at.y);
    if (!under) return;
    const MonitorStrip& strip = world.strips[*under];
    const bool petal = shape == petal_shape;
    std::vector<RestingLeaf>& leaves = world.ground_leaves;

    RestingLeaf leaf;
    // The jitter is up to 5 px either way. On a very narrow strip the upper bound becomes x0 + 7,
    // so it can't drop below the lower one, x0 + 6.
    leaf.x = std::min(std::max(strip.x1 - 6, strip.x0 + 7), std::max(strip.x0 + 6, at.x + 10 * rng_unit() - 5));
    const std::optional<float> lift = lift_on_ground(leaves, leaf.x, strip, petal);
    if (!lift) return;
    const float height = rng_unit();
    leaf.y = (petal ? 3.6f * height - 1.4f : 4.4f * height - 1.6f) - *lift;
    leaf.size = petal ? std::max(0.76f * size, 3.5f) : std::max(0.84f * size, 4.8f);
    leaf.angle = angle + 0.5f * rng_unit() - 0.25f;
    const float face = rng_unit();
    // The sign picks the side that shows, and the random part added next keeps it: a leaf ends
    // within 0.58..0.96 or -0.96..-0.58, never near 0, where it would be seen edge on.
    leaf.flip = petal ? (face < 0.72f ? 0.84f : -1.24f) : (face < 0.76f ? 0.58f : -0.96f);
    leaf.flip += (petal ? 0.4f : 0.38f) * rng_unit();
    if (rng_unit() < (petal ? 0.18f : 0.08f)) {
        leaf.wobble_time = petal ? 0.24f + 0.18f * rng_unit() : 0.2f + 0.16f * rng_unit();
    }
    leaf.strip = *under;
    leaf.variant = variant;
    leaf.shape = shape;

    // A leaf limit is at least 55, so taking 12 off it can't wrap around; 1920 px would give 148
    // and is cut to 130.
    const size_t limit = petal ? 220 : limit_by_width(std::max(strip.x1 - strip.x0, 40.0f), 13, 55, 130);
    make_room(leaves, petal ? 205 : limit - 12, limit);
    leaves.push_back(leaf);
}

void rest_leaf_on_window(World& world, WindowHandle window, float x, float window_width, float size, float angle,
                         uint8_t variant, uint8_t shape) {
    const bool petal = shape == petal_shape;
    // The lower bounds of 5 and 6 also keep `limit - 2` below from wrapping.
    const size_t limit = petal ? limit_by_width(window_width, 42, 5, 14) : limit_by_width(window_width, 28, 6, 20);
    std::vector<RestingLeaf>& leaves = world.window_leaves[window];

    RestingLeaf leaf;
    leaf.x = std::min(std::max(window_width - 8, 10.0f), std::max(8.0f, x + 7 * rng_unit() - 3.5f));
    const float near = count_near(leaves, leaf.x, petal ? 22.0f : 20.0f);
    // The first four petals or six leaves always find a place; after that a petal needs a free
    // spot and a leaf at most one neighbour.
    if (petal ? near >= 1 && leaves.size() >= 4 : near >= 2 && leaves.size() >= 6) return;
    leaf.y = 2.3f * rng_unit() - 1.4f - (petal ? std::min(0.4f * near, 1.4f) : std::min(0.8f * near, 2.4f));
    leaf.size = std::max((petal ? 0.8f : 0.84f) * size, 4.0f);
    leaf.angle = angle + 0.44f * rng_unit() - 0.22f;
    leaf.flip = rng_unit() < 0.76f ? 0.58f : -0.94f;
    leaf.flip += 0.36f * rng_unit();
    leaf.variant = variant;
    leaf.shape = shape;

    make_room(leaves, limit - 2, limit);
    leaves.push_back(leaf);
}

// The leaves inherit part of the window's speed, up to a cap: 1000 px/s sideways already gives the
// full 350. Each adds its own scatter and a small hop upwards of 15 to 50 px/s.
void drop_window_leaves(World& world, WindowHandle window, float left, float top, float vx, float vy,
                        const Settings& settings) {
    const auto found = world.window_leaves.find(window);
    if (found == world.window_leaves.end()) return;
    // The list is taken out and its entry erased before anything spawns, so the loop doesn't
    // depend on what spawning does to the world.
    const std::vector<RestingLeaf> leaves = std::move(found->second);
    world.window_leaves.erase(found);
    const float push_x = clamp_to(0.35f * vx, -350, 350);
    const float push_y = clamp_to(0.2f * vy, -140, 120);
    for (const RestingLeaf& leaf : leaves) {
        const float leaf_vx = 80 * rng_unit() - 40 + push_x;
        const float leaf_vy = push_y - (15 + 35 * rng_unit());
        spawn_falling_leaf(world, leaf.x + left, leaf.y + top, leaf, window, leaf_vx, leaf_vy, 0.4f, settings);
    }
}

void keep_leaves_on_strips(std::vector<RestingLeaf>& leaves, const std::vector<MonitorStrip>& strips) {
    std::erase_if(leaves, [&](const RestingLeaf& leaf) {
        // The index is checked first, since after a change of monitors it may lie past the end of
        // `strips`.
        return leaf.strip >= strips.size() || leaf.x < strips[leaf.strip].x0 || leaf.x > strips[leaf.strip].x1;
    });
}

void keep_leaves_on_window(std::vector<RestingLeaf>& leaves, float window_width) {
    // Written as a negation so that a NaN position or width removes the leaf too.
    std::erase_if(leaves, [=](const RestingLeaf& leaf) { return !(leaf.x <= window_width - 4.0f); });
}
