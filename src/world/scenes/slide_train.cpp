/*
 * Builds an ice slide and sends two pets down it, first one alone and then both in a row, until
 * they end as a pile at the heap. The constructor lays out the places from the run-up to the heap
 * along dir, and the stages move the pets between them. On the slide a stage sets positions
 * directly from a speed and dt, whereas for leaps it gives the pets speeds and waits until they
 * are down. From the crash on, lower() and upper() say who plays which part in the pile.
 */
#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <array>

// Two make a slide of ice, go down it one after the other and then as a train, which ends in a heap.

namespace {

enum : uint32_t { slide_prop, heap_prop, sparkle_prop };

struct SlideTrain final : StagedScene<SlideTrain> {
    static constexpr Gait gait{.snap = true};

    float dir = 1;  // down the slide
    float length = 0;
    float top_x = 0;
    float foot_x = 0;
    float run_up_x = 0;
    float heap_x = 0;
    float gap = 40;  // in the train
    bool a_lies_below = true;

    // gather lays the slide that make_slide stretches, and make_slide lays the heap, so these two
    // have to stay ahead of the rest.
    static auto stages() {
        using S = SlideTrain;
        return std::array{&S::gather,    &S::make_slide,   &S::go_back_up,     &S::run_up,  &S::slide,
                          &S::line_up,   &S::run_as_train, &S::slide_as_train, &S::crash,   &S::tumble,
                          &S::lie_there, &S::sit_on_top,   &S::shake_off,      &S::cheer_up};
    }

    // The pet with the lower index lies below, so it is the same one of a pair even when a and b
    // are swapped.
    explicit SlideTrain(const Opening& opening) : StagedScene(opening), a_lies_below(opening.a < opening.b) {
        const float width = opening.width();
        dir = opening.b_x() > width / 2 ? 1.0f : -1.0f;
        // Comes to 150 up to a width of 510, grows to 180 at 540, and is 260 beyond 700.
        length = width <= 700 ? clamp_to(width - 360, 150, 180) : clamp_to(width - 320, 160, 260);
        // Down to the nearer end: more room is left there.
        const auto from_start = [&](float x) { return dir > 0 ? x : width - x; };
        // The top is near a, but at least 140 from the starting end and with 180 left beyond the
        // foot. With a width of 600, a at 100 and dir 1, the limits are 140 and 240: the top lies
        // at 140, the foot at 320, the run-up at 76 and the heap at 332.
        top_x = from_start(clamp_to(from_start(opening.a_x()), 140, width - 180 - length));
        foot_x = top_x + length * dir;
        run_up_x = opening.inside(top_x - 64 * dir, 48);
        heap_x = opening.inside(foot_x + 12 * dir, 52);
        gap = clamp_to(opening.build(opening.a).behind + opening.build(opening.b).ahead + 5.5f, 36, 44);
    }

    void prepare(Moment& now) {
        now.look(now.a, now.b.x, 20);
        now.look(now.b, now.a.x, 20);
        // The heap is laid only at the end of make_slide, hence find() and the test for null
        // instead of thing(). From 0.2 it takes 0.32 seconds to full alpha.
        if (Prop* heap = now.find(heap_prop)) heap->alpha = std::min(heap->alpha + 2.5f * now.dt, 1.0f);
    }

    void gather(Moment& now) {
        now.a.mood = now.b.mood = Mood::Curious;
        const bool there = now.hurry(now.a, {top_x, dir}, 165);
        now.hurry(now.b, {now.inside((top_x + foot_x) / 2 + 28 * dir, 48), -dir}, 165);
        // Only a has to be in place. b may still be on its way, since the next stage sends it to
        // the foot anyway.
        if (!there && t < patience) return;
        now.lay(slide_prop, stage::IceSlide{}, top_x);
        next();
    }

    // It grows behind the one who walks.
    void make_slide(Moment& now) {
        Pet& maker = now.a;
        const bool there = now.walk(maker, foot_x, 92);
        maker.facing = dir;
        maker.mood = Mood::Content;
        maker.anim_clock += 7.5f * now.dt;
        now.look(maker, foot_x, 0);
        wait_below(now, 115);

        Prop& slide = now.thing(slide_prop);
        // The x of the slide is its middle, so adding half of what is made keeps the upper end at
        // top_x: with the top at 140 and a at 200, 60 are made and x is 170. On arrival the full
        // length is taken, even if the walk stopped a little off the foot.
        const float made = there ? length : clamp_to((maker.x - top_x) * dir, 4, length);
        slide.as<stage::IceSlide>().length = made;
        slide.x = top_x + made / 2 * dir;
        if (now.chance(20)) now.puffs(maker.x - 4 * dir, 2, -55 * dir, 1);
        if (!there) return;
        now.lay(heap_prop, stage::SnowHeap{}, heap_x).alpha = 0.2f;
        now.puffs(heap_x, 4, 25 * dir, 6);
        next();
    }

    // Brings b to a spot past the foot and turns it to a once it is there. make_slide and
    // go_back_up both call it, so the walk can run on from one stage into the next.
    void wait_below(Moment& now, float speed) const {
        now.b.mood = Mood::Curious;
        if (now.walk(now.b, now.inside(foot_x + 36 * dir, 48), speed)) face(now.b, now.a.x);
    }

    void go_back_up(Moment& now) {
        now.a.mood = Mood::Content;
        wait_below(now, 120);
        if (now.walk(now.a, {run_up_x, dir}, 165)) next();
    }

    void run_up(Moment& now) {
        // At 185 per second the 64 up to the top take about 0.35 seconds, less if the end of the
        // stage has cut the run-up short.
        now.a.x += 185 * dir * now.dt;
        now.pose(now.a, PetAction::Walk, Mood::Laughing, 16);
        now.look(now.a, foot_x, 10);
        now.pose(now.b, PetAction::Rest, Mood::Content, 3);
        face(now.b, now.a.x);
        if ((now.a.x - top_x) * dir < 0) return;
        now.play(SoundCue::Whoosh);
        next();
    }

    void slide(Moment& now) {
        Pet& rider = now.a;
        // Slows down by 32 per second from 165 and stays at 105 after about 1.9 seconds, so the
        // rider cannot come to a halt before the foot.
        rider.x += std::max(165 - 32 * t, 105.0f) * dir * now.dt;
        now.pose(rider, PetAction::Sliding, Mood::Laughing, 4.5f);
        now.look(rider, foot_x, 10);
        now.pose(now.b, PetAction::Hop, Mood::Content, 8);
        face(now.b, rider.x);
        if (now.chance(28)) now.puffs(rider.x - 10 * dir, 2, -55 * dir, 1);
        if (now.chance(12)) spray(now, rider.x - 12 * dir, 5);
        if ((rider.x - (foot_x - 18 * dir)) * dir < 0) return;

        hop(rider, -140);
        rider.action = PetAction::Hop;
        now.b.vy = -215;  // over the other, back to the top
        now.b.vx = -145 * dir;
        now.b.show_emote(EmoteKind::Heart, 0, 1.1f);
        now.play(SoundCue::Pip);
        next();
    }

    void spray(Moment& now, float x, float height) const {
        const float y = now.ground_y - height - 10 * scene_rand(now.context);
        add_flake(now.context, x, y, -35 * dir, -(32 + 48 * scene_rand(now.context))).size =
            2.6f + 1.5f * scene_rand(now.context);
    }

    void line_up(Moment& now) {
        // b leads the train and a stands a gap behind. Both start before the top, so the train has
        // a run-up too: with run_up_x at 76 and a gap of 40, b waits at 90 and a at 50.
        const float first = now.inside(run_up_x + 14 * dir, 60);
        bool both_there = true;
        for (Pet* pet : now.everybody()) {
            const float x = pet == &now.b ? first : now.inside(first - gap * dir, 40);
            const bool down = now.is_down(*pet);
            pet->mood = Mood::Laughing;
            if (down) {
                pet->vx = 0;
            } else {
                now.pose(*pet, PetAction::Hop, Mood::Laughing, 9);
                if (pet == &now.b) pet->facing = -dir;
            }
            // The walk comes after && so that a pet still in its leap is not moved along in the
            // air; the loop still looks after both pets in each frame.
            both_there &= down && now.walk(*pet, {x, dir}, pet == &now.a ? 185 : 140);
        }
        if (both_there && t > 0.6f) next();
    }

    // Moves b first and then derives a from it, so the gap cannot drift over many frames. Only the
    // edge of the stage can shorten it, by holding a in.
    void move_train(Moment& now, float speed, PetAction action, float pace) const {
        now.b.x += speed * dir * now.dt;
        now.a.x = now.inside(now.b.x - gap * dir, 36);
        for (Pet* pet : now.everybody()) {
            pet->facing = dir;
            now.pose(*pet, action, Mood::Laughing, pace);
            now.look(*pet, heap_x, 10);
        }
    }

    void run_as_train(Moment& now) {
        move_train(now, 175, PetAction::Walk, 16);
        if ((now.b.x - top_x) * dir < 0) return;
        now.play(SoundCue::Whoosh);
        next();
    }

    void slide_as_train(Moment& now) {
        // Falls by 14 per second from 170 to 142, which it reaches after 2 seconds.
        move_train(now, std::max(170 - 14 * t, 142.0f), PetAction::Sliding, 5);
        if (now.chance(28)) now.puffs(now.a.x - 12 * dir, 2, -50 * dir, 1);
        if (now.chance(24)) spray(now, now.a.x - 10 * dir, 6);
        if ((now.b.x - (heap_x - 26 * dir)) * dir < 0) return;
        now.b.vx = 0;
        now.b.sweat = 0.7f;
        now.puffs(heap_x - 18 * dir, 3, 45 * dir, 5);
        now.play(SoundCue::Pip);
        next();
    }

    // The one in front has stopped, the other hasn't.
    void crash(Moment& now) {
        now.pose(now.b, PetAction::Crouch, Mood::Startled, 0);
        now.look(now.b, heap_x, 8);
        now.a.x += 165 * dir * now.dt;
        now.pose(now.a, PetAction::Sliding, Mood::Startled, 0);
        now.look(now.a, now.b.x, 10);
        // b stands still, so from a gap of 40 a needs (40 - 16) / 165, about 0.15 seconds, to run
        // into it. The limit of 0.38 seconds ends the stage whatever the distance is.
        if ((now.b.x - now.a.x) * dir > 16 && t <= 0.38f) return;

        const float middle = (now.a.x + now.b.x) / 2;
        for (const float side : {65.0f, -65.0f}) now.puffs(middle, 4, side * dir, 10);
        now.add(sparkle_prop, stage::Sparkle{}, middle, 26).pinned = true;
        // The upper one gets more upward speed, -205 against -145, and so stays in the air longer
        // than the one it will climb onto.
        lower(now).vx = -8 * dir;
        lower(now).vy = -145;
        upper(now).vx = -30 * dir;
        upper(now).vy = -205;
        now.play(SoundCue::Boop);
        now.play(SoundCue::Pop);
        next();
    }

    // The parts in the pile don't follow the order of the train: if a_lies_below is false, a, who
    // ran into b from behind, ends up on top.
    Pet& lower(Moment& now) const { return a_lies_below ? now.a : now.b; }
    Pet& upper(Moment& now) const { return a_lies_below ? now.b : now.a; }

    void tumble(Moment& now) {
        bool both_down = true;
        for (Pet* pet : now.everybody()) {
            // Both have only just left the ground, so the first 0.12 seconds don't count as
            // landed.
            const bool down = t > 0.12f && now.is_down(*pet);
            both_down &= down;
            if (down) pet->vx = 0;
            now.pose(*pet, down ? PetAction::Sprawl : PetAction::Hop, down ? Mood::Dizzy : Mood::Startled,
                     down ? 0 : 12);
        }
        if (both_down && t > 0.25f) next();
    }

    void lie_there(Moment& now) {
        for (Pet* pet : now.everybody()) {
            now.pose(*pet, PetAction::Sprawl, t < 0.65f ? Mood::Dizzy : Mood::Grumpy, 3);
        }
        if (t <= 1.15f) return;
        Pet& climber = upper(now);
        // Set before the hop, so that the climber comes down on this height and is_down() in
        // sit_on_top refers to it.
        climber.ground_override = now.ground_y - 11;  // the other's back
        hop_to(climber, lower(now).x, -135, 0.35f);
        now.play(SoundCue::Pip);
        next();
    }

    void sit_on_top(Moment& now) {
        Pet& below = lower(now);
        Pet& above = upper(now);
        now.pose(below, PetAction::Sprawl, t < 0.9f ? Mood::Dizzy : Mood::Grumpy, 0);
        now.pose(above, PetAction::Roll, Mood::Laughing, 14);
        if (t > 0.1f && now.is_down(above)) {
            above.vx = 0;
            // Makes up for what the hop missed, gradually and not with a jump.
            glide(above.x, below.x, 120 * now.dt);
        }
        if (t <= 2.2f) return;
        // Given up before the hop, or the climber would come down 11 above the snow. The two then
        // land on opposite sides of the heap, 34 before and 24 past its middle.
        above.ground_override.reset();
        hop_to(above, now.inside(heap_x - 34 * dir, 44), -155, 0.45f);
        hop_to(below, now.inside(heap_x + 24 * dir, 44), -175, 0.51f);
        next();
    }

    void shake_off(Moment& now) {
        bool both_down = true;
        for (Pet* pet : now.everybody()) {
            const bool down = t > 0.2f && now.is_down(*pet);
            both_down &= down;
            if (down) {
                pet->vx = 0;
                shake_snow_off(now, *pet, 22);
            } else {
                now.pose(*pet, PetAction::Hop, Mood::Content, 0);
            }
        }
        // Even after 1.8 seconds it waits for both to land, since the closing hops start from the
        // ground.
        if (t <= 1.8f || !both_down) return;
        for (Pet* pet : now.everybody()) hop(*pet, -130);
        now.play(SoundCue::Pip);
        next();
    }

    void cheer_up(Moment& now) {
        enum { leaps };
        face(now.a, now.b.x);
        now.b.facing = -now.a.facing;
        now.cheer(now.a, 10);
        now.cheer(now.b, 10.5f);
        if (t > 1.1f && once(leaps)) {
            hop(now.b, -215);
            now.b.show_emote(EmoteKind::Exclaim, 0, 1.4f);
            now.play(SoundCue::Arpeggio);
        }
        const bool both_down = now.is_down(now.a) && now.is_down(now.b);
        // Stands after the cheer, so that it has the last word on the action while b is in the
        // air.
        if (happened(leaps) && !now.is_down(now.b)) now.b.action = PetAction::Bound;
        if (t <= 2.7f || !both_down) return;
        for (Pet* pet : now.everybody()) now.pose(*pet, PetAction::Rest, Mood::Content, 0);
        next();
    }
};

}  // namespace

std::unique_ptr<Scene> make_slide_train(const Opening& opening) {
    return std::make_unique<SlideTrain>(opening);
}
