// A scene as a film strip: a picture every half second, to see whether its story can be read.
//
//     scene_strip FILE.ppm SCENE [NAME=VALUE ...]
//
// SCENE is its number, from 0 on; game0 to game14 are what companions play together, play0 to play15 what one plays
// alone. Options:
//
//     a=0 b=3          species of the two companions (their roles are drawn); c=5 adds a third
//     snow=0           depth of the drifts, px; fall=60 lets it snow so many seconds before
//     weather=0        as in the settings
//     stage=700        width of the monitor; monitor=1 plays on the second one
//     at=0.3,0.7       where they stand at the start, in widths of the monitor
//     fox=0.9          brings the fox, there
//     pointer=0.5      rests there, a hand above the ground; window=40 opens one, so many px above the ground
//     lights=1         hangs up the fairy lights; fire=0.5 lights the campfire, there
//     size=1           of the figures: 0 small, 1 normal, 2 large
//     grab=4           picks up the second one after so many seconds
//     step=0.5         seconds between the pictures; from=0 to=99 shows a part
//     width=300        of a picture; columns=4; zoom=1 (each pixel so many wide)
//     seed=1

#include "picture.h"

#include "base/random.h"
#include "draw/pixel_font.h"
#include "renderer/frame_driver.h"
#include "world/queries.h"
#include "world/world.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <sstream>
#include <string>
#include <vector>

namespace {

constexpr float frame_time = 1 / 35.0f;
constexpr int sky = 190;  // height of the desktop
constexpr int picture_height = 124;

std::map<std::string, std::string> options{
    {"a", "0"},       {"b", "3"},       {"c", ""},       {"snow", "0"}, {"fall", "0"},    {"weather", "0"},
    {"stage", "700"}, {"size", "1"},    {"step", "1"},   {"from", "0"}, {"to", "99"},     {"seed", "1"},
    {"width", "300"}, {"columns", "4"}, {"zoom", "1"},   {"at", ""},    {"monitor", "0"}, {"fox", ""},
    {"pointer", ""},  {"window", ""},   {"lights", "0"}, {"grab", ""},  {"fire", ""}};

float number(const std::string& name) {
    return std::strtof(options[name].c_str(), nullptr);
}

int whole(const std::string& name) {
    return std::atoi(options[name].c_str());
}

// One or two monitors, nothing but companions, and the snow that was asked for.
struct Desktop {
    Settings settings;
    float left = 0;
    float width = number("stage");
    World world;

    Desktop() : settings(choose()), world(2 * width, sky, settings) {
        const float ground = sky - 16;
        world.pending_desktop.reset();
        set_monitor_layout(world, {{.x1 = width, .y1 = sky, .ground = ground, .primary = true},
                                   {.x0 = width, .x1 = 2 * width, .y1 = sky, .ground = ground}});
        world.icon_band = 0;
        world.icon_band_timer = 1e6f;
        if (whole("monitor") == 1) left = width;
        apply_settings(world, settings);
        for (int i = 0; i < whole("fall") * 35; ++i) step();
        if (number("snow") > 0) drift(number("snow"));
        cast();
        if (!options["fox"].empty()) bring_fox(left + width * number("fox"));
        world.campfire.user_placed = settings.campfire_on;
        world.campfire.x = left + width * number("fire");
        for (int i = 0; i < 10; ++i) step();
    }

    static Settings choose() {
        Settings chosen;
        chosen.season = static_cast<WeatherEffect>(whole("weather"));
        chosen.pet_friends = options["b"].empty() ? 0 : options["c"].empty() ? 1 : 2;
        chosen.fox_on = chosen.yeti_on = chosen.slingshot_on = chosen.frosty_corners = false;
        chosen.fairy_lights = whole("lights") == 1;
        chosen.campfire_on = !options["fire"].empty();
        chosen.visitor = VisitorMode::Off;
        chosen.cute_pet_idx = static_cast<uint8_t>(whole("a"));
        chosen.char_size = static_cast<CharSize>(whole("size"));
        chosen.amount = whole("fall") > 0 ? 0.6f : 0.0f;
        return chosen;
    }

    void drift(float depth) {
        for (size_t strip = 0; strip < 2; ++strip) {
            Pile& pile = *strip_pile(world, strip);
            for (size_t i = 0; i < pile.heights.size(); ++i) {
                const auto x = static_cast<float>(i);
                pile.heights[i] = depth * (0.6f + 0.3f * std::sin(0.05f * x) + 0.1f * std::sin(0.17f * x));
            }
        }
    }

    void cast() {
        std::istringstream places(options["at"].empty() ? "0.3,0.7,0.5" : options["at"]);
        const char* species[] = {"a", "b", "c"};
        for (size_t i = 0; i < world.companions.size(); ++i) {
            Pet& pet = world.companions[i];
            std::string place;
            std::getline(places, place, ',');
            pet.cancel_story();
            pet.species = pet.species_seen = static_cast<Species>(whole(species[i]));
            pet.x = left + width * std::strtof(place.c_str(), nullptr);
            pet.y = 0;
            pet.action = PetAction::Rest;
        }
    }

    void bring_fox(float x) {
        settings.fox_on = true;
        world.fox.arrive(width, 0);
        world.fox.x = x;
        world.fox.y = ground_at(world, x);
    }

    void step() {
        std::vector<WindowRect> windows;
        if (!options["window"].empty()) {
            windows.push_back({1, left + 0.3f * width, sky - 16 - number("window"), left + 0.7f * width, sky - 17});
        }
        const bool points = !options["pointer"].empty();
        world.update(frame_time, windows, false, 0, points ? left + width * number("pointer") : -500,
                     points ? sky - 70 : -500, settings);
    }

    void grab() {
        Pet& pet = world.companions[1];
        if (!pet.carried) pet.pick_up({pet.x, pet.y - 30}, pet.y, world.particles, world.sound_cues);
    }

    bool start(int scene) {
        world.scene_director.last_index = scene - 1;
        start_scene_now(world);
        return world.scene_director.running() && world.scene_director.last_index == scene;
    }

    bool acts() const {
        return world.scene_director.running() || world.pet_director.group.state != GroupPlayState::Idle ||
               std::any_of(world.companions.begin(), world.companions.end(), [](const Pet& pet) { return !!pet.play; });
    }

    // Leaves the director of their plays a single one to choose.
    bool start_play(int group, int solo) {
        PetDirector& director = world.pet_director;
        director.group_last_start.fill(director.clock + 1e6);
        director.solo_last_start.fill(director.clock + 1e6);
        if (group >= 0) director.group_last_start.at(static_cast<size_t>(group)) = -1000;
        if (solo >= 0) director.solo_last_start.at(static_cast<size_t>(solo)) = -1000;
        for (int i = 0; i < 60 * 35 && !acts(); ++i) {
            director.cooldown = 0;
            step();
        }
        director.cooldown = 1e6f;
        return acts();
    }

    bool start(const std::string& name) {
        if (name.starts_with("game")) return start_play(std::atoi(name.c_str() + 4), -1);
        if (name.starts_with("play")) return start_play(-1, std::atoi(name.c_str() + 4));
        return start(std::atoi(name.c_str()));
    }

    int stage() const {
        if (world.scene_director.running()) return world.scene_director.scene->phase;
        if (world.pet_director.group.state != GroupPlayState::Idle) return world.pet_director.group.beat;
        const Pet& first = world.companions.front();
        return first.play ? first.play->phase : -1;
    }

    // Between those who act.
    float middle() const {
        std::vector<size_t> actors;
        const GroupPlay& game = world.pet_director.group;
        if (world.scene_director.running()) {
            actors = world.scene_director.scene->cast;
        } else {
            actors.assign(game.cast.begin(), game.cast.begin() + static_cast<std::ptrdiff_t>(game.cast_len));
        }
        if (actors.empty()) {
            for (size_t i = 0; i < world.companions.size(); ++i) actors.push_back(i);
        }
        float sum = 0;
        for (const size_t actor : actors) sum += world.companions[actor].x;
        if (game.cast_len == 1) return (sum + world.fox.x) / 2;
        return sum / static_cast<float>(actors.size());
    }
};

}  // namespace

int main(int argc, char** argv) {
    if (argc < 3) {
        std::fputs("scene_strip FILE.ppm SCENE [NAME=VALUE ...]\n", stderr);
        return 1;
    }
    options["step"] = "0.5";
    for (int i = 3; i < argc; ++i) {
        const std::string argument = argv[i];
        const size_t sign = argument.find('=');
        if (sign == std::string::npos || !options.contains(argument.substr(0, sign))) {
            std::fprintf(stderr, "scene_strip: what is \"%s\"?\n", argv[i]);
            return 1;
        }
        options[argument.substr(0, sign)] = argument.substr(sign + 1);
    }
    seed_process(static_cast<uint64_t>(whole("seed")));
    Desktop desktop;
    if (!desktop.start(std::string(argv[2]))) {
        std::fputs("scene_strip: it doesn't start\n", stderr);
        return 1;
    }

    const int width = whole("width");
    const int frame_width = static_cast<int>(2 * desktop.width);
    FrameDriverState driver;
    RendererState lists;
    FrameBuffer frame;
    std::vector<Picture> pictures;
    float seconds = 0;
    constexpr float afterwards = 1.5f;
    float quiet = 0;
    const bool grabs = !options["grab"].empty();
    const bool ends_at_once = std::isdigit(argv[2][0]) && !grabs;
    for (int i = 1; quiet < (ends_at_once ? frame_time : afterwards); ++i) {
        if (seconds >= number("step") * static_cast<float>(pictures.size()) + number("from") &&
            seconds <= number("to")) {
            frame.ensure_back_buffer(frame_width, sky);
            render_frame(driver, lists, frame, desktop.world, desktop.settings, 1);
            const int left = std::clamp(static_cast<int>(desktop.middle()) - width / 2, 0, frame_width - width);
            Picture& picture = pictures.emplace_back(width + 2, picture_height + 2);
            for (int y = 0; y < picture_height; ++y) {
                std::copy_n(frame.buffer().row(sky - picture_height + y) + left, width, picture.buffer.row(y));
            }
            char title[32];
            std::snprintf(title, sizeof title, "%.1f  stage %d", static_cast<double>(seconds), desktop.stage());
            draw_text(picture.buffer, title, {4, 8}, 0.9f, 1, {0.1f, 0.15f, 0.25f}, 1);
        }
        if (grabs && seconds >= number("grab")) desktop.grab();
        desktop.step();
        seconds = static_cast<float>(i) * frame_time;
        quiet = desktop.acts() ? 0 : quiet + frame_time;
    }
    std::printf("%.1f s\n", static_cast<double>(seconds));

    const int columns = whole("columns");
    const int rows = (static_cast<int>(pictures.size()) + columns - 1) / columns;
    Picture sheet(columns * (width + 2), rows * (picture_height + 2));
    for (int i = 0; i < static_cast<int>(pictures.size()); ++i) {
        sheet.copy_from(pictures[static_cast<size_t>(i)], i % columns * (width + 2),
                        i / columns * (picture_height + 2));
    }
    return save_picture(argv[1], sheet.buffer, 0x8FA6C8, whole("zoom")) ? 0 : 1;
}
