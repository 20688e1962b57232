#pragma once

#include "platform/desktop.h"

#include <string_view>
#include <vector>

// The icons of one desktop, from the files in which it keeps their places. Px of the virtual screen, as its program
// counts them.
struct IconLayout {
    IconGrid grid;
    std::vector<PixelBox> icons;
};

// xfdesktop: row and column of each icon. `settings` is its XML file; the icons share `room`.
IconLayout xfdesktop_layout(std::string_view places, std::string_view settings, const PixelBox& room);

// The same from version 4.20 on, which keeps the icons of each monitor that was ever there; `room` is what panels leave
// of the screen.
IconLayout xfdesktop_layout_of_monitors(std::string_view places, std::string_view settings, const PixelBox& screen,
                                        const PixelBox& room);

// pcmanfm: the corner of each icon that the user moved; `count` are on the desktop.
IconLayout pcmanfm_layout(std::string_view places, int count, const PixelBox& room);
