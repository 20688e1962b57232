/*
 * Turns rows of controls into a PanelLayout made of two lists: regions that take clicks, and items
 * that say what to draw. A clickable item stores the position of its region in the region list, so
 * regions may be appended but not removed or reordered while items refer to them. Callers choose
 * the y of each row; the slider and the expander hand back the y below themselves so that the next
 * row can follow. Nothing is drawn here.
 */
#include "panel/rows.h"

#include "base/num.h"

#include <cmath>

// Returns a position rather than a reference, because a later push_back may move the regions in
// memory. `index` tells apart controls of the same kind and is stored in eight bits, so it should
// stay at 255 or below.
size_t PanelRows::region(ControlKind kind, const Rect& rect, size_t index) {
    layout.regions.push_back({.kind = kind, .index = to_whole<uint8_t>(static_cast<double>(index)), .rect = rect});
    return layout.regions.size() - 1;
}

// Adds no region, so plain text takes no clicks.
void PanelRows::text(const Rect& rect, std::string text, PanelColour colour, PanelFont font) {
    layout.items.push_back(TextItem{.rect = rect, .text = std::move(text), .colour = colour, .font = font});
}

void PanelRows::heading(float y, float height, const char* words) {
    text({30, y, 294, y + height}, words, PanelColour::Muted, PanelFont::Heading);
}

void PanelRows::divider(float y) {
    layout.items.push_back(DividerItem{.rect = whole_row.at(y, 1)});
}

// The whole rectangle takes clicks, while the label is held in slightly from both sides. `index`
// matters only where several buttons share a kind.
void PanelRows::button(const Rect& rect, std::string label, ControlKind kind, ButtonLook look, size_t index) {
    layout.items.push_back(ButtonItem{.rect = rect,
                                      .label = std::move(label),
                                      .text_rect = {rect.x0 + 5, rect.y0, rect.x1 - 6, rect.y1},
                                      .region = region(kind, rect, index),
                                      .accent = look.accent,
                                      .danger = look.danger,
                                      .colour = look.colour,
                                      .font = look.font});
}

void PanelRows::toggle(const Rect& rect, const char* label, bool on, ControlKind kind, PanelFont font) {
    layout.items.push_back(ToggleRowItem{.rect = rect,
                                         .label = label,
                                         .label_rect = {rect.x0 + 10, rect.y0, rect.x1 - 40, rect.y1},
                                         .region = region(kind, rect),
                                         .on = on,
                                         .font = font});
}

// Splits the row into three regions side by side. The label and switch parts share one kind, so a
// click on either means the same, and the value between them has its own. For x from 30 to 208 and
// a value 40 wide, the label part is 30 to 126, the value 126 to 166 and the switch part 166 to
// 208, with the switch itself at 172 to 200.
void PanelRows::toggle(const Rect& rect, SwitchRow row) {
    const auto [x0, y0, x1, y1] = rect;
    const float value_x0 = x1 - 42 - row.value_width;
    const Rect value_rect{value_x0, y0 + 3, x1 - 42, y1 - 3};
    const size_t row_region = region(row.row, {x0, y0, value_x0, y1});
    const size_t value_region = region(row.value_kind, value_rect);
    const size_t switch_region = region(row.row, {x1 - 42, y0, x1, y1});
    layout.items.push_back(ToggleValueRowItem{.rect = rect,
                                              .label = row.label,
                                              .value = std::move(row.value),
                                              .label_rect = {x0 + 10, y0, x1 - 46 - row.value_width, y1},
                                              .value_rect = value_rect,
                                              .row_region = row_region,
                                              .value_region = value_region,
                                              .switch_region = switch_region,
                                              .switch_x0 = x1 - 36,
                                              .switch_x1 = x1 - 8,
                                              .value_set = row.value_set,
                                              .on = row.on});
}

void PanelRows::chip(const Rect& rect, float inset, const char* label, bool selected, ControlKind kind, size_t index) {
    layout.items.push_back(ChipItem{.rect = rect,
                                    .label = label,
                                    .text_rect = {rect.x0 + inset, rect.y0, rect.x1 - inset, rect.y1},
                                    .region = region(kind, rect, index),
                                    .selected = selected});
}

float PanelRows::slider(const PanelColumn& column, float y, SliderRow row) {
    const auto [x0, x1] = column;
    // An exact comparison of floats works when callers pass the `whole_row` constant itself; a
    // column that is merely close to it gets the narrow split.
    const bool wide = x0 == whole_row.x0 && x1 == whole_row.x1;
    // The region reaches 4 units past the track at both ends, so that the ends are easier to hit.
    // The track's real ends are therefore kept with the region as well. It has to exist before the
    // item, which refers to it.
    const size_t track = region(ControlKind::Slider, {x0 - 4, y + 16.5f, x1 + 4, y + 28}, row.index);
    layout.regions[track].track_x0 = x0;
    layout.regions[track].track_x1 = x1;
    layout.items.push_back(SliderItem{.rect = column.at(y, 28),
                                      .label = row.label,
                                      .value = std::move(row.value),
                                      .label_rect = {x0, y, wide ? 234 : x1 - 46, y + 16.5f},
                                      .value_rect = {wide ? 238 : x1 - 46, y, x1, y + 16.5f},
                                      .region = track,
                                      .track_x0 = x0,
                                      .track_x1 = x1,
                                      .track_y = y + 22,
                                      .t = std::isfinite(row.t) ? clamp_to(row.t, 0, 1) : 0,
                                      .centred = row.centred});
    return y + 29;
}

// The tab number is stored as the region's index, so one control kind serves the expanders of
// different tabs. The region spans the full row, with both texts inside it.
float PanelRows::expander(float y, uint8_t tab, bool open, const char* description) {
    const Rect rect = whole_row.at(y, 25);
    layout.items.push_back(ExpanderItem{.rect = rect,
                                        .label = open ? "More ▴" : "More ▾",
                                        .right_text = open ? "Show less" : description,
                                        .label_rect = {42, y, 140, y + 25},
                                        .right_rect = {144, y, 382, y + 25},
                                        .region = region(ControlKind::MoreToggle, rect, tab)});
    return y + 25;
}

std::string percent_text(float share) {
    // Rounding comes before the conversion to a whole number: 0.126 gives 12.6 and then "13%".
    return std::to_string(to_whole<int>(std::round(share * 100.0f))) + "%";
}
