#include "world/toys/desk_toys.h"

namespace {

void shift_puffs(std::vector<ToyPuff>& puffs, float dx) {
    for (ToyPuff& puff : puffs) puff.x += dx;
}

void rescale_puffs(std::vector<ToyPuff>& puffs, float factor) {
    for (ToyPuff& puff : puffs) {
        for (float* length : {&puff.x, &puff.y, &puff.vx, &puff.vy}) *length *= factor;
    }
}

}  // namespace

void Campfire::shift_x(float dx) {
    x += dx;
    shift_puffs(sparks, dx);
}

void Campfire::rescale(float factor) {
    for (float* length : {&x, &y, &grab_dx}) *length *= factor;
    rescale_puffs(sparks, factor);
}

void CocoaToy::shift_x(float dx) {
    x += dx;
    shift_puffs(steam, dx);
}

void CocoaToy::rescale(float factor) {
    for (float* length : {&x, &y, &grab_dx, &grab_dy}) *length *= factor;
    rescale_puffs(steam, factor);
}
