/*
 * Paints balls, snowmen, heaps, drifts and tracks from a few shared helpers for shaded balls,
 * grooves, lumps and sticks. Painters work from back to front: traces in the snow and shadows come
 * first, then the body, then lumps, faces and sparkles on it. Some helpers take px of the target
 * and others unit px through a frame, so check which one a radius is in before passing it on. A
 * snowman has no melting state of its own: it is derived from the prop's alpha, so fading one out
 * also makes it slump.
 */
#include "base/vectors.h"
#include "renderer/props/painters.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

// What scenes make of snow.

namespace {

constexpr Rgb white{1, 1, 1};
constexpr ShadeColors rim{{0.64f, 0.77f, 0.92f}, {0.48f, 0.63f, 0.82f}};
constexpr ShadeColors snow{{0.98f, 0.99f, 1}, {0.74f, 0.85f, 0.96f}};
constexpr ShadeColors wood{{0.56f, 0.36f, 0.19f}, {0.28f, 0.16f, 0.08f}};
constexpr ShadeColors coal{{0.22f, 0.24f, 0.3f}, {0.06f, 0.07f, 0.1f}};

// Sizes are px.
void draw_ball(const PixelBuffer& target, Vec2 centre, float rx, float ry, float alpha) {
    // The rim is half a px larger and goes under the snow, which leaves a thin outline that
    // doesn't grow with the scale.
    fill_shaded_ellipse(target, centre, rx + 0.5f, ry + 0.5f, 0, rim, 0.72f * alpha);
    fill_shaded_ellipse(target, centre, rx, ry, 0, snow, alpha);
    draw_glow(target, centre - Vec2{0.28f * rx, 0.3f * ry}, 0.52f * std::min(rx, ry), white, 0.42f * alpha, 0.32f);
}

void draw_track(const PixelBuffer& target, const stage::Track& track, float radius, float alpha, float scale) {
    // A track must be more than 2 wide in either direction; a NaN place fails the test as well.
    if (!(std::fabs(track.to.x - track.from.x) > 2)) return;
    // Negative for a track that runs left. Just the x of `to` counts, since the heights come from
    // `drops`, measured from the y of `from`.
    const float step = (track.to.x - track.from.x) / static_cast<float>(track.drops.size() - 1);
    const auto stroke = [&](float height, float width, Rgb colour) {  // opaque, or its joints would show
        const auto at = [&](size_t i) {
            return (track.from + Vec2{step * static_cast<float>(i), track.drops[i] - height}) * scale;
        };
        for (size_t i = 1; i < track.drops.size(); ++i) {
            draw_line(target, at(i - 1), at(i), width * scale, colour, alpha);
        }
    };
    // Heights count upwards, so this is negative. For a radius of 1.7 the middle lies 2.7 below
    // the edge and the groove spans 1 to 4.4. The darker stroke then fills its upper half, 1 to
    // 2.7, and the light line marks its lower rim at 4.4.
    const float deep = -radius - 1;  // below the edge of the snow
    stroke(deep, 2 * radius, {0.76f, 0.85f, 0.95f});
    stroke(deep + 0.5f * radius, radius, {0.66f, 0.78f, 0.92f});
    stroke(deep - radius, 0.75f, {0.97f, 0.98f, 1});
}

// They show how a ball rolls.
struct Lump {
    // Being in radii, a lump keeps its spot on the ball when the ball grows.
    Vec2 place;  // in radii, like the size
    float size;
    float tone = 0.62f;
};

void draw_lumps(const PixelBuffer& target, std::span<const Lump> lumps, Vec2 centre, float radius, float roll,
                float alpha, float scale) {
    for (const Lump& lump : lumps) {
        // Turning the place by `roll` carries the lump round the middle. The lower bound keeps
        // lumps visible on a small ball.
        fill_disc(target, centre + turned(lump.place * radius, roll), std::max(lump.size * radius, 0.75f * scale),
                  {lump.tone, lump.tone + 0.12f, 0.89f}, alpha);
    }
}

// Behind a fast ball: lines in the air and the snow that it throws up. `fast` from 0 to 1.
void draw_ball_speed(const PartFrame& ball, float radius, float fast, float alpha) {
    struct Streak {
        float height;  // in radii
        float length;
        float width;
    };
    constexpr std::array<Streak, 3> streaks{{{-0.68f, 34, 1.5f}, {-0.3f, 44, 1.9f}, {0.12f, 30, 1.4f}}};
    for (const Streak& streak : streaks) {
        // The frame faces the way the ball moves, so negative x is behind it. A streak of 34 is
        // drawn 22.1 long at the lowest `fast` and 40.8 at the highest.
        const Vec2 from{-0.96f * radius, streak.height * radius};
        ball.line(from, from - Vec2{streak.length * (0.65f + 0.55f * fast), 0}, streak.width, {0.92f, 0.97f, 1},
                  (0.48f + 0.44f * fast) * alpha);
    }
    struct Clump {
        Vec2 place;
        float radius;
    };
    constexpr std::array<Clump, 4> clumps{
        {{{-4, -3}, 4}, {{-10, -6.5f}, 3.1f}, {{-15.5f, -3.5f}, 2.4f}, {{-6.5f, -10.5f}, 2.2f}}};
    // About 1.09 radii from the middle, so just outside the ball at its lower back. The snow's
    // alpha has `fast` as a factor and grows from nothing, whereas the streaks set in at nearly
    // half strength.
    const Vec2 foot{-0.78f * radius, 0.76f * radius};
    ball.glow(foot, 8 + 0.28f * radius, {0.95f, 0.99f, 1}, 0.58f * fast * alpha, 0.35f);
    for (const Clump& clump : clumps) {
        ball.disc(foot + clump.place, clump.radius * (0.65f + 0.35f * fast), {0.96f, 0.99f, 1}, 0.78f * fast * alpha);
    }
}

// A snowman as far as it has melted, 0 to 1; px of the target.
struct Melting {
    // The defaults below build on one another and are evaluated in the order of declaration, so
    // moving a member can make it read one that isn't set yet. It holds references, so it must not
    // outlive the arguments of the painter that makes it.
    const PixelBuffer& target;
    const Prop& prop;
    const stage::Snowman& snowman;
    float scale;
    float melt = 1 - prop.alpha;
    // This and `up` are px of the target for one unit px, with the scale included. Height goes
    // faster than width: half melted, the snowman keeps 0.88 of its width but 0.57 of its height.
    float across = (1 - 0.42f * melt) * (1 + 0.24f * melt) * scale;
    float up = std::max(1 - 0.86f * melt, 0.14f) * scale;
    float alpha = prop.alpha;
    // The prop's place is the middle of the unmelted base ball, so the ground lies one base radius
    // below it.
    float ground = (prop.y + snowman.base) * scale;
    // The factor 0.96 is also that of the ball's drawn height, so its foot stays on the ground
    // while it shrinks. Change both together.
    Vec2 base{prop.x * scale, ground - 0.96f * snowman.base* up};  // middles of its balls
    // Less than the sum of the drawn radii, so the balls sink into each other. A base of 10 and a
    // chest of 7 put the middles 14.44 apart, where 16.39 would just touch.
    Vec2 chest = base - Vec2{0, (0.94f * snowman.base + 0.72f * snowman.chest) * up};
    Vec2 head = base - Vec2{0, (0.94f * snowman.base + 1.45f * snowman.chest + 0.72f * snowman.head) * up};
};

void draw_wet_ground(const Melting& now) {
    const float spread = (11 * now.melt + 1.12f * now.snowman.base) * now.scale;
    const Vec2 ground{now.base.x, now.ground};
    // The shadow takes its half width in unit px, but `spread` is already scaled, hence the
    // division.
    draw_prop_shadow({now.target, ground, now.scale, 1}, 0.5f, spread / now.scale,
                     (0.28f + 0.16f * now.melt) * now.alpha);
    if (!(now.melt > 0.04f)) return;
    // The puddle gains strength until the snowman is about half melted. After that the falling
    // alpha wins and it fades away with the rest.
    const float wet = std::min(1.25f * now.melt, 0.62f) * now.alpha;
    draw_glow(now.target, ground - Vec2{0, 0.2f * now.scale}, 1.02f * spread, {0.56f, 0.78f, 0.96f}, 0.72f * wet,
              0.22f);
    fill_shaded_ellipse(now.target, ground - Vec2{0, 0.3f * now.scale}, 0.84f * spread,
                        (1.6f + 0.8f * now.melt) * now.scale, 0, {{0.86f, 0.94f, 1}, {0.62f, 0.8f, 0.96f}},
                        0.78f * wet);
}

void draw_stick_arm(const Melting& now, float side) {
    const float s = now.scale;
    // The same 1.04 as in the drawn chest. The root sits at 0.82 of that width, so the stick seems
    // to come out of the snow.
    const float chest_width = 1.04f * now.snowman.chest * now.across;
    const Vec2 root = now.chest + Vec2{side * 0.82f * chest_width, -1.5f * now.up};
    // It sinks, but not into the ground.
    const Vec2 elbow =
        above({now.base.x + side * (chest_width + 12 * now.across), now.chest.y - 9.5f * now.up + 7 * now.melt * s},
              now.ground - 1.8f * s);
    const auto stick = [&](Vec2 from, float from_radius, Vec2 to, float to_radius) {
        fill_shaded_capsule(now.target, from, from_radius * s, to, to_radius * s, wood, now.alpha);
    };
    fill_disc(now.target, root, 1.15f * s, {0.48f, 0.62f, 0.8f}, 0.42f * now.alpha);
    stick(root, 0.92f, elbow, 0.62f);
    // Fingers shrink with the body, but the sticks' thickness follows the plain scale, so they
    // stay visible. Their tips are held above the ground separately from the elbow, as the lower
    // one would reach it first.
    const float finger = elbow.x + side * 3.5f * now.across;
    stick(elbow, 0.56f, above({finger, elbow.y - 3.2f * now.up}, now.ground - s), 0.38f);
    stick(elbow, 0.56f, above({finger, elbow.y + 2.2f * now.up}, now.ground - 0.8f * s), 0.38f);
}

void draw_buttons(const Melting& now) {
    const float s = now.scale;
    for (const float height : {-2.5f, 2.5f}) {
        // The gap between the buttons closes with `up` as the chest flattens, while the buttons
        // keep their size.
        const Vec2 place = now.chest + Vec2{1.2f * now.snowman.side * s, height * now.up};
        fill_shaded_ellipse(now.target, place, 0.95f * s, 0.95f * s, 0, coal, 0.9f * now.alpha);
        fill_disc(now.target, place - Vec2{0.28f, 0.28f} * s, 0.32f * s, white, 0.65f * now.alpha);
    }
}

}  // namespace

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::SnowmanBall& ball, float scale) {
    const Vec2 centre = Vec2{prop.x, prop.y} * scale;
    const float radius = ball.radius * scale;
    if (ball.track) draw_track(target, *ball.track, 1.7f, prop.alpha, scale);
    draw_prop_shadow(prop_frame(target, prop, scale), ball.radius, 0.9f * ball.radius, 0.22f * prop.alpha);
    draw_ball(target, centre, radius, radius, prop.alpha);

    constexpr std::array<Lump, 4> lumps{
        {{{0.44f, -0.18f}, 0.16f}, {{-0.38f, 0.28f}, 0.15f}, {{0.12f, 0.46f}, 0.13f}, {{-0.28f, -0.4f}, 0.13f}}};
    draw_lumps(target, lumps, centre, radius, ball.roll, 0.62f * prop.alpha, scale);
    // The face gets the radius in unit px and scales it itself, whereas the lumps take px. It is
    // turned by the same roll, so it goes round with them.
    if (ball.has_face) draw_snowman_face(target, centre, ball.radius, ball.roll, ball.side, 3, prop.alpha, scale);
}

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::GiantSnowball& ball, float scale) {
    constexpr std::array<Lump, 6> lumps{{{{0.46f, -0.2f}, 0.15f, 0.62f},
                                         {{-0.4f, 0.26f}, 0.14f, 0.64f},
                                         {{0.14f, 0.48f}, 0.12f, 0.6f},
                                         {{-0.28f, -0.42f}, 0.12f, 0.66f},
                                         {{0.56f, 0.24f}, 0.1f, 0.68f},
                                         {{-0.12f, 0.04f}, 0.11f, 0.72f}}};
    constexpr float fast = 70;  // px/s
    // Too small to see, or NaN.
    if (!(ball.radius > 0.4f)) return;
    const float alpha = std::min(prop.alpha, 1.0f);
    const Vec2 centre = Vec2{prop.x, prop.y} * scale;
    const float radius = ball.radius * scale;
    // The groove gets wider with the ball up to a radius of 28: a radius of 14 gives 1.6 + 0.55 =
    // 2.15.
    if (ball.track) draw_track(target, *ball.track, 1.6f + 1.1f * std::min(ball.radius / 28, 1.0f), alpha, scale);
    if (std::fabs(ball.speed) > fast && !prop.fading) {
        // Starts at 0 just above 70 px/s and is full at 210; 140 gives a half. A fading ball shows
        // no speed at all.
        const float share = std::min((std::fabs(ball.speed) - fast) / 140, 1.0f);
        draw_ball_speed(prop_frame(target, prop, scale, ball.speed < 0 ? -1.0f : 1.0f), ball.radius, share, alpha);
    }
    draw_prop_shadow(prop_frame(target, prop, scale), ball.radius, 0.86f * ball.radius, 0.24f * alpha);
    draw_ball(target, centre, 1.03f * radius, 0.98f * radius, alpha);
    draw_lumps(target, lumps, centre, radius, ball.roll, 0.58f * alpha, scale);
    if (ball.radius < 12) return;
    // The sparkle stays at the upper left, where the light falls, and doesn't travel with the
    // lumps. The roll just turns it and makes it twinkle.
    draw_sparkle(target, centre - Vec2{0.36f, 0.42f} * radius, (2.6f + 0.1f * ball.radius) * scale,
                 (0.45f + 0.25f * std::fabs(std::sin(1.5f * ball.roll))) * alpha, 0.4f * ball.roll);
}

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::Snowman& snowman, float scale) {
    // Worked out once and shared by the helpers, so that body, arms and puddle agree on how far it
    // has melted.
    const Melting now{target, prop, snowman, scale};
    draw_wet_ground(now);
    draw_ball(target, now.base, 1.03f * snowman.base * now.across, 0.96f * snowman.base * now.up, now.alpha);
    draw_ball(target, now.chest, 1.04f * snowman.chest * now.across, 0.97f * snowman.chest * now.up, now.alpha);
    if (snowman.has_arms) {
        // After the chest, or the ball would hide the roots of the arms.
        draw_stick_arm(now, -1);
        draw_stick_arm(now, 1);
    }
    draw_buttons(now);
    if (snowman.has_head) {
        draw_ball(target, now.head, 1.03f * snowman.head * now.across, snowman.head * now.up, now.alpha);
        // The smaller of the two stretches keeps the face inside a flattened head. Dividing by
        // `scale` takes it back to unit px, as the face painter expects.
        const float size = snowman.head * std::min(now.up, now.across) / scale;
        draw_snowman_face(target, now.head, size, 0, snowman.side, snowman.face, now.alpha, scale);
    }
    if (!(snowman.sparkle_left > 0.01f)) return;
    // Full until 0.55 is left, then down in a straight line: 0.275 gives a half. The sparkle
    // shrinks and turns as it fades.
    const float shine = now.alpha * std::min(snowman.sparkle_left / 0.55f, 1.0f);
    // Its height is measured from the ground with `up`, so it sinks together with the snowman.
    draw_sparkle(target, {now.base.x + snowman.sparkle.x * scale, now.ground + snowman.sparkle.y * now.up},
                 (0.55f + 0.45f * shine) * 11 * scale, shine, 9 * snowman.sparkle_left);
}

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::SnowHeap&, float scale) {
    const PartFrame heap = prop_frame(target, prop, scale);
    const float alpha = std::min(prop.alpha, 1.0f);
    draw_prop_shadow(heap, 0.5f, 16, 0.22f * alpha);
    // A broad bluish mound with a smaller, whiter one on top, so the heap looks lit from above.
    heap.ellipse({0, -3.5f}, 14.5f, 5.5f, {{0.98f, 0.99f, 1}, {0.78f, 0.86f, 0.96f}}, alpha);
    heap.ellipse({-1.5f, -5.2f}, 9.5f, 4, {white, {0.88f, 0.94f, 0.99f}}, alpha);
    heap.glow({-2, -6.8f}, 6.5f, white, 0.55f * alpha, 0.35f);
    heap.sparkle({4.5f, -6.5f}, 3, 0.7f * alpha, 0.3f);
}

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::SnowDrift& drift, float scale) {
    if (!(drift.growth > 0.02f)) return;
    // The lower bounds keep a drift that has just begun from being thinner than its strokes.
    const float w = std::max(drift.half_width * drift.growth, 2.0f);
    const float h = std::max(drift.height * drift.growth, 2.0f);
    const float a = 0.99f * prop.alpha;
    const float foot = std::max(0.86f * w, 2.0f);
    // The shiver moves the whole drift sideways, its shadow included.
    const PartFrame place(target, Vec2{prop.x + drift.shiver, prop.y} * scale, scale, 1);
    draw_prop_shadow(place, 1, 1.04f * w, 0.22f * prop.alpha);
    place.ellipse({-0.45f * w, -0.3f * h}, 0.56f * w, 0.33f * h, {{0.95f, 0.98f, 1}, {0.75f, 0.84f, 0.96f}}, a);
    place.ellipse({0.45f * w, -0.33f * h}, 0.56f * w, 0.36f * h, {{0.97f, 0.99f, 1}, {0.77f, 0.86f, 0.97f}}, a);
    // Covers the seam between the two side mounds. Its top is at 0.48 + 0.52 = 1, so the drift is
    // exactly `h` high.
    place.ellipse({0, -0.48f * h}, 0.84f * w, 0.52f * h, {white, {0.8f, 0.88f, 0.98f}}, a);
    // A flat foot that fills the gaps left under the round edges of the mounds.
    place.capsule({-foot, -1.8f}, 2.3f, {foot, -1.8f}, 2.3f, {{0.94f, 0.97f, 1}, {0.77f, 0.86f, 0.96f}}, a);
    place.glow({-0.18f * w, -0.66f * h}, 0.42f * w, white, 0.28f * prop.alpha, 0.3f);
    place.sparkle({0.25f * w, -0.72f * h}, 3.2f * drift.growth, 0.65f * prop.alpha, 0.2f);
}

// Two grooves with a ridge between them, and a little snow pushed up where they end.
void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::SnowTracks& tracks, float scale) {
    // A negative length is a track to the left, so its size is what counts. NaN draws nothing.
    if (!(std::fabs(tracks.length) >= 2)) return;
    constexpr float deep = 3.6f;  // below the edge of the snow
    // The frame is 3.6 lower than the snow's edge, so the heights below count from there: -3.8 is
    // 0.2 above the edge and 1.4 is 5 below it.
    const PartFrame ground(target, Vec2{prop.x, prop.y + deep} * scale, scale, 1);
    const float alpha = prop.alpha;
    const auto at = [&](size_t i, float y) {
        const float way = static_cast<float>(i) / static_cast<float>(tracks.drops.size() - 1);
        return Vec2{tracks.length * way, tracks.drops[i] + y};
    };
    const auto stroke = [&](float y, float width, Rgb colour) {  // opaque, or its joints would show
        for (size_t i = 1; i < tracks.drops.size(); ++i) {
            ground.line(at(i - 1, y), at(i, y), width, colour, alpha);
        }
    };
    for (const float y : {-3.8f, 1.4f}) {
        stroke(y, 2.1f, {0.64f, 0.77f, 0.93f});
        // The light lines lie 1.15 off the middle of a groove that reaches 1.05 to either side, so
        // they mark its edges.
        stroke(y - 1.15f, 0.55f, {0.94f, 0.97f, 1});
        stroke(y + 1.15f, 0.55f, {0.94f, 0.97f, 1});
        ground.ellipse(at(tracks.drops.size() - 1, y - 0.5f), 2.8f, 1.7f, {white, {0.8f, 0.89f, 0.98f}}, 0.9f * alpha);
    }
    // Halfway between the grooves at -3.8 and 1.4.
    stroke(-1.2f, 1.35f, {0.99f, 1, 1});
}

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::SnowballPile& pile, float scale) {
    struct Ball {
        Vec2 place;
        float angle;
    };
    constexpr Ball one{{0, -3.8f}, 0.4f};
    // Two lie side by side and the third rests in the dip between them. A single ball has its own
    // place, or it would lie left of the middle.
    constexpr std::array<Ball, 3> more{{{{-3.8f, -3.8f}, 0.2f}, {{3.8f, -3.8f}, 1.4f}, {{0, -9.4f}, 2.5f}}};
    // A larger pile still shows three balls, and an empty one not even a shadow.
    const size_t count = std::min<size_t>(pile.balls, more.size());
    if (count == 0) return;
    const PartFrame ground = prop_frame(target, prop, scale);
    draw_prop_shadow(ground, 1, 2 * static_cast<float>(count) + 6.5f, 0.24f * prop.alpha);
    for (const Ball& ball : count == 1 ? std::span(&one, 1) : std::span(more).first(count)) {
        draw_packed_snowball(target, ground.at(ball.place), 4.2f * scale, ball.angle, prop.alpha);
    }
}

// Behind it glow the places that it has come from.
void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::ThrownSnowball& ball, float scale) {
    const float radius = 4.4f * ball.size * scale;
    for (size_t i = 0; i < ball.trail_len; ++i) {
        // The trail runs from the oldest place to the newest. Three places get 0.25, 0.5 and 0.75,
        // so size and strength grow towards the ball but stay below its own.
        const float recent = static_cast<float>(i + 1) / static_cast<float>(ball.trail_len + 1);
        draw_glow(target, ball.trail[i] * scale, (0.45f + 0.45f * recent) * radius, {0.92f, 0.97f, 1},
                  0.28f * recent * prop.alpha, 0.25f);
    }
    // Last, so that the ball covers the glow nearest to it.
    draw_packed_snowball(target, Vec2{prop.x, prop.y} * scale, radius, prop.angle, prop.alpha);
}
