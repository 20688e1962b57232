/*
 * Turns the text of a settings file into Settings and back, both by way of one table of fields.
 * parse_settings hands each line to a Reader, which cleans it, finds the field by its key and lets
 * the field's `read` change the settings; settings_text walks the same table and calls each
 * `write`. Both directions have to agree, so that a written text reads back as the same text. The
 * table's order counts too: the Reader's marks go by position in it, and they show where a text
 * breaks off.
 */
#include "base/num.h"
#include "base/utf8.h"
#include "config/hotkey.h"
#include "config/settings_file.h"
#include "config/text_values.h"

#include <algorithm>
#include <functional>
#include <limits>
#include <span>

// settings.ini as a text: one "key=value" line for each setting, in the order of the table below.

namespace {

// One spelling of a value. Spellings must be in lower case, because value_of lowers the text
// before it compares.
template <typename Value>
struct Word {
    std::string_view word;
    Value value;
};

// clang-format off

// Each value's first word is the one written.
constexpr Word<WeatherEffect> season_words[]{
    {"winter", WeatherEffect::Snow},
    {"fireworks", WeatherEffect::Fireworks},
    {"rain", WeatherEffect::Rain},
    {"sakura", WeatherEffect::Sakura}, {"cherry", WeatherEffect::Sakura}, {"blossom", WeatherEffect::Sakura},
    {"autumn", WeatherEffect::Autumn}, {"leaves", WeatherEffect::Autumn},
    {"aurora", WeatherEffect::Aurora},
    {"starfall", WeatherEffect::Starfall}, {"meteors", WeatherEffect::Starfall},
    {"fireflies", WeatherEffect::Fireflies},
};
// Stops the build when a weather is added at the end of the enum without a word here. It would
// otherwise be written as "winter" and come back as snow.
static_assert(std::rbegin(season_words)->value == static_cast<WeatherEffect>(weather_count - 1));
constexpr Word<Preset> preset_words[]{
    {"gentle", Preset::Gentle}, {"windy", Preset::Windy}, {"blizzard", Preset::Blizzard},
    {"cozy", Preset::Cozy}, {"romantic", Preset::Romantic}, {"custom", Preset::Custom},
};
// The wardrobe joins these words with commas, so none may contain one.
constexpr Word<Accessory> accessory_words[]{
    {"none", Accessory::None},
    {"santa", Accessory::Santa}, {"santahat", Accessory::Santa}, {"santa_hat", Accessory::Santa},
    {"scarf", Accessory::Scarf}, {"cozyscarf", Accessory::Scarf}, {"cozy_scarf", Accessory::Scarf},
    {"knit_scarf", Accessory::Scarf},
    {"glasses", Accessory::Glasses},
    {"antlers", Accessory::Antlers},
    {"crown", Accessory::Crown}, {"tinycrown", Accessory::Crown}, {"tiny_crown", Accessory::Crown},
    {"hood", Accessory::Hood}, {"duck_hood", Accessory::Hood}, {"raincoathood", Accessory::Hood},
    {"raincoat_hood", Accessory::Hood},
    {"bowtie", Accessory::Bowtie}, {"roundbowtie", Accessory::Bowtie}, {"round_bowtie", Accessory::Bowtie},
    {"flowers", Accessory::Flowers}, {"flowerwreath", Accessory::Flowers}, {"flower_wreath", Accessory::Flowers},
    {"flower_crown", Accessory::Flowers},
};
constexpr Word<VisitorMode> visitor_words[]{
    {"off", VisitorMode::Off}, {"penguins", VisitorMode::Penguins},
    {"snowplow", VisitorMode::Snowplow}, {"snowplough", VisitorMode::Snowplow}, {"both", VisitorMode::Both},
};
constexpr Word<VisitFrequency> frequency_words[]{
    {"1m", VisitFrequency::EveryMinute}, {"1", VisitFrequency::EveryMinute},
    {"every_minute", VisitFrequency::EveryMinute},
    {"5m", VisitFrequency::Every5Minutes}, {"5", VisitFrequency::Every5Minutes},
    {"every_5min", VisitFrequency::Every5Minutes},
    {"15m", VisitFrequency::Every15Minutes},
};
constexpr Word<CharSize> size_words[]{
    {"small", CharSize::Small}, {"normal", CharSize::Normal}, {"large", CharSize::Large}, {"auto", CharSize::Auto},
};
constexpr Word<WindStyle> wind_words[]{
    {"calm", WindStyle::Calm}, {"breeze", WindStyle::Breeze}, {"gusty", WindStyle::Gusty},
    {"gusts", WindStyle::Gusty}, {"blizzard", WindStyle::Blizzard},
};
constexpr Word<SantaVisits> santa_words[]{
    {"off", SantaVisits::Off}, {"december", SantaVisits::December},
    {"always", SantaVisits::Always}, {"any", SantaVisits::Always}, {"anytime", SantaVisits::Always},
};
constexpr Word<ScreensMode> screens_words[]{
    {"all", ScreensMode::All}, {"main", ScreensMode::Main}, {"choose", ScreensMode::Choose},
};
// Only these words count. Unlike at a flag, "yes" is unknown here and gives the default, Auto.
constexpr Word<ReduceMotion> motion_words[]{
    {"auto", ReduceMotion::Auto}, {"on", ReduceMotion::On}, {"1", ReduceMotion::On},
    {"off", ReduceMotion::Off}, {"0", ReduceMotion::Off},
};

// clang-format on

constexpr uint32_t most_play_stat = 100'000'000;
// Labels beyond this many are dropped when a line is read.
constexpr size_t most_screens_off = 16;

// What a key stands for. `read` leaves the setting alone when the value says nothing; a key without `write` has its
// lines at the end of the file.
struct Field {
    std::string_view key;
    std::function<void(Settings&, std::string_view value)> read;
    // The result goes behind the '=' as it is, so it must hold neither a line break nor a NUL, and
    // `read` must get the same setting back from it.
    std::function<std::string(const Settings&)> write;
};

// Blanks around the text and its case don't matter. An empty or unknown text gives `otherwise`, as
// no list has an empty word.
template <typename Value>
Value value_of(std::span<const Word<Value>> words, std::string_view text, Value otherwise) {
    const std::string lower = ascii_lower(trimmed(text));
    const auto found = std::ranges::find(words, lower, &Word<Value>::word);
    return found == words.end() ? otherwise : found->value;
}

// The search goes from the front, which is why the first word of a value is the one written. A
// value without a word gets the first word of the whole list, so the text stays readable.
template <typename Value>
std::string word_of(std::span<const Word<Value>> words, Value value) {
    const auto found = std::ranges::find(words, value, &Word<Value>::value);
    return std::string(found == words.end() ? words.front().word : found->word);
}

template <typename Number>
std::string join_numbers(const Number& numbers) {
    std::string text;
    // Each number adds at least one digit, so an empty text surely means the first one: 7, 0 and 3
    // become "7,0,3".
    for (const auto number : numbers) text += (text.empty() ? "" : ",") + std::to_string(number);
    return text;
}

// Reads eight words in any case; another value, such as "maybe", changes nothing.
Field flag(std::string_view key, bool Settings::*member) {
    const auto read = [member](Settings& settings, std::string_view value) {
        const std::string word = ascii_lower(value);
        if (word == "1" || word == "on" || word == "yes" || word == "true") settings.*member = true;
        if (word == "0" || word == "off" || word == "no" || word == "false") settings.*member = false;
    };
    return {key, read, [member](const Settings& settings) { return settings.*member ? "1" : "0"; }};
}

// On unless the value clearly says off.
Field flag_on_in_doubt(std::string_view key, bool Settings::*member) {
    // The key and the way of writing are those of a plain flag. Only reading is replaced, and it
    // sets the switch whatever the value is.
    Field field = flag(key, member);
    field.read = [member](Settings& settings, std::string_view value) {
        const std::string word = ascii_lower(value);
        settings.*member = word != "0" && word != "false";
    };
    return field;
}

// A number outside the range is cut to it rather than refused: with 0.1 to 1, a speed of 3 becomes
// 1.
Field fraction(std::string_view key, float Settings::*member, float low, float high, int digits = 3) {
    const auto read = [=](Settings& settings, std::string_view value) {
        if (const auto number = parse_number<float>(value)) settings.*member = clamp_to(*number, low, high);
    };
    // Worked out once, when the table is built, and copied into the function below.
    const float usual = Settings().*member;
    const auto write = [=](const Settings& settings) {
        // NaN has no place in a range and infinity would end up at its edge, so both are written
        // as the default.
        const float value = std::isfinite(settings.*member) ? settings.*member : usual;
        return format_decimal(clamp_to(value, low, high), digits);
    };
    return {key, read, write};
}

// An unknown word sets the default, even after a good line: "season=rain" followed by "season=fog"
// ends with snow.
template <typename Value, size_t count>
Field choice(std::string_view key, Value Settings::*member, const Word<Value> (&words)[count]) {
    // The functions keep only this view, not the words, so the array has to live as long as the
    // table. The constants above do.
    const std::span<const Word<Value>> all = words;
    const Value usual = Settings().*member;
    return {key, [=](Settings& settings, std::string_view value) { settings.*member = value_of(all, value, usual); },
            [=](const Settings& settings) { return word_of(all, settings.*member); }};
}

// A small number, cut to 0..most.
Field small_number(std::string_view key, uint8_t Settings::*member, uint8_t most) {
    const auto read = [=](Settings& settings, std::string_view value) {
        // Read as a wide number, so that 300 can be cut to `most` instead of failing to fit into
        // eight bits, and -5 becomes 0.
        const auto number = parse_number<int64_t>(value);
        if (number) settings.*member = static_cast<uint8_t>(std::clamp<int64_t>(*number, 0, most));
    };
    // The setting may have been changed in memory since it was read, so it is cut here as well.
    return {key, read, [=](const Settings& settings) { return std::to_string(std::min(settings.*member, most)); }};
}

// A counter; `reset` tells whether a broken value makes it 0.
template <typename Number>
Field counter(std::string_view key, Number Settings::*member, bool reset) {
    const auto read = [=](Settings& settings, std::string_view value) {
        const auto number = parse_number<Number>(value);
        // "tips_seen=abc" gives 0, while "last_gift_day=abc" leaves the day as it was.
        if (number || reset) settings.*member = number.value_or(0);
    };
    return {key, read, [=](const Settings& settings) { return std::to_string(settings.*member); }};
}

template <size_t count>
Field counters(std::string_view key, std::array<uint32_t, count> Settings::*member, uint32_t most) {
    const auto read = [=](Settings& settings, std::string_view value) {
        const auto pieces = split(value, ',');
        // Goes by the places of the array, not of the text: missing or broken pieces become 0 and
        // surplus ones are ignored. "5,x" gives 5 and then zeros.
        for (size_t i = 0; i < count; ++i) {
            const auto number = i < pieces.size() ? parse_number<uint32_t>(trimmed(pieces[i])) : std::nullopt;
            (settings.*member)[i] = std::min(number.value_or(0), most);
        }
    };
    return {key, read, [=](const Settings& settings) { return join_numbers(settings.*member); }};
}

using Clean = std::string (*)(std::string_view);

// Cleans in both directions, because a text set in memory hasn't passed through `read` and could
// otherwise bring a line break into the file. `clean` must leave its own result unchanged, or the
// text would differ after each round.
Field user_text(std::string_view key, std::string Settings::*member, Clean clean) {
    return {key, [=](Settings& settings, std::string_view value) { settings.*member = clean(value); },
            [=](const Settings& settings) { return clean(settings.*member); }};
}

void read_wardrobe(Settings& settings, std::string_view value) {
    const auto pieces = split(value, ',');
    for (size_t i = 0; i < settings.cute_pet_wardrobe.size(); ++i) {
        // A place without a known word becomes None, so a shorter line also empties the places it
        // doesn't name. The template argument is spelled out because it can't be deduced from an
        // array.
        settings.cute_pet_wardrobe[i] =
            value_of<Accessory>(accessory_words, i < pieces.size() ? pieces[i] : "", Accessory::None);
    }
}

std::string write_wardrobe(const Settings& settings) {
    std::string words;
    for (const Accessory accessory : settings.cute_pet_wardrobe) {
        // Empty places are written as "none", which keeps the others at their positions.
        words += (words.empty() ? "" : ",") + word_of<Accessory>(accessory_words, accessory);
    }
    return words;
}

void read_screens_off(Settings& settings, std::string_view value) {
    // A later line replaces the earlier one instead of adding to it, and an empty value means that
    // no screen is off.
    settings.screens_off.clear();
    for (const std::string_view piece : split(value, ';')) {
        const std::string_view label = trimmed(piece);
        // Lets through labels like "1920x1080@0,0" and drops any with other letters. As a comma
        // may be part of a label, the list is separated by semicolons.
        const bool usable =
            !label.empty() && label.size() <= 40 && label.find_first_not_of("0123456789x@,-") == label.npos;
        if (usable && settings.screens_off.size() < most_screens_off) settings.screens_off.emplace_back(label);
    }
}

std::string write_screens_off(const Settings& settings) {
    std::string labels;
    for (const std::string& label : settings.screens_off) labels += (labels.empty() ? "" : ";") + label;
    return labels;
}

// The pauses that count, asked both when reading and when writing.
bool is_fox_pause(int minutes) {
    return minutes == 0 || minutes == 10 || minutes == 20 || minutes == 40;
}

void read_fox_visits(Settings& settings, std::string_view value) {
    const auto minutes = parse_number<uint8_t>(value);
    // A 15 in the file leaves the setting as it is.
    if (minutes && is_fox_pause(*minutes)) settings.fox_visit_mins = *minutes;
}

std::string write_fox_visits(const Settings& settings) {
    // A 15 in memory is written as 0.
    return std::to_string(is_fox_pause(settings.fox_visit_mins) ? settings.fox_visit_mins : 0);
}

void read_hotkey(Settings& settings, std::string_view value) {
    // Stored in the spelling of to_text, whichever way the file spells it. A value that is no
    // hotkey keeps the one from before.
    if (const auto hotkey = Hotkey::parse(value)) settings.pause_hotkey = hotkey->to_text();
}

std::string write_hotkey(const Settings& settings) {
    const auto hotkey = Hotkey::parse(settings.pause_hotkey);
    // A text in memory that can't be parsed is replaced by the default hotkey, so the file always
    // gets a usable one.
    return hotkey ? hotkey->to_text() : Settings{}.pause_hotkey;
}

void read_wallpaper_position(Settings& settings, std::string_view value) {
    const auto position = parse_number<int64_t>(value);
    // Cut to 0..5, so 7 becomes 5. Without a readable number the setting stays unset, which
    // settings_text shows by writing no line.
    if (position) settings.orig_wallpaper_pos = static_cast<int32_t>(std::clamp<int64_t>(*position, 0, 5));
}

void read_monitor_wallpaper(Settings& settings, std::string_view value) {
    const size_t tab = value.find('\t');
    // Without a tab there is no telling the monitor from the path. The line is passed over, but
    // its key still counts as recognized.
    if (tab == value.npos) return;
    const std::string monitor(trimmed(value.substr(0, tab)));
    const std::string path(trimmed(value.substr(tab + 1)));
    if (monitor.empty() || path.empty()) return;

    auto& remembered = settings.orig_wallpaper_mon;
    // There is one line for each monitor, so they add up instead of replacing each other. Only a
    // second line for the same monitor overwrites the path, which keeps the list free of
    // duplicates.
    const auto known = std::ranges::find(remembered, monitor, &MonitorWallpaper::monitor);
    if (known == remembered.end()) {
        remembered.push_back({monitor, path});
    } else {
        known->path = path;
    }
}

// A file name may hold any byte. One that isn't UTF-8 would make the whole file unreadable, so it is forgotten.
std::string one_line_path(std::string_view path) {
    std::string line(find_malformed(path) ? "" : path);
    // A line break would split the entry in two, and a NUL would make the Reader call the file
    // damaged.
    std::erase_if(line, [](char c) { return c == '\0' || c == '\r' || c == '\n'; });
    return line;
}

bool fits_between_tabs(std::string_view path) {
    // The length is given because the last of the three characters is a NUL, where a plain literal
    // would end and leave it out of the search.
    return !find_malformed(path) && path.find_first_of(std::string_view("\t\n\0", 3)) == path.npos;
}

// Built at the first call and then shared; the language makes sure that only one thread builds it.
const std::vector<Field>& fields() {
    using S = Settings;
    // This is the order in the file. A new key belongs behind the other written ones: an older
    // file then simply ends early, which next_key can name, while a key put in the middle would
    // leave a gap. The two without `write` stay last.
    static const std::vector<Field> list{
        flag("enabled", &S::enabled),
        choice("season", &S::season, season_words),
        choice("preset", &S::preset, preset_words),
        fraction("amount", &S::amount, 0.0f, 1.0f),
        fraction("size", &S::size, 0.1f, 1.0f),
        fraction("speed", &S::speed, 0.1f, 1.0f),
        fraction("wind", &S::wind, -1.0f, 1.0f),
        fraction("opacity", &S::opacity, 0.15f, 1.0f),
        flag("pile_on_windows", &S::pile_on_windows),
        flag("snow_on_icons", &S::snow_on_icons),
        flag("avoid_cursor", &S::avoid_cursor),
        flag("roll_snowballs", &S::roll_snowballs),
        flag("frosty_corners", &S::frosty_corners),
        flag("icicles", &S::icicles),
        flag("fireworks", &S::fireworks),
        flag("lightning", &S::lightning),
        flag("fox_on", &S::fox_on),
        flag("slingshot_on", &S::slingshot_on),
        flag("fairy_lights", &S::fairy_lights),
        flag("sound_fx", &S::sound_fx),
        fraction("sfx_volume", &S::sfx_volume, 0.0f, 1.0f),
        flag("ambience_on", &S::ambience_on),
        fraction("ambience_volume", &S::ambience_volume, 0.0f, 1.0f),
        flag("pause_fullscreen", &S::pause_fullscreen),
        flag("pause_excluded", &S::pause_excluded),
        flag("campfire_on", &S::campfire_on),
        flag("cocoa_mug_on", &S::cocoa_mug_on),
        flag("winter_wand", &S::winter_wand),
        flag("laser_on", &S::laser_on),
        flag("music_sync", &S::music_sync),
        flag("auto_weather", &S::auto_weather),
        flag("auto_sunset", &S::auto_sunset),
        flag("ice_brush_on", &S::ice_brush_on),
        flag("foggy_glass_on", &S::foggy_glass_on),
        flag("yeti_on", &S::yeti_on),
        flag("story_mode", &S::story_mode),
        flag("cute_pet_on", &S::cute_pet_on),
        small_number("cute_pet_idx", &S::cute_pet_idx, species_count - 1),
        small_number("pet_friends", &S::pet_friends, 2),
        choice("accessory", &S::accessory, accessory_words),
        {"cute_pet_wardrobe", read_wardrobe, write_wardrobe},
        choice("visitor", &S::visitor, visitor_words),
        choice("visit_freq", &S::visit_freq, frequency_words),
        choice("char_size", &S::char_size, size_words),
        flag("launch_at_startup", &S::launch_at_startup),
        user_text("orig_wallpaper", &S::orig_wallpaper, one_line_path),
        counters("wallpaper_idx", &S::wallpaper_idx, std::numeric_limits<uint32_t>::max()),
        counter("last_gift_day", &S::last_gift_day, false),
        flag("first_run_done", &S::first_run_done),
        flag("panel_more_weather", &S::panel_more_weather),
        flag("panel_more_toys", &S::panel_more_toys),
        flag("panel_more_settings", &S::panel_more_settings),
        flag("snow_behind_windows", &S::snow_behind_windows),
        flag("keep_active_clear", &S::keep_active_clear),
        flag("golden_snow", &S::golden_snow),
        choice("wind_style", &S::wind_style, wind_words),
        user_text("wish_text", &S::wish_text, normalize_user_text),
        choice("santa_visits", &S::santa_visits, santa_words),
        user_text("santa_name", &S::santa_name, clean_santa_name),
        counters("play_stats", &S::play_stats, most_play_stat),
        counter("tips_seen", &S::tips_seen, true),
        flag_on_in_doubt("auto_update_check", &S::auto_update_check),
        counter("last_update_check", &S::last_update_check, true),
        choice("screens", &S::screens, screens_words),
        {"screens_off", read_screens_off, write_screens_off},
        choice("reduce_motion", &S::reduce_motion, motion_words),
        fraction("drift_depth", &S::drift_depth, 0.5f, 1.6f, 2),
        {"fox_visit_mins", read_fox_visits, write_fox_visits},
        {"pause_hotkey", read_hotkey, write_hotkey},
        {"orig_wallpaper_pos", read_wallpaper_position, nullptr},
        {"orig_wallpaper_mon", read_monitor_wallpaper, nullptr},
    };
    return list;
}

// Keys of earlier versions. One counts only while no line with the current key has come.
struct OlderKey {
    std::string_view key;
    std::string_view current;
    // Such a key also marks the current one as seen, so older keys that come later no longer
    // change the setting.
    bool settles = false;  // counts like the current key
};

// A key may stand here more than once, as "volume" does for two settings, and several keys may
// lead to the same one.
constexpr OlderKey older_keys[]{
    {"icon_snow", "snow_on_icons"},
    {"icon_caps", "snow_on_icons"},
    {"thunder", "lightning"},
    {"beat_sync", "music_sync"},
    {"day_life", "story_mode"},
    {"startup", "launch_at_startup"},
    {"pet_idx", "cute_pet_idx"},
    {"pet_species", "cute_pet_idx"},
    {"pet_hat", "accessory"},
    {"character_size", "char_size"},
    {"first_run_hello_done", "first_run_done", true},
    {"volume", "sfx_volume"},
    {"volume", "ambience_volume"},
    {"audio_volume", "sfx_volume"},
    {"audio_volume", "ambience_volume"},
};

size_t field_index(std::string_view key) {
    // An unknown key gives the size of the table, so the result must be compared with that before
    // it is used as an index.
    return static_cast<size_t>(std::ranges::find(fields(), key, &Field::key) - fields().begin());
}

bool is_remark(std::string_view line) {
    // Expects a trimmed line. The test for an empty one has to come first, as front and back need
    // a character.
    return line.empty() || line.front() == '#' || line.front() == ';' || (line.front() == '[' && line.back() == ']');
}

// Collects what one text says, line by line; a new text needs a new Reader.
struct Reader {
    ParsedSettings result;
    // Each mark belongs to the field at the same position in fields() and tells whether its
    // current key, or an older one that settles it, has come.
    std::vector<bool> seen = std::vector<bool>(fields().size());

    void read_line(std::string_view line);
    void apply(std::string_view key, std::string_view value);
    std::string_view next_key() const;
};

void Reader::read_line(std::string_view line) {
    // Comes before the test for remarks, so that a NUL there counts as damage too. The lines after
    // it are still read, which saves what can be had from a half-zeroed file.
    if (line.find('\0') != line.npos) {
        result.damaged = true;
        return;
    }
    // A byte order mark left at the front would become part of the first key, which then fits no
    // field.
    line = trimmed(without_byte_order_marks(line));
    if (is_remark(line)) return;

    const size_t equals = line.find('=');
    const std::string_view key = trimmed(without_byte_order_marks(line.substr(0, equals)));
    // A line that breaks off before its '=' ends up here. An unknown key with an '=' is no damage.
    if (equals == line.npos || key.empty()) {
        result.damaged = true;
        return;
    }
    // Only the first '=' divides, so the value may contain more of them. With nothing behind it
    // the value is empty.
    apply(key, trimmed(line.substr(equals + 1)));
}

void Reader::apply(std::string_view key, std::string_view value) {
    const size_t current = field_index(key);
    bool known = current < fields().size();
    if (known) {
        // Not held back by an earlier line, so the last line with the current key wins.
        fields()[current].read(result.settings, value);
        seen[current] = true;
    }
    for (const OlderKey& older : older_keys) {
        // Goes on after a hit, because one older key can feed several settings. After
        // "sfx_volume=0.2", a "volume=0.9" changes only the ambience.
        if (older.key != key) continue;
        known = true;
        const size_t index = field_index(older.current);
        if (seen[index]) continue;
        fields()[index].read(result.settings, value);
        // Reached only while the mark is false, so this never takes one away.
        seen[index] = older.settles;
    }
    // Counts lines, so "volume" adds one although it sets two values.
    if (known) ++result.recognized_keys;
}

std::string_view Reader::next_key() const {
    const auto missing = std::ranges::find(seen, false);
    // True when the marks are set up to some point and nowhere after it. With only "enabled" and
    // "season" read, the next key is "preset"; with "season" alone the gap before it shows that
    // this is no beginning. An empty text gives "enabled".
    const bool ends_there = missing != seen.end() && std::find(missing, seen.end(), true) == seen.end();
    if (!ends_there) return {};
    const Field& next = fields()[static_cast<size_t>(missing - seen.begin())];
    // Keys without `write` may be missing from a whole file, so one of them being next means that
    // nothing is cut off.
    return next.write ? next.key : std::string_view();
}

}  // namespace

ParsedSettings parse_settings(std::string_view text) {
    Reader reader;
    for (const std::string_view line : split(text, '\n')) reader.read_line(line);

    // Whoever brings settings along has been greeted by an earlier version.
    const bool says_so_itself = reader.seen[field_index("first_run_done")];
    // Needs at least one recognized key, so an empty or garbled text still counts as a first run.
    // A "first_run_hello_done=0" is respected, because that older key settles the current one.
    if (reader.result.recognized_keys > 0 && !says_so_itself) reader.result.settings.first_run_done = true;
    reader.result.next_key = reader.next_key();
    // A member isn't moved by a plain return, so without std::move all the strings would be
    // copied. next_key points to a key of the table, not into the Reader, and stays valid.
    return std::move(reader.result);
}

// Equal settings give equal texts, so texts can be compared in place of settings.
std::string settings_text(const Settings& settings) {
    std::string text;
    const auto add_line = [&](std::string_view key, const std::string& value) {
        text.append(key).append("=").append(value).append("\n");
    };
    for (const Field& field : fields()) {
        if (field.write) add_line(field.key, field.write(settings));
    }
    // Outside the table because an unset position must not appear in the file at all; a made-up
    // number would read back as a real one.
    if (settings.orig_wallpaper_pos) {
        add_line("orig_wallpaper_pos", std::to_string(std::clamp(*settings.orig_wallpaper_pos, 0, 5)));
    }
    for (const MonitorWallpaper& entry : settings.orig_wallpaper_mon) {
        // An entry that wouldn't survive the way back is left out alone, and the others are still
        // written. A tab in the monitor's name, for one, would move the border between name and
        // path.
        if (!fits_between_tabs(entry.monitor) || !fits_between_tabs(entry.path)) continue;
        add_line("orig_wallpaper_mon", entry.monitor + "\t" + entry.path);
    }
    return text;
}

// Serves the table as the `clean` of wish_text, so it runs at every read and every write of that
// setting.
std::string normalize_user_text(std::string_view text) {
    return tidy_line(text, 60);
}

std::string clean_santa_name(std::string_view text) {
    return tidy_line(text, 24, U"<>");
}
