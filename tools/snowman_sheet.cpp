// Pictures of snowmen with all their hats, faces, scarves and sizes, and with what they can lose.
//
//     snowman_sheet FOLDER

#include "base/random.h"
#include "picture.h"
#include "renderer/effects/things.h"
#include "renderer/toys/toys.h"

#include <array>
#include <cstdio>
#include <string>

namespace {

// Paints a sheet of snowmen and saves it at two drawing scales. The list from everybody()
// describes each variant by what differs from a default snowman; draw() turns one description into
// three stacked balls and hands them to the renderer. Below the last row, draw_remains() lays out
// loose items and lumps of snow. Positions are in unscaled px throughout, and the scale goes to
// the renderer separately.
constexpr int cell_width = 104;
constexpr int cell_height = 160;
constexpr int columns = 8;

struct Snowman {
    std::array<float, 3> radii{22.5f, 16.5f, 12};
    SnowmanHat hat = SnowmanHat::StockingCap;
    uint8_t hat_color = 0;
    SnowmanFace face = SnowmanFace::Content;
    uint8_t lost = 0;
    uint8_t scarf = 0;
    float squash = 0;
    float pop = -1;  // s since the head appeared
};

// The order decides the cell. There are 32 entries, and the first 24 fill three rows of eight, so
// the eight moments of the appearing head at the end get the fourth row to themselves. An entry
// added before them shifts that row.
std::vector<Snowman> everybody() {
    std::vector<Snowman> list;
    list.push_back({});
    list.push_back({.hat = SnowmanHat::TopHat, .scarf = 1});
    for (uint8_t color = 0; color < 6; ++color) list.push_back({.hat = SnowmanHat::Beanie, .hat_color = color});
    for (uint8_t face = 0; face < 5; ++face) list.push_back({.face = static_cast<SnowmanFace>(face)});
    list.push_back({.hat = SnowmanHat::None});
    // Bits, one for each thing that can be missing: 1, 2 and 4 take away a single one, 7 all
    // three.
    list.push_back({.lost = 1});
    list.push_back({.lost = 2});
    list.push_back({.lost = 4});
    list.push_back({.lost = 7});
    list.push_back({.squash = 0.11f});
    list.push_back({.squash = -0.11f});
    list.push_back({.radii = {17.5f, 13, 9.6f}, .hat = SnowmanHat::TopHat});
    list.push_back({.radii = {13, 9.5f, 7.2f}, .hat = SnowmanHat::Beanie, .hat_color = 3, .scarf = 1});
    list.push_back({.radii = {10, 8, 6.2f}});
    list.push_back({.radii = {30, 24, 18.7f}, .hat = SnowmanHat::TopHat, .face = SnowmanFace::Delighted});
    for (const float time : {0.0f, 0.1f, 0.2f, 0.28f, 0.33f, 0.37f, 0.41f, 0.44f}) list.push_back({.pop = time});
    return list;
}

void draw(const PixelBuffer& target, const Snowman& snowman, float x, float ground, float scale) {
    std::array<Snowball, 3> balls;
    // The lowest ball sinks 1.5 px into the ground. Since y grows downwards, the loop subtracts on
    // its way up.
    float y = ground + 1.5f;
    for (size_t i = 0; i < 3; ++i) {
        const float radius = snowman.radii[i];
        // Neighbours overlap by 15 % of their radii. With 22.5, 16.5 and 12 the centres lie 21,
        // 54.15 and 78.375 above the ground.
        y -= i == 0 ? radius : 0.85f * (snowman.radii[i - 1] + radius);
        // This replaces the whole ball, so the fields are set only after it. The lowest one keeps
        // the role that it gets here.
        Snowball& ball = balls[i] = make_snowball(static_cast<uint32_t>(i + 1), x, y);
        ball.radius = radius;
        ball.stacked = i > 0;
        ball.on_ground = i == 0;
        ball.squash = snowman.squash;
        // The ground for all three, not the foot of each ball, so the stack is squashed as one.
        ball.squash_anchor_y = ground;
    }
    balls[1].role = SnowballRole::Body;
    Snowball& head = balls[2];
    head.role = SnowballRole::Head;
    head.hat = snowman.hat;
    head.hat_color = snowman.hat_color;
    head.accessory_flags = snowman.lost;
    head.scarf_color = snowman.scarf;
    head.expression = snowman.face;
    head.expression_time = 1.4;
    // The default of -1 means that no head is appearing; 0 already counts as the first moment of
    // it.
    head.pop_state = snowman.pop >= 0;
    head.pop_time = snowman.pop;
    // The lower edge of the head, so y and radius have to be set by now.
    head.pop_base_y = head.y + head.radius;
    // From the bottom up: the head comes last and lies over the body.
    for (const Snowball& ball : balls) draw_snowman(target, ball, scale);
}

// What they have lost, in the snow; and a broken one, rising and melting away.
void draw_remains(const PixelBuffer& target, float ground, float scale) {
    float x = 40;
    const auto lay = [&](LooseItemKind kind, SnowmanHat hat, uint8_t color, float angle, float size) {
        LooseItem item;
        item.kind = kind;
        item.hat = hat;
        item.hat_color = item.scarf_color = color;
        item.angle = angle;
        item.size = size;
        item.resting = true;
        item.x = x;
        // Has to come after kind, hat, angle and size: how far an item reaches below its centre
        // can depend on them, and this puts its lowest point on the ground.
        item.y = ground - reach_below(item);
        draw_loose_item(target, item, scale);
        // Larger items take more room: size 12 moves on by 46 px, size 20 by 70.
        x += 3 * size + 10;
    };
    for (const float angle : {0.0f, 1.3f}) lay(LooseItemKind::Hat, SnowmanHat::StockingCap, 0, angle, 12);
    for (const float angle : {1.57f, 3.14f}) lay(LooseItemKind::Hat, SnowmanHat::TopHat, 0, angle, 12);
    lay(LooseItemKind::Hat, SnowmanHat::Beanie, 4, -1.3f, 12);
    for (const float size : {8.0f, 12.0f}) lay(LooseItemKind::Nose, {}, 0, 3.14f, size);
    for (const uint8_t color : {uint8_t{0}, uint8_t{1}}) lay(LooseItemKind::Scarf, {}, color, 0.05f, 12);
    lay(LooseItemKind::Scarf, {}, 0, 0, 20);
    x += 20;
    for (const float age : {0.15f, 2.0f, 100.0f, 115.0f}) {
        SnowLump lump;
        lump.x = x;
        lump.y = ground;
        lump.width = 1.55f * 20;
        lump.height = 22;
        lump.age = age;
        // The same seed for all four lumps, so that only their age tells them apart.
        lump.seed = 77;
        draw_snow_lump(target, lump, scale);
        x += 90;
    }
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 2) {
        std::fprintf(stderr, "usage: snowman_sheet FOLDER\n");
        return 1;
    }
    seed_process(1);
    const std::vector<Snowman> snowmen = everybody();
    // Rounded up; the sheet gets one more row than this, for the remains.
    const int rows = (static_cast<int>(snowmen.size()) + columns - 1) / columns;
    for (const int scale : {1, 2}) {
        Picture sheet(columns * cell_width * scale, (rows + 1) * cell_height * scale);
        for (size_t i = 0; i < snowmen.size(); ++i) {
            const auto column = static_cast<float>(i % columns);
            const auto row = static_cast<float>(i / columns);
            // The middle of the cell, with the ground 8 px above its lower edge: snowman 9 stands
            // at x = 156, y = 312.
            draw(sheet.buffer, snowmen[i], (column + 0.5f) * cell_width, (row + 1) * cell_height - 8,
                 static_cast<float>(scale));
        }
        draw_remains(sheet.buffer, static_cast<float>(rows + 1) * cell_height - 90, static_cast<float>(scale));
        const std::string path = std::string(argv[1]) + "/snowmen-" + std::to_string(scale) + "x.ppm";
        // The small drawing is magnified twice and the large one not at all, so both files show
        // the snowmen equally large.
        if (!save_picture(path, sheet.buffer, 0x5A7A98, scale == 1 ? 2 : 1)) {
            std::fprintf(stderr, "snowman_sheet: can't write %s\n", path.c_str());
            return 1;
        }
    }
}
