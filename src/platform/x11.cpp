/*
 * Holds the two connections to the X server and the questions asked through them. Properties,
 * atoms and the window tree go over a connection of the calling thread; what depends on this
 * client's own windows and events, or on the order of its requests, goes over Qt's. Replies belong
 * to the XAsked or XProperty that fetched them, so the spans and texts handed out are good only as
 * long as that object lives.
 */
#include "platform/x11.h"

#include <QGuiApplication>
#include <algorithm>
#include <map>
#include <mutex>

xcb_connection_t* x_queries() {
    struct Disconnect {
        void operator()(xcb_connection_t* x) const { xcb_disconnect(x); }
    };
    // Made at the thread's first call and closed when the thread ends. A failure is kept as null
    // too, so that thread doesn't try again.
    thread_local const std::unique_ptr<xcb_connection_t, Disconnect> connection = [] {
        std::unique_ptr<xcb_connection_t, Disconnect> made(xcb_connect(nullptr, nullptr));
        // xcb_connect() returns an object even when it fails, so the error has to be asked for.
        // reset() still disconnects it, which xcb wants in that case as well.
        if (xcb_connection_has_error(made.get()) != 0) made.reset();
        return made;
    }();
    return connection.get();
}

xcb_connection_t* x_events() {
    // Null before there is an application object, and when Qt runs on another platform such as
    // Wayland.
    const auto* x11 = qGuiApp != nullptr ? qGuiApp->nativeInterface<QNativeInterface::QX11Application>() : nullptr;
    return x11 != nullptr ? x11->connection() : nullptr;
}

bool x_has(xcb_extension_t& extension) {
    xcb_connection_t* x = x_queries();
    const auto* found = x != nullptr ? xcb_get_extension_data(x, &extension) : nullptr;
    return found != nullptr && found->present != 0;
}

xcb_window_t x_root() {
    xcb_connection_t* x = x_queries();
    return x != nullptr ? xcb_setup_roots_iterator(xcb_get_setup(x)).data->root : 0;
}

static xcb_window_t compositor() {
    xcb_connection_t* x = x_queries();
    if (x == nullptr) return 0;
    XAsked<xcb_get_selection_owner_reply> asked(x, xcb_get_selection_owner(x, x_atom(compositor_selection_name)));
    return asked.get() != nullptr ? asked.get()->owner : 0;
}

bool compositor_runs() {
    return compositor() != 0;
}

bool compositor_wants_one_box() {
    const xcb_window_t window = compositor();
    if (window == 0) return false;
    XProperty version(window, "COMPTON_VERSION");  // of picom, which had that name before: v12.5
    const std::string text(version.text());
    // "v12.5" gives 12 and passes, "v9.1" gives 9 and doesn't: atoi() stops at the point. Without
    // the property the text is empty and the first test fails.
    return text.starts_with('v') && std::atoi(text.c_str() + 1) >= 12;
}

xcb_atom_t x_atom(const std::string& name) {
    static Locked<std::map<std::string, xcb_atom_t>> known;
    xcb_connection_t* x = x_queries();
    if (x == nullptr) return XCB_ATOM_NONE;
    // Held during the question too, so that two threads don't ask for one name at once. Atoms
    // belong to the server, so an answer found by one thread serves all.
    const std::lock_guard lock(known.mutex);
    xcb_atom_t& atom = known.value[name];
    // A failed question leaves XCB_ATOM_NONE in the map, and the next call asks again.
    if (atom == XCB_ATOM_NONE) {
        XAsked<xcb_intern_atom_reply> asked(x, xcb_intern_atom(x, 0, static_cast<uint16_t>(name.size()), name.data()));
        if (asked.get() != nullptr) atom = asked.get()->atom;
    }
    return atom;
}

// The question leaves here, and the readers below wait for its answer. Any type is accepted, so
// they go by the format. most_words counts units of four bytes: 64 hold up to 256 characters.
XProperty::XProperty(xcb_window_t window, const std::string& name, uint32_t most_words)
    : asked_(x_queries(),
             xcb_get_property(x_queries(), 0, window, x_atom(name), XCB_GET_PROPERTY_TYPE_ANY, 0, most_words)) {}

std::span<const uint32_t> XProperty::words() {
    const auto* reply = asked_.get();
    if (reply == nullptr || reply->format != 32) return {};
    // value_len counts items of the reply's format, so here words and in text() bytes.
    return {static_cast<const uint32_t*>(xcb_get_property_value(reply)), reply->value_len};
}

std::string_view XProperty::text() {
    const auto* reply = asked_.get();
    if (reply == nullptr || reply->format != 8) return {};
    return {static_cast<const char*>(xcb_get_property_value(reply)), reply->value_len};
}

bool is_own_window(xcb_window_t window) {
    xcb_connection_t* x = x_events();
    if (x == nullptr) return false;
    const xcb_setup_t* setup = xcb_get_setup(x);
    // The server gives each client a range of numbers. With base 0x2400000 and mask 0x1fffff,
    // window 0x2400007 without its low bits is the base again, so it is ours.
    return (window & ~setup->resource_id_mask) == setup->resource_id_base;
}

static bool is_managed(xcb_window_t window) {
    XProperty state(window, "WM_STATE");
    return !state.words().empty();
}

std::vector<xcb_window_t> stacked_clients() {
    XProperty list(x_root(), "_NET_CLIENT_LIST_STACKING", 4096);
    // Both questions leave before the first answer is read, so they share one trip once their
    // atoms are known.
    XProperty active(x_root(), "_NET_ACTIVE_WINDOW");
    const auto words = list.words();
    std::vector<xcb_window_t> clients(words.begin(), words.end());
    // dwm lists none, i3 leaves out a film that opens in full screen. Openbox goes on naming the last one that was
    // closed, whose number the next program gets.
    for (const xcb_window_t front : active.words())
        if (std::ranges::find(clients, front) == clients.end() && is_managed(front)) clients.push_back(front);
    return clients;
}

std::span<const xcb_window_t> children_in(const xcb_query_tree_reply_t* tree) {
    if (tree == nullptr) return {};
    return {xcb_query_tree_children(tree), static_cast<size_t>(xcb_query_tree_children_length(tree))};
}

// Climbs from parent to parent until the next one is the root; a client without a frame is
// returned at the first step. The root itself has parent 0 and so gives 0, as does a climb of more
// than eight steps.
xcb_window_t frame_of(xcb_window_t client) {
    for (int depth = 0; client != 0 && depth < 8; ++depth) {
        XAsked<xcb_query_tree_reply> tree(x_queries(), xcb_query_tree(x_queries(), client));
        if (tree.get() == nullptr) return 0;
        if (tree.get()->parent == x_root()) return client;
        client = tree.get()->parent;
    }
    return 0;
}

XEventWatch::XEventWatch(std::function<bool(const xcb_generic_event_t&)> handler) : handler_(std::move(handler)) {
    if (qApp != nullptr) qApp->installNativeEventFilter(this);
}

bool XEventWatch::nativeEventFilter(const QByteArray& type, void* message, qintptr*) {
    return type == "xcb_generic_event_t" && handler_(*static_cast<const xcb_generic_event_t*>(message));
}

void select_root_events(uint32_t mask) {
    xcb_connection_t* x = x_events();
    if (x == nullptr) return;
    // A new mask replaces the old one, so what is heard already, by Qt too, is read first and
    // added. It has to be asked on this connection, since your_event_mask is that of the client
    // who asks.
    XAsked<xcb_get_window_attributes_reply> now(x, xcb_get_window_attributes(x, x_root()));
    const uint32_t all = mask | (now.get() != nullptr ? now.get()->your_event_mask : 0);
    xcb_change_window_attributes(x, x_root(), XCB_CW_EVENT_MASK, &all);
}

void ask_window_manager(xcb_window_t window, const std::string& property, std::initializer_list<uint32_t> words) {
    xcb_connection_t* x = x_events();  // the window is shown on this one, which the window manager must hear first
    if (x == nullptr) return;
    xcb_client_message_event_t message{};
    message.response_type = XCB_CLIENT_MESSAGE;
    message.format = 32;
    message.window = window;
    message.type = x_atom(property);
    // There is room for five words; those not given stay 0.
    std::ranges::copy(words, message.data.data32);
    xcb_send_event(x, 0, x_root(), XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT, reinterpret_cast<const char*>(&message));
    // Nothing here waits for a reply, so without this the message could stay in xcb's queue.
    xcb_flush(x);
}
