#pragma once

#include "draw/pixel_buffer.h"
#include "draw/shaded.h"

#include <array>
#include <span>

// The formulas behind discs, lines, boxes and figures. Each says of a pixel how much of it the shape covers and how far
// its colour has gone from light to shade. All lengths are px; `bounds` holds the centres of all pixels that change.

struct SoftDisc {
    Vec2 centre;
    float radius = 1;
    float reach = 1;  // where it stops being visible
    float alpha = 1;

    Rect bounds() const;
};

struct SolidDisc {
    Vec2 centre;
    float radius = 1;
    float alpha = 1;

    Rect bounds() const;
};

struct Glow {
    Vec2 centre;
    float radius = 1;
    float reach = 1;
    float halo = 1;  // weights of the wide and of the narrow light
    float core = 0;

    Rect bounds() const;
};

struct Sparkle {
    Vec2 centre;
    float cosine = 1;
    float sine = 0;
    float reach = 1;      // length of an arm
    float arm_width = 1;  // half, at the middle
    float core = 1;       // radius
    float alpha = 1;

    Rect bounds() const;
};

// A line with round ends whose radius may change on the way; shaded across, downwards.
struct Limb {
    Vec2 from;
    Vec2 to;
    float from_radius = 1;
    float to_radius = 1;
    float alpha = 1;

    Rect bounds() const;
};

// A limb with a softer edge that appears along its way.
struct Streak {
    Vec2 from;
    Vec2 to;
    float from_radius = 1;
    float to_radius = 1;
    float from_alpha = 1;
    float to_alpha = 1;

    Rect bounds() const;
};

struct Ellipse {
    Vec2 centre;
    float rx = 1;
    float ry = 1;
    float cosine = 1;
    float sine = 0;
    float alpha = 1;

    Rect bounds() const;
};

struct RoundBox {
    Vec2 centre;
    float half_w = 1;
    float half_h = 1;
    float corner = 0;
    float cosine = 1;
    float sine = 0;
    float alpha = 1;

    Rect bounds() const;
};

// The outline of an upright ellipse; shaded from its middle height downwards, where it also grows stronger.
struct Ring {
    Vec2 centre;
    float rx = 1;
    float ry = 1;
    float half_width = 1;
    float alpha = 1;

    Rect bounds() const;
};

struct GlowLine {
    Vec2 from;
    Vec2 to;
};

// A part of a flat ring beside its centre: soft on all sides, shaded outward.
struct Fan {
    Vec2 centre;
    float side = 1;
    float flatness = 1;  // height for its width
    float inner = 0;     // radii
    float outer = 1;
    float soft = 1;  // beyond them
    float from = 0;  // angles from straight out, down is positive
    float to = 1;
    float soft_angle = 0.1f;
    float alpha = 1;

    Rect bounds() const;
};

// Lines in a wide halo; `light` is the colour of the lines, `shade` that of the halo.
struct GlowLines {
    std::span<const GlowLine> lines;
    float core = 1;  // half the width of a line
    float halo = 1;  // its reach
    float alpha = 1;

    Rect bounds() const;
};

// Distance of a point to the line through an edge: x * point.x + y * point.y + offset, positive outside.
struct Edge {
    float x = 0;
    float y = 0;
    float offset = 0;
};

// Convex, with three or four edges (a triangle names one twice); shaded from top to bottom.
struct Polygon {
    std::array<Edge, 4> edges;
    Rect corners;
    float alpha = 1;

    Rect bounds() const;
};

// Marks and paints what a shape covers.
template <typename Shape>
void fill_shape(const PixelBuffer& target, const Shape& shape, const ShadeColors& colours);

template <typename Shape>
void fill_shape(const PixelBuffer& target, const Shape& shape, Rgb colour) {
    fill_shape(target, shape, ShadeColors{colour, colour});
}

// Three or four corners in either order; a doubled area below `least_area` draws nothing.
void fill_polygon(const PixelBuffer& target, std::span<const Vec2> corners, float least_area,
                  const ShadeColors& colours, float alpha);

// `centre` is the place before the turn about `pivot`.
void fill_turned_box(const PixelBuffer& target, Vec2 centre, float half_w, float half_h, float corner, float angle,
                     Vec2 pivot, const ShadeColors& colours, float alpha);
