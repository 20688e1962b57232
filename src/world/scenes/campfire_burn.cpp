/*
 * Plays a scene at a campfire: both pets hold sticks over the flames, b falls asleep, its
 * marshmallow flares up and drives it back, and a leaps across the fire to share its own. The
 * stages run in the order of stages(), with t counted from the start of each. gather() lays the
 * fire and both sticks and flare_up() adds the charred bit, so the later stages depend on those
 * two having run. Held things don't follow a pet by themselves: stages aim the sticks and call
 * wear_char() frame after frame. Distances are multiplied by side, which mirrors the scene when b
 * stands on the left.
 */
#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <array>
#include <cmath>

// Two roast marshmallows. One nods off until its own burns, and the other leaps over the fire to share.

namespace {

enum : uint32_t { fire_prop, a_stick, b_stick, char_prop, flash_prop };

struct CampfireBurn final : StagedScene<CampfireBurn> {
    static constexpr Gait gait{.rate = 8, .cap = 2.4f, .snap = true};

    float side = 1;  // from a to b
    float fire_x = 0;
    float a_seat = 0;
    float b_seat = 0;
    // a uses the same spot later: it lands here in make_sure()'s leap, when b has long moved 44 px
    // further out to b_refuge.
    float lean_x = 0;  // where b slumps to
    float b_refuge = 0;
    float run_up_x = 0;

    static auto stages() {
        using S = CampfireBurn;
        return std::array{&S::gather, &S::roast, &S::nod_off, &S::burn, &S::make_sure, &S::leap_the_fire, &S::share};
    }

    explicit CampfireBurn(const Opening& opening) : StagedScene(opening) {
        side = opening.b_x() < opening.a_x() ? -1.0f : 1.0f;
        // With a margin of 140 px, b_refuge at 84 px from the fire, the outermost place, still has
        // 56 px to spare.
        fire_x = opening.inside((opening.a_x() + opening.b_x()) / 2, 140);
        a_seat = fire_x - 52 * side;
        b_seat = fire_x + 52 * side;
        lean_x = fire_x + 40 * side;
        b_refuge = fire_x + 84 * side;
        run_up_x = fire_x - 42 * side;
    }

    void prepare(Moment& now) {
        for (Pet* pet : now.everybody()) pet->snow_on_head = 0;
    }

    stage::Campfire& fire(Moment& now) const { return now.thing(fire_prop).as<stage::Campfire>(); }
    Vec2 above_fire(const Moment& now, float towards_b, float height) const {
        return {fire_x + towards_b * side, now.ground_y - height};
    }

    void gather(Moment& now) {
        const bool a_there = now.hurry(now.a, {a_seat, side}, 155);
        const bool b_there = now.hurry(now.b, {b_seat, -side}, 155);
        if (a_there) now.a.action = PetAction::Attend;
        if (b_there) now.b.action = PetAction::Attend;
        now.a.mood = Mood::Content;
        now.b.mood = Mood::Curious;
        for (Pet* pet : now.everybody()) now.look(*pet, fire_x, 12);
        // When patience runs out, the scene goes on with whoever is missing; sit() then slides
        // them to their seats.
        if (!(a_there && b_there) && t < patience) return;

        now.lay(fire_prop, stage::Campfire{}, fire_x).fade_delay = 0.8f;
        now.add(a_stick, stage::RoastingStick{}, now.a.x, 0);
        now.add(b_stick, stage::RoastingStick{}, now.b.x, 0);
        // Both sticks are aimed in the frame they are added, so they don't show up unheld. Time 1
        // puts a's tip at a height of about 16.1, and roast() goes on from 16, so there is no
        // visible jump.
        toast(now, 1);
        hold_stick(now, b_stick, now.b, above_fire(now, 5, 15), {16, 34});
        now.play(SoundCue::Whoosh);
        next();
    }

    void hold_stick(Moment& now, uint32_t stick, const Pet& pet, Vec2 tip, Span length) const {
        now.aim(now.thing(stick), now.mouth(pet, -2.2f, 2), tip, length);
    }

    void sit(Moment& now, Pet& pet, Spot seat, Mood mood, float pace) const {
        // Slides to the seat at no more than 60 px/s. That is enough for b's slump in nod_off(),
        // 12 px in 1.9 s.
        glide(pet.x, seat.x, 60 * now.dt);
        pet.facing = seat.facing;
        now.pose(pet, PetAction::Attend, mood, pace);
    }

    // `time` runs on across roast() and nod_off(), so that the bobbing of the stick doesn't jump
    // between the two. The change to laughing at 1.35 falls 0.2 s into nod_off(), just when the
    // marshmallow turns golden.
    void toast(Moment& now, float time) {
        sit(now, now.a, {a_seat, side}, time < 1.35f ? Mood::Content : Mood::Laughing, 4.8f);
        now.look(now.a, fire_x - 4 * side, 16);
        hold_stick(now, a_stick, now.a, above_fire(now, -6, 16 - 1.6f * std::sin(3.2f * time)), {18, 30});
    }

    static void lean(Pet& pet, float tilt, float forward, float down) {
        pet.scene_overlay = {PoseOverlayKind::Lean, 0, tilt, forward, down};
    }

    void roast(Moment& now) {
        toast(now, t);
        sit(now, now.b, {b_seat, -side}, Mood::Drowsy, 1.8f);
        // Cutting off the negative half of the sine makes b nod forward and come back up, but not
        // tip backwards.
        lean(now.b, 0.18f * std::max(std::sin(3.4f * t), 0.0f), 0.14f, 0.05f);
        now.look(now.b, fire_x, 10);
        hold_stick(now, b_stick, now.b, above_fire(now, 6, 15 - 0.8f * std::sin(2.2f * t)), {16, 34});
        if (t >= 1.15f) next();
    }

    // Its stick sinks into the fire.
    void nod_off(Moment& now) {
        enum { golden, aflame };
        // roast() ended at 1.15 s, so a's movement is taken up from there.
        toast(now, t + 1.15f);
        if (t >= 0.2f && once(golden)) {
            now.thing(a_stick).as<stage::RoastingStick>().roast = Roast::Toasted;
            now.a.show_emote(EmoteKind::Heart, 0, 1.8f);
        }
        const float asleep = clamp_to(t / 1.9f, 0, 1);
        const float sunk = clamp_to(t / 2.2f, 0, 1);
        sit(now, now.b, {b_seat + (lean_x - b_seat) * asleep, -side}, t < 1.05f ? Mood::Drowsy : Mood::Asleep, 1.1f);
        lean(now.b, 0.44f * asleep, 0.78f * asleep, 0.22f * asleep);
        now.look(now.b, fire_x, 10);
        // Continues the sway of roast() from the same phase and fades it out as the stick sinks.
        // At 2.2 s the tip is right over the fire at a height of 8.5, down from about 15.
        const float sway = 0.8f * (1 - sunk) * std::sin(2.2f * (t + 1.15f));
        hold_stick(now, b_stick, now.b, above_fire(now, 6 - 6 * sunk, 15 - 6.5f * sunk - sway), {16, 34});
        if (t >= 1.8f && once(aflame)) now.thing(b_stick).as<stage::RoastingStick>().roast = Roast::Burning;
        if (t < 2.55f) return;
        flare_up(now);
        next();
    }

    void flare_up(Moment& now) const {
        constexpr Fountain sparks{12, 0.28f, 0.1f, 0.733f, 80, 120, 10, 6};
        constexpr Fountain embers{6, 0.3f, 0.15f, 0.583f, 40, 60, 8, 0};
        SceneContext& context = now.context;
        const Vec2 place = above_fire(now, 4, 14);
        spout(context, sparks, place.x, place.y, [&](float x, float y, float vx, float vy, size_t) {
            context.particles.push_back(spawn_confetti(x, y, vx, vy));
        });
        spout(context, embers, place.x, place.y - 2,
              [&](float x, float y, float vx, float vy, size_t) { add_snow(context, x, y, vx, vy - 20); });
        now.flash(flash_prop, place.x, 14, 0.25f);
        now.play(SoundCue::SnowThump);
        now.play(SoundCue::Pop);

        // From here on the stick flies freely, spinning towards b's side. It must not be aimed at
        // b's mouth any more, and the later stages move a_stick alone.
        Prop& stick = now.thing(b_stick);
        stick.as<stage::RoastingStick>().roast = Roast::Charred;
        stick.pinned = false;
        stick.vx = 24 * side;
        stick.vy = -120;
        stick.spin = 5.2f * side;
        stick.fade_delay = 3.2f;

        // b is thrown from lean_x to its refuge, 44 px in 0.426 s. Its slumped pose has to be
        // cleared, as the overlay would otherwise stay on.
        hop_to(now.b, b_refuge, -145, 0.426f);
        now.b.scene_overlay = {};
        now.b.breath_left = 0.85f;
        now.b.big_breath = false;
        now.b.show_emote(EmoteKind::Exclaim, 0, 1.4f);
        now.a.show_emote(EmoteKind::Exclaim, 0, 0.9f);
        // A stick of length 0 leaves just the charred marshmallow, which wear_char() then keeps on
        // b's face.
        now.add(char_prop, stage::RoastingStick{.roast = Roast::Charred, .length = 0}, now.b.x, 0);
        wear_char(now);
    }

    // A charred bit sticks to its face.
    void wear_char(Moment& now) const {
        // Looked up with find() because share() lets the bit fade; when it is gone, there is
        // nothing to hold.
        if (Prop* bit = now.find(char_prop)) now.hold(*bit, now.mouth(now.b, -3.8f, 1.4f));
    }

    void burn(Moment& now) {
        const float calmed = clamp_to(t / 0.75f, 0, 1);
        // The blaze falls from 1.15 to 0.85 in 0.75 s. The next two stages leave the fire alone,
        // and share() starts from the same 0.85.
        fire(now).flame = 1.15f - 0.3f * calmed;
        fire(now).smoke = calmed < 1 ? 1 - 0.65f * calmed : 0.25f;
        sit(now, now.a, {a_seat, side}, t < 0.9f ? Mood::Startled : Mood::Curious, 3);
        now.look(now.a, now.b.x, 20);
        lift_stick(now, {14, -14}, {16, 24});

        Pet& burnt = now.b;
        // b has only just taken off, so the first 0.15 s don't count as landed.
        const bool down = t >= 0.15f && now.is_down(burnt);
        if (down) {
            burnt.vx = 0;
            burnt.sweat = 1;
            const bool there = now.walk(burnt, {b_refuge, -side}, 120);
            now.pose(burnt, there ? PetAction::Attend : PetAction::Walk, t < 0.85f ? Mood::Startled : Mood::Grumpy,
                     1.8f);
        } else {
            burnt.sweat = 1.2f;
            now.pose(burnt, PetAction::Wobbling, Mood::Startled, 14);
        }
        // Set after walk(), so that b keeps its eyes on the fire even while it is still moving.
        burnt.facing = -side;
        now.look(burnt, fire_x + 18 * side, 4);
        wear_char(now);
        if (t < 2.2f || !down) return;
        now.thing(b_stick).fading = true;
        next();
    }

    // Out of the fire, `way` towards b.
    void lift_stick(Moment& now, Vec2 way, Span length) const {
        const Vec2 mouth = now.mouth(now.a, -2.2f, 2);
        // Negative y points up: {14, -14} holds the stick at 45 degrees, away from a and towards
        // b.
        now.aim(now.thing(a_stick), mouth, mouth + Vec2{way.x * side, way.y}, length);
    }

    void sulk(Moment& now, Mood mood, float sweat, float pace) const {
        sit(now, now.b, {b_refuge, -side}, mood, pace);
        now.b.sweat = sweat;
        // a's height above the ground is part of the target, so b's gaze follows the leap.
        now.look(now.b, now.a.x, now.ground_y - now.a.y + 18);
        wear_char(now);
    }

    void make_sure(Moment& now) {
        enum { has_an_idea };
        sulk(now, Mood::Grumpy, 0.9f, 1.6f);
        // From a's seat to the run-up is 10 px, about 0.1 s at this speed, so a is in place well
        // before it takes off at 0.9 s.
        now.walk(now.a, {run_up_x, side}, 110);
        now.a.mood = Mood::Content;
        now.a.anim_clock += 4.5f * now.dt;
        now.look(now.a, now.b.x, 20);
        if (t >= 0.45f && once(has_an_idea)) now.a.show_emote(EmoteKind::Heart, 0, 1.2f);
        lift_stick(now, {14, -14}, {16, 22});
        if (t < 0.9f) return;
        // 82 px across the fire. Height and time belong together: 2 * 260 / 0.7647 is 680, just as
        // 2 * 145 / 0.426 is about 680 for b's jump.
        hop_to(now.a, lean_x, -260, 0.7647f);
        now.play(SoundCue::Whoosh);
        next();
    }

    void leap_the_fire(Moment& now) {
        // Just before a lands, after about 0.76 s.
        const bool sees_it = t >= 0.75f;
        sulk(now, sees_it ? Mood::Startled : Mood::Grumpy, sees_it ? 0 : 0.7f, 2.5f);
        const bool down = t > 0.35f && now.is_down(now.a);
        if (down) now.a.vx = 0;
        now.pose(now.a, down ? PetAction::Attend : PetAction::Hop, Mood::Content, 10);
        now.a.facing = side;
        now.look(now.a, now.b.x, 20);
        lift_stick(now, {16, -8}, {14, 22});
        if (t >= 1.25f && down) next();
    }

    void share(Moment& now) {
        enum { shares };
        sulk(now, t < 0.7f ? Mood::Chewing : Mood::InLove, 0, 5.2f);
        sit(now, now.a, {lean_x, side}, Mood::InLove, 5);
        now.look(now.a, now.b.x, 20);
        if (once(shares)) {
            now.show(EmoteKind::Heart, 2.25f);
            now.play(SoundCue::Arpeggio);
        }
        // The stick begins to fade at 0.8 s and the charred bit at 1 s, while the stage lasts 2.25
        // s, so both may be gone before its end.
        if (Prop* stick = now.find(a_stick)) {
            now.aim(*stick, now.mouth(now.a, -2.2f, 2), now.mouth(now.b, 5, 2), {10, 24});
            stick->fading = t >= 0.8f;
        }
        // The fire goes out between 1.05 and 2.05 s, and smoke rises from 0.25 to 0.8 in its
        // place.
        const float gone_out = clamp_to(t - 1.05f, 0, 1);
        fire(now).flame = 0.85f * (1 - gone_out);
        fire(now).smoke = 0.25f + 0.55f * gone_out;
        if (Prop* bit = now.find(char_prop)) bit->fading = t >= 1;
        if (t >= 2.25f) next();
    }
};

}  // namespace

std::unique_ptr<Scene> make_campfire_burn(const Opening& opening) {
    return std::make_unique<CampfireBurn>(opening);
}
