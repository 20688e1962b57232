/*
 * Paints a hedgehog's spiny coat, its pale underside and its bedding, rolled-up and sleeping forms
 * straight into a pixel buffer. The shapes come from the figure's pose, or from plain numbers for
 * the ball and the sleeper, and nothing is kept between calls. A coat is built from the bottom up:
 * a brown ellipse as ground, spines on top, then whatever must cover them, such as the cream chest
 * or the face. The scatter comes from remainders of the spine's index, and only the back and the
 * upright head add a slight sway from the clock.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/discs.h"
#include "draw/glow.h"
#include "draw/lines.h"
#include "renderer/companions/colours.h"
#include "renderer/companions/figure.h"
#include "renderer/companions/painters.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr Rgb spine_root{0.68f, 0.56f, 0.41f};
constexpr Rgb spine_tip{0.28f, 0.18f, 0.11f};
constexpr ShadeColors spine_mass{spine_root, {0.38f, 0.26f, 0.16f}};

// A fixed number -0.5..0.5 of a spine, so that they look irregular and still lie the same in every frame.
float jitter(int spine, int factor, int offset, int steps) {
    // The highest result is (steps - 1) / steps - 0.5, so +0.5 is never reached: spine 1 with
    // factor 31, offset 7 and 13 steps gives 38 % 13 = 12 and thus 0.42. The operands must not be
    // negative, or the remainder would be negative too and leave the range.
    return static_cast<float>((factor * spine + offset) % steps) / static_cast<float>(steps) - 0.5f;
}

// The same for lengths: 0..steps - 1.
float step_of(int spine, int factor, int steps) {
    // A factor that shares no divisor with steps visits every length before one repeats: 59 with
    // 11 steps runs 0, 4, 8, 1, 5 and so on.
    return static_cast<float>((factor * spine) % steps);
}

// Callers fill this by position, so a field moved or inserted between others shifts the values in
// their braced lists.
struct Spine {
    Vec2 base;
    Vec2 tip;
    float base_half = 0;  // widths, unit px
    float tip_half = 0;
    float light = 0;  // 0..1, how much lighter its root and its tip are than usual
    float tip_light = 0;
    float alpha = 1;
};

void draw_spine(const PixelBuffer& target, const Spine& spine, float scale) {
    // Light 1 adds the full step and turns the root into 0.83, 0.72, 0.56, the same colour as the
    // pale spines of the rolled-up ball.
    const Rgb root{spine_root.r + 0.15f * spine.light, spine_root.g + 0.16f * spine.light,
                   spine_root.b + 0.15f * spine.light};
    const Rgb tip{spine_tip.r + 0.1f * spine.tip_light, spine_tip.g + 0.08f * spine.tip_light,
                  spine_tip.b + 0.05f * spine.tip_light};
    // Only the widths are scaled here; base and tip must already be pixel positions.
    fill_gradient_capsule(target, spine.base, spine.tip, spine.base_half * scale, spine.tip_half * scale, root, tip,
                          spine.alpha);
}

// Spines over the back, swept backwards, steepest in the middle. They stand in a frame of their own: x forward, y down.
struct BackField {
    Vec2 centre;
    float facing;
    float angle;

    // The turn comes before the mirroring, so the slope is mirrored as well and callers can treat
    // x as forward whichever way the animal faces.
    Vec2 at(Vec2 point) const {
        const Vec2 place = turned(point, -angle);
        return centre + Vec2{facing * place.x, place.y};
    }
};

BackField back_field(const PetFigure& figure) {
    const PetPose& pose = figure.pose;
    // y grows downwards, hence the minus: a chest 10 px ahead of the hip and 10 px above it gives
    // +0.79, a chest below the hip a negative angle.
    const float rising = -std::atan2(pose.chest.y - pose.hip.y, figure.side * (pose.chest.x - pose.hip.x));
    const Vec2 middle = figure.on_body(0.5f, 0);
    // A tilted body shifts the centre along its own axes instead of the screen's, and its slope
    // counts in full whatever sit says.
    if (figure.tilted) {
        return {middle - (figure.along * 0.8f + figure.down * 1.4f) * figure.scale, figure.facing,
                clamp_to(rising, -0.4f, 1.25f)};
    }
    const float sit = clamp_to(pose.sit, 0.0f, 1.0f);
    // Digging may tip the field far forward, down to -1.3, regardless of sit. Other poses only
    // lean back, in proportion to sit: at 0 the field is level, at 0.5 a rise of 0.6 counts as
    // 0.3.
    const float angle =
        pose.kind == PetPoseKind::Digging ? clamp_to(rising, -1.3f, 0.2f) : clamp_to(rising, 0.0f, 0.88f) * sit;
    return {middle + figure.offset(-0.8f * sit - 0.9f, 0.5f * sit - 1.2f), figure.facing, angle};
}

}  // namespace

void draw_hedgehog_back(const PetFigure& figure) {
    const PetPose& pose = figure.pose;
    // draw_hedgehog_head_spines changes to its upside-down variant at the same threshold, so the
    // two limits belong together.
    if (pose.belly_up > 0.5f) return;
    const PixelBuffer& target = figure.target;
    const float s = figure.scale;
    const float rx = 1.24f * figure.hip_radius;
    const float ry = 0.96f * figure.hip_radius;
    // This is added to the lengths below, so the whole coat grows and shrinks together by at most
    // 0.12 units.
    const float sway = 0.12f * std::sin(0.9f * figure.clock);
    const BackField field = back_field(figure);
    fill_shaded_ellipse(target, field.centre + figure.offset(-0.4f, -0.9f), 0.88f * rx, 0.72f * ry,
                        -(0.05f + field.angle) * figure.facing, spine_mass, 0.93f);

    // The first row follows the rim from the rear, slightly below the centre, over the top to
    // about 25 degrees above the centre in front. The value steep peaks at way 0.45 and falls to
    // 0.46 and 0.34 at the ends, where the spines lie flatter.
    for (int k = 0; k < 34; ++k) {
        const float way = static_cast<float>(k) / 33.0f;
        const float j1 = jitter(k, 31, 7, 13);
        const float j2 = jitter(k, 47, 11, 19);
        const float steep = clamp_to(1.0f - 1.2f * std::fabs(way - 0.45f), 0.15f, 1.0f);
        const float angle = 3.5185838f - 3.0787609f * way + 0.035f * j2;
        const Vec2 base{0.9f * rx * std::cos(angle), -0.88f * ry * std::sin(angle) - 0.5f * s};
        // This direction points forwards and down; subtracting it from the base sweeps the tip to
        // the rear and upwards.
        const Vec2 back = unit({0.78f + 0.16f * way + 0.1f * j1, 0.18f + 0.46f * steep + 0.1f * j2}, 0.1f);
        const float length = (3.8f + 0.24f * step_of(k, 59, 11) + 0.7f * j1 + sway) * s;
        draw_spine(
            target,
            {field.at(base), field.at(base - back * length), 0.7f, 0.07f, 0.5f + 0.36f * j1, 0.28f + 0.34f * j2, 0.97f},
            s);
    }
    // The second coat fills the inside. As 149 shares no divisor with 360, the 76 directions all
    // differ and show no order: k 0, 1 and 2 lead to 37, 186 and 335 of 360.
    for (int k = 0; k < 76; ++k) {
        const float way = static_cast<float>((149 * k + 37) % 360) / 360.0f;
        // The square root spreads the bases evenly by area, where a linear radius would crowd the
        // middle. It grows with k from 0.07 to 0.88, so outer spines are painted over inner ones.
        const float radius = 0.88f * std::sqrt((static_cast<float>(k) + 0.5f) / 76.0f);
        const float e1 = jitter(k, 29, 3, 11);
        const float e2 = jitter(k, 41, 17, 13);
        const float angle = 3.3929203f - 3.2044246f * way;
        const Vec2 base{0.86f * rx * radius * std::cos(angle), -0.8f * ry * radius * std::sin(angle) + 0.4f * s};
        const Vec2 back =
            unit({0.84f + 0.12f * way + 0.1f * e1, 0.22f + 0.28f * (1.0f - 0.55f * way) + 0.1f * e2}, 0.1f);
        const float length = (2.3f + 0.22f * step_of(k, 23, 7) + 0.5f * std::fabs(e2) + sway) * s;
        draw_spine(target,
                   {field.at(base), field.at(base - back * length), 0.5f, 0.08f, 0.62f + 0.34f * e1, 0.26f + 0.34f * e2,
                    0.95f},
                   s);
    }

    // The cream chest fades in between sit 0.3 and 0.75; at 0.5 it has 0.98 * 0.2 / 0.45, about
    // 0.44. It has to follow the spines because it covers those that reach over the chest.
    const float shown = 0.98f * clamp_to((pose.sit - 0.3f) / 0.45f, 0.0f, 1.0f);
    if (shown <= 0) return;
    const float r = figure.chest_radius;
    const float f = figure.facing;
    fill_shaded_ellipse(target, pose.chest + Vec2{0.28f * f, 0.42f} * r, 0.62f * r, 0.96f * r, -0.26f * f,
                        figure.look.cream_colours, shown);
    fill_shaded_ellipse(target, figure.on_body(0.42f, 0) + Vec2{0.32f * f, 0.28f} * r, 0.56f * r, 0.66f * r, -0.18f * f,
                        figure.look.cream_colours, 0.9f * shown);
}

void draw_hedgehog_underside(const PetFigure& figure) {
    const float s = figure.scale;
    const float r = figure.hip_radius;
    const float sit = clamp_to(figure.pose.sit, 0.0f, 1.0f);
    // Sitting draws the belly closer to the body's axis, from 0.56 to 0.42 hip radii, and the
    // ellipses and spines below all hang on this depth.
    const float depth = 0.56f - 0.14f * sit;
    const ShadeColors cream = figure.look.cream_colours;
    const ShadeColors colours{mix(cream.light, figure.look.fur_colours.light, 0.35f),
                              mix(cream.shade, figure.look.fur_colours.shade, 0.2f)};
    fill_shaded_ellipse(figure.target, figure.on_body(0.5f, depth * r),
                        (0.44f - 0.08f * sit) * r + 0.5f * figure.length, 0.26f * r, figure.angle, colours, 0.96f);
    // Each tuft reaches as low as the middle of the big ellipse, 0.08 + 0.18 = 0.26 radii under
    // its centre line, so the lower edge stays full towards both ends.
    for (const float way : {0.12f, 0.31f, 0.5f, 0.69f, 0.88f}) {
        fill_shaded_ellipse(figure.target, figure.on_body(way, (depth + 0.08f) * r), 0.28f * r, 0.18f * r, figure.angle,
                            colours, 0.94f);
    }
    // Nine short spines, rooted at 4 to 96 percent of the body and above the belly's centre line,
    // break up its upper edge.
    for (int i = 0; i < 9; ++i) {
        const float q = jitter(i, 19, 0, 7);
        const Vec2 base = figure.on_body(0.04f + 0.115f * static_cast<float>(i), (depth - 0.18f) * r);
        fill_gradient_capsule(figure.target, base, base - figure.offset(2.4f + 0.8f * std::fabs(q), 0.4f + 0.3f * q),
                              0.48f * s, 0.08f * s, {0.76f, 0.65f, 0.5f}, {0.31f, 0.2f, 0.12f}, 0.92f);
    }
}

void draw_hedgehog_head_spines(const PetFigure& figure, const HeadFrame& head) {
    const PixelBuffer& target = figure.target;
    const PetPose& pose = figure.pose;
    const float s = figure.scale;
    const float rx = head.rx;
    const float ry = head.ry;
    // On its back the head gets just ten spines without sway, and the ground's light and shade are
    // swapped.
    if (pose.belly_up > 0.5f) {
        fill_shaded_ellipse(target, above(head.at(-0.26f * rx, -0.26f * ry), figure.feet_y - 0.52f * ry), 0.7f * rx,
                            0.52f * ry, head.angle, {spine_tip, spine_root}, 0.9f);
        for (int k = 0; k < 10; ++k) {
            const float angle = 1.2566371f + 2.199115f * static_cast<float>(k) / 9.0f;
            const Vec2 place{0.84f * rx * std::cos(angle) - 0.14f * rx, -0.86f * ry * std::sin(angle) - 0.05f * ry};
            const Vec2 base = head.at(place.x, place.y);
            // Spines rooted less than 0.4 units above the feet line, or under it, are left out,
            // since they would have no room above the ground.
            if (base.y >= figure.feet_y - 0.4f * s) continue;
            const Vec2 tip = above(head.at(place.x - 2.6f * s, place.y - 1.4f * s), figure.feet_y - 0.5f * s);
            draw_spine(target, {base, tip, 0.56f, 0.07f, 0, 0, 0.95f}, s);
        }
        return;
    }

    const float sway = 0.1f * std::sin(0.9f * figure.clock);
    fill_shaded_ellipse(target, head.at(-0.28f * rx, -0.24f * ry), 0.74f * rx, 0.6f * ry,
                        pose.tilt + pose.head_tilt - 0.34f * head.facing, spine_mass, 0.92f);
    // Base and tip are worked out in the head's frame and converted one by one, so the spines
    // follow the head's turn. The length is in units, and sway is already added here, so callers
    // must not add it again.
    const auto swept = [&](Vec2 base, Vec2 way, float length) {
        const Vec2 tip = base + unit(way, 0.1f) * ((length + sway) * s);
        return std::pair{head.at(base.x, base.y), head.at(tip.x, tip.y)};
    };
    // This row runs opposite to the one on the back: way 0 is the forehead, way 1 the nape. The
    // upward part shrinks from 0.58 to 0.16, so the nape's spines lie almost flat.
    for (int k = 0; k < 20; ++k) {
        const float way = static_cast<float>(k) / 19.0f;
        const float ja = jitter(k, 29, 7, 13);
        const float jb = jitter(k, 37, 13, 17);
        const float angle = 1.0681416f + 2.4504423f * way + 0.04f * jb;
        const auto [base, tip] =
            swept({0.88f * rx * std::cos(angle) - 0.14f * rx, -0.9f * ry * std::sin(angle) - 0.05f * ry},
                  {-0.8f - 0.16f * way + 0.1f * ja, -0.58f * (1.0f - 0.72f * way) + 0.12f * jb},
                  3.4f + 0.22f * step_of(k, 53, 11) + 0.6f * ja);
        draw_spine(target, {base, tip, 0.66f, 0.07f, 0.5f + 0.38f * ja, 0.3f + 0.32f * jb, 0.97f}, s);
    }
    for (int k = 0; k < 28; ++k) {
        const float way = static_cast<float>((137 * k + 29) % 360) / 360.0f;
        const float radius = 0.84f * std::sqrt((static_cast<float>(k) + 0.5f) / 28.0f);
        const float e = jitter(k, 43, 5, 11);
        const float angle = 1.1309735f + 2.2619467f * way;
        const auto [base, tip] = swept(
            {0.82f * rx * radius * std::cos(angle) - 0.16f * rx, -0.82f * ry * radius * std::sin(angle) - 0.06f * ry},
            {-0.86f + 0.12f * e, -0.44f * (1.0f - 0.65f * way) + 0.1f * e}, 2.1f + 1.3f * std::fabs(e));
        draw_spine(target, {base, tip, 0.48f, 0.08f, 0.62f + 0.35f * e, 0.25f + 0.3f * e, 0.95f}, s);
    }
    // The last six stick out behind the head and are dropped once the animal lies down. They are
    // measured in head radii, not units, and do not sway.
    if (pose.lie >= 0.7f) return;
    for (int k = 0; k < 6; ++k) {
        const float way = static_cast<float>(k) / 5.0f;
        const float e = jitter(k, 23, 0, 7);
        draw_spine(target,
                   {head.at(-(0.62f + 0.12f * way) * rx, (0.04f + 0.32f * way) * ry),
                    head.at(-(1.02f + 0.14f * way + 0.08f * e) * rx, (0.26f * way - 0.08f) * ry), 0.58f, 0.07f,
                    0.55f + 0.35f * e, 0.35f + 0.3f * e, 0.95f},
                   s);
    }
}

void draw_hedgehog_bed(const PetFigure& figure) {
    const float s = figure.scale;
    const float r = figure.hip_radius;
    // The centre is 0.82 radii above the feet line and the ellipse 0.78 radii high on each side of
    // it, so the bed ends just short of that line.
    const Vec2 centre{figure.on_body(0.5f, 0).x - 0.6f * figure.facing * s, figure.feet_y - 0.82f * r};
    fill_shaded_ellipse(figure.target, centre, 1.52f * r, 0.78f * r, 0, {{0.48f, 0.35f, 0.24f}, {0.28f, 0.19f, 0.12f}},
                        0.99f);
    // With y growing downwards, angles from -0.06 pi to 1.06 pi cover the lower half and a little
    // more at both ends; i 8 points straight down.
    for (int i = 0; i < 17; ++i) {
        const float angle = (0.07f * static_cast<float>(i) - 0.06f) * pi;
        const Vec2 way{std::cos(angle), std::sin(angle)};
        const Vec2 base = centre + Vec2{1.32f * way.x, 0.42f * way.y} * r;
        const Vec2 tip = above(base + Vec2{4.2f * way.x, 2.6f * way.y} * s, figure.feet_y - 0.6f * s);
        draw_spine(figure.target, {base, tip, 1.05f, 0.12f, 0, 0, 0.97f}, s);
    }
}

void draw_hedgehog_ball(const PixelBuffer& target, Vec2 centre, float radius, float rolled, float scale) {
    // Distance divided by radius is the angle of a ball that rolls without slipping: 31.4 px at
    // radius 20 is 1.57, a quarter turn. The lower bound of 1 prevents a division by zero.
    const float turn = rolled / std::max(radius, 1.0f);
    fill_shaded_ellipse(target, centre, 1.05f * radius, radius, 0, {{0.48f, 0.35f, 0.24f}, {0.28f, 0.19f, 0.12f}},
                        0.99f);
    // The pale ring comes second and is shifted by 0.18, about half the gap of 0.35 between
    // spines, so it fills the spaces of the dark ring.
    for (const bool pale : {false, true}) {
        for (int i = 0; i < 18; ++i) {
            const float angle = two_pi * static_cast<float>(i) / 18.0f + turn + (pale ? 0.18f : 0.0f);
            const float length = 0.54f + 0.12f * step_of(i, 7, 5) / 5.0f;
            const Vec2 base = centre + Vec2{1.05f * std::cos(angle), std::sin(angle)} * (0.56f * radius);
            const Vec2 tip =
                centre +
                Vec2{(0.59f + length) * std::cos(angle + 0.14f), (0.56f + length) * std::sin(angle + 0.14f)} * radius;
            fill_gradient_capsule(target, base, above(tip, centre.y + 0.98f * radius), 0.75f * scale, 0.08f * scale,
                                  pale ? Rgb{0.83f, 0.72f, 0.56f} : spine_root, pale ? spine_mass.shade : spine_tip,
                                  0.96f);
        }
    }
    // The ground ellipse is not turned, so the rolling shows only in the spines and in this nose,
    // which circles with them.
    const Vec2 nose = centre + Vec2{std::cos(turn + 0.6f), std::sin(turn + 0.6f)} * (0.4f * radius);
    fill_soft_disc(target, nose, 1.5f * scale, {0.1f, 0.08f, 0.08f}, 0.95f);
}

void draw_sleeping_hedgehog(const PixelBuffer& target, float x, float radius, float facing, float ground_y,
                            float scale) {
    const float s = scale;
    const float f = facing;
    const float height = 0.78f * radius;
    const float width = 1.32f * radius;
    const Vec2 back{x - 2.4f * f * s, ground_y - 0.94f * height};
    const ShadeColors belly{{0.99f, 0.95f, 0.86f}, {0.86f, 0.76f, 0.62f}};
    fill_shaded_ellipse(target, back, 0.92f * width, 0.86f * height, 0, spine_mass, 0.98f);
    // Its centre lies as far above the ground as it is high, 0.3 heights, so the belly just
    // touches the ground line.
    fill_shaded_ellipse(target, {back.x + 0.06f * f * width, ground_y - 0.3f * height}, 0.84f * width, 0.3f * height, 0,
                        belly, 0.96f);

    // The spines lean outwards and to the back.
    const auto quill = [&](float angle, float reach, float lower, float length, float half, float tip_half, float lean,
                           float alpha) {
        // The lean itself is the fixed vector added to the outward direction. The parameter lean
        // only changes the colour: it is added to the light of both root and tip, so 0.18 gives
        // 0.68 and 0.48.
        const Vec2 way{f * std::cos(angle), -std::sin(angle)};
        const Vec2 base = back + Vec2{0.9f * width * way.x, 0.84f * height * way.y} * reach + Vec2{0, lower * s};
        const Vec2 tip = base + unit(way + Vec2{-0.55f * f, -0.35f}) * (length * s);
        draw_spine(target, {base, above(tip, ground_y - 0.8f * s), half, tip_half, 0.5f + lean, 0.3f + lean, alpha}, s);
    };
    // The rim runs from just below the centre at the rear to about 29 degrees above it in front,
    // which leaves room for the face.
    for (int i = 0; i < 32; ++i) {
        const float angle = 3.3300881f - 2.8274333f * static_cast<float>(i) / 31.0f + 0.035f * jitter(i, 41, 9, 17);
        quill(angle, 1, 0, 3.4f + 0.22f * step_of(i, 53, 11), 0.66f, 0.07f, 0.36f * jitter(i, 29, 7, 13), 0.97f);
    }
    for (int i = 0; i < 68; ++i) {
        const float way = static_cast<float>((149 * i + 37) % 360) / 360.0f;
        const float reach = 0.88f * std::sqrt((static_cast<float>(i) + 0.5f) / 68.0f);
        const float own = jitter(i, 29, 3, 11);
        quill(3.3300881f - 2.8274333f * way, reach, 0.6f, 2.1f + 0.2f * step_of(i, 19, 7) + 0.4f * own, 0.48f, 0.08f,
              0.34f * own, 0.95f);
    }

    // The face's place follows the body's size, but its features are measured in units, so a
    // larger radius moves the face without enlarging it.
    const Vec2 face{back.x + 0.48f * f * width, ground_y - 0.38f * height};
    const auto at = [&](float ahead, float lower) { return face + Vec2{ahead * f, lower} * s; };
    const Vec2 snout = at(3.8f, 0.5f);
    fill_shaded_ellipse(target, face, 4.6f * s, 3.6f * s, 0.08f * f, {{0.98f, 0.92f, 0.82f}, {0.82f, 0.71f, 0.57f}},
                        0.99f);
    fill_shaded_capsule(target, at(1.2f, 0.2f), 2.2f * s, snout, 1.05f * s, belly, 0.99f);
    fill_shaded_ellipse(target, snout + Vec2{0.7f * f, -0.2f} * s, 1.25f * s, 0.95f * s, 0,
                        {{0.95f, 0.54f, 0.62f}, {0.76f, 0.34f, 0.44f}}, 0.99f);
    fill_disc(target, snout + Vec2{0.4f * f, -0.5f} * s, 0.32f * s, {1.0f, 0.96f, 0.98f}, 0.75f);
    draw_glow(target, at(0.6f, 1.1f), 2.0f * s, {1.0f, 0.54f, 0.6f}, 0.48f, 0.35f);
    // Both strokes meet at the lower point (1.0, -0.15), which makes the closed eye a shallow V.
    for (const std::array<Vec2, 2>& lid :
         {std::array{at(-0.3f, -0.8f), at(1.0f, -0.15f)}, std::array{at(1.0f, -0.15f), at(2.3f, -0.85f)}}) {
        draw_line(target, lid[0], lid[1], 0.68f * s, {0.12f, 0.09f, 0.09f}, 0.95f);
    }
    // The fringe is painted after the face so that it falls over the forehead, and before the ear,
    // which must lie on top of it.
    for (int k = 0; k < 9; ++k) {
        const float way = static_cast<float>(k) / 8.0f;
        const Vec2 base = at(-(1.8f - 2.2f * way), -(3.4f - 1.4f * way));
        fill_gradient_capsule(target, base, base - Vec2{(3.2f + 0.6f * (1.0f - way)) * f, 1.4f - 0.6f * way} * s,
                              0.52f * s, 0.07f * s, {0.83f, 0.72f, 0.56f}, spine_tip, 0.96f);
    }
    fill_shaded_ellipse(target, at(-2.2f, -2.4f), 1.8f * s, 1.5f * s, -0.3f * f,
                        {{0.88f, 0.76f, 0.62f}, {0.68f, 0.56f, 0.43f}}, 0.98f);
    fill_shaded_ellipse(target, at(-2.0f, -2.2f), s, 0.85f * s, 0, {{0.97f, 0.72f, 0.74f}, {0.86f, 0.56f, 0.6f}},
                        0.94f);
}
