/*
 * Keeps the open tree menu in step with the pointer, then looks after at most one hint bubble.
 * While a tip is up it is aged, moved or withdrawn; otherwise a cooldown runs down and the table
 * is searched for the first unseen tip whose thing exists and whose bubble would be uncovered.
 * `tips_shown` bars repeats, and `tips_new` collects the tips that stayed up for their full time.
 */
#include "base/num.h"
#include "world/input/hits.h"
#include "world/queries.h"
#include "world/tick/tick.h"
#include "world/visitors/bubble.h"

#include <algorithm>
#include <array>

// The menu of a tree, and hints that are given once each.

namespace {

// Menu.

void keep_menu(World& world, const TickContext& tick) {
    TreeMenu& menu = world.tree_menu;
    if (menu.state == TreeMenuState::Closed) return;
    // The menu knows its tree by id only, and the tree can be removed while the menu is open.
    const bool has_tree =
        std::any_of(world.festive_trees.begin(), world.festive_trees.end(),
                    [&](const FestiveTree& tree) { return tree.id == menu.tree_id && !tree.removing; });
    if (!has_tree) {
        menu.state = TreeMenuState::Closed;
        return;
    }
    const std::optional<uint8_t> row = tree_menu_row(menu, tick.pointer);
    menu.state = row ? TreeMenuState::RowHovered : TreeMenuState::Open;
    // Off the rows the last one is kept; the state tells whether it is hovered.
    menu.row = row.value_or(menu.row);

    constexpr float near = 120;
    const Vec2 at = tick.pointer - Vec2{menu.x, menu.y};
    const bool is_near =
        at.x >= -near && at.x <= tree_menu_width + near && at.y >= -near && at.y <= tree_menu_height + near;
    // Counts seconds away without a break: a return within 120 px of the menu starts it again from
    // 0.
    menu.away = is_near ? 0 : menu.away + tick.dt;
    if (menu.away > 2.5f) menu.state = TreeMenuState::Closed;
    menu.age += tick.dt;
}

// Tips. Each says where the thing is that it explains, if there is one.

using TipPlace = std::optional<Vec2>;

TipPlace snowman_hat(const World& world) {
    const std::vector<SnowmanRef> snowmen = find_snowmen(world.snowballs);
    const Snowball* head = snowmen.empty() ? nullptr : find_snowball(world.snowballs, snowmen.front().head_id);
    if (!head) return std::nullopt;
    // Up is negative y: for a head of radius 20 the tip points 44 px above its centre.
    return Vec2{head->x, head->y - 2.2f * head->radius};
}

TipPlace tree_top(const World& world) {
    const auto tree = std::find_if(world.festive_trees.begin(), world.festive_trees.end(),
                                   [](const FestiveTree& one) { return !one.removing && !one.dragging; });
    if (tree == world.festive_trees.end()) return std::nullopt;
    return Vec2{tree->x, tree->y - 130 * tree->size * world.character_scale};
}

TipPlace slingshot(const World& world) {
    const Slingshot& toy = world.slingshot;
    if (!toy.enabled || toy.put_away || toy.carried || toy.aiming) return std::nullopt;
    return Vec2{toy.anchor_x, toy.anchor_y - 40};
}

TipPlace free_fox(const World& world) {
    if (!world.fox.is_free()) return std::nullopt;
    return Vec2{world.fox.x, feet_on_line(world, world.fox.x, world.fox.y) - 52 * world.character_scale};
}

Vec2 top_of_column(const Pile& pile, size_t column) {
    return {pile.column_x(column), pile.top_y - pile.heights[column]};
}

TipPlace snowy_window(const World& world) {
    for (const auto& [window, pile] : world.window_piles) {
        // Negated comparisons also turn away a value that isn't a number.
        if (!(pile.width > 240) || !(pile.top_y > 90) || pile.heights.empty()) continue;
        const auto deepest = std::max_element(pile.heights.begin(), pile.heights.end());
        // The first window with enough snow wins, not the one with the most.
        if (*deepest > 9) return top_of_column(pile, static_cast<size_t>(deepest - pile.heights.begin()));
    }
    return std::nullopt;
}

TipPlace deep_snow(const World& world) {
    if (world.weather_effect != WeatherEffect::Snow) return std::nullopt;
    const std::optional<PileColumn> deepest = deepest_column_near(world.ground_pile, world.world_width / 2);
    if (!deepest || !(deepest->height > 14)) return std::nullopt;
    return top_of_column(world.ground_pile, deepest->column);
}

struct TipKind {
    // Also the bit by which `tips_seen` in the settings names this tip, so it must be unique and
    // keep its value.
    uint32_t bit;
    std::string_view text;
    TipPlace (*place)(const World& world);
};

constexpr uint32_t fox_tip = 32;  // goes along with it

// The first that suits is shown.
constexpr std::array<TipKind, 6> tips{{
    {4, "Knock its hat off with a snowball", snowman_hat},
    {16, "Right-click the tree to decorate it", tree_top},
    {8, "Pull the pouch back and let go", slingshot},
    {fox_tip, "Rest the pointer on the fox to pet it", free_fox},
    {1, "Drag a window to shake the snow off", snowy_window},
    {2, "Drag on the snow to scoop a snowball", deep_snow},
}};

bool has_time_for_tips(const World& world) {
    return world.tip_cooldown <= 0 && !is_greeting(world) && world.pile_clear_timer <= 0 &&
           !world.scene_director.running();
}

// Nothing lies over its bubble, however long the text.
bool can_be_read(const World& world, const Tip& tip) {
    constexpr float half_width = 150;
    constexpr float height = 48;
    // Tested where the bubble fits on the screen: for a tip at x = 40 that is 150, so 0 to 300.
    // The inner maximum keeps the bounds in order in a world narrower than 300.
    const float x = clamp_to(tip.x, half_width, std::max(world.world_width - half_width, half_width));
    return std::none_of(world.covered.begin(), world.covered.end(), [&](const Rect& rect) {
        return rect.x0 < x + half_width && rect.x1 > x - half_width && rect.y0 < tip.y && rect.y1 > tip.y - height;
    });
}

void give_tip(World& world) {
    for (const TipKind& kind : tips) {
        if (world.tips_shown & kind.bit) continue;
        const TipPlace place = kind.place(world);
        if (!place) continue;
        // At 60 or lower the bubble, 48 high, stays below the upper edge.
        const Tip tip{kind.text, kind.bit, place->x, std::max(place->y, 60.0f)};
        if (!can_be_read(world, tip)) continue;
        world.tip = tip;
        world.tips_shown |= kind.bit;
        // Starts to run down only once the tip is gone, as the phase returns early while one is
        // up.
        world.tip_cooldown = 25;
        return;
    }
}

// One that gets covered before its time is over comes again.
void keep_tip(World& world, float dt) {
    constexpr float shown_for = 6.5f;
    world.tip->age += dt;
    // The fox walks, so its tip goes along. When it is no longer free, the tip stays at its last
    // place.
    if (const TipPlace fox = world.tip->bit == fox_tip ? free_fox(world) : std::nullopt) {
        world.tip->x = fox->x;
        world.tip->y = fox->y;
    }
    // Comes before the age check, so a tip covered in its last moment counts as unread. Its bit is
    // cleared, but the cooldown still has to pass.
    if (!can_be_read(world, *world.tip)) {
        world.tips_shown &= ~world.tip->bit;
        world.tip.reset();
    } else if (world.tip->age >= shown_for) {
        world.tips_new |= world.tip->bit;
        world.tip.reset();
    }
}

}  // namespace

void tip_phase(World& world, TickContext& tick) {
    keep_menu(world, tick);
    // Merged before a tip is picked, so one seen earlier isn't given again.
    world.tips_shown |= tick.settings.tips_seen;
    if (world.tip) {
        keep_tip(world, tick.dt);
        return;
    }
    world.tip_cooldown -= tick.dt;
    if (has_time_for_tips(world)) give_tip(world);
}
