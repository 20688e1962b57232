/*
 * Answers where things lie in the world: which strip is under a place, how high its ground and
 * snow are, and where bubbles, figures, the plow and fairy lights find room. Most queries first
 * pick a strip, by x alone or by x and height, and then look up its pile or that of a window.
 * Heights grow downwards, so snow on a line has a smaller y than the line. The windows are listed
 * from front to back, which decides what covers what. Scooping snow and refreshing the icon caps
 * write to the world; the other queries just read it.
 */
#include "world/queries.h"

#include "base/num.h"
#include "world/ground_things.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>
#include <compare>
#include <limits>
#include <utility>

namespace {

// Along the ground the pointer works on the snow, above it on the sky.
constexpr float ground_band_height = 56;

// On the snow of a pile, or close above or below it.
bool pile_holds(const Pile& pile, float x, float y) {
    const std::optional<size_t> column = pile.column_at(x);
    if (!column || pile.blocked[*column]) return false;
    const float snow_top = pile.top_y - pile.heights[*column];
    // With the bare line at 1000 and 12 px of snow, the snow's top is 988 and y from 970 to 1008
    // counts.
    return y >= snow_top - 18 && y <= pile.top_y + 8;
}

const Pile* window_pile(const World& world, WindowHandle window) {
    const auto found = world.window_piles.find(window);
    return found == world.window_piles.end() ? nullptr : &found->second;
}

// The handle matters for a window top alone; other kinds go by the strip, and without one there is
// no pile.
const Pile* surface_pile(const World& world, SurfaceKind surface, WindowHandle window, std::optional<size_t> strip) {
    if (surface == SurfaceKind::WindowTop) return window_pile(world, window);
    return strip ? strip_pile(world, *strip) : nullptr;
}

struct Columns {
    size_t first = 0;
    size_t end = 0;
};

// A range of columns whose `end` is exclusive. Taking the smaller of middle and reach keeps the
// unsigned subtraction from wrapping: middle 2 with reach 5 starts at 0, and near the right edge
// the pile's size cuts the end off.
Columns columns_around(const Pile& pile, size_t middle, size_t reach) {
    return {middle - std::min(middle, reach), std::min(middle + reach + 1, pile.heights.size())};
}

SurfaceSample sample(SurfaceKind kind, WindowHandle window, const Pile& pile) {
    return {kind, window, pile.x0, pile.top_y, pile.width};
}

// Zero between the two ends, else the distance to the nearer one.
float distance_outside(float x, float low, float high) {
    return std::max({low - x, x - high, 0.0f});
}

// Where a window's top has to be at least to be out in the open.
float open_top(const World& world, float x) {
    const std::optional<size_t> strip = strip_under(world, x);
    // Room of 48 px is kept below the upper edge of the strip; in a gap between monitors it counts
    // from y 0.
    return strip ? world.strips[*strip].y0 + 48 : 48.0f;
}

// A place on its upper edge that no window in front covers.
bool top_is_visible(const std::vector<WindowRect>& windows, size_t index) {
    // Samples five places 2 px above the edge against the windows of lower index, which lie in
    // front. One free place is enough, and the foremost window has nothing to be tested against.
    const WindowRect& window = windows[index];
    for (const float share : {0.15f, 0.32f, 0.5f, 0.68f, 0.85f}) {
        const float x = window.left + share * (window.right - window.left);
        const auto front_end = windows.begin() + static_cast<std::ptrdiff_t>(index);
        if (std::none_of(windows.begin(), front_end,
                         [&](const WindowRect& front) { return front.holds(x, window.top - 2); })) {
            return true;
        }
    }
    return false;
}

}  // namespace

std::optional<size_t> strip_under(const World& world, float x) {
    return strip_under(world.strips, x);
}

// Others use the result as an index right away, so the world needs at least one strip. An x that
// isn't finite has no distance to compare and gets strip 0.
size_t nearest_strip(const World& world, float x) {
    const std::vector<MonitorStrip>& strips = world.strips;
    if (!std::isfinite(x)) return 0;
    if (const std::optional<size_t> strip = strip_under(strips, x)) return *strip;

    const auto distance = [x](const MonitorStrip& strip) { return distance_outside(x, strip.x0, strip.x1); };
    // Of two strips equally far away the one with the lower index is taken.
    const auto nearest = std::min_element(strips.begin(), strips.end(),
                                          [&](const auto& a, const auto& b) { return distance(a) < distance(b); });
    return static_cast<size_t>(nearest - strips.begin());
}

// An x over a strip comes back unchanged, even right at its edge; the margin applies just to one
// that is moved in from a gap. A strip too narrow for both margins gives its middle.
float onto_strip(const World& world, float x, float margin) {
    if (strip_under(world, x)) return x;
    const MonitorStrip& strip = world.strips[nearest_strip(world, x)];
    const float low = strip.x0 + margin * world.character_scale;
    const float high = strip.x1 - margin * world.character_scale;
    return low <= high ? clamp_to(x, low, high) : (strip.x0 + strip.x1) / 2;
}

// Height decides between monitors that share an x. With grounds at 1000 and 2000 and lower edges
// at 1040 and 2080, y 500 lands on the first, while y 1060 is more than 12 px below its edge and
// lands on the second.
std::optional<size_t> landing_strip(const std::vector<MonitorStrip>& strips, float x, float y) {
    const std::optional<size_t> under = strip_under(strips, x);
    const bool at_end = under && x >= strips[*under].x1;  // and no other monitor begins there
    std::optional<size_t> highest_ground;
    std::optional<size_t> lowest;
    for (size_t i = 0; i < strips.size(); ++i) {
        const MonitorStrip& strip = strips[i];
        // Strips are half open, so a shared border belongs to the right one. Just at an outer
        // right end the strips that end there count too. A NaN x fails the test for each strip and
        // finds none.
        if (!(x >= strip.x0 && (x < strip.x1 || (at_end && std::fabs(x - strip.x1) <= 0.5f)))) continue;
        // A smaller y is higher ground, which something falling from above meets first.
        if (y <= strip.y1 + 12 && (!highest_ground || strip.ground < strips[*highest_ground].ground)) {
            highest_ground = i;
        }
        // Kept for a point below the lower edge of each strip over x: it gets the one that reaches
        // furthest down.
        if (!lowest || strip.y1 > strips[*lowest].y1) lowest = i;
    }
    return highest_ground ? highest_ground : lowest;
}

float landing_ground_y(const World& world, float x, float y) {
    const std::optional<size_t> strip = landing_strip(world.strips, x, y);
    // In a gap no strip is landed on, and the nearest one lends its line.
    return strip ? world.strips[*strip].ground : strip_ground_y(world, x);
}

float landing_ground_at(const World& world, float x, float y) {
    const std::optional<size_t> strip = landing_strip(world.strips, x, y);
    return strip ? ground_on(world, *strip, x) : ground_at(world, x);
}

bool is_among_figures(const std::vector<MonitorStrip>& strips, float x, float y) {
    // In a gap both sides are empty and compare equal, so the answer there is yes.
    return landing_strip(strips, x, y) == strip_under(strips, x);
}

const Pile* strip_pile(const World& world, size_t strip) {
    // Strip 0 has its pile apart from the others, so the rest are shifted by one: strip 2 is
    // strip_piles[1].
    if (strip == 0) return &world.ground_pile;
    return strip <= world.strip_piles.size() ? &world.strip_piles[strip - 1] : nullptr;
}

Pile* strip_pile(World& world, size_t strip) {
    // Without as_const this would call itself forever. Casting const away is allowed because the
    // world came in as non-const.
    return const_cast<Pile*>(strip_pile(std::as_const(world), strip));
}

float strip_ground_y(const World& world, float x) {
    return world.strips[nearest_strip(world, x)].ground;
}

float feet_on_line(const World& world, float x, float y) {
    return feet_at(y, strip_ground_y(world, x));
}

float feet_on_snow(const World& world, float x, float y) {
    return feet_at(y, ground_at(world, x));
}

bool is_along_ground(const World& world, float x, float y) {
    if (!std::isfinite(x) || !std::isfinite(y)) return false;
    const std::optional<size_t> strip = landing_strip(world.strips, x, y);
    // Over a gap the main ground pile's line and the world's height stand in for the strip's.
    const float ground = strip ? world.strips[*strip].ground : world.ground_pile.top_y;
    const float bottom = strip ? world.strips[*strip].y1 : world.world_height;
    return y >= ground - ground_band_height && y <= bottom;
}

bool sky_takes_click(const World& world, float x, float y, bool fireworks, WeatherEffect effect) {
    // The check for finite numbers has to stand here as well: is_along_ground says no to a NaN,
    // which would then pass for sky.
    if (!std::isfinite(x) || !std::isfinite(y) || is_along_ground(world, x, y)) return false;
    return fireworks || effect == WeatherEffect::Fireworks || effect == WeatherEffect::Starfall;
}

// Goes through what could be on top, in order: panels, the ground of a strip with a taskbar,
// windows from front to back, and last the ground of other strips. An empty sample means that no
// snow can be reached there.
SurfaceSample snowy_surface_at(const World& world, float x, float y) {
    if (std::ranges::any_of(world.covered, [=](const Rect& panel) { return panel.holds(x, y); })) return {};
    const Pile* ground = nullptr;
    const std::optional<size_t> strip = landing_strip(world.strips, x, y);
    if (strip && !world.strips[*strip].excluded) {
        ground = strip_pile(world, *strip);
        // Windows never cover a taskbar.
        if (ground && world.strips[*strip].has_taskbar) {
            // Here the ground is settled before the windows. A point off the snow but at or below
            // the line hits the taskbar; one above it may still be on a window, and the ground is
            // dropped because it was already tried.
            if (pile_holds(*ground, x, y)) return sample(SurfaceKind::Ground, 0, *ground);
            if (y >= ground->top_y) return {};
            ground = nullptr;
        }
    }
    for (const WindowRect& window : world.windows) {
        const Pile* pile = window_pile(world, window.handle);
        // The snow is asked before the window's own area, since it lies above the upper edge. A
        // window that holds the point without snow there ends the search, as it hides all that is
        // behind it.
        if (pile && pile_holds(*pile, x, y)) return sample(SurfaceKind::WindowTop, window.handle, *pile);
        if (window.holds(x, y)) return {};
    }
    if (ground && pile_holds(*ground, x, y)) return sample(SurfaceKind::Ground, 0, *ground);
    return {};
}

float icon_band_on(const World& world, size_t strip) {
    if (strip >= world.strips.size() || !world.strips[strip].primary) return 0;
    const float width = std::max(world.strips[strip].x1 - world.strips[strip].x0, 1.0f);
    // The band takes at most 38 percent of the strip: at a width of 1000 no more than 380, and
    // below 480 none.
    return width < 480 ? 0.0f : std::min(world.icon_band, 0.38f * width);
}

Vec2 bubble_place(const World& world, const Pet& pet) {
    // Keeps the sizes below from shrinking to nothing at a scale of zero.
    const float scale = std::max(world.character_scale, 0.01f);
    const StripFrame strip = strip_frame(world, nearest_strip(world, pet.x));
    const float feet = pet.feet_y(strip.ground_y);
    const float x = pet.x + pet.facing * 18 * scale;
    const float y = feet - (companion_profile(pet.species).head_height + 34) * scale;
    const float margin = (pet.emote_kind == EmoteKind::Count ? 20.0f : 16.0f) * scale;
    // The lower limit is the ground or the world's lower edge, whichever is higher up.
    return fit_bubble(x, y, pet.x, strip.left, strip.left + strip.width, 0,
                      std::min(strip.ground_y, world.world_height), margin, 16 * scale, 14 * scale);
}

Vec2 fit_bubble(float x, float y, float owner_x, float left, float right, float top, float bottom, float margin_x,
                float margin_top, float margin_bottom) {
    const float low = left + margin_x;
    // When the space is narrower than both margins, high falls back to low, so that the clamp
    // below never gets its limits in the wrong order.
    const float high = std::max(right - margin_x, low);
    // A bubble that would stick out on one side changes to the other side of its owner.
    const float mirrored = 2 * owner_x - x;
    // With an owner at 990, x 1008 and limits 16 and 984, x is 24 outside and its mirror image 972
    // is inside, so 972 is taken. If both sides are equally bad, it stays where it was.
    if (distance_outside(x, low, high) > distance_outside(mirrored, low, high)) x = mirrored;
    return {clamp_to(x, low, high), clamp_to(y, top + margin_top, std::max(bottom - margin_bottom, top + margin_top))};
}

float nearest_place_on(const std::vector<Span>& spans, float x) {
    // Without spans the result stays infinite, so callers have to be ready for that.
    float best = std::numeric_limits<float>::infinity();
    for (const Span& span : spans) {
        // A span of 100 px keeps 30 free at each end, a long one 70. As the margin is less than
        // half of the length, the limits stay in order.
        const float margin = std::min(0.3f * (span.x1 - span.x0), 70.0f);
        const float candidate = clamp_to(x, span.x0 + margin, span.x1 - margin);
        if (std::fabs(candidate - x) < std::fabs(best - x)) best = candidate;
    }
    return best;
}

std::vector<Vec2> collect_bubble_anchors(const World& world) {
    std::vector<Vec2> anchors;
    for (const Pet& pet : world.companions) {
        // The short delay leaves out an emote that has only just begun.
        if (pet.active && pet.emote_kind != EmoteKind::None && pet.emote_age > 0.05f) {
            anchors.push_back(bubble_place(world, pet));
        }
    }
    return anchors;
}

bool in_campfire(const World& world, float x) {
    return world.campfire.enabled && std::fabs(x - world.campfire.x) < 38 * world.character_scale;
}

Span beside_campfire(const World& world, Span ground, float x) {
    const float fire = world.campfire.x;
    if (!world.campfire.enabled || !(fire > ground.x0 && fire < ground.x1)) return ground;
    // Cuts the ground at the fire: with ground from 0 to 1000, fire at 400 and scale 1, x 300 gets
    // 0 to 386, and x 400 gets 414 to 1000.
    const float half_width = 14 * world.character_scale;
    return x < fire ? Span{ground.x0, fire - half_width} : Span{fire + half_width, ground.x1};
}

Span beside_panels(const World& world, Span ground, float x) {
    for (const auto& [panel, half_width] : panels_on_ground(world)) {
        // Each panel is compared with what earlier ones left of the ground, so those beyond the
        // remaining part change nothing.
        if (panel + half_width <= ground.x0 || panel - half_width >= ground.x1) continue;
        ground = x < panel ? Span{ground.x0, panel - half_width} : Span{panel + half_width, ground.x1};
    }
    return ground;
}

GroundExtent ground_extent(const World& world, float x, float factor) {
    const StripFrame strip = strip_frame(world, nearest_strip(world, x));
    const Span whole{strip.left, strip.left + strip.width};
    const Span ground = beside_panels(world, beside_campfire(world, whole, x), x);
    return {ground.x0 * factor, ground.x1 * factor, ground_at(world, x) * factor};
}

std::vector<GroundExtent> collect_pet_ground_extents(const World& world, float factor) {
    std::vector<GroundExtent> extents;
    extents.reserve(world.companions.size());
    // Inactive companions get an extent too, so the indices match those of world.companions.
    for (const Pet& pet : world.companions) extents.push_back(ground_extent(world, pet.x, factor));
    return extents;
}

bool is_worth_plowing(const World& world, const WindowRect& window) {
    const float middle = (window.left + window.right) / 2;
    // The comparisons are negated so that a NaN edge is turned down as well. The strip under the
    // window's middle decides for the whole window.
    if (!(window.right - window.left >= 150) || !(window.top >= open_top(world, middle)) ||
        !(window.top <= strip_ground_y(world, middle) - 45)) {
        return false;
    }
    const Pile* pile = window_pile(world, window.handle);
    return pile && pile->snow() > 3.5f;
}

std::vector<SurfaceSpan> tops_worth_plowing(const World& world) {
    std::vector<SurfaceSpan> surfaces;
    for (const WindowRect& window : world.windows) {
        if (is_worth_plowing(world, window)) {
            surfaces.push_back({window.handle, window.left, window.right, window.top});
        }
    }
    return surfaces;
}

std::vector<Span> open_parts(const World& world, const SurfaceSpan& top) {
    const Pile* pile = window_pile(world, top.handle);
    // A top without a pile knows no blocked columns and counts as open all along.
    if (!pile) return {{top.left, top.right}};
    const auto begin = pile->blocked.begin();
    const auto end = pile->blocked.end();
    const auto x_of = [&](auto column) { return top.left + Pile::column_width * static_cast<float>(column - begin); };
    std::vector<Span> parts;
    // Jumps in turn to the next open and the next blocked column. Blocked flags 0 0 1 0 give two
    // parts: columns 0 to 2 and 3 to 4, each end exclusive.
    for (auto from = std::find(begin, end, 0); from != end;) {
        const auto to = std::find(from, end, 1);
        // The last column can reach past the window's edge, so the part is cut off there.
        parts.push_back({x_of(from), std::min(x_of(to), top.right)});
        from = std::find(to, end, 0);
    }
    return parts;
}

Span open_part(const World& world, const SurfaceSpan& top, float x) {
    // At a unit scale of 1 a top of 500 px needs an open part of 100, while one of 60 has to be
    // open all along.
    const float narrowest = std::min(top.right - top.left, 100 * unit_scale(world));
    std::vector<Span> parts = open_parts(world, top);
    std::erase_if(parts, [=](const Span& part) { return part.x1 - part.x0 < narrowest; });
    if (parts.empty()) return {top.left, top.left};
    return *std::ranges::min_element(parts, {},
                                     [x](const Span& part) { return distance_outside(x, part.x0, part.x1); });
}

std::vector<SurfaceSpan> collect_surfaces_in_band(const std::vector<SurfaceSpan>& surfaces, float band_x,
                                                  float band_width, float origin, float factor) {
    std::vector<SurfaceSpan> local;
    // Works on a copy, so the caller's surfaces stay in screen coordinates. The origin is taken
    // off x alone; heights are just scaled.
    for (SurfaceSpan surface : surfaces) {
        if (surface.right < band_x || surface.left > band_x + band_width) continue;
        for (float* x : {&surface.left, &surface.right, &surface.open.x0, &surface.open.x1}) {
            *x = (*x - origin) * factor;
        }
        surface.top *= factor;
        surface.bottom *= factor;
        local.push_back(surface);
    }
    return local;
}

void update_icon_cap_blocking(World& world) {
    float left = 0;
    float top = 0;
    float right = world.world_width;
    for (const MonitorStrip& strip : world.strips) {
        left = std::fmin(left, strip.x0);
        top = std::fmin(top, strip.y0);
        right = std::fmax(right, strip.x1);
    }
    // Nothing is tested below the lower edge, only left, right and above the box around all
    // strips.
    const auto hidden = [&](float x, float y) {
        return x < left || y < top || x > right ||
               std::any_of(world.windows.begin(), world.windows.end(),
                           [&](const WindowRect& window) { return window.holds(x, y); });
    };
    for (IconCap& icon : world.icon_caps) {
        Pile& cap = icon.cap_pile;
        for (size_t i = 0; i < cap.blocked.size(); ++i) {
            const uint8_t blocked = hidden(cap.column_x(i), cap.top_y - 1);
            // Skipping unchanged columns keeps a cap at rest from being marked unsettled at each
            // call.
            if (blocked == cap.blocked[i]) continue;
            cap.blocked[i] = blocked;
            // Covered snow is gone for good: a column that comes free again starts out empty.
            if (blocked) cap.heights[i] = 0;
            cap.unsettled = true;
        }
    }
}

void fairy_light_anchors(const World& world, std::vector<SurfaceSpan>& out) {
    out.clear();
    for (size_t i = 0; i < world.windows.size(); ++i) {
        const WindowRect& window = world.windows[i];
        const float middle = (window.left + window.right) / 2;
        if (window.right - window.left < 140 || window.top < open_top(world, middle) ||
            window.top > strip_ground_y(world, middle) - 36) {
            continue;
        }
        // Comes after the size tests because it has to look through all windows in front.
        if (!top_is_visible(world.windows, i)) continue;
        out.push_back({window.handle, window.left, window.right, window.top, window.bottom});
    }
    for (const IceLedge& ledge : world.ice_ledges) {
        if (ledge.x_max - ledge.x_min >= 32) {
            // A ledge's id travels as a window handle; window_surface_at compares it in the same
            // way to find the ledge again.
            out.push_back({static_cast<WindowHandle>(ledge.id), ledge.x_min, ledge.x_max, ledge.y});
        }
    }
    // strong_order ranks even a NaN, which a plain less-than would not, and sorting needs a
    // consistent order. Equal heights keep windows before ledges and front windows first.
    std::stable_sort(out.begin(), out.end(),
                     [](const SurfaceSpan& a, const SurfaceSpan& b) { return std::strong_order(a.top, b.top) < 0; });
}

std::optional<size_t> crowded_strip(const World& world) {
    if (world.companions.empty()) return std::nullopt;
    std::vector<int> free_companions(world.strips.size());
    for (const Pet& pet : world.companions) {
        if (pet.active && !pet.carried && !pet.engaged()) ++free_companions[nearest_strip(world, pet.x)];
    }
    const size_t first = nearest_strip(world, world.companions.front().x);
    // The first companion's strip has priority, whether or not that companion is free itself.
    // Otherwise the lowest index with two or more wins, not the highest count: counts of 1, 2, 3
    // with the first companion on strip 0 give strip 1.
    if (free_companions[first] >= 2) return first;
    const auto crowded = std::find_if(free_companions.begin(), free_companions.end(), [](int n) { return n >= 2; });
    if (crowded == free_companions.end()) return std::nullopt;
    return static_cast<size_t>(crowded - free_companions.begin());
}

float window_surface_at(const World& world, WindowHandle window, float top, float x) {
    for (const IceLedge& ledge : world.ice_ledges) {
        if (static_cast<WindowHandle>(ledge.id) == window) return ice_ledge_surface(ledge, x);
    }
    const auto found = world.window_piles.find(window);
    if (found == world.window_piles.end()) return top;
    const Pile& pile = found->second;
    return top - pile.top_y + pile.height_at(clamp_to(x, pile.x0, pile.x0 + pile.width)).value_or(pile.top_y);
}

std::optional<SnowDepth> snow_depth_at(const World& world, float x, SurfaceKind surface, WindowHandle window) {
    const Pile* pile = surface_pile(world, surface, window, strip_under(world, x));
    const std::optional<size_t> column = pile ? pile->column_at(x) : std::nullopt;
    if (!column || pile->blocked[*column]) return std::nullopt;
    const float depth = pile->heights[*column];
    // Also turns down a NaN depth.
    if (!(depth > 2.2f)) return std::nullopt;
    return SnowDepth{depth, pile->height_at(x).value_or(pile->top_y - depth), pile->top_y};
}

float scoop_snow_at(World& world, SurfaceKind surface, WindowHandle window, Vec2 at) {
    Pile* pile = const_cast<Pile*>(surface_pile(world, surface, window, landing_strip(world.strips, at.x, at.y)));
    const std::optional<size_t> middle = pile ? pile->column_at(at.x) : std::nullopt;
    if (!middle) return 0;
    float taken = 0;
    // Five columns to each side go with the divisor 6 below: a reach beyond 6 would put a negative
    // number under the root.
    const Columns bowl = columns_around(*pile, *middle, 5);
    for (size_t column = bowl.first; column < bowl.end; ++column) {
        if (pile->blocked[column]) continue;
        const size_t distance = column > *middle ? column - *middle : *middle - column;
        // The bowl gets flatter outwards: of 10 px of snow the middle column loses 8.2, the
        // outermost about 3.3.
        const float part = 0.82f * pile->heights[column] * std::sqrt(1 - static_cast<float>(distance) / 6);
        pile->heights[column] -= part;
        taken += part * Pile::column_width;
    }
    pile->unsettled = true;
    return taken;
}

std::optional<SurfacePoint> surface_under_point(const World& world, float x, float y) {
    const SurfaceSample found = snowy_surface_at(world, x, y);
    // Stricter than the search itself, which accepts a point up to 8 px below the line.
    if (found.kind == SurfaceKind::None || !(y <= found.top_y + 1)) return std::nullopt;
    const Pile* pile = surface_pile(world, found.kind, found.handle, landing_strip(world.strips, x, y));
    const std::optional<size_t> middle = pile ? pile->column_at(x) : std::nullopt;
    if (!middle) return std::nullopt;
    float deepest = 0;
    const Columns near = columns_around(*pile, *middle, 2);
    for (size_t column = near.first; column < near.end; ++column) {
        if (!pile->blocked[column]) deepest = std::max(deepest, pile->heights[column]);
    }
    // The deepest of up to five columns counts, so a small dent under the point does no harm. With
    // the line at 1000 and 12 px of snow, y has to be at least 978.
    if (deepest < 3 || y < found.top_y - deepest - 10) return std::nullopt;
    return SurfacePoint{found.kind, found.handle, found.top_y};
}
