/*
 * Lays out the settings tab from top to bottom by passing y from section to section, each adding
 * its rows to PanelRows and returning where the next one starts. Settings and panel state are only
 * read: a row records which control it stands for, and the layout shows the values as they are at
 * the time of the call. Two blocks depend on that state: the monitor buttons appear when the
 * screens are to be chosen, and the last section appears when the expander is open. Both push down
 * or extend what follows, so y has to be carried through.
 */
#include "panel/rows.h"

#include "config/wallpapers.h"

namespace {

// These tables are indexed by the numeric value of their setting, so their order must follow the
// enumerators. Changing one without the other shows the wrong word or marks the wrong choice.
constexpr std::array sizes{"Small", "Normal", "Large", "Auto"};
constexpr std::array santa_visits{"Off", "December", "Any time"};
constexpr std::array screens{"All screens", "Main only", "Choose…"};
constexpr std::array reduce_motion{"Auto", "On", "Off"};

constexpr float row_height = 28;
// Leaves a gap of 4.5 under a row of `row_height`.
constexpr float row_step = 32.5f;

float add_automation(PanelRows& rows, float y, const Settings& settings) {
    rows.heading(y, 16, "GENERAL & AUTOMATION");
    y += 18;
    rows.toggle(left_half.at(y, row_height), "Run at startup", settings.launch_at_startup,
                ControlKind::RunAtStartupToggle);
    rows.toggle(right_half.at(y, row_height), "Pause in fullscreen", settings.pause_fullscreen,
                ControlKind::PauseFullscreenToggle);
    y += row_step;
    rows.toggle(left_half.at(y, row_height), "Match local weather", settings.auto_weather,
                ControlKind::MatchWeatherToggle, PanelFont::Note);
    rows.toggle(right_half.at(y, row_height), "Cozy at sunset", settings.auto_sunset, ControlKind::CozySunsetToggle);
    return y + row_step;
}

// A name and a strip of choices beside it.
template <typename Labels>
float add_choice(PanelRows& rows, float y, const char* name, const Labels& labels, size_t selected, ControlKind kind) {
    // The strip is 262 wide, from 132 to 394. Four labels give a step of 65.5 and chips 61.5 wide,
    // the first at 134 and the last ending at 392, which leaves 2 units inside the box on both
    // sides.
    const float step = 262.0f / static_cast<float>(labels.size());
    rows.text({30, y, 128, y + row_height}, name, PanelColour::Text, PanelFont::Body);
    rows.layout.items.push_back(BoxItem{.rect = {132, y, 394, y + row_height}});
    for (size_t i = 0; i < labels.size(); ++i) {
        const float x0 = 134 + step * static_cast<float>(i);
        // The position in `labels` becomes the region's index, which tells the chips of one strip
        // apart. If `selected` lies beyond the labels, no chip is marked.
        rows.chip({x0, y + 2, x0 + step - 4, y + row_height - 2}, 0, labels[i], i == selected, kind, i);
    }
    return y + row_step;
}

float add_wallpapers(PanelRows& rows, float y, const Settings& settings, const Panel& panel) {
    // Either a single remembered wallpaper or one kept per monitor counts.
    const bool remembered = !settings.orig_wallpaper.empty() || !settings.orig_wallpaper_mon.empty();
    // The restore button is only dimmed when there is nothing to restore; its region is added all
    // the same, so it still takes clicks.
    const ButtonLook restore{.colour = remembered ? PanelColour::Text : PanelColour::Dim};
    const auto pictures = season_wallpapers(settings.season);
    // Leaving here with no pictures also protects the code below, which takes remainders by the
    // number of pictures and pages.
    if (!panel.wallpapers_available || pictures.empty()) {
        rows.button({30, y, 242, y + row_height}, "No wallpapers", ControlKind::ApplyWallpaper,
                    {.colour = PanelColour::Dim});
        rows.button({250, y, 394, y + row_height}, "Restore wallpaper", ControlKind::RestoreWallpaper, restore);
        return y + row_step;
    }

    constexpr float height = 38;
    const size_t count = pictures.size();
    // Rounds up, so nine pictures make three pages, the last with one picture.
    const size_t pages = (count + 3) / 4;
    // The stored page may run past the end; the remainder brings it back to the first page, and
    // also covers a change to a season with fewer pictures.
    const size_t page = panel.wallpaper_page % pages;
    const size_t next = settings.wallpaper_idx[static_cast<size_t>(settings.season) % weather_count] % count;
    // The stored index names the picture after the applied one, so this steps back by one. Adding
    // `count` first avoids going below zero: with nine pictures and `next` at 0, the applied one
    // is 8.
    const size_t applied = (next + count - 1) % count;
    for (size_t i = 4 * page; i < std::min(4 * page + 4, count); ++i) {
        // Four thumbnails 60.8 wide with gaps of 5 end at 288.2, just before the page button at
        // 293.2.
        const float x0 = 30 + 65.8f * static_cast<float>(i % 4);
        const Rect rect{x0, y, x0 + 60.8f, y + height};
        rows.layout.items.push_back(ThumbnailItem{.rect = rect,
                                                  .name = std::string(pictures[i]),
                                                  .region = rows.region(ControlKind::WallpaperThumb, rect, i),
                                                  .selected = remembered && i == applied});
    }
    if (pages > 1) {
        rows.button({293.2f, y, 354, y + height}, std::to_string(page + 1) + "/" + std::to_string(pages) + " ›",
                    ControlKind::MoreWallpapers, {.colour = PanelColour::Dim, .font = PanelFont::Badge});
    }
    rows.button({360, y, 394, y + height}, "↺", ControlKind::RestoreWallpaper, restore);
    return y + height + 4.5f;
}

void add_name_box(PanelRows& rows, const Rect& rect, const Settings& settings, const Panel& panel) {
    rows.layout.items.push_back(TextInputItem{
        .rect = rect,
        .text = panel.name_box_open ? ellipsize(panel.name_input + panel.composing, 20) + "|" : settings.santa_name,
        .placeholder = "Your name for Santa…",
        .text_rect = {rect.x0 + 9, rect.y0, rect.x1 - 8, rect.y1},
        .region = rows.region(ControlKind::NameBox, rect),
        .focused = panel.name_box_open});
}

// Shows up to six monitors in rows of three and returns the same y if there are none. It reads
// `enabled` by monitor position, so that list must hold an entry for each monitor shown.
float add_monitors(PanelRows& rows, float y, const Settings& settings, const std::vector<PanelMonitor>& monitors) {
    const std::vector<bool> enabled = panel_monitors_on(settings, monitors);
    const size_t shown = std::min<size_t>(monitors.size(), 6);
    for (size_t i = 0; i < shown; ++i) {
        const float x0 = 30 + 370.0f / 3.0f * static_cast<float>(i % 3);
        rows.button({x0, y, x0 + 370.0f / 3.0f - 6, y + 24}, (enabled[i] ? "✓ " : "") + monitors[i].caption,
                    ControlKind::MonitorToggle,
                    {.accent = enabled[i], .colour = enabled[i] ? PanelColour::Text : PanelColour::Dim}, i);
        // Moves down after a full row or after the last button, and only once when both are true.
        // Four monitors therefore take two rows, or 56 units.
        if (i % 3 == 2 || i + 1 == shown) y += 28;
    }
    return y;
}

float add_more_settings(PanelRows& rows, float y, const Settings& settings, const Panel& panel) {
    y += 8;
    rows.divider(y);
    y += 8;
    rows.heading(y, 16, "EXCLUSIONS, PRESETS & RESET");
    y += 18;
    rows.toggle(left_half.at(y, row_height), "Pause for apps", settings.pause_excluded,
                ControlKind::PauseForAppsToggle);
    rows.button(right_half.at(y, row_height), "Excluded apps (" + std::to_string(settings.excluded_apps.size()) + ") ↗",
                ControlKind::ExcludedApps);
    y += row_step;
    rows.button(left_half.at(y, row_height), "Copy preset ↗", ControlKind::CopyPreset);
    rows.button(right_half.at(y, row_height), "Import preset ↙", ControlKind::ImportPreset, {.accent = true});
    y += row_step;
    rows.button({30, y, 116, y + row_height}, "Website ↗", ControlKind::CompanionGuide,
                {.colour = PanelColour::Accent});
    rows.button({122, y, 208, y + row_height}, "Welcome tour", ControlKind::WelcomeTour);
    // Both states add the same control kind in the same place; only the words and the colours
    // change, so whoever handles the click has to look at `reset_armed` too.
    if (panel.reset_armed) {
        rows.button(right_half.at(y, row_height), "Confirm reset?", ControlKind::ResetDefaults,
                    {.danger = true, .colour = PanelColour::Danger});
    } else {
        rows.button(right_half.at(y, row_height), "Reset to defaults", ControlKind::ResetDefaults,
                    {.colour = PanelColour::Dim});
    }
    // Nothing follows this row, so the usual gap is left out.
    return y + row_height;
}

}  // namespace

float add_settings_tab(PanelRows& rows, float y, const Settings& settings, const PanelView& view) {
    const Panel& panel = view.panel;
    y = add_automation(rows, y, settings);
    y = add_choice(rows, y, "Character size", sizes, static_cast<size_t>(settings.char_size),
                   ControlKind::CharacterSize);
    y = add_wallpapers(rows, y, settings, panel);

    rows.heading(y, 16, "SANTA, SCREENS & UPDATES");
    y += 18;
    // This button cycles through its choices, so it shows only the current word, and a value
    // beyond the table shows the last one.
    rows.button(left_half.at(y, row_height), "Santa visits: " + word_for(santa_visits, settings.santa_visits) + " ↻",
                ControlKind::SantaVisitsCycle);
    add_name_box(rows, right_half.at(y, row_height), settings, panel);
    y += row_step;
    rows.button(left_half.at(y, row_height), "Check for updates…", ControlKind::CheckUpdates);
    rows.toggle(right_half.at(y, row_height), "Check weekly", settings.auto_update_check,
                ControlKind::CheckWeeklyToggle);
    y = add_choice(rows, y + row_step, "Show on", screens, static_cast<size_t>(settings.screens),
                   ControlKind::ScreensMode);
    // The buttons go directly under the choice that brings them up, and the rows below start after
    // them.
    if (settings.screens == ScreensMode::Choose) y = add_monitors(rows, y, settings, panel.monitors);

    const std::string& shortcut = panel.shortcuts.effects;
    // During capture the prompt takes the place of the current shortcut, and an empty shortcut
    // reads as "none".
    rows.button(left_half.at(y, row_height),
                panel.shortcut_capture ? "Press keys… (Esc)" : "On/off: " + (shortcut.empty() ? "none" : shortcut),
                ControlKind::ShortcutCapture, {.accent = panel.shortcut_capture});
    rows.button(right_half.at(y, row_height), "Reduce motion: " + word_for(reduce_motion, settings.reduce_motion),
                ControlKind::ReduceMotionCycle, {.accent = settings.reduced_motion()});
    // The 2 is the tab number that the expander's region carries. The expander row is added
    // whether or not the section is open, so it can be closed again.
    y = rows.expander(y + row_step, 2, settings.panel_more_settings, "Exclusions, presets & reset");
    return settings.panel_more_settings ? add_more_settings(rows, y, settings, panel) : y;
}
