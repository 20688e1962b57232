/*
 * Puts one accessory on a companion by working out where its head and neck are in the current
 * pose. `draw_pet_costume` turns away cases that can't or shouldn't be dressed, then
 * `dressed_head` takes a pose from `costume_pose` and adds the radii, eye and scarf places of the
 * species. Hat, scarf, glasses and antlers are drawn here with a brush in logical px. The other
 * pieces go through `costume_frame`, which converts the same head to px for `draw_costume_piece`.
 */
#include "renderer/pet_rig/costume.h"

#include "base/num.h"
#include "base/vectors.h"
#include "renderer/pet_rig/brush.h"
#include "renderer/pet_rig/companions.h"
#include "world/poses/appearance.h"
#include "world/poses/pet_pose.h"
#include "world/queries.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// The head that is dressed; logical px.
struct DressedHead {
    Vec2 centre;
    Vec2 chest;
    float facing = 1;
    float angle = 0;
    float rx = 0;
    float ry = 0;
    // Up is positive here, while `at` takes lower as positive, so users have to flip the sign of
    // y.
    Vec2 eye;    // forward and up from the centre
    Vec2 scarf;  // middle of the neck

    // `ahead` toward the face.
    Vec2 at(float ahead, float lower) const { return centre + turned({ahead * facing, lower}, angle); }
};

bool is_bird(Species species) {
    return species == Species::Penguin || species == Species::Duckling;
}

// The pose that its costume is made for.
PoseRequest costume_request(const Pet& pet) {
    using enum PetAction;
    // Being carried wins over whatever action is still set.
    if (pet.carried || pet.action == Dangle) return PoseRequest::Dangle;
    // The run overlay changes only the standing and moving actions and rest; a sitting companion
    // with that overlay still gets the sitting pose.
    const bool zooms = pet.active_overlay().kind == PoseOverlayKind::Run;
    const PoseRequest standing = zooms ? PoseRequest::Zoom : PoseRequest::Stand;
    switch (pet.action) {
        case Rest:
            return zooms || pet.species == Species::HarpSeal ? standing : PoseRequest::Attend;
        case Stand:
        case Walk:
        case Hop:
        case Sway:
            return standing;
        case Attend:
        case Scratching:
            return PoseRequest::Attend;
        case Sit:
            return PoseRequest::Sit;
        case Peer:
            return PoseRequest::Peer;
        case Roll:
            return PoseRequest::Roll;
        case Grooming:
            return PoseRequest::Groom;
        case Stretching:
            // The stretch switches pose halfway: an amount of 0.49 is still dressed as peering,
            // 0.5 as stretching.
            return pet.stretch_amount >= 0.5f ? PoseRequest::Stretch : PoseRequest::Peer;
        case Skid:
            return PoseRequest::Skid;
        case Climb:
            return PoseRequest::Climb;
        case Perch:
            return PoseRequest::Perch;
        case Tumble:
            return PoseRequest::Tumble;
        // Actions such as looking up or crouching land here too; `costume_pose` then corrects the
        // standing pose by the movement of the muzzle.
        default:
            return PoseRequest::Stand;
    }
}

// Moving about it wears its costume as if it stood, moved along with its muzzle.
bool follows_muzzle(const Pet& pet, PoseRequest request) {
    using enum PetAction;
    // These poses are ruled out first, so a companion that walks with the run overlay keeps its
    // zoom pose although walking is in the list below.
    for (const PoseRequest own :
         {PoseRequest::Zoom, PoseRequest::Dangle, PoseRequest::Climb, PoseRequest::Perch, PoseRequest::Tumble}) {
        if (request == own) return false;
    }
    for (const PetAction moving : {Walk, Hop, LookUp, Crouch, Pounced, Sliding, Shaking, Wobbling, Sway, Twist}) {
        if (pet.action == moving) return true;
    }
    // While one action blends into a different one, the costume follows the muzzle as well, so it
    // doesn't jump ahead to the pose of the new action. Sitting down from a walk follows it until
    // the blend reaches 1, then uses the sitting pose.
    return pet.blend_progress < 1 && pet.blend_from != pet.action;
}

// Head and chest in logical px.
PetPose costume_pose(const Pet& pet, float feet_y, float scale) {
    const PoseRequest request = costume_request(pet);
    PetPose pose = pet_appearance(pet, request, feet_y, scale);
    // The pose was asked for at `scale` and comes in px; the rest of this code up to
    // `costume_frame` counts in logical px.
    pose.head = pose.head * (1.0f / scale);
    pose.chest = pose.chest * (1.0f / scale);
    if (!follows_muzzle(pet, request)) return pose;

    Pet standing;
    standing.x = pet.x;
    standing.y = feet_y;
    standing.facing = pet.facing;
    standing.species = standing.species_seen = pet.species;
    standing.action = PetAction::Stand;
    const PetPose neutral = pet_appearance(standing, PoseRequest::Stand, feet_y, 1);
    const Vec2 moved = pet_head_anchor(pet, feet_y) - pet_head_anchor(standing, feet_y);
    pose.head = neutral.head + moved;
    // The chest goes along a little less than the head: 8.5 when the head moves by 10.
    pose.chest = neutral.chest + moved * 0.85f;
    // These replace the tilt of the requested pose, while other actions keep it. The factor
    // `facing` mirrors the tilt for a companion that looks the other way.
    if (pet.action == PetAction::LookUp) pose.tilt = -0.46f * pose.facing;
    if (pet.action == PetAction::Crouch) pose.tilt = 0.1f * pose.facing;
    if (pet.action == PetAction::Pounced || pet.action == PetAction::Sliding) pose.tilt = 0.2f * pose.facing;
    return pose;
}

DressedHead dressed_head(const Pet& pet, float feet_y, float scale) {
    const PetPose pose = costume_pose(pet, feet_y, scale);
    const bool bird = is_bird(pet.species);
    DressedHead head;
    head.centre = pose.head;
    head.chest = pose.chest;
    head.facing = pose.facing < 0 ? -1.0f : 1.0f;
    // The costume turns by only part of the pose's tilt. Looking up with facing 1 and no head tilt
    // gives -0.46 * 0.45, about -0.21, and for a bird -0.46 * 0.62, about -0.29.
    head.angle = (bird ? 0.62f : 0.45f) * (pose.tilt + pose.head_tilt);
    if (bird) {
        const bool penguin = pet.species == Species::Penguin;
        head.rx = head.ry = penguin ? 10.8f : 8.6f;
        // Both eyes lie at 0.4 of the radius forward and about 0.12 of it up, so a changed radius
        // needs new values here.
        head.eye = penguin ? Vec2{4.32f, 1.3f} : Vec2{3.44f, 1.03f};
        // A bird's scarf hangs from the head alone, for a penguin about 9.1 below its centre; for
        // the other species it sits between chest and head.
        head.scarf = pose.head + Vec2{-0.4f * head.facing, 0.84f * head.ry};
    } else if (pet.species == Species::HarpSeal) {
        head.rx = 9.7f;
        head.ry = 8.8f;
        head.eye = {3.8f, 0.3f};
        head.scarf = mix(pose.chest, pose.head, 0.42f) + Vec2{0, 1.4f};
    } else {
        const PetAppearance& look = PetAppearance::of_species(pet.species);
        const bool hedgehog = pet.species == Species::Hedgehog;
        head.rx = look.head_rx;
        head.ry = look.head_ry;
        head.eye = look.face_offset;
        head.scarf = mix(pose.chest, pose.head, hedgehog ? 0.45f : 0.34f) + Vec2{0, hedgehog ? 1.8f : 2.0f};
    }
    return head;
}

// Head hidden or tucked away, or sunk past 0.78 of the overlay. Only the hedgehog loses everything
// when it curls up; the others keep hat, scarf, glasses and antlers.
bool wears_nothing(const Pet& pet) {
    const PoseOverlay& overlay = pet.active_overlay();
    return pet.action == PetAction::Sleep || pet.action == PetAction::Digging ||
           (pet.action == PetAction::Curl && pet.species == Species::Hedgehog) ||
           overlay.kind == PoseOverlayKind::TailOnly || (overlay.kind == PoseOverlayKind::Sink && overlay.a > 0.78f);
}

// The corners are given in head radii, so the hat grows with the head: on the harp seal the tip is
// 2.12 * 8.8, about 18.7, above the centre. The fur comes last to cover the bare ends of the cone.
void draw_santa_hat(const LogicalBrush& brush, const DressedHead& head) {
    constexpr ShadeColors fur{{1, 1, 1}, {0.86f, 0.9f, 0.96f}};
    const Vec2 back = head.at(-0.72f * head.rx, -0.72f * head.ry);
    const Vec2 front = head.at(0.68f * head.rx, -0.68f * head.ry);
    const Vec2 tip = head.at(-0.46f * head.rx, -2.12f * head.ry);
    brush.triangle(back, front, tip, {0.88f, 0.14f, 0.18f}, 0.98f);
    brush.capsule(front - Vec2{1.1f * head.facing, 0}, 1.2f, tip, 0.85f, {{0.96f, 0.28f, 0.3f}, {0.8f, 0.12f, 0.16f}},
                  0.72f);
    brush.capsule(back, 2, front, 1.95f, fur);
    brush.ellipse(tip, 2.5f, 2.3f, head.angle, fur);
}

void draw_knit_scarf(const LogicalBrush& brush, const DressedHead& head, const Pet& pet, float feet_y) {
    const PetAction action = pet.action;
    const bool lively = action == PetAction::Walk || action == PetAction::Hop || action == PetAction::Sway ||
                        action == PetAction::Tumble;
    // On the move the loose end swings faster and about twice as far, 1.7 up and down instead of
    // 0.8.
    const float wave = std::sin(pet.anim_clock * (lively ? 2.2f : 1.4f)) * (lively ? 1.7f : 0.8f);
    const Vec2 neck = head.scarf;
    const Vec2 knot = neck + Vec2{-1.8f * pet.facing, 0.5f};
    // The end stays at least 1.2 above the feet. With the neck 6 above them and no wave it would
    // hang 0.2 above, and is held at 1.2 instead.
    const Vec2 end{neck.x - 7.2f * pet.facing, std::min(neck.y + 5.8f + wave, feet_y - 1.2f)};
    brush.capsule(knot, 1.85f, end, 1.5f, {{0.84f, 0.16f, 0.22f}, {0.56f, 0.09f, 0.14f}}, 0.98f);
    brush.line(end + Vec2{-1, 1.1f}, end + Vec2{1, 1.1f}, 0.8f, {0.96f, 0.78f, 0.28f}, 0.9f);

    // The band is drawn after the loose end, so it covers the place where that is tied on.
    const Vec2 back = neck + Vec2{-4.2f * head.facing, -0.5f};
    const Vec2 front = neck + Vec2{4.0f * head.facing, 0.9f};
    brush.capsule(back, 1.95f, front, 1.9f, {{0.9f, 0.2f, 0.24f}, {0.6f, 0.11f, 0.15f}});
    for (const float way : {0.25f, 0.5f, 0.75f}) {
        const Vec2 place = mix(back, front, way);
        brush.line(place - Vec2{0.4f, 1.3f}, place + Vec2{0.4f, 1.3f}, 0.55f, {0.98f, 0.8f, 0.34f}, 0.55f);
    }
}

void draw_lens(const LogicalBrush& brush, Vec2 centre, float radius, float alpha) {
    brush.disc(centre, radius - 0.35f, {0.72f, 0.88f, 1.0f}, 0.24f * alpha, 0.5f);
    // The rim is a polygon of 14 strokes; point 14 is a full turn and falls on point 0, which
    // closes it.
    const auto rim = [&](int i) { return centre + turned({radius, 0}, two_pi * static_cast<float>(i) / 14.0f); };
    for (int i = 0; i < 14; ++i) brush.line(rim(i), rim(i + 1), 0.9f, {0.18f, 0.14f, 0.2f}, 0.94f * alpha, 0.9f);
}

void draw_glasses(const LogicalBrush& brush, const DressedHead& head) {
    constexpr Rgb gold{0.92f, 0.76f, 0.34f};
    const float ahead = head.eye.x;
    const float lower = -head.eye.y;
    const Vec2 near = head.at(ahead, lower);
    // The far lens is smaller and drawn first, so the near one overlaps it. On the harp seal the
    // near lens sits 3.8 ahead and 0.3 above the centre, the far one 7.9 ahead and 0.15 above.
    const Vec2 far = head.at(ahead + 4.1f, lower + 0.15f);
    draw_lens(brush, far, 2.15f, 0.86f);
    brush.line(near + Vec2{3.1f * head.facing, -0.3f}, far - Vec2{1.9f * head.facing, 0.2f}, 0.9f, gold, 0.95f, 0.85f);
    brush.line(head.at(ahead - 3.3f, lower - 0.2f), head.at(-1.4f, lower - 0.6f), 0.85f, gold, 0.92f, 0.85f);
    draw_lens(brush, near, 3.35f, 1);
    // The glint has no `facing` in it and so stays on the same side of the lens whichever way the
    // companion looks.
    brush.line(near - Vec2{1.3f, 1.2f}, near - Vec2{0.3f, 1.8f}, 0.65f, {1, 1, 1}, 0.76f, 0.65f);
}

void draw_costume_antlers(const LogicalBrush& brush, const DressedHead& head) {
    struct Antler {
        Vec2 base;  // in head radii
        // Tip and branch are in logical px, unlike the base: a larger head moves the antlers apart
        // but doesn't lengthen them.
        Vec2 tip;   // from the base
        Vec2 branch;
        std::array<float, 4> radii;  // base, tip, start and end of the branch
        ShadeColors colours;
        float alpha;
    };
    // The darker antler stands first, so the lighter one is painted over it where they cross.
    constexpr std::array<Antler, 2> antlers{{
        {{0.18f, -0.76f},
         {4.4f, -11.8f},
         {7.2f, -7.6f},
         {1.35f, 0.85f, 0.95f, 0.65f},
         {{0.5f, 0.32f, 0.18f}, {0.34f, 0.2f, 0.1f}},
         0.96f},
        {{-0.22f, -0.78f},
         {-4.2f, -12.2f},
         {1.8f, -7.8f},
         {1.45f, 0.9f, 1.0f, 0.68f},
         {{0.66f, 0.42f, 0.24f}, {0.46f, 0.28f, 0.14f}},
         0.99f},
    }};
    for (const Antler& antler : antlers) {
        const Vec2 base{antler.base.x * head.rx, antler.base.y * head.ry};
        const auto at = [&](Vec2 offset) { return head.at(base.x + offset.x, base.y + offset.y); };
        const Vec2 tip = at(antler.tip);
        brush.capsule(at({}), antler.radii[0], tip, antler.radii[1], antler.colours, antler.alpha);
        // The branch starts halfway along the stem, but its end is measured from the base like the
        // tip.
        brush.capsule(mix(at({}), tip, 0.5f), antler.radii[2], at(antler.branch), antler.radii[3], antler.colours,
                      antler.alpha);
    }
}

// The frame for crown, hood, bowtie and flowers.
CostumeFrame costume_frame(const DressedHead& head, Species species, float scale) {
    struct Fit {
        float crown_lift = 0;
        float hood_offset = 0.6f;
    };
    // Species without a case get no crown lift and a hood offset of 0.6.
    const Fit fit = [&]() -> Fit {
        switch (species) {
            case Species::SnowFox:
                return {0.3f, 0.6f};
            case Species::Kitten:
            case Species::ShibaPup:
                return {0.3f, 1};
            case Species::Duckling:
                return {0.8f, 1.4f};
            default:
                return {};
        }
    }();
    const bool bird = is_bird(species);
    // The hedgehog is fitted with smaller radii than its head has in `dressed_head`, and birds
    // with a slightly lower head: 0.94 * 10.8, about 10.2, for the penguin.
    const float rx = species == Species::Hedgehog ? 8.1f : head.rx;
    const float ry = species == Species::Hedgehog ? 7.5f : bird ? 0.94f * head.ry : head.ry;
    const Vec2 neck = bird ? head.centre + Vec2{0.34f * head.facing * rx, 0.96f * ry}
                      : species == Species::HarpSeal
                          ? mix(head.chest, head.centre, 0.34f) + Vec2{0.2f * head.facing * rx, 3.2f}
                          : mix(head.chest, head.centre, 0.38f) + Vec2{0.42f * head.facing * rx, 1.6f};
    // Lengths and places become px here; tilt and facing have no length and stay as they are.
    return {.head = head.centre * scale,
            .half_width = rx * scale,
            .half_height = ry * scale,
            .tilt = head.angle,
            .neck = neck * scale,
            .facing = head.facing,
            .crown_lift = fit.crown_lift * scale,
            .hood_offset = fit.hood_offset * scale};
}

}  // namespace

void draw_pet_costume(const PixelBuffer& target, const Pet& pet, float ground_y, Accessory costume, float scale) {
    if (!target.drawable() || costume == Accessory::None || !pet.active || wears_nothing(pet)) return;
    // Written as a negation together with the finite checks, so zero, negative, infinite and NaN
    // scales all end here, before `costume_pose` divides by the scale.
    if (!std::isfinite(pet.x) || !std::isfinite(ground_y) || !std::isfinite(scale) || !(scale > 0)) return;
    const LogicalBrush brush{target, scale};
    // A companion without a usable height is dressed as if its feet were on the ground.
    const float feet_y = std::isfinite(pet.y) ? pet.feet_y(ground_y) : ground_y;
    const DressedHead head = dressed_head(pet, feet_y, scale);
    // The pose may still have turned out infinite or NaN. The scarf place covers the chest too,
    // since wherever the chest is used for the neck it is also mixed into the scarf.
    for (const Vec2 place : {head.centre, head.scarf}) {
        if (!std::isfinite(place.x) || !std::isfinite(place.y)) return;
    }
    switch (costume) {
        case Accessory::Santa:
            draw_santa_hat(brush, head);
            break;
        case Accessory::Scarf:
            draw_knit_scarf(brush, head, pet, feet_y);
            break;
        case Accessory::Glasses:
            draw_glasses(brush, head);
            break;
        case Accessory::Antlers:
            draw_costume_antlers(brush, head);
            break;
        default:
            // A curled companion wears none of the pieces that need the frame, though the four
            // above are still drawn on it.
            if (pet.action == PetAction::Curl) return;
            draw_costume_piece(target, costume_frame(head, pet.species, scale), costume, scale);
            break;
    }
}
