/*
 * Replaces the overlay and the timers of an App with fakes that record calls, so tests can run
 * shell code without windows. FakeDesktop builds the app, hands it the fakes and keeps references
 * to two of them; the app owns them all.
 */
#pragma once

#include "platform/temporary_folder.h"
#include "shell/app.h"

#include <memory>
#include <span>
#include <vector>

// For tests: a program without a desktop, which remembers what it was told to show.

struct FakeOverlay : OverlayWindow {
    struct Shown {
        // A copy, because the span given to present need not outlive the call.
        std::vector<PixelBox> changed;
        uint8_t opacity = 0;
    };
    std::vector<Shown> shown;
    bool interactive = false;
    bool is_ready = true;
    bool composited = true;

    void place(const PixelBox&) override {}
    bool can_be_seen() const override { return composited; }
    void set_empty(bool) override {}
    void stay_on_top() override {}
    void wait_for_pointer_at(std::span<const PixelBox>) override {}
    void leave_free(std::span<const PixelBox>, std::span<const PixelBox>) override {}
    void lie_behind(std::span<const PixelBox>) override {}
    void set_interactive(bool on) override { interactive = on; }
    bool ready() const override { return is_ready; }
    void present(const Picture&, std::span<const PixelBox> changed, uint8_t opacity) override {
        shown.push_back({{changed.begin(), changed.end()}, opacity});
    }
};

struct FakeTimer : Timer {
    int ms = 0;  // 0 = stopped

    void start(int time, bool) override { ms = time; }
    void stop() override { ms = 0; }
};

struct FakeDesktop {
    TemporaryFolder folder;
    App app;
    // Declared after `app`, since the constructor puts the fakes into it while setting up these
    // references.
    FakeOverlay& overlay;
    FakeTimer& present_timer;

    explicit FakeDesktop(int width = 320, int height = 200)
        : overlay(put<FakeOverlay>(app.overlay)), present_timer(put<FakeTimer>(app.present_timer)) {
        put<FakeTimer>(app.scan_timer);
        // The size exists twice, for the shell and in the state shared with the render thread;
        // both have to agree.
        app.overlay_width = app.shared->overlay_width = width;
        app.overlay_height = app.shared->overlay_height = height;
    }

private:
    template <typename Fake, typename Real>
    static Fake& put(std::unique_ptr<Real>& place) {
        auto fake = std::make_unique<Fake>();
        Fake& reference = *fake;
        // Only ownership moves, so the reference taken before stays valid.
        place = std::move(fake);
        return reference;
    }
};
