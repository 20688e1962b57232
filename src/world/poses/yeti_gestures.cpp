/*
 * Builds five poses for the yeti from his phase and timers: laughing, making a snow angel, waving,
 * resting and taking a fall. The first three place trunk, hands and feet with sine waves and then
 * let the limb helpers find the elbows, so the order of calls matters. Resting writes its joints
 * out in full, and the fall moves through a table of fixed poses by time. Each function reads the
 * yeti without changing him; yeti_pose mirrors the result afterwards when he faces left.
 */
#include "world/poses/yeti_pose.h"

#include "base/num.h"
#include "base/vectors.h"

#include <algorithm>
#include <array>
#include <cmath>

// What the yeti does on the spot.

namespace {

using enum YetiFace;

// He is thrown on his back, rolls over and gets up.
struct TumbleKey {
    float phase_rate;  // of the scarf
    YetiPose pose;
};

// clang-format off
constexpr std::array<TumbleKey, 5> tumble{{
    // In the air, feet first.
    {8, {.joints = {{{2, -15.5f}, {-4.5f, -23}, {-13.5f, -32}, {-14.7f, -33.5f}, {-18.7f, -42.2f},
                     {-7, -33}, {5.9036f, -36.9683f}, {17.5f, -45.5f},
                     {-20, -30}, {-32.2898f, -35.5867f}, {-39.5f, -47},
                     {6.5f, -17}, {17.0439f, -14.6621f}, {21.5f, -24.5f},
                     {3.5f, -14}, {11.7222f, -21.0025f}, {18, -31.5f}}},
         .head_tilt = -0.46f, .body_lean = -0.74f, .lead_foot_tilt = -0.95f, .trail_foot_tilt = -1.1f,
         .scarf_trail = 16, .mouth_open = 0.98f, .expression = Wide,
         .lead_hand_grips = true, .trail_hand_grips = true}},
    // On his back.
    {4, {.joints = {{{7.5f, -9.5f}, {-1, -11}, {-9.5f, -10.5f}, {-14, -11.5f}, {-23.4f, -15.5f},
                     {-7.5f, -12.5f}, {-19.3344f, -18.9959f}, {-19, -5.5f},
                     {-11.5f, -8.7f}, {-1.5386f, -17.8115f}, {4, -5.5f},
                     {7.5f, -11}, {10.2625f, -21.4407f}, {17, -13},
                     {7.5f, -8}, {3.2004f, -17.9072f}, {14, -18}}},
         .head_tilt = -1.1f, .body_lean = -1.48f, .body_scale = 1.08f, .lead_foot_tilt = -0.9f, .trail_foot_tilt = -1,
         .scarf_trail = 10, .mouth_open = 0.85f, .expression = Dizzy, .stance = YetiStance::OnBack}},
    // Flat on his belly.
    {3, {.joints = {{{-12.5f, -13.5f}, {0, -13.5f}, {10, -13.8f}, {15, -13.6f}, {20.5f, -14},
                     {11.5f, -12.8f}, {16.75f, -3.5f}, {22, -2},
                     {9, -12.3f}, {17, -3.5f}, {25, -2},
                     {-11, -13.5f}, {-8, -7.5f}, {-6, -1.5f},
                     {-13.5f, -13.5f}, {-5.7f, -7}, {-3, -1.5f}}},
         .head_tilt = 0.25f, .body_lean = 0.1f, .body_scale = 1.02f,
         .scarf_trail = 10, .mouth_open = 0.35f, .expression = Hurt, .stance = YetiStance::Lying}},
    // On all fours.
    {2.5f, {.joints = {{{-10, -16}, {0, -21}, {8, -26.5f}, {12.5f, -30}, {16, -35.5f},
                        {13, -25.5f}, {8.4296f, -12.7972f}, {14, -0.5f},
                        {3.5f, -25}, {-0.0925f, -11.9868f}, {7, -0.5f},
                        {-7.5f, -16}, {0.9703f, -9.2997f}, {-6.5f, 0},
                        {-12.5f, -15.2f}, {-3.9096f, -8.6544f}, {-12, 0}}},
            .head_tilt = 0.15f, .body_lean = 0.28f, .scarf_trail = 11, .mouth_open = 0.2f}},
    // Up again.
    {2, {.joints = {{{0, -21.2f}, {1.2f, -29}, {-0.4f, -41.8f}, {0.4f, -42.3f}, {1.2f, -52.8f},
                     {8, -40.6f}, {1.4851f, -28.776f}, {10, -18.3f},
                     {-8.6f, -39.8f}, {-17.1222f, -29.3299f}, {-10.1f, -17.8f},
                     {4.2f, -21.7f}, {8.1716f, -11.6568f}, {4.5f, 0},
                     {-3.8f, -20.7f}, {1.0464f, -11.0485f}, {-4, 0}}},
         .head_tilt = 0.02f, .body_lean = 0.04f, .scarf_trail = 13.5f}},
}};
// clang-format on

struct Turn {
    float start;  // s, the way to the next key
    float length;
};
// One turn fewer than there are keys, in order of time and without overlap; tumbling_pose relies
// on all of this. Turn i leads from key i to key i + 1, so he lies on his back from 0.65 to 1.1 s.
constexpr std::array<Turn, 4> tumble_turns{{{0.45f, 0.2f}, {1.1f, 0.2f}, {1.6f, 0.2f}, {2.05f, 0.23f}}};

}  // namespace

YetiPose laughing_pose(const Yeti& yeti) {
    const float p = yeti.phase;
    const float shake = std::sin(1.6f * p);
    // Twice the rate of shake and made positive, so he jerks four times in one full sway. Added to
    // y it pushes him down, more so the higher the joint: 0.64 at the pelvis, 1.6 at the chest,
    // 2.16 at the head.
    const float bounce = std::fabs(std::sin(3.2f * p));
    YetiPose pose;
    auto& at = pose.joints;
    at[Pelvis] = {-1, -20.8f + 0.64f * bounce};
    at[Belly] = {3.6f + 0.66f * shake, -28.5f + 0.96f * bounce};
    at[Chest] = {-3.2f + 0.88f * shake, -41.2f + 1.6f * bounce};
    // Reads chest and pelvis, so both come first; it also sets the lead shoulder, which is
    // adjusted afterwards.
    stand_upright(pose, 0.4f);
    at[LeadShoulder] = at[Chest] + Vec2{8, 1};
    at[Head] = at[Chest] + Vec2{1, -11.2f + 0.56f * bounce};
    // Both hands take the belly's share of shake and bounce, 0.66 and 0.96, so they stay on it
    // while their own 1.54 moves them up and down in opposite directions.
    at[LeadHand] = {13.1f + 0.66f * shake, -30 + 1.54f * shake + 0.96f * bounce};
    at[TrailHand] = {8.1f + 0.66f * shake, -26 - 1.54f * shake + 0.96f * bounce};
    at[LeadFoot] = {6, 0};
    at[TrailFoot] = {-5.5f, 0};
    bend_limb(pose, LeadShoulder, yeti_arm, 1);
    bend_limb(pose, TrailShoulder, yeti_arm, 1);
    bend_knees(pose);
    pose.head_tilt = -0.28f;
    pose.body_lean = -0.18f;
    pose.body_scale = 1.1f + 0.06f * std::fabs(shake);
    pose.scarf_trail = 13;
    pose.anim_phase = 1.2f * p;
    pose.mouth_open = 1;
    pose.expression = Laughing;
    return pose;
}

// Seen from the front.
YetiPose snow_angel_pose(const Yeti& yeti) {
    const float sweep = std::sin(yeti.phase + 2.2f * yeti.mode_left);
    // Arms and legs open together: at sweep 1 the hand is up at 24.5, -35 and the foot out at 19,
    // -1; at sweep -1 they are at 30.5, -12 and 12, -2.6.
    const Vec2 hand{27.5f - 3 * sweep, -23.5f - 11.5f * sweep};
    const Vec2 foot{15.5f + 3.5f * sweep, -1.8f + 0.8f * sweep};
    YetiPose pose;
    auto& at = pose.joints;
    at[Pelvis] = {0, -9.5f};
    at[Belly] = {0, -17.2f};
    at[Chest] = {0, -24.5f};
    at[Neck] = {0, -26.5f};
    at[Head] = {0, -35.8f};
    at[LeadShoulder] = {-11.4f, -24};
    at[LeadHand] = {-hand.x, hand.y};
    at[TrailShoulder] = {11.4f, -24};
    at[TrailHand] = hand;
    at[LeadHip] = {-6.5f, -9.8f};
    at[LeadFoot] = {-foot.x, foot.y};
    at[TrailHip] = {6.5f, -9.8f};
    at[TrailFoot] = foot;
    // The arms are mirror images, so their sides are opposite; with equal signs one elbow would
    // bend up and the other down.
    bend_limb(pose, LeadShoulder, yeti_arm, -1);
    bend_limb(pose, TrailShoulder, yeti_arm, 1);
    // The knees lie halfway along a straight leg: seen from the front, bend_knees would push both
    // to the same side.
    for (const YetiJoint hip : {LeadHip, TrailHip}) at[hip + 1] = mix(at[hip], at[hip + 2], 0.5f);
    pose.body_scale = 1.04f;
    pose.lead_foot_tilt = -0.35f;
    pose.trail_foot_tilt = 0.35f;
    pose.scarf_trail = 8;
    pose.anim_phase = yeti.phase;
    pose.mouth_open = 0.45f;
    pose.stance_weight = 1;
    pose.expression = Laughing;
    pose.stance = YetiStance::OnBack;
    pose.lead_hand_grips = pose.trail_hand_grips = true;
    return pose;
}

YetiPose waving_pose(const Yeti& yeti) {
    const float p = yeti.phase;
    // Goes from 0 to 1 over the first 3 units of phase and counts on smoothstep to stay at 1
    // afterwards. It straightens him up, the chest going from -38.3 to -41.8, while the hand rises
    // by 18.
    const float raised = smoothstep(p / 3);
    const float wave = std::sin(1.15f * p);
    const float bob = std::fabs(std::cos(2.3f * p));
    YetiPose pose;
    auto& at = pose.joints;
    at[Pelvis] = {-1, -21.2f + 0.49f * bob};
    at[Belly] = {1.2f, -29 + 0.7f * bob};
    at[Chest] = {2.1f - 2.5f * raised, -38.3f - 3.5f * raised + 0.98f * bob};
    stand_upright(pose, 0.8f);
    at[Head] = {5.2f - 4 * raised, -49.3f - 3.5f * raised + 1.4f * bob};
    at[LeadHand] = {11.2f, -24.5f + 0.7f * bob};
    // Beside his head, not before his face.
    at[TrailHand] = {-17.1f - 2 * raised - 4.5f * raised * wave,
                     -43.3f - 18 * raised + 0.98f * bob + 2 * raised * std::fabs(wave)};
    at[LeadFoot] = {6.5f, 0};
    at[TrailFoot] = {-5.8f, 0};
    bend_limb(pose, LeadShoulder, yeti_arm, 1);
    // The raised arm takes the other side, which turns the elbow outwards, away from the head.
    bend_limb(pose, TrailShoulder, yeti_arm, -1);
    bend_knees(pose);
    pose.head_tilt = -0.06f + 0.09f * wave;
    pose.body_lean = 0.1f - 0.16f * raised + 0.04f * wave;
    pose.body_scale = 1.04f;
    pose.scarf_trail = 12.5f;
    pose.anim_phase = 1.1f * p;
    pose.mouth_open = std::max(yeti.mouth_open, 0.28f + 0.14f * raised);
    // A blink comes before the mood and shows the Hurt face. He laughs near one end of the wave,
    // and only once the hand is mostly up.
    pose.expression = yeti.blink > 0 ? Hurt : wave > 0.45f && raised > 0.65f ? Laughing : Calm;
    pose.trail_hand_grips = true;
    return pose;
}

YetiPose resting_pose(const Yeti& yeti) {
    const float breath = std::sin(0.45f * yeti.phase);
    const float hips = -13 + 0.4f * breath;
    const float chest = -13.5f + 0.3f * breath;
    YetiPose pose;
    // Filled by position, so the list must follow the order of YetiJoint. Trunk, head, shoulders
    // and hips use breath; elbows, hands, knees and feet stay fixed where he lies.
    pose.joints = {{{-13, hips},
                    {-2, -13.2f + 0.35f * breath},
                    {7.5f, chest},
                    {9.5f, chest},
                    {20.5f, chest + 0.1f},
                    {9, chest + 1},
                    {14.25f, -3.5f},
                    {19.5f, -2},
                    {6.5f, chest + 1.5f},
                    {14.5f, -3.5f},
                    {22.5f, -2},
                    {-11.5f, hips},
                    {-8.5f, -7.5f},
                    {-6.5f, -1},
                    {-14, hips},
                    {-6.2f, -7},
                    {-3.5f, -1}}};
    pose.head_tilt = 0.14f;
    pose.body_lean = 0.04f;
    pose.body_scale = 1.02f + 0.04f * breath;
    pose.scarf_trail = 8.5f;
    pose.anim_phase = 0.25f * yeti.phase;
    pose.sleep_amount = 1;
    pose.expression = Asleep;
    pose.stance = YetiStance::Lying;
    return pose;
}

YetiPose tumbling_pose(const Yeti& yeti) {
    // hop_time is the clock of the fall. The last key holds from 2.28 s on, and at 2.4 s the
    // scarf's phase stops too.
    const float time = clamp_to(yeti.hop_time, 0, 2.4f);
    const auto key = [&](size_t i) {
        YetiPose pose = tumble[i].pose;
        pose.anim_phase = tumble[i].phase_rate * time;
        return pose;
    };
    // Counts the turns already finished, which is also the index of the key he is in. The size
    // test must come first, or the loop would read past the table after the last turn.
    size_t last = 0;
    while (last < tumble_turns.size() && time >= tumble_turns[last].start + tumble_turns[last].length) ++last;
    if (last == tumble_turns.size() || time < tumble_turns[last].start) return key(last);
    // At 1.2 s the first turn is over and the second, begun at 1.1, gives (1.2 - 1.1) / 0.2 = 0.5,
    // halfway from back to belly.
    return blend_yeti_pose(key(last), key(last + 1), (time - tumble_turns[last].start) / tumble_turns[last].length);
}
