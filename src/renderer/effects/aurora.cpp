/*
 * Paints a moving aurora into the upper part of a monitor. draw_aurora cuts the monitor into
 * chunks of 64 columns; for each one, Folds turns sums of sine waves into the place, reach,
 * strength and colour of two curtains, and paint_rows then fills the rows. The row painter is
 * included twice, once for single pixels and once for eight at a time with AVX2, and each build
 * finds its own AuroraTips and AuroraBrush under the same names. Nothing is kept between frames:
 * the picture follows from time, intensity, surge and the monitor's box.
 */
#include "base/clock_angle.h"
#include "base/num.h"
#include "draw/lanes.h"
#include "draw/tables.h"
#include "renderer/effects/weather.h"

#include <algorithm>
#include <array>
#include <cmath>

// Two folded curtains of light. What belongs to a column of pixels is worked out once, then each pixel follows from its
// height.

namespace {

constexpr size_t chunk = 64;        // columns at a time
constexpr size_t side_by_side = 8;  // of them have their light in the same rows
constexpr float quarter_turn = pi / 2;

constexpr Rgb foot{0.14f, 0.95f, 0.5f};
constexpr Rgb middle{0.12f, 0.84f, 0.74f};

// By column; lengths are px.
struct Curtain {
    std::array<float, chunk> base;  // row where it is brightest
    std::array<float, chunk> up;    // 1 / the reach of its rays
    std::array<float, chunk> down;  // 1 / the reach of its hem
    std::array<float, chunk> strength;
    std::array<float, chunk> hem;  // how the light changes toward the hem
};

// The rows are kept per group of eight neighbouring columns and cover both curtains, so a group
// shares one range of rows.
struct Columns {
    std::array<Curtain, 2> curtains;
    std::array<Rgb, chunk> tips;  // colour of the rays' ends
    std::array<int, chunk / side_by_side> first_row;
    std::array<int, chunk / side_by_side> end_row;
};

struct Light {
    float gain = 1;
    float most = 1;
    float fade = 1;  // 1 / rows at the upper edge in which it comes
};

// --- The folds: sums of waves along the sky that drift at their own pace.

struct Wave {
    // A weight of 0 marks an unused place in a Swell. Used waves have to come first, because
    // Sea::at stops at the first weight of 0.
    float weight = 0;
    float frequency = 0;  // rad for the whole width
    float start = 0;
    float pace = 0;      // rad/s
    // Radians added to the phase per unit of the first curtain's fold, so that fine waves bunch up
    // where the curtain bends.
    float by_first = 0;  // bent by the folds of the curtains
    float by_second = 0;
};

// The level plus and minus the sum of the weights gives the range. The two heights have 0.5 and
// weights of 0.1, 0.23 and 0.17, so they stay within 0 to 1, which is what goes into the power
// table. The rays can leave that range and are clamped where they are used.
struct Swell {
    float level = 0;
    std::array<Wave, 3> waves;
};

// A quarter turn in the start makes a cosine of the sine.
constexpr Swell first_fold{0, {{{0.65f, 4, 0, 0.16f}, {0.35f, 8.2f, 0.7f + quarter_turn, -0.22f}}}};
constexpr Swell second_fold{0, {{{0.7f, 3.1f, 1.8f, -0.14f}, {0.3f, 6.5f, quarter_turn, 0.18f}}}};
constexpr Swell first_drift{
    0, {{{0.52f, 2.6f, 1.1f, -0.09f}, {0.15f, 10.3f, 2, -0.11f}, {0.33f, 5.7f, quarter_turn - 0.5f, 0.13f}}}};
constexpr Swell second_drift{
    0, {{{0.54f, 2.2f, 2.4f + quarter_turn, 0.08f}, {0.15f, 9.2f, quarter_turn, 0.1f}, {0.31f, 4.9f, 0.8f, -0.12f}}}};
constexpr Swell first_height{
    0.5f, {{{0.1f, 149, 0, 0.23f}, {0.23f, 29, 0, 0.11f, 1.4f}, {0.17f, 71, 1.2f + quarter_turn, -0.17f}}}};
constexpr Swell second_height{0.5f,
                              {{{0.1f, 167, quarter_turn, -0.21f},
                                {0.23f, 34, 2.4f + quarter_turn, -0.13f, 0, -1.3f},
                                {0.17f, 83, 0.5f, 0.19f}}}};
constexpr Swell first_rays{
    0.46f, {{{0.26f, 62, 0, 0.22f, 2.4f}, {0.18f, 134, 0, -0.31f, 0, -1.9f}, {0.1f, 240, quarter_turn, 0.15f, 1.1f}}}};
constexpr Swell second_rays{
    0.48f, {{{0.24f, 74, quarter_turn, -0.19f, 0, -2.2f}, {0.18f, 156, 0, 0.27f, 1.6f}, {0.1f, 240, 0, 0.15f, 1.1f}}}};
constexpr Swell first_light{0.58f, {{{0.42f, 5.3f, 0, 0.12f}}}};
constexpr Swell second_light{0.52f, {{{0.48f, 4.4f, 2.1f + quarter_turn, -0.15f}}}};
constexpr Swell tip_colour{0.5f, {{{0.5f, 19, 0, 0.08f}}}};

// A swell at one moment.
class Sea {
public:
    Sea(const Swell& of, double time) : swell(of) {
        for (size_t i = 0; i < phases.size(); ++i) {
            const Wave& wave = swell.waves[i];
            // The product is taken in double because the clock may have run for long: at a pace of
            // 0.16 and a million seconds it is 160000, where a float moves in steps of 1/64 rad
            // and the drift would jerk.
            phases[i] = clock_angle(static_cast<double>(wave.start) + static_cast<double>(wave.pace) * time);
        }
    }

    float at(float place, float first = 0, float second = 0) const {
        float sum = swell.level;
        for (size_t i = 0; i < phases.size(); ++i) {
            const Wave& wave = swell.waves[i];
            if (wave.weight == 0) break;
            sum += wave.weight *
                   table_sin(wave.frequency * place + phases[i] + wave.by_first * first + wave.by_second * second);
        }
        return sum;
    }

private:
    // Not a copy, so the swell has to outlive the Sea. The ones used here are constants of this
    // namespace.
    const Swell& swell;
    std::array<float, 3> phases;
};

// The shape of both curtains at one moment. The phases of the waves are worked out once on
// construction, after which work_out can be called for one chunk after another.
class Folds {
public:
    Folds(Vec2 monitor_size, double now, int band_rows, float surge)
        : time(now),
          width(monitor_size.x),
          height(monitor_size.y),
          band(static_cast<float>(band_rows)),
          growth(1 + 0.4f * surge) {}

    // The columns from `x` on.
    void work_out(Columns& columns, int x) const {
        // Each group starts with an empty range, from `band` to 0, which set() widens for both
        // curtains.
        std::array<float, chunk / side_by_side> first_row;
        std::array<float, chunk / side_by_side> end_row{};
        first_row.fill(band);
        // Works out the whole chunk even if the monitor ends inside it; the columns beyond are not
        // painted.
        for (size_t i = 0; i < chunk; ++i) {
            float& first = first_row[i / side_by_side];
            float& end = end_row[i / side_by_side];
            // Counted in monitor widths from the left edge of the buffer, not of the monitor: for
            // a monitor 1920 px wide that starts at column 1920 it runs from 1 to 2.
            const float place = static_cast<float>(x + static_cast<int>(i)) / width;
            const float a = fold_a.at(place);
            const float b = fold_b.at(place);
            const float drift_1 = drift_a.at(place);
            const float drift_2 = drift_b.at(place);

            // The lower limit also keeps the division by the ray in set() away from zero.
            const float ray_1 = clamp_to(rays_a.at(place, a, b), 0.22f, 1);
            const float low_1 = clamp_to(ray_1 * ray_1, 0.05f, 1);
            // On a height of 1080 this is row 222 give or take 40, since fold and drift both stay
            // within -1 to 1.
            const float base_1 = height * (0.206f + 0.022f * a + 0.015f * drift_1);
            set(columns.curtains[0], i,
                {.base = base_1,
                 .up = std::max(0.056f * height, 7.0f) * growth +
                       lift(height_a.at(place, a)) * std::max(0.14f * height, 14.0f) * growth * (0.52f + 0.48f * ray_1),
                 .down = (0.72f + 0.38f * low_1) * height * (0.079f + 0.011f * drift_1),
                 .ray = ray_1,
                 .low = low_1,
                 .strength = 0.33f * clamp_to(light_a.at(place), 0.16f, 1)},
                first, end);

            const float ray_2 = clamp_to(rays_b.at(place, a, b), 0.22f, 1);
            const float low_2 = std::max(ray_2 * ray_2, 0.05f);
            const float base_2 = height * (0.174f + 0.02f * b + 0.013f * drift_2);
            set(columns.curtains[1], i,
                {.base = base_2,
                 .up = std::max(0.048f * height, 6.0f) * growth + lift(height_b.at(place, a, b)) *
                                                                      std::max(0.122f * height, 12.0f) * growth *
                                                                      (0.52f + 0.48f * ray_2),
                 .down = (0.7f + 0.4f * low_2) * height * (0.07f + 0.01f * drift_2),
                 .ray = ray_2,
                 .low = low_2,
                 .strength = 0.27f * clamp_to(light_b.at(place), 0.16f, 1)},
                first, end);

            // Shifts the tips between a bluer and a redder violet along the sky.
            const float violet = clamp_to(colour.at(place), 0.16f, 1);
            columns.tips[i] = {0.54f + 0.3f * violet, 0.26f + 0.06f * violet, 0.84f - 0.16f * violet};
        }
        for (size_t i = 0; i < first_row.size(); ++i) {
            columns.first_row[i] = to_whole<int>(std::floor(clamp_to(first_row[i], 0, band)));
            columns.end_row[i] = to_whole<int>(std::ceil(clamp_to(end_row[i], 0, band)));
        }
    }

private:
    struct Fold {
        float base;
        float up;
        float down;
        float ray;
        float low;
        float strength;
    };

    static float lift(float x) { return table_power(PowerTable::Aurora, x); }

    void set(Curtain& curtain, size_t i, const Fold& fold, float& first_row, float& end_row) const {
        // Keeps the ends of the rays at least 2 rows below the monitor's upper edge.
        const float up = std::min(fold.up, fold.base - 2);
        // The hem has to fade out before the band ends, or it would be cut off in a straight line.
        // With 360 rows and a base at 300 it may reach 59 rows down. The minimum of 4 can pass the
        // end of the band, which work_out then cuts off.
        const float down = std::min(fold.down, std::max(band - 1 - fold.base, 4.0f));
        curtain.base[i] = fold.base;
        // Reaches below one row count as one, so the reciprocals stay finite and at most 1.
        curtain.up[i] = 1 / std::max(up, 1.0f);
        curtain.down[i] = 1 / std::max(down, 1.0f);
        curtain.strength[i] = fold.ray * fold.strength;
        // Strength times (1 + hem) is `low` times the fold's strength, so the light goes from
        // `ray` at the base to `low` at the hem. A ray of 0.5 has a low of 0.25 and a hem of -0.5,
        // half the light; a ray of 1 has a hem of 0 and loses nothing.
        curtain.hem[i] = fold.low / fold.ray - 1;
        first_row = std::min(first_row, fold.base - up);
        end_row = std::max(end_row, fold.base + down);
    }

    // Has to stay above the seas: members are initialised in the order of their declaration, and
    // each sea reads the time.
    double time;
    float width;
    float height;
    float band;
    float growth;
    Sea fold_a{first_fold, time};
    Sea fold_b{second_fold, time};
    Sea drift_a{first_drift, time};
    Sea drift_b{second_drift, time};
    Sea height_a{first_height, time};
    Sea height_b{second_height, time};
    Sea rays_a{first_rays, time};
    Sea rays_b{second_rays, time};
    Sea light_a{first_light, time};
    Sea light_b{second_light, time};
    Sea colour{tip_colour, time};
};

}  // namespace

// From the foot's colour over the middle's to that of the tips.

namespace one_pixel {

namespace {

struct AuroraTips {
    Rgb colour;

    AuroraTips(const Columns& columns, size_t column) : colour(columns.tips[column]) {}
};

struct AuroraBrush {
    Rgb tip;
    Lane share;

    AuroraBrush(const AuroraTips& tips, Lane tip_share) : tip(tips.colour), share(tip_share) {}
    // A share of 0 leaves the blend of foot and middle as it is, a share of 1 gives the tip's
    // colour.
    Rgb at(Lane shade) const { return mix(mix(foot, middle, shade), tip, share); }
};

#include "renderer/effects/aurora_rows.inl"

}  // namespace

}  // namespace one_pixel

#if defined(__x86_64__)

#include "draw/eight_pixels_on.inl"

namespace eight_pixels {

namespace {

// The tips of eight neighbouring columns, kept as differences from the middle's colour so that a
// brush needs just one multiplication and one addition per half.
struct AuroraTips {
    ShadedBrush rise{{foot, middle}};
    __m256i lower;  // from the middle's colour to the tips'
    __m256i upper;

    AuroraTips(const Columns& columns, size_t column) {
        // Puts four pixels of 16-bit channels into one register: columns i and i + 1 in its lower
        // half, i + 4 and i + 5 in its upper half. pair(0) thus holds columns 0, 1, 4, 5 and
        // pair(2) holds 2, 3, 6, 7, the order in which AVX2 unpacks eight pixels, since it works
        // within each half of a register.
        const auto pair = [&](size_t i) {
            const auto change = [&](size_t n) {
                return _mm256_sub_epi16(channels_of(columns.tips[column + n]), channels_of(middle));
            };
            const __m256i two = _mm256_blend_epi32(change(i), change(i + 1), 0b11001100);
            return _mm256_blend_epi32(two, _mm256_blend_epi32(change(i + 4), change(i + 5), 0b11001100), 0b11110000);
        };
        lower = pair(0);
        upper = pair(2);
    }
};

struct AuroraBrush {
    // A reference, so the tips have to outlive the brush.
    const AuroraTips& tips;
    __m256i shares;

    AuroraBrush(const AuroraTips& of, Lane tip_share) : tips(of), shares(shares_of(tip_share)) {}
    __m256i lower(Lane shade) const {
        // mulhrs takes the share as a fraction of 32768: a change of 100 with a share of 16384
        // adds 50. As the change is counted from the middle's colour, this matches the one-pixel
        // blend where the share is 0 or the rise has already reached the middle.
        return _mm256_add_epi16(tips.rise.lower(shade), _mm256_mulhrs_epi16(tips.lower, lower_pixels(shares)));
    }
    __m256i upper(Lane shade) const {
        return _mm256_add_epi16(tips.rise.upper(shade), _mm256_mulhrs_epi16(tips.upper, upper_pixels(shares)));
    }
};

#include "renderer/effects/aurora_rows.inl"

}  // namespace

}  // namespace eight_pixels

#include "draw/eight_pixels_off.inl"

#endif  // __x86_64__

// Leaves the target untouched when there is nothing to paint or the time or intensity is not
// finite. The monitor has to lie within the target, because its corners are used as places in the
// buffer without being cut to it.
void draw_aurora(const PixelBuffer& target, const PixelBox& monitor, double time, float intensity, float surge) {
    if (!target.drawable() || monitor.empty() || !std::isfinite(time) || !std::isfinite(intensity)) return;
    const float flare = clamp_to(surge, 0, 1);
    const Vec2 size{static_cast<float>(monitor.x1 - monitor.x0), static_cast<float>(monitor.y1 - monitor.y0)};
    const float height = size.y;
    // A third of the height, up to 43 % in a full surge: 360 or 468 rows of 1080. A monitor one
    // pixel high gets no rows.
    const int band = to_whole<int>(std::round((0.333f + 0.1f * flare) * height));
    if (band == 0) return;
    mark_dirty_rect(target, {monitor.x0, monitor.y0, monitor.x1, monitor.y0 + band});
    // A view whose row 0 is the monitor's first row. It keeps the target's full width, so columns
    // still count from the left edge of the target.
    const PixelBuffer sky{target.pixels.subspan(static_cast<size_t>(monitor.y0) * static_cast<size_t>(target.width)),
                          target.width, band};
    // An intensity of 0 still gives a gain of 0.55, and 1 gives 1. The cap of 1.15 comes before
    // the surge, which can raise it to 2.07.
    const Light light{.gain = std::min(0.55f + 0.45f * clamp_to(intensity, 0, 1.4f), 1.15f) * (1 + 0.8f * flare),
                      .most = 0.35f + 0.25f * flare,
                      .fade = 1 / std::max(0.018f * height, 3.0f)};
    const Folds folds(size, time, band, flare);
    // Filled anew by work_out for every chunk, so it needs no start values.
    Columns columns;
    for (int left = monitor.x0; left < monitor.x1; left += static_cast<int>(chunk)) {
        folds.work_out(columns, left);
        int x = left;
        const int right = std::min(left + static_cast<int>(chunk), monitor.x1);
#if defined(__x86_64__)
        // Steps of eight from `left` keep each step within one group of columns that share their
        // rows. Of a last chunk of 36 columns, 32 go this way and 4 through the loop below.
        for (; has_avx2() && x + eight_pixels::lanes <= right; x += eight_pixels::lanes) {
            eight_pixels::paint_rows(sky, x, columns, static_cast<size_t>(x - left), light);
        }
        if (has_avx2()) eight_pixels::finish();
#endif
        for (; x < right; ++x) {
            one_pixel::paint_rows(sky, x, columns, static_cast<size_t>(x - left), light);
        }
    }
}
