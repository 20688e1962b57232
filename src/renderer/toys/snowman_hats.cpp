/*
 * Draws the hat of a snowman into a pixel buffer. The entry function packs place, size, angle,
 * scale and alpha into a HatPen and hands it to the drawing function of the chosen hat. Those give
 * points as shares of the hat's width and height, which the pen turns into px, and the pen's alpha
 * weakens each shape. Shapes are painted from back to front, so the order of the calls decides
 * what covers what.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/discs.h"
#include "draw/lines.h"
#include "draw/shaded.h"
#include "renderer/toys/toys.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr Rgb white{1, 1, 1};

struct BeanieColours {
    Rgb main;
    Rgb accent;
};

constexpr std::array<BeanieColours, 6> beanies{{
    {{0.8f, 0.2f, 0.3f}, {0.98f, 0.94f, 0.86f}},
    {{0.18f, 0.52f, 0.38f}, {0.96f, 0.9f, 0.74f}},
    {{0.92f, 0.68f, 0.18f}, {0.4f, 0.24f, 0.16f}},
    {{0.36f, 0.62f, 0.9f}, {0.98f, 0.98f, 1}},
    {{0.56f, 0.36f, 0.7f}, {0.96f, 0.86f, 0.94f}},
    {{0.96f, 0.48f, 0.38f}, {1, 0.92f, 0.8f}},
}};

// Points are parts of the hat's width and height from the middle of its brim, turned with it.
struct HatPen {
    // Held by reference, so a pen must not outlive the buffer it was made for.
    const PixelBuffer& target;
    Vec2 brim;
    float w = 0;
    float h = 0;
    float angle = 0;
    float scale = 1;
    float alpha = 1;

    // Negative y points up: with no angle, at(0, -1) lies one full height above the brim.
    Vec2 at(float x, float y) const { return brim + turned({x * w, y * h}, angle); }
    // Taking the smaller side keeps details in proportion on narrow or flat hats, and the floor
    // keeps them visible on tiny ones. At scale 1, part(0.25, 2) gives 5 px for a 20 by 20 hat,
    // but 2 px instead of 1 for a 4 by 4 one.
    float part(float share, float least) const { return std::max(share * std::min(w, h), least * scale); }

    // Sizes are px.
    void ellipse(Vec2 place, float rx, float ry, ShadeColors colours, float strength = 1, float turn = 0) const {
        fill_shaded_ellipse(target, place, rx, ry, angle + turn, colours, strength * alpha);
    }
    void box(float y, float half_w, float half_h, float corner, ShadeColors colours) const {
        // Unlike at(), this leaves the centre unturned and passes the angle along with the brim as
        // the pivot; turning the centre here as well would turn it twice.
        fill_shaded_round_box(target, brim + Vec2{0, y * h}, half_w * w, half_h * h, corner * std::min(w, h), angle,
                              brim, colours, alpha);
    }
    void line(Vec2 from, Vec2 to, float width, Rgb colour, float strength) const {
        draw_line(target, at(from.x, from.y), at(to.x, to.y), width, colour, strength * alpha);
    }
    void shine(Vec2 place, float offset, float radius, float strength) const {
        // The offset is in px and ignores the hat's angle, so the highlight stays at the upper
        // left however the hat leans.
        fill_disc(target, place - Vec2{offset, offset}, radius, white, strength * alpha);
    }
};

void draw_stocking_cap(const HatPen& hat) {
    constexpr ShadeColors fur{white, {0.82f, 0.9f, 0.98f}};
    const Vec2 peak = hat.at(-0.1f, -0.72f);
    const Vec2 tip = hat.at(-0.38f, -1.18f);
    fill_triangle(hat.target, hat.at(-0.76f, 0), hat.at(0.76f, 0), peak, {0.88f, 0.16f, 0.18f}, hat.alpha);
    // Shares the peak and the right corner with the triangle before it, which puts the right side
    // of the cap in shade. It has to come second to be seen.
    fill_triangle(hat.target, hat.at(0.04f, 0), hat.at(0.76f, 0), peak, {0.64f, 0.08f, 0.11f}, 0.75f * hat.alpha);
    fill_shaded_capsule(hat.target, peak, std::max(0.28f * hat.w, 2 * hat.scale), tip,
                        std::max(0.12f * hat.w, hat.scale), {{0.94f, 0.22f, 0.24f}, {0.66f, 0.09f, 0.13f}}, hat.alpha);
    // The fur comes after the cap and hides its straight lower edge; the four softer tufts on top
    // break up the outline of the ellipse.
    hat.ellipse(hat.brim, 0.9f * hat.w, std::max(1.6f * hat.scale, 0.2f * hat.h), {white, {0.78f, 0.86f, 0.96f}});
    for (const float x : {-0.62f, -0.22f, 0.22f, 0.62f}) {
        hat.ellipse(hat.at(x, 0), 0.24f * hat.w, std::max(1.6f * hat.scale, 0.21f * hat.h), fur, 0.85f);
    }
    const float pompom = hat.part(0.25f, 2);
    // Painted last, so that the pompom covers the round end of the capsule at the tip.
    hat.ellipse(tip, pompom, pompom, {white, {0.76f, 0.86f, 0.96f}});
    hat.shine(tip, 0.25f * pompom, 0.35f * pompom, 0.9f);
}

void draw_holly(const HatPen& hat) {
    constexpr ShadeColors leaf{{0.3f, 0.7f, 0.38f}, {0.1f, 0.4f, 0.2f}};
    const float length = std::max(0.15f * hat.w, 1.4f * hat.scale);
    const float width = std::max(0.065f * hat.h, 0.8f * hat.scale);
    // The leaves mirror each other about x = 0.3, where the berries are centred. Their turns of
    // -0.5 and 0.5 are added to the angle of the hat.
    hat.ellipse(hat.at(0.17f, -0.26f), length, width, leaf, 1, -0.5f);
    hat.ellipse(hat.at(0.43f, -0.26f), length, width, leaf, 1, 0.5f);
    for (const Vec2 berry : {Vec2{0.25f, -0.18f}, Vec2{0.35f, -0.18f}, Vec2{0.3f, -0.28f}}) {
        fill_soft_disc(hat.target, hat.at(berry.x, berry.y), hat.part(0.06f, 0.8f), {0.9f, 0.12f, 0.16f}, hat.alpha);
    }
}

void draw_top_hat(const HatPen& hat) {
    // Box heights are halves: this one reaches from -0.6 - 0.58 = -1.18 to -0.02, so its foot ends
    // just above the middle of the brim.
    hat.box(-0.6f, 0.52f, 0.58f, 0.08f, {{0.34f, 0.35f, 0.42f}, {0.1f, 0.1f, 0.14f}});
    hat.box(-1.02f, 0.56f, 0.14f, 0.1f, {{0.38f, 0.39f, 0.46f}, {0.22f, 0.22f, 0.28f}});
    hat.line({-0.34f, -1.05f}, {-0.34f, -0.3f}, hat.part(0.07f, 0.7f), {0.7f, 0.74f, 0.84f}, 0.3f);
    hat.box(-0.2f, 0.53f, 0.11f, 0.03f, {{0.92f, 0.24f, 0.28f}, {0.58f, 0.08f, 0.13f}});
    draw_holly(hat);
    // The brim follows the crown, band and holly so that it overlaps the foot of the crown; only
    // its own streak of light goes on top.
    hat.ellipse(hat.brim, 0.92f * hat.w, std::max(0.13f * hat.h, 1.3f * hat.scale),
                {{0.3f, 0.31f, 0.38f}, {0.08f, 0.08f, 0.11f}});
    hat.line({-0.72f, -0.07f}, {0.4f, -0.07f}, hat.part(0.04f, 0.6f), {0.62f, 0.66f, 0.76f}, 0.35f);
}

void draw_wool_pompom(const HatPen& hat, Rgb wool) {
    const float radius = hat.part(0.26f, 2);
    const Vec2 place = hat.at(0, -1);
    for (int k = 0; k < 7; ++k) {
        const float angle = hat.angle + two_pi * static_cast<float>(k) / 7;
        // Seven tufts sit on a ring of 0.55 radii and are 0.55 radii wide themselves, so they
        // reach 1.1 radii. The ball over them ends at 0.85, which leaves a bumpy rim showing.
        const Vec2 tuft = place + Vec2{std::cos(angle), std::sin(angle)} * (0.55f * radius);
        fill_soft_disc(hat.target, tuft, 0.55f * radius, scaled(wool, 0.86f), hat.alpha);
    }
    hat.ellipse(place, 0.85f * radius, 0.85f * radius, {scaled(wool, 1.08f), scaled(wool, 0.8f)});
    hat.shine(place, 0.3f * radius, 0.3f * radius, 0.75f);
}

void draw_beanie(const HatPen& hat, const BeanieColours& colours) {
    const auto& [main, accent] = colours;
    // Spans -0.98 to 0.14 in height; the cuff below covers -0.16 to 0.2 and so hides the lower
    // end.
    hat.ellipse(hat.at(0, -0.42f), 0.8f * hat.w, 0.56f * hat.h, {scaled(main, 1.18f), scaled(main, 0.62f)});
    for (const float x : {-0.52f, -0.26f, 0.0f, 0.26f, 0.52f}) {
        // The ribs draw together towards the top: one that starts at x = 0.52 ends at 0.55 * 0.52
        // = 0.286.
        hat.line({x, -0.05f}, {0.55f * x, -0.86f}, hat.part(0.045f, 0.6f), scaled(main, 0.55f), 0.45f);
    }
    hat.line({-0.7f, -0.4f}, {0.7f, -0.4f}, hat.part(0.12f, 1), accent, 0.92f);
    hat.box(0.02f, 0.86f, 0.18f, 0.14f, {scaled(main, 1.05f), scaled(main, 0.66f)});
    for (int k = -4; k <= 4; ++k) {
        const float x = 0.18f * static_cast<float>(k);
        // Nine stitches from -0.72 to 0.72, inside the cuff's half width of 0.86.
        hat.line({x, -0.12f}, {x, 0.15f}, hat.part(0.035f, 0.5f), scaled(main, 0.5f), 0.4f);
    }
    draw_wool_pompom(hat, accent);
}

}  // namespace

void draw_snowman_hat(const PixelBuffer& target, SnowmanHat hat, uint8_t hat_color, float x, float y, float w, float h,
                      float angle, float scale, float alpha) {
    const HatPen pen{target, {x, y}, w, h, angle, scale, alpha};
    if (hat == SnowmanHat::None) return;
    if (hat == SnowmanHat::TopHat) return draw_top_hat(pen);
    // The remainder keeps every colour number inside the table: 7 picks entry 1.
    if (hat == SnowmanHat::Beanie) return draw_beanie(pen, beanies[hat_color % beanies.size()]);
    // Any value not handled above ends up here, too.
    draw_stocking_cap(pen);
}
