/*
 * Paints a campfire, and a stick with a marshmallow at its tip. Each draw_thing() takes a frame
 * for its prop and lays shapes over one another from back to front. Movement comes from the
 * thing's age through sines and repeating cycles, with nothing kept between frames, so the same
 * age gives the same picture. Negative y is up, and each strength is multiplied by the prop's
 * alpha, so a prop fades as a whole.
 */
#include "base/num.h"
#include "renderer/props/painters.h"

#include <algorithm>
#include <cmath>

// The fire and the sticks that are held into it; a stick is a fishing rod, too.

namespace {

using enum PartShape;

constexpr ShadeColors bark{{0.46f, 0.28f, 0.15f}, {0.24f, 0.14f, 0.07f}};
constexpr ShadeColors cut{{0.74f, 0.54f, 0.32f}, {0.44f, 0.28f, 0.15f}};

// clang-format off
constexpr FigurePart logs[] = {
    {Capsule, {-10.5f, -1.8f, 2.1f, 8.5f, -5.2f, 1.9f}, bark, 1},
    {Capsule, {10.5f, -1.8f, 2.1f, -8.5f, -5.2f, 1.9f}, bark, 1},
    {Capsule, {-9, -2, 1.8f, 9, -2, 1.8f},              {{0.34f, 0.2f, 0.11f}, {0.18f, 0.1f, 0.06f}}, 1},
    {Ellipse, {-10.5f, -1.8f, 1.15f, 1.6f, -0.15f},     cut, 0.9f},
    {Ellipse, {10.5f, -1.8f, 1.15f, 1.6f, 0.15f},       cut, 0.9f},
    {Ellipse, {-9, -2, 0.97f, 1.35f, -0.15f},           cut, 0.9f},
    {Ellipse, {9, -2, 0.97f, 1.35f, 0.15f},             cut, 0.9f},
};

constexpr FigurePart stones[] = {
    {Ellipse, {-10.5f, -1.1f, 2.7f, 2.1f, -0.21f}, {{0.58f, 0.55f, 0.54f}, {0.22f, 0.23f, 0.26f}}, 0.98f},
    {Ellipse, {-4, -0.9f, 2.9f, 2.2f, -0.08f},     {{0.66f, 0.63f, 0.62f}, {0.26f, 0.27f, 0.31f}}, 0.98f},
    {Ellipse, {3.6f, -0.9f, 2.8f, 2.2f, 0.07f},    {{0.61f, 0.58f, 0.57f}, {0.23f, 0.24f, 0.28f}}, 0.98f},
    {Ellipse, {10.5f, -1.1f, 2.6f, 2, 0.21f},      {{0.56f, 0.53f, 0.52f}, {0.21f, 0.22f, 0.25f}}, 0.98f},
};

// One spot for each stone, kept apart from the stones so that it can fade with the flame.
constexpr FigurePart firelight[] = {
    {Ellipse, {-11, -1.7f, 1.3f, 0.8f},    {{1, 0.78f, 0.46f}, {0.6f, 0.57f, 0.56f}},  0.42f},
    {Ellipse, {-4.5f, -1.5f, 1.4f, 0.84f}, {{1, 0.78f, 0.46f}, {0.68f, 0.65f, 0.64f}}, 0.42f},
    {Ellipse, {3.1f, -1.5f, 1.35f, 0.84f}, {{1, 0.78f, 0.46f}, {0.63f, 0.6f, 0.59f}},  0.42f},
    {Ellipse, {10, -1.7f, 1.25f, 0.76f},   {{1, 0.78f, 0.46f}, {0.58f, 0.55f, 0.54f}}, 0.42f},
};

// Of a whole flame; two waves move its tip aside.
struct Tongue {
    // foot.y counts downward like other places here, but tip.y counts upward and is multiplied by
    // the flame's height.
    Vec2 foot;
    float foot_radius;
    Vec2 tip;
    float tip_radius;
    // Shares of the two waves; with a negative one the tip leans the other way at the same moment.
    float slow_sway;
    float quick_sway;
    ShadeColors colours;
    float alpha;
};
// In drawing order: the two side flames, the big one, then the smaller and paler ones inside it.
constexpr Tongue flames[] = {
    {{-3.4f, 0}, 2.8f, {-5.2f, 11.5f}, 0.7f, 0, 0.6f,  {{0.96f, 0.3f, 0.06f}, {0.99f, 0.5f, 0.09f}},  0.9f},
    {{3.4f, 0},  2.6f, {5, 10.5f},     0.7f, 0, -0.5f, {{0.96f, 0.32f, 0.07f}, {0.99f, 0.52f, 0.1f}}, 0.9f},
    {{0, 0},     4.8f, {0, 17.5f},     0.9f, 1, 0,     {{0.98f, 0.36f, 0.06f}, {1, 0.58f, 0.1f}},     0.95f},
    {{0, 0.5f},  3.4f, {0, 13},        0.75f, 0, 0.7f, {{1, 0.64f, 0.14f}, {1, 0.82f, 0.26f}},        0.96f},
    {{0, 0.8f},  2,    {0, 8.2f},      0.55f, 0.35f, 0, {{1, 0.92f, 0.52f}, {1, 0.99f, 0.86f}},       0.98f},
};
// clang-format on

// 0 to 1, again and again.
float cycle(float time) {
    // floor() makes negative times work too: -0.25 gives 0.75, where cutting toward zero would
    // give -0.25.
    return time - std::floor(time);
}

void draw_flames(const PartFrame& fire, float flame, float time, float alpha) {
    constexpr float foot_height = 5.2f;
    // Above 1 the flame only grows taller; its foot gets no wider.
    const float size = std::min(flame, 1.0f);
    // Pulses between 0.76 and 1.0 of the flame.
    const float height = (0.88f + 0.12f * std::sin(6.8f * time)) * flame;
    const float slow = 2.5f * std::sin(5.2f * time);
    const float quick = 1.9f * std::cos(7.6f * time + 1.1f);
    for (const Tongue& tongue : flames) {
        // At height 1 the big tongue's tip is 17.5 + 5.2 = 22.7 up.
        const Vec2 tip{tongue.tip.x + tongue.slow_sway * slow + tongue.quick_sway * quick,
                       -foot_height - tongue.tip.y * height};
        fire.capsule(tongue.foot - Vec2{0, foot_height}, tongue.foot_radius * size, tip, tongue.tip_radius,
                     tongue.colours, tongue.alpha * alpha);
    }
    if (!(flame > 0.15f)) return;
    for (int k = 0; k < 5; ++k) {
        const auto n = static_cast<float>(k);
        // The sparks share one climb, each 0.21 of a cycle ahead of the one before, so five are
        // spread over nearly all of it.
        const float way = cycle(0.21f * n + 0.88f * time);
        // Nothing at both ends of the climb, which hides the jump back from 1 to 0. The peak would
        // be 4.2 * 0.25 = 1.05 and is cut to 1.
        const float level = clamp_to(4.2f * way * (1 - way), 0, 1) * size * alpha;
        if (!(level > 0.02f)) continue;
        fire.disc({2.1f * (n - 2) + 5.8f * std::sin(1.9f * n + 6.2f * way), -(24 * way * size + 4)}, 1.15f - 0.5f * way,
                  {1, 0.84f - 0.26f * way, 0.24f}, level);
    }
}

void draw_smoke(const PartFrame& fire, float smoke, float time, float alpha) {
    constexpr int pieces = 7;
    // Carries the end of one piece to the start of the next, so the seven lines make one trail.
    Vec2 last{0, -5.5f};
    for (int k = 1; k <= pieces; ++k) {
        const float way = static_cast<float>(k) / pieces;
        // Taking the time away inside the sine makes the waves climb. The sway widens with height,
        // up to 6.4 at the top, which is 30.5 up.
        const Vec2 place{(4.6f * way + 1.8f) * std::sin(4.6f * way - 3.4f * time), -(25 * way + 5.5f)};
        // Thins out to 0.28 of its strength at the top.
        const float strength = (1 - 0.72f * way) * 0.62f * smoke * alpha;
        fire.line(last, place, 1.6f * way + 1.2f, {0.78f, 0.82f, 0.88f}, strength);
        if (k % 2 == 0) fire.glow(place, 2.2f * way + 2.4f, {0.84f, 0.87f, 0.92f}, 0.75f * strength, 0.28f);
        last = place;
    }
}

// Marshmallows; `turn` is the stick's angle.

void draw_raw(const PartFrame& sweet, float turn, float alpha) {
    sweet.ellipse({}, 3.8f, 3, {{1, 0.99f, 0.97f}, {0.85f, 0.84f, 0.88f}}, alpha, turn);
    // The highlight gets no turn, so it keeps its place while the body turns with the stick.
    sweet.disc({-0.9f, -0.9f}, 1.1f, {1, 1, 1}, 0.9f * alpha);
}

void draw_toasted(const PartFrame& sweet, float turn, float time, float alpha) {
    sweet.ellipse({}, 4, 3.2f, {{1, 0.88f, 0.54f}, {0.78f, 0.46f, 0.16f}}, alpha, turn);
    sweet.ellipse({-0.5f, -0.6f}, 2.2f, 1.5f, {{1, 0.96f, 0.8f}, {0.98f, 0.78f, 0.4f}}, 0.78f * alpha, turn);
    // Swells between 0.3 and 1.0 of its size while it spins.
    sweet.sparkle({2.4f, -3.6f}, 3.2f * (0.65f + 0.35f * std::sin(5 * time)), 0.85f * alpha, 1.8f * time);
}

void draw_burning(const PartFrame& sweet, float turn, float time, float alpha) {
    // The three flames take shares of this one sway and height, so they move together as one fire.
    const float sway = 1.8f * std::sin(14 * time);
    const float height = 2 * std::sin(19 * time) + 8.5f;
    const float ember = cycle(2.4f * time);
    sweet.ellipse({}, 3.7f, 2.9f, {{0.72f, 0.42f, 0.2f}, {0.24f, 0.14f, 0.1f}}, alpha, turn);
    sweet.glow({0, -3.5f}, 9.5f, {1, 0.48f, 0.1f}, 0.42f * alpha, 0.32f);
    sweet.capsule({-2, -1}, 2, {sway - 1.5f, -0.8f * height}, 0.6f, {{0.98f, 0.3f, 0.06f}, {1, 0.56f, 0.1f}},
                  0.94f * alpha);
    sweet.capsule({0, -1}, 2.6f, {sway, -height}, 0.7f, {{1, 0.56f, 0.1f}, {1, 0.82f, 0.24f}}, 0.98f * alpha);
    sweet.capsule({0, -0.8f}, 1.4f, {0.4f * sway, -0.55f * height}, 0.5f, {{1, 0.95f, 0.6f}, {1, 1, 0.9f}},
                  0.98f * alpha);
    // Climbs from 4 to 14 and has faded out by the end of the cycle, so its return to the start
    // isn't seen.
    sweet.disc({3 * std::sin(8 * ember), -(10 * ember + 4)}, 0.9f, {1, 0.78f, 0.22f}, (1 - ember) * alpha);
}

void draw_charred(const PartFrame& sweet, float turn, float time, float alpha) {
    // Reaches 0.5 beyond the black body drawn over it and so leaves a paler rim.
    sweet.ellipse({}, 3.8f, 3.1f, {{0.38f, 0.37f, 0.41f}, {0.18f, 0.17f, 0.2f}}, 0.72f * alpha, turn);
    sweet.ellipse({}, 3.3f, 2.6f, {{0.16f, 0.15f, 0.18f}, {0.04f, 0.04f, 0.06f}}, alpha, turn);
    sweet.disc({-1.5f, -1}, 1.3f, {0.08f, 0.08f, 0.1f}, 0.96f * alpha);
    sweet.disc({1.4f, 0.8f}, 1.2f, {0.07f, 0.07f, 0.09f}, 0.96f * alpha);
    sweet.disc({-0.5f, -0.6f}, 0.65f, {0.62f, 0.64f, 0.68f}, 0.65f * alpha);
    for (int k = 0; k < 3; ++k) {
        const auto n = static_cast<float>(k);
        // Three wisps about a third of a cycle apart, each rising from 3.5 to 15 while it widens
        // and fades to nothing.
        const float way = cycle(0.85f * time + 0.33f * n);
        sweet.glow({2.4f * std::sin(5 * way + 1.7f * n), -(11.5f * way + 3.5f)}, 1.5f * way + 1.8f, {0.8f, 0.84f, 0.9f},
                   0.58f * (1 - way) * alpha, 0.28f);
    }
}

}  // namespace

// The order makes the depth: glow behind everything, logs, embers on them, stones in front, and
// flames and smoke last.
void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::Campfire& thing, float scale) {
    const PartFrame fire = prop_frame(target, prop, scale);
    const float time = thing.age;
    // The flame may go up to 1.2, which makes it taller and its glow wider; light stops at 1, as
    // it only sets strengths.
    const float flame = clamp_to(thing.flame, 0, 1.2f);
    const float light = std::min(flame, 1.0f);
    const float smoke = clamp_to(thing.smoke, 0, 1);
    const float alpha = std::min(prop.alpha, 1.0f);
    if (flame > 0.02f) {
        const float flicker = 0.9f + 0.1f * std::sin(6 * time);
        fire.glow({0, -8}, (16 * flame + 28) * flicker, {1, 0.48f, 0.12f}, 0.24f * light * alpha, 0.34f);
        fire.glow({0, -10}, (8 * flame + 15) * flicker, {1, 0.72f, 0.22f}, 0.34f * light * alpha, 0.3f);
    }
    draw_prop_shadow(fire, 0.8f, 14, 0.24f * alpha);
    draw_parts(fire, logs, alpha);
    // Some glow is left even without flame and smoke: 0.15. Smoke alone at 1 gives 0.45, a flame
    // of 1 without smoke gives 0.85.
    const float embers = clamp_to(0.85f * flame + 0.45f * smoke, 0.15f, 0.95f) * alpha;
    fire.glow({0, -4.4f}, 6.2f, {1, 0.38f, 0.08f}, embers, 0.32f);
    fire.disc({-2.4f, -4}, 1.5f, {1, 0.54f, 0.12f}, 0.9f * embers);
    fire.disc({2.2f, -4.2f}, 1.3f, {1, 0.48f, 0.1f}, 0.9f * embers);
    draw_parts(fire, stones, alpha);
    if (flame > 0.05f) draw_parts(fire, firelight, light * alpha);
    if (flame > 0.03f) draw_flames(fire, flame, time, alpha);
    // Tested apart from the flame, so a dying fire can show both and a dead one can still smoke.
    if (smoke > 0.02f) draw_smoke(fire, smoke, time, alpha);
}

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::RoastingStick& thing, float scale) {
    const PartFrame stick = prop_frame(target, prop, scale);
    // Angle 0 lies along x, and positive angles point down, as y grows downward.
    const Vec2 tip = Vec2{std::cos(prop.angle), std::sin(prop.angle)} * thing.length;
    const float alpha = std::min(prop.alpha, 1.0f);
    // Moves the bright line up and not across the stick, so the light comes from above at any
    // angle.
    constexpr Vec2 lit{0, -0.3f};
    stick.capsule({}, 0.95f, tip, 0.65f, {{0.64f, 0.42f, 0.22f}, {0.36f, 0.22f, 0.11f}}, alpha);
    stick.line(lit, tip + lit, 0.35f, {0.84f, 0.64f, 0.42f}, 0.55f * alpha);
    // The marshmallow is drawn round the tip. The angle is handed on separately to turn its body,
    // while flames and smoke get none and go straight up.
    const PartFrame sweet = stick.upright(tip);
    // A roast value without a case would leave the bare stick.
    switch (thing.roast) {
        case Roast::Raw:
            return draw_raw(sweet, prop.angle, alpha);
        case Roast::Toasted:
            return draw_toasted(sweet, prop.angle, thing.age, alpha);
        case Roast::Burning:
            return draw_burning(sweet, prop.angle, thing.age, alpha);
        case Roast::Charred:
            return draw_charred(sweet, prop.angle, thing.age, alpha);
    }
}
