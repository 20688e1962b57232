/*
 * Holds the way into prop painting and the pieces that several props share. draw_prop rejects what
 * can't be drawn and picks the painter by the type of the thing. Painters ask prop_frame for
 * coordinates with the prop's position as origin, then paint in those units from back to front. A
 * few small props are painted here as well. The helpers at the end, for bricks, snowballs, faces
 * and lettering, take a centre in pixels instead of a prop, so callers must scale it first.
 */
#include "base/num.h"
#include "draw/outlines.h"
#include "renderer/companions/colours.h"
#include "renderer/companions/companions.h"
#include "renderer/props/painters.h"
#include "renderer/props/props.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// Of a letter in a box from 0 to 1 each way, y down.
struct Stroke {
    // A letter has one entry for each of its strokes, and they need not be in any order, since the
    // whole table is searched.
    char letter;
    Vec2 from;
    Vec2 to;
};

// clang-format off
constexpr Stroke strokes[] = {
    {'!', {0.5f, 0.08f}, {0.5f, 0.66f}},    {'!', {0.5f, 0.84f}, {0.5f, 0.94f}},
    {'A', {0.1f, 0.92f}, {0.5f, 0.08f}},    {'A', {0.5f, 0.08f}, {0.9f, 0.92f}},    {'A', {0.24f, 0.6f}, {0.76f, 0.6f}},
    {'E', {0.86f, 0.08f}, {0.14f, 0.08f}},  {'E', {0.14f, 0.08f}, {0.14f, 0.92f}},  {'E', {0.14f, 0.48f}, {0.74f, 0.48f}},
    {'E', {0.14f, 0.92f}, {0.86f, 0.92f}},
    {'F', {0.86f, 0.08f}, {0.14f, 0.08f}},  {'F', {0.14f, 0.08f}, {0.14f, 0.92f}},  {'F', {0.14f, 0.48f}, {0.72f, 0.48f}},
    {'H', {0.14f, 0.08f}, {0.14f, 0.92f}},  {'H', {0.86f, 0.08f}, {0.86f, 0.92f}},  {'H', {0.14f, 0.48f}, {0.86f, 0.48f}},
    {'I', {0.2f, 0.08f}, {0.8f, 0.08f}},    {'I', {0.5f, 0.08f}, {0.5f, 0.92f}},    {'I', {0.2f, 0.92f}, {0.8f, 0.92f}},
    {'N', {0.14f, 0.92f}, {0.14f, 0.08f}},  {'N', {0.14f, 0.08f}, {0.86f, 0.92f}},  {'N', {0.86f, 0.92f}, {0.86f, 0.08f}},
    {'R', {0.12f, 0.92f}, {0.12f, 0.08f}},  {'R', {0.12f, 0.08f}, {0.8f, 0.08f}},   {'R', {0.8f, 0.08f}, {0.8f, 0.48f}},
    {'R', {0.8f, 0.48f}, {0.12f, 0.48f}},   {'R', {0.46f, 0.48f}, {0.88f, 0.92f}},
    {'S', {0.9f, 0.08f}, {0.12f, 0.08f}},   {'S', {0.12f, 0.08f}, {0.12f, 0.48f}},  {'S', {0.12f, 0.48f}, {0.88f, 0.48f}},
    {'S', {0.88f, 0.48f}, {0.88f, 0.92f}},  {'S', {0.88f, 0.92f}, {0.1f, 0.92f}},
    {'T', {0.04f, 0.08f}, {0.96f, 0.08f}},  {'T', {0.5f, 0.08f}, {0.5f, 0.92f}},
    {'W', {0.08f, 0.08f}, {0.28f, 0.92f}},  {'W', {0.28f, 0.92f}, {0.5f, 0.42f}},   {'W', {0.5f, 0.42f}, {0.72f, 0.92f}},
    {'W', {0.72f, 0.92f}, {0.92f, 0.08f}},
};
// clang-format on

// Three wisps, one after the other.
void draw_steam(const PartFrame& mug, float time, float steam_phase, float alpha) {
    for (int i = 0; i < 3; ++i) {
        const auto wisp = static_cast<float>(i);
        // Wisps are about a third of a rise apart. The mug's phase is added in the same measure,
        // so it shifts all three alike.
        const float way = 0.33f * wisp + 0.62f * time + steam_phase;
        const float k = way - std::floor(way);
        // Zero at both ends of the rise and flat at the cap in the middle, so a wisp fades in and
        // out and its jump from top to bottom isn't seen. At k = 0.5 the product is 1, cut to
        // 0.85, which gives 0.58 * alpha.
        const float strength = std::min(4 * k * (1 - k), 0.85f) * 0.68f * alpha;
        if (!(strength > 0.02f)) continue;
        // The swing widens from 1.4 at the rim to 3.8 at the top.
        const float sway = (2.4f * k + 1.4f) * std::sin(1.9f * wisp + 2.5f * time + 4 * steam_phase);
        const float x = 1.9f * (wisp - 1);
        // The upper end climbs from -28.7 to -43.7, starting just above the cocoa at -24.2.
        const Vec2 end{x + sway, -15 * k - 28.7f};
        // The lower end gets 0.4 of the sway, which makes the wisp lean instead of sliding
        // sideways as a whole.
        mug.line({x + 0.4f * sway, -13.5f * k - 25.7f}, end, 0.9f * k + 1.1f, {1, 0.98f, 0.94f}, strength);
        mug.glow(end, 1.8f * k + 2.2f, {1, 0.98f, 0.95f}, 0.55f * strength, 0.3f);
    }
}

void draw_splash(const PartFrame& mug, float splash, float alpha) {
    struct Drop {
        float x;
        float y;
        float radius;
        bool cream;
    };
    constexpr std::array<Drop, 5> drops{{{-4.2f, -11.5f, 1.55f, false},
                                         {3.8f, -12.6f, 1.45f, true},
                                         {-1.2f, -14.2f, 1.25f, false},
                                         {5.4f, -9.2f, 1.35f, false},
                                         {-5.6f, -8.6f, 1.2f, true}}};
    // Stops for NaN as well. A stand with three mugs passes on 0.3 of its pouring, so drops appear
    // there once the pouring passes 0.1.
    if (!(splash > 0.03f)) return;
    const float q = std::min(splash, 1.0f);
    for (const Drop& drop : drops) {
        // Drops spread out and up as the splash grows. The first one starts near y = -23.7, by the
        // rim, and reaches (-5, -30) at full strength.
        const Vec2 place{drop.x * (0.75f + 0.45f * q), drop.y * (0.65f + 0.55f * q) - 16.2f};
        const Rgb colour = drop.cream ? Rgb{1, 0.97f, 0.92f} : Rgb{0.4f, 0.2f, 0.11f};
        // Size and opacity both follow the splash, so weak ones shrink away instead of stopping
        // suddenly.
        mug.disc(place, drop.radius * q, colour, (drop.cream ? 0.92f : 0.94f) * q * alpha);
    }
}

}  // namespace

void draw_prop(const PixelBuffer& target, const Prop& prop, float scale) {
    // One NaN or infinite coordinate would spread through all the positions computed from it, so
    // such a prop is dropped here, before any painter runs.
    const bool drawable = std::isfinite(prop.x) && std::isfinite(prop.y) && std::isfinite(prop.angle);
    if (!drawable || !(prop.alpha > 0.01f)) return;
    // Overload resolution picks the painter. A new kind of thing needs its own draw_thing overload
    // visible here, or this doesn't compile.
    std::visit([&](const auto& thing) { draw_thing(target, prop, thing, scale); }, prop.thing);
}

// Only the position is taken from the prop. Its facing and angle aren't read here, so a painter
// that wants them has to pass them, as the boot does, and may add to them, as the tree does.
PartFrame prop_frame(const PixelBuffer& target, const Prop& prop, float scale, float facing, float angle) {
    return {target, Vec2{prop.x, prop.y} * scale, scale, facing, angle};
}

void draw_prop_shadow(const PartFrame& ground, float y, float half_width, float alpha) {
    constexpr Rgb dark{0.05f, 0.07f, 0.12f};
    // The height follows the width slowly: a half width of 24 gives 2.36, one of 12 gives 1.88.
    ground.ellipse({0, y}, half_width, 0.04f * half_width + 1.4f, {dark, dark}, alpha);
}

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::Sparkle&, float scale) {
    const PartFrame frame = prop_frame(target, prop, scale);
    const float alpha = std::min(prop.alpha, 1.0f);
    // Swings between 0.88 and 1.12, and sets the size of the glow and both stars together.
    const float pulse = 1 + 0.12f * std::sin(2 * prop.phase);
    const float turn = 0.3f * prop.phase;
    frame.glow({}, 6 * pulse, {1, 0.9f, 0.55f}, 0.28f * alpha, 0.28f);
    frame.sparkle({}, 4.5f * pulse, 0.9f * alpha, turn);
    // An eighth of a turn ahead of the larger star, and it keeps that lead as both turn.
    frame.sparkle({}, 3.1f * pulse, 0.78f * alpha, turn + pi / 4);
    frame.disc({}, 1.35f, {1, 0.96f, 0.7f}, 0.85f * alpha);
}

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::WarmGlow& light, float scale) {
    const PartFrame frame = prop_frame(target, prop, scale);
    const float alpha = std::min(prop.alpha, 1.0f);
    const float glow = clamp_to(light.glow, 0, 1) * alpha;
    const float twinkle = clamp_to(light.twinkle, 0, 1) * alpha;
    // The value already contains alpha, so the limit is multiplied by it too. The test then
    // depends on the glow itself, and a fading prop doesn't lose this part early.
    if (glow > 0.01f * alpha) {
        const float breath = 0.92f + 0.08f * std::sin(2.1f * light.age);
        frame.glow({0, -12}, 38 * breath, {1, 0.76f, 0.7f}, 0.16f * glow, 0.38f);
        frame.glow({0, -15}, 22 * breath, {1, 0.58f, 0.74f}, 0.14f * glow, 0.34f);
    }
    if (twinkle > 0.01f * alpha) {
        // Runs from 0.1 to 1. The right-hand sparkle below uses it reversed, so one shrinks while
        // the other grows.
        const float size = 0.55f + 0.45f * std::sin(2.8f * light.age);
        frame.sparkle({-18, -16}, 2.2f * size, 0.35f * twinkle, 0.9f * light.age);
        frame.sparkle({19, -15}, 2 * (1.2f - 0.4f * size), 0.32f * twinkle, -0.8f * light.age);
    }
}

// It stays whole while it walks off.
void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::CoachBear& bear, float scale) {
    // Alpha works as a switch: at 0.16 the bear is drawn in full, at 0.15 not at all, and it isn't
    // passed on.
    if (!(prop.alpha > 0.15f)) return;
    // The bear brings its own x, while the height comes from the prop.
    draw_coach_bear(target, bear.x, prop.y, bear.facing, bear.walk_phase, bear.motion, bear.whistle, bear.age, scale);
}

// The origin is the foot of whatever carries the mug, not the mug's own bottom: the drawing starts
// about 16 units above it, at the height of the stand's counter.
void draw_cocoa_mug(const PartFrame& place, ShadeColors colours, float time, float steam_phase, float splash,
                    float alpha) {
    // Corners of the handle from top to bottom. Both ends lie at x = -4, inside the body's half
    // width of 4.6, so the body must be painted afterwards to hide them.
    constexpr std::array<Vec2, 5> handle{{{-4, -22.3f}, {-6.2f, -22}, {-7, -20.2f}, {-6.2f, -18.4f}, {-4, -18.1f}}};
    constexpr Vec2 body{0, -20.2f};
    const ShadeColors rim = flat(scaled(colours.shade, 0.55f));
    const auto draw_handle = [&](float radius, ShadeColors colour, float opacity) {
        for (size_t i = 1; i < handle.size(); ++i) {
            place.capsule(handle[i - 1], radius, handle[i], radius, colour, opacity);
        }
    };
    // The wider dark pass comes first and leaves a thin outline around the coloured one.
    draw_handle(0.92f, rim, 0.92f * alpha);
    draw_handle(0.68f, colours, alpha);
    // 0.35 larger on each side than the box that follows, which makes the mug's outline.
    place.box(body, 4.95f, 4.45f, 1.95f, rim, 0.92f * alpha);
    place.box(body, 4.6f, 4.1f, 1.8f, flat(colours.light), alpha);
    place.box({0.6f, -18.8f}, 3.6f, 2, 1.2f, flat(colours.shade), 0.72f * alpha);
    // These ellipses are nested, from the rim inwards, and would hide one another in any other
    // order.
    place.ellipse({0, -24.2f}, 4.6f, 1.55f, {{0.98f, 0.94f, 0.88f}, {0.84f, 0.78f, 0.72f}}, alpha);
    place.ellipse({0, -24.2f}, 3.7f, 1.15f, {{0.42f, 0.22f, 0.12f}, {0.24f, 0.11f, 0.06f}}, alpha);
    place.ellipse({-0.8f, -24.5f}, 2.2f, 0.9f, {{1, 0.98f, 0.94f}, {0.9f, 0.84f, 0.76f}}, 0.94f * alpha);
    place.disc({1.2f, -24.6f}, 0.95f, {1, 0.99f, 0.96f}, 0.96f * alpha);
    place.line({-2.2f, -22.4f}, {-2.2f, -18.4f}, 0.8f, {1, 0.96f, 0.92f}, 0.52f * alpha);
    draw_splash(place, splash, alpha);
    draw_steam(place, time, steam_phase, alpha);
}

// Centre, half sizes and position are in pixels; the unit only sizes the details, such as corners,
// edge and gleam.
void draw_snow_brick(const PixelBuffer& target, Vec2 centre, float half_w, float half_h, float angle, float alpha,
                     float unit) {
    if (!(half_w > 0.5f) || !(half_h > 0.5f) || !(alpha > 0.01f)) return;
    // Held below half of the shorter side so that opposite corners can't meet. With a half height
    // of 3 and a unit of 2 it is 1.35 instead of 3.8.
    const float corner = std::min({1.9f * unit, 0.45f * half_w, 0.45f * half_h});
    // A frame scale of 1 keeps the brick's coordinates in pixels.
    const PartFrame brick(target, centre, 1, 1, angle);
    // The blue backing is 0.45 units larger all round but sits 0.55 lower, so on a level brick
    // about one unit of it shows below and none above.
    fill_rotated_round_rect(target, centre + Vec2{0, 0.55f * unit}, half_w + 0.45f * unit, half_h + 0.45f * unit,
                            corner + 0.25f * unit, angle, centre, {0.6f, 0.74f, 0.9f}, 0.95f * alpha);
    brick.box({}, half_w, half_h, corner, flat({0.97f, 0.99f, 1}), alpha);
    // Covers the lower part, from just above the middle to 0.87 of the half height, as the shaded
    // face.
    brick.box({0, 0.42f * half_h}, 0.9f * half_w, 0.45f * half_h, std::max(0.65f * corner, 0.5f),
              flat({0.82f, 0.9f, 0.98f}), 0.85f * alpha);
    const float top = -0.55f * half_h;
    brick.line({-0.58f * half_w, top}, {0.42f * half_w, top}, 0.65f * unit, {1, 1, 1}, 0.88f * alpha);
}

void draw_packed_snowball(const PixelBuffer& target, Vec2 centre, float radius, float angle, float alpha) {
    if (!(radius > 0.3f) || !(alpha > 0.01f)) return;
    // The dimple is the one part that moves with the angle, so it alone shows the ball rolling;
    // the light stays at the upper left.
    const Vec2 dimple = centre + Vec2{std::cos(angle), std::sin(angle)} * (0.38f * radius);
    fill_disc(target, centre, radius, {0.78f, 0.87f, 0.98f}, alpha);
    fill_disc(target, centre - Vec2{1, 1} * (0.16f * radius), 0.8f * radius, {0.96f, 0.98f, 1}, alpha);
    fill_disc(target, centre - Vec2{1, 1} * (0.3f * radius), 0.3f * radius, {1, 1, 1}, 0.92f * alpha);
    fill_disc(target, dimple, std::max(0.18f * radius, 0.6f), {0.72f, 0.82f, 0.95f}, 0.55f * alpha);
}

// Parts add up: 1 gives the nose, 2 adds the eyes, 3 the mouth, and zero or less draws nothing.
// The centre is in pixels, but the radius is not yet scaled.
void draw_snowman_face(const PixelBuffer& target, Vec2 centre, float radius, float angle, float side, int parts,
                       float alpha, float scale) {
    constexpr float usual_radius = 7;
    constexpr ShadeColors eye{{0.2f, 0.22f, 0.28f}, {0.06f, 0.07f, 0.1f}};
    constexpr ShadeColors coal{{0.22f, 0.24f, 0.3f}, {0.06f, 0.07f, 0.1f}};
    // Features are laid out for a radius of 7 and grow in proportion. A radius of 14 at a scale of
    // 2 gives 4 pixels per unit.
    const float unit = radius / usual_radius * scale;
    const PartFrame face(target, centre, unit, side >= 0 ? 1.0f : -1.0f, angle);
    if (parts >= 2) {
        for (const float x : {-1.6f, 2.6f}) {
            face.ellipse({x, -1.6f}, 1.15f, 1.2f, eye, alpha);
            // Offset in pixels after the frame has been applied, so the glint stays at the upper
            // left of the eye however the face is turned or mirrored.
            fill_disc(target, face.at({x, -1.6f}) - Vec2{0.3f, 0.3f} * unit, 0.38f * unit, {1, 1, 1}, 0.85f * alpha);
        }
    }
    if (parts >= 1) {
        const Vec2 root = face.at({0.4f, 0.15f});
        const Vec2 tip = face.at({5.2f, 0.3f});
        // A dark copy goes first and a little lower, as the shadow of the nose. The minimum keeps
        // the tip from getting too thin to see; it applies up to a radius of about 11, so also at
        // the usual 7.
        fill_shaded_capsule(target, root + Vec2{0, 0.25f * unit}, 1.05f * unit, tip + Vec2{0, 0.15f * unit},
                            std::max(0.28f * unit, 0.45f * scale), {{0.62f, 0.22f, 0.04f}, {0.46f, 0.15f, 0.03f}},
                            0.55f * alpha);
        fill_shaded_capsule(target, root, 0.98f * unit, tip, std::max(0.24f * unit, 0.4f * scale),
                            {{1, 0.62f, 0.16f}, {0.86f, 0.38f, 0.07f}}, alpha);
    }
    if (parts >= 3) {
        constexpr std::array<Vec2, 4> mouth{{{-1.5f, 2.3f}, {-0.25f, 2.9f}, {1.05f, 2.9f}, {2.3f, 2.3f}}};
        for (const Vec2 place : mouth) face.ellipse(place, 0.64f, 0.64f, coal, alpha);
    }
}

void draw_painted_text(const PixelBuffer& target, std::string_view text, Vec2 centre, const Lettering& style,
                       float alpha) {
    if (!(alpha > 0.01f)) return;
    const float step = style.glyph_w + style.gap;
    // The last glyph has no gap after it, so one is taken off before halving. Two glyphs 6 wide
    // with a gap of 2 span 14 and start 7 left of the centre.
    Vec2 corner = centre - Vec2{step * static_cast<float>(text.size()) - style.gap, style.glyph_h} * 0.5f;
    for (const char letter : text) {
        const auto place = [&](Vec2 way) { return corner + Vec2{way.x * style.glyph_w, way.y * style.glyph_h}; };
        for (const Stroke& stroke : strokes) {
            // A character without strokes in the table, such as a space or a small letter, draws
            // nothing but still takes up its step.
            if (stroke.letter != letter) continue;
            draw_line(target, place(stroke.from), place(stroke.to), style.stroke, style.colour, alpha);
        }
        corner.x += step;
    }
}
