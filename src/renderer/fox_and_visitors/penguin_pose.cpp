/*
 * Works out where each part of a penguin sits in a given state; nothing is drawn here.
 * penguin_pose starts from first_pose, lets a helper chosen by state overwrite what differs, and
 * last moves the head from body to ground coordinates. The helpers fill one shared PenguinPose and
 * read it back as they go: neck and shoulder use body, body_ry and body_tilt, so those must be
 * settled before flippers or scarf are placed. Movement comes from sines of the penguin's phase
 * and timers. blended_penguin_pose builds the previous and the present state's poses this way and
 * mixes them.
 */
#include "renderer/fox_and_visitors/penguin_pose.h"

#include "base/num.h"
#include "base/vectors.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// With y running down, this heel is 1.15 px above the ground line, and subtracting from it lifts a
// foot.
constexpr float sole = -1.15f;  // heel of a foot that stands

// For hop and slide. It differs from the choice in first_pose only when no blink runs: Plain here,
// Open there.
PenguinEyes calm_eyes(const Penguin& penguin) {
    return penguin.blink > 0 ? PenguinEyes::HappyArcs : PenguinEyes::Plain;
}

// The scarf's end hangs from a place on the neck.
Vec2 neck(const PenguinPose& pose, float height) {
    // The height is a share of body_ry, so the place follows a squashed or flattened body. With
    // 0.68 and a body_ry of 15.2 it is 10.3 px up from the body's middle, before the tilt.
    return pose.on_body({0.6f, -height * pose.body_ry});
}

// Call it once body, body_ry and body_tilt are final; a later change to them would leave the
// flippers hanging where the body used to be.
Vec2 shoulder(const PenguinPose& pose, float height = 0.46f) {
    return pose.on_body({0.4f, -height * pose.body_ry});
}

void set_flippers(PenguinPose& pose, Vec2 from, Vec2 far, Vec2 near) {
    pose.far_flipper = from + far;
    pose.near_flipper = from + near;
}

void set_bow(PenguinPose& pose, float bend, float lift) {
    pose.flipper_bend = bend;
    pose.flipper_lift = lift;
}

void set_feet(PenguinPose& pose, Vec2 far, float far_angle, Vec2 near, float near_angle) {
    pose.far_foot = far;
    pose.far_foot_angle = far_angle;
    pose.near_foot = near;
    pose.near_foot_angle = near_angle;
}

// Keeps the x that the feet already have, 2.2 px to either side from first_pose, but replaces the
// foot angles set there with zero.
void stand_flat(PenguinPose& pose) {
    set_feet(pose, {pose.far_foot.x, sole}, 0, {pose.near_foot.x, sole}, 0);
}

// One foot forward on the ground, the other back through the air.
void stride(PenguinPose& pose, float step, float swing, float lift, float angle) {
    // The sign of swing decides which foot is up: positive lifts the near one, negative the far
    // one, and the other stays at sole. A swing of 0.5 with a lift of 3.6 raises the near heel by
    // 1.8 px.
    const float near_up = std::max(swing, 0.0f);
    const float far_up = std::max(-swing, 0.0f);
    set_feet(pose, {step, sole - lift * far_up}, angle * far_up, {-step, sole - lift * near_up}, angle * near_up);
}

void stand(PenguinPose& pose, const Penguin& penguin) {
    const float t = penguin.phase;
    pose.body.y = -16.8f + 0.2f * std::sin(0.85f * t);
    pose.body_tilt = 0.04f + 0.03f * std::sin(0.6f * t);
    // look_aside is multiplied by facing because the pose is that of a penguin facing right.
    // Facing 1 and look_aside -0.8 give -0.8, so the head turns back and tilts by 0.06 * -1 * -0.8
    // = 0.048.
    if (penguin.facing * penguin.look_aside < -0.55f) pose.look = -1;
    pose.head_tilt = 0.06f * pose.look * penguin.look_aside;
    if (penguin.flap_time > 0) {
        // The flap enters the two tips with opposite signs, so one flipper rises while the other
        // sinks: at flap 6 the far tip is 8.5 px above the shoulder and the near one 3.5 px below
        // it.
        const float flap = 6 * std::sin(18 * penguin.flap_time);
        set_flippers(pose, shoulder(pose), {11, -2.5f - flap}, {-11, flap - 2.5f});
    } else {
        set_flippers(pose, shoulder(pose), {7.5f, 8.5f}, {-7.5f, 8.5f});
    }
    stand_flat(pose);
    pose.scarf_tip = neck(pose, 0.68f) + Vec2{-7.5f, 7};
}

void waddle(PenguinPose& pose, const Penguin& penguin) {
    const float t = penguin.phase;
    const float d = std::sin(t);
    // The body leans once to each side per turn of the phase, but rises twice, because of fabs. At
    // a phase of pi / 2 it is at {2, -18.8}, at its highest, with the near foot lifted by the full
    // 3.6 px.
    pose.body = {2 * d, -17 - 1.8f * std::fabs(d)};
    pose.body_tilt = 0.04f + 0.14f * d;
    pose.head_tilt = -0.05f * d;
    set_bow(pose, 1.6f, 1.4f);
    set_flippers(pose, shoulder(pose), {6.2f + 2.8f * d, 6.8f - 1.8f * d}, {2.8f * d - 5.8f, 7.6f + 1.8f * d});
    // The cosine runs a quarter turn ahead of d. While d is positive the step shrinks, so the
    // grounded far foot slips back under the body as the lifted near foot comes forward.
    stride(pose, 5.2f * std::cos(t) - 1.6f, d, 3.6f, 0.22f);
    pose.tail_wag = 1.6f * d;
    pose.scarf_tip = neck(pose, 0.68f) + Vec2{-11.4f, 2.4f + 1.1f * std::sin(0.8f * t)};
}

void run(PenguinPose& pose, const Penguin& penguin) {
    const float t = penguin.phase;
    const float d = std::sin(t);
    const bool startled = penguin.startle_time > 0;
    // A startled penguin leans back with both feet planted; the stride starts once startle_time
    // has run out. The arms, beak and eyes below are shared by both cases, and need the body and
    // tilt chosen here.
    if (startled) {
        pose.body = {1.6f, -15.2f};
        pose.body_tilt = -0.14f;
        pose.head_tilt = -0.12f;
        set_feet(pose, {-2.5f, sole}, 0, {2.5f, sole}, 0);
    } else {
        pose.body = {1.6f + 1.8f * d, -15.2f - 2.4f * std::fabs(d)};
        pose.body_tilt = 0.42f + 0.15f * d;
        pose.head_tilt = 0.1f;
        stride(pose, 7.6f * std::cos(t) - 1.2f, d, 5.2f, 0.28f);
    }
    pose.head = {2.8f, -0.94f * pose.body_ry};
    set_bow(pose, -1.6f, 2.2f);
    set_flippers(pose, shoulder(pose, 0.44f), {8.2f, -3.6f + 3.8f * std::sin(1.3f * t)},
                 {-13.5f, -4.2f + 3.8f * std::sin(1.3f * t + 1.1f)});
    pose.beak_open = 0.42f;
    pose.eyes = PenguinEyes::Wide;
    pose.tail_wag = 2.4f * d;
    pose.scarf_tip = neck(pose, 0.68f) + Vec2{-14.5f, 1.5f + 2.2f * std::sin(0.9f * t)};
}

void hop(PenguinPose& pose, const Penguin& penguin, PenguinState state, float unit) {
    const float t = penguin.phase;
    // A shiver takes small quick hops from flap_time. The other hops follow the phase, and the max
    // keeps the penguin on the ground for the negative half of each sine instead of pushing it
    // below.
    const float height = state == PenguinState::Shiver ? 2.2f * std::fabs(std::sin(14 * penguin.flap_time))
                                                       : 7 * std::max(0.0f, std::sin(1.4f * t));
    pose.body.y -= height;
    pose.body_tilt = 0.04f + 0.06f * std::sin(t);
    pose.head_tilt = -0.14f;
    const float flap = 5.5f * std::sin(16 * penguin.flap_time + 1.4f * t);
    set_bow(pose, -1.4f, 2);
    set_flippers(pose, shoulder(pose) - Vec2{0, 6.5f}, {11.5f, flap}, {-12, -flap});
    // The feet rise a little less than the body, so the legs stretch in the air: at a height of 7
    // the body is up 7 px and the feet 5.95.
    const float feet = sole - 0.85f * height;
    const float angle = 0.02f * height * unit;
    set_feet(pose, {pose.far_foot.x, feet}, angle, {pose.near_foot.x, feet}, angle);
    pose.beak_open = state == PenguinState::HappyHop ? 0.45f : 0.18f;
    pose.eyes = calm_eyes(penguin);
    pose.scarf_tip = neck(pose, 0.68f) + Vec2{-8.5f, 6.5f};
}

void lie_on_back(PenguinPose& pose, float t) {
    pose.body.y = -7.8f;
    pose.body_tilt = -1.48f;
    pose.head = {-2, -0.95f * pose.body_ry};
    const float paddle = 5.5f * std::sin(1.6f * t);
    // These points are measured from the ground, not from shoulder, so they don't turn with the
    // body's tilt of almost a quarter turn.
    set_flippers(pose, {0, -12.5f}, {-15.5f, paddle}, {15.5f, -paddle});
    set_feet(pose, {13, -3}, 0.3f, {15.5f, -1.8f}, 0.2f);
    pose.eyes = PenguinEyes::Plain;
    pose.hide_scarf = 1;
}

void call(PenguinPose& pose) {
    pose.body_tilt = -0.18f;
    pose.head_tilt = -0.48f;
    set_flippers(pose, shoulder(pose), {10, 5}, {-9.5f, 4.5f});
    stand_flat(pose);
    pose.beak_open = 0.55f;
    // Replaces the arcs that first_pose picks during a blink, so a blink doesn't show in this
    // pose.
    pose.eyes = PenguinEyes::Plain;
    pose.scarf_tip = neck(pose, 0.68f) + Vec2{-7.5f, 7.5f};
}

void hide_head(PenguinPose& pose, float t) {
    pose.body.y = -11.5f;
    pose.body_rx *= 0.92f;
    pose.body_ry *= 0.82f;
    // Nearly half a turn, which puts the body upside down. That is why the feet below are at about
    // -22.5, higher than the body's middle at -11.5, and the flippers press near the ground.
    pose.body_tilt = 2.85f;
    pose.head_tilt = 0;
    const float press = 2 * std::sin(1.4f * t);
    set_bow(pose, 1.6f, 1.2f);
    set_flippers(pose, {0, 0}, {-9.5f, -4 + press}, {10.5f, -4.5f - press});
    const float kick = 4 * std::sin(1.8f * t);
    set_feet(pose, {-5.2f, -22.5f + kick}, -0.35f, {5.2f, -22.5f - kick}, 0.35f);
    pose.legs = 0.85f;
    pose.hide_head = 1;
    pose.mound = 1;
}

void peck(PenguinPose& pose, float t) {
    const float nod = std::sin(2.2f * t);
    pose.body.y = -16.6f;
    pose.body_tilt = 0.14f;
    // The nod is added before the head is turned with the body. A larger y is lower, and fabs
    // makes the head dip twice for each period of the sine.
    pose.head = {3.2f, -0.96f * pose.body_ry + 1.6f * std::fabs(nod)};
    pose.head_tilt = 0.68f + 0.1f * nod;
    pose.look = 1;
    set_bow(pose, 2.2f, 1.4f);
    set_flippers(pose, shoulder(pose), {6, 10}, {-6.5f, 9.5f});
    stand_flat(pose);
    pose.eyes = PenguinEyes::Plain;
    pose.scarf_tip = neck(pose, 0.62f) + Vec2{-7, 7.5f};
}

void sit(PenguinPose& pose) {
    pose.body = {-1.6f, -10.6f};
    pose.body_rx *= 1.08f;
    pose.body_ry *= 0.88f;
    pose.body_tilt = -0.24f;
    pose.head = {2, -0.94f * pose.body_ry};
    pose.head_tilt = 0.2f;
    set_bow(pose, 2.2f, 1.4f);
    set_flippers(pose, shoulder(pose), {7.5f, 8.6f}, {5.2f, 9.2f});
    set_feet(pose, {9.2f, -1.45f}, -0.34f, {6.8f, sole}, -0.28f);
    pose.legs = 0.85f;
    pose.scarf_tip = above(neck(pose, 0.62f) + Vec2{-6.8f, 6.5f}, -1.5f);
}

void sleep(PenguinPose& pose, float t) {
    const float breath = 1 + 0.025f * std::sin(0.9f * t);
    // Breath multiplies one radius and divides the other, so the body widens as it sinks and its
    // area stays the same. Both scale what first_pose set, so a squash still shows.
    pose.body_rx *= 1.12f * breath;
    pose.body_ry *= 0.8f / breath;
    // Taken from the body_ry just scaled, to keep the body resting at the same relative depth
    // during a breath. At breath 1 without a squash, body_ry is 12.16 and the middle is at -9.
    pose.body.y = -0.74f * pose.body_ry;
    pose.body_tilt = 0.34f;
    pose.head = {2.4f, -0.7f * pose.body_ry};
    pose.head_tilt = 0.44f;
    set_bow(pose, 2, 1.2f);
    set_flippers(pose, shoulder(pose, 0.42f), {4.2f, 7.2f}, {-5.2f, 7.2f});
    set_feet(pose, {-1.6f, sole}, 0, {2.4f, sole}, 0);
    pose.eyes = PenguinEyes::HappyArcs;
    pose.legs = 0.12f;
    pose.scarf_tip = above(neck(pose, 0.56f) + Vec2{-6.5f, 5.5f}, -1.5f);
}

void dangle(PenguinPose& pose, const Penguin& penguin) {
    const float t = penguin.phase;
    pose.body.y = -37;
    // Facing undoes the mirroring, as the pose is described facing right whichever way the penguin
    // looks.
    pose.body_tilt = penguin.tilt * penguin.facing;
    pose.head_tilt = 0;
    const float flap = 4.5f * std::sin(1.4f * t);
    set_flippers(pose, shoulder(pose) - Vec2{0, 8}, {11.5f, flap}, {-11.5f, -flap});
    const float kick = 1.75f * std::sin(t);
    set_feet(pose, {-3, -23.5f + kick}, 0.25f, {3, -23.5f - kick}, -0.25f);
    pose.beak_open = 0.35f;
    pose.eyes = PenguinEyes::Wide;
    pose.scarf_tip = neck(pose, 0.68f) + Vec2{-11, 5};
}

// Progress of a belly slide, 0..1; none while it has no time of its own.
std::optional<float> slide_progress(const Penguin& penguin) {
    // Written as a negated comparison so that NaN also counts as no time, and the division below
    // never sees a zero duration.
    if (!(penguin.slide_left > 0) || !(penguin.slide_duration > 0)) return std::nullopt;
    // slide_left counts down: 0.3 left of 1.2 gives 0.75. More time left than the duration is
    // clamped to 0.
    return clamp_to(1 - penguin.slide_left / penguin.slide_duration, 0, 1);
}

void slide(PenguinPose& pose, const Penguin& penguin) {
    const float t = penguin.phase;
    const std::optional<float> progress = slide_progress(penguin);
    // Without progress these values stand, which is the full glide. Otherwise the penguin drops
    // onto its belly up to 0.16, paddles up to 0.36, glides, and gets up from 0.82.
    float lying = 1;
    float rising = 0;
    float kick = 2.4f * std::sin(t);
    if (progress && *progress < 0.16f) {
        lying = smoothstep(*progress / 0.16f);
    } else if (progress && *progress < 0.36f) {
        // One full period over this stretch: at progress 0.21 push is 1 and the kick 4.8. Where
        // push is almost zero the gentle kick from the phase remains.
        const float push = std::sin(two_pi * (*progress - 0.16f) / 0.2f);
        if (std::fabs(push) > 0.01f) kick = 4.8f * push;
    } else if (progress && *progress >= 0.82f) {
        rising = smoothstep((*progress - 0.82f) / 0.18f);
        // Lying stops at 0.15 rather than 0, so the end of the slide still keeps a trace of the
        // stretched shape.
        lying = 1 - 0.85f * rising;
    }
    pose.beak_open = progress && *progress < 0.36f ? 0.22f : 0.08f;

    pose.body = {1.2f * lying, -16.8f + 6.2f * lying - 3.5f * rising};
    pose.body_rx *= 1 - 0.1f * lying;
    pose.body_ry *= 1 + 0.14f * lying;
    // Vertical speed tips the body by up to 0.22 either way, reached at a vy of about 92. Scaling
    // by lying fades this out as the penguin gets up.
    pose.body_tilt = 1.38f * lying + 0.08f + lying * clamp_to(penguin.vy / 420, -0.22f, 0.22f);
    pose.head = {1.4f - 4.8f * lying, -(1.02f - 0.06f * lying) * pose.body_ry};
    pose.head_tilt = 0.04f * rising - 0.2f * lying;
    pose.eyes = calm_eyes(penguin);
    pose.legs = 0.85f - 0.3f * lying;
    pose.tail_wag = 1.4f * std::sin(0.9f * t);
    pose.spray = rising < 0.3f ? lying : 0.0f;
    set_bow(pose, -1.6f, 2);

    const float trailing = sole - 4.05f * lying;
    set_feet(pose, above({-(17.3f * lying + 3.7f), trailing - 0.45f * kick}, sole), -0.28f * lying,
             above({-(17.3f * lying + 1), trailing + 0.45f * kick}, sole), -0.14f * lying);
    pose.scarf_tip = neck(pose, 0.68f) + Vec2{-12.5f, -(5.6f + 1.4f * std::sin(0.7f * t))};

    const Vec2 from = shoulder(pose);
    // From here the flippers stop trailing behind and reach down in front to push the body up. The
    // spray ends slightly later, once rising reaches 0.3.
    if (rising > 0.25f) {
        pose.far_flipper = above(from + Vec2{5, 10}, -1.5f);
        pose.near_flipper = above(from + Vec2{6.5f, 11}, -1.4f);
    } else {
        set_flippers(pose, from, {-13.8f, 1.2f * std::sin(t) - 2.2f}, {-14.8f, 0.8f + 1.1f * std::cos(t)});
    }
}

// Dives into the snow, breast first, and comes up again.
void dive(PenguinPose& pose, const Penguin& penguin) {
    // state_time counts down, so progress grows from 0 to 1; 1.5 left of a bow_duration of 2 gives
    // 0.25, already fully down. The floor of 0.8 keeps the divisor above zero.
    const float progress = 1 - clamp_to(penguin.state_time / std::max(penguin.bow_duration, 0.8f), 0, 1);
    const float down = progress < 0.22f   ? smoothstep(progress / 0.22f)
                       : progress < 0.68f ? 1.0f
                                          : 1 - smoothstep((progress - 0.68f) / 0.32f);
    const float wobble = progress >= 0.22f && progress < 0.68f ? 0.16f * std::sin(1.5f * penguin.phase) : 0.0f;
    // Begins at 0.62, before down starts to fall at 0.68, so the flippers push off first. The
    // sine's argument ends at 1, leaving push at about 0.84.
    const float push = progress >= 0.62f ? std::max(0.0f, std::sin((progress - 0.62f) / 0.38f)) : 0.0f;

    pose.body = {2.5f * down, -15.8f + 4.4f * down - 2.5f * push};
    pose.body_tilt = 1.36f * down + wobble;
    pose.head = {1.4f - 4.6f * down, -0.96f * pose.body_ry};
    pose.head_tilt = 0.14f * down;
    pose.beak_open = progress < 0.55f ? 0.28f : 0.0f;
    pose.eyes = progress < 0.65f ? PenguinEyes::Wide : PenguinEyes::Open;
    set_bow(pose, 2, 1.6f);

    const Vec2 from = shoulder(pose);
    const float hanging = from.y + 10.5f;
    // Goes from hanging below the shoulder to 1.5 px above the ground as down goes from 0 to 1,
    // wherever the moving shoulder is by then.
    const float hands = hanging + down * (-1.5f - hanging);
    pose.far_flipper = {from.x + 4.5f + 3 * push, hands - 1};
    pose.near_flipper = {from.x + 2.5f + 4.5f * push, hands};
    set_feet(pose, {-(11.3f * down + 2.2f), sole - (3.45f + 1.3f * std::fabs(std::sin(14 * progress))) * down},
             -0.3f * down, {-(12.7f * down - 2.2f), sole - 1.85f * down}, -0.2f * down);
    pose.scarf_tip = above(neck(pose, 0.68f) + Vec2{-6.8f, -3.6f}, -2.2f);
}

PenguinPose first_pose(const Penguin& penguin) {
    // Half a sine wave over 0.24 of squash_time, widest in the middle: at 0.12 squash is 0.12, so
    // body_rx becomes 14.1 and body_ry 13.9.
    const float squash = penguin.squash_time > 0 ? 0.12f * std::sin(pi * penguin.squash_time / 0.24f) : 0.0f;
    PenguinPose pose;
    pose.body = {0, -15.8f};
    pose.body_rx = 12.6f * (1 + squash);
    pose.body_ry = 15.2f * (1 - 0.7f * squash);
    pose.head = {1.4f, -1.02f * pose.body_ry};
    pose.head_tilt = -0.35f;
    pose.look = penguin.look_back > 0.5f ? -1.0f : 1.0f;
    pose.eyes = penguin.blink > 0 ? PenguinEyes::HappyArcs : PenguinEyes::Open;
    set_bow(pose, 2.6f, 1.6f);
    set_feet(pose, {-2.2f, sole}, -0.28f, {2.2f, sole}, 0.2f);
    pose.legs = 0.92f;
    pose.scarf_tip = {-9.5f, -21};
    return pose;
}

// clang-format off
constexpr std::array blended_numbers{
    &PenguinPose::body_rx, &PenguinPose::body_ry, &PenguinPose::body_tilt, &PenguinPose::head_tilt,
    &PenguinPose::beak_open, &PenguinPose::flipper_bend, &PenguinPose::flipper_lift, &PenguinPose::far_foot_angle,
    &PenguinPose::near_foot_angle, &PenguinPose::legs, &PenguinPose::tail_wag, &PenguinPose::hide_head,
    &PenguinPose::hide_scarf, &PenguinPose::mound, &PenguinPose::spray,
};
// Between them the two lists hold the fields that can be mixed; look and eyes are left out because
// they switch. A new field missing here would jump halfway through a blend.
constexpr std::array blended_points{
    &PenguinPose::body, &PenguinPose::head, &PenguinPose::far_flipper, &PenguinPose::near_flipper,
    &PenguinPose::far_foot, &PenguinPose::near_foot, &PenguinPose::scarf_tip,
};
// clang-format on

}  // namespace

// Uses body and body_tilt as they are at the call, so the result doesn't follow later changes.
Vec2 PenguinPose::on_body(Vec2 offset) const {
    return body + turned(offset, body_tilt);
}

// The state is a parameter, not read from the penguin, so that a blend can ask for the previous
// state with the same phase and timers.
PenguinPose penguin_pose(const Penguin& penguin, PenguinState state, float unit) {
    PenguinPose pose = first_pose(penguin);
    const float t = penguin.phase;
    switch (state) {
        case PenguinState::Walk:
            // A pause shows as standing only while the penguin isn't fleeing; a running flee_time
            // keeps it waddling.
            penguin.pause_time > 0 && penguin.flee_time <= 0 ? stand(pose, penguin) : waddle(pose, penguin);
            break;
        case PenguinState::Slide:
            slide(pose, penguin);
            break;
        case PenguinState::Flee:
            run(pose, penguin);
            break;
        case PenguinState::Shiver:
        case PenguinState::Hop:
        case PenguinState::HappyHop:
            hop(pose, penguin, state, unit);
            break;
        case PenguinState::OnBack:
            lie_on_back(pose, t);
            break;
        case PenguinState::Call:
            call(pose);
            break;
        case PenguinState::Bow:
            dive(pose, penguin);
            break;
        case PenguinState::HeadInSnow:
            hide_head(pose, t);
            break;
        case PenguinState::Peck:
            peck(pose, t);
            break;
        case PenguinState::Sit:
            sit(pose);
            break;
        case PenguinState::Sleep:
            sleep(pose, t);
            break;
        case PenguinState::Held:
            dangle(pose, penguin);
            break;
    }
    // Until now measured on the body.
    pose.head = pose.on_body(pose.head);
    return pose;
}

PenguinPose blended_penguin_pose(const Penguin& penguin, float unit) {
    const PenguinPose next = penguin_pose(penguin, penguin.state, unit);
    // Skips the second pose when the mix would show no visible difference.
    if (penguin.pose_blend >= 0.995f || penguin.state == penguin.prev_state) return next;
    const PenguinPose last = penguin_pose(penguin, penguin.prev_state, unit);
    const float weight = smoothstep(penguin.pose_blend);
    // Supplies look and eyes, which can't be halfway: they come from the old pose below a weight
    // of 0.5 and from the new one after that.
    PenguinPose pose = weight >= 0.5f ? next : last;
    for (const auto number : blended_numbers) pose.*number = std::lerp(last.*number, next.*number, weight);
    for (const auto point : blended_points) pose.*point = mix(last.*point, next.*point, weight);
    return pose;
}
