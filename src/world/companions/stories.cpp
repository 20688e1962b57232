/*
 * Moves each companion through the endless story of its species, one beat at a time, and mixes in
 * other ideas. act_out_story is the tick: it takes the interjected step or else the one at
 * story_index, begins it if needed, runs its script and ends it when its time is up. An
 * interjection may cut into a story step, which then waits in resume for its remaining time. What
 * was done, when and how often is kept in the pet, so that replacements and ideas avoid
 * repetition. beat_started and beat_counted tie it together: clearing the first makes the next
 * tick begin a beat.
 */
#include "base/num.h"
#include "world/companions/beats.h"

#include <algorithm>
#include <array>

// Which beat comes next, how long it lasts, and what comes in between.

namespace {

using enum Beat;

// How a beat lasts when it isn't the same time each time.
constexpr float by_step = 0;  // the time of its step, a little more or less
// Takes the duration of the step exactly, without variation. Both markers are compared for
// equality, so no script may use 0 or -1 as a real length.
constexpr float as_in_step = -1;

// begin may be null, run may not: it is called unchecked on each tick. Rows are found by the
// number of the beat, so a new beat needs its row at the same position.
struct BeatScript {
    float seconds;
    void (BeatFrame::*begin)();
    void (BeatFrame::*run)();
};

// In the order of `Beat`.
constexpr std::array<BeatScript, beat_count> scripts{{
    {by_step, &BeatFrame::begin_wander, &BeatFrame::wander},
    {as_in_step, &BeatFrame::begin_think, &BeatFrame::think},
    {by_step, nullptr, &BeatFrame::search},
    {3.6f, nullptr, &BeatFrame::dig},
    {by_step, &BeatFrame::begin_celebrate, &BeatFrame::celebrate},
    {by_step, &BeatFrame::begin_catch_flakes, &BeatFrame::catch_flakes},
    {2.2f, nullptr, &BeatFrame::sneeze},
    {by_step, nullptr, &BeatFrame::pout},
    {by_step, &BeatFrame::begin_seek_cursor, &BeatFrame::seek_cursor},
    {by_step, nullptr, &BeatFrame::zoom},
    {2.4f, nullptr, &BeatFrame::fly},
    {by_step, &BeatFrame::begin_sing, &BeatFrame::sing},
    {2.6f, nullptr, &BeatFrame::try_fire},
    {by_step, nullptr, &BeatFrame::munch},
    {by_step, nullptr, &BeatFrame::nap},
    {3.4f, nullptr, &BeatFrame::chase_tail},
    {4.6f, nullptr, &BeatFrame::pounce},
    {by_step, nullptr, &BeatFrame::lie_belly_up},
    {by_step, nullptr, &BeatFrame::scratch},
    {by_step, nullptr, &BeatFrame::groom},
    {2.35f, nullptr, &BeatFrame::stretch},
    {3.0f, nullptr, &BeatFrame::binky},
    {3.6f, nullptr, &BeatFrame::hiccup},
    {3.4f, nullptr, &BeatFrame::slide_on_belly},
    {3.4f, nullptr, &BeatFrame::wobble},
    {1.3f, nullptr, &BeatFrame::shake},
    {2.6f, nullptr, &BeatFrame::roll_as_ball},
    {5.5f, nullptr, &BeatFrame::hunt_cursor},
    {3.6f, &BeatFrame::face_inward, &BeatFrame::chase_imagined_dot},
    {3.6f, &BeatFrame::face_inward, &BeatFrame::bristle},
    {4.2f, nullptr, &BeatFrame::balance_acorn},
    {4.5f, nullptr, &BeatFrame::hover_and_plop},
    {3.2f, nullptr, &BeatFrame::kick_boots},
    {3.5f, nullptr, &BeatFrame::shake_antlers},
    {4.0f, &BeatFrame::face_inward, &BeatFrame::run_from_snowball},
    {60, &BeatFrame::begin_chase_treat, &BeatFrame::chase_treat},
    {2.8f, nullptr, &BeatFrame::hop_in_puddle},
    {3.3f, nullptr, &BeatFrame::taste_petal},
    {9, &BeatFrame::begin_welcome, &BeatFrame::welcome},
    {7, &BeatFrame::begin_morning, &BeatFrame::begin_the_day},
}};

constexpr double recent = 62;  // s in which nothing is done twice

template <typename... Beats>
constexpr bool is_one_of(Beat beat, Beats... beats) {
    return ((beat == beats) || ...);
}

// These may come as often as they like.
bool is_commonplace(Beat beat) {
    // They also leave last_beat and run_count alone, so a walk between two sneezes doesn't make
    // the second one look new.
    return is_one_of(beat, Wander, Think, Search, Nap, ChaseTreat, WelcomeBack, MorningRoutine);
}

size_t index_of(Beat beat) {
    return static_cast<size_t>(beat);
}

double time_since(const Pet& pet, Beat beat) {
    return pet.clock - pet.last_run[index_of(beat)];
}

bool done_recently(const Pet& pet, Beat beat) {
    // The last uncommon beat counts as recent however long ago it was, so it doesn't follow
    // itself.
    return !is_commonplace(beat) && (pet.last_beat == beat || time_since(pet, beat) < recent);
}

const StoryStep& story_step(const Pet& pet) {
    const auto& steps = companion_profile(pet.species).steps;
    // The remainder keeps an index valid that is too large for these steps. The list must not be
    // empty.
    return steps[pet.story_index % steps.size()];
}

void turn_page(Pet& pet) {
    pet.story_index = (pet.story_index + 1) % companion_profile(pet.species).steps.size();
}

// Goes round at most once: if all steps are recent, it ends on the step where it began.
void skip_recent_steps(Pet& pet) {
    for (size_t i = companion_profile(pet.species).steps.size(); i > 0; --i) {
        if (!done_recently(pet, story_step(pet).beat)) return;
        turn_page(pet);
    }
}

void remember(Pet& pet, Beat beat) {
    // An interjection is remembered when it is chosen and again when it begins; the flag keeps it
    // from counting twice.
    if (pet.beat_counted) return;
    pet.last_run[index_of(beat)] = pet.clock;
    if (is_commonplace(beat)) return;
    pet.beat_counted = true;
    pet.last_beat = beat;
    add_saturating(pet.run_count[index_of(beat)], 1);
}

// What it hasn't done for long, has seldom done and doesn't do in its story comes first.
float wish_for(const Pet& pet, const StoryStep& idea) {
    const double age = time_since(pet, idea.beat);
    if (pet.last_beat == idea.beat || age < recent) return 0;
    const auto& story = companion_profile(pet.species).steps;
    const bool in_story =
        std::any_of(story.begin(), story.end(), [&](const StoryStep& s) { return s.beat == idea.beat; });
    const float times = static_cast<float>(pet.run_count[index_of(idea.beat)]) + 1;
    return clamp_to(static_cast<float>(age / recent), 1, 3) * (in_story ? 1.0f : 2.0f) / (times * times);
}

// A weighted draw: with wishes of 3 and 1, a roll of 0.5 gives 2 and picks the first; 0.9 gives
// 3.6, and the 0.6 left after the first picks the second.
std::optional<StoryStep> pick_idea(Pet& pet) {
    const std::span<const StoryStep> ideas = companion_profile(pet.species).idle_pool;
    float sum = 0;
    for (const StoryStep& idea : ideas) sum += wish_for(pet, idea);
    if (sum <= 0) return std::nullopt;
    float choice = sum * roll(pet.rng);
    const StoryStep* last = nullptr;
    for (const StoryStep& idea : ideas) {
        const float wish = wish_for(pet, idea);
        if (wish <= 0) continue;
        if (choice <= wish) return idea;
        choice -= wish;
        last = &idea;
    }
    // Rounding may leave a little over after the last wish. last is set here, because a sum above
    // 0 needs at least one wish above 0.
    return *last;
}

void interject(Pet& pet, StoryStep step) {
    pet.interjected = step;
    pet.beat_started = false;
    pet.beat_counted = false;
    remember(pet, step.beat);
}

// To pass the time it goes for a walk, and now and then it looks for something.
StoryStep pastime(const Pet& pet) {
    constexpr double seldom = 20;  // s
    // Search is commonplace, but remember still notes its time, which is what this relies on.
    return time_since(pet, Search) < seldom ? StoryStep{Wander, {}, 4} : StoryStep{Search, {}, 2.8f};
}

// Instead of what it has only just done.
void replace_stale_step(Pet& pet) {
    // A waiting step must be finished first, and an interjection isn't replaced by another.
    if (pet.interjected || pet.resume || !done_recently(pet, story_step(pet).beat)) return;
    interject(pet, pick_idea(pet).value_or(pastime(pet)));
    // The stale step is passed over, so the story goes on with the one after it when the
    // interjection ends.
    turn_page(pet);
}

// With a roll of 0.5 the variation is 1.05: a step of 4 s lasts 4.2 s, and a nap of 7.5 s at night
// 1.05 * 7.5 * 1.7, about 13.4 s.
float length_of_beat(Pet& pet, const StoryStep& step) {
    const float variation = 0.8f + 0.5f * roll(pet.rng);
    const float seconds = scripts[index_of(step.beat)].seconds;
    if (seconds == as_in_step) return step.duration;
    if (seconds != by_step) return seconds;
    return variation * step.duration * (step.beat == Nap && pet.night ? 1.7f : 1.0f);
}

void begin(BeatFrame& frame) {
    Pet& pet = frame.pet;
    const Beat beat = frame.step.beat;
    pet.beat_started = true;
    remember(pet, beat);
    if (is_one_of(beat, Fly, FireTry)) pet.alternate = !pet.alternate;
    // Leftovers are cleared here as well as in end, since a beat that was cut short by an idea
    // doesn't pass through end.
    pet.beat_elapsed = 0;
    pet.beat_stage = 0;
    pet.beat_overlay = {};
    pet.stretch_amount = 0;
    pet.beat_effect.reset();
    pet.beat_prop.reset();
    pet.marker.reset();
    pet.look_at.reset();
    pet.beat_left = length_of_beat(pet, frame.step);
    // Continues with the time that was left, at least 0.25 s, but only if the story is still on
    // the same page. Either way the note is dropped as soon as a story step begins.
    if (!pet.interjected && pet.resume && pet.resume->step == pet.story_index) {
        pet.beat_left = std::max(pet.resume->left, 0.25f);
    }
    if (!pet.interjected) pet.resume.reset();
    // Runs after the length is set and before the facing is stored, so a turn made by the script's
    // begin is included.
    if (const auto work = scripts[index_of(beat)].begin) (frame.*work)();
    // A startled ball rolls away from the pointer.
    if (!(pet.interjected && beat == RollBall)) pet.beat_start_facing = pet.facing;
}

std::optional<StoryStep> weather_idea(Pet& pet) {
    const bool sakura = pet.weather == WeatherEffect::Sakura;
    if (!sakura && pet.weather != WeatherEffect::Rain) return std::nullopt;
    const Beat beat = sakura ? SakuraPetalPicnic : RainPuddleHop;
    if (done_recently(pet, beat) || roll(pet.rng) >= 0.5f) return std::nullopt;
    // Needs no duration, because the table has fixed lengths for both beats.
    return StoryStep{beat};
}

// Something else comes to its mind.
bool is_distracted(const BeatFrame& frame) {
    Pet& pet = frame.pet;
    if (pet.night || pet.interjected || !frame.distractible || pet.interjecting || pet.interjection_cooldown > 0) {
        return false;
    }
    const bool wet = pet.weather == WeatherEffect::Rain || pet.weather == WeatherEffect::Sakura;
    // Scaled by dt, so the chance per second hardly depends on the frame rate: 0.35 at 0.03 s per
    // tick is about 1 in 95 per tick.
    if (frame.around.dt * (wet ? 0.45f : 0.35f) <= roll(pet.rng)) return false;
    std::optional<StoryStep> idea = weather_idea(pet);
    if (!idea) idea = pick_idea(pet);
    if (!idea) return false;

    pet.interjecting = true;
    // With 0.8 s or less to go, coming back isn't worthwhile and the page is turned instead.
    if (pet.beat_left > 0.8f) {
        pet.resume = ResumeStep{pet.story_index, pet.beat_left};
    } else {
        turn_page(pet);
    }
    interject(pet, *idea);
    pet.interjection_cooldown = 3 + 2.5f * roll(pet.rng);
    return true;
}

void choose_next(Pet& pet, Beat ended) {
    if (pet.interjected) {
        pet.interjected.reset();
        // The page stays, for the interrupted step comes back. interjecting stays set too, so that
        // step isn't interrupted a second time.
        if (pet.resume) return;
        pet.interjecting = false;
        replace_stale_step(pet);
        return;
    }
    pet.interjecting = false;
    turn_page(pet);
    const bool wide_awake = is_one_of(ended, Nap, ChaseTreat, WelcomeBack, MorningRoutine) || pet.nap_block > 0;
    if (pet.night && !wide_awake && roll(pet.rng) < 0.45f) {
        // Set directly, as end has already cleared the flags and begin will remember the nap.
        pet.interjected = StoryStep{Nap, {}, 7.5f};
    } else {
        replace_stale_step(pet);
    }
}

void end(BeatFrame& frame) {
    Pet& pet = frame.pet;
    pet.beat_started = false;
    pet.beat_counted = false;
    pet.beat_overlay = {};
    pet.beat_effect.reset();
    pet.beat_prop.reset();
    pet.stretch_amount = 0;
    pet.marker.reset();
    pet.look_at.reset();
    // This may clear or replace the interjection, so the lines below ask frame.step which beat has
    // ended.
    choose_next(pet, frame.step.beat);
    if (frame.step.beat == Nap) frame.hold_face(Mood::Content, 0.35f);
    if (frame.step.beat == TailChase) {
        pet.facing = pet.beat_start_facing;
        pet.dizzy_left = 1.6f;
        frame.hold_face(Mood::Dizzy, 1.6f);
    }
}

}  // namespace

Beat current_beat(const Pet& pet) {
    return pet.interjected ? pet.interjected->beat : story_step(pet).beat;
}

void act_out_story(Pet& pet, const PetSurroundings& around) {
    if (!pet.beat_started) replace_stale_step(pet);
    const CompanionProfile& profile = companion_profile(pet.species);
    // A copy, because the interjection can be reset or replaced while this step is still in use.
    const StoryStep step = pet.interjected.value_or(story_step(pet));
    // At night it moves at 0.6 of its speed, 22.8 instead of 38 before its pace is applied, except
    // for treats and welcomes.
    const float tempo = pet.night && !is_one_of(step.beat, ChaseTreat, WelcomeBack) ? 0.6f : 1.0f;
    BeatFrame frame{pet, around, profile, step, tempo, tempo * 38 * profile.pace};

    if (!pet.beat_started) begin(frame);
    pet.beat_left -= around.dt;
    pet.beat_elapsed += around.dt;
    // Set before the script runs, so that the script can tell its last tick.
    frame.over = pet.beat_left <= 0;
    (frame.*scripts[index_of(step.beat)].run)();
    // A new idea takes the place of the regular end, so the page isn't turned twice.
    if (!is_distracted(frame) && frame.over) end(frame);
}

void restart_story(Pet& pet) {
    pet.marker.reset();
    pet.interjected.reset();
    pet.resume.reset();
    pet.beat_started = false;
    pet.beat_counted = false;
    // Last runs and counts are kept, which lets it start on something it hasn't just done.
    skip_recent_steps(pet);
}

void skip_story_step(Pet& pet, std::initializer_list<Beat> beats) {
    // Looks at the story step, not at an interjection, and turns one page at most.
    if (std::find(beats.begin(), beats.end(), story_step(pet).beat) != beats.end()) turn_page(pet);
}

// Another species has other things to tell.
void forget_story(Pet& pet) {
    // Provides the initial values for the history, so they needn't be repeated here.
    const Pet newborn;
    pet.story_index = 0;
    pet.last_beat.reset();
    pet.beat_started = false;
    pet.beat_counted = false;
    pet.interjecting = false;
    pet.resume.reset();
    pet.alternate = true;
    pet.beat_overlay = {};
    pet.beat_effect.reset();
    pet.bubble.reset();
    pet.marker.reset();
    pet.emote_kind = EmoteKind::None;
    pet.last_emote_kind = EmoteKind::None;
    pet.last_run = newborn.last_run;
    pet.run_count = newborn.run_count;
}

// Drops play, beat, scene pose, perch and climb at once. The position is left as it is, and so is
// the memory of what was done.
void interrupt(Pet& pet) {
    pet.clear_play();
    restart_story(pet);
    pet.interjecting = false;
    pet.in_group_play = false;
    for (PoseOverlay* overlay : {&pet.play_overlay, &pet.beat_overlay, &pet.scene_overlay}) *overlay = {};
    pet.beat_effect.reset();
    pet.beat_prop.reset();
    pet.look_at.reset();
    pet.ground_override.reset();
    pet.perch.reset();
    pet.perch_time = 0;
    pet.climb.reset();
    pet.climb_pause = 0;
    pet.hopping = false;
}

void Pet::cancel_story() {
    in_scene = false;
    interrupt(*this);
    deferred_emote.reset();
    stand_look_left = 0;
    // Depends on the order of PetAction: whatever comes after Skid turns into Rest, the others go
    // on. A new action's place in the list therefore matters.
    if (action > PetAction::Skid) action = PetAction::Rest;
}
