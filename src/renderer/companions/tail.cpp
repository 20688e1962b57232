/*
 * Draws a pet's tail in one call, from the pose alone and without keeping anything between frames.
 * draw_pet_tail collects the inputs in a Tail, finds the root, lays the curve on which a resting
 * tail lies and then picks a painter by tail type. The long tails turn a table of links into
 * joints, with held_joints for a tail in the air or at rest and lying_joints for a pet on its
 * back, and paint them as capsules or as one smooth band. Puffs and stubs are only a few ellipses
 * at the root. Y grows downwards, so staying above the ground means a smaller y.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/lines.h"
#include "renderer/companions/appendages.h"
#include "renderer/companions/colours.h"
#include "renderer/companions/fills.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// One piece of a tail. Lengths are multiplied by the scale, radii by the scale and the tail's
// thickness.
struct Link {
    float length = 0;
    float from_radius = 0;
    float to_radius = 0;
    float blend = 0;  // 0 has the first pair of colours, 1 the second
};

// It swells to 7.2 in the middle, and the last two links take the white colours. The radius steps
// from 7.0 to 6.6 where the white begins.
constexpr std::array<Link, 5> bushy_links{{
    {5.0f, 4.0f, 5.8f, 0},
    {6.0f, 5.8f, 7.2f, 0},
    {6.2f, 7.2f, 7.0f, 0},
    {5.6f, 6.6f, 4.8f, 1},
    {4.8f, 4.6f, 1.9f, 1},
}};
constexpr std::array<Link, 5> curled_fur_links{{
    {4.0f, 2.9f, 3.3f, 0},
    {4.0f, 3.3f, 3.4f, 0},
    {3.8f, 3.4f, 3.0f, 0},
    {3.4f, 3.0f, 2.4f, 0},
    {2.6f, 2.4f, 1.5f, 0},
}};
// The inside of the roll, thinner than the fur. All five links measure 16.8, while the four fur
// links drawn over them measure 15.2, so the cream reaches further.
constexpr std::array<Link, 5> curled_cream_links{{
    {3.8f, 2.5f, 2.9f, 0},
    {3.8f, 2.9f, 3.0f, 0},
    {3.6f, 3.0f, 2.7f, 0},
    {3.2f, 2.7f, 2.1f, 0},
    {2.4f, 2.1f, 1.4f, 0},
}};
constexpr std::array<Link, 4> dragon_links{{
    {5.0f, 4.2f, 3.2f, 0},
    {4.8f, 3.2f, 2.3f, 0},
    {4.4f, 2.3f, 1.6f, 0},
    {3.8f, 1.6f, 1.1f, 0},
}};
// Each link starts with the radius at which the previous one ended, as the smooth band reads only
// the joints' radii.
constexpr std::array<Link, 5> slender_links{{
    {4.0f, 2.3f, 1.98f, 0},
    {4.0f, 1.98f, 1.68f, 0},
    {3.9f, 1.68f, 1.38f, 0},
    {3.7f, 1.38f, 1.1f, 0},
    {3.3f, 1.1f, 0.84f, 0},
}};

constexpr ShadeColors white_tip{{1, 1, 1}, {0.9f, 0.92f, 0.96f}};
constexpr ShadeColors puff_colours{{1, 1, 1}, {0.87f, 0.88f, 0.92f}};

// A quadratic Bézier curve. At t = 0.5 the point is a quarter from, half control and a quarter to,
// so the curve bends towards the control without touching it.
Vec2 on_curve(Vec2 from, Vec2 control, Vec2 to, float t) {
    return mix(mix(from, control, t), mix(control, to, t), t);
}

// The joints of a tail from its root on, with their radii.
struct Joints {
    // Six places hold the root and the ends of five links, the longest tables here. A longer table
    // needs bigger arrays.
    std::array<Vec2, 6> points{};
    std::array<float, 6> radii{};
    size_t count = 0;

    void add(Vec2 point, float radius) {
        points[count] = point;
        radii[count++] = radius;
    }

    Vec2 tip() const { return points[count - 1]; }
    // Needs at least two joints, the root and one link's end, as count is unsigned.
    Vec2 before_tip() const { return points[count - 2]; }
};

// A curve through all joints.
Band smooth_band(const Joints& joints) {
    constexpr size_t pieces = Band::capacity - 1;
    const size_t last = joints.count - 1;
    Band band;
    for (size_t i = 0; i <= pieces; ++i) {
        band.way[i] = static_cast<float>(i) / static_cast<float>(pieces);
        const float place = band.way[i] * static_cast<float>(last);
        // At the very end place equals last; the limit keeps the last segment and lets t become 1,
        // so from + 1 stays a valid joint. With six joints that is segment 4.
        const size_t from = std::min(to_whole<size_t>(place), last - 1);
        const float t = place - static_cast<float>(from);
        // The first and last joints stand in for the neighbours they lack.
        const Vec2 p0 = joints.points[from > 0 ? from - 1 : 0];
        const Vec2 p1 = joints.points[from];
        const Vec2 p2 = joints.points[from + 1];
        const Vec2 p3 = joints.points[std::min(from + 2, last)];
        // A Catmull-Rom spline: t = 0 gives exactly p1 and t = 1 exactly p2, so neighbouring
        // segments meet at the joints without a kink.
        const Vec2 point = (p1 * 2.0f + (p2 - p0) * t + (p0 * 2.0f - p1 * 5.0f + p2 * 4.0f - p3) * (t * t) +
                            (p1 * 3.0f - p0 - p2 * 3.0f + p3) * (t * t * t)) *
                           0.5f;
        band.add(point, joints.radii[from] + (joints.radii[from + 1] - joints.radii[from]) * t);
    }
    return band;
}

// A tail with what all kinds of them need.
struct Tail {
    // The references are only borrowed from draw_pet_tail's arguments, so a Tail must not outlive
    // that call.
    const PixelBuffer& target;
    const PetAppearance& look;
    const PetPose& pose;
    const Pet& pet;
    float facing;
    float ground_y;
    float scale;
    float thickness;
    float size;    // of the body at its root
    float seated;  // sitting or lying
    bool on_back;
    // Root, control and end are scaled pixel positions, unlike size. They start at zero and are
    // filled in by tail_root and lay_curve.
    Vec2 root;
    Vec2 control;  // of the curve that it rests on
    Vec2 end;

    // Some poses say how the tail is held, in the others it has a way of its own.
    bool posed() const {
        // For these kinds the long straight tails take tail_lift and tail_curl directly as angle
        // and bend, except that the dragon keeps its own hold while dangling.
        return pose.kind == PetPoseKind::Zooming || pose.kind == PetPoseKind::Digging ||
               pose.kind == PetPoseKind::Dangling || pose.kind == PetPoseKind::Climb ||
               pose.kind == PetPoseKind::Tumble;
    }

    Vec2 step(float angle, float length) const {
        // Facing mirrors only x, so one table of angles serves both directions. Angle 0 goes
        // backwards and pi / 2 straight up.
        return Vec2{-facing * std::cos(angle), -std::sin(angle)} * (length * scale);
    }
};

// How a tail is held: angle 0 is backwards, more is upwards. A wave runs through it to the tip.
struct Hold {
    float angle = 0;
    float bend = 0;  // turn from the root to the tip
    float bow = 0;   // sag in between
    // Radians, multiplied by wave_at, which swings up to 1.25 at the last link.
    float wave = 0;
    float rest = 0;  // 0..1, laid along the curve
};

Vec2 tail_root(const Tail& tail) {
    const PetPose& pose = tail.pose;
    const float f = tail.facing;
    const float size = tail.size * tail.scale;
    // Tumbling comes first, so this root is not held above the ground even if the pet is on its
    // back.
    if (pose.kind == PetPoseKind::Tumble) return pose.hip + Vec2{-0.85f * f * size, 0.15f * size};
    if (tail.on_back) {
        return above(pose.hip + Vec2{-0.7f * f * size, 0.42f * size}, tail.ground_y - 2.2f * tail.scale);
    }
    // With the head tilted, the root follows the line from hip to chest. The second vector is
    // square to that line, and the facing makes it point up for a level body in both directions.
    if (std::fabs(pose.head_angle) > 0.1f) {
        const Vec2 along = unit(pose.chest - pose.hip);
        return pose.hip - along * (0.45f * size) + Vec2{along.y, -along.x} * (0.45f * size * f);
    }
    // Between standing and seated the root slides from just above the hip to just above the
    // ground, and further back: 0.65 of the size standing, 0.765 half seated, 0.88 seated.
    const float standing_y = pose.hip.y - 0.2f * size;
    const float seated_y = tail.ground_y - 0.36f * size;
    return {pose.hip.x - (0.23f * tail.seated + 0.65f) * f * size, standing_y + (seated_y - standing_y) * tail.seated};
}

// Asleep the tail lies round the body to the face, else on the ground along the body.
void lay_curve(Tail& tail) {
    const PetPose& pose = tail.pose;
    const float s = tail.scale;
    const float f = tail.facing;
    if (pose.curl > 0.4f) {
        // A thin one would cross the face: it ends under the chin.
        const bool thin = tail.look.tail_type == TailType::Slender || tail.look.tail_type == TailType::Dragon;
        const Vec2 to_tip =
            thin ? Vec2{0.1f * tail.look.head_rx, 0.82f * tail.look.head_ry}
                 : Vec2{0.48f * tail.look.muzzle_length + 0.45f * tail.look.head_rx, 0.14f * tail.look.head_ry};
        tail.end = pose.head + Vec2{to_tip.x * f, to_tip.y} * s;
        // The control is slightly past halfway to the face and close to the ground, which makes
        // the curve sag round the front of the body.
        tail.control = {tail.root.x + 0.56f * (tail.end.x - tail.root.x) + 2.5f * f * s, tail.ground_y - 0.6f * s};
        return;
    }
    const float wave = std::sin(pose.tail_phase);
    // The wag is capped and fades as the pet curls up. A tail_wag of 0.2 gives 1.1 units, while
    // 0.3 would give 1.65 and is held at 1.3.
    const float swing = (1.0f - pose.curl) * std::min(5.5f * pose.tail_wag, 1.3f) * wave * s;
    tail.end = above({pose.chest.x + (0.4f * swing + 5.6f * s) * f, tail.ground_y - 3.8f * s + swing},
                     tail.ground_y - 1.5f * s);
    tail.control = {tail.root.x + 0.44f * (tail.end.x - tail.root.x), tail.ground_y - 0.4f * s};
}

// It runs to the tip and grows on the way.
float wave_at(const Tail& tail, size_t link, size_t links) {
    const auto n = static_cast<float>(link);
    // Each link lags 0.7 radians behind the one before. With five links the strength is 0.35 at
    // the first, 0.8 at the middle and 1.25 at the last. Needs two links or more, as it divides by
    // links - 1.
    return std::sin(tail.pose.tail_phase - 0.7f * n) * (0.35f + 0.9f * n / static_cast<float>(links - 1));
}

// Walks from the root link by link and blends each joint with its place on the resting curve. The
// links must be the table that is later given to draw_links.
Joints held_joints(const Tail& tail, Vec2 root, std::span<const Link> links, const Hold& hold) {
    const float k = tail.thickness * tail.scale;
    Joints joints;
    joints.add(root, links[0].from_radius * k);
    Vec2 walked = root;
    for (size_t i = 0; i < links.size(); ++i) {
        const float way = static_cast<float>(i) / static_cast<float>(links.size() - 1);
        const float radius = links[i].to_radius * k;
        // The bow is zero at both ends and full in the middle. Angle 0.54, bend 0.68 and bow 0.22
        // give 0.54 + 0.34 - 0.22 = 0.66 halfway, before the wave.
        const float angle =
            hold.angle + hold.bend * way - hold.bow * std::sin(pi * way) + hold.wave * wave_at(tail, i, links.size());
        // The walk goes on from the raised point, so a tail that meets the ground runs along it.
        // It stays free of the blend below, else rest would be applied again at each link.
        walked = above(walked + tail.step(angle, links[i].length), tail.ground_y - 0.55f * radius);
        // Counts from 1, so the last joint reaches the end of the curve when rest is 1.
        const float t = static_cast<float>(i + 1) / static_cast<float>(links.size());
        const Vec2 resting = on_curve(root, tail.control, tail.end, t);
        joints.add(above(mix(walked, resting, hold.rest), tail.ground_y - 0.5f * radius), radius);
    }
    return joints;
}

// On the ground beside somebody on its back.
Joints lying_joints(const Tail& tail, float root_height, std::span<const Link> links, std::span<const float> angles) {
    const float k = tail.thickness * tail.scale;
    Joints joints;
    // The root height is in the same units as the radii. The bushy tail passes 4.0, its first
    // radius, so its root just touches the ground.
    joints.add(above(tail.root, tail.ground_y - root_height * k), links[0].from_radius * k);
    // Goes by the angles, which may be fewer than the links but not more; the links left over are
    // not used.
    for (size_t i = 0; i < angles.size(); ++i) {
        const float radius = links[i].to_radius * k;
        // Here a joint keeps its full radius above the ground, where held_joints lets it sink in
        // by half. Each step starts from the raised joint before it.
        joints.add(above(joints.tip() + tail.step(angles[i], links[i].length), tail.ground_y - radius), radius);
    }
    return joints;
}

void draw_links(const Tail& tail, const Joints& joints, std::span<const Link> links, ShadeColors first,
                ShadeColors second) {
    const float k = tail.thickness * tail.scale;
    // Stops at the last joint, so a shorter chain than the table is fine. The radii come from the
    // links, not the joints, which keeps the steps between links, and later pieces overlap earlier
    // ones.
    for (size_t i = 0; i + 1 < joints.count; ++i) {
        fill_shaded_capsule(tail.target, joints.points[i], links[i].from_radius * k, joints.points[i + 1],
                            links[i].to_radius * k, mixed(first, second, links[i].blend), 0.99f);
    }
}

void draw_bushy_tail(const Tail& tail) {
    const PetPose& pose = tail.pose;
    Joints joints;
    if (tail.on_back) {
        std::array<float, 5> angles{-0.06f, -0.015f, 0.03f, 0.075f, 0.12f};
        for (size_t i = 0; i < angles.size(); ++i) {
            // A slow ripple that depends on the phase alone, so it goes on even when tail_wag is
            // 0.
            angles[i] += 0.06f * std::sin(pose.tail_phase - 0.6f * static_cast<float>(i));
        }
        joints = lying_joints(tail, 4.0f, bushy_links, angles);
    } else {
        Hold hold{0.65f * pose.tail_lift, 0.14f, 0, pose.tail_wag, pose.tail_rest};
        if (tail.posed()) {
            hold.angle = pose.tail_lift;
            hold.bend = pose.tail_curl;
        } else if (pose.lie > 0.5f) {
            // Lying, the root points slightly down and the tip rises to -0.14 + 0.74 = 0.6.
            hold.angle = -0.14f;
            hold.bend = 0.74f;
        }
        joints = held_joints(tail, tail.root, bushy_links, hold);
    }
    draw_links(tail, joints, bushy_links, tail.look.fur_colours, white_tip);
}

void draw_slender_tail(const Tail& tail) {
    const PetPose& pose = tail.pose;
    Joints joints;
    if (tail.on_back) {
        std::array<float, 5> angles{-0.34f, -0.267f, -0.16f, -0.007f, 0.18f};
        for (size_t i = 0; i < angles.size(); ++i) angles[i] += 0.65f * pose.tail_wag * wave_at(tail, i, angles.size());
        joints = lying_joints(tail, 0, slender_links, angles);
    } else {
        const bool posed = tail.posed();
        // Unless the pose sets the hold, the lift counts only a quarter round a raised middle: a
        // lift of 0.4 gives 0.64.
        joints = held_joints(tail, tail.root, slender_links,
                             {posed ? pose.tail_lift : 0.25f * pose.tail_lift + 0.54f, posed ? pose.tail_curl : 0.68f,
                              0.22f, 1.4f * pose.tail_wag, pose.tail_rest});
    }
    const ShadeColors fur = tail.look.fur_colours;
    const ShadeColors tip{tail.look.marking_colour, scaled(tail.look.marking_colour, 0.78f)};
    fill_band(tail.target, smooth_band(joints), 0.99f, [&](const BandPlace& place) {
        // The colour turns from fur at 0.28 of the length to the marking at 0.92, with an even mix
        // at 0.6.
        const ShadeColors pair = mixed(fur, tip, smoothstep((place.way - 0.28f) / 0.64f));
        // 0 is the upper edge and 1 the lower. The smallest half width of 0.6 keeps the shading
        // from turning abrupt at the thin tip.
        const float down = clamp_to(0.5f + 0.5f * place.below / std::max(place.half_width, 0.6f), 0.0f, 1.0f);
        const Rgb colour = mix(pair.light, pair.shade, down);
        // The light on the upper edge falls from 0.14 to nothing at 0.35, so no seam shows where
        // it ends.
        return down < 0.35f ? mix(colour, {1.0f, 0.99f, 0.98f}, (1.0f - down / 0.35f) * 0.14f) : colour;
    });
}

// A roll on the back, cream inside.
void draw_curled_tail(const Tail& tail) {
    const PetPose& pose = tail.pose;
    const float f = tail.facing * tail.scale;
    const ShadeColors fur = tail.look.fur_colours;
    const ShadeColors cream = tail.look.cream_colours;
    const float swing = 0.45f * std::sin(pose.tail_phase) * pose.tail_wag;
    // Asleep the roll opens out and is laid along the curve, the more so the tighter the pet
    // curls. All links of this table have blend 0, so only the fur colour shows.
    if (pose.curl > 0.45f) {
        const Hold hold{.angle = 0.65f, .bend = 2.0f, .rest = clamp_to(pose.curl, 0.0f, 1.0f)};
        const Joints joints = held_joints(tail, tail.root - Vec2{0.4f * f, 0}, curled_fur_links, hold);
        draw_links(tail, joints, curled_fur_links, fur, cream);
        return;
    }
    if (tail.on_back) {
        const float angle = 0.5f * swing + 0.22f;
        // Four angles for five links leave out the thin last one.
        const std::array<float, 4> angles{angle, angle + 0.55f, angle + 1.1f, angle + 1.65f};
        draw_links(tail, lying_joints(tail, 3.3f, curled_fur_links, angles), curled_fur_links, fur, fur);
        return;
    }

    // Standing, it starts at 1.28, almost upright, and ends at 3.63, past pi, so the tip comes
    // over forwards and down again. Seated, it runs from 0.62 to 2.67.
    Hold hold{.angle = swing + 1.28f - 0.66f * tail.seated, .bend = 2.35f - 0.3f * tail.seated};
    Vec2 root = tail.root + Vec2{(0.4f - 1.6f * pose.sit) * f, -0.8f * tail.scale};
    Vec2 inner_root = root + Vec2{-0.4f * f, tail.scale};
    if (pose.kind == PetPoseKind::Climb || pose.kind == PetPoseKind::Tumble) {
        const bool climbs = pose.kind == PetPoseKind::Climb;
        // Climbing and tumbling replace the whole hold and both roots, so how far the pet is
        // seated no longer matters to the angle.
        hold = {.angle = swing + (climbs ? 0.48f : 0.35f), .bend = climbs ? 2.0f : 1.85f};
        root = tail.root;
        inner_root = root + Vec2{-0.4f * f, 0.8f * tail.scale};
    }
    const std::span<const Link> outer = std::span(curled_fur_links).first(4);
    // The cream goes first and the fur over it. Its shifted root and longer reach leave it visible
    // on the inside of the roll.
    draw_links(tail, held_joints(tail, inner_root, curled_cream_links, hold), curled_cream_links, cream, cream);
    draw_links(tail, held_joints(tail, root, outer, hold), outer, fur, fur);
}

void draw_bunny_tail(const Tail& tail) {
    const PetPose& pose = tail.pose;
    const float s = tail.scale;
    const float k = tail.thickness * s;
    const float size = tail.size * s;
    // The twitch follows the phase, not tail_wag, and stops when the pet is fully curled up.
    const float swing = (1.0f - pose.curl) * 0.7f * std::sin(1.5f * pose.tail_phase) * s;
    const float sit = clamp_to(pose.sit, 0.0f, 1.0f);
    // Sitting moves the puff from 0.14 of the body size above the hip to 0.18 below it, and a
    // little further back.
    const Vec2 offset = tail.on_back ? Vec2{0.88f * size, 0.4f * swing + 0.24f * size}
                                     : Vec2{(0.06f * sit + 0.84f) * size, swing + (0.32f * sit - 0.14f) * size};
    // 3.6 is also the height radius of the main puff, so at its lowest it rests on the ground.
    const Vec2 centre = above(pose.hip + Vec2{-tail.facing * offset.x, offset.y}, tail.ground_y - 3.6f * k);
    const auto puff = [&](Vec2 place, float rx, float ry) {
        fill_shaded_ellipse(tail.target, place, rx * k, ry * k, 0, puff_colours, 0.99f);
    };
    puff(centre + Vec2{-0.9f * tail.facing, -1.4f} * s, 2.8f, 2.6f);
    puff(above(centre + Vec2{-1.2f * tail.facing, 0.9f} * s, tail.ground_y - 2.5f * k), 2.7f, 2.5f);
    // The biggest puff comes last and covers the middle of the other two, which only make its
    // outline uneven.
    puff(centre, 3.9f, 3.6f);
}

void draw_reindeer_tail(const Tail& tail) {
    const float s = tail.scale;
    const float radius = 2.7f * tail.thickness * s;
    const float swing = (1.0f - tail.pose.curl) * 0.7f * std::sin(1.5f * tail.pose.tail_phase) * s;
    // The limit is slightly more than the puff's height radius of 0.92, so it stays clear of the
    // ground while it twitches.
    const float y = std::min(tail.root.y - 0.4f * s + swing, tail.ground_y - 0.95f * radius);
    const Vec2 under{tail.root.x - 0.5f * tail.facing * s, std::min(y + 0.5f * s, tail.ground_y - 0.85f * radius)};
    // The cream sits lower and nearer the body, and the white puff painted next leaves only its
    // rim visible.
    fill_shaded_ellipse(tail.target, under, 0.9f * radius, 0.85f * radius, 0, tail.look.cream_colours, 0.99f);
    fill_shaded_ellipse(tail.target, {tail.root.x - 1.2f * tail.facing * s, y}, radius, 0.92f * radius, 0, puff_colours,
                        0.99f);
}

void draw_stub_tail(const Tail& tail) {
    const PetPose& pose = tail.pose;
    const float s = tail.scale;
    const float k = tail.thickness * s;
    // Digging or an overlay for the tail alone gives a real wag; otherwise the stub barely moves.
    const bool wags = pose.kind == PetPoseKind::Digging || tail.pet.active_overlay().kind == PoseOverlayKind::TailOnly;
    const float wave = std::sin((wags || tail.pet.species != Species::Hedgehog ? 1.4f : 1.2f) * pose.tail_phase);
    if (tail.pet.species == Species::Hedgehog) {
        // A wagging stub swings between 3 units above the root and 0.6 below it. At rest it only
        // trembles by 0.3, less when curled up.
        const float dy = wags ? -1.2f + 1.8f * wave : (1.0f - pose.curl) * 0.3f * wave;
        const Vec2 centre = tail.root + Vec2{-(wags ? 1.6f : 0.8f) * tail.facing, dy} * s;
        fill_shaded_ellipse(tail.target, above(centre, tail.ground_y - 2.2f * k), 2.6f * k, 2.2f * k, 0,
                            tail.look.fur_colours, 0.99f);
        return;
    }
    const Vec2 centre = tail.root + Vec2{-2.2f * tail.facing, wags ? 1.8f * wave - 1.4f : -0.3f} * s;
    // Without a wag the centre stays put, but the ellipse still rocks by 0.14 radians.
    fill_shaded_ellipse(tail.target, above(centre, tail.ground_y - 2.7f * k), 3.6f * k, 2.7f * k,
                        (wags ? 0.42f : 0.14f) * wave - 0.22f * tail.facing, tail.look.fur_colours, 0.99f);
}

void draw_dragon_tail(const Tail& tail) {
    const PetPose& pose = tail.pose;
    const float s = tail.scale;
    Joints joints;
    if (tail.on_back) {
        std::array<float, 4> angles{-0.2f, 0.0833f, 0.3667f, 0.65f};
        for (size_t i = 0; i < angles.size(); ++i) {
            angles[i] += 0.06f * std::sin(pose.tail_phase - 0.6f * static_cast<float>(i));
        }
        joints = lying_joints(tail, 4.2f, dragon_links, angles);
    } else {
        Hold hold{0.3f * pose.tail_lift + 0.1f, -0.35f, 0, pose.tail_wag, pose.tail_rest};
        // Dangling is left out, so the tail then keeps a softened lift and a drooping tip.
        if (tail.posed() && pose.kind != PetPoseKind::Dangling) {
            hold.angle = pose.tail_lift;
            hold.bend = pose.tail_curl;
        } else if (pose.sit > 0.3f && pose.tail_rest < 0.1f) {
            // Seated with a tail that isn't at rest, it leaves the root at 0.18 and ends at -0.02,
            // almost level.
            hold.angle = 0.18f;
            hold.bend = -0.2f;
        }
        joints = held_joints(tail, tail.root, dragon_links, hold);
    }
    draw_links(tail, joints, dragon_links, tail.look.fur_colours, tail.look.fur_colours);

    // A spade at the tip, its lower half darker.
    const bool swings_freely = !tail.on_back && pose.tail_rest <= 0.01f;
    // A freely swinging tail aims its tip along the line from root to tip, which is steadier than
    // the last link with its strong wave. A resting one follows the last link.
    const Vec2 along = unit(joints.tip() - (swings_freely ? joints.points[0] : joints.before_tip()), 0.01f);
    const Vec2 half = Vec2{-along.y, along.x} * ((tail.on_back ? 2.2f : 2.4f) * tail.thickness * s);
    const float low = tail.ground_y - 0.5f * s;
    // The widest place lies beyond the last joint and the point further out still, so both
    // triangles start narrow where the tail ends.
    Vec2 base = joints.tip() + along * ((tail.on_back ? 2.0f : 2.2f) * s);
    if (tail.on_back) base = above(base, tail.ground_y - 2.5f * s);
    const Vec2 tip = above(joints.tip() + along * ((tail.on_back ? 4.8f : 5.2f) * s), tail.ground_y - s);
    const Rgb colour = tail.look.marking_colour;
    // Only on its back are the side corners held above the ground, which flattens the shape there.
    const auto corner = [&](Vec2 point) { return tail.on_back ? above(point, low) : point; };
    fill_triangle(tail.target, joints.tip(), corner(base + half), tip, colour, 0.99f);
    fill_triangle(tail.target, joints.tip(), corner(base - half), tip, scaled(colour, 0.78f), 0.99f);
}

}  // namespace

void draw_pet_tail(const PixelBuffer& target, const PetAppearance& look, const PetPose& pose, const Pet& pet,
                   float ground_y, float scale) {
    // The values must follow the order of Tail's fields. Thickness never falls below 0.5, and
    // seated takes the stronger of sitting and lying.
    Tail tail{target,
              look,
              pose,
              pet,
              pet.facing,
              ground_y,
              scale,
              std::max(pose.tail_scale, 0.5f),
              look.hip_radius,
              std::max(pose.sit, pose.lie),
              pose.belly_up > 0.5f,
              {},
              {},
              {}};
    // The root must be set before lay_curve, which measures its control point from it.
    tail.root = tail_root(tail);
    lay_curve(tail);
    switch (look.tail_type) {
        case TailType::Bushy:
            draw_bushy_tail(tail);
            return;
        case TailType::Slender:
            draw_slender_tail(tail);
            return;
        case TailType::Curled:
            draw_curled_tail(tail);
            return;
        case TailType::Puff:
            // Bunnies and the other pets with a puff share the tail type, so the species decides
            // between the two painters.
            if (pet.species == Species::Bunny) {
                draw_bunny_tail(tail);
            } else {
                draw_reindeer_tail(tail);
            }
            return;
        case TailType::Stub:
            draw_stub_tail(tail);
            return;
        case TailType::Dragon:
            draw_dragon_tail(tail);
            return;
    }
}
