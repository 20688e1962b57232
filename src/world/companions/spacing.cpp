/*
 * Works out, tick by tick, how much room each companion has, and answers from that whether it can
 * go a given way. spacing_phase lets look_around set four fields of each pet: free_ahead,
 * can_turn, point_of_interest and preferred_dir. For these it gathers the neighbours on the same
 * monitor, measures the gaps on both sides and compares how crowded other places are. free_way and
 * has_way read the stored results, so their answers are as fresh as the last spacing_phase.
 * Positions are in screen px but free_ahead is in unit px, hence the conversions by scale.
 */
#include "world/companions/spacing.h"

#include "world/queries.h"
#include "world/tick/tick.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>

// Before the companions move, each is told who is near and where there is more room.

namespace {

constexpr float nobody = 1000;  // unit px of free way

// Somebody else, as a companion sees it.
struct Neighbour {
    float x = 0;
    float level = 0;
    float width = 0;
};

// Those on the same monitor. A figure without a height of its own stands on the ground: a companion as high as this
// one.
std::vector<Neighbour> neighbours_of(const World& world, size_t index, float ground) {
    const size_t strip = nearest_strip(world, world.companions[index].x);
    // Finiteness is tested first, so nearest_strip isn't asked about an x that is no number.
    const auto is_here = [&](float x) { return std::isfinite(x) && nearest_strip(world, x) == strip; };
    std::vector<Neighbour> neighbours;
    for (size_t i = 0; i < world.companions.size(); ++i) {
        const Pet& other = world.companions[i];
        if (i == index || !other.active || other.carried || !is_here(other.x)) continue;
        neighbours.push_back({other.x, level_of(other, ground), companion_profile(other.species).personal_width});
    }
    const Fox& fox = world.fox;
    if (fox.is_free() && is_here(fox.x)) {
        neighbours.push_back({fox.x, feet_on_snow(world, fox.x, fox.y), fox_personal_width});
    }
    return neighbours;
}

struct Gaps {
    float ahead = nobody;
    float behind = nobody;
    std::optional<float> nearest;
};

// Gaps are in unit px, less nine tenths of both widths. At scale 1, two kittens 100 px apart whose
// widths add up to 68 have 100 - 61.2 = 38.8 between them. Overlapping figures give a negative
// gap.
Gaps gaps_around(const Pet& pet, float level, const std::vector<Neighbour>& neighbours, float scale) {
    const float facing = pet.facing >= 0 ? 1.0f : -1.0f;
    Gaps gaps;
    float least = 0;
    for (const Neighbour& other : neighbours) {
        // Written as a negation so that a level that is NaN drops out too.
        if (!(std::fabs(other.level - level) <= same_level * scale)) continue;
        const float distance = other.x - pet.x;
        const float gap =
            std::fabs(distance) / scale - 0.9f * (companion_profile(pet.species).personal_width + other.width);
        // Without this, a distance of 0 would count as behind, whichever way the pet faces.
        const bool same_place = std::fabs(distance) < 0.01f * scale;
        float& side = same_place || distance * facing > 0 ? gaps.ahead : gaps.behind;
        side = std::min(side, gap);
        if (gaps.nearest && !(std::fabs(distance) < least)) continue;
        gaps.nearest = other.x;
        least = std::fabs(distance);
    }
    return gaps;
}

// A neighbour adds 1 in the very same place and evenly less with distance, down to 0 at 155 unit
// px: at 62 it adds 0.6.
float crowding(float x, float level, const std::vector<Neighbour>& neighbours, float scale) {
    float sum = 0;
    for (const Neighbour& other : neighbours) {
        if (!(std::fabs(other.level - level) <= same_level * scale)) continue;
        sum += std::max(0.0f, 1 - std::fabs(x - other.x) / (155 * scale));
    }
    return sum;
}

// Toward the least crowded place of the monitor, when it is worth the way.
float less_crowded_side(const World& world, size_t index, float level, const std::vector<Neighbour>& neighbours) {
    const float scale = unit_scale(world);
    const float x = world.companions[index].x;
    const size_t strip_number = nearest_strip(world, x);
    const StripFrame strip = strip_frame(world, strip_number);
    if (strip.width <= 140 * scale) return 0;
    const float right = strip.left + strip.width;
    const float icons = icon_band_on(world, strip_number);
    // The range starts right of the icons but at least 60 before the right edge, and spans at
    // least 40, so a wide icon band can't turn it inside out.
    const float start = std::min(strip.left + icons + 36 * scale, right - 60 * scale);
    const float span = std::max(std::max(right - 36 * scale, start + 40 * scale) - start, 1.0f);

    constexpr size_t places = 8;
    const float here = crowding(x, level, neighbours, scale);
    float best = x;
    float best_score = here + 0.25f;
    for (size_t k = 0; k <= places; ++k) {
        const float place = start + span * static_cast<float>(k) / places;
        // A bias from 0 to 0.05 that depends on companion and place, so that two in one crowd tend
        // to different spots: place 1 costs index 0 0.03 and index 1 0.02.
        const float taste = 0.005f * static_cast<float>((31 * index + 17 * k) % 11);
        const float score = crowding(place, level, neighbours, scale) + 0.08f * std::fabs(place - x) / span + taste;
        if (!(score < best_score)) continue;
        best = place;
        best_score = score;
    }
    // Compared again without the costs of way and taste. A single neighbour must be nearer than
    // about 116 unit px, as 1 - 116.25 / 155 = 0.25.
    const bool worth_it = here > crowding(best, level, neighbours, scale) + 0.25f && std::fabs(best - x) > 70 * scale;
    if (!worth_it) return 0;
    return best >= x ? 1.0f : -1.0f;
}

void look_around(const World& world, size_t index, Pet& pet) {
    // Open values come first: who is inactive, carried or busy leaves with these, not with those
    // of an earlier tick.
    pet.free_ahead = nobody;
    pet.can_turn = true;
    pet.preferred_dir = 0;
    pet.point_of_interest.reset();
    if (!pet.active || pet.carried || pet.busy() || !std::isfinite(pet.x)) return;

    const float scale = unit_scale(world);
    const float ground = ground_at(world, pet.x);
    const float level = level_of(pet, ground);
    const std::vector<Neighbour> neighbours = neighbours_of(world, index, ground);
    const Gaps gaps = gaps_around(pet, level, neighbours, scale);
    pet.free_ahead = gaps.ahead;
    pet.point_of_interest = gaps.nearest;
    pet.can_turn = gaps.behind > 14;
    // On a window the monitor's edges don't count, and no other place is suggested.
    if (pet.perch) return;
    const StripFrame strip = strip_frame(world, nearest_strip(world, pet.x));
    const float way_back = pet.facing >= 0 ? pet.x - strip.left : strip.left + strip.width - pet.x;
    pet.can_turn = pet.can_turn && way_back > 110 * scale;
    pet.preferred_dir = less_crowded_side(world, index, level, neighbours);
}

}  // namespace

bool in_daily_moment(const Pet& pet) {
    return pet.interjected &&
           (pet.interjected->beat == Beat::WelcomeBack || pet.interjected->beat == Beat::MorningRoutine);
}

// Behind it there are just two answers, 1000 or 0, as that gap is kept only as can_turn. With a
// facing of 0 both sides are answered that way.
float free_way(const Pet& pet, float side) {
    if (pet.facing * side > 0) return pet.free_ahead;
    return pet.can_turn ? nobody : 0;
}

bool has_way(const Pet& pet, float side) {
    constexpr float way_to_start = 16;
    const bool walks = pet.action == PetAction::Walk && pet.vx != 0;
    // Two thresholds prevent starting and stopping by turns: with 12 free a walker goes on, but
    // one who stands stays.
    return free_way(pet, side) >= (walks ? least_way : way_to_start);
}

bool is_at_ease(PetAction action) {
    switch (action) {
        case PetAction::Rest:
        case PetAction::Stand:
        case PetAction::Attend:
        case PetAction::LieAwake:
        case PetAction::Sleep:
        case PetAction::Peer:
        case PetAction::LookUp:
        case PetAction::Crouch:
        case PetAction::Sprawl:
        case PetAction::Roll:
        case PetAction::Scratching:
        case PetAction::Grooming:
        case PetAction::Stretching:
        case PetAction::Shaking:
            return true;
        // An action that is added later counts as not at ease until it is listed above.
        default:
            return false;
    }
}

void spacing_phase(World& world, StepContext&) {
    for (size_t i = 0; i < world.companions.size(); ++i) look_around(world, i, world.companions[i]);
}
