/*
 * Paints the panel into a pixel buffer and hands it to the window. Panel::render takes one time
 * for the whole pass, builds a layout from the settings and panel state, looks up again what lies
 * under the pointer, then copies a cached picture of the empty card and lets draw_panel paint the
 * items onto it. ItemPainter holds the look of the items and no state beyond the canvas and the
 * hovered region. Positions are in layout units, which make_canvas scales to pixels. Thumbnails
 * come from a store shared with a loader thread, so its entries are read under its mutex.
 */
#include "base/num.h"
#include "config/wallpaper_thumbnails.h"
#include "config/wallpapers.h"
#include "config/weather.h"
#include "panel/controls.h"
#include "panel/layout.h"
#include "panel/palette.h"
#include "panel/pen.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <system_error>
#include <thread>

namespace {

struct Outline {
    Rgba colour;
    float width = 0;
};

float middle(const Rect& rect) {
    return (rect.y0 + rect.y1) / 2;
}

// A value past the end of the table gets the last colour. The table must not be empty, since
// size() - 1 would wrap round.
Rgba text_colour(PanelColour colour) {
    return palette::text_colours[std::min(static_cast<size_t>(colour), palette::text_colours.size() - 1)];
}

// Wraps round where text_colour clamps: with 8 colours the value 9 takes colour 1. The table must
// not be empty.
template <typename Colours, typename Value>
Rgba colour_of(const Colours& colours, Value value) {
    return colours[static_cast<size_t>(value) % colours.size()];
}

// Null when no entry has that stem. The lock covers only the search and the copy of the pointer;
// shared ownership keeps the pixels alive while they are drawn, even if the entry is replaced
// meanwhile.
std::shared_ptr<const std::vector<uint32_t>> thumbnail_pixels(std::string_view name) {
    WallpaperThumbnails& all = wallpaper_thumbnails();
    const std::lock_guard lock(all.mutex);
    const auto found = std::find_if(all.entries.begin(), all.entries.end(),
                                    [name](const WallpaperThumbnail& each) { return each.stem == name; });
    return found != all.entries.end() ? found->pixels : nullptr;
}

// Draws each kind of item; `hover` is the region under the pointer.
struct ItemPainter {
    Canvas& canvas;
    std::optional<size_t> hover;

    // The test for an empty region matters: two empty optionals compare equal, so an item without
    // a region would light up whenever the pointer is on nothing.
    bool hovered(std::optional<size_t> region) const { return region && hover == region; }

    void box(const Rect& rect, float radius, Rgba fill, Outline outline) const {
        canvas.fill_box(rect, radius, fill);
        canvas.stroke_box(rect, radius, outline.colour, outline.width);
    }

    void text(std::string_view words, const Rect& rect, PanelFont font, Rgba colour) const {
        draw_panel_text(canvas, words, rect, font, colour);
    }

    Rgba control(bool lit) const { return lit ? palette::control_hover : palette::control; }

    // The radius is half the height, so the ends are round, and the knob's centre sits 6.5 in from
    // its end: between 350 and 378 it is at 371.5 when on and at 356.5 when off.
    void small_switch(float x0, float x1, float y, bool on) const {
        canvas.fill_box({x0, y - 6.5f, x1, y + 6.5f}, 6.5f, on ? palette::accent : palette::track);
        canvas.disc({on ? x1 - 6.5f : x0 + 6.5f, y}, 4.8f, palette::text);
    }

    void operator()(const HeaderItem& item) const {
        const auto [x, y] = item.logo;
        box({x - 15, y - 15, x + 15, y + 15}, 9, palette::accent_fill, {palette::accent_edge, 0.9f});
        draw_snowflake(canvas, item.logo, 7, palette::text);
        text(item.title, item.title_rect, PanelFont::Title, palette::text);
        text(item.subtitle, item.subtitle_rect, PanelFont::Subtitle, palette::violet);

        if (item.has_switch) {
            const Rect& place = item.switch_rect;
            const Rgba off = hovered(item.switch_region) ? palette::control_hover : palette::track;
            canvas.fill_box(place, 12, item.switch_on ? palette::accent : off);
            canvas.disc({item.switch_on ? place.x1 - 12 : place.x0 + 12, middle(place)}, 9, palette::text);
        }
        const Rect& hide = item.hide_rect;
        canvas.fill_box(hide, 7.5f, control(hovered(item.hide_region)));
        canvas.line({hide.x0 + 7, middle(hide)}, {hide.x1 - 7, middle(hide)}, palette::text_dim, 1.6f);
    }

    void operator()(const NoticeItem& item) const {
        struct Look {
            Rgba fill;
            Rgba edge;
            Rgba text;
        };
        // An error outranks ok when both are set; with neither the notice has the colours of an
        // ordinary control.
        const Look look = item.error ? Look{palette::danger_fill, palette::danger, palette::danger}
                          : item.ok  ? Look{palette::ok_fill, palette::ok_edge, palette::ok_text}
                                     : Look{palette::control, palette::control_edge, palette::text_dim};
        box(item.rect, 9, look.fill, {look.edge, 0.85f});
        text(item.text, item.text_rect, PanelFont::Note, look.text);
        box(item.button_rect, 6, hovered(item.button_region) ? palette::control_hover : palette::track,
            {palette::control_edge, 0.75f});
        text(item.button, item.button_rect, PanelFont::Badge, palette::text);
    }

    void operator()(const SeasonCardItem& item) const {
        struct Flake {
            float x;  // share of the card
            float y;
            float radius;
        };
        constexpr std::array flakes{Flake{0.5f, 0.28f, 1.4f},  Flake{0.58f, 0.72f, 1.8f}, Flake{0.65f, 0.3f, 1.2f},
                                    Flake{0.72f, 0.62f, 1.6f}, Flake{0.81f, 0.32f, 2},    Flake{0.9f, 0.68f, 1.3f},
                                    Flake{0.46f, 0.22f, 1.1f}, Flake{0.77f, 0.2f, 1.5f}};
        const Rect& card = item.rect;
        box(card, 12, colour_of(palette::season_fill, item.season), {palette::control_edge, 0.9f});
        // The hint is taken to end at the right edge of its rect, so its left end follows from the
        // text width. A hint 60 wide ending at 382 starts at 322, and a flake is drawn only if its
        // right edge lies left of 320.
        const float hint_x0 = item.hint_rect.x1 - panel_text_width(item.hint, PanelFont::Value);
        for (const Flake& flake : flakes) {
            const Vec2 place{card.x0 + (card.x1 - card.x0) * flake.x, card.y0 + (card.y1 - card.y0) * flake.y};
            if (place.x + flake.radius < hint_x0 - 2) canvas.disc(place, flake.radius, palette::text);
        }
        draw_season_icon(canvas, item.season, item.icon, 6.5f, palette::text);
        text(item.title, item.title_rect, PanelFont::Body, palette::text);
        text(item.hint, item.hint_rect, PanelFont::Value, palette::text_dim);
    }

    void operator()(const TabItem& item) const {
        if (item.selected) {
            box(item.rect, 7.5f, palette::accent_fill, {palette::accent_edge, 0.9f});
        } else if (hovered(item.region)) {
            canvas.fill_box(item.rect, 7.5f, palette::control_hover);
        }
        text(item.label, item.rect, PanelFont::Button, item.selected ? palette::text : palette::text_dim);
    }

    void operator()(const TextItem& item) const { text(item.text, item.rect, item.font, text_colour(item.colour)); }

    void operator()(const DividerItem& item) const {
        // Only the top edge of the rect counts.
        canvas.line({item.rect.x0, item.rect.y0}, {item.rect.x1, item.rect.y0}, palette::divider, 1);
    }

    void operator()(const BoxItem& item) const { canvas.fill_box(item.rect, 8.5f, palette::control); }

    void operator()(const InfoBoxItem& item) const {
        box(item.rect, 9, palette::control, {palette::divider, 0.8f});
        text(item.text, item.text_rect, PanelFont::Note, palette::text_dim);
    }

    void operator()(const ThumbnailItem& item) const {
        // Keeps a share of the pixels until they are drawn; they must be 128 by 80. Pixels that
        // are not there yet and a picture that fails both end in a plain box.
        const auto pixels = thumbnail_pixels(item.name);
        if (!pixels || !canvas.picture(item.rect, 6, {.pixels = *pixels, .width = 128, .height = 80})) {
            canvas.fill_box(item.rect, 6, palette::track);
        }
        const Outline outline = item.selected          ? Outline{palette::accent_edge, 2.2f}
                                : hovered(item.region) ? Outline{palette::text, 1.4f}
                                                       : Outline{palette::control_edge, 1};
        canvas.stroke_box(item.rect, 6, outline.colour, outline.width);
    }

    void operator()(const SeasonChipItem& item) const {
        const Rect& rect = item.rect;
        const Vec2 icon{(rect.x0 + rect.x1) / 2, rect.y0 + 13};
        box(rect, 11, item.selected ? palette::accent_fill : control(hovered(item.region)),
            item.selected ? Outline{palette::accent_edge, 1.15f} : Outline{palette::control_edge, 0.8f});
        canvas.fill_box({icon.x - 9.5f, icon.y - 9.5f, icon.x + 9.5f, icon.y + 9.5f}, 6,
                        colour_of(palette::season_accent, item.season));
        draw_season_icon(canvas, item.season, icon, 5, palette::text);
        text(traits_of(item.season).name, item.name_rect, PanelFont::Chip,
             item.selected ? palette::text : palette::text_dim);
    }

    void operator()(const ChipItem& item) const {
        if (item.selected || hovered(item.region)) {
            canvas.fill_box(item.rect, 6.5f, item.selected ? palette::accent : palette::control_hover);
        }
        text(item.label, item.text_rect, PanelFont::Chip, item.selected ? palette::text : palette::text_dim);
    }

    void operator()(const SliderItem& item) const {
        const float y = item.track_y;
        // A track from 100 to 300 with t = 0.25 puts the knob at 150. t is not clamped here, so it
        // has to come in within 0 to 1.
        const float knob = item.track_x0 + (item.track_x1 - item.track_x0) * item.t;
        const float centre = (item.track_x0 + item.track_x1) / 2;
        // The accent bar joins this point and the knob. On a centred slider the knob may be on
        // either side, hence min and max below: in the same case the bar runs from 150 to 200.
        const float start = item.centred ? centre : item.track_x0;
        text(item.label, item.label_rect, PanelFont::Body, palette::text);
        text(item.value, item.value_rect, PanelFont::Value, palette::text_dim);
        canvas.fill_box({item.track_x0, y - 2, item.track_x1, y + 2}, 2, palette::track);
        canvas.fill_box({std::min(start, knob), y - 2, std::max(start, knob), y + 2}, 2, palette::accent);
        if (item.centred) canvas.line({centre, y - 4.5f}, {centre, y + 4.5f}, palette::text_muted, 1);
        canvas.disc({knob, y}, hovered(item.region) ? 6.2f : 5.2f, palette::text);
    }

    void operator()(const ToggleRowItem& item) const {
        canvas.fill_box(item.rect, 8.5f, control(hovered(item.region)));
        text(item.label, item.label_rect, item.font, item.on ? palette::text : palette::text_dim);
        small_switch(item.rect.x1 - 36, item.rect.x1 - 8, middle(item.rect), item.on);
    }

    void operator()(const ToggleValueRowItem& item) const {
        // The value is a button of its own inside the row: the row lights up for its own region or
        // the switch, but not for the value.
        const bool value_lit = hovered(item.value_region);
        canvas.fill_box(item.rect, 8.5f, control(hovered(item.row_region) || hovered(item.switch_region)));
        text(item.label, item.label_rect, PanelFont::Body, item.on ? palette::text : palette::text_dim);
        canvas.fill_box(item.value_rect, 5.5f,
                        value_lit        ? palette::control_hover
                        : item.value_set ? palette::accent_fill
                                         : palette::track);
        if (item.value_set) canvas.stroke_box(item.value_rect, 5.5f, palette::accent_edge, 0.75f);
        text(item.value, item.value_rect, PanelFont::Chip, palette::text);
        small_switch(item.switch_x0, item.switch_x1, middle(item.rect), item.on);
    }

    void operator()(const ButtonItem& item) const {
        const bool strong = item.accent || item.danger;
        // Danger outranks hover, so such a button does not react to the pointer; hover in turn
        // outranks accent.
        const Rgba fill = item.danger            ? palette::danger_fill
                          : hovered(item.region) ? palette::control_hover
                          : item.accent          ? palette::accent_fill
                                                 : palette::control;
        const Rgba edge = item.danger ? palette::danger : item.accent ? palette::accent_edge : palette::control_edge;
        box(item.rect, 8.5f, fill, {edge, strong ? 0.85f : 0.8f});
        text(item.label, item.text_rect, item.font, text_colour(item.colour));
    }

    // Shared by the tiles of the toys.
    void tile(const Rect& rect, bool selected, bool lit) const {
        box(rect, 9.5f, selected ? palette::accent_fill : control(lit),
            {selected ? palette::accent_edge : palette::control_edge, 0.9f});
    }

    void operator()(const TileItem& item) const {
        tile(item.rect, item.selected, hovered(item.region));
        text(item.title, item.title_rect, PanelFont::Button, palette::text);
        text(item.caption, item.caption_rect, PanelFont::Chip,
             item.selected ? palette::accent_edge : palette::text_muted);
    }

    void operator()(const SplitTileItem& item) const {
        // The inner field lights up apart from the tile, while the lower region lights the whole
        // tile.
        const bool inner_lit = hovered(item.inner_region);
        tile(item.rect, item.selected, hovered(item.region) || hovered(item.lower_region));
        text(item.title, item.title_rect, PanelFont::Button, palette::text);
        canvas.fill_box(item.inner_rect, 5,
                        inner_lit       ? palette::control_hover
                        : item.selected ? palette::accent
                                        : palette::track);
        text(item.inner, item.inner_rect, PanelFont::Badge, palette::text);
        text(item.caption, item.caption_rect, PanelFont::Chip,
             item.selected ? palette::accent_edge : palette::text_muted);
    }

    void operator()(const PetChipItem& item) const {
        // A chip without state is not shown as chosen, whatever selected says.
        const bool chosen = item.has_state && item.selected;
        const Outline outline = !item.has_state ? Outline{palette::control_edge, 0.75f}
                                : chosen        ? Outline{palette::accent_edge, 1}
                                                : Outline{palette::text_dim, 1};
        box(item.rect, 7.5f, chosen ? palette::accent_fill : control(hovered(item.region)), outline);
        canvas.disc(item.dot, 3.1f, colour_of(palette::species, item.species));
        text(item.name, item.text_rect, PanelFont::Badge, chosen ? palette::text : palette::text_dim);
    }

    void operator()(const ActionTileItem& item) const {
        // A disabled tile ignores hover and highlight in its colours. On an enabled one hover
        // outranks the highlight for the fill, while the edge still shows the highlight.
        const bool lit = item.enabled && item.highlighted;
        const Rgba fill = item.enabled && hovered(item.region) ? palette::control_hover
                          : lit                                ? palette::accent_fill
                                                               : palette::control;
        const Rgba edge = !item.enabled ? palette::divider : lit ? palette::accent_edge : palette::control_edge;
        box(item.rect, 8.5f, fill, {edge, item.highlighted ? 0.85f : 0.8f});
        text(item.title, item.title_rect, PanelFont::Button, item.enabled ? palette::text : palette::text_muted);
        text(item.caption, item.caption_rect, PanelFont::Badge, text_colour(item.caption_colour));
    }

    void operator()(const ExpanderItem& item) const {
        box(item.rect, 9, control(hovered(item.region)), {palette::control_edge, 0.85f});
        text(item.label, item.label_rect, PanelFont::Body, palette::text);
        text(item.right_text, item.right_rect, PanelFont::Detail, palette::text_muted);
    }

    void operator()(const HintBarItem& item) const {
        canvas.fill_box(item.rect, 6.5f, palette::control);
        text(item.text, item.text_rect, PanelFont::Note,
             item.error    ? palette::danger
             : item.active ? palette::text_dim
                           : palette::text_muted);
    }

    void operator()(const TextInputItem& item) const {
        box(item.rect, 8.5f, control(hovered(item.region) && !item.focused),
            item.focused ? Outline{palette::accent_edge, 1.2f} : Outline{palette::control_edge, 0.85f});
        // The placeholder shows for empty text even while the box has the focus.
        if (item.text.empty()) {
            text(item.placeholder, item.text_rect, PanelFont::Body, palette::text_muted);
        } else {
            draw_panel_text(canvas, item.text, item.text_rect, PanelFont::Body, palette::text, item.focused);
        }
    }

    void operator()(const FooterButtonItem& item) const {
        const bool lit = hovered(item.region);
        box(item.rect, 9, lit && item.danger ? palette::danger_fill : control(lit), {palette::control_edge, 0.8f});
        text(item.label, item.rect, PanelFont::Button,
             !item.danger ? palette::text
             : lit        ? palette::danger
                          : palette::text_dim);
    }
};

// The card and the shadow that darkens towards it.
void draw_card(Canvas& canvas, float height) {
    struct Layer {
        float side;  // distance from the window's left and right edge
        float top;
        float bottom;  // below the content
        float radius;
        float alpha;
    };
    // Ordered from the outside in. The last entry is only the end point for the one before it and
    // is not drawn. The difference in side gives the number of boxes, so the sides must grow by
    // whole units: 4, 3, 2 and 1 here.
    constexpr std::array layers{Layer{4, 6, 26, 24, 0.12f}, Layer{8, 10, 22, 21, 0.2f}, Layer{11, 13, 19, 19, 0.3f},
                                Layer{13, 15, 17, 17.5f, 0.42f}, Layer{14, 14, 14, 16, 0}};
    const auto between = [](float a, float b, float t) { return a + (b - a) * t; };

    // Each layer comes in over the way to the next, in steps of one unit, so that no edge shows.
    for (size_t i = 0; i + 1 < layers.size(); ++i) {
        const Layer& from = layers[i];
        const Layer& to = layers[i + 1];
        const float steps = to.side - from.side;
        // The boxes of a layer lie on top of each other, so each gets only a share of the alpha.
        // For 0.12 over 4 steps that is 1 - 0.88^(1/4), about 0.0315, and four such boxes together
        // darken by 0.12 again.
        const float alpha = 1 - std::pow(1 - from.alpha, 1 / steps);
        for (float step = 0; step < steps; ++step) {
            const float t = step / steps;
            const float side = between(from.side, to.side, t);
            const Rect rect{side, between(from.top, to.top, t), panel_width - side,
                            height + between(from.bottom, to.bottom, t)};
            canvas.fill_box(rect, between(from.radius, to.radius, t), {0, 0, 0, alpha});
        }
    }
    const Rect card{panel_margin, panel_margin, panel_width - panel_margin, height + panel_margin};
    canvas.fill_box(card, 16, palette::card);
    canvas.stroke_box(card, 16, palette::card_edge, 1);
}

// Between its ends each row of the card is like the next: they are drawn together, then pulled apart.
std::vector<uint32_t> paint_card(int width, int height, float scale, float content_height) {
    // In units. The upper and the lower half of this must hold all that differs from row to row,
    // such as the round corners and the ends of the shadow.
    constexpr float ends = 80;
    // With height 500 and scale 1, 420 rows are repeats and 80 are drawn. A picture no taller than
    // the ends has no repeats.
    const int repeated = std::max(height - to_whole<int>(ends * scale), 0);
    const int drawn = height - repeated;
    std::vector<uint32_t> pixels(static_cast<size_t>(width) * static_cast<size_t>(height));
    if (const auto canvas = make_canvas(pixels, width, drawn, scale)) {
        // The content is shortened by the repeated rows, turned back into units, so that the lower
        // end of the card falls inside the drawn part.
        draw_card(*canvas, content_height - static_cast<float>(repeated) / scale);
    }
    const auto row = [&](int y) { return pixels.begin() + static_cast<ptrdiff_t>(y) * width; };
    const int middle_row = drawn / 2;
    // In the case of 500 rows, rows 40 to 79 move to 460 to 499, and row 39 then fills the gap
    // from 40 to 459. The copy runs backward because source and target overlap when fewer rows are
    // repeated than are moved.
    std::copy_backward(row(middle_row), row(drawn), pixels.end());
    for (int y = middle_row; y < middle_row + repeated; ++y) std::copy_n(row(middle_row - 1), width, row(y));
    return pixels;
}

// Drawn anew only when the size changes.
std::vector<uint32_t> card_picture(int width, int height, float scale, float content_height) {
    struct Card {
        int width = 0;
        int height = 0;
        std::vector<uint32_t> pixels{};
    };
    // One cache for all calls, without a lock, so drawing must stay on one thread. Its key is the
    // size in pixels alone.
    static Card card;
    if (card.width != width || card.height != height) {
        card = {width, height, paint_card(width, height, scale, content_height)};
    }
    // A copy, since the caller paints the items onto it and the cached card must stay empty.
    return card.pixels;
}

// The order is the stacking: the strip comes first so that the tabs lie on it, then each item goes
// over those before it.
void draw_panel(Canvas& canvas, const PanelLayout& layout, std::optional<size_t> hover) {
    if (layout.tabs_shown) {
        const Rect strip{30, layout.tabs_top, 394, layout.tabs_top + 30};
        canvas.fill_box(strip, 10, palette::control);
        canvas.stroke_box(strip, 10, palette::control_edge, 0.8f);
    }
    const ItemPainter painter{canvas, hover};
    // Picks the overload for the type of the item; a kind of item without one does not compile.
    for (const PanelItem& item : layout.items) std::visit(painter, item);
    canvas.line({30, layout.footer_y}, {394, layout.footer_y}, palette::divider, 1);
}

bool shows_thumbnails(const PanelLayout& layout) {
    return std::any_of(layout.items.begin(), layout.items.end(),
                       [](const PanelItem& item) { return std::holds_alternative<ThumbnailItem>(item); });
}

// An entry counts by its stem alone, even if its pixels are null. A season without wallpapers has
// nothing missing.
bool thumbnail_missing(WeatherEffect season) {
    WallpaperThumbnails& all = wallpaper_thumbnails();
    const std::lock_guard lock(all.mutex);
    const auto loaded = [&](std::string_view stem) {
        return std::any_of(all.entries.begin(), all.entries.end(),
                           [stem](const WallpaperThumbnail& each) { return each.stem == stem; });
    };
    const auto stems = season_wallpapers(season);
    return !std::all_of(stems.begin(), stems.end(), loaded);
}

// One loader at a time; the panel is drawn again and again until it is done.
void load_missing_thumbnails(WeatherEffect season, PanelWindow& window) {
    // The detached thread refers to this flag, so the flag has to outlive the thread.
    std::atomic<bool>& loading = wallpaper_thumbnails().loading;
    // exchange asks and claims in one step, so only one caller gets to start a loader. It comes
    // second, since the flag would otherwise be set with no loader to clear it.
    if (thumbnail_missing(season) && !loading.exchange(true)) {
        try {
            std::thread([season, &loading] {
                // An exception that leaves the function of a thread ends the program. Caught in
                // here, it also lets the flag be cleared below.
                try {
                    load_wallpaper_thumbnails(season);
                } catch (const std::exception&) {
                    // What is missing stays a plain box.
                }
                loading = false;
            }).detach();
        } catch (const std::system_error&) {
            // No thread was started that could clear the flag, and while it is set no other loader
            // can start.
            loading = false;
        }
    }
    // Also true for a loader from an earlier call. The tick after 150 ms leads to the next render,
    // which comes here again.
    if (loading) window.set_timer(PanelInputKind::ThumbnailTick, 150);
}

}  // namespace

void Panel::render(const Settings& settings) {
    const time_point now = std::chrono::steady_clock::now();
    // Done before the check for a window, so that a session can end even with nothing to draw on.
    stop_expired_focus(*this, now);
    if (!window) return;
    window->take_all_keys(shortcut_capture);

    PanelView view = panel_view(*this, now);
    PanelLayout layout = build_panel_layout(tab, settings, view);
    if (shows_thumbnails(layout)) load_missing_thumbnails(settings.season, *window);
    if (view.status) {
        // Above zero, as panel_view gives a status only before its time is up. Rounding up keeps
        // the tick from coming early: 0.4 ms becomes 1, not 0.
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(status->shown_at + status_time - now);
        window->set_timer(PanelInputKind::StatusTick, static_cast<int>(left.count()));
    }

    const int width = to_whole<int>(std::round(panel_width * scale));
    // The layout's height leaves out the margins that hold the shadow, while panel_width already
    // contains them.
    const int height = to_whole<int>(std::round((layout.height + 2 * panel_margin) * scale));
    if (width < 1 || height < 1) return;

    // Controls may have moved under a pointer that rests.
    hit_regions = layout.regions;
    // The index only makes sense against the new regions, so it is looked up after they are taken
    // over. During a slider drag it is left alone, so the highlight does not jump to controls the
    // pointer passes.
    if (!slider_drag) hover = pointer ? panel_hit_test(hit_regions, *pointer) : std::nullopt;
    // The first view still used the old hover. With the same time in both, only the tooltip can
    // differ, and only then is the layout built again. hit_regions stay those of the first layout,
    // so a tooltip must not change the regions or their order.
    PanelView seen = panel_view(*this, now);
    if (seen.tooltip != view.tooltip) layout = build_panel_layout(tab, settings, seen);

    std::vector<uint32_t> pixels = card_picture(width, height, scale, layout.height);
    if (const auto canvas = make_canvas(pixels, width, height, scale)) draw_panel(*canvas, layout, hover);
    window->present({.pixels = pixels, .width = width, .height = height});
}
