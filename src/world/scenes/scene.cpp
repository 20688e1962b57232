/*
 * Holds the table of scenes and the steps by which their stages move companions, the fox and
 * things by one frame. `StagedScene::tick` builds a fresh `Moment` in each frame; its methods are
 * const, yet they change what it refers to: the cast, the props and the context. Ways return true
 * on arrival, so a stage can call them frame after frame and go on when they say so. Things are
 * found by the tag of their scene plus a number. y grows downward, so a height is subtracted from
 * `ground_y`.
 */
#include "world/scenes/scene.h"

#include "base/num.h"
#include "base/random.h"
#include "base/vectors.h"
#include "world/companions/behaviour.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <stdexcept>

// The scenes there are, who may act in them, and the steps that they share.

namespace {

using enum SceneWeather;

// The order is the one in which "Play scene" goes through them.
constexpr std::array<SceneInfo, scene_count> scenes{{
    {"Skateboard Chase", Any, false, make_skateboard_chase},
    {"Snowman Team", Snow, false, make_snowman_team},
    {"Sled Ride", Snow, false, make_sled_ride},
    {"Scarf Tug", Any, false, make_scarf_tug},
    {"Hide & Seek", Any, false, make_hide_seek},
    {"Snack Thief", Any, false, make_snack_thief},
    {"Slide Train", Snow, false, make_slide_train},
    {"Dance Party", Any, false, make_dance_party},
    {"Ice Skating", Snow, false, make_ice_skating},
    {"Snow Angels", Snow, false, make_snow_angels},
    {"Kite Wind", Any, false, make_kite_wind},
    {"Fox Fort", Snow, true, make_fox_fort},
    {"Cuddle Nap", Any, false, make_cuddle_nap},
    {"Tree Delivery", Snow, false, make_tree_delivery},
    {"Team Snowball War", Snow, false, make_team_snowball_war},
    {"Igloo Build", Snow, false, make_igloo_build},
    {"Hot Cocoa Stand", Any, false, make_hot_cocoa_stand},
    {"Pet Train Parade", Any, false, make_pet_train_parade},
    {"Pet Stack Tower", Any, false, make_pet_stack_tower},
    {"Snowball Avalanche", Snow, false, make_giant_snowball_avalanche},
    {"Campfire Burn", Any, false, make_campfire_burn},
    {"Fishing Surprise", Any, false, make_fishing_boot_surprise},
    {"Autumn Leaf Dive", Autumn, false, make_autumn_leaf_dive},
    {"Coach Bear Race", Any, false, make_coach_bear_race},
}};

// The longer the way, the faster.
float haste(float way, float speed) {
    constexpr float fastest = 380;
    // Aims to cover the way in 1.8 s: 360 px with speed 60 give 200 px/s, and 900 px would give
    // 500 but stop at 380. A `speed` above 380 raises the upper bound too, so that the bounds
    // can't cross.
    return clamp_to(std::fabs(way) / 1.8f, speed, std::max(speed, fastest));
}

bool is_in(const std::vector<size_t>& cast, size_t pet) {
    return std::find(cast.begin(), cast.end(), pet) != cast.end();
}

}  // namespace

const SceneInfo& scene_info(int index) {
    // Wraps round at both ends. -1 % 24 is -1 in C++, hence the added count: -1 becomes 23, the
    // last scene.
    return scenes[static_cast<size_t>((index % scene_count + scene_count) % scene_count)];
}

const char* scene_display_name(unsigned index) {
    return scenes[index % scene_count].name;
}

bool scene_allowed_in_weather(int index, WeatherEffect weather) {
    // `scene_info` wraps its index, so without this check -1 would be judged as the last scene.
    if (index < 0 || index >= scene_count) return false;
    switch (scene_info(index).weather) {
        case Snow:
            return weather == WeatherEffect::Snow;
        case Autumn:
            return weather == WeatherEffect::Autumn;
        default:
            return true;
    }
}

// Chance.

float scene_rand(SceneContext& context) {
    return xorshift32_unit(context.rng);
}

size_t scene_pick_index(SceneContext& context, size_t n) {
    const auto index = to_whole<size_t>(static_cast<float>(n) * scene_rand(context));
    // The cap keeps the index valid if the product reaches n. With n = 0 there is nothing to pick,
    // and 0 comes back.
    return n == 0 ? 0 : std::min(index, n - 1);
}

// What is at hand in a frame.

Moment::Moment(Scene& playing, const Gait& steps, std::vector<Pet>& pets, Fox* any_fox, std::vector<Prop>& things,
               SceneContext& around)
    : scene(playing),
      gait(steps),
      context(around),
      props(things),
      fox(playing.uses_fox ? any_fox : nullptr),
      a(pets[playing.cast[0]]),
      b(pets[playing.cast[1]]),
      dt(around.dt),
      width(around.stage_width),
      ground_y(around.ground_y) {
    // Makes room for a scene's full set of tags on top of what is there, so 5 props give room for
    // 21. Growing may move the props, which ends references from an earlier frame.
    props.reserve(props.size() + tags_of_a_scene);  // so that references stay good when things are added
    // These point into `pets`, which must not grow while this Moment lives. Places past the cast
    // stay null.
    for (size_t i = 0; i < scene.cast.size(); ++i) actors.at(i) = &pets[scene.cast[i]];
}

float Opening::inside(float x, float margin) const {
    return clamp_to(x, margin, width() - margin);
}

float Moment::inside(float x, float margin) const {
    return clamp_to(x, margin, width - margin);
}

float Moment::place_near(float x) const {
    return inside(x, pet_left_end);
}

bool Moment::is_down(const Pet& pet) const {
    const float line = pet.ground_override.value_or(ground_y);
    // Negative vy is upward, so somebody who has just hopped isn't down although it is still near
    // the line. With vy 0 it counts as down at whatever height.
    return pet.vy >= 0 && (std::fabs(pet.y - line) < 1.5f || pet.vy == 0);
}

bool Moment::is_down(const Fox& any) const {
    return any.vy >= 0 && (any.y >= ground_y - 1.5f || any.vy == 0);
}

bool Moment::walk(Pet& pet, float x, float speed) const {
    x = place_near(x);
    const float way = x - pet.x;
    // Arrival leaves it up to `gait.reach` px beside x unless the gait snaps. Rest is set in each
    // later call too.
    if (std::fabs(way) < gait.reach) {
        pet.action = PetAction::Rest;
        if (gait.snap) pet.x = x;
        return true;
    }
    face(pet, x);
    // Doesn't step past the target: with speed 60 and a frame of 0.25 s the step is 15 px, but 10
    // when 10 are left.
    pet.x += std::min(speed * dt, std::fabs(way)) * pet.facing;
    pet.action = PetAction::Walk;
    // Legs follow the speed within limits: 20 px/s would give 0.4 and is raised to 0.8, 100 gives
    // 2, and 200 would give 4 but stops at the cap.
    pet.anim_clock += gait.rate * clamp_to(speed / 50, 0.8f, gait.cap) * dt;
    return false;
}

bool Moment::walk(Pet& pet, Spot spot, float speed) const {
    if (!walk(pet, spot.x, speed)) return false;
    pet.facing = spot.facing;
    return true;
}

// Unlike a companion, the fox is kept on the ground, goes to spot.x without a margin and ends
// exactly there. Its state isn't changed on arrival; that is left to the stage.
bool Moment::walk(Fox& any, Spot spot, float speed, float leg_rate) const {
    const float way = spot.x - any.x;
    any.y = ground_y;
    if (std::fabs(way) < gait.reach) {
        any.x = spot.x;
        any.facing = spot.facing;
        return true;
    }
    any.facing = facing_to(any.x, spot.x);
    any.x += std::min(speed * dt, std::fabs(way)) * any.facing;
    any.state = FoxState::Wander;
    any.leg_phase += leg_rate * dt;
    return false;
}

bool Moment::hurry(Pet& pet, Spot spot, float speed) const {
    return walk(pet, spot, haste(spot.x - pet.x, speed));
}

bool Moment::hurry(Fox& any, Spot spot, float speed, float leg_rate) const {
    return walk(any, spot, haste(spot.x - any.x, speed), leg_rate);
}

bool Moment::shift(Pet& pet, float x, float way) const {
    return glide(pet.x, place_near(x), way);
}

void Moment::stand(Pet& pet, Spot spot) const {
    pet.x = spot.x;
    pet.facing = spot.facing;
    pet.vx = 0;
}

void Moment::rise(Pet& pet, float height) const {
    stand_on(pet, ground_y - height);
    if (height <= 0) pet.ground_override.reset();
}

void Moment::pose(Pet& pet, PetAction action, Mood mood, float pace) const {
    pet.action = action;
    pet.mood = mood;
    pet.anim_clock += pace * dt;
}

void Moment::look(Pet& pet, float x, float height) const {
    pet.look_at = Vec2{x, ground_y - height};
}

void Moment::watch(Pet& pet, const Pet& other) const {
    look(pet, other.x, companion_profile(other.species).head_height);
}

void Moment::look_at_each_other() const {
    watch(a, b);
    watch(b, a);
}

void Moment::show(EmoteKind kind, float seconds) const {
    for (Pet* pet : everybody()) pet->show_emote(kind, 0, seconds);
}

Prop* Moment::find(uint32_t number) const {
    const uint32_t tag = scene.tag + number;
    const auto found = std::find_if(props.begin(), props.end(), [&](const Prop& prop) { return prop.owner == tag; });
    return found == props.end() ? nullptr : &*found;
}

Prop& Moment::thing(uint32_t number) const {
    if (Prop* prop = find(number)) return *prop;
    // `StagedScene::tick` catches this, reports it and ends the scene.
    throw std::out_of_range("A scene has asked for a thing that isn't on the stage");
}

Prop& Moment::add(uint32_t number, const stage::Thing& thing, float x, float height) const {
    return add_prop(props, thing, x, ground_y - height, scene.tag + number);
}

Prop& Moment::lay(uint32_t number, const stage::Thing& thing, float x) const {
    Prop& prop = add(number, thing, x, 0);
    set_down(prop, x);
    return prop;
}

void Moment::take_away(uint32_t number) const {
    Prop& prop = thing(number);
    // Hidden and without its tag, so that `find` no longer meets it. It isn't erased here, as that
    // would move the props behind it under live references.
    prop.alpha = 0;
    prop.owner = 0;
}

void Moment::set_down(Prop& prop, float x) const {
    prop.pinned = prop.grounded = true;
    prop.x = x;
    prop.y = ground_y - prop.traits().height;
    prop.vx = prop.vy = prop.angle = prop.spin = 0;
}

void Moment::hold(Prop& prop, Vec2 place) const {
    prop.pinned = true;
    prop.grounded = false;
    prop.x = place.x;
    prop.y = place.y;
    prop.vx = prop.vy = prop.spin = 0;
}

void Moment::carry(Prop& prop, Vec2 place) const {
    // When the carrier turns, the place jumps to its other side; at 600 px/s the thing follows by
    // about 17 px on each axis in a frame of 1/35 s.
    glide(prop.x, place.x, 600 * dt);
    glide(prop.y, place.y, 600 * dt);
    hold(prop, {prop.x, prop.y});
}

Vec2 Moment::hand(const Pet& pet, float height) const {
    const Vec2 hand = companion_profile(pet.species).hand;
    return {pet.x + hand.x * pet.facing, pet.feet_y(ground_y) + hand.y * height};
}

Vec2 Moment::mouth(const Pet& pet, float dx, float dy) const {
    const Pet shown = as_drawn(pet);
    const Vec2 mouth = pet_head_anchor(shown, ground_y) + Vec2{dx * shown.facing, dy};
    // A place that isn't finite would stick, because `glide` can't bring a NaN back. The hand
    // serves instead.
    return std::isfinite(mouth.x) && std::isfinite(mouth.y) ? mouth : hand(pet);
}

Pet Moment::as_drawn(const Pet& pet) const {
    Pet shown = pet;
    shown.settle(dt);
    shown.facing = shown.shown_facing();
    return shown;
}

Vec2 Moment::mouth(const Fox& any) const {
    // The offsets are from the feet and get mirrored by the facing below. They follow `leg_phase`,
    // so a thing in the mouth bobs along; in Bounce the sign of cos(p / 2) changes sides after
    // each 2 pi of the phase.
    const float p = any.leg_phase;
    const auto mouth = [&]() -> Vec2 {
        switch (any.state) {
            case FoxState::Wander:
                return {25.5f, -29 - 1.8f * std::fabs(std::sin(2 * p)) + 1.1f * std::cos(2 * p)};
            case FoxState::Dig:
                return {26.5f, -13};
            case FoxState::Stalk:
                return {25, -26};
            case FoxState::Bounce:  // turns about
                return {std::cos(0.5f * p) < 0 ? -24.5f : 24.5f, -30.5f - 6 * std::fabs(std::sin(p))};
            default:
                return {19.5f, -35};
        }
    }();
    return {any.x + mouth.x * any.facing, any.feet_y(ground_y) + mouth.y};
}

bool Moment::chance(float per_second) const {
    // Scales the rate to the frame: 18 a second at 1/35 s is a chance of about 0.51. It yields at
    // most one event a frame, however long that is.
    return scene_rand(context) < per_second * dt;
}

bool Moment::every(float& timer, float period) const {
    timer += dt;
    if (timer < period) return false;
    // Drops what is left over, so a long frame gives one beat, not several to catch up.
    timer = 0;
    return true;
}

void Moment::puffs(float x, float height, float vx, int count) const {
    spawn_scene_puffs(context, x, ground_y - height, vx, count);
}

void Moment::heart(float x, float height) const {
    context.particles.push_back(spawn_heart(x, ground_y - height));
}

void Moment::flash(uint32_t number, float x, float height, float seconds) const {
    Prop& sparkle = add(number, stage::Sparkle{}, x, height);
    sparkle.pinned = sparkle.fading = true;
    sparkle.fade_delay = seconds;
}

void Moment::aim(Prop& stick, Vec2 held, Vec2 tip, Span length) const {
    const Vec2 way = tip - held;
    hold(stick, held);
    stick.angle = std::atan2(way.y, way.x);
    stick.as<stage::RoastingStick>().length = clamp_to(length_of(way), length.x0, length.x1);
}

// Ways, of anybody.

bool glide(float& x, float target, float way) {
    const bool there = std::fabs(target - x) <= way;
    // Ends exactly on the target instead of passing it: from 10 to 4 by 5 gives 5 and false, then
    // 4 and true.
    x = there ? target : x + std::copysign(way, target - x);
    return there;
}

void ease_to(float& x, float target, float rate, float dt) {
    // Capped at 1, so a long frame lands on the target; rate 8 with 0.25 s would otherwise go
    // twice as far.
    x += (target - x) * std::min(rate * dt, 1.0f);
}

void face(Pet& pet, float x) {
    pet.facing = facing_to(pet.x, x);
}

void hop(Pet& pet, float vy) {
    pet.vx = 0;
    pet.vy = vy;
}

void hop_to(Pet& pet, float x, float vy, float seconds) {
    pet.vy = vy;
    // `seconds` must be above 0 and fit the flight that `vy` gives. From 100 to 160 in 0.5 s is
    // 120 px/s.
    pet.vx = (x - pet.x) / seconds;
}

bool get_onto(const Moment& now, Pet& pet, const Prop& thing, float x) {
    // Set while it is still in the air, so that `is_down` compares with the seat, not with the
    // ground. Once landed, it slides to x at 170 px/s.
    pet.ground_override = thing.seat_y();
    if (!now.is_down(pet)) return false;
    pet.vx = 0;
    return glide(pet.x, x, 170 * now.dt);
}

void stand_on(Pet& pet, float y) {
    pet.ground_override = pet.y = y;
    pet.vy = 0;
}

void throw_off(Pet& pet, float vx, float vy) {
    pet.release_y = pet.y - 120;  // as if it fell from up there
    pet.falling = true;
    // Without this it would still have its seat for a ground.
    pet.ground_override.reset();
    pet.vx = vx;
    pet.vy = vy;
    pet.squash = 0.8f;
    pet.action = PetAction::Hop;
    pet.mood = Mood::Startled;
}

void shake_snow_off(const Moment& now, Pet& pet, float puffs_per_second) {
    now.pose(pet, PetAction::Shaking, Mood::Content, 30);
    pet.snow_on_head = 0;
    if (now.chance(puffs_per_second)) now.puffs(pet.x, 18, 0, 1);
}

void dig(const Moment& now, Pet& pet, float facing, float reach, float spray) {
    pet.facing = facing;
    now.look(pet, pet.x + reach * facing, 0);
    now.pose(pet, PetAction::Peer, Mood::Curious, 14);
    if (now.chance(18)) now.puffs(pet.x + 8 * facing, 3, -spray * facing, 1);
}

// Who acts.

namespace {

// Not on a window.
bool stands_on_stage(const Pet& pet, float ground_y) {
    return pet.active && !pet.carried && !pet.in_scene && std::fabs(pet.feet_y(ground_y) - ground_y) < 2;
}

}  // namespace

std::vector<size_t> collect_scene_candidate_pets(const std::vector<Pet>& pets, float ground_y) {
    std::vector<size_t> candidates;
    for (size_t i = 0; i < pets.size(); ++i) {
        const bool is_busy = pets[i].engaged() || pets[i].action == PetAction::Sleep;
        if (stands_on_stage(pets[i], ground_y) && !is_busy) candidates.push_back(i);
    }
    return candidates;
}

// Adds them in the order of their indices behind those already there, so a and b stay the same.
// `max` counts the whole cast and must fit the six places of `Moment::actors`. With `anybody` the
// busy and sleeping may come, but they must still stand on the stage.
void widen_cast(Scene& scene, const Opening& opening, size_t max, bool anybody) {
    const std::vector<Pet>& pets = opening.pets;
    std::vector<size_t> candidates = collect_scene_candidate_pets(pets, opening.context.ground_y);
    if (anybody) {
        candidates.clear();
        for (size_t i = 0; i < pets.size(); ++i) {
            if (stands_on_stage(pets[i], opening.context.ground_y)) candidates.push_back(i);
        }
    }
    for (const size_t pet : candidates) {
        if (scene.cast.size() < max && !is_in(scene.cast, pet)) scene.cast.push_back(pet);
    }
}

bool fox_can_join(const Fox* fox, float ground_y) {
    if (!fox || !fox->is_free() || fox->ride || fox->vy != 0) return false;
    if (fox->y > 0 && std::fabs(fox->y - ground_y) >= 28) return false;
    return fox->state != FoxState::Sleep && fox->state != FoxState::Tossed && fox->state != FoxState::Fall;
}

// Things.

Prop& add_prop(std::vector<Prop>& props, const stage::Thing& thing, float x, float y, uint32_t tag) {
    Prop& prop = props.emplace_back();
    prop.thing = thing;
    prop.x = x;
    prop.y = y;
    prop.owner = tag;
    return prop;
}

// What flies about.

Particle& add_snow(SceneContext& context, float x, float y, float vx, float vy) {
    return context.particles.emplace_back(make_burst_particle(x, y, vx, vy, source_puff, 0));
}

Particle& add_flake(SceneContext& context, float x, float y, float vx, float vy) {
    Particle& flake = add_snow(context, x, y, vx, vy);
    flake.variant = 1;
    flake.angle = two_pi * scene_rand(context);
    flake.spin = 6 * (scene_rand(context) - 0.5f);
    return flake;
}

void spawn_scene_puffs(SceneContext& context, float x, float y, float vx, int count) {
    for (int i = 0; i < count; ++i) {
        const float aside = 120 * (scene_rand(context) - 0.5f);
        add_snow(context, x, y, vx + aside, -(50 + 110 * scene_rand(context)));
    }
}

void spout(SceneContext& context, const Fountain& fountain, float x, float y,
           const std::function<void(float x, float y, float vx, float vy, size_t i)>& emit) {
    for (size_t i = 0; i < fountain.count; ++i) {
        // Spreads the angles evenly; a single one takes `from` and avoids a division by 0. From
        // 0.25 with span 0.5 and count 3 gives 0.25, 0.5 and 0.75 pi: up to the right, straight
        // up, up to the left.
        const float way = fountain.count > 1 ? static_cast<float>(i) / static_cast<float>(fountain.count - 1) : 0.0f;
        const float angle = fountain.jitter * (scene_rand(context) - 0.5f) - pi * (fountain.from + fountain.span * way);
        const float speed = fountain.speed + fountain.range * scene_rand(context);
        const float from_x = x + fountain.width * (scene_rand(context) - 0.5f);
        const float from_y = y - fountain.height * scene_rand(context);
        emit(from_x, from_y, speed * std::cos(angle), speed * std::sin(angle), i);
    }
}

void rise_heart(SceneContext& context, float x, float y) {
    Particle heart = spawn_heart(x, y);
    heart.vx *= 0.4f;
    heart.vy = -26;
    heart.sway = 4;
    context.particles.push_back(heart);
}
