#include "world/scenes/scene.h"

#include "base/num.h"
#include "base/random.h"

#include <algorithm>
#include <array>
#include <cmath>

// The scenes there are, who may act in them, and the steps that they share.

namespace {

using enum SceneWeather;

// The order is the one in which "Play scene" goes through them.
constexpr std::array<SceneInfo, scene_count> scenes{{
    {"Skateboard Chase", Any, false, make_skateboard_chase},
    {"Snowman Team", Snow, false, make_snowman_team},
    {"Sled Ride", Snow, false, make_sled_ride},
    {"Scarf Tug", Any, false, nullptr},
    {"Hide & Seek", Any, false, nullptr},
    {"Snack Thief", Any, false, nullptr},
    {"Slide Train", Snow, false, nullptr},
    {"Dance Party", Any, false, nullptr},
    {"Ice Skating", Snow, false, nullptr},
    {"Snow Angels", Snow, false, nullptr},
    {"Kite Wind", Any, false, nullptr},
    {"Fox Fort", Snow, true, nullptr},
    {"Cuddle Nap", Any, false, nullptr},
    {"Tree Delivery", Snow, false, nullptr},
    {"Team Snowball War", Snow, false, nullptr},
    {"Igloo Build", Snow, false, nullptr},
    {"Hot Cocoa Stand", Any, false, nullptr},
    {"Pet Train Parade", Any, false, nullptr},
    {"Pet Stack Tower", Any, false, nullptr},
    {"Snowball Avalanche", Snow, false, nullptr},
    {"Campfire Burn", Any, false, nullptr},
    {"Fishing Surprise", Any, false, nullptr},
    {"Autumn Leaf Dive", Autumn, false, nullptr},
    {"Coach Bear Race", Any, false, nullptr},
}};

// From the feet to what it holds, by `Species`.
constexpr std::array<Vec2, species_count> hold_offsets{{
    {13, -30},
    {22, -24},
    {22, -24},
    {22, -24},
    {22, -24},
    {22, -24},
    {22, -24},
    {16, -8.5f},
    {26, -22},
    {13, -22},
    {21.5f, -15.5f},
}};

float facing_to(float from, float to) {
    return to >= from ? 1.0f : -1.0f;
}

bool is_in(const std::vector<size_t>& cast, size_t pet) {
    return std::find(cast.begin(), cast.end(), pet) != cast.end();
}

}  // namespace

const SceneInfo& scene_info(int index) {
    return scenes[static_cast<size_t>((index % scene_count + scene_count) % scene_count)];
}

const char* scene_display_name(unsigned index) {
    return scenes[index % scene_count].name;
}

bool scene_allowed_in_weather(int index, WeatherEffect weather) {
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

bool can_play_scene(int index, WeatherEffect weather) {
    return scene_info(index).make && scene_allowed_in_weather(index, weather);
}

// Chance.

float scene_rand(SceneContext& context) {
    return xorshift32_unit(context.rng);
}

size_t scene_pick_index(SceneContext& context, size_t n) {
    const auto index = to_whole<size_t>(static_cast<float>(n) * scene_rand(context));
    return n == 0 ? 0 : std::min(index, n - 1);
}

bool chance(SceneContext& context, float per_second) {
    return scene_rand(context) < per_second * context.dt;
}

// Time.

bool every(float& timer, float period, float dt) {
    timer += dt;
    if (timer < period) return false;
    timer = 0;
    return true;
}

void next_phase(Scene& scene) {
    ++scene.phase;
    scene.t = 0;
    scene.step = 0;
}

bool due(Scene& scene, uint8_t step, float time) {
    if (scene.step != step || scene.t < time) return false;
    ++scene.step;
    return true;
}

// Ways.

Prop* Moment::find(uint32_t tag) const {
    return find_prop(props, tag);
}

void Moment::pose(Pet& pet, PetAction action, Mood mood, float pace) const {
    pet.action = action;
    pet.mood = mood;
    pet.anim_clock += pace * dt;
}

bool on_line(const Pet& pet, float ground_y) {
    const float line = pet.ground_override.value_or(ground_y);
    return pet.vy >= 0 && (std::fabs(pet.y - line) < 1.5f || pet.vy == 0);
}

bool on_line(const Fox& fox, float ground_y) {
    return fox.vy >= 0 && (fox.y >= ground_y - 1 || fox.vy == 0);
}

bool walk_to(Pet& pet, float x, float speed, const Gait& gait, float dt) {
    const float way = x - pet.x;
    if (std::fabs(way) < gait.reach) {
        pet.action = PetAction::Rest;
        if (gait.snap) pet.x = x;
        return true;
    }
    face(pet, x);
    pet.x += std::min(speed * dt, std::fabs(way)) * pet.facing;
    pet.action = PetAction::Walk;
    pet.anim_clock += gait.rate * clamp_to(speed / 50, 0.8f, gait.cap) * dt;
    return false;
}

bool walk_to(Fox& fox, float x, float speed, float leg_rate, float reach, SceneContext& context) {
    fox.y = context.ground_y;
    const float way = x - fox.x;
    if (std::fabs(way) < reach) {
        fox.x = x;
        return true;
    }
    fox.facing = facing_to(fox.x, x);
    fox.x += std::min(speed * context.dt, std::fabs(way)) * fox.facing;
    fox.state = FoxState::Wander;
    fox.leg_phase += leg_rate * context.dt;
    return false;
}

float hurried(float speed, float way) {
    constexpr float fastest = 380;
    return clamp_to(std::fabs(way) / 1.8f, speed, fastest);
}

void ease_to(float& x, float target, float rate, float dt) {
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
    pet.vx = (x - pet.x) / seconds;
}

bool get_onto(const Moment& now, Pet& pet, const Prop& thing, float x) {
    pet.ground_override = thing.seat_y();
    if (!on_line(pet, now.ground_y)) return false;
    const float step = 170 * now.dt;
    const float way = x - pet.x;
    pet.vx = 0;
    pet.x = std::fabs(way) <= step ? x : pet.x + std::copysign(step, way);
    return std::fabs(way) <= step;
}

void stand_on(Pet& pet, float y) {
    pet.ground_override = pet.y = y;
    pet.vy = 0;
}

void stand_on_ground(Pet& pet, float ground_y) {
    pet.ground_override.reset();
    pet.y = ground_y;
    pet.vy = 0;
}

void throw_off(Pet& pet, float vx, float vy) {
    pet.release_y = pet.y - 120;  // as if it fell from up there
    pet.falling = true;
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
    if (chance(now.context, puffs_per_second)) spawn_scene_puffs(now.context, pet.x, now.ground_y - 18, 0, 1);
}

void dig(const Moment& now, Pet& pet, float facing, float reach, float spray) {
    pet.facing = facing;
    pet.look_at = Vec2{pet.x + reach * facing, now.ground_y};
    now.pose(pet, PetAction::Peer, Mood::Curious, 14);
    if (chance(now.context, 18)) {
        spawn_scene_puffs(now.context, pet.x + 8 * facing, now.ground_y - 3, -spray * facing, 1);
    }
}

// Hands and mouths.

Vec2 hold_point(const Pet& pet, float ground_y, float height) {
    const Vec2 hand = hold_offsets[static_cast<size_t>(pet.species)];
    return {pet.x + hand.x * pet.facing, pet.feet_y(ground_y) + hand.y * height};
}

Vec2 mouth_point(const Pet& pet, float ground_y, float dx, float dy) {
    const Vec2 mouth = pet_head_anchor(pet, ground_y) + Vec2{dx * pet.facing, dy};
    return std::isfinite(mouth.x) && std::isfinite(mouth.y) ? mouth : hold_point(pet, ground_y);
}

Vec2 fox_mouth_point(const Fox& fox, float ground_y) {
    const float p = fox.leg_phase;
    const auto mouth = [&]() -> Vec2 {
        switch (fox.state) {
            case FoxState::Wander:
                return {25.5f, -29 - 1.8f * std::fabs(std::sin(2 * p)) + 1.1f * std::cos(2 * p)};
            case FoxState::Dig:
                return {26.5f, -13};
            case FoxState::Approach:
                return {25, -26};
            case FoxState::Bounce:
                return {24.5f, -30.5f - 6 * std::fabs(std::sin(p))};
            default:
                return {19.5f, -35};
        }
    }();
    return {fox.x + mouth.x * fox.facing, (fox.y > 0 ? fox.y : ground_y) + mouth.y};
}

// Who acts.

std::vector<size_t> collect_scene_candidate_pets(const std::vector<Pet>& pets, float ground_y) {
    std::vector<size_t> candidates;
    for (size_t i = 0; i < pets.size(); ++i) {
        const Pet& pet = pets[i];
        const bool taken = !pet.active || pet.carried || pet.in_scene || pet.engaged();
        const bool stands_there = std::fabs(pet.feet_y(ground_y) - ground_y) < 2;
        if (!taken && stands_there && pet.action != PetAction::Sleep) candidates.push_back(i);
    }
    return candidates;
}

void widen_cast(Scene& scene, const std::vector<Pet>& pets, float ground_y, size_t max, bool anybody) {
    std::vector<size_t> candidates = collect_scene_candidate_pets(pets, ground_y);
    if (anybody) {
        candidates.clear();
        for (size_t i = 0; i < pets.size(); ++i) {
            if (pets[i].active && !pets[i].carried && !pets[i].in_scene) candidates.push_back(i);
        }
    }
    for (const size_t pet : candidates) {
        if (scene.cast.size() < max && !is_in(scene.cast, pet)) scene.cast.push_back(pet);
    }
}

bool fox_can_join(const Fox* fox, float ground_y, bool in_a_leap) {
    if (!fox || !fox->is_free() || fox->ride) return false;
    if (fox->y > 0 && std::fabs(fox->y - ground_y) >= 28) return false;
    switch (fox->state) {
        case FoxState::Lie:
        case FoxState::Tossed:
        case FoxState::Fall:
            return false;
        case FoxState::Leap:
            return in_a_leap;
        default:
            return true;
    }
}

// Things.

Prop* find_prop(std::vector<Prop>& props, uint32_t tag) {
    const auto found = std::find_if(props.begin(), props.end(), [&](const Prop& prop) { return prop.owner == tag; });
    return found == props.end() ? nullptr : &*found;
}

Prop& add_prop(std::vector<Prop>& props, const stage::Thing& thing, float x, float y, uint32_t tag) {
    Prop& prop = props.emplace_back();
    prop.thing = thing;
    prop.x = x;
    prop.y = y;
    prop.owner = tag;
    return prop;
}

void vanish(Prop* prop) {
    if (prop) prop->alpha = 0;
}

// What flies about.

Particle& add_snow(SceneContext& context, float x, float y, float vx, float vy) {
    return context.particles.emplace_back(make_burst_particle(x, y, vx, vy, source_puff, 0));
}

void spawn_scene_puffs(SceneContext& context, float x, float y, float vx, int count) {
    for (int i = 0; i < count; ++i) {
        const float aside = 120 * (scene_rand(context) - 0.5f);
        add_snow(context, x, y, vx + aside, -(50 + 110 * scene_rand(context)));
    }
}

void fan(SceneContext& context, const Fan& fan, float x, float y,
         const std::function<void(float x, float y, float vx, float vy, size_t i)>& emit) {
    for (size_t i = 0; i < fan.count; ++i) {
        const float way = fan.count > 1 ? static_cast<float>(i) / static_cast<float>(fan.count - 1) : 0.0f;
        const float angle = fan.jitter * (scene_rand(context) - 0.5f) - pi * (fan.from + fan.span * way);
        const float speed = fan.speed + fan.range * scene_rand(context);
        const float from_x = x + fan.width * (scene_rand(context) - 0.5f);
        const float from_y = y - fan.height * scene_rand(context);
        emit(from_x, from_y, speed * std::cos(angle), speed * std::sin(angle), i);
    }
}

void rise_speck(SceneContext& context, float x, float y) {
    Particle speck = spawn_glow_speck(x, y);
    speck.vx *= 0.4f;
    speck.vy = -26;
    speck.sway = 4;
    context.particles.push_back(speck);
}
