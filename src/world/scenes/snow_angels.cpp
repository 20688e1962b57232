/*
 * Moves two pets through a fixed row of stages that lay two snow angels and end with both pets
 * looking at them. A stage is called again and again with t counted from its own start, and goes
 * on by calling next(). The constructor settles the places, drop lays the angel props at those
 * places, flap widens them through spread, and giggle marks them finished. The stages therefore
 * depend on their order: spread and giggle look up props that exist only after drop.
 */
#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <cmath>

// Two drop into the snow and flap until there are angels under them, then get up and look at their work.

namespace {

// The numbers under which drop lays the angels and by which spread and giggle find them again.
enum : uint32_t { a_angel, b_angel };

// An angel grows to its own size.
struct Wings {
    float reach;   // the spread that it ends with
    float steady;  // share of the growth that never stops
    float beat;    // and the rest comes in beats, so many half turns of a sine
    // What a beat adds at its peak. With steady it makes 0.86 for a and 0.89 for b, short of the
    // full 1, so spread has to close the gap at the end.
    float per_beat;
};
constexpr Wings a_wings{1.02f, 0.72f, 3, 0.14f};
constexpr Wings b_wings{1.08f, 0.74f, 3.8f, 0.15f};

struct SnowAngels final : StagedScene<SnowAngels> {
    static constexpr Gait gait{.rate = 8.2f, .reach = 3.5f, .snap = true};
    // Ends the flap stage and is also the measure of growth in spread, so a change here keeps the
    // two together.
    static constexpr float flap_time = 2.65f;

    // It is -1 when b starts left of a. Sideways offsets are multiplied by it, so the whole scene
    // mirrors.
    float side = 1;  // from a to b
    Spot a_spot;     // where they lie down, and where they step to afterwards
    Spot b_spot;
    Spot a_out;
    Spot b_out;
    // Used by flap and again by shake_off, with different intervals.
    float puff_time = 0;
    float glint_time = 0;

    // The playing order, which next() follows.
    static auto stages() {
        using S = SnowAngels;
        return std::array{&S::gather, &S::crouch,    &S::drop,   &S::flap,
                          &S::rest,   &S::step_back, &S::giggle, &S::shake_off};
    }

    explicit SnowAngels(const Opening& opening) : StagedScene(opening) {
        side = opening.b_x() < opening.a_x() ? -1.0f : 1.0f;
        // With a at 300 and b at 400, and nothing moved by inside, the centre is 350, the angels
        // lie at 302 and 398, and the pets later step out to 272 and 428. The margin of 135 is
        // wider than 78 + 44, which leaves room for the outer places too.
        const float centre = opening.inside((opening.a_x() + opening.b_x()) / 2, 135);
        a_spot = {opening.inside(centre - 48 * side, 56), side};
        b_spot = {opening.inside(centre + 48 * side, 56), -side};
        a_out = {opening.inside(centre - 78 * side, 44), side};
        b_out = {opening.inside(centre + 78 * side, 44), -side};
    }

    void gather(Moment& now) {
        now.a.mood = now.b.mood = Mood::Content;
        // Both results are taken before the test, since a call inside the && would leave b
        // standing until a had arrived.
        const bool a_there = now.hurry(now.a, a_spot, 185);
        const bool b_there = now.hurry(now.b, b_spot, 185);
        now.look_at_each_other();
        // Once patience runs out the scene goes on without them in place; flap then stands them on
        // their spots anyway.
        if (!(a_there && b_there) && t < patience) return;
        now.a.show_emote(EmoteKind::Snowflake, 0, 0.8f);
        now.b.show_emote(EmoteKind::Star, 0, 0.8f);
        next();
    }

    void crouch(Moment& now) {
        for (Pet* pet : now.everybody()) now.pose(*pet, PetAction::Crouch, Mood::Cheeky, 10);
        if (t < 0.24f) return;
        for (Pet* pet : now.everybody()) hop(*pet, -105);
        now.play(SoundCue::Whoosh);
        next();
    }

    void drop(Moment& now) {
        now.pose(now.a, PetAction::Roll, Mood::Content, 8);
        now.pose(now.b, PetAction::Roll, Mood::Laughing, 8);
        // Right after the hop they may still count as down, so the landing is believed only after
        // 0.14 seconds.
        if (t <= 0.14f || !now.is_down(now.a) || !now.is_down(now.b)) return;
        now.puffs(a_spot.x, 3, -35 * side, 5);
        now.puffs(b_spot.x, 3, 35 * side, 5);
        now.play(SoundCue::SnowThump);
        now.lay(a_angel, stage::SnowAngel{}, a_spot.x).fade_delay = 3.6f;
        Prop& other = now.lay(b_angel, stage::SnowAngel{.size = 1.06f}, b_spot.x);
        other.fade_delay = 3.6f;
        // The second angel is larger and lies askew, which is what both stare at in step_back and
        // giggle.
        other.angle = 0.44f * side;
        next();
    }

    void flap(Moment& now) {
        now.stand(now.a, a_spot);
        // b wriggles up to 2 to either side of its spot; the stand at the end of the stage takes
        // that offset out again.
        now.stand(now.b, {b_spot.x + 2 * std::sin(11 * t), b_spot.facing});
        now.pose(now.a, PetAction::Roll, Mood::Content, 13);
        now.pose(now.b, PetAction::Roll, Mood::Laughing, 19);
        now.a.scene_overlay = {PoseOverlayKind::SnowAngel, 0, std::sin(2.25f * pi * t)};
        now.b.scene_overlay = {PoseOverlayKind::SnowAngel, 1, std::sin(2.85f * pi * t)};
        for (Pet* pet : now.everybody()) now.look(*pet, pet->x, 45);
        spread(now, a_angel, a_wings);
        spread(now, b_angel, b_wings);
        if (now.every(puff_time, 0.24f)) {
            const float aside = to_whole<int>(8 * t) % 2 == 0 ? 1.0f : -1.0f;
            now.puffs(a_spot.x + 14 * aside, 3, 48 * aside, 1);
            now.puffs(b_spot.x + 16 * aside, 3, 68 * aside, 2);
        }
        if (t < flap_time) return;
        now.stand(now.b, b_spot);
        for (Pet* pet : now.everybody()) pet->scene_overlay = {};
        now.play(SoundCue::SnowThump);
        next();
    }

    // Halfway through, a's angel has 0.72 * 0.5 + 0.14 * 1 = 0.50 of its growth, so the goal is
    // 0.1 + 0.92 * 0.50 = 0.56. Past 0.92 of the time the goal is the full reach, whatever the
    // beat is doing.
    void spread(Moment& now, uint32_t angel, const Wings& wings) const {
        const float way = clamp_to(t / flap_time, 0, 1);
        const float grown = wings.steady * way + wings.per_beat * std::fabs(std::sin(wings.beat * pi * way));
        const float goal = way > 0.92f ? wings.reach : 0.1f + (wings.reach - 0.1f) * clamp_to(grown, 0, 1);
        float& now_spread = now.thing(angel).as<stage::SnowAngel>().wings;
        // The sine falls back between beats, but pressed snow can't close up, so the larger value
        // is kept.
        now_spread = std::min(std::max(now_spread, goal), wings.reach);
    }

    void rest(Moment& now) {
        for (Pet* pet : now.everybody()) now.pose(*pet, PetAction::Attend, Mood::Content, 3);
        if (t >= 0.42f) next();
    }

    void step_back(Moment& now) {
        now.a.mood = Mood::Curious;
        now.b.mood = Mood::Content;
        const bool a_there = now.walk(now.a, a_out, 130);
        const bool b_there = now.walk(now.b, b_out, 130);
        // Even a looks at b's angel here, not at its own.
        for (Pet* pet : now.everybody()) now.look(*pet, b_spot.x, 0);
        if (!(a_there && b_there)) return;
        now.a.show_emote(EmoteKind::Question, 0, 1.1f);
        now.b.show_emote(EmoteKind::Exclaim, 0, 1);
        now.play(SoundCue::Pip);
        next();
    }

    void giggle(Moment& now) {
        enum { laughs };
        if (t < 0.72f) {
            now.pose(now.a, PetAction::Rest, Mood::Curious, 4);
            now.pose(now.b, PetAction::Rest, Mood::Startled, 4);
            now.a.scene_overlay = {PoseOverlayKind::Lean, 0, 0.3f, 0.25f, 0.04f};
            now.b.scene_overlay = {PoseOverlayKind::Lean, 0, -0.22f, 0.15f, -0.05f};
            for (Pet* pet : now.everybody()) now.look(*pet, b_spot.x, 2);
            return;
        }
        if (once(laughs)) {
            now.a.show_emote(EmoteKind::Heart, 0, 1.2f);
            now.b.show_emote(EmoteKind::Star, 0, 1.2f);
            now.play(SoundCue::Arpeggio);
        }
        for (Pet* pet : now.everybody()) {
            // The leaning of the first 0.72 seconds would stay on if it were not cleared.
            pet->scene_overlay = {};
            now.cheer(*pet, 10.5f);
        }
        now.look_at_each_other();
        if (t < 1.95f) return;
        for (const uint32_t angel : {a_angel, b_angel}) now.thing(angel).as<stage::SnowAngel>().finished = true;
        now.play(SoundCue::Arpeggio);
        next();
    }

    void shake_off(Moment& now) {
        for (Pet* pet : now.everybody()) {
            // Cleared on every call, so that no snow settles again while they shake.
            pet->snow_on_head = 0;
            const Mood mood = pet == &now.a && t < 1.05f ? Mood::Content : Mood::Laughing;
            now.pose(*pet, t < 1.05f ? PetAction::Shaking : PetAction::Attend, mood, t < 1.05f ? 28 : 5);
            // Now each looks at its own angel.
            if (t >= 1.05f) now.look(*pet, pet == &now.a ? a_spot.x : b_spot.x, 8);
        }
        if (t < 1.05f && now.every(puff_time, 0.2f)) {
            for (const Pet* pet : now.everybody()) {
                now.puffs(pet->x, 14, 90 * (scene_rand(now.context) - 0.5f), 2);
            }
        }
        if (now.every(glint_time, 0.28f)) {
            glint(now, a_spot.x, 18, 85);
            glint(now, b_spot.x, 20, 95);
        }
        if (t >= 2.05f) next();
    }

    static void glint(Moment& now, float x, float width, float rise) {
        // The same offset sets the start and the drift, so flakes that start off centre move
        // further outwards as they rise.
        const float aside = width * (scene_rand(now.context) - 0.5f);
        add_flake(now.context, x + aside, now.ground_y - 6, 0.8f * aside, -rise).size =
            2.8f + 1.4f * scene_rand(now.context);
    }
};

}  // namespace

std::unique_ptr<Scene> make_snow_angels(const Opening& opening) {
    return std::make_unique<SnowAngels>(opening);
}
