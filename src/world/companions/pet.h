#pragma once

#include "base/types.h"
#include "config/settings.h"
#include "world/companions/crossfade.h"
#include "world/input/events.h"
#include "world/strip.h"
#include "world/weather/particle.h"

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

// A companion and its life. Between frames places and speeds are world px; its own step, its plays and the scenes work
// in unit px (character scale 1), mostly measured from the left edge of its monitor.

enum class PetBuild : uint8_t { FourLegged, Bird, Seal };

constexpr PetBuild build_of(Species species) {
    switch (species) {
        case Species::SnowFox:
        case Species::Kitten:
        case Species::ShibaPup:
        case Species::Bunny:
        case Species::PolarBear:
        case Species::Reindeer:
        case Species::Hedgehog:
        case Species::MintDragon:
            break;
        case Species::Penguin:
        case Species::Duckling:
            return PetBuild::Bird;
        case Species::HarpSeal:
            return PetBuild::Seal;
    }
    return PetBuild::FourLegged;
}

// What it does on its own account.
enum class Beat : uint8_t {
    Wander,
    Think,
    Search,
    Dig,
    Celebrate,
    CatchFlakes,
    Sneeze,
    Pout,
    SeekCursor,
    Zoomies,
    Fly,
    Sing,
    FireTry,
    Munch,
    Nap,
    TailChase,
    Pounce,
    BellyUp,
    Scratch,
    Groom,
    Stretch,
    Binky,
    Hiccups,
    BellySlide,
    Wobble,
    Shake,
    RollBall,
    HuntCursor,
    RedDotMadness,
    BottleBrushStartle,
    AcornNoseBalance,
    TinyHoverPlop,
    RolyPolyBootKick,
    AntlerSnowShake,
    RunawaySnowball,
    ChaseTreat,
    RainPuddleHop,
    SakuraPetalPicnic,
    WelcomeBack,
    MorningRoutine,
};
inline constexpr int beat_count = 40;

// The small picture above a head; also the pictures of treats.
enum class EmoteKind : uint8_t {
    Question,
    Exclaim,
    Heart,
    Fish,
    Snowflake,
    Star,
    Note,
    Carrot,
    Bone,
    Acorn,
    Flower,
    Flame,
    Count,
    None = 255,
};

// What is eaten, as it is drawn.
enum class TreatKind : uint8_t { Cookie, Fish, Carrot };

enum class FidgetKind : uint8_t { Glance, Sniff, Stretch, LookAside, Pace, Wiggle, HeadShake, Yawn, Spring };
enum class RedDotPhase : uint8_t { Crouch, Run, Caught };
enum class BeatPropKind : uint8_t { Blossom, Leaf, Umbrella };
enum class BeatEffectKind : uint8_t { HeadTwinkle, PuffBurst };

enum class SoloPlayKind : uint8_t {
    WatchFlake,
    FlakeOnNose,
    ChaseTail,
    PounceBall,
    DigHole,
    Puddle,
    LeapToLedge,
    Stretch,
    Groom,
    WatchPointer,
    RollSnowball,
    Nap,
    SnowShower,
    Trot,
    CatchFish,
    RollInSnow,
};
inline constexpr int solo_play_count = 16;

enum class PlayPropKind : uint8_t { PaleBall, Ball, Puddle, SnowHole, MuzzleTwinkle, Spray, None = 255 };

// The face that it makes.
enum class Mood : uint8_t {
    Neutral,
    Content,
    Laughing,
    InLove,
    Startled,
    Drowsy,
    Asleep,
    Dizzy,
    Curious,
    Grumpy,
    Cheeky,
    Chewing,
    Yawning,
};

// The pose that it shows.
enum class PetAction : uint8_t {
    Rest,  // seated; Penguin and seal stand
    Stand,
    Attend,    // seated upright, attentive
    LieAwake,  // on the belly, head up
    Walk,
    Hop,    // in the air
    Sleep,  // curled up
    Peer,   // front paws in the snow
    LookUp,
    Crouch,   // stalking
    Digging,  // head in the snow
    Sprawl,   // flat, legs splayed
    Roll,     // on its back
    Scratching,
    Grooming,
    Stretching,  // by `stretch_amount`
    Curl,        // rolled up
    Sliding,
    Shaking,
    Wobbling,
    Bound,
    Jiggle,  // low excited bounce
    Dangle,  // hanging from the pointer
    Skid,    // squashed low after a throw
    Climb,   // up a window's side
    Perch,   // crouched on a window's edge
    Tumble,  // knocked over
};
inline constexpr int pet_action_count = 27;

// A pose at a moment of its movement.
struct PetStance {
    PetAction action = PetAction::Walk;
    float clock = 0;
};

// How that pose is bent; the numbers a, b and c stand beside each.
enum class PoseOverlayKind : uint8_t {
    None,
    Sniff,
    ReachUp,     // a how far, 0.15..1
    Sneeze,      // a above 0 breathes in, below 0 blows
    Spin,        // a angle; chases its tail
    Sink,        // a depth 0..1.2, b x of the hole
    Lean,        // a tilt, b forward, c down, -1..1
    PawToMouth,  // a phase
    Flap,        // a phase; wings, flippers
    Glow,
    Run,
    Puff,        // a above 0 swells, below 0 lets go
    RainSway,    // a -1..1, under the umbrella
    PawsToFace,  // a -1..1
    Sneak,
    TailOnly,   // hidden in a mound, the tail wags
    SnowAngel,  // a -1..1; the flag says which limbs lead
};

struct PoseOverlay {
    PoseOverlayKind kind = PoseOverlayKind::None;
    uint8_t flag = 0;
    float a = 0;
    float b = 0;
    float c = 0;
};

// A window's side that somebody climbs.
struct Climb {
    WindowHandle window = 0;
    float edge_x = 0;
    float top = 0;
};

// An emote that waits for room.
struct DeferredEmote {
    EmoteKind kind = EmoteKind::None;
    uint8_t variant = 0;
    float duration = 0;
    float hold = 2.5f;  // s that it waits at most
};

// An icon rising above the head.
struct PetBubble {
    float age = 0;
    EmoteKind icon = EmoteKind::None;
    uint8_t variant = 0;
};

// Blossom: a = x from the muzzle. Leaf: a, b = its place. Umbrella: a = tilt, b = splash.
struct BeatProp {
    BeatPropKind kind{};
    float a = 0;
    float b = 0;
    float angle = 0;
    float alpha = 0;
};

// HeadTwinkle: x from the muzzle. PuffBurst: x, y a place, ends at `length`.
struct BeatEffect {
    BeatEffectKind kind{};
    float x = 0;
    float y = 0;
    float facing = 1;
    float elapsed = 0;
    float length = 0;
};

struct DigMark {
    float x = 0;
    float ground_y = 0;
    float facing = 1;
    float age = 0;
    float fade = 0;  // gone at 1
    bool fading = false;
};

struct StoryStep {
    Beat beat{};
    EmoteKind icon = EmoteKind::Question;  // what its thought shows
    float duration = 0;                    // 0 = the beat's own length
};

// A story step that was interrupted.
struct ResumeStep {
    size_t step = 0;
    float left = 0;
};

// A little play with a thing of its own.
struct SoloPlay {
    SoloPlayKind kind{};
    WeatherEffect weather{};  // that it was chosen for
    PlayPropKind prop = PlayPropKind::None;
    float spot = 0;  // x of that thing; of a twinkle: from the muzzle
    float ground_y = 0;
    float speed = 0;       // of a ball
    float size = 0;        // of a ball or hole; of a puddle 0..1
    float spin = 0;        // angle of a ball
    float spray_side = 1;  // where it has sneezed to
    float spray_time = 0;  // s since then
    float alpha = 1;
    PoseOverlay overlay;  // comes before all others
    float elapsed = 0;
    float duration = 0;
    uint8_t phase = 0;
    float phase_time = 0;
    float facing = 1;  // at the start
    float start_x = 0;
    float target_x = 0;  // looked at, walked to or leapt at
    float target_y = 0;
    float span_left = 0;  // ground that it may use
    float span_right = 0;
    float particles_due = 0;
    bool quiet = false;  // fewer particles

    static constexpr float spray_length = 0.7f;  // s

    void shift_x(float dx);
};

// Marks beside the fields: R = `rescale` multiplies it, X = `shift_x` moves it.
struct Pet {
    // Who it is and who has it.
    Species species = Species::Penguin;
    Species species_seen = Species::Penguin;  // at the last update; a change starts its story anew
    bool active = true;                       // shown and simulated
    WeatherEffect weather = WeatherEffect::Snow;
    bool night = false;
    bool music_pulse = false;
    float audio_level = 0;  // 0..1
    bool in_scene = false;  // taken by a scene or by the greeting
    bool in_group_play = false;
    bool carried = false;      // held by the pointer
    bool dragging = false;     // follows the pointer while carried
    bool flung = false;        // thrown and still in the air; landing starts its tumble
    bool falling = false;      // let go and not landed yet; a deep fall dazes it
    bool hopping = false;      // a hop of its own
    bool was_resting = false;  // lay or slept when a welcome or morning began

    // Where it is and how it moves.
    float x = 380;  // feet, middle. R X
    float y = 0;    // feet; 0 or less = on the ground under it. R
    float vx = 38;  // R
    float vy = 0;   // R
    float facing = 1;
    float anim_clock = 0;               // wraps at 1000 turns
    float squash = 0;                   // of a landing, 0..1
    float stretch_amount = 0;           // progress of `Stretching`, 0..1
    float hind_stretch = 0;             // way from the bow to the hind stretch, 0..1
    Vec2 look;                          // -1..1 each, y +1 = down
    float snow_on_head = 0.15f;         // drawn above 0.25
    float shake_off_left = 0;           // s of shaking it off
    std::optional<WindowHandle> perch;  // window that it stands on
    float perch_left = 0;               // that window when last seen. R X
    float perch_top = 0;                // R
    float perch_time = 0;
    std::optional<Climb> climb;  // R X
    float climb_pause = 0;       // crouched before a leap or on the edge, or lying knocked over
    float climb_cooldown = 0;
    std::optional<float> ground_override;  // a board, a sled, another's back. R
    float release_y = 0;                   // feet when last let go or launched. R
    Vec2 grab_offset;                      // feet minus pointer. R
    Vec2 throw_velocity;
    float carried_time = 0;
    float free_ahead = 1000;  // unit px to the next figure, negative = overlap
    bool can_turn = true;
    float turn_lock = 0;
    float preferred_dir = 0;                 // the less crowded side
    std::optional<float> point_of_interest;  // x of the nearest figure. R X

    // Pose and face.
    PetAction action = PetAction::Walk;
    PetStance stance_seen;  // at the last `settle`
    Crossfade<PetStance> stance_change;
    float facing_seen = 1;  // at the last `settle`
    float turn_left = 0;    // s until it has turned there
    Mood mood = Mood::Neutral;
    Mood held_expression = Mood::Neutral;  // a face held for a while
    float expression_hold = 0;             // s left of it; it stands still meanwhile
    float blink_countdown = 2.2f;
    float blink_left = 0;
    PoseOverlay play_overlay;  // of a group play
    PoseOverlay beat_overlay;  // of beats and tumbles
    PoseOverlay scene_overlay;
    PoseOverlay fidget_overlay;  // of fidgets and stirring in sleep
    PoseOverlay overlay_seen;    // that counted at the last `settle`
    Crossfade<PoseOverlay> overlay_change;
    std::optional<Vec2> look_at;  // R X
    float music_phase = 0;

    // Marks that it carries.
    EmoteKind emote_kind = EmoteKind::None;
    uint8_t emote_variant = 0;  // 1..3, of `Count`
    float emote_age = 0;
    float emote_duration = 0;
    EmoteKind last_emote_kind = EmoteKind::None;
    uint8_t last_emote_variant = 0;
    uint8_t emote_counter = 0;  // rotates what stands in for a repeated one
    std::optional<DeferredEmote> deferred_emote;
    std::optional<PetBubble> bubble;
    std::optional<Vec2> marker;  // twinkle: x from the feet, y from the top of the head, unit px
    float breath_left = 0;       // s of puffs from its mouth
    bool big_breath = false;     // they are fire
    float sweat = 0;
    float dizzy_left = 0;                   // s of stars round its head
    float stunned_left = 0;                 // s flat on the ground
    std::optional<BeatProp> beat_prop;      // place of a leaf: R X
    std::optional<BeatEffect> beat_effect;  // place of a puff: R X
    std::optional<DigMark> dig_mark;        // R X

    // Pointer and laser dot.
    float startle_cooldown = 0;
    float petting_time = 0;     // s that the pointer has rested on it
    float petting_tick = 0;     // s since the last heart
    float icicle_cooldown = 0;  // s until it looks at a falling icicle again
    bool red_dot_active = false;
    float red_dot_x = 0;  // R X
    float red_dot_y = 0;  // R
    RedDotPhase red_dot_phase = RedDotPhase::Crouch;
    float red_dot_timer = 0;
    float stand_look_left = 0;  // a pause facing one way
    float stand_look_facing = 1;
    float pushed_way = 0;  // px that others have lately moved it aside

    // Its story.
    double clock = 0;
    size_t story_index = 0;                // modulo the number of steps
    std::optional<StoryStep> interjected;  // runs instead of the story step
    float beat_target_x = 0;               // R X
    std::optional<ResumeStep> resume;
    bool beat_started = false;
    bool beat_counted = false;
    float beat_left = 0;
    float beat_elapsed = 0;  // in its stage
    uint8_t beat_stage = 0;
    float beat_start_facing = 1;
    bool alternate = true;  // flips at each flight and try at fire
    bool interjecting = false;
    float interjection_cooldown = 3.5f;
    float nap_block = 0;
    std::optional<Beat> last_beat;  // counted last
    std::array<double, beat_count> last_run = all_long_ago();
    std::array<uint32_t, beat_count> run_count{};
    uint32_t rng = 0x5EEDCAFE;  // never 0
    std::optional<SoloPlay> play;

    // Small movements, stirring in sleep and the tumble after a throw.
    FidgetKind fidget_kind = FidgetKind::Glance;
    std::optional<FidgetKind> last_fidget;
    float fidget_wait = 4.5f;
    float fidget_left = 0;
    float fidget_total = 1.4f;
    float fidget_dir = 1;
    float fidget_walk_total = 0;
    float fidget_walk_left = 0;
    bool fidget_sprung = false;
    PetAction fidget_pose = PetAction::Attend;
    Vec2 fidget_look;
    uint32_t fidget_rng = 0xFB4890A4;
    float stir_wait = 7;
    float stir_left = 0;
    float stir_dir = 1;
    float tumble_left = 0;
    uint8_t tumble_stage = 0;

    // `world_width` is that of its monitor, of the whole screen while carried.
    void update(float dt, float world_width, float ground_y, std::span<const SurfaceSpan> windows, Vec2 pointer,
                float pointer_speed, std::vector<Particle>& particles, std::vector<SoundCue>& cues);

    // The last word of a frame, after everybody who may pose it or turn it round.
    void settle(float dt);

    // Moves along with the window that it stands on or climbs; before `update`.
    void ride_window(std::span<const SurfaceSpan> windows, std::vector<Particle>& particles,
                     std::vector<SoundCue>& cues);

    void shift_x(float dx);
    void rescale(float k);

    void clear_play();
    void cancel_story();
    void stop_fidget();

    bool pick_up(Vec2 pointer, float ground_y, std::vector<Particle>& particles, std::vector<SoundCue>& cues);
    void fling(float vx, float vy);
    void set_down(float ground_y);
    void go_to(float x);
    bool notice_falling_icicle(Vec2 icicle, float ground_y);
    void look_toward(float x);
    bool welcome_back(float x);
    bool morning_routine();
    void set_red_dot(float x, float y, bool on);

    void show_emote(EmoteKind kind, uint8_t variant, float seconds);

    // Kind and variant to show so that it doesn't repeat itself.
    std::pair<EmoteKind, uint8_t> choose_emote(EmoteKind kind, uint8_t variant);

    bool busy() const;      // in a scene or a group play
    bool reacting() const;  // stunned, dizzy, making a face, tumbling or thrown
    bool engaged() const;   // reacting, or after the laser dot
    float feet_y(float ground_y) const { return feet_at(y, ground_y); }

    // The overlay that counts now.
    const PoseOverlay& active_overlay() const;

    // The side that it shows: it turns through all between -1 and 1.
    float shown_facing() const;

private:
    static constexpr std::array<double, beat_count> all_long_ago() {
        std::array<double, beat_count> times{};
        times.fill(-1000);
        return times;
    }
};

// What scenes have to know of its build. Lengths in unit px.
struct StageBuild {
    float start_width;  // room at the start of a race
    float behind;       // what it adds to the length of a train on the ice
    float ahead;
    float curled_width;  // half of it, lying curled up
    Vec2 curled_nose;    // from its middle
    int tower_rank;      // the highest stands lowest
    float back_height;   // for whoever stands there
};

// How it comes down after a throw.
enum class Landing : uint8_t { BellySlide, OnItsPaws, Somersault, SealSlide, Tumble };

// All that the world knows of a species; its looks stand in `PetAppearance` and with the painters. Lengths in unit px.
struct CompanionProfile {
    std::string_view species;
    std::string_view name;
    std::string_view story;            // one sentence
    std::span<const StoryStep> steps;  // in order, wrapping
    std::span<const StoryStep> idle_pool;
    EmoteKind favourite;
    Mood when_carried;
    EmoteKind treat;  // that is tossed to it
    TreatKind snack;  // that it steals or guards
    Landing landing;
    float pace;  // on 38 px/s
    float hop;
    float head_height;
    float personal_width;  // that others leave it
    float half_width;      // beside a tree or toy
    Vec2 hand;             // from the feet to what it holds
    StageBuild on_stage;
};

const CompanionProfile& companion_profile(Species species);

// The j-th further companion beside the user's choice.
Pet make_friend(int j, Species main, float strip_left, float strip_width, float char_scale);

// Tip of the muzzle or beak.
Vec2 pet_head_anchor(const Pet& pet, float ground_y);

// Where its emote is drawn, device px; none when there is no room.
std::optional<Vec2> emote_anchor(const Pet& pet, float ground_y, float scale, float left, float right,
                                 unsigned frame_height);
