/*
 * Saves settings and desktops on one background thread, so that callers don't wait for the disk.
 * Each write() puts its content in a slot in place of what was there; run() saves from both slots
 * without holding the lock and empties a slot once its content is written. wake() counts the
 * calls, which lets run() tell whether a refusal is still the latest news for finish().
 */
#include "config/file_writer.h"

#include "config/settings_file.h"
#include "platform/process.h"

#include <chrono>
#include <utility>

FileWriter::FileWriter() : thread_([this] { run(); }) {}

FileWriter::~FileWriter() {
    {
        const std::scoped_lock lock(mutex_);
        stop_ = true;
    }
    news_.notify_all();
    thread_.join();
}

void FileWriter::write(const Settings& settings) {
    const std::scoped_lock lock(mutex_);
    settings_ = std::make_shared<Settings>(settings);
    wake();
}

void FileWriter::write(DesktopChange change) {
    const std::scoped_lock lock(mutex_);
    // The slot stays full while its desktop is being written, so the mark of a user's change also
    // survives a replacement at that moment.
    change.by_user |= desktop_ && desktop_->by_user;
    newest_desktop_ = change.desktop;
    desktop_ = std::make_shared<DesktopChange>(std::move(change));
    wake();
}

std::optional<SavedDesktop> FileWriter::newest_desktop() {
    const std::scoped_lock lock(mutex_);
    return newest_desktop_;
}

bool FileWriter::finish(time_point deadline) {
    std::unique_lock lock(mutex_);
    wake();
    return news_.wait_until(lock, deadline, [this] { return (!settings_ && !desktop_) || refused_; });
}

// What was refused is tried at once, too. The caller holds the lock.
void FileWriter::wake() {
    refused_ = false;
    ++calls_;
    news_.notify_all();
}

void FileWriter::run() {
    name_thread("quillaby-files");
    constexpr std::chrono::seconds pause(2);  // after a refusal
    std::unique_lock lock(mutex_);
    const auto bring = [&lock](auto& newest, const auto& write) {
        // This second owner keeps the content alive while the lock is released and write() may
        // replace the slot.
        const auto content = newest;
        if (!content) return;
        lock.unlock();
        const bool done = write(*content);
        lock.lock();
        // Pointers are compared, not contents: whatever was handed over meanwhile stays in the
        // slot for the next round.
        if (done && newest == content) newest.reset();
    };
    std::optional<DesktopChange> last;  // knows better than the session what the file holds
    const auto write_desktop = [&last](DesktopChange change) {
        // Taken over after a failed attempt too, since last is set whether or not the write was
        // done.
        if (last) change.known = std::move(last->known);
        const bool done = write_change(change);
        last = std::move(change);
        return done;
    };
    while (true) {
        news_.wait(lock, [this] { return desktop_ || settings_ || stop_; });
        if (!desktop_ && !settings_) return;
        const uint64_t calls = calls_;
        bring(desktop_, write_desktop);
        bring(settings_, write_settings);
        // If calls_ was 5 before the attempt and finish() made it 6 meanwhile, refused_ stays
        // false and the loop tries again without the pause. That caller thus gets the result of an
        // attempt begun after its call.
        refused_ = (desktop_ || settings_) && calls_ == calls;
        news_.notify_all();
        // When the writer is being destroyed, a refused attempt is the last, or the join would
        // wait for as long as the disk refuses.
        if (refused_ && stop_) return;
        if (refused_) news_.wait_for(lock, pause, [this] { return !refused_ || stop_; });
    }
}

std::unique_ptr<FileWriter>& file_writer() {
    static std::unique_ptr<FileWriter> writer;
    return writer;
}
