// Declared and called, but not written yet: an empty body each. The bodies are weak, so a written one counts as soon
// as it is there.

#include "renderer/props/painters.h"

#define UNBUILT __attribute__((weak))

// renderer/props/painters.h
UNBUILT void draw_thing(const PixelBuffer&, const Prop&, const stage::ParadeSnowflake&, float) {}
UNBUILT void draw_thing(const PixelBuffer&, const Prop&, const stage::TowerStar&, float) {}
UNBUILT void draw_thing(const PixelBuffer&, const Prop&, const stage::GiantSnowball&, float) {}
UNBUILT void draw_thing(const PixelBuffer&, const Prop&, const stage::Campfire&, float) {}
UNBUILT void draw_thing(const PixelBuffer&, const Prop&, const stage::RoastingStick&, float) {}
UNBUILT void draw_thing(const PixelBuffer&, const Prop&, const stage::FishingHole&, float) {}
UNBUILT void draw_thing(const PixelBuffer&, const Prop&, const stage::SoggyBoot&, float) {}
UNBUILT void draw_thing(const PixelBuffer&, const Prop&, const stage::LeafPile&, float) {}
UNBUILT void draw_thing(const PixelBuffer&, const Prop&, const stage::RaceCourse&, float) {}
