#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <array>
#include <cmath>

// Two ride a sled into a heap of snow. The one in front lands on its feet.

namespace {

constexpr Gait gait;
constexpr Gait exact_gait{.snap = true};
constexpr float sled_height = 6;  // of its middle above the ground
constexpr float rope = 58;        // from the sled to the one who tows it
constexpr float seat = 12.5f;     // from the middle of the sled, to both sides
constexpr float sled_edge = 34;   // to the ends of the stage
constexpr float patience = 9;

struct SledRide final : StagedScene<SledRide> {
    float dir = 1;     // of the ride
    float hill_x = 0;  // where the sled is found, where they get on, and where the heap lies
    float foot_x = 0;
    float end_x = 0;

    SledRide(size_t a, size_t b, float b_x, float stage_width);

    void prepare(Moment& now);
    void fetch_sled(Moment& now);
    void tow_it(Moment& now);
    void wait_for_friend(Moment& now);
    void hop_on(Moment& now);
    void look_ahead(Moment& now);
    void ride(Moment& now);
    void fly_off(Moment& now);
    void get_up(Moment& now);
    void look_at_each_other(Moment& now);
    void meet_at_sled(Moment& now);
    void give_up(Moment& now);
    static const Stage stages[];

    uint32_t heap_tag() const { return tag + 1; }
    Prop* find_sled(Moment& now);
    void sit(Moment& now, const Prop& sled) const;
    void crash(Moment& now, Prop& sled);
    bool get_beside(Moment& now, Pet& pet, float sled_x, float x) const;
};

const SledRide::Stage SledRide::stages[] = {
    &SledRide::fetch_sled,         &SledRide::tow_it,       &SledRide::wait_for_friend, &SledRide::hop_on,
    &SledRide::look_ahead,         &SledRide::ride,         &SledRide::fly_off,         &SledRide::get_up,
    &SledRide::look_at_each_other, &SledRide::meet_at_sled, &SledRide::give_up,
};

// From the end of the stage that is farther from b towards the other one.
SledRide::SledRide(size_t a, size_t b, float b_x, float stage_width) : StagedScene(a, b) {
    const float width = std::max(stage_width, 240.0f);
    const float margin = clamp_to(0.22f * width, 130, 240);
    const auto from_start = [&](float x) { return dir > 0 ? x : width - x; };
    dir = b_x > width / 2 ? 1.0f : -1.0f;
    const float hill = width > 700 ? 46 : clamp_to(from_start(b_x) - 220, 48, 0.35f * width);
    const float foot = std::max(margin, hill + 70);
    hill_x = from_start(hill);
    foot_x = from_start(foot);
    end_x = clamp_to(foot_x + dir * clamp_to(width - margin - 240, 160, 430), 64, width - 64);
}

void SledRide::prepare(Moment& now) {
    now.a.look_at = Vec2{now.b.x, now.ground_y - 24};
    now.b.look_at = Vec2{now.a.x, now.ground_y - 24};
}

float within_reach(const Moment& now, float x) {
    return clamp_to(x, 40, now.width - 40);
}

// Without it the story is over.
Prop* SledRide::find_sled(Moment& now) {
    Prop* sled = now.find(tag);
    if (!sled) skip_to(&SledRide::give_up);
    return sled;
}

void SledRide::fetch_sled(Moment& now) {
    const float a_x = within_reach(now, hill_x + rope * dir);
    const float b_x = within_reach(now, foot_x + 96 * dir);
    now.a.mood = now.b.mood = Mood::Curious;
    now.b.anim_clock += 2.4f * now.dt;
    if (walk_to(now.b, b_x, hurried(145, b_x - now.b.x), gait, now.dt)) now.b.facing = -dir;
    if (!walk_to(now.a, a_x, hurried(150, a_x - now.a.x), exact_gait, now.dt) && t < patience) return;

    now.a.facing = dir;
    Prop& sled = add_prop(now.props, stage::Sled{}, now.a.x - rope * dir, now.ground_y - sled_height, tag);
    sled.facing = dir;
    sled.pinned = sled.grounded = true;
    now.play(SoundCue::SnowThump);
    next_phase(*this);
}

void SledRide::tow_it(Moment& now) {
    Prop* sled = find_sled(now);
    if (!sled) return;
    Pet& tower = now.a;
    const float b_x = within_reach(now, foot_x + 96 * dir);
    tower.mood = Mood::Content;
    now.b.mood = Mood::Curious;
    if (walk_to(now.b, b_x, hurried(130, b_x - now.b.x), gait, now.dt)) now.b.facing = -dir;
    bool there = walk_to(tower, within_reach(now, foot_x + rope * dir), 56, gait, now.dt);
    tower.facing = dir;
    tower.look_at = Vec2{sled->x, now.ground_y - 8};
    sled->x = clamp_to(tower.x - rope * dir, sled_edge, now.width - sled_edge);
    sled->as<stage::Sled>().rope_end = hold_point(tower, now.ground_y);
    if (chance(now.context, 8)) spawn_scene_puffs(now.context, sled->x - 22 * dir, now.ground_y - 2, -35 * dir, 1);
    there |= (sled->x - foot_x) * dir >= 0;
    if (!there && t < patience) return;

    if (there) sled->x = clamp_to(foot_x, sled_edge, now.width - sled_edge);
    sled->as<stage::Sled>().rope_end.reset();
    tower.action = PetAction::Rest;
    face(tower, now.b.x);
    tower.show_emote(EmoteKind::Heart, 0, 1.5f);
    now.play(SoundCue::Arpeggio);
    next_phase(*this);
}

void SledRide::wait_for_friend(Moment& now) {
    Prop* sled = find_sled(now);
    if (!sled) return;
    now.pose(now.a, PetAction::Hop, Mood::Content, 8);
    face(now.a, now.b.x);
    now.b.mood = Mood::Content;
    now.b.look_at = Vec2{sled->x, now.ground_y - 12};
    const float b_x = within_reach(now, sled->x + 94 * dir);
    const bool there = walk_to(now.b, b_x, hurried(145, b_x - now.b.x), gait, now.dt) || std::fabs(now.b.x - b_x) < 14;
    if (t < 1.3f || (!there && t < patience)) return;

    now.b.show_emote(EmoteKind::Heart, 0, 1.1f);
    hop_to(now.a, sled->x - seat * dir, -175, 0.46f);
    hop_to(now.b, sled->x + seat * dir, -195, 0.51f);
    now.play(SoundCue::Pip);
    next_phase(*this);
}

void SledRide::hop_on(Moment& now) {
    const Prop* sled = find_sled(now);
    if (!sled) return;
    bool both_sit = true;
    for (Pet* pet : now.both()) {
        now.pose(*pet, PetAction::Hop, Mood::Laughing, 8);
        pet->facing = dir;
        both_sit &= get_onto(now, *pet, *sled, sled->x + (pet == &now.a ? -seat : seat) * dir);
    }
    if (!(t > 0.25f && both_sit) && t <= 1.3f) return;
    sit(now, *sled);
    next_phase(*this);
}

void SledRide::sit(Moment& now, const Prop& sled) const {
    now.a.x = sled.x - seat * dir;
    now.b.x = sled.x + seat * dir;
    for (Pet* pet : now.both()) {
        stand_on(*pet, sled.seat_y());
        pet->vx = 0;
        pet->facing = dir;
    }
}

void SledRide::look_ahead(Moment& now) {
    const Prop* sled = find_sled(now);
    if (!sled) return;
    sit(now, *sled);
    for (Pet* pet : now.both()) {
        now.pose(*pet, PetAction::Rest, Mood::Content, 2.5f);
        pet->look_at = Vec2{sled->x + 80 * dir, now.ground_y - 95};
    }
    if (t <= 1.1f) return;
    Prop& heap = add_prop(now.props, stage::SnowHeap{}, end_x, now.ground_y, heap_tag());
    heap.alpha = 0.05f;
    heap.pinned = heap.grounded = true;
    now.play(SoundCue::Whoosh);
    next_phase(*this);
}

void SledRide::ride(Moment& now) {
    Prop* sled = find_sled(now);
    if (!sled) return;
    if (Prop* heap = now.find(heap_tag())) heap->alpha = std::min(heap->alpha + 2.5f * now.dt, 1.0f);
    sled->vx += clamp_to(200 * dir - sled->vx, -185 * now.dt, 185 * now.dt);
    sled->x = clamp_to(sled->x + sled->vx * now.dt, sled_edge, now.width - sled_edge);
    sit(now, *sled);
    now.pose(now.a, t < 0.45f ? PetAction::Walk : PetAction::Twist, Mood::Laughing, 15);
    now.pose(now.b, PetAction::Twist, Mood::Laughing, 16);
    now.a.look_at = now.b.look_at = Vec2{end_x, now.ground_y - 12};

    if (std::fabs(sled->vx) > 35 && chance(now.context, 26)) {
        const float rise = 26 + 55 * scene_rand(now.context);
        const float aside = 30 * (scene_rand(now.context) - 0.5f);
        add_snow(now.context, sled->x - 22 * dir, now.ground_y - 2, aside - 0.35f * sled->vx, -rise);
    }
    const bool at_the_edge = t > 0.5f && (sled->x < 68 || sled->x > now.width - 68);
    if ((end_x - sled->x) * dir <= 20 || at_the_edge) crash(now, *sled);
}

void SledRide::crash(Moment& now, Prop& sled) {
    sled.pinned = sled.grounded = false;
    sled.vx = 14 * dir;
    sled.vy = -170;
    sled.spin = -2.2f * dir;
    sled.friction = 180;
    throw_off(now.a, 75 * dir, -305);
    now.b.ground_override.reset();
    now.b.vx = 105 * dir;
    now.b.vy = -265;
    now.b.squash = 0.6f;
    now.pose(now.b, PetAction::Hop, Mood::Laughing, 0);
    spawn_scene_puffs(now.context, sled.x + 14 * dir, now.ground_y - 4, 55 * dir, 12);
    now.play(SoundCue::Boop);
    now.play(SoundCue::Pip);
    next_phase(*this);
}

void SledRide::fly_off(Moment& now) {
    Pet& winner = now.b;
    if (t > 0.15f && on_line(now.a, now.ground_y)) now.a.vx = 0;
    const bool down = t > 0.15f && on_line(winner, now.ground_y);
    if (down && due(*this, 0, 0)) {
        face(winner, now.a.x);
        hop(winner, -245);
        winner.show_emote(EmoteKind::Star, 0, 1.4f);
        now.play(SoundCue::Arpeggio);
    }
    if (step > 0) {
        const bool stands = on_line(winner, now.ground_y);
        now.pose(winner, stands ? PetAction::Rest : PetAction::Sway, stands ? Mood::Cheeky : Mood::Laughing,
                 stands ? 2.5f : 11);
        if (stands) face(winner, now.a.x);
    }
    const bool has_calmed_down = step > 0 && down && on_line(now.a, now.ground_y) && !now.a.reacting();
    if ((t > 0.8f && has_calmed_down) || t > 5) next_phase(*this);
}

void SledRide::get_up(Moment& now) {
    shake_snow_off(now, now.a, 24);
    now.pose(now.b, PetAction::Rest, Mood::Cheeky, 2.4f);
    face(now.b, now.a.x);
    if (t <= 1.3f) return;
    now.a.show_emote(EmoteKind::Exclaim, 0, 1);
    next_phase(*this);
}

void SledRide::look_at_each_other(Moment& now) {
    now.pose(now.a, PetAction::Rest, Mood::Grumpy, 0);
    now.pose(now.b, PetAction::Rest, Mood::Content, 0);
    now.b.sweat = 0.6f;
    face(now.a, now.b.x);
    face(now.b, now.a.x);
    if (t <= 1.25f) return;
    for (Pet* pet : now.both()) hop(*pet, -140);
    now.context.particles.push_back(spawn_glow_speck((now.a.x + now.b.x) / 2, now.ground_y - 44));
    now.play(SoundCue::Pip);
    next_phase(*this);
}

// On foot, or with a hop over the sled; true when it has walked there.
bool SledRide::get_beside(Moment& now, Pet& pet, float sled_x, float x) const {
    if (!on_line(pet, now.ground_y)) {
        now.pose(pet, PetAction::Hop, pet.mood, 9);
        return false;
    }
    if ((pet.x - sled_x) * (x - sled_x) < 0) {
        hop_to(pet, x, -225, 0.66f);
        pet.action = PetAction::Hop;
        return false;
    }
    pet.vx = 0;
    return walk_to(pet, x, 84, gait, now.dt);
}

void SledRide::meet_at_sled(Moment& now) {
    if (t < 1.2f) {
        for (Pet* pet : now.both()) now.pose(*pet, PetAction::Hop, Mood::Laughing, 10);
        face(now.a, now.b.x);
        now.b.facing = -now.a.facing;
        return;
    }
    const Prop* sled = now.find(tag);
    const float middle = sled ? sled->x : now.width / 2;
    bool there = true;
    for (Pet* pet : now.both()) {
        const float side = pet == &now.a ? -dir : dir;
        pet->mood = Mood::Laughing;
        pet->look_at = Vec2{middle, now.ground_y - 6};
        there &= get_beside(now, *pet, middle, clamp_to(middle + 38 * side, 44, now.width - 44));
    }
    over = (there && t > 2.4f) || t > 5;
    if (!over) return;
    for (Pet* pet : now.both()) {
        now.pose(*pet, PetAction::Rest, Mood::Content, 0);
        face(*pet, middle);
    }
}

void SledRide::give_up(Moment& now) {
    now.a.action = now.b.action = PetAction::Rest;
    over = t > 0.5f;
}

}  // namespace

std::unique_ptr<Scene> make_sled_ride(size_t a, size_t b, std::vector<Pet>& pets, Fox*, SceneContext& context) {
    return std::make_unique<SledRide>(a, b, pets[b].x, context.stage_width);
}
