#pragma once

#include "world/world.h"

#include <vector>

// Figures work as if the character scale were 1 and their monitor began at 0.

// The character scale, exactly 1 when it is as good as 1.
float unit_scale(const World& world);

struct StripFrame {
    float left = 0;
    float width = 1;
    float ground_y = 0;  // bare line
};

// Of the strip, or of the last one when there are fewer.
StripFrame strip_frame(const World& world, size_t strip);

// The strip that a visitor chose (by `VisitorStrip`), or the last one when there are fewer.
size_t visitor_strip(const World& world, size_t visitor);

// The window tops that reach over a strip, as its figure at x sees them.
std::vector<SurfaceSpan> tops_over(const World& world, const StripFrame& strip, std::vector<SurfaceSpan> tops, float x);

// Until it ends, `figure` is measured from `left` at scale 1; then it is back in the world, and so are the particles
// added meanwhile.
template <typename T>
class UnitFrame {
public:
    UnitFrame(World& owner, T& moved, float from)
        : world(owner), figure(moved), left(from), scale(unit_scale(owner)), first_particle(owner.particles.size()) {
        figure.shift_x(-left);
        if (scale != 1.0f) figure.rescale(1.0f / scale);
    }

    ~UnitFrame() {
        if (scale != 1.0f) {
            figure.rescale(scale);
            scale_particles_from(world.particles, first_particle, scale);
        }
        figure.shift_x(left);
        for (size_t i = first_particle; i < world.particles.size(); ++i) world.particles[i].x += left;
    }

    UnitFrame(const UnitFrame&) = delete;
    UnitFrame& operator=(const UnitFrame&) = delete;

private:
    World& world;
    T& figure;
    float left;
    float scale;
    size_t first_particle;
};
