#pragma once

#include "base/types.h"
#include "platform/pictures.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

enum class PanelInputKind : uint8_t {
    MouseMove,
    MouseLeave,
    MouseDown,
    MouseUp,  // also when the mouse grab is lost
    Key,
    Character,
    FocusTick,
    ThumbnailTick,
    StatusTick,
    Composing,  // `text` is being put together by an input method; empty = done
    Close,      // by the window manager
    Placed,     // it covers another part of the screen, or none any more
};

struct PanelInput {
    PanelInputKind kind{};
    float x = 0;  // px in the window, may be negative
    float y = 0;
    uint32_t keysym = 0;  // key and modifiers as in `Hotkey`
    uint32_t modifiers = 0;
    char32_t character = 0;
    std::string text{};
};

// The window that the settings panel is drawn in.
class PanelWindow {
public:
    virtual ~PanelWindow() = default;

    // Device px per panel unit; 1 when unknown.
    virtual float scale() const = 0;

    // Above all others: `show` takes the focus, `place` leaves it where it is.
    virtual void show(const PixelBox& area) = 0;
    virtual void place(const PixelBox& area) = 0;
    virtual void raise() = 0;

    // Below all others until `step_aside(false)`, or until it is shown the next time.
    virtual void step_aside(bool aside) = 0;
    virtual void hide() = 0;
    virtual void take_focus() = 0;

    // While on, every key comes here first, those of other programs' shortcuts included.
    virtual void take_all_keys(bool on) = 0;

    virtual PixelBox area() const = 0;

    // What it covers of the screen, without its soft shadow; nothing while hidden.
    virtual std::vector<PixelBox> covered() const = 0;

    // The window takes the picture's size.
    virtual void present(const Picture& picture) = 0;

    // ThumbnailTick comes again and again, the other ticks once; 0 ms switches it off.
    virtual void set_timer(PanelInputKind tick, int ms) = 0;
};

// Hidden at first.
std::unique_ptr<PanelWindow> create_panel_window(std::string_view title,
                                                 std::function<void(const PanelInput&)> handler);
