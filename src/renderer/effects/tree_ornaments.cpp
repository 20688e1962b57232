/*
 * Paints the ornaments in layers, small things over bells over lights over balls. Each kind has a
 * list of places in tree units, and ornament_counts says how many of them are filled, from the
 * front of the list; what goes beyond the list isn't drawn. An ornament's size is its own times
 * the pop of its kind times fresh_size, which singles out the one added last. Nothing is kept
 * between calls: sway and glow follow from the tree's phase.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "renderer/companions/colours.h"
#include "renderer/effects/festive_tree.h"

#include <algorithm>
#include <cmath>

// Balls, a string of lights, bells and six kinds of small things. What hangs sways by the tree's phase.

namespace {

using enum PartShape;

constexpr Rgb white{1, 1, 1};

// How much larger the newest ornament is just now; `latest` says whether it is one.
float fresh_size(const FestiveTree& tree, uint8_t kind, bool latest) {
    if (!(tree.add_pop > 0) || tree.last_ornament != kind || !latest) return 1;
    // As add_pop falls from 0.3 to 0, `way` runs from 0 to 1. The size starts at 0.25, is 0.5 *
    // 1.6 = 0.8 at add_pop 0.15, overshoots to about 1.07 at 0.075 and settles at 1.
    const float way = 1 - std::min(1.0f, tree.add_pop / 0.3f);
    return std::max(way, 0.25f) * (1 + 0.6f * std::sin(pi * way));
}

// Balls.

struct BallSpot {
    Vec2 place;
    float radius;
};

// Filled in this order, so swapping entries would move the balls of trees that are already
// decorated. y grows downwards: the first ones hang near the top.
constexpr std::array<BallSpot, 8> ball_spots{{
    {{-5.5f, -104}, 3.2f},
    {{8.5f, -92}, 3.4f},
    {{-15, -78}, 3.6f},
    {{15.5f, -72}, 3.6f},
    {{-19.5f, -52}, 3.9f},
    {{4.5f, -55}, 3.8f},
    {{-25, -30}, 4.1f},
    {{21, -33}, 4.1f},
}};

void draw_balls(const PartFrame& frame, const FestiveTree& tree) {
    const TreePop pop = tree_pop(tree.ball_pop);
    const size_t count = tree.ornament_counts[0];
    for (size_t i = 0; i < std::min(count, ball_spots.size()); ++i) {
        const Vec2 at = ball_spots[i].place;
        // With a count above the 8 places no ball is the latest, as i + 1 is 8 at most.
        const float r = ball_spots[i].radius * 1.4f * pop.size * fresh_size(tree, 0, i + 1 >= count);
        // Needs a colour for each of the 8 places, since i isn't wrapped here as it is for the
        // lights.
        const Rgb colour = tree_ball_colours[i];
        // From back to front: a shadow to the lower right, the golden cap, the ball over the cap's
        // lower part, then a highlight at the upper left and a faint one opposite.
        frame.soft_disc(at + Vec2{0.7f, 1.1f}, 0.98f * r, {0.02f, 0.07f, 0.03f}, 0.26f);
        frame.soft_disc(at - Vec2{0, 0.92f * r}, 1.2f * pop.size, {0.95f, 0.8f, 0.32f}, 0.96f);
        frame.ellipse(at, r, r, {scaled(colour, 1.12f), scaled(colour, 0.58f)}, 0.98f);
        frame.soft_disc(at - Vec2{0.34f, 0.34f} * r, 0.34f * r, white, 0.94f);
        frame.soft_disc(at + Vec2{0.28f, 0.3f} * r, 0.15f * r, white, 0.3f);
        if (pop.flash > 0.01f && i % 3 == 0) {
            frame.sparkle(at, 8, 0.92f * pop.flash, 0.6f * static_cast<float>(i) + 10 * tree.ball_pop);
        }
    }
}

// Lights, along their wire.

constexpr std::array<Vec2, 13> light_spots{{{-6, -110},
                                            {7, -104},
                                            {15, -83},
                                            {1, -79},
                                            {-14, -84},
                                            {-23, -59},
                                            {-8, -55},
                                            {8, -56},
                                            {23, -61},
                                            {31, -34},
                                            {12, -31},
                                            {-8, -32},
                                            {-29, -36}}};

constexpr std::array<Rgb, 4> light_colours{
    {{1, 0.84f, 0.3f}, {1, 0.3f, 0.28f}, {0.32f, 0.94f, 0.5f}, {0.36f, 0.74f, 1}}};

void draw_bulb(const PartFrame& frame, Vec2 at, Rgb colour, float size, float glow) {
    frame.soft_disc(at - Vec2{0, 1.4f * size}, 1.2f * size, {0.14f, 0.2f, 0.16f}, 0.88f);
    frame.glow(at, (7.2f + 3.4f * glow) * size, colour, 0.36f * glow, 0.25f);
    frame.soft_disc(at, 2.6f * size, colour, 0.88f + 0.12f * glow);
    frame.soft_disc(at - Vec2{0.5f, 0.5f} * size, 1.05f * size, {1, 0.98f, 0.9f}, 0.72f + 0.28f * glow);
}

void draw_lights(const PartFrame& frame, const FestiveTree& tree) {
    const TreePop pop = tree_pop(tree.light_pop);
    const size_t count = tree.ornament_counts[1];
    const size_t shown = std::min(count, light_spots.size());
    // The wire comes first so that the bulbs cover its joints. A piece needs the bulb before it,
    // so the loop starts at 1 and a single bulb has no wire.
    for (size_t i = 1; i < shown; ++i) {
        frame.line(light_spots[i - 1], light_spots[i], 1, {0.08f, 0.16f, 0.12f}, 0.78f * std::min(1.0f, pop.size));
    }
    for (size_t i = 0; i < shown; ++i) {
        const auto n = static_cast<float>(i);
        const size_t colour = i % light_colours.size();
        // The paces are 0.95, 1.16, 1.37 and 1.58, so the four colours drift apart, and 2.17 per
        // bulb keeps neighbours out of step. The glow stays between 0.42 and 1.
        const float pace = 0.95f + 0.21f * static_cast<float>(colour);
        const float glow = 0.42f + 0.58f * (0.5f + 0.5f * std::sin(2.17f * n + pace * tree.phase));
        // The one before it pops up once more.
        const float size = pop.size * fresh_size(tree, 1, i + 2 >= count);
        draw_bulb(frame, light_spots[i], light_colours[colour], size, glow);
        if (pop.flash > 0.01f && colour == 1) {
            frame.sparkle(light_spots[i], 7.5f, 0.9f * pop.flash, 0.5f * n + 10 * tree.light_pop);
        }
    }
}

// Bells.

constexpr std::array<Vec2, 6> bell_spots{
    {{-16, -90}, {16.5f, -89.5f}, {-26, -68}, {26, -67.5f}, {-36.5f, -24.5f}, {36.5f, -24.5f}}};

// clang-format off
constexpr FigurePart bell_parts[] = {
    {Glow,     {0.8f, 6.2f, 6.4f, 0.32f},           flat({0.02f, 0.06f, 0.03f}),                      0.3f},
    {Triangle, {0, 1.8f, -5, 9, 5, 9},              flat({0.88f, 0.64f, 0.12f}),                      0.98f},
    {Ellipse,  {0, 4.4f, 3.6f, 3.4f},               {{1, 0.9f, 0.38f}, {0.78f, 0.56f, 0.1f}},         0.98f},
    {Capsule,  {-4.7f, 9, 1.35f, 4.7f, 9, 1.35f},   {{1, 0.88f, 0.38f}, {0.7f, 0.48f, 0.08f}},        0.99f},
    {Ellipse,  {0, 10.6f, 1.55f, 1.55f},            {{0.86f, 0.62f, 0.14f}, {0.48f, 0.3f, 0.05f}},    0.98f},
    {Line,     {-1.2f, 3.3f, -2.5f, 7.8f, 1.25f},   flat({1, 0.97f, 0.78f}),                          0.85f},
    // Its bow.
    {Ellipse,  {-2.3f, 0.2f, 2.2f, 1.45f, -0.22f},  {{0.96f, 0.24f, 0.28f}, {0.62f, 0.09f, 0.13f}},   0.98f},
    {Ellipse,  {2.3f, 0.2f, 2.2f, 1.45f, 0.22f},    {{0.96f, 0.24f, 0.28f}, {0.62f, 0.09f, 0.13f}},   0.98f},
    {Ellipse,  {0, 0, 1.35f, 1.2f},                 {{1, 0.88f, 0.36f}, {0.76f, 0.54f, 0.1f}},        0.98f},
};
// clang-format on

void draw_bells(const PartFrame& frame, const FestiveTree& tree) {
    const TreePop pop = tree_pop(tree.bell_pop);
    const size_t count = tree.ornament_counts[2];
    for (size_t i = 0; i < std::min(count, bell_spots.size()); ++i) {
        const auto n = static_cast<float>(i);
        const float size = 1.3f * pop.size * fresh_size(tree, 2, i + 1 >= count);
        const float swing = 0.13f * std::sin(1.65f * n + 0.8f * tree.phase);
        // The bell gets a frame of its own, with place and scale already in px. The origin of
        // bell_parts is at the bow, so that is the point that stays on the spot.
        draw_golden_bell({frame.target, frame.at(bell_spots[i]), size * frame.scale, 1, swing});
        if (pop.flash > 0.01f && i % 2 == 0) {
            frame.sparkle(bell_spots[i] + Vec2{0, 5}, 8.5f, 0.95f * pop.flash, 0.8f * n + 10 * tree.bell_pop);
        }
    }
}

// Small things. Each painter gets an upright frame at the thing's place.

void draw_candy_cane(const PartFrame& cane, float sway) {
    constexpr int bends = 6;
    std::array<Vec2, bends + 3> line{{{0, 6}, {0, 2}}};
    for (int i = 0; i <= bends; ++i) {
        // After the two points of the stick, seven more go half round from (0, -1.5) over (2.1,
        // -3.8) to (4.2, -1.5), so the hook starts straight above the stick. That makes the bends
        // + 3 points.
        const float angle = pi - static_cast<float>(i) * pi / bends;
        line[static_cast<size_t>(i) + 2] = {2.1f + 2.1f * std::cos(angle), -1.5f - 2.3f * std::sin(angle)};
    }
    const PartFrame swinging = cane.turned_at({}, sway);
    for (size_t i = 1; i < line.size(); ++i) {
        swinging.line(line[i - 1], line[i], 1.9f, {1, 0.98f, 0.96f}, 1);
        // Pieces 1, 3, 5 and 7 get a red line thinner than the white one beneath, which stays
        // visible as a rim.
        if (i % 2 == 1) swinging.line(line[i - 1], line[i], 1, {0.88f, 0.12f, 0.18f}, 1);
    }
}

constexpr ShadeColors gingerbread{{0.8f, 0.5f, 0.26f}, {0.56f, 0.3f, 0.12f}};

// clang-format off
constexpr FigurePart gingerbread_man[] = {
    {Capsule,  {-3.4f, -0.2f, 1, 3.4f, -0.2f, 1},   gingerbread, 1},
    {Capsule,  {0, 1, 1.1f, -2, 4.4f, 1},           gingerbread, 1},
    {Capsule,  {0, 1, 1.1f, 2, 4.4f, 1},            gingerbread, 1},
    {Ellipse,  {0, 0.6f, 2.2f, 2.6f},               gingerbread, 1},
    {Ellipse,  {0, -3.4f, 2.1f, 2.1f},              gingerbread, 1},
    // Icing: eyes, buttons, mouth and cuffs.
    {SoftDisc, {-0.7f, -3.8f, 0.45f},               flat(white), 1},
    {SoftDisc, {0.7f, -3.8f, 0.45f},                flat(white), 1},
    {SoftDisc, {0, 0, 0.45f},                       flat(white), 1},
    {SoftDisc, {0, 1.6f, 0.45f},                    flat(white), 1},
    {Line,     {-0.8f, -2.7f, 0.8f, -2.7f, 0.4f},   flat(white), 0.9f},
    {Line,     {-3.6f, -0.8f, -3.6f, 0.4f, 0.4f},   flat(white), 0.9f},
    {Line,     {3.6f, -0.8f, 3.6f, 0.4f, 0.4f},     flat(white), 0.9f},
};
// clang-format on

void draw_snowflake(const PartFrame& flake, float sway) {
    flake.glow({}, 6, {0.7f, 0.9f, 1}, 0.3f, 0.3f);
    for (int i = 0; i < 6; ++i) {
        const float angle = static_cast<float>(i) * pi / 3 + sway;
        // The twigs leave the arm at 2.3 of its 3.8, turned by 0.8 to either side. The sway is
        // part of the angle, so arms and twigs turn together.
        const Vec2 fork = turned({2.3f, 0}, angle);
        flake.line({}, turned({3.8f, 0}, angle), 0.9f, {0.94f, 0.99f, 1}, 1);
        for (const float turn : {-0.8f, 0.8f}) {
            flake.line(fork, fork + turned({1.2f, 0}, angle + turn), 0.6f, {0.86f, 0.96f, 1}, 0.95f);
        }
    }
    flake.soft_disc({}, 0.9f, white, 1);
}

struct Wrapping {
    Rgb paper;
    Rgb ribbon;
    Vec2 half;  // width and height of the box
};

constexpr std::array<Wrapping, 4> presents{{
    {{0.9f, 0.24f, 0.28f}, {1, 0.86f, 0.36f}, {5.2f, 4.2f}},
    {{0.22f, 0.56f, 0.86f}, white, {5.2f, 4.2f}},
    {{0.26f, 0.64f, 0.4f}, {0.96f, 0.3f, 0.32f}, {4, 3.4f}},
    {{0.98f, 0.8f, 0.3f}, {0.8f, 0.18f, 0.24f}, {4, 3.4f}},
}};

void draw_present(const PartFrame& place, const Wrapping& wrapping) {
    const auto& [paper, ribbon, half] = wrapping;
    // `half` is measured from the middle, and this keeps the bottom at 4 for both sizes: the large
    // box runs from -4.4 to 4, the small one from -2.8 to 4. A present on a spot at y -4 thus
    // stands at 0 when its size is 1.
    const float middle = 4 - half.y;
    const float top = middle - half.y;
    place.box({0, middle}, half.x, half.y, 0.8f, {scaled(paper, 1.12f), scaled(paper, 0.66f)}, 1);
    place.line({0, top}, {0, middle + half.y}, 1.1f, ribbon, 1);
    place.line({-half.x, middle}, {half.x, middle}, 1.1f, ribbon, 1);
    for (const float side : {-1.0f, 1.0f}) {
        place.ellipse({1.5f * side, top - 0.9f}, 1.6f, 1, {ribbon, scaled(ribbon, 0.7f)}, 1, 0.5f * side);
    }
}

void draw_pine_cone(const PartFrame& cone, float sway) {
    cone.ellipse({0, 1}, 2.4f, 3.6f, {{0.66f, 0.42f, 0.22f}, {0.38f, 0.22f, 0.1f}}, 1, sway);
    constexpr Vec2 rows[] = {{1.1f, -1.6f}, {1.38f, -0.2f}, {1.38f, 1.2f}, {1.1f, 2.6f}};
    for (const auto [reach, y] : rows) {
        for (const float x : {-reach, 0.0f, reach}) cone.soft_disc({x, y}, 0.55f, {0.3f, 0.17f, 0.08f}, 0.8f);
    }
    cone.ellipse({1.2f, -3.4f}, 1.6f, 0.7f, {{0.34f, 0.66f, 0.36f}, {0.14f, 0.4f, 0.2f}}, 1, -0.5f);
}

void draw_glass_icicle(const PartFrame& icicle, float sway) {
    // The upper edge stays and the tip moves: a sway of 0.1 shifts it by 0.4. The glint's lower
    // end, higher up, goes along by 0.3.
    icicle.triangle({-1.5f, 0}, {1.5f, 0}, {4 * sway, 7.5f}, {0.7f, 0.88f, 1}, 0.92f);
    icicle.line({-0.5f, 0.5f}, {3 * sway - 0.2f, 5}, 0.5f, white, 0.85f);
    icicle.soft_disc({0, 0.3f}, 1.5f, {0.9f, 0.97f, 1}, 0.9f);
}

// The values are indices into ornament_counts, following balls 0, lights 1 and bells 2, and are
// compared with last_ornament. draw_small_things loops from the first to the last, so they have to
// stay consecutive.
enum SmallKind : uint8_t { CandyCane = 3, GingerbreadMan, Snowflake, Present, PineCone, GlassIcicle };

// One row for each SmallKind in the same order, found by kind - CandyCane: 7 - 3 = 4 for pine
// cones.
constexpr std::array<std::array<Vec2, 4>, 6> small_spots{{
    {{{-12, -60}, {18, -42}, {-30, -27}, {10, -86}}},
    {{{13, -68}, {-22, -40}, {28, -24}, {-7, -95}}},
    {{{-1, -73}, {-33, -30}, {25, -50}, {4, -103}}},
    {{{-28, -4}, {27, -4}, {-42, -3.5f}, {41, -3.5f}}},
    {{{6, -36}, {-17, -77}, {34, -31}, {-6, -50}}},
    {{{-19, -21}, {9, -21}, {-5, -45}, {21, -45}}},
}};

// `number` is the index of the spot and picks a present's wrapping, so there must be as many
// wrappings as spots. The gingerbread man and the present take no sway.
void draw_small_thing(const PartFrame& place, uint8_t kind, size_t number, float sway) {
    switch (kind) {
        case CandyCane:
            return draw_candy_cane(place, sway);
        case GingerbreadMan:
            return draw_parts(place, gingerbread_man);
        case Snowflake:
            return draw_snowflake(place, sway);
        case Present:
            return draw_present(place, presents[number]);
        case PineCone:
            return draw_pine_cone(place, sway);
        case GlassIcicle:
            return draw_glass_icicle(place, sway);
        default:
            return;
    }
}

void draw_small_things(const PartFrame& frame, const FestiveTree& tree) {
    // These kinds follow the pop of the balls or of the bells, whichever value is larger.
    const float size = tree_pop(std::max(tree.ball_pop, tree.bell_pop)).size;
    float sway_phase = 0.7f * tree.phase;
    for (uint8_t kind = CandyCane; kind <= GlassIcicle; ++kind) {
        const std::array<Vec2, 4>& spots = small_spots[kind - CandyCane];
        // Cut to 4 before the comparison below, so even at 255 the fourth thing counts as the
        // latest, unlike with the balls.
        const size_t count = std::min<size_t>(tree.ornament_counts[kind], spots.size());
        for (size_t i = 0; i < spots.size(); ++i) {
            const float sway = 0.1f * std::sin(sway_phase);
            // Moves on for empty spots too, so that adding a thing doesn't change the swing of the
            // others. The second pine cone has 4 * 4 + 1 = 17 spots before it and is 17 * 1.3 =
            // 22.1 ahead of the first candy cane.
            sway_phase += 1.3f;
            if (i >= count) continue;
            const float grown = size * fresh_size(tree, kind, i + 1 == count);
            draw_small_thing({frame.target, frame.at(spots[i]), grown * frame.scale, 1}, kind, i, sway);
        }
    }
}

}  // namespace

void draw_golden_bell(const PartFrame& bell) {
    if (!(bell.scale > 0.1f)) return;
    draw_parts(bell, bell_parts);
    // The glint on the clapper repeats the 10.6 of bell_parts, so the two have to change together.
    // Its offset is added in px after the turn, which keeps the light at the upper left while the
    // bell swings.
    fill_disc(bell.target, bell.at({0, 10.6f}) - Vec2{0.35f, 0.35f} * bell.scale, 0.55f * bell.scale, {1, 0.96f, 0.72f},
              0.82f);
}

void draw_tree_ornaments(const PartFrame& frame, const FestiveTree& tree) {
    draw_balls(frame, tree);
    draw_lights(frame, tree);
    draw_bells(frame, tree);
    draw_small_things(frame, tree);
}
