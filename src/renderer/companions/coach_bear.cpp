/*
 * Draws a bear in a jacket and cap that walks, stands, whistles with a flag, runs or cheers.
 * draw_coach_bear checks its input, lays the shadow on the target and paints the figure through a
 * sprite. There the motion and the moving values become a BearPose, a set of joints in unit px,
 * and the part painters turn those joints into shapes from the far side to the near one. Apart
 * from the pose, painters read the clock, phase and whistle strength directly, so a swing shared
 * by two parts has to use the same rate in both.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/face_parts.h"
#include "renderer/companions/colours.h"
#include "renderer/companions/companions.h"
#include "renderer/companions/figure_sprite.h"
#include "renderer/fox_and_visitors/part_frame.h"

#include <algorithm>
#include <array>
#include <cmath>

// Places are unit px from the ground under the bear, x ahead and y down.

namespace {

constexpr ShadeColors fur{{0.64f, 0.4f, 0.22f}, {0.39f, 0.22f, 0.11f}};
constexpr ShadeColors muzzle{{0.9f, 0.75f, 0.56f}, {0.72f, 0.54f, 0.36f}};
constexpr ShadeColors jacket{{0.84f, 0.24f, 0.22f}, {0.55f, 0.12f, 0.12f}};
constexpr ShadeColors trim{{0.96f, 0.96f, 0.98f}, {0.78f, 0.82f, 0.88f}};
constexpr ShadeColors cap{{0.16f, 0.56f, 0.36f}, {0.08f, 0.34f, 0.22f}};
constexpr ShadeColors metal{{0.9f, 0.94f, 0.98f}, {0.54f, 0.6f, 0.68f}};
constexpr ShadeColors trousers{{0.16f, 0.24f, 0.42f}, {0.08f, 0.13f, 0.25f}};
constexpr ShadeColors shoe{{0.2f, 0.23f, 0.3f}, {0.08f, 0.1f, 0.14f}};
constexpr Rgb white{1, 1, 1};
constexpr Rgb soft_shadow{0.06f, 0.08f, 0.14f};
// Factor for the colours of the far arm and leg, which sets them behind the near ones.
constexpr float far_side = 0.78f;

// The place is that of the sole: y is 0 on the ground and negative in the air. The shoe turns
// about it.
struct Foot {
    Vec2 place;
    float angle = 0;
};

// All three joints come from the pose. Legs differ: a pose gives only hip and foot, and
// draw_bear_leg works out the knee.
struct Arm {
    Vec2 shoulder;
    Vec2 elbow;
    Vec2 hand;
};

struct BearPose {
    Vec2 hip;
    Vec2 chest;
    Vec2 head;
    float tilt = 0;  // of the head
    // How far the cap rises off the head, in unit px.
    float cap_lift = 0;
    // Standing and waving the flag keep these default feet; the other motions replace them.
    Foot far_foot{{4.8f, 0}};
    Foot near_foot{{-4.4f, 0}};
    Arm far_arm;
    Arm near_arm;
    // Read only for walking, standing and running, the motions that carry the clipboard.
    float clipboard_tilt = 0;
};

// What drives a pose. Limbs mostly follow the phase, in radians; the flag and the nod over the
// clipboard follow the clock, so they go on when the phase rests.
struct Moves {
    float phase = 0;
    float whistle = 0;  // 0..1
    float clock = 0;
};

// One full wave for each half turn of the phase, thus one bob per step. As y grows downward, 1 is
// the lowest point, 0.15 into the step, and -1 the highest, at 0.65.
float up_and_down(float phase) {
    const float step = std::fmod(phase, pi) / pi;
    // fmod keeps the sign of the phase, so a negative remainder is moved up into 0..1.
    return std::sin(two_pi * (0.1f + (step < 0 ? step + 1 : step)));
}

// The first half turn is on the ground, the second in the air. At phase pi / 2 the foot is flat
// under the bear at x = 0; at 3 pi / 2 it passes the same x, raised by 5.2.
Foot walking_foot(float phase) {
    const float turn = std::fmod(phase, two_pi);
    const float way = (turn < 0 ? turn + two_pi : turn) / pi;
    if (way < 1) {
        // The foot lands at -0.22, lies flat from 0.18 to 0.78 of the contact and leaves at 0.26,
        // the angle from which the swing below carries on.
        const float angle = way < 0.18f   ? -0.22f * (1 - way / 0.18f)
                            : way > 0.78f ? 0.26f * (way - 0.78f) / 0.22f
                                          : 0.0f;
        return {{(1 - 2 * way) * 7.8f, 0}, angle};
    }
    const float u = way - 1;
    // Rounding can make the sine slightly negative near the end, and pow with a broken exponent
    // would then give NaN.
    const float lift = 5.2f * std::pow(std::max(std::sin(pi * u), 0.0f), 0.82f);
    return {{7.8f * (2 * smoothstep(u) - 1), -lift}, 0.26f - 0.46f * u};
}

// The far arm reaches ahead while the near foot is ahead, both at phase 0. The near arm swings
// less, as it holds the clipboard.
BearPose walking(const Moves& moves) {
    const float bob = 1.75f * up_and_down(moves.phase);
    const float sway = 0.45f * std::sin(moves.phase);
    const float swing = std::cos(moves.phase);
    BearPose pose;
    pose.chest = {0.7f + sway, -31.6f + 1.12f * bob};
    pose.hip = {-0.6f + 0.3f * sway, -16 + bob};
    // The head takes back part of the chest's bob, so it rides steadier than the body.
    pose.head = pose.chest + Vec2{1.2f, -12.2f - 0.22f * bob};
    pose.tilt = 0.04f * std::cos(2 * moves.phase) - 0.03f;
    // Only the upper half of the bob, where it is negative, lifts the cap.
    pose.cap_lift = std::max(0.0f, -0.22f * bob);
    pose.far_foot = walking_foot(moves.phase + pi);
    pose.near_foot = walking_foot(moves.phase);

    Arm& far = pose.far_arm;
    far.shoulder = pose.chest + Vec2{3.4f, 1.5f};
    // The hand rises toward either end of its swing, as on an arm turning about the shoulder.
    far.hand = far.shoulder + Vec2{7.2f * swing + 0.6f, 11.2f - 2.2f * std::fabs(swing)};
    far.elbow = mix(far.shoulder, far.hand, 0.48f) + Vec2{0.6f * swing - 1.5f, 0.9f};
    Arm& near = pose.near_arm;
    near.shoulder = pose.chest + Vec2{-2.4f, 1.8f};
    near.hand = near.shoulder + Vec2{4.4f - 2.4f * swing, 9.2f - 1.2f * std::max(0.0f, -swing)};
    near.elbow = mix(near.shoulder, near.hand, 0.46f) + Vec2{-1.8f, 1.5f};
    pose.clipboard_tilt = -0.18f - 0.08f * swing;
    return pose;
}

BearPose standing(const Moves& moves) {
    const float breath = 0.65f * std::sin(1.4f * moves.phase);
    const float nod = std::sin(6 * moves.clock);
    BearPose pose;
    pose.chest = {1.1f, -31.4f + breath};
    pose.hip = {-0.4f, -16 + 0.3f * breath};
    pose.head = pose.chest + Vec2{1.4f, -12.2f + 0.3f * breath};
    pose.tilt = 0.05f;

    Arm& far = pose.far_arm;
    far.shoulder = pose.chest + Vec2{3.8f, 1.8f};
    // Placed from the hip and not the shoulder, so the paw rests there while breathing moves the
    // chest.
    far.hand = pose.hip + Vec2{5.8f, -1};
    far.elbow = far.shoulder + Vec2{3.8f, 0.52f * (far.hand.y - far.shoulder.y)};
    Arm& near = pose.near_arm;
    near.shoulder = pose.chest + Vec2{-2.6f, 1.8f};
    // The hand, and with it the clipboard, moves with the nod that also tilts the board.
    near.hand = near.shoulder + Vec2{11.2f + nod, std::fabs(nod) - 1.5f};
    near.elbow = near.shoulder + Vec2{5, 4.4f};
    pose.clipboard_tilt = 0.08f * nod - 0.25f;
    return pose;
}

BearPose waving_the_flag(const Moves& moves) {
    const float breath = 0.5f * std::sin(1.2f * moves.phase);
    const float effort = 1.2f * moves.whistle;
    // draw_flag swings the pole with the same rate of 5.8. Changing one alone would let the arm
    // and the flag drift apart.
    const float swing = 0.42f * std::sin(5.8f * moves.clock);
    // A unit vector that points straight up at swing 0. Elbow and hand both follow it, at 10.5 and
    // 21.5 units, which keeps the raised arm almost straight.
    const Vec2 reach{std::sin(swing), -std::cos(swing)};
    BearPose pose;
    pose.chest = {-0.6f, -31.6f + breath - 0.3f * effort};
    pose.hip = {0, -16};
    pose.head = {0.6f, pose.chest.y - 12.2f + 0.2f * breath - 0.2f * effort};
    pose.tilt = -0.1f;

    Arm& far = pose.far_arm;
    far.shoulder = pose.chest + Vec2{3.6f, 1.8f};
    far.hand = {6, -17};
    far.elbow = far.shoulder + Vec2{3.8f, 0.52f * (far.hand.y - far.shoulder.y)};
    Arm& near = pose.near_arm;
    near.shoulder = pose.chest + Vec2{-2.4f, 1.2f};
    near.hand = near.shoulder + Vec2{4.8f + 14 * reach.x, 21.5f * reach.y};
    near.elbow = near.shoulder + Vec2{4.2f + 6 * reach.x, 10.5f * reach.y};
    return pose;
}

// The foot is in the air while the sine is positive and slides back along the ground for the rest.
// At phase 0 it is furthest back, where walking_foot has it furthest ahead.
Foot running_foot(float phase) {
    const float up = std::max(0.0f, std::sin(phase));
    const float ahead = -std::cos(phase);
    return {{10.6f * ahead, -7.4f * std::pow(up, 0.8f)}, up > 0.1f ? 0.3f * ahead : 0.12f * (1 - ahead)};
}

BearPose running(const Moves& moves) {
    const float bob = 2.6f * up_and_down(moves.phase) - 1.2f;
    const float swing = std::cos(moves.phase);
    BearPose pose;
    pose.chest = {4.4f, -30.2f + 1.1f * bob};
    pose.hip = {-2.2f, -15.6f + bob};
    pose.head = pose.chest + Vec2{2.8f, -11.8f - 0.2f * bob};
    pose.tilt = 0.14f;
    // The cap floats during the whole run: 0.73 at the lowest point of the bob, where bob is 1.4,
    // and held at 2.8 near the highest.
    pose.cap_lift = clamp_to(1.4f - 0.48f * bob, 0.3f, 2.8f);
    pose.far_foot = running_foot(moves.phase + pi);
    pose.near_foot = running_foot(moves.phase);

    Arm& far = pose.far_arm;
    far.shoulder = pose.chest + Vec2{3.6f, 1.5f};
    far.hand = far.shoulder + Vec2{5.6f * swing + 4.8f, 4.4f - 4 * swing};
    far.elbow = far.shoulder + Vec2{3.4f * swing - 1.6f, 7.2f};
    Arm& near = pose.near_arm;
    near.shoulder = pose.chest + Vec2{-2.4f, 1.8f};
    near.hand = near.shoulder + Vec2{6 - 2.2f * swing, 4.8f + 1.4f * swing};
    near.elbow = near.shoulder + Vec2{-1.2f - 1.4f * swing, 7.4f};
    pose.clipboard_tilt = -0.12f - 0.06f * swing;
    return pose;
}

BearPose cheering(const Moves& moves) {
    // The hop fills the positive half of the sine and the bear stands for the other half. Cutting
    // off negatives also keeps pow from giving NaN.
    const float hop = 6.5f * std::pow(std::max(0.0f, std::sin(1.8f * moves.phase)), 0.85f);
    const float wave = 1.4f * std::sin(3.6f * moves.phase);
    BearPose pose;
    pose.chest = {-0.5f, -31.6f - hop};
    pose.hip = {0, -16 - hop};
    pose.head = pose.chest + Vec2{1, -12.2f - 0.15f * hop};
    pose.tilt = -0.15f;
    pose.cap_lift = clamp_to(0.25f * hop, 0, 2);
    // The feet rise a little less than the hip, so the legs stretch during the hop.
    pose.far_foot = {{4.4f, -0.88f * hop}, 0.22f};
    pose.near_foot = {{-3.8f, -0.95f * hop}, -0.18f};

    Arm& far = pose.far_arm;
    far.shoulder = pose.chest + Vec2{3.6f, 1.2f};
    far.hand = far.shoulder + Vec2{8, -15.2f + wave};
    far.elbow = far.shoulder + Vec2{5.2f, -6.8f};
    Arm& near = pose.near_arm;
    near.shoulder = pose.chest + Vec2{-2.6f, 1.2f};
    near.hand = near.shoulder + Vec2{-7.8f, -15.6f - wave};
    near.elbow = near.shoulder + Vec2{-5.4f, -6.6f};
    return pose;
}

BearPose pose_of(CoachMotion motion, const Moves& moves) {
    // With no default case, compilers can warn when a motion is added without a pose. Cheer leaves
    // the switch so that the last line returns on every path.
    switch (motion) {
        case CoachMotion::Walk:
            return walking(moves);
        case CoachMotion::Stand:
            return standing(moves);
        case CoachMotion::Whistle:
            return waving_the_flag(moves);
        case CoachMotion::Run:
            return running(moves);
        case CoachMotion::Cheer:
            break;
    }
    return cheering(moves);
}

// Thin lines stay visible on a small display: `least` is px of the target.
float line_width(const PartFrame& bear, float width, float least) {
    // Back into unit px, since the frame multiplies by its scale: width 0.75 with least 0.7 at
    // scale 0.5 becomes 1.4, drawn as 0.7 px.
    return std::max(width, least / bear.scale);
}

// Finds the knee from hip and foot, taking thigh and shin as 8.4 each. The knee leaves the line
// between them sideways by the height of that triangle, eased to 0.85.
void draw_bear_leg(const PartFrame& bear, Vec2 hip, const Foot& foot, bool far) {
    constexpr float length = 16.8f;
    constexpr float lowest_knee = -2.1375f;
    const float dim = far ? far_side : 1.0f;
    const Vec2 way = foot.place - hip;
    // Keeps the division below from meeting 0 when hip and foot coincide.
    const float distance = std::max(length_of(way), 0.01f);
    const float half = length / 2;
    // A distance of 13.2 gives 0.85 * sqrt(70.56 - 43.56) = 4.42. A foot beyond the leg's length
    // would make the root negative, so it counts as 0.
    const float straight = 0.85f * std::sqrt(std::max(0.0f, half * half - distance * distance / 4));
    const float lift = clamp_to(-foot.place.y / 5, 0, 1);
    // A raised foot keeps the knee more bent: at least 1.01 on the ground and 3.86 from a height
    // of 5 on.
    const float least = clamp_to(length * (0.06f + 0.17f * lift), 0.95f, 5);
    const float bend = std::min(std::max(straight, least), 0.42f * length);
    // {way.y, -way.x} is the leg's direction turned a quarter; for a foot straight below the hip
    // it points ahead, the way a knee bends.
    Vec2 knee = mix(hip, foot.place, 0.46f) + Vec2{way.y, -way.x} * (bend / distance);
    // The bound is negative because y grows downward; it stops a deep bend from pushing the knee
    // into the ground.
    if (foot.place.y <= 0.8f) knee = above(knee, lowest_knee);
    const Vec2 heel = foot.place - Vec2{0, 1.5675f};
    const Vec2 ankle = mix(knee, heel, 0.68f);

    const ShadeColors cloth = dimmed(trousers, dim);
    // Only the near limb gets a shadow at its root, which sets it off from the jacket it is
    // painted over.
    if (!far) bear.soft_disc(hip, 3.922f, soft_shadow, 0.14f);
    bear.capsule(ankle, 2.451f, heel, 2.28f, dimmed(fur, dim));
    bear.capsule(hip, 4.144f, knee, 3.626f, cloth);
    bear.capsule(knee, 3.626f, ankle, 3.192f, cloth);
    bear.line(hip - Vec2{0.5f, 0}, knee - Vec2{0.5f, 0}, line_width(bear, 0.75f, 0.7f),
              scaled({0.95f, 0.96f, 0.98f}, dim), 0.75f);
    bear.ellipse(ankle, 3.192f, 1.254f, dimmed({trim.light, trousers.shade}, dim), 0.96f);

    const auto at = [&](float x, float y) { return foot.place + turned({x, y}, foot.angle); };
    bear.ellipse(at(1.3f, -1), 3.7f, 1.55f, dimmed(shoe, dim), 0.99f, foot.angle);
    bear.line(at(-1.7f, -0.2f), at(4.3f, -0.2f), line_width(bear, 0.85f, 0.8f), scaled({0.96f, 0.97f, 0.99f}, dim),
              0.92f);
}

void draw_bear_arm(const PartFrame& bear, const Arm& arm, bool far) {
    const float dim = far ? far_side : 1.0f;
    const Vec2 wrist = mix(arm.elbow, arm.hand, 0.78f);
    const Vec2 forearm = wrist - arm.elbow;
    // A quarter turn from the forearm, so the longer radius of cuff and paw lies across the arm.
    const float across = std::atan2(forearm.y, forearm.x) + pi / 2;
    const ShadeColors sleeve = dimmed(jacket, dim);
    if (!far) bear.soft_disc(arm.shoulder, 3.8f, soft_shadow, 0.16f);
    bear.capsule(arm.shoulder, 3.4f, arm.elbow, 3, sleeve);
    bear.capsule(arm.elbow, 3, wrist, 2.75f, sleeve);
    bear.ellipse(wrist, 2.9f, 1.3f, dimmed({trim.light, jacket.shade}, dim), 0.98f, across);
    bear.capsule(wrist, 2.3f, arm.hand, 2.5f, dimmed(fur, dim));
    bear.ellipse(arm.hand, 2.9f, 2.5f, dimmed(fur, dim), 0.99f, across);
}

// The head while it is painted: places turn with it.
struct Head {
    const PartFrame& bear;
    Vec2 centre;
    float tilt;

    Vec2 at(float x, float y) const { return centre + turned({x, y}, tilt); }
    void ellipse(Vec2 place, float rx, float ry, ShadeColors colours, float alpha = 0.99f) const {
        bear.ellipse(place, rx, ry, colours, alpha, tilt);
    }
};

// The blast with three sound waves ahead of it.
void draw_whistle_blast(const Head& head, float strength) {
    const PartFrame& bear = head.bear;
    const Vec2 end = head.at(16.4f, 4.1f);
    bear.capsule(head.at(11.2f, 4.5f), 1.45f, end, 2.2f, metal);
    head.ellipse(end, 2.6f, 2.15f, metal);
    bear.disc(end + Vec2{-0.4f, -1}, 0.85f, {0.16f, 0.2f, 0.26f}, 0.94f);

    // The puff drifts ahead as it fades: 4.6 from the whistle at full strength, 9.1 at the end.
    const Vec2 puff = end + Vec2{4.6f + 4.5f * (1 - strength), -2};
    bear.glow(puff, 7, {0.95f, 0.98f, 1}, 0.42f * strength, 0.3f);
    bear.disc(puff, 3.4f, white, 0.92f * strength);
    bear.disc(puff + Vec2{-2, 1}, 2.4f, {0.97f, 0.99f, 1}, 0.9f * strength);
    bear.disc(puff + Vec2{2.2f, -1}, 2.5f, white, 0.9f * strength);

    struct Wave {
        Vec2 place;
        float half_height;
    };
    constexpr std::array<Wave, 3> waves{{{{3.6f, -1}, 1.71f}, {{6.2f, -1.7f}, 2.97f}, {{8.8f, -2.4f}, 4.23f}}};
    for (const Wave& wave : waves) {
        const Vec2 place = end + wave.place;
        // Two strokes meet 1.2 ahead of the place, so each wave is an arrowhead pointing away from
        // the bear.
        for (const float side : {-1.0f, 1.0f}) {
            bear.line(place + Vec2{0, side * wave.half_height}, place + Vec2{1.2f, 0}, line_width(bear, 0.95f, 0.9f),
                      {1, 0.92f, 0.38f}, 0.92f * strength);
        }
    }
}

void draw_bear_mouth(const Head& head, CoachMotion motion) {
    struct Mouth {
        float way;  // of the middle, from corner to corner
        float back;
        float middle;
        float front;
        float alpha;
    };
    const bool cheers = motion == CoachMotion::Cheer;
    const Mouth mouth = cheers                         ? Mouth{0.5f, -0.6f, 1.4f, -0.4f, 0.88f}
                        : motion == CoachMotion::Stand ? Mouth{0.52f, -0.3f, 0.65f, -0.4f, 0.85f}
                                                       : Mouth{0.48f, -0.7f, 0.85f, -0.2f, 0.84f};
    const Vec2 back = head.at(6, 5.4f);
    const Vec2 front = head.at(10.4f, 4.9f);
    // A positive offset lowers the middle below the corners, which makes the line a smile.
    const Vec2 middle = mix(back, front, mouth.way) + Vec2{0, mouth.middle};
    const Vec2 from = back + Vec2{0, mouth.back};
    const Vec2 to = front + Vec2{0, mouth.front};
    const float width = line_width(head.bear, 1, 0.9f);
    constexpr Rgb line{0.14f, 0.08f, 0.05f};
    // The open mouth goes first, so that the two strokes cover its upper edges.
    if (cheers) head.bear.triangle(from, to, middle + Vec2{0, 1.1f}, {0.42f, 0.1f, 0.13f}, 0.95f);
    head.bear.line(from, middle, width, line, mouth.alpha);
    head.bear.line(middle, to, width, line, mouth.alpha);
}

void draw_bear_eye(const Head& head, CoachMotion motion, const Moves& moves, bool whistles) {
    constexpr EyeStyle style{true,
                             {0.24f, 0.14f, 0.08f},
                             2.3f,
                             2.55f,
                             {0.08f, 0.06f, 0.06f},
                             1.38f,
                             {0.6f, 0.37f, 0.2f},
                             {0.08f, 0.06f, 0.06f}};
    const PartFrame& bear = head.bear;
    // The brow rises for the whole flag motion, but the eye closes to an arch only while the
    // whistle is blown or the bear cheers.
    const bool excited = motion == CoachMotion::Whistle || motion == CoachMotion::Cheer;
    const EyeType type = whistles || motion == CoachMotion::Cheer ? EyeType::Arch : EyeType::Open;
    // draw_eye works on the target itself, so the place, the gaze and the scale are converted here
    // and not by the frame.
    draw_eye(bear.target, bear.at(head.at(4.8f, -1.3f)), style, type, -1, {0.35f * bear.facing, excited ? -0.2f : 0},
             moves.phase, bear.facing, bear.facing, bear.scale);

    struct Brow {
        Vec2 from;
        Vec2 to;
    };
    const Brow brow = excited                        ? Brow{{2.1f, -4.7f}, {6.8f, -5.5f}}
                      : motion == CoachMotion::Stand ? Brow{{2.2f, -4.6f}, {6.9f, -4}}
                                                     : Brow{{2.2f, -4.5f}, {6.8f, -5}};
    bear.capsule(head.at(brow.from.x, brow.from.y), 1.05f, head.at(brow.to.x, brow.to.y), 0.85f,
                 {{0.2f, 0.1f, 0.05f}, {0.144f, 0.072f, 0.036f}}, 0.98f);
}

void draw_cap(const Head& head, float lift) {
    const PartFrame& bear = head.bear;
    // A raised cap tips back: at lift 2 the added angle drops from 0.08 to 0.01.
    const float angle = head.tilt + 0.08f - 0.035f * lift;
    bear.ellipse(head.at(-0.6f, -10.4f - lift), 11.4f, 5.4f, cap, 0.99f, angle);
    bear.ellipse(head.at(3.8f, -9.8f - lift), 5.4f, 4, trim, 0.96f, angle + 0.1f);
    bear.disc(head.at(-0.8f, -15.2f - lift), 1.3f, {0.96f, 0.96f, 0.98f}, 0.98f);
    const Vec2 brim = head.at(3.6f, -5.6f - lift);
    // The tip of the brim rises a quarter more than the rest, 2.5 against 2 at lift 2, as if the
    // wind caught it from the front.
    const Vec2 tip = head.at(13.8f, -4.2f - 1.25f * lift);
    bear.capsule(brim, 1.55f, tip, 1, cap);
    bear.line(brim + Vec2{1.2f, -0.7f}, tip + Vec2{-1, -0.5f}, line_width(bear, 0.75f, 0.65f), {0.78f, 0.96f, 0.84f},
              0.68f);
}

void draw_bear_head(const PartFrame& bear, const BearPose& pose, CoachMotion motion, const Moves& moves,
                    bool whistles) {
    const Head head{bear, pose.head, pose.tilt};
    // Back and front mean depth, not direction: this ear lies ahead in x, yet is darkened and
    // painted before the skull, while the near one goes over it.
    const Vec2 back_ear = head.at(6.6f, -8.4f);
    head.ellipse(back_ear, 3.8f, 3.7f, dimmed(fur, 0.76f));
    head.ellipse(back_ear + Vec2{0.4f, 0.2f}, 2.1f, 2.1f, dimmed(muzzle, 0.76f), 0.96f);

    head.ellipse(pose.head - Vec2{0.6f, 0}, 11.6f, 10.5f, fur);
    head.ellipse(head.at(2.2f, 3.4f), 8.584f, 5.88f, fur, 0.98f);
    bear.glow(pose.head - Vec2{1.856f, 2.31f}, 4.872f, {1, 0.95f, 0.88f}, 0.11f, 0.2f);
    const Vec2 snout = head.at(10.8f, 2.8f);
    bear.capsule(head.at(5.6f, 2.4f), 4.6f, snout, 3.772f, muzzle);
    head.ellipse(snout + Vec2{-1.2f, 0.4f}, 3.864f, 3.404f, muzzle, 0.96f);
    bear.glow(head.at(2.6f, 4.4f), 3.6f, {0.98f, 0.45f, 0.5f}, whistles ? 0.44f : 0.3f, 0.22f);
    // The blast takes the place of the mouth, as the whistle sits on the lips.
    if (whistles) {
        draw_whistle_blast(head, moves.whistle);
    } else {
        draw_bear_mouth(head, motion);
    }

    const Vec2 nose = head.at(11.4f, 1.3f);
    head.ellipse(nose, 2.35f, 1.65f, {{0.14f, 0.09f, 0.08f}, {0.04f, 0.03f, 0.03f}});
    bear.disc(nose + Vec2{-0.45f, -0.55f}, line_width(bear, 0.65f, 0.65f), white, 0.84f);
    draw_bear_eye(head, motion, moves, whistles);

    const Vec2 front_ear = head.at(-6, -7.2f);
    head.ellipse(front_ear, 3.8f, 3.7f, fur);
    head.ellipse(front_ear + Vec2{0.4f, 0.3f}, 2.15f, 2.15f, muzzle, 0.98f);
    // Last, so that the cap covers the tops of the skull and ears.
    draw_cap(head, pose.cap_lift);
}

void draw_clipboard(const PartFrame& bear, Vec2 hand, float tilt) {
    // Everything on the board is placed from its centre and turns with it; the paw below is placed
    // in the bear's own frame.
    const PartFrame board = bear.turned_at(hand + Vec2{4.4f, -1.2f}, tilt);
    board.box({}, 4.6f, 5.8f, 0.9f, flat({0.72f, 0.48f, 0.25f}));
    board.box({0.2f, 0.3f}, 4.2f, 5.4f, 0.7f, flat({0.48f, 0.3f, 0.14f}), 0.35f);
    board.box({0, 0.4f}, 3.6f, 4.5f, 0.35f, flat({0.98f, 0.98f, 0.96f}));
    for (const float y : {-1.6f, -0.1f, 1.4f, 2.9f}) {
        board.line({-2.2f, y}, {2.1f, y}, line_width(bear, 0.6f, 0.55f), {0.3f, 0.4f, 0.56f}, 0.8f);
    }
    board.box({0, -4.7f}, 2, 0.85f, 0.35f, flat({0.9f, 0.94f, 0.98f}));
    // The paw was painted with the arm and is now under the board, so it is repeated on top to
    // grip the edge.
    bear.ellipse(hand + Vec2{0.8f, 0}, 2.1f, 1.6f, fur, 0.98f, tilt);
}

// The cloth streams back from the top of the pole and ripples toward its end.
void draw_flag(const PartFrame& bear, Vec2 hand, const Moves& moves) {
    constexpr std::array<Rgb, 2> colours{{{0.14f, 0.76f, 0.36f}, {0.98f, 0.99f, 0.97f}}};
    constexpr int columns = 4;
    constexpr float cell_height = 4.2f;
    const float swing = 0.48f * std::sin(5.8f * moves.clock);
    const Vec2 up{std::sin(swing), -std::cos(swing)};
    // At right angles to the pole, so the cloth keeps its corner at the pole while both swing.
    const Vec2 back{-std::cos(swing), -std::sin(swing)};
    const Vec2 top = hand + up * 24;
    bear.capsule(hand - up * 2.2f, 1.1f, top, 0.95f, {{0.68f, 0.45f, 0.24f}, {0.4f, 0.24f, 0.12f}});
    bear.disc(top + up * 0.8f, 1.5f, {1, 0.84f, 0.26f}, 0.99f);

    const float ripple = 1.4f * moves.whistle + 2.2f * std::sin(7.8f * moves.clock);
    // A corner of the grid. The ripple is 0 at the pole, which holds the cloth there, 0.58 of its
    // size three quarters along and 0.14 at the free end. Neighbouring cells ask for the same
    // corners and so meet without gaps.
    const auto at = [&](int column, int row) {
        const float way = static_cast<float>(column) / columns;
        const float depth = cell_height * static_cast<float>(row) + ripple * way * std::sin(3 * way);
        return top + back * (20 * way) - up * depth;
    };
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < columns; ++column) {
            const Rgb colour = colours[static_cast<size_t>((row + column) % 2)];
            bear.quad(at(column, row), at(column + 1, row), at(column + 1, row + 1), at(column, row + 1), flat(colour),
                      0.98f);
        }
    }
    bear.ellipse(hand + Vec2{0.3f, 0}, 2.1f, 1.6f, fur, 0.98f, 0.1f);
}

void draw_jacket(const PartFrame& bear, const BearPose& pose, bool whistles) {
    const Vec2 hip = pose.hip;
    const Vec2 chest = pose.chest;
    const Vec2 head = pose.head;
    const Vec2 belly = mix(hip, chest, 0.42f) + Vec2{1.6f, 0.4f};
    bear.capsule(hip - Vec2{0, 0.6f}, 9.5f, chest, 8.8f, jacket);
    bear.ellipse(belly, 9.8f, 8.2f, jacket, 0.99f, 0.08f);
    bear.glow(chest + Vec2{2, 2.5f}, 5.8f, {1, 0.86f, 0.82f}, 0.14f, 0.25f);
    bear.line(chest + Vec2{7.2f, -0.8f}, belly + Vec2{8.4f, 2.4f}, line_width(bear, 0.95f, 0.9f), {0.96f, 0.97f, 0.99f},
              0.88f);
    bear.capsule(hip + Vec2{-8.2f, -0.8f}, 1.45f, {belly.x + 7.8f, hip.y - 0.3f}, 1.45f, trim, 0.96f);
    // The neck lies over the jacket and under the collar, which hides the seam.
    bear.capsule(chest - Vec2{0, 1.5f}, 6.2f, head + Vec2{-0.4f, 5.2f}, 6, fur);
    const Vec2 collar = mix(chest, head, 0.35f) + Vec2{0, 3.2f};
    bear.capsule(collar + Vec2{-4, 0.5f}, 2.1f, collar + Vec2{6.4f, 1.8f}, 1.9f, trim);

    // The cords run to the lips during a blast and to the chest otherwise. The blast is painted
    // with the head, so the hanging whistle is left out then.
    const Vec2 whistle = whistles ? head + Vec2{12.2f, 4.2f} : chest + Vec2{5, 6.6f};
    for (const Vec2 end : {Vec2{-1.5f, 1.5f}, Vec2{5.6f, 1.8f}}) {
        bear.line(collar + end, whistle, line_width(bear, 0.8f, 0.75f), {0.14f, 0.52f, 0.34f}, 0.96f);
    }
    if (whistles) return;
    bear.ellipse(whistle + Vec2{0, 0.8f}, 1.9f, 1.4f, metal, 0.99f, 0.2f);
    bear.disc(whistle + Vec2{-0.4f, 0.2f}, 0.55f, {0.25f, 0.3f, 0.36f}, 0.85f);
}

// From the far side to the near one.
void paint_coach_bear(const PartFrame& bear, CoachMotion motion, const Moves& moves) {
    const BearPose pose = pose_of(motion, moves);
    // At strength 0 the flag still waves, but the bear has its usual mouth and the whistle hangs
    // on its chest.
    const bool whistles = motion == CoachMotion::Whistle && moves.whistle > 0;
    draw_bear_leg(bear, pose.hip + Vec2{1.4f, 0.6f}, pose.far_foot, true);
    draw_bear_arm(bear, pose.far_arm, true);
    bear.ellipse(pose.hip + Vec2{-9, 0.6f}, 3, 2.5f, fur, 0.99f, -0.2f);
    draw_jacket(bear, pose, whistles);
    draw_bear_leg(bear, pose.hip + Vec2{-1.2f, 0.8f}, pose.near_foot, false);
    draw_bear_head(bear, pose, motion, moves, whistles);
    // After the head, so that a raised arm passes in front of it. Flag and clipboard follow, since
    // they sit in this hand.
    draw_bear_arm(bear, pose.near_arm, false);
    if (motion == CoachMotion::Whistle) {
        draw_flag(bear, pose.near_arm.hand, moves);
    } else if (motion != CoachMotion::Cheer) {
        draw_clipboard(bear, pose.near_arm.hand, pose.clipboard_tilt);
    }
}

}  // namespace

void draw_coach_bear(const PixelBuffer& target, float x, float ground_y, float facing, float walk_phase,
                     CoachMotion motion, float whistle, float clock, float scale) {
    // A NaN or infinity would spread through the sines into every joint and into the sprite's box.
    for (const float value : {x, ground_y, facing, walk_phase, whistle, clock, scale}) {
        if (!std::isfinite(value)) return;
    }
    if (!target.drawable() || !(scale > 0)) return;
    // Goes straight to the target, beneath the sprite, and before the box is tested.
    draw_ground_shadow(target, Vec2{x, ground_y} * scale, 20, scale, 0);
    // The box has to hold the whole figure in every motion. The tallest is the flag held upright:
    // a shoulder near 31, an arm of 21.5 and a pole of 24 bring its knob to about 78 above the
    // ground.
    const SpriteBox box = SpriteBox::around({x, ground_y}, 54, 96, 16, scale);
    if (!box.meets(target)) return;
    draw_through_sprite(target, box, ground_y, {.band = 58}, scale, [&](const PixelBuffer& sprite) {
        // The corner is in unit px, so it is subtracted before scaling: x = 64 with a corner at 10
        // lands on 108 at scale 2.
        const Vec2 feet = (Vec2{x, ground_y} - box.corner(scale)) * scale;
        // Only the sign of facing counts, and 0 faces ahead. The whistle is clamped here, which
        // the fades in draw_whistle_blast rely on.
        paint_coach_bear({sprite, feet, scale, facing < 0 ? -1.0f : 1.0f}, motion,
                         {walk_phase, clamp_to(whistle, 0, 1), clock});
    });
}
