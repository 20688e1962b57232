/*
 * Draws the yeti's head in a frame that sits at the head joint and turns with the head's tilt.
 * draw_yeti_head picks one of two views: from the side, with eyes and mouth that follow the pose,
 * or from the front, with closed eyes and a mouth that is always open. Within a view the order of
 * calls does the layering, from horns and skull to face, mouth, nose and eyes. Offsets passed
 * through `beside` stay upright while the rest tilts, which keeps shine and tufts pointing up.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/face_parts.h"
#include "renderer/companions/colours.h"
#include "renderer/fox_and_visitors/yeti_parts.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr ShadeColors face_fur{{0.86f, 0.91f, 0.96f}, {0.73f, 0.82f, 0.91f}};
constexpr ShadeColors near_horn{{0.98f, 0.94f, 0.82f}, {0.74f, 0.62f, 0.45f}};
constexpr ShadeColors far_horn{{0.735f, 0.705f, 0.615f}, {0.555f, 0.465f, 0.3375f}};
constexpr ShadeColors mouth_red{{0.26f, 0.1f, 0.16f}, {0.14f, 0.05f, 0.1f}};
constexpr ShadeColors tongue_pink{{0.98f, 0.5f, 0.6f}, {0.84f, 0.34f, 0.46f}};
constexpr ShadeColors nose_blue{{0.17f, 0.21f, 0.3f}, {0.07f, 0.09f, 0.15f}};
constexpr Rgb white{1, 1, 1};
constexpr Rgb ink{0.11f, 0.13f, 0.2f};
constexpr Rgb brow_blue{0.36f, 0.46f, 0.62f};
constexpr Rgb cheek_pink{0.98f, 0.48f, 0.58f};
constexpr Rgb iris{0.76f, 0.44f, 0.16f};
constexpr Rgb eye_ring{0.13f, 0.15f, 0.22f};

constexpr Vec2 far_eye{8.4f, -1.3f};
constexpr Vec2 near_eye{1, -1};
constexpr EyeStyle far_eye_style{true, iris, 2.28f, 2.55f, eye_ring, 1.32f, {0.82f, 0.88f, 0.95f}, ink};
constexpr EyeStyle near_eye_style{true, iris, 2.65f, 2.95f, eye_ring, 1.55f, {0.82f, 0.88f, 0.95f}, ink};

// `side` is that of the horn, `up` how much higher it stands.
void draw_horn(const PartFrame& head, Vec2 root, float side, ShadeColors colours) {
    // `side` mirrors both halves of the horn. They share this point and the radius 1.87, so the
    // bend shows no step. The upper half leans back inwards by 1.7 of the 2.38 units gained below.
    const Vec2 bend = root + Vec2{2.38f * side, -5.27f};
    head.capsule(root, 2.72f, bend, 1.87f, colours);
    head.capsule(bend, 1.87f, bend + Vec2{-1.7f * side, -5.44f}, 0.81f, colours);
}

struct Tuft {
    Vec2 place;
    Vec2 out;  // upright, whatever the head does
    float radius;
    float end_radius;
    float alpha;
};

// The root tilts with the head, but the tip is found with `beside`, so the hair keeps its upright
// direction.
void draw_tufts(const PartFrame& head, const std::array<Tuft, 3>& tufts) {
    for (const Tuft& tuft : tufts) {
        head.capsule(tuft.place, tuft.radius, head.beside(tuft.place, tuft.out), tuft.end_radius, yeti_fur, tuft.alpha);
    }
}

void draw_nose(const PartFrame& head, Vec2 place, Vec2 shine) {
    head.ellipse(place, 2.1f, 1.45f, nose_blue);
    // The highlight keeps its direction when the head tilts, and `visible` keeps it from shrinking
    // away on a small sprite.
    head.disc(head.beside(place, shine), visible(head, 0.55f, 0.55f), white, 0.82f);
}

// `tongue` is a place in the head's frame, not an offset from the mouth; its size follows that of
// the mouth.
void draw_open_mouth(const PartFrame& head, Vec2 place, float rx, float ry, Vec2 tongue, bool shows_tongue) {
    head.ellipse(place, rx, ry, mouth_red, 0.98f);
    if (shows_tongue) head.ellipse(tongue, 0.62f * rx, 0.45f * ry, tongue_pink, 0.97f);
}

void draw_mouth(const PartFrame& head, const YetiPose& pose) {
    // One unit, but at least one pixel: at scale 0.5 this becomes 2 units.
    const float width = visible(head, 1, 1);
    // Smug wins over an open mouth, so a smirk is drawn whatever mouth_open says.
    if (pose.smug) {  // a smirk
        head.line({2.4f, 4.6f}, {4.8f, 4.9f}, width, ink, 0.86f);
        head.line({4.8f, 4.9f}, {7.5f, 3.7f}, width, ink, 0.9f);
    } else if (pose.mouth_open > 0.16f) {
        // Capped so that the mouth stays on the face. It opens mostly downwards: from 0.5 to 1 the
        // lower edge goes from 7.2 to 8.45, the upper one just from 3.2 to 2.65, which leaves room
        // for the nose.
        const float open = std::min(pose.mouth_open, 1.1f);
        const bool gasps = pose.expression == YetiFace::Wide || pose.expression == YetiFace::Dizzy;
        draw_open_mouth(head, {4.8f, 0.65f * open + 4.9f}, 0.8f * open + 2.3f, 1.8f * open + 1.1f, {4.8f, open + 5.2f},
                        !gasps);
        head.line({2.5f, 4.4f}, {7.1f, 4.4f}, 0.85f * width, ink, 0.72f);
    } else {
        const std::array<Vec2, 5> lips{
            {{2.6f, 4.4f}, {3.7f, 5.4f}, head.beside({4.8f, 4.8f}, {0, -0.3f}), {5.9f, 5.3f}, {7, 4.3f}}};
        // Starts at 1 because each stroke joins a point to the one before it: five points, four
        // strokes.
        for (size_t i = 1; i < lips.size(); ++i) head.line(lips[i - 1], lips[i], width, ink, 0.86f);
    }
}

// Content: the lid hangs over half of it.
void draw_half_closed_eye(const PartFrame& head, Vec2 place, float radius, float tilt) {
    // An upright frame, so the iris and shine do not turn with the head. The lid gets the tilt as
    // its own angle.
    const PartFrame eye = head.upright(place);
    // The iris and pupil sizes below are those of the near eye, where k is 1; k shrinks them for
    // the smaller far eye.
    const float k = radius / near_eye_style.eye_size;
    eye.disc({0, 0}, radius, eye_ring, 0.72f);
    eye.disc({0, 0}, 0.9f * radius, {0.96f, 0.98f, 1}, 0.96f);
    eye.disc({0.255f * radius, 0.15f}, 2.15f * k, iris, 0.99f);
    eye.disc({0.357f * radius, 0.15f}, 1.25f * k, {0.06f, 0.06f, 0.08f}, 0.99f);
    eye.disc({0.187f * radius - 0.4f, -0.55f}, std::max(0.26f * radius, 0.55f), white, 0.94f);
    // The lid is a patch of face fur over the finished eye, so it must come after iris and shine.
    // Its lower edge is at -1.16 + 0.72 = -0.44 of the radius, which is also the height of the
    // middle of the lash line below.
    eye.ellipse({0, -1.16f * radius}, 1.18f * radius, 0.72f * radius, flat(face_fur.light), 0.98f, tilt + 0.08f);
    eye.line({-0.95f * radius, -0.36f * radius}, {0.95f * radius, -0.52f * radius}, visible(eye, 0.95f, 0.9f), ink,
             0.88f);
}

EyeType eye_type(YetiFace face) {
    switch (face) {
        case YetiFace::Wide:
            return EyeType::Startled;
        case YetiFace::Laughing:
            return EyeType::WideArch;
        case YetiFace::Asleep:
            return EyeType::Cup;
        case YetiFace::Dizzy:
            return EyeType::Spiral;
        // Hurt also ends up here; draw_eyes shuts that eye with a separate argument.
        default:
            return EyeType::Open;
    }
}

void draw_eyes(const PartFrame& head, const YetiFigure& figure) {
    const YetiPose& pose = figure.pose;
    // Hurt beats smug: a hurt face takes the second branch even when the pose is smug.
    const bool shut = pose.expression == YetiFace::Hurt;
    if (pose.smug && !shut) {
        const float tilt = figure.turn(pose.head_tilt);
        draw_half_closed_eye(head, far_eye, far_eye_style.eye_size, tilt);
        draw_half_closed_eye(head, near_eye, near_eye_style.eye_size, tilt);
        const float width = visible(head, 1, 0.9f);
        head.line({6.5f, -4.7f}, {10.4f, -4}, width, brow_blue, 0.82f);
        head.line({-1.4f, -4.2f}, {2.8f, -5}, width, brow_blue, 0.82f);
    } else {
        const Vec2 gaze{(pose.smug ? 1.0f : 0.25f) * head.facing, 0};
        const auto draw = [&](Vec2 place, const EyeStyle& style) {
            // draw_eye works on the target and not in the frame, so it is given a pixel position,
            // the facing and the scale.
            draw_eye(head.target, head.at(place), style, eye_type(pose.expression), shut ? 0.1f : -1.0f, gaze,
                     figure.yeti.phase, head.facing, head.facing, head.scale);
        };
        draw(far_eye, far_eye_style);
        draw(near_eye, near_eye_style);
    }
    // Relies on the order of YetiFace: faces up to Bold get the extra shine, and Bold alone gets
    // the brows after it. Moving a value in that enum changes who gets them.
    if (pose.expression > YetiFace::Bold) return;
    head.disc(head.beside(far_eye, {-0.72f, 0.85f}), visible(head, 0.48f, 0.45f), white, 0.88f);
    head.disc(head.beside(near_eye, {-0.82f, 0.95f}), visible(head, 0.55f, 0.5f), white, 0.9f);
    if (pose.expression != YetiFace::Bold) return;
    head.line({6.5f, -4.4f}, {10.6f, -5.2f}, visible(head, 1.15f, 1), brow_blue, 0.88f);
    head.line({-1.4f, -4.8f}, {3, -4}, visible(head, 1.2f, 1), brow_blue, 0.9f);
}

// Scales the blush of the side view. Laughing makes it pulse between 1.15 and 1.3; the absolute
// sine gives two pulses per wave.
float cheek_strength(const Yeti& yeti) {
    switch (yeti.mode) {
        case YetiMode::Laugh:
            return 1.15f + 0.15f * std::fabs(std::sin(1.6f * yeti.phase));
        case YetiMode::WarmAtCampfire:
        case YetiMode::SnowAngel:
        case YetiMode::Wave:
            return 1.1f;
        default:
            return 0.9f;
    }
}

void draw_head_from_side(const PartFrame& head, const YetiFigure& figure) {
    constexpr Vec2 skull{-0.6f, 0};
    constexpr float rx = 15.8f;
    constexpr float ry = 13.8f;
    // The far horn goes before the skull, which hides its root; the near horn is drawn at the very
    // end, over the fur.
    draw_horn(head, {6.4f, -10}, 1, far_horn);
    head.ellipse(skull, rx, ry, yeti_fur);
    draw_tufts(head, {{{{-2.8f, -12.4f}, {-0.8f, -1.3f}, 3.1f, 2.2f, 0.98f},
                       {{0.1f, -13}, {-0.2f, -1.7f}, 3.4f, 2.4f, 0.99f},
                       {{2.8f, -12.2f}, {0.6f, -1.2f}, 2.9f, 2.1f, 0.97f}}});
    // Placed with `beside`, so the light stays on top of the skull as the head tilts.
    head.glow(head.beside(skull, {-0.16f * rx, -0.28f * ry}), 0.42f * rx, white, 0.1f, 0.22f);
    head.ellipse({3.8f, 1.2f}, 10.6f, 8.6f, face_fur);
    head.ellipse({4.5f, -7.2f}, 3.8f, 1.8f, flat(yeti_fur.light), 0.92f);
    const float blush = cheek_strength(figure.yeti);
    head.glow({-1, 3.8f}, 3.6f, cheek_pink, 0.34f * blush, 0.25f);
    head.glow({9.6f, 3.4f}, 2.9f, cheek_pink, 0.3f * blush, 0.25f);
    // The mouth precedes the nose, so that a wide open one cannot cover it.
    draw_mouth(head, figure.pose);
    draw_nose(head, {4.8f, 0.9f}, {-0.48f, -0.45f});
    draw_eyes(head, figure);
    draw_horn(head, {-5.8f, -9.8f}, -1, near_horn);
}

void draw_head_from_front(const PartFrame& head, const YetiPose& pose) {
    constexpr float rx = 15.6f;
    constexpr float ry = 13.6f;
    for (const float side : {-1.0f, 1.0f}) draw_horn(head, {6.4f * side, -10.2f}, side, near_horn);
    head.ellipse({0, 0}, rx, ry, yeti_fur);
    draw_tufts(head, {{{{-2.8f, -12.6f}, {-0.8f, -1.3f}, 3.1f, 2.2f, 0.98f},
                       {{0, -13.2f}, {0, -1.8f}, 3.4f, 2.4f, 0.99f},
                       {{2.8f, -12.6f}, {0.8f, -1.3f}, 3.1f, 2.2f, 0.98f}}});
    head.glow(head.beside({0, 0}, {0, -0.25f * ry}), 0.42f * rx, white, 0.1f, 0.22f);
    head.ellipse({0, 1.2f}, 11.4f, 8.6f, face_fur);
    head.ellipse({0, -7.2f}, 4, 1.8f, flat(yeti_fur.light), 0.92f);
    for (const float x : {-6.8f, 6.8f}) head.glow({x, 3.4f}, 3.4f, cheek_pink, 0.36f, 0.25f);
    // Held between 0.45 and 1, so from the front the mouth is open even when the pose closes it.
    // At 0.45 it is 2.8 by 1.92 units in half size.
    const float open = clamp_to(pose.mouth_open, 0.45f, 1);
    draw_open_mouth(head, {0, 0.5f * open + 4.8f}, 0.9f * open + 2.4f, 1.6f * open + 1.2f, {0, 0.9f * open + 5.1f},
                    true);
    head.line({-2.4f, 4.4f}, {2.4f, 4.4f}, visible(head, 0.9f, 0.9f), ink, 0.72f);
    draw_nose(head, {0, 0.8f}, {-0.5f, -0.45f});
    for (const float x : {-4.4f, 4.4f}) {
        // draw_arc_stroke takes pixels, hence the step through `at` here and the scale on each
        // size below. The eyes are shut arcs whatever the expression.
        const Vec2 eye = head.at(head.beside({x, -1.2f}, {0, 0.2f * 2.95f}));
        draw_arc_stroke(head.target, eye, 2.5075f * head.scale, 1.77f * head.scale, 1.15f * head.scale, ink, 0.98f);
    }
}

}  // namespace

void draw_yeti_head(const YetiFigure& figure) {
    // From here on positions are relative to the head joint, and the tilt is mirrored with the
    // facing.
    const PartFrame head = figure.frame.turned_at(figure.at(Head), figure.turn(figure.pose.head_tilt));
    if (figure.from_front()) {
        draw_head_from_front(head, figure.pose);
    } else {
        draw_head_from_side(head, figure);
    }
}
