/*
 * Plays hide and seek with two pets in thirteen stages, each run frame by frame until it calls
 * next(). The constructor works out the main places from where the pets stand, mirrored by side,
 * and the stages move the pets between them. From b's jump until the pounce the stages share one
 * mound prop and keep b inside it with stay_hidden(), so hide() must have laid the mound before
 * they run. The counting helpers serve both rounds, and stop_counting() has to close the first
 * count before the second can begin at one. Stages end by the clock t, by arrival, or by both.
 */
#include "base/num.h"
#include "world/scenes/scene.h"

#include <algorithm>
#include <cmath>

// One counts while the other hides in a mound of snow, is looked for and found. Then the other counts, and the first
// creeps along behind it.

namespace {

constexpr uint32_t mound_prop = 0;
constexpr PoseOverlay sneaking{PoseOverlayKind::Sneak};
constexpr PoseOverlay searching{PoseOverlayKind::Sniff};

// Replaces the whole overlay, so a sneaking or searching look set earlier in the frame is lost.
// Nothing here is mirrored by side.
void lean(Pet& pet, float tilt, float forward, float lower) {
    pet.scene_overlay = {PoseOverlayKind::Lean, 0, tilt, forward, lower};
}

struct HideSeek final : StagedScene<HideSeek> {
    static constexpr Gait gait{.rate = 7.2f, .cap = 1.67f, .reach = 3.5f, .snap = true};
    // How far b has got in hide(). It moves forward by at most one step a frame and runs apart
    // from the count, so the stage can wait for whichever of the two is slower.
    enum class Hiding : uint8_t { Sneaks, Crouches, Jumps, Hidden };

    // Either 1 or -1. Offsets are multiplied by it, so the same stages play in both directions.
    float side = 1;  // from a to b
    float centre = 0;
    float seek_x = 0;  // where a counts
    float hide_x = 0;
    Hiding hiding = Hiding::Sneaks;
    // Summed from dt while b crouches, because t has been running since the count began and can't
    // time this step.
    float crouched = 0;  // s
    // The number shown last, 0 for none. It lets count_to() run in each frame and still act once
    // per number.
    int count = 0;

    // The order here is the order of play. Stages that call stay_hidden() must stay between
    // count_and_hide, which lays the mound, and the end of pounce, which lets it fade.
    static auto stages() {
        using S = HideSeek;
        return std::array{&S::take_places,   &S::count_and_hide, &S::search_wrong_place,
                          &S::look_round,    &S::approach,       &S::sniff,
                          &S::crouch,        &S::pounce,         &S::found,
                          &S::change_places, &S::count_again,    &S::tiptoe,
                          &S::surprise};
    }

    explicit HideSeek(const Opening& opening) : StagedScene(opening) {
        side = opening.b_x() < opening.a_x() ? -1.0f : 1.0f;
        // With side 1 and a centre of 400, a counts at 332 and b hides at 478. The wide margin of
        // 145 leaves hide_x 67 from the edge, more than the 56 it asks for, so the mound isn't
        // pushed towards the counter.
        centre = opening.inside((opening.a_x() + opening.b_x()) / 2, 145);
        seek_x = opening.inside(centre - 68 * side, 56);
        hide_x = opening.inside(centre + 78 * side, 56);
    }

    void prepare(Moment& now) {
        for (Pet* pet : now.everybody()) pet->snow_on_head = 0;
    }

    void take_places(Moment& now) {
        now.a.mood = Mood::Content;
        now.b.mood = Mood::Cheeky;
        now.look_at_each_other();
        // Both calls are made before the test, so that one pet doesn't stand still while the other
        // is on its way. After patience runs out the game starts from wherever they are.
        const bool a_there = now.hurry(now.a, {seek_x, -side}, 195);
        const bool b_there = now.hurry(now.b, {now.inside(centre - 18 * side, 52), side}, 195);
        if (!(a_there && b_there) && t < patience) return;
        now.b.show_emote(EmoteKind::Star, 0, 0.7f);
        next();
    }

    void count_and_hide(Moment& now) {
        count_to(now, now.a, t < 0.9f ? 1 : t < 1.8f ? 2 : 3, 0.28f, 0.95f);
        now.a.facing = -side;
        now.a.anim_clock += 4.5f * now.dt;
        now.a.scene_overlay = {PoseOverlayKind::PawsToFace, 0, std::sin(6.5f * t)};
        hide(now);
        // Both conditions are needed: the count has to be heard to its end, and b has to be in the
        // mound, since the following stages reach for that prop.
        if (t < 2.75f || hiding != Hiding::Hidden) return;
        now.play(SoundCue::Pip);
        // Comes after the paws overlay was set above, otherwise a would keep its paws on its face
        // into the search.
        stop_counting(now.a, 1);
        next();
    }

    // With its eyes shut.
    void count_to(Moment& now, Pet& pet, int number, float squash, float seconds) {
        now.pose(pet, PetAction::Attend, Mood::Asleep, 0);
        pet.look_at.reset();
        // The pose is renewed in each frame, but squash, emote and sound belong to the moment the
        // number changes. At 0.9 s the number turns from 1 to 2 and they play once more.
        if (count == number) return;
        count = number;
        pet.squash = squash;
        pet.show_emote(EmoteKind::Count, static_cast<uint8_t>(number), seconds);
        now.play(SoundCue::SnowThump);
    }

    // Setting count to 0 is what makes the next count show its 1, whoever counts.
    void stop_counting(Pet& pet, float seconds) {
        count = 0;
        pet.scene_overlay = {};
        pet.mood = Mood::Curious;
        pet.show_emote(EmoteKind::Question, 0, seconds);
    }

    // A small state machine that runs one case per call. The mound is laid at take-off, so the
    // cases after it can rely on the prop.
    void hide(Moment& now) {
        Pet& hider = now.b;
        switch (hiding) {
            case Hiding::Sneaks:
                hider.mood = Mood::Cheeky;
                hider.scene_overlay = sneaking;
                now.look(hider, now.a.x, 16);
                // Stops 28 short of the mound, on the near side, to leave room for the jump.
                if (!now.walk(hider, {now.inside(hide_x - 28 * side, 48), side}, 82)) return;
                hiding = Hiding::Crouches;
                return;
            case Hiding::Crouches:
                hider.scene_overlay = {};
                now.pose(hider, PetAction::Crouch, Mood::Cheeky, 14);
                crouched += now.dt;
                if (crouched < 0.18f) return;
                hop_to(hider, hide_x, -190, 0.42f);
                now.play(SoundCue::Whoosh);
                now.lay(mound_prop, stage::SnowDrift{}, hide_x);
                hiding = Hiding::Jumps;
                return;
            case Hiding::Jumps:
                now.pose(hider, PetAction::Hop, Mood::Content, 16);
                // The mound swells while b is in the air, to no more than 0.65. At 2.2 a second
                // that takes at most about 0.3 s from nothing; stay_hidden() then sets it to its
                // full 1.
                grow_mound(now);
                if (!now.is_down(hider)) return;
                snow_burst(now, 6);
                now.play(SoundCue::SnowThump);
                hiding = Hiding::Hidden;
                return;
            case Hiding::Hidden:
                // Repeated until the count is over, as b may land well before 2.75 s.
                stay_hidden(now, 1.4f, 0.9f * std::sin(16 * t));
        }
    }

    static void grow_mound(Moment& now) {
        float& growth = now.thing(mound_prop).as<stage::SnowDrift>().growth;
        growth = std::min(growth + 2.2f * now.dt, 0.65f);
    }

    // Its tail shows; the mound shivers.
    void stay_hidden(Moment& now, float pace, float shiver) const {
        // Place, pose and overlay are set anew in each frame, so b can't drift out of the mound. A
        // stage that wants b to come out must change them after this call.
        now.stand(now.b, {hide_x, side});
        now.pose(now.b, PetAction::Digging, now.b.mood, pace);
        now.b.scene_overlay = {PoseOverlayKind::TailOnly};
        auto& mound = now.thing(mound_prop).as<stage::SnowDrift>();
        mound.growth = 1;
        mound.shiver = shiver;
    }

    void snow_burst(Moment& now, float height) const {
        constexpr int flakes = 14;
        for (int i = 0; i < flakes; ++i) {
            // The steps are 0.449 rad wide and the random part is scaled by 0.45, about one step.
            // The flakes thus spread round the circle without forming a regular star.
            const float angle = two_pi * static_cast<float>(i) / flakes + 0.45f * scene_rand(now.context);
            const float speed = 80 + 145 * scene_rand(now.context);
            // Height grows upwards as a negative vy. The fabs turns the lower half of the circle
            // up, so a flake at three quarters of a turn rises like one at a quarter.
            const float rise = 0.85f * std::fabs(std::sin(angle)) * speed + 100 + 125 * scene_rand(now.context);
            const float x = hide_x + 16 * (scene_rand(now.context) - 0.5f);
            add_snow(now.context, x, now.ground_y - height, speed * std::cos(angle), -rise).size =
                3 + 3.4f * scene_rand(now.context);
        }
    }

    void search_wrong_place(Moment& now) {
        // Lies behind the counter as seen from the mound: with side 1 and seek_x 332 it is 290,
        // while b sits at 478.
        const float wrong_x = now.inside(seek_x - 42 * side, 44);
        stay_hidden(now, 1.4f, 0.8f * std::sin(15 * t));
        now.a.mood = Mood::Curious;
        now.a.scene_overlay = searching;
        now.look(now.a, wrong_x, 0);
        if (!now.walk(now.a, {wrong_x, -side}, 96)) return;
        now.a.show_emote(EmoteKind::Question, 0, 0.9f);
        next();
    }

    void look_round(Moment& now) {
        stay_hidden(now, 1.4f, 0.8f * std::sin(15 * t));
        now.pose(now.a, PetAction::LookUp, Mood::Curious, 4);
        lean(now.a, -0.22f, 0.25f, -0.2f);
        now.look(now.a, now.a.x - 36 * side, 55);
        if (t >= 0.48f) next();
    }

    void approach(Moment& now) {
        // The shiver gets wider and quicker as a comes near: 0.8 at rate 15 while it looks round,
        // 1.2 at 22 here, 1.4 at 26 when it sniffs.
        stay_hidden(now, 1.8f, 1.2f * std::sin(22 * t));
        now.a.mood = Mood::Curious;
        now.a.scene_overlay = searching;
        now.look(now.a, hide_x, 6);
        if (now.walk(now.a, {now.inside(hide_x - 42 * side, 52), side}, 115)) next();
    }

    void sniff(Moment& now) {
        enum { notices };
        stay_hidden(now, 2.2f, 1.4f * std::sin(26 * t));
        // Looks up first and returns early, so the hop and the exclamation below wait until 0.24
        // s.
        if (t < 0.24f) {
            now.pose(now.a, PetAction::LookUp, Mood::Curious, 4);
            lean(now.a, -0.26f, -0.18f, -0.24f);
            now.look(now.a, now.a.x + 45 * side, 65);
            return;
        }
        if (once(notices)) {
            hop(now.a, -105);
            now.a.show_emote(EmoteKind::Exclaim, 0, 0.85f);
            now.play(SoundCue::Pip);
        }
        now.pose(now.a, now.is_down(now.a) ? PetAction::Rest : PetAction::Hop, Mood::Startled, 8);
        lean(now.a, 0.24f, 0.36f, 0.05f);
        now.look(now.a, hide_x - 10 * side, 16);
        if (t >= 0.72f) next();
    }

    void crouch(Moment& now) {
        stay_hidden(now, 2.2f, 1.3f * std::sin(28 * t));
        // Drops the lean left by sniff(), which would otherwise last through the jump.
        now.a.scene_overlay = {};
        now.pose(now.a, PetAction::Crouch, Mood::Cheeky, 16);
        now.look(now.a, hide_x, 10);
        if (t < 0.42f) return;
        // Aims 12 short of the middle, so a lands on the near side of the mound and not right on
        // b.
        hop_to(now.a, hide_x - 12 * side, -245, 0.48f);
        now.play(SoundCue::Whoosh);
        next();
    }

    void pounce(Moment& now) {
        stay_hidden(now, 2.0f, 1.3f * std::sin(28 * t));
        now.cheer(now.a, 12);
        // For the first 0.18 s being down doesn't count, as a may only just be leaving the ground.
        // From 0.95 s the stage goes on even if a hasn't landed. A landing at 0.5 s ends it at
        // once.
        if ((t < 0.18f || !now.is_down(now.a)) && t < 0.95f) return;
        // The two are thrown apart: a back to where it came from, b out on the far side.
        now.a.vx = -52 * side;
        now.a.vy = -95;
        now.a.squash = 0.65f;
        snow_burst(now, 8);
        for (const SoundCue cue : {SoundCue::Boop, SoundCue::SnowThump, SoundCue::Pip}) now.play(cue);

        Prop& mound = now.thing(mound_prop);
        mound.fading = true;
        mound.alpha = 0.42f;
        // A new drift also drops the shiver that stay_hidden() set at the top of this call.
        mound.thing = stage::SnowDrift{.growth = 0.38f};
        // Has to follow stay_hidden(), which has just put the tail overlay on b.
        now.b.scene_overlay = {};
        now.b.vx = 56 * side;
        now.b.vy = -135;
        now.cheer(now.b, 0);
        now.b.show_emote(EmoteKind::Star, 0, 0.95f);
        next();
    }

    void found(Moment& now) {
        enum { cheers };
        face_each_other(now);
        for (Pet* pet : now.everybody()) {
            pet->mood = Mood::Laughing;
            // Ends the slide from the pounce on landing; in the air the speed is kept.
            if (now.is_down(*pet)) pet->vx = 0;
            if (t >= 0.58f) {
                now.cheer(*pet, 10);
            } else if (now.is_down(*pet)) {
                now.pose(*pet, PetAction::Roll, Mood::Laughing, 14);
            }
        }
        // The time is tested first, so once() isn't used up before 0.58 s.
        if (t >= 0.58f && once(cheers)) {
            now.show(EmoteKind::Heart, 1);
            now.play(SoundCue::Arpeggio);
        }
        if (t >= 1.45f) next();
    }

    void face_each_other(Moment& now) const {
        const float way = now.b.x - now.a.x;
        // When the two stand within 0.5 of each other the sign of the gap says little and could
        // flip between frames, so side decides.
        now.a.facing = std::fabs(way) > 0.5f ? std::copysign(1.0f, way) : side;
        now.b.facing = -now.a.facing;
        now.look_at_each_other();
    }

    // Now b counts.
    float count_x(const Moment& now) const { return now.inside(centre + 24 * side, 72); }

    void change_places(Moment& now) {
        now.a.mood = Mood::Cheeky;
        now.b.mood = Mood::Content;
        // With side 1 and a centre of 400, b goes to 424 and a to 370. Both look the same way,
        // which puts a behind b's back.
        const bool a_there = now.walk(now.a, {now.inside(count_x(now) - 54 * side, 44), side}, 155);
        const bool b_there = now.walk(now.b, {count_x(now), side}, 175);
        if (a_there && b_there) next();
    }

    void count_again(Moment& now) {
        now.b.facing = side;
        // Faster than the first count, with a new number every 0.45 s instead of 0.9 s.
        count_to(now, now.b, t < 0.45f ? 1 : t < 0.9f ? 2 : 3, 0.25f, 0.55f);
        now.b.anim_clock += 5 * now.dt;
        now.b.scene_overlay = {PoseOverlayKind::PawsToFace, 0, std::sin(8 * t)};

        now.pose(now.a, PetAction::Crouch, Mood::Cheeky, 4);
        now.look(now.a, now.b.x, 16);
        if (t < 1.38f) return;
        stop_counting(now.b, 0.9f);
        next();
    }

    void tiptoe(Moment& now) {
        const bool walks = t < 0.55f;
        now.b.facing = now.a.facing = side;
        if (walks) {
            // Covers about 41 in the 0.55 s of walking.
            now.b.x = now.inside(now.b.x + 75 * side * now.dt, 64);
            now.pose(now.b, PetAction::Walk, Mood::Curious, 11);
            now.b.scene_overlay = searching;
            now.look(now.b, now.b.x + 45 * side, 0);
        } else {
            now.pose(now.b, PetAction::LookUp, Mood::Curious, 4);
            lean(now.b, -0.2f, 0.2f, -0.2f);
            now.look(now.b, now.b.x + 30 * side, 60);
        }
        now.pose(now.a, walks ? PetAction::Walk : PetAction::Crouch, Mood::Cheeky, walks ? 11 : 4);
        // It falls into step with the other.
        const float behind = std::remainder(now.b.anim_clock - now.a.anim_clock, two_pi);
        // The remainder gives the shorter way round the cycle: clocks of 7.0 and 0.5 are 6.5
        // apart, but only 0.22 out of step. The factor is capped at 1, so a long frame closes the
        // gap and doesn't overshoot it.
        now.a.anim_clock += behind * std::min(9 * now.dt, 1.0f);
        now.a.scene_overlay = walks ? sneaking : PoseOverlay{};
        // Tied to b's place instead of walking by itself, so the distance stays 54 unless the edge
        // is near.
        now.a.x = now.inside(now.b.x - 54 * side, 40);
        now.look(now.a, now.b.x, 16);
        if (t < 0.92f) return;
        // Only b still has a lean to clear; a's overlay has been empty since the walking ended.
        now.b.scene_overlay = {};
        next();
    }

    void surprise(Moment& now) {
        enum { jump, cheers };
        face_each_other(now);
        if (once(jump)) {
            for (Pet* pet : now.everybody()) {
                pet->vy = -115;
                // Facing was set just above, so going against it drives the two apart.
                pet->vx = -24 * pet->facing;
            }
            now.show(EmoteKind::Exclaim, 0.75f);
            now.play(SoundCue::Pip);
        }
        for (Pet* pet : now.everybody()) {
            const bool down = now.is_down(*pet);
            if (down) pet->vx = 0;
            if (t < 0.52f) {
                now.pose(*pet, down ? PetAction::Rest : PetAction::Hop, Mood::Startled, 0);
            } else {
                now.cheer(*pet, 10);
            }
        }
        if (t >= 0.52f && once(cheers)) {
            now.show(EmoteKind::Heart, 1.2f);
            now.play(SoundCue::Arpeggio);
        }
        if (t >= 1.35f) next();
    }
};

}  // namespace

// The scene type is local to this file, so other code gets one through this function and sees it
// as a Scene.
std::unique_ptr<Scene> make_hide_seek(const Opening& opening) {
    return std::make_unique<HideSeek>(opening);
}
