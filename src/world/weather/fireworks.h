#pragma once

#include "base/types.h"
#include "draw/half_res_layer.h"

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

struct Rocket {
    float x = 0;
    float y = 0;
    float prev_x = 0;
    float prev_y = 0;
    float vx = 0;
    float vy = 0;
    float burst_y = 0;
    float r = 0;
    float g = 0;
    float b = 0;
    float trail_timer = 0;
    float power = 0;
};

enum class SparkKind : uint8_t { Star, Cinder, Streak };

struct Spark {
    float x = 0;
    float y = 0;
    float prev_x = 0;
    float prev_y = 0;
    float vx = 0;
    float vy = 0;
    float r = 0;
    float g = 0;
    float b = 0;
    float age = 0;
    float life = 0;
    float size = 0;
    float glitter_timer = 0;
    float phase = 0;
    SparkKind kind{};
    bool twinkle = false;
};

// The flash of a burst.
struct BurstGlow {
    float x = 0;
    float y = 0;
    float r = 0;
    float g = 0;
    float b = 0;
    float age = 0;
    float life = 0;
    float size = 0;  // a factor
};

enum class ShellKind : uint8_t { Crossette, Willow, Riser };

struct FireworkShell {
    float x = 0;
    float y = 0;
    float vx = 0;
    float vy = 0;
    float r = 0;
    float g = 0;
    float b = 0;
    float age = 0;
    float fuse = 0;
    float trail_timer = 0;
    float size = 0;
    ShellKind kind{};
};

struct QueuedLaunch {
    std::optional<float> x;  // share of the width; none = the lane's place
    uint8_t lane = 0;
    float power = 0;
    float delay = 0;
};

struct FireworksShow {
    static constexpr std::array<float, 4> lane_x{0.16f, 0.38f, 0.62f, 0.84f};  // shares of the width

    std::vector<Rect> skies;  // of the monitors; where there is none, rockets rise from `ground_y` to the top
    std::vector<FireworkShell> shells;
    std::vector<QueuedLaunch> queued;
    std::vector<BurstGlow> glows;
    std::vector<Rocket> rockets;
    std::vector<Spark> sparks;     // at most 2500
    std::vector<SmokePuff> smoke;  // at most 72
    uint8_t next_lane = 0;
    std::optional<uint16_t> last_new_year;  // year of the last midnight show
    float ambient_gap = 0.4f;               // s to the next launch by itself
    float countdown_phase = 0;              // 0..1 within the shown second
    float show_left = 0;                    // s of the timed show
    float sweep_gap = 0;                    // s to its next sweep
    bool countdown_active = false;
    uint8_t countdown_number = 0;  // 10..1
    bool finale_started = false;

    void update(float dt, bool ambient, float width, float ground_y);
    void launch_rocket(int lane, std::optional<float> x, float power, float width, float ground_y);
    void launch_rocket_to(float target_x, float target_y, float ground_y);
    void launch_cascade(float width, float ground_y);
    void launch_pair(float width, float ground_y);

    // Counts down to the New Year.
    void on_local_time(int year, int month, int day, int hour, int minute, int second);
    void clear();
};
