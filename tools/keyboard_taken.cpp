// Succeeds while a program holds the whole keyboard, as an open menu does: keys sent before that go elsewhere.

#include <xcb/xcb.h>

#include <cstdlib>
#include <memory>

int main() {
    xcb_connection_t* x = xcb_connect(nullptr, nullptr);
    if (xcb_connection_has_error(x) != 0) return 2;
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(x)).data->root;

    // Nobody else may find it taken by us.
    xcb_grab_server(x);
    const auto asked = xcb_grab_keyboard(x, 0, root, XCB_CURRENT_TIME, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC);
    const std::unique_ptr<xcb_grab_keyboard_reply_t, decltype(&std::free)> reply(
        xcb_grab_keyboard_reply(x, asked, nullptr), &std::free);
    const bool taken = reply && reply->status == XCB_GRAB_STATUS_ALREADY_GRABBED;
    xcb_disconnect(x);  // gives back both
    return taken ? 0 : 1;
}
