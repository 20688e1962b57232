/*
 * Plays the same scene on desktops that differ in figure size and monitor position, and expects
 * the same outcome. A `Desktop` owns one world and translates the scene's coordinates into it; a
 * `Comparison` counts the frames in which two of them drift apart. Both desktops have to take each
 * step with the same input before they are compared. The last test instead moves one running world
 * to another place and compares its picture before and after.
 */
#include "base/random.h"
#include "renderer/frame_driver.h"
#include "world/toys/festive_tree.h"
#include "world/toys/treat.h"
#include "world/world.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <utility>
#include <vector>

// Whatever happens on a desktop happens in the same way to figures of another size and on another monitor.

namespace {

constexpr float width = 1280;
constexpr float height = 900;
constexpr float large = 1.3f;  // `CharSize::Large`
constexpr float frame_time = 1.0f / 35;

// The large desktop has its monitor at 1280 * 1.3 = 1664, to the right of an excluded one that
// fills the space from 0.
struct Place {
    CharSize size;
    float scale;
    float left;  // of the monitor, beside one without effects
};

// The same scene at either place; its places are world px of the small one.
struct Desktop {
    // The order of these members matters: the constructor builds `world` from `settings` and from
    // `at`, which reads `place`, so both have to be declared before it.
    Place place;
    Settings settings;
    World world;
    Vec2 pointer;
    uint64_t luck = 7;  // state of the random numbers

    Desktop(const Place& where, Species species, Beat beat)
        : place(where), settings(chosen(where.size, species)), world(at({width, 0}).x, height * where.scale, settings) {
        const float ground = height * place.scale;
        std::vector<MonitorStrip> monitors{
            {.x0 = place.left, .x1 = at({width, 0}).x, .y1 = ground, .ground = ground, .primary = true}};
        if (place.left > 0) monitors.push_back({.x1 = place.left, .y1 = ground, .ground = ground, .excluded = true});
        set_monitor_layout(world, monitors);
        world.icon_band = 0;
        apply_settings(world, settings);
        for (size_t i = 0; i < world.companions.size(); ++i) {
            Pet& pet = world.companions[i];
            pet.x = pet.beat_target_x = at({300 + 300 * static_cast<float>(i), 0}).x;
            pet.y = 0;
            // Fixed seeds per companion, so that its counterpart on the other desktop makes the
            // same choices.
            pet.rng = 77 + static_cast<uint32_t>(i);
        }
        // The first companion gets the beat under test. Its target has to be set after the loop,
        // which gives each companion its own place as target.
        world.companions[0].interjected = StoryStep{beat, EmoteKind::Fish, 2};
        world.companions[0].beat_target_x = at({700, 0}).x;
        world.fox.x = at({1100, 0}).x;
        world.fox.y = 0;
    }

    // Visitors of their own accord are switched off, which leaves the companions and the fox to
    // compare.
    static Settings chosen(CharSize size, Species species) {
        Settings settings;
        settings.season = WeatherEffect::Aurora;
        settings.char_size = size;
        settings.amount = 0;
        settings.pet_friends = 2;
        settings.cute_pet_idx = static_cast<uint8_t>(species);
        settings.yeti_on = false;
        settings.visitor = VisitorMode::Off;
        settings.santa_visits = SantaVisits::Off;
        return settings;
    }

    // The offset applies to x alone. On the large desktop the point 700, 0 becomes 1664 + 910 =
    // 2574, 0.
    Vec2 at(Vec2 point) const { return Vec2{place.left, 0} + point * place.scale; }

    void step(Vec2 to, const WindowRect& window) {
        pointer = at(to);
        const Vec2 corner = at({window.left, window.top});
        const Vec2 far_corner = at({window.right, window.bottom});
        // Both desktops run on one thread and share its random state. Each one swaps in its own
        // state for the step and takes it back afterwards; otherwise the second would go on where
        // the first stopped, and the two would differ by chance.
        std::swap(luck, thread_rng_state());
        world.update(frame_time, {{window.handle, corner.x, corner.y, far_corner.x, far_corner.y}}, false, 0, pointer.x,
                     pointer.y, settings);
        world.sound_cues.clear();
        std::swap(luck, thread_rng_state());
    }

    // As large as the other one's.
    std::vector<uint32_t> picture() {
        // Both pictures come out at 1.3 device px per px of the small scene: the small desktop is
        // drawn at 1.3 and the large one at 1. Each has 1170 rows.
        const float scale = large / place.scale;
        const int columns = static_cast<int>(std::lround(at({width, 0}).x * scale));
        const int rows = static_cast<int>(std::lround(height * large));
        std::vector<uint32_t> pixels(static_cast<size_t>(columns) * static_cast<size_t>(rows));
        RendererState lists;
        FrameStats stats;
        // The particles are taken out just for the drawing and put back, so that taking a picture
        // doesn't change how the scene goes on.
        const std::vector<Particle> particles = std::exchange(world.particles, {});  // sparkles never grow
        draw_world({pixels, columns, rows}, world, settings, scale, lists, stats, false);
        world.particles = particles;

        std::vector<uint32_t> own_monitor;
        // Cuts off the excluded monitor on the left. The large desktop's 3328 columns lose 1664,
        // and both pictures end up equally wide.
        const auto first = std::lround(place.left * scale);
        for (int y = 0; y < rows; ++y) {
            const auto row = pixels.begin() + static_cast<ptrdiff_t>(y) * columns;
            own_monitor.insert(own_monitor.end(), row + first, row + columns);
        }
        return own_monitor;
    }
};

// Pixels that anybody would see are different.
int unlike(const std::vector<uint32_t>& a, const std::vector<uint32_t>& b) {
    const auto differs = [](uint32_t one, uint32_t other) {
        for (int shift = 0; shift < 32; shift += 8) {
            const auto channel = [shift](uint32_t pixel) { return static_cast<int>(pixel >> shift & 255); };
            if (std::abs(channel(one) - channel(other)) > 48) return true;
        }
        return false;
    };
    int count = 0;
    // Each differing pixel counts once, however many of its channels differ. Only the length that
    // both pictures share is compared.
    for (size_t i = 0; i < std::min(a.size(), b.size()); ++i) count += differs(a[i], b[i]);
    return count;
}

// Frames in which a figure of the two desktops isn't at the same place in the same pose. Rounding may turn one of them
// a few frames earlier.
struct Comparison {
    const Desktop& small;
    const Desktop& big;
    int other_place = 0;
    int other_pose = 0;

    void look() {
        for (size_t i = 0; i < small.world.companions.size(); ++i) {
            const Pet& a = small.world.companions[i];
            const Pet& b = big.world.companions[i];
            compare({a.x, a.y}, {b.x, b.y}, a.action == b.action && a.facing == b.facing);
        }
        const Fox& a = small.world.fox;
        const Fox& b = big.world.fox;
        compare({a.x, a.y}, {b.x, b.y}, a.state == b.state && a.facing == b.facing);
    }

    // A figure that arrived a frame earlier is drawn in another step.
    bool in_step() const {
        // `look` compares action and facing but not the phase of the animation. Pictures need
        // equal clocks as well, or the legs would differ.
        const auto same_clock = [](const Pet& a, const Pet& b) {
            return std::fabs(a.anim_clock - b.anim_clock) < 0.01f;
        };
        return std::ranges::equal(small.world.companions, big.world.companions, same_clock);
    }

    void compare(Vec2 a, Vec2 b, bool same_pose) {
        // The small desktop's point is translated into the large one first. The allowed distance
        // of 8 is in px of the large desktop, about 6 of the small one.
        const Vec2 way = big.at(a) - b;
        other_place += std::hypot(way.x, way.y) > 8;
        other_pose += !same_pose;
    }
};

}  // namespace

TEST(TwoSizes, EveryBeatIsPlayedInTheSameWay) {
    int pictures = 0;
    for (int i = 0; i < beat_count; ++i) {
        const auto beat = static_cast<Beat>(i);
        // Species take turns over the beats, which covers them without playing each pair.
        const auto species = static_cast<Species>(i % species_count);
        Desktop small({CharSize::Normal, 1, 0}, species, beat);
        Desktop big({CharSize::Large, large, width * large}, species, beat);
        Comparison comparison{small, big};

        // Seeded with the beat, so a failing beat gets the same window and pointer when it is run
        // again.
        std::mt19937 random(static_cast<uint32_t>(i));
        const auto number = [&](int low, int high) {
            return static_cast<float>(std::uniform_int_distribution(low, high)(random));
        };
        const WindowRect window{5, number(200, 700), 500, number(900, 1200), 800};
        Vec2 pointer{number(0, 1280), number(500, 850)};
        Vec2 speed;
        for (int frame = 0; frame < 160; ++frame) {
            // The pointer moves for 20 frames and then rests for 10, so figures meet both a moving
            // and a still one.
            if (frame % 30 == 0) speed = {number(-25, 25), number(-8, 8)};
            if (frame % 30 == 20) speed = {};
            pointer = {std::clamp(pointer.x + speed.x, 5.0f, width - 5),
                       std::clamp(pointer.y + speed.y, 300.0f, 890.0f)};
            small.step(pointer, window);
            big.step(pointer, window);
            comparison.look();
            // At most two pictures per beat, after frames 79 and 159, and only if the animations
            // are in step.
            if (frame % 80 == 79 && comparison.in_step()) {
                ++pictures;
                EXPECT_LE(unlike(small.picture(), big.picture()), 600) << "beat " << i << ", frame " << frame;
            }
        }
        EXPECT_EQ(comparison.other_place, 0) << "beat " << i;
        EXPECT_LE(comparison.other_pose, 6) << "beat " << i;
    }
    // Guards against a test that skips its pictures: more than half of the possible two per beat
    // have to be compared.
    EXPECT_GT(pictures, beat_count);
}

// Monitors without effects come to both sides.
TEST(DisplayChange, ShiftsThePictureAndNothingElse) {
    Desktop desktop({CharSize::Normal, 1, 0}, Species::Kitten, Beat{});
    World& world = desktop.world;
    Settings& settings = desktop.settings;
    settings.season = WeatherEffect::Autumn;
    settings.campfire_on = settings.cocoa_mug_on = settings.slingshot_on = true;
    WindowRect window{7, 600, 400, 1000, 700};
    const auto picture_after = [&](float seconds) {
        world.update(seconds, {window}, false, 0, -500, -500, settings);
        world.window_pass_time = 1;  // the next step looks at the windows
        return desktop.picture();
    };
    // Lets the scene run for almost three seconds before things are added to it.
    for (int i = 0; i < 100; ++i) world.update(frame_time, {window}, false, 0, -500, -500, settings);

    // What follows gives the world several kinds of things that keep places of their own. One that
    // isn't moved along would show up in the picture.
    plant_tree(world);
    drop_treat(world, 900);
    world.window_leaves[window.handle] = {{.x = 100, .y = -2, .size = 9}};
    IceLedge& ledge = world.ice_ledges.emplace_back(-5, 300.0f, 300.0f);
    // Sets the ledge's right end and the x of its last point to the same 500.
    ledge.points.push_back({ledge.x_max = 500, 300});
    SantaVisit& santa = world.santa_visit;
    santa.parcel_active = santa.parcel_landed = true;
    santa.parcel_x = 650;
    santa.parcel_y = height;

    // Short enough that nothing moves visibly between the two pictures, so a difference comes from
    // the shift.
    constexpr float no_time = 1e-5f;
    const std::vector<uint32_t> before = picture_after(no_time);
    constexpr float shift = 640;
    constexpr float end = shift + width;
    // The monitor now spans 640 to 1920 in a world 2560 wide, at an unchanged scale of 1.
    remap_world(world, shift, 0, 1, end + shift, height);
    set_monitor_layout(world, {{.x0 = shift, .x1 = end, .y1 = height, .ground = height, .primary = true},
                               {.x1 = shift, .y1 = height, .ground = height, .excluded = true},
                               {.x0 = end, .x1 = end + shift, .y1 = height, .ground = height, .excluded = true}});
    // The test holds its own copies of the monitor's and the window's place. Without these shifts
    // the picture would be cut out at the old place, and the window would seem to have moved.
    desktop.place.left = shift;
    window.left += shift;
    window.right += shift;
    EXPECT_LE(unlike(before, picture_after(no_time)), 40);
}
