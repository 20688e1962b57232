/*
 * Draws a cookie, a fish or a carrot, each whole or with a bite gone. draw_thing settles frame,
 * size and opacity in a Plate and hands it to the painter for the kind. The painters lay a dark,
 * slightly larger shape under the coloured one to get an outline, and put the bitten flesh on
 * last.
 */
#include "renderer/companions/colours.h"
#include "renderer/props/painters.h"

#include <algorithm>
#include <array>

// Cookie, fish and carrot, whole or bitten.

namespace {

// A treat in its own px; `size` shrinks what is left after a bite.
struct Plate {
    // Only borrowed, so the frame must outlive the plate; draw_thing keeps both on its stack.
    const PartFrame& frame;
    // 1 when whole, 0.76 when bitten. Painters multiply by it themselves; coordinates without it
    // are meant in final size.
    float size;
    bool bitten;
    float alpha;
};

void draw_cookie(const Plate& plate) {
    constexpr std::array<Vec2, 4> whole{{{-3, -1.4f}, {2.6f, -1.2f}, {-0.8f, 1.6f}, {3.4f, 1.5f}}};
    constexpr std::array<Vec2, 2> left{{{-1.8f, -0.8f}, {1, 1.1f}}};
    constexpr ShadeColors crumb{{0.99f, 0.89f, 0.66f}, {0.86f, 0.64f, 0.34f}};
    const auto& [cookie, k, bitten, alpha] = plate;
    // A bitten cookie has radii of its own instead of 0.76 times the whole, which would be 5.6 by
    // 4.0, and a chip list of its own to fit them.
    const Vec2 radii = bitten ? Vec2{5.2f, 4.3f} : Vec2{7.4f, 5.2f};
    cookie.ellipse({}, radii.x + 0.85f, radii.y + 0.85f, {{0.42f, 0.24f, 0.1f}, {0.28f, 0.14f, 0.05f}}, alpha);
    cookie.ellipse(cookie.beside({}, {0, -0.25f}), radii.x, radii.y, {{0.98f, 0.8f, 0.48f}, {0.72f, 0.46f, 0.19f}},
                   alpha);
    cookie.ellipse({-1.6f * k, -2 * k}, 2.4f * k, 1.1f * k, {{1, 0.95f, 0.78f}, {0.96f, 0.8f, 0.5f}}, 0.68f * alpha,
                   -0.15f * cookie.facing);
    for (const Vec2 chip : bitten ? std::span<const Vec2>(left) : std::span<const Vec2>(whole)) {
        cookie.disc(chip, 1.25f, {0.24f, 0.12f, 0.06f}, alpha);
        // Shifted after at(), so the light stays at the upper left of a chip however the cookie is
        // turned.
        fill_disc(cookie.target, cookie.at(chip) - Vec2{0.35f, 0.35f} * cookie.scale, 0.4f * cookie.scale,
                  {0.64f, 0.44f, 0.32f}, 0.85f * alpha);
    }
    if (!bitten) return;
    // Two crumbly strokes bend inwards on the right, from x 3 to 2.2 and back to 3.3, and form the
    // bite.
    cookie.capsule({3, -2.8f}, 0.85f, {2.2f, 0.1f}, 0.95f, crumb, alpha);
    cookie.capsule({2.2f, 0.1f}, 0.95f, {3.3f, 2.6f}, 0.85f, crumb, alpha);
}

void draw_fish(const Plate& plate) {
    using Corners = std::array<Vec2, 3>;
    struct Fin {
        Corners corners;
        Corners rim;  // how much farther the dark edge reaches, as on the screen
        Rgb colour;
    };
    // Two triangles share an edge and make the forked tail, lighter above and darker below; the
    // third is the back fin.
    constexpr std::array<Fin, 3> fins{{
        {{{{-4.5f, 0}, {-9.8f, -4.4f}, {-7, 0}}}, {{{0, -0.5f}, {-0.6f, -0.5f}, {}}}, {0.44f, 0.66f, 0.88f}},
        {{{{-4.5f, 0}, {-7, 0}, {-9.8f, 4.4f}}}, {{{0, 0.5f}, {}, {-0.6f, 0.5f}}}, {0.32f, 0.52f, 0.76f}},
        {{{{-1.5f, -3.4f}, {1.3f, -3.1f}, {-1.4f, -6.2f}}},
         {{{-0.4f, 0}, {0.4f, 0}, {-0.2f, -0.5f}}},
         {0.48f, 0.72f, 0.94f}},
    }};
    constexpr Rgb rim{0.14f, 0.24f, 0.38f};
    const auto& [fish, k, bitten, alpha] = plate;
    for (const Fin& fin : fins) {
        Corners at;
        // Corners shrink with k, but the rim is added afterwards in screen directions and keeps
        // its width on a bitten fish.
        for (size_t i = 0; i < at.size(); ++i) at[i] = fish.at(fin.corners[i] * k) + fin.rim[i] * fish.scale;
        fill_triangle(fish.target, at[0], at[1], at[2], rim, 0.85f * alpha);
    }
    // All dark shapes come before any colour. Otherwise the body's outline would cut across the
    // fins where they meet it.
    fish.ellipse({k, 0}, 7.8f * k, 4.7f * k, {rim, {0.1f, 0.18f, 0.3f}}, 0.88f * alpha);
    for (const Fin& fin : fins) {
        fish.triangle(fin.corners[0] * k, fin.corners[1] * k, fin.corners[2] * k, fin.colour, alpha);
    }
    fish.ellipse({k, 0}, 7.1f * k, 4 * k, {{0.84f, 0.93f, 1}, {0.36f, 0.56f, 0.8f}}, alpha);
    fish.ellipse({1.2f * k, -1.5f * k}, 4.2f * k, 1.1f * k, {{0.98f, 1, 1}, {0.82f, 0.92f, 0.99f}}, 0.78f * alpha);

    // Only the place of the eye goes through the frame. Pupil and glint are offset in px, so the
    // light does not swap sides with the fish.
    const Vec2 eye = fish.at(Vec2{4.9f, -0.8f} * k);
    const float s = fish.scale;
    fill_disc(fish.target, eye, 1.35f * k * s, {0.94f, 0.97f, 1}, alpha);
    fill_disc(fish.target, eye + Vec2{0.1f * s, 0}, 0.98f * k * s, {0.08f, 0.1f, 0.16f}, alpha);
    fill_disc(fish.target, eye - Vec2{0.2f, 0.3f} * s, 0.38f * k * s, {1, 1, 1}, 0.96f * alpha);
    // Already in bitten size: 2.432 is 3.2 * 0.76 and 2.128 is 2.8 * 0.76. A new bitten size in
    // draw_thing means new numbers here, and for the 4.408 of the carrot.
    if (bitten) fish.ellipse({-2.432f, 0}, 1.1f, 2.128f, {{0.98f, 0.82f, 0.84f}, {0.82f, 0.54f, 0.58f}}, alpha);
}

void draw_carrot(const Plate& plate) {
    constexpr std::array<Vec2, 3> leaves{{{-9.5f, -2.8f}, {-10.2f, 0}, {-9.2f, 2.6f}}};
    const auto& [carrot, k, bitten, alpha] = plate;
    const auto draw = [&, k = k](float leaf, float leaf_tip, float root, float root_tip, ShadeColors green,
                                 ShadeColors orange, float leaf_alpha, float root_alpha) {
        // Leaves before the root, whose thick end then covers where they start.
        for (const Vec2 tip : leaves)
            carrot.capsule({-4.8f * k, 0}, leaf * k, tip * k, leaf_tip * k, green, leaf_alpha);
        carrot.capsule({-4.4f * k, 0}, root * k, {8.6f * k, 0.2f * k}, root_tip * k, orange, root_alpha);
    };
    // The first pass is the outline: its root radius of 4.15 against 3.6 leaves a rim of 0.55 * k.
    draw(1.5f, 1.15f, 4.15f, 1.55f, flat({0.1f, 0.28f, 0.1f}), flat({0.42f, 0.16f, 0.04f}), 0.85f * alpha,
         0.88f * alpha);
    draw(1.15f, 0.82f, 3.6f, 1.1f, {{0.38f, 0.84f, 0.36f}, {0.16f, 0.52f, 0.18f}},
         {{1, 0.64f, 0.16f}, {0.84f, 0.36f, 0.07f}}, alpha, alpha);
    struct Ridge {
        float x;
        float top;
        float bottom;
    };
    // Keeps the ridges from vanishing in small pictures. At scale 0.5 it gives 1.4 units, or 0.7
    // px; from a scale of about 1.08 upwards the plain 0.65 wins.
    const float ridge_width = std::max(0.65f, 0.7f / carrot.scale);
    // Each ridge is shorter than the one before, following the taper: 3.41, 2.79 and 2.17 units.
    for (const Ridge& ridge : {Ridge{-1.8f, -1.21f, 2.2f}, Ridge{1, -0.99f, 1.8f}, Ridge{3.8f, -0.77f, 1.4f}}) {
        carrot.line({ridge.x * k, ridge.top * k}, {ridge.x * k, ridge.bottom * k}, ridge_width, {0.68f, 0.24f, 0.04f},
                    0.8f * alpha);
    }
    carrot.line({-2.8f * k, -1.6f * k}, {5 * k, -0.8f * k}, 0.9f * k, {1, 0.88f, 0.56f}, 0.72f * alpha);
    if (bitten) carrot.ellipse({4.408f, 0}, 1.3f, 2, {{1, 0.84f, 0.44f}, {0.92f, 0.58f, 0.18f}}, alpha);
}

}  // namespace

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::Treat& treat, float scale) {
    const PartFrame frame = prop_frame(target, prop, scale, prop.facing < 0 ? -1.0f : 1.0f, prop.angle);
    const Plate plate{frame, treat.bitten ? 0.76f : 1.0f, treat.bitten, std::min(prop.alpha, 1.0f)};
    if (prop.grounded) {
        // Narrows with the bite, from 9 to 6.84, and uses a frame without the angle so that it
        // stays flat.
        draw_prop_shadow(prop_frame(target, prop, scale), 4.2f, 9 * plate.size, 0.22f * plate.alpha);
    }
    // A look without a case here would leave just the shadow.
    switch (treat.look) {
        case TreatKind::Cookie:
            return draw_cookie(plate);
        case TreatKind::Fish:
            return draw_fish(plate);
        case TreatKind::Carrot:
            return draw_carrot(plate);
    }
}
