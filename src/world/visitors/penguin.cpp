/*
 * Runs a penguin family: a leader with three chicks in its `followers`, all of the same type. In
 * `update_family` the leader takes its step first; a change of its state is queued for the chicks
 * with a delay that grows along the row. Then each chick takes a state that is due, is steered to
 * its place and makes the same kind of step. Being scared by the plow and being let go by the
 * pointer change the same fields, which the next step acts on.
 */
#include "world/visitors/penguin.h"

#include "base/num.h"
#include "base/random.h"
#include "world/visitors/penguin_step.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

struct Chick {
    float distance;  // behind the leader when they come
    float size;
    float extra_speed;
    float phase;
};

constexpr std::array<Chick, 3> chicks{{{46, 0.94f, -1.6f, 1.2f}, {88, 0.78f, 0, 2.5f}, {126, 0.6f, 1.6f, 3.8f}}};

Penguin make_chick(const Penguin& leader, const Chick& chick) {
    Penguin penguin;
    penguin.active = true;
    penguin.size = chick.size;
    // Behind is against the leader's direction: with the leader at -32 and facing right, the first
    // chick starts at -78. `y` stays 0, so its first step puts it on the ground.
    penguin.x = leader.x - chick.distance * leader.facing;
    penguin.facing = leader.facing;
    penguin.speed = leader.speed + chick.extra_speed;
    penguin.phase = chick.phase;
    penguin.walk_time = 4.5f + 6 * rng_unit();
    penguin.state_time = 3;
    return penguin;
}

// What the chicks do after the leader.
bool is_copied(PenguinState state) {
    // Fleeing and being held have causes of their own and aren't copied, nor are the rest of the
    // leader's tricks.
    switch (state) {
        case PenguinState::Walk:
        case PenguinState::Slide:
        case PenguinState::Shiver:
        case PenguinState::Hop:
        case PenguinState::HappyHop:
        case PenguinState::Call:
        case PenguinState::Peck:
        case PenguinState::Sit:
            return true;
        default:
            return false;
    }
}

void copy_leader(Penguin& chick, const Penguin& leader, PenguinState state) {
    if (state == PenguinState::Slide) {
        if (chick.sliding) return;
        // Even when the leader's slide is nearly over, a chick slides for 1.3 s or more, beginning
        // with a small jump.
        start_belly_slide(chick, std::max(leader.slide_left, 1.3f), -85);
        chick.pause_time = 0;
        return;
    }
    if (chick.sliding) return;
    const bool stops = state == PenguinState::Shiver || state == PenguinState::HappyHop || state == PenguinState::Peck;
    // The blend is started here because `enter_state` will find the new state already set and see
    // no change.
    chick.prev_state = chick.state;
    chick.state = state;
    chick.pose_blend = 0;
    chick.state_time = 2.6f;
    chick.pause_time = stops ? 2.0f : 0.0f;
    if (state == PenguinState::Shiver) chick.flap_time = 1.2f;
}

void take_queued_state(Penguin& chick, const Penguin& leader, float dt) {
    if (!chick.queued_state) return;
    chick.queued_delay -= dt;
    if (chick.queued_delay > 0) return;
    const PenguinState state = *chick.queued_state;
    // The state is used up even if the chick is fleeing just now, so it doesn't make up for it
    // later.
    chick.queued_state.reset();
    if (!chick.held && chick.flee_time <= 0) copy_leader(chick, leader, state);
}

// Each chick has its place in the row; `rank` counts from 1.
void keep_place(Penguin& chick, const Penguin& leader, float rank, float width) {
    constexpr float gap = 30;
    constexpr float lost = 260;
    constexpr float far_ahead = 90;
    constexpr float door_width = 65;  // beside the ends of the monitor, where nobody turns back
    if (!leader.active) {
        // It has left, and they go after it.
        chick.facing = leader.facing;
        return;
    }
    // How far it lags behind its place, negative when it is ahead. With the leader at 500 facing
    // right, the second chick belongs at 440; at 400 it lags by 40.
    const float behind = (leader.x - chick.x) * leader.facing - gap * rank;
    if (behind >= lost) chick.facing = leader.facing;  // else it would go home alone
    // Too far off in either direction it goes on at its own speed.
    if (!(std::fabs(behind) < lost)) return;
    // A chick far in front turns round to meet the leader, but not near an end, where it might be
    // walking in or out.
    if (behind < -far_ahead && chick.x > door_width && chick.x < width - door_width) {
        chick.facing = -leader.facing;
        chick.speed = clamp_to(0.8f * leader.speed, 24, 48);
        return;
    }
    chick.facing = leader.facing;
    // The second chick, lagging by more than 14 behind a leader with speed 40, walks at 1.21 * 40
    // = 48.4 until it has caught up.
    chick.speed = behind > 14 ? clamp_to((1.11f + 0.05f * rank) * leader.speed, 32, 64) : leader.speed;
    // Slightly ahead it waits until the leader comes on.
    if (behind < -14) chick.pause_time = std::max(chick.pause_time, 0.25f);
}

}  // namespace

void spawn_penguin_family(Penguin& leader, float width) {
    // Drops the old family too, chicks included.
    leader = {};
    leader.active = true;
    const bool from_left = rng_unit() < 0.5f;
    leader.x = from_left ? -32 : width + 32;
    leader.facing = from_left ? 1.0f : -1.0f;
    leader.speed = 36 + 8 * rng_unit();
    leader.walk_time = 4 + 5 * rng_unit();
    leader.state_time = 3 + 2 * rng_unit();
    // Comes last, as the chicks take their place, direction and speed from the leader.
    for (const Chick& chick : chicks) leader.followers.push_back(make_chick(leader, chick));
}

void Penguin::update_family(float dt, float width, Pile& ground, std::unordered_map<WindowHandle, Pile>& window_piles,
                            std::span<const SurfaceSpan> tops, float pointer_x, float pointer_y,
                            std::vector<Particle>& particles) {
    const PenguinSurroundings around{dt, width, ground, window_piles, tops, {pointer_x, pointer_y}, particles};
    const PenguinState old_state = state;
    const bool was_sliding = sliding;
    step_penguin(*this, around);
    // A walk can turn into a slide after the state for this step was chosen, so `sliding` is
    // compared as well.
    const bool changed = state != old_state || (sliding && !was_sliding);

    float rank = 0;
    for (Penguin& chick : followers) {
        rank += 1;
        const bool free = !chick.held && chick.flee_time <= 0;
        if (changed && active && free && is_copied(state)) {
            chick.queued_state = state;
            // The chicks follow after 0.16, 0.32 and 0.48 s. A newer state replaces one that still
            // waits.
            chick.queued_delay = 0.16f * rank;
        }
        take_queued_state(chick, *this, dt);
        // Before the step, which moves the chick by the direction and speed set here.
        if (free && !chick.sliding) keep_place(chick, *this, rank, width);
        const bool was_active = chick.active;
        step_penguin(chick, around);
        // Nobody leaves without the leader.
        if (held) chick.active = was_active;
    }
    // After the loop, since it empties the list that the loop runs over.
    if (!family_active()) followers.clear();
}

void Penguin::flee_from_plow(float direction, float plow_speed, std::vector<Particle>& particles) {
    // First, so that the chicks run even when the leader is held or has gone.
    for (Penguin& chick : followers) chick.flee_from_plow(direction, plow_speed, particles);
    if (!active || held) return;
    facing = direction;
    flee_speed = std::max(1.4f * plow_speed, 195.0f);
    // One that already runs just keeps running for at least 1.6 s more, without a new jump and
    // startle.
    if (flee_time > 0) {
        flee_time = std::max(flee_time, 1.6f);
        return;
    }
    pause_time = 0;
    sliding = false;
    look_back = 1;
    startle_time = 0.16f;
    flee_time = 2.6f;
    vy = -125;
    kick_up_snow(particles, x, std::max(y, 40.0f) - 42, -18 * direction, -65);
}

void Penguin::drop(float ground_y, std::span<const SurfaceSpan> tops, std::vector<Particle>& particles) {
    if (!held) return;
    held = false;
    tilt = 0;
    window.reset();
    const auto top = std::find_if(tops.begin(), tops.end(), [this](const SurfaceSpan& one) {
        return x >= one.left + 20 && x <= one.right - 20 && std::fabs(y - one.top) < 40;
    });
    // Upwards is negative: a penguin flung up faster than 600 px/s flies off instead of settling
    // on a window top near by.
    if (drag_vy >= -600 && top != tops.end()) {
        y = top->top;
        window = top->handle;
        squash_time = 0.22f;
        return;
    }
    // The distance is the whole path of the drag, so moving it to and fro doesn't count as a
    // click.
    const bool clicked = drag_distance < 14;
    if (clicked && std::fabs(y - ground_y) < 26) {
        start_belly_slide(*this, 2.6f, -120);
        for (int i = 0; i < 4; ++i) {
            const float puff_vx = -facing * (40 + 55 * rng_unit());
            kick_up_snow(particles, x, y - 8, puff_vx, -(40 + 55 * rng_unit()));
        }
        return;
    }
    // It keeps about half the speed of the drag, up to a limit: 1000 px/s sideways would give 520
    // and is cut to 480.
    vx = clamp_to(0.52f * drag_vx, -480, 480);
    vy = clamp_to(0.52f * drag_vy, -380, 380);
    if (std::fabs(vx) > 25) facing = vx < 0 ? -1.0f : 1.0f;
}

bool Penguin::family_active() const {
    return active || std::any_of(followers.begin(), followers.end(), [](const Penguin& chick) { return chick.active; });
}

void Penguin::rescale(float k) {
    // `speed` is left out because it is kept in unit px/s.
    for (float* length : {&x, &y, &vx, &vy, &grab_dx, &grab_dy, &drag_vx, &drag_vy, &drag_distance}) *length *= k;
    for (Penguin& chick : followers) chick.rescale(k);
}

void Penguin::shift_x(float dx) {
    x += dx;
    for (Penguin& chick : followers) chick.shift_x(dx);
}
