#pragma once

#include "base/types.h"

#include <array>
#include <cstdint>
#include <functional>
#include <optional>

struct SceneContext;

enum class PropKind : uint8_t {
    Skateboard,
    SnowmanBall,
    Snowman,
    Sled,
    SnowHeap,
    SnowballPile,
    ThrownSnowball,
    Scarf,
    SnowDrift,
    Treat,
    IceSlide,
    IceRink,
    Sparkle,
    MusicBox,
    SnowAngel,
    ParadeSnowflake,
    Kite,
    SnowTracks,
    Campfire,
    RoastingStick,
    SnowFort,
    SnowBrick,
    WarmGlow,
    SleepBubble,
    DeliveryTree,
    TeamFort,
    Igloo,
    CocoaStand,
    Marshmallow,
    TowerStar,
    GiantSnowball,
    RaceCourse,
    CoachBear,
    LeafPile,
    FishingHole,
    SoggyBoot,
};

// What `Prop::variant` says for some kinds.
enum class TreatKind : uint8_t { Cookie, Fish, Carrot };
enum class ScarfMode : uint8_t { Loose, Worn, Taut };
enum class Roast : uint8_t { Raw, Toasted, Burning, Charred };
enum class CoachMotion : uint8_t { Walk, Stand, Whistle, Run, Cheer };

// clang-format off
// A thing on the stage of a scene. Lengths and speeds stay in stage px (character scale 1) for good.
//
// kind            variant, aux0, aux1             numbers
// SnowmanBall     1 a head; 1 draw the track      p0 radius, p1 roll, p2 side of the face,
//                                                 p4 p6 begin and p5 p7 end of the track
// Snowman         1 head on; face 0..3; arms      p1 p2 p3 radii, p4 side, p5 p6 sparkle's offset, p7 its time,
//                                                 p8 delay, p9 melt
// SnowballPile    balls 0..3
// ThrownSnowball                                  p0 size factor
// Scarf           ScarfMode; 1 long tail          loose: p1 length, p2 ripple; worn: p1 facing, p2 wave;
//                                                 taut: p1 p2 to the other end, p3 slack
// SnowDrift                                       p0 growth, p1 shiver, p2 half width, p3 height
// Treat           TreatKind; 1 bitten
// IceSlide                                        p0 length
// IceRink         skate marks 1..8                p0 full width, p1 burst, p2 skater's offset, p3 facing, p4 trail
// MusicBox        1 plays                         p0 lid, p1 s played, p2 side of the crank
// SnowAngel                                       p0 size, p1 spread of the wings
// ParadeSnowflake                                 p0 size
// Kite            1 loose                         p0 flutter, p1 side of the wind
// SnowTracks                                      p0 signed length
// Campfire                                        p0 clock, p1 flame, p2 smoke
// RoastingStick   Roast                           p0 clock, p1 length, 0 = the marshmallow alone
// SnowFort        stage 0..3                      p0 ruin, p1 clock
// SnowBrick                                       p0 size
// WarmGlow                                        p0 clock, p1 glow, p2 twinkle
// SleepBubble                                     p0 breath, p1 sleeper's facing, p2 size, p3 clock
// DeliveryTree    baubles 0..6; lights; star      p0 tilt, p1 clock
// TeamFort        bricks 0..6; balls 0..3; 1 blue
// Igloo           steps 0..8; 1 complete          p0 s since the last step
// CocoaStand      marshmallows 0..4; mugs 1..3    p0 wobble, p1 pour, p2 clock
// Marshmallow                                     p0 size
// TowerStar                                       p0 clock, p1 excitement
// GiantSnowball   -; 1 draw the track             p0 radius, p1 roll, p2 signed speed, p4 to p7 as SnowmanBall
// RaceCourse                                      p0 start, p1 finish, p2 1 = tape torn
// CoachBear       CoachMotion                     p0 x as drawn, p1 facing, p2 walk phase, p3 whistle, p4 clock
// LeafPile                                        p0 growth, p1 lean, p2 half width, p3 height, p4 stir
// FishingHole                                     p0 width, p1 ring, p2 glint
// SoggyBoot                                       p0 clock, p1 water left
// clang-format on
struct Prop {
    PropKind kind{};
    uint8_t variant = 0;
    uint8_t aux0 = 0;
    uint8_t aux1 = 0;
    float p0 = 0;
    float p1 = 0;
    float p2 = 0;
    float p3 = 0;
    float p4 = 0;
    float p5 = 0;
    float p6 = 0;
    float p7 = 0;
    float p8 = 0;
    float p9 = 0;
    float x = 0;
    float y = 0;
    float vx = 0;
    float vy = 0;
    float angle = 0;
    float spin = 0;                 // rad/s, in the air
    float phase = 0;                // animation clock, also the distance rolled
    float alpha = 1;                // gone at 0.01
    float friction = 90;            // px/s² on the ground
    float facing = 1;               // of a snow angel: -1 = finished, glitters
    uint32_t owner = 0;             // the tag by which its maker finds it
    float fade_delay = 0;           // runs out before `alpha` falls
    std::optional<Vec2> tow_point;  // far end of a sled's rope or a kite's line
    std::array<Vec2, 5> trail{};    // last places of a flying snowball, oldest first
    uint8_t trail_len = 0;
    bool fading = false;  // on its way out
    bool pinned = false;  // placed by its scene: doesn't fall or slide
    bool grounded = false;

    void update(SceneContext& context);

    // Hands over every place that it keeps.
    void move_places(const std::function<void(float& x, float& y)>& move);
    void shift_x(float dx);
    void scale(float k);
};

// Height of `y` above the ground at rest, y of the seat, and half the width that it keeps free (0 = none).
float prop_height(const Prop& prop);
float prop_top(const Prop& prop);
float prop_obstacle(const Prop& prop);
