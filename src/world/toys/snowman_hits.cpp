/*
 * Turns a snowball's impact into a wobble, lost clothing, a splat or a collapse. hit_snowman finds
 * the base of the struck stack, and the base id is the key for both the hit streak and the wobble.
 * Depending on the streak and on how high the shot struck, exactly one of break_snowman, undress
 * and splat_on_snowman follows, and each of them breaks the thrown ball itself. Balls are looked
 * up again by id after break_ball, because pointers into world.snowballs can't be relied on once
 * balls may have been removed.
 */
#include "base/num.h"
#include "base/random.h"
#include "base/vectors.h"
#include "world/toys/snowball_stack.h"
#include "world/world.h"

#include <algorithm>
#include <cmath>

// Snowmen lose their things, wobble, and at the fifth hit they break.

namespace {

void spawn_bit(World& world, float x, float y, Vec2 speed) {
    spawn_burst_particle(world, x, y, speed.x, speed.y, source_snowman_bits);
}

// A set bit in accessory_flags means the thing is already lost, so zero is a fully dressed head.
// With flags 5, the kinds numbered 0 and 2 are gone and 1 is still worn.
bool wears(const Snowball& head, LooseItemKind kind) {
    if (kind == LooseItemKind::Hat && head.hat == SnowmanHat::None) return false;
    return !(head.accessory_flags >> static_cast<unsigned>(kind) & 1);
}

// Setting the bit at the end makes each thing fall only once. The head keeps its hat and colour
// values, and the fallen item gets copies of them.
void knock_off(World& world, Snowball& head, LooseItemKind kind, float push_vx, float lift) {
    if (!wears(head, kind)) return;
    LooseItem item = spawn_loose_item(kind, head.x, head.y, head.radius, head.scarf_color, head.id, push_vx, lift);
    item.hat = head.hat;
    item.hat_color = head.hat_color;
    world.loose_items.push_back(item);
    head.accessory_flags |= static_cast<uint8_t>(1u << static_cast<unsigned>(kind));
}

// Removes the first item in the list that lies still and isn't held. If all are moving or held,
// the list stays above nine until a later call.
void trim_loose_items(World& world) {
    constexpr size_t most_items = 9;
    std::vector<LooseItem>& items = world.loose_items;
    while (items.size() > most_items) {
        const auto oldest =
            std::find_if(items.begin(), items.end(), [](const LooseItem& item) { return item.resting && !item.held; });
        if (oldest == items.end()) return;
        const auto index = static_cast<size_t>(oldest - items.begin());
        // The held item is known by its index, so it moves down when something before it goes:
        // with 5 held and 2 erased, it becomes 4.
        if (world.held.loose_item && *world.held.loose_item > index) --*world.held.loose_item;
        items.erase(oldest);
    }
}

// Counts a hit and returns how many there were in a row.
int count_hit(World& world, uint32_t base) {
    constexpr double remembered = 9;  // s
    std::vector<SnowmanHit>& hits = world.snowman_hits;
    const double now = world.world_time;
    std::erase_if(hits, [=](const SnowmanHit& hit) { return now - hit.time > remembered; });
    const auto hit = std::find_if(hits.begin(), hits.end(), [=](const SnowmanHit& one) { return one.base_id == base; });
    if (hit == hits.end()) {
        hits.push_back({base, now, 1});
        return 1;
    }
    if (hit->count < 255) ++hit->count;
    hit->time = now;
    return hit->count;
}

void forget_hits(World& world, uint32_t base) {
    std::erase_if(world.snowman_hits, [=](const SnowmanHit& hit) { return hit.base_id == base; });
    std::erase_if(world.snowman_wobbles, [=](const SnowmanWobble& wobble) { return wobble.base_id == base; });
}

void scatter(World& world, const Snowball& ball, float push_vx) {
    // A radius of 22.5 gives 12 bits, while one of 9.6 would give about 5 and is raised to 6.
    const int count = to_whole<int>(clamp_to(0.55f * ball.radius, 6, 14));
    for (int i = 0; i < count; ++i) {
        // Angles from -2.9 to -0.25 have a negative sine, and y grows downwards, so the bits fan
        // out upwards to both sides.
        const float angle = -2.9f + 2.65f * rng_unit();
        const Vec2 way{std::cos(angle), std::sin(angle)};
        const float speed = 90 + 170 * rng_unit();
        spawn_bit(world, ball.x + 0.6f * ball.radius * way.x, ball.y + 0.6f * ball.radius * way.y,
                  {way.x * speed + 0.12f * push_vx, way.y * speed});
    }
}

void leave_lump(World& world, const Snowball& base, float height) {
    constexpr size_t most_lumps = 6;
    SnowLump lump;
    lump.surface = base.surface;
    lump.window = base.window;
    lump.x = base.x;
    lump.y = base.y + base.radius;
    lump.width = 1.55f * base.radius;
    // For radii 22.5, 16.5 and 12 break_snowman sums to about 26, which lies within the limits
    // 13.5 and 29.25 and is kept.
    lump.height = clamp_to(height, 0.6f * base.radius, 1.3f * base.radius);
    lump.seed = (base.id * 0x9E3779B1u) | 1u;
    // New lumps go to the back and the surplus leaves from the front, so the six latest remain.
    world.snow_lumps.push_back(lump);
    while (world.snow_lumps.size() > most_lumps) world.snow_lumps.erase(world.snow_lumps.begin());
}

// Everything that reads the stack comes before the removal: the clothes need the head's position,
// the lump needs the base, and forget_snowman_looks_near finds only snowmen that still stand. Ids
// are collected instead of pointers so that each ball can be looked up afresh.
void break_snowman(World& world, uint32_t base_id, const SnowmanShot& shot) {
    break_ball(world, shot.id, shot.at, 14);
    const std::vector<uint32_t> ids = collect_stack(world.snowballs, base_id);
    Snowball* head = find_snowball(world.snowballs, ids.back());
    if (head && head->role == SnowballRole::Head) {
        for (const auto kind : {LooseItemKind::Hat, LooseItemKind::Nose, LooseItemKind::Scarf}) {
            knock_off(world, *head, kind, shot.vx, 1.1f);
        }
    }
    float height = 0;
    for (const uint32_t id : ids) {
        const Snowball* ball = find_snowball(world.snowballs, id);
        if (!ball) continue;
        scatter(world, *ball, shot.vx);
        height += 0.3f * 1.7f * ball->radius;
    }
    const Snowball* base = find_snowball(world.snowballs, base_id);
    if (base) {
        forget_snowman_looks_near(world, base->x);
        leave_lump(world, *base, height);
    }
    for (const uint32_t id : ids) remove_snowball(world, id);
    forget_hits(world, base_id);
    trim_loose_items(world);
    world.sound_cues.push_back(SoundCue::SnowThump);
    world.sound_cues.push_back(SoundCue::Whoosh);
}

void undress(World& world, uint32_t head_id, LooseItemKind first, const SnowmanShot& shot) {
    constexpr float strong = 520;  // takes nose and scarf along
    const Snowball* hit = find_snowball(world.snowballs, head_id);
    // The position is read before the thrown ball breaks, and the head is looked up again
    // afterwards. The burst sits halfway between the point of impact and the head's centre.
    break_ball(world, shot.id, mix(shot.at, {hit->x, hit->y}, 0.5f), 10);
    Snowball& head = *find_snowball(world.snowballs, head_id);
    // A speed of 700 gives a lift of 1; 490 would give 0.7 and is raised to 0.8.
    const float lift = clamp_to(shot.speed / 700, 0.8f, 1.25f);
    for (const auto kind : {LooseItemKind::Hat, LooseItemKind::Nose, LooseItemKind::Scarf}) {
        if (kind == first || (shot.speed > strong && kind != LooseItemKind::Hat)) {
            knock_off(world, head, kind, shot.vx, lift);
        }
    }
    for (int i = 0; i < 6; ++i) {
        const float x = head.x + 0.6f * (2 * rng_unit() - 1) * head.radius;
        const float vx = 160 * rng_unit() - 80;
        spawn_bit(world, x, head.y - 0.6f * head.radius, {vx, -(60 + 80 * rng_unit())});
    }
    forget_snowman_looks_near(world, head.x);
    trim_loose_items(world);
    world.sound_cues.push_back(SoundCue::SnowThump);
}

void splat_on_snowman(World& world, const SnowmanShot& shot) {
    // Bits fly back against the shot. One that comes almost straight down counts as moving right,
    // so its bits go left.
    const float back = shot.vx < -1 ? 1.0f : -1.0f;
    break_ball(world, shot.id, shot.at, 10);
    for (int i = 0; i < 5; ++i) {
        const float x = shot.at.x + 12 * rng_unit() - 6;
        const float y = shot.at.y - 8 * rng_unit();
        const float vx = back * (30 + 90 * rng_unit());
        spawn_bit(world, x, y, {vx, -(60 + 90 * rng_unit())});
    }
    world.sound_cues.push_back(SoundCue::Pop);
}

}  // namespace

// A target that has vanished costs only the thrown ball. Otherwise the hit is counted first, so
// the first four in a streak leave the snowman standing and the fifth breaks it without starting a
// wobble.
void hit_snowman(World& world, const SnowmanShot& shot) {
    constexpr int most_hits = 5;
    if (!find_snowball(world.snowballs, shot.target)) {
        break_ball(world, shot.id, shot.at, 6);
        return;
    }
    const uint32_t base = stack_base(world.snowballs, shot.target);
    if (count_hit(world, base) >= most_hits) {
        break_snowman(world, base, shot);
        return;
    }
    // Dropping the old entry first restarts the wobble and keeps a single one for each base.
    std::erase_if(world.snowman_wobbles, [=](const SnowmanWobble& wobble) { return wobble.base_id == base; });
    world.snowman_wobbles.push_back({base, 0});

    const Snowball& head = *find_snowball(world.snowballs, collect_stack(world.snowballs, base).back());
    const LooseItemKind first = head.hat == SnowmanHat::None ? LooseItemKind::Nose : LooseItemKind::Hat;
    // Reaches a little below the head's centre: for a head at y 100 with radius 12, impacts down
    // to 110.8 count as high.
    const bool high = shot.at.y <= head.y + 0.9f * head.radius;
    if (head.role == SnowballRole::Head && high && wears(head, first)) {
        undress(world, head.id, first, shot);
    } else {
        splat_on_snowman(world, shot);
    }
}
