#pragma once
#include <array>
#include <memory>
#include "maths.h"

// A place, a turn about the upright axis and a size.
struct Place {
    Vec3 at;
    float turn = 0;
    Vec3 size = 1;
    float lean = 0;  // about the local z axis, before the turn
    Vec3 point(Vec3 p) const;
    Vec3 direction(Vec3 d) const;
    Vec3 normal(Vec3 n) const;
};

struct Tri {
    Vec3 p[3];
    uint32_t n[3];
    uint16_t material;
    uint16_t half;  // 0: no quad, 1 and 2: the halves of a quad, its corners (0,0) (1,0) (1,1) (0,1)
};
uint32_t pack_normal(Vec3 n);
Vec3 unpack_normal(uint32_t n);

using Material = uint16_t;

struct Mesh {
    std::vector<Tri> tris;
    void tri(Vec3 a, Vec3 b, Vec3 c, Material m);
    void tri(Vec3 a, Vec3 b, Vec3 c, Vec3 na, Vec3 nb, Vec3 nc, Material m);
    void quad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Material m);  // counter-clockwise or not, no matter
    void quad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec3 na, Vec3 nb, Vec3 nc, Vec3 nd, Material m);
    void box(Vec3 lo, Vec3 hi, Material m);
    void tube(const std::vector<Vec3>& path, const std::vector<float>& radius, int sides, Material m);
    void rod(Vec3 a, Vec3 b, float ra, float rb, Material m, int sides = 8) { tube({a, b}, {ra, rb}, sides, m); }
    void ball(Vec3 centre, Vec3 radius, Material m, int rings = 10, float rough = 0, uint32_t seed = 0);
    void lathe(Vec3 foot, const std::vector<std::array<float, 2>>& profile, int sides, Material m);  // {radius, height}
    void skin(const std::vector<std::vector<Vec3>>& rows, bool round, Material m);  // over points in rows, upwards
    // A soft-edged slab over a parallelogram: snow on a roof, a cushion.
    void pillow(Vec3 corner, Vec3 along, Vec3 across, Vec3 up, float thick, Material m, float wave = 0.15f,
                uint32_t seed = 0);
    void add(const Mesh& other, const Place& place = {});
    void add(const Mesh& other, const Place& place, const std::function<Material(Material)>& change);
};
