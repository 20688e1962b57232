/*
 * Plays a race of up to six pets: a bear comes in, calls them to their marks, whistles, jogs after
 * them and leaves again. The constructor works out the course, the starting places and the coach's
 * post, and draw_order() gives each racer a rank and a habit of pace. In race(), run() steers them
 * by a planned time for each rank, make_way() lets the better one past, and stop() parks them
 * beyond the line. The coach is laid in coach_comes() and the course in hear_call(), so these must
 * come before the stages that look them up. racers and the cast share their indices.
 */
#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

// The Coach Bear calls up to six to the start and whistles. Who wins is drawn beforehand; the pace makes it come true.

namespace {

enum : uint32_t { coach_prop, course_prop };

constexpr size_t most_racers = 6;
constexpr float longest_course = 900;  // a longer one would be run faster than anybody can
constexpr float fastest = 400;         // px/s

struct Racer {
    size_t rank = 0;  // 0 = the winner
    float start_x = 0;
    float early = 0;  // so much faster in the first half, and slower in the second
    bool stopped = false;
};

template <typename T>
void shuffle(std::vector<T>& list, SceneContext& context) {
    // Goes from the back, swapping each place with a random one at or before it, so that no order
    // is favoured. A list of one or none stays as it is.
    for (size_t k = list.size(); k > 1; --k) std::swap(list[k - 1], list[scene_pick_index(context, k)]);
}

struct CoachBearRace final : StagedScene<CoachBearRace> {
    static constexpr Gait gait{.rate = 8.4f, .cap = 2.5f, .reach = 3.5f, .snap = true};

    std::vector<Racer> racers;  // in the order of the cast
    float start_x = 0;
    float finish_x = 0;
    float coach_x = 0;
    float puff_time = 0;
    float cheer_time = 0;  // of the coach
    bool won = false;

    static auto stages() {
        using S = CoachBearRace;
        return std::array{&S::coach_comes, &S::hear_call, &S::line_up, &S::whistle, &S::race, &S::coach_leaves};
    }

    explicit CoachBearRace(const Opening& opening) : StagedScene(opening) {
        widen_cast(*this, opening, most_racers);
        // Entry i belongs to member i of the cast, so this has to follow widen_cast(). Its limit
        // most_racers also keeps the indices within the fixed arrays of that size used below.
        racers.resize(cast.size());
        const float width = opening.width();
        const std::vector<float> places = line(opening);
        const float depth = places.back();
        // Behind the last racer 84 px are kept: it then starts at 84 and the coach stands 38 px
        // behind it at 46, the least coach_x allows. On wide screens 18 % of the width takes over,
        // and 44 % or 160 px is the upper limit.
        start_x = std::min(std::max(depth + 84, 0.18f * width), std::max(0.44f * width, 160.0f));
        const bool narrow = width <= 700;
        const float finish =
            clamp_to((narrow ? 0.72f : 0.76f) * width, start_x + 140, width - (narrow ? 86.0f : 102.0f));
        // With a width of 3000 and the start at 540, the finish would be at 2280; the longest
        // course brings it back to 1440.
        finish_x = std::min(finish, start_x + longest_course);
        for (size_t i = 0; i < racers.size(); ++i) racers[i].start_x = start_x - places[i];
        coach_x = std::max(racers.back().start_x - 38, 46.0f);
        draw_order(opening.context);
    }

    // How far behind the line each of them starts, closer together where there is little room.
    std::vector<float> line(const Opening& opening) const {
        constexpr float first = 16;
        const auto width_of = [&](size_t i) { return opening.build(cast[i]).start_width; };
        std::vector<float> places{first};
        for (size_t i = 1; i < cast.size(); ++i) {
            // Half of both widths plus a tenth, so neighbours stand close without touching.
            places.push_back(places.back() + 0.55f * (width_of(i - 1) + width_of(i)));
        }
        const float width = opening.width();
        const float room = std::max(52.0f, width <= 700 ? 0.24f * width : 0.42f * width - 62);
        // A single racer leaves here too, as 16 is below the least room of 52; the division below
        // therefore has a distance to divide by.
        if (places.back() <= room) return places;
        // The first place stays at 16 and the gaps shrink. At a width of 600 the room is 144: a
        // row 216 deep gets (144 - 16) / (216 - 16) = 0.64, and a place at 116 moves to 80. Below
        // 0.55 they are not pushed together, even if the row then needs more room.
        const float squeeze = clamp_to((room - first) / (places.back() - first), 0.55f, 1);
        for (float& place : places) place = first + (place - first) * squeeze;
        return places;
    }

    void draw_order(SceneContext& context) {
        // The winner isn't assigned anything: it keeps the default rank 0, while the others get 1
        // and up in shuffled order.
        const size_t winner = scene_pick_index(context, racers.size());
        std::vector<size_t> others;
        for (size_t i = 0; i < racers.size(); ++i) {
            if (i != winner) others.push_back(i);
        }
        shuffle(others, context);
        for (size_t i = 0; i < others.size(); ++i) racers[others[i]].rank = i + 1;

        constexpr std::array<float, most_racers> habits{0.34f, -0.32f, 0.06f, 0.22f, -0.18f, -0.06f};
        // Takes as many habits from the front as there are racers, so that even two of them get
        // opposite ones, 0.34 and -0.32. A little chance is added so that races differ.
        std::vector<float> drawn(habits.begin(), habits.begin() + static_cast<std::ptrdiff_t>(racers.size()));
        shuffle(drawn, context);
        for (size_t i = 0; i < racers.size(); ++i) {
            racers[i].early = clamp_to(drawn[i] + 0.06f * (scene_rand(context) - 0.5f), -0.38f, 0.38f);
        }
    }

    stage::CoachBear& coach(const Moment& now) const { return now.thing(coach_prop).as<stage::CoachBear>(); }

    void coach_stands(Moment& now, CoachMotion motion) const {
        coach(now).motion = motion;
        coach(now).facing = 1;
    }

    // A step or bound is so long, px.
    void coach_moves(Moment& now, CoachMotion motion, float way) const {
        const float stride = motion == CoachMotion::Run ? 43.2f : 30.4f;
        Prop& prop = now.thing(coach_prop);
        auto& bear = prop.as<stage::CoachBear>();
        bear.motion = motion;
        bear.facing = way < 0 ? -1.0f : 1.0f;
        bear.x += way;
        // The legs turn with the distance and not with time, a full circle per stride, so the feet
        // don't slide when the speed changes.
        bear.walk_phase += two_pi * std::fabs(way) / stride;
        // bear.x may lie beyond the edge while the prop itself is kept on the monitor; the bear
        // can thus walk in and out of sight.
        now.set_down(prop, clamp_to(bear.x, 1, monitor_end(now) - 1));
    }

    static float monitor_end(const Moment& now) { return now.width + now.context.end_margin; }
    static float out_of_sight(const Moment& now) { return monitor_end(now) + 40; }

    // From the far end; the wider the monitor, the more it hurries.
    void coach_comes(Moment& now) {
        enum { enters };
        const float entry = out_of_sight(now);
        if (once(enters)) {
            now.lay(coach_prop, stage::CoachBear{.x = entry}, entry).fade_delay = 0.25f;
        }
        // Aims at 380 px/s but takes between 1.45 and 6 s: 400 px are covered in 1.45 s at about
        // 276 px/s, and 3000 px in 6 s at 500.
        const float speed = (entry - coach_x) / clamp_to((entry - coach_x) / 380, 1.45f, 6);
        const float left = coach(now).x - coach_x;
        // The last step is cut to what is left, so the coach stops at its post and doesn't run
        // past it.
        coach_moves(now, speed > 200 ? CoachMotion::Run : CoachMotion::Walk, -std::min(speed * now.dt, left));
        for (Pet* pet : now.everybody()) {
            now.pose(*pet, PetAction::Rest, Mood::Neutral, 0);
            face(*pet, coach(now).x);
            now.look(*pet, coach(now).x, 20);
        }
        if (coach(now).x > coach_x) return;
        coach_stands(now, CoachMotion::Stand);
        now.show(EmoteKind::Exclaim, 1);
        now.play(SoundCue::TrainWhistle);
        now.play(SoundCue::Pip);
        next();
    }

    // True when everybody is on its mark.
    bool take_marks(Moment& now, float speed) const {
        bool all_there = true;
        for (size_t i = 0; i < racers.size(); ++i) {
            Pet& pet = now.member(i);
            const bool there = now.hurry(pet, {racers[i].start_x, 1}, speed);
            if (there) now.pose(pet, PetAction::Crouch, Mood::Curious, 3.5f);
            // No early exit here: the loop must go on to the others, or they would stand still
            // until this one has arrived.
            all_there &= there;
        }
        return all_there;
    }

    void hear_call(Moment& now) {
        // They set off during the call already; whether they have arrived matters in line_up().
        take_marks(now, 280);
        for (Pet* pet : now.everybody()) {
            pet->mood = Mood::Curious;
            now.look(*pet, coach_x, 22);
        }
        if (t < 1.05f) return;
        const float middle = (start_x + finish_x) / 2;
        now.lay(course_prop, stage::RaceCourse{start_x, finish_x}, middle).fade_delay = 0.35f;
        next();
    }

    void line_up(Moment& now) {
        const bool all_there = take_marks(now, 290);
        for (Pet* pet : now.everybody()) now.look(*pet, finish_x, 14);
        // At least 3 s go by even if they are quick, and patience ends the wait for a straggler.
        if ((all_there && t >= 3) || t > patience) next();
    }

    void whistle(Moment& now) {
        enum { blows };
        if (once(blows)) {
            constexpr Fountain breath{7, 0.75f, 0.08f, 0, 28, 44, 3, 2.5f};
            spout(now.context, breath, coach_x + 13, now.ground_y - 24,
                  [&](float x, float y, float vx, float vy, size_t) {
                      add_snow(now.context, x, y, vx, vy - 12).size = 2.2f + 1.6f * scene_rand(now.context);
                  });
            now.show(EmoteKind::Exclaim, 1.1f);
            now.play(SoundCue::TrainWhistle);
            now.play(SoundCue::Whoosh);
        }
        coach_stands(now, CoachMotion::Whistle);
        // Full blast at first, then fading to half by the end of this stage; coach_follows() lets
        // the rest die away in the first second of the race.
        coach(now).whistle = t < 0.08f ? 1 : std::max(1 - t / 2.6f, 0.45f);
        for (Pet* pet : now.everybody()) {
            now.pose(*pet, PetAction::Crouch, Mood::Startled, 11);
            now.look(*pet, coach_x, 34);
        }
        if (t >= 1.3f) next();
    }

    void race(Moment& now) {
        coach_follows(now);
        // Asked once per frame for all of them, since asking for each racer would advance the
        // timer several times over.
        const bool dust = now.every(puff_time, 0.09f);
        std::array<float, most_racers> before{};
        // The places before anybody has moved. With the live ones, make_way() would depend on who
        // is handled first.
        for (size_t i = 0; i < racers.size(); ++i) before.at(i) = now.member(i).x;
        bool all_stopped = true;
        for (size_t i = 0; i < racers.size(); ++i) {
            Pet& pet = now.member(i);
            pet.facing = 1;
            if (racers[i].stopped) {
                // The others hop until 4.9 s and then rest; the winner goes on.
                const bool hops = racers[i].rank == 0 || t < 4.9f;
                now.pose(pet, hops ? PetAction::Hop : PetAction::Rest, Mood::Laughing, 9.5f);
                now.look(pet, finish_x, 18);
            } else {
                run(now, i, before, dust);
            }
            all_stopped &= racers[i].stopped;
        }
        // Waits for the coach's cheer as well, which needs the tape torn and the coach caught up.
        // Twice the patience ends a race that doesn't get that far.
        if ((t >= 6 && all_stopped && cheer_time >= 1.2f) || t > 2 * patience) next();
    }

    // Behind the last of them to the finish, where it cheers.
    void coach_follows(Moment& now) {
        constexpr float fastest_jog = 225;
        auto& bear = coach(now);
        // Starting from finish_x keeps the coach from aiming further than 36 px before the line,
        // even when the racers are all past it.
        float last = finish_x;
        for (const Pet* pet : now.everybody()) last = std::min(last, pet->x);
        // Three times the distance makes it slow down as it catches up: 30 px behind gives 90
        // px/s, and from 75 px on it jogs at the limit of 225.
        const float speed = std::min(3 * (last - 36 - bear.x), fastest_jog);
        bear.whistle = 0.85f * std::max(1 - t, 0.0f);
        if (t < 0.45f) {
            coach_stands(now, CoachMotion::Whistle);
        } else if (speed > 4) {
            coach_moves(now, speed > 100 ? CoachMotion::Run : CoachMotion::Walk, speed * now.dt);
        } else if (won) {
            coach_stands(now, CoachMotion::Cheer);
            bear.walk_phase += 7.2f * now.dt;
            cheer_time += now.dt;
        } else {
            coach_stands(now, CoachMotion::Stand);
        }
    }

    void coach_leaves(Moment& now) {
        constexpr float longest = 3;
        const float left = out_of_sight(now) - coach(now).x;
        // Speeds up if 225 px/s wouldn't do within 3 s: 1200 px need 400 px/s. The floor of 0.1
        // keeps the divisor above zero once the time is over.
        const float speed = std::max(225.0f, left / std::max(longest - t, 0.1f));
        coach_moves(now, CoachMotion::Run, std::min(speed * now.dt, left));
        for (size_t i = 0; i < racers.size(); ++i) {
            Pet& pet = now.member(i);
            const bool winner = racers[i].rank == 0;
            now.pose(pet, winner ? PetAction::Hop : PetAction::Rest, winner ? Mood::Laughing : Mood::Content, 9.5f);
            now.look(pet, coach(now).x, 20);
        }
        if (coach(now).x >= out_of_sight(now)) next();
    }

    void run(Moment& now, size_t i, const std::array<float, most_racers>& before, bool dust) {
        Racer& racer = racers[i];
        Pet& pet = now.member(i);
        const float length = std::max(finish_x - racer.start_x, 40.0f);
        // A course of 300 px is planned at 3 s for the winner and 0.44 s more for each rank, so
        // the third takes 3.88 s.
        const float planned =
            clamp_to(std::max(finish_x - start_x, 120.0f) / 100, 2.7f, 3.65f) + 0.44f * static_cast<float>(racer.rank);
        const float done = clamp_to((pet.x - racer.start_x) / length, 0, 1);
        // Runs from 1 to -1 over the planned time, so a habit evens out: with `early` 0.3 a racer
        // starts at 1.3 times its mean speed and ends at 0.7 times, still arriving on time.
        const float habit = 1 - 2 * std::min(t / planned, 1.0f);
        float speed = std::max(1 + racer.early * habit, 0.45f) * length / planned;
        const bool spurts = racer.rank == 0 && done >= 0.72f;
        if (spurts) speed *= 1.18f;
        // The limit comes last, so neither the spurt nor overtaking can exceed it.
        speed = std::min(make_way(i, before, speed), fastest);

        pet.x += speed * now.dt;
        pet.scene_overlay.kind = PoseOverlayKind::Run;
        const bool triumphs = racer.rank == 0 && done >= 0.75f;
        now.pose(pet, triumphs ? PetAction::Hop : PetAction::Walk, triumphs ? Mood::Laughing : Mood::Content,
                 16.5f * clamp_to(speed * planned / length, 0.85f, 1.35f));
        now.look(pet, finish_x + 20, 12);
        if (dust && pet.x < finish_x) now.puffs(pet.x - 8, 2, -55, 1);
        // Must come before stop(): the winner's place lies at least 18 px beyond the line, so the
        // tape is torn by the time it halts. `won` keeps this from happening twice.
        if (racer.rank == 0 && pet.x >= finish_x && !won) tear_tape(now, pet);
        stop(now, racer, pet);
    }

    // Where two are close together, the one who is to be ahead gets past.
    float make_way(size_t i, const std::array<float, most_racers>& before, float speed) const {
        float pushing = 0;
        float yielding = 0;
        for (size_t j = 0; j < racers.size(); ++j) {
            if (j == i || racers[j].stopped) continue;
            // No effect from 44 px apart, full effect from 24 px down; at 34 px it is 0.5. The
            // strongest neighbour counts, not the sum.
            const float near = clamp_to((44 - std::fabs(before.at(j) - before.at(i))) / 20, 0, 1);
            float& weight = racers[j].rank < racers[i].rank ? yielding : pushing;
            weight = std::max(weight, near);
        }
        const float ahead = speed + (std::max(1.72f * speed, 175.0f) - speed) * pushing;
        // Yielding is applied after pushing and so outweighs it. At 150 px/s a full push gives
        // 258, but a racer beside a better one falls to 67.5 whatever it was pushing.
        return ahead + (std::max(0.45f * speed, 24.0f) - ahead) * yielding;
    }

    void tear_tape(Moment& now, Pet& winner) {
        constexpr Fountain confetti{24, 0.22f, 0.14f, 0.72f, 110, 145, 14, 8};
        SceneContext& context = now.context;
        won = true;
        now.thing(course_prop).as<stage::RaceCourse>().tape_torn = true;
        spout(context, confetti, finish_x, now.ground_y - 14, [&](float x, float y, float vx, float vy, size_t) {
            Particle bit = spawn_confetti(x, y, vx, vy);
            bit.size = 3.8f + 2.2f * scene_rand(context);
            bit.life = 1.3f + 0.7f * scene_rand(context);
            context.particles.push_back(bit);
        });
        winner.show_emote(EmoteKind::Heart, 0, 2);
        now.play(SoundCue::Arpeggio);
    }

    // Beyond the line, the first one farthest.
    void stop(Moment& now, Racer& racer, Pet& pet) const {
        const float first = finish_x + 18;
        const float last = std::max(now.place_near(now.width), first);
        const auto others = static_cast<float>(racers.size() - 1);
        const float gap = std::min((last - first) / others, 46.0f);
        // With four racers, the line at 760 and room enough, the last one stops at 778 and the
        // winner three gaps of 46 px further on, at 916. With less room the gaps shrink.
        const float x = std::min(first + gap * (others - static_cast<float>(racer.rank)), last);
        if (pet.x < x) return;
        pet.x = x;
        racer.stopped = true;
        // run() has put the running overlay on; it must go, or the pet would hop with it.
        pet.scene_overlay = {};
        now.pose(pet, PetAction::Hop, Mood::Laughing, 0);
        if (racer.rank > 0) pet.show_emote(EmoteKind::Star, 0, 1.6f);
    }
};

}  // namespace

std::unique_ptr<Scene> make_coach_bear_race(const Opening& opening) {
    return std::make_unique<CoachBearRace>(opening);
}
