/*
 * Plays the companions' animated scenes, one frame per call. Scenes with several steps keep the
 * current step in beat_stage and the time since it began in beat_elapsed, and next_stage moves
 * them on. Others, such as fly and sing, go by elapsed time alone. Many clear the speed first and
 * then set pose, face, sound and particles, so a leap has to write vx after that. State in Pet
 * carries a scene between frames, and what one step leaves there, such as a marker or an overlay,
 * a later step clears. For the airborne stage of hover_and_plop, hover moves the pet instead.
 */
#include "base/num.h"
#include "world/companions/beats.h"

#include <algorithm>
#include <cmath>

// What single species do.

namespace {

// Whatever it was, it isn't there.
void land_on_nothing(BeatFrame& frame, float squash, float width) {
    Pet& pet = frame.pet;
    const float t = pet.beat_elapsed;
    // The impact belongs to the first frame of the stage. Repeated on later frames, it would hold
    // the squash and pile up sounds and particles.
    if (frame.opening()) {
        pet.squash = squash;
        frame.cue(SoundCue::Pop);
        frame.burst(6, {pet.x + 8 * pet.facing, frame.around.surface_y - 3}, width, {55, 85});
    }
    if (t < 0.28f) {
        frame.show(PetAction::Sprawl, Mood::Laughing, 3);
    } else {
        frame.show(PetAction::Attend, Mood::Cheeky, 3);
    }
    // An end that was already set is kept. Otherwise the scene closes at 0.75 s, 0.47 s after the
    // pet got up from its sprawl.
    frame.over = frame.over || t >= 0.75f;
}

// Leaves the airborne stage 1 for stage 2, where hover_and_plop plays the landing. Both hover and
// hover_and_plop come through here, so the hover ends the same way whether it ran its full time or
// was cut short. The clock is set back by hand because the stage is written directly.
void end_hover(Pet& pet) {
    pet.beat_stage = 2;
    pet.beat_elapsed = 0;
    pet.vx = 0;
    pet.beat_overlay = {};
    pet.mood = Mood::Startled;
    pet.show_emote(EmoteKind::Exclaim, 0, 0.8f);
}

}  // namespace

void BeatFrame::begin_catch_flakes() {
    if (pet.weather == WeatherEffect::Sakura) emote(EmoteKind::Flower, 1.2f);
    if (pet.weather == WeatherEffect::Autumn) emote(EmoteKind::Acorn, 1.2f);
}

void BeatFrame::catch_flakes() {
    // Has to be read before show and the cleared speed below overwrite the action and vx of the
    // last frame.
    const bool was_walking = pet.action == PetAction::Walk && pet.vx != 0;
    // The marker is an offset from the pet, not a place in the world. A new flake starts 95 above
    // it, and as it falls 34 a second it needs about 2.6 s to come down to -6, where it is caught.
    if (!pet.marker) pet.marker = Vec2{(random() - 0.5f) * 70, -95};
    Vec2& flake = *pet.marker;
    flake.y += 34 * around.dt;
    flake.x += std::sin(2.3f * pet.beat_elapsed) * 18 * around.dt;
    // Stretches further the lower the flake is: 0.15 at the start, about 0.51 at a height of 50,
    // and 1 at a height of 6.
    float reach = clamp_to(1 - (clamp_to(-flake.y, 6, 95) - 6) / 89, 0.15f, 1);
    show(PetAction::LookUp, flake.y <= -30 ? Mood::Curious : Mood::Startled, 2.6f);
    pet.vx = 0;

    // Steps under it, and not for every little sway.
    if (std::fabs(flake.x) > (was_walking ? 1 : 4)) {
        pet.facing = facing_to(0, flake.x);
        pet.vx = 0.7f * walk_speed * pet.facing;
        // The step is cut to the distance left, so the pet doesn't overshoot and turn back. It
        // carries the sign of the direction.
        const float way = std::min(std::fabs(pet.vx) * around.dt, std::fabs(flake.x)) * pet.facing;
        pet.x += way;
        // The pet moved, so its offset to the flake shrinks by the same amount. Without this the
        // flake would be dragged along and never be reached.
        flake.x -= way;
        pet.action = PetAction::Walk;
        pet.anim_clock += 7.8f * around.dt;
        reach = std::max(0.65f * reach, 0.15f);
    }
    bend(PoseOverlayKind::ReachUp, reach);
    if (flake.y <= -6) return;

    // From here on the reference flake points to nothing and must not be used. The empty marker
    // makes the next frame drop a new flake.
    pet.marker.reset();
    pet.beat_overlay.a = 1;
    hold_face(Mood::Laughing, 0.7f);
    pet.vx = 0;
    pet.vy = -120 * profile.hop;
    cue(SoundCue::SnowThump);
    if (pet.weather != WeatherEffect::Snow) burst(4, muzzle(), 75, {35, 55});
    if (pet.weather == WeatherEffect::Sakura) {
        sparkles(muzzle(), 4);
        emote(EmoteKind::Heart, 1.1f);
        hold_face(Mood::InLove, 0.7f);
    }
    // Counts catches here, not steps: after the third the scene is over. The clock runs on, so the
    // sway of the next flake carries on from where it was.
    ++pet.beat_stage;
    over = over || pet.beat_stage >= 3;
}

void BeatFrame::begin_seek_cursor() {
    emote(EmoteKind::Heart, 1.6f);
}

// Stage 0 walks, stage 1 waits but may set off again, and stage 2 stays put for good. The pet
// walks while the pointer is less than 260 above the ground and more than 46 to the side, so it
// stops next to the pointer and not under it.
void BeatFrame::seek_cursor() {
    // The pointer may be on another monitor.
    const float place = clamped(around.pointer.x, pet_left_end);
    // Led away from where it had stopped, out of a tree for instance, it stays there: back in it would tremble.
    if (pet.beat_stage == 1 && pet.action == PetAction::Walk && pet.vx == 0) pet.beat_stage = 2;
    if (pet.beat_stage < 2 && around.pointer.y > around.surface_y - 260 && std::fabs(place - pet.x) > 46) {
        pet.facing = facing_to(pet.x, place);
        pet.vx = 1.1f * walk_speed * pet.facing;
        walk(Mood::Content, 8.5f, 2, false);
        // If walk leaves the pet standing instead of walking, that counts as stage 1; otherwise
        // the stage is 0 again.
        pet.beat_stage = pet.action == PetAction::Stand;
    } else {
        // Raises 0 to 1 but leaves 2 alone, or the pet would forget that it was to stay. The type
        // is spelled out because std::max needs both arguments to have the same one.
        pet.beat_stage = std::max<uint8_t>(pet.beat_stage, 1);
        pet.vx = 0;
        show(PetAction::Attend, Mood::InLove, 3);
    }
}

// Crouches for 1.6 s, leaps, looks puzzled for one frame and then scratches itself. It never sets
// over, so something else has to end the scratching.
void BeatFrame::hunt_cursor() {
    const float t = pet.beat_elapsed;
    const Vec2 prey = around.pointer;
    play_to_stage(2, endless);
    pet.vx = 0;
    if (pet.beat_stage == 0) {
        // A pointer whose x is not finite fails the distance test, so the leap below never
        // computes with it. The same goes for look_at, which is only set from a finite x.
        const bool in_range =
            prey.y > around.surface_y - 220 && prey.y < around.surface_y + 40 && std::fabs(prey.x - pet.x) < 320;
        show(PetAction::Crouch, Mood::Startled, 3);
        pet.look_at.reset();
        if (std::isfinite(prey.x)) pet.look_at = prey;
        if (in_range) pet.facing = facing_to(pet.x, prey.x);
        if (t <= 1.6f) return;
        next_stage();
        // Aims to cover the distance in 0.8 s, within the speed limit: a pointer 120 away gives
        // 150, one 300 away would give 375 and is cut to 240. With nothing in range it leaps 90
        // ahead, at 112.5. This has to come after vx was cleared above.
        pet.vx = clamp_to((in_range ? prey.x - pet.x : 90 * pet.facing) / 0.8f, -240, 240);
        pet.vy = -280;
        show(PetAction::Hop, Mood::Laughing, 0);
        pet.look_at.reset();
        cue(SoundCue::Whoosh);
    } else if (pet.beat_stage == 1) {
        next_stage();
        pet.squash = 0.8f;
        hold_face(Mood::Startled, 0.5f);
        emote(EmoteKind::Question, 1);
    } else {
        // The face changes every two thirds of a second: 0 to 0.67 s cheeky, then content until
        // 1.33 s, and so on.
        show(PetAction::Scratching, to_whole<int>(1.5f * t) % 2 == 0 ? Mood::Cheeky : Mood::Content, 15);
    }
}

void BeatFrame::chase_imagined_dot() {
    const float t = pet.beat_elapsed;
    const float ground = around.surface_y;
    play_to_stage(3);
    pet.vx = 0;
    // Takes the direction from facing at the moment of the call, so the second leap goes back the
    // way the first one came. The dot is let go of here too, or the pet would stare at it in
    // flight.
    const auto leap = [&](float vy, float vx, SoundCue sound) {
        next_stage();
        pet.look_at.reset();
        pet.vy = vy;
        pet.vx = vx * pet.facing;
        show(PetAction::Hop, Mood::Laughing, 0);
        cue(sound);
    };
    switch (pet.beat_stage) {
        case 0:
            show(PetAction::Stand, Mood::Startled, 4);
            pet.look_at = Vec2{pet.x + 42 * pet.facing, ground - 3};
            if (opening()) {
                emote(EmoteKind::Exclaim, 1);
                cue(SoundCue::Pip);
            }
            if (t >= 0.45f) next_stage();
            break;
        case 1:
            show(PetAction::Crouch, Mood::Startled, 10);
            if (t >= 0.55f) leap(-215, 135, SoundCue::Whoosh);
            break;
        case 2:
            // Turns around once only. Done on every frame of the stage, it would flip to and fro,
            // and the direction of the leap would be down to chance.
            if (opening()) {
                pet.facing = -pet.facing;
                emote(EmoteKind::Question, 0.75f);
            }
            show(PetAction::Crouch, Mood::Startled, 10);
            pet.look_at = Vec2{pet.x + 48 * pet.facing, ground - 3};
            if (t >= 0.38f) leap(-235, 150, SoundCue::SnowThump);
            break;
        default:
            land_on_nothing(*this, 0.8f, 140);
    }
}

void BeatFrame::bristle() {
    const float t = pet.beat_elapsed;
    play_to_stage(3);
    pet.vx = 0;
    // Shared by the frame that jumps and by the whole of stage 1, so the arched back is there from
    // take-off and doesn't snap in a frame later.
    const auto arch_back = [&] {
        pet.stretch_amount = 0.76f;
        bend(PoseOverlayKind::Lean, -0.25f, -0.25f, -0.35f);
    };
    switch (pet.beat_stage) {
        case 0:
            show(PetAction::Stand, Mood::Startled, 4);
            pet.sweat = std::max(pet.sweat, 0.8f);
            pet.look_at = Vec2{pet.x + 32 * pet.facing, around.surface_y - 4};
            if (opening()) {
                emote(EmoteKind::Exclaim, 1.4f);
                cue(SoundCue::Pip);
            }
            if (t < 0.45f) break;
            next_stage();
            pet.vy = -175;
            pet.action = PetAction::Stretching;
            arch_back();
            break;
        case 1:
            show(PetAction::Stretching, Mood::Startled, 4);
            pet.sweat = std::max(pet.sweat, 0.4f);
            arch_back();
            if (t < 0.8f) break;
            next_stage();
            // The stretch, the overlay and the gaze outlast the stage that set them, so all three
            // are cleared before the pet crouches to pounce.
            pet.stretch_amount = 0;
            bend(PoseOverlayKind::None);
            pet.look_at.reset();
            break;
        case 2:
            show(PetAction::Crouch, Mood::Startled, 9);
            if (t < 0.65f) break;
            next_stage();
            pet.vy = -255;
            pet.vx = 135 * pet.facing;
            show(PetAction::Hop, Mood::Laughing, 0);
            cue(SoundCue::Whoosh);
            break;
        default:
            land_on_nothing(*this, 0.85f, 145);
    }
}

// Runs along gathering snow, tumbles, digs itself out and shakes. Unlike its neighbours it doesn't
// clear vx up front, because the tumble in stage 1 slows down from the speed of the frame before.
void BeatFrame::run_from_snowball() {
    const float t = pet.beat_elapsed;
    const float ground = around.surface_y;
    play_to_stage(2);
    switch (pet.beat_stage) {
        case 0:
            pet.vx = 1.35f * walk_speed * pet.facing;
            pet.x += pet.vx * around.dt;
            show(PetAction::Walk, t < 0.7f ? Mood::Content : Mood::Startled, 11);
            bend(PoseOverlayKind::Run);
            // The snow builds up evenly to 0.65 over the 1.15 s of the run, about 0.33 halfway. It
            // only becomes 1 when the pet is buried in the next stage.
            pet.snow_on_head = std::min(t / 1.15f * 0.65f, 0.65f);
            // True on every frame after 0.7 s, so the check keeps an emote that is already showing
            // from being started again.
            if (t >= 0.7f && pet.emote_kind == EmoteKind::None) emote(EmoteKind::Exclaim, 0.9f);
            if (now_and_then(14)) spray(1, {pet.x + 16 * pet.facing, ground - 3}, {-35, -55}, {45, 65});
            if (t < 1.15f) break;
            next_stage();
            bend(PoseOverlayKind::None);
            pet.vy = -175;
            // Thrown backwards while still facing the way it ran.
            pet.vx = -95 * pet.facing;
            show(PetAction::Roll, Mood::Startled, 0);
            pet.sweat = 0.9f;
            cue(SoundCue::Boop);
            burst(6, {pet.x + 12 * pet.facing, ground - 6}, 150, {65, 95});
            break;
        case 1:
            if (t < 0.36f) {
                show(PetAction::Roll, Mood::Startled, 10);
                // Loses speed in proportion to the frame time, 5% at 60 frames a second. The lower
                // bound makes a frame longer than a third of a second stop the pet instead of
                // reversing it.
                pet.vx *= std::max(1 - 3 * around.dt, 0.0f);
                pet.x += pet.vx * around.dt;
                break;
            }
            pet.vx = 0;
            if (passes(0.36f)) {
                pet.snow_on_head = 1;
                cue(SoundCue::Pop);
                burst(6, {pet.x, ground - 4}, 140, {55, 90});
            }
            show(PetAction::Digging, Mood::Startled, 2);
            if (t < 0.95f) break;
            next_stage();
            pet.vy = -135;
            cue(SoundCue::SnowThump);
            break;
        default:
            pet.vx = 0;
            if (t < 0.75f) {
                show(PetAction::Attend, t < 0.35f ? Mood::Startled : Mood::Curious, 4);
                pet.snow_on_head = 1;
                bend(PoseOverlayKind::Lean, std::sin(5.2f * t) * 0.16f - 0.2f, 0.1f, -0.18f);
                break;
            }
            show(PetAction::Shaking, Mood::Laughing, 28);
            pet.snow_on_head = 0;
            bend(PoseOverlayKind::None);
            over = over || t >= 1.15f;
    }
}

// Gathers itself for 0.6 s, then jumps once; pet.alternate decides between a real flight and a
// flop. A flight gets the stronger push, a fanfare and a happy face, while the flop is marked as
// falling. It doesn't set over itself.
void BeatFrame::fly() {
    const bool succeeds = pet.alternate;
    const float t = pet.beat_elapsed;
    pet.vx = 20 * pet.facing;
    if (t <= 0.6f) {
        show(PetAction::Rest, Mood::Grumpy, 0);
        // Sinks down evenly, to 0.25 after 0.3 s and 0.5 at take-off, but doesn't lessen a
        // stronger squash left from before.
        pet.squash = std::max(pet.squash, t / 0.6f * 0.5f);
        return;
    }
    // This point is passed on every later frame as well, so without the check the push, the sounds
    // and the eight bits of confetti would come again each time.
    if (only_once()) {
        pet.vy = (succeeds ? -520 : -330) * std::max(profile.hop, 0.8f);
        // It falls on its nose from any height.
        pet.release_y = succeeds ? pet.y : pet.y - 120;
        pet.falling = !succeeds;
        pet.squash = 0.8f;
        cue(SoundCue::Whoosh);
        if (succeeds) cue(SoundCue::Arpeggio);
        for (int i = 0; i < 8; ++i) {
            const float x = pet.x + (random() - 0.5f) * 30;
            const float vx = (random() - 0.5f) * 160;
            around.particles.push_back(spawn_confetti(x, head_top(), vx, -random({60, 140})));
        }
    }
    show(PetAction::Hop, succeeds ? Mood::Laughing : Mood::Startled, 12);
}

// The marker is a lump of snow.
void BeatFrame::shake_antlers() {
    const float t = pet.beat_elapsed;
    play_to_stage(3);
    pet.vx = 0;
    switch (pet.beat_stage) {
        case 0: {
            const float way = std::min(t / 0.6f, 1.0f);
            show(PetAction::LookUp, Mood::Curious, 3);
            pet.look_at = Vec2{pet.x, around.surface_y - 46};
            // Slides from 48 down to 17 above the pet and from 2 in front to 2 behind. It ends
            // exactly where stage 1 holds it, so the lump doesn't jump.
            pet.marker = Vec2{2 * pet.facing * (1 - 2 * way), 31 * way - 48};
            if (t < 0.6f) break;
            next_stage();
            pet.snow_on_head = 1;
            pet.squash = 0.55f;
            pet.sweat = 0.85f;
            pet.look_at.reset();
            emote(EmoteKind::Exclaim, 0.85f);
            cue(SoundCue::SnowThump);
            break;
        }
        case 1:
            show(PetAction::Stand, Mood::Startled, 6);
            pet.snow_on_head = 1;
            pet.marker = Vec2{-2 * pet.facing, -17};
            bend(PoseOverlayKind::Lean, std::sin(14 * t) * 0.22f - 0.3f, -0.15f);
            if (t < 0.55f) break;
            next_stage();
            bend(PoseOverlayKind::None);
            pet.shake_off_left = 0.9f;
            cue(SoundCue::Whoosh);
            break;
        case 2: {
            constexpr float hold = 0.58f;
            if (t < hold) {
                show(PetAction::Shaking, Mood::Grumpy, 38);
                pet.snow_on_head = 1;
                // Rattles 4.5 to either side of its resting place while the pet shakes, before it
                // comes loose at 0.58 s.
                pet.marker = Vec2{std::sin(42 * t) * 4.5f - 2 * pet.facing, -17};
                if (now_and_then(20)) burst(1, {pet.x, head_top() - 6}, 180, {40, 80});
                break;
            }
            show(PetAction::Shaking, Mood::Laughing, 38);
            if (passes(hold)) {
                pet.snow_on_head = 0;
                pet.vy = -115;
                cue(SoundCue::SnowThump);
                spray(7, {pet.x, head_top() - 12}, {70, 90}, {95, 90});
            }
            const float flight = t - hold;
            // A thrown curve that starts at the resting place, 2 behind and 17 up. It peaks near
            // 26 up after 0.18 s, and when the stage ends after 0.47 s it is about 59 ahead and 4
            // up.
            pet.marker = Vec2{(130 * flight - 2) * pet.facing, 260 * flight * flight - 95 * flight - 17};
            if (t < 1.05f) break;
            next_stage();
            pet.marker.reset();
            emote(EmoteKind::Star, 0.8f);
            break;
        }
        default:
            show(PetAction::Hop, Mood::Laughing, 8);
            over = over || t >= 0.55f;
    }
}

// Finds an acorn, balances it with a sway, loses it with a wobble, sulks for half a second and
// then hops happily. Each step runs on its own clock, and the Sneeze overlay is taken off before
// the sulking starts.
void BeatFrame::balance_acorn() {
    const float t = pet.beat_elapsed;
    play_to_stage(3);
    pet.vx = 0;
    switch (pet.beat_stage) {
        case 0:
            show(PetAction::Peer, Mood::Curious, 13);
            if (opening()) emote(EmoteKind::Acorn, 1.5f);
            if (t < 0.6f) break;
            next_stage();
            pet.bubble = PetBubble{.icon = EmoteKind::Acorn};
            cue(SoundCue::SnowThump);
            break;
        case 1:
            show(PetAction::LookUp, Mood::Grumpy, 4);
            bend(PoseOverlayKind::Lean, std::sin(5.2f * t) * 0.16f - 0.42f, std::sin(6.5f * t) * 0.1f, -0.25f);
            if (t < 1.3f) break;
            next_stage();
            pet.sweat = 0.8f;
            emote(EmoteKind::Exclaim, 0.8f);
            cue(SoundCue::Boop);
            break;
        case 2:
            show(PetAction::Wobbling, Mood::Startled, 8);
            bend(PoseOverlayKind::Sneeze, -0.6f);
            if (t < 0.6f) break;
            next_stage();
            bend(PoseOverlayKind::None);
            break;
        default:
            if (t < 0.5f) {
                show(PetAction::Attend, Mood::Grumpy, 2.5f);
                break;
            }
            // The condition above holds the sulk until 0.5 s; the hop's push, heart and sound come
            // once as the clock goes past it, while the pose after it goes on until 1.05 s.
            if (passes(0.5f)) {
                pet.vy = -125;
                emote(EmoteKind::Heart, 0.9f);
                cue(SoundCue::Pip);
            }
            show(PetAction::Hop, Mood::Laughing, 9);
            over = over || t >= 1.05f;
    }
}

// Only the hedgehog rolls; other species just shake. The direction lives in beat_start_facing: it
// is read first, taken back after advance_walk in case that turned the pet, and forced inwards
// within 60 of either edge for the next frame.
void BeatFrame::roll_as_ball() {
    if (pet.species != Species::Hedgehog) {
        show(PetAction::Shaking, Mood::Content, 30);
        return;
    }
    pet.facing = pet.beat_start_facing;
    // Slows from 110 to 55 after 1.3 s, and from about 2.2 s creeps on at 16.5 so that it doesn't
    // come to a halt.
    pet.vx = 110 * pet.facing * std::max(1 - pet.beat_elapsed / 2.6f, 0.15f);
    show(PetAction::Curl, Mood::Asleep, 2);
    advance_walk(pet, around.dt, true, true);
    pet.beat_start_facing = pet.facing;
    if (pet.x < 60) pet.beat_start_facing = 1;
    if (pet.x > around.width - 60) pet.beat_start_facing = -1;
}

// Breathes in for a second and then blows once, a big breath or a small one depending on
// pet.alternate.
void BeatFrame::try_fire() {
    const bool succeeds = pet.alternate;
    const float t = pet.beat_elapsed;
    pet.vx = 0;
    if (t < 1) {
        show(PetAction::Attend, Mood::Grumpy, 0);
        pet.squash = std::max(pet.squash, 0.35f);
        bend(PoseOverlayKind::Puff, t);
        return;
    }
    if (only_once()) {
        pet.breath_left = succeeds ? 1.3f : 0.9f;
        pet.big_breath = succeeds;
        cue(succeeds ? SoundCue::Whoosh : SoundCue::SnowThump);
        if (succeeds) cue(SoundCue::Arpeggio);
    }
    // Falls from 1 to 0 between 1 s and 1.9 s, so 0.5 at 1.45 s. It goes into the overlay as a
    // negative puff, the reverse of breathing in, and the overlay is dropped once it is hardly
    // there.
    const float breath = clamp_to(1 - (t - 1) / 0.9f, 0, 1);
    bend(breath > 0.02f ? PoseOverlayKind::Puff : PoseOverlayKind::None, -breath);
    show(PetAction::Attend, succeeds ? Mood::Laughing : t < 1.6f ? Mood::Startled : Mood::Grumpy, 0);
}

// A stage for each hiccup.
void BeatFrame::hiccup() {
    const float t = pet.beat_elapsed;
    pet.vx = 0;
    show(PetAction::Rest, t < 0.25f ? Mood::Startled : Mood::Grumpy, 2);
    if (t >= 0.55f) {
        bend(PoseOverlayKind::Puff, clamp_to((t - 0.55f) / 0.3f, 0, 1) * 0.7f);
    } else if (t < 0.35f && pet.beat_stage > 0) {
        bend(PoseOverlayKind::Puff, -0.9f * (1 - t / 0.35f));
    } else {
        bend(PoseOverlayKind::None);
    }
    if (t <= 0.85f) return;
    if (pet.beat_stage == 0) emote(EmoteKind::Exclaim, 0.7f);
    // Every 0.85 s the next stage starts the same round over, so the number of stages has no limit
    // here.
    next_stage();
    pet.squash = 0.9f;
    pet.vy = -120;
    bend(PoseOverlayKind::Puff, -0.95f);
    cue(SoundCue::SnowThump);
    if (pet.species != Species::MintDragon) return;
    pet.breath_left = 0.35f;
    pet.big_breath = false;
}

void BeatFrame::hover_and_plop() {
    const float t = pet.beat_elapsed;
    play_to_stage(3);
    pet.vx = 0;
    switch (pet.beat_stage) {
        case 0:
            show(PetAction::Stand, Mood::Grumpy, 28);
            bend(PoseOverlayKind::Flap);
            pet.squash = std::max(pet.squash, std::min(t / 0.7f, 1.0f) * 0.4f);
            if (t < 0.7f) break;
            next_stage();
            pet.vy = -165;
            pet.vx = 14 * pet.facing;
            show(PetAction::Hop, Mood::Laughing, 0);
            emote(EmoteKind::Star, 0.9f);
            cue(SoundCue::Whoosh);
            break;
        // While hover has hold of the pet it plays this stage. If the scene gets here still in
        // stage 1, the hover is not running, and it moves on to the landing.
        case 1:
            end_hover(pet);
            break;
        case 2:
            next_stage();
            pet.squash = 0.9f;
            bend(PoseOverlayKind::None);
            cue(SoundCue::Pop);
            burst(6, {pet.x, around.surface_y - 3}, 140, {55, 85});
            break;
        default:
            show(t < 0.65f ? PetAction::Sprawl : PetAction::Attend, t < 1.05f ? Mood::Dizzy : Mood::Cheeky,
                 t < 0.65f ? 5.0f : 4.0f);
            over = over || t >= 1.35f;
    }
}

// Holds the pet in the air and returns true if it has moved it this frame. False means it did
// nothing or has just let go. Being picked up by another state, play, a held expression or
// dizziness cuts the hover short.
bool hover(Pet& pet, const PetSurroundings& around) {
    const bool hovers = pet.beat_started && pet.beat_stage == 1 && current_beat(pet) == Beat::TinyHoverPlop &&
                        !pet.busy() && !pet.play && pet.expression_hold <= 0 && pet.dizzy_left <= 0;
    if (!hovers) return false;
    const float dt = around.dt;
    pet.beat_elapsed += dt;
    count_down(pet.beat_left, dt);
    if (pet.beat_elapsed >= 1.25f) {
        end_hover(pet);
        // Makes sure the pet sets off downwards at 15 or more, even if the bobbing was just
        // carrying it up.
        pet.vy = std::max(pet.vy, 15.0f);
        return false;
    }
    const bool tired = pet.beat_elapsed >= 0.75f;
    pet.anim_clock += 16 * dt;
    pet.beat_overlay = {.kind = PoseOverlayKind::Flap};
    pet.action = PetAction::Hop;
    pet.mood = tired ? Mood::Grumpy : Mood::Laughing;
    if (tired) pet.sweat = std::max(pet.sweat, 0.65f);

    const float ground = around.surface_y;
    // The spring takes over once the pet is 10 above the ground or its hop has nearly run out.
    // Until then the hop rises under plain gravity, as the spring would swallow the push.
    if (pet.y <= ground - 10 || pet.vy >= -20) {
        const float height = ground - 14 + 2.5f * std::sin(18 * pet.beat_elapsed);
        // Steers the speed towards nine times the distance to the bobbing height, so 10 too low
        // asks for -90. The share per frame is at most 1, or a long frame would overshoot and
        // shake.
        pet.vy += std::min(14 * dt, 1.0f) * ((height - pet.y) * 9 - pet.vy);
        // Stays at least 5 above the ground, so a dip of the spring doesn't land the pet early.
        pet.y = std::min(pet.y + pet.vy * dt, ground - 5);
    } else {
        pet.vy += 680 * dt;
        pet.y += pet.vy * dt;
    }
    pet.x += pet.vx * dt;
    return true;
}

void BeatFrame::begin_sing() {
    emote(EmoteKind::Note, 1.6f);
}

void BeatFrame::sing() {
    const float t = pet.beat_elapsed;
    // A verse lasts two thirds of a second. Even ones are sung standing and odd ones walking, and
    // with flippers the second verse is flapped, unless rain calls for the umbrella.
    const int verse = to_whole<int>(1.5f * t);
    const bool walks = verse % 2 == 1;
    pet.vx = walks ? 0.6f * walk_speed * pet.facing : 0;
    show(walks ? PetAction::Walk : PetAction::Stand, Mood::Laughing, 6.5f);
    if (walks) advance_walk(pet, around.dt, true, false);
    if (pet.weather == WeatherEffect::Rain) {
        open_umbrella(std::sin(4 * t), 0);
    } else if (has_flippers() && verse == 1) {
        bend(PoseOverlayKind::Flap, 1.5f * t, 0.22f, -0.26f);
    } else {
        bend(PoseOverlayKind::Lean, std::sin(5.8f * t) * 0.26f - 0.34f, 0.22f, -0.26f);
    }
}

void BeatFrame::kick_boots() {
    const float t = pet.beat_elapsed;
    play_to_stage(2);
    pet.vx = 0;
    switch (pet.beat_stage) {
        case 0:
            show(PetAction::Wobbling, Mood::Startled, 10);
            bend(PoseOverlayKind::Flap);
            if (t < 0.45f) break;
            next_stage();
            bend(PoseOverlayKind::None);
            emote(EmoteKind::Note, 1.8f);
            cue(SoundCue::SnowThump);
            break;
        case 1:
            // In the 1.9 s of rolling, the loving face shows from 1.25 s to 1.875 s.
            show(PetAction::Roll, to_whole<int>(1.6f * t) % 3 == 2 ? Mood::InLove : Mood::Laughing, 14);
            if (now_and_then(8)) burst(1, {pet.x, around.surface_y - 12}, 90, {45, 65});
            if (t < 1.9f) break;
            next_stage();
            pet.vy = -125;
            show(PetAction::Hop, Mood::Cheeky, 0);
            cue(SoundCue::Pip);
            break;
        default:
            show(PetAction::Hop, t < 0.25f ? Mood::Cheeky : Mood::Content, 8);
            over = over || t >= 0.5f;
    }
}
