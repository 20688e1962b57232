#pragma once

#include "world/visitors/penguin.h"

// What a penguin meets on its way, in the frame of its family.
struct PenguinSurroundings {
    float dt;
    float width;  // of the monitor
    const Pile& ground;
    const std::unordered_map<WindowHandle, Pile>& window_piles;
    std::span<const SurfaceSpan> tops;
    Vec2 pointer;
    std::vector<Particle>& particles;
};

void step_penguin(Penguin& penguin, const PenguinSurroundings& around);

void start_belly_slide(Penguin& penguin, float duration, float vy);
void kick_up_snow(std::vector<Particle>& particles, float x, float y, float vx, float vy);
