/*
 * Paints the fox bouncing, rolling, digging or sitting up after a dig. The state picks the pose,
 * and within a dig the state clock parts the digging from the sitting up. A short-lived painter
 * holds the fox, its feet and its facing, and the poses only read them. Shadow comes first, then
 * the body, then the head with a face picked by the same state and clock, so that body and face
 * change together.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "renderer/rig_renderer/fox_parts.h"
#include "world/poses/fox_pose.h"

#include <algorithm>
#include <cmath>

namespace {

// Paints from the feet, `ahead` where the fox faces.
struct PlayingFox {
    // Both are borrowed, so a painter must not outlive the call that made it.
    const LogicalBrush& brush;
    const Fox& fox;
    Vec2 feet;
    float f;

    // `lower` grows downwards, so parts above the feet have negative values.
    Vec2 at(float ahead, float lower) const { return feet + Vec2{ahead * f, lower}; }

    FoxLeg leg(Vec2 joint, Vec2 paw, bool far) const { return {.joint = joint, .paw = paw, .facing = f, .far = far}; }

    void bounce() const {
        // The absolute value gives two hops for each full turn of the leg phase, from 0 up to 6
        // px.
        const float up = 6.0f * std::fabs(std::sin(fox.leg_phase));
        // The paws rise by only 0.6 of the hop. At its top the body is 6 px higher and the paws
        // 3.6, at -5, so the legs stretch by 2.4.
        const float paws = -1.4f - 0.6f * up;
        draw_fox_tail(brush, {.root = at(-10, -14.0f - up),
                              .facing = f,
                              .angle = 0.55f,
                              .phase = 1.5f * fox.leg_phase,
                              .sway = 0.38f,
                              .curl = 0.25f});
        draw_fox_front_leg(brush, leg(at(7, -15.0f - up), at(9, paws), true));
        // Painted between the two legs: the body covers the top of the far one and lies under the
        // near one.
        brush.capsule(at(-8, -14.0f - up), 7.5f, at(8, -19.0f - up), 7.8f, fox_fur);
        draw_fox_front_leg(brush, leg(at(-6, -13.0f - up), at(-8, paws), false));
    }

    void roll() const {
        const float wave = 6.0f * std::sin(fox.leg_phase);
        draw_fox_tail(
            brush,
            {.root = at(12, -6), .facing = -f, .angle = 0.25f, .phase = fox.leg_phase, .sway = 0.32f, .curl = 0.12f});
        brush.ellipse(at(0, -7.5f), 16, 7.2f, 0, fox_fur);
        brush.ellipse(at(0, -10), 11, 5.2f, 0, fox_cream, 0.98f);
        draw_fox_front_leg(brush, leg(at(-7, -8), at(-13, -16) + Vec2{wave, 0}, true));
        draw_fox_front_leg(brush, leg(at(7, -8), at(13, -16) - Vec2{wave, 0}, false));
    }

    void dig() const {
        // Until this moment the fox stands level with its paws at rest.
        const bool digs = fox.state_clock >= fox_digs_from;
        const auto scraping_paw = [&](float x, float phase) {
            // Counted from the start of the digging, so the far paw begins at a sine of 0 and does
            // not jump.
            const float turn = 20.0f * (fox.state_clock - fox_digs_from) + phase;
            // Reach runs from -1.1 to 5.5. Only the positive part lifts the paw: at a sine of 1 it
            // is 2.2 px ahead and at -7, at the lowest it slides back 0.44 px and stays at -1.5.
            const float reach = digs ? 5.5f * std::max(std::sin(turn), -0.2f) : 0.0f;
            return at(x + 0.4f * reach, -1.5f - std::max(reach, 0.0f));
        };
        // Digging raises the hip by 4 px and lowers the shoulder by 2.5, which tips the body nose
        // down.
        const Vec2 hip = at(-8.5f, digs ? -23.5f : -19.5f);
        const Vec2 shoulder = at(7.8f, digs ? -12.5f : -15.0f);
        draw_fox_tail(brush, {.root = hip,
                              .facing = f,
                              .angle = 0.65f,
                              .phase = (digs ? 2.8f : 1.2f) * fox.body_phase,
                              .sway = digs ? 0.34f : 0.18f,
                              .curl = 0.18f});
        draw_fox_hind_leg(brush, leg(hip, at(-9.4f, -1.5f), true));
        draw_fox_front_leg(brush, leg(shoulder, scraping_paw(9.6f, 0), true));
        brush.capsule(hip, 8.6f, shoulder, 8, fox_fur);
        brush.ellipse(shoulder + Vec2{2.5f * f, 1.5f}, 6.2f, 6, 0.3f * f, fox_cream);
        draw_fox_hind_leg(brush, leg(hip + Vec2{1.5f * f, 0}, at(-5.8f, -1.5f), false));
        // A phase of pi puts this paw half a turn behind the far one, so they scrape by turns.
        draw_fox_front_leg(brush, leg(shoulder + Vec2{0, 1}, scraping_paw(8.2f, pi), false));
    }

    void sit_up() const {
        // The one measure of the stretch: it lifts and draws in the shoulder, raises the haunch
        // and slims the body together. At 0 the shoulder is at 6.5 ahead and -23, at 1 at 3.9 and
        // -36.5, breath aside.
        const float taller = fox_sitting_wobble(fox);
        const float breath = std::sin(1.5f * fox.body_phase);
        const Vec2 shoulder = at(6.5f - 2.6f * taller, -23.0f - 0.65f * breath - 13.5f * taller);
        const float haunch = -11.5f - 2.5f * taller;
        draw_fox_tail(brush, {.root = at(-8.5f, -6),
                              .facing = f,
                              .angle = 0.38f,
                              .phase = 2.2f * fox.body_phase,
                              .sway = 0.28f,
                              .curl = 0.15f});
        // The lower limits keep the body from growing too thin. At a stretch of 1 the width would
        // be 6.09 and is held at 6.8.
        brush.ellipse(at(-4, haunch), std::max(10.5f * (1.0f - 0.42f * taller), 6.8f),
                      std::max(10.8f * (1.0f + 0.35f * taller), 7.2f), 0, fox_fur);
        brush.capsule(at(-3.5f, haunch), 9.6f, shoulder, std::max(8.2f * (1.0f - 0.45f * taller), 5.5f), fox_fur);
        brush.ellipse(shoulder + Vec2{2.8f * f, 2}, std::max(6.8f * (1.0f - 0.42f * taller), 4.5f),
                      std::max(9.0f * (1.0f + 0.4f * taller), 6.0f), -0.25f * f, fox_cream);
        draw_fox_hind_leg(brush, leg(at(-3, -10.5f - 2.0f * taller), at(1.5f, -1.4f), false));
        draw_fox_front_leg(brush, leg(shoulder + Vec2{1.5f * f, 2}, at(9.5f, -1.4f), true));
        draw_fox_front_leg(brush, leg(shoulder + Vec2{-1.5f * f, 2.5f}, at(5, -1.4f), false));
    }
};

FoxFace face_at_play(const Fox& fox) {
    const bool snowy = fox.rest_lock > 0;
    const bool blink = fox.blink > 0;
    switch (fox.state) {
        case FoxState::Curl:
            return {.ear_lift = 0.22f, .blush = 1, .snowy_nose = snowy};
        case FoxState::CurlTight:
            return {.ear_lift = 0.22f, .blush = 1, .eyes_closed = true, .happy_eyes = true, .snowy_nose = snowy};
        case FoxState::RollOnBack:
            return {.ear_lift = 0.15f, .blush = 1.2f, .eyes_closed = true, .happy_eyes = true, .snowy_nose = snowy};
        default:
            // The limit is the one at which the body leaves dig(). Before it the nose shows no
            // snow even if the rest lock is set; after it the ears drop and the blush deepens.
            if (fox.state_clock < fox_digs_until) return {.ear_lift = 0.12f, .blush = 0.85f, .blink = blink};
            return {.ear_lift = -0.06f, .blush = 1.25f, .blink = blink, .snowy_nose = snowy};
    }
}

}  // namespace

void draw_fox_at_play(const LogicalBrush& brush, const Fox& fox, const FoxHeadFrame& head, float ground_y) {
    const PlayingFox painter{brush, fox, {fox.x, fox.feet_y(ground_y)}, fox.facing};
    const bool digs = fox.state == FoxState::Dig;
    const bool rolls = fox.state == FoxState::RollOnBack;
    // The second length is the height of the feet above the ground, held at 0 when they are at or
    // below it.
    brush.ground_shadow(painter.feet, digs ? 21.0f : rolls ? 22.0f : 19.0f, std::max(ground_y - painter.feet.y, 0.0f));
    if (rolls) {
        painter.roll();
    } else if (!digs) {
        // Any state but Dig and RollOnBack ends here, whatever its clock says.
        painter.bounce();
    } else if (fox.state_clock < fox_digs_until) {
        painter.dig();
    } else {
        painter.sit_up();
    }
    draw_fox_head(brush, head, face_at_play(fox));
}
