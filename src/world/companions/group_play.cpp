/*
 * Runs one game at a time for several companions, or for companions with the fox.
 * `start_group_play` checks the players, lays out the stage and stores a `GroupPlay` in the
 * director; `step_group_play` then advances its clock and calls the play function that `scripts`
 * holds for its kind. Flags on the players mark them as taken, and a player that drops out ends
 * the game for the others too. `GroupPlay::stop` clears these flags and gives the players back,
 * whether time ran out or the game broke off.
 */
#include "world/companions/games.h"

#include <utility>

// How a game of several begins, goes on and ends.

namespace {

using enum GroupPlayKind;

// The duration is copied into the game when it starts; `play` is called once a step until the
// parting.
struct Script {
    float seconds;
    void (*play)(const Game&);
};

// In the order of `GroupPlayKind`.
constexpr std::array<Script, group_play_count> scripts{{
    {5.6f, play_tag},
    {5.4f, play_follow_the_leader},
    {5.8f, play_orb_nap},
    {4.6f, play_nuzzle},
    {5.6f, play_stretch_together},
    {5.2f, play_contagious_yawn},
    {5.8f, play_pounce_surprise},
    {5.6f, play_tug_of_war},
    {5.2f, play_fox_sneak_pounce},
    {5.8f, play_fox_snowball_toss},
    {5.6f, play_back_to_back},
    {6.0f, play_gift_race},
    {5.6f, play_tickle},
    {5.6f, play_walk_together},
    {5.8f, play_wake_up_boop},
}};

constexpr uint8_t parting = 255;      // the beat after all others
constexpr float parting_time = 0.5f;  // s

bool is_with_fox(GroupPlayKind kind) {
    return kind == FoxSneakPounce || kind == FoxSnowballToss;
}

// Asked once, before the start; `still_plays` takes over afterwards, because by then `join` has
// set `in_group_play`.
bool may_join(const Pet& pet) {
    return pet.active && !pet.carried && !pet.busy() && !pet.play;
}

bool still_plays(const Pet& pet) {
    return pet.active && !pet.carried && !pet.in_scene && pet.in_group_play && !pet.play && !pet.interjected &&
           !pet.engaged();
}

// `scene_busy` is set by `join`, so a fox that has lost it no longer belongs to the game. Fleeing
// ends the game as well.
bool still_plays(const Fox& fox) {
    return fox.present && !fox.held && !fox.puppet && fox.scene_busy && !fox.ride && fox.state != FoxState::Flee;
}

Players players_of(const GroupPlay& play) {
    return {play.cast, std::min(play.cast_len, play.cast.size())};
}

// The list of companions may have changed.
template <typename Test>
bool all_of(const Players& players, std::span<Pet> pets, Test test) {
    // An index past the end of the list fails the test, so a companion that was removed counts as
    // one that dropped out.
    return std::all_of(players.cast.begin(), players.cast.begin() + static_cast<std::ptrdiff_t>(players.count),
                       [&](size_t index) { return index < pets.size() && test(pets[index]); });
}

// Start and finish of a race that fits on the stage.
void lay_course(GroupPlay& play, float middle) {
    // On a stage from 0 to 1000, facing right with the middle at 500, the length is 210 and the
    // race goes from 500 to 710. From 0 to 200 the length is 110, the start is held at 65 and the
    // finish at 145, so the course shrinks to 80. The inner max and min keep the limits in order
    // on a narrow stage.
    constexpr float margin = 65;
    const float left = play.stage_left;
    const float right = play.stage_right;
    const float length = clamp_to(right - left - 130, 110, 210);
    play.spot_a = play.facing > 0 ? clamp_to(middle, left + margin, std::max(right - length - margin, left + margin))
                                  : clamp_to(middle, std::min(left + length + margin, right - margin), right - margin);
    play.spot_b = clamp_to(play.spot_a + length * play.facing, left + 55, std::max(right - 55, left + 55));
}

// What the game needs to begin with; `one` and `other` are where the first two are.
void set_stage(GroupPlay& play, float one, float other, uint32_t& rng) {
    const float left = play.stage_left;
    const float right = play.stage_right;
    const float ground = play.ground_y;
    const float centre = (left + right) / 2;
    // At most 90 px: a stage from 0 to 1000 keeps the middle within 90 and 910, one from 0 to 100
    // within 35 and 65.
    const float inset = std::min(0.35f * std::max(right - left, 40.0f), 90.0f);
    const float middle = clamp_to((one + other) / 2, left + inset, std::max(right - inset, left + inset));
    const auto inside = [&](float x) { return clamp_to(x, left + 65, std::max(right - 65, left + 65)); };
    play.spot_a = play.spot_b = middle;
    play.thing_at = {middle, ground};
    play.facing = facing_to(one, other);
    switch (play.kind) {
        case FollowTheLeader:
            // Towards the centre of the stage there is more room to walk than towards the near
            // end.
            play.facing = facing_to(one, centre);
            play.spot_a = inside(one);
            break;
        case OrbNap:
            play.thing = RestingOrb{0.15f};
            break;
        case BackToBack:
            play.thing = RestingOrb{0.12f};
            break;
        case WakeUpBoop:
            play.thing = RestingOrb{0.14f};
            break;
        case PounceSurprise:
            play.thing = HidingHeap{};
            break;
        case TugOfWar:
            // The stick is 32 px long, with the middle of the stage halfway between its ends.
            play.thing = TuggedStick{.other_end = {middle + 16, ground - 18}};
            play.thing_at = {middle - 16, ground - 18};
            break;
        case GiftRace:
            // The direction has to be set before `lay_course`, which reads it to place start and
            // finish.
            play.facing = facing_to(middle, centre);
            lay_course(play, middle);
            play.thing = GiftFlag{};
            play.thing_at.x = play.spot_b;
            play.flip = roll(rng) >= 0.5f;
            break;
        case WalkTogether:
            play.facing = facing_to(other, centre);
            play.spot_a = inside(other);
            break;
        default:
            break;
    }
}

// They end too near to live side by side: others would push them away.
bool are_crowded(const Game& game, size_t count) {
    // Compares each pair once; two that are as near as their elbow room plus 6 px count as
    // crowded.
    for (size_t i = 1; i < count; ++i) {
        for (size_t j = 0; j < i; ++j) {
            const Pet& one = *game.cast[i];
            const Pet& other = *game.cast[j];
            if (std::fabs(one.x - other.x) < Game::elbow_room(one, other) + 6) return true;
        }
    }
    return false;
}

// What they play with fades before the end.
void put_thing_away(GroupPlay& play) {
    constexpr float fading = 0.4f;  // s
    // With a duration of 5.6 s, 5.4 s gone leave 0.2 s, so alpha is at most 0.5. Earlier the share
    // is above 1 and the minimum keeps an alpha of up to 1 as it is.
    const float left = std::max(play.duration - play.elapsed, 0.0f) / fading;
    const auto fade = [left](auto& thing) {
        if constexpr (requires { thing.alpha; }) thing.alpha = std::min(thing.alpha, left);
    };
    std::visit(fade, play.thing);
}

// Each to its own side.
void walk_apart(const Game& game, size_t count) {
    constexpr float speed = 62;
    float middle = 0;
    // The mean place is taken before anyone moves: of two at 300 and 340, with a mean of 320, one
    // goes left and the other right.
    for (size_t i = 0; i < count; ++i) middle += game.cast[i]->x / static_cast<float>(count);
    for (size_t i = 0; i < count; ++i) {
        Pet& pet = *game.cast[i];
        pet.play_overlay = {};
        pet.look_at.reset();
        // In the air it has no ground to walk on yet.
        if (pet.vy != 0) continue;
        game.show(pet, PetAction::Walk, Mood::Content, 9);
        game.run(pet, speed, facing_to(middle, pet.x));
    }
}

void join(Pet& pet) {
    put_story_aside(pet);
    pet.in_group_play = true;
}

void join(Fox& fox) {
    fox.scene_busy = true;
    // Speed and pose left from before would otherwise carry on into the game.
    for (float* value : {&fox.vx, &fox.vy, &fox.turn, &fox.head_tilt, &fox.crouch_time, &fox.leap_windup}) *value = 0;
    fox.chase_ball.reset();
    fox.leaped = false;
}

// Back to its own life; in the air it comes down first.
void leave(Pet& pet) {
    pet.in_group_play = false;
    pet.play_overlay = pet.beat_overlay = pet.scene_overlay = {};
    pet.beat_effect.reset();
    pet.beat_prop.reset();
    // A scene or the hand that carries it decides over its motion and mood now, so these stay
    // untouched.
    if (pet.in_scene || pet.carried) return;
    pet.vx = 0;
    pet.marker.reset();
    pet.look_at.reset();
    pet.stretch_amount = 0;
    // `vy` is kept, so a companion that stops in mid-air goes on falling.
    pet.action = pet.vy == 0 ? PetAction::Rest : PetAction::Hop;
    pet.mood = Mood::Content;
    pet.beat_started = false;
}

void leave(Fox& fox) {
    fox.scene_busy = false;
    if (fox.puppet || fox.held) return;
    // Kept across `release`, so that a fox that was frightened out of the game goes on fleeing.
    const FoxState state = fox.state;
    fox.release();
    if (state == FoxState::Flee) fox.state = state;
}

}  // namespace

void put_story_aside(Pet& pet) {
    // A step that is already stored is not overwritten, and an interjected beat is not stored as
    // part of the story.
    if (!pet.interjected && !pet.resume && pet.beat_started && pet.beat_left > 0) {
        pet.resume = ResumeStep{pet.story_index, pet.beat_left};
    }
    pet.vx = pet.vy = 0;
    pet.emote_kind = EmoteKind::None;
    pet.marker.reset();
    pet.look_at.reset();
    pet.stretch_amount = 0;
    pet.play_overlay = pet.beat_overlay = {};
    pet.beat_effect.reset();
    pet.beat_prop.reset();
}

StageSpan span_of(std::span<const StageSpan> spans, size_t index) {
    return index < spans.size() ? spans[index] : StageSpan{};
}

// Returns false and changes nothing when a game is running, the number of players doesn't fit or
// one of them isn't free. With the fox one companion is enough, otherwise it takes two.
bool start_group_play(PetDirector& director, GroupPlayKind kind, const Players& players, std::span<Pet> pets,
                      std::span<const StageSpan> spans, Fox* fox) {
    const bool with_fox = is_with_fox(kind);
    const auto& [cast, count] = players;
    const bool repeats = count > 1 && (cast[0] == cast[1] || (count > 2 && (cast[2] == cast[0] || cast[2] == cast[1])));
    if (director.group.state != GroupPlayState::Idle || count < (with_fox ? 1u : 2u) || count > cast.size())
        return false;
    if (repeats || !all_of(players, pets, may_join) || (with_fox && !(fox && fox->is_free()))) return false;

    // The first player's span is the stage for everyone.
    const StageSpan span = span_of(spans, cast[0]);
    GroupPlay play;
    play.state = with_fox ? GroupPlayState::WithFox : GroupPlayState::PetsOnly;
    play.kind = kind;
    play.cast = cast;
    play.cast_len = count;
    play.duration = scripts[static_cast<size_t>(kind)].seconds;
    play.stage_left = span.left;
    play.stage_right = span.right;
    play.ground_y = span.ground_y;
    // The indices were checked by `all_of` above, so the list can be read here.
    set_stage(play, pets[cast[0]].x, with_fox ? fox->x : pets[cast[1]].x, director.rng);
    for (size_t i = 0; i < count; ++i) join(pets[cast[i]]);
    if (with_fox) join(*fox);
    director.group = play;
    director.group_last_start[static_cast<size_t>(kind)] = director.clock;
    return true;
}

void step_group_play(GroupPlay& play, std::span<Pet> pets, Fox* fox, float fox_ground, float dt,
                     std::vector<Particle>& particles, std::vector<SoundCue>& cues) {
    if (play.state == GroupPlayState::Idle) return;
    const bool with_fox = play.state == GroupPlayState::WithFox;
    const Players players = players_of(play);
    const bool complete = all_of(players, pets, [](const Pet& pet) { return still_plays(pet); });
    // One missing player is enough to stop; the others are released in the same step.
    if (!complete || (with_fox && !(fox && still_plays(*fox)))) {
        play.stop(pets, fox);
        return;
    }
    if (with_fox && fox->vy == 0) fox->y = fox_ground;
    play.elapsed += dt;
    play.prev_beat_time = play.beat_time;
    play.beat_time += dt;
    Game game{play, {}, with_fox ? fox : nullptr, fox_ground, dt, particles, cues};
    for (size_t i = 0; i < players.count; ++i) game.cast[i] = &pets[players.cast[i]];
    // Once `beat` is `parting` the script isn't called again, so it can't change the beat back,
    // and they walk apart until the end even when there is room again.
    if (play.beat != parting) scripts[static_cast<size_t>(play.kind)].play(game);
    if (play.elapsed > play.duration - parting_time && are_crowded(game, players.count)) play.beat = parting;
    if (play.beat == parting) walk_apart(game, players.count);
    // After the script, so that an alpha it has just set is still limited.
    put_thing_away(play);
    if (play.elapsed >= play.duration) play.stop(pets, fox);
}

void GroupPlay::stop(std::span<Pet> pets, Fox* fox) {
    // The state is cleared first, so a second call finds it idle and does nothing.
    const GroupPlayState before = std::exchange(state, GroupPlayState::Idle);
    if (before == GroupPlayState::Idle) return;
    const Players players = players_of(*this);
    for (size_t i = 0; i < players.count; ++i) {
        if (players.cast[i] < pets.size()) leave(pets[players.cast[i]]);
    }
    if (before == GroupPlayState::WithFox && fox) leave(*fox);
}
