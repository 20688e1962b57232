/*
 * Paints one costume piece, a crown, duck hood, bowtie or flower garland, on a companion's head.
 * draw_costume_piece turns the device px frame into a CostumeHead in unit px through head_of, then
 * hands it to one painter. The painters place shapes by offsets, ahead toward the face and lower
 * down the head, which are mirrored by facing and turned by an angle, so one set of numbers serves
 * both directions. Within a painter the order of the strokes is the layering: later shapes cover
 * earlier ones.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "renderer/companions/brush.h"
#include "renderer/companions/costume.h"

#include <array>
#include <cmath>

namespace {

// A head in unit px, for painting on it.
struct CostumeHead {
    UnitBrush brush;
    Vec2 centre;
    float rx = 0;
    float ry = 0;
    float angle = 0;
    Vec2 neck;
    // Exactly -1 or 1, because offsets are multiplied by it; another size would stretch the pieces
    // sideways.
    float facing = 1;
    float crown_lift = 0;
    // Added to both radii of the hood, so the band moves outward without changing its thickness.
    float hood_offset = 0;

    // `ahead` toward the face.
    Vec2 at(float ahead, float lower) const { return centre + turned({ahead * facing, lower}, angle); }
};

// Lengths are divided by scale, which must be above zero; the tilt is an angle and stays as it is.
// At scale 2 a half width of 24 device px becomes 12 unit px. A facing of 0 counts as 1.
CostumeHead head_of(const PixelBuffer& target, const CostumeFrame& frame, float scale) {
    const float per_px = 1.0f / scale;
    return {.brush = {target, scale},
            .centre = frame.head * per_px,
            .rx = frame.half_width * per_px,
            .ry = frame.half_height * per_px,
            .angle = frame.tilt,
            .neck = frame.neck * per_px,
            .facing = frame.facing < 0 ? -1.0f : 1.0f,
            .crown_lift = frame.crown_lift * per_px,
            .hood_offset = frame.hood_offset * per_px};
}

void draw_crown(const CostumeHead& head) {
    struct Point {
        float from;
        float to;
        Vec2 tip;
    };
    struct Gem {
        float place;
        float setting;
        float rx;
        float ry;
        ShadeColors colours;
    };
    constexpr ShadeColors gold{{1.0f, 0.89f, 0.34f}, {0.76f, 0.5f, 0.08f}};
    constexpr ShadeColors emerald{{0.18f, 0.86f, 0.46f}, {0.06f, 0.48f, 0.24f}};
    constexpr Rgb dark_gold{0.61f, 0.36f, 0.05f};
    // Neighbouring points share a strip 0.1 wide at the base (-1.7 to -1.6 and 1.6 to 1.7), so no
    // gap shows between them.
    constexpr std::array<Point, 3> points{
        {{-4.2f, -1.6f, {-5, -6.2f}}, {-1.7f, 1.7f, {0, -7.8f}}, {1.6f, 4.2f, {5, -6.2f}}}};
    constexpr std::array<Gem, 3> gems{{{-2.8f, 1.4f, 1.05f, 0.966f, emerald},
                                       {0, 1.6f, 1.25f, 1.15f, {{0.96f, 0.16f, 0.3f}, {0.58f, 0.06f, 0.14f}}},
                                       {2.8f, 1.4f, 1.05f, 0.966f, emerald}}};
    const UnitBrush& brush = head.brush;
    // The origin lies near the top of the head, 0.86 of its half height above the centre. With ry
    // 10 and no lift that is 8.6 up, and the middle tip, 7.8 higher, ends 16.4 above the centre.
    const auto at = [&](float ahead, float lower) {
        return head.at(0.7f + ahead, head.crown_lift - 0.86f * head.ry + lower);
    };

    brush.ellipse(at(0, 0.8f), 5.2f, 1.3f, head.angle, {{0.18f, 0.12f, 0.06f}, {0.1f, 0.06f, 0.03f}}, 0.32f);
    brush.triangle(at(-3.1f, -1.2f), at(3.1f, -1.2f), at(0, -4.4f), {0.68f, 0.12f, 0.2f}, 0.94f);
    for (const Point& point : points) {
        const Vec2 tip = at(point.tip.x, point.tip.y);
        brush.triangle(at(point.from, -0.8f), at(point.to, -0.8f), tip, {0.95f, 0.74f, 0.18f}, 0.99f);
        brush.capsule(at(0.5f * (point.from + point.to), -0.8f), 1.25f, tip, 0.68f, gold, 0.98f);
        brush.ellipse(tip, 1.15f, 1.15f, head.angle, gold);
        // The offset is neither turned nor mirrored, so the shine stays at the upper left on the
        // screen whichever way the head faces.
        brush.disc(tip - Vec2{0.28f, 0.3f}, 0.45f, {1.0f, 0.98f, 0.85f}, 0.88f, 0.4f);
    }
    // Painted after the points to cover their lower edges: it reaches from -2.25 to 1.65, and the
    // points begin at -0.8.
    brush.capsule(at(-4.6f, -0.3f), 1.95f, at(4.6f, -0.3f), 1.95f, gold);
    brush.line(at(-4.8f, 1.05f), at(4.8f, 1.05f), 0.85f, dark_gold, 0.72f, 0.78f);
    for (const Gem& gem : gems) {
        const Vec2 place = at(gem.place, -0.35f);
        brush.disc(place, gem.setting, dark_gold, 0.85f);
        brush.ellipse(place, gem.rx, gem.ry, head.angle, gem.colours);
        brush.disc(place - Vec2{0.32f, 0.32f}, 0.42f, {1.0f, 0.98f, 0.98f}, 0.9f);
    }
}

// A duck's head as a hood: a band round the head, with bill and tufts.
void draw_duck_hood(const CostumeHead& head) {
    constexpr ShadeColors down{{1.0f, 0.95f, 0.56f}, {0.92f, 0.72f, 0.18f}};
    constexpr ShadeColors lining{{1.0f, 0.98f, 0.8f}, {1.0f, 0.95f, 0.56f}};
    constexpr ShadeColors bill{{1.0f, 0.64f, 0.2f}, {0.86f, 0.4f, 0.06f}};
    constexpr int steps = 10;
    const UnitBrush& brush = head.brush;
    const float f = head.facing;
    const float grown = head.hood_offset;
    // The radii of the band's centre line, not of its outer edge; the thickness comes on top.
    const float rx = 0.92f * head.rx + grown + 1.8f;
    const float ry = 0.95f * head.ry + grown + 1.8f;

    brush.capsule(head.at(-0.5f * grown - 0.52f * head.rx, 0.74f * head.ry), 1.6f,
                  head.at(0.24f * head.rx, 0.88f * head.ry), 1.25f, down, 0.98f);

    // The tufts start inside the band's thickness and are painted before it, so it hides their
    // roots.
    const Vec2 tufts = head.at(0.16f * head.rx, -ry - 1.5f);
    for (const auto& [length, lean] : {std::pair{3.8f, -0.26f}, std::pair{4.4f, 0.18f}}) {
        // The lean is multiplied by facing because an angle, unlike an offset given to at(), is
        // not mirrored there.
        const Vec2 tip = tufts + turned({0, -length}, head.angle + lean * f);
        brush.line(tufts, tip, 0.95f, {0.99f, 0.97f, 0.86f}, 0.96f, 0.85f);
        brush.disc(tip, 0.82f, {1.0f, 0.96f, 0.78f}, 0.98f);
    }

    // Runs from -0.91 to -4.02 radians, about 178 degrees. As y grows downward, the arc begins in
    // front above the face, passes over the top and ends low at the back, which leaves the face
    // open.
    const auto angle = [](int i) { return -0.9110619f - 0.3110177f * static_cast<float>(i); };
    // A half width: 2.75 at both ends of the band and 3.45 in the middle, at step 5.
    const auto thickness = [](int i) { return 2.75f + 0.7f * std::sin(pi * static_cast<float>(i) / steps); };
    const auto outer = [&](int i, float wider) {
        return head.at((rx + wider) * std::cos(angle(i)) - 0.1f * head.rx, (ry + wider) * std::sin(angle(i)) - 0.2f);
    };
    const auto inner = [&](int i) {
        return head.at((rx - 1.55f) * std::cos(angle(i)) - 0.04f * head.rx, (ry - 1.55f) * std::sin(angle(i)) + 0.1f);
    };
    for (int i = 1; i <= steps; ++i) {
        brush.capsule(outer(i - 1, 0), thickness(i - 1), outer(i, 0), thickness(i), down);
        brush.capsule(inner(i - 1), 1.25f, inner(i), 1.25f, lining, 0.98f);
    }
    // The edge needs a loop of its own: drawn in the loop above, it would be partly covered by the
    // next piece of the band.
    for (int i = 1; i <= steps; ++i) {
        brush.line(outer(i - 1, 0.92f * thickness(i - 1)), outer(i, 0.92f * thickness(i)), 0.85f, {0.76f, 0.52f, 0.08f},
                   0.5f, 0.7f);
    }
    brush.ellipse(head.at(-0.2f * head.rx, -ry - 0.5f), 3.8f, 1.45f, head.angle - 0.14f * f,
                  {{1.0f, 0.99f, 0.9f}, {1.0f, 0.95f, 0.56f}}, 0.65f);

    // Growth carries the bill forward by 0.4 of its amount and upward by 0.8 at the root but only
    // 0.4 at the tip, so a larger hood has a steeper bill.
    const float root = 0.44f * head.rx + 0.4f * grown;
    const Vec2 start = head.at(root, -0.8f * grown - 0.84f * head.ry);
    const Vec2 middle = head.at(root + 2.8f, -0.6f * grown - 0.78f * head.ry);
    const Vec2 end = head.at(root + 5.2f, -0.62f * head.ry - 0.4f * grown);
    // Both halves have radius 1.85 at the shared middle, so the bend shows no step.
    brush.capsule(start, 2, middle, 1.85f, bill);
    brush.capsule(middle, 1.85f, end, 1.35f, bill);
    brush.line(start - Vec2{0, 0.7f}, end - Vec2{0, 0.5f}, 0.75f, {1.0f, 0.88f, 0.6f}, 0.72f, 0.65f);
}

// Hangs on the neck, not on the head's centre, so half sizes, crown_lift and hood_offset have no
// effect here. The knot comes last and hides the inner corners of both loops.
void draw_bowtie(const CostumeHead& head) {
    constexpr ShadeColors mint{{0.42f, 0.92f, 0.76f}, {0.18f, 0.66f, 0.52f}};
    constexpr ShadeColors red{{0.98f, 0.24f, 0.3f}, {0.7f, 0.1f, 0.16f}};
    constexpr ShadeColors dark_red{{0.85f, 0.2f, 0.26f}, {0.58f, 0.08f, 0.14f}};
    constexpr Rgb shine{0.95f, 1.0f, 0.97f};
    const UnitBrush& brush = head.brush;
    const float f = head.facing;
    // Follows only about a third of the head's tilt, with a slight slant of its own that mirrors
    // with facing. A tilt of 0.4 facing 1 gives 0.14 - 0.1 = 0.04.
    const float angle = 0.35f * head.angle - 0.1f * f;
    const auto at = [&](float ahead, float lower) { return head.neck + turned({ahead * f, lower}, angle); };

    brush.capsule(at(-4.2f, -1.1f), 1.15f, at(2, 0.3f), 1.05f, mint, 0.92f);

    const Vec2 front = at(3.5f, -0.25f);
    brush.triangle(head.neck, at(3.8f, -2.5f), at(3.8f, 2), dark_red.light, 0.99f);
    brush.ellipse(front, 1.45f, 2.35f, angle - 0.1f * f, dark_red);
    brush.disc(front + Vec2{-0.2f * f, -0.5f}, 0.45f, shine, 0.8f);

    const Vec2 back = at(-3.8f, 0.15f);
    brush.triangle(head.neck, at(-4.2f, -2.4f), at(-4.2f, 2.7f), red.light, 0.99f);
    brush.ellipse(back, 1.65f, 2.65f, angle + 0.1f * f, red);
    brush.line(at(-1.1f, 0.05f), at(-3, 0.25f), 0.75f, {0.5f, 0.06f, 0.1f}, 0.61f, 0.65f);
    brush.disc(back + Vec2{0.1f * f, -0.8f}, 0.52f, shine, 0.88f);
    brush.disc(back + Vec2{0.3f * f, 0.9f}, 0.44f, shine, 0.8f);

    brush.ellipse(head.neck, 1.65f, 1.85f, angle, mint);
    brush.disc(head.neck - Vec2{0.32f, 0.42f}, 0.55f, {0.96f, 1.0f, 0.99f}, 0.88f, 0.5f);
}

// Builds the garland upward in layers: vine, leaves, then flowers over both.
void draw_flower_crown(const CostumeHead& head) {
    struct Leaf {
        Vec2 place;
        float angle;
    };
    struct Flower {
        Vec2 place;
        float size;
        Rgb petal;
        Rgb halo;
        Rgb middle;
    };
    constexpr std::array<Leaf, 4> leaves{
        {{{-5.6f, 0.8f}, -0.55f}, {{-2.2f, -0.8f}, -0.3f}, {{2.3f, -0.7f}, 0.35f}, {{5.6f, 0.9f}, 0.55f}}};
    constexpr std::array<Flower, 3> flowers{{
        {{-3.9f, 0.4f}, 0.96f, {0.82f, 0.68f, 1.0f}, {0.64f, 0.48f, 0.86f}, {1.0f, 0.84f, 0.32f}},
        {{0.1f, -1.2f}, 1.12f, {1.0f, 0.62f, 0.78f}, {0.86f, 0.42f, 0.6f}, {1.0f, 0.86f, 0.26f}},
        {{4.1f, 0.5f}, 0.96f, {0.64f, 0.88f, 1.0f}, {0.42f, 0.68f, 0.88f}, {1.0f, 0.78f, 0.34f}},
    }};
    constexpr Rgb vine{0.26f, 0.62f, 0.34f};
    const UnitBrush& brush = head.brush;
    const auto at = [&](float ahead, float lower) { return head.at(ahead, head.crown_lift - 0.84f * head.ry + lower); };

    brush.line(at(-5, 1), at(0, -1.1f), 1, vine, 0.94f, 0.95f);
    brush.line(at(0, -1.1f), at(5, 1.1f), 1, vine, 0.94f, 0.95f);
    for (const Leaf& leaf : leaves) {
        brush.ellipse(at(leaf.place.x, leaf.place.y), 2.25f, 1.2f, head.angle + leaf.angle * head.facing,
                      {{0.48f, 0.9f, 0.58f}, {0.22f, 0.62f, 0.34f}});
    }
    for (const Flower& flower : flowers) {
        const Vec2 centre = at(flower.place.x, flower.place.y);
        for (int i = 0; i < 5; ++i) {
            // Petals stand 72 degrees apart and turn with the head.
            const Vec2 petal =
                centre + turned({1.55f * flower.size, 0}, head.angle + two_pi * static_cast<float>(i) / 5.0f);
            // The halo is 0.18 of the size wider than its petal. As each pair is finished before
            // the next, a halo also falls on the petal before it and keeps the two apart.
            brush.disc(petal, 1.38f * flower.size, flower.halo, 0.55f);
            brush.disc(petal, 1.2f * flower.size, flower.petal, 0.99f);
        }
        // Covers the gap that the five petals leave in the centre.
        brush.disc(centre, 1.05f * flower.size, flower.middle, 0.99f);
        brush.disc(centre - Vec2{0.26f, 0.26f}, 0.42f * flower.size, {1.0f, 0.98f, 0.9f}, 0.85f, 0.36f);
    }
}

}  // namespace

void draw_costume_piece(const PixelBuffer& target, const CostumeFrame& frame, Accessory costume, float scale) {
    // Written as a negation so that NaN is turned away as well as zero and negative scales, before
    // head_of divides by it.
    if (!(scale > 0)) return;
    const CostumeHead head = head_of(target, frame, scale);
    switch (costume) {
        case Accessory::Crown:
            return draw_crown(head);
        case Accessory::Hood:
            return draw_duck_hood(head);
        case Accessory::Bowtie:
            return draw_bowtie(head);
        case Accessory::Flowers:
            return draw_flower_crown(head);
        // Other accessories are accepted and paint nothing.
        default:
            return;
    }
}
