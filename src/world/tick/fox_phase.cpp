/*
 * Moves the fox by one step and settles which plan leads it. A walk on or off the screen replaces
 * the fox's own update; otherwise that update runs first, and then a tree visit under way or,
 * failing that, the visit schedule has its turn. The walk and the tree visit are kept in fox_plans
 * between steps, and both give way when the fox is held or a scene claims it. The fox's own update
 * works in unit lengths from the left edge of its area, so its surroundings are converted before
 * the call and the snowballs converted back after it.
 */
#include "base/num.h"
#include "world/placement.h"
#include "world/queries.h"
#include "world/tick/tick.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>

namespace {

using enum FoxState;

// There, away, and what the fox's own update needs.

void show_or_hide(World& world, const TickContext& tick) {
    Fox& fox = world.fox;
    FoxVisitSchedule& schedule = world.fox_plans.schedule;
    // Switching the fox off drops its walk, tree visit and schedule, so that it starts afresh when
    // switched on again.
    if (!tick.settings.fox_on) {
        end_fox_tree_visit(world);
        fox.release();
        world.fox_plans.walk.reset();
        schedule = {};
        fox.present = false;
        return;
    }
    // Presence is set again in each step outside Away, so hiding the fox lasts only as long as the
    // schedule says Away.
    const bool away = schedule.state == FoxVisit::Away;
    if (away && fox.present) schedule.fox_back();  // somebody has called it in
    if (!away) fox.present = true;
}

void count_pets(World& world) {
    // Two thresholds keep one petting from counting twice: 0.4, 0.2, 0.4 counts once, while 0.4,
    // 0.03, 0.4 counts twice. An absent fox reads as 0, which ends the petting.
    const float petting = world.fox.present ? world.fox.petting : 0.0f;
    if (petting > 0.35f && !world.fox_plans.petted) {
        world.fox_plans.petted = true;
        add_saturating(world.fox_happy_count, 1);
    } else if (petting <= 0.05f) {
        world.fox_plans.petted = false;
    }
}

void snow_on_back(World& world, const TickContext& tick) {
    Fox& fox = world.fox;
    if (world.weather_effect != WeatherEffect::Snow) {
        fox.snow_cover = std::max(fox.snow_cover - tick.dt / 20.0f, 0.0f);  // melts
        return;
    }
    if (!fox.present || !(tick.settings.amount > 0)) return;
    const bool sits =
        fox.state == Idle || fox.state == LieAwake || fox.state == Sleep || fox.state == Beg || fox.state == Wash;
    // With an amount of 1, a bare back is covered in 80 seconds of sitting or 320 of moving about.
    // Amounts above 2 count as 2, so sitting takes at least 40.
    fox.snow_cover =
        std::min(fox.snow_cover + std::min(tick.settings.amount, 2.0f) / (sits ? 80.0f : 320.0f) * tick.dt, 1.0f);
}

// The snowballs as the fox sees them, until this ends.
class BallsInFoxFrame {
public:
    // The shift comes before the scaling, and the destructor undoes them in reverse order. With
    // left 1000 and scale 2, a ball at x 1100 becomes 50, then 100 and 1100 again. The scale must
    // not be zero.
    BallsInFoxFrame(std::vector<Snowball>& all, float from, float size) : balls(all), left(from), scale(size) {
        for (Snowball& ball : balls) {
            ball.x -= left;
            rescale(ball, 1.0f / scale);
        }
    }

    ~BallsInFoxFrame() {
        // This goes over the list as it is now, so a ball added during the fox's update is taken
        // out of its frame with the others.
        for (Snowball& ball : balls) {
            rescale(ball, scale);
            ball.x += left;
        }
    }

    BallsInFoxFrame(const BallsInFoxFrame&) = delete;
    BallsInFoxFrame& operator=(const BallsInFoxFrame&) = delete;

private:
    static void rescale(Snowball& ball, float k) {
        if (k == 1) return;
        for (float* length : {&ball.x, &ball.y, &ball.radius, &ball.vx, &ball.vy}) *length *= k;
    }

    // A reference, so the list must outlive this object.
    std::vector<Snowball>& balls;
    float left;
    float scale;
};

// Snow near the fox, in its frame.
Pile snow_near(const World& world, const Pile& pile, float left) {
    constexpr float half_width = 27.5f * Pile::column_width;  // a column lies right under it
    const float scale = unit_scale(world);
    // The copy is in unit lengths but still measured from the world's origin; the next line moves
    // it to the left edge of the fox's area. The fox itself must still be in world lengths here.
    Pile piece = pile_segment_copy(pile, world.fox.x / scale, half_width, scale);
    piece.x0 -= left / scale;
    return piece;
}

// The way along an ice ledge near the fox, as if snow had formed it.
Pile ice_near(const World& world, const IceLedge& ledge) {
    const float half_width = 100 * unit_scale(world);
    // Screen y grows downwards, so the lowest point has the largest y. Taking it as the base keeps
    // heights from going negative at the ledge's points.
    float lowest = ledge.y;
    for (const Vec2 point : ledge.points) lowest = std::max(lowest, point.y);
    Pile pile = Pile::new_ledge(world.fox.x - half_width, lowest, 2 * half_width, 0);
    for (size_t i = 0; i < pile.heights.size(); ++i) {
        // With the base at 500 and the ice surface at 480, the column is 20 high. Capacity equals
        // height, so the column counts as full.
        pile.heights[i] = pile.capacities[i] = lowest - ice_ledge_surface(ledge, pile.column_x(i));
    }
    return pile;
}

std::optional<uint32_t> update_fox(World& world, const TickContext& tick) {
    Fox& fox = world.fox;
    const float scale = unit_scale(world);
    // Beyond all strips the first one serves.
    const size_t strip = strip_under(world, fox.x).value_or(0);
    // A held fox gets the full width of the world, as it can be carried from one monitor to
    // another.
    const StripFrame area =
        fox.held ? StripFrame{0, world.world_width, world.ground_pile.top_y} : strip_frame(world, strip);
    const Pile* ground = strip_pile(world, strip);
    const Pile snow = snow_near(world, ground ? *ground : world.ground_pile, area.left);
    // On the window under it, or those that it may land on.
    std::unordered_map<WindowHandle, Pile> window_snow;
    for (const auto& [window, pile] : world.window_piles) {
        // Copying piles costs time, so a window is taken only if the fox rides it, or if the fox
        // is moving up or down without a ride and the pile has a column at its x.
        const bool below = !fox.ride && fox.vy != 0 && pile.column_at(fox.x);
        if (below || window == fox.ride) window_snow.emplace(window, snow_near(world, pile, area.left));
    }
    for (const IceLedge& ledge : world.ice_ledges) {
        // Ice ledges share the map with windows under their own ids. If an id were already there,
        // emplace would keep the first entry.
        const auto id = static_cast<WindowHandle>(ledge.id);
        if (id == fox.ride || fox.vy != 0) window_snow.emplace(id, snow_near(world, ice_near(world, ledge), area.left));
    }
    const std::vector<SurfaceSpan> windows = tops_over(world, area, tick.ledges, fox.x);
    const auto in_frame = [&](Vec2 point) { return Vec2{point.x - area.left, point.y} * (1.0f / scale); };
    std::optional<FoxPrey> prey;
    if (tick.featured_snowman) {
        const Vec2 head = in_frame({tick.featured_snowman->head_x, tick.featured_snowman->head_y});
        prey = FoxPrey{tick.featured_snowman->head_id, head.x, head.y};
    }
    // Snow, ledges and prey are worked out above, while the fox's position is still in world
    // lengths. Both guards last until the update has returned, so the callers see world lengths
    // again.
    const BallsInFoxFrame balls(world.snowballs, area.left, scale);
    const UnitFrame frame(world, fox, area.left);
    return fox.update(tick.dt, area.width / scale, snow, window_snow, windows, in_frame(tick.pointer), world.snowballs,
                      world.particles, prey);
}

void step_fox(World& world, const TickContext& tick) {
    const FoxState before = world.fox.state;
    // A returned id names the ball the fox has just set going; it is remembered for 2 seconds. The
    // call has to come before the new state is read below.
    if (const std::optional<uint32_t> ball = update_fox(world, tick)) {
        world.fox_ball.id = ball;
        world.fox_ball.time_left = 2;
        remember_stolen_head(world, *ball);
        world.sound_cues.push_back(SoundCue::Whoosh);
    }
    const FoxState after = world.fox.state;
    // Sounds belong to the change of state, so a slide lasting many steps whistles once.
    if (after == before) return;
    if (after == SlideOff) world.sound_cues.push_back(SoundCue::SlideWhistle);
    if (after == PullUp) world.sound_cues.push_back(SoundCue::Pip);
}

// Trees.

void bump_into_tree(World& world) {
    Fox& fox = world.fox;
    const float scale = unit_scale(world);
    // A fox moving fast up or down is jumping or falling and does not bump into trees.
    if (!fox.is_free() || (fox.state != Wander && fox.state != Dash) || !(std::fabs(fox.vy) < 4.0f * scale)) return;
    const std::vector<FestiveTree>& trees = world.festive_trees;
    const auto met = std::find_if(trees.begin(), trees.end(), [&](const FestiveTree& tree) {
        // The reach grows with the tree: at scale 1, a size of 1.5 gives 39 px to either side.
        return std::fabs(fox.x - tree.x) < 26.0f * tree.size * scale && std::fabs(fox.y - tree.y) < 24.0f * scale;
    });
    if (met == trees.end() || fox.puff_cooldown > 0) return;
    {
        // The frame lasts for this block only. Its left edge is 0, so the tree's x needs dividing
        // by the scale but no shift; the code after the block works in world lengths again.
        const UnitFrame frame(world, fox, 0);
        fox.hop_away(met->x / scale, world.particles);
    }
    world.sound_cues.push_back(SoundCue::Arpeggio);
    if (met->surface == SurfaceKind::Ground) {
        fox_knock_ornament(world, static_cast<size_t>(met - trees.begin()));
    }
}

bool stands_on_ground(const World& world) {
    const Fox& fox = world.fox;
    // A fox riding a window does not count, even if the window's top is level with the ground.
    return !fox.ride && std::fabs(fox.y - ground_at(world, fox.x)) <= 4.0f * unit_scale(world);
}

// Nothing keeps it from going where the program wants it.
bool is_at_leisure(const World& world) {
    const Fox& fox = world.fox;
    if (!fox.is_free() || fox.nose_ball || fox.balancing) return false;
    if (world.scene_director.claims_fox() || !stands_on_ground(world)) return false;
    // A leap, fall or climb has to run to its end, so these states count as busy whatever the
    // checks above say.
    switch (fox.state) {
        case Flee:
        case Leap:
        case Tossed:
        case Dangle:
        case Fall:
        case Land:
        case FlickSnow:
        case FoxState::Climb:
        case PullUp:
        case SlideOff:
            return false;
        default:
            return true;
    }
}

StripFrame strip_of(const World& world, float x) {
    return strip_frame(world, nearest_strip(world, x));
}

// The side on which there is more room behind the tree, for a run-up on the way back.
float far_side(const World& world, const FestiveTree& tree) {
    const float scale = unit_scale(world);
    const float run = 230.0f * scale;
    const float margin = 60.0f * scale;
    const StripFrame strip = strip_of(world, tree.x);
    const float room_left = tree.x - strip.left;
    const float room_right = strip.left + strip.width - tree.x;
    // At scale 1 the run is 230 and the margin 60. On a strip from 0 to 1000, a tree at 400 gives
    // 630, and one at 800 gives 570, as only 200 are left on its right. On a strip 300 wide with
    // the tree at 150 neither side has room, and the last line gives 240.
    if (room_right - margin > run && room_right > room_left) return tree.x + run;
    if (room_left - margin > run) return tree.x - run;
    return tree.x + std::max(std::min(run, room_right - margin), 80.0f * scale);
}

void start_tree_visit(World& world) {
    const Fox& fox = world.fox;
    const float scale = unit_scale(world);
    const FestiveTree* nearest = nullptr;
    for (const FestiveTree& tree : world.festive_trees) {
        const float distance = std::fabs(tree.x - fox.x);
        const bool in_place = tree.surface == SurfaceKind::Ground && !tree.dragging && !tree.removing;
        if (!in_place || !tree.has_topper || distance > 900.0f * scale) continue;
        // Of two trees equally far away the first in the list stays chosen.
        if (!nearest || distance < std::fabs(nearest->x - fox.x)) nearest = &tree;
    }
    if (!nearest) return;
    // The run-up starts on the fox's side: with the fox at 200 and a tree of size 1 at 600,
    // approach_x is 560 at scale 1. A fox exactly at the tree takes the left side.
    const float near_side = nearest->x >= fox.x ? -1.0f : 1.0f;
    world.fox_plans.tree_visit = FoxTreeVisit{.tree_id = nearest->id,
                                              .approach_x = nearest->x + 40.0f * nearest->size * scale * near_side,
                                              .far_x = far_side(world, *nearest)};
}

// The leap over a tree and back, which borrows its topper.
class TreeVisit {
public:
    // Made anew for each step, with the progress kept in fox_plans. A tree visit must exist, since
    // it is dereferenced here.
    TreeVisit(World& in, FestiveTree& over, float step)
        : world(in), fox(in.fox), tree(over), visit(*in.fox_plans.tree_visit), dt(step), scale(unit_scale(in)) {}

    void go_on() {
        // Seconds within the current stage, as enter() sets them back to 0. The limits below are
        // therefore per stage, not for the whole visit.
        visit.elapsed += dt;
        switch (visit.stage) {
            using enum FoxTreeStage;
            case WalkToTree:
                if (fox_advance_to_target(world, visit.approach_x, 66.6f, dt)) return crouch(Crouch);
                if (visit.elapsed > 40) end_fox_tree_visit(world);
                return;
            case Crouch:
                return wait_and_leap(LeapOver);
            case LeapOver:
                return fly(WalkOn, Land);
            case WalkOn:
                // For the first quarter of a second after landing the test stops at its left half,
                // so the fox is not moved at all.
                if (visit.elapsed < 0.25f || !fox_advance_to_target(world, visit.far_x, 99.9f, dt)) return;
                face_tree();
                return enter(Celebrate, Idle);
            case Celebrate:
                return celebrate();
            case WalkBack:
                if (fox_advance_to_target(world, visit.approach_x, 74, dt)) crouch(CrouchAgain);
                return;
            case CrouchAgain:
                return wait_and_leap(LeapBack);
            case LeapBack:
                return fly(Settle, Idle);
            case Settle:
                if (visit.elapsed >= 1.4f) end_fox_tree_visit(world);
                return;
        }
    }

private:
    void enter(FoxTreeStage stage, FoxState state) {
        visit.stage = stage;
        visit.elapsed = 0;
        // Set again at each stage, so that the fox stays led by this visit until it is released.
        fox.puppet = true;
        fox.state = state;
        fox.state_clock = 0;
    }

    void face_tree() { fox.facing = tree.x < fox.x ? -1.0f : 1.0f; }

    void crouch(FoxTreeStage stage) {
        face_tree();
        enter(stage, Stalk);
    }

    void wait_and_leap(FoxTreeStage next) {
        face_tree();
        if (visit.elapsed < 0.7f) return;
        const float gravity = fox_gravity * scale;
        // The top of the leap is 97 px for a tree of size 1 at scale 1. A very small tree would
        // give next to nothing or a negative height, so 20 is the least, which also keeps the
        // square root valid.
        const float height = std::max(127.0f * tree.size * scale - 30.0f * scale, 20.0f * scale);
        const float speed = std::sqrt(2.0f * gravity * height);
        enter(next, Leap);
        fox.y -= 1;
        fox.vy = -speed;
        // The flight up and down lasts 2 * speed / gravity, and in that time the fox covers twice
        // its distance to the tree. Starting 40 px left of it, it comes down about 40 px right of
        // it. The minimum of 0.1 seconds prevents dividing by almost nothing.
        fox.vx = 2.0f * (tree.x - fox.x) / std::max(2.0f * speed / gravity, 0.1f);
        world.sound_cues.push_back(SoundCue::Whoosh);
    }

    bool landed() const { return fox.vy == 0 && fox.y >= ground_at(world, fox.x) - 1.5f * scale; }

    // On its way down it takes the topper, or puts it back.
    void fly(FoxTreeStage next, FoxState state) {
        const bool takes = visit.stage == FoxTreeStage::LeapOver;
        // From the top of the leap onwards vy is no longer negative. The comparison with carrying
        // makes the exchange happen once per flight, since the two are equal afterwards.
        if (fox.vy >= 0 && visit.carrying != takes) {
            visit.carrying = takes;
            tree.has_topper = !takes;
            if (!takes) tree.topper_pop = 0.2f;
            tree.jiggle = 0.6f;
            world.sound_cues.push_back(SoundCue::Arpeggio);
        }
        // Landing is ignored for the first 0.15 seconds, so the take-off is not mistaken for it. A
        // fox that has not landed after 4 seconds gives up the visit.
        if (visit.elapsed > 0.15f && landed()) return enter(next, state);
        if (visit.elapsed > 4) end_fox_tree_visit(world);
    }

    void celebrate() {
        constexpr float bouncing_from = 1.76f;
        const bool bounces = visit.elapsed >= bouncing_from;
        // The state is set directly, as enter() would restart the stage's clock. The fox sits
        // still until 1.76 seconds and then bounces until 3.2.
        fox.state = bounces ? Bounce : Idle;
        fox.leg_phase = wrap_phase(fox.leg_phase + (bounces ? 18.0f : 0.0f) * dt);
        fox.body_phase = wrap_phase(fox.body_phase + 9.0f * dt);
        if (visit.elapsed >= 3.2f) enter(FoxTreeStage::WalkBack, Wander);
    }

    World& world;
    Fox& fox;
    FestiveTree& tree;
    FoxTreeVisit& visit;
    float dt;
    float scale;
};

void visit_tree(World& world, const TickContext& tick) {
    const Fox& fox = world.fox;
    std::vector<FestiveTree>& trees = world.festive_trees;
    // The tree is looked up by id in each step, because adding or removing trees can move the
    // others within the vector.
    const auto tree = std::find_if(trees.begin(), trees.end(), [&](const FestiveTree& one) {
        return one.id == world.fox_plans.tree_visit->tree_id && !one.dragging && !one.removing;
    });
    if (tree == trees.end() || fox.held || fox.scene_busy || !fox.present || world.scene_director.claims_fox()) {
        end_fox_tree_visit(world);
        return;
    }
    TreeVisit(world, *tree, tick.dt).go_on();
}

// Off the screen and back.

constexpr float visit_speed = 64;

void end_walk(World& world, const TickContext& tick) {
    FoxVisitSchedule& schedule = world.fox_plans.schedule;
    world.fox_plans.walk.reset();
    world.fox.release();
    // The same walk serves both directions, and the schedule's state tells whether the fox has
    // just left or arrived.
    if (schedule.state == FoxVisit::Leaving) {
        schedule.fox_left(tick.settings.fox_visit_mins);
        world.fox.present = false;
    } else {
        schedule.fox_back();
    }
}

// Somebody else has taken it: it stays.
void drop_walk(World& world) {
    world.fox_plans.walk.reset();
    // A scene that has the fox keeps its hold on it.
    if (!world.fox.scene_busy) world.fox.release();
    world.fox_plans.schedule.fox_back();
}

void go_on_walking(World& world, const TickContext& tick) {
    Fox& fox = world.fox;
    // The fox's own update is skipped during a walk, so its clocks have to be advanced here.
    fox.run_clocks(tick.dt);
    if (fox.held || fox.scene_busy || !fox.present || world.scene_director.claims_fox()) {
        drop_walk(world);
    } else if (fox_advance_to_target(world, *world.fox_plans.walk, visit_speed, tick.dt)) {
        end_walk(world, tick);
    }
}

// Whether another monitor lies there, and not above or below that one.
bool goes_on(const World& world, const MonitorStrip& strip, float x) {
    // Stacked monitors do not count, because the fox cannot walk from one to the other.
    const std::optional<size_t> next = strip_under(world, x);
    return next && !are_stacked(strip, world.strips[*next]);
}

// Where it goes off the screen: the nearest end of a monitor beside which there is no other.
void walk_off(World& world) {
    const float x = world.fox.x;
    const float beyond = 70.0f * unit_scale(world);
    const MonitorStrip& home = world.strips[nearest_strip(world, x)];
    // With monitors from 0 to 1000 and 1000 to 1920 at scale 1, the ends at 1070 and 930 lie on
    // the neighbour and drop out, leaving -70 and 1990. A fox at 800 goes to -70, which is 870
    // away against 1190. The search relies on there being no walk yet when it starts.
    for (const MonitorStrip& strip : world.strips) {
        if (&strip != &home && are_stacked(strip, home)) continue;
        for (const float end : {strip.x0 - beyond, strip.x1 + beyond}) {
            if (goes_on(world, strip, end)) continue;
            if (!world.fox_plans.walk || std::fabs(end - x) < std::fabs(*world.fox_plans.walk - x))
                world.fox_plans.walk = end;
        }
    }
}

void walk_on(World& world) {
    Fox& fox = world.fox;
    const MonitorStrip& open = world.strips[first_open_strip(world)];
    const size_t home = nearest_strip(world, (open.x0 + open.x1) / 2);  // of those one above the other, where it lives
    const MonitorStrip& strip = world.strips[home];
    const float scale = unit_scale(world);
    const float outside = 60.0f * scale;
    const uint32_t seed = (world.fox_plans.tree_counter + static_cast<uint32_t>(world.festive_trees.size())) ^ 0x5A5Au;
    // The side follows from the counter and the number of trees, so equal values give the same
    // side. If another monitor adjoins there, the fox takes the other side.
    bool from_left = fox_chance(seed * 0x9E3779B9u) < 0.5f;
    if (goes_on(world, strip, from_left ? strip.x0 - outside : strip.x1 + outside)) from_left = !from_left;
    fox.present = true;
    fox.release();
    fox.puppet = true;
    fox.ride.reset();
    fox.x = from_left ? strip.x0 - outside : strip.x1 + outside;
    // The starting x lies outside the strip, so the ground height is asked of the home strip by
    // its index.
    fox.y = ground_on(world, home, fox.x);
    fox.facing = from_left ? 1.0f : -1.0f;
    // On a strip from 0 to 1000 at scale 1, the fox walks from -60 to 150, or from 1060 to 850.
    world.fox_plans.walk = from_left ? strip.x0 + 150.0f * scale : strip.x1 - 150.0f * scale;
}

void think_of_a_tree(World& world, const TickContext& tick) {
    if (!world.fox.present) return;
    world.fox_plans.tree_timer -= tick.dt;
    if (world.fox_plans.tree_timer > 0) return;
    ++world.fox_plans.tree_counter;
    // The timer starts again even if no visit follows, so a fox that is busy now waits a whole new
    // period of at least 420 seconds.
    world.fox_plans.tree_timer = 420.0f + 420.0f * fox_chance(1183413032u - world.fox_plans.tree_counter * 626627285u);
    if (!tick.reduced_motion && is_at_leisure(world)) start_tree_visit(world);
}

void come_and_go(World& world, const TickContext& tick) {
    FoxVisitSchedule& schedule = world.fox_plans.schedule;
    // An absent fox is not reported as busy, so its state cannot delay its return.
    const bool busy = schedule.state != FoxVisit::Away && !is_at_leisure(world);
    // A tree visit is considered only in steps in which the schedule asks for nothing.
    switch (schedule.tick(tick.dt, tick.settings.fox_visit_mins, busy)) {
        case FoxCall::Leave:
            return walk_off(world);
        case FoxCall::Return:
            return walk_on(world);
        case FoxCall::Nothing:
            return think_of_a_tree(world, tick);
    }
}

}  // namespace

void fox_phase(World& world, TickContext& tick) {
    fairy_light_anchors(world, tick.ledges);
    show_or_hide(world, tick);
    count_pets(world);
    // Scale and music are set before the fox's update, which runs further down in the same step.
    world.fox.scale = unit_scale(world);
    world.fox.music_pulse = tick.settings.music_sync ? std::min(1.15f * world.music_level, 1.0f) : 0.0f;
    snow_on_back(world, tick);
    // During a tree visit the update still runs: the visit gives the fox its leaping speed but
    // does not move it through the air itself.
    if (!world.fox_plans.walk) step_fox(world, tick);
    bump_into_tree(world);
    if (!tick.settings.fox_on) return;
    // The order matters: a walk under way keeps tree visits and new schedule calls from starting,
    // and a tree visit in turn holds up the schedule's clock.
    if (world.fox_plans.walk) return go_on_walking(world, tick);
    if (world.fox_plans.tree_visit) return visit_tree(world, tick);
    come_and_go(world, tick);
}
