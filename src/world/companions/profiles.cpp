/*
 * Holds a constant table of the eleven companions and builds further pets from it. Each profile
 * ties a written story to its ordered steps, a pool of idle beats, and the measures and tastes
 * that are read through companion_profile. make_friend derives species, place and random seeds
 * from its arguments alone, so the same arguments give the same friend.
 */
#include "base/num.h"
#include "world/companions/pet.h"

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
// Each entry makes sense without the one before it, so this pool and the other idle pools hold
// none of the Wander, Think, Search, Dig and Nap steps that link up a story.
constexpr StoryStep pip_idle[]{
    {BellySlide}, {Groom, {}, 2}, {Shake}, {Stretch}, {BellyUp, {}, 2.2f}, {Wobble}, {Binky},
};

// Like the other stories it opens with Wander and closes with Nap. The Sneeze belongs right behind
// CatchFlakes, whose flakes cause it.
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

// What it thinks of is what it digs up: Bone stands in Think, in Dig and as favourite in the
// profile, so change all three together.
constexpr StoryStep kuro_story[]{
    {Wander, {}, 3}, {Think, Bone, 1.8f}, {Search, {}, 4.5f}, {Dig, Bone}, {Zoomies, {}, 3.5f}, {TailChase},
    {Scratch, {}, 1.8f}, {BellyUp, {}, 2.5f}, {Nap, {}, 5},
};
constexpr StoryStep kuro_idle[]{
    {TailChase}, {Zoomies, {}, 2.5f}, {Groom, {}, 1.8f}, {Scratch, {}, 1.8f}, {BellyUp, {}, 2.5f}, {Sneeze}, {Binky},
};

// Munch has to come after Dig, since it eats the Carrot that was dug up.
constexpr StoryStep bun_bun_story[]{
    {Wander, {}, 3}, {Think, Carrot, 2}, {Search, {}, 3.5f}, {Dig, Carrot}, {Munch, {}, 3}, {Groom, {}, 2.2f}, {Binky},
    {Shake}, {Nap, {}, 5},
};
constexpr StoryStep bun_bun_idle[]{
    {Binky}, {Groom, {}, 2.2f}, {Stretch}, {Shake}, {Sneeze}, {BellyUp, {}, 2}, {Zoomies, {}, 2.2f},
};

// The Nap of 8 is the longest of all the stories, in keeping with the lowest pace in the table,
// 0.7.
constexpr StoryStep bjorn_story[]{
    {Wander, {}, 3.5f}, {Think, Fish, 2.4f}, {Search, {}, 3}, {Dig, Fish}, {Celebrate, {}, 1.4f}, {RunawaySnowball},
    {Munch, {}, 2}, {BellyUp, {}, 3.5f}, {Stretch}, {Nap, {}, 8},
};
constexpr StoryStep bjorn_idle[]{
    {RunawaySnowball}, {BellyUp, {}, 3}, {Groom, {}, 2}, {Stretch}, {Scratch, {}, 1.8f}, {Wobble}, {Shake}, {Sneeze},
};

// The third Fly differs from the two before it only by its Exclaim, so that mark must stay on the
// last, the magical leap that the profile's text ends with.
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

// Three tries build up: the first FireTry is followed by a Pout, the second by another thought of
// Flame, and the third, marked by Exclaim, by Celebrate. Keep that order when adding steps.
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

// Celebrate has a different cause each time: first the Heart it thinks of, later the Fish it has
// dug up.
constexpr StoryStep pebble_story[]{
    {Wander, {}, 3.5f}, {Think, Heart, 1.8f}, {Celebrate, {}, 2}, {Think, Fish, 2}, {Search, {}, 3.5f}, {Dig, Fish},
    {Celebrate, {}, 1.8f}, {BellySlide}, {Munch, {}, 2.2f}, {BellyUp, {}, 2.4f}, {Stretch}, {Nap, {}, 6},
};
constexpr StoryStep pebble_idle[]{
    {BellySlide}, {BellyUp, {}, 2.4f}, {Groom, {}, 2}, {Stretch}, {Shake}, {Wobble}, {Binky}, {RollBall},
};

// Rows must stand in the order of Species, because its value is the index; swapped rows would
// still compile and give pets the wrong body and name. A missing row doesn't compile, as the sizes
// then differ. half_width is 0.45 of personal_width but at least 15: 46 gives 20.7, while 28 would
// give 12.6 and gets 15. tower_rank isn't unique, since Twinkle and Pebble both have 5, so a sort
// by it needs a rule for ties.
constexpr std::array<CompanionProfile, species_count> profiles = std::to_array<CompanionProfile>({
    {
        .species = "Penguin", .name = "Pip",
        .story = "Pip lost his lunch fish in the snow. He searches, digs it up, celebrates with a big belly-slide, "
                 "then naps on a full tummy.",
        .steps = pip_story, .idle_pool = pip_idle, .favourite = Fish, .when_carried = Mood::Startled,
        .treat = Fish, .snack = TreatKind::Fish, .landing = Landing::BellySlide,
        .pace = 0.85f, .hop = 0.8f, .head_height = 33, .personal_width = 28, .half_width = 15,
        .hand = {13, -30},
        .on_stage = {.start_width = 28, .behind = 18, .ahead = 16.5f, .curled_width = 12, .curled_nose = {18, -17},
                     .tower_rank = 4, .back_height = 27},
    },
    {
        .species = "Snow Fox", .name = "Yuki",
        .story = "Yuki the snow fox catches snowflakes on her nose (achoo!), then hears something under the snow and "
                 "dives in head-first.",
        .steps = yuki_story, .idle_pool = yuki_idle, .favourite = Snowflake, .when_carried = Mood::Startled,
        .treat = Acorn, .snack = TreatKind::Cookie, .landing = Landing::Tumble,
        .pace = 1.15f, .hop = 1.1f, .head_height = 26, .personal_width = 46, .half_width = 20.7f,
        .hand = {22, -24},
        .on_stage = {.start_width = 42, .behind = 19, .ahead = 17, .curled_width = 16, .curled_nose = {22, -9},
                     .tower_rank = 8, .back_height = 23},
    },
    {
        .species = "Kitten", .name = "Mochi",
        .story = "Mochi chases an imaginary red dot, spooks at snowflakes, hunts your mouse pointer, sulks, then "
                 "rolls over begging for cuddles.",
        .steps = mochi_story, .idle_pool = mochi_idle, .favourite = Fish, .when_carried = Mood::Grumpy,
        .treat = Fish, .snack = TreatKind::Fish, .landing = Landing::OnItsPaws,
        .pace = 0.95f, .hop = 1.0f, .head_height = 24, .personal_width = 34, .half_width = 15.3f,
        .hand = {22, -24},
        .on_stage = {.start_width = 36, .behind = 15.7f, .ahead = 14.5f, .curled_width = 13.6f, .curled_nose = {22, -9},
                     .tower_rank = 1, .back_height = 20},
    },
    {
        .species = "Shiba Pup", .name = "Kuro",
        .story = "Kuro buried a bone somewhere. Sniff, sniff... found it! Cue the zoomies, a tail chase and a very "
                 "dizzy pup.",
        .steps = kuro_story, .idle_pool = kuro_idle, .favourite = Bone, .when_carried = Mood::Laughing,
        .treat = Bone, .snack = TreatKind::Cookie, .landing = Landing::Tumble,
        .pace = 1.2f, .hop = 1.05f, .head_height = 26, .personal_width = 40, .half_width = 18,
        .hand = {22, -24},
        .on_stage = {.start_width = 40, .behind = 18, .ahead = 16.7f, .curled_width = 15.8f, .curled_nose = {22, -9},
                     .tower_rank = 7, .back_height = 22.5f},
    },
    {
        .species = "Bunny", .name = "Bun-Bun",
        .story = "Bun-Bun dreams of carrots. She hops around, digs one up, munches it and does happy twisty binky "
                 "jumps.",
        .steps = bun_bun_story, .idle_pool = bun_bun_idle, .favourite = Carrot, .when_carried = Mood::Startled,
        .treat = Carrot, .snack = TreatKind::Carrot, .landing = Landing::Tumble,
        .pace = 1.0f, .hop = 1.3f, .head_height = 24, .personal_width = 34, .half_width = 15.3f,
        .hand = {22, -24},
        .on_stage = {.start_width = 36, .behind = 13.3f, .ahead = 15.6f, .curled_width = 14.9f, .curled_nose = {22, -9},
                     .tower_rank = 2, .back_height = 20.5f},
    },
    {
        .species = "Polar Bear", .name = "Bjorn",
        .story = "Bjorn goes ice-fishing, tumbles after a runaway snowball, rolls on his back with joy and naps right "
                 "after.",
        .steps = bjorn_story, .idle_pool = bjorn_idle, .favourite = Fish, .when_carried = Mood::Curious,
        .treat = Fish, .snack = TreatKind::Fish, .landing = Landing::Tumble,
        .pace = 0.7f, .hop = 0.7f, .head_height = 26, .personal_width = 44, .half_width = 19.8f,
        .hand = {22, -24},
        .on_stage = {.start_width = 44, .behind = 20, .ahead = 19.7f, .curled_width = 18.7f, .curled_nose = {24, -10},
                     .tower_rank = 10, .back_height = 24.5f},
    },
    {
        .species = "Reindeer", .name = "Twinkle",
        .story = "Twinkle shakes snow off her antlers, wobbles on ice, faceplants... then takes one magical leap!",
        .steps = twinkle_story, .idle_pool = twinkle_idle, .favourite = Star, .when_carried = Mood::Startled,
        .treat = Carrot, .snack = TreatKind::Carrot, .landing = Landing::Tumble,
        .pace = 1.05f, .hop = 1.2f, .head_height = 33, .personal_width = 38, .half_width = 17.1f,
        .hand = {22, -24},
        .on_stage = {.start_width = 36, .behind = 16.2f, .ahead = 14.5f, .curled_width = 13.7f, .curled_nose = {23, -9},
                     .tower_rank = 5, .back_height = 25},
    },
    {
        .species = "Hedgehog", .name = "Spike",
        .story = "Spike balances an acorn on his snout, curls into a spiky ball when startled, then naps.",
        .steps = spike_story, .idle_pool = spike_idle, .favourite = Acorn, .when_carried = Mood::Grumpy,
        .treat = Acorn, .snack = TreatKind::Cookie, .landing = Landing::Tumble,
        .pace = 0.8f, .hop = 0.8f, .head_height = 18, .personal_width = 34, .half_width = 15.3f,
        .hand = {16, -8.5f},
        .on_stage = {.start_width = 36, .behind = 14.3f, .ahead = 15.5f, .curled_width = 14.8f, .curled_nose = {22, -7},
                     .tower_rank = 3, .back_height = 19},
    },
    {
        .species = "Mint Dragon", .name = "Ember",
        .story = "Ember hovers with tiny wing-flaps, practices breathing fire, and gets smoky hiccups!",
        .steps = ember_story, .idle_pool = ember_idle, .favourite = Flame, .when_carried = Mood::Cheeky,
        .treat = Star, .snack = TreatKind::Cookie, .landing = Landing::Tumble,
        .pace = 1.0f, .hop = 1.1f, .head_height = 26, .personal_width = 38, .half_width = 17.1f,
        .hand = {26, -22},
        .on_stage = {.start_width = 40, .behind = 17.1f, .ahead = 17, .curled_width = 16.1f, .curled_nose = {22, -9},
                     .tower_rank = 6, .back_height = 22.5f},
    },
    {
        .species = "Duckling", .name = "Dot",
        .story = "Dot sings while waddling, tips over kicking her red boots fast, finds a flower and laughs.",
        .steps = dot_story, .idle_pool = dot_idle, .favourite = Flower, .when_carried = Mood::Laughing,
        .treat = Fish, .snack = TreatKind::Cookie, .landing = Landing::Somersault,
        .pace = 0.95f, .hop = 1.0f, .head_height = 25, .personal_width = 28, .half_width = 15,
        .hand = {13, -22},
        .on_stage = {.start_width = 27, .behind = 14, .ahead = 11, .curled_width = 12.5f, .curled_nose = {18, -15},
                     .tower_rank = 0, .back_height = 22},
    },
    {
        .species = "Harp Seal", .name = "Pebble",
        .story = "Pebble the baby harp seal scoots across the ice, digs up a tasty fish, does joyful belly-slides and "
                 "happy hops, then curls up for a cozy snow nap.",
        .steps = pebble_story, .idle_pool = pebble_idle, .favourite = Fish, .when_carried = Mood::Startled,
        .treat = Fish, .snack = TreatKind::Cookie, .landing = Landing::SealSlide,
        .pace = 0.9f, .hop = 1.1f, .head_height = 24.5f, .personal_width = 40, .half_width = 18,
        .hand = {21.5f, -15.5f},
        .on_stage = {.start_width = 42, .behind = 17.5f, .ahead = 17, .curled_width = 16.5f, .curled_nose = {21, -8.5f},
                     .tower_rank = 5, .back_height = 20.5f},
    },
});
// clang-format on

// A species that lacks something isn't ready to be chosen.
static_assert(std::all_of(profiles.begin(), profiles.end(), [](const CompanionProfile& profile) {
    // Catches a measure left at zero or a text or list left empty while compiling. tower_rank
    // isn't tested because 0 is a real rank, that of Dot; treat, snack, landing and when_carried
    // aren't tested either, so a new row needs a look at those by hand.
    return !profile.species.empty() && !profile.name.empty() && !profile.story.empty() && !profile.steps.empty() &&
           !profile.idle_pool.empty() && profile.favourite != EmoteKind::None && profile.pace > 0 && profile.hop > 0 &&
           profile.head_height > 0 && profile.personal_width > 0 && profile.half_width > 0 && profile.hand != Vec2{} &&
           profile.on_stage.start_width > 0 && profile.on_stage.behind > 0 && profile.on_stage.ahead > 0 &&
           profile.on_stage.curled_width > 0 && profile.on_stage.curled_nose != Vec2{} &&
           profile.on_stage.back_height > 0;
}));

// The remainder keeps a value from outside the enum within the table: with eleven species, 11
// becomes 0 and 12 becomes 1.
size_t species_index(Species species) {
    return static_cast<size_t>(species) % species_count;
}

}  // namespace

// The reference points into a constant table that lives as long as the program, so callers have
// nothing to free. notice_pointer takes head_height from here: with feet at 700, Spike's head is
// at 682.
const CompanionProfile& companion_profile(Species species) {
    return profiles[species_index(species)];
}

// Friend 0 has the main species itself, and each further one is three species on, round the end of
// the table: from 0 that is 3, 6, 9, then 12, which becomes 1. Three and eleven share no factor,
// so the first eleven friends all differ; a number of species divisible by three would end that.
Pet make_friend(int j, Species main, float strip_left, float strip_width, float char_scale) {
    // Unsigned, so that the multiplication for the seed wraps round; overflow of an int would be
    // undefined.
    const auto number = static_cast<uint32_t>(j);
    const float margin = 60 * char_scale;
    // In a strip of 1000 the friends 0, 1 and 2 stand at 250, 550 and 850. Friend 3 would be
    // outside at 1150, and a margin of 60 holds it at 940.
    const float place = (0.3f * static_cast<float>(j) + 0.25f) * strip_width;

    Pet pet;
    // Clamped first and then moved by strip_left, as the margins count from the strip's own edges.
    // In a strip of 100 with a margin of 60 the right bound would be 40, below the left one; max
    // lifts it to 60.
    pet.x = clamp_to(place, margin, std::max(strip_width - margin, margin)) + strip_left;
    pet.species = static_cast<Species>((species_index(main) + 3 * number) % species_count);
    // Equal from the start, so that comparing the two finds no change of species in a new pet.
    pet.species_seen = pet.species;

    // Friends are out of step from the start.
    const uint32_t seed = 1401181199u - 1640531527u * number;
    // Friend 0 starts at 2 and friend 1 at 0. The next two lines give them 3.0 and 2.6 for the
    // blink, then 5.5 and 4.0 for the interjection.
    pet.anim_clock = static_cast<float>(seed % 13);
    pet.blink_countdown = 1 + 0.4f * static_cast<float>(seed % 7);
    pet.interjection_cooldown = 3 + 0.5f * static_cast<float>(seed % 6);
    // Odd and so not 0, a state that some generators can't leave.
    pet.rng = seed | 1u;
    // A second state, different from rng. The constant is even, so the lowest bit stays set and
    // this one isn't 0 either.
    pet.fidget_rng = pet.rng ^ 0xA5A55A5Au;
    return pet;
}
