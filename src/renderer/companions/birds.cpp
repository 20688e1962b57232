/*
 * Paints a whole Penguin or Duckling from its pet and blended pose. The entry point gathers
 * everything the parts share into one BirdFigure, and then paints either just a wagging tail or
 * the full bird, from back to front. The parts read that figure and leave nothing behind for one
 * another except pixels, so the order of calls alone decides what covers what. The brush takes
 * unit px and scales them itself, while painters that are handed the brush's target need places
 * already multiplied by the scale.
 */
#include "renderer/companions/birds.h"

#include "base/num.h"
#include "renderer/companions/bird_figure.h"
#include "renderer/companions/colours.h"
#include "renderer/companions/painters.h"
#include "world/poses/pet_pose.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// What differs in paint between the two species; shapes and sizes stay in the functions.
struct BirdColours {
    ShadeColors body;
    ShadeColors belly;
    ShadeColors beak;
    EyeStyle eyes;
    Rgb cheek_light;
};

// clang-format off
constexpr BirdColours penguin_colours{
    .body = {{0.2f, 0.27f, 0.38f}, {0.08f, 0.11f, 0.18f}},
    .belly = {{0.99f, 0.99f, 1.0f}, {0.85f, 0.89f, 0.95f}},
    .beak = {{0.2f, 0.2f, 0.25f}, {0.08f, 0.08f, 0.11f}},
    .eyes = {true, {0.22f, 0.16f, 0.13f}, 2.22f, 2.45f, {0.08f, 0.08f, 0.1f}, 1.2f, {0.99f, 0.99f, 1.0f},
             {0.09f, 0.09f, 0.12f}},
    .cheek_light = {0.9962f, 0.9838f, 0.9628f},
};
constexpr BirdColours duckling_colours{
    .body = {{1.0f, 0.9f, 0.34f}, {0.89f, 0.64f, 0.12f}},
    .belly = {{1.0f, 0.96f, 0.64f}, {0.95f, 0.8f, 0.32f}},
    .beak = {{1.0f, 0.6f, 0.18f}, {0.86f, 0.4f, 0.07f}},
    .eyes = {true, {0.18f, 0.13f, 0.1f}, 2.16f, 2.38f, {0.08f, 0.08f, 0.08f}, 1.16f, {1.0f, 0.89f, 0.32f},
             {0.14f, 0.1f, 0.08f}},
    .cheek_light = {1.0f, 0.9496f, 0.712f},
};
// clang-format on

constexpr ShadeColors tongue{{0.99f, 0.5f, 0.6f}, {0.86f, 0.36f, 0.46f}};

// Returns one of the constants above, so holding on to the reference is fine.
const BirdColours& colours_of(const BirdFigure& bird) {
    return bird.penguin ? penguin_colours : duckling_colours;
}

// Hidden in a mound, only the tail wags.
void draw_tail_alone(const BirdFigure& bird) {
    // The root is measured from the pet's place and feet, as the body that normally carries the
    // tail is not painted.
    const float f = bird.facing;
    const float wag = std::sin(11.0f * bird.clock);
    const Vec2 root{bird.pet.x - 8.5f * f, bird.feet_y - 11.2f};
    if (bird.penguin) {
        constexpr ShadeColors colours{{0.44f, 0.56f, 0.74f}, {0.18f, 0.25f, 0.38f}};
        // The wag grows along the tail, 1.1 px sideways here and 2.4 at the tip. At wag 1 the tip
        // is 11.6 px behind the root and 7.5 above it; at -1, 6.8 behind and 13.5 above.
        const Vec2 middle = root - Vec2{(4.5f + 1.1f * wag) * f, 5.2f - 1.6f * wag};
        const Vec2 tip = root - Vec2{(9.2f + 2.4f * wag) * f, 10.5f - 3.0f * wag};
        bird.brush.capsule(root, 3.3f, middle, 2.5f, colours);
        bird.brush.capsule(middle, 2.5f, tip, 1.4f, colours);
        bird.brush.line(root - Vec2{0.5f * f, 1.8f}, tip, 1.1f, {0.72f, 0.82f, 0.94f}, 0.75f);
        return;
    }
    // The middle rises while the tip falls, because the wag enters their heights with opposite
    // signs; this bends the tail instead of swinging it stiffly.
    const Vec2 middle = root - Vec2{4.5f * f, 3.8f + 1.5f * wag};
    bird.brush.capsule(root, 2.8f, middle, 2, duckling_colours.body);
    bird.brush.capsule(middle, 2, root - Vec2{8.2f * f, 7.8f - 2.6f * wag}, 1.1f, duckling_colours.body);
}

void draw_far_wing(const BirdFigure& bird) {
    // With the head in the snow no wing is painted on either side; the near one is skipped in
    // draw_bird.
    if (!bird.has_head()) return;
    const Vec2 shoulder = bird_shoulder(bird);
    const Vec2 tip = bird_wing_tip(bird, true);
    const float f = bird.facing;
    const float s = bird.brush.scale;
    if (bird.penguin) {
        bird.brush.capsule(shoulder - Vec2{0.2f * f, 0}, 2.5f, tip + Vec2{0.5f * f, 0}, 1.3f,
                           dimmed(penguin_colours.body, 0.72f));
    } else {
        // This painter works on the raw target, hence the scaled places and the scale as last
        // argument.
        draw_duckling_wing(bird.brush.target, (shoulder + Vec2{0.8f * f, 0}) * s, tip * s, f, true, s);
    }
}

void draw_penguin_tail(const BirdFigure& bird) {
    const float rx = bird.pose.body_rx;
    const float ry = bird.pose.body_ry;
    // The tail rests during sleep.
    const float wag = bird.pet.action == PetAction::Sleep ? 0.0f : 0.75f * std::sin(1.3f * bird.clock);
    const Vec2 upper = bird.on_body(-0.52f * rx, 0.3f * ry);
    const Vec2 lower = bird.on_body(-0.42f * rx, 0.76f * ry);
    Vec2 tip = bird.on_body(-4.8f - 0.86f * rx, 0.66f * ry + wag);
    // Keeps the tip above the line of the feet when the body sits low or leans back.
    tip.y = std::min(tip.y, bird.feet_y - 0.8f);
    bird.brush.triangle(upper, lower, tip, {0.08f, 0.11f, 0.18f}, 0.99f);
    // A lighter strip along the upper edge, sharing the root corner and ending at 65% of the way
    // to the tip.
    bird.brush.triangle(upper, mix(upper, lower, 0.45f), mix(upper, tip, 0.65f), {0.2f, 0.27f, 0.38f}, 0.85f);
}

void draw_duckling_tail(const BirdFigure& bird) {
    // The hidden head is tested first, so the large wag of 2.2 px goes ahead of the stillness of
    // sleep.
    const float rx = bird.pose.body_rx;
    const float wag = !bird.has_head()                      ? 2.2f * std::sin(1.4f * bird.clock)
                      : bird.pet.action == PetAction::Sleep ? 0.0f
                                                            : 0.85f * std::sin(1.5f * bird.clock);
    // Each point of the tail is held at least 1.2 px above the feet, so a low body flattens the
    // tail against the ground.
    const auto at = [&](float ahead, float lower) {
        const Vec2 place = bird.on_body(ahead, lower);
        return Vec2{place.x, std::min(place.y, bird.feet_y - 1.2f)};
    };
    // The middle takes half of the wag and the end all of it.
    const Vec2 middle = at(-2.6f - 0.74f * rx, 0.5f * wag - 1.0f);
    bird.brush.capsule(at(-0.74f * rx, 0.4f), 2.7f, middle, 1.8f, duckling_colours.body);
    bird.brush.capsule(middle, 1.8f, at(-4.2f - 0.74f * rx, wag - 3.2f), 0.95f, duckling_colours.body);
}

void draw_belly(const BirdFigure& bird) {
    const BirdPose& pose = bird.pose;
    if (bird.penguin) {
        bird.brush.ellipse(bird.on_body(4.2f, 2), 0.64f * pose.body_rx, 0.82f * pose.body_ry, pose.body_angle,
                           penguin_colours.belly);
    } else {
        bird.brush.ellipse(bird.on_body(2.8f, 2.8f), 0.68f * pose.body_rx, 0.64f * pose.body_ry, pose.body_angle,
                           duckling_colours.belly, 0.86f);
    }
}

void draw_body(const BirdFigure& bird) {
    const BirdPose& pose = bird.pose;
    // The Penguin's tail goes under the body, which hides its broad root. The Duckling's comes
    // after body and belly, so it sits on top of them.
    if (bird.penguin) draw_penguin_tail(bird);
    bird.brush.ellipse(pose.body, pose.body_rx, pose.body_ry, pose.body_angle, colours_of(bird).body);
    draw_belly(bird);
    if (!bird.penguin) draw_duckling_tail(bird);
    bird.brush.glow(pose.body - Vec2{1.8f * bird.facing, 0.28f * pose.body_ry}, 0.42f * pose.body_rx, {1, 1, 1}, 0.08f,
                    0.25f);
}

void draw_penguin_neck(const BirdFigure& bird) {
    const BirdPose& pose = bird.pose;
    const float radius = bird.head_radius;
    // The neck tapers from the body to the head and follows both, which keeps them joined however
    // the pose moves the head. Its upper end is covered by the head painted afterwards.
    bird.brush.capsule(bird.on_body(1.2f, -0.54f * pose.body_ry), 0.58f * pose.body_rx,
                       pose.head + Vec2{-0.8f * pose.look, 0.32f * radius}, 0.72f * radius, penguin_colours.body);
    // On its back the Penguin gets no light stripe down the throat.
    if (pose.posture < -0.5f) return;
    bird.brush.capsule(bird.on_body(3.8f, -0.44f * pose.body_ry), 0.36f * pose.body_rx,
                       pose.head + Vec2{2.2f * pose.look, 0.36f * radius}, 0.46f * radius, penguin_colours.belly,
                       0.96f);
}

// Three feathers on top of its head.
void draw_duckling_tuft(const BirdFigure& bird) {
    struct Feather {
        float angle;
        float lean;
        float height;
        float radius;
    };
    // The angles are 0.28 rad apart. With y growing downward, -pi/2 is straight up, so the middle
    // feather, at -1.7108, starts 0.14 rad from it.
    constexpr std::array<Feather, 3> feathers{
        {{-1.9908f, 1.248f, 3.2f, 1.35f}, {-1.7108f, 1.416f, 3.8f, 1.55f}, {-1.4308f, 1.584f, 2.8f, 1.25f}}};
    const BirdPose& pose = bird.pose;
    const bool still = bird.pet.action == PetAction::Walk || bird.pet.action == PetAction::Hop;
    // The tuft wobbles by up to 0.14 rad while the wings are open, but not while walking or
    // hopping.
    const float wobble = pose.wing_spread > 0.14f && !still ? 0.14f * std::sin(4.0f * bird.clock) : 0.0f;
    const ShadeColors belly = duckling_colours.belly;
    for (const Feather& feather : feathers) {
        // The angle sets only where on the head a feather is rooted. Its lean is given separately
        // and points away from where the bird looks.
        const float angle = feather.angle - 0.22f * pose.look + wobble;
        const Vec2 root =
            pose.head + turned({0.8f * bird.head_radius * std::cos(angle), 0.82f * bird.head_radius * std::sin(angle)},
                               bird.head_angle);
        const Vec2 tip =
            root + turned({-feather.lean * pose.look, -feather.height - 2.2f * std::fabs(wobble)}, bird.head_angle);
        bird.brush.capsule(root, feather.radius, tip, 0.68f * feather.radius,
                           {belly.light, duckling_colours.body.shade});
        bird.brush.ellipse(tip, 0.72f * feather.radius, 0.56f * feather.radius, bird.head_angle - 0.3f * pose.look,
                           {belly.light, duckling_colours.body.light});
    }
}

void draw_head(const BirdFigure& bird) {
    const BirdColours& colours = colours_of(bird);
    const float radius = bird.head_radius;
    // The neck has to come before the head, and the light face patch or the tuft after it.
    if (bird.penguin) draw_penguin_neck(bird);
    bird.brush.ellipse(bird.pose.head, radius, 0.94f * radius, bird.head_angle, colours.body);
    if (bird.penguin) {
        bird.brush.ellipse(bird.on_head(2.8f, 0.9f), 0.62f * radius, 0.6f * radius, bird.head_angle, colours.belly);
    } else {
        draw_duckling_tuft(bird);
    }
    bird.brush.glow(bird.pose.head - Vec2{1.4f * bird.pose.look, 0.26f * radius}, 0.36f * radius, {1, 1, 1}, 0.08f,
                    0.2f);
}

float beak_opening(const BirdFigure& bird, Mood face) {
    // Reaching up overrides the mood: the beak opens by 0.85 and further with the overlay's a.
    if (bird.overlay.kind == PoseOverlayKind::ReachUp) return 0.85f + 0.45f * bird.overlay.a;
    switch (face) {
        case Mood::Content:
        case Mood::InLove:
            return 0.3f;
        case Mood::Laughing:
            return 1.15f;
        case Mood::Startled:
            return 0.98f;
        case Mood::Cheeky:
            return 0.26f;
        case Mood::Chewing:
            // Swings between 0 and 0.7, so the beak closes fully once in each bite.
            return 0.35f + 0.35f * std::sin(4.0f * bird.clock);
        case Mood::Yawning:
            return 1.25f;
        default:
            // Moods not listed keep the beak shut, and draw_beak then leaves out the inside of the
            // mouth.
            return 0;
    }
}

void draw_beak(const BirdFigure& bird, Mood face) {
    const BirdPose& pose = bird.pose;
    const UnitBrush& brush = bird.brush;
    const ShadeColors colours = colours_of(bird).beak;
    const float look = pose.look;
    const float length = bird_head(bird.penguin).beak;
    // The fall of the beak over its length comes from the tilt directly, with 0.3 px added so that
    // it dips slightly on a level head.
    const float slope = 0.85f * pose.head_tilt * length + 0.3f;
    const bool reaching = bird.overlay.kind == PoseOverlayKind::ReachUp;
    const float opening = beak_opening(bird, face);
    const Vec2 base = bird.on_head(0.8f * bird.head_radius, 0.16f * bird.head_radius);
    // The cosine shortens the beak as the head turns up or down.
    const Vec2 upper = base + Vec2{look * length * std::cos(bird.head_angle), slope};
    // The lower tip is 1.1 px below the upper one when shut. A laugh, with an opening of 1.15,
    // makes that 5.47 px.
    const Vec2 lower{upper.x - 0.9f * look, base.y + slope + 1.1f + 3.8f * opening};
    // Places in the mouth as fractions: x runs from the base to the upper tip, y from the base to
    // the lower tip, and `down` adds plain px.
    const auto inside = [&](float x, float y, float down) {
        return base + Vec2{x * (upper.x - base.x), y * (lower.y - base.y) + down};
    };

    // The dark inside goes first, so the two halves of the beak painted below frame it.
    if (opening > 0.05f) {
        brush.triangle(base, upper, lower, {0.4f, 0.1f, 0.13f}, 0.98f);
        if (face == Mood::Laughing && !reaching) brush.ellipse(inside(0.55f, 0.58f, 0), 1.8f, 1.1f, 0, tongue, 0.98f);
        draw_tongue_out(brush.target, upper * brush.scale, look, 2.2f * brush.scale, bird.pet, {0.98f, 0.5f, 0.58f},
                        brush.scale);
    }
    if (bird.penguin) {
        // The Penguin's lower half is painted before the upper, which overlaps it; the Duckling's
        // halves go in the reverse order.
        brush.capsule(base + Vec2{0, 1}, 1.2f, lower - Vec2{0, 0.3f}, 0.65f,
                      {{0.96f, 0.58f, 0.22f}, {0.8f, 0.42f, 0.12f}});
        brush.capsule(base - Vec2{0, 0.4f}, 1.7f, upper, 0.65f, colours);
    } else {
        brush.capsule(base, 2, upper - Vec2{0, 0.15f}, 1.35f, colours);
        brush.capsule(base + Vec2{0, 1.3f}, 1.35f, lower - Vec2{0, 0.4f}, 1,
                      {scaled(colours.light, 0.88f), colours.shade});
        brush.disc(base + Vec2{2.6f * look, -0.8f}, 0.42f, {0.55f, 0.24f, 0.06f}, 0.68f);
    }
    if (face == Mood::Cheeky && !reaching) {
        const Vec2 tip = inside(0.72f, 0.72f, 0.55f);
        // One pixel of the target in unit px. It keeps the tongue visible on a small sprite: at
        // scale 0.5 this is 2, so the radii become 2.2 and 2.4 instead of 1.18 and 1.36.
        const float least = 1.0f / brush.scale;
        brush.ellipse(tip, std::max(1.18f, 1.1f * least), std::max(1.36f, 1.2f * least), 0.18f * look,
                      {{1.0f, 0.52f, 0.62f}, {0.86f, 0.34f, 0.46f}});
        brush.disc(tip - Vec2{0.15f * look, 0.25f}, 0.4f, {1.0f, 0.84f, 0.88f}, 0.65f, 0.38f);
    }
    // A short stroke back and up from the root of the beak lengthens the laughing mouth into the
    // cheek.
    if (face == Mood::Laughing) {
        brush.line(base + Vec2{0, 0.4f}, base - Vec2{1.4f * look, 0.8f}, 0.85f, {0.1f, 0.09f, 0.11f}, 0.68f, 0.78f);
    }
}

// The strength of the blush. Even the default leaves some, so the cheeks keep their colour in
// moods not listed.
float blush(Mood face) {
    switch (face) {
        case Mood::Content:
        case Mood::Cheeky:
        case Mood::Chewing:
            return 0.38f;
        case Mood::Laughing:
            return 0.44f;
        case Mood::InLove:
            return 0.54f;
        case Mood::Startled:
        case Mood::Grumpy:
            return 0.3f;
        default:
            return 0.24f;
    }
}

void draw_face(const BirdFigure& bird) {
    const UnitBrush& brush = bird.brush;
    // Read once and passed on, so beak, eye and blush show the same mood.
    const Mood face = shown_mood(bird.pet);
    const float radius = bird.head_radius;
    draw_beak(bird, face);
    // Perching and tumbling ask for the wide eye, whatever the mood.
    const bool wide = bird.pet.action == PetAction::Perch || bird.pet.action == PetAction::Tumble;
    draw_expression_eye(brush.target, bird.on_head(0.4f * radius, -0.12f * radius) * brush.scale, colours_of(bird).eyes,
                        bird.pet, face, wide, bird.pose.look, 0, brush.scale);
    const Vec2 cheek = bird.on_head(0.24f * radius, 0.36f * radius);
    // Divided by the scale, so the shift of the inner blush is the same number of target pixels at
    // any size.
    const float aside = 0.3f * (bird.head_angle - 0.18f * bird.pose.look) / brush.scale;
    brush.glow(cheek, 0.4f * radius, {1.0f, 0.44f, 0.56f}, blush(face), 0.22f);
    brush.glow(cheek + Vec2{aside, 0}, 0.23f * radius, {1.0f, 0.54f, 0.64f}, 0.55f * blush(face), 0.28f);
    brush.glow(bird.on_head(0.2f * radius, 0.22f * radius), 0.22f * radius, colours_of(bird).cheek_light, 0.16f, 0.25f);
}

// The Penguin's ear muff on its band.
void draw_ear_muff(const BirdFigure& bird) {
    const float look = bird.pose.look;
    const Vec2 ear = bird.on_head(-2.4f, -0.3f);
    // Points on the band over the head. At i = 0 the angle is 1.25 rad behind the top, at i = 8 it
    // is the top itself; `look` mirrors the side.
    const auto band = [&](int i) {
        const float angle = -0.5f * pi - 1.25f * look * (1.0f - 0.125f * static_cast<float>(i));
        return bird.pose.head + turned({0.94f * bird.head_radius * std::cos(angle) - 0.2f * look,
                                        0.95f * bird.head_radius * std::sin(angle) - 0.2f},
                                       bird.head_angle);
    };
    // The first stretch begins at the ear and not at band(0), which ties the band to the muff.
    Vec2 from = ear;
    for (int i = 1; i <= 8; ++i) {
        const Vec2 to = band(i);
        bird.brush.line(from, to, 1.45f, {0.58f, 0.3f, 0.18f}, 0.98f);
        from = to;
    }
    // The muff comes after the band, to cover its lower end.
    bird.brush.ellipse(ear, 3, 3.4f, bird.head_angle, {{1.0f, 0.82f, 0.32f}, {0.8f, 0.52f, 0.14f}});
    bird.brush.ellipse(ear + Vec2{0.3f * look, -0.4f}, 2, 2.3f, bird.head_angle,
                       {{1.0f, 0.88f, 0.48f}, {0.94f, 0.72f, 0.26f}}, 0.85f);
}

void draw_flower_wreath(const BirdFigure& bird) {
    struct Flower {
        float ahead;
        float height;  // in head radii
        Rgb petals;
    };
    // The middle flower sits highest, so the three follow the curve of the head.
    constexpr std::array<Flower, 3> flowers{{{-3.4f, 0.82f, {1.0f, 0.62f, 0.74f}},
                                             {0.2f, 0.96f, {0.99f, 0.98f, 0.96f}},
                                             {3.8f, 0.8f, {1.0f, 0.74f, 0.52f}}}};
    for (const Flower& flower : flowers) {
        const Vec2 centre = bird.on_head(flower.ahead, -flower.height * bird.head_radius);
        bird.brush.disc(centre + Vec2{-1.5f * bird.pose.look, 0.6f}, 1.1f, {0.42f, 0.78f, 0.48f}, 0.92f);
        for (int i = 0; i < 5; ++i) {
            // The flower's centre moves with the head's tilt, but its petals are set at fixed
            // angles and do not turn with it.
            bird.brush.disc(centre + turned({1.4f, 0}, two_pi * static_cast<float>(i) / 5.0f), 1.15f, flower.petals,
                            0.98f);
        }
        bird.brush.disc(centre, 0.95f, {1.0f, 0.84f, 0.22f}, 0.99f);
    }
}

void draw_penguin_scarf(const BirdFigure& bird) {
    constexpr ShadeColors red{{0.86f, 0.24f, 0.24f}, {0.58f, 0.13f, 0.15f}};
    const BirdPose& pose = bird.pose;
    const UnitBrush& brush = bird.brush;
    const float f = bird.facing;
    // How far the bird lies, from 0 to 1: the stronger of its posture and its body's turn, where
    // the turn counts from 0.35 rad and is complete at 0.9. At 0.625 rad it is 0.5, which puts the
    // knot 0.61 of body_ry from the middle instead of 0.5.
    const float lying = std::max(std::min(1.0f, std::fabs(pose.posture)),
                                 clamp_to((std::fabs(pose.body_angle) - 0.35f) / 0.55f, 0.0f, 1.0f));
    const Vec2 knot = bird.on_body(2.2f, -pose.body_ry * (0.5f + 0.22f * lying));
    // Crouching calms the loose end; a full crouch leaves 30% of the wave.
    const float wave = (1.0f - 0.7f * pose.crouch) * 1.8f * std::sin(1.6f * bird.clock);
    // The end hangs 9 px below the knot but stops 1.5 px above the feet, so on a low bird it
    // shortens instead of reaching into the ground.
    const Vec2 end{knot.x - (5.8f + 0.4f * std::fabs(wave)) * f + 0.5f * wave,
                   std::min(knot.y + 9.0f, bird.feet_y - 1.5f)};
    // The loose end goes under the band around the neck, and the stripes go on last.
    brush.capsule(knot + Vec2{-3.8f * f, 1}, 2.1f, end, 1.9f, {red.shade, scaled(red.shade, 0.8f)}, 0.98f);
    brush.line(end + Vec2{-1.4f, 1.6f}, end + Vec2{1.4f, 1.6f}, 0.9f, {0.98f, 0.78f, 0.3f}, 0.9f);
    brush.ellipse(knot, 8.2f, 2.8f, 0.5f * pose.body_angle, red);
    for (const float x : {-3.8f, 0.0f, 3.8f}) {
        brush.line(knot + Vec2{x - 0.6f, -1.9f}, knot + Vec2{x + 0.6f, 1.9f}, 0.7f, {0.98f, 0.8f, 0.34f}, 0.52f);
    }
}

void draw_scratch_marks(const BirdFigure& bird, Vec2 tip) {
    const float look = bird.pose.look;
    // Two strokes near the scratching wing tip. Their different phases keep them from moving in
    // step.
    for (const auto& [x, phase] : {std::pair{2.6f, 0.0f}, std::pair{4.2f, 2.4f}}) {
        const float wobble = 0.6f * std::sin(2.0f * bird.clock + phase);
        bird.brush.line(tip - Vec2{x * look, 3}, tip - Vec2{(x + 1.4f) * look, 4.6f - wobble}, 0.7f, {1, 1, 1}, 0.4f,
                        0.65f);
    }
}

void draw_snow_cap(const BirdFigure& bird) {
    const float snow = bird.pet.snow_on_head;
    // Thin snow is not shown at all, and neither is a NaN amount.
    if (!(snow > 0.25f)) return;
    const float radius = bird.head_radius;
    // Alpha starts from zero at the threshold, so the cap does not pop in. With snow at 0.7 it is
    // 0.564, and the cap is 0.674 head radii wide to each side.
    const float alpha = 0.94f * clamp_to((snow - 0.25f) / 0.75f, 0.0f, 1.0f);
    // Placed straight above the head's middle with angle 0, so the snow stays level when the head
    // tilts.
    bird.brush.ellipse(bird.pose.head - Vec2{0, 0.92f * radius}, (0.52f + 0.22f * snow) * radius, 1.8f + 1.9f * snow, 0,
                       {{1, 1, 1}, {0.82f, 0.89f, 0.98f}}, alpha);
    // Deep snow adds a second, smaller heap toward the side the bird looks to.
    if (snow > 0.7f) {
        bird.brush.ellipse(bird.pose.head + Vec2{2.0f * bird.pose.look, -1.05f * radius}, 0.36f * radius, 2.1f, 0,
                           {{1, 1, 1}, {0.86f, 0.92f, 1.0f}}, alpha);
    }
}

void draw_bird(const BirdFigure& bird) {
    const BirdPose& pose = bird.pose;
    const UnitBrush& brush = bird.brush;
    // The far leg and wing come first, so body and head cover them.
    draw_bird_leg(bird, true);
    draw_far_wing(bird);
    draw_body(bird);

    const Vec2 shoulder = bird_shoulder(bird);
    // The pose's reach draws the Duckling's tip from its usual place toward the head; values up to
    // 0.05 count as none.
    Vec2 tip = bird_wing_tip(bird, false);
    if (!bird.penguin)
        tip = mix(tip, pose.head + Vec2{-3.8f * bird.facing, 2.8f}, pose.reach > 0.05f ? pose.reach : 0.0f);
    const bool scratches = bird.pet.action == PetAction::Scratching;
    // A wing that touches the face has to be painted after it, or the head would cover the wing.
    const bool before_face = scratches || bird.overlay.kind == PoseOverlayKind::PawsToFace;
    if (bird.has_head()) {
        // An ordinary flipper goes under the head and scarf. The Duckling's wing needs no such
        // choice, as it comes after the head in either case.
        if (bird.penguin && !before_face) draw_penguin_flipper(bird, shoulder, tip);
        draw_head(bird);
        // Some overlays hide the face; the head and what is worn on it are still painted.
        if (!hides_face(bird.overlay)) draw_face(bird);
        if (bird.penguin) {
            draw_ear_muff(bird);
            draw_penguin_scarf(bird);
            if (before_face) draw_penguin_flipper(bird, shoulder, tip);
        } else {
            draw_flower_wreath(bird);
            draw_duckling_wing(brush.target, shoulder * brush.scale, tip * brush.scale, bird.facing, false,
                               brush.scale);
        }
        if (scratches) draw_scratch_marks(bird, tip);
    }
    draw_bird_leg(bird, false);
    // Snow comes after the head and all it wears, so it lies on top of the wreath or the band.
    if (bird.has_head()) draw_snow_cap(bird);
    if (pose.shake > 0.1f) {
        // The spray starts 2.5 px outside the body's half width, and its place and sizes are
        // scaled here because it is drawn on the raw target.
        draw_side_spray(brush.target, (pose.body - Vec2{0, 2}) * brush.scale, (pose.body_rx + 2.5f) * brush.scale,
                        bird.feet_y * brush.scale, bird.clock, pose.shake, bird.pet.action == PetAction::Shaking,
                        brush.scale);
    }
}

}  // namespace

void paint_bird(const PixelBuffer& target, const Pet& pet, float ground_y, float scale) {
    // Any species other than the Penguin is painted as a Duckling, so the caller must pass only
    // these two.
    const bool penguin = pet.species == Species::Penguin;
    // The feet have their own height, which the pet derives from the ground; the parts measure
    // from it and not from ground_y.
    const Vec2 feet{pet.x, pet.feet_y(ground_y)};
    // The figure built below refers to this local pose and to the pet, so it must not be kept
    // beyond this call.
    const BirdPose pose = blend_bird_pose(penguin, pet, feet, 1);
    // The head's angle is 0.62 of the tilt, mirrored by the look: a tilt of 0.5 gives 0.31 rad
    // looking one way and -0.31 the other.
    const BirdFigure bird{.brush = {target, scale},
                          .pet = pet,
                          .pose = pose,
                          .overlay = pet.active_overlay(),
                          .penguin = penguin,
                          .facing = pet.facing,
                          .clock = pet.anim_clock,
                          .feet_y = feet.y,
                          .head_radius = bird_head(penguin).radius,
                          .head_angle = 0.62f * pose.look * pose.head_tilt};
    // In this case the figure's pose goes unused, and no leg, body or head is painted.
    if (bird.overlay.kind == PoseOverlayKind::TailOnly) {
        draw_tail_alone(bird);
    } else {
        draw_bird(bird);
    }
}
