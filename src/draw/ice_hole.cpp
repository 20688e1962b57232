/*
 * Paints a hole in the ice from back to front: shaded ellipses for rim and water, broken pieces
 * along the water's edge, cracks, then the ripple and a sparkle. The order matters, since later
 * parts cover earlier ones. Line widths and small offsets follow the display scale, and each
 * part's alpha is multiplied by the common opacity. Nothing is remembered here: the caller passes
 * the state of ripple and glint with each call.
 */
#include "draw/ice_hole.h"

#include "base/num.h"
#include "draw/discs.h"
#include "draw/lines.h"
#include "draw/shaded.h"

#include <algorithm>
#include <cmath>

namespace {

// The angle is the ellipse's parameter, not the direction seen from the centre: with radii 20 and
// 10, a quarter of pi gives (14.1, 7.1), which lies at about 27 degrees.
Vec2 on_ellipse(Vec2 centre, float rx, float ry, float angle) {
    return centre + Vec2{rx * std::cos(angle), ry * std::sin(angle)};
}

void draw_ellipse_part(const PixelBuffer& target, Vec2 centre, float rx, float ry, float from, float to, int pieces,
                       float width, Rgb colour, float alpha) {
    Vec2 previous = on_ellipse(centre, rx, ry, from);
    // Starts at 1 because `previous` already holds the first point. From 0.25 to 0.95 in 3 pieces,
    // the joints lie at 0.48 and 0.72.
    for (int i = 1; i <= pieces; ++i) {
        const float angle = from + (to - from) * static_cast<float>(i) / static_cast<float>(pieces);
        const Vec2 next = on_ellipse(centre, rx, ry, angle);
        draw_line(target, previous, next, width, colour, alpha);
        previous = next;
    }
}

// Broken ice around the water: parts of its edge, in radians.
constexpr struct {
    // Ranges rise within one turn and don't overlap; the gaps of half a radian or more leave
    // stretches of plain edge.
    float from;
    float to;
} chips[] = {{0.25f, 0.95f}, {1.45f, 2.1f}, {2.6f, 3.3f}, {3.85f, 4.5f}, {5.15f, 5.8f}};

// Cracks run outwards from the water and bend a little.
constexpr struct {
    float angle;
    // Added to the angle at the outer end alone. The signs alternate, so neighbouring cracks lean
    // opposite ways.
    float bend;
} cracks[] = {{0.12f, 0.06f}, {0.86f, -0.05f}, {1.72f, 0.04f}, {2.36f, -0.07f},
              {3.22f, 0.05f}, {3.95f, -0.04f}, {4.78f, 0.02f}, {5.52f, -0.06f}};

}  // namespace

void draw_ice_hole(const PixelBuffer& target, Vec2 centre, float rx, float ry, float ripple, float ripple_x,
                   float glint, float glint_time, float alpha, float scale) {
    const float opacity = clamp_to(alpha, 0.0f, 1.0f);
    if (!(rx > 2.0f) || !(ry > 1.0f) || !(scale > 0.0f) || !(opacity > 0.01f)) return;
    // The ice rim is 2.6 scaled pixels wide but takes at most 16% of the radius, so small holes
    // keep their water. At scale 1, rx 30 gives 27.4 and rx 10 gives 8.4.
    const float water_x = std::max(rx - 2.6f * scale, 0.84f * rx);
    const float water_y = std::max(ry - 1.35f * scale, 0.76f * ry);

    const struct {
        float drop;
        float rx;
        float ry;
        ShadeColors colours;
        float alpha;
    } layers[] = {
        {0.25f, rx, ry, {{0.84f, 0.93f, 0.99f}, {0.56f, 0.75f, 0.9f}}, 0.9f},
        {0.05f,
         std::max(rx - 0.8f * scale, 1.0f),
         std::max(ry - 0.35f * scale, 0.8f),
         {{0.94f, 0.98f, 1.0f}, {0.7f, 0.85f, 0.96f}},
         0.94f},
        {0.12f, water_x, water_y, {{0.04f, 0.14f, 0.27f}, {0.01f, 0.04f, 0.11f}}, 0.99f},
        {0.18f, 0.78f * water_x, 0.74f * water_y, {{0.01f, 0.04f, 0.1f}, {0.004f, 0.014f, 0.045f}}, 0.98f},
    };
    for (const auto& layer : layers) {
        fill_shaded_ellipse(target, centre + Vec2{0.0f, layer.drop * scale}, layer.rx, layer.ry, 0.0f, layer.colours,
                            layer.alpha * opacity);
    }

    // A dark arc just inside the water's edge and a pale one just outside it give the broken ice
    // its thickness.
    for (const auto& chip : chips) {
        draw_ellipse_part(target, centre, 0.94f * water_x, 0.9f * water_y, chip.from, chip.to, 3, 0.55f * scale,
                          {0.004f, 0.012f, 0.04f}, 0.72f * opacity);
        draw_ellipse_part(target, centre, water_x + 0.65f * scale, water_y + 0.42f * scale, chip.from, chip.to, 3,
                          0.62f * scale, {0.94f, 0.98f, 1.0f}, 0.84f * opacity);
    }

    bool bevelled = true;
    for (const auto& crack : cracks) {
        // Starts outside the pale arcs' centre line and ends slightly beyond the outer ellipse, so
        // a crack crosses the whole rim.
        const Vec2 from = on_ellipse(centre, water_x + 0.9f * scale, water_y + 0.5f * scale, crack.angle);
        const Vec2 to = on_ellipse(centre, rx + 0.5f * scale, ry + 0.3f * scale, crack.angle + crack.bend);
        draw_line(target, from, to, 0.55f * scale, {0.36f, 0.58f, 0.78f}, 0.8f * opacity);
        draw_line(target, from, to, 0.45f * scale, {0.38f, 0.6f, 0.8f}, 0.68f * opacity);
        // Every second crack, beginning with the first, gets a pale line just above it.
        if (bevelled) {
            const Vec2 above{0.0f, -0.45f * scale};
            draw_line(target, from + above, to + above, 0.4f * scale, {0.96f, 0.99f, 1.0f}, 0.55f * opacity);
        }
        bevelled = !bevelled;
    }

    if (ripple > 0.02f) {
        // The ring widens and fades as `ripple` falls. At 1 it spans 0.14 of the water's width
        // radius at full strength; at 0.25 `left` is 0.75, the share 0.35 and the strength a
        // quarter.
        const float left = clamp_to(1.0f - std::min(ripple, 1.0f), 0.0f, 1.0f);
        const float ring_x = std::min((0.14f + 0.28f * left) * water_x, 0.62f * water_x);
        const float ring_y = std::min((0.18f + 0.34f * left) * water_y, 0.68f * water_y);
        // The ring's own radius stays below 0.42 of water_x, so with a shift of at most 0.3 it
        // can't touch the sides.
        const Vec2 middle = centre + Vec2{clamp_to(ripple_x, -0.3f * water_x, 0.3f * water_x), 0.12f * scale};
        const float strength = (1.0f - left) * 0.62f * opacity;
        draw_ellipse_part(target, middle, ring_x, ring_y, 0.0f, two_pi, 12, 0.5f * scale, {0.58f, 0.86f, 0.98f},
                          strength);
        // The inner ring belongs to the stronger half of the ripple and is gone for the rest.
        if (ripple > 0.5f) {
            draw_ellipse_part(target, middle, 0.52f * ring_x, 0.52f * ring_y, 0.0f, two_pi, 12, 0.5f * scale,
                              {0.74f, 0.94f, 1.0f}, 0.72f * strength);
        }
    }
    if (glint > 0.02f) {
        // This place lies about 0.83 of the way from the centre to the outer ellipse, at the lower
        // right.
        draw_sparkle(target, centre + Vec2{0.72f * rx, 0.42f * ry}, 2.4f * scale,
                     std::min(glint, 1.0f) * opacity * 0.62f, 0.5f * glint_time);
    }
}
