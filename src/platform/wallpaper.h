#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The desktop's background picture. An empty monitor name means all monitors.

// Empty when all monitors have one picture.
std::vector<std::string> wallpaper_monitors();
std::optional<std::string> get_wallpaper(std::string_view monitor);
bool set_wallpaper(std::string_view monitor, std::string_view path);

// 0 centre, 1 tile, 2 stretch, 3 fit, 4 fill, 5 span.
std::optional<int> get_wallpaper_position();
bool set_wallpaper_position(int position);
