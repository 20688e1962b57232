/*
 * Turns the pointer's recent places into a glowing ribbon with a bright head. `gather` picks
 * usable points, `smooth` adds curve points between them, and paint_ribbon paints the pieces one
 * by one, cut at their joints so that overlaps don't glow twice. Places stay unscaled until
 * paint_ribbon, so the distance limits there and before it don't depend on `scale`.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/blend.h"
#include "draw/discs.h"
#include "draw/glow.h"
#include "renderer/effects/things.h"

#include <algorithm>
#include <array>
#include <cmath>

// A glowing red ribbon behind the pointer.

namespace {

constexpr float longest_gap = 220;  // px; the ribbon breaks where the pointer jumped

struct RibbonPoint {
    Vec2 place;
    float strength = 0;
};

// A list of fixed room: nothing is allocated while drawing.
template <size_t Room>
struct Ribbon {
    std::array<RibbonPoint, Room> points;
    size_t count = 0;

    // Doesn't check the room. `gather` keeps 31 points and adds the head at most, which makes 32;
    // `smooth` adds two for each of the 31 gaps, which makes 94 of 96.
    void add(RibbonPoint point) { points[count++] = point; }
    // Moves the rest one place forward and lowers the count in the same go. There must be at least
    // one point.
    void drop_first() { std::copy(points.begin() + 1, points.begin() + count--, points.begin()); }
    RibbonPoint& last() { return points[count - 1]; }
};

using Trail = Ribbon<32>;
using SmoothTrail = Ribbon<96>;

bool is_finite(Vec2 place) {
    return std::isfinite(place.x) && std::isfinite(place.y);
}

float distance2(Vec2 a, Vec2 b) {
    return dot(a - b, a - b);
}

bool joined(Vec2 a, Vec2 b) {
    const float d2 = distance2(a, b);
    // Equal places aren't joined either: a piece without length has no direction.
    return d2 > 0 && d2 <= longest_gap * longest_gap;
}

// Points closer than 2 px count as one.
Trail gather(const LaserDot& dot) {
    constexpr size_t most = 31;
    Trail trail;
    for (const TrailPoint& point : dot.trail) {
        const Vec2 place{point.x, point.y};
        if (!(point.strength > 0.003f) || !is_finite(place)) continue;
        const float strength = std::min(point.strength, 1.0f);
        if (trail.count > 0 && distance2(place, trail.last().place) < 4) {
            // The earlier place stays and the greater strength wins, so a resting pointer doesn't
            // fill the list.
            trail.last().strength = std::max(trail.last().strength, strength);
            continue;
        }
        if (trail.count == most) trail.drop_first();
        trail.add({place, strength});
    }
    const Vec2 head{dot.dot_x, dot.dot_y};
    if (trail.count == 0 || !is_finite(head)) return trail;
    const float d2 = distance2(head, trail.last().place);
    // Here the new place wins, so the ribbon ends exactly at the pointer. A head 1 px away
    // replaces the last point, one 50 px away is added, and one 300 px away is left out.
    if (d2 < 4) {
        trail.last() = {head, 1};
    } else if (d2 <= longest_gap * longest_gap) {
        trail.add({head, 1});
    }
    return trail;
}

// A curve through four points, between the middle two.
Vec2 on_curve(Vec2 before, Vec2 from, Vec2 to, Vec2 after, float t) {
    const Vec2 line = to - before;
    const Vec2 bend = before * 2 - from * 5 + to * 4 - after;
    const Vec2 twist = from * 3 - before - to * 3 + after;
    return (from * 2 + (line + (bend + twist * t) * t) * t) * 0.5f;
}

SmoothTrail smooth(const Trail& trail) {
    SmoothTrail ribbon;
    for (size_t i = 0; i < trail.count; ++i) {
        const RibbonPoint& from = trail.points[i];
        ribbon.add(from);
        if (i + 1 == trail.count) break;
        const RibbonPoint& to = trail.points[i + 1];
        if (!joined(from.place, to.place)) continue;
        const bool has_before = i > 0 && joined(trail.points[i - 1].place, from.place);
        const bool has_after = i + 2 < trail.count && joined(to.place, trail.points[i + 2].place);
        // A missing neighbour is replaced by the mirror image of the other end. With both missing
        // the curve becomes a straight line.
        const Vec2 before = has_before ? trail.points[i - 1].place : from.place * 2 - to.place;
        const Vec2 after = has_after ? trail.points[i + 2].place : to.place * 2 - from.place;
        for (const float t : {1.0f / 3, 2.0f / 3}) {
            ribbon.add(
                {on_curve(before, from.place, to.place, after, t), from.strength + (to.strength - from.strength) * t});
        }
    }
    return ribbon;
}

// Where two pieces meet, the line between their halves; each pixel belongs to one piece.
struct Joint {
    Vec2 place;
    Vec2 way;  // 0, 0 = none

    // Positive past the joint along the ribbon. A pixel exactly on the line goes to the earlier
    // piece, since paint_piece shuts out 0 at its start but not at its end.
    float beyond(Vec2 pixel) const { return dot(pixel - place, way); }
    bool exists() const { return way != Vec2{}; }
};

// The two ends must differ, as `length2` is a divisor; paint_ribbon skips pieces shorter than a
// quarter px.
void paint_piece(const PixelBuffer& target, const RibbonPoint& from, const RibbonPoint& to, const Joint& start,
                 const Joint& end, float scale) {
    const Vec2 way = to.place - from.place;
    const float length2 = dot(way, way);
    const float widest = (4.4f * std::pow(std::max(from.strength, to.strength), 1.35f) + 4) * scale + 1;
    const PixelBox box =
        pixel_box(target, std::min(from.place.x, to.place.x) - widest, std::min(from.place.y, to.place.y) - widest,
                  std::max(from.place.x, to.place.x) + widest, std::max(from.place.y, to.place.y) + widest);
    paint(target, box, [&](Vec2 pixel) -> Ink {
        if (start.exists() && start.beyond(pixel) <= 0) return {};
        if (end.exists() && end.beyond(pixel) > 0) return {};
        // The nearest place on the piece, held to its ends, which makes a free end round.
        const float t = clamp_to(dot(pixel - from.place, way) / length2, 0, 1);
        // The power dims weak parts further: a strength of 0.5 gives about 0.39, and with it a
        // radius of 5.7 instead of 8.4 at scale 1.
        const float bright = std::pow(clamp_to(from.strength + (to.strength - from.strength) * t, 0, 1), 1.35f);
        const float radius = (4.4f * bright + 4) * scale;
        const float distance = length_of(pixel - from.place - way * t);
        if (bright <= 0.004f || distance >= radius) return {};
        const float edge = 1 - distance / radius;
        const float glow = 0.28f * bright * edge * edge;
        // The half px makes a soft edge. At full brightness and scale 1 the core is whole up to
        // 1.15 px from the middle and gone at 2.15.
        const float core = clamp_to((1.1f * bright + 0.55f) * scale + 0.5f - distance, 0, 1);
        return {{0.95f + 0.05f * core, 0.06f + 0.22f * core, 0.14f + 0.12f * core},
                clamp_to(glow + (1 - glow) * 0.64f * bright * core, 0, 1)};
    });
}

void paint_ribbon(const PixelBuffer& target, const SmoothTrail& ribbon, float scale) {
    const auto place = [&](size_t i) { return ribbon.points[i].place; };
    const auto joint = [&](size_t i) -> Joint {
        if (i == 0 || i + 1 >= ribbon.count) return {};
        if (!joined(place(i - 1), place(i)) || !joined(place(i), place(i + 1))) return {};
        // The sum of both directions halves the angle: going right and then down gives 1, 1, and
        // the cut runs across that. A complete turn back gives 0, 0, which counts as no joint.
        return {place(i) * scale, unit(place(i) - place(i - 1)) + unit(place(i + 1) - place(i))};
    };
    for (size_t i = 1; i < ribbon.count; ++i) {
        if (!joined(place(i - 1), place(i)) || distance2(place(i - 1), place(i)) < 0.0625f) continue;
        const RibbonPoint from{place(i - 1) * scale, ribbon.points[i - 1].strength};
        const RibbonPoint to{place(i) * scale, ribbon.points[i].strength};
        paint_piece(target, from, to, joint(i - 1), joint(i), scale);
    }
}

void draw_head(const PixelBuffer& target, Vec2 place, float scale) {
    // From wide and faint to small and strong, so that each layer shows around the next.
    draw_glow(target, place, 16.5f * scale, {0.9f, 0.04f, 0.1f}, 0.26f, 0.18f);
    draw_glow(target, place, 8.8f * scale, {1, 0.08f, 0.14f}, 0.52f, 0.42f);
    draw_glow(target, place, 4.5f * scale, {1, 0.18f, 0.18f}, 0.86f, 0.72f);
    fill_soft_disc(target, place, 2.35f * scale, {1, 0.22f, 0.22f}, 0.98f);
    fill_soft_disc(target, place, 1.15f * scale, {1, 0.84f, 0.82f}, 0.92f);
}

}  // namespace

void draw_laser_trail(const PixelBuffer& target, const LaserDot& dot, float scale) {
    // `isnormal` turns away zero, NaN and infinity but lets negative numbers through, hence the
    // second test.
    if (!target.drawable() || !std::isnormal(scale) || scale < 0) return;
    paint_ribbon(target, smooth(gather(dot)), scale);
    const Vec2 head{dot.dot_x, dot.dot_y};
    // Doesn't depend on the trail: with no points left the head is still drawn.
    if (is_finite(head)) draw_head(target, head * scale, scale);
}
