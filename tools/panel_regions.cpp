// Where the controls of the panel stand: panel_regions SETTINGS.INI TAB WIDTH [TOUR PAGE]
// Prints the height of a panel window of this width, then a line for each place that takes clicks: its control and
// index, and in px left, top, right and bottom. The first one that holds a point gets the click.

#include "config/settings_file.h"
#include "config/wallpapers.h"
#include "panel/layout.h"
#include "platform/desktop.h"
#include "platform/timers.h"

#include <array>
#include <cmath>
#include <cstdlib>
#include <iostream>
#include <utility>

namespace {

// The compiler knows how the control is called: it ends the name of this function.
template <ControlKind kind>
constexpr std::string_view control_name() {
    const std::string_view name = __PRETTY_FUNCTION__;
    const size_t start = name.find("ControlKind::") + std::string_view("ControlKind::").size();
    return name.substr(start, name.find_first_of(";]", start) - start);
}

template <size_t... kinds>
constexpr auto all_names(std::index_sequence<kinds...>) {
    return std::array{control_name<static_cast<ControlKind>(kinds)>()...};
}

constexpr auto names = all_names(std::make_index_sequence<static_cast<size_t>(ControlKind::TourClose) + 1>());

}  // namespace

int main(int argc, char** argv) {
    std::string error = "usage: panel_regions SETTINGS.INI TAB WIDTH [TOUR PAGE]";
    const auto settings = argc > 3 ? load_config_file(argv[1], error) : std::nullopt;
    if (!settings || !start_platform(argc, argv)) {
        std::cerr << error << '\n';
        return 1;
    }
    Panel panel;
    panel.wallpapers_available = season_has_wallpaper(settings->season);
    panel.monitors.resize(monitors().size());
    if (argc > 4) panel.tour_page = static_cast<uint8_t>(std::atoi(argv[4]));

    const float scale = std::strtof(argv[3], nullptr) / panel_width;
    const auto layout = build_panel_layout(static_cast<uint8_t>(std::atoi(argv[2])), *settings, {.panel = panel});
    const auto px = [scale](float length) { return std::lround(length * scale); };
    std::cout << px(layout.height + 2 * panel_margin) << '\n';
    for (const auto& [kind, index, track_x0, track_x1, rect] : layout.regions) {
        const bool slider = kind == ControlKind::Slider;
        std::cout << names[static_cast<size_t>(kind)] << '.' << int{index} << ' ' << px(slider ? track_x0 : rect.x0)
                  << ' ' << px(rect.y0) << ' ' << px(slider ? track_x1 : rect.x1) << ' ' << px(rect.y1) << '\n';
    }
    return 0;
}
