/*
 * Changes a festive tree's topper and ornaments and throws particles around it. The glitter and
 * foot snow take their spread and speeds from small records of ranges, so callers shape the effect
 * without new code here.
 */
#include "world/input/decorating.h"

#include "base/random.h"

void change_topper(FestiveTree& tree) {
    // Steps through 0 to 5; 5 or anything above it goes back to 0.
    tree.topper = tree.topper < 5 ? static_cast<uint8_t>(tree.topper + 1) : uint8_t{0};
    tree.has_topper = true;
    tree.topper_pop = 0.2f;
}

bool hang_ornament(FestiveTree& tree) {
    if (add_ornament(tree)) return true;
    tree.jiggle = 0.35f;
    return false;
}

void spawn_tree_glitter(World& world, const FestiveTree& tree, int count, const TreeGlitter& glitter) {
    const float scale = world.character_scale;
    for (int i = 0; i < count; ++i) {
        const float x = tree.x + glitter.width * (rng_unit() - 0.5f) * scale;
        // Height follows the tree's size as well as the character scale, while the width above
        // follows the scale alone.
        const float y = tree.y - (glitter.height * rng_unit() + glitter.foot) * tree.size * scale;
        const float vx = glitter.vx * (rng_unit() - 0.5f);
        const float vy = glitter.vy * rng_unit() - glitter.rise;
        world.particles.push_back(spawn_confetti(x, y, vx, vy));
    }
}

void spawn_foot_snow(World& world, Vec2 foot, int count, const FootSnow& snow) {
    // Starts on the left and alternates, so a count of 3 puts two on the left and one on the
    // right.
    float side = -1;
    for (int i = 0; i < count; ++i) {
        const float x = foot.x + side * (snow.way * rng_unit() + snow.least_way) * world.character_scale;
        const float vx = side * (snow.vx * rng_unit() + snow.least_vx);
        const float vy = -(snow.vy * rng_unit() + snow.least_vy);
        world.particles.push_back(make_burst_particle(x, foot.y - 2, vx, vy, source_toss, 0));
        side = -side;
    }
}
