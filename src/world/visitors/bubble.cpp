/*
 * Keeps bubbles and the emotes of pets far enough apart to be read. space_bubbles first pulls the
 * bubbles into their monitors and thins them, then gives out places in a fixed order: older
 * bubbles, pets in a scene, other emotes already shown, fresh emotes, fresh bubbles and at last
 * emotes put off before. What happens to an emote without a place depends on its age: one shown
 * for a while is hidden, a fresh one waits in deferred_emote for a later pass.
 */
#include "world/visitors/bubble.h"

#include "world/queries.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <tuple>

// Thoughts and emotes keep apart, so that each can be read.

namespace {

constexpr size_t most_bubbles = 8;
constexpr float fresh = 0.05f;  // s; later nothing gives way to it any more

// Places that are taken.
struct Places {
    std::vector<Vec2> taken;
    float apart = 0;

    bool crowded(Vec2 place) const {
        return std::any_of(taken.begin(), taken.end(), [&](Vec2 other) {
            const Vec2 way = place - other;
            // Squares are compared, and exactly apart is far enough: with 120, a place 72 across
            // and 96 down is not crowded.
            return way.x * way.x + way.y * way.y < apart * apart;
        });
    }

    bool take(Vec2 place) {
        if (crowded(place)) return false;
        taken.push_back(place);
        return true;
    }
};

void pull_into_strips(World& world) {
    const float scale = unit_scale(world);
    for (Bubble& bubble : world.bubbles) {
        const StripFrame strip = strip_frame(world, nearest_strip(world, bubble.x));
        const Vec2 place = fit_bubble(bubble.x, bubble.y, bubble.x, strip.left, strip.left + strip.width, 0,
                                      std::min(world.world_height, strip.ground_y), 16 * scale, 14 * scale, 18 * scale);
        bubble.x = place.x;
        bubble.y = place.y;
    }
}

void thin_bubbles(World& world, float apart) {
    const Places emotes{collect_bubble_anchors(world), apart};
    Places kept{{}, apart};
    std::erase_if(world.bubbles, [&](const Bubble& bubble) {
        const Vec2 place{bubble.x, bubble.y};
        // The earlier in the list keeps its place. The fresh test comes first, so a bubble that
        // gives way to an emote takes no place from the next.
        return (bubble.age <= fresh && emotes.crowded(place)) || !kept.take(place);
    });
}

bool shows_emote(const Pet& pet) {
    return pet.active && pet.emote_kind != EmoteKind::None;
}

void hide_emote(Pet& pet) {
    pet.emote_kind = EmoteKind::None;
}

void put_off_emote(Pet& pet) {
    pet.deferred_emote = DeferredEmote{pet.emote_kind, pet.emote_variant, pet.emote_duration};
    hide_emote(pet);
}

void show_deferred_emote(Pet& pet) {
    const DeferredEmote emote = *pet.deferred_emote;
    pet.deferred_emote.reset();
    pet.emote_kind = emote.kind;
    pet.emote_variant = emote.variant;
    const bool other_count = emote.kind == EmoteKind::Count && emote.variant != pet.last_emote_variant;
    // The same emote twice running is exchanged through choose_emote, but a Count with another
    // variant passes as a new one.
    if (emote.kind == pet.last_emote_kind && !other_count) {
        std::tie(pet.emote_kind, pet.emote_variant) = pet.choose_emote(emote.kind, emote.variant);
    }
    pet.emote_age = 0;
    pet.emote_duration = emote.duration;
}

}  // namespace

void add_bubble(std::vector<Bubble>& bubbles, float x, float y, float life, BubbleIcon kind) {
    if (bubbles.size() < most_bubbles) bubbles.push_back({x, y, 0, life, kind});
}

void raise_bubbles(World& world, float dt) {
    std::vector<Bubble>& bubbles = world.bubbles;
    for (size_t i = bubbles.size(); i-- > 0;) {
        bubbles[i].age += dt;
        bubbles[i].y -= 10.0f * unit_scale(world) * dt;
        if (bubbles[i].age < bubbles[i].life) continue;
        // The last one fills the gap. Going backwards, it has been moved on already, so each is
        // aged once; the order of the list is not kept.
        bubbles[i] = bubbles.back();
        bubbles.pop_back();
    }
}

void space_bubbles(World& world) {
    // Small characters don't bring them closer: a scale of 0.5 still gives 120 px, 2 gives 240.
    const float apart = 120 * std::max(world.character_scale, 1.0f);
    pull_into_strips(world);
    thin_bubbles(world, apart);

    Places places{{}, apart};
    for (const Bubble& bubble : world.bubbles) {
        if (bubble.age > fresh) places.taken.push_back({bubble.x, bubble.y});
    }
    // Whoever acts in a scene keeps its emote.
    for (const Pet& pet : world.companions) {
        if (shows_emote(pet) && pet.busy()) places.taken.push_back(bubble_place(world, pet));
    }
    for (Pet& pet : world.companions) {
        if (!shows_emote(pet) || pet.busy() || pet.emote_age <= fresh) continue;
        if (!places.take(bubble_place(world, pet))) hide_emote(pet);
    }
    for (Pet& pet : world.companions) {
        if (!shows_emote(pet) || pet.busy() || pet.emote_age > fresh) continue;
        if (!places.take(bubble_place(world, pet))) put_off_emote(pet);
    }
    for (const Bubble& bubble : world.bubbles) {
        // thin_bubbles has thinned these already; they join late so that they hide no emote here
        // but hold back the put-off ones.
        if (bubble.age <= fresh) places.taken.push_back({bubble.x, bubble.y});
    }
    for (Pet& pet : world.companions) {
        if (!pet.active || pet.busy() || pet.emote_kind != EmoteKind::None || !pet.deferred_emote) continue;
        if (places.take(bubble_place(world, pet))) show_deferred_emote(pet);
    }
}
