/*
 * Plays a two-pet scene as a chain of stage methods, each called repeatedly until it moves the
 * scene on. Most stages hand over with next(), so their order in the table is the order of the
 * story. The exceptions are the chase, which can skip to the unhappy ending, and the two endings,
 * which call end(). The constructor fixes the direction and both starting places, which the early
 * stages and the ride build on. The board is added while digging and fetched again by its key in
 * the stages up to the crash.
 */
#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <cmath>

// One rides a skateboard at the other, is thrown off and runs after it in revenge.

namespace {

// Key shared by the call that adds the board and the later ones that look it up, so they must
// agree.
constexpr uint32_t board_prop = 0;
constexpr float board_height = 4.6f;  // of the deck, when its wheels stand on the ground

struct SkateboardChase final : StagedScene<SkateboardChase> {
    // Either 1 or -1, and multiplied into offsets, speeds and tilts so the same code plays
    // mirrored.
    float dir = 1;  // of the ride
    float start_x = 0;
    float wait_x = 0;  // where the other one looks on
    float spray_time = 0;
    bool dodged = false;  // the chased one has jumped out of a corner

    static auto stages() {
        using S = SkateboardChase;
        // make_up ends the scene itself, so sulk, though next in line, is reached only through the
        // skip in chase.
        return std::array{&S::take_run_up, &S::dig_out_board, &S::hop_on, &S::find_balance, &S::ride, &S::fly_off,
                          &S::get_up,      &S::glare,         &S::chase,  &S::make_up,      &S::sulk};
    }

    // The ride needs a run-up towards the nearer end of the stage.
    explicit SkateboardChase(const Opening& opening) : StagedScene(opening) {
        constexpr float run_up = 255;
        constexpr float edge = 65;
        wait_x = opening.inside(opening.b_x(), edge);
        dir = wait_x > opening.width() / 2 ? 1.0f : -1.0f;
        // The run-up shrinks when the stage is too narrow. With a width of 400 and wait_x at 300,
        // dir is 1 and 300 - 255 = 45 is raised to 65, leaving 235 to ride.
        start_x = dir > 0 ? std::max(wait_x - run_up, edge) : std::min(wait_x + run_up, opening.width() - edge);
    }

    void prepare(Moment& now) {
        now.look(now.a, now.b.x, 30);
        now.look(now.b, now.a.x, 30);
    }

    void take_run_up(Moment& now) {
        now.a.mood = Mood::Neutral;
        const bool waits = now.hurry(now.b, {wait_x, -dir}, 82);
        if (waits) now.pose(now.b, PetAction::Rest, Mood::Curious, 2.4f);
        // hurry stands left of && so that the rider keeps moving while the other is still on its
        // way. Swapped, the two would walk one after the other.
        if (now.hurry(now.a, {start_x, dir}, 82) && waits) next();
    }

    void dig_out_board(Moment& now) {
        Pet& rider = now.a;
        dig(now, rider, dir, 20, 110);
        if (t <= 1.35f) return;

        Prop& board = now.add(board_prop, stage::Skateboard{}, rider.x + 16 * dir, 8);
        board.vx = 26 * dir;
        // Negative is upwards, as y grows towards the ground.
        board.vy = -215;
        board.spin = 10 * dir;
        now.puffs(rider.x + 14 * dir, 3, 0, 8);
        rider.show_emote(EmoteKind::Exclaim, 0, 1);
        rider.mood = Mood::Startled;
        now.play(SoundCue::SnowThump);
        next();
    }

    void hop_on(Moment& now) {
        Prop& board = now.thing(board_prop);
        const bool excited = t > 0.35f;
        now.pose(now.a, excited ? PetAction::Hop : PetAction::Rest, excited ? Mood::Laughing : Mood::Startled, 9);
        now.a.look_at = Vec2{board.x, board.y};
        now.b.mood = Mood::Startled;
        // Goes on once the board has landed and 0.9 has passed, or after 2.5 in any case, so a
        // board that never settles can't hold up the scene.
        if (!(board.grounded && t > 0.9f) && t <= 2.5f) return;
        now.set_down(board, board.x);
        hop_to(now.a, board.x, -155, 0.45f);
        next();
    }

    void find_balance(Moment& now) {
        const Prop& board = now.thing(board_prop);
        now.cheer(now.a, 9);
        // Called before the test, not inside it, so the rider is still brought onto the board
        // during the first 0.2.
        const bool stands = get_onto(now, now.a, board, board.x);
        if (!(t > 0.2f && stands) && t <= 2) return;
        now.a.vx = 0;
        now.a.x = board.x;
        now.play(SoundCue::Whoosh);
        next();
    }

    void ride(Moment& now) {
        constexpr float push_off = 0.38f;
        constexpr float in_the_air = 0.9f;
        constexpr float room_to_jump = 50;
        Prop& board = now.thing(board_prop);
        // Positive while the other is still ahead, in either direction: with dir -1, the board at
        // 300 and the other at 100, it is 200.
        const float lead = (now.b.x - board.x) * dir;
        const float speed = (t < push_off ? 130 : 170) * dir;
        // The speed changes by at most 320 per second, so going from 130 to 170 takes about 0.125
        // s instead of a jerk.
        board.vx += clamp_to(speed - board.vx, -320 * now.dt, 320 * now.dt);
        board.x += board.vx * now.dt;

        if (t < push_off) {
            board.y = now.ground_y - board_height;
            board.angle = -0.05f * dir;
            stand_on(now.a, board.seat_y());
            now.pose(now.a, PetAction::Walk, Mood::Laughing, 15);
        } else if (lead > room_to_jump && t < push_off + in_the_air) {
            jump(now, board, (t - push_off) / in_the_air);
        } else {
            // Also taken when the gap shrinks to 50 in mid-jump; the time passed is then negative
            // and the board is put back on the ground at once.
            cruise(now, board, t - push_off - in_the_air);
        }
        now.a.x = board.x;
        now.a.facing = dir;
        spray(now, board);

        if (lead < 140) {
            now.b.facing = -dir;
            now.pose(now.b, PetAction::Crouch, Mood::Cheeky, 3);
        } else {
            now.pose(now.b, PetAction::Rest, Mood::Curious, 2.4f);
        }
        // The limit of 60 lies outside the 65 kept by the constructor, so a ride doesn't end where
        // it begins.
        if (lead < 22 || board.x < 60 || board.x > now.width - 60) crash(now, board);
    }

    // `way` from 0 to 1.
    void jump(Moment& now, Prop& board, float way) {
        enum { takes_off, lands };
        Pet& rider = now.a;
        board.grounded = false;
        board.y = now.ground_y - board_height - 20 * std::sin(pi * way);
        // Nose and tail swap halfway: the tilt is -0.24 * dir at a quarter of the jump, level at
        // the top and 0.24 * dir at three quarters.
        board.angle = -0.24f * std::sin(two_pi * way) * dir;
        stand_on(rider, board.seat_y());
        now.pose(rider, PetAction::Jiggle, Mood::Laughing, 10);
        if (once(takes_off)) {
            rider.show_emote(EmoteKind::Star, 0, 0.7f);
            now.play(SoundCue::SnowThump);
            now.puffs(board.x - 8 * dir, 2, -0.25f * board.vx, 5);
        }
        // once comes last so that it isn't used up before the other conditions hold.
        if (way > 0.92f && rider.squash <= 0.05f && once(lands)) {
            rider.squash = 0.45f;
            now.puffs(board.x, 2, 0.2f * board.vx, 5);
        }
    }

    // Now and then on the rear wheels.
    void cruise(Moment& now, Prop& board, float time) {
        // The negative half of the sine is cut off, giving about 0.83 s of tilt, then as long on
        // all wheels.
        const float lift = std::max(std::sin(3.8f * time), 0.0f);
        board.grounded = true;
        board.y = now.ground_y - board_height;
        board.angle = -0.2f * lift * dir;
        stand_on(now.a, board.seat_y());
        now.a.y -= 1.8f * lift;
        now.pose(now.a, lift > 0.35f ? PetAction::Crouch : PetAction::Jiggle, Mood::Laughing, 4.2f);
    }

    // Snow from under the wheels.
    void spray(Moment& now, const Prop& board) {
        spray_time += now.dt;
        // Time keeps adding up in the air, so snow flies again as soon as the board is within 3 of
        // the ground.
        if (spray_time < 0.045f || board.y < now.ground_y - board_height - 3) return;
        spray_time = 0;
        const float rise = 18 + 34 * scene_rand(now.context);
        Particle& snow = add_snow(now.context, board.x - 12 * dir, now.ground_y - 2, -0.28f * board.vx, -rise);
        snow.size = 2 + 1.4f * scene_rand(now.context);
    }

    // The board shoots on under the one who jumps out of its way.
    void crash(Moment& now, Prop& board) {
        hop(now.b, -145);
        now.cheer(now.b, 0);
        throw_off(now.a, 105 * dir, -205);

        board.pinned = false;
        board.fading = true;
        board.fade_delay = 1.4f;
        board.x += 34 * dir;
        board.vx = 235 * dir;
        board.friction = 95;
        now.puffs(board.x, 3, 0.3f * board.vx, 6);
        now.play(SoundCue::Boop);
        now.play(SoundCue::Pip);
        next();
    }

    void fly_off(Moment& now) {
        // Cheeky for one half second in three: from 1 to 1.5, then from 2.5 to 3.
        const bool pulls_a_face = to_whole<int>(2 * t) % 3 == 2;
        now.pose(now.b, PetAction::Hop, pulls_a_face ? Mood::Cheeky : Mood::Laughing, 9);
        face(now.b, now.a.x);
        const bool calm = now.is_down(now.a) && !now.a.reacting();
        if ((t > 0.5f && calm) || t > 6) next();
    }

    void get_up(Moment& now) {
        shake_snow_off(now, now.a, 26);
        now.pose(now.b, PetAction::Rest, Mood::Laughing, 2.4f);
        if (t <= 1.3f) return;
        now.a.show_emote(EmoteKind::Exclaim, 0, 0.9f);
        next();
    }

    void glare(Moment& now) {
        now.pose(now.a, PetAction::Rest, Mood::Grumpy, 0);
        face(now.a, now.b.x);
        now.b.mood = Mood::Startled;
        now.b.sweat = 0.9f;
        face(now.b, now.a.x);
        if (t <= 0.9f) return;
        now.play(SoundCue::Pip);
        next();
    }

    void chase(Moment& now) {
        constexpr float corner = 80;
        Pet& hunter = now.a;
        Pet& hunted = now.b;
        // Never 0, even when both stand on the same spot, so there is always a direction to run
        // in.
        const auto away = [&] { return hunted.x >= hunter.x ? 1.0f : -1.0f; };
        const bool runs = now.is_down(hunted);
        if (runs) {
            hunted.facing = away();
            const bool cornered = hunted.facing < 0 ? hunted.x < corner : hunted.x > now.width - corner;
            // Only the first corner gives a way out. While the hunted one is in the air neither
            // facing is updated, so the hunter runs on beneath it, and the chase turns round after
            // the landing.
            if (cornered && !dodged) {
                dodged = true;
                hop(hunted, -215);  // the other runs through under it
                now.play(SoundCue::Whoosh);
            }
            now.shift(hunted, hunted.x + 150 * hunted.facing * now.dt, 150 * now.dt);
            now.pose(hunted, PetAction::Walk, Mood::Laughing, 16);
        }
        if (runs) hunter.facing = away();
        // On its heels it waits for the right moment.
        const float free = runs ? std::max(std::fabs(hunted.x - hunter.x) - 18, 0.0f) : 1000;
        // The hunter gains 18 per second on the hunted one's 150, but stops 18 short of it. That
        // has to stay below the 20 that counts as caught further down, or the chase could only end
        // by running out of time.
        const float way = std::min(168 * now.dt, free);
        now.shift(hunter, hunter.x + way * hunter.facing, way);
        now.pose(hunter, PetAction::Walk, dodged && t < 0.6f ? Mood::Startled : Mood::Grumpy, 17);

        // Checked before the catch, so a catch after 8.5 no longer counts.
        if (t > 8.5f) return skip_to(&SkateboardChase::sulk);
        if (t <= 1.5f || !runs || std::fabs(hunted.x - hunter.x) >= 20) return;
        const float middle = (hunter.x + hunted.x) / 2;
        for (Pet* pet : now.everybody()) hop(*pet, -150);
        for (const float x : {-12.0f, -6.0f, 0.0f, 6.0f, 12.0f}) now.heart(middle + x, 46);
        now.play(SoundCue::Pip);
        next();
    }

    void make_up(Moment& now) {
        const float middle = (now.a.x + now.b.x) / 2;
        // Each keeps to the side it is already on, 23 from the middle, so they don't pass through
        // each other. The middle is worked out anew on each call, which lets the pair drift
        // inwards when a wall is in the way.
        const float side = now.b.x < now.a.x ? 23.0f : -23.0f;
        ease_to(now.a.x, now.inside(middle + side, 44), 7, now.dt);
        ease_to(now.b.x, now.inside(middle - side, 44), 7, now.dt);
        face(now.a, now.b.x);
        now.b.facing = -now.a.facing;
        for (Pet* pet : now.everybody()) now.cheer(*pet, 9);
        if (t > 2.2f) end();
    }

    void sulk(Moment& now) {
        now.pose(now.a, PetAction::Rest, Mood::Grumpy, 0);
        now.cheer(now.b, 9);
        if (t > 1.8f) end();
    }
};

}  // namespace

// The caller owns the scene and sees it only as a Scene, since the concrete type is local to this
// file.
std::unique_ptr<Scene> make_skateboard_chase(const Opening& opening) {
    return std::make_unique<SkateboardChase>(opening);
}
