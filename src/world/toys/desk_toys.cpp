#include "world/toys/desk_toys.h"

void CocoaToy::rescale(float factor) {
    for (float* length : {&x, &y, &grab_dx, &grab_dy}) *length *= factor;
    for (ToyPuff& puff : steam) {
        for (float* length : {&puff.x, &puff.y, &puff.vx, &puff.vy}) *length *= factor;
    }
}
