/*
 * Creates snowmen on request, either one put straight onto the strip or up to three that hop in
 * from its edge. Both entries do nothing unless it snows and the snowball toys are on, and both
 * respect the limit of most_snowmen. send_snowmen first settles all places, then makes room among
 * the balls, and only then adds stacks and queues a hop build for each. From there step_hop_builds
 * moves them; nothing here animates.
 */
#include "base/num.h"
#include "base/random.h"
#include "world/placement.h"
#include "world/queries.h"
#include "world/toys/snowball_stack.h"
#include "world/toys/snowman.h"

#include <algorithm>
#include <array>
#include <numeric>

// New snowmen that the user asks for.

namespace {

constexpr size_t most_snowmen = 5;

// Radii of base, body and head.
using Radii = std::array<float, 3>;
// Ordered from largest to smallest; the index into this table is what the other functions call a
// member.
constexpr std::array<Radii, 3> family{{{22.5f, 16.5f, 12}, {17.5f, 13, 9.6f}, {13, 9.5f, 7.2f}}};

Span strip_ends(const World& world, size_t strip) {
    return {world.strips[strip].x0, world.strips[strip].x1};
}

// Counts heads, not complete stacks. The building flag isn't looked at, so snowmen still hopping
// in take up places too.
size_t standing_snowmen(const World& world) {
    return static_cast<size_t>(std::count_if(world.snowballs.begin(), world.snowballs.end(), [](const Snowball& ball) {
        return ball.role == SnowballRole::Head && !ball.airborne;
    }));
}

// Each call uses up one style from the shared counter.
void dress(World& world, Snowball& head) {
    const SnowmanStyle style = next_snowman_style(world);
    head.hat = style.hat;
    head.hat_color = style.color;
}

// Places for a family.

// Each as wide as the base that stands there.
using Places = std::vector<Obstacle>;

bool fits(const World& world, const Places& places, float x, size_t member, Span ends) {
    return snowman_spot_is_free(world, x, family[member][0], ends, places);
}

// All or nothing: one place that doesn't fit gives an empty result. Every accepted place is added
// before the next test, so the members also keep clear of each other.
Places family_at(const World& world, const std::array<float, 3>& xs, Span ends) {
    Places places;
    for (size_t member = 0; member < family.size(); ++member) {
        if (!fits(world, places, xs[member], member, ends)) return {};
        places.push_back({xs[member], family[member][0]});
    }
    return places;
}

// Tries the roomier side of the tree first and moves the group outwards in steps of 4, with the
// third base never more than 199 from the tree. A tree of size 1.2 allows 93 and 97 for the first
// base; at 93 the others stand at 147 and 193.
Places family_beside(const World& world, const FestiveTree& tree) {
    const Span ends = strip_ends(world, nearest_strip(world, tree.x));
    const bool right_is_wider = ends.x1 - tree.x >= tree.x - ends.x0;
    const float to_second = tree.size > 1.15f ? 54 : 60.5f;
    const float to_third = tree.size > 1.15f ? 46 : 51.5f;
    for (const float side : {right_is_wider ? 1.0f : -1.0f, right_is_wider ? -1.0f : 1.0f}) {
        for (float away = 45 * tree.size + 39; away <= 199 - to_second - to_third; away += 4) {
            const float x = tree.x + side * away;
            const float second = x + side * to_second;
            Places places = family_at(world, {x, second, second + side * to_third}, ends);
            if (!places.empty()) return places;
        }
    }
    return {};
}

// Tries the middle, then ever farther to both sides of it.
template <typename Test>
std::optional<float> nearest_place(float middle, float step, float reach, Test test) {
    // The test may have side effects, and family_together depends on that: nothing is tested after
    // the first success, so what the test stored belongs to the place returned. With middle 500
    // and step 10 the order is 500, 510, 490, 520, 480.
    if (test(middle)) return middle;
    for (float offset = step; offset <= reach; offset += step) {
        if (test(middle + offset)) return middle + offset;
        if (test(middle - offset)) return middle - offset;
    }
    return std::nullopt;
}

Places family_together(const World& world, float middle, Span ends) {
    Places places;
    nearest_place(middle, 10, ends.x1 - ends.x0, [&](float x) {
        // The spacing of 60 leaves 20 between the bases of radius 22.5 and 17.5. If no place
        // works, the last failed try has left `places` empty.
        places = family_at(world, {x - 60, x, x + 60}, ends);
        return !places.empty();
    });
    return places;
}

Places one_by_one(const World& world, float middle, Span ends) {
    Places places;
    for (size_t member = 0; member < family.size(); ++member) {
        const auto x = nearest_place(middle, 6, ends.x1 - ends.x0,
                                     [&](float place) { return fits(world, places, place, member, ends); });
        if (x) places.push_back({*x, family[member][0]});
    }
    return places;
}

// Goes from the most wanted arrangement to the least: beside a tree, then as a group near the
// first usable tree, then one by one. Trees on dark strips are passed over and don't serve as the
// middle either. Without a usable tree the middle of the first open strip is taken.
Places find_places(const World& world) {
    const FestiveTree* first_tree = nullptr;
    for (const FestiveTree& tree : world.festive_trees) {
        if (on_dark_strip(world, tree.x)) continue;
        Places places = family_beside(world, tree);
        if (!places.empty()) return places;
        if (!first_tree) first_tree = &tree;
    }
    const size_t strip = first_tree ? nearest_strip(world, first_tree->x) : first_open_strip(world);
    const Span ends = strip_ends(world, strip);
    const float middle = first_tree ? first_tree->x : (ends.x0 + ends.x1) / 2;
    Places places = family_together(world, middle, ends);
    return places.empty() ? one_by_one(world, middle, ends) : places;
}

// False means that nothing more could be dropped although the new balls still don't fit.
bool make_room(World& world, size_t balls) {
    while (world.snowballs.size() + balls > most_balls) {
        if (!drop_oldest_snowball(world, std::nullopt)) return false;
    }
    return true;
}

void send(World& world, size_t member, float start_x, float target_x, Span ends, float delay) {
    const Radii& radii = family[member];
    // The stack is created just inside the strip, where there is ground to measure, while the
    // build keeps the unclamped start beyond the edge. The balls wait at the clamped place until
    // their delay is over.
    const float x = clamp_to(start_x, ends.x0 + 1, ends.x1 - 1);
    const float ground = strip_ground_y(world, x);
    const uint32_t id = add_snowman(world, x, ground, radii);
    for (uint32_t i = 0; i < 3; ++i) {
        Snowball& ball = *find_snowball(world.snowballs, id + i);
        // Without this flag step_hops would take the build for interrupted and drop it on its
        // first step.
        ball.building = true;
        ball.on_ground = false;
        ball.squash_anchor_y = ground;
    }
    Snowball& head = *find_snowball(world.snowballs, id + 2);
    head.scarf_color = member == 2 ? 1 : 0;
    dress(world, head);

    SnowmanHopBuild build;
    build.base_id = id;
    build.body_id = id + 1;
    build.head_id = id + 2;
    build.base_radius = radii[0];
    build.start_x = start_x;
    build.target_x = target_x;
    build.delay = delay;
    world.hop_builds.push_back(build);
}

}  // namespace

void spawn_one_snowman(World& world) {
    if (world.weather_effect != WeatherEffect::Snow || !world.snowball_toys_enabled) return;
    if (standing_snowmen(world) >= most_snowmen) return;
    const size_t strip = first_open_strip(world);
    const auto [left, right] = strip_ends(world, strip);
    const float width = std::max(right - left, 1.0f);
    const float low = left + icon_band_on(world, strip) + 38;
    const float high = std::max(left + width - 38, low);
    // The wish falls in the middle three fifths of the strip, but not before the icon band. With
    // left 0, width 1000 and a band of 100, low is 138 and the range is 200 to 800. On a very
    // narrow strip both limits collapse to low.
    const float from = std::max(left + 0.2f * width, low);
    const float to = std::max(left + 0.8f * width, low);
    const float wanted = from + (to - from) * rng_unit();
    const float x = place_on_strip(world, strip, {wanted, left + width / 2, high}, 30, GroundThingKind::None);
    const uint32_t id = add_snowman(world, x, strip_ground_y(world, x), {22, 16, 12});
    dress(world, *find_snowball(world.snowballs, id + 2));
    cap_snowballs(world, id);
}

int send_snowmen(World& world) {
    if (world.weather_effect != WeatherEffect::Snow || !world.snowball_toys_enabled) return 0;
    const size_t standing = standing_snowmen(world);
    if (standing >= most_snowmen) return 0;
    Places places = find_places(world);
    // The size is one of the three limits, so this can only shorten the list. With four snowmen
    // standing, one place is left.
    places.resize(std::min({places.size(), most_snowmen - standing, family.size()}));
    if (places.empty() || !make_room(world, 3 * places.size())) return 0;

    const float sum =
        std::accumulate(places.begin(), places.end(), 0.0f, [](float x, const Obstacle& place) { return x + place.x; });
    const float middle = sum / static_cast<float>(places.size());
    const Span ends = strip_ends(world, nearest_strip(world, middle));
    // They come from the edge nearer to the group's average place.
    const bool from_left = middle - ends.x0 <= ends.x1 - middle;

    // Whoever has the longest way sets out first.
    std::vector<size_t> members(places.size());
    std::iota(members.begin(), members.end(), size_t{0});
    std::stable_sort(members.begin(), members.end(), [&](size_t a, size_t b) {
        // Coming from the left to 300, 400 and 500, they leave in the order 500, 400, 300 at 0,
        // 0.4 and 0.8 s, so the later ones stop short of the earlier ones' places.
        return from_left ? places[a].x > places[b].x : places[a].x < places[b].x;
    });
    float delay = 0;
    for (const size_t member : members) {
        const float radius = family[member][0];
        // Starts wholly outside the strip: a base of radius 22.5 begins 36.5 beyond the edge.
        const float start_x = from_left ? ends.x0 - radius - 14 : ends.x1 + radius + 14;
        send(world, member, start_x, places[member].x, ends, delay);
        delay += 0.4f;
    }
    world.desktop_changed = true;
    return static_cast<int>(places.size());
}
