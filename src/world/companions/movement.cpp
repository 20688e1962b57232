/*
 * Moves companions over the ground and over the tops and sides of windows. `find_footing` works
 * out the height of the surface and whether a companion stands on it, which `fall` needs before it
 * applies gravity. A climb starts in `start_climb` and is then stepped by `climb`: crouch and leap
 * if the window hangs too high, then up the side, a pause at the corner and a hop that `fall` ends
 * on the top. While perched, `ride_window` carries the companion along, and the two functions for
 * window tops keep it off the edge or lead it down. Heights grow downwards.
 */
#include "base/num.h"
#include "world/companions/behaviour.h"
#include "world/companions/fox.h"
#include "world/companions/spacing.h"

#include <algorithm>
#include <cmath>

// Where companions can stand, and how they get there.

namespace {

constexpr float gravity = 680;
constexpr float tolerance = 6;      // px beyond a window's edge that still hold it
constexpr float calm_move = 14;     // px a frame; a window that moves farther shakes it off
constexpr float paw_reach = 20;     // above its feet
constexpr float leap_wait = 0.45f;  // s that it gathers itself for one
constexpr PoseOverlay reared{PoseOverlayKind::Lean, 0, -0.8f, -0.3f, -1};  // up to where it leaps

bool is_over(const SurfaceSpan& window, float x, float beyond) {
    return x >= window.left - beyond && x <= window.right + beyond;
}

// The open part of a window's top without `margin` px at each end.
Span middle_part(const SurfaceSpan& window, float margin) {
    // An open part from 100 to 500 with a margin of 14 gives 114 to 486. One from 100 to 120 is
    // too narrow for that, and both ends meet at 110 rather than cross.
    const float centre = (window.open.x0 + window.open.x1) / 2;
    return {std::min(window.open.x0 + margin, centre), std::max(window.open.x1 - margin, centre)};
}

// By a nearer window, and more than a few steps away from where it could be seen.
bool is_hidden(const SurfaceSpan& window, float x) {
    constexpr float few_steps = 40;
    return window.is_covered() || x < window.open.x0 - few_steps || x > window.open.x1 + few_steps;
}

void stand_on(Pet& pet, const SurfaceSpan& window) {
    pet.y = window.top;
    pet.perch = window.handle;
    // The place of the window is noted too, because `ride_window` measures its next move from
    // there.
    pet.perch_left = window.left;
    pet.perch_top = window.top;
}

void be_dazed(Pet& pet, const PetSurroundings& around) {
    pet.stunned_left = 0.8f;
    pet.dizzy_left = 2.4f;
    pet.held_expression = Mood::Dizzy;
    pet.expression_hold = 1.8f;
    around.cues.push_back(SoundCue::Boop);
}

void land(Pet& pet, const PetSurroundings& around) {
    constexpr float safe_fall = 70;
    // Read before it is cleared, since the squash depends on it: up to 120 px/s there is none, at
    // 210 it is 0.5, from 420 on it is 1.
    const float speed = pet.vy;
    pet.vy = 0;
    if (speed > 120) pet.squash = clamp_to(speed / 420, 0.45f, 1);
    // The order matters: a hop was meant, so it ends calmly however deep it went; a throw ends in
    // a tumble; a plain fall dazes it after more than 70 px.
    if (pet.hopping) {
        pet.hopping = false;
        pet.vx = 0;
        pet.action = PetAction::Stand;
        pet.mood = Mood::Content;
        pet.squash = 0.45f;
    } else if (pet.flung) {
        start_landing_tumble(pet, around);
    } else if (pet.falling && pet.y - pet.release_y > safe_fall) {
        be_dazed(pet, around);
    }
    pet.flung = false;
    pet.falling = false;
}

void lose_window(Pet& pet, std::vector<Particle>& particles, std::vector<SoundCue>& cues) {
    // First, so that the values set below are the ones that stay.
    interrupt(pet);
    pet.shake_off_left = 0;
    pet.expression_hold = 0;
    pet.stunned_left = 0;
    pet.dizzy_left = 0;
    pet.falling = false;
    pet.action = PetAction::Tumble;
    pet.climb_pause = 0.65f;
    pet.sweat = 0.9f;
    pet.mood = Mood::Startled;
    pet.show_emote(EmoteKind::Exclaim, 0, 0.9f);
    cues.push_back(SoundCue::SlideWhistle);
    // Backwards, away from where it looks, and up by about 5 px before it falls.
    pet.vx = -28 * pet.facing;
    pet.vy = -85;
    pet.squash = 0.45f;
    pet.climb_cooldown = 6;
    for (const Vec2 velocity : {Vec2{-63, -65}, Vec2{-21, -100}, Vec2{21, -65}, Vec2{63, -100}}) {
        const Vec2 place{pet.x + velocity.x / 7, pet.y - 4};
        spawn_pet_effect(WeatherEffect::Snow, place, velocity, particles);
    }
}

// How far it has to leap until its paws reach the lower end of the window's side.
float way_to_side(const Pet& pet, const SurfaceSpan& window) {
    // Feet at 1000 put the paws at 980; a window that ends at 900 is then 80 px away. It is 0 when
    // the paws already reach the side.
    return std::max(pet.y - paw_reach - window.bottom, 0.0f);
}

float side_next_to(float x, const SurfaceSpan& window) {
    return std::fabs(x - window.left) <= std::fabs(x - window.right) ? window.left : window.right;
}

// By one of the nearer windows, which come first: whoever climbed there would hang in the midst of that one.
bool is_side_covered(std::span<const SurfaceSpan> windows, const SurfaceSpan& window, float side) {
    // `window` has to be an element of `windows`, as its address ends the search. The -2 narrows
    // the nearer window, so one that merely shares the edge doesn't cover it.
    return std::any_of(windows.data(), &window, [&](const SurfaceSpan& nearer) {
        return is_over(nearer, side, -2) && nearer.top < window.bottom && nearer.bottom > window.top;
    });
}

// Null when it can get onto none from here.
const SurfaceSpan* window_to_climb(const Pet& pet, const PetSurroundings& around) {
    constexpr float farthest_leap = 200;
    // Also the limit for the first find: a side 24 px away or more is out of reach, and each find
    // lowers the limit for the next.
    float nearest = 24;
    const SurfaceSpan* found = nullptr;
    for (const SurfaceSpan& window : around.windows) {
        // Comparisons with NaN are false, so such a window would slip through the size checks
        // below.
        const bool finite = std::isfinite(window.left) && std::isfinite(window.right) && std::isfinite(window.top);
        if (!finite || window.is_ice() || window.right - window.left < 40 || window.top < 48 ||
            window.top >= around.ground_y - 36) {
            continue;
        }
        const float side = side_next_to(pet.x, window);
        const float way = std::fabs(pet.x - side);
        if (way >= nearest || way_to_side(pet, window) > farthest_leap) continue;
        if (!window.is_open(side) || is_side_covered(around.windows, window, side)) continue;
        nearest = way;
        found = &window;
    }
    return found;
}

// Turns to the side of the window that is next to x.
void choose_side(Pet& pet, const SurfaceSpan& window, float x) {
    pet.climb = Climb{window.handle, side_next_to(x, window), window.top};
    // Faces the window: right at its left side, left at its right side. The comparison is exact
    // because `edge_x` is a copy of one of the two.
    pet.facing = pet.climb->edge_x == window.left ? 1.0f : -1.0f;
}

// Low on the ground, its eyes on what it will hold on to.
void gather_for_leap(Pet& pet, const PetSurroundings& around) {
    constexpr float swing = 8;  // px that it rises past its hold
    // Looked up anew in each frame, since the window may move while it crouches. If none is in
    // reach any more, it stands up again.
    const SurfaceSpan* window = window_to_climb(pet, around);
    if (!window) {
        pet.climb.reset();
        pet.look_at.reset();
        pet.beat_overlay = {};
        pet.action = PetAction::Stand;
        return;
    }
    choose_side(pet, *window, pet.x);
    pet.look_at = Vec2{pet.climb->edge_x, window->bottom};
    pet.anim_clock += 6.5f * around.dt;
    // Sinks from 0 to 0.55 while the wait runs from 0.45 s down to 0.
    pet.squash = 0.55f * (1 - pet.climb_pause / leap_wait);
    count_down(pet.climb_pause, around.dt);
    if (pet.climb_pause > 0) return;
    // The speed that gravity uses up over the way: for 80 px and the swing of 8 it is the root of
    // 2 * 680 * 88, about 346 px/s upwards.
    pet.vy = -std::sqrt(2 * gravity * (way_to_side(pet, *window) + swing));
    pet.action = PetAction::Hop;
    pet.anim_clock = 1;  // at full stretch
}

void rise(Pet& pet, float dt) {
    // Half a frame of gravity goes into the step, which gives the exact parabola for any frame
    // length. The leap thus reaches the height it was planned for.
    pet.y += (pet.vy + gravity * dt / 2) * dt;
    pet.vy += gravity * dt;
}

// In an arc that ends where its paws reach the window.
void leap_to_side(Pet& pet, const SurfaceSpan& window, const PetSurroundings& around) {
    // The time until the top of the arc, at 346 px/s about 0.51 s. The rest of the way is spread
    // over it; the lower limit avoids a division by zero and lets the last frame cover just what
    // is left.
    const float time_left = std::max(-pet.vy / gravity, around.dt);
    pet.x += (pet.climb->edge_x - pet.x) * around.dt / time_left;
    rise(pet, around.dt);
    pet.anim_clock += 0.8f * around.dt;
    // Usually still rising when it grabs the side; `climb_side` ends that swing.
    if (pet.vy < 0 && way_to_side(pet, window) > 0) return;
    pet.action = PetAction::Climb;
    pet.beat_overlay = {};
}

// Up the side of the window.
void climb_side(Pet& pet, const SurfaceSpan& window, const PetSurroundings& around) {
    const Climb& side = *pet.climb;
    pet.mood = Mood::Curious;
    // Limited to 1, so that a long frame ends on the edge and not beyond it.
    pet.x += (side.edge_x - pet.x) * std::min(12 * around.dt, 1.0f);
    pet.look_at = Vec2{side.edge_x + 18 * pet.facing, side.top};
    if (pet.vy != 0) {
        // It has caught hold and still swings.
        rise(pet, around.dt);
        // Above 0 once it swings back below its hold. It is lifted by that much, the paws stay at
        // the lower end of the side, and the climb proper can begin.
        const float sunk = way_to_side(pet, window);
        pet.y -= sunk;
        if (sunk > 0) pet.vy = 0;
        return;
    }
    pet.anim_clock += 11 * around.dt;

    const float height = std::max(around.ground_y - side.top, 0.0f);
    // Between about 86 and 155 px/s by species. Above 320 px the whole height takes at most 2.2 s,
    // so 1100 px are climbed at 500 px/s or more.
    float speed = 115 * clamp_to(companion_profile(pet.species).pace, 0.75f, 1.35f);
    if (height > 320) speed = std::max(speed, height / 2.2f);
    pet.y -= speed * around.dt;
    if (pet.y > side.top) return;

    pet.y = side.top;
    pet.x = side.edge_x;
    pet.action = PetAction::Perch;
    // It sits at the corner for this long before `climb` calls `hop_onto`.
    pet.climb_pause = 0.65f;
    pet.mood = Mood::Laughing;
    pet.look_at.reset();
    pet.show_emote(roll(pet.rng) < 0.5f ? EmoteKind::Heart : EmoteKind::Question, 0, 0.85f);
    around.cues.push_back(SoundCue::Pip);
}

// From the edge onto the window's top.
void hop_onto(Pet& pet, const SurfaceSpan& window, const PetSurroundings& around) {
    const float low = window.left + 18;
    const float high = std::max(window.right - 18, low);
    // From a window of 100 to 500 and a roll of 0.5 come 41 px, so it aims at 141 from the left
    // side.
    const float inward = 26 + roll(pet.rng) * std::min(0.35f * (high - low), 30.0f);
    const float wanted = pet.facing > 0 ? window.left + inward : window.right - inward;
    const float spot = high - low <= 1 ? (window.left + window.right) / 2 : clamp_to(wanted, low, high);
    // Ends the climb, so `fall` moves it from here; the perch is set when it lands.
    pet.climb.reset();
    pet.climb_pause = 0;
    pet.climb_cooldown = 14;
    pet.hopping = true;
    pet.falling = false;
    pet.vy = -170;
    // At 170 px/s upwards, gravity of 680 brings it back to the same height after 2 * 170 / 680 =
    // 0.5 s.
    pet.vx = 2 * (spot - pet.x);  // in the air for half a second
    pet.action = PetAction::Hop;
    pet.mood = Mood::Laughing;
    around.cues.push_back(SoundCue::SnowThump);
}

void jump_down(Pet& pet, float side, const PetSurroundings& around) {
    pet.facing = side;
    // Without this the window would still count as its footing.
    pet.perch.reset();
    pet.perch_time = 0;
    pet.climb_cooldown = 34;
    pet.vy = -165;
    // Back at the height of the top after about 0.49 s, it is some 27 px farther out. It starts at
    // most 22 px from the end of the open part, so it clears that.
    pet.vx = 55 * side;
    pet.falling = false;
    pet.action = PetAction::Hop;
    pet.mood = Mood::Content;
    around.cues.push_back(SoundCue::Whoosh);
}

}  // namespace

float PetSurroundings::right_end() const {
    // Leaves the same room as on the left; on a very narrow screen both ends meet.
    return std::max(width - pet_left_end, pet_left_end);
}

const SurfaceSpan* find_window(std::span<const SurfaceSpan> windows, WindowHandle handle) {
    const auto found = std::find_if(windows.begin(), windows.end(),
                                    [&](const SurfaceSpan& window) { return window.handle == handle; });
    return found == windows.end() ? nullptr : &*found;
}

void find_footing(const Pet& pet, PetSurroundings& around) {
    const SurfaceSpan* window = pet.perch ? find_window(around.windows, *pet.perch) : nullptr;
    // A perch whose window is gone, or that it has left by more than the tolerance, gives the
    // ground as footing.
    around.surface_y = window && is_over(*window, pet.x, tolerance) ? window->top : around.ground_y;
    around.standing = std::fabs(pet.y - around.surface_y) < 1.5f && pet.vy == 0;
}

void fall(Pet& pet, const PetSurroundings& around) {
    if (around.standing) {
        // Thrown but already at rest on the surface: the landing is still due, as it clears
        // `flung`.
        if (pet.flung) land(pet, around);
        return;
    }
    const float before = pet.y;
    pet.vy += gravity * around.dt;
    pet.y = std::max(pet.y + pet.vy * around.dt, 1.0f);  // 0 would mean the ground
    pet.x += pet.vx * around.dt;
    // Holds when this step crossed the top: with a top of 500, from 498 to 503 counts, from 505 to
    // 510 doesn't. The window it perches on holds over its full width, others where they are open.
    const auto caught = std::find_if(around.windows.begin(), around.windows.end(), [&](const SurfaceSpan& window) {
        const bool holds = pet.perch == window.handle ? is_over(window, pet.x, 0) : window.is_open(pet.x);
        return holds && window.top > 0 && pet.y >= window.top && before <= window.top + 4;
    });
    // Moving upwards it passes through a top, which a hop from the corner needs.
    if (pet.vy > 0 && caught != around.windows.end()) {
        stand_on(pet, *caught);
        land(pet, around);
    } else if (pet.vy >= 0 && pet.y >= around.ground_y) {  // a hop onto a sled rises past it first
        pet.y = around.ground_y;
        pet.perch.reset();
        pet.perch_time = 0;
        land(pet, around);
    }
}

void Pet::ride_window(std::span<const SurfaceSpan> windows, std::vector<Particle>& particles,
                      std::vector<SoundCue>& cues) {
    if (!active || carried || !perch) return;
    const SurfaceSpan* window = find_window(windows, *perch);
    // Compared with the place noted last: 10 px are followed, 20 px shake it off. A window that
    // shrinks from the right keeps its left edge and is caught by the check of x below.
    const bool moves_calmly =
        window && std::fabs(window->left - perch_left) <= calm_move && std::fabs(window->top - perch_top) <= calm_move;
    // A height of 0 would mean the ground.
    if (!moves_calmly || window->top <= 0 || !is_over(*window, x, tolerance)) {
        lose_window(*this, particles, cues);
        return;
    }
    x += window->left - perch_left;
    y += window->top - perch_top;
    perch_left = window->left;
    perch_top = window->top;
}

bool is_climbing(const Pet& pet) {
    // `climb` dereferences `pet.climb`, so this has to hold before it is called.
    if (!pet.climb || pet.busy() || pet.reacting()) return false;
    switch (pet.action) {
        case PetAction::Crouch:
        case PetAction::Hop:
        case PetAction::Climb:
        case PetAction::Perch:
            return true;
        default:
            return false;
    }
}

bool start_climb(Pet& pet, const PetSurroundings& around) {
    const SurfaceSpan* window = pet.night ? nullptr : window_to_climb(pet, around);
    if (!window) return false;
    // A side that reaches down to its paws is climbed at once; a higher one needs the crouch and
    // the leap first.
    const bool leaps = way_to_side(pet, *window) > 0;
    choose_side(pet, *window, pet.x);
    pet.vx = pet.vy = 0;
    pet.hopping = false;
    pet.climb_pause = leaps ? leap_wait : 0;
    pet.action = leaps ? PetAction::Crouch : PetAction::Climb;
    pet.mood = Mood::Curious;
    pet.beat_overlay = leaps ? reared : PoseOverlay{};
    pet.beat_effect.reset();
    pet.beat_prop.reset();
    pet.look_at = Vec2{pet.climb->edge_x + 16 * pet.facing, pet.climb->top};
    return true;
}

void climb(Pet& pet, const PetSurroundings& around) {
    // Still on the ground, it has no hold to lose, and `gather_for_leap` picks the window itself.
    if (pet.action == PetAction::Crouch) {
        gather_for_leap(pet, around);
        return;
    }
    const SurfaceSpan* window = find_window(around.windows, pet.climb->window);
    // On the way up it may be far below the side. Once it no longer rises, more than 14 px short
    // means that the leap has missed.
    if (!window || window->top <= 0 || (pet.vy >= 0 && way_to_side(pet, *window) > calm_move)) {
        lose_window(pet, around.particles, around.cues);
        return;
    }
    // The window may have moved, and it along.
    const Climb before = *pet.climb;
    // Measured from the old edge and not from the companion, which keeps it on the same side of a
    // window that moves.
    choose_side(pet, *window, before.edge_x);
    const Vec2 moved{pet.climb->edge_x - before.edge_x, pet.climb->top - before.top};
    if (std::fabs(moved.x) > calm_move || std::fabs(moved.y) > calm_move) {
        lose_window(pet, around.particles, around.cues);
        return;
    }
    // The leap steers for the new edge anyway, so it isn't shifted by the move as a climber is.
    if (pet.action == PetAction::Hop) {
        leap_to_side(pet, *window, around);
        return;
    }
    pet.x += moved.x;
    if (pet.action == PetAction::Climb) {
        climb_side(pet, *window, around);
        return;
    }
    pet.vx = pet.vy = 0;
    pet.x = pet.climb->edge_x;
    pet.y = window->top;
    pet.mood = Mood::Laughing;
    pet.anim_clock += 6 * around.dt;
    count_down(pet.climb_pause, around.dt);
    if (pet.climb_pause <= 0) hop_onto(pet, *window, around);
}

// True when it has moved the companion in this frame, false when it stays as it is. One that
// chases a treat is left alone.
bool leave_window_top(Pet& pet, const PetSurroundings& around) {
    constexpr float visit = 12;  // s, and until it has done what it does
    const SurfaceSpan* window = pet.perch ? find_window(around.windows, *pet.perch) : nullptr;
    if (!window || current_beat(pet) == Beat::ChaseTreat) return false;
    // A hidden companion goes at once; otherwise the visit has to be over and the current beat
    // must not have started.
    if (!is_hidden(*window, pet.x) && (pet.perch_time < visit || pet.beat_started)) return false;
    // Beyond an edge of the screen there is no way down.
    const bool way_left = window->open.x0 > pet_left_end;
    const bool way_right = window->open.x1 < around.right_end();
    if (!way_left && !way_right) return false;

    const Span top = middle_part(*window, 14);
    // The nearer end wins if there is a way down: with a top from 214 to 586 it goes left from
    // 300, unless that side is blocked.
    const bool nearer_left = pet.x - top.x0 <= top.x1 - pet.x;
    const float side = way_left && (nearer_left || !way_right) ? -1.0f : 1.0f;
    const bool at_edge = side < 0 ? pet.x <= top.x0 + 8 : pet.x >= top.x1 - 8;
    if (!at_edge && !has_way(pet, side)) return false;

    restart_story(pet);
    pet.beat_overlay = {};
    pet.beat_effect.reset();
    pet.beat_prop.reset();
    pet.look_at.reset();
    pet.stand_look_left = 0;
    if (at_edge) {
        jump_down(pet, side, around);
        return true;
    }
    pet.facing = side;
    // A pace of 1 gives 75 px/s, and a slow species still does 65.
    pet.vx = std::max(std::max(companion_profile(pet.species).pace, 0.8f) * 75, 65.0f) * side;
    pet.x += pet.vx * around.dt;
    pet.action = PetAction::Walk;
    pet.mood = Mood::Content;
    pet.anim_clock += 9.5f * around.dt;
    return true;
}

void stay_on_window_top(Pet& pet, const PetSurroundings& around) {
    const SurfaceSpan* window = pet.perch ? find_window(around.windows, *pet.perch) : nullptr;
    // A part behind another window is left to `leave_window_top`.
    if (!window || !window->is_open(pet.x)) return;
    const Span top = middle_part(*window, 18);
    if (pet.x >= top.x0 && pet.x <= top.x1) return;
    const float side = pet.x < top.x0 ? -1.0f : 1.0f;
    // What it runs after lies down there.
    if (pet.interjected && pet.interjected->beat == Beat::ChaseTreat && !window->is_open(pet.beat_target_x)) {
        jump_down(pet, side, around);
        return;
    }
    // Pushed back at 160 px/s at most, about 5 px in a frame of 0.03 s, so that it doesn't jump.
    const float step = 160 * around.dt;
    pet.x += clamp_to((side < 0 ? top.x0 : top.x1) - pet.x, -step, step);
    if (pet.action == PetAction::Walk && !has_way(pet, -side)) {  // or it would turn to and fro
        pet.vx = 0;
        pet.action = PetAction::Stand;
        return;
    }
    pet.facing = pet.beat_start_facing = -side;  // who rolls goes on rolling that way
    // The speed stays and points inwards now, or the next step would carry it out again.
    pet.vx = std::fabs(pet.vx) * pet.facing;
}

// True when it has come to a stand for want of room. With 20 px or more ahead it walks at full
// speed; `as_it_is` keeps the action even when it is blocked.
bool advance_walk(Pet& pet, float dt, bool may_turn, bool as_it_is) {
    if (pet.free_ahead >= 20) {
        pet.x += pet.vx * dt;
        return false;
    }
    if (may_turn && pet.free_ahead <= 10 && pet.turn_lock <= 0 && pet.can_turn) {
        pet.facing = -pet.facing;
        pet.vx = std::fabs(pet.vx) * pet.facing;
        // Keeps it from turning back at once.
        pet.turn_lock = 1.4f;
        // The old value was for the other direction, so it must not slow the first step back.
        pet.free_ahead = 1000;
        pet.x += pet.vx * dt;
        return false;
    }
    // 15 px ahead give three quarters of the speed; below 4 px the share is under 0.2 and it
    // stops.
    const float share = clamp_to(pet.free_ahead / 20, 0, 1);
    pet.x += pet.vx * share * dt;
    if (as_it_is || share >= 0.2f) return false;
    pet.action = PetAction::Stand;
    return true;
}

bool walk_to_step(Pet& pet, float x, float speed, float dt) {
    const float way = x - pet.x;
    // Near enough to be put exactly on the spot, with true as the sign of arrival.
    if (std::fabs(way) < 4) {
        pet.vx = 0;
        pet.x = x;
        pet.action = PetAction::Stand;
        return true;
    }
    pet.facing = facing_to(pet.x, x);
    pet.anim_clock += clamp_to(speed / 50, 0.8f, 2.6f) * 7.8f * dt;
    // Limited to the rest of the way, so a long frame can't overshoot and make it turn round.
    pet.x += std::min(speed * dt, std::fabs(way)) * pet.facing;
    pet.action = PetAction::Walk;
    return false;
}

bool Fox::walk_to_step(float target_x, float speed, float ground_y, float dt) {
    // Set in each step, also on arrival, so the fox follows a ground that changes under it.
    y = ground_y;
    const float way = target_x - x;
    if (std::fabs(way) < 5) {
        leg_phase = 0;
        x = target_x;
        state = FoxState::Idle;
        return true;
    }
    facing = facing_to(x, target_x);
    // The legs keep up with the speed between 45 and 100 px/s; outside that range their rate stays
    // at 9 or 20.
    leg_phase = wrap_phase(leg_phase + clamp_to(speed / 5, 9, 20) * dt);
    x += std::min(speed * dt, std::fabs(way)) * facing;
    state = FoxState::Wander;
    return false;
}
