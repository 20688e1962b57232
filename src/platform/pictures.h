#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

// Premultiplied B | G<<8 | R<<16 | A<<24, top row first, `width` words a row.
struct Picture {
    std::span<const uint32_t> pixels;
    int width = 0;
    int height = 0;
};

// A picture file, cropped to the proportion of width x height and scaled to it, alpha 255; empty when it can't be read.
// Any thread.
std::vector<uint32_t> load_picture(std::string_view path, int width, int height);
