#include "platform/desktop.h"

#include "base/num.h"
#include "platform/asked_window.h"
#include "platform/desktop_settings.h"
#include "platform/pointer.h"
#include "platform/told_desktop.h"
#include "platform/window_news.h"

#include <xcb/shape.h>
#include <QString>
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <initializer_list>

namespace {

// In the order that the questions about a window are sent.
enum Question {
    State,
    Type,
    IconState,
    Desktop,
    FrameSize,
    ShadowSize,
    Owner,
    Hints,
    Protocols,
    question_count,
};
constexpr std::array<const char*, question_count> property_names = {
    "_NET_WM_STATE",      "_NET_WM_WINDOW_TYPE", "WM_STATE", "_NET_WM_DESKTOP", "_NET_FRAME_EXTENTS",
    "_GTK_FRAME_EXTENTS", "WM_TRANSIENT_FOR",    "WM_HINTS", "WM_PROTOCOLS"};

constexpr auto tool_types = {"_NET_WM_WINDOW_TYPE_TOOLBAR", "_NET_WM_WINDOW_TYPE_UTILITY", "_NET_WM_WINDOW_TYPE_MENU",
                             "_NET_WM_WINDOW_TYPE_SPLASH", "_NET_WM_WINDOW_TYPE_NOTIFICATION"};
constexpr auto shell_types = {"_NET_WM_WINDOW_TYPE_DOCK", "_NET_WM_WINDOW_TYPE_DESKTOP"};

// Where windows lie behind each other like cards, their titles are in an empty window of their own right above them.
PixelBox with_titles(PixelBox frame) {
    const int highest = (frame.y1 - frame.y0) / 4;
    XAsked<xcb_query_tree_reply> top(x_queries(), xcb_query_tree(x_queries(), x_root()));
    const auto windows = children_in(top.get());
    std::vector<AskedPlace> places(windows.begin(), windows.end());
    for (size_t i = 0; i < places.size(); ++i) {
        const PixelBox box = places[i].box();
        const bool fits = box.x0 == frame.x0 && box.x1 == frame.x1 && box.y1 == frame.y0 && box.y1 - box.y0 <= highest;
        if (!fits || !places[i].viewable()) continue;
        XAsked<xcb_query_tree_reply> inside(x_queries(), xcb_query_tree(x_queries(), windows[i]));
        if (inside.get() != nullptr && children_in(inside.get()).empty()) frame.y0 = box.y0;
    }
    return frame;
}

// What a frame or a shadow adds at a side. With an absurd size the window would seem to cover the desktop.
int border(std::span<const uint32_t> sizes, size_t side) {
    constexpr int widest = 1000;
    const int size = pixels(sizes, side);
    return size <= widest ? size : 0;
}

struct KnownWindow {
    DesktopWindow window;
    std::optional<uint32_t> workspace;  // none = it is on all of them
    bool mapped = false;
};

class AskedWindow {
public:
    explicit AskedWindow(xcb_window_t window) : window_(window), place_(window) {
        if (x_has(xcb_shape_id))
            input_.emplace(x_queries(), xcb_shape_get_rectangles(x_queries(), window, XCB_SHAPE_SK_INPUT));
        properties_.reserve(question_count);
        for (const char* name : property_names) properties_.emplace_back(window, name);
    }

    KnownWindow answer() {
        const auto state = properties_[State].words();
        const auto type = properties_[Type].words();
        const auto frame = properties_[FrameSize].words();  // left, right, top, bottom
        const auto shadow = properties_[ShadowSize].words();
        const bool shaded = has_any(state, {"_NET_WM_STATE_SHADED"});
        constexpr uint32_t iconic = 3;
        constexpr uint32_t every_desktop = 0xffffffff;

        DesktopWindow window;
        window.handle = window_;
        window.shell = has_any(type, shell_types);
        window.frame = place_.box();
        // Not every window manager tells how much it adds; its own window around this one shows it.
        const bool bare = frame.empty() && shadow.empty() && !window.shell && place_.viewable();
        const PixelBox wrapped = bare ? with_titles(AskedPlace(frame_of(window_)).box()) : PixelBox{};
        const bool taller = !wrapped.empty() && wrapped.y0 < window.frame.y0;
        if (!wrapped.empty()) window.frame = wrapped;
        if (shaded) window.frame.y1 = window.frame.y0;
        window.frame.x0 += border(shadow, 0) - border(frame, 0);
        window.frame.x1 += border(frame, 1) - border(shadow, 1);
        window.frame.y0 += border(shadow, 2) - border(frame, 2);
        window.frame.y1 += border(frame, 3) - border(shadow, 3);
        window.visible = place_.viewable() || shaded;
        window.minimised = word(properties_[IconState].words(), 0) == iconic;
        window.click_through = input_ && input_->get() != nullptr && input_->get()->rectangles_len == 0;
        window.captioned = word(frame, 2) > 0 || !shadow.empty() || taller;  // by the window manager or by itself
        const uint32_t owner = word(properties_[Owner].words(), 0);
        window.owned = owner != 0 && owner != x_root();
        window.no_activate = !takes_focus();
        window.topmost = has_any(state, {"_NET_WM_STATE_ABOVE"});
        window.fullscreen = has_any(state, {"_NET_WM_STATE_FULLSCREEN"});
        window.tool = has_any(type, tool_types) || (!window.owned && has_any(state, {"_NET_WM_STATE_SKIP_TASKBAR"}));

        const auto desktop = properties_[Desktop].words();
        const bool everywhere = desktop.empty() || desktop[0] == every_desktop;
        return {window, everywhere ? std::nullopt : std::optional(desktop[0]), place_.viewable()};
    }

private:
    bool takes_focus() {
        constexpr uint32_t input_given = 1;
        const auto hints = properties_[Hints].words();
        if ((word(hints, 0) & input_given) == 0 || word(hints, 1) != 0) return true;
        return has_any(properties_[Protocols].words(), {"WM_TAKE_FOCUS"});
    }

    xcb_window_t window_;
    AskedPlace place_;
    std::optional<XAsked<xcb_shape_get_rectangles_reply>> input_;
    std::vector<XProperty> properties_;
};

WindowProgram program_of(uint32_t process, const QString& own_name, const QString& title) {
    WindowProgram program;
    program.title = title.left(255).toStdString();
    if (process != 0) {
        std::error_code error;
        const auto path = std::filesystem::read_symlink("/proc/" + std::to_string(process) + "/exe", error);
        program.path = QString::fromUtf8(path.string()).toLower().toStdString();
    }
    // A program in a container doesn't show its path, but still says its name.
    program.name =
        program.path.empty() ? own_name.toLower().toStdString() : program.path.substr(program.path.rfind('/') + 1);
    return program;
}

// KWin leaves the windows where they are that it hides to show the desktop or another workspace. With others, one that
// is still there can be seen: i3 shows a workspace of its own on each monitor.
bool keeps_hidden_windows() {
    XProperty name(window_manager(), "_NET_WM_NAME");
    return name.text() == "KWin";
}

std::vector<DesktopWindow> x11_windows() {
    std::vector<DesktopWindow> list;
    XProperty current_desktop(x_root(), "_NET_CURRENT_DESKTOP");
    XProperty shows_desktop(x_root(), "_NET_SHOWING_DESKTOP");
    std::vector<xcb_window_t> clients = stacked_clients();
    std::erase_if(clients, is_own_window);
    std::ranges::reverse(clients);
    const bool all_hidden = word(shows_desktop.words(), 0) != 0;
    const bool stay = keeps_hidden_windows();
    static WindowMemory<AskedWindow> memory;
    for (auto& [window, workspace, mapped] : memory.look_at(clients)) {
        if (window.frame.empty()) continue;
        const bool elsewhere = workspace && workspace != word(current_desktop.words(), 0);
        window.cloaked = stay ? all_hidden || elsewhere : elsewhere && !mapped;
        list.push_back(window);
    }
    return list;
}

// What is configured comes first: all programs take the size of their text from it.
int text_dpi() {
    XProperty resources(x_root(), "RESOURCE_MANAGER", 16384);
    constexpr std::string_view key = "Xft.dpi:";
    if (const size_t place = resources.text().find(key); place != std::string_view::npos) {
        const std::string value(resources.text().substr(place + key.size(), 32));
        if (const double dpi = std::atof(value.c_str()); dpi > 0) return static_cast<int>(std::lround(dpi));
    }
    if (const int dpi = desktop_setting("Xft/DPI").value_or(0) / 1024; dpi > 0) return dpi;

    // An X server that was told nothing says something near 96.
    const xcb_screen_t* screen = xcb_setup_roots_iterator(xcb_get_setup(x_queries())).data;
    const double inches = screen->height_in_millimeters / 25.4;
    const int dpi = inches > 0 ? static_cast<int>(std::lround(screen->height_in_pixels / inches)) : 0;
    return std::abs(dpi - 96) <= 14 ? 96 : dpi;
}

// Of text in windows that the desktop enlarges; 0 = it doesn't. Xfce tells its size before that, others tell both.
int enlarged_dpi() {
    const float factor = window_factor();
    if (factor <= 1) return 0;
    const int told = desktop_setting("Gdk/UnscaledDPI").value_or(desktop_setting("Xft/DPI").value_or(0)) / 1024;
    return static_cast<int>(std::lround(static_cast<float>(std::max(told, 96)) * factor));
}

}  // namespace

bool desktop_answers() {
    return x_queries() == nullptr || xcb_connection_has_error(x_queries()) == 0;
}

std::vector<DesktopWindow> desktop_windows() {
    if (x_queries() == nullptr) return {};
    if (const auto told = told_desktop()) {
        std::vector<DesktopWindow> list;
        for (const ToldWindow& known : told->windows) list.push_back(known.window);
        return list;
    }
    std::vector<DesktopWindow> list = x11_windows();
    // Of all others nobody says what lies in front of them.
    if (pointer_hides())
        std::erase_if(list, [front = foreground_window()](const auto& window) { return window.handle != front; });
    return list;
}

WindowHandle foreground_window() {
    if (x_queries() == nullptr) return 0;
    if (const auto told = told_desktop()) return told->active;
    XProperty active(x_root(), "_NET_ACTIVE_WINDOW");
    const xcb_window_t window = word(active.words(), 0);
    return is_own_window(window) ? 0 : window;
}

WindowProgram window_program(WindowHandle window) {
    if (x_queries() == nullptr || window == 0) return {};
    if (const auto told = told_desktop()) {
        const auto of_window = [window](const ToldWindow& known) { return known.window.handle == window; };
        const auto found = std::ranges::find_if(told->windows, of_window);
        if (found == told->windows.end()) return {};
        return program_of(found->process, found->program, found->title);
    }
    const auto id = static_cast<xcb_window_t>(window);
    XProperty process(id, "_NET_WM_PID");
    XProperty title(id, "_NET_WM_NAME");
    XProperty old_title(id, "WM_NAME");
    XProperty names(id, "WM_CLASS");
    return program_of(word(process.words(), 0), QString::fromUtf8(names.text().substr(0, names.text().find('\0'))),
                      QString::fromUtf8(title.text().empty() ? old_title.text() : title.text()));
}

int display_dpi() {
    if (x_queries() == nullptr) return 0;
    return std::max(text_dpi(), enlarged_dpi());
}

float scale_from_dpi(int dpi) {
    return dpi == 0 ? 1.0f : clamp_to(static_cast<float>(dpi) / 96.0f, 0.5f, 4.0f);
}
