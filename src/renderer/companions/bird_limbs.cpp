/*
 * Works out where a bird's wings begin and end, and paints its legs and the Penguin's flipper. For
 * a leg, the pose is first reduced to one side's foot, angle, alpha and dimming, and then one of
 * four painters is chosen: on its back, head in the snow, lying flat, or standing. The wing
 * functions only compute places, which the caller passes on to a painter, so it can adjust the tip
 * in between. All of it reads the shared BirdFigure in unit px and changes nothing there.
 */
#include "base/num.h"
#include "renderer/companions/bird_figure.h"
#include "renderer/companions/colours.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr ShadeColors penguin_foot{{0.98f, 0.62f, 0.2f}, {0.82f, 0.42f, 0.08f}};
constexpr ShadeColors duckling_foot{{0.99f, 0.68f, 0.28f}, {0.86f, 0.48f, 0.13f}};
constexpr ShadeColors boot{{0.94f, 0.24f, 0.28f}, {0.68f, 0.12f, 0.16f}};
constexpr Rgb trim{0.96f, 0.96f, 0.98f};
constexpr Rgb trim_dot{1.0f, 0.98f, 0.98f};

// One leg, with the values of its side already picked, so the painters need not ask which side
// they paint except for the paddling rhythm. It refers to the figure and must not outlive it.
struct BirdLeg {
    const BirdFigure& bird;
    Vec2 foot;
    float angle = 0;
    bool far = false;
    float alpha = 1;
    float dim = 1;  // of the far leg

    UnitBrush brush() const { return bird.brush; }
    ShadeColors skin() const { return dimmed(bird.penguin ? penguin_foot : duckling_foot, dim); }
    ShadeColors boots() const { return dimmed(boot, dim); }
    // Mirrors before turning, so a positive `ahead` points where the body faces in either
    // direction.
    Vec2 at(Vec2 from, float ahead, float lower) const { return from + turned({ahead * bird.facing, lower}, angle); }
};

// Three toes side by side, `ahead` from the foot's middle.
void draw_toes(const BirdLeg& leg, Vec2 foot, float ahead, float rx, float ry, float alpha) {
    // The outer toes are shifted by 0.405 px and turned by 0.126 rad, so the three fan out instead
    // of covering one another.
    for (const float side : {-1.0f, 0.0f, 1.0f}) {
        leg.brush().ellipse(leg.at(foot, ahead, 0.405f * side), rx, ry, leg.angle + 0.126f * side * leg.bird.facing,
                            leg.skin(), alpha);
    }
}

// On its back the legs stand up from the belly and paddle.
void draw_paddling_leg(const BirdLeg& leg, float hip_line, float leg_length, float lift) {
    // Each point is a blend by `lift`: at 0 the leg is placed as if standing, at 1 it rises from
    // the belly. That makes rolling over continuous.
    const BirdFigure& bird = leg.bird;
    const float f = bird.facing;
    const float x = leg.foot.x;
    // Radii at the hip, the knee and the foot; the Penguin's leg tapers while the Duckling's
    // widens into the boot.
    const std::array<float, 3> radii = bird.penguin ? std::array{1.8f, 1.6f, 1.45f} : std::array{1.7f, 1.75f, 1.85f};
    const ShadeColors colours = bird.penguin ? leg.skin() : leg.boots();
    // For the Penguin the smaller y wins, which keeps the hip at least leg_length above the foot
    // even when the body sinks low.
    const Vec2 start{bird.penguin ? x : x - 0.6f * f,
                     bird.penguin ? std::min(hip_line, leg.foot.y - leg_length) : hip_line};
    const Vec2 belly = bird.pose.body + Vec2{(bird.penguin ? 2.8f : 2.4f) * f, -0.32f * bird.pose.body_rx};
    const Vec2 hip = mix(start, belly, lift);
    const Vec2 end{x, leg.foot.y - (1.0f - lift)};
    // The knee is a little short of halfway and bends back and up only as far as the leg is
    // lifted.
    const Vec2 knee = mix(hip, end, 0.46f) - Vec2{1.4f * f, 0.8f} * lift;
    leg.brush().capsule(hip, radii[0], knee, radii[1], colours, 0.99f * leg.alpha);
    leg.brush().capsule(knee, radii[1], end, radii[2], colours, 0.99f * leg.alpha);

    // The far leg is half a turn out of phase, so one foot goes up while the other goes down.
    const float paddle = std::cos(4.2f * bird.clock + (leg.far ? pi : 0.0f));
    const Vec2 centre =
        mix(Vec2{x + (bird.penguin ? 2.1f : 1.8f) * f, leg.foot.y - 0.85f}, Vec2{x - 1.6f * f, end.y - 0.5f}, lift);
    // Fully lifted, the foot swings between 0.12 and 0.68 rad; without lift it lies level.
    const float angle = lift * (0.28f * paddle + 0.4f) * f;
    leg.brush().ellipse(centre, bird.penguin ? 3.6f : 3.4f, bird.penguin ? 1.25f : 1.65f, angle, colours,
                        0.99f * leg.alpha);
    if (!bird.penguin) {
        const auto on_boot = [&](float ahead, float lower) { return centre + turned({ahead * f, lower}, angle); };
        leg.brush().line(on_boot(-2.8f, -1), on_boot(2.8f, -1), 0.8f, scaled(trim, leg.dim), 0.85f * leg.alpha);
        leg.brush().disc(on_boot(0.9f, 0.5f), 0.5f, scaled(trim_dot, leg.dim), 0.92f * leg.alpha);
    }
}

// Kicking behind while the head is in the snow.
void draw_kicking_leg(const BirdLeg& leg) {
    const BirdFigure& bird = leg.bird;
    // The hip is taken on the body, so it follows the body's turn as the bird tips over.
    const Vec2 hip = bird.on_body(bird.penguin ? 1.4f : 1.8f, 0.46f * bird.pose.body_ry);
    if (bird.penguin) {
        leg.brush().capsule(hip, 1.8f, leg.foot, 1.5f, leg.skin());
        // Negative offsets lay the foot out backward from the ankle, the reverse of a standing
        // foot.
        leg.brush().ellipse(leg.at(leg.foot, -1.8f, 0), 3.6f, 1.25f, leg.angle, leg.skin());
        draw_toes(leg, leg.foot, -3.8f, 1.3f, 0.62f, 0.98f);
        return;
    }
    leg.brush().capsule(hip, 1.8f, leg.foot, 1.85f, leg.boots());
    leg.brush().ellipse(leg.at(leg.foot, -1.4f, 0), 3.4f, 1.6f, leg.angle, leg.boots());
    leg.brush().line(leg.at(leg.foot, 1.2f, -0.9f), leg.at(leg.foot, -3.8f, -0.9f), 0.8f, scaled(trim, leg.dim), 0.85f);
    leg.brush().disc(leg.at(leg.foot, -0.6f, 0.8f), 0.55f, scaled(trim_dot, leg.dim), 0.92f);
}

// Stretched out behind a Duckling that lies flat.
void draw_trailing_boot(BirdLeg leg) {
    const BirdFigure& bird = leg.bird;
    // Replaces the angle from the pose in this function's own copy of the leg; the calls to at()
    // below then use the new one.
    leg.angle = -0.32f * bird.facing;
    leg.brush().capsule(bird.on_body(0, 0.52f * bird.pose.body_ry), 1.7f, leg.foot + Vec2{1.4f * bird.facing, 0}, 1.8f,
                        leg.boots());
    leg.brush().ellipse(leg.at(leg.foot, -1, 0), 3.2f, 1.5f, leg.angle, leg.boots());
    leg.brush().line(leg.at(leg.foot, 1.2f, 0.9f), leg.at(leg.foot, -3.4f, 0.9f), 0.75f, scaled(trim, leg.dim), 0.85f);
}

void draw_standing_leg(const BirdLeg& leg, float hip_line, float leg_length) {
    const BirdFigure& bird = leg.bird;
    const float f = bird.facing;
    // The shaft is dropped at a higher alpha than the foot, so in a deepening crouch the foot is
    // the last to go.
    const bool has_shaft = leg.alpha > 0.05f;
    if (bird.penguin) {
        // The hip is set 52% of the way from the body's middle to the foot: a foot 5 px ahead
        // gives a hip 2.6 px ahead.
        const Vec2 hip{bird.pose.body.x + 0.52f * (leg.foot.x - bird.pose.body.x),
                       std::min(hip_line, leg.foot.y - leg_length)};
        const Vec2 foot = leg.foot - Vec2{0, 0.85f};
        if (has_shaft) leg.brush().capsule(hip, 1.8f, leg.foot - Vec2{0, 1}, 1.5f, leg.skin(), 0.99f * leg.alpha);
        if (leg.alpha <= 0.02f) return;
        leg.brush().ellipse(leg.at(foot, 2, 0), 3.8f, 1.25f, leg.angle, leg.skin(), 0.99f * leg.alpha);
        draw_toes(leg, foot, 4.2f, 1.4f, 0.65f, 0.98f * leg.alpha);
        return;
    }
    const Vec2 foot = leg.foot - Vec2{0, 1.3f};
    if (has_shaft) {
        const float reach = 0.6f * bird.pose.body_rx;  // of the hip, or a long step would tear the leg off
        // With body_rx 10 the limit is 6 px, so a foot 9 px ahead, which asks for 8.6, gets its
        // hip at 6.
        const float ahead = clamp_to(leg.foot.x - 0.4f * f - bird.pose.body.x, -reach, reach);
        leg.brush().capsule({bird.pose.body.x + ahead, std::min(hip_line, leg.foot.y - 4.5f)}, 1.8f,
                            leg.foot - Vec2{0, 1.8f}, 1.9f, leg.boots(), 0.99f * leg.alpha);
    }
    if (leg.alpha <= 0.02f) return;
    leg.brush().ellipse(leg.at(foot, 1.4f, 0), 3.5f, 1.65f, leg.angle, leg.boots(), 0.99f * leg.alpha);
    leg.brush().line(leg.at(foot, -1.4f, 1), leg.at(foot, 4.2f, 1), 0.8f, scaled(trim, leg.dim), 0.85f * leg.alpha);
    leg.brush().disc(leg.at(foot, 0.6f, -1), 0.55f, scaled(trim_dot, leg.dim), 0.92f * leg.alpha);
    leg.brush().disc(leg.at(foot, 2.3f, 0), 0.5f, scaled(trim_dot, leg.dim), 0.92f * leg.alpha);
}

// Where the Penguin's wing ends beside its shoulder.
Vec2 penguin_wing(const BirdFigure& bird, float spread, float flap) {
    // The result is an offset from the shoulder, turned by only part of the body's angle. A deep
    // crouch tucks the wing in and ignores the flap.
    const float f = bird.facing;
    const float angle = 0.78f * bird.pose.body_angle;
    if (bird.pose.crouch > 0.4f) return turned({-(1.4f * spread + 2.6f) * f, 7.8f - 1.8f * spread}, angle);
    // Closed, the tip is 4.6 px behind and 11.6 below the shoulder; fully spread it is 10.6 behind
    // and 3.4 above.
    const Vec2 rest{-6.0f * spread - 4.6f, 11.6f - 15.0f * spread};
    if (std::fabs(flap) <= 0.001f) return turned({rest.x * f, rest.y}, angle);

    // Halfway through spreading the resting tip comes within 9 px of the shoulder, so a floor
    // keeps the wing from shrinking while it flaps.
    const float reach = std::max(length_of(rest), 12.2f);
    // The arguments are x, then y, so the angle counts from straight down and is negative behind
    // the bird. That is why sine gives x and cosine gives y below.
    const float from = std::atan2(rest.x, rest.y);
    // The flap swings from rest toward 0.34 rad ahead or 0.96 behind. For a closed wing at -0.38,
    // a flap of 0.5 gives about -0.02, nearly straight down.
    const float turn = from + std::fabs(flap) * ((flap > 0 ? 0.34f : -0.96f) - from);
    return turned({f * reach * std::sin(turn), reach * std::cos(turn)}, angle);
}

}  // namespace

Vec2 bird_shoulder(const BirdFigure& bird) {
    return bird.penguin ? bird.on_body(-1.4f, -0.2f * bird.pose.body_ry)
                        : bird.on_body(0.6f, -0.24f * bird.pose.body_ry);
}

// The first case that fits wins, so the order ranks them: gestures toward the face come before
// lying poses, and those before the ordinary wing.
Vec2 bird_wing_tip(const BirdFigure& bird, bool far) {
    const BirdPose& pose = bird.pose;
    const Vec2 shoulder = bird_shoulder(bird);
    const float f = bird.facing;
    const float a = bird.overlay.a;
    const float spread = pose.wing_spread * (far ? 0.85f : 1.0f);
    // Only the near wing scratches; the far one goes on to the cases below.
    if (!far && bird.pet.action == PetAction::Scratching && bird.has_head()) {
        return pose.head + Vec2{-2.2f * pose.look, 1.3f + 1.1f * std::sin(2.4f * bird.clock)};
    }
    if (bird.overlay.kind == PoseOverlayKind::PawsToFace) {
        return pose.head + Vec2{(far ? 3.5f : 2.8f) * pose.look, 1.5f * a - 0.5f};
    }
    if (bird.overlay.kind == PoseOverlayKind::SnowAngel && pose.posture < -0.5f) {
        // The wings sweep to opposite sides. With a at 1 and no flag the near tip is 11.5 px
        // behind the shoulder and the far one 10.35 ahead, both 12 px above it.
        const float wave = !far ? a : bird.overlay.flag != 0 ? -0.45f * a : -0.9f * a;
        return shoulder + Vec2{-11.5f * wave * f, -7.5f * std::fabs(a) - 4.5f};
    }
    if (pose.posture > 0.5f) return shoulder + Vec2{-11.0f * f, 1.0f - 3.0f * spread};
    if (pose.posture < -0.5f) return shoulder + Vec2{(2.5f * spread + 1.8f) * f, -4.8f * spread - 4.2f};
    if (!bird.penguin) {
        return shoulder + turned({-(2.0f * spread + 8.4f) * f, 2.6f - 9.2f * spread}, 0.45f * pose.body_angle);
    }
    // Tipped by more than about 60 degrees, the Penguin's tips are measured from the feet line and
    // no longer follow spread or flap.
    if (std::fabs(pose.body_angle) > 1.05f) {
        return {pose.body.x - (far ? 4.2f : 6.4f) * f, bird.feet_y - (far ? 3.8f : 3.0f)};
    }
    const Vec2 tip = shoulder + penguin_wing(bird, spread, far ? pose.far_flap : pose.near_flap);
    // Keeps the tip from sinking below the line of the feet.
    return {tip.x, std::min(tip.y, bird.feet_y - 1.2f)};
}

void draw_bird_leg(const BirdFigure& bird, bool far) {
    const BirdPose& pose = bird.pose;
    // Only a negative posture, on the back, lifts the legs.
    const float lift = clamp_to(-pose.posture, 0.0f, 1.0f);
    // Legs are in full view up to a crouch of 0.5 and gone from 0.8 on; 0.65 gives half.
    const float seen = clamp_to((0.8f - pose.crouch) / 0.3f, 0.0f, 1.0f);
    // The hips move up to the body's middle as the bird lies down to either side of upright.
    const float hip_line = pose.body.y + 0.72f * pose.body_ry * (1.0f - std::min(1.0f, std::fabs(pose.posture)));
    const float leg_length = (1.0f - 0.72f * pose.crouch) * (bird.penguin ? 5.6f : 7.4f);
    // Lift pulls alpha toward 0.99, so the legs of a bird on its back show even if it is crouched.
    const BirdLeg leg{bird, far ? pose.far_foot : pose.near_foot, far ? pose.far_foot_angle : pose.near_foot_angle,
                      far,  seen + (0.99f - seen) * lift,         far ? 0.76f : 1.0f};
    // Being on its back goes before the other tests. So the fabs of the Duckling's test further
    // down is reached only by positive postures beyond 0.5.
    if (lift > 0.05f) {
        draw_paddling_leg(leg, hip_line, leg_length, lift);
    } else if (pose.head_hidden > 0.5f) {
        draw_kicking_leg(leg);
    } else if (!bird.penguin && std::fabs(pose.posture) > 0.5f) {
        draw_trailing_boot(leg);
    } else {
        draw_standing_leg(leg, hip_line, leg_length);
    }
}

void draw_penguin_flipper(const BirdFigure& bird, Vec2 shoulder, Vec2 tip) {
    const Vec2 middle = (shoulder + tip) * 0.5f - Vec2{1.1f * bird.facing, 0};
    const Vec2 way = unit(tip - middle, 1.0f / bird.brush.scale);
    // Half the width of the blade at its root, close to the radius of 2.4 where the upper part
    // ends, so the two join without a step.
    const Vec2 across = Vec2{-way.y, way.x} * 2.3f;
    bird.brush.capsule(shoulder, 2.9f, middle, 2.4f, {{0.28f, 0.37f, 0.5f}, {0.1f, 0.14f, 0.22f}});
    bird.brush.triangle(middle + across, middle - across, tip, {0.1f, 0.14f, 0.22f}, 0.99f);
    bird.brush.line(shoulder - Vec2{0, 0.9f}, tip, 0.9f, {0.65f, 0.74f, 0.86f}, 0.4f);
}
