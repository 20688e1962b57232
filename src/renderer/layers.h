#pragma once

#include "draw/pixel_buffer.h"
#include "world/world.h"

#include <chrono>
#include <cstdint>
#include <functional>

// What the frame driver, the layers and their actors share.

// Tells where the time of a frame goes.
class StageClock {
public:
    // Adds the nanoseconds since the last call.
    void add_to(uint64_t& stage) {
        const time_point now = std::chrono::steady_clock::now();
        stage += static_cast<uint64_t>(std::chrono::duration_cast<std::chrono::nanoseconds>(now - last).count());
        last = now;
    }

private:
    time_point last = std::chrono::steady_clock::now();
};

// Who comes and goes at the ends of a monitor isn't seen on those beside it. `reach` is where `draw` draws.
void draw_on_monitor(const PixelBuffer& target, const World& world, float scale, size_t home, const Rect& reach,
                     const std::function<void()>& draw);

// The monitor's pixels.
PixelBox strip_box(const PixelBuffer& target, const MonitorStrip& strip, float scale);

// A fox that plays a part stands among the companions instead of before them.
inline bool fox_is_actor(const World& world) {
    return world.fox.puppet || world.fox.scene_busy;
}

// While a story goes on without it, the fox passes behind those who act.
inline bool fox_passes_story(const World& world) {
    return world.scene_director.running() && !fox_is_actor(world);
}
