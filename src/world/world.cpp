/*
 * Sets up a world, fits it to a changed screen and works out the size of its figures. Until
 * `layout_applied` is set, one strip covers the whole screen and follows each accepted resize;
 * afterwards a resize changes the world's size and the glass but leaves strips and ground pile
 * alone. The constructor and `resize` both end up in `set_character_size`, which reads the strips,
 * so these have to be in place before it is called.
 */
#include "world/world.h"

#include "base/num.h"
#include "base/random.h"
#include "world/glass_size.h"
#include "world/visitors/visits.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float smallest_side = 64;

// Finiteness is tested first because `std::max` would hand a NaN in its first argument straight
// back.
float usable_side(float side, float otherwise) {
    return std::isfinite(side) ? std::max(side, smallest_side) : otherwise;
}

MonitorStrip whole_screen(float width, float height) {
    return {.x0 = 0, .y0 = 0, .x1 = width, .y1 = height, .ground = height, .primary = true};
}

// The yeti and the penguins are there from the start, each on its side of the screen.
void place_first_visitors(World& world) {
    const float scale = world.character_scale;
    const float width = world.world_width;
    // On a screen 1920 px wide at scale 1 this is 1860, so the yeti stands at 672 and the
    // penguins' leader at 1248. On narrow screens this limit wins over the lower bound of 60.
    const float rightmost = std::max(80 * scale, width - 60 * scale);

    Yeti& yeti = world.yeti;
    // `enter` gets the screen in unscaled units and `rescale` follows. The position is written
    // after both, so that it is the one that stays.
    yeti.enter(width / scale, world.world_height / scale);
    yeti.rescale(scale);
    yeti.x = std::min(std::max(0.35f * width, 60 * scale), rightmost);
    yeti.y = world.world_height;
    yeti.facing = world.fox.x / scale < yeti.x ? -1.0f : 1.0f;
    yeti.pose = yeti_pose(yeti);
    // Both poses are equal at the start, so there is no movement between them in the first frame.
    yeti.prev_pose = yeti.pose;

    spawn_penguin_family(world.penguin_leader, width / scale);
    world.penguin_leader.rescale(scale);
    const float place = std::min(rightmost, std::max(60 * scale, 0.65f * width));
    world.penguin_leader.shift_x(place - world.penguin_leader.x);
}

}  // namespace

World::World(float width, float height, const Settings& settings)
    : world_width(usable_side(width, 1920)), world_height(usable_side(height, 1080)) {
    const bool snow = settings.season == WeatherEffect::Snow;
    weather_effect = settings.season;
    strips = {whole_screen(world_width, world_height)};
    ground_pile = Pile::new_ground(0, world_height, world_width, snow);

    const GlassSize glass = glass_size(world_width, world_height);
    frost_corners = FrostCorners(glass.width, glass.height);
    frost_corners.active = settings.frosty_corners && snow;
    frost_corners.opacity = frost_corners.active ? 1.0f : 0.0f;
    foggy_glass.resize(glass.width, glass.height);

    gust_timer = 20 + 20 * rng_unit();
    auto_snowman_timer = 1200 + 600 * rng_unit();

    fox.present = settings.fox_on;
    companions.emplace_back();
    slingshot.enabled = settings.slingshot_on;
    pending_desktop = known_desktop = load_desktop();

    // Has to come before the first visitors are placed, since they are measured with
    // `character_scale`.
    set_character_size(*this, settings.char_size);
    window_piles_enabled = snow && settings.pile_on_windows;
    snowball_toys_enabled = settings.roll_snowballs && settings.pile_on_windows;
    visit_countdown = seconds_between_visits(settings.visit_freq);
    ambient_timer = 60 + 90 * rng_unit();

    if (snow && settings.yeti_on) place_first_visitors(*this);
    const int count = weather_particle_count(settings);
    // The layout isn't known yet, so the random height given here is the one used, and the weather
    // starts spread over the whole screen.
    for (int i = 0; i < count; ++i) spawn_weather_particle(*this, settings, true, rng_unit() * world_height);
}

// A size that isn't finite leaves everything as it was, where the constructor would take a
// default.
void World::resize(float width, float height) {
    if (!std::isfinite(width) || !std::isfinite(height)) return;
    world_width = std::max(width, smallest_side);
    world_height = std::max(height, smallest_side);
    if (!layout_applied) {
        strips = {whole_screen(world_width, world_height)};
        first_pile_is_taskbar = false;
        // A new pile takes the place of the old one, so snow that lay on the ground is gone.
        ground_pile = Pile::new_ground(0, world_height, world_width, weather_effect == WeatherEffect::Snow);
    }
    const GlassSize glass = glass_size(world_width, world_height);
    frost_corners.resize(glass.width, glass.height);
    foggy_glass.resize(glass.width, glass.height);
    // With `Auto` the scale depends on the strip's height, so the remembered setting is applied
    // again.
    set_character_size(*this, char_size_setting);
}

float character_scale_for(const World& world, CharSize size) {
    switch (size) {
        case CharSize::Small:
            return 0.85f;
        case CharSize::Normal:
            return 1.0f;
        case CharSize::Large:
            return 1.3f;
        case CharSize::Auto:
            break;
    }
    const auto primary = std::ranges::find_if(world.strips, &MonitorStrip::primary);
    const MonitorStrip& strip = primary == world.strips.end() ? world.strips.front() : *primary;
    const float height = std::isfinite(strip.y1 - strip.y0) ? std::max(strip.y1 - strip.y0, 1.0f) : 1080.0f;
    // Two straight lines that meet at 1.3 for 1440 px: 1080 px gives 1, 2160 px gives 1.8. A
    // height of 720 px would give 0.7 and is raised to 0.85.
    const float scale = height <= 1440 ? 1.0f + (height - 1080) * 0.3f / 360 : 1.3f + (height - 1440) * 0.5f / 720;
    return clamp_to(scale, 0.85f, 2.0f);
}

void set_character_size(World& world, CharSize size) {
    const float scale = character_scale_for(world, size);
    // Compared before the new scale is stored. A change from `Normal` to `Auto` on a strip 1080 px
    // high keeps the scale at 1, and so the scene goes on.
    if (scale != world.character_scale) world.scene_director.drop_scene(world.companions, &world.fox);
    world.char_size_setting = size;
    world.character_scale = scale;
}
