#pragma once

#include "config/settings.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

// File stems of a season's pictures, in the order in which they are applied; lower case.
std::span<const std::string_view> season_wallpapers(WeatherEffect season);

bool season_has_wallpaper(WeatherEffect season);

// The text to show when it worked.
std::optional<std::string> apply_wallpaper(WeatherEffect season, uint32_t index);

// Saves the settings itself.
void remember_original_wallpaper(Settings& settings);

// The caller saves.
bool restore_original_wallpaper(Settings& settings);
