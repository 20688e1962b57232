#pragma once

#include "world/scenes/stage.h"
#include "world/world.h"

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

// The steps that scenes are written in. Everything is in stage px.

enum class SceneWeather : uint8_t { Any, Snow, Autumn };

// Begins a scene with the companions a and b; null when they or the place don't suit it.
using SceneMaker = std::unique_ptr<Scene>(size_t a, size_t b, std::vector<Pet>& pets, Fox* fox, SceneContext& context);

struct SceneInfo {
    const char* name;
    SceneWeather weather;
    bool needs_fox;
    SceneMaker* make;
};

inline constexpr int scene_count = 24;
const SceneInfo& scene_info(int index);

// There is such a scene and it suits the weather.
bool can_play_scene(int index, WeatherEffect weather);

SceneMaker make_skateboard_chase;
SceneMaker make_snowman_team;
SceneMaker make_sled_ride;

// What a scene has at hand in one frame.
struct Moment {
    Pet& a;  // the first two of its cast
    Pet& b;
    std::vector<Pet>& pets;
    Fox* fox;
    std::vector<Prop>& props;
    SceneContext& context;
    float dt;
    float width;
    float ground_y;

    std::array<Pet*, 2> both() const { return {&a, &b}; }
    Prop* find(uint32_t tag) const;

    // `pace` is that of the animation, a second.
    void pose(Pet& pet, PetAction action, Mood mood, float pace) const;
    void play(SoundCue cue) const { context.sound_cues.push_back(cue); }
};

// A scene told in stages, one for each phase: `Story::stages` names them in the order in which they play. A stage moves
// everybody for one frame and turns the page when it is done; the last one sets `over`.
template <typename Story>
struct StagedScene : Scene {
    using Stage = void (Story::*)(Moment& now);
    bool over = false;

    StagedScene(size_t a, size_t b) { cast = {a, b}; }

    // Before the stage, in each frame.
    void prepare(Moment&) {}

    bool tick(std::vector<Pet>& pets, Fox* fox, std::vector<Prop>& props, SceneContext& context) final {
        if (cast.size() < 2 || cast[0] == cast[1] || cast[0] >= pets.size() || cast[1] >= pets.size()) return true;
        Moment now{pets[cast[0]],       pets[cast[1]],   pets, fox, props, context, context.dt,
                   context.stage_width, context.ground_y};
        t += context.dt;
        Story& story = static_cast<Story&>(*this);
        story.prepare(now);
        const Stage stage = Story::stages[phase];
        (story.*stage)(now);
        return over;
    }

    void skip_to(Stage stage) {
        next_phase(*this);
        phase = 0;
        while (Story::stages[phase] != stage) ++phase;
    }
};

// How somebody walks in a scene.
struct Gait {
    float rate = 7.8f;  // of the animation
    float cap = 2.4f;   // of its speed factor
    float reach = 4;    // px that count as arrived
    bool snap = false;  // and then stand exactly there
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

// True once, when the phase has lasted that long; `step` counts such moments from 0 on.
bool due(Scene& scene, uint8_t step, float time);

// Down on the ground line or on what carries it.
bool on_line(const Pet& pet, float ground_y);
bool on_line(const Fox& fox, float ground_y);

// True when they are there.
bool walk_to(Pet& pet, float x, float speed, const Gait& gait, float dt);
bool walk_to(Fox& fox, float x, float speed, float leg_rate, float reach, SceneContext& context);

// Walking speed for a long way: they hurry until they are close.
float hurried(float speed, float way);
void ease_to(float& x, float target, float rate, float dt);
void face(Pet& pet, float x);

// Up with `vy`: on the spot, or landing at x after so many seconds.
void hop(Pet& pet, float vy);
void hop_to(Pet& pet, float x, float vy, float seconds);

// On its way in the air onto a thing, and then to the right place on it; true when it is there.
bool get_onto(const Moment& now, Pet& pet, const Prop& thing, float x);
void stand_on(Pet& pet, float y);
void stand_on_ground(Pet& pet, float ground_y);

// Off what it rode on, so hard that it lands dazed; and when it has got up again, the snow comes off its coat.
void throw_off(Pet& pet, float vx, float vy);
void shake_snow_off(const Moment& now, Pet& pet, float puffs_per_second);

// Scratches in the snow `reach` px before it, which flies out behind.
void dig(const Moment& now, Pet& pet, float facing, float reach, float spray);

// Where somebody holds a thing.
Vec2 hold_point(const Pet& pet, float ground_y, float height = 1);
Vec2 mouth_point(const Pet& pet, float ground_y, float dx, float dy);
Vec2 fox_mouth_point(const Fox& fox, float ground_y);

std::vector<size_t> collect_scene_candidate_pets(const std::vector<Pet>& pets, float ground_y);

// Adds companions up to `max` in all; with `anybody` those too that are busy with something of their own.
void widen_cast(Scene& scene, const std::vector<Pet>& pets, float ground_y, size_t max, bool anybody = false);
bool fox_can_join(const Fox* fox, float ground_y, bool in_a_leap = false);

// Adding a prop may move the list: find others again afterwards.
Prop* find_prop(std::vector<Prop>& props, uint32_t tag);
Prop& add_prop(std::vector<Prop>& props, const stage::Thing& thing, float x, float y, uint32_t tag);
void vanish(Prop* prop);

void spawn_scene_puffs(SceneContext& context, float x, float y, float vx, int count);
Particle& add_snow(SceneContext& context, float x, float y, float vx, float vy);
void fan(SceneContext& context, const Fan& fan, float x, float y,
         const std::function<void(float x, float y, float vx, float vy, size_t i)>& emit);
void rise_speck(SceneContext& context, float x, float y);
