#include "base/num.h"
#include "base/vectors.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <array>
#include <cmath>

// Two build a snowman. Its head falls off and rolls away; they catch it and put it back.

namespace {

constexpr Gait gait;
constexpr float base_radius = 16;
constexpr float chest_radius = 11;
constexpr float head_radius = 7;
constexpr float chest_height = 38;  // of its middle above the ground
constexpr float neck_height = 53;   // likewise of the head's
constexpr float push_reach = 16;    // from the head to the one who pushes it

// What makes a snowman of three balls, and who hops to put it on.
struct Part {
    float time;
    float a_hop;
    float b_hop;
    Vec2 place;  // from the ground under the snowman, towards b
    SoundCue cue;
};
constexpr std::array<Part, 4> parts{{
    {0.38f, -130, 0, {4, -53}, SoundCue::SnowThump},       // nose
    {1.28f, 0, -130, {16, -42}, SoundCue::SnowThump},      // arms
    {2.15f, 0, -145, {0, -55}, SoundCue::SnowThump},       // eyes
    {2.95f, -120, -120, {0, -50.5f}, SoundCue::Arpeggio},  // mouth
}};
constexpr size_t arms = 1;
constexpr size_t eyes = 2;
constexpr uint8_t whole_face = 3;

struct SnowmanTeam final : StagedScene<SnowmanTeam> {
    float width = 0;    // of the stage
    float dir = 1;      // from a to b
    float centre = 0;   // of the snowman
    float a_start = 0;  // where their balls were when the way began
    float b_start = 0;
    Vec2 head_start;
    float head_roll = 0;
    float away = 1;  // where the head rolls to

    SnowmanTeam(size_t a, size_t b, float a_x, float b_x, float stage_width);

    void prepare(Moment& now);
    void take_places(Moment& now);
    void roll_first_ball(Moment& now);
    void roll_both_balls(Moment& now);
    void lift_chest(Moment& now);
    void make_head(Moment& now);
    void toss_head(Moment& now);
    void decorate(Moment& now);
    void admire(Moment& now);
    void watch_head_fall(Moment& now);
    void chase_head(Moment& now);
    void catch_head(Moment& now);
    void get_round_head(Moment& now);
    void roll_head_back(Moment& now);
    void put_head_back(Moment& now);
    void celebrate(Moment& now);
    static const Stage stages[];

    uint32_t head_tag() const { return tag + 2; }
    float on_stage(float x, float margin) const { return clamp_to(x, margin, width - margin); }
    void begin_ball(Moment& now, float x, float facing, uint32_t ball_tag) const;
    void roll(Moment& now, Pet& pet, uint32_t ball_tag, Span way, Span radius, float facing) const;
    void wait(Moment& now, Pet& pet, Mood mood, float pace) const;
    void go_to(Moment& now, Pet& pet, float distance, float speed, float pace = 2.4f) const;
    bool head_flies_up(Moment& now, float time, float end) const;
    void follow_head(Moment& now, Pet& pet, float x, float speed, float pace) const;
    void make_way(Moment& now, float head_x) const;
    void sparkle(Moment& now, Vec2 place) const;
};

const SnowmanTeam::Stage SnowmanTeam::stages[] = {
    &SnowmanTeam::take_places,    &SnowmanTeam::roll_first_ball, &SnowmanTeam::roll_both_balls,
    &SnowmanTeam::lift_chest,     &SnowmanTeam::make_head,       &SnowmanTeam::toss_head,
    &SnowmanTeam::decorate,       &SnowmanTeam::admire,          &SnowmanTeam::watch_head_fall,
    &SnowmanTeam::chase_head,     &SnowmanTeam::catch_head,      &SnowmanTeam::get_round_head,
    &SnowmanTeam::roll_head_back, &SnowmanTeam::put_head_back,   &SnowmanTeam::celebrate,
};

void put(Prop& ball, Vec2 place) {
    ball.x = place.x;
    ball.y = place.y;
}

// In a bow from one place to another, `way` from 0 to 1.
void toss(Prop& ball, Vec2 from, Vec2 to, float way) {
    const float share = clamp_to(way, 0, 1);
    put(ball, mix(from, to, share) - Vec2{0, 26 * std::sin(pi * share)});
    ball.grounded = false;
}

void hold(Prop& ball, float ground_y) {
    ball.pinned = ball.grounded = true;
    ball.vx = ball.vy = 0;
    ball.y = ground_y - ball.traits().height;
}

SnowmanTeam::SnowmanTeam(size_t a, size_t b, float a_x, float b_x, float stage_width)
    : StagedScene(a, b), width(std::max(stage_width, 360.0f)), dir(a_x <= b_x ? 1.0f : -1.0f) {
    centre = on_stage((a_x + b_x) / 2, 160);
}

void SnowmanTeam::begin_ball(Moment& now, float x, float facing, uint32_t ball_tag) const {
    constexpr float radius = 4;
    const stage::Track track{{x, now.ground_y}, {x, now.ground_y}};
    Prop& ball = add_prop(now.props, stage::SnowmanBall{.radius = radius, .side = facing, .track = track}, x,
                          now.ground_y - radius, ball_tag);
    ball.pinned = ball.grounded = true;
}

// Two seconds of pushing a ball that grows.
void SnowmanTeam::roll(Moment& now, Pet& pet, uint32_t ball_tag, Span way, Span radius, float facing) const {
    Prop* prop = now.find(ball_tag);
    if (!prop) return;
    auto& ball = prop->as<stage::SnowmanBall>();
    const float share = clamp_to(t / 2, 0, 1);
    const float x = way.x0 + (way.x1 - way.x0) * share;
    ball.radius = radius.x0 + (radius.x1 - radius.x0) * share;
    ball.roll += (x - prop->x) / std::max(ball.radius, 3.5f);
    if (ball.track) ball.track->to.x = x;
    put(*prop, {x, now.ground_y - ball.radius});

    pet.facing = facing;
    pet.x = x - (12 + ball.radius) * facing;
    pet.look_at = Vec2{prop->x, prop->y};
    now.pose(pet, PetAction::Walk, Mood::Content, 9.5f);
    if (chance(now.context, 8)) {
        spawn_scene_puffs(now.context, x - 0.5f * ball.radius * facing, now.ground_y - 2, -45 * facing, 1);
    }
}

// Beside the snowman, until a hop is over.
void SnowmanTeam::wait(Moment& now, Pet& pet, Mood mood, float pace) const {
    now.pose(pet, on_line(pet, now.ground_y) ? PetAction::Rest : PetAction::Hop, mood, pace);
    face(pet, centre);
}

void SnowmanTeam::go_to(Moment& now, Pet& pet, float distance, float speed, float pace) const {
    if (!on_line(pet, now.ground_y) || walk_to(pet, centre + distance, speed, gait, now.dt)) {
        wait(now, pet, pet.mood, pace);
    }
}

void SnowmanTeam::sparkle(Moment& now, Vec2 place) const {
    Prop* prop = now.find(tag);
    if (!prop) return;
    auto& snowman = prop->as<stage::Snowman>();
    snowman.sparkle = place;
    snowman.sparkle_left = 0.55f;
}

void SnowmanTeam::prepare(Moment& now) {
    now.a.look_at = now.b.look_at = Vec2{centre, now.ground_y - 24};
}

void SnowmanTeam::take_places(Moment& now) {
    constexpr float patience = 8;
    constexpr float reach = 16;  // from them to their balls
    const float a_x = on_stage(centre - 96 * dir, 56) - reach * dir;
    const float b_x = on_stage(centre + 92 * dir, 56) + reach * dir;
    now.a.mood = now.b.mood = Mood::Curious;
    const bool a_there = walk_to(now.a, a_x, hurried(165, a_x - now.a.x), gait, now.dt);
    const bool b_there = walk_to(now.b, b_x, hurried(165, b_x - now.b.x), gait, now.dt);
    if (a_there) now.a.facing = dir;
    if (b_there) now.b.facing = -dir;
    if (!(a_there && b_there) && t < patience) return;

    a_start = on_stage(now.a.x + reach * dir, 36);
    begin_ball(now, a_start, dir, tag);
    now.b.show_emote(EmoteKind::Snowflake, 0, 1.4f);
    next_phase(*this);
}

void SnowmanTeam::roll_first_ball(Moment& now) {
    const float half_way = a_start + 0.52f * (centre - a_start);
    roll(now, now.a, tag, {a_start, half_way}, {4, 10.5f}, dir);
    now.pose(now.b, PetAction::Rest, Mood::Curious, 2.4f);
    now.b.facing = -dir;
    now.b.look_at = now.a.look_at;
    if (t < 2) return;
    a_start = half_way;
    b_start = on_stage(now.b.x - 16 * dir, 36);
    begin_ball(now, b_start, -dir, tag + 1);
    next_phase(*this);
}

void SnowmanTeam::roll_both_balls(Moment& now) {
    roll(now, now.a, tag, {a_start, centre}, {10.5f, base_radius}, dir);
    roll(now, now.b, tag + 1, {b_start, centre + 28 * dir}, {4, chest_radius}, -dir);
    if (t < 2) return;
    now.a.action = now.b.action = PetAction::Rest;
    next_phase(*this);
}

void SnowmanTeam::lift_chest(Moment& now) {
    wait(now, now.a, Mood::Content, 2.4f);
    now.b.facing = -dir;
    if (t < 0.35f) {
        now.pose(now.b, PetAction::Crouch, Mood::Curious, 3);
        return;
    }
    Prop* chest = now.find(tag + 1);
    Prop* base = now.find(tag);
    over = !chest || !base;
    if (over) return;
    if (due(*this, 0, 0.35f)) {
        hop(now.b, -175);
        now.play(SoundCue::Whoosh);
    }
    now.pose(now.b, PetAction::Hop, Mood::Laughing, 9);
    toss(*chest, {centre + 28 * dir, now.ground_y - chest_radius}, {centre, now.ground_y - chest_height},
         (t - 0.35f) / 0.85f);
    now.b.look_at = Vec2{chest->x, chest->y};
    if (t < 1.25f) return;

    vanish(chest);
    base->thing = stage::Snowman{.base = base_radius, .chest = chest_radius, .head = head_radius, .side = dir};
    base->fade_delay = 6;
    put(*base, {centre, now.ground_y - base_radius});
    sparkle(now, {0, -chest_height});
    spawn_scene_puffs(now.context, centre, now.ground_y - 34, 0, 6);
    now.play(SoundCue::SnowThump);
    next_phase(*this);
}

void SnowmanTeam::make_head(Moment& now) {
    wait(now, now.b, Mood::Curious, 2.4f);
    Pet& digger = now.a;
    if (t < 1.45f) {
        if (walk_to(digger, centre - 44 * dir, 110, gait, now.dt)) dig(now, digger, dir, 16, 100);
        return;
    }
    if (due(*this, 0, 1.45f)) {
        const float x = on_stage(digger.x + 18 * dir, 36);
        Prop& ball = add_prop(now.props, stage::SnowmanBall{.radius = head_radius, .side = dir}, x,
                              now.ground_y - head_radius, head_tag());
        ball.vy = -210;
        digger.show_emote(EmoteKind::Exclaim, 0, 0.9f);
        spawn_scene_puffs(now.context, x, now.ground_y - 4, 0, 6);
        now.play(SoundCue::SnowThump);
    }
    now.pose(digger, PetAction::Rest, Mood::Startled, 3);
    Prop* ball = now.find(head_tag());
    if (!ball) return next_phase(*this);
    now.a.look_at = now.b.look_at = Vec2{ball->x, ball->y};
    if (t < 2.1f) return;
    hold(*ball, now.ground_y);
    head_start = {ball->x, ball->y};
    for (Pet* pet : now.both()) hop(*pet, -165);
    now.play(SoundCue::Whoosh);
    next_phase(*this);
}

// From the ground onto the snowman; true when it is there for good.
bool SnowmanTeam::head_flies_up(Moment& now, float time, float end) const {
    Prop* ball = now.find(head_tag());
    const float way = t / time;
    if (ball) {
        toss(*ball, head_start, {centre, now.ground_y - neck_height}, way);
        ball->as<stage::SnowmanBall>().roll = std::max(1 - way, 0.0f) * head_roll;
        now.a.look_at = now.b.look_at = Vec2{ball->x, ball->y};
    }
    if (t < end) return false;
    vanish(ball);
    if (Prop* snowman = now.find(tag)) snowman->as<stage::Snowman>().has_head = true;
    sparkle(now, {0, -neck_height});
    now.play(SoundCue::SnowThump);
    return true;
}

void SnowmanTeam::toss_head(Moment& now) {
    for (Pet* pet : now.both()) {
        now.pose(*pet, PetAction::Hop, Mood::Laughing, 9);
        face(*pet, centre);
    }
    if (!head_flies_up(now, 0.95f, 1.05f)) return;
    spawn_scene_puffs(now.context, centre, now.ground_y - 50, 0, 5);
    next_phase(*this);
}

void SnowmanTeam::decorate(Moment& now) {
    now.a.look_at = Vec2{centre, now.ground_y - 50};
    now.b.look_at = Vec2{centre, now.ground_y - 45};
    now.a.mood = now.b.mood = Mood::Content;
    if (t < 0.9f) {
        go_to(now, now.a, -33 * dir, 100);
        wait(now, now.b, Mood::Content, 2.4f);
    } else if (t < 1.8f) {
        wait(now, now.a, Mood::Content, 2.4f);
        go_to(now, now.b, 33 * dir, 100);
    } else if (t < 2.7f) {
        const bool has_eyes = step > eyes;
        wait(now, now.a, Mood::Content, 2.4f);
        now.pose(now.b, has_eyes ? PetAction::Hop : PetAction::Rest, has_eyes ? Mood::Laughing : Mood::Content, 7);
        now.b.facing = -dir;
    } else {
        for (Pet* pet : now.both()) now.pose(*pet, PetAction::Hop, Mood::Content, 8);
    }

    Prop* prop = now.find(tag);
    if (prop && step < parts.size() && t >= parts[step].time) {
        const Part& part = parts[step];
        auto& snowman = prop->as<stage::Snowman>();
        if (step == arms) {
            snowman.has_arms = true;
        } else {
            ++snowman.face;
        }
        if (part.a_hop < 0) hop(now.a, part.a_hop);
        if (part.b_hop < 0) hop(now.b, part.b_hop);
        sparkle(now, {part.place.x * dir, part.place.y});
        now.play(part.cue);
        ++step;
    }
    if (t >= 3.6f) next_phase(*this);
}

void SnowmanTeam::admire(Moment& now) {
    if (due(*this, 0, 0)) {
        for (Pet* pet : now.both()) pet->show_emote(EmoteKind::Heart, 0, 2.2f);
        for (const float x : {-46.0f, 46.0f}) {
            now.context.particles.push_back(spawn_glow_speck(centre + x, now.ground_y - 52));
        }
    }
    for (Pet* pet : now.both()) {
        pet->mood = Mood::InLove;
        pet->anim_clock += 2.5f * now.dt;
        go_to(now, *pet, pet == &now.a ? -50 * dir : 50 * dir, 90, 0);
    }
    if (t < 1.9f) return;

    away = centre < width / 2 ? 1.0f : -1.0f;
    if (Prop* prop = now.find(tag)) {
        auto& snowman = prop->as<stage::Snowman>();
        snowman.has_head = false;
        snowman.face = 0;
    }
    Prop& head = add_prop(now.props, stage::SnowmanBall{.radius = head_radius, .has_face = true, .side = away},
                          centre + 4 * away, now.ground_y - neck_height, head_tag());
    head.vx = 130 * away;
    head.vy = -70;
    head.friction = 8;
    for (Pet* pet : now.both()) {
        pet->mood = Mood::Startled;
        pet->show_emote(EmoteKind::Exclaim, 0, 1);
    }
    now.play(SoundCue::Pip);
    next_phase(*this);
}

void SnowmanTeam::watch_head_fall(Moment& now) {
    const Prop* head = now.find(head_tag());
    for (Pet* pet : now.both()) {
        now.pose(*pet, PetAction::Rest, Mood::Startled, 0);
        pet->facing = away;
        if (head) pet->look_at = Vec2{head->x, head->y};
    }
    if (head && !head->grounded && t < 0.85f) return;
    now.play(SoundCue::Boop);
    next_phase(*this);
}

// On foot, or with a jump over the snowman.
void SnowmanTeam::follow_head(Moment& now, Pet& pet, float x, float speed, float pace) const {
    if (!on_line(pet, now.ground_y)) {
        now.pose(pet, PetAction::Hop, pet.mood, pace);
        pet.facing = away;
        return;
    }
    const float passed = (pet.x - centre) * away;
    if (passed >= -34 && passed <= 18 && (x - centre) * away > 16) {
        pet.vx = 82 * away;
        pet.vy = -255;
        pet.facing = away;
        pet.action = PetAction::Hop;
        return;
    }
    pet.vx = 0;
    walk_to(pet, x, speed, gait, now.dt);
}

void SnowmanTeam::chase_head(Moment& now) {
    Prop* head = now.find(head_tag());
    if (!head) return skip_to(&SnowmanTeam::celebrate);
    const float room = away > 0 ? width - 85 - centre : centre - 85;
    if ((head->x - centre) * away >= clamp_to(room, 68, 85)) {
        head->vx = 0;
    } else if (t < 1.05f && std::fabs(head->vx) < 85) {
        head->vx = 95 * away;
    }
    now.a.look_at = now.b.look_at = Vec2{head->x, head->y};
    now.a.mood = now.b.mood = t < 0.85f ? Mood::Startled : Mood::Laughing;
    follow_head(now, now.a, head->x - 48 * away, 165, 7);
    follow_head(now, now.b, head->x - 20 * away, 205, 8);
    if (t < 1.15f || (t < 1.65f && std::fabs(now.b.x - head->x) >= 28)) return;
    hop_to(now.b, head->x, -125, 0.36f);
    now.b.action = PetAction::Digging;
    head->friction = 260;
    next_phase(*this);
}

void SnowmanTeam::catch_head(Moment& now) {
    Prop* head = now.find(head_tag());
    if (!head) return skip_to(&SnowmanTeam::celebrate);
    Pet& catcher = now.b;
    now.a.look_at = now.b.look_at = Vec2{head->x, head->y};
    now.a.mood = catcher.mood = Mood::Laughing;
    if (!on_line(now.a, now.ground_y)) {
        now.a.action = PetAction::Hop;
    } else {
        now.a.vx = 0;
        if (walk_to(now.a, head->x - 38 * away, 150, gait, now.dt)) now.a.facing = away;
    }
    if (step == 0 && t < 0.35f && !on_line(catcher, now.ground_y)) {
        catcher.action = PetAction::Digging;
        return;
    }
    catcher.action = PetAction::Pounced;
    if (due(*this, 0, 0)) {
        catcher.vx = 0;
        hold(*head, now.ground_y);
        spawn_scene_puffs(now.context, head->x, now.ground_y - 3, 0, 7);
        now.play(SoundCue::Pop);
    }
    if (t < 0.75f || !on_line(now.a, now.ground_y)) return;
    head_start = {head->x, head->y};
    catcher.y = std::min(catcher.y, now.ground_y - 3);
    catcher.vx = 45 * away;
    catcher.vy = -150;
    catcher.action = PetAction::Shaking;
    catcher.mood = Mood::Content;
    hop_to(now.a, head->x + push_reach * away, -150, 0.44f);
    next_phase(*this);
}

// The catcher steps back behind the one who pushes.
void SnowmanTeam::make_way(Moment& now, float head_x) const {
    Pet& catcher = now.b;
    catcher.mood = Mood::Content;
    if (!on_line(catcher, now.ground_y)) {
        catcher.action = PetAction::Hop;
        catcher.facing = -away;
        return;
    }
    catcher.vx = 0;
    if (walk_to(catcher, on_stage(head_x + 40 * away, 42), 185, gait, now.dt)) catcher.facing = -away;
}

// Over the head, to push it from its far side.
void SnowmanTeam::get_round_head(Moment& now) {
    now.pose(now.a, PetAction::Hop, Mood::Content, 8);
    now.a.facing = -away;
    make_way(now, head_start.x);
    if (!on_line(now.a, now.ground_y)) return;
    now.a.vx = 0;
    next_phase(*this);
}

void SnowmanTeam::roll_head_back(Moment& now) {
    constexpr float time = 0.75f;
    Prop* head = now.find(head_tag());
    if (!head) return skip_to(&SnowmanTeam::celebrate);
    const Vec2 goal{on_stage(centre + 26 * away, 40), head_start.y};
    const float x = mix(head_start, goal, clamp_to(t / time, 0, 1)).x;
    head->as<stage::SnowmanBall>().roll += (x - head->x) / head_radius;
    head->x = x;
    now.a.facing = goal.x >= head_start.x ? 1.0f : -1.0f;
    now.a.x = x - push_reach * now.a.facing;
    now.pose(now.a, PetAction::Walk, Mood::Content, 11);
    make_way(now, x);
    if (t < time) return;
    head_start = goal;
    head_roll = head->as<stage::SnowmanBall>().roll;
    hop_to(now.a, on_stage(centre - 44 * away, 42), -225, 0.66f);
    now.play(SoundCue::Whoosh);
    next_phase(*this);
}

void SnowmanTeam::put_head_back(Moment& now) {
    now.pose(now.a, PetAction::Hop, Mood::Laughing, 9);
    face(now.a, centre);
    now.b.mood = Mood::Content;
    if (walk_to(now.b, centre + 44 * away, 165, gait, now.dt)) {
        now.pose(now.b, PetAction::Hop, Mood::Content, 8);
        now.b.facing = -away;
    }
    if (!head_flies_up(now, 0.6f, 0.6f)) return;
    if (Prop* snowman = now.find(tag)) snowman->as<stage::Snowman>().face = whole_face;
    now.play(SoundCue::Arpeggio);
    for (Pet* pet : now.both()) hop(*pet, -140);
    next_phase(*this);
}

void SnowmanTeam::celebrate(Moment& now) {
    if (t < 0.7f) {
        for (Pet* pet : now.both()) now.pose(*pet, PetAction::Hop, Mood::Content, 9);
        return;
    }
    if (due(*this, 0, 0.7f)) {
        for (Pet* pet : now.both()) pet->show_emote(EmoteKind::Star, 0, 1.8f);
    }
    if (due(*this, 1, 2.2f)) {
        for (Pet* pet : now.both()) {
            hop(*pet, -105);
            pet->show_emote(EmoteKind::Heart, 0, 1.8f);
        }
    }
    for (Pet* pet : now.both()) {
        pet->mood = t < 2.2f ? Mood::Content : Mood::InLove;
        pet->anim_clock += 2.2f * now.dt;
        go_to(now, *pet, pet == &now.a ? -44 * away : 44 * away, 110, 0);
        if (t >= 2.2f && pet->action == PetAction::Rest) pet->action = t < 2.9f ? PetAction::Hop : PetAction::Attend;
    }
    over = t >= 4.2f;
}

}  // namespace

std::unique_ptr<Scene> make_snowman_team(size_t a, size_t b, std::vector<Pet>& pets, Fox*, SceneContext& context) {
    return std::make_unique<SnowmanTeam>(a, b, pets[a].x, pets[b].x, context.stage_width);
}
