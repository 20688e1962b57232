/*
 * Turns an exploding rocket into stars, shells, smoke and a glow, and moves the sparks and shells
 * on from step to step. burst() draws one of nine patterns; each throws stars straight into the
 * show or sends out shells, which trail sparks as they fly and may split when their fuse ends.
 * Dying or glittering stars leave embers in turn. The step functions gather new sparks in a list
 * of their own and add them after the walk, because adding to the show's list meanwhile could move
 * the entries being stepped. The number of sparks is held to most_sparks throughout.
 */
#include "world/weather/bursts.h"

#include "base/num.h"
#include "base/random.h"
#include "base/vectors.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr Rgb warm_white{1.0f, 0.96f, 0.85f};

// Beyond this many sparks none leaves embers behind.
constexpr size_t sparks_for_embers = 2320;

float draw_angle() {
    return two_pi * rng_unit();
}

Vec2 direction(float angle) {
    return {std::cos(angle), std::sin(angle)};
}

// The k-th of n directions all round.
float share_of_turn(int k, int n) {
    // For k = 2 and n = 8 this is a quarter turn. Here n must not be 0, which the least count of
    // each pattern ensures.
    return two_pi * static_cast<float>(k) / static_cast<float>(n);
}

Spark make_spark(SparkKind kind, Vec2 at, Vec2 velocity, Rgb colour, float life, float size, bool twinkle) {
    Spark spark;
    // Position and previous position start out equal, so a new spark has no length until it is
    // moved.
    spark.x = spark.prev_x = at.x;
    spark.y = spark.prev_y = at.y;
    spark.vx = velocity.x;
    spark.vy = velocity.y;
    set_colour(spark, colour);
    spark.life = life;
    spark.size = size;
    // A phase of its own keeps sparks of one burst from swaying in time with each other.
    spark.phase = draw_angle();
    spark.kind = kind;
    spark.twinkle = twinkle;
    return spark;
}

Spark make_star(Vec2 at, Vec2 velocity, Rgb colour, float life, float size, bool twinkle) {
    Spark star = make_spark(SparkKind::Star, at, velocity, colour, life, size, twinkle);
    // Starts anywhere below 0.14, short of the 0.18 that glitter() waits for, so the stars of a
    // burst don't all glitter on the same frame.
    star.glitter_timer = 0.14f * rng_unit();
    return star;
}

void add_sparks(FireworksShow& show, const std::vector<Spark>& more) {
    // The inner min keeps the unsigned difference from wrapping round when the list is already at
    // or past the limit. With 2490 sparks the room is 10, and of 25 new ones the first 10 go in.
    const size_t room = most_sparks - std::min(show.sparks.size(), most_sparks);
    show.sparks.insert(show.sparks.end(), more.begin(),
                       more.begin() + static_cast<ptrdiff_t>(std::min(room, more.size())));
}

// --- The patterns.

struct Burst {
    // Held by reference, so a Burst must not outlive the show it fills.
    FireworksShow& show;
    Vec2 at;
    float power;
    Rgb first;
    Rgb second;

    // burst() limits the power to 0.7 to 1.75, which makes this factor about 0.96 to 1.11: a
    // strong rocket gets many more stars but only slightly faster ones.
    float speed() const { return 0.85f + 0.15f * power; }
    float size() const { return 0.85f + 0.22f * power; }

    // How many stars: more with the power, up to a limit.
    int count(float per_power, float most_power, int least) const {
        // For the outer peony, power 1.75 counts as 1.25 and gives 90 stars. The floor matters at
        // the weakest power of 0.7 for gold and heart, where 98 * 0.7 = 68.6 and 92 * 0.7 = 64.4
        // both become 70.
        return std::max(to_whole<int>(per_power * std::min(power, most_power)), least);
    }

    void star(Vec2 velocity, Rgb colour, float life, float star_size, bool twinkle) const {
        // Stars beyond the limit are dropped without notice, so a late burst in a full sky may be
        // incomplete.
        if (show.sparks.size() >= most_sparks) return;
        show.sparks.push_back(make_star(at, velocity, colour, life, size() * star_size, twinkle));
    }

    // Shells don't count toward most_sparks. The fuse must be above 0, since leave_trail() divides
    // by it.
    void shell(ShellKind kind, Vec2 velocity, Rgb colour, float fuse, float shell_size) const {
        FireworkShell shell;
        shell.x = at.x;
        shell.y = at.y;
        shell.vx = velocity.x;
        shell.vy = velocity.y;
        set_colour(shell, colour);
        shell.fuse = fuse;
        shell.size = size() * shell_size;
        shell.kind = kind;
        show.shells.push_back(shell);
    }
};

// Two shells of stars: the outer one is ragged through uneven angles and speeds, the inner one
// flies evenly at 0.56 of the speed and in the second colour.
void peony(const Burst& burst) {
    const float speed = burst.speed() * rng_between(225, 290);
    const int outer = burst.count(72, 1.25f, 48);
    for (int k = 0; k < outer; ++k) {
        burst.star(direction(share_of_turn(k, outer) + rng_spread(0.05f)) * (speed * rng_between(0.92f, 1.08f)),
                   burst.first, rng_between(1.45f, 2.05f), 3.1f, true);
    }
    const int inner = burst.count(44, 1.25f, 30);
    for (int k = 0; k < inner; ++k) {
        burst.star(direction(share_of_turn(k, inner)) * (0.56f * speed), burst.second, rng_between(1.2f, 1.7f), 2.5f,
                   true);
    }
}

// Speeds from 85 to 295 in random directions fill the whole disc instead of drawing an edge.
void scatter(const Burst& burst) {
    for (int k = burst.count(112, 1.2f, 76); k > 0; --k) {
        burst.star(direction(draw_angle()) * (burst.speed() * rng_between(85, 295)),
                   rng_unit() < 0.65f ? burst.first : burst.second, rng_between(1.3f, 2.15f), rng_between(2.3f, 3.5f),
                   rng_unit() < 0.6f);
    }
}

void ring(const Burst& burst) {
    const float speed = burst.speed() * rng_between(205, 275);
    const int stars = burst.count(80, 1.2f, 52);
    for (int k = 0; k < stars; ++k) {
        const Vec2 way = direction(share_of_turn(k, stars));
        // The factor is drawn separately for x and y, so a star strays a little from its direction
        // as well as from the common speed.
        burst.star({way.x * speed * rng_between(0.94f, 1.06f), way.y * speed * rng_between(0.94f, 1.06f)}, burst.second,
                   rng_between(1.45f, 2.1f), 3, true);
    }
    for (int k = 0; k < 36; ++k) {
        burst.star(direction(draw_angle()) * (burst.speed() * rng_between(35, 120)), warm_white,
                   rng_between(0.95f, 1.45f), 2.3f, true);
    }
}

void gold(const Burst& burst) {
    for (int k = burst.count(98, 1.2f, 70); k > 0; --k) {
        burst.star(direction(draw_angle()) * (burst.speed() * rng_between(95, 275)),
                   {1, rng_between(0.76f, 0.94f), rng_between(0.36f, 0.66f)}, rng_between(1.75f, 2.45f),
                   rng_between(2.2f, 3.1f), true);
    }
}

void tilted_ring(const Burst& burst) {
    const float speed = burst.speed() * rng_between(200, 250);
    const float flatness = rng_between(0.35f, 0.6f);
    const float tilt = rng_spread(1);
    const int stars = burst.count(64, 1.25f, 44);
    for (int k = 0; k < stars; ++k) {
        const Vec2 way = direction(share_of_turn(k, stars));
        // The circle is flattened before it is turned; the other way round the ellipse would
        // always lie level. As all stars leave from one point, their speeds alone draw the shape,
        // which grows as they fly.
        burst.star(turned({way.x, way.y * flatness}, tilt) * speed, burst.first, rng_between(1.35f, 1.7f), 2.9f,
                   k % 3 == 0);
    }
    for (int k = 0; k < 10; ++k) {
        burst.star(direction(draw_angle()) * rng_between(8, 30), {1, 0.97f, 0.9f}, rng_between(0.8f, 1.1f), 2.2f, true);
    }
}

void heart(const Burst& burst) {
    constexpr Rgb pink{1, 0.42f, 0.62f};
    const float speed = burst.speed() * rng_between(13, 15.5f);
    const Rgb colour = rng_unit() < 0.5f ? pink : burst.first;
    const int stars = burst.count(92, 1.25f, 70);
    for (int k = 0; k < stars; ++k) {
        const float t = share_of_turn(k, stars);
        const float sine = std::sin(t);
        const float right = 16 * sine * sine * sine;
        // The usual heart curve, whose points serve as speeds. At t = 0 it gives up = 13 - 5 - 2 -
        // 1 = 5, the notch, and at half a turn -17, the tip. The minus at `up` below is needed
        // because y grows downward.
        const float up = 13 * std::cos(t) - 5 * std::cos(2 * t) - 2 * std::cos(3 * t) - std::cos(4 * t);
        burst.star(Vec2{right, -up} * speed, colour, rng_between(1.4f, 1.75f), 2.8f, k % 2 == 0);
    }
}

// Throws no stars itself: its eight shells each break into four when their fuse ends, in split().
void crossette(const Burst& burst) {
    const float start = draw_angle();
    for (int k = 0; k < 8; ++k) {
        burst.shell(
            ShellKind::Crossette,
            direction(share_of_turn(k, 8) + start + rng_spread(0.16f)) * (burst.speed() * rng_between(175, 215)),
            burst.first, rng_between(0.72f, 0.82f), 3.6f);
    }
}

void willow(const Burst& burst) {
    for (int k = 0; k < 8; ++k) {
        // Runs from -1.25 pi to 0.25 pi, three quarters of a turn centred on straight up, so the
        // quarter below stays empty. Dividing by 7 puts the first and the last of the eight shells
        // exactly on the two ends.
        const float angle = -pi / 2 + 1.5f * pi * (static_cast<float>(k) / 7 - 0.5f);
        burst.shell(ShellKind::Willow, direction(angle) * (burst.speed() * rng_between(210, 260)), {1, 0.8f, 0.42f},
                    rng_between(1, 1.3f), 5.2f);
    }
}

void riser(const Burst& burst) {
    const float start = draw_angle();
    for (int k = 0; k < 24; ++k) {
        burst.shell(
            ShellKind::Riser,
            direction(share_of_turn(k, 24) + start + rng_spread(0.16f)) * (burst.speed() * rng_between(170, 240)),
            {1, 0.86f, 0.52f}, rng_between(1.6f, 2.0f), 2.8f);
    }
}

using Pattern = void (*)(const Burst&);
// burst() picks by patterns.size(), so a new pattern has to be listed here to appear. The 9 must
// match the list: a larger number would leave null pointers that burst() could call.
constexpr std::array<Pattern, 9> patterns{peony, scatter, ring, gold, tilted_ring, heart, crossette, willow, riser};

// --- Smoke.

void puff(FireworksShow& show, Vec2 at, Vec2 velocity, float radius, float growth, float life, Rgb colour,
          float alpha) {
    if (show.smoke.size() >= most_smoke) return;
    SmokePuff smoke;
    smoke.x = at.x;
    smoke.y = at.y;
    smoke.vx = velocity.x;
    smoke.vy = velocity.y;
    smoke.radius = radius;
    smoke.growth = growth;
    smoke.life = life;
    set_colour(smoke, colour);
    smoke.alpha = alpha;
    show.smoke.push_back(smoke);
}

// One large puff in the middle and six around it that drift outward and slightly up. That makes
// seven a burst, so ten bursts nearly fill most_smoke.
void smoke_round(const Burst& burst) {
    const float power = burst.power;
    puff(burst.show, burst.at, {rng_spread(12), rng_between(-10, -2)}, 14 * power, 18 * power,
         rng_between(1.25f, 1.75f), burst.first, 0.22f);
    for (int i = 0; i < 6; ++i) {
        const Vec2 way = direction(share_of_turn(i, 6) + rng_spread(0.7f));
        puff(burst.show, burst.at + way * (power * rng_between(8, 22)),
             way * (power * rng_between(14, 32)) + Vec2{0, -6}, power * rng_between(11, 18),
             power * rng_between(14, 22), rng_between(1.15f, 1.75f), i % 2 == 0 ? burst.first : burst.second,
             rng_between(0.15f, 0.21f));
    }
}

// --- Shells fly on after the burst and leave a trail.

struct ShellLook {
    // Share of the speed lost per second; a step keeps 1 - drag * dt.
    float drag;
    float gravity;
    // In seconds. At 0.011 a step of 0.035 s leaves three pairs of trail sparks.
    float trail_interval;
    Rgb ember;
    float ember_green;  // added at random
    float ember_size;
    float ember_life;
    float ember_life_more;
    SparkKind ember_kind;
};

// clang-format off
constexpr std::array<ShellLook, 3> shell_looks{{
    {1.2f, 70, 0.018f, {1, 0.86f, 0.58f}, 0.00f, 1.6f, 0.30f, 0.15f, SparkKind::Cinder},
    {1.4f, 95, 0.011f, {1, 0.74f, 0.32f}, 0.00f, 2.6f, 0.55f, 0.30f, SparkKind::Cinder},
    {1.7f, 75, 0.022f, {1, 0.70f, 0.36f}, 0.12f, 1.7f, 1.30f, 0.60f, SparkKind::Streak},
}};
// clang-format on

void leave_trail(const FireworkShell& shell, const ShellLook& look, std::vector<Spark>& out) {
    // The part of the fuse that has burnt. The clamp matters on the last step, when the age may
    // already be past the fuse.
    const float way = clamp_to(shell.age / shell.fuse, 0, 1);
    const Vec2 at{shell.x, shell.y};
    const Vec2 velocity{shell.vx, shell.vy};
    Spark streak = make_spark(SparkKind::Streak, at, velocity * 0.85f, colour_of(shell), 0.09f,
                              shell.size * (1 - 0.35f * way), false);
    // Draws the streak back over the way covered in one interval, so that successive streaks join
    // up into a line.
    streak.prev_x -= velocity.x * look.trail_interval;
    streak.prev_y -= velocity.y * look.trail_interval;
    streak.phase = 0;
    out.push_back(streak);

    // A riser's embers start upward at 40 px/s, while those of the other kinds sink.
    const Vec2 drift =
        shell.kind == ShellKind::Riser ? Vec2{0.05f * velocity.x, -40} : Vec2{rng_spread(12), rng_between(4, 16)};
    const Rgb colour{look.ember.r, look.ember.g + look.ember_green * rng_unit(), look.ember.b};
    Spark ember = make_spark(look.ember_kind, at, drift, colour, look.ember_life + look.ember_life_more * rng_unit(),
                             look.ember_size * (1 - 0.3f * way), true);
    ember.x += rng_spread(2);
    ember.y += rng_spread(2);
    out.push_back(ember);
}

// Into four, crosswise.
void split(FireworksShow& show, const FireworkShell& shell, std::vector<Spark>& out) {
    const Vec2 velocity{shell.vx, shell.vy};
    const float heading = std::atan2(shell.vy, shell.vx);
    for (int i = 0; i < 4; ++i) {
        // A shell flying straight right throws its stars at 45, 135, 225 and 315 degrees. All four
        // keep 0.3 of its speed, so the cross drifts on with it.
        const Vec2 way = direction(heading + pi / 4 + share_of_turn(i, 4));
        out.push_back(make_star({shell.x, shell.y}, way * rng_between(105, 135) + velocity * 0.3f, colour_of(shell),
                                rng_between(0.8f, 1.05f), 3.2f, false));
    }
    show.glows.push_back(
        {.x = shell.x, .y = shell.y, .r = shell.r, .g = shell.g, .b = shell.b, .life = 0.16f, .size = 0.35f});
}

// --- Sparks.

void fall(Spark& spark, float gravity, float drag, float dt) {
    // The clamp keeps a very long step from reversing the speed: drag 2.6 with dt 0.5 would give
    // -0.3, and 0 is used.
    const float keep = clamp_to(1 - drag * dt, 0, 1);
    spark.vx *= keep;
    // Gravity and drag balance near gravity / drag, so a cinder with 88 and 2.6 ends up sinking at
    // about 34 px/s.
    spark.vy = (spark.vy + gravity * dt) * keep;
}

Spark ember_of(const Spark& star, Vec2 at, Vec2 velocity, Rgb colour, float life, float least, float most) {
    return make_spark(SparkKind::Cinder, at, velocity, colour, life, clamp_to(0.55f * star.size, least, most), true);
}

void glitter(Spark& star, float dt, std::vector<Spark>& out) {
    star.glitter_timer += dt;
    if (star.glitter_timer < 0.18f) return;
    // Reset whether or not an ember follows. With a chance of 0.45 every 0.18 s a star leaves at
    // most about 2.5 embers a second, and a long step yields one at most.
    star.glitter_timer = 0;
    if (rng_unit() >= 0.45f) return;
    Spark ember =
        ember_of(star, {star.x, star.y}, {0.25f * star.vx + rng_spread(28), 0.35f * star.vy + rng_between(10, 26)},
                 {1, 0.54f, 0.16f}, rng_between(0.38f, 0.68f), 1.15f, 1.95f);
    ember.x += rng_spread(3);
    ember.y += rng_spread(3);
    out.push_back(ember);
}

// Some crackle, some leave a last ember.
void burn_out(const Spark& star, std::vector<Spark>& out) {
    const Vec2 at{star.x, star.y};
    // A twinkling star crackles in 34 of 100 cases, and otherwise still has the 0.38 chance of a
    // single ember. One that doesn't twinkle has only that second chance.
    if (star.twinkle && rng_unit() < 0.34f) {
        for (int i = 0; i < 3; ++i) {
            const Vec2 velocity = direction(draw_angle()) * rng_between(22, 62) + Vec2{0.25f * star.vx, 16};
            out.push_back(
                make_spark(SparkKind::Cinder, at, velocity, {1, 0.88f, 0.54f}, rng_between(0.32f, 0.54f), 1.65f, true));
        }
    } else if (rng_unit() < 0.38f) {
        // The max gives the ember at least 0.55 * 12 + 10 = 16.6 px/s downward, even when its star
        // was still rising.
        const Vec2 velocity{0.45f * star.vx + rng_spread(24), 0.55f * std::max(star.vy, 12.0f) + rng_between(10, 24)};
        out.push_back(ember_of(star, at, velocity, {1, 0.48f, 0.12f}, rng_between(0.4f, 0.72f), 1.2f, 1.85f));
    }
}

void fly(Spark& star, float dt, bool may_glitter, std::vector<Spark>& out) {
    const float way = clamp_to(star.age / star.life, 0, 1);
    // Less drag after 0.45 of its life lets the star fall faster toward the end.
    fall(star, 128, way < 0.45f ? 2.25f : 1.72f, dt);
    if (way < 0.42f) return;
    star.vx += 14 * dt * std::sin(5.5f * star.age + star.phase);
    // Twinkling stars glitter from 0.42 of their life and the others from 0.58, both until 0.88.
    // For a life of 2 s that is from 0.84 s or 1.16 s until 1.76 s.
    if (may_glitter && way < 0.88f && (way > 0.58f || star.twinkle)) glitter(star, dt, out);
}

}  // namespace

Rgb draw_rocket_colour() {
    constexpr std::array<Rgb, 6> colours{{{1, 0.25f, 0.32f},
                                          {0.18f, 0.95f, 0.48f},
                                          {0.25f, 0.72f, 1},
                                          {1, 0.78f, 0.2f},
                                          {0.82f, 0.4f, 1},
                                          {1, 0.45f, 0.8f}}};
    return colours[static_cast<size_t>(rng_index(static_cast<int>(colours.size())))];
}

void burst(FireworksShow& show, const Rocket& rocket) {
    // The second colour comes from the same six as a rocket's, so it may match the first and give
    // a burst of a single colour.
    const Burst burst{
        show, {rocket.x, rocket.y}, clamp_to(rocket.power, 0.7f, 1.75f), colour_of(rocket), draw_rocket_colour()};
    show.glows.push_back({.x = rocket.x,
                          .y = rocket.y,
                          .r = rocket.r,
                          .g = rocket.g,
                          .b = rocket.b,
                          .life = 0.48f,
                          .size = burst.power});
    smoke_round(burst);
    patterns[static_cast<size_t>(rng_index(static_cast<int>(patterns.size())))](burst);
}

void step_shells(FireworksShow& show, float dt) {
    const size_t room = most_sparks - std::min(show.sparks.size(), most_sparks);
    // Collects both the trails and the stars from split(); add_sparks() cuts the list to the room
    // that is left.
    std::vector<Spark> trails;
    step_all(show.shells, [&](FireworkShell& shell) {
        // The row is chosen by the number of the ShellKind, so the table must keep the order of
        // that enum.
        const ShellLook& look = shell_looks[static_cast<size_t>(shell.kind)];
        const float keep = clamp_to(1 - look.drag * dt, 0, 1);
        shell.age += dt;
        shell.vx *= keep;
        shell.vy = (shell.vy + look.gravity * dt) * keep;
        shell.x += shell.vx * dt;
        shell.y += shell.vy * dt;
        shell.trail_timer += dt;
        while (shell.trail_timer >= look.trail_interval) {
            shell.trail_timer -= look.trail_interval;
            // Stops trails shortly before the sky is full. Since split() may still add four stars,
            // the final limit is left to add_sparks().
            if (trails.size() + 4 >= room) break;
            leave_trail(shell, look, trails);
        }
        if (shell.age < shell.fuse) return false;
        if (shell.kind == ShellKind::Crossette) split(show, shell, trails);
        // Tells step_all() to remove the shell. Only a crossette splits first; the other kinds
        // just end.
        return true;
    });
    add_sparks(show, trails);
}

void step_sparks(FireworksShow& show, float dt) {
    // Decided once from the number at the start, so it doesn't matter where in the list a spark
    // stands. The 180 places between the two limits remain for new bursts and trails.
    const bool may_leave_embers = show.sparks.size() < sparks_for_embers;
    std::vector<Spark> embers;
    step_all(show.sparks, [&](Spark& spark) {
        spark.age += dt;
        if (spark.age >= spark.life) {
            // Embers are cinders, not stars, so they leave nothing behind and can't multiply
            // without end.
            if (spark.kind == SparkKind::Star && may_leave_embers) burn_out(spark, embers);
            return true;
        }
        // Has to be stored before the move below, as the two positions together give the stretch
        // covered in this step.
        spark.prev_x = spark.x;
        spark.prev_y = spark.y;
        switch (spark.kind) {
            case SparkKind::Star:
                fly(spark, dt, may_leave_embers, embers);
                break;
            case SparkKind::Cinder:
                fall(spark, 88, 2.6f, dt);
                spark.vx += 24 * dt * std::sin(8 * spark.age + spark.phase);
                break;
            case SparkKind::Streak:
                fall(spark, 110, 2, dt);
                break;
        }
        spark.x += spark.vx * dt;
        spark.y += spark.vy * dt;
        return false;
    });
    add_sparks(show, embers);
}
