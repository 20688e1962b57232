/*
 * Turns the state of the world into a pace: a level and the time between two pictures. world_pace
 * asks the questions from the most to the least demanding and stops at the first yes: something
 * lively, something that stirs, somebody present, nothing at all. The helpers only read the world
 * and the settings, so the answer holds for this moment and has to be asked for again after a
 * change. A new kind of movement must be added to one of them, or it is shown too rarely.
 */
#include "config/weather.h"
#include "world/queries.h"
#include "world/world.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

// How often the world needs a new picture.

namespace {

constexpr uint64_t slow_period_ms = 40;
constexpr uint64_t resting_period_ms = 84;
constexpr uint64_t still_period_ms = 140;

template <typename T>
bool one_of(T value, std::initializer_list<T> list) {
    return std::find(list.begin(), list.end(), value) != list.end();
}

// The limits are strict and ignore direction: a walk at exactly 75 or -75 is still slow.
bool is_fast(float vx, float vy) {
    return std::fabs(vx) > 75 || std::fabs(vy) > 15;
}
bool is_moving(float vx, float vy) {
    return std::fabs(vx) > 0.5f || std::fabs(vy) > 0.5f;
}

bool weather_is_lively(const World& world, const Settings& settings) {
    // These two cases count even without a single particle. The settings for speed, wind and
    // amount further down matter only while there are particles to move.
    if (traits_of(settings.season).restless) return true;
    if (settings.season == WeatherEffect::Aurora && settings.music_sync) return true;
    if (world.particles.empty()) return false;
    return settings.speed > 0.65f || std::fabs(settings.wind) > 0.45f || settings.amount > 0.8f ||
           std::any_of(world.particles.begin(), world.particles.end(), [](const Particle& particle) {
               return std::fabs(particle.vx) > 110 || particle.fall_speed > 175;
           });
}

bool sky_is_lively(const World& world) {
    const FireworksShow& show = world.fireworks_show;
    return world.swirl_timer > 0 || world.lightning_flash > 0.01f || !world.shooting_stars.empty() ||
           world.night_sky.surge_active || show.countdown_active || show.show_left > 0 || !show.queued.empty() ||
           !show.rockets.empty() || !show.shells.empty() || !show.sparks.empty() || !show.glows.empty() ||
           !show.smoke.empty();
}

bool snow_is_lively(const World& world) {
    // Most of these lists hold things that are on the move or fading, so one entry is enough.
    // Snowballs and loose items stay in their lists at rest, which is why they are looked at one
    // by one.
    return world.pile_clear_timer > 0 || !world.wand_sparkles.empty() || !world.snowball_fragments.empty() ||
           !world.knocked_ornaments.empty() || !world.icicle_field.falling.empty() ||
           !world.icicle_field.drips.empty() || !world.ripples.empty() || !world.rain_drips.empty() ||
           !world.falling_drops.empty() || !world.hop_builds.empty() || world.auto_build.has_value() ||
           !world.snowman_wobbles.empty() ||
           std::any_of(world.snowballs.begin(), world.snowballs.end(),
                       [](const Snowball& ball) {
                           return ball.held || ball.airborne || ball.on_nose || ball.building || ball.pop_state ||
                                  std::fabs(ball.vx) > 0.5f || std::fabs(ball.squash) > 0.01f;
                       }) ||
           std::any_of(world.loose_items.begin(), world.loose_items.end(),
                       [](const LooseItem& item) { return !item.resting; });
}

bool toys_are_lively(const World& world) {
    const Slingshot& slingshot = world.slingshot;
    // Pellets, recoil and popup left over from a slingshot that has been disabled don't keep the
    // pace up.
    const bool shooting = slingshot.enabled && (!slingshot.pellets.empty() || slingshot.recoil_time > 0 ||
                                                slingshot.popup_time > 0 || slingshot.state != TargetState::Hanging);
    return shooting || world.focus.remaining > 0 || !world.treats.empty() || world.laser_dot.was_on ||
           world.tree_menu.state != TreeMenuState::Closed || world.tip.has_value() || !world.bubbles.empty() ||
           anything_held(world);
}

// Santa's card and parcel; his sleigh is a visitor.
bool post_is_lively(const SantaVisit& santa) {
    return santa.state != SantaCard::None || santa.orb_active || santa.parcel_open > 0 ||
           (santa.parcel_active && !santa.parcel_landed);
}

bool fox_is_lively(const Fox& fox) {
    using enum FoxState;
    return fox.present &&
           (fox.held || is_fast(fox.vx, fox.vy) ||
            one_of(fox.state, {Dash, Flee, Leap, Tossed, Dangle, Fall, Land, BounceLookingBack, Bounce, SlideOff}));
}

bool is_lively(const Pet& pet) {
    using enum PetAction;
    return pet.active && (pet.carried || is_fast(pet.vx, pet.vy) ||
                          one_of(pet.action, {Hop, Digging, Sprawl, Shaking, Bound, Jiggle, Dangle, Skid, Tumble}));
}

bool is_awake(const Pet& pet) {
    using enum PetAction;
    // A pet is at rest only if it stands still in one of the three quiet actions and is neither
    // busy nor showing an emote or a bubble. Anything else makes it awake.
    return pet.active && (is_moving(pet.vx, pet.vy) || !one_of(pet.action, {Attend, LieAwake, Sleep}) || pet.busy() ||
                          pet.emote_kind != EmoteKind::None || pet.bubble.has_value());
}

// Slow changes that a few pictures a second show well enough.
bool something_stirs(const World& world, const Settings& settings) {
    // These count by being there, moving or not: a lone tree or a burning fire keeps the pace at
    // the slow period.
    if (!world.particles.empty() || settings.fairy_lights || settings.season == WeatherEffect::Aurora ||
        !world.festive_trees.empty() || world.campfire.enabled || world.cocoa_mug.enabled || world.slingshot.enabled ||
        !world.footprints.empty() || !world.snow_lumps.empty()) {
        return true;
    }
    if (std::any_of(world.window_piles.begin(), world.window_piles.end(),
                    [](const auto& entry) { return entry.second.unsettled; })) {
        return true;
    }
    const FrostCorners& frost = world.frost_corners;
    // The frost counts as arrived within 0.005 of its target. Waiting for equal floats could hold
    // the pace up long after the change can be seen.
    if (settings.season == WeatherEffect::Snow && settings.frosty_corners &&
        std::fabs(frost.opacity - frost.target_opacity) > 0.005f) {
        return true;
    }
    const Fox& fox = world.fox;
    if (fox.present && (is_moving(fox.vx, fox.vy) || !one_of(fox.state, {FoxState::Idle, FoxState::Sleep})))
        return true;
    return std::any_of(world.companions.begin(), world.companions.end(), is_awake);
}

}  // namespace

// The fixed periods are lower bounds, so a caller who asks for less gets no more than asked. With
// 28 the answers are 28, 40, 84 and 140 from lively to still; with 200 all four stay at 200.
WorldPace world_pace(const World& world, const Settings& settings, uint64_t period_ms) {
    const bool acting = is_greeting(world) || world.scene_director.running() || any_visitor_out(world);
    if (acting || settings.fireworks || world.foggy_glass.fade > 0.015f || weather_is_lively(world, settings) ||
        sky_is_lively(world) || snow_is_lively(world) || toys_are_lively(world) || post_is_lively(world.santa_visit) ||
        fox_is_lively(world.fox) || std::any_of(world.companions.begin(), world.companions.end(), is_lively)) {
        return {0, period_ms};
    }
    if (something_stirs(world, settings)) return {1, std::max(period_ms, slow_period_ms)};
    const bool somebody_there = world.fox.present || std::any_of(world.companions.begin(), world.companions.end(),
                                                                 [](const Pet& pet) { return pet.active; });
    return somebody_there ? WorldPace{1, std::max(period_ms, resting_period_ms)}
                          : WorldPace{2, std::max(period_ms, still_period_ms)};
}

bool any_visitor_out(const World& world) {
    return world.penguin_leader.family_active() || world.snowplow.active || world.santa_visit.flying ||
           world.train.active || world.fishing_spot.active || world.yeti.active;
}
