/*
 * Draws the layer of the pets, the fox, the props and the treats with the emotes above them, and
 * in a pass of its own the snowballs. Props and pets are first copied into unit px where the unit
 * isn't 1, and their painters get scale times unit, which brings them back to their places. The
 * order of calls in draw_actor_layer() decides what covers what. The lists in RendererState are
 * only scratch space, refilled by each call, while FrameLabels carries the places of emotes from
 * one pet to the next.
 */
#include "base/vectors.h"
#include "renderer/companions/companions.h"
#include "renderer/fox_and_visitors/figures.h"
#include "renderer/frame_driver.h"
#include "renderer/layers.h"
#include "renderer/props/props.h"
#include "renderer/toys/toys.h"
#include "world/queries.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>
#include <compare>
#include <span>

namespace {

// Painters multiply places and sizes by one scale: what stands on the stage is handed over in unit px.
std::span<const Prop> props_in_unit_px(const World& world, float unit, std::vector<Prop>& storage) {
    // At unit 1 the world's own list is lent without a copy. Either way the span is good only
    // while the list behind it stays unchanged.
    if (unit == 1) return world.scene_director.props;
    storage = world.scene_director.props;
    for (Prop& prop : storage) prop.scale(1 / unit);
    return storage;
}

void collect_pets(const World& world, float unit, std::vector<ActorPet>& pets) {
    pets.clear();
    for (const Pet& pet : world.companions) {
        if (!pet.active) continue;
        float ground_y = ground_at(world, pet.x);
        if (pet.perch && pet.y > 0) {
            // A perched pet stands on the window's surface at its x; while no top is known, its
            // own y serves as the ground. This is still in world px and is divided below.
            ground_y = pet.perch_top > 0 ? window_surface_at(world, *pet.perch, pet.perch_top, pet.x) : pet.y;
        }
        // From here on a copy is changed: the world's pet keeps its px and its facing.
        pets.push_back({pet, ground_y / unit});
        pets.back().pet.facing = pet.shown_facing();
        if (unit != 1) pets.back().pet.rescale(1 / unit);
    }
}

Accessory costume_of(const Pet& pet, const Settings& settings) {
    // None means that nothing was chosen for this species, so the accessory for all pets applies.
    const Accessory own = settings.cute_pet_wardrobe.at(static_cast<size_t>(pet.species));
    return own == Accessory::None ? settings.accessory : own;
}

// He comes from beyond his monitor and goes there.
void draw_coach(const PixelBuffer& target, const World& world, const Prop& prop, float scale, float unit) {
    constexpr float around = 60;
    // In unit px, while the reach is in world px: at x 100 and unit 2 it runs from 80 to 320.
    const float x = prop.as<stage::CoachBear>().x;
    const Rect reach{(x - around) * unit, 0, (x + around) * unit, world.world_height};
    draw_on_monitor(target, world, scale, nearest_strip(world, prop.x * unit), reach,
                    [&] { draw_prop(target, prop, scale * unit); });
}

// True when the emote has room; its place is then taken.
bool place_emote(const Pet& pet, std::optional<Vec2> anchor, FrameLabels& labels) {
    // take() books the place while it answers, so it is called once for an emote, and not at all
    // without an anchor.
    if (!anchor || !labels.take(*anchor)) return false;
    if (pet.emote_kind == EmoteKind::Heart) labels.heart_drawn = true;
    return true;
}

// A sleep bubble of the scene takes the place of the Zs.
bool sleeps_in_bubble(const World& world, const Pet& pet, float x, float unit) {
    return pet.in_scene &&
           std::any_of(world.scene_director.props.begin(), world.scene_director.props.end(), [&](const Prop& prop) {
               // These are the world's own props, not the copies in unit px. So x must come in
               // world px, and the distance of 48 is multiplied by the unit.
               return prop.is<stage::SleepBubble>() && prop.alpha > 0.05f && std::fabs(prop.x - x) < 48 * unit;
           });
}

void draw_emotes(const PixelBuffer& target, const World& world, float scale, float unit, const ActorPet& actor,
                 FrameLabels& labels) {
    const float x = actor.pet.x * unit;
    const MonitorStrip& strip = world.strips[nearest_strip(world, x)];
    // In target px: the strip of the pet's monitor, cut off where the target ends.
    const float left = std::max(0.0f, strip.x0 * scale);
    const float right = std::min(strip.x1 * scale, static_cast<float>(target.width));
    const float figure_scale = scale * unit;
    const bool placed = place_emote(
        actor.pet,
        emote_anchor(actor.pet, actor.ground_y, figure_scale, left, right, static_cast<unsigned>(target.height)),
        labels);
    // Called without room for the emote as well, since the Zs are decided separately.
    draw_pet_emotes(target, actor.pet, actor.ground_y, figure_scale, left, right, placed,
                    !sleeps_in_bubble(world, actor.pet, x, unit));
}

}  // namespace

bool FrameLabels::take(Vec2 point) {
    // Squares are compared, which spares a root. With a spacing of 20, a point 12 aside and 16
    // below is just far enough: 144 + 256 is 400, which isn't less.
    const bool taken = std::any_of(points.begin(), points.end(),
                                   [&](Vec2 other) { return dot(other - point, other - point) < spacing * spacing; });
    if (!taken) points.push_back(point);
    return !taken;
}

void draw_actor_layer(const PixelBuffer& target, const World& world, const Settings& settings, float scale,
                      RendererState& lists, FrameLabels& labels) {
    const float unit = unit_scale(world);
    const float figure_scale = scale * unit;
    const std::span<const Prop> props = props_in_unit_px(world, unit, lists.actor_props);
    collect_pets(world, unit, lists.actor_pets);

    // Drawn before all props and pets, so they cover the fox; the call after the pets puts it in
    // front of them.
    if (fox_passes_story(world)) draw_desktop_fox(target, world, settings, scale, unit);
    for (const Prop& prop : props) {
        if (prop.traits().behind) draw_prop(target, prop, figure_scale);
    }
    // Who acts stands before who only passes by.
    for (const bool acts : {false, true}) {
        for (const ActorPet& actor : lists.actor_pets) {
            if (actor.pet.in_scene != acts) continue;
            draw_pet(target, actor.pet, actor.ground_y, figure_scale);
            draw_pet_costume(target, actor.pet, actor.ground_y, costume_of(actor.pet, settings), figure_scale);
        }
    }
    if (fox_is_actor(world)) draw_desktop_fox(target, world, settings, scale, unit);
    // The shadows lie under the props in front, the treats themselves over them.
    draw_treat_shadows(target, world.treats, scale, figure_scale);
    for (const Prop& prop : props) {
        if (!prop.traits().behind && !prop.is<stage::CoachBear>()) draw_prop(target, prop, figure_scale);
    }
    for (const Prop& prop : props) {
        if (prop.is<stage::CoachBear>()) draw_coach(target, world, prop, scale, unit);
    }
    draw_treats(target, world.treats, scale, figure_scale);
    // After all figures, so that none covers an emote. Pets earlier in the list get their places
    // first.
    for (const ActorPet& actor : lists.actor_pets) draw_emotes(target, world, scale, unit, actor, labels);
}

// From the bottom up, so that a ball covers the one that it rests on; the one in the hand comes last.
void draw_snowmen_sorted(const PixelBuffer& target, const World& world, float scale, RendererState& lists) {
    const std::vector<Snowball>& balls = world.snowballs;
    std::vector<size_t>& order = lists.snowman_order;
    order.clear();
    for (size_t i = 0; i < balls.size(); ++i) {
        if (!balls[i].hidden) order.push_back(i);
    }
    std::stable_sort(order.begin(), order.end(), [&](size_t a, size_t b) {
        // Exactly one of the two is held here, and a goes first when that is b.
        if (balls[a].held != balls[b].held) return balls[b].held;
        // y grows downwards, so a ball at 500 comes before one at 460, and equal ones keep their
        // order. strong_order() ranks even NaN, which < wouldn't, and the sort needs a consistent
        // order.
        return std::strong_order(balls[b].y, balls[a].y) < 0;
    });
    for (const size_t i : order) draw_snowman(target, balls[i], scale);
}
