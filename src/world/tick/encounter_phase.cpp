/*
 * Lets fox and companions react to each other, starts their morning and sends them to greet a
 * returning user. encounter_phase runs these in a fixed order once a tick and keeps what must last
 * between ticks in World: the fox's last state, timers, the days already begun and the pending
 * welcome. Mornings and welcomes wait for a quiet moment, and a morning goes before a welcome.
 * Figures are called inside a UnitFrame with positions divided by the scale, so world coordinates
 * have to be read before the frame is made.
 */
#include "base/num.h"
#include "base/random.h"
#include "world/companions/spacing.h"
#include "world/queries.h"
#include "world/tick/tick.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>

// Companions and fox meet; in the morning they wake up together, and they welcome the user back.

namespace {

bool may_meet(const Pet& pet) {
    return pet.active && !pet.busy() && !pet.carried && !in_daily_moment(pet);
}

// The tolerance is in units and is scaled here; callers pass it unscaled.
bool stands_on_ground(const World& world, float x, float y, float tolerance) {
    return std::fabs(y - ground_at(world, x)) < tolerance * unit_scale(world);
}

// When the fox leaps everybody near it hops along.
void admire_leap(World& world) {
    const Fox& fox = world.fox;
    // last_state is still that of the previous tick, so this is true just in the tick in which the
    // leap begins.
    const bool leaps = fox.present && fox.state == FoxState::Leap && world.fox_plans.last_state != FoxState::Leap;
    if (!leaps || fox.scene_busy) return;
    const float scale = unit_scale(world);
    for (Pet& pet : world.companions) {
        if (!may_meet(pet) || pet.action == PetAction::Sleep || !(std::fabs(pet.x - fox.x) < 320 * scale)) continue;
        pet.held_expression = Mood::Laughing;
        pet.expression_hold = 1.3f;
        // One that is already moving up or down laughs but gets no second push.
        if (pet.vy != 0) continue;
        pet.facing = fox.x >= pet.x ? 1.0f : -1.0f;
        pet.vx = 0;
        pet.vy = -120 * scale;
    }
}

// One that happens to stand beside the fox says hello.
void nudge_fox(World& world, float dt) {
    Fox& fox = world.fox;
    // A reference, so the new wait at the end goes straight into the world's timer.
    float& wait = world.fox_plans.nudge_timer;
    if (!fox.present) return;
    // Keeps falling below 0 while the fox is busy, so a greeting that is due happens at the first
    // chance.
    wait -= dt;
    const bool strolls = fox.state == FoxState::Wander || fox.state == FoxState::Idle;
    if (wait > 0 || world.scene_director.running() || fox.scene_busy || !strolls) return;
    // With y at 0 or less the ground check is skipped.
    if (fox.y > 0 && !stands_on_ground(world, fox.x, fox.y, 3)) return;
    const float scale = unit_scale(world);
    const auto pet = std::find_if(world.companions.begin(), world.companions.end(), [&](const Pet& one) {
        return may_meet(one) && std::fabs(one.x - fox.x) < 46 * scale && stands_on_ground(world, one.x, one.y, 2.5f);
    });
    // Close together isn't enough: across the edge between two monitors they don't meet.
    if (pet == world.companions.end() || nearest_strip(world, pet->x) != nearest_strip(world, fox.x)) return;
    {
        const UnitFrame frame(world, *pet, 0);
        pet->look_toward(fox.x / scale);
    }
    const float ground_y = ground_at(world, fox.x) / scale;
    const UnitFrame frame(world, fox, 0);
    fox.wake(ground_y, world.particles);
    world.sound_cues.push_back(pet->species == Species::HarpSeal ? SoundCue::SealYip : SoundCue::Pip);
    wait = 40 + 30 * rng_unit();
}

// Once a day, each in their own way. False when nobody has begun.
bool begin_morning(World& world, bool companions_shown) {
    // Day 0 counts as 1, so a stored mark of 0 never passes for today.
    const uint64_t today = std::max<uint64_t>(world.day_number, 1);
    bool begun = false;
    if (companions_shown && world.pets_morning_day != today) {
        // The |= asks each companion, even after one has begun. A single one that begins marks the
        // day for all; if none does, the next suitable tick tries again.
        for (Pet& pet : world.companions) begun |= pet.morning_routine();
        if (begun) world.pets_morning_day = today;
    }
    // get_up comes last, so it isn't called for a fox that is away or has had its morning.
    if (world.fox.present && world.fox_morning_day != today && world.fox.get_up()) {
        world.fox_morning_day = today;
        begun = true;
    }
    return begun;
}

// The first companion runs to the pointer, and the fox comes after it; without companions the fox comes alone.
bool welcome_user(World& world, const StepContext& step) {
    constexpr float margin = 44;
    constexpr float nowhere = -500;  // the tick's pointer when nobody knows where it is
    const float pointer_x = step.pointer.x == nowhere ? world.welcome.x : step.pointer.x;
    const float scale = unit_scale(world);
    const auto call_fox = [&](float x) {
        const UnitFrame frame(world, world.fox, 0);
        return world.fox.walk_toward(x / scale);
    };
    const auto greeter =
        std::find_if(world.companions.begin(), world.companions.end(), [](const Pet& pet) { return pet.active; });
    if (!step.settings.cute_pet_on || greeter == world.companions.end()) return call_fox(pointer_x);

    const MonitorStrip& strip = world.strips[nearest_strip(world, greeter->x)];
    // Stays 44 inside the greeter's own monitor: on one from 0 to 1920 a pointer at 1910 gives
    // 1876. An unusable position gives the middle, and the inner max keeps the limits in order on
    // a very narrow monitor.
    const float target = std::isfinite(pointer_x)
                             ? clamp_to(pointer_x, strip.x0 + margin, std::max(strip.x1 - margin, strip.x0 + margin))
                             : (strip.x0 + strip.x1) / 2;
    {
        const UnitFrame frame(world, *greeter, 0);
        // A refusal leaves the welcome pending, so it is tried again while time is left.
        if (!greeter->welcome_back(target / scale)) return false;
    }
    // Whether the fox comes doesn't matter here: the companion's greeting is enough.
    call_fox(target);
    return true;
}

void daily_moments(World& world, const StepContext& step) {
    const std::vector<Pet>& pets = world.companions;
    const bool plays = world.pet_director.group.state != GroupPlayState::Idle ||
                       std::any_of(pets.begin(), pets.end(), [](const Pet& pet) { return pet.active && pet.play; });
    const bool in_moment =
        std::any_of(pets.begin(), pets.end(), [](const Pet& pet) { return pet.active && in_daily_moment(pet); });
    const bool quiet = !plays && !in_moment && !world.scene_director.running() && !is_greeting(world);
    const bool morning = world.local_hour >= 6 && world.local_hour <= 8;
    // Returning here also stops the welcome's time for this tick.
    if (quiet && morning && world.user_present && begin_morning(world, step.settings.cute_pet_on)) return;

    WelcomeBack& welcome = world.welcome;
    if (!welcome.pending) return;
    welcome.time_left -= step.dt;
    // Time runs even while the others are busy, and the welcome lapses when it is over. A welcome
    // that comes during the cooldown is dropped, not put off.
    welcome.pending = welcome.time_left > 0 && welcome.cooldown <= 0;
    if (!welcome.pending || !quiet || !welcome_user(world, step)) return;
    welcome.cooldown = 1200;
    welcome.pending = false;
}

}  // namespace

void encounter_phase(World& world, StepContext& step) {
    admire_leap(world);
    nudge_fox(world, step.dt);
    // Must follow admire_leap, which compares against the old value; set earlier, no leap would be
    // noticed.
    world.fox_plans.last_state = world.fox.state;
    world.welcome.cooldown = std::max(world.welcome.cooldown - step.dt, 0.0f);
    daily_moments(world, step);
}
