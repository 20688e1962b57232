/*
 * Takes two pets through a skating show on a rink that one of them makes. lay_ice() lays the rink
 * prop, which later stages mark with the skater's place and turns until cheer_up() lets it fade.
 * The dances steer x directly along sine curves measured from centre, while jumps give a speed and
 * wait for the landing. half_turns is shared by the dances and has to be 0 whenever a new angle
 * starts, which next_dance() or the stage before sees to.
 */
#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <cmath>

// One makes a rink and tries it out, the other joins in. They skate as a pair and jump; one of them ends in the snow.

namespace {

constexpr uint32_t rink_prop = 0;

struct IceSkating final : StagedScene<IceSkating> {
    static constexpr float width = 160;  // of the rink

    float side = 1;  // from a to b
    float centre = 0;
    // Also the place b is sent to again in lay_ice(), should it not have arrived by then.
    float bank_x = 0;    // where b waits
    int half_turns = 0;  // skated in this stage

    // Played in this order. No stage before lay_ice may touch the rink.
    static auto stages() {
        using S = IceSkating;
        return std::array{&S::take_places, &S::lay_ice,       &S::first_glide, &S::skate_figure,
                          &S::pair_up,     &S::skate_as_pair, &S::spin_round,  &S::crouch,
                          &S::jump,        &S::overshoot,     &S::lie_in_snow, &S::cheer_up};
    }

    explicit IceSkating(const Opening& opening) : StagedScene(opening) {
        side = opening.b_x() < opening.a_x() ? -1.0f : 1.0f;
        // Nearer to a, who makes the ice. With a at 300 and b at 500 the centre is 376, and b
        // waits at 501, 45 beyond the far edge of the rink.
        centre = opening.inside(0.62f * opening.a_x() + 0.38f * opening.b_x(), 155);
        bank_x = opening.inside(centre + (width / 2 + 45) * side, 48);
    }

    void prepare(Moment& now) {
        now.look(now.a, now.b.x, 20);
        now.look(now.b, now.a.x, 20);
    }

    void take_places(Moment& now) {
        now.a.mood = now.b.mood = Mood::Curious;
        // Only a's arrival is waited for. It stops 14 outside the near edge, so the ice appears in
        // front of it.
        const bool there = now.hurry(now.a, {now.inside(centre - (width / 2 + 14) * side, 44), side}, 145);
        now.hurry(now.b, {bank_x, -side}, 145);
        if (there || t > patience) next();
    }

    void lay_ice(Moment& now) {
        enum { made };
        now.a.facing = side;
        // The mark is asked for before it is set below, so the startled look begins in the frame
        // after the rink appears.
        now.pose(now.a, PetAction::Peer, happened(made) ? Mood::Startled : Mood::Curious, 15);
        now.look(now.a, centre, 0);
        if (now.chance(20)) now.puffs(now.a.x + 12 * side, 2, -75 * side, 1);
        now.b.mood = now.a.mood;
        now.hurry(now.b, {bank_x, -side}, 125);
        // The time is tested first, since once() would otherwise be used up in the first frame and
        // the rink not laid.
        if (t >= 0.85f && once(made)) {
            now.lay(rink_prop, stage::IceRink{.width = width, .skater_facing = side}, centre);
            now.puffs(centre, 3, 0, 10);
            // Each flake moves away from the centre, faster the further out it starts: -33.6 at
            // -42, 11.2 at 14.
            for (const float x : {-42.0f, -14.0f, 14.0f, 42.0f}) skate_mark(now, centre + x, 4, 0.8f * x);
            now.a.show_emote(EmoteKind::Star, 0, 1.1f);
            now.play(SoundCue::Arpeggio);
        }
        if (t >= 1.75f) next();
    }

    // Flakes from under the skates.
    static void skate_mark(Moment& now, float x, float height, float vx) {
        const float y = now.ground_y - height - 14 * scene_rand(now.context);
        add_flake(now.context, x, y, vx, -(34 + 52 * scene_rand(now.context))).size =
            2.6f + 1.6f * scene_rand(now.context);
    }

    // The rink keeps the skater's place relative to its own middle, so x is turned from a world
    // place into an offset. Called in each frame of a glide to keep the trail fresh.
    void mark_rink(Moment& now, float x, float facing) const {
        auto& rink = now.thing(rink_prop).as<stage::IceRink>();
        rink.skater_x = x - centre;
        rink.skater_facing = facing;
        rink.fresh_trail = 0.85f;
    }

    // Each half turn leaves another mark.
    void count_turns(Moment& now, float angle) {
        // Compares whole half turns, so a frame adds one mark at most, and only when the number
        // changes. The figure runs to 2.5 pi and passes 1 and 2, which gives two marks.
        const int turns = to_whole<int>(std::floor(angle / pi));
        if (turns == half_turns) return;
        half_turns = turns;
        uint8_t& marks = now.thing(rink_prop).as<stage::IceRink>().marks;
        // Adds as an int and stops at 8, so the byte can't wrap.
        marks = static_cast<uint8_t>(std::min(marks + 1, 8));
    }

    void next_dance(Moment& now) {
        // The next angle starts at 0. If the old number stayed, the drop from 2 to 0 would count
        // as a turn and leave a mark.
        half_turns = 0;
        now.play(SoundCue::Whoosh);
        next();
    }

    void first_glide(Moment& now) {
        enum { slips };
        now.pose(now.b, PetAction::Rest, Mood::Curious, 2.4f);
        face(now.b, now.a.x);
        // Two parts in one stage: walking onto the ice, then slipping. The mark tells them apart.
        if (!happened(slips)) {
            now.a.mood = Mood::Content;
            if (!now.walk(now.a, {centre - 0.24f * width * side, side}, 120)) return;
            // A quick arrival still starts the slide at 0.42 s, so it lasts 1.68 s at most. A
            // later one leaves less time and a slower start.
            t = std::max(t, 0.42f);
            once(slips);
            now.a.show_emote(EmoteKind::Exclaim, 0, 0.9f);
            now.play(SoundCue::Pip);
        }
        // The speed falls evenly from 24 to nothing at 2.12 s, just after the stage ends, so a
        // doesn't slide backwards.
        now.a.x += 24 * side * clamp_to(1 - (t - 0.42f) / 1.7f, 0, 1) * now.dt;
        now.a.facing = side;
        now.pose(now.a, PetAction::Wobbling, Mood::Startled, 11.5f);
        now.a.sweat = std::max(now.a.sweat, 0.5f);
        now.look(now.a, centre, 0);
        mark_rink(now, now.a.x, side);
        if (t >= 2.1f) next_dance(now);
    }

    void skate_figure(Moment& now) {
        constexpr float time = 3.8f;
        Pet& skater = now.a;
        // One and a quarter turns. The sine takes the skater 54.4 to the far side, the same to the
        // near side and back to the far side, where it comes to rest as the time runs out.
        const float angle = clamp_to(t / time, 0, 1) * two_pi * 1.25f;
        const float before = skater.x;
        ease_to(skater.x, centre + side * 0.34f * width * std::sin(angle), 12, now.dt);
        // Measured from the real movement, since easing lags behind the curve. The floor under dt
        // avoids dividing by zero in a frame without time.
        const float speed = (skater.x - before) / std::max(now.dt, 0.001f);
        // Near the ends of the swing the speed passes through zero; below 10 the old facing is
        // kept, so the skater doesn't flicker.
        if (std::fabs(speed) > 10) skater.facing = std::copysign(1.0f, speed);
        const float facing = skater.facing;
        now.pose(skater, PetAction::Jiggle, Mood::Laughing, 5.2f);
        now.look(skater, skater.x + 45 * facing, 12);
        mark_rink(now, skater.x, facing);
        count_turns(now, angle);
        if (now.chance(16)) now.puffs(skater.x - 8 * facing, 2, -38 * facing, 1);
        if (now.chance(10)) skate_mark(now, skater.x - 10 * facing, 4, -26 * facing);
        now.pose(now.b, PetAction::Hop, Mood::Content, 8);
        face(now.b, skater.x);
        if (t >= time) next();
    }

    void pair_up(Moment& now) {
        enum { hops_on };
        const float a_x = centre - 24 * side;
        const float b_x = centre + 24 * side;
        now.a.mood = now.b.mood = Mood::Laughing;
        bool there = now.walk(now.a, {a_x, side}, 90);
        if (there) now.pose(now.a, PetAction::Jiggle, Mood::Laughing, 3.5f);

        if (!happened(hops_on)) {
            // Walks until less than 52 is left and then covers the rest in a hop.
            if (std::fabs(now.b.x - b_x) >= 52) {
                now.walk(now.b, b_x, 150);
                return;
            }
            once(hops_on);
            hop_to(now.b, b_x, -155, 0.45f);
            now.cheer(now.b, 0);
            now.b.show_emote(EmoteKind::Heart, 0, 1.1f);
            now.play(SoundCue::Pip);
            return;
        }
        const bool down = now.is_down(now.b);
        now.b.anim_clock += 8.5f * now.dt;
        if (down) {
            now.b.vx = 0;
            // A landing rarely hits the spot exactly, so the rest is eased away until it is under
            // 2.
            ease_to(now.b.x, b_x, 10, now.dt);
            now.b.action = PetAction::Jiggle;
            now.b.facing = side;
        }
        there &= down && std::fabs(now.b.x - b_x) < 2;
        if (there && t >= 1.65f) next_dance(now);
    }

    // The pair keeps 24 on either side of a middle that swings 40 each way. Facing comes from how
    // far that middle has yet to move in this frame, with side as the answer when it is nearly
    // still.
    void skate_as_pair(Moment& now) {
        const float angle = 1.8f * t;
        const float before = (now.a.x + now.b.x) / 2;
        const float middle = centre + side * 0.25f * width * std::sin(angle);
        const float speed = (middle - before) / std::max(now.dt, 0.001f);
        const float facing = std::fabs(speed) > 8 ? std::copysign(1.0f, speed) : side;
        place_pair(now, middle, 24 * side);
        for (Pet* pet : now.everybody()) {
            pet->facing = facing;
            now.pose(*pet, PetAction::Jiggle, Mood::Laughing, 5.5f);
            now.look(*pet, pet->x + 45 * facing, 12);
        }
        mark_rink(now, middle, facing);
        count_turns(now, angle);
        if (now.chance(14)) skate_mark(now, middle - 18 * facing, 5, -28 * facing);
        // 1.8 times 3.49 is almost a full turn, so the pair is back at the centre, where the spin
        // starts.
        if (t < 3.49f) return;
        now.a.show_emote(EmoteKind::Note, 0, 1.5f);
        now.b.show_emote(EmoteKind::Star, 0, 1.5f);
        now.play(SoundCue::Arpeggio);
        // Reset by hand, as this change of dance has the arpeggio instead of the whoosh.
        half_turns = 0;
        next();
    }

    // Glides with a limit of 260 a second instead of jumping, which hides the step between one
    // stage's formula and the next.
    static void place_pair(Moment& now, float middle, float apart) {
        glide(now.a.x, middle - apart, 260 * now.dt);
        glide(now.b.x, middle + apart, 260 * now.dt);
    }

    void spin_round(Moment& now) {
        constexpr float time = 2.62f;
        const float angle = two_pi / time * t;
        const float middle = centre + 24 * side * std::sin(angle);
        // Changes every 0.52 s, at the half turns that count_turns() gets from the same 6 t. In
        // 2.62 s that makes five.
        const float facing = std::sin(6 * t) >= 0 ? side : -side;
        place_pair(now, middle, (4 * std::fabs(std::cos(angle)) + 24) * side);
        for (Pet* pet : now.everybody()) now.pose(*pet, PetAction::Jiggle, Mood::Laughing, 9);
        now.a.facing = facing;
        now.b.facing = -facing;
        mark_rink(now, middle, facing);
        count_turns(now, 6 * t);
        if (now.chance(22)) {
            const float aside = scene_rand(now.context) - 0.5f;
            skate_mark(now, middle + 34 * aside, 10, 45 * (scene_rand(now.context) - 0.5f));
        }
        if (t >= time) next();
    }

    // Side by side, a ahead.
    void crouch(Moment& now) {
        // The pair changes places, as a was on the near side while spinning. At 130 a second the
        // 50 or so take under 0.4 s, well within the 0.72 s of the crouch.
        glide(now.a.x, centre + 22 * side, 130 * now.dt);
        glide(now.b.x, centre - 22 * side, 130 * now.dt);
        for (Pet* pet : now.everybody()) {
            pet->facing = side;
            now.pose(*pet, PetAction::Crouch, Mood::Content, 9);
            now.look(*pet, centre + 60 * side, 28);
        }
        if (t < 0.72f) return;
        // The one ahead gets more speed, so the gap widens in the air.
        now.a.vx = 56 * side;
        now.a.vy = -275;
        now.b.vx = 30 * side;
        now.b.vy = -265;
        now.play(SoundCue::Whoosh);
        next();
    }

    void jump(Moment& now) {
        // Landings don't count in the first moments, when both may still touch the ice. The stage
        // ends when the later of the two is down.
        bool both_down = t > 0.3f;
        for (Pet* pet : now.everybody()) {
            const bool down = t > 0.25f && now.is_down(*pet);
            both_down &= down;
            if (down) pet->vx = 0;
            now.pose(*pet, down ? PetAction::Jiggle : PetAction::Bound, Mood::Laughing, down ? 4 : 10);
        }
        if (now.chance(16)) skate_mark(now, (now.a.x + now.b.x) / 2, 26, -20 * side);
        if (!both_down) return;
        now.b.show_emote(EmoteKind::Star, 0, 1);
        next();
    }

    void overshoot(Moment& now) {
        const float bank = now.inside(centre + (width / 2 + 24) * side, 46);
        // The way left, positive in both directions: with side -1, a bank at 100 and a at 130 it
        // is 30.
        const float way = (bank - now.a.x) * side;
        now.pose(now.b, PetAction::Rest, Mood::Startled, 7);
        face(now.b, now.a.x);
        if (way > 4) {
            now.a.facing = side;
            now.a.x += 120 * side * now.dt;
            now.pose(now.a, way > 20 ? PetAction::Jiggle : PetAction::Wobbling, Mood::Startled, 12);
            now.a.sweat = 0.5f;
            // Beyond 80 from the centre a is off the ice and leaves no trail.
            if (std::fabs(now.a.x - centre) < width / 2) mark_rink(now, now.a.x, side);
            return;
        }
        now.a.squash = 0.9f;
        now.puffs(bank, 3, 55 * side, 12);
        now.play(SoundCue::Pop);
        next();
    }

    void lie_in_snow(Moment& now) {
        now.pose(now.a, PetAction::Sprawl, t < 1.1f ? Mood::Dizzy : Mood::Grumpy, 3);
        now.pose(now.b, t > 0.85f ? PetAction::Hop : PetAction::Rest, Mood::Laughing, 7);
        face(now.b, now.a.x);
        // The anger shows from 1.1 s, then a jumps out of the snow.
        if (t < 1.55f) return;
        hop(now.a, -170);
        now.puffs(now.a.x, 12, -30 * side, 8);
        now.play(SoundCue::SnowThump);
        now.play(SoundCue::Pip);
        next();
    }

    void cheer_up(Moment& now) {
        // Set in each frame together with the next line, so the snow stays on a's head through the
        // cheering.
        now.a.snow_on_head = 1;
        now.a.shake_off_left = 0;
        face(now.a, now.b.x);
        now.b.facing = -now.a.facing;
        for (Pet* pet : now.everybody()) now.cheer(*pet, 9.5f);
        // No later stage marks the rink, so it can go while they are still hopping.
        if (t >= 1.75f) now.thing(rink_prop).fading = true;
        // Waits for both to land, so that the resting pose doesn't catch one in the air.
        if (t < 2.55f || !now.is_down(now.a) || !now.is_down(now.b)) return;
        for (Pet* pet : now.everybody()) now.pose(*pet, PetAction::Rest, Mood::Content, 0);
        next();
    }
};

}  // namespace

std::unique_ptr<Scene> make_ice_skating(const Opening& opening) {
    return std::make_unique<IceSkating>(opening);
}
