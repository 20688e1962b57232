/*
 * Each step takes a snapshot of the companions that can give way, sorted from left to right, and
 * works out a target for each before anyone moves. Those on the same strip and level form a group;
 * the figures that stay cut its ground into segments, and the members are spaced out within these.
 * Only then does each pet walk toward its target, faster the closer its neighbour is. Groups and
 * segments hold pointers into the list of places, so that list must not grow or be reordered once
 * the groups are formed.
 */
#include "base/num.h"
#include "world/companions/behaviour.h"
#include "world/companions/spacing.h"
#include "world/queries.h"
#include "world/tick/tick.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>
#include <compare>
#include <limits>

// Companions that stand too close on one surface walk apart. Those in a scene or a play stay where they are, like the
// fox; the others make room for them.

namespace {

struct Standing {
    size_t pet = 0;
    size_t strip = 0;
    float x = 0;
    float level = 0;
    float low = 0;  // where it may stand
    float high = 0;
    float width = 0;    // that it likes to have
    float squeeze = 1;  // less of it on a crowded monitor
    bool on_window = false;
    float target = 0;
};

// Free ground between those that stay.
struct Segment {
    float from = 0;
    float to = 0;
    std::vector<Standing*> members;  // from left to right

    float length() const { return std::max(to - from, 0.0f); }
    // Zero inside the segment, otherwise the way to its nearer end: for 10 to 20, an x of 5 gives
    // 5.
    float distance(float x) const { return std::max({from - x, x - to, 0.0f}); }
};

struct FoxPlace {
    size_t strip = 0;
    float x = 0;
    float level = 0;
    float lead = 0;  // it is about to be there
};

// The least distance between two centres, which no squeezing goes below: widths 40 and 60 at scale
// 1 give 54.
float plain_gap(float width_a, float width_b, float scale) {
    return 0.5f * (width_a + width_b) + 4 * scale;
}

// In a scene or a play, on its way up a window, or with its head in the snow.
bool stays(const Pet& pet) {
    return pet.busy() || pet.climb || pet.action == PetAction::Digging;
}

// Gives nothing for a pet that takes no part this step. The test against Skid depends on the order
// of the actions in the enum: whatever comes after it is left out.
std::optional<Standing> find_place(const World& world, const StepContext& step, size_t index) {
    const Pet& pet = world.companions[index];
    const bool passes_by = current_beat(pet) == Beat::ChaseTreat;
    if (!pet.active || pet.carried || stays(pet) || passes_by || !std::isfinite(pet.x) ||
        pet.action > PetAction::Skid) {
        return std::nullopt;
    }
    if (!pet.perch && in_campfire(world, pet.x)) return std::nullopt;  // on its way out it passes whoever sits there
    const float scale = unit_scale(world);
    Standing place{.pet = index, .strip = nearest_strip(world, pet.x), .x = pet.x, .target = pet.x};
    place.width = companion_profile(pet.species).personal_width * scale;
    place.on_window = pet.perch.has_value();
    const StripFrame strip = strip_frame(world, place.strip);
    place.low = strip.left + 36 * scale;
    // On a strip too narrow for both margins the range shrinks to one point instead of turning
    // inside out.
    place.high = std::max(strip.left + strip.width - 36 * scale, place.low);

    const float ground = ground_at(world, pet.x);
    float surface = pet.perch ? ground : pet.ground_override.value_or(ground);
    const auto top = std::find_if(step.window_tops.begin(), step.window_tops.end(),
                                  [&](const SurfaceSpan& other) { return pet.perch == other.handle; });
    if (top != step.window_tops.end()) {
        surface = top->top;
        const Span open = open_part(world, *top, pet.x);
        // The middle is brought into the strip's range first, so low <= middle <= high holds
        // afterwards. An open part 30 wide has no room for two margins of 18, and both ends then
        // meet at the middle.
        const float middle = clamp_to((open.x0 + open.x1) / 2, place.low, place.high);
        place.low = clamp_to(open.x0 + 18 * scale, place.low, middle);
        place.high = clamp_to(open.x1 - 18 * scale, middle, place.high);
    }
    place.level = level_of(pet, ground);
    // A pet well above or below its surface is not standing there. Written as a negation, the test
    // also turns away a height that is not a number.
    if (!(std::fabs(pet.feet_y(ground) - surface) <= 48 * scale)) return std::nullopt;
    return place;
}

std::vector<Standing> find_places(const World& world, const StepContext& step) {
    std::vector<Standing> places;
    for (size_t i = 0; i < world.companions.size(); ++i) {
        if (const std::optional<Standing> place = find_place(world, step, i)) places.push_back(*place);
    }
    // The later steps depend on this order: groups and segments take their members in it, and
    // space_out treats neighbours in the list as neighbours on the ground.
    std::sort(places.begin(), places.end(),
              [](const Standing& a, const Standing& b) { return std::strong_order(a.x, b.x) < 0; });
    return places;
}

std::optional<FoxPlace> find_fox(const World& world) {
    const Fox& fox = world.fox;
    if (!fox.is_free() || fox.ride || !std::isfinite(fox.x)) return std::nullopt;
    const std::optional<size_t> strip = strip_under(world, fox.x);
    if (!strip) return std::nullopt;
    const bool walks = fox.state == FoxState::Wander || fox.state == FoxState::Dash;
    // A walking fox claims 22 units more on the side it faces.
    return FoxPlace{*strip, fox.x, feet_on_snow(world, fox.x, fox.y),
                    walks ? 22 * fox.facing * unit_scale(world) : 0.0f};
}

// On a monitor with too little room for all, everybody gets along with less.
void squeeze_crowds(const World& world, std::vector<Standing>& places, const std::optional<FoxPlace>& fox) {
    const float scale = unit_scale(world);
    for (size_t strip = 0; strip < world.strips.size(); ++strip) {
        std::vector<float> widths;
        for (const Standing& place : places) {
            if (place.strip == strip && !place.on_window) widths.push_back(place.width);
        }
        if (fox && fox->strip == strip) widths.push_back(fox_personal_width * scale);
        float need = 0;
        // Ten companions 60 wide need 9 * 108 = 972. A strip 1000 wide at scale 1 has room for
        // about 854, so each gets a squeeze of about 0.88. A lone figure needs nothing and leaves
        // before the division.
        for (size_t i = 1; i < widths.size(); ++i) need += 0.9f * (widths[i - 1] + widths[i]);
        const float room = 0.92f * std::max(strip_frame(world, strip).width - 72 * scale, 120 * scale);
        if (need <= room) continue;
        for (Standing& place : places) {
            if (place.strip == strip && !place.on_window) place.squeeze = clamp_to(room / need, 0.56f, 1);
        }
    }
}

struct Group {
    size_t strip = 0;
    float level = 0;
    float least_width = 0;
    float squeeze = 1;
    std::vector<Standing*> members;
};

std::vector<Group> form_groups(std::vector<Standing>& places, float scale) {
    std::vector<Group> groups;
    for (Standing& place : places) {
        // Levels are compared with that of the group's first member, so a group doesn't drift up
        // or down as others join.
        auto group = std::find_if(groups.begin(), groups.end(), [&](const Group& other) {
            return other.strip == place.strip && std::fabs(other.level - place.level) < same_level * scale;
        });
        if (group == groups.end()) group = groups.insert(groups.end(), {place.strip, place.level, place.width, 1, {}});
        group->members.push_back(&place);
        group->squeeze = std::min(group->squeeze, place.squeeze);
        group->least_width = std::min(group->least_width, place.width);
    }
    return groups;
}

// Ground that those who stay need beside the narrowest, merged and from left to right.
std::vector<Span> find_blocks(const World& world, const Group& group, const std::optional<FoxPlace>& fox) {
    const float scale = unit_scale(world);
    std::vector<Span> blocks;
    // Distance from the middle of one that stays to the middle of the narrowest member. Widths 60
    // and 40 give 90 at full squeeze; at 0.56 that would be 50.4, so the plain gap of 54 holds.
    // space_out adds what wider members need.
    const auto half_block = [&](float width) {
        return std::max(plain_gap(width, group.least_width, scale), 0.9f * (width + group.least_width) * group.squeeze);
    };
    const auto is_near = [&](size_t strip, float level) {
        return strip == group.strip && std::fabs(level - group.level) < same_level * scale;
    };
    if (fox && is_near(fox->strip, fox->level)) {
        const float half = half_block(fox_personal_width * scale);
        blocks.push_back({fox->x - half + std::min(fox->lead, 0.0f), fox->x + half + std::max(fox->lead, 0.0f)});
    }
    for (const Pet& pet : world.companions) {
        if (!pet.active || !stays(pet) || !std::isfinite(pet.x)) continue;
        if (!is_near(nearest_strip(world, pet.x), level_of(pet, strip_ground_y(world, pet.x)))) continue;
        const float half = half_block(companion_profile(pet.species).personal_width * scale);
        blocks.push_back({pet.x - half, pet.x + half});
    }
    std::sort(blocks.begin(), blocks.end(), [](const Span& a, const Span& b) { return a.x0 < b.x0; });

    std::vector<Span> merged;
    for (const Span& block : blocks) {
        // A crack of up to 8 units between two blocks is closed too. The larger end is kept
        // because a later block may lie wholly within the earlier one.
        if (!merged.empty() && block.x0 <= merged.back().x1 + 8 * scale) {
            merged.back().x1 = std::max(merged.back().x1, block.x1);
        } else {
            merged.push_back(block);
        }
    }
    return merged;
}

// Takes the ground that all members' ranges span together and cuts the blocks out of it: 0 to 500
// with a block from 200 to 300 leaves 0 to 200 and 300 to 500. A single member may not reach all
// of it, which space_out takes into account.
std::vector<Segment> find_segments(const Group& group, const std::vector<Span>& blocks, float scale) {
    float low = std::numeric_limits<float>::max();
    float high = std::numeric_limits<float>::lowest();
    for (const Standing* member : group.members) {
        low = std::min(low, member->low);
        high = std::max(high, member->high);
    }
    std::vector<Segment> segments;
    float from = low;
    for (const Span& block : blocks) {
        const float to = std::min(block.x0, high);
        if (to > from + 2 * scale) segments.push_back({from, to, {}});
        from = std::max(from, block.x1);
    }
    if (from < high - 2 * scale) segments.push_back({from, high, {}});
    // When the blocks cover everything, the whole range serves as one segment, so the search below
    // has something to find.
    if (segments.empty()) segments.push_back({low, high, {}});

    for (Standing* member : group.members) {
        // One that stands inside a block goes to the nearer side, and to the left one when both
        // are equally far.
        std::min_element(segments.begin(), segments.end(), [&](const Segment& a, const Segment& b) {
            return a.distance(member->x) < b.distance(member->x);
        })->members.push_back(member);
    }
    return segments;
}

// Negative when the members don't fit side by side with 10 units between them. A single member
// needs nothing, so its segment counts as wholly free.
float room_left(const Segment& segment, float scale) {
    float need = 0;
    for (size_t i = 1; i < segment.members.size(); ++i) {
        need += 0.5f * (segment.members[i - 1]->width + segment.members[i]->width) + 10 * scale;
    }
    return segment.length() - need;
}

// Where too many stand between two that stay, the outermost go round to the other side.
void spread_over(std::vector<Segment>& segments, size_t passes, float scale) {
    const auto spare = [&](size_t index) {
        // Beyond either end there is no segment, and this value never passes for enough room.
        return index < segments.size() ? room_left(segments[index], scale) : -1e9f;
    };
    const float enough = 10 * scale;
    bool moved = segments.size() > 1;
    for (size_t pass = 0; pass < passes && moved; ++pass) {
        moved = false;
        for (size_t i = 0; i < segments.size(); ++i) {
            std::vector<Standing*>& members = segments[i].members;
            if (members.size() < 2 || room_left(segments[i], scale) >= 0) continue;
            const float next = spare(i + 1);
            const float previous = i > 0 ? spare(i - 1) : -1e9f;
            if (next > enough && next >= previous) {
                std::vector<Standing*>& there = segments[i + 1].members;
                // The rightmost becomes the leftmost over there, which keeps both lists in order
                // from left to right.
                there.insert(there.begin(), members.back());
                members.pop_back();
                moved = true;
            } else if (previous > enough) {
                segments[i - 1].members.push_back(members.front());
                members.erase(members.begin());
                moved = true;
            }
        }
    }
}

// Members keep their order and their gaps: the mean of pushing from the left and from the right.
void space_out(const Segment& segment, const Group& group, float scale) {
    const std::vector<Standing*>& members = segment.members;
    const size_t count = members.size();
    std::vector<Span> ranges;
    std::vector<float> start;
    for (const Standing* member : members) {
        // Blocks were measured for the narrowest member, so a wider one keeps further off: 60
        // against 40 at full squeeze adds 18. This applies only where a block, not the member's
        // own limit, ends its ground.
        const float wider = 0.9f * (member->width - group.least_width) * group.squeeze;
        Span range{segment.from > member->low ? segment.from + wider : member->low,
                   segment.to < member->high ? segment.to - wider : member->high};
        // Its window ends before the free ground begins: it stays.
        if (range.x0 > range.x1) range.x0 = range.x1 = clamp_to(member->x, member->low, member->high);
        ranges.push_back(range);
        start.push_back(clamp_to(member->x, range.x0, range.x1));
    }
    float total = 0;
    for (size_t i = 1; i < count; ++i) {
        const float widths = members[i - 1]->width + members[i]->width;
        total += std::max(plain_gap(members[i - 1]->width, members[i]->width, scale),
                          0.9f * widths * std::min(members[i - 1]->squeeze, members[i]->squeeze));
    }
    const float length = std::max(segment.to - segment.from, 1.0f);
    // When the wished gaps add up to 1000 on a length of 800, they shrink to 0.8 of their size,
    // though never below the plain gap.
    const float tight = total > length ? clamp_to(length / total, 0.58f, 1) : 1.0f;
    const auto gap = [&](size_t left) {
        const Standing& a = *members[left];
        const Standing& b = *members[left + 1];
        return std::max(plain_gap(a.width, b.width, scale),
                        0.9f * (a.width + b.width) * tight * std::min(a.squeeze, b.squeeze));
    };
    const auto push_right = [&](std::vector<float>& x) {
        for (size_t i = 0; i + 1 < count; ++i) {
            x[i + 1] = clamp_to(std::max(x[i + 1], x[i] + gap(i)), ranges[i + 1].x0, ranges[i + 1].x1);
        }
    };
    const auto push_left = [&](std::vector<float>& x) {
        for (size_t i = count - 1; i > 0; --i) {
            x[i - 1] = clamp_to(std::min(x[i - 1], x[i] - gap(i - 1)), ranges[i - 1].x0, ranges[i - 1].x1);
        }
    };
    // Each order of pushing favours one side. Two at 100 that want a gap of 90 come out as 100 and
    // 190 one way and as 10 and 100 the other; the mean, 55 and 145, moves both equally.
    std::vector<float> from_left = start;
    push_right(from_left);
    push_left(from_left);
    std::vector<float> from_right = start;
    push_left(from_right);
    push_right(from_right);
    for (size_t i = 0; i < count; ++i) members[i]->target = (from_left[i] + from_right[i]) / 2;
}

void find_targets(const World& world, std::vector<Standing>& places, const std::optional<FoxPlace>& fox) {
    const float scale = unit_scale(world);
    for (const Group& group : form_groups(places, scale)) {
        std::vector<Segment> segments = find_segments(group, find_blocks(world, group, fox), scale);
        spread_over(segments, group.members.size(), scale);
        for (const Segment& segment : segments) {
            if (!segment.members.empty()) space_out(segment, group, scale);
        }
    }
}

// Room to the next figure, negative when they overlap.
float least_gap(const std::vector<Standing>& places, const std::vector<Pet>& pets, const Standing& place,
                const std::optional<FoxPlace>& fox, float scale) {
    // Stays infinite with nobody else on this level, which move_apart takes as plenty of room.
    float least = std::numeric_limits<float>::infinity();
    const auto meet = [&](size_t strip, float level, float x, float width) {
        if (strip != place.strip || !(std::fabs(level - place.level) < same_level * scale)) return;
        least = std::min(least, std::fabs(x - pets[place.pet].x) - 0.5f * (width + place.width));
    };
    for (const Standing& other : places) {
        // Positions are read from the pets themselves, so those already moved in this step count
        // where they are now.
        if (other.pet != place.pet) meet(other.strip, other.level, pets[other.pet].x, other.width);
    }
    if (fox) meet(fox->strip, fox->level, fox->x, fox_personal_width * scale);
    return least;
}

bool is_next_step_nap(const Pet& pet) {
    const std::span<const StoryStep> steps = companion_profile(pet.species).steps;
    // The index only ever counts up in wake_up, hence the remainder; the check for an empty list
    // must come before it.
    return !steps.empty() && steps[pet.story_index % steps.size()].beat == Beat::Nap;
}

// Nobody goes on lying where another wants to stand.
void wake_up(Pet& pet) {
    pet.stir_left = 0;
    pet.stretch_amount = 0;
    pet.marker.reset();
    pet.look_at.reset();
    // An interjected nap is dropped and the story stays at its step. Otherwise a nap that is the
    // current step is skipped, or it would still be the one to play.
    if (pet.interjected && pet.interjected->beat == Beat::Nap) {
        pet.interjected.reset();
        pet.beat_started = false;
    } else if (is_next_step_nap(pet)) {
        ++pet.story_index;
        pet.beat_started = false;
    }
}

void walk_aside(Pet& pet, float side, float dt) {
    if (pet.action == PetAction::LieAwake || pet.action == PetAction::Sleep) wake_up(pet);
    // Even then move_apart has already shifted the pet; only its turning and walking pose are left
    // out.
    if (in_daily_moment(pet) || pet.play || pet.red_dot_active || pet.vy != 0) return;
    pet.stand_look_left = 0.22f;
    pet.stand_look_facing = pet.facing = side;
    if (!is_at_ease(pet.action)) return;
    pet.action = PetAction::Walk;
    pet.anim_clock = wrap_phase(pet.anim_clock + 7.5f * dt);
}

void move_apart(Pet& pet, const Standing& place, float gap, float scale, float dt) {
    const float way = place.target - pet.x;
    const float distance = std::fabs(way);
    const float slow = 10 * scale * dt;
    const float patience = 8 * scale;
    // This fills with each step and drains by 10 units a second, up to a limit of 8. At scale 1
    // and a dt of 0.02, steps of 0.5 gain 0.3 net and pass the threshold of 4 on the thirteenth
    // step, while a single nudge fades away.
    pet.pushed_way = std::max(pet.pushed_way - slow, 0.0f);
    // A small error is left alone while there is room, so that pets don't tremble around their
    // targets.
    if (distance <= 1.5f * scale && gap >= 4 * scale) return;
    if (gap >= 2 * scale && in_daily_moment(pet)) return;

    // From 218 units a second at touch or overlap down to 78 at a gap of 28 or more; a gap of 14
    // gives 148.
    const float speed = (clamp_to(1 - gap / (28 * scale), 0, 1) * 140 + 78) * scale;
    // Limited by the way itself too, so it doesn't overshoot.
    const float step = clamp_to(way, -speed * dt, speed * dt);
    pet.x += step;

    // Many small steps ahead of a walking fox are a push too: it doesn't slide along asleep.
    pet.pushed_way = std::min(pet.pushed_way + std::fabs(step), patience);
    const float pushed_way = is_at_ease(pet.action) ? std::max(distance, pet.pushed_way) : distance;
    const bool pushed = pushed_way > 4 * scale && std::fabs(step) > slow;
    if (pushed || (distance > 1.5f * scale && std::fabs(step) > 4 * scale * dt)) pet.stop_fidget();
    if (pet.play && std::fabs(step) > 0.01f * scale) {
        // A play under way ends after a long or lasting push. Otherwise it is shifted by the same
        // step, so it keeps its place relative to the pet.
        if ((distance > 14 * scale || pet.pushed_way >= patience) && pet.play->elapsed > 0) {
            pet.clear_play();
        } else {
            pet.play->shift_x(step);
        }
    }
    if (pushed) walk_aside(pet, step >= 0 ? 1.0f : -1.0f, dt);
}

}  // namespace

void separation_phase(World& world, StepContext& step) {
    std::vector<Standing> places = find_places(world, step);
    if (places.empty()) return;
    const float scale = unit_scale(world);
    const std::optional<FoxPlace> fox = find_fox(world);
    // The squeeze must be known before the targets, since each group takes the smallest one among
    // its members.
    squeeze_crowds(world, places, fox);
    find_targets(world, places, fox);
    for (const Standing& place : places) {
        // A pet on the ground is not sent into the campfire; it stays put for this step.
        if (!place.on_window && in_campfire(world, place.target)) continue;  // the others give way
        const float gap = least_gap(places, world.companions, place, fox, scale);
        move_apart(world.companions[place.pet], place, gap, scale, step.dt);
    }
}
