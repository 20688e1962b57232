#pragma once

#include "config/settings.h"

#include <cstdint>
#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// File stems of a season's pictures, in the order in which they are applied; lower case.
std::span<const std::string_view> season_wallpapers(WeatherEffect season);

struct MonitorSize {
    int width = 0;
    int height = 0;
};

struct WallpaperFile {
    std::filesystem::path path;
    std::string_view stem;
    std::string_view size;  // "2560x1440", the one that fits the monitors
};

// Where pictures may lie, the best place first.
std::vector<std::filesystem::path> wallpaper_search_dirs();

// The picture in the size for the largest monitor, else the one that has to do for all; `index` starts anew at the end.
std::optional<WallpaperFile> pick_wallpaper_size(std::span<const std::filesystem::path> folders, WeatherEffect season,
                                                 uint32_t index, std::span<const MonitorSize> monitors);

// The first one from `index` on whose picture is there; `index` itself when none is.
uint32_t present_wallpaper(std::span<const std::filesystem::path> folders, WeatherEffect season, uint32_t index);

// One of the program's own pictures, wherever it lies.
bool is_seasonal_wallpaper_path(std::string_view path);

bool season_has_wallpaper(WeatherEffect season);

// The text to show when it worked, and the one for when it didn't.
std::optional<std::string> apply_wallpaper(WeatherEffect season, uint32_t index);
inline constexpr std::string_view wallpaper_stays = "The wallpaper can't be changed here; installing feh may help";

// Saves the settings itself.
void remember_original_wallpaper(Settings& settings);

// The caller saves.
bool restore_original_wallpaper(Settings& settings);
