/*
 * Picks a strip for a visitor and starts the visitor there. For the penguins, the plow, the train
 * and the yeti the strip is written to `world.visitor_strips`, and the figure is started inside a
 * UnitFrame with lengths divided by the unit scale. `summon_yeti` reads the stored strip again, so
 * it has to be set before the yeti's target is worked out.
 */
#include "base/num.h"
#include "platform/helpers.h"
#include "world/placement.h"
#include "world/queries.h"
#include "world/unit_frame.h"
#include "world/visitors/visits.h"

#include <algorithm>

// Visitors that are sent for.

namespace {

void send_penguins_to(World& world, size_t strip) {
    world.visitor_strips[VisitorStrip::Penguins] = strip;
    const StripFrame place = strip_frame(world, strip);
    const UnitFrame frame(world, world.penguin_leader, place.left);
    // The family counts in unit px: at a scale of 2, a strip 1920 px wide is 960 wide to it.
    spawn_penguin_family(world.penguin_leader, place.width / unit_scale(world));
}

void send_plow_to(World& world, size_t strip, const std::vector<SurfaceSpan>& snowy_tops) {
    world.visitor_strips[VisitorStrip::Snowplow] = strip;
    const StripFrame place = strip_frame(world, strip);
    const float unit = 1 / unit_scale(world);
    const std::vector<SurfaceSpan> targets =
        collect_surfaces_in_band(snowy_tops, place.left, place.width, place.left, unit);
    const UnitFrame frame(world, world.snowplow, place.left);
    world.snowplow.enter(place.width * unit, place.ground_y * unit, targets);
}

struct DeepSnow {
    size_t strip = 0;
    float depth = 0;  // px on average
};

DeepSnow deepest_snow(const World& world) {
    DeepSnow deepest{first_open_strip(world), 0};
    for (const size_t strip : strips_with_effects(world.strips)) {
        const Pile* pile = strip_pile(world, strip);
        // A strip without columns is passed over, which also keeps the average below from dividing
        // by zero.
        if (!pile || pile->heights.empty()) continue;
        const float depth = pile->snow() / static_cast<float>(pile->heights.size());
        // With equal depth the later strip wins, and a bare strip with a pile replaces the first
        // open one at depth 0. Without any pile the first open strip stays.
        if (depth >= deepest.depth) deepest = {strip, depth};
    }
    return deepest;
}

// He isn't while the monitor that he is on shows nothing.
bool yeti_is_in_sight(const World& world) {
    const size_t strip = visitor_strip(world, VisitorStrip::Yeti);
    return world.yeti.active && !world.strips[strip].excluded;
}

// Where the yeti comes to when he isn't there yet.
size_t yeti_strip(const World& world) {
    return world.fox.present ? nearest_strip(world, world.fox.x) : first_open_strip(world);
}

void bring_yeti(World& world) {
    const size_t strip = yeti_strip(world);
    world.visitor_strips[VisitorStrip::Yeti] = strip;
    const StripFrame place = strip_frame(world, strip);
    const float unit = 1 / unit_scale(world);
    const UnitFrame frame(world, world.yeti, place.left);
    world.yeti.enter(place.width * unit, place.ground_y * unit);
}

// On the fox's side where there is more room.
void place_beside_fox(World& world) {
    // Works in desktop px, after the frame in `bring_yeti` has ended, so the unit lengths are
    // multiplied by the scale here.
    const float scale = unit_scale(world);
    const StripFrame place = strip_frame(world, world.visitor_strips[VisitorStrip::Yeti]);
    const float fox_x = world.fox.x;
    const float side = fox_x > place.left + place.width / 2 ? -1.0f : 1.0f;
    // On a very narrow strip the right limit is still 60 units from the left edge, so it can't
    // fall below the left limit of 48.
    const float right = place.left + std::max(60 * scale, place.width - 48 * scale);
    // On a strip from 0 to 1920 at scale 1, a fox at 1200 is right of the middle, so the yeti
    // comes to 1200 - 175 = 1025.
    world.yeti.x = clamp_to(fox_x + 175 * side * scale, place.left + 48 * scale, right);
}

}  // namespace

void send_penguins(World& world) {
    send_penguins_to(world, first_open_strip(world));
}

void start_snowplow(World& world) {
    constexpr float deep = 22;
    const DeepSnow deepest = deepest_snow(world);
    const std::vector<SurfaceSpan> tops = tops_worth_plowing(world);
    // Snow deeper than 22 px on average goes first, and the plow then gets no window tops. The
    // check for empty `tops` also guards the dereference of `min_element` in the other branch.
    if (deepest.depth > deep || tops.empty()) {
        send_plow_to(world, deepest.strip, {});
    } else {
        // y grows downwards, so the smallest `top` is the highest window; its middle decides the
        // strip.
        const SurfaceSpan& highest = *std::min_element(
            tops.begin(), tops.end(), [](const SurfaceSpan& a, const SurfaceSpan& b) { return a.top < b.top; });
        send_plow_to(world, nearest_strip(world, (highest.left + highest.right) / 2), tops);
    }
    world.plow_cooldown = 90;
}

void start_train(World& world) {
    const size_t strip = first_open_strip(world);
    world.visitor_strips[VisitorStrip::Train] = strip;
    const StripFrame place = strip_frame(world, strip);
    const float unit = 1 / unit_scale(world);
    const UnitFrame frame(world, world.train, place.left);
    world.train.start(place.width * unit, place.ground_y * unit, world.sound_cues);
}

void summon_yeti(World& world) {
    // A yeti in sight stays on its strip and where it is. One that is active on an excluded strip
    // is brought in anew.
    if (!yeti_is_in_sight(world)) {
        bring_yeti(world);
        if (world.fox.present) place_beside_fox(world);
    }
    const StripFrame place = strip_frame(world, world.visitor_strips[VisitorStrip::Yeti]);
    const float target = world.fox.present ? world.fox.x : place.left + place.width / 2;
    const UnitFrame frame(world, world.yeti, place.left);
    // The target is counted from the strip's left in unit px: a fox at 1200 on a strip that begins
    // at 200 is at 500 with a scale of 2.
    world.yeti.start_approach((target - place.left) / unit_scale(world));
}

void start_showcase_visit(World& world) {
    if (!yeti_is_in_sight(world)) bring_yeti(world);
    world.yeti.start_snowball_play();
}

void call_santa(World& world) {
    constexpr float four_hours = 14400;
    SantaVisit& santa = world.santa_visit;
    santa.ground = strip_frame(world, first_open_strip(world)).ground_y;
    santa.start(world.world_width, world.world_height);
    // The timer is only ever raised: 600 s becomes 14400, while 20000 s stays.
    world.santa_timer = std::max(world.santa_timer, four_hours);
    world.santa_called_at = unix_now();
    world.desktop_changed = true;
    world.sound_cues.push_back(SoundCue::Arpeggio);
}

void call_all_visitors(World& world) {
    const size_t strip = first_open_strip(world);
    const StripFrame place = strip_frame(world, strip);
    const float unit = 1 / unit_scale(world);
    world.fox.present = true;
    {
        // The block ends the fox's frame before the other visitors are started.
        const UnitFrame frame(world, world.fox, place.left);
        world.fox.arrive(place.width * unit, place.ground_y * unit);
    }
    send_penguins_to(world, strip);
    world.santa_visit.start(world.world_width, world.world_height);
    send_plow_to(world, strip, {});
    world.fireworks_show.launch_cascade(world.world_width, world.world_height);
    world.shooting_stars.push_back({.x = 0.18f * world.world_width, .y = 48, .vx = 520, .vy = 145, .life = 1.5f});
    world.swirl_timer = 2.4f;
    world.sound_cues.push_back(SoundCue::Arpeggio);
}
