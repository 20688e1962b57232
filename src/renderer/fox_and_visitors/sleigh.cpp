/*
 * Paints a flying sleigh with Santa, his load and two reindeer, back to front, so that later
 * shapes cover earlier ones. draw_santa_sleigh first reduces the visit to a Flight, whose phase
 * drives the swinging and twinkling, and then sets up an upright frame for shadows, trail and
 * deer, a tilting one for the sleigh and a leaning one for Santa. The deer have to be painted
 * before the reins, because painting them yields the points where the reins are tied. Fixed shapes
 * sit in tables, moving ones in functions, and no function here keeps state between calls.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/face_parts.h"
#include "renderer/companions/colours.h"
#include "renderer/fox_and_visitors/figures.h"
#include "renderer/fox_and_visitors/part_frame.h"
#include "renderer/fox_and_visitors/reindeer.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

using enum PartShape;

constexpr ShadeColors red{{0.92f, 0.16f, 0.19f}, {0.58f, 0.07f, 0.09f}};
constexpr ShadeColors gold{{0.98f, 0.84f, 0.34f}, {0.72f, 0.52f, 0.14f}};
constexpr ShadeColors trim{{0.98f, 0.84f, 0.32f}, {0.68f, 0.46f, 0.12f}};
constexpr ShadeColors white{{1, 1, 1}, {0.86f, 0.9f, 0.96f}};
constexpr ShadeColors beard{{1, 1, 1}, {0.88f, 0.92f, 0.97f}};
constexpr ShadeColors sleeve{{0.94f, 0.18f, 0.2f}, {0.64f, 0.08f, 0.1f}};
// Darker than `sleeve`, so that the rein arm, which is painted before the coat, reads as the one
// on the far side.
constexpr ShadeColors far_sleeve{{0.74f, 0.13f, 0.15f}, {0.48f, 0.06f, 0.08f}};
constexpr ShadeColors mitten{{0.24f, 0.21f, 0.24f}, {0.1f, 0.09f, 0.12f}};
constexpr ShadeColors cheek = flat({0.96f, 0.46f, 0.48f});
constexpr Rgb sparks{1, 0.86f, 0.34f};

// The flight as it is seen. A sleigh that hasn't been stepped yet rocks all the same.
struct Flight {
    // The clock for the trail, hat, eyes, waving arm, reins and deer. It comes straight from
    // `gallop`, with no fallback.
    float phase;
    float bob;
    float pitch;
    // Turns Santa against the sleigh and also pushes his hat backwards.
    float lean;
    float bounce;  // of the load
    // Taken from `sway` as it is. A share of 0.45 goes into the sleigh's tilt, and its size alone
    // lifts the far side.
    float bank;
};

Flight flight_of(const SantaVisit& visit) {
    // Chooses between the stepped value and a rocking made from the phase. Once bob_time is above
    // zero the value counts even if it is 0, so a stepped sleigh that happens to be level isn't
    // overridden. Before that, each value is judged by itself against its own threshold.
    const auto moved = [&](float value, float still, float otherwise) {
        return visit.bob_time > 0 || std::fabs(value) > still ? value : otherwise;
    };
    const float phase = visit.gallop;
    // The shifts of 0.8 and 0.5 keep Santa and the load out of step with the sleigh. At phase 0,
    // with nothing stepped, bob is 0, pitch 0.05, lean about 0.056 and bounce about -1.25. The
    // values are matched to the fields of Flight by order alone, so a field moved there has to be
    // moved here.
    return {phase,
            moved(visit.bob_y, 0.01f, 5 * std::sin(0.5f * phase)),
            moved(visit.tilt, 0.001f, 0.05f * std::cos(phase)),
            moved(visit.lean, 0.001f, 0.08f * std::cos(phase - 0.8f)),
            moved(visit.swing, 0.001f, 2.6f * std::sin(phase - 0.5f)),
            visit.sway};
}

// `air`: upright, from the sleigh's middle.
void draw_shadows(const PartFrame& air, const SantaVisit& visit, const SleighGround& ground, float bob) {
    constexpr ShadeColors dark = flat({0.03f, 0.04f, 0.08f});
    for (size_t i = 0; i < ground.size(); ++i) {
        // The gap under the runners, whose bars lie 28 below the sleigh's middle.
        const float height = ground[i] - (visit.y + bob + 28);
        // Written as a negation so that a NaN height is skipped too. From -15 to 0 the shadow is
        // still painted, as if the sleigh stood on the ground.
        if (!(height > -15 && height < 140)) continue;
        const float h = std::max(height, 0.0f);
        // At a height of 70 the shadow has 0.71 of its width and half its strength. The width
        // stops shrinking at 108, while the strength reaches 0 at 140, just where the range above
        // ends, so the shadow fades out instead of popping.
        const float width = clamp_to(1 - h / 240, 0.55f, 1);
        const float alpha = clamp_to(1 - h / 140, 0, 1);
        // `air` has its origin at visit.y + bob, so both are taken off again. Without the bob
        // here, the shadow would bounce with the sleigh instead of lying on the ground.
        const Vec2 place{sleigh_and_reindeer[i], ground[i] + 1.5f - (visit.y + bob)};
        if (i == 0) {
            air.ellipse(place, 38 * width, 4.8f * width, dark, 0.42f * alpha);
        } else {
            air.ellipse(place, 16.5f * width, 3 * width, dark, 0.28f * alpha);
        }
    }
}

void draw_sparkling_trail(const PartFrame& air, float phase) {
    for (int i = 0; i < 22; ++i) {
        // With 22 discs, u runs from 0 to exactly 1, and the last disc has no strength left. On
        // the way the trail reaches from 36 to 144 behind the middle, while the discs shrink from
        // 5.2 to 2.4.
        const float u = static_cast<float>(i) / 21;
        const float wave = (2 + 2.8f * u) * std::sin(0.45f * phase - 3.4f * u);
        air.soft_disc({-(36 + 108 * u), 22 + 6 * u + 16 * u * u + wave}, 5.2f - 2.8f * u, sparks,
                      0.26f * std::pow(1 - u, 1.45f));
    }
    for (int i = 0; i < 16; ++i) {
        const auto n = static_cast<float>(i);
        const float u = (n + 0.5f) / 16;
        // The sparks take the lanes -1, 0 and 1 in turn, and sines of their number scatter them
        // further. No random numbers are used, so a given phase gives the same sparks again and
        // they drift smoothly from frame to frame.
        const float lane = static_cast<float>(i % 3 - 1);
        const float pulse = 0.4f + 0.6f * std::fabs(std::sin(1.43f * n + 1.15f * phase));
        const float fade = 1 - 0.8f * u;
        const Vec2 place{
            -(40 + 150 * u + 3.5f * std::sin(2.17f * n)),
            22 + 13 * u + 16 * u * u + 4.2f * std::sin(1.9f * n + 0.55f * phase) + (2.6f + 2.8f * u) * lane};
        air.soft_disc(place, 2.3f - 0.9f * u, sparks, 0.24f * fade * pulse);
        air.sparkle(place, (0.78f + 0.32f * pulse) * (3.6f - 1.4f * u), 0.9f * fade * pulse, 0.42f * n + 0.18f * phase);
    }
}

// A bar that curls up and back over itself in front. `raised` lifts the runner on the far side.
void draw_runner(const PartFrame& sleigh, float raised, float radius, ShadeColors colours, float alpha) {
    // Points of the sleigh's frame, with y pointing down. The first one has to stay at height 28,
    // because the straight bar from (-36, 28) is joined to it.
    constexpr std::array<Vec2, 17> curl{{{18, 28},
                                         {35.8f, 28},
                                         {40.33981f, 26.430893f},
                                         {43.668633f, 23.327354f},
                                         {45.35061f, 19.370796f},
                                         {45.279915f, 15.323796f},
                                         {43.669487f, 11.88593f},
                                         {40.98222f, 9.573015f},
                                         {37.821587f, 8.64061f},
                                         {34.805298f, 9.062952f},
                                         {32.447285f, 10.567252f},
                                         {31.070179f, 12.71269f},
                                         {30.76321f, 14.995378f},
                                         {31.390566f, 16.956575f},
                                         {32.644997f, 18.272114f},
                                         {34.132607f, 18.805977f},
                                         {35.46912f, 18.619183f}}};
    const Vec2 lift{0, -raised};
    sleigh.capsule(Vec2{-36, 28} + lift, radius, curl[0] + lift, radius, colours, alpha);
    float from_radius = radius;
    for (size_t i = 1; i < curl.size(); ++i) {
        // Thins the bar from its full radius on the first piece to 0.72 of it at the tip: a radius
        // of 1.85 ends at about 1.33. The 15 is the number of curl points less two, so it has to
        // change with them. Each piece starts with the radius the last one ended on, which avoids
        // steps at the joints.
        const float to_radius = radius * (1 - 0.28f * static_cast<float>(i - 1) / 15);
        sleigh.capsule(curl[i - 1] + lift, from_radius, curl[i] + lift, to_radius, colours, alpha);
        from_radius = to_radius;
    }
    sleigh.ellipse(curl.back() + lift, 1.18f * from_radius, 1.18f * from_radius, colours, alpha);
}

// From one ring to the next; `sag` hangs in the middle. All px.
void draw_rein(const PixelBuffer& target, Vec2 from, Vec2 to, float sag, float scale) {
    constexpr int steps = 12;
    const auto at = [&](int i, float raised) {
        const float t = static_cast<float>(i) / steps;
        // 4t(1 - t) is 0 at both ends, 0.75 a quarter of the way along and 1 in the middle. The
        // ends therefore stay on their rings, and the middle hangs by exactly `sag`.
        return mix(from, to, t) + Vec2{0, sag * 4 * t * (1 - t) - raised};
    };
    for (int i = 0; i < steps; ++i)
        draw_line(target, at(i, 0), at(i + 1, 0), 1.5f * scale, {0.72f, 0.5f, 0.12f}, 0.94f);
    const float light = 0.18f * scale;
    // A second pass, since in a single loop each new dark piece would paint over the end of the
    // light one before it.
    for (int i = 0; i < steps; ++i) {
        draw_line(target, at(i, light), at(i + 1, light), 0.92f * scale, {1, 0.88f, 0.36f}, 0.96f);
    }
}

void draw_reins(const PartFrame& air, Vec2 hand, const ReindeerHarness& first, const ReindeerHarness& second,
                float phase) {
    // The hand and the harness points are already in px, so the reins go straight to the target.
    // That is why each sag and radius is multiplied by the scale here.
    const PixelBuffer& target = air.target;
    const float s = air.scale;
    draw_rein(target, hand, first.girth, (4.5f + 1.6f * std::sin(phase)) * s, s);
    draw_rein(target, first.girth, first.collar, 0.8f * s, s);
    draw_rein(target, first.collar, second.girth, (4 + 1.5f * std::sin(phase + 1.1f)) * s, s);
    draw_rein(target, second.girth, second.collar, 0.7f * s, s);
    for (const Vec2 ring : {first.girth, first.collar, second.girth, second.collar}) {
        fill_disc(target, ring, 1.45f * s, {0.99f, 0.86f, 0.34f}, 0.99f);
        // An offset in px isn't mirrored by a frame, so the facing is applied by hand to keep the
        // glint on the rear side of the ring.
        fill_disc(target, ring + Vec2{-0.3f * air.facing, -0.35f} * s, 0.45f * s, {1, 0.98f, 0.82f}, 0.88f);
    }
}

void draw_load(const PartFrame& sleigh, float bounce) {
    // The presents come before the sack, which hides their lower parts. They also move further
    // than it does: a bounce of 2.6 lifts the green one by 4.7 and the sack by 3, so they seem to
    // hop out of it.
    const PartFrame green = sleigh.turned_at({-23, -19 - 1.8f * bounce}, -0.18f);
    green.box({0, 0}, 4.4f, 4.4f, 1.2f, {{0.2f, 0.72f, 0.4f}, {0.1f, 0.44f, 0.22f}});
    green.line({0, -4}, {0, 4}, 1.25f, {1, 0.86f, 0.32f}, 0.96f);
    const PartFrame blue = sleigh.turned_at({-16.8f, -19.8f - 1.93f * bounce}, 0.16f);
    blue.box({0, 0}, 4, 4.8f, 1.2f, {{0.34f, 0.68f, 0.98f}, {0.16f, 0.42f, 0.74f}});
    blue.line({-3.6f, 0}, {3.6f, 0}, 1.25f, {1, 0.94f, 0.86f}, 0.96f);

    const float sack_y = -1.15f * bounce;
    // The sack grows taller as it gets narrower: a bounce of 2.6 gives 0.92 of the width and 1.10
    // of the height. The limits keep its shape when the swing is large.
    sleigh.ellipse({-19, -6 + sack_y}, 12 * clamp_to(1 - 0.032f * bounce, 0.84f, 1.18f),
                   13.5f * clamp_to(1 + 0.038f * bounce, 0.84f, 1.2f), {{0.86f, 0.64f, 0.38f}, {0.54f, 0.36f, 0.18f}},
                   0.99f, -0.12f);
    sleigh.capsule({-25.5f, -15 + sack_y}, 1.35f, {-12.5f, -15 + sack_y}, 1.35f,
                   {{0.98f, 0.82f, 0.3f}, {0.72f, 0.52f, 0.14f}});
}

// Santa.

constexpr Vec2 rein_hand{13.5f, -11};

// clang-format off
constexpr FigurePart santa_back[] = {
    // The arm that holds the reins.
    {Capsule, {4.5f, -15.5f, 2.7f, 9.5f, -12.5f, 2.2f},        far_sleeve},
    {Capsule, {9.5f, -12.5f, 2.2f, 13.5f, -11, 1.85f},         far_sleeve},
    {Ellipse, {12.2f, -11.4f, 1.45f, 2.05f, -0.3f},            white},
    {Ellipse, {rein_hand.x, rein_hand.y, 2.15f, 1.95f},        mitten},
    // Coat, its trim and the belt.
    {Ellipse, {0, -10.5f, 10.2f, 11},                          sleeve},
    {Capsule, {5, -15.5f, 1.35f, 5.6f, -10.5f, 1.35f},         white},
    {Capsule, {5.6f, -10.5f, 1.35f, 5.2f, -5.8f, 1.35f},       white},
    {Capsule, {5.2f, -5.8f, 1.35f, 4.6f, -1.6f, 1.35f},        white},
    {Capsule, {-9.5f, -6.8f, 1.65f, 9.6f, -6.8f, 1.65f},       {{0.18f, 0.18f, 0.22f}, {0.07f, 0.07f, 0.09f}}},
    {Box,     {5.2f, -6.8f, 2.3f, 2.3f, 0.6f},                 {{1, 0.88f, 0.36f}, {0.76f, 0.56f, 0.14f}}},
    {Box,     {5.2f, -6.8f, 1.05f, 1.15f, 0.25f},              flat({0.16f, 0.15f, 0.18f}), 0.98f},
    {Ellipse, {0.8f, -24.6f, 7, 6.2f},                         {{1, 0.85f, 0.73f}, {0.9f, 0.69f, 0.56f}}},
};

constexpr FigurePart santa_beard[] = {
    {Ellipse, {2, -17.2f, 6.4f, 4.6f},                         white},
    {Ellipse, {2.4f, -15, 4, 2.9f},                            beard},
    {Ellipse, {6, -22.5f, 1.4f, 1},                            cheek, 0.62f},
    {Ellipse, {-0.7f, -22.2f, 1.8f, 1.25f},                    cheek, 0.65f},
};

constexpr FigurePart santa_mouth[] = {
    {Capsule, {3.6f, -21.2f, 1.32f, 6.4f, -20.3f, 0.8f},       beard},
    {Capsule, {3.6f, -21.2f, 1.42f, 0.4f, -20, 0.9f},          beard},
    {Ellipse, {3.6f, -19.6f, 1, 0.6f},                         {{0.88f, 0.36f, 0.38f}, {0.72f, 0.24f, 0.28f}}, 0.85f},
    {Ellipse, {3.6f, -22.9f, 1.62f, 1.4f},                     {{0.99f, 0.68f, 0.6f}, {0.88f, 0.48f, 0.44f}}},
};
// clang-format on

void draw_hat(const PartFrame& santa, const Flight& flight) {
    // A larger lean moves the bend and, almost twice as fast, the tip towards the back. The tip
    // also nods by 1.8 on its own rhythm, and the pompom is placed on it last.
    const Vec2 bend{-4.5f * (1 + flight.lean), -36.2f};
    const Vec2 tip{-(9.8f + 8.5f * flight.lean), -33.2f + 1.8f * std::sin(0.9f * flight.phase)};
    santa.capsule({-0.4f, -31.2f}, 3.8f, bend, 2.8f, {{0.94f, 0.16f, 0.18f}, {0.66f, 0.08f, 0.1f}});
    santa.capsule(bend, 2.7f, tip, 1.35f, {{0.92f, 0.15f, 0.18f}, {0.64f, 0.08f, 0.1f}});
    santa.capsule({-6.5f, -29.2f}, 1.85f, {7, -29}, 1.85f, white);
    santa.ellipse(tip, 2.4f, 2.4f, white);
}

void draw_santa_eyes(const PartFrame& santa, float phase, bool shut) {
    EyeStyle style{.iris_colour = {0.18f, 0.18f, 0.24f},
                   .iris_size = 1.12f,
                   .eye_size = 1.24f,
                   .eye_colour = {0.12f, 0.1f, 0.14f},
                   .pupil_size = 0.72f,
                   .lid_colour = {1, 0.85f, 0.73f},
                   .line_colour = {0.14f, 0.1f, 0.12f}};
    // Holds `style` by reference, so the sizes changed between the two calls below make the second
    // eye larger. The `return` inside leaves only this lambda, so the brows are still painted when
    // the eyes are shut.
    const auto draw = [&](Vec2 place) {
        if (shut) {  // so small, thin lines alone read as laughing
            santa.line(place + Vec2{-1.4f, 0.5f}, place - Vec2{0, 0.5f}, 0.62f, style.line_colour, 0.72f);
            santa.line(place - Vec2{0, 0.5f}, place + Vec2{1.4f, 0.5f}, 0.62f, style.line_colour, 0.72f);
            return;
        }
        draw_eye(santa.target, santa.at(place), style, EyeType::Open, -1, {0.25f * santa.facing, -0.05f}, 1.35f * phase,
                 santa.facing, santa.facing, santa.scale);
    };
    draw({5.2f, -24.7f});
    style.iris_size = 1.28f;
    style.eye_size = 1.42f;
    style.pupil_size = 0.82f;
    draw({1, -24.5f});

    const float lift = shut ? -0.35f : 0.0f;
    santa.capsule({4.1f, -26.4f + lift}, 0.68f, {6.3f, -26.1f + lift}, 0.58f, {{1, 1, 1}, {0.88f, 0.91f, 0.96f}});
    santa.capsule({-0.4f, -26.3f + lift}, 0.74f, {2.1f, -26.6f + lift}, 0.64f, {{1, 1, 1}, {0.88f, 0.91f, 0.96f}});
}

void draw_waving_arm(const PartFrame& santa, float wave) {
    // The elbow moves a little with the wave while the shoulder stays put, so the whole arm takes
    // part.
    const Vec2 elbow{-(11.2f + 0.8f * wave), -(17.5f + 0.5f * wave)};
    const float angle = -0.42f - 0.36f * wave;
    // An angle of 0 points straight up and a negative one leans back. The wave takes it from -0.06
    // to -0.78; at its far end the elbow is at (-12, -18) and the hand at about (-18.8, -24.9).
    const Vec2 up{std::sin(angle), -std::cos(angle)};
    const Vec2 wrist = elbow + up * 7.6f;
    const Vec2 hand = elbow + up * 9.7f;
    santa.capsule({-4.8f, -15.2f}, 2.7f, elbow, 2.2f, sleeve);
    santa.capsule(elbow, 2.2f, wrist, 1.85f, sleeve);
    santa.ellipse(wrist, 2.3f, 1.5f, white, 0.99f, angle);
    santa.ellipse(hand, 2.1f, 2.35f, mitten, 0.99f, angle);
    // (cos, sin) is at right angles to `up`, so this small disc stays on the front edge of the
    // mitten however the arm is turned.
    santa.disc(hand + Vec2{std::cos(angle), std::sin(angle)} * 1.35f, 1.05f, {0.2f, 0.17f, 0.2f}, 0.99f);
}

void draw_santa(const PartFrame& santa, const Flight& flight) {
    // The arm and the eyes share this value, so he laughs when the arm leans furthest back. Above
    // 0.6 means about 30% of each cycle.
    const float wave = std::sin(1.35f * flight.phase);
    draw_parts(santa, santa_back);
    // The hat goes over the head, and the beard, eyes and mouth go over both. The mouth's parts
    // have to follow the beard, which would otherwise cover the lips.
    draw_hat(santa, flight);
    draw_parts(santa, santa_beard);
    draw_santa_eyes(santa, flight.phase, wave > 0.6f);
    draw_parts(santa, santa_mouth);
    santa.disc(santa.beside({3.6f, -22.9f}, {-0.35f, -0.35f}), 0.42f, {1, 0.96f, 0.94f}, 0.72f);
    draw_waving_arm(santa, wave);
}

// The near side of the sleigh.

// clang-format off
constexpr FigurePart sleigh_front[] = {
    {Box,     {-2, 7.5f, 27.5f, 8.2f, 4.8f},                   {{0.92f, 0.16f, 0.19f}, {0.56f, 0.06f, 0.09f}}},
    {Capsule, {-24.5f, 7, 5.2f, -34.5f, -11.5f, 3.8f},         red},
    {Capsule, {20, 7.5f, 5.2f, 32, -6.5f, 3.4f},               red},
};
// The two struts end at 27.5, inside the near runner at 28. That runner is painted afterwards and
// hides their feet.
constexpr FigurePart sleigh_ornaments[] = {
    {Ellipse, {2, 7.2f, 4.3f, 4.1f},                           {{1, 0.9f, 0.4f}, {0.76f, 0.54f, 0.14f}}},
    {Disc,    {2, 7.2f, 2.15f},                                flat({0.16f, 0.56f, 0.24f}), 0.95f},
    {Disc,    {2, 7.2f, 1},                                    flat({0.98f, 0.2f, 0.22f}), 0.98f},
    {Capsule, {-20, 14, 1.5f, -17, 27.5f, 1.5f},               gold},
    {Capsule, {15, 14, 1.5f, 18, 27.5f, 1.5f},                 gold},
};
constexpr std::array<Vec2, 8> trim_line{{
    {-35.5f, -13.5f}, {-31, -7.2f}, {-25.5f, -2.5f}, {-18, -0.7f}, {15, -0.6f},
    {22, -1.8f}, {27.8f, -4.5f}, {32.8f, -8.5f},
}};
// clang-format on

void draw_sleigh_front(const PartFrame& sleigh) {
    draw_parts(sleigh, sleigh_front);
    for (size_t i = 1; i < trim_line.size(); ++i) sleigh.capsule(trim_line[i - 1], 1.5f, trim_line[i], 1.5f, trim);
    const Vec2 raised{0, -0.72f};
    // A loop of its own for the same reason as in draw_rein: the next piece of trim would cover
    // the end of this light line.
    for (size_t i = 1; i < trim_line.size(); ++i) {
        sleigh.line(trim_line[i - 1] + raised, trim_line[i] + raised, 0.62f, {1, 0.96f, 0.74f}, 0.86f);
    }
    draw_parts(sleigh, sleigh_ornaments);
}

}  // namespace

void draw_santa_sleigh(const PixelBuffer& target, const SantaVisit& visit, const SleighGround& ground, float scale) {
    const Flight flight = flight_of(visit);
    const float facing = visit.dir;
    const PartFrame air(target, Vec2{visit.x, visit.y + flight.bob} * scale, scale, facing);

    // The sleigh turns about a point below its middle.
    const float angle = facing * (flight.pitch + 0.45f * flight.bank);
    // The frame's origin is moved so that the point 12 below the middle stays in place. At angle 0
    // the two terms cancel out and the origin is that of `air`; at 0.05 it shifts about 0.6
    // sideways and hardly at all in height.
    const Vec2 pivot{0, 12};
    const PartFrame sleigh(target, air.origin + (pivot + turned({0, -12}, angle)) * scale, scale, facing, angle);
    const PartFrame santa = sleigh.turned_at({4, -1.2f}, flight.lean);
    // Only the size of the bank counts, so the far side rises whichever way the sleigh sways. A
    // bank of 0.5 adds 1.9 to the far runner's lift of 2.
    const float banked = 3.8f * std::fabs(flight.bank);

    draw_shadows(air, visit, ground, flight.bob);
    draw_sparkling_trail(air, flight.phase);
    const ReindeerHarness first = draw_reindeer(target, air.at({80, -6}), flight.phase, facing, scale);
    // Runs 0.6 pi ahead of the first deer, so that the two don't gallop in step.
    const ReindeerHarness second = draw_reindeer(target, air.at({144, -11}), flight.phase + 0.6f * pi, facing, scale);
    draw_runner(sleigh, 2 + banked, 1.5f, {{0.82f, 0.64f, 0.2f}, {0.54f, 0.38f, 0.1f}}, 0.96f);
    sleigh.box({-2, 2.5f - 0.65f * banked}, 28, 7.5f, 4.5f, {{0.58f, 0.08f, 0.11f}, {0.36f, 0.04f, 0.07f}}, 0.98f);
    // Starts at the point where santa_back puts the mitten, taken through Santa's frame so that it
    // follows his lean. Santa is painted afterwards, and the mitten covers the end of the rein.
    draw_reins(air, santa.at(rein_hand), first, second, flight.phase);
    draw_load(sleigh, flight.bounce);
    draw_santa(santa, flight);
    // Has to follow the load and Santa, since it hides their lower parts and makes them sit inside
    // the sleigh.
    draw_sleigh_front(sleigh);
    draw_runner(sleigh, 0, 1.85f, {{1, 0.9f, 0.4f}, {0.74f, 0.54f, 0.14f}}, 0.99f);
}
