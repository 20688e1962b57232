/*
 * Moves the penguins, the snowplow, the train and the yeti on by one step, and lets fox and
 * penguins react to plow and yeti. A visitor is updated in its own frame, with x counted from the
 * left edge of its strip and lengths in unit px, while questions to the world use desktop px. So
 * strip, ground, window tops and pointer are looked up first, then `UnitFrame` converts the
 * visitor, then `VisitorSnow` converts the snow. Both undo themselves at the end of the scope, the
 * snow before the visitor. Reactions between figures run outside these frames or convert just the
 * figure that flees.
 */
#include "world/tick/visitor_steps.h"

#include "base/num.h"
#include "base/random.h"
#include "world/queries.h"
#include "world/toys/snowball_stack.h"
#include "world/unit_frame.h"
#include "world/visitors/visits.h"

#include <algorithm>
#include <cmath>

namespace {

// The snow that a visitor meets, in the visitor's frame: the piles themselves, or at another character scale copies of
// the part around it. What it clears there is cleared on the desktop.
class VisitorSnow {
public:
    // `reach`: unit px of the strip. `window_tops`: those on which the visitor stands.
    VisitorSnow(World& owner, size_t strip, float from, Span reach, const std::vector<WindowHandle>& window_tops)
        : world(owner),
          real_ground(strip_pile(owner, strip) ? *strip_pile(owner, strip) : owner.ground_pile),
          left(from),
          scale(unit_scale(owner)) {
        // From here to the destructor the piles lie in the strip's frame, so desktop queries about
        // their snow belong before this object is built.
        shift(-left);
        // Unit px equal desktop px here, so the visitor works on the real piles and nothing has to
        // be copied back.
        if (scale == 1.0f) return;
        const float middle = (reach.x0 + reach.x1) / 2;
        const float half_width = (reach.x1 - reach.x0) / 2;
        ground_copy = pile_segment_copy(real_ground, middle, half_width, scale);
        // Kept so that the destructor can compare the copy before and after the visit.
        ground_before = ground_copy.heights;
        for (const WindowHandle window : window_tops) {
            const auto pile = world.window_piles.find(window);
            // A window may be listed twice, when two penguins stand on it, and one copy serves
            // both. One without a pile is left out.
            if (pile == world.window_piles.end() || window_copies.contains(window)) continue;
            const Pile& copy =
                window_copies.emplace(window, pile_segment_copy(pile->second, middle, half_width, scale)).first->second;
            windows_before.emplace(window, copy.heights);
        }
    }

    ~VisitorSnow() {
        if (scale != 1.0f) {
            // Must come before the shift back, as the copies were cut out in the shifted frame.
            shrink_pile_to(real_ground, ground_before, ground_copy, scale);
            for (const auto& [window, before] : windows_before) {
                // `at` throws if the pile is gone, so no window's pile may be erased while this
                // object lives.
                shrink_pile_to(world.window_piles.at(window), before, window_copies.at(window), scale);
            }
        }
        shift(left);
    }

    // A second object would shift the same piles back twice.
    VisitorSnow(const VisitorSnow&) = delete;
    VisitorSnow& operator=(const VisitorSnow&) = delete;

    Pile& ground() { return scale == 1.0f ? real_ground : ground_copy; }
    std::unordered_map<WindowHandle, Pile>& windows() { return scale == 1.0f ? world.window_piles : window_copies; }

private:
    // Moves the strip's own ground pile and all window piles, but not the ground of other strips.
    void shift(float dx) {
        if (dx == 0.0f) return;
        real_ground.x0 += dx;
        for (auto& [window, pile] : world.window_piles) pile.x0 += dx;
    }

    World& world;
    // The strip's own pile, or the world's `ground_pile` where the strip has none.
    Pile& real_ground;
    float left;
    float scale;
    // The copies and the heights before stay empty at scale 1.
    Pile ground_copy;
    std::vector<float> ground_before;
    std::unordered_map<WindowHandle, Pile> window_copies;
    std::unordered_map<WindowHandle, std::vector<float>> windows_before;
};

// Penguins.

// The part of the strip that the family takes up, and the windows that it stands on.
Span family_reach(const Penguin& leader, std::vector<WindowHandle>& windows) {
    // Unit px on either side, so that the copied snow goes beyond the outermost penguins. With the
    // leader at 500 and the last chick at 440, the reach is 360 to 580.
    constexpr float around = 80;
    // Starts at the leader even if it is inactive, so the span is valid in any case.
    Span reach{leader.x, leader.x};
    const auto add = [&](const Penguin& penguin) {
        if (!penguin.active) return;
        reach = {std::min(reach.x0, penguin.x), std::max(reach.x1, penguin.x)};
        if (penguin.window) windows.push_back(*penguin.window);
    };
    add(leader);
    for (const Penguin& chick : leader.followers) add(chick);
    return {reach.x0 - around, reach.x1 + around};
}

// Now and then they stop, but not while the family passes the campfire.
void pass_campfire(const World& world, Penguin& leader) {
    constexpr float row = 170;
    // Measured in desktop px, so this runs before the family gets its frame. The leader's distance
    // decides for the chicks too.
    const bool passes = world.campfire.enabled && std::fabs(leader.x - world.campfire.x) < row * unit_scale(world);
    const auto walk_on = [&](Penguin& penguin) {
        penguin.in_fire = in_campfire(world, penguin.x);
        if (penguin.state != PenguinState::Walk || !passes) return;
        // Topped up in each step near the fire, so neither time can run out and end the walk
        // there.
        penguin.state_time = std::max(penguin.state_time, 0.5f);
        penguin.walk_time = std::max(penguin.walk_time, 0.5f);
    };
    walk_on(leader);
    for (Penguin& chick : leader.followers) walk_on(chick);
}

// A held penguin stays on the screen and above the ground.
Vec2 pointer_within_reach(const World& world, Vec2 pointer) {
    const Penguin& leader = world.penguin_leader;
    if (!leader.held) return pointer;
    const float scale = unit_scale(world);
    // Limits the penguin's place, not the pointer's, and takes the grab offset off again at the
    // end. At scale 1 and a world width of 1920, pointer 1915 with offset 10 gives 1925, limited
    // to 1896, so 1886 is returned.
    const float x = clamp_to(pointer.x + leader.grab_dx, 24 * scale, world.world_width - 24 * scale);
    // Asks for the ground at the limited x, since strips can differ in height.
    const float y = clamp_to(pointer.y + leader.grab_dy, 32 * scale, strip_ground_y(world, x));
    return {x - leader.grab_dx, y - leader.grab_dy};
}

// The yeti's visit.

// He takes the fishing place along into his frame.
struct YetiAtHome {
    // References to the world's own objects, so that one `UnitFrame` converts both together. Yeti
    // and fishing place meet in `Yeti::update` and must be in the same units there.
    Yeti& yeti;
    FishingSpot& spot;

    void shift_x(float dx) {
        yeti.shift_x(dx);
        spot.shift_x(dx);
    }
    void rescale(float k) {
        yeti.rescale(k);
        spot.rescale(k);
    }
};

// In his frame.
void follow_setting(Yeti& yeti, bool wanted, float width) {
    if (!yeti.active) return;
    // Switched on again before he is gone, he stays.
    if (wanted && yeti.mode == YetiMode::Leave) {
        yeti.mode = YetiMode::Stroll;
    } else if (!wanted && yeti.mode != YetiMode::Leave) {
        yeti.mode = YetiMode::Leave;
        yeti.windup_time = yeti.throw_pause = yeti.hit_cooldown = 0;
        yeti.carry = YetiCarry::Nothing;
        // He takes the nearer edge: at 300 of 1000 he turns left.
        yeti.facing = yeti.x < width / 2 ? -1.0f : 1.0f;
    }
}

YetiHits update_yeti(World& world, const StepContext& step, size_t strip_number) {
    const StripFrame strip = strip_frame(world, strip_number);
    const float scale = unit_scale(world);
    // Looked up while his x is still in desktop px, then converted.
    const float ground = visitor_ground_y(world, VisitorStrip::Yeti, world.yeti.x) / scale;
    const Fox& fox = world.fox;
    const Campfire& fire = world.campfire;
    // Fox and fire count only on his own strip.
    const bool fox_near = fox.present && nearest_strip(world, fox.x) == strip_number;
    const bool fire_near = fire.enabled && nearest_strip(world, fire.x) == strip_number;

    YetiAtHome visit{world.yeti, world.fishing_spot};
    const UnitFrame frame(world, visit, strip.left);
    follow_setting(world.yeti, step.settings.yeti_on, strip.width / scale);
    world.yeti.icon_reserve = icon_band_on(world, strip_number) / scale;
    // Fox and fire stay in desktop px, so their x is converted here: 1600 on a strip that starts
    // at 1000 becomes 300 at scale 2.
    return world.yeti.update(step.dt, strip.width / scale, ground, (fox.x - strip.left) / scale, fox_near,
                             (fire.x - strip.left) / scale, fire_near, world.fishing_spot, world.particles,
                             world.sound_cues);
}

void startle_fox(World& world, const YetiHits& hits) {
    const float scale = unit_scale(world);
    Fox& fox = world.fox;
    // The fox is in desktop px here, so lengths and speeds take the scale. Negative speeds go up.
    const float bubble_y = feet_on_line(world, fox.x, fox.y) - 36 * scale;
    if (hits.fox_hit) {
        fox.vy = -165 * scale;
        fox.state = FoxState::Dash;
        fox.state_time = 3.2f;
        fox.crouch_time = 0;
        add_bubble(world.bubbles, fox.x, bubble_y, 1.4f, BubbleIcon::Heart);
    }
    // If both hits come in one step, this jump speed replaces the one above, and both bubbles
    // appear.
    if (hits.fox_caught) {
        fox.vy = -115 * scale;
        add_bubble(world.bubbles, fox.x, bubble_y, 1.5f, BubbleIcon::Note);
    }
}

// He picks up a snowball that lies in his way and runs off with it.
void take_snowball(World& world) {
    Yeti& yeti = world.yeti;
    const float reach = 30 * unit_scale(world);
    const bool found = std::any_of(world.snowballs.begin(), world.snowballs.end(), [&](const Snowball& ball) {
        return ball.on_ground && is_loose(world, ball) && std::fabs(ball.x - yeti.x) < reach &&
               is_among_figures(world.strips, ball.x, ball.y);
    });
    if (!found) return;
    // Carrying something keeps `play_with_fox` from coming back here until his hands are empty
    // again.
    yeti.carry = YetiCarry::Carrot;
    yeti.mode = YetiMode::Dash;
    yeti.mode_left = 4.6f;
    yeti.facing = -yeti.facing;
    world.sound_cues.push_back(SoundCue::Pip);
}

void play_with_fox(World& world, size_t strip_number) {
    const float scale = unit_scale(world);
    Fox& fox = world.fox;
    const Yeti& yeti = world.yeti;
    // Fleeing and riding go before the game with the yeti.
    if (!yeti.active || nearest_strip(world, fox.x) != strip_number || fox.state == FoxState::Flee || fox.ride) return;
    // A fox with a height of its own plays only within 6 unit px of the ground, so not from up on
    // a window.
    if (fox.y > 0 && !(std::fabs(fox.y - ground_at(world, fox.x)) < 6 * scale)) return;
    const StripFrame strip = strip_frame(world, strip_number);
    const auto run = [&](float facing, float speed) {
        constexpr float corner = 50;  // it gets no nearer to the edge than 45
        // The room left to the edge ahead. At scale 1, a fox at 960 of 1000 that runs right has
        // 40, less than 50, so it stops, turns left and cowers.
        const float way = facing > 0 ? strip.left + strip.width - fox.x : fox.x - strip.left;
        const bool cornered = way < corner * scale;
        fox.state = cornered ? FoxState::Cower : FoxState::Dash;
        // Renewed in each step of the chase, so the state doesn't run out in between.
        fox.state_time = std::max(fox.state_time, 0.5f);
        fox.facing = cornered ? -facing : facing;
        fox.vx = cornered ? 0 : facing * speed * scale;
    };
    // Chased, the fox runs away from him; when he dashes, it runs after him.
    if (yeti.mode == YetiMode::Chase) run(yeti.x <= fox.x ? 1.0f : -1.0f, 208);
    if (yeti.mode == YetiMode::Dash) run(yeti.x >= fox.x ? 1.0f : -1.0f, 218);
    if (yeti.mode == YetiMode::Stroll && yeti.carry == YetiCarry::Nothing) take_snowball(world);
}

void throw_at_yeti(World& world, float dt, size_t strip_number) {
    constexpr size_t most_snowballs = 12;
    Yeti& yeti = world.yeti;
    const Penguin& leader = world.penguin_leader;
    if (!leader.active || !yeti.active || yeti.mode == YetiMode::Leave || yeti.hit_cooldown > 0) return;
    if (visitor_strip(world, VisitorStrip::Penguins) != strip_number) return;
    // The chance grows with the step, so about 0.55 throws a second come out at any step length:
    // 0.0165 for a step of 0.03 s.
    if (!(rng_unit() < 0.55f * dt) || yeti.snowballs.size() >= most_snowballs) return;

    const float scale = unit_scale(world);
    const float distance = yeti.x - leader.x;
    // Seconds in the air. At 160 unit px it is 0.5, which gives a sideways speed of 320 and an
    // upward one of 165.6 unit px per second. The limits keep near throws from being too quick and
    // far ones from hanging too long.
    const float flight = clamp_to(std::fabs(distance) / scale / 320, 0.35f, 0.95f);
    const float hand = ground_at(world, yeti.x) - 18 * scale;
    yeti.snowballs.push_back(
        {.x = leader.x, .y = hand, .vx = distance / flight, .vy = -331.2f * flight * scale, .at_fox = false});
}

// Neither ice ledges nor tops that nearer windows cover all along carry visitors.
std::vector<SurfaceSpan> windows_over(const World& world, const StripFrame& strip, const StepContext& step, float x) {
    // `x` is in desktop px, so callers ask before they build the visitor's frame.
    std::vector<SurfaceSpan> tops = tops_over(world, strip, step.window_tops, x);
    std::erase_if(tops, [](const SurfaceSpan& top) { return top.is_ice() || top.is_covered(); });
    return tops;
}

}  // namespace

void flee_from_snowplow(World& world) {
    Snowplow& plow = world.snowplow;
    if (!plow.active) return;
    const float scale = unit_scale(world);
    const size_t strip = visitor_strip(world, VisitorStrip::Snowplow);
    const float plow_y = feet_on_line(world, plow.x, plow.y);
    const float speed = plow.speed * (plow.rush_time > 0 ? 1.85f : 1.0f);
    const auto in_its_way = [&](float x, float y, float behind, float ahead) {
        // Positive ahead of the plow, whichever way it faces. Facing left at 1749, it has a
        // penguin at 1500 at 249.
        const float distance = (x - plow.x) * plow.facing;
        return distance > -behind * scale && distance < ahead * scale &&
               std::fabs(feet_on_line(world, x, y) - plow_y) < 34 * scale;
    };
    const auto honk = [&] {
        // The pause is shared by fox and penguins, so one honk serves both.
        if (plow.warned_time > 0) return;  // who is cornered flees again and again
        plow.warned_time = 6;
        plow.honk_time = 0.65f;
        world.sound_cues.push_back(SoundCue::Pip);
    };

    Fox& fox = world.fox;
    if (fox.is_free() && nearest_strip(world, fox.x) == strip && in_its_way(fox.x, fox.y, 25, 260)) {
        // The plow honks only when a flight begins, and `startle` need not lead to one, so the
        // state is compared before and after.
        const bool fled = fox.state == FoxState::Flee;
        // With 0 as its left edge the frame changes the scale but not the origin.
        const UnitFrame frame(world, fox, 0);
        fox.startle(plow.facing, speed, world.particles);
        if (!fled && fox.state == FoxState::Flee) honk();
    }
    Penguin& leader = world.penguin_leader;
    if (leader.active && !leader.held && visitor_strip(world, VisitorStrip::Penguins) == strip &&
        in_its_way(leader.x, leader.y, 20, 250)) {
        // Has to be asked before `flee_from_plow`, which sets `flee_time`.
        if (leader.flee_time <= 0) honk();
        const UnitFrame frame(world, leader, 0);
        leader.flee_from_plow(plow.facing, speed, world.particles);
    }
}

void step_penguins(World& world, const StepContext& step) {
    Penguin& leader = world.penguin_leader;
    // The leader may be gone already while chicks are still on their way.
    if (!leader.family_active()) return;
    const size_t strip_number = visitor_strip(world, VisitorStrip::Penguins);
    const StripFrame strip = strip_frame(world, strip_number);
    const float scale = unit_scale(world);
    // The pointer, the campfire and the tops are all handled in desktop px, so they come before
    // the frame.
    const Vec2 pointer = pointer_within_reach(world, step.pointer);
    pass_campfire(world, leader);

    const std::vector<SurfaceSpan> tops = windows_over(world, strip, step, leader.x);
    const UnitFrame frame(world, leader, strip.left);
    std::vector<WindowHandle> windows;
    // Needs the family in unit px, and fills `windows` for the snow below.
    const Span reach = family_reach(leader, windows);
    VisitorSnow snow(world, strip_number, strip.left, reach, windows);
    leader.update_family(step.dt, strip.width / scale, snow.ground(), snow.windows(), tops,
                         (pointer.x - strip.left) / scale, pointer.y / scale, world.particles);
}

void step_snowplow(World& world, const StepContext& step) {
    Snowplow& plow = world.snowplow;
    if (!plow.active) return;
    const size_t strip_number = visitor_strip(world, VisitorStrip::Snowplow);
    const StripFrame strip = strip_frame(world, strip_number);
    const float scale = unit_scale(world);
    const std::vector<SurfaceSpan> tops = windows_over(world, strip, step, plow.x);
    const UnitFrame frame(world, plow, strip.left);
    std::vector<WindowHandle> windows;
    if (plow.window) windows.push_back(*plow.window);
    // At other scales than 1 only snow within these 120 unit px on either side is copied, so the
    // plow can clear nothing beyond them.
    VisitorSnow snow(world, strip_number, strip.left, {plow.x - 120, plow.x + 120}, windows);
    plow.update(step.dt, strip.width / scale, snow.ground(), snow.windows(), tops, world.particles, world.sound_cues);
}

void step_train(World& world, const StepContext& step) {
    Train& train = world.train;
    // Puffs that are left drift on after the train has gone.
    if (!train.active && train.puffs.empty()) return;
    const size_t strip_number = visitor_strip(world, VisitorStrip::Train);
    const StripFrame strip = strip_frame(world, strip_number);
    const float scale = unit_scale(world);
    const UnitFrame frame(world, train, strip.left);
    // The train gets only the ground, so no window is copied.
    VisitorSnow snow(world, strip_number, strip.left, {train.x - 80, train.x + 80}, {});
    train.update(step.dt, strip.width / scale, strip.ground_y / scale, step.settings.wind_speed_px() / scale,
                 snow.ground(), world.particles, world.sound_cues);
}

void step_yeti(World& world, const StepContext& step) {
    const size_t strip = visitor_strip(world, VisitorStrip::Yeti);
    // Back from here the yeti is in desktop px again, as the steps below expect.
    const YetiHits hits = update_yeti(world, step, strip);
    // Hits on a fox that isn't free have no effect.
    if (world.fox.is_free()) {
        startle_fox(world, hits);
        play_with_fox(world, strip);
    }
    throw_at_yeti(world, step.dt, strip);
}
