/*
 * Paints the icon pixel by pixel: a centre's distance from the middle gives the disc's cover, and
 * its distance to the nearest arm tells how far the disc's colour turns to the flake's. Both edges
 * fade over one pixel.
 */
#include "draw/app_icon.h"

#include "base/num.h"
#include "base/types.h"

#include <algorithm>

namespace {

constexpr Rgb disc_colour{0.18f, 0.48f, 0.92f};
constexpr Rgb flake_colour{1.0f, 1.0f, 1.0f};

// To the nearest of six arms that reach so far from the centre.
float distance_to_flake(Vec2 p, float length) {
    float nearest = 99.0f;
    for (int arm = 0; arm < 6; ++arm) {
        const float angle = static_cast<float>(arm) * pi / 3.0f;
        const Vec2 direction{std::cos(angle), std::sin(angle)};
        // Clamped to the arm, so behind the centre or past the tip the distance is to that end.
        const float along = std::clamp(p.x * direction.x + p.y * direction.y, 0.0f, length);
        const Vec2 away = p - direction * along;
        nearest = std::min(nearest, std::hypot(away.x, away.y));
    }
    return nearest;
}

uint32_t straight_pixel(Rgb colour, float alpha) {
    const auto byte = [](float value) { return to_whole<uint32_t>(value * 255.0f); };
    return byte(alpha) << 24 | byte(colour.r) << 16 | byte(colour.g) << 8 | byte(colour.b);
}

}  // namespace

std::vector<uint32_t> render_app_icon(int n) {
    std::vector<uint32_t> pixels;
    const float half = static_cast<float>(n) / 2.0f;
    for (int row = 0; row < n; ++row) {
        for (int column = 0; column < n; ++column) {
            const Vec2 p{static_cast<float>(column) + 0.5f - half, static_cast<float>(row) + 0.5f - half};
            // For n = 32 the cover is full up to 14.5 px from the middle and gone at 15.5.
            const float disc = std::clamp(half - 0.5f - std::hypot(p.x, p.y), 0.0f, 1.0f);
            // White up to 0.7 px from an arm, gone at 1.7.
            const float flake = std::clamp(1.7f - distance_to_flake(p, 0.72f * half), 0.0f, 1.0f) * disc;
            pixels.push_back(straight_pixel(mix(disc_colour, flake_colour, flake), disc));
        }
    }
    return pixels;
}
