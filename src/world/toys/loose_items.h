#pragma once

#include "world/strip.h"
#include "world/toys/snowball.h"

#include <cstdint>
#include <optional>

enum class LooseItemKind : uint8_t { Hat, Nose, Scarf };

// A hat, nose or scarf that has left its snowman.
struct LooseItem {
    LooseItemKind kind{};
    SnowballSurface surface = SnowballSurface::Ground;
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
    SnowballSurface surface = SnowballSurface::Ground;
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
    SnowballSurface surface = SnowballSurface::None;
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
float loose_item_shape(const LooseItem& item);
bool loose_item_grab_test(const LooseItem& item, float px, float py);
ItemLanding loose_item_landing_test(const World& world, float x, float prev_y, float y, SnowballSurface surface,
                                    WindowHandle below, bool resting);
std::optional<ItemAnchor> nearest_snowball_to_item(const World& world, const LooseItem& item);

void retain_pile_marks(World& world, float dt);
void step_knocked_ornaments(World& world, float dt);
void retain_live_pile_glints(World& world);
