/*
 * Writes one line to a log when the process receives a deadly signal, then hands the signal back
 * to whatever dealt with it before. The setup copies path and text into fixed arrays before it
 * installs the handler, because the handler reads them without further checks. The handler looks
 * up the signal's name, builds the line with raw file calls and restores the former action.
 */
#include "platform/deadly_signals.h"

#include "platform/timers.h"

#include <fcntl.h>
#include <unistd.h>

#include <array>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <ctime>

namespace {

struct DeadlySignal {
    int number;
    const char* name;
    struct sigaction before {};
};

// The handler may neither allocate nor lock: everything that it needs stands here.
std::array<DeadlySignal, 5> deadly{{{SIGSEGV, "segmentation fault"},
                                    {SIGBUS, "bus error"},
                                    {SIGFPE, "arithmetic error"},
                                    {SIGILL, "illegal instruction"},
                                    {SIGABRT, "aborted"}}};
std::array<char, 4096> log_path;
std::array<char, 256> log_text;

void write_text(int file, const char* text) {
    [[maybe_unused]] const auto written = write(file, text, strlen(text));
}

// Fills the digits from the end, before the final 0: for 120 first 0, then 2, then 1. The loop
// runs once even for 0.
void write_number(int file, std::time_t number) {
    std::array<char, 24> digits{};
    size_t start = digits.size() - 1;
    do {
        digits[--start] = static_cast<char>('0' + number % 10);
        number /= 10;
    } while (number > 0);
    write_text(file, &digits[start]);
}

void write_down(int number) {
    if (display_ended_early()) _exit(EXIT_FAILURE);  // Qt crashes when the desktop ends while it starts
    for (const DeadlySignal& signal : deadly) {
        if (signal.number != number) continue;
        const int file = open(log_path.data(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC, 0644);
        write_text(file, "[");
        write_number(file, std::time(nullptr));
        write_text(file, "] ");
        write_text(file, log_text.data());
        write_text(file, signal.name);
        write_text(file, "\n");
        close(file);
        sigaction(number, &signal.before, nullptr);
    }
    // The signal is blocked while its handler runs, so this one arrives on return and meets the
    // restored action.
    raise(number);
}

}  // namespace

void write_down_deadly_signals(const std::string& path, const std::string& text) {
    // One byte must remain for the final 0, so 4095 is the longest path. Anything longer installs
    // no handler.
    if (path.size() >= log_path.size() || text.size() >= log_text.size()) return;
    std::strcpy(log_path.data(), path.c_str());
    std::strcpy(log_text.data(), text.c_str());
    struct sigaction action {};
    action.sa_handler = write_down;
    for (DeadlySignal& signal : deadly) sigaction(signal.number, &action, &signal.before);
}
