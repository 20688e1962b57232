#pragma once

#include "world/world.h"

#include <cstdint>

// Commands of menu and panel; those of visitors, trees, snowballs and scenes stand beside their records.

void send_fox(World& world);
void launch_fireworks(World& world);
void start_snow_globe_swirl(World& world);

// Away with all snow, leaves, trees, treats and letters.
void empty_desktop(World& world);

// Balls, snowmen and whatever was being made of snow.
void clear_snow_play(World& world);

// Starts anew with that many minutes, 0 = as usual.
void set_focus_length(World& world, uint64_t minutes);

// `run` is the wanted state.
void toggle_focus_timer(World& world, bool run, uint64_t minutes);
