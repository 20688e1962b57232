#pragma once

#include "world/remap.h"
#include "world/world.h"

#include <cstdint>
#include <optional>
#include <vector>

// Toys, snow and visitors on the ground, for all who have to know them. A new one gets a line in the list at the end of
// ground_things.cpp; the compiler then asks for the rest.

// Tells what is being placed: that isn't in its own way.
enum class GroundThingKind : uint8_t { None, Campfire, CocoaMug, Slingshot, FishingSpot, Panel, Other };

// The ground that it takes up: half widths in world px, 0 where it isn't in the way.
struct GroundThing {
    GroundThingKind kind = GroundThingKind::Other;
    float x = 0;
    float room = 0;        // nothing else is put down there
    float passing = 0;     // the same of somebody who soon moves on
    float body = 0;        // companions and fox don't stand there
    bool cosy = false;     // one may stand right beside it
    float drift_stop = 0;  // snow that drifts along the ground stays there
};

std::vector<GroundThing> ground_things(const World& world);

// Docks that lie in front of the ground instead of being it, and the settings panel where it does.
std::vector<Obstacle> panels_on_ground(const World& world);
void move_ground_things(World& world, const Remap& remap);

// Those on a monitor that is gone come to the nearest one.
void bring_back_ground_things(World& world);

// Something there feels the pointer. `snow_play`: snowballs do too.
bool touches_ground_thing(const World& world, Vec2 pointer, float scale, bool snow_play);

// A place on the nearest monitor for something that stands on none.
struct Refuge {
    float x = 0;
    float ground = 0;
    float inward = 1;  // toward the monitor's middle
    float left = 0;
    float right = 0;

    // What stood on a window stays up there.
    float feet(float y) const { return y > 0 && y <= ground ? y : ground; }
};

// None for who stands on a monitor. `margin` is kept to the monitor's edges.
std::optional<Refuge> refuge(const World& world, float x, float margin);
Refuge refuge_on(const MonitorStrip& strip, float x, float margin);
