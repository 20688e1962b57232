#include "platform/asked_window.h"
#include "platform/desktop.h"
#include "platform/pointer.h"
#include "platform/told_desktop.h"
#include "platform/window_news.h"

#include <xcb/randr.h>
#include <xcb/shape.h>

#include <algorithm>
#include <array>
#include <optional>
#include <string>
#include <utility>

namespace {

PixelBox shared(const PixelBox& a, const PixelBox& b) {
    const PixelBox both{std::max(a.x0, b.x0), std::max(a.y0, b.y0), std::min(a.x1, b.x1), std::min(a.y1, b.y1)};
    return both.empty() ? PixelBox{} : both;
}

PixelBox around(const PixelBox& a, const PixelBox& b) {
    if (a.empty() || b.empty()) return a.empty() ? b : a;
    return {std::min(a.x0, b.x0), std::min(a.y0, b.y0), std::max(a.x1, b.x1), std::max(a.y1, b.y1)};
}

int width_of(const PixelBox& box) {
    return box.x1 - box.x0;
}
int64_t area_of(const PixelBox& box) {
    return int64_t{width_of(box)} * (box.y1 - box.y0);
}

constexpr auto menu_types = {"_KDE_NET_WM_WINDOW_TYPE_APPLET_POPUP", "_NET_WM_WINDOW_TYPE_NOTIFICATION",
                             "_KDE_NET_WM_WINDOW_TYPE_CRITICAL_NOTIFICATION"};

// A window that lies at an edge of the virtual screen, and what it keeps there for itself.
struct EdgeWindow {
    PixelBox box;
    PixelBox clicks;
    PixelBox outline;
    std::array<int, 4> kept{};                   // left, right, top, bottom
    std::array<std::pair<int, int>, 4> reach{};  // first and last pixel along each edge
    bool dock = false;
    bool menu = false;  // or a notification; keeps nothing, and lies anywhere
};

class AskedEdges {
public:
    explicit AskedEdges(xcb_window_t window)
        : place_(window),
          type_(window, "_NET_WM_WINDOW_TYPE"),
          kept_(window, "_NET_WM_STRUT_PARTIAL"),
          kept_all_along_(window, "_NET_WM_STRUT") {
        if (!x_has(xcb_shape_id)) return;
        clicks_.emplace(x_queries(), xcb_shape_get_rectangles(x_queries(), window, XCB_SHAPE_SK_INPUT));
        outline_.emplace(x_queries(), xcb_shape_get_rectangles(x_queries(), window, XCB_SHAPE_SK_BOUNDING));
    }

    std::optional<EdgeWindow> answer() {
        if (!place_.viewable()) return std::nullopt;
        EdgeWindow window;
        window.box = place_.box();
        window.clicks = shape_in(window.box, clicks_);
        window.outline = shape_in(window.box, outline_);
        window.dock = has_any(type_.words(), {"_NET_WM_WINDOW_TYPE_DOCK"});
        window.menu = has_any(type_.words(), menu_types);
        if (window.menu) return window;
        const bool partial = kept_.words().size() >= 12;
        const auto words = partial ? kept_.words() : kept_all_along_.words();
        if (words.size() >= 4) {
            for (size_t edge = 0; edge < 4; ++edge) {
                constexpr int no_end = 0x7fff;
                const int width = pixels(words, edge);
                window.kept[edge] = width < no_end ? width : 0;  // LXQt's tells less than nothing while it hides
                window.reach[edge] = {0, no_end};
                if (partial) window.reach[edge] = {pixels(words, 4 + 2 * edge), pixels(words, 5 + 2 * edge)};
            }
        }
        if (!window.dock && window.kept == std::array<int, 4>{}) return std::nullopt;
        return window;
    }

private:
    using Shape = std::optional<XAsked<xcb_shape_get_rectangles_reply>>;

    // A dock may be larger than what it shows.
    static PixelBox shape_in(const PixelBox& box, Shape& shape) {
        PixelBox all;
        if (!shape || shape->get() == nullptr) return box;
        const xcb_rectangle_t* parts = xcb_shape_get_rectangles_rectangles(shape->get());
        for (int i = 0; i < xcb_shape_get_rectangles_rectangles_length(shape->get()); ++i) {
            const int x = box.x0 + parts[i].x;
            const int y = box.y0 + parts[i].y;
            all = around(all, shared({x, y, x + parts[i].width, y + parts[i].height}, box));
        }
        return all;
    }

    AskedPlace place_;
    XProperty type_, kept_, kept_all_along_;
    Shape clicks_, outline_;
};

// Some window managers don't list their own bars, but wrap them like other windows.
std::vector<xcb_window_t> wrapped_docks() {
    std::vector<XAsked<xcb_query_tree_reply>> wrappers;
    XAsked<xcb_query_tree_reply> top(x_queries(), xcb_query_tree(x_queries(), x_root()));
    for (const xcb_window_t window : children_in(top.get()))
        wrappers.emplace_back(x_queries(), xcb_query_tree(x_queries(), window));
    std::vector<std::pair<xcb_window_t, XProperty>> asked;
    for (auto& wrapper : wrappers) {
        const auto inside = children_in(wrapper.get());
        if (inside.size() == 1) asked.emplace_back(inside[0], XProperty(inside[0], "_NET_WM_WINDOW_TYPE"));
    }
    std::vector<xcb_window_t> docks;
    for (auto& [window, type] : asked)
        if (has_any(type.words(), {"_NET_WM_WINDOW_TYPE_DOCK"})) docks.push_back(window);
    return docks;
}

std::vector<EdgeWindow> edge_windows() {
    static WindowMemory<AskedEdges> listed;
    static WindowMemory<AskedEdges> unlisted;
    std::vector<EdgeWindow> list;
    const auto add = [&list](const std::vector<std::optional<EdgeWindow>>& answers) {
        for (const auto& answer : answers)
            if (answer) list.push_back(*answer);
    };
    add(listed.look_at(stacked_clients()));
    if (std::ranges::none_of(list, &EdgeWindow::dock)) add(unlisted.look_at(wrapped_docks()));
    return list;
}

// What a dock shows of itself can be less than its window. One with an outline of its own may float above its edge.
PixelBox kept_part(const EdgeWindow& window, const PixelBox& root) {
    const auto [left, right, top, bottom] = window.kept;
    const auto reach = [&window](size_t edge) {
        return std::pair(window.reach[edge].first, window.reach[edge].second + 1);
    };
    PixelBox kept;
    if (left > 0) kept = {0, reach(0).first, left, reach(0).second};
    if (right > 0) kept = {root.x1 - right, reach(1).first, root.x1, reach(1).second};
    if (top > 0) kept = {reach(2).first, 0, reach(2).second, top};
    if (bottom > 0) kept = {reach(3).first, root.y1 - bottom, reach(3).second, root.y1};
    PixelBox shown = shared(kept, window.box);
    if (!shown.empty() && window.outline != window.box) return window.outline;
    // Some are as wide as the screen and see-through beside their icons.
    if ((top > 0 || bottom > 0) && !window.clicks.empty()) {
        shown.x0 = std::max(shown.x0, window.clicks.x0);
        shown.x1 = std::min(shown.x1, window.clicks.x1);
    }
    return shown;
}

// Left, right, above and below.
std::array<PixelBox, 4> edges_between(const PixelBox& outer, const PixelBox& inner) {
    return {{{outer.x0, outer.y0, inner.x0, outer.y1},
             {inner.x1, outer.y0, outer.x1, outer.y1},
             {outer.x0, outer.y0, outer.x1, inner.y0},
             {outer.x0, inner.y1, outer.x1, outer.y1}}};
}

// Takes from a monitor's work area what a panel keeps.
void cut_work_area(Monitor& monitor, const EdgeWindow& panel, const PixelBox& root) {
    const PixelBox& area = monitor.area;
    PixelBox& work = monitor.work_area;
    const auto [left, right, top, bottom] = panel.kept;
    const auto beside = [&panel](size_t edge, int first, int end) {
        return panel.kept[edge] > 0 && panel.reach[edge].first < end && panel.reach[edge].second >= first;
    };
    if (beside(0, area.y0, area.y1) && left < area.x1) work.x0 = std::max(work.x0, left);
    if (beside(1, area.y0, area.y1) && root.x1 - right > area.x0) work.x1 = std::min(work.x1, root.x1 - right);
    if (beside(2, area.x0, area.x1) && top < area.y1) work.y0 = std::max(work.y0, top);
    if (beside(3, area.x0, area.x1) && root.y1 - bottom > area.y0) work.y1 = std::min(work.y1, root.y1 - bottom);
}

std::vector<PixelBox> boxes_in(std::span<const uint32_t> words) {
    std::vector<PixelBox> boxes;
    for (size_t i = 0; i + 4 <= words.size(); i += 4) {
        const int x = pixels(words, i);
        const int y = pixels(words, i + 1);
        boxes.push_back({x, y, x + pixels(words, i + 2), y + pixels(words, i + 3)});
    }
    return boxes;
}

void follow_gnome(std::vector<Monitor>& monitors) {
    if (!pointer_hides()) return;
    XProperty told(x_root(), "_GTK_WORKAREAS_D0");
    const std::vector<PixelBox> work_areas = boxes_in(told.words());
    for (Monitor& monitor : monitors) monitor.work_area = monitor.area = enlarged_monitor(monitor.area, work_areas);
}

// Those that show what another one shows, from the same corner on: a projector may show only a part of it.
void leave_out_mirrors(std::vector<Monitor>& monitors) {
    for (size_t i = monitors.size(); i-- > 0;) {
        const PixelBox& area = monitors[i].area;
        const auto shows_more = [&](const Monitor& other) {
            return &other.area != &area && other.area.x0 == area.x0 && other.area.y0 == area.y0 &&
                   area_of(other.area) >= area_of(area);
        };
        const auto other = std::ranges::find_if(monitors, shows_more);
        if (other == monitors.end()) continue;
        other->primary |= monitors[i].primary;
        monitors.erase(monitors.begin() + static_cast<std::ptrdiff_t>(i));
    }
}

std::vector<Monitor> monitor_areas() {
    std::vector<Monitor> list;
    if (!x_has(xcb_randr_id)) return list;
    XAsked<xcb_randr_get_monitors_reply> asked(x_queries(), xcb_randr_get_monitors(x_queries(), x_root(), 1));
    if (asked.get() == nullptr) return list;
    for (auto it = xcb_randr_get_monitors_monitors_iterator(asked.get()); it.rem > 0;
         xcb_randr_monitor_info_next(&it)) {
        const PixelBox area{it.data->x, it.data->y, it.data->x + it.data->width, it.data->y + it.data->height};
        // The name stays with the output while others come and go.
        if (!area.empty()) list.push_back({it.data->name, area, area, it.data->primary != 0});
    }
    follow_gnome(list);
    leave_out_mirrors(list);
    // Not every desktop names one.
    if (!list.empty() && std::ranges::none_of(list, &Monitor::primary)) list.front().primary = true;
    return list;
}

// What windows may fill, as the window manager says. Some desktops draw their taskbars without a window.
class AskedWorkAreas {
public:
    std::vector<PixelBox> answer(size_t monitor_count) {
        const size_t workspace = word(current_.words(), 0);
        XProperty of_monitors(x_root(), "_GTK_WORKAREAS_D" + std::to_string(workspace));
        auto words = of_monitors.words();
        if (words.empty() && monitor_count == 1 && of_workspaces_.words().size() >= 4 * (workspace + 1))
            words = of_workspaces_.words().subspan(4 * workspace, 4);
        return boxes_in(words);
    }

private:
    XProperty current_{x_root(), "_NET_CURRENT_DESKTOP"};
    XProperty of_workspaces_{x_root(), "_NET_WORKAREA", 256};
};

// All of a monitor for which none was told.
std::vector<PixelBox> work_areas_on(std::span<const Monitor> monitors, std::span<const PixelBox> told) {
    std::vector<PixelBox> areas;
    for (const Monitor& monitor : monitors) {
        areas.push_back(monitor.area);
        for (const PixelBox& area : told)
            if (!area.empty() && shared(area, monitor.area) == area) areas.back() = area;
    }
    return areas;
}

// Of a dock that the X server doesn't know. Plasma's are smaller than their windows: they float in the middle, or lie
// at the edge of the screen while a program touches theirs.
Taskbar told_taskbar(const PixelBox& dock, std::span<const ToldWindow> windows, std::span<const Monitor> monitors,
                     std::span<const PixelBox> work_areas) {
    PixelBox kept;
    for (size_t i = 0; i < monitors.size(); ++i)
        for (const PixelBox& edge : edges_between(monitors[i].area, work_areas[i]))
            if (const PixelBox part = shared(dock, edge); area_of(part) > area_of(kept)) kept = part;
    const int gap = (dock.y1 - dock.y0) / 8;  // about as much as Plasma leaves, which tells only what is kept
    if (kept.empty()) return {dock, kept, {dock.x0, dock.y0 + gap, dock.x1, dock.y1 - gap}};
    const auto touches = [&dock](const ToldWindow& known) { return !shared(known.window.frame, dock).empty(); };
    if (std::ranges::any_of(windows, touches)) return {dock, kept};
    const int right = (dock.x0 + dock.x1 - kept.x0 - kept.x1) / 2;
    const int down = (dock.y0 + dock.y1 - kept.y0 - kept.y1) / 2;
    return {dock, {kept.x0 + right, kept.y0 + down, kept.x1 + right, kept.y1 + down}};
}

// GNOME and Cinnamon draw their bars and notifications on one window. It is in no list, but takes the mouse there: also
// at the very edge, where a hidden bar leaves a line of pixels.
xcb_window_t shell_window(std::span<const Monitor> monitors) {
    std::vector<XAsked<xcb_translate_coordinates_reply>> places;
    for (const Monitor& monitor : monitors) {
        const auto [x0, y0, x1, y1] = monitor.area;
        for (const auto& [x, y] : {std::pair((x0 + x1) / 2, y0), std::pair((x0 + x1) / 2, y1 - 1),
                                   std::pair(x0, (y0 + y1) / 2), std::pair(x1 - 1, (y0 + y1) / 2)})
            places.emplace_back(x_queries(),
                                xcb_translate_coordinates(x_queries(), x_root(), x_root(), static_cast<int16_t>(x),
                                                          static_cast<int16_t>(y)));
    }
    XAsked<xcb_query_tree_reply> all(x_queries(), xcb_query_tree(x_queries(), x_root()));
    const auto listed = children_in(all.get());
    for (auto& place : places) {
        const xcb_window_t window = place.get() != nullptr ? place.get()->child : 0;
        if (window != 0 && std::ranges::find(listed, window) == listed.end()) return window;
    }
    return 0;
}

// What is on it. While a menu is open it takes the mouse everywhere, and nothing is told.
std::vector<PixelBox> drawn_by_shell(std::span<const Monitor> monitors, const PixelBox& root) {
    static std::vector<PixelBox> last;
    const xcb_window_t window = x_has(xcb_shape_id) ? shell_window(monitors) : 0;
    if (window == 0) return {};
    XAsked<xcb_shape_get_rectangles_reply> shape(x_queries(),
                                                 xcb_shape_get_rectangles(x_queries(), window, XCB_SHAPE_SK_INPUT));
    if (shape.get() == nullptr) return {};
    std::vector<PixelBox> boxes;
    const xcb_rectangle_t* parts = xcb_shape_get_rectangles_rectangles(shape.get());
    for (int i = 0; i < xcb_shape_get_rectangles_rectangles_length(shape.get()); ++i)
        boxes.push_back({parts[i].x, parts[i].y, parts[i].x + parts[i].width, parts[i].y + parts[i].height});
    if (std::ranges::find(boxes, root) == boxes.end()) last = std::move(boxes);
    return last;
}

// Those with a window, then those that are only seen by what the work areas leave out. Of a dock along the lower edge
// GNOME tells only the room that it may fill, most of the edge: snow and figures stay in front of that.
std::vector<Taskbar> find_taskbars(std::span<const Monitor> monitors, std::span<const PixelBox> work_areas,
                                   const std::vector<Taskbar>& with_window, std::span<const PixelBox> drawn) {
    std::vector<Taskbar> list = with_window;
    for (size_t i = 0; i < monitors.size(); ++i) {
        for (const PixelBox& edge : edges_between(monitors[i].area, work_areas[i])) {
            const auto explains = [&edge](const Taskbar& bar) { return !shared(bar.kept, edge).empty(); };
            if (edge.empty() || std::ranges::any_of(with_window, explains)) continue;
            PixelBox bar;
            for (const PixelBox& box : drawn) bar = around(bar, shared(box, edge));
            if (bar.empty()) bar = edge;
            if (width_of(bar) == width_of(edge)) list.push_back({bar, bar});
        }
    }
    const auto primary = std::ranges::find_if(monitors, &Monitor::primary);
    if (primary != monitors.end())
        std::ranges::stable_partition(list,
                                      [&](const Taskbar& bar) { return !shared(bar.clicks, primary->area).empty(); });
    return list;
}

// Those of GNOME and Cinnamon that keep nothing. A hidden one leaves a line of pixels at its edge.
void add_hiding_bars(DesktopEdges& edges, std::span<const PixelBox> drawn) {
    constexpr int thinnest = 4;
    for (const PixelBox& box : drawn) {
        const auto explains = [&box](const Taskbar& bar) { return !shared(bar.clicks, box).empty(); };
        const auto holds = [&box](const Monitor& monitor) { return !shared(monitor.area, box).empty(); };
        const auto monitor = std::ranges::find_if(edges.monitors, holds);
        if (std::min(width_of(box), box.y1 - box.y0) < thinnest || monitor == edges.monitors.end() ||
            std::ranges::any_of(edges.taskbars, explains))
            continue;
        const PixelBox& area = monitor->area;
        if (box.x0 <= area.x0 || box.x1 >= area.x1 || box.y0 <= area.y0) {
            edges.taskbars.push_back({box, {}, box});
        } else if (box.y1 < area.y1) {
            edges.menus.push_back(box);
        }
    }
}

}  // namespace

// The first three questions share a trip.
DesktopEdges desktop_edges() {
    if (x_queries() == nullptr) return {};
    AskedPlace place(x_root());
    AskedWorkAreas work_areas;
    DesktopEdges edges{monitor_areas(), {}, {}};
    const PixelBox root = place.box();
    if (edges.monitors.empty() && !root.empty()) edges.monitors.push_back({1, root, root, true});

    const ToldDesktop told = told_desktop().value_or(ToldDesktop{});
    const auto areas = work_areas_on(
        edges.monitors, told.work_areas.empty() ? work_areas.answer(edges.monitors.size()) : told.work_areas);
    const auto windows = told.docks.empty() ? edge_windows() : std::vector<EdgeWindow>{};
    edges.menus = told.menus;
    std::vector<Taskbar> bars;
    for (const EdgeWindow& window : windows) {
        const PixelBox& shown = window.outline == window.box ? window.clicks : window.outline;
        if (window.dock) bars.push_back({window.clicks, kept_part(window, root), shown});
        if (window.menu) edges.menus.push_back(window.box);
    }
    for (const PixelBox& dock : told.docks) bars.push_back(told_taskbar(dock, told.windows, edges.monitors, areas));
    const auto drawn = bars.empty() ? drawn_by_shell(edges.monitors, root) : std::vector<PixelBox>{};
    edges.taskbars = find_taskbars(edges.monitors, areas, bars, drawn);
    add_hiding_bars(edges, drawn);
    for (size_t i = 0; i < areas.size(); ++i) {
        edges.monitors[i].work_area = areas[i];
        for (const EdgeWindow& panel : windows) cut_work_area(edges.monitors[i], panel, root);
    }
    return edges;
}

std::vector<Monitor> monitors() {
    return desktop_edges().monitors;
}

PixelBox virtual_screen() {
    if (x_queries() == nullptr) return {0, 0, 1, 1};
    PixelBox all;
    for (const Monitor& monitor : monitor_areas()) all = around(all, monitor.area);
    if (all.empty()) all = AskedPlace(x_root()).box();
    return {all.x0, all.y0, std::max(all.x1, all.x0 + 1), std::max(all.y1, all.y0 + 1)};
}
