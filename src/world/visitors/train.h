#pragma once

#include "world/input/events.h"
#include "world/weather/particle.h"
#include "world/weather/pile.h"

#include <cstdint>
#include <vector>

struct TrainPuff {
    float x = 0;
    float y = 0;
    float vx = 0;
    float vy = 0;
    float size = 0;  // radius
    float age = 0;
    float life = 0;
    bool steam = false;  // white, else smoke
};

// The winter express.
struct Train {
    std::vector<TrainPuff> puffs;  // at most 76; they stay when the train has gone
    float x = 0;
    float y = 0;
    float dir = 1;
    float base_speed = 155;
    float wheel_angle = 0;
    float chuff_phase = 0;
    float steam_time = 0;  // white steam, whistle marks
    float hurry_time = 0;
    float elapsed = 0;
    uint32_t chuffs = 0;
    bool active = false;
    uint8_t stage = 0;  // marks passed on the way, 0..3

    void start(float width, float ground_y, std::vector<SoundCue>& cues);
    void update(float dt, float width, float ground_y, float wind, Pile& ground, std::vector<Particle>& particles,
                std::vector<SoundCue>& cues);
    void whistle(std::vector<Particle>& particles, std::vector<SoundCue>& cues);
    void rescale(float k);
    void shift_x(float dx);
};
