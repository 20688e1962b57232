/*
 * Paints a single ball of a snowman with whatever belongs to its role. draw_snowman first lets
 * pen_for turn the ball's state into a BallPen: centre and radii in px, the alpha of the details
 * and, during a pop, the snow line. The layers then follow from back to front: shadow, trail, rim,
 * body and speckles, then buttons and arms on a body, or face, scarf and hat on a head. Details
 * are placed in radii of the pen, so they follow any squash or stretch. Nothing is kept between
 * calls; movement comes from the times stored in the ball.
 */
#include "base/num.h"
#include "draw/blend.h"
#include "draw/discs.h"
#include "draw/face_parts.h"
#include "draw/glow.h"
#include "draw/lines.h"
#include "draw/outlines.h"
#include "draw/shaded.h"
#include "renderer/toys/scarf.h"
#include "renderer/toys/toys.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

namespace {

constexpr Rgb white{1, 1, 1};
constexpr Rgb brow{0.12f, 0.13f, 0.17f};
constexpr Rgb closed_eye{0.08f, 0.09f, 0.12f};
constexpr Rgb sweat{0.42f, 0.72f, 1};
constexpr ShadeColors coal{{0.22f, 0.24f, 0.3f}, {0.06f, 0.07f, 0.1f}};
constexpr ShadeColors eye{{0.2f, 0.22f, 0.28f}, {0.05f, 0.06f, 0.09f}};
constexpr ShadeColors twig{{0.54f, 0.34f, 0.18f}, {0.28f, 0.16f, 0.08f}};

// A ball as this frame shows it: px of the target, points in radii from its centre.
struct BallPen {
    const PixelBuffer& target;
    float scale = 1;
    Vec2 centre;
    float rx = 0;
    float ry = 0;
    float alpha = 1;            // of face, buttons and clothes
    // Empty means that nothing is cut off, which is the case outside of a pop.
    std::optional<float> snow;  // what lies lower is still in the snow

    // y grows downwards, so at(0, -1) is the top of the ball. The ball's roll plays no part here,
    // which keeps faces and buttons upright.
    Vec2 at(float x, float y) const { return {centre.x + x * rx, centre.y + y * ry}; }

    // A part of the smaller radius, at least so many px at 100 %.
    float part(float share, float least) const { return std::max(share * std::min(rx, ry), least * scale); }

    void round(Vec2 place, float radius, ShadeColors colours) const {
        fill_shaded_ellipse(target, place, radius, radius, 0, colours, alpha);
    }
};

// How a ball is stretched and moved, in its radii and px.
struct Stretch {
    float across = 1;
    float up = 1;
    float down = 0;  // px below its place
};

// Out of the snow with a leap, down again, and a wobble.
Stretch pop_in(float g, float depth) {
    // The rise: `down` goes from 0.82 of the depth to -9, that is, 9 px above the ball's place.
    // The bulge is zero at both ends, so the ball is tall and thin only on the way and meets the
    // next phase in its plain shape.
    if (g < 0.52f) {
        const float b = g / 0.52f;
        const float bulge = std::sin(pi * b);
        const float below = 1 - b;
        return {1 - 0.16f * bulge, 1 + 0.22f * bulge,
                0.82f * depth * below * below * below - 9 * std::sin(std::pow(b, 0.8f) * pi / 2)};
    }
    // The fall from those 9 px: the squares make it speed up, and it lands at 1.22 across and 0.78
    // up.
    if (g < 0.72f) {
        const float v = (g - 0.52f) / 0.2f;
        return {1 + 0.22f * v * v, 1 - 0.22f * v * v, -9 * (1 - v * v)};
    }
    const float v = (g - 0.72f) / 0.28f;
    // Starts at -0.22, which takes over the landing height of 0.78. It crosses zero at v = 1/3, is
    // slightly tall at v = 2/3 with 0.22 / 9 = 0.024, and fades out to the plain ball at v = 1.
    const float wobble = -0.22f * (1 - v) * (1 - v) * std::cos(1.5f * pi * v);
    return {1 - 1.05f * wobble, 1 + wobble, 0};
}

float pop_progress(const Snowball& ball) {
    // The whole pop takes 0.45 of pop_time, so 0.225 is halfway. The clamp holds the final shape
    // if the time runs on.
    return clamp_to(ball.pop_time / 0.45f, 0, 1);
}

BallPen pen_for(const PixelBuffer& target, const Snowball& ball, float scale) {
    BallPen pen{target, scale, Vec2{ball.x, ball.y} * scale, ball.radius * scale, ball.radius * scale, 1, std::nullopt};
    // A pop takes precedence: squash is ignored while it runs.
    if (ball.pop_state) {
        const float g = pop_progress(ball);
        const Stretch stretch = pop_in(g, ball.pop_depth);
        pen.rx *= stretch.across;
        pen.ry *= stretch.up;
        // Scales the height above the base along with the ball, so that its foot stays put. With
        // base 100, y 80, radius 20 and a stretch of 0.78 the centre moves to 84.4 and the radius
        // to 15.6, which still ends at 100. Balls sharing a base keep their proportions in the
        // same way.
        pen.centre.y = (ball.pop_base_y - (ball.pop_base_y - ball.y - stretch.down) * stretch.up) * scale;
        // Details stay invisible until g = 0.68, while the ball leaps and drops, and are complete
        // at g = 0.84.
        pen.alpha = clamp_to((g - 0.68f) / 0.16f, 0, 1);
        if (stretch.down > 0) pen.snow = (ball.pop_base_y + 1.5f) * scale;
    } else if (std::isfinite(ball.squash) && std::fabs(ball.squash) > 0.001f) {
        pen.rx *= 1 + 0.9f * ball.squash;
        pen.ry *= 1 - ball.squash;
        // The anchor is the height that does not move. With anchor 100, y 80, radius 20 and a
        // squash of 0.2 the centre becomes 84 and the vertical radius 16, so the lower edge
        // remains at 100.
        pen.centre.y = (ball.squash_anchor_y * ball.squash + ball.y * (1 - ball.squash)) * scale;
    }
    return pen;
}

// draw_body divides by both radii, so this must hold before it runs. A squash of 1, for example,
// makes the vertical radius zero.
bool can_be_seen(const BallPen& pen) {
    return std::isfinite(pen.centre.x) && std::isfinite(pen.centre.y) && std::isfinite(pen.rx) &&
           std::isfinite(pen.ry) && pen.rx > 0.1f && pen.ry > 0.1f;
}

// The ball itself.

void draw_trail(const BallPen& pen, const Snowball& ball) {
    constexpr std::array<Vec2, 3> marks{{{0.86f, 0.22f}, {0.72f, 0.11f}, {0.58f, 0.0733f}}};  // size, alpha
    const Vec2 way = Vec2{ball.vx, ball.vy} * pen.scale;
    // The negated comparison also turns away a speed that is NaN. The limit applies after scaling,
    // so at scale 2 a ball speed above 80 is enough.
    if (!ball.airborne || ball.held || !(std::hypot(way.x, way.y) > 160)) return;
    float behind = 0.018f;
    for (const auto& [size, alpha] : marks) {
        // The marks lag by 0.018, 0.036 and 0.054 of the velocity: at 200 px that makes 3.6, 7.2
        // and 10.8 px, each smaller and fainter than the last.
        fill_soft_disc(pen.target, pen.centre - way * behind, size * pen.rx, {0.93f, 0.96f, 1}, alpha);
        behind += 0.018f;
    }
}

// Lit from the upper left; `distance` from the brightest spot.
Rgb snow_colour(float distance) {
    constexpr Rgb bright{0.94f, 0.96f, 1};
    // Both ramps meet in `bright` at 0.55, so no ring shows there; beyond a distance of 1 the
    // shade stays at its darkest.
    if (distance < 0.55f) return mix(white, bright, distance / 0.55f);
    return mix(bright, {0.68f, 0.75f, 0.88f}, std::min((distance - 0.55f) / 0.45f, 1.0f));
}

void draw_body(const BallPen& pen) {
    const float x = pen.centre.x;
    const float y = pen.centre.y;
    // One px more on each side leaves room for the soft edge.
    PixelBox box = pixel_box(pen.target, x - pen.rx - 1, y - pen.ry - 1, x + pen.rx + 1, y + pen.ry + 1);
    if (pen.snow) box.y1 = std::min(box.y1, to_whole<int>(std::floor(*pen.snow)) + 1);
    const float radius = std::min(pen.rx, pen.ry);
    paint(pen.target, box, [&](Vec2 pixel) {
        const float u = (pixel.x - x) / pen.rx;
        const float v = (pixel.y - y) / pen.ry;
        // Turns the distance to the edge from radii into px, using the smaller radius. The edge
        // itself gets half cover; with a radius of 20, a pixel at 0.99 radii gets 0.01 * 20 + 0.5
        // = 0.7.
        const float cover = clamp_to((1 - std::sqrt(u * u + v * v)) * radius + 0.5f, 0, 1);
        if (!(cover > 0)) return Ink{};
        // The brightest spot is at (-0.24, -0.28) in radii. The middle of the ball is 0.37 away,
        // which becomes 0.34 and so still falls in the white ramp.
        const float from_light = std::sqrt((u + 0.24f) * (u + 0.24f) + (v + 0.28f) * (v + 0.28f)) / 1.1f;
        return Ink{snow_colour(from_light), cover};
    });
}

void draw_speckles(const BallPen& pen, const Snowball& ball) {
    for (const SnowSpeckle& speckle : ball.speckles) {
        // Speckles turn with the ball, while the light in draw_body stays where it is; that is
        // what makes rolling visible.
        const float angle = speckle.angle + ball.roll_angle;
        const Vec2 place = pen.at(std::cos(angle) * speckle.distance, std::sin(angle) * speckle.distance);
        // The body is cut at the snow line, so speckles below it would float on the snow.
        if (pen.snow && place.y > *pen.snow) continue;
        fill_disc(pen.target, place, pen.part(speckle.size, 0.6f), {0.66f, 0.73f, 0.87f}, speckle.alpha);
    }
}

// The middle ball of a snowman.

void draw_buttons(const BallPen& pen) {
    const float radius = pen.part(0.075f, 0.85f);
    for (const float y : {-0.35f, -0.02f, 0.31f}) {
        const Vec2 place = pen.at(0, y);
        pen.round(place, radius, coal);
        fill_disc(pen.target, place - Vec2{radius, radius} * 0.28f, std::max(0.32f * radius, 0.4f * pen.scale), white,
                  0.7f * pen.alpha);
    }
}

void draw_arms(const BallPen& pen) {
    const float width = pen.part(0.052f, 0.8f);
    for (const float side : {-1.0f, 1.0f}) {
        const Vec2 shoulder = pen.at(0.85f * side, -0.15f);
        // A bluish dent under the root of the arm; it has to precede the capsule that covers its
        // middle.
        fill_disc(pen.target, shoulder, 1.25f * width, {0.44f, 0.56f, 0.74f}, 0.38f * pen.alpha);
        fill_shaded_capsule(pen.target, shoulder, 1.15f * width, pen.at(1.75f * side, -0.65f), 0.7f * width, twig,
                            pen.alpha);
        // The side twig starts at (1.4, -0.45), practically on the main branch, which passes y =
        // -0.456 at that x.
        fill_shaded_capsule(pen.target, pen.at(1.4f * side, -0.45f), 0.85f * width, pen.at(1.55f * side, -0.85f),
                            0.55f * width, twig, pen.alpha);
    }
}

// Its face.

struct Face {
    SnowmanFace kind = SnowmanFace::Content;
    double time = 0;  // s since it changed
    float fresh = 1;  // 0..1 while it appears
    // Brows and eyes are measured in this unit, so they grow together.
    float eye = 1;    // radius of an eye, px
};

void draw_open_eye(const BallPen& pen, Vec2 place, float radius) {
    fill_shaded_ellipse(pen.target, place, radius, 1.05f * radius, 0, eye, pen.alpha);
    fill_disc(pen.target, place - Vec2{radius, radius} * 0.28f, std::max(0.34f * radius, 0.45f * pen.scale), white,
              0.85f * pen.alpha);
}

void draw_closed_eye(const BallPen& pen, Vec2 place, float size) {
    const float width = std::max(0.55f * size, 0.8f * pen.scale);
    const Vec2 top = place - Vec2{0, 0.55f * size};
    for (const float side : {-1.25f, 1.25f}) {
        // Two strokes meet in the raised top and form an arch: for a size of 4 the feet are 5 px
        // to each side and 1.8 px below the eye's place.
        draw_line(pen.target, place + Vec2{side, 0.45f} * size, top, width, closed_eye, pen.alpha);
    }
}

// `side` points away from the middle of the face.
void draw_brow(const BallPen& pen, const Face& face, Vec2 eye_place, float side) {
    const Vec2 line = eye_place - Vec2{0, 2 * face.eye};
    // The inner end rises as the expression appears. Unless the face is surprised, the outer end
    // stays at 0.35, which gives the worried slant.
    const float lift = -0.9f * face.fresh;
    const bool flat = face.kind == SnowmanFace::Surprised;
    const Vec2 inner = flat ? Vec2{-1.1f, lift + 0.2f} : Vec2{-0.2f, lift};
    const Vec2 outer = flat ? Vec2{1.1f, lift + 0.2f} : Vec2{1.4f, 0.35f};
    // Multiplying x by the side mirrors the brow, so the inner end faces the nose on both eyes.
    const auto at = [&](Vec2 offset) { return line + Vec2{offset.x * side, offset.y} * face.eye; };
    draw_line(pen.target, at(inner), at(outer), pen.part(0.05f, 0.8f), brow, pen.alpha * face.fresh);
}

void draw_eyes(const BallPen& pen, const Face& face) {
    for (const float side : {-1.0f, 1.0f}) {
        const Vec2 place = pen.at(0.3f * side, -0.2f);
        switch (face.kind) {
            case SnowmanFace::Surprised:
                draw_open_eye(pen, place, (1 + 0.35f * face.fresh) * face.eye);
                draw_brow(pen, face, place, side);
                break;
            case SnowmanFace::Sad: {
                // The brow gets the lowered place as well, so that it keeps its distance from the
                // eye.
                const Vec2 lower = place + Vec2{0, 0.35f * face.eye};
                draw_open_eye(pen, lower, face.eye);
                draw_brow(pen, face, lower, side);
                break;
            }
            case SnowmanFace::Delighted:
                draw_closed_eye(pen, place, face.eye);
                break;
            case SnowmanFace::Nervous:
                draw_open_eye(pen, place, 1.08f * face.eye);
                draw_brow(pen, face, place, side);
                break;
            default:
                draw_open_eye(pen, place, face.eye);
        }
    }
}

void draw_nose(const BallPen& pen, bool lost) {
    if (lost) {
        // Without the carrot only a bluish hole remains.
        fill_disc(pen.target, pen.at(0.06f, 0.07f), pen.part(0.07f, 0.7f), {0.62f, 0.7f, 0.84f}, 0.55f * pen.alpha);
    } else {
        draw_carrot(pen.target, pen.at(0.4f, 0.05f), pen.rx, pen.ry, 0, pen.scale, pen.alpha);
    }
}

void draw_mouth(const BallPen& pen, const Face& face) {
    const float dot = pen.part(0.052f, 0.7f);
    const auto smile = [&](float spread) {
        for (int k = 0; k < 5; ++k) {
            // The middle dot is at 1.5 pi, the lowest point, at y = 0.05 + 0.42 = 0.47. With a
            // spread of 0.15 the outer dots are at 1.2 and 1.8 pi, at x = ±0.34 and y = 0.3, so
            // the corners turn up. A larger spread makes the grin wider.
            const float angle = (1.5f + (static_cast<float>(k) - 2) * spread) * pi;
            pen.round(pen.at(0.42f * std::cos(angle), 0.05f - 0.42f * std::sin(angle)), dot, coal);
        }
    };
    switch (face.kind) {
        case SnowmanFace::Surprised: {
            const float open = (0.1f + 0.05f * face.fresh) * std::min(pen.rx, pen.ry);
            for (int k = 0; k < 7; ++k) {
                const float angle = two_pi * static_cast<float>(k) / 7;
                const Vec2 offset{open * std::cos(angle), 1.15f * open * std::sin(angle)};
                // The ring is measured in px from the smaller radius, so a squashed ball does not
                // flatten the open mouth.
                pen.round(pen.at(0, 0.4f) + offset, 0.9f * dot, coal);
            }
            break;
        }
        case SnowmanFace::Sad:
            for (int k = 0; k < 5; ++k) {
                // Angles run from 0.18 to 0.82 pi: the middle dot is highest at y = 0.38 and the
                // corners hang at about 0.5.
                const float angle = (0.18f + 0.16f * static_cast<float>(k)) * pi;
                pen.round(pen.at(0.38f * std::cos(angle), 0.64f - 0.26f * std::sin(angle)), dot, coal);
            }
            break;
        case SnowmanFace::Nervous: {
            // Wrapped as a double before the cast, since a float would lose the small steps once
            // the time is large. A full turn is one period of the sine, so the wave does not jump.
            const auto phase = static_cast<float>(std::fmod(6 * face.time, 2 * std::numbers::pi));
            for (const float u : {-0.5f, -0.25f, 0.0f, 0.25f, 0.5f}) {
                const float y = 0.42f + 0.12f * u * u + 0.035f * std::sin(phase + 9 * u);
                pen.round(pen.at(0.62f * u, y), 0.92f * dot, coal);
            }
            break;
        }
        case SnowmanFace::Delighted:
            smile(0.18f);
            break;
        default:
            smile(0.15f);
    }
}

void draw_cheeks(const BallPen& pen, const Face& face) {
    for (const float x : {-0.48f, 0.48f}) {
        draw_glow(pen.target, pen.at(x, 0.08f), 0.2f * std::min(pen.rx, pen.ry), {1, 0.5f, 0.58f},
                  0.85f * pen.alpha * face.fresh, 0.35f);
    }
}

float fraction(double value) {
    // Subtracts as a double to keep the precision of long times; because of the floor, negative
    // values wrap upwards too, -0.25 to 0.75.
    return static_cast<float>(value - std::floor(value));
}

void draw_sweat(const BallPen& pen, const Face& face) {
    // One drop takes 1 / 0.6 = 1.67 s to slide 0.45 radii down, fading to 40 % before the next
    // begins at the top.
    const float run = fraction(0.6 * face.time);
    const float size = pen.part(0.09f, 1.2f);
    const Vec2 place = pen.at(-0.78f, -0.05f + 0.45f * run);
    const float alpha = pen.alpha * (1 - 0.6f * run);
    fill_triangle(pen.target, place - Vec2{0.85f * size, 0}, place + Vec2{0.85f * size, 0},
                  place - Vec2{0, 2.1f * size}, sweat, alpha);
    fill_soft_disc(pen.target, place + Vec2{0, 0.25f * size}, size, sweat, alpha);
    fill_soft_disc(pen.target, place - Vec2{0.3f * size, 0}, 0.35f * size, white, alpha);
}

void draw_hearts(const BallPen& pen, const Face& face) {
    const float radius = std::min(pen.rx, pen.ry);
    // Between 2.2 and 6 px at scale 1: a radius of 20 gives 4.4.
    const float size = clamp_to(0.22f * radius, 2.2f * pen.scale, 6 * pen.scale);
    for (int k = 0; k < 3; ++k) {
        const float side = k == 1 ? -1.0f : 1.0f;
        // The hearts are a third of a cycle apart, so they rise one after the other; a cycle lasts
        // about 2.2 s.
        const float rise = fraction(0.45 * face.time + k / 3.0);
        const float sway = 0.12f * radius * std::sin(7 * rise + static_cast<float>(k));
        const Vec2 place = pen.at(side * (0.75f + 0.25f * rise), -(0.6f + 1.6f * rise)) + Vec2{sway, 0};
        // Zero at both ends of the rise, which hides the jump back to the start. At 0.075 the
        // factor is 0.925 * 0.5 = 0.46.
        draw_heart(pen.target, place, size, (1 - rise) * std::min(rise / 0.15f, 1.0f) * pen.alpha * face.fresh);
    }
}

// Its scarf.

void draw_scarf_tail(const BallPen& pen, const ScarfColours& colours, float width) {
    const auto& [wool, stripe] = colours;
    const Vec2 bend = pen.at(0.5f, 1.18f);
    const Vec2 end = pen.at(0.46f, 1.46f);
    fill_shaded_capsule(pen.target, pen.at(0.38f, 0.86f), 0.96f * width, bend, width, wool, pen.alpha);
    // Begins with the width at which the upper piece ends, so the bend shows no step.
    fill_shaded_capsule(pen.target, bend, width, end, 1.05f * width, wool, pen.alpha);
    const Vec2 middle = pen.at(0.5f, 1.26f);
    draw_line(pen.target, middle - Vec2{0.82f * width, 0}, middle + Vec2{0.82f * width, 0},
              std::max(0.42f * width, 0.6f * pen.scale), stripe, 0.9f * pen.alpha);

    const float length = std::max(1.2f * pen.scale, 0.14f * pen.ry);
    for (const float side : {-1.0f, 0.0f, 1.0f}) {
        const Vec2 top = end + Vec2{0.5525f * side, 0.75f} * width;
        // Three threads spread slightly outwards from the end of the tail; the middle one takes
        // the stripe's colour.
        draw_line(pen.target, top, top + Vec2{0.26f * pen.scale * side, length}, std::max(0.55f * pen.scale, 0.55f),
                  side == 0 ? stripe : wool.light, 0.9f * pen.alpha);
    }
}

void draw_scarf(const BallPen& pen, bool blue) {
    const ScarfColours& colours = blue ? blue_scarf : red_scarf;
    // Only the blue scarf has least sizes in px: at scale 1 and a radius of 6 its width is 1.1
    // instead of 0.78, while the red one is 0.84.
    const float height = blue ? std::max(1.3f * pen.scale, 0.15f * pen.ry) : 0.16f * pen.ry;
    const float width = blue ? std::max(1.1f * pen.scale, 0.13f * pen.rx) : 0.14f * pen.rx;
    constexpr Rgb shadow{0.42f, 0.54f, 0.74f};
    // Both shades are the same, which makes the shadow flat.
    fill_shaded_ellipse(pen.target, pen.at(0, 0.94f), 0.86f * pen.rx, 0.95f * height, 0, {shadow, shadow},
                        0.36f * pen.alpha);
    // The tail goes before the band, which hides its upper end; the knot comes last and covers
    // where they join.
    draw_scarf_tail(pen, colours, width);
    fill_shaded_ellipse(pen.target, pen.at(0, 0.82f), 0.86f * pen.rx, 1.05f * height, 0, colours.wool, pen.alpha);
    for (const float x : {-0.46f, -0.05f, 0.34f}) {
        draw_line(pen.target, pen.at(x - 0.04f, 0.7f), pen.at(x + 0.04f, 0.94f), pen.part(0.07f, 0.65f), colours.stripe,
                  0.85f * pen.alpha);
    }
    fill_shaded_ellipse(pen.target, pen.at(0.38f, 0.86f), 1.15f * width, 0.98f * height, 0.12f, colours.wool,
                        pen.alpha);
}

void draw_head(const BallPen& pen, const Snowball& ball) {
    // The kind's number is the bit to test: flags of 5 have bits 0 and 2 set.
    const auto lost = [&](LooseItemKind kind) { return ball.accessory_flags >> static_cast<unsigned>(kind) & 1; };
    // Limited before the cast, so that a very long time still fits a float. The expression is
    // halfway there after 0.1 s and complete after 0.2 s.
    const float fresh = clamp_to(static_cast<float>(std::min(ball.expression_time, 1.0)) / 0.2f, 0, 1);
    const Face face{ball.expression, ball.expression_time, fresh, pen.part(0.095f, 1)};
    if (face.kind == SnowmanFace::Delighted) draw_cheeks(pen, face);
    draw_eyes(pen, face);
    draw_nose(pen, lost(LooseItemKind::Nose));
    draw_mouth(pen, face);
    if (!lost(LooseItemKind::Scarf)) draw_scarf(pen, ball.scarf_color == 1);
    if (ball.hat != SnowmanHat::None && !lost(LooseItemKind::Hat)) {
        constexpr Rgb shadow{0.5f, 0.62f, 0.8f};
        fill_shaded_ellipse(pen.target, pen.at(0, -0.64f), 0.82f * pen.rx, 0.14f * pen.ry, 0, {shadow, shadow},
                            0.34f * pen.alpha);
        // The hat sits at 0.76 radii above the centre and takes the ball's radii as its width and
        // height, so it is squashed along with the head.
        const Vec2 brim = pen.at(0, -0.76f);
        draw_snowman_hat(pen.target, ball.hat, ball.hat_color, brim.x, brim.y, pen.rx, pen.ry, 0, pen.scale, pen.alpha);
    }
    // Drops and hearts follow scarf and hat so that neither covers them.
    if (face.kind == SnowmanFace::Nervous) draw_sweat(pen, face);
    if (face.kind == SnowmanFace::Delighted) draw_hearts(pen, face);
}

void draw_pop_twinkle(const BallPen& pen, float g) {
    // Lasts from g = 0.66 to 0.98 and is brightest at 0.82, turning further all the while.
    if (g < 0.66f || g > 0.98f) return;
    const float q = (g - 0.66f) / 0.32f;
    draw_sparkle(pen.target, pen.at(0.95f, -1.45f), std::max(7.5f * pen.scale, 0.85f * pen.rx),
                 0.95f * clamp_to(std::sin(pi * q), 0, 1), 1.4f * q);
}

}  // namespace

void draw_snowman(const PixelBuffer& target, const Snowball& ball, float scale) {
    if (ball.hidden || (ball.pop_state && ball.pop_delay > 0)) return;
    const BallPen pen = pen_for(target, ball, scale);
    // Must precede all drawing, which relies on finite radii above zero.
    if (!target.drawable() || !can_be_seen(pen)) return;

    // Balls higher up in a stack cast no shadow of their own. The shadow takes its width before
    // scaling, hence the division by scale, which the last condition keeps away from zero.
    if (ball.on_ground && !ball.pop_state && !ball.stacked && scale > 0.01f) {
        draw_ground_shadow(target, pen.at(0, 0.96f), 1.05f * pen.rx / scale, scale, 0);
    }
    draw_trail(pen, ball);
    // A bluish rim that shows 0.9 px around the body at scale 1.
    fill_soft_disc(target, pen.centre, std::max(pen.rx, pen.ry) + 0.9f * scale, {0.4f, 0.5f, 0.68f}, 0.3f);
    // With the snow line above the first row, no part of the ball can show.
    if (pen.snow && *pen.snow < 0) return;
    draw_body(pen);
    draw_speckles(pen, ball);
    if (pen.alpha > 0.01f && ball.role == SnowballRole::Body) {
        draw_buttons(pen);
        draw_arms(pen);
    }
    if (pen.alpha > 0.01f && ball.role == SnowballRole::Head) draw_head(pen, ball);
    // Not tied to pen.alpha, because the sparkle starts slightly before the face does.
    if (ball.pop_state && ball.role == SnowballRole::Head) draw_pop_twinkle(pen, pop_progress(ball));
}
