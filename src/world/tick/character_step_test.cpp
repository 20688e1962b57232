/*
 * Lets whole worlds run for minutes or longer and checks in each frame, or each second, what must
 * hold for the figures: they stand on a surface, don't pass through one another, leave covered
 * windows and don't get stuck or hidden. Most tests use the two monitors below and put figures or
 * windows in place by hand. Seeds are fixed where chance plays a part in what is being tested, and
 * failures print the case or frame.
 */
#include "base/random.h"
#include "world/input/pointer.h"
#include "world/queries.h"
#include "world/visitors/visits.h"
#include "world/world.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <random>

namespace {

// Its taskbar fills 1040 to 1080. The second monitor joins it at x = 1920 with its ground at 1000,
// so there is a step of 40 between the two.
constexpr MonitorStrip first_monitor{.x1 = 1920, .y1 = 1080, .ground = 1040, .has_taskbar = true, .primary = true};
constexpr MonitorStrip second_monitor{.x0 = 1920, .y0 = 100, .x1 = 3200, .y1 = 1000, .ground = 1000};

Settings only_companions() {
    Settings settings;
    // Two friends besides the first companion make three, which the tests index as 0 to 2.
    settings.pet_friends = 2;
    settings.fox_on = settings.yeti_on = settings.story_mode = false;
    settings.visitor = VisitorMode::Off;
    return settings;
}

bool is_on_feet(const Pet& pet) {
    // Relies on the order of PetAction: Climb and whatever follows it count as off the feet.
    return pet.vy == 0 && !pet.busy() && pet.action != PetAction::Hop && pet.action < PetAction::Climb;
}

}  // namespace

TEST(CharacterStep, CompanionsStandOnWhatIsUnderThem) {
    struct Case {
        const char* what;
        float first_x;
        float snow;  // depth of its waves
        bool windows;
        CharSize size;
    };
    const Case cases[] = {
        {"flat ground", 500, 0, false, CharSize::Normal},
        {"deep snow", 500, 14, false, CharSize::Normal},
        {"windows", 250, 0, true, CharSize::Normal},
        {"small", 500, 0, true, CharSize::Small},
        {"second monitor", 2300, 14, true, CharSize::Normal},
        {"large on the second monitor", 2300, 14, true, CharSize::Large},
        {"twice as large", 500, 14, true, CharSize::Auto},
    };
    const std::vector<WindowRect> windows{
        {1, 300, 700, 900, 1020}, {2, 1000, 500, 1500, 1000}, {3, 2200, 700, 2800, 980}};
    for (const Case& now : cases) {
        // Seeded for each case, so that one doesn't depend on how many ran before it.
        seed_process(5);
        Settings settings = only_companions();
        settings.char_size = now.size;
        World world(1920, 1080, settings);
        MonitorStrip first = first_monitor;
        // The strip is then 2580 high instead of 1080.
        if (now.size == CharSize::Auto) first.y0 = -1500;  // the size follows the monitor's
        set_monitor_layout(world, {first, second_monitor});
        apply_settings(world, settings);
        ASSERT_EQ(world.companions.size(), 3u);
        for (size_t i = 0; i < 3; ++i) {
            world.companions[i].x = now.first_x + 200 * static_cast<float>(i);
            // Different random states keep the three from acting in step; the first keeps its own,
            // as 0 is added.
            world.companions[i].rng += 0x1234567 * static_cast<uint32_t>(i);
        }
        const size_t home = nearest_strip(world, now.first_x);
        // The first strip's snow lies in ground_pile, so the second strip's is entry 0 of
        // strip_piles, not 1.
        Pile& snow = *(home == 0 ? &world.ground_pile : &world.strip_piles[0]);
        for (size_t i = 0; i < snow.heights.size(); ++i) {
            // The sine runs from -1 to 1, so a depth of 14 gives waves from 0 to 28, cut off where
            // the pile can't hold as much.
            const float wave = now.snow * (1 + std::sin(0.04f * static_cast<float>(i)));
            snow.heights[i] = std::min(snow.capacities[i], wave);
        }

        std::array<float, 3> sides{};  // where each stands of each other, 0 while one of them is in the air
        std::array<int, 3> sunk{};
        int seconds_on_windows = 0;
        // 9000 frames of 1/30 s are five minutes.
        for (int frame = 0; frame < 9000; ++frame) {
            const std::vector<WindowRect> shown = now.windows ? windows : std::vector<WindowRect>{};
            world.update(1 / 30.0f, shown, true, 1040, -500, -500, settings);
            for (size_t i = 0; i < 3; ++i) {
                const Pet& pet = world.companions[i];
                ASSERT_EQ(nearest_strip(world, pet.x), home) << now.what;
                // Looks once in 30 frames and adds one for each companion on a window, so three up
                // there for a second count as 3.
                seconds_on_windows += frame % 30 == 0 && pet.perch;
                // The first second is left for them to settle, and whoever is in the air or busy
                // has no surface to be compared with.
                if (frame < 30 || !is_on_feet(pet)) continue;
                // The handles are 1 to 3 in list order, so handle - 1 is the index. This holds
                // just as long as the list isn't reordered.
                const float surface = pet.perch
                                          ? window_surface_at(world, *pet.perch, windows[*pet.perch - 1].top, pet.x)
                                          : ground_at(world, pet.x);
                // Whoever is pushed up a drift is there a frame later.
                sunk[i] = std::fabs(pet.y - surface) > 3 ? sunk[i] + 1 : 0;
                // Two frames in a row more than 3 px off the surface are let pass; the third
                // fails.
                ASSERT_LT(sunk[i], 3) << now.what << ", frame " << frame << ": " << pet.y << " on " << surface;
            }
            // Nobody walks through another. Who has landed on one may leave to either side.
            for (size_t pair = 0; pair < 3; ++pair) {
                // The pairs are 0 and 1, 1 and 2, 2 and 0, so each two are compared once.
                const Pet& pet = world.companions[pair];
                const Pet& other = world.companions[(pair + 1) % 3];
                const float way = other.x - pet.x;
                // More than 26 px apart in height they may pass one another, so their sides are
                // forgotten.
                if (!is_on_feet(pet) || !is_on_feet(other) || std::fabs(pet.y - other.y) > 26) {
                    sides[pair] = 0;
                } else if (std::fabs(way) > 30) {
                    // The sign of `way` tells the side. After 40, a -35 makes the product negative
                    // and fails; after a 0 either side is fine. Within 30 px nothing is checked or
                    // stored, so a swap at close quarters shows once they part.
                    ASSERT_GE(way * sides[pair], 0) << now.what << ", frame " << frame;
                    sides[pair] = way;
                }
            }
        }
        // Works both ways: with windows somebody must have been up there, without them nobody.
        EXPECT_EQ(seconds_on_windows > 0, now.windows) << now.what;
    }
}

// A window is maximised over the one that they stand on: they get down calmly.
TEST(CharacterStep, NobodyStaysOnATopThatIsCovered) {
    Settings settings = only_companions();
    settings.fox_on = true;
    World world(1920, 1080, settings);
    set_monitor_layout(world, {first_monitor});
    apply_settings(world, settings);
    std::vector<WindowRect> windows{{2, 600, 500, 1400, 900}};
    const auto run = [&](int frames) {
        for (int i = 0; i < frames; ++i) world.update(1 / 30.0f, windows, true, 1040, -500, -500, settings);
    };
    // The world gets to know the window before anybody is put on it.
    run(2);
    Pet& pet = world.companions[0];
    pet.x = 800;
    // Height, handle and left edge must match the window in the list, as if the companion had got
    // there by itself. The fox and the snowplow are placed likewise.
    pet.y = pet.perch_top = 500;
    pet.perch = 2;
    pet.perch_left = 600;
    world.fox.x = 1200;
    world.fox.y = world.fox.ride_top = 500;
    world.fox.ride = 2;
    world.fox.ride_left = 600;
    start_snowplow(world);
    Snowplow& plow = world.snowplow;
    plow.x = 1000;
    plow.y = 500;
    plow.window = 2;
    // First make sure that they stay while the top is free; otherwise leaving it later would prove
    // nothing.
    run(10);
    EXPECT_EQ(pet.perch, 2u);
    EXPECT_EQ(world.fox.ride, 2u);
    EXPECT_EQ(plow.window, 2u);

    // In front, because the list runs from the topmost down. It reaches from 0 to 1920 and down to
    // 1040, so window 2 lies wholly behind it.
    windows.insert(windows.begin(), {1, 0, 0, 1920, 1040});
    // A third of a second later the companion must be on its way down in a hop.
    run(10);
    EXPECT_EQ(pet.action, PetAction::Hop);
    // With these, two seconds have passed since the window was covered. From then on nobody may be
    // found on it, looked at once a second for two minutes.
    run(50);
    for (int second = 0; second < 120; ++second) {
        ASSERT_NE(pet.perch, 2u) << second;
        ASSERT_NE(world.fox.ride, 2u) << second;
        ASSERT_NE(plow.window, 2u) << second;
        run(30);
    }
}

// Windows lie over one another, and now and then another one is raised.
TEST(CharacterStep, NobodyLivesInTheMidstOfANearerWindow) {
    seed_process(5);
    Settings settings = only_companions();
    settings.fox_on = true;
    World world(1920, 1080, settings);
    set_monitor_layout(world, {first_monitor});
    apply_settings(world, settings);
    std::vector<WindowRect> windows{{1, 300, 820, 900, 1030}, {2, 700, 880, 1500, 1030}, {3, 1300, 850, 1800, 1030}};
    const auto is_in_the_midst = [&](WindowHandle window, float x, float y) {
        const auto own = std::ranges::find(windows, window, &WindowRect::handle);
        // Just the windows before its own in the list are nearer, so the search stops there. A
        // margin of 3 px lets somebody stand at an edge or on the nearer window's top line.
        return std::any_of(windows.begin(), own, [&](const WindowRect& nearer) {
            return x > nearer.left + 3 && x < nearer.right - 3 && y > nearer.top + 3;
        });
    };
    float on_tops = 0;
    float in_the_midst = 0;
    for (int frame = 0; frame < 30000; ++frame) {
        // Every 100 s the hindmost window comes to the front: 1, 2, 3 becomes 3, 1, 2. That is why
        // windows are looked up by handle here.
        if (frame % 3000 == 2999) std::ranges::rotate(windows, windows.end() - 1);
        world.update(1 / 30.0f, windows, true, 1040, -500, -500, settings);
        const auto watch = [&](std::optional<WindowHandle> window, float x, float y) {
            if (!window) return;
            // Adds up over the figures: two of them on tops for one second make 2 s.
            on_tops += 1 / 30.0f;
            if (is_in_the_midst(*window, x, y)) in_the_midst += 1 / 30.0f;
        };
        for (const Pet& pet : world.companions) {
            // A climber is judged by the window it climbs, others by the one they stand on.
            watch(pet.action == PetAction::Climb && pet.climb ? pet.climb->window : pet.perch, pet.x, pet.y);
        }
        watch(world.fox.ride, world.fox.x, world.fox.y);
    }
    // Without enough time on tops the next check would pass for want of anything to see.
    EXPECT_GT(on_tops, 300);
    EXPECT_LT(in_the_midst, 3);
}

TEST(CharacterStep, AShortIceLedgeHoldsWhoIsPutThere) {
    const Settings settings = only_companions();
    World world(1920, 1080, settings);
    set_monitor_layout(world, {first_monitor});
    apply_settings(world, settings);
    // The negative id sets bit 63 of the handle, which marks the top as ice.
    IceLedge& ledge = world.ice_ledges.emplace_back(-1000, 900.0f, 700.0f);
    ledge.points = {{900, 700}, {960, 700}};
    // The points are set directly, so the right end has to be set to match them: the ledge is 60
    // px long.
    ledge.x_max = 960;
    Pet& pet = world.companions[0];
    pet.x = 930;
    // 20 px above the middle of the ledge, from where it has two seconds to land.
    pet.y = 680;
    for (int i = 0; i < 60; ++i) world.update(1 / 30.0f, {}, true, 1040, -500, -500, settings);
    EXPECT_EQ(pet.perch, static_cast<WindowHandle>(ledge.id));
}

// Time goes by while the user works and plays. QUILLABY_TEST_DAYS makes it longer.
TEST(CharacterStep, DaysGoBy) {
    constexpr float step = 0.1f;
    const char* days = std::getenv("QUILLABY_TEST_DAYS");
    // By default 0.03 days, or 2592 s, which makes about 25,920 frames. Text that isn't a number
    // is read as 0, and then no frame runs.
    const auto frames = static_cast<int64_t>((days ? std::atof(days) : 0.03) * 86400 / step);
    std::mt19937 random(7);
    // From 0 to below - 1; `below` must be more than 0. The fixed seed gives the same course of
    // events to the hands in each run.
    const auto number = [&](int below) { return static_cast<int>(random() % static_cast<uint32_t>(below)); };

    Settings settings;
    settings.pet_friends = 2;
    settings.fox_on = settings.laser_on = settings.campfire_on = true;
    settings.frosty_corners = false;
    settings.amount = 0.05f;  // it is about the companions
    World world(1920, 1080, settings);
    set_monitor_layout(world, {first_monitor, second_monitor});
    std::vector<WindowRect> windows{{1, 300, 700, 900, 1020}, {2, 1000, 500, 1500, 1000}, {3, 2200, 700, 2800, 980}};
    Vec2 pointer{500, 500};
    Vec2 pointer_speed;
    Vec2 window_speed;
    size_t dragged = 0;
    std::array<int64_t, 3> last_change{};
    std::array<PetAction, 3> last_action{};

    for (int64_t frame = 0; frame < frames; ++frame) {
        // One frame in 40 on average, so about every 4 s the pointer sets off in a new direction.
        if (number(40) == 0)
            pointer_speed = {static_cast<float>(number(1600) - 800), static_cast<float>(number(800) - 400)};
        if (number(200) == 0) pointer_speed = {};
        pointer = {std::clamp(pointer.x + pointer_speed.x * step, 0.0f, 3199.0f),
                   std::clamp(pointer.y + pointer_speed.y * step, 0.0f, 1079.0f)};
        // About every 3 s the pointer jumps to a companion, 12 px above its feet, and clicks
        // there.
        if (number(30) == 0) {
            const Pet& pet = world.companions[static_cast<size_t>(number(3))];
            pointer = {pet.x, pet.y - 12};
            click_at(world, pointer.x, pointer.y, settings, false);
        }
        if (number(15) == 0) drop_held(world);
        if (number(300) == 0) {
            dragged = static_cast<size_t>(number(3));
            window_speed = {static_cast<float>(number(300) - 150), static_cast<float>(number(200) - 100)};
        }
        if (number(40) == 0) window_speed = {};
        WindowRect& window = windows[dragged];
        // The left and top edges are clamped and the way that remains is applied to the opposite
        // edges too, so the window keeps its size. From 2495 with 14 to go, it moves by 5 as a
        // whole.
        const float dx = std::clamp(window.left + window_speed.x * step, 0.0f, 2500.0f) - window.left;
        const float dy = std::clamp(window.top + window_speed.y * step, 60.0f, 900.0f) - window.top;
        window = {window.handle, window.left + dx, window.top + dy, window.right + dx, window.bottom + dy};
        // 36000 frames of 0.1 s are an hour and 864000 a day. The default run is shorter than an
        // hour and stays at midnight.
        if (frame % 36000 == 0) {
            const auto hour = static_cast<uint16_t>(frame / 36000 % 24);
            set_local_time(world, 2024, 12, static_cast<uint16_t>(1 + frame / 864000), hour, 0, 0);
        }
        world.update(step, windows, true, 1040, pointer.x, pointer.y, settings);
        // Nobody here takes the cues out, so over days they would pile up.
        world.sound_cues.clear();

        for (size_t i = 0; i < world.companions.size(); ++i) {
            const Pet& pet = world.companions[i];
            ASSERT_TRUE(pet.x >= 0 && pet.x <= 3200 && pet.y >= 0 && pet.y <= 1080)
                << frame << ": " << pet.x << ' ' << pet.y;
            if (pet.action != last_action[i]) last_change[i] = frame;
            last_action[i] = pet.action;
            // 6000 frames are ten minutes in one and the same action.
            ASSERT_LT(frame - last_change[i], 6000) << "nothing happens any more: " << static_cast<int>(pet.action);
        }
    }
}

// They pass behind it, but rest and play where they can be seen.
TEST(CharacterStep, ADockHidesNobodyForLong) {
    constexpr float step = 0.03f;
    constexpr Rect dock{807, 1023, 1113, 1072};
    seed_process(5);
    Settings settings;
    settings.pet_friends = 2;
    World world(1920, 1080, settings);
    world.covered = {dock};
    apply_settings(world, settings);
    std::array<float, 3> hidden{};
    for (float time = 0; time < 900; time += step) {
        world.update(step, {}, false, 0, -500, -500, settings);
        for (size_t i = 0; i < hidden.size(); ++i) {
            // Goes by x alone, so somebody above the dock counts as behind it too.
            const bool behind = world.companions[i].x > dock.x0 && world.companions[i].x < dock.x1;
            // Measures one unbroken stay; a single frame outside starts it again from 0.
            hidden[i] = behind ? hidden[i] + step : 0;
            ASSERT_LT(hidden[i], 30) << "companion " << i << " after " << time << " s";
        }
    }
}
