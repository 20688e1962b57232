/*
 * Plays a nap as a chain of timed stages on two pets: a makes its bed at bed_x, while b waits,
 * creeps up, settles behind its back, bumps it once and follows it to its new place. The
 * constructor works out these places from the opening positions, and the stages steer towards them
 * tick by tick, moving on with next(). Helpers such as wait, lie, warm and breathe serve several
 * stages, so a stage sets what differs after calling them. The glow and the bubble are added by
 * one stage and looked up by later ones, so the order of the stages matters.
 */
#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <array>
#include <cmath>

// One lies down for a nap and the other snuggles up to it, while snow settles on them. Later they wake and shake it
// off.

namespace {

enum : uint32_t { glow_prop, bubble_prop };

struct CuddleNap final : StagedScene<CuddleNap> {
    static constexpr Gait gait{.cap = 2.2f, .reach = 3.5f, .snap = true};

    float side = 1;  // from a to b; they lie back to back
    float gap = 0;   // between their middles
    float bed_x = 0;
    Spot wait_spot;  // of b
    Spot near_spot;
    Spot bed_spot;
    float moved_x = 0;  // where a lies after it was bumped
    float moved_b_x = 0;
    // Runs on from stage to stage while breathe is called, unlike t, so that the sleep of a
    // deepens without a jump.
    float slept = 0;  // s
    float flake_time = 0;
    float puff_time = 0;

    // Played in this order, each stage until it calls next(). The stage clock t then starts from 0
    // again, so the times in a method count from its own beginning.
    static auto stages() {
        using S = CuddleNap;
        return std::array{&S::walk_in,   &S::yawn,         &S::turn_about, &S::lie_down,      &S::tiptoe,
                          &S::hesitate,  &S::snuggle_up,   &S::doze_off,   &S::sleep_soundly, &S::stir,
                          &S::bump,      &S::make_room,    &S::follow,     &S::cuddle_again,  &S::wake_up,
                          &S::shake_off, &S::go_their_ways};
    }

    explicit CuddleNap(const Opening& opening) : StagedScene(opening) {
        side = opening.b_x() < opening.a_x() ? -1.0f : 1.0f;
        gap = opening.build(opening.a).curled_width + opening.build(opening.b).curled_width + 7;
        const float left = side > 0 ? 130 : 185;
        // The side of b gets 185 of room and the other side 130, together 315. In a width of 800
        // bed_x is held between 130 and 615 with side 1, and between 185 and 670 with side -1.
        bed_x = clamp_to(opening.a_x(), left, opening.width() - (315 - left));
        const auto beside = [&](float way, float facing) {
            return Spot{opening.inside(bed_x + way * side, 48), facing};
        };
        wait_spot = beside(gap + 62, -side);
        near_spot = beside(gap + 20, -side);
        bed_spot = beside(gap, side);
        moved_x = opening.inside(bed_x - 15 * side, 52);
        // Measured from the already limited moved_x, so that a slide cut short at the edge does
        // not widen the gap.
        moved_b_x = opening.inside(moved_x + gap * side, 48);
    }

    void walk_in(Moment& now) {
        now.a.mood = Mood::Drowsy;
        const bool there = now.hurry(now.a, {bed_x, -side}, 95);
        wait(now);
        // Only the arrival of a counts, as b goes on walking through wait in the next stages.
        // Patience ends the stage if a does not get there.
        if (there || t > patience) next();
    }

    // B looks on from a little way off; true when it is there.
    bool wait(Moment& now) const {
        for (Pet* pet : now.everybody()) snow_on(*pet, 0, 0.2f);
        now.b.mood = Mood::Curious;
        now.look(now.b, now.a.x, 14);
        const bool there = now.hurry(now.b, wait_spot, 115);
        if (there) now.b.anim_clock += 2.2f * now.dt;
        return there;
    }

    static void snow_on(Pet& pet, float least, float most) {
        pet.snow_on_head = clamp_to(pet.snow_on_head, least, most);
    }

    void yawn(Moment& now) {
        now.a.look_at.reset();
        now.pose(now.a, PetAction::Stretching, Mood::Yawning, 2);
        now.a.stretch_amount = clamp_to(t / 1.75f, 0, 1);
        wait(now);
        if (t < 1.75f) return;
        now.a.stretch_amount = 0;
        next();
    }

    // Twice, to make its bed.
    void turn_about(Moment& now) {
        // Two full circles in 2.2 s. At t = 0.55 the angle is pi, so a is in the middle of the bed
        // and faces b. At the end it is four pi, which leaves a on bed_x with its back to b, just
        // as lie wants it.
        const float angle = 2 * two_pi * clamp_to(t / 2.2f, 0, 1);
        now.stand(now.a, {bed_x + 6 * std::sin(angle), std::cos(angle) < 0 ? side : -side});
        now.pose(now.a, PetAction::Walk, Mood::Drowsy, 11.5f);
        wait(now);
        if (t >= 2.2f) next();
    }

    // Turns the two away from each other, whichever is passed. It overwrites action, mood and
    // gaze, so a caller who wants another action or a look has to set it afterwards.
    void lie(Moment& now, Pet& pet, Mood mood, float pace = 1.5f) const {
        pet.facing = &pet == &now.a ? -side : side;
        pet.look_at.reset();
        now.pose(pet, PetAction::Sleep, mood, pace);
    }

    void lie_down(Moment& now) {
        const bool b_waits = wait(now);
        lie(now, now.a, t < 0.35f ? Mood::Drowsy : Mood::Asleep);
        // Unlike walk_in this has no patience: b must have reached wait_spot, since tiptoe sets
        // out from there.
        if (b_waits && t >= 0.85f) next();
    }

    void tiptoe(Moment& now) {
        lie(now, now.a, Mood::Asleep);
        now.b.mood = Mood::Curious;
        now.b.scene_overlay = {PoseOverlayKind::Sneak};
        now.look(now.b, now.a.x, 10);
        if (!now.walk(now.b, near_spot, 78)) return;
        now.b.scene_overlay = {};
        next();
    }

    void hesitate(Moment& now) {
        lie(now, now.a, Mood::Asleep);
        now.pose(now.b, PetAction::Rest, Mood::Curious, 4.5f);
        // The absolute sine lets b lean up to 3.5 towards a and back, but not behind near_spot;
        // the peaks are at about 0.3 s and 0.9 s.
        now.b.x = near_spot.x - 3.5f * side * std::fabs(std::sin(5.2f * t));
        now.look(now.b, now.a.x, 9);
        if (t >= 1.15f) next();
    }

    void snuggle_up(Moment& now) {
        lie(now, now.a, Mood::Asleep);
        now.b.mood = Mood::Content;
        now.look(now.b, bed_spot.x + 12 * side, 10);
        if (!now.walk(now.b, bed_spot, 65)) return;
        const float middle = (now.a.x + now.b.x) / 2;
        now.lay(glow_prop, stage::WarmGlow{}, middle);
        for (const float x : {-9.0f, 9.0f}) rise_heart(now.context, middle + x, now.ground_y - 42);
        next();
    }

    // Between them, wherever they lie.
    void warm(Moment& now, float glow, float twinkle) const {
        Prop& light = now.thing(glow_prop);
        light.x = (now.a.x + now.b.x) / 2;
        light.as<stage::WarmGlow>().glow = glow;
        light.as<stage::WarmGlow>().twinkle = twinkle;
    }

    void let_it_snow(Moment& now) {
        if (!now.every(flake_time, 0.55f)) return;
        const auto aside = [&] { return scene_rand(now.context) - 0.5f; };
        const float x = (now.a.x + now.b.x) / 2 + 64 * aside();
        Particle flake = spawn_snowflake(1, x, now.ground_y - 86, false, 0.85f, 0.65f);
        flake.vx = 10 * aside();
        flake.vy = 22;
        now.context.particles.push_back(flake);
    }

    // B wriggles a little closer.
    void doze_off(Moment& now) {
        const float way = clamp_to(t / 4, 0, 1);
        const bool wriggles = way >= 0.32f && way < 0.56f;
        lie(now, now.a, Mood::Asleep, 3.9f);
        now.b.x = bed_spot.x - 3.8f * side * clamp_to((way - 0.3f) / 0.35f, 0, 1);
        if (wriggles) {
            lie(now, now.b, way < 0.48f ? Mood::Drowsy : Mood::InLove, 2.2f);
            if (way < 0.44f) now.b.action = PetAction::LieAwake;
        } else {
            lie(now, now.b, t < 0.35f ? Mood::Drowsy : Mood::Asleep, 2.2f);
        }
        // The lower bound makes the snow grow from 0.18 to 0.86, so at way 0.5 it is at least
        // 0.52. It is capped at 0.86 to stay under the upper bound of 0.88.
        for (Pet* pet : now.everybody()) snow_on(*pet, std::min(0.18f + 0.68f * way, 0.86f), 0.88f);
        warm(now, way, clamp_to(1.25f * way, 0, 1));
        let_it_snow(now);
        if (t < 4) return;
        // The bubble has to exist before breathe looks it up. Calling breathe at once gives it its
        // place and size in the same tick.
        now.add(bubble_prop, stage::SleepBubble{.facing = -side}, now.a.x, 0);
        breathe(now);
        next();
    }

    // Deeper and deeper.
    void breathe(Moment& now) {
        slept += now.dt;
        lie(now, now.a, Mood::Asleep, 6.07f);
        // Between 0 and 1, taken from the animation clock of a. It drives both body and bubble, so
        // that they swell together.
        const float breath = 0.5f + 0.5f * std::sin(0.9f * now.a.anim_clock);
        // Grows from 0.38 to 1 in 4.4 s, which is the length of sleep_soundly (2.6 s) and stir
        // (1.8 s) together, so a sleeps deepest about when it is bumped.
        const float depth = 0.38f + 0.62f * clamp_to(slept / 4.4f, 0, 1);
        now.a.squash = depth * breath;
        for (Pet* pet : now.everybody()) snow_on(*pet, 0.84f, 0.88f);

        const Vec2 nose = companion_profile(now.a.species).on_stage.curled_nose;
        Prop& bubble = now.thing(bubble_prop);
        now.hold(bubble, {now.a.x - nose.x * side, now.ground_y + nose.y});
        bubble.as<stage::SleepBubble>().breath = breath;
        bubble.as<stage::SleepBubble>().size = depth;
    }

    void sleep_soundly(Moment& now) {
        breathe(now);
        lie(now, now.b, Mood::Asleep);
        warm(now, 0.85f, 0.9f);
        let_it_snow(now);
        if (t >= 2.6f) next();
    }

    void stir(Moment& now) {
        breathe(now);
        if (t < 1.1f) {
            lie(now, now.b, Mood::Drowsy);
        } else {
            now.b.facing = -side;
            now.pose(now.b, PetAction::Rest, Mood::Grumpy, 2.4f);
        }
        now.look(now.b, now.a.x, 12);
        warm(now, 0.55f, 0.7f);
        if (t >= 1.8f) next();
    }

    void bump(Moment& now) {
        breathe(now);
        // Five nearer than bed_spot. After the 3.8 gained in doze_off only about 1.2 is left to
        // walk, a mere nudge.
        const bool there = now.walk(now.b, {now.inside(bed_x + (gap - 5) * side, 48), -side}, 80);
        now.b.mood = Mood::Grumpy;
        now.look(now.b, now.a.x, 10);
        if (!there) return;
        // Comes after the last breathe, which needs the bubble and also writes the a.squash that
        // is set below.
        now.take_away(bubble_prop);
        now.play(SoundCue::SnowThump);
        now.a.vy = -55;
        now.a.squash = 0.55f;
        now.b.squash = 0.35f;
        next();
    }

    // It starts up, and goes on sleeping farther off.
    void make_room(Moment& now) {
        constexpr float slide = 0.44f;
        // Squared below, this makes the slide fast at first and slow at the end: at t = 0.22 left
        // is 0.5, and a has gone three quarters of the way, 11.25 of the usual 15.
        const float left = 1 - clamp_to(t / slide, 0, 1);
        lie(now, now.a, t < slide ? Mood::Startled : Mood::Drowsy, t < slide ? 4.5f : 1.5f);
        if (t > 0.06f && t < 0.28f) now.a.action = PetAction::Roll;
        now.a.x = bed_x + (moved_x - bed_x) * (1 - left * left);
        now.pose(now.b, PetAction::Rest, t < slide ? Mood::Grumpy : Mood::Content, 2.4f);
        now.look(now.b, now.a.x, 10);
        if (t < 0.9f) return;
        now.b.show_emote(EmoteKind::Heart, 0, 0.85f);
        next();
    }

    void follow(Moment& now) {
        lie(now, now.a, Mood::Asleep);
        now.pose(now.b, PetAction::Rest, Mood::Content, t < 0.55f ? 5.0f : 0.0f);
        now.look(now.b, now.a.x, 10);
        if (t >= 0.55f && now.walk(now.b, {moved_b_x, side}, 60)) next();
    }

    void cuddle_again(Moment& now) {
        const float way = clamp_to(t / 3.5f, 0, 1);
        const bool wriggles = way >= 0.24f && way < 0.42f;
        // The counterpart of doze_off: now a moves 3.6 towards b, between way 0.2 and 0.55. It is
        // reckoned from moved_x and not from the current x, so the offset does not add up over the
        // ticks.
        now.a.x = moved_x + 3.6f * side * clamp_to((way - 0.2f) / 0.35f, 0, 1);
        lie(now, now.a, wriggles ? Mood::Drowsy : way >= 0.42f && way < 0.56f ? Mood::InLove : Mood::Asleep, 2.4f);
        if (wriggles) now.a.action = PetAction::LieAwake;
        lie(now, now.b, t < 0.3f ? Mood::Drowsy : Mood::Asleep, 2.1f);
        for (Pet* pet : now.everybody()) snow_on(*pet, 0.85f, 0.88f);
        warm(now, 0.95f, 0.85f);
        let_it_snow(now);
        if (t < 3.5f) return;
        now.play(SoundCue::Pip);
        now.thing(glow_prop).fading = true;
        next();
    }

    void wake_up(Moment& now) {
        constexpr float sits_up = 0.45f;
        for (Pet* pet : now.everybody()) {
            if (t < sits_up) {
                now.pose(*pet, PetAction::Rest, Mood::Drowsy, 2.2f);
            } else {
                now.pose(*pet, PetAction::Stretching, t < 1.35f ? Mood::Yawning : Mood::Content, 2);
                pet->stretch_amount = clamp_to((t - sits_up) / 1.5f, 0, 1);
            }
            snow_on(*pet, 0.84f, 0.88f);
        }
        if (t < 1.95f) return;
        for (Pet* pet : now.everybody()) pet->stretch_amount = 0;
        next();
    }

    void shake_off(Moment& now) {
        // Asked once a tick, outside the loop, so that both pets puff together on the one timer.
        const bool snow_flies = now.every(puff_time, 0.14f);
        for (Pet* pet : now.everybody()) {
            now.pose(*pet, PetAction::Shaking, Mood::Content, 30);
            pet->snow_on_head = std::max(pet->snow_on_head - 1.4f * now.dt, 0.0f);
            if (snow_flies) now.puffs(pet->x, 16, 45 * pet->facing, 2);
        }
        if (t >= 1.25f) next();
    }

    void go_their_ways(Moment& now) {
        // Kept in two variables so that both walk in each tick; joined directly by &&, b would
        // stand still until a had arrived.
        const bool a_there = now.walk(now.a, now.inside(moved_x - 115 * side, 44), 72);
        const bool b_there = now.walk(now.b, now.inside(moved_b_x + 115 * side, 44), 72);
        for (Pet* pet : now.everybody()) {
            pet->mood = Mood::Content;
            pet->snow_on_head = 0;
        }
        if ((a_there && b_there) || t >= 2.1f) next();
    }
};

}  // namespace

std::unique_ptr<Scene> make_cuddle_nap(const Opening& opening) {
    return std::make_unique<CuddleNap>(opening);
}
