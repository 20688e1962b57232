/*
 * Paints a music box with a crank, a lid and a glass dome, and the notes it plays. draw_thing sets
 * up three frames at the same place: an upright one for shadow and notes, one tilted with the prop
 * for the box and the dome, and a tilted one that may be mirrored for crank and lid. How far the
 * lid is open sets the size and opacity of the dome and the opacity of the notes, and the time
 * played drives all movement. The dome comes before the box, so that the box covers its lower
 * part.
 */
#include "base/num.h"
#include "renderer/companions/colours.h"
#include "renderer/props/painters.h"

#include <array>
#include <cmath>

// A box with a crank. Its lid opens, a glass dome rises, and notes float away.

namespace {

using enum PartShape;

constexpr Rgb gold{0.96f, 0.8f, 0.32f};

// clang-format off
constexpr FigurePart box_parts[] = {
    {Box,  {0, 0, 11, 6.4f, 2},           flat({0.26f, 0.13f, 0.07f}), 0.95f},
    {Box,  {0, -0.2f, 10.4f, 5.8f, 1.7f}, flat({0.52f, 0.28f, 0.14f}), 1},
    {Box,  {0, 0.4f, 8.8f, 4.2f, 1.2f},   flat({0.76f, 0.48f, 0.25f}), 1},
    {Box,  {0, 2, 8.2f, 2.2f, 0.9f},      flat({0.56f, 0.32f, 0.16f}), 0.72f},
    {Line, {-7.5f, -3.2f, 7.5f, -3.2f, 0.6f}, flat({0.96f, 0.78f, 0.54f}), 0.55f},
    {Disc, {-7.4f, -2.5f, 0.65f},         flat(gold), 0.9f},
    {Disc, {7.4f, -2.5f, 0.65f},          flat(gold), 0.9f},
    {Disc, {-7.4f, 3.2f, 0.65f},          flat(gold), 0.9f},
    {Disc, {7.4f, 3.2f, 0.65f},           flat(gold), 0.9f},
    {Line, {-9.5f, -4.4f, 9.5f, -4.4f, 0.9f}, flat({0.96f, 0.78f, 0.28f}), 0.94f},
    {Box,  {0, -3.2f, 2, 1.4f, 0.5f},     flat({0.62f, 0.44f, 0.14f}), 1},
    {Box,  {0, -3.3f, 1.6f, 1, 0.4f},     flat({1, 0.86f, 0.38f}), 1},
};

// From the hinge, closed.
constexpr FigurePart lid_parts[] = {
    {Box, {9.5f, -0.3f, 10.8f, 1.7f, 0.95f},  flat({0.32f, 0.16f, 0.08f}), 0.95f},
    {Box, {9.5f, -0.3f, 10.2f, 1.3f, 0.75f},  flat({0.62f, 0.36f, 0.18f}), 1},
    {Box, {9.5f, -1, 9.4f, 0.65f, 0.4f},      flat({0.86f, 0.58f, 0.32f}), 0.88f},
};
// clang-format on

void draw_dome(const PartFrame& box, const stage::MusicBox& music, float lid, float alpha) {
    // The dome fades in as the lid opens, while the lines below also raise it and let it grow.
    // Fully open, its middle is at -8.2 and its top at -12.
    const float a = alpha * lid;
    const Vec2 dome = box.at({0, -6 - 2.2f * lid});
    const float s = box.scale;
    box.box({0, -5}, 8.6f, 2.2f, 0.9f, flat({0.22f, 0.09f, 0.15f}), a);
    box.ellipse({0, -6 - 2.2f * lid}, 4.4f, 3.8f * lid, {{0.76f, 0.96f, 1}, {0.28f, 0.62f, 0.88f}}, a);
    // Glow and sparkle work on the target itself, so their places go through box.at and their
    // sizes are multiplied by the scale.
    draw_glow(box.target, dome - Vec2{1.1f, 1} * s, 2.1f * s * lid, {1, 1, 1}, 0.65f * a, 0.3f);
    if (!music.plays) return;
    draw_sparkle(box.target, dome - Vec2{0, 0.8f * s}, 5 * s, (0.55f + 0.45f * std::sin(6 * music.played)) * a,
                 3.5f * music.played);
}

void draw_crank(const PartFrame& box, const stage::MusicBox& music, float alpha) {
    // Only the height of the handle moves, up to 3.6 either way, which looks like a turn seen from
    // the side. At rest it stays at about 1.4.
    const float end = 3.6f * std::sin(music.plays ? 5.5f * music.played : 0.4f);
    box.capsule({10.2f, 0}, 0.7f, {13.4f, 0}, 0.7f, {{0.94f, 0.78f, 0.28f}, {0.64f, 0.48f, 0.14f}}, alpha);
    box.capsule({13.4f, 0}, 0.65f, {13.4f, end}, 0.65f, {{0.98f, 0.82f, 0.32f}, {0.68f, 0.5f, 0.14f}}, alpha);
    box.ellipse({15, end}, 1.3f, 1.3f, {{1, 0.94f, 0.58f}, {0.8f, 0.6f, 0.18f}}, alpha);
}

// Four that rise one after the other, swaying.
void draw_notes(const PartFrame& air, float played, float alpha) {
    constexpr std::array<Rgb, 4> colours{
        {{1, 0.84f, 0.28f}, {0.42f, 0.88f, 1}, {1, 0.56f, 0.76f}, {0.54f, 0.96f, 0.72f}}};
    for (size_t i = 0; i < colours.size(); ++i) {
        const auto n = static_cast<float>(i);
        // A quarter of the rise apart, so the notes are spread over the whole way at each moment.
        const float way = 0.72f * played + 0.25f * n;
        // The fraction starts a note anew at the bottom whenever it reaches the top.
        const float k = way - std::floor(way);
        // Zero at both ends of the rise, so the jump back to the bottom cannot be seen. The peak
        // of 1.05 is cut to 0.95.
        const float a = clamp_to(4.2f * k * (1 - k), 0, 0.95f) * alpha;
        if (!(a > 0.02f)) continue;
        // Rises from 11 to 45 above the box's middle, in columns 4.5 apart that sway by up to 8.5.
        const Vec2 note{4.5f * (n - 1.5f) + 8.5f * std::sin(5.2f * k + 1.6f * n), -(11 + 34 * k)};
        const ShadeColors stem{colours[i], scaled(colours[i], 0.78f)};
        const Vec2 top = note + Vec2{0.55f, -4.6f};
        air.ellipse(note + Vec2{-1.2f, 1.5f}, 2, 1.45f, {colours[i], scaled(colours[i], 0.72f)}, a, -0.35f);
        air.capsule(note + Vec2{0.55f, 1.1f}, 0.58f, top, 0.58f, stem, a);
        air.capsule(top, 0.65f, top + Vec2{2.8f, 1.2f}, 0.5f, stem, a);
        air.capsule(top + Vec2{2.8f, 1.2f}, 0.45f, top + Vec2{3.2f, 2.8f}, 0.35f, stem, 0.9f * a);
    }
}

}  // namespace

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::MusicBox& music, float scale) {
    const PartFrame air = prop_frame(target, prop, scale);
    const PartFrame box = prop_frame(target, prop, scale, 1, prop.angle);
    const PartFrame to_crank = prop_frame(target, prop, scale, music.crank_side < 0 ? -1.0f : 1.0f, prop.angle);
    // A lid outside of 0..1 would turn too far and give the dome a negative height.
    const float lid = clamp_to(music.lid, 0, 1);
    // Uses the upright frame, so the shadow does not tilt with the box; off the ground it is half
    // as strong.
    draw_prop_shadow(air, 6.2f, 14, (prop.grounded ? 0.3f : 0.15f) * prop.alpha);
    if (lid > 0.05f) draw_dome(box, music, lid, prop.alpha);
    draw_parts(box, box_parts, prop.alpha);
    draw_crank(to_crank, music, prop.alpha);
    // Lid parts are measured from the hinge, so turning the frame there swings the lid about its
    // end. Mirrored with the crank, the hinge is always on the opposite side. Fully open is 1.12
    // radians, about 64 degrees.
    draw_parts(to_crank.turned_at({-9.5f, -5.5f}, -1.12f * lid), lid_parts, prop.alpha);
    // Notes wait until the lid is a quarter open and stop at once when the music does.
    if (music.plays && lid > 0.25f) draw_notes(air, music.played, lid * prop.alpha);
}
