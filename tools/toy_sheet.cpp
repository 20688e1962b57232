// Pictures of festive trees in all their finery, of treats, toys, icons and small signs, on a light and a dark ground.
//
//     toy_sheet FOLDER

#include "base/random.h"
#include "draw/item_icon.h"
#include "picture.h"
#include "renderer/effects/things.h"
#include "renderer/toys/toys.h"

#include <cmath>
#include <cstdio>
#include <functional>
#include <string>

namespace {

// Things in rows: each painter gets the foot of its cell, in unit px.
using Painter = std::function<void(const PixelBuffer& target, Vec2 foot, float scale)>;

// A page of cells that save() fills row by row, from the left. The measures are in unit px. The
// painters run only after the function that made the sheet has returned, so they have to hold
// copies of what they draw, and they may be called again for another ground or scale.
struct Sheet {
    std::string name;
    int cell_width = 0;
    int cell_height = 0;
    int columns = 0;
    std::vector<Painter> cells;
};

// The starting point of every tree in the list: the ornaments are cleared explicitly and the phase
// is fixed, so that a cell shows just what its own change adds.
FestiveTree bare_tree() {
    FestiveTree tree;
    tree.ornament_counts = {};
    tree.phase = 1;
    return tree;
}

std::vector<FestiveTree> trees() {
    std::vector<FestiveTree> list;
    // Each change is applied to a new bare tree, so changes don't add up from cell to cell. It
    // runs at once, inside this call; that is why the changes below may capture their loop
    // variables by reference.
    const auto add = [&](auto change) {
        FestiveTree tree = bare_tree();
        change(tree);
        list.push_back(tree);
    };
    for (uint8_t topper = 0; topper < 6; ++topper) add([&](FestiveTree& tree) { tree.topper = topper; });
    add([](FestiveTree& tree) { tree.has_topper = false; });
    add([](FestiveTree& tree) { tree.has_tinsel = true; });
    for (size_t kind = 0; kind < 9; ++kind) {
        // How many of each kind make a full tree. Only one kind is set per tree: for kind 1 that
        // is 13, with all others at 0.
        constexpr uint8_t full[] = {8, 13, 6, 4, 4, 4, 4, 4, 4};
        add([&](FestiveTree& tree) { tree.ornament_counts[kind] = full[kind]; });
    }
    add([](FestiveTree& tree) {
        tree.ornament_counts = {8, 13, 6, 4, 4, 4, 4, 4, 4};
        tree.has_tinsel = true;
        tree.snow_load = 0.6f;
    });
    // A sparsely decorated one: 3 of the first kind and 4 of the second, while the kinds that
    // aren't listed become 0.
    add([](FestiveTree& tree) { tree.ornament_counts = {3, 4}; });
    for (const float load : {0.3f, 1.0f}) add([&](FestiveTree& tree) { tree.snow_load = load; });
    for (const float shed : {0.75f, 0.5f, 0.25f}) add([&](FestiveTree& tree) { tree.shed = shed; });
    // Decorations popping up.
    for (const float left : {0.19f, 0.12f, 0.05f}) {
        add([&](FestiveTree& tree) {
            // Only the kinds 0, 1, 2 and 4 hang here. All five timers get the same value, so
            // everything on the tree is at the same moment of its appearance.
            tree.ornament_counts = {8, 13, 6, 0, 4, 0, 0, 0, 0};
            tree.has_tinsel = true;
            tree.ball_pop = tree.light_pop = tree.bell_pop = tree.tinsel_pop = tree.topper_pop = left;
        });
    }
    return list;
}

// 27 trees in eight columns: three full rows and a fourth with three trees.
Sheet tree_sheet() {
    Sheet sheet{"trees", 116, 172, 8, {}};
    for (const FestiveTree& tree : trees()) {
        // The tree is copied into the painter, since the list is gone when the loop ends. It is
        // copied once more inside, because the foot is known only while painting and the captured
        // tree is const there.
        sheet.cells.push_back([tree](const PixelBuffer& target, Vec2 foot, float scale) {
            FestiveTree placed = tree;
            placed.x = foot.x;
            placed.y = foot.y;
            draw_festive_tree(target, placed, scale, scale);
        });
    }
    return sheet;
}

Sheet treat_sheet() {
    Sheet sheet{"treats", 44, 44, 9, {}};
    using enum EmoteKind;
    // Six looks at three angles make 18 cells, which fill the first two rows of nine exactly.
    for (const EmoteKind look : {Fish, Carrot, Acorn, Bone, Star, Question}) {
        for (const float angle : {0.0f, 0.7f, -2.4f}) {
            sheet.cells.push_back([=](const PixelBuffer& target, Vec2 foot, float scale) {
                TossedTreat treat;
                treat.look = look;
                treat.angle = angle;
                // Angle 0 stands for a treat that has landed, 4.2 px above the foot. The turned
                // ones are in the air, 16 above it, while rest_y stays at the foot.
                treat.resting = angle == 0;
                treat.x = foot.x;
                treat.rest_y = foot.y;
                treat.y = foot.y - (treat.resting ? 4.2f : 16);
                // Before the treat, which may cover its shadow.
                draw_treat_shadows(target, {treat}, scale, scale);
                draw_treats(target, {treat}, scale, scale);
            });
        }
    }
    for (uint8_t kind = 0; kind < 13; ++kind) {
        sheet.cells.push_back([=](const PixelBuffer& target, Vec2 foot, float scale) {
            // Unlike its neighbours, this call takes a place that is already scaled. The first
            // icon has its foot at 22, 122, so at scale 2 it is drawn at 44, 220.
            draw_item_icon(target, (foot - Vec2{0, 12}) * scale, kind, 2, 1, scale);
        });
    }
    for (uint8_t icon = 0; icon < 4; ++icon) {
        sheet.cells.push_back([=](const PixelBuffer& target, Vec2 foot, float scale) {
            // The call wants somewhere to put labels; these are dropped with the cell.
            FrameLabels labels;
            const Bubble bubble{foot.x, foot.y - 12, 1, 2, static_cast<BubbleIcon>(icon)};
            draw_bubbles(target, {&bubble, 1}, scale, scale, {}, labels);
        });
    }
    return sheet;
}

// Nine puffs in a column from 28 to 60 px above the foot, up to 7 px to either side. Sine instead
// of chance keeps them the same in every picture. Both the fires and the mugs use them.
std::vector<ToyPuff> puffs_over(Vec2 foot) {
    std::vector<ToyPuff> puffs;
    for (int i = 0; i < 9; ++i) {
        const auto n = static_cast<float>(i);
        puffs.push_back({foot.x + 7 * std::sin(2.4f * n), foot.y - 28 - 4 * n, 0, 0, 0.1f * n, 1.2f, 3.5f});
    }
    return puffs;
}

Sheet toy_sheet() {
    Sheet sheet{"toys", 130, 100, 6, {}};
    for (const float time : {0.0f, 1.1f, 2.3f}) {
        sheet.cells.push_back([=](const PixelBuffer& target, Vec2 foot, float scale) {
            Campfire fire;
            fire.enabled = true;
            fire.x = foot.x;
            fire.flicker = time;
            fire.sparks = puffs_over(foot);
            // The puffs come in the size of steam, 3.5; as sparks they are smaller.
            for (ToyPuff& spark : fire.sparks) spark.size = 2;
            draw_campfire(target, fire, foot.y, scale, scale);
            draw_campfire_glow(target, fire, foot.y, scale, scale);
        });
    }
    for (const float hop : {0.0f, 0.18f}) {
        sheet.cells.push_back([=](const PixelBuffer& target, Vec2 foot, float scale) {
            CocoaToy mug;
            mug.enabled = true;
            mug.x = foot.x;
            mug.hop_time = hop;
            mug.steam = puffs_over(foot);
            draw_cocoa_mug_toy(target, mug, foot.y, scale, scale);
        });
    }
    for (const float phase : {0.4f, 8.6f, 9.8f}) {
        sheet.cells.push_back([=](const PixelBuffer& target, Vec2 foot, float scale) {
            FishingSpot spot;
            spot.active = true;
            // False only for the first of the three phases, 0.4.
            spot.ready = phase > 1;
            spot.phase = phase;
            spot.x = foot.x;
            draw_ice_fishing(target, spot, foot.y, scale, scale);
        });
    }
    sheet.cells.push_back([](const PixelBuffer& target, Vec2 foot, float scale) {
        IceLedge ledge(-1000, foot.x - 50, foot.y - 40);
        // Drops the snow that the ledge was made with, so that the loop alone decides it: one
        // depth for each point that it adds.
        ledge.snow.clear();
        for (float x = 6; x <= 100; x += 6) {
            ledge.points.push_back({foot.x - 50 + x, foot.y - 40 + 10 * std::sin(x / 16)});
            // Grows from 1 to 9 px up to x = 54 and is 0 from x = 60 on, so the ledge shows both
            // deep snow and bare ice.
            ledge.snow.push_back(x < 60 ? x / 6 : 0);
        }
        // Has to match the last point: the loop ends at x = 96, and 96 - 50 = 46.
        ledge.x_max = foot.x + 46;
        ledge.icicles = {{12, 14}, {40, 22}, {75, 9}};
        draw_ice_ledges(target, {ledge}, scale);
    });
    sheet.cells.push_back([](const PixelBuffer& target, Vec2 foot, float scale) {
        LaserDot dot;
        for (int i = 0; i < 20; ++i) {
            const auto n = static_cast<float>(i);
            dot.trail.push_back({foot.x + 45 * std::cos(n / 5), foot.y - 40 + 30 * std::sin(n / 3), n / 20});
        }
        // The dot runs 3 px ahead of the last point of its trail, which also has the highest third
        // value, 0.95.
        dot.dot_x = dot.trail.back().x + 3;
        dot.dot_y = dot.trail.back().y;
        draw_laser_trail(target, dot, scale);
    });
    return sheet;
}

// What companions play with.
Sheet play_sheet() {
    Sheet sheet{"play", 130, 90, 7, {}};
    // One of each thing, caught at a telling moment; seven of them fill the single row of seven
    // columns.
    const GroupThing things[] = {
        RestingOrb{0.95f, 2}, HeartPop{0.3f}, HidingHeap{.alpha = 1}, TuggedStick{.tension = 1}, TossedBall{},
        YawnMark{0.4f},       GiftFlag{}};
    for (const GroupThing& thing : things) {
        sheet.cells.push_back([=](const PixelBuffer& target, Vec2 foot, float scale) {
            GroupPlay play;
            play.state = GroupPlayState::PetsOnly;
            play.elapsed = 0.2f;
            play.thing = thing;
            play.thing_at = foot;
            // Only the stick has a second end. It depends on the foot, so it can't be set in the
            // list above; for all other things get_if gives null.
            if (auto* stick = std::get_if<TuggedStick>(&play.thing)) stick->other_end = foot + Vec2{30, -3};
            // The back part first, so that the front part lies over it. In this picture nobody
            // stands between the two.
            draw_group_thing_back(target, play, scale);
            draw_group_thing_front(target, play, scale);
        });
    }
    return sheet;
}

Sheet sign_sheet() {
    Sheet sheet{"signs", 320, 130, 3, {}};
    // The same menu twice, with only its state changed.
    for (const TreeMenuState state : {TreeMenuState::Open, TreeMenuState::RowHovered}) {
        sheet.cells.push_back([=](const PixelBuffer& target, Vec2 foot, float scale) {
            draw_tree_menu(target, {state, 2, 0, foot.x - 67, foot.y - 112, 1, 0}, scale);
        });
    }
    // The painters copy just the view, not the letters. That is enough for literals, which last as
    // long as the program; a text built here would be gone before it is painted.
    for (const std::string_view text : {"Right-click the tree to decorate it", "Knock its hat off with a snowball"}) {
        sheet.cells.push_back([=](const PixelBuffer& target, Vec2 foot, float scale) {
            draw_tip(target, {text, 16, foot.x + 90, foot.y - 20, 1}, scale);
        });
    }
    return sheet;
}

// The timer keeps to the corner of its target.
bool save_timer(const std::string& folder, int scale) {
    // Room for three timers of 80 px, one below the other.
    Picture picture(170 * scale, 240 * scale);
    int y = 0;
    for (const float left : {1500.0f, 725.0f, 5999.5f}) {
        Picture timer(170 * scale, 80 * scale);
        // The time left, then the total: 1500 of 1500 is a full timer, 725 of 1500 less than half.
        // The maximum keeps the total from falling below the time left, so 5999.5 is its own
        // total.
        draw_focus_timer(timer.buffer, {0, 0, 170, 80}, left, std::max(left, 1500.0f), static_cast<float>(scale));
        picture.copy_from(timer, 0, y);
        y += 80 * scale;
    }
    return save_picture(folder + "/timer-" + std::to_string(scale) + "x.ppm", picture.buffer, 0x5A7A98);
}

bool save(const Sheet& sheet, const std::string& folder, int scale) {
    // Rounded up: ten toys in six columns need two rows.
    const int rows = (static_cast<int>(sheet.cells.size()) + sheet.columns - 1) / sheet.columns;
    Picture picture(sheet.columns * sheet.cell_width * scale, rows * sheet.cell_height * scale);
    for (int i = 0; i < static_cast<int>(sheet.cells.size()); ++i) {
        const int column = i % sheet.columns;
        const int row = i / sheet.columns;
        // The foot is centred, 10 px above the lower edge of the cell. Toy 10, if there were one,
        // would go into column 4 of row 1, with its foot at 585, 190.
        const Vec2 foot{(static_cast<float>(column) + 0.5f) * static_cast<float>(sheet.cell_width),
                        static_cast<float>((row + 1) * sheet.cell_height) - 10};
        // All cells share one buffer, so a thing that is wider than its cell runs into the next
        // one, and later cells are painted over earlier ones.
        sheet.cells[static_cast<size_t>(i)](picture.buffer, foot, static_cast<float>(scale));
    }
    const std::string path = folder + "/" + sheet.name + "-" + std::to_string(scale) + "x-";
    // Painted once and saved twice: the ground is added only while saving, so both files show the
    // same drawing. If the light one fails, the dark one isn't tried.
    return save_picture(path + "light.ppm", picture.buffer, 0xDDE4EA) &&
           save_picture(path + "dark.ppm", picture.buffer, 0x1C2430);
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 2) {
        std::fprintf(stderr, "usage: toy_sheet FOLDER\n");
        return 1;
    }
    // A fixed seed, so that whatever is left to chance comes out alike in each run and sheets can
    // be compared.
    seed_process(1);
    bool saved = true;
    for (const int scale : {1, 2}) {
        for (const Sheet& sheet : {tree_sheet(), treat_sheet(), toy_sheet(), play_sheet(), sign_sheet()}) {
            // After the first failure nothing more is painted or saved; the loops just run out,
            // and the message follows once at the end.
            saved = saved && save(sheet, argv[1], scale);
        }
        saved = saved && save_timer(argv[1], scale);
    }
    if (saved) return 0;
    std::fprintf(stderr, "toy_sheet: can't write to %s\n", argv[1]);
    return 1;
}
