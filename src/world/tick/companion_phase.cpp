/*
 * Moves the companions through a frame, alone and in plays of several, and has them notice the
 * laser dot. The world keeps places in world px, while a companion's own update gets units, px
 * divided by the unit scale, so most functions here convert on the way in. Each companion is first
 * moved by itself; the group play then directs them together, and the pose phase settles them
 * last. After each update those at rest are put back on the snow, whose height changes from place
 * to place.
 */
#include "base/num.h"
#include "base/random.h"
#include "base/vectors.h"
#include "world/companions/behaviour.h"
#include "world/queries.h"
#include "world/tick/tick.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>

namespace {

// The laser dot.

std::optional<Vec2> red_dot(const World& world) {
    const LaserDot& dot = world.laser_dot;
    if (!dot.was_on || !std::isfinite(dot.dot_x) || !std::isfinite(dot.dot_y)) return std::nullopt;
    return Vec2{dot.dot_x, dot.dot_y};
}

void show_red_dot(World& world, std::optional<Vec2> dot) {
    const float scale = unit_scale(world);
    // The fox gets the dot in world px, unlike the companions below, who get it in units: at a
    // scale of 2 a dot at 800 is 400 to them.
    world.fox.red_dot = world.fox.present ? dot : std::nullopt;
    for (Pet& pet : world.companions) {
        const UnitFrame frame(world, pet, 0);
        const Vec2 place = dot && pet.active ? *dot * (1 / scale) : Vec2{};
        pet.set_red_dot(place.x, place.y, dot && pet.active);
    }
}

bool is_caught(const World& world, Vec2 dot) {
    const float scale = unit_scale(world);
    const auto reaches = [&](float x, float y, float reach) {
        // Measured from a point 12 units above the feet. At a scale of 2 a reach of 26 is a circle
        // of 52 px around a point 24 px up.
        return length_of(Vec2{x, y - 12 * scale} - dot) < reach * scale;
    };
    return std::any_of(world.companions.begin(), world.companions.end(),
                       [&](const Pet& pet) { return pet.active && !pet.carried && reaches(pet.x, pet.y, 26); }) ||
           (world.fox.is_free() && reaches(world.fox.x, world.fox.y, 28));
}

void celebrate_catch(World& world, Vec2 dot) {
    // Holds back the next celebration, or a dot that stays within reach would set one off in each
    // frame. red_dot_phase counts it down.
    world.red_dot_catch_cooldown = 1.6f;
    world.sound_cues.push_back(SoundCue::Pip);
    Particle glow = spawn_heart(dot.x, dot.y - 4);
    glow.size = 4.8f + 1.2f * rng_unit();
    world.particles.push_back(glow);
    for (int k = 0; k < 3; ++k) {
        const float x = dot.x + 8 * rng_unit() - 4;
        const float y = dot.y + 8 * rng_unit() - 4;
        const float speed = 45 + 40 * rng_unit();
        // y runs downwards, so negative angles point up: about -0.2, -0.5 and -0.8 pi send the
        // three to the right, straight up and to the left.
        const float angle = -(0.2f + 0.3f * static_cast<float>(k)) * pi + 0.4f * rng_unit() - 0.2f;
        Particle sparkle = spawn_confetti(x, y, speed * std::cos(angle), speed * std::sin(angle));
        sparkle.size = 2.4f + 1.2f * rng_unit();
        sparkle.life = 0.45f + 0.3f * rng_unit();
        world.particles.push_back(sparkle);
    }
}

// One companion's frame.

// On the ground and staying there: it follows the snow under it.
bool rests_on_ground(const Pet& pet) {
    // Counts on Climb and the actions after it being poses that the snow mustn't shift.
    const bool busy_pose = pet.action == PetAction::Digging || pet.action >= PetAction::Climb;
    return !pet.engaged() && !busy_pose && !pet.perch && !pet.ground_override && std::fabs(pet.vy) < 0.01f;
}

bool is_held_by_fire(const World& world, size_t index) {
    const Pet& pet = world.companions[index];
    // The index is checked first, as the list of guests can be shorter than that of the
    // companions.
    return index < world.campfire_guests.size() && world.campfire_guests[index].seat_time > 0 &&
           world.campfire.enabled && !pet.busy() && !pet.engaged() && !pet.ground_override;
}

bool is_on_stage(const World& world, const Pet& pet) {
    return pet.in_scene && world.scene_director.running();
}

// Whoever plays or acts doesn't fly off the ground that is meant for it. To the stage they come from elsewhere.
StripFrame area_of(const World& world, const Pet& pet) {
    const StripFrame strip = strip_frame(world, nearest_strip(world, pet.x));
    // Group play goes before the stage. Its ground is the part of the strip beside the campfire,
    // on the side that x calls for.
    if (pet.in_group_play) {
        const Span ground = beside_campfire(world, {strip.left, strip.left + strip.width}, pet.x);
        return {ground.x0, ground.x1 - ground.x0, strip.ground_y};
    }
    if (!is_on_stage(world, pet)) return strip;
    const StripFrame stage = stage_area(world);
    const float edge = pet_left_end * unit_scale(world);
    // Until it is inside both edges it gets the whole strip of the stage, since the narrower area
    // would leave it no way to walk in.
    const bool has_come = pet.x >= stage.left + edge && pet.x <= stage.left + stage.width - edge;
    return has_come ? stage : strip_frame(world, visitor_strip(world, VisitorStrip::Stage));
}

// The tops as a companion at x finds them, with their snow.
std::vector<SurfaceSpan> snowy_tops(const World& world, std::span<const SurfaceSpan> tops, float x) {
    const float scale = unit_scale(world);
    std::vector<SurfaceSpan> snowy(tops.begin(), tops.end());
    // The height comes in units, is looked up in px at x and goes back into units.
    for (SurfaceSpan& top : snowy) top.top = window_surface_at(world, top.handle, top.top * scale, x) / scale;
    return snowy;
}

// On a window top it follows the snow too; true while it stands there.
bool stand_on_window_snow(const World& world, Pet& pet) {
    if (!pet.perch || pet.in_scene || std::fabs(pet.vy) >= 0.01f) return false;
    const float surface = window_surface_at(world, *pet.perch, pet.perch_top, pet.x);
    // More than 3 units above the snow it is left alone. At a scale of 1 and a surface at 700, a y
    // of 698 is set to 700 and 696 stays. Below the surface it is lifted however deep it is.
    if (!(pet.y > surface - 3 * unit_scale(world))) return false;
    pet.y = std::max(surface, 1.0f);  // 0 would mean the ground
    return true;
}

void update_in(World& world, const StepContext& step, Pet& pet, const StripFrame& area, float ground) {
    const float scale = unit_scale(world);
    // Taken before the frame is set up, because tops and snow are looked up by world px.
    const float place = pet.x;
    const UnitFrame frame(world, pet, area.left);
    std::vector<SurfaceSpan> tops;
    // Without tops, whoever acts in a scene finds no window to get onto.
    if (!pet.in_scene) tops = tops_over(world, area, step.window_tops, place);
    if (!pet.carried && !pet.in_scene) pet.ride_window(tops, world.particles, world.sound_cues);
    // Relative to the left of the area and in units, like the width and the ground that go with
    // it.
    const Vec2 pointer{(step.pointer.x - area.left) / scale, step.pointer.y / scale};
    pet.update(step.dt, area.width / scale, ground / scale, snowy_tops(world, tops, place), pointer,
               world.pointer_speed / scale, world.particles, world.sound_cues);
    // It rides the window, not the snow.
    const SurfaceSpan* window = pet.perch ? find_window(tops, *pet.perch) : nullptr;
    // stand_on_window_snow adds the snow to this height itself; a snowy top here would count it
    // twice.
    if (window) pet.perch_top = window->top;
}

void update_companion(World& world, const StepContext& step, size_t index) {
    Pet& pet = world.companions[index];
    if (!pet.active) return;
    if (pet.carried) {
        // In the hand it may go anywhere across the world, so the area is the full width and the
        // ground is that under the pointer.
        update_in(world, step, pet, {0, world.world_width, 0}, ground_at(world, step.pointer.x));
        return;
    }
    const float ground = ground_at(world, pet.x);
    const bool on_window = stand_on_window_snow(world, pet);
    // Noted before the update, which may start a hop or a walk. It is put on the snow afterwards
    // just if it rested both before and after and is still over the same strip.
    const bool rested = rests_on_ground(pet) && pet.y > 0 && std::fabs(pet.y - ground) < 3 * unit_scale(world);
    const bool held_by_fire = is_held_by_fire(world, index);
    const float seat = pet.x;
    const std::optional<size_t> strip = strip_under(world, pet.x);

    update_in(world, step, pet, area_of(world, pet), ground);

    // The update still runs for a guest of the fire, but its seat is given back and its speed
    // cleared, so it can't drift away.
    if (held_by_fire) {
        pet.x = seat;
        pet.vx = 0;
    }
    // Onto a monitor that begins below, it falls.
    if (rested && rests_on_ground(pet) && strip_under(world, pet.x) == strip) pet.y = ground_at(world, pet.x);
    // Does nothing if the update has taken it off the window or into the air.
    if (on_window) stand_on_window_snow(world, pet);
}

// Plays of several.

// They play all over the desktop, so nobody is moved.
struct Playmates {
    World& world;

    void shift_x(float) {}
    void rescale(float k) {
        // Companions, fox and play are scaled by the same k, or the distances between them would
        // no longer agree.
        for (Pet& pet : world.companions) pet.rescale(k);
        world.fox.rescale(k);
        world.pet_director.group.rescale(k);
    }
};

// What lies or stands on the snow while they play, however high that is.
void settle_plaything(World& world) {
    GroupPlay& play = world.pet_director.group;
    if (play.state == GroupPlayState::Idle) return;
    if (auto* stick = std::get_if<TuggedStick>(&play.thing)) {
        if (play.beat > 0) return;  // they have taken it up
        const float thickness = 2 * unit_scale(world);
        // Each end gets the height of the snow under it, so on a slope the stick lies aslant.
        stick->other_end.y = ground_at(world, stick->other_end.x) - thickness;
        play.thing_at.y = ground_at(world, play.thing_at.x) - thickness;
    } else if (std::holds_alternative<RestingOrb>(play.thing) || std::holds_alternative<HidingHeap>(play.thing) ||
               std::holds_alternative<GiftFlag>(play.thing)) {
        play.thing_at.y = ground_at(world, play.thing_at.x);
    }
}

void play_together(World& world, const StepContext& step) {
    const float to_unit = 1 / unit_scale(world);
    const auto span_of = [](const GroundExtent& extent) { return StageSpan{extent.x0, extent.x1, extent.ground}; };
    std::vector<StageSpan> spans;
    for (const GroundExtent& extent : collect_pet_ground_extents(world, to_unit)) spans.push_back(span_of(extent));
    const StageSpan fox_span = span_of(ground_extent(world, world.fox.x, to_unit));
    const std::vector<SurfaceSpan> windows =
        collect_surfaces_in_band(step.window_tops, 0, world.world_width, 0, to_unit);

    DirectorInputs inputs{.windows = windows, .dt = step.dt, .pointer = step.pointer * to_unit};
    inputs.pointer_speed = world.pointer_speed * to_unit;
    inputs.activity_level = world.user_activity;
    if (world.focus.remaining > 0) {
        // During a focus session a hasty pointer counts as a slow one: 300 becomes 20. Activity is
        // raised to at least 0.45.
        inputs.pointer_speed = std::min(inputs.pointer_speed, 20.0f);
        inputs.activity_level = std::max(inputs.activity_level, 0.45f);
    }
    inputs.fairy_lights = step.settings.fairy_lights;
    inputs.scene_running = world.scene_director.running();

    Playmates playmates{world};
    // Set up after the spans and windows, which are read from places in world px and scaled one by
    // one above.
    const UnitFrame frame(world, playmates, 0);
    world.pet_director.update(world.companions, spans, &world.fox,
                              world.fox.present ? std::optional(fox_span) : std::nullopt, inputs, world.particles,
                              world.sound_cues, step.settings.season);
}

}  // namespace

void red_dot_phase(World& world, StepContext& step) {
    // Counted down before the check, so a catch can be celebrated in the very frame in which the
    // wait ends.
    world.red_dot_catch_cooldown = std::max(world.red_dot_catch_cooldown - step.dt, 0.0f);
    const std::optional<Vec2> dot = red_dot(world);
    show_red_dot(world, dot);
    if (dot && world.red_dot_catch_cooldown <= 0 && is_caught(world, *dot)) celebrate_catch(world, *dot);
}

void companion_phase(World& world, StepContext& step) {
    for (size_t i = 0; i < world.companions.size(); ++i) update_companion(world, step, i);
}

void group_play_phase(World& world, StepContext& step) {
    if (step.settings.cute_pet_on && !is_greeting(world)) {
        play_together(world, step);
        // After the director, which may have begun a play or moved on to its next beat in this
        // frame.
        settle_plaything(world);
        return;
    }
    // Reached in each frame in which they may not play, so a play under way ends as soon as a
    // greeting begins or the companions are turned off.
    world.pet_director.group.stop(world.companions, &world.fox);
    for (Pet& pet : world.companions) {
        // Takes out of their parts those who still have one after the group has stopped.
        if (pet.play) pet.clear_play();
    }
}

void pose_phase(World& world, const StepContext& step) {
    for (Pet& pet : world.companions) pet.settle(step.dt);
}
