/*
 * Paints a decorated tree: pot, branches and snow, then falling lumps of snow, tinsel, ornaments
 * and topper. The bare tree with its snow changes seldom, so while the tree stands still it is
 * painted once into a kept picture and laid over the target in later frames. A tree that shakes,
 * grows or is dragged is painted directly, since its picture would be out of date at once. Either
 * way draw_bare_tree does the painting, so the two look alike. Moving and decorating parts are
 * painted anew in every frame.
 */
#include "renderer/effects/festive_tree.h"

#include "base/num.h"
#include "renderer/companions/colours.h"
#include "renderer/effects/kept_picture.h"
#include "renderer/effects/things.h"

#include <algorithm>
#include <cmath>

namespace {

using enum PartShape;

constexpr Rgb white{1, 1, 1};

struct Tier {
    float top;
    float base;
    float half_width;
};

// From the lowest branches up. Both the painting, where a higher tier overlaps the one below, and
// the falling snow, where the lowest tier goes first, rely on this order.
constexpr Tier tiers[] = {{-76, -21, 45}, {-94, -45, 36.5f}, {-110, -68, 27.5f}, {-126, -90, 17.5f}};

// clang-format off
constexpr FigurePart trunk_and_pot[] = {
    {Capsule, {0, -16, 4.6f, 0, -32, 3.6f},               {{0.46f, 0.28f, 0.16f}, {0.26f, 0.14f, 0.07f}}, 1},
    {Ellipse, {0, -8.5f, 16, 8.8f},                       {{0.7f, 0.48f, 0.3f}, {0.42f, 0.25f, 0.13f}},   1},
    {Capsule, {-10.6f, -16.4f, 3, 10.6f, -16.4f, 3},      {{0.68f, 0.45f, 0.27f}, {0.42f, 0.25f, 0.14f}}, 1},
    // A red ribbon with a buckle.
    {Capsule, {-11.2f, -13.6f, 1.9f, 11.2f, -13.6f, 1.9f}, {{0.92f, 0.22f, 0.26f}, {0.6f, 0.09f, 0.13f}}, 1},
    {Ellipse, {0, -13.6f, 2.5f, 2.3f},                    {{1, 0.88f, 0.36f}, {0.74f, 0.52f, 0.1f}},      1},
    {Ellipse, {0, -13.6f, 1.1f, 1},                       {{0.76f, 0.14f, 0.18f}, {0.58f, 0.09f, 0.13f}}, 0.96f},
};
constexpr FigurePart tip{
    Capsule, {0, -115, 4.6f, 0, -126.5f, 1.6f},           {{0.15f, 0.45f, 0.24f}, {0.09f, 0.33f, 0.18f}}, 0.98f};
// clang-format on

void draw_tier(const PartFrame& tree, const Tier& tier) {
    const auto [top, base, hw] = tier;
    // The height from which the branch arms spring, a little below the middle of the tier: -45.75
    // for the lowest one.
    const float shoulder = 0.45f * top + 0.55f * base;
    // Slightly larger and darker than the green triangle painted later, so its rim remains as an
    // outline.
    tree.triangle({0, top + 2}, {-1.01f * hw, base + 2.2f}, {1.01f * hw, base + 2.2f}, {0.05f, 0.2f, 0.11f}, 0.96f);
    for (const float side : {-1.0f, 1.0f}) {
        tree.capsule({0.22f * side * hw, shoulder}, 4.8f, {side * hw, base - 1.5f}, 2.3f,
                     {{0.14f, 0.42f, 0.22f}, {0.06f, 0.23f, 0.12f}}, 0.98f);
    }
    tree.ellipse({0, base}, 0.42f * hw, 4.2f, {{0.09f, 0.34f, 0.18f}, {0.05f, 0.2f, 0.11f}}, 0.96f);
    tree.triangle({0, top}, {-0.94f * hw, base}, {0.94f * hw, base}, {0.09f, 0.35f, 0.18f}, 0.98f);
    tree.triangle({0, top + 1.5f}, {-0.7f * hw, base - 3.5f}, {0.42f * hw, base - 4}, {0.16f, 0.47f, 0.25f}, 0.72f);
}

void draw_snow(const PartFrame& tree, float load) {
    // Snow too thin to see is left out, as is a load that is not a number.
    if (!(load > 0.02f)) return;
    const float snow = std::min(load, 1.0f);
    constexpr ShadeColors middle{white, {0.82f, 0.9f, 0.98f}};
    for (const auto& [top, base, hw] : tiers) {
        for (const float side : {-1.0f, 1.0f}) {
            tree.ellipse({0.62f * side * hw, base - 3}, 0.36f * hw, 2.2f * snow + 1.4f, {white, {0.8f, 0.88f, 0.97f}},
                         0.96f * snow, 0.22f * side);
        }
        tree.ellipse({0, base - 4.5f}, 0.26f * hw, 1.8f * snow + 1.2f, middle, 0.9f * snow);
    }
    tree.ellipse({0, -119}, 4.4f, 2 * snow + 1.5f, middle, 0.95f * snow);
}

// Lumps drift outwards and fall, those of the lowest branches first, and melt where they come down.
void draw_falling_snow(const PartFrame& tree, float shed) {
    if (!(shed > 0)) return;
    struct Lump {
        float way;  // from the trunk, of the tier's half width
        float side;
        float radius;
    };
    constexpr Lump lumps[] = {{0.55f, -1, 3.4f}, {0.55f, 1, 3}, {0.73f, -1, 2.6f}, {0.73f, 1, 2.2f}};
    float late = 0;
    for (const auto& [top, base, hw] : tiers) {
        // `shed` runs down from 1 to 0, and each tier starts 0.12 later than the one below. At 0.5
        // the lowest lumps have done 0.71 of their way and the highest 0.2.
        const float fallen = clamp_to((1 - shed - late) / 0.7f, 0, 1);
        // Counted before the skip, so a tier that is not falling still delays those above it.
        late += 0.12f;
        if (fallen <= 0 || fallen >= 1) continue;
        const float alpha = 0.95f * (1 - fallen);
        // The square makes the lumps speed up. They stop just above the ground and fade there: at
        // 0.71 of the way the lowest would be at 14.7 but is held at -1.
        const float y = std::min(base + 70 * fallen * fallen, -1.0f);
        for (const auto& [way, side, radius] : lumps) {
            const float x = way * hw + 10 * fallen;
            tree.soft_disc({side * x, y}, radius, white, alpha);
            tree.soft_disc({side * (x - 3), y - 5}, 1.6f, {0.94f, 0.97f, 1}, 0.8f * alpha);
        }
    }
}

// What it paints depends on the frame and the snow load alone. Anything else that is to change its
// look must also be compared in lay_bare_tree, or the kept picture would go stale.
void draw_bare_tree(const PartFrame& tree, float snow_load) {
    draw_parts(tree, trunk_and_pot);
    for (const Tier& tier : tiers) draw_tier(tree, tier);
    draw_parts(tree, {&tip, 1});
    draw_snow(tree, snow_load);
}

// The bare tree while nobody touches it.
struct TreePicture : KeptPicture {
    Vec2 foot;
    float snow_load = 0;
};

// One picture per tree, found by the tree's address. Each thread has its own map, so no lock is
// needed.
thread_local std::unordered_map<const FestiveTree*, TreePicture> pictures;

void lay_bare_tree(const PartFrame& frame, const FestiveTree& tree) {
    constexpr float least = 0.01f;  // snow that can be seen
    const PixelBuffer& target = frame.target;
    const Vec2 foot = frame.origin;
    const float size = frame.scale;
    TreePicture& picture = pictures[&tree];
    // The snow is compared with the load that was painted, not with that of the last frame, so
    // slow snowfall adds up until the difference passes 0.01 and the picture is renewed.
    if (!picture.made_for(target, size) || picture.foot != foot ||
        std::fabs(picture.snow_load - tree.snow_load) > least) {
        picture.foot = foot;
        picture.snow_load = tree.snow_load;
        // The box has to hold everything draw_bare_tree paints. The lowest arms reach 47.3 units
        // to the side and the tip 128.1 up, so wider or taller tiers need a larger box.
        picture.reset(
            target, size,
            pixel_box(target, foot.x - 50 * size, foot.y - 132 * size, foot.x + 50 * size, foot.y + 4 * size));
        const PixelBuffer paper = picture.paper();
        // Moves the foot by the picture's corner, so the tree lands on the paper where it would
        // stand in the target.
        draw_bare_tree({paper, foot - picture.corner(), size, 1}, tree.snow_load);
        picture.trim();
    }
    lay_over(target, picture);
}

}  // namespace

TreePop tree_pop(float time) {
    if (!(time > 0)) return {};
    // `time` counts down from 0.2 to 0, so this runs from 0 to 1.
    const float way = clamp_to((0.2f - time) / 0.2f, 0, 1);
    const float left = way - 1;
    // Overshoots and settles: 0 at the start, about 1.09 halfway and 1 at the end. The size below
    // therefore goes from 0.32 over about 1.06 back to 1.
    const float swell = 1 + (2.70158f * left + 1.70158f) * left * left;
    return {std::max(0.32f + 0.68f * swell, 0.25f), clamp_to(std::sin(pi * way), 0, 1)};
}

void draw_festive_tree(const PixelBuffer& target, const FestiveTree& tree, float scale, float figure_scale) {
    // Fades with the jiggle: at 0.5 the tree swings 2 units to each side, and at 0 it is back in
    // place without a jump.
    const float shake = tree.jiggle > 0 ? std::sin(42 * tree.jiggle) * 4 * tree.jiggle * figure_scale : 0.0f;
    const Vec2 foot{tree.x * scale + shake, tree.y * scale};
    const PartFrame frame(target, foot, tree.size * figure_scale, 1);

    // Lies on the ground, so it widens with the size of the tree but keeps its thickness.
    fill_shaded_ellipse(target, foot + Vec2{0, 1.5f * figure_scale}, 21 * frame.scale, 3.6f * figure_scale, 0,
                        flat({0.05f, 0.07f, 0.12f}), 0.34f);
    const bool stands_still = !(tree.jiggle > 0) && tree.size == tree.target_size && !tree.dragging;
    if (stands_still)
        lay_bare_tree(frame, tree);
    else
        draw_bare_tree(frame, tree.snow_load);
    draw_falling_snow(frame, tree.shed);
    if (tree.has_tinsel) draw_tinsel(frame, tree);
    draw_tree_ornaments(frame, tree);
    if (tree.has_topper) draw_tree_topper(frame, tree);
}

void release_tree_pictures() {
    // Reaches the pictures of the calling thread alone, so it has to run on the thread that draws
    // the trees.
    release_unused(pictures);
}
