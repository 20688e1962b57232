/*
 * Paints what stands out from a pet's body: five kinds of ear, horns, antlers and wings, all made
 * of triangles, ellipses and capsules. draw_pet_ear() packs its arguments into an Ear and picks
 * the painter by the shape's kind. Each ear painter works out a free pose, blends it by belly_up
 * with one pressed to the head, and then paints from the back layer to the front. Horns and
 * antlers take an extra turn instead and are kept off the ground, and a wing follows only its
 * flap. Offsets are in unit px with y growing downwards.
 */
#include "renderer/companions/appendages.h"

#include "base/num.h"
#include "base/vectors.h"
#include "draw/lines.h"
#include "renderer/companions/colours.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// An ear with what follows from its place.
struct Ear {
    const PixelBuffer& target;
    const PetAppearance& look;
    Species species;
    const HeadPart& part;
    // In the pointed and the long ear, more of this swings the tip behind the root and lowers it.
    float back;
    // Matters to the long ear alone.
    float droop;
    float twitch;

    float dim() const { return part.far ? 0.75f : 1.0f; }
    float flat() const { return clamp_to(part.belly_up, 0.0f, 1.0f); }  // pressed to the head
    ShadeColors fur() const { return dimmed(look.fur_colours, dim()); }
    Rgb inner() const { return scaled(look.inner_ear_colour, dim()); }
    // Counts unit px backwards and upwards from the root and gives target px. With facing 1 and
    // scale 2, at(3, 5) lies 6 px left of the root and 10 px above it.
    Vec2 at(float back_x, float up) const { return part.root + Vec2{-back_x * part.facing, -up} * part.scale; }

    // Between its free place and the one at a head that lies on the ground.
    Vec2 placed(Vec2 free, Vec2 pressed, float margin) const {
        // The margin is in unit px and makes room for the thickness of what is painted around the
        // point.
        const float floor = part.ground_y - margin * part.scale;
        const Vec2 point = mix(free, above(pressed, floor), flat());
        // The mix needs the floor again: half way between a free point 4 px below it and a pressed
        // one on it is still 2 px too low. Up to 0.1 the free place is left alone, so an ear that
        // isn't pressed may hang lower.
        return flat() > 0.1f ? above(point, floor) : point;
    }
};

void draw_pointed_ear(const Ear& ear) {
    const HeadPart& part = ear.part;
    const float s = part.scale;
    const float length = ear.look.ear_shape.length;
    const float q = ear.flat();
    const float back = clamp_to(ear.back, -0.2f, 0.72f);
    // At back 0 the tip is 0.24 of the length behind the root and a full length above it; at the
    // limit of 0.72 it is about 0.76 behind and 0.68 above.
    const Vec2 free = ear.at((0.72f * back + 0.24f) * length + ear.twitch,
                             (1.0f - 0.45f * back) * length + 0.42f * std::fabs(ear.twitch));
    // Pressed, the tip lies ahead of the root and below it, hence the negative shares. The far ear
    // reaches less far ahead than the near one.
    const Vec2 tip = ear.placed(free, ear.at((part.far ? -0.62f : -0.86f) * length, -0.4f * length), 0.7f);

    const float half = (part.far ? 0.46f : 0.52f) * ear.look.ear_shape.width * s;
    Vec2 left = part.root + Vec2{-half, 0.6f * s};
    Vec2 right = part.root + Vec2{half, 0};
    if (q > 0.05f) {
        const Vec2 way = unit(tip - part.root);
        // Turns the base from level, at q 0, to a right angle with the ear, at q 1. For a tip
        // straight to the right, way is (1, 0) and the base ends as (0, 1), upright. A level base
        // would leave such an ear without any width.
        const Vec2 base = unit(Vec2{1, 0} + Vec2{-1.0f - way.y, way.x} * q);
        left = part.root - base * half + Vec2{0, 0.4f * (1.0f - q) * s};
        right = part.root + base * half;
        if (q > 0.1f) {
            left = above(left, part.ground_y - 0.4f * s);
            right = above(right, part.ground_y - 0.4f * s);
        }
    }
    // Each share pulls its corner towards the root, so the layers are smaller copies of the ear
    // that all grow from the same point.
    const auto triangle = [&](float left_share, float right_share, float tip_share, Rgb colour, float alpha) {
        fill_triangle(ear.target, mix(part.root, left, left_share), mix(part.root, right, right_share),
                      mix(part.root, tip, tip_share), colour, alpha);
    };
    if (part.far) {
        triangle(1, 1, 1, ear.fur().shade, 0.99f);
        triangle(0.44f, 0.44f, 0.76f, ear.inner(), 0.92f);
        return;
    }
    const Rgb marking = ear.look.marking_colour;
    const Rgb edge = ear.species == Species::SnowFox    ? Rgb{0.58f, 0.64f, 0.76f}
                     : ear.species == Species::Kitten   ? marking
                     : ear.species == Species::ShibaPup ? Rgb{0.12f, 0.1f, 0.1f}
                                                        : scaled(marking, 0.8f);
    // The largest goes first: what the next, smaller layer leaves free of it is the ear's edge.
    triangle(1, 1, 1, edge, 0.99f);
    triangle(0.76f, 0.8f, 0.89f, ear.species == Species::ShibaPup ? marking : ear.look.fur_colours.light, 0.99f);
    triangle(0.36f, 0.46f, 0.72f, ear.inner(), 0.96f);
    if (ear.species == Species::Kitten) {
        // Colours the last 38% of the way to the tip, and follows the ear in any pose because it
        // is measured on the final corners.
        fill_triangle(ear.target, mix(left, tip, 0.62f), mix(right, tip, 0.62f), tip, marking, 0.75f);
    }
}

void draw_round_ear(const Ear& ear) {
    const float s = ear.part.scale;
    const float radius = ear.look.ear_shape.length;
    const float q = ear.flat();
    // The margin of 0.98 times the radius is the ellipse's own half height, so a pressed ear rests
    // on the ground instead of sinking into it.
    const Vec2 centre =
        ear.placed(ear.at(0.35f * ear.twitch + 1.5f * ear.back, 0.56f * radius + 0.28f * std::fabs(ear.twitch)),
                   ear.at(-0.32f * radius, -0.3f * radius), 0.98f * radius);
    // 1 - 2q runs from 1 to -1, so the tilt is gone at q 0.5 and then turns the other way. The
    // inner ear's offset below changes its side with it.
    const float angle = -0.22f * ear.part.facing * (1.0f - 2.0f * q);
    fill_shaded_ellipse(ear.target, centre, 1.05f * radius * s, 0.98f * radius * s, angle, ear.fur(), 0.99f);
    if (ear.part.far) return;
    fill_shaded_ellipse(ear.target, centre + Vec2{0.35f * ear.part.facing, 0.25f * (1.0f - 2.0f * q)} * s,
                        0.58f * radius * s, 0.54f * radius * s, angle, {ear.inner(), scaled(ear.inner(), 0.85f)},
                        0.94f);
}

void draw_long_ear(const Ear& ear) {
    const HeadPart& part = ear.part;
    const float s = part.scale;
    const float length = ear.look.ear_shape.length;
    const float width = ear.look.ear_shape.width;
    const float q = ear.flat();
    // Keeps the two ears from covering each other: with back 0 the near tip is 0.36 of the length
    // behind the root, the far one 0.13. Laid back fully, they keep 0.35 of that distance.
    const float apart = (1.0f - 0.65f * ear.back) * (part.far ? -0.07f : 0.16f);
    // At back 1 the tip is 0.06 of the length below the root; the limit of -0.08 stops it soon
    // after, however large back grows.
    Vec2 tip = ear.at((0.72f * ear.back + 0.2f + apart) * length + ear.twitch,
                      std::max(1.0f - 1.06f * ear.back, -0.08f) * length + 0.35f * std::fabs(ear.twitch));
    // The ear is bent at a point just before its middle, pushed ahead of the straight line. The
    // push shrinks as the ear is laid back, but never below 0.15 of itself.
    Vec2 bend = mix(part.root, tip, 0.48f) +
                Vec2{1.1f * part.facing * std::max(1.0f - 0.75f * ear.back, 0.15f), -0.8f * ear.back} * s;
    const float droop = clamp_to(ear.droop, 0.0f, 1.0f);
    // An ear pressed to the head doesn't droop as well. The hanging pose is mixed in before
    // placed() is called, so that the ground has the last word.
    if (droop > 0.01f && q < 0.05f) {
        const Vec2 hanging =
            ear.at((0.9f * apart + 0.28f) * length - 0.8f * ear.twitch - (part.far ? -0.6f : 0.9f), -0.86f * length);
        tip = mix(tip, hanging, droop);
        bend = mix(bend, mix(part.root, hanging, 0.45f) - Vec2{2.2f * part.facing * s, 0}, droop);
    }
    const float reach = (part.far ? 0.74f : 0.96f) * length;
    Vec2 root = part.root + Vec2{0, 0.5f * (1.0f - q) * s};
    if (q > 0.1f) root = above(root, part.ground_y - 0.68f * width * s);
    // The bend gets half of the reach and the tip nearly all of it, so the pressed ear lies
    // stretched out ahead of the root.
    bend = ear.placed(bend, ear.at(-0.46f * reach, -1.8f), 0.98f * width);
    tip = ear.placed(tip, ear.at(-0.92f * reach, part.far ? -0.8f : -2.4f), 0.5f * width);

    // Both halves have the same radius at the bend, so no step shows where they meet.
    fill_shaded_capsule(ear.target, root, 0.68f * width * s, bend, 0.96f * width * s, ear.fur(), 0.99f);
    fill_shaded_capsule(ear.target, bend, 0.96f * width * s, tip, 0.46f * width * s, ear.fur(), 0.99f);

    const Rgb inside = scaled(mix(ear.look.inner_ear_colour, {1.0f, 0.86f, 0.88f}, 0.25f), ear.dim());
    const float f = part.facing * s;
    if (part.far) {
        fill_shaded_capsule(ear.target, mix(root, bend, 0.3f) + Vec2{0.45f * f * (1.0f - q), 0}, 0.34f * width * s,
                            mix(bend, tip, 0.7f), 0.2f * width * s, {inside, scaled(ear.inner(), 0.86f)}, 0.78f);
    } else {
        // The lining is shifted ahead on a free ear and upwards on a pressed one; (1 - q) and q
        // hand over from one to the other.
        fill_shaded_capsule(ear.target, mix(root, bend, 0.22f) + Vec2{0.35f * f * (1.0f - q), -0.35f * q * s},
                            0.48f * width * s, mix(bend, tip, 0.74f) + Vec2{0.25f * f * (1.0f - q), -0.25f * q * s},
                            0.3f * width * s, {inside, scaled(ear.inner(), 0.9f)}, 0.96f);
    }
}

void draw_leaf_ear(const Ear& ear) {
    const HeadPart& part = ear.part;
    const float s = part.scale;
    // These two are in target px, for the ellipses. at() and the margin of placed() multiply by
    // the scale themselves, so they get the bare numbers of the shape.
    const float length = ear.look.ear_shape.length * s;
    const float width = ear.look.ear_shape.width * s;
    const float q = ear.flat();
    const float free_length = ear.look.ear_shape.length;
    const Vec2 centre =
        ear.placed(ear.at(0.45f * free_length, 0.12f * free_length + 0.3f * ear.twitch),
                   ear.at(-0.46f * free_length, -0.14f * free_length), 0.54f * ear.look.ear_shape.width);
    const float free_angle = 0.05f * ear.twitch - (0.42f + 0.58f * ear.back) * part.facing;
    // Mixes the free angle with that of a pressed ear. With facing 1 and neither back nor twitch
    // it goes from -0.42 over -0.07 at q 0.5 to 0.28.
    const float angle = free_angle + (0.28f * part.facing - free_angle) * q;
    const auto shifted = [&](float ahead, float down) {
        return centre + Vec2{ahead * part.facing * (1.0f - q), down * (1.0f - 2.0f * q)} * s;
    };
    // A little larger than the fur painted over it and not shifted, so it shows as a rim along the
    // back of the ear.
    fill_shaded_ellipse(ear.target, centre, 0.58f * length, 0.52f * width, angle,
                        {scaled(ear.look.marking_colour, ear.dim()), ear.fur().shade}, 0.99f);
    fill_shaded_ellipse(ear.target, shifted(0.3f, 0.2f), 0.5f * length, 0.44f * width, angle, ear.fur(), 0.99f);
    if (part.far) return;
    fill_shaded_ellipse(ear.target, shifted(0.4f, 0.25f), 0.34f * length, 0.26f * width, angle,
                        {ear.inner(), scaled(ear.inner(), 0.9f)}, 0.94f);
}

void draw_fin_ear(const Ear& ear) {
    const HeadPart& part = ear.part;
    const float s = part.scale;
    const float length = ear.look.ear_shape.length;
    const float q = ear.flat();
    const Vec2 tip = ear.placed(
        ear.at(0.35f * ear.twitch + 2.0f * ear.back + 0.95f * length, 0.42f * length + 0.25f * std::fabs(ear.twitch)),
        ear.at(-0.88f * length, -0.24f * length), 0.8f);
    // Held 1.2 above the ground before placed() sees it, which by itself would ask for only 0.6
    // here.
    const Vec2 pressed = above(ear.at(-0.44f * length, 1.6f), part.ground_y - 1.2f * s);
    const Vec2 back = ear.placed(ear.at(0.48f * length, -2.2f), pressed, 0.6f);
    // The skin goes first, and the spine from root to tip then covers its front edge. Both keep
    // their root off the ground at any q, not only when pressed.
    fill_triangle(ear.target, above(part.root + Vec2{0, -1.2f * s * (1.0f - q)}, part.ground_y - s), tip, back,
                  ear.inner(), 0.92f);
    fill_shaded_capsule(ear.target, above(part.root + Vec2{0, -0.8f * s * (1.0f - q)}, part.ground_y - 1.9f * s),
                        1.9f * s, tip, 0.65f * s, ear.fur(), 0.99f);
}

// A point of a horn or antler, in unit px from its root; `up` is along the horn.
Vec2 horn_point(const HeadPart& part, float angle, float ahead, float up) {
    // The sideways part is mirrored by facing before the turn, so the angle has to come with its
    // sign already fitting the side; the callers multiply their own share by facing.
    return part.root + turned({ahead * part.facing, -up}, angle) * part.scale;
}

}  // namespace

void draw_pet_ear(const PixelBuffer& target, const PetAppearance& look, Species species, const HeadPart& part,
                  float back, float droop, float twitch) {
    // Holds references to the arguments, so it mustn't outlive this call.
    const Ear ear{target, look, species, part, back, droop, twitch};
    switch (look.ear_shape.kind) {
        case EarKind::Pointed:
            draw_pointed_ear(ear);
            return;
        case EarKind::Round:
            draw_round_ear(ear);
            return;
        case EarKind::Long:
            draw_long_ear(ear);
            return;
        case EarKind::Leaf:
            draw_leaf_ear(ear);
            return;
        case EarKind::Fin:
            draw_fin_ear(ear);
            return;
    }
}

void draw_dragon_horn(const PixelBuffer& target, const HeadPart& part) {
    const float s = part.scale;
    const float q = clamp_to(part.belly_up, 0.0f, 1.0f);
    // On its back, the pet's horn turns by up to 0.34 radians more towards the side it faces. Past
    // q 0.1 each point is also kept off the ground.
    const float angle = part.angle + 0.34f * part.facing * q;
    const ShadeColors colours = dimmed({{0.9f, 0.84f, 0.97f}, {0.62f, 0.54f, 0.78f}}, part.far ? 0.75f : 1.0f);
    const auto placed = [&](Vec2 point, float margin) {
        return q > 0.1f ? above(point, part.ground_y - margin * s) : point;
    };
    // The margin is the horn's radius at its root, so the thick end just touches the ground.
    const Vec2 root = placed(part.root, 1.75f);
    const Vec2 bend = placed(horn_point(part, angle, -1.8f, 3.6f), 0.8f);
    const Vec2 tip = placed(horn_point(part, angle, -4.4f, 6.2f), 0.8f);
    fill_shaded_capsule(target, root, 1.75f * s, bend, 1.15f * s, colours, 0.99f);
    fill_shaded_capsule(target, bend, 1.15f * s, tip, 0.45f * s, colours, 0.99f);
}

void draw_antler(const PixelBuffer& target, const HeadPart& part) {
    const float s = part.scale;
    const float q = clamp_to(part.belly_up, 0.0f, 1.0f);
    const float angle = part.angle + 0.46f * part.facing * q;
    const ShadeColors colours = dimmed({{0.82f, 0.66f, 0.48f}, {0.52f, 0.36f, 0.22f}}, part.far ? 0.75f : 1.0f);
    const auto at = [&](float ahead, float up) {
        const Vec2 point = horn_point(part, angle, ahead, up);
        return q > 0.1f ? above(point, part.ground_y - 1.1f * s) : point;
    };
    const auto limb = [&](Vec2 from, float from_radius, Vec2 to, float to_radius) {
        fill_shaded_capsule(target, from, from_radius * s, to, to_radius * s, colours, 0.99f);
    };
    const Vec2 middle = at(-1.2f, 4.4f);
    const Vec2 top = at(-2.6f, 8.8f);
    // The root isn't a point from at(), so it gets its own clamp, with its own radius as the
    // margin.
    limb(q > 0.1f ? above(part.root, part.ground_y - 1.35f * s) : part.root, 1.35f, middle, 1.05f);
    limb(middle, 1.05f, top, 0.72f);
    // Starts a little below the middle, inside the main beam, so that the branch seems to grow out
    // of it.
    limb(at(-1.2f, 4.0f), 0.82f, at(1.6f, 6.6f), 0.55f);
    // Leaves the upper beam just past its half: on a standing pet that is 1.97 behind the root and
    // 6.82 above it.
    limb(mix(middle, top, 0.55f), 0.7f, at(-0.4f, 9.6f), 0.48f);
}

void draw_dragon_wing(const PixelBuffer& target, Vec2 shoulder, float facing, float flap, bool far, float scale) {
    const float dim = far ? 0.74f : 1.0f;
    const Rgb inner = scaled({0.72f, 0.64f, 0.88f}, dim);
    const Rgb outer = scaled({0.9f, 0.85f, 0.98f}, dim);
    const ShadeColors bone = dimmed({{0.4f, 0.78f, 0.69f}, {0.2f, 0.49f, 0.44f}}, dim);
    const auto offset = [&](float ahead, float down) { return Vec2{ahead * facing, down} * scale; };
    // A higher flap lifts the wing. The elbow is 7.4 above the shoulder at flap 1 and 0.2 below it
    // at -1.
    const Vec2 elbow = shoulder + offset(-3.8f, -3.8f * flap - 3.6f);
    // The further out a finger ends, the more it swings: between flap -1 and 1 the three tips
    // travel 0.8, 3.6 and 11.6 unit px. That makes the wing fold and spread instead of turning
    // stiffly.
    const std::array<Vec2, 3> fingers{shoulder + offset(-4.8f, 1.8f - 0.4f * flap),
                                      shoulder + offset(-8.2f, 0.9f - 1.8f * flap),
                                      shoulder + offset(-10.2f, -5.8f * flap - 2.2f)};
    const Vec2 near_notch = mix(shoulder, fingers[0], 0.52f) + offset(0, 0.5f);
    // Pulled up from the line between two fingertips, as is the outer one, which gives the lower
    // edge its scallops.
    const Vec2 middle_notch = mix(fingers[0], fingers[1], 0.5f) + offset(0, -0.65f);
    const Vec2 outer_notch = mix(fingers[1], fingers[2], 0.5f) + offset(0.75f, -0.45f);

    // All six triangles meet at the elbow and share their sides with their neighbours, so the skin
    // stays closed at any flap.
    fill_triangle(target, shoulder, elbow, near_notch, inner, 0.9f);
    fill_triangle(target, elbow, fingers[0], near_notch, inner, 0.9f);
    fill_triangle(target, elbow, middle_notch, fingers[0], outer, 0.9f);
    fill_triangle(target, elbow, fingers[1], middle_notch, outer, 0.9f);
    fill_triangle(target, elbow, outer_notch, fingers[1], outer, 0.9f);
    fill_triangle(target, elbow, fingers[2], outer_notch, outer, 0.9f);
    fill_shaded_ellipse(target, fingers[2] + offset(0.6f, 0.3f), 1.15f * scale, 0.85f * scale, -0.3f * facing,
                        {outer, inner}, 0.88f);
    fill_shaded_ellipse(target, fingers[1] + offset(0.4f, -0.2f), 0.95f * scale, 0.75f * scale, -0.2f * facing,
                        {outer, inner}, 0.85f);
    // The bones come last, over the seams of the skin. The first finger gets none.
    fill_shaded_capsule(target, shoulder, 1.15f * scale, elbow, 0.9f * scale, bone, 0.99f);
    fill_shaded_capsule(target, elbow, 0.9f * scale, fingers[2], 0.55f * scale, bone, 0.99f);
    fill_shaded_capsule(target, elbow, 0.58f * scale, fingers[1], 0.44f * scale, bone, 0.86f);
}
