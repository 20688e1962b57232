/*
 * Moves everything in the world to its new coordinates when the display changes, by k x + dx and k
 * y + dy. remap_world builds the Remap, and if it is valid and large enough to matter, hands it to
 * one helper per group of things; the world is resized afterwards in any case. Each stored place
 * must be converted exactly once, so a new field with a position needs a line in just one of the
 * helpers. Places on the screen get scale and shift, distances from a window only the scale, and
 * speeds are left alone.
 */
#include "world/ground_things.h"

#include <cmath>

// A ratio of 0 would pile everything up in one point and a negative one would mirror it, so both
// are refused along with NaN and infinity.
bool Remap::usable() const {
    return std::isfinite(dx) && std::isfinite(dy) && std::isfinite(k) && k > 0;
}

// Ignores rounding noise: a shift of exactly 0.5 px does not count, and a ratio off by 0.0001 is
// under 0.2 px across 1920.
bool Remap::noticeable() const {
    return std::fabs(dx) > 0.5f || std::fabs(dy) > 0.5f || std::fabs(k - 1) > 0.0001f;
}

void Remap::snowmen(std::vector<SavedSnowman>& kept) const {
    for (SavedSnowman& snowman : kept) {
        snowman.x = new_x(snowman.x);
        // An unset ground stays unset instead of becoming a height of its own.
        if (snowman.ground) snowman.ground = new_y(*snowman.ground);
    }
}

// Corner first, then the length: a pile from 400 with width 600 at ratio 0.5 starts at 200 and is
// 300 wide, so it still ends with its window at 500. Stretching is skipped for a mere shift.
void Remap::snow(Pile& pile) const {
    place(pile.x0, pile.top_y);
    if (std::fabs(k - 1) > 0.0001f && !pile.heights.empty()) pile.stretch(k);
}

namespace {

void move_fox(Fox& fox, const Remap& remap) {
    // The fox is shifted by a difference, so what shift_x carries along keeps its distance in px.
    // An x that is not finite gives no usable difference and is left as it is.
    const float shift = remap.new_x(fox.x) - fox.x;
    if (std::isfinite(shift)) fox.shift_x(shift);
    // A y of 0 means on the ground and must not turn into dy, hence raise and not new_y.
    remap.raise(fox.y);
    fox.ride_top = remap.new_y(fox.ride_top);
    if (fox.climb) fox.climb->top = remap.new_y(fox.climb->top);
}

void move_companion(Pet& pet, const Remap& remap) {
    pet.shift_x(remap.new_x(pet.x) - pet.x);
    remap.raise(pet.y);
    pet.perch_top = remap.new_y(pet.perch_top);
    if (pet.climb) pet.climb->top = remap.new_y(pet.climb->top);
    if (pet.ground_override) pet.ground_override = remap.new_y(*pet.ground_override);
}

void move_santa(SantaVisit& santa, const Remap& remap) {
    remap.place(santa.x, santa.y);
    remap.place(santa.parcel_x, santa.parcel_y);
    remap.place(santa.card_anchor_x, santa.card_anchor_y);
    remap.place(santa.wish_x, santa.wish_y);
    remap.place(santa.orb_x, santa.orb_y);
    remap.place(santa.dive_x, santa.dive_y);
    // These two pairs do not belong together; place simply takes an x and a y, and each of the
    // four is converted once.
    remap.place(santa.drop_x, santa.cruise_y);
    remap.place(santa.reply_x, santa.wish_target_y);
    santa.ground = remap.new_y(santa.ground);
}

// What snowmen have lost, and those that are still being built.
void move_snowman_parts(World& world, const Remap& remap) {
    remap.places(world.loose_items);
    remap.places(world.snow_lumps);
    remap.places(world.stolen_heads);
    // Takes both kinds of build, which are different types with the same two fields.
    const auto move_build = [&remap](auto& build) {
        build.start_x = remap.new_x(build.start_x);
        build.target_x = remap.new_x(build.target_x);
    };
    for (SnowmanHopBuild& build : world.hop_builds) move_build(build);
    // Everything below is for the automatic build alone.
    if (!world.auto_build) return;
    move_build(*world.auto_build);
    remap.place(world.auto_build->hop_from.x, world.auto_build->hop_from.y);
}

void move_surfaces(World& world, const Remap& remap) {
    // The second list has to move too, or it would keep coordinates of the old display.
    for (std::vector<MonitorStrip>* strips : {&world.strips, &world.home_strips}) {
        for (MonitorStrip& strip : *strips) {
            remap.place(strip.x0, strip.y0);
            remap.place(strip.x1, strip.y1);
            strip.ground = remap.new_y(strip.ground);
        }
    }
    remap.snow(world.ground_pile);
    for (Pile& pile : world.strip_piles) remap.snow(pile);
    for (auto& [window, pile] : world.window_piles) remap.snow(pile);
    // Covers worked out for the old coordinates no longer fit.
    world.covers_known = false;
    for (auto& [window, rect] : world.window_last_rects) remap.rect(rect);
    for (IceLedge& ledge : world.ice_ledges) {
        remap.place(ledge.x_min, ledge.y);
        ledge.x_max = remap.new_x(ledge.x_max);
        remap.places(ledge.points);
    }
    for (IconCap& icon : world.icon_caps) {
        remap.rect(icon.rect);
        remap.snow(icon.cap_pile);
    }
    for (Rect& icon : world.icon_rects) remap.rect(icon);
    // Only x, because the y of a resting leaf is an offset and not a place on the screen.
    for (RestingLeaf& leaf : world.ground_leaves) leaf.x = remap.new_x(leaf.x);

    // These count from the left edge of their window.
    const auto spread = [&remap](auto& lists) {
        // No dx here, since the window has already moved by it: an icicle 580 px from the edge
        // hangs at 290 when the ratio is 0.5.
        for (auto& [window, list] : lists)
            for (auto& item : list) item.x *= remap.k;
    };
    spread(world.icicle_field.rows);
    spread(world.window_leaves);
    spread(world.window_spots);
}

}  // namespace

void remap_world(World& world, float dx, float dy, float ratio, float width, float height) {
    const Remap remap{dx, dy, ratio};
    if (remap.usable() && remap.noticeable()) {
        move_fox(world.fox, remap);
        for (Pet& pet : world.companions) move_companion(pet, remap);
        move_ground_things(world, remap);
        move_snowman_parts(world, remap);
        remap.snowmen(world.stashed_snowmen);
        move_santa(world.santa_visit, remap);
        remap.places(world.particles);
        remap.places(world.wand_sparkles);
        remap.places(world.shooting_stars);
        remap.places(world.bubbles);
        remap.places(world.footprints);
        move_surfaces(world, remap);
    }
    // Runs for unusable and tiny changes as well, because the size may be new all the same. It
    // comes last so that it finds the strips and piles in new coordinates.
    world.resize(width, height);
}
