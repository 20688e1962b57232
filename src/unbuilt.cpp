// Declared and called, but not written yet: an empty body each. The bodies are weak, so a written one counts as soon
// as it is there.

#include "base/noise.h"
#include "base/utf8.h"
#include "config/autostart.h"
#include "config/excluded_apps.h"
#include "config/hotkey.h"
#include "config/scene_file.h"
#include "config/season_clock.h"
#include "config/settings.h"
#include "config/settings_file.h"
#include "config/wallpaper_thumbnails.h"
#include "config/wallpapers.h"
#include "config/weather_code.h"
#include "draw/app_icon.h"
#include "draw/blend.h"
#include "draw/clip_spans.h"
#include "draw/dirty_tiles.h"
#include "draw/discs.h"
#include "draw/face_parts.h"
#include "draw/figure_scratch.h"
#include "draw/glow.h"
#include "draw/glow_digits.h"
#include "draw/half_res_layer.h"
#include "draw/hanging_icicle.h"
#include "draw/ice_hole.h"
#include "draw/item_icon.h"
#include "draw/lines.h"
#include "draw/outlines.h"
#include "draw/particle_sprite.h"
#include "draw/pixel_buffer.h"
#include "draw/pixel_font.h"
#include "draw/shaded.h"
#include "draw/sprites.h"
#include "draw/star_icon.h"
#include "draw/tables.h"
#include "online/live_weather.h"
#include "online/update_check.h"
#include "panel/layout.h"
#include "panel/panel.h"
#include "platform/audio_device.h"
#include "platform/autostart.h"
#include "platform/canvas.h"
#include "platform/clipboard.h"
#include "platform/desktop.h"
#include "platform/helpers.h"
#include "platform/hotkeys.h"
#include "platform/https.h"
#include "platform/links.h"
#include "platform/overlay_window.h"
#include "platform/panel_window.h"
#include "platform/pictures.h"
#include "platform/pointer.h"
#include "platform/process.h"
#include "platform/session.h"
#include "platform/timers.h"
#include "platform/tray.h"
#include "platform/wallpaper.h"
#include "renderer/effects/things.h"
#include "renderer/effects/weather.h"
#include "renderer/frame_driver.h"
#include "renderer/pet_rig/companions.h"
#include "renderer/pet_rig/costume.h"
#include "renderer/props/props.h"
#include "renderer/rig_renderer/figures.h"
#include "renderer/widgets/widgets.h"
#include "shell/activity_guard.h"
#include "shell/render_thread.h"
#include "shell/shared_state.h"
#include "shell/text_items.h"
#include "sound/audio_thread.h"
#include "world/cute_pets/fox.h"
#include "world/cute_pets/pet.h"
#include "world/cute_pets/pet_director.h"
#include "world/input/commands.h"
#include "world/input/events.h"
#include "world/input/pointer.h"
#include "world/placement.h"
#include "world/poses/appearance.h"
#include "world/poses/bird_pose.h"
#include "world/poses/pet_pose.h"
#include "world/poses/rig_pose.h"
#include "world/poses/seal_pose.h"
#include "world/queries.h"
#include "world/saved_scene.h"
#include "world/scenes/prop.h"
#include "world/scenes/scene.h"
#include "world/scenes/stage.h"
#include "world/strip.h"
#include "world/tick/tick.h"
#include "world/toys/desk_toys.h"
#include "world/toys/festive_tree.h"
#include "world/toys/ice_ledge.h"
#include "world/toys/loose_items.h"
#include "world/toys/slingshot.h"
#include "world/toys/snowball.h"
#include "world/toys/snowman.h"
#include "world/toys/treat.h"
#include "world/unit_frame.h"
#include "world/visitors/bubble.h"
#include "world/visitors/card_link.h"
#include "world/visitors/mug_stand.h"
#include "world/visitors/penguin.h"
#include "world/visitors/santa_letter.h"
#include "world/visitors/santa_visit.h"
#include "world/visitors/snowplow.h"
#include "world/visitors/train.h"
#include "world/visitors/visits.h"
#include "world/visitors/yeti.h"
#include "world/weather/fireworks.h"
#include "world/weather/foggy_glass.h"
#include "world/weather/frost.h"
#include "world/weather/icicles.h"
#include "world/weather/leaves.h"
#include "world/weather/night_sky.h"
#include "world/weather/particle.h"
#include "world/weather/pile.h"
#include "world/weather/rain.h"
#include "world/world.h"

#define UNBUILT __attribute__((weak))

// base/noise.h
UNBUILT float value_noise_1d(float, uint32_t) { return {}; }

// base/utf8.h
UNBUILT char32_t next_character(std::string_view, size_t &) { return {}; }
UNBUILT void append_character(std::string &, char32_t) {}
UNBUILT size_t count_characters(std::string_view) { return {}; }
UNBUILT std::string_view first_characters(std::string_view, size_t) { return {}; }
UNBUILT std::string clean_santa_name(std::string_view) { return {}; }

// config/autostart.h
UNBUILT void set_launch_at_startup(bool) {}
UNBUILT bool sync_autostart_at_launch(Settings &) { return {}; }

// config/excluded_apps.h
UNBUILT std::vector<std::string> default_excluded_apps() { return {}; }
UNBUILT std::vector<std::string> load_excluded_apps() { return {}; }
UNBUILT void open_excluded_apps_in_notepad() {}

// config/hotkey.h
UNBUILT std::optional<Hotkey> Hotkey::from_parts(uint32_t, uint32_t) { return {}; }
UNBUILT std::optional<Hotkey> Hotkey::parse(std::string_view) { return {}; }
UNBUILT std::optional<std::string> Hotkey::key_name(uint32_t) { return {}; }
UNBUILT std::string Hotkey::to_text() const { return {}; }

// config/scene_file.h
UNBUILT std::optional<SceneFile> load_scene_file() { return {}; }
UNBUILT bool save_scene_file(const SceneFile &) { return {}; }

// config/season_clock.h
UNBUILT SunsetChange auto_sunset_season(Settings &, int, SunsetState &) { return {}; }
UNBUILT std::string monitor_label(int, int, int, int) { return {}; }
UNBUILT std::vector<bool> monitor_enabled(std::span<const PanelMonitor>, ScreensMode, std::span<const std::string>) { return {}; }

// config/settings.h
UNBUILT void Settings::set_preset(Preset) {}
UNBUILT void Settings::apply_cozy_winter() {}
UNBUILT void Settings::reset_keep_personal() {}
UNBUILT float Settings::wind_speed_px() const { return {}; }
UNBUILT bool Settings::reduced_motion() const { return {}; }

// config/settings_file.h
UNBUILT ParsedSettings parse_settings(std::string_view) { return {}; }
UNBUILT Settings load_settings() { return {}; }
UNBUILT void save_settings(const Settings &) {}
UNBUILT std::optional<Settings> load_config_file(std::string_view, std::string &) { return {}; }
UNBUILT std::optional<std::string> get_settings_notice() { return {}; }
UNBUILT void set_settings_notice(std::optional<std::string>) {}
UNBUILT std::string normalize_user_text(std::string_view) { return {}; }

// config/wallpaper_thumbnails.h
UNBUILT WallpaperThumbnails & wallpaper_thumbnails() {
    static WallpaperThumbnails nothing{};
    return nothing;
}
UNBUILT void load_wallpaper_thumbnails(WeatherEffect) {}

// config/wallpapers.h
UNBUILT bool season_has_wallpaper(WeatherEffect) { return {}; }
UNBUILT std::optional<std::string> apply_wallpaper(WeatherEffect, uint32_t) { return {}; }
UNBUILT void remember_original_wallpaper(Settings &) {}
UNBUILT bool restore_original_wallpaper(Settings &) { return {}; }

// config/weather_code.h
UNBUILT std::string preset_code_export(const Settings &) { return {}; }
UNBUILT bool preset_code_import(Settings &, std::string_view) { return {}; }

// draw/app_icon.h
UNBUILT std::vector<uint32_t> render_app_icon(int) { return {}; }

// draw/blend.h
UNBUILT ByteColor::ByteColor(Rgb) {}

// draw/clip_spans.h
UNBUILT void draw_particle_clipped(const PixelBuffer &, const PixelBox &, std::span<const Rect>, const Rect *, float, const std::function<void ()> &) {}
UNBUILT void collect_open_spans(std::span<const Rect>, float, float, float, std::vector<RowSpan> &, std::vector<RowSpan> &) {}
UNBUILT std::pair<int, int> span_rainbow_row(RainbowRow &, float, float) { return {}; }

// draw/dirty_tiles.h
UNBUILT DirtyTiles::DirtyTiles(int, int) {}
UNBUILT void DirtyTiles::resize(int, int) {}
UNBUILT void DirtyTiles::clear() {}
UNBUILT void DirtyTiles::merge(const DirtyTiles &) {}
UNBUILT void DirtyTiles::mark(const PixelBox &) {}
UNBUILT std::optional<PixelBox> DirtyTiles::bounds() const { return {}; }
UNBUILT int DirtyTiles::count() const { return {}; }
UNBUILT void mark_dirty_rect(const PixelBuffer &, const PixelBox &) {}
UNBUILT FrameTarget::FrameTarget(const PixelBuffer &, DirtyTiles &) {}
UNBUILT FrameTarget::~FrameTarget() {}

// draw/discs.h
UNBUILT void fill_soft_disc(const PixelBuffer &, Vec2, float, Rgb, float) {}
UNBUILT void fill_disc(const PixelBuffer &, Vec2, float, Rgb, float) {}
UNBUILT void draw_sparkle(const PixelBuffer &, Vec2, float, float, float) {}
UNBUILT void draw_heart(const PixelBuffer &, Vec2, float, float) {}

// draw/face_parts.h
UNBUILT void draw_eye(const PixelBuffer &, Vec2, const EyeStyle &, EyeType, float, Vec2, float, float, float, float) {}
UNBUILT void fill_eye_shape(const PixelBuffer &, Vec2, float, const EyeStyle &, Vec2, EyeType, float, float, float) {}
UNBUILT void draw_spiral_eye(const PixelBuffer &, Vec2, float, const EyeStyle &, float, float, float) {}
UNBUILT void draw_arc_stroke(const PixelBuffer &, Vec2, float, float, float, Rgb, float) {}
UNBUILT void draw_ground_shadow(const PixelBuffer &, Vec2, float, float, float) {}

// draw/figure_scratch.h
UNBUILT FigureScratch & figure_scratch(bool) {
    static FigureScratch nothing{};
    return nothing;
}
UNBUILT void blit_figure_sprite(const PixelBuffer &, const PixelBuffer &, int64_t, int64_t, float, const FigureBlitStyle &, float) {}

// draw/glow.h
UNBUILT void draw_glow(const PixelBuffer &, Vec2, float, Rgb, float, float) {}

// draw/glow_digits.h
UNBUILT void draw_glow_digit(const PixelBuffer &, char, Vec2, float, float, float, float) {}
UNBUILT void draw_countdown_number(const PixelBuffer &, uint8_t, float, Vec2, float, float) {}

// draw/half_res_layer.h
UNBUILT Ink smoke_look(const SmokePuff &) { return {}; }
UNBUILT void draw_half_res_layer(const PixelBuffer &, std::span<const SmokePuff>, float) {}
UNBUILT void release_half_res_layer() {}

// draw/hanging_icicle.h
UNBUILT void draw_hanging_icicle(const PixelBuffer &, Vec2, float, float, float) {}

// draw/ice_hole.h
UNBUILT void draw_ice_hole(const PixelBuffer &, Vec2, float, float, float, float, float, float, float, float) {}

// draw/item_icon.h
UNBUILT void draw_item_icon(const PixelBuffer &, Vec2, uint8_t, uint8_t, float, float) {}

// draw/lines.h
UNBUILT void draw_line(const PixelBuffer &, Vec2, Vec2, float, Rgb, float) {}
UNBUILT void draw_tapered_capsule(const PixelBuffer &, Vec2, Vec2, float, float, Rgb, float, float) {}
UNBUILT void fill_triangle(const PixelBuffer &, Vec2, Vec2, Vec2, Rgb, float) {}
UNBUILT void draw_wood_stick(const PixelBuffer &, Vec2, float, Vec2, float, float) {}
UNBUILT void draw_candy_stick(const PixelBuffer &, Vec2, Vec2, float, float, float) {}

// draw/outlines.h
UNBUILT void fill_round_rect(const PixelBuffer &, Vec2, float, float, float, Rgb, float) {}
UNBUILT void fill_rotated_round_rect(const PixelBuffer &, Vec2, float, float, float, float, Vec2, Rgb, float) {}
UNBUILT void stroke_ellipse(const PixelBuffer &, Vec2, float, float, float, Rgb, float) {}
UNBUILT void draw_carrot(const PixelBuffer &, Vec2, float, float, float, float, float) {}

// draw/particle_sprite.h
UNBUILT void draw_particle_sprite(const PixelBuffer &, Vec2, float, float, float, uint8_t, uint8_t, float) {}
UNBUILT void bake_particle_sprite(const PixelBuffer &, uint8_t, uint8_t) {}

// draw/pixel_buffer.h
UNBUILT PixelBuffer PixelBuffer::top_rows(int) const { return {}; }
UNBUILT PixelBox pixel_box(const PixelBuffer &, float, float, float, float) { return {}; }

// draw/pixel_font.h
UNBUILT const Glyph & pixel_glyph(char32_t) {
    static Glyph nothing{};
    return nothing;
}
UNBUILT float measure_text(std::string_view, float) { return {}; }
UNBUILT void draw_text(const PixelBuffer &, std::string_view, Vec2, float, float, Rgb, float) {}
UNBUILT void release_glyphs() {}

// draw/shaded.h
UNBUILT void fill_shaded_capsule(const PixelBuffer &, Vec2, float, Vec2, float, ShadeColors, float) {}
UNBUILT void fill_shaded_ellipse(const PixelBuffer &, Vec2, float, float, float, ShadeColors, float) {}
UNBUILT void fill_shaded_round_box(const PixelBuffer &, Vec2, float, float, float, float, Vec2, ShadeColors, float) {}
UNBUILT void fill_shaded_quad(const PixelBuffer &, const std::array<Vec2, 4> &, ShadeColors, float) {}

// draw/sprites.h
UNBUILT void with_sprite_cache(const PixelBuffer &, const SpriteSampleJob &) {}
UNBUILT void release_sprites() {}
UNBUILT void blit_square_sprite(const PixelBuffer &, const FrostBlit &) {}

// draw/star_icon.h
UNBUILT void draw_star_icon(const PixelBuffer &, Vec2, float, float) {}

// draw/tables.h
UNBUILT FrostInk frost_ramp(int) { return {}; }
UNBUILT float table_sin(float) { return {}; }
UNBUILT float table_power(PowerTable, float) { return {}; }
UNBUILT bool has_avx2() { return {}; }

// online/live_weather.h
UNBUILT std::atomic<bool> & weather_fetch_running() {
    static std::atomic<bool> nothing{};
    return nothing;
}
UNBUILT std::atomic<uint8_t> & fetched_weather_code() {
    static std::atomic<uint8_t> nothing{};
    return nothing;
}
UNBUILT Locked<std::optional<time_point>> & last_weather_fetch() {
    static Locked<std::optional<time_point>> nothing{};
    return nothing;
}
UNBUILT void maybe_fetch_weather(bool, bool) {}

// online/update_check.h
UNBUILT std::atomic<bool> & update_check_running() {
    static std::atomic<bool> nothing{};
    return nothing;
}
UNBUILT Locked<std::string> & latest_version() {
    static Locked<std::string> nothing{};
    return nothing;
}
UNBUILT void start_update_check(bool, std::function<void (UpdateResult, bool)>) {}
UNBUILT std::pair<std::string, std::string> update_check_texts(UpdateResult, std::string_view) { return {}; }

// panel/layout.h
UNBUILT PanelLayout build_panel_layout(uint8_t, const Settings &, const PanelView &) { return {}; }

// panel/panel.h
UNBUILT Panel Panel::create() { return {}; }
UNBUILT void Panel::toggle(Settings &) {}
UNBUILT void Panel::refresh(const Settings &) {}
UNBUILT void Panel::reposition(const Settings &) {}
UNBUILT void Panel::render(const Settings &) {}
UNBUILT void Panel::open_wish_box(Settings &) {}
UNBUILT void Panel::hide() {}
UNBUILT bool Panel::handle_input(Settings &, const PanelInput &) { return {}; }

// platform/audio_device.h
UNBUILT std::unique_ptr<AudioDevice> open_audio_device(std::function<void ()>) { return {}; }
UNBUILT float audio_peak() { return {}; }

// platform/autostart.h
UNBUILT std::optional<std::string> read_autostart() { return {}; }
UNBUILT bool write_autostart(std::optional<std::string>) { return {}; }
UNBUILT bool autostart_blocked() { return {}; }

// platform/canvas.h
UNBUILT std::unique_ptr<Canvas> make_canvas(std::span<uint32_t>, int, int, float) { return {}; }
UNBUILT Vec2 measure_text_block(std::string_view, const TextStyle &, float) { return {}; }

// platform/clipboard.h
UNBUILT std::optional<std::string> clipboard_get_text() { return {}; }
UNBUILT bool clipboard_set_text(std::string_view) { return {}; }

// platform/desktop.h
UNBUILT std::vector<DesktopWindow> desktop_windows() { return {}; }
UNBUILT WindowHandle foreground_window() { return {}; }
UNBUILT WindowProgram window_program(WindowHandle) { return {}; }
UNBUILT std::vector<Monitor> monitors() { return {}; }
UNBUILT std::vector<PixelBox> taskbars() { return {}; }
UNBUILT PixelBox virtual_screen() { return {}; }
UNBUILT int display_dpi() { return {}; }
UNBUILT std::optional<bool> presentation_mode() { return {}; }
UNBUILT std::optional<IconGrid> desktop_icon_grid() { return {}; }
UNBUILT std::vector<Rect> read_desktop_icon_rects() { return {}; }

// platform/helpers.h
UNBUILT bool read_reduce_motion() { return {}; }

// platform/hotkeys.h
UNBUILT bool register_hotkey(int, uint32_t, uint32_t, std::function<void (int)>) { return {}; }
UNBUILT void unregister_hotkey(int) {}

// platform/https.h
UNBUILT std::optional<HttpsReply> https_request(std::string_view, std::string_view, std::string_view, int) { return {}; }

// platform/links.h
UNBUILT void open_url(std::string_view) {}
UNBUILT void open_text_editor(std::string_view) {}

// platform/overlay_window.h
UNBUILT std::unique_ptr<OverlayWindow> create_overlay_window(std::string_view, std::function<void (const OverlayEvent &)>) { return {}; }

// platform/panel_window.h
UNBUILT std::unique_ptr<PanelWindow> create_panel_window(std::string_view, std::function<void (const PanelInput &)>) { return {}; }

// platform/pictures.h
UNBUILT std::vector<uint32_t> load_picture(std::string_view, int, int) { return {}; }

// platform/pointer.h
UNBUILT PointerState pointer_state() { return {}; }
UNBUILT uint32_t last_input_time() { return {}; }

// platform/process.h
UNBUILT bool claim_program(std::function<void (CopyRequest)>) { return {}; }
UNBUILT bool ask_running_copy(CopyRequest) { return {}; }
UNBUILT std::string program_path() { return {}; }
UNBUILT uint64_t process_cpu_time() { return {}; }

// platform/session.h
UNBUILT void watch_session(std::function<void (SessionEvent)>) {}
UNBUILT bool on_battery() { return {}; }

// platform/timers.h
UNBUILT bool start_platform(int &, char **) { return {}; }
UNBUILT int run_event_loop() { return {}; }
UNBUILT void quit_event_loop() {}
UNBUILT void post_to_main(std::function<void ()>) {}
UNBUILT std::unique_ptr<Timer> make_timer(std::function<void ()>) { return {}; }

// platform/tray.h
UNBUILT std::unique_ptr<Tray> create_tray(std::span<const uint32_t>, int, std::string_view, std::function<std::vector<TrayItem> ()>, std::function<void (TrayEvent, int)>) { return {}; }

// platform/wallpaper.h
UNBUILT std::vector<std::string> wallpaper_monitors() { return {}; }
UNBUILT std::optional<std::string> get_wallpaper(std::string_view) { return {}; }
UNBUILT bool set_wallpaper(std::string_view, std::string_view) { return {}; }
UNBUILT std::optional<int> get_wallpaper_position() { return {}; }
UNBUILT bool set_wallpaper_position(int) { return {}; }

// renderer/effects/things.h
UNBUILT void draw_festive_trees(const PixelBuffer &, const FestiveTree &, float, float) {}
UNBUILT void draw_campfire(const PixelBuffer &, const Campfire &, float, float, float) {}
UNBUILT void draw_campfire_glow(const PixelBuffer &, const Campfire &, float, float, float) {}
UNBUILT void draw_cocoa_mug_toy(const PixelBuffer &, const CocoaToy &, float, float, float) {}
UNBUILT void draw_ice_fishing(const PixelBuffer &, const MugStand &, float, float, float) {}
UNBUILT void draw_loose_items(const PixelBuffer &, const LooseItem &, float) {}
UNBUILT void draw_snow_lumps(const PixelBuffer &, const SnowLump &, float) {}
UNBUILT void draw_pickup_back(const PixelBuffer &, const GroupPlay &, float) {}
UNBUILT void draw_pickup_front(const PixelBuffer &, const GroupPlay &, float) {}
UNBUILT void draw_ice_ledges(const PixelBuffer &, const std::vector<IceLedge> &, float) {}
UNBUILT void draw_wand_trail(const PixelBuffer &, const LaserDot &, float) {}
UNBUILT void draw_throw_preview(const PixelBuffer &, const World &, float) {}
UNBUILT void draw_band(const PixelBuffer &, float, float, float, float, float, float, float, float) {}
UNBUILT void draw_bubbles(const PixelBuffer &, std::span<const Bubble>, float, float, std::span<const MonitorStrip>, FrameLabels &) {}

// renderer/effects/weather.h
UNBUILT void draw_weather_particle(const PixelBuffer &, const Particle &, float, float, const ParticlePassContext &) {}
UNBUILT void draw_sparkle_particles(const PixelBuffer &, const std::vector<WandSparkle> &, float) {}
UNBUILT void draw_snow_pile(const PixelBuffer &, const Pile &, float, double) {}
UNBUILT void draw_snow_pile_rich(const PixelBuffer &, const Pile &, float, double) {}
UNBUILT void draw_snow_pile_flat(const PixelBuffer &, const Pile &, float) {}
UNBUILT void draw_icon_snow_caps(const PixelBuffer &, const Pile &, float) {}
UNBUILT void draw_spindrift(const PixelBuffer &, const Pile &, float, double, float, float) {}
UNBUILT void draw_resting_particle(const PixelBuffer &, Vec2, const RestingLeaf &, float) {}
UNBUILT void draw_snow_spot(const PixelBuffer &, Vec2, float, float, float) {}
UNBUILT void draw_drop(const PixelBuffer &, float, float, float, float, float, float) {}
UNBUILT void draw_falling_icicle(const PixelBuffer &, Vec2, float, float, float, float) {}
UNBUILT void draw_sky_tint(const PixelBuffer &, const World &, float, float, float) {}
UNBUILT void draw_aurora(const PixelBuffer &, double, float, float) {}
UNBUILT void draw_starfall_sky(const PixelBuffer &, const World &, float, float, float) {}
UNBUILT void draw_shooting_star(const PixelBuffer &, const ShootingStar &, float) {}
UNBUILT void draw_fireflies(const PixelBuffer &, const World &, bool, float) {}
UNBUILT void draw_lightning(const PixelBuffer &, float, const std::vector<Vec2> &, float) {}
UNBUILT void draw_blizzard_haze(const PixelBuffer &, const World &, float, float, float, bool) {}
UNBUILT void draw_fireworks_layer(const PixelBuffer &, const FireworksShow &, float) {}
UNBUILT PixelBox draw_rainbow(const PixelBuffer &, int, float, float, float, std::vector<std::array<uint16_t, 4>> *) { return {}; }
UNBUILT void draw_rainbow_layer(const PixelBuffer &, float, float, float) {}
UNBUILT void draw_foggy_glass(const PixelBuffer &, const FoggyGlass &, float) {}
UNBUILT void draw_frost_corners(const PixelBuffer &, const FrostCorners &, float) {}
UNBUILT void draw_frost_corners_cached(FrostCaches &, const FrostCorners &, int, int, float) {}
UNBUILT void draw_fairy_lights(const PixelBuffer &, const FairyString &, const std::vector<SurfaceSpan> &, float, float) {}

// renderer/frame_driver.h
UNBUILT bool FrameDib::ensure_back_buffer(int, int) { return {}; }
UNBUILT FrameStats render_frame(FrameDriverState &, RendererState &, FrameDib &, const World &, const Settings &, float) { return {}; }
UNBUILT void draw_scene(const PixelBuffer &, const World &, const Settings &, float, RendererState &, FrameStats &, bool) {}
UNBUILT void draw_actor_layer(const PixelBuffer &, const World &, const Settings &, float, RendererState &, FrameLabels &) {}
UNBUILT void draw_snowmen_sorted(const PixelBuffer &, const World &, float, RendererState &) {}

// renderer/pet_rig/companions.h
UNBUILT void composite_pet(const PixelBuffer &, const Pet &, float, float) {}
UNBUILT void draw_pet_costume(const PixelBuffer &, const Pet &, float, Accessory, float) {}
UNBUILT void draw_pet_emotes(const PixelBuffer &, const Pet &, float, float, float, float, bool, bool) {}
UNBUILT void draw_coach_bear(const PixelBuffer &, float, float, float, float, CoachMotion, float, float, float) {}

// renderer/pet_rig/costume.h
UNBUILT void draw_costume_piece(const PixelBuffer &, const CostumeFrame &, Accessory, float) {}

// renderer/props/props.h
UNBUILT void draw_prop(const PixelBuffer &, const Prop &, float) {}

// renderer/rig_renderer/figures.h
UNBUILT void draw_desktop_fox(const PixelBuffer &, const World &, const Settings &, float, float) {}
UNBUILT void draw_penguin(const PixelBuffer &, const Penguin &, float, float) {}
UNBUILT void draw_snowplow(const PixelBuffer &, const Snowplow &, float, float) {}
UNBUILT void draw_train(const PixelBuffer &, const Train &, float, float) {}
UNBUILT void draw_yeti(const PixelBuffer &, const Yeti &, float, float) {}
UNBUILT void draw_santa_sleigh(const PixelBuffer &, const SantaVisit &, float) {}
UNBUILT void draw_gift_box(const PixelBuffer &, float, float, bool, bool, float, float, float, float) {}
UNBUILT void draw_gift_parachute(const PixelBuffer &, float, float, float, float, float) {}

// renderer/widgets/widgets.h
UNBUILT void draw_snowman(const PixelBuffer &, const Snowball &, float) {}
UNBUILT void draw_snowman_hat(const PixelBuffer &, SnowmanHat, uint8_t, float, float, float, float, float, float, float) {}
UNBUILT void draw_slingshot(const PixelBuffer &, const SnowballToy &, float) {}
UNBUILT void draw_toy_shadows(const PixelBuffer &, const std::vector<ToyItem> &, float, float) {}
UNBUILT void draw_toys(const PixelBuffer &, const std::vector<ToyItem> &, const std::vector<Prop> &, float, float) {}
UNBUILT void draw_wish_card(const PixelBuffer &, const SantaVisit &, float) {}
UNBUILT void draw_tree_menu(const PixelBuffer &, const TreeMenu &, float) {}
UNBUILT void draw_tip(const PixelBuffer &, const Tip &, float) {}
UNBUILT void draw_focus_timer(const PixelBuffer &, float, float, float) {}

// shell/activity_guard.h
UNBUILT float ActivityTracker::update(float) { return {}; }
UNBUILT float ActivityTracker::update_music(float, bool) { return {}; }
UNBUILT ActivityTracker open_audio_meter() { return {}; }
UNBUILT void run_activity_guard(App &) {}

// shell/render_thread.h
UNBUILT void render_thread_main(std::shared_ptr<Heartbeat>, std::shared_ptr<SharedState>, std::shared_ptr<FrameExchange>, std::function<void ()>) {}

// shell/shared_state.h
UNBUILT void SharedState::push_input_event(InputEvent) {}
UNBUILT void SharedState::publish(const Settings &, std::vector<InputEvent>) {}
UNBUILT void SharedState::signal_wake_event() {}

// shell/text_items.h
UNBUILT void draw_speech_bubble(const PixelBuffer &, DirtyTiles &, const SpeechBubble &, float) {}

// sound/audio_thread.h
UNBUILT void audio_set_state(bool, bool, float, WeatherEffect, bool) {}
UNBUILT void audio_play_effect(bool, float, SoundCue) {}
UNBUILT void audio_shutdown() {}

// world/cute_pets/fox.h
UNBUILT std::optional<uint32_t> Fox::update(float, float, const Pile &, const std::unordered_map<WindowHandle, Pile> &, std::span<const SurfaceSpan>, Vec2, std::vector<Snowball> &, std::vector<Particle> &, std::optional<FoxPrey>) { return {}; }
UNBUILT void Fox::blend_pose() {}
UNBUILT bool Fox::is_free() const { return {}; }
UNBUILT void Fox::release() {}
UNBUILT void Fox::shift_x(float) {}
UNBUILT void Fox::rescale(float) {}
UNBUILT void Fox::pick_up(Vec2, float, std::vector<Particle> &) {}
UNBUILT void Fox::drop(float, std::span<const SurfaceSpan>, std::vector<Particle> &) {}
UNBUILT void Fox::arrive(float, float) {}
UNBUILT void Fox::startle(float, float, std::vector<Particle> &) {}
UNBUILT void Fox::booped(float, std::vector<Particle> &) {}
UNBUILT void Fox::wake(float, std::vector<Particle> &) {}
UNBUILT bool Fox::get_up() { return {}; }
UNBUILT bool Fox::walk_toward(float) { return {}; }
UNBUILT void Fox::hop_away(float, std::vector<Particle> &) {}
UNBUILT bool Fox::walk_to_step(float, float, float, float) { return {}; }
UNBUILT Vec2 Fox::head_anchor(float, float) const { return {}; }
UNBUILT FoxCall FoxVisitSchedule::tick(float, uint8_t, bool) { return {}; }
UNBUILT void FoxVisitSchedule::fox_left(uint8_t) {}
UNBUILT void FoxVisitSchedule::fox_back() {}
UNBUILT FoxHeadFrame fox_head_frame(const Fox &, float, float) { return {}; }
UNBUILT bool fox_advance_to_target(World &, float, float, float) { return {}; }
UNBUILT void end_fox_tree_visit(World &) {}

// world/cute_pets/pet.h
UNBUILT void SoloPlay::shift_x(float) {}
UNBUILT void Pet::update(float, float, float, std::span<const SurfaceSpan>, Vec2, float, std::vector<Particle> &, std::vector<SoundCue> &) {}
UNBUILT void Pet::ride_window(std::span<const SurfaceSpan>, std::vector<Particle> &, std::vector<SoundCue> &) {}
UNBUILT void Pet::shift_x(float) {}
UNBUILT void Pet::rescale(float) {}
UNBUILT void Pet::clear_play() {}
UNBUILT void Pet::cancel_story() {}
UNBUILT void Pet::stop_fidget() {}
UNBUILT bool Pet::pick_up(Vec2, float, std::vector<Particle> &, std::vector<SoundCue> &) { return {}; }
UNBUILT void Pet::fling(float, float) {}
UNBUILT void Pet::set_down(float) {}
UNBUILT void Pet::go_to(float) {}
UNBUILT bool Pet::notice_falling_icicle(Vec2, float) { return {}; }
UNBUILT void Pet::look_toward(float) {}
UNBUILT bool Pet::welcome_back(float) { return {}; }
UNBUILT bool Pet::morning_routine() { return {}; }
UNBUILT void Pet::set_red_dot(float, float, bool) {}
UNBUILT void Pet::show_emote(EmoteKind, uint8_t, float) {}
UNBUILT std::pair<EmoteKind, uint8_t> Pet::choose_emote(EmoteKind, uint8_t) { return {}; }
UNBUILT bool Pet::busy() const { return {}; }
UNBUILT bool Pet::reacting() const { return {}; }
UNBUILT bool Pet::engaged() const { return {}; }
UNBUILT const PoseOverlay & Pet::active_overlay() const {
    static PoseOverlay nothing{};
    return nothing;
}
UNBUILT const CompanionProfile & companion_profile(Species) {
    static CompanionProfile nothing{};
    return nothing;
}
UNBUILT std::string_view species_name(Species) { return {}; }
UNBUILT Pet make_friend(int, Species, float, float, float) { return {}; }
UNBUILT float head_height(Species) { return {}; }
UNBUILT Vec2 pet_head_anchor(const Pet &, float) { return {}; }
UNBUILT std::optional<Vec2> emote_anchor(const Pet &, float, float, float, float, unsigned int) { return {}; }

// world/cute_pets/pet_director.h
UNBUILT void GroupPlay::stop(std::span<Pet>, Fox *) {}
UNBUILT void GroupPlay::rescale(float) {}
UNBUILT void PetDirector::update(std::span<Pet>, std::span<const StageSpan>, Fox *, std::optional<StageSpan>, const DirectorInputs &, std::vector<Particle> &, std::vector<SoundCue> &, WeatherEffect) {}

// world/input/commands.h
UNBUILT void send_fox(World &) {}
UNBUILT void launch_fireworks(World &) {}
UNBUILT void start_snow_globe_swirl(World &) {}
UNBUILT void clear_piles(World &) {}
UNBUILT void toggle_focus_timer(World &, bool, uint64_t) {}

// world/input/events.h
UNBUILT InputResult apply_input_events(World &, std::vector<InputEvent>, const Settings &, bool) { return {}; }

// world/input/pointer.h
UNBUILT bool hover_at(const World &, float, float, const Settings &, bool) { return {}; }
UNBUILT bool click_at(World &, float, float, const Settings &, bool) { return {}; }
UNBUILT bool right_click_at(World &, float, float, const Settings &) { return {}; }
UNBUILT bool wheel_at(World &, float, float, float, const Settings &) { return {}; }
UNBUILT void drop_held(World &) {}

// world/placement.h
UNBUILT float place_on_strip(const World &, size_t, const std::vector<float> &, float, ItemKind) { return {}; }
UNBUILT std::vector<Obstacle> collect_obstacles(const World &, ItemKind) { return {}; }
UNBUILT bool ground_spot_free(const World &, size_t, float, float, const std::vector<Obstacle> &) { return {}; }
UNBUILT void sky_click(World &, float, float, WeatherEffect) {}
UNBUILT void snow_puff_at(World &, float, float, float, float) {}

// world/poses/appearance.h
UNBUILT const PetAppearance & PetAppearance::of_species(Species) {
    static PetAppearance nothing{};
    return nothing;
}

// world/poses/bird_pose.h
UNBUILT BirdPose solve_bird_pose(bool, PetAction, const Pet &, Vec2, float) { return {}; }
UNBUILT BirdPose blend_bird_pose(bool, const Pet &, Vec2, float) { return {}; }
UNBUILT Vec2 action_paw_point(float, bool, PetAction, const Pet &, Vec2, Vec2, Vec2, float, float, float, float, float, float, float) { return {}; }

// world/poses/pet_pose.h
UNBUILT PetPose pet_appearance(const Pet &, PoseRequest, float, float) { return {}; }
UNBUILT PetPose solve_pet_pose(const PetAppearance &, PetAction, const Pet &, Vec2, float) { return {}; }
UNBUILT PetPose init_pet_pose(const PetAppearance &, Species, float, float, PetPoseKind, Vec2, float) { return {}; }
UNBUILT PetPose blend_action_pose(const PetAppearance &, const Pet &, Vec2, float) { return {}; }

// world/poses/rig_pose.h
UNBUILT RigPose blend_rig_pose(const RigPose &, const RigPose &, float) { return {}; }

// world/poses/seal_pose.h
UNBUILT SealPose solve_seal_pose(PetAction, const Pet &, Vec2, float) { return {}; }
UNBUILT SealPose blend_seal_pose(const Pet &, Vec2, float) { return {}; }

// world/queries.h
UNBUILT std::optional<size_t> strip_under(const World &, float) { return {}; }
UNBUILT std::optional<size_t> monitor_index_at(const World &, float) { return {}; }
UNBUILT std::optional<size_t> monitor_index_at_tiebreak(const std::vector<MonitorStrip> &, float, float) { return {}; }
UNBUILT float strip_ground_y(const World &, float) { return {}; }
UNBUILT float ground_at(const World &, float) { return {}; }
UNBUILT bool point_on_strip(const World &, float, float) { return {}; }
UNBUILT bool hit_monitor(const World &, float, float, bool, WeatherEffect) { return {}; }
UNBUILT SurfaceSample ground_pile_sample_at(const World &, float, float) { return {}; }
UNBUILT float icon_band_on_strip_index(const World &, size_t) { return {}; }
UNBUILT Vec2 place_companion_rect(const World &, const Pet &) { return {}; }
UNBUILT Vec2 clamp_point_in_rect(float, float, float, float, float, float, float, float, float, float) { return {}; }
UNBUILT float nearest_clamped_span(const std::vector<Span> &, float, float, float) { return {}; }
UNBUILT std::vector<Vec2> collect_bubble_anchors(const World &) { return {}; }
UNBUILT std::vector<GroundExtent> collect_pet_ground_extents(const World &, float) { return {}; }
UNBUILT bool surface_strip_predicate(const World &, const WindowRect &) { return {}; }
UNBUILT std::vector<SurfaceSpan> filter_surfaces_by_predicate(const World &) { return {}; }
UNBUILT std::vector<SurfaceSpan> collect_surfaces_in_band(const std::vector<SurfaceSpan> &, float, float, float, float) { return {}; }
UNBUILT void update_icon_cap_blocking(World &) {}
UNBUILT void fairy_light_anchors(const World &, std::vector<SurfaceSpan> &) {}
UNBUILT std::optional<size_t> crowded_strip(const World &) { return {}; }
UNBUILT bool anything_held(const World &) { return {}; }
UNBUILT std::optional<SnowDepth> window_pile_depth_at(const World &, float, SnowballSurface, WindowHandle) { return {}; }
UNBUILT float scoop_snow_at(World &, SnowballSurface, WindowHandle, float) { return {}; }
UNBUILT std::optional<SurfacePoint> surface_under_point(const World &, float, float) { return {}; }

// world/saved_scene.h
UNBUILT void save_scene(World &) {}

// world/scenes/prop.h
UNBUILT void Prop::update(SceneContext &) {}
UNBUILT void Prop::shift_x(float) {}
UNBUILT void Prop::scale(float) {}
UNBUILT float prop_height(const Prop &) { return {}; }
UNBUILT float prop_top(const Prop &) { return {}; }
UNBUILT float prop_obstacle(const Prop &) { return {}; }

// world/scenes/scene.h
UNBUILT const SceneInfo & scene_info(int) {
    static SceneInfo nothing{};
    return nothing;
}
UNBUILT float scene_rand(SceneContext &) { return {}; }
UNBUILT size_t scene_pick_index(SceneContext &, size_t) { return {}; }
UNBUILT bool chance(SceneContext &, float) { return {}; }
UNBUILT bool every(float &, float, float) { return {}; }
UNBUILT void next_phase(Scene &) {}
UNBUILT bool on_line(const Pet &, float) { return {}; }
UNBUILT bool on_line(const Fox &, float) { return {}; }
UNBUILT bool walk_to(Pet &, float, float, const Gait &, float) { return {}; }
UNBUILT bool walk_to(Fox &, float, float, float, float, SceneContext &) { return {}; }
UNBUILT void ease_to(float &, float, float, float) {}
UNBUILT void face(Pet &, float) {}
UNBUILT void hop_to(Pet &, float, float, float) {}
UNBUILT void stand_on(Pet &, float) {}
UNBUILT void stand_on_ground(Pet &, float) {}
UNBUILT Vec2 hold_point(const Pet &, float, float) { return {}; }
UNBUILT Vec2 mouth_point(const Pet &, float, float, float) { return {}; }
UNBUILT Vec2 fox_mouth_point(const Fox &, float) { return {}; }
UNBUILT std::vector<size_t> collect_scene_candidate_pets(const std::vector<Pet> &, float) { return {}; }
UNBUILT void widen_cast(Scene &, const std::vector<Pet> &, float, size_t) {}
UNBUILT bool fox_can_join(const Fox *, float) { return {}; }
UNBUILT Prop * find_prop(std::vector<Prop> &, uint32_t) { return {}; }
UNBUILT Prop & add_prop(std::vector<Prop> &, PropKind, float, float, uint32_t) {
    static Prop nothing{};
    return nothing;
}
UNBUILT void vanish(Prop *) {}
UNBUILT void spawn_scene_puffs(SceneContext &, float, float, float, int) {}
UNBUILT Particle & add_snow(SceneContext &, float, float, float, float) {
    static Particle nothing{};
    return nothing;
}
UNBUILT void fan(SceneContext &, const Fan &, float, float, const std::function<void (float, float, float, float, size_t)> &) {}
UNBUILT void rise_speck(SceneContext &, float, float) {}

// world/scenes/stage.h
UNBUILT void SceneDirector::update(std::vector<Pet> &, Fox *, SceneContext &, bool, WeatherEffect) {}
UNBUILT bool SceneDirector::try_start(int, std::vector<Pet> &, Fox *, SceneContext &) { return {}; }
UNBUILT void SceneDirector::end_scene(std::vector<Pet> &, Fox *) {}
UNBUILT void SceneDirector::drop_scene(std::vector<Pet> &, Fox *) {}
UNBUILT const char * scene_display_name(unsigned int) { return {}; }
UNBUILT bool scene_allowed_in_weather(int, WeatherEffect) { return {}; }
UNBUILT void run_scene_step(World &, float, const Settings &) {}
UNBUILT void start_scene_now(World &) {}
UNBUILT StageFrame::StageFrame(World& owner) : world(owner) {}
UNBUILT StageFrame::~StageFrame() {}

// world/strip.h
UNBUILT std::vector<MonitorStrip> strip_from_screen_rect(std::span<const ScreenRect>, int32_t, int32_t, float) { return {}; }
UNBUILT bool monitor_strips_equal(const std::vector<MonitorStrip> &, const std::vector<MonitorStrip> &) { return {}; }
UNBUILT std::vector<WindowRect> filter_window_rects(const std::vector<WindowRect> &) { return {}; }
UNBUILT std::vector<size_t> collect_enabled_strips(const std::vector<MonitorStrip> &) { return {}; }
UNBUILT std::vector<Span> collect_enabled_strip_spans(const std::vector<MonitorStrip> &) { return {}; }
UNBUILT std::vector<Rect> collect_usable_surfaces(const std::vector<MonitorStrip> &) { return {}; }

// world/tick/tick.h
UNBUILT void icon_phase(World &, TickContext &) {}
UNBUILT void window_pass(World &, TickContext &) {}
UNBUILT void particle_phase(World &, TickContext &) {}
UNBUILT void population_phase(World &, TickContext &) {}
UNBUILT void snow_phase(World &, TickContext &) {}
UNBUILT void frost_phase(World &, TickContext &) {}
UNBUILT void fox_phase(World &, TickContext &) {}
UNBUILT void slingshot_phase(World &, TickContext &) {}
UNBUILT void santa_phase(World &, TickContext &) {}
UNBUILT void tip_phase(World &, TickContext &) {}
UNBUILT void desk_toy_phase(World &, TickContext &) {}
UNBUILT void sparkle_phase(World &, TickContext &) {}
UNBUILT void glass_phase(World &, TickContext &) {}
UNBUILT void print_phase(World &, TickContext &) {}
UNBUILT void sky_phase(World &, TickContext &) {}
UNBUILT void red_dot_phase(World &, StepContext &) {}
UNBUILT void companion_phase(World &, StepContext &) {}
UNBUILT void group_play_phase(World &, StepContext &) {}
UNBUILT void treat_phase(World &, StepContext &) {}
UNBUILT void separation_phase(World &, StepContext &) {}
UNBUILT void clearance_phase(World &, StepContext &) {}
UNBUILT void greeting_phase(World &, StepContext &) {}
UNBUILT void spacing_phase(World &, StepContext &) {}
UNBUILT void campfire_phase(World &, StepContext &) {}
UNBUILT void encounter_phase(World &, StepContext &) {}
UNBUILT void window_snow_phase(World &, StepContext &) {}
UNBUILT void drift_phase(World &, StepContext &) {}

// world/toys/desk_toys.h
UNBUILT void CocoaToy::rescale(float) {}
UNBUILT void update_campfire(Campfire &, float, float, float, float, float) {}
UNBUILT void update_cocoa_toy(CocoaToy &, float, float, float, float, float, float) {}
UNBUILT bool drag_cocoa_toy(CocoaToy &, float, float, float, float, float) { return {}; }
UNBUILT void update_laser_dot(LaserDot &, float, float, float, bool) {}

// world/toys/festive_tree.h
UNBUILT void plant_tree(World &) {}
UNBUILT void update_tree_timers(FestiveTree &, float) {}
UNBUILT void apply_tree_surprise(FestiveTree &, int) {}
UNBUILT uint8_t add_ornament(FestiveTree &) { return {}; }
UNBUILT void tree_burst(World &, size_t, float, float, float) {}
UNBUILT void fox_knock_ornament(World &, size_t) {}
UNBUILT std::optional<LandingSpot> find_window_landing_spot(const World &, float, float, float) { return {}; }

// world/toys/ice_ledge.h
UNBUILT IceLedge::IceLedge(int64_t, float, float) {}
UNBUILT float ice_ledge_y(const IceLedge &, float) { return {}; }

// world/toys/loose_items.h
UNBUILT void LooseItem::step(float, float, const World &) {}
UNBUILT LooseItem spawn_loose_item(LooseItemKind, float, float, float, uint8_t, uint32_t, float, float) { return {}; }
UNBUILT float loose_item_shape(const LooseItem &) { return {}; }
UNBUILT bool loose_item_grab_test(const LooseItem &, float, float) { return {}; }
UNBUILT ItemLanding loose_item_landing_test(const World &, float, float, float, SnowballSurface, WindowHandle, bool) { return {}; }
UNBUILT std::optional<ItemAnchor> nearest_snowball_to_item(const World &, const LooseItem &) { return {}; }
UNBUILT void retain_pile_marks(World &, float) {}
UNBUILT void step_knocked_ornaments(World &, float) {}
UNBUILT void retain_live_pile_glints(World &) {}

// world/toys/slingshot.h
UNBUILT bool update_target_game(SnowballToy &, float, float, float, std::vector<Particle> &) { return {}; }
UNBUILT void toy_track_drag(SnowballToy &) {}
UNBUILT void toy_spray_burst(SnowballToy &, std::vector<Particle> &) {}
UNBUILT void toy_burst_reset(SnowballToy &, std::vector<Particle> &) {}
UNBUILT void shake_snow_off_slingshot(SnowballToy &, std::vector<Particle> &) {}
UNBUILT void hit_pellets(World &) {}

// world/toys/snowball.h
UNBUILT Snowball make_snowball(uint32_t, float, float) { return {}; }
UNBUILT bool is_free(const Snowball &) { return {}; }
UNBUILT void launch_snowball(Snowball &, float, float) {}
UNBUILT void update_snowballs(World &, float) {}
UNBUILT void snowball_sanitize_step(Snowball &, float, float, float, float, float) {}
UNBUILT float roll_snowball_step(Snowball &, float, float, float, float) { return {}; }
UNBUILT Pile * pile_for_snowball(World &, SnowballSurface, WindowHandle, bool, float) { return {}; }
UNBUILT void snowball_move_by_id(World &, uint32_t, SnowballSurface, WindowHandle, float, float) {}
UNBUILT void burst_snowball(World &, uint32_t, float, float, int) {}
UNBUILT void step_snowball_fragments(std::vector<SnowballFragment> &, float, float) {}
UNBUILT float snowball_rest_y(const Pile &, float, float) { return {}; }
UNBUILT void land_snowball(World &, uint32_t, float, float) {}
UNBUILT void stack_snowball(World &, uint32_t, uint32_t) {}
UNBUILT std::vector<uint32_t> collect_stack(const std::vector<Snowball> &, uint32_t) { return {}; }
UNBUILT std::optional<uint32_t> find_stack_top_near(const std::vector<Snowball> &, uint32_t, float, float, float) { return {}; }
UNBUILT void push_snowball_row(World &, uint32_t, float, int, SnowballSurface, WindowHandle, float, float, float) {}
UNBUILT void cap_snowballs(World &, uint32_t) {}
UNBUILT bool pick_snowball_at(World &, float, float) { return {}; }
UNBUILT bool scoop_snowball_at(World &, float, float) { return {}; }
UNBUILT void cursor_scoop_update(World &, float, float) {}
UNBUILT void drag_held_snowball(World &, float, float, float) {}
UNBUILT void scoop_spray(World &, float, float, bool, WindowHandle) {}
UNBUILT std::optional<SnowballThrow> held_snowball_throw(const World &) { return {}; }
UNBUILT void kick_window_snowballs(World &, Pile &, WindowHandle, float, float, float) {}

// world/toys/snowman.h
UNBUILT std::vector<SnowmanRef> find_snowmen(const std::vector<Snowball> &) { return {}; }
UNBUILT std::vector<SceneSnowman> snowball_stack_groups(const std::vector<Snowball> &) { return {}; }
UNBUILT void restore_snowballs(World &, const std::vector<SceneSnowman> &, float) {}
UNBUILT void forget_snowman_looks_near(World &, float) {}
UNBUILT SnowmanStyle next_snowman_style(World &) { return {}; }
UNBUILT void retain_snowman_builds(World &, float) {}
UNBUILT void spawn_one_snowman(World &) {}
UNBUILT int send_snowballs(World &) { return {}; }
UNBUILT bool snowman_spot_is_free(const World &, float, float, float, float, const Vec2 *, int) { return {}; }

// world/toys/treat.h
UNBUILT void drop_treat(World &, float) {}
UNBUILT bool item_fall_step(ToyItem &, float) { return {}; }

// world/unit_frame.h
UNBUILT float unit_scale(const World &) { return {}; }
UNBUILT StripFrame strip_frame(const World &, size_t) { return {}; }

// world/visitors/bubble.h
UNBUILT void add_bubble(std::vector<Bubble> &, float, float, float, BubbleIcon) {}
UNBUILT void space_bubbles(World &) {}
UNBUILT std::optional<SpeechBubble> pet_speech_bubble(const World &) { return {}; }
UNBUILT void reset_pet_interaction(World &) {}

// world/visitors/card_link.h
UNBUILT std::string build_card_url(std::string_view, const UiRequest &) { return {}; }

// world/visitors/mug_stand.h
UNBUILT void MugStand::update(float, float) {}
UNBUILT void MugStand::rescale(float) {}
UNBUILT void MugStand::shift_x(float) {}
UNBUILT void place_mug_stand(MugStand &, float, float) {}

// world/visitors/penguin.h
UNBUILT void Penguin::update_family(float, float, Pile &, std::unordered_map<WindowHandle, Pile> &, std::span<const SurfaceSpan>, float, float, std::vector<Particle> &) {}
UNBUILT void Penguin::flee_from_plow(float, float, std::vector<Particle> &) {}
UNBUILT void Penguin::drop(float, std::span<const SurfaceSpan>, std::vector<Particle> &) {}
UNBUILT bool Penguin::family_active() const { return {}; }
UNBUILT void Penguin::rescale(float) {}
UNBUILT void Penguin::shift_x(float) {}
UNBUILT void spawn_penguin_family(Penguin &, float) {}

// world/visitors/santa_letter.h
UNBUILT std::string compose_santa_letter(std::string_view, std::span<const uint32_t, 6>, int, uint64_t) { return {}; }

// world/visitors/santa_visit.h
UNBUILT void SantaVisit::start(float, float, std::span<const MonitorStrip>) {}
UNBUILT void SantaVisit::start_daily(float, float, uint64_t, std::span<const MonitorStrip>) {}
UNBUILT bool SantaVisit::pick_up_text(std::string_view, float, float, float) { return {}; }
UNBUILT bool SantaVisit::update(float, float, float, float, float, float, std::span<const MonitorStrip>, std::vector<Particle> &) { return {}; }
UNBUILT SantaClick SantaVisit::on_panel_click(float, float) { return {}; }
UNBUILT bool SantaVisit::panel_contains(float, float) const { return {}; }
UNBUILT bool SantaVisit::parcel_at(float, float) const { return {}; }
UNBUILT CardBox SantaVisit::card_box() const { return {}; }
UNBUILT void SantaVisit::clear() {}
UNBUILT std::string_view preset_wish_text(int) { return {}; }

// world/visitors/snowplow.h
UNBUILT void Snowplow::enter(float, float, std::span<const SurfaceSpan>) {}
UNBUILT void Snowplow::update(float, float, Pile &, std::unordered_map<WindowHandle, Pile> &, std::span<const SurfaceSpan>, std::vector<Particle> &, std::vector<SoundCue> &) {}
UNBUILT void Snowplow::on_click(float, float, std::vector<Particle> &) {}
UNBUILT void Snowplow::rescale(float) {}
UNBUILT void Snowplow::shift_x(float) {}

// world/visitors/train.h
UNBUILT void Train::start(float, float, std::vector<SoundCue> &) {}
UNBUILT void Train::update(float, float, float, float, Pile &, std::vector<Particle> &, std::vector<SoundCue> &) {}
UNBUILT void Train::whistle(std::vector<Particle> &, std::vector<SoundCue> &) {}
UNBUILT void Train::rescale(float) {}
UNBUILT void Train::shift_x(float) {}

// world/visitors/visits.h
UNBUILT void schedule_visits(World &, float, const Settings &) {}
UNBUILT void ambient_visits(World &, float, const Settings &) {}
UNBUILT bool visitor_on_screen(const World &) { return {}; }
UNBUILT void send_penguins(World &) {}
UNBUILT void start_snowplow(World &) {}
UNBUILT void start_train(World &) {}
UNBUILT void summon_yeti(World &) {}
UNBUILT void start_showcase_visit(World &) {}
UNBUILT void call_santa(World &) {}
UNBUILT void call_all_visitors(World &) {}
UNBUILT void weather_moment_step(World &, const Settings &, float, float, float) {}

// world/visitors/yeti.h
UNBUILT void Yeti::enter(float, float) {}
UNBUILT void Yeti::start_approach(float) {}
UNBUILT void Yeti::start_snowball_play() {}
UNBUILT YetiHits Yeti::update(float, float, float, float, bool, float, bool, MugStand &, std::vector<Particle> &, std::vector<SoundCue> &) { return {}; }
UNBUILT void Yeti::knock(std::vector<Particle> &, std::vector<SoundCue> &) {}
UNBUILT void Yeti::add_bubble(float, float, YetiBubbleKind) {}
UNBUILT void Yeti::rescale(float) {}
UNBUILT void Yeti::shift_x(float) {}
UNBUILT RigPose yeti_pose(const Yeti &) { return {}; }

// world/weather/fireworks.h
UNBUILT void FireworksShow::update(float, bool, float, float) {}
UNBUILT void FireworksShow::launch_rocket(int, std::optional<float>, float, float, float) {}
UNBUILT void FireworksShow::launch_rocket_to(float, float, float) {}
UNBUILT void FireworksShow::launch_cascade(float, float) {}
UNBUILT void FireworksShow::launch_pair(float, float) {}
UNBUILT void FireworksShow::on_local_time(int, int, int, int, int, int) {}
UNBUILT void FireworksShow::clear() {}

// world/weather/foggy_glass.h
UNBUILT void FoggyGlass::resize(int, int) {}
UNBUILT void FoggyGlass::wipe(float, float, float, bool) {}

// world/weather/frost.h
UNBUILT FrostCorners::FrostCorners(int, int) {}
UNBUILT void FrostCorners::resize(int, int) {}
UNBUILT void FrostCorners::thaw(float, float, float) {}
UNBUILT void FrostCorners::refreeze() {}
UNBUILT void FrostCorners::clear() {}

// world/weather/icicles.h
UNBUILT void clear_icicles(IcicleField &) {}
UNBUILT void grow_icicle_row(IcicleField &, WindowHandle, float) {}
UNBUILT void sync_icicle_windows(IcicleField &, float, const std::vector<IcicleWindow> &) {}
UNBUILT void shake_icicles(IcicleField &, WindowHandle, float, float, float, float, float) {}
UNBUILT std::vector<Vec2> knock_icicles(IcicleField &, float, float, float) { return {}; }
UNBUILT void update_falling_icicles(IcicleField &, float, float, std::vector<Particle> &, const std::vector<WindowRect> &, const std::vector<MonitorStrip> &, float) {}
UNBUILT void remove_window_icicles(IcicleField &, WindowHandle, float, float) {}

// world/weather/leaves.h
UNBUILT void rest_leaf_on_ground(World &, float, float, float, uint8_t, uint8_t) {}
UNBUILT void rest_leaf_on_window(World &, WindowHandle, float, float, float, float, uint8_t, uint8_t) {}
UNBUILT void spawn_falling_leaf(World &, float, float, const RestingLeaf &, std::optional<WindowHandle>, float, float, float, const Settings &) {}
UNBUILT void forget_window(World &, WindowHandle, float, float, float, float, const Settings &) {}
UNBUILT void retain_in_spans(std::vector<RestingLeaf> &, const std::vector<MonitorStrip> &) {}
UNBUILT void retain_within_window_width(std::vector<RestingLeaf> &, float) {}

// world/weather/night_sky.h
UNBUILT void NightSky::aurora_surge_step(float, bool) {}
UNBUILT void NightSky::starfall_spawn_tick(float, float, const std::vector<Rect> &, bool, std::vector<ShootingStar> &) {}
UNBUILT void NightSky::update_fireflies(float, double, float, const std::vector<Rect> &, const std::vector<WindowRect> &, Vec2, float, float) {}
UNBUILT float NightSky::surge_envelope() const { return {}; }
UNBUILT float pulse_envelope(const Firefly &) { return {}; }

// world/weather/particle.h
UNBUILT Particle spawn_snowflake(size_t, float, float, bool, float, float) { return {}; }
UNBUILT Particle spawn_leaf(float, float, float, float) { return {}; }
UNBUILT Particle spawn_petal(float, float, float, float) { return {}; }
UNBUILT Particle spawn_rain_drop(float, float, float, float) { return {}; }
UNBUILT Particle spawn_streak(float, float, float, float) { return {}; }
UNBUILT Particle spawn_chip(float, float, float, float) { return {}; }
UNBUILT std::vector<Particle> spawn_chip_burst(float, float, float, size_t) { return {}; }
UNBUILT Particle spawn_glow_speck(float, float) { return {}; }
UNBUILT Particle spawn_sparkle(float, float, float, float) { return {}; }
UNBUILT Particle make_burst_particle(float, float, float, float, int64_t, double) { return {}; }
UNBUILT void spawn_burst_particle(World &, float, float, float, float, int64_t) {}
UNBUILT void spawn_weather_particle(World &, const Settings &, bool, float) {}
UNBUILT void scale_particles_from(std::vector<Particle> &, size_t, float) {}

// world/weather/pile.h
UNBUILT Pile Pile::new_ground(float, float, float, bool) { return {}; }
UNBUILT Pile Pile::new_taskbar(float, float, float) { return {}; }
UNBUILT Pile Pile::new_window(float, float, float, uint32_t) { return {}; }
UNBUILT Pile Pile::new_ledge(float, float, float, float) { return {}; }
UNBUILT std::optional<float> Pile::height_at(float) const { return {}; }
UNBUILT void Pile::top_up_base() {}
UNBUILT void Pile::set_depth_scale(float) {}
UNBUILT std::vector<ShedSnow> Pile::shed_outside(float, float, float) { return {}; }
UNBUILT void Pile::deposit(int, float) {}
UNBUILT void Pile::deposit_wide(int, float, float, float) {}
UNBUILT void Pile::deposit_mode2(int, float, float, float) {}
UNBUILT void Pile::relax_slopes() {}
UNBUILT void Pile::update(float, float) {}
UNBUILT void Pile::update_drift(float, float, std::span<const Obstacle>, std::span<const Trough>, std::span<const float>) {}
UNBUILT float Pile::segment_hit(float, float, float, float, int, float, std::vector<PileHit> &) { return {}; }
UNBUILT IconCap::IconCap(const Rect &) {}
UNBUILT uint32_t window_pile_seed(WindowHandle) { return {}; }
UNBUILT float pile_capacity_profile(float, float) { return {}; }
UNBUILT Pile pile_segment_copy(const Pile &, float, float, float) { return {}; }
UNBUILT void shrink_pile_to(Pile &, const std::vector<float> &, const Pile &, float) {}
UNBUILT void clear_window_piles(World &) {}
UNBUILT void reset_window_piles(World &) {}
UNBUILT std::optional<ScoopColumn> pick_scoop_tip_column(const Pile &, float) { return {}; }
UNBUILT void retain_not_owned_expired(World &, WindowHandle, double) {}

// world/weather/rain.h
UNBUILT WindowSpot new_window_spot(float) { return {}; }

// world/world.h
UNBUILT World::World(float, float, const Settings &) {}
UNBUILT void World::resize(float, float) {}
UNBUILT void World::update(float, const std::vector<WindowRect> &, bool, float, float, float, const Settings &) {}
UNBUILT void World::update_characters(float, const std::vector<SurfaceSpan> &, float, float, const Settings &) {}
UNBUILT void set_monitor_layout(World &, std::vector<MonitorStrip>) {}
UNBUILT void remap_world(World &, float, float, float, float, float) {}
UNBUILT void set_weather(World &, WeatherEffect) {}
UNBUILT void apply_settings(World &, const Settings &) {}
UNBUILT float character_scale_for(const World &, CharSize) { return {}; }
UNBUILT void set_local_date(World &, uint16_t, uint16_t, uint16_t) {}
UNBUILT void set_local_time(World &, uint16_t, uint16_t, uint16_t, uint16_t, uint16_t, uint16_t) {}
UNBUILT ActivityLevel world_activity_level(const World &, const Settings &, uint64_t) { return {}; }
UNBUILT bool world_has_activity(const World &) { return {}; }
