/*
 * Lays fallen snow on piles and lets it come to rest. deposit spreads it directly on ground and
 * ledges, and hands taskbars and window tops to their own functions, where growth slows as the
 * snow nears a target depth. The snow is then moved by relax_slopes, update or update_drift, each
 * of which returns at once for kinds it doesn't serve and ends by limiting heights to 0 up to the
 * capacity. Both update functions fill `work` before each smoothing pass, because smoothed reads
 * the old values from there. The last two functions empty the piles of a whole World or start a
 * timer for it.
 */
#include "base/num.h"
#include "world/weather/pile.h"
#include "world/world.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr float column_width = Pile::column_width;
constexpr float full_wind = 150.0f;    // px/s
constexpr float plain_amount = 0.58f;  // amount setting of snow that doesn't come from the sky
constexpr float melting = 0.00105f;    // share of the depth that melts in a second
constexpr float clearing_time = 2.0f;  // s

// Share of a flake's snow for the column that it hits and those beside it.
constexpr std::array<float, 4> narrow_spread{1.0f, 0.75f, 0.45f, 0.2f};
// The index is the distance from the middle column. Counted on both sides the shares add up to 1:
// 0.22 + 2 * (0.17 + 0.12 + 0.07 + 0.03).
constexpr std::array<float, 5> wide_spread{0.22f, 0.17f, 0.12f, 0.07f, 0.03f};

float finite_or_zero(float value) {
    return std::isfinite(value) ? value : 0.0f;
}

bool runs(float dt) {
    return dt > 0.0f && std::isfinite(dt);
}

// Squared amount setting, which decides how deep the snow gets.
float amount_squared(float amount_setting) {
    const float amount = std::isfinite(amount_setting) ? clamp_to(amount_setting, 0.05f, 1.0f) : plain_amount;
    return amount * amount;
}

// Calls `add(column, share)` for the free columns round the one where the wind lays a flake.
template <typename Add>
void spread_downwind(const Pile& pile, int column, float wind, const Add& add) {
    const auto count = static_cast<int>(pile.heights.size());
    // Gives -1, 0 or 1 column: wind 70 is 0.47 of full speed and rounds to 0, 80 is 0.53 and
    // rounds to 1.
    const float shift = std::round(clamp_to(finite_or_zero(wind) / full_wind, -1.0f, 1.0f));
    // The inner clamp lets a flake one column outside be blown back in, and keeps the addition
    // from overflowing for extreme columns. The outer one needs a pile with at least one column.
    const int centre = std::clamp(std::clamp(column, -1, count) + to_whole<int>(shift), 0, count - 1);
    constexpr int reach = static_cast<int>(wide_spread.size()) - 1;
    for (int offset = -reach; offset <= reach; ++offset) {
        const int target = centre + offset;
        // The share of a blocked or absent column is lost, not given to the others.
        if (target < 0 || target >= count || pile.blocked[static_cast<size_t>(target)]) continue;
        add(static_cast<size_t>(target), wide_spread[static_cast<size_t>(std::abs(offset))]);
    }
}

void raise_column(Pile& pile, size_t column, float added) {
    if (!(added > 0.0f) || !std::isfinite(added)) return;
    pile.heights[column] = std::min(pile.capacities[column], std::max(pile.heights[column], 0.0f) + added);
}

struct SmoothingRates {
    float plain = 0;
    float steep = 0;
    float step = 0;  // difference to a neighbour from which on `steep` counts
};

// A column of `work`, moved towards the mean of its neighbours.
float smoothed(const Pile& pile, size_t i, const SmoothingRates& rates) {
    const std::vector<float>& work = pile.work;
    const float value = work[i];
    // A blocked neighbour or the pile's end is replaced by the column's own value, so it neither
    // pulls the snow down nor holds it up.
    const float left = i == 0 || pile.blocked[i - 1] ? value : work[i - 1];
    const float right = i + 1 == work.size() || pile.blocked[i + 1] ? value : work[i + 1];
    const bool steep = std::fabs(value - left) > rates.step || std::fabs(value - right) > rates.step;
    // With a steep rate of 0.42, a column of 4 between two of 2 goes to 4 + 0.42 * (2 - 4) = 3.16.
    return value + (steep ? rates.steep : rates.plain) * ((left + right) / 2.0f - value);
}

bool holds_more_than(const Pile& pile, float height) {
    return std::any_of(pile.heights.begin(), pile.heights.end(), [=](float h) { return h > height; });
}

// What stands on a taskbar shelters the snow beside it; so do its ends.
void find_shelter(Pile& pile, std::span<const Obstacle> obstacles) {
    // Starts from 1 on every call, so an obstacle that has moved away leaves no shelter behind.
    std::fill(pile.profile.begin(), pile.profile.end(), 1.0f);
    for (const Obstacle& obstacle : obstacles) {
        if (!std::isfinite(obstacle.x) || !std::isfinite(obstacle.half_width)) continue;
        const float reach = std::max(obstacle.half_width + 26.0f, 16.0f);
        for (size_t i = 0; i < pile.profile.size(); ++i) {
            const float distance = std::fabs(pile.column_x(i) - obstacle.x) / reach;
            // Beyond 2.2 reaches the bell is below 0.0001, so cutting it off there leaves no
            // visible edge.
            if (distance < 2.2f) pile.profile[i] += 0.34f * std::exp(-2.1f * distance * distance);
        }
    }
    for (size_t i = 0; i < pile.profile.size(); ++i) {
        // Is 1 at the end of the pile and falls to 0 at 108 px from it, which is 36 columns.
        const float end = 1.0f - clamp_to(pile.end_distance(i) / 108.0f, 0.0f, 1.0f);
        const float shelter =
            std::min(pile.profile[i], 1.42f) * (1.0f + 0.22f * pile.grain[i]) * (1.0f + 0.12f * end * end);
        // blow_along and the melting divide by this value, so it must stay above zero. Overlapping
        // obstacles are limited twice: two full ones give 1.68, cut to 1.42 before grain and end,
        // and the product ends at 1.52 at most.
        pile.profile[i] = clamp_to(shelter, 0.75f, 1.52f);
    }
}

// The wind takes snow from slopes that face it and drops it farther on.
void blow_along(Pile& pile, float dt, float wind) {
    const size_t count = pile.heights.size();
    const bool rightwards = wind >= -0.01f;
    // Counts at least a tenth of the full wind, so some snow drifts even in still air. The cap of
    // 0.32 keeps a long time step from stripping slopes at once.
    const float rate = std::min((0.14f + 0.62f * clamp_to(std::fabs(wind) / full_wind, 0.1f, 1.0f)) * dt, 0.32f);
    // Turns the order of visiting into a column index, so that the loop always runs downwind and
    // `carried` holds only snow from columns upwind.
    const auto column = [&](size_t visited) { return rightwards ? visited : count - 1 - visited; };

    float carried = 0.0f;
    for (size_t visited = 0; visited < count; ++visited) {
        const size_t i = column(visited);
        if (pile.blocked[i]) continue;
        const float shelter = pile.profile[i];
        const float capacity = pile.capacities[i];
        const float room = capacity - pile.heights[i];
        // An empty column catches about 5.2% of the passing snow times its shelter, a full one
        // would catch 35% of that; `room` then limits what really lands.
        const float share = clamp_to(
            (0.35f + 0.65f * clamp_to(room / std::max(capacity, 1.0f), 0.0f, 1.0f)) * 0.052f * shelter, 0.015f, 0.3f);
        const float dropped = std::min(share * carried, std::max(room, 0.0f));
        const float height = pile.heights[i] + dropped;
        // The upwind neighbour has already been visited, so this is its new height. The first
        // column has none and counts as level.
        const float upwind = visited == 0 ? height : pile.heights[column(visited - 1)];
        const float taken =
            std::min((0.42f * std::max(height - upwind, 0.0f) + 0.018f * height) * rate / shelter, 0.16f * height);
        pile.heights[i] = height - taken;
        carried += taken - dropped;
    }

    if (!(carried > 0.001f)) return;
    const size_t heap = std::min(count, size_t{18});
    // Only 12% of the snow still in the air settles, shared over the last 18 columns downwind; the
    // rest leaves the pile. With 15 px carried, each gets 0.1 px.
    const float added = 0.12f * carried / static_cast<float>(heap);
    for (size_t visited = count - heap; visited < count; ++visited) {
        const size_t i = column(visited);
        if (!pile.blocked[i]) pile.heights[i] = std::min(pile.heights[i] + added, pile.capacities[i]);
    }
}

// Presses a bell-shaped hollow `size` px wide into the snow, `depth` px at its middle, in columns deeper than
// `untouched` and never below `floor`.
void press_hollow(Pile& pile, float x, float reach, float size, float depth, float untouched, float floor) {
    const auto last = static_cast<float>(pile.heights.size() - 1);
    const float from = std::floor((x - reach - pile.x0) / column_width);
    const float to = std::ceil((x + reach - pile.x0) / column_width);
    // Limited before the conversion, so a hollow far outside gives a valid index. The pile mustn't
    // be empty, as `last` comes from size() - 1.
    const auto end = to_whole<size_t>(clamp_to(to, 0.0f, last));
    for (auto i = to_whole<size_t>(clamp_to(from, 0.0f, last)); i <= end; ++i) {
        if (pile.blocked[i] || !(pile.heights[i] > untouched)) continue;
        const float k = (pile.column_x(i) - x) / size;
        // `floor` must not be above `untouched`, or shallow columns would be raised instead of
        // pressed down.
        pile.heights[i] = std::max(pile.heights[i] - depth * std::exp(-2.0f * k * k), floor);
    }
}

}  // namespace

void Pile::deposit(int column, float amount) {
    if (kind == PileKind::Taskbar) return deposit_on_taskbar(column, amount, 0.0f, plain_amount);
    if (kind == PileKind::WindowTop) return deposit_on_window(column, amount, 0.0f, plain_amount);
    const auto count = static_cast<int64_t>(heights.size());
    constexpr int64_t reach = static_cast<int64_t>(narrow_spread.size()) - 1;
    // The hit column gets the full amount and its neighbours get their shares on top, so an amount
    // of 1 can add up to 3.8 px in all. The 64-bit index keeps column + offset from overflowing.
    for (int64_t offset = -reach; offset <= reach; ++offset) {
        const int64_t target = column + offset;
        if (target < 0 || target >= count) continue;
        const auto i = static_cast<size_t>(target);
        if (blocked[i]) continue;
        const float sum = heights[i] + narrow_spread[static_cast<size_t>(std::abs(offset))] * amount;
        heights[i] = sum < capacities[i] ? sum : capacities[i];
    }
    unsettled = true;
}

void Pile::deposit_on_window(int column, float amount, float wind, float amount_setting) {
    // A pile without grain, such as a copied piece, takes nothing here; the lines below index
    // grain by column.
    if (!(amount > 0.0f) || !std::isfinite(amount) || grain.empty()) return;
    const float target_depth = depth_scale * (8.0f * amount_squared(amount_setting) + 3.2f);
    spread_downwind(*this, column, wind, [&](size_t i, float share) {
        // At the target depth growth is halved, at twice that depth it is a ninth. An amount
        // setting of 0.45 gives a target of 8 * 0.2025 + 3.2 = 4.82 px, before profile and depth
        // scale.
        const float fill = std::max(heights[i], 0.0f) / std::max(profile[i] * target_depth, 1.0f);
        const float uneven = std::max(1.0f + 0.22f * grain[i], 0.6f);
        raise_column(*this, i, 6.0f * amount * share / (fill * fill * fill + 1.0f) * uneven);
    });
    unsettled = true;
}

void Pile::deposit_on_taskbar(int column, float amount, float wind, float amount_setting) {
    if (!(amount > 0.0f) || !std::isfinite(amount) || grain.empty()) return;
    const float target_depth = depth_scale * (8.6f * amount_squared(amount_setting) + 3.1f);
    spread_downwind(*this, column, wind, [&](size_t i, float share) {
        const float fill = std::max(heights[i], 0.0f) / target_depth;
        raise_column(*this, i, share * amount / (fill * fill * fill + 1.0f) * (1.0f + 0.22f * grain[i]));
    });
    unsettled = true;
}

void Pile::relax_slopes() {
    if (kind == PileKind::Taskbar || kind == PileKind::WindowTop || !unsettled) return;
    bool moved = false;
    for (size_t i = 0; i + 1 < heights.size(); ++i) {
        if (blocked[i] || blocked[i + 1]) continue;
        const float difference = heights[i] - heights[i + 1];
        if (!(std::fabs(difference) > 1.0f)) continue;
        // Differences up to 1 px may stand. Of the excess, 30% leaves the higher column and
        // reaches the lower, so 5 beside 1 becomes 4.1 beside 1.9.
        const float k = std::copysign(0.3f * (std::fabs(difference) - 1.0f), difference);
        heights[i] = clamp_to(heights[i] - k, 0.0f, capacities[i]);
        heights[i + 1] = clamp_to(heights[i + 1] + k, 0.0f, capacities[i + 1]);
        // Below this the pile counts as at rest, which is at a difference of about 1.07 px. Later
        // calls then return at once until something sets `unsettled` again.
        if (std::fabs(k) > 0.02f) moved = true;
    }
    unsettled = moved;
}

void Pile::update(float dt, float wind) {
    if (!runs(dt) || kind != PileKind::WindowTop) return;
    unsettled = false;
    if (grain.size() < 2 || !holds_more_than(*this, 0.01f)) return;

    const float plain = clamp_to(7.5f * dt, 0.08f, 0.3f);
    const SmoothingRates rates{plain, std::min(plain + 0.2f, 0.42f), 1.05f};
    const float melted = dt * melting * (1.0f + 0.12f * std::min(std::fabs(finite_or_zero(wind)) / full_wind, 1.0f));
    work.resize(heights.size());
    // Two passes of smoothing, but melting only in the second, so dt is counted once.
    for (const bool melts : {false, true}) {
        // Smooths the depth relative to `profile`, so the snow tends towards the natural shape and
        // not towards a flat top. That needs a profile without zeros.
        for (size_t i = 0; i < heights.size(); ++i) work[i] = heights[i] / profile[i];
        for (size_t i = 0; i < heights.size(); ++i) {
            float height = blocked[i] ? 0.0f : smoothed(*this, i, rates) * profile[i];
            if (melts && height > 0.0f) {
                height -= melted * height / std::max(1.0f + 0.26f * grain[i], 0.6f);
                // Melting takes a share of the depth and would never quite reach zero, so the thin
                // remainder is dropped.
                if (height < 0.02f) height = 0.0f;
            }
            heights[i] = clamp_to(height, 0.0f, capacities[i]);
        }
    }
}

void Pile::update_drift(float dt, float wind, std::span<const Obstacle> obstacles, std::span<const Trough> troughs,
                        std::span<const float> dents_x) {
    if (!runs(dt) || kind != PileKind::Taskbar) return;
    unsettled = false;
    if (grain.size() < 2 || !holds_more_than(*this, 0.02f)) return;

    // Has to come first: the drift below and the melting at the end both use the shelter it
    // writes.
    find_shelter(*this, obstacles);
    blow_along(*this, dt, finite_or_zero(wind));
    for (const Trough& trough : troughs) {
        if (!(trough.strength > 0.0f) || !std::isfinite(trough.x) || !std::isfinite(trough.half_width)) continue;
        const float size = std::max(trough.half_width, 8.0f);
        // At full strength the middle sinks by 0.85 px a second, down to the bare surface if it
        // lasts.
        press_hollow(*this, trough.x, 2.2f * size, size, 0.85f * trough.strength * dt, 0.2f, 0.0f);
    }
    for (const float x : dents_x) {
        // Dents are far weaker, 0.14 px a second, and leave at least 1.5 px of snow.
        if (std::isfinite(x)) press_hollow(*this, x, 6.0f, 5.0f, 0.14f * dt, 2.0f, 1.5f);
    }

    const float plain = clamp_to(8.5f * dt, 0.1f, 0.34f);
    const SmoothingRates rates{plain, std::min(plain + 0.22f, 0.45f), 1.35f};
    for (const bool melts : {false, true}) {
        work = heights;
        for (size_t i = 0; i < heights.size(); ++i) {
            float height = blocked[i] ? 0.0f : smoothed(*this, i, rates);
            if (melts && height > 0.0f) {
                height -= melting * height / profile[i] * dt;
                if (height < 0.02f) height = 0.0f;
            }
            heights[i] = clamp_to(height, 0.0f, capacities[i]);
        }
    }
}

void clear_window_piles(World& world) {
    for (auto& [window, pile] : world.window_piles) pile.clear();
    for (IconCap& cap : world.icon_caps) cap.cap_pile.clear();
    // The first strip's snow is ground_pile, and strip i has strip_piles[i - 1]. Strips without a
    // taskbar keep theirs. The world needs at least one strip, as front() is read unchecked.
    if (world.strips.front().has_taskbar) world.ground_pile.clear();
    for (size_t i = 1; i < world.strips.size() && i <= world.strip_piles.size(); ++i) {
        if (world.strips[i].has_taskbar) world.strip_piles[i - 1].clear();
    }
}

void fade_window_piles(World& world) {
    const auto snowy = [](const Pile& pile) { return pile.snow() > 0.5f; };
    const bool any = std::any_of(world.window_piles.begin(), world.window_piles.end(),
                                 [&](const auto& entry) { return snowy(entry.second); }) ||
                     std::any_of(world.icon_caps.begin(), world.icon_caps.end(),
                                 [&](const IconCap& cap) { return snowy(cap.cap_pile); }) ||
                     snowy(world.ground_pile) || std::any_of(world.strip_piles.begin(), world.strip_piles.end(), snowy);
    // Snow is left in place here and only the timer starts. If no pile holds more than 0.5 px in
    // all, the timer is zeroed and the traces are cleared at once.
    world.pile_clear_timer = any ? clearing_time : 0.0f;
    if (!any) clear_window_piles(world);
}
