/*
 * Draws a penguin and the ones that follow it, each from a blended pose. draw_one places the
 * figure, builds one frame for the body and another for the head, gathers them in a PenguinFigure
 * and hands that to the painters of the parts. Paint order stands in for depth: shadow, mound, far
 * limbs, body, head with scarf, near limbs, spray. The pose is in figure px from the ground
 * between the feet, with y down, so places above the ground are negative. Size also decides the
 * plumage and whether there are earmuffs.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/face_parts.h"
#include "renderer/companions/colours.h"
#include "renderer/fox_and_visitors/figures.h"
#include "renderer/fox_and_visitors/part_frame.h"
#include "renderer/fox_and_visitors/penguin_pose.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr ShadeColors belly{{0.99f, 0.99f, 1.0f}, {0.84f, 0.89f, 0.96f}};
constexpr ShadeColors feet{{0.99f, 0.66f, 0.16f}, {0.84f, 0.43f, 0.06f}};
constexpr ShadeColors scarf{{0.9f, 0.17f, 0.22f}, {0.64f, 0.09f, 0.14f}};
constexpr ShadeColors snow{{0.98f, 0.99f, 1.0f}, {0.78f, 0.88f, 0.98f}};

// Sheen is the paler tone laid thinly over the back of the coat.
struct Plumage {
    ShadeColors coat;
    Rgb sheen;
};

constexpr Plumage dark_plumage{{{0.19f, 0.24f, 0.36f}, {0.07f, 0.09f, 0.16f}}, {0.36f, 0.45f, 0.64f}};
constexpr Plumage fluffy_plumage{{{0.4f, 0.46f, 0.58f}, {0.23f, 0.27f, 0.36f}}, {0.56f, 0.63f, 0.76f}};

// One penguin; lengths are figure px from the ground between its feet.
struct PenguinFigure {
    // Held by reference, so the figure must not outlive the penguin it was made from.
    const Penguin& penguin;
    PartFrame frame;
    // Separate from the body's frame, because the head can look the other way and has its own
    // tilt.
    PartFrame head;
    PenguinPose pose;
    Plumage plumage;
    bool smallest = false;
};

void draw_flipper(const PenguinFigure& figure, Vec2 from, Vec2 tip, ShadeColors colours) {
    const PenguinPose& pose = figure.pose;
    // This point pulls the curve without lying on it: halfway along, the flipper is bowed by half
    // of bend and lift.
    const Vec2 bow = (from + tip) * 0.5f + Vec2{pose.flipper_bend, -pose.flipper_lift};
    const auto along = [&](float t) { return mix(mix(from, bow, t), mix(bow, tip, t), t); };
    const Vec2 elbow = along(0.34f);
    const Vec2 wrist = along(0.68f);
    // Neighbouring capsules share the radius at their joint (2.85 at the elbow, 2.05 at the
    // wrist), so the outline has no steps.
    figure.frame.capsule(from, 2.55f, elbow, 2.85f, colours);
    figure.frame.capsule(elbow, 2.85f, wrist, 2.05f, colours);
    figure.frame.capsule(wrist, 2.05f, tip, 0.85f, colours);
    const Rgb light = colours.light;
    const Rgb edge{std::min(light.r + 0.26f, 1.0f), std::min(light.g + 0.28f, 1.0f), std::min(light.b + 0.34f, 1.0f)};
    figure.frame.capsule(elbow + Vec2{0.7f, -0.8f}, 0.75f, wrist + Vec2{0.49f, -0.56f}, 0.45f, {edge, light}, 0.3f);
}

void draw_foot(const PenguinFigure& figure, Vec2 heel, float angle, ShadeColors colours) {
    const PartFrame foot = figure.frame.turned_at(heel, angle);
    // The web goes first, so that the three toes lie over it.
    foot.triangle({0, 0}, {4.5f, -0.95f}, {4.5f, 0.95f}, mix(colours.shade, colours.light, 0.15f), 0.94f);
    foot.ellipse({1.4f, 0}, 3.6f, 1.15f, colours);
    foot.ellipse({3.7675f, -0.836f}, 1.7f, 0.72f, colours, 0.99f, -0.152f);
    foot.ellipse({4.1f, 0}, 1.7f, 0.72f, colours);
    foot.ellipse({3.7675f, 0.836f}, 1.7f, 0.72f, colours, 0.99f, 0.152f);
}

struct LegLook {
    float hip;    // beside the body's middle
    // A fraction of the way from hip to ankle. It has to stay below the knee's 0.62, or the upper
    // part of the leg would run backwards.
    float start;  // the part that the body hides
    ShadeColors colours;
};

void draw_leg(const PenguinFigure& figure, Vec2 heel, const LegLook& look) {
    const PenguinPose& pose = figure.pose;
    if (pose.legs <= 0.08f) return;
    const Vec2 hip = pose.on_body({look.hip, 0.72f * pose.body_ry});
    const Vec2 ankle = heel - Vec2{0, 0.6f};
    const Vec2 knee = mix(hip, ankle, 0.62f);
    // A body tilted by more than 0.55 rad hides less of the leg, so the leg is drawn from nearer
    // the hip.
    const float start = std::fabs(pose.body_tilt) > 0.55f ? 0.16f : look.start;
    figure.frame.capsule(mix(hip, ankle, start), 1.65f, knee, 1.45f, look.colours, 0.98f * pose.legs);
    figure.frame.capsule(knee, 1.45f, ankle, 1.15f, look.colours, 0.98f * pose.legs);
}

void draw_body(const PenguinFigure& figure) {
    const PenguinPose& pose = figure.pose;
    const Plumage& plumage = figure.plumage;
    const float rx = pose.body_rx;
    const float ry = pose.body_ry;
    // The tail is painted in the figure's frame, where the ground is level at y = 0: its ends are
    // held above by their own radius, so it touches the ground at most. The rest turns with the
    // body.
    const PartFrame body = figure.frame.turned_at(pose.body, pose.body_tilt);
    // On its back the tail lies on the ground.
    figure.frame.capsule(above(pose.on_body({-0.74f * rx, 0.56f * ry}), -2.7f), 2.7f,
                         above(pose.on_body({-1.18f * rx, 0.42f * ry + pose.tail_wag}), -0.9f), 0.9f, plumage.coat);
    // Reaches from 0.68 ry above the middle to exactly ry below it; the capsule after it forms the
    // chest and shoulders.
    body.ellipse({0, 0.16f * ry}, rx, 0.84f * ry, plumage.coat);
    body.capsule({0, 0.16f * ry}, 0.93f * rx, {0.6f, -0.58f * ry}, 0.68f * rx, plumage.coat);
    body.ellipse({-0.46f * rx, -0.12f * ry}, 0.36f * rx, 0.62f * ry, {plumage.sheen, plumage.coat.light}, 0.32f);
    body.glow({-0.24f * rx, -0.26f * ry}, 0.42f * rx, {1, 1, 1}, 0.1f, 0.25f);
    body.ellipse({0.28f * rx, 0.18f * ry}, 0.66f * rx, 0.74f * ry, belly);
    body.capsule({0.28f * rx, 0.18f * ry}, 0.6f * rx, {0.28f * rx, -0.5f * ry}, 0.44f * rx, belly);
}

void draw_beak(const PenguinFigure& figure) {
    const PartFrame& head = figure.head;
    const float open = figure.pose.beak_open;
    const Vec2 corner{6.8f, 0.9f};
    const Vec2 tip{12.2f, 0.4f};
    // The lower half drops with `open`, from 1.4 when shut to 3.4 at 1, while the corner stays
    // where both halves meet.
    const Vec2 lower_tip{10.8f, 2 * open + 1.4f};
    // The inside of the mouth comes before both halves, so their edges cover its border.
    if (open > 0.08f) head.triangle(corner, tip, lower_tip, {0.44f, 0.1f, 0.12f}, 0.96f);
    head.triangle({6.8f, -1.3f}, corner, tip, {0.99f, 0.66f, 0.14f}, 0.99f);
    head.triangle(corner, {6.4f, 1.8f * open + 2.2f}, lower_tip, {0.86f, 0.44f, 0.08f}, 0.99f);
}

void draw_penguin_eye(const PenguinFigure& figure) {
    constexpr Rgb white{0.98f, 0.99f, 1.0f};
    constexpr Rgb pupil{0.08f, 0.09f, 0.13f};
    const PartFrame& head = figure.head;
    // Upright, so the pupil's offset doesn't turn with the head, while the glints are placed in
    // the head's own frame.
    const PartFrame eye = head.upright({3.8f, -1.2f});
    switch (figure.pose.eyes) {
        case PenguinEyes::Wide:
            eye.disc({0, 0}, 2.95f, {0.99f, 0.99f, 1.0f}, 0.99f);
            eye.disc({-0.35f, 0}, 1.45f, pupil, 0.99f);
            head.disc({4.2f, -1.9f}, 0.65f, {1, 1, 1}, 0.96f);
            break;
        case PenguinEyes::HappyArcs:
            head.line({1.9f, -1.4f}, {3.8f, -0.5f}, 1.15f, {0.88f, 0.93f, 1.0f}, 0.94f);
            head.line({3.8f, -0.5f}, {5.7f, -1.4f}, 1.15f, {0.88f, 0.93f, 1.0f}, 0.94f);
            break;
        case PenguinEyes::Plain:
            eye.disc({0, 0}, 2.55f, white, 0.99f);
            eye.disc({0.15f, 0}, 1.65f, pupil, 0.99f);
            head.disc({4.4f, -1.8f}, 0.68f, {1, 1, 1}, 0.97f);
            break;
        case PenguinEyes::Open:
            eye.disc({0, 0}, 2.55f, white, 0.99f);
            eye.disc({0.15f, 0}, 1.65f, pupil, 0.99f);
            head.disc({4.35f, -1.8f}, 0.66f, {1, 1, 1}, 0.97f);
            head.disc({3.3f, -0.5f}, 0.3f, {1, 1, 1}, 0.85f);
            break;
    }
}

// The head, the earmuffs' band and the scarf's chin are all measured from this, so they change
// together.
constexpr float head_radius = 9.4f;

void draw_earmuffs(const PenguinFigure& figure) {
    constexpr int steps = 7;
    const PartFrame& head = figure.head;
    const Vec2 pad{-2.2f, -0.3f};
    Vec2 last = pad;
    for (int i = 0; i < steps; ++i) {
        // Starts at the back of the head, 1.07 rad from the top, and ends at the top itself, where
        // i = 6 leaves just -pi / 2. The first line joins the pad to the rim, and the pad is
        // painted over its beginning.
        const float angle = -1.25f * static_cast<float>(steps - 1 - i) / steps - pi / 2;
        const Vec2 next = Vec2{std::cos(angle), std::sin(angle)} * (0.94f * head_radius) - Vec2{0.2f, 0.2f};
        head.line(last, next, 1.4f, {0.58f, 0.3f, 0.18f}, 0.97f);
        last = next;
    }
    head.ellipse(pad, 2.8f, 3.2f, {{1.0f, 0.82f, 0.32f}, {0.8f, 0.52f, 0.14f}});
    head.ellipse(pad + Vec2{0.3f, -0.3f}, 1.8f, 2.1f, {{1.0f, 0.9f, 0.5f}, {0.94f, 0.72f, 0.26f}}, 0.85f);
}

void draw_scarf(const PenguinFigure& figure) {
    const PenguinPose& pose = figure.pose;
    const PartFrame& frame = figure.frame;
    const Vec2 throat = pose.on_body({0.6f, -0.6f * pose.body_ry});
    // The head's tilt is applied by hand, since the scarf is worked out in the figure's frame and
    // joins body and head.
    const Vec2 chin = pose.head + turned({0, 0.78f * head_radius}, pose.head_tilt);
    const Vec2 knot = mix(throat, chin, 0.45f);
    const Vec2 tip = pose.scarf_tip;
    // The hanging end goes first, so the band covers where it starts.
    frame.capsule(knot + Vec2{-2.4f, 0.4f}, 2, tip, 1.65f, scarf, 0.98f);
    frame.line(tip + Vec2{-1, 0.8f}, tip + Vec2{1, 0.8f}, 0.75f, {0.98f, 0.8f, 0.34f}, 0.88f);

    const Vec2 up = pose.head - knot;
    // The band lies across the neck: with the head straight above the knot, atan2 gives -pi / 2
    // and the band is level. When the two are within 1 px the direction means little, so half the
    // body's tilt is used.
    const float band_angle = dot(up, up) > 1 ? std::atan2(up.y, up.x) + pi / 2 : 0.5f * pose.body_tilt;
    const PartFrame band = frame.turned_at(knot, band_angle);
    band.ellipse({0, 0}, 6.6f, 2.2f, scarf);
    for (const float place : {-2.8f, 0.0f, 2.8f}) {
        band.line({place - 0.4f, -1.4f}, {place + 0.4f, 1.4f}, 0.65f, {0.98f, 0.82f, 0.36f}, 0.55f);
    }
}

void draw_breath(const PenguinFigure& figure) {
    const Penguin& penguin = figure.penguin;
    const float breath = std::sin(0.7f * penguin.phase);
    // Breath shows just while the penguin is awake, pausing and not fleeing.
    if (penguin.state == PenguinState::Sleep || penguin.pause_time <= 0 || penguin.flee_time > 0) return;
    if (breath <= 0.35f) return;
    // Goes from 0 to 1 as the sine climbs from 0.35 to its peak. At 0.675 it is 0.5: the puff is
    // 17 px to the side the head looks and 3.5 up, with radius 3.35 and alpha 0.17.
    const float p = (breath - 0.35f) / 0.65f;
    const Vec2 mouth = figure.pose.head + Vec2{figure.pose.look * (8 * p + 13), -(5 * p + 1)};
    figure.frame.soft_disc(mouth, 2.5f * p + 2.1f, {0.9f, 0.95f, 1.0f}, 0.34f * (1 - p));
}

// An exclamation mark.
void draw_fright(const PenguinFigure& figure) {
    if (figure.penguin.flee_time <= 0 || figure.penguin.startle_time <= 0) return;
    // Placed in the figure's frame, so the mark stays upright however the head is tilted.
    const Vec2 mark = figure.pose.head - Vec2{0, 17};
    figure.frame.line(mark - Vec2{0, 7.5f}, mark - Vec2{0, 2}, 2.2f, {1.0f, 0.84f, 0.24f}, 0.98f);
    figure.frame.disc(mark + Vec2{0, 1}, 1.3f, {1.0f, 0.84f, 0.24f}, 0.98f);
}

void draw_head(const PenguinFigure& figure) {
    // A hidden head takes the scarf, the breath and the fright mark with it, as they are all drawn
    // from here.
    if (figure.pose.hide_head >= 0.5f) return;
    const PartFrame& head = figure.head;
    head.ellipse({0, 0}, 1.02f * head_radius, 0.96f * head_radius, figure.plumage.coat);
    head.glow({-2.2f, -0.28f * head_radius}, 0.45f * head_radius, {0.85f, 0.92f, 1.0f}, 0.12f, 0.25f);
    head.glow({2.5f, 2.2f}, 3, {0.98f, 0.52f, 0.62f}, 0.34f, 0.22f);
    draw_beak(figure);
    draw_penguin_eye(figure);
    if (figure.smallest) draw_earmuffs(figure);
    if (figure.pose.hide_scarf < 0.5f) draw_scarf(figure);
    draw_breath(figure);
    draw_fright(figure);
}

void draw_spray(const PenguinFigure& figure) {
    if (figure.pose.spray <= 0.08f) return;
    // Spray may go above 1, but the alpha must not follow it.
    const float strength = std::min(figure.pose.spray, 1.0f);
    figure.frame.ellipse({6.5f, -1.4f}, 7.2f, 2.1f, snow, 0.88f * strength);
    for (int i = 0; i < 6; ++i) {
        const auto n = static_cast<float>(i);
        // The offset by n keeps the lumps from moving together. Each sits about 3.4 px further
        // back than the last and is smaller and fainter; the fabs below keeps their centres at
        // least 1.4 px above the ground.
        const float z = std::sin(1.15f * n + 1.4f * figure.penguin.phase);
        const float v = std::cos(0.9f * n + 1.4f * figure.penguin.phase);
        const float size = std::max(2.3f - 0.24f * n, 0.85f);
        figure.frame.ellipse({-(1.4f * z + 3.4f * n + 7.5f), -(1.35f * n + 1.4f + 2.2f * std::fabs(v))}, 1.2f * size,
                             0.9f * size, snow, (0.92f - 0.08f * n) * strength, -0.3f);
    }
}

void draw_one(const PixelBuffer& target, const Penguin& penguin, float ground_y, float scale) {
    const float feet_y = feet_at(penguin.y, ground_y);
    const Vec2 place{penguin.x * scale, feet_y * scale};
    // A place that isn't finite is dropped here, before anything is painted from it.
    if (!penguin.active || !std::isfinite(place.x) || !std::isfinite(place.y)) return;

    // The clamped size counts from here on: below 0.7 the penguin is one of the smallest, with
    // fluffy plumage and earmuffs.
    const float size = clamp_to(penguin.size, 0.45f, 1.4f);
    const float unit = scale * size;
    const PenguinPose pose = blended_penguin_pose(penguin, unit);
    const PartFrame frame(target, place, unit, penguin.facing);
    const bool smallest = size < 0.7f;
    const PenguinFigure figure{
        penguin,
        frame,
        {target, frame.at(pose.head), unit, penguin.facing * pose.look, penguin.facing * pose.head_tilt},
        pose,
        smallest ? fluffy_plumage : dark_plumage,
        smallest};

    // On a window the surface is at the feet, so the shadow falls there and not on the ground far
    // below.
    const float surface_y = penguin.window ? feet_y : ground_y;
    // Adds the height of the feet over the surface and that of a body raised beyond 15.8 px: a
    // body at -20 with size 1 adds 4.2.
    const float height = std::max(0.0f, surface_y - feet_y) + std::max(0.0f, -15.8f - pose.body.y) * size;
    const bool lying = penguin.sliding || penguin.state == PenguinState::Bow;
    draw_ground_shadow(target, {frame.at(pose.body).x, surface_y * scale}, lying ? 19.5f : 15.5f, unit, height);

    const ShadeColors coat = figure.plumage.coat;
    const ShadeColors far_leg{scaled(coat.shade, 0.78f), scaled(coat.shade, 0.72f)};
    // The near leg is painted over the body, so it begins 0.44 of the way down to look as if it
    // came out from under it.
    const LegLook near_leg{0.8f, 0.44f, {coat.shade, scaled(coat.shade, 0.88f)}};
    if (pose.mound > 0.5f) frame.ellipse({0, -3.2f}, 15, 5.2f, {{0.97f, 0.99f, 1.0f}, {0.8f, 0.88f, 0.96f}}, 0.98f);
    // The far limbs come before the body and in darker tones, which sets them apart from the near
    // ones.
    draw_leg(figure, pose.far_foot, {-1, 0.42f, far_leg});
    draw_foot(figure, pose.far_foot, pose.far_foot_angle, dimmed(feet, 0.76f));
    draw_flipper(figure, pose.on_body({1.5f, -0.46f * pose.body_ry}), pose.far_flipper, dimmed(coat, 0.74f));
    draw_body(figure);
    draw_head(figure);
    draw_flipper(figure, pose.on_body({-1.4f, -0.34f * pose.body_ry}), pose.near_flipper, coat);
    draw_leg(figure, pose.near_foot, near_leg);
    draw_foot(figure, pose.near_foot, pose.near_foot_angle, feet);
    draw_spray(figure);
}

}  // namespace

void draw_penguin(const PixelBuffer& target, const Penguin& leader, float ground_y, float scale) {
    // Followers go first, so the leader is painted over them. They are drawn even when the leader
    // itself is inactive, and their own followers come along through the recursion.
    for (const Penguin& chick : leader.followers) draw_penguin(target, chick, ground_y, scale);
    draw_one(target, leader, ground_y, scale);
}
