/*
 * Marches two or three pets in a row, with a fox behind them if it can join, until the first stops
 * at a snowflake and the rest bump into it. The constructor picks the leader, the direction and
 * the route. behind() turns a distance along the train into a place and a facing, so nearly all
 * movement works the same in both directions. The stages hand over to each other by position:
 * march ends when the first arrives, stop when the second touches it, and pile_up then plays the
 * bumps before they gather.
 */
#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <array>
#include <cmath>

// Two or three march like the cars of a train, the fox at the end. The first one stops to marvel at a snowflake and the
// others run into it.

namespace {

enum : uint32_t { flake_prop, first_sparkle, second_sparkle };

// From one car to the next while marching. The fox gets the place after the last car with a few px
// more.
constexpr float car_length = 48;
constexpr float closed_up = 30;  // what is left of it when they bump into each other

struct PetTrainParade final : StagedScene<PetTrainParade> {
    static constexpr Gait gait{.rate = 8.2f, .cap = 2.3f, .snap = true};

    float dir = 1;
    float start_x = 0;  // both of the first one
    float end_x = 0;
    float flake_x = 0;
    float call_time = 0;
    float heart_time = 0;
    size_t turn = 0;  // counts those who call, and those over whom a heart rises

    static auto stages() {
        using S = PetTrainParade;
        return std::array{&S::line_up, &S::march, &S::stop, &S::pile_up, &S::gather};
    }

    explicit PetTrainParade(const Opening& opening) : StagedScene(opening) {
        widen_cast(*this, opening, 3);
        uses_fox = fox_can_join(opening.fox, opening.context.ground_y);
        const auto leads = [&](size_t pet) { return build_of(opening.pets[pet].species) == PetBuild::Bird; };
        const auto leader = std::find_if(cast.begin(), cast.end(), leads);
        // The first bird found leads the train and swaps places with whoever was first; the others
        // keep their order. Without a bird the cast stays as it is.
        if (leader != cast.end()) std::iter_swap(cast.begin(), leader);

        // Towards the farther end.
        const float width = opening.width();
        // Room for what follows the first one: a third pet or a fox needs more, and both together
        // are given no more than one of them.
        const float train = cast.size() > 2 || uses_fox ? 164.0f : 104.0f;
        const float route = clamp_to(width - train - 116, 90, 210);
        // With three pets on a stage 800 px wide the route is 210 px and the end 0.64 * 800 = 512,
        // so they march from 302 to 512. To the left it is mirrored, from 498 to 288.
        const float end = clamp_to(0.64f * width, train + route, width - 60);
        dir = opening.pets[cast[0]].x <= width / 2 ? 1.0f : -1.0f;
        end_x = dir > 0 ? end : width - end;
        start_x = end_x - route * dir;
        flake_x = opening.inside(end_x + 24 * dir, 24);
    }

    Spot behind(const Moment& now, float x, float distance, float margin) const {
        return {now.inside(x - distance * dir, margin), dir};
    }
    static float number(size_t car) { return static_cast<float>(car); }
    float cars() const { return number(cast.size()); }

    void line_up(Moment& now) {
        bool all_there = true;
        for (size_t i = 0; i < cast.size(); ++i) {
            now.member(i).mood = Mood::Content;
            // &= calls hurry even after a car has failed to be there, so the whole train moves in
            // each frame. && would stop at the first one missing.
            all_there &= now.hurry(now.member(i), behind(now, start_x, car_length * number(i), 32), 165);
        }
        if (now.fox) {
            const Spot last = behind(now, start_x, car_length * cars() + 16, 36);
            const bool there = now.hurry(*now.fox, last, 145, 12);
            if (there) now.fox->state = FoxState::Idle;
            all_there &= there;
        }
        // Also waits for the fox, but no longer than patience allows.
        if (!all_there && t < patience) return;
        now.a.show_emote(EmoteKind::Note, 0, 1.4f);
        now.play(SoundCue::Arpeggio);
        next();
    }

    // Each bobs a little later than the one before it.
    void march(Moment& now) {
        const bool arrived = now.walk(now.a, end_x, 76);
        for (size_t i = 0; i < cast.size(); ++i) {
            Pet& car = now.member(i);
            // The followers aim at where the first one is now, not at the end of the route. They
            // are a little faster than its 76, so a gap closes again.
            if (i > 0) now.walk(car, behind(now, now.a.x, car_length * number(i), 30), 84);
            const bool up = std::sin(3.4f * t + 0.85f * number(i)) > 0.05f;
            now.pose(car, up ? PetAction::Hop : PetAction::Walk, up ? Mood::Laughing : Mood::Content, 1);
            car.facing = dir;
            now.look(car, car.x + 40 * dir, 16);
        }
        // Goes round the train, one note every 0.75 s: first, second, third and first again.
        if (now.every(call_time, 0.75f)) now.member(turn++ % cast.size()).show_emote(EmoteKind::Note, 0, 1.3f);
        fox_follows(now, now.a.x, car_length * cars() + 16, 88);
        sink_flake(now);
        if (!arrived) return;
        now.pose(now.a, PetAction::Crouch, Mood::Curious, 0);
        now.a.show_emote(EmoteKind::Question, 0, 1);
        now.play(SoundCue::Pip);
        next();
    }

    void fox_follows(Moment& now, float x, float distance, float speed) const {
        if (!now.fox) return;
        now.walk(*now.fox, behind(now, x, distance, 34), speed, 11.5f);
        now.fox->facing = dir;
        now.fox->state = FoxState::Wander;
        now.fox->leg_phase += 9.5f * now.dt;
    }

    void sink_flake(Moment& now) {
        constexpr float lowest = 9;
        Prop* flake = now.find(flake_prop);
        // The flake is looked up first, so there is one at most, though march and stop both call
        // this. It sinks from 58 to 9 px above the ground in about 2 s and goes on sinking across
        // the change of stage.
        if (!flake && t >= 0.85f) {
            flake = &now.add(flake_prop, stage::ParadeSnowflake{}, flake_x, 58);
            flake->pinned = true;
            flake->fade_delay = 0.6f;
        }
        if (flake) glide(flake->y, now.ground_y - lowest, 24 * now.dt);
    }

    void stop(Moment& now) {
        now.pose(now.a, PetAction::Crouch, Mood::Curious, 0);
        now.look(now.a, flake_x, 8);
        sink_flake(now);
        // The second car alone decides when the pile-up begins. The third may still be on its way,
        // and pile_up brings it in.
        const bool touches = close_up(now, 1);
        if (cast.size() > 2) close_up(now, 2);
        fox_follows(now, end_x, closed_up * cars() + 18, 110);
        if (touches) next();
    }

    // True when it touches the one before it.
    bool close_up(Moment& now, size_t number_of_car) const {
        Pet& car = now.member(number_of_car);
        // Measured from end_x and not from the first one, which jolt pushes forward. The second
        // stops 30 px behind that point and the third 60.
        const bool there = now.walk(car, behind(now, end_x, closed_up * number(number_of_car), 28), 108);
        now.pose(car, number_of_car == 1 ? PetAction::Walk : PetAction::Hop, Mood::Content, 9);
        car.facing = dir;
        return there;
    }

    void pile_up(Moment& now) {
        enum { first_bump, second_bump, fox_bumps };
        if (once(first_bump)) {
            now.a.show_emote(EmoteKind::Exclaim, 0, 1.2f);
            now.a.squash = 0.75f;
            bump(now, now.member(1), first_sparkle, 32, 45);
            now.play(SoundCue::Boop);
        }
        jolt(now);
        now.pose(now.member(1), t < 0.95f ? PetAction::Sprawl : PetAction::Wobbling, Mood::Startled, 10);
        if (cast.size() > 2) {
            Pet& last = now.member(2);
            // The order matters: after the bump the car is no longer moved, before it close_up
            // runs in every frame, and the flag is set only when the car is there and 0.26 s have
            // passed.
            if (!happened(second_bump) && close_up(now, 2) && t >= 0.26f && once(second_bump)) {
                bump(now, last, second_sparkle, 34, 40);
                now.play(SoundCue::SnowThump);
            }
            if (happened(second_bump)) {
                now.pose(last, t < 1.15f ? PetAction::Roll : PetAction::Wobbling, Mood::Startled, 10.5f);
            }
        }
        if (now.fox && t < 0.5f) {
            fox_follows(now, end_x, closed_up * cars() + 22, 110);
        } else if (now.fox) {
            // The fox keeps running for half a second and bumps after that, wherever it has got
            // to. Then it rolls on its back until 1.35 s.
            if (once(fox_bumps)) {
                now.puffs(now.fox->x, 5, 35 * dir, 6);
                now.play(SoundCue::Pip);
            }
            now.fox->state = t < 1.35f ? FoxState::RollOnBack : FoxState::Shake;
            now.fox->leg_phase += 12 * now.dt;
        }
        if (t < 2.05f) return;

        now.rise(now.a, 0);
        if (Prop* flake = now.find(flake_prop)) {
            flake->fading = true;
            flake->fade_delay = 0.25f;
        }
        now.play(SoundCue::Arpeggio);
        next();
    }

    void bump(Moment& now, Pet& car, uint32_t sparkle, float height, float spray) const {
        car.show_emote(EmoteKind::Star, 0, 1.3f);
        car.squash = 0.85f;
        // Half of the closed gap ahead of the car, where it meets the one before it.
        const float x = now.inside(car.x + closed_up / 2 * dir, 24);
        now.flash(sparkle, x, height);
        now.puffs(x, 6, spray * dir, 4);
    }

    // The first one is thrown up and forward.
    void jolt(Moment& now) const {
        constexpr float flight = 0.35f;
        glide(now.a.x, now.inside(end_x + 6 * dir, 28), 60 * now.dt);
        // Half a sine wave: 11 px up at 0.175 s and back on the ground at 0.35 s, where it stays.
        now.rise(now.a, t < flight ? 11 * std::sin(pi * t / flight) : 0);
        now.pose(now.a, PetAction::Wobbling, Mood::Startled, 11);
    }

    void gather(Moment& now) {
        enum { cheers };
        const float centre = now.inside(end_x - 14 * dir, 84);
        const float reach = cast.size() > 2 ? 48.0f : 26.0f;
        for (size_t i = 0; i < cast.size(); ++i) {
            Pet& pet = now.member(i);
            // Three stand at 1, 0 and -1, two at 1 and -1, times the reach. With dir = 1 that is
            // 48 px right of the centre, in it and 48 px left, or 26 px to either side. The first
            // one, with a place above 0, turns round to the others.
            const float place = cast.size() > 2 ? 1 - number(i) : 1 - 2 * number(i);
            const float x = now.inside(centre + reach * place * dir, 30);
            pet.mood = Mood::Laughing;
            if (now.walk(pet, {x, place > 0 ? -dir : dir}, 115)) now.cheer(pet, 8.5f);
            now.look(pet, centre, 20);
        }
        if (once(cheers)) {
            // march has used the same counter for the notes; from 0 the hearts begin over the
            // first one again.
            turn = 0;
            now.show(EmoteKind::Heart, 1.6f);
        }
        if (now.fox && now.walk(*now.fox, behind(now, centre, cast.size() > 2 ? 98 : 72, 36), 125, 11)) {
            now.fox->state = t < 1.2f ? FoxState::Bounce : FoxState::Idle;
            now.fox->leg_phase += 13 * now.dt;
        }
        if (now.every(heart_time, 0.42f)) raise_heart(now);
        if (t >= 2.55f) next();
    }

    // Over each in turn, but never more than three at once.
    void raise_heart(Moment& now) {
        const auto& particles = now.context.particles;
        const auto is_heart = [](const Particle& particle) { return particle.kind == ParticleKind::Heart; };
        // Returns before the turn is counted, so nobody is passed over when there are too many
        // hearts already.
        if (std::count_if(particles.begin(), particles.end(), is_heart) >= 3) return;
        // With a fox there is one turn more: two pets and a fox go 0, 1, 2, 0. Without it `who`
        // stays below the cast's size, so the fox is touched only when it is there.
        const size_t who = turn++ % (cast.size() + (now.fox ? 1 : 0));
        const bool is_fox = who == cast.size();
        const float x = is_fox ? now.fox->x : now.member(who).x;
        const float height = is_fox ? 50 : companion_profile(now.member(who).species).head_height + 10;
        rise_heart(now.context, x + 6 * (scene_rand(now.context) - 0.5f), now.ground_y - height);
    }
};

}  // namespace

std::unique_ptr<Scene> make_pet_train_parade(const Opening& opening) {
    return std::make_unique<PetTrainParade>(opening);
}
