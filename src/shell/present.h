#pragma once

#include <cstdint>

struct App;

// Shows the newest frame and carries out what the world left beside it. Never waits for the render thread.
void present_and_interact(App& app);

void set_interactive(App& app, bool interactive);

// 0.15..1 as a byte; 255 for a number that isn't finite.
uint8_t opacity_byte(float opacity);
