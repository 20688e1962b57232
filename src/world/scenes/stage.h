#pragma once

#include "config/settings.h"
#include "world/companions/fox.h"
#include "world/companions/pet.h"
#include "world/input/events.h"
#include "world/scenes/prop.h"
#include "world/weather/particle.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

struct World;
struct StripFrame;

// Inside a scene everything is in stage px: from the left edge of the stage, at character scale 1.
struct SceneContext {
    std::vector<Particle>& particles;
    std::vector<SoundCue>& sound_cues;
    uint32_t& rng;
    float dt = 0;
    float stage_width = 0;
    float ground_y = 0;    // feet line
    float end_margin = 0;  // from the stage's right end to that of the monitor
    Span desktop{};        // from end to end, with all monitors
};

// A story that companions act out together.
struct Scene {
    std::vector<size_t> cast;  // indices of companions
    uint32_t tag = 0;          // `owner` of its first prop; the others have the numbers after it
    float t = 0;               // s in the phase
    uint8_t phase = 0;
    uint32_t step = 0;  // things done once in this phase
    bool uses_fox = false;

    virtual ~Scene() = default;

    // True when it has ended. `fox` is null when there is none.
    virtual bool tick(std::vector<Pet>& pets, Fox* fox, std::vector<Prop>& props, SceneContext& context) = 0;
};

// Chooses scenes, runs them and ends them.
struct SceneDirector {
    std::vector<Prop> props;  // drawn in this order; those of earlier scenes fade
    std::unique_ptr<Scene> scene;
    int last_index = -1;  // scene started last
    float cooldown = 10;
    float elapsed = 0;
    uint32_t rng = 0xC0FFEE11;
    uint32_t starts = 0;

    void update(std::vector<Pet>& pets, Fox* fox, SceneContext& context, bool enabled, WeatherEffect weather);
    bool try_start(int index, std::vector<Pet>& pets, Fox* fox, SceneContext& context);
    void end_scene(std::vector<Pet>& pets, Fox* fox);

    // Ends it early; the cooldown stays as it is.
    void drop_scene(std::vector<Pet>& pets, Fox* fox);
    bool running() const { return scene != nullptr; }
    bool claims_fox() const { return scene != nullptr && scene->uses_fox; }
};

inline constexpr int scene_count = 24;
const char* scene_display_name(unsigned index);
bool scene_allowed_in_weather(int index, WeatherEffect weather);

// A part of a monitor, beside the desktop icons and the campfire. Its ground is the snow in its middle.
StripFrame stage_area(const World& world);
void run_scene_step(World& world, float dt, const Settings& settings);
void start_scene_now(World& world);

// Companions, fox and props are in stage px until it ends, then back with the particles added meanwhile. The stage is
// flat: in the world everything on it rises and sinks with the snow.
class StageFrame {
public:
    explicit StageFrame(World& world);
    ~StageFrame();
    StageFrame(const StageFrame&) = delete;
    StageFrame& operator=(const StageFrame&) = delete;

    // Null when it isn't there.
    Fox* fox() const { return fox_on_stage; }
    SceneContext context(uint32_t& rng, float dt) const;

private:
    struct Place {
        bool was_active = false;
        bool moved = false;
    };

    float hill(float x) const;
    float slope_under(const Prop& prop) const;
    void follow_snow(stage::Drops& drops, float from, float to) const;
    void follow_snow(Prop& prop) const;
    void enter(Pet& pet) const;
    void leave(Pet& pet) const;

    World& world;
    float left = 0;
    float width = 0;
    float ground_y = 0;  // world px, like the others
    float scale = 1;
    size_t first_particle = 0;
    std::vector<Place> places;  // of the companions
    Fox* fox_on_stage = nullptr;
};
