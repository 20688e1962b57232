#pragma once

#include "config/settings.h"

#include <cstdint>
#include <optional>
#include <string>

bool season_has_wallpaper(WeatherEffect season);

// The text to show when it worked.
std::optional<std::string> apply_wallpaper(WeatherEffect season, uint32_t index);

// Saves the settings itself.
void remember_original_wallpaper(Settings& settings);

// The caller saves.
bool restore_original_wallpaper(Settings& settings);
