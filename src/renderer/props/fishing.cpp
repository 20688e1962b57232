/*
 * Paints a hole in the ice and a boot that drips and spills water. The hole is only scaled to
 * pixels and handed on to the ice painter. The boot uses two frames: one turned and mirrored with
 * it, for its parts, the jets and the start of the drips, and an upright one for the shadow and
 * the puddle. Water is painted before the boot, so that the leather hides where it springs from.
 * Both jets run through the same routine and differ in their constants alone.
 */
#include "base/num.h"
#include "draw/ice_hole.h"
#include "renderer/companions/colours.h"
#include "renderer/props/painters.h"

#include <algorithm>
#include <array>
#include <cmath>

// The hole in the ice, and the boot that comes out of it.

namespace {

using enum PartShape;

constexpr ShadeColors sole{{0.24f, 0.18f, 0.14f}, {0.1f, 0.08f, 0.07f}};
// Shared by the six discs under the sole, whose lower edge at 9.1 + 0.85 = 9.95 sets where the
// shadow and puddle lie.
constexpr ShadeColors stud = flat({0.11f, 0.09f, 0.08f});
constexpr ShadeColors brass = flat({0.88f, 0.74f, 0.36f});
constexpr ShadeColors lace = flat({0.95f, 0.89f, 0.72f});

// clang-format off
constexpr FigurePart boot_parts[] = {
    {Capsule, {-7.2f, 6.8f, 2.5f, -2.4f, 6.8f, 2.5f},    sole, 1},
    {Capsule, {-2.2f, 7.6f, 1.9f, 9.8f, 7.2f, 1.8f},     sole, 1},
    {Disc,    {-6, 9.1f, 0.85f},    stud, 0.95f},
    {Disc,    {-3.5f, 9.1f, 0.85f}, stud, 0.95f},
    {Disc,    {0.2f, 9.1f, 0.85f},  stud, 0.95f},
    {Disc,    {3.4f, 9.1f, 0.85f},  stud, 0.95f},
    {Disc,    {6.6f, 9.1f, 0.85f},  stud, 0.95f},
    {Disc,    {9, 9.1f, 0.85f},     stud, 0.95f},
    // Shaft, foot, toe cap, heel, welt, collar and its opening, gleam, tongue.
    {Capsule, {-3.8f, -8.4f, 4.9f, -3.2f, 2.2f, 5.4f},   {{0.58f, 0.34f, 0.17f}, {0.36f, 0.19f, 0.09f}}, 1},
    {Capsule, {-3, 2.2f, 4.5f, 7.2f, 3, 3.5f},           {{0.68f, 0.42f, 0.22f}, {0.36f, 0.19f, 0.09f}}, 1},
    {Ellipse, {7.6f, 2.9f, 4, 3.1f},                     {{0.74f, 0.48f, 0.26f}, {0.42f, 0.23f, 0.11f}}, 1},
    {Ellipse, {-5.4f, 2.6f, 3.2f, 3},                    {{0.48f, 0.27f, 0.14f}, {0.28f, 0.15f, 0.07f}}, 0.92f},
    {Line,    {-7.6f, 5.4f, 10.2f, 5.6f, 0.7f},          flat({0.8f, 0.62f, 0.38f}), 0.92f},
    {Capsule, {-8.2f, -8.8f, 1.9f, 0.8f, -9.2f, 1.9f},   {{0.56f, 0.33f, 0.17f}, {0.34f, 0.18f, 0.08f}}, 1},
    {Ellipse, {-3.7f, -9.7f, 3.8f, 1.3f},                {{0.14f, 0.08f, 0.05f}, {0.07f, 0.04f, 0.02f}}, 0.96f},
    {Ellipse, {7.4f, 1.2f, 2.2f, 0.9f, 0.25f},           {{0.9f, 0.72f, 0.48f}, {0.76f, 0.5f, 0.28f}}, 0.55f},
    {Line,    {0.5f, -7.4f, 2.6f, 0.6f, 1.5f},           flat({0.32f, 0.17f, 0.08f}), 0.92f},
    // Eyelets, laces, bow.
    {Disc,    {-1.2f, -6, 0.65f},    brass, 1},
    {Disc,    {1.6f, -6.3f, 0.65f},  brass, 1},
    {Disc,    {-0.7f, -3.6f, 0.65f}, brass, 1},
    {Disc,    {2.1f, -3.9f, 0.65f},  brass, 1},
    {Disc,    {-0.2f, -1.2f, 0.65f}, brass, 1},
    {Disc,    {2.7f, -1.5f, 0.65f},  brass, 1},
    {Line,    {-1.2f, -6, 2.1f, -3.9f, 0.82f},    lace, 0.96f},
    {Line,    {1.6f, -6.3f, -0.7f, -3.6f, 0.82f}, lace, 0.96f},
    {Line,    {-0.7f, -3.6f, 2.7f, -1.5f, 0.82f}, lace, 0.96f},
    {Line,    {2.1f, -3.9f, -0.2f, -1.2f, 0.82f}, lace, 0.96f},
    {Line,    {-0.2f, -1.2f, 2.7f, -1.5f, 0.82f}, lace, 0.96f},
    {Line,    {1.5f, -6.7f, 4, -7.6f, 0.72f},     lace, 0.95f},
    {Line,    {1.5f, -6.7f, 3.6f, -5.2f, 0.72f},  lace, 0.95f},
    {Disc,    {1.5f, -6.7f, 0.8f},  flat({0.92f, 0.84f, 0.65f}), 1},
};
// clang-format on

// From the start of a jet to its end.
struct Taper {
    float start;
    float lost;

    // Expects a way from 0 to 1. The loss must stay below the start, or the far end of a jet gets
    // a negative width or opacity. The toe jet's width goes from 1.8 to 0.95.
    float at(float way) const { return start - lost * way; }
};

// Water that runs out in a bow: `reach` is where it would end if it didn't fall by `drop`.
struct Jet {
    Vec2 from;
    // Relative to `from`, not a place of its own.
    Vec2 reach;
    float drop;
    // The bow is drawn as this many straight lines; with none, nothing is drawn.
    int pieces;
    Taper width;
    Taper radius;
    Taper line_alpha;
    Taper drop_alpha;
};
// Ends at 8.5 + 13 = 21.5 across and 4.2 - 5.2 + 14.5 = 13.5 down.
constexpr Jet toe_jet{{8.5f, 4.2f}, {13, -5.2f}, 14.5f, 6, {1.8f, 0.85f}, {1.45f, 0.45f}, {1, 0.45f}, {1, 0.35f}};
constexpr Jet heel_jet{{-7, 5.2f}, {-8.5f, -3}, 11, 4, {1.35f, 0.55f}, {1.2f, 0.35f}, {0.9f, 0.45f}, {0.95f, 0.4f}};

void draw_jet(const PartFrame& boot, const Jet& jet, float water) {
    Vec2 last = jet.from;
    for (int i = 1; i <= jet.pieces; ++i) {
        const float way = static_cast<float>(i) / static_cast<float>(jet.pieces);
        // The fall grows with the square of the way, so the jet first rises and then bends down.
        // Halfway, the toe jet is at (15, 5.2), having lost only a quarter of its drop.
        const Vec2 place = jet.from + jet.reach * way + Vec2{0, jet.drop * way * way};
        boot.line(last, place, jet.width.at(way), {0.5f, 0.87f, 1}, jet.line_alpha.at(way) * water);
        boot.disc(place, jet.radius.at(way), {0.79f, 0.96f, 1}, jet.drop_alpha.at(way) * water);
        // The next line starts where this one ended, which keeps the bow free of gaps.
        last = place;
    }
}

void draw_drips(const PartFrame& boot, float time, float alpha) {
    struct Drip {
        Vec2 from;
        // Share of a fall by which this drip is ahead, so the three don't let go together.
        float start;
    };
    constexpr std::array<Drip, 3> drips{{{{9, 6.6f}, 0}, {{-5.5f, 8.2f}, 0.48f}, {{2.2f, 8.4f}, 0.25f}}};
    for (const Drip& drip : drips) {
        const float turns = 1.35f * time + drip.start;
        // The fraction runs from 0 up to 1 and then starts again; floor keeps it in that range for
        // negative times too.
        const float way = turns - std::floor(turns);
        const PartFrame drop = boot.upright(drip.from + Vec2{0, 6.5f * way});
        // Fades from 0.9 to 0.135 over the fall, which softens the jump back to the start.
        const float strength = 0.9f * (1 - 0.85f * way) * alpha;
        drop.disc({}, 1.15f - 0.35f * way, {0.52f, 0.88f, 1}, strength);
        drop.disc({-0.25f * boot.facing, -0.25f}, 0.45f, {0.94f, 0.99f, 1}, strength);
    }
}

}  // namespace

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::FishingHole& hole, float scale) {
    // Narrow holes are skipped, and so is a width of NaN.
    if (!(hole.width > 4)) return;
    // The radius stays at 16 until the hole is wider than 50, then grows with it: a width of 100
    // gives 32. Everything is multiplied by the scale here, as the painter takes pixels.
    draw_ice_hole(target, Vec2{prop.x, prop.y - 1.2f} * scale, std::max(0.32f * hole.width, 16.0f) * scale,
                  6.2f * scale, hole.ring, 0, hole.glint, prop.phase, std::min(prop.alpha, 1.0f), scale);
}

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::SoggyBoot& thing, float scale) {
    // Reduced to plain left or right, so that the size of prop.facing can't stretch the boot; zero
    // counts as right.
    const PartFrame boot = prop_frame(target, prop, scale, prop.facing < 0 ? -1.0f : 1.0f, prop.angle);
    const PartFrame ground = boot.upright({});
    const float alpha = std::min(prop.alpha, 1.0f);
    // In the air the shadow stays, at half strength.
    draw_prop_shadow(ground, 10, 12, (prop.grounded ? 0.28f : 0.14f) * alpha);
    if (prop.grounded) {
        ground.ellipse({1.5f, 9.6f}, 11.5f, 2.2f, {{0.45f, 0.8f, 0.98f}, {0.18f, 0.52f, 0.78f}}, 0.52f * alpha);
    }
    if (thing.water > 0.02f) {
        // Water changes how strongly the jets show, not how far they reach. Half full gives an
        // opacity of 0.48 before alpha.
        const float water = 0.96f * std::min(thing.water, 1.0f) * alpha;
        draw_jet(boot, toe_jet, water);
        draw_jet(boot, heel_jet, water);
    }
    // Drips fall whatever the water level, so a boot that has run empty still looks wet.
    draw_drips(boot, thing.age, alpha);
    draw_parts(boot, boot_parts, alpha);
}
