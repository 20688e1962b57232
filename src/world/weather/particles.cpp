/*
 * Makes particles of each kind with randomly drawn looks and motion, and returns them by value;
 * adding them to the world is left to the caller. Weather gets a layer from 0, far, to 2, near,
 * which picks its ranges from the tables, so that nearer flakes and drops are larger and faster.
 * The short-lived kinds share one base, short_lived, and then set their own life. The factors
 * passed in scale the drawn size and speed.
 */
#include "base/num.h"
#include "base/random.h"
#include "world/weather/particle.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// Bounds of a random number.
struct Range {
    float low = 0;
    float high = 0;
};

float draw(Range range) {
    // Linear between the bounds: 0.5 turns {20, 36} into 28.
    return range.low + (range.high - range.low) * rng_unit();
}

float draw_angle() {
    return two_pi * rng_unit();
}

bool chance(float probability) {
    return rng_unit() < probability;
}

// The layers differ in how many particles they get: the shares are added up.
uint8_t draw_layer(float far_share, float middle_share) {
    // The second share already contains the first: 0.35 and 0.7 make 35% far, 35% middle and 30%
    // near.
    const float choice = rng_unit();
    if (choice < far_share) return 0;
    return choice < middle_share ? 1 : 2;
}

// One row per layer. Spawning a flake draws once from alpha, sway and response, while size and
// speed are coupled through a common weight.
struct FlakeLook {
    Range size;
    Range speed;
    Range alpha;
    Range sway;
    float wind_response;
    Range response;
};

// clang-format off
constexpr std::array<FlakeLook, 3> flake_looks{{
    {{1.5f, 2.7f}, {20,  36}, {0.30f, 0.52f}, { 5, 11}, 0.50f, {0.10f, 0.20f}},
    {{2.7f, 4.4f}, {38,  62}, {0.58f, 0.80f}, { 9, 17}, 0.82f, {0.18f, 0.32f}},
    {{4.4f, 7.0f}, {66, 102}, {0.85f, 1.00f}, {14, 25}, 1.15f, {0.28f, 0.48f}},
}};
// clang-format on

constexpr std::array<Range, 3> leaf_sizes{{{5.5f, 7.5f}, {7.5f, 10.0f}, {9.5f, 12.2f}}};
// Rising thresholds for one random number; the six of them separate seven colours, 0 to 6.
constexpr std::array<float, 6> leaf_colour_shares{0.10f, 0.28f, 0.46f, 0.62f, 0.78f, 0.92f};
// The outlines a leaf may have, with 2 left out. The count passed to rng_index in spawn_leaf has
// to match the length of this list.
constexpr std::array<uint8_t, 5> leaf_outlines{0, 1, 3, 4, 5};

constexpr std::array<Range, 3> petal_sizes{{{3.6f, 4.8f}, {4.8f, 6.2f}, {6.0f, 7.5f}}};
// Whole blossoms are drawn larger than the single petals of the same layer.
constexpr std::array<Range, 3> blossom_sizes{{{4.8f, 6.2f}, {6.0f, 7.6f}, {7.2f, 8.8f}}};

// One row per layer; longer drops also fall faster and show more strongly.
struct RainLook {
    Range length;
    Range speed;
    Range alpha;
};

constexpr std::array<RainLook, 3> rain_looks{{
    {{8, 14}, {420, 560}, {0.14f, 0.26f}},
    {{15, 24}, {560, 720}, {0.28f, 0.44f}},
    {{24, 36}, {720, 900}, {0.48f, 0.72f}},
}};

// What flies up and is gone within a second or two.
Particle short_lived(ParticleKind kind, float x, float y, float vx, float vy) {
    // The caller has to set life, since fly and rise end a particle by its age. The burst flag is
    // set here as well, which is why move_particle looks at the kind first.
    Particle particle;
    particle.layer = 2;
    particle.x = x;
    particle.y = y;
    particle.vx = vx;
    particle.vy = vy;
    particle.response = 0.25f;
    particle.kind = kind;
    particle.burst = true;
    particle.passes_windows = true;
    return particle;
}

}  // namespace

Particle spawn_snowflake(size_t layer, float x, float y, bool passes_windows, float size_factor, float speed_factor) {
    // Higher layers count as the nearest, which keeps the index within the three rows.
    const size_t depth = std::min<size_t>(layer, 2);
    const FlakeLook& look = flake_looks[depth];
    // Large flakes are rare and fall faster.
    const float weight = rng_unit();
    // A weight of 0.81 and a second number of 0.5 give 0.76, so a far flake at normal speed falls
    // at about 32 px/s. The extra number keeps flakes of one size from falling in step.
    const float speed = 0.35f * rng_unit() + 0.65f * std::sqrt(weight);
    const bool glints = chance(0.018f);

    Particle flake;
    flake.layer = static_cast<uint8_t>(depth);
    flake.x = x;
    flake.y = y;
    flake.vy = speed_factor * (look.speed.low + (look.speed.high - look.speed.low) * speed);
    // Set right away, so drift finds a running fall speed on its first tick.
    flake.fall_speed = flake.vy;
    // The power favours small flakes: the same weight of 0.81 becomes 0.73, which is 2.4 px in the
    // far layer.
    flake.size = size_factor * (look.size.low + (look.size.high - look.size.low) * std::pow(weight, 1.5f));
    flake.alpha = draw(look.alpha);
    flake.sway = draw(look.sway);
    flake.sway_rate = draw({0.55f, 1.5f});
    flake.phase = draw_angle();
    flake.wind_response = look.wind_response;
    flake.angle = draw_angle();
    flake.spin = glints ? draw({-1.2f, 1.2f}) : draw({-0.9f, 0.9f});
    flake.flutter = draw_angle();
    flake.flutter_rate = draw({1.6f, 3.4f});
    flake.response = draw(look.response);
    flake.kind = ParticleKind::Snowflake;
    // Variant 1 marks the flakes that glint, fewer than one in fifty.
    flake.variant = glints;
    flake.passes_windows = passes_windows;
    return flake;
}

Particle spawn_leaf(float x, float y, float size_factor, float speed_factor) {
    Particle leaf;
    leaf.layer = draw_layer(0.35f, 0.7f);
    leaf.x = x;
    leaf.y = y;
    // The speed in still air; drift copies it to fall_speed when that is still zero.
    leaf.vy = speed_factor * draw({38, 76});
    leaf.size = size_factor * draw(leaf_sizes[leaf.layer]);
    leaf.alpha = leaf.layer == 0 ? draw({0.65f, 0.85f}) : draw({0.88f, 1.0f});
    leaf.sway = draw({28, 56});
    leaf.sway_rate = draw({0.95f, 2.05f});
    leaf.phase = draw_angle();
    // Above 1, a leaf runs ahead of the sideways wind; drift caps the value at 1 for the vertical
    // part.
    leaf.wind_response = 1.25f;
    leaf.angle = draw_angle();
    // Drawing the amount and the direction separately keeps a leaf from hanging almost without a
    // turn, which one range across zero would allow.
    leaf.spin = draw({2.2f, 4.8f}) * (chance(0.5f) ? -1.0f : 1.0f);
    leaf.flutter = draw_angle();
    leaf.flutter_rate = draw({3.0f, 6.2f});
    leaf.response = draw({0.28f, 0.48f});
    leaf.kind = ParticleKind::Leaf;
    const float colour = rng_unit();
    // Counts the thresholds reached: 0.5 passes 0.10, 0.28 and 0.46 and gives colour 3.
    leaf.variant = static_cast<uint8_t>(std::count_if(leaf_colour_shares.begin(), leaf_colour_shares.end(),
                                                      [&](float share) { return colour >= share; }));
    leaf.shape = leaf_outlines[static_cast<size_t>(rng_index(5))];
    // Limited to the near layer, so about one leaf in ten passes windows: 30% times 35%.
    leaf.passes_windows = leaf.layer == 2 && chance(0.35f);
    return leaf;
}

Particle spawn_petal(float x, float y, float size_factor, float speed_factor) {
    Particle petal;
    petal.layer = draw_layer(0.35f, 0.72f);
    // Drawn once and used for both size and variant, which have to agree.
    const bool blossom = chance(0.26f);
    petal.x = x;
    petal.y = y;
    petal.vy = speed_factor * draw({18, 38});
    petal.size = size_factor * draw((blossom ? blossom_sizes : petal_sizes)[petal.layer]);
    petal.alpha = draw({0.80f, 0.96f});
    petal.sway = draw({30, 56});
    petal.sway_rate = draw({0.85f, 1.75f});
    petal.phase = draw_angle();
    petal.wind_response = 1.38f;
    petal.angle = draw_angle();
    petal.spin = draw({-1.9f, 1.9f});
    petal.flutter = draw_angle();
    petal.flutter_rate = draw({2.2f, 4.4f});
    petal.response = draw({0.36f, 0.56f});
    petal.kind = ParticleKind::Petal;
    // Variants 0 to 3 are petals and 4 to 7 are blossoms.
    petal.variant = static_cast<uint8_t>(rng_index(4) + (blossom ? 4 : 0));
    petal.passes_windows = petal.layer == 2 && chance(0.35f);
    return petal;
}

Particle spawn_rain_drop(float x, float y, float size_factor, float speed_factor) {
    Particle drop;
    drop.layer = draw_layer(0.42f, 0.76f);
    const RainLook& look = rain_looks[drop.layer];
    drop.x = x;
    drop.y = y;
    drop.vy = speed_factor * draw(look.speed);
    // For rain the size is the length of the drop.
    drop.size = size_factor * draw(look.length);
    drop.alpha = draw(look.alpha);
    drop.wind_response = 0.45f;
    drop.response = 0.25f;
    drop.kind = ParticleKind::RainDrop;
    // 24% of the drops are near and a quarter of those pass, about 6% in all.
    drop.passes_windows = drop.layer == 2 && chance(0.25f);
    return drop;
}

Particle spawn_streak(float x, float y, float vx, float vy) {
    Particle streak = short_lived(ParticleKind::Streak, x, y, vx, vy);
    streak.size = draw({0.95f, 1.6f});
    streak.alpha = draw({0.65f, 0.92f});
    // Streaks have the shortest life of the kinds made here, at most about a third of a second.
    streak.life = draw({0.24f, 0.34f});
    return streak;
}

Particle spawn_chip(float x, float y, float vx, float vy) {
    Particle chip = short_lived(ParticleKind::Chip, x, y, vx, vy);
    chip.size = draw({2.0f, 4.8f});
    chip.alpha = draw({0.88f, 1.0f});
    chip.sway_rate = draw({12, 22});
    chip.phase = draw_angle();
    chip.wind_response = 0.2f;
    chip.angle = draw_angle();
    chip.spin = draw({-14, 14});
    chip.flutter = draw_angle();
    chip.flutter_rate = draw({10, 18});
    chip.life = draw({0.5f, 0.95f});
    chip.response = 0.18f;
    return chip;
}

std::vector<Particle> spawn_chip_burst(float x, float y, float inherited_vx, size_t count) {
    // A place that isn't finite gives no chips. A count of zero also ends in an empty list, as the
    // division by n happens inside the loop.
    if (!std::isfinite(x) || !std::isfinite(y)) return {};
    const size_t n = std::min<size_t>(count, 24);
    // The chips take over a quarter of the sideways speed, at most 60 px/s: 400 is cut to 240
    // first. A speed that isn't finite counts as none.
    const float drift = std::isfinite(inherited_vx) ? 0.25f * clamp_to(inherited_vx, -240, 240) : 0.0f;
    std::vector<Particle> chips;
    chips.reserve(n);
    for (size_t i = 0; i < n; ++i) {
        // A fan from 18 to 162 degrees above the horizontal.
        const float place = (static_cast<float>(i) + 0.5f) / static_cast<float>(n);
        // Negative because y grows downwards. With four chips the first has place 0.125 and flies
        // at 36 degrees, give or take about 13, so the chips spread evenly without looking
        // regular.
        const float angle = -pi * (0.1f + 0.8f * place) + draw({-0.22f, 0.22f});
        const float speed = draw({55, 165});
        const float chip_x = x + draw({-4, 4});
        const float chip_y = y + draw({-3, 3});
        chips.push_back(spawn_chip(chip_x, chip_y, std::cos(angle) * speed + drift, std::sin(angle) * speed));
    }
    return chips;
}

Particle spawn_heart(float x, float y) {
    // Drawn in a statement of its own because the order in which arguments are evaluated is
    // unspecified; with both draws inside the call, it would be open which speed gets the first
    // number.
    const float vx = draw({-14, 14});
    Particle heart = short_lived(ParticleKind::Heart, x, y, vx, draw({-58, -35}));
    heart.size = draw({6.0f, 8.5f});
    heart.alpha = 1;
    heart.sway = 10;
    heart.sway_rate = 3.5f;
    heart.phase = draw_angle();
    // rise ends a heart at 60% of this, so it is seen for 0.57 to 0.81 s.
    heart.life = draw({0.95f, 1.35f});
    return heart;
}

Particle spawn_confetti(float x, float y, float vx, float vy) {
    Particle sparkle = short_lived(ParticleKind::Confetti, x, y, vx, vy);
    sparkle.size = draw({3.2f, 5.2f});
    sparkle.alpha = 1;
    sparkle.wind_response = 0.3f;
    sparkle.angle = draw_angle();
    sparkle.spin = draw({-9, 9});
    sparkle.flutter = draw_angle();
    sparkle.flutter_rate = draw({5, 10});
    // Longer than for chips, to go with the weaker gravity that fly gives confetti.
    sparkle.life = draw({1.2f, 1.9f});
    sparkle.variant = static_cast<uint8_t>(rng_index(4));
    return sparkle;
}

Particle make_burst_particle(float x, float y, float vx, float vy, int64_t source, double stamp) {
    Particle snow;
    snow.layer = 2;
    snow.source = source;
    snow.x = x;
    snow.y = y;
    snow.vx = vx;
    snow.vy = vy;
    snow.size = draw({2.2f, 4.8f});
    snow.alpha = 0.96f;
    // Comes from the place instead of the random numbers, so the same place gives the same phase.
    snow.phase = two_pi * position_hash(x, y);
    snow.wind_response = 0.9f;
    snow.stamp = stamp;
    snow.response = 0.25f;
    // Selects plummet, where these sizes give terminal speeds from 275 to 470 px/s. Those below 3
    // px also sway.
    snow.burst = true;
    return snow;
}

// Scales place and velocity from index start onwards, so particles appended after a known size can
// be converted without touching the earlier ones. Their size stays as it is, and a start at or
// past the end changes nothing.
void scale_particles_from(std::vector<Particle>& particles, size_t start, float k) {
    if (std::fabs(k - 1) <= 0.0001f) return;
    for (size_t i = start; i < particles.size(); ++i) {
        particles[i].x *= k;
        particles[i].y *= k;
        particles[i].vx *= k;
        particles[i].vy *= k;
    }
}
