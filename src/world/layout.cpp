/*
 * Replaces the list of monitor strips and moves snow, figures and built things to fit. Unusable
 * strips are dropped first, and a layout with unchanged ground takes a short path that swaps the
 * list and nothing more. Otherwise the piles are rebuilt from copies of the old ones, the screen
 * is measured again, and then figures, visitors and leaves are settled. The old strips are kept
 * until the end, because built things and leaves are placed by comparison with them.
 */
#include "base/num.h"
#include "world/glass_size.h"
#include "world/ground_things.h"
#include "world/homes.h"
#include "world/placement.h"
#include "world/queries.h"
#include "world/world.h"

#include <algorithm>
#include <cmath>
#include <utility>

// What a new set of monitors does to the world: old snow stays where its monitor stayed, and whoever stands on a
// monitor that is gone comes to the nearest one.

namespace {

bool usable(const MonitorStrip& strip) {
    constexpr float farthest_edge = 1e6f;  // no desktop is that large, and snow takes memory
    for (const float edge : {strip.x0, strip.x1, strip.y0, strip.y1, strip.ground}) {
        // Written as a negated comparison so that NaN fails it too; fabs(edge) > farthest_edge
        // would let NaN through.
        if (!(std::fabs(edge) <= farthest_edge)) return false;
    }
    return strip.x0 < strip.x1 && strip.y0 < strip.y1;
}

bool near_to(float a, float b) {
    return std::fabs(a - b) <= 1;
}

// The ground hasn't moved; what is shown where may have changed.
bool same_ground(const std::vector<MonitorStrip>& a, const std::vector<MonitorStrip>& b) {
    // With both ends given, std::equal is false for lists of different length. The order counts as
    // well, since strips are known by index elsewhere.
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [&](const MonitorStrip& left, const MonitorStrip& right) {
        const float middle = (left.x0 + left.x1) / 2;
        // The strip found under the middle must have the same index in both lists. This notices a
        // change in which of several strips above one another owns that column, even if this strip
        // itself stayed.
        return near_to(left.x0, right.x0) && near_to(left.x1, right.x1) && near_to(left.ground, right.ground) &&
               left.has_taskbar == right.has_taskbar && strip_under(a, middle) == strip_under(b, middle);
    });
}

struct OldStripPile {
    MonitorStrip strip;
    Pile pile;
};

// Copies, because the caller replaces the world's piles while new ones are still being made from
// these.
std::vector<OldStripPile> old_strip_piles(const World& world) {
    std::vector<OldStripPile> piles;
    for (size_t i = 0; i < world.strips.size(); ++i) {
        if (const Pile* pile = strip_pile(world, i)) piles.push_back({world.strips[i], *pile});
    }
    return piles;
}

Pile pile_for(const MonitorStrip& strip, const std::vector<OldStripPile>& old_piles, bool snow) {
    const float width = std::max(strip.x1 - strip.x0, 1.0f);
    // An old pile fits if its ground is within 1 px, the taskbar matches and the two overlap
    // sideways. Merely touching isn't enough: 0 to 1920 beside 1920 to 3840 compares 1920 > 1920
    // and fails.
    const auto old = std::find_if(old_piles.begin(), old_piles.end(), [&](const OldStripPile& candidate) {
        return near_to(candidate.strip.ground, strip.ground) && candidate.strip.has_taskbar == strip.has_taskbar &&
               std::min(strip.x1, candidate.strip.x1) > std::max(strip.x0, candidate.strip.x0);
    });
    if (old != old_piles.end()) {
        Pile pile = old->pile;
        // The strip may have become narrower or moved, so snow outside its new bounds goes.
        pile.shed_outside(strip.x0, strip.ground, width);
        return pile;
    }
    return strip.has_taskbar ? Pile::new_taskbar(strip.x0, strip.ground, width)
                             : Pile::new_ground(strip.x0, strip.ground, width, snow);
}

// The virtual screen begins at 0, so its size is the farthest edge.
float screen_side(float first_edge, float last_edge) {
    // Edges of 0 and 1920 give 1920. A screen wholly left of the origin, from -1920 to 0, gives
    // its width of 1920 instead of 0. The result is at least 64.
    return std::max(last_edge > 0 ? last_edge : last_edge - first_edge, 64.0f);
}

void fit_screen(World& world) {
    const Rect outer = box_round(world.strips);
    world.world_width = screen_side(outer.x0, outer.x1);
    world.world_height = screen_side(outer.y0, outer.y1);

    const GlassSize glass =
        glass_size(std::max(world.world_width, outer.x1 - outer.x0), std::max(world.world_height, outer.y1 - outer.y0));
    world.frost_corners.resize(glass.width, glass.height);
    // A trial glass shows what grid the new size would give, so the real one is left untouched
    // when its rows and columns stay the same.
    FoggyGlass fresh;
    fresh.resize(glass.width, glass.height);
    if (fresh.cols != world.foggy_glass.cols || fresh.rows != world.foggy_glass.rows) {
        world.foggy_glass.resize(glass.width, glass.height);
    }
}

// Figures leave a monitor that is gone, and one above or below the main one: there is a way off it, but none back.
std::optional<Refuge> figure_refuge(const World& world, float x, float margin) {
    const MonitorStrip& main = world.strips[first_open_strip(world)];
    const MonitorStrip& here = world.strips[nearest_strip(world, x)];
    // Compares addresses within the same vector, so this asks whether both are the same strip and
    // not merely equal ones.
    if (&here != &main && are_stacked(here, main)) return refuge_on(main, x, margin);
    return refuge(world, x, margin);
}

void bring_back_fox(World& world) {
    Fox& fox = world.fox;
    // A held fox is placed by its release, which brings it onto a strip.
    if (fox.held) return;
    const std::optional<Refuge> place = figure_refuge(world, fox.x, 45 * world.character_scale);
    if (!place) return;
    fox.x = place->x;
    fox.y = place->feet(fox.y);
    fox.ride.reset();
    // A fox led by something else is moved but keeps its state and speed; the walk below would
    // interfere.
    if (fox.puppet || fox.scene_busy) return;
    fox.climb.reset();
    fox.facing = place->inward;
    fox.state = FoxState::Wander;
    // At least two seconds of walking inward, so that it doesn't turn round at the edge at once.
    fox.state_time = std::max(fox.state_time, 2.0f);
    fox.vx = 75 * place->inward;
}

void bring_back_companions(World& world) {
    for (Pet& pet : world.companions) {
        if (pet.carried) continue;
        const std::optional<Refuge> place = figure_refuge(world, pet.x, 36 * world.character_scale);
        if (!place) continue;
        pet.x = place->x;
        pet.y = place->feet(pet.y);
        pet.ground_override.reset();
        // As with the fox, a busy or reacting pet changes place but not what it does.
        if (pet.busy() || pet.reacting()) continue;
        pet.facing = place->inward;
        pet.action = PetAction::Walk;
        pet.beat_left = std::max(pet.beat_left, 1.8f);
        pet.vx = 55 * place->inward;
    }
}

// All start near the left edge, which a monitor above or below the main one may have.
void start_on_main_monitor(World& world) {
    const MonitorStrip& main = world.strips[first_open_strip(world)];
    const auto start = [&](float& x) {
        // With a main strip that begins at 400, a fox at 100 on a strip stacked with it moves to
        // 500. Things beside the main strip stay.
        if (x < main.x0 && are_stacked(world.strips[nearest_strip(world, x)], main)) x += main.x0;
    };
    for (float* x : {&world.fox.x, &world.campfire.x, &world.cocoa_mug.x}) start(*x);
    for (Pet& pet : world.companions) start(pet.x);
}

// The yeti and the penguins came before it was known which monitors show anything.
void show_first_visitors(World& world) {
    const std::vector<size_t> open = strips_with_effects(world.strips);
    // Nothing to do if no strip is open or the first open one is strip 0, where the visitors
    // already are.
    if (!world.yeti.active || open.empty() || open.front() == 0) return;
    const MonitorStrip& strip = world.strips[open.front()];
    // Keeps the relative place across the width, and returns a distance because shift_x takes one.
    // In a world 3840 wide, x 384 is a tenth of the way, so on a strip from 1920 to 3840 it
    // becomes 2112, a shift of 1728. world_width has to be fitted before this.
    const auto way_to_strip = [&](float x) { return strip.x0 + (strip.x1 - strip.x0) * x / world.world_width - x; };
    world.yeti.shift_x(way_to_strip(world.yeti.x));
    world.yeti.y = strip.ground;
    world.penguin_leader.shift_x(way_to_strip(world.penguin_leader.x));
    world.visitor_strips[VisitorStrip::Yeti] = world.visitor_strips[VisitorStrip::Penguins] = open.front();
}

}  // namespace

void set_monitor_layout(World& world, std::vector<MonitorStrip> strips) {
    std::erase_if(strips, [](const MonitorStrip& strip) { return !usable(strip); });
    // A list without one usable strip leaves the old layout in force; the code below relies on a
    // first strip.
    if (strips.empty()) return;
    if (world.layout_applied && same_ground(strips, world.strips)) {
        world.strips = std::move(strips);
        return;
    }

    // Taken before strips and piles are overwritten below.
    const std::vector<OldStripPile> old_piles = old_strip_piles(world);
    const bool snow = world.weather_effect == WeatherEffect::Snow;
    world.ground_pile = pile_for(strips.front(), old_piles, snow);
    world.strip_piles.clear();
    // The first strip's pile lives in ground_pile, so strip i has its pile at index i - 1 here.
    for (size_t i = 1; i < strips.size(); ++i) world.strip_piles.push_back(pile_for(strips[i], old_piles, snow));
    world.first_pile_is_taskbar = strips.front().has_taskbar;
    const std::vector<MonitorStrip> before = std::exchange(world.strips, std::move(strips));
    const bool first = !std::exchange(world.layout_applied, true);
    world.covers_known = false;
    // It has measured its stage on the old monitors.
    world.scene_director.drop_scene(world.companions, &world.fox);
    set_character_size(world, world.char_size_setting);
    fit_screen(world);

    // Starting places are shifted once, on the first layout, and before the figures are checked
    // for a refuge.
    if (first) {
        start_on_main_monitor(world);
        show_first_visitors(world);
    }
    bring_back_fox(world);
    bring_back_companions(world);
    settle_built_things(world, before);
    bring_back_ground_things(world);
    if (const auto place = refuge(world, world.santa_visit.x, 32); place && world.santa_visit.flying) {
        world.santa_visit.x = place->x;
    }
    for (RestingLeaf& leaf : world.ground_leaves) {
        // The leaf's index still refers to the old list, so the ground is read from there.
        const float ground = before[leaf.strip].ground;
        // A leaf that finds no strip gets one past the last index, which must not be used to look
        // up a strip; keep_leaves_on_strips runs next on the list.
        leaf.strip = landing_strip(world.strips, leaf.x, ground).value_or(world.strips.size());
    }
    keep_leaves_on_strips(world.ground_leaves, world.strips);
    // Visitors whose index is now too high go to the last strip. The list isn't empty here, so the
    // subtraction can't wrap.
    for (size_t& strip : world.visitor_strips) strip = std::min(strip, world.strips.size() - 1);
}
