#pragma once

#include <functional>
#include <memory>

// The first call of `main`.
bool start_platform(int& argc, char** argv);

void run_event_loop();
void quit_event_loop();

// Whether the X server has ended before the event loop began, or does within 5 s. Signal handlers may ask, too.
bool display_ended_early();

// Runs `task` on the main thread, in the order of the calls; never waits. Any thread.
void post_to_main(std::function<void()> task);

class Timer {
public:
    virtual ~Timer() = default;
    virtual void start(int ms, bool once) = 0;
    virtual void stop() = 0;
};

std::unique_ptr<Timer> make_timer(std::function<void()> tick);
