/*
 * Tells the story of a fir in six phases, from finding it to admiring it. One prop is the tree
 * throughout: its tilt and height change as it is carried and raised, and its baubles, lights and
 * star are switched on later. The sign `dir` mirrors the places up to the raising, so the same
 * offsets serve both directions; from the decorating on, places depend only on left and right of
 * tree_x.
 */
#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <array>
#include <cmath>

// Two or three carry in a fir that lies in the snow, plant it and decorate it. One hops up and puts the star on top.

namespace {

constexpr uint32_t tree_prop = 0;
// Radians, a little short of a quarter turn; `dir` gives it the side.
constexpr float lying = 1.48f;      // angle of the tree
constexpr float lying_height = 21;  // of its trunk, when its branches touch the ground
constexpr float between_two = 46;   // who stand in a row

struct TreeDelivery final : StagedScene<TreeDelivery> {
    static constexpr Gait gait{.rate = 8.2f, .cap = 2};

    float dir = 1;  // of the way that they carry it
    float tree_x = 0;
    float found_x = 0;

    static auto stages() {
        using S = TreeDelivery;
        return std::array{&S::gather, &S::carry, &S::stand_it_up, &S::decorate, &S::put_star_on, &S::admire};
    }

    explicit TreeDelivery(const Opening& opening) : StagedScene(opening) {
        widen_cast(*this, opening, 3, true);
        tree_x = opening.inside(opening.width() / 2, 150);
        // They carry it towards the middle from the side where the first one stands, and found_x
        // lies 165 back along that way.
        dir = opening.a_x() <= tree_x ? 1.0f : -1.0f;
        found_x = opening.inside(tree_x - 165 * dir, 116);  // there is room for all at its end
    }

    stage::DeliveryTree& tree(const Moment& now) const { return now.thing(tree_prop).as<stage::DeliveryTree>(); }

    // Places about the tree, to the left and to the right by turns.
    Spot beside_tree(size_t i, float nearest) const {
        // With nearest 38, members 0, 1 and 2 get tree_x - 38, tree_x + 38 and tree_x - 84, all
        // facing the tree.
        const float side = i % 2 == 0 ? -1.0f : 1.0f;
        return {tree_x + side * (nearest + between_two * static_cast<float>(i / 2)), -side};
    }

    void gather(Moment& now) {
        enum { lies_there };
        if (once(lies_there)) {
            Prop& prop = now.add(tree_prop, stage::DeliveryTree{.tilt = lying * dir}, found_x - 32 * dir, lying_height);
            prop.pinned = true;
            prop.alpha = 0.05f;
        }
        Prop& prop = now.thing(tree_prop);
        prop.alpha = std::min(prop.alpha + 2.5f * now.dt, 1.0f);

        // Offsets along the way: the leader ahead at the top, the second at the foot, the third
        // behind. With found_x 300 and dir 1 the foot lies at 268 and they stand at 334, 266 and
        // 220. at() throws for a fourth member, so keep this in step with the 3 given to
        // widen_cast.
        constexpr std::array<float, 3> places{34, -34, -80};
        bool all_there = true;
        for (size_t i = 0; i < cast.size(); ++i) {
            Pet& pet = now.member(i);
            pet.mood = Mood::Curious;
            now.look(pet, found_x, lying_height);
            // &= still calls hurry when somebody is late, so everyone keeps moving.
            all_there &= now.hurry(pet, {found_x + places.at(i) * dir, dir}, 105);
        }
        if (!all_there && t < patience) return;
        now.play(SoundCue::SnowThump);
        next();
    }

    // The first one leads, the others keep step.
    void carry(Moment& now) {
        Pet& leader = now.a;
        const bool there = now.walk(leader, {tree_x + 34 * dir, dir}, 56);
        const float stride = leader.anim_clock;
        // The same 68 that lay between the first two places in gather. The second carrier is moved
        // directly and takes over the leader's clock, so that their steps match.
        ease_to(now.b.x, leader.x - 68 * dir, 12, now.dt);
        now.b.anim_clock = stride;
        for (size_t i = 0; i < cast.size(); ++i) {
            Pet& pet = now.member(i);
            if (i >= 2) now.walk(pet, leader.x - (68 + between_two * static_cast<float>(i - 1)) * dir, 68);
            // Set after walk, so that these values are the ones that hold for this step.
            pet.facing = dir;
            pet.action = PetAction::Walk;
            pet.mood = i < 2 ? Mood::Grumpy : Mood::Content;
            now.look(pet, leader.x - 29 * dir, lying_height);
        }
        Prop& prop = now.thing(tree_prop);
        // In gather the foot lay 66 behind the leader, here it is held 61 behind. glide closes the
        // gap at no more than 120 px a second, so the tree doesn't jump.
        glide(prop.x, leader.x - 61 * dir, 120 * now.dt);
        prop.y = now.ground_y - lying_height - 2.8f * std::fabs(std::sin(stride));
        tree(now).tilt = lying * dir + 0.05f * std::sin(stride / 2);
        if (!there) return;
        now.play(SoundCue::Pip);
        next();
    }

    void stand_it_up(Moment& now) {
        // From 0 to 1 in 1.1 s. Height and tilt shrink together: halfway the foot is 10.5 above
        // the ground and the tilt 0.74.
        const float way = clamp_to(t / 1.1f, 0, 1);
        Prop& prop = now.thing(tree_prop);
        ease_to(prop.x, tree_x, 6.5f, now.dt);
        prop.y = now.ground_y - lying_height * (1 - way);
        tree(now).tilt = lying * dir * (1 - way);
        for (size_t i = 0; i < cast.size(); ++i) {
            Pet& pet = now.member(i);
            const float place = i == 0 ? 36 : -(36 + between_two * static_cast<float>(i - 1));
            ease_to(pet.x, tree_x + place * dir, 6, now.dt);
            pet.facing = i == 0 ? -dir : dir;
            now.pose(pet, PetAction::Crouch, Mood::Grumpy, 6);
            now.look(pet, tree_x, 28);
        }
        if (way < 1) return;
        // ease_to only draws near to tree_x, so the exact place is given once the tree is upright.
        now.set_down(prop, tree_x);
        now.puffs(tree_x, 2, 0, 8);
        now.play(SoundCue::Boop);
        next();
    }

    // Bauble by bauble, then the lights.
    void decorate(Moment& now) {
        constexpr int baubles = 6;
        const int hung = std::min(to_whole<int>(t / 0.45f), baubles);
        // Compared before the new count is stored, so the sound comes once for each bauble. The
        // sixth is due at 2.7 s, before the phase ends at 3.1 s.
        if (hung > tree(now).baubles) now.play(SoundCue::Arpeggio);
        tree(now).baubles = static_cast<uint8_t>(hung);
        tree(now).has_lights = t > 1.8f;
        for (size_t i = 0; i < cast.size(); ++i) {
            Pet& pet = now.member(i);
            pet.mood = Mood::Laughing;
            now.look(pet, tree_x, 36);
            if (!now.walk(pet, beside_tree(i, 38), 75)) continue;
            const float reach = 0.5f + 0.5f * std::sin(7 * t + 2 * static_cast<float>(i));
            pet.scene_overlay = {PoseOverlayKind::ReachUp, 0, 0.15f + 0.85f * reach};
            pet.anim_clock += 8 * now.dt;
        }
        if (t <= 3.1f) return;
        // The overlay would otherwise stay on them, since the later phases don't set it.
        for (Pet* pet : now.everybody()) pet->scene_overlay = {};
        next();
    }

    void put_star_on(Moment& now) {
        enum { on_top };
        const float way = clamp_to(t / 1.35f, 0, 1);
        for (Pet* pet : now.everybody()) {
            if (pet == &now.b) continue;
            now.pose(*pet, PetAction::Rest, Mood::Curious, 3);
            now.look(*pet, tree_x, 62);
        }
        ease_to(now.b.x, tree_x + 24, 7, now.dt);
        now.b.facing = -1;
        // A single arc that peaks at 42 after about 0.68 s. The star goes on just past that peak,
        // when `way` exceeds a half.
        now.rise(now.b, 42 * std::sin(pi * way));
        now.pose(now.b, PetAction::Hop, way > 0.45f ? Mood::Laughing : Mood::Grumpy, 0);
        now.look(now.b, tree_x, 66);
        if (way > 0.5f && once(on_top)) {
            tree(now).has_star = true;
            now.b.show_emote(EmoteKind::Star, 0, 1.1f);
            now.play(SoundCue::Arpeggio);
            now.puffs(tree_x, 64, 0, 6);
        }
        if (t <= 1.5f) return;
        // Puts the feet exactly on the ground before the next phase, which no longer sets the
        // height.
        now.rise(now.b, 0);
        next();
    }

    void admire(Moment& now) {
        enum { begins, fades };
        if (once(begins)) now.show(EmoteKind::Heart, 1.2f);
        for (size_t i = 0; i < cast.size(); ++i) {
            Pet& pet = now.member(i);
            pet.mood = Mood::InLove;
            now.look(pet, tree_x, 45);
            if (now.walk(pet, beside_tree(i, 42), 70)) now.pose(pet, PetAction::Hop, Mood::InLove, 8.5f);
        }
        if (t > 2.4f && once(fades)) {
            // Asked for once, 0.8 s before the phase ends.
            now.thing(tree_prop).fading = true;
            now.thing(tree_prop).fade_delay = 1.4f;
        }
        if (t > 3.2f) next();
    }
};

}  // namespace

std::unique_ptr<Scene> make_tree_delivery(const Opening& opening) {
    return std::make_unique<TreeDelivery>(opening);
}
