/*
 * Keeps the snow on icons, windows and the ground in step with the desktop. icon_phase polls the
 * icons on timers of its own. window_pass takes the current windows and, if they changed, drops
 * the snow of closed ones, follows new, resized and moved ones, and blocks pile columns that
 * nearer windows cover. follow_moved_windows shifts piles between passes and clears covers_known,
 * so that the next pass does the full work. Window lists run from nearest to farthest, and the
 * covering code depends on that order.
 */
#include "base/num.h"
#include "base/random.h"
#include "platform/desktop.h"
#include "world/queries.h"
#include "world/tick/tick.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr size_t most_remembered = 12;
constexpr double remembered_time = 600;  // s that the snow of a closed window is kept
constexpr double falling_time = 0.35;    // s before shed snow may land where it came from

void shed_flake(World& world, Vec2 at, Vec2 speed, WindowHandle window) {
    // When the particle list is full the flake is silently left out, so callers can shed without a
    // check of their own.
    if (world.particles.size() >= most_particles) return;
    Particle flake = make_burst_particle(at.x, at.y, speed.x, speed.y, static_cast<int64_t>(window),
                                         world.world_time + falling_time);
    flake.passes_windows = true;  // another window may stand behind it
    world.particles.push_back(flake);
}

// Desktop icons.

float icon_band_width(const std::optional<IconGrid>& grid) {
    // Estimates how wide the icons' columns are, filling them from top to bottom. 45 icons spaced
    // 100 by 100 in a view 1000 high make 10 rows and 5 columns; at dpi 144 the scale is 1.5, so
    // the width is 500 / 1.5 = 333.
    constexpr float usual = 240.0f;
    if (!grid) return usual;
    // A grid that is hidden or empty gives 0, below the usual lower bound; an unknown grid gives
    // the usual width.
    if (!grid->visible || grid->count <= 0) return 0.0f;
    const auto height = static_cast<float>(std::max(grid->view_height, 1));
    const float row_height = clamp_to(static_cast<float>(grid->spacing_y), 48.0f, 200.0f);
    const float rows = std::max(std::floor(height / row_height), 1.0f);
    const float columns = std::max(std::ceil(static_cast<float>(grid->count) / rows), 1.0f);
    const float scale = grid->dpi == 0 ? 1.0f : std::max(static_cast<float>(grid->dpi) / 96.0f, 0.5f);
    return clamp_to(clamp_to(static_cast<float>(grid->spacing_x), 60.0f, 180.0f) * columns / scale, usual, 640.0f);
}

// The snow of an icon that has gone.
void drop_icon_snow(World& world, const Pile& pile) {
    // Columns above 0.35 px give one particle, and those with an even index a snowball fragment
    // too. Both lists have their own limit, so one can be full while the other still grows.
    if (pile.snow() <= 0.5f) return;
    for (size_t i = 0; i < pile.heights.size(); ++i) {
        const float height = pile.heights[i];
        if (height <= 0.35f) continue;
        const float x = pile.column_x(i);
        const float y = pile.top_y - height / 2.0f;
        if (world.particles.size() < most_particles) {
            Particle flake =
                make_burst_particle(x + rng_between(-1.5f, 1.5f), y, rng_between(-42, 42), -rng_between(12, 44),
                                    source_icon_snow, world.world_time + falling_time);
            flake.size = rng_between(1.6f, 3.0f);
            world.particles.push_back(flake);
        }
        if (i % 2 == 0 && world.snowball_fragments.size() < most_fragments) {
            world.snowball_fragments.push_back({x, y, rng_between(-34, 34), -rng_between(16, 46),
                                                rng_between(1.6f, 3.0f), 0.88f, 0.0f, rng_between(0.28f, 0.52f)});
        }
    }
}

// Compares place and size with 2 px of slack, so that an icon which shifts slightly keeps its
// snow.
bool same_icon(const Rect& a, const Rect& b) {
    constexpr float slack = 2.0f;
    const auto near = [](float u, float v) { return std::fabs(u - v) <= slack; };
    return near(a.x0, b.x0) && near(a.y0, b.y0) && near(std::max(a.x1 - a.x0, 0.0f), std::max(b.x1 - b.x0, 0.0f)) &&
           near(std::max(a.y1 - a.y0, 0.0f), std::max(b.y1 - b.y0, 0.0f));
}

void read_icons(World& world) {
    std::vector<Rect> rects = read_desktop_icon_rects();
    // An unchanged list leaves the caps and their snow untouched.
    if (rects == world.icon_rects) return;
    world.icon_rects = std::move(rects);

    std::vector<IconCap> old = std::move(world.icon_caps);
    // Marks the old caps that have found their icon. Without it two icons in nearly the same place
    // could both claim one cap, the second after its content was moved away.
    std::vector<uint8_t> taken(old.size());
    world.icon_caps.clear();
    world.icon_caps.reserve(world.icon_rects.size());
    for (const Rect& rect : world.icon_rects) {
        size_t i = 0;
        while (i < old.size() && (taken[i] || !same_icon(old[i].rect, rect))) ++i;
        if (i == old.size()) {
            world.icon_caps.emplace_back(rect);
        } else {
            taken[i] = 1;
            // The cap moves over with its own rect instead of the new one, so later comparisons
            // start from there and small shifts can add up beyond the slack.
            world.icon_caps.push_back(std::move(old[i]));
        }
    }
    for (size_t i = 0; i < old.size(); ++i) {
        // Only caps that no icon claimed lose their snow; the claimed ones have been moved from
        // and must not be read.
        if (!taken[i]) drop_icon_snow(world, old[i].cap_pile);
    }
    update_icon_cap_blocking(world);
}

// Windows.

// Until the monitors are known, the one ground line follows the taskbar.
void follow_taskbar(World& world, const TickContext& tick) {
    if (world.layout_applied) return;
    const bool on_taskbar = tick.taskbar_present;
    const float line = on_taskbar && std::isfinite(tick.taskbar_top)
                           ? clamp_to(tick.taskbar_top, 0.0f, world.world_height)
                           : world.world_height;
    // Building a new pile discards the old one's snow, so a shift of up to 1 px is ignored unless
    // the taskbar itself came or went.
    if (std::fabs(line - world.ground_pile.top_y) <= 1.0f && on_taskbar == world.first_pile_is_taskbar) return;

    world.first_pile_is_taskbar = on_taskbar;
    // Needs at least one strip, even before the monitors are known.
    MonitorStrip& strip = world.strips.front();
    strip.ground = line;
    strip.has_taskbar = on_taskbar;
    const float width = std::max(strip.x1 - strip.x0, 1.0f);
    const bool snows = world.weather_effect == WeatherEffect::Snow;
    world.ground_pile =
        on_taskbar ? Pile::new_taskbar(strip.x0, line, width) : Pile::new_ground(strip.x0, line, width, snows);
}

void remember_snow(World& world, WindowHandle window, const Pile& pile) {
    forget_snow(world, window, world.world_time);
    // New entries go to the back, so the first is the oldest and makes room.
    if (world.remembered_snow.size() >= most_remembered) {
        world.remembered_snow.erase(world.remembered_snow.begin());
    }
    world.remembered_snow.push_back({window, pile.width, world.world_time + remembered_time, pile.heights});
}

// Of so many flakes; there may be many particles already.
float share_that_falls(const World& world, float flakes) {
    // Scales a fall down to the room below 1200 particles. With 1000 present and 400 flakes
    // wanted, the room is 200 and the share 0.5. At least 16 flakes are allowed for, so that a
    // crowded screen still shows something fall.
    const float room = std::max(1200.0f - static_cast<float>(world.particles.size()), 16.0f);
    return std::min(1.0f, room / std::max(flakes, 1.0f));
}

// All the snow of a closed window falls.
void drop_window_snow(World& world, WindowHandle window, const Pile& pile, float sum) {
    // The share is worked out once from the whole sum, then applied column by column, so the snow
    // thins out evenly instead of stopping part of the way along the window.
    constexpr float snow_per_flake = 3.5f;
    const float share = share_that_falls(world, sum / snow_per_flake);
    for (size_t i = 0; i < pile.heights.size(); ++i) {
        const float height = pile.heights[i];
        if (height <= 0.6f) continue;
        const float wanted = height / snow_per_flake * share;
        int count = to_whole<int>(std::floor(wanted));
        // The fraction becomes a chance: 12 px at full share make 3.43 flakes, so 3 and in 43 % of
        // cases a fourth. Plain rounding down would lose low columns entirely.
        if (rng_unit() < wanted - std::floor(wanted)) ++count;
        for (; count > 0; --count) {
            const Vec2 at{pile.column_x(i) + rng_between(-1.5f, 1.5f), pile.top_y - rng_unit() * height};
            shed_flake(world, at, {rng_between(-28, 28), rng_between(-12, 28)}, window);
        }
    }
}

void throw_off_snowballs(World& world, WindowHandle window) {
    for (Snowball& ball : world.snowballs) {
        // Balls lying on this window lose their support and are thrown slightly upwards; those on
        // other surfaces stay.
        if (ball.surface != SurfaceKind::WindowTop || ball.window != window) continue;
        launch_snowball(ball, rng_between(-24, 24), -rng_between(12, 42));
    }
}

void drop_gone_windows(World& world, const Settings& settings) {
    // Handles are collected first, since taking entries out of the map while walking through it
    // would invalidate the iterator. seen_windows must already hold the current windows.
    std::vector<WindowHandle> gone;
    for (const auto& [window, pile] : world.window_piles) {
        if (!world.seen_windows.contains(window)) gone.push_back(window);
    }
    for (const WindowHandle window : gone) {
        const Pile pile = std::move(world.window_piles.extract(window).mapped());
        const float sum = pile.snow();
        // The snow is remembered and falls as well: what comes back later is a copy of the
        // heights, not these flakes.
        if (sum > 20.0f) remember_snow(world, window, pile);
        throw_off_snowballs(world, window);
        if (sum > 0.5f) drop_window_snow(world, window, pile, sum);
        // The last rect is what still tells where the closed window was. Its lower edge places the
        // icicles, its upper edge the leaves.
        if (const auto last = world.window_last_rects.extract(window)) {
            const Rect& rect = last.mapped();
            remove_window_icicles(world.icicle_field, window, rect.x0, rect.y1);
            drop_window_leaves(world, window, rect.x0, rect.y0, 0.0f, 0.0f, settings);
        }
        world.window_spots.erase(window);
    }
}

void resize_window_snow(World& world, const WindowRect& window) {
    const float width = window.right - window.left;
    if (const auto found = world.window_piles.find(window.handle); found != world.window_piles.end()) {
        const std::vector<ShedSnow> pieces = found->second.shed_outside(window.left, window.top, width);
        const auto flakes_of = [](const ShedSnow& piece) { return std::max(std::ceil(piece.height / 1.6f), 2.0f); };
        // The total is needed before the first flake is shed, because the share depends on it. A
        // piece counts as one flake per 1.6 px, but at least two.
        float flakes = 0;
        for (const ShedSnow& piece : pieces) flakes += flakes_of(piece);
        const float share = share_that_falls(world, flakes);
        for (const ShedSnow& piece : pieces) {
            // Pieces left of the new left edge fly left, the others right.
            const float direction = piece.x < window.left ? -1.0f : 1.0f;
            // Adding a random part before rounding down keeps the average: 5 flakes at a share of
            // 0.5 give 2 or 3 equally often.
            const int count = to_whole<int>(std::floor(flakes_of(piece) * share + rng_unit()));
            for (int k = 0; k < count; ++k) {
                // Later flakes of a piece get up to 45 px/s more downward speed, which draws the
                // piece out instead of dropping it as a clump.
                const float later = 45.0f * static_cast<float>(k) / static_cast<float>(count);
                shed_flake(world, {piece.x + rng_between(-2, 2), piece.y - rng_unit() * piece.height},
                           {direction * rng_between(28, 75) + rng_between(-14, 14), later + rng_between(40, 160)},
                           window.handle);
            }
        }
    }
    if (const auto row = world.icicle_field.rows.find(window.handle); row != world.icicle_field.rows.end()) {
        // Icicle positions count from the window's left edge. One icicle beyond 8 px before the
        // new right edge is enough to shake the row.
        const auto beyond = [&](const Icicle& icicle) { return icicle.x > width - 8.0f; };
        if (std::any_of(row->second.begin(), row->second.end(), beyond)) {
            shake_icicles(world.icicle_field, window.handle, window.left, window.bottom, 0.0f, 20.0f, width);
        }
    }
    if (const auto leaves = world.window_leaves.find(window.handle); leaves != world.window_leaves.end()) {
        keep_leaves_on_window(leaves->second, width);
    }
    if (const auto spots = world.window_spots.find(window.handle); spots != world.window_spots.end()) {
        std::erase_if(spots->second, [width](const WindowSpot& spot) { return spot.x > width; });
    }
}

// Light loss during a gentle drag. A column above 2 px has a 7 % chance per call to lose 14 % of
// its height, at most 2.4 px: 10 px lose 1.4, 20 px lose 2.4. Piles of five columns or fewer are
// left alone.
void crumble(World& world, Pile& pile, const WindowRect& window, float vx) {
    if (pile.heights.size() <= 5) return;
    for (size_t i = 0; i < pile.heights.size(); ++i) {
        float& height = pile.heights[i];
        if (height <= 2.0f || rng_unit() >= 0.07f) continue;
        height -= std::min(0.14f * height, 2.4f);
        pile.unsettled = true;
        const float carried = clamp_to(0.16f * vx, -75.0f, 75.0f);
        // The place comes from the window, not from the pile, which still has its old position
        // until keep_on_window runs.
        shed_flake(world, {window.left + Pile::column_width * (static_cast<float>(i) + 0.5f), window.top - height},
                   {rng_between(-16, 16) + carried, rng_between(8, 38)}, window.handle);
    }
}

enum class Drag { Gentle, Medium, Hard };

// Sorts a speed in px/s by its square and by each axis, with lower limits for up and down. 250
// across and 150 down pass neither axis limit of a hard drag, but their squares add up to 85000,
// so it is hard.
Drag drag_of(Vec2 speed) {
    const float square = speed.x * speed.x + speed.y * speed.y;
    if (square > 75000.0f || std::fabs(speed.x) > 320.0f || std::fabs(speed.y) > 240.0f) return Drag::Hard;
    if (square > 14000.0f || std::fabs(speed.x) > 110.0f || std::fabs(speed.y) > 90.0f) return Drag::Medium;
    return Drag::Gentle;
}

// The snow and the balls that lie in it.
void keep_on_window(World& world, Pile& pile, const WindowRect& window) {
    // The way has to be taken before the pile is moved. If the pile is already in place it is zero
    // and the balls stay put, so calling this again for the same position changes nothing.
    const Vec2 way{window.left - pile.x0, window.top - pile.top_y};
    pile.x0 = window.left;
    pile.top_y = window.top;
    for (Snowball& ball : world.snowballs) {
        if (ball.surface != SurfaceKind::WindowTop || ball.window != window.handle) continue;
        ball.x += way.x;
        ball.y += way.y;
    }
}

void carry_window_snow(World& world, const WindowRect& window, const Rect& last, const Settings& settings) {
    const Vec2 moved{window.left - last.x0, window.top - last.y0};
    // The lower bound of 16 ms keeps a very short pass time from turning a small move into a huge
    // speed.
    const Vec2 speed = moved * (1.0f / std::max(world.window_pass_time, 0.016f));
    const Drag drag = drag_of(speed);
    if (const auto found = world.window_piles.find(window.handle); found != world.window_piles.end()) {
        Pile& pile = found->second;
        const float pace = std::hypot(speed.x, speed.y);
        if (drag == Drag::Gentle) {
            crumble(world, pile, window, speed.x);
        } else {
            // In a hard drag the share stays at 0.55 up to a pace of 1100, then grows with it:
            // 1400 gives 0.7, and from 1900 on it is 0.95.
            const float share =
                drag == Drag::Hard ? clamp_to(pace / 2000.0f, 0.55f, 0.95f) : clamp_to(pace / 1500.0f, 0.25f, 0.5f);
            kick_window_snowballs(world, pile, window.handle, share, speed.x, speed.y);
        }
        // Comes after the loss of snow and applies to every kind of drag, so what is left rides
        // along.
        keep_on_window(world, pile, window);
    }
    if (drag == Drag::Hard || (drag == Drag::Medium && rng_unit() < 0.45f)) {
        shake_icicles(world.icicle_field, window.handle, window.left, window.bottom, 0.4f * speed.x, 0.4f * speed.y,
                      window.right - window.left);
        drop_window_leaves(world, window.handle, window.left, window.top, speed.x, speed.y, settings);
    }
    // Resting drops don't survive a move, however gentle.
    world.window_spots.erase(window.handle);
}

// A window that opens again soon gets most of its snow back.
void restore_snow(World& world, WindowHandle window, Pile& pile) {
    // The entry must be for the same handle, not yet expired, and of nearly the same width,
    // because heights are copied column by column without stretching.
    const auto kept =
        std::find_if(world.remembered_snow.begin(), world.remembered_snow.end(), [&](const RememberedSnow& entry) {
            return entry.handle == window && entry.expiry > world.world_time &&
                   std::fabs(entry.width - pile.width) < 2.0f;
        });
    if (kept == world.remembered_snow.end()) return;
    const size_t count = std::min(pile.heights.size(), kept->heights.size());
    // A column of 10 px comes back as 9, or less if its capacity is lower.
    for (size_t i = 0; i < count; ++i) pile.heights[i] = std::min(0.9f * kept->heights[i], pile.capacities[i]);
    pile.unsettled = true;
    // An entry is used up once restored, so it can't return a second time.
    world.remembered_snow.erase(kept);
}

// Compares a window with the rect stored for it and picks one reaction. A changed width goes
// before a changed place: dragging the left edge alters both, and is handled as a resize, without
// the losses of a drag.
void follow_window(World& world, const WindowRect& window, const Settings& settings) {
    const float width = window.right - window.left;
    const Rect rect{window.left, window.top, window.right, window.bottom};
    const auto [entry, is_new] = world.window_last_rects.try_emplace(window.handle, rect);
    const Rect last = entry->second;
    if (is_new) {
        Pile pile = Pile::new_window(window.left, window.top, width, window_pile_seed(window.handle));
        pile.set_depth_scale(world.ground_pile.depth_scale);
        restore_snow(world, window.handle, pile);
        world.window_piles.insert_or_assign(window.handle, std::move(pile));
    } else if (std::fabs(width - (last.x1 - last.x0)) > 0.5f) {
        resize_window_snow(world, window);
    } else if (std::fabs(window.left - last.x0) > 0.4f || std::fabs(window.top - last.y0) > 0.4f) {
        carry_window_snow(world, window, last, settings);
    } else {
        // Two steps of 0.3 px make 0.6 and pass the limit of 0.4, because the first left the
        // stored place alone. The lower edge has to be current, as icicles of a closed window fall
        // from there.
        entry->second.y1 = rect.y1;  // the rest stays, so that many tiny steps count as well
        return;
    }
    entry->second = rect;
}

// Whether a window's upper or lower edge is that of a monitor: snow and ice there would lie on the next one.
bool is_at_edge(const World& world, const WindowRect& window, float WindowRect::*edge, float MonitorStrip::*end) {
    return std::ranges::any_of(world.strips, [&](const MonitorStrip& strip) {
        // The window must overlap the monitor's width; one that merely touches its side doesn't
        // count. The edges match within less than 1 px.
        return window.left < strip.x1 && window.right > strip.x0 && std::fabs(window.*edge - strip.*end) < 1;
    });
}

void grow_icicles(World& world, const Settings& settings) {
    if (!settings.pile_on_windows || !settings.icicles || world.weather_effect != WeatherEffect::Snow) return;
    for (const WindowRect& window : world.windows) {
        // A window whose lower edge moves onto a monitor's edge loses the row it had, not just
        // further growth.
        if (is_at_edge(world, window, &WindowRect::bottom, &MonitorStrip::y1)) {
            world.icicle_field.rows.erase(window.handle);
        } else {
            grow_icicle_row(world.icicle_field, window.handle, window.right - window.left);
        }
    }
}

// The parts of a line across the screen that windows hide, those that touch as one.
std::vector<Span> hidden_parts(std::span<const WindowRect> windows, float y) {
    std::vector<Span> parts;
    for (const WindowRect& window : windows) {
        if (y >= window.top && y < window.bottom) parts.push_back({window.left, window.right});
    }
    // Sorting by the left edge lets the loop compare a part with the last merged one alone. 0 to
    // 100, 50 to 150 and 200 to 300 become 0 to 150 and 200 to 300.
    std::ranges::sort(parts, {}, &Span::x0);
    size_t count = 0;
    for (const Span& part : parts) {
        if (count > 0 && part.x0 <= parts[count - 1].x1) {
            parts[count - 1].x1 = std::max(parts[count - 1].x1, part.x1);
        } else {
            // Merged parts are written over the front of the same vector. The write position can't
            // pass the one being read, so no unread part is lost.
            parts[count++] = part;
        }
    }
    parts.resize(count);
    return parts;
}

bool within(const std::vector<Span>& parts, float x) {
    // The right edge is excluded, so a column exactly there counts as free.
    return std::any_of(parts.begin(), parts.end(), [x](const Span& part) { return x >= part.x0 && x < part.x1; });
}

// Snow doesn't stay where a nearer window covers it.
void cover_window_snow(World& world, const Rect& outer) {
    const std::span<const WindowRect> visible = world.visible_windows;
    // Counts the visible windows passed so far. The visible list has the same order as the full
    // one, so its first entries are those in front of the current window.
    size_t nearer = 0;
    for (const WindowRect& rect : world.windows) {
        // Taken before the count goes up, so that a window isn't among those that hide its own
        // snow.
        const std::span<const WindowRect> in_front = visible.first(nearer);
        if (nearer < visible.size() && visible[nearer] == rect) ++nearer;
        const WindowHandle window = rect.handle;
        const auto found = world.window_piles.find(window);
        if (found == world.window_piles.end()) continue;
        Pile& pile = found->second;
        // Tested 1 px above the window's top, where its snow lies.
        const float y = pile.top_y - 1.0f;
        const std::vector<Span> hidden = hidden_parts(in_front, y);
        // Snow at the top of the area or of a monitor would have no room above the window, so the
        // whole pile is blocked.
        const bool at_top = y < outer.y0 || is_at_edge(world, rect, &WindowRect::top, &MonitorStrip::y0);
        for (size_t i = 0; i < pile.heights.size(); ++i) {
            const float x = pile.column_x(i);
            const bool blocked = at_top || x < outer.x0 || x > outer.x1 || within(hidden, x);
            // Work is done only where the state changes, so a column that stays covered sheds its
            // snow once.
            if (blocked == (pile.blocked[i] != 0)) continue;
            pile.blocked[i] = blocked;
            pile.unsettled = true;
            const float height = pile.heights[i];
            // A column that becomes free starts without snow; what lay there fell when it was
            // covered.
            if (!blocked) continue;
            pile.heights[i] = 0.0f;
            if (height <= 0.6f) continue;
            // One flake per 4 px, from 1 to 3: a column of 10 px sheds 2, one of 12 px or more
            // sheds 3.
            const int count = std::clamp(to_whole<int>(std::floor(height / 4.0f)), 1, 3);
            for (int n = 0; n < count; ++n) {
                shed_flake(world, {x + rng_between(-4, 4), pile.top_y - height / 2.0f},
                           {rng_between(-24, 24), rng_between(8, 42)}, window);
            }
        }
    }
}

// Beside a window that stands on the ground it slopes, so that nobody jumps up there.
void slope_beside_windows(Pile& pile) {
    // The limit is 0 at a blocked column and rises from there. With a ceiling of 20 the next
    // columns may be 1, 1.96 and 2.89 px high. Starting at the ceiling leaves snow far from
    // windows as it is.
    float most = pile.ceiling;
    const auto lower = [&](size_t i) {
        // By at most 1 px: steeper snow slides on. It gets flatter towards the top.
        most = pile.blocked[i] ? 0 : most + 1 - most / (1.4f * pile.ceiling);
        pile.heights[i] = std::min(pile.heights[i], most);
    };
    // One pass limits the snow to the right of windows, the other that to the left. A column keeps
    // the lower of both limits.
    for (size_t i = 0; i < pile.heights.size(); ++i) lower(i);
    for (size_t i = pile.heights.size(); i-- > 0;) lower(i);
}

void cover_ground_snow(World& world) {
    const bool snows = world.weather_effect == WeatherEffect::Snow;
    for (size_t strip = 0; strip < world.strips.size(); ++strip) {
        Pile* found = strip_pile(world, strip);
        if (!found) continue;
        Pile& pile = *found;
        // Windows don't block a strip's pile if it has a taskbar, so its snow stays under them.
        const bool can_cover = !world.strips[strip].has_taskbar;
        const std::vector<Span> hidden = hidden_parts(world.windows, pile.top_y - 1.0f);
        for (size_t i = 0; i < pile.heights.size(); ++i) {
            const float x = pile.column_x(i);
            const bool blocked = can_cover && within(hidden, x);
            if (blocked == (pile.blocked[i] != 0)) continue;
            pile.blocked[i] = blocked;
            pile.unsettled = true;
            if (blocked) {
                // Covered ground snow vanishes without flakes, unlike snow on windows.
                pile.heights[i] = 0.0f;
            } else if (can_cover && snows) {
                // Freed ground gets its first layer at once, within the column's capacity, so that
                // closing a window in snowy weather doesn't leave a bare gap.
                const float base = std::min(first_layer_depth(x, pile.end_distance(i)), pile.capacities[i]);
                pile.heights[i] = std::max(pile.heights[i], base);
            }
        }
        if (can_cover && !hidden.empty()) slope_beside_windows(pile);
    }
}

// Whether windows hide all of the box together.
bool is_hidden(std::span<const WindowRect> windows, const Rect& box) {
    // An empty box counts as hidden. The cuts below rely on this, since a window reaching past a
    // side of the box leaves an empty rest there.
    if (box.x0 >= box.x1 || box.y0 >= box.y1) return true;
    const auto overlaps = [&](const WindowRect& window) {
        return window.left < box.x1 && window.right > box.x0 && window.top < box.y1 && window.bottom > box.y0;
    };
    const auto window = std::ranges::find_if(windows, overlaps);
    if (window == windows.end()) return false;
    // Windows before the found one don't overlap the box, nor then its parts, so just the later
    // ones are tried. The list shrinks with each call and the recursion ends.
    const std::span<const WindowRect> others(std::next(window), windows.end());
    const float top = std::max(box.y0, window->top);
    const float bottom = std::min(box.y1, window->bottom);
    // What the window leaves free is cut into above, below, left and right, and all four must be
    // hidden by others. For a box of 0 to 100 both ways and a window 20 to 200 across and -10 to
    // 60 down, the rests are the strip below 60 and the piece left of 20.
    return is_hidden(others, {box.x0, box.y0, box.x1, top}) && is_hidden(others, {box.x0, bottom, box.x1, box.y1}) &&
           is_hidden(others, {box.x0, top, window->left, bottom}) &&
           is_hidden(others, {window->right, top, box.x1, bottom});
}

// Snow lies above a window's top and icicles hang below it: a window of the same place doesn't hide those.
std::vector<WindowRect> visible_windows(std::span<const WindowRect> windows) {
    std::vector<WindowRect> visible;
    for (const WindowRect& window : windows) {
        // Testing against visible windows is enough: one left out is itself covered by those in
        // front, so it adds no cover.
        if (!is_hidden(visible, {window.left, window.top - 1.0f, window.right, window.bottom + 1.0f})) {
            visible.push_back(window);
        }
    }
    return visible;
}

void relax_all(World& world) {
    for (IconCap& cap : world.icon_caps) cap.cap_pile.relax_slopes();
    world.ground_pile.relax_slopes();
    for (Pile& pile : world.strip_piles) pile.relax_slopes();
}

}  // namespace

// Reads the icon grid about every 16 s and the icon rects about every 8 s, as asking the desktop
// in each tick would be wasteful. In between, the stored values hold.
void icon_phase(World& world, TickContext& tick) {
    world.icon_band_timer -= tick.dt;
    if (world.icon_band_timer <= 0.0f) {
        world.icon_band_timer = 16.0f;
        world.icon_band = icon_band_width(desktop_icon_grid());
    }
    world.icon_rect_timer -= tick.dt;
    if (world.icon_rect_timer <= 0.0f) {
        world.icon_rect_timer = 8.0f;
        read_icons(world);
    }
    if (tick.settings.snow_on_icons && world.weather_effect == WeatherEffect::Snow) return;
    // Without snow on icons their piles are emptied at once instead of falling as flakes.
    for (IconCap& cap : world.icon_caps) {
        if (cap.cap_pile.snow() > 0.0f) cap.cap_pile.clear();
    }
}

void window_pass(World& world, TickContext& tick) {
    follow_taskbar(world, tick);
    std::vector<WindowRect> windows = usable_windows(tick.frame_windows);
    // The flag is combined, not overwritten: follow_moved_windows may have updated world.windows
    // already, so the lists can be equal although covers are out of date.
    world.covers_known &= windows == world.windows;
    world.windows = std::move(windows);
    grow_icicles(world, tick.settings);
    // Reads the flag and sets it for the next pass in one step.
    if (!std::exchange(world.covers_known, true)) {
        // The order matters: closed windows are found by their absence from seen_windows, piles
        // must exist and be in place before they can be covered, and covering needs the new
        // visible list.
        world.seen_windows.clear();
        for (const WindowRect& window : world.windows) world.seen_windows.insert(window.handle);
        drop_gone_windows(world, tick.settings);
        for (const WindowRect& window : world.windows) follow_window(world, window, tick.settings);
        world.visible_windows = visible_windows(world.windows);
        cover_window_snow(world, tick.outer);
    }
    // Done even if no window changed, since follow_taskbar may just have replaced the ground pile
    // with a new one.
    cover_ground_snow(world);
    update_icon_cap_blocking(world);
    // Comes last, so that slopes next to freshly blocked or freed columns settle in the same pass.
    relax_all(world);
}

// Snow would tremble on a window that is dragged if it only moved with the passes.
void follow_moved_windows(World& world, const TickContext& tick) {
    const std::vector<WindowRect> now = usable_windows(tick.frame_windows);
    if (now == world.windows) return;
    // Forces full work in the next pass. window_last_rects isn't touched here, so that pass still
    // sees the whole distance and judges the drag by it.
    world.covers_known = false;
    for (WindowRect& window : world.windows) {
        const auto moved = std::ranges::find(now, window.handle, &WindowRect::handle);
        // Closed windows wait for the pass, which drops their snow.
        if (moved == now.end() || *moved == window) continue;
        const auto pile = world.window_piles.find(window.handle);
        if (pile == world.window_piles.end()) continue;
        if (std::fabs(moved->right - moved->left - pile->second.width) > 0.5f) continue;  // has to be laid anew
        // Has to come before the assignment below, because it looks for the old rect.
        std::ranges::replace(world.visible_windows, window, *moved);
        window = *moved;
        keep_on_window(world, pile->second, window);
    }
}
