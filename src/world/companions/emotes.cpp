/*
 * Swaps an emote that would merely repeat the one before it, and turns weather styles, sparkles
 * and splashes into particles. show_emote compares a request with the emote on show, or with the
 * last one if none is up, and asks choose_emote for another when they match and nothing justifies
 * the repeat. The particle functions append to the caller's lists, and scatter_sparkles and splash
 * draw their spread from pet.rng, so each bit they make moves that generator on.
 */
#include "world/companions/behaviour.h"

#include <array>
#include <tuple>

// What a companion shows above its head, and the bits that fly around it.

namespace {

using enum EmoteKind;

// Stands for the favourite thing of a species.
constexpr EmoteKind favourite = None;

// What may be shown in place of an emote that was just there.
using Replacements = std::array<EmoteKind, 5>;
constexpr Replacements for_a_thing{Star, Heart, Note, Snowflake, Question};
// Indexed by the enum value of the repeated kind, so the order of the rows must follow EmoteKind.
// Kinds past the last row use `for_a_thing`.
constexpr std::array<Replacements, 7> replacements{{
    {Exclaim, Star, Snowflake, favourite, Note},
    {Question, Star, Note, favourite, Heart},
    {Note, Star, favourite, Snowflake, Question},
    for_a_thing,
    for_a_thing,
    {Snowflake, Note, Heart, favourite, Question},
    {Heart, Star, favourite, Snowflake, Question},
}};

// From -0.5 to 0.5 over a row of `count`.
float place_in_row(int i, int count) {
    // A row of one sits in the middle, which also avoids dividing by zero. With 5 in the row, i =
    // 1 gives 1/4 - 0.5 = -0.25.
    return count > 1 ? static_cast<float>(i) / static_cast<float>(count - 1) - 0.5f : 0.0f;
}

Particle effect_particle(WeatherEffect style, Vec2 place, Vec2 velocity) {
    switch (style) {
        case WeatherEffect::Snow:
        case WeatherEffect::Aurora:
            return make_burst_particle(place.x, place.y, velocity.x, velocity.y, source_puff, 0);
        case WeatherEffect::Rain:
            return spawn_streak(place.x, place.y, velocity.x, velocity.y);
        case WeatherEffect::Sakura:
        case WeatherEffect::Autumn: {
            const auto spawn = style == WeatherEffect::Sakura ? spawn_petal : spawn_leaf;
            Particle leaf = spawn(place.x, place.y, 0.85f, 0.9f);
            // The spawner takes no velocity, so the wanted one is written over its result.
            leaf.vx = velocity.x;
            leaf.fall_speed = velocity.y;
            return leaf;
        }
        default:
            return spawn_confetti(place.x, place.y, velocity.x, velocity.y);
    }
}

}  // namespace

void Pet::show_emote(EmoteKind kind, uint8_t variant, float seconds) {
    const bool shown = emote_kind != None;
    const EmoteKind before = shown ? emote_kind : last_emote_kind;
    const uint8_t variant_before = shown ? emote_variant : last_emote_variant;
    // A countdown repeats its kind with a new variant, and that must not be swapped away.
    const bool counts_on = kind == Count && variant != variant_before;
    const bool means_it =
        in_scene || carried || red_dot_active ||
        (interjected && (interjected->beat == Beat::ChaseTreat || interjected->beat == Beat::WelcomeBack));
    if (kind == before && kind != None && !counts_on && !means_it)
        std::tie(kind, variant) = choose_emote(kind, variant);
    emote_kind = kind;
    emote_variant = variant;
    emote_age = 0;
    emote_duration = seconds;
}

std::pair<EmoteKind, uint8_t> Pet::choose_emote(EmoteKind kind, uint8_t variant) {
    const auto row = static_cast<size_t>(kind);
    const Replacements& others = row < replacements.size() ? replacements[row] : for_a_thing;
    // Each call starts one place further along the row: a counter of 7 begins at 7 % 5 = 2 and
    // wraps round.
    const size_t first = emote_counter++;
    for (size_t i = 0; i < others.size(); ++i) {
        EmoteKind other = others[(first + i) % others.size()];
        // Resolved before the comparison, since the species' favourite may itself be the kind to
        // avoid.
        if (other == favourite) other = companion_profile(species).favourite;
        if (other != kind && other != last_emote_kind) return {other, variant};
    }
    return {kind == Star ? Note : Star, variant};
}

void spawn_pet_effect(WeatherEffect style, Vec2 place, Vec2 velocity, std::vector<Particle>& particles) {
    particles.push_back(effect_particle(style, place, velocity));
}

void scatter_sparkles(Pet& pet, Vec2 place, int count, std::vector<Particle>& particles) {
    for (int i = 0; i < count; ++i) {
        // The place in the row fans the sparkles out and the roll only loosens it. With 3 sparkles
        // and rolls of 0.5, the speeds are -47.5, 0 and 47.5.
        const float vx = place_in_row(i, count) * 95 + (roll(pet.rng) - 0.5f) * 35;
        const float vy = -(roll(pet.rng) * 55 + 35);
        const float x = place.x + (roll(pet.rng) - 0.5f) * 14;
        Particle sparkle = spawn_confetti(x, place.y, vx, vy);
        sparkle.size = roll(pet.rng) * 1.6f + 3.2f;
        particles.push_back(sparkle);
    }
}

void splash(Pet& pet, float y, int count, SoundCue cue, std::vector<Particle>& particles, std::vector<SoundCue>& cues) {
    for (int i = 0; i < count; ++i) {
        const float side = place_in_row(i, count);
        const float x = pet.x + side * 18 + (roll(pet.rng) - 0.5f) * 4;
        // `side` widens both the start and the speed, so the outer streaks fly outwards.
        const float vx = (roll(pet.rng) - 0.5f) * 30 + side * 115;
        const float vy = -(roll(pet.rng) * 68 + 48);
        particles.push_back(spawn_streak(x, y - 2, vx, vy));
    }
    cues.push_back(cue);
}
