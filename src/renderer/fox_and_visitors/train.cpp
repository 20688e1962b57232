/*
 * Draws the train, its smoke and the piece of track beneath it from a Train that is only read.
 * Each call builds an Express, which turns the wheel angle and the clock into a frame for the
 * track and a rocking frame for each car; the drawing functions take their poses from it. Car
 * bodies are painted in their own frames and wheels in the track's, so the bodies rock while the
 * wheels keep their height. Fixed shapes come from the part tables, moving ones are computed in
 * between, and later shapes cover earlier ones.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "renderer/companions/colours.h"
#include "renderer/fox_and_visitors/beam.h"
#include "renderer/fox_and_visitors/figures.h"

#include <algorithm>
#include <cmath>

namespace {

using enum PartShape;

constexpr ShadeColors roof_snow{{0.98f, 0.99f, 1}, {0.86f, 0.91f, 0.98f}};
constexpr ShadeColors roof_iron{{0.28f, 0.31f, 0.38f}, {0.12f, 0.14f, 0.19f}};
constexpr ShadeColors blue_cloth{{0.34f, 0.52f, 0.84f}, {0.18f, 0.3f, 0.54f}};
constexpr ShadeColors brass{{0.98f, 0.84f, 0.36f}, {0.64f, 0.46f, 0.14f}};
constexpr ShadeColors black_rod{{0.14f, 0.16f, 0.2f}, {0.08f, 0.09f, 0.12f}};
constexpr ShadeColors passenger{{0.28f, 0.12f, 0.1f}, {0.18f, 0.07f, 0.07f}};
constexpr Rgb passenger_hair{0.24f, 0.1f, 0.09f};
constexpr Rgb dark_seam{0.14f, 0.02f, 0.04f};
constexpr Rgb rail_iron{0.22f, 0.25f, 0.31f};

// clang-format off
constexpr FigurePart caboose_body[] = {
    {Box,     {-1.5f, -3.8f, 43.8f, 2.7f, 1.1f},         {{0.17f, 0.19f, 0.24f}, {0.07f, 0.08f, 0.11f}}},
    {Line,    {-44.5f, -6, 41.5f, -6, 0.9f},             flat({0.32f, 0.36f, 0.44f}), 0.78f},
    {Box,     {4.5f, -21.2f, 34, 16.2f, 4},              {{0.86f, 0.22f, 0.25f}, {0.42f, 0.07f, 0.1f}}},
    {Box,     {4.5f, -10.8f, 33.8f, 4.8f, 1.6f},         {{0.48f, 0.08f, 0.11f}, {0.28f, 0.04f, 0.07f}}, 0.95f},
    {Line,    {-4.75f, -33.7f, -4.75f, -11.7f, 0.95f},   flat({0.32f, 0.05f, 0.07f}), 0.55f},
    {Line,    {13.75f, -33.7f, 13.75f, -11.7f, 0.95f},   flat({0.32f, 0.05f, 0.07f}), 0.55f},
    {Line,    {-29, -6.2f, 38, -6.2f, 1.15f},            flat(dark_seam), 0.85f},
    {Box,     {4.5f, -9.2f, 33.2f, 1.6f, 0.8f},          {{0.98f, 0.86f, 0.4f}, {0.78f, 0.58f, 0.18f}}, 0.96f},
    {Line,    {-29.9f, -35.3f, 38.9f, -35.3f, 1.55f},    flat(dark_seam), 0.88f},
    {Box,     {4.5f, -38.4f, 38.2f, 2.7f, 1.9f},         roof_iron},
    {Box,     {4.5f, -40.6f, 37, 2, 1.9f},               roof_snow, 0.97f},
    // Cupola.
    {Box,     {4.5f, -46.2f, 14, 5.2f, 2},               {{0.76f, 0.18f, 0.21f}, {0.42f, 0.07f, 0.1f}}},
    {Line,    {-9.5f, -49.5f, 18.5f, -49.5f, 1.15f},     flat(dark_seam), 0.8f},
    {Box,     {4.5f, -51.4f, 17.4f, 1.8f, 1.2f},         roof_snow, 0.96f},
};

// Kept apart from the body's table because the glow of the front side window, centred at x 23 with
// radius 12.8, reaches x 35.8 and would otherwise be painted over it.
constexpr FigurePart wreath[] = {
    {Ellipse, {33.5f, -21.2f, 3.8f, 3.8f},               {{0.2f, 0.68f, 0.3f}, {0.09f, 0.38f, 0.15f}}, 0.98f},
    {Ellipse, {33.5f, -21.2f, 1.45f, 1.45f},             {{0.58f, 0.12f, 0.15f}, {0.42f, 0.07f, 0.1f}}, 0.98f},
};

constexpr FigurePart conductor[] = {
    {Ellipse, {-34.2f, -9.6f, 2.4f, 3.5f},               {{0.2f, 0.26f, 0.4f}, {0.11f, 0.15f, 0.24f}}},
    {Ellipse, {-34.2f, -15, 3.5f, 4.5f},                 blue_cloth},
    {Disc,    {-35.3f, -13.8f, 0.62f},                   flat({1, 0.86f, 0.34f})},
    {Disc,    {-35.3f, -16, 0.62f},                      flat({1, 0.86f, 0.34f})},
    {Ellipse, {-34.4f, -18.8f, 3.2f, 1.3f},              {{0.94f, 0.24f, 0.24f}, {0.68f, 0.12f, 0.14f}}},
    {Ellipse, {-34.5f, -21.4f, 2.9f, 2.8f},              {{0.99f, 0.84f, 0.72f}, {0.86f, 0.65f, 0.53f}}},
    {Disc,    {-35.4f, -20.7f, 0.82f},                   flat({0.96f, 0.48f, 0.46f}), 0.78f},
    {Disc,    {-35.8f, -21.8f, 0.65f},                   flat({0.1f, 0.12f, 0.16f})},
    // Cap.
    {Ellipse, {-34.3f, -24, 3, 1.65f, 0.08f},            blue_cloth},
    {Line,    {-32.1f, -23.1f, -36.6f, -23.1f, 1},       flat({0.98f, 0.84f, 0.32f}), 0.98f},
    {Line,    {-34.8f, -23.4f, -38.1f, -23, 1.15f},      flat({0.08f, 0.1f, 0.14f})},
    {Disc,    {-35.7f, -24.2f, 0.76f},                   flat({1, 0.88f, 0.34f})},
};

// Drawn after the conductor, so that he stands behind it.
constexpr FigurePart railing[] = {
    {Line,    {-43.2f, -6.2f, -43.2f, -14.4f, 1.35f},    flat(rail_iron), 0.98f},
    {Line,    {-35.5f, -6.2f, -35.5f, -14.4f, 1.2f},     flat(rail_iron), 0.96f},
    {Line,    {-44.2f, -14.4f, -29.5f, -14.4f, 1.45f},   flat({0.88f, 0.72f, 0.28f}), 0.98f},
};

constexpr FigurePart tender_body[] = {
    {Box,     {0, -3.7f, 30, 2.6f, 1},                   {{0.2f, 0.22f, 0.27f}, {0.1f, 0.11f, 0.14f}}},
    {Box,     {0, -16.2f, 29, 11.5f, 3},                 {{0.24f, 0.26f, 0.32f}, {0.12f, 0.14f, 0.18f}}},
    {Box,     {0, -9.2f, 29, 4.2f, 1.2f},                {{0.15f, 0.16f, 0.2f}, {0.09f, 0.1f, 0.13f}}, 0.96f},
    {Line,    {-27, -18.2f, 27, -18.2f, 2},              flat({0.92f, 0.74f, 0.28f}), 0.94f},
};

constexpr FigurePart cab[] = {
    {Box,     {6, -2.3f, 44, 3.6f, 1.5f},                {{0.22f, 0.24f, 0.3f}, {0.11f, 0.12f, 0.16f}}},
    {Box,     {-22, -20.8f, 17.5f, 19, 3.5f},            {{0.76f, 0.16f, 0.19f}, {0.5f, 0.09f, 0.12f}}},
    {Box,     {-22, -9.8f, 17.5f, 7.5f, 1.8f},           {{0.54f, 0.1f, 0.13f}, {0.38f, 0.07f, 0.1f}}, 0.96f},
    {Box,     {-22, -41.3f, 20.5f, 2.8f, 2},             {{0.24f, 0.26f, 0.32f}, {0.12f, 0.14f, 0.18f}}},
    {Box,     {-22, -43.3f, 19.5f, 1.8f, 1.6f},          roof_snow, 0.97f},
};

// Drawn after the lit cab window, against which these dark shapes stand out.
constexpr FigurePart driver[] = {
    {Ellipse, {-20.4f, -22, 3.1f, 2.8f},                 {{0.3f, 0.16f, 0.12f}, {0.18f, 0.08f, 0.08f}}, 0.9f},
    {Disc,    {-20.4f, -26.6f, 2.2f},                    flat({0.26f, 0.12f, 0.1f}), 0.92f},
    {Ellipse, {-20.4f, -29, 2.4f, 1.2f},                 {{0.24f, 0.14f, 0.14f}, {0.14f, 0.08f, 0.09f}}, 0.94f},
    {Line,    {-21.6f, -28.6f, -17.6f, -28.2f, 0.95f},   flat({0.18f, 0.1f, 0.1f}), 0.94f},
};

constexpr Rgb band{0.92f, 0.76f, 0.28f};
constexpr FigurePart boiler[] = {
    {Capsule, {-5.5f, -18.3f, 12.5f, 44, -18.3f, 12.5f}, {{0.34f, 0.38f, 0.45f}, {0.12f, 0.14f, 0.18f}}},
    {Line,    {-3.5f, -25.8f, 42, -25.8f, 2.2f},         flat({0.65f, 0.72f, 0.82f}), 0.55f},
    {Line,    {3.41f, -30.3f, 3.41f, -6.3f, 2.2f},       flat(band), 0.96f},
    {Line,    {18.26f, -30.3f, 18.26f, -6.3f, 2.2f},     flat(band), 0.96f},
    {Line,    {32.12f, -30.3f, 32.12f, -6.3f, 2.2f},     flat(band), 0.96f},
    {Line,    {41.03f, -30.3f, 41.03f, -6.3f, 2.2f},     flat(band), 0.96f},
};

// Apart from `boiler` because the fire's glow is painted between the two tables.
constexpr FigurePart boiler_front[] = {
    // Chimney, domes and whistle.
    {Capsule, {34, -27.8f, 4.2f, 34, -43.8f, 5.5f},      {{0.28f, 0.31f, 0.37f}, {0.1f, 0.11f, 0.14f}}},
    {Box,     {34, -45.3f, 7.2f, 2.4f, 1.5f},            {{0.98f, 0.82f, 0.34f}, {0.72f, 0.54f, 0.16f}}, 0.98f},
    {Ellipse, {14, -31.8f, 6.2f, 5.2f},                  brass},
    {Ellipse, {5, -31.8f, 3.2f, 3.6f},                   {{0.98f, 0.84f, 0.36f}, {0.68f, 0.5f, 0.14f}}},
    {Capsule, {-1, -30.3f, 1.4f, -1, -35.3f, 1.2f},      {{0.98f, 0.84f, 0.34f}, {0.68f, 0.48f, 0.14f}}},
    // Headlamp.
    {Box,     {46, -20.8f, 3.8f, 4.5f, 1.5f},            {{0.96f, 0.8f, 0.32f}, {0.68f, 0.5f, 0.16f}}},
    {SoftDisc, {48, -20.8f, 3.8f},                       flat({1, 0.94f, 0.64f}), 0.98f},
    // Pilot.
    {Quad,    {47, -8.8f, 49.2f, -8.8f, 64, 7.2f, 47, 7.2f}, {{0.86f, 0.2f, 0.22f}, {0.48f, 0.08f, 0.1f}}},
    {Capsule, {47.736f, -5.392f, 0.72f, 50.712f, 6, 0.72f},  {{0.98f, 0.93f, 0.8f}, {0.8f, 0.72f, 0.56f}}, 0.92f},
    {Capsule, {48.072f, -1.984f, 0.72f, 54.024f, 6, 0.72f},  {{0.98f, 0.93f, 0.8f}, {0.8f, 0.72f, 0.56f}}, 0.92f},
    {Capsule, {48.408f, 1.424f, 0.72f, 57.336f, 6, 0.72f},   {{0.98f, 0.93f, 0.8f}, {0.8f, 0.72f, 0.56f}}, 0.92f},
    {Line,    {46.5f, 7.2f, 64.2f, 7.2f, 1.3f},              flat({0.24f, 0.26f, 0.32f}), 0.96f},
};

constexpr FigurePart frame_rails[] = {
    {Line,    {8.2f, -3.3f, 24, -3.3f, 1.1f},            flat({0.62f, 0.68f, 0.76f}), 0.95f},
    {Line,    {8.2f, 0.5f, 24, 0.5f, 1.1f},              flat({0.62f, 0.68f, 0.76f}), 0.95f},
};

constexpr FigurePart cylinder[] = {
    {Box,     {28.5f, -1.4f, 5.2f, 4.2f, 1.8f},          {{0.34f, 0.38f, 0.46f}, {0.16f, 0.18f, 0.23f}}},
    {Box,     {24, -1.4f, 1, 3.6f, 0.5f},                {{0.92f, 0.76f, 0.28f}, {0.62f, 0.46f, 0.14f}}, 0.98f},
};
// clang-format on

constexpr float small_wheel = 6.8f;
// Axle heights depend on the radii: -12.6 + 11.2 and -8.2 + 6.8 both put the lowest point of a
// wheel at y -1.4. A new radius needs new heights in the draw_wheel calls, and for this wheel in
// draw_rods and the engine's pivot too.
constexpr float driving_wheel = 11.2f;

// A car rocks about its pivot and bobs as the wheels turn.
struct Car {
    PartFrame frame;
    float angle;  // down in front is positive
    float bob;

    // The lift goes along the car's own tilted upright axis, not straight up. The tilt is
    // multiplied by `facing` so that a positive one lowers the front end whichever way the train
    // goes.
    Car(const PartFrame& track, Vec2 pivot, float tilt, float lift)
        : frame(track.target, track.at(pivot + Vec2{std::sin(tilt), -std::cos(tilt)} * lift), track.scale, track.facing,
                track.facing * tilt),
          angle(tilt),
          bob(lift) {}
};

// The express being drawn: px from its reference point on the ground line, x where it goes.
struct Express {
    // Only a reference, so the Train has to outlive the Express.
    const Train& train;
    // Members are initialised in the order of declaration, and each step needs earlier ones:
    // `turn` reads `track`, `clock` reads `turn`, and the cars read both `track` and `turn`. Keep
    // this order when adding members.
    PartFrame track;
    float turn;   // of the driving wheels, rolling forward
    float clock;  // s, for lamps and passengers
    Car caboose;
    Car tender;
    Car engine;

    // A `dir` of 0 counts as facing right. Without elapsed time the clock follows the wheels, so a
    // turn of 10 gives 0.8 s. Each car rocks once per turn of the driving wheels and bobs four
    // times, as std::fabs folds the doubled sine; the phases make the tender lag behind the engine
    // and the caboose behind the tender.
    Express(const PixelBuffer& target, const Train& one, float ground_y, float scale)
        : train(one),
          track(target, Vec2{one.x, feet_at(one.y, ground_y)} * scale, scale, one.dir < 0 ? -1.0f : 1.0f),
          turn(one.wheel_angle * track.facing),
          clock(one.elapsed > 0 ? one.elapsed : 0.08f * std::fabs(turn)),
          caboose(track, {-198, -8.2f}, 0.044f * std::sin(turn - 1.55f), 1.5f * std::fabs(std::sin(2 * turn - 1.75f))),
          tender(track, {-114, -8.2f}, 0.036f * std::sin(turn - 0.75f), 1.25f * std::fabs(std::sin(2 * turn - 0.85f))),
          engine(track, {-12, -12.6f}, 0.019f * std::sin(turn), 0.95f * std::fabs(std::sin(2 * turn))) {}

    // A flame that burns between `least` and 1.
    float flicker(float least, float sine, float cosine) const {
        // The weights 0.6 and 0.4 add up to 1, so the sum stays within -1..1. With `least` 0.52
        // the result is 0.76 plus or minus 0.24, from 0.52 to 1.
        return (1 + least) / 2 + (1 - least) / 2 * (0.6f * std::sin(sine) + 0.4f * std::cos(cosine));
    }
};

void draw_wheel(const Express& express, Vec2 centre, float radius) {
    // Built from the track's frame without a tilt, so a wheel neither rocks nor bobs with the car
    // above it.
    const PartFrame wheel(express.track.target, express.track.at(centre), express.track.scale, express.track.facing);
    // Equal distance at the rim: a small wheel turns 11.2 / 6.8, about 1.65 times, as fast as a
    // driving wheel.
    const float angle = express.turn * driving_wheel / radius;
    wheel.disc({0, 0}, radius, {0.14f, 0.16f, 0.2f}, 0.99f);
    wheel.disc({0, 0}, radius - 1.3f, {0.72f, 0.18f, 0.2f}, 0.98f);
    wheel.disc({0, 0}, radius - 2.8f, {0.1f, 0.11f, 0.14f}, 0.98f);
    for (int i = 0; i < 8; ++i) {
        const Vec2 rim = turned({radius - 2.6f, 0}, angle + static_cast<float>(i) * pi / 4);
        wheel.line({0, 0}, rim, 1.35f, {0.86f, 0.7f, 0.28f}, 0.92f);
    }
    // A weight opposite the crank pin. On a driving wheel its centre is 5.6 from the hub, as far
    // as the pin in draw_rods on the other side. The extra three quarters of a turn set its longer
    // axis across the spoke.
    wheel.ellipse(turned({-0.5f * radius, 0}, angle), 0.25f * radius, 0.19f * radius,
                  {{0.68f, 0.2f, 0.22f}, {0.36f, 0.08f, 0.1f}}, 0.96f, angle + 1.5f * pi);
    // The lower limits matter on small wheels, where 0.28 * 6.8 would give only 1.9.
    wheel.disc({0, 0}, std::max(0.28f * radius, 2.3f), {0.92f, 0.76f, 0.3f}, 0.99f);
    // Multiplying by `facing` cancels the frame's mirroring, so the glint stays at the upper left
    // on the screen in both directions.
    wheel.disc({-0.5f * wheel.facing, -0.5f}, std::max(0.12f * radius, 1.0f), {1, 0.96f, 0.78f}, 0.95f);
}

// Sags more when the two cars rock against each other.
void draw_coupling(const Express& express, const Car& rear, Vec2 rear_hook, const Car& front, Vec2 front_hook) {
    constexpr ShadeColors link{{0.34f, 0.37f, 0.44f}, {0.14f, 0.16f, 0.2f}};
    const PartFrame& track = express.track;
    // Each hook is placed by its own rocking car and then brought into track units, so the chain
    // stays attached at both ends however the cars move.
    const Vec2 from = track.place_of(rear.frame.at(rear_hook));
    const Vec2 to = track.place_of(front.frame.at(front_hook));
    const float sag = 14 * std::fabs(rear.angle - front.angle);
    // An angle difference of 0.05 gives a sag of 0.7 and puts the middle 1.2 + 0.98 = 2.18 below
    // the straight line. Even without a difference it hangs by 1.2.
    const Vec2 middle = mix(from, to, 0.5f) + Vec2{0, 1.2f + 1.4f * sag};
    track.capsule(from, 1.5f, middle, 1.4f, link);
    track.capsule(middle, 1.4f, to, 1.5f, link);
    track.disc(middle, 2, {0.68f, 0.56f, 0.26f}, 0.98f);
    for (const Vec2 end : {from, to}) track.disc(end, 1.8f, {0.24f, 0.27f, 0.33f}, 0.98f);
}

// Caboose.

void draw_passenger(const PartFrame& car, Vec2 head, Vec2 size, float hair_height, float hair, float sway) {
    car.ellipse(head + Vec2{0.175f * sway, 0}, size.x, size.y, passenger, 0.9f);
    // The hair moves further than the head, 0.315 against 0.175, so the figure seems to lean
    // instead of slide.
    car.disc({head.x + 0.315f * sway, hair_height}, hair, passenger_hair, 0.92f);
}

// `place` counts from the rear: -1, 0, 1.
void draw_side_window(const Express& express, int place) {
    const PartFrame& car = express.caboose.frame;
    const auto j = static_cast<float>(place);
    const float clock = express.clock;
    // Adding multiples of `j` to the phases keeps the three windows from flickering together; the
    // sway below does the same for the passengers.
    const float light = express.flicker(0.52f, 5.7f * clock + 2.3f * j, 12.1f * clock + 4.1f * j);
    const float sway = std::sin(2.4f * clock + 1.1f * j);
    const Vec2 middle{4.5f + 18.5f * j, -23.4f};
    car.soft_disc(middle, 12.8f, {1, 0.78f, 0.28f}, 0.26f * light);
    car.box(middle, 7, 8.5f, 2.4f, {{0.72f, 0.52f, 0.18f}, {0.46f, 0.3f, 0.1f}});
    car.box(middle, 5.5f, 7, 1.8f,
            {{1, 0.92f + 0.06f * light, 0.54f + 0.18f * light}, {0.95f, 0.64f + 0.14f * light, 0.18f + 0.12f * light}},
            0.98f);
    if (place == 0) {  // two children
        draw_passenger(car, {middle.x - 1.9f, -18.6f}, {2.15f, 2.4f}, -22.6f, 1.65f, sway);
        draw_passenger(car, {middle.x + 2, -18.15f}, {1.95f, 2.4f}, -21.7f, 1.5f, sway);
    } else {
        // Shifts the lone passenger by half a unit towards the middle window: to the right at the
        // rear, to the left in front.
        draw_passenger(car, {middle.x - 0.5f * j, -18.7f}, {2.6f, 2.5f}, -23, 1.9f, sway);
    }
    // Uses the same shift and sway factor as the hair above, so this knot stays on the head.
    if (place == 1) car.disc({middle.x - 0.5f + 0.315f * sway, -25.2f}, 0.85f, passenger_hair, 0.88f);
    car.line({middle.x - 5.2f, -27.6f}, {middle.x + 5.2f, -27.6f}, 0.95f, {0.56f, 0.34f, 0.12f}, 0.82f);
}

void draw_bow(const PartFrame& car) {
    const PartFrame knot = car.upright({33.5f, -24.4f});
    for (const float side : {-1.0f, 1.0f}) {
        knot.triangle({0, 0}, {2.2f * side, -1.3f}, {1.8f * side, 1}, {0.94f, 0.18f, 0.2f}, 0.98f);
    }
    knot.disc({0, 0}, 0.9f, {0.99f, 0.28f, 0.28f}, 0.99f);
}

void draw_waving_conductor(const Express& express) {
    const PartFrame& car = express.caboose.frame;
    // One sine drives the whole arm. The hand swings by 2.3 and the elbow by only 0.8, while the
    // shoulder is fixed, so the forearm does most of the waving.
    const float wave = std::sin(7.2f * express.clock);
    const Vec2 elbow{-(38.3f + 0.8f * wave), -21.8f - 0.7f * wave};
    const Vec2 hand{-(39.2f + 2.3f * wave), -26.2f - 1.5f * wave};
    draw_parts(car, conductor);
    car.capsule({-36, -17.6f}, 1.25f, elbow, 1.05f, blue_cloth);
    car.capsule(elbow, 1.05f, hand, 0.95f, blue_cloth);
    car.ellipse(hand, 1.48f, 1.55f, {{0.99f, 0.34f, 0.26f}, {0.72f, 0.14f, 0.12f}});
    car.disc(car.beside(hand, {1.1f + 0.2f * wave, 0.4f}), 0.68f, {0.96f, 0.28f, 0.22f}, 0.99f);
    car.line({-(41.1f + 1.9f * wave), -28}, {-(41.7f + 1.9f * wave), -25.8f}, 0.8f, {1, 0.94f, 0.58f}, 0.75f);
}

void draw_caboose(const Express& express) {
    const PartFrame& car = express.caboose.frame;
    const float light = express.flicker(0.72f, 6.3f * express.clock + 0.8f, 13.7f * express.clock);
    draw_parts(car, caboose_body);
    car.soft_disc({4.5f, -46.2f}, 7.5f, {1, 0.82f, 0.3f}, 0.28f * light);
    // Only the lower green value follows the flame: at the least light of 0.72 it is about 0.66,
    // at full light 0.88.
    car.box({4.5f, -46.2f}, 6, 2.7f, 1.2f, {{1, 0.93f, 0.6f}, {0.96f, 0.1f + 0.78f * light, 0.32f}}, 0.97f);
    // Windows go on the finished body; the wreath, the conductor and the railing follow, each over
    // what came before.
    for (const int place : {-1, 0, 1}) draw_side_window(express, place);
    draw_parts(car, wreath);
    draw_bow(car);
    draw_waving_conductor(express);
    draw_parts(car, railing);
    car.soft_disc({-43.8f, -13.6f}, 3.8f, {1, 0.32f, 0.18f}, 0.32f * light);
    car.disc({-43.8f, -13.6f}, 1.75f, {1, 0.42f, 0.22f}, 0.98f);
    // These x values are in the track's frame, 23 to either side of the caboose's pivot at -198.
    // Moving the pivot means moving them as well.
    for (const float x : {-221.0f, -175.0f}) draw_wheel(express, {x, -8.2f}, small_wheel);
}

void draw_tender(const Express& express) {
    const PartFrame& car = express.tender.frame;
    draw_parts(car, tender_body);
    for (int i = -3; i <= 3; ++i) {
        const auto k = static_cast<float>(i);
        // Seven lumps form a heap: each step from the middle drops the centre by 2.1, from -34.5
        // to -28.2 at the ends, and tilts the lump by a further 0.2 outwards.
        car.ellipse({6.8f * k, -34.5f + 2.1f * std::fabs(k)}, 5.5f, 4.2f,
                    {{0.24f, 0.26f, 0.32f}, {0.06f, 0.07f, 0.09f}}, 0.98f, 0.2f * k);
    }
    for (const float x : {-130.0f, -98.0f}) draw_wheel(express, {x, -8.2f}, small_wheel);
}

// Locomotive.

void draw_rods(const Express& express) {
    constexpr float crank = 5.6f;
    constexpr float rod = 12;
    const PartFrame& track = express.track;
    const PartFrame& car = express.engine.frame;
    // Both driving wheels share this offset, so the rod between their pins stays level and 24 long
    // at every angle.
    const Vec2 pin = turned({crank, 0}, express.turn);
    const Vec2 rear_pin = Vec2{-31, -12.6f} + pin;
    const Vec2 front_pin = Vec2{-7, -12.6f} + pin;
    // How far the front pin lies below the slide. The pin is in the track's frame and the slide in
    // the engine's, which rises with the bob, so the bob is added.
    const float rise = pin.y + 1.4f + express.engine.bob;
    // Pythagoras with the rod as the long side. The 5 is the front axle at -7 measured from the
    // engine's pivot at -12. At turn 0 the rise is 1.4, the root about 11.92 and x about 22.52;
    // half a turn later the pin is 11.2 further back. The limit of 16 keeps the root real and the
    // slide at least 4 ahead of the pin. The engine's slight tilt, at most 0.019, is left out.
    const Vec2 slide{5 + pin.x + std::sqrt(std::max(rod * rod - rise * rise, 16.0f)), -1.4f};
    // The connecting rod runs from a wheel to a part of the rocking body, so both ends are needed
    // in the track's frame.
    const Vec2 crosshead = track.place_of(car.at(slide));

    car.capsule(slide, 1.1f, {28.5f, -1.4f}, 1.1f, {{0.9f, 0.94f, 0.99f}, {0.56f, 0.62f, 0.7f}});
    // Painted after the piston rod, whose front end it covers.
    draw_parts(car, cylinder);
    car.box(slide, 2.3f, 2.3f, 0.8f, {{0.94f, 0.78f, 0.3f}, {0.58f, 0.44f, 0.16f}});
    // A wider dark capsule under a narrower light one gives each rod its outline, so the dark one
    // has to come first.
    track.capsule(rear_pin, 1.95f, front_pin, 1.95f, black_rod, 0.94f);
    track.capsule(rear_pin, 1.45f, front_pin, 1.45f, {{0.92f, 0.96f, 1}, {0.54f, 0.6f, 0.68f}});
    track.capsule(front_pin, 1.65f, crosshead, 1.4f, black_rod, 0.9f);
    track.capsule(front_pin, 1.25f, crosshead, 1.05f, {{0.88f, 0.92f, 0.98f}, {0.5f, 0.56f, 0.64f}}, 0.98f);
    for (const Vec2 end : {rear_pin, front_pin}) track.disc(end, 2.5f, {0.94f, 0.76f, 0.28f}, 0.99f);
    track.disc(crosshead, 1.3f, {0.98f, 0.88f, 0.52f}, 0.98f);
}

void draw_cab_window(const PartFrame& car, float light) {
    constexpr Vec2 middle{-22, -26.3f};
    car.soft_disc(middle, 11.5f, {1, 0.78f, 0.28f}, 0.22f * light);
    car.box(middle, 9.2f, 8.6f, 2.5f, {{0.94f, 0.78f, 0.32f}, {0.76f, 0.6f, 0.22f}}, 0.98f);
    car.box(middle, 7.6f, 7, 2,
            {{1, 0.88f + 0.09f * light, 0.42f + 0.18f * light}, {0.98f, 0.72f + 0.1f * light, 0.26f + 0.1f * light}},
            0.96f);
}

void draw_engine(const Express& express) {
    const PartFrame& car = express.engine.frame;
    const float clock = express.clock;
    // The weights add up to 1, so the light stays within 0.7..1.
    const float light = 0.85f + 0.15f * (0.55f * std::sin(6.9f * clock + 1.4f) + 0.45f * std::cos(14.1f * clock));
    const float fire = 0.84f + 0.16f * std::sin(9.5f * clock);
    draw_parts(car, cab);
    draw_cab_window(car, light);
    draw_parts(car, driver);
    draw_parts(car, boiler);
    // Hurrying strengthens only this wide glow, from 0.3 to 0.48; the small core below stays as it
    // is.
    car.soft_disc({-5, -6.3f}, 11.5f, {1, 0.42f, 0.08f}, (express.train.hurry_time > 0 ? 0.48f : 0.3f) * fire);
    car.soft_disc({-5, -6.3f}, 5.5f, {1, 0.64f, 0.16f}, 0.92f * fire);
    draw_parts(car, boiler_front);
    // The same axle positions as in draw_rods, which has to change with them.
    for (const float x : {-31.0f, -7.0f}) draw_wheel(express, {x, -12.6f}, driving_wheel);
    draw_wheel(express, {27, -8.2f}, small_wheel);
    draw_parts(car, frame_rails);
    // Last, so that the rods pass in front of the wheels and the frame rails.
    draw_rods(express);
}

// Round the train.

void draw_puffs(const PartFrame& screen, const Train& train) {
    for (const TrainPuff& puff : train.puffs) {
        // `life` has to be above 0 here. The clamp keeps a puff past its life at age 1, where its
        // alpha is 0.
        const float age = clamp_to(puff.age / puff.life, 0, 1);
        // Squaring the age keeps a puff dense at first and thins it quickly at the end: at half
        // its life it still has 75% of its alpha.
        const float alpha = (puff.steam ? 0.82f : 0.62f) * (1 - age * age);
        const float grey = puff.steam ? 0.99f : 0.95f - 0.16f * age;
        const Vec2 place{puff.x, puff.y};
        // Three discs give the puff some body: a wide bluish haze, a bright one shifted to the
        // upper left and a smaller one to the lower right.
        screen.soft_disc(place, 1.12f * puff.size, {0.86f * grey, 0.91f * grey, grey}, 0.42f * alpha);
        screen.soft_disc(place + Vec2{-1.4f, -1.6f}, 0.78f * puff.size, {grey, grey + 0.01f, 1}, 0.92f * alpha);
        screen.soft_disc(place + Vec2{1.8f, 0.6f}, 0.58f * puff.size, {0.94f * grey, 0.97f * grey, 1}, 0.68f * alpha);
    }
}

void draw_headlight(const Express& express) {
    const PartFrame& track = express.track;
    // Follows the headlamp: the engine's pivot at {-12, -12.6} plus the lamp at {48, -20.8} is
    // {36, -33.4}, raised by the same bob as in Express. Change these together.
    const float height = 33.4f + 0.95f * std::fabs(std::sin(2 * express.turn));
    draw_beam(track.upright({36, -height}),
              {165, 4, 25, 30, {1, 0.9f, 0.5f}, express.train.hurry_time > 0 ? 0.3f : 0.22f, 1.35f, 1});
}

// Two marks rise from the whistle, one after the other.
void draw_whistling(const Express& express) {
    // As `steam_time` falls from 1 to 0.15, `first` grows from 0 to 1. At 0.575 the marks stand at
    // 0.5 and 0.25, with sizes 20 and 14, and the larger one is fainter. Above 1 both are skipped.
    const float left = express.train.steam_time - 0.15f;
    if (left <= 0) return;
    const float first = 1 - clamp_to(left / 0.85f, 0, 1);
    const PartFrame whistle = express.track.upright({-13, -55.4f});
    for (const float way : {first, first - 0.25f}) {
        if (way <= 0.02f) continue;
        const float size = 24 * way + 8;
        for (const float side : {-1.0f, 1.0f}) {
            // Two strokes meeting at the top make one pointed mark, which widens and rises with
            // `size`.
            whistle.line({0.7f * size * side, -0.3f * size}, {0, -size}, 1.8f, {1, 0.88f, 0.35f}, 0.65f * (1 - way));
        }
    }
}

void draw_track(const PartFrame& track) {
    constexpr float rear = -246;
    constexpr float front = 48;
    // Sleepers are counted from the train's reference point, so this piece of track travels with
    // the train. They start at -242 and end at 34, clear of both ends of the rail.
    for (float x = rear + 4; x < front - 4; x += 12) {
        track.box({x, -0.55f}, 2.2f, 0.65f, 0.35f, {{0.42f, 0.28f, 0.18f}, {0.24f, 0.14f, 0.09f}}, 0.9f);
    }
    track.line({rear, -0.95f}, {front, -0.95f}, 0.95f, {0.58f, 0.64f, 0.72f}, 0.94f);
}

}  // namespace

void draw_train(const PixelBuffer& target, const Train& train, float ground_y, float scale) {
    // Puffs are placed in world px and drawn before the check below, so smoke remains visible when
    // the train is no longer active.
    draw_puffs({target, {0, 0}, scale, 1}, train);
    if (!train.active) return;
    const Express express(target, train, ground_y, scale);
    draw_headlight(express);
    draw_whistling(express);
    express.track.ellipse({-95, 2.5f}, 148, 3.6f, flat({0.05f, 0.07f, 0.12f}), 0.34f);
    draw_track(express.track);
    draw_caboose(express);
    // Each coupling is drawn after the car behind it and before the car in front, which therefore
    // covers the front hook.
    draw_coupling(express, express.caboose, {41.5f, -5.2f}, express.tender, {-29, -5.2f});
    draw_tender(express);
    // The engine's hook has another y because its pivot is lower: -12.6 - 0.8 and -8.2 - 5.2 both
    // give -13.4, so the coupling is level at rest apart from its sag.
    draw_coupling(express, express.tender, {29, -5.2f}, express.engine, {-36, -0.8f});
    draw_engine(express);
}
