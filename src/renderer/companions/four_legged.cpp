/*
 * Paints one four-legged companion into a pixel buffer. The pose for the current action is
 * blended, flattened while the pet turns, and gathered with the species' look and the body's
 * measurements into a single figure that the drawing helpers read. From there one of four pictures
 * is chosen: a rolling ball, a sleeping Hedgehog, a lone tail or the whole animal. The whole
 * animal is layered from far to near, so the order of its draw calls decides what covers what.
 * Each leg's joint, lift and opacity are worked out from the pose just before that leg is drawn.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/lines.h"
#include "renderer/companions/appendages.h"
#include "renderer/companions/colours.h"
#include "renderer/companions/figure.h"
#include "renderer/companions/painters.h"

#include <algorithm>
#include <cmath>

namespace {

PetFigure figure_of(const PixelBuffer& target, const Pet& pet, const PetAppearance& look, const PetPose& pose,
                    float feet_y, float scale) {
    const bool hangs_long = pet.species == Species::Kitten && pose.kind == PetPoseKind::Dangling;
    // Squash widens only the two body radii: at 1 they grow by 16 percent, while `figure.scale`
    // and everything sized by it stay as they are.
    const float size = scale * pose.body_scale * (1.0f + 0.16f * pose.squash);
    PetFigure figure{.target = target, .pet = pet, .look = look, .pose = pose, .overlay = pet.active_overlay()};
    figure.scale = scale;
    figure.facing = pet.facing;
    // During a turn `facing` passes through fractions, but `side` jumps between -1 and 1, so
    // directions built on it keep their full length.
    figure.side = std::copysign(1.0f, pet.facing);
    figure.clock = pet.anim_clock;
    figure.feet_y = feet_y;
    figure.hip_radius = size * look.hip_radius * (hangs_long ? 0.84f : 1.0f);
    figure.chest_radius = size * look.chest_radius * (hangs_long ? 0.88f : 1.0f);
    figure.span = pose.chest - pose.hip;
    // The floor keeps the division below finite when hip and chest fall on the same point; `along`
    // is then a zero vector instead of a unit one.
    figure.length = std::max(length_of(figure.span), 0.001f);
    figure.along = figure.span * (1.0f / figure.length);
    // A quarter turn of `along`, mirrored by side, so it points to the belly both ways: (1, 0)
    // with side 1 and (-1, 0) with side -1 both give (0, 1), which is down on the screen.
    figure.down = Vec2{-figure.along.y, figure.along.x} * figure.side;
    figure.tilted = std::fabs(pose.head_angle) > 0.08f;
    // Mirroring x before and the result after keeps a level body at angle 0 whichever way it
    // faces. A span of (-10, 2) with side -1 gives -atan2(2, 10), about -0.2, not an angle near
    // pi.
    if (figure.tilted) figure.angle = figure.side * std::atan2(figure.span.y, figure.side * figure.span.x);
    figure.leg_colours = between(look.fur_colours, 0.22f, 0.72f);
    return figure;
}

// How far the dragon's wings are open, 0..1.25.
float wing_flap(const PetFigure& figure) {
    struct Beat {
        float rate;
        float height;
    };
    const Pet& pet = figure.pet;
    // The first match wins: being carried, then the kind of pose, then the action. A walking
    // dragon that is perched therefore beats at the perch's slow rate.
    const Beat beat = [&]() -> Beat {
        if (pet.carried) return {3.2f, 1.18f};
        switch (figure.pose.kind) {
            case PetPoseKind::Zooming:
                return {2.8f, 1.15f};
            case PetPoseKind::Climb:
                return {2.4f, 0.9f};
            case PetPoseKind::Perch:
                return {0.8f, 0.25f};
            case PetPoseKind::Tumble:
                return {4.5f, 1.22f};
            default:
                break;
        }
        switch (pet.action) {
            case PetAction::Walk:
                return {1.4f, 0.95f};
            case PetAction::Hop:
            case PetAction::Bound:
                return {2.2f, 1.15f};
            case PetAction::Dangle:
                return {3.2f, 1.18f};
            case PetAction::Skid:
                return {1.8f, 0.85f};
            default:
                return {0.7f, 0.35f};
        }
    }();
    // The sine is shifted to run from 0 to 1, so the wings move between shut and `height` and
    // never go below shut.
    float flap = beat.height * (0.5f + 0.5f * std::sin(beat.rate * figure.clock));
    const float strength = std::fabs(figure.overlay.a);
    // Overlays only ever raise the beat, through `max`. A Sneeze of strength 0.5 gives a spread of
    // 0.2 and holds the wings at 0.8 or wider.
    const float spread = 0.4f * std::min(strength, 1.0f);
    if (figure.overlay.kind == PoseOverlayKind::Sneeze && strength > 0.05f) flap = std::max(flap, spread + 0.6f);
    if (figure.overlay.kind == PoseOverlayKind::Flap) flap = std::max(flap, 0.95f);
    if (figure.overlay.kind == PoseOverlayKind::Puff && strength > 0.05f) flap = std::max(flap, spread + 0.68f);
    flap += std::fabs(std::sin(pet.music_phase)) * 0.28f * music_level(pet);
    // The cap comes before the curl, so a fully curled dragon keeps 12 percent of at most 1.25,
    // which is 0.15.
    return (1.0f - 0.88f * figure.pose.curl) * std::min(flap, 1.25f);
}

// Where a leg leaves the body.
Vec2 leg_joint(const PetFigure& figure, bool front, bool far) {
    const PetPose& pose = figure.pose;
    const float f = figure.facing;
    const float s = figure.scale;
    const float b = pose.belly_up;
    const float radius = front ? figure.chest_radius : figure.hip_radius;
    const Vec2 joint = front ? pose.chest : pose.hip;
    // On its back the joints are shares of the body radius, scaled by how far it has rolled. With
    // a radius of 10, `b` at 1 and facing right, the near hind leg starts 2.2 ahead of the hip and
    // 0.6 below it.
    if (b > 0.25f) {
        const Vec2 share = front ? (far ? Vec2{-0.08f, -0.34f} : Vec2{-0.16f, 0.06f})
                                 : (far ? Vec2{-0.14f, -0.34f} : Vec2{0.22f, 0.06f});
        return joint + Vec2{share.x * f, share.y} * (radius * b);
    }
    const bool hedgehog = figure.pet.species == Species::Hedgehog;
    const float drop = radius * (front ? (hedgehog ? 0.38f : 0.1f) : (hedgehog ? 0.44f : 0.12f));
    // A steep body has its legs moved along its own `down` and not straight down the screen, or
    // they would come loose from the belly.
    if (figure.tilted) {
        const float lower = front ? (far ? 0.8f : 1.0f) : 0.6f;
        const Vec2 ahead = !front && !far ? figure.along * s : Vec2{};
        return joint + ahead + figure.down * (lower * s + drop);
    }
    if (!front) return joint + (far ? Vec2{0, drop} : Vec2{f * s, 0.4f * s + drop});
    // Reaches 1 only for a plain upright sit, as lying, grooming or tucking each cancel it. At
    // scale 1 the near front joint goes from 0.4 ahead and `drop` + 1.1 below the chest when
    // standing to 1.0 ahead and 2.6 below when seated.
    const float seated = pose.sit * (1.0f - pose.lie) * (1.0f - pose.groom) * (1.0f - pose.tuck);
    return joint + (far ? Vec2{(2.8f * seated - 0.4f) * f * s, (1.0f - seated) * drop + (1.4f * pose.sit + 0.8f) * s}
                        : Vec2{(0.6f * seated + 0.4f) * f * s, (1.0f - seated) * drop + (1.5f * pose.sit + 1.1f) * s});
}

float leg_lift(const PetFigure& figure, Vec2 paw) {
    switch (figure.pose.kind) {
        case PetPoseKind::Standing:
        case PetPoseKind::Zooming:
            // The paw's height above the ground as a share of 5.8 units: at scale 1 a paw 2.9
            // pixels up gives 0.5. A paw below the ground counts as 0.
            return clamp_to((figure.feet_y - paw.y) / (5.8f * figure.scale), 0.0f, 1.0f);
        case PetPoseKind::Dangling:
            return -0.85f;
        case PetPoseKind::Climb:
            return 1.25f;
        case PetPoseKind::Tumble:
            return -0.65f;
        default:
            return 0;
    }
}

PetLeg leg_of(const PetFigure& figure, bool front, bool far, float alpha) {
    const PetPose& pose = figure.pose;
    PetLeg leg;
    leg.joint = leg_joint(figure, front, far);
    leg.paw = front ? (far ? pose.far_front_paw : pose.near_front_paw) : (far ? pose.far_hind_paw : pose.near_hind_paw);
    leg.front = front;
    leg.far = far;
    leg.thickness = figure.look.leg_thickness * figure.scale;
    leg.facing = figure.facing;
    leg.colours = figure.leg_colours;
    leg.marking = figure.look.marking_colour;
    leg.marking_strength = front ? figure.front_marking() : figure.look.marking_strength;
    leg.style = figure.look.foot_kind;
    leg.species = figure.pet.species;
    leg.lift = leg_lift(figure, leg.paw);
    leg.ground_y = figure.feet_y;
    // The same product as `seated` in `leg_joint`; change both together, or a front leg will lean
    // forward from a joint that is placed for another posture.
    leg.forward = front ? pose.sit * (1.0f - pose.lie) * (1.0f - pose.groom) * (1.0f - pose.tuck) : 0.0f;
    leg.tuck = pose.tuck;
    leg.belly_up = pose.belly_up;
    leg.alpha = alpha;
    leg.scale = figure.scale;
    return leg;
}

// Legs that lie under the body fade: how much of one is still seen.
float bunny_leg_alpha(const PetPose& pose) {
    // Fading starts at a curl of 0.4 and ends at 1, so a curl of 0.7 leaves half.
    return pose.curl > 0.4f ? clamp_to(1.0f - (pose.curl - 0.4f) / 0.6f, 0.0f, 1.0f) : 1.0f;
}

float far_hind_alpha(const PetPose& pose) {
    // Sitting and lying do not add up; the stronger one counts, and at 1 it leaves 0.08 of the
    // leg.
    return clamp_to(1.0f - 0.92f * std::max(pose.sit, pose.lie), 0.0f, 1.0f);
}

float far_front_alpha(const PetFigure& figure) {
    const PetPose& pose = figure.pose;
    const bool broad = figure.pet.species == Species::Bunny || figure.pet.species == Species::PolarBear;
    // The two broad species lose up to a quarter by lying and get it back as they curl. The others
    // fade by curl alone, down to 0.15.
    return clamp_to(1.0f - (broad ? (1.0f - pose.curl) * 0.25f * pose.lie : 0.85f * pose.curl), 0.0f, 1.0f);
}

float near_hind_alpha(const PetFigure& figure) {
    const PetPose& pose = figure.pose;
    switch (figure.pet.species) {
        case Species::PolarBear:
        case Species::Reindeer:
            return 1;
        case Species::Bunny:
            if (pose.curl > 0.4f) return bunny_leg_alpha(pose);
            break;
        default:
            break;
    }
    // Curling fades this leg only once the body also lies. A curled Bunny has already returned
    // above, on its own scale.
    return pose.lie <= 0.2f ? 1.0f : clamp_to(1.0f - 0.85f * pose.curl, 0.0f, 1.0f);
}

// Length of a front leg that is held up.
float raised_reach(const PetFigure& figure, const PetLeg& leg) {
    const Vec2 way = leg.paw - leg.joint;
    const bool at_mouth = figure.pose.groom > 0.5f || figure.overlay.kind == PoseOverlayKind::PawsToFace;
    // At the mouth the whole distance counts, otherwise only the height. At scale 1 a paw 3 ahead
    // of the joint and 10 above it gives about 12.3 at the mouth and 10.6 elsewhere. The minimum
    // keeps a leg whose paw is close to its joint from shrinking to nothing.
    return at_mouth ? std::max(length_of(way), 6.0f * figure.scale) * 1.18f
                    : std::max(std::fabs(way.y), 4.0f * figure.scale) * 1.06f;
}

// As `draw_raised_leg` wants it, in the paler colours of a paw.
PetLeg raised(PetLeg leg, const PetFigure& figure) {
    leg.colours = between(figure.look.fur_colours, 0.3f, 0.8f);
    return leg;
}

// Hidden in a mound, only the tail wags.
void draw_tail_alone(const PetFigure& figure, Vec2 feet) {
    // Works on a copy, as the figure's own pose describes the hidden body. Hip and chest are set
    // from the feet, and the posture values are cleared so that sitting or curling cannot move the
    // tail.
    PetPose pose = figure.pose;
    pose.hip = feet + figure.offset(-5, -11.2f);
    pose.chest = feet + figure.offset(4, -8.5f);
    pose.head_angle = pose.sit = pose.lie = pose.curl = pose.tail_rest = 0;
    pose.tail_lift = 0.96f;
    pose.tail_curl = 0.18f;
    pose.tail_wag = 0.56f;
    pose.tail_wag_speed = 11;
    pose.tail_phase = 11.0f * figure.clock;
    pose.tail_scale = 1.25f;
    draw_pet_tail(figure.target, figure.look, pose, figure.pet, figure.feet_y, figure.scale);
}

void draw_shake_marks(const PetFigure& figure) {
    const PetPose& pose = figure.pose;
    const float s = figure.scale;
    if (pose.kind != PetPoseKind::Tumble) {
        // The spray starts around the middle of the body and is as wide as the hip radius plus
        // half the span, so it clears the outline of short and long bodies alike.
        const Vec2 centre = figure.on_body(0.5f, 0) - Vec2{0, 2.0f * s};
        draw_side_spray(figure.target, centre, figure.hip_radius + 0.5f * std::fabs(figure.span.x) + 2.0f * s,
                        figure.feet_y, figure.clock, pose.shake, figure.pet.action == PetAction::Shaking, s);
        return;
    }
    const Vec2 place = pose.head + figure.offset(-11, -7);
    for (const Vec2 start : {Vec2{0, -2.25f}, Vec2{-2, 2.25f}}) {
        draw_line(figure.target, place + figure.offset(start.x, start.y),
                  place + figure.offset(start.x - 3.2f, start.y - 2.2f), 0.9f * s, {1.0f, 0.96f, 0.82f},
                  0.65f * pose.shake);
    }
}

// From the far side to the near one.
void draw_figure(const PetFigure& figure) {
    const PetPose& pose = figure.pose;
    const Species species = figure.pet.species;
    const bool dragon = species == Species::MintDragon;
    const bool digging = pose.kind == PetPoseKind::Digging;
    // Worked out once, so that the far and the near wing are open equally wide.
    const float flap = dragon ? wing_flap(figure) : 0.0f;
    const auto tail = [&] { draw_pet_tail(figure.target, figure.look, pose, figure.pet, figure.feet_y, figure.scale); };

    draw_pet_leg(figure.target, leg_of(figure, false, true, far_hind_alpha(pose)));
    if (!digging) draw_pet_leg(figure.target, leg_of(figure, true, true, far_front_alpha(figure)));
    if (dragon && !digging) draw_far_wing(figure, flap);
    // `tail_rest` and `curl` choose one of three places for the tail: behind the body, over the
    // body but under the head, or over the head. The three conditions exclude each other, so it is
    // not painted twice.
    if (pose.tail_rest <= 0.45f) tail();
    draw_pet_body(figure);
    draw_body_marks(figure);
    // A hind leg that scratches is left out here and painted by `draw_scratching_leg` after the
    // head, which it has to cover.
    if (!pose.scratch_paw) draw_pet_leg(figure.target, leg_of(figure, false, false, near_hind_alpha(figure)));
    draw_sitting_haunch(figure);

    const PetLeg near_front = leg_of(figure, true, false, species == Species::Bunny ? bunny_leg_alpha(pose) : 1.0f);
    // Paws at the face wait until the head is painted, or the head would hide them. A grooming
    // Reindeer keeps its leg in the usual place in the order.
    const bool at_face =
        figure.overlay.kind == PoseOverlayKind::PawsToFace || (species != Species::Reindeer && pose.groom > 0.5f);
    if (!digging && !at_face) {
        // y grows downwards, so this asks whether the paw is more than half a unit above its
        // joint. On its back that is the normal place of a paw, hence the second test.
        if (near_front.joint.y - near_front.paw.y > 0.5f * figure.scale && pose.belly_up < 0.5f) {
            draw_raised_leg(figure.target, raised(near_front, figure), raised_reach(figure, near_front));
        } else {
            draw_pet_leg(figure.target, near_front);
        }
    }
    if (species == Species::Hedgehog && pose.belly_up <= 0.5f && !digging) draw_hedgehog_underside(figure);
    if (pose.tail_rest > 0.45f && pose.curl <= 0.5f) tail();
    // While it digs, the head end is out of sight: neck, head and near wing are skipped, as the
    // front legs and the far wing were above.
    if (digging) return;

    draw_pet_neck(figure);
    draw_pet_head(figure);
    if (pose.tail_rest > 0.45f && pose.curl > 0.5f) tail();
    if (at_face) {
        draw_paw_at_mouth(figure, raised(near_front, figure), raised_reach(figure, near_front));
    }
    draw_scratching_leg(figure);
    if (pose.shake > 0) draw_shake_marks(figure);
    if (dragon) draw_near_wing(figure, flap);
}

// Seen from ahead a body is short, not steep.
PetPose seen_while_turning(PetPose pose, float facing) {
    const float middle = 0.5f * (pose.hip.y + pose.chest.y);
    // Draws both heights towards their middle. With `facing` at 0.5, a hip at 40 and a chest at 30
    // become 37.5 and 32.5; at -1 or 1 nothing changes.
    for (Vec2* joint : {&pose.hip, &pose.chest}) joint->y = middle + (joint->y - middle) * std::fabs(facing);
    return pose;
}

}  // namespace

void paint_four_legged(const PixelBuffer& target, const Pet& pet, float ground_y, float world_x, float scale) {
    const PetAppearance& look = PetAppearance::of_species(pet.species);
    const Vec2 feet = Vec2{pet.x, pet.feet_y(ground_y)} * scale;
    // Flattening has to come before `figure_of`, which measures span, length and angle from these
    // joints.
    const PetPose pose = seen_while_turning(blend_action_pose(look, pet, feet, scale), pet.facing);
    const PetFigure figure = figure_of(target, pet, look, pose, feet.y, scale);

    if (pose.kind == PetPoseKind::Ball) {
        // `world_x` is used for the ball alone; scaled like the radius, it lets the ball turn with
        // the distance covered.
        draw_hedgehog_ball(target, pose.hip, 1.12f * look.hip_radius * scale, world_x * scale, scale);
    } else if (pet.species == Species::Hedgehog && pose.curl >= 0.65f) {
        draw_sleeping_hedgehog(target, feet.x, 1.04f * look.hip_radius * pose.body_scale * scale, pet.facing, feet.y,
                               scale);
    } else if (figure.overlay.kind == PoseOverlayKind::TailOnly) {
        // Reached only after both rolled-up shapes are ruled out, so a Hedgehog in a ball stays a
        // ball even under this overlay.
        draw_tail_alone(figure, feet);
    } else {
        draw_figure(figure);
    }
}
