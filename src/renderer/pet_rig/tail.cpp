/*
 * Paints a pet's tail to fit its pose. The entry point gathers pose, look and scale into one Tail,
 * finds the root, lays out the curve for resting on the ground and hands over to one painter by
 * tail type. Long tails become a row of joints with radii, then a smooth band through them that is
 * filled in one go, so colours and shading run on without seams; short ones are a few shaded
 * ellipses. y grows downward, so a ground limit takes the smaller y.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/lines.h"
#include "renderer/pet_rig/appendages.h"
#include "renderer/pet_rig/colours.h"
#include "renderer/pet_rig/fills.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// Widths at the joints come from the first link's from_radius and then from each to_radius: 4.0,
// 5.8, 7.2, 7.0, 4.8, 1.9. The last column is the share of the second colour pair, here the white
// tip.
constexpr std::array<ChainLink, 5> bushy_links{{
    {5.0f, 4.0f, 5.8f, 0},
    {6.0f, 5.8f, 7.2f, 0},
    {6.2f, 7.2f, 7.0f, 0},
    {5.6f, 6.6f, 4.8f, 1},
    {4.8f, 4.6f, 1.9f, 1},
}};
constexpr std::array<ChainLink, 5> curled_fur_links{{
    {4.0f, 2.9f, 3.3f, 0},
    {4.0f, 3.3f, 3.4f, 0},
    {3.8f, 3.4f, 3.0f, 0},
    {3.4f, 3.0f, 2.4f, 0},
    {2.6f, 2.4f, 1.5f, 0},
}};
// Thinner than the fur at each joint, but drawn with all five links where the fur over it takes
// four: 16.8 long against 15.2.
constexpr std::array<ChainLink, 5> curled_cream_links{{
    {3.8f, 2.5f, 2.9f, 0},
    {3.8f, 2.9f, 3.0f, 0},
    {3.6f, 3.0f, 2.7f, 0},
    {3.2f, 2.7f, 2.1f, 0},
    {2.4f, 2.1f, 1.4f, 0},
}};
constexpr std::array<ChainLink, 4> dragon_links{{
    {5.0f, 4.2f, 3.2f, 0},
    {4.8f, 3.2f, 2.3f, 0},
    {4.4f, 2.3f, 1.6f, 0},
    {3.8f, 1.6f, 1.1f, 0},
}};
constexpr std::array<ChainLink, 5> slender_links{{
    {4.0f, 2.3f, 1.98f, 0},
    {4.0f, 1.98f, 1.68f, 0},
    {3.9f, 1.68f, 1.38f, 0},
    {3.7f, 1.38f, 1.1f, 0},
    {3.3f, 1.1f, 0.84f, 0},
}};

constexpr ShadeColors white_tip{{1, 1, 1}, {0.9f, 0.92f, 0.96f}};
constexpr ShadeColors puff_colours{{1, 1, 1}, {0.87f, 0.88f, 0.92f}};

// The higher of the point and the line y. Called with the ground less a radius, it keeps a shape
// from sinking in.
Vec2 above(Vec2 point, float y) {
    return {point.x, std::min(point.y, y)};
}

Vec2 on_curve(Vec2 from, Vec2 control, Vec2 to, float t) {
    // A quadratic Bezier curve: control only pulls the middle toward itself, so t = 0.5 is a
    // quarter of from, half of control and a quarter of to.
    return mix(mix(from, control, t), mix(control, to, t), t);
}

// The joints of a tail with their radii.
struct Joints {
    // Room for a root and five links. add() doesn't check it, so a longer table of links needs
    // larger arrays here.
    std::array<Vec2, 6> points{};
    std::array<float, 6> radii{};
    size_t count = 0;

    void add(Vec2 point, float radius) {
        points[count] = point;
        radii[count++] = radius;
    }
};

// A curve through all joints.
Band smooth_band(const Joints& joints) {
    Band band;
    // An empty band is left undrawn by fill_band(). Leaving here also keeps the subtractions below
    // from wrapping round.
    if (joints.count < 2) return band;
    const size_t last = joints.count - 1;
    // Two points for each stretch between joints: six joints make 11 points, within the Band's 16.
    const size_t pieces = 2 * last;
    for (size_t i = 0; i <= pieces; ++i) {
        // Band::add() doesn't set way, so it is set here at the index that add() is about to fill.
        band.way[i] = static_cast<float>(i) / static_cast<float>(pieces);
        const float place = band.way[i] * static_cast<float>(last);
        // With six joints, i = 3 gives place 1.5, the middle of stretch 1. The last point has
        // place 5, which the limit turns into stretch 4 with t = 1, as no stretch starts at the
        // last joint.
        const size_t from = std::min(to_whole<size_t>(place), last - 1);
        const float t = place - static_cast<float>(from);
        // At either end the end joint stands in for the neighbour that isn't there.
        const Vec2 p0 = joints.points[from > 0 ? from - 1 : 0];
        const Vec2 p1 = joints.points[from];
        const Vec2 p2 = joints.points[from + 1];
        const Vec2 p3 = joints.points[std::min(from + 2, last)];
        // A Catmull-Rom spline: it passes through p1 at t = 0 and p2 at t = 1, and the neighbours
        // set its direction there, so the stretches meet without a kink.
        const Vec2 point = (p1 * 2.0f + (p2 - p0) * t + (p0 * 2.0f - p1 * 5.0f + p2 * 4.0f - p3) * (t * t) +
                            (p1 * 3.0f - p0 - p2 * 3.0f + p3) * (t * t * t)) *
                           0.5f;
        // Radii run straight between the joints, where a cubic could overshoot and swell or pinch
        // the tail.
        band.add(point, joints.radii[from] + (joints.radii[from + 1] - joints.radii[from]) * t);
    }
    return band;
}

// The links' colours run into each other.
void fill_links(const PixelBuffer& target, const Joints& joints, std::span<const ChainLink> links, ShadeColors first,
                ShadeColors second) {
    // Needs at least one link, or this wraps round.
    const size_t last = links.size() - 1;
    fill_band(target, smooth_band(joints), 0.99f, [&](const BandPlace& place) {
        // Half a link is taken off so that each link shows its own blend at its middle. With five
        // links, way 0.5 gives 2.0, purely the third link, and way 0.6 gives 2.5, half third and
        // half fourth.
        const float link = clamp_to(place.way * static_cast<float>(links.size()) - 0.5f, 0, static_cast<float>(last));
        const size_t from = std::min(to_whole<size_t>(link), last);
        const float to = links[std::min(from + 1, last)].blend;
        const float blend = links[from].blend + (to - links[from].blend) * (link - static_cast<float>(from));
        const ShadeColors pair = mixed(first, second, blend);
        // The share of shade is 0.5 on the middle line and, on a band at least 1 in half width, 0
        // at the upper edge and 1 at the lower. The minimum keeps thin parts from dividing by
        // nearly nothing.
        return mix(pair.light, pair.shade,
                   clamp_to(0.5f + 0.5f * place.below / std::max(place.half_width, 1.0f), 0.0f, 1.0f));
    });
}

// A tail with what all kinds of them need.
struct Tail {
    // The references are borrowed for one draw call, so a Tail must not outlive what
    // draw_pet_tail() was given.
    const PixelBuffer& target;
    const PetAppearance& look;
    const PetPose& pose;
    const Pet& pet;
    float facing;
    float ground_y;
    float scale;
    // At least 0.5, however small the pose's tail_scale is.
    float thickness;
    float size;    // of the body at its root
    float seated;  // sitting or lying
    bool on_back;
    Vec2 root;
    Vec2 control;  // of the curve that it rests on
    Vec2 end;

    // Some poses say how the tail is held, in the others it has a way of its own.
    bool posed(bool while_dangling = true) const {
        switch (pose.kind) {
            case PetPoseKind::Zooming:
            case PetPoseKind::Digging:
            case PetPoseKind::Climb:
            case PetPoseKind::Tumble:
                return true;
            // The dragon passes false and so hangs in its own way; the other callers let the pose
            // decide.
            case PetPoseKind::Dangling:
                return while_dangling;
            default:
                return false;
        }
    }

    // Both colour pairs start as fur, and the other fields follow the pose. Callers get a Chain of
    // their own and overwrite what their tail does differently, such as second, root, wave or
    // rest.
    Chain chain(std::span<const ChainLink> links, float angle, float bend) const {
        return {root,
                facing,
                angle,
                bend,
                pose.tail_phase,
                pose.tail_wag,
                thickness,
                links,
                look.fur_colours,
                look.fur_colours,
                ground_y,
                scale,
                pose.tail_rest,
                control,
                end};
    }
};

// The order of the cases counts: a tumbling pet follows the tumble rule even when it is on its
// back too, and both come before the tilted body and the blend of standing and seated.
Vec2 tail_root(const Tail& tail) {
    const PetPose& pose = tail.pose;
    const float f = tail.facing;
    const float size = tail.size * tail.scale;
    if (pose.kind == PetPoseKind::Tumble) return pose.hip + Vec2{-0.85f * f * size, 0.15f * size};
    if (tail.on_back) {
        return above(pose.hip + Vec2{-0.7f * f * size, 0.42f * size}, tail.ground_y - 2.2f * tail.scale);
    }
    if (std::fabs(pose.head_angle) > 0.1f) {
        // The root lies 0.45 of the size behind the hip along the body and as far to its upper
        // side. The facing keeps that side up: a level body along (1, 0) with facing 1 and one
        // along (-1, 0) with facing -1 both give (0, -1).
        const Vec2 along = unit(pose.chest - pose.hip);
        return pose.hip - along * (0.45f * size) + Vec2{along.y, -along.x} * (0.45f * size * f);
    }
    // Seated 0 puts the root 0.65 of the size behind the hip and a little above it; seated 1 puts
    // it 0.88 behind, at a height measured from the ground.
    const float standing_y = pose.hip.y - 0.2f * size;
    const float seated_y = tail.ground_y - 0.36f * size;
    return {pose.hip.x - (0.23f * tail.seated + 0.65f) * f * size, standing_y + (seated_y - standing_y) * tail.seated};
}

// Asleep the tail lies round the body to the chin, else on the ground along the body.
void lay_curve(Tail& tail) {
    // Needs tail.root to be set, since both control points are placed from it. How far a tail
    // follows the curve is up to draw_chain() and draw_slender_tail().
    const PetPose& pose = tail.pose;
    const float s = tail.scale;
    const float f = tail.facing;
    if (pose.curl > 0.4f) {
        tail.end = {pose.head.x + 0.2f * tail.look.head_rx * f * s, tail.ground_y - 2.4f * s};
        tail.control = {tail.root.x + 0.56f * (tail.end.x - tail.root.x) + 2.5f * f * s, tail.ground_y - 0.6f * s};
        return;
    }
    const float wave = std::sin(pose.tail_phase);
    // The swing fades as the pet curls up, and the wag's share is capped: a wag of 0.1 gives 0.55,
    // but from about 0.24 on it stays at 1.3.
    const float swing = (1.0f - pose.curl) * std::min(5.5f * pose.tail_wag, 1.3f) * wave * s;
    tail.end = above({pose.chest.x + (0.4f * swing + 5.6f * s) * f, tail.ground_y - 3.8f * s + swing},
                     tail.ground_y - 1.5f * s);
    tail.control = {tail.root.x + 0.44f * (tail.end.x - tail.root.x), tail.ground_y - 0.4f * s};
}

// A tail that lies on the ground beside somebody on its back: a limb each for the angles given.
ChainTip draw_lying_tail(const Tail& tail, std::span<const ChainLink> links, std::span<const float> angles,
                         ShadeColors second) {
    const float k = tail.thickness * tail.scale;
    // Each joint is held a full radius above the ground, so the tail lies on it and not in it.
    Vec2 from = above(tail.root, tail.ground_y - links[0].from_radius * k);
    ChainTip tip{from, from};
    Joints joints;
    joints.add(from, links[0].from_radius * k);
    for (size_t i = 0; i < angles.size(); ++i) {
        const ChainLink& link = links[i];
        // Angle 0 points straight back from the facing, positive angles point up.
        const Vec2 step = Vec2{-tail.facing * std::cos(angles[i]), -std::sin(angles[i])} * (link.length * tail.scale);
        const Vec2 to = above(from + step, tail.ground_y - link.to_radius * k);
        joints.add(to, link.to_radius * k);
        tip = {from, to};
        // The next link starts from the joint after its ground limit, so a lifted joint carries
        // the rest of the tail with it.
        from = to;
    }
    // Cut to the number of angles, so that the colours spread over just the links that were laid.
    // There must be no more angles than links.
    fill_links(tail.target, joints, links.first(angles.size()), tail.look.fur_colours, second);
    return tip;
}

void draw_bushy_tail(const Tail& tail) {
    if (tail.on_back) {
        std::array<float, 5> angles{-0.06f, -0.015f, 0.03f, 0.075f, 0.12f};
        for (size_t i = 0; i < angles.size(); ++i) {
            // Each link lags 0.6 behind the one before, so the wave runs from root to tip as the
            // phase grows.
            angles[i] += 0.06f * std::sin(tail.pose.tail_phase - 0.6f * static_cast<float>(i));
        }
        draw_lying_tail(tail, bushy_links, angles, white_tip);
        return;
    }
    const PetPose& pose = tail.pose;
    // A posed tail takes lift and curl from the pose even when the pet lies; otherwise lying has
    // fixed angles, and the remaining poses follow 0.65 of the lift.
    Chain chain = tail.posed()      ? tail.chain(bushy_links, pose.tail_lift, pose.tail_curl)
                  : pose.lie > 0.5f ? tail.chain(bushy_links, -0.14f, 0.74f)
                                    : tail.chain(bushy_links, 0.65f * pose.tail_lift, 0.14f);
    chain.second = white_tip;
    draw_chain(tail.target, chain);
}

// A smooth band through its joints.
void draw_slender_tail(const Tail& tail) {
    const PetPose& pose = tail.pose;
    const float k = tail.thickness * tail.scale;
    const float bow = tail.on_back ? 0.08f : 0.22f;
    const float bend = tail.on_back ? 0.52f : tail.posed() ? pose.tail_curl : 0.68f;
    const float base = tail.on_back ? -0.34f : tail.posed() ? pose.tail_lift : 0.25f * pose.tail_lift + 0.54f;
    const float wag = (tail.on_back ? 0.65f : 1.4f) * pose.tail_wag;

    Joints joints;
    joints.add(tail.root, slender_links[0].from_radius * k);
    Vec2 joint = tail.root;
    for (size_t i = 0; i < slender_links.size(); ++i) {
        const auto n = static_cast<float>(i);
        const float way = 0.25f * n;
        // With no wag, no lift and no pose of its own, the middle link has 0.54 + 0.34 - 0.22 =
        // 0.66. The bow vanishes at both ends, and the wag's weight grows from 0.35 at the root to
        // 1.25 at the tip.
        const float angle = -std::sin(pi * way) * bow + bend * way + base +
                            wag * std::sin(pose.tail_phase - 0.7f * n) * (0.9f * way + 0.35f);
        const float radius = slender_links[i].to_radius * k;
        const Vec2 step{-tail.facing * std::cos(angle), -std::sin(angle)};
        // On its back the tail stays clear of the ground by a full radius, otherwise it may sink
        // in by 0.45 of it.
        joint = above(joint + step * (slender_links[i].length * tail.scale),
                      tail.ground_y - radius * (tail.on_back ? 1.0f : 0.55f));
        // Only the joint for the band is mixed with the curve. The walk goes on from the free
        // joint, or the pull of the curve would add up from link to link.
        const Vec2 resting = on_curve(tail.root, tail.control, tail.end, 0.2f * (n + 1.0f));
        joints.add(above(mix(joint, resting, pose.tail_rest), tail.ground_y - radius * (tail.on_back ? 1.0f : 0.5f)),
                   radius);
    }
    const ShadeColors fur = tail.look.fur_colours;
    const ShadeColors tip{tail.look.marking_colour, scaled(tail.look.marking_colour, 0.78f)};
    fill_band(tail.target, smooth_band(joints), 0.99f, [&](const BandPlace& place) {
        // The marking colour begins at way 0.28 and is complete at 0.92; 0.6 is halfway.
        const ShadeColors pair = mixed(fur, tip, smoothstep((place.way - 0.28f) / 0.64f));
        const float down = clamp_to(0.5f + 0.5f * place.below / std::max(place.half_width, 0.6f), 0.0f, 1.0f);
        const Rgb colour = mix(pair.light, pair.shade, down);
        // A faint sheen on the upper side: 14 percent at the edge, down to none at 0.35, so it
        // ends without a line.
        return down < 0.35f ? mix(colour, {1.0f, 0.99f, 0.98f}, (1.0f - down / 0.35f) * 0.14f) : colour;
    });
}

// Takes one of three forms: wrapped round a curled-up body, laid out beside a pet on its back, or
// a curl of fur over cream. In the last two the swing turns all links by the same angle instead of
// running along them.
void draw_curled_tail(const Tail& tail) {
    const PetPose& pose = tail.pose;
    // Facing and scale in one, unlike the f of tail_root() and lay_curve(), which is the facing
    // alone.
    const float f = tail.facing * tail.scale;
    const float swing = 0.45f * std::sin(pose.tail_phase) * pose.tail_wag;
    // Must not fall below the 0.4 in lay_curve(), so that the curve followed here is the one that
    // ends at the head.
    if (pose.curl > 0.45f) {
        Chain chain = tail.chain(curled_fur_links, 0.65f, 2.0f);
        chain.root.x -= 0.4f * f;
        chain.wave = 0;
        // The curl replaces the pose's tail_rest: at 0.6 a joint goes 60 percent of the way from
        // the free curl to the curve.
        chain.rest = pose.curl;
        chain.second = tail.look.cream_colours;
        draw_chain(tail.target, chain);
        return;
    }
    if (tail.on_back) {
        const float angle = 0.5f * swing + 0.22f;
        // Without swing these are 0.22, 0.77, 1.32 and 1.87; the last is past a quarter turn, so
        // that link leads forward again.
        const std::array<float, 4> angles{angle, angle + 0.55f, angle + 1.1f, angle + 1.65f};
        draw_lying_tail(tail, curled_fur_links, angles, tail.look.fur_colours);
        return;
    }

    // Standing without swing, the links turn from 1.28 to 1.28 + 2.35 = 3.63, past half a turn, so
    // the tip comes forward and down. Sitting lowers the start and opens the curl.
    float angle = swing + 1.28f - 0.66f * tail.seated;
    float bend = 2.35f - 0.3f * tail.seated;
    Vec2 root = tail.root + Vec2{(0.4f - 1.6f * pose.sit) * f, -0.8f * tail.scale};
    Vec2 cream_root = root + Vec2{-0.4f * f, tail.scale};
    // Replaces all four values, so nothing of the seated share or the shifted root is left in
    // them.
    if (pose.kind == PetPoseKind::Climb || pose.kind == PetPoseKind::Tumble) {
        const bool climbs = pose.kind == PetPoseKind::Climb;
        angle = swing + (climbs ? 0.48f : 0.35f);
        bend = climbs ? 2.0f : 1.85f;
        root = tail.root;
        cream_root = root + Vec2{-0.4f * f, 0.8f * tail.scale};
    }
    Chain cream = tail.chain(curled_cream_links, angle, bend);
    cream.root = cream_root;
    cream.first = cream.second = tail.look.cream_colours;
    // The bend is spread over the links given, so the fur curls tighter: its fourth link has the
    // whole bend, the cream's fourth only three quarters.
    Chain fur = tail.chain(std::span(curled_fur_links).first(4), angle, bend);
    fur.root = root;
    // The swing is in the angle already, and a rest of 0 keeps the curl from being pulled down to
    // the ground curve.
    cream.wave = fur.wave = 0;
    cream.rest = fur.rest = 0;
    draw_chain(tail.target, cream);
    draw_chain(tail.target, fur);
}

// Three overlapping puffs, the largest last so that it covers where the others meet. The pose
// places only the large one; the other two hang on its centre.
void draw_bunny_tail(const Tail& tail) {
    const PetPose& pose = tail.pose;
    const float s = tail.scale;
    const float k = tail.thickness * s;
    const float size = tail.size * s;
    const float swing = (1.0f - pose.curl) * 0.7f * std::sin(1.5f * pose.tail_phase) * s;
    const float sit = clamp_to(pose.sit, 0.0f, 1.0f);
    const Vec2 offset = tail.on_back ? Vec2{0.88f * size, 0.4f * swing + 0.24f * size}
                                     : Vec2{(0.06f * sit + 0.84f) * size, swing + (0.32f * sit - 0.14f) * size};
    // 3.6 is the large puff's own half height, so at its lowest it just touches the ground.
    const Vec2 centre = above(pose.hip + Vec2{-tail.facing * offset.x, offset.y}, tail.ground_y - 3.6f * k);
    const auto puff = [&](Vec2 place, float rx, float ry) {
        fill_shaded_ellipse(tail.target, place, rx * k, ry * k, 0, puff_colours, 0.99f);
    };
    puff(centre + Vec2{-0.9f * tail.facing, -1.4f} * s, 2.8f, 2.6f);
    // Sits lower than the centre and so needs its own limit; the puff before it is higher and
    // smaller and is covered by the centre's.
    puff(above(centre + Vec2{-1.2f * tail.facing, 0.9f} * s, tail.ground_y - 2.5f * k), 2.7f, 2.5f);
    puff(centre, 3.9f, 3.6f);
}

void draw_reindeer_tail(const Tail& tail) {
    const float s = tail.scale;
    const float radius = 2.7f * tail.thickness * s;
    const float swing = (1.0f - tail.pose.curl) * 0.7f * std::sin(1.5f * tail.pose.tail_phase) * s;
    const float y = std::min(tail.root.y - 0.4f * s + swing, tail.ground_y - 0.95f * radius);
    // Drawn first, so the puff leaves only its lower rim in sight. The limit is its own half
    // height, 0.85 of the radius.
    const Vec2 under{tail.root.x - 0.5f * tail.facing * s, std::min(y + 0.5f * s, tail.ground_y - 0.85f * radius)};
    fill_shaded_ellipse(tail.target, under, 0.9f * radius, 0.85f * radius, 0, tail.look.cream_colours, 0.99f);
    fill_shaded_ellipse(tail.target, {tail.root.x - 1.2f * tail.facing * s, y}, radius, 0.92f * radius, 0, puff_colours,
                        0.99f);
}

void draw_stub_tail(const Tail& tail) {
    const PetPose& pose = tail.pose;
    const float s = tail.scale;
    const float k = tail.thickness * s;
    const bool wags = pose.kind == PetPoseKind::Digging || tail.pet.active_overlay().kind == PoseOverlayKind::TailOnly;
    // Only a hedgehog that doesn't wag runs at 1.2; a wagging one and other species run at 1.4.
    const float wave = std::sin((wags || tail.pet.species != Species::Hedgehog ? 1.4f : 1.2f) * pose.tail_phase);
    if (tail.pet.species == Species::Hedgehog) {
        // Wagging moves the stub between 3.0 above the root and 0.6 below it; at rest it moves by
        // 0.3, and less as the pet curls up.
        const float dy = wags ? -1.2f + 1.8f * wave : (1.0f - pose.curl) * 0.3f * wave;
        const Vec2 centre = tail.root + Vec2{-(wags ? 1.6f : 0.8f) * tail.facing, dy} * s;
        fill_shaded_ellipse(tail.target, above(centre, tail.ground_y - 2.2f * k), 2.6f * k, 2.2f * k, 0,
                            tail.look.fur_colours, 0.99f);
        return;
    }
    // At rest the place is fixed and only the tilt rocks, by 0.14; wagging moves the stub up and
    // down and rocks it by 0.42.
    const Vec2 centre = tail.root + Vec2{-2.2f * tail.facing, wags ? 1.8f * wave - 1.4f : -0.3f} * s;
    fill_shaded_ellipse(tail.target, above(centre, tail.ground_y - 2.7f * k), 3.6f * k, 2.7f * k,
                        (wags ? 0.42f : 0.14f) * wave - 0.22f * tail.facing, tail.look.fur_colours, 0.99f);
}

// The tail is drawn first because the spade needs its last link, with its end and direction after
// ground and rest have been applied.
void draw_dragon_tail(const Tail& tail) {
    const PetPose& pose = tail.pose;
    const float s = tail.scale;
    ChainTip end;
    if (tail.on_back) {
        std::array<float, 4> angles{-0.2f, 0.0833f, 0.3667f, 0.65f};
        for (size_t i = 0; i < angles.size(); ++i) {
            angles[i] += 0.06f * std::sin(pose.tail_phase - 0.6f * static_cast<float>(i));
        }
        end = draw_lying_tail(tail, dragon_links, angles, tail.look.fur_colours);
    } else if (tail.posed(false)) {
        end = draw_chain(tail.target, tail.chain(dragon_links, pose.tail_lift, pose.tail_curl));
    } else if (pose.sit > 0.3f && pose.tail_rest < 0.1f) {
        // Sitting with a tail that hardly rests: the links go from 0.18 to -0.02, nearly level.
        end = draw_chain(tail.target, tail.chain(dragon_links, 0.18f, -0.2f));
    } else {
        end = draw_chain(tail.target, tail.chain(dragon_links, 0.3f * pose.tail_lift + 0.1f, -0.35f));
    }

    // A spade at the tip, its lower half darker.
    const Vec2 along = unit(end.to - end.from, 0.01f);
    // The tail's direction turned by a quarter, as long as half the spade's width.
    const Vec2 half = Vec2{-along.y, along.x} * ((tail.on_back ? 2.2f : 2.4f) * tail.thickness * s);
    const float low = tail.ground_y - 0.5f * s;
    Vec2 base = end.to + along * ((tail.on_back ? 2.0f : 2.2f) * s);
    if (tail.on_back) base = above(base, tail.ground_y - 2.5f * s);
    const Vec2 tip = above(end.to + along * ((tail.on_back ? 4.8f : 5.2f) * s), tail.ground_y - s);
    const Rgb colour = tail.look.marking_colour;
    // On the back the limits for the joints don't cover the spade, which reaches past the last
    // one, so its corners are held up here.
    const auto corner = [&](Vec2 point) { return tail.on_back ? above(point, low) : point; };
    fill_triangle(tail.target, end.to, corner(base + half), tip, colour, 0.99f);
    fill_triangle(tail.target, end.to, corner(base - half), tip, scaled(colour, 0.78f), 0.99f);
}

}  // namespace

// Walks from the root link by link, then fills one band through the joints. Takes one to five
// links, as the first is read before the loop and Joints holds six points. Returns the last link
// as drawn, for painters that add something at the end.
ChainTip draw_chain(const PixelBuffer& target, const Chain& chain) {
    const float k = chain.thickness * chain.scale;
    const float rest = clamp_to(chain.rest, 0.0f, 1.0f);
    const bool resting = rest > 0.01f;
    // At least 1, so that a single link doesn't divide 0 by 0.
    const size_t last = std::max<size_t>(chain.links.size(), 2) - 1;
    ChainTip tip{chain.root, chain.root};
    Vec2 walked = chain.root;
    Vec2 from = chain.root;
    Joints joints;
    joints.add(chain.root, chain.links[0].from_radius * k);
    for (size_t i = 0; i < chain.links.size(); ++i) {
        const ChainLink& link = chain.links[i];
        const auto n = static_cast<float>(i);
        const float way = n / static_cast<float>(last);
        // The bend grows evenly from none at the first link to all of it at the last, and the wave
        // has most effect at the tip.
        const float angle =
            chain.angle + chain.bend * way + std::sin(chain.phase - 0.7f * n) * chain.wave * (0.35f + 0.9f * way);
        const float radius = link.to_radius * k;
        walked = above(walked + Vec2{-chain.facing * std::cos(angle), -std::sin(angle)} * (link.length * chain.scale),
                       chain.ground_y - 0.55f * radius);
        Vec2 to = walked;
        if (resting) {
            const float t = (n + 1.0f) / static_cast<float>(chain.links.size());
            // The mix can bring a joint too low again, so the ground limit is applied a second
            // time, to the joint that is drawn.
            to = above(mix(walked, on_curve(chain.root, chain.control, chain.end, t), rest),
                       chain.ground_y - 0.5f * radius);
        }
        joints.add(to, radius);
        tip = {from, to};
        from = to;
    }
    fill_links(target, joints, chain.links, chain.first, chain.second);
    return tip;
}

void draw_pet_tail(const PixelBuffer& target, const PetAppearance& look, const PetPose& pose, const Pet& pet,
                   float ground_y, float scale) {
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
    // The order matters: tail_root() reads the size, seated and on_back set above, and lay_curve()
    // reads the root.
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
            // Two shapes share this type; a species other than the bunny gets the reindeer's.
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
