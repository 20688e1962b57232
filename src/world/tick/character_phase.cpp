/*
 * Prepares what the characters need in a frame and then lets them act. The laser dot, the throw
 * speed of a carried companion and the list of tops are brought up to date first, because the
 * update at the end works with this frame's values. The throw speed lives in the world from frame
 * to frame; the tops are rebuilt each time.
 */
#include "base/num.h"
#include "world/tick/tick.h"

#include <algorithm>
#include <cmath>

// Companions, visitors and scenes, and what they need to know of the pointer and the windows.

namespace {

// How fast a carried companion would fly.
void track_carried_companion(World& world, const TickContext& tick) {
    PetThrowTracker& tracker = world.held.pet_throw;
    const bool carried = std::any_of(world.companions.begin(), world.companions.end(),
                                     [](const Pet& pet) { return pet.active && pet.carried; });
    if (!carried) {
        tracker = {};
        return;
    }
    // Without a finite last place there is no way to measure, so such a frame just records the
    // pointer.
    if (std::isfinite(tracker.last_x) && std::isfinite(tracker.last_y)) {
        const float vx = clamp_to((tick.pointer.x - tracker.last_x) / tick.dt, -900, 900);
        const float vy = clamp_to((tick.pointer.y - tracker.last_y) / tick.dt, -800, 600);
        const bool first = tracker.count == 0;
        // Later frames are smoothed: 200 before and 900 now give 0.6 * 900 + 0.4 * 200 = 620.
        tracker.vx = first ? vx : 0.6f * vx + 0.4f * tracker.vx;
        tracker.vy = first ? vy : 0.6f * vy + 0.4f * tracker.vy;
        // Wrapping round to 0 would pass for a first measurement again.
        add_saturating(tracker.count, 1);
    }
    tracker.last_x = tick.pointer.x;
    tracker.last_y = tick.pointer.y;
}

void find_window_tops(const World& world, TickContext& tick) {
    tick.window_tops.clear();
    for (const WindowRect& window : usable_windows(tick.frame_windows)) {
        tick.window_tops.push_back({window.handle, window.left, window.right, window.top, window.bottom});
    }
    for (const SurfaceSpan& ledge : tick.ledges) {
        const bool being_drawn = world.held.ledge && ledge.handle == static_cast<WindowHandle>(*world.held.ledge);
        if (ledge.is_ice() && !being_drawn) tick.window_tops.push_back(ledge);
    }
}

}  // namespace

void character_phase(World& world, TickContext& tick) {
    update_laser_dot(world.laser_dot, tick.dt, tick.pointer.x, tick.pointer.y, tick.settings.laser_on);
    track_carried_companion(world, tick);
    find_window_tops(world, tick);
    world.update_characters(tick.dt, tick.window_tops, tick.pointer.x, tick.pointer.y, tick.settings);
}
