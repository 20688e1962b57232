/*
 * Plays a scene for two pets around one heap of leaves: a leaps across it and back, then b dives
 * in, is covered and bursts out again. The functions listed in stages() take turns in that order,
 * called frame by frame; t counts the seconds of the current stage and next() hands over to the
 * following one. What may happen a single time per stage stands behind once(), or after the last
 * early return before next(). heap_up() lays the heap that later stages reach through heap_prop,
 * so it has to come first. Places are measured from centre along dir, so the scene also works
 * mirrored.
 */
#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <array>
#include <cmath>

// One leaps over a heap of leaves, the other right into it.

namespace {

constexpr uint32_t heap_prop = 0;

struct AutumnLeafDive final : StagedScene<AutumnLeafDive> {
    static constexpr Gait gait{.rate = 8, .cap = 2.5f, .snap = true};

    float dir = 1;  // from a to b
    float centre = 0;
    // Timer for the hearts in b_bursts_out(). It has to be a member, because a local one would
    // start again with the next frame.
    float heart_time = 0;

    static auto stages() {
        using S = AutumnLeafDive;
        return std::array{&S::heap_up,      &S::a_takes_run_up, &S::a_dashes, &S::a_leaps_over,
                          &S::a_leaps_back, &S::b_takes_run_up, &S::b_dashes, &S::b_dives,
                          &S::b_is_buried,  &S::b_bursts_out,   &S::b_shakes, &S::settle};
    }

    explicit AutumnLeafDive(const Opening& opening) : StagedScene(opening) {
        dir = opening.b_x() < opening.a_x() ? -1.0f : 1.0f;
        // The margin leaves room for the run-ups: 142 px is 50 more than the 92 px that b steps
        // back, the longest of them. Below about 338 px of width the 42 % take over, for example
        // 126 px at a width of 300.
        centre = opening.inside((opening.a_x() + opening.b_x()) / 2, std::min(0.42f * opening.width(), 142.0f));
    }

    void prepare(Moment& now) {
        for (Pet* pet : now.everybody()) pet->snow_on_head = 0;
    }

    // So far towards b, facing the heap.
    Spot beside_heap(const Moment& now, float way) const {
        // dir turns `way` into a direction on the screen: with dir -1, a way of -54 lies 54 px to
        // the right of centre, and whoever stands there faces left, towards the heap.
        return {now.inside(centre + way * dir, 38), way < 0 ? dir : -dir};
    }
    Spot a_watches(const Moment& now) const { return beside_heap(now, -54); }
    // Further out than the 44 px where a comes down after its first leap, so that 20 px remain
    // between the two.
    Spot b_watches(const Moment& now) const { return beside_heap(now, 64); }

    // Overwrites the shape outright, and the heap keeps it until the next call. Stages that don't
    // call this rely on the last values, as those after b_is_buried() do with its 0.68.
    stage::LeafPile& shape_heap(Moment& now, float growth, float lean) const {
        auto& heap = now.thing(heap_prop).as<stage::LeafPile>();
        heap.growth = growth;
        heap.lean = lean;
        return heap;
    }

    void stir(Moment& now, float strength) const {
        auto& heap = now.thing(heap_prop).as<stage::LeafPile>();
        // The maximum keeps a weaker stir from cutting short a stronger one that is still at work.
        heap.stir = std::max(heap.stir, strength);
    }

    // Leaves and a little glitter out of the heap; `force` 1 is the strongest.
    void scatter(Moment& now, float height, size_t glitter, size_t leaves, float force) const {
        SceneContext& context = now.context;
        const auto chance = [&] { return scene_rand(context); };
        const float y = now.ground_y - height;
        // `force` scales the speeds but not the number of particles: at 0.55, the 95 and 135
        // become about 52 and 74.
        const Fountain sparkles{glitter, 0.24f, 0.1f, 0.8f, 95 * force, 135 * force, 18, 8};
        spout(context, sparkles, centre, y, [&](float x, float from_y, float vx, float vy, size_t i) {
            Particle sparkle = spawn_confetti(x, from_y, vx, vy);
            sparkle.passes_windows = i % 2 == 1;
            sparkle.size = 3.8f + 2.2f * chance();
            sparkle.life = 1.05f + 0.65f * chance();
            context.particles.push_back(sparkle);
        });
        const Fountain up{leaves, 0.3f, 0.14f, 0.72f, 75 * force, 105 * force, 20, 6};
        spout(context, up, centre, y - 4, [&](float x, float from_y, float vx, float vy, size_t i) {
            Particle leaf = spawn_leaf(x, from_y, 0.9f, 1);
            leaf.vx = vx;
            // A negative fall speed lets the leaf rise at first: a vy of -60 becomes -95. The
            // fountain's values replace the ones spawn_leaf() has set.
            leaf.fall_speed = vy - 35;
            leaf.response = 0.55f;
            leaf.variant = static_cast<uint8_t>(i % 5);
            leaf.passes_windows = i % 2 == 1;
            context.particles.push_back(leaf);
        });
    }

    void heap_up(Moment& now) {
        enum { begins, ready };
        // The heap must be laid before shape_heap() below, which looks it up in this very frame.
        if (once(begins)) {
            now.lay(heap_prop, stage::LeafPile{}, centre).fade_delay = 0.45f;
            scatter(now, 8, 6, 4, 0.55f);
        }
        // From a quarter to full size within 0.55 s, for example 0.625 at 0.275 s.
        shape_heap(now, 0.25f + 0.75f * clamp_to(t / 0.55f, 0, 1), 0);
        const bool a_there = now.hurry(now.a, beside_heap(now, -52), 160);
        const bool b_there = now.hurry(now.b, beside_heap(now, 52), 160);
        // a_there is tested first, so that the flag isn't used up before a has arrived.
        if (a_there && once(ready)) now.a.show_emote(EmoteKind::Star, 0, 1);
        now.a.mood = Mood::Content;
        now.b.mood = Mood::Curious;
        for (Pet* pet : now.everybody()) now.look(*pet, centre, 12);
        // Even if both arrive early, the heap gets 0.95 s to grow; patience ends the wait if one
        // of them doesn't arrive.
        if ((a_there && b_there && t >= 0.95f) || t > patience) next();
    }

    // Back from the heap, where it crouches; true when that has taken so many seconds.
    bool take_run_up(Moment& now, Pet& pet, Spot spot, float seconds, EmoteKind emote, Mood mood) {
        enum { aims };
        now.look(pet, centre, 12);
        pet.mood = Mood::Content;
        // t goes on during the walk, so `seconds` includes it. A pet that arrives late crouches,
        // shows its emote and is done in the same frame.
        if (!now.walk(pet, spot, 150)) return false;
        now.pose(pet, PetAction::Crouch, mood, 11);
        if (t >= seconds - 0.3f && once(aims)) pet.show_emote(emote, 0, 0.7f);
        return t >= seconds;
    }

    bool dash(Moment& now, Pet& pet, Spot take_off) const {
        pet.mood = Mood::Content;
        now.look(pet, centre, 14);
        return now.walk(pet, take_off, 215);
    }

    // Speed and time belong together: 2 * 245 / 0.72 and 2 * 221 / 0.65 both give about 680, the
    // pull in px/s² that brings the pet down just when the time is up. Whoever changes the height
    // must change the seconds too.
    void leap(Moment& now, Pet& pet, float x, float vy, float seconds) const {
        hop_to(pet, x, vy, seconds);
        now.play(SoundCue::Whoosh);
    }

    void b_looks_on(Moment& now, Mood mood) const {
        if (now.walk(now.b, b_watches(now), 125)) now.cheer(now.b, 9.5f);
        now.b.mood = mood;
        now.look(now.b, now.a.x, now.ground_y - now.a.y + 16);
    }

    void a_looks_on(Moment& now, PetAction action, Mood mood, float pace) const {
        now.pose(now.a, action, mood, pace);
        now.a.facing = dir;
        now.look(now.a, now.b.x, now.ground_y - now.b.y + 14);
    }

    void a_takes_run_up(Moment& now) {
        b_looks_on(now, Mood::Curious);
        if (take_run_up(now, now.a, beside_heap(now, -90), 0.95f, EmoteKind::Exclaim, Mood::Content)) next();
    }

    void a_dashes(Moment& now) {
        b_looks_on(now, Mood::Laughing);
        if (!dash(now, now.a, beside_heap(now, -44))) return;
        leap(now, now.a, beside_heap(now, 44).x, -245, 0.72f);
        next();
    }

    // True when it has landed there.
    bool fly(Moment& now, Pet& pet, float x, float facing, float pace) const {
        // The first 0.3 s are left out, since a pet that is just taking off could still count as
        // down and would land at once.
        if (t > 0.3f && now.is_down(pet)) {
            pet.vx = 0;
            glide(pet.x, x, 120 * now.dt);
            // It flew facing away from where it started, so turning round makes it face the heap
            // again.
            pet.facing = -facing;
            now.pose(pet, PetAction::Rest, Mood::Laughing, 0);
            return true;
        }
        pet.facing = facing;
        now.pose(pet, PetAction::Hop, Mood::Laughing, pace);
        return false;
    }

    void a_leaps_over(Moment& now) {
        enum { brushes_it };
        // Nearly halfway through the flight of 0.72 s, when a is about over the middle of the
        // heap.
        constexpr float touch = 0.34f;
        b_looks_on(now, Mood::Startled);
        if (t >= touch && once(brushes_it)) {
            scatter(now, 18, 6, 4, 0.65f);
            stir(now, 1);
        }
        const bool shakes = t >= touch && t < touch + 0.3f;
        // After 0.3 s of shaking, growth 1 and lean 0 are set again, so that no tilt is left over.
        shape_heap(now, shakes ? 0.95f : 1, shakes ? 2.2f * std::sin(28 * (t - touch)) : 0);
        const bool landed = fly(now, now.a, beside_heap(now, 44).x, dir, 12);
        now.look(now.a, now.b.x, 16);
        if (!landed || t < 0.82f) return;
        leap(now, now.a, a_watches(now).x, -221, 0.65f);
        now.a.show_emote(EmoteKind::Heart, 0, 0.9f);
        next();
    }

    void a_leaps_back(Moment& now) {
        b_looks_on(now, Mood::Laughing);
        const bool landed = fly(now, now.a, a_watches(now).x, -dir, 11);
        if (landed) now.pose(now.a, PetAction::Attend, Mood::Content, 0);
        if (landed && t >= 0.85f) next();
    }

    void b_takes_run_up(Moment& now) {
        a_looks_on(now, PetAction::Hop, Mood::Content, 9.5f);
        if (take_run_up(now, now.b, beside_heap(now, 92), 0.72f, EmoteKind::Star, Mood::Laughing)) next();
    }

    void b_dashes(Moment& now) {
        a_looks_on(now, PetAction::Hop, Mood::Curious, 9.5f);
        if (!dash(now, now.b, beside_heap(now, 44))) return;
        leap(now, now.b, centre, -198, 0.58f);
        next();
    }

    void b_dives(Moment& now) {
        // Halfway through the 0.58 s of flight the hop turns into a dive.
        const bool head_first = t >= 0.28f;
        a_looks_on(now, PetAction::Attend, head_first ? Mood::Startled : Mood::Curious, 3);
        now.pose(now.b, head_first ? PetAction::Digging : PetAction::Hop, head_first ? Mood::Startled : Mood::Content,
                 head_first ? 2 : 12);
        now.b.facing = -dir;
        now.look(now.b, centre, 4);
        // What follows runs in the landing frame alone, because next() ends the stage there.
        if (t < 0.48f || !now.is_down(now.b)) return;

        now.b.vx = 0;
        now.b.squash = 1;
        scatter(now, 12, 20, 10, 1);
        stir(now, 1.2f);
        now.a.show_emote(EmoteKind::Exclaim, 0, 0.85f);
        now.play(SoundCue::Pop);
        now.play(SoundCue::Fling);
        next();
    }

    // The leaves close over it, and the heap quakes.
    void b_is_buried(Moment& now) {
        const float calm = clamp_to(1 - t / 0.85f, 0, 1);
        // The leaves swell from 0.8 to 1.05 in 0.3 s while the quake dies down: at 0.425 s calm is
        // 0.5, and the heap leans 2.4 at most.
        shape_heap(now, 0.8f + 0.25f * std::min(t / 0.3f, 1.0f), 4.8f * calm * std::sin(34 * t));
        a_looks_on(now, PetAction::Attend, Mood::Startled, 3);
        glide(now.b.x, centre, 120 * now.dt);
        now.pose(now.b, PetAction::Sprawl, Mood::Startled, 10);
        if (t < 0.73f) return;

        // Replaces the shape set at the top in this same frame: the heap drops from 1.05 to 0.68
        // as b leaves it.
        shape_heap(now, 0.68f, 0);
        stir(now, 0.9f);
        scatter(now, 14, 10, 4, 0.8f);
        hop_to(now.b, beside_heap(now, 48).x, -225, 0.67f);
        now.b.show_emote(EmoteKind::Question, 0, 2.3f);
        hop(now.a, -145);
        now.a.show_emote(EmoteKind::Heart, 0, 2.4f);
        now.heart(now.a.x, 42);
        now.play(SoundCue::SnowThump);
        now.play(SoundCue::Arpeggio);
        next();
    }

    void b_bursts_out(Moment& now) {
        enum { hops_again };
        // b's hop from the stage before takes 0.67 s. Once it is down, its sideways speed has to
        // go, and glide() makes up what is missing to the exact spot.
        if (t >= 0.58f && now.is_down(now.b)) {
            now.b.vx = 0;
            glide(now.b.x, beside_heap(now, 48).x, 120 * now.dt);
        }
        b_faces_a(now, PetAction::Wobbling, Mood::Dizzy, 9.5f);
        a_looks_on(now, PetAction::Hop, Mood::Laughing, 11.5f);
        // a is still in the hop begun at the end of b_is_buried() when this stage starts; the
        // second one waits until it is down again.
        if (t >= 0.9f && now.is_down(now.a) && once(hops_again)) hop(now.a, -130);
        if (now.every(heart_time, 0.7f)) now.heart(now.a.x + 12 * (scene_rand(now.context) - 0.5f), 42);
        if (t >= 2.3f) next();
    }

    void b_faces_a(Moment& now, PetAction action, Mood mood, float pace) const {
        now.pose(now.b, action, mood, pace);
        now.b.facing = -dir;
        now.look(now.b, now.a.x, now.ground_y - now.a.y + 16);
    }

    void b_shakes(Moment& now) {
        const bool shakes = t < 0.55f;
        b_faces_a(now, shakes ? PetAction::Shaking : PetAction::Attend, shakes ? Mood::Cheeky : Mood::Laughing, 14);
        a_looks_on(now, PetAction::Attend, Mood::InLove, 4);
        if (t < 0.8f) return;
        // settle() doesn't touch the heap, so it can fade while the two calm down.
        now.thing(heap_prop).fading = true;
        next();
    }

    void settle(Moment& now) {
        b_faces_a(now, PetAction::Rest, Mood::Content, 3);
        a_looks_on(now, PetAction::Rest, Mood::Content, 3);
        if (t >= 0.85f) next();
    }
};

}  // namespace

std::unique_ptr<Scene> make_autumn_leaf_dive(const Opening& opening) {
    return std::make_unique<AutumnLeafDive>(opening);
}
