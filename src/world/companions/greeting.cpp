/*
 * Plays the welcome of the first companion as a chain of stages: walk in, hop twice, speak.
 * greeting_phase() runs once per step, takes up a request, adds up the time, looks for
 * interruptions and calls the function of the current stage, which moves on by itself through
 * enter_stage(). A finished, interrupted or overlong greeting goes through end_greeting(), which
 * lets companion and fox go and clears world.greeting, the state that the stages share.
 * pet_speech_bubble() only reads that state and works out the bubble.
 */
#include "base/num.h"
#include "base/random.h"
#include "world/ground_things.h"
#include "world/placement.h"
#include "world/queries.h"
#include "world/tick/tick.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>
#include <utility>

// "Hi! I live here now." The first companion walks in, hops and says so. The very first time it is livelier, and the
// fox comes along.

namespace {

// Length of the speech. The field of the same name in world.greeting is the clock that counts up
// to it.
constexpr float speech_time = 6.6f;     // s
// The stages are limited to 3.5 s, 2.2 s and 6.6 s, about 12.3 s together, so this is a last
// resort above their sum.
constexpr float longest_greeting = 15;  // s

void stand_still(Pet& pet) {
    pet.vx = 0;
    pet.action = PetAction::Rest;
    pet.mood = Mood::Content;
}

// Releases the fox only if the greeting took it, so a fox busy elsewhere is left alone. A second
// call does nothing.
void release_fox(World& world) {
    if (world.greeting.fox_joined) world.fox.release();
    world.greeting.fox_joined = false;
}

// Between the bars at the sides of the monitor.
Span seen_ground(const World& world, const StripFrame& strip) {
    Span seen{strip.left, strip.left + strip.width};
    // Only panels within 1 px of an edge narrow the span. On a strip from 0 to 1000, a panel at 40
    // with half width 40 moves the left end to 80, while one in the middle changes nothing.
    for (const auto& [x, half_width] : panels_on_ground(world)) {
        if (std::fabs(x - half_width - strip.left) < 1) seen.x0 = std::max(seen.x0, x + half_width);
        if (std::fabs(x + half_width - strip.left - strip.width) < 1) seen.x1 = std::min(seen.x1, x - half_width);
    }
    return seen;
}

// Where companion and fox stop. Nobody goes back for that when the display has changed meanwhile.
void choose_places(World& world) {
    const StripFrame strip = strip_frame(world, nearest_strip(world, world.companions[0].x));
    const float scale = unit_scale(world);
    const Span seen = seen_ground(world, strip);
    const float wanted = seen.x1 - 210 * scale;
    const Span ground = beside_campfire(world, seen, wanted);
    // low stays at or below the middle of the ground and high at or above it, so the clamp has a
    // valid range even on narrow ground. With ground from 0 to 1000 at scale 1 the companion stops
    // at 790 and the fox at 722; if only 160 px are there, they get 80 and 48.
    const float half = (ground.x1 - ground.x0) / 2;
    const float low = ground.x0 + std::min(110 * scale, half);
    const float high = std::max(ground.x0 + half, ground.x1 - 90 * scale);
    // Capped at where the companion is now, so it never has to turn back to the right.
    const float stop = std::min(clamp_to(wanted, low, high), world.companions[0].x);
    const float fox_low = ground.x0 + 48 * scale;
    world.greeting.stop_x = stop;
    world.greeting.fox_x = clamp_to(stop - 68 * scale, fox_low, std::max(stop - 42 * scale, fox_low));
}

// Asked at the start and again on every step, so the greeting lets the fox go as soon as it is
// held, gone or switched off.
bool fox_may_join(const World& world, const Settings& settings) {
    return !settings.first_run_done && settings.fox_on && world.fox.present && !world.fox.held;
}

void hold_fox(Fox& fox) {
    fox.puppet = true;
    fox.facing = 1;
}

void bring_fox(World& world, const StripFrame& strip) {
    const float scale = unit_scale(world);
    Fox& fox = world.fox;
    fox.release();
    hold_fox(fox);
    // Starts 140 units to the left of its place, which takes about 1.6 s at the 90 units/s of
    // walk_in(). Near the left edge the way is shorter, or there is none.
    fox.x = std::max(world.greeting.fox_x - 140 * scale, strip.left + 42 * scale);
    fox.y = strip.ground_y;
    fox.state = FoxState::Wander;
    world.greeting.fox_joined = true;
}

void start_greeting(World& world, const Settings& settings) {
    std::vector<Pet>& companions = world.companions;
    if (companions.empty()) return;
    world.scene_director.drop_scene(companions, &world.fox);
    for (Pet& companion : companions) companion.cancel_story();
    // Has to come before the reset below, which clears fox_joined and would leave the fox bound.
    release_fox(world);
    // Puts the whole state back to its defaults, clocks included, and carries over only the text
    // to be spoken.
    world.greeting = {.speech = std::move(world.greeting.speech)};

    const StripFrame strip = strip_frame(world, first_open_strip(world));
    const float scale = unit_scale(world);
    Pet& pet = companions.front();
    pet.active = true;
    pet.in_scene = true;
    pet.emote_kind = EmoteKind::None;
    // The position is set before choose_places(), which picks the strip and limits the stop by it;
    // bring_fox() in turn needs the fox_x found there.
    pet.x = strip.left + std::max(strip.width - 36 * scale, 36 * scale);
    pet.y = strip.ground_y;
    pet.vx = 0;
    pet.facing = -1;
    pet.action = PetAction::Walk;
    pet.mood = Mood::Content;
    choose_places(world);
    const bool on_its_way = world.fox_plans.walk || world.fox_plans.tree_visit;
    if (fox_may_join(world, settings) && !on_its_way) bring_fox(world, strip);

    world.greeting.stage = GreetingStage::WalkIn;
    world.greeting_done = false;
}

// Restarts only the clock of the stage; total_time runs on towards the limit for the whole
// greeting.
void enter_stage(World& world, GreetingStage stage) {
    world.greeting.stage = stage;
    world.greeting.stage_time = 0;
}

void hop(Pet& pet, float speed, float squash) {
    pet.vy = -speed;
    pet.squash = squash;
}

void glow(World& world, float x, float y) {
    world.particles.push_back(spawn_heart(x, y));
}

void fan_of_sparkles(World& world, float x, float ground) {
    constexpr int count = 6;
    const float scale = unit_scale(world);
    for (int i = 0; i < count; ++i) {
        const float place_x = x + (20 * rng_unit() - 10) * scale;
        const float place_y = ground - (16 + 12 * rng_unit()) * scale;
        const float speed = (48 + 44 * rng_unit()) * scale;
        // Spreads six directions evenly from 0.18 pi to 0.82 pi, about 32 to 148 degrees. The
        // minus sign turns them upwards, since y grows downwards.
        const float angle = -(0.18f + 0.64f * static_cast<float>(i) / (count - 1)) * pi;
        Particle sparkle = spawn_confetti(place_x, place_y, speed * std::cos(angle), speed * std::sin(angle));
        sparkle.size = 2.2f + 1.4f * rng_unit();
        sparkle.life = 0.85f + 0.5f * rng_unit();
        world.particles.push_back(sparkle);
    }
}

void fox_leaps(World& world) {
    const float scale = unit_scale(world);
    Fox& fox = world.fox;
    const float ground = ground_at(world, fox.x);
    fox.y = ground;
    fox.vy = -155 * scale;
    fox.squash = 0.35f;
    fox.state = FoxState::Leap;
    fox.state_time = 1.2f;
    glow(world, fox.x, ground - 38 * scale);
    add_bubble(world.bubbles, fox.x, ground - 56 * scale, 1.8f, BubbleIcon::Heart);
}

void arrive(World& world, Pet& pet, const Settings& settings) {
    const float scale = unit_scale(world);
    // Matters when the time limit ended the walk: the companion is then put on its place from
    // wherever it was.
    pet.x = world.greeting.stop_x;
    hop(pet, 175 * scale, 0.6f);
    pet.action = PetAction::Hop;
    pet.mood = Mood::Laughing;
    world.greeting.hops = 1;
    enter_stage(world, GreetingStage::Hop);
    if (settings.first_run_done) {
        world.sound_cues.push_back(SoundCue::Pip);
        return;
    }
    const float ground = ground_at(world, pet.x);
    pet.show_emote(EmoteKind::Heart, 0, 1.5f);
    world.sound_cues.push_back(pet.species == Species::HarpSeal ? SoundCue::SealYip : SoundCue::Arpeggio);
    for (int i = 0; i < 2; ++i) {
        const float x = pet.x + (20 * rng_unit() - 10) * scale;
        glow(world, x, ground - (28 + 10 * rng_unit()) * scale);
    }
    fan_of_sparkles(world, pet.x, ground);
    if (world.greeting.fox_joined) fox_leaps(world);
}

void walk_in(World& world, Pet& pet, float dt, const Settings& settings) {
    const float scale = unit_scale(world);
    // Worked out anew on each step, so a changed display or campfire moves the goal while they are
    // still walking.
    choose_places(world);
    if (world.greeting.fox_joined) {
        Fox& fox = world.fox;
        hold_fox(fox);
        fox.y = ground_at(world, fox.x);
        fox.vx = 0;
        // A fox that is already at or beyond its place just waits there; it is not led back.
        if (fox.x < world.greeting.fox_x - 0.5f) {
            fox.x = std::min(fox.x + 90 * scale * dt, world.greeting.fox_x);
            fox.state = FoxState::Wander;
            fox.leg_phase = wrap_phase(fox.leg_phase + 11 * dt);
        } else {
            fox.state = FoxState::Idle;
        }
    }
    pet.facing = -1;
    pet.x = std::max(pet.x - 78 * scale * dt, world.greeting.stop_x);
    pet.action = PetAction::Walk;
    pet.mood = Mood::Content;
    pet.anim_clock = wrap_phase(pet.anim_clock + 8.5f * dt);
    // At 78 units/s the walk covers about 273 units in 3.5 s; after that the companion counts as
    // arrived in any case.
    if (pet.x <= world.greeting.stop_x + 0.5f || world.greeting.stage_time >= 3.5f) arrive(world, pet, settings);
}

void keep_fox(World& world) {
    if (!world.greeting.fox_joined) return;
    Fox& fox = world.fox;
    hold_fox(fox);
    const float ground = ground_at(world, fox.x);
    const bool landed = fox.y >= ground - 0.5f && fox.vy >= 0;
    // Leaves a leaping fox to its flight. Once it has landed it becomes idle, and from then on it
    // is set to the ground on every step, even if the ground moves.
    if (!landed && fox.state != FoxState::Idle) return;
    fox.state = FoxState::Idle;
    fox.y = ground;
}

void hop_twice(World& world, Pet& pet, float dt, const Settings& settings) {
    const float scale = unit_scale(world);
    const float ground = ground_at(world, pet.x);
    keep_fox(world);
    pet.action = PetAction::Hop;
    pet.anim_clock = wrap_phase(pet.anim_clock + 7.5f * dt);

    const bool landed = pet.y <= 0 || std::fabs(pet.y - ground) < 2 * scale;
    // The 0.14 s let the first hop leave the ground; right after take-off the companion is still
    // within the tolerance and would hop again at once.
    if (landed && world.greeting.hops == 1 && world.greeting.stage_time > 0.14f) {
        hop(pet, 135 * scale, 0.45f);
        world.greeting.hops = 2;
        pet.mood = settings.first_run_done ? Mood::Content : Mood::Laughing;
        if (!settings.first_run_done) glow(world, pet.x, ground - 32 * scale);
        return;
    }
    // Normally waits for the landing of the second hop and at least 1.15 s. After 2.2 s the speech
    // starts regardless, and the lines below put a companion still in the air on the ground.
    const bool ready = landed && world.greeting.hops == 2 && world.greeting.stage_time >= 1.15f;
    if (!ready && world.greeting.stage_time < 2.2f) return;
    pet.vy = 0;
    pet.y = ground;
    pet.mood = settings.first_run_done ? Mood::Content : Mood::Laughing;
    enter_stage(world, GreetingStage::Speech);
}

void speak(World& world, Pet& pet, float dt, const Settings& settings) {
    keep_fox(world);
    world.greeting.speech_time += dt;
    const float t = world.greeting.speech_time;
    const bool lively = t < 0.9f;
    pet.action = lively ? PetAction::Hop : PetAction::Rest;
    pet.anim_clock = wrap_phase(pet.anim_clock + (lively ? 5.0f : 2.4f) * dt);
    if (t >= 2.2f && t <= 2.9f) {
        pet.mood = Mood::Cheeky;
    } else {
        pet.mood = t < 1.2f && !settings.first_run_done ? Mood::Laughing : Mood::Content;
    }
    if (t >= speech_time) end_greeting(world);
}

}  // namespace

// A request counts already, before greeting_phase() has taken it up.
bool is_greeting(const World& world) {
    return world.greeting.requested || world.greeting.stage != GreetingStage::None;
}

void end_greeting(World& world) {
    if (!world.companions.empty()) {
        world.companions.front().cancel_story();
        stand_still(world.companions.front());
    }
    // Before the state is cleared, since release_fox() depends on fox_joined.
    release_fox(world);
    world.greeting = {};
    world.greeting_done = true;
}

void greeting_phase(World& world, StepContext& step) {
    const Settings& settings = step.settings;
    // Reads and clears the request in one go, so it is acted on once. With companions switched off
    // the greeting is marked as done without being played.
    if (std::exchange(world.greeting.requested, false)) {
        if (settings.cute_pet_on) {
            start_greeting(world, settings);
        } else {
            end_greeting(world);
        }
    }
    if (world.greeting.stage == GreetingStage::None) return;

    world.greeting.stage_time += step.dt;
    world.greeting.total_time += step.dt;
    // The check for an empty list has to stay ahead of those that use front().
    const bool interrupted = !settings.cute_pet_on || world.companions.empty() || world.companions.front().carried ||
                             !world.companions.front().active;
    if (interrupted || world.greeting.total_time >= longest_greeting) {
        end_greeting(world);
        return;
    }
    if (!fox_may_join(world, settings)) release_fox(world);

    Pet& pet = world.companions.front();
    pet.in_scene = true;
    pet.vx = 0;
    switch (world.greeting.stage) {
        case GreetingStage::None:
            break;
        case GreetingStage::WalkIn:
            walk_in(world, pet, step.dt, settings);
            break;
        case GreetingStage::Hop:
            hop_twice(world, pet, step.dt, settings);
            break;
        case GreetingStage::Speech:
            speak(world, pet, step.dt, settings);
            break;
    }
}

std::optional<SpeechBubble> pet_speech_bubble(const World& world) {
    if (world.greeting.stage != GreetingStage::Speech || world.companions.empty()) return std::nullopt;
    const Pet& pet = world.companions.front();
    const size_t strip_number = nearest_strip(world, pet.x);
    if (!pet.active || world.strips[strip_number].excluded) return std::nullopt;

    const float t = world.greeting.speech_time;
    SpeechBubble bubble;
    // Fades in over the first 0.22 s and out over the last 0.45 s: half visible at 0.11 s and
    // again at 6.375 s.
    bubble.alpha = std::min(std::min(t / 0.22f, 1.0f), clamp_to((speech_time - t) / 0.45f, 0, 1));
    if (!(bubble.alpha > 0.01f)) return std::nullopt;
    if (t < 0.28f) {
        // v runs from -1 to 0, and the curve from 0 over a peak of about 1.07 back to 1, so the
        // bubble springs open. At 0.14 s it gives 1.05; the floor of 0.35 replaces the tiny sizes
        // at the start.
        const float v = t / 0.28f - 1;
        bubble.pop = std::max(1 + 2.4f * v * v * v + 1.4f * v * v, 0.35f);
    }
    const StripFrame strip = strip_frame(world, strip_number);
    const float scale = unit_scale(world);
    // Height of the head above the ground, before scaling; it grows when the feet leave the
    // ground.
    const float head = strip.ground_y - (pet.feet_y(strip.ground_y) - companion_profile(pet.species).head_height);
    bubble.text = world.greeting.speech;
    bubble.x = pet.x;
    // Scales about a point 12 px below the ground. With a head height of 40 and ground at 760 the
    // bubble sits at 720 for scale 1 and at 668 for scale 2, plus a slow sway of 1.4 units.
    bubble.y = strip.ground_y + 12 - (head + 12) * scale + 1.4f * scale * std::sin(2.6f * t);
    const Span seen = seen_ground(world, strip);
    bubble.left = seen.x0;
    bubble.right = seen.x1;
    return bubble;
}
