#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// What the user has built on the desktop, as scene.txt keeps it.

inline constexpr size_t most_trees = 3;

struct SavedTree {
    float x = 0;  // foot
    float y = 0;
    float scale = 1.05f;                 // 0.6..1.8
    std::array<uint8_t, 6> ornaments{};  // small ones by kind, 0..4 each
    uint8_t topper = 0;                  // 0..5, 0 is the star
    uint8_t balls = 0;                   // at most 8
    uint8_t lights = 0;                  // at most 13
    uint8_t bells = 0;                   // at most 6
    bool topper_shown = true;
    bool tinsel = false;

    friend bool operator==(const SavedTree&, const SavedTree&) = default;
};

struct SavedSnowman {
    float x = 0;              // of the base, in px of the screen that it was saved with
    float bottom_radius = 0;  // 4..60
    float middle_radius = 0;
    float top_radius = 0;
    uint8_t bottom_look = 0;  // role of each ball
    uint8_t middle_look = 2;
    uint8_t top_look = 1;
    uint8_t accent = 0;             // colour of the scarf
    uint8_t head_style = 0;         // hat, 0..3
    uint8_t head_variant = 0;       // its colour, 0..5
    std::optional<float> ground{};  // its ground line where figures don't live

    friend bool operator==(const SavedSnowman&, const SavedSnowman&) = default;
};

struct SavedDesktop {
    std::vector<SavedTree> trees;       // at most `most_trees`
    std::vector<SavedSnowman> snowmen;  // at most 12
    std::optional<float> campfire_x;    // where the user has put it
    std::optional<float> mug_x;
    uint64_t santa_called_at = 0;  // UNIX seconds
    float screen_width = 0;        // of the world when saved; 64 or less = don't scale
    float screen_height = 0;
    std::vector<std::pair<float, float>> monitors;  // left and right edge of each, the primary one first

    friend bool operator==(const SavedDesktop&, const SavedDesktop&) = default;
};

// None for another kind of file; a line that says nothing is passed over.
std::optional<SavedDesktop> parse_desktop(std::string_view text);
std::string desktop_text(const SavedDesktop& desktop);

std::optional<SavedDesktop> load_desktop();

// What a session has built, and what it knows of the file.
struct DesktopChange {
    SavedDesktop desktop;
    std::optional<SavedDesktop> known;  // in the file, as this session has last read or written it
    bool by_user = false;               // saved whatever the file holds
};

// What can't be read of the old file stays beside the new one, in scene.damaged.txt; an `unread` one as a whole.
bool write_desktop(const SavedDesktop& desktop, bool unread = false);

// Another session of the same user may have saved its own desktop: it stays unless the user has changed this one.
// False when the disk refuses it.
bool write_change(DesktopChange& change);
