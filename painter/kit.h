#pragma once
#include "scene.h"

// Mountains worn by water and frost; `rise` says where the ground is lifted (0..1).
struct Massif {
    int n = 0;
    float size = 0, x0 = 0, z0 = 0;
    std::vector<float> heights;
    Massif() = default;
    Massif(float x0, float z0, float size, float height, uint32_t seed, const std::function<float(float, float)>& rise);
    float at(float x, float z) const;
};
const Vec3 lamplight(1, 0.55f, 0.20f);

struct Peak {
    float x, z, height, radius;
};
Massif peaks(const std::vector<Peak>& p, uint32_t seed);

void lay_land(Scene& scene, Material m, float near, float far);  // what the eye sees of scene.land

struct Piece {
    Mesh mesh;
    std::vector<Lamp> lamps;
    void add(const Piece& p, const Place& place);
};
void build(Scene& scene, const Piece& p, const Place& place);

Mesh pine(Material needles, Material bark, float height, uint32_t seed, float full = 1, float fine = 1,
          float foot = 0.06f);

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
Piece house(const House& s, uint32_t seed);

struct Tree {
    float height = 7;
    float trunk = 0.035f;  // its radius, a share of the height
    int boughs = 4;
    float spread = 0.8f, droop = 0.05f, hang = 0;
    Vec3 lean = 0;  // where the crown reaches
    int leaves = 26000;
    float leaf = 0.05f;
    bool blossom = true;
    Material bark = 0, leaf_look = 0;
};
Mesh tree(const Tree& s, uint32_t seed);
void scatter(Scene& scene, const std::vector<int>& kinds, int count, uint32_t seed,
             const std::function<bool(Rng&, Place&)>& choose);

struct Grove {  // where things grow: between `near` and `far`, denser near the eye
    int count = 1000;
    float near = 10, far = 600;
    float wide = 0.7f, edge = 8;  // half its width: a share of the distance, and metres
    float smallest = 0.6f, largest = 1.2f;
    float sink = 0.2f;
    uint32_t seed = 1;
};
void plant(Scene& scene, const std::vector<int>& kinds, const Grove& grove,
           const std::function<bool(float x, float z)>& free);
std::vector<int> grass(Scene& scene, uint32_t a, uint32_t b, float height, int blades = 170);
std::vector<int> flowers(Scene& scene, uint32_t head, float height, int heads = 14);
std::vector<int> rocks(Scene& scene, uint32_t a, uint32_t b, float size);

// Things that stand about. Lights bring their lamps.
Piece street_lamp(Scene& scene, float high, Vec3 light);
Piece paper_lantern(Scene& scene, float size, Vec3 light);
Piece church(const House& s, float high, uint32_t seed);
Piece arch_bridge(Material stone, Material rail, float span, float wide, float rise);
Piece boat(Material hull, Material inside, float length);
Piece fence(Material wood, float length, Material snow);
Piece lit_tree(Scene& scene, const Mesh& tree, float height, int bulbs, uint32_t seed);
Piece rock(Material m, float size, uint32_t seed);
void light_string(Scene& scene, Vec3 a, Vec3 b, float sag, int bulbs, Vec3 light, float size);

// Soft bodies from a distance field (below 0 = inside), meshed with smooth normals.
Mesh blob(const std::function<float(Vec3)>& field, Vec3 lo, Vec3 hi, float cell, Material m);
inline float melt(float a, float b, float k) {  // union with a soft seam
    const float h = std::max(k - std::fabs(a - b), 0.0f) / k;
    return std::min(a, b) - h * h * k * 0.25f;
}
inline float egg(Vec3 p, Vec3 c, Vec3 r) {
    const Vec3 q = (p - c) / 1.0f;
    const Vec3 k(q.x / r.x, q.y / r.y, q.z / r.z);
    return (length(k) - 1) * std::min(r.x, std::min(r.y, r.z));
}
inline float stick(Vec3 p, Vec3 a, Vec3 b, float ra, float rb) {
    const float t = clamp01(dot(p - a, b - a) / dot(b - a, b - a));
    return length(p - mix(a, b, t)) - mix(ra, rb, t);
}
Piece sleeping_cat(Material fur, Material pale, Material dark);
Piece book(Material cover, Material pages, float thick);
Piece mug(Scene& scene, Material m, Vec3 tea);
Piece potted_plant(Material pot, Material leaf, uint32_t seed);
void curtain(Mesh& m, Vec3 top, Vec3 along, float high, float folds, float depth, Material cloth, uint32_t seed);

Picture look_out(void (*recipe)(Scene&), int width, int samples);  // another picture, small and unfinished
Picture out_of_focus(const Picture& p, float radius);              // discs of light
std::function<Vec3(float, float)> rainy_pane(const Picture& view, float aspect, uint32_t seed);

// Ready-made moods: sky, light, air and finish in one word.
enum class Mood {
    BlueHour,
    RoseEvening,
    PolarNight,
    RainDusk,
    GoldenEvening,
    MistyMorning,
    ClearNight,
    FrostyDawn,
    SpringMorning,
    CityNight,
    SummerDusk,
    Sunset,
    StarryNight,
    RainyDay
};
void mood(Scene& scene, Mood m);

// Ready-made styles.
House chalet(Scene& scene, uint32_t wall = 0xd9cfc0);
House cabin(Scene& scene, uint32_t wall);
House town_house(Scene& scene, uint32_t wall);
House old_wood_house(Scene& scene);
std::vector<int> pines(Scene& scene, float height, float full = 1, float foot = 0.06f);
std::vector<int> cherries(Scene& scene, Vec3 lean);
std::vector<int> larches(Scene& scene, float height);
std::vector<int> leafy(Scene& scene, uint32_t a, uint32_t b, float height, int leaves = 26000,
                       float leaf = 0.0115f);  // leaf: share of the height
void water(Scene& scene, Vec3 colour, float ripple);
void ice(Scene& scene);  // a frozen lake at height 0
void plain_land(Scene& scene, uint32_t ground, uint32_t rock, float far, std::function<float(float, float)> land);
void ridge(Scene& scene, const std::vector<Peak>& p, uint32_t seed, std::function<float(float, float)> near,
           uint32_t ground = 0xe6ecf5, uint32_t rock = 0x4c4a55);
struct Room {
    float left = -1.7f, right = 1.7f, low = 0.86f, high = 2.36f, z = 1.45f;
    Material wood, wall, frame;
};
Room room(Scene& scene, const Picture& view, bool rain);  // a window from inside, its sill and curtains

// Lights in the sky and in the air; all are solid and shining, so water mirrors them.
void firework(Scene& scene, Vec3 centre, float radius, Vec3 colour, uint32_t seed);
void falling_star(Scene& scene, Vec3 head, Vec3 tail, float width, Vec3 colour);
void fireflies(Scene& scene, int count, uint32_t seed, const std::function<Vec3(Rng&)>& where, Vec3 colour, float size);
Piece viaduct(Material stone, int spans, float span, float high, float wide);
Piece train(Scene& scene, int cars, uint32_t paint);
Piece lighthouse(Scene& scene, float high);

// Landmarks
void swept_roof(Mesh& m, Vec3 eaves, float half_x, float half_z, float high, float lift, Material roof, Material below);
Piece pagoda(Scene& scene, int storeys, float size);
Piece temple_gate(Scene& scene, float wide, float high);  // two posts and two beams
Piece stone_lantern(Scene& scene, float high, Vec3 light);
Piece castle(Scene& scene, const House& style);
Piece shopfront(Scene& scene, float wide, uint32_t paint, uint32_t awning,
                uint32_t seed);  // 3.6 m high, its front at z = 0
Piece tram(Scene& scene, uint32_t paint);
Piece bench(Material wood, Material iron);
Piece cafe_table(Scene& scene, uint32_t seed);
Piece glass_cabin(Scene& scene);
Piece tent(Scene& scene, uint32_t cloth, float size);
void starfall(Scene& scene, int count, uint32_t seed, float size = 1);  // falling stars over the whole sky
Piece storm_lantern(Scene& scene, float high, Vec3 light);

// A street of narrow houses wall to wall, with shops below; `bend` gives its middle.
struct Street {
    float half = 7, from = 6, to = 120, shops_to = 70;
    int floors = 3;
    uint32_t seed = 1;
    std::function<float(float)> bend = [](float) { return 0.0f; };
};
void street(Scene& scene, const Street& s, const std::vector<House>& styles);

// Houses that share a few shapes, so that there may be hundreds; `choose` as in scatter().
struct Settlement {
    int count = 1000;
    uint32_t seed = 1;
    float apart = 12;
};
void settle(Scene& scene, const std::vector<House>& styles, const Settlement& s,
            const std::function<bool(Rng&, Place&)>& choose);
struct Skyline {
    float near = 200, far = 700, left = -400, right = 400;
    float low = 40, high = 190;
    int count = 60;
    uint32_t seed = 1;
};
void towers(Scene& scene, const Skyline& s);
