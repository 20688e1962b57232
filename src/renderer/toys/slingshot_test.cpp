/*
 * Checks draw_slingshot through the pixels it leaves in a TestFrame. One test wants a blank frame
 * while the toy is disabled or put away, then samples red along the ribbon of the second target at
 * several angles and scales. The other draws toys full of random and non-finite values, and passes
 * if every draw returns.
 */
#include "draw/test_frame.h"
#include "renderer/toys/toys.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <random>

namespace {

// Red sits in bits 16 to 23. It must exceed 120 and twice each other channel: 130, 60, 60 passes,
// while 200, 110, 60 fails because 110 doubled is 220.
bool is_red(uint32_t pixel) {
    const uint32_t red = pixel >> 16 & 255u;
    return red > 120 && red > 2 * (pixel >> 8 & 255u) && red > 2 * (pixel & 255u);
}

}  // namespace

TEST(SlingshotPicture, HangsTheBellsOnTheirRibbons) {
    Slingshot toy;
    toy.targets_x = 200;
    for (const float scale : {1.0f, 2.0f}) {
        for (const float angle : {-0.7f, 0.0f, 0.7f}) {
            toy.targets[1].angle = angle;
            TestFrame frame(800, 800);
            toy.enabled = false;
            draw_slingshot(frame.buffer, toy, scale);
            // The frame is not cleared between the calls, so the one check below covers both the
            // disabled and the put-away draw.
            toy.enabled = toy.put_away = true;
            draw_slingshot(frame.buffer, toy, scale);
            EXPECT_TRUE(frame.empty());
            toy.put_away = false;
            draw_slingshot(frame.buffer, toy, scale);
            // From the upper edge to the bow on top of the bell.
            for (float way = 5; way < toy.targets[1].length - 14; way += 5) {
                // The angle counts from straight down, hence sine for x and cosine for y: at angle
                // 0 each sample stays at x = 200 times the scale.
                const float x = (toy.targets_x + way * std::sin(angle)) * scale;
                const float y = way * std::cos(angle) * scale;
                EXPECT_TRUE(is_red(frame.at(static_cast<int>(x), static_cast<int>(y)))) << way << " " << angle;
            }
        }
    }
}

TEST(SlingshotPicture, TakesNonsense) {
    // The fixed seed repeats the same 400 toys on each run.
    std::mt19937 random(7);
    const auto value = [&] {
        constexpr float odd[] = {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity(),
                                 -1e30f};
        if (random() % 8 == 0) return odd[random() % 3];
        // Gives quarter steps from -300 to 699.75, so many points fall outside the frame, which is
        // at most 300 px wide and high.
        return static_cast<float>(random() % 4000) / 4 - 300;
    };
    for (int i = 0; i < 400; ++i) {
        Slingshot toy;
        toy.enabled = true;
        toy.aiming = random() % 2;
        toy.state = static_cast<TargetState>(random() % 3);
        toy.combo = static_cast<uint32_t>(random());
        for (float* field : {&toy.anchor_x, &toy.anchor_y, &toy.pouch_x, &toy.pouch_y, &toy.lift, &toy.recoil_time,
                             &toy.recoil_dx, &toy.idle_time, &toy.popup_time, &toy.glow_time, &toy.state_time,
                             &toy.targets[0].angle, &toy.targets[0].flash, &toy.targets[1].drop}) {
            *field = value();
        }
        toy.pellets = {{value(), value(), value(), value()}};
        TestFrame frame(1 + static_cast<int>(random() % 300), 1 + static_cast<int>(random() % 300));
        draw_slingshot(frame.buffer, toy, 1.5f);
    }
}
