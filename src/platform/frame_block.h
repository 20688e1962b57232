#pragma once

#include "platform/x11.h"

#include <xcb/shm.h>

// A piece of frame memory; whoever shows it keeps it alive.
class FrameBlock {
public:
    explicit FrameBlock(size_t bytes);
    FrameBlock(const FrameBlock&) = delete;
    FrameBlock& operator=(const FrameBlock&) = delete;
    ~FrameBlock();

    void* memory() const { return memory_; }
    const uint32_t* pixels() const { return static_cast<const uint32_t*>(memory_); }

    // What the X server calls it; 0 = it can't read it. Main thread.
    xcb_shm_seg_t segment();

private:
    size_t bytes_;
    int file_;
    void* memory_;
    xcb_connection_t* server_ = nullptr;  // once it was asked
    xcb_shm_seg_t segment_ = 0;
};

// Null when the pixels don't lie at the start of one.
std::shared_ptr<FrameBlock> frame_block(const uint32_t* pixels);
