/*
 * Plays the quiet group games, one frame per call. Each game is a switch on play.beat: the first
 * beat walks the pets to places around play.spot_b, later ones pose them, and ends or next_beat
 * moves on and sets beat_time back to 0. What follows a true ends therefore runs once, at the
 * changeover. The last beat of a game has no end here and repeats its pose for as long as it is
 * called. A light, a heart or a breath is kept in play.thing, which holds one at a time.
 */
#include "world/companions/games.h"

// Quiet games, most of them by a light on the snow.

namespace {

using enum PetAction;
using enum Mood;

void light_up(const Game& game, float alpha_rate, float most, float phase_rate) {
    // Does nothing when the thing isn't a RestingOrb. At 2.2 per second, as in play_orb_nap, the
    // light needs about 0.45 s from 0 to 1.
    auto* orb = std::get_if<RestingOrb>(&game.play.thing);
    if (!orb) return;
    orb->alpha = std::min(orb->alpha + alpha_rate * game.dt, most);
    orb->phase += phase_rate * game.dt;
}

// Yawning needs a place to breathe out from.
void breathe_out(const Game& game, const Pet& pet, float life) {
    // Takes the place of any earlier mark, so the breath passes from one pet to the next.
    game.play.thing = YawnMark{0, life};
    game.play.thing_at = {pet.x, pet.y - companion_profile(pet.species).head_height - 10};
    game.cue(SoundCue::Whoosh);
}

// Side by side in the order in which they stood.
bool line_up(const Game& game, float length) {
    const GroupPlay& play = game.play;
    std::array<Pet*, 3> row = game.cast;
    // Sorts a copy, because game.cast must keep its order: it says who is a and who is b. Entries
    // beyond cast_len are null and would crash the comparison. Being stable, it keeps two at the
    // same x in cast order.
    std::stable_sort(row.begin(), row.begin() + static_cast<std::ptrdiff_t>(play.cast_len),
                     [](const Pet* one, const Pet* other) { return one->x < other->x; });
    const float gap = play.cast_len == 2 ? 72 : 58;
    // Centres the row on spot_b: two stand at -36 and +36 px from it, three at -58, 0 and +58.
    const float first = play.spot_b - gap * static_cast<float>(play.cast_len - 1) / 2;
    bool all_there = true;
    for (size_t i = 0; i < play.cast_len; ++i) {
        const float place = first + gap * static_cast<float>(i);
        const bool arrived = game.take_place(*row[i], place, 150, length, facing_to(place, play.spot_b));
        if (arrived) row[i]->action = Attend;
        row[i]->mood = Neutral;
        all_there = all_there && arrived;
    }
    return all_there;
}

}  // namespace

// The pet a falls asleep at the spot and loses it to b. With facing 1 and the spot at 400, a lies
// at 400 and b waits at 466; a steps back to 358, b takes 400, and a at last settles at 373,
// behind it.
void play_orb_nap(const Game& game) {
    GroupPlay& play = game.play;
    Pet& a = game.a();
    Pet& b = game.b();
    const float f = play.facing;
    const float spot = play.spot_b;
    light_up(game, 2.2f, 1, 3);
    switch (play.beat) {
        case 0: {
            constexpr float length = 1.4f;
            const bool arrived = game.take_place(a, spot, 120, length, f);
            const bool waits = game.take_place(b, spot + 66 * f, 120, length, -f);
            a.mood = Drowsy;
            b.mood = Curious;
            if (waits) b.action = Attend;
            game.watch(b, spot, 12);
            // Goes on as soon as both are there, but at 1.4 s at the latest, so that one who is
            // held up can't stall the game; keep_at slides a the rest of the way in the next beat.
            if ((arrived && waits) || game.time() >= length) game.next_beat();
            return;
        }
        case 1:
            game.keep_at(a, spot);
            a.facing = f;
            if (game.time() < 0.45f) {
                game.show(a, Attend, Yawning, 2.4f);
            } else if (game.time() < 0.9f) {
                game.show(a, LieAwake, Drowsy, 2.4f);
            } else {
                game.show(a, Sleep, Asleep, 2.4f);
            }
            b.facing = -f;
            game.show(b, Attend, Curious);
            // True only in the frame in which the time crosses 0.9 s, when a goes over to Sleep,
            // so the sound isn't repeated.
            if (game.passes(0.9f)) game.cue(SoundCue::Arpeggio);
            game.ends(1.45f);
            return;
        case 2:  // it makes room
            // With due at 0 the speed stays as given: 42 px at 105 px/s take 0.4 s of the 0.85 s,
            // and the rest is left for Shaking.
            if (game.take_place(a, spot - 42 * f, 105, 0, -f)) game.show(a, Shaking, Neutral, 11);
            a.mood = Neutral;
            b.facing = -f;
            game.show(b, Crouch, Cheeky);
            if (game.ends(0.85f)) game.cue(SoundCue::Pip);
            return;
        case 3:  // and has lost its place
            a.facing = f;
            game.show(a, Stand, Startled);
            game.watch(a, spot, 12);
            // Without starts the emote would be shown anew in every frame of the beat.
            if (game.starts()) a.show_emote(EmoteKind::Exclaim, 0, 1);
            // From 66 px away b needs 0.4 s at 165 px/s, so it lies awake for about 0.25 s before
            // it sleeps.
            if (game.take_place(b, spot, 165, 0, -f)) {
                game.show(b, game.time() < 0.65f ? LieAwake : Sleep, Asleep, 3);
            } else {
                b.mood = Laughing;
            }
            game.ends(1.05f);
            return;
        default:
            game.keep_at(b, spot);
            game.show(b, Sleep, game.time() < 0.45f ? Cheeky : Asleep, 2.2f);
            if (game.time() < 0.65f) {
                a.facing = f;
                game.show(a, Attend, Grumpy);
            } else if (game.take_place(a, spot - 27 * f, 70, 0, f)) {
                game.show(a, LieAwake, Drowsy);
            } else {
                a.mood = Content;
            }
    }
}

void play_nuzzle(const Game& game) {
    GroupPlay& play = game.play;
    Pet& a = game.a();
    Pet& b = game.b();
    // Half the distance between them, which grows with their widths: for personal widths of 40 and
    // 44 it is max(38, 42 + 8) = 50, so each stands 25 px from the spot.
    const float half = game.apart(38, 8) / 2;
    const auto both = [&](auto act) {
        act(a, 1.0f);
        act(b, -1.0f);
    };
    if (auto* heart = std::get_if<HeartPop>(&play.thing)) heart->age += game.dt;
    // take_place turns a pet only once it has arrived; this also turns one that was still on its
    // way when the first beat ran out.
    if (play.beat > 0) both([](Pet& pet, float side) { pet.facing = side; });
    switch (play.beat) {
        case 0: {
            constexpr float length = 1.4f;
            const bool one = game.take_place(a, play.spot_b - half, 115, length, 1);
            const bool other = game.take_place(b, play.spot_b + half, 115, length, -1);
            a.mood = b.mood = Curious;
            game.watch(a, b.x, 18);
            game.watch(b, a.x, 18);
            if ((one && other) || game.time() >= length) game.next_beat();
            return;
        }
        case 1: {
            const float way = clamp_to(game.time() / 0.85f, 0, 1);
            both([&](Pet& pet, float) {
                game.show(pet, Stand, way > 0.6f ? Content : Curious, 3);
                game.lean(pet, -0.08f * way, 0.9f * way, 0.02f * way);
            });
            // The lean is complete at 0.85 s, just before the beat ends. What follows happens
            // once: the heart between the two heads, the sounds and the little jump.
            if (!game.ends(0.9f)) return;
            play.thing = HeartPop{};
            play.thing_at = (pet_head_anchor(a, play.ground_y) + pet_head_anchor(b, play.ground_y)) * 0.5f;
            game.cue(SoundCue::Pip);
            game.cue(SoundCue::Arpeggio);
            both([&](Pet& pet, float) {
                pet.squash = 0.55f;
                game.leap(pet, 95);
                pet.show_emote(EmoteKind::Heart, 0, 1.4f);
                game.heart(pet.x, 44);
            });
            game.particles.push_back(spawn_heart(play.thing_at.x, play.thing_at.y - 10));
            return;
        }
        case 2:
            both([&](Pet& pet, float) {
                game.show(pet, Hop, InLove, 7.5f);
                game.lean(pet, -0.05f, 0.35f, 0);
            });
            // Takes the HeartPop away, after it has aged through this beat.
            if (game.ends(0.95f)) play.thing = {};
            return;
        default:
            both([&](Pet& pet, float) {
                game.show(pet, Attend, InLove, 3);
                // The lean of the beat before would otherwise stay on.
                pet.play_overlay = {};
            });
    }
}

void play_stretch_together(const Game& game) {
    GroupPlay& play = game.play;
    Pet& a = game.a();
    Pet& b = game.b();
    // beat_time begins at 0 in each beat, so b keeps its last pose for 0.16 s after a has changed.
    // The beat with the jump doesn't use this but has moments of its own, 0.28 s for a and 0.42 s
    // for b.
    const bool b_begins = game.time() >= 0.16f;  // it copies the other, a little late
    switch (play.beat) {
        case 0: {
            constexpr float length = 1.3f;
            const bool one = game.take_place(a, play.spot_b - 38, 120, length, 1);
            const bool other = game.take_place(b, play.spot_b + 38, 120, length, -1);
            game.watch(a, b.x, 18);
            game.watch(b, a.x, 18);
            if ((one && other) || game.time() >= length) game.next_beat();
            return;
        }
        case 1:
            a.facing = 1;
            b.facing = -1;
            game.show(a, Attend, Content);
            if (b_begins) game.show(b, Attend, Cheeky);
            game.ends(0.95f);
            return;
        case 2:
            game.show(a, Stretching, Neutral);
            a.stretch_amount = 0.25f;
            if (b_begins) {
                game.show(b, Stretching, Cheeky);
                b.stretch_amount = 0.25f;
            }
            // The next beat doesn't set stretch_amount, so it has to go back to 0 here.
            if (game.ends(1)) a.stretch_amount = b.stretch_amount = 0;
            return;
        case 3:
            game.show(a, Stand, Curious);
            game.lean(a, 0.4f, 0.25f, -0.25f);
            if (b_begins) {
                game.show(b, Stand, Cheeky);
                game.lean(b, 0.4f, 0.25f, -0.25f);
            }
            if (!game.ends(0.95f)) return;
            a.play_overlay = b.play_overlay = {};
            a.show_emote(EmoteKind::Question, 0, 0.9f);
            return;
        case 4:
            game.show(a, game.time() >= 0.28f ? Hop : Stand, Startled, 8);
            game.show(b, game.time() >= 0.42f ? Hop : Stand, game.time() >= 0.42f ? Laughing : Cheeky, 8);
            // passes gives a single push upward, while the >= tests above hold the Hop pose for
            // the rest of the beat.
            if (game.passes(0.28f)) {
                game.leap(a, 145);
                game.cue(SoundCue::SnowThump);
            }
            if (game.passes(0.42f)) {
                game.leap(b, 145);
                a.show_emote(EmoteKind::Exclaim, 0, 0.8f);
            }
            if (!game.ends(0.95f)) return;
            game.cue(SoundCue::Pip);
            game.heart(play.spot_b, 48);
            return;
        default:
            game.show(a, Roll, Laughing, 9);
            game.show(b, Roll, Laughing, 9);
    }
}

void play_contagious_yawn(const Game& game) {
    GroupPlay& play = game.play;
    Pet& a = game.a();
    Pet& b = game.b();
    Pet* c = play.cast_len > 2 ? game.cast[2] : nullptr;
    const auto yawn = [&](Pet& pet, bool stretches) {
        game.show(pet, stretches ? Stretching : Attend, Yawning);
        // Set in both cases, so the stretch goes back to 0 by itself when its time is over.
        pet.stretch_amount = stretches ? 0.25f : 0.0f;
    };
    if (auto* breath = std::get_if<YawnMark>(&play.thing)) breath->age += game.dt;
    switch (play.beat) {
        case 0:
            // line_up moves the pets as well as telling whether they have arrived, so it has to be
            // called in every frame of this beat.
            if (!line_up(game, 1.25f) && game.time() < 1.25f) return;
            game.next_beat();
            breathe_out(game, a, 1.1f);
            return;
        case 1:
            yawn(a, game.time() > 0.2f && game.time() < 0.95f);
            // yawn gives show no clock rate, so the clock of a is driven here.
            a.anim_clock += 2.5f * game.dt;
            for (Pet* pet : {&b, c}) {
                if (!pet) continue;
                game.show(*pet, Attend, Curious);
                game.watch(*pet, a.x, 18);
            }
            game.ends(1.25f);
            return;
        case 2:
            game.show(a, Attend, Drowsy);
            // Replaces the mark of a. Its life is 1, but with three pets the breath of c takes its
            // place after 0.5 s.
            if (game.passes(0.22f)) breathe_out(game, b, 1);
            if (game.time() >= 0.22f) yawn(b, game.time() < 1.05f);
            if (c && game.time() < 0.72f) {
                c->mood = Drowsy;
                game.watch(*c, b.x, 18);
            } else if (c) {
                if (game.passes(0.72f)) breathe_out(game, *c, 0.95f);
                yawn(*c, false);
            }
            // The beat is long enough for all of them: b stretches until 1.05 s, and c, if there
            // is one, yawns from 0.72 s on.
            if (!game.ends(1.45f)) return;
            game.cue(SoundCue::Arpeggio);
            play.thing = {};
            return;
        default:
            for (size_t i = 0; i < play.cast_len; ++i) {
                game.cast[i]->stretch_amount = 0;
                game.show(*game.cast[i], LieAwake, game.time() < 0.8f ? Drowsy : Content, 2);
            }
    }
}

void play_back_to_back(const Game& game) {
    GroupPlay& play = game.play;
    Pet& a = game.a();
    Pet& b = game.b();
    // They sit 15 px to each side of the spot and look outward, so a negative forward leans their
    // backs together.
    const auto both = [&](Mood mood, float clock_rate, float tilt, float forward, float down) {
        for (Pet* pet : {&a, &b}) {
            game.show(*pet, Attend, mood, clock_rate);
            game.lean(*pet, tilt, forward, down);
        }
    };
    light_up(game, 2, 0.9f, 2.2f);
    switch (play.beat) {
        case 0: {
            constexpr float length = 1.4f;
            const bool one = game.take_place(a, play.spot_b - 15, 115, length, -1);
            const bool other = game.take_place(b, play.spot_b + 15, 115, length, 1);
            if (one) a.action = Attend;
            if (other) b.action = Attend;
            a.mood = b.mood = Drowsy;
            if ((one && other) || game.time() >= length) game.next_beat();
            return;
        }
        case 1: {
            const float way = clamp_to(game.time() / 0.9f, 0, 1);
            a.facing = -1;
            b.facing = 1;
            // They yawn for the first 0.4 s. The lean grows to -0.2, -0.52 and 0.16, close to
            // where the next beat takes over at -0.22, -0.55 and 0.18, so there is hardly a jump
            // between the two.
            both(way < 0.45f ? Yawning : Drowsy, 2, -0.2f * way, -0.52f * way, 0.16f * way);
            if (!game.ends(0.95f)) return;
            game.cue(SoundCue::Arpeggio);
            game.heart(play.spot_b, 42);
            return;
        }
        case 2:
            // Sways slowly as they sleep, with a tilt between -0.27 and -0.17.
            both(Asleep, 1.8f, 0.05f * std::sin(2 * game.time()) - 0.22f, -0.55f, 0.18f);
            if (!game.ends(2.25f)) return;
            for (Pet* pet : {&a, &b}) {
                pet->play_overlay = {};
                pet->show_emote(EmoteKind::Heart, 0, 1);
            }
            return;
        default:
            a.facing = 1;
            b.facing = -1;
            game.show(a, Attend, Content, 3);
            game.show(b, Attend, Content, 3);
    }
}

void play_wake_up_boop(const Game& game) {
    GroupPlay& play = game.play;
    Pet& waker = game.a();
    Pet& sleeper = game.b();
    const float f = play.facing;
    light_up(game, 2, 0.95f, 2.4f);
    switch (play.beat) {
        case 0: {
            constexpr float length = 1.35f;
            const bool waits = game.take_place(waker, play.spot_b - 66 * f, 110, length, f);
            const bool lies = game.take_place(sleeper, play.spot_b, 120, length, -f);
            waker.mood = sleeper.mood = Drowsy;
            if (lies) game.show(sleeper, game.time() < 0.75f ? LieAwake : Sleep, Asleep);
            // Even when both have arrived early, it waits until 0.85 s, so that the sleeper, which
            // changes to Sleep at 0.75 s, is seen asleep before the question comes. If one is
            // late, it goes on at 1.35 s.
            if (!(waits && lies && game.time() >= 0.85f) && game.time() < length) return;
            waker.show_emote(EmoteKind::Question, 0, 0.8f);
            game.next_beat();
            return;
        }
        case 1: {
            game.keep_at(sleeper, play.spot_b);
            game.show(sleeper, Sleep, Asleep, 2);
            // Has to be read before take_place and show can change the action. Attend left from an
            // earlier frame means that the waker already sits there, so the squash and the thump
            // aren't repeated.
            const bool was_there = waker.action == Attend;
            // The -4 brings them closer than their widths would allow: with personal widths of 40
            // each, max(26, 40 - 4) puts the waker 36 px away, touching the sleeper.
            if (game.take_place(waker, play.spot_b - game.apart(26, -4) * f, 95, 0, f)) {
                game.show(waker, Attend, Drowsy);
                game.lean(waker, -0.15f, 0.48f, 0.12f);
                if (!was_there) {
                    waker.squash = 0.55f;
                    game.cue(SoundCue::SnowThump);
                }
            } else {
                waker.mood = Curious;
            }
            // Both change their roles in this one frame: the waker drops its lean, and the sleeper
            // is thrown up at 185 px/s, awake.
            if (!game.ends(1.25f)) return;
            waker.play_overlay = {};
            waker.mood = Startled;
            waker.show_emote(EmoteKind::Question, 0, 0.8f);
            game.leap(sleeper, 185);
            game.show(sleeper, Hop, Startled);
            sleeper.sweat = 0.9f;
            sleeper.show_emote(EmoteKind::Exclaim, 0, 1);
            game.cue(SoundCue::Pip);
            return;
        }
        case 2:
            game.show(waker, Stand, Startled);
            game.show(sleeper, Hop, Startled, 9.5f);
            if (!game.ends(0.95f)) return;
            waker.show_emote(EmoteKind::Heart, 0, 1.2f);
            sleeper.show_emote(EmoteKind::Heart, 0, 1.2f);
            game.cue(SoundCue::Arpeggio);
            game.heart(play.spot_b, 44);
            return;
        case 3:
        default: {
            // Read before ends below can advance play.beat, so the whole frame shows one pose.
            // Beat 3 hops for 1.05 s; any later one lies awake and doesn't end here.
            const bool still_hops = play.beat == 3;
            waker.facing = f;
            sleeper.facing = -f;
            for (Pet* pet : {&waker, &sleeper}) {
                game.show(*pet, still_hops ? Hop : LieAwake, still_hops ? Laughing : InLove, still_hops ? 7.5f : 2.2f);
            }
            if (still_hops) game.ends(1.05f);
        }
    }
}
