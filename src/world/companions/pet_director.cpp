/*
 * Decides what free companions do next: a play for two or three, one with the fox, or a solo play.
 * Each update first hands on the weather, moves the clock and steps the running group play; a new
 * play is sought only once the cooldown is used up. The helpers pass indices into `pets` along,
 * narrow players and kinds by place, distance and recent plays, then draw among what is left. A
 * play that starts sets the next cooldown, and all draws advance the director's one rng.
 */
#include "world/companions/pet_director.h"

#include "config/weather.h"
#include "world/companions/games.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <iterator>

namespace {

using Indices = std::vector<size_t>;

constexpr float reach = 320;       // px between those who find together
// Measured on the director's clock, which also runs on during scenes.
constexpr double same_again = 45;  // s until the same game may come again

// Free and standing on the snow.
bool is_idle(const Pet& pet, float ground_y) {
    // The last test leans on the order of `PetAction`: Rest, Stand, Attend, LieAwake and Walk
    // pass, all from Hop on fail. A new pose put before Walk would count as idle too.
    return pet.active && !pet.carried && !pet.busy() && !pet.engaged() && !pet.ground_override && !pet.perch &&
           !pet.climb && !pet.interjected && !pet.play && pet.fidget_left <= 0 && pet.vy >= 0 &&
           std::fabs(pet.y - ground_y) < 1.5f && pet.action <= PetAction::Walk;
}

// And at nothing in its story that would be a pity to leave.
bool can_interact(const Pet& pet, float ground_y) {
    // Lying awake still passes `is_idle`, so such a pet may join others but isn't picked to play
    // alone.
    if (!is_idle(pet, ground_y) || pet.action == PetAction::LieAwake) return false;
    switch (current_beat(pet)) {
        case Beat::Wander:
        case Beat::Think:
        case Beat::Search:
        case Beat::Pout:
        case Beat::SeekCursor:
        case Beat::Sing:
        case Beat::Munch:
            return true;
        default:
            return false;
    }
}

bool same_span(const StageSpan& one, const StageSpan& other) {
    // Spans are compared by their ends, with less than 1 px of play; the ground height isn't
    // looked at.
    return std::fabs(one.left - other.left) < 1 && std::fabs(one.right - other.right) < 1;
}

bool fox_can_play(const Fox& fox, const StageSpan& span) {
    if (!fox.is_free() || fox.ride || fox.chase_ball || fox.nose_ball) return false;
    // A height of 0 or less skips this test; otherwise the fox must be within 12 px of the ground.
    if (fox.y > 0 && std::fabs(fox.y - span.ground_y) > 12) return false;
    switch (fox.state) {
        case FoxState::Flee:
        case FoxState::Sleep:
        case FoxState::Stretch:
        case FoxState::Leap:
        case FoxState::Tossed:
        case FoxState::Fall:
        case FoxState::Stalk:
            return false;
        default:
            return fox.x >= span.left + 36 && fox.x <= span.right - 36;
    }
}

// What the director knows in this frame.
struct Choice {
    // A reference, so the const methods below can still advance its rng and set its cooldown.
    PetDirector& director;
    std::span<Pet> pets;
    std::span<const StageSpan> spans;
    Fox* fox;
    std::optional<StageSpan> fox_span;
    const DirectorInputs& inputs;
    bool quiet_time;  // at night, and while the user listens to music

    StageSpan span(size_t i) const { return span_of(spans, i); }

    template <typename Test>
    Indices who(Test test) const {
        Indices found;
        for (size_t i = 0; i < pets.size(); ++i) {
            const StageSpan ground = span(i);
            // One px less than the limit, so that a pet standing right at `pet_left_end` from
            // either end still counts.
            constexpr float edge = pet_left_end - 1;
            const bool inside = pets[i].x >= ground.left + edge && pets[i].x <= ground.right - edge;
            if (inside && test(pets[i], ground.ground_y)) found.push_back(i);
        }
        return found;
    }

    bool together(size_t one, size_t other) const {
        return same_span(span(one), span(other)) && std::fabs(pets[one].x - pets[other].x) <= reach;
    }

    // Needs a count above 0, as the 0 returned otherwise would index an empty list. Of 3 entries,
    // a roll of 0.7 gives 2.1 and so index 2; the upper bound catches a product that reaches the
    // count.
    size_t draw(size_t count) const {
        return std::min(static_cast<size_t>(roll(director.rng) * static_cast<float>(count)), count - 1);
    }

    void pause() const {
        // A roll from 0 to 1 gives 3.5 to 7.5 s, and the exponent leans toward the short end: 0.5
        // gives about 5.2 s, or 9.4 s when quiet.
        director.cooldown = (std::pow(roll(director.rng), 1.2f) * 4 + 3.5f) * (inputs.quiet ? 1.8f : 1.0f);
    }
};

template <typename Kind, size_t n>
bool was_just_played(const PetDirector& director, const std::array<double, n>& last_start, Kind kind) {
    // The kind's number is its place in the array. Started at 100, a play is barred at 144 and
    // free again at 145.
    return director.clock - last_start[static_cast<size_t>(kind)] < same_again;
}

// The calm ones among them, if there are any.
template <typename Kind>
void keep_calm(std::vector<Kind>& kinds, std::initializer_list<Kind> calm) {
    std::vector<Kind> left;
    std::copy_if(kinds.begin(), kinds.end(), std::back_inserter(left),
                 [&](Kind kind) { return std::find(calm.begin(), calm.end(), kind) != calm.end(); });
    // Without a calm one the list stays as it was, so quiet time alone can't leave it empty.
    if (!left.empty()) kinds = left;
}

// Not the same one twice in a row while there are others.
template <typename Kind>
Kind draw_kind(const Choice& choice, const std::vector<Kind>& kinds, std::optional<Kind> last) {
    size_t i = choice.draw(kinds.size());
    // The next one in the list steps in for the last, which doubles its chance: of A, B and C
    // after B, C comes up two times in three. An empty `last` equals no kind.
    if (kinds.size() > 1 && kinds[i] == last) i = (i + 1) % kinds.size();
    return kinds[i];
}

// Plays of several.

struct Company {
    std::vector<Players> pairs;
    // Stays empty unless the fox itself can play, which alone rules out its games.
    std::vector<size_t> fox_friends;
};

Company find_company(const Choice& choice, const Indices& free) {
    Company company;
    for (size_t i = 0; i < free.size(); ++i) {
        // Starting after i gives each pair once and nobody paired with itself: three pets close
        // together make three pairs.
        for (size_t j = i + 1; j < free.size(); ++j) {
            if (choice.together(free[i], free[j])) company.pairs.push_back({{free[i], free[j]}, 2});
        }
    }
    if (!choice.fox || !choice.fox_span || !fox_can_play(*choice.fox, *choice.fox_span)) return company;
    for (const size_t i : free) {
        if (same_span(choice.span(i), *choice.fox_span) && std::fabs(choice.pets[i].x - choice.fox->x) <= reach) {
            company.fox_friends.push_back(i);
        }
    }
    return company;
}

std::vector<GroupPlayKind> possible_games(const Choice& choice, const Company& company) {
    using enum GroupPlayKind;
    constexpr float race_course = 300;
    std::vector<GroupPlayKind> kinds;
    for (int i = 0; i < group_play_count; ++i) {
        const auto kind = static_cast<GroupPlayKind>(i);
        const bool with_fox = kind == FoxSneakPounce || kind == FoxSnowballToss;
        const bool has_company = with_fox ? !company.fox_friends.empty() : !company.pairs.empty();
        if (!has_company || was_just_played(choice.director, choice.director.group_last_start, kind)) continue;
        const bool has_room =
            kind != GiftRace || std::any_of(company.pairs.begin(), company.pairs.end(), [&](const Players& pair) {
                // Both of a pair stand on the same span, so the first one's ground speaks for
                // both.
                const StageSpan span = choice.span(pair.cast[0]);
                return span.right - span.left >= race_course;
            });
        if (has_room) kinds.push_back(kind);
    }
    // No fox game is among these, so at quiet time one can come up only when none of the calm
    // games is possible.
    if (choice.quiet_time) keep_calm(kinds, {OrbNap, Nuzzle, ContagiousYawn, BackToBack, WakeUpBoop});
    return kinds;
}

Players choose_players(const Choice& choice, GroupPlayKind kind, const Company& company, const Indices& free) {
    using enum GroupPlayKind;
    if (kind == FoxSneakPounce || kind == FoxSnowballToss) {
        // The cast holds only the pet; the fox is handed to `start_group_play` separately.
        return {{company.fox_friends[choice.draw(company.fox_friends.size())]}, 1};
    }
    Players players = company.pairs[choice.draw(company.pairs.size())];
    if (kind != FollowTheLeader && kind != ContagiousYawn) return players;
    const size_t one = players.cast[0];
    const size_t other = players.cast[1];
    // Being near one of the two is enough: with the pair at 0 and 300, a pet at 600 may join. The
    // first in index order is taken.
    const auto third = std::find_if(free.begin(), free.end(), [&](size_t i) {
        return i != one && i != other && (choice.together(i, one) || choice.together(i, other));
    });
    if (third != free.end()) players.cast[players.count++] = *third;
    return players;
}

bool play_together(const Choice& choice, const Indices& free, bool alone_possible) {
    PetDirector& director = choice.director;
    // One group play at a time; meanwhile the caller can still start solo plays for those who are
    // free.
    if (director.group.state != GroupPlayState::Idle) return false;
    const Company company = find_company(choice, free);
    const std::vector<GroupPlayKind> kinds = possible_games(choice, company);
    // While somebody could play alone, about one time in ten is left to that. With nobody for it,
    // no roll is made and the group play goes ahead.
    if (kinds.empty() || (alone_possible && roll(director.rng) >= 0.9f)) return false;
    const GroupPlayKind kind = draw_kind(choice, kinds, director.last_group_kind);
    const Players players = choose_players(choice, kind, company, free);
    // When the start is refused, last kind and cooldown stay as they were and the caller turns to
    // a solo play in the same frame.
    if (!start_group_play(director, kind, players, choice.pets, choice.spans, choice.fox)) return false;
    director.last_group_kind = kind;
    choice.pause();
    return true;
}

// Plays of one.

struct Surroundings {
    bool near_pointer = false;
    // Points into the windows of the inputs, so it mustn't outlive them.
    const SurfaceSpan* ledge = nullptr;
};

Surroundings look_about(const Choice& choice, const Pet& pet, const StageSpan& span) {
    const Vec2 pointer = choice.inputs.pointer;
    Surroundings found;
    // y grows downward: with the ground at 1000, the pointer counts from just below 760 to 1045.
    found.near_pointer = pointer.x >= span.left && pointer.x <= span.right && pointer.y > span.ground_y - 240 &&
                         pointer.y <= span.ground_y + 45 && std::fabs(pointer.x - pet.x) < 360;
    const auto distance = [&](const SurfaceSpan& window) {
        // Measured to the window's middle: for a pet at 500, a window from 450 to 650 is 50 away,
        // one from 100 to 520 is 190, though it is under both.
        return std::fabs((window.left + window.right) / 2 - pet.x);
    };
    for (const SurfaceSpan& window : choice.inputs.windows) {
        const bool reachable =
            window.right >= span.left + 40 && window.left <= span.right - 40 && window.top < span.ground_y - 32;
        if (reachable && (!found.ledge || distance(window) < distance(*found.ledge))) found.ledge = &window;
    }
    return found;
}

bool suits(SoloPlayKind kind, const Choice& choice, const Pet& pet, const Surroundings& around) {
    using enum SoloPlayKind;
    // `feel_weather` has already run in this frame, so this is the current weather.
    const bool wintry = traits_of(pet.weather).wintry;
    switch (kind) {
        case ChaseTail:  // whoever has one
            return pet.species != Species::Penguin && pet.species != Species::Bunny &&
                   pet.species != Species::PolarBear && pet.species != Species::Hedgehog &&
                   pet.species != Species::HarpSeal;
        case LeapToLedge:
            return around.ledge != nullptr;
        case WatchPointer:
            return around.near_pointer;
        case Nap:
            return choice.inputs.fairy_lights || choice.director.night;
        case DigHole:
        case RollSnowball:
            return wintry;
        case Puddle:
            return wintry || pet.weather == WeatherEffect::Rain;
        default:
            return true;
    }
}

std::vector<SoloPlayKind> possible_plays(const Choice& choice, const Pet& pet, const Surroundings& around) {
    using enum SoloPlayKind;
    std::vector<SoloPlayKind> kinds;
    // `solo_play_count` must keep up with the enum, or kinds added at its end are never offered.
    for (int i = 0; i < solo_play_count; ++i) {
        const auto kind = static_cast<SoloPlayKind>(i);
        const bool too_soon = was_just_played(choice.director, choice.director.solo_last_start, kind);
        if (!too_soon && suits(kind, choice, pet, around)) kinds.push_back(kind);
    }
    if (choice.quiet_time) keep_calm(kinds, {WatchFlake, FlakeOnNose, Stretch, Groom, WatchPointer, Nap, Trot});
    return kinds;
}

SoloPlayKind choose_play(const Choice& choice, const std::vector<SoloPlayKind>& kinds) {
    using enum SoloPlayKind;
    const PetDirector& director = choice.director;
    const bool may_nap = std::find(kinds.begin(), kinds.end(), Nap) != kinds.end();
    // Nap also stays in the draw below. As one of four, with the last kind not among them, its
    // chance is 0.6 + 0.4 / 4 = 0.7.
    if (director.night && may_nap && director.last_solo_kind != Nap && roll(choice.director.rng) < 0.6f) return Nap;
    return draw_kind(choice, kinds, director.last_solo_kind);
}

Vec2 target_of(SoloPlayKind kind, const Choice& choice, const Pet& pet, const StageSpan& span,
               const SurfaceSpan* ledge) {
    if (kind == SoloPlayKind::WatchPointer) return choice.inputs.pointer;
    if (kind == SoloPlayKind::LeapToLedge && ledge) {
        const float low = ledge->left + 24;
        // Keeps 24 px from the window's corners. On one narrower than 48 px the limits would
        // cross, so the left one wins: from 100 to 130 the target is 124.
        return {clamp_to(pet.x, low, std::max(low, ledge->right - 24)), ledge->top};
    }
    return {pet.x, span.ground_y};
}

// Away from an end of the ground, and toward what it is about.
float choose_facing(SoloPlayKind kind, const Pet& pet, const StageSpan& span, Vec2 target) {
    using enum SoloPlayKind;
    constexpr float room = 115;
    // Nearer than this, the target gives no clear side and the rules for the ground decide.
    const float least = kind == WatchPointer ? 8 : 12;
    if ((kind == WatchPointer || kind == LeapToLedge) && std::fabs(target.x - pet.x) > least) {
        return facing_to(pet.x, target.x);
    }
    // The left end is asked first, which settles it on narrow ground: at 110 on a span from 0 to
    // 200 both ends are near, and it faces right.
    if (pet.x - span.left < room) return 1;
    if (span.right - pet.x < room) return -1;
    const float middle = (span.left + span.right) / 2;
    const bool rolls_far = kind == Puddle || kind == RollSnowball;
    // On a span from 0 to 1000 a pet at 800 is 300 from the middle, more than the quarter of 250,
    // and turns back; at 700 it keeps its side.
    if (rolls_far && std::fabs(pet.x - middle) > 0.25f * (span.right - span.left)) return facing_to(pet.x, middle);
    return pet.facing < 0 ? -1.0f : 1.0f;
}

void play_alone(const Choice& choice, const Indices& free) {
    PetDirector& director = choice.director;
    if (free.empty()) {
        // A short wait before the next look; with the cooldown left at 0 or below, the whole
        // search would run again every frame.
        director.cooldown = 0.5f;
        return;
    }
    const size_t index = free[choice.draw(free.size())];
    Pet& pet = choice.pets[index];
    const StageSpan span = choice.span(index);
    const Surroundings around = look_about(choice, pet, span);
    const std::vector<SoloPlayKind> kinds = possible_plays(choice, pet, around);
    if (kinds.empty()) {
        director.cooldown = 1;
        return;
    }
    const SoloPlayKind kind = choose_play(choice, kinds);
    const Vec2 target = target_of(kind, choice, pet, span, around.ledge);
    start_solo_play(pet, kind, span, choose_facing(kind, pet, span, target), target, choice.inputs.quiet);
    director.solo_last_start[static_cast<size_t>(kind)] = director.clock;
    director.last_solo_kind = kind;
    choice.pause();
}

void feel_weather(std::span<Pet> pets, WeatherEffect weather) {
    for (Pet& pet : pets) {
        // Acts only on a change; otherwise `beat_prop` would be dropped in every frame.
        if (pet.weather == weather) continue;
        pet.weather = weather;
        pet.beat_prop.reset();
        if (weather != WeatherEffect::Snow) pet.snow_on_head = 0;
    }
}

}  // namespace

void PetDirector::update(std::span<Pet> pets, std::span<const StageSpan> spans, Fox* fox,
                         std::optional<StageSpan> fox_span, const DirectorInputs& inputs,
                         std::vector<Particle>& particles, std::vector<SoundCue>& cues, WeatherEffect weather) {
    feel_weather(pets, weather);
    clock += inputs.dt;
    if (inputs.scene_running) {
        for (Pet& pet : pets) pet.clear_play();
        group.stop(pets, fox);
        // Runs down more slowly, but never below 0.5, so nothing new starts in the very frame that
        // a scene ends: 2 s are down to 0.5 after about 2.1 s.
        cooldown = std::max(cooldown - 0.7f * inputs.dt, 0.5f);
        return;
    }
    // Noted before the step, since only the comparison afterwards shows that the play ended in
    // this frame.
    const bool played = group.state != GroupPlayState::Idle;
    step_group_play(group, pets, fox, fox_span ? fox_span->ground_y : group.ground_y, inputs.dt, particles, cues);
    if (played && group.state == GroupPlayState::Idle) {
        cooldown = std::max(cooldown, 0.5f);
        return;
    }
    // A pointer nearly at rest with some activity going on. The cooldown then runs at about a
    // third of its speed, 3.5 s lasting 10, and the calm kinds are preferred.
    const bool calm = inputs.pointer_speed < 40 && inputs.activity_level > 0.25f;
    cooldown -= inputs.dt * (calm ? 0.35f : 1.0f);
    if (cooldown > 0) return;

    const Choice choice{*this, pets, spans, fox, fox_span, inputs, night || calm};
    const Indices alone = choice.who(can_interact);
    const Indices in_company = choice.who(is_idle);
    // Everybody in `alone` is in `in_company` too. `play_alone` sets a cooldown on each of its
    // ways out, even when it finds nobody.
    if (!play_together(choice, in_company, !alone.empty())) play_alone(choice, alone);
}
