#pragma once

#include "world/strip.h"
#include "world/toys/snowball.h"

#include <cstdint>
#include <optional>

enum class LooseItemKind : uint8_t { Hat, Nose, Scarf };

// A hat, nose or scarf that has left its snowman.
struct LooseItem {
    LooseItemKind kind{};
    SurfaceKind surface = SurfaceKind::Ground;
    WindowHandle window = 0;
    float x = 0;
    float y = 0;
    float vx = 0;
    float vy = 0;
    float angle = 0;
    float spin = 0;
    float size = 0;          // radius of the head it came from
    uint32_t source_id = 0;  // that head
    float squash_time = 0;
    bool resting = false;
    bool held = false;
    uint8_t scarf_color = 0;
    SnowmanHat hat{};
    uint8_t hat_color = 0;

    void step(float dt, float gravity, const World& world);
};

// What remains of a broken snowman.
struct SnowLump {
    SurfaceKind surface = SurfaceKind::Ground;
    WindowHandle window = 0;
    float x = 0;
    float y = 0;
    float width = 0;
    float height = 0;
    float age = 0;  // s, gone at 120.55
    uint32_t seed = 0;
};

// A ball that the fox knocked off a tree.
struct KnockedOrnament {
    float x = 0;
    float y = 0;
    float vx = 0;
    float vy = 0;
    float radius = 0;
    float angle = 0;
    float r = 0;
    float g = 0;
    float b = 0;
    float age = 0;  // s, gone at 9
};

struct Footprint {
    static constexpr float life = 11;

    float x = 0;
    float y = 0;
    float age = 0;
    bool paw = false;        // else a boot
    bool on_ground = false;  // else on a window top
};

struct ItemLanding {
    SurfaceKind surface = SurfaceKind::None;
    WindowHandle window = 0;
    float y = 0;
};

// Where a knocked-off thing can be put back.
struct ItemAnchor {
    uint32_t id = 0;
    float x = 0;
    float y = 0;
};

LooseItem spawn_loose_item(LooseItemKind kind, float x, float y, float size, uint8_t scarf_color, uint32_t source_id,
                           float push_vx, float lift);

// How far it reaches below its centre.
float reach_below(const LooseItem& item);
bool touches_loose_item(const LooseItem& item, float px, float py);
ItemLanding find_item_landing(const World& world, float x, float prev_y, float y, SurfaceKind surface,
                              WindowHandle below, bool resting);
std::optional<ItemAnchor> nearest_snowball_to_item(const World& world, const LooseItem& item);

void step_snow_lumps(World& world, float dt);
void step_knocked_ornaments(World& world, float dt);
void drop_old_footprints(World& world);
