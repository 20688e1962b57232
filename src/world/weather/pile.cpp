/*
 * Keeps lying snow as a row of columns of equal width, with a height for each above the line
 * top_y. The new_ functions lay out an empty or prefilled pile and compute its capacities, which
 * later steps use as the upper bound for the heights. Resizing builds a fresh pile and carries the
 * old heights over, while cutting takes snow along a line and pushes part of it ahead. Changes to
 * the snow set unsettled. The functions at the end copy stretches of a pile between scales and
 * answer where the ground is and whether a spot on it is free.
 */
#include "world/weather/pile.h"

#include "base/noise.h"
#include "base/num.h"
#include "world/placement.h"
#include "world/queries.h"
#include "world/world.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

constexpr float column_width = Pile::column_width;

Pile empty_pile(PileKind kind, float x0, float top_y, float width, float ceiling) {
    // Rounded up, so the last column may reach past the width; there is at least one column even
    // for a width of zero, which stretch and height_at rely on.
    const size_t count = std::max(to_whole<size_t>(std::ceil(width / column_width)), size_t{1});
    Pile pile;
    pile.kind = kind;
    pile.heights.assign(count, 0.0f);
    pile.capacities.assign(count, 0.0f);
    pile.blocked.assign(count, 0);
    pile.x0 = x0;
    pile.top_y = top_y;
    pile.width = width;
    pile.ceiling = ceiling;
    return pile;
}

// Slow waves along the ground of a monitor, -1..1.
float ground_wave(float x) {
    // The three amplitudes add up to 1, so the clamp catches rounding at most. x is a place in the
    // world, so a pile laid again elsewhere keeps its waves where they were.
    const float sum =
        0.52f * std::sin(0.013f * x) + 0.30f * std::sin(0.029f * x + 1.15f) + 0.18f * std::sin(0.061f * x + 2.4f);
    return clamp_to(sum, -1.0f, 1.0f);
}

float taskbar_wave(float x) {
    const float sum = 0.44f * std::sin(0.0092f * x + 0.35f) + 0.30f * std::sin(0.0245f * x + 1.85f) +
                      0.16f * std::sin(0.058f * x + 3.4f) + 0.10f * std::sin(0.105f * x + 0.9f);
    return clamp_to(sum, -1.0f, 1.0f);
}

// 0..1 over the last 36 px of a ground pile.
float ground_taper(float end_distance) {
    // The root makes the edge steep: 9 px from the end it already gives 0.5.
    return std::sqrt(clamp_to(end_distance / 36.0f, 0.0f, 1.0f));
}

float ground_capacity(float x, float end_distance) {
    // Inland this gives 21.4 to 28.2 px; at the very end 35% of that remains.
    return clamp_to((3.4f * ground_wave(x) + 24.8f) * (0.65f * ground_taper(end_distance) + 0.35f), 4.0f, 28.5f);
}

// The snow on a window top bulges in the middle and is rounded off at both ends; `local_x` counts from its left edge.
float window_dome(float local_x, float end_distance, float width) {
    // At most 42% of the width, so the two rounded ends of a narrow window don't meet: 100 px
    // gives a margin of 16, but 10 px gives 4.2 instead of 8.
    const float margin = std::min(clamp_to(0.16f * width, 8.0f, 26.0f), std::max(0.42f * width, 1.0f));
    const float rounding = clamp_to(0.1f * margin, 1.2f, 2.6f);
    float end = 1.0f;
    if (end_distance < margin) {
        // Follows a quarter circle from the end inwards; the floor below keeps some depth in the
        // outermost column.
        const float k = clamp_to(1.0f - (end_distance + rounding) / (margin + rounding), 0.0f, 1.0f);
        end = clamp_to(std::sqrt(1.0f - k * k), 0.28f, 1.0f);
    }
    const float r = std::min(local_x / std::max(width, 1.0f), 1.0f);
    // A parabola with its top in the middle; the small exponent flattens it, so the snow drops
    // mainly near the ends.
    const float hump = std::pow(clamp_to(4.0f * r * (1.0f - r), 0.0f, 1.0f), 0.36f);
    return (0.62f + 0.38f * hump) * end;
}

}  // namespace

float Pile::column_x(size_t column) const {
    // The centre of the column, hence the half.
    return x0 + column_width * (static_cast<float>(column) + 0.5f);
}

float Pile::end_distance(size_t column) const {
    const float from_left = static_cast<float>(column) + 0.5f;
    // Measured to the ends of the columns, not of the width, so it is at least half a column.
    return column_width * std::min(from_left, static_cast<float>(heights.size()) - from_left);
}

std::optional<size_t> Pile::column_at(float x) const {
    const float column = std::floor((x - x0) / column_width);
    // The negated tests also turn away NaN, so the conversion below sees valid indices only.
    if (!(column >= 0.0f) || !(column < static_cast<float>(heights.size()))) return std::nullopt;
    return to_whole<size_t>(column);
}

float first_layer_depth(float x, float end_distance) {
    const float depth = (0.55f * ground_taper(end_distance) + 0.45f) * (1.15f * ground_wave(x) + 7.0f);
    // Inland 5.85 to 8.15 px. The bounds can't cross, because ground_capacity is at least 4.
    return clamp_to(depth, 2.5f, ground_capacity(x, end_distance));
}

Pile Pile::new_ground(float x0, float top_y, float width, bool prefilled) {
    Pile pile = empty_pile(PileKind::Ground, x0, top_y, width, 28.0f);
    for (size_t i = 0; i < pile.heights.size(); ++i) {
        pile.capacities[i] = ground_capacity(pile.column_x(i), pile.end_distance(i));
    }
    // Has to come after the capacities, which limit the first layer.
    if (prefilled) pile.top_up_base();
    return pile;
}

Pile Pile::new_taskbar(float x0, float top_y, float width) {
    Pile pile = empty_pile(PileKind::Taskbar, x0, top_y, width, 22.0f);
    const size_t count = pile.heights.size();
    pile.grain.resize(count);
    pile.profile.assign(count, 1.0f);
    for (size_t i = 0; i < count; ++i) {
        const float distance = pile.end_distance(i);
        const float from_end = 1.0f - clamp_to(distance / 108.0f, 0.0f, 1.0f);
        // The snow is banked up towards the ends, by up to 11% over the last 108 px: at 54 px it
        // is 1.0275. The taper then takes up to 20% off within the last 8 px.
        const float drift = 1.0f + 0.11f * from_end * from_end;
        const float taper = 0.8f + 0.2f * std::sqrt(clamp_to(distance / 8.0f, 0.0f, 1.0f));
        pile.grain[i] = taskbar_wave(pile.column_x(i));
        pile.capacities[i] = clamp_to(taper * drift * (2.2f * pile.grain[i] + 19.2f), 4.0f, 22.0f);
    }
    return pile;
}

Pile Pile::new_window(float x0, float top_y, float width, uint32_t seed) {
    Pile pile = empty_pile(PileKind::WindowTop, x0, top_y, width, 24.0f);
    pile.seed = seed;
    const size_t count = pile.heights.size();
    pile.grain.resize(count);
    pile.profile.resize(count);
    for (size_t i = 0; i < count; ++i) {
        // Counted from the left edge of the window rather than in the world, so the pattern of the
        // snow moves along with the window. The same seed and width give the same shape again.
        const float local_x = column_width * (static_cast<float>(i) + 0.5f);
        const float noise = value_noise_1d(local_x, seed);
        const float dome = window_dome(local_x, pile.end_distance(i), width);
        pile.grain[i] = noise;
        pile.profile[i] = std::max((1.0f + 0.36f * noise) * dome, 0.22f);
        pile.capacities[i] = clamp_to(24.0f * dome * (0.94f + 0.06f * noise), 2.5f, 24.0f);
    }
    return pile;
}

Pile Pile::new_ledge(float x0, float top_y, float width, float depth) {
    Pile pile = empty_pile(PileKind::Ledge, x0, top_y, width, depth);
    for (size_t i = 0; i < pile.heights.size(); ++i) {
        // Full depth is reached 2.2 times the depth from the end: for 9 px that is 19.8 px in, and
        // a quarter of the way there the root gives half, 4.5 px.
        const float ramp = pile.end_distance(i) / std::max(2.2f * depth, 0.01f);
        pile.capacities[i] = depth * std::sqrt(std::min(1.0f, ramp));
    }
    return pile;
}

uint32_t window_pile_seed(WindowHandle window) {
    // Shifts and multiplications spread the bits, so that handles differing little get unrelated
    // seeds. The same handle gives the same seed, and the last step makes it odd and so never
    // zero.
    uint64_t z = (window ^ 0xA5A55A5A12345679u) * 0x9E3779B97F4A7C15u;
    z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9u;
    z ^= z >> 27;
    return static_cast<uint32_t>(z ^ (z >> 32)) | 1u;
}

IconCap::IconCap(const Rect& icon) : rect(icon) {
    const float icon_width = std::max(icon.x1 - icon.x0, 1.0f);
    const float icon_height = std::max(icon.y1 - icon.y0, 1.0f);
    const bool wide = icon_width > 1.15f * icon_height;
    // A wide icon gets a cap centred on it and not much wider than the icon is high: 60 by 40 px
    // gives a cap of 42 px starting 9 px in.
    const float width = wide ? std::min(icon_width, 1.05f * icon_height) : icon_width;
    cap_pile = Pile::new_ledge(icon.x0 + (icon_width - width) / 2.0f, icon.y0, width, 9.0f);
    const auto count = static_cast<float>(cap_pile.capacities.size());
    for (size_t i = 0; i < cap_pile.capacities.size(); ++i) {
        const float dome = std::sin(pi * (static_cast<float>(i) + 0.5f) / count);
        // Replaces the capacities of the ledge, which fall off towards zero, by a dome that keeps
        // at least 62% of the ceiling at the ends.
        cap_pile.capacities[i] = (0.62f + 0.38f * std::sqrt(std::max(dome, 0.0f))) * cap_pile.ceiling;
    }
}

void Pile::top_up_base() {
    for (size_t i = 0; i < heights.size(); ++i) {
        if (blocked[i]) continue;
        // The capacity may be the smaller one after scaling: at a depth scale of 0.25 it is about
        // 6 px inland, less than most first layers.
        const float base = std::min(first_layer_depth(column_x(i), end_distance(i)), capacities[i]);
        // Raises only; deeper snow stays, and a pile that needs nothing isn't marked unsettled.
        if (heights[i] >= base) continue;
        heights[i] = base;
        unsettled = true;
    }
}

void Pile::clear() {
    std::ranges::fill(heights, 0.0f);
    unsettled = true;
}

void Pile::set_depth_scale(float factor) {
    const float wanted = std::isfinite(factor) ? clamp_to(factor, 0.25f, 2.0f) : 1.0f;
    if (std::fabs(wanted - depth_scale) < 0.001f) return;
    // The capacities already contain the old scale, so just the ratio is applied: from 0.5 to 1
    // doubles them.
    const float k = wanted / std::max(depth_scale, 0.01f);
    for (size_t i = 0; i < heights.size(); ++i) {
        capacities[i] *= k;
        // Less room cuts the snow off for good; scaling back up restores the capacity but not the
        // height.
        heights[i] = std::min(heights[i], capacities[i]);
    }
    ceiling *= k;
    depth_scale = wanted;
    unsettled = true;
}

std::vector<ShedSnow> Pile::shed_outside(float new_x0, float new_top_y, float new_width) {
    std::vector<ShedSnow> shed;
    for (size_t i = 0; i < heights.size(); ++i) {
        const float x = column_x(i);
        const bool outside = x < new_x0 || x > new_x0 + new_width;
        // Thin remains of up to 0.5 px vanish without being reported. The place and line are the
        // old ones, where the snow was lying.
        if (outside && heights[i] > 0.5f) shed.push_back({x, top_y, heights[i]});
    }

    Pile laid;
    switch (kind) {
        case PileKind::Ground:
            laid = new_ground(new_x0, new_top_y, new_width, false);
            break;
        case PileKind::Taskbar:
            laid = new_taskbar(new_x0, new_top_y, new_width);
            break;
        case PileKind::WindowTop:
            laid = new_window(new_x0, new_top_y, new_width, seed);
            break;
        case PileKind::Ledge:
            // Takes the scale out of the ceiling, since set_depth_scale below multiplies it in
            // again: 4.5 at a scale of 0.5 is laid as 9 and ends at 4.5.
            laid = new_ledge(new_x0, new_top_y, new_width, ceiling / std::max(depth_scale, 0.01f));
            break;
    }
    // Before the heights are carried over, so that they are capped by the scaled capacities.
    laid.set_depth_scale(depth_scale);
    for (size_t i = 0; i < laid.heights.size(); ++i) {
        // Matched by place in the world: snow stays where it lies while the pile moves beneath it,
        // and newly covered columns start empty. The blocked marks are not carried over.
        if (const auto old = column_at(laid.column_x(i))) {
            laid.heights[i] = std::min(heights[*old], laid.capacities[i]);
        }
    }
    laid.unsettled = true;
    *this = std::move(laid);
    return shed;
}

void Pile::stretch(float factor) {
    // Copied first, because shed_outside keeps snow by place, whereas here the whole profile is to
    // be widened or squeezed. Its list of shed snow is dropped for the same reason. The factor has
    // to be above zero.
    const std::vector<float> before = heights;
    shed_outside(x0, top_y, width * factor);
    for (size_t i = 0; i < heights.size(); ++i) {
        // With a factor of 2, column 5 reads from 5.5 / 2, that is old column 2.
        const auto source = to_whole<size_t>((static_cast<float>(i) + 0.5f) / factor);
        heights[i] = std::min(before[std::min(source, before.size() - 1)], capacities[i]);
    }
}

float Pile::snow() const {
    // The sum of the heights; times column_width it would be an area.
    return std::accumulate(heights.begin(), heights.end(), 0.0f);
}

std::optional<float> Pile::height_at(float x) const {
    // The result is the y of the surface, not a depth, and there is none outside the width.
    if (!std::isfinite(x) || heights.empty() || x < x0 || x > x0 + width) return std::nullopt;
    // Counted from column centre to column centre: 3.25 columns in gives 2.75, so a quarter of
    // column 2 and three quarters of column 3. Beyond the outermost centres both indices are
    // clamped to the same column and the surface is level.
    const float place = (x - x0) / column_width - 0.5f;
    const float left = std::floor(place);
    const float f = place - left;
    const auto last = static_cast<float>(heights.size() - 1);
    const auto i0 = to_whole<size_t>(clamp_to(left, 0.0f, last));
    const auto i1 = to_whole<size_t>(clamp_to(left + 1.0f, 0.0f, last));
    // The nearer column decides, and a blocked one shows the bare line.
    if (blocked[f < 0.5f ? i0 : i1]) return top_y;
    return top_y - ((1.0f - f) * heights[i0] + f * heights[i1]);
}

float Pile::cut_along(float line_x0, float line_y0, float line_x1, float line_y1, int step, float strength,
                      std::vector<PileHit>& hits) {
    if (!std::any_of(heights.begin(), heights.end(), [](float height) { return height >= 1.0f; })) return 0.0f;
    const auto first = column_at(std::max(std::min(line_x0, line_x1), x0));
    // The small step back keeps the right end inside the last column when the width is a whole
    // number of columns. A line wholly beside the pile leaves first or last empty and cuts
    // nothing.
    const auto last = column_at(std::min(std::max(line_x0, line_x1), x0 + width - 0.01f));
    if (!first || !last || *first > *last) return 0.0f;

    const int direction = step > 0 ? 1 : -1;
    const auto count = static_cast<int>(heights.size());
    // Most of the cut snow is pushed ahead, past the column next to it.
    const auto push_ahead = [&](int from, float rest) {
        for (int ahead = 2; ahead <= 6 && rest > 0.05f; ++ahead) {
            const int target = from + ahead * direction;
            if (target < 0 || target >= count) return;
            const auto t = static_cast<size_t>(target);
            const float room = blocked[t] ? 0.0f : std::max(capacities[t] - heights[t], 0.0f);
            // Each column takes 40% of what is left, at least 0.5 px, as far as it has room: of 4
            // px the first takes 1.6 and the next 0.96. What finds no place within the reach is
            // gone.
            const float added = std::min({std::max(0.4f * rest, 0.5f), room, rest});
            heights[t] += added;
            rest -= added;
        }
    };

    float total = 0.0f;
    for (size_t visited = 0; visited <= *last - *first; ++visited) {
        // Visited in the direction of the push, so the snow pushed ahead lands on columns still to
        // come and may be cut again.
        const size_t i = direction > 0 ? *first + visited : *last - visited;
        const float height = heights[i];
        if (height < 1.5f) continue;
        const float x = column_x(i);
        const float run = line_x1 - line_x0;
        // A nearly vertical line has no usable run, so its first end stands for the height.
        const float t = std::fabs(run) <= 0.001f ? 0.0f : clamp_to((x - line_x0) / run, 0.0f, 1.0f);
        const float line_y = line_y0 + t * (line_y1 - line_y0);
        const float surface = top_y - height;
        // The line has to pass through the snow, with 6 px to spare above the surface and 2 px
        // below the base.
        if (!(line_y <= top_y + 2.0f && line_y >= surface - 6.0f)) continue;
        // At strength 1, 16 px of snow lose 7.2, while 24 px lose 9 instead of 10.8.
        const float removed = std::min(0.45f * height * strength, 9.0f);
        heights[i] -= removed;
        hits.push_back({x, surface, removed});
        total += removed;
        // A fifth of the cut snow leaves the pile here; total still counts the full amount.
        push_ahead(static_cast<int>(i), 0.8f * removed);
    }
    if (total > 0.0f) unsettled = true;
    return total;
}

Pile pile_segment_copy(const Pile& pile, float x, float half_width, float scale) {
    // x and half_width are in the units of the copy, and a place there times scale is a place in
    // the pile. The ledge merely provides the columns; its capacities are overwritten wherever the
    // pile has a column beneath.
    Pile piece =
        Pile::new_ledge(x - half_width, pile.top_y / scale, std::max(2.0f * half_width, 3.0f), pile.ceiling / scale);
    piece.kind = pile.kind;
    piece.seed = pile.seed;
    // Set directly instead of through set_depth_scale, because the copied ceiling and capacities
    // already contain the scale.
    piece.depth_scale = pile.depth_scale;
    piece.unsettled = pile.unsettled;
    for (size_t i = 0; i < piece.heights.size(); ++i) {
        const auto source = pile.column_at(piece.column_x(i) * scale);
        if (!source) continue;
        piece.capacities[i] = std::max(pile.capacities[*source] / scale, 0.0f);
        piece.heights[i] = std::min(piece.capacities[i], std::max(pile.heights[*source] / scale, 0.0f));
    }
    return piece;
}

void shrink_pile_to(Pile& pile, const std::vector<float>& heights_before, const Pile& segment, float scale) {
    const size_t count = std::min(heights_before.size(), segment.heights.size());
    const float reach = 0.5f * Pile::column_width * scale;
    const auto most = static_cast<float>(pile.heights.size());
    for (size_t i = 0; i < count; ++i) {
        const float before = heights_before[i];
        // Carries back losses only; columns of the segment that grew or stayed the same leave the
        // pile alone.
        if (!(segment.heights[i] < before - 0.0001f)) continue;
        const float x = segment.column_x(i) * scale;
        if (!(x + reach >= pile.x0 && x - reach <= pile.x0 + pile.width)) continue;
        // A share rather than an amount, which keeps the finer shape of the pile: from 4 to 3 px
        // leaves 0.75 of every column underneath.
        const float left = before <= 0.0001f ? 0.0f : clamp_to(segment.heights[i] / before, 0.0f, 1.0f);
        const float first = std::floor((x - reach - pile.x0) / column_width);
        const float end = std::floor((x + reach - pile.x0) / column_width) + 1.0f;
        for (auto j = to_whole<size_t>(first); j < to_whole<size_t>(std::min(end, most)); ++j) {
            pile.heights[j] *= left;
        }
        pile.unsettled = true;
    }
}

std::optional<PileColumn> deepest_column_near(const Pile& pile, float target_x) {
    std::optional<PileColumn> best;
    float best_key = 0.0f;
    for (size_t i = 0; i < pile.heights.size(); ++i) {
        // Distance costs 1 px of height per 100 px, so 10 px of snow 300 px away lose to 8 px
        // right at the target. On a tie the later column wins.
        const float key = pile.heights[i] - 0.01f * std::fabs(pile.column_x(i) - target_x);
        if (best && !(key >= best_key)) continue;
        best = PileColumn{i, pile.heights[i]};
        best_key = key;
    }
    // Empty just for a pile without columns; on a bare pile the result is a column of height 0, so
    // callers have to look at the height.
    return best;
}

void forget_snow(World& world, WindowHandle window, double now) {
    // Also clears out the expired entries of other windows on the way.
    std::erase_if(world.remembered_snow,
                  [&](const RememberedSnow& kept) { return kept.handle == window || kept.expiry <= now; });
}

float ground_at(const World& world, float x) {
    // Without a strip under x the index is one past the last, which ground_on takes as the ground
    // of the whole world.
    return ground_on(world, strip_under(world, x).value_or(world.strips.size()), x);
}

float ground_on(const World& world, size_t strip, float x) {
    const bool known = strip < world.strips.size();
    const float line = known ? world.strips[strip].ground : world.ground_pile.top_y;
    const Pile* pile = known ? strip_pile(world, strip) : &world.ground_pile;
    // Snow on a window top or ledge doesn't count as ground, so the bare line is returned.
    if (!pile || (pile->kind != PileKind::Ground && pile->kind != PileKind::Taskbar)) return line;
    // x is clamped to the pile, so a place just beside it gets the height of its edge.
    return pile->height_at(clamp_to(x, pile->x0, pile->x0 + pile->width)).value_or(line);
}

bool ground_spot_free(const World& world, size_t strip, float x, float half_width,
                      const std::vector<Obstacle>& obstacles) {
    constexpr float gap = 14.0f;
    const bool known = strip < world.strips.size();
    const float left = known ? world.strips[strip].x0 + icon_band_on(world, strip) : 0.0f;
    const float right = known ? world.strips[strip].x1 : world.world_width;
    const float first = left + half_width + gap;
    const float last = right - half_width - gap;
    // If the ground is too narrow for the width and gaps, first exceeds last and no place passes.
    if (!(x >= first && x <= last)) return false;

    constexpr float figure_height = 110.0f;
    constexpr float margin = 8.0f;
    const float ground = known ? world.strips[strip].ground : world.ground_pile.top_y;
    const auto in_the_way = [&](const Rect& icon) {
        // The figure is taken as a box standing on the ground. With the ground at 1000, an icon
        // ending at 880 is clear of it, and one ending at 882 is in the way.
        return x - half_width <= icon.x1 + margin && x + half_width >= icon.x0 - margin &&
               ground - figure_height <= icon.y1 + margin && ground >= icon.y0 - margin;
    };
    if (std::any_of(world.icon_rects.begin(), world.icon_rects.end(), in_the_way)) return false;

    const float apart = 22.0f * std::max(world.character_scale, 0.01f);
    return std::none_of(obstacles.begin(), obstacles.end(), [&](const Obstacle& other) {
        // Measured between centres: half widths of 20 and 30 at scale 1 need at least 72 px.
        return std::fabs(x - other.x) < other.half_width + half_width + apart;
    });
}
