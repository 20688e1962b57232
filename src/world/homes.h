#pragma once

#include "world/strip.h"

#include <vector>

struct World;

// What the user has built on a monitor that is away stands on another one until its own comes back.

// Trees, snowmen, campfire and mug follow the monitors, which were `before` until now.
void settle_built_things(World& world, const std::vector<MonitorStrip>& before);
