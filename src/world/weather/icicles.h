#pragma once

#include "base/types.h"
#include "world/strip.h"
#include "world/weather/particle.h"

#include <unordered_map>
#include <vector>

struct Icicle {
    float x = 0;  // of its root, from the window's left edge
    float length = 0;
    float max_length = 0;  // 4..28
    float width = 0;       // at the root, 2.8..7.6
    float drip_phase = 0;  // 0..1
    float drip_timer = 0;  // s
    float rest = 0;        // s until a broken one begins to grow again
};

struct FallingIcicle {
    WindowHandle window = 0;  // it never lands on that one
    float x = 0;              // root end
    float y = 0;
    float vx = 0;
    float vy = 0;
    float length = 0;
    float width = 0;
    float angle = 0;
    float spin = 0;
};

struct IcicleDrip {
    WindowHandle window = 0;
    float x = 0;
    float y = 0;
    float vy = 28;
    float radius = 0;
    float streak = 8;
};

struct IcicleWindow {
    WindowHandle window = 0;
    float left = 0;
    float bottom = 0;
};

struct IcicleField {
    std::vector<FallingIcicle> falling;
    std::vector<IcicleDrip> drips;  // at most 80
    std::unordered_map<WindowHandle, std::vector<Icicle>> rows;
    std::unordered_map<WindowHandle, Vec2> positions;  // last left and lower edge of each window
};

void clear_icicles(IcicleField& field);

// Under a window that is wide enough, and under what is added to its width.
void grow_icicle_row(IcicleField& field, WindowHandle window, float width);
void sync_icicle_windows(IcicleField& field, float dt, const std::vector<IcicleWindow>& windows);
void shake_icicles(IcicleField& field, WindowHandle window, float left, float bottom, float vx, float vy, float width);

// Those within `radius` break; returns where.
std::vector<Vec2> knock_icicles(IcicleField& field, float x, float y, float radius,
                                const std::vector<MonitorStrip>& strips);
void update_falling_icicles(IcicleField& field, float dt, float floor_y, std::vector<Particle>& particles,
                            const std::vector<WindowRect>& windows, const std::vector<MonitorStrip>& strips);

// The icicles of a window that is gone fall.
void remove_window_icicles(IcicleField& field, WindowHandle window, float left, float bottom);
