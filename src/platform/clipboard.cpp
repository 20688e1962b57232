/*
 * Reads and writes the desktop's clipboard as text. Writing goes through Qt, and so does reading
 * while this program owns the clipboard; otherwise the owner is asked over a private X connection.
 * There a request, a notice and the reading of a property follow one another under a single
 * deadline, and a failure or a late answer gives no text.
 */
#include "platform/clipboard.h"

#include "platform/x11.h"

#include <poll.h>
#include <QClipboard>
#include <QGuiApplication>
#include <chrono>

namespace {

using std::chrono::steady_clock;

constexpr std::chrono::milliseconds patience{275};
constexpr size_t longest = 1 << 20;  // bytes

struct Disconnect {
    void operator()(xcb_connection_t* x) const { xcb_disconnect(x); }
};

QClipboard* clipboard() {
    return QGuiApplication::instance() != nullptr ? QGuiApplication::clipboard() : nullptr;
}

// The next event of the kind; null when it doesn't come in time.
XReply<xcb_generic_event_t> wait_for(xcb_connection_t* x, uint8_t kind, steady_clock::time_point deadline) {
    // Without this the request could stay in the buffer and never be answered.
    xcb_flush(x);
    while (xcb_connection_has_error(x) == 0) {
        // Empties the queue before sleeping, because events already read from the socket wouldn't
        // wake poll. Those of other kinds are dropped.
        while (auto* event = xcb_poll_for_event(x)) {
            XReply<xcb_generic_event_t> held(event);
            if (event_type(*event) == kind) return held;
        }
        const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(deadline - steady_clock::now());
        if (left.count() <= 0) break;
        pollfd ready{xcb_get_file_descriptor(x), POLLIN, 0};
        poll(&ready, 1, static_cast<int>(left.count()));
    }
    return nullptr;
}

// Asks the program that holds the clipboard, on a connection of its own. Qt would wait for seconds when that program
// hangs. Of a text so long that it comes in pieces, this takes the first.
std::optional<std::string> text_of_other_program() {
    if (x_queries() == nullptr) return std::nullopt;
    const std::unique_ptr<xcb_connection_t, Disconnect> connection(xcb_connect(nullptr, nullptr));
    xcb_connection_t* x = connection.get();
    if (xcb_connection_has_error(x) != 0) return std::nullopt;
    const xcb_window_t window = xcb_generate_id(x);
    // Needed for the property notices below; the answer to the request comes without a mask.
    const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE;
    xcb_create_window(x, 0, window, x_root(), 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT,
                      XCB_CW_EVENT_MASK, &events);

    const xcb_atom_t property = x_atom("QUILLABY_PASTE");
    const auto deadline = steady_clock::now() + patience;
    xcb_convert_selection(x, window, x_atom("CLIPBOARD"), x_atom("UTF8_STRING"), property, XCB_CURRENT_TIME);
    const auto answer = wait_for(x, XCB_SELECTION_NOTIFY, deadline);
    // The owner names no property when it refuses or can't supply this format.
    if (!answer || reinterpret_cast<const xcb_selection_notify_event_t&>(*answer).property == XCB_ATOM_NONE) {
        return std::nullopt;
    }
    const auto read = [&] {
        return XReply<xcb_get_property_reply_t>(xcb_get_property_reply(
            x, xcb_get_property(x, 1, window, property, XCB_GET_PROPERTY_TYPE_ANY, 0, longest / 4), nullptr));
    };
    auto value = read();
    // Deleting the property causes a notice, too. A read after it finds nothing, so the loop waits
    // on.
    while (value && (value->type == x_atom("INCR") || value->type == XCB_ATOM_NONE)) {
        if (!wait_for(x, XCB_PROPERTY_NOTIFY, deadline)) return std::nullopt;
        value = read();
    }
    if (!value) return std::nullopt;
    return std::string(static_cast<const char*>(xcb_get_property_value(value.get())),
                       static_cast<size_t>(xcb_get_property_value_length(value.get())));
}

}  // namespace

std::optional<std::string> clipboard_get_text() {
    const QClipboard* own = clipboard();
    std::optional<std::string> text =
        own != nullptr && own->ownsClipboard() ? own->text().toStdString() : text_of_other_program();
    // Cuts at the first zero byte; without one, find gives npos and the size stays.
    if (text) text->resize(std::min(text->size(), text->find('\0')));
    return text;
}

bool clipboard_set_text(std::string_view text) {
    QClipboard* board = clipboard();
    if (board == nullptr) return false;
    board->setText(QString::fromUtf8(text));
    // False when the system didn't let us take the clipboard.
    return board->ownsClipboard();
}
