#pragma once

#include "base/types.h"

#include <xcb/xcb.h>
#include <QAbstractNativeEventFilter>

#include <cstdint>
#include <cstdlib>
#include <functional>
#include <initializer_list>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// What everything in this folder shares that speaks to the X server. Without one, connections are null, windows 0 and
// answers empty.

struct FreeReply {
    void operator()(void* reply) const { std::free(reply); }
};
template <typename T>
using XReply = std::unique_ptr<T, FreeReply>;

// A question to the X server, named by the function that reads its answer. It is sent at once, so many questions can
// share one trip.
template <auto read>
class XAsked;

template <typename Reply, typename Cookie, Reply* (*read)(xcb_connection_t*, Cookie, xcb_generic_error_t**)>
class XAsked<read> {
public:
    XAsked(xcb_connection_t* x, Cookie cookie) : x_(x), cookie_(cookie) {}
    XAsked(XAsked&& other) noexcept
        : x_(std::exchange(other.x_, nullptr)), cookie_(other.cookie_), reply_(std::move(other.reply_)) {}
    ~XAsked() {
        if (x_ != nullptr) xcb_discard_reply(x_, cookie_.sequence);
    }

    // Null when the server refused, or is gone.
    const Reply* get() {
        if (x_ != nullptr) reply_.reset(read(std::exchange(x_, nullptr), cookie_, nullptr));
        return reply_.get();
    }

private:
    xcb_connection_t* x_;  // null once answered
    Cookie cookie_;
    XReply<Reply> reply_;
};

// For questions. Each thread has its own: two that wait on one connection may do so for ever when the X server ends.
xcb_connection_t* x_queries();

// The one that brings events: windows, drawing and grabs. Main thread.
xcb_connection_t* x_events();

// Asking for an extension that the server hasn't got would close the connection.
bool x_has(xcb_extension_t& extension);

xcb_window_t x_root();
xcb_atom_t x_atom(const std::string& name);

// Without a compositor, what should be transparent is black. It owns this selection.
inline constexpr const char* compositor_selection_name = "_NET_WM_CM_S0";
bool compositor_runs();

// When more than 16 separate places change in one frame, picom from its release 12 on stops to show all other windows.
bool compositor_wants_one_box();

// A property of a window; empty when it hasn't got it.
class XProperty {
public:
    XProperty(xcb_window_t window, const std::string& name, uint32_t most_words = 64);
    std::span<const uint32_t> words();
    std::string_view text();

private:
    XAsked<xcb_get_property_reply> asked_;
};

// Whether one of our own event windows.
bool is_own_window(xcb_window_t window);

// The managed windows, from the bottom up.
std::vector<xcb_window_t> stacked_clients();

// The windows inside an answer, from the bottom up.
std::span<const xcb_window_t> children_in(const xcb_query_tree_reply_t* tree);

// What the window manager wrapped around a client, or the client itself; 0 when it is gone.
xcb_window_t frame_of(xcb_window_t client);

// Hears each event of the event connection while it lives; a handler's true swallows the event.
class XEventWatch : public QAbstractNativeEventFilter {
public:
    explicit XEventWatch(std::function<bool(const xcb_generic_event_t&)> handler);
    bool nativeEventFilter(const QByteArray& type, void* message, qintptr* result) override;

private:
    std::function<bool(const xcb_generic_event_t&)> handler_;
};

inline uint8_t event_type(const xcb_generic_event_t& event) {
    return event.response_type & 0x7f;
}

// More events of the root window than before.
void select_root_events(uint32_t mask);

// Changes what the window manager keeps about one of our shown windows.
void ask_window_manager(xcb_window_t window, const std::string& property, std::initializer_list<uint32_t> words);
