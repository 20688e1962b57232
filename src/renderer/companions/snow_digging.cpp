/*
 * Draws the snow a companion digs in and the separate snow hole it plays with, each as a back and
 * a front half so that something can be painted between them. For digging, a place is worked out
 * first: a full heap under a digging companion, or the mark left behind, which sinks to an old
 * hole and fades away. Both halves take that same place, so they shrink and fade together. The
 * lumps are tables of ellipses relative to its ground point.
 */
#include "base/num.h"
#include "renderer/companions/companion_things.h"
#include "renderer/companions/painters.h"
#include "world/poses/appearance.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace {

constexpr ShadeColors snow{{1, 1, 1}, {0.78f, 0.86f, 0.96f}};
constexpr ShadeColors shaded_snow{{1, 1, 1}, {0.68f, 0.78f, 0.91f}};
constexpr ShadeColors dull_snow{{0.98f, 0.99f, 1.0f}, {0.68f, 0.78f, 0.91f}};

struct Lump {
    Vec2 place;  // from the place's ground point, x ahead
    float rx;
    float ry;
    float angle;
    ShadeColors colours;
    float alpha;
};

constexpr Lump hollow{{0, 1.8f}, 17.5f, 2.2f, 0, {{0.36f, 0.44f, 0.58f}, {0.24f, 0.3f, 0.44f}}, 0.32f};
constexpr Lump mound_back{{-1.6f, -6}, 11, 3.8f, -0.06f, {{0.98f, 0.99f, 1.0f}, {0.76f, 0.85f, 0.95f}}, 0.92f};

constexpr Lump old_hole_back[]{
    {{-5.5f, -3.6f}, 8.2f, 4.2f, -0.14f, {{1, 1, 1}, {0.74f, 0.83f, 0.94f}}, 0.94f},
    {{5.2f, -3.2f}, 7.8f, 4, 0.14f, {{1, 1, 1}, {0.74f, 0.83f, 0.94f}}, 0.94f},
    {{0, -2.3f}, 9.4f, 3.8f, 0, {{0.14f, 0.2f, 0.32f}, {0.06f, 0.1f, 0.18f}}, 0.92f},
};
constexpr Lump old_hole_front[]{
    {{-10.2f, -0.8f}, 6.4f, 3.4f, -0.18f, shaded_snow, 0.96f},
    {{-3.6f, -0.2f}, 7.6f, 3.6f, -0.05f, shaded_snow, 0.96f},
    {{4.2f, -0.4f}, 7.4f, 3.5f, 0.08f, shaded_snow, 0.96f},
    {{10.5f, -0.9f}, 6, 3.1f, 0.18f, shaded_snow, 0.96f},
    {{0, 0.6f}, 14.5f, 2.8f, 0, {{0.78f, 0.86f, 0.96f}, {0.68f, 0.78f, 0.91f}}, 0.88f},
};
constexpr Lump mound_front[]{
    {{0, -0.4f}, 16.4f, 3.6f, 0, dull_snow, 0.99f},
    {{-10.4f, -2}, 6.8f, 4.2f, -0.2f, snow, 0.99f},
    {{10.8f, -1.6f}, 6.2f, 3.6f, 0.22f, dull_snow, 0.99f},
    {{-2.8f, -4.4f}, 8.6f, 5.4f, -0.08f, snow, 0.99f},
    {{4.6f, -3.5f}, 7.8f, 4.8f, 0.12f, snow, 0.99f},
    {{0, 0.7f}, 15.2f, 2.4f, 0, {{0.78f, 0.86f, 0.96f}, {0.68f, 0.78f, 0.91f}}, 0.72f},
    {{-1.4f, -6.8f}, 7.2f, 2, -0.06f, {{1, 1, 1}, {0.98f, 0.99f, 1.0f}}, 0.85f},
};

// Thrown up once when the digging begins.
struct Clump {
    float delay;
    float reach;
    float rise;
    float size;
    float angle;
};
constexpr Clump clumps[]{
    {0, -13.5f, 18, 1.45f, -0.54f}, {0.06f, -8, 24, 1.15f, -0.32f}, {0.03f, 11.5f, 21, 1.35f, 0.46f},
    {0.09f, 15, 15, 1.1f, 0.6f},    {0.04f, 5.5f, 26, 1, 0.22f},
};

void draw_lumps(const UnitBrush& brush, const DigPlace& place, std::span<const Lump> lumps, float strength) {
    if (!(strength > 0)) return;
    for (const Lump& lump : lumps) {
        // Facing mirrors both the offset and the slant, so the tables are written for a place that
        // faces right. Facing left at width 0.8, a lump at -10.4 lands 8.32 to the right.
        brush.ellipse(place.ground + Vec2{lump.place.x * place.facing * place.width, lump.place.y * place.height},
                      lump.rx * place.width, lump.ry * place.height, lump.angle * place.facing, lump.colours,
                      lump.alpha * strength * place.alpha);
    }
}

// The hole shows under the heap before that is gone.
void draw_hole_and_heap(const UnitBrush& brush, const DigPlace& place, std::span<const Lump> hole,
                        std::span<const Lump> heap) {
    // The two strengths overlap instead of crossing, so there is no moment when both are half
    // clear. At heap 0.5 both are full; at 0.25 the hole is full and the heap is at 0.5; at 1 the
    // hole is gone.
    draw_lumps(brush, place, hole, std::min(2 - 2 * place.heap, 1.0f));
    draw_lumps(brush, place, heap, std::min(2 * place.heap, 1.0f));
}

void draw_clumps(const UnitBrush& brush, const Pet& pet, float ground_y) {
    constexpr float flight = 0.7f;
    // Without a mark the animation clock stands in, with the throw starting at 1.2.
    const float thrown = pet.dig_mark ? pet.dig_mark->age : std::max(0.0f, pet.anim_clock - 1.2f);
    for (const Clump& clump : clumps) {
        const float time = clamp_to(thrown - clump.delay, 0.0f, flight);
        const float way = std::pow(time / flight, 0.75f);
        // Each clump rises, falls and is stopped at the ground before its flight ends; the
        // highest, with a rise of 26, lands after about 0.53. Time then stays at 0.7, so the
        // clumps lie still at 3 + `reach` from the pet, those with a negative reach behind it.
        const Vec2 place{
            pet.x + (3.0f + way * clump.reach) * pet.facing,
            std::min(ground_y - 5.5f - clump.rise * time + 68.0f * time * time, ground_y - 0.25f * clump.size)};
        brush.ellipse(place, 1.15f * clump.size, 0.9f * clump.size, clump.angle * pet.facing, shaded_snow, 0.95f);
    }
}

// 0 while there is none.
float hole_size(const Pet& pet) {
    // A result above 0 also means that `pet.play` is set, which both hole painters rely on when
    // they read its spot after their size test.
    const bool open = pet.play && pet.play->prop == PlayPropKind::SnowHole && pet.play->size > 0.02f;
    return open ? pet.play->size : 0.0f;
}

}  // namespace

bool comes_out_of_snow(const Pet& pet) {
    // Birds and seal bring the head up last.
    const float head_seen = build_of(pet.species) == PetBuild::FourLegged ? 0.5f : 0.8f;
    // Any running change away from Digging counts, as long as it is below the limit. At a progress
    // of 0.6 a seal is still coming out, a four-legged companion no longer.
    const auto& changes = pet.stance_change.changes;
    return !pet.carried && std::any_of(changes.begin(), changes.end(), [&](const auto& change) {
        return change.from.action == PetAction::Digging && change.progress < head_seen;
    });
}

std::optional<DigPlace> dig_place(const Pet& pet, float ground_y, bool digging) {
    if (digging) return DigPlace{.ground = {pet.x + 1.5f * pet.facing, ground_y}, .facing = pet.facing, .heap = 1};
    if (!pet.dig_mark || !pet.dig_mark->fading || !(pet.dig_mark->fade < 1)) return std::nullopt;
    // The heap goes first, by a fade of 0.35, and opacity drops only from 0.55 on. At 0.2 the
    // place is 0.91 wide and 0.83 high, fully opaque, with a heap of about 0.43.
    const float fade = std::max(0.0f, pet.dig_mark->fade);
    const DigPlace place{.ground = {pet.dig_mark->x, pet.dig_mark->ground_y},
                         .facing = pet.dig_mark->facing,
                         .width = 1.0f - 0.45f * fade,
                         .height = std::max(0.06f, 1.0f - 0.85f * fade),
                         .alpha = 1.0f - clamp_to((fade - 0.55f) / 0.45f, 0.0f, 1.0f),
                         .heap = clamp_to(1 - fade / 0.35f, 0, 1)};
    // Drops the last trace, from a fade of about 0.99, so callers get no place instead of an
    // invisible one.
    return place.alpha > 0.02f ? std::optional(place) : std::nullopt;
}

void draw_dig_back(const UnitBrush& brush, const DigPlace& place) {
    draw_lumps(brush, place, {&hollow, 1}, 1);
    draw_hole_and_heap(brush, place, old_hole_back, {&mound_back, 1});
}

void draw_dig_front(const UnitBrush& brush, const DigPlace& place, const Pet& pet) {
    draw_hole_and_heap(brush, place, old_hole_front, mound_front);
    // Glitter and flying clumps belong to a full heap and stop as soon as the mark begins to fade.
    if (place.heap < 1) return;
    const auto at = [&](float ahead, float y) { return place.ground + Vec2{ahead * place.facing, y}; };
    const float turn = 0.4f * pet.anim_clock;
    brush.glow(at(2.4f, -5.6f), 6.2f, {1, 1, 1}, 0.26f, 0.35f);
    brush.sparkle(at(4.2f, -7.4f), 2.9f, 0.86f, turn);
    brush.sparkle(at(-6.8f, -5.4f), 2, 0.62f, 0.6f - turn);
    draw_clumps(brush, pet, place.ground.y);
}

void draw_snow_hole_back(const UnitBrush& brush, const Pet& pet) {
    const float size = hole_size(pet);
    if (size <= 0) return;
    const Vec2 hole{pet.play->spot, pet.play->ground_y};
    // The dark opening sits lower inside the pale ellipse, so the rim shows mostly at the rear:
    // about 3.3 at the top but only 0.1 at the bottom for size 1.
    brush.ellipse(hole - Vec2{0, 2.2f * size}, 20.16f * size, 6.325f * size, 0,
                  {{0.96f, 0.98f, 1.0f}, {0.76f, 0.84f, 0.94f}}, 0.92f * size);
    brush.ellipse(hole - Vec2{0, 0.6f * size}, 15.48f * size, 4.62f * size, 0,
                  {{0.1f, 0.14f, 0.22f}, {0.04f, 0.06f, 0.12f}}, 0.95f * size);
}

void draw_snow_hole_front(const UnitBrush& brush, const Pet& pet) {
    const float size = hole_size(pet);
    if (size <= 0) return;
    const Vec2 hole{pet.play->spot, pet.play->ground_y};
    // The front snow is at full strength from a size of about 0.71, earlier than the back, whose
    // opacity grows evenly with the size.
    const float alpha = std::min(1.0f, 1.4f * size);
    for (const float side : {-1.0f, 1.0f}) {
        brush.ellipse(hole + Vec2{9.0f * side * size, 0.5f}, 7.5f * size, 3.6f * size, 0.1f * side,
                      {{1, 1, 1}, {0.8f, 0.88f, 0.98f}}, 0.96f * alpha);
    }
    brush.ellipse(hole + Vec2{0, 1.2f}, 17.16f * size, 4.2f * size, 0, {{1, 1, 1}, {0.76f, 0.85f, 0.96f}},
                  0.98f * alpha);
}
