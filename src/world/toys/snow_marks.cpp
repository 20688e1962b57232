/*
 * Ages the marks that snow play leaves behind and removes them once their time or their support is
 * gone. Each function makes one pass with erase_if, and for lumps and ornaments the same predicate
 * also moves them.
 */
#include "world/queries.h"

#include <algorithm>
#include <cmath>

// What stays for a while: lumps of broken snowmen, balls off a tree, footprints.

void step_snow_lumps(World& world, float dt) {
    constexpr float lump_life = 120.55f;
    std::erase_if(world.snow_lumps, [&](SnowLump& lump) {
        lump.age += dt;
        if (lump.surface == SurfaceKind::WindowTop) {
            const auto pile = world.window_piles.find(lump.window);
            const auto snow = pile == world.window_piles.end() ? std::nullopt : pile->second.height_at(lump.x);
            // Without its window's pile, or snow at this x, the lump goes at once.
            if (!snow) return true;
            lump.y = *snow;
        } else {
            lump.y = landing_ground_at(world, lump.x, lump.y);
        }
        return lump.age >= lump_life;
    });
}

void step_knocked_ornaments(World& world, float dt) {
    constexpr float ornament_life = 9;
    const float friction = std::max(1 - 0.35f * dt, 0.0f);
    std::erase_if(world.knocked_ornaments, [&](KnockedOrnament& ball) {
        const float floor = landing_ground_at(world, ball.x, ball.y) - ball.radius;
        ball.age += dt;
        ball.vy += 736 * dt;
        ball.x += ball.vx * dt;
        ball.y += ball.vy * dt;
        if (ball.y >= floor) {
            ball.y = floor;
            // A hit at 100 px/s bounces back at 42; at 60 or less it stays down.
            ball.vy = ball.vy > 60 ? -0.42f * ball.vy : 0.0f;
            ball.vx *= friction;
        }
        ball.angle += ball.vx * dt / std::max(ball.radius, 1.0f);
        return ball.age >= ornament_life;
    });
}

void drop_old_footprints(World& world) {
    constexpr float too_thin = 1.2f;
    constexpr float settled = 3;  // px that snow sinks by itself; it is ploughed or shovelled away by more
    std::erase_if(world.footprints, [&](const Footprint& print) {
        if (print.age >= Footprint::life) return true;
        if (!print.on_ground) return false;
        const std::optional<size_t> strip = strip_under(world, print.x);
        const Pile* pile = strip ? strip_pile(world, *strip) : nullptr;
        const std::optional<size_t> column = pile ? pile->column_at(print.x) : std::nullopt;
        // An empty column also covers a missing pile, so the pointer is valid from here on.
        if (!column || pile->blocked[*column]) return true;
        const float snow = pile->heights[*column];
        // y grows downwards: with top_y 1000, a print at 990 stays while the snow is 7 px deep and
        // goes at 6, when the surface is 4 px below it.
        return snow <= too_thin || print.y < pile->top_y - snow - settled;
    });
}
