#include "platform/process.h"

#include "platform/x11.h"

#include <pthread.h>
#include <sys/resource.h>
#include <unistd.h>
#include <QDBusConnection>
#include <QDBusMessage>
#include <csignal>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <optional>

namespace {

// The running copy owns a selection, which the X server takes back when its owner dies.
std::string copy_selection() {
    return "_QUILLABY_COPY_" + std::to_string(getuid());
}

xcb_window_t running_copy(xcb_connection_t* x) {
    XAsked<xcb_get_selection_owner_reply> asked(x, xcb_get_selection_owner(x, x_atom(copy_selection())));
    return asked.get() != nullptr ? asked.get()->owner : 0;
}

// Gone once it listens no more.
std::optional<uint32_t> process_of(xcb_window_t copy) {
    XProperty property(copy, "_NET_WM_PID");
    const auto words = property.words();
    return words.empty() ? std::nullopt : std::optional<uint32_t>(words[0]);
}

// What a process calls itself; empty when it isn't there.
std::string process_name(const std::string& process) {
    std::string name;
    std::ifstream file("/proc/" + process + "/comm");
    std::getline(file, name);
    return name;
}

}  // namespace

bool claim_program(std::function<void(CopyRequest)> handler) {
    xcb_connection_t* x = x_events();
    if (x == nullptr) return true;

    static const xcb_window_t inbox = [x] {
        const xcb_window_t made = xcb_generate_id(x);
        xcb_create_window(x, 0, made, x_root(), -1, -1, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY, 0, 0, nullptr);
        const uint32_t process = static_cast<uint32_t>(getpid());
        xcb_change_property(x, XCB_PROP_MODE_REPLACE, made, x_atom("_NET_WM_PID"), XCB_ATOM_CARDINAL, 32, 1, &process);
        return made;
    }();
    const xcb_atom_t selection = x_atom(copy_selection());  // asked on another connection, which the grab would stop
    // Two copies that start at the same moment must not both find the place free.
    xcb_grab_server(x);
    const bool free = running_copy(x) == 0;
    if (free) xcb_set_selection_owner(x, inbox, selection, XCB_CURRENT_TIME);
    xcb_ungrab_server(x);
    xcb_flush(x);
    if (!free) return false;

    static const XEventWatch requests([handler = std::move(handler)](const xcb_generic_event_t& event) {
        if (event_type(event) != XCB_CLIENT_MESSAGE) return false;
        const auto& message = reinterpret_cast<const xcb_client_message_event_t&>(event);
        if (message.window != inbox) return false;
        if (message.type == x_atom(copy_selection())) handler(static_cast<CopyRequest>(message.data.data32[0]));
        return true;
    });
    return true;
}

bool ask_running_copy(CopyRequest request) {
    xcb_connection_t* x = x_queries();
    const xcb_window_t copy = x != nullptr ? running_copy(x) : 0;
    if (copy == 0 || !process_of(copy)) return false;
    xcb_client_message_event_t message{};
    message.response_type = XCB_CLIENT_MESSAGE;
    message.format = 32;
    message.window = copy;
    message.type = x_atom(copy_selection());
    message.data.data32[0] = static_cast<uint32_t>(request);
    const XReply<xcb_generic_error_t> error(xcb_request_check(
        x, xcb_send_event_checked(x, 0, copy, XCB_EVENT_MASK_NO_EVENT, reinterpret_cast<const char*>(&message))));
    return !error;
}

void end_running_copy() {
    xcb_connection_t* x = x_queries();
    const xcb_window_t copy = x != nullptr ? running_copy(x) : 0;
    if (copy == 0) return;
    const auto process = process_of(copy);
    // In a container of its own it has another number here, which may be anybody's.
    if (!process || process_name(std::to_string(*process)) != process_name("self")) return;
    kill(static_cast<pid_t>(*process), SIGKILL);
}

void stop_listening() {
    xcb_connection_t* x = x_queries();
    const xcb_window_t copy = x != nullptr ? running_copy(x) : 0;
    if (copy == 0) return;
    xcb_delete_property(x, copy, x_atom("_NET_WM_PID"));
    xcb_flush(x);
}

std::string program_path() {
    std::error_code error;
    std::string path = std::filesystem::read_symlink("/proc/self/exe", error).string();
    constexpr std::string_view replaced = " (deleted)";  // by a newer one, which has the same place
    if (path.ends_with(replaced)) path.resize(path.size() - replaced.size());
    return path;
}

uint64_t process_cpu_time() {
    timespec used{};
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &used);
    return static_cast<uint64_t>(used.tv_sec) * 10'000'000 + static_cast<uint64_t>(used.tv_nsec) / 100;
}

void name_thread(const char* name) {
    pthread_setname_np(pthread_self(), name);
}

void hurry_thread() {
    constexpr int priority = -11;
    const pid_t thread = gettid();
    if (setpriority(PRIO_PROCESS, static_cast<id_t>(thread), priority) == 0) return;
    // Whoever may not do that asks the service that does it for the sound of the whole desktop.
    auto request = QDBusMessage::createMethodCall("org.freedesktop.RealtimeKit1", "/org/freedesktop/RealtimeKit1",
                                                  "org.freedesktop.RealtimeKit1", "MakeThreadHighPriority");
    request << quint64(thread) << priority;
    QDBusConnection::systemBus().call(request, QDBus::NoBlock);
}
