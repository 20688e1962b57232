#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

// Memory that the X server reads by itself: frames get to the screen without being copied. Any thread.
void* take_frame_memory(size_t bytes);
void give_back_frame_memory(void* memory);

template <typename T>
struct FrameAllocator {
    using value_type = T;

    FrameAllocator() = default;
    template <typename U>
    FrameAllocator(const FrameAllocator<U>&) {}

    T* allocate(size_t count) { return static_cast<T*>(take_frame_memory(count * sizeof(T))); }
    void deallocate(T* memory, size_t) { give_back_frame_memory(memory); }

    friend bool operator==(FrameAllocator, FrameAllocator) { return true; }
};

using FramePixels = std::vector<uint32_t, FrameAllocator<uint32_t>>;
