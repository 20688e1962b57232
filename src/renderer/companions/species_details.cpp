/*
 * Paints what sets one species apart from another on a pet's body, and the two wings of a dragon.
 * draw_body_marks picks the helpers by species, while the far and the near wing have entry points
 * of their own that don't look at the species, so their caller decides who gets wings. Everything
 * is placed from the pose and measurements in PetFigure and painted straight into its target, so
 * later shapes cover earlier ones. Y grows downwards, and belly_up above 0.5 means a pet on its
 * back, for which the reindeer and dragon have other layouts.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/discs.h"
#include "draw/lines.h"
#include "renderer/companions/appendages.h"
#include "renderer/companions/colours.h"
#include "renderer/companions/figure.h"

#include <algorithm>

namespace {

void draw_shiba_underside(const PetFigure& figure) {
    const PetPose& pose = figure.pose;
    // The cream fades as the pet lies down: lie 0.3 leaves half of it, and from 0.6 on nothing is
    // drawn.
    const float shown = 1.0f - pose.lie / 0.6f;
    if (shown <= 0) return;
    const Rgb cream = figure.look.marking_colour;
    const ShadeColors colours{cream, scaled(cream, 0.78f)};
    const float hip = figure.hip_radius;
    const float chest = figure.chest_radius;
    fill_shaded_ellipse(figure.target, figure.on_body(1, 0.32f * chest) + figure.along * (0.6f * figure.scale),
                        0.42f * chest, 0.48f * chest, figure.angle + 0.1f * figure.facing, colours, 0.45f * shown);
    // The rear patch also fades with sitting: at sit 0.5 and lie 0 its strength is 0.36 * 0.5 =
    // 0.18.
    if (pose.sit >= 0.6f) return;
    fill_shaded_ellipse(figure.target, figure.on_body(0, 0.34f * hip) + figure.along * (0.8f * figure.scale),
                        0.46f * hip, 0.44f * hip, figure.angle - 0.1f * figure.facing, colours,
                        0.36f * shown * (1.0f - pose.sit));
}

void draw_reindeer_spots(const PetFigure& figure) {
    constexpr Rgb cream{1.0f, 0.97f, 0.9f};
    const float s = figure.scale;
    if (figure.pose.belly_up > 0.5f) {
        for (const Vec2 spot : {Vec2{0.22f, 0.52f}, Vec2{0.4f, 0.58f}, Vec2{0.58f, 0.48f}, Vec2{0.74f, 0.54f}}) {
            // On its back the spots are offset straight down the screen in hip radii, not across
            // the body as below.
            const Vec2 place = figure.on_body(spot.x, 0) + Vec2{0, spot.y * figure.hip_radius};
            // The centre stays 1.5 units above the feet line, more than the radius of 1.1, so a
            // spot can't spill onto the ground.
            fill_soft_disc(figure.target, {place.x, std::min(place.y, figure.feet_y - 1.5f * s)}, 1.1f * s, cream,
                           0.84f);
        }
        return;
    }
    for (const Vec2 spot :
         {Vec2{0.25f, 0.45f}, Vec2{0.42f, 0.58f}, Vec2{0.58f, 0.36f}, Vec2{0.7f, 0.54f}, Vec2{0.36f, 0.25f}}) {
        // Scaling by the back height at the same place keeps each spot inside the outline where
        // the body narrows; the minus puts it on the back's side.
        fill_soft_disc(figure.target, figure.on_body(spot.x, -spot.y * back_height(figure, spot.x)), 1.2f * s, cream,
                       0.88f);
    }
}

void draw_dragon_plates(const PetFigure& figure) {
    const float s = figure.scale;
    // Plates shrink from 2.6 units standing to 1.8 fully seated.
    const float height = (2.6f - 0.8f * figure.pose.sit) * s;
    for (const float way : {0.14f, 0.36f, 0.58f, 0.8f}) {
        // The base sits at 0.84 of the back height and its corners reach further in, so no gap
        // shows between plate and body. The point leans 2 units to the rear.
        const Vec2 base = figure.on_body(way, -0.84f * back_height(figure, way));
        fill_triangle(figure.target, base - figure.along * (1.5f * s) + figure.down * s,
                      base + figure.along * (1.5f * s) + figure.down * (0.6f * s),
                      base - figure.along * (2.0f * s) - figure.down * height, figure.look.marking_colour, 0.97f);
    }
}

void draw_dragon_belly(const PetFigure& figure) {
    constexpr Rgb stripe{0.62f, 0.54f, 0.78f};
    const PetPose& pose = figure.pose;
    const PixelBuffer& target = figure.target;
    const ShadeColors sheen{{1.0f, 0.97f, 1.0f}, figure.look.cream_colours.light};
    const float s = figure.scale;
    const float f = figure.facing;
    const float hip = figure.hip_radius;
    const float chest = figure.chest_radius;
    const float width = 0.52f * s;
    if (pose.belly_up > 0.5f) {
        fill_shaded_ellipse(target, figure.on_body(0.5f, 0) - Vec2{0, 0.45f * hip}, 0.95f * hip, 0.38f * hip, 0, sheen,
                            0.32f);
        for (const float way : {0.22f, 0.42f, 0.62f, 0.82f}) {
            const Vec2 middle = figure.on_body(way, 0) - Vec2{0, 0.28f * hip};
            // Points 0 to 16 give v from -1 to 1, a parabola across the belly. Point 8 has v = 0
            // and bulges the full 1.1 units towards the facing side, while both ends lie on the
            // middle line. Sixteen segments therefore need seventeen points.
            const auto point = [&](int i) {
                const float v = static_cast<float>(i) / 8.0f - 1.0f;
                return middle + Vec2{1.1f * f * s * (1.0f - v * v), 0.42f * hip * v};
            };
            for (int i = 0; i < 16; ++i) draw_line(target, point(i), point(i + 1), width, stripe, 0.34f);
        }
        return;
    }
    if (pose.sit > 0.5f) {
        // Seated, the marks hang on the chest with fixed screen offsets, since the belly then
        // faces forwards. They don't follow the body line as the standing ones do.
        fill_shaded_ellipse(target, pose.chest + Vec2{0.4f * f, 0.32f} * chest, 0.34f * chest, 0.64f * chest,
                            -0.22f * f, sheen, 0.32f);
        for (const float y : {0.1f, 0.42f, 0.74f}) {
            draw_line(target, pose.chest + Vec2{0.14f * f, y} * chest,
                      pose.chest + Vec2{0.64f * f, y} * chest - Vec2{0, 0.5f * s}, width, stripe, 0.28f);
        }
        return;
    }
    // Lying hides the belly, so neither sheen nor stripes are drawn.
    if (pose.lie >= 0.5f) return;
    fill_shaded_ellipse(target, figure.on_body(1, 0.18f * chest) + figure.along * (0.46f * chest), 0.34f * chest,
                        0.52f * chest, figure.angle - 0.25f * f, sheen, 0.32f);
    fill_shaded_ellipse(target, figure.on_body(0.52f, 0.44f * hip), 0.76f * hip, 0.26f * hip, figure.angle, sheen,
                        0.24f);
    for (const float way : {0.42f, 0.6f, 0.78f}) {
        const Vec2 place = figure.on_body(way, 0.56f * hip);
        draw_line(target, place - (figure.along + figure.down) * s,
                  place + (figure.along * 0.4f + figure.down * 0.8f) * s, width, stripe, 0.28f);
    }
}

// A wing that lies folded under somebody on its back.
void draw_folded_wing(const PetFigure& figure) {
    const float s = figure.scale;
    const float f = figure.facing * s;
    const float ground = figure.feet_y;
    // Each joint has its own margin above the ground, which leaves room for the bone's thickness.
    // The elbow and tip are measured from the root after it was raised, so the wing keeps its
    // shape better near the ground.
    const auto placed = [&](float x, float y, float margin) { return Vec2{x, std::min(y, ground - margin * s)}; };
    const Vec2 chest = figure.pose.chest;
    const Vec2 root = placed(chest.x - 1.4f * f, chest.y + 0.42f * figure.chest_radius, 2.2f);
    const Vec2 elbow = placed(root.x - 5.2f * f, root.y - 2.2f * s, 2.8f);
    const Vec2 tip = placed(root.x - 9.8f * f, root.y + 2.4f * s, 1.4f);
    const Vec2 low{root.x - 4.5f * f, ground - 0.8f * s};
    constexpr ShadeColors bone{{0.304f, 0.5928f, 0.5244f}, {0.152f, 0.3724f, 0.3344f}};
    // Both skin triangles come first, so that the bones cover their edges. The two bones share the
    // radius 0.8 at the elbow and join without a step.
    fill_triangle(figure.target, root, elbow, tip, {0.702f, 0.663f, 0.7644f}, 0.9f);
    fill_triangle(figure.target, root, tip, low, {0.5616f, 0.4992f, 0.6864f}, 0.9f);
    fill_shaded_capsule(figure.target, root, 1.05f * s, elbow, 0.8f * s, bone, 0.98f);
    fill_shaded_capsule(figure.target, elbow, 0.8f * s, tip, 0.5f * s, bone, 0.98f);
}

// `back` and `up` are from the chest: along a tilted body in unit px, across it in chest radii.
Vec2 wing_root(const PetFigure& figure, float tilted_back, float tilted_up, float back, float up) {
    const PetPose& pose = figure.pose;
    const float radius = figure.look.chest_radius * figure.scale;
    // A tilted body has its offsets turned with it; otherwise they follow the screen axes and the
    // facing.
    if (figure.tilted) {
        return pose.chest - figure.along * (tilted_back * figure.scale) - figure.down * (tilted_up * radius);
    }
    // Sitting or curling up lowers the root by up to a quarter of the chest radius: up 0.6 at sit
    // 1 becomes 0.35.
    return {pose.chest.x - back * figure.facing * figure.scale,
            pose.chest.y - (up - 0.25f * std::max(pose.sit, pose.curl)) * radius};
}

}  // namespace

void draw_body_marks(const PetFigure& figure) {
    switch (figure.pet.species) {
        case Species::ShibaPup:
            draw_shiba_underside(figure);
            return;
        case Species::Reindeer:
            draw_reindeer_spots(figure);
            return;
        case Species::Hedgehog:
            draw_hedgehog_back(figure);
            return;
        case Species::MintDragon:
            // The plates would be under a dragon on its back, so only the belly is drawn then.
            if (figure.pose.belly_up <= 0.5f) draw_dragon_plates(figure);
            draw_dragon_belly(figure);
            return;
        default:
            return;
    }
}

void draw_far_wing(const PetFigure& figure, float flap) {
    // This one folded wing stands for both: draw_near_wing draws nothing in the same pose, and the
    // two conditions must stay alike.
    if (figure.pose.belly_up > 0.5f) {
        draw_folded_wing(figure);
        return;
    }
    const Vec2 root = wing_root(figure, 2.0f, 0.52f, 2.0f + 0.5f * figure.pose.sit, 0.6f);
    draw_dragon_wing(figure.target, root, figure.facing, flap, true, figure.scale);
}

void draw_near_wing(const PetFigure& figure, float flap) {
    if (figure.pose.belly_up > 0.5f) return;
    const Vec2 root = wing_root(figure, 2.6f, 0.45f, 3.0f + 0.2f * figure.pose.sit, 0.5f);
    // The near wing moves a little less than the far one, so they don't coincide: flap 0 becomes
    // 0.05, 1 becomes 0.95, and at 0.5 they agree.
    draw_dragon_wing(figure.target, root, figure.facing, 0.9f * flap + 0.05f, false, figure.scale);
}
