#pragma once

#include "base/types.h"
#include "config/desktop_file.h"
#include "config/settings.h"
#include "world/companions/fox.h"
#include "world/companions/greeting.h"
#include "world/companions/pet.h"
#include "world/companions/pet_director.h"
#include "world/input/events.h"
#include "world/input/held_things.h"
#include "world/scenes/stage.h"
#include "world/strip.h"
#include "world/toys/desk_toys.h"
#include "world/toys/festive_tree.h"
#include "world/toys/ice_ledge.h"
#include "world/toys/loose_items.h"
#include "world/toys/slingshot.h"
#include "world/toys/snowball.h"
#include "world/toys/snowman.h"
#include "world/toys/treat.h"
#include "world/toys/tree_menu.h"
#include "world/visitors/bubble.h"
#include "world/visitors/fishing_spot.h"
#include "world/visitors/penguin.h"
#include "world/visitors/santa_visit.h"
#include "world/visitors/snowplow.h"
#include "world/visitors/train.h"
#include "world/visitors/yeti.h"
#include "world/weather/fairy_string.h"
#include "world/weather/fireworks.h"
#include "world/weather/foggy_glass.h"
#include "world/weather/frost.h"
#include "world/weather/icicles.h"
#include "world/weather/leaves.h"
#include "world/weather/night_sky.h"
#include "world/weather/particle.h"
#include "world/weather/pile.h"
#include "world/weather/rain.h"

#include <array>
#include <cstdint>
#include <limits>
#include <memory>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

// Who remembers the monitor that it chose last.
struct VisitorStrip {
    enum : size_t { Snowplow, Penguins, Train, Yeti, FishingSpot, Stage };
};

// The whole simulated desktop. Only the render thread touches it. Positions are world px of the overlay, y down, from
// the top left of the virtual screen; times are seconds.
struct World {
    // Screen and the size of figures.
    std::vector<MonitorStrip> strips;       // never empty: the primary one, then from left to right
    std::vector<MonitorStrip> home_strips;  // all monitors that built things belong to while some are away
    Pile ground_pile;                       // snow on the first strip's ground line or taskbar
    std::vector<Pile> strip_piles;          // of the other strips: entry i - 1 belongs to strip i; may be shorter
    bool first_pile_is_taskbar = false;
    bool layout_applied = false;  // the real monitors are known
    float world_width = 0;        // of the virtual screen, at least 64
    float world_height = 0;
    float character_scale = 1;                    // of companions, fox, visitors and toys, 0.85..2
    CharSize char_size_setting = CharSize::Auto;  // that it was made from
    std::array<size_t, 6> visitor_strips{};       // by `VisitorStrip`; may be too large after a monitor has gone
    float stage_margin = 0;                       // px kept free at the left of the stage
    float stage_end_margin = 0;                   // the same at its right

    // Clocks, date and the settings that it has to remember.
    double world_time = 0;       // sum of all ticks; stands still while paused
    float window_pass_time = 0;  // since the last look at the windows
    uint8_t tick_counter = 0;
    uint16_t local_hour = 12;
    uint16_t month = 0;  // 0 = not read yet
    uint16_t day = 0;
    uint64_t day_number = 0;  // since 1970-01-01
    bool golden_day = false;  // golden snow
    WeatherEffect weather_effect = WeatherEffect::Snow;
    bool snowball_toys_enabled = true;

    // Wind and what it carries.
    float gust = 0;                    // envelope of the gust, 0..1
    double wind_travel = 0;            // px that the air has moved
    float swirl_timer = 0;             // s of the snow globe's swirl left
    std::vector<Particle> particles;   // at most `most_particles`
    float gust_timer = 0;              // s until a gust lifts resting leaves
    std::vector<RainDrip> rain_drips;  // at most 40
    std::vector<FallingDrop> falling_drops;
    std::vector<Ripple> ripples;
    float lightning_flash = 0;  // 0..0.85
    float lightning_timer = 6;
    bool lightning_double = false;  // a second flash is due
    std::vector<Vec2> bolt_points;  // top first
    std::vector<ShootingStar> shooting_stars;
    float shooting_star_timer = 8;
    NightSky night_sky;
    FireworksShow fireworks_show;

    // Windows and what lies on them.
    std::vector<WindowRect> windows;            // of the last look, topmost first
    std::vector<WindowRect> visible_windows;    // those of them that nearer ones don't hide altogether
    bool covers_known = false;                  // none has moved since it was found out what they hide
    std::optional<WindowHandle> active_window;  // given before each tick
    std::unordered_map<WindowHandle, Pile> window_piles;
    std::unordered_map<WindowHandle, Rect> window_last_rects;
    std::unordered_set<WindowHandle> seen_windows;
    std::vector<RememberedSnow> remembered_snow;                               // at most 12, oldest first
    std::unordered_map<WindowHandle, std::vector<RestingLeaf>> window_leaves;  // at most 20 each
    std::unordered_map<WindowHandle, std::vector<WindowSpot>> window_spots;    // at most 36 each
    bool window_piles_enabled = false;  // window snow was wanted in the last tick
    float pile_clear_timer = 0;         // s left of the fade of snow on windows, icons and taskbar
    bool pile_clear_forced = false;     // it goes on although window snow is wanted
    IcicleField icicle_field;

    // Ground, icons, glass.
    std::vector<RestingLeaf> ground_leaves;  // at most 220, oldest first
    float icon_band = 240;                   // px of the desktop icons' columns at the left; 0 = no icons
    float icon_band_timer = 0;
    float icon_rect_timer = 0;
    std::vector<Rect> icon_rects;    // at most 512
    std::vector<IconCap> icon_caps;  // in the same order
    FrostCorners frost_corners{0, 0};
    FoggyGlass foggy_glass;
    std::array<float, 5> stillness_time{};  // s that fox, companions 0 to 2 and penguin leader stood still
    std::array<float, 5> stillness_x{};
    float blow_off_budget = 0;         // clumps that gusts may still blow off window tops
    std::vector<IceLedge> ice_ledges;  // at most 10
    int64_t next_ledge_id = -1000;     // counts down

    // Crumbs, prints, thoughts.
    std::vector<WandSparkle> wand_sparkles;            // makers stop at 120
    std::vector<SnowballFragment> snowball_fragments;  // at most 128
    std::vector<KnockedOrnament> knocked_ornaments;    // at most 6
    std::vector<SnowLump> snow_lumps;                  // at most 6
    std::vector<Footprint> footprints;                 // at most 140
    float footprint_timer = 0;
    std::vector<Bubble> bubbles;  // not the yeti's

    // Snowballs and snowmen.
    std::vector<Snowball> snowballs;  // oldest first, about 26
    uint32_t next_snowball_id = 1;
    std::vector<LooseItem> loose_items;                 // at most 9
    std::unordered_map<uint32_t, float> snowman_looks;  // by base: s since the snowman was last disturbed
    uint32_t snowman_style_counter = 0;                 // seeds hats and colours
    std::vector<SnowmanHopBuild> hop_builds;            // sent snowmen on their way
    std::optional<AutoSnowmanBuild> auto_build;         // the one that builds itself
    float auto_snowman_timer = 0;
    std::vector<SnowmanHit> snowman_hits;
    std::vector<Snowball> stolen_heads;  // as they were when the fox took them
    std::vector<SnowmanWobble> snowman_wobbles;
    std::vector<SavedSnowman> stashed_snowmen;  // put away while it doesn't snow
    FoxBall fox_ball;

    // Trees, and all that is saved of what the user has built.
    std::vector<FestiveTree> festive_trees;  // at most 3, oldest first
    uint32_t next_tree_id = 1;
    TreeMenu tree_menu;
    uint32_t tree_melody_index = 0;  // next look of "Surprise me", 0..6
    FairyString fairy_string;
    std::optional<SavedDesktop> pending_desktop;  // waits for the windows; nothing is saved until it is restored
    std::optional<SavedDesktop> known_desktop;    // in the file; once it writes, the writer knows better
    bool desktop_touched = false;                 // by the user, whose changes are saved whatever the file holds
    bool desktop_changed = false;
    float desktop_save_timer = 0;
    uint64_t desktop_hash = 0;  // of what was built, as it was found or saved
    float desktop_hash_timer = 0;
    uint64_t santa_called_at = 0;  // UNIX seconds, 0 = never
    float santa_timer = 2700;      // s until he comes by himself

    // Toys.
    Slingshot slingshot;
    Campfire campfire;
    std::array<CampfireGuest, 3> campfire_guests;  // companions 0 to 2
    CocoaToy cocoa_mug;
    FishingSpot fishing_spot;  // the ice-fishing visit
    LaserDot laser_dot;
    float red_dot_catch_cooldown = 0;
    std::vector<TossedTreat> treats;  // at most 6, oldest first
    uint32_t next_treat_id = 1;
    FocusTimer focus;

    // Characters. The list of companions is made anew by `apply_settings`: test indices before use.
    std::vector<Pet> companions;  // 1 to 3, the user's choice first
    PetDirector pet_director;
    Fox fox;
    FoxPlans fox_plans;
    SceneDirector scene_director;
    Penguin penguin_leader;
    Snowplow snowplow;
    Train train;
    Yeti yeti;
    SantaVisit santa_visit;

    // When visitors and daily moments come.
    float visit_countdown = 900;
    float plow_cooldown = 0;
    bool plow_next = false;  // with both visitors chosen: whose turn it is
    float ambient_timer = 0;
    uint8_t ambient_counter = 0;
    float coach_race_countdown = 600;
    uint64_t pets_morning_day = 0;  // day of the last morning routine
    uint64_t fox_morning_day = 0;

    // Greeting, welcome back, the user.
    Greeting greeting;
    WelcomeBack welcome;
    bool user_present = false;  // these three are given before each tick
    float user_activity = 0;    // 0..1
    float music_level = 0;      // 0..1

    // Pointer and what it holds; figures and toys have flags of their own, `anything_held` asks them all.
    Vec2 prev_cursor{std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::quiet_NaN()};
    float pointer_vx = 0;  // smoothed, px/s
    float pointer_vy = 0;
    float pointer_speed = 0;
    HeldThings held;

    // Tips.
    std::optional<Tip> tip;
    uint32_t tips_shown = 0;  // a bit for each
    float tip_cooldown = 8;
    std::vector<Rect> covered;  // by docks and the settings panel: nothing hangs, stands or can be read there

    // What the render thread takes after the tick.
    std::vector<SoundCue> sound_cues;
    std::optional<UiRequest> pending_request;
    bool greeting_done = false;
    bool slingshot_dismissed = false;  // a right click put it away
    uint32_t snowmen_built = 0;        // in the order of `Settings::play_stats`
    uint32_t targets_hit = 0;
    uint32_t throws_count = 0;
    uint32_t decorations_count = 0;
    uint32_t fox_happy_count = 0;
    uint32_t tips_new = 0;

    World(float width, float height, const Settings& settings);
    World(const World&) = delete;
    World& operator=(const World&) = delete;

    void resize(float width, float height);

    // One step of everything. `windows` are all visible ones, topmost first; the pointer may be anywhere.
    void update(float dt, const std::vector<WindowRect>& windows, bool taskbar_present, float taskbar_top,
                float pointer_x, float pointer_y, const Settings& settings);
    void update_characters(float dt, const std::vector<SurfaceSpan>& window_tops, float pointer_x, float pointer_y,
                           const Settings& settings);
};

// How lively the world is: 0 draws every frame, 2 may stand still.
struct WorldPace {
    uint8_t level = 0;
    uint64_t period_ms = 0;
};

void set_monitor_layout(World& world, std::vector<MonitorStrip> strips);

// After a change of the display: everything moves by the shift in new px, `ratio` is old scale / new scale.
void remap_world(World& world, float dx, float dy, float ratio, float width, float height);

void set_weather(World& world, WeatherEffect effect);
void apply_settings(World& world, const Settings& settings);
float character_scale_for(const World& world, CharSize size);

// A scene ends when that changes the figures: it has measured its stage in the old ones.
void set_character_size(World& world, CharSize size);
void set_local_date(World& world, uint16_t year, uint16_t month, uint16_t day);

// From 22 to 6 o'clock.
bool is_night(const World& world);
void set_local_time(World& world, uint16_t year, uint16_t month, uint16_t day, uint16_t hour, uint16_t minute,
                    uint16_t second);
WorldPace world_pace(const World& world, const Settings& settings, uint64_t period_ms);

// Whether a visitor is out, the yeti too.
bool any_visitor_out(const World& world);
