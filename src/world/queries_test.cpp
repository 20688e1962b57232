/*
 * Checks the questions that other code puts to a World: which monitor, surface, snow or free
 * stretch lies at a place. The fixture gives each test a fresh world of 1920 by 1080, and the
 * tests write monitors, windows, piles and covers straight into its fields. No update runs in
 * between, so an answer depends only on what the test has set up, and whatever belongs together,
 * such as a window and its pile, must be entered together. Many expected numbers sit close to
 * either side of a limit, so a small change of a threshold shows up here.
 */
#include "world/queries.h"

#include "world/signs.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>

namespace {

// Stands for a pointer or figure without a valid place. The queries must answer it with nothing,
// zero or a fallback index, since a NaN fails every ordered comparison and could otherwise slip
// past a range check.
constexpr float nan = std::numeric_limits<float>::quiet_NaN();

MonitorStrip monitor(float x0, float y0, float x1, float y1, float ground) {
    return {.x0 = x0, .y0 = y0, .x1 = x1, .y1 = y1, .ground = ground};
}

struct Queries : testing::Test {
    World world{1920, 1080, {}};

    void lay_snow(float depth) { std::fill(world.ground_pile.heights.begin(), world.ground_pile.heights.end(), depth); }

    // Enters the window and a pile of even depth under the same handle, because snow on a window
    // is looked up by handle in a separate map. Later calls put their window behind the earlier
    // ones.
    void add_window(WindowHandle handle, float left, float top, float right, float bottom, float depth) {
        world.windows.push_back({handle, left, top, right, bottom});
        Pile pile = Pile::new_window(left, top, right - left, 1);
        std::fill(pile.heights.begin(), pile.heights.end(), depth);
        world.window_piles[handle] = pile;
    }
};

}  // namespace

TEST_F(Queries, FindTheMonitorUnderAPlace) {
    // The gap runs from 1920 to 2000. At 1960 both monitors are 40 px away and the first wins; at
    // 1961 the second is nearer, 39 px against 41. A fraction of a px past the right edge still
    // counts as under the monitor, and NaN is under none but has 0 as its nearest.
    world.strips = {monitor(0, 0, 1920, 1080, 1080), monitor(2000, -100, 3000, 900, 860)};
    struct Case {
        float x;
        std::optional<size_t> under;
        size_t nearest;
    };
    const Case cases[] = {
        {0, 0, 0},    {1919.9f, 0, 0}, {1920.4f, 0, 0}, {1960, {}, 0}, {1961, {}, 1},
        {2000, 1, 1}, {3000.3f, 1, 1}, {3001, {}, 1},   {-10, {}, 0},  {nan, {}, 0},
    };
    for (const Case& place : cases) {
        EXPECT_EQ(strip_under(world, place.x), place.under) << place.x;
        EXPECT_EQ(nearest_strip(world, place.x), place.nearest) << place.x;
    }
    EXPECT_EQ(strip_ground_y(world, 5000), 860);
    // Now the monitors touch. The shared edge at 1920 goes to the right one, although the left one
    // alone would have claimed 1920.4 above.
    world.strips[1].x0 = 1920;
    EXPECT_EQ(strip_under(world, 1920), 1u);
    EXPECT_EQ(landing_strip(world.strips, 1920, 1000), 1u);

    // With monitors on top of each other x cannot decide, so y does. At 1092, 12 px below the
    // seam, a thing still lands on the upper one; at 1200 it belongs to the lower, and so does
    // anything far below both.
    const std::vector<MonitorStrip> stacked{monitor(0, 0, 1920, 1080, 1040), monitor(0, 1080, 1920, 2160, 2120)};
    EXPECT_EQ(landing_strip(stacked, 900, 500), 0u);
    EXPECT_EQ(landing_strip(stacked, 900, 1092), 0u);
    EXPECT_EQ(landing_strip(stacked, 900, 1200), 1u);
    EXPECT_EQ(landing_strip(stacked, 900, 5000), 1u);
    EXPECT_EQ(landing_strip(stacked, nan, 500), std::nullopt);
}

TEST_F(Queries, TellSkyFromGround) {
    world.strips = {monitor(0, 0, 1920, 1080, 1040)};
    // The strip along the ground begins 56 px above it, 1040 - 56 = 984 included, and reaches down
    // over the taskbar.
    EXPECT_TRUE(is_along_ground(world, 900, 984));
    EXPECT_TRUE(is_along_ground(world, 900, 1080));
    EXPECT_FALSE(is_along_ground(world, 900, 983.9f));
    EXPECT_FALSE(is_along_ground(world, nan, 1000));
    // With the flag off the weather decides: Starfall takes the click, Snow does not. With it on
    // Snow takes it too, but a click along the ground is refused whatever the weather.
    EXPECT_TRUE(sky_takes_click(world, 900, 500, false, WeatherEffect::Starfall));
    EXPECT_FALSE(sky_takes_click(world, 900, 500, false, WeatherEffect::Snow));
    EXPECT_TRUE(sky_takes_click(world, 900, 500, true, WeatherEffect::Snow));
    EXPECT_FALSE(sky_takes_click(world, 900, 1000, true, WeatherEffect::Fireworks));
    EXPECT_FALSE(sky_takes_click(world, 900, nan, true, WeatherEffect::Fireworks));
}

TEST_F(Queries, SeeTheSnowThatNoWindowHides) {
    lay_snow(10);
    // The window reaches from 300 to 900 and down to 1079, so it hides the ground snow at x 500
    // but not at 100. Its own snow lies from 395 to 400, which is why 398 hits it; top_y is the
    // edge under the snow, not the top of the snow.
    add_window(7, 300, 400, 900, 1079, 5);
    EXPECT_EQ(snowy_surface_at(world, 100, 1075).kind, SurfaceKind::Ground);
    EXPECT_EQ(snowy_surface_at(world, 500, 1075).kind, SurfaceKind::None);
    const SurfaceSample top = snowy_surface_at(world, 500, 398);
    EXPECT_EQ(top.kind, SurfaceKind::WindowTop);
    EXPECT_EQ(top.handle, 7u);
    EXPECT_EQ(top.top_y, 400);
    world.strips[0].excluded = true;
    EXPECT_EQ(snowy_surface_at(world, 100, 1075).kind, SurfaceKind::None);
    EXPECT_EQ(snowy_surface_at(world, nan, nan).kind, SurfaceKind::None);

    // Nothing covers a taskbar, and below its top there is no window to take snow from.
    world.strips[0] = {.x1 = 1920, .y1 = 1120, .ground = 1080, .has_taskbar = true};
    EXPECT_EQ(snowy_surface_at(world, 500, 1072).kind, SurfaceKind::Ground);
    EXPECT_EQ(snowy_surface_at(world, 500, 1100).kind, SurfaceKind::None);

    // A dock in front does.
    world.covered = {{450, 1060, 550, 1080}};
    EXPECT_EQ(snowy_surface_at(world, 500, 1072).kind, SurfaceKind::None);
    EXPECT_EQ(snowy_surface_at(world, 400, 1072).kind, SurfaceKind::Ground);
}

TEST_F(Queries, ScoopingTakesABowlOutOfTheSnow) {
    lay_snow(10);
    world.ground_pile.blocked[199] = 1;
    // Columns are 3 px wide, so x 601 falls into column 200. Its blocked neighbour 199 must keep
    // its snow, while on the free side the bowl thins out until column 206 is untouched.
    const float taken = scoop_snow_at(world, SurfaceKind::Ground, 0, {200 * 3 + 1, 1070});
    const std::vector<float>& heights = world.ground_pile.heights;
    EXPECT_NEAR(heights[200], 1.8f, 1e-4f);
    EXPECT_NEAR(heights[205], 10 - 3.35f, 0.01f);
    EXPECT_EQ(heights[206], 10);
    EXPECT_EQ(heights[199], 10);
    float missing = 0;
    for (const float height : heights) missing += 10 - height;
    // The amount returned is an area: the height lost in all columns together times the column
    // width of 3 px.
    EXPECT_NEAR(taken, 3 * missing, 0.01f);
    EXPECT_TRUE(world.ground_pile.unsettled);
    // A window without a pile and a place that is no number both yield 0 instead of an access to a
    // missing column.
    EXPECT_EQ(scoop_snow_at(world, SurfaceKind::WindowTop, 99, {600, 400}), 0);
    EXPECT_EQ(scoop_snow_at(world, SurfaceKind::Ground, 0, {nan, 1070}), 0);

    // With 5 px of snow the surface can be hit 14 px above the ground but not 16, so the reach
    // goes beyond the snow itself. Two px below the ground is already outside.
    lay_snow(5);
    EXPECT_FALSE(surface_under_point(world, 900, 1080 - 16));
    EXPECT_TRUE(surface_under_point(world, 900, 1080 - 14));
    EXPECT_FALSE(surface_under_point(world, 900, 1082));
    // A thin layer counts as bare: 2.2 gives no depth at all, while 2.3 is reported as it is.
    lay_snow(2.2f);
    EXPECT_FALSE(snow_depth_at(world, 900, SurfaceKind::Ground, 0));
    lay_snow(2.3f);
    EXPECT_FLOAT_EQ(snow_depth_at(world, 900, SurfaceKind::Ground, 0)->depth, 2.3f);
}

TEST_F(Queries, ABubbleChangesSidesAtTheEdge) {
    const auto place = [](float x, float owner_x) {
        return fit_bubble(x, 500, owner_x, 0, 1920, 0, 1080, 16, 16, 14).x;
    };
    EXPECT_EQ(place(1000, 982), 1000);
    // The bubble sits 18 px right of its owner and would stick out, so it is mirrored to 1900 - 18
    // = 1882. With no offset there is nothing to mirror, and it is pushed in to 1920 - 16 = 1904.
    EXPECT_EQ(place(1918, 1900), 1882);
    EXPECT_EQ(place(1930, 1930), 1904);
    // The box is narrower than the bubble, so both edges cannot be kept; the left and upper one
    // win.
    EXPECT_EQ(fit_bubble(5, 5, 5, 0, 10, 0, 10, 16, 16, 14), (Vec2{16, 16}));
}

TEST_F(Queries, TheCampfireDividesTheGround) {
    world.campfire.enabled = true;
    world.campfire.x = 900;
    // The ground ends 14 px before the fire on either side. The last argument scales the result
    // but not the x passed in: (900 + 14) * 0.5 = 457 and 1920 * 0.5 = 960.
    EXPECT_EQ(ground_extent(world, 850, 1).x1, 886);
    EXPECT_EQ(ground_extent(world, 950, 0.5f).x0, 457);
    EXPECT_EQ(ground_extent(world, 950, 0.5f).x1, 960);
    EXPECT_TRUE(in_campfire(world, 930) && !in_campfire(world, 940));
    world.campfire.enabled = false;
    EXPECT_EQ(ground_extent(world, 850, 1).x1, 1920);
}

TEST_F(Queries, SignsAndLightsHangWhereTheyAreSeen) {
    world.strips = {monitor(0, 0, 960, 1080, 1080), monitor(960, 100, 1920, 1080, 1040)};
    world.covered = {{960, 100, 1920, 130}, {960, 1000, 1200, 1080}};
    const std::vector<SurfaceSpan> windows{{1, 200, 600, 150}, {2, 1200, 1700, 300}};
    // Lights hang 4 px under the window's upper edge, 150 + 4. Without a window they hang 10 px
    // below the top of the open part, which is 0 here and 130 under the bar once the first monitor
    // is excluded.
    EXPECT_EQ(light_string(world, windows).y, 154);
    EXPECT_EQ(light_string(world, {}).y, 10);
    EXPECT_EQ(open_sky(world), (Rect{0, 0, 960, 1080}));
    world.strips[0].excluded = true;
    EXPECT_EQ(light_string(world, windows).x0, 1218);
    EXPECT_EQ(light_string(world, {}).y, 140);
    // The bar across the whole top cuts the sky down to 130, while the cover in the lower corner,
    // only part of the width, leaves it as it is.
    EXPECT_EQ(open_sky(world), (Rect{960, 130, 1920, 1040}));

    // Beside a higher monitor they still hang on their own window, where nothing covers it.
    world.strips = {monitor(960, 400, 1920, 1480, 1480), monitor(0, 0, 960, 1080, 1080)};
    Pile& snow = world.window_piles.insert_or_assign(1, Pile::new_window(200, 150, 400, 1)).first->second;
    // Blocking columns 20 to 59 leaves a short stretch on the left and a longer one on the right.
    // The lights take the longer one, 18 px in from each end. When just the last 40 columns are
    // free, that is too little and the next window gets them.
    std::fill(snow.blocked.begin() + 20, snow.blocked.begin() + 60, 1);
    const LightString lights = light_string(world, windows);
    EXPECT_EQ(lights.y, 154);
    EXPECT_NEAR(lights.x0, 200 + 60 * Pile::column_width + 18, 0.1f);
    EXPECT_EQ(lights.x1, 582);
    std::fill(snow.blocked.begin(), snow.blocked.end() - 40, 1);
    EXPECT_EQ(light_string(world, windows).x0, 1218) << "on the next one";
}

TEST_F(Queries, RaisedSurfacesAreThoseInTheOpen) {
    const auto anchors = [&] {
        // The list starts with three blank spans, so the call has to replace old content and not
        // merely append to it.
        std::vector<SurfaceSpan> out(3);
        fairy_light_anchors(world, out);
        std::vector<WindowHandle> handles;
        for (const SurfaceSpan& span : out) handles.push_back(span.handle);
        return handles;
    };
    using Handles = std::vector<WindowHandle>;
    // Only 2 qualifies: 1 is 139 px wide, 3 has its edge 35 px above the ground where 2 has 36,
    // and 4 begins 47 px below the top of the screen.
    world.windows = {{1, 0, 500, 139, 700}, {2, 0, 1044, 200, 1070}, {3, 0, 1045, 200, 1070}, {4, 0, 47, 200, 90}};
    EXPECT_EQ(anchors(), Handles{2});

    // The upper edge of 2 is covered but for a bit near its left end.
    world.windows = {{1, 500, 300, 1000, 700}, {2, 400, 400, 1000, 600}};
    EXPECT_EQ(anchors(), (Handles{1, 2}));
    // The free part of the edge of 2 shrinks from 100 px to 80, which no longer suffices.
    world.windows[0].left = 480;
    EXPECT_EQ(anchors(), Handles{1});

    IceLedge ledge(-1000, 100, 300);
    ledge.id = -1000;
    ledge.x_min = 100;
    ledge.x_max = 131;
    ledge.y = 300;
    world.ice_ledges = {ledge};
    EXPECT_EQ(anchors(), Handles{1});
    world.ice_ledges[0].x_max = 132;
    // Ledges share the handle type with windows, so their negative id is cast. A span of 32 px is
    // enough for them, 31 is not.
    EXPECT_EQ(anchors(), (Handles{1, static_cast<WindowHandle>(int64_t{-1000})}));
    // Higher surfaces come first: at 200 the ledge passes the window at 300, which stood before it
    // at equal height.
    world.ice_ledges[0].y = 200;
    EXPECT_EQ(anchors().front(), static_cast<WindowHandle>(int64_t{-1000}));
}

TEST_F(Queries, ACrowdNeedsTwoFreeCompanions) {
    world.strips = {monitor(0, 0, 1000, 1080, 1080), monitor(1000, 0, 2000, 1080, 1080)};
    EXPECT_EQ(crowded_strip(world), std::nullopt);
    world.companions = std::vector<Pet>(3);
    world.companions[0].x = 1500;
    world.companions[1].x = 100;
    world.companions[2].x = 200;
    EXPECT_EQ(crowded_strip(world), 0u);
    // Two walk free on the first monitor besides the carried one. Once one of those is inactive,
    // the carried companion does not make up the number.
    world.companions[0].x = 500;
    world.companions[0].carried = true;
    EXPECT_EQ(crowded_strip(world), 0u);
    world.companions[1].active = false;
    EXPECT_EQ(crowded_strip(world), std::nullopt);
}
