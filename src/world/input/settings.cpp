/*
 * Carries a change of weather or settings into the running world. Leaving snow stashes the snowmen
 * and clears what snow has built, and coming back restores them. apply_settings sets the character
 * size first, then rebuilds the companions if species or number changed, and finally gives the
 * pets their flags, so new friends get them too.
 */
#include "base/num.h"
#include "world/glass_size.h"
#include "world/homes.h"
#include "world/input/commands.h"
#include "world/queries.h"
#include "world/unit_frame.h"
#include "world/world.h"

#include <algorithm>
#include <cmath>
#include <utility>

// What a new weather or a new choice of the user changes in the world.

namespace {

// A companion dresses for the weather.
void dress_for(Pet& pet, WeatherEffect effect) {
    // Applying the same weather again returns here, so a pet keeps its current prop.
    if (pet.weather == effect) return;
    pet.weather = effect;
    pet.beat_prop.reset();
    if (effect != WeatherEffect::Snow) pet.snow_on_head = 0;
}

void end_snow_play(World& world) {
    std::vector<SavedSnowman> snowmen = snowmen_to_save(world);
    // Saved before the clearing below. An empty result must not replace an earlier stash, or a
    // change from rain to another snowless weather would lose the snowmen.
    if (!snowmen.empty()) world.stashed_snowmen = std::move(snowmen);
    clear_snow_play(world);
    world.held.pull_origin.reset();
    world.remembered_snow.clear();
}

void leave_snow(World& world) {
    end_snow_play(world);
    fade_window_piles(world);
    clear_icicles(world.icicle_field);
    world.frost_corners.clear();
}

void enter_snow(World& world) {
    // An empty mask means that the corners were cleared or not yet made; existing frost is left as
    // it is.
    if (world.frost_corners.thaw_mask.empty()) {
        const GlassSize glass = glass_size(world.world_width, world.world_height);
        world.frost_corners = FrostCorners(glass.width, glass.height);
    }
    for (size_t i = 0; i < world.strips.size(); ++i) {
        Pile* pile = strip_pile(world, i);
        // Taskbar strips get no base of snow, and a strip may have no pile.
        if (pile && !world.strips[i].has_taskbar) pile->top_up_base();
    }
    // Snowballs already in the world block the restore, and the exchange empties the stash so the
    // same snowmen can't come back twice. The present strips stand in for the old layout, since no
    // monitor has moved.
    if (!world.stashed_snowmen.empty() && world.snowballs.empty()) {
        restore_snowmen(world, std::exchange(world.stashed_snowmen, {}));
        settle_built_things(world, world.strips);
    }
}

void replace_friends(World& world, size_t friends) {
    std::vector<Pet>& companions = world.companions;
    // Group play, scenes and stories end while their pets are still in the list; the resize below
    // destroys some of them.
    world.pet_director.group.stop(companions, &world.fox);
    world.scene_director.drop_scene(companions, &world.fox);
    for (Pet& pet : companions) pet.cancel_story();
    world.fox.release();

    // The first companion stays and the friends are made anew with its species, so the caller sets
    // that species beforehand.
    companions.resize(1);
    const StripFrame strip = strip_frame(world, 0);
    for (size_t i = 1; i <= friends; ++i) {
        companions.push_back(make_friend(static_cast<int>(i), companions.front().species, strip.left, strip.width,
                                         world.character_scale));
    }
}

}  // namespace

void set_weather(World& world, WeatherEffect effect) {
    world.weather_effect = effect;
    for (Pet& pet : world.companions) dress_for(pet, effect);
    world.particles.clear();
    if (effect == WeatherEffect::Snow) {
        enter_snow(world);
    } else {
        leave_snow(world);
    }
    world.window_leaves.clear();
    world.ground_leaves.clear();
    if (effect != WeatherEffect::Starfall) world.night_sky.shower_left = 0;
    // Rain keeps its drops and spots; other weathers clear them below.
    if (effect == WeatherEffect::Rain) return;
    world.window_spots.clear();
    world.rain_drips.clear();
    world.falling_drops.clear();
    world.lightning_flash = 0;
}

void apply_settings(World& world, const Settings& settings) {
    set_character_size(world, settings.char_size);

    const auto species = static_cast<Species>(settings.cute_pet_idx % species_count);
    const size_t friends = std::min<size_t>(settings.pet_friends, 2);
    // front() below needs at least one companion.
    if (world.companions.empty()) world.companions.emplace_back();
    // Compared before the assignment, which would make both sides equal.
    const bool same_species = world.companions.front().species == species;
    world.companions.front().species = species;
    if (!same_species || world.companions.size() != friends + 1) replace_friends(world, friends);

    // A level that isn't a finite number counts as silence.
    const float music = std::isfinite(world.music_level) ? clamp_to(world.music_level, 0, 1) : 0.0f;
    for (Pet& pet : world.companions) {
        pet.active = settings.cute_pet_on;
        pet.music_pulse = settings.music_sync;
        pet.audio_level = music;
        pet.night = is_night(world);
        dress_for(pet, settings.season);
    }
}
