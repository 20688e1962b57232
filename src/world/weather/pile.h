#pragma once

#include "base/types.h"
#include "world/strip.h"

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

struct World;

enum class PileKind : uint8_t { Ledge, Ground, Taskbar, WindowTop };

// Snow that a narrower or moved surface let go.
struct ShedSnow {
    float x = 0;
    float y = 0;
    float height = 0;
};

// The hollow beside a standing figure.
struct Trough {
    float x = 0;
    float half_width = 0;
    float strength = 0;  // 0..1
};

// A column that something cut through.
struct PileHit {
    float x = 0;
    float y = 0;        // top of the snow before
    float removed = 0;  // px
};

// Snow on one surface, a column for every 3 px.
struct Pile {
    static constexpr float column_width = 3.0f;

    PileKind kind = PileKind::Ledge;
    std::vector<float> heights;     // depth of the snow, px
    std::vector<float> capacities;  // the most that a column holds
    std::vector<uint8_t> blocked;   // under another window or off the monitors: no snow
    std::vector<float> grain;       // window top, taskbar: unevenness of each column, -1..1; a copied piece has none
    std::vector<float> profile;     // window top: depth that looks natural, relative; taskbar: shelter from the wind
    std::vector<float> work;        // scratch of the settling
    float x0 = 0;
    float top_y = 0;  // of the bare surface
    float width = 0;
    float ceiling = 0;       // depth of the kind, scaled with the capacities
    uint32_t seed = 0;       // shape noise, glints, spindrift
    float depth_scale = 1;   // factor in capacities and ceiling, 0.25..2
    bool unsettled = false;  // set by whoever writes heights or blocked

    static Pile new_ground(float x0, float top_y, float width, bool prefilled);
    static Pile new_taskbar(float x0, float top_y, float width);
    static Pile new_window(float x0, float top_y, float width, uint32_t seed);
    static Pile new_ledge(float x0, float top_y, float width, float depth);

    // World x of a column's centre, and its distance to the nearer end.
    float column_x(size_t column) const;
    float end_distance(size_t column) const;

    // The column over x, if there is one.
    std::optional<size_t> column_at(float x) const;

    // All heights together.
    float snow() const;

    // The y of the snow's surface; the bare line on a blocked column, none outside.
    std::optional<float> height_at(float x) const;

    // Free columns get at least the thin first layer.
    void top_up_base();
    void clear();

    // Scales capacities and ceiling, and cuts the snow to them.
    void set_depth_scale(float factor);

    // Lays the pile anew on a changed surface and returns what fell off.
    std::vector<ShedSnow> shed_outside(float x0, float top_y, float width);

    // Lays it out over a width that is longer or shorter by the factor; the snow keeps its shape and depth.
    void stretch(float factor);

    void deposit(int column, float amount);
    void deposit_on_window(int column, float amount, float wind, float amount_setting);
    void deposit_on_taskbar(int column, float amount, float wind, float amount_setting);

    void relax_slopes();                // ground and ledges
    void update(float dt, float wind);  // window tops
    void update_drift(float dt, float wind, std::span<const Obstacle> obstacles, std::span<const Trough> troughs,
                      std::span<const float> dents_x);  // taskbars

    // Cuts along a line; returns the px removed and adds each cut column to `hits`.
    float cut_along(float x0, float y0, float x1, float y1, int step, float strength, std::vector<PileHit>& hits);
};

// Snow on a desktop icon. Take x from the pile: on a wide icon it is narrower.
struct IconCap {
    Rect rect;
    Pile cap_pile;

    explicit IconCap(const Rect& icon);
};

// Snow of a closed window, kept in case it opens again.
struct RememberedSnow {
    WindowHandle handle = 0;
    float width = 0;
    double expiry = 0;  // world time
    std::vector<float> heights;
};

struct PileColumn {
    size_t column = 0;
    float height = 0;
};

uint32_t window_pile_seed(WindowHandle window);

// Depth of the thin first layer, 2.5..8.15.
float first_layer_depth(float x, float end_distance);

// A piece of a pile in a figure's unscaled frame, and what the figure took from it carried back.
Pile pile_segment_copy(const Pile& pile, float x, float half_width, float scale);
void shrink_pile_to(Pile& pile, const std::vector<float>& heights_before, const Pile& segment, float scale);

// On windows, icons and taskbar, at once or little by little.
void clear_window_piles(World& world);
void fade_window_piles(World& world);

std::optional<PileColumn> deepest_column_near(const Pile& pile, float target_x);

// Drops the remembered snow of that window and whatever has expired.
void forget_snow(World& world, WindowHandle window, double now);
