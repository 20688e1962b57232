/*
 * Turns settings and panel state into a PanelLayout: a flat list of items to draw and a list of
 * regions to click, in units that do not depend on the scale. build_panel_layout stacks the parts
 * from top to bottom, each placed by the y that those above it leave; the tour replaces the whole
 * stack. An item keeps the index that rows.region returned for it, which ties the two lists
 * together. panel_view picks out what changes with time and pointer, and the other functions look
 * up a point, choose monitors and shorten text.
 */
#include "panel/layout.h"

#include "base/utf8.h"
#include "config/weather.h"
#include "panel/rows.h"

#include <chrono>

namespace {

// The number of lines must equal weather_count, or this does not compile.
constexpr std::array<const char*, weather_count> season_lines = std::to_array({
    "Snowing on your desktop",
    "Fireworks in the sky",
    "Rain & lightning",
    "Cherry blossom breeze",
    "Golden leaves drifting",
    "Northern lights glow",
    "Stars & falling meteors",
    "Fireflies on a summer night",
});
// The place in this list is the tab's number: build_panel_layout and add_notices compare against
// 0, 1 and 2, so a new order has to be made there too.
constexpr std::array tabs{"Weather", "Toys & pets", "Settings"};

struct FooterAction {
    const char* label;
    ControlKind kind;
};

constexpr std::array footer{
    FooterAction{"Penguin", ControlKind::SendPenguin},
    FooterAction{"Fireworks", ControlKind::FireworksBurst},
    FooterAction{"Clear screen", ControlKind::ClearScreen},
    FooterAction{"Quit", ControlKind::Quit},
};

struct TourPage {
    const char* title;
    const char* text;
};

constexpr std::array tour{
    TourPage{"Welcome to Quillaby",
             "Snow falls over your desktop and piles up on your windows and taskbar. A fox, a little pet and the odd "
             "visitor wander about. Clicks still go straight through to your apps."},
    TourPage{"Play with the snow",
             "Drag on a snow drift to scoop a snowball, then flick to throw it. Stack three balls for a snowman. Drag "
             "a window to shake its snow off, or sweep the pointer fast through a drift to push it aside."},
    TourPage{"Tray and hotkey",
             "Right-click the snowflake in the tray for these settings and quick fun like Send snowmen, Call Santa or "
             "Clear snow."},
};
// Takes the place of the tour's last page, whose text speaks of the tray.
constexpr TourPage last_page_without_tray{"Settings and hotkey",
                                          "Start Quillaby once more whenever you want to see these settings."};

constexpr Rect header_rect{30, 24, 394, 64};
constexpr Rect hide_rect{368, 32, 394, 58};
constexpr Rect drag_rect{14, 14, 410, 66};

void add_header(PanelRows& rows, const Settings& settings) {
    constexpr Rect switch_rect{314, 33, 360, 57};
    const size_t master = rows.region(ControlKind::MasterSwitch, switch_rect);
    const size_t hide = rows.region(ControlKind::Hide, hide_rect);
    // Has to come after the switch and the hide button, which lie inside it: panel_hit_test takes
    // the first region that holds the point. At (380, 45) both hide_rect and drag_rect match, and
    // Hide wins.
    rows.region(ControlKind::DragBar, drag_rect);
    rows.layout.items.push_back(
        HeaderItem{.rect = header_rect,
                   .title = "Quillaby",
                   .subtitle = settings.enabled ? word_for(season_lines, settings.season) : "Switched off",
                   .title_rect = {68, 26, 306, 46},
                   .subtitle_rect = {68, 44, 306, 62},
                   .switch_rect = switch_rect,
                   .hide_rect = hide_rect,
                   .switch_region = master,
                   .hide_region = hide,
                   .logo = {44, 45},
                   .has_switch = true,
                   .switch_on = settings.enabled});
}

// Returns how far they push the rest down.
float add_notices(PanelRows& rows, uint8_t tab, const Settings& settings, const Panel& panel) {
    float used = 0;
    // 36 units high plus a gap of 5 makes 41. The second notice is 38 high plus 4, so with both it
    // starts at 138 and the function returns 83.
    if (panel.notice) {
        const Rect button{353, 104, 387, 126};
        rows.layout.items.push_back(NoticeItem{.rect = {30, 97, 394, 133},
                                               .text = *panel.notice,
                                               .button = "OK",
                                               .text_rect = {40, 99, 345, 131},
                                               .button_rect = button,
                                               .button_region = rows.region(ControlKind::DismissNotice, button)});
        used += 41;
    }
    // Shown on the Settings tab only, and only if the user wants the start that is blocked.
    if (tab == 2 && panel.startup_blocked && settings.launch_at_startup) {
        const float y = 97 + used;
        const Rect button{335, y + 8, 387, y + 30};
        rows.layout.items.push_back(
            NoticeItem{.rect = {30, y, 394, y + 38},
                       .text = "Run at startup is turned off for Quillaby in your desktop's settings",
                       .button = "Open",
                       .text_rect = {40, y + 2, 327, y + 36},
                       .button_rect = button,
                       .button_region = rows.region(ControlKind::OpenStartupApps, button),
                       .error = true});
        used += 42;
    }
    return used;
}

void add_season_card(PanelRows& rows, float y, const Settings& settings, const ShortcutNames& shortcuts) {
    rows.layout.items.push_back(SeasonCardItem{
        .rect = whole_row.at(y, 44),
        .title = std::string(traits_of(settings.season).name) + (settings.enabled ? " active" : " paused"),
        .hint = shortcuts.panel,
        .title_rect = {66, y, 220, y + 44},
        .hint_rect = {225, y, 382, y + 44},
        .icon = {50, y + 22},
        .season = settings.season});
}

void add_tabs(PanelRows& rows, float y, uint8_t current) {
    // Three tabs share the strip from 30 to 394 less 3 units at each end, so they run from 33 to
    // 391.
    constexpr float width = 358.0f / 3.0f;
    rows.layout.tabs_top = y;
    rows.layout.tabs_shown = true;
    for (size_t i = 0; i < tabs.size(); ++i) {
        const float x0 = 33 + width * static_cast<float>(i);
        const Rect rect{x0, y + 3, x0 + width, y + 27};
        rows.layout.items.push_back(TabItem{.rect = rect,
                                            .label = tabs[i],
                                            .region = rows.region(ControlKind::Tab, rect, i),
                                            .selected = i == current});
    }
}

void add_hint_bar(PanelRows& rows, float y, std::string text, bool active, bool error = false) {
    rows.layout.items.push_back(HintBarItem{.rect = whole_row.at(y, 19),
                                            .text = std::move(text),
                                            .text_rect = {38, y, 386, y + 19},
                                            .active = active,
                                            .error = error});
}

void add_footer(PanelRows& rows, float y) {
    rows.layout.footer_y = y;
    for (size_t i = 0; i < footer.size(); ++i) {
        // A button of 85.75 and a gap of 7 make one step. The fourth starts at 308.25 and ends at
        // 394, flush with the header; another button would need new widths.
        const float x0 = 30 + 92.75f * static_cast<float>(i);
        const Rect rect{x0, y + 7, x0 + 85.75f, y + 40};
        rows.layout.items.push_back(FooterButtonItem{.rect = rect,
                                                     .label = footer[i].label,
                                                     .region = rows.region(footer[i].kind, rect),
                                                     .danger = footer[i].kind == ControlKind::Quit});
    }
    // y counts from the top of the window, while the height leaves out the margins: draw_card ends
    // the card at height + panel_margin, which is y + 35 + panel_margin.
    rows.layout.height = y + 35;
}

// Goes on after the tour's last text.
std::string shortcuts_text(const ShortcutNames& names) {
    // An empty name is a shortcut that is not mentioned. With Ctrl+P for the panel, none for the
    // effects and Ctrl+G for the globe this gives " Ctrl+P opens settings, Ctrl+G swirls the
    // snow.", with the space in front because it follows a sentence. With no names at all it stays
    // empty.
    std::string text;
    const auto add = [&text](const std::string& name, const char* does) {
        if (!name.empty()) text += (text.empty() ? " " : ", ") + name + does;
    };
    add(names.panel, " opens settings");
    add(names.effects, " pauses (you can change it in Settings)");
    add(names.snow_globe, " swirls the snow");
    return text.empty() ? text : text + ".";
}

PanelLayout tour_layout(size_t page, const PanelView& view) {
    // A page past the end shows the last one instead of reading outside the list.
    page = std::min(page, tour.size() - 1);
    const bool last = page + 1 == tour.size();
    const TourPage& content = last && !view.panel.has_tray ? last_page_without_tray : tour[page];
    PanelRows rows;
    const size_t hide = rows.region(ControlKind::TourClose, hide_rect);
    rows.region(ControlKind::DragBar, drag_rect);
    rows.layout.items.push_back(
        HeaderItem{.rect = header_rect,
                   .title = "Quillaby",
                   .subtitle = "Welcome · " + std::to_string(page + 1) + " of " + std::to_string(tour.size()),
                   .title_rect = {68, 26, 360, 46},
                   .subtitle_rect = {68, 44, 360, 62},
                   .hide_rect = hide_rect,
                   .hide_region = hide,
                   .logo = {44, 45}});
    rows.text({30, 80, 394, 102}, content.title, PanelColour::Text, PanelFont::Body);
    rows.text({30, 108, 394, 192}, content.text + (last ? shortcuts_text(view.panel.shortcuts) : ""), PanelColour::Dim,
              PanelFont::Note);

    std::string dots;
    // On the second of three pages this gives "○  ●  ○".
    for (size_t i = 0; i < tour.size(); ++i) dots += std::string(i == 0 ? "" : "  ") + (i == page ? "●" : "○");
    rows.text({30, 200, 394, 216}, dots, PanelColour::Muted, PanelFont::Chip);

    // The first page has nothing to go back to, so this button closes the tour there, as the right
    // one does on the last page.
    rows.button({30, 224, 208, 254}, page == 0 ? "Skip" : "Back",
                page == 0 ? ControlKind::TourClose : ControlKind::TourBack, {.colour = PanelColour::Dim});
    rows.button({216, 224, 394, 254}, last ? "Start snowing ✦" : "Next",
                last ? ControlKind::TourClose : ControlKind::TourNext, {.accent = true});
    add_hint_bar(rows, 264, view.tooltip.value_or("You can see this tour again in Settings"), view.tooltip.has_value());
    rows.layout.height = 283;
    rows.layout.tabs_top = 66;
    rows.layout.footer_y = 289;
    // A member is not moved on return by itself; without std::move the whole layout would be
    // copied.
    return std::move(rows.layout);
}

}  // namespace

PanelLayout build_panel_layout(uint8_t tab, const Settings& settings, const PanelView& view) {
    if (view.panel.tour_page) return tour_layout(*view.panel.tour_page, view);

    PanelRows rows;
    add_header(rows, settings);
    // Without notices y is 28, which puts the card at 98, the tabs at 150 and the content of the
    // tab at 188. With both notices all of these lie 83 lower.
    float y = 28 + add_notices(rows, tab, settings, view.panel);
    add_season_card(rows, y + 70, settings, view.panel.shortcuts);
    add_tabs(rows, y + 122, tab);
    y += 160;
    // Each function returns the y where its rows end. A number above 1 shows the settings.
    y = tab == 0   ? add_weather_tab(rows, y, settings)
        : tab == 1 ? add_toys_tab(rows, y, settings, view)
                   : add_settings_tab(rows, y, settings, view);

    // A status outranks a tooltip, and a tooltip outranks this text.
    std::string hint = "Hover any control for details · Esc to hide";
    if (view.tooltip) hint = *view.tooltip;
    if (view.status) hint = *view.status;
    // panel.status may be read here because panel_view sets view.status only when it exists.
    add_hint_bar(rows, y + 5, std::move(hint), view.tooltip || view.status, view.status && view.panel.status->is_error);
    add_footer(rows, y + 30);
    return std::move(rows.layout);
}

std::optional<size_t> panel_hit_test(std::span<const PanelHitRegion> regions, Vec2 point) {
    // The first match wins, so the order in which regions are added decides where they overlap.
    // Edges count as inside: a point on the line between two tabs belongs to the left one.
    for (size_t i = 0; i < regions.size(); ++i) {
        const Rect& rect = regions[i].rect;
        if (point.x >= rect.x0 && point.x <= rect.x1 && point.y >= rect.y0 && point.y <= rect.y1) return i;
    }
    return std::nullopt;
}

PanelView panel_view(const Panel& panel, time_point now) {
    using std::chrono::duration_cast;
    using std::chrono::seconds;
    PanelView view{.panel = panel};
    if (panel.focus_running) {
        // Whole seconds, cut off: 59.9 s left shows as 59. A time already past becomes 0, as a
        // negative number would turn huge in the unsigned type.
        const auto left = panel.focus_end ? duration_cast<seconds>(*panel.focus_end - now).count() : 0;
        view.focus_remaining = left > 0 ? static_cast<uint64_t>(left) : 0;
    }
    if (panel.status && now - panel.status->shown_at < status_time) view.status = panel.status->text;
    // The hover may stem from an older and longer list of regions, so the index is checked before
    // use.
    if (panel.hover && *panel.hover < panel.hit_regions.size()) {
        const PanelHitRegion& region = panel.hit_regions[*panel.hover];
        view.tooltip = panel_tooltip(region.kind, region.index);
    }
    return view;
}

std::vector<bool> panel_monitors_on(const Settings& settings, std::span<const PanelMonitor> monitors) {
    std::vector<bool> on = monitor_enabled(monitors, settings.screens, settings.screens_off);
    // Gives each monitor exactly one flag; added ones are off.
    on.resize(monitors.size());
    // With all monitors off the primary one is switched on. If none is marked as primary, all stay
    // off.
    if (std::find(on.begin(), on.end(), true) == on.end()) {
        const auto primary =
            std::find_if(monitors.begin(), monitors.end(), [](const auto& each) { return each.primary; });
        if (primary != monitors.end()) on[static_cast<size_t>(primary - monitors.begin())] = true;
    }
    return on;
}

std::string ellipsize(std::string_view text, size_t count) {
    const size_t length = count_characters(text);
    if (length <= count) return std::string(text);
    // The end of the text is kept. Of 10 characters with a count of 6 the first 5 are dropped, and
    // the mark and the last 5 make 6. Characters are counted, not bytes, so none is cut in half.
    const std::string_view dropped = first_characters(text, length + 1 - count);
    return "…" + std::string(text.substr(dropped.size()));
}
