#pragma once

#include "base/types.h"
#include "config/desktop_file.h"
#include "config/settings.h"

#include <condition_variable>
#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>

// Brings the newest settings and a session's newest desktop to the disk, which may be busy for long: nobody else has to
// wait for it. Any thread.
class FileWriter {
public:
    FileWriter();

    // Writes what is left.
    ~FileWriter();

    // In place of those that still wait.
    void write(const Settings& settings);
    void write(DesktopChange change);

    // What was handed over last, be it on the disk or not.
    std::optional<SavedDesktop> newest_desktop();

    // Waits until all is written or the disk refuses it; false when the time is up.
    bool finish(time_point deadline);

private:
    void wake();
    void run();

    std::mutex mutex_;  // guards the rest
    std::condition_variable news_;
    std::shared_ptr<const Settings> settings_;      // until they are on the disk
    std::shared_ptr<const DesktopChange> desktop_;  // likewise
    std::optional<SavedDesktop> newest_desktop_;
    uint64_t calls_ = 0;    // of wake()
    bool refused_ = false;  // what is newest; it is tried again
    bool stop_ = false;
    std::thread thread_;
};

// The program's own, from its start on. Null in most tests: whoever saves waits for the disk itself.
std::unique_ptr<FileWriter>& file_writer();
