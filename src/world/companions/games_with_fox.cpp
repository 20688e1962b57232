/*
 * Moves the desktop fox and one companion through two games: a stalk that ends in a pounce, and a
 * snowball thrown to and fro. Each play function advances by one frame per call and finds its
 * place again from play.beat and the time within the beat, while game.play carries direction, ball
 * and arc between calls. The opening beat brings the two into position and moves on through
 * next_beat(), early if they are ready; the later timed beats depend on game.ends().
 */
#include "base/vectors.h"
#include "world/companions/games.h"

// The desktop fox plays with one companion: meanwhile these games move it.

namespace {

using enum PetAction;
using enum Mood;

// Restarts the clock of the state, so code that runs on every frame first asks whether the fox is
// in that state already; otherwise the clock would be held at zero.
void enter(Fox& fox, FoxState state) {
    fox.state = state;
    fox.state_clock = 0;
}

// Height alone is not enough: at the start of a leap the fox is still on the ground, but its vy is
// negative.
bool stands(const Game& game) {
    return game.fox->y >= game.fox_ground - 1 && game.fox->vy >= 0;
}

// Stalks toward it, then gathers itself for the leap at the end of the beat.
void creep_up(const Game& game, float length) {
    // Crawling covers at most 59 px in this time at 56 px/s, so from 125 px away the fox does not
    // quite reach its target 54 px from the companion. The windup then counts down to the end of
    // the beat, from 0.6 s if that lasts 1.65 s, or from more when the fox arrives early.
    constexpr float crawls = 1.05f;
    Fox& fox = *game.fox;
    const float target = game.on_stage(game.a().x - 54 * game.play.facing);
    fox.y = game.fox_ground;
    fox.facing = game.play.facing;
    if (fox.state != FoxState::Stalk) enter(fox, FoxState::Stalk);
    if (game.time() < crawls && std::fabs(target - fox.x) > 4) {
        fox.x = game.on_stage(fox.x + clamp_to(target - fox.x, -56 * game.dt, 56 * game.dt));
        fox.leg_phase = wrap_phase(fox.leg_phase + 7.5f * game.dt);
        fox.leap_windup = 0;
    } else {
        fox.leg_phase = wrap_phase(fox.leg_phase + 10 * game.dt);
        fox.body_phase = wrap_phase(fox.body_phase + 6 * game.dt);
        fox.leap_windup = std::max(length - game.time(), 0.0f);
    }
}

// From where the ball is.
void toss(const Game& game, Vec2 to, float length) {
    game.play.toss = {game.play.thing_at, to, 0, length};
}

// Adds half a sine wave to the straight line: 48 px at mid-flight, nothing at either end. Once the
// time is up the ball stays at its target without turning until the next toss. The lower limit of
// 0.1 s keeps the division away from zero.
void fly(const Game& game, TossedBall& ball) {
    constexpr float height = 48;
    TossArc& arc = game.play.toss;
    arc.age += game.dt;
    const float way = clamp_to(arc.age / std::max(arc.length, 0.1f), 0, 1);
    game.play.thing_at = mix(arc.from, arc.to, way) - Vec2{0, height * std::sin(pi * way)};
    if (way < 1) ball.angle = wrap_phase(ball.angle + 9 * game.dt);
}

}  // namespace

void play_fox_sneak_pounce(const Game& game) {
    constexpr float near = 140;
    GroupPlay& play = game.play;
    Pet& pet = game.a();
    Fox& fox = *game.fox;
    switch (play.beat) {
        case 0: {
            play.facing = facing_to(fox.x, pet.x);
            pet.facing = play.facing;
            game.show(pet, Attend, Neutral);
            pet.play_overlay = {.kind = PoseOverlayKind::Sniff};
            // The fox takes a step only if it is not near yet, as the second operand is skipped
            // otherwise. After 1.05 s the game goes on from wherever the fox has got to.
            const bool close =
                std::fabs(pet.x - fox.x) < near ||
                fox.walk_to_step(game.on_stage(pet.x - 125 * play.facing), 125, game.fox_ground, game.dt);
            if (!close && game.time() < 1.05f) return;
            pet.play_overlay = {};
            game.next_beat();
            return;
        }
        case 1: {
            constexpr float length = 1.65f;
            pet.facing = play.facing;
            game.show(pet, Attend, Neutral);
            creep_up(game, length);
            if (!game.ends(length)) return;
            fox.leap_windup = 0;
            enter(fox, FoxState::Leap);
            fox.vy = -185;
            fox.vx = 52 * play.facing;
            game.cue(SoundCue::SnowThump);
            // Sent the same way as the fox but with 72 against its 52, and turned round to face
            // it.
            game.leap(pet, 255, 72 * play.facing);
            pet.facing = -play.facing;
            game.show(pet, Hop, Startled);
            pet.sweat = 1;
            pet.show_emote(EmoteKind::Exclaim, 0, 1);
            game.cue(SoundCue::Pip);
            return;
        }
        case 2:
            game.show(pet, Hop, Startled, 10);
            if (stands(game) && fox.state != FoxState::Idle) enter(fox, FoxState::Idle);
            if (!game.ends(0.95f)) return;
            game.cue(SoundCue::Arpeggio);
            fox.puff_cooldown = 0.6f;
            game.heart(fox.x, 42);
            game.heart(pet.x, 44);
            return;
        default:
            pet.facing = facing_to(pet.x, fox.x);
            game.show(pet, Hop, Laughing, 8.5f);
            // Catches a fox that had not landed before the previous beat ended.
            if (fox.state != FoxState::Idle) enter(fox, FoxState::Idle);
            fox.facing = facing_to(fox.x, pet.x);
    }
}

void play_fox_snowball_toss(const Game& game) {
    GroupPlay& play = game.play;
    Pet& pet = game.a();
    Fox& fox = *game.fox;
    // Measured from the ground and not from pet.y, so hopping does not shift the target.
    const Vec2 pet_head{pet.x - 10, play.ground_y - 22};
    // Comes before the beats, so that the gaze and a new toss start from this frame's position.
    if (auto* ball = std::get_if<TossedBall>(&play.thing)) fly(game, *ball);
    if (play.beat > 0 && play.beat < 4) {
        fox.state_clock += game.dt;
        pet.look_at = play.thing_at;
    }
    switch (play.beat) {
        case 0: {
            constexpr float length = 1.35f;
            const bool waits = game.take_place(pet, play.spot_b + 62, 120, length, -1);
            pet.mood = Content;
            game.watch(pet, fox.x, 20);
            const float place = game.on_stage(play.spot_b - 62);
            // At least 120 px/s, and more if time runs short: 200 px with 1 s left gives 200 px/s.
            // The divisor is never less than one frame, so a late fox gets a speed that covers the
            // rest in one step.
            const float speed = std::max(120.0f, std::fabs(place - fox.x) / std::max(length - game.time(), game.dt));
            const bool ready = fox.walk_to_step(place, speed, game.fox_ground, game.dt);
            if (ready) fox.facing = 1;
            if (!(waits && ready) && game.time() < length) return;
            fox.facing = 1;
            pet.facing = -1;
            enter(fox, FoxState::FlickSnow);
            play.thing = TossedBall{};
            play.thing_at = {fox.x + 18, game.fox_ground - 12};
            toss(game, pet_head, 0.85f);
            game.cue(SoundCue::SnowThump);
            game.next_beat();
            return;
        }
        case 1:
            game.show(pet, LookUp, Curious);
            // The flight takes 0.85 s, so the ball waits at the head for the last 0.2 s before it
            // goes back.
            if (!game.ends(1.05f)) return;
            game.leap(pet, 140);
            game.show(pet, Hop, Laughing);
            game.cue(SoundCue::Pip);
            toss(game, {fox.x + 16, game.fox_ground - 24}, 0.85f);
            return;
        case 2:
            game.show(pet, Hop, Laughing, 8);
            if (game.time() >= 0.72f && stands(game) && fox.state != FoxState::BounceHappily) {
                enter(fox, FoxState::BounceHappily);
            }
            if (!game.ends(1.05f)) return;
            enter(fox, FoxState::FlickSnow);
            game.cue(SoundCue::SnowThump);
            toss(game, pet_head, 0.78f);
            return;
        case 3:
            game.show(pet, Hop, Laughing, 8);
            // Just after the flight of 0.78 s, so the ball has reached the head when it bursts.
            if (game.passes(0.82f)) {
                play.thing = {};
                pet.squash = 0.55f;
                game.cue(SoundCue::Pop);
                game.burst({pet.x, play.ground_y - 22}, 6, 65, 50, 55);
            }
            if (!game.ends(1.15f)) return;
            enter(fox, FoxState::Bounce);
            pet.show_emote(EmoteKind::Heart, 0, 1);
            game.cue(SoundCue::Arpeggio);
            return;
        default:
            game.show(pet, Hop, InLove, 8);
            fox.leg_phase = wrap_phase(fox.leg_phase + 16 * game.dt);
    }
}
