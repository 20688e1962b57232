// Pictures of the things that scenes bring, in all their states, at 100 % and at 200 %.
//
//     prop_sheet FOLDER

#include "picture.h"

#include "renderer/props/props.h"

#include <cstdio>
#include <string>
#include <vector>

namespace {

// Puts props in fixed states into one list and draws it as a grid, once at scale 1 and once at
// scale 2, each into its own PPM file in the given folder. A prop's index in the list decides its
// cell, so each group is filled up to a whole row with invisible props, and main can divide the
// count by the columns without a rest. Positions are relative to the prop's own cell, because each
// one is drawn on a small picture that is then copied into the sheet.
constexpr int cell_width = 150;
constexpr int cell_height = 96;
constexpr int columns = 8;
// Counted from the top of a cell, which leaves 18 units below the ground.
constexpr float ground = 78;

// Collects the props in the order of their cells. Things added one by one are not padded, so
// whoever does that has to fill whole rows.
struct States {
    std::vector<Prop> all;

    // On the ground in the middle of its cell; each comes in a new row of the sheet.
    void row(std::initializer_list<stage::Thing> things) {
        // Five things are followed by three props with alpha 0, eight by none; nine would run on
        // into a second row.
        for (const stage::Thing& thing : things) add(thing);
        while (all.size() % columns != 0) all.emplace_back().alpha = 0;
    }
    // The reference holds only until the next prop is added, since the vector may then move its
    // contents.
    Prop& add(const stage::Thing& thing) {
        Prop& prop = all.emplace_back();
        // Has to be set before the height is read below, because the traits are asked of the prop
        // that holds it.
        prop.thing = thing;
        prop.x = cell_width / 2;
        // Here y is the top edge: a thing 20 high gets 58, so that its foot stands at 78.
        prop.y = ground - prop.traits().height;
        prop.pinned = prop.grounded = true;
        prop.phase = 0.7f;
        return prop;
    }
};

std::vector<Prop> everything() {
    using namespace stage;
    // These are 35 and 75 in the cell's own units; a track between them ends at the middle, where
    // the prop stands.
    constexpr float left = cell_width / 2 - 40;
    constexpr float middle = cell_width / 2;
    States states;
    states.row({Skateboard{}, Sled{}, Sled{Vec2{140, 50}}, SnowHeap{}, Sparkle{}, SnowmanBall{.radius = 4},
                SnowmanBall{.radius = 16, .roll = 1, .track = Track{{left, ground}, {middle, ground}}},
                SnowmanBall{.radius = 7, .has_face = true}});
    states.row({Snowman{}, Snowman{.has_head = true}, Snowman{.has_head = true, .face = 1},
                Snowman{.has_head = true, .has_arms = true, .face = 3, .sparkle = {0, -50}, .sparkle_left = 0.4f},
                Snowman{.side = -1, .has_head = true, .has_arms = true, .face = 3}});

    states.row({LooseScarf{}, LooseScarf{.length = 0.5f, .ripple = 2}, WornScarf{}, WornScarf{.facing = -1},
                WornScarf{.long_tail = false}, TautScarf{{135, 74}, 0}, TautScarf{{135, 81}, 3.3f}});
    states.row({SnowDrift{0.3f}, SnowDrift{1}, Treat{TreatKind::Cookie}, Treat{TreatKind::Cookie, true},
                Treat{TreatKind::Fish}, Treat{TreatKind::Fish, true}, Treat{TreatKind::Carrot},
                Treat{TreatKind::Carrot, true}});
    states.row({IceSlide{4}, IceSlide{40}, IceSlide{140}, IceRink{.width = 130}, IceRink{.width = 130, .burst = 0},
                IceRink{.width = 130, .marks = 8, .burst = 0, .skater_x = 30, .fresh_trail = 0.85f}});
    states.row({MusicBox{}, MusicBox{.lid = 0.4f}, MusicBox{.plays = true, .lid = 1, .played = 1},
                MusicBox{.plays = true, .lid = 1, .played = 2.3f, .crank_side = -1}, SnowAngel{}, SnowAngel{1, 0.6f},
                SnowAngel{1, 1.02f}, SnowAngel{1.06f, 1.08f, true}});
    // Reaches the last snow angel only because its row has exactly eight things. In a shorter row
    // the last prop would be invisible padding.
    states.all.back().angle = 0.44f;

    states.row({Kite{.line_end = Vec2{110, 85}}, Kite{.wind = -1, .flutter = 2}, SnowTracks{50}, SnowTracks{-50},
                SnowballPile{1}, SnowballPile{2}, SnowballPile{3}, ThrownSnowball{}});
    // Lifts the kites added so far by 50 units into the air. A kite in a later row would stay on
    // the ground.
    for (Prop& prop : states.all) prop.y -= prop.is<Kite>() ? 50.0f : 0.0f;
    states.row(
        {SnowFort{1}, SnowFort{2}, SnowFort{3}, SnowFort{3, 0.5f}, SnowFort{3, 1}, SnowBrick{0.78f}, SnowBrick{1.08f}});
    states.row({WarmGlow{0.3f, 0}, WarmGlow{1, 1}, SleepBubble{0.2f}, SleepBubble{1, -1, 1.2f, 1.4f},
                DeliveryTree{.tilt = 1.48f}, DeliveryTree{}, DeliveryTree{0, 4, true}, DeliveryTree{0, 6, true, true}});
    states.row({TeamFort{false, 1}, TeamFort{false, 4, 1}, TeamFort{true, 6, 3}, Igloo{1}, Igloo{3}, Igloo{5}, Igloo{7},
                Igloo{8, true, 1}});
    // Four things, so the right half of this row stays empty.
    states.row({CocoaStand{4, 1}, CocoaStand{2, 2, 0.2f, 1}, CocoaStand{0, 3}, Marshmallow{}});

    states.row({ParadeSnowflake{}, TowerStar{}, TowerStar{1, 1}, GiantSnowball{},
                GiantSnowball{18, 1, 60, Track{{left - 20, ground}, {middle, ground}}}, GiantSnowball{32, 2, 260}});
    states.row({Campfire{}, Campfire{0.5f, 1.2f, 1}, RoastingStick{}, RoastingStick{Roast::Toasted},
                RoastingStick{Roast::Burning, 24, 1}, RoastingStick{Roast::Charred}, RoastingStick{Roast::Charred, 0}});
    states.row({FishingHole{}, FishingHole{86, 0, 0}, SoggyBoot{}, SoggyBoot{0.2f, 2}, LeafPile{}, LeafPile{1, 0},
                LeafPile{1, 2.8f, 34, 22, 1.2f}});
    states.row({RaceCourse{20, 130}, RaceCourse{20, 130, true}, CoachBear{CoachMotion::Walk, middle},
                CoachBear{CoachMotion::Stand, middle, 1}, CoachBear{CoachMotion::Whistle, middle, 1, 0, 1},
                CoachBear{CoachMotion::Run, middle, 1, 2}, CoachBear{CoachMotion::Cheer, middle, 1, 1}});
    // The coach in each of its motions, step by step.
    for (const CoachMotion motion :
         {CoachMotion::Walk, CoachMotion::Stand, CoachMotion::Whistle, CoachMotion::Run, CoachMotion::Cheer}) {
        // Eight steps for each motion fill a row exactly, so these rows need no padding.
        for (int i = 0; i < columns; ++i) {
            // Runs from 0 to 0.875. Multiplied by 6.2832 it makes a full turn in eight even steps,
            // and a ninth would repeat the first.
            const float way = static_cast<float>(i) / columns;
            // The last two steps are turned the other way, and odd steps get 0.8 where even ones
            // get 0, so one row shows several variations at once.
            states.add(CoachBear{motion, middle, i < 6 ? 1.0f : -1.0f, 6.2832f * way, i % 2 ? 0.8f : 0, 1.1f * way});
        }
    }
    return states.all;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 2) {
        std::fprintf(stderr, "usage: prop_sheet FOLDER\n");
        return 1;
    }
    const std::vector<Prop> props = everything();
    const int rows = static_cast<int>(props.size()) / columns;
    for (const int scale : {1, 2}) {
        // The props are drawn anew at each scale, not enlarged from the smaller picture, so the
        // second sheet shows their real look at 200 %.
        Picture sheet(columns * cell_width * scale, rows * cell_height * scale);
        for (int i = 0; i < static_cast<int>(props.size()); ++i) {
            // A picture of its own keeps a prop that reaches past its cell from covering its
            // neighbours.
            Picture cell(cell_width * scale, cell_height * scale);
            draw_prop(cell.buffer, props[static_cast<size_t>(i)], static_cast<float>(scale));
            // Prop 10 is in column 2 of row 1, so at scale 2 its corner lands at 600, 192.
            sheet.copy_from(cell, i % columns * cell_width * scale, i / columns * cell_height * scale);
        }
        // The folder must already exist, since opening a file doesn't create it.
        const std::string path = std::string(argv[1]) + "/props-" + std::to_string(scale) + "x.ppm";
        // A failure at the first scale ends the run before the second is drawn.
        if (!save_picture(path, sheet.buffer, 0x5A7A98)) {
            std::fprintf(stderr, "prop_sheet: can't write %s\n", path.c_str());
            return 1;
        }
    }
}
