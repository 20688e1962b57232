/*
 * Hands desktops from callers on other threads to one background thread that saves them. write()
 * keeps just the newest desktop and raises a count, and run() copies it, saves it without the lock
 * and notes the count it has reached. Callers therefore wait for the mutex at most, and finish()
 * for as long as it is allowed to.
 */
#include "config/desktop_writer.h"

#include "platform/process.h"

#include <chrono>
#include <utility>

DesktopWriter::DesktopWriter() : thread_([this] { run(); }) {}

DesktopWriter::~DesktopWriter() {
    {
        const std::scoped_lock lock(mutex_);
        stop_ = true;
    }
    news_.notify_all();
    thread_.join();
}

void DesktopWriter::write(DesktopChange change) {
    const std::scoped_lock lock(mutex_);
    if (handed_over_ > 0) change.known = newest_.known;
    // A change by the user that is replaced before it was written passes its mark on to the one
    // that takes its place.
    if (written_ < handed_over_) change.by_user |= newest_.by_user;
    newest_ = std::move(change);
    ++handed_over_;
    refused_ = false;
    news_.notify_all();
}

std::optional<SavedDesktop> DesktopWriter::newest() {
    const std::scoped_lock lock(mutex_);
    return handed_over_ > 0 ? std::optional(newest_.desktop) : std::nullopt;
}

bool DesktopWriter::finish(time_point deadline) {
    std::unique_lock lock(mutex_);
    refused_ = false;
    news_.notify_all();
    return news_.wait_until(lock, deadline, [this] { return written_ == handed_over_ || refused_; });
}

void DesktopWriter::run() {
    name_thread("quillaby-files");
    constexpr std::chrono::seconds pause(2);  // after a refusal
    std::unique_lock lock(mutex_);
    while (true) {
        news_.wait(lock, [this] { return written_ < handed_over_ || stop_; });
        if (written_ == handed_over_) return;
        // If a third desktop arrives while number 2 is being saved, written_ becomes 2 and the
        // loop goes round again for the third.
        const uint64_t number = handed_over_;
        DesktopChange change = newest_;
        lock.unlock();
        const bool done = write_change(change);
        lock.lock();
        // Kept even after a refusal and even if a newer desktop has come meanwhile, so that the
        // next attempt starts from what this one learned.
        newest_.known = std::move(change.known);
        if (done) written_ = number;
        refused_ = !done && number == handed_over_;
        news_.notify_all();
        if (refused_ && stop_) return;
        if (refused_) news_.wait_for(lock, pause, [this] { return !refused_ || stop_; });
    }
}
