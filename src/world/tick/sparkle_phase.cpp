/*
 * Steps the wand's sparkles, the focus timer and its celebration, the laser dot and the throw
 * speed of a carried companion, then moves the characters. The pointer's trail and the confetti
 * share world.wand_sparkles and its upper limit. sparkle_phase ends by gathering the surfaces for
 * this step into tick.window_tops, which has to be complete before update_characters receives it.
 */
#include "base/num.h"
#include "base/random.h"
#include "base/vectors.h"
#include "world/queries.h"
#include "world/tick/tick.h"
#include "world/unit_frame.h"
#include "world/visitors/visits.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr size_t most_sparkles = 120;
constexpr float nan = std::numeric_limits<float>::quiet_NaN();

WandSparkleKind wand_colour(WeatherEffect effect) {
    switch (effect) {
        case WeatherEffect::Fireworks:
            return static_cast<WandSparkleKind>(rng_index(4));
        case WeatherEffect::Sakura:
            return WandSparkleKind::Pink;
        case WeatherEffect::Autumn:
            return WandSparkleKind::Gold;
        case WeatherEffect::Aurora:
            return WandSparkleKind::Mint;
        default:
            return WandSparkleKind::White;
    }
}

// The pointer leaves a trail.
void wave_wand(World& world, const TickContext& tick) {
    const Vec2 way = tick.pointer - world.prev_cursor;
    // The 3.5 px are measured per step, not per second. The negated test also stops a distance
    // that is not a number, as when no earlier pointer position is known.
    if (!tick.settings.winter_wand || !(length_of(way) >= 3.5f) || world.wand_sparkles.size() >= most_sparkles) return;
    const WandSparkleKind kind = wand_colour(world.weather_effect);
    for (int i = 0; i < 2; ++i) {
        WandSparkle sparkle;
        sparkle.x = tick.pointer.x + 12 * rng_unit() - 6;
        sparkle.y = tick.pointer.y + 12 * rng_unit() - 6;
        // Sparkles inherit 2.4 times the pointer's step, so a quick wave throws them further. The
        // random parts give up to 28 px/s either way across and from 35 up to 18 down.
        sparkle.vx = 2.4f * way.x + 56 * rng_unit() - 28;
        sparkle.vy = 53 * rng_unit() - 35;
        sparkle.angle = two_pi * rng_unit();
        sparkle.life = 0.45f + 0.5f * rng_unit();
        sparkle.size = 3.2f + 3 * rng_unit();
        sparkle.kind = kind;
        world.wand_sparkles.push_back(sparkle);
    }
}

void step_sparkles(std::vector<WandSparkle>& sparkles, float dt) {
    // Goes backwards because a dead sparkle is overwritten by the last one. That one has already
    // been stepped, so none is skipped or stepped twice; the order of the list is not kept.
    for (size_t i = sparkles.size(); i-- > 0;) {
        WandSparkle& sparkle = sparkles[i];
        sparkle.age += dt;
        if (sparkle.age >= sparkle.life) {
            sparkle = sparkles.back();
            sparkles.pop_back();
            continue;
        }
        sparkle.vy += 38 * dt;
        sparkle.angle += 3.2f * dt;
        sparkle.x += sparkle.vx * dt;
        sparkle.y += sparkle.vy * dt;
    }
}

float fox_ground(const World& world) {
    return feet_on_line(world, world.fox.x, world.fox.y);
}

void ring_of_confetti(World& world) {
    constexpr int count = 10;
    const float scale = unit_scale(world);
    const float y = fox_ground(world) - 24 * scale;
    for (int i = 0; i < count && world.wand_sparkles.size() < most_sparkles; ++i) {
        // Ten pieces lie 36 degrees apart on a ring that is wider than it is high.
        const float angle = two_pi * static_cast<float>(i) / count;
        const Vec2 out{std::cos(angle), std::sin(angle)};
        WandSparkle confetti;
        confetti.x = world.fox.x + 14 * scale * out.x;
        confetti.y = y + 10 * scale * out.y;
        confetti.vx = 52 * out.x;
        // The pull of 38 upwards outweighs the 34 of the ring, so even the lowest pieces start by
        // rising.
        confetti.vy = 34 * out.y - 38;
        confetti.angle = angle;
        confetti.life = 0.95f;
        confetti.size = 5.5f;
        confetti.kind = static_cast<WandSparkleKind>(i % 3);
        world.wand_sparkles.push_back(confetti);
    }
}

// The work is done: fireworks, penguins and happy companions.
void celebrate(World& world) {
    const float scale = unit_scale(world);
    world.sound_cues.push_back(SoundCue::Arpeggio);
    world.fireworks_show.launch_cascade(world.world_width, world.world_height);
    // A family that is already out is not sent again.
    if (!world.penguin_leader.family_active()) send_penguins(world);
    if (world.fox.present) {
        const float ground = fox_ground(world);
        add_bubble(world.bubbles, world.fox.x, ground - 58 * scale, 3, BubbleIcon::Heart);
        world.particles.push_back(spawn_glow_speck(world.fox.x, ground - 36 * scale));
    }
    for (Pet& pet : world.companions) {
        if (!pet.active) continue;
        // A companion that is carried or busy keeps its expression, but still gets the glow below.
        if (!pet.carried && !pet.busy()) {
            pet.held_expression = Mood::InLove;
            pet.expression_hold = 1.4f;
            pet.show_emote(EmoteKind::Heart, 0, 2.4f);
        }
        const float feet = pet.feet_y(strip_ground_y(world, pet.x));
        world.particles.push_back(spawn_glow_speck(pet.x, feet - 28 * scale));
    }
    ring_of_confetti(world);
}

void run_focus_timer(World& world, float dt) {
    // Zero means that no timer runs. The countdown stops at exactly 0, so the step that reaches it
    // celebrates and the next one returns here.
    if (!(world.focus.remaining > 0)) return;
    world.focus.remaining = std::max(world.focus.remaining - dt, 0.0f);
    if (world.focus.remaining <= 0) {
        celebrate(world);
    } else if (rng_unit() < 0.002f && world.bubbles.empty() && world.fox.present) {
        // The chance is per step: at 60 steps a second it comes up about every 8 s. It waits until
        // no other bubble is shown.
        const float y = fox_ground(world) - 58 * unit_scale(world);
        add_bubble(world.bubbles, world.fox.x, y, 2.6f, BubbleIcon::Hourglass);
    }
}

// How fast a carried companion would fly.
void track_carried_companion(World& world, const TickContext& tick) {
    // The tracker lives in world.held and is smoothed over steps, so it is wiped as soon as nobody
    // is carried; otherwise the next throw would start with the old speed.
    PetThrowTracker& tracker = world.held.pet_throw;
    const bool carried = std::any_of(world.companions.begin(), world.companions.end(),
                                     [](const Pet& pet) { return pet.active && pet.carried; });
    if (!carried) {
        tracker = {};
        return;
    }
    // A speed needs two positions. Until a finite one is stored, the step only remembers where the
    // pointer is.
    if (std::isfinite(tracker.last_x) && std::isfinite(tracker.last_y)) {
        const float vx = clamp_to((tick.pointer.x - tracker.last_x) / tick.dt, -900, 900);
        const float vy = clamp_to((tick.pointer.y - tracker.last_y) / tick.dt, -800, 600);
        const bool first = tracker.count == 0;
        // The first reading is taken whole, since blending it with 0 would make a short throw too
        // weak. Later ones mix 6 to 4: 500 px/s followed by 0 leaves 200.
        tracker.vx = first ? vx : 0.6f * vx + 0.4f * tracker.vx;
        tracker.vy = first ? vy : 0.6f * vy + 0.4f * tracker.vy;
        add_saturating(tracker.count, 1);
    }
    tracker.last_x = tick.pointer.x;
    tracker.last_y = tick.pointer.y;
}

// Nobody stands there, in the midst of a nearer window.
bool is_covered_all_along(const World& world, WindowHandle window) {
    // A window without a pile counts as uncovered, as nothing is known about what hides it.
    const auto pile = world.window_piles.find(window);
    return pile != world.window_piles.end() &&
           std::ranges::all_of(pile->second.blocked, [](uint8_t blocked) { return blocked != 0; });
}

}  // namespace

void sparkle_phase(World& world, TickContext& tick) {
    // Needs world.prev_cursor as the last step left it.
    wave_wand(world, tick);
    step_sparkles(world.wand_sparkles, tick.dt);
    run_focus_timer(world, tick.dt);
    update_laser_dot(world.laser_dot, tick.dt, tick.pointer.x, tick.pointer.y, tick.settings.laser_on);
    track_carried_companion(world, tick);

    tick.window_tops.clear();
    for (const WindowRect& window : filter_window_rects(tick.frame_windows)) {
        if (is_covered_all_along(world, window.handle)) continue;
        tick.window_tops.push_back({window.handle, window.left, window.right, window.top, window.bottom});
    }
    for (const SurfaceSpan& ledge : tick.ledges) {
        // A ledge still under the pointer's pen is left out, so nobody steps onto it before it is
        // finished.
        const bool being_drawn = world.held.ledge && ledge.handle == static_cast<WindowHandle>(*world.held.ledge);
        if (ledge.is_ice() && !being_drawn) tick.window_tops.push_back(ledge);
    }
    world.update_characters(tick.dt, tick.window_tops, tick.pointer.x, tick.pointer.y, tick.settings);
}
