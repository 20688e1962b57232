/*
 * Fills the process-wide list of small wallpaper pictures, one season per call, looking up and
 * scaling each picture that isn't listed yet.
 */
#include "config/wallpaper_thumbnails.h"

#include "config/wallpapers.h"
#include "platform/pictures.h"

#include <algorithm>

namespace {

constexpr int thumbnail_width = 128;
constexpr int thumbnail_height = 80;

bool is_listed(const WallpaperThumbnails& all, std::string_view stem) {
    return std::ranges::find(all.entries, stem, &WallpaperThumbnail::stem) != all.entries.end();
}

}  // namespace

WallpaperThumbnails& wallpaper_thumbnails() {
    static WallpaperThumbnails& all = *new WallpaperThumbnails;  // a worker may outlive the statics
    return all;
}

void load_wallpaper_thumbnails(WeatherEffect season) {
    WallpaperThumbnails& all = wallpaper_thumbnails();
    const auto folders = wallpaper_search_dirs();
    const auto stems = season_wallpapers(season);
    const MonitorSize source{1920, 1080};
    for (uint32_t i = 0; i < stems.size(); ++i) {
        {
            // Held just for the lookup, so finding and decoding the file doesn't block those who
            // read the list.
            const std::lock_guard lock(all.mutex);
            if (is_listed(all, stems[i])) continue;
        }
        // Without a file or a readable picture this is listed with null pixels, so later calls
        // don't try again.
        WallpaperThumbnail thumbnail{stems[i], nullptr};
        if (const auto file = pick_wallpaper_size(folders, season, i, {&source, 1})) {
            auto pixels = load_picture(file->path.string(), thumbnail_width, thumbnail_height);
            if (!pixels.empty()) thumbnail.pixels = std::make_shared<const std::vector<uint32_t>>(std::move(pixels));
        }
        const std::lock_guard lock(all.mutex);
        // Looked up again, since another thread may have added the name while the lock was free.
        if (!is_listed(all, stems[i])) all.entries.push_back(std::move(thumbnail));
    }
}
