/*
 * Holds the fixed tables that give each species its name, description, story and idle beats, and
 * makes new friends from them. A species is turned into an index first, and that index picks the
 * row in both the profiles and the species names, so the two tables must keep the same order as
 * Species. make_friend uses the same index to pick a friend's species, then spreads place, clocks
 * and random seeds by the friend's number.
 */
#include "base/num.h"
#include "world/cute_pets/pet.h"

#include <algorithm>
#include <array>

// Who the companions are: names, stories, and what else they like to do.

namespace {

using enum Beat;
using enum EmoteKind;

// clang-format off
constexpr StoryStep pip_story[]{
    {Wander, {}, 4}, {Think, Fish, 2.2f}, {Search, {}, 4.5f}, {Pout, {}, 1.4f}, {Search, {}, 3}, {Dig, Fish},
    {Celebrate, {}, 2}, {BellySlide}, {Munch, {}, 2.2f}, {Groom, {}, 2}, {Stretch}, {Nap, {}, 6},
};
// The idle lists name no emote and leave out Wander, Think, Search, Dig and Nap, which belong to
// the stories. Groom and BellyUp are in each of them.
constexpr StoryStep pip_idle[]{
    {BellySlide}, {Groom, {}, 2}, {Shake}, {Stretch}, {BellyUp, {}, 2.2f}, {Wobble}, {Binky},
};

// Each story opens with Wander and closes with Nap. Values left out of a step take the defaults of
// StoryStep.
constexpr StoryStep yuki_story[]{
    {Wander, {}, 3.5f}, {Think, Snowflake, 2}, {CatchFlakes, {}, 6.5f}, {Sneeze}, {Think, {}, 1.4f}, {Pounce}, {Shake},
    {Groom, {}, 2.2f}, {Wander, {}, 3}, {Scratch, {}, 1.6f}, {Nap, {}, 5},
};
constexpr StoryStep yuki_idle[]{
    {Pounce}, {TailChase}, {Groom, {}, 2}, {Scratch, {}, 1.5f}, {Shake}, {Binky}, {BellyUp, {}, 2.2f},
};

constexpr StoryStep mochi_story[]{
    {Wander, {}, 3.5f}, {Think, Fish, 2}, {Search, {}, 4}, {RedDotMadness}, {HuntCursor}, {Pout, {}, 2.2f},
    {Think, Heart, 1.8f}, {SeekCursor, {}, 6}, {BottleBrushStartle}, {Groom, {}, 2.4f}, {BellyUp, {}, 3}, {Stretch},
    {Nap, {}, 6},
};
constexpr StoryStep mochi_idle[]{
    {RedDotMadness}, {BottleBrushStartle}, {HuntCursor}, {Groom, {}, 2.2f}, {Stretch}, {BellyUp, {}, 2.5f},
    {Scratch, {}, 1.6f}, {Pounce}, {Binky},
};

// Think and Dig name the same thing, here Bone, with a Search between them. The other stories with
// a Dig do likewise, so changing one emote means changing both.
constexpr StoryStep kuro_story[]{
    {Wander, {}, 3}, {Think, Bone, 1.8f}, {Search, {}, 4.5f}, {Dig, Bone}, {Zoomies, {}, 3.5f}, {TailChase},
    {Scratch, {}, 1.8f}, {BellyUp, {}, 2.5f}, {Nap, {}, 5},
};
constexpr StoryStep kuro_idle[]{
    {TailChase}, {Zoomies, {}, 2.5f}, {Groom, {}, 1.8f}, {Scratch, {}, 1.8f}, {BellyUp, {}, 2.5f}, {Sneeze}, {Binky},
};

constexpr StoryStep bun_bun_story[]{
    {Wander, {}, 3}, {Think, Carrot, 2}, {Search, {}, 3.5f}, {Dig, Carrot}, {Munch, {}, 3}, {Groom, {}, 2.2f}, {Binky},
    {Shake}, {Nap, {}, 5},
};
constexpr StoryStep bun_bun_idle[]{
    {Binky}, {Groom, {}, 2.2f}, {Stretch}, {Shake}, {Sneeze}, {BellyUp, {}, 2}, {Zoomies, {}, 2.2f},
};

constexpr StoryStep bjorn_story[]{
    {Wander, {}, 3.5f}, {Think, Fish, 2.4f}, {Search, {}, 3}, {Dig, Fish}, {Celebrate, {}, 1.4f}, {RunawaySnowball},
    {Munch, {}, 2}, {BellyUp, {}, 3.5f}, {Stretch}, {Nap, {}, 8},
};
// RunawaySnowball is one of the beats in which wear_snow leaves the snow on its head alone while
// it rolls.
constexpr StoryStep bjorn_idle[]{
    {RunawaySnowball}, {BellyUp, {}, 3}, {Groom, {}, 2}, {Stretch}, {Scratch, {}, 1.8f}, {Wobble}, {Shake}, {Sneeze},
};

constexpr StoryStep twinkle_story[]{
    {Wander, {}, 3}, {Think, Star, 2}, {Fly}, {Wobble}, {AntlerSnowShake}, {Pout, {}, 1}, {Fly}, {Shake},
    {Think, Star, 1.2f}, {Fly, Exclaim}, {Binky}, {Groom, {}, 1.8f}, {Nap, {}, 5},
};
constexpr StoryStep twinkle_idle[]{
    {AntlerSnowShake}, {Wobble}, {Groom, {}, 1.8f}, {Binky}, {Shake}, {Stretch}, {Sneeze}, {BellyUp, {}, 2},
};

constexpr StoryStep spike_story[]{
    {Wander, {}, 3.5f}, {Think, Acorn, 2}, {Search, {}, 3}, {RollBall}, {AcornNoseBalance}, {Search, {}, 2.5f},
    {Dig, Acorn}, {Celebrate, {}, 1.4f}, {Munch, {}, 1.8f}, {Groom, {}, 1.8f}, {Stretch}, {Nap, {}, 6},
};
constexpr StoryStep spike_idle[]{
    {AcornNoseBalance}, {RollBall}, {Groom, {}, 1.8f}, {Shake}, {Stretch}, {Sneeze}, {BellyUp, {}, 2.2f}, {Wobble},
};

// FireTry comes three times, and only the last one carries Exclaim. Fly is used the same way in
// the story of Twinkle.
constexpr StoryStep ember_story[]{
    {Wander, {}, 3}, {Think, Flame, 2}, {FireTry}, {Pout, {}, 1.3f}, {TinyHoverPlop}, {FireTry}, {Think, Flame, 1},
    {FireTry, Exclaim}, {Celebrate, {}, 1.6f}, {Hiccups}, {TailChase}, {Groom, {}, 1.8f}, {Nap, {}, 5},
};
constexpr StoryStep ember_idle[]{
    {TinyHoverPlop}, {Hiccups}, {TailChase}, {Groom, {}, 1.8f}, {BellyUp, {}, 2.5f}, {Pounce}, {Binky}, {Shake},
};

constexpr StoryStep dot_story[]{
    {Wander, {}, 3}, {Sing, {}, 4}, {Think, Flower, 1.8f}, {Search, {}, 3}, {Dig, Flower}, {Binky}, {RolyPolyBootKick},
    {Shake}, {Groom, {}, 2}, {Sing, {}, 3}, {Nap, {}, 5},
};
constexpr StoryStep dot_idle[]{
    {RolyPolyBootKick}, {Groom, {}, 2}, {Shake}, {Binky}, {Stretch}, {BellyUp, {}, 2}, {Wobble}, {Sneeze},
};

constexpr StoryStep pebble_story[]{
    {Wander, {}, 3.5f}, {Think, Heart, 1.8f}, {Celebrate, {}, 2}, {Think, Fish, 2}, {Search, {}, 3.5f}, {Dig, Fish},
    {Celebrate, {}, 1.8f}, {BellySlide}, {Munch, {}, 2.2f}, {BellyUp, {}, 2.4f}, {Stretch}, {Nap, {}, 6},
};
constexpr StoryStep pebble_idle[]{
    {BellySlide}, {BellyUp, {}, 2.4f}, {Groom, {}, 2}, {Stretch}, {Shake}, {Wobble}, {Binky}, {RollBall},
};

// Rows are found by position: the first here goes with the first entry of species_names, and so
// on. A new species needs a row at the same place in both, since a missing name would still
// compile and stay empty. The two numbers at the end of a row are told apart only by their order.
constexpr std::array<CompanionProfile, species_count> profiles{{
    {"Pip", "Pip lost his lunch fish in the snow. He searches, digs it up, celebrates with a big belly-slide, then "
            "naps on a full tummy.",
     pip_story, pip_idle, 0.85f, 0.8f},
    {"Yuki", "Yuki the snow fox catches snowflakes on her nose (achoo!), then hears something under the snow and dives "
             "in head-first.",
     yuki_story, yuki_idle, 1.15f, 1.1f},
    {"Mochi", "Mochi chases an imaginary red dot, spooks at snowflakes, hunts your mouse pointer, sulks, then rolls "
              "over begging for cuddles.",
     mochi_story, mochi_idle, 0.95f, 1.0f},
    {"Kuro", "Kuro buried a bone somewhere. Sniff, sniff... found it! Cue the zoomies, a tail chase and a very dizzy "
             "pup.",
     kuro_story, kuro_idle, 1.2f, 1.05f},
    {"Bun-Bun", "Bun-Bun dreams of carrots. She hops around, digs one up, munches it and does happy twisty binky "
                "jumps.",
     bun_bun_story, bun_bun_idle, 1.0f, 1.3f},
    {"Bjorn", "Bjorn goes ice-fishing, tumbles after a runaway snowball, rolls on his back with joy and naps right "
              "after.",
     bjorn_story, bjorn_idle, 0.7f, 0.7f},
    {"Twinkle", "Twinkle shakes snow off her antlers, wobbles on ice, faceplants... then takes one magical leap!",
     twinkle_story, twinkle_idle, 1.05f, 1.2f},
    {"Spike", "Spike balances an acorn on his snout, curls into a spiky ball when startled, then naps.",
     spike_story, spike_idle, 0.8f, 0.8f},
    {"Ember", "Ember hovers with tiny wing-flaps, practices breathing fire, and gets smoky hiccups!",
     ember_story, ember_idle, 1.0f, 1.1f},
    {"Dot", "Dot sings while waddling, tips over kicking her red boots fast, finds a flower and laughs.",
     dot_story, dot_idle, 0.95f, 1.0f},
    {"Pebble", "Pebble the baby harp seal scoots across the ice, digs up a tasty fish, does joyful belly-slides and "
               "happy hops, then curls up for a cozy snow nap.",
     pebble_story, pebble_idle, 0.9f, 1.1f},
}};
// clang-format on

constexpr std::array<std::string_view, species_count> species_names{
    "Penguin",  "Snow Fox", "Kitten",      "Shiba Pup", "Bunny",     "Polar Bear",
    "Reindeer", "Hedgehog", "Mint Dragon", "Duckling",  "Harp Seal",
};

// The remainder keeps a value past the last species inside the tables: with 11 species, 12 gives
// index 1.
size_t species_index(Species species) {
    return static_cast<size_t>(species) % species_count;
}

}  // namespace

// Refers straight into the constant table, so the result stays valid for the whole run of the
// program.
const CompanionProfile& companion_profile(Species species) {
    return profiles[species_index(species)];
}

std::string_view species_name(Species species) {
    return species_names[species_index(species)];
}

Pet make_friend(int j, Species main, float strip_left, float strip_width, float char_scale) {
    const auto number = static_cast<uint32_t>(j);
    const float margin = 60 * char_scale;
    const float place = (0.3f * static_cast<float>(j) + 0.25f) * strip_width;

    Pet pet;
    // On a strip 1000 wide at scale 1, friends 0, 1 and 2 stand at 250, 550 and 850; friend 3
    // would be at 1150 and is held at 940, as are those after it. The inner max keeps the range in
    // order on a strip narrower than two margins, where the friend stands one margin in.
    pet.x = clamp_to(place, margin, std::max(strip_width - margin, margin)) + strip_left;
    // Friend 0 has the main species itself. Steps of 3 share no factor with 11 species, so 11
    // friends in a row all differ: from index 0 they go 0, 3, 6, 9, 1.
    pet.species = static_cast<Species>((species_index(main) + 3 * number) % species_count);
    // Set to match, or the first update would take it for a change of species and call
    // forget_story.
    pet.species_seen = pet.species;

    // Friends are out of step from the start.
    const uint32_t seed = 1401181199u - 1640531527u * number;
    // Remainders of the seed spread the starts: the clock from 0 to 12, the first blink from 1 to
    // 3.4 s, the first interjection from 3 to 5.5 s. The same number gives the same start each
    // time.
    pet.anim_clock = static_cast<float>(seed % 13);
    pet.blink_countdown = 1 + 0.4f * static_cast<float>(seed % 7);
    pet.interjection_cooldown = 3 + 0.5f * static_cast<float>(seed % 6);
    // The lowest bit is set because an xorshift generator that starts at 0 stays at 0.
    pet.rng = seed | 1u;
    // A stream of its own, so the two generators don't start with the same rolls. The constant is
    // even, which leaves the lowest bit set and this state other than 0 too.
    pet.fidget_rng = pet.rng ^ 0xA5A55A5Au;
    return pet;
}
