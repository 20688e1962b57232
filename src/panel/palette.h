/*
 * Fixed colours for drawing the panel, all known at compile time. Single colours come first, then
 * tables that are indexed by an enum's value, so their order has to follow that enum.
 * `PanelColour` from the layout thus becomes a real colour through `text_colours`.
 */
#pragma once

#include "config/settings.h"
#include "panel/layout.h"
#include "platform/canvas.h"

#include <array>

// The panel's colours. It is always dark.

// clang-format off
namespace palette {

// Channels run from 0 to 1 and aren't multiplied by alpha: 0.945 is 241 of 255.
inline constexpr Rgba text{0.945f, 0.945f, 0.945f, 1};
inline constexpr Rgba text_dim{0.725f, 0.725f, 0.725f, 1};
inline constexpr Rgba text_muted{0.62f, 0.62f, 0.62f, 1};
inline constexpr Rgba control{0.149f, 0.149f, 0.149f, 0.94f};
// A step lighter than `control`, about 48 of 255 against 38, and slightly less transparent.
inline constexpr Rgba control_hover{0.188f, 0.188f, 0.188f, 0.96f};
// White at low alpha lightens what lies beneath, so one edge suits several fills: over `control`
// it gives 0.149 * 0.89 + 0.11, about 0.24.
inline constexpr Rgba control_edge{1, 1, 1, 0.11f};
// The first entry of `season_accent` has the same three channels as a literal of its own, so a
// change here doesn't reach it.
inline constexpr Rgba accent{0, 0.455f, 0.886f, 1};
inline constexpr Rgba accent_fill{0.145f, 0.235f, 0.353f, 0.92f};
// Also the text colour for `PanelColour::Accent`; `accent` itself isn't in that table.
inline constexpr Rgba accent_edge{0.353f, 0.627f, 0.973f, 0.92f};
inline constexpr Rgba violet{0.918f, 0.675f, 0.973f, 1};
inline constexpr Rgba divider{1, 1, 1, 0.09f};
inline constexpr Rgba track{0.278f, 0.278f, 0.278f, 0.9f};
inline constexpr Rgba card{0.067f, 0.067f, 0.067f, 0.975f};
inline constexpr Rgba card_edge{1, 1, 1, 0.14f};
inline constexpr Rgba danger_fill{0.357f, 0.169f, 0.157f, 0.94f};
inline constexpr Rgba danger{1, 0.596f, 0.565f, 1};
inline constexpr Rgba warm_text{0.988f, 0.835f, 0.451f, 1};
inline constexpr Rgba ok_fill{0.114f, 0.247f, 0.196f, 0.94f};
inline constexpr Rgba ok_edge{0.353f, 0.82f, 0.62f, 0.85f};
inline constexpr Rgba ok_text{0.525f, 0.922f, 0.741f, 1};

// By `PanelColour`.
inline constexpr std::array text_colours{text, text_dim, text_muted, accent_edge, danger, warm_text};

// By `WeatherEffect`: the card, and the square behind the icon.
inline constexpr std::array<Rgba, weather_count> season_fill = std::to_array({
    Rgba{0.106f, 0.145f, 0.22f, 0.94f},
    Rgba{0.18f, 0.114f, 0.212f, 0.94f},
    Rgba{0.098f, 0.145f, 0.192f, 0.94f},
    Rgba{0.212f, 0.114f, 0.165f, 0.94f},
    Rgba{0.196f, 0.133f, 0.094f, 0.94f},
    Rgba{0.098f, 0.169f, 0.165f, 0.94f},
    Rgba{0.09f, 0.11f, 0.2f, 0.94f},
    Rgba{0.13f, 0.16f, 0.09f, 0.94f},
});
// Same order as `season_fill`. `to_array` counts the entries, so a number other than
// `weather_count` doesn't compile; `text_colours` takes its size from its entries and has no such
// check.
inline constexpr std::array<Rgba, weather_count> season_accent = std::to_array({
    Rgba{0, 0.455f, 0.886f, 0.95f},
    Rgba{0.545f, 0.245f, 0.655f, 0.95f},
    Rgba{0.286f, 0.678f, 0.769f, 0.95f},
    Rgba{0.855f, 0.335f, 0.565f, 0.95f},
    Rgba{0.875f, 0.518f, 0.247f, 0.95f},
    Rgba{0.31f, 0.694f, 0.627f, 0.95f},
    Rgba{0.29f, 0.33f, 0.76f, 0.95f},
    Rgba{0.56f, 0.64f, 0.17f, 0.95f},
});

// By `Species`.
inline constexpr std::array<Rgba, species_count> species = std::to_array<Rgba>({
    {0.35f, 0.72f, 0.96f, 1},
    {0.76f, 0.87f, 1, 1},
    {0.98f, 0.64f, 0.75f, 1},
    {0.94f, 0.56f, 0.24f, 1},
    {0.9f, 0.75f, 0.6f, 1},
    {0.34f, 0.82f, 0.92f, 1},
    {0.8f, 0.5f, 0.3f, 1},
    {0.68f, 0.52f, 0.38f, 1},
    {0.42f, 0.88f, 0.76f, 1},
    {0.98f, 0.86f, 0.3f, 1},
    {0.95f, 0.98f, 1, 1},
});

}  // namespace palette
// clang-format on
