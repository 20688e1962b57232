#pragma once

#include "base/types.h"
#include "draw/discs.h"
#include "draw/glow.h"
#include "draw/lines.h"
#include "draw/pixel_buffer.h"
#include "draw/shaded.h"

#include <array>
#include <cmath>
#include <cstdint>
#include <span>

// A figure, or a part of one, as its painter sees it: lengths are figure px, x runs ahead, y down, angles are positive
// when the front goes down. The frame mirrors, turns and scales.
class PartFrame {
public:
    // `origin` is px, `angle` as on the screen.
    PartFrame(const PixelBuffer& buffer, Vec2 origin_px, float size, float way, float angle_on_screen = 0)
        : target(buffer),
          origin(origin_px),
          scale(size),
          facing(way),
          angle(angle_on_screen),
          ahead{std::cos(angle) * way * size, std::sin(angle) * way * size},
          down{-std::sin(angle) * size, std::cos(angle) * size} {}

    Vec2 at(Vec2 p) const { return origin + ahead * p.x + down * p.y; }

    // The other way: figure px of a place on the target.
    Vec2 place_of(Vec2 pixel) const {
        const Vec2 way = pixel - origin;
        const float per_px = 1 / (scale * scale);
        return {(way.x * ahead.x + way.y * ahead.y) * per_px, (way.x * down.x + way.y * down.y) * per_px};
    }

    // A point at an offset that doesn't turn with the frame.
    Vec2 beside(Vec2 p, Vec2 offset) const { return place_of(at(p) + Vec2{offset.x * facing, offset.y} * scale); }

    // From a point of this one, upright.
    PartFrame upright(Vec2 p) const { return {target, at(p), scale, facing}; }

    // From a point of this one, turned further.
    PartFrame turned_at(Vec2 p, float turn) const { return {target, at(p), scale, facing, angle + facing * turn}; }

    void capsule(Vec2 from, float from_radius, Vec2 to, float to_radius, ShadeColors colours,
                 float alpha = 0.99f) const {
        fill_shaded_capsule(target, at(from), from_radius * scale, at(to), to_radius * scale, colours, alpha);
    }
    void ellipse(Vec2 centre, float rx, float ry, ShadeColors colours, float alpha = 0.99f, float turn = 0) const {
        fill_shaded_ellipse(target, at(centre), rx * scale, ry * scale, angle + facing * turn, colours, alpha);
    }
    void box(Vec2 centre, float half_w, float half_h, float corner, ShadeColors colours, float alpha = 0.99f,
             float turn = 0) const {
        const Vec2 place = at(centre);
        fill_shaded_round_box(target, place, half_w * scale, half_h * scale, corner * scale, angle + facing * turn,
                              place, colours, alpha);
    }
    void quad(Vec2 a, Vec2 b, Vec2 c, Vec2 d, ShadeColors colours, float alpha = 0.99f) const {
        fill_shaded_quad(target, {at(a), at(b), at(c), at(d)}, colours, alpha);
    }
    void triangle(Vec2 a, Vec2 b, Vec2 c, Rgb colour, float alpha) const {
        fill_triangle(target, at(a), at(b), at(c), colour, alpha);
    }
    void line(Vec2 from, Vec2 to, float width, Rgb colour, float alpha) const {
        draw_line(target, at(from), at(to), width * scale, colour, alpha);
    }
    void disc(Vec2 centre, float radius, Rgb colour, float alpha) const {
        fill_disc(target, at(centre), radius * scale, colour, alpha);
    }
    void soft_disc(Vec2 centre, float radius, Rgb colour, float alpha) const {
        fill_soft_disc(target, at(centre), radius * scale, colour, alpha);
    }
    void glow(Vec2 centre, float radius, Rgb colour, float alpha, float hardness) const {
        draw_glow(target, at(centre), radius * scale, colour, alpha, hardness);
    }
    void sparkle(Vec2 centre, float radius, float alpha, float turn) const {
        draw_sparkle(target, at(centre), radius * scale, alpha, turn);
    }

    const PixelBuffer& target;
    const Vec2 origin;
    const float scale;
    const float facing;
    const float angle;

private:
    const Vec2 ahead;
    const Vec2 down;
};

// Parts that never move within their frame stand in tables.
enum class PartShape : uint8_t {
    Capsule,   // x, y, radius of both ends
    Ellipse,   // x, y, half width, half height, turn
    Box,       // x, y, half width, half height, corner
    Quad,      // x, y of the corners
    Line,      // x, y of both ends, width
    Disc,      // x, y, radius
    SoftDisc,  // x, y, radius
    Triangle,  // x, y of the corners
    Glow,      // x, y, radius, hardness
};

struct FigurePart {
    PartShape shape;
    std::array<float, 8> n;
    ShadeColors colours;
    float alpha = 0.99f;
};

// `opacity` is that of the whole figure.
void draw_parts(const PartFrame& frame, std::span<const FigurePart> parts, float opacity = 1);
