#pragma once
#include <string>
#include "bvh.h"

enum class Grain : uint8_t {
    Plain,
    Planks,
    Boards,
    Stone,
    Tiles,
    Window,
    Water,
    Land,
    Leaf,
    Pane,
    Paper,
    Fur,
    Cobbles,
    Ice,
    Offices,
    Bark
};

struct Look {
    Vec3 colour = 0.5f;
    Vec3 second = 0.5f;  // Land: steep places; others: the darker part
    Grain grain = Grain::Plain;
    float scale = 1;  // of the grain, metres
    float snow = 1;   // how readily snow lies on it
    Vec3 glow = 0;
    float through = 0;  // light from behind, for leaves and paper
    float mirror = 0;
    Vec3 moss = 0;  // what grows on it, from below and on top; 0: nothing
};

struct Lamp {
    Vec3 at;
    Vec3 colour;      // light on a surface 1 m away
    Vec3 facing = 0;  // none: shines all around
    float size = 0.1f;
    float halo = 1;  // how much of it hangs in the air
};

struct Picture {
    int width = 0, height = 0;
    std::vector<Vec3> pixels;
    Picture(int wide = 0, int high = 0) : width(wide), height(high), pixels(size_t(wide) * high) {}
    Vec3& at(int x, int y) {
        return pixels[size_t(std::clamp(y, 0, height - 1)) * width + std::clamp(x, 0, width - 1)];
    }
    const Vec3& at(int x, int y) const {
        return pixels[size_t(std::clamp(y, 0, height - 1)) * width + std::clamp(x, 0, width - 1)];
    }
    Vec3 smooth_at(float x, float y) const;  // px, centres at .5
};

struct Stop {
    float height;
    Vec3 colour;
};  // height: the sine of the elevation

struct Sky {
    std::vector<Stop> stops;
    Vec3 sun = unit(Vec3(0, 0.1f, 1));  // towards the brightest place
    Vec3 sun_glow = 0;                  // the wide shine about it
    float sun_width = 0.25f;
    Vec3 light = 0;  // what falls from `key`
    Vec3 key = unit(Vec3(0.4f, 0.5f, -0.3f));
    float key_size = 0.03f;
    float moon = 0;  // radius in degrees; the moon stands at `moon_at`
    Vec3 moon_at = unit(Vec3(0.3f, 0.4f, 1));
    Vec3 moon_colour = hex(0xfff3d6);
    float stars = 0;
    float cloud = 0, cloud_scale = 1, cloud_soft = 0.35f;
    Vec3 cloud_lit = 1, cloud_shade = 0.3f;
    uint32_t cloud_seed = 1;
    float aurora = 0;
    Vec3 aurora_low = hex(0x3dffa0), aurora_high = hex(0x8a5cff);
    uint32_t aurora_seed = 1;
    float aurora_turn = 0, aurora_low_edge = 0.16f;  // radians: where its middle hangs, how high
    float milky_way = 0;
    Vec3 milky_pole = unit(Vec3(0.80f, 0.42f, -0.25f));  // the band lies across it
    float on_milky_way(Vec3 dir) const;
    std::shared_ptr<Picture> curtains;
    void prepare();
    Vec3 gradient(Vec3 dir) const;
    Vec3 at(Vec3 dir) const;  // without stars and moon
};

struct Air {
    float haze = 0.00012f;  // per metre, at sea level
    float height = 900;     // where it has thinned to a third
    float mist = 0;         // the same for the layer near the ground
    float mist_height = 12;
    Vec3 tint = 1;
    float halo = 0.02f;  // light of lamps in the air
};

struct Eye {
    Vec3 at{0, 1.7f, 0};
    float turn = 0;              // radians to the right
    float width = 60;            // degrees
    float horizon = 0.4f;        // its height in the picture, 0 = lower edge; uprights stay upright
    float blur = 0, focus = 10;  // radius of the lens in metres
};

struct Finish {
    float bloom = 0.10f;
    float exposure = 1;
    float contrast = 0.24f;
    float saturation = 1.12f;
    Vec3 shadows = 0;  // added tint
    Vec3 lights = 1;
    float vignette = 0.22f;
    float brush = 3.2f;  // radius of the painterly smoothing at 3840 px, px
    float rays = 0;      // of the sun, past what stands before it
    float flakes = 0;    // falling snow, petals or sparks
    Vec3 flake_colour = 1;
    float flake_size = 1;
    int flake_kind = 0;  // 0 snow, 1 petals, 2 sparks
};

struct Beam {
    Vec3 from, to;
    float narrow, wide;
    Vec3 light;
};  // of a lighthouse
struct Smoke {
    Vec3 at;
    float high = 14;
    Vec3 drift{5, 0, 0};
    Vec3 colour = 0;
};

struct Scene {
    std::vector<Look> looks;
    Mesh still;  // built in place
    struct Thing {
        int shape;
        Place place;
        float tint;
    };
    std::vector<std::shared_ptr<Solid>> shapes;
    std::vector<Thing> things;
    std::vector<Lamp> lamps;
    Sky sky;
    Air air;
    Eye eye;
    Finish finish;
    float snow = 0;
    float snow_line = 0;  // metres above which it always lies
    float wet = 0;
    float rain = 0;    // how thickly it falls
    float litter = 0;  // fallen petals or leaves
    Vec3 litter_a = hex(0xffd3dd), litter_b = hex(0xf3a3bb);
    std::vector<Smoke> smoke;
    std::vector<Beam> beams;
    float ripple = 0.035f;
    bool has_water = false;
    Vec3 water = hex(0x10243a);
    float water_mirror = 0.55f;
    std::function<float(float, float)> land;   // height at x, z
    std::function<float(float, float)> foam;   // on the water, 0..1
    std::function<float(float, float)> track;  // where the snow is trodden, 0..1
    uint32_t seed = 1;
    std::function<Vec3(float, float)> pane;  // what a Pane shows at u, v
    float detail = 1;                        // 1 = 3840 px wide

    Material look(const Look& l) {
        looks.push_back(l);
        return Material(looks.size() - 1);
    }
    int shape(Mesh m) {
        shapes.push_back(std::make_shared<Solid>(std::move(m)));
        return int(shapes.size()) - 1;
    }
    void put(int shape, const Place& p, float tint = 0) { things.push_back({shape, p, tint}); }
    float ground(float x, float z) const { return land ? land(x, z) : 0; }
    Vec3 on_ground(float x, float z, float up = 0) const { return {x, ground(x, z) + up, z}; }
};

struct Camera {  // from pixels to rays and back
    Eye eye;
    int width, height;
    Vec3 right, ahead;
    float pixel;  // how wide a pixel is at 1 m
    Camera(const Eye& from, int wide, int high);
    Vec3 ray(float x, float y) const;
    Vec3 project(Vec3 place) const;  // x and y in pixels, z = distance ahead
};
