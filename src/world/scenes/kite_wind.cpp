/*
 * Plays a kite scene for two pets, a and b: a runs up with the kite, is lifted by the wind, b
 * grabs hold, both are dragged along until the line tears, and they tumble and run after the kite.
 * The constructor works out the positions on the stage, mirrored by dir and wind. While a holds
 * the line, fly() eases the shared point kite after a; once it is torn, sail() moves that point on
 * by itself. run_up has to add the kite prop before any stage calls fly().
 */
#include "base/num.h"
#include "base/vectors.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <array>
#include <cmath>

// One flies a kite. The wind lifts it off the ground, and the other holds on to it until the line tears.

namespace {

enum : uint32_t { kite_prop, furrow_prop };

// Where the kite flies from who holds it, and how it sways there.
struct Flight {
    // Measured from a towards the side the wind blows to; fly() multiplies it by wind, so one set
    // of numbers serves both directions.
    float ahead;
    float height;
    // The bob is in px to either side of the height, and its rate is in radians per second. With
    // height 72 and bob 3.5 the kite aims at 68.5 to 75.5 px above the ground.
    float bob;
    float bob_rate;
    float tilt;
    float swing;
    float swing_rate;
};

struct KiteWind final : StagedScene<KiteWind> {
    static constexpr Gait gait{.snap = true};

    float dir = 1;    // of the run-up
    float wind = -1;  // to the other side
    float launch_x = 0;
    float anchor_x = 0;  // where a holds the kite
    float watch_x = 0;
    float drift_x = 0;  // as far as the wind drags it
    // In stage coordinates, with y growing downwards. It goes on after the line has torn, so the
    // pets have something to look at even when the prop can't be found.
    Vec2 kite;
    float puff_time = 0;
    float flake_time = 0;
    bool snowy = false;  // they have tumbled into it

    static auto stages() {
        using S = KiteWind;
        return std::array{&S::line_up, &S::run_up, &S::hold_on,     &S::lift_off,  &S::grab,
                          &S::tug,     &S::tumble, &S::sit_in_daze, &S::shake_off, &S::chase_kite};
    }

    explicit KiteWind(const Opening& opening) : StagedScene(opening) {
        const float middle = opening.width() / 2;
        dir = opening.b_x() >= opening.a_x() ? 1.0f : -1.0f;
        wind = -dir;
        // On a stage 1000 px wide with dir = 1, a holds the kite at 500 + 115 = 615, starts its
        // run at 615 - 260 = 355 and is later dragged back towards 500 - 245 = 255. b watches from
        // 687, beyond the end of the run.
        anchor_x = clamp_to(middle + std::min(0.12f * opening.width(), 115.0f) * dir, 120, opening.width() - 120);
        launch_x = opening.inside(anchor_x - std::min(0.28f * opening.width(), 260.0f) * dir, 48);
        watch_x = opening.inside(anchor_x + 72 * dir, 52);
        drift_x = opening.inside(middle - std::min(0.26f * opening.width(), 245.0f) * dir, 72);

        // Signed along dir, so it is negative if a already stands past the anchor. From 140 to 300
        // px a can start where it is, and line_up is skipped: with the anchor at 615, a pet at 400
        // has 215 px to run.
        const float run_up = (anchor_x - opening.a_x()) * dir;
        if (run_up >= 140 && run_up <= 300) next();
    }

    void prepare(Moment& now) {
        // Written both ways from the flag, so a stage only has to change snowy to put the snow on
        // their heads or take it off.
        for (Pet* pet : now.everybody()) pet->snow_on_head = snowy ? 0.85f : 0;
    }

    void line_up(Moment& now) {
        now.a.mood = Mood::Content;
        const bool a_there = now.hurry(now.a, {launch_x, dir}, 175);
        come_and_watch(now, 150);
        now.look(now.b, now.a.x, 20);
        if (a_there || t > patience) next();
    }

    void come_and_watch(Moment& now, float speed) const {
        now.b.mood = Mood::Curious;
        if (now.hurry(now.b, {watch_x, -dir}, speed)) now.b.anim_clock += 2.4f * now.dt;
        // Set after hurry, so b keeps its eyes on the kite while it runs as well as when it
        // stands.
        now.b.look_at = kite;
    }

    void run_up(Moment& now) {
        enum { takes_kite };
        if (once(takes_kite)) {
            // fly() eases from this point, so it must be set before the first call. It matches the
            // place given to the new prop, 62 px above the ground, and the kite doesn't jump.
            kite = {now.a.x + 46 * wind, now.ground_y - 62};
            now.a.facing = dir;
            Prop& prop = now.add(kite_prop, stage::Kite{.line_end = line_end(now), .wind = wind}, kite.x, 62);
            prop.pinned = true;
            prop.angle = 0.28f * wind;
            now.a.show_emote(EmoteKind::Star, 0, 1.4f);
            now.play(SoundCue::Pip);
        }
        now.a.mood = Mood::Content;
        now.look(now.a, now.a.x + 40 * dir, 22);
        const bool there = now.walk(now.a, {anchor_x, dir}, 125);
        now.a.anim_clock += 5.2f * now.dt;
        come_and_watch(now, 120);
        fly(now, {50, 64, 4, 4.4f, 0.28f, 0.08f, 3.8f});
        // Up to here everything repeats in each frame. The turn into the wind and the little jump
        // happen just once, because next() follows.
        if (!there) return;
        now.a.facing = wind;
        now.a.vy = -105;
        now.play(SoundCue::Arpeggio);
        next();
    }

    static Vec2 line_end(const Moment& now) { return now.mouth(now.a, 0, 2); }

    // On its line, which a holds with its mouth.
    void fly(Moment& now, const Flight& flight) {
        Prop& prop = now.thing(kite_prop);
        const float height = flight.height - flight.bob * std::sin(flight.bob_rate * t);
        const float tilt = flight.tilt + flight.swing * std::sin(flight.swing_rate * t);
        // Easing lets the kite trail a little behind a, and it smooths the change when the next
        // stage passes other Flight values.
        ease_to(kite.x, now.a.x + flight.ahead * wind, 7.5f, now.dt);
        ease_to(kite.y, now.ground_y - height, 7.5f, now.dt);
        now.hold(prop, kite);
        ease_to(prop.angle, tilt * wind, 8, now.dt);
        prop.as<stage::Kite>().line_end = line_end(now);
    }

    void hold_on(Moment& now) {
        now.a.facing = wind;
        now.pose(now.a, t < 0.45f ? PetAction::Hop : PetAction::Rest, Mood::Content, 7);
        now.a.look_at = kite;
        come_and_watch(now, 120);
        fly(now, {44, 72, 3.5f, 4, 0.25f, 0.07f, 3.5f});
        if (t < 1.2f) return;
        now.play(SoundCue::Whoosh);
        now.a.show_emote(EmoteKind::Exclaim, 0, 0.95f);
        next();
    }

    // Flakes that the wind carries past the kite.
    void blow(Moment& now, float period, float behind, float spread) {
        // lift_off, grab and tug share flake_time, so the stream of flakes carries on from one to
        // the next, at a slightly different period.
        if (!now.every(flake_time, period)) return;
        const auto chance = [&] { return scene_rand(now.context); };
        // The flakes start upwind of the kite and overtake it, at 190 to 270 px per second with
        // the wind. Half the spread lies above it and half below.
        const Vec2 from = kite + Vec2{-behind * wind, (chance() - 0.5f) * spread};
        Particle& flake = add_flake(now.context, from.x, from.y, (190 + 80 * chance()) * wind, -30 + 24 * chance());
        flake.size = 2 + 1.4f * chance();
        flake.spin = 6 * wind;
    }

    // At first it only stands on its toes.
    void lift_off(Moment& now) {
        constexpr float tiptoe = 1.25f;
        enum { flies, worries };
        blow(now, 0.14f, 38, 34);
        if (t < tiptoe) {
            // Rises evenly from 0 to 5 px while a trembles around the anchor. The other branch
            // starts from the same 5 px.
            now.rise(now.a, 5 * t / tiptoe);
            now.a.x = anchor_x + 1.4f * std::sin(26 * t);
            now.pose(now.a, PetAction::LookUp, Mood::Startled, 5);
            now.a.sweat = 1;
        } else {
            if (once(flies)) now.play(SoundCue::Pip);
            // Falls from 1 to 0 in 0.9 s, and its square makes the rise quick at first and then
            // slower. At t = 1.7 it is 0.5, which gives 5 + 7.5 * 0.75, or about 10.6 px, before
            // the sway is added. The rise ends at 12.5 px.
            const float left = 1 - clamp_to((t - tiptoe) / 0.9f, 0, 1);
            now.rise(now.a, 5 + 7.5f * (1 - left * left) + 1.2f * std::sin(5.5f * t));
            dangle(now, now.inside(now.a.x + 20 * wind * now.dt, 90), 25, 0.85f);
        }
        now.a.facing = wind;
        now.a.look_at = kite;

        now.b.facing = wind;
        now.pose(now.b, PetAction::Rest, t > 1.35f ? Mood::Startled : Mood::Curious, 2.8f);
        now.watch(now.b, now.a);
        if (t > 1.35f && once(worries)) now.b.show_emote(EmoteKind::Exclaim, 0, 1.1f);
        fly(now, {42 + 3 * std::sin(5 * t), 78, 4, 6.5f, 0.36f, 0.12f, 7.5f});
        if (t >= 4.2f) next();
    }

    // In the air, its legs still running.
    void dangle(Moment& now, float x, float pace, float sweat) const {
        now.a.x = x;
        now.a.facing = wind;
        now.a.look_at = kite;
        now.a.sweat = sweat;
        now.pose(now.a, PetAction::Walk, Mood::Startled, pace);
    }

    // Where b is when it holds on to a from behind.
    float behind(const Moment& now, float margin) const {
        // The distance of b's hand from its middle, whichever way it faces, plus a gap of 24 px. b
        // then stands upwind of a with its hand stretched towards it.
        const float reach = std::fabs(now.hand(now.b).x - now.b.x) + 24;
        return now.inside(now.a.x - reach * wind, margin);
    }

    void grab(Moment& now) {
        blow(now, 0.16f, 40, 30);
        now.rise(now.a, 12 + 1.1f * std::sin(5.5f * t));
        dangle(now, now.inside(now.a.x + 18 * wind * now.dt, 85), 25, 0.8f);
        // The target moves, as a drifts on at 18 px per second. There is no time limit here, so
        // b's speed has to stay well above that drift.
        const bool there = now.hurry(now.b, {behind(now, 48), wind}, 175);
        now.b.facing = wind;
        now.b.mood = Mood::Grumpy;
        now.b.sweat = 0.55f;
        now.watch(now.b, now.a);
        fly(now, {44, 78, 4, 6.5f, 0.36f, 0.12f, 7.5f});
        if (!there) return;
        now.play(SoundCue::SnowThump);
        // The furrow is laid only when snow is falling, so tug has to look for it with find() and
        // must cope without it.
        const bool snow_lies = now.b.weather == WeatherEffect::Snow;
        if (snow_lies) now.lay(furrow_prop, stage::SnowTracks{}, now.b.x).fade_delay = 3;
        next();
    }

    // Together they are dragged on, b with its heels in the snow.
    void tug(Moment& now) {
        blow(now, 0.18f, 36, 32);
        // Signed along the wind, with 2 px to spare: when the wind blows to the left and drift_x
        // is 255, it becomes true at 257.
        const bool at_the_end = (now.a.x - drift_x) * wind >= -2;
        // Sinks from 14 to 8 px over 4.8 s, with a small sway on top; halfway, at 2.4 s, it is 11
        // px.
        now.rise(now.a, 14 - 6 * clamp_to(t / 4.8f, 0, 1) + 1.2f * std::sin(6.5f * t));
        float x = now.a.x;
        // The pull comes in gusts of 48 to 76 px per second. glide works on a copy because dangle
        // sets a's x itself.
        glide(x, drift_x, (62 + 14 * std::sin(5.2f * t)) * now.dt);
        dangle(now, x, 23, 0.7f);

        glide(now.b.x, behind(now, 38), 200 * now.dt);
        now.b.facing = wind;
        now.pose(now.b, PetAction::Wobbling, Mood::Grumpy, 5.5f);
        now.b.sweat = 0.7f;
        now.watch(now.b, now.a);
        // Signed, so the furrow reaches from where b first dug in towards the side it is dragged
        // to; it is negative in a wind to the left.
        if (Prop* furrow = now.find(furrow_prop)) furrow->as<stage::SnowTracks>().length = now.b.x - furrow->x;
        if (now.every(puff_time, 0.16f)) now.puffs(now.b.x + 4 * wind, 2, -48 * wind, 2);
        fly(now, {46, 80, 3.5f, 7, 0.38f, 0.12f, 8});
        // The struggle lasts at least 3.4 s, even if drift_x is reached early, and 4.8 s at most,
        // even if it isn't.
        if ((at_the_end && t >= 3.4f) || t >= 4.8f) tear_line(now);
    }

    void tear_line(Moment& now) {
        const Vec2 middle = mix(line_end(now), kite, 0.5f);
        // Two opposite pairs with the same 25 px per second upwards added: without it they would
        // be (51, 18) and (-51, -18), (-21, 41) and (21, -41).
        for (const Vec2 way : {Vec2{51, -7}, Vec2{-21, 16}, Vec2{-51, -43}, Vec2{21, -66}}) {
            add_flake(now.context, middle.x, middle.y, way.x, way.y).size = 2.8f;
        }
        Prop& prop = now.thing(kite_prop);
        prop.pinned = false;
        // A fresh Kite without a line_end replaces the one on the line. From the next stage on,
        // sail() moves it instead of fly().
        prop.thing = stage::Kite{.wind = wind};
        prop.vx = 98 * wind;
        prop.vy = -12;
        now.play(SoundCue::SnowThump);
        now.play(SoundCue::Whoosh);

        // rise() has held a up in the air until now. Giving the ground back lets it fall, which
        // tumble waits for with is_down. a is thrown on with the wind and b falls back against it.
        now.a.ground_override.reset();
        now.a.vx = 16 * wind;
        now.a.vy = -85;
        now.b.vx = -78 * wind;
        now.b.vy = -105;
        next();
    }

    // Free, it flies low as long as they look after it.
    void sail(Moment& now) {
        kite.x += 98 * wind * now.dt;
        ease_to(kite.y, now.ground_y - 134 + 6 * std::sin(2.8f * t), 3, now.dt);
        // The prop may be gone by now, hence find() and not thing(). The point kite has already
        // been moved by then.
        Prop* prop = now.find(kite_prop);
        if (!prop) return;
        prop->x = kite.x;
        prop->y = kite.y;
        prop->vy = 0;
        prop->angle = (0.42f + 0.14f * std::sin(4.5f * t)) * wind;
    }

    void tumble(Moment& now) {
        enum { a_lands, b_lands };
        sail(now);
        now.pose(now.a, PetAction::Sprawl, Mood::Startled, 10);
        now.pose(now.b, PetAction::Roll, Mood::Startled, 12);
        for (Pet* pet : now.everybody()) pet->look_at = kite;
        if (t > 0.14f && now.is_down(now.a) && once(a_lands)) {
            now.a.show_emote(EmoteKind::Exclaim, 0, 0.9f);
            now.play(SoundCue::Pop);
            fall_into_snow(now, now.a);
        }
        // b was standing on the ground when it was thrown back, so the short wait keeps the start
        // of its jump from counting as the landing.
        if (t > 0.18f && now.is_down(now.b) && once(b_lands)) fall_into_snow(now, now.b);
        // Both must have landed before the dizziness and the snow begin, whichever of them comes
        // down first.
        if (!happened(a_lands) || !happened(b_lands)) return;
        for (Pet* pet : now.everybody()) pet->dizzy_left = 2.2f;
        snowy = true;
        next();
    }

    void fall_into_snow(Moment& now, Pet& pet) const {
        pet.vx = 0;
        now.puffs(pet.x, 2, -32 * wind, 5);
    }

    void sit_in_daze(Moment& now) {
        enum { laugh };
        sail(now);
        now.look_at_each_other();
        // As long as the dizzy_left that tumble has set. After that the laughing starts and the
        // rest of it is cleared.
        if (t < 2.2f) {
            now.pose(now.a, PetAction::Sprawl, Mood::Dizzy, 4.5f);
            now.pose(now.b, PetAction::Roll, Mood::Dizzy, 5);
            return;
        }
        if (once(laugh)) {
            now.play(SoundCue::Arpeggio);
            now.heart((now.a.x + now.b.x) / 2, 34);
        }
        for (Pet* pet : now.everybody()) {
            pet->dizzy_left = 0;
            now.pose(*pet, PetAction::Roll, Mood::Laughing, 16);
        }
        if (t < 4.2f) return;
        now.play(SoundCue::Whoosh);
        next();
    }

    void shake_off(Moment& now) {
        sail(now);
        snowy = false;
        const bool snow_flies = now.every(puff_time, 0.18f);
        for (Pet* pet : now.everybody()) {
            pet->facing = wind;
            now.pose(*pet, PetAction::Shaking, Mood::Content, 30);
            if (snow_flies) now.puffs(pet->x, 18, 90 * (scene_rand(now.context) - 0.5f), 2);
        }
        if (t < 1.35f) return;
        now.show(EmoteKind::Exclaim, 0.9f);
        now.play(SoundCue::Pip);
        next();
    }

    // To the end of the stage.
    void chase_kite(Moment& now) {
        sail(now);
        // b stops 84 px short of a: at 1000 and 916 on a stage 1000 px wide with the wind to the
        // right, at 0 and 84 with the wind to the left. Whoever arrives first looks up until the
        // other is there or 3.65 s are over.
        const float end = wind > 0 ? now.width : 0;
        const bool a_there = now.shift(now.a, end, 155 * now.dt);
        const bool b_there = now.shift(now.b, end - 84 * wind, 145 * now.dt);
        now.pose(now.a, a_there ? PetAction::LookUp : PetAction::Walk, Mood::Laughing, 18.5f);
        now.pose(now.b, b_there ? PetAction::LookUp : PetAction::Walk, Mood::Content, 18);
        for (Pet* pet : now.everybody()) {
            pet->facing = wind;
            now.look(*pet, pet->x + 60 * wind, 60);
        }
        if ((a_there && b_there) || t >= 3.65f) next();
    }
};

}  // namespace

std::unique_ptr<Scene> make_kite_wind(const Opening& opening) {
    return std::make_unique<KiteWind>(opening);
}
