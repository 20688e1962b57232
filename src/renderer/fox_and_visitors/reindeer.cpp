/*
 * Draws a galloping reindeer from capsules, ellipses and discs, and returns the two points where
 * its harness sits. draw_reindeer derives the body, neck, rump and head frames from a single
 * phase, so a given phase gives the same picture, and passes them to the helpers for legs, bells,
 * antlers and head. Later shapes cover earlier ones, so the calls run from the far side to the
 * near side and their order matters. Helpers work in figure units within a frame, while the place
 * and the returned points are in the target's pixels.
 */
#include "renderer/fox_and_visitors/reindeer.h"

#include "base/num.h"
#include "base/vectors.h"
#include "renderer/companions/colours.h"

#include <array>
#include <cmath>

namespace {

constexpr ShadeColors fur{{0.78f, 0.5f, 0.28f}, {0.48f, 0.28f, 0.14f}};
constexpr ShadeColors cream{{0.99f, 0.96f, 0.88f}, {0.86f, 0.78f, 0.65f}};
constexpr ShadeColors shin{{0.62f, 0.4f, 0.24f}, {0.36f, 0.22f, 0.12f}};
constexpr ShadeColors hoof{{0.2f, 0.18f, 0.21f}, {0.08f, 0.07f, 0.09f}};
constexpr float far_side = 0.74f;  // what is behind is darker

void draw_antler(const PartFrame& head, Vec2 base, float light) {
    const ShadeColors horn = dimmed({{0.86f, 0.71f, 0.5f}, {0.54f, 0.38f, 0.22f}}, light);
    const PartFrame antler = head.turned_at(base, 0);
    const Vec2 middle{-1.4f, -5.8f};
    const Vec2 top{-3.8f, -12.4f};
    antler.capsule({0, 0}, 1.35f, middle, 1.05f, horn);
    // Starts with the radius the lower piece ended with, so the beam has no step at the bend. The
    // three tines below branch off at the bend and at 55% and 65% of this upper piece.
    antler.capsule(middle, 1.05f, top, 0.65f, horn);
    antler.capsule(antler.beside(middle, {0, 1.4f}), 0.85f, {3.4f, -6.2f}, 0.48f, horn);
    antler.capsule(mix(middle, top, 0.55f), 0.72f, {1.4f, -11.4f}, 0.48f, horn);
    antler.capsule(mix(middle, top, 0.65f), 0.68f, {-6, -10.8f}, 0.45f, horn);
}

// Three bones from the hip down; angles count from straight down toward the front.
struct Leg {
    std::array<float, 3> lengths;
    std::array<float, 3> angles;
    std::array<float, 4> radii;  // both ends of the upper two
    float hoof_angle;
};

void draw_leg(const PartFrame& hip, const Leg& leg, float light) {
    std::array<Vec2, 4> joints{};
    for (size_t i = 0; i < 3; ++i) {
        // Each angle is measured from straight down, not from the bone before, so changing an
        // upper angle moves the lower bones without turning them. Angle 0 adds {0, length}, since
        // y runs down.
        joints[i + 1] = joints[i] + Vec2{std::sin(leg.angles[i]), std::cos(leg.angles[i])} * leg.lengths[i];
    }
    hip.capsule(joints[0], leg.radii[0], joints[1], leg.radii[1], dimmed(fur, light));
    hip.capsule(joints[1], leg.radii[2], joints[2], leg.radii[3], dimmed(fur, light));
    hip.capsule(joints[2], 1.38f, joints[3], 1.18f, dimmed(shin, light));
    hip.ellipse(joints[3] + Vec2{0.9f, 0.3f}, 1.95f, 1.3f, dimmed(hoof, light), 0.99f, leg.hoof_angle);
}

void draw_front_leg(const PartFrame& hip, float phase, float light) {
    const float c = std::cos(phase);
    const float s = std::sin(phase);
    // Also sets the hoof's angle, so the two move together. At phase 0 the bones stand at 0.43,
    // 0.915 and 0.95, a leg reaching forward. The second angle stays larger than the first
    // throughout the cycle, so this joint never bends the wrong way.
    const float cannon = 1.2f * c - 0.25f - 0.1f * s;
    draw_leg(hip,
             {{5.6f, 7.2f, 7},
              {0.45f * c - 0.28f * s - 0.02f, 0.425f * c - 0.5f * s + 0.49f, cannon},
              {2.75f, 2.05f, 1.95f, 1.45f},
              0.45f * cannon - 0.25f},
             light);
}

void draw_hind_leg(const PartFrame& hip, float phase, float light) {
    const float c = std::cos(phase);
    const float s = std::sin(phase);
    // Here the second angle stays smaller than the first over the whole cycle, so the upper joint
    // bends opposite to that of the front leg. Phase 0 gives 0.92, -0.56 and 1.
    const float cannon = 1.05f * c - 0.05f + 0.25f * s;
    draw_leg(hip,
             {{7, 7.4f, 7.4f},
              {0.72f * c + 0.2f + 0.15f * s, 0.22f * c - 0.78f - 0.25f * s, cannon},
              {3.4f, 2.25f, 2.1f, 1.45f},
              0.4f * cannon - 0.2f},
             light);
}

void draw_bells(const PartFrame& neck, Vec2 collar_top, Vec2 collar_end, float phase) {
    // Peaks four times per turn of the phase, because the sine runs at double speed and fabs folds
    // its negative half up.
    const float ring = std::fabs(std::sin(2 * phase));
    for (int i = 0; i < 3; ++i) {
        const auto n = static_cast<float>(i);
        const Vec2 hook = mix(collar_top, collar_end, 0.42f + 0.27f * n);
        // The shift by n lets the bells swing one after another. At a swing of 0.5 a bell hangs
        // 2.4 px behind its hook and 2.95 px below it.
        const float swing = 0.62f * std::sin(2 * phase + 1.05f * n) + 0.18f * std::cos(5 * phase + n);
        const Vec2 bell = hook + Vec2{-1.2f - 2.4f * swing, 3.2f - 0.5f * std::fabs(swing)};
        neck.line(hook, bell, 0.75f, {0.96f, 0.82f, 0.32f}, 0.95f);
        neck.ellipse(bell, 1.85f, 1.95f, {{1, 0.92f, 0.42f}, {0.76f, 0.54f, 0.12f}}, 0.99f, 0.4f * swing);
        // Built with facing 1 instead of the neck's own, so the highlight keeps its side when the
        // reindeer turns round.
        const PartFrame glint(neck.target, neck.at(bell), neck.scale, 1);
        glint.disc({-0.4f, -0.5f}, 0.55f, {1, 1, 0.88f}, 0.9f);
        // The outer two jingle.
        if (i == 1 || ring <= 0.72f) continue;
        // The strokes fade in from the threshold without a jump: opacity is 0 at a ring of 0.72,
        // 0.39 at 0.86 and 0.78 at 1.
        const float side = i == 0 ? -1.4f : 1.4f;
        neck.line(bell + Vec2{-3, side}, bell + Vec2{-5.2f, side - 1}, 0.7f, {1, 0.92f, 0.48f},
                  0.78f * (ring - 0.72f) / 0.28f);
    }
}

void draw_reindeer_head(const PartFrame& head) {
    head.capsule({-1.8f, -3.5f}, 1.7f, {-6.5f, -5.8f}, 0.7f, dimmed(fur, far_side));
    head.ellipse(head.beside({0, 0}, {-0.4f, -0.2f}), 6.2f, 5.2f, fur);
    const Vec2 cheek{2.6f, 0.8f};
    const Vec2 muzzle{9, 1.2f};
    head.capsule(head.beside(cheek, {0, 1}), 2.8f, head.beside(muzzle, {0, 0.8f}), 1.75f, cream);
    // Laid slightly higher over the cream shape, so that cream shows only along the underside of
    // the muzzle.
    head.capsule(head.beside(cheek, {0, -0.2f}), 3, head.beside(muzzle, {0, -0.2f}), 2, fur);
    const Vec2 nose{9.8f, 0.6f};
    head.ellipse(nose, 1.65f, 1.35f, {{0.14f, 0.11f, 0.12f}, {0.06f, 0.05f, 0.06f}});
    head.disc(head.beside(nose, {-0.3f, -0.4f}), 0.45f, {1, 1, 1}, 0.75f);

    const Vec2 eye{2.8f, -1.3f};
    // The eye is stacked from the largest disc to the smallest; another order would bury the pupil
    // or the highlight.
    head.disc(eye, 1.85f, {0.14f, 0.1f, 0.08f}, 0.99f);
    head.disc(head.beside(eye, {0.2f, 0}), 1.35f, {0.38f, 0.22f, 0.11f}, 0.99f);
    head.disc(head.beside(eye, {0.4f, 0.1f}), 0.85f, {0.06f, 0.05f, 0.06f}, 0.99f);
    head.disc(head.beside(eye, {0.65f, -0.55f}), 0.58f, {1, 1, 1}, 0.95f);

    const Vec2 ear{-3, -3};
    const Vec2 ear_tip{-8, -4.6f};
    head.capsule(ear, 1.9f, ear_tip, 0.75f, fur);
    head.capsule(head.beside(ear, {-0.6f, 0}), 1, head.beside(ear_tip, {0.8f, 0.4f}), 0.45f,
                 {{0.97f, 0.8f, 0.76f}, {0.85f, 0.64f, 0.6f}}, 0.92f);
}

}  // namespace

ReindeerHarness draw_reindeer(const PixelBuffer& target, Vec2 place, float phase, float facing, float scale) {
    // Scaled because place is in the target's pixels. At a phase of pi / 2 the body is 4 figure px
    // above it, and the tilt below, which follows the cosine, is then zero.
    const Vec2 centre = place - Vec2{0, 4 * scale * std::sin(phase)};
    const PartFrame body(target, centre, scale, facing, 0.17f * facing * std::cos(phase));
    // Neck and rump sit on the two ends of the torso capsule drawn below; move them together or
    // the legs and neck come away from the body.
    const PartFrame neck = body.upright({10, -1.2f});
    const PartFrame rump = body.upright({-10.5f, -0.4f});
    // Shared by the neck's upper end and the head, which keeps them joined. The collar takes only
    // a third or less of the vertical part, as it sits lower on the neck.
    const Vec2 bob{1.1f * std::cos(phase + 0.4f), 2.8f * std::sin(phase + 0.65f)};
    const Vec2 collar_top{1.2f, -6.6f + 0.35f * bob.y};
    const Vec2 collar_end{5.6f, 2.8f + 0.25f * bob.y};
    const PartFrame head(target, neck.at({8.2f + bob.x, -11.2f + bob.y}), scale, facing,
                         -0.16f * facing * std::cos(phase + 0.45f));

    // The hind legs run about half a turn apart from the front ones, and each pair is split by a
    // little over 0.6, so its two legs land shortly after one another.
    draw_hind_leg(rump.upright({1, 1}), phase + pi, far_side);
    draw_front_leg(neck.upright({1, 1.8f}), phase + 0.38f, far_side);
    body.capsule({-14.5f, -3.5f}, 2.2f, {-18.8f, -6.5f + 2.2f * std::sin(phase - 0.5f)}, 1.1f,
                 {fur.light, cream.light});
    body.capsule({-10.5f, -0.4f}, 6.2f, {10, -1.2f}, 6.9f, fur);
    body.ellipse(body.beside({0, 0}, {0.5f, 3.2f}), 9.2f, 3.2f, cream, 0.85f);

    // Taken from the same frames as the strap and collar, so whatever the caller attaches follows
    // their movement. The studs below are drawn at these very points.
    const ReindeerHarness harness{body.at({-1.2f, -0.8f}), neck.at(mix(collar_top, collar_end, 0.34f))};
    body.capsule({-1.2f, -5.8f}, 1.55f, {-1.2f, 5.4f}, 1.55f, {{0.86f, 0.16f, 0.18f}, {0.56f, 0.08f, 0.1f}}, 0.98f);
    fill_disc(target, harness.girth, 1.55f * scale, {0.98f, 0.84f, 0.3f}, 0.99f);
    neck.capsule({1, -1}, 5.2f, Vec2{6, -8.7f} + bob, 3.8f, fur);
    neck.ellipse({4.4f, -0.5f}, 4.4f, 5, cream, 0.96f, -0.3f);
    neck.capsule(collar_top, 1.8f, collar_end, 1.8f, {{0.9f, 0.16f, 0.18f}, {0.56f, 0.08f, 0.1f}});
    fill_disc(target, harness.collar, 1.55f * scale, {1, 0.86f, 0.32f}, 0.99f);
    draw_bells(neck, collar_top, collar_end, phase);

    draw_antler(head, {-1, -4.6f}, far_side);
    draw_reindeer_head(head);
    draw_antler(head, {-2.2f, -4.8f}, 1);
    // The near legs come last, to cover the torso and the lower end of the neck.
    draw_hind_leg(rump.upright({-0.8f, 1.5f}), phase + pi - 0.62f, 1);
    draw_front_leg(neck.upright({-0.8f, 2.2f}), phase - 0.26f, 1);
    return harness;
}
