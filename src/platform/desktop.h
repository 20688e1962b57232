#pragma once

#include "base/types.h"

#include <optional>
#include <string>
#include <vector>

// What lies on the desktop. Positions are device px of the virtual screen.

// False once the X server has gone, which at log-out may end before its programs: what was read last isn't true then.
bool desktop_answers();

struct DesktopWindow {
    WindowHandle handle = 0;
    PixelBox frame;  // as seen, without shadows
    bool visible = false;
    bool minimised = false;
    bool cloaked = false;  // on another virtual desktop, or hidden to show the desktop itself
    bool tool = false;
    bool click_through = false;
    bool captioned = false;
    bool owned = false;
    bool no_activate = false;
    bool topmost = false;
    bool fullscreen = false;  // has its monitor to itself; a maximised one hasn't, even where no panel is
    bool shell = false;       // belongs to the desktop itself: panel, icons
};

// Path and name in lower case.
struct WindowProgram {
    std::string path;
    std::string name;
    std::string title;
};

struct Monitor {
    uint64_t handle = 0;
    PixelBox area;
    PixelBox work_area;
    bool primary = false;
};

// A taskbar, dock or other panel at an edge of the screen.
struct Taskbar {
    PixelBox clicks;   // where it takes the mouse
    PixelBox kept;     // what it keeps clear of windows; empty when it hides by itself
    PixelBox shown{};  // what is to be seen of one that hides by itself
};

struct IconGrid {
    bool visible = false;
    int count = 0;
    int spacing_x = 0;
    int spacing_y = 0;
    int view_height = 0;
    int dpi = 0;
};

// Topmost first.
std::vector<DesktopWindow> desktop_windows();

// 0 = none.
WindowHandle foreground_window();

WindowProgram window_program(WindowHandle window);

struct DesktopEdges {
    std::vector<Monitor> monitors;
    std::vector<Taskbar> taskbars;  // those that are visible, on the primary monitor first
    std::vector<PixelBox> menus;    // and notifications, where the desktop tells of them
};
DesktopEdges desktop_edges();

std::vector<Monitor> monitors();

// The union of all monitors, at least 1 x 1.
PixelBox virtual_screen();

// 0 = unknown.
int display_dpi();

// Device px for each world px, 0.5..4; 1 for an unknown resolution.
float scale_from_dpi(int dpi);

// The grid of the desktop's icons; none when the desktop doesn't tell. Any thread, never blocks.
std::optional<IconGrid> desktop_icon_grid();

// Desktop icons in world px, at most 512, kept for 2 s. Any thread.
std::vector<Rect> read_desktop_icon_rects();
