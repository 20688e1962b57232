/*
 * Plays a sled ride as a row of stages: a tows the sled from hill_x to foot_x, both get on, ride
 * to the heap at end_x, crash and meet again at the sled. The constructor fixes these places and
 * the direction once, mirrored through dir, so that the stages need no separate code for left and
 * right. The stages share the sled and the heap as props, which must be laid before a later stage
 * asks for them. A stage hands over with next(), and t is the time spent in the current one.
 */
#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <cmath>

// Two ride a sled into a heap of snow. The one in front lands on its feet.

namespace {

enum : uint32_t { sled_prop, heap_prop };

constexpr float rope = 58;       // from the sled to the one who tows it
constexpr float seat = 12.5f;    // from the middle of the sled, to both sides
constexpr float sled_edge = 34;  // to the ends of the stage

struct SledRide final : StagedScene<SledRide> {
    float dir = 1;     // of the ride
    float hill_x = 0;  // where the sled is found, where they get on, and where the heap lies
    float foot_x = 0;
    float end_x = 0;

    // The order matters beyond the plot: fetch_sled lays the sled and look_ahead the heap, and the
    // stages after them count on finding both. sit, crash and get_beside are helpers and not
    // listed.
    static auto stages() {
        using S = SledRide;
        return std::array{&S::fetch_sled, &S::tow_it, &S::wait_for_friend,    &S::hop_on,      &S::look_ahead, &S::ride,
                          &S::fly_off,    &S::get_up, &S::look_at_each_other, &S::meet_at_sled};
    }

    // From the end of the stage that is farther from b towards the other one.
    explicit SledRide(const Opening& opening) : StagedScene(opening) {
        // The floor of 240 keeps the limits for the hill in order: the upper one, 0.35 * width, is
        // then at least 84 and so above 48.
        const float width = std::max(opening.width(), 240.0f);
        const float margin = clamp_to(0.22f * width, 130, 240);
        // Turns a distance from the starting end into a place on the stage and back again, since
        // mirroring twice changes nothing.
        const auto from_start = [&](float x) { return dir > 0 ? x : width - x; };
        dir = opening.b_x() > width / 2 ? 1.0f : -1.0f;
        // With a width of 600 and b at 500, dir is 1 and 500 - 220 is cut to 0.35 * 600 = 210. The
        // foot then lies at 280 and the heap at 280 + (600 - 132 - 240) = 508. With b at 100 all
        // is mirrored: 390, 320 and 92.
        const float hill = width > 700 ? 46 : clamp_to(from_start(opening.b_x()) - 220, 48, 0.35f * width);
        const float foot = std::max(margin, hill + 70);
        hill_x = from_start(hill);
        foot_x = from_start(foot);
        end_x = opening.inside(foot_x + dir * clamp_to(width - margin - 240, 160, 430), 64);
    }

    void prepare(Moment& now) {
        now.look(now.a, now.b.x, 24);
        now.look(now.b, now.a.x, 24);
    }

    void fetch_sled(Moment& now) {
        now.a.mood = now.b.mood = Mood::Curious;
        now.b.anim_clock += 2.4f * now.dt;
        now.hurry(now.b, {now.inside(foot_x + 96 * dir, 40), -dir}, 145);
        const float a_x = now.inside(hill_x + rope * dir, 40);
        if (!now.hurry(now.a, {a_x, dir}, 150) && t < patience) return;

        now.a.facing = dir;
        // The place comes from where a really stands, so the rope has its length even if patience
        // ran out before a arrived.
        now.lay(sled_prop, stage::Sled{}, now.a.x - rope * dir).facing = dir;
        now.play(SoundCue::SnowThump);
        next();
    }

    void tow_it(Moment& now) {
        Prop& sled = now.thing(sled_prop);
        Pet& tower = now.a;
        tower.mood = Mood::Content;
        now.b.mood = Mood::Curious;
        now.hurry(now.b, {now.inside(foot_x + 96 * dir, 40), -dir}, 130);
        bool there = now.walk(tower, now.inside(foot_x + rope * dir, 40), 56);
        tower.facing = dir;
        now.look(tower, sled.x, 8);
        // Set from the tower after each of its steps, so the rope keeps its length unless the edge
        // of the stage holds the sled back.
        sled.x = now.inside(tower.x - rope * dir, sled_edge);
        sled.as<stage::Sled>().rope_end = now.hand(tower);
        if (now.chance(8)) now.puffs(sled.x - 22 * dir, 2, -35 * dir, 1);
        // The sled reaching the foot counts too, whatever the walk says. The factor dir makes one
        // test do for both directions: going left to 320, a sled at 310 gives (310 - 320) * -1 =
        // 10.
        there |= (sled.x - foot_x) * dir >= 0;
        if (!there && t < patience) return;

        // Takes out the overshoot of the last step. If patience ended the tow, the sled stays
        // where it got to, which is why later stages start from sled.x and not from foot_x.
        if (there) sled.x = now.inside(foot_x, sled_edge);
        sled.as<stage::Sled>().rope_end.reset();
        tower.action = PetAction::Rest;
        face(tower, now.b.x);
        tower.show_emote(EmoteKind::Heart, 0, 1.5f);
        now.play(SoundCue::Arpeggio);
        next();
    }

    void wait_for_friend(Moment& now) {
        const Prop& sled = now.thing(sled_prop);
        now.pose(now.a, PetAction::Hop, Mood::Content, 8);
        face(now.a, now.b.x);
        now.b.mood = Mood::Content;
        now.look(now.b, sled.x, 12);
        const float b_x = now.inside(sled.x + 94 * dir, 40);
        const bool there = now.hurry(now.b, {b_x, -dir}, 145) || std::fabs(now.b.x - b_x) < 14;
        if (t < 1.3f || (!there && t < patience)) return;

        now.b.show_emote(EmoteKind::Heart, 0, 1.1f);
        hop_to(now.a, sled.x - seat * dir, -175, 0.46f);
        hop_to(now.b, sled.x + seat * dir, -195, 0.51f);
        now.play(SoundCue::Pip);
        next();
    }

    void hop_on(Moment& now) {
        const Prop& sled = now.thing(sled_prop);
        bool both_sit = true;
        for (Pet* pet : now.everybody()) {
            now.cheer(*pet, 8);
            pet->facing = dir;
            // The &= calls get_onto for both pets in each frame; with && one would have to wait
            // until the other sits.
            both_sit &= get_onto(now, *pet, sled, sled.x + (pet == &now.a ? -seat : seat) * dir);
        }
        // Goes on once both sit and 0.25 seconds have passed, or after 1.3 seconds in any case;
        // sit() then puts a latecomer in its place.
        if (!(t > 0.25f && both_sit) && t <= 1.3f) return;
        sit(now, sled);
        next();
    }

    // Ties both to the sled, a behind its middle and b in front, seen along the ride. It works
    // from the sled's present place, so it has to come after the sled has been moved.
    void sit(Moment& now, const Prop& sled) const {
        now.a.x = sled.x - seat * dir;
        now.b.x = sled.x + seat * dir;
        for (Pet* pet : now.everybody()) {
            stand_on(*pet, sled.seat_y());
            pet->vx = 0;
            pet->facing = dir;
        }
    }

    void look_ahead(Moment& now) {
        const Prop& sled = now.thing(sled_prop);
        sit(now, sled);
        for (Pet* pet : now.everybody()) {
            now.pose(*pet, PetAction::Rest, Mood::Content, 2.5f);
            now.look(*pet, sled.x + 80 * dir, 95);
        }
        if (t <= 1.1f) return;
        // Laid almost clear; ride() fades it in at 2.5 per second, which takes (1 - 0.05) / 2.5 =
        // 0.38 seconds.
        now.lay(heap_prop, stage::SnowHeap{}, end_x).alpha = 0.05f;
        now.play(SoundCue::Whoosh);
        next();
    }

    void ride(Moment& now) {
        Prop& sled = now.thing(sled_prop);
        Prop& heap = now.thing(heap_prop);
        heap.alpha = std::min(heap.alpha + 2.5f * now.dt, 1.0f);
        // The speed changes by at most 185 per second towards 200 * dir, so from rest it takes
        // about 1.1 seconds to reach it.
        sled.vx += clamp_to(200 * dir - sled.vx, -185 * now.dt, 185 * now.dt);
        sled.x = now.inside(sled.x + sled.vx * now.dt, sled_edge);
        sit(now, sled);
        now.pose(now.a, t < 0.45f ? PetAction::Walk : PetAction::Jiggle, Mood::Laughing, 15);
        now.pose(now.b, PetAction::Jiggle, Mood::Laughing, 16);
        for (Pet* pet : now.everybody()) now.look(*pet, end_x, 12);

        if (std::fabs(sled.vx) > 35 && now.chance(26)) {
            const float rise = 26 + 55 * scene_rand(now.context);
            const float aside = 30 * (scene_rand(now.context) - 0.5f);
            add_snow(now.context, sled.x - 22 * dir, now.ground_y - 2, aside - 0.35f * sled.vx, -rise);
        }
        // Ends the ride near either end even if the heap has not been reached. The first half
        // second is left out, so that a start close to an end does not crash at once.
        const bool at_the_edge = t > 0.5f && (sled.x < 68 || sled.x > now.width - 68);
        if ((end_x - sled.x) * dir <= 20 || at_the_edge) crash(now, sled);
    }

    // Called from ride(), whose stage it ends. The sled is let loose with little speed ahead,
    // while a is thrown higher than b, at -305 against -265; up is negative.
    void crash(Moment& now, Prop& sled) {
        sled.pinned = sled.grounded = false;
        sled.vx = 14 * dir;
        sled.vy = -170;
        sled.spin = -2.2f * dir;
        sled.friction = 180;
        throw_off(now.a, 75 * dir, -305);
        now.b.ground_override.reset();
        now.b.vx = 105 * dir;
        now.b.vy = -265;
        now.b.squash = 0.6f;
        now.cheer(now.b, 0);
        now.puffs(sled.x + 14 * dir, 4, 55 * dir, 12);
        now.play(SoundCue::Boop);
        now.play(SoundCue::Pip);
        next();
    }

    void fly_off(Moment& now) {
        enum { lands };
        Pet& winner = now.b;
        if (t > 0.15f && now.is_down(now.a)) now.a.vx = 0;
        // The first 0.15 seconds don't count, as the pets have only just been thrown and could
        // pass for landed.
        const bool down = t > 0.15f && now.is_down(winner);
        if (down && once(lands)) {
            face(winner, now.a.x);
            hop(winner, -245);
            winner.show_emote(EmoteKind::Star, 0, 1.4f);
            now.play(SoundCue::Arpeggio);
        }
        if (happened(lands)) {
            // Asked afresh, because the hop above may have lifted the winner since down was set.
            const bool stands = now.is_down(winner);
            now.pose(winner, stands ? PetAction::Rest : PetAction::Bound, stands ? Mood::Cheeky : Mood::Laughing,
                     stands ? 2.5f : 11);
            if (stands) face(winner, now.a.x);
        }
        const bool has_calmed_down = happened(lands) && down && now.is_down(now.a) && !now.a.reacting();
        if ((t > 0.8f && has_calmed_down) || t > 5) next();
    }

    void get_up(Moment& now) {
        shake_snow_off(now, now.a, 24);
        now.pose(now.b, PetAction::Rest, Mood::Cheeky, 2.4f);
        face(now.b, now.a.x);
        if (t <= 1.3f) return;
        now.a.show_emote(EmoteKind::Exclaim, 0, 1);
        next();
    }

    void look_at_each_other(Moment& now) {
        now.pose(now.a, PetAction::Rest, Mood::Grumpy, 0);
        now.pose(now.b, PetAction::Rest, Mood::Content, 0);
        now.b.sweat = 0.6f;
        face(now.a, now.b.x);
        face(now.b, now.a.x);
        if (t <= 1.25f) return;
        for (Pet* pet : now.everybody()) hop(*pet, -140);
        now.heart((now.a.x + now.b.x) / 2, 44);
        now.play(SoundCue::Pip);
        next();
    }

    void meet_at_sled(Moment& now) {
        if (t < 1.2f) {
            for (Pet* pet : now.everybody()) now.cheer(*pet, 10);
            face(now.a, now.b.x);
            now.b.facing = -now.a.facing;
            return;
        }
        // The crash has pushed the sled on, so its present place counts. a goes to the side the
        // ride came from and b to the other, 38 from the middle.
        const float middle = now.thing(sled_prop).x;
        bool there = true;
        for (Pet* pet : now.everybody()) {
            const float side = pet == &now.a ? -dir : dir;
            pet->mood = Mood::Laughing;
            now.look(*pet, middle, 6);
            there &= get_beside(now, *pet, middle, now.inside(middle + 38 * side, 44));
        }
        if (!(there && t > 2.4f) && t <= 5) return;
        for (Pet* pet : now.everybody()) {
            now.pose(*pet, PetAction::Rest, Mood::Content, 0);
            face(*pet, middle);
        }
        next();
    }

    // On foot, or with a hop over the sled; true when it has walked there.
    bool get_beside(Moment& now, Pet& pet, float sled_x, float x) const {
        if (!now.is_down(pet)) {
            now.pose(pet, PetAction::Hop, pet.mood, 9);
            return false;
        }
        // Negative when the sled lies between the pet and its goal: with the sled at 300, a pet at
        // 340 and a goal at 262 give 40 * -38. It then hops across, and once it is down on the
        // other side it walks the rest.
        if ((pet.x - sled_x) * (x - sled_x) < 0) {
            hop_to(pet, x, -225, 0.66f);
            pet.action = PetAction::Hop;
            return false;
        }
        pet.vx = 0;
        return now.walk(pet, x, 84);
    }
};

}  // namespace

std::unique_ptr<Scene> make_sled_ride(const Opening& opening) {
    return std::make_unique<SledRide>(opening);
}
