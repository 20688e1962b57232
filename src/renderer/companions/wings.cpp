/*
 * Paints a seal's flipper and a duckling's wing from overlapping shaded capsules and ellipses.
 * Both functions stretch their shapes along the line from the joint to the tip, so a caller poses
 * the limb by moving two points, while the radii follow `scale` alone. Later shapes cover earlier
 * ones, so the order of the calls is part of the look.
 */
#include "base/vectors.h"
#include "draw/lines.h"
#include "renderer/companions/colours.h"
#include "renderer/companions/painters.h"

#include <algorithm>
#include <cmath>

void draw_seal_flipper(const PixelBuffer& target, Vec2 root, Vec2 tip, ShadeColors colours, float scale) {
    const float s = scale;
    const Vec2 way = tip - root;
    const float angle = std::atan2(way.y, way.x);
    fill_shaded_capsule(target, root, 2.9f * s, root + way * 0.56f, 2.5f * s, colours, 0.99f);
    fill_shaded_ellipse(target, tip, 3.6f * s, 2.25f * s, angle, colours, 0.99f);
    fill_shaded_ellipse(target, root + way * 0.48f - Vec2{0, 0.8f * s}, 2.1f * s, 0.95f * s, angle,
                        {{1, 1, 1}, colours.light}, 0.36f);
    const Rgb digit{0.75f * colours.shade.r, 0.75f * colours.shade.g, 0.78f * colours.shade.b};
    for (const float side : {-0.95f, 0.95f}) {
        // The floor keeps these lines visible on small figures; it takes over below a scale of
        // about 0.85.
        draw_line(target, tip + turned(Vec2{1.6f, side} * s, angle), tip + turned(Vec2{3.1f, 1.15f * side} * s, angle),
                  std::max(0.65f * s, 0.55f), digit, 0.55f);
    }
}

void draw_duckling_wing(const PixelBuffer& target, Vec2 shoulder, Vec2 tip, float side, bool far, float scale) {
    struct Feather {
        float across;
        float reach;
        float from_radius;
        float to_radius;
    };
    const float s = scale;
    const float dim = far ? 0.74f : 1.0f;
    const ShadeColors yellow = dimmed({{0.94f, 0.77f, 0.18f}, {0.72f, 0.46f, 0.07f}}, dim);
    const ShadeColors sheen = dimmed({{0.98f, 0.85f, 0.3f}, {0.94f, 0.77f, 0.18f}}, dim);
    const Vec2 way = tip - shoulder;
    // Square to the wing and one unit long; the sign of `side` picks the way it points. The floor
    // of 1 px avoids a division by zero when tip and shoulder meet.
    const Vec2 across = Vec2{way.y, -way.x} * (side / std::max(length_of(way), 1.0f));
    // `along` is a share of the wing's length, `aside` a distance in figure units. With the
    // shoulder at 0, the tip at {0, 10}, side 1 and scale 1, at(0.5, 2) is {2, 5}.
    const auto at = [&](float along, float aside) { return shoulder + way * along + across * (aside * s); };
    for (const Feather& feather : {Feather{0.85f, 0.98f, 1.55f, 0.82f}, Feather{-0.35f, 0.92f, 1.4f, 0.78f},
                                   Feather{-1.45f, 0.8f, 1.25f, 0.72f}}) {
        fill_shaded_capsule(target, at(0.42f, 0.55f * feather.across), feather.from_radius * s,
                            at(feather.reach, feather.across), feather.to_radius * s, yellow, 0.99f);
    }
    fill_shaded_capsule(target, shoulder, 2.95f * s, at(0.46f, 0.25f), 2.55f * s, yellow, 0.99f);
    fill_shaded_capsule(target, at(0.46f, 0.25f), 2.45f * s, at(0.78f, 0), 1.2f * s, yellow, 0.99f);
    fill_shaded_capsule(target, at(0.14f, 1.45f), 0.95f * s, at(0.64f, 0.85f), 0.55f * s, sheen, 0.55f);
}
