/*
 * Paints the yeti back to front from a posed figure: paint_yeti draws what lies behind the trunk,
 * then the trunk, the front legs, the neck, the head, the scarf and arms, and the things he
 * carries. Each part simply covers what is there, so the order of calls alone decides what is in
 * front. The stance picks the shape of the trunk and who draws the limbs. Contact shadows darken
 * only pixels that are already painted, so the fur that receives one must be drawn before it.
 * Positions are figure units with y growing downwards and 0 at the ground.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "renderer/companions/colours.h"
#include "renderer/fox_and_visitors/yeti_parts.h"

#include <cmath>

namespace {

constexpr ShadeColors belly_white{{1, 1, 1}, {0.87f, 0.93f, 0.99f}};
constexpr ShadeColors shoulder_fur{{0.97f, 0.99f, 1}, {0.801f, 0.886f, 0.9675f}};
constexpr ShadeColors snow{{1, 1, 1}, {0.74f, 0.86f, 0.98f}};

// A tuft of fur that sticks out.
void draw_tuft(const PartFrame& frame, Vec2 from, float from_radius, Vec2 out, float to_radius, ShadeColors colours,
               float alpha) {
    frame.capsule(from, from_radius, from + out, to_radius, colours, alpha);
}

// A capsule and the belly ellipse make the bulk, the tufts break its outline, and the white patch
// comes last so that it lies over the fur. body_scale changes the belly and what is derived from
// its radii; hips, chest and tuft sizes stay fixed.
void draw_standing_trunk(const YetiFigure& figure) {
    struct Build {
        float hips;
        float chest;
        float belly_rx;
        float belly_ry;
    };
    const Build build =
        figure.pose.stance == YetiStance::Wide ? Build{14.8f, 13.4f, 16.4f, 13} : Build{12.6f, 12.8f, 15, 11.6f};
    const PartFrame& frame = figure.frame;
    const Vec2 pelvis = figure.at(Pelvis);
    const Vec2 belly = figure.at(Belly);
    const Vec2 chest = figure.at(Chest);
    const float rx = build.belly_rx * figure.pose.body_scale;
    const float ry = build.belly_ry * figure.pose.body_scale;
    // Mirrored with the facing, like the other angles of the pose. The fur takes 0.65 of it and
    // the white patch 0.7: a lean of 0.2 tilts them by 0.13 and 0.14.
    const float lean = figure.turn(figure.pose.body_lean);

    frame.capsule(pelvis, build.hips, chest, build.chest, yeti_fur);
    frame.ellipse(belly, rx, ry, yeti_fur, 0.99f, 0.65f * lean);
    draw_tuft(frame, chest + Vec2{-10.6f, 0.6f}, 3.2f, {-1.8f, 1.4f}, 2.2f, shoulder_fur, 0.96f);
    draw_tuft(frame, chest + Vec2{10, 1}, 2.9f, {1.6f, 1.3f}, 2, shoulder_fur, 0.94f);
    // `down` slides the root from the belly towards the pelvis, `side` picks the flank. The root
    // follows the scaled belly: with rx 15 it sits 0.82 * 15 = 12.3 units from the middle, still
    // inside the fur, so the tuft grows out of it.
    const auto belly_tuft = [&](float down, float side, Vec2 out) {
        draw_tuft(frame, mix(belly, pelvis, down) + Vec2{side * 0.82f * rx, 0.8f}, 3, out, 2.1f, yeti_fur, 0.95f);
    };
    belly_tuft(0.18f, -1, {-1.9f, 1.5f});
    belly_tuft(0.5f, -1, {-2, 1.3f});
    belly_tuft(0.35f, 1, {1.7f, 1.4f});
    // Shifted 3.4 units ahead, so that the white shows on the side he faces and a wider strip of
    // fur stays behind it.
    const Vec2 patch{mix(belly, chest, 0.25f).x + 3.4f, mix(belly, chest, 0.22f).y + 0.8f};
    frame.ellipse(patch, 0.7f * rx, 0.86f * ry, belly_white, 0.95f, 0.7f * lean);
}

void draw_trunk_from_front(const YetiFigure& figure) {
    const PartFrame& frame = figure.frame;
    const Vec2 belly = figure.at(Belly);
    const Vec2 chest = figure.at(Chest);
    const float size = figure.pose.body_scale;
    frame.capsule(figure.at(Pelvis), 13.8f, chest, 13, yeti_fur);
    frame.ellipse(belly, 15.2f * size, 12.2f * size, yeti_fur);
    // Both the root and the direction of a tuft are multiplied by `side`, which keeps the flanks
    // symmetric; flipping just one would turn a tuft inwards.
    for (const float side : {-1.0f, 1.0f}) {
        draw_tuft(frame, chest + Vec2{11.2f * side, -1.2f}, 3.1f, {1.8f * side, 1.7f}, 2.2f, yeti_fur, 0.96f);
        draw_tuft(frame, belly + Vec2{12.8f * side, 1}, 3.1f, {1.7f * side, 1.4f}, 2.2f, yeti_fur, 0.96f);
    }
    frame.ellipse(belly + Vec2{0, -0.5f}, 11.2f * size, 9.2f * size, belly_white, 0.96f);
}

// Reached on his back while stance_weight is at most 0.35. The white is raised further than the
// fur: at scale 1 its top is at -5.2 - 7.4 = -12.6 from the belly joint and that of the fur at
// -13, so a thin rim of fur remains above it.
void draw_trunk_on_back(const YetiFigure& figure) {
    const PartFrame& frame = figure.frame;
    const Vec2 belly = figure.at(Belly);
    const float size = figure.pose.body_scale;
    frame.capsule(figure.at(Pelvis), 14.2f, figure.at(Chest), 12.8f, yeti_fur);
    frame.ellipse(belly + Vec2{0, -2}, 14.2f * size, 11 * size, yeti_fur);
    frame.ellipse(belly + Vec2{0, -5.2f}, 10.8f * size, 7.4f * size, belly_white, 0.96f);
}

// Flat on the ground: a haunch, one foot and both arms lie beside the body.
void draw_lying_body(const YetiFigure& figure) {
    constexpr ShadeColors haunch_fur{{0.8972f, 0.9452f, 0.986f}, yeti_fur.shade};
    constexpr ShadeColors foot_fur{{0.9284f, 0.9644f, 0.992f}, {0.61f, 0.76f, 0.92f}};
    constexpr ShadeColors foot_shadow{{0.48f, 0.64f, 0.84f}, {0.38f, 0.54f, 0.75f}};
    constexpr ShadeColors far_arm{{0.6208f, 0.7128f, 0.84f}, {0.4544f, 0.5976f, 0.798f}};
    constexpr ShadeColors near_arm{yeti_fur.light, {0.61f, 0.76f, 0.92f}};
    const PartFrame& frame = figure.frame;
    const Vec2 pelvis = figure.at(Pelvis);
    const Vec2 chest = figure.at(Chest);
    const Vec2 middle = mix(pelvis, chest, 0.5f);
    // Signed, so that the tufts run from pelvis to chest whichever way he lies; the radii need its
    // absolute value. Joints 20 units apart give a half width of 14.5 + 10 = 24.5, which reaches
    // 14.5 past either joint.
    const float length = chest.x - pelvis.x;

    frame.ellipse(middle, 14.5f + std::fabs(length) / 2, 13, yeti_fur);
    for (const auto& [way, drop] : {std::pair{0.22f, 1.0f}, {0.5f, 1.2f}, {0.78f, 0.9f}}) {
        draw_tuft(frame, {pelvis.x + way * length, middle.y - 11.4f}, 3.2f, {-2.4f, -drop}, 2.3f, yeti_fur, 0.96f);
    }
    frame.ellipse(middle + Vec2{2, 4.5f}, 0.65f * (14.5f + std::fabs(length) / 2), 6.2f, belly_white, 0.9f);

    // Heights from here on count from the ground and not from the joints, so haunch, foot and arms
    // rest on it in any lying pose. The foot, for one, ends at -1.9 + 2.1 = 0.2.
    const Vec2 haunch{pelvis.x + 2.5f, -6};
    frame.ellipse(haunch, 10.5f, 6.5f, haunch_fur);
    fill_contact_shadow(frame, {haunch, 8.8f, {pelvis.x + 4, -4.5f}, 7, 0, 2.6f, 1.8f, contact_blue, 0.36f});
    frame.ellipse({pelvis.x + 7.6f, -2.3f}, 5.2f, 2.4f, foot_shadow, 0.28f);
    frame.ellipse({pelvis.x + 7.8f, -1.9f}, 4.9f, 2.1f, foot_fur);

    // `hand` is just the x of the hand; its height is fixed, as is that of the shoulder.
    const auto arm = [&](float hand, ShadeColors fur) {
        frame.capsule({chest.x, -5.8f}, 4.4f, {hand, -3.6f}, 3.6f, fur);
        frame.ellipse({hand + 1.4f, -3.2f}, 3.2f, 2.3f, fur);
    };
    const float near_hand = figure.at(TrailHand).x;
    // The far arm comes first, then the shadow that falls on it and on the body, then the near
    // arm, which hides the inner part of that shadow.
    arm(figure.at(LeadHand).x, far_arm);
    fill_contact_shadow(
        frame, {{chest.x, -5.4f}, 4.5f, {near_hand, -3.2f}, 3.8f, 0.2f, 2.4f, 1.6f, {0.36f, 0.52f, 0.74f}, 0.42f});
    arm(near_hand, near_arm);
}

void draw_trunk(const YetiFigure& figure) {
    if (figure.lies()) return draw_lying_body(figure);
    // from_front() implies on_back(), so it must be tested first; the other way round the front
    // view would not be reached.
    if (figure.from_front()) return draw_trunk_from_front(figure);
    if (figure.on_back()) return draw_trunk_on_back(figure);
    draw_standing_trunk(figure);
}

// Joins the chest to the head and darkens the fur under the chin. It has to run before
// draw_yeti_head, which covers the upper part of both.
void draw_neck(const YetiFigure& figure) {
    const PartFrame& frame = figure.frame;
    const Vec2 neck = figure.at(Neck);
    if (!figure.on_back()) {
        frame.capsule(figure.at(Chest) + Vec2{0, -2}, 11.5f, figure.at(Head) + Vec2{0, 5}, 11.2f, yeti_fur);
    }
    if (figure.from_front()) {
        fill_contact_shadow(
            frame, {neck + Vec2{-7.5f, 2.5f}, 5.5f, neck + Vec2{7.5f, 2.5f}, 5.5f, 0, 3, 2, contact_blue, 0.4f});
        return;
    }
    // Gives 0.88 units below the neck joint when he lies and 2.98 otherwise.
    const float below = 0.35f * (figure.lies() ? 2.5f : 8.5f);
    fill_contact_shadow(
        frame, {neck + Vec2{-5, below}, 6.2f, neck + Vec2{6.5f, below}, 6.2f, 0, 3.2f, 2.2f, contact_blue, 0.44f});
}

void draw_scarf_and_arms(const YetiFigure& figure) {
    // draw_lying_body has already painted both arms, so the scarf is all that is left to do.
    if (figure.lies()) return draw_lying_scarf(figure);
    const PartFrame& frame = figure.frame;
    const YetiPose& pose = figure.pose;
    const Vec2 neck = figure.at(Neck);
    if (figure.from_front()) {
        draw_yeti_scarf_knot({frame.target, frame.at(neck), frame.scale, 1});
        // The frame faces the other way and the joints are mirrored too. The two flips cancel out
        // for the joints, while offsets and lighting that follow the facing change sides.
        const PartFrame other_side(frame.target, frame.origin, frame.scale, -frame.facing);
        draw_yeti_arm(other_side, figure.limb(LeadShoulder).mirrored(), true, {pose.lead_hand_grips, 0});
    } else {
        draw_yeti_scarf_knot(frame.turned_at(neck, figure.on_back() ? 1.45f : 0.45f * figure.turn(pose.body_lean)));
    }
    draw_yeti_arm(frame, figure.limb(TrailShoulder), true, {pose.trail_hand_grips, pose.hand_reach});
}

// What he carries.

void draw_juggled_snowballs(const YetiFigure& figure) {
    const PartFrame& frame = figure.frame;
    const float top = figure.at(Head).y - 16;
    // They come and go halfway between two poses.
    const float grown = std::fabs(2 * smoothstep(figure.yeti.pose_blend) - 1);
    for (int i = 0; i < 3; ++i) {
        // The balls are a third of a turn apart. The absolute sine folds the lower half of the
        // circle upwards, so they swing to and fro on an arc: angle 0 is 19 units ahead at the
        // height `top`, a quarter turn is 19 units above it.
        const float angle = 0.85f * figure.yeti.phase + static_cast<float>(i) * two_pi / 3;
        const Vec2 place{19 * std::cos(angle), top - 19 * std::fabs(std::sin(angle))};
        frame.ellipse(place, 4.6f * grown, 4.4f * grown, snow, 0.98f);
    }
}

void draw_fish(const PartFrame& frame, Vec2 hand) {
    const Vec2 fish = hand + Vec2{5.5f, -4};
    frame.ellipse(fish, 7.2f, 3.5f, {{0.74f, 0.88f, 0.98f}, {0.34f, 0.56f, 0.78f}}, 0.98f, -0.3f);
    // The front corner of the tail is 5.8 units behind the middle, inside the body's half length
    // of 7.2, so no gap opens between them.
    frame.triangle(fish + Vec2{-5.8f, 0}, fish + Vec2{-10.6f, -3.6f}, fish + Vec2{-10.6f, 3.6f}, {0.42f, 0.62f, 0.84f},
                   0.96f);
    frame.disc(fish + Vec2{3.8f, -0.8f}, 1, {0.08f, 0.1f, 0.14f}, 0.98f);
}

void draw_carrot(const PartFrame& frame, Vec2 hand) {
    const Vec2 top = hand + Vec2{2.5f, -4};
    frame.triangle(top + Vec2{0, -2.6f}, top + Vec2{0, 2.6f}, top + Vec2{13.5f, -1.8f}, {0.98f, 0.48f, 0.1f}, 0.99f);
    frame.line(top, top + Vec2{-5.2f, -4}, 2, {0.24f, 0.72f, 0.28f}, 0.96f);
}

void draw_held_things(const YetiFigure& figure) {
    const PartFrame& frame = figure.frame;
    const Vec2 hand = figure.at(TrailHand);
    // This does not return: juggling and a thing in the hand can be drawn together.
    if (figure.pose.juggling) draw_juggled_snowballs(figure);
    // A carried fish or carrot wins over the snowball of the pose, as they would all sit at the
    // same hand.
    if (figure.yeti.carry == YetiCarry::Fish) return draw_fish(frame, hand);
    if (figure.yeti.carry == YetiCarry::Carrot) return draw_carrot(frame, hand);
    if (!figure.pose.holds_snowball) return;
    frame.ellipse(hand + Vec2{1.5f, -3.5f}, 5.2f, 5, snow);
    frame.soft_disc(hand + Vec2{0, -5}, 1.8f, {1, 1, 1}, 0.92f);
}

}  // namespace

void paint_yeti(const YetiFigure& figure) {
    const PartFrame& frame = figure.frame;
    const YetiPose& pose = figure.pose;
    // Seen from the side, the lead limbs belong behind the trunk. From the front they are drawn
    // later, over it: the leg below, the arm in draw_scarf_and_arms.
    if (!figure.lies() && !figure.from_front()) {
        draw_yeti_leg(figure, LeadHip, pose.lead_foot_tilt, false);
        draw_yeti_arm(frame, figure.limb(LeadShoulder), false, {pose.lead_hand_grips, pose.hand_reach});
    }
    // Before the trunk, so that the body covers the part of the scarf that runs behind it.
    if (!figure.lies() && !figure.on_back()) draw_streaming_scarf(figure);
    draw_trunk(figure);
    frame.glow(mix(figure.at(Pelvis), figure.at(Chest), 0.62f) + Vec2{-2, -4}, 10.5f, {1, 1, 1}, 0.09f, 0.25f);
    if (figure.from_front()) draw_yeti_leg(figure, LeadHip, pose.lead_foot_tilt, true);
    if (!figure.lies()) draw_yeti_leg(figure, TrailHip, pose.trail_foot_tilt, true);
    draw_neck(figure);
    draw_yeti_head(figure);
    draw_scarf_and_arms(figure);
    // Last, because these lie over the hand that draw_scarf_and_arms has just painted.
    draw_held_things(figure);
}
