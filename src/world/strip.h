#pragma once

#include "base/types.h"

#include <cstdint>
#include <limits>
#include <optional>
#include <span>
#include <vector>

// Monitors, windows and the surfaces that snow and figures find on them. World px unless they say otherwise.

// What something lies on. None is only an answer.
enum class SurfaceKind : uint8_t { Ground, WindowTop, None };

struct MonitorStrip {
    float x0 = 0;
    float y0 = 0;
    float x1 = 0;
    float y1 = 0;
    float ground = 0;  // ground line: the taskbar's top, else y1
    bool has_taskbar = false;
    bool excluded = false;      // no effects here: covered by a full-screen window, or switched off
    bool primary = false;       // carries the desktop icons
    bool switched_off = false;  // not among the chosen screens; then `excluded` too
};

// A visible window; lists of them run from the topmost down.
struct WindowRect {
    WindowHandle handle = 0;
    float left = 0;
    float top = 0;
    float right = 0;
    float bottom = 0;

    bool holds(float x, float y) const { return x >= left && x < right && y >= top && y < bottom; }
    friend bool operator==(const WindowRect&, const WindowRect&) = default;
};

// Part of a line along the ground or a top.
struct Span {
    float x0 = 0;
    float x1 = 0;
};

// A raised surface. An ice ledge has its negative id as handle: bit 63 tells one.
struct SurfaceSpan {
    WindowHandle handle = 0;
    float left = 0;
    float right = 0;
    float top = 0;
    float bottom = std::numeric_limits<float>::infinity();  // so far down one can hold on to its sides
    Span open{left, right};  // part next to the figure concerned that no nearer window covers

    bool is_ice() const { return handle >> 63 != 0; }
    bool is_covered() const { return open.x0 == open.x1; }
    bool is_open(float x) const { return !is_covered() && x >= open.x0 && x <= open.x1; }
};

// The pile under a point; `top_y` is its bare line, not the top of the snow.
struct SurfaceSample {
    SurfaceKind kind = SurfaceKind::None;
    WindowHandle handle = 0;
    float x0 = 0;
    float top_y = 0;
    float width = 0;
};

// Something standing on the ground.
struct Obstacle {
    float x = 0;
    float half_width = 0;
};

// Feet of a figure: a y of 0 or less stands for the ground.
constexpr float feet_at(float y, float ground) {
    return y > 0 ? y : ground;
}

// Ground that a companion takes up.
struct GroundExtent {
    float x0 = 0;
    float x1 = 0;
    float ground = 0;
};

// A monitor in device px of the virtual screen.
struct ScreenRect {
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;
    int ground = 0;
    uint64_t monitor = 0;  // 0 = none
    bool primary = false;
    bool has_taskbar = false;
    bool excluded = false;
    bool switched_off = false;

    friend bool operator==(const ScreenRect&, const ScreenRect&) = default;
};

std::vector<MonitorStrip> world_strips(std::span<const ScreenRect> screens, int32_t origin_x, int32_t origin_y,
                                       float scale);

// A NaN is never equal.
bool monitor_strips_equal(const std::vector<MonitorStrip>& a, const std::vector<MonitorStrip>& b);

// The strip over x; none in a gap between monitors. Of those one above the other figures live on the first that is on.
std::optional<size_t> strip_under(const std::vector<MonitorStrip>& strips, float x);

// Whether one stands above the other, at least in part.
bool are_stacked(const MonitorStrip& a, const MonitorStrip& b);

// Whether a taskbar hides what hangs there: its own edge counts.
bool behind_taskbar(const std::vector<MonitorStrip>& strips, float x, float y);

// The box round all of them, of which there is at least one.
Rect box_round(const std::vector<MonitorStrip>& strips);

std::vector<WindowRect> usable_windows(const std::vector<WindowRect>& windows);

// Indices of the strips that aren't excluded, and the ground of each.
std::vector<size_t> strips_with_effects(const std::vector<MonitorStrip>& strips);
std::vector<Span> grounds_with_effects(const std::vector<MonitorStrip>& strips);

// The sky over the ground of each strip with effects that is wider than 40.
std::vector<Rect> skies_with_effects(const std::vector<MonitorStrip>& strips);
