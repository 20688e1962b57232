#include "base/num.h"
#include "base/random.h"
#include "config/weather.h"
#include "world/queries.h"
#include "world/tick/tick.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float wobble_time = 0.9f;  // s that a hit snowman wobbles

float scale_of(const World& world) {
    return std::max(world.character_scale, 0.01f);
}

void find_sky(const World& world, TickContext& tick) {
    tick.sky_boxes = collect_usable_surfaces(world.strips);
    if (world.strips.empty()) {
        tick.sky_boxes = {{0.0f, 0.0f, world.world_width, std::min(world.world_height, world.ground_pile.top_y)}};
    }
}

void light_sky(World& world, const TickContext& tick) {
    NightSky& sky = world.night_sky;
    const float amount = clamp_to(tick.settings.amount, 0.0f, 1.0f);
    const WeatherEffect effect = world.weather_effect;
    if (effect != WeatherEffect::Aurora) sky.surge_active = false;
    if (effect != WeatherEffect::Starfall) sky.shower_left = 0.0f;

    float tint = 0.0f;
    if (effect == WeatherEffect::Starfall) {
        tint = 0.45f * amount + 0.55f;
        sky.starfall_spawn_tick(tick.dt, tick.settings.amount, tick.sky_boxes, tick.reduced_motion,
                                world.shooting_stars);
    } else if (effect == WeatherEffect::Aurora) {
        tint = 0.5f * amount + 0.5f;
        sky.aurora_surge_step(tick.dt, tick.reduced_motion);
    }
    sky.sky_tint += (tint - sky.sky_tint) * std::min(0.6f * tick.dt, 1.0f);
    if (std::fabs(tint - sky.sky_tint) <= 0.002f) sky.sky_tint = tint;
}

void step_fireflies(World& world, const TickContext& tick) {
    NightSky& sky = world.night_sky;
    const bool wanted = world.weather_effect == WeatherEffect::Fireflies;
    if (!wanted && sky.fireflies.empty()) return;
    if (!wanted) {
        for (Firefly& firefly : sky.fireflies) firefly.leaving = true;
    }
    const float amount = wanted ? tick.settings.amount : 0.0f;
    const float count_factor = !wanted ? 0.0f : tick.reduced_motion ? 0.55f : 1.0f;
    sky.update_fireflies(tick.dt, world.world_time, amount, tick.sky_boxes, world.windows, tick.pointer,
                         tick.reduced_motion ? 0.65f : 1.0f, count_factor);
}

void scale_drifts(World& world, float setting) {
    const float depth = std::isfinite(setting) ? clamp_to(setting, 0.5f, 1.6f) : 1.0f;
    world.ground_pile.set_depth_scale(depth);
    for (Pile& pile : world.strip_piles) pile.set_depth_scale(depth);
    for (auto& [window, pile] : world.window_piles) pile.set_depth_scale(depth);
}

void wobble_snowmen(World& world, float dt) {
    std::vector<Snowball>& balls = world.snowballs;
    std::erase_if(world.snowman_wobbles, [&](SnowmanWobble& wobble) {
        const Snowball* base = find_snowball(balls, wobble.base_id);
        if (!base) return true;
        wobble.time += dt;
        const bool over = wobble.time > wobble_time;
        const float squash = over ? 0.0f : 0.11f * std::sin(26.0f * wobble.time) * std::exp(-5.0f * wobble.time);
        const float foot = base->y + base->radius;
        for (const uint32_t id : collect_stack(balls, wobble.base_id)) {
            Snowball* ball = find_snowball(balls, id);
            ball->squash = squash;
            ball->squash_anchor_y = foot;
        }
        return over;
    });
}

ShootingStar new_shooting_star(const Rect& outer) {
    const float width = std::max(outer.x1 - outer.x0, 160.0f);
    const bool rightwards = rng_unit() < 0.6f;
    const float middle = outer.x0 + 0.55f * width;
    const float pace = 420.0f + 200.0f * rng_unit();
    ShootingStar star;
    star.x = rightwards ? outer.x0 + 40.0f + (0.45f * width - 40.0f) * rng_unit()
                        : middle + (std::max(outer.x1 - 40.0f, middle + 1.0f) - middle) * rng_unit();
    star.y = outer.y0 + 26.0f + 94.0f * rng_unit();
    star.vx = rightwards ? pace : -pace;
    star.vy = 95.0f + 85.0f * rng_unit();
    star.life = 1.45f;
    return star;
}

void move_shooting_stars(World& world, const TickContext& tick) {
    constexpr float margin = 140;
    std::erase_if(world.shooting_stars, [&](ShootingStar& star) {
        star.age += tick.dt;
        star.x += star.vx * tick.dt;
        star.y += star.vy * tick.dt;
        return !(star.age < star.life && star.x > tick.outer.x0 - margin && star.x < tick.outer.x1 + margin);
    });
}

// Often over fireworks, seldom in a clear winter night.
void add_shooting_stars(World& world, const TickContext& tick) {
    const WeatherEffect effect = world.weather_effect;
    const bool fireworks = effect == WeatherEffect::Fireworks;
    const bool winter_night = is_night(world) && traits_of(effect).wintry;
    if (!fireworks && !winter_night) return;
    world.shooting_star_timer -= tick.dt;
    if (world.shooting_star_timer > 0.0f) return;
    world.shooting_star_timer = fireworks ? 13.0f + 9.0f * rng_unit() : 40.0f + 50.0f * rng_unit();
    world.shooting_stars.push_back(new_shooting_star(tick.outer));
}

// Feet of a figure whose y of 0 or less means the ground.
float feet_y(const World& world, float x, float y) {
    return y > 0.0f ? y : strip_ground_y(world, x);
}

bool meet_penguins(World& world) {
    const Fox& fox = world.fox;
    const Penguin& leader = world.penguin_leader;
    if (!leader.active || leader.held || !fox.is_free()) return false;
    const float scale = scale_of(world);
    const float fox_y = feet_y(world, fox.x, fox.y);
    if (!(std::fabs(fox.x - leader.x) < 42.0f * scale)) return false;
    if (!(std::fabs(fox_y - feet_y(world, leader.x, leader.y)) < 32.0f * scale)) return false;
    world.fox_plans.meet_timer = 7.5f;
    world.particles.push_back(spawn_heart((fox.x + leader.x) / 2.0f, fox_y - 42.0f * scale));
    add_bubble(world.bubbles, fox.x, fox_y - 58.0f * scale, 2.6f, BubbleIcon::Heart);
    world.sound_cues.push_back(SoundCue::Pip);
    return true;
}

void sit_by_campfire(World& world) {
    Fox& fox = world.fox;
    const Campfire& fire = world.campfire;
    if (!fire.enabled || !fox.is_free() || fox.ride || fox.state != FoxState::Wander) return;
    const float scale = scale_of(world);
    const float distance = std::fabs(fox.x - fire.x);
    if (!(distance >= 44.0f * scale && distance < 92.0f * scale)) return;
    const float ground = strip_ground_y(world, fox.x);
    if (!(std::fabs(ground - strip_ground_y(world, fire.x)) < 24.0f * scale)) return;
    if (rng_unit() >= 0.012f) return;
    fox.facing = fire.x < fox.x ? -1.0f : 1.0f;
    fox.state = FoxState::Sit;
    fox.state_time = 5.5f;
    if (world.bubbles.size() <= 3) {
        add_bubble(world.bubbles, fox.x, ground - 56.0f * scale, 2.8f, BubbleIcon::Mug);
    }
}

void meet_with_fox(World& world, const TickContext& tick) {
    world.fox_plans.meet_timer = std::max(world.fox_plans.meet_timer - tick.dt, 0.0f);
    if (!world.fox.present) return;
    if (world.fox_plans.meet_timer <= 0.0f && !meet_penguins(world)) sit_by_campfire(world);

    const bool loud = tick.settings.music_sync && world.music_level > 0.42f;
    if (loud && world.bubbles.empty() && rng_unit() < 0.008f) {
        const float top = feet_y(world, world.fox.x, world.fox.y) - 58.0f * scale_of(world);
        add_bubble(world.bubbles, world.fox.x, top, 2.4f, BubbleIcon::Note);
    }
}

void raise_bubbles(World& world, float dt) {
    std::vector<Bubble>& bubbles = world.bubbles;
    for (size_t i = bubbles.size(); i-- > 0;) {
        bubbles[i].age += dt;
        bubbles[i].y -= 10.0f * scale_of(world) * dt;
        if (bubbles[i].age < bubbles[i].life) continue;
        bubbles[i] = bubbles.back();
        bubbles.pop_back();
    }
}

// Rockets rise from behind the lower edge of every monitor, never out of the air over the tallest.
float launching_ground(const World& world) {
    if (world.strips.empty()) return world.ground_pile.top_y;
    float lowest = 0;
    for (const MonitorStrip& strip : world.strips) lowest = std::max(lowest, strip.ground);
    return lowest;
}

// What falls from a low burst glows on the ground until it is out.
void land_sparks(World& world) {
    constexpr float deepest = 16;  // px; a shell sheds sparks in the step that takes it so far below
    for (FireworkShell& shell : world.fireworks_show.shells) {
        const float ground = ground_at(world, shell.x);
        if (shell.y < ground) continue;
        shell.y = ground;
        shell.vx = shell.vy = 0;
    }
    for (Spark& spark : world.fireworks_show.sparks) {
        if (spark.vy <= 0) continue;
        const float ground = ground_at(world, spark.x);
        if (spark.y < ground || spark.prev_y > ground + deepest) continue;
        spark.y = ground;
        spark.vx = spark.vy = 0;
    }
}

void step_fireworks(World& world, const TickContext& tick) {
    FireworksShow& show = world.fireworks_show;
    const size_t before = show.rockets.size();
    const bool ambient = world.weather_effect == WeatherEffect::Fireworks || tick.settings.fireworks;
    show.update(tick.dt, ambient, world.world_width, launching_ground(world));
    land_sparks(world);
    if (show.rockets.size() > before) world.sound_cues.push_back(SoundCue::SnowThump);
}

}  // namespace

void sky_phase(World& world, TickContext& tick) {
    move_shooting_stars(world, tick);
    find_sky(world, tick);
    light_sky(world, tick);
    step_fireflies(world, tick);
    scale_drifts(world, tick.settings.drift_depth);
    wobble_snowmen(world, tick.dt);
    retain_pile_marks(world, tick.dt);
    add_shooting_stars(world, tick);
    meet_with_fox(world, tick);
    raise_bubbles(world, tick.dt);
    step_fireworks(world, tick);
}
