/*
 * Finds what a ray meets and gathers the light that falls on a place. The constructor builds the
 * lookup tables in a fixed order: moved things with their tree, the sky dome and its six averages,
 * then the lamp grid. After that the queries only read them, and chance comes in through the
 * caller's generator. A query for light tests the sky's key light and one lamp with shadow rays,
 * then follows a single bounce through the same search.
 */
#include "tracer.h"

namespace {

// Off the surface, so that it doesn't shade itself; far land is coarse.
float lift(float distance) {
    // At 10 m this is 0.004 + 0.002 = 0.006; at 300 m the last term adds 0.4 and the whole is
    // 0.464.
    return 0.004f + distance * 2e-4f + std::max(0.0f, distance - 200) * 0.004f;
}

// The distance at which colour / distance² has sunk to 0.004: a brightest channel of 1 reaches
// about 15.8 m.
float reach_of(const Lamp& lamp) {
    return std::sqrt(maxc(lamp.colour) / 0.004f);
}

}  // namespace

// Moves `still` out of the scene but keeps a reference to the rest, so the scene must outlive the
// tracer.
Tracer::Tracer(Scene& built, int width, int height)
    : scene(built), camera(built.eye, width, height), still_(std::move(built.still)) {
    place_things();
    paint_dome();
    if (!scene.lamps.empty()) sort_lamps();
}

void Tracer::place_things() {
    std::vector<Box> boxes;
    for (const Scene::Thing& thing : scene.things) {
        const Place& place = thing.place;
        const Vec3 x = place.direction({1, 0, 0}), y = place.direction({0, 1, 0}), z = place.direction({0, 0, 1});
        const float volume = dot(x, cross(y, z));
        const Solid* solid = scene.shapes[thing.shape].get();
        // These are the rows of the inverse of the matrix x, y, z, which also holds for scaled
        // places. Axes of length 2 give volume 8 and rows of length 4 / 8 = 0.5; a volume of 0
        // would have no inverse.
        things_.push_back(
            {cross(y, z) / volume, cross(z, x) / volume, cross(x, y) / volume, place.at, solid, thing.tint});
        const Vec3 lo = solid->box.lo, hi = solid->box.hi;
        Box box;
        for (int i = 0; i < 8; ++i)
            box.add(place.point({i & 1 ? lo.x : hi.x, i & 2 ? lo.y : hi.y, i & 4 ? lo.z : hi.z}));
        boxes.push_back(box);
    }
    if (boxes.empty()) return;
    std::vector<int> order;
    std::vector<std::array<int, 2>> leaves;
    tree_ = build_tree(boxes, 1, &order, &leaves);
    // The walk reports a leaf number, which this maps to an index into things_. Taking just
    // leaf[0] relies on one box per leaf.
    for (const auto& leaf : leaves) order_.push_back(order[leaf[0]]);
}

void Tracer::paint_dome() {
    parallel(dome_.height, [&](int y) {
        for (int x = 0; x < dome_.width; ++x) {
            // Height goes with the square of the row, so the lower half of the rows covers only
            // the lowest quarter; sky() undoes this with a root.
            const float turn = 2 * pi * (x + 0.5f) / dome_.width, e = (y + 0.5f) / dome_.height, up = e * e;
            const float out = std::sqrt(std::max(0.0f, 1 - up * up));
            dome_.at(x, y) = scene.sky.at({out * std::sin(turn), up, out * std::cos(turn)});
        }
    });
    const Vec3 axes[6] = {{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}};
    for (int i = 0; i < 6; ++i) {
        Rng random(i);
        Vec3 sum;
        // Reads the finished dome. The rays are already cosine-weighted, so a plain mean will do.
        for (int k = 0; k < 600; ++k) sum += sky(cosine_ray(axes[i], random(), random()));
        around_[i] = sum / 600;
    }
}

void Tracer::sort_lamps() {
    Box box;
    for (const Lamp& lamp : scene.lamps) box.add(lamp.at);
    LampGrid& g = grid_;
    g.cell = std::max(4.0f, (std::max(box.hi.x - box.lo.x, box.hi.z - box.lo.z) + 80) / 200);
    g.x0 = int(std::floor((box.lo.x - 40) / g.cell));
    g.z0 = int(std::floor((box.lo.z - 40) / g.cell));
    g.wide = int((box.hi.x - box.lo.x + 80) / g.cell) + 2;
    g.deep = int((box.hi.z - box.lo.z + 80) / g.cell) + 2;
    g.lamps.resize(size_t(g.wide) * g.deep);
    for (int i = 0; i < int(scene.lamps.size()); ++i) {
        const Lamp& lamp = scene.lamps[i];
        // Half a cell's diagonal is 0.71 cells, so adding 0.75 lists a lamp in each cell its reach
        // touches, though only the cell's middle is tested. The 40 m cap matches lamp_light() and
        // the grid's margin.
        const float reach = std::min(40.0f, reach_of(lamp)) + g.cell * 0.75f;
        for (int z = 0; z < g.deep; ++z)
            for (int x = 0; x < g.wide; ++x) {
                const float dx = (g.x0 + x + 0.5f) * g.cell - lamp.at.x, dz = (g.z0 + z + 0.5f) * g.cell - lamp.at.z;
                if (dx * dx + dz * dz < reach * reach) g.lamps[size_t(z) * g.wide + x].push_back(i);
            }
    }
}

Vec3 Tracer::sky(Vec3 direction) const {
    if (direction.y < 0) direction = unit(Vec3(direction.x, 0.001f, direction.z));
    const float turn = std::atan2(direction.x, direction.z) / (2 * pi);
    float x = (turn - std::floor(turn)) * dome_.width - 0.5f;
    float y = std::sqrt(std::max(direction.y, 0.0f)) * dome_.height - 0.5f;
    const int i = int(std::floor(x)), j = int(std::floor(y));
    x -= i;
    y -= j;
    auto at = [&](int a, int b) {
        return dome_.pixels[size_t(std::clamp(b, 0, dome_.height - 1)) * dome_.width + (a + dome_.width) % dome_.width];
    };
    return mix(mix(at(i, j), at(i + 1, j), x), mix(at(i, j + 1), at(i + 1, j + 1), x), y);
}

Vec3 Tracer::ambient(Vec3 n) const {
    // The squares of a unit normal add up to 1: (0.6, 0.8, 0) takes 0.36 of +x and 0.64 of +y.
    return around_[n.x > 0 ? 0 : 1] * (n.x * n.x) + around_[n.y > 0 ? 2 : 3] * (n.y * n.y) +
           around_[n.z > 0 ? 4 : 5] * (n.z * n.z);
}

bool Tracer::find(const Ray& ray, Hit* hit) const {
    float far = ray.far;
    bool found = still_.hit(ray.o, ray.d, far, hit);
    if (found && !hit) return true;
    if (found) hit->thing = -1;
    if (tree_.empty()) return found;
    const bool ended = walk<true>(tree_, ray.o, ray.d, far, [&](int leaf, float& reach) {
        const int i = order_[leaf];
        const Turned& t = things_[i];
        const Vec3 from = ray.o - t.at;
        // The direction isn't brought back to unit length, so distances along the ray mean the
        // same in both measures and `reach` holds for things of different scale.
        const Vec3 o(dot(from, t.x), dot(from, t.y), dot(from, t.z)),
            d(dot(ray.d, t.x), dot(ray.d, t.y), dot(ray.d, t.z));
        if (!t.solid->hit(o, d, reach, hit)) return false;
        if (!hit) return true;
        hit->thing = i;
        found = true;
        return false;
    });
    return ended || found;
}

// One lamp is asked for all that reach the place, each as often as it counts.
Vec3 Tracer::lamp_light(const Spot& spot, Rng& random) const {
    const LampGrid& g = grid_;
    if (g.lamps.empty()) return 0;
    const int x = int(std::floor(spot.place.x / g.cell)) - g.x0, z = int(std::floor(spot.place.z / g.cell)) - g.z0;
    if (x < 0 || z < 0 || x >= g.wide || z >= g.deep) return 0;
    float sum = 0, weight = 0;
    const Lamp* chosen = nullptr;
    Vec3 light, to;
    for (int i : g.lamps[size_t(z) * g.wide + x]) {
        const Lamp& lamp = scene.lamps[i];
        const Vec3 way = lamp.at - spot.place;
        const float squared = dot(way, way), distance = std::sqrt(squared);
        float facing = dot(way, spot.normal) / distance;
        if (spot.through > 0) facing = std::max(facing, 0.0f) * (1 - spot.through) + spot.through * 0.5f;
        if (facing <= 0) continue;
        const bool pane = dot(lamp.facing, lamp.facing) > 0;  // a window throws a long, soft patch
        if (pane) facing = (0.30f + 0.70f * facing) * smooth(-1.1f, 0.5f, -dot(way, lamp.facing) / distance);
        // Fades to 0 at the lamp's reach, so that no step shows where it drops out.
        const float edge = clamp01(1 - distance / std::min(pane ? 13.0f : 40.0f, reach_of(lamp)));
        const float fall = pane ? 0.55f * squared + 6 : squared + 0.15f + 4 * lamp.size * lamp.size;
        const Vec3 arriving = lamp.colour * (facing * edge * edge / fall);
        const float share = luma(arriving);
        if (share <= 1e-6f) continue;
        sum += share;
        // Keeps the newcomer with probability share / sum. Shares 3 and 1 are picked 3/4 and 1/4
        // of the time and scaled by 4/3 and 4 at the end, so either pick stands for the full 4.
        if (random() * sum > share) continue;
        chosen = &lamp;
        light = arriving;
        weight = share;
        to = way;
    }
    if (!chosen) return 0;
    const float size = chosen->size;
    to = to + Vec3(random.about(size), random.about(size), random.about(size));
    // The shadow ray stops short of the lamp, so that what encloses it doesn't block it: 5 m and
    // size 0.1 leave 4.77 m.
    const float distance = length(to), free_way = std::max(0.01f, distance - size * 1.8f - 0.05f);
    if (!is_open(spot.place + spot.face * (lift(spot.distance) + 0.006f), to / distance, free_way)) return 0;
    return light * (sum / weight);
}

Vec3 Tracer::light(const Spot& spot, Rng& random, float u, float v, bool first) const {
    const Vec3 from = spot.place + spot.face * lift(spot.distance);
    const Sky& sky_ = scene.sky;
    Vec3 sum;
    if (maxc(sky_.light) > 0) {
        const float facing = dot(spot.normal, sky_.key);
        const float share =
            spot.through > 0 ? std::max(facing, 0.0f) * (1 - spot.through) + spot.through * 0.55f : facing;
        if (share > 0) {
            const Vec3 blur(random.about(1), random.about(1), random.about(1));
            if (is_open(from, unit(sky_.key + blur * sky_.key_size), 1e5f)) sum += sky_.light * share;
        }
    }
    sum += lamp_light(spot, random);
    // Bounced light ends here with the averaged sky, which keeps the recursion one level deep.
    if (!first) return sum + ambient(spot.normal) * 0.55f;

    const Vec3 d = cosine_ray(spot.normal, u, v);
    const Ray ray{from, d};
    Hit hit;
    if (!find(ray, &hit)) return sum + sky(d);
    const Spot other = surface(ray, hit, true);
    if (other.water) return sum + sky({d.x, -d.y, d.z}) * 0.5f;
    return sum + other.colour * light(other, random, 0, 0, false) + at_most(other.glow, 0.6f);
}

float Tracer::clearness(Vec3 from, Vec3 direction, float distance) const {
    auto layer = [&](float density, float height) {
        if (density <= 0) return 0.0f;
        const float k = direction.y / height, here = density * std::exp(-std::max(-3 * height, from.y) / height);
        // The closed integral of a density that thins exponentially with height. A nearly level
        // ray would come to 0 / 0, so it takes density x length: 0.01 over 100 m is a depth of 1,
        // and 37 % gets through.
        return std::fabs(k * distance) < 1e-3f ? here * distance : here * (1 - std::exp(-k * distance)) / k;
    };
    const Air& air = scene.air;
    return std::exp(-std::min(30.0f, layer(air.haze, air.height) + layer(air.mist, air.mist_height)));
}

Vec3 Tracer::air_colour(Vec3 direction) const {
    return scene.sky.gradient(unit(Vec3(direction.x, std::clamp(direction.y, 0.015f, 0.12f), direction.z))) *
           scene.air.tint;
}
