/*
 * Draws one leg of a four-legged companion from its joint to its foot, in one of two ways.
 * draw_pet_leg derives the shared values once in parts_of, paints a smooth stroke through a
 * computed knee and hock or an elbow, and then adds the foot, seen from the side or, with the
 * animal on its back, from its sole. draw_raised_leg works on its own, with two capsules and an
 * elbow placed from the leg's full length. The pose is only read, nothing is kept between calls,
 * and the foot comes last so that it covers the end of the leg.
 */
#include "renderer/companions/leg.h"

#include "base/num.h"
#include "base/vectors.h"
#include "draw/discs.h"
#include "draw/lines.h"
#include "renderer/companions/colours.h"
#include "renderer/companions/painters.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr Rgb claw_colour{0.14f, 0.26f, 0.26f};
constexpr ShadeColors hoof_colours{{0.2f, 0.14f, 0.11f}, {0.1f, 0.07f, 0.06f}};

// Half widths and bends of a hind leg, in leg thicknesses; `hock_way` is the hock's place between joint and paw.
struct HindBuild {
    float thigh = 1.82f;
    float knee = 1.22f;
    float hock = 0.84f;
    // The knee goes towards the side the animal faces and the hock away from it, which gives the
    // leg its zigzag. draw_hind_stroke reduces both for a tucked leg, a trailing paw or a short
    // way to the ground.
    float knee_forward = 0.88f;
    float hock_back = 1.16f;
    float hock_way = 0.63f;
};

// From the Snow Fox to the Mint Dragon.
constexpr std::array<HindBuild, four_legged_count> hind_builds = std::to_array<HindBuild>({
    {1.88f, 1.24f, 0.82f, 1.02f, 1.42f, 0.63f},
    {1.88f, 1.24f, 0.82f, 1.02f, 1.42f, 0.63f},
    {1.88f, 1.24f, 0.82f, 1.02f, 1.42f, 0.63f},
    {2.05f, 1.36f, 0.86f, 1.35f, 1.35f, 0.7f},
    {1.68f, 1.16f, 0.92f, 0.48f, 0.58f, 0.62f},
    {1.82f, 1.14f, 0.74f, 0.96f, 1.48f, 0.6f},
    {1.18f, 0.96f, 0.8f, 0.26f, 0.34f, 0.6f},
    {},
});

// Rows are picked with four_legged_row, as in hind_builds, so both tables must keep the same
// species order. std::to_array takes its size from the list, so a row too few or too many does not
// compile.
constexpr std::array<Rgb, four_legged_count> pad_colours = std::to_array<Rgb>({
    {0.52f, 0.56f, 0.68f},
    {0.95f, 0.62f, 0.7f},
    {0.76f, 0.52f, 0.52f},
    {0.95f, 0.62f, 0.7f},
    {0.36f, 0.44f, 0.56f},
    {0.48f, 0.44f, 0.46f},
    {0.76f, 0.52f, 0.52f},
    {0.82f, 0.74f, 0.94f},
});

// A leg with what follows from it.
struct LegParts {
    // These are references, so a LegParts must not outlive the buffer and the leg it was made
    // from.
    const PixelBuffer& target;
    const PetLeg& leg;
    float dim;  // of the far side
    ShadeColors upper;
    // The marking is blended into this pair only; the upper pair keeps the plain coat colours.
    ShadeColors lower;
    float alpha;
    float foot;  // size
    bool raised_hind;
    bool on_back;
    // Set only when the paw is also above the joint. A leg that hangs down while the animal is on
    // its back keeps the ordinary bends, but still shows its sole.
    bool upturned;
    // Has the sign of facing, or the opposite one for a raised hind leg and for a front leg that
    // is tucked or on its back.
    float toe_side;  // where the toes point
    Vec2 end;        // of the stroke, at the foot

    Vec2 way() const { return leg.paw - leg.joint; }

    // A knee or hock on the way from the joint to the foot.
    Vec2 bend(float dx_way, float y_way, float ahead, float down) const {
        // The sideways share is taken of the way to the paw, the downward share of the way to the
        // stroke's end, which lies a little above or below the paw. Positive values of ahead go
        // where the animal faces, positive values of down go towards the ground.
        return {leg.joint.x + dx_way * way().x + ahead * leg.facing,
                leg.joint.y + y_way * (end.y - leg.joint.y) + down};
    }

    // This holds for a paw in the air as well, since y grows downwards. It fails for a paw more
    // than 0.8 units below the ground line or an animal rolling over, and then the joints are not
    // held above the ground.
    bool stands() const { return leg.belly_up < 0.35f && leg.paw.y <= leg.ground_y + 0.8f * leg.scale; }
};

LegParts parts_of(const PixelBuffer& target, const PetLeg& leg) {
    const float dim = leg.far ? 0.75f : 1.0f;
    // A hedgehog takes on only 35 percent of the marking, so its legs stay closer to the coat's
    // colour.
    const float marked = leg.marking_strength * (leg.species == Species::Hedgehog ? 0.35f : 1.0f);
    // At a thickness of 10 a hoof measures 6.6, a bear's paw 8.4 and the other feet 7.2; the
    // strokes end with this width and the feet are built from it.
    const float foot = leg.thickness * (leg.style == FootKind::Hoof      ? 0.66f
                                        : leg.style == FootKind::BearPaw ? 0.84f
                                                                         : 0.72f);
    const float dy = leg.paw.y - leg.joint.y;
    const bool on_back = leg.belly_up > 0.5f;
    // The paw must be more than 1.5 units above the joint, so a hind leg that is nearly level
    // keeps its ordinary shape.
    const bool raised_hind = !leg.front && leg.belly_up < 0.5f && dy < -1.5f * leg.scale;
    const bool backward = raised_hind || (leg.front && (leg.tuck > 0.5f || on_back));
    // In shares of the foot's size: normally the stroke ends 0.55 above the paw point, inside the
    // foot, but for a raised or upturned foot a little below it.
    const float ankle = raised_hind ? 0.25f : on_back ? 0.12f : -0.55f;
    // The values are given by position and must follow the order of the fields. Three neighbours
    // are bool, so swapping them would still compile.
    return {target,
            leg,
            dim,
            dimmed(leg.colours, dim),
            dimmed(toward(leg.colours, leg.marking, marked), dim),
            std::min(1.0f, 0.99f * leg.alpha),
            foot,
            raised_hind,
            on_back,
            on_back && dy < 0,
            backward ? -leg.facing : leg.facing,
            leg.paw + Vec2{0, ankle * foot}};
}

void draw_hind_stroke(const LegParts& p) {
    const PetLeg& leg = p.leg;
    const HindBuild& build = hind_builds[four_legged_row(leg.species)];
    const float g = leg.thickness;
    const float s = leg.scale;
    std::array<float, 4> widths{build.thigh * g, build.knee * g, build.hock * g, p.foot};
    // The foot's width is left alone because it has to fit the foot that is painted afterwards.
    const auto narrow = [&](float thigh, float knee, float hock) {
        widths = {widths[0] * thigh, widths[1] * knee, widths[2] * hock, widths[3]};
    };
    Vec2 knee;
    Vec2 hock;
    // Upturned, the knee still bends forwards and the hock backwards. A raised hind leg reverses
    // both, and each of the two cases gets a slimmer leg.
    if (p.upturned) {
        knee = p.bend(0.34f, 0.34f, 1.26f * g, 0);
        hock = p.bend(0.7f, 0.7f, -1.12f * g, 0);
        narrow(0.84f, 0.84f, 0.88f);
    } else if (p.raised_hind) {
        knee = p.bend(0.34f, 0.34f, -0.45f * g, -0.35f * g);
        hock = p.bend(0.68f, 0.68f, 0.55f * g, 0.25f * g);
        narrow(0.88f, 0.86f, 0.9f);
    } else {
        const Vec2 way = p.way();
        // Tells how far the paw trails behind the joint: 0 up to 4 units, 0.5 at 8 and 1 from 12
        // units on. A trailing leg is straighter, with knee and hock set lower.
        const float back = clamp_to((-4.0f * s - leg.facing * way.x) / (8.0f * s), 0.0f, 1.0f);
        // A short way down softens the bends: with a thickness of 5 the full way is 34 px, and a
        // paw 17 px below the joint gives 0.52 + 0.48 * 0.5 = 0.76. The lower bound of 1 keeps the
        // divisor from reaching zero.
        const float stretch =
            way.y > 0 ? 0.52f + 0.48f * clamp_to(way.y / std::max(6.8f * g, 1.0f), 0.48f, 1.0f) : 1.0f;
        knee = p.bend(0.3f, 0.3f, (1.0f - 0.35f * leg.tuck) * (1.0f - 0.55f * back) * build.knee_forward * g * stretch,
                      0.45f * g * back);
        hock = p.bend(build.hock_way, build.hock_way,
                      -(1.0f - 0.45f * leg.tuck) * (1.0f - 0.35f * back) * build.hock_back * g * stretch,
                      0.35f * g * back);
        // Taking the smaller y keeps both joints above the ground by about their own half width,
        // so that a crouching leg does not sink into it.
        if (p.stands()) {
            hock.y = std::min(hock.y, leg.ground_y - 0.85f * p.foot);
            knee.y = std::min(knee.y, leg.ground_y - 1.1f * build.hock * g);
        }
    }
    const std::array<Vec2, 4> points{leg.joint, knee, hock, p.end};
    fill_smooth_stroke(p.target, points, widths, p.upper, p.lower, p.upturned ? 0.44f : 0.42f,
                       p.upturned ? 0.86f : 0.84f, p.alpha);
}

void draw_front_stroke(const LegParts& p) {
    const PetLeg& leg = p.leg;
    const float g = leg.thickness;
    const bool kitten = leg.species == Species::Kitten;
    const bool hedgehog = leg.species == Species::Hedgehog;
    const bool bear = leg.style == FootKind::BearPaw;
    const float upper = g * (kitten ? 1.48f : hedgehog ? 1.24f : bear ? 1.72f : 1.62f);
    const float middle = g * (hedgehog ? 0.96f : bear ? 1.12f : 1.0f);
    // The wrist is 72 percent of the way from the middle width to the foot's: for a hedgehog with
    // thickness 10 that is 9.6 - 0.72 * 2.4, about 7.9.
    const float wrist = middle + 0.72f * (p.foot - middle);
    const float lift = std::min(std::fabs(leg.lift), 1.0f);

    Vec2 elbow;
    if (p.upturned) {
        elbow = p.bend(0.42f, 0.42f, -1.22f * g, 0.24f * g);
    } else {
        // Not a position but two factors: x counts with the lift, y applies at all times. A fully
        // lifted hoof leg thus sets its elbow 0.38 + 0.48 = 0.86 thicknesses back, and reaching
        // fully forward cuts that to 18 percent.
        const Vec2 back = hedgehog                      ? Vec2{0.18f, 0.16f}
                          : leg.style == FootKind::Hoof ? Vec2{0.38f, 0.48f}
                          : bear                        ? Vec2{0.3f, 0.44f}
                                                        : Vec2{0.38f, 0.4f};
        const float bent = 1.0f - 0.82f * clamp_to(leg.forward, 0.0f, 1.0f);
        elbow = p.bend(0.34f, 0.34f, -bent * (back.x * lift + back.y) * g, 0);
    }
    // A tucked leg moves its elbow towards a point ahead of the joint and just above the ground.
    // This must come before the limit below, which then applies to the folded elbow too.
    if (leg.tuck > 0.01f) {
        const Vec2 folded{leg.joint.x + 2.8f * leg.facing * leg.scale, leg.ground_y - 1.8f * leg.scale};
        elbow = mix(elbow, folded, leg.tuck);
    }
    if (p.stands()) elbow.y = std::min(elbow.y, leg.ground_y - 1.1f * p.foot);

    const float from = kitten ? 0.34f : 0.38f;
    const float to = kitten ? 0.78f : 0.76f;
    const bool lifted = std::fabs(leg.lift) > 0.18f && leg.tuck < 0.3f && leg.belly_up < 0.5f;
    if (p.upturned || lifted) {
        // At a lift of 0.18 the sideways shift is still zero, so the hand starts on the line from
        // elbow to foot and moves forward gradually as the lift grows.
        const Vec2 hand = p.upturned
                              ? p.bend(0.78f, 0.78f, 0.56f * g, 0)
                              : mix(elbow, p.end, 0.68f) +
                                    Vec2{0.52f * g * leg.facing * std::min(std::fabs(leg.lift) - 0.18f, 1.0f), 0};
        const std::array<Vec2, 4> points{leg.joint, elbow, hand, p.end};
        const std::array<float, 4> widths{p.upturned ? 0.86f * upper : upper, p.upturned ? 0.92f * middle : middle,
                                          wrist, p.foot};
        fill_smooth_stroke(p.target, points, widths, p.upper, p.lower, from, to, p.alpha);
    } else {
        const std::array<Vec2, 3> points{leg.joint, elbow, p.end};
        const std::array<float, 3> widths{upper, middle, p.foot};
        fill_smooth_stroke(p.target, points, widths, p.upper, p.lower, from, to, p.alpha);
    }
}

// A foot seen from the side.
void draw_pet_paw(const LegParts& p, float angle, float length, float radius, float lift) {
    const float d = p.toe_side;
    // Lowers the foot by up to a quarter unit as it lifts. At lift 0 the capsule's centre is one
    // radius above the paw point, so the heel's underside rests exactly there.
    const float h = 0.25f * lift * p.leg.scale;
    const auto at = [&](float x, float y) { return p.leg.paw + turned({x, y}, angle); };
    fill_shaded_capsule(p.target, at(-0.14f * p.foot * d, h - radius), radius, at(d * length, h - radius),
                        0.96f * radius, p.lower, p.alpha);
    // A flatter, longer ellipse over the capsule forms the instep, tipped slightly against the toe
    // side.
    fill_shaded_ellipse(p.target, at(0.42f * d * length, h - 1.18f * radius), 0.28f * p.foot + 0.62f * length,
                        1.06f * radius, angle - 0.1f * d, p.lower, p.alpha);
}

void draw_claws(const LegParts& p, float angle, Vec2 toe, float spread, float half_base, Vec2 tip, float alpha) {
    const Rgb colour = scaled(claw_colour, p.dim);
    // The three claws are stacked upwards and downwards from the middle one. Base and tip are
    // turned together about the paw, so the claws follow the foot's angle.
    for (const float side : {-1.0f, 0.0f, 1.0f}) {
        const Vec2 base = toe + Vec2{0, side * spread};
        const auto at = [&](Vec2 point) { return p.leg.paw + turned(point, angle); };
        fill_triangle(p.target, at(base - Vec2{0, half_base}), at(base + Vec2{0, half_base}), at(base + tip), colour,
                      alpha);
    }
}

void draw_foot(const LegParts& p, float angle) {
    const PetLeg& leg = p.leg;
    const float a = p.foot;
    const float d = p.toe_side;
    const float s = leg.scale;
    const float lift = std::min(std::fabs(leg.lift), 1.0f);
    switch (leg.style) {
        case FootKind::Paw:
            draw_pet_paw(p, angle, 1.48f * a, 0.54f * a, lift);
            return;
        case FootKind::DragonClaw:
            draw_pet_paw(p, angle, 1.5f * a, 0.55f * a, lift);
            draw_claws(p, angle, {1.32f * d * a, -0.396f * a}, 0.34f * a, 0.42f * s, {1.35f * d * s, 0.2f * s},
                       0.96f * p.alpha);
            return;
        case FootKind::Hoof: {
            const ShadeColors colours = dimmed(hoof_colours, p.dim);
            // A raised hind hoof points backwards and up from the paw. The ordinary one points to
            // the toe side and gets shorter with the lift; neither uses the angle.
            if (p.raised_hind) {
                fill_shaded_capsule(p.target, leg.paw + Vec2{0, 0.25f * a}, 0.88f * a,
                                    leg.paw + Vec2{-0.65f * leg.facing * a, -0.95f * a}, 0.54f * a, colours, p.alpha);
            } else {
                fill_shaded_capsule(p.target, leg.paw + Vec2{-0.1f * d * s, -1.1f * a}, 0.92f * a,
                                    leg.paw + Vec2{(0.85f - 0.3f * lift) * d * a, -0.54f * a}, 0.54f * a, colours,
                                    p.alpha);
            }
            return;
        }
        case FootKind::BunnyFoot:
            draw_pet_paw(p, angle, 2.55f * a, 0.54f * a, lift);
            return;
        case FootKind::BearPaw: {
            draw_pet_paw(p, angle, 1.48f * a, 0.62f * a, lift);
            const ShadeColors pad{mix(p.lower.shade, {0.44f, 0.52f, 0.64f}, 0.5f),
                                  mix(p.lower.shade, {0.34f, 0.42f, 0.54f}, 0.62f)};
            // Once the paw is lifted past 0.28 its pad comes into view, with an opacity that grows
            // from 0 to about 0.52 at full lift. Below that only a thin rim shows at the front.
            if (lift > 0.28f) {
                fill_shaded_ellipse(p.target, leg.paw + Vec2{0.814f * d * a, -0.403f * a}, 0.72f * a, 0.446f * a, angle,
                                    pad, (lift - 0.28f) * 0.72f * p.alpha);
            } else {
                fill_shaded_ellipse(p.target, leg.paw + Vec2{1.034f * d * a, -0.211f * a}, 0.918f * a, 0.248f * a,
                                    angle, pad, 0.42f * p.alpha);
            }
            return;
        }
    }
}

void draw_upturned_hoof(const LegParts& p, float angle) {
    const float a = p.foot;
    const float d = p.toe_side;
    // Points are given in foot sizes and mirrored to the toe side before the turn, so one set of
    // numbers serves both directions.
    const auto at = [&](float x, float y) { return p.leg.paw + turned({x * d * a, y * a}, angle); };
    const ShadeColors horn = dimmed({{0.22f, 0.15f, 0.12f}, {0.1f, 0.07f, 0.06f}}, p.dim);
    const ShadeColors sole = dimmed({{0.38f, 0.3f, 0.26f}, {0.1f, 0.07f, 0.06f}}, p.dim);
    fill_shaded_capsule(p.target, p.leg.paw, 0.88f * a, at(0.48f, -0.05f), 0.82f * a, p.lower, p.alpha);
    fill_shaded_capsule(p.target, at(0.48f, -0.05f), 0.86f * a, at(1.48f, 0.14f), 0.68f * a, horn, p.alpha);
    fill_shaded_ellipse(p.target, at(1.05f, -0.42f), 0.52f * a, 0.28f * a, angle, sole, 0.85f * p.alpha);
}

// The sole of a foot in the air, with its pads.
void draw_sole(const LegParts& p, float angle) {
    const PetLeg& leg = p.leg;
    if (leg.style == FootKind::Hoof) {
        draw_upturned_hoof(p, angle);
        return;
    }
    const float a = p.foot;
    const float s = leg.scale;
    const float d = p.toe_side;
    const bool dragon = leg.style == FootKind::DragonClaw;
    const bool bunny = leg.style == FootKind::BunnyFoot;
    const bool bear = leg.style == FootKind::BearPaw;
    const float half = a * (dragon ? 0.56f : bunny ? 0.56f : bear ? 0.62f : 0.54f);
    const float reach = a * (dragon ? 1.46f : bunny ? 2.4f : bear ? 1.48f : 1.44f);
    const Rgb pad = scaled(pad_colours[four_legged_row(leg.species)], p.dim);
    // The shade is mixed from a dimmed dark tone, so the pads of a far leg darken along with the
    // rest of it.
    const ShadeColors pad_pair{pad, mix(pad, scaled(Rgb{0.18f, 0.14f, 0.18f}, p.dim), 0.28f)};
    const auto at = [&](float x, float y) { return leg.paw + turned({x, y}, angle); };

    fill_shaded_capsule(p.target, at(-0.1f * d * a, -0.15f * half), 1.08f * half, at(d * reach, -0.1f * half),
                        0.96f * half, p.lower, p.alpha);
    fill_shaded_ellipse(p.target, at(0.46f * d * reach, -0.28f * half), 0.26f * a + 0.58f * reach, 1.04f * half, angle,
                        p.lower, p.alpha);
    fill_shaded_ellipse(p.target, at(0.36f * d * reach, -0.74f * half), 0.36f * reach, 0.62f * half, angle, pad_pair,
                        0.96f * p.alpha);
    // x is a share of the foot's reach and y of its half height. The lower bound of 0.6 units
    // keeps the toe pads visible on small feet.
    for (const Vec2 toe : {Vec2{0.68f, -0.58f}, Vec2{0.86f, -0.44f}, Vec2{0.76f, -0.78f}}) {
        fill_disc(p.target, at(toe.x * d * reach, toe.y * half), std::max(0.36f * half, 0.6f * s), pad,
                  0.94f * p.alpha);
    }
    if (dragon) {
        draw_claws(p, angle, {0.92f * d * reach, 0}, 0.266f * half, 0.36f * s, {d * 1.15f * s, 0.35f * s},
                   0.95f * p.alpha);
    }
    // The long foot has room behind its main pad, so it gets a second one near the heel.
    if (bunny) {
        fill_shaded_ellipse(p.target, at(0.1f * d * reach, -0.56f * half), 0.16f * reach, 0.42f * half, angle, pad_pair,
                            0.86f * p.alpha);
    }
}

float foot_angle(const LegParts& p) {
    const PetLeg& leg = p.leg;
    const float ahead = leg.facing * p.way().x;
    // On its back the foot has a resting angle that follows the paw by up to 0.22 either way: 1.5
    // units ahead adds 0.2, and from 1.65 units on it stays at 0.22.
    if (p.on_back) {
        const float rest = leg.front ? -0.46f : leg.style == FootKind::BunnyFoot ? 0.26f : 0.44f;
        return leg.facing * (rest + clamp_to(ahead / (7.5f * leg.scale), -0.22f, 0.22f));
    }
    if (p.raised_hind) return 0.72f * leg.facing;
    const float lift = std::min(std::fabs(leg.lift), 1.0f);
    // The order counts: a lift above 1.05 has its own fixed angle, and negative lifts are handled
    // before the small ones are treated as flat, so -0.06 still tilts the foot a little.
    if (leg.lift > 1.05f) return -0.64f * leg.facing;
    if (leg.lift < -0.05f) return 0.32f * leg.facing * lift;
    if (lift <= 0.08f) return 0;
    if (!leg.front) return 0.28f * leg.facing * lift;
    // A front foot reaching more than 4 units ahead tilts the opposite way from one that is lifted
    // under the body.
    return (ahead > 4.0f * leg.scale ? -0.14f : 0.18f) * leg.facing * lift;
}

}  // namespace

void draw_pet_leg(const PixelBuffer& target, const PetLeg& leg) {
    if (leg.alpha <= 0.02f) return;
    const LegParts parts = parts_of(target, leg);
    if (leg.front) {
        draw_front_stroke(parts);
    } else {
        draw_hind_stroke(parts);
    }
    // The sole depends on on_back alone, so front and hind legs change to it at the same moment.
    if (parts.on_back) {
        draw_sole(parts, foot_angle(parts));
    } else {
        draw_foot(parts, foot_angle(parts));
    }
}

// The reach is the leg's full length in pixels. Neither far, front nor species is read here, so
// the colours are not dimmed and the marking counts in full.
void draw_raised_leg(const PixelBuffer& target, const PetLeg& leg, float reach) {
    if (leg.alpha <= 0.02f) return;
    const float s = leg.scale;
    const float wrist = 0.88f * leg.thickness;
    const float shoulder = 1.18f * leg.thickness;
    const float alpha = std::min(0.99f * leg.alpha, 1.0f);
    const float lift = std::min(std::fabs(leg.lift), 1.0f);
    const bool on_back = leg.belly_up > 0.5f;
    const ShadeColors lower = toward(leg.colours, leg.marking, leg.marking_strength);

    // The longer the leg is for the way, the further its elbow stands out.
    const Vec2 way = leg.paw - leg.joint;
    // The lower bound keeps the division by chord below valid when the paw lies on the joint.
    const float chord = std::max(length_of(way), 0.01f);
    const float straight = 1.0f - 0.78f * clamp_to(leg.forward, 0.0f, 1.0f);
    // Height of a triangle with two sides of half the reach over the chord: reach 10 and chord 6
    // give sqrt(0.25 * 64) = 4. A paw farther away than the reach gives 0.
    const float sag = std::sqrt(std::max(0.25f * (reach * reach - chord * chord), 0.0f));
    const float least = clamp_to((0.14f * lift + 0.16f) * reach, 1.25f * s, 4.4f * s) * straight;
    // With that sag, scale 1, no lift and nothing forward, least is 1.6 and the bulge 3.6, just
    // under the cap of 3.8. The minimum keeps a fully stretched leg slightly bent.
    const float bulge = std::min(std::max(least, sag * (0.16f * lift + 0.9f) * straight), 0.38f * reach);
    // The offset is at right angles to the way, so its side changes when the paw goes above the
    // joint. On its back the sign is reversed for that case, which keeps the elbow behind the leg.
    const float side = on_back && way.y < 0 ? -leg.facing : leg.facing;
    Vec2 elbow = leg.joint + way * 0.46f + Vec2{-way.y, way.x} * (bulge * side / chord);
    if (leg.tuck > 0.01f) {
        elbow = mix(elbow, {leg.joint.x + 2.8f * leg.facing * s, leg.ground_y - 1.8f * s}, leg.tuck);
    }
    if (leg.belly_up < 0.35f && leg.paw.y <= leg.ground_y + 0.8f * s) {
        elbow.y = std::min(elbow.y, leg.ground_y - 0.65f * wrist);
    }

    const float ankle = (on_back ? 0.25f : -0.45f) * wrist;
    // Both capsules share this radius at the elbow, so they join without a step.
    const float elbow_radius = 0.44f * wrist + 0.56f * shoulder;
    fill_soft_disc(target, leg.joint, 1.08f * shoulder, {0.08f, 0.09f, 0.14f}, 0.14f * alpha);
    fill_shaded_capsule(target, leg.joint, shoulder, elbow, elbow_radius, leg.colours, alpha);
    fill_shaded_capsule(target, elbow, elbow_radius, leg.paw + Vec2{0, ankle}, wrist, lower, alpha);

    const float angle = leg.facing * (on_back            ? 0.35f
                                      : leg.lift > 1.05f ? -0.64f
                                      : leg.lift < 0     ? 0.36f * lift
                                                         : -0.26f * lift);
    // Signed size of the foot: a leg tucked by more than half points its foot backwards.
    const float d = wrist * (leg.tuck > 0.5f ? -leg.facing : leg.facing);
    const Vec2 foot{leg.paw.x + 0.72f * d, leg.paw.y + ankle + (0.35f * lift + 0.01f) * s};
    switch (leg.style) {
        case FootKind::Paw:
            fill_shaded_ellipse(target, foot, 1.52f * wrist, 0.9f * wrist, angle, lower, alpha);
            return;
        case FootKind::DragonClaw:
            fill_shaded_ellipse(target, foot, 1.54f * wrist, 0.92f * wrist, angle, lower, alpha);
            // The claws sit unevenly about the foot's middle, from -0.26 to 0.5 wrist widths, so
            // most of them are in its lower half.
            for (const float across : {-0.26f, 0.12f, 0.5f}) {
                const Vec2 base = foot + turned({1.32f * d, across * wrist}, angle);
                const Vec2 tip = base + turned({1.45f * leg.facing * s, 0.25f * s}, angle);
                fill_triangle(target, base - Vec2{0, 0.48f * s}, base + Vec2{0, 0.48f * s}, tip, claw_colour,
                              (across < 0 ? 1.0f : 0.96f) * alpha);
            }
            return;
        case FootKind::Hoof:
            fill_shaded_capsule(target, leg.paw + Vec2{-0.15f * leg.facing * s, -1.05f * wrist}, 0.88f * wrist,
                                leg.paw + Vec2{(0.75f - 0.35f * lift) * d, 0.35f * lift * s - 0.36f * wrist},
                                0.72f * wrist, hoof_colours, alpha);
            return;
        case FootKind::BunnyFoot:
            fill_shaded_ellipse(target, {leg.paw.x + 1.45f * d, foot.y}, 2.45f * wrist, 0.9f * wrist, angle, lower,
                                alpha);
            return;
        case FootKind::BearPaw: {
            const float y = foot.y - 0.04f * s;
            const ShadeColors pad{mix(lower.shade, {0.44f, 0.52f, 0.64f}, 0.5f),
                                  mix(lower.shade, {0.34f, 0.42f, 0.54f}, 0.62f)};
            fill_shaded_ellipse(target, {leg.paw.x + 0.58f * d, y}, 1.38f * wrist, 0.94f * wrist, angle, lower, alpha);
            // On its back the pad shows at a fixed 0.62; otherwise it depends on the lift, so 0.5
            // gives 0.22 * 0.72, about 0.16.
            if (on_back || lift > 0.28f) {
                fill_shaded_ellipse(target, {leg.paw.x + 0.76f * d, y + 0.14f * wrist}, 0.72f * wrist, 0.48f * wrist,
                                    angle, pad, (on_back ? 0.62f : (lift - 0.28f) * 0.72f) * alpha);
            } else {
                fill_shaded_ellipse(target, {leg.paw.x + 1.04f * d, y + 0.42f * wrist}, 0.92f * wrist, 0.34f * wrist,
                                    angle, pad, 0.42f * alpha);
            }
            return;
        }
    }
}
