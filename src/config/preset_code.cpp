/*
 * Turns a look into one line of text and back: prefix, season name in upper case, then one whole
 * percentage for each slider, joined by colons. Both directions walk the same slider table, so
 * reordering it would make codes already shared read wrongly. Import refuses a text of the wrong
 * shape before it touches the settings; after that it forgives bad values one by one.
 */
#include "config/preset_code.h"

#include "base/num.h"
#include "base/utf8.h"
#include "config/text_values.h"
#include "config/weather.h"

#include <algorithm>

namespace {

constexpr std::string_view prefix = "QUILLABY1:";

struct Slider {
    float Settings::*member;
    float low;
    float high;
};

// In the order of the code, each as a percentage.
constexpr std::array<Slider, 5> sliders{{
    {&Settings::amount, 0.0f, 1.0f},
    {&Settings::size, 0.1f, 1.0f},
    {&Settings::speed, 0.1f, 1.0f},
    {&Settings::wind, -1.0f, 1.0f},
    {&Settings::opacity, 0.15f, 1.0f},
}};

// The position in weather_table serves as the enumerator, so the table must keep the order of
// WeatherEffect. An unknown name gives Snow.
WeatherEffect season_from(std::string_view name) {
    const std::string lower = ascii_lower(name);
    const auto found = std::find_if(weather_table.begin(), weather_table.end(),
                                    [&](const WeatherTraits& weather) { return ascii_lower(weather.name) == lower; });
    const bool known = found != weather_table.end();
    return known ? static_cast<WeatherEffect>(found - weather_table.begin()) : WeatherEffect::Snow;
}

}  // namespace

std::string preset_code_export(const Settings& settings) {
    std::string code(prefix);
    code += ascii_upper(traits_of(settings.season).name);
    for (const Slider& slider : sliders) {
        code += ':';
        code += std::to_string(to_whole<int32_t>(std::round(settings.*slider.member * 100.0f)));
    }
    return code;
}

bool preset_code_import(Settings& settings, std::string_view code) {
    code = trimmed(code);
    if (!code.starts_with(prefix)) return false;
    const auto parts = split(code.substr(prefix.size()), ':');
    if (parts.size() != 1 + sliders.size()) return false;

    settings.season = season_from(parts[0]);
    for (size_t i = 0; i < sliders.size(); ++i) {
        const Slider& slider = sliders[i];
        const auto percent = parse_number<float>(parts[i + 1]);
        // A part that is no number leaves its slider as it was. Others are pulled into range: an
        // opacity of 5 becomes 0.15.
        if (percent) settings.*slider.member = clamp_to(*percent / 100.0f, slider.low, slider.high);
    }
    settings.preset = Preset::Custom;
    return true;
}
