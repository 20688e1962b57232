/*
 * Dresses a companion over the figure that is already painted. `draw_pet_costume` turns away the
 * cases in which nothing is worn, takes the head from the species' own pose as a `DressedHead`,
 * and passes it to the painter of the costume. Positions are in unit px until a `UnitBrush` scales
 * them; `costume_frame` multiplies by the scale itself, since `draw_costume_piece` gets the bare
 * target. Nothing is kept between calls, so the costume follows the pet's state of the moment.
 */
#include "renderer/companions/costume.h"

#include "base/num.h"
#include "base/vectors.h"
#include "renderer/companions/brush.h"
#include "renderer/companions/companions.h"
#include "renderer/companions/painters.h"
#include "world/poses/appearance.h"
#include "world/poses/bird_pose.h"
#include "world/poses/pet_pose.h"
#include "world/poses/seal_pose.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// The head as it is painted in this frame; unit px.
struct DressedHead {
    Vec2 centre;
    Vec2 chest;
    float facing = 1;
    float angle = 0;
    float rx = 0;
    float ry = 0;
    Vec2 eye;              // forward and up from the centre
    float neck_width = 0;  // half

    // True once the head is turned by more than a quarter turn either way.
    bool upside_down() const { return std::cos(angle) < 0; }

    // `ahead` toward the face.
    Vec2 at(float ahead, float lower) const { return centre + turned({ahead * facing, lower}, angle); }

    // So far down the neck, `ahead` on the throat's side of it.
    Vec2 on_neck(float down, float ahead) const {
        const Vec2 neck = unit(chest - centre);
        // With the neck straight down and `facing` 1, `ahead` goes to the right. A head turned
        // over has its face on the other side, so the sign changes and the point stays at the
        // throat.
        const float side = upside_down() ? -facing : facing;
        return centre + neck * down + Vec2{neck.y, -neck.x} * (ahead * side);
    }
};

// On its back a companion's hat doesn't stick in the ground but lies behind the ears.
DressedHead for_hats(DressedHead head) {
    if (!head.upside_down()) return head;
    // Just under a quarter turn (1.571), so the result no longer counts as upside down and a
    // second call would leave it as it is. The caller's head is untouched, as this is a copy.
    head.angle = 1.55f * head.facing;
    head.facing = -head.facing;
    return head;
}

DressedHead bird_head(const Pet& pet, Vec2 feet) {
    const bool penguin = pet.species == Species::Penguin;
    // Posed at scale 1, since the painters scale later. The same holds for the seal and the
    // four-legged ones.
    const BirdPose pose = blend_bird_pose(penguin, pet, feet, 1);
    const float radius = penguin ? 10.8f : 8.6f;
    return {.centre = pose.head,
            .chest = pose.body,
            .facing = pose.look,
            .angle = 0.62f * pose.look * pose.head_tilt,
            .rx = radius,
            .ry = radius,
            .eye = {0.4f * radius, 0.12f * radius},
            .neck_width = penguin ? 7.2f : 6.0f};
}

DressedHead seal_head(const Pet& pet, Vec2 feet) {
    const SealPose pose = blend_seal_pose(pet, feet, 1);
    return {.centre = pose.head,
            .chest = pose.chest,
            .facing = pose.facing,
            .angle = 0.45f * (pose.tilt + pose.head_tilt),
            .rx = 9.7f,
            .ry = 8.8f,
            .eye = {3.8f, 0.3f},
            .neck_width = 6.8f};
}

DressedHead four_legged_head(const Pet& pet, Vec2 feet) {
    const PetAppearance& look = PetAppearance::of_species(pet.species);
    const PetPose pose = blend_action_pose(look, pet, feet, 1);
    const bool hedgehog = pet.species == Species::Hedgehog;
    // Standing, the head takes on 0.45 of the tilt; belly up, all of it. A tilt of 3.1 thus gives
    // 1.4, still upright, or 3.1, upside down, and that decides whether `for_hats` lays the hat
    // down.
    return {.centre = pose.head,
            .chest = pose.chest,
            .facing = pose.facing,
            .angle = (0.55f * pose.belly_up + 0.45f) * (pose.tilt + pose.head_tilt),
            .rx = look.head_rx,
            .ry = look.head_ry,
            .eye = look.face_offset,
            .neck_width = (hedgehog ? 0.52f : 0.6f) * look.head_rx};
}

DressedHead dressed_head(const Pet& pet, Vec2 feet) {
    switch (pet.species) {
        case Species::Penguin:
        case Species::Duckling:
            return bird_head(pet, feet);
        case Species::HarpSeal:
            return seal_head(pet, feet);
        // A species without a case of its own is posed as four-legged, so one of another build
        // needs its case here.
        default:
            return four_legged_head(pet, feet);
    }
}

// The action whose pose prevails while one goes over into another.
PetAction prevailing_action(const Pet& pet) {
    const auto& change = pet.stance_change.newest();
    // From Sleep to Stand, progress 0.4 still counts as Sleep and 0.5 as Stand, so a costume
    // appears or goes in the middle of the change. A carried pet takes its new action at once.
    return !pet.carried && change.progress < 0.5f ? change.from.action : pet.action;
}

bool wears_nothing(const Pet& pet) {
    // The prevailing action, not the current one: otherwise a hat would vanish as soon as the pet
    // starts to lie down. The overlays are tested apart from it, since they come on top of any
    // action.
    const PetAction action = prevailing_action(pet);
    const PoseOverlay& overlay = pet.active_overlay();
    return action == PetAction::Sleep || action == PetAction::Digging || comes_out_of_snow(pet) ||
           (action == PetAction::Curl && pet.species == Species::Hedgehog) ||
           overlay.kind == PoseOverlayKind::TailOnly || (overlay.kind == PoseOverlayKind::Sink && overlay.a > 0.78f);
}

void draw_santa_hat(const UnitBrush& brush, const DressedHead& head) {
    constexpr ShadeColors fur{{1, 1, 1}, {0.86f, 0.9f, 0.96f}};
    // The corners are in head radii, so the hat grows with the head. With `ry` 8.8 the brim is
    // about 6 px above the centre and the tip 18.7.
    const Vec2 back = head.at(-0.72f * head.rx, -0.72f * head.ry);
    const Vec2 front = head.at(0.68f * head.rx, -0.68f * head.ry);
    const Vec2 tip = head.at(-0.46f * head.rx, -2.12f * head.ry);
    brush.triangle(back, front, tip, {0.88f, 0.14f, 0.18f}, 0.98f);
    brush.capsule(front - Vec2{1.1f * head.facing, 0}, 1.2f, tip, 0.85f, {{0.96f, 0.28f, 0.3f}, {0.8f, 0.12f, 0.16f}},
                  0.72f);
    // The fur comes last, as it has to cover the lower edge of the red cloth and the end of the
    // tip.
    brush.capsule(back, 2, front, 1.95f, fur);
    brush.ellipse(tip, 2.5f, 2.3f, head.angle, fur);
}

void draw_knit_scarf(const UnitBrush& brush, const DressedHead& head, const Pet& pet, float feet_y) {
    const PetAction action = pet.action;
    const bool lively = action == PetAction::Walk || action == PetAction::Hop || action == PetAction::Bound ||
                        action == PetAction::Tumble;
    const float wave = std::sin(pet.anim_clock * (lively ? 2.2f : 1.4f)) * (lively ? 1.7f : 0.8f);
    // The place comes from the neck anchor; the head only gives the direction and width of the
    // wrap below.
    const Vec2 neck = pet_neck_anchor(pet, feet_y);
    const Vec2 knot = neck + Vec2{-1.8f * pet.facing, 0.5f};
    // The loose end trails behind and swings up and down, but stays 1.2 px above the feet. With
    // the neck at 140, a wave of 1.7 and feet at 148, it would hang at 147.5 and is held at 146.8.
    const Vec2 end{neck.x - 7.2f * pet.facing, std::min(neck.y + 5.8f + wave, feet_y - 1.2f)};
    brush.capsule(knot, 1.85f, end, 1.5f, {{0.84f, 0.16f, 0.22f}, {0.56f, 0.09f, 0.14f}}, 0.98f);
    brush.line(end + Vec2{-1, 1.1f}, end + Vec2{1, 1.1f}, 0.8f, {0.96f, 0.78f, 0.28f}, 0.9f);

    // Round the neck, a little lower at the throat.
    const Vec2 down = unit(head.chest - head.centre);
    // At right angles to the line from head to chest and half a neck long, pointing to the throat.
    // The wrap so runs from the nape to the throat, and covers the knot that was painted before
    // it.
    const Vec2 across = Vec2{down.y, -down.x} * (head.facing * head.neck_width);
    const std::array<Vec2, 3> wrap{neck - across, neck + down * 1.2f, neck + across};
    for (size_t i = 1; i < wrap.size(); ++i) {
        brush.capsule(wrap[i - 1], 1.95f, wrap[i], 1.95f, {{0.9f, 0.2f, 0.24f}, {0.6f, 0.11f, 0.15f}});
    }
    // Half a stripe, slightly slanted. It is about 1.36 long, less than the wrap's radius of 1.95,
    // so the stripes don't stick out of the wool.
    const Vec2 stripe = down * 1.3f + unit(across) * 0.4f;
    for (const Vec2 place : {mix(wrap[0], wrap[1], 0.5f), wrap[1], mix(wrap[1], wrap[2], 0.5f)}) {
        brush.line(place - stripe, place + stripe, 0.55f, {0.98f, 0.8f, 0.34f}, 0.55f);
    }
}

void draw_lens(const UnitBrush& brush, Vec2 centre, float radius, float alpha) {
    brush.disc(centre, radius - 0.35f, {0.72f, 0.88f, 1.0f}, 0.24f * alpha, 0.5f);
    const auto rim = [&](int i) { return centre + turned({radius, 0}, two_pi * static_cast<float>(i) / 14.0f); };
    // Fourteen chords make up the circle; the last ends at `rim(14)`, a full turn, which closes
    // it.
    for (int i = 0; i < 14; ++i) brush.line(rim(i), rim(i + 1), 0.9f, {0.18f, 0.14f, 0.2f}, 0.94f * alpha, 0.9f);
}

void draw_glasses(const UnitBrush& brush, const DressedHead& head) {
    constexpr Rgb gold{0.92f, 0.76f, 0.34f};
    const float ahead = head.eye.x;
    // The eye is measured upward, `at` downward. A penguin's eye, 1.3 above the centre, becomes
    // -1.3.
    const float lower = -head.eye.y;
    const Vec2 near = head.at(ahead, lower);
    const Vec2 far = head.at(ahead + 4.1f, lower + 0.15f);
    // Painted from back to front: the far lens, the bridge and the earpiece, then the near lens
    // over their ends.
    draw_lens(brush, far, 2.15f, 0.86f);
    brush.line(near + Vec2{3.1f * head.facing, -0.3f}, far - Vec2{1.9f * head.facing, 0.2f}, 0.9f, gold, 0.95f, 0.85f);
    brush.line(head.at(ahead - 3.3f, lower - 0.2f), head.at(-1.4f, lower - 0.6f), 0.85f, gold, 0.92f, 0.85f);
    draw_lens(brush, near, 3.35f, 1);
    // The glint doesn't turn with the head: it is at the upper left of the near lens whichever way
    // the pet looks.
    brush.line(near - Vec2{1.3f, 1.2f}, near - Vec2{0.3f, 1.8f}, 0.65f, {1, 1, 1}, 0.76f, 0.65f);
}

void draw_costume_antlers(const UnitBrush& brush, const DressedHead& head) {
    struct Antler {
        // Only the base depends on the size of the head. Tip and branch are in px, so antlers are
        // equally large on each species.
        Vec2 base;  // in head radii
        Vec2 tip;   // from the base
        Vec2 branch;
        std::array<float, 4> radii;  // base, tip, start and end of the branch
        ShadeColors colours;
        float alpha;
    };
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
    // The order is depth: the second, lighter antler is painted over the first.
    for (const Antler& antler : antlers) {
        const Vec2 base{antler.base.x * head.rx, antler.base.y * head.ry};
        const auto at = [&](Vec2 offset) { return head.at(base.x + offset.x, base.y + offset.y); };
        const Vec2 tip = at(antler.tip);
        brush.capsule(at({}), antler.radii[0], tip, antler.radii[1], antler.colours, antler.alpha);
        // The branch leaves from the middle of the beam; for the first antler that is (2.2, -5.9)
        // from its base.
        brush.capsule(mix(at({}), tip, 0.5f), antler.radii[2], at(antler.branch), antler.radii[3], antler.colours,
                      antler.alpha);
    }
}

// The frame for crown, hood, bowtie and flowers.
CostumeFrame costume_frame(const DressedHead& head, Species species, float scale) {
    // Only tilt and facing are taken from this one. Centre and neck come from the head as it is,
    // so a bowtie stays at the throat of a pet on its back.
    const DressedHead top = for_hats(head);
    struct Fit {
        float crown_lift = 0;
        float hood_offset = 0.6f;
    };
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
    const bool bird = build_of(species) == PetBuild::Bird;
    // The hedgehog gets fixed radii instead of those of its appearance, and a bird's height is cut
    // by 6 percent: a penguin's 10.8 becomes about 10.15.
    const float rx = species == Species::Hedgehog ? 8.1f : head.rx;
    const float ry = species == Species::Hedgehog ? 7.5f : bird ? 0.94f * head.ry : head.ry;
    // The seal's neck is a point a third of the way from chest to head, moved down and slightly
    // forward. The others go from the centre down the neck by most of a head's height.
    const Vec2 neck = species == Species::HarpSeal
                          ? mix(head.chest, head.centre, 0.34f) + Vec2{0.2f * head.facing * rx, 3.2f}
                          : head.on_neck(bird ? 0.96f * ry : 0.9f * ry, (bird ? 0.34f : 0.46f) * rx);
    // Lengths and positions are scaled here, the angle and the facing are not.
    return {.head = head.centre * scale,
            .half_width = rx * scale,
            .half_height = ry * scale,
            .tilt = top.angle,
            .neck = neck * scale,
            .facing = top.facing,
            .crown_lift = fit.crown_lift * scale,
            .hood_offset = fit.hood_offset * scale};
}

}  // namespace

void draw_pet_costume(const PixelBuffer& target, const Pet& pet, float ground_y, Accessory costume, float scale) {
    // These checks come before the pose is worked out, so an undressed pet costs next to nothing.
    if (!target.drawable() || costume == Accessory::None || !pet.active || wears_nothing(pet)) return;
    const UnitBrush brush{target, scale};
    const Vec2 feet{pet.x, pet.feet_y(ground_y)};
    const DressedHead head = dressed_head(pet, feet);
    switch (costume) {
        case Accessory::Santa:
            // Hats go through `for_hats`; scarf and glasses take the head as it is, since they
            // belong to the neck and the face even when the pet lies on its back.
            draw_santa_hat(brush, for_hats(head));
            break;
        case Accessory::Scarf:
            draw_knit_scarf(brush, head, pet, feet.y);
            break;
        case Accessory::Glasses:
            // With the face hidden there are no eyes to put them on, while the other costumes are
            // still worn.
            if (!hides_face(pet.active_overlay())) draw_glasses(brush, head);
            break;
        case Accessory::Antlers:
            draw_costume_antlers(brush, for_hats(head));
            break;
        default:
            // `wears_nothing` covers only a hedgehog's Curl, and only once it prevails. This one
            // looks at the current action of any species, so these pieces go as soon as a curl
            // begins.
            if (pet.action == PetAction::Curl) return;
            draw_costume_piece(target, costume_frame(head, pet.species, scale), costume, scale);
            break;
    }
}
