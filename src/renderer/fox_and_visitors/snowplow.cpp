/*
 * Paints a snowplow from a Snowplow's state, layer by layer from back to front. plow_figure works
 * out the motion once and packs it into a PlowFigure, which the drawing functions then share:
 * `body` bobs and tips, `ground` stays level on the road, and `screen` takes positions as they are
 * stored. draw_snowplow fixes the order of the large layers and draw_plow_body that of the vehicle
 * itself, from tables of fixed parts with moving details in between. A falling plow gets a shadow
 * on the distant ground instead of a trail, and its loose parts are no longer held above the road.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/face_parts.h"
#include "renderer/companions/colours.h"
#include "renderer/fox_and_visitors/figures.h"
#include "renderer/fox_and_visitors/snowplow_parts.h"

#include <algorithm>
#include <cmath>

namespace {

using enum PartShape;

constexpr ShadeColors yellow{{1, 0.80f, 0.20f}, {0.95f, 0.56f, 0.09f}};
constexpr ShadeColors brown{{0.72f, 0.34f, 0.05f}, {0.46f, 0.19f, 0.03f}};
constexpr ShadeColors iron{{0.34f, 0.38f, 0.44f}, {0.16f, 0.18f, 0.22f}};
constexpr ShadeColors black_iron{{0.30f, 0.33f, 0.38f}, {0.14f, 0.16f, 0.20f}};
constexpr ShadeColors rubber{{0.22f, 0.24f, 0.28f}, {0.09f, 0.10f, 0.12f}};
// The ribs in `hopper` use this, each followed by a thinner line in `seam` with the same two ends.
// Moving a rib means moving both.
constexpr ShadeColors rib{{0.86f, 0.48f, 0.07f}, {0.48f, 0.21f, 0.03f}};
constexpr ShadeColors grit_heap{{0.94f, 0.90f, 0.78f}, {0.75f, 0.69f, 0.57f}};
constexpr ShadeColors disc_steel{{0.72f, 0.76f, 0.82f}, {0.28f, 0.31f, 0.36f}};
// Plain colours without shading, so the tables wrap them in flat().
constexpr Rgb seam{0.52f, 0.24f, 0.04f};
constexpr Rgb chrome{0.80f, 0.84f, 0.90f};
constexpr Rgb glint{0.94f, 0.98f, 1};

// clang-format off
constexpr FigurePart chassis[] = {
    // Exhaust pipe, its tip and guard.
    {Capsule,  {-2.6f, -22, 2, -2.6f, -51.5f, 1.75f},        {{0.82f, 0.86f, 0.92f}, {0.36f, 0.40f, 0.46f}}},
    {Capsule,  {-2.6f, -51.5f, 1.7f, -4.4f, -55, 1.45f},     {{0.76f, 0.80f, 0.86f}, {0.32f, 0.36f, 0.42f}}},
    {Capsule,  {-2.6f, -28, 2.4f, -2.6f, -42.5f, 2.4f},      {{0.48f, 0.52f, 0.58f}, {0.20f, 0.22f, 0.26f}}},
    // Rail, mount and wheel wells.
    {Box,      {-4, -14.5f, 35.5f, 2.5f, 1.1f},              {{0.32f, 0.36f, 0.42f}, {0.14f, 0.16f, 0.20f}}},
    {Line,     {-39, -16.5f, 31, -16.5f, 0.95f},             flat({0.56f, 0.60f, 0.68f}), 0.82f},
    {Box,      {-5.2f, -10.8f, 4.4f, 2.2f, 1.2f},            {{0.36f, 0.40f, 0.46f}, {0.16f, 0.18f, 0.22f}}},
    {SoftDisc, {-22.5f, -12.6f, 12.3f},                      flat({0.07f, 0.08f, 0.10f}), 0.96f},
    {SoftDisc, {13.5f, -12.6f, 12.3f},                       flat({0.07f, 0.08f, 0.10f}), 0.96f},
};

// The heap of grit comes before the wall and the rim, so that only its top shows above them. The
// brown band has to follow the slanting walls: at a height of -23 they are at about -36.1 and
// -5.7, and its upper corners lie at -36.2 and -5.6. The centre of the disc, (-38.8, -10.2), is
// repeated in draw_spreader_vanes and draw_grit and has to match there.
constexpr FigurePart hopper[] = {
    {Capsule, {-32, -18.2f, 1.8f, -32, -15.2f, 1.9f},                               black_iron},
    {Capsule, {-9, -18.2f, 1.8f, -9, -15.2f, 1.9f},                                 black_iron},
    {Ellipse, {-22, -36.1f, 12.6f, 1.55f},                                          grit_heap, 0.94f},
    {Quad,    {-40.8f, -35.4f, -3.8f, -35.4f, -6.5f, -17.6f, -34, -17.6f},          yellow},
    {Quad,    {-36.2f, -23, -5.6f, -23, -6.5f, -17.6f, -34, -17.6f},                brown, 0.98f},
    {Box,     {-22.3f, -35.4f, 19, 1.45f, 0.85f},                                   iron},
    {Capsule, {-34.2f, -34.2f, 1.15f, -30.4f, -18, 1.05f},                          rib, 0.96f},
    {Line,    {-34.2f, -34.2f, -30.4f, -18, 0.85f},                                 flat(seam), 0.72f},
    {Capsule, {-25.8f, -34.2f, 1.15f, -23.6f, -18, 1.05f},                          rib, 0.96f},
    {Line,    {-25.8f, -34.2f, -23.6f, -18, 0.85f},                                 flat(seam), 0.72f},
    {Capsule, {-17.4f, -34.2f, 1.15f, -16.8f, -18, 1.05f},                          rib, 0.96f},
    {Line,    {-17.4f, -34.2f, -16.8f, -18, 0.85f},                                 flat(seam), 0.72f},
    {Capsule, {-9, -34.2f, 1.15f, -10, -18, 1.05f},                                 rib, 0.96f},
    {Line,    {-9, -34.2f, -10, -18, 0.85f},                                        flat(seam), 0.72f},
    // Chute and disc of the spreader.
    {Quad,    {-34.2f, -18.2f, -37.8f, -18.2f, -40.2f, -10.6f, -36.8f, -10.6f},     iron},
    {Ellipse, {-38.8f, -10.2f, 4.3f, 1.35f},                                        disc_steel},
};

// The window is only a dark hollow here. The driver is painted into it next, and `front` lays the
// glass over him.
constexpr FigurePart cab[] = {
    // Tail lights.
    {Box,  {-36.2f, -15.2f, 2.5f, 2.3f, 0.8f},          {{0.22f, 0.24f, 0.28f}, {0.10f, 0.11f, 0.14f}}},
    {Line, {-37.5f, -16.6f, -35, -13.8f, 1.2f},         flat({0.98f, 0.80f, 0.16f}), 0.95f},
    {Box,  {-39.2f, -31.2f, 1.5f, 2.8f, 0.8f},          {{1, 0.26f, 0.18f}, {0.70f, 0.08f, 0.08f}}},
    // Walls and roof.
    {Box,  {13.8f, -33.8f, 15, 16.8f, 5.4f},            yellow},
    {Box,  {21.2f, -26.2f, 9.2f, 9.4f, 4.4f},           {{0.99f, 0.72f, 0.15f}, {0.84f, 0.44f, 0.06f}}},
    {Box,  {14.5f, -18.8f, 14.8f, 2.4f, 1.2f},          brown, 0.98f},
    {Box,  {16.5f, -49.6f, 12.2f, 1.9f, 1.1f},          brown},
    {Line, {3.8f, -50, 23, -50, 1},                     flat({1, 0.92f, 0.56f}), 0.55f},
    // Door.
    {Line, {2.2f, -32.8f, 2.2f, -17.5f, 1.05f},         flat(seam), 0.8f},
    {Line, {2.2f, -29.8f, 27.5f, -29.8f, 0.9f},         flat(seam), 0.55f},
    {Box,  {5.8f, -26.8f, 2.2f, 0.85f, 0.4f},           {{0.88f, 0.92f, 0.96f}, {0.50f, 0.54f, 0.60f}}, 0.98f},
    {Disc, {25.8f, -18.6f, 0.95f},                      flat({1, 0.72f, 0.14f}), 0.96f},
    // Window, still without glass.
    {Box,  {14.2f, -38.8f, 10.6f, 7.6f, 3},             {{0.20f, 0.22f, 0.26f}, {0.10f, 0.11f, 0.14f}}},
    {Box,  {14.2f, -38.8f, 9.4f, 6.6f, 2.4f},           {{0.18f, 0.22f, 0.30f}, {0.10f, 0.13f, 0.18f}}},
};

constexpr FigurePart driver[] = {
    {Ellipse, {8.8f, -36.3f, 2, 4.4f},                  {{0.24f, 0.26f, 0.32f}, {0.13f, 0.15f, 0.19f}}, 0.98f},
    {Line,    {17, -33.4f, 19.1f, -36.8f, 1.3f},        flat({0.14f, 0.16f, 0.20f}), 0.96f},
    {Ellipse, {12.2f, -34, 3.8f, 3.4f},                 {{0.20f, 0.42f, 0.62f}, {0.11f, 0.24f, 0.38f}}},
    {Ellipse, {12.8f, -38.6f, 2.9f, 2.8f},              {{0.99f, 0.82f, 0.70f}, {0.86f, 0.64f, 0.52f}}},
    {Disc,    {13.2f, -37.9f, 0.8f},                    flat({0.95f, 0.54f, 0.52f}), 0.68f},
    {Disc,    {14.3f, -38.8f, 0.58f},                   flat({0.12f, 0.14f, 0.18f}), 0.98f},
    // Hat, band, pompom.
    {Ellipse, {12.5f, -40.7f, 2.9f, 2, -0.08f},         {{0.88f, 0.22f, 0.24f}, {0.58f, 0.11f, 0.14f}}},
    {Capsule, {10.1f, -39.8f, 0.95f, 14.9f, -40.1f, 0.95f}, {{0.96f, 0.36f, 0.36f}, {0.72f, 0.16f, 0.18f}}},
    {Ellipse, {12.2f, -42.7f, 1.15f, 1.15f},            {{1, 0.99f, 0.96f}, {0.80f, 0.78f, 0.74f}}},
};

// Used only while the horn is silent; draw_driver paints a waving arm in its place otherwise.
constexpr FigurePart resting_arm[] = {
    {Capsule, {13.8f, -35.3f, 1.1f, 17.4f, -35.2f, 0.9f}, {{0.22f, 0.44f, 0.64f}, {0.12f, 0.26f, 0.40f}}},
    {Ellipse, {17.4f, -35.2f, 1.1f, 1.1f},                {{0.96f, 0.36f, 0.28f}, {0.68f, 0.16f, 0.14f}}},
};

// The first box has the same place and size as the inner window box in `cab`, so the two have to
// be changed together. Its strength of 0.38 lets the driver show through.
constexpr FigurePart front[] = {
    // Glass.
    {Box,  {14.2f, -38.8f, 9.4f, 6.6f, 2.4f},           {{0.62f, 0.86f, 0.99f}, {0.34f, 0.58f, 0.80f}}, 0.38f},
    {Line, {15.2f, -44.2f, 21.6f, -33.4f, 1.75f},       flat(glint), 0.62f},
    {Line, {12.2f, -44.2f, 16.8f, -36.2f, 0.95f},       flat(glint), 0.38f},
    {Box,  {27.2f, -38.8f, 1.55f, 6.4f, 0.9f},          {{0.18f, 0.20f, 0.24f}, {0.10f, 0.12f, 0.16f}}, 0.96f},
    {Box,  {27.2f, -38.8f, 1.1f, 5.6f, 0.6f},           {{0.64f, 0.88f, 1}, {0.36f, 0.60f, 0.82f}}, 0.92f},
    // Mirror.
    {Line, {23.2f, -35.6f, 25.6f, -36.8f, 1.15f},       flat({0.16f, 0.18f, 0.22f})},
    {Box,  {26, -37, 1.6f, 3.3f, 0.8f},                 {{0.26f, 0.28f, 0.34f}, {0.12f, 0.13f, 0.16f}}},
    // Grille and bumper.
    {Box,  {29.2f, -22.8f, 2, 4.8f, 0.9f},              {{0.28f, 0.30f, 0.35f}, {0.14f, 0.16f, 0.20f}}},
    {Line, {27.8f, -25.6f, 30.6f, -25.6f, 0.95f},       flat(chrome), 0.92f},
    {Line, {27.8f, -22.8f, 30.6f, -22.8f, 0.95f},       flat(chrome), 0.92f},
    {Line, {27.8f, -20, 30.6f, -20, 0.95f},             flat(chrome), 0.92f},
    {Box,  {29.6f, -15.6f, 2.8f, 2.1f, 0.85f},          black_iron},
};
// clang-format on

void draw_mud_flap(const PlowFigure& figure, float x, float swing) {
    constexpr float radius = 1.75f;
    const PartFrame& body = figure.body;
    // Worked out in px, since the lower end is compared with the road on the screen, not in the
    // body's tilted frame. Radii and the road's height are therefore multiplied by the scale by
    // hand.
    const Vec2 top = body.at(figure.loose({x, -13.4f}, 0.55f));
    Vec2 end = body.at(figure.loose({x - 1.2f - swing, -2.6f}, 0.35f));
    // It never reaches into the ground.
    if (!figure.plow.falling) end = above(end, (figure.line_y - 1.8f) * body.scale);
    // The end is rounded with a radius of 1.75 and held 1.8 above the road, which leaves a gap of
    // 0.05. A thicker flap would need a higher limit.
    fill_shaded_capsule(body.target, top, radius * body.scale, end, radius * body.scale, rubber, 0.99f);
}

void draw_reflector(const PlowFigure& figure) {
    Vec2 place = figure.body.at(figure.loose({-35, -4.4f}, 0.35f));
    // With a radius of 0.9 this leaves 1.7 between the reflector and the road. While the plow
    // falls there is no road under it to keep clear of.
    if (!figure.plow.falling) place = above(place, (figure.line_y - 2.6f) * figure.body.scale);
    fill_disc(figure.body.target, place, 0.9f * figure.body.scale, {1, 0.68f, 0.12f}, 0.96f);
}

void draw_spreader_vanes(const PlowFigure& figure) {
    // Sits on the disc but always faces the same way, so the vanes aren't mirrored when the plow
    // turns round.
    const PartFrame disc(figure.body.target, figure.body.at({-38.8f, -10.2f}), figure.body.scale, 1);
    for (int i = 0; i < 3; ++i) {
        const float angle = 2.4f * figure.plow.wheel_turn + static_cast<float>(i) * pi / 3;
        // A circle seen almost from the side: 3.6 wide but only 0.8 high, which keeps the vanes
        // within the disc's 4.3 by 1.35. Each line runs through the centre, so three of them look
        // like six vanes.
        const Vec2 end{3.6f * std::cos(angle), 0.8f * std::sin(angle)};
        disc.line({-end.x, -end.y}, end, 0.8f, {0.94f, 0.96f, 0.99f}, 0.85f);
    }
}

void draw_driver(const PlowFigure& figure) {
    const PartFrame& body = figure.body;
    draw_parts(body, driver);
    if (figure.plow.honk_time <= 0) return draw_parts(body, resting_arm);
    // honk_time itself is the clock of the wave. At its peak the hand is at (18.2, -40.8), and the
    // short light line beside it moves along.
    const float wave = std::sin(24 * figure.plow.honk_time);
    const Vec2 hand{16.8f + 1.4f * wave, -40 - 0.8f * wave};
    body.capsule({14, -35.6f}, 1.25f, hand, 1, {{0.24f, 0.48f, 0.70f}, {0.14f, 0.28f, 0.44f}});
    body.ellipse(hand, 1.45f, 1.45f, {{1, 0.44f, 0.34f}, {0.76f, 0.18f, 0.16f}});
    body.line({18.8f + 1.2f * wave, -41.4f}, {19.4f + 1.2f * wave, -39.4f}, 0.85f, {1, 0.94f, 0.56f}, 0.85f);
}

void draw_honk(const PlowFigure& figure) {
    if (figure.plow.honk_time <= 0) return;
    const PartFrame horn = figure.body.upright({54, -41 - 4 * figure.plow.dump_lift});
    // Reads honk_time as the time left: progress goes from 0 at 0.65 to 1 at 0, and longer times
    // are held at 0, where nothing is painted yet.
    const float first = clamp_to(1 - figure.plow.honk_time / 0.65f, 0, 1);
    // The second wave follows 0.22 behind the first. With honk_time at 0.325 they stand at 0.5 and
    // 0.28, which gives sizes of 19 and 13.7 and strengths of 0.39 and 0.56: the further out, the
    // larger and fainter.
    for (const float progress : {first, clamp_to(first - 0.22f, 0, 1)}) {
        if (progress <= 0.02f) continue;
        const float size = 24 * progress + 7;
        const float alpha = (1 - progress) * 0.78f;
        horn.line({0.4f * size, -0.55f * size}, {size, 0}, 2, {1, 0.86f, 0.28f}, alpha);
        horn.line({size, 0}, {0.4f * size, 0.55f * size}, 2, {1, 0.86f, 0.28f}, alpha);
    }
}

void draw_plow_body(const PlowFigure& figure) {
    draw_parts(figure.body, chassis);
    // The flaps swing with the wheels and hang still when the plow isn't moving.
    const float swing = figure.moving ? 0.35f * std::sin(1.5f * figure.plow.wheel_turn) : 0.0f;
    draw_mud_flap(figure, -34.2f, swing);
    draw_reflector(figure);
    draw_mud_flap(figure, 1.5f, swing);
    draw_parts(figure.body, hopper);
    // The vanes need the disc, which is the last part of `hopper`, beneath them. The grit then
    // flies in front of both, yet behind the cab.
    draw_spreader_vanes(figure);
    draw_grit(figure);
    draw_parts(figure.body, cab);
    draw_driver(figure);
    // The glass goes over the driver and the headlight over the front, so neither call can move
    // up.
    draw_parts(figure.body, front);
    draw_headlight(figure);
}

PlowFigure plow_figure(const PixelBuffer& target, const Snowplow& plow, float ground_y, float scale) {
    // The same limit as in draw_pushed_snow. Pushing adds a quick tremble of up to 1 to the body
    // and a faster, smaller one to the blade.
    const bool pushes = plow.fullness > 0.05f;
    const bool moving = std::fabs(plow.wheel_turn) > 0.02f;
    const float shake = pushes ? std::sin(20 * plow.engine_phase) : 0.0f;
    // A moving plow bobs by up to 0.9, or 1.9 while it pushes; a standing one idles at 0.3.
    const float bob =
        (moving ? 0.9f * std::sin(6.5f * plow.engine_phase) : 0.3f * std::sin(3 * plow.engine_phase)) + shake;
    const float pitch = plow.pitch + (plow.rush_time > 0 ? 0.025f : 0.0f);
    const float line_y = feet_at(plow.y, ground_y);
    const Vec2 middle{plow.x, line_y};
    // The body tips about the wheel that stays down.
    const Vec2 pivot = middle + Vec2{(pitch >= 0 ? -22.5f : 13.5f) * plow.facing, -10.2f};
    // The facing turns the sign round, so that a positive pitch means the same tilt of the plow in
    // both directions.
    const float angle = -plow.facing * pitch;
    // The bob is added before the turn, and the pivot doesn't take part in it. Without pitch this
    // is just `middle` moved by the bob. The sums are done in unscaled units, and the scale is
    // applied once, below.
    const Vec2 rocked = pivot + turned(middle + Vec2{0, bob} - pivot, angle);
    const float blade_shake = pushes ? 0.55f * std::sin(24 * plow.engine_phase) : 0.0f;
    // Only `body` gets the tilt and the bob. `snow` takes the larger of the fullness and the root
    // of the load, so a load of 150 counts as 0.5 and one of 600 or more as 1. It never drops
    // below 0.1, which keeps a small heap visible. A full dump_lift moves the blade 3.5 ahead and
    // 6.5 up.
    return {.plow = plow,
            .body = {target, rocked * scale, scale, plow.facing, angle},
            .ground = {target, middle * scale, scale, plow.facing},
            .screen = {target, {0, 0}, scale, 1},
            .line_y = line_y,
            .bob = bob,
            .snow = clamp_to(std::max(plow.fullness, std::min(std::sqrt(plow.load / 600), 1.0f)), 0.1f, 1),
            .moving = moving,
            .blade = {3.5f * plow.dump_lift, plow.blade_shudder - 6.5f * plow.dump_lift + blade_shake}};
}

}  // namespace

void draw_snowplow(const PixelBuffer& target, const Snowplow& plow, float ground_y, float scale) {
    if (!plow.active) return;
    const PlowFigure figure = plow_figure(target, plow, ground_y, scale);
    // Comes first so that the light lies behind the plow and its snow.
    draw_headlight_beam(figure);
    if (plow.falling) {
        // The shadow stays at ground_y while the plow is in the air, and gets the distance between
        // them, held at 0 or more.
        draw_ground_shadow(target, Vec2{plow.x, ground_y} * scale, 46, scale, std::max(ground_y - figure.line_y, 0.0f));
    } else {
        draw_plow_trail(figure);
        figure.ground.ellipse({2, 2.5f}, 46, 3.6f, flat({0.05f, 0.07f, 0.12f}), 0.34f);
    }
    draw_plow_smoke(figure);
    draw_plow_body(figure);
    draw_beacon(figure);
    // The blade covers the front of the body, and the snow that it pushes then covers the blade.
    draw_plow_blade(figure);
    draw_pushed_snow(figure);
    draw_honk(figure);
    draw_plow_tracks(figure);
}
