/*
 * Turns a bird's action, clock, landing and overlay into the places and angles of its body, head,
 * feet and wings. solve_bird_pose packs the input into a BirdBuild that the helpers read, and
 * solve either takes one of the complete poses, such as hang or run, or builds the pose in layers.
 * The layers change one BirdPose in turn: size, action, feet, landing, looking about, overlay. The
 * order matters, as each works on the numbers left by those before it. At the end the pose is
 * mirrored, scaled and moved to the feet.
 */
#include "world/poses/bird_pose.h"

#include "base/num.h"
#include "base/vectors.h"
#include "world/poses/pet_pose.h"

#include <algorithm>
#include <cmath>

// The two birds. Poses are solved in unit px from the feet, y down, for one that faces right.

namespace {

// Measures of one that stands still; leg is the gap between the ground and the lower edge of the
// body. The Penguin's middle is thus 5.6 + 16 = 21.6 px up.
struct BirdBody {
    float half_height = 0;
    float half_width = 0;
    float head_radius = 0;
    float leg = 0;
};
constexpr BirdBody penguin_body{16, 11.8f, 10.8f, 5.6f};
constexpr BirdBody duckling_body{11, 12.2f, 8.6f, 7.4f};

// Filled by position in solve_bird_pose, so the order of the fields counts. It holds references
// and must not outlive the pet and the overlay it was made from.
struct BirdBuild {
    const BirdBody& body;
    const Pet& pet;
    const PoseOverlay& overlay;
    PetAction action{};
    bool penguin = true;
    float clock = 0;
    float landing = 0;  // crouched that far
    float flutter = 0;  // shuffles its wings

    // The Penguin's number or the Duckling's.
    float pick(float of_penguin, float of_duckling) const { return penguin ? of_penguin : of_duckling; }

    // A movement that goes the same way on the screen whichever way it faces.
    float on_screen(float dx) const { return pet.facing * dx; }
};

bool is_hop(PetAction action) {
    return action == PetAction::Hop || action == PetAction::Bound;
}

// Both sit while they attend, but at rest the Penguin stays on its feet.
bool sits_low(const BirdBuild& b) {
    return b.action == PetAction::Attend || (!b.penguin && b.action == PetAction::Rest);
}

// 0 upright, +1 flat on the belly, -1 on the back.
float posture_of(PetAction action) {
    if (action == PetAction::Roll) return -1;
    return action == PetAction::Sprawl || action == PetAction::Sliding ? 1.0f : 0.0f;
}

// Half the height that the body takes, however it is turned.
float half_extent(const BirdPose& pose) {
    // Upright this is body_ry, after a quarter turn body_rx.
    return std::hypot(pose.body_rx * std::sin(pose.body_angle), pose.body_ry * std::cos(pose.body_angle));
}

// A place beside the body's middle that turns with it.
Vec2 on_body(const BirdPose& pose, float ahead, float lower) {
    return pose.body + turned({ahead, lower}, pose.body_angle);
}

// Bends it forward above its legs, head and all.
void bend(BirdPose& pose, float angle) {
    // The pivot is taken before the body moves, since it is measured from it. At a body_ry of 16
    // it lies 12.8 px below the middle. The feet stay where they are.
    const Vec2 hip = on_body(pose, 0, 0.8f * pose.body_ry);
    pose.body = hip + turned(pose.body - hip, angle);
    pose.head = hip + turned(pose.head - hip, angle);
    pose.body_angle += angle;
}

// Every few seconds, and with most of its small movements, a bird shuffles its wings.
float wing_flutter(const Pet& pet, PetAction action, float clock) {
    using enum PetAction;
    // These either move the wings in their own way or want them still.
    for (const PetAction busy : {Walk, Hop, Sleep, Peer, Crouch, Digging, Sprawl, Roll, Grooming, Stretching, Sliding,
                                 Shaking, Wobbling, Bound, Jiggle}) {
        if (action == busy) return 0;
    }
    const FidgetKind fidget = pet.fidget_kind;
    const bool lively = fidget != FidgetKind::Glance && fidget != FidgetKind::LookAside && fidget != FidgetKind::Pace;
    if (pet.fidget_left > 0 && lively) {
        const bool slight = fidget == FidgetKind::Sniff || fidget == FidgetKind::Yawn;
        // Runs from 0 to 1 over the fidget. The sine below makes a hump of it, so the shuffle
        // swells and dies away without a jump; the floor of 0.1 keeps a total of 0 out of the
        // division.
        const float way = 1.0f - pet.fidget_left / std::max(pet.fidget_total, 0.1f);
        const float amount = std::max(0.0f, std::sin(pi * way)) * (slight ? 0.55f : 1.0f);
        // Too faint a fidget falls through to the shuffle that comes by itself.
        if (amount > 0.01f) return std::fabs(std::sin(12.0f * clock)) * amount;
    }
    // This sine is above 0.7 for about 2.9 of every 11.4 units of the clock. While it climbs from
    // 0.7 to 1 the wings beat three times, and three times more on its way back. Both ends give 0,
    // so the shuffle starts and stops smoothly.
    const float rest = std::sin(0.55f * clock);
    return rest > 0.7f ? std::fabs(std::sin(3.0f * pi * (rest - 0.7f) / 0.3f)) : 0.0f;
}

// Width and height of the body as parts of its usual ones.
Vec2 proportions(const BirdBuild& b) {
    const float breath = std::sin((b.action == PetAction::Sleep ? 0.95f : 0.9f) * b.clock);
    const float squash = b.landing;
    switch (b.action) {
        case PetAction::Sleep:
            return Vec2{1.16f, 0.84f} * (1.0f + 0.075f * breath);
        case PetAction::LieAwake:
            return b.penguin ? Vec2{0.94f, 1.08f} : Vec2{1.26f, 0.72f};
        case PetAction::Attend:
        case PetAction::Rest:
            // The Penguin at rest stands, so it leaves the switch and takes the usual size with
            // its landing.
            if (!sits_low(b)) break;
            return b.penguin
                       ? Vec2{1.0f + 0.02f * breath, 0.96f * (1.0f + 0.024f * breath)}
                       : Vec2{1.24f * (1.0f + 0.022f * breath + 0.03f * b.flutter), 0.78f * (1.0f + 0.022f * breath)};
        case PetAction::Grooming:
            return {1.12f, 0.9f};
        case PetAction::Roll:
            if (b.penguin) break;
            return {0.96f, 1.16f};
        case PetAction::Crouch:
            // Flat already, it gives way less to a landing than the usual pose: at a full one it
            // is 1.384 wide and 0.59 high.
            return {1.24f + 0.144f * squash, 0.68f - 0.09f * squash};
        case PetAction::Stretching:
            return Vec2{1, 1} + Vec2{0.1f, 0.12f} * smoothstep(b.pet.hind_stretch);
        case PetAction::Shaking: {
            const float wave = std::fabs(std::sin(b.clock));
            return {1.0f + 0.12f * wave, 1.0f - 0.08f * wave};
        }
        default:
            break;
    }
    // At a full landing 1.216 wide and 0.82 high; without one the body's own measures.
    return {1.0f + 0.216f * squash, 1.0f - 0.18f * squash};
}

// Swells to sneeze or to puff, and is narrow while it turns about.
Vec2 overlay_proportions(const PoseOverlay& overlay) {
    // A negative amount is the breath going out, and that doesn't swell the body. Spin doesn't use
    // this, as its a is an angle.
    const float amount = overlay.a > 0.01f ? std::min(overlay.a, 1.0f) : 0.0f;
    switch (overlay.kind) {
        case PoseOverlayKind::Sneeze:
            return {1.0f + 0.14f * amount, 1};
        case PoseOverlayKind::Puff:
            return {1.0f + 0.12f * amount, 1.0f + 0.06f * amount};
        case PoseOverlayKind::Spin:
            return {0.62f + 0.38f * std::fabs(std::cos(overlay.a)), 1};
        default:
            return {1, 1};
    }
}

// How far the body is off its legs.
float bob(const BirdBuild& b) {
    // In the negative half of the sine it stays on the ground between two hops. place_feet lifts
    // the feet by the same height.
    if (is_hop(b.action)) return 8.0f * std::max(0.0f, std::sin(b.clock));
    if (b.action == PetAction::Walk) return b.pick(3.6f, 2.8f) * std::fabs(std::sin(b.clock));
    if (b.action == PetAction::Peer) return 2.8f * std::fabs(std::sin(b.clock));
    return 0.5f * std::sin(0.9f * b.clock);
}

// Where an upright bird carries its head.
void carry_head(BirdPose& pose, const BirdBuild& b, float ahead = 0, float lower = 0) {
    // Measured from the body's middle, so the body's place, angle and size have to be set first.
    // The Penguin's head overlaps its body at 0.9 of the half height, the Duckling's sits on top:
    // 11 + 0.36 * 8.6, about 14.1 px above the middle.
    pose.head = on_body(pose, b.pick(1.6f, 4.4f) + ahead,
                        -b.pick(0.9f * pose.body_ry, pose.body_ry + 0.36f * b.body.head_radius) + lower);
}

// Sets it on the ground without its legs.
void seat(BirdPose& pose) {
    // Sinks it by a twentieth so that it doesn't touch the ground at a single point. Reads the
    // angle, so that comes first; the head isn't moved along and has to be placed afterwards.
    pose.body.y = -0.95f * half_extent(pose);
}

// Callers set body_angle before this, since the head's place turns with it, and adjust head and
// wings after it, since both are overwritten here.
void stand(BirdPose& pose, const BirdBuild& b) {
    pose.body.y = -b.body.leg - pose.body_ry - bob(b);
    carry_head(pose, b);
    pose.wing_spread = 0.04f + 0.3f * b.flutter;
}

void walk(BirdPose& pose, const BirdBuild& b) {
    const float step = std::sin(b.clock);
    pose.body_angle = b.pick(0.3f, 0.24f) * step;
    stand(pose, b);
    // The head nods twice for one waddle of the body, once for either foot.
    pose.head.x += 0.8f * std::cos(2.0f * b.clock);
    pose.wing_spread = b.pick(0.3f, 0.14f) + 0.12f * std::fabs(step);
    pose.far_flap = -0.3f * step;
    pose.near_flap = 0.3f * step;
}

// Scrapes in the snow like a hen and looks what comes out.
void scrape(BirdPose& pose, const BirdBuild& b) {
    pose.body_angle = 0.24f * std::sin(b.clock);
    stand(pose, b);
    // After stand, which would put body and head upright again.
    bend(pose, 0.34f);
    pose.head = pose.head + Vec2{1.5f, b.pick(3.5f, 4.0f) + 0.8f * std::sin(2.0f * b.clock)};
    pose.head_tilt = 0.42f;
    pose.wing_spread = 0.3f;
}

void hop(BirdPose& pose, const BirdBuild& b) {
    const float up = std::max(0.0f, std::sin(b.clock));
    pose.body_angle = 0.06f;
    stand(pose, b);
    pose.head_tilt = -0.12f;
    pose.wing_spread = 0.35f + 0.6f * up;
}

void lie_down(BirdPose& pose, const BirdBuild& b) {
    const float breath = 0.3f * std::sin(1.1f * b.clock);
    if (b.penguin) {
        // Tipped over almost a quarter turn, which is 1.57. The head is therefore set from the
        // middle directly; carry_head would lay it down in front along with the body.
        pose.body_angle = 1.32f;
        pose.body.x = -5;
        seat(pose);
        pose.head = pose.body + Vec2{13.6f, -8.6f + breath};
    } else {
        seat(pose);
        carry_head(pose, b, 1.4f, 1.6f + breath);
    }
    pose.head_tilt = 0.06f;
}

void sleep(BirdPose& pose, const BirdBuild& b) {
    const float breath = std::sin(0.95f * b.clock);
    seat(pose);
    pose.reach = 1;
    if (b.penguin) {
        pose.head = pose.body + Vec2{4.4f, -0.86f * pose.body_ry - 0.5f * breath};
        pose.head_tilt = 0.42f;
        return;
    }
    // Its beak lies in the feathers of its back.
    pose.head = pose.body + Vec2{2.5f, -0.9f * pose.body_ry - 0.4f * breath};
    // Until solve_bird_pose multiplies it by the facing, look is relative to the body: -1 is
    // backwards whichever way the bird faces.
    pose.look = -1;
    pose.head_tilt = 0.34f;
}

void crouch_low(BirdPose& pose, const BirdBuild& b) {
    pose.body_angle = 0.16f;
    stand(pose, b);
    carry_head(pose, b, b.pick(5.0f, 3.0f), b.pick(0.5f, 3.0f));
    pose.head_tilt = 0.1f;
    pose.wing_spread = 0.12f;
}

// Only its rump shows.
void dig(BirdPose& pose, const BirdBuild& b) {
    // Turned this far, the top of the body points down and ahead. For the Penguin at a body_ry of
    // 16 the middle is 11.5 px up and the head about 12.8 px below it, so it ends around 1 px
    // under the ground, where it is hidden.
    pose.body_angle = 2.5f + 0.08f * std::sin(8.0f * b.clock);
    pose.body = {-2, -0.72f * pose.body_ry};
    pose.head = on_body(pose, 0, -pose.body_ry);
    pose.head_hidden = 1;
    pose.far_foot_angle = pose.near_foot_angle = 0.6f;
}

void lie_flat(BirdPose& pose, const BirdBuild& b) {
    const bool slides = b.action == PetAction::Sliding;
    // The Duckling is wider than it is high and lies flat with hardly a turn; the Penguin has to
    // tip over.
    pose.body_angle = b.pick(1.46f, 0.16f);
    pose.body.x = b.pick(-5.0f, -1.5f);
    seat(pose);
    pose.head = pose.body + Vec2{b.pick(14.5f, 12.0f), b.pick(-4.5f, -5.5f) - (slides ? 2.5f : 0.0f)};
    pose.head_tilt = slides ? -0.12f : 0.2f;
    pose.wing_spread = slides ? 0.5f + 0.3f * std::sin(3.5f * b.clock) : 0.1f;
}

void lie_on_back(BirdPose& pose, const BirdBuild& b) {
    // The sway passes through on_screen, the lean onto the back doesn't: that one has to be
    // mirrored with the bird.
    pose.body_angle = -b.pick(1.42f, 1.2f) + b.on_screen(0.05f * std::sin(1.6f * b.clock));
    pose.body.x = 5;
    seat(pose);
    pose.head = pose.body + Vec2{-b.pick(15.5f, 12.5f), -b.pick(6.5f, 7.0f)};
    pose.head_tilt = -0.5f;
    pose.wing_spread = 0.5f + 0.4f * std::sin(4.2f * b.clock);
}

void scratch(BirdPose& pose, const BirdBuild& b) {
    pose.body_angle = -0.1f;
    stand(pose, b);
    pose.head_tilt = 0.18f + 0.06f * std::sin(2.4f * b.clock);
}

// Preens the feathers of its back.
void preen(BirdPose& pose, const BirdBuild& b) {
    const float nibble = std::sin(3.4f * b.clock);
    stand(pose, b);
    pose.head = pose.head + Vec2{b.pick(-2.5f, -3.5f), b.pick(3.0f, 3.5f) + 0.7f * nibble};
    // It turns the head about for this, and the offset above brings it back over the body.
    pose.look = -1;
    pose.head_tilt = 0.4f + 0.08f * nibble;
    pose.wing_spread = 0.42f + 0.06f * nibble;
}

// First forward with its wings out, then up.
void stretch(BirdPose& pose, const BirdBuild& b) {
    // At 0 it is bent forward by 0.5 with the head low, at 1 upright with the beak raised;
    // everything below fades between the two.
    const float up = smoothstep(b.pet.hind_stretch);
    pose.body_angle = -0.08f * up;
    stand(pose, b);
    bend(pose, 0.5f * (1.0f - up));
    pose.head = pose.head + mix(Vec2{2, 2}, Vec2{0, -1.5f}, up);
    pose.head_tilt = -0.1f - 0.24f * up;
    pose.wing_spread = 0.85f + 0.2f * up;
}

void sway(BirdPose& pose, const BirdBuild& b) {
    const bool shakes = b.action == PetAction::Shaking;
    const float wave = std::sin(b.clock);
    // The facing is multiplied in here and once more at the end, which cancels out for -1. Swaying
    // goes the same way on the screen for either side.
    pose.body_angle = b.on_screen((shakes ? 0.16f : 0.22f) * wave);
    stand(pose, b);
    // Shaking throws the head against the body, wobbling takes it along.
    pose.head.x += b.on_screen((shakes ? -3.4f : 1.2f) * wave);
    pose.head_tilt = b.on_screen(0.16f * wave);
    pose.wing_spread = shakes ? 0.55f : 0.4f + 0.2f * wave;
    pose.far_flap = 0.5f * wave;
    pose.near_flap = -0.5f * wave;
    pose.shake = 1;
}

// Holds on, its wings out.
void balance(BirdPose& pose, const BirdBuild& b) {
    stand(pose, b);
    pose.wing_spread = 0.6f;
    pose.head_tilt = -0.08f;
}

void take_action(BirdPose& pose, const BirdBuild& b) {
    switch (b.action) {
        case PetAction::Attend:
        case PetAction::Rest:
            stand(pose, b);
            if (!sits_low(b)) return;
            seat(pose);
            // stand has placed the head for a body on its legs. The body has come down since, so
            // the head is placed again.
            carry_head(pose, b);
            return;
        case PetAction::LieAwake:
            return lie_down(pose, b);
        case PetAction::Walk:
            return walk(pose, b);
        case PetAction::Hop:
        case PetAction::Bound:
            return hop(pose, b);
        case PetAction::Sleep:
            return sleep(pose, b);
        case PetAction::Peer:
            return scrape(pose, b);
        case PetAction::LookUp:
            stand(pose, b);
            pose.head = pose.head + Vec2{-0.8f, -0.6f};
            pose.head_tilt = -b.pick(0.36f, 0.5f);
            return;
        case PetAction::Crouch:
            return crouch_low(pose, b);
        case PetAction::Digging:
            return dig(pose, b);
        case PetAction::Sprawl:
        case PetAction::Sliding:
            return lie_flat(pose, b);
        case PetAction::Roll:
            return lie_on_back(pose, b);
        case PetAction::Scratching:
            return scratch(pose, b);
        case PetAction::Grooming:
            return preen(pose, b);
        case PetAction::Stretching:
            return stretch(pose, b);
        case PetAction::Shaking:
        case PetAction::Wobbling:
            return sway(pose, b);
        case PetAction::Jiggle:
            return balance(pose, b);
        default:
            return stand(pose, b);
    }
}

// `bird_foot` thinks of the screen, the pose of one that faces right.
void place_feet(BirdPose& pose, const BirdBuild& b) {
    // The facing goes into the arguments and again into the result, so a foot comes back in the
    // pose's own direction; this needs a facing of 1 or -1.
    const float f = b.pet.facing;
    const auto foot = [&](float phase) {
        const Vec2 place =
            bird_foot(phase, b.penguin, b.action, b.pet, {}, {f * pose.body.x, pose.body.y},
                      {std::cos(pose.body_angle), f * std::sin(pose.body_angle)}, pose.body_ry, pose.body_rx, 0,
                      b.pick(5.4f, 5.0f), b.pick(4.2f, 4.6f), is_hop(b.action) ? bob(b) : 0.0f, 1);
        return Vec2{f * place.x, place.y};
    };
    // Half a round apart, so that one foot is up while the other is down.
    pose.far_foot = foot(pi);
    pose.near_foot = foot(0);
    if (b.action == PetAction::Walk || b.action == PetAction::Peer) {
        // Tips the foot just while it swings; the two sines have opposite signs, so one of the
        // angles is 0.
        pose.far_foot_angle = 0.4f * std::max(0.0f, std::sin(b.clock + pi));
        pose.near_foot_angle = 0.4f * std::max(0.0f, std::sin(b.clock));
    } else if (is_hop(b.action)) {
        pose.far_foot_angle = pose.near_foot_angle = 0.5f * std::max(0.0f, std::sin(b.clock));
    }
}

// Low on spread feet after a landing.
void crouch_down(BirdPose& pose, const BirdBuild& b) {
    const float k = b.landing;
    // One that lies on its belly or back has no legs to give way, and a landing must not disturb
    // its sleep.
    if (std::fabs(pose.posture) >= 0.5f || b.action == PetAction::Sleep) return;
    if (b.action != PetAction::Skid && k <= 0.05f) return;
    // proportions has flattened the body for the same landing, and both count: standing at a full
    // landing, the height is 0.82 * 0.78, about 0.64 of the usual.
    pose.body_rx *= 1.0f + 0.28f * k;
    pose.body_ry *= 1.0f - 0.22f * k;
    // Uses the height just reduced. The body moves the share k of the way to its lowest place, and
    // the head goes down with it before it is drawn in further.
    const float down = k * (-0.88f * pose.body_ry - 2.0f - pose.body.y);
    pose.body.y += down;
    pose.head.y += down;
    const float neck = b.action == PetAction::Grooming ? 0.74f : 0.94f;
    pose.head.y += 0.65f * k * (pose.body.y - neck * pose.body_ry - pose.head.y);
    pose.wing_spread = std::max(pose.wing_spread, 0.62f * k);
    pose.crouch *= 1.0f - 0.85f * k;
    const float spread = 4.0f * k + 1.8f;
    // Mixed by k, so a light landing hardly moves the feet. At a full one they stand 5.8 px to
    // either side.
    pose.far_foot = mix(pose.far_foot, Vec2{-spread, 0}, k);
    pose.near_foot = mix(pose.near_foot, Vec2{spread, 0}, k);
}

// Looks back over its shoulder, up or down; shakes snow off; nods to the music.
void look_around(BirdPose& pose, const BirdBuild& b) {
    const Pet& pet = b.pet;
    const bool at_rest = b.action == PetAction::Rest || b.action == PetAction::Stand || b.action == PetAction::Attend;
    if (at_rest || b.action == PetAction::LookUp) {
        const float nod = clamp_to(pet.look.y, -1.0f, 1.0f);
        // Looks at something behind it. The small margin keeps the head from flipping to and fro
        // when the target is right above or below.
        if (pet.look.x * pet.facing < -0.45f) {
            // The same numbers that carry_head puts it ahead by, so the head of an upright bird
            // comes to sit above its middle.
            pose.head.x -= b.pick(1.6f, 4.4f);
            pose.look = -1;
        }
        // Up is negative: looking up stretches the neck by as much as 1.2 px, looking down just
        // tilts the head.
        pose.head.y += 1.2f * std::min(nod, 0.0f);
        if (at_rest) pose.head_tilt += 0.3f * nod;
    }
    if (pet.shake_off_left > 0) {
        // The time left drives the wave itself, so it reaches 0 as the shaking ends and nothing
        // jumps. The head swings twice as far as the body.
        const float wave = b.on_screen(2.2f * std::sin(48.0f * pet.shake_off_left));
        pose.body.x += 0.5f * wave;
        pose.head.x += wave;
    }
    if (const float music = music_level(pet); at_rest && music > 0) {
        const float beat = music * std::fabs(std::sin(pet.music_phase));
        pose.body.y -= 1.1f * beat;
        pose.head.y -= 2.5f * beat;
        pose.head_tilt -= 0.12f * beat;
        // At half the speed of the phase, one sway to both sides takes four nods.
        pose.body_angle += b.on_screen(0.06f * music * std::sin(0.5f * pet.music_phase));
    }
}

void breathe_out(BirdPose& pose, float breath, float strength) {
    // The sign says which way the breath goes and the size how far it is; beyond 1 it counts as 1.
    const float amount = strength * std::min(std::fabs(breath), 1.0f);
    // Drawing breath leans it back with the beak up, letting it out throws it forward with the
    // wings out. The tilt is set, not added, so the action's own tilt is lost here.
    if (breath > 0.01f) {
        bend(pose, -0.16f * amount);
        pose.head.y -= 1.4f * amount;
        pose.head_tilt = -0.5f * amount;
        pose.wing_spread = std::max(pose.wing_spread, 0.5f * amount);
    } else if (breath < -0.01f) {
        bend(pose, 0.26f * amount);
        pose.head.x += 1.4f * amount;
        pose.head_tilt = 0.36f * amount;
        pose.wing_spread = std::max(pose.wing_spread, 0.9f * amount);
    } else {
        pose.head_tilt = -0.2f;
    }
}

void apply_overlay(BirdPose& pose, const BirdBuild& b) {
    // What a means depends on the kind: an angle for Spin and PawToMouth, a breath with a sign for
    // Sneeze and Puff, elsewhere an amount. As this is the last layer, a plain assignment replaces
    // what the action chose, and += adds to it.
    const float a = b.overlay.a;
    switch (b.overlay.kind) {
        case PoseOverlayKind::Sniff:
            bend(pose, 0.36f);
            pose.head = pose.head + Vec2{1.5f, b.pick(4.0f, 5.0f) + 1.2f * std::sin(1.6f * b.clock)};
            pose.head_tilt = 0.46f;
            return;
        case PoseOverlayKind::ReachUp: {
            const float reach = clamp_to(a, 0.0f, 1.0f);
            pose.head.y -= 0.8f + 2.0f * reach;
            pose.head_tilt = -0.32f - 0.3f * reach;
            pose.wing_spread = std::max(pose.wing_spread, 0.35f * reach);
            return;
        }
        case PoseOverlayKind::Sneeze:
            return breathe_out(pose, a, 1);
        case PoseOverlayKind::Puff:
            return breathe_out(pose, a, 0.7f);
        case PoseOverlayKind::Spin: {
            // Half way through a turn about it is seen from the front or from behind: the head
            // comes over the middle just when overlay_proportions makes the body narrowest.
            const float across = std::fabs(std::sin(a));
            pose.head = {pose.body.x + (pose.head.x - pose.body.x) * (1.0f - across), pose.head.y + 1.2f * across};
            pose.wing_spread = 0.75f;
            return;
        }
        case PoseOverlayKind::Sink: {
            // Up to 1.2 * 25 = 30 px for the Penguin. Body, head and both feet go down together,
            // so the shape stays as it was.
            const Vec2 down{0, b.pick(25.0f, 21.0f) * clamp_to(a, 0.0f, 1.2f)};
            for (Vec2* point : {&pose.body, &pose.head, &pose.far_foot, &pose.near_foot}) *point = *point + down;
            return;
        }
        case PoseOverlayKind::Lean: {
            const float tilt = clamp_to(a, -0.95f, 0.95f);
            // Bends about the hip first; the shifts after it move the head three times as far
            // sideways as the body.
            bend(pose, 0.2f * tilt);
            pose.body = pose.body + Vec2{1.5f * b.overlay.b, 1.2f * b.overlay.c};
            pose.head = pose.head + Vec2{4.5f * b.overlay.b, 4.5f * b.overlay.c};
            pose.head_tilt += 0.8f * tilt;
            return;
        }
        case PoseOverlayKind::PawToMouth: {
            const float wave = std::sin(a);
            pose.head.y += 1.3f * wave;
            pose.head_tilt += 0.1f * wave;
            pose.wing_spread = std::max(pose.wing_spread, 0.45f + 0.25f * wave);
            return;
        }
        case PoseOverlayKind::Flap: {
            const float wave = std::sin(b.clock);
            pose.wing_spread = 0.7f + 0.5f * wave;
            pose.far_flap = pose.near_flap = 0.8f * wave;
            return;
        }
        case PoseOverlayKind::Run:
            // Resting, standing, walking and hopping birds get the whole running pose in solve.
            // Here are the other actions, which just lean forward a little.
            return bend(pose, 0.12f);
        case PoseOverlayKind::RainSway:
            pose.body_angle += 0.07f * a;
            pose.head.y -= 0.8f * std::fabs(a);
            pose.head_tilt += 0.08f * a - 0.1f;
            return;
        case PoseOverlayKind::PawsToFace:
            pose.head.y += 1.1f * a;
            pose.head_tilt += 0.08f * a;
            return;
        case PoseOverlayKind::Sneak:
            // Lowered before the bend, because the pivot is taken from the body's place.
            pose.body.y += 1.6f;
            pose.head.y += 1.6f;
            bend(pose, 0.2f);
            pose.wing_spread = std::max(pose.wing_spread, 0.5f);
            return;
        case PoseOverlayKind::SnowAngel:
            pose.body_angle += b.on_screen(0.06f * clamp_to(a, -1.0f, 1.0f));
            return;
        default:
            return;
    }
}

// Held by the pointer: the Penguin hangs like a sack, the Duckling paddles in the air.
BirdPose hang(const BirdBuild& b) {
    const float p = b.clock;
    BirdPose pose;
    // Landing, wing flutter and overlay aren't read in here, so nothing but the clock and the
    // facing moves a bird that is held.
    if (b.penguin) {
        pose.body = {0, -23};
        pose.body_rx = 1.28f * b.body.half_width;
        pose.body_ry = 0.86f * b.body.half_height;
        pose.body_angle = 0.06f + b.on_screen(0.08f * std::sin(0.6f * p));
        pose.wing_spread = 0.24f;
        pose.far_foot = {-2.4f, -4};
        pose.near_foot = {2.2f, -3.2f};
        pose.far_flap = 0.18f * std::sin(1.2f * p) - 0.58f;
        pose.near_flap = 0.18f * std::sin(1.2f * p) - 0.45f;
        pose.far_foot_angle = 0.35f;
        pose.near_foot_angle = 0.25f;
        pose.head = pose.body + Vec2{1.8f, -0.96f * pose.body_ry};
        pose.head_tilt = -0.05f;
        pose.crouch = 0.42f;
        return pose;
    }
    pose.body = {0, -26.5f};
    pose.body_rx = 1.02f * b.body.half_width;
    pose.body_ry = 1.02f * b.body.half_height;
    pose.body_angle = 0.22f + b.on_screen(0.1f * std::sin(0.65f * p));
    pose.wing_spread = 0.65f + 0.35f * std::sin(3.2f * p);
    const float far_turn = 4.2f * p + 0.55f;
    // A little less than half a turn, 2.76 instead of 3.14, so the feet don't paddle exactly
    // against each other.
    const float near_turn = far_turn + 2.7646017f;
    const auto foot = [](float turn) { return Vec2{4.6f * std::cos(turn) - 1.0f, -12.8f + 3.8f * std::sin(turn)}; };
    pose.far_foot = foot(far_turn);
    pose.near_foot = foot(near_turn);
    pose.far_foot_angle = 0.72f * std::sin(far_turn);
    pose.near_foot_angle = 0.72f * std::sin(near_turn);
    pose.head = pose.body + Vec2{4, -pose.body_ry - 2.924f};
    pose.head_tilt = 0.08f * std::sin(1.2f * p) - 0.14f;
    return pose;
}

BirdPose run(const BirdBuild& b) {
    const BirdBody& body = b.body;
    const float p = b.clock;
    // Comes down four times in a round of the clock, twice as often as a foot does.
    const float beat = std::fabs(std::sin(2.0f * p));
    const float reach = b.pick(9.8f, 9.2f);
    BirdPose pose;
    pose.body = {1.4f, -body.leg - 0.92f * body.half_height - 3.8f * beat};
    pose.body_angle = 0.07f * std::sin(p) + 0.34f;
    pose.body_rx = body.half_width * (1.0f + 0.06f * std::cos(p));
    pose.body_ry = body.half_height * (1.0f - 0.05f * std::cos(p));
    // From p = 0 to pi the near foot goes from -reach to +reach and is lifted; on the way back it
    // stays on the ground and pushes. The far foot is half a round behind.
    pose.far_foot = {-reach * std::cos(p + pi), -7.4f * std::max(0.0f, std::sin(p + pi))};
    pose.near_foot = {-reach * std::cos(p), -7.4f * std::max(0.0f, std::sin(p))};
    pose.head =
        on_body(pose, b.pick(3.2f, 5.2f), -b.pick(0.9f * body.half_height, 0.4f * body.head_radius + body.half_height));
    pose.wing_spread = 0.78f + 0.25f * beat;
    // The Penguin swings its wings in turn like arms, the Duckling just holds them out.
    pose.far_flap = b.pick(std::cos(p), 0);
    pose.near_flap = b.pick(-std::cos(p), 0);
    pose.far_foot_angle = 0.32f * std::cos(p);
    pose.near_foot_angle = -0.32f * std::cos(p);
    pose.head_tilt = 0.2f;
    return pose;
}

// Walks up a window's side with beating wings.
BirdPose climb(const BirdBuild& b) {
    const BirdBody& body = b.body;
    const float p = b.clock;
    BirdPose pose;
    // Set back by 2.6 px while the feet step 1.8 to 7.4 px ahead, so the body leans 0.68 towards
    // them.
    pose.body = {-2.6f, -body.leg - 1.06f * body.half_height - 1.6f * std::fabs(std::sin(2.0f * p))};
    pose.body_angle = 0.68f + b.on_screen(0.05f * std::sin(2.0f * p));
    pose.body_rx = body.half_width;
    pose.body_ry = body.half_height;
    const auto foot = [p](float phase) {
        return Vec2{2.8f * std::cos(p + phase) + 4.6f, -2.6f - 5.8f * std::max(0.0f, std::sin(p + phase))};
    };
    pose.far_foot = foot(pi);
    pose.near_foot = foot(0);
    const float nod = 0.9f * std::sin(2.0f * p + 0.5f);
    pose.head = on_body(pose, b.pick(2.4f, 4.0f),
                        nod - b.pick(0.94f * body.half_height, 0.44f * body.head_radius + body.half_height));
    pose.wing_spread = 0.84f + 0.24f * std::fabs(std::sin(2.5f * p));
    pose.far_flap = b.pick(std::sin(2.5f * p), 0);
    pose.near_flap = -pose.far_flap;
    pose.far_foot_angle = pose.near_foot_angle = -0.45f;
    pose.head_tilt = 0.06f * std::cos(2.0f * p) - 0.44f;
    return pose;
}

BirdPose perch(const BirdBuild& b) {
    BirdPose pose;
    pose.body_rx = 1.16f * b.body.half_width;
    pose.body_ry = 0.78f * b.body.half_height;
    // Less than half the body's height, so it sits on its belly with the feet in front: the lower
    // edge of the Penguin comes about 2.3 px below them.
    pose.body = {-2.2f, -0.82f * pose.body_ry};
    pose.body_angle = 0.24f;
    pose.far_foot = {2.2f, 0};
    pose.near_foot = {4.5f, 0};
    pose.head = pose.body + Vec2{b.pick(4.2f, 5.4f),
                                 -b.pick(1.02f * pose.body_ry, 1.08f * pose.body_ry + 0.42f * b.body.head_radius) +
                                     0.5f * std::sin(1.1f * b.clock)};
    pose.wing_spread = 0.26f;
    pose.head_tilt = -0.18f;
    pose.crouch = 1;
    return pose;
}

// Over backwards, feet and wings in the air.
BirdPose tumble(const BirdBuild& b) {
    const BirdBody& body = b.body;
    const float q = 1.6f * b.clock;
    BirdPose pose;
    pose.body = {1, -body.leg - 0.92f * body.half_height - 2.4f * std::fabs(std::sin(0.5f * q))};
    pose.body_angle = -0.58f + b.on_screen(0.14f * std::sin(q));
    pose.body_rx = body.half_width;
    pose.body_ry = body.half_height;
    const auto foot = [&](float turn) {
        // At its lowest the circle would touch the ground; the limit keeps a foot at least half a
        // pixel above it.
        return Vec2{pose.body.x + 6.4f * std::cos(turn) + 3.2f, std::min(-0.5f, 4.8f * std::sin(turn) - 4.8f)};
    };
    pose.far_foot = foot(q + pi);
    pose.near_foot = foot(q);
    pose.head = on_body(pose, -b.pick(1.2f, 1.6f),
                        -b.pick(0.88f * body.half_height, 0.32f * body.head_radius + body.half_height));
    pose.wing_spread = 0.88f + 0.32f * std::sin(q);
    pose.far_flap = b.pick(std::sin(q), 0);
    pose.near_flap = -pose.far_flap;
    pose.far_foot_angle = 0.6f * std::sin(q);
    pose.near_foot_angle = -0.6f * std::sin(q);
    pose.head_tilt = -0.62f;
    return pose;
}

// Actions with a shape of their own, such as lying or digging, keep it under the same overlay and
// get the slight bend of apply_overlay.
bool runs(PetAction action, const PoseOverlay& overlay) {
    return overlay.kind == PoseOverlayKind::Run &&
           (action == PetAction::Rest || action == PetAction::Stand || action == PetAction::Walk || is_hop(action));
}

BirdPose solve(const BirdBuild& b) {
    // First, so that being held beats every action and overlay. The five poses up to Tumble are
    // complete with size and feet and skip all the layers below.
    if (b.action == PetAction::Dangle || b.pet.carried) return hang(b);
    if (runs(b.action, b.overlay)) return run(b);
    if (b.action == PetAction::Climb) return climb(b);
    if (b.action == PetAction::Perch) return perch(b);
    if (b.action == PetAction::Tumble) return tumble(b);

    const Vec2 size = proportions(b);
    const Vec2 swelling = overlay_proportions(b.overlay);
    BirdPose pose;
    // Before the action, because stand, seat and carry_head measure with these.
    pose.body_rx = b.body.half_width * size.x * swelling.x;
    pose.body_ry = b.body.half_height * size.y * swelling.y;
    // crouch_down reads this to leave alone whoever lies down.
    pose.posture = posture_of(b.action);
    if (sits_low(b) || b.action == PetAction::LieAwake || b.action == PetAction::Sleep) pose.crouch = 1;
    take_action(pose, b);
    // The feet follow the body's place and angle, so they come after the action. The landing then
    // mixes them outwards, and the overlay comes last, as Sink has to take the finished feet
    // along.
    place_feet(pose, b);
    crouch_down(pose, b);
    look_around(pose, b);
    apply_overlay(pose, b);
    return pose;
}

}  // namespace

BirdPose solve_bird_pose(bool penguin, PetAction action, const Pet& pet, const PoseOverlay& overlay, Vec2 feet,
                         float scale) {
    // A skid is crouched even when the pet's own squash has already faded.
    const float squash = action == PetAction::Skid ? std::max(pet.squash, 0.65f) : pet.squash;
    BirdPose pose = solve({penguin ? penguin_body : duckling_body, pet, overlay, action, penguin, pet.anim_clock,
                           clamp_to(squash, 0.0f, 1.0f), wing_flutter(pet, action, pet.anim_clock)});
    // Mirrors, scales and shifts these four in one go; another point added to the pose has to join
    // this list, or it stays at the origin facing right.
    for (Vec2* point : {&pose.far_foot, &pose.near_foot, &pose.body, &pose.head}) {
        *point = feet + Vec2{pet.facing * point->x, point->y} * scale;
    }
    pose.body_rx *= scale;
    pose.body_ry *= scale;
    // head_tilt and the flaps aren't mirrored. They stay relative to the bird, so whoever wants
    // the head's angle on the screen multiplies the tilt by look.
    for (float* signed_value : {&pose.body_angle, &pose.far_foot_angle, &pose.near_foot_angle, &pose.look}) {
        *signed_value *= pet.facing;
    }
    return pose;
}
