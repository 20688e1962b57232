#pragma once

#include "world/scenes/stage.h"
#include "world/world.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

// The steps that scenes are written in. Everything is in stage px.

enum class SceneWeather : uint8_t { Any, Snow, Autumn };

struct SceneInfo {
    const char* name;
    SceneWeather weather;
    bool needs_fox;

    // Null when the companions or the place don't suit it.
    std::unique_ptr<Scene> (*make)(size_t a, size_t b, std::vector<Pet>& pets, Fox* fox, SceneContext& context);
};

inline constexpr int scene_count = 24;
const SceneInfo& scene_info(int index);

// How somebody walks in a scene.
struct Gait {
    float rate = 7.8f;   // of the animation
    float cap = 2.4f;    // of its speed factor
    float reach = 4;     // px that count as arrived
    bool snap = false;   // and then stand exactly there
};

// A burst upward: angles in units of pi, `width` and `height` of the place that it starts from.
struct Fan {
    size_t count = 0;
    float jitter = 0;
    float from = 0;
    float span = 0;
    float speed = 0;
    float range = 0;
    float width = 0;
    float height = 0;
};

float scene_rand(SceneContext& context);
size_t scene_pick_index(SceneContext& context, size_t n);
bool chance(SceneContext& context, float per_second);

// True each time `period` has passed.
bool every(float& timer, float period, float dt);
void next_phase(Scene& scene);

// Down on the ground line or on what carries it.
bool on_line(const Pet& pet, float ground_y);
bool on_line(const Fox& fox, float ground_y);

// True when they are there.
bool walk_to(Pet& pet, float x, float speed, const Gait& gait, float dt);
bool walk_to(Fox& fox, float x, float speed, float leg_rate, float reach, SceneContext& context);
void ease_to(float& x, float target, float rate, float dt);
void face(Pet& pet, float x);
void hop_to(Pet& pet, float x, float vy, float seconds);
void stand_on(Pet& pet, float y);
void stand_on_ground(Pet& pet, float ground_y);

// Where somebody holds a thing.
Vec2 hold_point(const Pet& pet, float ground_y, float height = 1);
Vec2 mouth_point(const Pet& pet, float ground_y, float dx, float dy);
Vec2 fox_mouth_point(const Fox& fox, float ground_y);

std::vector<size_t> collect_scene_candidate_pets(const std::vector<Pet>& pets, float ground_y);
void widen_cast(Scene& scene, const std::vector<Pet>& pets, float ground_y, size_t max);
bool fox_can_join(const Fox* fox, float ground_y);

// Adding a prop may move the list: find others again afterwards.
Prop* find_prop(std::vector<Prop>& props, uint32_t tag);
Prop& add_prop(std::vector<Prop>& props, PropKind kind, float x, float y, uint32_t tag);
void vanish(Prop* prop);

void spawn_scene_puffs(SceneContext& context, float x, float y, float vx, int count);
Particle& add_snow(SceneContext& context, float x, float y, float vx, float vy);
void fan(SceneContext& context, const Fan& fan, float x, float y,
         const std::function<void(float x, float y, float vx, float vy, size_t i)>& emit);
void rise_speck(SceneContext& context, float x, float y);
