#pragma once

#include "config/season_clock.h"
#include "config/settings.h"
#include "platform/desktop.h"
#include "platform/pointer.h"
#include "shell/shared_state.h"
#include "world/strip.h"

#include <optional>
#include <span>
#include <vector>

struct App;

// Bars that hide only from windows keep no place, but stand most of the time: figures would be behind them for hours.
// Those that the pointer calls leave soon after it.
class StandingBars {
public:
    // Gives the bars that have stood for a while the place that they show.
    void keep(std::vector<Taskbar>& bars, const PointerState& pointer, time_point now);

private:
    struct Seen {
        PixelBox place;
        time_point stands_from;
    };
    std::vector<Seen> seen_;
};

// Everything that snow, companions and snowballs may rest on.
struct Surfaces {
    std::vector<ScreenRect> screens;   // the primary one first, then from left to right
    std::vector<MonitorStrip> strips;  // in the same order
    std::vector<WindowRect> windows;
    std::optional<float> taskbar_y;  // of the primary taskbar, world px
    WindowHandle foreground = 0;
    bool any_taskbar = false;
    std::vector<PixelBox> in_front;       // taskbars and menus that cover the effects, device px
    std::vector<PixelBox> others_clicks;  // clicks there are never for the effects, device px
    std::vector<PixelBox> panel;          // what the settings panel covers, device px
    std::vector<Rect> covered;            // by those taskbars and the settings panel
};

// Px that two boxes share.
int64_t overlap(const PixelBox& a, const PixelBox& b);

// A taskbar along the bottom edge; others leave the ground where it is.
bool is_bottom_taskbar(const PixelBox& monitor, const PixelBox& taskbar);

// Whether companions and snow on the ground pass behind it, since it isn't the ground itself.
bool lies_in_front(const PixelBox& taskbar, std::span<const ScreenRect> screens);

// Full-screen windows, unless a nearer one hides most of them. The user may work on another monitor meanwhile.
std::vector<PixelBox> films_in_sight(std::span<const DesktopWindow> windows);

// The monitors of `films` get no effects.
std::vector<ScreenRect> arrange_screens(std::span<const Monitor> monitors, std::span<const PixelBox> taskbars,
                                        const PixelBox& virtual_screen, std::span<const PixelBox> films,
                                        const Settings& settings);
std::vector<PanelMonitor> panel_monitors(std::span<const ScreenRect> screens);
void list_monitors_in_panel(App& app, std::span<const ScreenRect> screens);

Surfaces find_surfaces(const App& app, std::span<const DesktopWindow> windows, const DesktopEdges& edges);

// The desktop as it is now.
Surfaces read_surfaces(App& app);

// Lists are replaced, and their counters grow, only when they differ. The caller holds the lock.
void publish_surfaces(SharedState& shared, const Surfaces& surfaces);

// Whether the overlay lies where the desktop is.
bool layout_changed(const App& app);

// The overlay covers `screen` from now on; what that means for the world.
InputEvent adopt_layout(App& app, const PixelBox& screen, float display_scale);
void publish_layout(const App& app, const Surfaces& surfaces, InputEvent change);

// Reads place, size and scale of the desktop.
void read_layout(App& app);

// Fits everything to the changed desktop; the world moves along.
void relayout_overlay(App& app);
