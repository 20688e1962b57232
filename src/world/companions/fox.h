#pragma once

#include "base/types.h"
#include "world/companions/pet.h"
#include "world/strip.h"
#include "world/toys/snowball.h"
#include "world/weather/particle.h"
#include "world/weather/pile.h"

#include <cstdint>
#include <limits>
#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

struct World;

enum class FoxState : uint8_t {
    Wander,
    Dash,  // runs in bounds
    Flee,  // runs low, white eyes
    Idle,  // sits upright; where it decides
    LieAwake,
    Sleep,  // curled up beside a lantern
    Dig,    // sniffs, digs, sits up with snow on its nose
    Stretch,
    Leap,
    Tossed,
    Dangle,  // from the pointer
    Fall,
    Land,   // squashed by the landing
    Shake,  // snow flies
    RollOnBack,
    MuzzleUp,  // sits, eyes shut
    Doze,      // sits, head a little up
    BounceLookingBack,
    BounceHappily,
    Beg,
    Wash,       // its face
    Cower,      // sits, ears back, wide eyes
    FlickSnow,  // a clump forward
    Stalk,
    Bounce,  // turning about
    Climb,   // up a window's side
    PullUp,  // hangs at the window's edge
    SlideOff,
};
inline constexpr int fox_state_count = 28;

// A state at a moment of its movement.
struct FoxStance {
    FoxState state = FoxState::Wander;
    float clock = 0;
    float leg_phase = 0;
    float vy = 0;    // R
    float turn = 0;  // of the head
};

// The snowman's head that it may leap for.
struct FoxPrey {
    uint32_t ball = 0;
    float x = 0;
    float y = 0;
};

// The desktop fox. Between frames places are world px; its own steps work in unit px from the left edge of its monitor.
// Marks: R = `rescale` multiplies it, X = `shift_x` moves it.
struct Fox {
    bool present = false;
    FoxState state = FoxState::Wander;
    float state_time = 0;   // s left in the state
    float state_clock = 0;  // s spent in it
    float x = 160;          // feet, middle. R X
    float y = 0;            // feet; 0 or less = on the ground under it. R
    float vx = 0;           // R
    float vy = 0;           // R
    float facing = 1;
    float turn = 0;  // head turned back; above 0.5 the muzzle points the other way
    bool night = false;
    float scale = 1;      // character scale, given before `update`
    bool rising = false;  // getting up
    float flee_speed = 0;

    // Who has it.
    bool held = false;        // dragged by the pointer
    bool puppet = false;      // moved by the tick: tree visit, walk off or on, greeting
    bool scene_busy = false;  // in a scene or a group play
    float grab_dx = 0;        // feet minus pointer. R
    float grab_dy = 0;
    float drag_vx = 0;  // R
    float drag_vy = 0;
    float drag_distance = 0;  // R

    // Windows, dot, pointer.
    std::optional<WindowHandle> ride;  // window that it stands on
    float ride_left = 0;               // that window when last seen. R X
    float ride_top = 0;                // R
    std::optional<Climb> climb;        // R X
    std::optional<Vec2> red_dot;       // the laser dot of the last frame. R X
    // In the frame of the last update.
    float last_pointer_x = std::numeric_limits<float>::quiet_NaN();
    float last_pointer_y = std::numeric_limits<float>::quiet_NaN();
    float pointer_speed = 0;
    float startle_cooldown = 0;
    float petting = 0;    // the pointer rests on it; above 0.35 the eyes shut happily
    float attention = 0;  // the pointer is near

    // What the pose reads.
    FoxStance stance_seen;  // in the last frame
    Crossfade<FoxStance> stance_change;
    float leg_phase = 0;
    float body_phase = 0;
    float wiggle_phase = 0;  // nod to the music
    float music_pulse = 0;
    float head_tilt = 0;  // negative = up
    float tilt = 0;       // swing of the hanging body
    float blink = -2.2f;  // above 0: eyes shut that long; below 0: time to the next blink
    float squash = 0;
    float stretch = 0;          // progress of `Stretch`
    float crouch_time = 0;      // frozen at the start of a stalk or a flight
    float puff_cooldown = 0;    // runs after a heart or cheer
    float snowy_nose_left = 0;  // s
    float snow_cover = 0;       // snow on back and head, 0..1
    float tail_angle = 0;       // spring of the tail
    float tail_speed = 0;
    float last_vx = 0;
    float last_facing = 1;

    // Play with snowballs.
    std::optional<uint32_t> chase_ball;  // stalked
    float leap_windup = 0;
    bool leaped = false;
    float chase_cooldown = 0;
    std::optional<uint32_t> nose_ball;  // leapt for, or on its nose
    bool balancing = false;
    bool balance_walk = false;
    float balance_left = 0;
    float balance_cooldown = 0;
    std::optional<uint32_t> last_ball_seen;
    std::optional<uint32_t> tossed_ball;  // just flicked off: doesn't hit the fox
    float tossed_left = 0;

    // Returns the ball that it has knocked away.
    std::optional<uint32_t> update(float dt, float strip_width, const Pile& ground,
                                   const std::unordered_map<WindowHandle, Pile>& window_piles,
                                   std::span<const SurfaceSpan> windows, Vec2 pointer, std::vector<Snowball>& balls,
                                   std::vector<Particle>& particles, std::optional<FoxPrey> prey);

    float feet_y(float ground_y) const { return feet_at(y, ground_y); }
    FoxStance stance() const { return {state, state_clock, leg_phase, vy, turn}; }

    // Turns to another pose when the state has changed.
    void change_pose();

    // Change of pose, gait of tail and breath, blinks and whatever else runs by itself; part of `update`.
    void run_clocks(float dt);
    bool is_free() const;

    // Whoever claimed it lets it go.
    void release();
    void shift_x(float dx);
    void rescale(float k);

    void pick_up(Vec2 pointer, float ground_y, std::vector<Particle>& particles);
    void drop(float ground_y, std::span<const SurfaceSpan> windows, std::vector<Particle>& particles);
    void arrive(float strip_width, float ground_y);
    void startle(float direction, float speed, std::vector<Particle>& particles);
    void booped(float ball_vx, std::vector<Particle>& particles);
    void wake(float ground_y, std::vector<Particle>& particles);
    bool get_up();
    bool walk_toward(float x);
    void hop_away(float from_x, std::vector<Particle>& particles);
    bool walk_to_step(float x, float speed, float ground_y, float dt);

    // Centre of a ball on its nose.
    Vec2 head_anchor(float ground_y, float ball_radius) const;
};

enum class FoxVisit : uint8_t { Present, Leaving, Away, Returning };
enum class FoxCall { Nothing, Leave, Return };

// When the fox comes and goes.
struct FoxVisitSchedule {
    FoxVisit state = FoxVisit::Present;
    float remaining = std::numeric_limits<float>::infinity();  // s; infinity = not drawn yet
    uint32_t counter = 1;

    FoxCall tick(float dt, uint8_t minutes, bool busy);
    void fox_left(uint8_t minutes);
    void fox_back();
};

// A fixed "random" number 0..1 for each seed.
float fox_chance(uint32_t seed);

enum class FoxTreeStage : uint8_t {
    WalkToTree,
    Crouch,
    LeapOver,
    WalkOn,
    Celebrate,
    WalkBack,
    CrouchAgain,
    LeapBack,
    Settle,
};

// The fox leaps over a festive tree and borrows its topper.
struct FoxTreeVisit {
    uint32_t tree_id = 0;
    FoxTreeStage stage = FoxTreeStage::WalkToTree;
    float elapsed = 0;
    float approach_x = 0;  // this side of the tree, and the far one
    float far_x = 0;
    bool carrying = false;
};

// What it does beside its own update, and when. Timers in s.
struct FoxPlans {
    FoxVisitSchedule schedule;
    std::optional<float> walk;  // x that it walks to on its way off or onto the screen
    std::optional<FoxTreeVisit> tree_visit;
    float tree_timer = 428.63116f;
    uint32_t tree_counter = 0;
    float glance_timer = 60;  // until the idle fox looks at a tree
    float meet_timer = 0;     // until it may meet the penguins again
    float nudge_timer = 20;   // until a companion may wake it
    FoxState last_state = FoxState::Wander;
    bool petted = false;  // counted already
};

// The ball that the fox has just knocked away: it hits neither fox nor snowmen.
struct FoxBall {
    std::optional<uint32_t> id;
    float time_left = 0;
};

// Falling or hopping, px/s².
inline constexpr float fox_gravity = 820;

// Where the fox's head is.
struct FoxHeadFrame {
    float x = 0;  // head centre
    float y = 0;
    float neck_x = 0;
    float neck_y = 0;
    float facing = 1;  // side of the muzzle
    float body_facing = 1;
    float tilt = 0;
    float turn = 0;  // 0 profile .. 1 over the shoulder
};

FoxHeadFrame fox_head_frame(const Fox& fox, float ground_y, float scale);

bool fox_advance_to_target(World& world, float x, float speed, float dt);
void end_fox_tree_visit(World& world);
