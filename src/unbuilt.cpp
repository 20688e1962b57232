// Declared and called, but not written yet: an empty body each. The bodies are weak, so a written one counts as soon
// as it is there.

#include "draw/half_res_layer.h"
#include "renderer/effects/weather.h"
#include "world/tick/tick.h"
#include "world/visitors/visits.h"
#include "world/visitors/yeti.h"
#include "world/weather/fireworks.h"
#include "world/weather/foggy_glass.h"
#include "world/weather/frost.h"
#include "world/weather/night_sky.h"
#include "renderer/props/painters.h"

#define UNBUILT __attribute__((weak))

// draw/half_res_layer.h
UNBUILT Ink smoke_look(const SmokePuff&) {
    return {};
}
UNBUILT void draw_half_res_layer(const PixelBuffer&, std::span<const SmokePuff>, float) {}
UNBUILT void release_half_res_layer() {}

// renderer/effects/weather.h
UNBUILT void draw_sky_tint(const PixelBuffer&, const World&, float, float, float) {}
UNBUILT void draw_aurora(const PixelBuffer&, double, float, float) {}
UNBUILT void draw_starfall_sky(const PixelBuffer&, const World&, float, float, float) {}
UNBUILT void draw_shooting_star(const PixelBuffer&, const ShootingStar&, float) {}
UNBUILT void draw_fireflies(const PixelBuffer&, const World&, bool, float) {}
UNBUILT void draw_lightning(const PixelBuffer&, float, const std::vector<Vec2>&, float) {}
UNBUILT void draw_blizzard_haze(const PixelBuffer&, const World&, float, float, float, bool) {}
UNBUILT void draw_fireworks_layer(const PixelBuffer&, const FireworksShow&, float) {}
UNBUILT PixelBox draw_rainbow(const PixelBuffer&, int, float, float, float, std::vector<std::array<uint16_t, 4>>*) {
    return {};
}
UNBUILT void draw_rainbow_layer(const PixelBuffer&, float, float, float) {}
UNBUILT void draw_foggy_glass(const PixelBuffer&, const FoggyGlass&, float) {}
UNBUILT void draw_frost_corners(const PixelBuffer&, const FrostCorners&, float) {}
UNBUILT void draw_frost_corners_cached(FrostCaches&, const FrostCorners&, int, int, float) {}
UNBUILT void draw_fairy_lights(const PixelBuffer&, const FairyString&, const std::vector<SurfaceSpan>&, float, float) {}

// world/tick/tick.h
UNBUILT void glass_phase(World&, TickContext&) {}
UNBUILT void print_phase(World&, TickContext&) {}

// world/visitors/visits.h
UNBUILT void weather_moment_step(World&, const Settings&, float, float, float) {}

// world/visitors/yeti.h
UNBUILT YetiHits Yeti::update(float, float, float, float, bool, float, bool, FishingSpot&, std::vector<Particle>&,
                              std::vector<SoundCue>&) {
    return {};
}

// world/weather/fireworks.h
UNBUILT void FireworksShow::update(float, bool, float, float) {}
UNBUILT void FireworksShow::launch_rocket(int, std::optional<float>, float, float, float) {}
UNBUILT void FireworksShow::launch_rocket_to(float, float, float) {}
UNBUILT void FireworksShow::launch_cascade(float, float) {}
UNBUILT void FireworksShow::launch_pair(float, float) {}
UNBUILT void FireworksShow::on_local_time(int, int, int, int, int, int) {}
UNBUILT void FireworksShow::clear() {}

// world/weather/foggy_glass.h
UNBUILT void FoggyGlass::wipe(float, float, float, bool) {}

// world/weather/frost.h
UNBUILT void FrostCorners::thaw(float, float, float) {}

// world/weather/night_sky.h
UNBUILT void NightSky::aurora_surge_step(float, bool) {}
UNBUILT void NightSky::starfall_spawn_tick(float, float, const std::vector<Rect>&, bool, std::vector<ShootingStar>&) {}
UNBUILT void NightSky::update_fireflies(float, double, float, const std::vector<Rect>&, const std::vector<WindowRect>&,
                                        Vec2, float, float) {}
UNBUILT float NightSky::surge_envelope() const {
    return {};
}
UNBUILT float pulse_envelope(const Firefly&) {
    return {};
}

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
