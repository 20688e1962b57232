#pragma once

#include "renderer/fox_and_visitors/part_frame.h"
#include "world/visitors/yeti.h"

#include <algorithm>

// An arm from the shoulder, or a leg from the hip.
struct YetiLimb {
    Vec2 root;
    Vec2 middle;
    Vec2 end;

    YetiLimb mirrored() const { return {{-root.x, root.y}, {-middle.x, middle.y}, {-end.x, end.y}}; }
};

// The frost yeti while he is painted into his sprite. All is figure units from the ground point, x where he faces.
struct YetiFigure {
    const Yeti& yeti;
    const YetiPose& pose;
    PartFrame frame;

    Vec2 at(YetiJoint joint) const { return {pose.joints[joint].x * frame.facing, pose.joints[joint].y}; }
    YetiLimb limb(YetiJoint root) const {
        return {at(root), at(static_cast<YetiJoint>(root + 1)), at(static_cast<YetiJoint>(root + 2))};
    }

    // An angle of the pose as the frame counts it.
    float turn(float angle) const { return angle * frame.facing; }
    bool lies() const { return pose.stance == YetiStance::Lying; }
    bool on_back() const { return pose.stance == YetiStance::OnBack; }
    bool from_front() const { return on_back() && pose.stance_weight > 0.35f; }
};

// A width that stays visible on a tiny yeti: at least so many px.
inline float visible(const PartFrame& frame, float width, float least) {
    return std::max(width, least / frame.scale);
}

// Fur.

inline constexpr ShadeColors yeti_fur{{0.97f, 0.99f, 1}, {0.71f, 0.83f, 0.95f}};
inline constexpr Rgb contact_blue{0.38f, 0.54f, 0.76f};

// Lit across its width, from above and ahead.
void fill_lit_capsule(const PartFrame& frame, Vec2 from, float from_radius, Vec2 to, float to_radius,
                      ShadeColors colours);

// A soft band along the outline of a capsule, cast on the fur that is already there.
struct ContactShadow {
    Vec2 from;
    float from_radius;
    Vec2 to;
    float to_radius;
    float fade_in;  // part of the way on which it grows
    float band;
    float least_band;  // px
    Rgb colour;
    float alpha;
};
void fill_contact_shadow(const PartFrame& frame, const ContactShadow& shadow);

// Limbs. Those behind the trunk are darker and cast no shadow.

struct YetiHand {
    bool grips = false;
    float reach = 0;  // turned forward and down, 0..1
};
void draw_yeti_arm(const PartFrame& frame, const YetiLimb& arm, bool in_front, YetiHand hand);
void draw_yeti_leg(const YetiFigure& figure, YetiJoint hip, float foot_tilt, bool in_front);

// Scarf.

inline constexpr ShadeColors scarf_red{{0.88f, 0.22f, 0.26f}, {0.58f, 0.11f, 0.15f}};
inline constexpr ShadeColors scarf_cream{{0.98f, 0.95f, 0.87f}, {0.82f, 0.77f, 0.68f}};
inline constexpr Rgb scarf_rib{0.98f, 0.72f, 0.68f};

// Round the neck, which is the origin of `neck`.
void draw_yeti_scarf_knot(const PartFrame& neck);
void draw_streaming_scarf(const YetiFigure& figure);
void draw_lying_scarf(const YetiFigure& figure);

void draw_yeti_head(const YetiFigure& figure);
void paint_yeti(const YetiFigure& figure);
