#pragma once

#include "world/world.h"

// What the pointer does in the world; x and y are world px.

// Whether something there wants the mouse.
bool hover_at(const World& world, float x, float y, const Settings& settings, bool alt);

// Whether a figure or a toy is there.
bool figure_at(const World& world, float x, float y, const Settings& settings);

bool click_at(World& world, float x, float y, const Settings& settings, bool alt);
bool right_click_at(World& world, float x, float y, const Settings& settings);
bool wheel_at(World& world, float x, float y, float notches, const Settings& settings);

// Whatever the pointer holds is let go.
void drop_held(World& world);
