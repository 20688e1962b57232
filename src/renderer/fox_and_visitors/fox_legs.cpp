/*
 * Paints one leg per call as tapering capsules from joint to paw. Just the joint and the paw are
 * given; knee and ankle are blended from fixed fractions between them, so the length of the limb
 * is not preserved. Front and hind legs bend by their own rules and share tinted() and
 * draw_sock().
 */
#include "base/num.h"
#include "base/vectors.h"
#include "renderer/companions/colours.h"
#include "renderer/fox_and_visitors/fox_parts.h"

#include <algorithm>

namespace {

constexpr ShadeColors front_fur{{0.86f, 0.36f, 0.11f}, {0.62f, 0.21f, 0.06f}};
constexpr ShadeColors hind_fur{{0.88f, 0.39f, 0.12f}, {0.60f, 0.20f, 0.06f}};

constexpr float far_tint = 0.78f;

ShadeColors tinted(ShadeColors colours, const FoxLeg& leg) {
    return leg.far ? dimmed(colours, far_tint) : colours;
}

// The dark lower leg with its paw.
void draw_sock(const UnitBrush& brush, const FoxLeg& leg, Vec2 ankle, float ankle_radius, float paw_radius,
               Vec2 paw_offset, float paw_length) {
    const ShadeColors colours = tinted(fox_paws, leg);
    const float alpha = 0.99f * leg.alpha;
    brush.capsule(ankle, ankle_radius, leg.paw, paw_radius, colours, alpha);
    brush.ellipse(leg.paw + Vec2{paw_offset.x * leg.facing, paw_offset.y}, paw_length, 1.8f, leg.paw_angle, colours,
                  alpha);
}

}  // namespace

void draw_fox_front_leg(const UnitBrush& brush, const FoxLeg& leg, const FrontLegBend& bend) {
    if (leg.alpha <= 0.02f) return;
    const Vec2 joint = leg.joint;
    const Vec2 paw = leg.paw;
    const float f = leg.facing;
    // The blends below start from the previous result, so a later one at 1 overrides those before
    // it. With the joint at (0, 0), the paw at (0, 20) and f 1 this knee is (-2.2, 10.4).
    Vec2 knee{0.52f * joint.x + 0.48f * paw.x - 2.2f * f, 0.48f * joint.y + 0.52f * paw.y};
    knee = mix(knee, mix(joint, paw, 0.5f) - Vec2{0.35f * f, 0}, bend.straighten);
    // A lifted leg brings the knee almost level with the paw, but max keeps the target from rising
    // above the joint.
    knee = mix(knee, {0.36f * joint.x + 0.64f * paw.x - 2.2f * f, std::max(joint.y, paw.y - 1.1f)}, bend.lift);
    // A folded knee goes behind the joint and at least 4.4 above the paw.
    knee = mix(knee, {joint.x - 5.0f * f, std::min(paw.y - 4.4f, joint.y + 7.8f)}, bend.fold);
    const Vec2 folded{knee.x + 0.7f * (paw.x - knee.x) + 0.6f * f, knee.y + 0.68f * (paw.y - knee.y)};
    const Vec2 ankle = mix(mix(knee, paw, 0.54f), folded, bend.fold);

    const ShadeColors fur = tinted(front_fur, leg);
    brush.capsule(joint, 3.1f, knee, 2.3f, fur, 0.99f * leg.alpha);
    brush.capsule(knee, 2.3f, ankle, 1.95f, fur, 0.99f * leg.alpha);
    draw_sock(brush, leg, ankle, 1.92f, 1.8f, {1.3f, -0.5f}, 2.8f);
}

void draw_fox_hind_leg(const UnitBrush& brush, const FoxLeg& leg, const HindLegBend& bend) {
    if (leg.alpha <= 0.02f) return;
    const Vec2 joint = leg.joint;
    const Vec2 paw = leg.paw;
    const float f = leg.facing;
    const ShadeColors fur = tinted(hind_fur, leg);
    const float alpha = 0.99f * leg.alpha;
    constexpr Vec2 paw_offset{1.4f, -0.5f};
    Vec2 knee{0.45f * joint.x + 0.55f * paw.x - (4.5f - 1.7f * bend.crouch) * f,
              0.46f * joint.y + 0.54f * paw.y + 0.5f};

    if (bend.sit <= 0.02f) {
        // 0 with the paw 4 or more behind the joint, 0.5 straight below, 1 from 4 ahead; crouching
        // reduces it. A long enough leg then gets a thigh in two pieces.
        const float thigh = clamp_to((4.0f + (paw.x - joint.x) * f) / 8.0f, 0.0f, 1.0f) * (1.0f - bend.crouch);
        if (thigh > 0.15f && paw.y - joint.y > 13.0f) {
            const Vec2 middle{joint.x + 1.4f * f * thigh, joint.y + 0.28f * (paw.y - joint.y)};
            brush.capsule(joint, 4.3f, middle, 3.35f, fur, alpha);
            brush.capsule(middle, 3.35f, knee, 2.45f, fur, alpha);
        } else {
            brush.capsule(joint, 4.2f, knee, 2.45f, fur, alpha);
        }
        const Vec2 ankle = mix(knee, paw, 0.36f);
        brush.capsule(knee, 2.35f, ankle, 1.98f, fur, alpha);
        draw_sock(brush, leg, ankle, 1.95f, 1.82f, paw_offset, 2.9f);
        return;
    }

    // The haunch sinks 5.2 but stays at least 4.2 above the paw, and the knee target at least 2
    // below the haunch. With the joint at y 0 and the paw at 8 they lie at 3.8 and 5.8.
    const float haunch_y = std::min(paw.y - 4.2f, joint.y + 5.2f);
    knee = mix(knee, {0.55f * joint.x + 0.45f * paw.x - 6.4f * f, std::max(paw.y - 2.6f, haunch_y + 2.0f)}, bend.sit);
    if (bend.sit <= 0.25f) {
        brush.capsule(joint, 4.1f, knee, 2.4f, fur, alpha);
    } else {
        const Vec2 haunch{joint.x + 3.4f * f, haunch_y};
        brush.capsule(joint, 3.9f, haunch, 2.75f, fur, alpha);
        brush.capsule(haunch, 2.75f, knee, 2.15f, fur, alpha);
    }
    const Vec2 ankle = mix(knee, paw, 0.32f);
    brush.capsule(knee, 2.15f, ankle, 1.92f, fur, alpha);
    draw_sock(brush, leg, ankle, 1.9f, 1.8f, paw_offset, 2.9f);
}
