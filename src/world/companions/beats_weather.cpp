/*
 * Plays the scenes for rain and petals, the greeting when the user returns and the morning
 * routine. They are steps picked by beat_stage, with beat_elapsed counting from the start of each
 * step. The two begin functions set the first pose, and was_resting tells the scene after them
 * whether the pet still has to get up. The puddle and petal scenes keep an end that was already
 * set, while the greeting and the morning clear it on every frame and finish only after their last
 * step.
 */
#include "base/num.h"
#include "world/companions/beats.h"

#include <algorithm>
#include <cmath>

// What rain and petals bring, and how the user is greeted.

void BeatFrame::hop_in_puddle() {
    const float t = pet.beat_elapsed;
    const float sway = std::sin(4.8f * t);
    play_to_stage(3);
    // The second value stays 0 on the walk. In each later stage it rises from 0 again and would
    // reach 1 after 0.45 s; the 0.3 s of the second stage take it to 0.66.
    open_umbrella(sway, pet.beat_stage == 0 ? 0 : clamp_to(2.2f * t, 0, 1));
    // Overwrites the speed cleared or set earlier in the frame, so it has to run after that. A
    // negative vx hops backwards without turning the pet.
    const auto jump = [&](float vx, float vy) {
        next_stage();
        pet.vx = vx * pet.facing;
        pet.vy = vy * spring(0.8f, 1.25f);
        splashes(5, SoundCue::SnowThump);
    };
    // Called on every frame of a stage but acts on the first only, so one landing gives one
    // splash.
    const auto land = [&](float squash, int drops) {
        if (!opening()) return;
        pet.squash = squash;
        splashes(drops, SoundCue::Pop);
    };
    if (pet.beat_stage > 0) pet.vx = 0;
    switch (pet.beat_stage) {
        case 0:
            pet.vx = 0.85f * walk_speed * pet.facing;
            pet.x += pet.vx * around.dt;
            show(PetAction::Walk, Mood::Content, 8);
            if (t < 0.45f) break;
            jump(22, -145);
            show(PetAction::Hop, Mood::Laughing, 0);
            emote(EmoteKind::Note, 1.4f);
            break;
        case 1:
            show(PetAction::Hop, Mood::Laughing, 10.5f);
            land(0.78f, 7);
            if (t >= 0.3f) jump(-16, -165);
            break;
        case 2:
            show(PetAction::Hop, Mood::Laughing, 10.5f);
            land(0.82f, 8);
            if (t >= 0.45f) next_stage();
            break;
        default:
            show(PetAction::Stand, t < 0.3f ? Mood::Cheeky : Mood::Laughing, 3.5f);
            over = over || t >= 0.55f;
    }
}

void BeatFrame::taste_petal() {
    const float t = pet.beat_elapsed;
    play_to_stage(2);
    pet.vx = 0;
    switch (pet.beat_stage) {
        case 0: {
            const float way = std::min(t / 1.05f, 1.0f);
            // An offset from the pet's head, 50 above it at first and 6 above at the end. It
            // swings around 14 in front, by 2.4 to begin with and by 1.2 when it arrives.
            const Vec2 petal{(14 + (1 - 0.5f * way) * std::sin(3.6f * t) * 2.4f) * pet.facing, 44 * way - 50};
            show(PetAction::LookUp, way < 0.65f ? Mood::Curious : Mood::Startled, 4);
            bend(PoseOverlayKind::ReachUp, clamp_to(1.1f * way, 0.15f, 1));
            pet.marker = petal;
            // The gaze needs a place in the world, so the head's position is added to the offset
            // that the marker keeps.
            pet.look_at = Vec2{pet.x, head_top()} + petal;
            if (opening()) sparkles({pet.x, around.surface_y - 42}, 4);
            if (t < 1.05f) break;
            next_stage();
            // The falling petal is swapped for a blossom prop in the same frame, so the two are
            // never shown together.
            pet.marker.reset();
            pet.look_at.reset();
            bend(PoseOverlayKind::None);
            pet.beat_prop = BeatProp{.kind = BeatPropKind::Blossom};
            pet.vy = -105 * spring(0.8f, 1.2f);
            pet.squash = 0.65f;
            cue(SoundCue::SnowThump);
            sparkles(muzzle(), 6);
            break;
        }
        case 1:
            show(PetAction::Attend, Mood::Chewing, 6.5f);
            bend(PoseOverlayKind::Lean, std::sin(3.5f * t) * 0.14f, 0.08f, -0.06f);
            // Made anew each frame with a fresh tilt, up to 0.4 either way, until the stage ends
            // and takes it away.
            pet.beat_prop = BeatProp{.kind = BeatPropKind::Blossom, .a = std::sin(5 * t) * 0.4f};
            if (t < 1) break;
            next_stage();
            pet.beat_prop.reset();
            emote(EmoteKind::Heart, 1.5f);
            cue(SoundCue::Arpeggio);
            sparkles({pet.x, head_top()}, 5);
            break;
        default:
            show(PetAction::Attend, Mood::InLove, 3.2f);
            bend(PoseOverlayKind::Lean, std::sin(2.8f * t) * 0.1f - 0.14f, 0.1f, -0.1f);
            over = over || t >= 1.15f;
    }
}

void BeatFrame::begin_welcome() {
    pet.vx = 0;
    if (pet.was_resting) {
        show(PetAction::LieAwake, Mood::Drowsy, 0);
        return;
    }
    // Within 4 of the target the side is as good as chance, so the pet keeps the way it faces.
    if (std::fabs(pet.beat_target_x - pet.x) > 4) pet.facing = facing_to(pet.x, pet.beat_target_x);
    show(PetAction::Stand, Mood::Startled, 0);
    emote(EmoteKind::Exclaim, 0.7f);
}

// The user is back: up, over to the pointer, a hop and a wave.
void BeatFrame::welcome() {
    const float t = pet.beat_elapsed;
    const float target = clamped(pet.beat_target_x, pet_left_end);
    const float way = std::fabs(target - pet.x);
    // Drops an end set before this call. The greeting lasts as long as its steps need, and the run
    // has no fixed length.
    over = false;
    pet.vx = 0;
    const auto rising_heart = [&](float dx, float up) {
        around.particles.push_back(spawn_heart(pet.x + dx, head_top() - up));
    };
    switch (pet.beat_stage) {
        case 0:
            if (pet.was_resting && t < 0.24f) {
                show(PetAction::LieAwake, Mood::Drowsy, 1.6f);
                break;
            }
            if (way > 4) pet.facing = facing_to(pet.x, target);
            show(PetAction::Stand, Mood::Startled, 3);
            // A pet that was resting lies until 0.24 s and then stands until 0.46 s; one that was
            // up stands for 0.24 s only.
            if (t < (pet.was_resting ? 0.46f : 0.24f)) break;
            if (pet.was_resting) emote(EmoteKind::Heart, 1.5f);
            // Cleared only after the heart above has asked for it.
            pet.was_resting = false;
            next_stage();
            break;
        case 1:
            // Gives up after 4 s, so a target too far away can't keep it running. At the lowest
            // speed of 112 that is about 448. If the pet is already within 16, it hops at once.
            if (t < 4 && way > 16) {
                const float speed = std::max(2.55f * walk_speed, 112.0f);
                pet.facing = facing_to(pet.x, target);
                pet.vx = speed * pet.facing;
                // Cut to the distance left, so a long frame doesn't carry it past the target.
                pet.x += std::min(speed * around.dt, way) * pet.facing;
                show(PetAction::Walk, Mood::Content, 15);
                bend(PoseOverlayKind::Run);
                pet.look_at = Vec2{target, around.surface_y - 24};
                break;
            }
            next_stage();
            bend(PoseOverlayKind::None);
            show(PetAction::Hop, Mood::InLove, 0);
            pet.vy = -175 * spring(0.85f, 1.25f);
            pet.squash = 0.65f;
            emote(EmoteKind::Heart, 1.8f);
            cue(SoundCue::Pip);
            for (const Vec2 place : {Vec2{-13.5f, 8}, Vec2{-4.5f, 16}, Vec2{4.5f, 8}, Vec2{13.5f, 16}}) {
                rising_heart(place.x, place.y);
            }
            break;
        case 2:
            show(PetAction::Hop, Mood::InLove, 10);
            bend(has_flippers() ? PoseOverlayKind::Flap : PoseOverlayKind::None);
            pet.look_at = Vec2{target, around.surface_y - 44};
            if (passes(0.3f)) rising_heart(6 * pet.facing, 14);
            if (t >= 0.7f) next_stage();
            break;
        default: {
            const Mood mood = t < 0.55f ? Mood::InLove : Mood::Cheeky;
            pet.look_at = Vec2{target, around.surface_y - 48};
            // The wave depends on the body: flippers flap, the reindeer sways its head and neck
            // pose, and the others raise a paw that swings 0.36 around 3.78.
            if (has_flippers()) {
                show(PetAction::Attend, mood, 9);
                bend(PoseOverlayKind::Flap);
            } else if (pet.species == Species::Reindeer) {
                show(PetAction::Attend, mood, 4);
                bend(PoseOverlayKind::Lean, std::sin(9 * t) * 0.14f - 0.22f, 0.18f, -0.15f);
            } else {
                show(PetAction::Grooming, mood, 4);
                bend(PoseOverlayKind::PawToMouth, std::sin(11 * t) * 0.36f + 3.78f);
            }
            if (t < 1.1f) break;
            show(PetAction::Stand, Mood::Content, 0);
            over = true;
        }
    }
}

void BeatFrame::begin_morning() {
    pet.vx = 0;
    // A pet that is already up skips the step of lying awake and starts with the yawn.
    pet.beat_stage = pet.was_resting ? 0 : 1;
    show(pet.was_resting ? PetAction::LieAwake : PetAction::Attend, Mood::Drowsy, 0);
}

void BeatFrame::begin_the_day() {
    const float t = pet.beat_elapsed;
    over = false;
    pet.vx = 0;
    switch (pet.beat_stage) {
        case 0:
            show(PetAction::LieAwake, Mood::Drowsy, 1.5f);
            bend(PoseOverlayKind::None);
            if (t < 0.35f) break;
            pet.was_resting = false;
            next_stage();
            break;
        case 1: {
            const float yawn = std::min(t / 1.15f, 1.0f);
            show(PetAction::Attend, t < 0.2f ? Mood::Drowsy : Mood::Yawning, 2.5f);
            pet.stretch_amount = 0;
            // The first value swings out to -0.65 halfway through the yawn and back to 0 at its
            // end. The other two grow steadily and are dropped with the overlay.
            bend(PoseOverlayKind::Lean, -0.65f * std::sin(pi * yawn), -0.25f * yawn, -0.45f * yawn);
            if (t < 1.15f) break;
            bend(PoseOverlayKind::None);
            next_stage();
            break;
        }
        case 2: {
            const bool bowing = t < 0.95f;
            show(PetAction::Stretching, t < 0.35f ? Mood::Yawning : Mood::Content, 2);
            // Two halves of one stretch: 0 to 0.48 by 0.95 s, then 0.5 to 1 by 1.8 s. So 0.475 s
            // gives 0.24 and 1.375 s gives 0.75.
            pet.stretch_amount =
                bowing ? std::min(t / 0.95f * 0.48f, 0.48f) : 0.5f + std::min((t - 0.95f) / 0.85f * 0.5f, 0.5f);
            if (t < 1.8f) break;
            pet.stretch_amount = 0;
            pet.shake_off_left = 0.8f;
            cue(SoundCue::Whoosh);
            next_stage();
            break;
        }
        default:
            show(PetAction::Shaking, Mood::Content, 30);
            // Shakes snow off at 1.8 a second, so a full load of 1 is gone after about 0.56 s,
            // well before the step ends at 0.85 s.
            count_down(pet.snow_on_head, 1.8f * around.dt);
            if (now_and_then(26)) burst(1, {pet.x + (random() - 0.5f) * 24, head_top() + 8}, 220, {30, 80});
            if (t < 0.85f) break;
            pet.snow_on_head = 0;
            show(PetAction::Stand, Mood::Content, 0);
            over = true;
    }
}
