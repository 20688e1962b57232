// How the shapes of draw/shapes.h fill their pixels. draw/shapes.cpp compiles this for a `Lane` of one pixel and again
// for eight pixels side by side, so each formula stands here once and has no branches.

// How much of a pixel the shape covers, and how far its colour is from light to shade.
struct Dab {
    Lane weight;
    Lane shade;
};

// Pixel centres outside of this part of a row stay as they are.
struct Reach {
    float left;
    float right;
};

constexpr float everywhere = 1e9f;

inline Reach chord(Vec2 centre, float radius, float y) {
    const float rest = radius * radius - (y - centre.y) * (y - centre.y);
    if (!(rest > 0.0f)) return {1.0f, 0.0f};
    const float half = std::sqrt(rest);
    return {centre.x - half, centre.x + half};
}

// Where a row meets everything within `radius` of a line, at most a little more.
inline Reach around_line(Vec2 from, Vec2 to, float radius, float y) {
    const float dy = to.y - from.y;
    float first = 0.0f;
    float last = 1.0f;
    if (std::fabs(dy) > 0.75f) {
        first = clamp_to((y - from.y - radius) / dy, 0.0f, 1.0f);
        last = clamp_to((y - from.y + radius) / dy, 0.0f, 1.0f);
    }
    const float x0 = from.x + (to.x - from.x) * first;
    const float x1 = from.x + (to.x - from.x) * last;
    return {std::min(x0, x1) - radius, std::max(x0, x1) + radius};
}

// The part of a row on the inner side of an edge, half a pixel further out.
inline void cut(Reach& reach, float x, float rest) {
    const float slope = std::fabs(x) > 1e-6f ? x : std::copysign(1e-6f, x);
    const float limit = (0.5f - rest) / slope;
    if (slope > 0.0f)
        reach.right = std::min(reach.right, limit);
    else
        reach.left = std::max(reach.left, limit);
}

inline Reach reach(const SoftDisc& disc, float y) {
    return chord(disc.centre, disc.reach, y);
}

inline Dab dab(const SoftDisc& disc, Lane x, float y) {
    const float inverse = 1.0f / disc.radius;
    const Lane dx = (x - disc.centre.x) * inverse;
    const float dy = (y - disc.centre.y) * inverse;
    const Lane distance = root(dx * dx + dy * dy);
    // Two straight slopes that cross at 0.45 of the radius.
    const Lane falloff = smaller((1.0f - distance) * (12.0f / 11.0f), 1.0f - distance * (8.0f / 9.0f));
    return {larger(falloff, 0.0f) * disc.alpha, splat(0.0f)};
}

inline Reach reach(const SolidDisc& disc, float y) {
    return chord(disc.centre, disc.radius + 0.5f, y);
}

inline Dab dab(const SolidDisc& disc, Lane x, float y) {
    const Lane dx = x - disc.centre.x;
    const float dy = y - disc.centre.y;
    return {unit(disc.radius + 0.5f - root(dx * dx + dy * dy)) * disc.alpha, splat(0.0f)};
}

inline Reach reach(const Glow& glow, float y) {
    return chord(glow.centre, glow.reach, y);
}

inline Dab dab(const Glow& glow, Lane x, float y) {
    const float inverse = 1.0f / glow.radius;
    const Lane dx = (x - glow.centre.x) * inverse;
    const float dy = (y - glow.centre.y) * inverse;
    const Lane s = larger(1.0f - (dx * dx + dy * dy), 0.0f);
    const Lane s2 = s * s;
    return {smaller(glow.halo * s2 + glow.core * s2 * s2 * s2, 1.0f), splat(0.0f)};
}

inline Reach reach(const Sparkle&, float) {
    return {-everywhere, everywhere};
}

// One arm: `along` and `across` are distances from the middle.
inline Lane sparkle_arm(const Sparkle& sparkle, Lane along, Lane across) {
    const Lane way = smaller(magnitude(along) * (1.0f / sparkle.reach), 1.0f);
    const Lane width = (1.0f - 0.62f * way) * sparkle.arm_width;
    const Lane side = larger(1.0f - magnitude(across) / width, 0.0f);
    return (1.0f - way) * (1.0f - way) * side * side;
}

inline Dab dab(const Sparkle& sparkle, Lane x, float y) {
    const Lane dx = x - sparkle.centre.x;
    const float dy = y - sparkle.centre.y;
    const Lane u = sparkle.cosine * dx + sparkle.sine * dy;
    const Lane v = sparkle.cosine * dy - sparkle.sine * dx;
    const Lane middle = larger(1.0f - root(u * u + v * v) * (1.0f / sparkle.core), 0.0f);
    const Lane dark =
        (1.0f - 0.88f * middle * middle) * (1.0f - sparkle_arm(sparkle, u, v)) * (1.0f - sparkle_arm(sparkle, v, u));
    const Lane cover = unit(1.0f - dark);
    return {above(cover * sparkle.alpha, 0.008f), cover};
}

inline Reach reach(const Limb& limb, float y) {
    return around_line(limb.from, limb.to, std::max(limb.from_radius, limb.to_radius) + 0.5f, y);
}

inline Dab dab(const Limb& limb, Lane x, float y) {
    const float dx = limb.to.x - limb.from.x;
    const float dy = limb.to.y - limb.from.y;
    const Lane px = x - limb.from.x;
    const float py = y - limb.from.y;
    const Lane way = unit((px * dx + py * dy) * (1.0f / std::max(dx * dx + dy * dy, 0.0001f)));
    const Lane ex = px - way * dx;
    const Lane ey = py - way * dy;
    const Lane radius = limb.from_radius + way * (limb.to_radius - limb.from_radius);
    return {unit(radius + 0.5f - root(ex * ex + ey * ey)) * limb.alpha, unit(ey / larger(radius, 1.0f) * 0.5f + 0.5f)};
}

inline Reach reach(const Streak& streak, float y) {
    return around_line(streak.from, streak.to, std::max(streak.from_radius, streak.to_radius) + 0.6f, y);
}

inline Dab dab(const Streak& streak, Lane x, float y) {
    const float dx = streak.to.x - streak.from.x;
    const float dy = streak.to.y - streak.from.y;
    const Lane px = x - streak.from.x;
    const float py = y - streak.from.y;
    const Lane way = unit((px * dx + py * dy) * (1.0f / (dx * dx + dy * dy)));
    const Lane ex = px - way * dx;
    const Lane ey = py - way * dy;
    const Lane radius = streak.from_radius + way * (streak.to_radius - streak.from_radius) + 0.6f;
    const Lane alpha = streak.from_alpha + way * way * (streak.to_alpha - streak.from_alpha);
    return {above(unit((radius - root(ex * ex + ey * ey)) * (1.0f / 1.15f)) * alpha, 0.004f), splat(0.0f)};
}

inline Reach reach(const Ellipse& ellipse, float y) {
    const float edge = 1.0f + 0.5f / std::min(ellipse.rx, ellipse.ry);
    const float a = ellipse.cosine / ellipse.rx;
    const float b = ellipse.sine / ellipse.ry;
    const float c = ellipse.sine / ellipse.rx;
    const float d = ellipse.cosine / ellipse.ry;
    const float dy = y - ellipse.centre.y;
    const float square = a * a + b * b;
    const float height = dy / (ellipse.rx * ellipse.ry);
    const float rest = square * edge * edge - height * height;
    if (!(rest > 0.0f)) return {1.0f, 0.0f};
    const float middle = ellipse.centre.x - (a * c - b * d) * dy / square;
    const float half = std::sqrt(rest) / square;
    return {middle - half, middle + half};
}

inline Dab dab(const Ellipse& ellipse, Lane x, float y) {
    const Lane dx = x - ellipse.centre.x;
    const float dy = y - ellipse.centre.y;
    const Lane u = (ellipse.cosine * dx + ellipse.sine * dy) * (1.0f / ellipse.rx);
    const Lane v = (ellipse.cosine * dy - ellipse.sine * dx) * (1.0f / ellipse.ry);
    const Lane outside = (root(u * u + v * v) - 1.0f) * std::min(ellipse.rx, ellipse.ry);
    return {unit(0.5f - outside) * ellipse.alpha, unit(v * 0.5f + 0.5f)};
}

inline Reach reach(const RoundBox& box, float y) {
    Reach row{-everywhere, everywhere};
    const float dy = y - box.centre.y;
    cut(row, box.cosine, box.sine * dy - box.half_w);
    cut(row, -box.cosine, -box.sine * dy - box.half_w);
    cut(row, -box.sine, box.cosine * dy - box.half_h);
    cut(row, box.sine, -box.cosine * dy - box.half_h);
    return {row.left + box.centre.x, row.right + box.centre.x};
}

inline Dab dab(const RoundBox& box, Lane x, float y) {
    const Lane dx = x - box.centre.x;
    const float dy = y - box.centre.y;
    const Lane u = box.cosine * dx + box.sine * dy;
    const Lane v = box.cosine * dy - box.sine * dx;
    const Lane qx = magnitude(u) - (box.half_w - box.corner);
    const Lane qy = magnitude(v) - (box.half_h - box.corner);
    const Lane ox = larger(qx, 0.0f);
    const Lane oy = larger(qy, 0.0f);
    const Lane distance = smaller(larger(qx, qy), 0.0f) + root(ox * ox + oy * oy) - box.corner;
    return {unit(0.5f - distance) * box.alpha, unit(v * (0.5f / std::max(box.half_h, 1.0f)) + 0.5f)};
}

inline Reach reach(const Polygon& polygon, float y) {
    Reach row{-everywhere, everywhere};
    for (const Edge& edge : polygon.edges) cut(row, edge.x, edge.y * y + edge.offset);
    return row;
}

inline Lane outside(const Edge& edge, Lane x, float y) {
    return edge.x * x + (edge.y * y + edge.offset);
}

inline Dab dab(const Polygon& polygon, Lane x, float y) {
    const auto& edges = polygon.edges;
    const Lane furthest = larger(larger(outside(edges[0], x, y), outside(edges[1], x, y)),
                                 larger(outside(edges[2], x, y), outside(edges[3], x, y)));
    return {unit(0.5f - furthest) * polygon.alpha, splat(clamp_to((y - polygon.top) / polygon.height, 0.0f, 1.0f))};
}

// The shape comes by value, so that writing pixels can't change it.
template <typename Brush, typename Shape>
void fill_rows(const PixelBuffer& target, const PixelBox& box, Shape shape, Brush brush) {
    const auto left = static_cast<float>(box.x0);
    const auto right = static_cast<float>(box.x1);
    const bool narrow = box.x1 - box.x0 <= lanes;
    for (int y = box.y0; y < box.y1; ++y) {
        const float middle = static_cast<float>(y) + 0.5f;
        int first = box.x0;
        int end = box.x1;
        if (!narrow) {
            const Reach part = reach(shape, middle);
            first = static_cast<int>(clamp_to(part.left - 0.5f, left, right));
            end = static_cast<int>(clamp_to(part.right + 0.5f, left, right));
        }
        uint32_t* row = target.row(y);
        for (int x = first; x < end; x += lanes) {
            const Group group(x, end, target.width);
            const Dab here = dab(shape, group.centres, middle);
            brush.blend(row, group, here.weight, here.shade);
        }
    }
}

template <typename Shape>
void fill(const PixelBuffer& target, const PixelBox& box, const Shape& shape, const ShadeColors& colours) {
    if (colours.light == colours.shade)
        fill_rows(target, box, shape, FlatBrush(colours.light));
    else
        fill_rows(target, box, shape, ShadedBrush(colours));
}
