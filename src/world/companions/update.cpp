/*
 * Carries one companion through one frame. Pet::update gathers the inputs in PetSurroundings and
 * hands them to helpers that change the Pet itself. Timers, marks, blinking and snow run first,
 * even for a carried companion, which then hangs from the pointer and skips the rest. Otherwise it
 * finds its footing, hovers or falls, and act lets the first state that fits decide what it does.
 * The passes after that correct the result, so their order counts: the face comes before the gaze,
 * which reads the mood, and the screen edge before the check for blocked steps.
 */
#include "base/num.h"
#include "base/random.h"
#include "base/vectors.h"
#include "config/weather.h"
#include "world/companions/behaviour.h"
#include "world/companions/spacing.h"

#include <algorithm>
#include <cmath>
#include <limits>

// One frame in the life of a companion.

namespace {

// The listed timers lose one per second and stop at zero. Squash loses 3.5, so the 0.45 of a
// companion getting up in lie_knocked_over is gone in about 0.13 s.
void run_timers(Pet& pet, float dt) {
    count_down(pet.squash, 3.5f * dt);
    for (float* timer : {&pet.expression_hold, &pet.sweat, &pet.startle_cooldown, &pet.breath_left, &pet.dizzy_left,
                         &pet.interjection_cooldown, &pet.stunned_left, &pet.nap_block, &pet.icicle_cooldown,
                         &pet.climb_cooldown, &pet.turn_lock, &pet.stand_look_left}) {
        count_down(*timer, dt);
    }
    pet.clock += dt;
    pet.perch_time = pet.perch ? pet.perch_time + dt : 0;
    // Starts over after 64 whole turns: the number stays small enough for a float to be precise,
    // and a sine of it doesn't jump.
    pet.music_phase = std::fmod(pet.music_phase + 13 * dt, 64 * two_pi);
}

// What it shows ends by itself.
void run_marks(Pet& pet, float dt) {
    // Noted before the age below can end it, so the last emote is still known once emote_kind is
    // None.
    if (pet.emote_kind != EmoteKind::None) {
        pet.last_emote_kind = pet.emote_kind;
        pet.last_emote_variant = pet.emote_variant;
    }
    pet.emote_age += dt;
    if (pet.emote_age >= pet.emote_duration) pet.emote_kind = EmoteKind::None;
    if (pet.deferred_emote) {
        pet.deferred_emote->hold -= dt;
        if (pet.deferred_emote->hold <= 0) pet.deferred_emote.reset();
    }
    if (pet.bubble) {
        pet.bubble->age += dt;
        if (pet.bubble->age > 2.4f) pet.bubble.reset();
    }
    if (pet.beat_effect && pet.beat_effect->kind == BeatEffectKind::PuffBurst) {
        pet.beat_effect->elapsed += dt;
        if (pet.beat_effect->elapsed >= pet.beat_effect->length) pet.beat_effect.reset();
    }
}

// The countdown rests during a blink, so the gap counts from its end: 0.22 s one time in five,
// otherwise 2 to 5.5 s.
void blink(Pet& pet, float dt) {
    if (pet.blink_left > 0) {
        count_down(pet.blink_left, dt);
        return;
    }
    pet.blink_countdown -= dt;
    if (pet.blink_countdown > 0) return;
    pet.blink_left = 0.13f;
    // Now and then twice.
    pet.blink_countdown = roll(pet.rng) < 0.2f ? 0.22f : 2 + 3.5f * roll(pet.rng);
}

// Snow settles on its head until it shakes it off or rolls over.
void wear_snow(Pet& pet, const PetSurroundings& around) {
    if (pet.shake_off_left > 0) {
        count_down(pet.shake_off_left, around.dt);
        // At 60 frames a second the chance is 0.4 a frame, which makes about 13 flakes over the
        // 0.55 s of shaking.
        if (roll(pet.rng) >= 24 * around.dt) return;
        const float x = pet.x + 18 * (roll(pet.rng) - 0.5f);
        const float vx = 168 * (roll(pet.rng) - 0.5f);
        spawn_pet_effect(pet.weather, {x, pet.y - 42}, {vx, -(35 + 35 * roll(pet.rng))}, around.particles);
        return;
    }
    // During these beats rolling over doesn't take the snow off and new flakes don't add to it.
    const Beat beat = current_beat(pet);
    const bool plays_with_snow = pet.beat_started && (beat == Beat::AntlerSnowShake || beat == Beat::RunawaySnowball ||
                                                      beat == Beat::MorningRoutine);
    if (pet.action == PetAction::Roll && !plays_with_snow) count_down(pet.snow_on_head, 4 * around.dt);
    if (pet.play) return;
    if (pet.weather != WeatherEffect::Snow) {
        count_down(pet.snow_on_head, 0.5f * around.dt);
        return;
    }
    if (pet.action == PetAction::Sleep || pet.in_group_play || plays_with_snow) return;
    // From bare to 0.98 takes about 18 s of snowfall. The face is held for 0.6 s, slightly longer
    // than the shaking, and act treats the companion as held for that time.
    pet.snow_on_head = std::min(pet.snow_on_head + 0.055f * around.dt, 1.0f);
    if (pet.snow_on_head < 0.98f) return;
    pet.snow_on_head = 0;
    pet.shake_off_left = 0.55f;
    pet.held_expression = Mood::Content;
    pet.expression_hold = 0.6f;
}

// The scene alone says what it does.
void serve_scene(Pet& pet) {
    // Runs before act in each frame of a scene, so act finds no play, tumble or perch to go on
    // with. The puff stays because run_marks ends it by its length. Pose, mood and place aren't
    // touched.
    pet.clear_play();
    pet.in_group_play = false;
    pet.marker.reset();
    pet.play_overlay = pet.beat_overlay = {};
    if (pet.beat_effect && pet.beat_effect->kind != BeatEffectKind::PuffBurst) pet.beat_effect.reset();
    pet.beat_prop.reset();
    pet.interjected.reset();
    pet.resume.reset();
    pet.beat_started = pet.beat_counted = pet.interjecting = false;
    pet.was_resting = pet.flung = pet.hopping = false;
    pet.tumble_left = 0;
    pet.tumble_stage = 0;
    pet.red_dot_active = false;
    pet.perch.reset();
    pet.climb.reset();
    pet.climb_pause = 0;
}

// Somebody pushed it: it marks time that way.
void look_where_pushed(Pet& pet, float dt) {
    // It walks on the spot; stand_if_held_up lets that pass while stand_look_left runs. At a pace
    // of 1 the clock gains 7.5 a second, and a slow species still gets 4.5.
    pet.vx = 0;
    pet.facing = pet.stand_look_facing;
    pet.action = PetAction::Walk;
    pet.mood = Mood::Neutral;
    pet.anim_clock += std::max(companion_profile(pet.species).pace, 0.6f) * 7.5f * dt;
}

// None to hold still in: in mid-step, in mid-leap, or where its face doesn't show.
bool is_moving_pose(PetAction action) {
    return action == PetAction::Walk || action == PetAction::Hop || action == PetAction::Bound ||
           action == PetAction::Jiggle || action == PetAction::Digging;
}

// Waits where it is until it has calmed down.
void hold_still(Pet& pet, float dt) {
    pet.clear_play();
    pet.marker.reset();
    pet.beat_overlay = {};
    if (!pet.in_scene) pet.beat_effect.reset();
    pet.beat_prop.reset();
    const auto stay = [&](PetAction action, float clock_rate) {
        pet.action = action;
        pet.anim_clock += clock_rate * dt;
        pet.vx = 0;
    };
    // The order is a ranking: stunned, it lies with its clock stopped even if it is also in love
    // or dizzy. With just another expression held, a quiet pose stays as it was.
    if (pet.stunned_left > 0) {
        stay(PetAction::Sprawl, 0);
    } else if (pet.stand_look_left > 0) {
        look_where_pushed(pet, dt);
    } else if (pet.expression_hold > 0 && pet.held_expression == Mood::InLove) {
        const bool melts = pet.petting_time > 2.4f;
        stay(melts ? PetAction::Roll : PetAction::Hop, melts ? 7 : 6);
    } else if (pet.dizzy_left > 0) {
        stay(PetAction::Rest, 3);
    } else if (is_moving_pose(pet.action)) {
        stay(PetAction::Stand, 2.4f);
    }
}

// Reached when tumble_left has run out but the action is still Tumble. Here climb_pause is the
// time spent lying, and getting up also waits for footing, so it doesn't rise in mid-air.
void lie_knocked_over(Pet& pet, const PetSurroundings& around) {
    count_down(pet.climb_pause, around.dt);
    pet.anim_clock += 18 * around.dt;
    pet.mood = Mood::Startled;
    if (pet.climb_pause > 0 || !around.standing) return;
    pet.vx = 0;
    pet.action = PetAction::Rest;
    pet.mood = Mood::Neutral;
    pet.squash = 0.45f;
}

// Nothing and nobody holds it up.
bool is_eager(const Pet& pet) {
    const Beat beat = current_beat(pet);
    return beat == Beat::WelcomeBack || beat == Beat::MorningRoutine || beat == Beat::ChaseTreat;
}

void live_freely(Pet& pet, const PetSurroundings& around) {
    if (leave_window_top(pet, around)) return;
    // Reckoned once, before the story, while action and hop are read afresh at each try. The
    // second try catches a companion that the story has just set walking.
    const bool may_climb = !pet.interjected && !pet.ground_override && !pet.perch && pet.climb_cooldown <= 0;
    const auto climbs = [&] {
        return may_climb && pet.action == PetAction::Walk && !pet.hopping && start_climb(pet, around);
    };
    if (climbs()) return;
    if (pet.stand_look_left > 0 && !is_eager(pet)) {
        look_where_pushed(pet, around.dt);
        return;
    }
    act_out_story(pet, around);
    if (!climbs()) stay_on_window_top(pet, around);
}

// The first branch that fits wins: a fling or tumble outranks play, and play outranks the red dot
// and the story. A held expression or dizziness suspends those last three; once it has footing,
// hold_still also ends the play.
void act(Pet& pet, const PetSurroundings& around) {
    const bool held = pet.expression_hold > 0 || pet.dizzy_left > 0;
    const bool its_own_master = !pet.in_scene && !held;
    const bool on_wall = pet.action == PetAction::Climb || pet.action == PetAction::Perch;
    // A finished climb can leave its data and wall pose behind. Both go before the branches below,
    // or it would keep clinging to nothing.
    if (pet.climb && !is_climbing(pet)) {
        pet.climb.reset();
        pet.hopping = false;
        pet.climb_pause = 0;
        if (on_wall) pet.action = PetAction::Hop;
    }
    if (pet.flung) {
        pet.action = PetAction::Hop;
        pet.mood = Mood::Startled;
        pet.anim_clock += 14 * around.dt;
    } else if (pet.tumble_left > 0) {
        tumble(pet, around);
    } else if (pet.action == PetAction::Tumble && !pet.in_scene) {
        lie_knocked_over(pet, around);
    } else if (is_climbing(pet)) {
        climb(pet, around);
    } else if (pet.play && its_own_master) {
        play_step(pet, around);
    } else if (pet.in_group_play && its_own_master) {
        return;
    } else if (its_own_master && red_dot_in_reach(pet)) {
        chase_red_dot(pet, around);
    } else if (its_own_master && around.standing) {
        live_freely(pet, around);
    } else if (held && around.standing) {
        hold_still(pet, around.dt);
    } else if (!pet.in_scene) {
        if (pet.action == PetAction::Digging) pet.action = PetAction::Hop;  // its head comes along
        const float rate = pet.action == PetAction::Hop ? 10 : pet.action == PetAction::Bound ? 1.9f : 0;
        pet.anim_clock += rate * around.dt;
    }
}

// Whatever it does, it walks neither on the spot nor into somebody: it stands.
void stand_if_held_up(Pet& pet, const Pet& before, float dt) {
    constexpr float least_step = 0.05f;
    const bool passes = is_eager(pet) || pet.red_dot_active || pet.stand_look_left > 0 ||
                        pet.active_overlay().kind == PoseOverlayKind::Spin;
    if (pet.action != PetAction::Walk || pet.in_scene || pet.in_group_play || passes) return;
    // The copy was made before hover, fall and act, so this is the whole move of the frame,
    // including the clamp at the screen edge. Walking against the edge gives 0 and ends in Stand.
    const float way = pet.x - before.x;
    if (std::fabs(way) > least_step && has_way(before, way)) return;
    pet.x = before.x;
    pet.vx = 0;
    pet.action = PetAction::Stand;
    pet.anim_clock = before.anim_clock + 2.4f * dt;
}

void make_face(Pet& pet) {
    if (pet.stunned_left > 0) {
        pet.mood = Mood::Grumpy;
    } else if (pet.dizzy_left > 0) {
        pet.mood = Mood::Dizzy;
    } else if (pet.expression_hold > 0) {
        pet.mood = pet.held_expression;
    } else if (pet.shake_off_left > 0 && !pet.play && pet.tumble_left <= 0 && !pet.red_dot_active) {
        pet.mood = Mood::Content;
    }
}

Vec2 look_of_action(const Pet& pet) {
    const float f = pet.facing;
    switch (pet.action) {
        case PetAction::Sleep:
            return {0, 0.3f};
        case PetAction::Peer:
            return {0.4f * f, 0.9f};
        case PetAction::LookUp:
            if (pet.marker) return {clamp_to(pet.marker->x / 30, -1, 1), clamp_to(pet.marker->y / 30, -1, 1)};
            return {0.35f * f, -0.9f};
        case PetAction::Dangle:
            return {0, 0.8f};
        case PetAction::Skid:
            return {0.45f * f, 0.25f};
        case PetAction::Climb:
            return {0.45f * f, -0.75f};
        case PetAction::Perch:
            return {0.35f * f, 0.05f};
        case PetAction::Tumble:
            return {0, 0.65f};
        default:
            return {0.35f * f, 0.1f};
    }
}

bool has_eyes_for_pointer(const Pet& pet, float distance) {
    const bool free = pet.play ? pet.play->kind == SoloPlayKind::WatchPointer : !pet.in_group_play;
    // Without a pointer the distance is NaN, so the comparison below fails and it looks elsewhere.
    const float sight = pet.mood == Mood::InLove || pet.mood == Mood::Curious ? 600 : 260;
    switch (pet.action) {
        case PetAction::Sleep:
        case PetAction::Peer:
        case PetAction::LookUp:
        case PetAction::Skid:
            return false;
        default:
            // Relies on the order of PetAction: poses from Dangle on keep their own look.
            // look_around compares with Attend and LieAwake in the same way, so a new pose needs
            // its place in the enum chosen with care.
            return free && distance < sight && pet.action < PetAction::Dangle;
    }
}

void look_around(Pet& pet, const PetSurroundings& around) {
    const Vec2 head{pet.x, pet.y - companion_profile(pet.species).head_height};
    const auto toward = [&](Vec2 place) {
        // At 80 px the look is at its limit: a pointer 40 px to the right, level with the head,
        // gives {0.5, 0}.
        const Vec2 way = (place - head) * (1.0f / 80);
        return Vec2{clamp_to(way.x, -1, 1), clamp_to(way.y, -1, 1)};
    };
    Vec2 look = look_of_action(pet);
    if (pet.look_at) {
        look = toward(*pet.look_at);
    } else if (has_eyes_for_pointer(pet, length_of(around.pointer - head))) {
        look = toward(around.pointer);
        // Between its twisting jumps it keeps its direction, or each landing would show the other one for a frame.
        const bool turns = pet.action <= PetAction::Attend && !pet.in_scene && current_beat(pet) != Beat::Binky;
        // Within 26 px to either side it keeps its facing, or a pointer right above it would make
        // it flip to and fro.
        if (turns && std::fabs(around.pointer.x - pet.x) > 26) pet.facing = facing_to(pet.x, around.pointer.x);
    } else if (pet.action <= PetAction::LieAwake && !pet.in_scene) {
        look = look + pet.fidget_look;
        look = {clamp_to(look.x, -1, 1), clamp_to(look.y, -1, 1)};
    }
    // Covers about 13% of the remaining way at 60 frames a second. The cap keeps a frame longer
    // than 0.125 s from overshooting.
    pet.look = mix(pet.look, look, std::min(8 * around.dt, 1.0f));
}

void stay_on_screen(Pet& pet, const PetSurroundings& around) {
    const float right = around.right_end();
    if (pet.x >= pet_left_end && pet.x <= right) return;
    const bool at_right = pet.x > right;
    pet.x = at_right ? right : pet_left_end;
    pet.facing = at_right ? -1.0f : 1.0f;
    pet.vx = std::fabs(pet.vx) * pet.facing;
}

void begin_hole(Pet& pet, const PetSurroundings& around) {
    pet.dig_mark = DigMark{.x = pet.x, .ground_y = around.surface_y, .facing = pet.facing};
    const float back = 25 * pet.facing;
    for (int i = 0; i < 6; ++i) {
        const auto step = static_cast<float>(i);
        const auto size = static_cast<float>(i % 3);
        // The fan from about -60 to 60 is shifted by 25 against the facing: facing right, it runs
        // from -85 to 35. The first three chunks rise at 70, 108 and 146, the other three 9.5
        // faster.
        const Vec2 velocity{(step - 2.5f) * 145 / 6 - back, -(70 + 38 * size + (i < 3 ? 0.0f : 9.5f))};
        Particle chunk =
            make_burst_particle(pet.x + 3 * pet.facing, around.surface_y - 4, velocity.x, velocity.y, source_puff, 0);
        chunk.size = 2.4f + 0.85f * size;
        around.particles.push_back(chunk);
    }
}

void fade_hole(Pet& pet, float dt) {
    if (!pet.dig_mark) return;
    pet.dig_mark->fading = true;
    pet.dig_mark->fade += dt;
    if (pet.dig_mark->fade >= 1) pet.dig_mark.reset();
}

// While it digs in wintry weather, one mark follows its place and surface. Otherwise, or if its
// play has its own hole, the mark fades; digging again then begins a new hole instead of reviving
// the fading one.
void leave_hole(Pet& pet, const PetSurroundings& around) {
    const bool snow = traits_of(pet.weather).wintry;
    const bool has_own_hole = pet.play && pet.play->prop == PlayPropKind::SnowHole;
    if (pet.action != PetAction::Digging || !snow || has_own_hole) {
        fade_hole(pet, around.dt);
        return;
    }
    if (!pet.dig_mark || pet.dig_mark->fading) begin_hole(pet, around);
    pet.dig_mark->x = pet.x;
    pet.dig_mark->ground_y = around.surface_y;
    pet.dig_mark->age += around.dt;
}

}  // namespace

float roll(uint32_t& state) {
    return xorshift32_unit(state);
}

// Stops at exactly 0, which the tests for > 0 and <= 0 rely on. A NaN step would stick in the
// timer, so update turns a frame time that isn't finite into 0.
void count_down(float& timer, float dt) {
    timer = std::max(timer - dt, 0.0f);
}

void Pet::update(float frame_time, float world_width, float ground_y, std::span<const SurfaceSpan> windows,
                 Vec2 pointer, float pointer_speed, std::vector<Particle>& particles, std::vector<SoundCue>& cues) {
    if (!active) return;
    constexpr float nowhere = std::numeric_limits<float>::quiet_NaN();
    const bool has_pointer = std::isfinite(pointer.x) && std::isfinite(pointer.y);
    const float dt = std::isfinite(frame_time) ? std::max(frame_time, 0.0f) : 0.0f;
    PetSurroundings around{.dt = dt,
                           .width = world_width,
                           .ground_y = ground_y,
                           .windows = windows,
                           .pointer = has_pointer ? pointer : Vec2{nowhere, nowhere},
                           .pointer_speed = pointer_speed,
                           .particles = particles,
                           .cues = cues};
    // Written this way round it also catches NaN, which y <= 0 would let through.
    if (!(y > 0)) y = ground_y;
    if (species != species_seen) {
        species_seen = species;
        forget_story(*this);
    }
    run_timers(*this, dt);
    run_marks(*this, dt);
    blink(*this, dt);
    wear_snow(*this, around);
    if (carried) {
        hang_from_pointer(*this, around);
        fade_hole(*this, dt);
        return;
    }

    notice_pointer(*this, around);
    if (ground_override) around.ground_y = *ground_override;
    // With an empty list there is no window top for find_footing to offer.
    if (busy() || action == PetAction::Tumble) around.windows = {};
    find_footing(*this, around);
    // Taken after the footing but before the first move, so stand_if_held_up can take back the
    // steps of this frame.
    const Pet before = *this;
    const bool hovering = hover(*this, around);
    if (!hovering && !is_climbing(*this)) fall(*this, around);
    if (in_scene) {
        serve_scene(*this);
    } else {
        scene_overlay = {};
    }
    if (!hovering) act(*this, around);
    fidget(*this, around, anim_clock != before.anim_clock);
    // Wrapped only after fidget has compared the clocks, or the wrap itself could pass for a
    // change.
    anim_clock = wrap_phase(anim_clock);

    make_face(*this);
    look_around(*this, around);
    stay_on_screen(*this, around);
    stand_if_held_up(*this, before, dt);
    if (!in_scene) leave_hole(*this, around);
}
