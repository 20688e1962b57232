/*
 * Lets slingshot pellets hit trees, the yeti, icicles, snowmen, the fox and companions.
 * `hit_pellets` runs one function for each kind of thing, and all of them work on the same list
 * `world.slingshot.pellets`. A hit goes through `use_up`, which takes the pellet off the list, so
 * later functions no longer see it and it counts only once. Each hit also raises the combo and
 * shows a word, after which the function adds its own particles, sounds and reactions.
 */
#include "base/num.h"
#include "base/random.h"
#include "base/vectors.h"
#include "world/queries.h"
#include "world/toys/snowball_stack.h"
#include "world/unit_frame.h"

#include <algorithm>

// What the slingshot hits besides its targets.

namespace {

void puff(World& world, const Pellet& pellet) {
    for (int i = 0; i < 8; ++i) {
        const float vx = rng_spread(180);
        const float vy = 160 * rng_unit() - 120;
        world.particles.push_back(make_burst_particle(pellet.x, pellet.y, vx, vy, source_toss, 0));
    }
}

// Round the pellet, upwards more than down.
void sparkle(World& world, const Pellet& pellet, int count, float box, float width, float top, float height) {
    for (int i = 0; i < count; ++i) {
        const float x = pellet.x + rng_spread(box);
        const float y = pellet.y + rng_spread(box);
        // Upwards is negative: a `top` of -130 with a `height` of 160 gives speeds from 130 up to
        // 30 down.
        const float vx = rng_spread(width);
        world.particles.push_back(spawn_confetti(x, y, vx, top + height * rng_unit()));
    }
}

// A hit: the pellet is gone, and the row of hits grows.
Pellet use_up(Slingshot& toy, size_t index, std::string_view word) {
    // Copied first, because the next line overwrites the slot.
    const Pellet pellet = toy.pellets[index];
    // The last pellet fills the gap, which changes the order. Loops that call this must run from
    // the back: the pellet moved in has then been looked at already.
    toy.pellets[index] = toy.pellets.back();
    toy.pellets.pop_back();
    add_saturating(toy.combo, 1);
    toy.popup_text = word;
    toy.popup_time = 1.6f;
    return pellet;
}

// The first pellet in a circle bursts there.
std::optional<Pellet> burst_in(World& world, Vec2 centre, float radius, std::string_view word) {
    Slingshot& toy = world.slingshot;
    // Takes at most one pellet per call, the one nearest the end of the list; others in the circle
    // stay for later functions or the next call.
    for (size_t i = toy.pellets.size(); i-- > 0;) {
        const Pellet& pellet = toy.pellets[i];
        if (!(length_of(Vec2{pellet.x, pellet.y} - centre) <= radius + Pellet::radius)) continue;
        const Pellet hit = use_up(toy, i, word);
        puff(world, hit);
        return hit;
    }
    return std::nullopt;
}

void hit_branches(World& world) {
    Slingshot& toy = world.slingshot;
    const std::vector<FestiveTree>& trees = world.festive_trees;
    for (size_t i = toy.pellets.size(); i-- > 0;) {
        const Vec2 place{toy.pellets[i].x, toy.pellets[i].y};
        // Where trees overlap, the one that comes first in the list takes the hit.
        const auto tree = std::find_if(trees.begin(), trees.end(), [&](const FestiveTree& one) {
            return tree_covers(one, world.character_scale, place, Pellet::radius);
        });
        if (tree == trees.end()) continue;
        const Pellet pellet = use_up(toy, i, "Tree!");
        tree_burst(world, static_cast<size_t>(tree - trees.begin()), pellet.x, pellet.y, pellet.vx);
    }
}

void hit_yeti(World& world) {
    Yeti& yeti = world.yeti;
    if (!yeti.active || yeti.mode == YetiMode::Leave) return;
    const float scale = world.character_scale;
    // Measured here, ahead of the `UnitFrame` below, which is why the bubble's height is
    // multiplied by `unit` while `yeti.x` is used as it stands.
    const float middle = feet_on_snow(world, yeti.x, yeti.y) - 42 * scale;
    if (!burst_in(world, {yeti.x, middle}, 44 * scale, "Yeti!")) return;
    const float unit = 1 / unit_scale(world);
    const UnitFrame frame(world, yeti, 0);
    // The first hit knocks the yeti over; a hit while it is down gets it chasing again for 4.2 s.
    if (yeti.mode != YetiMode::Knocked) {
        yeti.knock(world.particles, world.sound_cues);
        return;
    }
    yeti.mode = YetiMode::Chase;
    yeti.mode_left = 4.2f;
    yeti.add_bubble(yeti.x, middle * unit - 40, YetiBubbleKind::Orange);
    world.sound_cues.push_back(SoundCue::Boop);
}

void hit_icicles(World& world) {
    Slingshot& toy = world.slingshot;
    bool any_broke = false;
    for (size_t i = toy.pellets.size(); i-- > 0;) {
        const std::vector<Vec2> broken =
            knock_icicles(world.icicle_field, toy.pellets[i].x, toy.pellets[i].y, 28, world.strips);
        // A pellet that broke nothing flies on and can still hit something else.
        if (broken.empty()) continue;
        any_broke = true;
        const Pellet pellet = use_up(toy, i, "Icicle!");
        puff(world, pellet);
        for (const Vec2 place : broken) {
            // Chips fly away from the pellet: an icicle 10 px to its right sends them off at 14.
            const std::vector<Particle> chips = spawn_chip_burst(place.x, place.y, 1.4f * (place.x - pellet.x), 6);
            world.particles.insert(world.particles.end(), chips.begin(), chips.end());
        }
    }
    // One sound for the whole call, however many icicles broke.
    if (any_broke) world.sound_cues.push_back(SoundCue::Arpeggio);
}

// Whatever flew past the branches can still graze the crown.
void hit_crowns(World& world) {
    for (FestiveTree& tree : world.festive_trees) {
        const float scale = tree.size * world.character_scale;
        // The circle is wider than the cone of `tree_covers`: 90 units up it reaches about 32 to
        // each side, the cone about 22. Such a graze turns the glitter but leaves the snow on.
        const std::optional<Pellet> pellet = burst_in(world, {tree.x, tree.y - 60 * scale}, 44 * scale, "Tree!");
        if (!pellet) continue;
        tree.phase = wrap_phase(tree.phase + 1.8f);
        sparkle(world, *pellet, 14, 24, 240, -130, 160);
        world.sound_cues.push_back(SoundCue::Arpeggio);
    }
}

bool is_snowman_part(const std::vector<Snowball>& balls, const Snowball& ball) {
    if (ball.airborne || ball.hidden || ball.pop_state) return false;
    // A plain ball lying alone is no snowman, so pellets pass it. One that carries another ball
    // counts even without a role.
    return ball.stacked || ball.role != SnowballRole::Plain || ball_on(balls, ball.id);
}

void hit_snowmen(World& world) {
    Slingshot& toy = world.slingshot;
    const std::vector<Snowball>& balls = world.snowballs;
    for (size_t i = toy.pellets.size(); i-- > 0;) {
        const Vec2 place{toy.pellets[i].x, toy.pellets[i].y};
        const bool hit = std::any_of(balls.begin(), balls.end(), [&](const Snowball& ball) {
            // The cheap distance test comes first, so the list is searched only for balls near the
            // pellet.
            return length_of(place - Vec2{ball.x, ball.y}) <= ball.radius + Pellet::radius + 6 &&
                   is_snowman_part(balls, ball);
        });
        if (!hit) continue;
        const Pellet pellet = use_up(toy, i, "Bullseye!");
        puff(world, pellet);
        sparkle(world, pellet, 14, 20, 220, -120, 150);
        world.particles.push_back(spawn_heart(pellet.x, pellet.y - 14));
        world.sound_cues.push_back(SoundCue::Arpeggio);
    }
}

void hit_fox(World& world) {
    Fox& fox = world.fox;
    if (!fox.present || fox.held) return;
    const float scale = world.character_scale;
    const float feet = feet_on_snow(world, fox.x, fox.y);
    const std::optional<Pellet> pellet = burst_in(world, {fox.x, feet - 22 * scale}, 28 * scale, "Boop!");
    if (!pellet) return;
    // A busy fox still uses up the pellet and gets the heart, bubble and sound, but its own
    // reaction is left out.
    if (!fox.scene_busy) {
        const UnitFrame frame(world, fox, 0);
        fox.booped(0, world.particles);
    }
    world.particles.push_back(spawn_heart(pellet->x, pellet->y - 12));
    sparkle(world, *pellet, 8, 16, 190, -110, 130);
    add_bubble(world.bubbles, fox.x, feet - 56 * scale, 2, BubbleIcon::Heart);
    world.sound_cues.push_back(SoundCue::Pip);
}

void hit_companion(World& world, Pet& pet) {
    if (!pet.active || pet.carried) return;
    const float scale = world.character_scale;
    const float feet = feet_on_snow(world, pet.x, pet.y);
    const std::optional<Pellet> pellet = burst_in(world, {pet.x, feet - 24 * scale}, 28 * scale, "Boop!");
    if (!pellet) return;
    if (!pet.busy()) {
        pet.facing = pellet->x >= pet.x ? 1.0f : -1.0f;
        pet.held_expression = Mood::InLove;
        pet.expression_hold = 1.4f;
        pet.show_emote(EmoteKind::Heart, 0, 1.3f);
        // Negative is upwards, so a companion that is already rising gets no second hop.
        if (pet.vy >= 0) pet.vy = -150 * scale;
    }
    world.particles.push_back(spawn_heart(pet.x, feet - 34 * scale));
    sparkle(world, *pellet, 8, 16, 180, -105, 125);
    world.sound_cues.push_back(pet.species == Species::HarpSeal ? SoundCue::SealYip : SoundCue::Pip);
}

}  // namespace

void hit_pellets(World& world) {
    const Slingshot& toy = world.slingshot;
    if (!toy.enabled || toy.pellets.empty()) return;
    // The branches must come before the crowns, whose wider circle would otherwise take their
    // pellets and no snow would fall. Where things overlap, the earlier call gets the pellet.
    hit_branches(world);
    hit_yeti(world);
    hit_icicles(world);
    hit_crowns(world);
    hit_snowmen(world);
    hit_fox(world);
    for (Pet& pet : world.companions) hit_companion(world, pet);
}
