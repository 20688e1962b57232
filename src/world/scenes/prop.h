#pragma once

#include "base/types.h"
#include "world/companions/pet.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <variant>

struct SceneContext;

// What `Prop::update` and the world ask of every kind of thing; lengths in stage px.
struct PropTraits {
    float margin = 20;           // its reference point stays that far from the ends of the stage
    float height = 0;            // of its reference point above the ground, at rest
    float top = 0;               // of its seat above the reference point
    float obstacle = 0;          // half the width that it keeps free
    float fade = 0.72f;          // alpha a second
    bool fades_at_once = false;  // whatever its `fade_delay`
    float pace = 0;              // of its animation clock, a second
    bool behind = false;         // the companions, like lights, tracks and the igloo, whose door somebody looks in at
};

enum class Roast : uint8_t { Raw, Toasted, Burning, Charred };
enum class CoachMotion : uint8_t { Walk, Stand, Whistle, Run, Cheer };

// The things that scenes bring, each with its own numbers. Lengths are stage px (character scale 1) for good, but
// places on the stage are px of the world like those of the prop itself: `move_places` hands them over. An `age` (s)
// grows by itself; `run` changes what else changes by itself.
namespace stage {

using Place = std::function<void(float& x, float& y)>;

inline void run_down(float& left, float amount) {
    left = std::max(left - amount, 0.0f);
}

// How much lower the snow lies along something than at its start, in equal steps.
using Drops = std::array<float, 17>;

// What a rolling ball leaves in the snow.
struct Track {
    Vec2 from;
    Vec2 to;
    Drops drops{};

    void move_places(const Place& move) {
        move(from.x, from.y);
        move(to.x, to.y);
    }
};

struct Skateboard {
    PropTraits traits() const { return {.height = 4.6f, .top = 1.4f}; }
};

struct SnowmanBall {
    float radius = 4;
    float roll = 0;  // angle
    bool has_face = false;
    float side = 1;  // that the face looks to
    std::optional<Track> track{};

    PropTraits traits() const { return {.height = radius, .top = radius}; }
    void move_places(const Place& move) {
        if (track) track->move_places(move);
    }
};

struct Snowman {
    float base = 16;  // radii
    float chest = 11;
    float head = 7;
    float side = 1;
    bool has_head = false;
    bool has_arms = false;
    uint8_t face = 0;        // nose, eyes and mouth of coal come in this order: so many are there
    Vec2 sparkle{};          // where something was added, from the ground under it
    float sparkle_left = 0;  // s

    PropTraits traits() const {
        return {.height = base, .top = base + 1.6f * (chest + head), .obstacle = base + 8, .fade = 0.5f};
    }
    void run(float dt) { run_down(sparkle_left, dt); }
};

struct Sled {
    std::optional<Vec2> rope_end{};  // who tows it holds it there

    PropTraits traits() const { return {.margin = 34, .height = 6, .top = 2.2f}; }
    void move_places(const Place& move) {
        if (rope_end) move(rope_end->x, rope_end->y);
    }
};

struct SnowHeap {
    PropTraits traits() const { return {.obstacle = 20}; }
};

struct SnowballPile {
    uint8_t balls = 2;  // up to 3

    PropTraits traits() const { return {.top = 1.4f, .obstacle = 20}; }
};

struct ThrownSnowball {
    float size = 1;
    std::array<Vec2, 5> trail{};  // its last places, oldest first
    uint8_t trail_len = 0;

    PropTraits traits() const { return {.height = 4.2f * size, .top = 1.4f}; }
    void move_places(const Place& move) {
        for (size_t i = 0; i < trail_len; ++i) move(trail[i].x, trail[i].y);
    }
};

// Flies and falls like a cloth.
struct LooseScarf {
    float length = 1;  // 0.5 after it was torn
    float ripple = 0;

    PropTraits traits() const { return {.margin = 38, .height = 3.5f, .top = 1.4f, .pace = 3.2f}; }
    void run(float dt) { ripple += 5 * dt; }
};

struct WornScarf {
    float facing = 1;  // of who wears it
    float wave = 0;
    bool long_tail = true;

    PropTraits traits() const { return {.margin = 38, .top = 1.4f}; }
};

struct TautScarf {
    Vec2 other_end{};
    float slack = 0;

    PropTraits traits() const { return {.margin = 38, .top = 1.4f}; }
    void move_places(const Place& move) { move(other_end.x, other_end.y); }
};

struct SnowDrift {
    float growth = 0;  // 0..1
    float shiver = 0;  // aside
    float half_width = 19;
    float height = 15;

    PropTraits traits() const { return {.top = 1.4f, .obstacle = half_width + 8}; }
};

struct Treat {
    TreatKind look{};
    bool bitten = false;

    PropTraits traits() const { return {.margin = 14, .height = 4.2f, .top = 3.5f}; }
};

struct IceSlide {
    float length = 4;

    PropTraits traits() const { return {.margin = length / 2 + 6, .pace = 3.2f}; }
};

struct IceRink {
    float width = 160;
    uint8_t marks = 1;  // of skates, up to 8
    float burst = 0.9f;
    float skater_x = 0;  // from the middle
    float skater_facing = 1;
    float fresh_trail = 0;

    PropTraits traits() const {
        return {.margin = width / 2 + 8, .obstacle = width / 2 + 8, .fade = 0.8f, .fades_at_once = true, .pace = 3.2f};
    }
    void run(float dt) {
        run_down(burst, dt);
        run_down(fresh_trail, 1.4f * dt);
    }
};

// Goes out by itself.
struct Sparkle {
    PropTraits traits() const { return {.margin = 16, .fade = 5, .pace = 3.2f, .behind = true}; }
};

struct MusicBox {
    bool plays = false;
    float lid = 0;     // 0..1
    float played = 0;  // s
    float crank_side = 1;

    PropTraits traits() const {
        return {.height = 6, .top = 1.4f, .obstacle = 18, .fade = 0.8f, .fades_at_once = true};
    }
    void run(float dt) {
        if (plays) played += dt;
    }
};

struct SnowAngel {
    float size = 1;
    float wings = 0.08f;  // how far they are spread, up to 1.25
    bool finished = false;

    PropTraits traits() const { return {.margin = 26 * size, .pace = 3.2f}; }
};

struct ParadeSnowflake {
    float size = 0.42f;

    PropTraits traits() const { return {.pace = 3.2f}; }
};

// Flies away when nobody holds its line.
struct Kite {
    std::optional<Vec2> line_end{};
    float wind = 1;  // side that it blows to
    float flutter = 0;

    PropTraits traits() const { return {.fade = is_loose() ? 0 : PropTraits{}.fade}; }
    bool is_loose() const { return !line_end; }
    void run(float dt) { flutter += (is_loose() ? 7.2f : 5.4f) * dt; }
    void move_places(const Place& move) {
        if (line_end) move(line_end->x, line_end->y);
    }
};

struct SnowTracks {
    float length = 0;  // to the right; negative = to the left
    Drops drops{};

    PropTraits traits() const { return {.behind = true}; }
};

struct Campfire {
    float age = 0;
    float flame = 0.85f;  // up to 1.2
    float smoke = 0;      // 0..1

    PropTraits traits() const { return {.margin = 24, .obstacle = 28, .fade = 0.85f}; }
};

struct RoastingStick {
    Roast roast{};
    float length = 24;  // 0 = the marshmallow alone
    float age = 0;

    PropTraits traits() const { return {.margin = 12, .fade = 0.85f}; }
};

struct SnowFort {
    uint8_t stage = 1;  // up to 3
    float ruin = 0;     // 0..1
    float age = 0;

    PropTraits traits() const { return {.margin = 60, .obstacle = 34, .fade = 0.85f}; }
};

struct SnowBrick {
    float size = 1;

    PropTraits traits() const { return {.margin = 12, .height = 3.5f * size, .top = 3.5f * size}; }
};

struct WarmGlow {
    float glow = 0;  // 0..1
    float twinkle = 0;
    float age = 0;

    PropTraits traits() const { return {.margin = 36, .fade = 0.85f, .behind = true}; }
};

struct SleepBubble {
    float breath = 0;  // 0..1
    float facing = 1;  // of the sleeper
    float size = 0.45f;
    float age = 0;

    PropTraits traits() const { return {.margin = 16, .fade = 0.85f}; }
};

struct DeliveryTree {
    float tilt = 0;  // angle; 0 = upright
    uint8_t baubles = 0;
    bool has_lights = false;
    bool has_star = false;
    float age = 0;

    PropTraits traits() const { return {.margin = 38, .top = 1.4f, .obstacle = 34}; }
};

struct TeamFort {
    bool blue = false;
    uint8_t bricks = 0;  // up to 6
    uint8_t balls = 0;   // up to 3

    PropTraits traits() const { return {.margin = 28, .top = 1.4f, .obstacle = 24, .fade = 3.4f}; }
};

struct Igloo {
    uint8_t steps = 0;  // up to 8
    bool complete = false;
    float since_step = 0;  // s

    PropTraits traits() const { return {.margin = 44, .top = 1.4f, .obstacle = 36, .behind = true}; }
    void run(float dt) { since_step += dt; }
};

struct CocoaStand {
    uint8_t marshmallows = 4;
    uint8_t mugs = 1;   // up to 3
    float wobble = 0;   // angle
    float pouring = 0;  // 0..1
    float age = 0;

    PropTraits traits() const { return {.margin = 30, .top = 16, .obstacle = 30, .fade = 0.85f}; }
};

struct Marshmallow {
    float size = 1;

    PropTraits traits() const { return {.margin = 10, .height = 3.2f * size, .top = 3.2f * size}; }
};

struct TowerStar {
    float excitement = 0.4f;  // 0..1
    float age = 0;

    PropTraits traits() const { return {.margin = 16, .fade = 0.85f}; }
};

struct GiantSnowball {
    float radius = 4.5f;
    float roll = 0;   // angle
    float speed = 0;  // to the right
    std::optional<Track> track{};

    PropTraits traits() const { return {.margin = std::max(radius + 6, 16.0f), .height = radius, .top = radius}; }
    void move_places(const Place& move) {
        if (track) track->move_places(move);
    }
};

struct RaceCourse {
    float start = 0;
    float finish = 0;
    bool tape_torn = false;

    PropTraits traits() const { return {}; }
    void move_places(const Place& move) {
        float y = 0;
        move(start, y);
        move(finish, y);
    }
};

struct CoachBear {
    CoachMotion motion{};
    float x = 0;  // where it is: it may leave the stage, which keeps the prop
    float facing = -1;
    float walk_phase = 0;
    float whistle = 0;  // 0..1
    float age = 0;

    PropTraits traits() const { return {}; }
    void move_places(const Place& move) {
        float y = 0;
        move(x, y);
    }
};

struct LeafPile {
    float growth = 0.25f;  // up to 1
    float lean = 0;
    float half_width = 34;
    float height = 22;
    float stir = 0.55f;

    PropTraits traits() const { return {.margin = std::max(growth * half_width, 12.0f), .pace = 14}; }
    void run(float dt) { run_down(stir, 1.6f * dt); }
};

struct FishingHole {
    float width = 86;
    float ring = 0.45f;
    float glint = 0.7f;

    PropTraits traits() const { return {.margin = width / 2 + 8, .fade = 0.8f, .fades_at_once = true, .pace = 3.2f}; }
    void run(float dt) {
        run_down(ring, 0.95f * dt);
        run_down(glint, dt);
    }
};

struct SoggyBoot {
    float water = 1;  // left in it
    float age = 0;

    PropTraits traits() const { return {.margin = 18, .height = 9.5f, .top = 6, .fade = 0.8f}; }
    void run(float dt) { run_down(water, 0.24f * dt); }
};

using Thing = std::variant<Skateboard, SnowmanBall, Snowman, Sled, SnowHeap, SnowballPile, ThrownSnowball, LooseScarf,
                           WornScarf, TautScarf, SnowDrift, Treat, IceSlide, IceRink, Sparkle, MusicBox, SnowAngel,
                           ParadeSnowflake, Kite, SnowTracks, Campfire, RoastingStick, SnowFort, SnowBrick, WarmGlow,
                           SleepBubble, DeliveryTree, TeamFort, Igloo, CocoaStand, Marshmallow, TowerStar,
                           GiantSnowball, RaceCourse, CoachBear, LeafPile, FishingHole, SoggyBoot>;

}  // namespace stage

// A thing on the stage of a scene. Speeds stay in stage px for good.
struct Prop {
    stage::Thing thing;
    float x = 0;
    float y = 0;
    float vx = 0;
    float vy = 0;
    float angle = 0;
    float spin = 0;        // rad/s, in the air
    float phase = 0;       // animation clock, also the distance rolled
    float alpha = 1;       // gone at 0.01
    float friction = 90;   // px/s² on the ground
    float facing = 1;      // -1 mirrors it
    uint32_t owner = 0;    // the tag by which its maker finds it
    float fade_delay = 0;  // runs out before `alpha` falls
    bool fading = false;   // on its way out
    bool pinned = false;   // placed by its scene: doesn't fall or slide
    bool grounded = false;

    template <typename Kind>
    bool is() const {
        return std::holds_alternative<Kind>(thing);
    }
    template <typename Kind>
    Kind& as() {
        return std::get<Kind>(thing);
    }
    template <typename Kind>
    const Kind& as() const {
        return std::get<Kind>(thing);
    }

    PropTraits traits() const;
    float seat_y() const { return y - traits().top; }
    void update(SceneContext& context);

    // Hands over every place that it keeps.
    void move_places(const stage::Place& move);
    void shift_x(float dx);
    void scale(float k);
};
