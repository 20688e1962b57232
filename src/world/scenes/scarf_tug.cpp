/*
 * Plays a scene of ten stages in which pet a digs up a scarf, pet b pulls at it until it tears,
 * and both leave with a half. `stages()` fixes the order, and a stage goes on frame after frame
 * until its method calls `next()`. The scarf's prop changes kind from loose to worn to taut, then
 * `tear` swaps it for two loose halves that `wear` puts round the necks. `dir` and `centre` are
 * set at the start and shared by the stages, while `walk_dir` gets its value in `make_up` for
 * `walk_off`.
 */
#include "base/num.h"
#include "world/poses/pet_pose.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <array>
#include <cmath>

// One finds a scarf in the snow and shows it off. The other pulls at its end until each of them has a half.

namespace {

enum : uint32_t { scarf_prop, a_half, b_half };

struct ScarfTug final : StagedScene<ScarfTug> {
    static constexpr float tug_time = 5.4f;

    float dir = 1;  // from a to b
    float centre = 0;
    float walk_dir = 1;  // of the way off

    static auto stages() {
        using S = ScarfTug;
        return std::array{&S::walk_in, &S::dig_out_scarf, &S::watch_it_fall,  &S::show_off, &S::grab_the_end,
                          &S::tug,     &S::tumble,        &S::look_at_halves, &S::make_up,  &S::walk_off};
    }

    explicit ScarfTug(const Opening& opening) : StagedScene(opening) {
        // Keeps the centre away from the ends to leave room for both pets: a width of 300 gives
        // 190 * 0.45 = 85.5, and the limits are 24.75 on a narrow stage and 115 on a wide one.
        const float margin = std::min(std::max(opening.width() - 110, 55.0f) * 0.45f, 115.0f);
        dir = opening.a_x() <= opening.b_x() ? 1.0f : -1.0f;
        centre = opening.inside((opening.a_x() + opening.b_x()) / 2, margin);
    }

    void prepare(Moment& now) {
        for (Pet* pet : now.everybody()) pet->snow_on_head = 0;
    }

    void walk_in(Moment& now) {
        // On a wide stage this is 65, so a stops 35.75 px before the centre and b 74.75 px beyond
        // it. Both face -dir, which turns a's back to b.
        const float apart = std::min(std::max(now.width - 130, 60.0f) * 0.45f, 65.0f) * dir;
        now.a.mood = Mood::Neutral;
        now.b.mood = Mood::Curious;
        now.look(now.b, now.a.x, 20);
        const bool a_there = now.hurry(now.a, {now.inside(centre - 0.55f * apart, 55), -dir}, 82);
        const bool b_there = now.hurry(now.b, {now.inside(centre + 1.15f * apart, 55), -dir}, 82);
        if ((a_there && b_there) || t > patience) next();
    }

    void dig_out_scarf(Moment& now) {
        dig(now, now.a, -dir, 16, 95);
        now.b.facing = -dir;
        now.pose(now.b, PetAction::Rest, Mood::Curious, 2.4f);
        now.look(now.b, now.a.x, 16);
        if (t < 1.35f) return;

        Prop& scarf = now.add(scarf_prop, stage::LooseScarf{}, now.a.x - 14 * dir, 8);
        scarf.vx = -10 * dir;
        // `float_down` slows the rise by 620 px/s², so this throws the scarf about 245² / 1240 =
        // 48 px up in 0.4 s.
        scarf.vy = -245;
        scarf.spin = -5.5f * dir;
        now.puffs(now.a.x - 12 * dir, 3, 0, 7);
        now.a.show_emote(EmoteKind::Exclaim, 0, 0.9f);
        now.a.mood = Mood::Startled;
        now.play(SoundCue::SnowThump);
        next();
    }

    void watch_it_fall(Moment& now) {
        const Prop& scarf = now.thing(scarf_prop);
        const bool glad = t > 0.35f;
        now.pose(now.a, glad ? PetAction::Hop : PetAction::Rest, glad ? Mood::Content : Mood::Startled, 9);
        now.pose(now.b, PetAction::Rest, Mood::Startled, 2.4f);
        for (Pet* pet : now.everybody()) {
            pet->facing = -dir;
            pet->look_at = Vec2{scarf.x, scarf.y};
        }
        // Goes on once the scarf has landed and 0.8 s are over, or at 1.25 s even if it is still
        // in the air, as `wear` fetches it from wherever it is.
        if (!(scarf.grounded && t > 0.8f) && t < 1.25f) return;
        now.a.show_emote(EmoteKind::Star, 0, 1.2f);
        now.b.show_emote(EmoteKind::Heart, 0, 1.15f);
        next();
    }

    void show_off(Moment& now) {
        enum { wants_it };
        now.a.facing = now.b.facing = -dir;
        now.a.look_at.reset();
        now.pose(now.a, PetAction::Hop, Mood::Content, 7.5f);
        now.look(now.b, now.a.x, 22);
        if (t < 1.05f) {
            now.pose(now.b, PetAction::Rest, Mood::InLove, 3);
        } else {
            if (once(wants_it)) now.b.show_emote(EmoteKind::Exclaim, 0, 0.85f);
            now.pose(now.b, PetAction::Crouch, Mood::Grumpy, 4.5f);
        }
        wear(now, scarf_prop, now.a);
        if (t >= 2.2f) next();
    }

    // It flies to the neck first, when it isn't there yet.
    void wear(Moment& now, uint32_t number, const Pet& pet) const {
        Prop& scarf = now.thing(number);
        const Pet shown = now.as_drawn(pet);
        const Vec2 neck = pet_neck_anchor(shown, now.ground_y);
        // A loose scarf glides at up to 420 px/s on each axis and stays loose until both have
        // arrived. From then on it is a `WornScarf`, rebuilt at each call to follow the facing and
        // the clock of the pet; only the whole scarf gets the long tail.
        if (scarf.is<stage::LooseScarf>()) {
            const bool beside = glide(scarf.x, neck.x, 420 * now.dt);
            const bool level = glide(scarf.y, neck.y, 420 * now.dt);
            now.hold(scarf, {scarf.x, scarf.y});
            if (!beside || !level) return;
        }
        now.hold(scarf, neck);
        scarf.angle = 0;
        scarf.thing =
            stage::WornScarf{.facing = shown.facing, .wave = 1.4f * pet.anim_clock, .long_tail = number == scarf_prop};
    }

    void grab_the_end(Moment& now) {
        now.a.facing = -dir;
        now.a.look_at.reset();
        now.pose(now.a, PetAction::Rest, Mood::Content, 3.5f);
        wear(now, scarf_prop, now.a);
        // a looks towards -dir, so the tail hangs 36 px behind it, on b's side. b then stops its
        // own reach farther on, which brings its hand to the end.
        const float end = pet_neck_anchor(now.a, now.ground_y).x + 36 * dir;
        now.b.mood = Mood::Grumpy;
        now.look(now.b, end, 20);
        const bool there = now.walk(now.b, now.inside(end + reach(now, now.b) * dir, 46), 96);
        now.b.facing = -dir;
        if (!there && t < 2.2f) return;
        now.a.facing = dir;
        now.a.show_emote(EmoteKind::Exclaim, 0, 0.8f);
        now.a.mood = Mood::Startled;
        now.play(SoundCue::Pip);
        next();
    }

    static float reach(const Moment& now, const Pet& pet) { return std::fabs(now.hand(pet).x - pet.x); }

    // To and fro, and a little farther apart all the time.
    void tug(Moment& now) {
        // The swings follow on from each other: `way` is -34 at 1.5 s, 38 at 3.1 s, -34 at 4.5 s
        // and 0 again at 5.4 s. The last one ends with `tug_time`, so a change to one needs the
        // other.
        const auto swing = [this](float from, float time) { return smoothstep((t - from) / time); };
        const float way =
            -34 * swing(0, 1.5f) + 72 * swing(1.5f, 1.6f) - 72 * swing(3.1f, 1.4f) + 34 * swing(4.5f, 0.9f);
        const float tired = clamp_to(t / tug_time, 0, 1);
        // Half the distance between the pets. Without the reach of both, 68 px are left between
        // the hands at first and 80 at the end, so each pet backs off by 6.
        const float half = 0.5f * (reach(now, now.a) + reach(now, now.b) + 68 + 12 * tired);
        const float middle = clamp_to(centre + way * dir, std::min(half + 46, now.width / 2), now.width - 46 - half);
        now.a.facing = dir;
        now.b.facing = -dir;
        for (Pet* pet : now.everybody()) {
            now.pose(*pet, PetAction::Crouch, Mood::Grumpy, 11.5f);
            pet->sweat = 0.55f;
            const float before = pet->x;
            // The pets face each other, so minus `facing` puts each on its own side; the facings
            // must be set before this.
            glide(pet->x, middle - half * pet->facing, 130 * now.dt);
            const float moved = pet->x - before;
            if (std::fabs(moved) > 0.2f && now.chance(18)) now.puffs(pet->x, 2, std::copysign(55.0f, -moved), 1);
        }

        const Vec2 from = now.mouth(now.a, -2, 2);
        const Vec2 to = now.mouth(now.b, -2, 2);
        now.a.look_at = to;
        now.b.look_at = from;
        Prop& scarf = now.thing(scarf_prop);
        // Built anew each frame, as both mouths move: the prop itself is held at a's and stores
        // b's as its other end. The shaking grows from 1.8 to 3.3 px.
        scarf.thing = stage::TautScarf{to, (1.8f + 1.5f * tired) * std::sin(38 * t)};
        now.hold(scarf, from);
        // Comes last, because `tear` takes away the prop that `scarf` refers to.
        if (t >= tug_time) tear(now, (from + to) * 0.5f);
    }

    void tear(Moment& now, Vec2 middle) {
        now.take_away(scarf_prop);
        middle.x = now.inside(middle.x, 40);
        for (const uint32_t number : {a_half, b_half}) {
            const float side = number == a_half ? -dir : dir;
            const stage::LooseScarf half{.length = 0.5f, .ripple = number == a_half ? 1.7f : 3.4f};
            Prop& scarf = now.add(number, half, middle.x + 8 * side, now.ground_y - middle.y);
            scarf.vx = 48 * side;
            scarf.vy = -125;
            scarf.spin = 4.2f * side;
        }
        now.puffs(middle.x, now.ground_y - middle.y, 0, 6);
        for (Pet* pet : now.everybody()) {
            pet->vx = -105 * pet->facing;
            pet->vy = -215;
            pet->mood = Mood::Startled;
            pet->sweat = 0;
        }
        now.play(SoundCue::Boop);
        next();
    }

    void tumble(Moment& now) {
        bool both_down = true;
        for (Pet* pet : now.everybody()) {
            // Without the first 0.1 s, a pet that has barely left the ground could count as landed
            // and lose its speed.
            const bool down = t > 0.1f && now.is_down(*pet);
            both_down &= down;
            if (down) pet->vx = 0;
            pet->x = now.inside(pet->x, 40);
            now.pose(*pet, down ? PetAction::Roll : PetAction::Hop, Mood::Startled, down ? 6.5f : 8);
            pet->look_at.reset();
        }
        if (both_down && t >= 1.35f) next();
    }

    void look_at_halves(Moment& now) {
        const float middle = (now.a.x + now.b.x) / 2;
        now.a.facing = dir;
        now.b.facing = -dir;
        for (Pet* pet : now.everybody()) {
            now.pose(*pet, PetAction::Rest, Mood::Startled, 1.5f);
            now.look(*pet, middle, 8);
        }
        if (t < 0.9f) return;
        now.play(SoundCue::SnowThump);
        next();
    }

    void make_up(Moment& now) {
        enum { hug };
        const float middle = now.inside((now.a.x + now.b.x) / 2, 65);
        glide(now.a.x, now.inside(middle - 24 * dir, 50), 90 * now.dt);
        glide(now.b.x, now.inside(middle + 24 * dir, 50), 90 * now.dt);
        now.a.facing = dir;
        now.b.facing = -dir;
        now.look(now.a, now.b.x, 22);
        now.look(now.b, now.a.x, 22);
        for (Pet* pet : now.everybody()) now.cheer(*pet, 8);
        wear_halves(now);
        if (t >= 0.55f && once(hug)) now.play(SoundCue::SnowThump);
        if (t < 1.4f) return;
        // Heads for the side with more room: a middle at 150 on a stage 400 wide gives 1, to the
        // right. It has to be set before `walk_off` starts.
        walk_dir = middle < now.width / 2 ? 1.0f : -1.0f;
        next();
    }

    void wear_halves(Moment& now) const {
        wear(now, a_half, now.a);
        wear(now, b_half, now.b);
    }

    void walk_off(Moment& now) {
        enum { happy };
        // Whoever is farther along the way leads: a at 100 and b at 148 with `walk_dir` 1 give
        // -48, so b goes first and a follows 54 px behind.
        const bool a_leads = (now.a.x - now.b.x) * walk_dir >= 0;
        Pet& leader = a_leads ? now.a : now.b;
        Pet& other = a_leads ? now.b : now.a;
        leader.x = now.inside(leader.x + 56 * walk_dir * now.dt, 44);
        glide(other.x, now.inside(leader.x - 54 * walk_dir, 44), 68 * now.dt);
        // Of each three beats of about 0.45 s one is a smile and two are laughs: 1 s gives 2.2, so
        // beat 2, a smile.
        const bool smiles = to_whole<int>(2.2f * t) % 3 == 2;
        for (Pet* pet : now.everybody()) {
            pet->facing = walk_dir;
            pet->look_at.reset();
            now.pose(*pet, PetAction::Hop, smiles ? Mood::Content : Mood::Laughing, 10.5f);
        }
        wear_halves(now);
        if (t >= 0.45f && once(happy)) {
            for (const float x : {-14.0f, 0.0f, 14.0f}) now.heart((now.a.x + now.b.x) / 2 + x, 42);
        }
        if (t >= 2.5f) next();
    }
};

}  // namespace

std::unique_ptr<Scene> make_scarf_tug(const Opening& opening) {
    return std::make_unique<ScarfTug>(opening);
}
