/*
 * Works on pieces of a Pile, whose columns are 3 px wide, with y growing downward. A figure gets a
 * small ledge of its own from pile_segment_copy, in coordinates divided by its scale; after it has
 * taken snow, shrink_pile_to compares the piece with its earlier heights and thins the matching
 * stretch of the real pile. segment_hit cuts straight into the pile along a line and shoves part
 * of the snow onward, while pick_scoop_tip_column only reads. The two that remove snow set
 * `unsettled`, which relax_slopes needs before it moves anything.
 */
#include "base/num.h"
#include "world/weather/pile.h"

#include <algorithm>
#include <cmath>
#include <compare>

// Parts of a pile: a piece for a figure to walk on, a cut along a line, the best place to scoop.

namespace {

float centre_x(const Pile& pile, int column) {
    return pile.x0 + (static_cast<float>(column) + 0.5f) * Pile::column_width;
}

int column_under(const Pile& pile, float x) {
    // Rounds down instead of towards zero, so an x just left of the pile gives -1 and not column
    // 0. The result may lie outside the pile, so callers check or limit it.
    return to_whole<int>(std::floor((x - pile.x0) / Pile::column_width));
}

int column_count(const Pile& pile) {
    return static_cast<int>(pile.heights.size());
}

// What a plow takes off a column is pushed into those ahead of it, as far as they have room.
void push_ahead(Pile& pile, int column, int direction, float rest) {
    // Starts two columns away, so the direct neighbour gets nothing. Each column takes 40% of the
    // rest but at least 0.5 px, if it has room: 7.2 px give 2.88, then 1.728 of the remaining
    // 4.32. What is left after the sixth column or at the pile's end is gone.
    for (int ahead = 2; ahead <= 6 && rest > 0.05f; ++ahead) {
        const int target = column + ahead * direction;
        if (target < 0 || target >= column_count(pile)) return;
        const size_t i = static_cast<size_t>(target);
        const float room = std::max(pile.capacities[i] - pile.heights[i], 0.0f);
        const float moved = std::min({std::max(0.4f * rest, 0.5f), room, rest});
        pile.heights[i] += moved;
        rest -= moved;
    }
}

}  // namespace

Pile pile_segment_copy(const Pile& pile, float x, float half_width, float scale) {
    Pile segment =
        Pile::new_ledge(x - half_width, pile.top_y / scale, std::max(2 * half_width, 3.0f), pile.ceiling / scale);
    segment.kind = pile.kind;
    segment.seed = pile.seed;
    segment.depth_scale = pile.depth_scale;
    for (int i = 0; i < column_count(segment); ++i) {
        // The piece's x times scale is world x. For a piece starting at 120 with scale 1.5, column
        // 20 has its centre at 181.5, which is 272.25 in the world and so column 90 of a pile
        // starting at 0.
        const int source = column_under(pile, centre_x(segment, i) * scale);
        if (source < 0 || source >= column_count(pile)) continue;
        const size_t to = static_cast<size_t>(i);
        const size_t from = static_cast<size_t>(source);
        segment.capacities[to] = std::max(pile.capacities[from] / scale, 0.0f);
        segment.heights[to] = std::min(segment.capacities[to], std::max(pile.heights[from] / scale, 0.0f));
    }
    return segment;
}

void shrink_pile_to(Pile& pile, const std::vector<float>& heights_before, const Pile& segment, float scale) {
    const size_t count = std::min(heights_before.size(), segment.heights.size());
    const float half_column = 1.5f * scale;
    for (size_t i = 0; i < count; ++i) {
        const float before = heights_before[i];
        const float after = segment.heights[i];
        // Only losses are carried back; columns that grew or stayed equal leave the pile as it is.
        if (!(after < before - 0.0001f)) continue;
        const float x = centre_x(segment, static_cast<int>(i)) * scale;
        const int first = std::max(column_under(pile, x - half_column), 0);
        const int last = std::min(column_under(pile, x + half_column), column_count(pile) - 1);
        if (first > last) continue;
        // Carries back the share that is left, not the px, so the pile may have changed since the
        // copy without going below zero.
        const float kept = before > 0.0001f ? clamp_to(after / before, 0, 1) : 0.0f;
        for (int column = first; column <= last; ++column) pile.heights[static_cast<size_t>(column)] *= kept;
        pile.unsettled = true;
    }
}

float Pile::segment_hit(float line_x0, float line_y0, float line_x1, float line_y1, int step, float strength,
                        std::vector<PileHit>& hits) {
    if (std::none_of(heights.begin(), heights.end(), [](float height) { return height >= 1; })) return 0;
    const float left = std::max(std::min(line_x0, line_x1), x0);
    // Stays just inside the right end, since x0 + width itself already belongs to the column after
    // the last.
    const float right = std::min(std::max(line_x0, line_x1), x0 + width - 0.01f);
    if (!(left <= right)) return 0;

    const int direction = step > 0 ? 1 : -1;
    const int low = std::max(column_under(*this, left), 0);
    const int high = std::min(column_under(*this, right), column_count(*this) - 1);
    const float run = line_x1 - line_x0;
    float total = 0;
    for (int n = 0; n <= high - low; ++n) {
        // Visits columns in the direction of the push, so snow shoved ahead is already there when
        // a later column is measured and cut.
        const int column = direction > 0 ? low + n : high - n;
        float& height = heights[static_cast<size_t>(column)];
        if (height < 1.5f) continue;
        const float x = centre_x(*this, column);
        const float along = std::fabs(run) <= 0.001f ? 0.0f : clamp_to((x - line_x0) / run, 0, 1);
        const float line_y = line_y0 + along * (line_y1 - line_y0);
        const float snow_top = top_y - height;
        // The line counts from 6 px above the snow to 2 px below the bare surface. With top_y 100
        // and 20 px of snow that is y 74 to 102.
        if (!(line_y <= top_y + 2 && line_y >= snow_top - 6)) continue;

        const float removed = std::min(0.45f * height * strength, 9.0f);
        height -= removed;
        hits.push_back({x, snow_top, removed});
        total += removed;
        push_ahead(*this, column, direction, 0.8f * removed);
    }
    if (total > 0) unsettled = true;
    return total;
}

std::optional<ScoopColumn> pick_scoop_tip_column(const Pile& pile, float target_x) {
    std::optional<ScoopColumn> best;
    float best_key = 0;
    for (int column = 0; column < column_count(pile); ++column) {
        const float height = pile.heights[static_cast<size_t>(column)];
        // Distance costs 1 px of depth for every 100 px, so 5 px of snow 200 px away loses to 4 px
        // right at the target. On equal keys the later column wins.
        const float key = height - 0.01f * std::fabs(centre_x(pile, column) - target_x);
        if (best && std::strong_order(key, best_key) < 0) continue;
        best = ScoopColumn{static_cast<size_t>(column), height};
        best_key = key;
    }
    return best;
}
