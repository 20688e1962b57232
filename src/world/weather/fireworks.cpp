/*
 * Moves a fireworks show on by one time step: timers decide when rockets start, flying rockets
 * leave sparks and smoke, and those that reach their height go on to `burst`. The state lies in
 * `FireworksShow`, and the helpers here work directly on its lists. `on_local_time` sets up the
 * countdown and the midnight show from the clock, and `update` then spends that time. Sweeps,
 * pairs and cascades start through `launch_rocket`, at once or after a wait in `queued`. Since y
 * grows downward, a negative `vy` means upward.
 */
#include "world/weather/fireworks.h"

#include "base/num.h"
#include "base/random.h"
#include "world/weather/bursts.h"

#include <algorithm>
#include <cmath>
#include <iterator>

// When rockets start and how they rise.

namespace {

constexpr Rgb exhaust{1.0f, 0.85f, 0.42f};

// Sparks fly off the ground to both sides of straight up.
void throw_launch_sparks(FireworksShow& show, Vec2 from, int count, float half_fan, float fastest, float longest) {
    for (int i = 0; i < count && show.sparks.size() < most_sparks; ++i) {
        const float angle = -pi / 2 + rng_between(-half_fan, half_fan);
        const float speed = rng_between(40, fastest);
        Spark spark;
        spark.x = spark.prev_x = from.x;
        spark.y = spark.prev_y = from.y;
        spark.vx = speed * std::cos(angle);
        spark.vy = speed * std::sin(angle);
        set_colour(spark, exhaust);
        spark.life = rng_between(0.18f, longest);
        spark.size = 2;
        spark.phase = two_pi * rng_unit();
        spark.kind = SparkKind::Streak;
        spark.twinkle = true;
        show.sparks.push_back(spark);
    }
}

// One after the other from one side to the other; the first starts at once.
void launch_sweep(FireworksShow& show, float width, float ground_y, int count, float interval, float power) {
    const bool from_right = rng_unit() < 0.5f;
    for (int i = 0; i < count; ++i) {
        // Runs from 0 to 1, so `count` must be at least 2. Four rockets get 0, 1/3, 2/3 and 1,
        // which makes places of 0.08, 0.36, 0.64 and 0.92 before the scatter.
        const float way = static_cast<float>(i) / static_cast<float>(count - 1);
        const float place = 0.08f + 0.84f * (from_right ? 1 - way : way) + rng_spread(0.06f);
        const float x = clamp_to(place, 0.06f, 0.94f);
        const float strength = power * rng_between(0.92f, 1.12f);
        if (i == 0) {
            show.launch_rocket(0, x, strength, width, ground_y);
        } else {
            show.queued.push_back({.x = x, .power = strength, .delay = static_cast<float>(i) * interval});
        }
    }
}

void count_down(FireworksShow& show, float dt) {
    if (!show.countdown_active) return;
    show.countdown_phase += dt;
    if (show.countdown_phase < 1) return;
    if (show.countdown_number < 2) {
        show.countdown_active = false;
        show.countdown_phase = 0;
        return;
    }
    --show.countdown_number;
    // Takes off 1 instead of setting 0, so the time beyond the full second counts for the next
    // number.
    show.countdown_phase -= 1;
}

// Sweep after sweep, and a great one for the last five seconds.
void run_midnight_show(FireworksShow& show, float dt, float width, float ground_y) {
    const float left = show.show_left;
    show.show_left = std::max(left - dt, 0.0f);
    show.sweep_gap -= dt;
    if (show.show_left > 5) {
        if (show.sweep_gap > 0) return;
        const int count = rng_unit() < 0.45f ? 4 : 3;
        launch_sweep(show, width, ground_y, count, 0.18f, rng_between(1.24f, 1.48f));
        show.sweep_gap = rng_between(1.35f, 1.85f);
    } else if (!show.finale_started) {
        // The finale doesn't wait for `sweep_gap`: it starts in the first step that leaves 5 s or
        // less, and the flag keeps it from starting again.
        show.finale_started = true;
        launch_sweep(show, width, ground_y, 7, 0.11f, 1.48f);
        show.sweep_gap = 0.95f;
    } else if (left > 0.25f && show.sweep_gap <= 0) {
        launch_sweep(show, width, ground_y, 4, 0.12f, 1.52f);
        show.sweep_gap = 0.85f;
    }
}

void launch_now_and_then(FireworksShow& show, float dt, float width, float ground_y) {
    show.ambient_gap -= dt;
    if (show.ambient_gap > 0) return;
    if (rng_unit() < 0.45f) {
        show.launch_cascade(width, ground_y);
    } else {
        show.launch_pair(width, ground_y);
    }
    // Set anew, not added to, so one long step brings a single launch instead of several to catch
    // up.
    show.ambient_gap = rng_between(1.15f, 2.35f);
}

void launch_queued(FireworksShow& show, float dt, float width, float ground_y) {
    std::vector<QueuedLaunch> due;
    step_all(show.queued, [&](QueuedLaunch& launch) {
        launch.delay -= dt;
        if (launch.delay > 0) return false;
        due.push_back(launch);
        return true;
    });
    for (const QueuedLaunch& launch : due) show.launch_rocket(launch.lane, launch.x, launch.power, width, ground_y);
}

void drift_smoke(std::vector<SmokePuff>& smoke, float dt) {
    // The clamp keeps a long step from turning the puff round: past 0.74 s the factor would fall
    // below 0. A step of 0.1 s keeps 86.5% of the speed.
    const float drag = clamp_to(1 - 1.35f * dt, 0, 1);
    step_all(smoke, [=](SmokePuff& puff) {
        puff.age += dt;
        if (puff.age >= puff.life) return true;
        puff.vx *= drag;
        puff.vy = puff.vy * drag - 9 * dt;
        puff.x += puff.vx * dt;
        puff.y += puff.vy * dt;
        puff.radius += puff.growth * dt;
        return false;
    });
}

Spark trail_spark(const Rocket& rocket, float strength) {
    Spark spark;
    spark.x = rocket.x + rng_spread(2.8f);
    spark.y = rocket.y;
    spark.prev_x = rocket.prev_x;
    spark.prev_y = rocket.prev_y;
    spark.vx = rng_spread(40) - 0.12f * rocket.vx;
    spark.vy = rng_between(12, 48);
    set_colour(spark, {1, rng_between(0.82f, 0.94f), rng_between(0.42f, 0.68f)});
    spark.life = rng_between(0.16f, 0.3f);
    spark.size = strength * rng_between(1.25f, 2.05f);
    spark.phase = two_pi * rng_unit();
    spark.kind = SparkKind::Streak;
    return spark;
}

SmokePuff trail_puff(const Rocket& rocket, float strength) {
    SmokePuff puff;
    puff.x = rocket.x + rng_spread(4);
    puff.y = rocket.y + 3;
    puff.vx = rng_spread(18);
    puff.vy = rng_spread(12);
    puff.radius = strength * rng_between(4.2f, 6.8f);
    puff.growth = strength * rng_between(8, 14);
    puff.life = rng_between(0.7f, 1.15f);
    set_colour(puff, colour_of(rocket));
    puff.alpha = 0.12f;
    return puff;
}

// Returns those that burst in this step.
std::vector<Rocket> raise_rockets(FireworksShow& show, float dt) {
    constexpr float trail_interval = 0.008f;
    constexpr float slowest = 45;  // px/s
    constexpr size_t sparks_for_trail = 2250;
    std::vector<Rocket> bursting;
    std::vector<SmokePuff> puffs;
    step_all(show.rockets, [&](Rocket& rocket) {
        rocket.prev_x = rocket.x;
        rocket.prev_y = rocket.y;
        rocket.vy += 260 * dt;
        rocket.x += rocket.vx * dt;
        rocket.y += rocket.vy * dt;
        rocket.trail_timer += dt;
        if (rocket.trail_timer >= trail_interval) {
            rocket.trail_timer = 0;
            const float strength = clamp_to(rocket.power, 0.8f, 1.35f);
            // Trails stop at 2250 sparks, below the limit of the whole list, which leaves room for
            // bursts.
            if (show.sparks.size() < sparks_for_trail) show.sparks.push_back(trail_spark(rocket, strength));
            if (rng_unit() < 0.32f && puffs.size() + show.smoke.size() < most_smoke) {
                puffs.push_back(trail_puff(rocket, strength));
            }
        }
        // Goes on while it is below its height and climbs at more than 45 px/s. A rocket that runs
        // out of speed early thus bursts near the top of its path instead of falling back.
        if (rocket.y > rocket.burst_y && rocket.vy < -slowest) return false;
        bursting.push_back(rocket);
        return true;
    });
    show.smoke.insert(show.smoke.end(), puffs.begin(), puffs.end());
    return bursting;
}

// Monitors one above the other take turns by chance.
Rect sky_over(const std::vector<Rect>& skies, float x, float ground_y) {
    std::vector<Rect> here;
    std::ranges::copy_if(skies, std::back_inserter(here), [x](const Rect& sky) { return x >= sky.x0 && x < sky.x1; });
    // No monitor covers this x. The result has no width, but `launch_rocket` reads just its y
    // values, here from the top down to `ground_y`.
    if (here.empty()) return {x, 0, x, ground_y};
    return here[static_cast<size_t>(rng_index(static_cast<int>(here.size())))];
}

}  // namespace

// `x` is a share of the width and wins over `lane`, which wraps round at 4. The rocket starts at
// the bottom of the monitor found there, so `ground_y` counts just where there is none. Under a
// sky from 0 to 1032 it is due to burst between about 124 and 372.
void FireworksShow::launch_rocket(int lane, std::optional<float> x, float power, float width, float ground_y) {
    constexpr size_t sparks_for_launch = 2300;
    Rocket rocket;
    rocket.x = rocket.prev_x = x.value_or(lane_x[static_cast<size_t>(lane & 3)]) * width;
    const Rect sky = sky_over(skies, rocket.x, ground_y);
    rocket.y = sky.y1 - 2;
    rocket.prev_y = rocket.y + 8;
    rocket.vx = rng_spread(104);
    rocket.vy = -rng_between(820, 1020);
    rocket.burst_y = sky.y0 + (sky.y1 - sky.y0) * rng_between(0.12f, 0.36f);
    set_colour(rocket, draw_rocket_colour());
    rocket.power = power;
    rockets.push_back(rocket);
    if (sparks.size() < sparks_for_launch) {
        throw_launch_sparks(*this, {rocket.x, rocket.y}, 10, 0.28f * pi, 145, 0.36f);
    }
}

// The speed follows from the height: a climb of h needs sqrt(2 * 260 * h), with the 260 of
// `raise_rockets`. The extra 6% and 30 px/s keep the rocket climbing when it gets there. From 1030
// up to 200 that is 657, raised to about 726 px/s.
void FireworksShow::launch_rocket_to(float target_x, float target_y, float ground_y) {
    constexpr float least_rise = 60;
    Rocket rocket;
    rocket.x = rocket.prev_x = target_x + rng_spread(12);
    rocket.y = ground_y - 2;
    rocket.prev_y = ground_y + 6;
    // A target near or under the ground still gets a climb of 60 px: with the ground at 1032, a
    // click at 1020 bursts at 970.
    rocket.burst_y = std::fmin(target_y, rocket.y - least_rise);
    // Fast enough to get there against its weight, and a little more.
    rocket.vy = -(1.06f * std::sqrt(520 * std::max(rocket.y - rocket.burst_y, least_rise)) + 30);
    rocket.vx = (target_x - rocket.x) / 2;
    set_colour(rocket, draw_rocket_colour());
    rocket.power = 1.05f;
    rockets.push_back(rocket);
    throw_launch_sparks(*this, {rocket.x, rocket.y}, 8, 0.3f * pi, 130, 0.34f);
}

void FireworksShow::launch_cascade(float width, float ground_y) {
    // `next_lane` is read but not moved on, so cascades don't disturb the turn of the pairs. From
    // 2 the lanes are 2, 3, 0, 1, the later ones after 0.22, 0.44 and 0.66 s.
    const int first = next_lane & 3;
    launch_rocket(first, std::nullopt, 1, width, ground_y);
    for (int i = 1; i < 4; ++i) {
        queued.push_back({.x = std::nullopt,
                          .lane = static_cast<uint8_t>((first + i) & 3),
                          .power = 1,
                          .delay = 0.22f * static_cast<float>(i)});
    }
}

void FireworksShow::launch_pair(float width, float ground_y) {
    for (int i = 0; i < 2; ++i) {
        launch_rocket(next_lane, std::nullopt, 1, width, ground_y);
        next_lane = (next_lane + 1) & 3;
    }
}

// The order matters: launches come before `raise_rockets`, so a new rocket moves in the step it
// starts, and glows age before the bursts, so a new one isn't aged at birth. The midnight show
// takes the place of ambient launches. With `ambient` off, queued rockets and what is in the air
// still go on.
void FireworksShow::update(float dt, bool ambient, float width, float ground_y) {
    count_down(*this, dt);
    if (show_left > 0) {
        run_midnight_show(*this, dt, width, ground_y);
    } else if (ambient) {
        launch_now_and_then(*this, dt, width, ground_y);
    }
    launch_queued(*this, dt, width, ground_y);
    step_all(glows, [dt](BurstGlow& glow) { return (glow.age += dt) >= glow.life; });
    drift_smoke(smoke, dt);
    for (const Rocket& rocket : raise_rockets(*this, dt)) burst(*this, rocket);
    step_shells(*this, dt);
    step_sparks(*this, dt);
}

void FireworksShow::on_local_time(int year, int month, int day, int hour, int minute, int second) {
    // Holds for the whole first minute, so `last_new_year` keeps later readings from starting the
    // show again. Even a first reading at 0:00:59 brings the full 60 s.
    if (month == 1 && day == 1 && hour == 0 && minute == 0 && last_new_year != year) {
        last_new_year = static_cast<uint16_t>(year);
        show_left = 60;
        sweep_gap = 0;
        finale_started = false;
    }
    const bool last_seconds = month == 12 && day == 31 && hour == 23 && minute == 59 && second >= 50;
    if (!last_seconds) {
        countdown_active = false;
        countdown_phase = 0;
        return;
    }
    // The numbers go on by themselves and may be a little ahead of the clock.
    const int number = std::max(60 - second, 1);
    // Being early by less than 0.3 s is tolerated: with 5 due, a 4 shown for 0.2 s stays, but
    // after 0.4 s the 5 comes back.
    const bool ahead = countdown_number == number - 1 && countdown_phase < 0.3f;
    if (countdown_active && (countdown_number == number || ahead)) return;
    countdown_active = true;
    countdown_number = static_cast<uint8_t>(number);
    countdown_phase = 0;
}

// `last_new_year` stays, so clearing during the first minute of the year doesn't bring the show
// back.
void FireworksShow::clear() {
    shells.clear();
    queued.clear();
    glows.clear();
    rockets.clear();
    sparks.clear();
    smoke.clear();
    countdown_active = false;
    countdown_phase = 0;
    show_left = 0;
    sweep_gap = 0;
    finale_started = false;
}
