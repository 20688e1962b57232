/*
 * Turns the panel's state into plain data for drawing and for the mouse. `build_panel_layout`
 * takes a tab, the settings and a `PanelView` and returns the items to draw together with the
 * regions that take clicks. Items refer to regions by index, and `panel_hit_test` answers with an
 * index too, so an index means something only with the layout it came from. After a rebuild both
 * lists have to be replaced together, or a control lights up or reacts in another's place.
 */
#pragma once

#include "base/types.h"
#include "panel/panel.h"

#include <chrono>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// Where everything in the panel stands. A `region` is an index into the layout's regions.

inline constexpr float panel_width = 424;
// Included in `panel_width` on both sides: the card spans 14 to 410, which is 424 - 2 * 14 = 396
// units.
inline constexpr float panel_margin = 14;  // around the card, for its shadow
inline constexpr std::chrono::seconds status_time{6};

enum class PanelFont : uint8_t { Title, Subtitle, Heading, Body, Value, Button, Chip, Detail, Note, Badge };
// `palette::text_colours` is indexed by this, so a new value or a change of order has to be made
// there too.
enum class PanelColour : uint8_t { Text, Dim, Muted, Accent, Danger, Warm };

struct HeaderItem {
    Rect rect;
    std::string title;
    std::string subtitle;
    Rect title_rect;
    Rect subtitle_rect;
    Rect switch_rect{};
    Rect hide_rect;
    // 0 is a valid region index and can't stand for "no switch", so look at `has_switch` before
    // using this.
    size_t switch_region = 0;
    size_t hide_region = 0;
    Vec2 logo;
    bool has_switch = false;
    bool switch_on = false;
};

struct NoticeItem {
    Rect rect;
    std::string text;
    std::string button;
    Rect text_rect;
    Rect button_rect;
    size_t button_region = 0;
    // Two separate flags, both off by default, so a notice may be neither.
    bool error = false;
    bool ok = false;
};

struct SeasonCardItem {
    Rect rect;
    std::string title;
    std::string hint;
    Rect title_rect;
    Rect hint_rect;
    Vec2 icon;
    WeatherEffect season{};
};

struct TabItem {
    Rect rect;
    std::string label;
    size_t region = 0;
    bool selected = false;
};

struct ChipItem {
    Rect rect;
    std::string label;
    Rect text_rect;
    size_t region = 0;
    bool selected = false;
};

struct SeasonChipItem {
    Rect rect;
    Rect name_rect;
    WeatherEffect season{};
    size_t region = 0;
    bool selected = false;
};

struct TextItem {
    Rect rect;
    std::string text;
    PanelColour colour = PanelColour::Text;
    PanelFont font = PanelFont::Body;
};

struct DividerItem {
    Rect rect;
};

struct BoxItem {
    Rect rect;
};

struct InfoBoxItem {
    Rect rect;
    std::string text;
    Rect text_rect;
};

struct ThumbnailItem {
    Rect rect;
    std::string name;
    size_t region = 0;
    bool selected = false;
};

struct SliderItem {
    Rect rect;
    std::string label;
    std::string value;
    Rect label_rect;
    Rect value_rect;
    size_t region = 0;
    float track_x0 = 0;
    float track_x1 = 0;
    float track_y = 0;
    // The value's share of its range, not the value: wind runs from -1 to 1, so no wind is 0.5
    // here.
    float t = 0;  // 0..1
    bool centred = false;
};

struct ToggleRowItem {
    Rect rect;
    std::string label;
    Rect label_rect;
    size_t region = 0;
    bool on = false;
    PanelFont font = PanelFont::Body;
};

// One row with three places to click. Each has a region of its own, and they must not overlap,
// since the first region that holds the point wins.
struct ToggleValueRowItem {
    Rect rect;
    std::string label;
    std::string value;
    Rect label_rect;
    Rect value_rect;
    size_t row_region = 0;
    size_t value_region = 0;
    size_t switch_region = 0;
    float switch_x0 = 0;
    float switch_x1 = 0;
    bool value_set = false;
    bool on = false;
};

struct ButtonItem {
    Rect rect;
    std::string label;
    Rect text_rect;
    size_t region = 0;
    bool accent = false;
    bool danger = false;
    PanelColour colour = PanelColour::Text;
    PanelFont font = PanelFont::Button;
};

struct TileItem {
    Rect rect;
    std::string title;
    std::string caption;
    Rect title_rect;
    Rect caption_rect;
    size_t region = 0;
    bool selected = false;
};

struct PetChipItem {
    Rect rect;
    std::string name;
    Rect text_rect;
    Species species{};
    size_t region = 0;
    Vec2 dot;
    bool selected = false;
    bool has_state = false;
};

struct ActionTileItem {
    Rect rect;
    std::string title;
    std::string caption;
    Rect title_rect;
    Rect caption_rect;
    // Empty for a tile that takes no clicks. The other items with a region have a plain index, so
    // test this one before comparing it with the hovered region.
    std::optional<size_t> region{};
    bool highlighted = false;
    bool enabled = true;
    PanelColour caption_colour = PanelColour::Dim;
};

struct SplitTileItem {
    Rect rect;
    std::string title;
    std::string inner;
    std::string caption;
    Rect title_rect;
    Rect inner_rect;
    Rect caption_rect;
    size_t region = 0;        // upper left
    size_t inner_region = 0;  // the button
    size_t lower_region = 0;
    bool selected = false;
};

struct ExpanderItem {
    Rect rect;
    std::string label;
    std::string right_text;
    Rect label_rect;
    Rect right_rect;
    size_t region = 0;
};

struct HintBarItem {
    Rect rect;
    std::string text;
    Rect text_rect;
    bool active = false;
    bool error = false;
};

struct TextInputItem {
    Rect rect;
    std::string text;
    std::string placeholder;
    Rect text_rect;
    size_t region = 0;
    bool focused = false;
};

struct FooterButtonItem {
    Rect rect;
    std::string label;
    size_t region = 0;
    bool danger = false;
};

using PanelItem = std::variant<HeaderItem, NoticeItem, SeasonCardItem, TabItem, ChipItem, SeasonChipItem, TextItem,
                               DividerItem, BoxItem, InfoBoxItem, ThumbnailItem, SliderItem, ToggleRowItem,
                               ToggleValueRowItem, ButtonItem, TileItem, PetChipItem, ActionTileItem, SplitTileItem,
                               ExpanderItem, HintBarItem, TextInputItem, FooterButtonItem>;

// Refers to the panel instead of copying it, so a view must not outlive its panel. The texts are
// copies of its own. A temporary passed straight to `build_panel_layout` lives until that call is
// over.
struct PanelView {
    const Panel& panel;
    std::optional<uint64_t> focus_remaining{};  // s
    std::optional<std::string> status{};
    std::optional<std::string> tooltip{};
};

struct PanelLayout {
    std::vector<PanelItem> items;
    std::vector<PanelHitRegion> regions;
    // Doesn't count the upper margin: a control may reach down to `height` + 14.
    float height = 0;
    float tabs_top = 0;
    float footer_y = 0;
    bool tabs_shown = false;
};

// Needs no window, so a layout can be built and examined without showing anything. The tab is
// passed separately from the panel in `view`, which lets a caller go through all tabs while the
// panel stays on its own.
PanelLayout build_panel_layout(uint8_t tab, const Settings& settings, const PanelView& view);

// The first region that holds the point, edges included.
std::optional<size_t> panel_hit_test(std::span<const PanelHitRegion> regions, Vec2 point);

// What the layout shows of the panel at this time.
PanelView panel_view(const Panel& panel, time_point now);

// What the hint bar says about a control.
std::string panel_tooltip(ControlKind kind, uint8_t index);

// Which monitors carry effects; the primary one when none is chosen.
std::vector<bool> panel_monitors_on(const Settings& settings, std::span<const PanelMonitor> monitors);

// At most `count` characters, the last ones, after a sign for what is left out.
std::string ellipsize(std::string_view text, size_t count);
