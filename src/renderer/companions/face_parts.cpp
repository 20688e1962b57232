/*
 * Paints the eyes and the mouth of a companion to suit its mood. draw_expression_eye gathers
 * position, tilt and sizes in an Eye and hands it to one painter per kind of face, or turns to the
 * shared eye painters for a spiral, a blink or a drowsy or grumpy look. draw_pet_mouth_area does
 * the same with a Mouth, picking a gasp, an open or a closed mouth by how far it opens, and adds
 * the stretched tongue last. Nothing is kept between calls. Shapes are laid over one another, so
 * the order of the draw calls decides what stays visible.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/discs.h"
#include "draw/glow.h"
#include "draw/lines.h"
#include "renderer/companions/painters.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr Rgb white{1, 1, 1};
// In this pair and the next the shade is 0.85 of the light colour, as 0.38 gives 0.323, so both
// halves have to be changed together.
constexpr ShadeColors cavity{{0.38f, 0.09f, 0.13f}, {0.323f, 0.0765f, 0.1105f}};
constexpr ShadeColors tongue{{0.99f, 0.5f, 0.6f}, {0.8415f, 0.425f, 0.51f}};

// Offsets from the middle of a face part turn with the head once it is tilted enough.
float effective_tilt(float tilt) {
    // Small tilts become exactly 0 and larger ones pass whole, so 0.03 gives 0 while 0.05 stays
    // 0.05.
    return std::fabs(tilt) > 0.04f ? tilt : 0.0f;
}

// The frame in which an eye is drawn. `radius` is in px with the scale already in it; `scale` is
// kept beside it for the least widths, which must not shrink with a small eye. Target and style
// are only referred to and have to outlive it.
struct Eye {
    const PixelBuffer& target;
    const EyeStyle& style;
    Vec2 centre;
    float radius;
    float tilt;
    float scale;

    // Takes radii, with y downwards, and gives px: with radius 4 and no tilt, (0.5, -0.25) lies 2
    // px right of the centre and 1 px above it. Facing is not applied here, so painters of
    // lopsided shapes multiply x by it themselves.
    Vec2 at(float x, float y) const { return centre + turned({x * radius, y * radius}, tilt); }

    void line(Vec2 from, Vec2 to, float width, float alpha) const {
        draw_line(target, at(from.x, from.y), at(to.x, to.y), width, style.line_colour, alpha);
    }

    // A parabola whose ends lie at `base`, its middle `bulge` lower; in radii.
    void bow(float half_width, float base, float bulge, float width) const {
        // `way` runs from -1 at point 0 through 0 at point 8 to 1 at point 16. A base of 0.15 with
        // a bulge of 0.45 thus has its ends at 0.15 and its middle at 0.6; a negative bulge arches
        // upwards.
        const auto point = [&](int i) {
            const float way = static_cast<float>(i) / 8.0f - 1.0f;
            return Vec2{half_width * way, base + bulge * (1.0f - way * way)};
        };
        for (int i = 0; i < 16; ++i) line(point(i), point(i + 1), width, 0.98f);
    }
};

void draw_closed_eye(const Eye& eye, Mood face) {
    const float width = std::max(1.15f * eye.scale, 0.34f * eye.radius);
    if (face == Mood::Asleep) {
        eye.bow(0.85f, 0.15f, 0.45f, width);
    } else if (face == Mood::Yawning) {
        // Two strokes meet at the lowest point and form a shallow V, where sleep gets a hanging
        // curve and the remaining closed faces an arch.
        eye.line({-0.85f, -0.1f}, {0, 0.25f}, width, 0.98f);
        eye.line({0, 0.25f}, {0.85f, -0.1f}, width, 0.98f);
    } else {
        eye.bow(0.85f, 0.2f, -0.6f, width);
    }
}

void draw_laughing_eye(const Eye& eye, float facing, float line_width) {
    const float width = std::max(1.35f * eye.scale, 1.15f * line_width);
    eye.bow(1.04f, 0.28f, -0.96f, width);
    // A short stroke at the end of the arch that points away from `facing`, thinner and fainter
    // than the arch itself.
    eye.line({-0.96f * facing, 0.26f}, {-1.26f * facing, 0.04f}, std::max(0.85f * eye.scale, 0.68f * width), 0.88f);
}

void draw_heart_eye(const Eye& eye) {
    // The glow has to come first and the two white spots last, or the heart would cover them.
    draw_glow(eye.target, eye.centre, 1.4f * eye.radius, {1.0f, 0.36f, 0.56f}, 0.28f, 0.2f);
    draw_heart(eye.target, eye.at(0, 0.08f), 1.18f * eye.radius, 0.98f);
    fill_soft_disc(eye.target, eye.at(-0.34f, -0.26f), std::max(0.65f * eye.scale, 0.26f * eye.radius), white, 0.92f);
    fill_soft_disc(eye.target, eye.at(0.22f, 0.18f), std::max(0.38f * eye.scale, 0.14f * eye.radius), white, 0.78f);
}

void draw_squeezed_eye(const Eye& eye, float facing, float line_width) {
    const float width = std::max(1.3f * eye.scale, 1.12f * line_width);
    // Runs from the upper rear over the front corner to the lower rear. The last point is not
    // joined to the first, so the outline stays open at the back, like a > when facing is 1.
    const std::array<Vec2, 5> almond{{{-0.78f * facing, -0.54f},
                                      {0.09f * facing, -0.37f},
                                      {0.84f * facing, 0.04f},
                                      {0.12f * facing, 0.39f},
                                      {-0.72f * facing, 0.54f}}};
    for (size_t i = 1; i < almond.size(); ++i) eye.line(almond[i - 1], almond[i], width, 0.99f);
    eye.line(almond[0], {-1.08f * facing, -0.72f}, std::max(0.8f * eye.scale, 0.65f * width), 0.86f);
}

// How much larger an open eye is than its style says.
float open_eye_size(Mood face, bool wide, bool looks_this_way) {
    // Startled comes before `wide`, so a wide startled eye is still 1.22 and the factors never
    // multiply. Turning towards the looked-at side matters only to a curious eye that is not wide.
    if (face == Mood::Startled) return 1.22f;
    if (face == Mood::Curious) return wide ? 1.18f : looks_this_way ? 1.08f : 1.0f;
    return wide ? 1.16f : 1.0f;
}

// The eye comes by value because a startled one is moved here without touching the caller's. Its
// radius already includes `size`; the factor is passed again because the iris is worked out from
// the style.
void draw_open_eye(Eye eye, bool startled, float size, Vec2 look, float line_x) {
    const EyeStyle& style = eye.style;
    const float scale = eye.scale;
    if (startled) {
        // The shift comes before the first disc, so that iris, pupil and highlights all move up
        // with the eye.
        eye.centre.y -= 0.3f * scale;
        // The slightly smaller pale disc covers all but a rim of 0.09 radii of this one.
        fill_disc(eye.target, eye.centre, 1.05f * eye.radius, style.eye_colour, 0.85f);
        fill_disc(eye.target, eye.centre, 0.96f * eye.radius, {0.99f, 0.99f, 1.0f}, 0.98f);
    }
    if (style.has_iris) {
        const float iris = size * style.iris_size * scale * (startled ? 0.8f : 1.0f);
        // The disc behind the iris is skipped when hardly any of it would show: at scale 1, a
        // radius of 3 with an iris of 2.9 misses the needed 3.02. A startled eye has its pale disc
        // there instead.
        if (!startled && eye.radius > 0.12f * scale + iris) {
            fill_disc(eye.target, eye.centre, eye.radius, style.eye_colour, 0.72f);
        }
        const Rgb lit{std::min(style.iris_colour.r + 0.28f, 1.0f), std::min(style.iris_colour.g + 0.28f, 1.0f),
                      std::min(style.iris_colour.b + 0.28f, 1.0f)};
        // Each layer follows the look by its own share, which gives the eye depth. With a look of
        // 0.9 px the iris moves 0.45, the pupil over it 0.99 and the highlights about 0.3.
        fill_disc(eye.target, eye.centre + look * 0.5f, iris, style.iris_colour, 0.99f);
        fill_soft_disc(eye.target, eye.centre + look * 0.6f + turned({0, 0.35f * iris}, eye.tilt), 0.64f * iris, lit,
                       0.26f);
    } else {
        // A startled eye without an iris shrinks its dark disc so that the pale one shows around
        // it.
        fill_disc(eye.target, eye.centre + look * 0.5f, eye.radius * (startled ? 0.84f : 1.0f), style.eye_colour,
                  0.99f);
    }
    if (style.pupil_size > 0) {
        // The pupil does not grow with `size`, so it looks smaller in a widened eye, and fright
        // narrows it further to less than half.
        const float narrowed = !startled ? 1.0f : style.has_iris ? 0.44f : 0.46f;
        fill_disc(eye.target, eye.centre + look * (style.has_iris ? 1.1f : 1.0f), style.pupil_size * scale * narrowed,
                  {0.05f, 0.05f, 0.07f}, 0.99f);
    }
    // The highlights go over the pupil, with a least size tied to the scale so that they survive
    // in tiny eyes.
    fill_disc(eye.target, eye.at(-0.27f, -0.27f) + look * 0.35f, std::max(0.72f * scale, 0.31f * eye.radius), white,
              0.98f);
    fill_disc(eye.target, eye.at(0.27f, 0.27f) + look * 0.35f, std::max(0.42f * scale, 0.16f * eye.radius), white,
              0.92f);
    if (startled) {
        draw_arc_stroke(eye.target, eye.at(line_x, -1.18f), 0.64f * eye.radius, 0.32f * eye.radius,
                        std::max(0.85f * scale, 0.72f), style.line_colour, 0.78f);
    }
}

}  // namespace

void draw_expression_eye(const PixelBuffer& target, Vec2 centre, const EyeStyle& style, const Pet& pet, Mood face,
                         bool wide, float facing, float tilt, float scale) {
    Eye eye{target, style, centre, style.eye_size * scale, effective_tilt(tilt), scale};
    const float line_width = std::max(1.2f * scale, 0.36f * eye.radius);
    // Limiting the gaze bounds the shift below to 0.18 radii sideways and 0.16 up or down, however
    // far away the looked-at point is.
    const Vec2 gaze{clamp_to(pet.look.x, -1.0f, 1.0f), clamp_to(pet.look.y, -1.0f, 1.0f)};
    switch (face) {
        case Mood::Content:
        case Mood::Asleep:
        case Mood::Chewing:
        case Mood::Yawning:
            draw_closed_eye(eye, face);
            return;
        case Mood::Laughing:
            draw_laughing_eye(eye, facing, line_width);
            return;
        case Mood::InLove:
            draw_heart_eye(eye);
            return;
        case Mood::Dizzy:
            draw_spiral_eye(target, centre, eye.radius, style, pet.anim_clock, facing, scale);
            return;
        case Mood::Cheeky:
            draw_squeezed_eye(eye, facing, line_width);
            return;
        default:
            break;
    }
    // Blinking is checked after the switch, so faces that have returned there ignore it. A
    // startled eye stays open even while a blink is running.
    if (pet.blink_left > 0 && face != Mood::Startled) {
        draw_eye(target, centre, style, EyeType::Open, 1, {}, 0, 1, 1, scale);
        return;
    }

    const float size = open_eye_size(face, wide, pet.facing * facing > 0);
    // The radius has to grow before the look is taken from it. `line_width` was set earlier and
    // keeps to the plain radius, so strokes do not thicken with a widened eye.
    eye.radius *= size;
    const Vec2 look{0.18f * eye.radius * gaze.x, 0.16f * eye.radius * gaze.y};
    if (face == Mood::Drowsy || face == Mood::Grumpy) {
        // The cast carries the number of the mood over to EyeType, so the shapes of these two
        // moods depend on how both enums are numbered.
        fill_eye_shape(target, centre, eye.radius, style, look, static_cast<EyeType>(face), facing, line_width, scale);
        return;
    }
    draw_open_eye(eye, face == Mood::Startled, size, look, -0.1f * facing);
}

namespace {

// How far a mouth is open for a face, 0 = closed.
float mouth_opening(const Pet& pet, Mood face) {
    switch (face) {
        case Mood::Content:
            return pet.action == PetAction::Hop ? 0.85f : 0.0f;
        case Mood::Laughing:
            return 1.25f;
        case Mood::Dizzy:
            return 0.42f;
        case Mood::Chewing: {
            // The bite swings between 0 and 0.7, one round for each 1.57 of the clock. Openings up
            // to 0.05 count as closed, so the closed mouth is drawn in place of a sliver: a sine
            // of -0.9 gives 0.035 and thus 0.
            const float bite = 0.7f * (0.5f + 0.5f * std::sin(4.0f * pet.anim_clock));
            return bite > 0.05f ? bite : 0.0f;
        }
        case Mood::Yawning:
            return 1.7f;
        default:
            return 0;
    }
}

struct Mouth {
    const PixelBuffer& target;
    Vec2 back;   // its corner
    Vec2 front;  // the chin
    float facing;
    float size;
    Rgb line;
    float tilt;
    float scale;

    // Unlike Eye::at this takes px, applies the facing itself and gives an offset, not a place.
    Vec2 offset(float forward, float down) const { return turned({forward * facing, down}, tilt); }
};

void draw_gasp(const Mouth& mouth) {
    const float s = mouth.scale;
    // The limits keep the gasp readable on small heads and modest on large ones: at scale 1 a size
    // of 4 gives 1.44 across, while the height of 1.6 is cut to 1.56.
    const float rx = clamp_to(0.36f * mouth.size, 1.05f * s, 1.52f * s);
    const float ry = clamp_to(0.4f * mouth.size, 1.15f * s, 1.56f * s);
    const Vec2 centre = mouth.back + (mouth.front - mouth.back) * 0.58f + mouth.offset(0, -0.14f * mouth.size);
    fill_shaded_ellipse(mouth.target, centre, rx, ry, mouth.tilt, {{0.25f, 0.08f, 0.12f}, {0.13f, 0.04f, 0.07f}},
                        0.98f);
    // Reaches down to 0.64 of the dark ellipse's height, so the tongue stays within the mouth.
    fill_shaded_ellipse(mouth.target, centre + mouth.offset(0.04f * s, 0.34f * ry), 0.5f * rx, 0.3f * ry, mouth.tilt,
                        {{0.88f, 0.42f, 0.52f}, {0.704f, 0.336f, 0.416f}}, 0.82f);
}

void draw_open_mouth(const Mouth& mouth, float opening, bool laughing, bool licking) {
    const float s = mouth.scale;
    const float drop = mouth.size * opening;
    const Vec2 back = laughing ? mouth.back + mouth.offset(-0.9f * s, -0.55f * s) : mouth.back;
    // The chin stays put and only the jaw drops: size 4 with an opening of 0.55 gives a drop of
    // 2.2 and a jaw 1.65 px below the chin, drawn back a little.
    const Vec2 jaw = mouth.front + mouth.offset(-0.7f * s, 0.75f * drop);
    fill_triangle(mouth.target, back, mouth.front, jaw, cavity.light, 0.98f);
    if (laughing) {
        const Vec2 across = mouth.front - back;
        // Rounds out the triangle for a laugh; its width follows the line from corner to chin but
        // has a floor for short muzzles.
        fill_shaded_ellipse(mouth.target, back + (jaw - back) * 0.48f + mouth.offset(0, 0.25f * mouth.size - 0.3f * s),
                            std::max(0.44f * std::hypot(across.x, across.y), 1.5f * s), 0.33f * drop,
                            mouth.tilt + 0.1f * mouth.facing, cavity, 0.96f);
    }

    // The tongue grows with the opening and is placed as shares of the way to the jaw, so it sinks
    // as the jaw drops. It must follow the cavity, and the lip line must follow it.
    const float lump = std::max(0.65f * s, 0.34f * drop);
    const Vec2 lump_centre =
        back + Vec2{0.56f * (jaw.x - back.x), 0.62f * (jaw.y - back.y)} + mouth.offset(0, 0.25f * lump - 0.2f * s);
    fill_shaded_ellipse(mouth.target, lump_centre, 1.35f * lump, 0.82f * lump, mouth.tilt, tongue, 0.98f);

    const float lip = std::max(0.92f * s, 0.82f);
    draw_line(mouth.target, back, jaw, lip, mouth.line, 0.85f);
    if (laughing) {
        draw_line(mouth.target, back, back + mouth.offset(-1.2f * s, -1.1f * s), 0.85f * lip, mouth.line, 0.72f);
    }
    if (licking) {
        fill_shaded_ellipse(mouth.target, mouth.front + mouth.offset(0.4f * s, 0.62f * mouth.size), 1.2f * s, 1.5f * s,
                            mouth.tilt + 0.2f * mouth.facing, tongue, 0.98f);
    }
}

void draw_closed_mouth(const Mouth& mouth, Mood face) {
    const float s = mouth.scale;
    // Height of the mouth's end in unit px, negative upwards: -1.35 is a smile and 1.05 a frown.
    // Faces not named below keep the slight, faint upturn.
    float corner = -0.6f;
    float alpha = 0.34f;
    switch (face) {
        case Mood::Content:
        case Mood::InLove:
        case Mood::Cheeky:
            corner = -1.35f;
            alpha = 0.62f;
            break;
        case Mood::Drowsy:
        case Mood::Asleep:
            corner = -0.3f;
            break;
        case Mood::Grumpy:
            corner = 1.05f;
            alpha = 0.62f;
            break;
        default:
            break;
    }

    const Vec2 across = mouth.front - mouth.back;
    // The tongue is painted before the mouth line, which then crosses it and makes it seem to come
    // out from between the lips.
    if (face == Mood::Cheeky) {
        const Vec2 tip = mouth.back + across * 0.66f + mouth.offset(0, std::max(0.95f * s, 0.38f * mouth.size));
        fill_shaded_ellipse(mouth.target, tip, std::max(1.28f * s, 1.2f), std::max(1.58f * s, 1.4f),
                            mouth.tilt + 0.16f * mouth.facing, {tongue.light, scaled(tongue.light, 0.82f)}, 0.98f);
        fill_disc(mouth.target, tip + mouth.offset(-0.18f * s, -0.35f * s), std::max(0.45f * s, 0.42f),
                  {1.0f, 0.84f, 0.88f}, 0.65f);
    }
    const float width = std::max(0.8f * s, 0.65f);
    const Vec2 start = mouth.back + across * 0.2f;
    draw_line(mouth.target, start, mouth.back + across * 0.76f, width, mouth.line, alpha);
    // Starts at the same point as the line before it, a fifth of the way in from the corner, and
    // bends the mouth there.
    draw_line(mouth.target, start, start + mouth.offset(-1.25f * s, corner * s), width, mouth.line, 1.05f * alpha);
}

}  // namespace

void draw_pet_mouth_area(const PixelBuffer& target, Vec2 back, Vec2 front, float facing, float size, const Pet& pet,
                         Mood face, Rgb line, bool open, float tilt, float scale) {
    const Mouth mouth{target, back, front, facing, size, line, effective_tilt(tilt), scale};
    const PoseOverlay& overlay = pet.active_overlay();
    const bool reaching = overlay.kind == PoseOverlayKind::ReachUp;
    // A gasp gives way to a mouth held open or reaching. Returning early loses no tongue, since
    // that is drawn only while reaching.
    if (face == Mood::Startled && !open && !reaching) {
        draw_gasp(mouth);
        return;
    }
    // Reaching outranks `open`, which outranks the mood. An overlay at 0 opens the mouth by 0.9
    // and at 1 by 1.35.
    const float opening = reaching ? 0.9f + 0.45f * overlay.a : open ? 0.55f : mouth_opening(pet, face);
    if (opening > 0) {
        draw_open_mouth(mouth, opening, face == Mood::Laughing && !reaching,
                        face == Mood::Dizzy || (open && !reaching));
    } else {
        draw_closed_mouth(mouth, face);
    }
    // Called for every face that gets here because it checks for reaching itself; being last, it
    // lies over the lip.
    draw_tongue_out(target, front, facing, size, pet, tongue.light, scale);
}

void draw_tongue_out(const PixelBuffer& target, Vec2 root, float facing, float size, const Pet& pet, Rgb colour,
                     float scale) {
    const PoseOverlay& overlay = pet.active_overlay();
    if (overlay.kind != PoseOverlayKind::ReachUp) return;
    // The floor keeps the tongue well out from the very start of the pose. At scale 1 its tip lies
    // 3.11 px ahead at 0.15 and 6 px ahead at full reach.
    const float reach = clamp_to(overlay.a, 0.15f, 1.0f);
    const Vec2 start = root + Vec2{0.2f * facing * scale, 0.25f * size};
    const Vec2 tip = root + Vec2{(3.4f * reach + 2.6f) * facing * scale, -(0.65f * reach + 0.45f) * size};
    // Pushed below the straight line from start to tip, so the tongue bends. Both capsules have
    // the radius 1.35 here, which lets them join without a step.
    const Vec2 middle = (start + tip) * 0.5f + Vec2{0.6f * facing, 0.6f} * scale;
    const ShadeColors colours{colour, scaled(colour, 0.85f)};
    fill_shaded_capsule(target, start, 1.45f * scale, middle, 1.35f * scale, colours, 0.99f);
    fill_shaded_capsule(target, middle, 1.35f * scale, tip, 1.15f * scale, colours, 0.99f);
    fill_disc(target, tip - Vec2{0, 0.2f * scale}, 0.55f * scale, {1.0f, 0.86f, 0.9f}, 0.8f);
}
