#include "platform/pointer.h"

#include "platform/idle_stamp.h"
#include "platform/x11.h"

#include <xcb/screensaver.h>
#include <chrono>

PointerState pointer_state() {
    xcb_connection_t* x = x_queries();
    if (x == nullptr) return {};
    XAsked<xcb_query_pointer_reply> asked(x, xcb_query_pointer(x, x_root()));
    const auto* pointer = asked.get();
    if (pointer == nullptr) return {};
    return {pointer->root_x, pointer->root_y, (pointer->mask & XCB_KEY_BUT_MASK_BUTTON_1) != 0,
            (pointer->mask & XCB_KEY_BUT_MASK_MOD_1) != 0, pointer->child != 0};
}

std::optional<uint32_t> last_input_time() {
    static Locked<IdleStamp> stamp;
    if (!x_has(xcb_screensaver_id)) return std::nullopt;
    XAsked<xcb_screensaver_query_info_reply> asked(x_queries(), xcb_screensaver_query_info(x_queries(), x_root()));
    const auto* info = asked.get();
    if (info == nullptr) return std::nullopt;
    const auto now =
        std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now().time_since_epoch());
    const std::lock_guard lock(stamp.mutex);
    stamp.value.update(static_cast<uint32_t>(now.count()), info->ms_since_user_input);
    return stamp.value.last_input;
}
