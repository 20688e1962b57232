/*
 * Keeps a painted picture of each pile between frames, so that a pile whose snow hardly changes
 * costs little to draw. draw_pile_picture repaints just the columns that differ from the copy of
 * the pile inside the picture or, when the pile has moved or outgrown its room, lays the picture
 * out afresh and paints it whole. The snowy parts then go over the target. Each thread has its own
 * pictures, so release_pile_pictures reaches only those of the thread that calls it.
 */
#include "renderer/effects/pile_picture.h"

#include "base/num.h"
#include "renderer/effects/weather.h"

#include <algorithm>
#include <cmath>

namespace {

thread_local std::unordered_map<const Pile*, PilePicture> pictures;

// The map knows a pile only by its address, so place, size and seed are compared too. Heights and
// blocked columns may differ: repaint_changes deals with those.
bool fits(const PilePicture& picture, const PixelBuffer& target, const Pile& pile, float scale) {
    const Pile& shown = picture.pile;
    return picture.made_for(target, scale) && shown.kind == pile.kind && shown.x0 == pile.x0 &&
           shown.top_y == pile.top_y && shown.width == pile.width && shown.seed == pile.seed &&
           shown.heights.size() == pile.heights.size();
}

void lay_out(PilePicture& picture, const PixelBuffer& target, const Pile& pile, float scale, PileReach reach,
             float deepest) {
    constexpr float growth = 3;  // world px before it has to be laid out again
    picture.pile = pile;
    // Snow 5 deep gets room for 8, and melting never forces a new layout.
    picture.room = deepest + growth;
    picture.reset(target, scale,
                  pixel_box(target, (pile.x0 - reach.sides) * scale, (pile.top_y - picture.room) * scale,
                            (pile.x0 + pile.width + reach.sides) * scale, (pile.top_y + reach.below) * scale));
}

// Columns of the frame that a column of snow has a part in; the outer two shape the whole end.
std::pair<int, int> frame_columns(const PilePicture& picture, size_t column) {
    const PixelBox& box = picture.box;
    // Column 4 has a part in 3.5 to 5.5 column widths: half a column more than its own on either
    // side, up to the middles of its neighbours.
    const float left = picture.pile.x0 + Pile::column_width * (static_cast<float>(column) - 0.5f);
    const float right = left + 2 * Pile::column_width;
    const int first = column <= 1 ? box.x0 : to_whole<int>(std::floor(left * picture.scale));
    const int end =
        column + 2 >= picture.pile.heights.size() ? box.x1 : to_whole<int>(std::ceil(right * picture.scale));
    return {std::clamp(first, box.x0, box.x1), std::clamp(end, box.x0, box.x1)};
}

void repaint(PilePicture& picture, int first, int end, const PaintPile& paint) {
    if (first >= end) return;
    // Painters blend onto what is there, so old snow left here would show through the new.
    for (int y = picture.box.y0; y < picture.box.y1; ++y) std::fill(picture.row(y) + first, picture.row(y) + end, 0u);
    paint(picture, first, end);
}

void repaint_changes(const PixelBuffer& target, PilePicture& picture, const Pile& pile, const PaintPile& paint) {
    const auto repaint_part = [&](int first, int end) {
        repaint(picture, first, end, paint);
        mark_dirty_rect(target, {first, picture.box.y0, end, picture.box.y1});
    };
    const float least = 0.05f / picture.scale;  // no eye sees less of a surface that always moves
    int first = 0;
    int end = 0;
    for (size_t i = 0; i < pile.heights.size(); ++i) {
        Pile& shown = picture.pile;
        // Compared with what was last painted, not with the last frame, so slow growth adds up
        // until it passes the limit.
        if (std::fabs(shown.heights[i] - pile.heights[i]) <= least && shown.blocked[i] == pile.blocked[i]) continue;
        shown.heights[i] = pile.heights[i];
        shown.blocked[i] = pile.blocked[i];
        const auto [left, right] = frame_columns(picture, i);
        // Overlapping ranges are joined. After a gap no later column can touch the finished part,
        // so it is painted now.
        if (left > end) {
            repaint_part(first, end);
            first = left;
        }
        end = std::max(end, right);
    }
    repaint_part(first, end);
}

// Most of a window's top may lie under other windows: what holds no snow is left out.
void lay_snow_over(const PixelBuffer& target, PilePicture& picture, int first_row) {
    const std::vector<float>& heights = picture.pile.heights;
    const auto snowy = [](float height) { return height > 0; };
    int laid = picture.box.x0;  // up to here
    for (auto from = std::ranges::find_if(heights, snowy); from != heights.end();) {
        const auto to = std::find_if_not(from, heights.end(), snowy);
        const int left = frame_columns(picture, static_cast<size_t>(from - heights.begin())).first;
        const int right = frame_columns(picture, static_cast<size_t>(to - heights.begin()) - 1).second;
        // Runs with a single bare column between them can share a column of pixels; starting at
        // `laid` keeps it from being laid twice.
        lay_part_over(target, picture, {std::max(left, laid), first_row, right, picture.box.y1});
        laid = right;
        from = std::find_if(to, heights.end(), snowy);
    }
}

}  // namespace

void draw_pile_picture(const PixelBuffer& target, const Pile& pile, float scale, PileReach reach,
                       const PaintPile& paint) {
    PilePicture& picture = pictures[&pile];
    const float deepest = *std::max_element(pile.heights.begin(), pile.heights.end());
    if (fits(picture, target, pile, scale) && deepest <= picture.room) {
        repaint_changes(target, picture, pile, paint);
    } else {
        lay_out(picture, target, pile, scale, reach, deepest);
        repaint(picture, picture.box.x0, picture.box.x1, paint);
    }
    // Rows above the deepest snow are empty; the spare row takes up rounding and the little by
    // which shown heights may lag behind.
    lay_snow_over(target, picture, to_whole<int>((pile.top_y - deepest) * scale) - 1);
}

void release_pile_pictures() {
    release_unused(pictures);
}
