// Pictures of the settings panel: panel_sheet FOLDER [SCALE]
// Writes each tab, closed and open, the welcome tour and some states as PPM files.

#include "panel/panel.h"
#include "platform/timers.h"

#include <array>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iostream>

namespace {

// Keeps what would be shown, over a grey desktop.
class PictureWindow final : public PanelWindow {
public:
    explicit PictureWindow(float scale) : scale_(scale) {}

    float scale() const override { return scale_; }
    // There is no window on a screen, so showing, moving, focus and timers do nothing here. The
    // panel's output arrives through present alone.
    void show(const PixelBox&) override {}
    void place(const PixelBox&) override {}
    void raise() override {}
    void step_aside(bool) override {}
    void hide() override {}
    void take_focus() override {}
    void take_all_keys(bool) override {}
    PixelBox area() const override { return {}; }
    std::vector<PixelBox> covered() const override { return {}; }
    void set_timer(PanelInputKind, int) override {}

    // Replaces the picture from the call before. A sheet may be rendered more than once while it
    // is prepared, and only the last rendering is to be saved.
    void present(const Picture& picture) override {
        width = picture.width;
        height = picture.height;
        rgb.clear();
        for (const uint32_t pixel : picture.pixels) {
            // The grey that shows through: none behind an opaque pixel, 150 behind an empty one,
            // 74 at alpha 128. Colours are added without being weighted by alpha, so they must
            // come premultiplied; then the sum stays within 255.
            const uint32_t behind = 150 * (255 - (pixel >> 24)) / 255;
            for (const int shift : {16, 8, 0}) rgb += static_cast<char>((pixel >> shift & 255) + behind);
        }
    }

    // Three bytes a pixel in the order red, green, blue, as P6 wants them. It is binary data and
    // may hold zero bytes, so write it by its size, not as a C string.
    std::string rgb;
    int width = 0;
    int height = 0;

private:
    float scale_;
};

// The name becomes the file name, so it must be unique among the sheets. The function runs once
// the panel has its window, scale and tab, and before the final rendering.
struct Sheet {
    const char* name;
    uint8_t tab;
    std::function<void(Panel&, Settings&)> prepare;
};

void open_all(Settings& settings) {
    settings.panel_more_weather = settings.panel_more_toys = settings.panel_more_settings = true;
}

// Points at the middle of a control.
void point_at(Panel& panel, const Settings& settings, ControlKind kind, uint8_t index = 0) {
    // The regions are read after rendering with the current settings, so whatever moves controls
    // has to be set before this call. The pointer itself shows only in the next rendering, which
    // main does.
    panel.render(settings);
    for (const PanelHitRegion& region : panel.hit_regions) {
        // The first match wins; without one the pointer stays as it was.
        if (region.kind != kind || region.index != index) continue;
        panel.pointer = Vec2{(region.rect.x0 + region.rect.x1) / 2, (region.rect.y0 + region.rect.y1) / 2};
        return;
    }
}

const std::array sheets{
    Sheet{"weather", 0, [](Panel&, Settings&) {}},
    Sheet{"weather-more", 0,
          [](Panel& panel, Settings& settings) {
              // Opened first, so that the slider is looked up in the layout that will be saved.
              open_all(settings);
              point_at(panel, settings, ControlKind::Slider, 3);
          }},
    Sheet{"toys", 1, [](Panel& panel, Settings& settings) { point_at(panel, settings, ControlKind::PickPet, 4); }},
    Sheet{"toys-more", 1,
          [](Panel& panel, Settings& settings) {
              open_all(settings);
              settings.pet_friends = 1;
              settings.campfire_on = true;
              panel.scene_pick = 19;
              panel.focus_running = true;
              // Taken when the sheet is prepared, not when the table is built, so about 24 minutes
              // and 5 seconds are left in the picture.
              panel.focus_end = std::chrono::steady_clock::now() + std::chrono::seconds(1445);
              panel.wish_box_open = true;
              panel.wish_input = "A pair of skates and more snow, please";
          }},
    Sheet{"settings", 2,
          [](Panel& panel, Settings& settings) {
              settings.launch_at_startup = panel.startup_blocked = true;
              point_at(panel, settings, ControlKind::NameBox);
          }},
    Sheet{"settings-more", 2,
          [](Panel& panel, Settings& settings) {
              open_all(settings);
              settings.screens = ScreensMode::Choose;
              // The same "b" stands first in the second monitor below; change both together.
              settings.screens_off = {"b"};
              settings.season = WeatherEffect::Sakura;
              panel.wallpapers_available = true;
              panel.monitors = {{"a", "1 · 1920×1080", true}, {"b", "2 · 2560×1440", false}};
              panel.notice = "Your settings file was damaged. Quillaby has restored it from its backup.";
              panel.reset_armed = true;
              panel.status = {"On/off shortcut is now Ctrl+Alt+Q", false, std::chrono::steady_clock::now()};
          }},
    Sheet{"tour-1", 0, [](Panel& panel, Settings&) { panel.tour_page = 0; }},
    Sheet{"tour-2", 0, [](Panel& panel, Settings&) { panel.tour_page = 1; }},
    Sheet{"tour-3", 0, [](Panel& panel, Settings&) { panel.tour_page = 2; }},
};

}  // namespace

int main(int argc, char** argv) {
    if (argc < 2 || !start_platform(argc, argv)) {
        std::cerr << "usage: panel_sheet FOLDER [SCALE]\n";
        return 1;
    }
    const std::filesystem::path folder = argv[1];
    const float scale = argc > 2 ? std::strtof(argv[2], nullptr) : 1.0f;
    std::filesystem::create_directories(folder);
    for (const Sheet& sheet : sheets) {
        auto window = std::make_unique<PictureWindow>(scale);
        // Taken before the pointer is moved into the panel. The move leaves the window where it
        // is, so the reference holds as long as the panel keeps it, which covers the writing of
        // the file.
        const PictureWindow& shown = *window;
        // Settings and panel are new for each sheet, so nothing that one sheet prepares shows up
        // in the next.
        Settings settings;
        Panel panel = Panel::create();
        panel.window = std::move(window);
        panel.scale = scale;
        panel.tab = sheet.tab;
        panel.shortcuts = {"Ctrl+Alt+F", "Ctrl+Alt+S", "Ctrl+Alt+P", "Ctrl+Alt+K"};
        sheet.prepare(panel, settings);
        // Needed even after point_at has rendered, since the pointer was set after that.
        panel.render(settings);
        std::ofstream file(folder / (std::string(sheet.name) + ".ppm"), std::ios::binary);
        file << "P6\n" << shown.width << ' ' << shown.height << "\n255\n" << shown.rgb;
    }
    return 0;
}
