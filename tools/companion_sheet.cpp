// Companions in their poses, to look at while drawing them.
//
//     companion_sheet FILE.ppm [NAME=VALUE ...]
//
// Each row is a species, each column an action. Lists are separated by commas, numbers count from 0 in the order of the
// enumerations; "all" is every one.
//
//     species=all      action=all       costume=0        mood=0     overlay=0:A:B:C (its kind and numbers)
//     facing=1         scale=1          zoom=1 (each pixel so many wide)
//     clock=2          frames=1         step=0.35 (between the frames)
//     from=ACTION      the frames show the way from that action to the new one
//     snow=0.15        on the head, 0 to 1
//     ground=8FA6C8    colour behind them, as RRGGBB

#include "picture.h"

#include "draw/lines.h"
#include "draw/pixel_font.h"
#include "renderer/companions/companions.h"

#include <array>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <sstream>
#include <string>
#include <vector>

namespace {

// Draws a grid of posed companions into one picture and saves it as a PPM file. The main function
// writes the NAME=VALUE arguments over the defaults in the shared options map, and the helpers
// read them back from it by name, so parsing has to be finished before any helper is called. Each
// cell gets a fresh Pet, which is then placed and drawn in layers: the companion, its costume, its
// emotes. Cells are measured in unscaled units, and the scale comes in when the sheet is sized and
// at the draw calls.
constexpr int cell_width = 92;
constexpr int cell_height = 84;
// Counted from the top of a cell. The 14 units left below it hold the name, which is written at
// 78.
constexpr float ground_y = 70;

// Looked up by the action's number, so the order has to follow PetAction. With fewer names than
// pet_action_count this still compiles, but the last entries are then null and can't be made into
// a label.
constexpr std::array<const char*, pet_action_count> action_names{
    "rest",   "stand",  "attend",  "sit",   "walk",    "hop",   "sleep",   "peer",  "look up",
    "crouch", "dig",    "pounced", "roll",  "scratch", "groom", "stretch", "curl",  "slide",
    "shake",  "wobble", "sway",    "twist", "dangle",  "skid",  "climb",   "perch", "tumble",
};

// Also the list of names that main accepts: a new option needs a default here or it is refused.
// Values stay text until they are used.
std::map<std::string, std::string> options{{"species", "all"}, {"action", "all"},   {"costume", "0"}, {"mood", "0"},
                                           {"overlay", "0"},   {"facing", "1"},     {"scale", "1"},   {"zoom", "1"},
                                           {"clock", "2"},     {"frames", "1"},     {"step", "0.35"}, {"from", ""},
                                           {"snow", "0.15"},   {"ground", "8FA6C8"}};

// Text that doesn't begin with a number counts as 0, without a message.
float number(const char* name) {
    return std::strtof(options[name].c_str(), nullptr);
}

// The count matters only for "all", which gives 0 to count - 1. Otherwise "0,3,3" gives 0, 3, 3:
// order and duplicates are kept, and an empty value gives an empty list.
std::vector<int> list(const char* name, int count, char separator = ',') {
    std::vector<int> values;
    if (options[name] == "all") {
        for (int i = 0; i < count; ++i) values.push_back(i);
        return values;
    }
    std::istringstream text(options[name]);
    for (std::string item; std::getline(text, item, separator);) values.push_back(std::atoi(item.c_str()));
    return values;
}

// Parts left out stay 0, because the array starts zeroed: "2:0.5" is kind 2 with a = 0.5, b = 0
// and c = 0.
PoseOverlay chosen_overlay() {
    std::istringstream text(options["overlay"]);
    std::array<float, 4> values{};
    std::string item;
    for (size_t i = 0; i < values.size() && std::getline(text, item, ':'); ++i) {
        values[i] = std::strtof(item.c_str(), nullptr);
    }
    PoseOverlay overlay;
    overlay.kind = static_cast<PoseOverlayKind>(static_cast<int>(values[0]));
    overlay.a = values[1];
    overlay.b = values[2];
    overlay.c = values[3];
    return overlay;
}

// Leaves the position to the caller, which knows the cell.
Pet posing(int species, int action, int frame, int frames) {
    Pet pet;
    pet.species = pet.species_seen = static_cast<Species>(species);
    pet.action = static_cast<PetAction>(action);
    pet.mood = static_cast<Mood>(static_cast<int>(number("mood")));
    pet.beat_overlay = chosen_overlay();
    pet.snow_on_head = number("snow");
    pet.facing = number("facing") < 0 ? -1.0f : 1.0f;
    // With the defaults, three frames stand at 2, 2.35 and 2.7.
    pet.anim_clock = number("clock") + static_cast<float>(frame) * number("step");
    pet.carried = pet.action == PetAction::Dangle;
    // Has to come after the mood option is applied, since a sleeper is asleep whatever was asked
    // for.
    if (pet.action == PetAction::Sleep) pet.mood = Mood::Asleep;
    // Alternates between 0 and 1, so frames=2 shows both ends side by side.
    if (pet.action == PetAction::Stretching) pet.hind_stretch = static_cast<float>(frame % 2);
    if (!options["from"].empty()) {
        pet.stance_change.newest().from.action = static_cast<PetAction>(static_cast<int>(number("from")));
        // Five frames give 0, 0.25, 0.5, 0.75 and 1. The lower bound of 1 keeps a single frame
        // from dividing by zero; it shows progress 0.
        pet.stance_change.newest().progress = static_cast<float>(frame) / static_cast<float>(std::max(frames - 1, 1));
    }
    return pet;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 2) {
        std::puts(
            "companion_sheet FILE.ppm [species=..] [action=..] [costume=..] [mood=..] [overlay=KIND:A:B:C]\n"
            "    [facing=..] [scale=..] [zoom=..] [clock=..] [frames=..] [step=..] [from=ACTION] [snow=..] "
            "[ground=RRGGBB]");
        return 1;
    }
    for (int i = 2; i < argc; ++i) {
        const std::string argument = argv[i];
        const size_t sign = argument.find('=');
        // The test for a missing sign is needed because substr(0, npos) is the whole argument: a
        // bare "species" would pass as a known name.
        if (sign == std::string::npos || !options.contains(argument.substr(0, sign))) {
            std::fprintf(stderr, "companion_sheet: what is \"%s\"?\n", argv[i]);
            return 1;
        }
        // Only the first sign splits, and a name given twice keeps its last value.
        options[argument.substr(0, sign)] = argument.substr(sign + 1);
    }

    const float scale = number("scale");
    const int frames = std::max(static_cast<int>(number("frames")), 1);
    const std::vector<int> all_species = list("species", species_count);
    const std::vector<int> actions = list("action", pet_action_count);
    const std::vector<int> costumes = list("costume", 9);
    // Frames change fastest, then costumes, then actions: 2 actions in 3 costumes with 4 frames
    // make 24 columns.
    const int columns = static_cast<int>(actions.size() * costumes.size()) * frames;
    const auto ground = static_cast<uint32_t>(std::strtoul(options["ground"].c_str(), nullptr, 16));
    // Only the green channel decides between dark and light ink: 8FA6C8 has A6, which is 166, so
    // the ink is dark.
    const Rgb ink = (ground >> 8 & 255u) > 128 ? Rgb{0.1f, 0.15f, 0.25f} : Rgb{0.85f, 0.9f, 1};

    Picture sheet(static_cast<int>(static_cast<float>(columns * cell_width) * scale),
                  static_cast<int>(static_cast<float>(static_cast<int>(all_species.size()) * cell_height) * scale));
    float top = 0;
    for (const int species : all_species) {
        float left = 0;
        draw_line(sheet.buffer, Vec2{0, top + ground_y} * scale,
                  Vec2{static_cast<float>(columns * cell_width), top + ground_y} * scale, 0.5f, ink, 0.35f);
        for (const int action : actions) {
            for (const int costume : costumes) {
                for (int frame = 0; frame < frames; ++frame) {
                    Pet pet = posing(species, action, frame, frames);
                    pet.x = left + cell_width / 2.0f;
                    // A carried companion hangs 8 units above the line, while the draw calls still
                    // get the line itself as the ground.
                    pet.y = top + ground_y - (pet.carried ? 8.0f : 0.0f);
                    const auto wear = static_cast<Accessory>(costume);
                    draw_pet(sheet.buffer, pet, top + ground_y, scale);
                    draw_pet_costume(sheet.buffer, pet, top + ground_y, wear, scale);
                    draw_pet_emotes(sheet.buffer, pet, top + ground_y, scale, 0, static_cast<float>(sheet.buffer.width),
                                    true, true);
                    // Names an action once, under its first cell, however many costumes and frames
                    // follow.
                    if (frame == 0 && costume == costumes.front()) {
                        const std::string name = std::string(companion_profile(static_cast<Species>(species)).species) +
                                                 " " + action_names[static_cast<size_t>(action)];
                        draw_text(sheet.buffer, name, Vec2{left + 3, top + cell_height - 6.0f} * scale, 0.8f * scale,
                                  scale, ink, 0.8f);
                    }
                    left += cell_width;
                }
            }
        }
        top += cell_height;
    }
    return save_picture(argv[1], sheet.buffer, ground, static_cast<int>(number("zoom"))) ? 0 : 1;
}
