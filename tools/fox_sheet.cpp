// The desktop fox in its states, to look at while drawing it.
//
//     fox_sheet FILE.ppm [NAME=VALUE ...]
//
// Each cell is a state in a costume; numbers count from 0 in the order of the enumerations. Lists are separated by
// commas, "all" is every one.
//
//     state=all        costume=0        facing=1 (to -1)
//     scale=1          size=1 (of the characters)          zoom=1 (each pixel so many wide)
//     clock=2          frames=1         step=0.2 (between the frames)
//     from=STATE       the frames show the way from that state to the new one
//     columns=7        snow=0 (on its back, 0 to 1)        petting=0        turn=0
//     rain=0           ground=8FA6C8 (colour behind it, as RRGGBB)

#include "picture.h"

#include "base/num.h"
#include "draw/lines.h"
#include "draw/pixel_font.h"
#include "renderer/fox_and_visitors/figures.h"

#include <array>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <sstream>
#include <string>
#include <vector>

namespace {

// Draws the desktop fox in a grid of states, costumes and frames, and saves it as a PPM file.
// Arguments overwrite the defaults in the shared options map, which the helpers read by name, so
// they must be parsed first. Cells are filled from left to right and wrap after the chosen number
// of columns. One World serves the whole sheet: for each cell its fox is replaced by a newly posed
// one, and the costume is set in the settings handed to the drawing.
constexpr float cell_width = 96;
constexpr float cell_height = 92;
constexpr float feet_line = 74;

// Looked up by the state's number, so the order has to follow FoxState.
constexpr std::array<const char*, fox_state_count> state_names{
    "wander",  "dash",          "flee",     "idle",   "sit",        "lie",     "dig",
    "stretch", "leap",          "tossed",   "held",   "fall",       "land",    "shake",
    "roll",    "sniffs air",    "perk",     "curl",   "curl tight", "begs",    "washes",
    "yawn",    "paws the snow", "approach", "bounce", "climb",      "pull up", "slide off",
};

// A name missing here is refused by main, so each option needs its default in this map.
std::map<std::string, std::string> options{{"state", "all"}, {"costume", "0"}, {"facing", "1"},  {"scale", "1"},
                                           {"size", "1"},    {"zoom", "1"},    {"clock", "2"},   {"frames", "1"},
                                           {"step", "0.2"},  {"from", ""},     {"columns", "7"}, {"snow", "0"},
                                           {"petting", "0"}, {"turn", "0"},    {"rain", "0"},    {"ground", "8FA6C8"}};

float number(const char* name) {
    return std::strtof(options[name].c_str(), nullptr);
}

// "all" counts from 0 to count - 1; a written list keeps its order, and an empty one gives no
// cells.
std::vector<int> list(const char* name, int count) {
    std::vector<int> values;
    if (options[name] == "all") {
        for (int i = 0; i < count; ++i) values.push_back(i);
        return values;
    }
    std::istringstream text(options[name]);
    for (std::string item; std::getline(text, item, ',');) values.push_back(std::atoi(item.c_str()));
    return values;
}

// Several values follow from the frame number, so that a row of frames shows movement even though
// nothing is simulated between them.
Fox posing(int state, int frame, int frames) {
    const float clock = number("clock") + static_cast<float>(frame) * number("step");
    Fox fox;
    fox.present = true;
    fox.ride = 1;  // its shadow lies under it
    fox.state = static_cast<FoxState>(state);
    // Values between -1 and 1 are kept, so the fox can be drawn partly turned.
    fox.facing = fox.last_facing = std::clamp(number("facing"), -1.0f, 1.0f);
    // Both phases come from one clock, which keeps body and legs in step: at clock 2 they are 8.4
    // and 23.
    fox.body_phase = 4.2f * clock;
    fox.leg_phase = 11.5f * clock;
    // Starts at 0 whatever the clock option says: with step 0.2, frame 3 is 0.6 into its state.
    fox.state_clock = static_cast<float>(frame) * number("step");
    // Gives 0.3, 0.5, 0.7, 0.9 and then stays at 1.
    fox.stretch = clamp_to(0.3f + 0.2f * static_cast<float>(frame), 0, 1);
    // Runs -200, -100, 0, 100, so four frames cover both directions of vertical movement.
    fox.vy = -200.0f + 100.0f * static_cast<float>(frame);
    fox.snow_cover = number("snow");
    fox.petting = number("petting");
    fox.turn = number("turn");
    if (!options["from"].empty()) {
        fox.stance_change.newest().from.state = static_cast<FoxState>(static_cast<int>(number("from")));
        // Runs from 0 in the first frame to 1 in the last; a single frame stays at 0 instead of
        // dividing by zero.
        fox.stance_change.newest().progress = static_cast<float>(frame) / static_cast<float>(std::max(frames - 1, 1));
    }
    return fox;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 2) {
        std::puts("fox_sheet FILE.ppm [NAME=VALUE ...]; the names stand at the top of fox_sheet.cpp");
        return 1;
    }
    for (int i = 2; i < argc; ++i) {
        const std::string argument = argv[i];
        const size_t sign = argument.find('=');
        if (sign == std::string::npos || !options.contains(argument.substr(0, sign))) {
            std::fprintf(stderr, "fox_sheet: what is \"%s\"?\n", argv[i]);
            return 1;
        }
        options[argument.substr(0, sign)] = argument.substr(sign + 1);
    }

    const float size = number("size");
    // Contains both factors, for what the sheet draws itself: scale=2 with size=1.5 makes 3.
    const float scale = number("scale") * size;
    const int frames = std::max(static_cast<int>(number("frames")), 1);
    const std::vector<int> states = list("state", fox_state_count);
    const std::vector<int> costumes = list("costume", 9);
    const int cells = static_cast<int>(states.size() * costumes.size()) * frames;
    // Fewer cells than columns narrow the sheet, so that one state alone isn't followed by empty
    // space.
    const int columns = std::clamp(static_cast<int>(number("columns")), 1, cells);
    // Rounds up, so a part row gets its space: 10 cells in 7 columns need 16 / 7 = 2 rows.
    const int rows = (cells + columns - 1) / columns;
    const auto ground = static_cast<uint32_t>(std::strtoul(options["ground"].c_str(), nullptr, 16));
    const Rgb ink = (ground >> 8 & 255u) > 128 ? Rgb{0.1f, 0.15f, 0.25f} : Rgb{0.85f, 0.9f, 1};

    Picture sheet(static_cast<int>(static_cast<float>(columns) * cell_width * scale),
                  static_cast<int>(static_cast<float>(rows) * cell_height * scale));
    Settings settings;
    // Has to be chosen before the world is built, because its constructor takes these settings.
    if (number("rain") > 0) settings.season = WeatherEffect::Rain;
    World world(4000, 4000, settings);
    int cell = 0;
    for (const int state : states) {
        for (const int costume : costumes) {
            // The cell is counted in the loop header so that the continue below can't skip it.
            for (int frame = 0; frame < frames; ++frame, ++cell) {
                // Cell 9 of a sheet with 7 columns is in column 2 of row 1, so its corner is at
                // 192, 92.
                const Vec2 corner{static_cast<float>(cell % columns) * cell_width,
                                  static_cast<float>(cell / columns) * cell_height};
                draw_line(sheet.buffer, (corner + Vec2{0, feet_line}) * scale,
                          (corner + Vec2{cell_width, feet_line}) * scale, 0.5f, ink, 0.3f);
                world.fox = posing(state, frame, frames);
                // Multiplied by the size alone, because the drawing gets the scale option
                // separately; the line and the name use the product of both.
                world.fox.x = (corner.x + 0.5f * cell_width) * size;
                world.fox.y = (corner.y + feet_line) * size;
                settings.accessory = static_cast<Accessory>(costume);
                draw_desktop_fox(sheet.buffer, world, settings, number("scale"), size);
                // Only the first frame in the first costume carries the name of the state.
                if (frame > 0 || costume != costumes.front()) continue;
                draw_text(sheet.buffer, state_names[static_cast<size_t>(state)],
                          (corner + Vec2{3, cell_height - 6.0f}) * scale, 0.8f * scale, scale, ink, 0.8f);
            }
        }
    }
    return save_picture(argv[1], sheet.buffer, ground, static_cast<int>(number("zoom"))) ? 0 : 1;
}
