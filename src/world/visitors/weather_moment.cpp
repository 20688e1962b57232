/*
 * Starts one short event of the season on a stretch of ground and lets the companions who have
 * nothing to do look at it. weather_moment_step sets up a Stage, centred on the fox if it stands
 * there, and hands it to the one effect that fits the season; snow and fireflies have none. The
 * effects put particles, ripples, a bolt or a star into the world's lists, within the shared
 * particle limit where they add particles, and call react with the place to look at. Nothing is
 * moved here: the effects only set starting places and speeds.
 */
#include "base/num.h"
#include "base/random.h"
#include "world/visitors/visits.h"
#include "world/weather/falling.h"
#include "world/world.h"

#include <algorithm>

// Now and then the weather does something of its own, and everybody looks.

namespace {

// The part of the ground where it happens.
struct Stage {
    float left = 0;
    float width = 0;
    float ground_y = 0;
    float focus = 0;  // the fox when it is there, else the middle

    float right() const { return left + width; }
};

struct Reaction {
    Vec2 look_at;
    Mood mood{};
    EmoteKind emote{};
    float seconds = 0;
    // Tilt for the fox's head; 0 leaves the head as it is.
    float fox_flinch = 0;
};

void react(World& world, const Reaction& reaction) {
    for (Pet& pet : world.companions) {
        // Whoever is carried, busy or playing goes on with that.
        if (!pet.active || pet.carried || pet.busy() || pet.play) continue;
        pet.look_at = reaction.look_at;
        pet.mood = reaction.mood;
        pet.show_emote(reaction.emote, 0, reaction.seconds);
    }
    if (reaction.fox_flinch != 0 && world.fox.is_free()) world.fox.head_tilt = reaction.fox_flinch;
}

void rise_rockets(World& world, const Stage& stage) {
    world.fireworks_show.launch_pair(world.world_width, world.world_height);
    react(world, {{stage.focus, 80}, Mood::Content, EmoteKind::Star, 1.6f});
}

void fill_puddles(World& world, const Stage& stage) {
    constexpr size_t most_ripples = 36;
    const float first = stage.left + 24;
    // At least 6 to the right of first, so that the range for clamp_to isn't reversed on a narrow
    // stage. The other effects guard their ranges in the same way.
    const float last = std::max(stage.right() - 24, stage.left + 30);
    // Four puddles, 58 apart, around the focus. Near an edge they fall together: on a stage from 0
    // to 1920 with the focus at 50 they lie at 24, 24, 79 and 137.
    for (const float offset : {-87.0f, -29.0f, 29.0f, 87.0f}) {
        if (world.ripples.size() >= most_ripples) break;
        const Vec2 puddle{clamp_to(stage.focus + offset, first, last), stage.ground_y - 1.5f};
        world.ripples.push_back({puddle.x, puddle.y, 0, 0.75f});
        if (world.particles.size() < most_particles) {
            world.particles.push_back(spawn_streak(puddle.x, puddle.y, 0, -rng_between(28, 58)));
        }
    }
    react(world, {{stage.focus, stage.ground_y}, Mood::Curious, EmoteKind::Question, 1.6f});
}

void strike_lightning(World& world, const Stage& stage) {
    const float first = stage.left + 0.2f * stage.width;
    const float last = std::max(stage.left + 0.8f * stage.width, stage.left + 40);
    world.lightning_flash = 0.65f;
    Vec2 point{rng_between(first, last), 0};
    // Drops the points of the bolt before.
    world.bolt_points.assign(1, point);
    // Each piece goes down by 24 to 48, so the loop ends. With the ground at 1080 the bolt has to
    // reach 594, which takes 13 to 25 pieces.
    while (point.y < std::max(0.55f * stage.ground_y, 80.0f)) {
        point = point + Vec2{rng_spread(56), rng_between(24, 48)};
        world.bolt_points.push_back(point);
    }
    world.sound_cues.push_back(SoundCue::Thunder);
    react(world, {{stage.focus, 80}, Mood::Startled, EmoteKind::Exclaim, 1.4f});
}

// Some of what lies on the ground slides along.
void push_leaves(World& world, float direction, float least_time, float time, float least_speed, float speed) {
    // The first six leaves in the list that aren't fading; the others stay where they are.
    int left = 6;
    for (RestingLeaf& leaf : world.ground_leaves) {
        if (leaf.fading) continue;
        leaf.flight_time = least_time + time * rng_unit();
        leaf.slide_vx = (least_speed + speed * rng_unit()) * direction;
        if (--left == 0) return;
    }
}

void blow_petals(World& world, const Stage& stage, float pace) {
    // One toss for the whole gust, so the petals and the leaves on the ground go the same way.
    const float direction = rng_unit() < 0.5f ? 1.0f : -1.0f;
    const float first = stage.left + 24;
    const float last = std::max(stage.right() - 24, stage.left + 40);
    for (int i = 0; i < 16 && world.particles.size() < most_particles; ++i) {
        const float y = std::max(stage.ground_y - rng_between(70, 240), 20.0f);
        Particle petal = spawn_petal(rng_between(first, last), y, 1, pace);
        // Replaces the speeds that the petal was made with, so that it flies with the gust.
        petal.vx = rng_between(42, 88) * direction;
        petal.fall_speed = rng_between(12, 32);
        world.particles.push_back(petal);
    }
    push_leaves(world, direction, 0.6f, 0.5f, 34, 28);
    react(world,
          {{stage.focus, std::max(stage.ground_y - 130, 20.0f)}, Mood::Content, EmoteKind::Flower, 1.8f, -0.35f});
    world.sound_cues.push_back(SoundCue::Whoosh);
}

void blow_leaves(World& world, const Stage& stage, float pace, float direction) {
    const float first = stage.left + 16;
    const float last = std::max(stage.right() - 16, stage.left + 20);
    for (int i = 0; i < 14 && world.particles.size() < most_particles; ++i) {
        // Fourteen leaves, 26 apart, from 169 left of the focus to 169 right of it, each held
        // within the stage.
        const float x = clamp_to(stage.focus + (static_cast<float>(i) - 6.5f) * 26, first, last);
        Particle leaf = spawn_leaf(x, std::max(stage.ground_y - rng_between(18, 95), 20.0f), 1, pace);
        leaf.vx = rng_between(28, 72) * direction;
        // Negative, so the leaves are lifted before they can come down.
        leaf.fall_speed = -rng_between(22, 68);
        world.particles.push_back(leaf);
    }
    push_leaves(world, direction, 0.65f, 0.55f, 38, 30);
    react(world,
          {{stage.focus, std::max(stage.ground_y - 64, 20.0f)}, Mood::Curious, EmoteKind::Question, 1.6f, -0.2f});
    world.sound_cues.push_back(SoundCue::Whoosh);
}

void send_shooting_star(World& world, const Stage& stage) {
    const bool leftwards = rng_unit() >= 0.5f;
    const float speed = rng_between(400, 560);
    ShootingStar star;
    // It starts on the side that it flies away from, to have room. On a stage from 0 to 1000 a
    // star going left starts between 550 and 960, one going right between 40 and 450.
    if (leftwards) {
        const float first = stage.left + 0.55f * stage.width;
        star.x = rng_between(first, std::max(stage.right() - 40, stage.left + 60));
    } else {
        star.x = rng_between(stage.left + 40, std::max(stage.left + 0.45f * stage.width, stage.left + 60));
    }
    // Counted from the top, unlike the petals and leaves, whose height depends on the ground.
    star.y = rng_between(28, 110);
    star.vx = leftwards ? -speed : speed;
    star.vy = rng_between(85, 150);
    star.life = 1.45f;
    world.shooting_stars.push_back(star);
    react(world, {{stage.focus, 60}, Mood::Content, EmoteKind::Star, 1.8f, -0.4f});
}

}  // namespace

void weather_moment_step(World& world, const Settings& settings, float x0, float width, float ground_y) {
    // Takes the count from before the increase: 1 is odd and becomes 2. It goes up in seasons
    // without an event too.
    const bool odd = world.ambient_counter++ % 2 == 1;
    Stage stage{x0, width, ground_y, x0 + width / 2};
    const Fox& fox = world.fox;
    // A fox outside of the stage doesn't count, or the event would be pulled to the edge.
    if (fox.present && fox.x >= stage.left && fox.x <= stage.right()) stage.focus = fox.x;

    switch (settings.season) {
        case WeatherEffect::Snow:
        case WeatherEffect::Fireflies:
            return;
        case WeatherEffect::Fireworks:
            return rise_rockets(world, stage);
        case WeatherEffect::Rain:
            // Nobody is startled by a flash that isn't shown.
            if (odd && settings.lightning && !settings.reduced_motion()) return strike_lightning(world, stage);
            return fill_puddles(world, stage);
        case WeatherEffect::Sakura:
            return blow_petals(world, stage, fall_speed_factor(settings));
        case WeatherEffect::Autumn:
            // The wind goes left on an odd count and right on an even one.
            return blow_leaves(world, stage, fall_speed_factor(settings), odd ? -1.0f : 1.0f);
        case WeatherEffect::Aurora:
        case WeatherEffect::Starfall:
            return send_shooting_star(world, stage);
    }
}
