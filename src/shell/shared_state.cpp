#include "shell/shared_state.h"

#include <iterator>
#include <utility>

void SharedState::push_input_event(InputEvent event) {
    const std::lock_guard lock(mutex);
    events.push_back(std::move(event));
}

void SharedState::publish(const Settings& new_settings, std::vector<InputEvent> new_events) {
    const std::lock_guard lock(mutex);
    settings = new_settings;
    ++settings_generation;
    events.insert(events.end(), std::make_move_iterator(new_events.begin()), std::make_move_iterator(new_events.end()));
}

void SharedState::signal_wake_event() {
    {
        const std::lock_guard lock(mutex);
        wake = true;
    }
    changed.notify_all();
}

// A frame that nobody has taken leaves its tiles behind, so the next one covers both.
void FrameExchange::hand_over(FrameBuffer& frame) {
    dirty.resize(frame.width, frame.height);
    dirty.merge(frame.tiles);
    std::swap(waiting, frame);
    ++frames_posted;
}

// What the old frame had drawn must go from the screen, too.
std::vector<PixelBox> FrameExchange::take(FrameBuffer& presented) {
    dirty.resize(waiting.width, waiting.height);
    dirty.merge(presented.tiles);
    waiting.kept.mark_changes(presented.kept, dirty);
    std::swap(waiting, presented);
    std::vector<PixelBox> changed = dirty.boxes();
    dirty.clear();
    return changed;
}
