/*
 * Brings a thrown companion from its landing back to a quiet pose, and plays small idle motions
 * while it has nothing else to do. start_landing_tumble picks a style and fills tumble_left;
 * tumble counts that down and hands the frame to a routine chosen by species, which finishes with
 * get_up. fidget is the gate for the idle side: it stops, waits for, begins or plays a fidget, or
 * stirs a sleeper. Progress lives in the Pet between frames. Idle choices draw from fidget_rng,
 * while landings draw from rng.
 */
#include "base/num.h"
#include "config/weather.h"
#include "world/companions/beats.h"

#include <algorithm>
#include <array>
#include <cmath>

// How each species lands after a throw, and the little things that a companion does while it stands about.

namespace {

// Landing.

struct LandingStyle {
    Spread slide;  // px/s along the throw; none = `share` of the throw
    float share = 0;
    float vy = 0;
    float seconds = 0;
    Mood mood{};
    float squash = 0;
    SoundCue sound{};
    float puff_width = 0;  // none = no snow
    Spread puff_up{};
};

// By `Landing`.
constexpr std::array landing_styles{
    LandingStyle{{170, 250}, 0, 0, 1.6f, Mood::Laughing, 0.65f, SoundCue::Whoosh},
    LandingStyle{{}, 0, 0, 1.05f, Mood::Cheeky, 0.55f, SoundCue::Arpeggio},
    LandingStyle{{}, 0.25f, -135, 1.45f, Mood::Dizzy, 0.85f, SoundCue::Boop},
    LandingStyle{{165, 235}, 0, 0, 1.65f, Mood::Laughing, 0.9f, SoundCue::SealYip, 140, {50, 85}},
    LandingStyle{{}, 0.2f, 0, 1.15f, Mood::Startled, 0.95f, SoundCue::Pop, 150, {55, 90}},
};

void show(Pet& pet, PetAction action, Mood mood) {
    pet.action = action;
    pet.mood = mood;
}

// Ends a tumble. Stage, speed and overlay are cleared together, so that the next landing starts at
// stage 0 and no lean from this one stays behind.
void get_up(Pet& pet, PetAction action, Mood mood) {
    show(pet, action, mood);
    pet.tumble_stage = 0;
    pet.vx = 0;
    pet.beat_overlay = {};
}

// Takes off a share of the speed per frame. The floor at 0 keeps a long frame from reversing it: 5
// per second over 0.25 s would otherwise give a factor of -0.25. The position changes here only on
// the ground.
void slow_down(Pet& pet, float per_second, const PetSurroundings& around) {
    pet.vx *= std::max(1 - per_second * around.dt, 0.0f);
    if (around.standing) pet.x += pet.vx * around.dt;
}

// Counts as a hit only while the speed still points outwards, so a pet that has just been turned
// round at the edge does not bounce again. With a share of 0.75, -200 px/s becomes 150.
void bounce_off_edges(Pet& pet, float share, SoundCue sound, const PetSurroundings& around) {
    const bool hits = (pet.x <= pet_left_end && pet.vx < 0) || (pet.x >= around.right_end() && pet.vx > 0);
    if (!hits) return;
    pet.x = clamp_to(pet.x, pet_left_end, around.right_end());
    pet.vx *= -share;
    pet.facing = facing_to(0, pet.vx);
    around.cues.push_back(sound);
}

void spray_snow(Pet& pet, float per_second, const PetSurroundings& around) {
    // The rate becomes a chance per frame: 28 per second at 1/60 s is about 0.47. At most one bit
    // is made per call, and a slow pet draws no roll.
    if (std::fabs(pet.vx) <= 45 || per_second * around.dt <= roll(pet.rng)) return;
    // Mostly thrown backwards, against the way it faces, with a quarter of its own speed kept.
    const float vx = 0.25f * pet.vx - (25 + 55 * roll(pet.rng)) * pet.facing;
    const float vy = -(35 + 65 * roll(pet.rng));
    spawn_pet_effect(pet.weather, {pet.x - 6 * pet.facing, around.surface_y - 2}, {vx, vy}, around.particles);
}

void penguin_slides(Pet& pet, const PetSurroundings& around) {
    // Set before the pose is chosen, so the change from skid to slide shows in this same frame. A
    // tumble that began at 1.6 s skids for 0.16 s.
    if (pet.tumble_left <= 1.44f) pet.tumble_stage = 1;
    show(pet, pet.tumble_stage == 0 ? PetAction::Skid : PetAction::Sliding, Mood::Laughing);
    slow_down(pet, 1.35f, around);
    bounce_off_edges(pet, 0.75f, SoundCue::Boop, around);
    spray_snow(pet, 28, around);
    pet.anim_clock += 4 * around.dt;
    if (pet.tumble_left <= 0) get_up(pet, PetAction::Stand, Mood::Content);
}

// With two happy hops on the way.
void seal_slides(Pet& pet, const PetSurroundings& around) {
    // Raising the stage with each hop is what makes it happen once: stage 0 allows the first,
    // stage 1 the second, and stage 2 none.
    const auto hop = [&](float vy, float squash) {
        ++pet.tumble_stage;
        pet.vy = vy;
        pet.squash = squash;
        around.cues.push_back(SoundCue::Fling);
    };
    show(pet, pet.tumble_stage == 0 ? PetAction::Skid : PetAction::Sliding, Mood::Laughing);
    slow_down(pet, 1.15f, around);
    bounce_off_edges(pet, 0.78f, SoundCue::Fling, around);
    if (around.standing) spray_snow(pet, 26, around);
    if (pet.tumble_stage == 0 && pet.tumble_left <= 1.48f) {
        hop(-140, 0.65f);
        // The pose above was chosen while the stage was still 0, so it is put right for this
        // frame.
        pet.action = PetAction::Sliding;
    } else if (pet.tumble_stage == 1 && around.standing && pet.tumble_left > 0.55f && pet.tumble_left < 1.15f) {
        hop(-85, 0.45f);
    }
    pet.anim_clock += 5.2f * around.dt;
    if (pet.tumble_left <= 0) get_up(pet, PetAction::Stand, Mood::Content);
}

// On its feet, of course.
void kitten_poses(Pet& pet, const PetSurroundings& around) {
    pet.vx = 0;
    if (pet.tumble_left > 0.85f) {
        show(pet, PetAction::Skid, Mood::Cheeky);
    } else {
        // Stage 0 marks the first frame after the skid, so the star is asked for once. show_emote
        // may still put another emote in its place if a star was the last one.
        if (pet.tumble_stage == 0) pet.show_emote(EmoteKind::Star, 0, 1);
        pet.tumble_stage = 1;
        show(pet, PetAction::Stand, Mood::Cheeky);
        pet.beat_overlay = {.kind = PoseOverlayKind::Lean, .a = -0.12f, .b = 0.14f};
    }
    pet.anim_clock += 3 * around.dt;
    if (pet.tumble_left <= 0) get_up(pet, PetAction::Rest, Mood::Content);
}

void duckling_reels(Pet& pet, const PetSurroundings& around) {
    if (pet.tumble_left <= 1.25f) pet.tumble_stage = 1;
    show(pet, pet.tumble_stage == 0 ? PetAction::Skid : PetAction::Wobbling, Mood::Dizzy);
    slow_down(pet, 3.5f, around);
    pet.anim_clock += 10 * around.dt;
    if (pet.tumble_left > 0) return;
    // Cleared together with the tumble, so the dizziness does not outlast the reeling.
    pet.dizzy_left = 0;
    get_up(pet, PetAction::Rest, Mood::Content);
}

void others_skid(Pet& pet, const PetSurroundings& around) {
    // Two stages: a braking skid, then one jump when 0.83 s are left. The stage change keeps the
    // upward speed and the sound from being given again in later frames.
    if (pet.tumble_stage == 0) {
        show(pet, PetAction::Skid, Mood::Startled);
        slow_down(pet, 5, around);
        if (pet.tumble_left <= 0.83f) {
            pet.tumble_stage = 1;
            pet.vx = 0;
            pet.vy = -175;
            show(pet, PetAction::Hop, Mood::Laughing);
            pet.squash = 0.65f;
            around.cues.push_back(SoundCue::Pip);
        }
    } else {
        show(pet, PetAction::Hop, Mood::Laughing);
        pet.anim_clock += 10 * around.dt;
    }
    if (pet.tumble_left <= 0) get_up(pet, PetAction::Rest, Mood::Laughing);
}

// Small movements.

constexpr std::array<float, 9> fidget_seconds{1.4f, 1.45f, 1.35f, 1.75f, 2.1f, 1.3f, 1.0f, 1.45f, 1.25f};

// How likely each is, from `Glance` to `Spring`.
using Habits = std::array<float, 9>;
// Weights, not seconds. Each of the three rows adds up to 100, so a number reads as a percentage
// until choose_fidget strikes some out.
constexpr Habits calm_habits{12, 12, 16, 22, 3, 10, 5, 18, 2};
constexpr Habits lively_habits{14, 12, 5, 3, 16, 18, 10, 2, 20};
constexpr Habits curious_habits{16, 14, 8, 7, 10, 14, 14, 5, 12};

const Habits& habits_of(Species species) {
    switch (species) {
        case Species::Penguin:
        case Species::PolarBear:
        case Species::Hedgehog:
        case Species::HarpSeal:
            return calm_habits;
        case Species::Kitten:
        case Species::Duckling:
            return curious_habits;
        default:
            return lively_habits;
    }
}

float chance_of_fidget(Pet& pet) {
    // Forces the state to be odd, so a draw never starts from zero. Using this generator leaves
    // the sequence of pet.rng untouched.
    pet.fidget_rng |= 1;
    return roll(pet.fidget_rng);
}

// A weighted draw without the previous fidget, and without pacing where there is no room. The roll
// is scaled by the weights that remain: with calm habits and the 22 struck out, the sum is 78 and
// a roll of 0.5 gives 39. Taking off 12 and 12 leaves 15, which is within the next 16, so index 2
// wins.
FidgetKind choose_fidget(Pet& pet, bool may_pace) {
    Habits wishes = habits_of(pet.species);
    if (pet.last_fidget) wishes[static_cast<size_t>(*pet.last_fidget)] = 0;
    if (!may_pace) wishes[static_cast<size_t>(FidgetKind::Pace)] = 0;
    float choice = chance_of_fidget(pet);
    float sum = 0;
    for (const float wish : wishes) sum += wish;
    choice *= sum;
    // The index stops at the last entry, so a remainder left by rounding cannot run past the
    // table.
    size_t kind = 0;
    while (kind + 1 < wishes.size() && (wishes[kind] <= 0 || choice > wishes[kind])) choice -= wishes[kind++];
    pet.last_fidget = static_cast<FidgetKind>(kind);
    return *pet.last_fidget;
}

// Which way it paces, and how far.
void plan_pacing(Pet& pet, const PetSurroundings& around) {
    // Keeps 40 px clear at both ends. The lower limit stops the right end from falling left of the
    // left one in a narrow window.
    const float right = std::max(around.width - 40, 40.0f);
    if (pet.x < 88) {
        pet.fidget_dir = 1;
    } else if (pet.x > right - 48) {
        pet.fidget_dir = -1;
    } else {
        // Away from the ends it turns when little is free ahead, or else by a 0.35 chance. The
        // roll is drawn only if it can turn and has 24 px or more ahead.
        const bool turns = pet.can_turn && (pet.free_ahead < 24 || chance_of_fidget(pet) < 0.35f);
        pet.fidget_dir = turns ? -pet.facing : pet.facing;
    }
    const float room = pet.fidget_dir > 0 ? right - pet.x : pet.x - 40;
    // Between 20 and 48 px, cut to the room on the chosen side. At x = 350 in a width of 400 it
    // heads left with 310 px of room, so a roll of 0.5 gives 34 px.
    pet.fidget_walk_total = std::min(20 + 28 * chance_of_fidget(pet), std::max(room, 0.0f));
}

void begin_fidget(Pet& pet, const PetSurroundings& around) {
    const bool may_pace = around.width > 160 && (pet.free_ahead >= 36 || pet.can_turn);
    pet.fidget_kind = choose_fidget(pet, may_pace);
    pet.fidget_total = pet.fidget_left = fidget_seconds[static_cast<size_t>(pet.fidget_kind)];
    pet.fidget_wait = 4 + 5 * chance_of_fidget(pet);
    // A random side for the fidgets that lean or look to one. plan_pacing below replaces it, so it
    // has to come later.
    pet.fidget_dir = chance_of_fidget(pet) < 0.5f ? 1.0f : -1.0f;
    pet.fidget_sprung = false;
    const bool seated = pet.action == PetAction::Attend || pet.action == PetAction::LieAwake;
    // The opposite of the present posture, which LookAside then takes: a seated pet gets up,
    // another sits.
    pet.fidget_pose = seated ? PetAction::Stand : PetAction::Attend;
    pet.fidget_walk_total = 0;
    if (pet.fidget_kind == FidgetKind::Pace) plan_pacing(pet, around);
    pet.fidget_walk_left = pet.fidget_walk_total;
}

// How far a fidget has got.
struct FidgetMoment {
    float seconds = 0;
    float way = 0;    // 0..1
    float swell = 0;  // up from 0 and back
};

void lean(Pet& pet, float tilt, float forward, float down) {
    pet.fidget_overlay = {.kind = PoseOverlayKind::Lean, .a = tilt, .b = forward, .c = down};
}

void glance(Pet& pet, FidgetMoment now, const PetSurroundings& around) {
    const float ground = around.surface_y;
    const float head_y = pet.feet_y(ground) - companion_profile(pet.species).head_height;
    const Vec2 pointer = around.pointer;
    std::optional<Vec2> target;
    // A pointer near enough comes before the point of interest: less than 280 px to the side, and
    // between 240 px above the ground and 45 px below it.
    if (std::fabs(pointer.x - pet.x) < 280 && pointer.y > ground - 240 && pointer.y <= ground + 45) {
        target = pointer;
    } else if (pet.point_of_interest) {
        const float distance = std::fabs(*pet.point_of_interest - pet.x);
        // Closer than 12 px there is no clear side to look to, and beyond 340 px it is ignored.
        // With no target the glance goes to the random side.
        if (distance >= 12 && distance <= 340) target = Vec2{*pet.point_of_interest, ground - 20};
    }
    pet.mood = Mood::Curious;
    if (!target) {
        pet.fidget_look = {0.65f * pet.fidget_dir * now.swell, -0.35f * now.swell};
        lean(pet, 0.16f * pet.fidget_dir * now.swell, 0.07f * now.swell, -0.05f * now.swell);
        return;
    }
    const float side = facing_to(pet.x, target->x);
    const float turn = side == pet.facing ? 0.55f : -0.85f;  // or back over the shoulder
    // The height is measured from the head, and negative means up: a pointer 45 px above it gives
    // -0.5. The swell brings the look in and out without a jump.
    pet.fidget_look = {turn * pet.facing * now.swell, clamp_to((target->y - head_y) / 90, -0.6f, 0.35f) * now.swell};
    lean(pet, 0.16f * side * now.swell, 0.08f * now.swell, -0.06f * now.swell);
}

void stretch_a_little(Pet& pet, FidgetMoment now) {
    pet.mood = now.way > 0.25f && now.way < 0.72f ? Mood::Yawning : Mood::Content;
    const bool on_four_legs = build_of(pet.species) == PetBuild::FourLegged;
    // The last frame, with `way` at 1, goes past this branch on purpose of the reset below:
    // stop_fidget leaves stretch_amount alone once fidget_left is 0.
    if (on_four_legs && now.way < 1) {
        pet.action = PetAction::Stretching;
        pet.stretch_amount = 0.44f * now.swell;
        return;
    }
    pet.action = PetAction::Stand;
    pet.stretch_amount = 0;
    if (!on_four_legs) lean(pet, -0.18f * now.swell, 0.14f * now.swell, -0.14f * now.swell);
}

void pace(Pet& pet, const PetSurroundings& around) {
    // Of a 2 s fidget, the first 0.76 s go to the look back and 1.24 s to walking.
    const float walking = 0.62f * pet.fidget_total;  // s, after a look back
    const float right = std::max(around.width - 40, 40.0f);
    if (pet.fidget_left >= walking || pet.fidget_walk_left <= 0.5f) {
        // Also reached after the walk is done. Then fidget_left is below `walking`, `way` is
        // clamped to 0, and the pet just stands until the time is up.
        const float way = clamp_to((pet.fidget_left - walking) / std::max(pet.fidget_total - walking, 0.1f), 0, 1);
        const float swell = std::sin(pi * way);
        show(pet, PetAction::Stand, Mood::Curious);
        pet.fidget_look = {-0.8f * pet.facing * swell, -0.14f * swell};
        lean(pet, -0.14f * swell, -0.08f * swell, -0.04f * swell);
        return;
    }
    const float side = pet.fidget_dir;
    pet.facing = side;
    show(pet, PetAction::Walk, Mood::Neutral);
    if (pet.free_ahead < 24 || (side < 0 ? pet.x <= 40 : pet.x >= right)) {
        // Dropping the rest of the way sends the following frames into the standing branch above,
        // instead of trying the obstacle again.
        pet.fidget_walk_left = 0;
        pet.action = PetAction::Stand;
        return;
    }
    // The speed that covers the distance in the walking time, within limits: 34 px in 1.24 s is
    // about 27 px/s.
    pet.vx = clamp_to(pet.fidget_walk_total / std::max(walking, 0.2f), 18, 48) * side;
    const float before = pet.x;
    const bool blocked = advance_walk(pet, around.dt, false, false);
    pet.x = clamp_to(pet.x, pet_left_end, around.right_end());
    // Takes off what was really covered after the clamp, not what the speed promised.
    count_down(pet.fidget_walk_left, std::fabs(pet.x - before));
    if (!blocked) pet.anim_clock += 7.2f * around.dt;
    // stop_fidget no longer clears the speed once the time has run out, so the last step does.
    if (pet.fidget_left <= 0) pet.vx = 0;
}

// Watches a flake come down, then jumps for it.
void spring(Pet& pet, FidgetMoment now, const PetSurroundings& around) {
    constexpr float crouch = 0.45f;  // s
    pet.action = PetAction::LookUp;
    if (now.seconds < crouch) {
        const float way = now.seconds / crouch;
        pet.mood = Mood::Curious;
        pet.fidget_overlay = {.kind = PoseOverlayKind::ReachUp, .a = 0.55f * way + 0.25f};
        pet.fidget_look = {0.42f * pet.facing, -0.78f};
        const bool snows = traits_of(pet.weather).wintry;
        // The flake falls from 52 to 18 px above the marker's origin during the crouch, and is
        // gone when the jump begins.
        if (snows) pet.marker = Vec2{12 * pet.facing, 34 * way - 52};
        return;
    }
    pet.marker.reset();
    if (!pet.fidget_sprung && around.standing && pet.free_ahead >= 16) {
        pet.vy = -120 * clamp_to(companion_profile(pet.species).hop, 0.75f, 1.25f);
    }
    // Set even if the jump was not possible, so there is one try per fidget and no late leap. The
    // clamped hop gives an upward speed of 90 to 150.
    pet.fidget_sprung = true;
    const float way = clamp_to((now.seconds - crouch) / std::max(pet.fidget_total - crouch, 0.1f), 0, 1);
    const float swell = std::sin(pi * way);
    pet.mood = way < 0.65f ? Mood::Laughing : Mood::Content;
    lean(pet, -0.2f * swell, 0.1f * swell, -0.16f * swell);
    pet.fidget_look = {0.35f * pet.facing * swell, -0.45f * swell};
    pet.anim_clock += 5.5f * around.dt;
    if (pet.fidget_left <= 0 && around.standing) pet.action = PetAction::Stand;
}

void play_fidget(Pet& pet, const PetSurroundings& around) {
    count_down(pet.fidget_left, around.dt);
    const float dt = around.dt;
    const float seconds = pet.fidget_total - pet.fidget_left;
    const float way = clamp_to(seconds / pet.fidget_total, 0, 1);
    // Half a sine wave: 0 at both ends and 1 halfway. At 0.35 s of 1.4 s, `way` is 0.25 and the
    // swell about 0.71. Poses scaled by it begin and end at rest.
    const FidgetMoment now{seconds, way, std::max(std::sin(pi * way), 0.0f)};
    const float s = now.swell;
    const float side = pet.fidget_dir;
    // Fidgets stand still by default; pace sets its own speed again after this.
    pet.vx = 0;
    switch (pet.fidget_kind) {
        case FidgetKind::Glance:
            glance(pet, now, around);
            break;
        case FidgetKind::Sniff:
            show(pet, PetAction::Stand, Mood::Curious);
            pet.fidget_overlay = {.kind = PoseOverlayKind::Sniff};
            pet.fidget_look = {0.32f * pet.facing * s, 0.55f * s};
            pet.anim_clock += 4.2f * dt;
            break;
        case FidgetKind::Stretch:
            stretch_a_little(pet, now);
            break;
        case FidgetKind::LookAside: {
            const bool seated = pet.fidget_pose == PetAction::Attend;
            show(pet, pet.fidget_pose, seated ? Mood::Content : Mood::Neutral);
            pet.fidget_look = {0.24f * side * s, 0.14f * s};
            lean(pet, 0.07f * side * s, 0.04f * s, seated ? 0.08f * s : -0.08f * s);
            break;
        }
        case FidgetKind::Pace:
            pace(pet, around);
            break;
        case FidgetKind::Wiggle:
            pet.mood = Mood::Content;
            pet.anim_clock += 7.5f * dt;
            lean(pet, 0.09f * std::sin(9 * pet.fidget_left) * s, 0.04f * s, -0.04f * s);
            break;
        case FidgetKind::HeadShake: {
            // A full sine turn made positive: two swings to the same side, at a quarter and three
            // quarters of the time, with a return to rest between them.
            const float swing = std::fabs(std::sin(two_pi * way));
            pet.mood = Mood::Curious;
            lean(pet, 0.22f * side * swing, 0.03f * swing, -0.07f * swing);
            pet.fidget_look = {0.38f * side * swing, -0.22f * swing};
            break;
        }
        case FidgetKind::Yawn:
            pet.mood = s > 0.25f ? Mood::Yawning : Mood::Drowsy;
            lean(pet, -0.16f * s, -0.06f * s, -0.1f * s);
            break;
        case FidgetKind::Spring:
            spring(pet, now, around);
            break;
    }
}

// Alternates a wait of 5.5 to 10 s with a stir of 0.95 s. The wait stands still during a stir, so
// it measures the pause between two of them.
void stir_in_sleep(Pet& pet, const PetSurroundings& around) {
    constexpr float stirring = 0.95f;  // s
    if (pet.stir_left > 0) {
        count_down(pet.stir_left, around.dt);
        const float s = std::max(std::sin((1 - pet.stir_left / stirring) * pi), 0.0f);
        lean(pet, 0.14f * pet.stir_dir * s, 0.1f * s, 0.07f * s);
        pet.anim_clock += 2.4f * around.dt;
        return;
    }
    pet.stir_wait -= around.dt;
    if (pet.stir_wait > 0) return;
    pet.stir_left = stirring;
    pet.stir_wait = 5.5f + 4.5f * chance_of_fidget(pet);
    pet.stir_dir = chance_of_fidget(pet) < 0.5f ? 1.0f : -1.0f;
}

// In these beats it stands about now and then.
bool is_at_leisure(const Pet& pet) {
    const Beat beat = current_beat(pet);
    return beat == Beat::Wander || beat == Beat::Think || beat == Beat::Search;
}

bool is_on_its_way(const Pet& pet) {
    const Beat beat = current_beat(pet);
    // Wander counts as under way throughout, so fidget only runs its wait down there. Fidgets play
    // in Think, and in Search from 1.1 s on.
    return beat == Beat::Wander || (beat == Beat::Search && pet.beat_elapsed < 1.1f);
}

bool has_no_leisure(const Pet& pet) {
    return pet.carried || pet.busy() || pet.play || pet.ground_override || pet.climb || pet.engaged();
}

}  // namespace

void start_landing_tumble(Pet& pet, const PetSurroundings& around) {
    // The style goes by the profile's landing but tumble goes by species, so the two must agree:
    // the routines compare tumble_left with fixed times that suit the style's seconds.
    const LandingStyle& style = landing_styles[static_cast<size_t>(companion_profile(pet.species).landing)];
    const float speed = pet.throw_velocity.x;
    pet.expression_hold = 0;
    pet.dizzy_left = pet.species == Species::Duckling ? style.seconds : 0;
    pet.stunned_left = 0;
    pet.shake_off_left = 0;
    pet.tumble_stage = 0;
    pet.tumble_left = style.seconds;
    pet.action = PetAction::Skid;
    pet.mood = style.mood;
    pet.squash = style.squash;
    pet.vx = style.share * speed;
    pet.vy = style.vy;
    if (style.slide.low > 0) {
        // A nearly straight drop keeps the old facing, and the slide below then goes that way.
        if (std::fabs(speed) > 5) pet.facing = facing_to(0, speed);
        // With low 170 and more 250, throws of 50, 300 and 900 px/s slide at 170, 300 and 420.
        // This replaces the share set above, and needs the facing settled first.
        pet.vx = clamp_to(std::fabs(speed), style.slide.low, style.slide.low + style.slide.more) * pet.facing;
    }
    around.cues.push_back(style.sound);
    if (pet.species == Species::HarpSeal) around.cues.push_back(SoundCue::Whoosh);
    for (int i = 0; i < 6 && style.puff_width > 0; ++i) {
        const float vx = (roll(pet.rng) - 0.5f) * style.puff_width;
        const float vy = -(roll(pet.rng) * style.puff_up.more + style.puff_up.low);
        spawn_pet_effect(pet.weather, {pet.x, pet.y - 3}, {vx, vy}, around.particles);
    }
}

void tumble(Pet& pet, const PetSurroundings& around) {
    // Counted down before the routine runs, so the frame that reaches 0 is also the one that gets
    // the pet up.
    count_down(pet.tumble_left, around.dt);
    switch (pet.species) {
        case Species::Penguin:
            penguin_slides(pet, around);
            break;
        case Species::Kitten:
            kitten_poses(pet, around);
            break;
        case Species::Duckling:
            duckling_reels(pet, around);
            break;
        case Species::HarpSeal:
            seal_slides(pet, around);
            break;
        default:
            others_skid(pet, around);
    }
}

void Pet::stop_fidget() {
    // fidget calls this in every frame that leaves no time for fidgets, so speed, marker and
    // stretch are reset only if a fidget was really running. Without the check, a walking pet
    // would lose its speed each frame.
    if (fidget_left > 0) {
        if (fidget_kind == FidgetKind::Spring) marker.reset();
        if (fidget_kind == FidgetKind::Spring || fidget_kind == FidgetKind::Pace) vx = 0;
        if (fidget_kind == FidgetKind::Stretch) stretch_amount = 0;
    }
    fidget_left = 0;
    fidget_walk_left = 0;
    fidget_sprung = false;
    fidget_overlay = {};
    fidget_look = {};
}

void fidget(Pet& pet, const PetSurroundings& around, bool clock_ran) {
    // Both are written afresh by whatever plays in this frame, so nothing lingers when nothing
    // does.
    pet.fidget_overlay = {};
    pet.fidget_look = {};
    const bool awake_on_feet = around.dt > 0 && pet.stand_look_left <= 0;
    if (has_no_leisure(pet)) {
        pet.stop_fidget();
        pet.stir_left = 0;
        return;
    }
    if (pet.action == PetAction::Sleep && awake_on_feet && around.standing) {
        pet.stop_fidget();
        // Adds the slow idle rate only if the clock has not already run in this frame, which would
        // speed the animation up.
        if (!clock_ran) pet.anim_clock += 1.6f * around.dt;
        stir_in_sleep(pet, around);
        return;
    }
    pet.stir_left = 0;
    if (!awake_on_feet || !is_at_leisure(pet) || is_on_its_way(pet)) {
        pet.stop_fidget();
        // On the way the wait runs at half speed, so a fidget may be due soon after it stops.
        if (awake_on_feet && is_at_leisure(pet)) count_down(pet.fidget_wait, 0.5f * around.dt);
        return;
    }
    // Redraws a wait that sleep has partly used up, or one never set, so the next sleep starts
    // with a full pause.
    if (pet.stir_wait < 5.5f || pet.stir_wait > 10) pet.stir_wait = 5.5f + 4.5f * chance_of_fidget(pet);
    if (pet.fidget_left > 0) {
        // Losing the ground ends a fidget, except for Spring, which leaves it by its own jump.
        if (around.standing || pet.fidget_kind == FidgetKind::Spring) {
            play_fidget(pet, around);
        } else {
            pet.stop_fidget();
        }
        return;
    }
    // Relies on the order of PetAction: only actions before Walk count as standing about.
    // Otherwise the wait is held, not reset.
    if (!around.standing || pet.action >= PetAction::Walk || std::fabs(pet.vx) >= 1) return;
    if (!clock_ran) pet.anim_clock += 2.2f * around.dt;
    pet.fidget_wait -= around.dt;
    if (pet.fidget_wait <= 0) begin_fidget(pet, around);
}
