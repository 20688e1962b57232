/*
 * Checks frames in two ways: whole sequences are compared with a frame drawn from nothing and with
 * a screen that receives only marked tiles, and single pixels show what covers what. Desktop
 * passes three buffers round: step draws one and makes it the waiting frame, nothing_left_over
 * compares that frame, and present puts it on the screen. The comparison therefore has to come
 * between step and present. Tests about stacking use picture_of instead, which calls draw_world on
 * an empty picture without caches or tile records.
 */
#include "renderer/frame_driver.h"

#include "config/settings_file.h"
#include "world/queries.h"
#include "world/world.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace {

// In the world's units this is 720 by 400, which the monitors below share: 480 and 240 wide.
constexpr int width = 900;
constexpr int height = 500;
constexpr float scale = 1.25f;

std::vector<MonitorStrip> two_monitors() {
    MonitorStrip main{0, 0, 480, 400, 376, true, false, true, false};
    // Begins 20 below the first monitor and ends 20 above its lower edge, so parts of the buffer
    // belong to no monitor.
    MonitorStrip second{480, 20, 720, 380, 380, false, false, false, false};
    return {main, second};
}

// A desktop with a screen that is told only which tiles are new, and three frames that change hands.
struct Desktop {
    Settings settings;
    World world;
    std::vector<WindowRect> windows{{7, 60, 150, 260, 300}, {8, 200, 90, 420, 260}, {9, 500, 120, 660, 330}};
    FrameDriverState driver;
    RendererState lists;
    FrameBuffer drawn;
    FrameBuffer waiting;
    FrameBuffer shown;
    // Tiles of all frames drawn since the screen last took one.
    DirtyTiles waiting_tiles{width, height};
    FramePixels screen = FramePixels(width * height);

    explicit Desktop(const Settings& chosen) : settings(chosen), world(width / scale, height / scale, settings) {
        set_monitor_layout(world, two_monitors());
        for (FrameBuffer* frame : {&drawn, &waiting, &shown}) frame->ensure_back_buffer(width, height);
    }

    void step() {
        world.update(0.03f, windows, true, 376, 100, 100, settings);
        render_frame(driver, lists, drawn, world, settings, scale);
        // Gathered before the swap, while `drawn` is still the new frame. If the waiting frame was
        // never presented, its tiles remain in the set and its buffer is drawn into next.
        waiting_tiles.merge(drawn.tiles);
        std::swap(drawn, waiting);
    }

    // A buffer that was drawn into before must show what an empty one would.
    bool nothing_left_over() {
        // A new driver as well as a new buffer, so the cached layers are also worked out afresh
        // and a stale cache shows up as a difference.
        FrameDriverState fresh_driver;
        FrameBuffer fresh;
        fresh.ensure_back_buffer(width, height);
        render_frame(fresh_driver, lists, fresh, world, settings, scale);
        return fresh.pixels == waiting.pixels;
    }

    // The screen takes the dirty tiles of the new frame and of the one before; true when it then shows the new frame.
    bool present() {
        DirtyTiles fresh = waiting_tiles;
        // The frame on the screen may have drawn where the new one has nothing; without its tiles
        // those places would keep old pixels.
        fresh.merge(shown.tiles);
        // Kept pictures aren't in the tile records, so their differences are added here. This
        // needs the old frame in `shown` and thus has to happen before the swap.
        waiting.kept.mark_changes(shown.kept, fresh);
        waiting_tiles.clear();
        std::swap(waiting, shown);
        for (const PixelBox& box : fresh.boxes()) {
            for (int y = box.y0; y < box.y1; ++y) {
                const uint32_t* row = shown.buffer().row(y);
                std::copy(row + box.x0, row + box.x1, screen.begin() + y * width + box.x0);
            }
        }
        return screen == shown.pixels;
    }
};

// Scale 1 makes world units and pixels the same, so tests can use positions directly. The last
// argument says that no rainbow was copied in beforehand.
std::vector<uint32_t> picture_of(const World& world, const Settings& settings) {
    std::vector<uint32_t> pixels(width * height);
    RendererState lists;
    FrameStats stats;
    draw_world({pixels, width, height}, world, settings, 1, lists, stats, false);
    return pixels;
}

std::string effect_name(const testing::TestParamInfo<WeatherEffect>& info) {
    // Indexed by the value of WeatherEffect, so the order must match. Test names may hold only
    // letters, digits and underscores.
    constexpr std::array names{"Snow", "Fireworks", "Rain", "Sakura", "Autumn", "Aurora", "Starfall", "Fireflies"};
    return names[static_cast<size_t>(info.param)];
}

class FrameOfEffect : public testing::TestWithParam<WeatherEffect> {};

}  // namespace

TEST_P(FrameOfEffect, MarksEveryTileThatChanges) {
    Settings settings;
    settings.season = GetParam();
    settings.snow_on_icons = true;
    settings.fairy_lights = true;
    Desktop desktop(settings);
    for (int i = 0; i < 300; ++i) {
        // The leftmost window becomes 30 narrower, and later the last one closes; what lay on them
        // has to vanish from all three buffers.
        if (i == 120) desktop.windows[0].left += 30;
        if (i == 200) desktop.windows.pop_back();
        desktop.step();
        // Compares in every tenth frame only, as each comparison draws a whole extra frame.
        ASSERT_TRUE(i % 10 != 9 || desktop.nothing_left_over()) << "frame " << i;
        // Now and then a frame is overtaken by the next one.
        if (i % 11 == 4 || i % 17 == 6) continue;
        ASSERT_TRUE(desktop.present()) << "frame " << i;
    }
}

INSTANTIATE_TEST_SUITE_P(All, FrameOfEffect,
                         testing::Values(WeatherEffect::Snow, WeatherEffect::Fireworks, WeatherEffect::Rain,
                                         WeatherEffect::Sakura, WeatherEffect::Autumn, WeatherEffect::Aurora,
                                         WeatherEffect::Starfall, WeatherEffect::Fireflies),
                         effect_name);

// Whatever moves by itself has to say so, or it stands still on a calm desktop.
TEST(Frame, NothingThatMovesIsTakenForStill) {
    const auto flags_of = [](const std::string& text) {
        std::vector<size_t> places;
        for (size_t i = text.find('='); i != text.npos; i = text.find('=', i + 1)) {
            // Accepts only a lone digit at the end of a line: in "a=1\nb=10\n" it finds the 1 of a
            // but nothing for b. Reading past the last character is cut short by the terminating
            // zero.
            if ((text[i + 1] == '0' || text[i + 1] == '1') && text[i + 2] == '\n') places.push_back(i + 1);
        }
        return places;
    };
    Settings calm;
    // Everything that would move on a calm desktop is off, so that a single flag decides whether
    // the picture may rest.
    calm.amount = 0;
    calm.fox_on = calm.cute_pet_on = calm.story_mode = false;
    calm.visitor = VisitorMode::Off;
    calm.santa_visits = SantaVisits::Off;
    const std::string text = settings_text(calm);
    for (const size_t place : flags_of(text)) {
        std::string changed = text;
        // Flips one flag and leaves all the others calm, so that a failure points at one setting.
        changed[place] = changed[place] == '0' ? '1' : '0';
        const Settings settings = parse_settings(changed).settings;
        World world(width, height, settings);
        const auto step = [&] { world.update(0.05f, {}, true, 460, 100, 100, settings); };
        // 1.5 seconds for whatever the flag brings to settle.
        for (int i = 0; i < 30; ++i) step();
        for (int i = 0; i < 2; ++i) {
            const auto before = picture_of(world, settings);
            // Asked before the step, as the answer is a promise about the step to come. If the
            // world may not rest, any change is allowed and the second picture isn't drawn.
            const bool may_rest = world_pace(world, settings, 28).level == 2;
            step();
            EXPECT_TRUE(!may_rest || picture_of(world, settings) == before)
                << changed.substr(changed.rfind('\n', place) + 1, place - changed.rfind('\n', place));
        }
    }
}

TEST(Frame, ShowsSnowThatLiesStillOnlyOnce) {
    Desktop desktop(Settings{});
    desktop.step();
    // Puts snow there by hand, so that the test doesn't depend on how much has fallen. The world
    // then stands still while both buffers are drawn.
    std::ranges::fill(desktop.world.ground_pile.heights, 12.0f);
    for (FrameBuffer* frame : {&desktop.drawn, &desktop.waiting}) {
        render_frame(desktop.driver, desktop.lists, *frame, desktop.world, desktop.settings, scale);
    }
    DirtyTiles changed(width, height);
    // Starts from no tiles at all, so whatever is counted below was added by the comparison.
    changed.clear();
    desktop.waiting.kept.mark_changes(desktop.drawn.kept, changed);
    EXPECT_EQ(changed.count(), 0);
    // Without this the test would also pass if no picture were kept at all.
    EXPECT_GT(desktop.waiting.kept.tiles.count(), 30);
}

TEST(Frame, StaysWholeWhileTheUserSwitchesThings) {
    Desktop desktop(Settings{});
    for (int i = 0; i < 400; ++i) {
        Settings& settings = desktop.settings;
        // Changes to the next weather every 20 frames, and halfway between to rain and snow in
        // turn. Frost and rainbow can thus stay away for longer than the 8 idle frames after which
        // their caches are emptied, and then return.
        if (i % 20 == 0) settings.season = static_cast<WeatherEffect>(i / 20 % weather_count);
        if (i % 20 == 10) settings.season = i % 40 == 10 ? WeatherEffect::Rain : WeatherEffect::Snow;
        // The periods 37, 53 and 71 have no common factor, so the switches meet in ever new
        // combinations: corners off for one frame, effects off for three, brush on for three.
        settings.frosty_corners = i % 37 != 5;
        settings.enabled = i % 53 < 50;
        settings.ice_brush_on = i % 71 > 67;
        settings.foggy_glass_on = i / 60 % 2 == 1;
        settings.snow_behind_windows = i / 30 % 2 == 1;
        desktop.world.strips[1].excluded = i / 25 % 2 == 1;
        desktop.step();
        // Must come before present, which swaps the waiting frame away.
        ASSERT_TRUE(desktop.nothing_left_over()) << "frame " << i;
        if (i % 5 == 3) continue;
        ASSERT_TRUE(desktop.present()) << "frame " << i;
    }
}

// One window is maximised, the other reaches down behind the taskbar.
TEST(Frame, NothingHangsOverTheTaskbar) {
    for (const WeatherEffect effect : {WeatherEffect::Snow, WeatherEffect::Rain}) {
        Settings settings;
        settings.season = effect;
        settings.fox_on = settings.cute_pet_on = settings.frosty_corners = false;
        settings.visitor = VisitorMode::Off;
        settings.amount = 0;
        Desktop desktop(settings);
        // The first window ends at 390, below the ground of 376; the second fills the monitor down
        // to the taskbar.
        desktop.windows = {{7, 100, 80, 300, 390}, {8, 0, 0, 480, 376}};
        for (int i = 0; i < 500; ++i) {
            desktop.step();
            const PixelBuffer frame = desktop.waiting.buffer();
            // 6 units below the ground, which gives pixel row 477 once the fraction is dropped.
            constexpr int button = 382 * 5 / 4;  // px, below the edge's own snow
            // 600 px are the 480 units of the first monitor. The top byte is opacity, so a faint
            // trace below 40 of 255 is let through.
            for (int x = 0; x < 600; ++x) ASSERT_LT(frame.row(button)[x] >> 24, 40u) << effect_name({effect, 0}) << x;
        }
    }
}

TEST(Frame, IceHangsAndGrowsBelowAMonitorWithATaskbar) {
    Settings settings;
    settings.fox_on = settings.cute_pet_on = false;
    settings.visitor = VisitorMode::Off;
    settings.amount = 0;
    Desktop desktop(settings);
    // Replaces the two monitors side by side with two stacked ones, the upper with its ground at
    // 176 and the lower from 200 down to 400.
    set_monitor_layout(desktop.world, {{0, 0, 720, 200, 176, true, false, true, false},
                                       {0, 200, 720, 400, 400, false, false, false, false}});
    desktop.windows = {{7, 200, 240, 500, 300}};
    for (int i = 0; i < 300; ++i) desktop.step();
    const PixelBuffer frame = desktop.waiting.buffer();
    const auto shows = [&](int x0, int x1, int y) {
        return std::any_of(frame.row(y) + x0, frame.row(y) + x1, [](uint32_t pixel) { return pixel != 0; });
    };
    // The window ends at 300, pixel row 375, and spans columns 250 to 625; row 380 is just beneath
    // it.
    EXPECT_TRUE(shows(250, 625, 380));  // under the window
    EXPECT_TRUE(shows(0, 20, 460));     // in the corner
}

TEST(Frame, BufferIsMadeAnewOnlyForAnotherSize) {
    FrameBuffer frame;
    // Sizes below 1 are raised to 1, hence the single pixel.
    EXPECT_TRUE(frame.ensure_back_buffer(0, -5));
    EXPECT_EQ(frame.pixels.size(), 1u);
    // A mark that only survives if the next call leaves the buffer alone.
    frame.pixels[0] = 7;
    frame.tiles.clear();
    EXPECT_FALSE(frame.ensure_back_buffer(1, 1));
    EXPECT_EQ(frame.pixels[0], 7u);
    EXPECT_TRUE(frame.ensure_back_buffer(40, 1));
    // The new pixels are all zero; the 7 must not have been carried over.
    EXPECT_EQ(frame.pixels, FramePixels(40));
    EXPECT_TRUE(frame.tiles.all_dirty);
}

TEST(Frame, LeavesMonitorsWithoutEffectsEmpty) {
    Desktop desktop(Settings{});
    // The brush touches every pixel, so the empty one below must have been emptied and wasn't
    // merely missed by the drawing.
    desktop.settings.ice_brush_on = true;
    desktop.world.strips[1].excluded = true;
    desktop.step();
    const PixelBuffer frame = desktop.waiting.buffer();
    // Column 300 is at 240 in the world, on the first monitor; column 700 is at 560, on the
    // excluded one.
    EXPECT_NE(frame.row(200)[300] >> 24, 0u);
    EXPECT_EQ(frame.row(200)[700], 0u);
}

// What lies in front hides what is behind it.
TEST(Frame, ThingsHideEachOther) {
    Settings settings;
    settings.fox_on = settings.cute_pet_on = settings.yeti_on = settings.frosty_corners = false;
    World world(width, height, settings);
    world.companions[0].active = world.fox.present = false;
    // Draws the whole picture again on each call, so it shows whatever the test has just changed.
    const auto pixel = [&](int x, int y) { return picture_of(world, settings)[static_cast<size_t>(y * width + x)]; };

    world.particles.clear();
    world.festive_trees.push_back({.id = 1, .x = 300, .y = 500});
    const uint32_t tree = pixel(300, 460);
    Particle flake;
    flake.x = 300;
    flake.y = 460;
    flake.size = 5;
    flake.alpha = 1;
    world.particles = {flake};
    // In its default layer the flake is hidden by the tree although both cover this pixel; in
    // layer 2 it comes to the front.
    EXPECT_EQ(pixel(300, 460), tree);
    world.particles[0].layer = 2;
    EXPECT_NE(pixel(300, 460), tree);

    world.particles.clear();
    world.visible_windows = {{8, 500, 100, 800, 200}};
    // Counted from the window's left edge, 100 means column 600. The falling icicle has its place
    // in the world instead. The window ends at 200, so row 206 lies within the 24 of the hanging
    // one.
    world.icicle_field.rows[8] = {{.x = 100, .length = 24, .width = 7}};
    world.icicle_field.falling = {{.window = 8, .x = 700, .y = 230, .length = 24, .width = 7}};
    EXPECT_NE(pixel(600, 206), 0u);
    EXPECT_NE(pixel(700, 236), 0u);
    // They end at the edge of a taskbar.
    world.strips[0].ground = 204;
    world.strips[0].has_taskbar = true;
    // With the ground at 204 the ice still shows at 203 and is cut off before 206.
    EXPECT_NE(pixel(600, 203), 0u);
    EXPECT_EQ(pixel(600, 206), 0u);
    world.strips[0].has_taskbar = false;
    // Inserted at the front of the list, this window covers both icicles. The taskbar is switched
    // off first, so that it can't be the reason why they vanish.
    world.visible_windows.insert(world.visible_windows.begin(), {7, 550, 50, 850, 300});
    EXPECT_EQ(pixel(600, 206), 0u);
    EXPECT_EQ(pixel(700, 236), 0u);
}

TEST(Frame, CompanionsFaceTheWayTheyGo) {
    Settings settings;
    settings.season = WeatherEffect::Sakura;
    settings.char_size = CharSize::Normal;
    settings.fox_on = settings.yeti_on = false;
    World world(width, height, settings);
    world.fox.present = false;
    world.particles.clear();
    Pet& pet = world.companions[0];
    pet.species = Species::Kitten;
    pet.action = PetAction::Walk;
    pet.x = 300;
    for (const float side : {-1.0f, 1.0f}) {
        pet.facing = side;
        const std::vector<uint32_t> pixels = picture_of(world, settings);
        // The place is worked out from the pet, so the test follows its pose and doesn't rely on
        // fixed pixels.
        const Vec2 nose = pet_head_anchor(pet, ground_at(world, pet.x));
        const auto row = static_cast<size_t>(nose.y) * width;
        // Multiplying by the side makes one condition serve both directions: at -1 the nose must
        // be over 10 px to the left.
        EXPECT_GT((nose.x - pet.x) * side, 10);
        EXPECT_GT(pixels[row + static_cast<size_t>(nose.x)] >> 24, 200u);
        // The nose mirrored about the pet: at x 300 a nose at 315 gives 285. That place must be
        // nearly empty, or the figure would look the same both ways.
        EXPECT_LT(pixels[row + static_cast<size_t>(2 * pet.x - nose.x)] >> 24, 60u);
    }
}

TEST(Frame, NobodyWhoPassesByHidesAStory) {
    struct Story : Scene {
        // Does nothing; the scene merely has to exist, as no step is taken here.
        bool tick(std::vector<Pet>&, Fox*, std::vector<Prop>&, SceneContext&) override { return false; }
    };
    Settings settings;
    settings.season = WeatherEffect::Sakura;
    settings.pet_friends = 1;
    settings.yeti_on = settings.frosty_corners = false;
    World world(width, height, settings);
    apply_settings(world, settings);
    world.particles.clear();
    // All stand in the same spot, so anyone drawn in front of the actor is bound to cover him.
    for (Pet& pet : world.companions) pet.x = 300;
    world.fox.x = 300;
    world.fox.present = false;
    world.companions[1].active = false;
    world.companions[0].in_scene = true;
    world.scene_director.scene = std::make_unique<Story>();
    const std::vector<uint32_t> alone = picture_of(world, settings);

    const auto hides_it = [&] {
        const std::vector<uint32_t> pixels = picture_of(world, settings);
        for (size_t i = 0; i < pixels.size(); ++i) {
            // Compares only fully opaque pixels of the actor, since through soft edges a figure
            // behind may rightly shine.
            if (alone[i] >> 24 == 255 && pixels[i] != alone[i]) return true;
        }
        return false;
    };
    world.companions[1].active = true;
    EXPECT_FALSE(hides_it());
    world.fox.present = true;
    EXPECT_FALSE(hides_it());
    world.fox.scene_busy = true;
    // As part of the scene the fox may stand in front. This also proves that hides_it can notice a
    // covered actor.
    EXPECT_TRUE(hides_it());
}

// The monitor beside it may have another ground.
TEST(Frame, TheCoachIsCutOffByTheEdgeOfHisMonitor) {
    Settings settings;
    settings.season = WeatherEffect::Sakura;
    settings.amount = 0;
    settings.char_size = CharSize::Normal;
    settings.fox_on = settings.cute_pet_on = false;
    World world(width, height, settings);
    world.companions[0].active = world.fox.present = false;
    constexpr int edge = 450;
    // Different grounds, 440 and 480, with the shared edge at column 450.
    set_monitor_layout(world, {{.x1 = edge, .y1 = height, .ground = 440, .primary = true},
                               {.x0 = edge, .x1 = width, .y1 = height, .ground = 480}});
    Prop coach;
    // The bear is placed 4 past the edge while the prop itself stays 1 before it, so he reaches
    // over but belongs to the left monitor.
    coach.thing = stage::CoachBear{.x = edge + 4};
    coach.x = edge - 1;
    coach.y = 440;
    world.scene_director.props = {coach};
    const std::vector<uint32_t> pixels = picture_of(world, settings);
    // Counts the rows in a column that show anything.
    const auto shown = [&](int x) {
        int rows = 0;
        for (int y = 0; y < height; ++y) rows += pixels[static_cast<size_t>(y * width + x)] != 0;
        return rows;
    };
    EXPECT_GT(shown(edge - 1), 20);
    // The last column of his monitor is well filled and the very next one empty, so the cut is
    // exact to the pixel.
    EXPECT_EQ(shown(edge), 0);
}
