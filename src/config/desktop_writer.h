#pragma once

#include "base/types.h"
#include "config/desktop_file.h"

#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <optional>
#include <thread>

// Brings a session's newest desktop to the disk, which may be busy for long: nobody else has to wait for it. Any
// thread.
class DesktopWriter {
public:
    DesktopWriter();

    // Writes what is left.
    ~DesktopWriter();

    // In place of one that still waits.
    void write(DesktopChange change);

    // What was handed over last, be it on the disk or not.
    std::optional<SavedDesktop> newest();

    // Waits until all is written or the disk refuses it; false when the time is up.
    bool finish(time_point deadline);

private:
    void run();

    std::mutex mutex_;  // guards the rest
    std::condition_variable news_;
    DesktopChange newest_;
    uint64_t handed_over_ = 0;  // so many in all
    uint64_t written_ = 0;      // of these, or replaced by a newer one
    bool refused_ = false;      // the newest; it is tried again
    bool stop_ = false;
    std::thread thread_;
};
