#pragma once

#include "world/companions/fox.h"
#include "world/companions/pet.h"

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <variant>
#include <vector>

enum class GroupPlayKind : uint8_t {
    TagChase,
    FollowTheLeader,
    OrbNap,
    Nuzzle,
    StretchTogether,
    ContagiousYawn,
    PounceSurprise,
    TugOfWar,
    FoxSneakPounce,
    FoxSnowballToss,
    BackToBack,
    GiftRace,
    Tickle,
    WalkTogether,
    WakeUpBoop,
};
inline constexpr int group_play_count = 15;

enum class GroupPlayState : uint8_t { PetsOnly, WithFox, Idle };

// What lies, hangs or shines where they play. R = `rescale` multiplies it.
struct RestingOrb {
    float alpha = 0;
    float phase = 0;
};
struct HeartPop {
    float age = 0;
    float life = 0.85f;
};
struct HidingHeap {
    float half_width = 28;
    float half_height = 21;
    float wobble = 0;
    float alpha = 0.15f;
};
struct TuggedStick {
    Vec2 other_end{};  // R
    float tension = 0.4f;
    float alpha = 1;
    bool let_go = false;
};
struct TossedBall {
    float size = 6.8f;
    float angle = 0;
    float alpha = 1;
};
struct YawnMark {
    float age = 0;
    float life = 1.1f;
};
struct GiftFlag {
    float alpha = 1;
};
using GroupThing =
    std::variant<std::monostate, RestingOrb, HeartPop, HidingHeap, TuggedStick, TossedBall, YawnMark, GiftFlag>;

// The way of a tossed ball.
struct TossArc {
    Vec2 from{};  // R
    Vec2 to{};    // R
    float age = 0;
    float length = 0.75f;  // s
};

// A play of two or three companions, or of one with the fox. R = `rescale` multiplies it.
struct GroupPlay {
    GroupPlayState state = GroupPlayState::Idle;
    GroupPlayKind kind{};
    std::array<size_t, 3> cast{};  // indices of companions; the list may have changed, test before use
    size_t cast_len = 0;
    bool flip = false;  // which of two has which role
    float elapsed = 0;
    float duration = 0;
    uint8_t beat = 0;
    float beat_time = 0;
    float prev_beat_time = 0;
    float stage_left = 0;   // R
    float stage_right = 0;  // R
    float ground_y = 0;     // R
    float spot_a = 0;       // where members act. R
    float spot_b = 0;       // R
    float facing = 1;
    TossArc toss;
    GroupThing thing;
    Vec2 thing_at;  // R

    void stop(std::span<Pet> pets, Fox* fox);
    void rescale(float k);
};

// Ground that a companion or the fox may use.
struct StageSpan {
    float left = 0;
    float right = 1280;
    float ground_y = 700;
};

struct DirectorInputs {
    std::span<const SurfaceSpan> windows;
    float dt = 0;
    Vec2 pointer;
    float pointer_speed = 0;
    float activity_level = 0;  // of the user, 0..1
    bool fairy_lights = false;
    bool quiet = false;
    bool scene_running = false;
};

// Gives the companions something to play, alone or together.
struct PetDirector {
    GroupPlay group;
    double clock = 0;
    float cooldown = 3.5f;
    std::array<double, solo_play_count> solo_last_start = all_long_ago<solo_play_count>();
    std::array<double, group_play_count> group_last_start = all_long_ago<group_play_count>();
    std::optional<SoloPlayKind> last_solo_kind;
    std::optional<GroupPlayKind> last_group_kind;
    uint32_t rng = 0x2545F491;
    bool night = false;

    // One span for each companion, in the order of the list.
    void update(std::span<Pet> pets, std::span<const StageSpan> spans, Fox* fox, std::optional<StageSpan> fox_span,
                const DirectorInputs& inputs, std::vector<Particle>& particles, std::vector<SoundCue>& cues,
                WeatherEffect weather);

private:
    template <size_t n>
    static constexpr std::array<double, n> all_long_ago() {
        std::array<double, n> times{};
        times.fill(-1000);
        return times;
    }
};
