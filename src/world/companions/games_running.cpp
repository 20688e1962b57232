/*
 * Plays four games a frame at a time: tag, a line behind a leader, a race and a walk for two. Each
 * play function looks up play.beat, moves and poses the pets for one frame and returns;
 * next_beat(), or ends() once its time is up, leads on to the next case, and the default case
 * holds the closing pose. Game comes in as const, yet what must last between calls lives in
 * game.play and in the pets. The helpers steer by play.facing as well, so a change to it turns the
 * whole game round.
 */
#include "world/companions/games.h"

// Games in which they run about: each is a row of beats.

namespace {

using enum PetAction;
using enum Mood;

constexpr float chaser_speed = 176;

// A chaser and a runner, who turns round at the ends of the stage.
void chase(const Game& game, Pet& chaser, Pet& runner, float speed, float gap) {
    constexpr float room = 28;  // the runner keeps away from the very end
    GroupPlay& play = game.play;
    const float side = facing_to(chaser.x, runner.x);
    // The runner sets off away from the chaser. Doing this in later frames too would send a runner
    // that has just left one end straight back into it.
    if (game.starts()) play.facing = side;
    const float low = game.left() + room;
    // On a stage less than 56 wide the right limit would fall below the left one; max() makes them
    // meet instead.
    const float high = std::max(game.right() - room, low);
    // The direction is set outright, not negated, so a runner that spends several frames near the
    // end doesn't flip to and fro.
    if (runner.x <= low + 2) {
        play.facing = 1;
    } else if (runner.x >= high - 2) {
        play.facing = -1;
    }
    game.show(chaser, Walk, Laughing, 14.5f);
    // The division gives the speed that would close the rest of the gap in this one frame, so the
    // chaser slows down rather than overshoot. With a gap of 27, a distance of 28 and dt of 1/60,
    // that is 60 instead of the full speed.
    game.run(chaser, std::min(speed, std::max(std::fabs(runner.x - chaser.x) - gap, 0.0f) / game.dt), side);
    game.watch(chaser, runner.x, 14);
    game.show(runner, Walk, Startled, 13);
    game.run(runner, 118, play.facing);
    game.watch(runner, chaser.x, 14);
    if (game.every(0.24f)) game.puff({chaser.x - 8 * side, chaser.y - 3}, {-35 * side, -42});
}

// It gets the runner in time, however far away it began.
float speed_to_catch(const Game& game, const Pet& chaser, const Pet& runner, float gap, float length) {
    // The floor of 0.1 keeps the division below from blowing up, or turning negative, as the time
    // runs out.
    const float time_left = std::max(length - game.time(), 0.1f);
    // Adding the runner's own 118 makes the first term the closing speed. From 327 away with a gap
    // of 27 and 2 seconds left, it is 300 / 2 + 118 = 268; from 127 away it would be 168, so
    // chaser_speed wins.
    return std::max(chaser_speed, (std::fabs(runner.x - chaser.x) - gap) / time_left + 118);
}

// In a line behind the leader, nose to tail.
constexpr float line_gap = 46;

// Poses one pet by its own clock, which the caller sets back by its place in line. It may be
// negative at first, and then the pet just walks. The overlay is cleared on each call, so sniffing
// stops by itself at 2.55.
void march(const Game& game, Pet& pet, float time) {
    constexpr float hop_from = 0.95f;
    pet.play_overlay = {};
    // True just in the frame in which the clock crosses hop_from, so the pet jumps once, though
    // its Hop pose lasts until 1.65.
    if (time >= hop_from && time - game.dt < hop_from) {
        game.hop(pet, 145);
        if (&pet == &game.a()) game.cue(SoundCue::SnowThump);
    }
    if (time >= hop_from && time < 1.65f) {
        game.show(pet, Hop, Laughing, 10);
    } else if (time >= 1.8f && time < 2.55f) {
        game.show(pet, Walk, Curious, 8.5f);
        pet.play_overlay.kind = PoseOverlayKind::Sniff;
    } else {
        game.show(pet, Walk, Content, 10);
    }
}

}  // namespace

// The roles hang on play.flip, not on a and b: the catch in beat 1 swaps them, and beat 3 runs the
// same chase the other way.
void play_tag(const Game& game) {
    GroupPlay& play = game.play;
    Pet& a = game.a();
    Pet& b = game.b();
    Pet& chaser = play.flip ? b : a;
    Pet& runner = play.flip ? a : b;
    switch (play.beat) {
        case 0:  // a challenge
            game.face_each_other();
            game.show(a, Crouch, Cheeky, 7);
            game.show(b, Stand, Startled);
            game.watch(a, b.x, 16);
            game.watch(b, a.x, 16);
            if (game.starts()) a.show_emote(EmoteKind::Exclaim, 0, 0.8f);
            game.ends(0.55f);
            return;
        case 1: {
            const float caught = game.apart(27, -6);
            constexpr float length = 2.05f;
            // The gap is 0 here, not caught: a chaser that braked at exactly that distance could
            // keep the test below waiting until the time is up.
            chase(game, chaser, runner, speed_to_catch(game, chaser, runner, caught, length), 0);
            if (std::fabs(chaser.x - runner.x) >= caught && game.time() < length) return;
            game.leap(chaser, 145);
            game.leap(runner, 155);
            game.show(chaser, Hop, Laughing);
            game.show(runner, Hop, Startled);
            chaser.show_emote(EmoteKind::Star, 0, 0.9f);
            runner.show_emote(EmoteKind::Exclaim, 0, 0.9f);
            game.cue(SoundCue::SnowThump);
            // The references chaser and runner are already bound, so the swap shows from the next
            // call on.
            play.flip = !play.flip;
            game.next_beat();
            return;
        }
        case 2:  // a hop each
            // Each keeps the mood it got at the catch: one laughing, one startled.
            game.show(a, Hop, a.mood, 9);
            game.show(b, Hop, b.mood, 9);
            game.ends(0.68f);
            return;
        case 3:  // and back
            // Here the chaser does brake, at touching distance, as this chase ends by the clock
            // and not by a catch.
            chase(game, chaser, runner, chaser_speed, game.apart(27, 0));
            if (game.ends(1.65f)) game.cue(SoundCue::Pip);
            return;
        default:
            game.face_each_other();
            game.show(a, Hop, Laughing, 8);
            game.show(b, Hop, Laughing, 8);
    }
}

// The line is worked out afresh from the leader in each frame: place 0 is the leader, and the
// others stand 46 apart behind it, as seen along play.facing.
void play_follow_the_leader(const Game& game) {
    GroupPlay& play = game.play;
    Pet& leader = game.a();
    const auto for_all = [&](auto act) {
        for (size_t i = 0; i < play.cast_len; ++i) act(*game.cast[i], static_cast<float>(i));
    };
    switch (play.beat) {
        case 0: {
            constexpr float length = 1.25f;
            bool all_there = true;
            for_all([&](Pet& pet, float place) {
                const bool leads = &pet == &leader;
                // The result is stored before it goes into all_there; inside the && a pet would
                // stop moving as soon as one before it was late. With spot_a at 200 and facing 1,
                // the first three places are 200, 154 and 108.
                const bool arrived = game.take_place(pet, play.spot_a - line_gap * place * play.facing,
                                                     leads ? 125 : 138, length, play.facing);
                all_there = all_there && arrived;
                pet.mood = leads ? Content : Curious;
                if (!leads) game.watch(pet, leader.x, 16);
            });
            if (game.starts()) {
                leader.show_emote(EmoteKind::Note, 0, 1.3f);
                game.cue(SoundCue::Pip);
            }
            // The clock starts the march even if someone is still on the way; follow() then brings
            // them into line.
            if (all_there || game.time() >= length) game.next_beat();
            return;
        }
        case 1:
            // Turning and moving the leader come first, as the places of the others hang on both.
            game.turn_at_ends(leader.x, 32);
            game.run(leader, 98, play.facing);
            for_all([&](Pet& pet, float place) {
                if (&pet != &leader) {
                    // When play.facing flips, the target jumps to the leader's other side, from x
                    // - 46 to x + 46 for the second pet. Their 135 against the leader's 98 lets
                    // them make up the way.
                    game.follow(pet, leader.x - line_gap * place * play.facing, 135);
                    game.watch(pet, leader.x, 14);
                }
                // Each place lags by 0.22, so the hop runs down the line: the third pet hops at
                // 0.95 + 0.44 = 1.39.
                march(game, pet, game.time() - 0.22f * place);
            });
            if (!game.ends(3.25f)) return;
            game.cue(SoundCue::Arpeggio);
            for_all([&](Pet& pet, float) {
                // A pet far down the line may still be sniffing when the beat ends, and march() is
                // no longer called to clear it.
                pet.play_overlay = {};
                pet.show_emote(EmoteKind::Heart, 0, 1);
                game.heart(pet.x, 46);
            });
            return;
        default:
            for_all([&](Pet& pet, float) {
                // The leader turns round to the line, which stands behind it.
                pet.facing = &pet == &leader ? -play.facing : play.facing;
                game.show(pet, Hop, InLove, 8.5f);
            });
    }
}

// The winner is settled beforehand by play.flip; the race only acts it out, at 174 against 130.
void play_gift_race(const Game& game) {
    GroupPlay& play = game.play;
    Pet& winner = play.flip ? game.b() : game.a();
    Pet& other = play.flip ? game.a() : game.b();
    const float way = play.facing;
    switch (play.beat) {
        case 0: {
            constexpr float length = 1.35f;
            // Both calls are made before the results are joined, so that both pets move in each
            // frame.
            const bool ready = game.take_place(winner, play.spot_a, 125, length, way);
            const bool other_ready = game.take_place(other, play.spot_a - 16 * way, 125, length, way);
            if (ready) game.show(winner, Crouch, Cheeky);
            if (other_ready) game.show(other, Crouch, Curious);
            if (!(ready && other_ready) && game.time() < length) return;
            winner.show_emote(EmoteKind::Star, 0, 0.8f);
            game.cue(SoundCue::Pip);
            game.next_beat();
            return;
        }
        case 1: {
            game.show(winner, Walk, Laughing, 15);
            game.run(winner, 174, way);
            game.show(other, Walk, Startled, 13);
            game.run(other, 130, way);
            if (game.every(0.24f)) game.puff({winner.x - 8 * way, winner.y - 2}, {-38 * way, -40});
            // Multiplying by the direction makes this the way still to go, whichever way they run:
            // at 98, heading for 100 with way -1, it is -2, so the winner is past the line.
            const bool there = (play.spot_b - winner.x) * way <= 0;
            if (!there && game.time() < 1.75f) return;
            game.leap(winner, 150);
            winner.show_emote(EmoteKind::Star, 0, 1);
            game.cue(SoundCue::Arpeggio);
            game.next_beat();
            return;
        }
        case 2:
            game.show(winner, Hop, Laughing, 8.5f);
            game.show(other, Attend, Grumpy);
            game.lean(other, 0.25f, -0.1f, 0.14f);
            if (game.ends(1.15f)) other.play_overlay = {};
            return;
        default: {  // the winner comes back to share its joy
            // Read before walk() can change the action. The winner comes out of beat 2 hopping, so
            // this is false until it has arrived, and the heart and sound below aren't repeated
            // while it stands there.
            const bool was_there = winner.action == Stand;
            if (!game.walk(winner, other.x + game.apart(28, 0) * way, 110)) {
                winner.mood = Curious;
                game.show(other, Attend, Grumpy);
                return;
            }
            winner.facing = -way;
            winner.mood = InLove;
            game.lean(winner, 0.12f, 0.45f, 0.05f);
            other.facing = way;
            game.show(other, Hop, InLove, 7.5f);
            if (was_there) return;
            winner.show_emote(EmoteKind::Heart, 0, 1.1f);
            game.cue(SoundCue::Pip);
            game.heart((winner.x + other.x) / 2, 44);
        }
    }
}

void play_walk_together(const Game& game) {
    GroupPlay& play = game.play;
    Pet& follower = game.a();
    Pet& walker = game.b();
    const float gap = game.apart(32, 0);
    // Walks a pet through one frame, with a single jump and sound as the beat passes hops_at and
    // the Hop pose for 0.6 seconds from then.
    const auto stroll = [&](Pet& pet, Mood mood, float hops_at, SoundCue sound) {
        const bool hops = game.time() >= hops_at && game.time() < hops_at + 0.6f;
        if (game.passes(hops_at)) {
            game.hop(pet, 135);
            game.cue(sound);
        }
        game.show(pet, hops ? Hop : Walk, mood, 10);
    };
    switch (play.beat) {
        case 0: {
            constexpr float length = 1.2f;
            const bool behind =
                game.take_place(follower, play.spot_a - (gap + 2) * play.facing, 138, length, play.facing);
            const bool ahead = game.take_place(walker, play.spot_a, 125, length, play.facing);
            follower.mood = InLove;
            walker.mood = Content;
            game.watch(follower, walker.x, 16);
            if (!(behind && ahead) && game.time() < length) return;
            follower.show_emote(EmoteKind::Heart, 0, 1);
            game.next_beat();
            return;
        }
        case 1:
            game.turn_at_ends(walker.x, 36);
            game.run(walker, 94, play.facing);
            stroll(walker, Content, 0.85f, SoundCue::SnowThump);
            // The walker has already moved in this frame, so the follower aims at where it is now
            // and doesn't trail a frame behind.
            game.follow(follower, walker.x - gap * play.facing, 132);
            game.watch(follower, walker.x, 16);
            // It hops 0.13 seconds after the walker, like an echo.
            stroll(follower, InLove, 0.98f, SoundCue::Pip);
            game.lean(follower, -0.08f, 0.35f, 0);
            if (!game.ends(2.25f)) return;
            game.face_each_other();
            walker.show_emote(EmoteKind::Question, 0, 1.2f);
            follower.show_emote(EmoteKind::Heart, 0, 1.3f);
            follower.squash = 0.55f;
            game.cue(SoundCue::Pip);
            game.heart(follower.x, 44);
            return;
        case 2:
            game.show(follower, Attend, InLove);
            game.lean(follower, -0.14f, 0.4f, 0);
            game.show(walker, Stand, Curious);
            game.lean(walker, 0.36f, 0.15f, 0);
            game.watch(walker, follower.x, 16);
            if (!game.ends(1.15f)) return;
            // The leaning poses are dropped here, or they would last into the closing hops.
            follower.play_overlay = walker.play_overlay = {};
            game.cue(SoundCue::Arpeggio);
            game.heart((follower.x + walker.x) / 2, 46);
            return;
        default:
            game.show(follower, Hop, InLove, 8);
            game.show(walker, Hop, InLove, 8);
    }
}
