/*
 * Paints one frame into a pixel buffer, layer by layer, so a later call covers what an earlier one
 * drew. draw_world packs target, world, settings, scales and the particle context into one
 * FrameView and passes it by const reference to the layer functions. The world is read and not
 * changed; what outlives a call sits in RendererState and FrameStats. FrameLabels lives for one
 * frame and links layers: the companions and the bubbles get it first, and its heart_drawn then
 * limits the hearts in the last particle pass. Things that belong to one monitor go through
 * draw_on_monitor, which keeps them off its neighbours.
 */
#include "base/num.h"
#include "config/weather.h"
#include "draw/clip_spans.h"
#include "draw/discs.h"
#include "draw/glow.h"
#include "draw/glow_digits.h"
#include "draw/lines.h"
#include "draw/outlines.h"
#include "draw/shaded.h"
#include "renderer/effects/things.h"
#include "renderer/effects/weather.h"
#include "renderer/fox_and_visitors/figures.h"
#include "renderer/frame_driver.h"
#include "renderer/layers.h"
#include "renderer/toys/toys.h"
#include "world/queries.h"
#include "world/unit_frame.h"
#include "world/visitors/visits.h"

#include <algorithm>
#include <cmath>
#include <span>

// Everything that can be seen, from back to front.

namespace {

// Holds references, so it must not outlive the draw_world call that builds it. It is filled there
// by position, so a field that is added or moved here has to be moved there too. World px times
// scale give device px; unit px of a figure times figure_scale do the same. With scale 1.5 and
// character_scale 2, figure_scale is 3.
struct FrameView {
    const PixelBuffer& target;
    const World& world;
    const Settings& settings;
    float scale = 1;  // device px for a world px
    float character_scale = 1;
    float figure_scale = 1;  // both
    // The sign is the direction: draw_window_snow lets spindrift blow to the left when this is
    // below -0.5.
    float wind = 0;          // px/s
    ParticlePassContext particles;

    bool is(WeatherEffect effect) const { return settings.season == effect; }

    // Snow on windows, icons and taskbar stays for a moment after it was switched off.
    bool snow_fades() const { return world.pile_clear_timer > 0; }
    // Needs both the season and the setting. Taskbar piles follow it as well as window piles, and
    // callers pair it with snow_fades() so that old snow is still painted while it goes.
    bool window_snow() const { return is(WeatherEffect::Snow) && settings.pile_on_windows; }
    Vec2 px(float x, float y) const { return {x * scale, y * scale}; }
};

// Built once a frame, so that the loops over particles need not search the windows again. Fields
// whose setting is off keep their defaults.
ParticlePassContext particle_context(const World& world, const Settings& settings) {
    ParticlePassContext context;
    if (settings.keep_active_clear && world.active_window) {
        const auto active = std::find_if(world.windows.begin(), world.windows.end(), [&](const WindowRect& window) {
            return window.handle == *world.active_window;
        });
        // The active handle may name a window that is not in the list; keep_clear then stays unset
        // and particles are drawn as if no window were active.
        if (active != world.windows.end()) {
            context.keep_clear = Rect{active->left, active->top, active->right, active->bottom};
        }
    }
    if (settings.snow_behind_windows) {
        for (const WindowRect& window : world.visible_windows) {
            context.behind.push_back({window.left, window.top, window.right, window.bottom});
        }
    }
    if (settings.season == WeatherEffect::Snow) {
        if (settings.wind_style == WindStyle::Blizzard) context.blizzard_px = settings.wind_speed_px();
        context.golden = settings.golden_snow && world.golden_day;
    }
    return context;
}

// Tests a single point in world px, not an area, so callers pick the point that stands for the
// whole thing. With no windows the answer is false.
bool covered(std::span<const WindowRect> windows, float x, float y) {
    return std::any_of(windows.begin(), windows.end(), [&](const WindowRect& window) { return window.holds(x, y); });
}

// Those in front of a window; all when it is gone or hidden.
std::span<const WindowRect> windows_above(const World& world, WindowHandle handle) {
    // The size of the result is also the index of the window itself: with A, B, C visible and the
    // handle of B, the span holds A and visible_windows[1] is B. When the handle is not found the
    // size equals that of the whole list, which draw_rain_on_windows uses as its test. The span
    // points into world.visible_windows and is valid only as long as that is unchanged.
    const std::vector<WindowRect>& windows = world.visible_windows;
    return {windows.begin(), std::ranges::find(windows, handle, &WindowRect::handle)};
}

// Calls `draw` with each window of which something is to be seen, what `map` keeps for it and the windows in front of
// it, from the topmost down.
template <typename Map, typename Draw>
void for_each_window(const World& world, const Map& map, Draw draw) {
    // The list must be sorted topmost first, since first(i) is taken as the windows in front of
    // window i. Windows without an entry in the map are passed over, and so are entries whose
    // window is not visible.
    const std::span<const WindowRect> windows = world.visible_windows;
    for (size_t i = 0; i < windows.size(); ++i) {
        const auto entry = map.find(windows[i].handle);
        if (entry != map.end()) draw(windows[i], entry->second, windows.first(i));
    }
}

// A figure as its painter wants it: in unit px, with its ground line and the scale of figures.
template <typename Figure, typename Painter>
void draw_figure(const FrameView& view, Painter painter, const Figure& figure, float ground_y) {
    // At scale 1 the figure goes to the painter without a copy. Otherwise a copy is rescaled, so
    // the world keeps its own, and the ground line has to be divided by the same factor. With
    // character_scale 2 and scale 1.5, a ground at 1000 becomes 500 unit px, and the painter's
    // factor 3 brings it to 1500 device px, the same as 1000 times 1.5.
    if (view.character_scale == 1) return painter(view.target, figure, ground_y, view.scale);
    Figure unit = figure;
    unit.rescale(1 / view.character_scale);
    painter(view.target, unit, ground_y / view.character_scale, view.figure_scale);
}

void draw_sky(const FrameView& view) {
    const World& world = view.world;
    const NightSky& sky = world.night_sky;
    const float surge = sky.surge_envelope();
    // The tint depends on sky_tint and not on the season, so it can still fade after the season
    // has changed. Under an aurora a surge of 1 lifts the strength from 0.38 to 0.475, before
    // sky_tint scales it.
    if (sky.sky_tint > 0.004f) {
        const bool aurora = view.is(WeatherEffect::Aurora);
        const float strength = aurora ? 0.38f * (1 + 0.25f * surge) : 0.42f;
        draw_sky_tint(view.target, world, view.scale, aurora ? 0.55f : 0.62f, strength * sky.sky_tint);
    }
    if (view.is(WeatherEffect::Aurora)) {
        // Music adds to the amount and the sum is capped: amount 1 with a music level of 1 would
        // give 1.6 and is held at 1.4.
        const float music = view.settings.music_sync ? 0.6f * world.music_level : 0.0f;
        for (const MonitorStrip& strip : world.strips) {
            if (strip.excluded) continue;
            draw_aurora(view.target, strip_box(view.target, strip, view.scale), world.world_time + sky.aurora_phase,
                        std::min(view.settings.amount + music, 1.4f), surge);
        }
    }
    if (view.is(WeatherEffect::Starfall)) {
        // The amount is mapped to 0.25 to 1, so the stars keep a quarter of their strength even at
        // amount 0.
        draw_starfall_sky(view.target, world, view.scale, std::min(sky.sky_tint, 1.0f),
                          clamp_to(view.settings.amount, 0, 1) * 0.75f + 0.25f);
    }
}

// The rainbow is painted into a kept picture and only laid over the target in later frames. It is
// painted anew when the target or scale no longer fits or when its place moves, so anything else
// that should change its look must be added to this condition. The picture covers just the rows
// from first to end, which is why draw_rainbow is told the row where its paper starts.
void lay_rainbow(const FrameView& view, KeptRainbow& kept) {
    const float width = view.world.world_width;
    const Vec2 place{width, strip_ground_y(view.world, width * 0.5f)};
    KeptPicture& picture = kept.picture;
    if (!picture.made_for(view.target, view.scale) || kept.place != place) {
        const auto [first, end] = rainbow_rows(place.x, place.y, view.scale, view.target.height);
        kept.place = place;
        picture.reset(view.target, view.scale, {0, first, view.target.width, end});
        draw_rainbow(picture.paper(), first, place.x, place.y, view.scale, nullptr);
    }
    lay_over(view.target, picture);
}

void draw_rain_sky(const FrameView& view, KeptRainbow& rainbow, bool rainbow_cached) {
    const World& world = view.world;
    // Assigning an empty value drops the kept picture when it does not rain or when the caller
    // sets rainbow_cached, in which case no rainbow is drawn here. The next frame that needs one
    // paints it from scratch.
    if (!view.is(WeatherEffect::Rain) || rainbow_cached) rainbow = {};
    if (!view.is(WeatherEffect::Rain)) return;
    if (!rainbow_cached) lay_rainbow(view, rainbow);
    if (view.settings.lightning && !view.settings.reduced_motion()) {
        draw_lightning(view.target, world.lightning_flash, world.bolt_points, view.scale);
    }
}

// The last seconds of the year, on every monitor.
void draw_countdown(const FrameView& view) {
    const FireworksShow& show = view.world.fireworks_show;
    if (!show.countdown_active) return;
    for (const MonitorStrip& strip : view.world.strips) {
        const float height = strip.y1 - strip.y0;
        if (strip.excluded) continue;
        // Centred across the monitor, 22% down from its top. The size follows the height within
        // limits in world px: 600 px give 51, while 1080 px would give 91.8 and are held at 74.
        draw_countdown_number(view.target, show.countdown_number, show.countdown_phase,
                              {(strip.x0 + strip.x1) / 2, strip.y0 + 0.22f * height}, clamp_to(0.085f * height, 36, 74),
                              view.scale);
    }
}

// Splits the particles between the two passes, so each is drawn in exactly one of them. A burst
// particle is in front whatever its layer.
bool in_front(const Particle& particle) {
    return particle.burst || particle.layer >= 2;
}

void draw_particles_behind(const FrameView& view) {
    for (const Particle& particle : view.world.particles) {
        if (!in_front(particle)) draw_weather_particle(view.target, particle, view.scale, view.wind, view.particles);
    }
}

// Hearts are rare: they would hide the figures that they rise from.
void draw_particles_in_front(const FrameView& view, bool heart_drawn) {
    int hearts_left = heart_drawn ? 0 : view.world.fox.petting > 0.2f ? 5 : 2;
    for (const Particle& particle : view.world.particles) {
        if (!in_front(particle)) continue;
        // The counter goes down only for hearts, because the kind is tested first. With 2 left,
        // the first two hearts see 2 and 1 and are drawn; the third sees 0 and is skipped, as are
        // those after it. Which hearts win depends on their order in world.particles.
        if (particle.kind == ParticleKind::Heart && hearts_left-- <= 0) continue;
        draw_weather_particle(view.target, particle, view.scale, view.wind, view.particles);
    }
}

void draw_haze(const FrameView& view) {
    const Settings& settings = view.settings;
    // Written as a negated comparison so that an amount that is not a number is turned away along
    // with zero. Above that the haze runs from 0.14 up to 0.26, which it reaches at amount 1;
    // amount 0.5 gives 0.2.
    if (!view.is(WeatherEffect::Snow) || settings.wind_style != WindStyle::Blizzard || !(settings.amount > 0)) return;
    draw_blizzard_haze(view.target, view.world, view.scale, std::min(settings.amount, 1.0f) * 0.12f + 0.14f, view.wind,
                       settings.reduced_motion());
}

void draw_ground_snow(const FrameView& view) {
    const World& world = view.world;
    // The first strip uses ground_pile and strip i uses strip_piles[i - 1], hence the <= in the
    // second bound. With three strips and one entry in strip_piles, strips 0 and 1 are drawn and
    // strip 2 is skipped.
    for (size_t i = 0; i < world.strips.size() && i <= world.strip_piles.size(); ++i) {
        const MonitorStrip& strip = world.strips[i];
        const Pile& pile = i == 0 ? world.ground_pile : world.strip_piles[i - 1];
        // Only strips with a taskbar depend on the window setting; a pile on bare ground is drawn
        // without it.
        if (strip.excluded || (strip.has_taskbar && !view.window_snow() && !view.snow_fades())) continue;
        if (strip.has_taskbar && pile.kind != PileKind::Taskbar) {
            draw_plain_pile(view.target, pile, view.scale);
        } else {
            draw_ground_pile(view.target, pile, view.scale, world.world_time);
        }
    }
}

void draw_window_snow(const FrameView& view) {
    const World& world = view.world;
    // All the snow on a window that ends at the edge of a panel lies behind that.
    const auto under_panel = [&](const WindowRect& window) {
        // The panel must span the full width of the window, and the window's top must lie below
        // the panel's top and at most 2 px below its bottom. For a panel from 0 to 40, a window
        // top at 42 still counts and one at 43 does not.
        return std::ranges::any_of(world.covered, [&](const Rect& panel) {
            return panel.x0 <= window.left && panel.x1 >= window.right && panel.y0 < window.top &&
                   panel.y1 >= window.top - 2;
        });
    };
    if (!view.window_snow() && !view.snow_fades()) return;
    for_each_window(world, world.window_piles, [&](const WindowRect& window, const Pile& pile, auto) {
        if (!under_panel(window)) draw_window_pile(view.target, pile, view.scale, world.world_time);
    });
    // Stricter than the test above: snow that is only fading out gives no spindrift, and neither
    // does a gust of 0.05 or less.
    if (!view.window_snow() || !(world.gust > 0.05f)) return;
    const float direction = view.wind < -0.5f ? -1.0f : 1.0f;
    for_each_window(world, world.window_piles, [&](const WindowRect& window, const Pile& pile, auto) {
        if (under_panel(window) || (view.settings.keep_active_clear && world.active_window == window.handle)) return;
        draw_spindrift(view.target, pile, view.scale, world.world_time, world.gust, direction);
    });
}

void draw_resting_leaves(const FrameView& view) {
    const World& world = view.world;
    for_each_window(world, world.window_leaves, [&](const WindowRect& window, const auto& leaves, auto above) {
        for (const RestingLeaf& leaf : leaves) {
            // The point lies 1 px above the window's top edge, where the leaf rests, so a window
            // in front that only touches the edge from below does not hide it.
            if (covered(above, window.left + leaf.x, window.top - 1)) continue;
            draw_resting_leaf(view.target, {window.left, window.top}, leaf, view.scale);
        }
    });
    for (const RestingLeaf& leaf : world.ground_leaves) {
        // leaf.strip is used as an index without a check, so the ground leaves must be kept in
        // step with world.strips.
        const MonitorStrip& strip = world.strips[leaf.strip];
        if (strip.excluded || covered(world.visible_windows, leaf.x, strip.ground - 1)) continue;
        // Cutting the rows at the lower edge of this monitor keeps a leaf from hanging over into a
        // monitor below it.
        const PixelBuffer above_next_monitor = view.target.top_rows(strip_box(view.target, strip, view.scale).y1);
        draw_resting_leaf(above_next_monitor, {0, strip.ground}, leaf, view.scale);
    }
}

void draw_rain_on_windows(const FrameView& view) {
    const World& world = view.world;
    const float scale = view.scale;
    for_each_window(world, world.window_spots, [&](const WindowRect& window, const auto& spots, auto above) {
        for (const WindowSpot& spot : spots) {
            if (covered(above, window.left + spot.x, window.top - 1)) continue;
            draw_rain_spot(view.target, view.px(window.left + spot.x, window.top), spot.size, spot.alpha, scale);
        }
    });
    for (const RainDrip& drip : world.rain_drips) {
        const std::span<const WindowRect> above = windows_above(world, drip.window);
        // The window of this drip is gone or hidden. The check must come before the next line,
        // which uses the same size as an index.
        if (above.size() == world.visible_windows.size()) continue;
        const WindowRect& window = world.visible_windows[above.size()];
        const float x = drip.side == 1 ? window.right - 1.5f : window.left + 1.5f;
        const float y = window.top + drip.y;
        if (covered(above, x, y) || behind_taskbar(world.strips, x, y)) continue;
        const Vec2 tip = view.px(x, y);
        // The radius is at least 1 world px, so small drips stay visible: size 1 would give 0.72.
        // The drop reaches 3 radii up from the tip and the trail ends 1.4 radii above the tip, so
        // the two overlap without a gap.
        const float radius = std::max(0.72f * drip.size, 1.0f) * scale;
        draw_line(view.target, {tip.x, tip.y - drip.trail * scale}, {tip.x, tip.y - 1.4f * radius}, 0.85f * scale,
                  {0.46f, 0.72f, 0.94f}, 0.42f);
        draw_drop(view.target, tip.x, tip.y - 3 * radius, tip.y, radius, 0.24f, 0.9f);
    }
    for (const FallingDrop& drop : world.falling_drops) {
        const Vec2 tip = view.px(drop.x, drop.y);
        draw_drop(view.target, tip.x, tip.y - 3 * drop.size * scale, tip.y, std::max(0.78f * drop.size, 1.05f) * scale,
                  0.18f, 0.92f);
    }
}

// What hangs down there ends at the edge of the taskbar.
PixelBuffer above_taskbar(const FrameView& view, float x, float y) {
    // Gives the full target when no strip is found for the point or the strip has no taskbar.
    // Otherwise only the rows above its ground remain, rounded to whole device rows: ground 1040
    // at scale 1.25 leaves 1300 rows.
    const std::optional<size_t> strip = landing_strip(view.world.strips, x, y);
    if (!strip || !view.world.strips[*strip].has_taskbar) return view.target;
    return view.target.top_rows(to_whole<int>(std::round(view.world.strips[*strip].ground * view.scale)));
}

void draw_hanging_row(const FrameView& view, const WindowRect& window, const std::vector<Icicle>& row,
                      std::span<const WindowRect> above) {
    const float scale = view.scale;
    for (const Icicle& icicle : row) {
        const float x = window.left + icicle.x;
        const float y = window.bottom;
        // Tested at the root and at half length; one covered point hides the whole icicle. A
        // window that covers just the tip does not.
        if (icicle.length < 1 || covered(above, x, y) || covered(above, x, y + icicle.length / 2)) continue;
        const Vec2 root = view.px(x, y);
        if (behind_taskbar(view.world.strips, x, y)) continue;
        const PixelBuffer target = above_taskbar(view, x, y);
        draw_window_icicle(target, icicle, root, scale);

        const float drip = icicle.drip_phase;
        if (!(drip > 0.05f)) continue;
        const float tip = root.y + icicle.length * scale;
        // The bead swells and sinks as drip_phase grows, and its top stays half a px inside the
        // icicle so that it looks attached. At phase 1 and scale 1 the radius is 2.4 and the lower
        // end lies 13.4 px below the tip.
        const float radius = (0.95f * drip + 1.45f) * scale;
        draw_drop(target, root.x, tip - 0.5f * scale, tip + (7.8f * drip + 3.2f) * scale + radius, radius, 0.28f,
                  0.95f);
    }
}

void draw_icicles(const FrameView& view) {
    const World& world = view.world;
    const float scale = view.scale;
    const IcicleField& field = world.icicle_field;
    for_each_window(world, field.rows, [&](const WindowRect& window, const auto& row, auto above) {
        draw_hanging_row(view, window, row, above);
    });
    for (const FallingIcicle& icicle : field.falling) {
        // A falling icicle is hidden only by windows in front of the one it broke from. Once that
        // window is gone, windows_above returns all of them and any can hide it.
        if (covered(windows_above(world, icicle.window), icicle.x, icicle.y)) continue;
        draw_falling_icicle(above_taskbar(view, icicle.x, icicle.y), view.px(icicle.x, icicle.y), icicle.length * scale,
                            icicle.width * scale, icicle.angle, scale);
    }
    for (const IcicleDrip& drip : field.drips) {
        if (covered(windows_above(world, drip.window), drip.x, drip.y)) continue;
        const float radius = 0.92f * drip.radius * scale;
        draw_drop(above_taskbar(view, drip.x, drip.y), drip.x * scale, (drip.y - drip.streak) * scale,
                  drip.y * scale + radius, radius, 0.14f, 0.92f);
    }
}

void draw_surfaces(const FrameView& view) {
    const Settings& settings = view.settings;
    if (settings.snow_on_icons && (view.is(WeatherEffect::Snow) || view.snow_fades())) {
        for (const IconCap& cap : view.world.icon_caps) draw_icon_cap(view.target, cap.cap_pile, view.scale);
    }
    // Both snow layers must run before the return on pile_on_windows, since they also paint the
    // snow that fades after that setting was switched off. Icicles, leaves and rain marks have no
    // such fading and stop at once.
    draw_ground_snow(view);
    draw_window_snow(view);
    if (!settings.pile_on_windows) return;
    if (view.is(WeatherEffect::Snow) && settings.icicles) draw_icicles(view);
    if (traits_of(view.settings.season).drops_leaves) draw_resting_leaves(view);
    if (view.is(WeatherEffect::Rain)) draw_rain_on_windows(view);
}

void draw_knocked_ornament(const FrameView& view, const KnockedOrnament& ball) {
    const Vec2 centre = view.px(ball.x, ball.y);
    const float radius = ball.radius * view.scale;
    // Fully visible up to age 8, then fading to nothing at age 9.
    const float fade = clamp_to(9 - ball.age, 0, 1);
    const Rgb colour{ball.r, ball.g, ball.b};
    // The cap turns with the ball: at angle 0 it sits 0.9 radii straight above the centre, after a
    // quarter turn the same distance to the right. The highlight further down ignores the angle,
    // so the light keeps coming from the upper left.
    const Vec2 cap{std::sin(ball.angle) * 0.9f * radius, -std::cos(ball.angle) * 0.9f * radius};
    fill_shaded_ellipse(view.target, centre, radius, radius, 0, {scaled(colour, 1.12f), scaled(colour, 0.58f)},
                        0.98f * fade);
    fill_soft_disc(view.target, centre + cap, 1.3f * view.scale, {0.95f, 0.9f, 0.7f}, 0.95f * fade);
    fill_soft_disc(view.target, centre - Vec2{0.34f, 0.34f} * radius, 0.32f * radius, {1, 1, 1}, 0.9f * fade);
}

// Offsets and radius are in unit px from the middle of the print. The dots are painted in table
// order, so halos have to stand first or they would whiten the dark dots.
struct PrintDot {
    float x, y, radius, alpha;
    bool halo;  // of light snow round the print
};

// clang-format off
constexpr PrintDot boot_print[] = {
    {-1.80f, 0.60f, 1.60f, 0.32f, true},
    { 1.80f, 0.60f, 1.60f, 0.32f, true},
    {-1.80f, 0.00f, 1.50f, 1.00f, false},
    { 1.80f, 0.00f, 1.50f, 1.00f, false},
};
constexpr PrintDot paw_print[] = {
    { 0.00f,  1.10f, 2.00f, 0.35f, true},
    { 0.00f,  0.55f, 1.85f, 1.00f, false},
    {-1.75f, -1.10f, 0.92f, 0.95f, false},
    { 0.00f, -1.65f, 0.96f, 0.95f, false},
    { 1.75f, -1.10f, 0.92f, 0.95f, false},
};
// clang-format on

void draw_footprint(const FrameView& view, const Footprint& print) {
    const float age = clamp_to(print.age / Footprint::life, 0, 1);
    // Squaring the age keeps the print strong for long and lets it go quickly at the end: 0.68
    // when fresh, 0.51 at half its life, 0 at the end.
    const float fade = 0.68f * (1 - age * age);
    // The two tables differ in length and so in type; naming the span on one side gives the
    // conditional a common type.
    const std::span<const PrintDot> dots = print.paw ? std::span<const PrintDot>(paw_print) : boot_print;
    for (const PrintDot& dot : dots) {
        fill_soft_disc(view.target, view.px(print.x, print.y) + Vec2{dot.x, dot.y} * view.figure_scale,
                       dot.radius * view.figure_scale, dot.halo ? Rgb{1, 1, 1} : Rgb{0.44f, 0.58f, 0.78f},
                       dot.alpha * fade);
    }
}

void draw_desk_things(const FrameView& view) {
    const World& world = view.world;
    const float scale = view.scale;
    for (const FestiveTree& tree : world.festive_trees) {
        draw_festive_tree(view.target, tree, scale, view.figure_scale);
    }
    for (const KnockedOrnament& ball : world.knocked_ornaments) draw_knocked_ornament(view, ball);
    if (view.settings.fairy_lights) {
        // The anchors have to be filled before light_string turns them into the string that is
        // drawn.
        std::vector<SurfaceSpan> anchors;
        fairy_light_anchors(world, anchors);
        draw_fairy_lights(view.target, world.fairy_string, light_string(world, anchors),
                          view.settings.music_sync ? world.music_level : 0.0f, scale);
    }
    for (const Footprint& print : world.footprints) draw_footprint(view, print);
    for (const ShootingStar& star : world.shooting_stars) draw_shooting_star(view.target, star, scale);
    draw_fireflies(view.target, world, view.settings.snow_behind_windows, scale);
    draw_ice_ledges(view.target, world.ice_ledges, scale);
    draw_campfire(view.target, world.campfire, ground_at(world, world.campfire.x), scale, view.figure_scale);
    draw_cocoa_mug_toy(view.target, world.cocoa_mug, ground_at(world, world.cocoa_mug.x), scale, view.figure_scale);
}

void draw_visitor(const FrameView& view, size_t visitor, const Rect& reach, const std::function<void()>& draw) {
    draw_on_monitor(view.target, view.world, view.scale, visitor_strip(view.world, visitor), reach, draw);
}

// Round a figure's feet; `above` reaches from the ground up to what it throws in the air.
Rect reach_of(const FrameView& view, float x, float ground_y, float to_sides, float above) {
    // Takes unit px and returns world px. For the train's 420 and 280 at x 1000, ground 1000 and
    // character_scale 2, the box runs from 160 to 1840 and from 440 to 1040. Choose the sides
    // amply: draw_on_monitor trusts them, and a figure wider than its reach can spill onto the
    // next monitor unclipped.
    const float scale = view.character_scale;
    return {x - to_sides * scale, ground_y - above * scale, x + to_sides * scale, ground_y + 20 * scale};
}

void draw_large_visitors(const FrameView& view) {
    const World& world = view.world;
    const FishingSpot& spot = world.fishing_spot;
    if (spot.active) {
        draw_ice_fishing(view.target, spot, ground_at(world, spot.x), view.scale, view.figure_scale);
    }
    const Train& train = world.train;
    // Smoke outlasts the train, so it is still drawn while puffs are left. The yeti below is
    // treated likewise for its snowballs, bubbles and rolling ball.
    if (train.active || !train.puffs.empty()) {
        const float ground_y = strip_frame(world, visitor_strip(world, VisitorStrip::Train)).ground_y;
        draw_visitor(view, VisitorStrip::Train, reach_of(view, train.x, ground_y, 420, 280),
                     [&] { draw_figure(view, draw_train, train, ground_y); });
    }
    const Yeti& yeti = world.yeti;
    if (yeti.active || !yeti.snowballs.empty() || !yeti.bubbles.empty() || yeti.ball_rolling) {
        const float ground_y = visitor_ground_y(world, VisitorStrip::Yeti, yeti.x);
        draw_visitor(view, VisitorStrip::Yeti, reach_of(view, yeti.x, ground_y, 120, 220),
                     [&] { draw_figure(view, draw_yeti, yeti, ground_y); });
    }
}

void draw_companions(const FrameView& view, RendererState& lists, FrameLabels& labels) {
    // A copy, so that rescaling to unit px leaves the world as it is. The thing is drawn in two
    // halves with the actor layer between them, which lets the actors stand inside it.
    GroupPlay play = view.world.pet_director.group;
    if (play.state != GroupPlayState::Idle) play.rescale(1 / view.character_scale);
    draw_group_thing_back(view.target, play, view.figure_scale);
    draw_actor_layer(view.target, view.world, view.settings, view.scale, lists, labels);
    draw_group_thing_front(view.target, play, view.figure_scale);
}

void draw_penguins(const FrameView& view) {
    const World& world = view.world;
    const Penguin& leader = world.penguin_leader;
    if (!leader.family_active()) return;
    // A leader that has left still tells the ground of the others.
    const float ground_y = visitor_ground_y(world, VisitorStrip::Penguins, leader.x);
    const auto draw = [&] { draw_figure(view, draw_penguin, leader, ground_y); };
    // A held penguin is drawn without clipping, since the pointer may carry it across the edge
    // between monitors.
    if (leader.held) return draw();

    const float around = 45 * view.character_scale;
    // Grows to hold the leader and all the chicks, as one draw call paints the whole family. With
    // a leader at 500, chicks at 440 and 380 and scale 1, it ends up as 335 to 545.
    Span reach{leader.x - around, leader.x + around};
    for (const Penguin& chick : leader.followers) {
        reach = {std::min(reach.x0, chick.x - around), std::max(reach.x1, chick.x + around)};
    }
    draw_visitor(view, VisitorStrip::Penguins, {reach.x0, 0, reach.x1, world.world_height}, draw);
}

void draw_small_visitors(const FrameView& view) {
    const World& world = view.world;
    draw_penguins(view);
    const Snowplow& plow = world.snowplow;
    if (plow.active) {
        const float around = 200 * view.character_scale;
        const float ground_y = strip_frame(world, visitor_strip(world, VisitorStrip::Snowplow)).ground_y;
        draw_visitor(view, VisitorStrip::Snowplow, {plow.x - around, 0, plow.x + around, world.world_height},
                     [&] { draw_figure(view, draw_snowplow, plow, ground_y); });
    }
    if (!fox_is_actor(world) && !fox_passes_story(world)) {
        draw_desktop_fox(view.target, world, view.settings, view.scale, view.character_scale);
    }
}

void draw_ripple(const FrameView& view, const Ripple& ripple) {
    // The ring widens from 2.5 by 0.6 to 12.5 by 2.6 world px while it fades from 0.62 to 0.
    // Halfway it is 7.5 by 1.6 with an alpha of about 0.25.
    const float growth = clamp_to(ripple.age / ripple.life, 0, 1);
    stroke_ellipse(view.target, view.px(ripple.x, ripple.y), (10 * growth + 2.5f) * view.scale,
                   (2 * growth + 0.6f) * view.scale, 0.7f * view.scale, {0.8f, 0.92f, 1.0f},
                   std::pow(1 - growth, 1.3f) * 0.62f);
}

void draw_loose_snow(const FrameView& view, RendererState& lists) {
    const World& world = view.world;
    if (!view.is(WeatherEffect::Snow)) return;
    for (const SnowLump& lump : world.snow_lumps) draw_snow_lump(view.target, lump, view.scale);
    // Lumps show in any snow; what follows needs both settings.
    if (!view.settings.roll_snowballs || !view.settings.pile_on_windows) return;
    if (!world.snowballs.empty()) draw_snowmen_sorted(view.target, world, view.scale, lists);
    draw_throw_preview(view.target, world, view.scale);

    // The head that would take the held hat, nose or scarf lights up.
    const auto held = std::find_if(world.loose_items.begin(), world.loose_items.end(),
                                   [](const LooseItem& item) { return item.held; });
    if (held != world.loose_items.end()) {
        // No glow when no head is found for the item. It is painted after the snowmen and before
        // the items, so it lies on the head and under the held item.
        if (const std::optional<ItemAnchor> anchor = nearest_snowball_to_item(world, *held)) {
            draw_glow(view.target, view.px(anchor->x, anchor->y), 1.1f * held->size * view.scale, {1.0f, 0.95f, 0.7f},
                      0.45f, 0.5f);
        }
    }
    // Two passes over the same list: items lying about first, then the held one, so that it is on
    // top wherever it stands in the list.
    for (const bool in_hand : {false, true}) {
        for (const LooseItem& item : world.loose_items) {
            if (item.held == in_hand) draw_loose_item(view.target, item, view.scale);
        }
    }
}

SleighGround ground_under_sleigh(const World& world) {
    SleighGround ground;
    // Looks up one ground height for each offset, mirrored by the direction: an offset of 50 at x
    // 300 with dir -1 asks for x 250. The results are written without a bounds check, so
    // SleighGround needs room for as many values as there are offsets.
    std::ranges::transform(sleigh_and_reindeer, ground.begin(), [&](float ahead) {
        return ground_at(world, world.santa_visit.x + ahead * world.santa_visit.dir);
    });
    return ground;
}

void draw_signs_and_toys(const FrameView& view, RendererState& lists, FrameLabels& labels) {
    const World& world = view.world;
    const float scale = view.scale;
    draw_bubbles(view.target, world.bubbles, scale, view.figure_scale, world.strips, labels);
    // An infinite or undefined remaining time shows no timer, nor does one that has run out.
    if (std::isfinite(world.focus.remaining) && world.focus.remaining > 0) {
        draw_focus_timer(view.target, open_sky(world), world.focus.remaining, world.focus.total, scale);
    }
    draw_slingshot(view.target, world.slingshot, scale);
    draw_wish_card(view.target, world.santa_visit, ground_under_sleigh(world), scale);
    draw_sparkle_particles(view.target, world.wand_sparkles, scale);
    draw_loose_snow(view, lists);
    for (const SnowballFragment& puff : world.snowball_fragments) {
        if (!(puff.alpha > 0.03f)) continue;
        draw_glow(view.target, view.px(puff.x, puff.y), 1.7f * puff.size * scale, {0.97f, 0.98f, 1.0f},
                  0.85f * puff.alpha, 0.45f);
    }
    if (world.laser_dot.was_on || !world.laser_dot.trail.empty()) {
        draw_laser_trail(view.target, world.laser_dot, scale);
    }
}

// A pixel without any alpha lets the pointer through to the windows below.
void catch_pointer_everywhere(const PixelBuffer& target) {
    for (uint32_t& pixel : target.pixels) {
        // Alpha is the top byte; 0x01000000 is black with alpha 1 of 255, too faint to see. Pixels
        // that already have some alpha keep their value.
        if (pixel >> 24 == 0) pixel = 0x01000000;
    }
}

}  // namespace

// A reach that lies within the home monitor from side to side is drawn directly, which spares the
// clipping. Only x is compared; the height matters just for the box. On a home from 0 to 1920, a
// reach of 1800 to 2040 sticks out, so the drawing is clipped against the other monitors, excluded
// ones among them. The index home must be a valid strip.
void draw_on_monitor(const PixelBuffer& target, const World& world, float scale, size_t home, const Rect& reach,
                     const std::function<void()>& draw) {
    const StripFrame strip = strip_frame(world, home);
    if (reach.x0 >= strip.left && reach.x1 <= strip.left + strip.width) return draw();
    std::vector<Rect> others;
    for (size_t i = 0; i < world.strips.size(); ++i) {
        const MonitorStrip& other = world.strips[i];
        if (i != home) others.push_back({other.x0, other.y0, other.x1, other.y1});
    }
    const PixelBox box = pixel_box(target, reach.x0 * scale, reach.y0 * scale, reach.x1 * scale, reach.y1 * scale);
    draw_particle_clipped(target, box, others, nullptr, scale, draw);
}

void draw_world(const PixelBuffer& target, const World& world, const Settings& settings, float scale,
                RendererState& lists, FrameStats& stats, bool rainbow_cached) {
    const float character_scale = unit_scale(world);
    const FrameView view{target,
                         world,
                         settings,
                         scale,
                         character_scale,
                         character_scale * scale,
                         settings.wind_speed_px(),
                         particle_context(world, settings)};
    FrameLabels labels;
    // Never less than 120 world px, even for small figures: at scale 1.5 a character_scale of 0.5
    // gives 180 device px and one of 2 gives 360.
    labels.spacing = 120 * scale * std::max(character_scale, 1.0f);

    // The add_to calls sit between the layers, and fx, snow and chars come up more than once
    // because the drawing order splits their work. A new layer belongs before the call whose
    // counter should include it.
    StageClock clock;
    draw_sky(view);
    draw_foggy_glass(target, world.foggy_glass, scale);
    draw_rain_sky(view, lists.rainbow, rainbow_cached);
    draw_fireworks_layer(target, world.fireworks_show, scale, !settings.reduced_motion());
    draw_countdown(view);
    clock.add_to(stats.fx);

    draw_particles_behind(view);
    draw_haze(view);
    clock.add_to(stats.snow);

    draw_surfaces(view);
    clock.add_to(stats.piles);

    draw_desk_things(view);
    clock.add_to(stats.fx);

    draw_large_visitors(view);
    clock.add_to(stats.chars);

    draw_companions(view, lists, labels);
    clock.add_to(stats.pets);

    draw_small_visitors(view);
    clock.add_to(stats.chars);

    // The fire itself was drawn before the figures; its glow comes after them so that it also
    // falls on them.
    draw_campfire_glow(target, world.campfire, ground_at(world, world.campfire.x), scale, view.figure_scale);
    for (const Ripple& ripple : world.ripples) draw_ripple(view, ripple);
    draw_signs_and_toys(view, lists, labels);
    clock.add_to(stats.fx);

    // Has to follow the companions and the bubbles, as they receive the labels and heart_drawn is
    // only final after them.
    draw_particles_in_front(view, labels.heart_drawn);
    clock.add_to(stats.snow);

    // Menu and tip come after the last particles, so no flake covers them.
    if (world.tree_menu.state != TreeMenuState::Closed) draw_tree_menu(target, world.tree_menu, scale);
    if (world.tip) draw_tip(target, *world.tip, scale);

    // Must stay behind the last draw call: only then are the pixels with no alpha those that
    // nothing has painted.
    if (settings.ice_brush_on) catch_pointer_everywhere(target);
    clock.add_to(stats.fx);
}
