/*
 * Drives a small snowplow over the ground or along a window top, empties the snow columns it
 * passes and throws the snow about as particles. Each update ages the timers and the loose snow,
 * then takes one of three paths: along a window, falling, or the current stage on the ground. On
 * the ground the stages follow each other from Entering to DrivingOff, after which it is inactive.
 * A window has no stages: the plow tumbles over the edge, falls, and goes on plowing where it
 * lands. Snow taken adds to `load`, which fills the blade and sets how much is thrown off at an
 * end.
 */
#include "world/visitors/snowplow.h"

#include "base/num.h"
#include "base/random.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float tail = 24;  // from the centre to the body's end
constexpr float blade = 54;
constexpr float gravity = 880;
constexpr float wheel_radius = 10.2f;
constexpr float beyond = 110;  // so far outside the monitor it is gone

bool happens(float probability) {
    return rng_unit() < probability;
}

// The step is capped at 1, so a long frame lands on the target instead of shooting past it: 12 *
// dt with dt = 0.2 would be 2.4.
float ease(float value, float target, float step) {
    return value + (target - value) * std::min(step, 1.0f);
}

void throw_snow(std::vector<Particle>& particles, Vec2 from, Vec2 speed, float size, float alpha = 0.96f,
                int64_t source = source_puff) {
    Particle snow = make_burst_particle(from.x, from.y, speed.x, speed.y, source, 0);
    snow.size = size;
    snow.alpha = alpha;
    particles.push_back(snow);
}

// `distance` is signed, so reversing turns the wheels back. Divided by the radius it is the angle
// in radians, which makes the wheels roll without slipping.
void drive(Snowplow& plow, float distance) {
    plow.x += distance;
    plow.wheel_turn = wrap_phase(plow.wheel_turn + distance / wheel_radius);
}

// Its own snow and smoke.

// Off the blade.
void add_spray(Snowplow& plow, float amount) {
    constexpr size_t most_spray = 90;
    const int count = std::clamp(to_whole<int>(5 * amount), 1, 6);
    for (int i = 0; i < count && plow.spray.size() < most_spray; ++i) {
        PlowSpray bit;
        bit.powder = happens(0.48f);
        const float along = 0.35f + 0.65f * rng_unit();
        bit.x = plow.x + plow.facing * (34 + 27 * along + 4 * rng_unit() - 2);
        bit.y = plow.y - (21.5f + 4.5f * along + 3.5f * rng_unit() - 2);
        const float spread = bit.powder ? 80.0f : 110.0f;
        bit.vx = plow.facing * (40 + spread * rng_unit()) + 20 * rng_unit() - 10;
        bit.vy = bit.powder ? -(80 * rng_unit() + 70) : -(95 * rng_unit() + 95);
        bit.size = bit.powder ? 2.2f + 1.8f * rng_unit() : 1.2f + 1.2f * rng_unit();
        bit.life = bit.powder ? 0.38f + 0.32f * rng_unit() : 0.45f + 0.33f * rng_unit();
        plow.spray.push_back(bit);
    }
}

void add_rear_puffs(Snowplow& plow) {
    constexpr size_t enough = 27;
    // Tested once before up to two puffs are added, so the list can reach 29. `powder` stays false
    // in these, which lets step_spray() use the drag and fall it is given for them.
    if (plow.rear_puffs.size() > enough) return;
    const int count = happens(0.55f) ? 2 : 1;
    for (int i = 0; i < count; ++i) {
        PlowSpray puff;
        puff.x = plow.x - (39 + 3.5f * rng_unit()) * plow.facing;
        puff.y = plow.y - (9 + 1.8f * rng_unit());
        puff.vx = 16 * rng_unit() - 8 - (38 + 58 * rng_unit()) * plow.facing;
        puff.vy = -(18 + 40 * rng_unit());
        puff.size = 0.85f + 0.65f * rng_unit();
        puff.life = 0.3f + 0.22f * rng_unit();
        plow.rear_puffs.push_back(puff);
    }
}

void add_smoke(Snowplow& plow) {
    constexpr size_t most_smoke = 24;
    // The chance is drawn once per update, and a rush more than doubles it.
    if (!happens(plow.rush_time > 0 ? 0.62f : 0.28f) || plow.smoke.size() >= most_smoke) return;
    // The top of the exhaust pipe turns with the body about the wheel that stays on the ground.
    const Vec2 pivot{plow.x + (plow.pitch >= 0 ? -22.5f : 13.5f) * plow.facing, plow.y - wheel_radius};
    const Vec2 pipe = Vec2{plow.x - 4.2f * plow.facing, plow.y - 55} - pivot;
    const float angle = -plow.pitch * plow.facing;
    PlowSmoke puff;
    puff.x = pivot.x + pipe.x * std::cos(angle) - pipe.y * std::sin(angle) + 3.6f * rng_unit() - 1.8f;
    puff.y = pivot.y + pipe.x * std::sin(angle) + pipe.y * std::cos(angle);
    puff.vx = -(22 + 30 * rng_unit()) * plow.facing;
    puff.vy = -(24 + 24 * rng_unit());
    puff.size = 3.2f + 2 * rng_unit();
    puff.life = 0.65f + 0.6f * rng_unit();
    plow.smoke.push_back(puff);
}

// Steps each entry; `is_over` moves it and says whether it is gone.
template <typename Bit, typename Step>
void step_bits(std::vector<Bit>& bits, float dt, Step is_over) {
    // Runs backward because a finished entry is replaced by the last one, which has then already
    // had its step. Running forward would skip the entry that was moved in. The order of the
    // entries isn't kept.
    for (size_t i = bits.size(); i-- > 0;) {
        Bit& bit = bits[i];
        bit.age += dt;
        if (bit.age < bit.life && !is_over(bit)) continue;
        bit = bits.back();
        bits.pop_back();
    }
}

void step_spray(std::vector<PlowSpray>& spray, float dt, float line, float drag, float fall) {
    step_bits(spray, dt, [=](PlowSpray& bit) {
        // Tested before the move: a bit that sinks below the line in this step goes in the next
        // one.
        if (bit.y > line - 0.5f) return true;
        // The factor stops at 0, or a long step would turn the speed around. Powder has its own
        // drag and fall and ignores the two arguments.
        bit.vx *= std::max(0.0f, 1 - (bit.powder ? 2.4f : drag) * dt);
        bit.vy += (bit.powder ? 260 : fall) * dt;
        bit.x += bit.vx * dt;
        bit.y += bit.vy * dt;
        if (bit.powder) bit.size += 2.4f * dt;
        return false;
    });
}

void step_loose_snow(Snowplow& plow, float dt) {
    step_bits(plow.smoke, dt, [=](PlowSmoke& puff) {
        puff.x += puff.vx * dt;
        puff.y += puff.vy * dt;
        puff.size += 4.5f * dt;
        return false;
    });
    step_spray(plow.spray, dt, plow.y, 1.1f, 480);
    step_spray(plow.rear_puffs, dt, plow.y, 0.8f, 460);
}

// Clearing.

struct PlowStep {
    float dt;
    float width;  // of the monitor
    float speed;
    Pile& ground;
    std::vector<Particle>& particles;
    std::vector<SoundCue>& cues;
};

// Empties the columns between two places; returns the snow taken, px.
float clear_columns(Snowplow& plow, Pile& pile, float from, float to, std::vector<Particle>& particles) {
    // The ends may come in either order, since callers count from the tail to the blade in the
    // driving direction. They are cut to the pile, and the 0.1 px keep the right end inside the
    // last column.
    const auto [low, high] = std::minmax(from, to);
    const std::optional<size_t> first = pile.column_at(std::max(low, pile.x0));
    const std::optional<size_t> last = pile.column_at(std::min(high, pile.x0 + pile.width - 0.1f));
    if (!first || !last) return 0;
    float taken = 0;
    for (size_t i = *first; i <= *last; ++i) {
        // Blocked columns keep their snow and count for nothing. A cleared column is empty at the
        // next step, so `taken` is mostly what the blade has newly reached.
        if (pile.blocked[i] || pile.heights[i] <= 0.01f) continue;
        taken += pile.heights[i];
        pile.heights[i] = 0;
    }
    if (taken <= 0.05f) return taken;
    pile.unsettled = true;
    // Taking 30 px adds 27 to the load and throws eight clumps, as 0.4 * 30 = 12 is above the
    // limit.
    plow.load = std::min(plow.load + 0.9f * taken, 4000.0f);
    const int clumps = std::clamp(to_whole<int>(0.4f * taken), 2, 8);
    for (int i = 0; i < clumps; ++i) {
        const Vec2 from_blade{plow.x + (46 + 15 * rng_unit()) * plow.facing, pile.top_y - 16 - 10 * rng_unit()};
        const float vx = (40 + 85 * rng_unit()) * plow.facing + 32 * rng_unit() - 16;
        const Vec2 speed{vx, -(55 + 85 * rng_unit())};
        const bool large = i % 2 == 0;
        throw_snow(particles, from_blade, speed, large ? 1.6f + 1.3f * rng_unit() : 1.2f + 0.8f * rng_unit(),
                   large ? 0.94f : 0.72f);
    }
    add_spray(plow, clamp_to(0.12f * taken, 0.4f, 1.2f));
    return taken;
}

float clear_under_body(Snowplow& plow, Pile& pile, std::vector<Particle>& particles) {
    return clear_columns(plow, pile, plow.x - tail * plow.facing, plow.x + blade * plow.facing, particles);
}

void fill_blade(Snowplow& plow, float taken, float dt) {
    // Both the load and the snow of this step count: a load of 60 and 4 px taken aim at 0.5 + 0.25
    // = 0.75.
    plow.fullness = ease(plow.fullness, clamp_to(plow.load / 120 + taken / 16, 0, 1), 9 * dt);
}

// The blade shakes in deep snow, by `dip` and `shake` at most.
void push_snow(Snowplow& plow, float taken, float dt, float dip, float shake) {
    fill_blade(plow, taken, dt);
    // A filled blade goes on spraying a little where there is no new snow.
    if (plow.fullness > 0.08f) add_spray(plow, taken > 0.05f ? plow.fullness : 0.55f * plow.fullness);
    const float target =
        taken > 0.4f ? -dip * clamp_to(taken / 18, 0.2f, 1) + shake * std::sin(15 * plow.engine_phase) : 0.0f;
    plow.blade_shudder = ease(plow.blade_shudder, target, 12 * dt);
}

void run_engine(Snowplow& plow, float dt) {
    const bool rushing = plow.rush_time > 0;
    plow.drive_time = wrap_phase(plow.drive_time + (rushing ? 2 : 1) * dt);
    plow.engine_phase = wrap_phase(plow.engine_phase + (rushing ? 2.2f : 1.3f) * dt);
}

// Along the ground.

void enter_stage(Snowplow& plow, PlowStage stage) {
    plow.stage = stage;
    plow.stage_time = 0;
}

void stop_at_end(Snowplow& plow, const PlowStep& step) {
    constexpr float rest = 64;  // px of snow that is left there
    const float end = plow.facing > 0 ? step.width : 0.0f;
    clear_columns(plow, step.ground, end - rest * plow.facing, end, step.particles);
    // Puts the tip of the blade exactly on the end, at x = 1866 for a width of 1920. The limits
    // keep the centre on a monitor narrower than the blade's reach.
    plow.x = plow.facing > 0 ? std::max(step.width - blade, 0.0f) : std::min(step.width, blade);
    // dump() throws the load once per stop and relies on this being false when it begins.
    plow.dumped = false;
    enter_stage(plow, PlowStage::Dumping);
}

// `ahead` of the centre is what must not pass the end.
bool stops_at_end(Snowplow& plow, const PlowStep& step, float ahead) {
    const float front = plow.x + ahead * plow.facing;
    // Counts as the end from 4 px before it: with the blade as `ahead` and a width of 1920 it
    // stops once x reaches 1862.
    if (plow.facing > 0 ? front < step.width - 4 : front > 4) return false;
    stop_at_end(plow, step);
    return true;
}

void come_in(Snowplow& plow, const PlowStep& step) {
    drive(plow, 0.88f * step.speed * plow.facing * step.dt);
    const float taken = clear_under_body(plow, step.ground, step.particles);
    // It climbs onto the snow.
    const float way = plow.facing > 0 ? plow.x : step.width - plow.x;
    // `way` is measured from the side it came in by. The climb starts at -24, peaks at 43 and is
    // over at 110. The lower limit matters: the sine of pi can come out slightly negative, and
    // std::pow would then give NaN.
    const float climb = std::max(0.0f, std::sin(pi * clamp_to((way + 24) / 134, 0, 1)));
    plow.pitch = way >= -24 ? 0.225f * std::pow(climb, 0.8f) : 0.0f;
    fill_blade(plow, taken, step.dt);
    add_rear_puffs(plow);
    // Must return here, or the next line could replace Dumping by Plowing.
    if (stops_at_end(plow, step, 0)) return;
    // The default speed covers the 200 px from the start to this mark in about 1.7 s; the time
    // limit ends the stage for a slower plow.
    if (way >= 110 || plow.stage_time >= 2.2f) enter_stage(plow, PlowStage::Plowing);
}

void plow_ground(Snowplow& plow, const PlowStep& step) {
    drive(plow, step.speed * plow.facing * step.dt);
    const float taken = clear_under_body(plow, step.ground, step.particles);
    plow.pitch = ease(plow.pitch, plow.rush_time > 0 ? 0.03f : 0.0f, 8 * step.dt);
    push_snow(plow, taken, step.dt, 1.6f, 1.2f);
    add_rear_puffs(plow);
    stops_at_end(plow, step, blade);
}

void throw_load_over_end(Snowplow& plow, const PlowStep& step) {
    // One px outside the monitor, so that the snow starts beyond the end. A load of 100 gives the
    // least count of 14, as 0.12 * 100 is only 12; an empty plow still throws six.
    const float end = plow.facing > 0 ? step.width + 1 : -1.0f;
    const int clumps = plow.load > 0.5f ? std::clamp(to_whole<int>(0.12f * plow.load), 14, 45) : 6;
    for (int i = 0; i < clumps; ++i) {
        const Vec2 from{end + (9 * rng_unit() - 3) * plow.facing, plow.y - 6 - 18 * rng_unit()};
        const float vx = (65 + 145 * rng_unit()) * plow.facing;
        const Vec2 speed{vx, -(110 + 180 * rng_unit())};
        throw_snow(step.particles, from, speed, 1.6f + 1.6f * rng_unit());
    }
    for (int i = 0; i < 4; ++i) add_spray(plow, 1.2f);
    plow.fullness = plow.load = 0;
}

void dump(Snowplow& plow, const PlowStep& step) {
    const float progress = clamp_to(plow.stage_time / 0.6f, 0, 1);
    // The tipping takes the first 45 % of the 0.6 s and is highest at 0.135 s, just before the
    // load flies at 0.14 s. For the rest of the stage the plow stands level.
    const float tip = progress < 0.45f ? std::sin(pi * progress / 0.45f) : 0.0f;
    plow.pitch = -0.06f * tip;
    plow.dump_lift = tip;
    if (plow.stage_time >= 0.14f && !plow.dumped) {
        plow.dumped = true;
        throw_load_over_end(plow, step);
    }
    if (plow.stage_time < 0.6f) return;
    plow.dump_lift = 0;
    plow.beeped = false;
    enter_stage(plow, PlowStage::Reversing);
}

void reverse(Snowplow& plow, const PlowStep& step) {
    drive(plow, -0.65f * step.speed * plow.facing * step.dt);
    plow.pitch = 0.03f * std::sin(pi * plow.stage_time / 0.55f);
    plow.dump_lift = 0;
    add_rear_puffs(plow);
    // `beeped` keeps this to one Pip per stop, as the condition on the time stays true until the
    // stage ends.
    if (plow.stage_time >= 0.2f && !plow.beeped) {
        plow.beeped = true;
        plow.honk_time = 0.65f;
        plow.engine_phase += 0.9f;
        step.cues.push_back(SoundCue::Pip);
    }
    if (plow.stage_time >= 0.55f) enter_stage(plow, PlowStage::DrivingOff);
}

void drive_off(Snowplow& plow, const PlowStep& step) {
    drive(plow, 1.35f * step.speed * plow.facing * step.dt);
    clear_under_body(plow, step.ground, step.particles);
    // clear_under_body() has just added to the load again; it is wiped so that the blade stays
    // empty on the way out.
    plow.pitch = plow.dump_lift = plow.fullness = plow.load = 0;
    add_rear_puffs(plow);
    if (plow.facing > 0 ? plow.x > step.width + beyond : plow.x < -beyond) plow.active = false;
}

void run_ground_stage(Snowplow& plow, const PlowStep& step) {
    // Set anew at each step, so the plow follows when the ground rises. If the ground sinks by
    // more than 1 px, update() lets it fall instead.
    plow.y = step.ground.top_y;
    // Counted before the stage runs, so its time marks include this step. A stage entered below
    // gets its first step in the next update.
    plow.stage_time += step.dt;
    run_engine(plow, step.dt);
    switch (plow.stage) {
        case PlowStage::Entering:
            return come_in(plow, step);
        case PlowStage::Plowing:
            return plow_ground(plow, step);
        case PlowStage::Dumping:
            return dump(plow, step);
        case PlowStage::Reversing:
            return reverse(plow, step);
        case PlowStage::DrivingOff:
            return drive_off(plow, step);
    }
}

// Window tops.

void start_falling(Snowplow& plow, float vx) {
    plow.window.reset();
    plow.falling = true;
    plow.vx = vx;
    plow.vy = 18;
}

void land(Snowplow& plow, float y, float jolt) {
    plow.y = y;
    plow.vx = plow.vy = plow.pitch = 0;
    plow.falling = false;
    plow.engine_phase += jolt;
    enter_stage(plow, PlowStage::Plowing);
}

void fall(Snowplow& plow, const PlowStep& step, std::span<const SurfaceSpan> tops) {
    const float before = plow.y;
    plow.falling = true;
    // Not past the end of the ground.
    plow.x = clamp_to(plow.x + plow.vx * step.dt, std::min(plow.x, blade), std::max(plow.x, step.width - blade));
    plow.vy += gravity * step.dt;
    plow.y += plow.vy * step.dt;
    plow.drive_time = wrap_phase(plow.drive_time + 1.4f * step.dt);
    plow.pitch = clamp_to(plow.pitch * (1 - 6 * step.dt), -0.15f, 0.25f);

    const SurfaceSpan* highest = nullptr;
    for (const SurfaceSpan& top : tops) {
        // Looks for tops crossed in this step, with 14 px to spare above. Falling from 300 to 310
        // finds those from 286 to 310. The window it just left is skipped, because its edge is
        // still within the 22 px allowed below and would catch the plow at once.
        if (top.handle == plow.skip_window || top.top + 14 < before || top.top > plow.y) continue;
        if (plow.x < top.open.x0 - 22 || plow.x > top.open.x1 + 22) continue;
        // The smallest y is the top that it meets first.
        if (!highest || top.top < highest->top) highest = &top;
    }
    if (highest) {
        land(plow, highest->top, 1.4f);
        plow.window = highest->handle;
        plow.skip_window.reset();
        return;
    }
    if (plow.y < step.ground.top_y) return;
    land(plow, step.ground.top_y, 1.6f);
    for (int i = 0; i < 8; ++i) {
        const Vec2 from{plow.x - 24 + 48 * rng_unit(), plow.y - 4};
        const float vx = 180 * rng_unit() - 90;
        const Vec2 speed{vx, -(50 + 80 * rng_unit())};
        throw_snow(step.particles, from, speed, 2.2f + 2.6f * rng_unit());
    }
}

void tumble_over_edge(Snowplow& plow, const SurfaceSpan& top, const PlowStep& step) {
    const float edge = plow.facing > 0 ? top.open.x1 + 8 : top.open.x0 - 8;
    // A load of 100 would give 65 clumps and is cut to 34.
    const int clumps = std::clamp(to_whole<int>(0.65f * plow.load), 4, 34);
    for (int i = 0; i < clumps; ++i) {
        const Vec2 from{edge + (16 * rng_unit() - 6) * plow.facing, top.top - 2 - 12 * rng_unit()};
        const float vx = (40 + 75 * rng_unit()) * plow.facing + 18 - 36 * rng_unit();
        const Vec2 speed{vx, 85 * rng_unit() - 30};
        throw_snow(step.particles, from, speed, 2.2f + 2.6f * rng_unit(), 0.96f, static_cast<int64_t>(top.handle));
    }
    plow.load = 0;
    plow.skip_window = top.handle;
    start_falling(plow, 0.72f * step.speed * plow.facing);
}

void plow_window(Snowplow& plow, const SurfaceSpan& top, const PlowStep& step,
                 std::unordered_map<WindowHandle, Pile>& window_piles) {
    plow.y = top.top;
    // Tested before driving, so a window that shrinks under the plow also makes it tumble.
    if (plow.facing > 0 ? plow.x > top.open.x1 + 8 : plow.x < top.open.x0 - 8) return tumble_over_edge(plow, top, step);
    run_engine(plow, step.dt);
    drive(plow, step.speed * plow.facing * step.dt);
    plow.pitch = plow.dump_lift = 0;
    add_rear_puffs(plow);
    const auto pile = window_piles.find(top.handle);
    // A window without a pile is driven over like a bare one.
    const float taken = pile == window_piles.end() ? 0.0f : clear_under_body(plow, pile->second, step.particles);
    push_snow(plow, taken, step.dt, 1.4f, 1.1f);
}

}  // namespace

void Snowplow::enter(float width, float ground_y, std::span<const SurfaceSpan> targets) {
    *this = {};
    active = true;
    honk_time = 0.55f;
    const bool from_left = rng_unit() < 0.5f;
    facing = from_left ? 1.0f : -1.0f;
    x = from_left ? -90 : width + 90;
    y = ground_y;
    if (targets.empty()) return;

    // The highest window comes first, so that falling off it can lead to the lower ones. The
    // direction is drawn again, and the plow starts 22 px outside the window's side.
    const SurfaceSpan& top = *std::min_element(
        targets.begin(), targets.end(), [](const SurfaceSpan& a, const SurfaceSpan& b) { return a.top < b.top; });
    // Entering is the climb at the monitor's side and has no meaning on a window.
    stage = PlowStage::Plowing;
    window = top.handle;
    y = top.top;
    facing = rng_unit() < 0.5f ? 1.0f : -1.0f;
    x = facing > 0 ? top.left - 22 : top.right + 22;
}

void Snowplow::update(float dt, float width, Pile& ground, std::unordered_map<WindowHandle, Pile>& window_piles,
                      std::span<const SurfaceSpan> tops, std::vector<Particle>& particles,
                      std::vector<SoundCue>& cues) {
    // Written as `!(dt > 0)` so that NaN is turned away as well.
    if (!active || !(dt > 0) || !std::isfinite(dt)) return;
    if (!(y > 0)) y = ground.top_y;
    rush_time = std::max(rush_time - dt, 0.0f);
    honk_time = std::max(honk_time - dt, 0.0f);
    warned_time = std::max(warned_time - dt, 0.0f);
    add_smoke(*this);
    step_loose_snow(*this, dt);

    const PlowStep step{dt, width, speed * (rush_time > 0 ? 1.85f : 1.0f), ground, particles, cues};
    if (window) {
        const auto top =
            std::find_if(tops.begin(), tops.end(), [this](const SurfaceSpan& one) { return one.handle == *window; });
        if (top != tops.end()) return plow_window(*this, *top, step, window_piles);
        // The window is gone: it drops straight down, and the fall begins in this same step.
        start_falling(*this, 0);
    }
    if (falling || y < ground.top_y - 1 || vy > 0) return fall(*this, step, tops);
    run_ground_stage(*this, step);
}

void Snowplow::on_click(float click_x, float ground_y, std::vector<Particle>& particles) {
    honk_time = 0.65f;
    // A click more than 18 px behind the centre turns the plow round; one nearer or in front makes
    // it rush. Facing right at 500, a click at 480 turns it and one at 490 speeds it up.
    if ((click_x - x) * facing < -18) {
        facing = -facing;
        const bool leaving =
            stage == PlowStage::Dumping || stage == PlowStage::Reversing || stage == PlowStage::DrivingOff;
        if (!window && leaving) {
            // Having turned, it has the whole way to the other end before it, so the stop just
            // begun is dropped and its flags are cleared for the next one.
            enter_stage(*this, PlowStage::Plowing);
            pitch = dump_lift = 0;
            dumped = beeped = false;
        }
    } else {
        rush_time = 2.2f;
    }
    for (int i = 0; i < 8; ++i) {
        const float snow_vx = (70 + 115 * rng_unit()) * facing;
        const Vec2 snow_speed{snow_vx, -(80 + 110 * rng_unit())};
        throw_snow(particles, {x + 52 * facing, feet_at(y, ground_y) - 16}, snow_speed, 1.6f + 1.4f * rng_unit());
    }
}

void Snowplow::rescale(float k) {
    for (float* length : {&x, &y, &vx, &vy}) *length *= k;
    // Generic because smoke and spray are different types with the same four lengths. Sizes, ages
    // and `speed` keep their values.
    const auto scale_bits = [k](auto& bits) {
        for (auto& bit : bits) {
            for (float* length : {&bit.x, &bit.y, &bit.vx, &bit.vy}) *length *= k;
        }
    };
    scale_bits(smoke);
    scale_bits(spray);
    scale_bits(rear_puffs);
}

void Snowplow::shift_x(float dx) {
    x += dx;
    for (PlowSmoke& puff : smoke) puff.x += dx;
    for (PlowSpray& bit : spray) bit.x += dx;
    for (PlowSpray& puff : rear_puffs) puff.x += dx;
}
