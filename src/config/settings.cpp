/*
 * Applies whole looks to the settings, resets them, and derives the wind speed and the motion
 * choice from several fields. The presets live in a table indexed by the enumerator; Cozy and
 * Romantic also set a season and toys. The cozy showcase builds on the Cozy preset and adds
 * companions and sounds.
 */
#include "config/settings.h"

#include "base/num.h"

#include <cmath>
#include <utility>

namespace {

struct Look {
    float amount;
    float size;
    float speed;
    float wind;
    float opacity;
};

// By preset; Custom is whatever the user has set.
constexpr std::array<Look, 5> preset_looks{{
    {0.45f, 0.50f, 0.42f, 0.12f, 1.00f},  // Gentle
    {0.68f, 0.56f, 0.68f, 0.65f, 1.00f},  // Windy
    {1.00f, 0.72f, 0.92f, 0.90f, 1.00f},  // Blizzard
    {0.42f, 0.52f, 0.36f, 0.06f, 0.92f},  // Cozy
    {0.54f, 0.60f, 0.38f, 0.22f, 0.90f},  // Romantic
}};

// By species.
constexpr std::array<Accessory, species_count> cozy_wardrobe = std::to_array<Accessory>({
    Accessory::Scarf,
    Accessory::Bowtie,
    Accessory::Santa,
    Accessory::Glasses,
    Accessory::Flowers,
    Accessory::Scarf,
    Accessory::Bowtie,
    Accessory::Santa,
    Accessory::Glasses,
    Accessory::Hood,
    Accessory::Crown,
});

}  // namespace

void Settings::set_preset(Preset chosen) {
    preset = chosen;
    const auto index = static_cast<size_t>(chosen);
    // Custom has the number 5 and the table five rows, so it ends here with only the preset
    // stored. A new preset needs its row at the same place as its enumerator, before Custom.
    if (index >= preset_looks.size()) return;

    const Look& look = preset_looks[index];
    amount = look.amount;
    size = look.size;
    speed = look.speed;
    wind = look.wind;
    opacity = look.opacity;

    if (chosen == Preset::Cozy) {
        season = WeatherEffect::Snow;
        for (const auto toy : {&Settings::fairy_lights, &Settings::campfire_on, &Settings::cocoa_mug_on,
                               &Settings::frosty_corners, &Settings::icicles, &Settings::fox_on}) {
            this->*toy = true;
        }
    } else if (chosen == Preset::Romantic) {
        // Of the toys that Cozy switches on, only the campfire goes out; the others stay as they
        // were.
        season = WeatherEffect::Sakura;
        fairy_lights = true;
        campfire_on = false;
        winter_wand = true;
    }
}

void Settings::apply_cozy_winter() {
    set_preset(Preset::Cozy);
    for (const auto part : {&Settings::enabled, &Settings::sound_fx, &Settings::yeti_on, &Settings::story_mode,
                            &Settings::cute_pet_on, &Settings::slingshot_on}) {
        this->*part = true;
    }
    pet_friends = 2;
    cute_pet_wardrobe = cozy_wardrobe;
}

void Settings::reset_keep_personal() {
    Settings fresh;
    // Moves each listed member into a fresh object, which then replaces this one. A new field
    // falls back to its start value unless it is listed here.
    const auto keep = [&](auto... members) { ((fresh.*members = std::move(this->*members)), ...); };
    keep(&Settings::excluded_apps, &Settings::orig_wallpaper, &Settings::orig_wallpaper_mon,
         &Settings::orig_wallpaper_pos, &Settings::wallpaper_idx, &Settings::last_gift_day,
         &Settings::last_update_check, &Settings::first_run_done, &Settings::panel_more_weather,
         &Settings::panel_more_toys, &Settings::panel_more_settings, &Settings::wish_text, &Settings::santa_name,
         &Settings::play_stats, &Settings::tips_seen);
    // State of the running program, which a reset must not forget. `day_look` is left out on
    // purpose of the list's effect: after a reset at night no old look returns in the morning.
    keep(&Settings::low_power, &Settings::auto_paused, &Settings::system_reduce_motion, &Settings::only_for_this_run);
    *this = std::move(fresh);
}

float Settings::wind_speed_px() const {
    // NaN would pass through the arithmetic below, so a wind that is not finite counts as the
    // start value.
    const float w = std::isfinite(wind) ? clamp_to(wind, -1.0f, 1.0f) : 0.12f;
    switch (wind_style) {
        case WindStyle::Calm:
            return w * 150.0f * 0.18f;
        // Runs from 145 at wind 0 to 205 at either end: -0.5 gives -175, but -0.01 still gives
        // +145.6.
        case WindStyle::Blizzard:
            // Always a storm, blowing to the right when the slider stands near the middle.
            return (w < -0.02f ? -1.0f : 1.0f) * (std::fabs(w) * 60.0f + 145.0f);
        case WindStyle::Breeze:
        case WindStyle::Gusty:
            break;
    }
    // Breeze and Gusty share this base speed; a wind of 0.12 gives 18.
    return w * 150.0f;
}

bool Settings::reduced_motion() const {
    // The desktop's wish counts only in Auto; On and Off both overrule it.
    return reduce_motion == ReduceMotion::On || (reduce_motion == ReduceMotion::Auto && system_reduce_motion);
}
