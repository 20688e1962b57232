#pragma once
#include "pieces.h"

struct House {
    float wide = 8, deep = 10, high = 5.2f;  // walls
    float pitch = 0.85f;                     // of the roof
    float over = 0.9f;                       // eaves
    float foot = 1.5f;                       // how far its walls reach into the ground
    int floors = 2, columns = 3, side_columns = 3;
    float lit = 0.75f;  // share of windows
    bool balcony = false, chimney = true, shutters = true, door = true;
    float thick = 0.35f;  // snow on the roof, 0 = none
    Material wall = 0, upper = 0, roof = 0, wood = 0, snow = 0, window = 0, dark = 0, stone = 0;
    Vec3 shine = Vec3(1.0f, 0.50f, 0.17f) * 9.0f;  // of a lit wall on the ground before it
};
Piece house(const House& s, uint32_t seed);  // its door looks towards -z
Vec3 chimney_top(const House& s, uint32_t seed);

House chalet(Scene& scene, uint32_t wall = 0xd9cfc0);
House cabin(Scene& scene, uint32_t wall);
House town_house(Scene& scene, uint32_t wall);
House old_wood_house(Scene& scene);

// Narrow houses wall to wall, with shops below; `bend` gives the middle of the street.
struct Street {
    float half = 7, from = 6, to = 120, shops_to = 70;
    int floors = 3;
    uint32_t seed = 1;
    bool goods = false;  // in the windows of its shops
    std::function<float(float)> bend = [](float) { return 0.0f; };
};
void street(Scene& scene, const Street& s, const std::vector<House>& styles);

// Houses that share a few shapes, so that there may be hundreds; `choose` as in scatter().
struct Settlement {
    int count = 1000;  // tries
    uint32_t seed = 1;
    float apart = 12;
};
void settle(Scene& scene, const std::vector<House>& styles, const Settlement& s,
            const std::function<bool(Rng&, Place&)>& choose);

struct Skyline {
    float near = 200, far = 700, left = -400, right = 400;
    float low = 40, high = 190;
    float steepest = 0.32f;  // height over distance, so that near ones keep below the picture's edge
    int count = 60;
    uint32_t seed = 1;
};
void towers(Scene& scene, const Skyline& s);
