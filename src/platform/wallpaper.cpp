/*
 * Reads and sets the desktop's picture by handing each call to a backend picked from
 * XDG_CURRENT_DESKTOP. Nothing is kept between calls: each public function makes its own backend,
 * asks it one thing and drops it. Where there is no backend, the answer is an empty list, no value
 * or false.
 */
#include "platform/wallpaper.h"

#include "platform/desktop_picture.h"

#include <algorithm>

namespace {

// Null on a desktop that can't be asked.
std::unique_ptr<DesktopPicture> desktop() {
    // The variable may hold several names: "ubuntu:GNOME" becomes UBUNTU and GNOME. The first test
    // below that knows one of them wins, so the order of the tests matters. When it is unset, none
    // matches and feh_picture() is left.
    const QStringList names = qEnvironmentVariable("XDG_CURRENT_DESKTOP").toUpper().split(':');
    const auto is_one_of = [&](std::initializer_list<const char*> known) {
        return std::any_of(known.begin(), known.end(), [&](const char* name) { return names.contains(name); });
    };
    if (is_one_of({"XFCE"})) return xfce_picture();
    if (is_one_of({"KDE"})) return plasma_picture();
    if (is_one_of({"X-CINNAMON", "CINNAMON"})) {
        return settings_picture("org.cinnamon.desktop.background", {"picture-uri"});
    }
    if (is_one_of({"MATE"})) return settings_picture("org.mate.background", {"picture-filename"});
    if (is_one_of({"GNOME", "UNITY", "BUDGIE", "PANTHEON"})) {
        return settings_picture("org.gnome.desktop.background", {"picture-uri", "picture-uri-dark"});
    }
    if (is_one_of({"LXQT"})) return pcmanfm_qt_picture();
    if (is_one_of({"LXDE"})) return pcmanfm_picture();
    return feh_picture();
}

}  // namespace

std::vector<std::string> wallpaper_monitors() {
    const auto asked = desktop();
    return asked ? asked->monitors() : std::vector<std::string>{};
}

std::optional<std::string> get_wallpaper(std::string_view monitor) {
    const auto asked = desktop();
    return asked ? asked->get(monitor) : std::nullopt;
}

bool set_wallpaper(std::string_view monitor, std::string_view path) {
    const auto asked = desktop();
    return asked && !path.empty() && asked->set(monitor, std::string(path));
}

std::optional<int> get_wallpaper_position() {
    const auto asked = desktop();
    return asked ? asked->position() : std::nullopt;
}

bool set_wallpaper_position(int position) {
    const auto asked = desktop();
    // A position outside 0 to 5 is refused here, before the backend sees it.
    return asked && position >= 0 && position <= 5 && asked->set_position(position);
}
