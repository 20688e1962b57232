/*
 * Lays out the toys tab from top to bottom: pets first, then the fox, yeti and laser rows, then an
 * expander with more toys, visitors and the wish box. Items are appended to the layout held by
 * PanelRows, and each clickable area is registered as a region whose index the item keeps. The
 * settings and panel state are only read here. A running y is handed from one section to the next,
 * so each section's advance has to cover the height of what it drew.
 */
#include "panel/rows.h"

#include "base/utf8.h"
#include "world/companions/pet.h"
#include "world/scenes/stage.h"

namespace {

// The setting is the position in these word lists, so their order has to follow the stored values:
// pet_friends of 2 reads "2 friends ↻". Reordering a list would relabel what users have already
// saved.
constexpr std::array friend_counts{"No friends ↻", "1 friend ↻", "2 friends ↻"};
constexpr std::array visitors{"Off", "Penguins", "Snowplow", "Both"};
constexpr std::array visit_frequencies{"Every 1 min", "Every 5 min", "Every 15 min"};
constexpr std::array outfits{"None",       "Santa hat", "Knit scarf", "Glasses",     "Antlers",
                             "Tiny crown", "Duck hood", "Bowtie",     "Flower crown"};

// A toy with a null on has no lasting state: its tile sends or places something and is never drawn
// as selected. Such a toy needs no caption_on either, since that is read only when the setting is
// true.
struct ToyTile {
    const char* title;
    const char* caption;
    const char* caption_on;
    bool Settings::*on;
    ControlKind kind;
};

// The order here is the order on screen, three to a row. These eight fill cells 0 to 7 and leave
// the ninth for the focus timer.
constexpr std::array toys{
    ToyTile{"Snowmen", "Send three", nullptr, nullptr, ControlKind::SendSnowmen},
    ToyTile{"Festive tree", "Plant or drag", nullptr, nullptr, ControlKind::PlantTree},
    ToyTile{"Slingshot", "Off", "Active", &Settings::slingshot_on, ControlKind::SlingshotToggle},
    ToyTile{"Campfire", "Off", "Warming", &Settings::campfire_on, ControlKind::CampfireToggle},
    ToyTile{"Cocoa mug", "Off", "Steaming", &Settings::cocoa_mug_on, ControlKind::CocoaToggle},
    ToyTile{"Santa sleigh", "Flyover + gift", nullptr, nullptr, ControlKind::CallSanta},
    ToyTile{"Snowplow", "Clear piles", nullptr, nullptr, ControlKind::SendSnowplow},
    ToyTile{"Winter train", "Send express", nullptr, nullptr, ControlKind::SendTrain},
};

// Cells are 116 wide and 31 high, with gaps of 8 across and 3 down. Cell 8 is column 2 of row 2,
// so it starts at x 278 and y + 68 and ends at x 394 and y + 99.
Rect toy_cell(float y, size_t n) {
    const float x0 = 30 + 124.0f * static_cast<float>(n % 3);
    const float y0 = y + 34.0f * static_cast<float>(n / 3);
    return {x0, y0, x0 + 116, y0 + 31};
}

// Places four chips to a row, so species 5 goes to column 1 of row 1, at x 122 and y + 20.5. The
// cast relies on Species values running from 0 without gaps. Each region carries i, which tells a
// click on one chip from a click on another.
void add_pet_chips(PanelRows& rows, float y, Species current, bool shown) {
    for (uint8_t i = 0; i < species_count; ++i) {
        const auto species = static_cast<Species>(i);
        const float x0 = 30 + 92.0f * static_cast<float>(i % 4);
        const float y0 = y + 20.5f * static_cast<float>(i / 4);
        const Rect rect{x0, y0, x0 + 88, y0 + 18};
        rows.layout.items.push_back(PetChipItem{.rect = rect,
                                                .name = std::string(companion_profile(species).name),
                                                .text_rect = {x0 + 12, y0 + 1, x0 + 85, rect.y1 - 1},
                                                .species = species,
                                                .region = rows.region(ControlKind::PickPet, rect, i),
                                                .dot = {x0 + 7.5f, y0 + 9},
                                                .selected = species == current,
                                                .has_state = shown});
    }
}

// A scene needs pets switched on and at least one friend. Until then the tile gets no region, so
// it is drawn but has nothing to click, and its caption names the missing step.
void add_scene_tile(PanelRows& rows, float y, const Settings& settings, const Panel& panel) {
    const Rect rect{226, y, 394, y + 31};
    const bool ready = settings.cute_pet_on && settings.pet_friends > 0;
    ActionTileItem tile{.rect = rect,
                        .title = "Play scene ▶",
                        .caption = "Ready · " + std::to_string(scene_count) + " scenes",
                        .title_rect = {232, y + 1, 388, y + 17},
                        .caption_rect = {232, y + 16, 388, y + 30},
                        .highlighted = ready,
                        .enabled = ready,
                        .caption_colour = PanelColour::Dim};
    if (ready) {
        tile.region = rows.region(ControlKind::PlayScene, rect);
        // A picked scene replaces the "Ready" caption with its name. A pick is not shown while the
        // tile is disabled, because the hint matters more there.
        if (panel.scene_pick) {
            tile.caption = scene_display_name(*panel.scene_pick);
            tile.caption_colour = PanelColour::Accent;
        }
    } else {
        // Pets being off is reported first, even if friends are already set, as friends alone
        // would not make the tile ready.
        tile.caption = settings.cute_pet_on ? "Add 1+ friend" : "Turn on pets";
        tile.caption_colour = PanelColour::Muted;
    }
    rows.layout.items.push_back(std::move(tile));
}

// Draws the pet section and returns the y just below it, 189.5 further down.
float add_pets(PanelRows& rows, float y, const Settings& settings, const Panel& panel) {
    // The remainder keeps a stored index that is too large within the known species; add_more_toys
    // wraps it the same way, so both show the same pet.
    const auto species = static_cast<Species>(settings.cute_pet_idx % species_count);
    const CompanionProfile& profile = companion_profile(species);

    rows.heading(y, 15, "PETS & COMPANIONS");
    y += 16;
    rows.button(left_half.at(y, 21.5f),
                std::string(profile.name) + " · " + std::string(companion_profile(species).species) + " ↻",
                ControlKind::NextPet);
    rows.toggle(right_half.at(y, 21.5f), "Pets", settings.cute_pet_on, ControlKind::PetsToggle);
    y += 25;
    add_pet_chips(rows, y, species, settings.cute_pet_on);
    // Three rows of chips end at y + 59, leaving a gap of 3.5. A fourth row, needed from the
    // thirteenth species on, would end at y + 79.5 and run into the buttons below unless this
    // grows.
    y += 62.5f;
    rows.button({30, y, 138, y + 31}, word_for(friend_counts, settings.pet_friends), ControlKind::FriendsCycle);
    rows.button({144, y, 220, y + 31}, "Toss treat", ControlKind::TossTreat, {.accent = true});
    add_scene_tile(rows, y, settings, panel);
    y += 34.5f;
    rows.layout.items.push_back(InfoBoxItem{
        .rect = whole_row.at(y, 48), .text = std::string(profile.story), .text_rect = {40, y + 1.5f, 384, y + 46.5f}});
    return y + 51.5f;
}

// Pads but never cuts: 7 gives "07", 25 gives "25" and 120 gives "120".
std::string two_digits(uint64_t value) {
    return (value < 10 ? "0" : "") + std::to_string(value);
}

// One tile with three click areas. The top left and the whole lower part both act as FocusTimer,
// while the top right, from x0 + 74 on, changes the length. The regions are made first because the
// item stores their indexes.
void add_focus_timer(PanelRows& rows, const Rect& rect, const PanelView& view) {
    const auto [x0, y0, x1, y1] = rect;
    // Seconds left. The 0 only fills in for a timer that is absent, and the caption below then
    // says "Start timer"; a timer that is present with 0 left shows "00:00". With 1505 left it
    // shows "25:05".
    const uint64_t left = view.focus_remaining.value_or(0);
    const size_t upper = rows.region(ControlKind::FocusTimer, {x0, y0, x0 + 74, y0 + 16.5f});
    const size_t inner = rows.region(ControlKind::FocusMinutes, {x0 + 74, y0, x1, y0 + 16.5f});
    const size_t lower = rows.region(ControlKind::FocusTimer, {x0, y0 + 16.5f, x1, y1});
    rows.layout.items.push_back(SplitTileItem{
        .rect = rect,
        .title = "Focus timer",
        .inner = std::to_string(view.panel.focus_minutes) + "m ↻",
        .caption = view.focus_remaining ? two_digits(left / 60) + ":" + two_digits(left % 60) : "Start timer",
        .title_rect = {x0 + 4, y0 + 1, x0 + 72, y0 + 16.5f},
        .inner_rect = {x0 + 74, y0 + 1.5f, x1 - 4, y0 + 15.5f},
        .caption_rect = {x0 + 4, y0 + 16.5f, x1 - 4, y1 - 1},
        .region = upper,
        .inner_region = inner,
        .lower_region = lower,
        .selected = view.focus_remaining.has_value()});
}

void add_toy_tiles(PanelRows& rows, float y, const Settings& settings, const PanelView& view) {
    for (size_t i = 0; i < toys.size(); ++i) {
        const Rect rect = toy_cell(y, i);
        // The null test must come first, since reading a setting through a null member pointer is
        // undefined.
        const bool on = toys[i].on != nullptr && settings.*toys[i].on;
        rows.layout.items.push_back(TileItem{.rect = rect,
                                             .title = toys[i].title,
                                             .caption = on ? toys[i].caption_on : toys[i].caption,
                                             .title_rect = {rect.x0 + 4, rect.y0 + 1, rect.x1 - 4, rect.y0 + 17},
                                             .caption_rect = {rect.x0 + 4, rect.y0 + 15.5f, rect.x1 - 4, rect.y1 - 1},
                                             .region = rows.region(toys[i].kind, rect),
                                             .selected = on});
    }
    // The timer takes the cell after the last toy. With a ninth toy it would move to a fourth row
    // ending at y + 133, past the 103 that add_more_toys leaves for the grid.
    add_focus_timer(rows, toy_cell(y, toys.size()), view);
}

// Shows the stored wish while closed and the text being typed while open, including the part still
// being composed, with a bar at the end as the caret. The open text therefore is never empty, even
// before the first key.
void add_wish_box(PanelRows& rows, const Rect& rect, const Settings& settings, const Panel& panel) {
    const std::string& wish = settings.wish_text;
    std::string shown = wish;
    if (panel.wish_box_open) {
        shown = ellipsize(panel.wish_input + panel.composing, 22) + "|";
    } else if (count_characters(wish) > 23) {
        shown = std::string(first_characters(wish, 22)) + "…";
    }
    rows.layout.items.push_back(TextInputItem{.rect = rect,
                                              .text = std::move(shown),
                                              .placeholder = "Write a wish for Santa…",
                                              .text_rect = {rect.x0 + 9, rect.y0, rect.x1 - 8, rect.y1},
                                              .region = rows.region(ControlKind::WishBox, rect),
                                              .focused = panel.wish_box_open});
}

float add_more_toys(PanelRows& rows, float y, const Settings& settings, const PanelView& view) {
    rows.text({30, y, 229, y + 15}, "MORE TOYS & VISITORS", PanelColour::Muted, PanelFont::Heading);
    rows.text({234, y, 394, y + 15}, "Click or drag on screen", PanelColour::Muted, PanelFont::Value);
    y += 15;
    add_toy_tiles(rows, y, settings, view);
    // The three rows of the grid end at y + 99, which leaves 4 before the divider.
    y += 103;
    rows.divider(y);
    y += 3.5f;

    constexpr float height = 21;
    // A row's height plus a gap of 3.
    constexpr float step = 24;
    const size_t species = settings.cute_pet_idx % species_count;
    rows.button(left_half.at(y, height), "Visitors: " + word_for(visitors, settings.visitor) + " ↻",
                ControlKind::VisitorsCycle);
    rows.button(right_half.at(y, height), word_for(visit_frequencies, settings.visit_freq) + " ↻",
                ControlKind::VisitFrequencyCycle);
    y += step;
    // Each species has its own outfit, so this shows the one worn by the current pet.
    rows.button(left_half.at(y, height), "Outfit: " + word_for(outfits, settings.cute_pet_wardrobe[species]) + " ↻",
                ControlKind::OutfitCycle);
    rows.toggle(right_half.at(y, height), "Story mode", settings.story_mode, ControlKind::StoryModeToggle);
    y += step;
    // The row holds two controls: the toggle itself, and a "Clear" part with its own kind that
    // erases the ledges.
    rows.toggle(left_half.at(y, height), {.label = "Ice brush",
                                          .value = "Clear",
                                          .value_width = 40,
                                          .on = settings.ice_brush_on,
                                          .row = ControlKind::IceBrushToggle,
                                          .value_kind = ControlKind::EraseIceLedges});
    rows.toggle(right_half.at(y, height), "Foggy glass", settings.foggy_glass_on, ControlKind::FoggyGlassToggle);
    y += step;
    rows.button(left_half.at(y, height), "Snow swirl", ControlKind::SnowGlobe, {.accent = true});
    rows.toggle(right_half.at(y, height), "Sky fireworks", settings.fireworks, ControlKind::SkyFireworksToggle,
                PanelFont::Note);
    y += step;
    rows.button({30, y, 130, y + height}, "Demo reel ✦", ControlKind::DemoReel, {.accent = true});
    // The middle of three controls on this row, with 6 free on either side; widening one means
    // narrowing another.
    add_wish_box(rows, {136, y, 326, y + height}, settings, view.panel);
    rows.button({332, y, 394, y + height}, "Send ★", ControlKind::SendWish, {.accent = true});
    // The bottom edge of the last row, with no gap added.
    return y + height;
}

}  // namespace

float add_toys_tab(PanelRows& rows, float y, const Settings& settings, const PanelView& view) {
    y = add_pets(rows, y, settings, view.panel);
    // Zero minutes means the fox stays; any other value is the interval, so 20 shows as "20m".
    const bool fox_visits = settings.fox_visit_mins != 0;
    rows.toggle(left_half.at(y, 21.5f), {.label = "Desktop fox",
                                         .value = fox_visits ? std::to_string(settings.fox_visit_mins) + "m" : "Stays",
                                         .value_width = 50,
                                         .value_set = fox_visits,
                                         .on = settings.fox_on,
                                         .row = ControlKind::FoxToggle,
                                         .value_kind = ControlKind::FoxVisitsCycle});
    rows.toggle(right_half.at(y, 21.5f), {.label = "Frost yeti",
                                          .value = "Call",
                                          .value_width = 34,
                                          .value_set = true,
                                          .on = settings.yeti_on,
                                          .row = ControlKind::YetiToggle,
                                          .value_kind = ControlKind::CallYeti});
    y += 25;
    rows.toggle(left_half.at(y, 21.5f), "Laser toy", settings.laser_on, ControlKind::LaserToggle);
    rows.button(right_half.at(y, 21.5f), "Cozy showcase", ControlKind::CozyShowcase, {.accent = true});
    // The expander is drawn whether open or not, and its return value is where the content begins.
    // When it is closed that is also the end of the tab.
    y = rows.expander(y + 25.5f, 1, settings.panel_more_toys, "Toys, focus & visitors");
    return settings.panel_more_toys ? add_more_toys(rows, y + 3.5f, settings, view) : y;
}
