/*
 * Moves the yeti frame by frame: he strolls, now and then chooses something to do, meets the fox,
 * a fishing spot or a campfire, and falls back to strolling. Yeti::update wraps him in a YetiStep,
 * which moves bubbles and snowballs first, even while he is away, and then runs the clocks, the
 * action of his mode, the movement and the pose. That order matters, since each part reads what
 * the earlier ones have set. Most actions change only the mode and its time; pose then sees that
 * pose_mode differs and starts a blend. Contacts with the fox go back to the caller as YetiHits,
 * while puffs and sounds are added to the caller's lists.
 */
#include "world/visitors/yeti.h"

#include "base/num.h"
#include "base/random.h"
#include "world/poses/yeti_pose.h"
#include "world/strip.h"

#include <algorithm>
#include <cmath>

namespace {

using enum YetiMode;

constexpr size_t most_snowballs = 12;
constexpr size_t most_bubbles = 8;
// Holds back only the puffs of his steps; bursts and chips are added regardless.
constexpr size_t enough_particles = 900;
// Used for the aim in throw_snowball and for the flight in fly_snowballs. With two different
// values the balls would miss.
constexpr float ball_gravity = 662.4f;
constexpr float gravity = 782;
constexpr float wall = 48;    // distance that he keeps to the ends of his monitor
constexpr float beyond = 75;  // so far outside of it he is gone

float toward(float from, float to) {
    // Equal places give 1, never 0, because walking multiplies by the direction.
    return to < from ? -1.0f : 1.0f;
}

void throw_puffs(std::vector<Particle>& particles, int count, Vec2 from, Vec2 least, Vec2 range) {
    for (int i = 0; i < count; ++i) {
        // Speeds run from least to least + range. With least -85 and range 170 the puffs spread
        // evenly from -85 to 85.
        const float vx = least.x + range.x * rng_unit();
        particles.push_back(make_burst_particle(from.x, from.y, vx, least.y + range.y * rng_unit(), source_puff, 0));
    }
}

void add_bubble_at(Yeti& yeti, Vec2 place, YetiBubbleKind kind, bool follow) {
    // When the list is full the new bubble is dropped, not the oldest one.
    if (yeti.bubbles.size() >= most_bubbles) return;
    yeti.bubbles.push_back({.x = place.x, .y = place.y, .kind = kind, .follow = follow});
}

// From what he shows now to the pose of his mode.
void begin_blend(Yeti& yeti, float seconds) {
    // The pose shown last may itself be halfway through a blend. Starting from it avoids a jump.
    // Only a yeti that has not been shown yet needs a computed one.
    yeti.prev_pose = yeti.pose ? yeti.pose : yeti_pose(yeti);
    yeti.pose_blend = 0;
    yeti.blend_duration = seconds;
    yeti.pose_mode = yeti.mode;
}

Vec2 over_his_head(const Yeti& yeti, float ground_y) {
    const YetiPose shown = shown_yeti_pose(yeti);
    const Vec2 feet{yeti.x, feet_at(yeti.y, ground_y)};
    const float side = shown.facing < 0 ? -1.0f : 1.0f;
    return feet + (shown.joints[Head] + Vec2{17 * side, -16}) * yeti_unit;
}

void turn_to(Yeti& yeti, YetiMode mode, float seconds, float blend_seconds) {
    // Has to come before the mode changes, because without a stored pose it computes one from the
    // old mode.
    begin_blend(yeti, blend_seconds);
    // With both set, neither update nor pose takes this for an unhandled change and starts the
    // blend again.
    yeti.mode = yeti.pose_mode = mode;
    yeti.mode_left = seconds;
}

float time_to_change(YetiMode mode) {
    switch (mode) {
        case Knocked:
        case Tumble:
            return 0.16f;
        case WarmAtCampfire:
        case SnowAngel:
        case Rest:
            return 0.34f;
        default:
            return 0.26f;
    }
}

// Two of his modes have a second pose: he throws what he has wound up for, and he stands still before the fox.
bool second_pose(const Yeti& yeti) {
    // These poses change while the mode stays the same, so the comparison of modes in pose can't
    // notice them.
    return yeti.mode == SnowballPlay ? yeti.throw_pause > 0 : yeti.mode == Approach && std::fabs(yeti.vx) <= 10;
}

// What he meets on his way, in his frame.
struct YetiStep {
    Yeti& yeti;
    float dt;
    float width;  // of the monitor
    float ground_y;
    float fox_x;
    bool fox_present;
    float campfire_x;
    bool campfire_present;
    FishingSpot& spot;
    std::vector<Particle>& particles;
    std::vector<SoundCue>& cues;
    YetiHits hits{};
    // This and the next field are read from yeti when the step is built, before any action can
    // turn him. Therefore yeti must stay declared above them.
    float faced = yeti.facing;  // before this step
    bool had_second_pose = second_pose(yeti);

    // His snowballs.
    void move_bubbles();
    void roll_ball();
    void fly_snowballs();
    void hit_fox();
    void throw_snowball(float target_x);

    // His modes.
    void run_clocks();
    void act();
    void stroll();
    void choose();
    bool take_fish();
    void approach();
    void dash();
    void lie_dazed();
    void chase();
    void play_with_snowballs();
    void warm_up();
    bool in_campfire() const { return campfire_present && std::fabs(yeti.x - campfire_x) < 66; }
    float place_at_fire() const;
    void idle();
    void move();
    void step_in_snow();
    void stay_on_monitor();
    void pose();

    bool expired() const { return yeti.mode_left <= 0; }
    float middle() const { return width / 2; }
    // Leaves pose_mode alone, so the blend begins in pose at the end of the same step.
    void enter(YetiMode mode, float seconds) {
        yeti.mode = mode;
        yeti.mode_left = seconds;
    }
    // Goes where he faces, so facing has to be set first. A speed of 0 stops him while his phase
    // runs on.
    void walk(float speed, float pace) {
        yeti.vx = yeti.facing * speed;
        yeti.phase = wrap_phase(yeti.phase + pace * dt);
    }
    void wonder(YetiBubbleKind kind) {
        const Vec2 place = over_his_head(yeti, ground_y);
        yeti.add_bubble(place.x, place.y, kind);
    }
};

void YetiStep::move_bubbles() {
    constexpr float rise = 24;
    for (YetiBubble& bubble : yeti.bubbles) {
        bubble.age += dt;
        bubble.y -= rise * dt;
    }
    std::erase_if(yeti.bubbles, [](const YetiBubble& bubble) { return bubble.age >= bubble.life; });
}

void YetiStep::hit_fox() {
    hits.fox_hit = true;
    add_bubble_at(yeti, {fox_x, ground_y - 44}, YetiBubbleKind::Alarm, false);
}

void YetiStep::roll_ball() {
    if (!yeti.ball_rolling) return;
    yeti.ball_x += yeti.ball_vx * dt;
    yeti.ball_y = ground_y;
    yeti.ball_radius = std::min(yeti.ball_radius + 3.2f * dt, 27.0f);
    // The angle is the way divided by the radius. The floor of 8 keeps a ball that starts with
    // radius 0 from dividing by zero.
    yeti.ball_spin = wrap_phase(yeti.ball_spin + yeti.ball_vx * dt / std::max(yeti.ball_radius, 8.0f));
    // A bigger ball reaches farther: with a radius of 20 it touches the fox from less than 34
    // away.
    const bool at_fox = fox_present && std::fabs(yeti.ball_x - fox_x) < 14 + yeti.ball_radius;
    if (!at_fox && yeti.ball_x >= -40 && yeti.ball_x <= width + 40) return;
    yeti.ball_rolling = false;
    cues.push_back(SoundCue::Pop);
    throw_puffs(particles, 14, {yeti.ball_x, ground_y - 0.6f * yeti.ball_radius}, {-130, -180}, {260, 140});
    if (at_fox) hit_fox();
}

void YetiStep::fly_snowballs() {
    // Backwards, because a removed ball is replaced by the last one. That one has already moved in
    // this step, while a forward loop would skip it.
    for (size_t i = yeti.snowballs.size(); i-- > 0;) {
        YetiSnowball& ball = yeti.snowballs[i];
        ball.vy += ball_gravity * dt;
        ball.x += ball.vx * dt;
        ball.y += ball.vy * dt;
        // A ball hits only the one it was thrown at; a yeti who is leaving can't be hit any more.
        const bool at_yeti = !ball.at_fox && yeti.active && yeti.mode != Leave && std::fabs(ball.x - yeti.x) < 28 &&
                             std::fabs(ball.y - (yeti.y - 28)) < 30;
        const bool at_fox =
            fox_present && ball.at_fox && std::fabs(ball.x - fox_x) < 24 && std::fabs(ball.y - (ground_y - 18)) < 26;
        if (!at_yeti && !at_fox && ball.y < ground_y) continue;
        // Taken before the next line, which overwrites the slot that ball refers to.
        const Vec2 place{ball.x, std::min(ball.y, ground_y - 2)};
        ball = yeti.snowballs.back();
        yeti.snowballs.pop_back();
        cues.push_back(SoundCue::Pop);
        throw_puffs(particles, 8, place, {-85, -130}, {170, 100});
        if (at_yeti) {
            yeti.knock(particles, cues);
        } else if (at_fox) {
            hit_fox();
        }
    }
}

// In an arc that comes down at the height of a fox.
void YetiStep::throw_snowball(float target_x) {
    if (yeti.snowballs.size() >= most_snowballs) return;
    const Vec2 hand{yeti.x + 14 * yeti.facing, yeti.y - 22};
    const Vec2 way = Vec2{target_x, ground_y - 18} - hand;
    // The time follows from the distance at 320 per second, within limits. From 304 on it stays at
    // 0.95, so farther throws are faster instead of longer.
    const float flight = clamp_to(std::fabs(way.x) / 320, 0.35f, 0.95f);
    yeti.snowballs.push_back({.x = hand.x,
                              .y = hand.y,
                              .vx = way.x / flight,
                              .vy = way.y / flight - ball_gravity / 2 * flight,
                              .at_fox = true});
}

float mouth_opening(YetiMode mode) {
    switch (mode) {
        case Approach:
            return 0.25f;
        case Dash:
        case Chase:
        case Laugh:
        case Tumble:
            return 0.9f;
        case Knocked:
            return 1;
        case Juggle:
            return 0.28f;
        case Wave:
            return 0.38f;
        default:
            return 0;
    }
}

void YetiStep::run_clocks() {
    // Written this way round it catches NaN as well as zero and negative values.
    if (!(yeti.y > 0)) yeti.y = ground_y;
    yeti.mode_left -= dt;
    yeti.hit_cooldown = std::max(yeti.hit_cooldown - dt, 0.0f);
    yeti.throw_pause = std::max(yeti.throw_pause - dt, 0.0f);
    yeti.sag = std::max(yeti.sag - 3.4f * dt, 0.0f);
    // One number for two clocks: above 0 it is what remains of a blink, below 0 the wait for the
    // next, 2.2 to 4.8 seconds. A fresh yeti starts at 0 and so blinks in his first step.
    if (yeti.blink > 0) {
        yeti.blink -= dt;
        if (yeti.blink <= 0) yeti.blink = -(2.2f + 2.6f * rng_unit());
    } else {
        yeti.blink += dt;
        if (yeti.blink >= 0) yeti.blink = 0.14f;
    }
    // The share is capped at 1, so a long frame can't carry the mouth past its target.
    yeti.mouth_open += (mouth_opening(yeti.mode) - yeti.mouth_open) * std::min(10 * dt, 1.0f);
}

void YetiStep::act() {
    switch (yeti.mode) {
        case Stroll:
            return stroll();
        case Approach:
            return approach();
        case Dash:
            return dash();
        case Knocked:
            return lie_dazed();
        case Chase:
            return chase();
        case SnowballPlay:
            return play_with_snowballs();
        case WarmAtCampfire:
            return warm_up();
        case Leave:
            // His time doesn't count here; stay_on_monitor ends this mode once he is far enough
            // outside.
            return walk(100, 6.8f);
        default:
            return idle();
    }
}

void YetiStep::stroll() {
    walk(100, 6.8f);
    // The fish comes first, since taking it changes the mode and a choice would undo that. In the
    // campfire he walks on with his time run out, and chooses as soon as he is through.
    if (!take_fish() && expired() && !in_campfire()) choose();
}

// Somebody else's fish, out of the hole in the ice.
bool YetiStep::take_fish() {
    if (!spot.active || !spot.ready || spot.taken || !(std::fabs(yeti.x - spot.x) < 38)) return false;
    // Both flags change together, so the same fish can't be taken in the next step again.
    spot.ready = false;
    spot.taken = true;
    yeti.carry = YetiCarry::Fish;
    enter(Dash, 5);
    // Off to the side with more room.
    yeti.facing = yeti.x < middle() ? 1.0f : -1.0f;
    wonder(YetiBubbleKind::Blue);
    cues.push_back(SoundCue::Pip);
    return true;
}

void YetiStep::choose() {
    // One number for all the branches. With fox and fire the shares are 24, 12, 16, 16, 10, 8, 7
    // and 7 percent. Whoever is absent leaves his share to the next branch that applies, so
    // without both he waves in 52 percent.
    const float choice = rng_unit();
    if (fox_present && choice < 0.24f) {
        yeti.start_approach(fox_x);
    } else if (campfire_present && choice < 0.36f) {
        enter(WarmAtCampfire, 5);
        yeti.warm = 0;
    } else if (choice < 0.52f) {
        enter(Wave, 2.2f);
        yeti.phase = 0;
    } else if (choice < 0.68f) {
        enter(Juggle, 4.2f);
    } else if (choice < 0.78f) {
        enter(SnowAngel, 3.8f);
    } else if (choice < 0.86f) {
        wonder(YetiBubbleKind::Alarm);
        enter(Tumble, 2.4f);
        yeti.hop_time = 0;
        // A small hop to begin with, about 12 high under his gravity; move brings him down.
        yeti.vy = -140;
    } else if (choice < 0.93f) {
        enter(Laugh, 3.2f);
    } else {
        yeti.start_snowball_play();
    }
}

// Up to the fox; one snowball, and away.
void YetiStep::approach() {
    const float target = fox_present ? fox_x : middle();
    yeti.facing = toward(yeti.x, target);
    // Walking and winding up share the 2.6 seconds from start_approach. Less 0.55 for the throw,
    // he can cover about 148, so a fox that stands more than about 290 away gets no snowball.
    if (std::fabs(target - yeti.x) > 140) {
        walk(72, 4.5f);
    } else {
        yeti.vx = 0;
        yeti.windup_time += dt;
        if (yeti.windup_time >= 0.55f) {
            throw_snowball(target);
            yeti.windup_time = 0;
            yeti.throw_pause = 0.32f;
            // Turned only after the throw, because the hand is on the side that he faces. The dash
            // then leads away from the fox.
            yeti.facing = -yeti.facing;
            return enter(Dash, 4.8f);
        }
    }
    if (expired()) enter(Stroll, 3);
}

void YetiStep::dash() {
    walk(215, 13);
    // Running into the fox knocks him over, not the fox. The knock also makes him drop what he
    // carries.
    if (fox_present && std::fabs(fox_x - yeti.x) < 26 && yeti.hit_cooldown <= 0) {
        yeti.knock(particles, cues);
    } else if (expired()) {
        enter(Stroll, 3);
        yeti.carry = YetiCarry::Nothing;
    }
}

void YetiStep::lie_dazed() {
    // He slides on backwards from the knock and slows down. The floor of 0 keeps a long frame from
    // reversing him.
    yeti.vx *= std::max(0.0f, 1 - 2.5f * dt);
    yeti.phase = wrap_phase(yeti.phase + 9.5f * dt);
    if (!expired()) return;
    if (fox_present) {
        enter(Chase, 4.2f);
    } else {
        enter(Stroll, 3);
    }
}

// Without a fox the chase ends in the middle.
void YetiStep::chase() {
    const float target = fox_present ? fox_x : middle();
    yeti.facing = toward(yeti.x, target);
    walk(225, 13.5f);
    if (std::fabs(target - yeti.x) < 28) {
        enter(Stroll, 3.6f);
        // Turned away, or the stroll would lead him straight through the fox.
        yeti.facing = -yeti.facing;
        if (!fox_present) return;
        cues.push_back(SoundCue::Pip);
        hits.fox_caught = true;
    } else if (expired()) {
        enter(Stroll, 3.2f);
    }
}

void YetiStep::play_with_snowballs() {
    // The sine makes him sway to both sides, at most 48 fast, whichever way he faces.
    yeti.vx = 48 * std::sin(yeti.phase / 2);
    yeti.phase = wrap_phase(yeti.phase + 6 * dt);
    // The wind-up waits for the pause, so throws are about 0.42 + 1.15 = 1.57 seconds apart.
    if (yeti.throw_pause <= 0) yeti.windup_time += dt;
    if (yeti.windup_time >= 1.15f) {
        yeti.windup_time = 0;
        yeti.throw_pause = 0.42f;
        // Without a fox he aims somewhere in the middle three fifths of the monitor.
        const float target = fox_present ? fox_x : (0.2f + 0.6f * rng_unit()) * width;
        yeti.facing = toward(yeti.x, target);
        throw_snowball(target);
    }
    if (expired() || in_campfire()) enter(Stroll, 3.5f);
}

float YetiStep::place_at_fire() const {
    const float margin = std::min(0.25f * width, 68.0f);
    // Space for the icons is kept only if more than 120 remains beside it.
    const bool beside_icons = yeti.icon_reserve > 0 && 120 + yeti.icon_reserve < width;
    const float low = beside_icons ? std::max(52 + yeti.icon_reserve, margin) : margin;
    const float high = width - margin;
    const float side = campfire_x > yeti.x ? -78.0f : 78.0f;
    // First the side he comes from, so that he needn't cross the fire. With the fire at 500 and
    // him at 300 he tries 422, then 578. Both are 78 away, outside the 66 that in_campfire counts
    // as being in it.
    for (const float place : {campfire_x + side, campfire_x - side}) {
        if (place >= low && place <= high) return place;
    }
    // Neither side fits. The upper limit is raised to low if needed, to keep the range valid.
    return clamp_to(campfire_x + side, low, std::max(high, low));
}

void YetiStep::warm_up() {
    if (!campfire_present) return enter(Stroll, 3.5f);
    const float place = place_at_fire();
    // The tolerance lets him arrive: a step of 0.03 seconds covers about 3, so he doesn't run to
    // and fro across the place.
    if (std::fabs(place - yeti.x) > 3.5f) {
        yeti.facing = toward(yeti.x, place);
        walk(102, 7);
        yeti.warm = std::max(yeti.warm - 4 * dt, 0.0f);
    } else {
        yeti.x = place;
        yeti.facing = toward(place, campfire_x);
        // Sets his speed to 0, or move would push him off the place again.
        walk(0, 2.8f);
        yeti.warm = std::min(yeti.warm + 3.8f * dt, 1.0f);
    }
    if (expired()) enter(Stroll, 3.5f);
}

void YetiStep::idle() {
    const bool lively = yeti.mode == Laugh || yeti.mode == Juggle;
    const bool calm = yeti.mode == Rest || yeti.mode == Tumble;
    walk(0, lively ? 10.0f : calm ? 4.5f : 7.5f);
    if (yeti.mode == Tumble) yeti.hop_time = std::min(yeti.hop_time + dt, 2.4f);
    if (!expired()) return;
    // After waving or resting he never rests, so two rests can't follow each other directly.
    const bool tired = yeti.mode != Wave && yeti.mode != Rest && rng_unit() < 0.25f;
    if (tired) {
        enter(Rest, 4.8f);
    } else {
        enter(Stroll, 3.5f);
    }
}

void YetiStep::move() {
    const float before = yeti.y;
    yeti.x += yeti.vx * dt;
    yeti.vy += gravity * dt;
    yeti.y += yeti.vy * dt;
    if (yeti.y >= ground_y) {
        // Only for a real fall. Gravity gives him some speed in every step on the ground too,
        // about 23 in 0.03 seconds, and he would sag all the time.
        if (before < ground_y - 2 && yeti.vy > 80) yeti.sag = 0.65f;
        yeti.y = ground_y;
        yeti.vy = 0;
    }
    // After the landing, because only a yeti on the ground leaves steps.
    step_in_snow();
    const bool walks = std::fabs(yeti.vx) > 20;
    const float sinking = walks ? 2.8f * std::fabs(std::cos(yeti.phase - 0.65f)) : 0.0f;
    yeti.head_sink += (sinking - yeti.head_sink) * std::min(14 * dt, 1.0f);
    stay_on_monitor();
}

// Each of his steps shakes him a little.
void YetiStep::step_in_snow() {
    if (!(std::fabs(yeti.vx) > 25) || !(std::fabs(yeti.y - ground_y) < 2)) return;
    // The sign changes twice in each turn of the phase, once for each foot. Strolling at 6.8 per
    // second gives about two steps a second.
    const float sign = std::sin(yeti.phase) < 0 ? -1.0f : 1.0f;
    if (sign == yeti.step_sign) return;
    yeti.step_sign = sign;
    yeti.sag = std::max(yeti.sag, 0.24f);
    // Comes after the sag, so he still shakes when there is no room for more puffs.
    if (particles.size() >= enough_particles) return;
    const float vx = -yeti.facing * (18 + 30 * rng_unit());
    throw_puffs(particles, 1, {yeti.x - 4 * yeti.facing, ground_y - 2}, {vx, -38}, {0, 22});
}

void YetiStep::stay_on_monitor() {
    // On his way out the walls don't hold him; he may walk until he is 75 outside.
    if (yeti.mode == Leave) {
        if (yeti.x >= -beyond && yeti.x <= width + beyond) return;
        yeti.active = false;
        yeti.vx = 0;
        yeti.mode = Stroll;
        return;
    }
    // On a monitor narrower than 96 both walls fall together at 48, and the range stays valid.
    const float right = std::max(width - wall, wall);
    if (yeti.x <= wall) {
        yeti.facing = 1;
    } else if (yeti.x >= right) {
        yeti.facing = -1;
    }
    yeti.x = clamp_to(yeti.x, wall, right);
}

void YetiStep::pose() {
    const bool throws = yeti.mode == SnowballPlay && yeti.throw_pause > 0;
    if (yeti.mode != yeti.pose_mode) {
        // A change of mode goes first, with its own time. A turn or a second pose is noticed only
        // within the same mode.
        begin_blend(yeti, time_to_change(yeti.mode));
    } else if (yeti.facing != faced || second_pose(yeti) != had_second_pose) {
        begin_blend(yeti, throws ? 0.14f : 0.26f);
    }
    // The minimum of 0.05 keeps a blend without duration from dividing by zero.
    yeti.pose_blend = std::min(yeti.pose_blend + dt / std::max(yeti.blend_duration, 0.05f), 1.0f);
    // Kept for the next step, as the start of whatever blend comes then.
    yeti.pose = shown_yeti_pose(yeti);
}

}  // namespace

void Yeti::enter(float width, float ground_y) {
    // Saved from the reset below, so what is in the air doesn't vanish. Everything else returns to
    // its default, the rolling ball and icon_reserve included, so a reserve set before this call
    // is lost.
    std::vector<YetiSnowball> flying = std::move(snowballs);
    std::vector<YetiBubble> thoughts = std::move(bubbles);
    *this = {};
    snowballs = std::move(flying);
    bubbles = std::move(thoughts);
    active = true;
    const bool from_left = rng_unit() < 0.5f;
    x = from_left ? wall : width - wall;
    y = ground_y;
    facing = from_left ? 1.0f : -1.0f;
    // Both at once, since there is no earlier pose to blend from.
    mode = pose_mode = Wave;
    mode_left = 1.9f;
}

void Yeti::start_approach(float target_x) {
    if (!active) return;
    turn_to(*this, Approach, 2.6f, 0.24f);
    windup_time = 0;
    facing = toward(x, target_x);
}

// The first throw soon follows.
void Yeti::start_snowball_play() {
    if (!active) return;
    turn_to(*this, SnowballPlay, 5.5f, 0.24f);
    // Of the 1.15 for a throw only 0.55 remain. With 1.57 between throws he throws at about 0.55,
    // 2.12, 3.69 and 5.26, four times in his 5.5 seconds.
    windup_time = 0.6f;
    throw_pause = 0;
}

YetiHits Yeti::update(float dt, float width, float ground_y, float fox_x, bool fox_present, float campfire_x,
                      bool campfire_present, FishingSpot& spot, std::vector<Particle>& particles,
                      std::vector<SoundCue>& cues) {
    YetiStep step{*this, dt, width, ground_y, fox_x, fox_present, campfire_x, campfire_present, spot, particles, cues};
    // Catches a mode that was set from outside since the last step, before this step changes it
    // again.
    if (mode != pose_mode) begin_blend(*this, 0.24f);
    step.move_bubbles();
    step.roll_ball();
    step.fly_snowballs();
    // Balls and bubbles have moved by now, so they finish their way after he has gone.
    if (!active) return step.hits;

    step.run_clocks();
    step.act();
    step.move();
    step.pose();
    return step.hits;
}

void Yeti::knock(std::vector<Particle>& particles, std::vector<SoundCue>& cues) {
    if (mode == Leave) return;
    turn_to(*this, Knocked, 1.65f, 0.18f);
    // As long as he lies there. Dash checks it before the fox can knock him over again.
    hit_cooldown = 1.65f;
    sag = 0.85f;
    mouth_open = 1;
    // Backwards from where he faces, with a bounce of about 10 upwards.
    vx = -55 * facing;
    vy = -125;
    carry = YetiCarry::Nothing;
    const Vec2 place = over_his_head(*this, y);
    add_bubble(place.x, place.y, YetiBubbleKind::Orange);
    cues.push_back(SoundCue::Boop);
    for (int i = 0; i < 10; ++i) {
        const float chip_vx = 180 * rng_unit() - 90;
        particles.push_back(spawn_chip(x, y - 26, chip_vx, 100 * rng_unit() - 120));
    }
}

void Yeti::add_bubble(float bubble_x, float bubble_y, YetiBubbleKind kind) {
    // These go with him, unlike the alarm over a fox that was hit, which stays in its place.
    add_bubble_at(*this, {bubble_x, bubble_y}, kind, true);
}

void Yeti::rescale(float k) {
    // Speeds grow with the places: with k = 2, a place of 300 and a speed of 100 become 600 and
    // 200.
    for (float* length : {&x, &y, &vx, &vy, &ball_x, &ball_y, &ball_vx}) *length *= k;
    for (YetiSnowball& ball : snowballs) {
        for (float* length : {&ball.x, &ball.y, &ball.vx, &ball.vy}) *length *= k;
    }
    for (YetiBubble& bubble : bubbles) {
        bubble.x *= k;
        bubble.y *= k;
    }
}

void Yeti::shift_x(float dx) {
    // Speeds and poses don't depend on where he stands, so only the places move.
    x += dx;
    ball_x += dx;
    for (YetiSnowball& ball : snowballs) ball.x += dx;
    for (YetiBubble& bubble : bubbles) bubble.x += dx;
}
