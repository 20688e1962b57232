/*
 * Plays a snowball fight in three phases: build_forts raises both forts brick by brick, battle
 * exchanges eight throws, and make_up brings the teams together. A member's index in the cast
 * settles everything about it: its parity gives the side and facing, its half the place in the
 * row. The throw counter links the steps of the battle, since a turn number yields the thrower,
 * the target and the tag of the ball, and land works them out again from that number.
 */
#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <array>
#include <cmath>

// Two teams build a fort each and pelt each other with snowballs. Then they meet in the middle and make up.

namespace {

enum : uint32_t { left_fort, right_fort, first_ball };

constexpr int throws = 8;

struct TeamSnowballWar final : StagedScene<TeamSnowballWar> {
    static constexpr Gait gait{.rate = 8.2f};

    float left_x = 0;  // of the forts
    float right_x = 0;
    // Also the number of the next turn: ball n has the tag first_ball + n.
    int thrown = 0;
    size_t thrower = 0;  // the last one, and when it threw
    float throw_time = -1;
    size_t hit = 0;  // who was hit last, and when
    float hit_time = -1;

    static auto stages() {
        using S = TeamSnowballWar;
        return std::array{&S::build_forts, &S::battle, &S::make_up};
    }

    explicit TeamSnowballWar(const Opening& opening) : StagedScene(opening) {
        widen_cast(*this, opening, 6, true);
        const float middle = opening.width() / 2;
        // Half the distance between the forts: 145 on a stage 1000 wide, but 76 on one of 400 and
        // 175 on one of 2000.
        const float apart = clamp_to(0.145f * opening.width(), 76, 175);
        left_x = opening.inside(middle - apart, 75);
        right_x = opening.inside(middle + apart, 75);
    }

    // Those at even places in the cast stand on the left, the others on the right.
    static float team_facing(size_t i) { return i % 2 == 0 ? 1.0f : -1.0f; }
    float fort_x(size_t i) const { return i % 2 == 0 ? left_x : right_x; }

    // Behind one another, from a place on.
    static float row(size_t i, float x, float nearest, float between) {
        // i / 2 drops the remainder on purpose, so members 0 and 1 are both in front. With nearest
        // 22 and between 34, member 0 stands at x - 22, member 2 at x - 56 and member 1 at x + 22.
        return x - team_facing(i) * (nearest + between * static_cast<float>(i / 2));
    }

    void build_forts(Moment& now) {
        enum { begins };
        if (once(begins)) {
            now.lay(left_fort, stage::TeamFort{.blue = true}, left_x);
            now.lay(right_fort, stage::TeamFort{}, right_x);
        }
        const auto bricks = static_cast<uint8_t>(std::clamp(to_whole<int>(t / 0.42f), 1, 6));
        // Must be worked out before the loop stores the new count. The left fort can speak for
        // both, as they grow alike.
        const bool grows = bricks > now.thing(left_fort).as<stage::TeamFort>().bricks;
        if (grows) now.play(SoundCue::SnowThump);
        for (const uint32_t fort : {left_fort, right_fort}) {
            Prop& prop = now.thing(fort);
            prop.as<stage::TeamFort>().bricks = bricks;
            if (grows) now.puffs(prop.x, 12, 0, 3);
        }
        bool all_there = true;
        for (size_t i = 0; i < cast.size(); ++i) {
            Pet& pet = now.member(i);
            const bool there = now.hurry(pet, {now.inside(row(i, fort_x(i), 22, 34), 42), team_facing(i)}, 95);
            if (there) now.pose(pet, PetAction::Peer, Mood::Grumpy, 11);
            pet.mood = Mood::Grumpy;
            now.look(pet, fort_x(i), 14);
            all_there &= there;
        }
        // The forts are full after about 2.5 s. Whoever can't reach a place holds the scene up
        // only until `patience` runs out.
        if (t > 2.8f && (all_there || t > patience)) next();
    }

    // The teams take turns, and their members too.
    size_t of_team(size_t team, int turn) const {
        // A cast of five gives 3 on the left and 2 on the right. It needs at least two members, or
        // the right team is empty and the remainder below divides by zero. With four, turns 0 to 3
        // are thrown by 0, 1, 2 and 3 at 1, 0, 3 and 2.
        const size_t members = (cast.size() + 1 - team) / 2;
        return team + 2 * (static_cast<size_t>(turn / 2) % members);
    }
    size_t who_throws(int turn) const { return of_team(static_cast<size_t>(turn % 2), turn); }
    size_t who_is_meant(int turn) const { return of_team(static_cast<size_t>(1 - turn % 2), turn); }

    void battle(Moment& now) {
        // The eighth ball leaves at 0.7 + 7 * 0.68 = 5.46 s and flies for 0.65 s, so it is down
        // before the phase ends at 6.6 s.
        if (t >= 0.7f + 0.68f * static_cast<float>(thrown) && thrown < throws) throw_ball(now);
        for (int turn = 0; turn < thrown; ++turn) {
            const Prop* ball = now.find(first_ball + static_cast<uint32_t>(turn));
            // A ball starts 24 above the ground, already within these 26, so without the test for
            // falling it would land as soon as it was thrown.
            if (ball && ball->vy >= 0 && ball->y >= now.ground_y - 26) land(now, *ball, turn);
        }
        for (size_t i = 0; i < cast.size(); ++i) fight(now, i);
        if (t <= 6.6f) return;
        now.play(SoundCue::Arpeggio);
        next();
    }

    // So that it comes down on the one who is meant.
    void throw_ball(Moment& now) {
        constexpr float flight = 0.65f;
        constexpr float gravity = 680;
        thrower = who_throws(thrown);
        throw_time = t;
        const bool last = thrown == throws - 1;
        const float from = now.member(thrower).x + 12 * team_facing(thrower);
        Prop& ball = now.add(first_ball + static_cast<uint32_t>(thrown),
                             stage::ThrownSnowball{.size = last ? 1.35f : 1.0f}, from, 24);
        ball.vx = (now.member(who_is_meant(thrown)).x - from) / flight;
        // Half the flight goes up and half comes down: -680 * 0.65 / 2 = -221. `gravity` has to
        // agree with the pull on the flying ball, or it misses the moment that vx is reckoned for.
        ball.vy = -gravity * flight / 2;
        now.play(SoundCue::Whoosh);
        ++thrown;
    }

    void land(Moment& now, const Prop& ball, int turn) {
        now.puffs(ball.x, now.ground_y - ball.y, 0, 6);
        now.play(SoundCue::Boop);
        now.take_away(first_ball + static_cast<uint32_t>(turn));
        // Even turns come from the left, so their balls stick to the right fort, three at most.
        auto& fort = now.thing(turn % 2 == 0 ? right_fort : left_fort).as<stage::TeamFort>();
        fort.balls = static_cast<uint8_t>(std::min(fort.balls + 1, 3));
        hit = who_is_meant(turn);
        hit_time = t;
        now.member(hit).show_emote(EmoteKind::Star, 0, 1);
        now.member(hit).squash = 0.55f;
    }

    // By turns they duck and look out.
    void fight(Moment& now, size_t i) const {
        Pet& pet = now.member(i);
        pet.facing = team_facing(i);
        now.look(pet, fort_x(i + 1), 20);
        // The sine changes sign about every 1.3 s. Members 0 and 3 look out while 1 and 2 duck, so
        // neighbours in a row and those face to face are in opposite states.
        const bool looks_out = (std::sin(2.4f * t) > 0) != ((i / 2 + i) % 2 == 1);
        // The order of these cases matters: being hit outranks throwing, and both outrank the
        // ducking.
        if (i == hit && hit_time >= 0 && t < hit_time + 0.7f) {
            now.pose(pet, PetAction::Rest, Mood::Dizzy, 3);
        } else if (i == thrower && throw_time >= 0 && t < throw_time + 0.35f) {
            now.pose(pet, PetAction::Hop, Mood::Cheeky, 9);
        } else if (looks_out) {
            now.pose(pet, PetAction::Rest, Mood::Laughing, 3);
        } else {
            now.pose(pet, PetAction::Crouch, Mood::Grumpy, 3);
        }
    }

    void make_up(Moment& now) {
        enum { begins };
        const float middle = (left_x + right_x) / 2;
        if (once(begins)) {
            now.thing(left_fort).fading = now.thing(right_fort).fading = true;
            for (size_t i = 0; i < cast.size(); i += 2) now.member(i).show_emote(EmoteKind::Heart, 0, 1.6f);
        }
        for (size_t i = 0; i < cast.size(); ++i) {
            Pet& pet = now.member(i);
            // The front two stop 24 to either side of the middle, face to face. The phase ends by
            // time alone, so nobody has to arrive.
            if (now.walk(pet, {row(i, middle, 24, 36), team_facing(i)}, 85)) {
                now.pose(pet, PetAction::Hop, Mood::InLove, 8);
            }
            pet.mood = Mood::InLove;
            now.look(pet, middle + 25 * team_facing(i), 20);
        }
        if (t > 2.8f) next();
    }
};

}  // namespace

std::unique_ptr<Scene> make_team_snowball_war(const Opening& opening) {
    return std::make_unique<TeamSnowballWar>(opening);
}
