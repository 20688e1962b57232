/*
 * Plays three teasing games for two, a frame at a time: a pounce out of a heap, a tug at a stick
 * and a tickling. As play.beat rises, each function has the pets take their places, act out the
 * trick and make up in the default case. The prop, if there is one, sits in the variant
 * play.thing; the functions look it up with get_if on each call, carry on without it when it isn't
 * there, and empty it when its part is over. Poses and overlays stay on the pets between frames,
 * so beats clear what the next shouldn't inherit.
 */
#include "world/companions/games.h"

// Games in which one gets the better of the other.

namespace {

using enum PetAction;
using enum Mood;

// From mouth to mouth; let go, it hangs from the first one's.
void hold_stick(const Game& game, TuggedStick& stick) {
    // This reads where the pets are now, so it has to come after they have been moved and posed
    // for the frame.
    game.play.thing_at = pet_head_anchor(game.a(), game.play.ground_y);
    stick.other_end = stick.let_go ? game.play.thing_at + Vec2{18 * game.a().facing, -3}
                                   : pet_head_anchor(game.b(), game.play.ground_y);
}

}  // namespace

// The hunter waits at spot_b and the victim comes from the side that play.facing points to, so
// offsets times f lead away from the heap.
void play_pounce_surprise(const Game& game) {
    GroupPlay& play = game.play;
    Pet& hunter = game.a();
    Pet& victim = game.b();
    const float f = play.facing;
    const float spot = play.spot_b;
    if (auto* heap = std::get_if<HidingHeap>(&play.thing)) {
        const bool melts = play.beat > 2;
        // It fades in within about 0.4 seconds from nothing. From beat 3 on it sinks from 1 to
        // 0.25 in about 0.83 seconds, well inside that beat's 1.55, and the rest stays until the
        // default case removes it.
        heap->alpha =
            melts ? std::max(heap->alpha - 0.9f * game.dt, 0.25f) : std::min(heap->alpha + 2.6f * game.dt, 1.0f);
        heap->wobble = play.beat == 1 ? 1.8f * std::sin(18 * game.time()) : 0;
    }
    switch (play.beat) {
        case 0: {
            constexpr float length = 1.35f;
            // Both are moved before the results are tested, and the clock ends the beat if one of
            // them is late.
            const bool hides = game.take_place(hunter, spot, 145, length, f);
            const bool waits = game.take_place(victim, spot + 96 * f, 120, length, -f);
            if (hides) game.show(hunter, Crouch, Cheeky);
            victim.mood = Curious;
            game.watch(victim, spot, 14);
            if (!(hides && waits) && game.time() < length) return;
            victim.show_emote(EmoteKind::Question, 0, 1.1f);
            game.next_beat();
            return;
        }
        case 1:
            game.keep_at(hunter, spot);
            hunter.facing = f;
            game.show(hunter, Crouch, Cheeky, 4);
            // From 96 to 40 away is 56, which takes about 0.97 seconds at 58, so the victim
            // arrives just before the pounce at 1.05. Once there, its clock is pushed on by hand
            // to keep the pose moving.
            if (game.take_place(victim, spot + 40 * f, 58, 0, -f)) victim.anim_clock += 7 * game.dt;
            victim.mood = Curious;
            victim.play_overlay = {.kind = PoseOverlayKind::Sniff};
            if (!game.ends(1.05f)) return;
            // Cleared in the last frame of the beat, as the line above sets it anew in each frame.
            victim.play_overlay = {};
            game.leap(hunter, 220);
            game.show(hunter, Hop, Laughing);
            hunter.show_emote(EmoteKind::Exclaim, 0, 0.9f);
            game.cue(SoundCue::SnowThump);
            game.burst({spot, play.ground_y - 14}, 8, 75, 55, 65);
            return;
        case 2:
            game.show(hunter, Hop, Laughing, 10);
            // The victim jumps 0.12 seconds after the hunter has burst out, and away from it.
            // Until then it keeps the pose it had.
            if (game.passes(0.12f)) {
                game.leap(victim, 225, 68 * f);
                victim.sweat = 0.95f;
                victim.show_emote(EmoteKind::Exclaim, 0, 0.8f);
                game.cue(SoundCue::Pip);
            }
            if (game.time() >= 0.12f) game.show(victim, Hop, Startled);
            game.ends(0.7f);
            return;
        case 3:
            game.show(hunter, Hop, Laughing, 9);
            game.show(victim, Roll, Laughing, 10);
            if (game.ends(1.55f)) game.cue(SoundCue::Arpeggio);
            return;
        default:
            play.thing = {};
            game.show(hunter, Hop, Laughing, 8);
            game.show(victim, Hop, Laughing, 8);
    }
}

// The winner pulls on the left and the loser on the right. Cases that leave by break go on to
// hold_stick() at the bottom, while those that return skip it.
void play_tug_of_war(const Game& game) {
    GroupPlay& play = game.play;
    Pet& winner = game.a();
    Pet& loser = game.b();
    const float reach = game.apart(46, 16) / 2;  // from the middle of the stick to each
    // This points into play.thing, so it mustn't be used once play.thing has been given a new
    // value.
    auto* stick = std::get_if<TuggedStick>(&play.thing);
    switch (play.beat) {
        case 0: {
            constexpr float length = 1.35f;
            const bool one = game.take_place(winner, play.spot_b - reach, 120, length, 1);
            const bool other = game.take_place(loser, play.spot_b + reach, 120, length, -1);
            if (stick) stick->tension = one && other ? 1.0f : 0.4f;
            if (!(one && other) && game.time() < length) break;
            game.cue(SoundCue::SnowThump);
            game.next_beat();
            break;
        }
        case 1: {
            const float low = game.left() + 26;
            // The middle swings 14 to each side, once in about 1.12 seconds, and starts from 0,
            // where the pets have gathered. Clamping the middle rather than each pet keeps the
            // distance between them, and so the stick's length, steady at the ends of the stage.
            const float middle =
                clamp_to(play.spot_b + 14 * std::sin(5.6f * game.time()), low, std::max(game.right() - 26, low));
            for (Pet* pet : {&winner, &loser}) {
                // The side is where the pet stands, seen from the middle; it faces the other way,
                // and its puffs fly outwards.
                const float side = pet == &winner ? -1.0f : 1.0f;
                game.keep_at(*pet, middle + reach * side);
                pet->facing = -side;
                game.show(*pet, Crouch, Grumpy, 9);
                game.lean(*pet, -0.18f, -0.45f, 0.05f);
                pet->sweat = 0.45f;
                if (game.every(0.3f)) game.puff({pet->x + 6 * side, pet->y - 2}, {32 * side, -38});
            }
            if (stick) stick->tension = 1;
            if (!game.ends(1.75f)) break;
            winner.play_overlay = loser.play_overlay = {};
            // They tumble apart, the loser to the right and further than the winner to the left.
            game.leap(loser, 145, 115);
            game.leap(winner, 70, -42);
            game.cue(SoundCue::Boop);
            // hold_stick() still runs in this call, so the loose end drops from the loser's mouth
            // in the same frame.
            if (stick) stick->let_go = true;
            break;
        }
        case 2:
            game.show(winner, Attend, game.time() < 0.45f ? Startled : Content, 9);
            game.show(loser, game.time() < 0.36f ? Roll : Attend, game.time() < 0.36f ? Startled : Dizzy, 9);
            if (stick) {
                // At 0.8 a second, a full tension of 1 is gone just as the beat ends at 1.25.
                stick->tension = std::max(stick->tension - 0.8f * game.dt, 0.0f);
                // It stays at 1 until 1.0 and fades in the last quarter of a second: at 1.1 it is
                // 4 * 0.15 = 0.6.
                stick->alpha = clamp_to(4 * (1.25f - game.time()), 0, 1);
            }
            if (!game.ends(1.25f)) break;
            // This ends the life of what stick points to, so the case must return and not break,
            // or hold_stick() would write through a dead pointer.
            play.thing = {};
            game.cue(SoundCue::Pip);
            winner.show_emote(EmoteKind::Heart, 0, 1);
            game.heart(loser.x, 44);
            return;
        default:
            winner.mood = Content;
            // The winner hops only once it is beside the loser.
            if (game.take_place(winner, loser.x - game.apart(38, 0), 110, 0, 1)) game.show(winner, Hop, Content, 8);
            game.show(loser, Hop, Laughing, 8);
            return;
    }
    if (stick && play.beat > 0) hold_stick(game, *stick);
}

void play_tickle(const Game& game) {
    GroupPlay& play = game.play;
    Pet& tickled = game.a();
    Pet& tickler = game.b();
    const float gap = game.apart(30, 0);
    // Puts the tickled one on its back foot for one frame: pose, stretch and overlay together. It
    // replaces the whole overlay, so anything that adds to it, such as watch(), belongs after it.
    const auto stretch = [&](float amount, float laughter) {
        tickled.facing = 1;
        game.show(tickled, Stretching, Grumpy);
        tickled.stretch_amount = amount;
        tickled.play_overlay = {PoseOverlayKind::Puff, 0, laughter};
    };
    switch (play.beat) {
        case 0: {
            constexpr float length = 1.25f;
            const bool one = game.take_place(tickled, play.spot_b - 34, 120, length, 1);
            const bool other = game.take_place(tickler, play.spot_b + 34, 120, length, -1);
            if (other) tickler.action = Attend;
            tickled.mood = tickler.mood = Curious;
            game.watch(tickled, tickler.x, 16);
            game.watch(tickler, tickled.x, 16);
            if (!(one && other) && game.time() < length) return;
            tickled.show_emote(EmoteKind::Exclaim, 0, 0.9f);
            game.next_beat();
            return;
        }
        case 1:
            stretch(0.25f, 0.85f);
            tickled.squash = 0.35f;
            tickled.anim_clock += 4.5f * game.dt;
            tickler.facing = -1;
            game.show(tickler, Attend, Neutral, 2.5f);
            game.lean(tickler, 0.16f, 0.1f, 0);
            if (!game.ends(1.1f)) return;
            // The stretch is a field of its own and would outlast the pose, so it is set back
            // wherever a stretching beat ends.
            tickled.stretch_amount = 0;
            tickled.play_overlay = {};
            return;
        case 2: {
            stretch(0.2f, 0.7f);
            game.watch(tickled, tickler.x, 10);
            // LookUp is set only on arrival, so reading it before the move tells the first frame
            // there from the later ones, and the note and sound come once.
            const bool was_there = tickler.action == LookUp;
            if (game.take_place(tickler, tickled.x + game.apart(15, -16), 78, 0, -1)) {
                game.show(tickler, LookUp, Cheeky);
                game.lean(tickler, -0.42f, 0.32f, -0.18f);
                if (!was_there) {
                    tickler.show_emote(EmoteKind::Note, 0, 0.9f);
                    game.cue(SoundCue::Pip);
                }
            } else {
                tickler.mood = Content;
            }
            if (!game.ends(1.25f)) return;
            tickled.stretch_amount = 0;
            tickled.play_overlay = tickler.play_overlay = {};
            // The leap goes left, away from the tickler, who stands on the right.
            game.leap(tickled, 240, -38);
            game.show(tickled, Hop, Startled);
            tickled.squash = 0.85f;
            tickled.sweat = 1;
            tickled.show_emote(EmoteKind::Exclaim, 0, 1.1f);
            game.cue(SoundCue::SnowThump);
            return;
        }
        case 3:
            game.show(tickled, Hop, Startled, 10);
            game.show(tickler, Hop, Laughing, 9);
            if (!game.ends(0.95f)) return;
            // Stops the drift left over from the leap before the closing pose.
            tickled.vx = 0;
            tickled.show_emote(EmoteKind::Heart, 0, 1);
            tickler.show_emote(EmoteKind::Heart, 0, 1);
            game.heart((tickled.x + tickler.x) / 2, 44);
            game.cue(SoundCue::Arpeggio);
            return;
        default:
            // This only widens the distance: with a gap of 30, a pet 20 away steps back to 30,
            // while one 36 away stays put. Facing is set afterwards, so stepping back doesn't
            // leave it turned away.
            if (std::fabs(tickled.x - tickler.x) < gap) game.walk(tickled, tickler.x - gap, 90);
            game.face_each_other();
            game.show(tickled, Hop, Laughing, 8);
            game.show(tickler, Hop, Laughing, 8);
    }
}
