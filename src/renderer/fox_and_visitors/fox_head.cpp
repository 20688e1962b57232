/*
 * Paints the fox's head in two steps. First in_profile or turned_back works out a HeadView, which
 * holds the places of ears, muzzle, cheeks and eyes for the direction the head looks in. Then
 * HeadPainter paints that view from back to front without asking which of the two made it. What is
 * turned away from the viewer is left empty in the view, and the painter skips it.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "renderer/fox_and_visitors/fox_parts.h"

#include <array>
#include <cmath>
#include <optional>

namespace {

constexpr ShadeColors fur{{0.91f, 0.43f, 0.14f}, {0.72f, 0.27f, 0.08f}};
constexpr ShadeColors cream{{0.99f, 0.96f, 0.89f}, {0.89f, 0.83f, 0.73f}};
constexpr Rgb white{1, 1, 1};

struct Ear {
    Vec2 base;
    Vec2 tip;
};

struct EyePlace {
    Vec2 centre;
    float width = 1;  // below 1 when it is seen from the side
};

// The head as seen from where the viewer stands; offsets from its centre, unless they are lengths.
struct HeadView {
    float ahead = 1;  // where it looks: 1 right, 0 at the viewer, -1 left
    // Turns the skull in full and the ears by 0.55 of it. Muzzle, cheeks and eyes follow nod
    // instead, by moving down.
    float angle = 0;
    float nod = 0;  // muzzle down
    Ear far_ear;
    Ear near_ear;
    float ear_shift = 0;  // of the near ear's inside
    Vec2 muzzle;          // tip
    Vec2 muzzle_roots;    // how far ahead its cream and its orange half begin
    float nose_radius = 2;
    float glint_radius = 0.65f;
    Vec2 blush_radii;
    std::array<std::optional<float>, 2> cheeks;  // x
    // An empty entry is an eye out of sight; a profile fills just the first.
    std::array<std::optional<EyePlace>, 2> eyes;
};

HeadView in_profile(const FoxHeadFrame& head, float ear_lift) {
    const float f = head.facing;
    const Vec2 far_ear{1.2f * f, -5.5f};
    const Vec2 near_ear{-3.8f * f, -5.2f};
    HeadView view;
    view.ahead = f;
    view.angle = head.tilt;
    // Multiplying by the facing makes a lowered muzzle positive on both sides: facing -1 with tilt
    // -0.2 gives 0.2.
    view.nod = f * head.tilt;
    view.far_ear = {far_ear, far_ear - Vec2{(7.5f * ear_lift + 2.5f) * f, 10.5f - 5.2f * ear_lift}};
    // A larger ear_lift lays the ear back. At 0 the tip is 3.2 behind the base and 11.5 above it,
    // at 1 it is 11.4 behind and 5.9 above.
    view.near_ear = {near_ear, near_ear - Vec2{(8.2f * ear_lift + 3.2f) * f, 11.5f - 5.6f * ear_lift}};
    view.ear_shift = 0.3f * f;
    view.muzzle = {11.4f * f, 1.2f + 4.5f * view.nod};
    view.muzzle_roots = {2.5f, 2.0f};
    view.blush_radii = {3.9f, 2.2f};
    view.cheeks[0] = 2.8f * f;
    view.eyes[0] = EyePlace{{3.8f * f, -1.2f + 1.5f * view.nod}, 1};
    return view;
}

// Turns through a view from the front to the other side.
HeadView turned_back(const FoxHeadFrame& head, float ear_lift) {
    const float l = head.body_facing;
    // turn 0 to 1 sweeps the angle from 0.42 to pi - 0.42, with the viewer at pi / 2. The cosine c
    // says how far the head looks along the body's facing, the sine s how far towards the viewer.
    // The sweep stops short of a pure profile at both ends.
    const float angle = 0.42f + (pi - 0.84f) * smoothstep(head.turn);
    const float c = std::cos(angle);
    const float s = std::sin(angle);
    // Swings one ear about the upright axis. Seen from the front, c is 0 and the bases stand 3.8
    // to either side.
    const auto ear = [&](float side) {
        const Vec2 base{(3.8f * side * s - 1.3f * c) * l, -5.3f};
        return Ear{base, base + Vec2{(1.2f * side * s - (7.8f * ear_lift + 2.9f) * c) * l, -11.0f + 5.2f * ear_lift}};
    };
    HeadView view;
    view.ahead = c * l;
    // facing may be 0, and then the body's facing gives the sign, so the nod is not lost.
    view.nod = head.tilt * (head.facing != 0 ? head.facing : l);
    // The slant shrinks to 0 as the head comes to face the viewer and reverses beyond, where a nod
    // shows as lowering alone.
    view.angle = view.nod * view.ahead;
    // The ears trade places once the head has passed the viewer, so the one behind is still
    // painted before the skull.
    view.far_ear = ear(c < 0 ? -1.0f : 1.0f);
    view.near_ear = ear(c < 0 ? 1.0f : -1.0f);
    view.ear_shift = 0.35f * view.ahead;
    // 0.41 is about the sine of the starting angle, so the tip starts at the usual height and is
    // 0.59 lower from the front. Its starting reach, 12.5 * 0.913, is about the 11.4 of the
    // profile.
    view.muzzle = {12.5f * view.ahead, 1.2f + s - 0.41f + 4.5f * view.nod};
    view.muzzle_roots = {2.6f, 2.1f};
    view.nose_radius = 1.95f;
    view.glint_radius = 0.62f;
    view.blush_radii = {3.7f, 2.1f};
    for (const size_t i : {size_t{0}, size_t{1}}) {
        const float side = i == 0 ? -1.0f : 1.0f;
        // The left side of the test is the cheek's depth, negative towards the viewer. From the
        // front it is -3.2 for both cheeks, so both show.
        if (2.4f * side * c - 3.2f * s < -0.5f) view.cheeks[i] = (3.2f * c + 2.4f * side * s) * l;
        // How far the eye has come round into sight. At angle 0.42 one side gives about 3.0 and
        // full width, the other about -0.6 and no eye. The lower bound of 0.45 keeps an eye at the
        // rim from becoming a sliver.
        const float seen = -0.6f - (2.0f * side * c - 4.4f * s);
        if (seen > 0) {
            view.eyes[i] = EyePlace{{(4.4f * c + 2.0f * side * s) * l, -1.2f + 1.5f * view.nod},
                                    clamp_to(seen / 2.2f, 0.45f, 1.0f)};
        }
    }
    return view;
}

struct EyeLook {
    Vec2 iris;  // radii
    ShadeColors iris_colours;
    float light_y = 0;  // a warm light low in the iris; radius 0 = none
    float light_radius = 0;
    float light_alpha = 0;
    Rgb light_colour;
    float pupil_shift = 0;
    Vec2 pupil;
    ShadeColors pupil_colours;
    std::array<Vec2, 2> glints;
    std::array<float, 2> glint_radii;
    std::array<float, 2> least_radii;  // px
    float second_alpha = 0;
};

// clang-format off
constexpr EyeLook normal_eye{
    {2.35f, 2.35f}, {{0.80f, 0.46f, 0.10f}, {0.68f, 0.35f, 0.08f}}, 0.65f, 1.5f, 0.26f, {0.98f, 0.70f, 0.22f},
    0.2f, {1.4f, 1.42f}, {{0.07f, 0.06f, 0.09f}, {0.05f, 0.04f, 0.07f}},
    {{{0.72f, -0.72f}, {-0.64f, 0.74f}}}, {0.82f, 0.46f}, {0.75f, 0.45f}, 0.90f};
constexpr EyeLook big_eye{
    {2.68f, 2.68f}, {{0.84f, 0.49f, 0.12f}, {0.72f, 0.38f, 0.09f}}, 0.7f, 1.7f, 0.28f, {0.98f, 0.72f, 0.24f},
    0.22f, {1.54f, 1.56f}, {{0.07f, 0.06f, 0.09f}, {0.05f, 0.04f, 0.07f}},
    {{{0.76f, -0.78f}, {-0.68f, 0.78f}}}, {0.9f, 0.5f}, {0.8f, 0.48f}, 0.92f};
constexpr EyeLook white_eye{
    {2.75f, 2.8f}, {{0.99f, 0.99f, 1.0f}, {0.95f, 0.96f, 0.99f}}, 0, 0, 0, {},
    0.24f, {1.4f, 1.42f}, {{0.10f, 0.09f, 0.12f}, {0.08f, 0.07f, 0.10f}},
    {{{0.58f, -0.8f}, {-0.55f, 0.75f}}}, {0.8f, 0.45f}, {0.75f, 0.45f}, 0.88f};
// clang-format on

// Paints in the head's frame.
class HeadPainter {
public:
    // Keeps references to brush and view, which must outlive the painter.
    HeadPainter(const UnitBrush& with, Vec2 at, const HeadView& seen) : brush(with), centre(at), view(seen) {}

    void far_ear() const {
        const Ear& ear = view.far_ear;
        ear_triangle(ear, {-3.6f, 0}, {3.6f, 0}, 1, {0.65f, 0.24f, 0.08f}, 0.99f);
        ear_triangle(ear, {-1.6f, 0}, {1.7f, 0}, 0.85f, {0.94f, 0.86f, 0.74f}, 0.95f);
    }

    void near_ear() const {
        const Ear& ear = view.near_ear;
        // Each triangle is shorter and narrower than the one before, which leaves a dark rim and
        // tip around the fur and the pale inside.
        ear_triangle(ear, {-4.0f, 0.6f}, {4.0f, 0}, 1, {0.20f, 0.14f, 0.12f}, 0.99f);
        ear_triangle(ear, {-3.0f, 0.5f}, {3.1f, 0.2f}, 0.9f, fur.light, 0.99f);
        ear_triangle(ear, {view.ear_shift - 1.5f, 0.4f}, {view.ear_shift + 1.5f, 0.2f}, 0.72f, {0.98f, 0.93f, 0.84f},
                     0.96f);
    }

    void skull() const {
        const float ahead = view.ahead;
        brush.ellipse(at(ahead, 2.6f), (0.82f + 0.18f * std::fabs(ahead)) * 9.2f, 5.6f, view.angle, cream);
        // With a level head the fur ends 6.8 below the centre and the cream 8.2, so a cream strip
        // stays visible under it.
        brush.ellipse(at(-0.6f * ahead, -0.8f), 8.6f, 7.6f, view.angle, fur);
    }

    void muzzle() const {
        const Vec2 tip = view.muzzle;
        // The cream runs lower than the fur painted over it, so it shows as the underside of the
        // muzzle.
        brush.capsule(at(view.muzzle_roots.x * view.ahead, 1.8f), 3.6f, at(tip.x, tip.y + 1.0f), 1.5f, cream);
        brush.capsule(at(view.muzzle_roots.y * view.ahead, 0.1f), 4.1f, at(tip.x, tip.y - 0.1f), 1.8f, fur);
    }

    void blush(float strength) const {
        const float v = clamp_to(strength, 0.0f, 1.4f);
        if (v <= 0.02f) return;
        for (const std::optional<float>& cheek : view.cheeks) {
            if (!cheek) continue;
            const float y = 2.3f + 1.2f * view.nod;
            brush.glow(at(*cheek, y), view.blush_radii.x, {0.98f, 0.44f, 0.42f}, 0.25f * v, 0.25f);
            brush.glow(at(*cheek + 0.3f * view.ahead, y), view.blush_radii.y, {1.0f, 0.56f, 0.54f}, 0.17f * v, 0.3f);
        }
    }

    void nose(bool snowy) const {
        // Steps ahead shrink with the turn and vanish from the front, which centres glint and snow
        // on the nose.
        const auto from_tip = [&](float ahead, float lower) {
            return at(view.muzzle.x + ahead * view.ahead, view.muzzle.y + lower);
        };
        brush.disc(from_tip(0.5f, 0.1f), view.nose_radius, {0.13f, 0.12f, 0.15f}, 0.99f);
        brush.disc(from_tip(0.2f, -0.5f), view.glint_radius, {0.96f, 0.98f, 1.0f}, 0.85f);
        if (!snowy) return;
        brush.disc(from_tip(0.2f, -1.8f), 2.1f, {0.94f, 0.97f, 1.0f}, 0.99f);
        brush.disc(from_tip(-0.9f, -1.3f), 1.35f, {0.92f, 0.96f, 1.0f}, 0.96f);
        brush.disc(from_tip(0.4f, -2.3f), 0.85f, white, 0.98f);
    }

    void eyes(const FoxFace& face) const {
        for (const std::optional<EyePlace>& eye : view.eyes) {
            if (!eye) continue;
            // happy_eyes matters just while the eyes are shut by blink or eyes_closed; open eyes
            // ignore it.
            if (!face.blink && !face.eyes_closed) {
                open_eye(*eye, face);
            } else if (face.happy_eyes) {
                happy_eye(*eye);
            } else {
                const Vec2 middle = centre + eye->centre;
                brush.line(middle + Vec2{-2.3f * eye->width, 0.5f}, middle + Vec2{2.2f * eye->width, 0.8f}, 1.45f,
                           {0.16f, 0.13f, 0.14f}, 0.96f);
            }
        }
    }

private:
    Vec2 at(float x, float y) const { return centre + Vec2{x, y}; }

    // `height` 1 reaches the tip.
    void ear_triangle(const Ear& ear, Vec2 left, Vec2 right, float height, Rgb colour, float alpha) const {
        const auto place = [&](Vec2 offset) { return centre + turned(offset, 0.55f * view.angle); };
        brush.triangle(place(ear.base + left), place(ear.base + right), place(mix(ear.base, ear.tip, height)), colour,
                       alpha);
    }

    void happy_eye(const EyePlace& eye) const {
        const auto on_arc = [&](int i) {
            // v runs from -1 to 1 over 17 points. The ends lie 0.6 below the eye's centre and the
            // middle 0.7 above, which makes an arch.
            const float v = static_cast<float>(i) / 8.0f - 1.0f;
            return centre + eye.centre + Vec2{2.3f * eye.width * v, 0.6f - 1.3f * (1.0f - v * v)};
        };
        for (int i = 0; i < 16; ++i) brush.line(on_arc(i), on_arc(i + 1), 1.45f, {0.14f, 0.11f, 0.13f}, 0.98f, 1.2f);
    }

    void open_eye(const EyePlace& eye, const FoxFace& face) const {
        // White eyes win when big ones are set as well.
        const EyeLook& look = face.white_eyes ? white_eye : face.big_eyes ? big_eye : normal_eye;
        const Vec2 middle = centre + eye.centre;
        const float w = eye.width;
        // Shifts pupil and glints the way the head looks; from the front the shift is 0 and the
        // two glints stand one above the other.
        const float toward = view.ahead * w;
        brush.ellipse(middle, look.iris.x * w, look.iris.y, 0, look.iris_colours);
        brush.soft_disc(middle + Vec2{0, look.light_y}, look.light_radius * w, look.light_colour, look.light_alpha);
        brush.ellipse(middle + Vec2{look.pupil_shift * toward, 0}, look.pupil.x * w, look.pupil.y, 0,
                      look.pupil_colours);
        for (size_t i = 0; i < look.glints.size(); ++i) {
            brush.disc(middle + Vec2{look.glints[i].x * toward, look.glints[i].y}, look.glint_radii[i], white,
                       i == 0 ? 0.99f : look.second_alpha, look.least_radii[i]);
        }
    }

    const UnitBrush& brush;
    Vec2 centre;
    const HeadView& view;
};

}  // namespace

void draw_fox_head(const UnitBrush& brush, const FoxHeadFrame& head, const FoxFace& face) {
    const HeadView view = head.turn <= 0.02f ? in_profile(head, face.ear_lift) : turned_back(head, face.ear_lift);
    const HeadPainter painter(brush, {head.x, head.y}, view);
    painter.far_ear();
    painter.skull();
    painter.muzzle();
    painter.blush(face.blush);
    painter.nose(face.snowy_nose);
    painter.near_ear();
    painter.eyes(face);
}
