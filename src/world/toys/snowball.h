#pragma once

#include "base/types.h"
#include "world/strip.h"

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

struct World;
struct Pile;

enum class SnowballRole : uint8_t { Plain, Head, Body };  // a snowman's base is Plain too
enum class SnowmanFace : uint8_t { Content, Surprised, Sad, Delighted, Nervous };
enum class SnowmanHat : uint8_t { StockingCap, TopHat, Beanie, None };

struct SnowSpeckle {
    float angle = 0;
    float distance = 0;  // in radii, like the size
    float size = 0;
    float alpha = 0;  // 0.2..0.55
};

// One ball: plain, held, flying or part of a snowman. Balls refer to each other by id, never by index.
struct Snowball {
    uint32_t id = 0;
    SurfaceKind surface = SurfaceKind::Ground;  // also in flight and in the hand
    WindowHandle window = 0;                    // valid with WindowTop
    bool stacked = false;                       // sits on `parent_id`
    uint32_t parent_id = 0;
    float x = 0;  // centre
    float y = 0;
    std::optional<float> home_x{};       // of what stands on it, on a monitor that is away
    std::optional<float> home_ground{};  // its ground line where figures don't live, also while it is there
    float radius = 3.5f;                 // 3.5..30 in play; never multiplied by the character scale
    float vx = 0;
    float vy = 0;
    float roll_angle = 0;  // 0..2 pi, turns the speckles
    std::array<SnowSpeckle, 18> speckles{};
    bool on_ground = false;  // rests on a monitor's ground pile
    bool airborne = false;
    bool held = false;       // in the pointer's hand
    bool on_nose = false;    // balanced by the fox
    bool hidden = false;     // waits for its pop-in
    bool pop_state = false;  // the pop-in waits or runs
    float pop_delay = 0;
    float pop_time = 0;         // 0..0.45
    float pop_base_y = 0;       // line that the stretch keeps fixed
    float pop_depth = 0;        // px below the place of rest at its start
    bool building = false;      // belongs to a snowman that is being built
    float idle_time = 0;        // s untouched; melts from 90 on
    float squash = 0;           // above 0 flat, below 0 tall
    float squash_anchor_y = 0;  // contact line, stays fixed
    SnowballRole role = SnowballRole::Plain;
    SnowmanFace expression = SnowmanFace::Content;
    double expression_time = 0;  // s since the face changed
    float startle_time = 0;
    uint8_t scarf_color = 0;      // 1 blue, else red
    uint8_t accessory_flags = 0;  // bit 1 << `LooseItemKind` = knocked off
    SnowmanHat hat = SnowmanHat::StockingCap;
    uint8_t hat_color = 0;  // 0..5
};

// A bit of a broken ball or of snow shed by an icon.
struct SnowballFragment {
    float x = 0;
    float y = 0;
    float vx = 0;
    float vy = 0;
    float size = 0;
    float alpha = 0;
    float age = 0;
    float life = 0;
};

enum class WandSparkleKind : uint8_t { White, Pink, Gold, Mint };

// A crumb of snow puffs, trees, treats and the winter wand.
struct WandSparkle {
    float x = 0;
    float y = 0;
    float vx = 0;
    float vy = 0;
    float angle = 0;
    float age = 0;
    float life = 0;
    float size = 0;
    WandSparkleKind kind = WandSparkleKind::White;
};

inline constexpr size_t most_balls = 26;
inline constexpr size_t most_fragments = 128;

// Nothing adds to so many in the world.
inline constexpr size_t most_wand_sparkles = 120;

struct SnowballThrow {
    float x = 0;
    float y = 0;
    float vx = 0;
    float vy = 0;
    float strength = 0;
};

Snowball make_snowball(uint32_t id, float x, float y);

// Null when it has gone.
Snowball* find_snowball(std::vector<Snowball>& balls, uint32_t id);
const Snowball* find_snowball(const std::vector<Snowball>& balls, uint32_t id);

// Neither flying, held, balanced, popping in nor being built with.
bool is_free(const Snowball& ball);

// Lets a ball fly: it leaves its surface, its stack and whoever has it. A lost head keeps its face.
void launch_snowball(Snowball& ball, float vx, float vy);

bool touches_snowball(const Snowball& ball, float px, float py);

void update_snowballs(World& world, float dt);

// The surface under a ball moves by; keeps the angle within a turn.
void turn_snowball(Snowball& ball, float way);
void move_snowball(Snowball& ball, float dt, float gravity, float left, float right, float floor);

// Returns the step in x.
float roll_snowball_step(Snowball& ball, float dt, float gravity, float slope, float target_y);

// What flies when it bursts at that place; at most 28.
std::vector<SnowballFragment> snowball_burst_chunks(const Snowball& ball, float x, float y, int count);

// The way of a ball hopping onto another, `height` above the straight line; t = 0..1.
Vec2 hop_arc(Vec2 from, Vec2 to, float t, float height);

// On that window, or on the ground at that height: another monitor's may lie above or below.
bool lies_on(const Snowball& ball, SurfaceKind surface, WindowHandle window, float surface_y);

// The snow that a ball lies on, or null.
Pile* pile_for_snowball(World& world, SurfaceKind surface, WindowHandle window, bool ground_allowed, Vec2 at);
void roll_snowball_to(World& world, uint32_t id, SurfaceKind surface, WindowHandle window, float new_x,
                      float surface_y);

// Snow flies; the ball stays in the list.
void burst_snowball(World& world, uint32_t id, float x, float y, int count);
void step_snowball_fragments(std::vector<SnowballFragment>& fragments, float dt, float gravity);

// Centre of a ball resting on the snow.
float snowball_rest_y(const Pile& pile, float x, float radius);
void land_snowball(World& world, uint32_t id, float x, float radius);
void stack_snowball(World& world, uint32_t id, uint32_t on_id);

// The ball and all that stand on it, `id` first.
std::vector<uint32_t> collect_stack(const std::vector<Snowball>& balls, uint32_t id);
std::optional<uint32_t> find_stack_top_near(const std::vector<Snowball>& balls, uint32_t exclude_id, float x, float y,
                                            float radius);

// A rolling ball pushes those in its way.
void push_snowball_row(World& world, uint32_t id, float x, int dir, SurfaceKind surface, WindowHandle window, float x0,
                       float width, float ground_y);
void cap_snowballs(World& world, uint32_t keep_id);

bool pick_snowball_at(World& world, float x, float y);
bool scoop_snowball_at(World& world, float x, float y);

// The free pointer rolls a ball out of the snow.
void cursor_scoop_update(World& world, float px, float py);
void drag_held_snowball(World& world, float dt, float px, float py);
void scoop_spray(World& world, float x, float y, bool from_window, WindowHandle window);

// How a ball flies that was pulled back from where it was taken; none when it wasn't.
std::optional<Vec2> pulled_back(const World& world, const Snowball& ball);

// How the held ball would fly now.
std::optional<SnowballThrow> held_snowball_throw(const World& world);

// A dragged window throws off the balls on it.
void kick_window_snowballs(World& world, Pile& pile, WindowHandle window, float fraction, float vx, float vy);
