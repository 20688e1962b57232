/*
 * Paints the neck and head of a companion, and the paws that are held against them. The pose is
 * first turned into a frame with a centre, an angle and two radii, and the parts of the face are
 * placed in shares of it, so they follow the head as it nods, rolls or changes size. The neck has
 * to be painted before the head, which covers its end; a paw at the mouth or a scratching leg
 * comes after. Nothing is kept between frames: twitches, sniffs and swaying follow from the pet's
 * clock and music phase.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/discs.h"
#include "draw/glow.h"
#include "draw/lines.h"
#include "renderer/companions/appendages.h"
#include "renderer/companions/colours.h"
#include "renderer/companions/figure.h"
#include "renderer/companions/painters.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr Rgb white{1, 1, 1};

// Ears swing to the music, flick now and then and twitch in sleep.
float ear_twitch(const PetFigure& figure) {
    const float swing = music_level(figure.pet) * 1.35f * std::cos(figure.pet.music_phase);
    // Only the top of the slow sine gets through, so the ear is still for most of each turn and
    // then flicks by up to 0.06 * 38, or 2.28.
    const float flick = std::max(std::sin(0.55f * figure.clock) - 0.94f, 0.0f) * 38.0f;
    const float dream = std::max(std::sin(0.9f * figure.clock) - 0.72f, 0.0f);
    // `dream` runs from 0 to 0.28 and back, which takes this sine through a whole turn each way.
    // It is 0 at both ends, so the ear starts and stops without a jump.
    const float droop = figure.pose.curl > 0.45f ? 2.1f * std::sin(two_pi * dream / 0.28f) : 0.0f;
    return swing + flick + droop;
}

// The Bunny nibbles while it fidgets and sniffs now and then.
float nose_twitch(const PetFigure& figure) {
    const Pet& pet = figure.pet;
    const bool still = pet.action == PetAction::Rest || pet.action == PetAction::Stand ||
                       pet.action == PetAction::Attend || pet.action == PetAction::LieAwake;
    if (pet.species != Species::Bunny || !still || figure.pose.curl >= 0.3f) return 0;
    const bool nibbles = pet.fidget_kind != FidgetKind::Glance && pet.fidget_kind != FidgetKind::LookAside &&
                         pet.fidget_kind != FidgetKind::Pace;
    if (pet.fidget_left > 0 && nibbles) {
        const bool gently = pet.fidget_kind == FidgetKind::Sniff || pet.fidget_kind == FidgetKind::Yawn;
        // Runs from 0 to 1 as the fidget's time runs out; the floor of 0.1 avoids a division by
        // zero.
        const float way = 1.0f - pet.fidget_left / std::max(pet.fidget_total, 0.1f);
        // Swells and fades with the fidget: with 1 of 4 left, `way` is 0.75 and the strength about
        // 0.71. Below 0.01 the nose falls through to the idle sniff.
        const float strength = std::max(0.0f, std::sin(pi * way)) * (gently ? 0.55f : 1.0f);
        if (strength > 0.01f) return 0.72f * figure.scale * strength * std::sin(14.0f * figure.clock);
    }
    const float wave = std::sin(0.72f * figure.clock);
    // The part of the wave above 0.62 is stretched to three half turns, so the sniff begins at 0
    // and is at 0 again on the crest. At a wave of 0.81 it reaches -0.62 times the scale.
    return wave > 0.62f ? 0.62f * figure.scale * std::sin(3.0f * pi * (wave - 0.62f) / 0.38f) : 0.0f;
}

// The cheeks' red by the face.
float blush_of(Mood face) {
    // Indexed by the numeric value of `Mood`, so reordering that enum moves the strengths to other
    // faces.
    constexpr std::array<float, 12> strengths{0.24f, 0.38f, 0.44f, 0.54f, 0.3f,  0.24f,
                                              0.24f, 0.24f, 0.24f, 0.3f,  0.38f, 0.38f};
    const auto row = static_cast<size_t>(face);
    // A negative value becomes a huge index in the cast above, so it too ends at the plain 0.24.
    return row < strengths.size() ? strengths[row] : 0.24f;
}

void draw_bear_scarf(const PetFigure& figure) {
    const PetPose& pose = figure.pose;
    const PixelBuffer& target = figure.target;
    const float s = figure.scale;
    constexpr ShadeColors wool{{0.2f, 0.74f, 0.9f}, {0.1f, 0.48f, 0.66f}};
    const auto end_stripe = [&](Vec2 end, float half, float lower, float width) {
        draw_line(target, end + Vec2{-half, lower} * s, end + Vec2{half, lower} * s, width * s, {0.85f, 0.96f, 1.0f},
                  0.85f);
    };
    if (pose.belly_up > 0.5f) {
        const Vec2 knot = mix(pose.chest, pose.head, 0.36f);
        // y grows downwards, so `min` lifts the loose end when it would sink into the ground and
        // keeps its centre 1.5 units above the feet.
        const Vec2 end{knot.x - 2.2f * figure.facing * s, std::min(knot.y + 7.2f * s, figure.feet_y - 1.5f * s)};
        fill_shaded_capsule(target, knot + figure.offset(-1, 1.6f), 1.65f * s, end, 1.4f * s, wool, 0.98f);
        end_stripe(end, 0.8f, 0.9f, 0.7f);
        const Vec2 low = knot + figure.offset(-1.2f, 5);
        fill_shaded_capsule(target, knot + figure.offset(0.8f, -5.2f), 1.68f * s,
                            {low.x, std::min(low.y, figure.feet_y - 1.7f * s)}, 1.68f * s, wool, 0.99f);
        return;
    }
    const Vec2 knot = mix(pose.chest, pose.head, 0.3f) + Vec2{0, 2.2f * s};
    // Curling calms the scarf: fully curled, the sway drops from 1.4 to 0.28.
    const float sway = (1.0f - 0.8f * pose.curl) * 1.4f * std::sin(2.0f * figure.clock);
    const Vec2 end{knot.x - 7.8f * figure.facing * s, std::min(knot.y + (4.8f + sway) * s, figure.feet_y - 1.5f * s)};
    fill_shaded_capsule(target, knot + figure.offset(-2, 0.4f), 1.75f * s, end, 1.45f * s, wool, 0.98f);
    end_stripe(end, 0.9f, 1.1f, 0.75f);
    // The band lies over the root of the loose end and so comes after it; the three thin ribs then
    // go on top of the band.
    fill_shaded_capsule(target, knot + figure.offset(-3.8f, -0.5f), 1.72f * s, knot + figure.offset(3.6f, 1.1f),
                        1.72f * s, wool, 0.99f);
    for (const float x : {-2.3f, 0.0f, 2.3f}) {
        draw_line(target, knot + Vec2{x - 0.4f, -1.3f} * s, knot + Vec2{x + 0.4f, 1.5f} * s, 0.5f * s,
                  {0.88f, 0.98f, 1.0f}, 0.45f);
    }
}

void draw_muzzle(const PetFigure& figure, const HeadFrame& head, Mood face) {
    const PixelBuffer& target = figure.target;
    const PetAppearance& look = figure.look;
    const PetPose& pose = figure.pose;
    const Species species = figure.pet.species;
    const float s = figure.scale;
    const float w = look.muzzle_radius * s;
    // From the head's centre to the tip of the muzzle: the species' own length plus a share of the
    // head's width, so that a large head does not swallow the muzzle.
    const float forward = look.muzzle_length * s + 0.58f * head.rx;
    // An upright head is turned by less than half of its tilt, and this shift lets the muzzle nod
    // further. On its back the head takes the full tilt and the shift is gone.
    const Vec2 droop{0, (1.0f - pose.belly_up) * head.facing * (pose.tilt + pose.head_tilt) * 1.6f * s};
    const float narrowing = species == Species::SnowFox ? 0.43f : species == Species::Hedgehog ? 0.32f : 0.58f;
    const bool pale = species == Species::Kitten || species == Species::ShibaPup;

    const Vec2 base = head.at(0.35f * head.rx, 0.18f * head.ry);
    const Vec2 tip = head.at(forward, 0.24f * head.ry) + droop;
    const auto from_tip = [&](float ahead, float lower) { return tip + head.offset(ahead, lower); };
    // The cream capsule sits a little lower than the one that follows, so a strip of it stays
    // visible as the chin. For Kitten and Shiba both are cream.
    fill_shaded_capsule(target, base + head.offset(0, 0.3f * w), 0.92f * w, from_tip(0, 0.2f * w),
                        0.85f * narrowing * w, look.cream_colours, 0.99f);
    fill_shaded_capsule(target, base + head.offset(0, -0.08f * w), 0.9f * w, from_tip(0, -0.08f * w), narrowing * w,
                        pale ? look.cream_colours : look.fur_colours, 0.99f);
    if (species == Species::Kitten) {
        draw_glow(target, from_tip(-1.1f * s, -0.1f * s), 1.55f * w, look.marking_colour, 0.38f, 0.25f);
    } else if (species == Species::PolarBear) {
        fill_shaded_ellipse(target, from_tip(-1.4f * s, 0.1f * s), 0.78f * w, 0.68f * w, head.angle,
                            head.upside_down() ? upside_down(look.cream_colours) : look.cream_colours, 0.48f);
    }

    // The mouth is kept level until the body starts to roll over; from then on it turns with the
    // head.
    draw_pet_mouth_area(target, mix(base, tip, 0.25f) + head.offset(0, 0.65f * w), from_tip(-0.28f * w, 0.5f * w),
                        head.facing, w, figure.pet, face, look.eyes.line_colour, pose.tongue_out,
                        pose.belly_up > 0.01f ? head.angle : 0.0f, s);

    const float twitch = nose_twitch(figure);
    // At least 1.05 units, so a narrow muzzle still has a nose that can be seen.
    const float d = std::max(0.46f * w, 1.05f * s);
    const Vec2 nose = from_tip(0.22f * w, -0.16f * w + twitch);
    // A twitch also widens the nose: at scale 1 a twitch of 0.62 takes the factor from 1.05 to
    // about 1.1. The floor on `s` limits this for tiny sprites.
    fill_shaded_ellipse(target, nose, (1.05f + 0.08f * std::fabs(twitch) / std::max(s, 0.5f)) * d, 0.85f * d,
                        head.angle, {look.nose_colour, scaled(look.nose_colour, 0.6f)}, 0.99f);
    // Placed in screen axes and not through the head's frame, so the shine stays at the upper left
    // however the head is turned.
    fill_disc(target, nose - Vec2{0.28f * d, 0.26f * d}, 0.3f * d, white, 0.75f);

    if (species == Species::MintDragon) {
        fill_disc(target, from_tip(-0.3f * s, -0.34f * w), 0.55f * s, {0.1f, 0.26f, 0.24f}, 0.78f);
    } else if (species == Species::Kitten) {
        // Each pair holds the heights of a whisker's root and end, not a point: the first starts
        // 0.65 above the tip line and ends 1.55 above it, the last goes from 1.05 to 2.75 below.
        for (const Vec2 whisker : {Vec2{-0.65f, -1.55f}, Vec2{0.2f, 0.6f}, Vec2{1.05f, 2.75f}}) {
            draw_line(target, from_tip(-1.6f * s, whisker.x * s), from_tip(2.8f * s, whisker.y * s), 0.36f * s,
                      {0.88f, 0.84f, 0.82f}, 0.46f);
        }
    }
}

void draw_cheek(const PetFigure& figure, const HeadFrame& head, Mood face) {
    const bool dragon = figure.pet.species == Species::MintDragon;
    // The dragon's blush is weaker than the table says: 0.24 becomes about 0.2, and 0.48 is the
    // ceiling.
    const float alpha = dragon ? std::min(0.82f * blush_of(face), 0.48f) : blush_of(face);
    const Rgb pink = dragon ? Rgb{1.0f, 0.56f, 0.64f} : Rgb{1.0f, 0.44f, 0.56f};
    const Vec2 cheek = head.at(0.26f * head.rx, 0.36f * head.ry);
    // A wide soft glow goes down first, then a smaller and paler one inside it, so the colour is
    // strongest near the middle.
    draw_glow(figure.target, cheek, 0.4f * head.rx, pink, alpha, 0.22f);
    draw_glow(figure.target, cheek + Vec2{0.3f * (head.angle - 0.18f * head.facing), 0}, 0.23f * head.rx,
              {1.0f, pink.g + 0.1f, pink.b + 0.08f}, 0.55f * alpha, 0.28f);
    draw_glow(figure.target, head.at(0.18f * head.rx, 0.24f * head.ry), 0.22f * head.rx,
              mix(figure.look.fur_colours.light, {1.0f, 0.98f, 0.94f}, 0.62f), 0.16f, 0.25f);
}

void draw_eye_region(const PetFigure& figure, const HeadFrame& head, Mood face) {
    const PetAppearance& look = figure.look;
    const float s = figure.scale;
    const bool shiba = figure.pet.species == Species::ShibaPup;
    // `face_offset.y` counts upwards while the screen counts downwards, hence the minus.
    const Vec2 eye = head.at(look.face_offset.x * s, -look.face_offset.y * s);
    if (shiba) {
        fill_shaded_ellipse(figure.target, eye + head.offset(-0.3f * s, -2.4f * s), 1.22f * s, 0.78f * s,
                            head.angle - 0.22f * head.facing, {look.marking_colour, scaled(look.marking_colour, 0.8f)},
                            0.88f);
    }
    // Multiplying by `belly_up` keeps the eyes level on an upright head, however it nods, and
    // turns them fully with a head that lies on its back.
    draw_expression_eye(figure.target, eye, look.eyes, figure.pet, face, figure.pose.wide_eyes, head.facing,
                        figure.pose.belly_up * head.angle, s);
    // The line falls from 3.0 above the eye at the back to 2.3 at the front, which reads as a
    // frown. The Shiba already has a brow mark in this place.
    if (face == Mood::Grumpy && !shiba) {
        draw_line(figure.target, eye + head.offset(-1.8f * s, -3.0f * s), eye + head.offset(1.6f * s, -2.3f * s),
                  0.62f * s, look.eyes.line_colour, 0.56f);
    }
}

void draw_snow_cap(const PetFigure& figure, const HeadFrame& head) {
    const float snow = figure.pet.snow_on_head;
    // Written as a negation so that NaN leaves here as well, besides thin snow.
    if (!(snow > 0.25f)) return;
    const float s = figure.scale;
    const float tilt = figure.pose.tilt + figure.pose.head_tilt;
    // Fades in from the threshold, so the cap does not pop up: snow of 0.625 gives 0.47, half of
    // the full 0.94.
    const float alpha = 0.94f * clamp_to((snow - 0.25f) / 0.75f, 0.0f, 1.0f);
    const Vec2 cap = head.at(-0.8f * s, -0.92f * head.ry);
    fill_shaded_ellipse(figure.target, cap, (0.55f + 0.24f * snow) * head.rx, (1.8f + 1.8f * snow) * s, 0.4f * tilt,
                        {white, {0.82f, 0.89f, 0.98f}}, alpha);
    if (snow > 0.7f) {
        // Deep snow gets a second, smaller heap, set forward and above the first.
        fill_shaded_ellipse(figure.target, cap + Vec2{2.5f * head.facing, -1.2f} * s, 0.42f * head.rx, 2.2f * s,
                            0.3f * tilt, {white, {0.86f, 0.92f, 1.0f}}, alpha);
    }
}

}  // namespace

bool hides_face(const PoseOverlay& overlay) {
    // `a` is the angle of the spin. The cosine leaves two narrow windows and the sine picks one of
    // them, so the face is hidden from about 63 to 117 degrees.
    return overlay.kind == PoseOverlayKind::Spin && std::sin(overlay.a) > 0.55f &&
           std::fabs(std::cos(overlay.a)) < 0.45f;
}

Vec2 HeadFrame::offset(float ahead, float lower) const {
    // Mirroring comes before turning: `ahead` is towards the nose for both facings, and `angle` is
    // then applied in screen axes.
    return turned({ahead * facing, lower}, angle);
}

bool HeadFrame::upside_down() const {
    return std::cos(angle) < 0;
}

HeadFrame head_frame(const PetFigure& figure) {
    const PetPose& pose = figure.pose;
    // The share of the tilt grows from 0.45 upright to 1 on the back, so a tilt of 0.4 turns the
    // head by 0.18 or by 0.4. The facing is the pose's own, which may differ from the body's while
    // the pet looks round.
    return {pose.head, pose.facing, (0.55f * pose.belly_up + 0.45f) * (pose.tilt + pose.head_tilt),
            figure.look.head_rx * figure.scale, figure.look.head_ry * figure.scale};
}

void draw_pet_neck(const PetFigure& figure) {
    const PetPose& pose = figure.pose;
    const PixelBuffer& target = figure.target;
    const ShadeColors fur = figure.look.fur_colours;
    const ShadeColors cream = figure.look.cream_colours;
    const Species species = figure.pet.species;
    if (species == Species::Hedgehog && pose.lie >= 0.7f) return;
    const float s = figure.scale;
    const float f = figure.facing;
    const float r = figure.chest_radius;
    const float rx = figure.look.head_rx * s;
    const float ry = figure.look.head_ry * s;
    if (pose.belly_up > 0.5f) {
        // The head's end of the neck has a radius of 0.62 `ry` and is held at least that far above
        // the feet, so its lower edge can touch the ground but not go through it.
        fill_shaded_capsule(
            target, pose.chest + Vec2{0.14f * f, 0.08f} * r, 0.74f * r,
            {pose.head.x - 0.2f * f * rx, std::min(pose.head.y + 0.16f * ry, figure.feet_y - 0.62f * ry)}, 0.62f * ry,
            fur, 0.99f);
        // The cream throat is set higher than the fur, since the underside faces up when the
        // animal lies on its back.
        fill_shaded_capsule(target, pose.chest + Vec2{0.28f * f, -0.22f} * r, 0.44f * r,
                            pose.head + Vec2{-0.08f * f * rx, -0.2f * ry}, 0.34f * ry, cream, 0.92f);
        if (species == Species::PolarBear) draw_bear_scarf(figure);
        return;
    }
    // From here `f` places what belongs to the chest and `m` what belongs to the head, as the head
    // can be turned another way than the body.
    const float m = pose.facing;
    if (species == Species::Reindeer && pose.curl > 0.35f) {
        // A curled Reindeer folds its neck back to the body, so it is built from two capsules that
        // meet in a bend above the chest. One straight capsule would cut across the body.
        const Vec2 bend{pose.chest.x + 0.28f * (pose.head.x - pose.chest.x) + 1.4f * f * s,
                        pose.chest.y - 0.5f * r - 0.6f * s};
        fill_shaded_capsule(target, pose.chest + Vec2{0, -0.06f * r}, 0.7f * r, bend, 0.56f * r, fur, 0.99f);
        fill_shaded_capsule(target, bend, 0.54f * r, pose.head + Vec2{-2.0f * m * s, 0.24f * ry}, 0.5f * r, fur, 0.99f);
        // A dark glow under the chin sets the head off from the fur it rests on; it deepens with
        // the curl, up to 0.38.
        draw_glow(target, pose.head + Vec2{2.4f * m * s, 0.68f * ry}, 0.92f * rx, {0.16f, 0.08f, 0.04f},
                  0.38f * std::min(pose.curl, 1.0f), 0.28f);
        return;
    }
    fill_shaded_capsule(target, pose.chest + Vec2{0, -0.15f * r}, 0.78f * r,
                        pose.head + Vec2{-1.5f * m * s, 0.32f * ry}, 0.64f * ry, fur, 0.99f);
    // Over the neck but before the head, so the chin overlaps the scarf.
    if (species == Species::PolarBear) draw_bear_scarf(figure);
    if (species == Species::Reindeer && pose.curl < 0.5f) {
        // The light throat fades as the neck curls, which softens the change to the bent neck
        // above.
        fill_shaded_capsule(target, pose.chest + Vec2{0.34f * f, 0.1f} * r, 0.36f * r,
                            pose.head + Vec2{0.4f * m * s, 0.48f * ry}, 0.32f * ry, cream, 0.92f * (1.0f - pose.curl));
    }
}

void draw_pet_head(const PetFigure& figure) {
    const PixelBuffer& target = figure.target;
    const PetAppearance& look = figure.look;
    const PetPose& pose = figure.pose;
    const Species species = figure.pet.species;
    const float s = figure.scale;
    const HeadFrame head = head_frame(figure);
    const bool flipped = head.upside_down();
    const ShadeColors fur = flipped ? upside_down(look.fur_colours) : look.fur_colours;
    const Mood face = shown_mood(figure.pet);
    const float twitch = ear_twitch(figure);
    // `ahead` and `up` are shares of the head's radii, so ears, antlers and horns stay on its edge
    // for each species.
    const auto part = [&](float ahead, float up, bool far) {
        return HeadPart{
            head.at(ahead * head.rx, -up * head.ry), head.facing, head.angle, pose.belly_up, figure.feet_y, far, s};
    };

    // The far ear, antler and horn come before the skull, which hides their roots. The far ear
    // moves half as much as the near one.
    draw_pet_ear(target, look, species, part(species == Species::Bunny ? 0.24f : 0.16f, 0.72f, true), pose.ear_back,
                 pose.ear_droop, 0.5f * twitch);
    if (species == Species::Reindeer) draw_antler(target, part(0.05f, 0.82f, true));
    if (species == Species::MintDragon) draw_dragon_horn(target, part(0.12f, 0.76f, true));

    const bool from_behind = hides_face(figure.overlay);
    if (look.head_ruff && !from_behind) {
        const bool shiba = species == Species::ShibaPup;
        // The ruff is painted before the skull, so that only its lower rim shows around the
        // cheeks.
        fill_shaded_ellipse(target, head.at(s, 0.36f * head.ry), (shiba ? 0.86f : 0.94f) * head.rx,
                            (shiba ? 0.52f : 0.6f) * head.ry, head.angle,
                            flipped ? upside_down(look.cream_colours) : look.cream_colours, 0.99f);
    }
    fill_shaded_ellipse(target, head.at(-0.5f * s, -0.4f * s), head.rx, head.ry, head.angle, fur, 0.99f);
    if (species == Species::ShibaPup && !from_behind) {
        const ShadeColors cheek{look.marking_colour, scaled(look.marking_colour, 0.82f)};
        fill_shaded_ellipse(target, head.at(0.18f * head.rx, 0.24f * head.ry), 0.44f * head.rx, 0.28f * head.ry,
                            head.angle, flipped ? upside_down(cheek) : cheek, 0.78f);
    }
    // The soft shine changes sides on an upside-down head, so it still falls on the part that is
    // uppermost on the screen.
    draw_glow(target, flipped ? head.at(0.14f * head.rx, 0.32f * head.ry) : head.at(-0.18f * head.rx, -0.28f * head.ry),
              0.4f * head.rx, white, 0.09f, 0.2f);
    if (species == Species::Hedgehog) draw_hedgehog_head_spines(figure, head);

    // Seen from behind, only the face is skipped; skull, snow and near ear are still painted, so
    // the outline stays whole during a spin.
    if (!from_behind) {
        draw_muzzle(figure, head, face);
        draw_cheek(figure, head, face);
        draw_eye_region(figure, head, face);
    }

    // Snow goes over the skull but under the near ear and horn, which stick out of it.
    draw_snow_cap(figure, head);
    draw_pet_ear(target, look, species, part(-0.34f, 0.68f, false), pose.ear_back, pose.ear_droop, twitch);
    if (species == Species::Reindeer) draw_antler(target, part(-0.2f, 0.85f, false));
    if (species == Species::MintDragon) draw_dragon_horn(target, part(-0.15f, 0.8f, false));
}

void draw_paw_at_mouth(const PetFigure& figure, const PetLeg& near_leg, float reach) {
    const PetAppearance& look = figure.look;
    const Vec2 paw = figure.pose.near_front_paw;
    const float l = look.leg_thickness * figure.scale;
    const float angle = -0.35f * figure.facing;
    const ShadeColors colours = toward(look.fur_colours, look.marking_colour, look.marking_strength);
    // Grooming needs only the raised leg. The larger paw below is for PawsToFace, where it covers
    // part of the face.
    if (figure.overlay.kind != PoseOverlayKind::PawsToFace) {
        draw_raised_leg(figure.target, near_leg, reach);
        return;
    }
    // A copy, as the lift and forward lean of the standing pose would bend a leg that is already
    // at the face.
    PetLeg leg = near_leg;
    leg.lift = 0.2f;
    leg.forward = 0;
    draw_raised_leg(figure.target, leg, reach);
    // A darker and slightly larger ellipse goes under the paw, leaving a rim that separates it
    // from fur of the same colour.
    fill_shaded_ellipse(figure.target, paw + figure.offset(-0.4f, 0.4f), 1.48f * l, 1.18f * l, angle,
                        {scaled(colours.shade, 0.78f), scaled(colours.shade, 0.66f)}, 0.72f);
    fill_shaded_ellipse(figure.target, paw, 1.38f * l, 1.08f * l, angle, colours, 0.99f);
}

void draw_scratching_leg(const PetFigure& figure) {
    // The counterpart of the test in `draw_figure`, which leaves out the near hind leg when
    // `scratch_paw` is set. It also guards the dereference below.
    if (!figure.pose.scratch_paw) return;
    const PetAppearance& look = figure.look;
    const float s = figure.scale;
    const float l = look.leg_thickness * s;
    const Vec2 paw = *figure.pose.scratch_paw;
    const Vec2 joint = figure.pose.hip + figure.offset(1.2f, 0.6f);
    // The knee is pushed ahead of the hip, and its height is a little under halfway to the paw. At
    // scale 1 a joint at 80 and a paw at 60 put it at 80 + 1.2 - 9.2 = 72.
    const Vec2 knee{figure.pose.hip.x + (0.72f * look.hip_radius + 4.4f) * figure.facing * s,
                    joint.y + 1.2f * s + 0.46f * (paw.y - joint.y)};
    const ShadeColors lower = toward(figure.leg_colours, look.marking_colour, look.marking_strength);
    const float thigh = figure.pet.species == Species::Hedgehog ? 1.15f : 1.54f;
    // The stroke needs a width for each point, or nothing is drawn. The widths shrink from thigh
    // to paw, so the leg tapers.
    fill_smooth_stroke(figure.target, std::array{joint, knee, paw}, std::array{thigh * l, 1.02f * l, 0.7f * l},
                       figure.leg_colours, lower, 0.45f, 0.85f, 0.99f);

    const bool hoof = look.foot_kind == FootKind::Hoof;
    const float size = 0.7f * l;
    fill_shaded_ellipse(figure.target, paw + figure.offset(0.3f, -0.3f), (hoof ? 1.18f : 1.3f) * size,
                        (hoof ? 0.85f : 0.86f) * size, -0.55f * figure.facing,
                        hoof ? ShadeColors{{0.2f, 0.14f, 0.11f}, {0.1f, 0.07f, 0.06f}} : lower, 0.99f);
    // The floor keeps the two motion marks visible at small scales.
    const float width = std::max(0.7f * s, 0.65f);
    for (const float place : {0.0f, 1.0f}) {
        // The second mark runs 2.4 radians ahead of the first, so the two do not wave in step.
        const float wave = 0.7f * std::sin(2.0f * figure.clock + 2.4f * place);
        draw_line(figure.target, paw + figure.offset(-3.2f - 1.8f * place, -3.6f),
                  paw + figure.offset(-4.8f - 1.8f * place, -5.4f + wave), width, white, 0.42f);
    }
}
