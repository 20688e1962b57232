#pragma once

#include "draw/pixel_buffer.h"

#include <algorithm>
#include <fstream>
#include <string>
#include <vector>

// A picture to draw on in a tool.
struct Picture {
    std::vector<uint32_t> pixels;
    PixelBuffer buffer;

    Picture(int width, int height) : pixels(static_cast<size_t>(width) * static_cast<size_t>(height)) {
        buffer = {pixels, width, height};
    }

    void copy_from(const Picture& other, int x, int y) {
        for (int row = 0; row < std::min(other.buffer.height, buffer.height - y); ++row) {
            const int width = std::min(other.buffer.width, buffer.width - x);
            std::copy_n(other.buffer.row(row), width, buffer.row(y + row) + x);
        }
    }
};

// Saves a picture as it looks over a plain ground (0xRRGGBB), each pixel `zoom` px wide, as a PPM file.
inline bool save_picture(const std::string& path, const PixelBuffer& picture, uint32_t ground, int zoom = 1) {
    std::ofstream file(path, std::ios::binary);
    file << "P6 " << picture.width * zoom << ' ' << picture.height * zoom << " 255\n";
    for (int y = 0; y < picture.height * zoom; ++y) {
        for (int x = 0; x < picture.width * zoom; ++x) {
            const uint32_t pixel = picture.row(y / zoom)[x / zoom];
            const uint32_t keep = 255u - (pixel >> 24);
            for (const int shift : {16, 8, 0}) {
                const uint32_t channel = ((pixel >> shift) & 255u) + (((ground >> shift) & 255u) * keep + 127u) / 255u;
                file.put(static_cast<char>(std::min(channel, 255u)));
            }
        }
    }
    return file.good();
}
