/*
 * Turns monitors from device px into strips in world px and answers questions about them: which
 * one lies under an x, what a taskbar hides, where effects may run. It keeps no state, so each
 * answer depends on the lists handed in alone. Indices given out refer to the list they were asked
 * of and go stale once that is rebuilt. Windows are just filtered here, by size and place.
 */
#include "world/strip.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float farthest_edge = 65536;
constexpr float largest_window = 32768;

bool usable(const WindowRect& window) {
    for (const float edge : {window.left, window.top, window.right, window.bottom}) {
        // Written as a negation so that a NaN edge is turned away too: a comparison with NaN is
        // false.
        if (!(std::fabs(edge) <= farthest_edge)) return false;
    }
    const float width = window.right - window.left;
    const float height = window.bottom - window.top;
    // Edges within bounds can still lie too far apart: from -100 to 40000 is 40100 wide, more than
    // 32768, and is dropped.
    return width > 0 && height > 0 && width <= largest_window && height <= largest_window;
}

bool same(const MonitorStrip& a, const MonitorStrip& b) {
    return a.x0 == b.x0 && a.y0 == b.y0 && a.x1 == b.x1 && a.y1 == b.y1 && a.ground == b.ground &&
           a.has_taskbar == b.has_taskbar && a.excluded == b.excluded && a.primary == b.primary &&
           a.switched_off == b.switched_off;
}

}  // namespace

std::vector<MonitorStrip> world_strips(std::span<const ScreenRect> screens, int32_t origin_x, int32_t origin_y,
                                       float scale) {
    const auto to_world = [scale](int edge, int32_t origin) {
        // The difference is taken in 64 bits, as two far 32-bit values could overflow. An edge at
        // 1920 with the origin at -1920 and a scale of 2 gives 3840 / 2 = 1920.
        return static_cast<float>(int64_t{edge} - origin) / scale;
    };
    std::vector<MonitorStrip> strips;
    strips.reserve(screens.size());
    for (const ScreenRect& screen : screens) {
        strips.push_back({
            .x0 = to_world(screen.left, origin_x),
            .y0 = to_world(screen.top, origin_y),
            .x1 = to_world(screen.right, origin_x),
            .y1 = to_world(screen.bottom, origin_y),
            .ground = to_world(screen.ground, origin_y),
            .has_taskbar = screen.has_taskbar,
            .excluded = screen.excluded,
            .primary = screen.primary,
            .switched_off = screen.switched_off,
        });
    }
    return strips;
}

bool monitor_strips_equal(const std::vector<MonitorStrip>& a, const std::vector<MonitorStrip>& b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), same);
}

std::optional<size_t> strip_under(const std::vector<MonitorStrip>& strips, float x) {
    const auto find = [&](auto holds) {
        std::optional<size_t> dark;
        for (size_t i = 0; i < strips.size(); ++i) {
            if (!holds(strips[i])) continue;
            // A strip that is on wins at once; the first dark one is kept in case no other holds
            // x.
            if (!strips[i].switched_off) return std::optional(i);
            if (!dark) dark = i;
        }
        return dark;
    };
    // The right edge is excluded, so of two neighbours that meet at 1920 the right one gets x =
    // 1920.
    if (const auto strip = find([x](const MonitorStrip& one) { return x >= one.x0 && x < one.x1; })) return strip;
    // A second try for the outermost right edge: with x1 at 1920, 1920.4 still belongs to the
    // strip and 1920.6 doesn't.
    return find([x](const MonitorStrip& one) { return x >= one.x0 && std::fabs(x - one.x1) <= 0.5f; });
}

bool are_stacked(const MonitorStrip& a, const MonitorStrip& b) {
    // Strict on both sides: neighbours that just share an edge aren't stacked.
    return a.x0 < b.x1 && a.x1 > b.x0;
}

bool behind_taskbar(const std::vector<MonitorStrip>& strips, float x, float y) {
    constexpr float gap = 2;  // px that a maximised window may leave free
    return std::ranges::any_of(strips, [=](const MonitorStrip& strip) {
        // With the ground at 1040, a y of 1038 counts as hidden and 1037 doesn't.
        return strip.has_taskbar && x >= strip.x0 && x <= strip.x1 && y >= strip.ground - gap && y < strip.y1;
    });
}

Rect box_round(const std::vector<MonitorStrip>& strips) {
    Rect box{strips[0].x0, strips[0].y0, strips[0].x1, strips[0].y1};
    for (const MonitorStrip& strip : strips) {
        box = {std::min(box.x0, strip.x0), std::min(box.y0, strip.y0), std::max(box.x1, strip.x1),
               std::max(box.y1, strip.y1)};
    }
    return box;
}

std::vector<WindowRect> usable_windows(const std::vector<WindowRect>& windows) {
    std::vector<WindowRect> kept;
    kept.reserve(windows.size());
    std::copy_if(windows.begin(), windows.end(), std::back_inserter(kept), usable);
    return kept;
}

std::vector<size_t> strips_with_effects(const std::vector<MonitorStrip>& strips) {
    std::vector<size_t> enabled;
    for (size_t i = 0; i < strips.size(); ++i) {
        if (!strips[i].excluded) enabled.push_back(i);
    }
    return enabled;
}

std::vector<Span> grounds_with_effects(const std::vector<MonitorStrip>& strips) {
    std::vector<Span> spans;
    for (const size_t i : strips_with_effects(strips)) spans.push_back({strips[i].x0, strips[i].x1});
    return spans;
}

std::vector<Rect> skies_with_effects(const std::vector<MonitorStrip>& strips) {
    std::vector<Rect> surfaces;
    for (const MonitorStrip& strip : strips) {
        // A strip exactly 40 wide is left out, and so is one with a NaN edge.
        if (strip.excluded || strip.switched_off || !(strip.x1 > strip.x0 + 40)) continue;
        surfaces.push_back({strip.x0, strip.y0, strip.x1, std::fmin(strip.y1, strip.ground)});
    }
    return surfaces;
}
