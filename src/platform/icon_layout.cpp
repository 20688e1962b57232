#include "platform/icon_layout.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <string>

namespace {

std::optional<int> as_number(std::string_view text) {
    int value = 0;
    const auto end = std::from_chars(text.data(), text.data() + text.size(), value);
    return end.ec == std::errc() ? std::optional(value) : std::nullopt;
}

// Two whole numbers of each section of a file with [sections] and key=value lines, or of each entry of one with
// "key: value" lines; only sections that have both.
std::vector<std::pair<int, int>> number_pairs(std::string_view file, std::string_view first, std::string_view second) {
    std::vector<std::pair<int, int>> list;
    std::pair<int, int> numbers;
    bool has_first = false;
    while (!file.empty()) {
        std::string_view line = file.substr(0, file.find('\n'));
        file.remove_prefix(std::min(line.size() + 1, file.size()));
        line.remove_prefix(std::min(line.find_first_not_of(' '), line.size()));
        const std::string_view key = line.substr(0, line.find_first_of("=:"));
        const auto value = as_number(line.substr(std::min(line.find_first_not_of("=: ", key.size()), line.size())));
        if (line.starts_with('[')) {
            has_first = false;
        } else if (key == first && value) {
            numbers.first = *value;
            has_first = true;
        } else if (key == second && value && has_first) {
            numbers.second = *value;
            list.push_back(numbers);
        }
    }
    return list;
}

// The value of <property name="..." value="..."> behind the group of the icons.
std::optional<int> icon_setting(std::string_view xml, const std::string& name) {
    const auto after = [&xml](const std::string& text) {
        const size_t at = xml.find(text);
        xml.remove_prefix(at == xml.npos ? xml.size() : at + text.size());
    };
    after("<property name=\"desktop-icons\"");
    after("<property name=\"" + name + "\"");
    after("value=\"");
    return as_number(xml);
}

// One direction of xfdesktop's grid: as many cells as fit, spread over the room.
struct Cells {
    Cells(int room, double cell) : size(cell) {
        constexpr int least_margin = 8;
        count = std::max(static_cast<int>((room - 2 * least_margin) / size), 1);
        const int rest = static_cast<int>(room - count * size);
        gap = count > 1 ? (rest - 2 * least_margin) / (count - 1) : 1;
        margin = (rest - (count - 1) * gap) / 2;
    }
    int start(int index) const { return static_cast<int>(margin + index * (size + gap)); }

    double size;
    int count;
    int gap;
    int margin;
};

PixelBox icon_box(int centre, int top, int size) {
    return {centre - size / 2, top, centre - size / 2 + size, top + size};
}

}  // namespace

IconLayout xfdesktop_layout(std::string_view places, std::string_view settings, const PixelBox& room) {
    constexpr int file_icons = 2;
    constexpr int padding = 6;
    const int size = icon_setting(settings, "icon-size").value_or(48);
    const double cell = 1.9 * size + 2 * padding;
    const Cells columns(room.x1 - room.x0, cell);
    const Cells rows(room.y1 - room.y0, cell);

    IconLayout layout;
    layout.grid.visible = icon_setting(settings, "style").value_or(file_icons) == file_icons;
    if (!layout.grid.visible) return layout;
    for (const auto& [row, column] : number_pairs(places, "row", "col")) {
        if (row < 0 || row >= rows.count || column < 0 || column >= columns.count) continue;
        const int centre = room.x0 + columns.start(column) + static_cast<int>(cell / 2);
        layout.icons.push_back(icon_box(centre, room.y0 + rows.start(row) + padding, size));
    }
    layout.grid.count = static_cast<int>(layout.icons.size());
    layout.grid.spacing_x = columns.start(1) - columns.start(0);
    layout.grid.spacing_y = rows.start(1) - rows.start(0);
    layout.grid.view_height = room.y1 - room.y0;
    return layout;
}

IconLayout xfdesktop_layout_of_monitors(std::string_view places, std::string_view settings, const PixelBox& screen,
                                        const PixelBox& room) {
    IconLayout all;
    while (!places.empty()) {
        const std::string_view part = places.substr(0, places.find("\n- ", 1));
        places.remove_prefix(part.size());
        const auto corner = number_pairs(part, "x", "y");
        const auto size = number_pairs(part, "width", "height");
        if (corner.empty() || size.empty()) continue;
        const auto [x, y] = corner.front();
        const PixelBox monitor{x, y, x + size.front().first, y + size.front().second};
        if (monitor.x1 > screen.x1 || monitor.y1 > screen.y1) continue;  // gone
        IconLayout own = xfdesktop_layout(part, settings,
                                          {std::max(monitor.x0, room.x0), std::max(monitor.y0, room.y0),
                                           std::min(monitor.x1, room.x1), std::min(monitor.y1, room.y1)});
        own.grid.count += all.grid.count;
        all.grid = own.grid;
        all.icons.insert(all.icons.end(), own.icons.begin(), own.icons.end());
    }
    return all;
}

IconLayout pcmanfm_layout(std::string_view places, int count, const PixelBox& room) {
    constexpr int icon_size = 48;
    constexpr int cell_width = 116;
    constexpr int cell_height = 112;
    constexpr int padding = 6;

    IconLayout layout;
    for (const auto& [x, y] : number_pairs(places, "x", "y"))
        layout.icons.push_back(icon_box(x + cell_width / 2, y + padding, icon_size));
    layout.grid = {.visible = true,
                   .count = count,
                   .spacing_x = cell_width,
                   .spacing_y = cell_height,
                   .view_height = room.y1 - room.y0};
    return layout;
}
