/*
 * Paints a heap of autumn leaves: a ground shadow, three brown mounds, twigs that stick out and
 * then the leaves, each layer over the last. Places in the tables are shares of the heap's half
 * width and height, and one lambda turns them into px, so a growing heap spreads its leaves along.
 * Stirring and leaning are merged into one shiver that scales the sway of twigs and leaves alike.
 * The phase drives that sway, so a heap with neither stir nor lean lies still.
 */
#include "base/num.h"
#include "draw/particle_sprite.h"
#include "renderer/props/painters.h"

#include <algorithm>
#include <cmath>

// A heap of autumn leaves that shivers when it is stirred.

namespace {

// Places are in its half width and its height.
struct Twig {
    // At or inside of the mounds, while the tip lies farther out, so that the twig sticks out of
    // the heap.
    Vec2 root;
    Vec2 tip;
    float width;
};

struct Leaf {
    Vec2 place;
    // In px at full growth, unlike the place.
    float size;
    float angle;
    uint8_t variant;
    uint8_t shape;
    bool has_stem;
};

// clang-format off
constexpr Twig twigs[] = {
    {{-0.82f, 0.14f}, {-1.04f, 0.3f}, 0.72f}, {{-0.56f, 0.58f}, {-0.74f, 0.82f}, 0.65f},
    {{-0.14f, 0.86f}, {-0.26f, 1.12f}, 0.68f}, {{0.22f, 0.84f}, {0.38f, 1.1f}, 0.68f},
    {{0.58f, 0.56f}, {0.78f, 0.8f}, 0.65f}, {{0.84f, 0.16f}, {1.05f, 0.34f}, 0.72f},
};

// The order is that of painting, so later leaves lie on top. The index also sets the rhythm of the
// sway, so moving an entry changes how others move.
constexpr Leaf leaves[] = {
    {{-0.84f, 0.14f}, 6.2f, -2.55f, 4, 1, true},  {{-0.62f, 0.18f}, 6.6f, -2.1f, 0, 0, false},
    {{-0.36f, 0.16f}, 6.8f, -1.75f, 1, 1, false}, {{-0.08f, 0.15f}, 7, -1.45f, 4, 0, false},
    {{0.2f, 0.17f}, 6.8f, -1.15f, 2, 1, false},   {{0.48f, 0.16f}, 6.6f, -0.8f, 0, 1, false},
    {{0.76f, 0.14f}, 6.3f, -0.45f, 4, 0, true},   {{0.9f, 0.1f}, 5.4f, 0.25f, 1, 1, true},
    {{-0.9f, 0.1f}, 5.4f, 2.85f, 2, 0, true},     {{-0.68f, 0.38f}, 6.4f, -2.25f, 1, 0, true},
    {{-0.46f, 0.44f}, 6.7f, -1.95f, 2, 1, false}, {{-0.22f, 0.46f}, 7, -1.55f, 0, 0, false},
    {{0.04f, 0.44f}, 7.1f, -1.3f, 4, 1, false},   {{0.3f, 0.45f}, 6.8f, -0.95f, 1, 0, false},
    {{0.54f, 0.4f}, 6.4f, -0.6f, 3, 1, false},    {{0.72f, 0.34f}, 6, -0.35f, 0, 0, true},
    {{-0.44f, 0.66f}, 6, -2.05f, 0, 1, true},     {{-0.22f, 0.74f}, 6.4f, -1.75f, 2, 0, false},
    {{0, 0.76f}, 6.6f, -1.4f, 1, 0, true},        {{0.24f, 0.72f}, 6.3f, -1.05f, 4, 1, false},
    {{0.44f, 0.62f}, 5.9f, -0.75f, 2, 1, true},   {{-0.54f, 0.24f}, 5.8f, -2.35f, 2, 0, false},
    {{-0.28f, 0.28f}, 6.1f, -1.65f, 3, 1, false}, {{0, 0.3f}, 6.2f, -1.5f, 0, 0, true},
    {{0.28f, 0.28f}, 6, -1, 1, 1, false},         {{0.56f, 0.24f}, 5.8f, -0.65f, 2, 0, false},
    {{-0.08f, 0.9f}, 5.6f, -1.55f, 2, 0, true},   {{0.14f, 0.88f}, 5.4f, -1.15f, 0, 1, true},
    {{-0.74f, 0.08f}, 4.9f, 2.55f, 1, 0, true},
};
// clang-format on

}  // namespace

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::LeafPile& pile, float scale) {
    // A heap that has hardly begun is not drawn; NaN ends here as well.
    if (!(pile.growth > 0.02f)) return;
    const PartFrame heap(target, Vec2{prop.x + 0.65f * pile.lean, prop.y} * scale, scale, 1);
    // The lower bounds keep a young heap from shrinking to a speck.
    const float w = std::max(pile.half_width * pile.growth, 4.0f);
    const float h = std::max(pile.height * pile.growth, 3.0f);
    // A lean of 2 with a stir of 1 gives 0.56 + 1.4 = 1.96. The caps keep a wild stir from tearing
    // the heap apart.
    const float shiver = std::min(0.28f * std::fabs(pile.lean) + 1.4f * clamp_to(pile.stir, 0, 1.5f), 2.6f);
    const float thickness = std::max(pile.growth, 0.55f);
    const float alpha = std::min(prop.alpha, 1.0f);
    const float time = prop.phase;
    // Heights are given upwards and y runs down, hence the minus. With w 20 and h 15, {-0.5, 0.4}
    // becomes {-10, -6}.
    const auto at = [&](Vec2 place) { return Vec2{place.x * w, -place.y * h}; };

    heap.ellipse({0, 0.5f}, 1.06f * w, 0.1f * h + 1, {{0.14f, 0.07f, 0.03f}, {0.14f, 0.07f, 0.03f}}, 0.26f * alpha);
    // The mounds fill the heap with brown, so that gaps between leaves do not show the background.
    heap.ellipse(at({-0.4f, 0.26f}), 0.56f * w, 0.28f * h, {{0.56f, 0.26f, 0.09f}, {0.28f, 0.13f, 0.05f}},
                 0.96f * alpha, -0.06f);
    heap.ellipse(at({0.4f, 0.28f}), 0.56f * w, 0.3f * h, {{0.6f, 0.3f, 0.1f}, {0.3f, 0.14f, 0.05f}}, 0.96f * alpha,
                 0.06f);
    heap.ellipse(at({0, 0.44f}), 0.8f * w, 0.46f * h, {{0.66f, 0.34f, 0.11f}, {0.32f, 0.15f, 0.05f}}, 0.97f * alpha);

    float n = 0;
    for (const Twig& twig : twigs) {
        // The factors on n give each twig its own point in the swing; without them all would move
        // in step.
        const Vec2 sway{0.7f * shiver * std::sin(1.9f * n + 1.4f * time),
                        0.45f * shiver * std::cos(2.3f * n + 1.7f * time)};
        // The root takes only 0.35 of the sway, so the twig seems to bend from the heap.
        heap.line(at(twig.root) + sway * 0.35f, at(twig.tip) + sway, twig.width * thickness, {0.34f, 0.18f, 0.08f},
                  0.94f * alpha);
        ++n;
    }
    n = 0;
    for (const Leaf& leaf : leaves) {
        const float height = leaf.place.y;
        // Leaves higher up move more: the factor is 1.28 at height 0.9 and 0.71 at 0.08.
        const Vec2 sway{(0.7f * height + 0.65f) * std::sin(2.17f * n + 1.5f * time),
                        (0.65f * height + 0.55f) * std::cos(1.43f * n + 1.9f * time)};
        const Vec2 place = at(leaf.place) + sway * shiver;
        const float angle = leaf.angle + 0.2f * shiver * std::sin(1.81f * n + 1.7f * time);
        const float size = leaf.size * pile.growth;
        // The stem trails behind the leaf's direction and is painted first, so the leaf covers
        // where it begins.
        if (leaf.has_stem) {
            heap.line(place, place - Vec2{std::cos(angle), std::sin(angle)} * (0.95f * size), 0.65f * thickness,
                      {0.3f, 0.16f, 0.07f}, 0.92f * alpha);
        }
        // This one draws on the target itself and not in the frame, so place and size are
        // converted here. The remainder runs through 0.24, 0.38 and 0.52, so that leaves next to
        // each other in the table differ.
        draw_particle_sprite(target, heap.at(place), size * scale, angle, 0.24f + 0.14f * std::fmod(n, 3.0f),
                             leaf.variant, leaf.shape, 0.98f * alpha);
        ++n;
    }
}
