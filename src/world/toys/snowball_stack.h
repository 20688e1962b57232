#pragma once

#include "world/toys/snowball.h"

#include <array>
#include <optional>
#include <vector>

// Who stands on whom, and who may stay where it is.

// What stands on that ball, or null.
const Snowball* ball_on(const std::vector<Snowball>& balls, uint32_t id);

// Puts everything that stands on a ball back in its place.
void seat_stack(std::vector<Snowball>& balls, const Snowball& base);

// The ball under all others; `id` itself when it stands on none.
uint32_t stack_base(const std::vector<Snowball>& balls, uint32_t id);

// The ground line where a snowman belongs that stands where figures don't live; none among them.
std::optional<float> home_ground(const std::vector<MonitorStrip>& strips, const Snowball& base);

// Whether one more ball may land on that one.
bool can_carry_another(const std::vector<Snowball>& balls, const Snowball& top);

// Whether the fox has taken that head from another body.
bool belongs_elsewhere(const World& world, uint32_t head, uint32_t body);

// A ball that nobody uses and that is no part of anything.
bool is_loose(const World& world, const Snowball& ball);

// The oldest loose ball goes; false when there is none.
bool drop_oldest_snowball(World& world, std::optional<uint32_t> keep_id);

void remove_snowball(World& world, uint32_t id);

// Bits fly, and it is gone.
void break_ball(World& world, uint32_t id, Vec2 at, int chunks);

// Three balls on the ground, base first, with consecutive ids; returns the base's.
uint32_t add_snowman(World& world, float x, float ground, const std::array<float, 3>& radii);

// The flying ones, with all that they hit.
void fly_snowballs(World& world, float dt);

// A fast ball that reaches a part of a snowman.
struct SnowmanShot {
    uint32_t id = 0;
    uint32_t target = 0;
    Vec2 at;
    float vx = 0;
    float speed = 0;
};

void hit_snowman(World& world, const SnowmanShot& shot);
