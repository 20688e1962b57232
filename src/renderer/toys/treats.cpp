/*
 * Paints treats as small vector pictures. Each kind is a table of parts with a shape, its
 * geometry, two colours and an opacity, and later parts cover earlier ones. The two public
 * functions walk the same list: one lays a shadow on the line where each treat comes to rest, the
 * other looks up the table and draws it at the treat's present place and angle. Both take their
 * opacity from one helper, so a treat and its shadow fade together. Positions are multiplied by
 * `scale` and sizes by `figure_scale`, and y grows downwards.
 */
#include "base/num.h"
#include "renderer/companions/colours.h"
#include "renderer/fox_and_visitors/part_frame.h"
#include "renderer/toys/toys.h"

#include <algorithm>

// Treats that lie about.

namespace {

using enum PartShape;

// The dark rim of each comes first.
// clang-format off
constexpr ShadeColors apple_rim{{0.28f, 0.05f, 0.07f}, {0.2f, 0.03f, 0.05f}};
// The rims of the three overlapping body ellipses come before the first red fill. If each rim
// stood next to its own fill, dark arcs would cut through the red where the ellipses overlap.
// Stalk and leaf follow with a rim of their own, so their outline stays visible on top of the
// body. A rim is its fill made 0.6 or so larger: 4.6 by 5.3 around 4 by 4.7.
constexpr FigurePart apple[] = {
    {Ellipse,  {-1.5f, 0.8f, 4.6f, 5.3f, -0.12f},        apple_rim,                                        0.88f},
    {Ellipse,  {1.5f, 0.8f, 4.6f, 5.3f, 0.12f},          apple_rim,                                        0.88f},
    {Ellipse,  {0, 2, 4.9f, 4.5f},                       apple_rim,                                        0.85f},
    {Ellipse,  {-1.5f, 0.8f, 4, 4.7f, -0.12f},           {{0.98f, 0.24f, 0.25f}, {0.62f, 0.07f, 0.12f}},   1},
    {Ellipse,  {1.5f, 0.8f, 4, 4.7f, 0.12f},             {{0.94f, 0.2f, 0.22f}, {0.58f, 0.06f, 0.1f}},     1},
    {Ellipse,  {0, 2, 4.2f, 3.9f},                       {{0.92f, 0.19f, 0.21f}, {0.56f, 0.06f, 0.1f}},    1},
    {Ellipse,  {-2.2f, -1.2f, 1.45f, 2.2f, -0.35f},      {{1, 0.96f, 0.96f}, {1, 0.64f, 0.66f}},           0.86f},
    {Capsule,  {0, -3.4f, 0.95f, 0.8f, -6.5f, 0.8f},     {{0.22f, 0.12f, 0.05f}, {0.16f, 0.08f, 0.03f}},   0.85f},
    {Capsule,  {0, -3.4f, 0.68f, 0.8f, -6.5f, 0.55f},    {{0.5f, 0.3f, 0.14f}, {0.32f, 0.18f, 0.08f}},     1},
    {Ellipse,  {2.8f, -5, 2.9f, 1.55f, -0.45f},          {{0.12f, 0.34f, 0.12f}, {0.08f, 0.26f, 0.08f}},   0.88f},
    {Ellipse,  {2.8f, -5, 2.45f, 1.18f, -0.45f},         {{0.42f, 0.84f, 0.34f}, {0.18f, 0.54f, 0.18f}},   1},
};

constexpr ShadeColors bone_rim = flat({0.36f, 0.25f, 0.15f});
constexpr ShadeColors bone_knob{{0.99f, 0.96f, 0.86f}, {0.8f, 0.68f, 0.48f}};
// As with the apple, the outline is complete before the first fill, so shaft and knobs merge into
// one shape. The shaded knobs are ellipses with equal radii, while the discs in these tables have
// one flat colour.
constexpr FigurePart bone[] = {
    {Capsule,  {-5.2f, 0, 2.55f, 5.2f, 0, 2.55f},        bone_rim,                                         0.85f},
    {Disc,     {-5.6f, -2.2f, 2.55f},                    bone_rim,                                         0.85f},
    {Disc,     {-5.6f, 2.2f, 2.55f},                     bone_rim,                                         0.85f},
    {Disc,     {5.6f, -2.2f, 2.55f},                     bone_rim,                                         0.85f},
    {Disc,     {5.6f, 2.2f, 2.55f},                      bone_rim,                                         0.85f},
    {Capsule,  {-5.2f, 0, 1.95f, 5.2f, 0, 1.95f},        {{0.99f, 0.95f, 0.84f}, {0.82f, 0.7f, 0.5f}},     1},
    {Ellipse,  {-5.6f, -2.2f, 2.05f, 2.05f},             bone_knob,                                        1},
    {Ellipse,  {-5.6f, 2.2f, 2.05f, 2.05f},              bone_knob,                                        1},
    {Ellipse,  {5.6f, -2.2f, 2.05f, 2.05f},              bone_knob,                                        1},
    {Ellipse,  {5.6f, 2.2f, 2.05f, 2.05f},               bone_knob,                                        1},
    {Line,     {-3.4f, -0.9f, 3.4f, -0.9f, 0.85f},       flat({1, 0.99f, 0.95f}),                          0.75f},
};

constexpr ShadeColors acorn_rim{{0.2f, 0.1f, 0.04f}, {0.14f, 0.07f, 0.03f}};
constexpr ShadeColors acorn_hatch = flat({0.24f, 0.13f, 0.06f});
// Order matters here: the stalk is painted after the nut and before the cap, whose top edge at
// -5.3 hides the foot of the stalk at -4.6. The eight lines form four crosses side by side. The
// outer two crosses are shorter, from -3.8 to -1.2 instead of -4.4 to -0.6, because the cap gets
// lower towards its sides and longer lines would stick out of it.
constexpr FigurePart acorn[] = {
    {Ellipse,  {0, 2, 5.4f, 6},                          acorn_rim,                                        0.85f},
    {Ellipse,  {0, -2.5f, 6.5f, 3.4f},                   acorn_rim,                                        0.88f},
    {Capsule,  {0, -4.6f, 1.3f, 1.3f, -7.2f, 1.1f},      acorn_rim,                                        0.85f},
    {Ellipse,  {0, 2, 4.7f, 5.3f},                       {{0.93f, 0.62f, 0.26f}, {0.5f, 0.24f, 0.08f}},    1},
    {Ellipse,  {-1.5f, 0.6f, 1.6f, 1.1f, -0.5f},         {{1, 0.9f, 0.66f}, {0.96f, 0.74f, 0.42f}},        0.75f},
    {Capsule,  {0, -4.6f, 0.9f, 1.3f, -7.2f, 0.75f},     {{0.52f, 0.32f, 0.16f}, {0.3f, 0.17f, 0.08f}},    1},
    {Ellipse,  {0, -2.5f, 5.8f, 2.8f},                   {{0.6f, 0.39f, 0.21f}, {0.32f, 0.18f, 0.09f}},    1},
    {Line,     {-4.3f, -3.8f, -2.1f, -1.2f, 0.65f},      acorn_hatch,                                      0.72f},
    {Line,     {-2.1f, -3.8f, -4.3f, -1.2f, 0.65f},      acorn_hatch,                                      0.72f},
    {Line,     {-2.2f, -4.4f, 0, -0.6f, 0.65f},          acorn_hatch,                                      0.72f},
    {Line,     {0, -4.4f, -2.2f, -0.6f, 0.65f},          acorn_hatch,                                      0.72f},
    {Line,     {0, -4.4f, 2.2f, -0.6f, 0.65f},           acorn_hatch,                                      0.72f},
    {Line,     {2.2f, -4.4f, 0, -0.6f, 0.65f},           acorn_hatch,                                      0.72f},
    {Line,     {2.1f, -3.8f, 4.3f, -1.2f, 0.65f},        acorn_hatch,                                      0.72f},
    {Line,     {4.3f, -3.8f, 2.1f, -1.2f, 0.65f},        acorn_hatch,                                      0.72f},
};

constexpr ShadeColors fish_rim{{0.14f, 0.24f, 0.38f}, {0.1f, 0.18f, 0.3f}};
// The fish looks towards positive x. Tail and back fin are painted before the body so that it
// covers their roots: the tail starts at x -4.5, but the body reaches back to 1 - 6.9 = -5.9. The
// eye is three discs, each smaller than the one before, so their order can't change.
constexpr FigurePart fish[] = {
    {Triangle, {-4.5f, -0.6f, -10.3f, -5, -7.7f, -0.6f}, fish_rim,                                         0.85f},
    {Triangle, {-4.5f, 0.6f, -7.7f, 0.6f, -10.3f, 5},    fish_rim,                                         0.85f},
    {Triangle, {-2.1f, -3.2f, 2, -3, -1.9f, -6.8f},      fish_rim,                                         0.85f},
    {Ellipse,  {1, 0, 7.6f, 4.5f},                       fish_rim,                                         0.88f},
    {Triangle, {-4.5f, 0, -9.6f, -4.4f, -7, 0},          flat({0.44f, 0.66f, 0.88f}),                      1},
    {Triangle, {-4.5f, 0, -7, 0, -9.6f, 4.4f},           flat({0.32f, 0.52f, 0.76f}),                      1},
    {Triangle, {-1.6f, -3.2f, 1.5f, -3, -1.6f, -6.2f},   flat({0.48f, 0.7f, 0.92f}),                       1},
    {Ellipse,  {1, 0, 6.9f, 3.8f},                       {{0.84f, 0.93f, 1}, {0.36f, 0.56f, 0.8f}},        1},
    {Ellipse,  {1.2f, -1.6f, 4.2f, 1.1f},                {{0.98f, 1, 1}, {0.82f, 0.92f, 0.99f}},           0.78f},
    {Disc,     {4.9f, -0.7f, 1.45f},                     flat({0.94f, 0.97f, 1}),                          1},
    {Disc,     {5, -0.7f, 1.05f},                        flat({0.08f, 0.1f, 0.16f}),                       1},
    {Disc,     {4.7f, -1, 0.42f},                        flat({1, 1, 1}),                                  0.96f},
};

constexpr ShadeColors frond_rim = flat({0.1f, 0.28f, 0.1f});
constexpr ShadeColors frond{{0.38f, 0.84f, 0.36f}, {0.16f, 0.52f, 0.18f}};
constexpr ShadeColors carrot_ridge = flat({0.68f, 0.24f, 0.04f});
// The leaves point to negative x and the tip to positive x. The root is painted after the leaves
// and hides where they start. Its ridges get shorter as it narrows from 3.4 to 1, with lower ends
// at 2.3, 1.9, 1.5 and 1.1. Each upper end is 0.55 of the lower one, as in 0.55 * 2.3 = 1.265,
// which keeps the ridges below the light streak.
constexpr FigurePart carrot[] = {
    {Capsule,  {-4.5f, 0, 1.45f, -9.4f, -2.8f, 1.15f},   frond_rim,                                        0.85f},
    {Capsule,  {-4.5f, 0, 1.45f, -10.2f, 0, 1.15f},      frond_rim,                                        0.85f},
    {Capsule,  {-4.5f, 0, 1.45f, -9.2f, 2.7f, 1.15f},    frond_rim,                                        0.85f},
    {Capsule,  {-4.4f, 0, 4, 7.8f, 0.2f, 1.45f},         flat({0.42f, 0.16f, 0.04f}),                      0.88f},
    {Capsule,  {-4.5f, 0, 1.05f, -9.4f, -2.8f, 0.78f},   frond,                                            1},
    {Capsule,  {-4.5f, 0, 1.05f, -10.2f, 0, 0.78f},      frond,                                            1},
    {Capsule,  {-4.5f, 0, 1.05f, -9.2f, 2.7f, 0.78f},    frond,                                            1},
    {Capsule,  {-4.4f, 0, 3.4f, 7.8f, 0.2f, 1},          {{1, 0.64f, 0.16f}, {0.84f, 0.36f, 0.07f}},       1},
    {Line,     {-2, -1.265f, -2, 2.3f, 0.75f},           carrot_ridge,                                     0.8f},
    {Line,     {0.8f, -1.045f, 0.8f, 1.9f, 0.75f},       carrot_ridge,                                     0.8f},
    {Line,     {3.4f, -0.825f, 3.4f, 1.5f, 0.75f},       carrot_ridge,                                     0.8f},
    {Line,     {5.6f, -0.605f, 5.6f, 1.1f, 0.75f},       carrot_ridge,                                     0.8f},
    {Line,     {-2.8f, -1.6f, 4.8f, -0.7f, 0.9f},        flat({1, 0.88f, 0.56f}),                          0.72f},
};

constexpr ShadeColors chip = flat({0.24f, 0.12f, 0.06f});
constexpr ShadeColors chip_light = flat({0.6f, 0.4f, 0.28f});
// The dough sits 0.2 higher than its rim, which makes the edge look thicker below: 6.1 - 5.1 = 1
// at the bottom against 6.1 - 5.5 = 0.6 at the top. Each chip is followed at once by its glint,
// 0.3 to the left and 0.3 up from the chip's centre. A chip that is moved has to take its glint
// along.
constexpr FigurePart cookie[] = {
    {Ellipse,  {0, 0, 8.2f, 6.1f},                       {{0.34f, 0.18f, 0.08f}, {0.24f, 0.12f, 0.05f}},   0.88f},
    {Ellipse,  {0, -0.2f, 7.4f, 5.3f},                   {{0.96f, 0.78f, 0.44f}, {0.74f, 0.48f, 0.2f}},    1},
    {Ellipse,  {-1.8f, -2, 2.8f, 1.3f, -0.2f},           {{1, 0.94f, 0.76f}, {0.96f, 0.8f, 0.5f}},         0.7f},
    {Disc,     {-3.2f, -1.3f, 1.3f},                     chip,                                             1},
    {Disc,     {-3.5f, -1.6f, 0.38f},                    chip_light,                                       0.85f},
    {Disc,     {2.4f, -1.4f, 1.25f},                     chip,                                             1},
    {Disc,     {2.1f, -1.7f, 0.38f},                     chip_light,                                       0.85f},
    {Disc,     {-0.6f, 1.7f, 1.35f},                     chip,                                             1},
    {Disc,     {-0.9f, 1.4f, 0.38f},                     chip_light,                                       0.85f},
    {Disc,     {3.3f, 1.4f, 1.15f},                      chip,                                             1},
    {Disc,     {3, 1.1f, 0.38f},                         chip_light,                                       0.85f},
    {Disc,     {-3.6f, 1.6f, 1.05f},                     chip,                                             1},
    {Disc,     {-3.9f, 1.3f, 0.38f},                     chip_light,                                       0.85f},
};
// clang-format on

std::span<const FigurePart> picture_of(const TossedTreat& treat) {
    // Four looks share the apple, and each look that isn't listed becomes a cookie, so a new
    // `EmoteKind` still gets a picture. The returned span points into the constant tables above
    // and stays valid for the whole run.
    switch (treat.look) {
        case EmoteKind::Heart:
        case EmoteKind::Snowflake:
        case EmoteKind::Star:
        case EmoteKind::Flower:
            return apple;
        case EmoteKind::Bone:
            return bone;
        case EmoteKind::Acorn:
            return acorn;
        case EmoteKind::Fish:
            return fish;
        case EmoteKind::Carrot:
            return carrot;
        default:
            return cookie;
    }
}

// It fades in its last half second.
float opacity_of(const TossedTreat& treat) {
    // A quarter of a second before the end this gives 2 * 0.25 = 0.5. The clamp holds it at 1
    // before the fade and at 0 for a treat that has outlived its life. An eaten one disappears at
    // once, without a fade.
    return treat.eaten ? 0.0f : clamp_to(2 * (TossedTreat::life - treat.age), 0, 1);
}

}  // namespace

void draw_treat_shadows(const PixelBuffer& target, const std::vector<TossedTreat>& treats, float scale,
                        float figure_scale) {
    for (const TossedTreat& treat : treats) {
        // The height above the resting line, turned from world px into figure units so that the
        // shadow changes alike at each figure size. A treat below that line counts as lying on it.
        const float height = std::max(treat.rest_y - treat.y, 0.0f) * scale / figure_scale;
        // The shadow weakens as the treat rises: 1 on the ground, 0.5 at a height of 47.5, and no
        // less than 0.22 from about 74 upwards. The width below shrinks far less, to 0.62 + 0.38 *
        // 0.22 = 0.70 of its full size.
        const float near = clamp_to(1 - height / 95, 0.22f, 1);
        const float wide = 0.62f + 0.38f * near;
        const float alpha = std::min(opacity_of(treat) * near * (treat.resting ? 0.3416f : 0.28f), 0.42f);
        // The shadow uses `rest_y` and not `y`, so it waits on the ground under a treat that is
        // still in the air.
        fill_shaded_ellipse(target, Vec2{treat.x, treat.rest_y} * scale + Vec2{0, 0.8f * figure_scale},
                            12.5f * wide * figure_scale, 3.8f * wide * figure_scale, 0,
                            {{0.06f, 0.09f, 0.16f}, {0.02f, 0.04f, 0.09f}}, alpha);
    }
}

void draw_treats(const PixelBuffer& target, const std::vector<TossedTreat>& treats, float scale, float figure_scale) {
    for (const TossedTreat& treat : treats) {
        const float alpha = opacity_of(treat);
        // This also skips eaten treats, whose opacity is 0.
        if (alpha <= 0.005f) continue;
        // The tables are laid out around the treat's own point, so about half of the picture would
        // hang below the ground line. A treat at rest is therefore raised by 3.5 figure units. In
        // the air there is no lift, and the shadow ignores it in both cases.
        const Vec2 lift{0, treat.resting ? 3.5f * figure_scale : 0.0f};
        // One table unit is 1.5 figure units. The cookie's half width of 8.2 thus becomes 12.3,
        // just inside the 12.5 of a shadow on the ground.
        const PartFrame place(target, Vec2{treat.x, treat.y} * scale - lift, 1.5f * figure_scale, 1, treat.angle);
        draw_parts(place, picture_of(treat), alpha);
    }
}
