/*
 * Draws the frost for the four screen corners as square layers of coverage. `frost_sizes` picks
 * the sides from the screen, and `grow_frost` grows one `Crystal` for each corner. There, `grow`
 * plans the arms and draws them one after the other into `texels`, leaving tracks in a coarse grid
 * that later arms check. `finish` must come last: it softens those lines, adds the haze and notes
 * how far the rows reach.
 */
#include "world/weather/frost_growth.h"

#include "base/num.h"
#include "base/vectors.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <vector>

// Ice ferns: arms grow from the corner and its two edges, branches from the arms, twigs from the branches. Arms stop
// where another one has been.

namespace {

constexpr float sixty_degrees = pi / 3;

// A crystal's picture depends on its seed, not on shared random state. Each call moves the stream
// on, so adding, removing or reordering a draw changes everything that grows after it.
class Draws {
public:
    explicit Draws(uint64_t seed) : state(seed) {}

    // 0..1, both ends included.
    float operator()() {
        state += 0x9e3779b97f4a7c15;
        uint64_t z = state;
        z = (z ^ (z >> 30)) * 0xbf58476d1ce4e5b9;
        z = (z ^ (z >> 27)) * 0x94d049bb133111eb;
        z ^= z >> 31;
        return static_cast<float>(z >> 40) / 16777215.0f;
    }

private:
    uint64_t state;
};

struct Arm {
    Vec2 start;
    float heading = 0;  // from the upper edge toward the side of the screen
    float length = 0;
    float bend = 0;
    float strength = 0;
};

// A line while it grows.
struct Tip {
    Vec2 at;
    float heading = 0;
    float width = 0;
    float strength = 0;

    Vec2 ahead(float step) const { return {at.x + step * std::cos(heading), at.y + step * std::sin(heading)}; }
};

float distance_to_segment(Vec2 point, Vec2 from, Vec2 to) {
    const Vec2 way = to - from;
    // The squared length, which makes `t` a share of the way. From (0, 0) to (10, 0), the point
    // (4, 3) gives 40 / 100 = 0.4 and a distance of 3. A segment without length counts as its
    // start point.
    const float length = way.x * way.x + way.y * way.y;
    const Vec2 offset = point - from;
    const float t = length > 0 ? clamp_to((offset.x * way.x + offset.y * way.y) / length, 0, 1) : 0.0f;
    return length_of(offset - way * t);
}

class Crystal {
public:
    // Details grow with the square root of the side, within limits. A side of 317 gives a unit of
    // 1.31, cells of 8 texels and 40 cells across, rounded up so that the last texels have one
    // too.
    Crystal(int side, uint64_t seed)
        : size(side),
          unit(clamp_to(std::sqrt(std::max(static_cast<float>(side) / 185, 0.45f)), 0.82f, 1.5f)),
          cell(std::max(to_whole<int>(std::round(6 * unit)), 4)),
          cells((side + cell - 1) / cell),
          draw(seed),
          texels(count(side)),
          extents(static_cast<size_t>(side)),
          visitors(count(cells)),
          visits(count(cells)) {}

    void grow(int edge_arms) {
        uint16_t mark = 1;
        float side = 1;
        for (const Arm& arm : plan_arms(edge_arms)) {
            grow_arm(arm, mark, side);
            // The last bit is kept once reached, as shifting it out would leave 0, a mark without
            // a track. Up to 16 arms have a bit of their own; the layers here need 7 or 9.
            if (mark < 0x8000) mark = static_cast<uint16_t>(mark << 1);
            side = -side;
        }
    }

    FrostLayer finish() const;

private:
    static size_t count(int side) { return static_cast<size_t>(side) * static_cast<size_t>(side); }

    std::vector<Arm> plan_arms(int edge_arms);
    void grow_arm(const Arm& arm, uint16_t mark, float side);
    void grow_branch(const Tip& arm, float length, float side, uint16_t mark);
    void grow_twig(const Tip& branch, float length, float side);
    void stamp(Vec2 from, Vec2 to, float width, float strength);

    bool inside(Vec2 point) const {
        // Lines end short of the far edges, where `finish` fades out the last 3 texels.
        const float last = static_cast<float>(size) - 3.5f;
        return point.x >= 0 && point.y >= 0 && point.x <= last && point.y <= last;
    }

    size_t cell_at(Vec2 point) const {
        const auto index = [this](float v) {
            return static_cast<size_t>(std::clamp(to_whole<int>(v) / cell, 0, cells - 1));
        };
        return index(point.y) * static_cast<size_t>(cells) + index(point.x);
    }

    bool met_another(Vec2 point, uint16_t mark) const { return (visitors[cell_at(point)] & ~mark) != 0; }

    void visit(size_t place, int times) { visits[place] = static_cast<uint8_t>(std::min(visits[place] + times, 255)); }

    std::vector<float> blurred_rows() const;

    int size;
    float unit;  // size of the details
    int cell;
    int cells;
    Draws draw;
    std::vector<float> texels;
    std::vector<int> extents;  // stamped texels of each row
    int stamped_rows = 0;
    std::vector<uint16_t> visitors;  // a bit for each arm
    std::vector<uint8_t> visits;
};

// The diagonal arm comes first, so that later ones find its track and can stop at it. Then come
// `edge_arms` from the top edge and as many from the side, which makes 1 + 2 * 3 = 7 for an upper
// corner.
std::vector<Arm> Crystal::plan_arms(int edge_arms) {
    const float side = static_cast<float>(size);
    std::vector<Arm> arms;
    Arm first;
    first.start.x = 0.5f + draw() * (3 * unit - 0.5f);
    first.start.y = 0.5f + draw() * (3 * unit - 0.5f);
    first.heading = pi / 4 + 0.12f * draw() - 0.06f;
    first.length = side * (0.82f + 0.12f * draw());
    first.bend = 0.24f * draw() - 0.12f;
    first.strength = 0.36f + 0.05f * draw();
    arms.push_back(first);

    for (const bool along_top : {true, false}) {
        for (int i = 0; i < edge_arms; ++i) {
            // Spreads the starts over the first 40% of the edge. With 3 arms the shares are 0.19,
            // 0.51 and 0.83; on a side of 317 they start near 24, 64 and 105, give or take 3
            // units.
            const float share = (static_cast<float>(i) + 0.6f) / (static_cast<float>(edge_arms) + 0.15f);
            const float place = clamp_to(0.4f * side * share + (6 * draw() - 3) * unit, 6 * unit, 0.4f * side);
            // The further from the corner, the more an arm leans from the diagonal toward its own
            // edge, so the arms fan out. The clamp on the heading keeps it between 11 and 79
            // degrees.
            const float turn = 0.44f * share + 0.12f;
            Arm arm;
            arm.start = along_top ? Vec2{place, 0.4f} : Vec2{0.4f, place};
            arm.heading =
                clamp_to(pi / 4 + (along_top ? -turn : turn) + 0.08f * draw() - 0.04f, 0.1919862f, 1.3788102f);
            arm.length = (0.54f + 0.18f * draw()) * side * (1 - 0.3f * share);
            arm.bend = 0.28f * draw() - 0.14f;
            arm.strength = 0.31f + 0.07f * draw();
            arms.push_back(arm);
        }
    }
    return arms;
}

void Crystal::grow_arm(const Arm& arm, uint16_t mark, float side) {
    const float length = std::max(arm.length, 24.0f);
    Tip tip{arm.start, arm.heading};
    float travelled = 0;
    float wobble = 0;
    float next_branch = (2.6f + 2.2f * draw()) * unit;
    while (travelled < length) {
        const float step = std::min(length - travelled, 2.6f * unit);
        const float p = clamp_to(travelled / length, 0, 1);
        // Keeps part of the last turn, so the line sways instead of jittering. The sum can't pass
        // 0.042 / 0.38, about 0.11 radians a step.
        wobble = 0.62f * wobble + 0.084f * draw() - 0.042f;
        tip.heading += step / length * arm.bend + wobble;
        const Vec2 next = tip.ahead(step);
        if (!inside(next)) return;
        // Arms start close together, so they may cross within the first 20 units. After that
        // another arm's track stops this one if the cell has more than 2 visits; a single step of
        // an arm, worth 2, isn't enough.
        if (travelled > 20 * unit && met_another(next, mark) && visits[cell_at(next)] > 2) return;

        tip.width = (1.6f - 1.2f * p) * unit;
        tip.strength = (1 - 0.68f * p * p) * arm.strength;
        stamp(tip.at, next, tip.width, tip.strength);
        const size_t middle = cell_at((tip.at + next) * 0.5f);
        visitors[middle] = static_cast<uint16_t>(visitors[middle] | mark);
        visit(middle, 2);
        tip.at = next;
        travelled += step;
        if (travelled < next_branch || travelled >= 0.93f * length) continue;

        next_branch += (4.4f + 2.6f * draw()) * unit;
        const float left = std::max(length - travelled, 0.0f);
        // A quarter to 45% of what is left of the arm, cut down near its start. Halfway along 260
        // texels, 130 are left and the branch gets about 32 to 58.
        const float branch = (0.25f + 0.2f * draw()) * left * clamp_to(travelled / (0.1f * length), 0.45f, 1);
        if (branch >= 4 * unit) grow_branch(tip, branch, side, mark);
        side = -side;
    }
}

// Branches stop at another arm's track without the visit count that arms need. They set no bit in
// `visitors` themselves, so a branch alone stops nobody and just adds to `visits`.
void Crystal::grow_branch(const Tip& arm, float length, float side, uint16_t mark) {
    Tip tip = arm;
    tip.heading -= (sixty_degrees + 0.2f * draw() - 0.1f) * side;
    float next_twig = (3.8f + 2 * draw()) * unit;
    const float strength = arm.strength * (0.78f + 0.14f * draw());
    const float bend = (0.18f + 0.16f * draw()) * side;
    const float width = clamp_to(0.68f * arm.width, 0.45f * unit, 1.12f * unit);
    // The first twig turns against the branch's own turn and so runs roughly along the arm again;
    // later ones change sides.
    float twig_side = -side;
    float travelled = 0;
    while (travelled < length) {
        const float step = std::min(length - travelled, 2.4f * unit);
        const float q = clamp_to(travelled / length, 0, 1);
        tip.heading += 0.05f * draw() - 0.025f + step / length * bend;
        const Vec2 next = tip.ahead(step);
        if (!inside(next) || (travelled > 6 * unit && met_another(next, mark))) return;

        tip.width = std::max((1 - 0.65f * q) * width, 0.35f * unit);
        tip.strength = (1 - 0.68f * q) * strength;
        stamp(tip.at, next, tip.width, tip.strength);
        if (travelled > 8 * unit) visit(cell_at((tip.at + next) * 0.5f), 1);
        tip.at = next;
        travelled += step;
        if (length < 9 * unit || travelled < next_twig || travelled >= 0.82f * length) continue;

        next_twig += (3.8f + 2 * draw()) * unit;
        const float twig = (0.25f + 0.1f * draw()) * (length - travelled);
        if (twig >= 2.8f * unit) grow_twig(tip, twig, twig_side);
        twig_side = -twig_side;
    }
}

// Twigs run straight, cross whatever they meet and leave nothing in `visitors` or `visits`.
void Crystal::grow_twig(const Tip& branch, float length, float side) {
    Tip tip = branch;
    tip.heading -= (sixty_degrees + 0.2f * draw() - 0.1f) * side;
    const float width = std::max(0.74f * branch.width, 0.36f * unit);
    for (float travelled = 0; travelled < length;) {
        const float step = std::min(length - travelled, 2.1f * unit);
        const float q = clamp_to(travelled / length, 0, 1);
        const Vec2 next = tip.ahead(step);
        if (!inside(next)) return;
        stamp(tip.at, next, std::max((1 - 0.55f * q) * width, 0.28f * unit), (1 - 0.62f * q) * 0.82f * branch.strength);
        tip.at = next;
        travelled += step;
    }
}

// A soft line; where lines cross, the stronger one stays.
void Crystal::stamp(Vec2 from, Vec2 to, float width, float strength) {
    // Full strength lasts up to half the width less 0.5, and nothing is left at half the width
    // plus 0.65: for a width of 2, that is 0.5 and 1.65 texels from the middle. `reach` is wider,
    // so the box holds the whole line.
    const float radius = width / 2 + 0.65f;
    const float reach = width / 2 + 1.15f;
    const auto first = [&](float a, float b) { return std::max(to_whole<int>(std::floor(std::min(a, b) - reach)), 0); };
    const auto last = [&](float a, float b) {
        return std::min(to_whole<int>(std::ceil(std::max(a, b) + reach)), size - 1);
    };
    for (int y = first(from.y, to.y); y <= last(from.y, to.y); ++y) {
        for (int x = first(from.x, to.x); x <= last(from.x, to.x); ++x) {
            const Vec2 centre{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f};
            const float cover = smoothstep((radius - distance_to_segment(centre, from, to)) / 1.15f);
            if (cover <= 0.002f) continue;
            float& texel = texels[static_cast<size_t>(y) * static_cast<size_t>(size) + static_cast<size_t>(x)];
            // Consecutive steps overlap at their ends; a sum would make bright knots there.
            texel = std::max(texel, cover * strength);
            extents[static_cast<size_t>(y)] = std::max(extents[static_cast<size_t>(y)], x + 1);
            stamped_rows = std::max(stamped_rows, y + 1);
        }
    }
}

// The stamped lines, each texel mixed with its neighbours in the row.
std::vector<float> Crystal::blurred_rows() const {
    std::vector<float> blurred(texels.size());
    for (int y = 0; y < stamped_rows; ++y) {
        const size_t row = static_cast<size_t>(y);
        const float* from = texels.data() + row * static_cast<size_t>(size);
        float* to = blurred.data() + row * static_cast<size_t>(size);
        for (int x = 0; x < std::min(extents[row] + 1, size); ++x) {
            to[x] = (from[std::max(x - 1, 0)] + from[x] + from[std::min(x + 1, size - 1)]) / 3;
        }
    }
    return blurred;
}

FrostLayer Crystal::finish() const {
    FrostLayer layer;
    layer.size = size;
    layer.coverage.resize(texels.size());
    layer.row_extents.resize(static_cast<size_t>(size));

    // A haze lies over the corner itself.
    const float side = static_cast<float>(size);
    const float haze_radius = 0.644f * side;
    const auto edge_fade = [side](float v) { return clamp_to((side - v) / 3, 0, 1); };
    const int rows = std::min(std::max(to_whole<int>(std::ceil(haze_radius)), stamped_rows), size);
    const std::vector<float> blurred = blurred_rows();
    const auto row_start = [this](int y) {
        return static_cast<size_t>(std::clamp(y, 0, size - 1)) * static_cast<size_t>(size);
    };
    for (int y = 0; y < rows; ++y) {
        const size_t row = static_cast<size_t>(y);
        const float yc = static_cast<float>(y) + 0.5f;
        const float* above = blurred.data() + row_start(y - 1);
        const float* here = blurred.data() + row_start(y);
        const float* below = blurred.data() + row_start(y + 1);
        for (int x = 0; x < size; ++x) {
            const float xc = static_cast<float>(x) + 0.5f;
            const float distance = length_of({xc, yc});
            // The distance grows along the row, so past the haze and this row's lines the rest
            // stays 0.
            if (distance >= haze_radius && x >= extents[row] + 2) break;
            const size_t texel = row_start(y) + static_cast<size_t>(x);
            const float lines = (above[x] + here[x] + below[x]) / 3;
            const float haze = clamp_to(1 - distance / std::max(haze_radius, 1.0f), 0, 1);
            // The cube makes the haze fall off fast: 0.12 in the corner, 0.015 halfway out. The
            // blurred lines give a soft glow, and 60% of the sharp ones keeps their core.
            const float value = 0.12f * haze * haze * haze + lines + 0.6f * texels[texel];
            layer.coverage[texel] = clamp_to(value * edge_fade(xc) * edge_fade(yc), 0, 0.5f);
            if (layer.coverage[texel] > 0.01f) layer.row_extents[row] = static_cast<uint16_t>(x + 1);
        }
        if (layer.row_extents[row] > 0) layer.rows_used = y + 1;
    }
    return layer;
}

FrostLayer grow_layer(int size, uint64_t seed, int edge_arms) {
    // A crystal needs at least one cell, as `cell_at` clamps to `cells - 1`.
    if (size <= 0) return {};
    Crystal crystal(size, seed);
    crystal.grow(edge_arms);
    return crystal.finish();
}

}  // namespace

FrostSizes frost_sizes(int screen_width, int screen_height) {
    if (screen_width < 32 || screen_height < 32) return {};
    const float width = static_cast<float>(screen_width);
    FrostSizes sizes{to_whole<int>(std::round(0.165f * width)), to_whole<int>(std::round(0.215f * width))};
    const int half = screen_width / 2;
    if (sizes.lower > half) {
        sizes.upper =
            to_whole<int>(std::round(static_cast<float>(sizes.upper * half) / static_cast<float>(sizes.lower)));
        sizes.lower = half;
    }
    // An upper and a lower corner together may not exceed the height. 3840 x 1080 gives 634 + 826
    // = 1460, so both shrink by 0.74 to about 469 and 611.
    if (screen_height < sizes.upper + sizes.lower) {
        const float k = static_cast<float>(screen_height) / static_cast<float>(sizes.upper + sizes.lower);
        sizes.upper = to_whole<int>(static_cast<float>(sizes.upper) * k);
        sizes.lower = to_whole<int>(static_cast<float>(sizes.lower) * k);
    }
    return {std::max(sizes.upper, 16), std::max(sizes.lower, 20)};
}

// With fixed seeds the same sizes give the same frost again, yet the left and right corners
// differ. The order is that of `FrostCorners::layers`.
std::array<FrostLayer, 4> grow_frost(const FrostSizes& sizes) {
    constexpr uint64_t seed = 0xf8057c8157a10000;
    return {grow_layer(sizes.upper, seed + 1, 3), grow_layer(sizes.upper, seed + 2, 3),
            grow_layer(sizes.lower, seed + 3, 4), grow_layer(sizes.lower, seed + 4, 4)};
}
