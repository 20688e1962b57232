/*
 * Draws the snowplow's blade, with its arms and rams, and its tracks from a PlowFigure that is
 * only read. Blade parts are kept as points in the body's frame and shifted by the blade's offset
 * just before painting, so nothing carries over from one call to the next. The curved face is
 * worked out pixel by pixel; the rest is built from simple shapes. The tracks are laid out in
 * world px from two wheel centres, and one belt path round them places the cleats. Later shapes
 * cover earlier ones, so the order of the calls matters.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/blend.h"
#include "renderer/fox_and_visitors/snowplow_parts.h"

#include <algorithm>
#include <cmath>

// Blade and tracks of the snowplow.

namespace {

// The blade's face.

constexpr float face_x = 34.5f;  // of its inner edge
constexpr float face_width = 31;
constexpr float face_height = 27;

// How far the curved face stands forward, from its upper to its cutting edge.
float face_bend(float down) {
    const float from_middle = 2 * down - 1;
    // Gives 3.4 at the upper edge, about -1.75 half way down and 2.3 at the cutting edge, so the
    // middle lies back and both edges reach forward.
    return 1.1f * (1 - down) + 4.6f * from_middle * from_middle - 2.3f;
}

// `down` runs from the upper edge to the cutting edge, `along` from the inner end to the outer one; all 0..1.
Rgb face_colour(float down, float along) {
    const auto share = [down](float from, float to) { return clamp_to((down - from) / (to - from), 0, 1); };
    Rgb colour;
    float shade = 1 - 0.14f * along;
    if (down >= 0.86f) {
        const float q = share(0.86f, 1);
        colour = {0.88f - 0.34f * q, 0.92f - 0.34f * q, 0.97f - 0.32f * q};
        // A dark joint fills the first 14% of this strip, `down` 0.86 to about 0.88. Setting
        // `shade` to 1 drops the darkening towards the outer end, but the seams below still apply.
        if (q < 0.14f) {
            colour = {0.24f, 0.27f, 0.32f};
            shade = 1;
        }
    } else if (down >= 0.62f) {
        colour = mix(Rgb{0.88f, 0.50f, 0.07f}, Rgb{0.94f, 0.60f, 0.11f}, share(0.62f, 0.86f));
    } else if (down >= 0.16f) {
        const float q = share(0.16f, 0.62f);
        // The sine is 0 at both ends of the band and 1 in its middle, so the darkening fades out
        // towards the neighbouring bands.
        const float hollow = 0.16f * std::sin(pi * q);
        colour = {0.97f - hollow - 0.08f * q, 0.68f - 1.15f * hollow - 0.14f * q, std::max(0.12f - 0.06f * q, 0.03f)};
    } else {
        colour = mix(Rgb{1, 0.85f, 0.24f}, Rgb{0.97f, 0.72f, 0.14f}, share(0, 0.16f));
    }
    const bool seam = std::fabs(along - 0.34f) < 0.015f || std::fabs(along - 0.68f) < 0.015f;
    return scaled(colour, shade * (along < 0.045f ? 0.62f : seam ? 0.84f : 1.0f));
}

// Distance to the nearer end of 0..1, below 0 inside.
float outside_unit(float t) {
    return t < 0 ? -t : t > 1 ? t - 1 : -std::min(t, 1 - t);
}

void draw_blade_face(const PlowFigure& figure) {
    const PartFrame& body = figure.body;
    // Written as a negated comparison so that a NaN scale also returns here.
    if (!body.target.drawable() || !(face_width * body.scale > 1)) return;
    const float left = face_x + figure.blade.x;
    const float lower = figure.blade.y;
    // The margins leave room for the bend, the higher outer end and the soft rim. All four corners
    // are needed because a turned body can put the extremes at any of them.
    const Vec2 corners[] = {body.at({left - 4, lower - 31.5f}), body.at({left + face_width + 5, lower - 31.5f}),
                            body.at({left - 4, lower + 2.5f}), body.at({left + face_width + 5, lower + 2.5f})};
    const auto [x0, x1] = std::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
    const auto [y0, y1] = std::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});

    paint(body.target, pixel_box(body.target, x0, y0, x1, y1), [&](Vec2 pixel) {
        const Vec2 p = body.place_of(pixel) - Vec2{left, lower};
        // The bend depends on `down`, but the height of the top depends on `along`, which needs
        // the bend. A first guess that ignores the slope breaks the circle; the exact `down` below
        // then gives the bend used for the side edges.
        const float roughly_down = clamp_to((p.y + face_height) / face_height, 0, 1);
        const float along = clamp_to((p.x - face_bend(roughly_down)) / face_width, 0, 1);
        // The outer end stands higher.
        const float top = -face_height - 2 * along;
        // The lower edge rises by 1.6 towards the outer end and the top by 2, so the height goes
        // from 27 to 27.4.
        const float height = std::max(-1.6f * along - top, 1.0f);
        const float down = (p.y - top) / height;
        const float inside_down = clamp_to(down, 0, 1);
        const float across = outside_unit((p.x - face_bend(inside_down)) / face_width) * face_width / 1.08f;
        // The larger distance decides, so a pixel must be inside both ways. Cover falls from 1 at
        // half a unit inside the edge to 0 at half a unit outside, which softens the rim.
        const float cover = clamp_to(0.5f - std::max(across, outside_unit(down) * height), 0, 1);
        return cover <= 0.002f ? Ink{} : Ink{face_colour(inside_down, along), 0.99f * cover};
    });
}

// Arms that meet need the same point and the same share there: both push arms have {37.5, -5.8}
// with 0.6, so their joint holds while the blade moves.
struct Arm {
    Vec2 from;
    float from_radius;
    Vec2 to;
    float to_radius;
    ShadeColors colours;
    float from_share = 1;  // of the blade's movement that each end takes part in
    float to_share = 1;
    float alpha = 0.99f;
};

constexpr ShadeColors steel{{0.36f, 0.40f, 0.46f}, {0.16f, 0.18f, 0.22f}};
constexpr ShadeColors rib{{0.46f, 0.50f, 0.56f}, {0.20f, 0.22f, 0.26f}};

// clang-format off
constexpr Arm push_arms[] = {
    {{24.5f, -13.8f}, 2.2f, {37.5f, -5.8f}, 2,     steel, 0, 0.6f},
    {{37.5f, -5.8f},  1.9f, {46, -6.8f},    1.8f,  {{0.32f, 0.36f, 0.42f}, {0.15f, 0.17f, 0.21f}}, 0.6f, 0.7f},
};
constexpr Arm blade_frame[] = {
    {{31.9f, -23.5f}, 1.8f, {32.3f, -3},    1.9f,  {{0.34f, 0.38f, 0.44f}, {0.16f, 0.18f, 0.22f}}},
    {{29.7f, -22.5f}, 1.5f, {35.7f, -21.7f}, 1.4f, rib},
    {{28.9f, -15.5f}, 1.5f, {34.1f, -14.7f}, 1.4f, rib},
    {{29.3f, -8.5f},  1.5f, {34.7f, -7.7f},  1.4f, rib},
    {{30.9f, -3.2f},  1.5f, {36.7f, -2.4f},  1.4f, rib},
    {{32.7f, -13.5f}, 1.7f, {56.8f, -14.5f}, 1.5f, {{0.36f, 0.40f, 0.46f}, {0.18f, 0.20f, 0.24f}}, 1, 1, 0.98f},
};
constexpr Arm blade_edge[] = {
    {{35, -27.6f},    1.45f, {67.3f, -29.6f}, 1.35f, {{0.24f, 0.26f, 0.30f}, {0.10f, 0.11f, 0.14f}}},
};
// clang-format on

// The whole blade is lowered alike; `share` is how far a point goes ahead with it.
Vec2 on_blade(const PlowFigure& figure, Vec2 p, float share) {
    // With the blade at {5, 2}, a share of 0.6 moves a point by {3, 2}, while a share of 0 leaves
    // it fixed to the body.
    return share == 0 ? p : p + Vec2{share * figure.blade.x, figure.blade.y};
}

void draw_arms(const PlowFigure& figure, std::span<const Arm> arms) {
    for (const Arm& arm : arms) {
        figure.body.capsule(on_blade(figure, arm.from, arm.from_share), arm.from_radius,
                            on_blade(figure, arm.to, arm.to_share), arm.to_radius, arm.colours, arm.alpha);
    }
}

struct Ram {
    Vec2 pin;
    Vec2 joint;
    Vec2 end;
    float radius;
    float rod;
    float pin_radius;
};

void draw_ram(const PlowFigure& figure, const Ram& ram) {
    const PartFrame& body = figure.body;
    // The pin stays on the body and the end moves by 0.8 of the blade's x and all of its y. Half
    // of each keeps the joint midway in that movement.
    const Vec2 joint = ram.joint + Vec2{0.4f * figure.blade.x, 0.5f * figure.blade.y};
    body.capsule(ram.pin, ram.radius, joint, ram.radius - 0.1f, {{0.30f, 0.34f, 0.40f}, {0.14f, 0.16f, 0.20f}});
    body.capsule(joint, ram.rod, on_blade(figure, ram.end, 0.8f), ram.rod,
                 {{0.92f, 0.95f, 0.99f}, {0.52f, 0.56f, 0.64f}});
    body.disc(ram.pin, ram.pin_radius, {0.78f, 0.82f, 0.88f}, 0.99f);
}

// Tracks.

constexpr float track_radius = 10.2f;
// The centre is one radius above the line driven on, so the belt's underside touches y = 0.
constexpr Vec2 rear_wheel{-22.5f, -track_radius};
constexpr Vec2 front_wheel{13.5f, -track_radius};

// The belt round both wheels, in world px.
struct TrackBelt {
    Vec2 left;
    Vec2 right;
    float length;  // between the wheels
    Vec2 along;
    Vec2 up;

    // `a` has to be the wheel further left on the screen: `up` is `along` turned a quarter, and
    // with y pointing down it points upwards only then. The least length keeps the division below
    // finite when the centres coincide.
    TrackBelt(Vec2 a, Vec2 b) : left(a), right(b), length(std::max(length_of(b - a), 0.001f)) {
        along = (b - a) * (1 / length);
        up = {along.y, -along.x};
    }
    float round_way() const { return 2 * length + two_pi * track_radius; }
};

struct BeltPlace {
    Vec2 point;
    Vec2 way;
};

// Starts on top of the left wheel and runs clockwise.
BeltPlace belt_place(const TrackBelt& belt, float at) {
    // `at` is used up stretch by stretch: top, right end, underside, left end. What remains is the
    // distance into the current stretch, and on an end it becomes an angle. The left end uses the
    // same formulas with the sign turned, as it starts at the bottom.
    const float half_turn = pi * track_radius;
    if (at < belt.length) return {belt.left + belt.up * track_radius + belt.along * at, belt.along};
    at -= belt.length;
    const bool round_right = at < half_turn;
    if (!round_right) {
        at -= half_turn;
        if (at < belt.length) {
            return {belt.right - belt.up * track_radius - belt.along * at, belt.along * -1};
        }
        at -= belt.length;
    }
    const float angle = at / track_radius;
    const float side = round_right ? 1.0f : -1.0f;
    const Vec2 out = (belt.up * std::cos(angle) + belt.along * std::sin(angle)) * side;
    const Vec2 way = (belt.along * std::cos(angle) - belt.up * std::sin(angle)) * side;
    return {(round_right ? belt.right : belt.left) + out * track_radius, way};
}

void draw_tread(const PartFrame& screen, const TrackBelt& belt, float turn) {
    const float round_way = belt.round_way();
    const float wanted = std::floor(round_way / 5.6f);
    const int count = wanted < 9 ? 8 : std::min(to_whole<int>(wanted), 64);
    // Stretching the gap to fit a whole number of cleats avoids an odd space where the belt
    // closes. With the wheels 36 apart the way round is about 136.1, which gives 24 cleats 5.67
    // apart.
    const float gap = round_way / static_cast<float>(count);
    float phase = std::fmod(turn * track_radius, gap);
    // The cleats are alike, so only the part of the movement within one gap matters. std::fmod
    // keeps the sign of `turn`, hence the step back into 0..gap.
    if (phase < 0) phase += gap;
    for (int i = 0; i < count; ++i) {
        const auto [point, way] = belt_place(belt, std::fmod(static_cast<float>(i) * gap + phase, round_way));
        screen.capsule(point - way * 1.7f, 1.25f, point + way * 1.7f, 1.25f,
                       {{0.38f, 0.40f, 0.45f}, {0.12f, 0.13f, 0.16f}});
    }
}

void draw_sprocket(const PartFrame& screen, Vec2 centre, float turn) {
    screen.disc(centre, 0.62f * track_radius, {0.52f, 0.55f, 0.60f}, 0.99f);
    screen.disc(centre, 0.3844f * track_radius, {0.26f, 0.28f, 0.32f}, 0.99f);
    for (int i = 0; i < 6; ++i) {
        const float angle = turn + static_cast<float>(i) * pi / 3;
        const Vec2 spoke = Vec2{std::cos(angle), std::sin(angle)} * track_radius;
        screen.line(centre + spoke * 0.16f, centre + spoke * 0.589f, 1.1f, {0.70f, 0.73f, 0.78f}, 0.95f);
    }
    screen.soft_disc(centre, 0.14f * track_radius, {0.95f, 0.88f, 0.70f}, 0.22f);
}

void draw_road_wheel(const PartFrame& screen, Vec2 centre) {
    screen.disc(centre, 0.4f * track_radius, {0.46f, 0.49f, 0.54f}, 0.99f);
    screen.disc(centre, 0.18f * track_radius, {0.22f, 0.24f, 0.28f}, 0.99f);
}

}  // namespace

void draw_plow_blade(const PlowFigure& figure) {
    const PartFrame& body = figure.body;
    draw_arms(figure, push_arms);
    // Takes no blade offset, as this post belongs to the body.
    body.capsule({28, -23.8f}, 1.8f, {28, -13.8f}, 2, {{0.38f, 0.42f, 0.48f}, {0.18f, 0.20f, 0.24f}});
    draw_ram(figure, {{28.2f, -23.4f}, {34.8f, -19.6f}, {41.2f, -16}, 2, 1.1f, 1.3f});
    draw_ram(figure, {{27, -11.4f}, {34.4f, -10.6f}, {42, -9.2f}, 1.9f, 1.05f, 1.2f});
    draw_arms(figure, blade_frame);
    // Covers the front ends of the arms, rams and frame, so it has to follow them; the edge then
    // goes on top.
    draw_blade_face(figure);
    draw_arms(figure, blade_edge);
    const Vec2 marker = on_blade(figure, {67, -38.5f}, 1);
    body.line(on_blade(figure, {67, -29}, 1), marker, 1.2f, {0.98f, 0.42f, 0.10f}, 0.98f);
    body.ellipse(marker, 1.8f, 1.8f, {{1, 0.94f, 0.42f}, {0.94f, 0.68f, 0.08f}});
}

void draw_plow_tracks(const PlowFigure& figure) {
    const PartFrame& screen = figure.screen;
    for (const float x : {rear_wheel.x, front_wheel.x}) {
        // With a share of 0.45 and a bob of 2, `loose` takes 1.1 off y, so these dark hollows
        // follow less than half of the bob.
        figure.body.ellipse(figure.loose({x, -11.8f}, 0.45f), 11.5f, 10.6f,
                            {{0.14f, 0.16f, 0.20f}, {0.06f, 0.07f, 0.09f}}, 0.98f);
        figure.body.ellipse(figure.loose({x, -11.2f}, 0.45f), 10.6f, 9.6f,
                            {{0.05f, 0.06f, 0.08f}, {0.04f, 0.05f, 0.07f}});
    }
    // In the air the wheels turn with the body.
    const auto wheel = [&](Vec2 p) {
        // Both frames give target pixels; dividing by the scale brings them back to the world px
        // that `screen` takes. On the ground the wheels ignore the body's rocking.
        const Vec2 px = figure.plow.falling ? figure.body.at(figure.loose(p, 0)) : figure.ground.at(p);
        return px * (1 / screen.scale);
    };
    const Vec2 rear = wheel(rear_wheel);
    const Vec2 front = wheel(front_wheel);
    if (!figure.plow.falling) {
        const Vec2 strut = figure.body.at({front_wheel.x, -14.5f}) * (1 / screen.scale);
        if (std::fabs(strut.y - front.y) > 1.5f) {
            screen.capsule(strut, 1.6f, front, 1.4f, {{0.34f, 0.38f, 0.44f}, {0.16f, 0.18f, 0.22f}}, 0.98f);
        }
    }

    const bool right = figure.plow.facing > 0;
    // Facing left, the front wheel is the left one on the screen. Swapping them keeps the belt
    // clockwise, so `turn` needs no change of sign.
    const TrackBelt belt(right ? rear : front, right ? front : rear);
    const float turn = figure.plow.wheel_turn;
    screen.capsule(belt.left, track_radius, belt.right, track_radius, {{0.20f, 0.21f, 0.25f}, {0.07f, 0.08f, 0.10f}});
    screen.capsule(belt.left, 0.72f * track_radius, belt.right, 0.72f * track_radius,
                   {{0.30f, 0.32f, 0.37f}, {0.15f, 0.16f, 0.19f}});
    draw_sprocket(screen, belt.left, turn);
    draw_sprocket(screen, belt.right, turn);
    for (const float share : {0.36f, 0.64f}) {
        draw_road_wheel(screen, mix(belt.left, belt.right, share) - belt.up * (0.34f * track_radius));
    }
    draw_tread(screen, belt, turn);
}
