/*
 * Turns the desktop into the lines of scene.txt and back, and keeps aside what a save would
 * otherwise lose. Each line is a keyword with its values; reading passes over lines it can't use
 * and clamps or defaults single values, so a damaged file still gives the rest. Before a save, the
 * old text is parsed and written out again in memory, and if the two differ it goes to
 * scene.damaged.txt. write_change first compares the file with what this session last knew, to
 * notice another session's save.
 */
#include "config/desktop_file.h"

#include "base/num.h"
#include "base/utf8.h"
#include "config/files.h"
#include "config/text_values.h"

#include <algorithm>

namespace fs = std::filesystem;

namespace {

constexpr std::string_view header = "quillaby-scene 1";
constexpr size_t most_snowmen = 12;
constexpr size_t most_monitors = 16;

using Words = std::vector<std::string_view>;

Words split_words(std::string_view line) {
    Words words;
    size_t start = 0;
    for (size_t position = 0; position < line.size();) {
        // Taken before the read, so that it marks where the white space begins. Runs of white
        // space make empty words, which are dropped; a word that reaches the end of the line is
        // added after the loop.
        const size_t end = position;
        if (!is_white_space(next_character(line, position))) continue;
        if (end > start) words.push_back(line.substr(start, end - start));
        start = position;
    }
    if (start < line.size()) words.push_back(line.substr(start));
    return words;
}

// Value 1 is the word after the keyword.
template <typename Number>
std::optional<Number> value_at(const Words& words, size_t index) {
    return index < words.size() ? parse_number<Number>(words[index]) : std::nullopt;
}

uint8_t byte_at(const Words& words, size_t index, uint8_t otherwise) {
    // A missing word and one that doesn't fit a byte, such as 256 or -1, both give `otherwise`.
    return value_at<uint8_t>(words, index).value_or(otherwise);
}

std::optional<SavedTree> read_tree(const Words& words) {
    const auto x = value_at<float>(words, 1);
    const auto y = value_at<float>(words, 2);
    const auto scale = value_at<float>(words, 3);
    // Place and size are required, the rest has defaults: "tree 1 2 5 9" gives scale 1.8 and
    // topper 5, shown and without ornaments.
    if (!x || !y || !scale) return std::nullopt;

    SavedTree tree;
    tree.x = *x;
    tree.y = *y;
    tree.scale = clamp_to(*scale, 0.6f, 1.8f);
    tree.topper = std::min<uint8_t>(byte_at(words, 4, 0), 5);
    tree.topper_shown = byte_at(words, 5, 1) != 0;
    tree.balls = byte_at(words, 6, 0);
    tree.lights = byte_at(words, 7, 0);
    tree.bells = byte_at(words, 8, 0);
    tree.tinsel = byte_at(words, 9, 0) != 0;
    if (words.size() > 10) {
        const Words levels = split(words[10], ',');
        // Empty or unreadable levels count as 0 but keep their place, and a seventh is ignored:
        // "9,1,,x,2,3,4" gives 4,1,0,0,2,3.
        for (size_t i = 0; i < tree.ornaments.size(); ++i) {
            tree.ornaments[i] = std::min<uint8_t>(byte_at(levels, i, 0), 4);
        }
    }
    return tree;
}

std::optional<SavedSnowman> read_snowman(const Words& words) {
    const auto x = value_at<float>(words, 1);
    const auto bottom = value_at<float>(words, 2);
    const auto middle = value_at<float>(words, 3);
    const auto top = value_at<float>(words, 4);
    if (!x || !bottom || !middle || !top) return std::nullopt;

    const auto radius = [](float px) { return clamp_to(px, 4.0f, 60.0f); };
    SavedSnowman snowman;
    snowman.x = *x;
    snowman.bottom_radius = radius(*bottom);
    snowman.middle_radius = radius(*middle);
    snowman.top_radius = radius(*top);
    snowman.bottom_look = byte_at(words, 5, 0);
    snowman.middle_look = byte_at(words, 6, 2);
    snowman.top_look = byte_at(words, 7, 1);
    snowman.accent = byte_at(words, 8, 0);
    snowman.head_style = std::min<uint8_t>(byte_at(words, 9, 0), 3);
    // Wraps round where the style above is cut off: variant 8 becomes 2, style 7 becomes 3.
    snowman.head_variant = byte_at(words, 10, 0) % 6;
    snowman.ground = value_at<float>(words, 11);
    return snowman;
}

// Behind the size of the screen; earlier versions wrote none.
std::vector<std::pair<float, float>> read_monitors(const Words& words) {
    std::vector<std::pair<float, float>> monitors;
    // Words 1 and 2 are the size of the screen, so the pairs start at 3. The first pair that is
    // incomplete or not in rising order ends the list; the ones before it stay.
    for (size_t i = 3; monitors.size() < most_monitors; i += 2) {
        const auto left = value_at<float>(words, i);
        const auto right = value_at<float>(words, i + 1);
        if (!left || !right || !(*left < *right)) break;
        monitors.emplace_back(*left, *right);
    }
    return monitors;
}

// A later line with the same keyword replaces a single value, even by nothing: "santa 7" and then
// "santa -5" leave 0. Trees and snowmen beyond their limits are passed over, but keep_damaged
// notices them, as they are missing from the text written back.
void read_line(SavedDesktop& desktop, std::string_view line) {
    const Words words = split_words(line);
    if (words.empty()) return;
    const std::string_view keyword = words.front();
    if (keyword == "screen") {
        desktop.screen_width = value_at<float>(words, 1).value_or(0.0f);
        desktop.screen_height = value_at<float>(words, 2).value_or(0.0f);
        desktop.monitors = read_monitors(words);
    } else if (keyword == "santa") {
        desktop.santa_called_at = value_at<uint64_t>(words, 1).value_or(0);
    } else if (keyword == "campfire") {
        desktop.campfire_x = value_at<float>(words, 1);
    } else if (keyword == "mug") {
        desktop.mug_x = value_at<float>(words, 1);
    } else if (keyword == "tree" && desktop.trees.size() < most_trees) {
        if (const auto tree = read_tree(words)) desktop.trees.push_back(*tree);
    } else if (keyword == "snowman" && desktop.snowmen.size() < most_snowmen) {
        if (const auto snowman = read_snowman(words)) desktop.snowmen.push_back(*snowman);
    }
}

// A file that doesn't read back as it was written holds more than the desktop that will replace it.
bool keep_damaged(const fs::path& file, bool unread) {
    if (is_missing(file)) return true;
    const fs::path kept = fs::path(file).replace_filename("scene.damaged.txt");
    std::error_code error;
    const auto text = read_file(file, error);
    // What can't be read can't be compared either, so the file is moved aside whole; if that
    // fails, false stops the save before anything is replaced.
    if (!text) {
        fs::rename(file, kept, error);
        return !error;
    }
    const auto desktop = parse_desktop(*text);
    // Only a match byte for byte shows that nothing gets lost; an unknown line, a clamped number
    // or a stray byte is enough to keep the old text.
    if (!unread && desktop && desktop_text(*desktop) == *text) return true;
    return !write_file_atomic(kept, kept.string() + ".tmp", *text, file);
}

std::string px(float value) {
    // An infinite number would not read back and would cost the whole tree or snowman, so 0 is
    // written instead.
    return std::isfinite(value) ? format_decimal(value, 2) : "0";
}

void add_line(std::string& text, std::string_view keyword, std::initializer_list<std::string> values) {
    text += keyword;
    for (const std::string& value : values) text += " " + value;
    text += '\n';
}

}  // namespace

std::optional<SavedDesktop> parse_desktop(std::string_view text) {
    const auto lines = split(text, '\n');
    const std::string_view first = trimmed(without_byte_order_marks(lines.front()));
    const bool damaged = find_malformed(first).has_value();
    // Malformed bytes in the first line pass as a damaged header, so that one bad byte there
    // doesn't cost the whole desktop; a well-formed but different line means another kind of file.
    if (first != header && !damaged) return std::nullopt;
    SavedDesktop desktop;
    for (size_t i = 1; i < lines.size(); ++i) read_line(desktop, lines[i]);
    return desktop;
}

std::string desktop_text(const SavedDesktop& desktop) {
    using std::to_string;
    std::string text;
    add_line(text, header, {});
    std::string screen = px(desktop.screen_width) + " " + px(desktop.screen_height);
    for (const auto& [left, right] : desktop.monitors) screen += " " + px(left) + " " + px(right);
    add_line(text, "screen", {screen});
    add_line(text, "santa", {to_string(desktop.santa_called_at)});
    if (desktop.campfire_x) add_line(text, "campfire", {px(*desktop.campfire_x)});
    if (desktop.mug_x) add_line(text, "mug", {px(*desktop.mug_x)});
    for (const SavedTree& tree : desktop.trees) {
        std::string ornaments;
        for (const uint8_t level : tree.ornaments) ornaments += (ornaments.empty() ? "" : ",") + to_string(level);
        add_line(
            text, "tree",
            {px(tree.x), px(tree.y), px(tree.scale), to_string(tree.topper), to_string(tree.topper_shown),
             to_string(tree.balls), to_string(tree.lights), to_string(tree.bells), to_string(tree.tinsel), ornaments});
    }
    for (const SavedSnowman& snowman : desktop.snowmen) {
        // Joined to the last value together with its blank, since an empty value of its own would
        // leave a blank at the end of the line.
        const std::string ground = snowman.ground ? " " + px(*snowman.ground) : "";
        add_line(text, "snowman",
                 {px(snowman.x), px(snowman.bottom_radius), px(snowman.middle_radius), px(snowman.top_radius),
                  to_string(snowman.bottom_look), to_string(snowman.middle_look), to_string(snowman.top_look),
                  to_string(snowman.accent), to_string(snowman.head_style), to_string(snowman.head_variant) + ground});
    }
    return text;
}

std::optional<SavedDesktop> load_desktop() {
    const auto file = program_file("scene.txt");
    const auto text = file ? read_patiently(*file) : std::nullopt;
    return text ? parse_desktop(*text) : std::nullopt;
}

bool write_desktop(const SavedDesktop& desktop, bool unread) {
    const auto file = program_file("scene.txt");
    if (!file) return false;
    std::error_code error;
    fs::create_directories(file->parent_path(), error);
    // The old file has to be dealt with before it is replaced; when that fails, it stays as it is.
    if (error || !keep_damaged(*file, unread)) return false;
    return !write_file_atomic(*file, fs::path(*file).replace_extension("tmp"), desktop_text(desktop));
}

bool write_change(DesktopChange& change) {
    // No file and nothing known are equal, so a first save isn't taken for a clash. If they differ
    // and the user has changed nothing, the other desktop stays and the result is still true, as
    // the disk refused nothing.
    const bool unread = load_desktop() != change.known;
    if (unread && !change.by_user) return true;
    if (!write_desktop(change.desktop, unread)) return false;
    // Takes what the file reads back as, not the desktop itself: 1.234 is written as 1.23, so a
    // plain copy would differ from the next load and look like another session's save.
    change.known = parse_desktop(desktop_text(change.desktop));
    return true;
}
