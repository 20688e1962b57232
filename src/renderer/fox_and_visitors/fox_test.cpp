/*
 * Paints the fox into a small picture in memory and judges it by its solid pixels. Studio keeps a
 * world with a fox in it, and its paint clears the picture, draws and returns a Body, which has
 * counted the separate pieces and found the lowest solid row. One test takes pairs of poses and
 * checks that the figure holds together and stands on its feet; the other checks that a larger
 * size grows upwards from the feet.
 */
#include "renderer/fox_and_visitors/figures.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

constexpr int width = 260;
constexpr int height = 240;
constexpr float feet_x = 130;
constexpr float feet_y = 180;

// What is painted of a fox, without shadow, glow and other half transparent things.
struct Body {
    std::vector<bool> solid;
    int pieces = 0;
    int lowest = 0;  // row

    explicit Body(const std::vector<uint32_t>& pixels) : solid(pixels.size()) {
        for (size_t i = 0; i < pixels.size(); ++i) {
            // The top byte is alpha, and solid means above 170 of 255. Pixels come row by row, so
            // the last solid one leaves the lowest row.
            solid[i] = (pixels[i] >> 24) > 170;
            if (solid[i]) lowest = static_cast<int>(i) / width;
        }
        // Pieces are cleared out of a copy, so each counts once and `solid` stays whole for the
        // tests.
        std::vector<bool> left = solid;
        for (size_t i = 0; i < left.size(); ++i) {
            if (left[i] && remove_piece(left, static_cast<int>(i)) > 3) ++pieces;  // the tip of an ear may be a pixel
        }
    }

private:
    static int remove_piece(std::vector<bool>& left, int start) {
        int size = 0;
        std::vector<int> open{start};
        left[static_cast<size_t>(start)] = false;
        while (!open.empty()) {
            const int at = open.back();
            open.pop_back();
            ++size;
            for (const int next : {at - width - 1, at - width, at - width + 1, at - 1, at + 1, at + width - 1,
                                   at + width, at + width + 1}) {
                if (next < 0 || next >= static_cast<int>(left.size()) || !left[static_cast<size_t>(next)]) continue;
                // Cleared when pushed, not when popped; otherwise several neighbours could push
                // the same pixel and it would be counted more than once.
                left[static_cast<size_t>(next)] = false;
                open.push_back(next);
            }
        }
        return size;
    }
};

struct Studio {
    Settings settings;
    // Built from settings, so it has to stay declared after them.
    World world{2000, 1000, settings};
    std::vector<uint32_t> pixels = std::vector<uint32_t>(width * height);

    Studio() {
        world.fox = {};
        world.fox.present = true;
        world.fox.ride = 1;
        world.fox.x = feet_x;
        world.fox.y = feet_y;
    }

    Body paint(float size = 1) {
        std::fill(pixels.begin(), pixels.end(), 0);
        draw_desktop_fox({pixels, width, height}, world, settings, 1, size);
        return Body(pixels);
    }
};

// A state missing from this list counts as standing, and its feet are then checked against the
// ground.
bool stands(FoxState state) {
    using enum FoxState;
    for (const FoxState flying :
         {Leap, Tossed, Dangle, Fall, BounceLookingBack, BounceHappily, Bounce, Climb, SlideOff, Dash, Flee}) {
        if (state == flying) return false;
    }
    return true;
}

}  // namespace

TEST(FoxPainter, IsOnePieceOnItsFeetInEveryPoseAndOnTheWayToTheNext) {
    Studio studio;
    Fox& fox = studio.world.fox;
    for (int to = 0; to < fox_state_count; ++to) {
        for (int from = 0; from < fox_state_count; ++from) {
            fox.state = static_cast<FoxState>(to);
            fox.stance_change.newest().from.state = static_cast<FoxState>(from);
            // The index of the old pose also sets facing, clock, stretch and phases, which varies
            // them without further loops.
            fox.facing = fox.last_facing = from % 2 == 0 ? 1.0f : -1.0f;
            fox.state_clock = 0.13f * static_cast<float>(from);
            fox.stretch = static_cast<float>(from) / fox_state_count;
            fox.leg_phase = 0.7f * static_cast<float>(from);
            fox.body_phase = 500.0f + 1.3f * static_cast<float>(from);
            for (const float way : {0.3f, 0.7f, 1.0f}) {
                fox.stance_change.newest().progress = way;
                const Body body = studio.paint();
                // Sleep may have up to three pieces, as may a pose that is still on its way out of
                // it; at way 1 the old pose no longer excuses anything.
                const bool lantern =
                    fox.state == FoxState::Sleep || (from == static_cast<int>(FoxState::Sleep) && way < 1);
                EXPECT_LE(body.pieces, lantern ? 3 : 1) << from << " to " << to << " at " << way;
                // An empty picture would pass the check above.
                EXPECT_GE(body.pieces, 1) << from << " to " << to << " at " << way;
                if (stands(fox.state) && way == 1) {
                    EXPECT_NEAR(static_cast<float>(body.lowest), feet_y, 4) << to;
                }
            }
        }
    }
}

TEST(FoxPainter, GrowsFromItsFeet) {
    Studio studio;
    studio.world.fox.state = FoxState::Idle;
    for (const float size : {0.85f, 1.0002f, 2.0f}) {
        EXPECT_NEAR(static_cast<float>(studio.paint(size).lowest), feet_y + 2.0f * size, 2) << size;
        // For size 2 this looks at row 100, column 146: 80 px above the feet and 16 ahead.
        const auto top = static_cast<int>(feet_y - 40.0f * size);
        EXPECT_TRUE(studio.paint(size).solid[static_cast<size_t>(top * width) + static_cast<size_t>(feet_x + 8 * size)])
            << size;
    }
    studio.world.fox.present = false;
    EXPECT_EQ(studio.paint().pieces, 0);
}
