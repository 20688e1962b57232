/*
 * Takes two pets through fishing at a hole in the ice: they line up on one side of it, a in front
 * and b behind, are dragged forward, haul out a boot and are thrown back, and at last a fish leaps
 * to a. The constructor derives their places from hole_x and dir, so the scene also plays in
 * mirror image. Line, boot and fish are props that a stage either places anew in each tick or lets
 * fly by themselves. The turn comes in land_boot, where the line is let go and both pets leave the
 * ground.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <array>
#include <cmath>

// Two fish through a hole in the ice. What bites is so heavy that both must pull: an old boot, which knocks them over.
// Then a fish leaps out by itself.

namespace {

enum : uint32_t { hole_prop, line_prop, a_groove, b_groove, boot_prop, sparkle_prop, fish_prop };

struct FishingBootSurprise final : StagedScene<FishingBootSurprise> {
    static constexpr Gait gait{.rate = 8, .cap = 2.5f, .snap = true};

    // Of one of them.
    struct Places {
        // The drag brings each pet 18 nearer to the hole, from fish_x to pull_x; land_x lies
        // farther back than either, where the jolt of the boot throws it.
        float fish_x = 0;
        float pull_x = 0;
        float land_x = 0;
    };

    float dir = 1;  // to the hole
    float hole_x = 0;
    Places a_places;
    Places b_places;
    float splash_time = 0;
    float heart_time = 0;

    static auto stages() {
        using S = FishingBootSurprise;
        return std::array{&S::walk_up, &S::wait_for_bite, &S::pull, &S::tumble, &S::watch_fish_leap, &S::celebrate};
    }

    // More room is on the side where both stand.
    explicit FishingBootSurprise(const Opening& opening) : StagedScene(opening) {
        constexpr float room = 192;
        constexpr float other_room = 72;
        const float width = opening.width();
        dir = opening.b_x() < opening.a_x() ? -1.0f : 1.0f;
        // The room of 192 covers the landing place of b, 152 from the hole, and the margin of 36.
        // In a width of 1000 with dir 1, hole_x lies between 192 and 928. Below a width of about
        // 295 the 0.65 takes over from the 192.
        const float left = std::min(dir > 0 ? room : other_room, 0.65f * width);
        hole_x = clamp_to((opening.a_x() + opening.b_x()) / 2, left, width - (dir > 0 ? other_room : room));
        const auto before_hole = [&](float way) { return opening.inside(hole_x - way * dir, 36); };
        a_places = {before_hole(68), before_hole(50), before_hole(94)};
        b_places = {before_hole(120), before_hole(102), before_hole(152)};
    }

    void prepare(Moment& now) {
        for (Pet* pet : now.everybody()) pet->snow_on_head = 0;
    }

    static void lean(Pet& pet, float tilt, float forward, float down) {
        pet.scene_overlay = {PoseOverlayKind::Lean, 0, tilt, forward, down};
    }

    void walk_up(Moment& now) {
        enum { begins };
        if (once(begins)) now.lay(hole_prop, stage::FishingHole{}, hole_x).fade_delay = 0.4f;
        const bool a_there = now.hurry(now.a, {a_places.fish_x, dir}, 155);
        const bool b_there = now.hurry(now.b, {b_places.fish_x, dir}, 155);
        if (a_there) now.a.action = PetAction::Attend;
        if (b_there) now.b.action = PetAction::Attend;
        now.a.mood = Mood::Content;
        now.b.mood = Mood::Curious;
        for (Pet* pet : now.everybody()) now.look(*pet, hole_x, 4);
        if (!(a_there && b_there) && t < patience) return;

        now.a.show_emote(EmoteKind::Fish, 0, 1.85f);
        now.b.show_emote(EmoteKind::Fish, 0, 1.65f);
        now.add(line_prop, stage::RoastingStick{}, now.a.x, 0);
        cast_line(now, 10, 4, {24, 56});
        stir_water(now, 0.7f);
        now.play(SoundCue::Pip);
        next();
    }

    // From a's mouth to the float, so far this side of the middle and so high.
    void cast_line(Moment& now, float before, float height, Span length) const {
        // Has to be repeated in each tick while the line is out, since both the mouth of a and the
        // float move.
        now.aim(now.thing(line_prop), now.mouth(now.a, -2, 1.8f), {hole_x - before * dir, now.ground_y - height},
                length);
    }

    void stir_water(Moment& now, float glint) const {
        auto& hole = now.thing(hole_prop).as<stage::FishingHole>();
        // Raises the values but does not lower them, so a weak stir does not cut short the ripple
        // of a strong one.
        hole.ring = std::max(hole.ring, 0.95f);
        hole.glint = std::max(hole.glint, glint);
    }

    // `spread` aside and `lift` up, px/s.
    void splash(Moment& now, float before, float height, int count, float spread, float lift) const {
        constexpr float gravity = 736;  // of drops
        const auto chance = [&] { return scene_rand(now.context); };
        for (int i = 0; i < count; ++i) {
            // Runs evenly from -1 to 1 over the drops; the division needs a count of at least 2.
            const float side = 2 * static_cast<float>(i) / static_cast<float>(count - 1) - 1;
            const float vx = spread * side + 32 * (chance() - 0.5f);
            const float vy = -(1 - 0.25f * side * side) * (0.55f + 0.55f * chance()) * lift;
            const float x = hole_x - before * dir + 6 * side + 4 * (chance() - 0.5f);
            Particle drop = spawn_streak(x, now.ground_y - height - 3 * chance(), vx, vy);
            drop.size = 1.6f + 1.4f * chance();
            // Twice the upward speed over gravity is the time until the drop is back at its
            // starting height. With lift 145, side 0 and chances of 0.5, vy is about -120, and the
            // drop lives 0.33 s instead of 0.56 s.
            drop.life = std::min(0.42f + 0.28f * chance(), -2 * vy / gravity);  // until it is back in the water
            now.context.particles.push_back(drop);
        }
    }

    void wait_for_bite(Moment& now) {
        enum { bites };
        const bool bitten = t >= 1.65f;
        now.pose(now.a, PetAction::Attend, bitten ? Mood::Startled : t < 1.05f ? Mood::Laughing : Mood::Content, 4.5f);
        now.pose(now.b, PetAction::Attend, bitten ? Mood::Startled : Mood::Curious, 3.8f);
        lean(now.b, 0.14f, 0.24f, 0);
        for (Pet* pet : now.everybody()) now.look(*pet, hole_x - 10 * dir, 4);

        const float bob = std::sin(2.8f * t);
        auto& hole = now.thing(hole_prop).as<stage::FishingHole>();
        // Starts a new ripple when the float dips deepest, and only if the last one has almost
        // died away, so that one dip does not restart it in each tick.
        if (!bitten && bob > 0.82f && hole.ring < 0.22f) hole.ring = 0.68f;
        if (bitten && once(bites)) {
            splash(now, 10, 2, 5, 65, 85);
            stir_water(now, 0.75f);
            now.play(SoundCue::SnowThump);
        }
        // While calm the height swings between 1.6 and 6.4; after the bite it jerks between 3 and
        // -1.4, at times below ground level.
        cast_line(now, 10, 4 - (bitten ? 3.2f + 2.2f * std::sin(24 * t) : 2.4f * bob), {22, 56});
        if (t < 2.25f) return;

        // The grooves exist only in snowy weather, which is why pull looks them up with find() and
        // checks for null.
        if (now.a.weather == WeatherEffect::Snow) {
            now.lay(a_groove, stage::SnowTracks{}, a_places.fish_x).fade_delay = 0.5f;
            now.lay(b_groove, stage::SnowTracks{}, b_places.fish_x).fade_delay = 0.5f;
        }
        now.show(EmoteKind::Exclaim, 1.35f);
        now.play(SoundCue::SlideWhistle);
        next();
    }

    // First it drags them towards the hole, then they heave.
    void pull(Moment& now) {
        constexpr float dragged = 1.05f;
        enum { heaves };
        const bool heaving = t >= dragged;
        // Squared in drag, so the pull starts hard and eases off: at t = 0.525 left is 0.5, and a
        // quarter of the 18 remains.
        const float left = 1 - clamp_to(t / dragged, 0, 1);
        // One sine period over 1.3 s, made positive, gives two heaves, strongest at about 1.38 s
        // and 2.03 s. The stage ends at 2.35 s, just when the second has come to rest.
        const float heave = heaving ? std::fabs(std::sin(two_pi * clamp_to((t - dragged) / 1.3f, 0, 1))) : 0;
        const auto drag = [&](Pet& pet, const Places& places, uint32_t groove, float back) {
            const float x = places.pull_x + (places.fish_x - places.pull_x) * left * left;
            glide(pet.x, x - back * dir, 150 * now.dt);
            Prop* tracks = now.find(groove);
            // Signed, so the groove runs towards the hole for either dir. It stops growing once
            // they heave, as they then rock back and forth.
            if (tracks && !heaving) tracks->as<stage::SnowTracks>().length = pet.x - places.fish_x;
        };
        drag(now.a, a_places, a_groove, 6.5f * heave);
        drag(now.b, b_places, b_groove, heaving ? 7.5f * heave + 3 : 0);
        for (Pet* pet : now.everybody()) {
            pet->sweat = 1.4f;
            now.pose(*pet, PetAction::Crouch, heaving ? Mood::Grumpy : Mood::Startled, 13);
            now.look(*pet, hole_x, 2);
        }
        if (heaving) {
            lean(now.a, -0.22f - 0.12f * heave, -0.58f, 0.04f);
            lean(now.b, -0.26f - 0.14f * heave, -0.66f, 0.04f);
        } else {
            lean(now.a, 0.24f, 0.55f, 0);
            lean(now.b, 0.22f, 0.5f, 0);
        }
        if (t >= 1.55f && once(heaves)) now.play(SoundCue::Pip);
        if (now.every(splash_time, 0.18f)) {
            splash(now, 6, 2, 3, 55, 75);
            now.puffs(now.a.x - 4 * dir, 2, 40 * dir, 1);
            stir_water(now, 0.45f);
        }
        cast_line(now, 6, (heaving ? 7 : 2) - 2.2f * std::sin(32 * t), {20, 62});
        if (t < 2.35f) return;
        for (const uint32_t groove : {a_groove, b_groove}) {
            if (Prop* tracks = now.find(groove)) tracks->fading = true;
        }
        land_boot(now);
        next();
    }

    void land_boot(Moment& now) const {
        splash(now, 0, 3, 10, 115, 145);
        now.puffs(hole_x, 3, 0, 8);
        stir_water(now, 0.9f);
        now.play(SoundCue::Fling);
        now.play(SoundCue::Pop);

        Prop& line = now.thing(line_prop);
        // cast_line is not called after this, so the line is let go and flies off by its own speed
        // while it fades.
        line.pinned = false;
        line.fading = true;
        line.fade_delay = 0.25f;
        line.vx = -28 * dir;
        line.vy = -175;
        line.spin = -6.5f * dir;

        Prop& boot = now.add(boot_prop, stage::SoggyBoot{}, hole_x - 6 * dir, 9.5f);
        boot.vx = 34 * dir;
        boot.vy = -235;
        boot.angle = 0.25f;
        boot.spin = 8.4f * dir;
        boot.facing = -dir;
        boot.fade_delay = 0.8f;

        // Each last argument is twice the upward speed divided by 680: 350 / 680 = 0.5147 and 330
        // / 680 = 0.4853. Change speed and time together.
        hop_to(now.a, a_places.land_x, -175, 0.5147f);
        hop_to(now.b, b_places.land_x, -165, 0.4853f);
        for (Pet* pet : now.everybody()) {
            pet->sweat = 0;
            pet->scene_overlay = {};
        }
        now.a.show_emote(EmoteKind::Question, 0, 1.4f);
        now.flash(sparkle_prop, (a_places.land_x + b_places.land_x) / 2, 34, 0.85f);
    }

    // Head over heels, and shaking the snow off.
    void tumble(Moment& now) {
        enum { something_moves };
        const Prop& boot = now.thing(boot_prop);
        const auto recover = [&](Pet& pet, float land_x) {
            pet.facing = dir;
            pet.look_at = Vec2{boot.x, boot.y};
            // The first 0.15 s count as flight even if the pet still seems to be on the ground,
            // because it has only just jumped off.
            if (t < 0.15f || !now.is_down(pet)) return now.pose(pet, PetAction::Wobbling, Mood::Dizzy, 15);
            pet.vx = 0;
            glide(pet.x, land_x, 120 * now.dt);
            if (t < 1.55f) return now.pose(pet, PetAction::Roll, Mood::Dizzy, 7.5f);
            if (t < 2.25f) return now.pose(pet, PetAction::Shaking, Mood::Dizzy, 14);
            now.pose(pet, PetAction::Attend, Mood::Curious, 3.5f);
            now.look(pet, hole_x, 6);
        };
        recover(now.a, a_places.land_x);
        recover(now.b, b_places.land_x);
        if (t >= 2.25f && once(something_moves)) stir_water(now, 0.75f);
        if (t < 2.9f) return;

        Prop& fish = now.add(fish_prop, stage::Treat{TreatKind::Fish}, hole_x, 4);
        // Pinned, because watch_fish_leap and celebrate place it by hand in each tick.
        fish.pinned = true;
        fish.facing = -dir;
        splash(now, 0, 3, 6, 75, 105);
        stir_water(now, 0.85f);
        now.play(SoundCue::SnowThump);
        next();
    }

    void watch_fish_leap(Moment& now) {
        const float way = clamp_to(t / 0.85f, 0, 1);
        Prop& fish = now.thing(fish_prop);
        const Vec2 place = mix({hole_x, now.ground_y - 4}, paws(now), way);
        // A parabola on top of the straight way, 0 at both ends and 54 high in the middle, as 216
        // / 4 = 54. The end point is taken afresh in each tick, so the fish still meets a if it
        // moves.
        now.hold(fish, place - Vec2{0, 216 * way * (1 - way)});
        fish.angle = -0.55f * (1 - 2 * way) * dir;
        now.pose(now.a, PetAction::Attend, Mood::Startled, 4);
        now.pose(now.b, PetAction::Attend, Mood::Curious, 4);
        for (Pet* pet : now.everybody()) pet->look_at = Vec2{fish.x, fish.y};
        if (way < 1) return;
        now.show(EmoteKind::Heart, 2);
        now.heart((now.a.x + now.b.x) / 2, 44);
        now.play(SoundCue::Arpeggio);
        next();
    }

    Vec2 paws(const Moment& now) const { return now.mouth(now.a, 8.5f, 1); }

    void celebrate(Moment& now) {
        constexpr float fish_goes = 1.75f;
        constexpr float end_time = 2.3f;
        Prop& fish = now.thing(fish_prop);
        now.pose(now.a, PetAction::Attend, Mood::Laughing, 5);
        now.pose(now.b, PetAction::Hop, t < 1.15f ? Mood::Laughing : Mood::InLove, 8.5f);
        lean(now.a, -0.1f, 0, 0);
        now.hold(fish, paws(now));
        fish.angle = 0.14f * std::sin(6.5f * t);
        // Full until 1.75 s, then down to 0.02 and not to 0: the director removes props whose
        // alpha is 0.01 or less, and the fish is looked up in each tick to the end.
        fish.alpha = clamp_to((end_time - t) / (end_time - fish_goes), 0.02f, 1);
        now.look(now.a, fish.x, now.ground_y - fish.y + 6);
        now.look(now.b, now.a.x, 24);
        if (now.every(heart_time, 0.45f)) {
            now.heart((now.a.x + now.b.x) / 2 + 18 * (scene_rand(now.context) - 0.5f), 44);
        }
        // The fade_delay of 0.8 s given in land_boot is longer than the 0.55 s this stage still
        // lasts, so the boot can be looked up until the end.
        if (t >= fish_goes) now.thing(boot_prop).fading = true;
        if (t < end_time) return;
        now.take_away(fish_prop);
        next();
    }
};

}  // namespace

std::unique_ptr<Scene> make_fishing_boot_surprise(const Opening& opening) {
    return std::make_unique<FishingBootSurprise>(opening);
}
