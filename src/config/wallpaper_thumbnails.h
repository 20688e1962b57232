#pragma once

#include "config/settings.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <string_view>
#include <vector>

struct WallpaperThumbnail {
    std::string_view stem;
    std::shared_ptr<const std::vector<uint32_t>> pixels;  // 128 x 80, alpha 255; null = no picture
};

struct WallpaperThumbnails {
    std::mutex mutex;
    std::vector<WallpaperThumbnail> entries;
    std::atomic<bool> loading = false;  // cleared on every way out of the worker
};

// One for the process, never destroyed.
WallpaperThumbnails& wallpaper_thumbnails();

// Body of the worker thread.
void load_wallpaper_thumbnails(WeatherEffect season);
