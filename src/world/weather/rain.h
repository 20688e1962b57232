#pragma once

#include "base/types.h"

#include <cstdint>

// A drop lying on a window's top.
struct WindowSpot {
    float x = 0;  // from the window's left edge
    float size = 0;
    float alpha = 0;
};

// A drop running down a window's side.
struct RainDrip {
    WindowHandle window = 0;
    float y = 3;  // below the window's top
    float speed = 0;
    float size = 0;    // radius
    float trail = 0;   // px above it
    uint8_t side = 0;  // 0 left, 1 right
};

// A drop that has left the window's lower edge.
struct FallingDrop {
    WindowHandle window = 0;
    float x = 0;
    float y = 0;
    float vy = 0;
    float size = 0;
};

// A ring on a wet surface.
struct Ripple {
    float x = 0;
    float y = 0;
    float age = 0;
    float life = 0;
};

WindowSpot new_window_spot(float x);
