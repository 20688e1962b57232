/*
 * Paints the seal from its blended pose, back to front, out of capsules, ellipses and glows. The
 * entry point at the end brings the pose to unit px, derives the body's axes from the tail and
 * chest points, and gathers everything in one read-only figure that the drawing functions share.
 * Then it draws either the whole animal or just a wagging tail. Shapes drawn through the brush
 * stay in unit px, while painters that take the pixel buffer directly need each place and size
 * multiplied by the scale first.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "renderer/companions/birds.h"
#include "renderer/companions/brush.h"
#include "renderer/companions/colours.h"
#include "renderer/companions/painters.h"
#include "world/poses/pet_pose.h"
#include "world/poses/seal_pose.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr ShadeColors fur{{1.0f, 0.99f, 0.97f}, {0.78f, 0.85f, 0.93f}};
constexpr ShadeColors belly{{1.0f, 1.0f, 0.99f}, {0.89f, 0.92f, 0.97f}};
// The flipper and tail on the far side have exactly 0.75 of the near side's colours, for example
// 0.96 * 0.75 = 0.72. The values are written out, so a change to a near pair has to be carried
// over by hand.
constexpr ShadeColors far_flipper{{0.72f, 0.7275f, 0.7425f}, {0.48f, 0.555f, 0.645f}};
constexpr ShadeColors near_flipper{{0.96f, 0.97f, 0.99f}, {0.64f, 0.74f, 0.86f}};
constexpr ShadeColors back_tail{{0.7125f, 0.72f, 0.7425f}, {0.4725f, 0.5475f, 0.6375f}};
constexpr ShadeColors front_tail{{0.95f, 0.96f, 0.99f}, {0.63f, 0.73f, 0.85f}};
constexpr ShadeColors nose{{0.14f, 0.13f, 0.17f}, {0.04f, 0.04f, 0.06f}};
constexpr EyeStyle eyes{true,
                        {0.15f, 0.11f, 0.16f},
                        2.48f,
                        2.72f,
                        {0.06f, 0.06f, 0.09f},
                        1.52f,
                        {0.97f, 0.97f, 0.98f},
                        {0.08f, 0.08f, 0.12f}};

// Holds references to the pet, pose and overlay, so it must not outlive the paint call that fills
// it. Points and lengths are unit px, angles are radians, and y grows downward.
struct SealFigure {
    UnitBrush brush;
    const Pet& pet;
    const SealPose& pose;
    const PoseOverlay& overlay;
    float feet_y = 0;
    float radius = 9.2f;  // of the body
    Vec2 along{};         // from tail to chest
    float length = 0;
    float angle = 0;
    Vec2 down{};  // across it, to the belly of one that lies on it
    float head_tilt = 0;

    bool on_back() const { return pose.belly_up > 0.5f; }
    // The head turns by less than half of the summed tilt: a `head_tilt` of 0.4 gives 0.18.
    float head_angle() const { return 0.45f * head_tilt; }

    // `ahead` toward the snout.
    Vec2 on_head(float ahead, float lower) const {
        // Mirroring comes before turning, so one set of face offsets serves both directions. With
        // an upright head facing left, (7.8, 2.3) lands 7.8 left of the head's centre and 2.3
        // below it.
        return pose.head + turned({ahead * pose.facing, lower}, head_angle());
    }
};

// A flipper without its sheen and digits.
void draw_plain_flipper(const UnitBrush& brush, Vec2 root, Vec2 tip, ShadeColors colours, float size) {
    const Vec2 way = tip - root;
    // The arm ends at 0.56 of the way and the paddle is centred on the tip, so the drawn flipper
    // reaches 3.6 * size beyond `tip`. At size 1 the two overlap up to a length of about 13.8; a
    // longer flipper would show a gap.
    brush.capsule(root, 2.9f * size, root + way * 0.56f, 2.5f * size, colours);
    brush.ellipse(tip, 3.6f * size, 2.25f * size, std::atan2(way.y, way.x), colours);
}

void draw_flipper(const UnitBrush& brush, Vec2 root, Vec2 tip, ShadeColors colours, float size) {
    draw_seal_flipper(brush.target, root * brush.scale, tip * brush.scale, colours, size * brush.scale);
}

// `above` the ground it ends at the latest.
Vec2 flipper_tip(const SealFigure& seal, Vec2 root, float angle, float length, float above) {
    const Vec2 tip = root + turned({length, 0}, angle);
    // Only y is limited, so a flipper that would enter the ground is laid flat along it instead of
    // being shifted sideways.
    return {tip.x, std::min(tip.y, seal.feet_y - above)};
}

// Hidden in a mound, only the tail wags.
void draw_tail_alone(const SealFigure& seal) {
    const float f = seal.pet.facing;
    const Vec2 root{seal.pet.x - 9.0f * f, seal.feet_y - 11.5f};
    // The wag is added to one flipper's angle and taken from the other's, so they open and close
    // like scissors. The angle between them swings around 0.9, from 0.2 to 1.6.
    const float wag = 0.35f * std::sin(11.0f * seal.pet.anim_clock);
    const float angle = pi - 0.55f * f;
    draw_plain_flipper(seal.brush, root, flipper_tip(seal, root, angle - 0.45f * f + wag, 8.2f, 1.2f), back_tail,
                       0.95f);
    draw_flipper(seal.brush, root, flipper_tip(seal, root, angle + 0.45f * f - wag, 8.4f, 1), front_tail, 1);
}

void draw_tail(const SealFigure& seal) {
    const SealPose& pose = seal.pose;
    const Vec2 behind = pose.tail - pose.body;
    // The direction from body to tail carries on past the tail point, so the flippers follow
    // however the body lies; the pose's own tail angle is mirrored with the facing.
    const float angle = std::atan2(behind.y, behind.x) + pose.tail_angle * seal.pet.facing;
    const Vec2 joint = flipper_tip(seal, pose.tail, angle, 5.2f, 1.5f);
    const float spread = pose.tail_spread * seal.pet.facing;
    draw_plain_flipper(seal.brush, joint, flipper_tip(seal, joint, angle - spread + 0.5f * pose.tail_open, 7.6f, 1.2f),
                       back_tail, 0.92f);
    // The stem covers the root of the back flipper and is itself covered by the front one. It
    // starts at 0.78 of the body's radius at the tail, so the body, drawn later, hides where it
    // begins.
    seal.brush.capsule(pose.tail, 0.78f * 6.2f * pose.thickness, joint, 3.3f, fur);
    draw_flipper(seal.brush, joint, flipper_tip(seal, joint, angle + spread - 0.5f * pose.tail_open, 7.8f, 1),
                 front_tail, 0.95f);
}

void draw_body(const SealFigure& seal) {
    const SealPose& pose = seal.pose;
    const UnitBrush& brush = seal.brush;
    const float radius = seal.radius;
    const ShadeColors colours = seal.on_back() ? upside_down(fur) : fur;
    // On its back the seal shows its belly on the upper side, so the pale patch moves against
    // `down` and the fur's shading is turned over with it. Both switch at once when `belly_up`
    // passes 0.5.
    const Vec2 to_belly = seal.on_back() ? seal.down * -1.0f : seal.down;
    brush.capsule(pose.tail, 6.2f * pose.thickness, pose.body, radius, colours);
    brush.capsule(pose.body, radius, pose.chest, 9.0f * pose.thickness, colours);
    brush.ellipse(pose.body, 1.18f * radius * pose.length, 0.98f * radius, seal.angle, colours);
    brush.ellipse(mix(pose.body, pose.chest, 0.35f) + to_belly * (0.32f * radius), 0.55f * seal.length + 4.0f,
                  0.54f * radius, seal.angle, belly, 0.92f);
    // The sheen goes against `down` in either position, because light falls on whichever side is
    // uppermost.
    brush.ellipse(pose.body - seal.down * (0.38f * radius), 0.5f * seal.length, 0.34f * radius, seal.angle,
                  {{1, 1, 1}, fur.light}, 0.34f);
    brush.glow(pose.body - seal.down * (0.25f * radius), 0.65f * radius, {1, 1, 1}, 0.1f, 0.25f);
}

float blush(Mood face) {
    switch (face) {
        case Mood::Content:
        case Mood::Cheeky:
        case Mood::Chewing:
            return 0.3116f;
        case Mood::Laughing:
            return 0.3608f;
        case Mood::InLove:
            return 0.4428f;
        case Mood::Startled:
        case Mood::Grumpy:
            return 0.246f;
        default:
            return 0.1968f;
    }
}

void draw_closed_mouth(const SealFigure& seal, Mood face) {
    const UnitBrush& brush = seal.brush;
    const float s = brush.scale;
    // The floor keeps the mouth visible on small sprites: at scale 0.5 the line would be 0.45 px
    // wide and is drawn with 0.82.
    const float width = std::max(0.9f * s, 0.82f);
    const bool firm = face == Mood::Neutral || face == Mood::Laughing || face == Mood::Grumpy;
    const float alpha = firm ? 0.88f : face == Mood::Curious ? 0.8f : 0.72f;
    // The opposite sign turns the curve over for a grumpy face, at about half the depth of the
    // others.
    const float bend = face == Mood::Grumpy ? 0.62f : -1.25f;
    draw_line(brush.target, seal.on_head(9.3f, 1.8f) * s, seal.on_head(9.1f, 3) * s, 0.9f * width, nose.light, alpha);
    draw_arc_stroke(brush.target, seal.on_head(7.3f, 3.1f) * s, 1.85f * s, bend * s, width, nose.light, alpha);
    draw_arc_stroke(brush.target, seal.on_head(10.1f, 2.9f) * s, s, 0.72f * bend * s, 0.9f * width, nose.light,
                    0.92f * alpha);
    if (face == Mood::Cheeky) {
        fill_shaded_ellipse(brush.target, seal.on_head(8.4f, 4.4f) * s, std::max(1.22f * s, 1.15f),
                            std::max(1.45f * s, 1.3f), 0.15f * seal.pose.facing,
                            {{1.0f, 0.5f, 0.6f}, {0.86f, 0.34f, 0.46f}}, 0.99f);
    }
}

void draw_mouth(const SealFigure& seal, Mood face) {
    const bool open = seal.overlay.kind == PoseOverlayKind::ReachUp || seal.pose.mouth_open || face == Mood::Laughing ||
                      face == Mood::Startled || face == Mood::Dizzy || face == Mood::Chewing || face == Mood::Yawning;
    if (!open) {
        draw_closed_mouth(seal, face);
        return;
    }
    const float s = seal.brush.scale;
    // The flag passes on only the pose's open mouth. For the other reasons to be here, the mouth
    // painter has the mood and the pet to go by. The tilt is 0 since both points already carry the
    // head's turn.
    draw_pet_mouth_area(seal.brush.target, seal.on_head(6.8f, 3.6f) * s, seal.on_head(9.8f, 3.3f) * s, seal.pose.facing,
                        2.2f * s, seal.pet, face, nose.light, seal.pose.mouth_open, 0, s);
}

void draw_whiskers(const SealFigure& seal) {
    struct Whisker {
        Vec2 from;
        Vec2 to;
    };
    constexpr Rgb grey{0.48f, 0.54f, 0.64f};
    constexpr std::array<Whisker, 3> near{
        {{{7.6f, 1.4f}, {2.9f, 0.5f}}, {{7.6f, 2.2f}, {2.6f, 2.4f}}, {{7.6f, 3}, {2.3f, 4.3f}}}};
    constexpr std::array<Whisker, 2> far{{{{10.1f, 1.65f}, {12.6f, 1.5f}}, {{10.1f, 2.35f}, {12.6f, 2.9f}}}};
    const auto draw = [&](const Whisker& hair, float width, float least, float alpha) {
        seal.brush.line(seal.on_head(hair.from.x, hair.from.y), seal.on_head(hair.to.x, hair.to.y), width, grey, alpha,
                        least);
    };
    // Near whiskers sweep back over the cheek from 7.6 ahead, far ones point forward from 10.1 to
    // 12.6 and are fainter.
    for (const Whisker& hair : near) draw(hair, 0.55f, 0.42f, 0.64f);
    for (const Whisker& hair : far) draw(hair, 0.5f, 0.38f, 0.48f);
}

void draw_face(const SealFigure& seal) {
    const UnitBrush& brush = seal.brush;
    const float f = seal.pose.facing;
    const float angle = seal.head_angle();
    const Mood face = shown_mood(seal.pet);
    brush.ellipse(seal.on_head(7.8f, 2.3f), 3.2f, 2.4f, angle, fur, 0.98f);
    brush.ellipse(seal.on_head(9.5f, 2.1f), 2, 1.8f, angle, fur, 0.95f);

    const Vec2 cheek = seal.on_head(2.2f, 3.2f);
    brush.glow(cheek, 3.88f, {1.0f, 0.56f, 0.64f}, blush(face), 0.22f);
    // Dividing by the scale cancels the brush's multiplication, so this small shift is the same
    // number of sprite px at any size: 0.045 px backward for an upright head.
    brush.glow(cheek + Vec2{0.3f * (angle - 0.15f * f) / brush.scale, 0}, 2.231f, {1.0f, 0.66f, 0.72f},
               0.55f * blush(face), 0.28f);
    draw_mouth(seal, face);

    // The nose moves a little further than the head carries it. Facing right with a tilt of 0.5,
    // it sinks by another 0.6 besides following the turn of 0.225.
    const Vec2 tip = seal.on_head(seal_muzzle.x, seal_muzzle.y) + Vec2{0, 1.2f * f * seal.head_tilt};
    brush.ellipse(tip, 1.72f, 1.22f, 0.3f * seal.head_tilt, nose);
    brush.disc(tip - Vec2{0.38f, 0.36f}, 0.55f, {1, 1, 1}, 0.84f, 0.5f);
    draw_whiskers(seal);

    const Vec2 eye = seal.on_head(3.8f, -0.3f);
    draw_expression_eye(brush.target, eye * brush.scale, eyes, seal.pet, face, seal.pose.wide_eyes, f, 0, brush.scale);
    // The brow slopes down toward the snout: its rear end is 3 above the eye, its front end 2.2.
    // These offsets mirror with the facing but do not turn with the head.
    if (face == Mood::Grumpy) {
        brush.line(eye - Vec2{1.8f * f, 3}, eye + Vec2{1.6f * f, -2.2f}, 0.62f, eyes.line_colour, 0.56f);
    }
}

void draw_snow_cap(const SealFigure& seal) {
    const float snow = seal.pet.snow_on_head;
    // Opacity starts from 0 at this same threshold, so the cap fades in without a jump. At 0.5 it
    // is 0.94 / 3, about 0.31, and at 1 the full 0.94. The negated test also turns away a NaN.
    if (!(snow > 0.25f)) return;
    seal.brush.ellipse(seal.on_head(-0.6f, -7.744f), 9.7f * (0.5f + 0.2f * snow), 1.7f + 1.6f * snow,
                       0.3f * seal.head_tilt, {{1, 1, 1}, {0.82f, 0.89f, 0.98f}},
                       0.94f * clamp_to((snow - 0.25f) / 0.75f, 0.0f, 1.0f));
}

void draw_head(const SealFigure& seal) {
    const SealPose& pose = seal.pose;
    const UnitBrush& brush = seal.brush;
    const float angle = seal.head_angle();
    // The neck is slightly thinner than the chest it starts from, and the head ellipse then covers
    // its upper end.
    brush.capsule(pose.chest, 0.88f * 9.0f * pose.thickness, pose.head + Vec2{0, 1.2f}, 7.6f, fur);
    brush.ellipse(pose.head, 9.7f, 8.8f, angle, fur);
    brush.ellipse(seal.on_head(1.8f, 2.5f), 7.76f, 5.104f, angle, belly, 0.96f);
    brush.glow(pose.head - Vec2{1.8f * pose.facing, 2.64f}, 4.074f, {1, 1, 1}, 0.1f, 0.2f);
    if (!hides_face(seal.overlay)) draw_face(seal);
    // Last, and outside the face test, so snow lies over the fur even when the back of the head is
    // seen.
    draw_snow_cap(seal);
}

void draw_seal(const SealFigure& seal) {
    const SealPose& pose = seal.pose;
    const UnitBrush& brush = seal.brush;
    // Head and fore flippers go together: once the head is half hidden, only tail and body are
    // left. The far flipper has to come before the body, which covers its root, and the near one
    // after the head.
    const bool has_head = pose.head_hidden < 0.5f;
    if (has_head) {
        draw_plain_flipper(brush, pose.chest + seal.along * 1.8f + seal.down * 3.0f, pose.far_flipper, far_flipper, 1);
    }
    draw_tail(seal);
    draw_body(seal);
    if (has_head) {
        draw_head(seal);
        draw_flipper(brush, pose.chest - seal.along * 0.4f + seal.down * 3.2f, pose.near_flipper, near_flipper, 1);
    }
    // Streaks last as long as the blended pose still shakes, but drops fly only while the action
    // itself is Shaking.
    if (pose.shake > 0.1f) {
        draw_side_spray(brush.target, (pose.body - Vec2{0, 2}) * brush.scale, 20.0f * brush.scale,
                        seal.feet_y * brush.scale, seal.pet.anim_clock, pose.shake,
                        seal.pet.action == PetAction::Shaking, brush.scale);
    }
}

// Its pose in this frame, in unit px.
SealPose unit_pose(const Pet& pet, Vec2 feet, float scale) {
    // The blend works in sprite px, so the feet go in scaled and the six points come back divided
    // by the scale, which must not be 0. A point added to the pose needs a place in this list too.
    SealPose pose = blend_seal_pose(pet, feet * scale, scale);
    for (Vec2* point : {&pose.tail, &pose.body, &pose.chest, &pose.head, &pose.far_flipper, &pose.near_flipper}) {
        *point = *point * (1.0f / scale);
    }
    return pose;
}

}  // namespace

void paint_harp_seal(const PixelBuffer& target, const Pet& pet, float ground_y, float scale) {
    const Vec2 feet{pet.x, pet.feet_y(ground_y)};
    const SealPose pose = unit_pose(pet, feet, scale);
    const Vec2 span = pose.chest - pose.tail;
    SealFigure seal{.brush = {target, scale}, .pet = pet, .pose = pose, .overlay = pet.active_overlay()};
    seal.feet_y = feet.y;
    seal.radius = 9.2f * pose.thickness;
    seal.along = unit(span);
    // The floor keeps the length above 0 when tail and chest coincide.
    seal.length = std::max(length_of(span), 0.001f);
    seal.angle = std::atan2(span.y, span.x);
    // A quarter turn of `along`, mirrored by the facing so that it points to the ground both ways:
    // (1, 0) facing right and (-1, 0) facing left both give (0, 1).
    seal.down = Vec2{-seal.along.y, seal.along.x} * pet.facing;
    seal.head_tilt = pose.tilt + pose.head_tilt;
    if (seal.overlay.kind == PoseOverlayKind::TailOnly) {
        draw_tail_alone(seal);
    } else {
        draw_seal(seal);
    }
}
