#include "world/toys/snowball.h"

#include <algorithm>
#include <cmath>
#include <utility>

// The list of snowballs: who lies where, and who stands on whom.

Snowball* find_snowball(std::vector<Snowball>& balls, uint32_t id) {
    return const_cast<Snowball*>(find_snowball(std::as_const(balls), id));
}

const Snowball* find_snowball(const std::vector<Snowball>& balls, uint32_t id) {
    const auto found = std::find_if(balls.begin(), balls.end(), [=](const Snowball& ball) { return ball.id == id; });
    return found == balls.end() ? nullptr : &*found;
}

bool is_free(const Snowball& ball) {
    return !ball.airborne && !ball.held && !ball.on_nose && !ball.hidden && !ball.pop_state && !ball.building;
}

bool snowball_grab_test(const Snowball& ball, float px, float py) {
    const float dx = px - ball.x;
    const float dy = py - ball.y;
    const float reach = ball.radius + 3;
    return !ball.airborne && !ball.hidden && !ball.pop_state && dx * dx + dy * dy <= reach * reach;
}

void launch_snowball(Snowball& ball, float vx, float vy) {
    ball.surface = SnowballSurface::Ground;
    ball.hwnd = 0;
    ball.stacked = ball.on_ground = ball.held = ball.on_nose = ball.hidden = ball.pop_state = ball.building = false;
    ball.pop_delay = 0;
    ball.squash = 0;
    ball.airborne = true;
    ball.vx = std::isfinite(vx) ? vx : 0;
    ball.vy = std::isfinite(vy) ? vy : 0;
}
