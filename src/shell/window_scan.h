#pragma once

#include "platform/desktop.h"
#include "world/strip.h"

#include <optional>
#include <span>
#include <vector>

struct App;

// Whether snow settles on the window.
bool carries_snow(const DesktopWindow& window);

// Whether the window is one that the user works in: it can cover a monitor.
bool is_user_window(const DesktopWindow& window);

// A film in a corner, a terminal that drops down, a keyboard on the screen: snow of what they cover mustn't hang there.
bool lies_above_all(const DesktopWindow& window);

// Where the world has a place of the screen.
Rect to_world(const PixelBox& box, int origin_x, int origin_y, float scale);

// Those that carry snow, in world coordinates and in the given order.
std::vector<WindowRect> snow_windows(std::span<const DesktopWindow> windows, int origin_x, int origin_y, float scale);

// The foreground window, when the user works in it.
std::optional<DesktopWindow> front_user_window(std::span<const DesktopWindow> windows, WindowHandle foreground);

// Tells the render thread what has changed on the desktop, and looks again soon while the effects run. Whoever switches
// them on starts it.
void scan_windows(App& app);

// Within a frame: snow stays on a window that is dragged, and comes back when a full-screen window has gone.
void scan_windows_soon(App& app);

// What the timer does that both of them start.
void look_at_windows(App& app);
