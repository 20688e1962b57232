#pragma once

#include "platform/desktop.h"

#include <QString>
#include <functional>
#include <optional>
#include <span>
#include <vector>

// In a Wayland session the X server knows only the windows of X11 programs, and not what lies in front of them. Some
// compositors tell of all: KWin runs a script of ours, GNOME Shell an extension that the user has installed.

struct ToldWindow {
    DesktopWindow window;
    uint32_t process = 0;
    QString program;  // as it calls itself
    QString title;
};

struct ToldDesktop {
    std::vector<ToldWindow> windows;  // topmost first, without our own
    WindowHandle active = 0;
    std::vector<PixelBox> work_areas;  // of the monitors; none where X11 knows them, too
    std::vector<PixelBox> docks;
    std::vector<PixelBox> menus;  // and notifications
};

// What the script or the extension sends, whose lengths are enlarged to fill the width. None when it is something else.
std::optional<ToldDesktop> read_told_desktop(const QString& message, int screen_width);

// The last word of the compositor; none where it says nothing. Main thread.
std::optional<ToldDesktop> told_desktop();

// Where a monitor really is. When GNOME begins to enlarge X11 programs by another factor, its X server keeps what
// hasn't changed otherwise: a monitor's old place, its old size or both. The work areas that GNOME tells there are
// right.
PixelBox enlarged_monitor(const PixelBox& known, std::span<const PixelBox> work_areas);

// Lets the compositor speak while the program runs, where it can. `changed` is called at each news.
void hear_compositor(std::function<void()> changed);
