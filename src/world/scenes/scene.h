#pragma once

#include "world/scenes/stage.h"
#include "world/world.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstdio>
#include <exception>
#include <functional>
#include <memory>
#include <span>
#include <vector>

// A scene has a file of its own: a struct that derives from `StagedScene`, and its maker at the end. The constructor
// plans the places, `stages()` names the stages in the order in which they play, and their bodies follow in that order.
// A stage moves everybody for one frame, again and again until it calls `next()`; after the last one the scene is over.
// Whatever a stage needs is in its `Moment`. Places and lengths are stage px, heights are above the ground.

enum class SceneWeather : uint8_t { Any, Snow, Autumn };

// What there is when a scene begins.
struct Opening {
    size_t a;  // the two who were chosen
    size_t b;
    const std::vector<Pet>& pets;
    const Fox* fox;  // null when there is none
    SceneContext& context;

    float a_x() const { return pets[a].x; }
    float b_x() const { return pets[b].x; }
    float width() const { return context.stage_width; }
    float inside(float x, float margin) const;
    const StageBuild& build(size_t pet) const { return companion_profile(pets[pet].species).on_stage; }
};

// Null when the cast or the place doesn't suit it.
using SceneMaker = std::unique_ptr<Scene>(const Opening& opening);

SceneMaker make_skateboard_chase;
SceneMaker make_snowman_team;
SceneMaker make_sled_ride;
SceneMaker make_scarf_tug;
SceneMaker make_hide_seek;
SceneMaker make_snack_thief;
SceneMaker make_slide_train;
SceneMaker make_dance_party;
SceneMaker make_ice_skating;
SceneMaker make_snow_angels;
SceneMaker make_kite_wind;
SceneMaker make_fox_fort;
SceneMaker make_cuddle_nap;
SceneMaker make_tree_delivery;
SceneMaker make_team_snowball_war;
SceneMaker make_igloo_build;
SceneMaker make_hot_cocoa_stand;
SceneMaker make_pet_train_parade;
SceneMaker make_pet_stack_tower;
SceneMaker make_giant_snowball_avalanche;
SceneMaker make_campfire_burn;
SceneMaker make_fishing_boot_surprise;
SceneMaker make_autumn_leaf_dive;
SceneMaker make_coach_bear_race;

struct SceneInfo {
    const char* name;
    SceneWeather weather;
    bool needs_fox;
    SceneMaker* make;
};

inline constexpr uint32_t tags_of_a_scene = 16;  // one for each of its things
inline constexpr float patience = 9;             // s that a scene waits for somebody to come
const SceneInfo& scene_info(int index);

// How somebody walks in a scene.
struct Gait {
    float rate = 7.8f;  // of the animation
    float cap = 2.4f;   // of its speed factor
    float reach = 4;    // px that count as arrived
    bool snap = false;  // and then stand exactly there
};

// Where somebody stands, and the way it faces there.
struct Spot {
    float x = 0;
    float facing = 1;
};

// What a scene has at hand in one frame, with words for what scenes do often.
struct Moment {
    Scene& scene;
    const Gait& gait;
    SceneContext& context;
    std::vector<Prop>& props;
    Fox* fox;  // null unless `uses_fox`; like the companions it blinks, flies and lands by itself
    Pet& a;    // the first two of the cast
    Pet& b;
    float dt;
    float width;
    float ground_y;
    std::array<Pet*, 6> actors{};

    Moment(Scene& scene, const Gait& gait, std::vector<Pet>& pets, Fox* fox, std::vector<Prop>& props,
           SceneContext& context);

    std::span<Pet* const> everybody() const { return {actors.data(), scene.cast.size()}; }
    Pet& member(size_t i) const { return *actors[i]; }

    // Ways. As near to x as the ends of the stage allow; the same for companions, who turn back before it ends; walking
    // there, true when it has arrived; the same in haste when the way is long; aside, whatever its pose; to a level
    // above the ground, where it stays until it is back at 0.
    float inside(float x, float margin) const;
    float place_near(float x) const;
    bool walk(Pet& pet, float x, float speed) const;
    bool walk(Pet& pet, Spot spot, float speed) const;
    bool walk(Fox& any, Spot spot, float speed, float leg_rate) const;
    bool hurry(Pet& pet, Spot spot, float speed) const;
    bool hurry(Fox& any, Spot spot, float speed, float leg_rate) const;
    bool shift(Pet& pet, float x, float way) const;
    void stand(Pet& pet, Spot spot) const;
    void rise(Pet& pet, float height) const;
    bool is_down(const Pet& pet) const;  // has landed on the ground, or on what carries it
    bool is_down(const Fox& any) const;

    // Poses; `pace` is that of the animation, a second.
    void pose(Pet& pet, PetAction action, Mood mood, float pace) const;
    void cheer(Pet& pet, float pace) const { pose(pet, PetAction::Hop, Mood::Laughing, pace); }
    void look(Pet& pet, float x, float height) const;
    void watch(Pet& pet, const Pet& other) const;    // its face
    void look_at_each_other() const;                 // a and b
    void show(EmoteKind kind, float seconds) const;  // over everybody

    // Things, each by a number from 0 to 15. `add` lets it fly and fall, `lay` puts it on the ground. `thing` may be
    // asked for it until it fades, `find` always. A reference is good for this frame.
    Prop& add(uint32_t number, const stage::Thing& thing, float x, float height) const;
    Prop& lay(uint32_t number, const stage::Thing& thing, float x) const;
    Prop& thing(uint32_t number) const;
    Prop* find(uint32_t number) const;
    void take_away(uint32_t number) const;
    void set_down(Prop& prop, float x) const;
    void hold(Prop& prop, Vec2 place) const;   // in a hand or a mouth
    void carry(Prop& prop, Vec2 place) const;  // the same, but it swings round when they turn
    Vec2 hand(const Pet& pet, float height = 1) const;
    Vec2 mouth(const Pet& pet, float dx, float dy) const;
    Pet as_drawn(const Pet& pet) const;  // in this frame: a change of pose or side has only begun
    Vec2 mouth(const Fox& any) const;

    // Chance, time, sound and what flies about.
    bool chance(float per_second) const;
    bool every(float& timer, float period) const;
    void play(SoundCue cue) const { context.sound_cues.push_back(cue); }
    void puffs(float x, float height, float vx, int count) const;
    void heart(float x, float height) const;

    // A twinkle that goes out by itself; a stick that points somewhere from where it is held, as long as it may be.
    void flash(uint32_t number, float x, float height, float seconds = 0.12f) const;
    void aim(Prop& stick, Vec2 held, Vec2 tip, Span length) const;
};

// `Story` has `stages()`, and a `gait` if it isn't this one.
template <typename Story>
struct StagedScene : Scene {
    using Stage = void (Story::*)(Moment& now);
    static constexpr Gait gait{};

    explicit StagedScene(const Opening& opening) { cast = {opening.a, opening.b}; }

    // Before the stage, in each frame.
    void prepare(Moment&) {}

    bool tick(std::vector<Pet>& pets, Fox* fox, std::vector<Prop>& props, SceneContext& context) final {
        const auto stages = Story::stages();
        Moment now(*this, Story::gait, pets, fox, props, context);
        t += context.dt;
        Story& story = static_cast<Story&>(*this);
        try {
            story.prepare(now);
            (story.*stages[phase])(now);
        } catch (const std::exception& fault) {  // a mistake in the story: it ends, the desktop lives on
            std::fprintf(stderr, "A scene broke off in stage %d: %s\n", phase, fault.what());
            return true;
        }
        return phase >= stages.size();
    }

    void next() { turn_to(phase + size_t{1}); }
    void end() { turn_to(Story::stages().size()); }
    void skip_to(Stage stage) {
        const auto stages = Story::stages();
        turn_to(static_cast<size_t>(std::find(stages.begin(), stages.end(), stage) - stages.begin()));
    }

    // True the first time in this stage that it is asked for that event, a number below 32.
    bool once(int event) {
        const bool is_first = !happened(event);
        step |= 1u << event;
        return is_first;
    }
    bool happened(int event) const { return (step >> event & 1) != 0; }

private:
    void turn_to(size_t page) {
        phase = static_cast<uint8_t>(page);
        t = 0;
        step = 0;
    }
};

float scene_rand(SceneContext& context);
size_t scene_pick_index(SceneContext& context, size_t n);

bool glide(float& x, float target, float way);  // no farther than that; true when it is there
void ease_to(float& x, float target, float rate, float dt);
void face(Pet& pet, float x);

// Up with `vy`: on the spot, or landing at x after so many seconds.
void hop(Pet& pet, float vy);
void hop_to(Pet& pet, float x, float vy, float seconds);

// On its way in the air onto a thing, and then to the right place on it; true when it is there.
bool get_onto(const Moment& now, Pet& pet, const Prop& thing, float x);
void stand_on(Pet& pet, float y);

// Off what it rode on, so hard that it lands dazed; and when it has got up again, the snow comes off its coat.
void throw_off(Pet& pet, float vx, float vy);
void shake_snow_off(const Moment& now, Pet& pet, float puffs_per_second);

// Scratches in the snow `reach` px before it, which flies out behind.
void dig(const Moment& now, Pet& pet, float facing, float reach, float spray);

std::vector<size_t> collect_scene_candidate_pets(const std::vector<Pet>& pets, float ground_y);

// Adds companions up to `max` in all; with `anybody` those too that are busy with something of their own.
void widen_cast(Scene& scene, const Opening& opening, size_t max, bool anybody = false);
bool fox_can_join(const Fox* fox, float ground_y);

Prop& add_prop(std::vector<Prop>& props, const stage::Thing& thing, float x, float y, uint32_t tag);

// A burst upward: angles in units of pi, `width` and `height` of the place that it starts from.
struct Fountain {
    size_t count = 0;
    float jitter = 0;
    float from = 0;
    float span = 0;
    float speed = 0;
    float range = 0;
    float width = 0;
    float height = 0;
};

void spawn_scene_puffs(SceneContext& context, float x, float y, float vx, int count);
Particle& add_snow(SceneContext& context, float x, float y, float vx, float vy);
Particle& add_flake(SceneContext& context, float x, float y, float vx, float vy);  // tumbles
void spout(SceneContext& context, const Fountain& fountain, float x, float y,
           const std::function<void(float x, float y, float vx, float vy, size_t i)>& emit);
void rise_heart(SceneContext& context, float x, float y);
