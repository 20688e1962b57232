/*
 * Moves a snowball along a line through start_x, let_go_x and end_x, which the constructor works
 * out from the width and the places of the cast. take_places lays the ball, push and run move it
 * through roll, and burst takes it away at the end of run, so roll must not be called after that.
 * The others get their places relative to the ball, times dir, so one set of offsets serves both
 * directions. The third pet and the fox are optional and tested for before use.
 */
#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <array>
#include <cmath>

// Two roll a snowball that grows and grows until it runs away from them. A third and the fox had better run too.

namespace {

enum : uint32_t { ball_prop, splash_prop };

constexpr float longest_track = 110;  // a straight one; farther back the snow has closed over it

struct GiantSnowballAvalanche final : StagedScene<GiantSnowballAvalanche> {
    static constexpr Gait gait{.rate = 8.4f, .cap = 2.5f, .snap = true};

    // 1 rolls to the right and -1 to the left. An offset times dir is ahead of the ball when
    // positive and behind it when negative.
    float dir = 1;
    float start_x = 0;  // of the ball
    float let_go_x = 0;
    float end_x = 0;
    // Kept between frames for now.every, which times the calls of the two pushers in run.
    float call_time = 0;

    static auto stages() {
        using S = GiantSnowballAvalanche;
        return std::array{&S::take_places, &S::push, &S::run, &S::cheer};
    }

    explicit GiantSnowballAvalanche(const Opening& opening) : StagedScene(opening) {
        // Comes before the sum below, which averages over the whole cast.
        widen_cast(*this, opening, 3);
        uses_fox = fox_can_join(opening.fox, opening.context.ground_y);
        float sum = 0;
        for (const size_t pet : cast) sum += opening.pets[pet].x;
        const float middle = sum / static_cast<float>(cast.size());
        const float width = opening.width();
        // A width of 640 gives 410, and from 650 up the cap of 420 holds.
        const float length = clamp_to(width - (width <= 700 ? 230.0f : 190.0f), 145, 420);
        dir = middle <= 0.52f * width ? 1.0f : -1.0f;
        // Mirrors x when the ball goes left, so the limits below are written once, for a ball
        // going right. Mirroring twice gives x back.
        const auto from_start = [&](float x) { return dir > 0 ? x : width - x; };
        // With width 800 and the middle at 600, dir is -1 and length 420. The mirrored 200 less
        // 134.4 is 65.6, which is raised to 100, so start_x is 700, let_go_x 540.4 and end_x 280.
        start_x = from_start(clamp_to(from_start(middle) - 0.32f * length, 100, width - 118 - length));
        let_go_x = start_x + 0.38f * length * dir;
        end_x = start_x + length * dir;
    }

    void take_places(Moment& now) {
        bool all_there = now.hurry(now.a, {start_x - 18 * dir, dir}, 150);
        // &= evaluates its right side in any case, so everybody keeps moving. With && the later
        // ones would stand still until the earlier ones had arrived.
        all_there &= now.hurry(now.b, {start_x - 64 * dir, dir}, 150);
        if (cast.size() > 2) all_there &= now.hurry(now.member(2), {let_go_x + 40 * dir, -dir}, 155);
        if (now.fox) {
            const bool there = now.hurry(*now.fox, {now.inside(let_go_x + 94 * dir, 32), -dir}, 165, 12.5f);
            if (there) now.fox->state = FoxState::Idle;
            all_there &= there;
        }
        for (Pet* pet : now.everybody()) pet->mood = Mood::Curious;
        if (!all_there && t < patience) return;

        const Vec2 place{start_x, now.ground_y};
        // The track begins with both ends at the ball. It has to be given here, because roll
        // writes through it.
        now.lay(ball_prop, stage::GiantSnowball{.track = stage::Track{place, place}}, start_x);
        now.a.show_emote(EmoteKind::Snowflake, 0, 1.3f);
        now.play(SoundCue::SnowThump);
        next();
    }

    void roll(Moment& now, float x, float radius, float speed) const {
        Prop& prop = now.thing(ball_prop);
        auto& ball = prop.as<stage::GiantSnowball>();
        ball.radius = radius;
        // Distance over radius is the angle of a ball that rolls without slipping. prop.x is still
        // the place from the last frame, so this must come before set_down.
        ball.roll += (x - prop.x) / std::max(radius, 3.5f);
        ball.speed = speed;
        ball.track->to.x = x;
        // With dir 1, from at 165.6 and x at 325.2, the track would be 159.6 long, so from moves
        // up to 215.2.
        if ((x - ball.track->from.x) * dir > longest_track) ball.track->from.x = x - longest_track * dir;
        now.set_down(prop, x);
        for (Pet* pet : now.everybody()) now.look(*pet, x, radius);
    }

    // Somebody who keeps its distance from the ball.
    void keep_up(Moment& now, Pet& pet, float x) const {
        // 320 a second is enough to stay with the ball, which peaks at 1.55 * 260.4 / 1.9, about
        // 212, on the longest course.
        now.shift(pet, x, 320 * now.dt);
        pet.facing = dir;
    }

    void push(Moment& now) {
        enum { worries };
        constexpr float duration = 2.2f;
        const float way = clamp_to(t / duration, 0, 1);
        // Ends at 25.5, the radius run starts with, so the ball doesn't jump in size between the
        // stages.
        const float radius = 4.5f + 21 * way;
        const float x = start_x + (let_go_x - start_x) * way;
        roll(now, x, radius, 0.45f * (let_go_x - start_x) / duration);
        keep_up(now, now.a, x - (16 + radius) * dir);
        keep_up(now, now.b, x - (48 + radius) * dir);
        for (Pet* pet : {&now.a, &now.b}) {
            now.pose(*pet, PetAction::Walk, way < 0.55f ? Mood::Content : Mood::Grumpy, 9 + 3.5f * way);
        }
        if (now.chance(9)) now.puffs(x - 0.55f * radius * dir, 2, -48 * dir, 1);
        if (cast.size() > 2) {
            Pet& waiting = now.member(2);
            // Reached at 0.58 * 2.2, about 1.28 seconds, shortly after the fox begins to cower at
            // 1.1.
            const bool worried = way >= 0.58f;
            now.pose(waiting, worried ? PetAction::Wobbling : PetAction::Rest, worried ? Mood::Startled : Mood::Curious,
                     worried ? 9 : 0);
            if (worried && once(worries)) waiting.show_emote(EmoteKind::Question, 0, 1.1f);
        }
        if (now.fox) now.fox->state = way < 0.5f ? FoxState::Idle : FoxState::Cower;
        if (t < duration) return;
        now.show(EmoteKind::Exclaim, 1.4f);
        now.play(SoundCue::Whoosh);
        now.play(SoundCue::Pip);
        next();
    }

    // Faster and faster.
    void run(Moment& now) {
        constexpr float duration = 1.9f;
        const float way = clamp_to(t / duration, 0, 1);
        const float radius = 25.5f + 6.5f * way;
        const float length = end_x - let_go_x;
        // Halfway in time the ball has done 0.5 * 0.725 = 0.3625 of the way. The speed handed to
        // roll is the derivative of this curve, from 0.45 to 1.55 of the average, so change both
        // together.
        const float x = let_go_x + length * way * (0.45f + 0.55f * way);
        roll(now, x, radius, (0.45f + 1.1f * way) * length / duration);
        if (now.chance(16)) now.puffs(x - 0.65f * radius * dir, 3, -78 * dir, 2);

        const float behind = radius + 10 * way;
        // True for a little more than half of each swing. The two behind get opposite poses from
        // it, so they don't bound in step.
        const bool bounds = std::sin(8.5f * t) > -0.15f;
        keep_up(now, now.a, x - (18 + behind) * dir);
        keep_up(now, now.b, x - (64 + behind) * dir);
        now.pose(now.a, bounds ? PetAction::Hop : PetAction::Walk, Mood::Startled, 14);
        now.pose(now.b, bounds ? PetAction::Walk : PetAction::Hop, Mood::Startled, 14);
        if (now.every(call_time, 0.95f)) {
            call(now.a);
            call(now.b);
        }
        if (cast.size() > 2) {
            Pet& runner = now.member(2);
            keep_up(now, runner, x + (24 + radius + 6 * way) * dir);
            now.pose(runner, bounds ? PetAction::Hop : PetAction::Walk, Mood::Startled, 16.5f);
            call(runner);
        }
        if (now.fox) {
            Fox& fox = *now.fox;
            // The offset grows to 82 + 32 + 8 = 122, but the ball may end 118 from the edge, so
            // the fox is held back at the margin.
            glide(fox.x, now.inside(x + (82 + radius + 8 * way) * dir, 30), 320 * now.dt);
            fox.facing = dir;
            fox.turn = 0.85f;  // back to the ball
            fox.state = FoxState::Flee;
            fox.leg_phase += 22 * now.dt;
        }
        if (t < duration) return;
        burst(now);
        next();
    }

    static void call(Pet& pet) {
        // Leaves an emote that is already showing alone, so the third pet can call in each frame
        // without starting it over.
        if (pet.emote_kind == EmoteKind::None) pet.show_emote(EmoteKind::Exclaim, 0, 1.3f);
    }

    void burst(Moment& now) const {
        constexpr Fountain sparkles{18, 0.22f, 0.08f, 0.793f, 95, 145, 20, 14};
        constexpr Fountain lumps{14, 0.28f, 0.05f, 0.836f, 65, 135, 18, 10};
        SceneContext& context = now.context;
        const auto chance = [&] { return scene_rand(context); };
        now.take_away(ball_prop);
        now.flash(splash_prop, end_x, 30);
        spout(context, sparkles, end_x, now.ground_y - 22, [&](float x, float y, float vx, float vy, size_t) {
            context.particles.push_back(spawn_confetti(x, y, vx, vy));
        });
        spout(context, lumps, end_x, now.ground_y - 22,
              [&](float x, float y, float vx, float vy, size_t) { add_snow(context, x, y, vx, vy); });
        for (int i = 0; i < 12; ++i) {
            // Spreads the flakes up to 42 to either side of end_x, and the next line puts them 28
            // to 72 above the ground.
            const float x = now.inside(end_x + 84 * (chance() - 0.5f), 10);
            Particle flake = spawn_snowflake(2, x, now.ground_y - 28 - 44 * chance(), false, 1, 1);
            flake.vx = 55 * (chance() - 0.5f);
            context.particles.push_back(flake);
        }
        for (Pet* pet : now.everybody()) pet->squash = 0.9f;
        now.show(EmoteKind::Heart, 2.25f);
        now.play(SoundCue::SnowThump);
        now.play(SoundCue::Arpeggio);
    }

    // Where the ball was, round which they hop.
    float place(const Moment& now, size_t i) const {
        constexpr std::array<float, 2> two{-26, 26};
        constexpr std::array<float, 3> three{-28, -74, 36};
        // With three, those who ran behind the ball stay behind and the one ahead stays ahead.
        // at() throws for an index past the table, so a cast of more than three needs a longer
        // one.
        return now.inside(end_x + (cast.size() > 2 ? three.at(i) : two.at(i)) * dir, 42);
    }

    void cheer(Moment& now) {
        constexpr float flight = 0.65f;
        // Half a sine wave: 22 high at 0.325 seconds and back on the ground at 0.65, where the
        // zero takes over before the sine would turn negative.
        const float height = t < flight ? 22 * std::sin(pi * t / flight) : 0;
        for (size_t i = 0; i < cast.size(); ++i) {
            Pet& pet = now.member(i);
            glide(pet.x, place(now, i), 260 * now.dt);
            now.rise(pet, height);
            face(pet, end_x);
            // Picks the last of the cast, whether there are two or three.
            const bool bounds = i + 1 == cast.size() && t >= 0.7f && t <= 1.25f;
            now.pose(pet, bounds ? PetAction::Bound : PetAction::Hop, Mood::Laughing, 10.5f);
            now.look(pet, end_x, 22);
        }
        if (now.fox) {
            Fox& fox = *now.fox;
            glide(fox.x, now.inside(end_x + 88 * dir, 42), 120 * now.dt);
            fox.facing = -dir;
            // Undoes the 0.85 from run.
            fox.turn = 0;
            fox.state = t < 1.45f ? FoxState::Bounce : FoxState::Idle;
            fox.leg_phase += 13.5f * now.dt;
        }
        if (t >= 2.25f) next();
    }
};

}  // namespace

std::unique_ptr<Scene> make_giant_snowball_avalanche(const Opening& opening) {
    return std::make_unique<GiantSnowballAvalanche>(opening);
}
