#pragma once

#include "world/world.h"

#include <optional>
#include <vector>

// What lies where.

struct SnowDepth {
    float depth = 0;
    float surface_y = 0;
    float top_y = 0;
};

struct SurfacePoint {
    SurfaceKind kind = SurfaceKind::None;
    WindowHandle handle = 0;
    float top_y = 0;  // bare line
};

// The strip over x; none in a gap between monitors.
std::optional<size_t> strip_under(const World& world, float x);

// The strip over x, else the nearest one.
size_t nearest_strip(const World& world, float x);

// Whose ground something that falls there reaches first, also where monitors stand one above the other.
std::optional<size_t> landing_strip(const std::vector<MonitorStrip>& strips, float x, float y);
float landing_ground_y(const World& world, float x, float y);   // its bare line
float landing_ground_at(const World& world, float x, float y);  // the snow on it

// Whether figures live there, too: of monitors one above the other they keep to one.
bool is_among_figures(const std::vector<MonitorStrip>& strips, float x, float y);

// Out of the gaps between monitors; `margin` is in unit px.
float onto_strip(const World& world, float x, float margin);

// The nearest place on one of them that isn't right at its end.
float nearest_place_on(const std::vector<Span>& spans, float x);

// Snow on a strip's ground line or taskbar; null when the strip has none.
const Pile* strip_pile(const World& world, size_t strip);
Pile* strip_pile(World& world, size_t strip);

// The bare ground line, and the surface of the snow on it; that of a given strip, too, beside it as at its nearer end.
float strip_ground_y(const World& world, float x);
float ground_at(const World& world, float x);
float ground_on(const World& world, size_t strip, float x);

// Feet of a figure at (x, y), one on the ground at the bare line or on the snow.
float feet_on_line(const World& world, float x, float y);
float feet_on_snow(const World& world, float x, float y);

// The surface of the snow on a window's `top` or an ice ledge; beside an end as it is there.
float window_surface_at(const World& world, WindowHandle window, float top, float x);

// Within the band along the ground.
bool is_along_ground(const World& world, float x, float y);

// In the sky, where a click does something.
bool sky_takes_click(const World& world, float x, float y, bool fireworks, WeatherEffect effect);
SurfaceSample snowy_surface_at(const World& world, float x, float y);

// Width of the desktop icons' columns; only a wide primary strip has any.
float icon_band_on(const World& world, size_t strip);

// Place of a companion's bubble or emote.
Vec2 bubble_place(const World& world, const Pet& pet);
Vec2 fit_bubble(float x, float y, float owner_x, float left, float right, float top, float bottom, float margin_x,
                float margin_top, float margin_bottom);
std::vector<Vec2> collect_bubble_anchors(const World& world);

// Nobody stays in the campfire or behind a panel. They play on the side where they are: x tells which part of the
// ground that is.
bool in_campfire(const World& world, float x);
Span beside_campfire(const World& world, Span ground, float x);
Span beside_panels(const World& world, Span ground, float x);
GroundExtent ground_extent(const World& world, float x, float factor);
std::vector<GroundExtent> collect_pet_ground_extents(const World& world, float factor);

// Window tops with enough snow for the plow.
bool is_worth_plowing(const World& world, const WindowRect& window);
std::vector<SurfaceSpan> tops_worth_plowing(const World& world);

// The parts of a top that no nearer window covers, from left to right: snow would stay there.
std::vector<Span> open_parts(const World& world, const SurfaceSpan& top);

// The one next to x that is long enough for a few steps, or all of a narrow top; an empty one when there is none.
Span open_part(const World& world, const SurfaceSpan& top, float x);

// Surfaces over a band of the screen, in the band's own frame.
std::vector<SurfaceSpan> collect_surfaces_in_band(const std::vector<SurfaceSpan>& surfaces, float band_x,
                                                  float band_width, float origin, float factor);
void update_icon_cap_blocking(World& world);

// Window tops and ice ledges, highest first; refills `out`.
void fairy_light_anchors(const World& world, std::vector<SurfaceSpan>& out);

// Where most companions are.
std::optional<size_t> crowded_strip(const World& world);
bool anything_held(const World& world);

// None where hardly any snow lies.
std::optional<SnowDepth> snow_depth_at(const World& world, float x, SurfaceKind surface, WindowHandle window);

// Takes snow for a ball; returns px².
float scoop_snow_at(World& world, SurfaceKind surface, WindowHandle window, Vec2 at);
std::optional<SurfacePoint> surface_under_point(const World& world, float x, float y);
