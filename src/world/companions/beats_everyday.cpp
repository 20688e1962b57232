/*
 * Acts out the everyday beats, one frame per call. The bodies that begin a beat make its first
 * choices; the others set speed, pose and mood anew from the time in the stage. Short beats
 * compare that time with fixed moments and use `only_once` for what must not repeat, while longer
 * ones move through numbered stages. A beat that goes round sets `beat_elapsed` back to 0 but
 * leaves the stage alone, so its single events stay single. `over` arrives already decided, and
 * beats that must finish a movement overrule it.
 */
#include "base/num.h"
#include "config/weather.h"
#include "world/companions/beats.h"

#include <algorithm>
#include <cmath>

// What most companions do.

namespace {

float fraction(float value) {
    // Runs from 0 up to 1 and starts again: with 2.4 * t that is 2.4 times a second.
    return value - std::floor(value);
}

// Every third while it puts its tongue out.
bool is_third(float beats) {
    return to_whole<int>(beats) % 3 == 2;
}

}  // namespace

void BeatFrame::begin_wander() {
    // The preferred side wins in 85 of 100 cases, unless a recent turn still locks it. Otherwise
    // the pet turns when there are fewer than 16 px ahead, and by a coin toss when the way is
    // free.
    if (std::fabs(pet.preferred_dir) > 0.5f && pet.turn_lock <= 0 && random() < 0.85f) {
        pet.facing = pet.preferred_dir;
    } else if (pet.free_ahead < 16 && pet.can_turn) {
        pet.facing = -pet.facing;
        // Without the lock the preferred side could send it straight back to what blocks it.
        pet.turn_lock = 1.2f;
    } else if (random() < 0.5f && pet.can_turn) {
        pet.facing = -pet.facing;
    }
    // Between 0.85 and 1.25 of its usual speed, so that walks differ.
    pet.vx = walk_speed * pet.facing * random({0.85f, 0.4f});
}

void BeatFrame::wander() {
    distractible = true;
    // Something may have stopped or turned it.
    pet.vx = (std::fabs(pet.vx) > 1 ? std::fabs(pet.vx) : walk_speed) * pet.facing;
    // The floor of 0.5 keeps the legs moving at a rate of 3.9 or more, even for a slow species at
    // night.
    walk(Mood::Neutral, std::max(tempo * profile.pace, 0.5f) * 7.8f, 2, true);
    if (pet.perch) return;  // the window's ends turn it round
    if (pet.x < 70) {
        pet.facing = 1;
    } else if (pet.x > around.width - 70) {
        pet.facing = -1;
    }
    // The facing may just have changed, so the speed has to take its sign; its size is kept for
    // the next frame.
    pet.vx = std::fabs(pet.vx) * pet.facing;
}

void BeatFrame::begin_think() {
    emote(step.icon, step.duration);
}

void BeatFrame::think() {
    pet.vx = 0;
    show(PetAction::Attend, Mood::Curious, 2.4f);
}

void BeatFrame::search() {
    distractible = pet.weather == WeatherEffect::Rain || pet.weather == WeatherEffect::Sakura;
    const float t = pet.beat_elapsed;
    // One round is 1.1 s of walking and 1.8 s of looking at three places, with changes at 1.7 s
    // and 2.3 s. Then it begins anew.
    if (t < 1.1f) {
        pet.vx = 0.8f * walk_speed * pet.facing;
        walk(Mood::Curious, 7.8f, 2, true);
        return;
    }
    if (t < 2.9f) {
        // On the ground before it, up, and once back over its shoulder.
        const Vec2 place = t < 1.7f ? Vec2{46, -4} : t < 2.3f ? Vec2{70, -78} : Vec2{-70, -34};
        pet.vx = 0;
        // Counted in the direction it faces: 46 lies ahead of it and -70 behind. A negative height
        // is above the ground.
        pet.look_at = Vec2{pet.x + place.x * pet.facing, around.surface_y + place.y};
        show(PetAction::Stand, Mood::Curious, 2.4f);
        return;
    }
    pet.look_at.reset();
    pet.beat_elapsed = 0;
    if (std::fabs(pet.preferred_dir) > 0.5f && pet.turn_lock <= 0 && random() < 0.8f) {
        pet.facing = pet.preferred_dir;
    } else if (random() < 0.6f) {
        pet.facing = -pet.facing;
    }
    // The dice come first, because `only_once` uses up its mark when asked. A round without luck
    // leaves the question for a later one.
    if (random() < 0.35f && only_once()) emote(EmoteKind::Question, 1);
}

void BeatFrame::dig() {
    pet.vx = 0;
    if (pet.beat_elapsed < 2.2f) {
        show(PetAction::Peer, Mood::Curious, 14);
        // The speed ahead is negative, -60 to -150, so the ground flies out behind it.
        if (now_and_then(22)) spray(1, {pet.x + 6 * pet.facing, around.surface_y - 4}, {-60, -90}, {90, 120});
        return;
    }
    // The find is announced in a single frame, while the hopping below goes on until the beat
    // ends.
    if (only_once()) {
        pet.bubble = PetBubble{.icon = step.icon};
        hold_face(Mood::Startled, 0.45f);
        cue(SoundCue::SnowThump);
        cue(SoundCue::Arpeggio);
    }
    show(PetAction::Hop, Mood::Laughing, 9);
}

void BeatFrame::begin_celebrate() {
    cue(SoundCue::Pip);
    emote(EmoteKind::Note, 1.4f);
}

void BeatFrame::celebrate() {
    const bool rain = pet.weather == WeatherEffect::Rain;
    const float t = pet.beat_elapsed;
    show(PetAction::Hop, is_third(1.3f * t) ? Mood::Cheeky : Mood::Laughing, 9.5f * std::max(profile.hop, 0.8f));
    pet.vx = 14 * pet.facing;
    advance_walk(pet, around.dt, true, true);
    if (rain) {
        open_umbrella(std::sin(4.5f * t), fraction(2.4f * t));
        if (only_once()) {
            splashes(5, SoundCue::Pop);
        } else if (now_and_then(10)) {
            burst(1, {pet.x + (random() - 0.5f) * 14, around.surface_y - 2}, 90, {45, 65});
        }
    }
    if (t < 1.1f) return;
    // Every 1.1 s it turns and the clock starts again. The stage stays at 1, so the opening splash
    // does not come back.
    pet.beat_elapsed = 0;
    pet.facing = -pet.facing;
    if (rain) splashes(5, SoundCue::SnowThump);
}

void BeatFrame::sneeze() {
    const float t = pet.beat_elapsed;
    const Vec2 nose = muzzle();
    pet.vx = 0;
    // What tickles the nose is a blossom in one season and a twinkle otherwise; the blossom clears
    // the effect, so both never show together.
    const auto tickle = [&](float wobble) {
        if (pet.weather == WeatherEffect::Sakura) {
            pet.beat_prop = BeatProp{.kind = BeatPropKind::Blossom, .a = wobble};
            pet.beat_effect.reset();
        } else {
            pet.beat_effect = BeatEffect{.kind = BeatEffectKind::HeadTwinkle, .x = wobble};
        }
    };
    if (t < 0.55f) {
        show(PetAction::Rest, t < 0.25f ? Mood::Curious : Mood::Startled, 3);
        bend(PoseOverlayKind::Sneeze, 0);
        pet.look_at = nose + Vec2{6 * pet.facing, 2};
        tickle(std::sin(7 * t) * 0.6f);
        return;
    }
    if (t < 1.25f) {
        // Goes from 0 to 1 while it breathes in: at 0.9 s it is 0.5. The pose follows it, and the
        // trembling grows from 0.8 to 2.
        const float breath = (t - 0.55f) / 0.7f;
        show(PetAction::Rest, breath < 0.35f ? Mood::Yawning : Mood::Drowsy, 24);
        bend(PoseOverlayKind::Sneeze, breath);
        pet.look_at.reset();
        tickle(std::sin(24 * t) * (0.8f + 1.2f * breath));
        return;
    }
    // The sneeze itself, in one frame: the snow and the blossom are gone, the pet is thrown up and
    // backwards, and the spray goes ahead.
    if (only_once()) {
        pet.squash = 0.9f;
        pet.snow_on_head = 0;
        pet.shake_off_left = 0.35f;
        pet.beat_prop.reset();
        pet.vy = -105;
        pet.vx = -24 * pet.facing;
        cue(SoundCue::SnowThump);
        pet.beat_effect = BeatEffect{.kind = BeatEffectKind::PuffBurst,
                                     .x = nose.x + 4 * pet.facing,
                                     .y = nose.y,
                                     .facing = pet.facing,
                                     .length = 0.7f};
        spray(10, nose + Vec2{3 * pet.facing, 0}, {90, 110}, {20, 60});
    }
    const float since = t - 1.25f;
    show(PetAction::Stand, since < 0.45f ? Mood::Startled : since < 0.75f ? Mood::Cheeky : Mood::Laughing, 0);
    if (since < 0.65f) {
        // Negative is the pose of breathing out. It stays at -1 for the first 0.25 s, where the
        // clamp holds it, is -0.5 at 0.45 s and is back at 0 at 0.65 s.
        bend(PoseOverlayKind::Sneeze, -clamp_to(1 - (since - 0.25f) / 0.4f, 0, 1));
    } else {
        bend(PoseOverlayKind::None);
    }
}

void BeatFrame::pout() {
    pet.vx = 0;
    show(PetAction::Attend, Mood::Grumpy, 1.2f);
}

void BeatFrame::munch() {
    const float t = pet.beat_elapsed;
    const bool sweet = pet.weather == WeatherEffect::Sakura;
    pet.vx = 0;
    show(PetAction::Attend, sweet && t >= 1 ? Mood::InLove : Mood::Chewing, 3);
    // The time is checked before `only_once`, or the mark would be used up in the first frame and
    // no heart would come.
    if (sweet && t >= 0.35f && only_once()) {
        emote(EmoteKind::Heart, 1.3f);
        sparkles(muzzle(), 5);
    }
}

void BeatFrame::nap() {
    const float t = pet.beat_elapsed;
    // Running out of time only wakes the pet. It still has to rise, stretch and shake before the
    // last stage ends the beat.
    over = false;
    pet.vx = 0;
    bend(pet.night && pet.beat_stage <= 2 ? PoseOverlayKind::Glow : PoseOverlayKind::None);
    switch (pet.beat_stage) {
        case 0:
        case 1:
            // Lying down does not count, so the whole time of the beat is left for sleeping.
            wait();
            show(pet.beat_stage == 0 ? PetAction::Attend : PetAction::LieAwake, Mood::Drowsy, 1.4f);
            if (t >= 0.45f) next_stage();
            break;
        case 2:
            show(PetAction::Sleep, t < 0.7f ? Mood::Drowsy : Mood::Asleep, 1.6f);
            if (pet.beat_left <= 0) next_stage();
            break;
        case 3:
            show(PetAction::LieAwake, Mood::Drowsy, 1.6f);
            if (t >= 0.38f) next_stage();
            break;
        case 4:
            show(PetAction::Stretching, Mood::Yawning, 2);
            // Half of the stretch, up to 0.48; the next stage takes it from 0.5 to 1. At 0.45 s it
            // is 0.24.
            pet.stretch_amount = std::min(t / 0.9f * 0.48f, 0.48f);
            if (t >= 0.9f) next_stage();
            break;
        case 5:
            show(PetAction::Stretching, Mood::Content, 2);
            pet.stretch_amount = 0.5f + std::min(t / 0.8f * 0.5f, 0.5f);
            if (t < 0.8f) break;
            // Has to be cleared here, as the shaking that follows does not touch it.
            pet.stretch_amount = 0;
            pet.shake_off_left = 0.55f;
            next_stage();
            break;
        default:
            show(PetAction::Shaking, Mood::Content, 28);
            pet.snow_on_head = 0;
            over = t >= 0.55f;
    }
}

void BeatFrame::chase_tail() {
    if (pet.beat_elapsed < 0.45f) {
        pet.vx = 0;
        show(PetAction::Rest, Mood::Curious, 5);
        bend(PoseOverlayKind::None);
        pet.look_at = Vec2{pet.x - 34 * pet.facing, around.surface_y - 10};
        return;
    }
    if (only_once()) cue(SoundCue::Pip);
    pet.look_at.reset();
    // Starts at 0 when the turning begins, 0.45 s into the beat, and makes 2.4 turns a second.
    const float angle = (pet.beat_elapsed - 0.45f) * 2.4f * two_pi;
    const float across = std::cos(angle);
    show(PetAction::Walk, Mood::Laughing, 20);
    bend(PoseOverlayKind::Spin, angle);
    // The sign of the cosine flips twice a turn. Comparing with the facing at the start, and not
    // with the current one, keeps it from flipping in each frame of the second half.
    pet.facing = across >= 0 ? pet.beat_start_facing : -pet.beat_start_facing;
    // Sways by about 26 / (2.4 * 2 pi) = 1.7 px and comes back with each turn, so it stays where
    // it is.
    pet.x += across * 26 * around.dt;
}

void BeatFrame::lie_belly_up() {
    const float t = pet.beat_elapsed;
    // The end is remembered and put off: it cuts the rolling short, but the pet still gets back on
    // its feet.
    const bool time_up = over;
    over = false;
    pet.vx = 0;
    switch (pet.beat_stage) {
        case 0:
            wait();
            show(PetAction::LieAwake, Mood::Content, 2);
            if (t < 0.36f) break;
            next_stage();
            pet.squash = 0.5f;
            cue(SoundCue::Pip);
            break;
        case 1:
            show(PetAction::Roll, Mood::Laughing, 7);
            if (t >= 1.15f || time_up) next_stage();
            break;
        case 2:
            show(PetAction::LieAwake, Mood::Content, 2);
            if (t >= 0.38f) next_stage();
            break;
        default:
            show(PetAction::Stand, Mood::Content, 2);
            over = t >= 0.38f;
    }
}

void BeatFrame::scratch() {
    const float t = pet.beat_elapsed;
    pet.vx = 0;
    if (pet.beat_stage == 0) {
        // Sitting down is not taken from the time for scratching.
        wait();
        show(PetAction::Attend, Mood::Content, 2);
        if (t >= 0.34f) next_stage();
        return;
    }
    const Mood mood = is_third(1.2f * t) ? Mood::Cheeky : Mood::Content;
    switch (pet.species) {
        case Species::Penguin:
        case Species::Reindeer:
        case Species::Hedgehog:
        case Species::Duckling:
        case Species::HarpSeal:
            show(PetAction::Grooming, mood, 5);
            break;
        default:
            show(PetAction::Scratching, mood, 15);
    }
}

void BeatFrame::groom() {
    const float t = pet.beat_elapsed;
    pet.vx = 0;
    if (pet.beat_stage == 0) {
        wait();
        show(PetAction::Attend, Mood::Content, 2);
        bend(PoseOverlayKind::None);
        if (t >= 0.36f) next_stage();
        return;
    }
    show(PetAction::Grooming, is_third(1.2f * t) ? Mood::Cheeky : Mood::Content, 5.2f);
    bend(PoseOverlayKind::PawToMouth, 4.2f * t);
}

void BeatFrame::stretch() {
    const float t = pet.beat_elapsed;
    pet.vx = 0;
    // The same two halves as after a nap, but on one clock without stages: up to 0.48 by 0.95 s,
    // then from 0.5 to 1 by 1.8 s. The rest of the beat is shaking.
    if (t < 0.95f) {
        show(PetAction::Stretching, t < 0.25f ? Mood::Drowsy : Mood::Yawning, 2);
        pet.stretch_amount = std::min(t / 0.95f * 0.48f, 0.48f);
    } else if (t < 1.8f) {
        show(PetAction::Stretching, Mood::Content, 2);
        pet.stretch_amount = 0.5f + std::min((t - 0.95f) / 0.85f * 0.5f, 0.5f);
    } else {
        show(PetAction::Shaking, Mood::Content, 28);
        pet.stretch_amount = 0;
        pet.snow_on_head = 0;
    }
}

void BeatFrame::shake() {
    pet.vx = 0;
    show(PetAction::Shaking, Mood::Content, 30);
    pet.snow_on_head = 0;
    if (now_and_then(26)) burst(1, {pet.x + (random() - 0.5f) * 24, head_top() + 8}, 220, {30, 80});
}

void BeatFrame::wobble() {
    pet.vx = 0;
    if (pet.beat_elapsed < 2.2f) {
        show(PetAction::Wobbling, Mood::Startled, 3);
        // Raises the sweat to 0.5 but never lowers what is there already.
        pet.sweat = std::max(pet.sweat, 0.5f);
        return;
    }
    if (only_once()) {
        cue(SoundCue::Boop);
        for (int i = 0; i < 8; ++i) {
            const float vx = (random() - 0.5f) * 140;
            // Names the snow itself, where `puff` would take the weather of the pet.
            spawn_pet_effect(WeatherEffect::Snow, {pet.x, around.surface_y - 3}, {vx, -random({50, 90})},
                             around.particles);
        }
    }
    show(PetAction::Sprawl, Mood::Grumpy, 0);
}

// Three twisting jumps; the odd stages are the landings.
void BeatFrame::binky() {
    const float t = pet.beat_elapsed;
    const bool rain = pet.weather == WeatherEffect::Rain;
    const bool landing = pet.beat_stage % 2 == 1;
    // Stages 0, 2 and 4 crouch and jump, 1, 3 and 5 land, and 6 is a short rest. The beat cannot
    // run out before stage 6.
    play_to_stage(6, endless);
    if (rain) open_umbrella(std::sin(5 * t), landing ? 0.45f : 0.0f);
    pet.vx = 0;
    if (pet.beat_stage >= 6) {
        show(PetAction::Rest, Mood::Laughing, 6);
        over = over || t >= 0.25f;
        return;
    }
    if (landing) {
        // Each landing turns it round, so the next jump goes the other way. The stage lasts one
        // frame.
        pet.facing = -pet.facing;
        show(PetAction::Bound, Mood::Laughing, 0);
        pet.squash = 0.65f;
        if (rain) splashes(6, SoundCue::Pop);
        next_stage();
        return;
    }
    show(t >= 0.14f ? PetAction::Crouch : PetAction::Rest, Mood::Laughing, 6);
    // Presses it down little by little, to 0.45 at 0.35 s, without undoing a stronger squash left
    // by the landing.
    pet.squash = std::max(pet.squash, std::min(t / 0.35f, 1.0f) * 0.45f);
    if (t < 0.35f) return;
    next_stage();
    pet.vx = 32 * pet.facing;
    // From -240 for a poor jumper to -390 for a good one; negative is up.
    pet.vy = -300 * spring(0.8f, 1.3f);
    pet.squash = 0.7f;
    pet.anim_clock = 0.55f;
    pet.action = PetAction::Bound;
    cue(SoundCue::Pip);
    if (rain) splashes(5, SoundCue::SnowThump);
}

void BeatFrame::zoom() {
    const float t = pet.beat_elapsed;
    pet.vx = 2.8f * walk_speed * pet.facing;
    walk(Mood::Laughing, 16, 3, true);
    const bool rain = pet.weather == WeatherEffect::Rain;
    if (rain) {
        open_umbrella(std::sin(6 * t), fraction(3 * t));
    } else {
        bend(PoseOverlayKind::Run);
    }
    // Only the edge ahead counts. Once it has turned away it may still be within the 60 px, and
    // would otherwise turn again in the next frame.
    const bool at_edge = pet.facing < 0 ? pet.x < 60 : pet.x > around.width - 60;
    if (t <= 0.9f && !at_edge) return;
    pet.beat_elapsed = 0;
    pet.facing = -pet.facing;
    pet.vx = -pet.vx;  // it hops this way at once
    pet.vy = -110;
    if (rain) splashes(5, SoundCue::Pop);
    cue(SoundCue::SnowThump);
}

void BeatFrame::pounce() {
    const float t = pet.beat_elapsed;
    const float ground = around.surface_y;
    const bool snow = traits_of(pet.weather).wintry;
    // Keeps the beat going until the pet has leapt, landed and got up again, even when its time is
    // over.
    play_to_stage(3, endless);
    pet.facing = pet.beat_start_facing;
    pet.vx = 0;
    switch (pet.beat_stage) {
        case 0:
            show(PetAction::Crouch, Mood::Startled, 3);
            if (pet.weather == WeatherEffect::Autumn) {
                // Near the edge the leaf is moved inward, so it stays 48 px inside.
                const float leaf = clamped(pet.x + 38 * pet.facing, 48);
                if (!pet.beat_prop) pet.beat_prop = BeatProp{BeatPropKind::Leaf, leaf, ground, 0.28f * pet.facing, 1};
                pet.look_at = Vec2{leaf, ground - 3};
            }
            if (t <= 1.5f) break;
            next_stage();
            pet.look_at.reset();
            pet.vy = -270;
            pet.vx = 115 * pet.facing;
            show(PetAction::Hop, Mood::Laughing, 0);
            cue(SoundCue::Whoosh);
            break;
        // The landing takes one frame: the leaf goes and the burst flies up where the pet comes
        // down.
        case 1:
            next_stage();
            pet.beat_prop.reset();
            cue(SoundCue::Pop);
            burst(14, {pet.x + 14 * pet.facing, ground - 3}, 180, {80, 150});
            break;
        case 2:
            // In snow it digs for 1.5 s and comes up with snow on its head. Elsewhere it sprawls
            // for 0.35 s and hops until 1 s have passed.
            if (snow) {
                show(PetAction::Digging, Mood::Laughing, 1);
                if (t <= 1.5f) break;
                pet.snow_on_head = 1;
                hold_face(Mood::Startled, 0.35f);
                next_stage();
                break;
            }
            show(t < 0.35f ? PetAction::Sprawl : PetAction::Hop, Mood::Laughing, 6);
            if (pet.weather == WeatherEffect::Rain && t >= 0.35f) {
                bend(PoseOverlayKind::RainSway, std::sin(4.5f * t));
                // The prop marks the umbrella as open, so the sound comes with the opening only.
                if (!pet.beat_prop) {
                    open_umbrella(pet.beat_overlay.a, 0.45f);
                    cue(SoundCue::SnowThump);
                }
            }
            if (t > 1) next_stage();
            break;
        default:
            show(PetAction::Rest, Mood::Laughing, 2.4f);
    }
}

void BeatFrame::slide_on_belly() {
    const bool sliding = pet.beat_elapsed >= 0.6f;
    const bool rain = pet.weather == WeatherEffect::Rain;
    if (!sliding) {
        pet.vx = 2.2f * walk_speed * pet.facing;
        walk(Mood::Laughing, 15, 15, true);
    } else {
        if (only_once()) {
            pet.vx = 190 * pet.facing;
            cue(SoundCue::Whoosh);
            if (rain) splashes(6, SoundCue::Pop);
        }
        show(PetAction::Sliding, Mood::Laughing, 0);
        // Friction takes away 55 % a second of what is left: 190 px/s drop to about 110 after one
        // second. The floor of 0 keeps a very long frame from reversing the slide.
        pet.vx *= std::max(1 - 0.55f * around.dt, 0.0f);
        if (now_and_then(30)) {
            // A part of its own speed, less a push backwards: at 190 px/s to the right this gives
            // from 37 down to -23.
            const float vx = 0.3f * pet.vx - random({20, 60}) * pet.facing;
            puff({pet.x - 4 * pet.facing, around.surface_y - 2}, {vx, -random({40, 70})});
        }
        advance_walk(pet, around.dt, true, true);
    }
    if (pet.x >= 60 && pet.x <= around.width - 60) return;
    // Turns it inward within 60 px of an edge and keeps its speed, so a slide goes on the other
    // way.
    pet.facing = pet.x < 60 ? 1.0f : -1.0f;
    pet.vx = std::fabs(pet.vx) * pet.facing;
}

void BeatFrame::begin_chase_treat() {
    pet.vx = 0;
    // Closer than 1 px there is no clear side, so it keeps the way it faces.
    if (std::fabs(pet.beat_target_x - pet.x) > 1) pet.facing = facing_to(pet.x, pet.beat_target_x);
}

void BeatFrame::chase_treat() {
    // A treat too near the edge is moved to where the pet can stand, or the way to it would never
    // end.
    const float treat = clamped(pet.beat_target_x, pet_left_end);
    const float way = std::fabs(treat - pet.x);
    // When the time runs out on the way it is just as happy. The beat ends with this frame, so the
    // heart and the sound come once.
    if (way <= 14 || over) {
        over = true;
        pet.vx = 0;
        pet.look_at.reset();
        show(PetAction::Hop, Mood::InLove, 0);
        hold_face(Mood::InLove, 1.6f);
        emote(EmoteKind::Heart, 1.6f);
        // A pet that is already going up keeps its jump.
        if (pet.vy >= 0) pet.vy = -135 * spring(0.75f, 1.25f);
        cue(SoundCue::Pip);
        return;
    }
    const bool near = way <= 44;
    const float speed = std::max(1.45f * walk_speed, 52.0f);
    pet.facing = facing_to(pet.x, treat);
    // The last step is cut to the way that is left, so it cannot run past the treat and turn back
    // and forth.
    pet.x += std::min(speed * around.dt, way) * pet.facing;
    pet.vx = speed * pet.facing;
    show(near ? PetAction::Hop : PetAction::Walk, Mood::Content, near ? 9.5f : std::max(profile.pace, 0.75f) * 9);
    pet.look_at = Vec2{treat, around.surface_y - 10};
}
