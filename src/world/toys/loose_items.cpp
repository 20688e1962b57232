/*
 * Moves hats, noses and scarves that have come off a snowman, from the launch to rest and back to
 * a head. `spawn_loose_item` gives the first speed and spin; `LooseItem::step` then moves the
 * item, asks `find_item_landing` what it has met, and lets it bounce or settle. A resting item
 * follows its surface and falls again once that is gone. `reach_below` ties these together, since
 * landings are judged by the lowest point of the turned outline and not by the centre.
 */
#include "world/toys/loose_items.h"

#include "base/num.h"
#include "base/random.h"
#include "world/queries.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <span>

namespace {

// How a piece flies off: x for its side, y upward.
struct Launch {
    float offset_x;  // of its place on the head, in radii
    float offset_y;
    float vx_base;
    float vx_spread;
    float inherited;  // share of the push
    float vy_base;
    float vy_spread;
    float spin_base;
    float spin_spread;
};

// clang-format off
constexpr std::array<Launch, 3> launches{{
    {0.0f, -0.76f,  70, 50, 0.25f, 230, 70,  6.0f, 3.0f},
    {0.4f,  0.05f, 110, 60, 0.20f, 170, 70, 10.0f, 5.0f},
    {0.0f,  0.82f,  40, 40, 0.15f, 120, 50,  2.5f, 1.5f},
}};

// Corners of the outlines in radii of the head.
using Outline = std::array<Vec2, 5>;
// Positive y is below the centre. The order of the corners does not matter, as only the lowest one
// after turning is used.
constexpr Outline top_hat{{{-0.8f, 0.08f}, {0.8f, 0.08f}, {0, 0.12f}, {-0.5f, -1.22f}, {0.5f, -1.22f}}};
constexpr Outline beanie{{{-0.8f, 0.1f}, {0.8f, 0.1f}, {0, 0.14f}, {-0.62f, -0.7f}, {0, -1.22f}}};
constexpr Outline stocking_cap{{{-0.86f, 0.1f}, {0.86f, 0.1f}, {0, 0.2f}, {-0.38f, -1.4f}, {0.3f, -0.7f}}};
constexpr Outline nose{{{-0.4f, -0.11f}, {-0.4f, 0.11f}, {0.38f, 0}, {0, 0.09f}, {0, -0.09f}}};
constexpr Outline scarf{{{-0.8f, 0.16f}, {0.8f, 0.16f}, {0, 0.2f}, {-0.7f, -0.16f}, {0.7f, -0.16f}}};
// clang-format on

constexpr std::array<float, 4> top_hat_rests{0, 1.57f, -1.57f, pi};
constexpr std::array<float, 3> hat_rests{0, 1.3f, -1.3f};
// Both pi and -pi are listed because `nearest_rest_angle` compares plain differences: a nose at -3
// rad then settles at -pi instead of turning back to 0.
constexpr std::array<float, 3> nose_rests{0, pi, -pi};
constexpr std::array<float, 1> scarf_rests{0};

const Outline& outline(const LooseItem& item) {
    if (item.kind == LooseItemKind::Nose) return nose;
    if (item.kind == LooseItemKind::Scarf) return scarf;
    if (item.hat == SnowmanHat::TopHat) return top_hat;
    return item.hat == SnowmanHat::Beanie ? beanie : stocking_cap;
}

std::span<const float> rest_angles(const LooseItem& item) {
    if (item.kind == LooseItemKind::Nose) return nose_rests;
    if (item.kind == LooseItemKind::Scarf) return scarf_rests;
    if (item.hat == SnowmanHat::TopHat) return top_hat_rests;
    return hat_rests;
}

float nearest_rest_angle(const LooseItem& item) {
    // Brings the angle into -pi..pi, since spin adds up over whole turns: 3 + 4 pi becomes 3, from
    // which a top hat goes to pi and the other hats to 1.3.
    float angle = std::fmod(item.angle, two_pi);
    if (angle < 0) angle += two_pi;
    if (angle > pi) angle -= two_pi;
    const std::span<const float> rests = rest_angles(item);
    return *std::min_element(rests.begin(), rests.end(),
                             [&](float a, float b) { return std::fabs(a - angle) < std::fabs(b - angle); });
}

void follow_surface(LooseItem& item, float dt, const World& world) {
    const float bottom = item.y + reach_below(item);
    const ItemLanding under = find_item_landing(world, item.x, bottom, bottom, item.surface, item.window, true);
    // Only an item on a window gets here, when that window's snow no longer has a height at its x.
    // The next step lets it fall.
    if (under.surface == SurfaceKind::None) {
        item.resting = false;
        item.surface = SurfaceKind::Ground;
        return;
    }
    item.surface = under.surface;
    item.window = under.window;
    // Eases towards the surface, so the item rides along when the snow grows or sinks. `step` caps
    // dt at 0.05, so one step closes at most 0.4 of the gap.
    item.y += std::min(8 * dt, 1.0f) * (under.y - bottom);
}

void settle(LooseItem& item, const ItemLanding& landing) {
    item.vx = 0;
    item.vy = 0;
    item.spin = 0;
    item.resting = true;
    item.surface = landing.surface;
    item.window = landing.window;
    item.squash_time = 0.18f;
    // The angle has to be final before y is set, because the reach below the centre depends on it.
    item.angle = nearest_rest_angle(item) + 0.2f * rng_unit() - 0.1f;
    item.y = landing.y - reach_below(item);
}

}  // namespace

LooseItem spawn_loose_item(LooseItemKind kind, float x, float y, float size, uint8_t scarf_color, uint32_t source_id,
                           float push_vx, float lift) {
    // The rows of `launches` must stay in the order of `LooseItemKind`. `hat` and `hat_color` are
    // not set here and keep their defaults.
    const Launch& launch = launches[static_cast<size_t>(kind)];
    float side = push_vx > 0 ? 1.0f : -1.0f;
    if (!(std::fabs(push_vx) > 1)) side = rng_unit() < 0.5f ? -1.0f : 1.0f;

    LooseItem item;
    item.kind = kind;
    item.x = x + launch.offset_x * size;
    item.y = y + launch.offset_y * size;
    // A hat pushed at 200 gets 50 from the push and 70 to 120 of its own, so 120 to 170 in all.
    item.vx = clamp_to(push_vx * launch.inherited + (launch.vx_base + launch.vx_spread * rng_unit()) * side, -360, 360);
    item.vy = -(launch.vy_base + launch.vy_spread * rng_unit()) * lift;
    item.spin = (launch.spin_base + launch.spin_spread * rng_unit()) * side;
    item.size = size;
    item.source_id = source_id;
    item.scarf_color = scarf_color;
    return item;
}

float reach_below(const LooseItem& item) {
    const float sine = std::sin(item.angle);
    const float cosine = std::cos(item.angle);
    float lowest = 0;  // the centre lies inside every outline
    // This is the y of the corner after turning. A top hat of size 10 reaches 1.2 px down when
    // upright and 12.2 px when upside down.
    for (const Vec2& corner : outline(item)) lowest = std::max(lowest, corner.x * sine + corner.y * cosine);
    return lowest * item.size;
}

void LooseItem::step(float dt, float gravity, const World& world) {
    if (!(dt > 0) || !std::isfinite(dt) || held) return;
    dt = std::min(dt, 0.05f);
    squash_time = std::max(squash_time - dt, 0.0f);
    if (resting) {
        follow_surface(*this, dt, world);
        return;
    }

    const bool is_scarf = kind == LooseItemKind::Scarf;
    const float drag = std::exp((is_scarf ? -2.2f : -0.7f) * dt);
    // Taken before the move and the turn: the landing test needs to know where the bottom came
    // from.
    const float bottom_before = y + reach_below(*this);
    vx *= drag;
    vy = vy * drag + gravity * dt * (is_scarf ? 0.75f : 1.0f);
    x += vx * dt;
    y += vy * dt;
    angle += spin * dt;
    // While it rises it passes through window tops and ground alike.
    if (!(vy > 0)) return;

    const float reach = reach_below(*this);
    const ItemLanding landing = find_item_landing(world, x, bottom_before, y + reach, SurfaceKind::Ground, 0, false);
    if (landing.surface == SurfaceKind::None) return;
    y = landing.y - reach;
    // On level ground a fall at 600 bounces up at 168, below this limit, so the next landing
    // settles it.
    if (!is_scarf && vy > 170) {
        vx *= 0.55f;
        vy *= -0.28f;
        spin *= 0.5f;
        squash_time = 0.16f;
        return;
    }
    settle(*this, landing);
}

bool touches_loose_item(const LooseItem& item, float px, float py) {
    Vec2 grip{item.x, item.y};
    if (item.kind == LooseItemKind::Hat) {
        // A hat rises above its centre, so the grip lies 0.45 radii up and a little to the left,
        // and turns with the hat.
        const float dx = -0.1f * item.size;
        const float dy = -0.45f * item.size;
        grip.x += dx * std::cos(item.angle) - dy * std::sin(item.angle);
        grip.y += dx * std::sin(item.angle) + dy * std::cos(item.angle);
    }
    return std::hypot(px - grip.x, py - grip.y) <= std::max(0.95f * item.size, 10.0f);
}

ItemLanding find_item_landing(const World& world, float x, float prev_y, float y, SurfaceKind surface,
                              WindowHandle below, bool resting) {
    const auto window_snow = [&](WindowHandle window) -> std::optional<float> {
        const auto pile = world.window_piles.find(window);
        return pile == world.window_piles.end() ? std::nullopt : pile->second.height_at(x);
    };
    // A resting item stays with its own window and never changes to another; an empty landing
    // tells the caller that its support is gone.
    if (resting && surface == SurfaceKind::WindowTop) {
        const std::optional<float> snow = window_snow(below);
        return snow ? ItemLanding{SurfaceKind::WindowTop, below, *snow} : ItemLanding{};
    }
    if (!resting) {
        for (const WindowRect& window : world.windows) {
            const std::optional<float> snow = window_snow(window.handle);
            // Lands only when the bottom crossed the snow in this step, with 2 px of tolerance. A
            // thing already further below the top falls on past it.
            if (snow && y >= *snow && prev_y <= *snow + 2) {
                return {SurfaceKind::WindowTop, window.handle, *snow};
            }
        }
    }
    const float ground = landing_ground_at(world, x, prev_y);
    if (resting || y >= ground) return {SurfaceKind::Ground, 0, ground};
    return {};
}

std::optional<ItemAnchor> nearest_snowball_to_item(const World& world, const LooseItem& item) {
    const unsigned bit = 1u << static_cast<unsigned>(item.kind);
    std::optional<ItemAnchor> best;
    float least = std::numeric_limits<float>::max();
    for (const Snowball& head : world.snowballs) {
        const bool bare = item.kind == LooseItemKind::Hat && head.hat == SnowmanHat::None;
        if (head.role != SnowballRole::Head || !is_free(head) || !(bare || (head.accessory_flags & bit))) continue;
        // The same offsets as at the launch, so the item goes back to where it came off.
        const Launch& place = launches[static_cast<size_t>(item.kind)];
        const float x = head.x + place.offset_x * head.radius;
        const float y = head.y + place.offset_y * head.radius;
        // Its own head wins among neighbours.
        const float distance = std::hypot(item.x - x, item.y - y) - (head.id == item.source_id ? 8.0f : 0.0f);
        // With a radius of 10 other heads count within 24 px. The item's own head has 8 px taken
        // off its distance and so counts within 32.
        if (!(distance < std::max(1.3f * head.radius, 16.0f) + 8) || distance >= least) continue;
        least = distance;
        best = ItemAnchor{head.id, x, y};
    }
    return best;
}
