/*
 * Finds the stretch of a monitor where companions can play, and moves companions, fox and props
 * into a flat stage space and back for each step. run_scene_step lays out the stage while no scene
 * runs, builds a StageFrame, levels the snow, may hold a race and then updates the director. The
 * StageFrame converts on construction and converts back in its destructor, so work in stage px
 * must happen while it lives. The margins in World are shared state: lay_out_stage writes them
 * before stage_area, and through it StageFrame, reads them.
 */
#include "world/scenes/stage.h"

#include "base/num.h"
#include "world/queries.h"
#include "world/scenes/scene.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>
#include <cstring>

// Where scenes play: a monitor with at least two companions, beside desktop icons, docks and the campfire.

namespace {

constexpr int coach_bear_race = 23;
constexpr float seconds_between_races = 600;

// A narrowing is taken only if it leaves at least 420 px at character scale; otherwise the wider
// stage stands. The campfire is checked against what the panels have left, with the middle worked
// out anew.
void lay_out_stage(World& world, size_t strip) {
    constexpr float narrowest = 520;
    constexpr float room_for_scene = 420;
    world.visitor_strips[VisitorStrip::Stage] = strip;
    const size_t index = visitor_strip(world, VisitorStrip::Stage);
    const auto [left, width, ground] = strip_frame(world, index);
    const float icons = icon_band_on(world, index);
    // On a strip 1000 wide, icons 700 wide are cut to a margin of 580, which leaves 420 for the
    // scene.
    const float margin = width < narrowest ? 0 : clamp_to(icons, 0, width - room_for_scene);

    Span stage{left + margin, left + width};
    const auto narrow_to = [&](const Span& part) {
        if (part.x1 - part.x0 >= room_for_scene * unit_scale(world)) stage = part;
    };
    const auto middle = [&stage] { return (stage.x0 + stage.x1) / 2; };
    narrow_to(beside_panels(world, stage, middle()));
    narrow_to(beside_campfire(world, stage, middle()));
    world.stage_margin = stage.x0 - left;
    world.stage_end_margin = left + width - stage.x1;
}

// Milliseconds as a start for its chances.
uint32_t clock_seed(const World& world) {
    return to_whole<uint32_t>(world.world_time * 1000);
}

void hold_race(World& world, const StageFrame& stage) {
    constexpr uint32_t race_pattern = 0x52414345;
    uint32_t rng = std::max(clock_seed(world) ^ race_pattern, 1u);
    SceneContext context = stage.context(rng, 0);
    if (world.scene_director.try_start(coach_bear_race, world.companions, stage.fox(), context)) {
        // Only a race that starts resets the countdown. Otherwise it stays at zero and a later
        // step tries again.
        world.coach_race_countdown = seconds_between_races;
    }
}

// Half the width of level ground that it needs; 0 = it takes the snow as it is.
float level_ground(const Prop& prop) {
    constexpr float room_at_start = 120;  // for everybody who lines up
    if (const auto* course = std::get_if<stage::RaceCourse>(&prop.thing)) {
        return (course->finish - course->start) / 2 + room_at_start;
    }
    const bool is_ice = prop.is<stage::IceSlide>() || prop.is<stage::IceRink>() || prop.is<stage::FishingHole>();
    const bool is_built = prop.is<stage::SnowFort>() || prop.is<stage::TeamFort>() || prop.is<stage::Igloo>() ||
                          prop.is<stage::CocoaStand>();
    return is_ice || is_built || prop.is<stage::SnowAngel>() ? prop.traits().margin : 0;
}

// Where a window stands on the ground, or the snow slopes down to it.
bool is_beside_window(const Pile& pile, size_t column) {
    constexpr size_t slope = 30;  // columns
    // Both ends are held inside the array: column 10 starts at 0, where a plain 10 - 30 would wrap
    // round as unsigned.
    const size_t first = column - std::min(column, slope);
    const size_t end = std::min(column + slope, pile.blocked.size());
    return std::memchr(&pile.blocked[first], 1, end - first) != nullptr;
}

// Brings it nearer to its mean height by that share. Within `shoulder` it slopes to the snow beyond.
void level_snow(Pile& pile, float middle, float half_width, float shoulder, float share) {
    // The weight of a column: full inside half_width, falling to 0 across the shoulder, and 0
    // beside windows. With half_width 100 and shoulder 40, a column 120 away gives smoothstep 0.5.
    const auto trodden = [&](size_t column) {
        if (is_beside_window(pile, column)) return 0.0f;
        return smoothstep(1 - (std::fabs(pile.column_x(column) - middle) - half_width) / shoulder);
    };
    float snow = 0;
    float columns = 0;
    for (size_t i = 0; i < pile.heights.size(); ++i) {
        snow += trodden(i) * pile.heights[i];
        columns += trodden(i);
    }
    if (!(columns > 0)) return;
    const float level = snow / columns;
    // The rims are read before the loop changes any height. A rim off the pile counts as level, so
    // that side gets no slope.
    const auto beyond = [&](float side) {
        const std::optional<size_t> column = pile.column_at(middle + side * (half_width + shoulder));
        return column ? pile.heights[*column] : level;
    };
    const float left_end = beyond(-1);
    const float right_end = beyond(1);
    for (size_t i = 0; i < pile.heights.size(); ++i) {
        const float inside = trodden(i);
        if (!(inside > 0)) continue;
        const float end = pile.column_x(i) < middle ? left_end : right_end;
        // With level 10, end 4 and inside 0.5 the target is 7; a height of 3 with share 0.25 moves
        // to 4.
        pile.heights[i] += (end + (level - end) * inside - pile.heights[i]) * share;
    }
    pile.unsettled = true;
}

// The snow under ice, angels, buildings and the race is trodden flat. While everything is in stage px.
void tread_snow(World& world, float dt) {
    constexpr float shoulder = 40;
    const float scale = unit_scale(world);
    const float left = stage_area(world).left;
    Pile* pile = strip_pile(world, visitor_strip(world, VisitorStrip::Stage));
    for (const Prop& prop : world.scene_director.props) {
        const float half_width = level_ground(prop) * scale;
        if (!pile || !(half_width > 0) || prop.fading) continue;
        // A dt of 0.05 gives a share of 0.25. From 0.2 on the cap holds it at 1, so that the snow
        // reaches its target without overshooting.
        level_snow(*pile, left + prop.x * scale, half_width, shoulder * scale, std::min(5 * dt, 1.0f));
    }
}

}  // namespace

StripFrame stage_area(const World& world) {
    constexpr float narrowest = 360;
    const size_t index = visitor_strip(world, VisitorStrip::Stage);
    const StripFrame strip = strip_frame(world, index);
    const float width = strip.width - world.stage_margin - world.stage_end_margin;
    StripFrame stage{strip.left + world.stage_margin, std::max(width, narrowest), strip.ground_y};
    if (strip_pile(world, index)) stage.ground_y = ground_on(world, index, stage.left + stage.width / 2);
    return stage;
}

// The particle count is kept so that the destructor converts only those added later. Companions
// are matched by index, so none may be removed or reordered while the frame lives, and particles
// may only be appended.
StageFrame::StageFrame(World& owner)
    : world(owner), scale(unit_scale(owner)), first_particle(owner.particles.size()), places(owner.companions.size()) {
    const StripFrame stage = stage_area(world);
    left = stage.left;
    width = stage.width;
    ground_y = stage.ground_y;
    const SceneDirector& director = world.scene_director;
    const size_t strip = visitor_strip(world, VisitorStrip::Stage);
    const auto is_here = [&](float x) { return strip_under(world, x).value_or(strip) == strip; };

    for (size_t i = 0; i < places.size(); ++i) {
        Pet& pet = world.companions[i];
        // A running scene keeps its cast wherever they are. With none running, companions at the
        // campfire or on another monitor are set inactive for as long as the frame lives.
        const bool may_act =
            director.running() ? pet.in_scene || is_here(pet.x) : is_here(pet.x) && !in_campfire(world, pet.x);
        places[i] = {pet.active, pet.active && may_act};
        if (places[i].moved) {
            enter(pet);
        } else if (!director.running()) {
            pet.active = false;
        }
    }
    for (Prop& prop : world.scene_director.props) {
        // slope_under and hill need world x, so the angle goes first and x is converted after y.
        // The destructor takes the opposite order.
        prop.angle -= slope_under(prop);
        prop.move_places([this](float& x, float& y) {
            y = (y - hill(x)) / scale;
            x = (x - left) / scale;
        });
    }
    if (director.claims_fox() || (world.fox.present && is_here(world.fox.x))) {
        fox_on_stage = &world.fox;
        if (fox_on_stage->y > 0) fox_on_stage->y -= hill(fox_on_stage->x);
        fox_on_stage->shift_x(-left);
        fox_on_stage->rescale(1 / scale);
    }
}

StageFrame::~StageFrame() {
    for (size_t i = 0; i < places.size(); ++i) {
        world.companions[i].active = places[i].was_active;
        if (places[i].moved) leave(world.companions[i]);
    }
    // hill looks up the ground afresh at the new world x, so things also take on what tread_snow
    // has changed since they came in.
    const auto to_world = [this](float& x, float& y) {
        x = x * scale + left;
        y = y * scale + hill(x);
    };
    for (Prop& prop : world.scene_director.props) {
        prop.move_places(to_world);
        prop.angle += slope_under(prop);
        follow_snow(prop);
    }
    if (fox_on_stage) {
        fox_on_stage->rescale(scale);
        fox_on_stage->shift_x(left);
        if (fox_on_stage->y > 0) fox_on_stage->y += hill(fox_on_stage->x);
    }
    for (size_t i = first_particle; i < world.particles.size(); ++i) {
        Particle& particle = world.particles[i];
        to_world(particle.x, particle.y);
        particle.vx *= scale;
        particle.vy *= scale;
    }
    // While a scene runs the margins stay, because run_scene_step doesn't lay out the stage again
    // until it has ended.
    if (!world.scene_director.running()) world.stage_margin = world.stage_end_margin = 0;
}

// How much lower the snow lies there than in the middle of the stage.
float StageFrame::hill(float x) const {
    // y grows downwards: with the middle at 900 and the snow here at 912 it is 12, and feet at 912
    // come to 900 on the stage.
    return ground_on(world, visitor_strip(world, VisitorStrip::Stage), x) - ground_y;
}

// An angle, for what is long enough to lie along it.
float StageFrame::slope_under(const Prop& prop) const {
    if (const auto* tree = std::get_if<stage::DeliveryTree>(&prop.thing)) {
        const float lying = std::sin(tree->tilt);
        // How far the trunk reaches sideways, with its sign: a tilt of 1.48 at scale 1 gives about
        // 62 px, an upright tree 0. The test below also keeps the division away from 0.
        const float length = 62 * scale * lying;
        return std::fabs(length) < 1 ? 0
                                     : std::fabs(lying) * std::atan((hill(prop.x + length) - hill(prop.x)) / length);
    }
    const bool is_long = prop.is<stage::Sled>() || prop.is<stage::Skateboard>() || prop.is<stage::LooseScarf>();
    const float reach = 14 * scale;
    return is_long && prop.grounded ? std::atan((hill(prop.x + reach) - hill(prop.x - reach)) / (2 * reach)) : 0;
}

// `from` and `to` are world px, the results stage px. Both ends are sampled, so it needs at least
// two drops; the first is 0, as the others are measured from it.
void StageFrame::follow_snow(stage::Drops& drops, float from, float to) const {
    const float step = (to - from) / static_cast<float>(drops.size() - 1);
    for (size_t i = 0; i < drops.size(); ++i) {
        drops[i] = (hill(from + step * static_cast<float>(i)) - hill(from)) / scale;
    }
}

// The lines that it leaves there.
void StageFrame::follow_snow(Prop& prop) const {
    const auto follow = [&](auto& thing) {
        // Chosen at compile time by members, so a new kind of thing with `drops` and `length`, or
        // with a `track`, is followed without being named here.
        if constexpr (requires { thing.drops; }) follow_snow(thing.drops, prop.x, prop.x + thing.length * scale);
        if constexpr (requires { thing.track; }) {
            if (thing.track) follow_snow(thing.track->drops, thing.track->from.x, thing.track->to.x);
        }
    };
    std::visit(follow, prop.thing);
}

// The hill is taken at the world x, so before the shift. A pet whose y isn't above 0 is put on the
// ground line.
void StageFrame::enter(Pet& pet) const {
    const float lower = hill(pet.x);
    pet.y = pet.y > 0 ? pet.y - lower : ground_y;
    if (pet.ground_override) *pet.ground_override -= lower;
    pet.shift_x(-left);
    pet.rescale(1 / scale);
}

void StageFrame::leave(Pet& pet) const {
    pet.rescale(scale);
    pet.shift_x(left);
    const float lower = hill(pet.x);
    pet.y += lower;
    if (pet.ground_override) *pet.ground_override += lower;
}

SceneContext StageFrame::context(uint32_t& rng, float dt) const {
    // With left 200, scale 2 and a world 3000 wide, this runs from -100 to 1400.
    const Span desktop{-left / scale, (world.world_width - left) / scale};
    return {world.particles, world.sound_cues, rng, dt, width / scale, ground_y / scale, world.stage_end_margin / scale,
            desktop};
}

void run_scene_step(World& world, float dt, const Settings& settings) {
    SceneDirector& director = world.scene_director;
    if (!director.running()) {
        lay_out_stage(world, crowded_strip(world).value_or(world.visitor_strips[VisitorStrip::Stage]));
    }
    const bool companions_act = settings.cute_pet_on && !is_greeting(world);
    const bool races = settings.story_mode && settings.cute_pet_on;
    if (races) world.coach_race_countdown = std::max(world.coach_race_countdown - dt, 0.0f);

    const StageFrame stage(world);
    tread_snow(world, dt);
    if (races && companions_act && !director.running() && world.coach_race_countdown <= 0) hold_race(world, stage);
    SceneContext context = stage.context(director.rng, dt);
    director.update(world.companions, stage.fox(), context, companions_act && settings.pet_friends != 0,
                    world.weather_effect);
}

void start_scene_now(World& world) {
    SceneDirector& director = world.scene_director;
    // Returns before the layout, so that the margins of a running scene aren't overwritten.
    if (director.running() || world.companions.size() < 2) return;
    lay_out_stage(world, crowded_strip(world).value_or(0));

    const StageFrame stage(world);
    uint32_t rng = clock_seed(world) | 1;
    SceneContext context = stage.context(rng, 0);
    // Taken once, so the order of candidates stays fixed whatever try_start does. Both -1 and 23
    // lead to scene 0 first, and a scene that ran last comes up again only at the very end.
    const int last = director.last_index;
    int attempts = 2;
    for (int i = 1; i <= scene_count && attempts > 0; ++i) {
        const int index = (last + i) % scene_count;
        if (!scene_allowed_in_weather(index, world.weather_effect)) continue;
        if (director.try_start(index, world.companions, stage.fox(), context)) return;
        // Only failed starts count; scenes ruled out by the weather use up no attempt.
        --attempts;
    }
}
