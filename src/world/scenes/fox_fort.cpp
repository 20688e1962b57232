/*
 * Plays a scene with two pets and a fox as a chain of timed stages, run in the order listed in
 * stages(). A stage method steers actors and props frame by frame through the Moment and calls
 * next() when it is done, with t as its clock. The spots worked out in the constructor are shared
 * by the stages, while props are looked up again by number. So the order matters: build lays the
 * fort that flee ruins and build_again raises, and scoop lays the pile that the throws take from.
 */
#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <array>
#include <cmath>

// Two build a fort, and the fox leaps into it. They pelt it with snowballs, then all three build the fort up again.

namespace {

// Numbers by which later stages find a prop again. The three bricks need one each because they are
// carried at the same time and taken away one by one.
enum : uint32_t { fort_prop, pile_prop, first_ball, second_ball, fox_brick, a_brick, b_brick };

constexpr float gravity = 680;  // of things

struct FoxFort final : StagedScene<FoxFort> {
    static constexpr Gait gait{.snap = true};

    // 1 or -1, multiplied into offsets and speeds so that one set of numbers serves both
    // directions. A positive offset times side lies on the fox's side of the fort.
    float side = 1;  // where the fox comes from
    float fort_x = 0;
    Spot approach;  // of the fox
    Spot stalk;
    Spot retreat;
    Spot a_refuge;  // where they flee to
    Spot b_refuge;
    // Kept between frames for now.every, which spaces the hearts in fox_laughs.
    float puff_time = 0;

    static auto stages() {
        using S = FoxFort;
        return std::array{&S::gather,       &S::build,     &S::man_the_fort, &S::notice_fox, &S::fox_stalks,
                          &S::fox_winds_up, &S::fox_leaps, &S::flee,         &S::shiver,     &S::scoop,
                          &S::miss_fox,     &S::hit_fox,   &S::fox_shakes,   &S::fox_laughs, &S::dig_bricks,
                          &S::build_again,  &S::celebrate};
    }

    // opening.fox is dereferenced without a test, so the scene needs an opening that has a fox.
    explicit FoxFort(const Opening& opening) : StagedScene(opening) {
        uses_fox = true;
        // With the two at 200 and 300, a fox at 400 is past their middle of 250 and side is 1. A
        // fox exactly at the middle gives 1 too.
        side = opening.fox->x >= (opening.a_x() + opening.b_x()) / 2 ? 1.0f : -1.0f;
        // The fort stands 22 off the centre, away from the fox. Its margin of 155 leaves room for
        // the spots around it: 155 - 104 = 51, still more than the 48 asked for approach.
        fort_x = opening.inside(opening.width() / 2 - 22 * side, 155);
        // Whoever stands at such a spot faces the fort. With side -1 and fort_x 400, beside(104,
        // 48) is x 296 facing 1, and beside(-70, 44) is x 470 facing -1.
        const auto beside = [&](float way, float margin) {
            return Spot{opening.inside(fort_x + way * side, margin), way > 0 ? -side : side};
        };
        approach = beside(104, 48);
        stalk = beside(68, 48);
        retreat = beside(102, 48);
        a_refuge = beside(-70, 44);
        b_refuge = beside(-104, 44);
    }

    // Waits for the two pets but not for the fox, which goes on approaching in the later stages.
    // When patience runs out the stage ends wherever they are, so later stages bring them to their
    // places themselves.
    void gather(Moment& now) {
        const bool a_there = now.hurry(now.a, {fort_x - 54, 1}, 165);
        const bool b_there = now.hurry(now.b, {fort_x + 54, -1}, 165);
        for (Pet* pet : now.everybody()) {
            pet->snow_on_head = 0;
            pet->mood = Mood::Content;
            now.look(*pet, fort_x, 10);
        }
        fox_comes(now, {now.inside(fort_x + 116 * side, 48), -side}, 95);
        if ((a_there && b_there) || t > patience) next();
    }

    // Reports nothing back, so its callers go on without waiting for the fox. notice_fox has to
    // know about the arrival and therefore calls hurry itself.
    void fox_comes(Moment& now, Spot spot, float speed) const {
        if (now.hurry(*now.fox, spot, speed, 11)) now.fox->state = FoxState::Idle;
    }

    // The courses go up at 0, 1.35 and 2.6 seconds. The tests are separate ifs, so a long frame
    // that jumps past one of these times still lays them in order before next().
    void build(Moment& now) {
        enum { first, second, third };
        for (Pet* pet : now.everybody()) {
            // The product grows by 2.2 a second, so the pose switches about every 0.45 seconds.
            const bool digs = to_whole<int>(2.2f * t) % 2 == 0;
            now.pose(*pet, digs ? PetAction::Peer : PetAction::Hop, Mood::Content, 12);
            now.look(*pet, fort_x, 14);
        }
        fox_comes(now, {now.inside(fort_x + 116 * side, 48), -side}, 95);
        if (once(first)) {
            now.lay(fort_prop, stage::SnowFort{.stage = 0}, fort_x).fade_delay = 1.6f;
            raise_fort(now, 1, 4, SoundCue::SnowThump);
        }
        if (t >= 1.35f && once(second)) raise_fort(now, 2, 10, SoundCue::SnowThump);
        if (t >= 2.6f && once(third)) {
            raise_fort(now, 3, 16, SoundCue::Arpeggio);
            now.show(EmoteKind::Star, 1.3f);
        }
        if (t >= 2.85f) next();
    }

    // Sets the course outright instead of adding one, so callers must go 1, 2, 3. Clearing ruin is
    // what makes the fort flattened in flee whole again when build_again lays its first course.
    void raise_fort(Moment& now, uint8_t course, float height, SoundCue cue) const {
        auto& fort = now.thing(fort_prop).as<stage::SnowFort>();
        fort.stage = course;
        fort.ruin = 0;
        now.puffs(fort_x, height, 0, 7);
        now.play(cue);
    }

    // Behind it, they look out for the fox.
    void man_the_fort(Moment& now) {
        fox_comes(now, approach, 78);
        const bool a_there = now.walk(now.a, {fort_x - 33.5f, side}, 120);
        const bool b_there = now.walk(now.b, {fort_x + 33.5f, side}, 120);
        look_at_fox(now, Mood::InLove);
        for (Pet* pet : now.everybody()) pet->anim_clock += 4.5f * now.dt;
        if (a_there && b_there && t >= 1.15f) next();
    }

    void look_at_fox(Moment& now, Mood mood) const {
        for (Pet* pet : now.everybody()) {
            pet->mood = mood;
            // y grows downward, so taking 26 off aims the eyes above the feet, also while the fox
            // is in the air.
            pet->look_at = Vec2{now.fox->x, now.fox->feet_y(now.ground_y) - 26};
        }
    }

    void notice_fox(Moment& now) {
        look_at_fox(now, Mood::Curious);
        if (!now.hurry(*now.fox, approach, 90, 12) && t < patience) return;
        now.fox->state = FoxState::Stalk;
        now.fox->crouch_time = 0.8f;
        now.show(EmoteKind::Question, 1.1f);
        now.play(SoundCue::Pip);
        next();
    }

    // It freezes, then it creeps up.
    void fox_stalks(Moment& now) {
        Fox& fox = *now.fox;
        look_at_fox(now, Mood::Curious);
        fox.state = FoxState::Stalk;
        // Holds still slightly longer than the crouch_time of 0.8 given in notice_fox. The creep
        // from 104 to 68 is then 36, about 0.64 seconds at 56 a second.
        if (t < 0.82f) return;
        fox.leg_phase += 7.5f * now.dt;
        if (!glide(fox.x, stalk.x, 56 * now.dt)) return;
        fox.leap_windup = 0.72f;
        now.show(EmoteKind::Exclaim, 0.9f);
        next();
    }

    void fox_winds_up(Moment& now) {
        Fox& fox = *now.fox;
        look_at_fox(now, Mood::Startled);
        fox.state = FoxState::Stalk;
        // Counts down from the 0.72 set at the end of fox_stalks. The floor of 0.01 keeps it above
        // zero until the leap itself clears it.
        fox.leap_windup = std::max(0.72f - t, 0.01f);
        fox.leg_phase += 10 * now.dt;
        if (t < 0.72f) return;
        fox.leap_windup = 0;
        // The distance is spread over 0.64 seconds, so the upward speed has to keep the fox in the
        // air just as long for it to come down on fort_x. Change the two together. From 68 away,
        // vx is 68 / 0.64 = 106.25 towards the fort.
        leap(fox, (fort_x - fox.x) / 0.64f, -262.4f);
        now.play(SoundCue::Whoosh);
        next();
    }

    static void leap(Fox& fox, float vx, float vy) {
        fox.vx = vx;
        fox.vy = vy;
        fox.state = FoxState::Leap;
    }

    // Down again, it sits up.
    bool fox_lands(const Moment& now) const {
        // A fox that has just leapt may still count as down, so the first 0.1 seconds are skipped.
        // t runs from the start of the stage, not from the leap, so miss_fox and fox_laughs, which
        // leap in mid-stage, hold this call back themselves until 0.7 and 2.1.
        if (t < 0.1f || !now.is_down(*now.fox)) return false;
        now.fox->vx = 0;
        now.fox->state = FoxState::Idle;
        return true;
    }

    void fox_leaps(Moment& now) {
        look_at_fox(now, Mood::Startled);
        if (!fox_lands(now)) return;
        now.fox->squash = 0.28f;
        now.fox->snowy_nose_left = 1.4f;
        snow_burst(now, {fort_x, now.ground_y - 8}, 20, 145);
        now.play(SoundCue::Boop);
        // These two calls just launch the pets. run_to in flee waits until they are down and walks
        // them the rest of the way.
        hop_to(now.a, a_refuge.x, -210, 0.62f);
        hop_to(now.b, b_refuge.x, -230, 0.68f);
        now.show(EmoteKind::Exclaim, 1.3f);
        next();
    }

    static void snow_burst(Moment& now, Vec2 place, int count, float spread) {
        const auto chance = [&] { return scene_rand(now.context); };
        for (int i = 0; i < count; ++i) {
            // Spaces the flakes evenly round a circle and blurs that by up to 0.45 radians. For 20
            // flakes the even step is 0.31, so the blur is wide enough to hide it.
            const float angle = 0.45f * chance() + two_pi * static_cast<float>(i) / static_cast<float>(count);
            const float speed = 65 + spread * chance();
            const Vec2 from = place + Vec2{20 * (chance() - 0.5f), -10 * chance()};
            add_snow(now.context, from.x, from.y, speed * std::cos(angle),
                     0.6f * speed * std::sin(angle) - 75 - 55 * chance());
        }
    }

    void flee(Moment& now) {
        // A quarter ruined at once and wholly ruined after 0.25 seconds, since 0.25 + 3 * 0.25 =
        // 1. The clamp holds it there.
        now.thing(fort_prop).as<stage::SnowFort>().ruin = clamp_to(0.25f + 3 * t, 0, 1);
        const bool a_there = run_to(now, now.a, a_refuge);
        const bool b_there = run_to(now, now.b, b_refuge);
        look_at_fox(now, Mood::Startled);
        // The time test comes first and keeps walk from being called, so the fox sits in the ruins
        // for 0.55 seconds. The 102 to its retreat take 0.85 seconds at 120 a second, which fits
        // into the 1.75 the stage lasts at least.
        const bool fox_there = t >= 0.55f && now.walk(*now.fox, retreat, 120, 14);
        if (fox_there) now.fox->state = FoxState::Idle;
        if (a_there && b_there && fox_there && t >= 1.75f) next();
    }

    // Once it has come down; the fort has left snow on it.
    bool run_to(Moment& now, Pet& pet, Spot spot) const {
        pet.snow_on_head = 1;
        if (t < 0.35f || !now.is_down(pet)) {
            now.pose(pet, PetAction::Hop, Mood::Startled, 8);
            return false;
        }
        // Drops the sideways speed left over from the hop before walk takes over.
        pet.vx = 0;
        return now.walk(pet, spot, 140);
    }

    // The sweat given here and the snow from run_to stay on until scoop clears both.
    void shiver(Moment& now) {
        look_at_fox(now, Mood::Grumpy);
        for (Pet* pet : now.everybody()) {
            pet->action = PetAction::Rest;
            pet->sweat = 0.7f;
        }
        if (t >= 0.85f) next();
    }

    void scoop(Moment& now) {
        enum { begins };
        if (once(begins)) {
            // Two balls, one for the throw in miss_fox and one for that in hit_fox.
            now.lay(pile_prop, stage::SnowballPile{2}, (a_refuge.x + b_refuge.x) / 2);
            now.show(EmoteKind::Star, 1);
            now.play(SoundCue::SnowThump);
            for (Pet* pet : now.everybody()) pet->shake_off_left = 0.45f;
        }
        for (Pet* pet : now.everybody()) {
            pet->snow_on_head = pet->sweat = 0;
            now.pose(*pet, PetAction::Peer, pet == &now.a ? Mood::Laughing : Mood::Cheeky, 13);
        }
        if (t >= 0.9f) next();
    }

    // The fox hops out of the way of the first one.
    void miss_fox(Moment& now) {
        enum { throws, dodges };
        Fox& fox = *now.fox;
        look_at_fox(now, Mood::Laughing);
        now.b.action = PetAction::Rest;
        now.pose(now.a, t < 0.27f ? PetAction::Wobbling : PetAction::Rest, Mood::Laughing, t < 0.27f ? 14 : 3);
        if (t >= 0.27f && once(throws)) {
            // Aimed 48 beyond the place the fox has now, and due there at 0.27 + 0.72 = 0.99
            // seconds. The leap at 0.51 comes while the ball is on its way.
            throw_ball(now, now.a, first_ball, {now.inside(fox.x + 48 * side, 24), now.ground_y - 10}, 0.72f, 1);
        }
        if (t >= 0.51f && once(dodges)) {
            leap(fox, 26 * side, -295);
            now.play(SoundCue::Pip);
        }
        if (t > 0.7f) fox_lands(now);
        if (t >= 1.8f) next();
    }

    // So that it passes through the place after so many seconds.
    void throw_ball(Moment& now, const Pet& pet, uint32_t number, Vec2 target, float seconds, float size) const {
        // Makes up for motion in steps. If gravity is added to the speed before each move, a thing
        // falls further than on the smooth curve, by gravity * dt / 2 for each second of flight.
        // With frames of 1/35 second that is about 9.7.
        constexpr float half_a_frame = gravity / 2 / 35;
        // Needs the pile to be there still, so hit_fox lets it fade after its throw and not
        // before.
        now.thing(pile_prop).as<stage::SnowballPile>().balls -= 1;
        const Vec2 from = now.hand(pet);
        // The prop is given its height above the ground, while from and target count y downward.
        Prop& ball = now.add(number, stage::ThrownSnowball{.size = size}, from.x, now.ground_y - from.y);
        ball.vx = (target.x - from.x) / seconds;
        // Solves target.y = from.y + vy * s + gravity / 2 * s * s for vy. A level throw of 0.54
        // seconds needs -340 * 0.54 = -183.6, and about -193.3 with the step correction.
        ball.vy = (target.y - from.y) / seconds - gravity / 2 * seconds - half_a_frame;
        ball.spin = std::copysign(11.0f, ball.vx);
        now.play(SoundCue::Whoosh);
    }

    void hit_fox(Moment& now) {
        // Serves both the throw and the moment of the hit: thrown at 0.3, the ball is due at 0.84.
        // The aim is taken once, at the throw, so the fox must stay put in between.
        constexpr float flight = 0.54f;
        enum { throws, hits };
        Fox& fox = *now.fox;
        look_at_fox(now, Mood::Laughing);
        now.a.action = PetAction::Rest;
        now.pose(now.b,
                 t < 0.3f         ? PetAction::Wobbling
                 : happened(hits) ? PetAction::Hop
                                  : PetAction::Rest,
                 Mood::Laughing, 14);
        if (t >= 0.3f && once(throws)) {
            throw_ball(now, now.b, second_ball, now.mouth(fox), flight, 1.15f);
            now.thing(pile_prop).fading = true;
        }
        if (t >= 0.3f + flight && once(hits)) {
            // The ball may be gone by now, so it is looked up before it is taken away.
            if (now.find(second_ball)) now.take_away(second_ball);
            snow_burst(now, now.mouth(fox), 14, 95);
            fox.snowy_nose_left = 2;
            fox.squash = 0.28f;
            fox.vy = -125;
            now.show(EmoteKind::Heart, 1.1f);
            now.play(SoundCue::Boop);
        }
        if (t >= 1.4f) next();
    }

    void fox_shakes(Moment& now) {
        Fox& fox = *now.fox;
        look_at_fox(now, Mood::Laughing);
        for (Pet* pet : now.everybody()) now.pose(*pet, PetAction::Rest, Mood::Laughing, 3);
        fox.state = FoxState::Shake;
        fox.leg_phase += 34 * now.dt;
        if (t >= 0.6f) fox.snowy_nose_left = 0;
        if (now.chance(12)) now.puffs(fox.x, 22, 80 * (scene_rand(now.context) - 0.5f), 1);
        if (t >= 1) next();
    }

    // On its back, until it jumps up again.
    void fox_laughs(Moment& now) {
        enum { jumps_up };
        Fox& fox = *now.fox;
        for (Pet* pet : now.everybody()) {
            now.pose(*pet, PetAction::Rest, Mood::InLove, 4.5f);
            now.look(*pet, fox.x, 12);
        }
        if (t < 1.95f) {
            fox.state = FoxState::RollOnBack;
            fox.leg_phase += 14 * now.dt;
            if (now.every(puff_time, 0.55f)) now.heart(fox.x, 34);
            return;
        }
        if (once(jumps_up)) {
            now.play(SoundCue::Pip);
            leap(fox, -16 * side, -215);
        }
        // The order counts: fox_lands is called from 2.1 on and stops the fox as soon as it is
        // down, while the stage itself lasts until 2.9 at least.
        if (t > 2.1f && fox_lands(now) && t >= 2.9f) next();
    }

    void dig_bricks(Moment& now) {
        Fox& fox = *now.fox;
        const Spot dig_spot{now.inside(fort_x + 112 * side, 48), -side};
        const bool a_there = now.hurry(now.a, {now.inside(fort_x - 94, 38), -1}, 125);
        const bool b_there = now.hurry(now.b, {now.inside(fort_x + 94, 38), 1}, 125);
        const bool fox_there = now.walk(fox, dig_spot, 120, 13.5f);
        for (Pet* pet : now.everybody()) {
            pet->mood = Mood::Content;
            if (pet == &now.a ? a_there : b_there) now.pose(*pet, PetAction::Peer, Mood::Content, 12);
        }
        if (fox_there) {
            fox.state = FoxState::Dig;
            fox.state_clock = 1.4f;
            fox.leg_phase += 18 * now.dt;
            if (now.chance(12)) now.puffs(fox.x - 12 * side, 3, 40 * side, 1);
        }
        if (!(a_there && b_there && fox_there && t >= 1.55f) && t < patience) return;
        // The bricks are added at height 0. carry below moves them to mouth and hands in the same
        // frame, so they don't wait on the ground for the next stage.
        now.add(fox_brick, stage::SnowBrick{1.08f}, now.mouth(fox).x, 0);
        for (const uint32_t brick : {a_brick, b_brick}) {
            now.add(brick, stage::SnowBrick{0.78f}, now.hand(brick == a_brick ? now.a : now.b).x, 0);
        }
        carry(now);
        next();
    }

    // Each its own, as long as it hasn't been laid.
    void carry(Moment& now) const {
        // find gives null once lay_brick has taken a brick away, so build_again can call this in
        // each frame whichever bricks are left.
        if (Prop* brick = now.find(fox_brick)) now.carry(*brick, now.mouth(*now.fox));
        if (Prop* brick = now.find(a_brick)) now.carry(*brick, now.hand(now.a));
        if (Prop* brick = now.find(b_brick)) now.carry(*brick, now.hand(now.b));
    }

    void build_again(Moment& now) {
        enum { first, second, third };
        const bool a_there = now.walk(now.a, {fort_x - 52, 1}, 98);
        const bool b_there = now.walk(now.b, {fort_x + 52, -1}, 98);
        const bool fox_there = now.walk(*now.fox, {fort_x + 24 * side, -side}, 96, 12);
        if (fox_there) now.fox->state = FoxState::Idle;
        for (Pet* pet : now.everybody()) {
            pet->mood = Mood::Content;
            now.look(*pet, fort_x, 12);
        }
        carry(now);
        if (a_there && once(first)) lay_brick(now, a_brick, 1, SoundCue::SnowThump);
        // b waits for the first brick and the fox for the second, whoever arrives earlier. Laid
        // out of turn, a lower course would set the fort back, because raise_fort doesn't compare
        // it with the old one.
        if (b_there && happened(first) && t >= 1 && once(second)) lay_brick(now, b_brick, 2, SoundCue::SnowThump);
        // once(third) has to stand last: asking uses it up, and the tests before it keep it from
        // being asked too soon.
        if (!fox_there || !happened(second) || t < 1.5f || !once(third)) return;
        lay_brick(now, fox_brick, 3, SoundCue::Arpeggio);
        next();
    }

    void lay_brick(Moment& now, uint32_t brick, uint8_t course, SoundCue cue) const {
        now.take_away(brick);
        raise_fort(now, course, 6 * static_cast<float>(course), cue);
    }

    // The fox on top.
    void celebrate(Moment& now) {
        enum { on_top };
        const bool a_there = now.walk(now.a, {fort_x - 48, 1}, 110);
        const bool b_there = now.walk(now.b, {fort_x + 48, -1}, 110);
        for (Pet* pet : now.everybody()) {
            pet->mood = Mood::InLove;
            pet->anim_clock += 4.2f * now.dt;
            now.look(*pet, fort_x, 32);
        }
        if (now.walk(*now.fox, {fort_x, side}, 110, 12)) {
            now.fox->state = FoxState::Idle;
            now.fox->puff_cooldown = 0.25f;
            // Waits for all three to arrive, but the stage ends at 3.15 seconds with or without
            // the heart.
            if (a_there && b_there && once(on_top)) now.show(EmoteKind::Heart, 2);
        }
        if (t >= 3.15f) next();
    }
};

}  // namespace

std::unique_ptr<Scene> make_fox_fort(const Opening& opening) {
    return std::make_unique<FoxFort>(opening);
}
