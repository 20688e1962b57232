/*
 * Sends a train once across the monitor, trailing smoke, steam, hearts and sparkles and pressing
 * down the snow in its way. start() puts it outside one side; each update moves it, and from the
 * distance covered come the wheel angle, the snow ploughed and the chuffs. Three marks along the
 * way set off sounds, the middle one with a whistle. Smoke and steam live in the train's own
 * `puffs`, while hearts, sparkles and chips join the shared particles. whistle() makes a running
 * train hurry for a while.
 */
#include "world/visitors/train.h"

#include "base/num.h"
#include "base/random.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float wheel_radius = 11.2f;
constexpr float plough = 36;      // ahead of its reference point
constexpr float whistle_at = 13;  // behind it
constexpr float chimney = 22;     // ahead of it
constexpr float beyond = 310;     // so far past the end of the monitor it is gone
constexpr size_t most_smoke = 72;
constexpr size_t most_steam = 76;
constexpr size_t enough_particles = 900;

// What the train leaves behind: speeds backward and upward, each drawn from a range.
struct Draught {
    float back;
    float back_range;
    float up;
    float up_range;

    // Each call draws anew, so puffs made from the same draught drift apart. whistle_steam gives 6
    // to 16 px/s backward and 62 to 84 upward.
    Vec2 draw(const Train& train) const {
        const float vx = -(back + back_range * rng_unit()) * train.dir;
        return {vx, -(up + up_range * rng_unit())};
    }
};

constexpr Draught whistle_steam{6, 10, 62, 22};

// A negative `ahead` is behind the reference point, whichever way the train faces.
Vec2 place_on(const Train& train, float ahead, float height) {
    return {train.x + ahead * train.dir, train.y - height};
}

void add_puff(Train& train, Vec2 place, const Draught& draught, float size, float life, bool steam) {
    const Vec2 speed = draught.draw(train);
    train.puffs.push_back(
        {.x = place.x, .y = place.y, .vx = speed.x, .vy = speed.y, .size = size, .life = life, .steam = steam});
}

void add_heart(const Train& train, std::vector<Particle>& particles, Vec2 place, const Draught& draught, float size,
               float life) {
    if (particles.size() >= enough_particles) return;
    Particle heart = spawn_heart(place.x, place.y);
    const Vec2 speed = draught.draw(train);
    heart.vx = speed.x;
    heart.vy = speed.y;
    heart.size = size;
    heart.sway = 8;
    heart.life = life;
    particles.push_back(heart);
}

void add_sparkle(const Train& train, std::vector<Particle>& particles, Vec2 place) {
    const Vec2 speed = Draught{8, 12, 50, 22}.draw(train);
    Particle sparkle = spawn_confetti(place.x, place.y, speed.x, speed.y);
    sparkle.size = 3.6f + 1.4f * rng_unit();
    sparkle.life = 0.75f + 0.35f * rng_unit();
    sparkle.variant = 1;
    particles.push_back(sparkle);
}

// They slow down, rise, grow and drift more with the wind as they age.
void step_puffs(std::vector<TrainPuff>& puffs, float dt, float wind) {
    for (TrainPuff& puff : puffs) {
        puff.age += dt;
        // The lower limit on the life avoids a division by zero. The share of the wind grows from
        // 0.4 for a new puff to 1.05 for one about to vanish.
        const float way = clamp_to(puff.age / std::max(puff.life, 0.01f), 0, 1);
        puff.vx *= std::max(0.0f, 1 - 1.45f * dt);
        puff.x += (puff.vx + wind * (0.4f + 0.65f * way)) * dt;
        puff.y += puff.vy * dt;
        puff.vy *= std::max(0.0f, 1 - 0.85f * dt);
        puff.size += (puff.steam ? 10.5f : 8.5f) * dt;
    }
    std::erase_if(puffs, [](const TrainPuff& puff) { return puff.age >= puff.life; });
}

// It slows down in the middle, where everybody can see it.
float speed_at(const Train& train, float width) {
    if (train.hurry_time > 0) return 1.45f * train.base_speed;
    // In the middle this is 0 and the train runs at 72 % of its base speed. At either end it is
    // 2.25, where the exponential has all but vanished and the speed is nearly full. Hurrying
    // skips the slowdown.
    const float from_middle = 4.5f * (clamp_to(train.x / width, 0, 1) - 0.5f);
    return train.base_speed * (1 - 0.28f * std::exp(-from_middle * from_middle));
}

// All columns that the plough has passed, however fast it went.
void plough_snow(const Train& train, float way, Pile& ground, std::vector<Particle>& particles) {
    const float front = train.x + plough * train.dir;
    // Runs after the train has moved, so the stretch reaches from the plough back by `way`. The
    // braces matter: they make std::minmax return values, while its two-argument form would return
    // a reference to a temporary that is already gone.
    const auto [low, high] = std::minmax({front, front - way * train.dir});
    const std::optional<size_t> first = ground.column_at(std::max(low, ground.x0));
    const std::optional<size_t> last = ground.column_at(std::min(high, ground.x0 + ground.width - 0.1f));
    if (!first || !last) return;
    bool cleared = false;
    for (size_t i = *first; i <= *last; ++i) {
        float& height = ground.heights[i];
        // Snow of 6 px becomes 3.9 and snow of 20 px becomes 4.5. Both end below the 5 px tested
        // here, so a cleared column isn't pressed down twice.
        if (height <= 5) continue;
        height = std::min(0.65f * height, 4.5f);
        cleared = true;
    }
    if (!cleared) return;
    ground.unsettled = true;
    if (!(rng_unit() < 0.45f) || particles.size() >= enough_particles) return;
    const float vx = (40 + 80 * rng_unit()) * train.dir;
    particles.push_back(spawn_chip(front, train.y - 6, vx, -(45 + 65 * rng_unit())));
}

void whistle_in_the_middle(Train& train, std::vector<Particle>& particles) {
    // Steam that is still blowing, perhaps from whistle(), keeps its own time.
    if (train.steam_time <= 0) train.steam_time = 0.95f;
    if (train.puffs.size() < most_smoke) {
        add_puff(train, place_on(train, -whistle_at, 53), whistle_steam, 4.4f, 0.98f, true);
        add_puff(train, place_on(train, -whistle_at, 56.5f), whistle_steam, 5.3f, 0.98f, true);
    }
    add_heart(train, particles, place_on(train, -whistle_at, 58), {5, 7, 42, 14}, 6 + 1.8f * rng_unit(),
              0.95f + 0.4f * rng_unit());
}

void pass_marks(Train& train, float width, std::vector<Particle>& particles, std::vector<SoundCue>& cues) {
    // Counted from the side it came in by, so the marks lie alike in both directions. `stage` only
    // rises, which sounds each mark once per run, and after a long step the marks passed follow
    // one per update.
    const float way = (train.dir > 0 ? train.x : width - train.x) / width;
    if (train.stage == 0 && way >= 0.18f) {
        train.stage = 1;
        cues.push_back(SoundCue::Arpeggio);
    } else if (train.stage <= 1 && way >= 0.48f) {
        train.stage = 2;
        cues.push_back(SoundCue::TrainWhistle);
        whistle_in_the_middle(train, particles);
    } else if (train.stage <= 2 && way >= 0.78f) {
        train.stage = 3;
        cues.push_back(SoundCue::Arpeggio);
    }
}

void chuff(Train& train, std::vector<Particle>& particles) {
    train.chuffs += 1;
    const Vec2 top = place_on(train, chimney, 60);
    if (train.puffs.size() < most_smoke) {
        add_puff(train, top, {6, 10, 42, 18}, 6.2f + 2.6f * rng_unit(), 1.35f + 0.6f * rng_unit(), false);
        if (train.chuffs % 2 == 0) {
            add_puff(train, top + Vec2{-2.5f * train.dir, -2}, {12, 10, 26, 14}, 4 + 1.6f * rng_unit(),
                     1.05f + 0.4f * rng_unit(), false);
        }
        // Quarter turns of the wheel, rounded. An angle of 3.2 gives 2, which is even and puffs;
        // the next quarter doesn't.
        const int quarters = to_whole<int>(std::round(std::fabs(train.wheel_angle) / (pi / 2)));
        if (quarters % 2 == 0) {  // from the cylinders
            add_puff(train, place_on(train, 16, 10.5f), {24, 20, 8, 10}, 3.2f + 1.6f * rng_unit(), 0.55f, false);
        }
    }
    // Every fifth chuff sparkles, and every third while it hurries.
    const uint32_t sparkling = train.hurry_time > 0 ? 3 : 5;
    if (train.chuffs % sparkling == 0 && particles.size() < enough_particles) {
        add_sparkle(train, particles, top - Vec2{0, 3});
    }
    if (train.chuffs % 7 == 0) {
        add_heart(train, particles, top - Vec2{0, 4}, {6, 8, 40, 16}, 5.5f + 1.7f * rng_unit(), 1 + 0.35f * rng_unit());
    }
}

void vent_steam(Train& train) {
    // The limit is a little above the one for smoke, so steam still finds room when smoke has used
    // up its own. Venting ends 0.18 s before the timer does.
    if (train.steam_time <= 0.18f || !(rng_unit() < 0.82f) || train.puffs.size() >= most_steam) return;
    add_puff(train, place_on(train, -whistle_at, 53), {6, 12, 64, 24}, 4.2f + 2 * rng_unit(), 0.98f, true);
}

}  // namespace

void Train::start(float width, float ground_y, std::vector<SoundCue>& cues) {
    *this = {};
    active = true;
    dir = rng_unit() >= 0.5f ? -1.0f : 1.0f;
    x = dir < 0 ? width + 80 : -80;
    y = ground_y;
    steam_time = 1.15f;
    for (int i = 0; i < 4; ++i) {
        const auto n = static_cast<float>(i);
        add_puff(*this, place_on(*this, -(whistle_at + 1.5f * n), 53 + 4.2f * n), whistle_steam, 4.2f + n, 1.05f, true);
        // The four puffs lie farther back, higher and larger in turn; their ages make them look
        // let out one after another.
        puffs.back().age = 0.03f * n;
    }
    cues.push_back(SoundCue::TrainWhistle);
}

void Train::update(float dt, float width, float ground_y, float wind, Pile& ground, std::vector<Particle>& particles,
                   std::vector<SoundCue>& cues) {
    // Before the test for `active`, so that the smoke left behind still drifts and fades after the
    // train has gone.
    step_puffs(puffs, dt, wind);
    if (!active) return;

    elapsed += dt;
    y = ground_y;
    hurry_time = std::max(hurry_time - dt, 0.0f);
    steam_time = std::max(steam_time - dt, 0.0f);

    const float monitor = std::max(width, 1.0f);
    const float way = speed_at(*this, monitor) * dt;
    x += dir * way;
    // Signed, so the wheels turn the way it drives, while chuff_phase below counts the plain
    // distance. It has to be up to date before chuff() reads it.
    wheel_angle = wrap_phase(wheel_angle + dir * way / wheel_radius);
    plough_snow(*this, way, ground, particles);
    pass_marks(*this, monitor, particles, cues);

    constexpr int most_chuffs = 3;  // in one step
    chuff_phase += way / wheel_radius;
    // One chuff per quarter turn, about 17.6 px. After a very long step only three come at once,
    // and the rest of the phase waits for the next updates.
    for (int i = 0; i < most_chuffs && chuff_phase >= pi / 2; ++i) {
        chuff_phase -= pi / 2;
        chuff(*this, particles);
    }
    vent_steam(*this);
    // Leaving room for its whole length: with a width of 1920 it runs on to 2230.
    active = dir > 0 ? x <= width + beyond : x >= -beyond;
}

void Train::whistle(std::vector<Particle>& particles, std::vector<SoundCue>& cues) {
    if (!active) return;
    steam_time = 1.05f;
    // speed_at() and chuff() both read this: the train runs at 1.45 times its base speed and
    // sparkles more often.
    hurry_time = 2.6f;
    cues.push_back(SoundCue::TrainWhistle);
    constexpr Draught steam{8, 12, 64, 22};
    if (puffs.size() < most_smoke) {
        add_puff(*this, place_on(*this, -whistle_at, 47), steam, 3.8f, 0.92f, true);
        add_puff(*this, place_on(*this, -whistle_at, 50), steam, 4.6f, 0.92f, true);
    }
    add_heart(*this, particles, place_on(*this, -whistle_at, 56), {6, 8, 44, 16}, 5.8f + 1.8f * rng_unit(),
              0.95f + 0.4f * rng_unit());
    for (int i = 0; i < 10; ++i) {
        const float vx = (60 + 110 * rng_unit()) * dir;
        particles.push_back(spawn_chip(x + 32 * dir, y - 12, vx, -(50 + 90 * rng_unit())));
    }
}

void Train::rescale(float k) {
    x *= k;
    y *= k;
    for (TrainPuff& puff : puffs) {
        // Places and speeds only; the sizes of the puffs and the train's base speed stay as they
        // are.
        for (float* length : {&puff.x, &puff.y, &puff.vx, &puff.vy}) *length *= k;
    }
}

void Train::shift_x(float dx) {
    x += dx;
    for (TrainPuff& puff : puffs) puff.x += dx;
}
