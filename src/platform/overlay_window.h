#pragma once

#include "base/types.h"
#include "platform/pictures.h"

#include <functional>
#include <memory>
#include <span>
#include <string_view>

enum class OverlayEventKind : uint8_t { CanBeSeen, Move, LeftDown, LeftUp, RightDown, Wheel, GrabLost };

struct OverlayEvent {
    OverlayEventKind kind{};
    int x = 0;  // in the window, device px
    int y = 0;
    float notches = 0;  // of the wheel, positive away from the user
    bool alt = false;
};

// The transparent window over the whole desktop.
class OverlayWindow {
public:
    virtual ~OverlayWindow() = default;

    // Shown above all other windows, without taking the focus.
    virtual void place(const PixelBox& area) = 0;

    // False while the desktop can't show it: without a compositor, or where it would take all clicks.
    virtual bool can_be_seen() const = 0;

    // Hidden while there is nothing in it: even then a window above a film or a game costs the compositor a lot.
    virtual void set_empty(bool empty) = 0;

    // Back above them, should somebody have pushed it down.
    virtual void stay_on_top() = 0;

    // On: it takes the mouse near the pointer, where something is drawn, and shows a hand; said again whenever either
    // may have moved. Off: every click goes to the windows below.
    virtual void set_interactive(bool interactive) = 0;

    // Takes the mouse there in any case: a pointer that hides is told only then. Places in the window.
    virtual void wait_for_pointer_at(std::span<const PixelBox> figures) = 0;

    // Nothing is drawn over `covered`, and clicks at `others_clicks` always go below. Places on the virtual screen.
    virtual void leave_free(std::span<const PixelBox> covered, std::span<const PixelBox> others_clicks) = 0;

    // The same for what our own panel covers: some desktops keep this window above all others.
    virtual void lie_behind(std::span<const PixelBox> panel) = 0;

    // Whether the compositor has shown the last frame, and has had time for others.
    virtual bool ready() const = 0;

    // Nothing outside `changed` is touched. `opacity` counts for the whole picture.
    virtual void present(const Picture& picture, std::span<const PixelBox> changed, uint8_t opacity) = 0;
};

std::unique_ptr<OverlayWindow> create_overlay_window(std::string_view title,
                                                     std::function<void(const OverlayEvent&)> handler);
