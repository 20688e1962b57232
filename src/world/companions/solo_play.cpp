/*
 * Begins a companion's solo plays, carries them on frame by frame, and holds those that need no
 * prop. start_solo_play fills a SoloPlay, has bring_thing lay out what the kind needs and stores
 * it in the pet. play_step then works on a copy: it advances the clocks and a rolling ball, calls
 * the kind's function from scripts, keeps the pet in range and stores the copy back. A play is
 * over when its seconds in the table are used up, whichever step it is in.
 */
#include "base/num.h"
#include "config/weather.h"
#include "world/companions/games.h"
#include "world/companions/solo.h"

#include <algorithm>
#include <array>
#include <cmath>

// How a companion begins to play by itself, and the plays that need nothing.

namespace {

using enum PetAction;
using enum Mood;

void chase_tail(const Solo& solo) {
    Pet& pet = solo.pet;
    SoloPlay& play = solo.play;
    const float t = solo.time();
    switch (play.phase) {
        case 0:
            solo.show(Rest, Curious, 5);
            solo.watch({pet.x - 36 * pet.facing, play.ground_y - 10});
            if (solo.starts()) pet.show_emote(EmoteKind::Exclaim, 0, 0.75f);
            if (!solo.ends(0.5f)) return;
            play.start_x = pet.x;
            pet.look_at.reset();
            solo.cue(SoundCue::Pip);
            return;
        case 1: {
            constexpr float spins = 2.15f;
            constexpr float turns = 2.6f;
            // 2.6 turns stop at 0.6 of a turn, where the cosine is about -0.81 and the sine about
            // -0.59. The pet then looks backwards, about 7 left of start_x, which is why its
            // facing is put back as the step closes.
            const float angle = std::min(t / spins, 1.0f) * turns * two_pi;
            solo.show(Walk, Laughing, 20);
            play.overlay = {PoseOverlayKind::Spin, 0, angle};
            pet.facing = std::cos(angle) < 0 ? -play.facing : play.facing;
            solo.stand_at(play.start_x + 12 * std::sin(angle));
            solo.throw_back(12, 6, {35, 30}, {45, 45});
            if (!solo.ends(spins)) return;
            pet.facing = play.facing;
            pet.shake_off_left = 0.28f;
            play.overlay = {};
            return;
        }
        case 2:
            solo.show(Wobbling, Dizzy, 6);
            solo.ends(0.6f);
            return;
        default:
            solo.show(Rest, t < 0.25f ? Cheeky : Content, 3);
    }
}

void leap_to_ledge(const Solo& solo) {
    Pet& pet = solo.pet;
    SoloPlay& play = solo.play;
    const float t = solo.time();
    const Vec2 target{play.target_x, play.target_y};
    switch (play.phase) {
        case 0:
            if (std::fabs(target.x - pet.x) > 4) pet.facing = facing_to(pet.x, target.x);
            solo.show(LookUp, Curious, 3);
            solo.watch(target);
            if (solo.starts()) pet.show_emote(EmoteKind::Exclaim, 0, 0.7f);
            solo.ends(0.75f);
            return;
        case 1: {
            solo.show(Crouch, Grumpy, 6.5f);
            pet.squash = std::min(t / 0.65f, 0.55f);
            if (!solo.ends(0.7f)) return;
            pet.look_at.reset();
            // Onto a low one; it tries the others in vain.
            constexpr float highest = 49;
            const float height = play.ground_y - target.y + 6;
            // A ledge 40 up makes height 46, and the hop starts at about 250. One 60 up makes 66,
            // over the limit, so the rise is the larger of 22 and 28 and the hop starts at about
            // 195.
            const float rise = height <= highest ? height : std::max(height - 44, 28.0f);
            solo.hop(clamp_to(std::sqrt(1360 * rise), 195, 260), 26 * pet.facing);
            solo.cue(SoundCue::Whoosh);
            return;
        }
        case 2:
            solo.show(Hop, pet.vy < 15 ? Laughing : Startled, 13);
            // Closes on landing, at the earliest after 0.25 s, so that the frames of take-off do
            // not count as one.
            if (!solo.around.standing || !solo.ends(0.25f)) return;
            pet.vx = 0;
            pet.squash = 0.85f;
            pet.sweat = 0.75f;
            solo.cue(SoundCue::Pop);
            pet.show_emote(EmoteKind::Note, 0, 1.5f);
            // Starts from pet.y and not from ground_y, as the pet may now stand on the ledge.
            solo.burst({pet.x, pet.y - 3}, 6, 130, 50, 85);
            return;
        default:
            play.overlay = {};
            if (t < 0.38f) {
                solo.show(Sprawl, Grumpy);
            } else if (t < 1.65f) {
                solo.show(Grooming, to_whole<int>(t / 0.5f) % 2 == 0 ? Content : Cheeky, 5);
                play.overlay = {PoseOverlayKind::PawToMouth, 0, 3.8f * t};
            } else {
                solo.show(Stand, Content);
            }
    }
}

void stretch(const Solo& solo) {
    Pet& pet = solo.pet;
    const float t = solo.time();
    switch (solo.play.phase) {
        case 0:
            solo.show(Attend, t < 0.2f ? Drowsy : Yawning);
            pet.stretch_amount = 0;
            solo.ends(1.05f);
            return;
        case 1:
            solo.show(Stretching, t < 0.45f ? Yawning : Content);
            // Ends at 0.48, and the next step goes on from 0.5 to 1, so the two look like one
            // stretch. Change one and the other has to follow.
            pet.stretch_amount = 0.48f * std::min(t / 1.05f, 1.0f);
            solo.ends(1.05f);
            return;
        case 2:
            solo.show(Stretching, Content);
            pet.stretch_amount = 0.5f + std::min(0.5f * t, 0.5f);
            if (solo.ends(1)) pet.blink_left = 0.14f;
            return;
        default:
            solo.show(Stand, Content);
    }
}

// Has no phases but goes by the time since the start and the time left, so more seconds in the
// table lengthen the grooming alone. With 3.6 s it lasts from 0.4 to 3.05 s.
void groom(const Solo& solo) {
    constexpr float starts = 0.4f;
    SoloPlay& play = solo.play;
    const float left = play.duration - play.elapsed;
    play.overlay = {};
    if (play.elapsed < starts) {
        solo.show(Attend, Content, 2.5f);
    } else if (left < 0.55f) {
        solo.show(left < 0.28f ? Stand : Attend, left < 0.3f ? Content : InLove, 2.5f);
    } else {
        solo.show(Grooming, to_whole<int>(2.4f * play.elapsed) % 3 == 2 ? Cheeky : Content, 5.2f);
        play.overlay = {PoseOverlayKind::PawToMouth, 0, 4.2f * (play.elapsed - starts)};
    }
}

void watch_pointer(const Solo& solo) {
    Pet& pet = solo.pet;
    SoloPlay& play = solo.play;
    const Vec2 pointer = solo.around.pointer;
    // The pointer counts as present by its x alone. When it is outside the width, the pet looks at
    // the target given at the start.
    const bool there = pointer.x >= 0 && pointer.x <= solo.around.width;
    const Vec2 target = there ? pointer : Vec2{play.target_x, play.target_y};
    const Vec2 way = target - Vec2{pet.x, pet.y - companion_profile(pet.species).head_height};
    const float left = play.duration - play.elapsed;
    const bool close = std::fabs(way.x) < 80 && std::fabs(way.y) < 80;
    solo.show(Rest, play.elapsed < 0.35f ? Startled : close ? Content : Curious, 3.5f);
    // Within 10 to either side it does not turn, or it could flip under a pointer overhead. In the
    // last 0.45 s it keeps its facing while the lean fades.
    if (left > 0.45f && std::fabs(way.x) > 10) pet.facing = facing_to(0, way.x);
    solo.watch(target);
    if (solo.starts()) pet.show_emote(EmoteKind::Question, 0, 0.85f);
    const float fade = clamp_to(left / 0.45f, 0, 1);
    const float forward = clamp_to(way.x * pet.facing / 85, -1, 1);
    // A target 35 below the head gives 0.3 * 0.5 = 0.15 for both upright parts; fade brings all of
    // it to 0 by the end, so the pose does not snap back.
    play.overlay = {PoseOverlayKind::Lean, 0, 0.3f * clamp_to(way.y / 70, -1, 1) * fade, 0.6f * forward * fade,
                    0.3f * clamp_to(way.y / 70, -1, 1) * fade};
}

void nap(const Solo& solo) {
    // The steps take 4.55 of the 5.2 s and leave about 0.65 s for standing. The glow from
    // bring_thing stays on throughout, as no step touches the overlay.
    const float t = solo.time();
    switch (solo.play.phase) {
        case 0:
            solo.show(LookUp, Content, 2.5f);
            solo.ends(0.75f);
            return;
        case 1:
            solo.show(Attend, Drowsy, 1.4f);
            solo.ends(0.45f);
            return;
        case 2:
            solo.show(LieAwake, t < 0.25f ? Yawning : Drowsy, 1.4f);
            solo.ends(0.45f);
            return;
        case 3:
            solo.show(Sleep, t < 0.55f ? Drowsy : Asleep, 1.6f);
            if (solo.ends(2.5f)) solo.pet.blink_left = 0.14f;
            return;
        case 4:
            solo.show(LieAwake, Drowsy, 1.6f);
            solo.ends(0.4f);
            return;
        default:
            solo.show(Stand, Content, 2.5f);
    }
}

// Nose along the ground.
void trot(const Solo& solo) {
    Pet& pet = solo.pet;
    const float t = solo.time();
    const auto walk = [&] {
        // play_step holds x to the same range, so the pet turns 2 short of the bound and does not
        // walk against it. If the range is so narrow that both tests hold, the second decides.
        constexpr float margin = 2;
        if (pet.x <= solo.range.x0 + margin) pet.facing = 1;
        if (pet.x >= solo.range.x1 - margin) pet.facing = -1;
        solo.go(0.6f * solo.walking_speed());
        pet.anim_clock += 7.5f * solo.dt();
    };
    switch (solo.play.phase) {
        case 0:
            solo.show(Walk, Curious);
            walk();
            if (!solo.ends(1.55f)) return;
            pet.vx = 0;
            pet.show_emote(EmoteKind::Question, 0, 1);
            return;
        case 1:
            solo.show(Rest, Curious);
            solo.ends(1.15f);
            return;
        default:
            solo.show(t < 0.9f ? Walk : Rest, t < 0.55f ? Curious : Content);
            if (t < 0.9f) {
                walk();
            } else {
                pet.vx = 0;
            }
    }
}

// seconds is the length of the whole play and has to exceed the sum of its steps, or the last is
// cut off. The table is indexed by kind, so a new kind needs its row at the same place; with a row
// too few the last function would be null.
struct Script {
    float seconds;
    void (*play)(const Solo&);
};

// In the order of `SoloPlayKind`.
constexpr std::array<Script, solo_play_count> scripts{{
    {3.6f, watch_flake},
    {3.2f, feel_flake_on_nose},
    {3.7f, chase_tail},
    {3.8f, pounce_on_ball},
    {4.4f, dig_hole},
    {3.8f, find_puddle},
    {4.4f, leap_to_ledge},
    {3.8f, stretch},
    {3.6f, groom},
    {4.0f, watch_pointer},
    {4.0f, roll_snowball},
    {5.2f, nap},
    {2.9f, take_snow_shower},
    {4.0f, trot},
    {4.2f, catch_fish},
    {3.8f, roll_in_snow},
}};

// Lays out what it plays with.
void bring_thing(Pet& pet, SoloPlay& play) {
    using enum SoloPlayKind;
    const float f = pet.facing;
    const auto ahead = [&](float way, float margin) {
        // low wins where the span is too narrow for both margins. In a span of 0 to 160 with a
        // margin of 44, a pet at 100 facing right asks for 172 and gets 116.
        const float low = play.span_left + margin;
        return clamp_to(pet.x + way * f, low, std::max(play.span_right - margin, low));
    };
    const auto lay = [&](PlayPropKind prop, float spot, float size) {
        play.prop = prop;
        play.spot = spot;
        play.size = size;
    };
    switch (play.kind) {
        case WatchFlake:
            // The values watch_flake reckons at t = 0, so the flake does not jump on its first
            // frame.
            pet.marker = Vec2{16 * f, -58};
            play.overlay = {PoseOverlayKind::ReachUp, 0, 0.15f};
            return;
        case FlakeOnNose:
            if (play.weather != WeatherEffect::Sakura) lay(PlayPropKind::MuzzleTwinkle, 0, 0);
            return;
        case PounceBall:
            if (play.weather == WeatherEffect::Autumn) {
                pet.beat_prop = BeatProp{BeatPropKind::Leaf, ahead(72, 44), play.ground_y, -0.25f * f, 1};
            } else {
                lay(PlayPropKind::PaleBall, ahead(72, 44), 4.5f);
                // Against the facing, so the ball comes rolling towards the pet.
                play.speed = -38 * f;
            }
            return;
        case DigHole:
            lay(PlayPropKind::SnowHole, ahead(6, 48), 0.05f);
            return;
        case Puddle:
            if (play.weather == WeatherEffect::Rain) return;
            lay(PlayPropKind::Puddle, ahead(24, 55), 0);
            return;
        case RollSnowball:
            lay(PlayPropKind::Ball, ahead(18, 44), 4);
            return;
        case Nap:
            play.overlay.kind = PoseOverlayKind::Glow;
            return;
        case SnowShower:
            if (traits_of(play.weather).wintry) pet.snow_on_head = 1;
            return;
        case Trot:
            play.overlay.kind = PoseOverlayKind::Sniff;
            return;
        case CatchFish:
            lay(PlayPropKind::Ball, ahead(20, 44), 7.5f);
            return;
        default:
            return;
    }
}

}  // namespace

void start_solo_play(Pet& pet, SoloPlayKind kind, const StageSpan& span, float facing, Vec2 target, bool quiet) {
    put_story_aside(pet);
    // Has to be set before bring_thing, which lays things out ahead of the pet by it.
    pet.facing = facing;
    SoloPlay play;
    play.kind = kind;
    // A copy, so prop and steps agree to the end even if the pet's weather changes midway.
    play.weather = pet.weather;
    play.duration = scripts[static_cast<size_t>(kind)].seconds;
    play.ground_y = span.ground_y;
    play.facing = facing;
    play.start_x = pet.x;
    play.target_x = target.x;
    play.target_y = target.y;
    play.span_left = span.left;
    play.span_right = span.right;
    play.quiet = quiet;
    bring_thing(pet, play);
    pet.play = play;
}

void play_step(Pet& pet, const PetSurroundings& around) {
    // pet.play must hold a play, as it is read without a test. The functions change this copy
    // through solo.play; what they wrote to pet.play itself would be lost when the copy is stored.
    SoloPlay play = *pet.play;
    play.elapsed += around.dt;
    play.phase_time += around.dt;
    // Rolls before the play's function runs, which then holds the new spot to its bounds. For
    // other props spot is a fixed place or an offset and must not drift.
    if (play.prop == PlayPropKind::PaleBall || play.prop == PlayPropKind::Ball) play.spot += play.speed * around.dt;
    const float low = std::max(play.span_left, 0.0f) + pet_left_end;
    // Stage and span both limit the range, and high is not let below low, so clamp_to gets an
    // ordered pair on a narrow stage too.
    const float high = std::max(std::min(around.width, play.span_right) - pet_left_end, low);
    scripts[static_cast<size_t>(play.kind)].play({pet, play, around, {low, high}});
    pet.x = clamp_to(pet.x, low, high);
    pet.play = play;
    if (play.elapsed < play.duration) return;
    pet.clear_play();
    pet.mood = Content;
    // The time can run out in mid-air, and then the pet goes on in the hop pose instead of the
    // last step's.
    if (!around.standing) pet.action = Hop;
}
