/*
 * Builds the pose of a fox and paints it from back to front. draw_fox hands the pose to a
 * short-lived PosedFox, whose paint() sets the order of the layers. The parts read the same pose,
 * head frame, feet point and tuck, so they fit together without passing anything on. Legs, tail
 * and head go to draw functions declared elsewhere. y grows downwards, and steps ahead are
 * multiplied by the facing, which mirrors the fox.
 */
#include "renderer/fox_and_visitors/fox_body.h"

#include "base/num.h"
#include "base/vectors.h"
#include "renderer/companions/colours.h"
#include "renderer/fox_and_visitors/fox_parts.h"
#include "world/poses/fox_pose.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// A posed fox while it is painted.
class PosedFox {
public:
    // Keeps references to brush, fox and pose, so all three must outlive this object.
    PosedFox(const UnitBrush& with, const Fox& posing, const FoxPose& posed, float ground)
        : brush(with),
          fox(posing),
          pose(posed),
          head(fox_head_of(posed)),
          feet{posing.x, posing.feet_y(ground)},
          ground_y(ground),
          f(posed.body_facing),
          tuck(std::max(posed.tuck_hind, posed.tuck_front)) {}

    // Later calls cover earlier ones, so their order is the depth. The tail has three places here,
    // but their conditions exclude one another and it is painted exactly once. With tail_wrap 0.6
    // and curl 0.3 it lies over the legs and under the head; with curl 0.8 it lies over the head
    // too.
    void paint() const {
        if (pose.curl > 0.05f) lantern();
        shadow();
        const bool tail_in_front = pose.tail_wrap > 0.45f;
        const bool tail_over_face = pose.curl > 0.5f;
        if (!tail_in_front) tail();
        hind_leg(true);
        front_leg(true);
        trunk();
        neck();
        chest();
        belly();
        hind_leg(false);
        if (pose.curl < 0.75f && pose.tuck_hind > 0.25f) near_haunch();
        front_leg(false);
        if (tail_in_front && !tail_over_face) tail();
        // The head must cover the snow on the back, while its own snow needs the finished head
        // beneath.
        if (shows_snow()) snow_on_back();
        draw_fox_head(brush, head, face());
        if (shows_snow()) snow_on_head();
        if (tail_in_front && tail_over_face) tail();
        if (pose.paw_raised) raised_paw();
        if (pose.shiver > 0.05f) shiver_strokes();
        if (pose.curl > 0.25f) dreams();
        if (pose.alarm) exclamation_mark();
    }

private:
    // `ahead` where the body faces.
    Vec2 from(Vec2 point, float ahead, float lower) const { return point + Vec2{ahead * f, lower}; }

    // Beside the sleeper; its light comes and goes with the fox's sleep.
    void lantern() const {
        const Vec2 place = feet + Vec2{28.0f * fox.facing, -7.0f};
        // Swings between 0.70 and 1.00 and dims the two glows, not the dark case. All three scale
        // with curl, so the lantern fades in.
        const float pulse = 0.85f + 0.15f * std::sin(2.1f * fox.body_phase);
        brush.soft_disc(place - Vec2{0, 4}, 26, {1.0f, 0.72f, 0.24f}, 0.22f * pulse * pose.curl);
        brush.round_rect(place - Vec2{0, 3}, 5.5f, 7.5f, 2, {0.22f, 0.16f, 0.12f}, 0.94f * pose.curl);
        brush.soft_disc(place - Vec2{0, 3}, 4.8f, {1.0f, 0.86f, 0.36f}, 0.88f * pulse * pose.curl);
    }

    void shadow() const {
        const float height = std::max(ground_y - feet.y, 0.0f);
        // Above 2 px the shadow drops to the ground, unless the fox rides; then it stays at the
        // feet.
        const bool below = height > 2 && !fox.ride;
        brush.ground_shadow({feet.x, below ? ground_y : feet.y}, pose.shadow_half_width, height);
    }

    Vec2 tail_root() const {
        if (pose.kind == FoxPoseKind::SlideOff) return from(pose.hip, -7.2f, 1.5f);
        if (std::fabs(pose.trunk_pitch) <= 0.1f) {
            const float y = pose.hip.y - 1.5f;
            // Tuck lowers the root from 1.5 above the hip to 5.2 above the feet. With the hip at y
            // 80, the feet at 100 and tuck 0.5 it lies at 78.5 + 16.3 * 0.5 = 86.65.
            return {pose.hip.x - (2.5f + 1.7f * tuck) * f, y + (feet.y - 5.2f - y) * tuck};
        }
        // On a sloping trunk the root goes 3.5 back along it and 3.5 out at right angles. The
        // factor f keeps that second step on the side of the back for both facings.
        const Vec2 along = unit(pose.shoulder - pose.hip);
        return pose.hip - along * 3.5f + Vec2{along.y, -along.x} * (3.5f * f);
    }

    // A seated fox lays it round its feet, a curled one over its nose.
    void tail() const {
        const Vec2 root = tail_root();
        // The tail reaches for the head from curl 0.4 on, but paint() lays it over the face only
        // above 0.5.
        const bool curled = pose.curl > 0.4f;
        const Vec2 end = curled ? from(pose.head, 10.8f, 0.5f) : from(feet, 11.4f, -3.2f);
        const Vec2 control = curled ? Vec2{root.x + 0.54f * (end.x - root.x) + 3.2f * f, feet.y - 1.2f}
                                    : Vec2{root.x + 0.5f * (end.x - root.x), feet.y - 1.4f};
        draw_fox_tail(brush, {.root = root,
                              .facing = f,
                              .angle = pose.tail_angle,
                              .phase = pose.tail_phase,
                              .sway = pose.tail_sway,
                              .curl = pose.tail_curl,
                              .thickness = pose.tail_thickness,
                              .wrap = pose.tail_wrap,
                              .control = control,
                              .end = end,
                              .floor_y = feet.y});
    }

    float paw_angle() const {
        switch (pose.kind) {
            case FoxPoseKind::Dangle:
                return 0.38f * f;
            case FoxPoseKind::Climb:
                return -0.72f * f;
            case FoxPoseKind::SlideOff:
                return -0.32f * f;
            default:
                return 0;
        }
    }

    void hind_leg(bool far) const {
        // The far leg fades with tuck, the near one with curl. At full tuck without curl the far
        // leg keeps an alpha of 0.08.
        const float hidden = far ? 0.92f * tuck : 0.88f * pose.curl;
        draw_fox_hind_leg(brush,
                          {.joint = far ? pose.hip : from(pose.hip, 1.5f, 0),
                           .paw = far ? pose.far_hind_paw : pose.near_hind_paw,
                           .facing = f,
                           .far = far,
                           .paw_angle = paw_angle(),
                           .alpha = clamp_to(1.0f - hidden, 0.0f, 1.0f)},
                          {.crouch = pose.crouch, .sit = pose.fold});
    }

    void front_leg(bool far) const {
        const float turn = clamp_to(pose.head_turn, 0.0f, 1.0f);
        // Turning the head spreads the shoulders: without straightening the joints are 1.0 apart
        // at turn 0 and 1.2 + 2.5 = 3.7 apart at turn 1.
        const Vec2 joint = far ? from(pose.shoulder, 1.2f * turn + 2.0f * pose.front_straighten, 2.8f * tuck)
                               : from(pose.shoulder, 0.8f * pose.front_straighten - 1.0f - 1.5f * turn,
                                      0.5f + 2.5f * tuck - 0.5f * turn);
        draw_fox_front_leg(brush,
                           {.joint = joint,
                            .paw = far ? pose.far_front_paw : pose.near_front_paw,
                            .facing = f,
                            .far = far,
                            .paw_angle = paw_angle(),
                            .alpha = clamp_to(1.0f - (far ? 0.88f : 0.2f) * pose.curl, 0.0f, 1.0f)},
                           {.straighten = pose.front_straighten, .lift = pose.front_lift, .fold = pose.fold});
    }

    void trunk() const {
        const float k = pose.body_size;
        // Rounds out the hip of a tucked fox before the trunk goes over it. Alpha follows tuck, so
        // the shape does not pop in.
        if (tuck > 0.04f) {
            brush.ellipse(
                pose.hip - Vec2{0, 0.5f * pose.tuck_hind}, (9.0f + 0.6f * pose.tuck_front + 1.8f * pose.tuck_hind) * k,
                (9.0f - 2.2f * pose.tuck_front + 1.6f * pose.tuck_hind) * k, 0, fox_fur, std::min(1.15f * tuck, 0.99f));
        }
        brush.capsule(pose.hip, pose.hip_radius * k, pose.shoulder, pose.shoulder_radius * k, fox_fur);
        if (pose.curl > 0.08f) {
            // Centre and half height change together to keep the lower edge still. At body_size 1
            // and breath 0.5 the centre drops 0.2 and the half height loses 0.15, so the bottom
            // moves 0.05 and the top 0.35.
            const float breath = 0.5f * std::sin(0.38f * fox.body_phase);
            brush.ellipse(from(feet, -1.2f, 0.4f * breath - 9.6f), 18.2f * k, 9.6f * k - 0.3f * breath, 0, fox_fur,
                          std::min(1.1f * pose.curl, 0.99f));
        }
    }

    void neck() const {
        const Vec2 centre{head.x, head.y};
        const Vec2 shoulder = pose.shoulder - Vec2{0, 1};
        const float turn = clamp_to(head.turn, 0.0f, 1.0f);
        // The same limit as in draw_fox_head, so neck and head change from the profile to the
        // turned view together.
        if (turn <= 0.02f) {
            brush.capsule(shoulder, 6.4f, centre + Vec2{-1.5f * head.facing, 2.5f}, 5.8f, fox_fur);
            return;
        }
        const float l = head.body_facing;
        const Vec2 top = centre + Vec2{1.2f * turn * l, 2.4f};
        const Vec2 middle = mix(shoulder, top, 0.5f) + Vec2{2.6f * l, 1.1f} * turn;
        brush.capsule(shoulder, 6.4f, middle, 5.7f, fox_fur);
        brush.capsule(middle, 5.7f, top, 5.2f, fox_fur);
        // Widths and alpha scale with turn, so the cream throat grows from almost nothing.
        brush.capsule(middle + Vec2{1.6f * l, 1.2f}, 3.2f * turn, top + Vec2{-0.4f * l, 1.4f}, 2.6f * turn, fox_cream,
                      std::min(0.9f * turn, 0.95f));
    }

    void chest() const {
        const float turn = clamp_to(pose.head_turn, 0.0f, 1.0f);
        brush.ellipse(from(pose.shoulder, pose.chest_dx - 1.6f * turn, pose.chest_dy - 0.3f * turn),
                      (1.0f + 0.16f * turn) * pose.chest_rx, pose.chest_ry, (pose.chest_angle - 0.1f * turn) * f,
                      fox_cream, pose.chest_alpha);
    }

    // Seen while it lies on its back.
    void belly() const {
        if (pose.belly_up <= 0.02f) return;
        const float up = pose.belly_up;  // it comes round from below
        // The centre climbs from 7.6 below the middle of the trunk to 2.6 above it. At 0.5 it is
        // 2.5 below, with a half height of 2.6.
        brush.ellipse(mix(pose.hip, pose.shoulder, 0.5f) + Vec2{0, 7.6f - 10.2f * up}, 11, 5.2f * up, 0, fox_cream,
                      0.98f);
    }

    void near_haunch() const {
        brush.ellipse(from(pose.hip, 1.6f, 1.8f), 7.6f, 5.8f, -0.24f * f, fox_fur,
                      0.96f * clamp_to((1.0f - pose.curl) * pose.tuck_hind, 0.0f, 1.0f));
    }

    // White or big eyes hold back the fox's own blink, but a blink set by the pose comes through
    // regardless.
    FoxFace face() const {
        return {.ear_lift = pose.ear_lift,
                .blush = pose.blush,
                .blink = pose.blink || (fox.blink > 0 && !pose.white_eyes && !pose.big_eyes),
                .eyes_closed = pose.eyes_closed,
                .happy_eyes = pose.happy_eyes,
                .white_eyes = pose.white_eyes,
                .big_eyes = pose.big_eyes,
                .snowy_nose = fox.snowy_nose_left > 0};
    }

    bool shows_snow() const { return pose.kind != FoxPoseKind::SlideOff; }
    float snow() const { return clamp_to(fox.snow_cover, 0.0f, 1.0f); }

    // Snow jumps about while the fox shivers.
    float snow_jump(float size) const { return pose.shiver > 0.05f ? size * std::sin(1.4f * fox.leg_phase) : 0.0f; }

    void snow_on_back() const {
        // Full from a cover of about 0.45, and fading as the belly turns up and the back goes
        // under.
        const float alpha = std::min(2.2f * snow(), 1.0f) * (1.0f - pose.belly_up);
        if (snow() <= 0.02f || alpha <= 0.02f) return;
        if (pose.curl > 0.5f) {
            snow_on_ball(alpha);
            return;
        }
        constexpr ShadeColors colours{{1, 1, 1}, {0.80f, 0.87f, 0.97f}};
        struct Clump {
            float way;
            float growth;
            float jump;
        };
        // way runs from hip to shoulder, growth adds size as the cover thickens, and the
        // alternating signs of jump shake neighbours in opposite directions.
        constexpr std::array<Clump, 4> clumps{{{0.12f, 0, 1}, {0.37f, 0.6f, -1}, {0.62f, 0.2f, 1}, {0.87f, 0.8f, -1}}};
        const Vec2 along = pose.shoulder - pose.hip;
        // Flipped to point right, so that up cannot point down. A trunk of (-20, 0) gives (1, 0)
        // and then (0, -1); unflipped, the snow would lie under the belly.
        const Vec2 to_right = unit(along, 0.01f) * (along.x < 0 ? -1.0f : 1.0f);
        const Vec2 up{to_right.y, -to_right.x};
        const float angle = 0.6f * std::atan2(to_right.y, to_right.x);
        for (const Clump& clump : clumps) {
            const float size = 1.6f + 1.7f * snow() + clump.growth * snow();
            const float radius = pose.hip_radius + (pose.shoulder_radius - pose.hip_radius) * clump.way;
            const Vec2 centre = pose.hip + along * clump.way + up * (0.78f * radius * pose.body_size) +
                                Vec2{clump.jump * snow_jump(1.6f), 0};
            brush.ellipse(centre, 1.35f * size, 0.85f * size, angle, colours, alpha);
        }
    }

    void snow_on_ball(float alpha) const {
        constexpr ShadeColors colours{{1, 1, 1}, {0.80f, 0.87f, 0.97f}};
        struct Clump {
            Vec2 offset;
            float size;
        };
        // The offsets form an arch just inside the ball that trunk() paints: the middle one is 8.6
        // up where the half height is 9.6. A change to that ellipse needs one here.
        constexpr std::array<Clump, 5> clumps{{{{-13.087f, -4.608f}, 0.85f},
                                               {{-7.467f, -7.536f}, 1.0f},
                                               {{0, -8.6f}, 1.15f},
                                               {{7.467f, -7.536f}, 0.85f},
                                               {{13.087f, -4.608f}, 1.0f}}};
        const Vec2 centre = from(feet, -1.2f, -9.6f);
        for (const Clump& clump : clumps) {
            const float size = (1.9f + 1.5f * snow()) * clump.size;
            brush.ellipse(centre + clump.offset * pose.body_size + Vec2{0, 0.25f * size}, 1.25f * size, 0.85f * size, 0,
                          colours, alpha);
        }
    }

    void snow_on_head() const {
        if (snow() <= 0.35f) return;
        const float size = 1.8f + 1.6f * snow();
        // Alpha starts at 0 where the test above lets the snow through, so it appears smoothly; a
        // cover of 0.5 gives 0.45.
        brush.ellipse({head.x - 0.8f * head.body_facing + snow_jump(1.8f), head.y - 6.6f}, 1.4f * size, 0.85f * size, 0,
                      {{1, 1, 1}, {0.82f, 0.88f, 0.98f}}, std::min(3.0f * (snow() - 0.35f), 1.0f));
    }

    void raised_paw() const { brush.ellipse(from(pose.near_front_paw, 1, -0.5f), 2.9f, 1.9f, -0.3f * f, fox_paws); }

    void shiver_strokes() const {
        // A sliding fox gets two slanting strokes behind its head in place of the six beside the
        // trunk.
        if (pose.kind == FoxPoseKind::SlideOff) {
            constexpr Rgb colour{1.0f, 0.96f, 0.82f};
            const Vec2 start{head.x - 11.5f * f, head.y - 7.5f};
            brush.line(from(start, 0, -2.25f), from(start, -3.2f, -4.45f), 0.95f, colour, 0.65f * pose.shiver);
            brush.line(from(start, -2, 2.25f), from(start, -5.2f, 0.05f), 0.95f, colour, 0.65f * pose.shiver);
            return;
        }
        const Vec2 centre = mix(pose.hip, pose.shoulder, 0.5f) - Vec2{0, 7.5f};
        for (const Vec2 offset : {Vec2{16.5f, -8.4f}, Vec2{19.5f, -4.0f}, Vec2{22.5f, 0.4f}}) {
            for (const float side : {-1.0f, 1.0f}) {
                const Vec2 middle = centre + Vec2{offset.x * side, offset.y};
                brush.line(middle - Vec2{0, 2.2f}, middle + Vec2{1.5f * side, 2.2f}, 1.05f, {1, 1, 1},
                           0.58f * pose.shiver);
            }
        }
    }

    // Bubbles that rise from the sleeper.
    void dreams() const {
        constexpr std::array<float, 3> starts{0, 0.33f, 0.66f};
        constexpr std::array<float, 3> radii{3.2f, 3.9f, 4.6f};
        for (size_t i = 0; i < starts.size(); ++i) {
            const float clock = 0.25f * fox.body_phase + starts[i];
            // The fractional part starts each bubble again at the bottom; floor keeps it from
            // going below 0 for negative clocks too.
            const float way = clock - std::floor(clock);
            const Vec2 offset{(18.0f + 7.0f * static_cast<float>(i) + 8.0f * way) * fox.facing, -34.0f - 24.0f * way};
            // Alpha is 0 at both ends of the way, which hides the jump back down.
            brush.soft_disc(feet + offset, radii[i], {0.86f, 0.92f, 1.0f},
                            clamp_to(3.6f * way * (1.0f - way), 0.0f, 0.75f) * pose.curl);
        }
    }

    void exclamation_mark() const {
        constexpr Rgb yellow{1.0f, 0.84f, 0.24f};
        const Vec2 foot{head.x, head.y - 24.0f};
        brush.line(foot - Vec2{0, 9}, foot - Vec2{0, 2.5f}, 2.3f, yellow, 0.98f);
        brush.disc(foot + Vec2{0, 1}, 1.4f, yellow, 0.98f);
    }

    const UnitBrush& brush;
    const Fox& fox;
    const FoxPose& pose;
    FoxHeadFrame head;
    Vec2 feet;
    float ground_y = 0;
    float f = 1;     // where the body faces
    float tuck = 0;  // the lower of both quarters
};

}  // namespace

FoxHeadFrame draw_fox(const UnitBrush& brush, const Fox& fox, float ground_y) {
    const FoxPose pose = build_fox_pose(fox, ground_y);
    PosedFox(brush, fox, pose, ground_y).paint();
    return fox_head_of(pose);
}
