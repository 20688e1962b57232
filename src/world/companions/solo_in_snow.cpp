/*
 * Runs the plays a companion has with flakes, balls, holes, puddles and snow. A play is called
 * once a frame, chooses its step by play.phase and sets pose, props and overlay from the time
 * spent in that step. The usual gate is solo.ends(seconds): while it gives false the step goes on,
 * and what follows it runs once, as the step closes. The last step, under default, has no gate and
 * lasts until the play's whole duration is used up. SoloPlay and Pet carry everything from frame
 * to frame, so a prop, marker or overlay stays until a step clears it.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "config/weather.h"
#include "world/companions/solo.h"

#include <algorithm>
#include <cmath>

// What a companion plays by itself with snow, leaves and water.

namespace {

using enum PetAction;
using enum Mood;

// What it pounces on: a ball, in autumn a leaf.
float prey_x(const Solo& solo) {
    // Asking for the prey also moves it, so a second call in one frame would turn and brake the
    // ball twice.
    SoloPlay& play = solo.play;
    Pet& pet = solo.pet;
    if (play.prop == PlayPropKind::PaleBall) {
        play.spot = clamp_to(play.spot, solo.range.x0, solo.range.x1);
        play.spin += 0.28f * play.speed * solo.dt();
        // The factor stops at 0, since a frame longer than about 0.87 s would otherwise reverse
        // the ball. A frame of 0.1 s gives 0.885 and slows 38 to about 33.6.
        play.speed *= std::max(1 - 1.15f * solo.dt(), 0.0f);
        return play.spot;
    }
    // With ball and leaf both gone, as after the catch, the answer is a point 28 ahead, in the
    // direction in which the play began.
    if (!pet.beat_prop || pet.beat_prop->kind != BeatPropKind::Leaf) return pet.x + 28 * play.facing;
    // A step for one frame, not a place. Added up, it carries the leaf at most 8.75 to the right
    // and back again, and the tilt follows by 0.04 of that, 0.35.
    const float drift = 14 * std::sin(3.2f * play.elapsed) * solo.dt();
    pet.beat_prop->a = clamp_to(pet.beat_prop->a + drift, solo.range.x0, solo.range.x1);
    pet.beat_prop->angle = clamp_to(pet.beat_prop->angle + 0.04f * drift, -0.6f, 0.6f);
    return pet.beat_prop->a;
}

void jump_in_rain(const Solo& solo) {
    Pet& pet = solo.pet;
    SoloPlay& play = solo.play;
    constexpr float hops = 2.2f;  // a second
    const float t = solo.time();
    const float beat = hops * t - std::floor(hops * t);
    const float sway = std::sin(4.6f * play.elapsed);
    pet.beat_prop = BeatProp{.kind = BeatPropKind::Umbrella, .a = sway, .b = play.phase == 1 ? beat : 0, .alpha = 1};
    play.overlay = {PoseOverlayKind::RainSway, 0, sway};
    switch (play.phase) {
        case 0:
            solo.show(Walk, Content, 8);
            solo.go(0.95f * solo.walking_speed());
            if (!solo.ends(0.7f)) return;
            pet.vx = 0;
            pet.show_emote(EmoteKind::Note, 0, 1.2f);
            solo.cue(SoundCue::SnowThump);
            return;
        case 1:
            solo.show(Hop, Laughing, 10.5f);
            // beat grows by 2.2 dt a frame, so a window of 2.4 dt at its start cannot be stepped
            // over. Two frames may still fall into it, and the test for standing keeps the second
            // from hopping again. No hop begins in the last 0.25 s of the step.
            if (solo.around.standing && t < 1.95f && beat < 2.4f * solo.dt()) {
                solo.hop(125);
                solo.cue(SoundCue::Pop);
                solo.cue(SoundCue::SnowThump);
            }
            solo.stream(14, 6, [&] {
                const float x = pet.x + 18 * (solo.chance() - 0.5f);
                const float vx = 95 * (solo.chance() - 0.5f);
                solo.around.particles.push_back(spawn_streak(x, play.ground_y - 2, vx, -(45 + 75 * solo.chance())));
            });
            solo.ends(2.2f);
            return;
        default:
            solo.land(Rest, t < 0.45f ? Cheeky : Content, 3.5f);
    }
}

void slip_on_ice(const Solo& solo) {
    Pet& pet = solo.pet;
    SoloPlay& play = solo.play;
    const float t = solo.time();
    // Goes by the time of the whole play, as the ice outlasts the steps: it opens within 0.3 s and
    // closes in the last 0.5 s. At 3.55 s of 3.8 the size is 0.25 / 0.5 = 0.5.
    play.size = clamp_to(std::min(play.elapsed / 0.3f, (play.duration - play.elapsed) / 0.5f), 0, 1);
    switch (play.phase) {
        case 0:
            solo.show(Walk, Neutral, 8.5f);
            solo.go(1.05f * solo.walking_speed());
            if (!solo.ends(0.6f)) return;
            pet.vx = 0;
            pet.sweat = 1;
            pet.show_emote(EmoteKind::Exclaim, 0, 0.9f);
            solo.cue(SoundCue::Whoosh);
            return;
        case 1: {
            constexpr float slips = 1.15f;
            solo.show(Wobbling, Startled, 6);
            // The slide starts at 52 a second and dies out evenly over 1.15 s, about 30 in all.
            // The floor of 0 keeps a late last frame from pulling the pet back.
            solo.stand_at(pet.x + 52 * pet.facing * std::max(1 - t / slips, 0.0f) * solo.dt());
            if (!solo.ends(slips)) return;
            pet.squash = 0.8f;
            solo.cue(SoundCue::Boop);
            solo.burst({pet.x, play.ground_y - 3}, 5, 130, 50, 85);
            return;
        }
        case 2:
            solo.show(Sprawl, Grumpy);
            if (!solo.ends(0.8f)) return;
            solo.hop(145);
            pet.shake_off_left = 0.35f;
            return;
        default:
            solo.land(Rest, t < 0.55f ? Cheeky : Content, 3);
    }
}

// A ball of its own, round which it stays.
void roll_ball(const Solo& solo, float bounce, float growth, float most) {
    // The ball may go 88 to either side of where the play began, or less where the range ends
    // sooner, with room for its own size. high is not allowed below low, so a very narrow range
    // still gives an ordered pair.
    constexpr float leash = 88;
    SoloPlay& play = solo.play;
    const float size = play.size;
    const float low = std::max(play.start_x - leash, solo.range.x0 + size);
    const float high = std::max(std::min(play.start_x + leash, solo.range.x1 - size), low);
    // play_step has moved the ball already. It is first set back on the bound and then turned
    // round, so it cannot stay stuck outside. With a bounce of 0.85 a speed of 70 becomes -59.5.
    if (play.spot < low || play.spot > high) {
        play.spot = clamp_to(play.spot, low, high);
        play.speed *= -bounce;
    }
    play.spin += 0.3f * play.speed * solo.dt();
    play.size = std::min(size + growth * solo.dt(), most);
}

}  // namespace

// A flake comes down on its nose.
void watch_flake(const Solo& solo) {
    constexpr float falls = 1.55f;
    Pet& pet = solo.pet;
    SoloPlay& play = solo.play;
    const float t = solo.time();
    // Cleared on every frame, so a step that sets no overlay shows none.
    play.overlay = {};
    switch (play.phase) {
        case 0: {
            const float way = std::min(t / falls, 1.0f);
            solo.show(LookUp, t < 1.05f ? Curious : Startled, 4.5f);
            pet.vx = 0;
            solo.stand_at(play.start_x + 5 * std::sin(4.2f * t) * (1 - 0.5f * way));
            // An offset from the pet: 58 up at first, where bring_thing put it, and 4 up at the
            // end. Half way down it is 27 - 58 = -31.
            pet.marker = Vec2{pet.facing * (16 + 2.5f * std::sin(4.2f * t)), 54 * way - 58};
            play.overlay = {PoseOverlayKind::ReachUp, 0, clamp_to(1.15f * way, 0.15f, 1)};
            if (!solo.ends(falls)) return;
            pet.marker.reset();
            const bool short_legs = build_of(pet.species) == PetBuild::Bird;
            solo.hop(short_legs ? 135 : 155);
            pet.squash = 0.7f;
            solo.cue(SoundCue::SnowThump);
            const Vec2 nose = pet_head_anchor(pet, play.ground_y);
            for (int i = 0; i < 5; ++i) {
                const auto n = static_cast<float>(i);
                const float angle = 1.25f * n;
                solo.effect(
                    nose, {(18 + 10 * n) * pet.facing + 24 * std::cos(angle), -(55 + 45 * std::fabs(std::sin(angle)))});
            }
            if (play.weather != WeatherEffect::Sakura) scatter_sparkles(pet, nose, 5, solo.around.particles);
            return;
        }
        case 1:
            solo.land(Attend, Laughing, 8);
            if (t < 0.16f) play.overlay = {PoseOverlayKind::ReachUp, 0, 1};
            solo.ends(0.45f);
            return;
        case 2:
            solo.show(Attend, Chewing, 7.5f);
            // ends has to come first in this test. It closes the step in every weather, and Sakura
            // merely goes without the heart.
            if (solo.ends(0.9f) && play.weather != WeatherEffect::Sakura) pet.show_emote(EmoteKind::Heart, 0, 1.2f);
            return;
        default:
            solo.show(t < 0.4f ? Attend : Stand, t < 0.45f ? InLove : Content, 3);
    }
}

// It tickles until it sneezes.
void feel_flake_on_nose(const Solo& solo) {
    Pet& pet = solo.pet;
    SoloPlay& play = solo.play;
    const float t = solo.time();
    // One tremble with two carriers: under Sakura the blossom is built anew on each call,
    // otherwise spot moves the twinkle laid by bring_thing. Here spot is a small offset and not a
    // place on the ground. The swing grows to 2 before the sneeze.
    const auto twinkle = [&](float x) {
        if (play.weather == WeatherEffect::Sakura) {
            pet.beat_prop = BeatProp{.kind = BeatPropKind::Blossom, .a = x, .alpha = 1};
        } else {
            play.spot = x;
        }
    };
    switch (play.phase) {
        case 0: {
            const Vec2 nose = pet_head_anchor(pet, play.ground_y);
            solo.show(Rest, t < 0.35f ? Curious : Startled, 3);
            solo.watch(nose + Vec2{6 * pet.facing, 2});
            twinkle(0.6f * std::sin(7 * t));
            solo.ends(0.7f);
            return;
        }
        case 1: {
            constexpr float tickles = 0.85f;
            const float way = std::min(t / tickles, 1.0f);
            solo.show(Rest, way < 0.35f ? Yawning : Drowsy, 26);
            pet.look_at.reset();
            twinkle(std::sin(24 * t) * (0.8f + 1.2f * way));
            // Rises from 0 to 1 as the sneeze builds up, jumps to -1 when it comes, and is led
            // back to 0 by the next step.
            play.overlay = {PoseOverlayKind::Sneeze, 0, way};
            if (!solo.ends(tickles)) return;
            pet.shake_off_left = 0.35f;
            pet.squash = 0.85f;
            pet.beat_prop.reset();
            solo.hop(105, -26 * pet.facing);
            solo.cue(SoundCue::SnowThump);
            const Vec2 nose = pet_head_anchor(pet, play.ground_y) + Vec2{3 * pet.facing, 0};
            for (int i = 0; i < (play.quiet ? 4 : 9); ++i) {
                solo.effect(nose, {(110 + 115 * solo.chance()) * pet.facing, -(28 + 68 * solo.chance())});
            }
            // spot and ground_y now hold the place of the nose, so the spray starts where the
            // sneeze was. From here on ground_y is no longer the ground, and no later step of this
            // play may use it as such.
            play.prop = PlayPropKind::Spray;
            play.spot = nose.x + pet.facing;
            play.ground_y = nose.y;
            play.spray_side = pet.facing;
            play.spray_time = 0;
            play.overlay = {PoseOverlayKind::Sneeze, 0, -1};
            return;
        }
        case 2:
            solo.land(Rest, Startled);
            pet.vx *= std::max(1 - 5.5f * solo.dt(), 0.0f);
            play.spray_time += solo.dt();
            // Changes the value alone and relies on the Sneeze kind set as the last step closed.
            // It stays at -1 until 0.25 s and is 0 at 0.65 s; at 0.45 s it is -0.5.
            play.overlay.a = -(1 - clamp_to((t - 0.25f) / 0.4f, 0, 1));
            if (play.spray_time >= SoloPlay::spray_length) play.prop = PlayPropKind::None;
            solo.ends(0.65f);
            return;
        default:
            play.prop = PlayPropKind::None;
            play.overlay = {};
            solo.show(Rest, t < 0.4f ? Cheeky : t < 0.75f ? Laughing : Content, 3.5f);
    }
}

void pounce_on_ball(const Solo& solo) {
    Pet& pet = solo.pet;
    SoloPlay& play = solo.play;
    const float t = solo.time();
    // Called in every step, even where the result is not used, because the call keeps the prey
    // turning and drifting while the pet is in the air.
    const float target = prey_x(solo);
    switch (play.phase) {
        case 0:
            pet.facing = facing_to(pet.x, target);
            solo.show(Rest, Curious, 3);
            solo.watch({target, play.ground_y - 4});
            solo.ends(0.6f);
            return;
        case 1:
            pet.facing = facing_to(pet.x, target);
            solo.show(Crouch, Startled, 5);
            solo.watch({target, play.ground_y - 3});
            if (!solo.ends(0.85f)) return;
            pet.look_at.reset();
            // The speed that covers the gap in 0.62 s: 60 away gives about 97. The limit of 175 is
            // met at a gap of 108.5, and the prey's own movement is not reckoned in.
            solo.hop(245, clamp_to((target - pet.x) / 0.62f, -175, 175));
            solo.cue(SoundCue::Whoosh);
            return;
        case 2:
            solo.show(Hop, Laughing, 12);
            // ends is asked once the pet stands, so the step cannot close in the air. The 0.2 s
            // keep the first frames, when it may not have left the ground, from passing for a
            // landing.
            if (!solo.around.standing || !solo.ends(0.2f)) return;
            pet.vx = 0;
            pet.squash = 0.85f;
            pet.beat_prop.reset();
            play.prop = PlayPropKind::None;
            solo.cue(SoundCue::Pop);
            solo.burst({pet.x + 8 * pet.facing, play.ground_y - 3}, 9, 155, 55, 110);
            return;
        case 3:
            solo.show(t < 0.28f ? Sprawl : Attend, t < 0.28f ? Laughing : t < 0.95f ? Chewing : InLove, 5);
            solo.ends(1.25f);
            return;
        default:
            solo.show(Stand, Content, 3);
    }
}

// It digs itself in, looks out of the hole and jumps out of it.
void dig_hole(const Solo& solo) {
    Pet& pet = solo.pet;
    SoloPlay& play = solo.play;
    const float t = solo.time();
    switch (play.phase) {
        case 0:
            solo.show(Peer, Curious, 16);
            solo.throw_back(24, 11, {65, 115}, {90, 95});
            // The hole opens over 1.25 s; at t = 0.5 it is 0.4. Meanwhile the pet moves from
            // start_x to the hole and is there when the step ends.
            play.size = clamp_to(t / 1.25f, 0.1f, 1);
            solo.stand_at(play.start_x + (play.spot - play.start_x) * smoothstep(t / 1.35f));
            solo.ends(1.35f);
            return;
        case 1:
            solo.show(Digging, Startled, 2);
            solo.throw_back(11, 5, {45, 90}, {65, 80});
            if (!solo.ends(1)) return;
            // The last step takes this snow off at 2.5 a second, and 0.95 / 2.5 = 0.38 s is just
            // the time it allows, so change these numbers together.
            pet.snow_on_head = 0.95f;
            solo.cue(SoundCue::SnowThump);
            return;
        case 2: {
            constexpr float looks = 1.25f;
            // The sinking comes on within 0.2 s and goes off in the last 0.2 s: t = 0.1 and t =
            // 1.15 both give 0.5. On the closing frame this can fall below 0, hence the floor in
            // the overlay.
            const float depth = std::min({t / 0.2f, (looks - t) / 0.2f, 1.0f});
            solo.show(Attend, t < 0.35f ? Startled : t < 0.9f ? Curious : Cheeky, 3);
            play.overlay = {PoseOverlayKind::Sink, 0, 0.85f * std::max(depth, 0.0f), play.spot};
            solo.watch({play.spot + 75 * std::sin(4.5f * t), play.ground_y - 28});
            if (!solo.ends(looks)) return;
            play.overlay = {};
            pet.look_at.reset();
            solo.hop(195);
            pet.shake_off_left = 0.35f;
            solo.cue(SoundCue::SnowThump);
            return;
        }
        default: {
            // Read before the snow is lowered, so the frame in which the last of it goes still
            // counts as shaking.
            const bool shakes = pet.snow_on_head > 0;
            pet.snow_on_head = t < 0.38f ? std::max(pet.snow_on_head - 2.5f * solo.dt(), 0.0f) : 0.0f;
            solo.land(shakes || t < 0.7f ? Shaking : Rest, Content, !solo.around.standing ? 10 : shakes ? 24 : 4);
            play.size = std::max(1 - t / 0.65f, 0.0f);
            if (play.size <= 0) play.prop = PlayPropKind::None;
        }
    }
}

void find_puddle(const Solo& solo) {
    // Must agree with bring_thing, which lays a puddle in every weather but rain. In rain the
    // umbrella takes its place.
    if (solo.play.weather == WeatherEffect::Rain) {
        jump_in_rain(solo);
    } else {
        slip_on_ice(solo);
    }
}

void roll_snowball(const Solo& solo) {
    constexpr float rolling = 70;
    Pet& pet = solo.pet;
    SoloPlay& play = solo.play;
    const float t = solo.time();
    switch (play.phase) {
        case 0:
            solo.show(Peer, Content, 13);
            if (!solo.ends(0.85f)) return;
            play.speed = rolling * pet.facing;
            solo.hop(105);
            pet.show_emote(EmoteKind::Exclaim, 0, 1);
            solo.cue(SoundCue::SnowThump);
            return;
        case 1:
            solo.land(Rest, Startled);
            roll_ball(solo, 0.85f, 0.8f, 7.6f);
            solo.watch({play.spot, play.ground_y - play.size});
            solo.ends(0.45f);
            return;
        case 2: {
            constexpr float longest = 1.85f;
            play.speed *= std::max(1 - 0.7f * solo.dt(), 0.0f);
            roll_ball(solo, 0.75f, 0.6f, 7.8f);
            const float way = play.spot - pet.x;
            // Within 2 of the ball the facing is left alone, or it could flip from frame to frame
            // as the two pass each other.
            if (std::fabs(way) > 2) pet.facing = facing_to(0, way);
            solo.show(Walk, Laughing, 16);
            solo.watch({play.spot, play.ground_y - play.size});
            const bool caught = std::fabs(way) < 14;
            // The floor of 96 lies above the 70 at which the ball sets off, so the pet gains on
            // it.
            if (!caught) solo.go(std::max(2.7f * solo.walking_speed(), 96.0f));
            // Goes on until the ball is within 14 and 0.35 s have passed, so that there is some
            // chase, or until 1.85 s are up, caught or not.
            if (!(caught && t > 0.35f) && t < longest) return;
            // A catch has no fixed time, so the step is changed by hand. phase_time must go back
            // to 0 with it, or the next step would begin part way through.
            ++play.phase;
            play.phase_time = 0;
            pet.look_at.reset();
            pet.squash = 0.8f;
            solo.hop(155);
            solo.cue(SoundCue::SnowThump);
            solo.burst({play.spot, play.ground_y - play.size}, 7, 150, 55, 90);
            play.prop = PlayPropKind::None;
            return;
        }
        default:
            pet.vx = 0;
            solo.land(Rest, t < 0.45f ? Laughing : Content, 6);
    }
}

// Snow falls on its head.
void take_snow_shower(const Solo& solo) {
    Pet& pet = solo.pet;
    const float t = solo.time();
    // In weather that is not wintry the steps are the same, but no snow is put on the head.
    const bool snowy = traits_of(solo.play.weather).wintry;
    switch (solo.play.phase) {
        case 0:
            solo.show(Crouch, Grumpy, 16);
            if (snowy) pet.snow_on_head = 1;
            if (!solo.ends(0.65f)) return;
            pet.shake_off_left = 0.6f;
            solo.hop(105);
            solo.cue(SoundCue::Whoosh);
            return;
        case 1:
            solo.show(Shaking, Laughing, 36);
            // A full load is gone after about 0.87 s of the 1.4 s, and the floor holds it at 0
            // from then on.
            pet.snow_on_head = std::max(pet.snow_on_head - 1.15f * solo.dt(), 0.0f);
            solo.stream(26, 12, [&] {
                const float top = pet.y - companion_profile(pet.species).head_height + 6;
                solo.effect({pet.x + 24 * (solo.chance() - 0.5f), top},
                            {220 * (solo.chance() - 0.5f), -(45 + 95 * solo.chance())});
            });
            if (!solo.ends(1.4f)) return;
            pet.snow_on_head = 0;
            solo.hop(115);
            return;
        default:
            solo.land(Rest, t < 0.45f ? Laughing : Content, 4.5f);
    }
}

// Something wriggles under the snow.
void catch_fish(const Solo& solo) {
    Pet& pet = solo.pet;
    SoloPlay& play = solo.play;
    const float t = solo.time();
    switch (play.phase) {
        case 0:
            solo.show(Crouch, Curious);
            solo.watch({play.spot, play.ground_y - 8});
            if (solo.starts()) pet.show_emote(EmoteKind::Question, 0, 0.9f);
            play.overlay = {PoseOverlayKind::Lean, 0, 0.25f, 0.12f};
            // Keeps the resting place of the lump. The next step reckons spot from it on each
            // frame; adding the wriggle to spot itself would let the lump wander off.
            if (solo.ends(0.95f)) play.target_x = play.spot;
            return;
        case 1:
            solo.show(Attend, t < 0.45f ? Curious : Startled, 16);
            // Pet and lump share the same 28 radians a second and so tremble together, about 4.5
            // swings a second.
            pet.squash = 0.45f * std::fabs(std::sin(28 * t));
            play.spot = play.target_x + 2.5f * std::sin(28 * t);
            play.size = 8.2f;
            play.overlay = {PoseOverlayKind::Lean, 0, 0.35f, 0.1f};
            if (!solo.ends(0.95f)) return;
            pet.look_at.reset();
            play.overlay = {};
            play.prop = PlayPropKind::None;
            solo.hop(195);
            pet.squash = 0.9f;
            solo.show(Hop, Startled);
            pet.show_emote(EmoteKind::Fish, 0, 1.3f);
            pet.bubble = PetBubble{0, EmoteKind::Fish, 0};
            solo.cue(SoundCue::SnowThump);
            solo.burst({play.spot, play.ground_y - 6}, 6, 140, 65, 85);
            return;
        case 2:
            solo.show(Hop, t < 0.45f ? Startled : Laughing, 10);
            if (!solo.ends(1.05f)) return;
            pet.show_emote(EmoteKind::Heart, 0, 0.9f);
            solo.cue(SoundCue::Arpeggio);
            return;
        default:
            solo.show(t < 0.36f ? Roll : Stand, t < 0.36f ? Laughing : Content, 9);
    }
}

void roll_in_snow(const Solo& solo) {
    Pet& pet = solo.pet;
    SoloPlay& play = solo.play;
    const float t = solo.time();
    const bool bird = build_of(pet.species) == PetBuild::Bird;
    switch (play.phase) {
        case 0:
            solo.show(Attend, Curious, 4);
            pet.squash = 0.35f * std::min(t / 0.55f, 1.0f);
            if (!solo.ends(0.55f)) return;
            pet.show_emote(EmoteKind::Note, 0, 1.6f);
            solo.cue(SoundCue::SnowThump);
            return;
        case 1:
            solo.show(t < 0.9f ? Roll : Grooming, Laughing, 14);
            pet.squash = 0.65f * std::fabs(std::sin(7.5f * t));
            play.overlay = {bird ? PoseOverlayKind::Flap : PoseOverlayKind::PawToMouth, 0, 11 * t};
            solo.stream(7, 3.5f, [&] {
                solo.effect({pet.x + 18 * (solo.chance() - 0.5f), play.ground_y - 16},
                            {90 * (solo.chance() - 0.5f), -(45 + 75 * solo.chance())});
            });
            if (!solo.ends(1.75f)) return;
            // No later step touches the overlay, so without this the flapping or the paw would
            // stay on to the end.
            play.overlay = {};
            solo.hop(170);
            pet.squash = 0.8f;
            pet.show_emote(EmoteKind::Note, 0, 1);
            solo.cue(SoundCue::Pip);
            return;
        case 2:
            solo.show(Hop, t < 0.35f ? Startled : Laughing, 11);
            if (solo.ends(0.8f)) solo.cue(SoundCue::Arpeggio);
            return;
        default:
            solo.show(t < 0.35f ? Attend : Stand, Content, 3.5f);
    }
}
