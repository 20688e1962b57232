/*
 * Draws a skateboard and a sled from constant part lists, along with the pieces that move by
 * themselves: wheels, runners, tow rope and the spray behind a fast board. Each draw_thing builds
 * a frame turned by the prop's angle for the toy and a second, level one for its shadow. The order
 * of calls is the depth order, so moving one changes what hides what.
 */
#include "base/num.h"
#include "renderer/companions/colours.h"
#include "renderer/props/painters.h"

#include <algorithm>
#include <array>
#include <cmath>

// What scenes bring to play with.

namespace {

using enum PartShape;

constexpr ShadeColors maple{{0.92f, 0.74f, 0.5f}, {0.66f, 0.46f, 0.28f}};

// clang-format off
constexpr FigurePart board_deck[] = {
    {Capsule, {-10.5f, 0, 1.6f, 10.5f, 0, 1.6f},   maple, 1},
    {Capsule, {-10.5f, 0, 1.5f, -14, -2, 1.3f},    maple, 1},
    {Capsule, {10.5f, 0, 1.5f, 14, -2, 1.3f},      maple, 1},
    {Line,    {-11, 0.5f, 11, 0.5f, 0.35f},        flat({0.55f, 0.36f, 0.2f}), 0.7f},
};

constexpr FigurePart board_top[] = {
    {Capsule, {-11.5f, -1.3f, 0.8f, 11.5f, -1.3f, 0.8f}, {{0.22f, 0.22f, 0.26f}, {0.12f, 0.12f, 0.15f}}, 1},
};

// Replaces board_top in nearly the same strip of the board when it is upside down.
constexpr FigurePart board_underside[] = {
    {Capsule, {-10, -0.9f, 0.9f, 10, -0.9f, 0.9f}, {{0.98f, 0.42f, 0.3f}, {0.86f, 0.24f, 0.2f}}, 1},
    {Disc,    {-6, -0.9f, 0.8f},                   flat({1, 0.92f, 0.4f}), 1},
    {Disc,    {-2, -0.9f, 0.8f},                   flat({1, 0.92f, 0.4f}), 1},
    {Disc,    {2, -0.9f, 0.8f},                    flat({1, 0.92f, 0.4f}), 1},
    {Disc,    {6, -0.9f, 0.8f},                    flat({1, 0.92f, 0.4f}), 1},
};

// Lies lengthwise with the front towards positive x; draw_thing mirrors the frame for a sled that
// faces left.
constexpr FigurePart sled_deck[] = {
    // Ends of the slats, the board under them, the deck with seam and gloss.
    {Capsule, {-17.5f, -1.4f, 0.9f, -14.5f, -0.6f, 0.9f},  {{0.6f, 0.38f, 0.2f}, {0.4f, 0.24f, 0.12f}}, 1},
    {Capsule, {-1.5f, -1.4f, 0.9f, 1.5f, -0.6f, 0.9f},     {{0.6f, 0.38f, 0.2f}, {0.4f, 0.24f, 0.12f}}, 1},
    {Capsule, {14.5f, -1.4f, 0.9f, 17.5f, -0.6f, 0.9f},    {{0.6f, 0.38f, 0.2f}, {0.4f, 0.24f, 0.12f}}, 1},
    {Capsule, {-24, -1.9f, 1, 21.5f, -1.9f, 1},            {{0.84f, 0.64f, 0.38f}, {0.58f, 0.38f, 0.2f}}, 1},
    {Capsule, {-24.5f, -1.2f, 1.15f, 22, -1.2f, 1.15f},    {{0.94f, 0.74f, 0.44f}, {0.68f, 0.46f, 0.24f}}, 1},
    {Line,    {-23, -1.55f, 20.5f, -1.55f, 0.35f},         flat({0.48f, 0.3f, 0.16f}), 0.65f},
    {Line,    {-18, -1.8f, 14, -1.8f, 0.45f},              flat({1, 0.92f, 0.76f}), 0.55f},
    {Disc,    {21.5f, -2.1f, 1.3f},                        flat({0.86f, 0.64f, 0.36f}), 1},
};

// Go on after the near runner, since the gloss at y 4.7 lies on its rail. The last disc is the
// ring at which draw_rope starts, so both places must change together.
constexpr FigurePart sled_fittings[] = {
    {Line, {-20, 4.7f, 19.5f, 4.7f, 0.45f},  flat({1, 0.72f, 0.7f}), 0.5f},
    {Disc, {24, -3.6f, 0.9f},                flat({0.98f, 0.84f, 0.36f}), 1},
    {Disc, {24.6f, -2.8f, 1.25f},            flat({0.86f, 0.72f, 0.48f}), 1},
};
// clang-format on

// Snow from under fast wheels, and lines that show the speed.
void draw_board_speed(const PixelBuffer& target, const Prop& board, float scale) {
    // Mirrored by the direction of travel, so that negative x is always behind. It has no angle:
    // the spray stays level while the board turns.
    const PartFrame behind = prop_frame(target, board, scale, board.vx > 0 ? 1.0f : -1.0f);
    for (int k = 0; k < 4; ++k) {
        const auto n = static_cast<float>(k);
        // Puffs trail from 12 to 25.5 units back, shrinking from radius 2.8 to 1.6 and fading from
        // 0.58 to 0.25.
        const Vec2 place{-(12 + 4.5f * n), 3.6f - 0.6f * n + 0.44f * std::sin(0.8f * board.phase + 1.7f * n)};
        const float radius = 2.8f - 0.4f * n;
        const float strength = (0.58f - 0.11f * n) * board.alpha;
        behind.glow(place, 1.6f * radius, {0.9f, 0.95f, 1}, 0.55f * strength, 0.35f);
        behind.disc(place, radius, {0.95f, 0.98f, 1}, strength);
    }
    behind.line({-12, 4.4f}, {-23, 4.4f}, 0.65f, {0.85f, 0.93f, 1}, 0.45f * board.alpha);
    behind.line({-14, 1.8f}, {-22, 1.8f}, 0.55f, {0.9f, 0.96f, 1}, 0.35f * board.alpha);
}

void draw_wheel(const PartFrame& board, float end, float turn, float alpha) {
    const Vec2 hub{8.5f * end, 3.8f};
    // The 0.4 is taken off after at(), in px of the target, so it points up the screen at any turn
    // of the board.
    const Vec2 truck = board.at({8.5f * end, 2}) - Vec2{0, 0.4f * board.scale};
    fill_shaded_capsule(board.target, truck, 1.1f * board.scale, board.at(hub), 0.9f * board.scale,
                        {{0.86f, 0.88f, 0.92f}, {0.52f, 0.55f, 0.6f}}, alpha);
    // Its own turn, whatever that of the board.
    const PartFrame wheel(board.target, board.at(hub), board.scale, 1, turn);
    wheel.disc({}, 2.7f, {0.46f, 0.86f, 0.78f}, alpha);
    wheel.disc({}, 1.8f, {0.24f, 0.58f, 0.52f}, alpha);
    wheel.line({-1.7f, 0}, {1.7f, 0}, 0.7f, {0.96f, 1, 0.98f}, 0.92f * alpha);
    wheel.line({0, -1.5f}, {0, 1.5f}, 0.55f, {0.14f, 0.34f, 0.32f}, 0.85f * alpha);
    // Off the centre on purpose of the picture: together with the unequal spokes it makes the
    // rolling visible.
    wheel.disc({1.15f, 0}, 0.75f, {1, 1, 1}, 0.92f * alpha);
}

// `lower` moves it down, `tint` darkens the one that lies behind.
void draw_runner(const PartFrame& sled, float lower, float tint, float alpha) {
    // From the tail along the ground to the curl at the front; neighbours are joined, so the order
    // of points is the shape.
    constexpr std::array<Vec2, 7> rail{
        {{-26.5f, 3.6f}, {-22.5f, 4.9f}, {20, 4.9f}, {25.5f, 3.1f}, {28.8f, 0}, {27.2f, -3.2f}, {23.8f, -3.9f}}};
    const ShadeColors strut = dimmed({{0.46f, 0.18f, 0.16f}, {0.28f, 0.1f, 0.1f}}, tint);
    const ShadeColors red = dimmed({{0.96f, 0.22f, 0.2f}, {0.64f, 0.1f, 0.12f}}, tint);
    for (const float x : {-16.0f, 0.0f, 16.0f}) {
        // The foot follows `lower` in full, the top by 0.4 of it. For the far runner at -1 the
        // strut runs from 3.4 up to -1.4, so its top stays near the deck.
        sled.capsule({x, 4.4f + lower}, 0.8f, {x, 0.4f * lower - 1}, 0.7f, strut, alpha);
    }
    for (size_t i = 1; i < rail.size(); ++i) {
        sled.capsule(rail[i - 1] + Vec2{0, lower}, 0.9f, rail[i] + Vec2{0, lower}, 0.9f, red, alpha);
    }
}

// From the sled to whoever tows it, or a slack loop.
void draw_rope(const PartFrame& sled, const std::optional<Vec2>& end, float alpha) {
    constexpr Vec2 ring{24.6f, -2.8f};
    if (!end) {
        sled.line(ring, {27.8f, 3}, 1, {0.84f, 0.7f, 0.46f}, alpha);
        sled.line({27.8f, 3}, {22.6f, -1.4f}, 1, {0.72f, 0.58f, 0.36f}, alpha);
        return;
    }
    const float s = sled.scale;
    const Vec2 from = sled.at(ring);
    // `end` is a point of the scene, not of the sled: it is scaled but does not pass through at(),
    // which would add the sled's place and turn.
    const Vec2 way = *end * s - from;
    const auto along = [&](int quarter) {
        const float share = static_cast<float>(quarter) / 4;
        // The sag is 0 at both ends and 1.4 units in the middle, and hangs down the screen however
        // the sled is tilted.
        return from + way * share + Vec2{0, 1.4f * s * std::sin(pi * share)};
    };
    for (int i = 0; i < 4; ++i) {
        const Vec2 lit{0, 0.3f * s};
        draw_line(sled.target, along(i), along(i + 1), 1.1f * s, {0.86f, 0.72f, 0.48f}, alpha);
        // A thin light strand 0.3 units higher, as gloss on the rope.
        draw_line(sled.target, along(i) - lit, along(i + 1) - lit, 0.4f * s, {0.98f, 0.9f, 0.72f}, 0.55f * alpha);
    }
}

}  // namespace

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::Skateboard&, float scale) {
    const PartFrame board = prop_frame(target, prop, scale, 1, prop.angle);
    const float alpha = prop.alpha;
    // Fainter in the air, and in a frame without the angle so that a flip does not turn the
    // shadow.
    draw_prop_shadow(prop_frame(target, prop, scale), 6, 13, (prop.grounded ? 0.22f : 0.11f) * alpha);
    if (prop.grounded && std::fabs(prop.vx) > 25) draw_board_speed(target, prop, scale);
    // Wheels precede the deck, which then covers the tops of their trucks. The added 2.975 keeps
    // the two from showing the same spoke position.
    for (const float end : {-1.0f, 1.0f}) draw_wheel(board, end, prop.phase + 2.975f * end, alpha);
    draw_parts(board, board_deck, alpha);
    // The cosine holds for any number of full turns: 3.1 gives about -1 and shows the underside,
    // 1.5 gives 0.07 and still the top.
    const bool upside_down = std::cos(prop.angle) < 0;
    // The lists differ in length and so in type; the explicit span gives both branches a common
    // one.
    draw_parts(board, upside_down ? std::span<const FigurePart>(board_underside) : board_top, alpha);
    board.line({-7, -0.2f}, {3, -0.2f}, 0.5f, {1, 0.95f, 0.85f}, 0.45f * alpha);
}

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::Sled& thing, float scale) {
    const PartFrame sled = prop_frame(target, prop, scale, prop.facing < 0 ? -1.0f : 1.0f, prop.angle);
    const float alpha = std::min(prop.alpha, 1.0f);
    const float shadow = prop.grounded ? 0.22f : 0.22f * 0.45f;
    draw_prop_shadow(prop_frame(target, prop, scale), 6.5f, 25, shadow * alpha);
    // Far runner first, raised by 1 and darkened, then the deck, then the near runner in front of
    // it.
    draw_runner(sled, -1, 0.74f, alpha);
    draw_parts(sled, sled_deck, alpha);
    draw_runner(sled, 0.3f, 1, alpha);
    draw_parts(sled, sled_fittings, alpha);
    draw_rope(sled, thing.rope_end, alpha);
}
