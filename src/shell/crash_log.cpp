/*
 * Writes one line to crash.log for a fatal error or a decision of the watchdog. Errors arrive
 * through the terminate handler or a direct call, and both end in write_record, which also swaps a
 * log that has grown too large. Deadly signals are left to the platform code, which gets the path
 * and the start of the line in advance.
 */
#include "shell/crash_log.h"

#include "config/files.h"
#include "platform/deadly_signals.h"
#include "platform/helpers.h"

#include <csignal>
#include <cstdint>
#include <cstdlib>
#include <exception>
#include <filesystem>
#include <fstream>
#include <string>
#include <thread>

namespace {

constexpr uintmax_t largest_log = 256 * 1024;
constexpr std::string_view record_start = "Quillaby " QUILLABY_VERSION " panic on thread '";

// Before install_crash_hook it equals no running thread, so reports are then marked "unnamed".
std::thread::id main_thread;

void write_record(std::string_view thread, std::string_view message) {
    const auto log = program_file("crash.log");
    if (!log) return;
    std::error_code ignored;
    std::filesystem::create_directories(log->parent_path(), ignored);
    // Kept apart from `ignored`: an error here means there is no log yet, and so nothing to
    // rename.
    std::error_code missing;
    const uintmax_t size = std::filesystem::file_size(*log, missing);
    // A log of exactly 262,144 bytes stays; one byte more moves it away.
    if (!missing && size > largest_log) std::filesystem::rename(*log, *program_file("crash.old.log"), ignored);

    std::string record = "[" + std::to_string(unix_now()) + "] ";
    record.append(record_start).append(thread).append("': ").append(message).append("\n");
    // The stream closes at the end of the statement, so the line is written out before std::abort,
    // which flushes nothing.
    std::ofstream(*log, std::ios::app | std::ios::binary) << record;
}

[[noreturn]] void end_after_error() {
    try {
        // Throwing it again is the way to learn its type. Without a current exception,
        // std::terminate was called for another reason.
        if (const auto error = std::current_exception()) std::rethrow_exception(error);
        write_crash_report("ended without an error");
    } catch (const std::exception& error) {
        write_crash_report(error.what());
    } catch (...) {
        write_crash_report("unknown error");
    }
    std::signal(SIGABRT, SIG_DFL);  // is written down already
    std::abort();
}

}  // namespace

void write_crash_report(std::string_view message) {
    write_record(std::this_thread::get_id() == main_thread ? "main" : "unnamed", message);
}

void write_watchdog_log(std::string_view message) {
    write_record("watchdog", message);
}

void install_crash_hook() {
    // Must be called on the main thread, whose reports then say "main".
    main_thread = std::this_thread::get_id();
    std::set_terminate(end_after_error);
    if (const auto log = program_file("crash.log")) {
        write_down_deadly_signals(log->string(), std::string(record_start) + "unnamed': ");
    }
}
