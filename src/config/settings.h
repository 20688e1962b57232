#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// What the user can choose. The numbers are used everywhere, the words stand in settings.ini.

enum class WeatherEffect : uint8_t { Snow, Fireworks, Rain, Sakura, Autumn, Aurora, Starfall, Fireflies };
inline constexpr int weather_count = 8;
enum class Preset : uint8_t { Gentle, Windy, Blizzard, Cozy, Romantic, Custom };
enum class WindStyle : uint8_t { Calm, Breeze, Gusty, Blizzard };
enum class Accessory : uint8_t { None, Santa, Scarf, Glasses, Antlers, Crown, Hood, Bowtie, Flowers };
enum class VisitorMode : uint8_t { Off, Penguins, Snowplow, Both };
enum class VisitFrequency : uint8_t { EveryMinute, Every5Minutes, Every15Minutes };
enum class CharSize : uint8_t { Small, Normal, Large, Auto };
enum class SantaVisits : uint8_t { Off, December, Always };
enum class ScreensMode : uint8_t { All, Main, Choose };

// Off is not 0: compare with an enumerator.
enum class ReduceMotion : uint8_t { Auto, On, Off };

enum class Species : uint8_t {
    Penguin,
    SnowFox,
    Kitten,
    ShibaPup,
    Bunny,
    PolarBear,
    Reindeer,
    Hedgehog,
    MintDragon,
    Duckling,
    HarpSeal,
};
inline constexpr int species_count = 11;

// The picture that a monitor showed before the program changed it.
struct MonitorWallpaper {
    std::string monitor;
    std::string path;

    friend bool operator==(const MonitorWallpaper&, const MonitorWallpaper&) = default;
};

// What the cozy evening look replaces.
struct DayLook {
    WeatherEffect season{};
    Preset preset{};
    float amount = 0;
    float size = 0;
    float speed = 0;
    float wind = 0;
    float opacity = 0;
    bool fairy_lights = false;
    bool campfire_on = false;
    bool cocoa_mug_on = false;
    bool frosty_corners = false;
    bool icicles = false;
    bool fox_on = false;

    friend bool operator==(const DayLook&, const DayLook&) = default;
};

// The fields stand in the order of settings.ini, each under its own name. Reader and writer keep the ranges; who uses
// an index guards it as well.
struct Settings {
    bool enabled = true;                         // all effects
    WeatherEffect season = WeatherEffect::Snow;  // weather shown
    Preset preset = Preset::Gentle;              // look chosen last
    float amount = 0.45f;                        // how much falls, 0..1
    float size = 0.5f;                           // of the particles, 0.1..1
    float speed = 0.42f;                         // of their fall, 0.1..1
    float wind = 0.12f;                          // -1..1, negative blows left
    float opacity = 1.0f;                        // of the whole overlay, 0.15..1; the presenter's matter
    bool pile_on_windows = true;                 // snow on window tops
    bool snow_on_icons = false;                  // caps on desktop icons
    bool avoid_cursor = true;                    // weather swirls round the pointer
    bool roll_snowballs = true;                  // snowballs and snowmen; only together with pile_on_windows
    bool frosty_corners = true;                  // frost, in Snow
    bool icicles = true;                         // in Snow
    bool fireworks = false;                      // in any season
    bool lightning = true;                       // in Rain
    bool fox_on = true;                          // the desktop fox
    bool slingshot_on = false;                   // the toy; the world may put it away
    bool fairy_lights = false;
    bool sound_fx = false;          // one-shot sounds
    float sfx_volume = 0.25f;       // 0..1
    bool ambience_on = false;       // sound of the weather
    float ambience_volume = 0.25f;  // 0..1
    bool pause_fullscreen = true;   // pause under a full-screen program
    bool pause_excluded = true;     // pause for the listed programs
    bool campfire_on = false;
    bool cocoa_mug_on = false;
    bool winter_wand = false;                                  // the pointer leaves sparkles
    bool laser_on = false;                                     // a red dot for the companions
    bool music_sync = false;                                   // figures pulse with the sound that plays
    bool auto_weather = false;                                 // follow the local weather
    bool auto_sunset = false;                                  // a cozy look from 18 to 6 o'clock
    bool ice_brush_on = false;                                 // draw ice ledges
    bool foggy_glass_on = false;                               // film of condensation
    bool yeti_on = false;                                      // the frost yeti may visit
    bool story_mode = true;                                    // companions act out stories
    bool cute_pet_on = true;                                   // companions are shown
    uint8_t cute_pet_idx = 0;                                  // species of the first companion, 0..10
    uint8_t pet_friends = 0;                                   // further companions, 0..2
    Accessory accessory = Accessory::None;                     // outfit of the fox, and of companions without their own
    std::array<Accessory, species_count> cute_pet_wardrobe{};  // outfit of each species
    VisitorMode visitor = VisitorMode::Both;                   // who visits by itself
    VisitFrequency visit_freq = VisitFrequency::Every15Minutes;
    CharSize char_size = CharSize::Auto;                  // of companions and toys
    bool launch_at_startup = false;                       // at start the desktop's autostart entry decides
    std::string orig_wallpaper;                           // the user's own picture, a path
    std::array<uint32_t, weather_count> wallpaper_idx{};  // the NEXT picture of each season
    uint64_t last_gift_day = 0;                           // local day number of Santa's last daily gift
    bool first_run_done = false;                          // the user has been greeted
    bool panel_more_weather = false;                      // the "More" parts of the panel's tabs are open
    bool panel_more_toys = false;
    bool panel_more_settings = false;
    bool snow_behind_windows = false;  // windows hide the weather
    bool keep_active_clear = false;    // no snow over the active window
    bool golden_snow = true;           // golden flakes on lucky days
    WindStyle wind_style = WindStyle::Breeze;
    std::string wish_text;                             // wish for Santa, at most 60 characters
    SantaVisits santa_visits = SantaVisits::December;  // when he comes by himself
    std::string santa_name;                            // name in letters, at most 24 characters

    // Snowmen built, bells rung, snowballs thrown, tree decorations, fox pets, days in a row, last day of use.
    std::array<uint32_t, 7> play_stats{};

    uint32_t tips_seen = 0;                  // a bit for each tip
    bool auto_update_check = true;           // once a week
    uint64_t last_update_check = 0;          // UNIX seconds of the last completed one
    ScreensMode screens = ScreensMode::All;  // monitors with effects
    std::vector<std::string> screens_off;    // labels of those switched off in Choose, at most 16
    ReduceMotion reduce_motion = ReduceMotion::Auto;
    float drift_depth = 1.0f;                   // factor on the depth of piles, 0.5..1.6
    uint8_t fox_visit_mins = 0;                 // 0 the fox stays, else it visits every 10, 20 or 40 minutes
    std::string pause_hotkey = "Ctrl+Alt+P";    // on/off shortcut, the text of a `Hotkey`
    std::optional<int32_t> orig_wallpaper_pos;  // remembered picture position 0..5
    std::vector<MonitorWallpaper> orig_wallpaper_mon;

    // Lower-case program names or words of titles; kept in excluded_apps.txt.
    std::vector<std::string> excluded_apps{"obs", "zoom", "teams-for-linux", "kdenlive"};

    // Of this run only, in no file.
    bool low_power = false;             // on battery, or saving it
    bool auto_paused = false;           // held by a full-screen or listed program
    bool system_reduce_motion = false;  // the desktop's animations are off
    bool only_for_this_run = false;     // a trial, which leaves the user's files alone
    std::optional<DayLook> day_look;    // comes back in the morning; the file has it all night

    // Stores the preset and its values; Custom changes nothing else.
    void set_preset(Preset preset);

    // The large bundle of the cozy showcase.
    void apply_cozy_winter();

    // Start values for all but the personal fields and those of this run.
    void reset_keep_personal();

    // World px/s, signed.
    float wind_speed_px() const;

    bool reduced_motion() const;

    friend bool operator==(const Settings&, const Settings&) = default;
};
