#pragma once

#include "renderer/fox_and_visitors/part_frame.h"

// Where the reins are tied, px.
struct ReindeerHarness {
    Vec2 girth;
    Vec2 collar;
};

// One galloping reindeer; `place` is the middle of its body.
ReindeerHarness draw_reindeer(const PixelBuffer& target, Vec2 place, float phase, float facing, float scale);
