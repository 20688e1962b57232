/*
 * Finds the program's wallpapers on disk, puts them on the desktop and brings the user's own
 * picture back. A season and an index give a file name, the monitors give the size, and the first
 * search folder that has such a file decides. remember_original_wallpaper has to run before
 * apply_wallpaper: afterwards the desktop shows one of the program's pictures, which isn't
 * accepted as the user's own. What it stores in Settings stays there until
 * restore_original_wallpaper succeeds.
 */
#include "config/wallpapers.h"

#include "config/settings_file.h"
#include "platform/desktop.h"
#include "platform/process.h"
#include "platform/wallpaper.h"

#include <algorithm>
#include <cmath>
#include <filesystem>

namespace fs = std::filesystem;

namespace {

constexpr int fill = 4;  // a picture position

// The first mention keeps its place, which matters because earlier folders win.
void push_unique_path(std::vector<fs::path>& folders, fs::path folder) {
    if (std::ranges::find(folders, folder) == folders.end()) folders.push_back(std::move(folder));
}

// The pictures of the program's website, which a developer's tree has beside the program.
void push_website_folders(std::vector<fs::path>& folders, fs::path from, int parents) {
    for (int i = 0; i <= parents; ++i) {
        push_unique_path(folders, from / "website" / "assets" / "img" / "wp");
        // At the root parent_path gives the same folder again, so climbing further is pointless.
        if (!from.has_relative_path()) break;
        from = from.parent_path();
    }
}

MonitorSize largest_monitor(std::span<const MonitorSize> monitors) {
    MonitorSize largest{};
    for (const MonitorSize& each : monitors) {
        // Without this, two negative sides would multiply to a positive area.
        if (each.width < 1 || each.height < 1) continue;
        const auto area = [](const MonitorSize& size) { return int64_t{size.width} * size.height; };
        // With equal areas the wider monitor wins, and of two equal ones the later.
        if (area(each) > area(largest) || (area(each) == area(largest) && each.width >= largest.width)) largest = each;
    }
    return largest;
}

std::string_view fitting_size(std::span<const MonitorSize> monitors) {
    const MonitorSize monitor = largest_monitor(monitors);
    const int width = monitor.width > 0 ? monitor.width : 1920;
    const float aspect =
        monitor.width > 0 ? static_cast<float>(monitor.width) / static_cast<float>(monitor.height) : 16.0f / 9.0f;
    // The shape is checked before the width: 2560 x 1080 is about 2.37 and gets 3440x1440, and
    // 2880 x 1800 is 1.6 and gets 2560x1600. Everything else goes by width, even 1280 x 1024,
    // which gets 1920x1080.
    if (aspect >= 2.15f) return "3440x1440";
    if (std::fabs(aspect - 1.6f) < 0.08f) return "2560x1600";
    if (width <= 2299) return "1920x1080";
    return width < 3400 ? "2560x1440" : "3840x2160";
}

std::vector<MonitorSize> monitor_sizes() {
    const auto size_of = [](const PixelBox& area) { return MonitorSize{area.x1 - area.x0, area.y1 - area.y0}; };
    std::vector<MonitorSize> sizes;
    for (const Monitor& monitor : monitors()) sizes.push_back(size_of(monitor.area));
    if (sizes.empty()) sizes.push_back(size_of(virtual_screen()));
    return sizes;
}

}  // namespace

std::vector<fs::path> wallpaper_search_dirs() {
    std::vector<fs::path> folders;
    if (const fs::path program = program_path(); !program.empty()) {
        push_unique_path(folders, program.parent_path() / "wallpapers");
        push_website_folders(folders, program.parent_path(), 5);
    }
    std::error_code error;
    // With an error code a working folder that is gone doesn't throw; it is left out.
    if (const fs::path here = fs::current_path(error); !error) push_website_folders(folders, here, 3);
    return folders;
}

std::optional<WallpaperFile> pick_wallpaper_size(std::span<const fs::path> folders, WeatherEffect season,
                                                 uint32_t index, std::span<const MonitorSize> monitors) {
    const auto stems = season_wallpapers(season);
    const std::string_view stem = stems[index % stems.size()], size = fitting_size(monitors);
    const std::string plain = std::string(stem) + ".jpg", sized = std::string(stem) + "-" + std::string(size) + ".jpg";
    for (const fs::path& folder : folders) {
        // The fitting size comes first within a folder, but a plain file in an earlier folder
        // still beats a fitting one in a later folder.
        for (const fs::path& file : {folder / "sizes" / sized, folder / plain}) {
            std::error_code error;
            if (fs::is_regular_file(file, error)) return WallpaperFile{file, stem, size};
        }
    }
    return std::nullopt;
}

uint32_t present_wallpaper(std::span<const fs::path> folders, WeatherEffect season, uint32_t index) {
    const auto count = static_cast<uint32_t>(season_wallpapers(season).size());
    const MonitorSize usual{1920, 1080};
    for (uint32_t i = 0; i < count; ++i) {
        // The index is reduced before i is added, as the sum could overflow: with 14 pictures,
        // 4294967295 is place 3 and the next try is 4, where a wrapped sum would give 0.
        const uint32_t tried = (index % count + i) % count;
        if (pick_wallpaper_size(folders, season, tried, {&usual, 1})) return tried;
    }
    return index;
}

bool is_seasonal_wallpaper_path(std::string_view path) {
    std::string lower(path);
    for (char& letter : lower) {
        if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter - 'A' + 'a');
    }
    for (int season = 0; season < weather_count; ++season) {
        const auto stems = season_wallpapers(static_cast<WeatherEffect>(season));
        // A match anywhere in the path is enough, so copies, other sizes and other file types are
        // recognized too.
        if (std::ranges::any_of(stems, [&](std::string_view stem) { return lower.find(stem) != lower.npos; })) {
            return true;
        }
    }
    return false;
}

bool season_has_wallpaper(WeatherEffect season) {
    const auto folders = wallpaper_search_dirs();
    const MonitorSize usual{1920, 1080};
    // present_wallpaper gives back 0 both when the first picture is there and when none is, so the
    // file has to be looked up once more.
    return pick_wallpaper_size(folders, season, present_wallpaper(folders, season, 0), {&usual, 1}).has_value();
}

std::optional<std::string> apply_wallpaper(WeatherEffect season, uint32_t index) {
    const auto file = pick_wallpaper_size(wallpaper_search_dirs(), season, index, monitor_sizes());
    if (!file) return std::nullopt;
    set_wallpaper_position(fill);
    if (!set_wallpaper("", file->path.string())) return std::nullopt;
    return std::string(file->stem) + " (" + std::string(file->size) + ")";
}

void remember_original_wallpaper(Settings& settings) {
    // Keeps the first memory: when pictures change several times in a row, a later call must not
    // replace it.
    if (!settings.orig_wallpaper.empty() || !settings.orig_wallpaper_mon.empty()) return;
    if (const auto position = get_wallpaper_position()) settings.orig_wallpaper_pos = position;
    const auto own = [](const std::optional<std::string>& path) {
        return path && !path->empty() && !is_seasonal_wallpaper_path(*path);
    };
    for (const std::string& monitor : wallpaper_monitors()) {
        const auto path = get_wallpaper(monitor);
        if (!own(path)) continue;
        // The first picture found also serves as the one for the whole desktop, should restoring
        // by monitor fail.
        if (settings.orig_wallpaper.empty()) settings.orig_wallpaper = *path;
        settings.orig_wallpaper_mon.push_back({monitor, *path});
    }
    if (settings.orig_wallpaper.empty()) {
        if (const auto path = get_wallpaper(""); own(path)) settings.orig_wallpaper = *path;
    }
    // When nothing was found nothing is saved, and the next call looks again.
    if (!settings.orig_wallpaper.empty()) save_settings(settings);
}

bool restore_original_wallpaper(Settings& settings) {
    if (settings.orig_wallpaper.empty() && settings.orig_wallpaper_mon.empty()) return false;
    if (settings.orig_wallpaper_pos) set_wallpaper_position(*settings.orig_wallpaper_pos);
    bool restored = false;
    for (const MonitorWallpaper& each : settings.orig_wallpaper_mon) {
        // One monitor that accepts its picture is enough; the single picture below is tried when
        // none does.
        if (set_wallpaper(each.monitor, each.path)) restored = true;
    }
    if (!restored && !settings.orig_wallpaper.empty()) restored = set_wallpaper("", settings.orig_wallpaper);
    // On failure the memory is kept, so restoring can be tried again later.
    if (!restored) return false;
    // Emptied so that the next remember_original_wallpaper records the desktop afresh.
    settings.orig_wallpaper.clear();
    settings.orig_wallpaper_mon.clear();
    settings.orig_wallpaper_pos.reset();
    return true;
}
