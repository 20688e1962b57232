/*
 * Turns a pulled pouch into pellets and lets them ring three hanging targets that drop and come
 * back. update_target_game is the step: it first settles where things stand, since target centres
 * depend on it, then moves timers and targets, and the pellets last. Targets go from Hanging
 * through Falling and Rising back to Hanging, with state_time as the clock of the last two. What a
 * hit causes is left in the particle list and in the popup, glow, sound and santa fields of the
 * toy.
 */
#include "world/toys/slingshot.h"

#include "base/num.h"
#include "base/random.h"
#include "base/vectors.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float pellet_reach = 18;  // of a target beyond the pellet's own radius
// Measured like pellet_reach, from the pellet's edge: 52 + 9 = 61 px between the centres, against
// 27 for a hit.
constexpr float near_miss = 52;

void throw_snow(std::vector<Particle>& particles, Vec2 place, Vec2 speed) {
    particles.push_back(make_burst_particle(place.x, place.y, speed.x, speed.y, source_toss, 0));
}

void throw_sparkles(std::vector<Particle>& particles, int count, Vec2 place, float width, float top, float height) {
    for (int i = 0; i < count; ++i) {
        // Drawn ahead of the call because C++ leaves the order of argument evaluation open, and
        // the second draw sits in the same call.
        const float vx = rng_spread(width);
        particles.push_back(spawn_confetti(place.x, place.y, vx, top + height * rng_unit()));
    }
}

void count_down(float& time, float dt) {
    time = std::max(time - dt, 0.0f);
}

// The toy keeps just a view of the text, so it must outlive the popup; string literals do.
void show_popup(Slingshot& toy, std::string_view text, float seconds) {
    toy.popup_text = text;
    toy.popup_time = seconds;
}

// Where everything stands.
void set_up(Slingshot& toy, float ground_y) {
    // Written as a negated >= so that NaN fails it too; infinity needs the second test.
    if (!(toy.anchor_x >= slingshot_margin) || !std::isfinite(toy.anchor_x)) toy.anchor_x = 280;
    toy.anchor_y = ground_y - 54;
    // During a pull the pouch belongs to pull_pouch; otherwise it follows the anchor wherever that
    // goes.
    if (!toy.aiming) {
        toy.pouch_x = toy.anchor_x;
        toy.pouch_y = toy.anchor_y;
    }
    // Strings grow with the height: 1000 px between edge and ground give 220, so the three hang at
    // 176, 220 and 193.6 px.
    const float length = clamp_to(0.22f * (ground_y - toy.targets_y), 70, 230);
    toy.targets[0].length = 0.8f * length;
    toy.targets[1].length = length;
    toy.targets[2].length = 0.88f * length;
}

void swing(HangingTarget& target, float dt) {
    // A damped pendulum. The new spin is used for the angle right away, which keeps the swing from
    // gaining energy at ordinary step lengths.
    target.spin += (-1.1f * target.spin - 1350 / std::max(target.length, 40.0f) * std::sin(target.angle)) * dt;
    target.angle = clamp_to(target.angle + target.spin * dt, -1.3f, 1.3f);
    // A flash of 1 fades in 1 / 0.9, about 1.1 s.
    count_down(target.flash, 0.9f * dt);
}

void fall(Slingshot& toy, HangingTarget& target, float dt, float ground_y, std::vector<Particle>& particles) {
    // A target at rest turns upright; the floor of 0 keeps a long step from flipping the angle to
    // the other side.
    if (target.landed) {
        target.angle *= std::max(1 - 6 * dt, 0.0f);
        return;
    }
    target.drop_vy += 736 * dt;
    target.drop += target.drop_vy * dt;
    target.spin *= std::max(1 - 1.5f * dt, 0.0f);
    // The drop at which target_centre comes out 17 px above the ground.
    const float lowest = ground_y - 17 - toy.targets_y - target.length * std::cos(target.angle);
    if (target.drop < lowest) return;
    target.drop = lowest;
    // Slow impacts end the fall. One at 400 px/s bounces up at 128 and comes back about as fast,
    // which is below 140, so the second touch is the last.
    if (target.drop_vy <= 140) {
        target.drop_vy = 0;
        target.landed = true;
        return;
    }
    target.drop_vy *= -0.32f;
    target.flash = 1;
    for (int i = 0; i < 5; ++i) {
        const Vec2 place{toy.targets_x + target.x_offset + rng_spread(20), ground_y - 2};
        throw_snow(particles, place, {rng_spread(160), -(40 + 80 * rng_unit())});
    }
}

void step_fallen(Slingshot& toy, float dt, float ground_y, std::vector<Particle>& particles) {
    for (HangingTarget& target : toy.targets) fall(toy, target, dt, ground_y, particles);
    toy.state_time += dt;
    // The draw is made once a step, so more steps a second mean more confetti.
    if (toy.state_time >= 0.5f && toy.state_time < 3.5f && rng_unit() < 0.45f) {
        const Vec2 target = target_centre(toy, toy.targets[static_cast<size_t>(rng_index(3))]);
        const float vx = rng_spread(80);
        particles.push_back(spawn_confetti(target.x + rng_spread(24), target.y - 6, vx, -(80 + 90 * rng_unit())));
    }
    if (toy.state_time < 7) return;
    // Fresh targets lose their drop and spin. Their default length lasts until set_up runs at the
    // start of the next step.
    toy.targets = Slingshot{}.targets;
    toy.state = TargetState::Rising;
    toy.state_time = 0;
}

// Follows the fifth hit. The negative drop_vy makes the targets hop a little before they fall, and
// combo is left alone, so a row of hits outlives the knock-down.
void knock_down(Slingshot& toy, std::vector<Particle>& particles) {
    for (HangingTarget& target : toy.targets) {
        throw_sparkles(particles, 12, target_centre(toy, target), 400, -220, 260);
        target.drop_vy = -(60 + 80 * rng_unit());
        target.spin += rng_spread(5);
        target.flash = 1;
        target.landed = false;
    }
    toy.state = TargetState::Falling;
    toy.state_time = 0;
    toy.hits = 0;
    toy.glow_time = 3.2f;
    toy.santa_request = true;
    show_popup(toy, "Santa is coming!", 2.4f);
    toy.sound_cues.insert(toy.sound_cues.end(), 2, SoundCue::Arpeggio);
}

// `hit` has to be an element of toy.targets, as it is told from its neighbours by address.
void ring(Slingshot& toy, HangingTarget& hit, float pellet_vx, std::vector<Particle>& particles) {
    // 500 px/s gives a kick of 2; 200 px/s would give 0.8 and is raised to 1.2, so that a steep
    // shot still moves the target visibly.
    float kick = clamp_to(0.004f * pellet_vx, -2.6f, 2.6f);
    if (std::fabs(kick) < 1.2f) kick = pellet_vx >= 0 ? 1.2f : -1.2f;
    for (HangingTarget& target : toy.targets) target.spin += &target == &hit ? kick : 0.18f * kick;
    hit.flash = 1;
    toy.near_miss_time = 0;
    toy.glow_time = 2.4f;
    add_saturating(toy.hits, 1);
    add_saturating(toy.combo, 1);
    show_popup(toy, "Jingle Bells!", 1.6f);

    const Vec2 centre = target_centre(toy, hit);
    throw_sparkles(particles, 14, centre, 300, -150, 200);
    for (int i = 0; i < 8; ++i) throw_snow(particles, centre, {rng_spread(240), -100 + 140 * rng_unit()});
    // Comes last because knock_down resets the hits and replaces the popup and glow set above.
    if (toy.hits > 4) knock_down(toy, particles);
}

// Hit and Missed both remove the pellet, but a miss also ends the row of hits.
enum class Flight { On, Hit, Missed };

Flight aim_at_targets(Slingshot& toy, const Pellet& pellet, std::vector<Particle>& particles) {
    if (toy.state != TargetState::Hanging) return Flight::On;
    const auto distance = [&](const HangingTarget& target) {
        return length_of(target_centre(toy, target) - Vec2{pellet.x, pellet.y}) - Pellet::radius;
    };
    const auto within = [&](float reach) {
        // Takes the first target in array order, not the nearest, when two are in reach.
        return std::find_if(toy.targets.begin(), toy.targets.end(),
                            [&](const HangingTarget& target) { return distance(target) <= reach; });
    };
    if (const auto hit = within(pellet_reach); hit != toy.targets.end()) {
        ring(toy, *hit, pellet.vx, particles);
        return Flight::Hit;
    }
    // A pellet that still climbs faster than 120 px/s does not count as a near miss yet; a later
    // hit clears the mark again.
    if (pellet.vy > -120 && within(near_miss) != toy.targets.end()) toy.near_miss_time = 1.6f;
    return Flight::On;
}

Flight fly(Slingshot& toy, Pellet& pellet, float dt, float world_width, float ground_y,
           std::vector<Particle>& particles) {
    pellet.vy += pellet_gravity * dt;
    pellet.x += pellet.vx * dt;
    pellet.y += pellet.vy * dt;
    // Targets come before the ground and the sides, so a hit wins over a miss in the same step.
    if (aim_at_targets(toy, pellet, particles) == Flight::Hit) return Flight::Hit;
    if (pellet.y >= ground_y) {
        for (int i = 0; i < 8; ++i) {
            const float vx = 0.15f * pellet.vx + rng_spread(140);
            throw_snow(particles, {pellet.x, ground_y - 2}, {vx, -(50 + 100 * rng_unit())});
        }
        return Flight::Missed;
    }
    // Above the screen it stays in flight.
    return pellet.x >= -50 && pellet.x <= world_width + 50 ? Flight::On : Flight::Missed;
}

void gather_snow(Slingshot& toy, float dt, std::vector<Particle>& particles) {
    if (!toy.aiming && !toy.carried && toy.pellets.empty()) {
        // Snow is full at 330 s, so counting beyond 331 would change nothing.
        toy.idle_time = std::min(toy.idle_time + dt, 331.0f);
    } else {
        // Runs on each step of use, but throws snow just once, since the first call sets idle_time
        // to 0.
        shake_snow_off_slingshot(toy, particles);
    }
}

}  // namespace

float shot_power(const Slingshot& toy) {
    // With 1000 px of height this is 24.5, so a full pull of 88 px flies at 2156 px/s. The limits
    // take over below about 613 and above about 1613 px.
    return clamp_to(0.0155f * std::max(toy.anchor_y - toy.targets_y, 400.0f) + 9, 18.5f, 34);
}

float slingshot_snow(const Slingshot& toy) {
    return clamp_to((toy.idle_time - 90) / 240, 0, 1);
}

float target_rise(const Slingshot& toy, const HangingTarget& target) {
    if (toy.state != TargetState::Rising) return 0;
    const float left = 1 - clamp_to(toy.state_time, 0, 1);
    // Fast at first, then gentle: halfway only an eighth of the way is left, 32.5 px for a 200 px
    // string. The extra 60 px start it above the edge.
    return -(target.length + 60) * left * left * left;
}

Vec2 target_centre(const Slingshot& toy, const HangingTarget& target) {
    return {toy.targets_x + target.x_offset + target.length * std::sin(target.angle),
            toy.targets_y + target_rise(toy, target) + target.length * std::cos(target.angle) + target.drop};
}

bool update_target_game(Slingshot& toy, float dt, float world_width, float ground_y, std::vector<Particle>& particles) {
    // A bad dt becomes 0: things are still put in their places, but nothing moves.
    if (!(dt > 0) || !std::isfinite(dt)) dt = 0;
    set_up(toy, ground_y);
    for (float* time : {&toy.glow_time, &toy.near_miss_time, &toy.popup_time, &toy.recoil_time}) count_down(*time, dt);
    toy.lift = clamp_to(toy.lift + (toy.carried ? 7 * dt : -7 * dt), 0, 1);

    for (HangingTarget& target : toy.targets) swing(target, dt);
    if (toy.state == TargetState::Falling) {
        step_fallen(toy, dt, ground_y, particles);
    } else if (toy.state == TargetState::Rising) {
        // Counts the share of the rise that is done, not seconds; the whole rise takes 1.3 s.
        toy.state_time += dt / 1.3f;
        if (toy.state_time >= 1) toy.state = TargetState::Hanging;
    }
    // Placed after the targets, so a fall or rise goes on even when the slingshot is off or put
    // away.
    if (!toy.enabled || toy.put_away) return false;

    gather_snow(toy, dt, particles);
    bool any_hit = false;
    // Backwards, so that the last pellet, which fills the gap of a removed one, has already flown
    // in this step.
    for (size_t i = toy.pellets.size(); i-- > 0;) {
        const Flight flight = fly(toy, toy.pellets[i], dt, world_width, ground_y, particles);
        if (flight == Flight::On) continue;
        if (flight == Flight::Missed) toy.combo = 0;
        any_hit |= flight == Flight::Hit;
        toy.pellets[i] = toy.pellets.back();
        toy.pellets.pop_back();
    }
    return any_hit;
}

void pull_pouch(Slingshot& toy, Vec2 pointer) {
    const Vec2 anchor{toy.anchor_x, toy.anchor_y};
    const Vec2 pull = pointer - anchor;
    const float length = length_of(pull);
    if (!std::isfinite(length)) return;
    // Too long a pull keeps its direction: 176 px are scaled by 88 / 176 = 0.5. A length of 0
    // takes the first branch and is not divided by.
    const Vec2 pouch = length <= slingshot_reach ? pointer : anchor + pull * (slingshot_reach / length);
    toy.pouch_x = pouch.x;
    toy.pouch_y = pouch.y;
}

void release_pouch(Slingshot& toy) {
    toy.aiming = false;
    const Vec2 pull{toy.anchor_x - toy.pouch_x, toy.anchor_y - toy.pouch_y};
    // Squared lengths: more than 10 px shoots, more than 4 px only makes the bands recoil.
    if (dot(pull, pull) > 100) {
        const Vec2 speed = pull * shot_power(toy);
        toy.pellets.push_back({toy.pouch_x, toy.pouch_y, speed.x, speed.y});
    }
    if (dot(pull, pull) > 16) {
        toy.recoil_time = 0.48f;
        toy.recoil_dx = clamp_to(-pull.x, -slingshot_reach, slingshot_reach);
        toy.recoil_dy = clamp_to(-pull.y, -slingshot_reach, slingshot_reach);
    }
    // Put back last, as the pellet starts from the pulled place.
    toy.pouch_x = toy.anchor_x;
    toy.pouch_y = toy.anchor_y;
}

void set_slingshot_down(Slingshot& toy, std::vector<Particle>& particles) {
    if (!toy.carried) return;
    toy.carried = false;
    toy.user_placed = true;
    for (int i = 0; i < 6; ++i) {
        const float side = i % 2 == 0 ? -1.0f : 1.0f;
        const Vec2 place{toy.anchor_x + side * (6 + 14 * rng_unit()), toy.anchor_y + 52};
        throw_snow(particles, place, {side * (30 + 50 * rng_unit()), -(40 + 50 * rng_unit())});
    }
}

void put_slingshot_away(Slingshot& toy, std::vector<Particle>& particles) {
    for (int i = 0; i < 10; ++i) {
        const Vec2 place{toy.anchor_x + rng_spread(40), toy.anchor_y - 20 + 50 * rng_unit()};
        throw_sparkles(particles, 1, place, 180, -140, 100);
    }
    toy.carried = false;
    toy.put_away = true;
    toy.aiming = false;
    // With put_away set the step returns before the pellets, so any left here would stay in the
    // list.
    toy.pellets.clear();
}

void shake_snow_off_slingshot(Slingshot& toy, std::vector<Particle>& particles) {
    // Has to be read before idle_time is cleared, because it is worked out from it.
    const float snow = slingshot_snow(toy);
    toy.idle_time = 0;
    if (snow <= 0.05f) return;
    // Half the snow throws 9 clumps, all of it 16.
    const int count = to_whole<int>(14 * snow) + 2;
    for (int i = 0; i < count; ++i) {
        const float side = i % 2 == 0 ? -1.0f : 1.0f;
        const Vec2 place{toy.anchor_x + side * (4 + 24 * rng_unit()), toy.anchor_y - (20 + 14 * rng_unit())};
        throw_snow(particles, place, {side * (20 + 70 * rng_unit()), -(30 + 80 * rng_unit())});
    }
}
