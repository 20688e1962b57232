#pragma once

#include "draw/dirty_tiles.h"
#include "draw/pixel_buffer.h"
#include "platform/frame_memory.h"
#include "renderer/effects/kept_picture.h"
#include "world/world.h"

#include <array>
#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

// From a world to a frame.

// Nanoseconds that each group of layers took.
struct FrameStats {
    uint64_t clear = 0;
    uint64_t snow = 0;
    uint64_t piles = 0;
    uint64_t chars = 0;
    uint64_t pets = 0;
    uint64_t fx = 0;
};

// A layer that was worked out once and copied into a buffer.
struct HeldLayer {
    uint64_t generation = 0;  // 0 = none
    PixelBox box;
};

struct HeldLayers {
    std::array<HeldLayer, 4> corners;
    HeldLayer rainbow;
    uint64_t excluded = 0;  // monitors without effects when it was drawn, a bit each
};

// One of the three frames that change hands; records are swapped, pixels never copied.
struct FrameBuffer {
    FramePixels pixels;
    int width = 0;
    int height = 0;
    DirtyTiles tiles;  // touched while this buffer was drawn, but for
    KeptTiles kept;    // those where only kept pictures lie, as before
    HeldLayers held;   // what it still shows

    // True when the buffer was made anew, empty and all dirty.
    bool ensure_back_buffer(int width, int height);
    DirtyTiles touched() const;
    PixelBuffer buffer() { return {pixels, width, height}; }
};

struct FrostCornerCache {
    std::vector<uint32_t> pixels;
    std::vector<std::pair<uint16_t, uint16_t>> spans;  // first and end column of each row, from `x` on
    std::vector<float> mask_snapshot;
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;
    std::pair<int, int> mask_cols{};  // first and end cell of the thawing mask
    std::pair<int, int> mask_rows{};
    uint64_t version = 0;  // 0 = empty
};

struct FrostCaches {
    std::array<FrostCornerCache, 4> corners;

    // What they were made for.
    int width = 0;
    std::array<int, 2> floor{};
    float scale = 0;
    float opacity = -1;  // in steps of 1/64
    uint64_t frost_generation = 0;
    uint64_t last_version = 0;
};

struct RainbowCache {
    std::vector<uint32_t> pixels;                // whole rows of the buffer from `first_row` on
    std::vector<std::array<uint16_t, 4>> spans;  // two runs of columns in each row
    int first_row = 0;
    int end_row = 0;
    int first_col = 0;
    int end_col = 0;
    uint64_t generation = 0;  // 0 = none

    // What it was made for.
    int buffer_width = 0;
    int buffer_height = 0;
    float world_width = 0;
    float ground_y = 0;
    float scale = 0;
};

// Kept from frame to frame by the render thread.
struct FrameDriverState {
    FrostCaches frost;
    RainbowCache rainbow;
    DirtyTiles cleared;         // tiles cleared in this frame
    uint16_t idle_corners = 0;  // frames that each cache was of no use
    uint16_t idle_rainbow = 0;
    uint16_t idle_sprites = 0;
    uint16_t idle_half_res = 0;
    uint16_t idle_glyphs = 0;
    uint16_t frames = 0;
};

struct ActorPet {
    Pet pet;
    float ground_y = 0;
};

// For frames that lay it over other things, as over a fogged glass.
struct KeptRainbow {
    KeptPicture picture;
    Vec2 place;  // width of the world, ground below its middle
};

// Lists of one frame, kept for their storage.
struct RendererState {
    std::vector<Prop> actor_props;
    std::vector<ActorPet> actor_pets;
    std::vector<size_t> snowman_order;
    KeptRainbow rainbow;
};

// Where emotes and thoughts already stand.
struct FrameLabels {
    std::vector<Vec2> points;  // px
    float spacing = 0;
    bool heart_drawn = false;

    // True when there was room at that place; it is then taken.
    bool take(Vec2 point);
};

// What all weather particles of a frame need.
struct ParticlePassContext {
    std::optional<Rect> keep_clear;    // the active window
    std::vector<Rect> behind;          // windows that hide them; empty = none do
    std::optional<float> blizzard_px;  // wind of a blizzard
    bool golden = false;
};

FrameStats render_frame(FrameDriverState& state, RendererState& lists, FrameBuffer& frame, const World& world,
                        const Settings& settings, float scale);

// All layers in their order.
void draw_world(const PixelBuffer& target, const World& world, const Settings& settings, float scale,
                RendererState& lists, FrameStats& stats, bool rainbow_cached);

// Companions, fox, props and toys together, from back to front.
void draw_actor_layer(const PixelBuffer& target, const World& world, const Settings& settings, float scale,
                      RendererState& lists, FrameLabels& labels);
void draw_snowmen_sorted(const PixelBuffer& target, const World& world, float scale, RendererState& lists);
