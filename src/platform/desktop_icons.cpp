/*
 * Finds out where the desktop's icons lie by reading the files of the program that draws them. The
 * window of the desktop type names that program, which decides between the readers for xfdesktop
 * and pcmanfm. Both yield a layout in the px that this program itself counts, before windows are
 * enlarged. The two public functions turn it into a grid with its dpi, or into world rectangles
 * that are kept for a while.
 */
#include "platform/desktop.h"
#include "platform/desktop_picture.h"
#include "platform/desktop_settings.h"
#include "platform/icon_layout.h"
#include "platform/x11.h"

#include <QStandardPaths>
#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <iterator>

namespace {

namespace fs = std::filesystem;

// A file that can't be opened reads as an empty text, which callers take as missing.
std::string read_file(const fs::path& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

fs::path standard_folder(QStandardPaths::StandardLocation which) {
    return QStandardPaths::writableLocation(which).toStdString();
}

// The program that shows the desktop's icons, as its window calls it; empty when there is none.
std::string icon_program() {
    // WM_CLASS holds two texts, each ended by a 0; the part before the first 0 is what
    // `read_layout` compares.
    for (const xcb_window_t window : stacked_clients()) {
        XProperty type(window, "_NET_WM_WINDOW_TYPE");
        XProperty name(window, "WM_CLASS");
        const auto types = type.words();
        if (std::ranges::find(types, x_atom("_NET_WM_WINDOW_TYPE_DESKTOP")) != types.end())
            return std::string(name.text().substr(0, name.text().find('\0')));
    }
    return {};
}

// As the program of the icons counts: it doesn't know that its window is enlarged.
PixelBox before_enlarging(const PixelBox& box) {
    // With a factor of 2, an edge at 1081 becomes 540: the fraction is dropped.
    const auto edge = [factor = window_factor()](int place) {
        return static_cast<int>(static_cast<float>(place) / factor);
    };
    return {edge(box.x0), edge(box.y0), edge(box.x1), edge(box.y1)};
}

// Without the panels.
PixelBox work_area() {
    // The words are x, y, width and height of the first workspace; fewer than four mean that
    // nobody tells, and the whole screen counts.
    XProperty area(x_root(), "_NET_WORKAREA", 4);
    const auto words = area.words();
    if (words.size() < 4) return before_enlarging(virtual_screen());
    const auto at = [&words](size_t i) { return static_cast<int>(words[i]); };
    return before_enlarging({at(0), at(1), at(0) + at(2), at(1) + at(3)});
}

// The file with places for several monitors is preferred. Without it, the link to the latest file
// of the other format is followed.
std::optional<IconLayout> read_xfdesktop() {
    const fs::path folder = standard_folder(QStandardPaths::GenericConfigLocation) / "xfce4";
    const std::string settings = read_file(folder / "xfconf/xfce-perchannel-xml/xfce4-desktop.xml");
    if (const std::string places = read_file(folder / "desktop/icons.screen0.yaml"); !places.empty())
        return xfdesktop_layout_of_monitors(places, settings, before_enlarging(virtual_screen()), work_area());
    std::error_code error;
    const fs::path file = fs::read_symlink(folder / "desktop/icons.screen.latest.rc", error);
    // Its name ends in the size of the room that the icons share, "-1904x1032.rc".
    const std::string name = file.filename().string();
    int width = 0;
    int height = 0;
    if (std::sscanf(name.c_str(), "icons.screen0-%dx%d.rc", &width, &height) != 2) return std::nullopt;
    const PixelBox work = work_area();
    // The room is centred in the work area: 1904 px in a width of 1920 start 8 px from its left
    // edge.
    const int x = work.x0 + (work.x1 - work.x0 - width) / 2;
    const int y = work.y0 + (work.y1 - work.y0 - height) / 2;
    // The link may hold a bare name or a whole path: `/` keeps an absolute one as it is.
    return xfdesktop_layout(read_file(folder / "desktop" / file), settings, {x, y, x + width, y + height});
}

std::optional<IconLayout> read_pcmanfm() {
    const fs::path file = pcmanfm_desktop_file();
    if (file.empty()) return std::nullopt;
    std::error_code error;
    int count = 0;
    // A folder that can't be read sets `error` and gives an empty loop, so the count is 0. Hidden
    // files have no icon.
    for (const auto& entry : fs::directory_iterator(standard_folder(QStandardPaths::DesktopLocation), error))
        if (!entry.path().filename().string().starts_with('.')) ++count;
    return pcmanfm_layout(read_file(file), count, work_area());
}

std::optional<IconLayout> read_layout() {
    if (x_queries() == nullptr) return std::nullopt;
    const std::string program = icon_program();
    if (program == "xfdesktop") return read_xfdesktop();
    if (program == "pcmanfm") return read_pcmanfm();
    return std::nullopt;
}

// Enlarges to device px, takes off the screen's origin, then divides by the scale: with factor 2
// and 192 dpi, a place of 100 on a screen from 0 gives 100 * 2 / 2 = 100.
std::vector<Rect> world_rects(const std::vector<PixelBox>& icons) {
    const float scale = scale_from_dpi(display_dpi());
    const float factor = window_factor();
    const PixelBox screen = virtual_screen();
    constexpr size_t most = 512;
    std::vector<Rect> list;
    for (const PixelBox& icon : icons) {
        if (list.size() == most) break;
        const auto to_world = [scale, factor](int place, int origin) {
            return (static_cast<float>(place) * factor - static_cast<float>(origin)) / scale;
        };
        list.push_back({to_world(icon.x0, screen.x0), to_world(icon.y0, screen.y0), to_world(icon.x1, screen.x0),
                        to_world(icon.y1, screen.y0)});
    }
    return list;
}

}  // namespace

std::optional<IconGrid> desktop_icon_grid() {
    auto layout = read_layout();
    if (!layout) return std::nullopt;
    // The grid is in px before enlarging, so its dpi must be too: 192 with a factor of 2 becomes
    // 96.
    layout->grid.dpi = static_cast<int>(static_cast<float>(display_dpi()) / window_factor());
    return layout->grid;
}

std::vector<Rect> read_desktop_icon_rects() {
    using std::chrono::steady_clock;
    struct Known {
        std::optional<steady_clock::time_point> read;
        std::vector<Rect> icons;
    };
    static Locked<Known> known;
    // Held while reading as well: a second thread waits for the new list and doesn't read the
    // files again.
    const std::lock_guard lock(known.mutex);
    const auto now = steady_clock::now();
    if (!known.value.read || now - *known.value.read >= std::chrono::seconds(2)) {
        const auto layout = read_layout();
        // A failure is kept like an answer, as an empty list, so a desktop without known icons
        // isn't searched on each call.
        known.value = {now, layout ? world_rects(layout->icons) : std::vector<Rect>{}};
    }
    return known.value.icons;
}
