/*
 * Pins the exact numbers of the generator and checks seeding by thread and the range of an index.
 */
#include "base/random.h"

#include <gtest/gtest.h>

#include <thread>

TEST(Random, StepsAsItAlwaysHas) {
    std::thread([] {
        // Needs a new thread, as a first state counts only where the generator is still unseeded.
        thread_rng_state(1);
        EXPECT_EQ(rng_next_u32(), 0x47E4CE4Bu);
        // From 1, only the shift by 25 sets another bit, which makes 0x2000001.
        EXPECT_EQ(thread_rng_state(), 0x2000001u);
        thread_rng_state() = 1;
        EXPECT_FLOAT_EQ(rng_unit(), 0.28083506f);
    }).join();
}

TEST(Random, ThreadsDrawDifferentNumbers) {
    uint32_t first = 0;
    uint32_t second = 0;
    std::thread([&] { first = rng_next_u32(); }).join();
    std::thread([&] { second = rng_next_u32(); }).join();
    EXPECT_NE(first, second);
}

TEST(Random, AnIndexStaysInTheList) {
    for (int i = 0; i < 100000; ++i) {
        const int index = rng_index(3);
        ASSERT_GE(index, 0);
        ASSERT_LT(index, 3);
    }
}
