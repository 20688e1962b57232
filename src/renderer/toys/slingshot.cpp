/*
 * Draws the slingshot with its bells, pellets, aiming dots and hit word from a toy that it only
 * reads. draw_slingshot() uses one frame for the screen in logical units and another whose origin
 * is the lifted anchor, for the fork. The pouch is worked out once and shared by bands and
 * leather, so they meet at the same corners. Depth comes from painting order alone: bells, fork,
 * bands, pouch, pellets, word. draw_band() is the exception in its units, as it takes pixels.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/lines.h"
#include "draw/outlines.h"
#include "draw/pixel_font.h"
#include "renderer/effects/things.h"
#include "renderer/fox_and_visitors/part_frame.h"
#include "renderer/toys/toys.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>

namespace {

using enum PartShape;

constexpr Rgb white{1, 1, 1};
constexpr Rgb gold_light{1, 0.86f, 0.32f};
constexpr Rgb shadow{0.05f, 0.07f, 0.12f};
constexpr Rgb snow_rim{0.56f, 0.7f, 0.86f};
constexpr ShadeColors snowball{{0.99f, 1, 1}, {0.78f, 0.88f, 0.98f}};

constexpr ShadeColors flat(Rgb colour) {
    return {colour, colour};
}

// Falls to 0 as the time runs out and stays at 1 while more than `whole` is left. There is no
// lower limit, so callers first check that the time is above 0.
float share_left(float time, float whole) {
    return std::min(time / whole, 1.0f);
}

// Bells.

// clang-format off
constexpr FigurePart bell_back{Ellipse, {0, -2, 16.2f, 16.6f}, {{0.46f, 0.26f, 0.04f}, {0.3f, 0.16f, 0.02f}}, 0.96f};
// The ends of the capsule are the lower corners of the triangle in draw_bell(), so the brim closes
// the skirt.
constexpr std::array<FigurePart, 2> bell_body{{
    {Ellipse, {0, -2, 15, 15.4f},                 {{1.0f, 0.9f, 0.4f}, {0.78f, 0.52f, 0.08f}}},
    {Capsule, {-16.2f, 11.7f, 2.6f, 16.2f, 11.7f, 2.6f}, {{1.0f, 0.86f, 0.34f}, {0.66f, 0.42f, 0.06f}}},
}};
// The shine and the bow, kept apart from the body because the clapper is painted between them.
constexpr std::array<FigurePart, 6> bell_front{{
    {Line,    {-6.75f, -8.25f, -10.5f, 5.25f, 2.4f}, flat({1, 0.98f, 0.82f}), 0.75f},
    {Ellipse, {-6.5f, -16.5f, 6.2f, 3.8f, 0.3f},     {{0.98f, 0.26f, 0.3f}, {0.62f, 0.08f, 0.12f}}},
    {Ellipse, {6.5f, -16.5f, 6.2f, 3.8f, -0.3f},     {{0.98f, 0.26f, 0.3f}, {0.62f, 0.08f, 0.12f}}},
    {Capsule, {-6.5f, -15.5f, 1.8f, -4, -8, 1.3f},   {{0.92f, 0.2f, 0.24f}, {0.58f, 0.07f, 0.11f}}, 0.98f},
    {Capsule, {6.5f, -15.5f, 1.8f, 4, -8, 1.3f},     {{0.92f, 0.2f, 0.24f}, {0.58f, 0.07f, 0.11f}}, 0.98f},
    {Ellipse, {0, -16.5f, 3.2f, 2.8f},               {{1.0f, 0.36f, 0.36f}, {0.66f, 0.1f, 0.14f}}},
}};
// clang-format on

void draw_ribbon(const PartFrame& screen, const Slingshot& toy, size_t index) {
    constexpr Rgb red{0.9f, 0.18f, 0.22f};
    const HangingTarget& target = toy.targets[index];
    const float x = toy.targets_x + target.x_offset;
    if (toy.state == TargetState::Falling) {
        // The index shifts the phase, so the loose ribbons do not sway in step.
        const float sway = 4 * std::sin(static_cast<float>(index) + 0.02f * target.drop + toy.recoil_time);
        screen.line({x, toy.targets_y}, {x + sway, toy.targets_y + 26}, 2.2f, red, 0.9f);
        return;
    }
    const Vec2 top{x, toy.targets_y + target_rise(toy, target)};
    const float length = target.length - 17;
    // An angle of 0 points straight down and a positive one to the right. The ribbon stops 17
    // short of the target's length: a length of 60 gives 43.
    const Vec2 end = top + Vec2{std::sin(target.angle), std::cos(target.angle)} * length;
    // The wider dark line leaves an edge of 0.7 on each side of the red one.
    screen.line(top, end, 3.4f, {0.5f, 0.05f, 0.09f}, 0.95f);
    screen.line(top, end, 2, red, 0.98f);
}

void draw_bell(const PartFrame& bell, float swing) {
    // The back is 1.2 larger than the body in both radii and shows as a dark rim around it.
    draw_parts(bell, {&bell_back, 1});
    bell.triangle({0, -9}, {-16.2f, 11.7f}, {16.2f, 11.7f}, {0.86f, 0.6f, 0.1f}, 0.99f);
    draw_parts(bell, bell_body);
    // The clapper moves against the swing: at 0.5 it sits 3 to the left in the bell's own frame.
    bell.ellipse({-6 * swing, 14.25f}, 3.4f, 3.4f, {{0.78f, 0.54f, 0.12f}, {0.42f, 0.26f, 0.04f}});
    draw_parts(bell, bell_front);
}

void draw_sound(const PartFrame& screen, Vec2 centre, float flash) {
    constexpr int chords = 6;
    screen.glow(centre, 29, {1, 0.92f, 0.5f}, 0.4f * flash, 0.4f);
    // As the flash falls from 1 to 0 the ring widens from 23 to 39 while it fades, with a fainter
    // one 7 further out.
    const float inner = 23 + 16 * (1 - flash);
    for (const auto& [radius, alpha] : {std::pair{inner, 0.9f * flash}, std::pair{inner + 7, 0.6f * flash}}) {
        // Each arc is one radian long. Starting at -0.5 and 2.64 centres them on the right and on
        // the left.
        for (const float start : {-0.5f, 2.64f}) {
            for (int i = 0; i < chords; ++i) {
                const Vec2 from = turned({radius, 0}, start + static_cast<float>(i) / chords);
                const Vec2 to = turned({radius, 0}, start + static_cast<float>(i + 1) / chords);
                screen.line(centre + from, centre + to, 1.8f, {1, 0.88f, 0.4f}, alpha);
            }
        }
    }
}

void draw_targets(const PartFrame& screen, const Slingshot& toy) {
    // The glows have a loop of their own so that none is painted over a neighbouring bell.
    for (const HangingTarget& target : toy.targets) {
        if (!(toy.glow_time > 0) || !(target.flash > 0)) continue;
        screen.glow(target_centre(toy, target), 48, gold_light, 0.45f * share_left(toy.glow_time, 2.4f), 0.34f);
    }
    for (size_t i = 0; i < toy.targets.size(); ++i) {
        const HangingTarget& target = toy.targets[i];
        const Vec2 centre = target_centre(toy, target);
        draw_ribbon(screen, toy, i);
        // A bell without a finite place and angle is left out; its ribbon has already been drawn.
        if (std::isfinite(centre.x) && std::isfinite(centre.y) && std::isfinite(target.angle)) {
            // The frame turns by minus the angle because turning (0, 1) that way gives (sin, cos),
            // the direction of the ribbon. Bell and ribbon stay in line.
            draw_bell({screen.target, screen.at(centre), screen.scale, 1, -target.angle}, target.angle);
        }
        if (target.flash > 0.01f) draw_sound(screen, centre, std::min(target.flash, 1.0f));
    }
    if (toy.state != TargetState::Falling && toy.near_miss_time > 0) {
        // Reads target 1, so the toy needs at least two targets.
        screen.glow(target_centre(toy, toy.targets[1]), 70, {1, 0.72f, 0.25f},
                    0.22f * share_left(toy.near_miss_time, 1.6f), 0.34f);
    }
}

// The fork; places are from the middle between its prongs.

constexpr ShadeColors crotch_wood{{0.72f, 0.48f, 0.25f}, {0.36f, 0.2f, 0.09f}};
constexpr ShadeColors cut_wood{{0.9f, 0.68f, 0.42f}, {0.64f, 0.42f, 0.22f}};
constexpr Rgb groove{0.35f, 0.19f, 0.08f};

// A piece of wood whose radius may change from one end to the other.
struct Stick {
    Vec2 from;
    float from_radius;
    Vec2 to;
    float to_radius;
};

// clang-format off
constexpr std::array<Stick, 2> trunk{{
    {{0, 48}, 7.8f, {-0.5f, 28}, 7.1f},
    {{-0.5f, 28}, 7.1f, {0, 7}, 6.9f},
}};
// Each piece starts with the point and radius at which the one before ended, such as (-11.5, -5.5)
// with 5.7, so no step shows at the bends. The right arm mirrors the left; change both together.
constexpr std::array<Stick, 6> arms{{
    {{-2, 5.5f}, 6.2f, {-11.5f, -5.5f}, 5.7f},
    {{-11.5f, -5.5f}, 5.7f, {-22.5f, -18.5f}, 5.2f},
    {{-22.5f, -18.5f}, 5.2f, {-28.5f, -31}, 4.8f},
    {{2, 5.5f}, 6.2f, {11.5f, -5.5f}, 5.7f},
    {{11.5f, -5.5f}, 5.7f, {22.5f, -18.5f}, 5.2f},
    {{22.5f, -18.5f}, 5.2f, {28.5f, -31}, 4.8f},
}};
constexpr std::array<FigurePart, 4> wood_ends{{
    {Ellipse, {-28.5f, -31.6f, 3.6f, 2.3f}, cut_wood, 0.85f},
    {Ellipse, {28.5f, -31.6f, 3.6f, 2.3f},  cut_wood, 0.85f},
    {Ellipse, {1.2f, 36, 2.7f, 3.6f, 0.12f}, {{0.44f, 0.25f, 0.11f}, {0.28f, 0.15f, 0.06f}}, 0.74f},  // a knot
    {Ellipse, {1.2f, 36, 1.4f, 2, 0.12f},    {{0.26f, 0.14f, 0.06f}, {0.18f, 0.09f, 0.04f}}, 0.9f},
}};
// Order matters: shadow and blue rim come first, then the white heap, then the two smaller mounds
// on it.
constexpr std::array<FigurePart, 5> snow_at_foot{{
    {Ellipse, {0, 54.5f, 14, 3.2f},               {{0.42f, 0.56f, 0.74f}, {0.3f, 0.44f, 0.64f}}, 0.36f},
    {Ellipse, {0, 55, 20.4f, 6.4f},               {{0.52f, 0.66f, 0.82f}, {0.36f, 0.5f, 0.68f}}, 0.72f},
    {Ellipse, {0, 54.4f, 19.4f, 5.8f},            {{0.99f, 1, 1}, {0.76f, 0.86f, 0.96f}}, 0.98f},
    {Ellipse, {-8.5f, 54, 7.8f, 3.6f, -0.15f},    {{0.99f, 1, 1}, {0.82f, 0.9f, 0.98f}}, 0.95f},
    {Ellipse, {8, 54.2f, 7.2f, 3.4f, 0.15f},      {{0.97f, 0.99f, 1}, {0.78f, 0.88f, 0.97f}}, 0.95f},
}};

struct Groove {
    Vec2 from;
    Vec2 to;
    Rgb colour;
    float alpha;
};
constexpr std::array<Groove, 5> bark{{
    {{-3.6f, 47}, {-3.2f, 27}, {0.92f, 0.7f, 0.44f}, 0.4f},
    {{-1.5f, 48}, {-1.2f, 27.5f}, groove, 0.42f},
    {{3.4f, 46.5f}, {2.8f, 27}, groove, 0.42f},
    {{-1, 1}, {-20, -15}, groove, 0.38f},
    {{6.5f, 1}, {20, -15}, groove, 0.38f},
}};

struct Wrap {
    Vec2 from;
    Vec2 to;
    float half_width;
    float turns;
};
// The last two mirror each other and sit near the tops of the arms, where draw_bands() ties the
// bands.
constexpr std::array<Wrap, 3> wraps{{
    {{-0.3f, 9.5f}, {-0.5f, 25}, 7.6f, 2.2f},
    {{-23.6f, -20.8f}, {-26.8f, -27.6f}, 5.5f, 1.4f},
    {{23.6f, -20.8f}, {26.8f, -27.6f}, 5.5f, 1.4f},
}};
// clang-format on

void draw_sticks(const PartFrame& fork, std::span<const Stick> sticks) {
    for (const Stick& stick : sticks) {
        // Wood is painted straight onto the target, not through the frame, so places and radii are
        // turned into pixels here.
        draw_wood_stick(fork.target, fork.at(stick.from), stick.from_radius * fork.scale, fork.at(stick.to),
                        stick.to_radius * fork.scale, fork.scale);
    }
}

void draw_fork(const PartFrame& fork) {
    fork.ellipse({0, 52.2f}, 20.5f, 6.2f, {{0.95f, 0.98f, 1}, {0.72f, 0.83f, 0.95f}}, 0.94f);
    draw_sticks(fork, trunk);
    // Covers the joint of trunk and arms; it must come after the trunk and before the arms.
    fork.ellipse({0, 6}, 7.8f, 6.2f, crotch_wood, 0.96f);
    draw_sticks(fork, arms);
    for (const Groove& line : bark) {
        // At least 0.8 px wide, so the grooves do not vanish at small scales: at 0.5 they would be
        // only 0.475.
        draw_line(fork.target, fork.at(line.from), fork.at(line.to), std::max(0.95f * fork.scale, 0.8f), line.colour,
                  line.alpha);
    }
    draw_parts(fork, wood_ends);
    for (const Wrap& wrap : wraps) {
        draw_candy_stick(fork.target, fork.at(wrap.from), fork.at(wrap.to), wrap.half_width * fork.scale, wrap.turns,
                         fork.scale);
    }
    // Comes last to bury the foot of the trunk, which ends at 48 plus its radius of 7.8.
    draw_parts(fork, snow_at_foot);
}

void draw_gathered_snow(const PartFrame& fork, float snow) {
    if (!(snow > 0.01f)) return;
    // A slightly larger blue ellipse underneath makes the rim. It fades in with the snow, while
    // the white cap is nearly solid from the start and shows more snow by its size.
    const auto cap = [&](Vec2 place, float rx, float ry) {
        fork.ellipse(place + Vec2{0, 0.6f}, rx + 0.8f, ry + 0.7f, {{0.62f, 0.74f, 0.88f}, {0.5f, 0.62f, 0.78f}},
                     0.6f * snow);
        fork.ellipse(place, rx, ry, {white, {0.82f, 0.9f, 0.98f}}, 0.98f);
    };
    for (const float side : {-1.0f, 1.0f}) {
        // Caps rise as they grow, so they pile upwards instead of swelling down over the wood.
        // With snow at 1 this one is at -35 with radii 5.6 and 4; with almost none, at -32.5 with
        // 3 and 1.6.
        cap({28.5f * side, -32.5f - 2.5f * snow}, 3 + 2.6f * snow, 1.6f + 2.4f * snow);
        cap({19 * side, -17.5f - snow}, 2 + 2.2f * snow, 1 + 1.4f * snow);
    }
    cap({0, 5 - 2 * snow}, 4 + 4 * snow, 1.6f + 2.6f * snow);
    // Unlike the caps, the heap at the foot also grows more solid with the snow.
    fork.ellipse({0, 53 - 3 * snow}, 20 + 6 * snow, 4 + 5 * snow, {white, {0.8f, 0.88f, 0.97f}}, 0.9f * snow);
}

// Bands and pouch.

struct Pouch {
    Vec2 place;
    float angle = 0;
    float wobble = 0;  // of the bands after a shot

    // Takes a place in the pouch's own directions, so parts keep together when it turns.
    Vec2 along(float across, float down) const { return place + turned({across, down}, angle); }
    // Where a band is tied, -1 for the left and 1 for the right. The last unit down is added after
    // turning, so it is down on the screen at any angle.
    Vec2 corner(float side) const { return along(10 * side, 3) + Vec2{0, 1}; }
};

Pouch find_pouch(const Slingshot& toy, Vec2 anchor) {
    Pouch pouch{{toy.pouch_x, toy.pouch_y}};
    if (!toy.aiming) {
        // The anchor passed in is already lifted, so a resting pouch must rise by the same 16 per
        // lift as in draw_slingshot(). While aiming it stays exactly at the toy's own place.
        pouch.place.y -= 16 * toy.lift;
        if (toy.recoil_time > 0) {
            // It swings through the anchor and back, ever less.
            const float left = share_left(toy.recoil_time, 0.48f);
            // `left` goes from 1 to 0. The cosine starts at 1 and reaches 0 after two and a
            // quarter turns, and the square damps it: halfway through, 0.71 * 0.25 is about 0.18.
            // Both factors end at 0, so the pouch comes to rest without a jump.
            const float swing = std::cos((1 - left) * 4.5f * pi) * left * left;
            pouch.place = pouch.place + Vec2{toy.recoil_dx, toy.recoil_dy} * (0.28f * swing);
            pouch.wobble = 4.5f * swing;
        }
    }
    const Vec2 way = anchor - pouch.place;
    // Closer than 3 to the anchor the direction would flip at the smallest move, so the pouch
    // stays level. Pulled straight down, the way back is -pi / 2, and the added pi / 2 makes the
    // angle 0.
    if (length_of(way) > 3) pouch.angle = std::atan2(way.y, way.x) + pi / 2;
    return pouch;
}

void draw_bands(const PartFrame& screen, const Slingshot& toy, Vec2 anchor, const Pouch& pouch) {
    for (const float side : {-1.0f, 1.0f}) {
        const Vec2 tip = anchor + Vec2{26.2f * side, -27.2f};
        const Vec2 corner = pouch.corner(side);
        // A band 38 long counts as 1. The limits keep very short or long pulls from giving odd
        // widths.
        const float stretch = clamp_to(length_of(corner - tip) / 38, 0.72f, 2.9f);
        // Longer bands get thinner: 3.3 at a stretch of 1, about 1.9 at 2.9. At 0.72 it would be
        // 3.9 and is held at 3.5.
        const float width = clamp_to(3.3f / std::sqrt(stretch), 1.6f, 3.5f);
        // Only a slack band hangs: 2.9 at the shortest, nothing from a stretch of 1.18 on, and
        // nothing while aiming.
        const float sag = toy.aiming ? 0.0f : (1.18f - std::min(stretch, 1.18f)) * 6.2f;
        const Vec2 from = screen.at(tip);
        const Vec2 to = screen.at(corner);
        // The sign of the side makes the two bands bow in opposite directions after a shot.
        draw_band(screen.target, from.x, from.y, to.x, to.y, width * screen.scale, sag * screen.scale,
                  side * pouch.wobble * screen.scale, screen.scale);
    }
}

void draw_pouch_back(const PartFrame& screen, const Pouch& pouch) {
    // The larger dark ellipse is the edge of the leather painted over it.
    screen.ellipse(pouch.place + Vec2{0, 2.2f}, 11.4f, 6.2f, {{0.2f, 0.09f, 0.04f}, {0.14f, 0.06f, 0.03f}}, 0.96f,
                   pouch.angle);
    screen.ellipse(pouch.place + Vec2{0, 1.9f}, 10.2f, 5.2f, {{0.48f, 0.25f, 0.12f}, {0.28f, 0.14f, 0.06f}}, 0.99f,
                   pouch.angle);
}

void draw_loaded_pouch(const PartFrame& screen, const Pouch& pouch) {
    screen.disc(pouch.place, 10.6f, snow_rim, 0.92f);
    screen.ellipse(pouch.place, 9.8f, 9.6f, snowball);
    screen.soft_disc(pouch.place - Vec2{2.6f, 2.6f}, 3.2f, white, 0.92f);
    // The front of the leather goes over the lower part of the snowball, so that the ball seems to
    // sit inside.
    screen.ellipse(pouch.along(0, 4.4f) + Vec2{0, 1}, 10.5f, 3.2f, {{0.54f, 0.3f, 0.15f}, {0.28f, 0.14f, 0.06f}}, 0.99f,
                   pouch.angle);
    // The knots cover the places where the bands end, as both use corner().
    for (const float side : {-1.0f, 1.0f}) {
        const Vec2 knot = pouch.corner(side);
        screen.disc(knot, 1.7f, {0.24f, 0.11f, 0.05f}, 0.98f);
        screen.disc(knot - Vec2{0.3f, 0.3f}, 0.75f, {0.66f, 0.4f, 0.22f}, 0.9f);
    }
}

// Where the shot would fly.
void draw_aim(const PartFrame& screen, const Slingshot& toy) {
    constexpr int dots = 24;
    const Vec2 pouch{toy.pouch_x, toy.pouch_y};
    // The further the pouch is from the anchor, the faster the shot, and it flies back towards the
    // anchor.
    const Vec2 speed = (Vec2{toy.anchor_x, toy.anchor_y} - pouch) * shot_power(toy);
    for (int i = 1; i <= dots; ++i) {
        const auto n = static_cast<float>(i);
        const float time = 0.05f * n;
        // Start plus speed times time plus half the gravity times time squared. The 24 dots are
        // 0.05 apart in time and reach 1.2.
        const Vec2 place = pouch + speed * time + Vec2{0, pellet_gravity / 2 * time * time};
        const Vec2 pixel = screen.at(place);
        // The row ends at the first dot beyond the left, right or top edge. There is no test for
        // the bottom. A NaN place fails the comparisons and ends it too.
        if (!(pixel.x >= 0 && pixel.x <= static_cast<float>(screen.target.width) && pixel.y >= 0)) return;
        // From the first dot to the last the radius shrinks from 2.76 to 1.84 and the opacity
        // falls from about 0.75 to 0.03.
        screen.soft_disc(place, 2.8f - 0.04f * n, white, 0.78f * (1 - n / (dots + 1)));
    }
}

void draw_pellet(const PartFrame& screen, const Pellet& pellet) {
    const Vec2 place{pellet.x, pellet.y};
    screen.disc(place, Pellet::radius + 0.85f, snow_rim, 0.9f);
    screen.ellipse(place, Pellet::radius, Pellet::radius, snowball);
    screen.soft_disc(place - Vec2{2.2f, 2.2f}, 0.34f * Pellet::radius, white, 0.92f);
}

// The word of the last hit.

float pop_scale(float age) {
    // Grows from 0.78 to 1.08, a little too large, then settles at 1. The pieces meet at 1.08 and
    // 1, so the size never jumps.
    if (age < 0.12f) return 0.78f + 0.3f * age / 0.12f;
    if (age < 0.25f) return 1.08f - 0.08f * (age - 0.12f) / 0.13f;
    return 1;
}

void draw_popup(const PartFrame& screen, const Slingshot& toy, Vec2 anchor) {
    if (!std::isfinite(toy.popup_time) || !(toy.popup_time > 0)) return;
    const float fade = share_left(toy.popup_time, 0.35f);
    // A share of the word's life, not a time: it stays 0 while more than 1.6 is left, and 0.8 left
    // gives 0.5. The fade takes up the last 0.35 only.
    const float age = 1 - share_left(toy.popup_time, 1.6f);
    const float pop = pop_scale(age);
    const std::string_view text = toy.popup_text.empty() ? "Hit!" : toy.popup_text;
    // A word that already holds an 'x' gets no count beside it, and neither does a combo of 1 or
    // less.
    const bool shows_row = toy.combo > 1 && text.find('x') == std::string_view::npos;
    const std::string row = shows_row ? "x" + std::to_string(toy.combo) : "";

    const float cell = 1.75f * pop;
    // The count starts after the word and a gap of 7, which grows and shrinks with the pop like
    // the letters.
    const float row_start = measure_text(text, cell) + (shows_row ? 7 * pop : 0.0f);
    const float width = row_start + measure_text(row, cell);
    const float half_w = 10 * pop + width / 2;
    const float half_h = 12.5f * pop;
    const float right = static_cast<float>(screen.target.width) / screen.scale - 8 - half_w;
    // Floats up by 18 during its life, from 54 above the anchor to 72, but the box stays at least
    // 8 below the top of the screen.
    const Vec2 centre{clamp_to(anchor.x + 24, 8 + half_w, right), std::max(8 + half_h, anchor.y - 54 - 18 * age)};

    const auto box = [&](float down, float wider, Rgb colour, float alpha) {
        // The corner equals half the height, so the box has round ends however much wider it is
        // made.
        fill_round_rect(screen.target, screen.at(centre + Vec2{0, down}), (half_w + wider) * screen.scale,
                        (half_h + wider) * screen.scale, (half_h + wider) * screen.scale, colour, alpha * fade);
    };
    box(1.6f, 1.2f, {0.02f, 0.03f, 0.07f}, 0.32f);
    // A gold rim goes with a combo count, a blue one with a plain word.
    box(0, 1.1f, shows_row ? Rgb{0.98f, 0.76f, 0.24f} : Rgb{0.48f, 0.78f, 0.98f}, 0.85f);
    box(0, 0, {0.09f, 0.11f, 0.2f}, 0.88f);

    const auto write = [&](std::string_view words, float start, Rgb colour, float alpha) {
        // `start` counts from the left end of the whole line, and taking off half the width
        // centres word and count together.
        const Vec2 place = centre + Vec2{start - width / 2, -0.35f * cell};
        const float cell_px = cell * screen.scale;
        draw_text(screen.target, words, screen.at(place + Vec2{1, 1}), cell_px, screen.scale, {0.02f, 0.03f, 0.06f},
                  0.58f * fade);
        draw_text(screen.target, words, screen.at(place), cell_px, screen.scale, colour, alpha * fade);
    };
    write(text, 0, {0.98f, 0.99f, 1}, 0.98f);
    if (!shows_row) return;
    write(row, row_start, {1, 0.84f, 0.24f}, 0.99f);
    screen.sparkle(centre + Vec2{half_w - 2, 2 - half_h}, 4.2f * pop, 0.85f * fade, 4 * age);
}

}  // namespace

void draw_band(const PixelBuffer& target, float ax, float ay, float bx, float by, float width, float sag, float bulge,
               float scale) {
    // Six straight pieces stand for the curve, which takes seven points.
    constexpr int pieces = 6;
    const Vec2 from{ax, ay};
    const Vec2 way = Vec2{bx, by} - from;
    // The bulge pushes across the band and the sag straight down. Dividing by at least 1 avoids a
    // division by zero when both ends are at the same place.
    const Vec2 bend = Vec2{-way.y, way.x} * (bulge / std::max(length_of(way), 1.0f)) + Vec2{0, sag};
    std::array<Vec2, pieces + 1> curve;
    for (size_t i = 0; i < curve.size(); ++i) {
        const float t = static_cast<float>(i) / pieces;
        // The sine is 0 at both ends, so they stay where they are tied. A sixth of the way along
        // the curve has half the bend, in the middle all of it.
        curve[i] = from + way * t + bend * std::sin(pi * t);
    }
    // The whole dark edge is painted before any of the light band. In a single loop the edge of
    // each piece would cover the end of the one before it.
    for (size_t i = 0; i < pieces; ++i) {
        draw_line(target, curve[i], curve[i + 1], width + 1.15f * scale, {0.34f, 0.18f, 0.08f}, 0.92f);
    }
    const Vec2 up{0, -0.35f * scale};
    for (size_t i = 0; i < pieces; ++i) {
        draw_line(target, curve[i], curve[i + 1], width, {0.85f, 0.56f, 0.24f}, 0.99f);
        // A thin light streak, shifted up on the screen, gives the band its shine.
        draw_line(target, curve[i] + up, curve[i + 1] + up, 0.38f * width, {0.96f, 0.74f, 0.42f}, 0.55f);
    }
}

void draw_slingshot(const PixelBuffer& target, const Slingshot& toy, float scale) {
    if (!toy.enabled || toy.put_away) return;
    const PartFrame screen(target, {}, scale, 1);
    const float lift = 16 * toy.lift;
    // The toy's anchor is where it stands; this one moves up with it, and fork, bands and resting
    // pouch all follow it.
    const Vec2 anchor{toy.anchor_x, toy.anchor_y - lift};
    const PartFrame fork(target, screen.at(anchor), scale, 1);
    const Pouch pouch = find_pouch(toy, anchor);

    draw_targets(screen, toy);
    // The fork's own shadow below moves up with its frame. Once lifted by more than 0.5, a second
    // one stays where the fork stood.
    if (lift > 0.5f) screen.ellipse({toy.anchor_x, toy.anchor_y + 57.5f}, 22, 3.6f, flat(shadow), 0.34f);
    fork.ellipse({0, 57.5f}, 26, 3.6f, flat(shadow), 0.34f);
    draw_fork(fork);
    draw_gathered_snow(fork, slingshot_snow(toy));
    draw_bands(screen, toy, anchor, pouch);
    draw_pouch_back(screen, pouch);
    // Painted between the back of the pouch and the snowball, so the loaded ball covers the start
    // of the dots.
    if (toy.aiming) draw_aim(screen, toy);
    draw_loaded_pouch(screen, pouch);
    for (const Pellet& pellet : toy.pellets) draw_pellet(screen, pellet);
    draw_popup(screen, toy, anchor);
}
