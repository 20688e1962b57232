#pragma once

#include "config/settings.h"

struct World;

// Who comes by itself, and when.
float seconds_between_visits(VisitFrequency frequency);
void schedule_visits(World& world, float dt, const Settings& settings);
void ambient_visits(World& world, float dt, const Settings& settings);

// Not the yeti: he keeps nobody away.
bool visitor_on_screen(const World& world);

// The snow that a visitor (by `VisitorStrip`) walks on; beside his monitor that of its nearer end.
float visitor_ground_y(const World& world, size_t visitor, float x);

void send_penguins(World& world);
void start_snowplow(World& world);
void start_train(World& world);
void summon_yeti(World& world);
void start_showcase_visit(World& world);
void call_santa(World& world);
void call_all_visitors(World& world);

// A little moment that belongs to the weather.
void weather_moment_step(World& world, const Settings& settings, float x0, float width, float ground_y);
