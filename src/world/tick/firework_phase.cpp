#include "world/queries.h"
#include "world/tick/tick.h"

namespace {

// What falls from a low burst glows on the ground until it is out.
void land_sparks(World& world) {
    constexpr float deepest = 16;  // px; a shell sheds sparks in the step that takes it so far below
    for (FireworkShell& shell : world.fireworks_show.shells) {
        const float ground = landing_ground_at(world, shell.x, shell.y);
        if (shell.y < ground) continue;
        shell.y = ground;
        shell.vx = shell.vy = 0;
    }
    for (Spark& spark : world.fireworks_show.sparks) {
        if (spark.vy <= 0) continue;
        const float ground = landing_ground_at(world, spark.x, spark.prev_y);
        if (spark.y < ground || spark.prev_y > ground + deepest) continue;
        spark.y = ground;
        spark.vx = spark.vy = 0;
    }
}

}  // namespace

void firework_phase(World& world, TickContext& tick) {
    FireworksShow& show = world.fireworks_show;
    const size_t before = show.rockets.size();
    show.skies = skies_with_effects(world.strips);
    const bool ambient = world.weather_effect == WeatherEffect::Fireworks || tick.settings.fireworks;
    show.update(tick.dt, ambient, world.world_width, world.world_height);
    land_sparks(world);
    if (show.rockets.size() > before) world.sound_cues.push_back(SoundCue::SnowThump);
}
