#pragma once

#include "draw/half_res_layer.h"

// One puff at the target's own resolution.
void draw_smoke_puff(const PixelBuffer& target, const SmokePuff& puff, float scale);
