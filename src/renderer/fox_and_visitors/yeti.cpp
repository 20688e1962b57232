/*
 * Draws the yeti together with his snowballs, the marks around him and his thought bubbles.
 * draw_yeti first paints what lives in world px, then works out the pose and builds a YetiFigure,
 * whose frame turns figure units into target pixels and mirrors them with his facing. draw_figure
 * layers the rest: marks on the ground and the shadow, then the body by way of a sprite, then the
 * effects that go over it. The bubbles come last, and like the snowballs they are drawn even when
 * he himself is not.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/face_parts.h"
#include "draw/shapes.h"
#include "renderer/companions/colours.h"
#include "renderer/companions/figure_sprite.h"
#include "renderer/fox_and_visitors/figures.h"
#include "renderer/fox_and_visitors/yeti_parts.h"
#include "world/poses/yeti_pose.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr ShadeColors snow{{1, 1, 1}, {0.74f, 0.86f, 0.98f}};

// Everything in world px.

void draw_flying_snowball(const PartFrame& screen, const YetiSnowball& ball) {
    screen.ellipse({ball.x, ball.y}, 5.6f, 5.4f, snow, 0.98f);
    // A brighter spot up and to the left makes the ball look round.
    screen.soft_disc({ball.x - 1.5f, ball.y - 1.5f}, 2, {1, 1, 1}, 0.95f);
}

void draw_rolling_ball(const PartFrame& screen, const Yeti& yeti) {
    const Vec2 ground{yeti.ball_x, yeti.ball_y};
    const float radius = yeti.ball_radius;
    // ball_y is where the ball meets the ground, so its centre is one radius higher: with 160 and
    // a radius of 10 it is at 150.
    const Vec2 centre = ground - Vec2{0, radius};
    screen.ellipse(ground + Vec2{0, 2.5f}, 1.15f * radius, 3.6f, flat({0.05f, 0.07f, 0.12f}), 0.34f);
    screen.ellipse(centre, radius, 0.96f * radius, {{1, 1, 1}, {0.72f, 0.85f, 0.98f}});
    // Four bluish spots a quarter turn apart are what makes the rolling visible, since the ball
    // itself is an even disc.
    for (int i = 0; i < 4; ++i) {
        const float angle = yeti.ball_spin + static_cast<float>(i) * pi / 2;
        screen.soft_disc(centre + turned({0.48f * radius, 0}, angle), 2.2f, {0.8f, 0.9f, 0.98f}, 0.65f);
    }
}

// The marks round him are figure units, measured as his own.

// What his arms and legs sweep in the snow.
struct SnowFan {
    // Describes one side of the body. The other side comes from drawing the same fan in a frame
    // that faces the other way.
    Vec2 centre;
    float inner;
    float outer;
    float from;  // angles from straight out, down is positive
    float to;
    float alpha;
};

void draw_snow_fan(const PartFrame& half, const SnowFan& fan, float strength) {
    constexpr ShadeColors trodden{{0.62f, 0.76f, 0.92f}, {0.945f, 0.975f, 0.997f}};
    // fill_shape works in target pixels, so the lengths are scaled by hand here, while the angles
    // stay as they are. The soft edge is at least 2 pixels wide: at unit 0.5, 3.5 figure units
    // would give just 1.75.
    const float unit = half.scale;
    fill_shape(half.target,
               Fan{.centre = half.at(fan.centre),
                   .side = half.facing,
                   .flatness = 0.78f,
                   .inner = fan.inner * unit,
                   .outer = fan.outer * unit,
                   .soft = std::max(3.5f * unit, 2.0f),
                   .from = fan.from,
                   .to = fan.to,
                   .soft_angle = 0.14f,
                   .alpha = fan.alpha * strength},
               trodden);
}

// Strength runs through all parts, so the whole imprint fades in and out with the pose's
// stance_weight.
void draw_snow_angel(const PartFrame& ground, float strength) {
    constexpr SnowFan arms{{6, -22}, 7, 31, -0.64f, 0.68f, 1};
    constexpr SnowFan legs{{4, -6}, 4, 18.5f, -0.15f, 0.55f, 0.75f};
    for (const float side : {-1.0f, 1.0f}) {
        const PartFrame half(ground.target, ground.origin, ground.scale, side);
        draw_snow_fan(half, arms, strength);
        draw_snow_fan(half, legs, strength);
    }
    // These two hollows lie on the centre line and need no mirrored half.
    ground.ellipse({0, -35}, 16.5f, 11.5f, {{0.94f, 0.98f, 1}, {0.64f, 0.77f, 0.92f}}, 0.3f * strength);
    ground.ellipse({0, -15}, 17.5f, 10.5f, {{0.84f, 0.92f, 0.99f}, {0.62f, 0.75f, 0.9f}}, 0.28f * strength);
}

// The icy patch that he slips on.
void draw_ice_streak(const PartFrame& feet, float time) {
    // Stays at 0.72 for the first 0.3 s and is gone at 0.85 s; at 0.575 s it is 0.36. draw_figure
    // stops calling at the same 0.85, so the two numbers belong together.
    const float alpha = 0.72f * clamp_to((0.85f - time) / 0.55f, 0, 1);
    feet.capsule({-10, -0.6f}, 1.3f, {24, -0.6f}, 0.6f, {{0.72f, 0.92f, 1}, {0.48f, 0.76f, 0.96f}}, 0.42f * alpha);
    feet.line({-8.5f, -1.2f}, {23, -1.2f}, visible(feet, 0.85f, 0.8f), {0.92f, 0.98f, 1}, 0.85f * alpha);
    feet.line({-5.5f, 0.1f}, {26.5f, 0.1f}, visible(feet, 0.7f, 0.65f), {0.72f, 0.9f, 1}, 0.65f * alpha);
    feet.soft_disc({28, -4.8f}, 1.1f, {0.86f, 0.97f, 1}, 0.85f * alpha);
    feet.soft_disc({31.5f, -2.6f}, 0.8f, {0.78f, 0.94f, 1}, 0.75f * alpha);
    feet.soft_disc({26.2f, -7.6f}, 0.7f, {0.92f, 0.99f, 1}, 0.7f * alpha);
}

// Behind the foot that pushes him off.
void draw_running_puff(const YetiFigure& figure) {
    const Vec2 lead = figure.at(LeadFoot);
    const Vec2 trail = figure.at(TrailFoot);
    // Needs one foot on the ground and the other lifted, with up being negative. Heights of -0.5
    // and -4 give a puff; -0.5 twice or -3 and -5 don't. The negated comparisons also turn away
    // NaN.
    if (!(std::max(lead.y, trail.y) > -1.2f) || !(std::min(lead.y, trail.y) < -1)) return;
    // The lower foot has the greater y. Forward is positive x in his frame, so subtracting puts
    // the puff behind him whichever way he faces.
    const Vec2 puff{(lead.y >= trail.y ? lead : trail).x - 6.5f, -1.8f};
    figure.frame.glow(puff, 5.2f, {0.94f, 0.97f, 1}, 0.42f, 0.35f);
    figure.frame.soft_disc(puff + Vec2{-1.2f, -0.8f}, 2.6f, {0.92f, 0.96f, 1}, 0.72f);
    figure.frame.soft_disc(puff + Vec2{-5, -2.6f}, 1.9f, {0.88f, 0.94f, 1}, 0.56f);
    figure.frame.soft_disc(puff + Vec2{-8.4f, -4.2f}, 1.2f, {0.86f, 0.93f, 1}, 0.38f);
}

void draw_firelight(const YetiFigure& figure) {
    for (const YetiJoint hand : {LeadHand, TrailHand}) {
        // The caller draws this only above a warmth of 0.5, so the glow starts at an alpha of
        // 0.08.
        figure.frame.glow(figure.at(hand), 7.5f, {1, 0.62f, 0.22f}, 0.16f * figure.yeti.warm, 0.28f);
    }
}

void draw_juggling_trails(const YetiFigure& figure) {
    const PartFrame& frame = figure.frame;
    constexpr Rgb trail{0.78f, 0.9f, 1};
    const Vec2 top = figure.at(Head) + Vec2{0, -16};
    // Taking the absolute sine folds the circle into an arch above his head, which is run back and
    // forth. Angle 0 is at the right end, a quarter turn at the top, half a turn at the left end,
    // and three quarters at the top again.
    const auto place = [&](float angle) { return Vec2{19 * std::cos(angle), top.y - 19 * std::fabs(std::sin(angle))}; };
    for (int i = 0; i < 3; ++i) {
        // Three paths, a third of a turn apart. The fainter discs trail each by 0.24 and 0.48
        // radians.
        const float angle = 0.85f * figure.yeti.phase + static_cast<float>(i) * two_pi / 3;
        frame.soft_disc(place(angle - 0.24f), 2.072f, trail, 0.36f);
        frame.soft_disc(place(angle - 0.48f), 1.544f, trail, 0.18f);
        // Sparkles just near the top of the arch, above 0.72 of its height.
        if (std::fabs(std::sin(angle)) > 0.72f) {
            frame.sparkle(place(angle) + Vec2{3.2f, -3.2f}, 3.6f, 0.88f, angle);
        }
    }
}

void draw_sleep_marks(const YetiFigure& figure) {
    const Vec2 head = figure.at(Head);
    const float clock = 0.22f * figure.yeti.phase;
    for (int i = 0; i < 3; ++i) {
        const auto k = static_cast<float>(i);
        const float turn = clock + 0.33f * k;
        // The fraction restarts each mark at his head once it has finished its way up, and the
        // offsets of 0.33 keep the three spread out.
        const float way = turn - std::floor(turn);
        const float size = 3.8f + 0.9f * k;
        // Zero at both ends of the way, so the jump back to the start can't be seen. Halfway the
        // product is 0.9 and is held at 0.85.
        const float alpha = figure.pose.sleep_amount * clamp_to(3.6f * way * (1 - way), 0, 0.85f);
        // The place comes from his frame, so the marks drift to the side he faces, but their own
        // frame faces right so that the letter isn't mirrored.
        const PartFrame mark(figure.frame.target, figure.frame.at(head + Vec2{11 * way + 6, -(22 * way + 11)}),
                             figure.frame.scale * size, 1);
        const float width = visible(mark, 0.26f, 1);
        constexpr Rgb colour{0.86f, 0.93f, 1};
        mark.line({-0.65f, -0.8f}, {0.65f, -0.8f}, width, colour, alpha);
        mark.line({0.65f, -0.8f}, {-0.65f, 0.8f}, width, colour, alpha);
        mark.line({-0.65f, 0.8f}, {0.65f, 0.8f}, width, colour, alpha);
    }
}

void draw_dizzy_marks(const YetiFigure& figure) {
    const PartFrame head = figure.frame.upright(figure.at(Head));
    const float width = visible(head, 1.15f, 1);
    for (const float side : {-1.0f, 1.0f}) {
        // A curve bulging away from the head: 19.5 units out at both ends, where j is -3 or 3, and
        // 21.9 in the middle. Six short lines join its points.
        const auto bracket = [side](float j) {
            return Vec2{side * (19.5f + 2.4f * (1 - j * j / 9)), -12.5f + 1.4f * j};
        };
        for (int j = -3; j < 3; ++j) {
            const auto k = static_cast<float>(j);
            head.line(bracket(k), bracket(k + 1), width, {0.9f, 0.96f, 1}, 0.72f);
        }
    }
    for (int i = 0; i < 3; ++i) {
        const auto k = static_cast<float>(i);
        const float angle = 7.5f * figure.yeti.hit_cooldown + k * two_pi / 3;
        const float size = 5 + 0.7f * k;
        // A flat ellipse, 19 wide and 5.2 high, looks like a ring around the head. Multiplying by
        // facing cancels the frame's mirroring, so the stars circle the same way on screen for
        // both directions.
        const Vec2 star{std::cos(angle) * 19 * head.facing, -19.5f + 5.2f * std::sin(angle)};
        head.soft_disc(star, 1.15f * size, {1, 0.84f, 0.22f}, 0.36f);
        head.soft_disc(star, 0.55f * size, {1, 0.94f, 0.45f}, 0.68f);
        head.sparkle(star, size, 0.99f, angle);
    }
}

// His thoughts.

void draw_thought(const PartFrame& bubble, const YetiBubble& thought) {
    constexpr ShadeColors outline = flat({0.14f, 0.18f, 0.28f});
    constexpr ShadeColors paper = flat({0.98f, 0.99f, 1});
    const float age = clamp_to(thought.age / thought.life, 0, 1);
    // Falls slowly at first and then faster: halfway through its life a bubble still has three
    // quarters of its strength.
    const float alpha = 0.97f * (1 - age * age);
    bubble.triangle({-6, 7.5f}, {2.5f, 7.5f}, {-6.6f, 15.2f}, outline.light, 0.85f * alpha);
    bubble.box({0, 0}, 13.5f, 9.5f, 6, outline, 0.85f * alpha);
    bubble.box({0, 0}, 12.2f, 8.2f, 5.2f, paper, alpha);
    // The paper goes over a slightly larger dark shape, which leaves the rim. The tail comes after
    // the box to cover the rim where the two join.
    bubble.triangle({-5, 7}, {1.5f, 7}, {-6, 13.8f}, paper.light, alpha);
    switch (thought.kind) {
        case YetiBubbleKind::Alarm:
            bubble.line({0, -4.8f}, {0, 1.4f}, 2.8f, {0.92f, 0.22f, 0.18f}, alpha);
            bubble.soft_disc({0, 4.4f}, 1.6f, {0.92f, 0.22f, 0.18f}, alpha);
            break;
        case YetiBubbleKind::Orange:
            bubble.sparkle({0, 0}, 8.5f, alpha, 4.5f * thought.age);
            bubble.soft_disc({0, 0}, 3.2f, {0.96f, 0.36f, 0.14f}, alpha);
            break;
        case YetiBubbleKind::Blue:
            bubble.sparkle({0, 0}, 7.5f, alpha, 3 * thought.age);
            bubble.soft_disc({0, 0}, 2.8f, {0.24f, 0.64f, 0.96f}, alpha);
            break;
    }
}

void draw_thoughts(const PartFrame& screen, const Yeti& yeti, const YetiFigure* figure) {
    for (const YetiBubble& thought : yeti.bubbles) {
        // Without a figure even a following bubble has to use its own coordinates.
        if (!figure || !thought.follow) {
            draw_thought(screen.upright({thought.x, thought.y}), thought);
            continue;
        }
        // Lifts the bubble clear of the dizzy stars.
        const float over_stars = yeti.hit_cooldown > 0 ? 12.5f : 0.0f;
        const Vec2 place = figure->frame.at(figure->at(Head) + Vec2{17, -15.5f - over_stars});
        // The place is already in target pixels, so the rise is scaled by the screen. It grows
        // from 2 to 22 world px in the first second.
        const Vec2 risen{place.x, place.y - (2 + 20 * thought.age) * screen.scale};
        draw_thought({screen.target, risen, screen.scale, figure->frame.facing}, thought);
    }
}

// Height is how far his feet are above the ground, in figure units. The order of the calls is the
// order of the layers.
void draw_figure(const YetiFigure& figure, float height) {
    const Yeti& yeti = figure.yeti;
    const YetiPose& pose = figure.pose;
    const PartFrame& frame = figure.frame;
    const float unit = frame.scale;
    // The frame faces right here, so the imprint stays the same whichever way he is turned.
    if (pose.stance_weight > 0.01f) draw_snow_angel({frame.target, frame.origin, unit, 1}, pose.stance_weight);
    if (yeti.mode == YetiMode::Tumble && yeti.hop_time < 0.85f) draw_ice_streak(frame, yeti.hop_time);
    // Put at the ground line below his feet, so the shadow stays down while he is in the air. It
    // is wider when he lies.
    draw_ground_shadow(frame.target, frame.at({0, height}), figure.lies() || figure.on_back() ? 34.0f : 24.0f, unit,
                       height);
    if (yeti.mode == YetiMode::Dash || yeti.mode == YetiMode::Chase) draw_running_puff(figure);

    // The origin is in target pixels; dividing by the unit gives figure units.
    const Vec2 feet = frame.origin * (1 / unit);
    const SpriteBox box = SpriteBox::around(feet, 76, 100, 20, unit);
    if (box.meets(frame.target)) {
        const Vec2 corner{static_cast<float>(box.left), static_cast<float>(box.top)};
        draw_through_sprite(frame.target, box, feet.y, {68, 0.12f, true}, unit, [&](const PixelBuffer& sprite) {
            // Moving the origin by the corner of the box makes each point land in the sprite where
            // it belongs in the target.
            paint_yeti({yeti, pose, {sprite, frame.origin - corner, unit, frame.facing}});
        });
    }

    if (yeti.mode == YetiMode::WarmAtCampfire && yeti.warm > 0.5f) draw_firelight(figure);
    if (yeti.mode == YetiMode::Juggle && pose.juggling) draw_juggling_trails(figure);
    if (pose.sleep_amount > 0.05f) draw_sleep_marks(figure);
    if (yeti.hit_cooldown > 0) draw_dizzy_marks(figure);
}

}  // namespace

void draw_yeti(const PixelBuffer& target, const Yeti& yeti, float ground_y, float scale) {
    // Rejects zero, negative, infinite and NaN scales before anything is multiplied or divided by
    // them.
    if (!target.drawable() || !std::isfinite(scale) || !(scale > 0)) return;
    const PartFrame screen(target, {0, 0}, scale, 1);
    for (const YetiSnowball& ball : yeti.snowballs) draw_flying_snowball(screen, ball);
    if (yeti.ball_rolling) draw_rolling_ball(screen, yeti);
    if (!yeti.active || !std::isfinite(yeti.x) || !std::isfinite(ground_y)) return draw_thoughts(screen, yeti, nullptr);

    const YetiPose pose = shown_yeti_pose(yeti);
    // A y that is zero, negative or not finite counts as unset, and he stands on the ground line.
    const Vec2 feet{yeti.x, std::isfinite(yeti.y) && yeti.y > 0 ? yeti.y : ground_y};
    // The position is in world px and takes just the scale, while his body is in figure units and
    // takes yeti_unit as well.
    const YetiFigure figure{yeti, pose, {target, feet * scale, yeti_unit * scale, pose.facing < 0 ? -1.0f : 1.0f}};
    // Feet at 150 over ground at 160 are 10 px up, converted to figure units. Feet below the
    // ground count as standing on it.
    draw_figure(figure, std::max(ground_y - feet.y, 0.0f) / yeti_unit);
    draw_thoughts(screen, yeti, &figure);
}
