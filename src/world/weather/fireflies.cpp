/*
 * Keeps a swarm of fireflies in a NightSky and works out how brightly each one shines. Every step
 * first adjusts their number, then moves each fly according to its state, then offers seats to
 * those that got tired, and last removes those that have faded out. A fly goes from Flying to
 * Approaching to Perched and back to Flying; losing its window sends it back early. The seed of
 * each fly fixes its habits, such as speed, orbit and waiting times, while the generator stored in
 * the NightSky supplies hatching and seating. Speeds are px/s with y growing downward.
 */
#include "base/clock_angle.h"
#include "base/num.h"
#include "base/random.h"
#include "base/vectors.h"
#include "world/weather/night_sky.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>

// Fireflies wander over the ground, circle a resting pointer and sit on window tops for a while.

namespace {

constexpr float most_fireflies = 72;
constexpr float perch_height = 2.5f;  // px above a window's top

// What all fireflies share in one step.
struct Evening {
    float dt = 0;
    double clock = 0;
    float pace = 1;
    // The lists belong to the caller and are only referred to, so an Evening is good for a single
    // step.
    const std::vector<Rect>& sky;
    const std::vector<WindowRect>& windows;
    Vec2 pointer;
    bool pointer_counts = false;
    bool pointer_rests = false;
};

float wave(double phase) {
    return static_cast<float>(std::sin(phase));
}

// Each fly has waves of its own.
double own_phase(const Firefly& fly) {
    // Seeds reach 1e9, so this goes up to 13000 and is multiplied by up to 50 below. It stays a
    // double because a float would be too coarse for a smooth sine there.
    return fly.seed * 1.3e-5;
}

void move(Firefly& fly, float dt) {
    fly.x += fly.vx * dt;
    fly.y += fly.vy * dt;
}

void steer(Firefly& fly, Vec2 wanted, float haste) {
    // The haste is a rate times dt: 1.4 with a step of 0.05 s closes 7% of the gap. The cap at 1
    // keeps a long step from overshooting the wanted speed.
    fly.vx += (wanted.x - fly.vx) * std::min(haste, 1.0f);
    fly.vy += (wanted.y - fly.vy) * std::min(haste, 1.0f);
}

const WindowRect* find_window(const std::vector<WindowRect>& windows, WindowHandle handle) {
    const auto window = std::find_if(windows.begin(), windows.end(),
                                     [handle](const WindowRect& each) { return each.handle == handle; });
    // Points into the caller's list, so it holds only while that list is unchanged. Null means
    // that the window is gone.
    return window == windows.end() ? nullptr : &*window;
}

Firefly hatch(uint64_t& rng, const std::vector<Rect>& sky) {
    const auto draw = [&rng] { return xorshift64_unit(rng); };
    float total = 0;
    for (const Rect& area : sky) total += area.x1 - area.x0;
    // Wider areas get more flies. With widths 1000 and 500 a draw of 0.8 gives 1200; the first
    // area takes off 1000, and the remaining 200 falls in the second.
    float place = draw() * total;
    // The list must not be empty, which keep_number() checks. The first area also serves when
    // rounding carries the place past the last one.
    const Rect* home = &sky[0];
    for (const Rect& area : sky) {
        if (area.x1 - area.x0 >= place) {
            home = &area;
            break;
        }
        place -= area.x1 - area.x0;
    }

    Firefly fly;
    fly.seed = to_whole<uint32_t>(draw() * 1e9f);
    fly.x = home->x0 + 10 + draw() * (home->x1 - home->x0 - 20);
    // Most of them fly low.
    const float low = draw();
    // Multiplying two draws favours small values: the height ranges from 0.06 to 0.66 of the area
    // but averages about 0.21. That is below the 0.78 at which homeward() begins to push down.
    const float height = 0.06f + 0.6f * low * draw();
    fly.y = home->y1 - height * std::max(home->y1 - home->y0, 100.0f);
    fly.heading = two_pi * draw();
    fly.blink_clock = static_cast<double>(6 * draw());
    fly.blink_period = 2.6f + 2.6f * draw();
    fly.timer = 6 + 16 * draw();
    const float warm = draw();
    fly.warmth = warm * draw();
    return fly;
}

// Back toward the air over the ground that it belongs to.
Vec2 homeward(const Firefly& fly, const std::vector<Rect>& sky) {
    if (sky.empty()) return {};
    // Takes the first area that the fly is over, with 30 px to spare on both sides; a fly over
    // none of them is drawn to the first in the list.
    const auto over = std::find_if(sky.begin(), sky.end(),
                                   [&](const Rect& area) { return area.x0 - 30 <= fly.x && fly.x <= area.x1 + 30; });
    const Rect& home = over == sky.end() ? sky[0] : *over;
    Vec2 push;
    if (fly.x < home.x0 + 20) {
        push.x = 20;
    } else if (fly.x > home.x1 - 20) {
        push.x = -20;
    }
    // For an area from y 0 to 1000 the push is downward above 220 and upward below 986. It is only
    // added to the wanted speed, so a fly can stray past these bounds for a while.
    if (fly.y < home.y1 - 0.78f * std::max(home.y1 - home.y0, 100.0f)) {
        push.y = 14;
    } else if (fly.y > home.y1 - 14) {
        push.y = -16;
    }
    return push;
}

// Two in three circle the pointer, each at its own distance and half of them the other way round.
Vec2 round_pointer(const Firefly& fly, const Evening& evening) {
    if (fly.leaving || fly.seed % 3 == 0 || !evening.pointer_counts) return {};
    const Vec2 way = evening.pointer - Vec2{fly.x, fly.y};
    // At least 1, so that a fly right on the pointer doesn't divide by zero below.
    const float distance = std::max(length_of(way), 1.0f);
    if (!(distance < (evening.pointer_rests ? 360.0f : 160.0f))) return {};
    const float interest = (evening.pointer_rests ? 1.0f : 0.35f) * evening.pace;
    // Orbits lie between 38 and 87 px.
    const auto orbit = static_cast<float>(fly.seed % 50 + 38);
    // Inward beyond the orbit, outward inside it and zero on it. For an orbit of 50 and a distance
    // of 75 it is half of 22, so 11 px/s; from twice the orbit on it stays at 22.
    const float pull = clamp_to((distance - orbit) / orbit, -1, 1) * 22 * interest;
    const float spin = (fly.seed & 2) != 0 ? -9 * interest : 9 * interest;
    return (way * pull + Vec2{-way.y, way.x} * spin) * (1 / distance);
}

// True when it would like to sit down.
bool wander(Firefly& fly, const Evening& evening) {
    const double own = own_phase(fly);
    const double clock = evening.clock;
    // Two slow waves of about 17 and 8 seconds turn the heading, so the path bends smoothly and
    // takes long to repeat.
    fly.heading += (0.9f * wave(31 * own + 0.37 * clock) + 0.5f * wave(17 * own + 0.83 * clock)) * evening.dt;
    // Brings the heading back to 0 to two_pi, also from below zero, so that it doesn't grow and
    // lose precision over a long night.
    fly.heading -= std::floor(fly.heading / two_pi) * two_pi;

    const float speed = static_cast<float>(fly.seed % 11 + 13) * evening.pace;
    const Vec2 ahead{speed * std::cos(fly.heading),
                     0.6f * speed * std::sin(fly.heading) + 5 * evening.pace * wave(40 * own + 1.3 * clock)};
    steer(fly, ahead + homeward(fly, evening.sky) + round_pointer(fly, evening), 1.4f * evening.dt);
    move(fly, evening.dt);

    fly.timer -= evening.dt;
    if (fly.leaving || fly.timer > 0) return false;
    // The next wish comes after 9 to 25 seconds, whether or not seat() finds a place for this one.
    fly.timer = static_cast<float>(fly.seed % 17 + 9);
    return true;
}

void approach(Firefly& fly, const Evening& evening) {
    const WindowRect* window = find_window(evening.windows, fly.perch_window);
    if (!window) {
        fly.state = FireflyState::Flying;
        return move(fly, evening.dt);
    }
    // Aims at where the window is now, so the fly follows a window that is being moved.
    const Vec2 way = Vec2{window->left + fly.perch_dx, window->top - perch_height} - Vec2{fly.x, fly.y};
    const float distance = length_of(way);
    if (distance < 3) {
        fly.state = FireflyState::Perched;
        // Remembers where the window stood at the landing; sit() compares with this to notice that
        // it has moved.
        fly.perch_left = window->left;
        fly.perch_top = window->top;
        fly.timer = static_cast<float>(fly.seed % 9 + 5);
        return;
    }
    // Slows down on the way in: 30 px/s from 25 px off, 12 at 10 px, and 8 at the end so that it
    // does arrive.
    const float speed = clamp_to(1.2f * distance, 8, 30) * evening.pace;
    // The swaying dies away over the last 80 px, otherwise the fly could keep missing its spot.
    const float wobble = 6 * wave(50 * own_phase(fly) + 2.3 * evening.clock) * std::min(distance / 80, 1.0f);
    steer(fly, (way * speed + Vec2{-way.y, way.x} * wobble) * (1 / distance), 2.5f * evening.dt);
    move(fly, evening.dt);
}

void sit(Firefly& fly, const Evening& evening) {
    const WindowRect* window = find_window(evening.windows, fly.perch_window);
    fly.timer -= evening.dt;
    // The comparison is with the place at landing, not the last step, so a window that creeps
    // along also shakes the fly off once it has moved more than 1.5 px in total.
    if (window && std::fabs(window->top - fly.perch_top) <= 1.5f && std::fabs(window->left - fly.perch_left) <= 1.5f &&
        fly.timer > 0 && !fly.leaving) {
        fly.x = fly.perch_left + fly.perch_dx;
        fly.y = fly.perch_top - perch_height;
        fly.vx = fly.vy = 0;
        return;
    }
    fly.state = FireflyState::Flying;
    fly.timer = static_cast<float>(fly.seed % 13 + 10);
    // It takes off upward, to the right or left depending on its seed, and then wanders on with a
    // heading within 1 radian of straight up.
    fly.vx = (fly.seed % 2 == 0 ? 10.0f : -10.0f) * evening.pace;
    fly.vy = -18 * evening.pace;
    fly.heading = wave(7 * own_phase(fly)) - pi / 2;
    move(fly, evening.dt);
}

struct Perch {
    WindowHandle window = 0;
    float dx = 0;
    float width = 0;
};

// The nearest window top in reach that no other window covers there.
std::optional<Perch> find_perch(const Firefly& fly, const std::vector<WindowRect>& windows) {
    std::optional<Perch> best;
    // The farthest way it will go for a seat, across and down added together.
    float least = 520;
    for (size_t i = 0; i < windows.size(); ++i) {
        const WindowRect& window = windows[i];
        const float width = window.right - window.left;
        if (!(width >= 80 && window.top >= fly.y - 420 && window.top <= fly.y + 220)) continue;
        // Stays 12 px away from the corners. For a window at 100 with a width of 300 and a fly at
        // x 50, dx is 12, its left end.
        const float dx = std::min(width - 12, std::max(12.0f, fly.x - window.left));
        const float x = window.left + dx;
        // Tests a point just above the edge, where the fly would sit. Only windows earlier in the
        // list can cover it, so the list must run from the topmost window down.
        const float y = window.top - 3;
        const bool covered =
            std::any_of(windows.begin(), windows.begin() + static_cast<ptrdiff_t>(i), [x, y](const WindowRect& upper) {
                return upper.left <= x && x < upper.right && upper.top <= y && y < upper.bottom;
            });
        const float way = std::fabs(window.top - fly.y) + std::fabs(x - fly.x);
        if (covered || !(way < least)) continue;
        least = way;
        best = Perch{window.handle, dx, width};
    }
    return best;
}

// A bright flash with a soft tail, `since` seconds after it began.
float flash(float since) {
    if (since < 0) return 0;
    if (since < 0.16f) return smoothstep(since / 0.16f);
    // The tail lasts 0.59 s, so a flash takes 0.75 s altogether. Halfway down the tail the square
    // leaves a quarter of the light.
    const float rest = 1 - (since - 0.16f) / 0.59f;
    return rest > 0 ? rest * rest : 0.0f;
}

// A pointer that has come to rest draws them near.
bool pointer_rests(NightSky& sky, Vec2 pointer, float dt) {
    // Measured from where the rest began, not from the last step, so a slow drift of 3 px in total
    // also counts as moving.
    if (std::fabs(pointer.x - sky.pointer_last.x) < 3 && std::fabs(pointer.y - sky.pointer_last.y) < 3) {
        sky.pointer_still += dt;
        return sky.pointer_still > 0.6f;
    }
    sky.pointer_still = 0;
    sky.pointer_last = pointer;
    return false;
}

// They come one by one; the oldest leave first.
void keep_number(NightSky& night, size_t wanted, const std::vector<Rect>& sky, float dt) {
    std::vector<Firefly>& flies = night.fireflies;
    auto staying =
        static_cast<size_t>(std::count_if(flies.begin(), flies.end(), [](const Firefly& fly) { return !fly.leaving; }));
    // A chance of 6 * dt per step brings about six new flies a second, and one a step at most.
    if (!sky.empty() && staying < wanted && 6 * dt > xorshift64_unit(night.rng)) {
        flies.push_back(hatch(night.rng, sky));
    }
    // New flies go to the end of the list and removal keeps the order, so the front holds the
    // oldest. Leaving can't be undone: if more are wanted again, new ones hatch.
    for (Firefly& fly : flies) {
        if (staying <= wanted) return;
        if (fly.leaving) continue;
        fly.leaving = true;
        --staying;
    }
}

// At most a quarter of them sit.
void seat(NightSky& sky, std::span<Firefly* const> tired, const std::vector<WindowRect>& windows) {
    const size_t seats = std::max<size_t>(sky.fireflies.size() / 4, 1);
    // Flies on their way to a window count as well, so that no more set out than there are seats.
    auto taken = static_cast<size_t>(std::count_if(sky.fireflies.begin(), sky.fireflies.end(), [](const Firefly& fly) {
        return fly.state != FireflyState::Flying;
    }));
    for (Firefly* fly : tired) {
        if (taken >= seats) return;
        const std::optional<Perch> perch = find_perch(*fly, windows);
        if (!perch) continue;
        // Shifts the seat by up to 30 px either way, so flies don't gather on one spot.
        // find_perch() accepts only widths from 80 up, which keeps the lower limit below the upper
        // one.
        fly->perch_dx = clamp_to(perch->dx + 60 * xorshift64_unit(sky.rng) - 30, 10, perch->width - 10);
        fly->perch_window = perch->window;
        fly->state = FireflyState::Approaching;
        ++taken;
    }
}

}  // namespace

void NightSky::update_fireflies(float dt, double clock, float amount, const std::vector<Rect>& sky,
                                const std::vector<WindowRect>& windows, Vec2 pointer, float speed_factor,
                                float count_factor) {
    const bool pointer_counts = pointer.x > -400 && pointer.y > -400;
    // pointer_rests() stands first on purpose: it keeps the time at rest and must run on every
    // step, even when the pointer doesn't count.
    const bool rests = pointer_rests(*this, pointer, dt) && pointer_counts;
    const Evening evening{dt, clock, clamp_to(speed_factor, 0.2f, 1), sky, windows, pointer, pointer_counts, rests};

    // From 16 to 72 flies; an amount that isn't finite gives 44, the middle. An amount of 0.5 with
    // a count factor of 0.5 makes 22.
    const float full = std::isfinite(amount) ? 16 + 56 * clamp_to(amount, 0, 1) : 44.0f;
    const float wanted = std::min(std::round(clamp_to(count_factor, 0, 1) * full), most_fireflies);
    keep_number(*this, to_whole<size_t>(wanted), sky, dt);

    // These point into `fireflies`, so nothing may be added or erased until seat() is done. That
    // is why keep_number() runs before and the erasing comes last.
    std::vector<Firefly*> tired;
    for (Firefly& fly : fireflies) {
        fly.blink_clock += static_cast<double>(fly.state == FireflyState::Perched ? 0.7f * dt : dt);
        // Fading in takes up to about 1.7 seconds and fading out 2. A leaving fly keeps moving
        // meanwhile and is erased once it can't be seen.
        fly.alpha = fly.leaving ? std::max(fly.alpha - 0.5f * dt, 0.0f) : std::min(fly.alpha + 0.6f * dt, 1.0f);
        switch (fly.state) {
            case FireflyState::Flying:
                if (wander(fly, evening)) tired.push_back(&fly);
                break;
            case FireflyState::Approaching:
                approach(fly, evening);
                break;
            case FireflyState::Perched:
                sit(fly, evening);
                break;
        }
    }
    seat(*this, tired, windows);
    std::erase_if(fireflies, [](const Firefly& fly) { return fly.leaving && fly.alpha <= 0; });
}

float firefly_glow(const Firefly& firefly) {
    // The lower limit keeps fmod from dividing by zero when the period is unset.
    const double period = std::max(static_cast<double>(firefly.blink_period), 0.5);
    double since = std::fmod(firefly.blink_clock, period);
    if (since < 0) since += period;
    const auto now = static_cast<float>(since);
    float light = flash(now);
    // One in four flashes twice.
    if ((firefly.seed & 3) == 0) light = std::max(light, 0.75f * flash(now - 0.42f));
    if (firefly.state == FireflyState::Perched) light *= 0.85f;
    // A faint glow between 0.06 and 0.14 that remains between flashes. The result below blends
    // from it up to 1, so a flash adds to the glow without exceeding full light.
    const float ember =
        0.1f +
        0.04f * std::sin(static_cast<float>(std::fmod(firefly.seed + 1.7 * firefly.blink_clock, 2 * std::numbers::pi)));
    return clamp_to((1 - ember) * light + ember, 0, 1) * firefly.alpha;
}
