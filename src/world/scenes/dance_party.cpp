/*
 * Runs a dance for two pets around a music box at centre, in timed stages that keep to a pulse of
 * two beats a second. Two clocks carry the pulse: t gives the beat within a stage, for steps,
 * turns and hops, while music_time runs on across stages for the legs of whoever bounces or
 * listens. The dances hand over through next_dance, which restarts the count of hops. In a solo,
 * applaud plays the one who looks on, and finish gives the dancer its closing pose.
 */
#include "base/num.h"
#include "world/scenes/scene.h"

#include <cmath>

// One unpacks a music box. They dance, each alone before the other and then together, and take a bow.

namespace {

constexpr uint32_t box_prop = 0;
constexpr float beats_per_second = 2;

struct DanceParty final : StagedScene<DanceParty> {
    float dir = 1;  // from a to b
    float centre = 0;
    float a_home = 0;
    float b_home = 0;
    float b_end_x = 0;     // where its moonwalk ended
    float music_time = 0;  // s since it began to play
    int last_beat = 0;     // that somebody hopped to

    static auto stages() {
        using S = DanceParty;
        return std::array{&S::walk_in,     &S::unpack,         &S::watch_box_fall, &S::hear_music,
                          &S::take_places, &S::a_sways,        &S::b_hops,         &S::a_turns_about,
                          &S::b_moonwalks, &S::dance_together, &S::take_a_bow};
    }

    explicit DanceParty(const Opening& opening) : StagedScene(opening) {
        dir = opening.b_x() < opening.a_x() ? -1.0f : 1.0f;
        centre = opening.inside((opening.a_x() + opening.b_x()) / 2, 160);
        a_home = opening.inside(centre - 48 * dir, 56);
        b_home = opening.inside(centre + 48 * dir, 56);
    }

    // Speed is cleared because the dances set x directly, and any speed left over would add to
    // that. music_time also runs before the box plays, but watch_box_fall sets it back to 0.
    void prepare(Moment& now) {
        for (Pet* pet : now.everybody()) {
            pet->vx = 0;
            now.look(*pet, centre, 16);
        }
        music_time += now.dt;
    }

    void walk_in(Moment& now) {
        now.a.mood = Mood::Curious;
        now.b.mood = Mood::Neutral;
        const bool a_there = now.hurry(now.a, {now.inside(centre - 22 * dir, 48), dir}, 150);
        const bool b_there = now.hurry(now.b, {now.inside(b_home + 40 * dir, 48), -dir}, 150);
        if ((a_there && b_there) || t > patience) next();
    }

    void unpack(Moment& now) {
        dig(now, now.a, dir, 22, 105);
        now.pose(now.b, PetAction::Rest, Mood::Curious, 2.4f);
        now.b.facing = -dir;
        if (t < 1.1f) return;
        now.add(box_prop, stage::MusicBox{.crank_side = dir}, centre, 8).vy = -210;
        now.puffs(centre, 3, 0, 7);
        now.a.show_emote(EmoteKind::Exclaim, 0, 0.9f);
        now.a.mood = Mood::Startled;
        now.play(SoundCue::SnowThump);
        next();
    }

    void watch_box_fall(Moment& now) {
        Prop& box = now.thing(box_prop);
        now.pose(now.a, t > 0.3f ? PetAction::Hop : PetAction::Rest, Mood::Startled, 8);
        now.b.mood = Mood::Curious;
        // Lasts at least half a second, and then as long as the box takes to land; only after that
        // does the music start, with its clock at 0.
        if (t <= 0.5f || !box.grounded) return;
        now.set_down(box, box.x);
        now.a.show_emote(EmoteKind::Note, 0, 1.8f);
        now.play(SoundCue::Arpeggio);
        music_time = 0;
        next();
    }

    // The music in the legs: whole turns a beat.
    float beat() const { return beats_per_second * t; }
    float swing() const { return two_pi * beat(); }

    // The pace of 0 leaves the animation clock to the line after it, which ties it to music_time
    // at one turn of two pi a beat, so the legs keep time even when t restarts. listen runs at
    // half that rate.
    void bounce(Moment& now, Pet& pet, PetAction action, Mood mood) const {
        now.pose(pet, action, mood, 0);
        pet.anim_clock = two_pi * beats_per_second * music_time;
    }

    void listen(Moment& now, Pet& pet, Mood mood) const {
        now.pose(pet, PetAction::Rest, mood, 0);
        pet.anim_clock = pi * beats_per_second * music_time;
    }

    // True on each beat, counted from 0 in the stage, if it stands on the ground then.
    bool hops_to_beat(Moment& now, Pet& pet, float vy) {
        // Beats are numbered from 1 here, so with last_beat at 0 the first hop comes at once. At t
        // = 0.6 beat() is 1.2 and the number is 2. A pet still in the air leaves last_beat alone
        // and may hop late within the same beat. The count is shared by both pets, so a stage may
        // let only one of them use it.
        const int number = to_whole<int>(beat()) + 1;
        if (number <= last_beat || !now.is_down(pet)) return false;
        last_beat = number;
        hop(pet, vy);
        return true;
    }

    // Without the reset, the beats of the next stage, numbered from 1 again, would count as
    // already hopped.
    void next_dance() {
        last_beat = 0;
        next();
    }

    void open_box(Moment& now, float lid, bool plays) const {
        auto& box = now.thing(box_prop).as<stage::MusicBox>();
        box.lid = clamp_to(lid, 0, 1);
        box.plays = plays;
    }

    void hear_music(Moment& now) {
        enum { joins_in };
        open_box(now, t / 0.35f, true);
        // Farther than 7 from home it walks there; nearer, it sways. The sway reaches 6 to each
        // side, which keeps it within the 7.
        if (std::fabs(now.a.x - a_home) > 7) {
            now.a.mood = Mood::Content;
            now.walk(now.a, a_home, 120);
        } else {
            now.a.x += clamp_to(a_home + 6 * std::sin(pi * beat()) - now.a.x, -120 * now.dt, 120 * now.dt);
            now.a.facing = std::cos(pi * beat()) >= 0 ? dir : -dir;
            bounce(now, now.a, to_whole<int>(2 * beat()) % 2 == 0 ? PetAction::Hop : PetAction::Walk, Mood::Content);
        }
        const bool dances = beat() >= 1.5f;
        now.b.facing = -dir;
        listen(now, now.b, !dances ? Mood::Curious : beat() < 2.4f ? Mood::Startled : Mood::Content);
        if (dances) now.b.action = PetAction::Hop;
        // once() uses up its key at the first call, so the condition has to stand before it.
        if (dances && once(joins_in)) {
            now.b.show_emote(EmoteKind::Note, 0, 1.5f);
            hop(now.b, -105);
            now.play(SoundCue::Pip);
        }
        if (t >= 2) next_dance();
    }

    void take_places(Moment& now) {
        open_box(now, 1, true);
        glide(now.a.x, a_home + 6 * std::sin(pi * beat()), 120 * now.dt);
        now.a.facing = dir;
        bounce(now, now.a, PetAction::Hop, Mood::Content);

        const bool there = std::fabs(now.b.x - b_home) <= 7;
        bounce(now, now.b, PetAction::Hop, Mood::Laughing);
        if (there) {
            glide(now.b.x, b_home - 6 * std::sin(pi * beat()), 120 * now.dt);
            now.b.facing = -dir;
        } else {
            face(now.b, b_home);
            glide(now.b.x, b_home, 165 * now.dt);
            hops_to_beat(now, now.b, -145);
        }
        // The solos do not begin until b is home, however long it hops; a keeps swaying until
        // then.
        if (t >= 1.5f && there) next_dance();
    }

    // The one who looks on: first it listens, then it is amazed and claps.
    void applaud(Moment& now, Pet& pet, float facing, Mood first, Mood last) {
        // The 30 here and the 31 in finish keep clear of the low keys that stages count from 0,
        // and of each other, since both helpers run within the same stage.
        enum { amazed = 30 };
        pet.facing = facing;
        // Timed to the solo: for 1 s the other one dances and this one listens, then it marvels
        // until 1.4 s and claps until the stage ends.
        if (t < 1) return listen(now, pet, first);
        if (once(amazed)) pet.show_emote(EmoteKind::Exclaim, 0, 0.45f);
        if (t < 1.4f) return now.pose(pet, PetAction::Rest, Mood::Startled, 0);
        bounce(now, pet, PetAction::Hop, last);
    }

    // The dancer ends in a pose of its own.
    void finish(Moment& now, Pet& pet, Spot spot, PetAction action, Mood mood, EmoteKind emote) {
        enum { proud = 31 };
        glide(pet.x, spot.x, 60 * now.dt);
        pet.facing = spot.facing;
        now.pose(pet, action, mood, 0);
        // Counts from the end of the solo at 1 s: at t = 1.25 it is 0.25, and from 1.48 s on it
        // stays at 0.48.
        if (action == PetAction::Stretching) pet.stretch_amount = clamp_to(t - 1, 0, 0.48f);
        if (!once(proud)) return;
        pet.show_emote(emote, 0, 0.9f);
        now.play(SoundCue::Pip);
    }

    void a_sways(Moment& now) {
        applaud(now, now.b, -dir, Mood::Content, Mood::Laughing);
        if (t < 1) {
            // Two sways a second, 14 to each side, reach a speed of about 176, so the limit of 200
            // does not flatten them. The cosine in the next line has the sign of that movement, so
            // a faces the way it goes.
            glide(now.a.x, a_home + 14 * std::sin(swing()), 200 * now.dt);
            now.a.facing = std::cos(swing()) >= 0 ? 1.0f : -1.0f;
            now.pose(now.a, PetAction::Walk, Mood::Laughing, 0);
            now.a.anim_clock = 2 * swing();
        } else {
            finish(now, now.a, {a_home, dir}, PetAction::Stretching, Mood::Cheeky, EmoteKind::Star);
        }
        if (t >= 2) next_dance();
    }

    void b_hops(Moment& now) {
        applaud(now, now.a, dir, Mood::Content, Mood::Cheeky);
        if (t < 1) {
            now.b.facing = -dir;
            now.pose(now.b, PetAction::Bound, Mood::Laughing, 0);
            now.b.anim_clock = swing();
            if (hops_to_beat(now, now.b, -245)) {
                now.b.squash = 0.7f;
                now.play(SoundCue::SnowThump);
            }
        } else {
            finish(now, now.b, {now.b.x, -dir}, PetAction::LookUp, Mood::Laughing, EmoteKind::Star);
        }
        if (t >= 2) next_dance();
    }

    void a_turns_about(Moment& now) {
        applaud(now, now.b, -dir, Mood::Content, Mood::Cheeky);
        if (t < 1) {
            now.a.facing = turned_about(4 * t);
            now.pose(now.a, PetAction::Hop, Mood::Laughing, 0);
            now.a.anim_clock = swing();
            if (hops_to_beat(now, now.a, -155)) {
                now.a.squash = 0.55f;
                now.play(SoundCue::Whoosh);
            }
        } else {
            finish(now, now.a, {now.a.x, dir}, PetAction::Crouch, Mood::Cheeky, EmoteKind::Note);
        }
        if (t >= 2) next_dance();
    }

    // Changes sides at each whole count: 1.2 gives 1, which is odd, so -dir. Fed with 4 * t it
    // turns four times a second, fed with beat() twice.
    float turned_about(float count) const { return to_whole<int>(count) % 2 == 0 ? dir : -dir; }

    // It walks towards the other and slides away from it.
    void b_moonwalks(Moment& now) {
        applaud(now, now.a, dir, Mood::Curious, Mood::Laughing);
        if (t < 1) {
            // Slides away from a at 50 a second while facing it. The edge may stop it short, so
            // the place it really reached is kept in b_end_x for the way home.
            now.b.x = now.inside(now.b.x + 50 * dir * now.dt, 44);
            now.b.facing = -dir;
            now.pose(now.b, PetAction::Walk, Mood::Cheeky, 0);
            now.b.anim_clock = 1.6f * swing();
        } else {
            finish(now, now.b, {now.b.x, -dir}, PetAction::Stretching, Mood::Cheeky, EmoteKind::Heart);
        }
        if (t < 2) return;
        b_end_x = now.b.x;
        next_dance();
    }

    void dance_together(Moment& now) {
        enum { begins, again, first_leap, second_leap };
        if (once(begins)) {
            sparkle_burst(now, 58, 22);
            now.play(SoundCue::SnowThump);
            now.play(SoundCue::Arpeggio);
            now.show(EmoteKind::Note, 1.3f);
        }
        if (t >= 1.5f && once(again)) {
            sparkle_burst(now, 62, 18);
            now.play(SoundCue::SnowThump);
        }
        // The first leap falls on beat 2, the second on beat 3. When first_leap is used up the
        // left half stays false, and the right half is asked.
        if ((t >= 1 && once(first_leap)) || (t >= 1.5f && once(second_leap))) leap(now);

        const float sway = 12 * std::sin(swing());
        // Leads b home within 1.5 beats, or 0.75 s, from where the moonwalk left it: if that was
        // 50 away, 25 are left at t = 0.375. Both pets get the same sway on top, so they move in
        // step.
        const float back_home = b_end_x + clamp_to(beat() / 1.5f, 0, 1) * (b_home - b_end_x);
        glide(now.a.x, t < 1 ? a_home + sway : a_home, 200 * now.dt);
        glide(now.b.x, t < 1 ? back_home + sway : b_home, 200 * now.dt);
        // Three parts of a second each: walking and swaying, bounding with a turn on each beat,
        // and hopping with four turns a second. One facing for both keeps them in unison.
        const float facing = t < 1 ? std::copysign(1.0f, std::cos(swing())) : turned_about(t < 2 ? beat() : 4 * t);
        const PetAction action = t < 1 ? PetAction::Walk : t < 2 ? PetAction::Bound : PetAction::Hop;
        for (Pet* pet : now.everybody()) {
            pet->facing = facing;
            now.pose(*pet, action, Mood::Laughing, 0);
            pet->anim_clock = t < 1 ? 2 * swing() : swing();
        }
        if (t < 3) return;
        now.play(SoundCue::Arpeggio);
        next();
    }

    void leap(Moment& now) const {
        for (Pet* pet : now.everybody()) {
            // A pet in the air is passed over, so it gets no second push upwards.
            if (!now.is_down(*pet)) continue;
            hop(*pet, -225);
            pet->squash = 0.7f;
        }
        now.play(SoundCue::Pip);
    }

    void sparkle_burst(Moment& now, float height, int count) const {
        const auto chance = [&] { return scene_rand(now.context); };
        for (int i = 0; i < count; ++i) {
            const float x = now.inside(centre + 70 * (chance() - 0.5f), 24);
            const float vx = 210 * (chance() - 0.5f);
            now.context.particles.push_back(spawn_confetti(x, now.ground_y - height, vx, -(180 + 145 * chance())));
        }
    }

    void take_a_bow(Moment& now) {
        enum { bows };
        open_box(now, 1 - t / 0.35f, false);
        now.stand(now.a, {a_home, dir});
        now.stand(now.b, {b_home, -dir});
        now.look(now.a, b_home, 24);
        now.look(now.b, a_home, 24);
        for (Pet* pet : now.everybody()) {
            now.pose(*pet, PetAction::Stretching, Mood::InLove, 0);
            pet->stretch_amount = clamp_to(t, 0, 0.48f);
        }
        if (once(bows)) now.show(EmoteKind::Heart, 2);
        if (t < 2) return;
        for (Pet* pet : now.everybody()) pet->stretch_amount = 0;
        next();
    }
};

}  // namespace

std::unique_ptr<Scene> make_dance_party(const Opening& opening) {
    return std::make_unique<DanceParty>(opening);
}
