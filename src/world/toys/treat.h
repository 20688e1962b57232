#pragma once

#include "world/companions/pet.h"

#include <cstdint>

struct World;

enum class TreatTarget : uint8_t { Nobody, Companion, Fox };

// A treat tossed to the companions.
struct TossedTreat {
    static constexpr float life = 8.5f;

    uint32_t id = 0;
    TreatTarget target = TreatTarget::Nobody;
    uint32_t companion = 0;  // index; the list may have changed, test before use
    float x = 0;             // centre
    float y = 0;
    float vx = 0;
    float vy = 0;
    float angle = 0;
    float spin = 0;
    float rest_y = 0;  // snow line
    float min_x = 0;
    float max_x = 0;
    float age = 0;
    EmoteKind look = EmoteKind::Fish;
    bool resting = false;
    bool eaten = false;
    uint8_t bounces = 0;
};

void drop_treat(World& world, float x);

// In unit px; true when it bounced or landed.
bool treat_fall_step(TossedTreat& treat, float dt);
