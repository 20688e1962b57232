// Visitors in all they do, to look at while drawing them.
//
//     visitor_sheet FILE.ppm WHAT [NAME=VALUE ...]
//
// WHAT is one of
//
//     penguins    a row for each state, seen over time; from=STATE shows the way from that state
//     family      the leader and its chicks walking
//     snowplow    a visit from end to end, snow and all
//     train       from one end to the other, through deep snow; it is clicked on halfway
//     yeti        a row for each mode, seen over time; from=MODE shows the way from that mode
//     changes     a row for each change of the yeti's pose in an hour of its life, frame by frame
//     sleigh      Santa's flight
//     parcel      tossed up, falling, landed and opened
//
// Options: facing=1, scale=1, zoom=1 (each pixel so many wide), frames=8 (columns), size=1.12 (of a penguin),
// ground=8FA6C8 (colour behind them, as RRGGBB).

#include "picture.h"

#include "base/random.h"
#include "draw/lines.h"
#include "draw/pixel_font.h"
#include "renderer/effects/weather.h"
#include "renderer/fox_and_visitors/figures.h"

#include <array>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <string>

namespace {

// Settings shared by main and the drawing functions. The names listed here are also the ones main
// accepts, so a new option needs an entry here. An empty from means it wasn't given; 0 couldn't
// say that, being a real state and mode.
std::map<std::string, std::string> options{{"facing", "1"},  {"scale", "1"}, {"zoom", "1"},       {"frames", "8"},
                                           {"size", "1.12"}, {"from", ""},   {"ground", "8FA6C8"}};

float number(const char* name) {
    return std::strtof(options[name].c_str(), nullptr);
}

// Cells in rows and columns, each with a line to stand on.
struct Sheet {
    float cell_width;
    float cell_height;
    float ground_y;  // within a cell
    // Stands before picture because members are set up in the order of their declaration, and the
    // size of the picture is worked out from it. The cell sizes and ground_y stay unscaled.
    float scale = number("scale");
    Picture picture;
    Rgb ink;

    Sheet(float width, float height, float ground, int columns, int rows)
        : cell_width(width),
          cell_height(height),
          ground_y(ground),
          picture(static_cast<int>(width * static_cast<float>(columns) * scale),
                  static_cast<int>(height * static_cast<float>(rows) * scale)) {
        // The middle byte, green, is taken as the brightness of the ground. 8FA6C8 has A6 there,
        // which is 166 and above 128, so it gets the dark ink.
        const bool bright = (std::strtoul(options["ground"].c_str(), nullptr, 16) >> 8 & 255u) > 128;
        ink = bright ? Rgb{0.1f, 0.15f, 0.25f} : Rgb{0.85f, 0.9f, 1};
        for (int row = 0; row < rows; ++row) {
            const float y = (static_cast<float>(row) * height + ground) * scale;
            draw_line(picture.buffer, {0, y}, {static_cast<float>(picture.buffer.width), y}, 0.5f, ink, 0.35f);
        }
    }

    // The middle of a cell on its line.
    Vec2 place(int column, int row) const {
        // Not scaled, as the figures are handed the scale separately. In cells of 64 by 70 with
        // the line at 56, column 2 of row 1 gives 160 and 126.
        return {(static_cast<float>(column) + 0.5f) * cell_width, static_cast<float>(row) * cell_height + ground_y};
    }

    void name(int row, const std::string& text) {
        const Vec2 at{3, static_cast<float>(row + 1) * cell_height - 6};
        draw_text(picture.buffer, text, at * scale, 0.8f * scale, scale, ink, 0.8f);
    }
};

// A row's number is cast to PenguinState, so these names must keep the order of that enum. The
// last, pause, is no state of its own: posing makes it a walk with pause_time set.
constexpr std::array<const char*, 15> penguin_states{
    "walk", "slide",        "flee", "shiver", "hop",   "on back", "happy hop", "call",
    "dive", "head in snow", "peck", "sit",    "sleep", "held",    "pause",
};

// Sets up one moment by hand instead of running the penguin's update. progress goes from 0 in the
// first column to 1 in the last, while state_time runs the other way, from 1.6 down to 0.
Penguin posing(size_t row, float progress) {
    Penguin penguin;
    penguin.active = true;
    penguin.size = number("size");
    penguin.facing = number("facing");
    const bool pausing = row == penguin_states.size() - 1;
    penguin.state = penguin.prev_state = pausing ? PenguinState::Walk : static_cast<PenguinState>(row);
    penguin.phase = 1 + 7 * progress;
    penguin.pause_time = pausing ? 1.0f : 0.0f;
    penguin.look_aside = pausing ? std::sin(6 * progress) : 0.0f;
    penguin.flap_time = pausing && progress > 0.5f ? progress : 0.0f;
    penguin.state_time = (1 - progress) * (penguin.bow_duration = 1.6f);
    // Has to come after the general flap_time above, which would set it back to 0. It falls from
    // 1.2 to 0.2.
    if (penguin.state == PenguinState::Shiver) penguin.flap_time = 1.2f - progress;
    if (penguin.state == PenguinState::Slide) {
        penguin.sliding = true;
        penguin.slide_duration = 2.2f;
        // The small extra keeps slide_left above zero in the last column, where sliding is still
        // true.
        penguin.slide_left = 2.2f * (1 - progress) + 0.001f;
    }
    if (penguin.state == PenguinState::Flee) {
        penguin.flee_time = 1;
        penguin.startle_time = progress == 0 ? 0.1f : 0.0f;
        penguin.look_back = progress > 0.7f ? 1.0f : 0.0f;
    }
    if (penguin.state == PenguinState::Held) {
        penguin.held = true;
        penguin.tilt = 0.5f * std::sin(6 * progress);
    }
    // from is read as a number, so from=3 blends from shiver. pose_blend is 0 in the first column
    // and 1 in the last, where the row's own state has taken over.
    if (!options["from"].empty()) {
        penguin.prev_state = static_cast<PenguinState>(static_cast<int>(number("from")));
        penguin.pose_blend = progress;
    }
    return penguin;
}

Picture penguins(int frames) {
    Sheet sheet(64, 70, 56, frames, static_cast<int>(penguin_states.size()));
    for (size_t row = 0; row < penguin_states.size(); ++row) {
        for (int column = 0; column < frames; ++column) {
            // With a single column the divisor would be 0; taking at least 1 leaves progress at 0.
            const float progress = static_cast<float>(column) / static_cast<float>(std::max(frames - 1, 1));
            Penguin penguin = posing(row, progress);
            const Vec2 place = sheet.place(column, static_cast<int>(row));
            penguin.x = place.x;
            penguin.y = place.y;
            draw_penguin(sheet.picture.buffer, penguin, place.y, sheet.scale);
        }
        sheet.name(static_cast<int>(row), penguin_states[row]);
    }
    // A member of a local isn't moved on return by itself, so std::move is needed to avoid a copy.
    return std::move(sheet.picture);
}

// One walk seen every 2 seconds, which is 70 steps of 1/35 s. frames counts rows here, not
// columns, and the leader and the snow carry on from one row to the next.
Picture family(int frames) {
    constexpr float width = 760;
    Sheet sheet(width, 80, 64, 1, frames);
    Pile snow = Pile::new_ground(0, sheet.ground_y, width, true);
    std::unordered_map<WindowHandle, Pile> no_piles;
    std::vector<Particle> particles;
    Penguin leader;
    spawn_penguin_family(leader, width);
    for (int row = 0; row < frames; ++row) {
        for (int i = 0; i < 70; ++i) leader.update_family(1 / 35.0f, width, snow, no_piles, {}, 0, 0, particles);
        const float top = static_cast<float>(row) * sheet.cell_height;
        // The walk itself stays at the height of the first row. Only copies are moved down for
        // drawing; moving the real snow or leader would upset the updates for the next row.
        Pile shown = snow;
        shown.top_y += top;
        draw_ground_pile(sheet.picture.buffer, shown, sheet.scale, 0);
        Penguin copy = leader;
        copy.y += top;
        for (Penguin& chick : copy.followers) chick.y += top;
        draw_penguin(sheet.picture.buffer, copy, copy.y, sheet.scale);
    }
    return std::move(sheet.picture);
}

Picture snowplow(int frames) {
    constexpr float width = 640;
    // The sheet is 120 wider than the ground the plow works on. Everything is drawn 60 further
    // right, which leaves a margin at both ends to see it come and go.
    Sheet sheet(width + 120, 84, 72, 1, frames);
    Pile snow = Pile::new_ground(0, sheet.ground_y, width, false);
    for (float& height : snow.heights) height = 22;
    std::unordered_map<WindowHandle, Pile> no_piles;
    std::vector<Particle> particles;
    std::vector<SoundCue> cues;
    Snowplow plow;
    // enter is repeated until the plow faces the way that was asked for. The loop has no other
    // end, so facing must be a value that enter can give.
    do {
        plow.enter(width, sheet.ground_y, {});
    } while (plow.facing != number("facing"));
    constexpr std::array<const char*, 5> stages{"entering", "plowing", "dumping", "reversing", "driving off"};
    for (int row = 0; row < frames; ++row) {
        // The rows share out 7.6 seconds, which makes 33 steps for each of 8 rows. The division
        // drops the remainder, so with 300 rows there would be no steps and no movement.
        const int steps = static_cast<int>(7.6f * 35) / frames;
        for (int i = 0; i < steps; ++i) plow.update(1 / 35.0f, width, snow, no_piles, {}, particles, cues);
        const float top = static_cast<float>(row) * sheet.cell_height;
        Pile shown = snow;
        shown.x0 += 60;
        shown.top_y += top;
        draw_ground_pile(sheet.picture.buffer, shown, sheet.scale, 0);
        Snowplow copy = plow;
        // The shift is sideways only here; heights are moved below, and each list of smoke, spray
        // and puffs has its own y to move.
        copy.shift_x(60);
        copy.y += top;
        for (PlowSmoke& puff : copy.smoke) puff.y += top;
        for (PlowSpray& bit : copy.spray) bit.y += top;
        for (PlowSpray& puff : copy.rear_puffs) puff.y += top;
        draw_snowplow(sheet.picture.buffer, copy, copy.y, sheet.scale);
        sheet.name(row, stages[static_cast<size_t>(plow.stage)]);
    }
    return std::move(sheet.picture);
}

Picture train(int frames) {
    constexpr float width = 800;
    Sheet sheet(width, 140, 124, 1, frames);
    Pile snow = Pile::new_ground(0, sheet.ground_y, width, false);
    for (size_t i = 0; i < snow.heights.size(); ++i) {
        snow.heights[i] = 14 + 8 * std::sin(0.07f * static_cast<float>(i));
    }
    std::vector<Particle> particles;
    std::vector<SoundCue> cues;
    Train express;
    do {
        express.start(width, sheet.ground_y, cues);
    } while (express.dir != number("facing"));
    for (int row = 0; row < frames; ++row) {
        const int steps = static_cast<int>(8.4f * 35) / frames;
        for (int i = 0; i < steps; ++i) {
            express.update(1 / 35.0f, width, sheet.ground_y, 8, snow, particles, cues);
            // Stands in for the click and happens once. With 8 rows of 36 steps it comes in the
            // fifth row, after 163 of the 288 steps.
            if (row == frames / 2 && i == steps / 2) express.whistle(particles, cues);
        }
        const float top = static_cast<float>(row) * sheet.cell_height;
        Pile shown = snow;
        shown.top_y += top;
        draw_ground_pile(sheet.picture.buffer, shown, sheet.scale, 0);
        Train copy = express;
        copy.y += top;
        for (TrainPuff& puff : copy.puffs) puff.y += top;
        draw_train(sheet.picture.buffer, copy, copy.y, sheet.scale);
    }
    return std::move(sheet.picture);
}

// Must keep the order of YetiMode, as rows are cast to modes and yeti_changes looks names up by
// mode. The pace table in yeti_in follows the same order.
constexpr std::array<const char*, 14> yeti_modes{"stroll",    "approach", "dash",   "knocked", "chase",
                                                 "snowballs", "warm",     "laugh",  "angel",   "juggle",
                                                 "wave",      "rest",     "tumble", "leave"};

// Sets up one moment by hand, as posing does. progress spans 2.4 seconds, and phase advances at
// the mode's pace: chase has 13.5, so its last column is at 32.4.
Yeti yeti_in(YetiMode mode, float progress) {
    constexpr float seconds = 2.4f;
    constexpr std::array<float, 14> pace{6.8f, 4.5f, 13, 9.5f, 13.5f, 6, 2.8f, 10, 7.5f, 10, 7.5f, 4.5f, 4.5f, 6.8f};
    const float time = seconds * progress;
    Yeti yeti;
    yeti.active = true;
    yeti.facing = number("facing");
    yeti.mode = mode;
    yeti.phase = pace[static_cast<size_t>(mode)] * time;
    yeti.blink = -1;
    yeti.mouth_open = mode == YetiMode::Dash || mode == YetiMode::Chase ? 0.9f : 0.0f;
    yeti.hop_time = time;
    yeti.mode_left = seconds - time;
    yeti.warm = progress;
    if (mode == YetiMode::Knocked) yeti.hit_cooldown = 1.65f * (1 - progress);
    if (mode == YetiMode::Approach && progress < 0.5f) yeti.vx = 72;
    if (mode == YetiMode::Approach) yeti.windup_time = std::max(progress - 0.5f, 0.0f);
    if (mode == YetiMode::SnowballPlay) {
        yeti.windup_time = 1.6f * progress;
        yeti.throw_pause = progress > 0.7f ? 1.4f * (1 - progress) + 0.001f : 0.0f;
    }
    return yeti;
}

Picture yeti(int frames) {
    Sheet sheet(132, 152, 138, frames, static_cast<int>(yeti_modes.size()));
    for (size_t row = 0; row < yeti_modes.size(); ++row) {
        for (int column = 0; column < frames; ++column) {
            const float progress = static_cast<float>(column) / static_cast<float>(std::max(frames - 1, 1));
            Yeti shown = yeti_in(static_cast<YetiMode>(row), progress);
            if (!options["from"].empty()) {
                // Each column blends from the same pose, the old mode at 0.3 of its time, so the
                // start of the change stays fixed along the row.
                shown.prev_pose = yeti_pose(yeti_in(static_cast<YetiMode>(static_cast<int>(number("from"))), 0.3f));
                shown.pose_blend = progress;
            }
            const Vec2 place = sheet.place(column, static_cast<int>(row));
            shown.x = place.x;
            shown.y = place.y;
            draw_yeti(sheet.picture.buffer, shown, place.y, sheet.scale);
        }
        sheet.name(static_cast<int>(row), yeti_modes[row]);
    }
    return std::move(sheet.picture);
}

// Runs the real update for an hour of the yeti's time and keeps the frames of each kind of change
// when it is first met. The sheet is made afterwards, because its number of rows is the number of
// pairs that turned up.
Picture yeti_changes(int frames) {
    constexpr float width = 1000;
    constexpr float hour = 3600;
    constexpr float dt = 1 / 35.0f;
    // row points at a value in this map while more pairs are added. A std::map leaves its values
    // where they are, so the pointer stays good.
    std::map<std::pair<YetiMode, YetiMode>, std::vector<Yeti>> changes;
    std::vector<Yeti>* row = nullptr;
    std::vector<Particle> particles;
    std::vector<SoundCue> cues;
    FishingSpot spot;
    Yeti now;
    now.enter(width, 0);
    for (float time = 0; time < hour; time += dt) {
        if (std::fmod(time, 25.0f) < dt) now.knock(particles, cues);
        if (std::fmod(time, 60.0f) < dt) spot = {.x = 400, .remaining = 9.5f, .active = true};
        spot.update(dt, 0);
        const Yeti before = now;
        const bool fox = std::fmod(time, 200.0f) < 100;
        now.update(dt, width, 0, 500 + 440 * std::sin(0.035f * time), fox, 700, true, spot, particles, cues);
        // A fall in pose_blend marks the start of a new change. If the pair is already in the map,
        // row becomes null, which also ends the recording of the change before it.
        if (now.pose_blend < before.pose_blend) {
            const auto [change, is_new] = changes.try_emplace({before.mode, now.mode});
            row = is_new ? &change->second : nullptr;
            // The frame from before the change comes first, then one for each step: 8 columns
            // cover 7 steps, or 0.2 seconds. A change cut short by another leaves a shorter row.
            if (row) row->push_back(before);
        }
        if (row && row->size() < static_cast<size_t>(frames)) row->push_back(now);
        // These lists aren't drawn here, and without clearing they could keep growing over some
        // 126000 steps.
        particles.clear();
        cues.clear();
    }
    Sheet sheet(132, 152, 138, frames, static_cast<int>(changes.size()));
    int i = 0;
    for (const auto& [modes, life] : changes) {
        int column = 0;
        for (Yeti shown : life) {
            const Vec2 place = sheet.place(column++, i);
            shown.x = place.x;
            // The run had its ground at 0, so y is added to the line and keeps any hop, while x is
            // replaced to bring the yeti into its cell.
            shown.y += place.y;
            draw_yeti(sheet.picture.buffer, shown, place.y, sheet.scale);
        }
        const auto name = [](YetiMode mode) { return std::string(yeti_modes[static_cast<size_t>(mode)]); };
        sheet.name(i++, name(modes.first) + " to " + name(modes.second));
    }
    return std::move(sheet.picture);
}

Picture sleigh(int frames) {
    constexpr int columns = 2;
    // Rounded up, so that an odd number of frames has a cell for the last one: 7 frames need 4
    // rows.
    Sheet sheet(420, 150, 138, columns, (frames + 1) / columns);
    std::vector<Particle> particles;
    SantaVisit visit;
    visit.ground = sheet.ground_y;
    visit.start(4000, 1000);
    for (int i = 0; i < frames; ++i) {
        for (int step = 0; step < 5; ++step) visit.update(1 / 35.0f, 4000, visit.ground, 0, 0, particles);
        SantaVisit copy = visit;
        const Vec2 place = sheet.place(i % columns, i / columns);
        copy.dir = number("facing");
        copy.x = place.x - 10 * copy.dir;
        copy.y = place.y - 76;
        copy.ground = place.y;
        draw_santa_sleigh(sheet.picture.buffer, copy, {copy.ground, copy.ground, copy.ground}, sheet.scale);
    }
    return std::move(sheet.picture);
}

Picture parcel(int frames) {
    struct Stage {
        const char* name;
        bool landed, parachute;
        float age, open;  // from one column to the next
    };
    constexpr std::array<Stage, 4> stages{{{"tossed", false, false, 0.2f, 0},
                                           {"falling", false, true, 0.5f, 0},
                                           {"landed", true, false, 0.3f, 0},
                                           {"opening", true, false, 0.1f, 0.22f}}};
    Sheet sheet(92, 110, 96, frames, static_cast<int>(stages.size()));
    for (size_t row = 0; row < stages.size(); ++row) {
        const Stage& stage = stages[row];
        for (int column = 0; column < frames; ++column) {
            const auto n = static_cast<float>(column);
            // Scaled here because draw_gift_box takes the place as plain numbers, where the other
            // figures carry theirs unscaled.
            const Vec2 place = (sheet.place(column, static_cast<int>(row)) - Vec2{0, 2}) * sheet.scale;
            draw_gift_box(sheet.picture.buffer, place.x, place.y, stage.landed, stage.parachute, 0.8f * n,
                          stage.age * n, stage.open * n, sheet.scale);
        }
        sheet.name(static_cast<int>(row), stage.name);
    }
    return std::move(sheet.picture);
}

}  // namespace

int main(int argc, char** argv) {
    const std::map<std::string, Picture (*)(int)> sheets{
        {"penguins", penguins}, {"family", family},        {"snowplow", snowplow}, {"train", train},
        {"yeti", yeti},         {"changes", yeti_changes}, {"sleigh", sleigh},     {"parcel", parcel}};
    const auto chosen = argc < 3 ? sheets.end() : sheets.find(argv[2]);
    if (chosen == sheets.end()) {
        std::puts(
            "visitor_sheet FILE.ppm penguins|family|snowplow|train|yeti|changes|sleigh|parcel [facing=..] [scale=..] "
            "[zoom=..]\n"
            "    [frames=..] [size=..] [from=STATE|MODE] [ground=RRGGBB]");
        return 1;
    }
    for (int i = 3; i < argc; ++i) {
        const std::string argument = argv[i];
        const size_t sign = argument.find('=');
        // The name is checked before anything is stored, because the subscript below would add an
        // unknown name without complaint.
        if (sign == std::string::npos || !options.contains(argument.substr(0, sign))) {
            std::fprintf(stderr, "visitor_sheet: what is \"%s\"?\n", argv[i]);
            return 1;
        }
        options[argument.substr(0, sign)] = argument.substr(sign + 1);
    }
    // A fixed seed, set before anything is drawn, gives each run the same start for chance.
    seed_process(7);
    const Picture picture = chosen->second(std::max(static_cast<int>(number("frames")), 1));
    const auto ground = static_cast<uint32_t>(std::strtoul(options["ground"].c_str(), nullptr, 16));
    return save_picture(argv[1], picture.buffer, ground, static_cast<int>(number("zoom"))) ? 0 : 1;
}
