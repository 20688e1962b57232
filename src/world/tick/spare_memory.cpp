/*
 * Gives back spare capacity in the particle lists, looking once in 64 steps.
 */
#include "world/tick/tick.h"

#include <algorithm>
#include <utility>

namespace {

template <typename T>
void give_back(std::vector<T>& list, size_t least) {
    const size_t wanted = std::max(least, 2 * list.size());
    // With 100 items and a least of 128, wanted is 200, and only a capacity above 400 is cut down.
    if (list.capacity() <= 2 * wanted) return;
    std::vector<T> smaller;
    smaller.reserve(wanted);
    smaller.assign(list.begin(), list.end());
    list = std::move(smaller);
}

}  // namespace

void give_back_memory(World& world) {
    if (++world.tick_counter % 64 != 0) return;
    give_back(world.particles, 128);
    if (world.snowball_fragments.capacity() > 256) give_back(world.snowball_fragments, 32);
    if (world.wand_sparkles.capacity() > 256) give_back(world.wand_sparkles, 32);
}
