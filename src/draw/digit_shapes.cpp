/*
 * Keeps each digit as one pen path and cuts the paths into separate lines on the first call. Later
 * calls only pick a digit's finished list, so the view they return stays valid while the program
 * runs.
 */
#include "draw/digit_shapes.h"

#include <array>
#include <vector>

namespace {

// Must stay outside of the box from -1 to 1, or it would equal a real point and cut a stroke
// there.
constexpr Vec2 lift{9.0f, 9.0f};  // the pen leaves the paper

// clang-format off
const std::array<std::vector<Vec2>, 10> strokes{{
    {{-0.65f, -1}, {0.65f, -1}, {1, -0.72f}, {1, 0.72f}, {0.65f, 1}, {-0.65f, 1}, {-1, 0.72f}, {-1, -0.72f},
     {-0.65f, -1}},
    {{-0.48f, -0.68f}, {0.08f, -1}, {0.08f, 1}, lift, {-0.52f, 1}, {0.62f, 1}},
    {{-0.92f, -0.68f}, {-0.55f, -1}, {0.58f, -1}, {0.96f, -0.68f}, {0.96f, -0.22f}, {-0.96f, 1}, {0.98f, 1}},
    {{-0.88f, -0.72f}, {-0.45f, -1}, {0.58f, -1}, {0.96f, -0.7f}, {0.96f, -0.22f}, {0.52f, 0}, lift, {-0.25f, 0},
     {0.52f, 0}, {0.98f, 0.24f}, {0.98f, 0.72f}, {0.58f, 1}, {-0.5f, 1}, {-0.92f, 0.72f}},
    {{0.52f, 1}, {0.52f, -1}, {-0.98f, 0.3f}, {0.98f, 0.3f}},
    {{0.88f, -1}, {-0.82f, -1}, {-0.88f, -0.1f}, {0.52f, -0.1f}, {0.96f, 0.16f}, {0.96f, 0.72f}, {0.52f, 1},
     {-0.58f, 1}, {-0.94f, 0.72f}},
    {{0.72f, -0.82f}, {0.36f, -1}, {-0.46f, -1}, {-0.96f, -0.62f}, {-0.96f, 0.72f}, {-0.52f, 1}, {0.52f, 1},
     {0.96f, 0.72f}, {0.96f, 0.18f}, {0.52f, -0.04f}, {-0.94f, -0.04f}},
    {{-0.96f, -1}, {0.96f, -1}, {-0.3f, 1}},
    {{-0.48f, -1}, {0.48f, -1}, {0.88f, -0.74f}, {0.88f, -0.22f}, {0.44f, 0}, lift, {-0.44f, 0}, {0.44f, 0}, lift,
     {-0.44f, 0}, {-0.88f, -0.22f}, {-0.88f, -0.74f}, {-0.48f, -1}, lift, {0.44f, 0}, {0.96f, 0.24f}, {0.96f, 0.74f},
     {0.52f, 1}, {-0.52f, 1}, {-0.96f, 0.74f}, {-0.96f, 0.24f}, {-0.44f, 0}},
    {{0.96f, -0.04f}, {-0.52f, -0.04f}, {-0.96f, -0.28f}, {-0.96f, -0.74f}, {-0.52f, -1}, {0.52f, -1},
     {0.96f, -0.74f}, {0.96f, 0.68f}, {0.48f, 1}, {-0.46f, 1}, {-0.82f, 0.8f}},
}};
// clang-format on

}  // namespace

std::span<const DigitLine> digit_lines(char digit) {
    // Built once, even when several threads come first together.
    static const auto lines = [] {
        std::array<std::vector<DigitLine>, 10> all;
        for (size_t i = 0; i < all.size(); ++i) {
            for (size_t point = 1; point < strokes[i].size(); ++point) {
                const DigitLine line{strokes[i][point - 1], strokes[i][point]};
                // Both pairs that touch a lift are dropped: the 1 has six points, one of them a
                // lift, so of five pairs three become lines.
                if (line.from != lift && line.to != lift) all[i].push_back(line);
            }
        }
        return all;
    }();
    // A space would give a negative index and a colon 10, both outside of the array.
    return lines[digit >= '0' && digit <= '9' ? static_cast<size_t>(digit - '0') : 0];
}
