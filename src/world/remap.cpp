#include "world/world.h"

#include <cmath>

// After a change of the display the same places have other coordinates.

namespace {

struct Remap {
    float dx = 0;
    float dy = 0;
    float k = 1;

    bool usable() const { return std::isfinite(dx) && std::isfinite(dy) && std::isfinite(k) && k > 0; }
    bool noticeable() const { return std::fabs(dx) > 0.5f || std::fabs(dy) > 0.5f || std::fabs(k - 1) > 0.0001f; }

    float new_x(float x) const { return k * x + dx; }
    float new_y(float y) const { return k * y + dy; }

    void place(float& x, float& y) const {
        x = new_x(x);
        y = new_y(y);
    }

    // A y of 0 or less means "on the ground" and stays so.
    void figure(float& x, float& feet) const {
        x = new_x(x);
        raise(feet);
    }

    void raise(float& feet) const {
        if (feet > 0) feet = new_y(feet);
    }

    void rect(Rect& box) const {
        place(box.x0, box.y0);
        place(box.x1, box.y1);
    }

    // The surface below has another length in new px.
    void snow(Pile& pile) const {
        place(pile.x0, pile.top_y);
        if (std::fabs(k - 1) > 0.0001f && !pile.heights.empty()) pile.stretch(k);
    }

    template <typename T>
    void places(std::vector<T>& list) const {
        for (T& item : list) place(item.x, item.y);
    }
};

void move_fox(Fox& fox, const Remap& remap) {
    const float shift = remap.new_x(fox.x) - fox.x;
    if (std::isfinite(shift)) fox.shift_x(shift);
    remap.raise(fox.y);
    fox.ride_top = remap.new_y(fox.ride_top);
    if (fox.climb) fox.climb->top = remap.new_y(fox.climb->top);
}

void move_companion(Pet& pet, const Remap& remap) {
    pet.shift_x(remap.new_x(pet.x) - pet.x);
    remap.raise(pet.y);
    pet.perch_top = remap.new_y(pet.perch_top);
    if (pet.climb) pet.climb->top = remap.new_y(pet.climb->top);
    if (pet.ground_override) pet.ground_override = remap.new_y(*pet.ground_override);
}

void move_visitors(World& world, const Remap& remap) {
    Yeti& yeti = world.yeti;
    remap.figure(yeti.x, yeti.y);
    remap.place(yeti.ball_x, yeti.ball_y);
    remap.places(yeti.snowballs);
    remap.places(yeti.bubbles);

    remap.figure(world.penguin_leader.x, world.penguin_leader.y);
    for (Penguin& chick : world.penguin_leader.followers) remap.figure(chick.x, chick.y);

    remap.figure(world.snowplow.x, world.snowplow.y);
    remap.places(world.snowplow.smoke);
    remap.places(world.snowplow.spray);
    remap.places(world.snowplow.rear_puffs);

    remap.figure(world.train.x, world.train.y);
    remap.places(world.train.puffs);
    remap.figure(world.fishing_spot.x, world.fishing_spot.y);

    SantaVisit& santa = world.santa_visit;
    remap.place(santa.x, santa.y);
    remap.place(santa.parcel_x, santa.parcel_y);
    remap.place(santa.card_anchor_x, santa.card_anchor_y);
    remap.place(santa.wish_x, santa.wish_y);
    remap.place(santa.orb_x, santa.orb_y);
    remap.place(santa.dive_x, santa.dive_y);
    remap.place(santa.drop_x, santa.cruise_y);
    remap.place(santa.reply_x, santa.wish_target_y);
    santa.ground = remap.new_y(santa.ground);
}

void move_toys(World& world, const Remap& remap) {
    remap.figure(world.campfire.x, world.campfire.y);
    remap.places(world.campfire.sparks);
    remap.figure(world.cocoa_mug.x, world.cocoa_mug.y);
    remap.places(world.cocoa_mug.steam);

    SnowballToy& slingshot = world.slingshot;
    slingshot.pouch_x += remap.new_x(slingshot.anchor_x) - slingshot.anchor_x;
    slingshot.anchor_x = remap.new_x(slingshot.anchor_x);
    remap.places(slingshot.pellets);

    remap.places(world.festive_trees);
    for (Snowball& ball : world.snowballs) {
        remap.place(ball.x, ball.y);
        ball.pop_base_y = remap.new_y(ball.pop_base_y);
        ball.squash_anchor_y = remap.new_y(ball.squash_anchor_y);
    }
    for (SceneSnowman& snowman : world.stashed_snowmen) snowman.x = remap.new_x(snowman.x);
    for (ToyItem& treat : world.treats) {
        remap.place(treat.x, treat.y);
        treat.rest_y = remap.new_y(treat.rest_y);
        treat.min_x = remap.new_x(treat.min_x);
        treat.max_x = remap.new_x(treat.max_x);
    }
    for (Prop& prop : world.scene_director.props) {
        prop.shift_x(remap.new_x(prop.x) - prop.x);
        prop.y = remap.new_y(prop.y);
    }
    for (IceLedge& ledge : world.ice_ledges) {
        remap.place(ledge.x_min, ledge.y);
        ledge.x_max = remap.new_x(ledge.x_max);
        remap.places(ledge.points);
    }
}

void move_surfaces(World& world, const Remap& remap) {
    for (MonitorStrip& strip : world.strips) {
        remap.place(strip.x0, strip.y0);
        remap.place(strip.x1, strip.y1);
        strip.ground = remap.new_y(strip.ground);
    }
    remap.snow(world.ground_pile);
    for (Pile& pile : world.strip_piles) remap.snow(pile);
    for (auto& [window, pile] : world.window_piles) remap.snow(pile);
    for (auto& [window, rect] : world.window_last_rects) remap.rect(rect);
    for (IconCap& icon : world.icon_caps) {
        remap.rect(icon.rect);
        remap.snow(icon.cap_pile);
    }
    for (Rect& icon : world.icon_rects) remap.rect(icon);
    for (RestingLeaf& leaf : world.ground_leaves) leaf.x = remap.new_x(leaf.x);

    // These count from the left edge of their window.
    const auto spread = [&remap](auto& lists) {
        for (auto& [window, list] : lists)
            for (auto& item : list) item.x *= remap.k;
    };
    spread(world.icicle_field.rows);
    spread(world.window_leaves);
    spread(world.window_spots);
}

}  // namespace

void remap_world(World& world, float dx, float dy, float ratio, float width, float height) {
    const Remap remap{dx, dy, ratio};
    if (remap.usable() && remap.noticeable()) {
        move_fox(world.fox, remap);
        for (Pet& pet : world.companions) move_companion(pet, remap);
        move_visitors(world, remap);
        move_toys(world, remap);
        remap.places(world.particles);
        remap.places(world.wand_sparkles);
        remap.places(world.shooting_stars);
        remap.places(world.bubbles);
        remap.places(world.footprints);
        move_surfaces(world, remap);
    }
    world.resize(width, height);
}
