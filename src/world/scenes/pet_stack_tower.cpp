/*
 * Builds a tower of two or three pets under a star and lets it fall. The constructor sorts the
 * cast from the lowest to the top one and fills places in the same order, with a waiting place, a
 * height in the tower and a landing place for each; the stages read these by the same index. The
 * pets climb one after the other, sway together through stand_in_tower, and after a sneeze they
 * topple and cheer. gather adds the star that the stages up to topple look up, so it can't be left
 * out.
 */
#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <array>
#include <cmath>

// Two or three climb on each other's backs towards a star, the biggest at the bottom. Up there one has to sneeze, and
// the tower falls.

namespace {

enum : uint32_t { star_prop, sparkle_prop, glow_prop };

// How far the lowest, one between and the top one swing; in units of the sway.
struct Swing {
    float bottom;
    float middle;
    float top;
};

struct PetStackTower final : StagedScene<PetStackTower> {
    static constexpr Gait gait{.rate = 8.2f, .cap = 2.3f, .snap = true};

    // From the lowest up.
    struct Place {
        float wait_x = 0;
        // How far above the ground this one stands, the sum of the backs beneath it; 0 for the
        // lowest.
        float height = 0;  // in the tower
        float fall_x = 0;
    };

    float centre = 0;
    float star_height = 0;
    // Indexed by position in the sorted cast, not by the pet's index in the opening. With a cast
    // of two the last entry stays unused.
    std::array<Place, 3> places{};

    static auto stages() {
        using S = PetStackTower;
        return std::array{&S::gather, &S::climb, &S::sway, &S::sneeze, &S::shake, &S::topple, &S::cheer};
    }

    explicit PetStackTower(const Opening& opening) : StagedScene(opening) {
        widen_cast(*this, opening, 3);
        const std::vector<Pet>& pets = opening.pets;
        // The highest tower_rank comes first and goes to the bottom. Equal ranks are settled by
        // the lower index, so the same cast gives the same tower. All that follows depends on this
        // order.
        std::sort(cast.begin(), cast.end(), [&](size_t a, size_t b) {
            const int rank_a = opening.build(a).tower_rank;
            const int rank_b = opening.build(b).tower_rank;
            return rank_a != rank_b ? rank_a > rank_b : a < b;
        });

        float sum = 0;
        for (const size_t pet : cast) sum += pets[pet].x;
        centre = opening.inside(sum / static_cast<float>(cast.size()), 120);
        const auto beside = [&](float way) { return opening.inside(centre + way, 42); };
        // Each height builds on the one before: if the lowest back is 30 px high and the next 24,
        // the three stand at 0, 30 and 54.
        for (size_t i = 1; i < cast.size(); ++i) {
            places[i].height = places[i - 1].height + opening.build(cast[i - 1]).back_height;
        }
        const Pet& top = pets[cast.back()];
        // The star hangs 32 px above the head of the top one once the tower stands.
        star_height = places[cast.size() - 1].height + companion_profile(top.species).head_height + 32;

        if (cast.size() == 2) {
            places[0].fall_x = beside(-24);
            places[1].fall_x = beside(24);
            places[1].wait_x = beside(-48);
        } else {
            // Each waits on its own side.
            const float side = pets[cast[1]].x <= top.x ? -1.0f : 1.0f;
            places[0].fall_x = centre;
            places[1].fall_x = beside(-42);
            places[2].fall_x = beside(42);
            places[1].wait_x = beside(48 * side);
            places[2].wait_x = beside(-48 * side);
        }
        places[0].wait_x = centre;
    }

    Pet& top(const Moment& now) const { return now.member(cast.size() - 1); }
    // The 2 px leave room for a pet that stands practically in the centre: it faces right and
    // doesn't flicker between the two sides.
    void face_centre(Pet& pet) const { pet.facing = pet.x > centre + 2 ? -1.0f : 1.0f; }

    void gather(Moment& now) {
        enum { begins, all_here };
        if (once(begins)) {
            Prop& star = now.add(star_prop, stage::TowerStar{}, centre, star_height);
            star.pinned = true;
            star.fade_delay = 0.35f;
        }
        bool all_there = true;
        for (size_t i = 0; i < cast.size(); ++i) {
            Pet& pet = now.member(i);
            pet.mood = Mood::Curious;
            now.look(pet, centre, star_height);
            if (now.hurry(pet, {places[i].wait_x, 1}, 130)) {
                face_centre(pet);
                pet.action = PetAction::LookUp;
            } else {
                all_there = false;
            }
        }
        // The signal comes as soon as they are all here, or after 1.2 s for latecomers. The stage
        // lasts beyond 1.3 s even if everybody was in place from the start, and patience ends it
        // in any case.
        if ((all_there || t > 1.2f) && once(all_here)) {
            now.show(EmoteKind::Star, 1.3f);
            now.play(SoundCue::Arpeggio);
        }
        if ((all_there && t > 1.3f) || t > patience) next();
    }

    void climb(Moment& now) {
        constexpr float second_start = 0.95f;
        glide(now.a.x, centre, 200 * now.dt);
        now.a.facing = 1;
        now.pose(now.a, PetAction::Stand, Mood::Grumpy, 0);
        // The first climb takes 0.95 s and the second, one second long, starts just then, so its
        // `way` is negative until there is a back to stand on. With three they are up at 1.95 s
        // and the stage ends at 2.05.
        climb_up(now, 1, t / 0.95f, 18);
        if (cast.size() > 2) climb_up(now, 2, t - second_start, 24);
        for (Pet* pet : now.everybody()) now.look(*pet, centre, star_height);
        if (t >= (cast.size() > 2 ? 2.05f : 1.1f)) next();
    }

    // `way` from 0 to 1, in a bow of that height.
    void climb_up(Moment& now, size_t number, float way, float bow) {
        Pet& pet = now.member(number);
        const Place& place = places[number];
        if (way < 0) return now.pose(pet, PetAction::LookUp, Mood::Curious, 0);
        // Quick at first, slow towards the end: at way 0.5, `left` is 0.5 and `done` is 0.75. The
        // bow is at its highest there and back at 0 on arrival, so the pet ends exactly at its
        // height.
        const float left = 1 - std::min(way, 1.0f);
        const float done = 1 - left * left;
        // glide limits the step, so a pet that hadn't reached its waiting place runs there instead
        // of jumping.
        glide(pet.x, place.wait_x + (centre - place.wait_x) * done, 300 * now.dt);
        pet.facing = place.wait_x > centre ? -1.0f : 1.0f;
        now.rise(pet, place.height * done + bow * std::sin(pi * left));
        if (way < 1) return now.pose(pet, PetAction::Hop, Mood::Content, 9);
        now.pose(pet, number == 1 ? PetAction::Stand : PetAction::LookUp, Mood::Curious, 9);
        // The number, 1 or 2, serves as the flag, so each climber lands just once and presses down
        // the one below it as well.
        if (!once(static_cast<int>(number))) return;
        pet.squash = 0.55f;
        now.member(number - 1).squash = 0.45f;
        now.play(SoundCue::SnowThump);
    }

    // Everybody on the back of the one below, the top one `hop` px above it.
    void stand_in_tower(Moment& now, float way, Swing swing, float hop = 0) const {
        for (size_t i = 0; i < cast.size(); ++i) {
            Pet& pet = now.member(i);
            const bool on_top = &pet == &top(now);
            // The lowest is checked first, then the top one; in a cast of two nobody gets the
            // middle share.
            const float share = i == 0 ? swing.bottom : on_top ? swing.top : swing.middle;
            glide(pet.x, centre + share * way, 300 * now.dt);
            now.rise(pet, places[i].height + (on_top ? hop : 0));
        }
    }

    void sway(Moment& now) {
        enum { proud };
        // Only the upper half of the sine counts, so the top one hops, then rests for as long.
        const float hop = 5.5f * std::max(std::sin(4.5f * t), 0.0f);
        now.thing(star_prop).as<stage::TowerStar>().excitement = 0.9f;
        // The sway grows from 2.2 to 6.4 px in the two seconds. The top one takes all of it, the
        // lowest a fifth, about 1.3 px at the end, so the tower bends.
        stand_in_tower(now, std::sin(5.6f * t) * (2.1f * t + 2.2f), {0.2f, 0.58f, 1}, hop);
        for (Pet* pet : now.everybody()) now.pose(*pet, PetAction::Wobbling, Mood::Startled, 9.5f);
        // These lines come after the loop because they replace what it has set for everybody, for
        // the lowest and for the top one.
        now.a.mood = Mood::Grumpy;
        now.pose(top(now), hop > 1.5f ? PetAction::Hop : PetAction::LookUp, Mood::Curious, 0);
        now.look(top(now), centre, star_height);
        if (t > 0.65f && once(proud)) top(now).show_emote(EmoteKind::Star, 0, 1.1f);
        if (t >= 2) next();
    }

    void sneeze(Moment& now) {
        enum { sneezes };
        const bool holds_it = t < 0.5f;
        // A fine trembling while the sneeze is held back for half a second, then a wider shaking
        // once it is out.
        stand_in_tower(now, holds_it ? 1.4f * std::sin(28 * t) : 5.5f * std::sin(16 * t), {0.25f, 0.85f, 0.85f});
        for (Pet* pet : now.everybody()) {
            now.pose(*pet, PetAction::Wobbling, holds_it ? Mood::Curious : Mood::Startled, 11);
        }
        if (holds_it) now.pose(top(now), PetAction::Crouch, Mood::Grumpy, 0);
        if (!holds_it && once(sneezes)) blow(now, top(now));
        if (t < 1.1f) return;
        now.flash(sparkle_prop, centre + 14 * top(now).facing, places[cast.size() - 1].height + 24);
        now.play(SoundCue::Boop);
        next();
    }

    void blow(Moment& now, Pet& pet) const {
        const Vec2 nose = now.mouth(pet, 6, 0);
        pet.squash = 0.85f;
        pet.show_emote(EmoteKind::Exclaim, 0, 1);
        pet.beat_effect = BeatEffect{
            .kind = BeatEffectKind::PuffBurst, .x = nose.x, .y = nose.y, .facing = pet.facing, .length = 0.45f};
        // The nose is in stage coordinates, where y grows downwards, while puffs takes a height
        // above the ground; hence the subtraction.
        now.puffs(nose.x + 3 * pet.facing, now.ground_y - nose.y, 75 * pet.facing, 3);
        now.play(SoundCue::Pip);
        Prop& star = now.thing(star_prop);
        // The sneeze pushes the star 6 px above its place. From there sink_star brings it down in
        // shake and topple.
        star.y = now.ground_y - star_height - 6;
        star.as<stage::TowerStar>().excitement = 1;
    }

    void sink_star(Moment& now) const { ease_to(now.thing(star_prop).y, now.ground_y - 32, 2.2f, now.dt); }

    void shake(Moment& now) {
        stand_in_tower(now, 10.5f * std::sin(19 * t), {0.25f, 0.62f, 1});
        for (Pet* pet : now.everybody()) now.pose(*pet, PetAction::Wobbling, Mood::Startled, 13);
        sink_star(now);
        if (t >= 0.42f) next();
    }

    void topple(Moment& now) {
        enum { lands };
        constexpr std::array<PetAction, 3> landings{PetAction::Sprawl, PetAction::Roll, PetAction::Sprawl};
        const float way = clamp_to(t / 0.78f, 0, 1);
        // The square makes them drop fast at first: at way 0.5 only a quarter of the height is
        // left, plus 14 px from the bow. The sideways fall to fall_x uses the same share.
        const float left = (1 - way) * (1 - way);
        for (size_t i = 0; i < cast.size(); ++i) {
            Pet& pet = now.member(i);
            glide(pet.x, places[i].fall_x + (centre - places[i].fall_x) * left, 300 * now.dt);
            // The lowest stays on the ground throughout, and the others are put exactly on it at
            // the end.
            now.rise(pet, i == 0 || way >= 0.99f ? 0 : places[i].height * left + 14 * std::sin(pi * way));
            // The lowest goes down first, at 0.55 * 0.78, or about 0.43 s, and those above it at
            // about 0.59 s.
            const bool lies = way > (i == 0 ? 0.55f : 0.75f);
            now.pose(pet, lies ? landings.at(i) : PetAction::Wobbling, way <= 0.85f ? Mood::Startled : Mood::Laughing,
                     11);
        }
        sink_star(now);
        now.thing(star_prop).fading = true;
        if (way >= 0.95f && once(lands)) {
            for (Pet* pet : now.everybody()) pet->squash = 0.8f;
            now.puffs(centre, 3, 0, 8);
            now.play(SoundCue::Pop);
        }
        if (t < 0.86f) return;

        Prop& glow = now.lay(glow_prop, stage::WarmGlow{.glow = 0.85f}, centre);
        glow.fade_delay = 0.2f;
        now.play(SoundCue::Arpeggio);
        next();
    }

    void cheer(Moment& now) {
        enum { begins, hearts };
        for (size_t i = 0; i < cast.size(); ++i) {
            Pet& pet = now.member(i);
            now.rise(pet, 0);
            // Slower than the fall; it only covers what may still be missing to the landing place.
            glide(pet.x, places[i].fall_x, 100 * now.dt);
            face_centre(pet);
            const bool hops = &pet == &top(now) && t > 0.6f;
            now.pose(pet, hops ? PetAction::Hop : PetAction::LieAwake, Mood::InLove, 7.5f);
            now.look(pet, centre, 16);
        }
        if (once(begins)) now.show(EmoteKind::Heart, 1.5f);
        if (t >= 1.65f && once(hearts)) {
            rise_heart(now.context, centre - 11, now.ground_y - 34);
            rise_heart(now.context, centre + 11, now.ground_y - 38);
        }
        if (t > 1.85f) now.thing(glow_prop).fading = true;
        if (t >= 2.5f) next();
    }
};

}  // namespace

std::unique_ptr<Scene> make_pet_stack_tower(const Opening& opening) {
    return std::make_unique<PetStackTower>(opening);
}
