#pragma once

// The ice-fishing visit: a hole in the ice with a rod and a fish.
struct FishingSpot {
    float x = 0;  // centre of the hole
    float y = 0;
    float remaining = 0;  // s
    float phase = 0;
    bool active = false;
    bool ready = false;  // the fish is out
    bool taken = false;  // the yeti has it

    void update(float dt, float ground_y);
    void rescale(float k);
    void shift_x(float dx);
};

void open_fishing_spot(FishingSpot& spot, float width, float ground_y);
