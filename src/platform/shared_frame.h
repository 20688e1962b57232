#pragma once

#include "platform/pictures.h"
#include "platform/x11.h"

#include <cstdint>
#include <span>

// The last frame, in memory that the X server reads from; without such memory it goes through the socket.
class SharedFrame {
public:
    SharedFrame() = default;
    SharedFrame(const SharedFrame&) = delete;
    SharedFrame& operator=(const SharedFrame&) = delete;
    ~SharedFrame();

    bool fits(int width, int height) const { return !pixels_.empty() && width == width_ && height == height_; }

    // All transparent afterwards; false without memory.
    bool resize(int width, int height);

    // `box` lies inside both.
    void copy(const Picture& picture, const PixelBox& box);
    void put(xcb_window_t window, xcb_gcontext_t gc, const PixelBox& box);

    const uint32_t* row(int y) const { return pixels_.data() + static_cast<size_t>(y) * static_cast<size_t>(width_); }
    int width() const { return width_; }
    int height() const { return height_; }

private:
    void release();
    void wait_for_server();

    std::span<uint32_t> pixels_;
    int width_ = 0;
    int height_ = 0;
    uint32_t segment_ = 0;                                      // 0 = the server doesn't share it
    std::optional<XAsked<xcb_get_input_focus_reply>> reading_;  // answered once the server has read the last `put`
};
