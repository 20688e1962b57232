/*
 * Draws arms and legs from three joints each, as tapered capsules with a fist or a foot at the
 * end. The caller says whether a limb is in front of the trunk: if so it gets the light colours
 * and a contact shadow first, otherwise the darker set and no shadow. Feet seen from the side are
 * placed by their sole, so a planted one can tilt about a point near the ground. From the front, a
 * leg shows its sole to the viewer and the tilt has no effect.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "renderer/companions/colours.h"
#include "renderer/fox_and_visitors/yeti_parts.h"

#include <cmath>

namespace {

struct LimbColours {
    ShadeColors front;
    ShadeColors back;
};
constexpr LimbColours arm_colours{{{0.9492f, 0.9772f, 0.996f}, {0.58f, 0.73f, 0.9f}},
                                  {{0.607488f, 0.703584f, 0.83664f}, {0.484352f, 0.618336f, 0.80556f}}};
constexpr LimbColours leg_colours{{{0.9336f, 0.9676f, 0.993f}, {0.7516f, 0.8556f, 0.958f}},
                                  {{0.597504f, 0.696672f, 0.83412f}, {0.481024f, 0.616032f, 0.80472f}}};

// Palms, soles and claws.
constexpr ShadeColors pad{{0.28f, 0.36f, 0.48f}, {0.16f, 0.22f, 0.33f}};

// Dims the pads and claws of limbs behind the trunk; the fur has its own darker colours.
float shade_of(bool in_front) {
    return in_front ? 1.0f : 0.75f;
}

// Must run before the arm is painted, since the inner part of each band would otherwise darken the
// arm itself. Three shadows are shifted down and back for the cast shade; the last two follow the
// arm unshifted as a thin rim.
void cast_arm_shadow(const PartFrame& frame, const YetiLimb& arm, Vec2 wrist) {
    constexpr Rgb cast{0.36f, 0.52f, 0.75f};
    constexpr Rgb rim{0.43f, 0.59f, 0.8f};
    constexpr Vec2 below{-0.75f, 1.55f};
    const auto [shoulder, elbow, hand] = arm;
    for (const ContactShadow& shadow : {
             // The fade over the first 15 percent keeps a hard edge off the shoulder, where the
             // arm grows out of the trunk.
             ContactShadow{shoulder + below, 4.9f, elbow + below, 4.1f, 0.15f, 3.2f, 2.2f, cast, 0.52f},
             ContactShadow{elbow + below, 4.1f, hand + below, 3.9f, 0, 3.2f, 2.2f, cast, 0.52f},
             ContactShadow{wrist + below + Vec2{0, 0.4f}, 3.7f, hand + below + Vec2{0.6f, 0.5f}, 4.1f, 0, 2.6f, 1.8f,
                           cast, 0.4f},
             ContactShadow{shoulder, 4.8f, elbow, 4, 0.25f, 2, 1.5f, rim, 0.34f},
             ContactShadow{elbow, 4, hand, 3.6f, 0, 2, 1.5f, rim, 0.34f},
         }) {
        fill_contact_shadow(frame, shadow);
    }
}

// To which side the elbow points.
Vec2 elbow_side(const YetiLimb& arm) {
    // How far the elbow is off the middle between shoulder and hand. For (0, 0), (4, 3), (8, 0)
    // that is (0, 3), so the elbow points straight down.
    const Vec2 bend = arm.middle - (arm.root + arm.end) * 0.5f;
    if (length_of(bend) > 0.5f) return unit(bend);
    // An almost straight arm has no clear bend, so a side square to it is used: for an arm hanging
    // down, (0, 1), that is (-1, 0), behind him.
    const Vec2 way = unit(arm.end - arm.root, 1);
    return {-way.y, way.x};
}

void draw_fist(const PartFrame& frame, const YetiLimb& arm, ShadeColors fur, ShadeColors palm, YetiHand state) {
    constexpr float reaching = 0.92f;
    const Vec2 forearm = arm.end - arm.middle;
    const float reach = clamp_to(state.reach, 0, 1);
    float angle = std::atan2(forearm.y, forearm.x);
    // remainder picks the shorter way round. From -3 the plain difference is 3.92, which becomes
    // -2.36, so a partial reach does not swing the fist through the long way.
    if (reach > 0.01f) angle += std::remainder(reaching - angle, two_pi) * reach;
    const Vec2 fist = arm.end + Vec2{1, 1.4f} * reach;
    // Painted before the fur so that only the edge of the palm can show from under the fist.
    if (reach > 0.25f) frame.ellipse(fist + Vec2{0.4f, 1.3f}, 2.8f, 1.6f, palm, 0.96f, angle);
    frame.ellipse(fist, 4, 3.1f, fur, 0.99f, angle);
    if (!state.grips) return;
    // The closed palm and its shine are pushed along the direction of the fist, so they stay at
    // its front at any angle.
    const Vec2 way{std::cos(angle), std::sin(angle)};
    const Vec2 grip = fist + Vec2{0.6f, 0} + way * 1.3f;
    frame.ellipse(grip, 2.5f, 2.1f, palm, 0.99f, angle);
    frame.soft_disc(grip + way * 1.2f, 0.9f, palm.light, 0.94f);
}

// The sole stands on the ground or hangs from the foot.
struct Sole {
    Vec2 place;
    float middle;  // of the sole, ahead of that place
    bool planted;
};

// A foot within 1.5 units of the ground counts as standing, except when he is on his back. `tilt`
// is expected with the facing already applied.
Sole place_sole(const YetiFigure& figure, Vec2 foot, float tilt) {
    const bool planted = std::fabs(foot.y) < 1.5f && !figure.on_back();
    if (!planted) return {{foot.x, foot.y - 1.5f}, 2.4f, false};
    // The pivot moves to the toes and the middle of the sole lies 3.4 units behind it, so a tilt
    // lifts the heel while the toes stay down. Untilted, that middle is 1.4 units ahead of the
    // foot joint, close to the 1.6 of a flat foot, so the switch makes little jump.
    if (tilt > 0.12f) return {{foot.x + 4.8f, -1.2f}, -3.4f, true};  // on its toes
    return {{foot.x - 0.8f, -1.45f}, 2.4f, true};
}

void draw_toes(const PartFrame& foot, ShadeColors fur, ShadeColors claw, float shade) {
    struct Toe {
        Vec2 place;
        float radius;
        bool back;
    };
    // The back toe is listed first so that the two front ones overlap it.
    constexpr Toe toes[] = {{{4.1f, -1.2f}, 1.3f, true}, {{5.4f, -0.6f}, 1.48f, false}, {{3.8f, -0.25f}, 1.44f, false}};
    for (const auto& [place, radius, back] : toes) {
        // Claw and shade go under the toe. They are offset from it, so just their edges show
        // beside the fur.
        foot.soft_disc(place + Vec2{0.35f, 0.62f}, 0.86f * radius, claw.shade, 0.96f);
        foot.soft_disc(place + Vec2{-0.55f, -0.1f}, 0.9f * radius, scaled({0.46f, 0.61f, 0.8f}, shade), 0.35f);
        foot.ellipse(place, radius, 0.84f * radius, back ? between(fur, 0.45f, 1) : between(fur, 0, 0.85f));
    }
}

void draw_leg_from_side(const YetiFigure& figure, const YetiLimb& leg, float tilt, bool in_front) {
    const PartFrame& frame = figure.frame;
    const ShadeColors fur = in_front ? leg_colours.front : leg_colours.back;
    const ShadeColors claw = dimmed(pad, shade_of(in_front));
    const Sole sole = place_sole(figure, leg.end, tilt);
    // The shin ends above the sole and not at the foot joint, so it stays attached when the foot
    // tilts. For a flat foot that is 0.1 ahead of the joint and 3.45 above the ground. On his back
    // the joint itself is used.
    const Vec2 ankle = figure.on_back() ? leg.end : sole.place + turned({sole.middle - 1.5f, -2}, tilt);
    if (in_front) {
        fill_contact_shadow(frame, {leg.root, 6.2f, leg.middle, 5.2f, 0, 3, 2, {0.4f, 0.56f, 0.78f}, 0.46f});
    }
    frame.capsule(leg.root, 5.8f, leg.middle, 4.9f, fur);
    frame.capsule(leg.middle, 4.9f, ankle, 4.4f, fur);
    frame.ellipse(ankle + Vec2{0, -0.6f}, 4.6f, 2.2f, fur, 0.96f, 0.5f * tilt);

    // Centred on the middle of the sole; the pads, fur and toes below are given in this turned
    // frame.
    const PartFrame foot = frame.turned_at(sole.place + turned({sole.middle, 0}, tilt), tilt);
    foot.capsule({-4, 0.05f}, 1.45f, {5, 0.05f}, 1.4f, claw);
    foot.ellipse(foot.beside({0, 0}, {0, -0.35f}), 6.1f, 1.75f, claw);
    foot.ellipse({-0.6f, -1.6f}, 4.9f, 2.4f, fur);
    draw_toes(foot, fur, claw, shade_of(in_front));
    // A foot that stands nearly flat hides its underside. The light spots appear once it leaves
    // the ground or tilts by more than 0.35.
    if (sole.planted && std::fabs(tilt) <= 0.35f) return;
    for (const Vec2 place : {Vec2{4.7f, 0.15f}, {3.95f, -0.1f}, {3.2f, -0.35f}}) {
        foot.soft_disc(place, 0.95f, claw.light, 0.96f);
    }
}

// With the sole to the viewer.
void draw_leg_from_front(const PartFrame& frame, const YetiLimb& leg) {
    const ShadeColors fur = leg_colours.front;
    // The foot turns outwards on the side to which the leg spreads; a leg with no spread counts as
    // the right one, with 1.
    const float side = leg.end.x < leg.root.x ? -1.0f : 1.0f;
    const float turn = 0.24f * side;
    fill_contact_shadow(frame, {leg.root, 6.2f, leg.middle, 5.2f, 0, 2.6f, 1.8f, {0.42f, 0.58f, 0.8f}, 0.42f});
    frame.capsule(leg.root, 5.8f, leg.middle, 4.9f, fur);
    frame.capsule(leg.middle, 4.9f, leg.end, 4.4f, fur);
    frame.ellipse(leg.end + Vec2{0, 0.5f}, 4.4f, 5, fur, 0.99f, turn);

    const Vec2 sole = leg.end + Vec2{0.3f * side, 0};
    frame.ellipse(sole + Vec2{0, -0.4f}, 2.8f, 3.6f, pad, 0.99f, turn);
    frame.ellipse(sole + Vec2{0, 1}, 1.8f, 1.5f, {mix(pad.light, Rgb{0.44f, 0.54f, 0.68f}, 0.35f), pad.shade}, 0.95f,
                  turn);
    // Each toe is fur with a slightly smaller pad on top, which leaves a rim of 0.35 units.
    for (const Vec2 toe : {Vec2{-1.55f, -3.65f}, {0, -4.2f}, {1.55f, -3.65f}}) {
        frame.soft_disc(sole + toe, 1.4f, fur.light, 0.98f);
        frame.soft_disc(sole + toe + Vec2{0, -0.1f}, 1.05f, pad.light, 0.98f);
    }
}

}  // namespace

void draw_yeti_arm(const PartFrame& frame, const YetiLimb& arm, bool in_front, YetiHand hand) {
    const ShadeColors fur = in_front ? arm_colours.front : arm_colours.back;
    // The forearm stops at 82 percent of the way, and the fist, drawn last, covers the joint.
    const Vec2 wrist = mix(arm.middle, arm.end, 0.82f);
    if (in_front) cast_arm_shadow(frame, arm, wrist);
    const Vec2 out = elbow_side(arm);
    // A tuft from the elbow towards its outer side. The arm is painted over its root, so it has to
    // come first.
    frame.capsule(arm.middle + out * 1.4f, 2.9f, arm.middle + out * 3 + Vec2{0, 0.9f}, 2, fur, 0.96f);
    // An arm in front is shaded across its width to stand out from the fur behind it; one behind
    // the trunk uses the plain capsule.
    if (in_front) {
        fill_lit_capsule(frame, arm.root, 4.7f, arm.middle, 3.9f, fur);
        fill_lit_capsule(frame, arm.middle, 3.9f, wrist, 3.3f, fur);
    } else {
        frame.capsule(arm.root, 4.7f, arm.middle, 3.9f, fur);
        frame.capsule(arm.middle, 3.9f, wrist, 3.3f, fur);
    }
    draw_fist(frame, arm, fur, dimmed(pad, shade_of(in_front)), hand);
}

void draw_yeti_leg(const YetiFigure& figure, YetiJoint hip, float foot_tilt, bool in_front) {
    if (figure.from_front()) {
        draw_leg_from_front(figure.frame, figure.limb(hip));
    } else {
        // The tilt gets its sign for the facing here, so callers pass the angle as the pose has
        // it.
        draw_leg_from_side(figure, figure.limb(hip), figure.turn(foot_tilt), in_front);
    }
}
