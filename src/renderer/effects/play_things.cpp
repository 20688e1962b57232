/*
 * Draws the one thing that a group is playing with, in two passes: one before the companions are
 * drawn and one after. lies_behind decides which pass a thing belongs to, so exactly one of them
 * paints it, and an idle play paints nothing. draw_thing_of puts the origin at the thing and lets
 * std::visit choose the painter by the type that the play holds. Painters keep no state: all
 * movement comes from the thing's own fields or the elapsed time. Upwards is negative y.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "renderer/companions/colours.h"
#include "renderer/effects/things.h"
#include "renderer/fox_and_visitors/part_frame.h"

#include <cmath>

// What companions play with together, one painter a kind. `place` has its origin where the thing lies; `time` is that
// of the play.

namespace {

// Behind the companions.

// A light to doze by.
void draw(const PartFrame& place, const RestingOrb& orb, float) {
    const float alpha = orb.alpha;
    if (!(alpha > 0.01f)) return;
    // Between 0.76 and 1; glow and pool share it, so they breathe together.
    const float flicker = 0.88f + 0.12f * std::sin(orb.phase);
    place.glow({0, -2}, 44 * flicker, {1, 0.78f, 0.34f}, 0.28f * alpha, 0.35f);
    place.ellipse({0, -1.5f}, 32 * flicker, 7.2f, {{1, 0.88f, 0.48f}, {0.96f, 0.66f, 0.26f}}, 0.56f * alpha);
    for (int i = 0; i < 3; ++i) {
        // Steps of 2.1 are about a third of a turn, which spreads the three sparks evenly. Their
        // height follows 0.7 of the angle, so they don't run along the same path on each round; it
        // stays between 8 and 26.
        const float angle = orb.phase + 2.1f * static_cast<float>(i);
        const float height = (0.5f + 0.5f * std::sin(0.7f * angle)) * 18 + 8;
        place.soft_disc({20 * std::cos(angle), -height}, 1.7f, {1, 0.88f, 0.48f}, 0.58f * alpha);
    }
}

void draw(const PartFrame& place, const GiftFlag& flag, float time) {
    const float alpha = flag.alpha;
    if (!(alpha > 0.01f)) return;
    // Only the tips move, by 2 at most, while the edge at the pole is fixed. The inner triangle
    // takes 0.6 of it, as it is shorter and must stay on the cloth.
    const float wave = 2 * std::sin(5 * time);
    place.capsule({0, 0}, 1.4f, {0, -34}, 1.2f, {{0.68f, 0.48f, 0.28f}, {0.45f, 0.3f, 0.16f}}, 0.98f * alpha);
    place.triangle({1, -33}, {1, -21}, {18, wave - 27}, {0.94f, 0.3f, 0.34f}, 0.96f * alpha);
    place.triangle({1, -29}, {1, -25}, {12, 0.6f * wave - 27}, {1, 0.94f, 0.76f}, 0.92f * alpha);
    place.soft_disc({0, -35}, 2.3f, {1, 0.84f, 0.34f}, 0.98f * alpha);
}

// Before them.

// 0..1 of what pops up and fades, 1 also when there is nothing to see.
template <typename Mark>
float way_of(const Mark& mark) {
    // A life close to 0 would make the division blow up; 1 means that the mark is over, and its
    // painters then draw nothing.
    return mark.life > 0.05f ? clamp_to(mark.age / mark.life, 0, 1) : 1.0f;
}

void draw(const PartFrame& place, const HeartPop& pop, float) {
    const float way = way_of(pop);
    const float fade = std::pow(1 - way, 0.7f);
    if (!(fade > 0.01f)) return;
    place.soft_disc({}, 15 * way + 4, {1, 0.68f, 0.82f}, 0.3f * fade);
    place.sparkle({}, 4 * way + 5.5f, 0.95f * fade, 0);
    // draw_heart works in px of the frame, unlike the calls above, so place and size are converted
    // by hand. Halfway through its life the heart is 16 above the origin.
    draw_heart(place.target, place.at({0, -(16 * way + 8)}), 5 * place.scale, fade);
}

// Warm breath that rises from the mouth.
void draw(const PartFrame& place, const YawnMark& yawn, float) {
    const float way = way_of(yawn);
    const float fade = std::pow(1 - way, 0.7f);
    if (!(fade > 0.01f)) return;
    for (int i = 0; i < 3; ++i) {
        const auto n = static_cast<float>(i);
        // Later puffs are higher, larger and fainter, and all of them rise as time goes on: the
        // third is 6 up at the start and 21 at the end. The shift in the sine keeps them from
        // swaying in step.
        const Vec2 puff{3.5f * std::sin(2.2f * n + 4 * way), -(5 + 5 * n) * (0.4f + way)};
        place.soft_disc(puff, (2.4f + n) * (0.7f + 0.5f * way), {0.66f, 0.8f, 0.97f}, (0.9f - 0.16f * n) * fade);
    }
}

// Somebody hides in the snow. Places and sizes are parts of its half width and height, from the middle of its foot.
constexpr struct {
    Vec2 place;
    Vec2 size;
    ShadeColors colours;
} heap_parts[] = {
    {{0, -0.32f}, {1.04f, 0.5f}, flat({0.6f, 0.7f, 0.86f})},
    {{-0.52f, -0.5f}, {0.48f, 0.56f}, {{0.97f, 0.99f, 1}, {0.74f, 0.83f, 0.94f}}},
    {{0.54f, -0.46f}, {0.46f, 0.5f}, {{0.97f, 0.99f, 1}, {0.74f, 0.83f, 0.94f}}},
    {{0, -0.72f}, {0.62f, 0.78f}, {{1, 1, 1}, {0.78f, 0.87f, 0.96f}}},
    {{0, -0.28f}, {1, 0.44f}, {{0.98f, 0.99f, 1}, {0.78f, 0.86f, 0.95f}}},
    {{-0.2f, -1.08f}, {0.26f, 0.2f}, flat({1, 1, 1})},
};

void draw(const PartFrame& place, const HidingHeap& heap, float) {
    if (!(heap.alpha > 0.01f)) return;
    for (const auto& [at, size, colours] : heap_parts) {
        // The wobble is added after scaling, so all parts shift by the same amount and the heap
        // stays in one piece.
        place.ellipse({at.x * heap.half_width + heap.wobble, at.y * heap.half_height}, size.x * heap.half_width,
                      size.y * heap.half_height, colours, heap.alpha);
    }
}

// From mouth to mouth; it sags when nobody pulls.
void draw(const PartFrame& place, const TuggedStick& stick, float time) {
    constexpr ShadeColors bark{{0.56f, 0.37f, 0.19f}, {0.34f, 0.21f, 0.1f}};
    const float tension = clamp_to(stick.tension, 0, 1);
    // The other end is given in the same units as the thing's own place, so it is scaled to the
    // frame first and then brought into this one.
    const Vec2 end = place.place_of(stick.other_end * place.scale);
    // Hangs 3 lower without any pull and is straight at full tension.
    const Vec2 middle = end * 0.5f + Vec2{0, 3 * (1 - tension)};
    const Vec2 twig = middle * 0.6f;
    const float alpha = 0.98f * stick.alpha;
    place.capsule({}, 1.9f, middle, 2.2f, bark, alpha);
    place.capsule(middle, 2.2f, end, 1.7f, bark, alpha);
    place.capsule(twig, 1, twig + Vec2{2.4f, -4.2f}, 0.7f, bark, alpha);
    place.soft_disc(middle, 2.2f, {0.94f, 0.98f, 1}, 0.92f * tension);
    // The sparkle stops once somebody has let go, even if there is tension left.
    if (!stick.let_go) place.sparkle(middle, 5, 0.8f * tension, 6 * time);
}

void draw(const PartFrame& place, const TossedBall& ball, float) {
    const float size = ball.size;
    place.glow({}, 1.9f * size, {0.86f, 0.94f, 1}, 0.24f * ball.alpha, 0.4f);
    place.soft_disc({}, size, {0.8f, 0.89f, 0.98f}, 0.98f * ball.alpha);
    // The bright spot stays at the upper left while the specks below turn with the ball, so it
    // looks as if it rolls under a fixed light.
    place.soft_disc(Vec2{-0.25f, -0.25f} * size, 0.68f * size, {1, 1, 1}, 0.98f * ball.alpha);
    for (const float turn : {0.0f, 2.1f}) {
        place.soft_disc(turned({0.45f * size, 0}, ball.angle + turn), 1, {0.66f, 0.8f, 0.96f}, 0.55f * ball.alpha);
    }
}

// Needed because std::visit wants a painter for every type, also for a play that holds nothing.
void draw(const PartFrame&, std::monostate, float) {}

// Any type not named here counts as being in front, so a new kind that belongs behind has to be
// added.
bool lies_behind(const GroupThing& thing) {
    return std::holds_alternative<RestingOrb>(thing) || std::holds_alternative<GiftFlag>(thing);
}

void draw_thing_of(const GroupPlay& play, const PixelBuffer& target, float figure_scale) {
    const PartFrame place(target, play.thing_at * figure_scale, figure_scale, 1);
    std::visit([&](const auto& thing) { draw(place, thing, play.elapsed); }, play.thing);
}

}  // namespace

void draw_group_thing_back(const PixelBuffer& target, const GroupPlay& play, float figure_scale) {
    if (play.state != GroupPlayState::Idle && lies_behind(play.thing)) draw_thing_of(play, target, figure_scale);
}

void draw_group_thing_front(const PixelBuffer& target, const GroupPlay& play, float figure_scale) {
    if (play.state != GroupPlayState::Idle && !lies_behind(play.thing)) draw_thing_of(play, target, figure_scale);
}
