/*
 * Plays a short scene in stages: the pets take places around one point, an igloo grows there step
 * by step, one pet looks in, and they celebrate while it fades. A stage runs frame after frame,
 * with t counting from its start, until it calls next(). The constructor settles igloo_x, from
 * which the places are measured. gather lays the prop that the later stages look up, so it has to
 * run before them.
 */
#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <array>
#include <cmath>

// Two or three build an igloo, block by block. One peeps in, and a light is burning there.

namespace {

constexpr uint32_t igloo_prop = 0;

struct IglooBuild final : StagedScene<IglooBuild> {
    static constexpr Gait gait{.rate = 8.2f};

    float igloo_x = 0;

    static auto stages() {
        using S = IglooBuild;
        return std::array{&S::gather, &S::build, &S::peep_in, &S::celebrate};
    }

    explicit IglooBuild(const Opening& opening) : StagedScene(opening) {
        widen_cast(*this, opening, 3, true);
        igloo_x = opening.inside(opening.width() / 2, 130);
    }

    stage::Igloo& igloo(const Moment& now) const { return now.thing(igloo_prop).as<stage::Igloo>(); }

    // True when everybody works at its place.
    bool work(Moment& now) const {
        // The first two stand on either side, 46 px to the left and 62 px to the right, facing
        // inwards. The third stands behind the first, and its entry goes unused in a cast of two.
        const std::array<Spot, 3> places{{{igloo_x - 46, 1}, {igloo_x + 62, -1}, {igloo_x - 78, 1}}};
        const bool block_sticks = t >= 1.12f && t < 1.42f;
        const std::array<Mood, 3> moods{Mood::Content, Mood::Cheeky, block_sticks ? Mood::Grumpy : Mood::Curious};
        bool all_there = true;
        for (size_t i = 0; i < cast.size(); ++i) {
            Pet& pet = now.member(i);
            const bool there = now.hurry(pet, places.at(i), 90);
            if (there) now.pose(pet, PetAction::Peer, moods.at(i), 11);
            pet.mood = moods.at(i);
            now.look(pet, igloo_x, 16);
            all_there &= there;
        }
        return all_there;
    }

    void gather(Moment& now) {
        // work() comes first in the condition, so the pets move in every frame. Once patience runs
        // out, the igloo is laid even if somebody is still on the way.
        if (!work(now) && t < patience) return;
        now.lay(igloo_prop, stage::Igloo{}, igloo_x);
        next();
    }

    void build(Moment& now) {
        work(now);
        // The clamp shows the first step at once, when t is still 0. Step 8 is reached before the
        // stage ends, as 3.1 / 0.36 is about 8.6.
        const auto steps = static_cast<uint8_t>(std::clamp(to_whole<int>(t / 0.36f), 1, 8));
        if (steps > igloo(now).steps) {
            igloo(now).steps = steps;
            igloo(now).since_step = 0.001f;
            now.play(SoundCue::SnowThump);
            now.puffs(igloo_x, 16, 0, 4);
        }
        if (t <= 3.1f) return;
        igloo(now).complete = true;
        now.play(SoundCue::Arpeggio);
        next();
    }

    void peep_in(Moment& now) {
        for (Pet* pet : now.everybody()) {
            if (pet == &now.a) continue;
            now.pose(*pet, PetAction::Rest, Mood::Laughing, 3);
            now.look(*pet, igloo_x, 12);
        }
        if (now.walk(now.a, {igloo_x - 22, 1}, 75)) now.a.action = PetAction::Crouch;
        now.a.mood = Mood::Curious;
        if (t > 1.2f) next();
    }

    void celebrate(Moment& now) {
        enum { begins, fades };
        if (once(begins)) now.show(EmoteKind::Heart, 1.2f);
        ease_to(now.a.x, igloo_x, 6, now.dt);
        now.a.facing = std::sin(2 * t) >= 0 ? 1.0f : -1.0f;
        now.pose(now.a, PetAction::Hop, Mood::InLove, 7.5f);
        for (size_t i = 1; i < cast.size(); ++i) {
            Pet& pet = now.member(i);
            // With a now in the middle, the others take the places at its sides that the first and
            // second had while building.
            const Spot place = i == 1 ? Spot{igloo_x - 46, 1} : Spot{igloo_x + 62, -1};
            if (now.walk(pet, place, 80)) now.pose(pet, PetAction::Hop, Mood::InLove, 8);
            pet.mood = Mood::InLove;
        }
        if (t > 2.2f && once(fades)) {
            now.thing(igloo_prop).fading = true;
            now.thing(igloo_prop).fade_delay = 1.2f;
        }
        if (t > 3) next();
    }
};

}  // namespace

std::unique_ptr<Scene> make_igloo_build(const Opening& opening) {
    return std::make_unique<IglooBuild>(opening);
}
