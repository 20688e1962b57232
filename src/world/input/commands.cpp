/*
 * Carries out desktop commands by editing World in place: emptying it, sending the fox, starting
 * fireworks or a confetti swirl, and setting the focus timer. Clearing is split into groups that
 * empty_desktop runs together, each dropping records along with the pointer's hold on them. The
 * effects add particles up to a shared limit and queue sound cues in the world.
 */
#include "world/input/commands.h"

#include "base/random.h"
#include "world/placement.h"
#include "world/queries.h"
#include "world/unit_frame.h"

#include <algorithm>

namespace {

void clear_snow(World& world) {
    // Piles are emptied in place, so the entries for windows, icons and strips stay in their
    // containers.
    for (auto& [window, pile] : world.window_piles) pile.clear();
    for (IconCap& icon : world.icon_caps) icon.cap_pile.clear();
    world.ground_pile.clear();
    for (Pile& pile : world.strip_piles) pile.clear();
    clear_icicles(world.icicle_field);
    clear_snow_play(world);
    world.snow_lumps.clear();
    world.footprints.clear();
    world.frost_corners.refreeze();
}

void clear_leaves_and_rain(World& world) {
    world.window_leaves.clear();
    world.ground_leaves.clear();
    world.window_spots.clear();
    world.rain_drips.clear();
    world.falling_drops.clear();
}

void clear_sky(World& world) {
    world.fireworks_show.clear();
    world.shooting_stars.clear();
    NightSky& sky = world.night_sky;
    sky.fireflies.clear();
    sky.shower_left = 0;
    sky.surge_active = false;
    sky.surge_elapsed = 0;
}

void clear_toys(World& world) {
    world.festive_trees.clear();
    // held.tree is an id into the list just emptied; left set, it would name a tree that is gone.
    // The same goes for held.ledge below.
    world.held.tree.reset();
    world.treats.clear();
    world.wand_sparkles.clear();
    world.knocked_ornaments.clear();
    world.laser_dot.trail.clear();
    world.ice_ledges.clear();
    world.held.ledge.reset();
}

}  // namespace

// The held entries must go with the lists: loose_item is an index and would point past the end of
// the emptied vector, while snowball and scooped are ids without a ball.
void clear_snow_play(World& world) {
    world.snowballs.clear();
    world.loose_items.clear();
    world.hop_builds.clear();
    world.snowball_fragments.clear();
    world.snowman_looks.clear();
    world.auto_build.reset();
    world.held.loose_item.reset();
    world.held.snowball.reset();
    world.held.scooped.reset();
    world.fox_ball = {};
}

void empty_desktop(World& world) {
    clear_snow(world);
    clear_leaves_and_rain(world);
    clear_sky(world);
    clear_toys(world);
    world.santa_visit.clear();

    // The visit is ended while its plan is still set; the reset then leaves no plan behind.
    if (world.fox_plans.tree_visit) end_fox_tree_visit(world);
    world.fox_plans.tree_visit.reset();
}

void send_fox(World& world) {
    Fox& fox = world.fox;
    if (fox.held || fox.puppet || fox.scene_busy) return;
    const StripFrame strip = strip_frame(world, first_open_strip(world));
    const float scale = unit_scale(world);
    {
        // The frame lives just for this block, where the fox arrives in unit px, hence the
        // divisions by scale. Below it, fox.x is set in world px.
        const UnitFrame frame(world, fox, strip.left);
        fox.arrive(strip.width / scale, strip.ground_y / scale);
    }
    // Not where the pointer is.
    const bool from_left = world.prev_cursor.x > strip.left + strip.width / 2;
    // On a strip from 0 to 1920 at scale 1, a pointer at 1500 makes the fox start at 30 facing
    // right; a pointer at 300 makes it start at 1890 facing left.
    fox.x = from_left ? strip.left + 30 * scale : strip.left + strip.width - 30 * scale;
    fox.facing = from_left ? 1.0f : -1.0f;
    fox.state = FoxState::Dash;
    fox.state_time = 2.4f;
    for (int i = 0; i < 6 && world.particles.size() < most_particles; ++i) {
        // Puffs fly against the run: facing 1 gives a vx from -20 to -70.
        const float vx = -fox.facing * (20 + 50 * rng_unit());
        const float vy = -(30 + 60 * rng_unit());
        world.particles.push_back(
            make_burst_particle(fox.x, strip.ground_y - 2, vx, vy, source_fox_puff, world.world_time + 0.35));
    }
}

void launch_fireworks(World& world) {
    world.fireworks_show.launch_cascade(world.world_width, strip_ground_y(world, world.world_width / 2));
}

void start_snow_globe_swirl(World& world) {
    world.swirl_timer = 3.6f;
    world.sound_cues.push_back(SoundCue::Whoosh);
    world.sound_cues.push_back(SoundCue::Arpeggio);
    for (int i = 0; i < 24 && world.particles.size() < most_particles; ++i) {
        const float x = world.world_width * (0.15f + 0.7f * rng_unit());
        const float y = world.world_height * (0.25f + 0.6f * rng_unit());
        const float vx = 320 * rng_unit() - 160;
        world.particles.push_back(spawn_confetti(x, y, vx, -(120 + 140 * rng_unit())));
    }
}

void set_focus_length(World& world, uint64_t minutes) {
    constexpr uint64_t usual = 25;
    constexpr uint64_t longest = 180;
    // The limit is applied before multiplying, so a huge number can't overflow: 0 gives 1500 s, 45
    // gives 2700 s and 500 gives 10800 s.
    const auto seconds = static_cast<float>((minutes == 0 ? usual : std::min(minutes, longest)) * 60);
    world.focus = {.remaining = seconds, .total = seconds};
}

void toggle_focus_timer(World& world, bool run, uint64_t minutes) {
    if (!run) {
        // Stopping leaves total as it was.
        world.focus.remaining = 0;
        return;
    }
    set_focus_length(world, minutes);
    world.sound_cues.push_back(SoundCue::Arpeggio);
    const Fox& fox = world.fox;
    const float feet = feet_on_line(world, fox.x, fox.y);
    add_bubble(world.bubbles, fox.x, feet - 58 * unit_scale(world), 2.8f, BubbleIcon::Hourglass);
}
