/*
 * Paints two things: a cocoa counter that rocks, and a loose marshmallow that swells and turns.
 * For the counter, the number of mugs picks a row of settings, and that row places the mugs and
 * the plate and shares out the splash. Two frames with the same origin are used: one takes the
 * wobble and carries the woodwork, mugs and plate, the other leaves it out and carries shadow and
 * glow. Parts are painted from back to front, so the order of the calls decides what covers what.
 * Lengths are in prop units with y down, so heights above the foot are negative.
 */
#include "base/num.h"
#include "renderer/companions/colours.h"
#include "renderer/props/painters.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

// A counter under an awning, with mugs of cocoa and a plate of marshmallows. It rocks about its foot.

namespace {

using enum PartShape;

constexpr ShadeColors light_wood{{0.82f, 0.56f, 0.32f}, {0.58f, 0.36f, 0.18f}};
constexpr ShadeColors dark_wood{{0.56f, 0.34f, 0.18f}, {0.36f, 0.2f, 0.1f}};
constexpr ShadeColors red_cloth{{0.92f, 0.22f, 0.26f}, {0.68f, 0.12f, 0.16f}};
constexpr ShadeColors cream_cloth{{0.99f, 0.95f, 0.86f}, {0.86f, 0.8f, 0.7f}};
// Shared by the counter's two boxes and the heart in draw_thing, so all three move together.
constexpr Vec2 panel{0, -9.2f};

// clang-format off
constexpr FigurePart counter[] = {
    {Capsule, {-15.8f, -15, 1.35f, -15.8f, -36, 1.35f},      dark_wood,  1},
    {Capsule, {15.8f, -15, 1.35f, 15.8f, -36, 1.35f},        dark_wood,  1},
    {Capsule, {-14.2f, -0.5f, 1.6f, -14.2f, -14.5f, 1.6f},   light_wood, 1},
    {Capsule, {14.2f, -0.5f, 1.6f, 14.2f, -14.5f, 1.6f},     light_wood, 1},
    {Capsule, {-14, -4.2f, 1, 14, -4.2f, 1},                 dark_wood,  1},
    {Box,     {panel.x, panel.y, 13.5f, 4.2f, 1.4f},         flat({0.96f, 0.9f, 0.78f}),  1},
    {Box,     {panel.x, panel.y, 12, 3, 1},                  flat({0.56f, 0.26f, 0.18f}), 0.92f},
};
constexpr FigurePart roof[] = {
    {Capsule, {-21.5f, -14.8f, 2, 21.5f, -14.8f, 2},         light_wood, 1},
    {Line,    {-19.5f, -16.1f, 19.5f, -16.1f, 0.65f},        flat({1, 0.92f, 0.78f}), 0.65f},
    {Capsule, {-12.96f, -39.2f, 3.6f, -14.4f, -34.2f, 3.8f}, red_cloth,   1},
    {Capsule, {-6.48f, -39.2f, 3.6f, -7.2f, -34.2f, 3.8f},   cream_cloth, 1},
    {Capsule, {0, -39.2f, 3.6f, 0, -34.2f, 3.8f},            red_cloth,   1},
    {Capsule, {6.48f, -39.2f, 3.6f, 7.2f, -34.2f, 3.8f},     cream_cloth, 1},
    {Capsule, {12.96f, -39.2f, 3.6f, 14.4f, -34.2f, 3.8f},   red_cloth,   1},
    {Capsule, {-17, -40.2f, 1.3f, 17, -40.2f, 1.3f},         dark_wood,   1},
};
// clang-format on

void draw_drips(const PartFrame& stand, float pouring, float alpha) {
    constexpr std::array<Vec2, 3> drips{{{-8.5f, 4.5f}, {-3.5f, 6.2f}, {1.5f, 3.8f}}};  // x, length
    // Written as a negated comparison so that NaN leaves here too.
    if (!(pouring > 0.04f)) return;
    // Length and opacity both grow with this. At 0.5 the middle drip is 3.1 long and has an
    // opacity of 0.46 * alpha.
    const float full = std::min(pouring, 1.0f);
    for (const Vec2 drip : drips) {
        stand.capsule({drip.x, -14.5f}, 1.1f, {drip.x, -14.5f + drip.y * full}, 0.9f,
                      {{0.42f, 0.22f, 0.12f}, {0.28f, 0.13f, 0.07f}}, 0.92f * full * alpha);
    }
}

// The more mugs, the farther to the right stands the plate.
struct Setting {
    // Places along the counter from left to right. A row for fewer mugs leaves the rest at zero,
    // so read no more of them than the row's own count.
    std::array<float, 3> mugs;
    float plate;
    float splash;  // share of what is poured
};
// Indexed by the number of mugs less one. The clamp in draw_thing takes its upper limit from the
// size of this table.
constexpr std::array<Setting, 3> settings{
    {{{-6.5f}, 9.2f, 1}, {{-10.5f, 1}, 12.6f, 0.4f}, {{-13, -3.2f, 6.6f}, 16.5f, 0.3f}}};

// The count must not exceed three, the length of both the places and the glazes.
void draw_mugs(const PartFrame& stand, const stage::CocoaStand& cocoa, const Setting& setting, size_t count,
               float alpha) {
    constexpr std::array<ShadeColors, 3> glazes{{{{0.92f, 0.26f, 0.28f}, {0.66f, 0.14f, 0.18f}},
                                                 {{0.26f, 0.72f, 0.86f}, {0.16f, 0.48f, 0.64f}},
                                                 {{0.96f, 0.72f, 0.24f}, {0.74f, 0.48f, 0.14f}}}};
    // Shift of the steam from mug to mug, as a share of a wisp's rise, so that neighbours don't
    // steam in step. Two mugs get 0 and 0.45, three get 0, 0.33 and 0.66.
    const float between = count == 2 ? 0.45f : 0.33f;
    for (size_t i = 0; i < count; ++i) {
        // Only x is shifted, because draw_cocoa_mug already draws at counter height: its body ends
        // near -16, while the top of the counter is at -14.8 - 2 = -16.8.
        draw_cocoa_mug(stand.turned_at({setting.mugs[i], 0}, 0), glazes[i], cocoa.age, between * static_cast<float>(i),
                       setting.splash * cocoa.pouring, alpha);
    }
}

void draw_plate(const PartFrame& stand, Vec2 place, size_t marshmallows, float alpha) {
    constexpr std::array<Vec2, 4> heap{{{-2.2f, -1.5f}, {2, -1.4f}, {0, -2.1f}, {0.1f, -4.3f}}};
    const Vec2 inside = stand.beside(place, {0, -0.3f});
    stand.ellipse(place, 6.2f, 1.8f, {{0.98f, 0.99f, 1}, {0.76f, 0.84f, 0.92f}}, alpha);
    stand.ellipse(inside, 4.6f, 1.1f, {{0.92f, 0.95f, 0.99f}, {0.82f, 0.88f, 0.95f}}, alpha);
    // The cap keeps the span within the heap: seven marshmallows show as four. The first three lie
    // side by side and the fourth sits on top of them.
    for (const Vec2 offset : std::span(heap).first(std::min(marshmallows, heap.size()))) {
        const Vec2 soft = place + offset;
        stand.ellipse(soft, 2.2f, 1.7f, {{1, 0.99f, 0.97f}, {0.86f, 0.84f, 0.88f}}, alpha);
        stand.disc(stand.beside(soft, {-0.6f, -0.5f}), 0.65f, {1, 1, 1}, 0.9f * alpha);
    }
}

}  // namespace

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::CocoaStand& cocoa, float scale) {
    const PartFrame ground = prop_frame(target, prop, scale);
    // The wobble is held to 0.45 radians either way, about 26 degrees, however hard the stand was
    // pushed.
    const PartFrame stand = prop_frame(target, prop, scale, 1, clamp_to(cocoa.wobble, -0.45f, 0.45f));
    // Zero mugs count as one, which also keeps the index below from wrapping round; five count as
    // three.
    const size_t mugs = std::clamp<size_t>(cocoa.mugs, 1, settings.size());
    const Setting& setting = settings[mugs - 1];
    const float alpha = prop.alpha;
    draw_prop_shadow(ground, 0.8f, 24, 0.25f * alpha);
    // The radius breathes between 25.6 and 32.
    ground.glow({0, -20}, 32 * (0.9f + 0.1f * std::sin(2.8f * cocoa.age)), {1, 0.72f, 0.42f}, 0.18f * alpha, 0.36f);
    draw_parts(stand, counter, alpha);
    // The heart is painted straight on the target, so its place and size are turned into pixels
    // here. It has to follow the counter, whose panel would otherwise cover it.
    draw_heart(target, stand.at(panel) + Vec2{0, 0.5f} * scale, 2.5f * scale, 0.95f * alpha);
    draw_parts(stand, roof, alpha);
    stand.sparkle({0, -42.5f}, 3.6f, 0.88f * alpha, 1.4f * cocoa.age);
    draw_drips(stand, cocoa.pouring, alpha);
    draw_mugs(stand, cocoa, setting, mugs, alpha);
    // The height matches the top of the counter, so the plate moves with it if the roof table
    // changes.
    draw_plate(stand, {setting.plate, -16.6f}, cocoa.marshmallows, alpha);
}

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::Marshmallow& sweet, float scale) {
    if (!(sweet.size > 0.05f)) return;
    const PartFrame frame = prop_frame(target, prop, scale);
    const float rx = 3.8f * sweet.size;
    const float ry = 2.9f * sweet.size;
    // The angle is handed to the ellipses rather than to the frame, so the offsets of the toasted
    // patch and the gleam don't turn with the sweet.
    frame.ellipse({}, rx, ry, {{1, 0.99f, 0.97f}, {0.84f, 0.82f, 0.88f}}, prop.alpha, prop.angle);
    frame.ellipse({0.25f * rx, 0.15f * ry}, 0.45f * rx, 0.4f * ry, {{0.98f, 0.86f, 0.72f}, {0.92f, 0.78f, 0.64f}},
                  0.35f * prop.alpha, prop.angle);
    // Dividing by the scale gives the gleam a radius of at least 0.6 pixels, so it doesn't vanish
    // on a small sweet.
    frame.disc({-0.28f * rx, -0.28f * ry}, std::max(sweet.size, 0.6f / scale), {1, 1, 1}, 0.92f * prop.alpha);
}
