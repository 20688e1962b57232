/*
 * Runs toys, visitors, trees, treats, props and snow through four sets of overloads: ground_of,
 * move, bring_back and touches. for_each_thing walks the world in a fixed order and hands each
 * object to a visitor, where overload resolution picks the function for its type. Queries collect
 * what is in the way or note whether something felt the pointer; changes work on the objects in
 * place. After a change of monitors, bring_back asks refuge, which answers none while a strip
 * still lies under x, so whatever still has ground stays put.
 */
#include "world/ground_things.h"

#include "base/num.h"
#include "world/input/hits.h"
#include "world/queries.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>

// Each thing has four functions: the ground that it takes up, what moves when the display changes, where it goes when
// its monitor is gone, and where it feels the pointer.

namespace {

// One bundle gives all the touches overloads the same signature. It refers to the world instead of
// copying it, so it must not outlive the call that made it.
struct Touch {
    const World& world;
    Vec2 pointer;
    float scale;
    bool snow_play;

    // The foot height comes from feet_on_line and not straight from y, so the pointer is measured
    // from the line where the figure stands.
    Vec2 from_feet_of(float x, float y) const { return from_feet(pointer, x, feet_on_line(world, x, y), scale); }
};

// Campfire.

GroundThing ground_of(const Campfire& fire, const World&, float scale) {
    // A default GroundThing has 0 for each width, and ground_things leaves such an entry out.
    if (!fire.enabled) return {};
    return {.kind = GroundThingKind::Campfire, .x = fire.x, .room = 42 * scale, .body = 40 * scale, .cosy = true};
}

void move(Campfire& fire, const Remap& remap) {
    remap.figure(fire.x, fire.y);
    remap.home(fire);
    // Sparks have positions of their own and would stay behind if only the fire were moved.
    remap.places(fire.sparks);
}

void bring_back(Campfire& fire, const World& world) {
    const auto place = refuge(world, fire.x, 56 * world.character_scale);
    // No place means that the fire still stands on a monitor. One that is being dragged is left to
    // the pointer.
    if (!place || !fire.enabled || fire.dragging) return;
    fire.x = place->x;
    fire.y = place->ground;
}

bool touches(const Campfire& fire, const Touch& touch) {
    return fire.enabled && touches_campfire(touch.from_feet_of(fire.x, fire.y));
}

// Cocoa mug.

GroundThing ground_of(const CocoaToy& mug, const World&, float scale) {
    if (!mug.enabled) return {};
    // A mug in the hand has no body, so figures needn't avoid it, but its room stays reserved. At
    // scale 1.5 a standing mug reserves 45 px to each side and keeps figures 33 px away.
    return {.kind = GroundThingKind::CocoaMug,
            .x = mug.x,
            .room = 30 * scale,
            .body = mug.dragging ? 0 : 22 * scale,
            .drift_stop = 16 * scale};
}

void move(CocoaToy& mug, const Remap& remap) {
    remap.figure(mug.x, mug.y);
    remap.home(mug);
    remap.places(mug.steam);
}

void bring_back(CocoaToy& mug, const World& world) {
    const auto place = refuge(world, mug.x, 40 * world.character_scale);
    if (!place || !mug.enabled) return;
    mug.x = place->x;
    mug.y = place->ground;
}

bool touches(const CocoaToy& mug, const Touch& touch) {
    return mug.enabled && touches_mug(touch.from_feet_of(mug.x, mug.y));
}

// Slingshot. It doesn't grow with the figures.

GroundThing ground_of(const Slingshot& slingshot, const World&, float scale) {
    if (!slingshot.enabled) return {};
    // Put away, it still reserves its 32 px so that nothing else is put there, while figures and
    // drifting snow pass freely.
    const bool stands = !slingshot.put_away;
    return {.kind = GroundThingKind::Slingshot,
            .x = slingshot.anchor_x,
            .room = 32,
            .body = stands ? 24 * scale : 0,
            .drift_stop = stands ? 18 * scale : 0};
}

void move(Slingshot& slingshot, const Remap& remap) {
    // The pouch goes first, because the distance is taken from the old anchor. With the anchor
    // going from 100 to 300, a pouch at 90 goes to 290 and keeps its pull of 10; after the next
    // line the old anchor would be lost.
    slingshot.pouch_x += remap.new_x(slingshot.anchor_x) - slingshot.anchor_x;
    slingshot.anchor_x = remap.new_x(slingshot.anchor_x);
    remap.places(slingshot.pellets);
}

void bring_back(Slingshot& slingshot, const World& world) {
    const auto place = refuge(world, slingshot.anchor_x, 32);
    if (!place || !slingshot.enabled) return;
    // Here too the pouch must be shifted before the anchor is overwritten.
    slingshot.pouch_x += place->x - slingshot.anchor_x;
    slingshot.anchor_x = place->x;
    slingshot.placed = false;
}

bool touches(const Slingshot& slingshot, const Touch& touch) {
    // The pouch has its own test, since it can be pulled away from the frame. Both tests take the
    // pointer in world px, not measured from the feet.
    return slingshot.enabled && !slingshot.put_away &&
           (touches_pouch(slingshot, touch.pointer) || touches_slingshot(slingshot, touch.pointer));
}

// Ice fishing.

GroundThing ground_of(const FishingSpot& spot, const World&, float scale) {
    if (!spot.active) return {};
    return {.kind = GroundThingKind::FishingSpot,
            .x = spot.x,
            .room = 44 * scale,
            .body = 32 * scale,
            .drift_stop = 20 * scale};
}

void move(FishingSpot& spot, const Remap& remap) {
    remap.figure(spot.x, spot.y);
}

void bring_back(FishingSpot& spot, const World& world) {
    const auto place = refuge(world, spot.x, 48 * world.character_scale);
    if (!place || !spot.active) return;
    spot.x = place->x;
    spot.y = place->ground;
}

bool touches(const FishingSpot&, const Touch&) {
    return false;
}

// Festive trees; one in the hand is put back by who holds it.

GroundThing ground_of(const FestiveTree& tree, const World&, float scale) {
    // In the hand or shrinking away, a tree no longer keeps figures off, yet its room and its
    // drift stop remain.
    const bool stands = !tree.dragging && !tree.removing;
    // The kind stays Other, so a tree that looks for a place can't be told apart by kind;
    // place_as_guest in homes.cpp hides it with an x that isn't finite. The extra 6 px don't grow
    // with the tree: at scale 1, size 1 gives a room of 51 and size 2 gives 96.
    return {.x = tree.x,
            .room = (45 * tree.size + 6) * scale,
            .body = stands ? 36 * scale * tree.size : 0,
            .drift_stop = 24 * scale * tree.size};
}

void move(FestiveTree& tree, const Remap& remap) {
    remap.place(tree.x, tree.y);
    remap.home(tree);
}

// Trees and snowmen have been settled already.
void bring_back(FestiveTree&, const World&) {}

bool touches(const FestiveTree& tree, const Touch& touch) {
    return touches_tree(tree, touch.pointer, touch.scale);
}

// Treats: eaten before they are in the way.

GroundThing ground_of(const TossedTreat&, const World&, float) {
    return {};
}

void move(TossedTreat& treat, const Remap& remap) {
    remap.place(treat.x, treat.y);
    // The resting height and the limits to both sides are positions too, and have to follow or the
    // treat would be bound to its old monitor.
    treat.rest_y = remap.new_y(treat.rest_y);
    treat.min_x = remap.new_x(treat.min_x);
    treat.max_x = remap.new_x(treat.max_x);
}

void bring_back(TossedTreat& treat, const World& world) {
    const auto place = refuge(world, treat.x, 36);
    if (!place) return;
    treat.x = place->x;
    // The limits become the edges of the new strip less the margin of 36. The current y is kept;
    // only the height where it comes to rest is new.
    treat.min_x = place->left;
    treat.max_x = place->right;
    treat.rest_y = place->ground;
}

bool touches(const TossedTreat&, const Touch&) {
    return false;
}

// Things on the stage of a scene, in stage px. The scene looks after them.

GroundThing ground_of(const Prop& prop, const World&, float scale) {
    // Room and drift stop end at different moments. A prop that starts to fade gives up its room
    // at once but holds snow until alpha falls to 0.2; one at alpha 0.1 that isn't fading has room
    // but holds no snow.
    return {.x = prop.x,
            .room = prop.alpha > 0.01f && !prop.fading ? prop.traits().obstacle * scale : 0,
            .drift_stop = prop.alpha > 0.2f && prop.grounded ? 18 * scale : 0};
}

void move(Prop& prop, const Remap& remap) {
    // shift_x takes a distance and not a position, hence the difference.
    prop.shift_x(remap.new_x(prop.x) - prop.x);
    prop.y = remap.new_y(prop.y);
}

void bring_back(Prop&, const World&) {}

bool touches(const Prop&, const Touch&) {
    return false;
}

// Penguins with their chicks.

GroundThing ground_of(const Penguin&, const World&, float) {
    return {};
}

void move(Penguin& penguin, const Remap& remap) {
    remap.figure(penguin.x, penguin.y);
    // A chick is a Penguin as well, so this calls the same function again and would reach
    // followers of its own.
    for (Penguin& chick : penguin.followers) move(chick, remap);
}

void bring_back(Penguin& penguin, const World& world) {
    // Chicks come before the checks on the leader: each is judged by its own x, even when the
    // leader stands well, is inactive or is held.
    for (Penguin& chick : penguin.followers) bring_back(chick, world);
    const auto place = refuge(world, penguin.x, 28);
    if (!place || !penguin.active || penguin.held) return;
    penguin.x = place->x;
    // With the ground at 1000, a penguin at 600 keeps that height, while one at 0 or 1100 is put
    // on the ground.
    penguin.y = place->feet(penguin.y);
    // Its x has changed, so the tie to the window at the old place is cut even where the height is
    // kept.
    penguin.window.reset();
    penguin.facing = place->inward;
}

bool touches(const Penguin& leader, const Touch& touch) {
    // Only the leader is tested; a press on a chick isn't felt here.
    return leader.active && touches_penguin(touch.from_feet_of(leader.x, leader.y));
}

// Snowplow.

GroundThing ground_of(const Snowplow&, const World&, float) {
    return {};
}

void move(Snowplow& plow, const Remap& remap) {
    remap.figure(plow.x, plow.y);
    remap.places(plow.smoke);
    remap.places(plow.spray);
    remap.places(plow.rear_puffs);
}

void bring_back(Snowplow& plow, const World& world) {
    const auto place = refuge(world, plow.x, 54);
    if (!place || !plow.active) return;
    plow.x = place->x;
    plow.y = place->ground;
    // Facing inward sends it away from the edge that it was put beside.
    plow.facing = place->inward;
    plow.window.reset();
}

bool touches(const Snowplow& plow, const Touch& touch) {
    return plow.active && touches_snowplow(touch.from_feet_of(plow.x, plow.y));
}

// Train.

GroundThing ground_of(const Train&, const World&, float) {
    return {};
}

void move(Train& train, const Remap& remap) {
    remap.figure(train.x, train.y);
    remap.places(train.puffs);
}

void bring_back(Train& train, const World& world) {
    const auto place = refuge(world, train.x, 54);
    if (!place || !train.active) return;
    train.x = place->x;
    train.y = place->ground;
    // The direction also matters to the touch test, which gets dir along with the pointer.
    train.dir = place->inward;
}

bool touches(const Train& train, const Touch& touch) {
    return train.active && touches_train(touch.from_feet_of(train.x, train.y), train.dir);
}

// Yeti.

GroundThing ground_of(const Yeti& yeti, const World&, float scale) {
    if (!yeti.active) return {};
    // It counts as passing and not as room, since it will walk on; it has no body that others must
    // go round.
    return {.x = yeti.x, .passing = 44 * scale};
}

void move(Yeti& yeti, const Remap& remap) {
    remap.figure(yeti.x, yeti.y);
    remap.place(yeti.ball_x, yeti.ball_y);
    remap.places(yeti.snowballs);
    remap.places(yeti.bubbles);
}

void bring_back(Yeti& yeti, const World& world) {
    const auto place = refuge(world, yeti.x, 32 * world.character_scale);
    if (!place || !yeti.active) return;
    yeti.x = place->x;
    yeti.y = place->feet(yeti.y);
    yeti.facing = place->inward;
    // Whatever it was doing is cut short, because it has just been put somewhere else.
    yeti.mode = YetiMode::Stroll;
}

bool touches(const Yeti& yeti, const Touch& touch) {
    return yeti.active && touches_yeti(touch.from_feet_of(yeti.x, yeti.y));
}

// Snowballs, of which snowmen are made. Who walks pushes single balls aside and goes round a snowman.

bool carries_another(const Snowball& base, const World& world) {
    // This looks through all balls, so ground_of asks it last, only for balls that lie finished on
    // the ground. A ball that is still being built doesn't make a snowman yet.
    return std::any_of(world.snowballs.begin(), world.snowballs.end(), [&](const Snowball& ball) {
        return ball.stacked && ball.parent_id == base.id && !ball.building;
    });
}

GroundThing ground_of(const Snowball& ball, const World& world, float) {
    const bool lies = !ball.stacked && !ball.airborne && is_among_figures(world.strips, ball.x, ball.y);
    const bool snowman = lies && ball.on_ground && !ball.building && carries_another(ball, world);
    // A single ball of radius 12 on the ground has a room of 22, no body and a drift stop of 12.
    // As the base of a snowman it also has a body of 18.
    return {.x = ball.x,
            .room = lies && ball.surface == SurfaceKind::Ground ? ball.radius + 10 : 0,
            .body = snowman ? ball.radius + 6 : 0,
            .drift_stop = ball.on_ground && !ball.airborne ? ball.radius : 0};
}

void move(Snowball& ball, const Remap& remap) {
    remap.place(ball.x, ball.y);
    remap.home(ball);
    // An empty home_ground stays empty; the other heights here are plain values and are moved each
    // time.
    if (ball.home_ground) ball.home_ground = remap.new_y(*ball.home_ground);
    ball.pop_base_y = remap.new_y(ball.pop_base_y);
    ball.squash_anchor_y = remap.new_y(ball.squash_anchor_y);
}

// It falls onto whatever lies below.
void bring_back(Snowball& ball, const World& world) {
    // A ball in the air, in the hand or on a nose doesn't rest on the ground that went away, so it
    // isn't launched.
    const bool rests = !ball.airborne && !ball.held && !ball.on_nose;
    if (rests && !strip_under(world, ball.x)) launch_snowball(ball, 0, 0);
}

bool touches(const Snowball& ball, const Touch& touch) {
    return touch.snow_play && touches_snowball(ball, touch.pointer.x, touch.pointer.y);
}

// The list.
template <typename AnyWorld, typename Visit>
void for_each_thing(AnyWorld& world, const Visit& visit) {
    // The reference takes over constness from the world: queries see things that they can't
    // change, while move and bring_back get the same list writable.
    const auto visit_all = [&visit](auto& things) {
        for (auto& thing : things) visit(thing);
    };
    visit(world.campfire);
    visit(world.cocoa_mug);
    visit(world.slingshot);
    visit(world.fishing_spot);
    visit(world.penguin_leader);
    visit(world.snowplow);
    visit(world.train);
    visit(world.yeti);
    visit_all(world.festive_trees);
    visit_all(world.treats);
    visit_all(world.snowballs);
    visit_all(world.scene_director.props);
}

}  // namespace

std::vector<GroundThing> ground_things(const World& world) {
    const float scale = unit_scale(world);
    std::vector<GroundThing> things;
    for_each_thing(world, [&](const auto& thing) {
        const GroundThing ground = ground_of(thing, world, scale);
        // One width above 0 is enough. A yeti has only passing, and a fading prop may have only a
        // drift stop.
        const bool in_the_way = ground.room > 0 || ground.passing > 0 || ground.body > 0 || ground.drift_stop > 0;
        // Something that is being placed sets its own x to NaN meanwhile; this check keeps it from
        // blocking itself.
        if (in_the_way && std::isfinite(ground.x)) things.push_back(ground);
    });
    for (const auto& [x, half_width] : panels_on_ground(world)) {
        // Room and body are the same here, so a panel keeps away figures as well as new things.
        things.push_back({.kind = GroundThingKind::Panel, .x = x, .room = half_width, .body = half_width});
    }
    return things;
}

std::vector<Obstacle> panels_on_ground(const World& world) {
    constexpr float widest_gap = 16;  // below one that floats; one that hides itself leaves a line at the edge
    constexpr float widest = 0.75f;   // of the monitor; beside others there is no room for anything
    std::vector<Obstacle> panels;
    for (const Rect& panel : world.covered) {
        const float middle = (panel.x0 + panel.x1) / 2;
        const float width = panel.x1 - panel.x0;
        const StripFrame strip = strip_frame(world, nearest_strip(world, middle));
        // With the ground at 1000, a panel from 940 to 990 counts, as it ends below 984. One that
        // ends at 980 floats, and one that starts at 1000 lies wholly beneath.
        const bool stands_there = panel.y0 < strip.ground_y && panel.y1 > strip.ground_y - widest_gap;
        // On a strip 1920 px wide, panels of 1440 px or more are left out.
        if (stands_there && width < widest * strip.width) panels.push_back({middle, width / 2});
    }
    return panels;
}

void move_ground_things(World& world, const Remap& remap) {
    // No move overload asks whether its thing is enabled or active, so the positions of hidden
    // ones keep up with the display too.
    for_each_thing(world, [&](auto& thing) { move(thing, remap); });
}

void bring_back_ground_things(World& world) {
    // The strips in the world must be the new ones by now, since refuge looks for ground in them.
    for_each_thing(world, [&](auto& thing) { bring_back(thing, world); });
}

bool touches_ground_thing(const World& world, Vec2 pointer, float scale, bool snow_play) {
    const Touch touch{world, pointer, scale, snow_play};
    bool felt = false;
    // After the first hit the walk goes on, but the short circuit skips the remaining tests.
    for_each_thing(world, [&](const auto& thing) { felt = felt || touches(thing, touch); });
    return felt;
}

std::optional<Refuge> refuge(const World& world, float x, float margin) {
    if (strip_under(world, x)) return std::nullopt;
    // Needs at least one strip, since the nearest one is looked up by index.
    return refuge_on(world.strips[nearest_strip(world, x)], x, margin);
}

Refuge refuge_on(const MonitorStrip& strip, float x, float margin) {
    const float low = strip.x0 + margin;
    // On a strip narrower than both margins, high would fall below low. From 0 to 100 with a
    // margin of 60 both become 60, so the clamp still has a valid range.
    const float high = std::max(strip.x1 - margin, low);
    const float inside = clamp_to(x, low, high);
    // On a strip from 0 to 1920 with a margin of 56, an x of 2500 becomes 1864. That is right of
    // the middle at 960, so inward is -1.
    return Refuge{inside, strip.ground, inside <= (strip.x0 + strip.x1) / 2 ? 1.0f : -1.0f, low, high};
}
