#include "platform/stacking.h"

#include "platform/asked_window.h"
#include "platform/x11.h"

#include <algorithm>

namespace {

void restack(xcb_window_t window, xcb_window_t sibling, xcb_stack_mode_t mode) {
    const uint32_t values[] = {sibling, mode};
    const uint16_t mask = XCB_CONFIG_WINDOW_SIBLING | XCB_CONFIG_WINDOW_STACK_MODE;
    // The sibling may be gone by now, which does no harm.
    xcb_discard_reply(x_queries(), xcb_configure_window_checked(x_queries(), window, mask, values).sequence);
    xcb_flush(x_queries());
}

// Without a sibling some window managers would give it the keyboard, too. The frames of the two part them, so the X
// server wouldn't take the request: the window manager gets it at once.
void raise_client(xcb_window_t client, xcb_window_t sibling) {
    union {
        char whole[32] = {};
        xcb_configure_request_event_t request;
    } event;
    event.request.response_type = XCB_CONFIGURE_REQUEST;
    event.request.stack_mode = XCB_STACK_MODE_ABOVE;
    event.request.parent = x_root();
    event.request.window = client;
    event.request.sibling = sibling;
    event.request.value_mask = XCB_CONFIG_WINDOW_SIBLING | XCB_CONFIG_WINDOW_STACK_MODE;
    xcb_send_event(x_queries(), 0, x_root(), XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY,
                   event.whole);
    xcb_flush(x_queries());
}

}  // namespace

AboveClients::AboveClients(xcb_window_t window)
    : window_(window), order_([this, stacking = x_atom("_NET_CLIENT_LIST_STACKING")](const xcb_generic_event_t& event) {
          if (event_type(event) != XCB_PROPERTY_NOTIFY) return false;
          const auto& change = reinterpret_cast<const xcb_property_notify_event_t&>(event);
          if (change.window == x_root() && change.atom == stacking) raise();
          return false;
      }) {
    select_root_events(XCB_EVENT_MASK_PROPERTY_CHANGE);
}

void AboveClients::raise() const {
    if (x_queries() == nullptr) return;
    XAsked<xcb_query_tree_reply> tree(x_queries(), xcb_query_tree(x_queries(), x_root()));
    const auto clients = stacked_clients();
    const auto order = children_in(tree.get());
    if (clients == seen_ && std::ranges::equal(order, windows_)) return;
    windows_.assign(order.begin(), order.end());
    const auto height = [&order](xcb_window_t window) { return std::ranges::find(order, window) - order.begin(); };

    const auto other = std::find_if_not(clients.rbegin(), clients.rend(), is_own_window);
    if (other == clients.rend()) {
        // Only our own windows are there.
        const auto own = clients.empty() ? 0 : frame_of(clients.front());
        if (own != 0) restack(window_, own, XCB_STACK_MODE_BELOW);
        return;
    }
    const xcb_window_t below = frame_of(*other);
    const xcb_window_t above = other == clients.rbegin() ? 0 : frame_of(*(other - 1));
    if (below == 0) return;
    const bool too_low = height(window_) < height(below);
    const bool too_high = above != 0 && height(window_) > height(above);
    if (too_low || too_high) restack(window_, below, XCB_STACK_MODE_ABOVE);

    // A taskbar that is clicked may come to lie over our panel, which would then be covered here too. If it stays
    // there, the window manager tells the same order again, and asking once more would never end. Calendars,
    // notifications and films belong in front.
    if (clients == seen_) return;
    seen_ = clients;
    XProperty type(*other, "_NET_WM_WINDOW_TYPE");
    if (!has_any(type.words(), {"_NET_WM_WINDOW_TYPE_DOCK"})) return;
    for (auto lower = other; lower != clients.rend(); ++lower)
        if (is_own_window(*lower)) raise_client(*lower, *other);
}
