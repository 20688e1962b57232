/*
 * Paints the torso of a four-legged companion, upright or on its back, from the pose, radii and
 * colours held by a PetFigure. The upright trunk is worked out pixel by pixel: per-species
 * multipliers give the height of the back and the depth of the belly along the line from hip to
 * chest, and a pixel is shaded by where it falls between the two. back_height reads the same
 * profile. As a pet sits or lies, the profile flattens and plain ellipses fill out the mass. The
 * haunch of a sitting pet is a separate call, which draw_pet_body does not make.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/blend.h"
#include "draw/glow.h"
#include "renderer/companions/colours.h"
#include "renderer/companions/figure.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr Rgb white{1, 1, 1};

// The outline of a trunk, in radii of hip and chest.
struct TrunkBuild {
    // The table below fills these by position, so a moved or inserted field shifts the meaning of
    // its numbers. A row of {} takes the defaults written here.
    float top_hip = 0.96f;
    float top_chest = 1.02f;
    float bottom_hip = 0.8f;
    float bottom_chest = 1.18f;
    float waist = 0.54f;
    float hump = 0.08f;
    float dip = 0.12f;
    float rear_cap = 0.94f;
    float front_cap = 0.96f;
    float belly = 0.68f;  // how much of it is cream
};

// From the Snow Fox to the Mint Dragon.
constexpr std::array<TrunkBuild, four_legged_count> trunk_builds = std::to_array<TrunkBuild>({
    {0.96f, 1.0f, 0.8f, 1.18f, 0.48f, 0.08f, 0.14f, 0.92f, 0.96f, 0.65f},
    {0.98f, 1.0f, 0.82f, 1.18f, 0.5f, 0.09f, 0.14f, 0.95f, 0.95f, 0.6f},
    {0.96f, 1.02f, 0.8f, 1.22f, 0.52f, 0.07f, 0.12f, 0.92f, 0.98f, 0.78f},
    {1.0f, 1.04f, 0.84f, 1.24f, 0.64f, 0.06f, 0.1f, 0.98f, 0.94f, 0.72f},
    {0.96f, 1.04f, 0.82f, 1.18f, 0.68f, 0.06f, 0.1f, 0.96f, 1.0f, 0.48f},
    {0.96f, 1.02f, 0.78f, 1.22f, 0.46f, 0.07f, 0.14f, 0.9f, 0.96f, 0.76f},
    {0.96f, 0.96f, 0.8f, 0.9f, 0.78f, 0.14f, 0, 0.94f, 0.9f, 0.9f},
    {},
});

// 1 in the middle, 0 from `reach` on.
float hill(float t, float middle, float reach) {
    // With a reach of 0.24, a place 0.12 from the middle gives 0.5 here and 0.75 as the result.
    // Without the clamp the parabola would go negative further out and dent the outline there.
    const float way = clamp_to((t - middle) / reach, -1.0f, 1.0f);
    return 1.0f - way * way;
}

struct Trunk {
    const TrunkBuild& build;
    float hip_radius;
    float chest_radius;
    float shape;  // 0..1, how much of waist and humps a body that sits or lies keeps

    // Height of the back over the hip-chest line. A straight slope carries a hump, highest at t =
    // 0.22, and a dip, deepest at 0.66. For the first row with both radii 10 and shape 1 that is
    // 9.69 + 0.8 = 10.49 at the hump and 9.86 - 1.4 = 8.46 at the dip.
    float top(float t) const {
        const float hip = build.top_hip * hip_radius;
        const float hump = hill(t, 0.22f, 0.24f);
        const float dip = hill(t, 0.66f, 0.26f);
        return hip + (build.top_chest * chest_radius - hip) * t +
               shape *
                   (build.hump * hip_radius * hump * hump - build.dip * 0.5f * (hip_radius + chest_radius) * dip * dip);
    }

    // Depth of the belly under the same line, also counted as positive. In the same example the
    // waist at t = 0.3 is 8.82 - 3.2 = 5.62.
    float bottom(float t) const {
        const float hip = build.bottom_hip * hip_radius;
        const float waist = hill(t, 0.3f, 0.3f);
        // Stops at 0, because a waist multiplier above bottom_hip would otherwise turn the
        // narrowing into a bulge.
        const float narrowing = shape * std::max(0.0f, hip - build.waist * hip_radius);
        const float depth =
            hip + (build.bottom_chest * chest_radius - hip) * (3.0f - 2.0f * t) * t * t - narrowing * waist * waist;
        return std::max(depth, 0.36f * hip_radius);
    }
};

Trunk trunk_of(const PetFigure& figure, float hip_radius, float chest_radius) {
    const PetPose& pose = figure.pose;
    // A full sit keeps 0.22 of the waist and humps, a full lie 0.12. Both together would fall
    // below 0 and turn hump and dip around, hence the clamp.
    return {trunk_builds[four_legged_row(figure.pet.species)], hip_radius, chest_radius,
            clamp_to(1.0f - 0.78f * pose.sit - 0.88f * pose.lie, 0.0f, 1.0f)};
}

// A bean between hip and chest, with a light band along the back and a cream belly.
void fill_trunk(const PetFigure& figure) {
    const PetPose& pose = figure.pose;
    const Trunk trunk = trunk_of(figure, (1.0f + 0.08f * pose.sit) * figure.hip_radius,
                                 (1.0f + 0.04f * pose.lie) * figure.chest_radius);
    // Written as a negated comparison so that a NaN radius is turned away too.
    if (!figure.target.drawable() || !(std::min(trunk.hip_radius, trunk.chest_radius) > 0.5f)) return;
    const Vec2 rear = pose.hip + Vec2{-0.06f * figure.facing, -0.05f} * (pose.sit * figure.hip_radius);
    const Vec2 front = pose.chest;
    // At least 1 px, since both the axis and t divide by it.
    const float length = std::max(length_of(front - rear), 1.0f);
    const Vec2 axis = (front - rear) * (1.0f / length);

    const ShadeColors fur = figure.look.fur_colours;
    const ShadeColors cream = figure.look.cream_colours;
    const Rgb back_light{std::min(0.4f * fur.light.r + 0.6f, 1.0f), std::min(0.4f * fur.light.g + 0.6f, 1.0f),
                         std::min(0.4f * fur.light.b + 0.6f, 1.0f)};
    // A lying trunk keeps a quarter of its cream, as the ellipses painted over it bring their own
    // belly.
    const float belly = trunk.build.belly * std::max(trunk.shape, 0.25f);

    // Pixels outside the box are not visited, so the reach has to exceed the largest multiplier in
    // the table, now 1.24 for a chest. A build beyond 1.45 would be cut off straight.
    const float reach = 1.45f * std::max(trunk.hip_radius, trunk.chest_radius) + 2.0f;
    const PixelBox box = pixel_box(figure.target, std::min(rear.x, front.x) - reach, std::min(rear.y, front.y) - reach,
                                   std::max(rear.x, front.x) + reach, std::max(rear.y, front.y) + reach);
    paint(figure.target, box, [&](Vec2 pixel) {
        const Vec2 place = pixel - rear;
        const float t = dot(place, axis) / length;
        const float up = figure.side * (axis.y * place.x - axis.x * place.y);
        // The profile is only read between hip and chest; past either end it keeps the value of
        // that end.
        const float way = clamp_to(t, 0.0f, 1.0f);
        const float top = trunk.top(way);
        const float bottom = trunk.bottom(way);
        const float half = 0.5f * std::max(top + bottom, 1.0f);
        // Measures from the middle of the thickness, so q is 1 on the back and -1 under the belly.
        // With top 12 and bottom 8, half is 10 and the middle lies 2 above the line: up = 12 gives
        // 1, up = -8 gives -1.
        const float q = (up - 0.5f * (top - bottom)) / half;
        const float cap = t < 0 ? trunk.build.rear_cap : trunk.build.front_cap;
        // Zero between the joints. Past them it grows to 1 at cap * half px, which closes the
        // trunk with a half ellipse at each end.
        const float beyond = (t - way) * length / (cap * half);
        const float squared = q * q + beyond * beyond;
        // Half a pixel outside the outline, where cover reaches 0; testing squares spares the root
        // for the empty pixels.
        const float edge = 1.0f + 0.5f / half;
        if (squared >= edge * edge) return Ink{};
        // Fades over one pixel centred on the outline: full half a pixel inside, 0.5 on it, none
        // half a pixel outside.
        const float cover = clamp_to(0.5f - half * (std::sqrt(squared) - 1.0f), 0.0f, 1.0f);

        const float down = clamp_to(0.5f - 0.5f * q, 0.0f, 1.0f);
        Rgb colour = mix(fur.light, fur.shade, down);
        // The sine is 0 at both limits of the band, so it has no hard edge, and peaks at q = 0.64.
        if (q > 0.36f && q < 0.92f) colour = mix(colour, back_light, 0.14f * std::sin(pi * (q - 0.36f) / 0.56f));
        // Cream starts at q = -0.22 and is at full strength from -0.8 down.
        if (belly > 0.02f && q < -0.22f) {
            colour = mix(colour, mix(cream.light, cream.shade, down), smoothstep((-0.22f - q) / 0.58f) * belly);
        }
        return Ink{colour, 0.99f * cover};
    });
}

// Layers from back to front: a widened hip, the trunk, the lying body with its belly, then the
// cream bib. The lying parts gain opacity with lie while the bib loses it, so a pet settling down
// blends from one to the other.
void draw_upright_body(const PetFigure& figure) {
    const PetPose& pose = figure.pose;
    const Species species = figure.pet.species;
    const ShadeColors fur = figure.look.fur_colours;
    const ShadeColors cream = figure.look.cream_colours;
    const float hip = figure.hip_radius;
    const float chest = figure.chest_radius;
    if (pose.sit > 0.08f || pose.lie > 0.08f) {
        fill_shaded_ellipse(figure.target, pose.hip, (1.0f + 0.24f * pose.sit + 0.18f * pose.lie) * hip,
                            (1.0f + 0.04f * pose.sit - 0.08f * pose.lie) * hip, 0, fur, 0.99f);
    }
    fill_trunk(figure);
    if (pose.lie > 0.15f) {
        const float curl = species == Species::Reindeer ? 0.0f : pose.curl;
        const bool bear = species == Species::PolarBear;
        fill_shaded_ellipse(figure.target, figure.on_body(0.5f, 0), (1.0f + 0.12f * curl) * hip + 0.5f * figure.length,
                            (0.94f + 0.08f * curl) * hip * pose.body_scale, figure.angle, fur, 0.99f * pose.lie);
        // Curling draws a polar bear's belly patch in toward the body line: 0.315 of the hip
        // radius at curl 0.5 and 0.18 at 1, against 0.44 for the others.
        const float depth = bear && pose.curl > 0.3f ? 0.45f - 0.27f * pose.curl : 0.44f;
        fill_shaded_ellipse(figure.target, figure.on_body(0.5f, depth * hip) + figure.along * (2.0f * figure.scale),
                            (0.5f * figure.length + hip) * 0.68f, (bear ? 0.38f + 0.14f * pose.curl : 0.38f) * hip,
                            figure.angle, cream, (species == Species::ShibaPup ? 0.76f : 0.88f) * pose.lie);
    }
    const bool hedgehog = species == Species::Hedgehog;
    if (pose.lie < 0.85f && (!hedgehog || pose.sit > 0.25f)) {
        // A hedgehog's bib comes in between sit 0.25 and 0.7, so at 0.475 it has half its
        // strength.
        const float shown = hedgehog ? clamp_to((pose.sit - 0.25f) / 0.45f, 0.0f, 1.0f) : 1.0f;
        const bool reindeer = species == Species::Reindeer;
        const float rx = reindeer ? 0.44f : species == Species::ShibaPup ? 0.54f : 0.58f;
        const float ry = reindeer ? 0.74f : 0.84f + 0.16f * pose.sit;
        const Vec2 bib = pose.chest + figure.along * ((0.44f - 0.08f * pose.sit) * chest) +
                         figure.down * ((0.24f + 0.14f * pose.sit) * chest);
        fill_shaded_ellipse(figure.target, bib, rx * chest, ry * chest, figure.angle - 0.24f * figure.facing, cream,
                            0.94f * (1.0f - pose.lie) * shown);
    }
}

// The cream goes on the upper side here, as y grows downward and its offsets are negative.
void draw_body_on_back(const PetFigure& figure) {
    const PetPose& pose = figure.pose;
    const ShadeColors fur = figure.look.fur_colours;
    const ShadeColors cream = figure.look.cream_colours;
    const float s = figure.scale;
    const float f = figure.facing;
    const float ground = figure.feet_y;
    float hip = figure.hip_radius;
    float chest = figure.chest_radius;
    if (figure.pet.species == Species::Hedgehog) {
        // The bed has to be down before the body covers it. The radii shrink only in the local
        // copies; the figure keeps its own.
        draw_hedgehog_bed(figure);
        hip *= 0.86f;
        chest *= 0.86f;
    }
    const Vec2 middle = figure.on_body(0.5f, 0);
    const float half = 0.5f * figure.length;
    // Lets the body reach the ground within limits. With hip 10 and chest 12, a middle 11 above
    // the ground gives 11, one 15 above gives 11.76 and one 6 above gives 10.
    const float ry = std::max(std::min(hip, chest), std::min(ground - middle.y, 0.98f * std::max(hip, chest)));
    fill_shaded_capsule(figure.target, pose.hip, hip, pose.chest, chest, fur, 0.99f);
    fill_shaded_ellipse(figure.target, middle, 0.84f * hip + half, ry, figure.angle, fur, 0.99f);
    // The centre stays 0.44 ry above the ground and the half height is 0.42 ry, so a level shadow
    // band does not spill below the feet line.
    fill_shaded_ellipse(figure.target, {middle.x, std::min(ground - 0.44f * ry, middle.y + 0.48f * ry)},
                        0.72f * hip + 0.96f * half, 0.42f * ry, figure.angle, between(fur, 0.45f, 1), 0.72f);
    fill_shaded_capsule(figure.target, {pose.hip.x + 0.08f * figure.span.x, pose.hip.y - 0.24f * hip}, 0.68f * hip,
                        {pose.chest.x + 0.16f * f * chest, pose.chest.y - 0.22f * chest}, 0.68f * chest, cream, 0.96f);
    fill_shaded_ellipse(figure.target, middle + Vec2{0.8f * f * s, -0.26f * ry}, 0.44f * hip + 0.96f * half, 0.64f * ry,
                        figure.angle, cream, 0.92f);
    draw_glow(figure.target, middle + Vec2{0.6f * f * s, -0.36f * ry}, 0.58f * ry, {1.0f, 0.99f, 0.97f}, 0.18f, 0.25f);
}

}  // namespace

// Takes the plain radii, without the swelling that fill_trunk adds for sitting and lying. `way`
// runs from 0 at the hip to 1 at the chest and is not clamped here.
float back_height(const PetFigure& figure, float way) {
    return trunk_of(figure, figure.hip_radius, figure.chest_radius).top(way);
}

void draw_pet_body(const PetFigure& figure) {
    // A hard switch: there is no blend between the two bodies.
    if (figure.pose.belly_up > 0.5f) {
        draw_body_on_back(figure);
    } else {
        draw_upright_body(figure);
    }
    draw_glow(figure.target, figure.on_body(0.45f, -0.28f * figure.hip_radius), 0.62f * figure.hip_radius, white, 0.08f,
              0.25f);
}

void draw_sitting_haunch(const PetFigure& figure) {
    const PetPose& pose = figure.pose;
    // Lying fades the haunch twice as fast as sitting brings it in: sit 0.8 with lie 0.25 leaves
    // 0.4, and from lie 0.5 on nothing is left.
    const float shown = clamp_to(pose.sit * (1.0f - 2.0f * pose.lie), 0.0f, 1.0f);
    if (pose.sit <= 0.25f || pose.tuck >= 0.5f || pose.belly_up >= 0.5f || pose.lie >= 0.5f || shown <= 0.05f) return;
    const float r = figure.hip_radius;
    const float f = figure.facing;
    if (figure.pet.species == Species::PolarBear) {
        fill_shaded_ellipse(figure.target, pose.hip + Vec2{0.18f * f, 0.3f} * r, 0.74f * r, 0.58f * r, -0.24f * f,
                            between(figure.look.fur_colours, 0.05f, 0.52f), 0.6f * shown);
    } else {
        fill_shaded_ellipse(figure.target, pose.hip + Vec2{0.2f * f, 0.28f} * r, 0.76f * r, 0.62f * r, -0.28f * f,
                            between(figure.look.fur_colours, 0.2f, 0.72f), 0.96f * shown);
    }
}
