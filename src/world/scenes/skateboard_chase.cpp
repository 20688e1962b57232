#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <cmath>

// One rides a skateboard at the other, is thrown off and runs after it in revenge.

namespace {

constexpr float board_height = 4.6f;  // of the deck, when its wheels stand on the ground
constexpr Gait gait;

struct SkateboardChase final : StagedScene<SkateboardChase> {
    float dir = 1;  // of the ride
    float start_x = 0;
    float spray_time = 0;
    bool dodged = false;  // the chased one has jumped out of a corner

    SkateboardChase(size_t a, size_t b, float other_x, float width);

    void prepare(Moment& now);
    void take_run_up(Moment& now);
    void dig_out_board(Moment& now);
    void hop_on(Moment& now);
    void find_balance(Moment& now);
    void ride(Moment& now);
    void fly_off(Moment& now);
    void get_up(Moment& now);
    void glare(Moment& now);
    void chase(Moment& now);
    void make_up(Moment& now);
    void sulk(Moment& now);
    static const Stage stages[];

    void jump(Moment& now, Prop& board, float way);
    void cruise(Moment& now, Prop& board, float time);
    void spray(Moment& now, const Prop& board);
    void crash(Moment& now, Prop& board);
};

const SkateboardChase::Stage SkateboardChase::stages[] = {
    &SkateboardChase::take_run_up,  &SkateboardChase::dig_out_board, &SkateboardChase::hop_on,
    &SkateboardChase::find_balance, &SkateboardChase::ride,          &SkateboardChase::fly_off,
    &SkateboardChase::get_up,       &SkateboardChase::glare,         &SkateboardChase::chase,
    &SkateboardChase::make_up,      &SkateboardChase::sulk,
};

// The ride needs a run-up towards the nearer end of the stage.
SkateboardChase::SkateboardChase(size_t a, size_t b, float other_x, float width) : StagedScene(a, b) {
    constexpr float run_up = 255;
    constexpr float edge = 65;
    dir = other_x > width / 2 ? 1.0f : -1.0f;
    start_x = dir > 0 ? std::max(other_x - run_up, edge) : std::min(other_x + run_up, width - edge);
}

void SkateboardChase::prepare(Moment& now) {
    now.a.look_at = Vec2{now.b.x, now.ground_y - 30};
    now.b.look_at = Vec2{now.a.x, now.ground_y - 30};
}

void SkateboardChase::take_run_up(Moment& now) {
    now.a.mood = Mood::Neutral;
    now.pose(now.b, PetAction::Rest, Mood::Curious, 2.4f);
    if (walk_to(now.a, start_x, hurried(82, start_x - now.a.x), gait, now.dt)) next_phase(*this);
}

void SkateboardChase::dig_out_board(Moment& now) {
    Pet& rider = now.a;
    dig(now, rider, dir, 20, 110);
    if (t <= 1.35f) return;

    Prop& board = add_prop(now.props, stage::Skateboard{}, rider.x + 16 * dir, now.ground_y - 8, tag);
    board.vx = 26 * dir;
    board.vy = -215;
    board.spin = 10 * dir;
    spawn_scene_puffs(now.context, rider.x + 14 * dir, now.ground_y - 3, 0, 8);
    rider.show_emote(EmoteKind::Exclaim, 0, 1);
    rider.mood = Mood::Startled;
    now.play(SoundCue::SnowThump);
    next_phase(*this);
}

void SkateboardChase::hop_on(Moment& now) {
    Prop* board = now.find(tag);
    if (!board) return skip_to(&SkateboardChase::sulk);
    Pet& rider = now.a;
    const bool excited = t > 0.35f;
    now.pose(rider, excited ? PetAction::Hop : PetAction::Rest, excited ? Mood::Laughing : Mood::Startled, 9);
    rider.look_at = Vec2{board->x, board->y};
    now.b.mood = Mood::Startled;
    if (!(board->grounded && t > 0.9f) && t <= 2.5f) return;

    board->pinned = board->grounded = true;
    board->y = now.ground_y - board_height;
    board->angle = 0;
    hop_to(rider, board->x, -155, 0.45f);
    next_phase(*this);
}

void SkateboardChase::find_balance(Moment& now) {
    const Prop* board = now.find(tag);
    if (!board) return skip_to(&SkateboardChase::sulk);
    now.pose(now.a, PetAction::Hop, Mood::Laughing, 9);
    const bool stands = get_onto(now, now.a, *board, board->x);
    if (!(t > 0.2f && stands) && t <= 2) return;
    now.a.vx = 0;
    now.a.x = board->x;
    now.play(SoundCue::Whoosh);
    next_phase(*this);
}

void SkateboardChase::ride(Moment& now) {
    constexpr float push_off = 0.38f;
    constexpr float in_the_air = 0.9f;
    constexpr float room_to_jump = 50;
    Prop* board = now.find(tag);
    if (!board) return skip_to(&SkateboardChase::sulk);
    const float lead = (now.b.x - board->x) * dir;
    const float speed = (t < push_off ? 130 : 170) * dir;
    board->vx += clamp_to(speed - board->vx, -320 * now.dt, 320 * now.dt);
    board->x += board->vx * now.dt;

    if (t < push_off) {
        board->y = now.ground_y - board_height;
        board->angle = -0.05f * dir;
        stand_on(now.a, board->seat_y());
        now.pose(now.a, PetAction::Walk, Mood::Laughing, 15);
    } else if (lead > room_to_jump && t < push_off + in_the_air) {
        jump(now, *board, (t - push_off) / in_the_air);
    } else {
        cruise(now, *board, t - push_off - in_the_air);
    }
    now.a.x = board->x;
    now.a.facing = dir;
    spray(now, *board);

    if (lead < 140) {
        now.b.facing = -dir;
        now.pose(now.b, PetAction::Crouch, Mood::Cheeky, 3);
    } else {
        now.pose(now.b, PetAction::Rest, Mood::Curious, 2.4f);
    }
    if (lead < 22 || board->x < 60 || board->x > now.width - 60) crash(now, *board);
}

// `way` from 0 to 1.
void SkateboardChase::jump(Moment& now, Prop& board, float way) {
    Pet& rider = now.a;
    board.grounded = false;
    board.y = now.ground_y - board_height - 20 * std::sin(pi * way);
    board.angle = -0.24f * std::sin(two_pi * way) * dir;
    stand_on(rider, board.seat_y());
    now.pose(rider, PetAction::Twist, Mood::Laughing, 10);
    if (step == 0) {
        ++step;
        rider.show_emote(EmoteKind::Star, 0, 0.7f);
        now.play(SoundCue::SnowThump);
        spawn_scene_puffs(now.context, board.x - 8 * dir, now.ground_y - 2, -0.25f * board.vx, 5);
    } else if (step == 1 && way > 0.92f && rider.squash <= 0.05f) {
        ++step;
        rider.squash = 0.45f;
        spawn_scene_puffs(now.context, board.x, now.ground_y - 2, 0.2f * board.vx, 5);
    }
}

// Now and then on the rear wheels.
void SkateboardChase::cruise(Moment& now, Prop& board, float time) {
    const float lift = std::max(std::sin(3.8f * time), 0.0f);
    board.grounded = true;
    board.y = now.ground_y - board_height;
    board.angle = -0.2f * lift * dir;
    stand_on(now.a, board.seat_y());
    now.a.y -= 1.8f * lift;
    now.pose(now.a, lift > 0.35f ? PetAction::Crouch : PetAction::Twist, Mood::Laughing, 4.2f);
}

// Snow from under the wheels.
void SkateboardChase::spray(Moment& now, const Prop& board) {
    spray_time += now.dt;
    if (spray_time < 0.045f || board.y < now.ground_y - board_height - 3) return;
    spray_time = 0;
    const float rise = 18 + 34 * scene_rand(now.context);
    Particle& snow = add_snow(now.context, board.x - 12 * dir, now.ground_y - 2, -0.28f * board.vx, -rise);
    snow.size = 2 + 1.4f * scene_rand(now.context);
}

// The board shoots on under the one who jumps out of its way.
void SkateboardChase::crash(Moment& now, Prop& board) {
    hop(now.b, -145);
    now.pose(now.b, PetAction::Hop, Mood::Laughing, 0);
    throw_off(now.a, 105 * dir, -205);

    board.pinned = false;
    board.fading = true;
    board.fade_delay = 1.4f;
    board.x += 34 * dir;
    board.vx = 235 * dir;
    board.friction = 95;
    spawn_scene_puffs(now.context, board.x, now.ground_y - 3, 0.3f * board.vx, 6);
    now.play(SoundCue::Boop);
    now.play(SoundCue::Pip);
    next_phase(*this);
}

void SkateboardChase::fly_off(Moment& now) {
    const bool pulls_a_face = to_whole<int>(2 * t) % 3 == 2;
    now.pose(now.b, PetAction::Hop, pulls_a_face ? Mood::Cheeky : Mood::Laughing, 9);
    face(now.b, now.a.x);
    const bool calm = on_line(now.a, now.ground_y) && !now.a.reacting();
    if ((t > 0.5f && calm) || t > 6) next_phase(*this);
}

void SkateboardChase::get_up(Moment& now) {
    shake_snow_off(now, now.a, 26);
    now.pose(now.b, PetAction::Rest, Mood::Laughing, 2.4f);
    if (t <= 1.3f) return;
    now.a.show_emote(EmoteKind::Exclaim, 0, 0.9f);
    next_phase(*this);
}

void SkateboardChase::glare(Moment& now) {
    now.pose(now.a, PetAction::Rest, Mood::Grumpy, 0);
    face(now.a, now.b.x);
    now.b.mood = Mood::Startled;
    now.b.sweat = 0.9f;
    face(now.b, now.a.x);
    if (t <= 0.9f) return;
    now.play(SoundCue::Pip);
    next_phase(*this);
}

void SkateboardChase::chase(Moment& now) {
    constexpr float corner = 80;
    Pet& hunter = now.a;
    Pet& hunted = now.b;
    const auto away = [&] { return hunted.x >= hunter.x ? 1.0f : -1.0f; };
    const bool runs = on_line(hunted, now.ground_y);
    if (runs) {
        hunted.facing = away();
        const bool cornered = hunted.facing < 0 ? hunted.x < corner : hunted.x > now.width - corner;
        if (cornered && !dodged) {
            dodged = true;
            hop(hunted, -215);  // the other runs through under it
            now.play(SoundCue::Whoosh);
        }
        hunted.x += 150 * hunted.facing * now.dt;
        now.pose(hunted, PetAction::Walk, Mood::Laughing, 16);
    }
    hunter.facing = away();
    hunter.x += 168 * hunter.facing * now.dt;
    now.pose(hunter, PetAction::Walk, dodged && t < 0.6f ? Mood::Startled : Mood::Grumpy, 17);

    if (t > 1.5f && runs && std::fabs(hunted.x - hunter.x) < 20) {
        for (Pet* pet : {&hunter, &hunted}) hop(*pet, -150);
        for (const float x : {-12.0f, -6.0f, 0.0f, 6.0f, 12.0f}) {
            const float middle = (hunter.x + hunted.x) / 2;
            now.context.particles.push_back(spawn_glow_speck(middle + x, now.ground_y - 46));
        }
        now.play(SoundCue::Pip);
        next_phase(*this);
    } else if (t > 8.5f) {
        skip_to(&SkateboardChase::sulk);
    }
}

void SkateboardChase::make_up(Moment& now) {
    const float middle = (now.a.x + now.b.x) / 2;
    const float side = now.b.x < now.a.x ? 23.0f : -23.0f;
    ease_to(now.a.x, clamp_to(middle + side, 44, now.width - 44), 7, now.dt);
    ease_to(now.b.x, clamp_to(middle - side, 44, now.width - 44), 7, now.dt);
    face(now.a, now.b.x);
    now.b.facing = -now.a.facing;
    for (Pet* pet : now.both()) now.pose(*pet, PetAction::Hop, Mood::Laughing, 9);
    over = t > 2.2f;
}

void SkateboardChase::sulk(Moment& now) {
    now.pose(now.a, PetAction::Rest, Mood::Grumpy, 0);
    now.pose(now.b, PetAction::Hop, Mood::Laughing, 9);
    over = t > 1.8f;
}

}  // namespace

std::unique_ptr<Scene> make_skateboard_chase(size_t a, size_t b, std::vector<Pet>& pets, Fox*, SceneContext& context) {
    return std::make_unique<SkateboardChase>(a, b, pets[b].x, context.stage_width);
}
