#pragma once
#include "scene.h"

// A place on a surface, ready to be lit.
struct Spot {
    Vec3 place;
    Vec3 normal;
    Vec3 face;  // the normal without the relief
    Vec3 colour;
    Vec3 glow;
    float through = 0;
    float mirror = 0;
    float distance = 0;
    bool water = false;
};

// Follows rays through a scene that no longer changes.
class Tracer {
public:
    Tracer(Scene& built, int width, int height);

    bool find(const Ray& ray, Hit* hit) const;  // without `hit` anything in the way will do
    Spot surface(const Ray& ray, const Hit& hit, bool rough = false) const;  // rough: for light that has bounced

    // What falls onto a surface, so that colour x light is what one sees.
    Vec3 light(const Spot& spot, Rng& random, float u, float v, bool first) const;

    Vec3 sky(Vec3 direction) const;
    Vec3 ambient(Vec3 normal) const;
    float clearness(Vec3 from, Vec3 direction, float distance) const;  // share of light that gets through the air
    Vec3 air_colour(Vec3 direction) const;

    const Scene& scene;
    const Camera camera;

private:
    struct Turned {  // the way from the scene into a thing's own measure
        Vec3 x, y, z;
        Vec3 at;
        const Solid* solid;
        float tint;
    };

    void place_things();
    void paint_dome();
    void sort_lamps();
    Vec3 lamp_light(const Spot& spot, Rng& random) const;
    bool is_open(Vec3 from, Vec3 direction, float distance) const {
        return !find({from, direction, distance}, nullptr);
    }

    Solid still_;
    std::vector<Turned> things_;
    std::vector<Node> tree_;
    std::vector<int> order_;
    Picture dome_{1536, 384};  // the sky all around, finer near the horizon
    Vec3 around_[6];

    struct LampGrid {  // which lamps reach a cell of the ground
        float cell = 8;
        int x0 = 0, z0 = 0, wide = 0, deep = 0;
        std::vector<std::vector<int>> lamps;
    } grid_;
};
