/*
 * Draws eyes, brows, smiles and ground shadows out of discs, lines and curves. draw_eye picks the
 * form: arcs, vees, hearts and spirals are finished at once, closed eyes become a dash, and the
 * rest go to draw_open_eye. That one stacks discs from back to front or, for the two half-lidded
 * types, leaves the work to fill_eye_shape. Sizes in an EyeStyle are multiplied by scale on the
 * way, and y grows downward, so negative offsets lie higher.
 */
#include "draw/face_parts.h"

#include "base/num.h"
#include "base/vectors.h"
#include "draw/blend.h"
#include "draw/discs.h"
#include "draw/lines.h"
#include "draw/shaded.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr Rgb white{1.0f, 1.0f, 1.0f};

// A curve of sixteen lines; `height_at` gives y for -1..1 along it.
template <typename Height>
void draw_curve(const PixelBuffer& target, float x, float half_width, float width, Rgb colour, float alpha,
                Height height_at) {
    Vec2 previous{x - half_width, height_at(-1.0f)};
    // The place runs from -0.875 to 1; the start at -1 is already in previous, so the lines join
    // end to end.
    for (int i = 1; i <= 16; ++i) {
        const float way = static_cast<float>(i) / 8.0f - 1.0f;
        const Vec2 next{x + half_width * way, height_at(way)};
        draw_line(target, previous, next, width, colour, alpha);
        previous = next;
    }
}

// Ends at `base`, the middle `bulge` lower.
void draw_bow(const PixelBuffer& target, float x, float base, float half_width, float bulge, float width, Rgb colour,
              float alpha) {
    // The parabola is 0 at both ends and 1 in the middle, so a negative bulge arches upward.
    draw_curve(target, x, half_width, width, colour, alpha,
               [&](float way) { return base + bulge * (1.0f - way * way); });
}

Rgb lighter(Rgb colour, float by) {
    return {std::min(colour.r + by, 1.0f), std::min(colour.g + by, 1.0f), std::min(colour.b + by, 1.0f)};
}

void draw_open_eye(const PixelBuffer& target, Vec2 centre, const EyeStyle& style, EyeType type, Vec2 gaze, float facing,
                   float side, float line_width, float scale) {
    // A curious figure widens just the eye on the side it faces, where facing and side have the
    // same sign.
    const float enlarged = type == EyeType::Startled                          ? 1.16f
                           : type == EyeType::Curious && facing * side > 0.0f ? 1.06f
                                                                              : 1.0f;
    const float radius = style.eye_size * scale * enlarged;
    // Layers follow the gaze by different parts of this shift, which gives depth. In an eye with
    // an iris, radius 10 and a sideways gaze of 1 make it 1.8 px: the iris moves 0.9, the pupil
    // 1.98 and the highlight 0.63.
    const Vec2 shift{clamp_to(gaze.x, -1.0f, 1.0f) * radius * 0.18f, clamp_to(gaze.y, -1.0f, 1.0f) * radius * 0.16f};
    if (type == EyeType::Drooping || type == EyeType::Grumpy) {
        fill_eye_shape(target, centre, radius, style, shift, type, side, line_width, scale);
        return;
    }

    constexpr Rgb pupil{0.06f, 0.06f, 0.08f};
    if (style.has_iris) {
        const float iris = enlarged * style.iris_size * scale;
        // The eye disc is drawn just when it is large enough to show as a rim around the iris.
        if (radius > 0.15f * scale + iris) fill_disc(target, centre, radius, style.eye_colour, 0.65f);
        fill_disc(target, centre + shift * 0.5f, iris, style.iris_colour, 0.99f);
        fill_soft_disc(target, centre + shift * 0.6f + Vec2{0.0f, 0.36f * iris}, 0.62f * iris,
                       lighter(style.iris_colour, 0.24f), 0.18f);
        if (style.pupil_size > 0.0f) {
            const float narrowed = type == EyeType::Startled ? 0.58f : 1.0f;
            fill_disc(target, centre + shift * 1.1f, style.pupil_size * scale * narrowed, pupil, 0.99f);
        }
    } else {
        fill_disc(target, centre + shift * 0.5f, radius, style.eye_colour, 0.99f);
        if (style.pupil_size > 0.0f) fill_disc(target, centre + shift, style.pupil_size * scale, pupil, 0.99f);
    }
    // Drawn last so that it lies over iris and pupil; the floor keeps it visible in small eyes.
    fill_disc(target, centre - Vec2{0.27f * radius, 0.27f * radius} + shift * 0.35f,
              std::max(0.29f * radius, 0.62f * scale), white, 0.94f);
}

}  // namespace

void draw_eye(const PixelBuffer& target, Vec2 centre, const EyeStyle& style, EyeType type, float closed, Vec2 gaze,
              float phase, float facing, float side, float scale) {
    const float radius = style.eye_size * scale;
    const float line_width = std::max(1.15f * scale, 0.34f * radius);
    const auto line = [&](Vec2 from, Vec2 to, float width) {
        draw_line(target, centre + from * radius, centre + to * radius, width, style.line_colour, 0.98f);
    };
    const auto bow = [&](float base, float bulge) {
        draw_bow(target, centre.x, centre.y + base * radius, 0.85f * radius, bulge * radius, line_width,
                 style.line_colour, 0.98f);
    };

    // The forms listed here return before closed is looked at, so a blink doesn't change them.
    switch (type) {
        case EyeType::Arch:
        case EyeType::WideArch:
        case EyeType::Squeezed:
        case EyeType::Chewing:
            // The ends lie 0.2 radius below the centre, the top 0.4 above it.
            bow(0.2f, -0.6f);
            return;
        case EyeType::Cup:
            bow(0.15f, 0.45f);
            return;
        case EyeType::Vee:
            line({-0.85f, -0.1f}, {0.0f, 0.25f}, line_width);
            line({0.0f, 0.25f}, {0.85f, -0.1f}, line_width);
            return;
        case EyeType::Heart:
            draw_heart(target, centre, 0.95f * radius, 0.98f);
            fill_soft_disc(target, centre - Vec2{0.35f, 0.35f} * radius, 0.28f * radius, white, 0.85f);
            return;
        case EyeType::Spiral:
            draw_spiral_eye(target, centre, radius, style, phase, side, scale);
            return;
        default:
            break;
    }
    // A startled eye stays open whatever closed says.
    if (closed > 0.0f && type != EyeType::Startled) {
        line({-0.8f, 0.15f}, {0.8f, 0.15f}, 0.9f * line_width);
        return;
    }
    draw_open_eye(target, centre, style, type, gaze, facing, side, line_width, scale);
}

void fill_eye_shape(const PixelBuffer& target, Vec2 centre, float radius, const EyeStyle& style, Vec2 shift,
                    EyeType type, float tilt, float line_width, float scale) {
    if (!(radius > 0.1f) || !std::isfinite(centre.x) || !std::isfinite(centre.y) || !std::isfinite(radius)) return;
    const bool grumpy = type == EyeType::Grumpy;
    // How far the given radius departs from the style's own, so that iris and pupil grow with the
    // eye: eye_size 5 at scale 2 with radius 15 gives 1.5.
    const float size = radius / std::max(style.eye_size * scale, 0.1f);
    const float iris = style.iris_size * scale * size;
    const float pupil = style.pupil_size * scale * size;

    // The lid's lower edge below the eye's middle, by the place across the eye.
    const auto lid_edge = [&](float x) {
        const float side = clamp_to(x / radius, -1.0f, 1.0f);
        // A slanting edge: with tilt 1 and radius 10 it runs from -4 at the left end through -2.4
        // to 0.8 at the right, and tilt -1 mirrors it.
        if (grumpy) return 0.24f * tilt * x - 0.16f * radius - (1.0f - side * side) * 0.08f * radius;
        // A drooping lid hangs to 0.2 radius below the middle and lifts to 0.04 above it at the
        // ends.
        return (0.2f - 0.24f * side * side) * radius;
    };
    // How much of a pixel a disc inside the eye covers.
    const auto disc = [](Vec2 place, Vec2 middle, float disc_radius) {
        // A ramp one pixel wide, half covered where the distance equals the radius.
        return clamp_to(disc_radius + 0.5f - length_of(place - middle), 0.0f, 1.0f);
    };

    const float reach = radius + 1.5f;
    const PixelBox box = pixel_box(target, centre.x - reach, centre.y - reach, centre.x + reach, centre.y + reach);
    paint(target, box, [&](Vec2 point) {
        const Vec2 place = point - centre;
        const float cover = disc(place, {}, radius);
        if (cover <= 0.003f) return Ink{};
        const float edge = lid_edge(place.x);
        // Pixels within half a pixel of the edge go on to the eye colours and fade there; the
        // stroke drawn afterwards follows the same edge and covers the seam.
        if (place.y < edge - 0.5f) {
            const float depth = clamp_to((edge - place.y) / radius, 0.0f, 1.0f);
            const float light = std::max(0.94f - 0.08f * depth, 0.84f);
            return Ink{{style.lid_colour.r * light, style.lid_colour.g * light, style.lid_colour.b * light},
                       cover * 0.96f};
        }

        Rgb colour = style.eye_colour;
        if (style.has_iris) {
            const float in_iris = disc(place, shift * 0.5f, iris);
            colour = mix(colour, style.iris_colour, in_iris);
            const Vec2 off_glow = place - shift * 0.6f - Vec2{0.0f, 0.35f * iris};
            const float distance = length_of(off_glow);
            if (distance < 0.64f * iris) {
                const float glow = 1.0f - distance / std::max(0.64f * iris, 0.1f);
                // The factor in_iris keeps the glow from spilling past the iris.
                colour = mix(colour, lighter(style.iris_colour, 0.26f), glow * 0.26f * in_iris);
            }
        }
        if (style.pupil_size > 0.0f) colour = mix(colour, {0.05f, 0.05f, 0.07f}, disc(place, shift * 1.1f, pupil));

        // The highlights sit low enough to show under the lid. At this x a drooping lid ends 0.18
        // radius below the middle, so a highlight centred at 0.3 lies beneath its edge.
        const Vec2 upper{-0.26f * radius, (grumpy ? -0.02f : 0.3f) * radius};
        const Vec2 lower{0.27f * radius, 0.36f * radius};
        colour =
            mix(colour, white, 0.95f * disc(place, shift * 0.35f + upper, std::max(0.58f * scale, 0.22f * radius)));
        colour =
            mix(colour, white, 0.86f * disc(place, shift * 0.35f + lower, std::max(0.36f * scale, 0.13f * radius)));
        return Ink{colour, cover * clamp_to(place.y - edge + 0.5f, 0.0f, 1.0f) * 0.99f};
    });

    const float half_width = 0.96f * radius;
    draw_curve(target, centre.x, half_width, std::max(0.78f * line_width, 0.9f * scale), style.line_colour, 0.95f,
               [&](float way) { return centre.y + lid_edge(way * half_width); });
}

void draw_spiral_eye(const PixelBuffer& target, Vec2 centre, float radius, const EyeStyle& style, float phase,
                     float direction, float scale) {
    // The second, smaller disc leaves a ring of the eye colour 0.12 radius wide.
    fill_disc(target, centre, 1.2f * radius, style.eye_colour, 0.85f);
    fill_disc(target, centre, 1.08f * radius, {0.99f, 0.98f, 0.95f}, 0.98f);
    const float width = std::max(0.68f * scale, 0.17f * radius);
    Vec2 previous = centre;
    for (int i = 1; i <= 32; ++i) {
        const float way = static_cast<float>(i) / 32.0f;
        // One and three quarter turns outward. Phase is added to every angle and so spins the
        // whole spiral, and a direction of -1 mirrors it.
        const float angle = (way * 3.5f * pi + phase * 4.5f) * direction;
        const Vec2 next = centre + Vec2{std::cos(angle), std::sin(angle)} * (0.86f * radius * way);
        draw_line(target, previous, next, width, style.line_colour, 0.98f);
        previous = next;
    }
}

void draw_arc_stroke(const PixelBuffer& target, Vec2 centre, float half_width, float height, float width, Rgb colour,
                     float alpha) {
    draw_bow(target, centre.x, centre.y, half_width, -height, width, colour, alpha);
}

void draw_ground_shadow(const PixelBuffer& target, Vec2 ground, float half_width, float scale, float height) {
    constexpr Rgb dark{0.05f, 0.07f, 0.12f};
    // With height the shadow fades faster than it shrinks: at 70 it has 0.71 of its width and half
    // its strength. The floors keep some shadow at any height.
    const float narrowed = clamp_to(1.0f - height / 240.0f, 0.55f, 1.0f);
    const float faded = clamp_to(1.0f - height / 140.0f, 0.18f, 1.0f);
    fill_shaded_ellipse(target, ground + Vec2{0.0f, 1.5f * scale}, half_width * narrowed * scale,
                        3.6f * narrowed * scale, 0.0f, {dark, dark}, 0.34f * faded);
}
