/*
 * Draws the signs around a companion: sleep letters, emote bubble, rising icon, breath, sweat,
 * stars, overlay marks and the props of a solo play. draw_pet_emotes builds one EmotePen, which
 * holds the pet and its feet and head heights, and passes it to a painter for each state that
 * applies. Several can show in one frame, and the later ones lie on top. The painters derive
 * motion from clocks and ages stored in the pet and change nothing, so the same state gives the
 * same picture.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/item_icon.h"
#include "renderer/companions/brush.h"
#include "renderer/companions/companions.h"

#include <algorithm>
#include <array>
#include <cmath>

// What a companion shows above and around itself; unit px.

namespace {

constexpr Rgb white{1, 1, 1};

// A brush that also knows whose signs it paints. It refers to the pet without copying it, so it
// must not outlive the pet.
struct EmotePen : UnitBrush {
    const Pet& pet;
    float feet_y = 0;
    // Must stay declared after feet_y: members are initialised in order of declaration, and this
    // one is computed from feet_y.
    float head_y = 0;  // top of the head

    EmotePen(const PixelBuffer& where, float display_scale, const Pet& whose, float ground_y)
        : UnitBrush{where, display_scale},
          pet(whose),
          feet_y(whose.feet_y(ground_y)),
          head_y(feet_y - companion_profile(whose.species).head_height) {}

    // From the companion's middle, `ahead` where it faces.
    float x(float ahead) const { return pet.x + ahead * pet.facing; }

    // draw_item_icon works in device px, so centre and size are scaled here, while the brush's own
    // shapes take unit px.
    void icon(Vec2 centre, EmoteKind kind, uint8_t variant, float alpha, float size) const {
        draw_item_icon(target, centre * scale, static_cast<uint8_t>(kind), variant, alpha, size * scale);
    }
};

// They rise from the lying head, one after the other.
void draw_sleep_zs(const EmotePen& pen) {
    struct Letter {
        float phase;
        float size;
    };
    constexpr Rgb blue{0.62f, 0.76f, 1.0f};
    const Vec2 muzzle = pet_head_anchor(pen.pet, pen.feet_y);
    // Taken from where the muzzle lies, not from facing, so the letters drift away from the body
    // in any lying pose.
    const float away = muzzle.x < pen.pet.x ? -1.0f : 1.0f;
    for (const Letter& letter : {Letter{0, 2.2f}, Letter{0.33f, 2.7f}, Letter{0.66f, 3.2f}}) {
        const float turns = 0.25f * pen.pet.anim_clock + letter.phase;
        // The fraction of a cycle lasting 4 on the animation clock; the phases keep the three
        // letters about a third of a cycle apart.
        const float way = turns - std::floor(turns);
        const Vec2 centre = muzzle + Vec2{(1.0f + 15.0f * way) * away, -13.0f - 34.0f * way};
        const float half = letter.size + 1.1f * way;
        // Zero at both ends of the path, so the jump back to the start is not seen. At way 0.1 it
        // is 0.32, and around the middle it is capped at 0.85.
        const float alpha = std::min(3.6f * way * (1.0f - way), 0.85f);
        const auto at = [&](float x, float y) { return centre + Vec2{x * half, y * half}; };
        pen.line(at(-1, -1), at(1, -1), 1.2f, blue, alpha);
        pen.line(at(1, -1), at(-1, 1), 1.2f, blue, alpha);
        pen.line(at(-1, 1), at(1, 1), 1.2f, blue, alpha);
    }
}

// Leads from the head to the bubble.
void draw_bubble_tail(const EmotePen& pen, Vec2 bubble, bool moved, float alpha) {
    Vec2 small{pen.x(9), pen.head_y - 14.0f};
    Vec2 large{pen.x(13), pen.head_y - 21.0f};
    // A displaced bubble gets its dots at 32% and 65% of the line from the head to its lower edge,
    // so that they still point at it.
    if (moved) {
        const float lowest = static_cast<float>(pen.target.height) / pen.scale - 6.0f;
        // The head point is kept 6 unit px inside the target. On a very low target `lowest` can
        // fall under 6, and the max keeps the clamp's bounds in order.
        const Vec2 head{pen.x(6), clamp_to(pen.head_y - 10.0f, 6.0f, std::max(lowest, 6.0f))};
        small = mix(head, bubble + Vec2{0, 8}, 0.32f);
        large = mix(head, bubble + Vec2{0, 8}, 0.65f);
    }
    pen.disc(small, 1.8f, white, 0.9f * alpha);
    pen.disc(large, 2.6f, white, 0.92f * alpha);
}

void draw_emote_bubble(const EmotePen& pen, float ground_y, float left, float right) {
    const Pet& pet = pen.pet;
    const std::optional<Vec2> anchor =
        emote_anchor(pet, ground_y, pen.scale, left, right, static_cast<unsigned>(pen.target.height));
    if (!anchor) return;
    // Falls from 1 to 0 over the last 0.16 of the emote.
    const float leaving = clamp_to((pet.emote_duration - pet.emote_age) / 0.16f, 0.0f, 1.0f);
    const float seen = clamp_to(pet.emote_age / 0.08f, 0.0f, 1.0f) * leaving;
    float pop = 1;
    if (pet.emote_age < 0.3f) {
        const float u = pet.emote_age / 0.3f - 1.0f;
        // Swells past full size and settles: it starts at the floor of 0.2, as the curve itself
        // begins at 0, peaks near 1.1 at age 0.17 and reaches 1 at 0.3.
        pop = std::max(1.0f + 2.70158f * u * u * u + 1.70158f * u * u, 0.2f);
    }
    // Does not go below 0.74; entering and leaving show mostly through size, which shrinks to 0.82
    // at the end.
    const float alpha = 0.74f + 0.26f * clamp_to((seen - 0.55f) / 0.45f, 0.0f, 1.0f);
    const float size = pop * (0.82f + 0.18f * leaving);

    // The anchor comes in device px, the pen works in unit px.
    const Vec2 centre = *anchor * (1.0f / pen.scale);
    // The bubble's place when nothing pushes it aside, including its gentle bobbing. A difference
    // of more than half a unit px on either axis counts as moved.
    const Vec2 wanted{pen.x(18), pen.head_y - 34.0f + 1.5f * std::sin(3.0f * pet.emote_age)};
    draw_bubble_tail(pen, centre, std::fabs(centre.x - wanted.x) > 0.5f || std::fabs(centre.y - wanted.y) > 0.5f,
                     alpha);

    constexpr Rgb paper{0.98f, 0.99f, 1.0f};
    const bool wide = pet.emote_kind == EmoteKind::Count;
    const float half_width = (wide ? 18.0f : 13.5f) * size;
    // The shadow, set a little down and to the right, goes under the paper. Three discs on the
    // upper edge then give the box its cloud shape.
    pen.round_rect(centre + Vec2{0.8f, 1.2f}, half_width, 10.5f * size, 8.0f * size, {0.3f, 0.38f, 0.56f},
                   0.22f * alpha);
    pen.round_rect(centre, half_width, 10.5f * size, 8.0f * size, paper, 0.96f * alpha);
    for (const float side : {-1.0f, 1.0f}) {
        pen.disc(centre + Vec2{(wide ? 11.5f : 9.0f) * side, -6} * size, (wide ? 5.4f : 5.0f) * size, paper,
                 0.96f * alpha);
    }
    pen.disc(centre - Vec2{0, wide ? 9.2f : 9.0f} * size, (wide ? 6.0f : 5.5f) * size, paper, 0.96f * alpha);
    pen.icon(centre, pet.emote_kind, pet.emote_variant, std::min(1.05f * alpha, 1.0f), size);
}

// An icon that rises from the feet to above the head.
void draw_rising_icon(const EmotePen& pen, const PetBubble& bubble) {
    const float way = clamp_to(bubble.age / 2.4f, 0.0f, 1.0f);
    // The rise takes 0.7 and slows toward the end: at age 0.35 `left` is 0.5, and 1 - 0.125 =
    // 87.5% of the height is done.
    const float left = 1.0f - std::min(bubble.age / 0.7f, 1.0f);
    const float start = pen.feet_y - 4.0f;
    // The smaller y wins, so the icon climbs at least 80 above the feet even for a short
    // companion. With a head height of 40 the first term gives only 70.
    const float end = std::min(pen.head_y - 30.0f, pen.feet_y - 80.0f);
    const Vec2 centre{pen.x(6),
                      start + (1.0f - left * left * left) * (end - start) - 1.5f * std::sin(4.0f * bubble.age)};
    // Full until way 0.8, at age 1.92, then down to zero at 2.4.
    const float alpha = way > 0.8f ? (1.0f - way) / 0.2f : 1.0f;
    pen.glow(centre, 16, {1.0f, 0.95f, 0.7f}, 0.45f * alpha, 0.3f);
    pen.icon(centre, bubble.icon, bubble.variant, alpha, 1.25f);
    for (int i = 0; i < 3; ++i) {
        const float angle = 3.0f * bubble.age + 2.1f * static_cast<float>(i);
        pen.sparkle(centre + Vec2{13.0f * std::cos(angle), 9.0f * std::sin(angle)}, 4, 0.9f * alpha, angle);
    }
}

// Most species use fixed offsets from the feet, so the point ignores head movement; the dragon's
// follows the head anchor.
Vec2 mouth(const EmotePen& pen) {
    switch (pen.pet.species) {
        case Species::Penguin:
            return {pen.x(13), pen.feet_y - 30.0f};
        case Species::Hedgehog:
            return {pen.x(16), pen.feet_y - 8.5f};
        case Species::Duckling:
            return {pen.x(13), pen.feet_y - 22.0f};
        case Species::HarpSeal:
            return {pen.x(21.5f), pen.feet_y - 15.5f};
        case Species::MintDragon:
            return pet_head_anchor(pen.pet, pen.feet_y) + Vec2{1.4f * pen.pet.facing, 2.2f};
        default:
            return {pen.x(22), pen.feet_y - 24.0f};
    }
}

void draw_breath(const EmotePen& pen) {
    const Pet& pet = pen.pet;
    const float length = pet.big_breath ? 1.3f : 0.9f;
    // breath_left runs from the full length down to zero, so it must not exceed the length chosen
    // here, or the reach turns negative and the breath points backward.
    const float age = length - pet.breath_left;
    // Grows by 100 for each unit of age until the cap, which a big breath meets at 0.42 and a
    // small one at 0.24.
    const float reach = std::min(100.0f * age, pet.big_breath ? 42.0f : 24.0f);
    const float fade = std::min(pet.breath_left / length, 1.0f);
    const Vec2 start = mouth(pen);
    for (int i = 0; i < 7; ++i) {
        const float way = (static_cast<float>(i) + 0.5f) / 7.0f;
        const float wave = 1.6f * way * std::sin(14.0f * age + 1.3f * static_cast<float>(i));
        // The lift grows with the square of the distance, so the stream leaves the mouth level and
        // curls up at its far end.
        const Vec2 centre = start + Vec2{reach * way * pet.facing, wave - 0.3f * reach * way * way};
        if (pet.big_breath) {
            const float radius = 2.2f + 5.5f * way;
            // A wide orange glow lies under a brighter core, whose colour is palest at the mouth.
            pen.glow(centre, 1.9f * radius, {1.0f, 0.4f, 0.08f}, 0.45f * fade, 0.3f);
            pen.glow(centre, radius, {1.0f, 0.7f + 0.2f * (1.0f - way), 0.22f + 0.4f * (1.0f - way)}, 0.95f * fade,
                     0.6f);
        } else {
            pen.glow(centre - Vec2{0, 6.0f * way}, 2.2f + 6.0f * way, {0.72f, 0.74f, 0.8f}, 0.65f * fade, 0.2f);
        }
    }
}

void draw_sweat_drop(const EmotePen& pen) {
    constexpr Rgb blue{0.56f, 0.8f, 1.0f};
    const float amount = std::min(pen.pet.sweat, 1.0f);
    const float alpha = 0.9f * amount;
    // As the sweat fades, the drop slides down by up to 4 and grows fainter. It sits behind the
    // head, opposite to the facing.
    const Vec2 drop{pen.x(-17), pen.head_y - 10.0f + 4.0f * (1.0f - amount)};
    pen.triangle(drop - Vec2{2.2f, 0}, drop + Vec2{2.2f, 0}, drop - Vec2{0, 5}, blue, alpha);
    pen.disc(drop + Vec2{0, 0.6f}, 2.4f, blue, alpha);
    pen.disc(drop - Vec2{0.7f, 0}, 0.8f, white, alpha);
}

void draw_dizzy_stars(const EmotePen& pen) {
    const Pet& pet = pen.pet;
    // Uses the remaining dizzy time if there is some, and otherwise the animation clock, so the
    // stars also circle when only the mood says dizzy.
    const float start = pet.dizzy_left > 0 ? 7.5f * pet.dizzy_left : 2.5f * pet.anim_clock;
    for (int i = 0; i < 3; ++i) {
        const float angle = start + two_pi * static_cast<float>(i) / 3.0f;
        pen.icon({pet.x + 15.0f * std::cos(angle), pen.head_y - 17.0f + 4.5f * std::sin(angle)}, EmoteKind::Star, 0,
                 0.95f, 0.6f);
    }
}

void draw_warm_glow(const EmotePen& pen, float clock) {
    const float x = pen.pet.x;
    const float pulse = 0.85f + 0.15f * std::sin(3.2f * clock);
    pen.glow({x, pen.feet_y - 2.0f}, 32.0f * pulse, {1.0f, 0.84f, 0.42f}, 0.24f, 0.35f);
    pen.glow({x, pen.feet_y - 10.0f}, 24.0f * pulse, {1.0f, 0.72f, 0.34f}, 0.16f, 0.4f);
    for (const float phase : {0.0f, 2.1f, 4.2f}) {
        const float angle = 1.6f * clock + phase;
        // The height swings 1.4 times as fast as the sideways motion, so the motes do not follow
        // one plain ellipse.
        pen.soft_disc({x + 20.0f * std::cos(angle), pen.feet_y - 24.0f + 6.0f * std::sin(1.4f * angle)}, 1.8f,
                      {1.0f, 0.88f, 0.52f}, 0.65f * pulse);
    }
}

void draw_sniffing(const EmotePen& pen, float clock) {
    const float beat = 0.5f + 0.5f * std::sin(9.5f * clock);
    // Squaring narrows the peaks into separate puffs: a beat of 0.5 gives 0.25, and beats up to
    // about 0.42 draw nothing.
    const float pulse = beat * beat;
    if (pulse <= 0.18f) return;
    const float f = pen.pet.facing;
    const Vec2 puff = pet_head_anchor(pen.pet, pen.feet_y) + Vec2{4.5f * f, 1.0f - 3.5f * pulse};
    pen.glow(puff, 4.4f, {0.9f, 0.96f, 1.0f}, 0.42f * pulse, 0.45f);
    pen.soft_disc(puff + Vec2{3.2f * f, -2}, 1.4f, white, 0.55f * pulse);
}

void draw_spin_trails(const EmotePen& pen, float angle) {
    const Vec2 centre{pen.pet.x, pen.feet_y - 13.0f};
    // Two arcs half a turn apart. Each has five pieces, strongest at the given angle (0.54) and
    // weakest at the far end (0.11).
    for (const float start : {angle, angle + pi}) {
        const auto point = [&](int i) {
            const float turn = start + 0.35f * static_cast<float>(i);
            return centre + Vec2{20.0f * std::cos(turn), 8.0f * std::sin(turn)};
        };
        for (int i = 0; i < 5; ++i) {
            pen.line(point(i), point(i + 1), 1.4f, {0.94f, 0.97f, 1.0f}, 0.65f * static_cast<float>(5 - i) / 6.0f);
        }
    }
}

void draw_overlay_marks(const EmotePen& pen) {
    const Pet& pet = pen.pet;
    const PoseOverlay& overlay = pet.active_overlay();
    // Without a play, the animation clock runs the marks at a quarter of its speed.
    const float clock = pet.play ? pet.play->elapsed : 0.25f * pet.anim_clock;
    const bool night_sleep = pet.night && pet.action == PetAction::Sleep && !pet.in_scene && !pet.in_group_play;
    // Night sleep is tested together with Glow, ahead of the other kinds, so it replaces their
    // marks.
    if (overlay.kind == PoseOverlayKind::Glow || night_sleep) {
        draw_warm_glow(pen, clock);
    } else if (overlay.kind == PoseOverlayKind::Sniff) {
        draw_sniffing(pen, clock);
    } else if (overlay.kind == PoseOverlayKind::PawToMouth) {
        const float wave = std::fabs(std::sin(overlay.a));
        // Opacity starts from zero at the threshold, so the twinkle does not pop in; its peak is
        // about 0.9.
        if (wave > 0.72f) pen.sparkle({pen.x(10), pen.head_y - 4.0f}, 3.8f, 3.2f * (wave - 0.72f), overlay.a);
    } else if (overlay.kind == PoseOverlayKind::Spin) {
        draw_spin_trails(pen, overlay.a);
    }
}

// What a play rolls or throws.
void draw_snowball(const EmotePen& pen, const SoloPlay& play, bool pale) {
    const float size = play.size;
    const float alpha = play.alpha;
    const Vec2 ground{play.spot, play.ground_y};
    // Lies less than one radius above the ground, so the ball looks slightly pressed into it.
    const Vec2 centre = ground - Vec2{0, (pale ? 0.85f : 0.9f) * size};
    const float lit = (pale ? 0.28f : 0.25f) * size;
    const auto speck = [&](float phase) {
        // Specks turn with the spin and make the rolling visible, while the highlight stays at the
        // upper left.
        pen.soft_disc(centre + turned({(pale ? 0.42f : 0.48f) * size, 0}, play.spin + phase), 0.95f,
                      pale ? Rgb{0.65f, 0.8f, 0.96f} : Rgb{0.64f, 0.78f, 0.95f}, (pale ? 0.6f : 0.5f) * alpha);
    };
    pen.soft_disc(ground, (pale ? 1.25f : 1.2f) * size, {0.08f, 0.14f, 0.26f}, (pale ? 0.32f : 0.3f) * alpha);
    pen.soft_disc(centre, size, pale ? Rgb{0.86f, 0.94f, 1.0f} : Rgb{0.8f, 0.89f, 0.98f}, 0.97f * alpha);
    pen.soft_disc(centre - Vec2{lit, lit}, (pale ? 0.58f : 0.68f) * size, white, 0.98f * alpha);
    speck(0);
    if (pale) {
        pen.sparkle(centre - Vec2{0, 0.5f * size}, 2.8f, 0.55f * alpha, 3.0f * play.elapsed);
    } else {
        speck(2.2f);
    }
}

void draw_play_puddle(const EmotePen& pen, const SoloPlay& play) {
    constexpr float radius = 28;
    // Here the size is an opacity: the puddle keeps its radius of 28 and only fades.
    const float amount = play.size;
    if (!(amount > 0.02f)) return;
    const Vec2 centre{play.spot, play.ground_y + 0.5f};
    // x counts in radii, y in unit px.
    const auto at = [&](float x, float y) { return centre + Vec2{x * radius, y}; };
    pen.ellipse(centre, radius, 4.6f, 0, {{0.72f, 0.9f, 1.0f}, {0.48f, 0.74f, 0.96f}}, 0.82f * amount);
    pen.line(at(-0.55f, -0.6f), at(-0.15f, 0.8f), 1.1f, white, 0.75f * amount);
    pen.line(at(0.12f, -0.9f), at(0.42f, 0.5f), 0.9f, white, 0.65f * amount);
    pen.sparkle(at(0.55f, -1.5f), 3.6f, 0.88f * amount, 2.5f * play.elapsed);
}

void draw_snow_spray(const EmotePen& pen, const SoloPlay& play) {
    struct Puff {
        Vec2 place;
        float radius;
    };
    constexpr std::array<Puff, 4> puffs{
        {{{0, 0}, 5.2f}, {{5, -2.5f}, 4.2f}, {{8.5f, 1.8f}, 3.8f}, {{12.5f, -0.8f}, 3.2f}}};
    const float side = play.spray_side;
    const float way = clamp_to(play.spray_time / SoloPlay::spray_length, 0.0f, 1.0f);
    // The clamp above keeps the base from going negative, where pow would give NaN. Halfway
    // through, the fade is still 0.64.
    const float fade = std::pow(1.0f - way, 0.65f);
    const Vec2 start{play.spot, play.ground_y};
    for (const Puff& puff : puffs) {
        // Puffs spread as they fly: at way 0.5 the last one is at 7 + 12 + 12.5 * 0.85 = 29.6.
        const float ahead = 7.0f + 24.0f * way + puff.place.x * (0.6f + 0.5f * way);
        pen.glow(start + Vec2{ahead * side, puff.place.y - 4.0f * way}, puff.radius * (0.65f + 0.75f * way),
                 {0.96f, 0.98f, 1.0f}, 0.78f * fade, 0.38f);
    }
    // The sparkle flies in an arc, from 8 to 66 sideways, 2 above the ground at halfway and 8
    // below it at the end.
    pen.sparkle(start + Vec2{(8.0f + 58.0f * way) * side, 8.0f * way - 6.0f * std::sin(pi * way)}, 4.4f, 0.98f * fade,
                14.0f * play.spray_time);
}

void draw_play_prop(const EmotePen& pen, const SoloPlay& play) {
    switch (play.prop) {
        case PlayPropKind::PaleBall:
        case PlayPropKind::Ball:
            draw_snowball(pen, play, play.prop == PlayPropKind::PaleBall);
            break;
        case PlayPropKind::Puddle:
            draw_play_puddle(pen, play);
            break;
        case PlayPropKind::MuzzleTwinkle: {
            // For this prop `spot` is an offset from the head anchor, not a position along the
            // ground as for the others.
            const Vec2 tip = pet_head_anchor(pen.pet, pen.feet_y) + Vec2{play.spot, -1.5f};
            pen.glow(tip, 4.4f, white, 0.92f, 0.5f);
            pen.sparkle(tip, 4.5f, 0.96f, 4.5f * play.elapsed);
            break;
        }
        case PlayPropKind::Spray:
            draw_snow_spray(pen, play);
            break;
        // Paints nothing here; draw_pet draws snow holes in two parts, around the body.
        case PlayPropKind::SnowHole:
        case PlayPropKind::None:
            break;
    }
}

}  // namespace

void draw_pet_emotes(const PixelBuffer& target, const Pet& pet, float ground_y, float scale, float left, float right,
                     bool show_emote, bool show_zs) {
    // The scale is checked before the pen is used, since the bubble code divides by it; NaN fails
    // the test too.
    if (!target.drawable() || !(scale > 0)) return;
    const EmotePen pen(target, scale, pet, ground_y);
    if (show_zs && pet.mood == Mood::Asleep && (pet.action == PetAction::Sleep || pet.in_group_play)) {
        draw_sleep_zs(pen);
    }
    if (show_emote) draw_emote_bubble(pen, ground_y, left, right);
    if (pet.bubble) draw_rising_icon(pen, *pet.bubble);
    if (pet.marker) {
        // The marker is an offset from the middle and the top of the head, and is not mirrored by
        // facing.
        const Vec2 place{pet.x + pet.marker->x, pen.head_y + pet.marker->y};
        pen.glow(place, 5, white, 0.9f, 0.6f);
        pen.sparkle(place, 4.5f, 0.75f, pet.anim_clock);
    }
    if (pet.breath_left > 0) draw_breath(pen);
    if (pet.sweat > 0 && (pet.mood == Mood::Startled || pet.mood == Mood::Grumpy)) draw_sweat_drop(pen);
    if (pet.mood == Mood::Dizzy || pet.dizzy_left > 0) draw_dizzy_stars(pen);
    draw_overlay_marks(pen);
    if (pet.play) draw_play_prop(pen, *pet.play);
}
