#pragma once

#include "panel/layout.h"

#include <algorithm>
#include <array>

// How the panel's tabs are put together: each call adds the places that take clicks and what is drawn there.

struct PanelColumn {
    float x0 = 0;
    float x1 = 0;

    Rect at(float y, float height) const { return {x0, y, x1, y + height}; }
};

inline constexpr PanelColumn whole_row{30, 394};
inline constexpr PanelColumn left_half{30, 208};
inline constexpr PanelColumn right_half{216, 394};

struct ButtonLook {
    bool accent = false;
    bool danger = false;
    PanelColour colour = PanelColour::Text;
    PanelFont font = PanelFont::Button;
};

// A switch with a small button before it.
struct SwitchRow {
    const char* label;
    std::string value;
    float value_width = 0;
    bool value_set = false;
    bool on = false;
    ControlKind row{};
    ControlKind value_kind{};
};

struct SliderRow {
    const char* label;
    std::string value;
    uint8_t index = 0;  // of the slider
    float t = 0;
    bool centred = false;
};

struct PanelRows {
    PanelLayout layout;

    size_t region(ControlKind kind, const Rect& rect, size_t index = 0);
    void text(const Rect& rect, std::string text, PanelColour colour, PanelFont font);
    void heading(float y, float height, const char* text);
    void divider(float y);
    void button(const Rect& rect, std::string label, ControlKind kind, ButtonLook look = {}, size_t index = 0);
    void toggle(const Rect& rect, const char* label, bool on, ControlKind kind, PanelFont font = PanelFont::Body);
    void toggle(const Rect& rect, SwitchRow row);
    void chip(const Rect& rect, float inset, const char* label, bool selected, ControlKind kind, size_t index);

    // These return the y below them.
    float slider(const PanelColumn& column, float y, SliderRow row);
    float expander(float y, uint8_t tab, bool open, const char* description);
};

// Whole percent.
std::string percent_text(float share);

// The word for an enumerator; an unknown one counts as the last.
template <typename Words, typename Value>
std::string word_for(const Words& words, Value value) {
    return std::string(words[std::min(static_cast<size_t>(value), std::size(words) - 1)]);
}

// Each adds its content from `y` on and returns where it ends.
float add_weather_tab(PanelRows& rows, float y, const Settings& settings);
float add_toys_tab(PanelRows& rows, float y, const Settings& settings, const PanelView& view);
float add_settings_tab(PanelRows& rows, float y, const Settings& settings, const PanelView& view);
