/*
 * Lays out the weather controls from top to bottom: season and preset chips, sliders, sound
 * switches and, when expanded, further sliders and the effect toggles. Everything is added to
 * `PanelRows`, while the settings are only read. `add_weather_tab` sets the order and the offsets,
 * and its helpers place their items relative to the y they get. The y it returns is the lower end
 * of the tab, so it depends on whether the extra part is open.
 */
#include "panel/rows.h"

#include "base/num.h"

#include <cmath>

namespace {

// In the order of the `Preset` values: `add_presets` compares and passes on the index, so a swap
// here would mark the wrong chip.
constexpr std::array presets{"Gentle", "Windy", "Blizzard", "Cozy", "Romantic"};
constexpr std::array wind_styles{"Calm", "Breeze", "Gusty", "Blizzard"};

struct Effect {
    const char* label;
    // A pointer to the member, so that one loop can read every switch from the `Settings` it is
    // given.
    bool Settings::*on;
    ControlKind kind;
};

// The order decides the place: even indices go left, odd ones right. Thirteen entries leave the
// right half of the seventh row to the wind button; a fourteenth would lie under it.
constexpr std::array effects{
    Effect{"Window piles", &Settings::pile_on_windows, ControlKind::WindowPilesToggle},
    Effect{"Snow behind windows", &Settings::snow_behind_windows, ControlKind::SnowBehindWindowsToggle},
    Effect{"Clear active window", &Settings::keep_active_clear, ControlKind::ClearActiveWindowToggle},
    Effect{"Golden snow days", &Settings::golden_snow, ControlKind::GoldenSnowToggle},
    Effect{"Snow on icons", &Settings::snow_on_icons, ControlKind::SnowOnIconsToggle},
    Effect{"Snowballs", &Settings::roll_snowballs, ControlKind::SnowballsToggle},
    Effect{"Icicles", &Settings::icicles, ControlKind::IciclesToggle},
    Effect{"Frost corners", &Settings::frosty_corners, ControlKind::FrostCornersToggle},
    Effect{"Cursor swirl", &Settings::avoid_cursor, ControlKind::CursorSwirlToggle},
    Effect{"Lightning", &Settings::lightning, ControlKind::LightningToggle},
    Effect{"Fairy lights", &Settings::fairy_lights, ControlKind::FairyLightsToggle},
    Effect{"Winter wand", &Settings::winter_wand, ControlKind::WinterWandToggle},
    Effect{"Music sync", &Settings::music_sync, ControlKind::MusicSyncToggle},
};

// Less than 0.08 either way counts as calm. Beyond that the arrow tells the side and the number
// loses its sign: -0.5 gives the left arrow and the text for 0.5.
std::string wind_text(float wind) {
    if (std::fabs(wind) < 0.08f) return "Calm";
    return wind < 0 ? "← " + percent_text(-wind) : percent_text(wind) + " →";
}

void add_season_chips(PanelRows& rows, float y, WeatherEffect current) {
    for (uint8_t i = 0; i < weather_count; ++i) {
        // Four chips to a row: index 5 is in column 1 of row 1, at x 123 and y + 45. Two rows end
        // at y + 84, and the presets begin at y + 91, so there is no room for a third.
        const float x0 = 30 + 93.0f * static_cast<float>(i % 4);
        const float y0 = y + 45.0f * static_cast<float>(i / 4);
        const Rect rect{x0, y0, x0 + 85, y0 + 39};
        const auto season = static_cast<WeatherEffect>(i);
        rows.layout.items.push_back(SeasonChipItem{.rect = rect,
                                                   .name_rect = {x0 + 3, y0 + 22.5f, rect.x1 - 3, rect.y1 - 1},
                                                   .season = season,
                                                   .region = rows.region(ControlKind::Season, rect, i),
                                                   .selected = season == current});
    }
}

void add_presets(PanelRows& rows, float y, Preset current) {
    rows.layout.items.push_back(BoxItem{.rect = whole_row.at(y, 25)});
    for (size_t i = 0; i < presets.size(); ++i) {
        const float x0 = 32 + 72.8f * static_cast<float>(i);
        rows.chip({x0, y + 2, x0 + 68.8f, y + 23}, 2, presets[i], i == static_cast<size_t>(current),
                  ControlKind::Preset, i);
    }
}

SwitchRow sound_row(const char* label, float volume, bool on, ControlKind row, ControlKind value) {
    return {.label = label,
            .value = percent_text(clamp_to(volume, 0, 1)),
            .value_width = 38,
            .value_set = on,
            .on = on,
            .row = row,
            .value_kind = value};
}

float add_more_sliders(PanelRows& rows, float y, const Settings& settings) {
    // NaN and infinity become 1.0; anything else is held to the slider's range, so that text and
    // knob agree.
    const float drift = std::isfinite(settings.drift_depth) ? clamp_to(settings.drift_depth, 0.5f, 1.6f) : 1.0f;
    // The last value is the knob's place, 0..1 over the range of the setting: a size of 0.55 gives
    // (0.55 - 0.1) / 0.9 = 0.5.
    y = rows.slider(whole_row, y, {"Size", percent_text(settings.size), 1, (settings.size - 0.1f) / 0.9f});
    y = rows.slider(whole_row, y, {"Speed", percent_text(settings.speed), 2, (settings.speed - 0.1f) / 0.9f});
    // The new y is ignored because the drift slider shares this row.
    rows.slider(left_half, y, {"Opacity", percent_text(settings.opacity), 4, (settings.opacity - 0.15f) / 0.85f});
    return rows.slider(right_half, y, {"Drift depth", percent_text(drift), 5, (drift - 0.5f) / 1.1f});
}

}  // namespace

float add_weather_tab(PanelRows& rows, float y, const Settings& settings) {
    add_season_chips(rows, y, settings.season);
    add_presets(rows, y + 91, settings.preset);
    rows.slider(whole_row, y + 122, {"Amount", percent_text(settings.amount), 0, settings.amount});
    // -1..1 becomes 0..1, so still air puts the knob in the middle.
    rows.slider(whole_row, y + 151, {"Wind", wind_text(settings.wind), 3, (settings.wind + 1) / 2, true});
    rows.toggle(left_half.at(y + 182, 22), sound_row("Ambience", settings.ambience_volume, settings.ambience_on,
                                                     ControlKind::AmbienceToggle, ControlKind::AmbienceVolume));
    rows.toggle(right_half.at(y + 182, 22),
                sound_row("Sound effects", settings.sfx_volume, settings.sound_fx, ControlKind::SoundEffectsToggle,
                          ControlKind::SoundEffectsVolume));
    y = rows.expander(y + 209, 0, settings.panel_more_weather, "Size, speed, opacity & effects");
    if (!settings.panel_more_weather) return y;

    y = add_more_sliders(rows, y + 5, settings) + 2;
    rows.divider(y);
    rows.heading(y + 4, 16, "WEATHER EFFECTS");
    y += 20;
    for (size_t i = 0; i < effects.size(); ++i) {
        const PanelColumn& column = i % 2 == 0 ? left_half : right_half;
        // Two toggles share a row: index 5 goes right in row 2, at y + 47.
        rows.toggle(column.at(y + 23.5f * static_cast<float>(i / 2), 21), effects[i].label, settings.*effects[i].on,
                    effects[i].kind);
    }
    // Row 6 of the toggles, 6 * 23.5 = 141 down, beside the last one. Its height of 21 gives the
    // 162 below.
    rows.button(right_half.at(y + 141, 21), "Wind: " + word_for(wind_styles, settings.wind_style) + " ↻",
                ControlKind::WindStyleCycle, {.accent = settings.wind_style != WindStyle::Breeze});
    return y + 162;
}
