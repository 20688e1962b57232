#include "platform/frame_pace.h"

#include <algorithm>
#include <array>

using std::chrono::steady_clock;
using namespace std::chrono_literals;

FramePace::FramePace(xcb_window_t window)
    : window_(window),
      counter_(xcb_generate_id(x_events())),
      answers_([this](const xcb_generic_event_t& event) { return hear(event); }) {
    xcb_sync_create_counter(x_events(), counter_, {0, 0});
    const std::array counters{counter_, counter_};  // the second one counts frames
    xcb_change_property(x_events(), XCB_PROP_MODE_REPLACE, window_, x_atom("_NET_WM_SYNC_REQUEST_COUNTER"),
                        XCB_ATOM_CARDINAL, 32, 2, counters.data());
}

void FramePace::sent() {
    frame_ += 2;  // an odd one would be unfinished
    xcb_sync_set_counter(x_events(), counter_, {0, frame_});
    xcb_flush(x_events());
    // Some answers get lost. After such a one nothing waits until the next has come.
    if (!std::exchange(drawn_, false)) return;
    waits_since_ = steady_clock::now();
    next_ = waits_since_ + 4 * took_;
}

bool FramePace::hear(const xcb_generic_event_t& event) {
    static const xcb_atom_t frame_drawn = x_atom("_NET_WM_FRAME_DRAWN");
    const auto& message = reinterpret_cast<const xcb_client_message_event_t&>(event);
    if (event_type(event) != XCB_CLIENT_MESSAGE || message.window != window_ || message.type != frame_drawn)
        return false;
    if (std::exchange(drawn_, true)) return true;
    constexpr auto in_time = 28ms;
    const time_point now = steady_clock::now();
    took_ = std::clamp<std::chrono::nanoseconds>(now - waits_since_, in_time, 1s);
    next_ = now + took_ - in_time;  // a slow one rests for as long as it was late
    return true;
}
