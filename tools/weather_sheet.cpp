// Pictures of every kind of weather over a small desktop, at 100 % and 200 % scale.
//
//     weather_sheet FOLDER [SECONDS [NAME [COUNT STEP]]]
//
// COUNT pictures, STEP seconds apart, make a film.

#include "base/random.h"
#include "draw/blend.h"
#include "renderer/frame_driver.h"
#include "world/world.h"

#include <cstdio>
#include <cstdlib>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace {

// The world, the painted desk and the frames all take their size from these two. They are in units
// of 100 % scale and are multiplied up for 200 %.
constexpr int desk_width = 1280;
constexpr int desk_height = 720;
constexpr float taskbar_top = 680;

// Topmost first.
const std::vector<WindowRect> windows{
    {11, 330, 300, 800, 590},
    {12, 620, 190, 1130, 520},
    {13, 110, 130, 560, 430},
};

// choose runs before the world is made, arrange after the warm-up. A clock set to 23:59:50 any
// earlier would be past midnight once the usual 75 seconds had run. The name becomes part of the
// file name, so two sheets with one name would overwrite each other.
struct Sheet {
    std::string_view name;
    bool dark;
    std::function<void(Settings&)> choose;
    std::function<void(World&)> arrange = [](World&) {};  // before the first picture
};

// The lambda holds a copy of season, as it is called after this function has returned.
std::function<void(Settings&)> effect(WeatherEffect season) {
    return [season](Settings& settings) { settings.season = season; };
}

const std::vector<Sheet> sheets{
    {"snow", false, [](Settings&) {}},
    {"snow-dark", true, [](Settings& s) { s.wind_style = WindStyle::Gusty, s.wind = 0.5f; }},
    {"blizzard", true, [](Settings& s) { s.set_preset(Preset::Blizzard), s.wind_style = WindStyle::Blizzard; }},
    {"snow-behind", false, [](Settings& s) { s.snow_behind_windows = true, s.amount = 0.8f; }},
    {"golden", true, [](Settings& s) { s.amount = 0.7f; }},
    {"frost", true, [](Settings& s) { s.amount = 0, s.foggy_glass_on = false; }},
    {"glass", true, [](Settings& s) { s.season = WeatherEffect::Rain, s.foggy_glass_on = true; }},
    {"fireworks", true, effect(WeatherEffect::Fireworks)},
    {"fireworks-light", false, effect(WeatherEffect::Fireworks)},
    {"countdown", true, effect(WeatherEffect::Snow),
     [](World& world) { set_local_time(world, 2030, 12, 31, 23, 59, 50); }},
    {"midnight", true, effect(WeatherEffect::Snow), [](World& world) { set_local_time(world, 2031, 1, 1, 0, 0, 0); }},
    {"rain", false, effect(WeatherEffect::Rain)},
    {"lightning", true, effect(WeatherEffect::Rain), [](World& world) { world.lightning_timer = 0; }},
    {"sakura", false, effect(WeatherEffect::Sakura)},
    {"autumn", false, effect(WeatherEffect::Autumn)},
    {"aurora", true, effect(WeatherEffect::Aurora)},
    {"aurora-light", false, effect(WeatherEffect::Aurora)},
    {"surge", true, effect(WeatherEffect::Aurora), [](World& world) { world.night_sky.surge_timer = 0; }},
    {"starfall", true, effect(WeatherEffect::Starfall)},
    {"starfall-light", false, effect(WeatherEffect::Starfall)},
    {"fireflies", true, effect(WeatherEffect::Fireflies)},
    {"fireflies-light", false, effect(WeatherEffect::Fireflies)},
};

void fill(std::vector<Rgb>& desk, float scale, Rect box, Rgb colour) {
    // Rounds down to whole pixels, and the far edges are left out, so boxes that share an edge
    // meet without gap or overlap. Nothing is clipped: a box has to lie within the desk.
    const auto px = [scale](float v) { return static_cast<int>(v * scale); };
    for (int y = px(box.y0); y < px(box.y1); ++y) {
        for (int x = px(box.x0); x < px(box.x1); ++x) desk[static_cast<size_t>(y * px(desk_width) + x)] = colour;
    }
}

// A wallpaper, three windows with text in them and a taskbar.
std::vector<Rgb> paint_desk(float scale, bool dark) {
    std::vector<Rgb> desk(static_cast<size_t>(desk_width * scale * desk_height * scale));
    const Rgb top = dark ? Rgb{0.05f, 0.07f, 0.15f} : Rgb{0.36f, 0.55f, 0.72f};
    const Rgb bottom = dark ? Rgb{0.13f, 0.2f, 0.32f} : Rgb{0.72f, 0.8f, 0.84f};
    for (float y = 0; y < desk_height; ++y) {
        fill(desk, scale, {0, y, desk_width, y + 1}, mix(top, bottom, y / desk_height));
    }
    const Rgb page = dark ? Rgb{0.13f, 0.13f, 0.15f} : Rgb{0.97f, 0.97f, 0.97f};
    const Rgb bar = dark ? Rgb{0.2f, 0.2f, 0.23f} : Rgb{0.86f, 0.88f, 0.91f};
    // The list has the topmost window first, so painting goes backwards and lets nearer windows
    // cover the others. The world is given the same list, which keeps its windows in line with the
    // painted ones.
    for (auto window = windows.rbegin(); window != windows.rend(); ++window) {
        const Rect box{window->left, window->top, window->right, window->bottom};
        fill(desk, scale, box, page);
        fill(desk, scale, {box.x0, box.y0, box.x1, box.y0 + 30}, bar);
        for (float y = box.y0 + 50; y + 20 < box.y1; y += 18) {
            // The hash takes unscaled coordinates, so a line of text ends at the same place at
            // both scales.
            const float end = box.x1 - 30 - 120 * position_hash(y, box.x0);
            fill(desk, scale, {box.x0 + 24, y, end, y + 5}, mix(page, dark ? Rgb{1, 1, 1} : Rgb{}, 0.35f));
        }
    }
    fill(desk, scale, {0, taskbar_top, desk_width, desk_height}, dark ? Rgb{0.09f, 0.1f, 0.12f} : bar);
    for (float x = 420; x < 860; x += 48) {
        fill(desk, scale, {x, taskbar_top + 8, x + 24, desk_height - 8}, mix(bar, {0.2f, 0.4f, 0.8f}, 0.6f));
    }
    return desk;
}

bool write_picture(const std::string& path, const FrameBuffer& frame, const std::vector<Rgb>& desk) {
    std::FILE* file = std::fopen(path.c_str(), "wb");
    if (!file) return false;
    std::fprintf(file, "P6 %d %d 255\n", frame.width, frame.height);
    for (size_t i = 0; i < frame.pixels.size(); ++i) {
        const uint32_t pixel = frame.pixels[i];
        // The frame's colours are added whole, as already multiplied by their alpha, and the desk
        // fills what is left. Alpha 128 leaves 127/255, so a channel of 100 over 0.6 gives 100 +
        // 76.2, written as 176. The cap at 255 stops a larger sum from wrapping round in its byte.
        const float keep = 1 - static_cast<float>(pixel >> 24) / 255;
        const auto channel = [&](int shift, float below) {
            const float value = static_cast<float>((pixel >> shift) & 255) + 255 * below * keep;
            std::fputc(static_cast<int>(std::min(value + 0.5f, 255.0f)), file);
        };
        channel(16, desk[i].r);
        channel(8, desk[i].g);
        channel(0, desk[i].b);
    }
    // Buffered bytes may fail to reach the disk only now, so closing has to succeed too.
    return std::fclose(file) == 0;
}

struct Film {
    std::string folder;
    int seconds = 75;  // before the first picture
    int count = 1;
    float step = 1;  // s
};

bool draw_sheet(const Sheet& sheet, const Film& film) {
    Settings settings;
    settings.snow_on_icons = true;
    // Has to come before the world, which is built from these settings.
    sheet.choose(settings);
    World world(desk_width, desk_height, settings);
    set_monitor_layout(world, {{0, 0, desk_width, desk_height, taskbar_top, true, false, true, false}});
    world.golden_day = sheet.name == "golden";
    world.active_window = windows[0].handle;
    const auto run = [&](float seconds) {
        // Rounded to whole steps of 1/35 s: 75 seconds are 2625 steps, while a STEP of 0.01 would
        // give none.
        for (int i = 0; i < static_cast<int>(seconds * 35 + 0.5f); ++i) {
            world.update(1.0f / 35, windows, true, taskbar_top, 900, 600, settings);
        }
    };
    run(static_cast<float>(film.seconds));
    sheet.arrange(world);
    for (int i = 0; i < film.count; ++i) {
        // Runs before the first picture too, so with the defaults that one is taken after 76
        // seconds.
        run(film.step);
        // The world isn't run between the two scales, so both show the same moment. Each has its
        // own driver, lists and buffer, so these carry nothing over from one size to the other.
        for (const int scale : {1, 2}) {
            FrameDriverState driver;
            RendererState lists;
            FrameBuffer frame;
            frame.ensure_back_buffer(desk_width * scale, desk_height * scale);
            render_frame(driver, lists, frame, world, settings, static_cast<float>(scale));
            std::string path = film.folder + "/" + std::string(sheet.name) + "-" + std::to_string(scale) + "x";
            // Two digits keep the files of a film in order: picture 7 becomes 107 and then 07.
            // They are enough for 100 pictures.
            if (film.count > 1) path += "-" + std::to_string(100 + i).substr(1);
            if (!write_picture(path + ".ppm", frame, paint_desk(static_cast<float>(scale), sheet.dark))) {
                std::fprintf(stderr, "weather_sheet: can't write %s.ppm\n", path.c_str());
                return false;
            }
        }
    }
    return true;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 2) {
        std::fprintf(stderr, "usage: weather_sheet FOLDER [SECONDS [NAME [COUNT STEP]]]\n");
        return 1;
    }
    // Seeded once for the whole run, so random numbers used up by one sheet shift the start of the
    // next.
    seed_process(20240101);
    Film film{.folder = argv[1]};
    if (argc > 2) film.seconds = std::atoi(argv[2]);
    // COUNT is taken only together with STEP; without both, one picture is made.
    if (argc > 5) {
        film.count = std::atoi(argv[4]);
        film.step = std::strtof(argv[5], nullptr);
    }
    for (const Sheet& sheet : sheets) {
        if (argc > 3 && sheet.name != argv[3]) continue;
        if (!draw_sheet(sheet, film)) return 1;
    }
}
