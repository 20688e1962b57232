// How the shapes of draw/shapes.h fill their pixels. draw/shape_fill.cpp compiles this for a `Lane` of one pixel and
// again for eight pixels side by side, so each formula stands here once and has no branches.

// How much of a pixel the shape covers, in parts of `whole`, and how far its colour is from light to shade, 0..1.
struct Dab {
    Lane weight;
    Lane shade;
};

// An alpha of a whole shape as a weight of its pixels.
inline float weight_of(float alpha) {
    return std::min(alpha, 1.0f) * whole;
}

// The part of a row that a shape may touch; a little more does no harm.
struct Reach {
    float left = -1e9f;
    float right = 1e9f;
};

constexpr Reach nothing{1.0f, 0.0f};

inline Reach chord(Vec2 centre, float radius, float y) {
    const float rest = radius * radius - (y - centre.y) * (y - centre.y);
    if (!(rest > 0.0f)) return nothing;
    const float half = std::sqrt(rest);
    return {centre.x - half, centre.x + half};
}

// A shape with what all its pixels share: `reach` for a row, `dab` for the pixels of a row.
template <typename Shape>
struct Form;

template <>
struct Form<SoftDisc> {
    SoftDisc disc;
    float inverse;
    float alpha;

    explicit Form(const SoftDisc& shape) : disc(shape), inverse(1.0f / shape.radius), alpha(weight_of(shape.alpha)) {}

    Reach reach(float y) const { return chord(disc.centre, disc.reach, y); }

    Dab dab(Lane x, float y) const {
        const Lane dx = x * inverse - disc.centre.x * inverse;
        const float dy = (y - disc.centre.y) * inverse;
        const Lane distance = root(dx * dx + dy * dy);
        // Two straight slopes that cross at 0.45 of the radius.
        const Lane falloff = smaller(12.0f / 11.0f - distance * (12.0f / 11.0f), 1.0f - distance * (8.0f / 9.0f));
        return {larger(falloff, 0.0f) * alpha, splat(0.0f)};
    }
};

template <>
struct Form<SolidDisc> {
    SolidDisc disc;
    float alpha;

    explicit Form(const SolidDisc& shape) : disc(shape), alpha(weight_of(shape.alpha)) {}

    Reach reach(float y) const { return chord(disc.centre, disc.radius + 0.5f, y); }

    Dab dab(Lane x, float y) const {
        const Lane dx = x - disc.centre.x;
        const float dy = y - disc.centre.y;
        return {unit(disc.radius + 0.5f - root(dx * dx + dy * dy)) * alpha, splat(0.0f)};
    }
};

template <>
struct Form<Glow> {
    Glow glow;
    float inverse;
    float halo;
    float core;

    explicit Form(const Glow& shape)
        : glow(shape), inverse(1.0f / shape.radius), halo(shape.halo * whole), core(shape.core * whole) {}

    Reach reach(float y) const { return chord(glow.centre, glow.reach, y); }

    Dab dab(Lane x, float y) const {
        const Lane dx = x * inverse - glow.centre.x * inverse;
        const float dy = (y - glow.centre.y) * inverse;
        const Lane s = larger(1.0f - (dx * dx + dy * dy), 0.0f);
        const Lane s2 = s * s;
        return {smaller(s2 * (halo + core * s2 * s2), whole), splat(0.0f)};
    }
};

template <>
struct Form<Sparkle> {
    Sparkle sparkle;

    explicit Form(const Sparkle& shape) : sparkle(shape) {}

    Reach reach(float y) const { return chord(sparkle.centre, sparkle.reach, y); }

    // One arm; `along` and `across` are distances from the middle.
    Lane arm(Lane along, Lane across) const {
        const Lane way = smaller(magnitude(along) * (1.0f / sparkle.reach), 1.0f);
        const Lane width = (1.0f - 0.62f * way) * sparkle.arm_width;
        const Lane side = larger(1.0f - magnitude(across) / width, 0.0f);
        return (1.0f - way) * (1.0f - way) * side * side;
    }

    Dab dab(Lane x, float y) const {
        const Lane dx = x - sparkle.centre.x;
        const float dy = y - sparkle.centre.y;
        const Lane u = sparkle.cosine * dx + sparkle.sine * dy;
        const Lane v = sparkle.cosine * dy - sparkle.sine * dx;
        const Lane middle = larger(1.0f - root(dx * dx + dy * dy) * (1.0f / sparkle.core), 0.0f);
        const Lane cover = unit(1.0f - (1.0f - 0.88f * middle * middle) * (1.0f - arm(u, v)) * (1.0f - arm(v, u)));
        return {above(cover * std::min(sparkle.alpha, 1.0f), 0.008f) * whole, cover};
    }
};

// A line from one place to another, seen from its pixels.
struct Way {
    Vec2 from;
    Vec2 way;
    Vec2 part;  // of the whole way, for each px right and down
    // Where a row crosses the line, and how far to both sides a strip of the line's reach goes on in that row.
    float slope = 0;
    float half_row = 1e9f;

    Way(Vec2 start, Vec2 end, float reach) : from(start), way(end - start) {
        const float length2 = std::max(way.x * way.x + way.y * way.y, 0.0001f);
        part = way * (1.0f / length2);
        if (std::fabs(way.y) > 0.01f) {
            slope = way.x / way.y;
            half_row = reach * std::sqrt(length2) / std::fabs(way.y);
        }
    }

    Reach reach(float y) const {
        const float middle = from.x + (y - from.y) * slope;
        return {middle - half_row, middle + half_row};
    }

    // How far along the line the nearest point lies, 0..1.
    Lane along(Lane px, float py) const { return unit(px * part.x + py * part.y); }
};

template <>
struct Form<Limb> {
    Limb limb;
    Way line;
    float alpha;

    explicit Form(const Limb& shape)
        : limb(shape),
          line(limb.from, limb.to, std::max(limb.from_radius, limb.to_radius) + 0.5f),
          alpha(weight_of(limb.alpha)) {}

    Reach reach(float y) const { return line.reach(y); }

    Dab dab(Lane x, float y) const {
        const Lane px = x - limb.from.x;
        const float py = y - limb.from.y;
        const Lane along = line.along(px, py);
        const Lane dx = px - along * line.way.x;
        const Lane dy = py - along * line.way.y;
        const Lane radius = limb.from_radius + along * (limb.to_radius - limb.from_radius);
        return {unit(radius + 0.5f - root(dx * dx + dy * dy)) * alpha,
                unit(dy * inverse(larger(radius, 1.0f)) * 0.5f + 0.5f)};
    }
};

template <>
struct Form<Streak> {
    Streak streak;
    Way line;

    explicit Form(const Streak& shape)
        : streak(shape), line(streak.from, streak.to, std::max(streak.from_radius, streak.to_radius) + 0.6f) {}

    Reach reach(float y) const { return line.reach(y); }

    Dab dab(Lane x, float y) const {
        const Lane px = x - streak.from.x;
        const float py = y - streak.from.y;
        const Lane along = line.along(px, py);
        const Lane dx = px - along * line.way.x;
        const Lane dy = py - along * line.way.y;
        const Lane radius = streak.from_radius + along * (streak.to_radius - streak.from_radius) + 0.6f;
        const Lane alpha = streak.from_alpha + along * along * (streak.to_alpha - streak.from_alpha);
        return {above(unit((radius - root(dx * dx + dy * dy)) * (1.0f / 1.15f)) * alpha, 0.004f) * whole, splat(0.0f)};
    }
};

template <>
struct Form<Ellipse> {
    Ellipse ellipse;
    float smaller_radius;
    // Pixels to the ellipse's own axes, where it is a circle of radius 1.
    float ux, uy, vx, vy;
    // A row's middle moves with `lean`; `square` and `edge2` give its half width.
    float square;
    float lean;
    float edge2;

    explicit Form(const Ellipse& shape)
        : ellipse(shape),
          smaller_radius(std::min(shape.rx, shape.ry)),
          ux(shape.cosine / shape.rx),
          uy(shape.sine / shape.rx),
          vx(-shape.sine / shape.ry),
          vy(shape.cosine / shape.ry),
          square(ux * ux + vx * vx),
          lean(-(ux * uy + vx * vy) / square) {
        const float edge = 1.0f + 0.5f / smaller_radius;
        edge2 = edge * edge;
    }

    Reach reach(float y) const {
        const float dy = y - ellipse.centre.y;
        const float height = dy * (ux * vy - uy * vx);
        const float rest = square * edge2 - height * height;
        if (!(rest > 0.0f)) return nothing;
        const float middle = ellipse.centre.x + lean * dy;
        const float half = std::sqrt(rest) / square;
        return {middle - half, middle + half};
    }

    Dab dab(Lane x, float y) const {
        const Lane dx = x - ellipse.centre.x;
        const float dy = y - ellipse.centre.y;
        const Lane u = dx * ux + dy * uy;
        const Lane v = dx * vx + dy * vy;
        return {unit(0.5f + smaller_radius - root(u * u + v * v) * smaller_radius) * weight_of(ellipse.alpha),
                unit(v * 0.5f + 0.5f)};
    }
};

template <>
struct Form<Ring> {
    Ring ring;
    Vec2 inverse;

    explicit Form(const Ring& shape) : ring(shape), inverse{1.0f / shape.rx, 1.0f / shape.ry} {}

    Reach reach(float) const { return {}; }

    Dab dab(Lane x, float y) const {
        const Lane dx = (x - ring.centre.x) * inverse.x;
        const float dy = (y - ring.centre.y) * inverse.y;
        // Distance to the outline, from the slope of dx² + dy² - 1.
        const Lane slope_x = dx * inverse.x;
        const float slope_y = dy * inverse.y;
        const Lane slope = 2.0f * root(slope_x * slope_x + slope_y * slope_y);
        const Lane distance = magnitude(dx * dx + dy * dy - 1.0f) / larger(slope, 1e-5f);
        const float lower = clamp_to(dy, 0.0f, 1.0f);
        return {unit((ring.half_width + 0.6f - distance) * (1.0f / 1.15f)) *
                    weight_of(ring.alpha * (0.84f + 0.24f * lower)),
                splat(lower)};
    }
};

template <>
struct Form<Fan> {
    Fan fan;
    Vec2 upper;  // directions of its two straight edges
    Vec2 lower;
    float per_soft;
    float per_length;
    float alpha;

    explicit Form(const Fan& shape)
        : fan(shape),
          upper{std::cos(fan.from - fan.soft_angle), std::sin(fan.from - fan.soft_angle)},
          lower{std::cos(fan.to + fan.soft_angle), std::sin(fan.to + fan.soft_angle)},
          per_soft(1.0f / fan.soft),
          per_length(1.0f / std::max(fan.outer - fan.inner, 1.0f)),
          alpha(weight_of(fan.alpha)) {}

    Reach reach(float) const { return {}; }

    Dab dab(Lane x, float y) const {
        const Lane dx = (x - fan.centre.x) * fan.side;
        const float dy = (y - fan.centre.y) / fan.flatness;
        const Lane distance = root(dx * dx + dy * dy);
        const Lane per_angle = inverse(larger(distance * fan.soft_angle, 0.01f));
        const Lane between = unit((dy * upper.x - dx * upper.y) * per_angle) *
                             unit((dx * lower.y - dy * lower.x) * per_angle);
        const Lane in = unit((distance - (fan.inner - fan.soft)) * per_soft);
        const Lane out = unit((fan.outer + fan.soft - distance) * per_soft);
        // The rim is lighter and denser.
        const Lane way = unit((distance - fan.inner) * per_length);
        const Lane rim = larger(way - 0.72f, 0.0f);
        return {between * in * out * (0.4f + 0.643f * rim) * alpha, unit(way * 0.6f + rim * 1.43f)};
    }
};

template <>
struct Form<GlowLines> {
    GlowLines glow;

    explicit Form(const GlowLines& shape) : glow(shape) {}

    Reach reach(float) const { return {}; }

    Dab dab(Lane x, float y) const {
        Lane nearest = splat(1e9f);
        for (const GlowLine& line : glow.lines) {
            const Vec2 way = line.to - line.from;
            const float inverse_length2 = 1.0f / std::max(way.x * way.x + way.y * way.y, 0.0001f);
            const Lane px = x - line.from.x;
            const float py = y - line.from.y;
            const Lane along = unit((px * way.x + py * way.y) * inverse_length2);
            const Lane dx = px - along * way.x;
            const Lane dy = py - along * way.y;
            nearest = smaller(nearest, dx * dx + dy * dy);
        }
        const Lane distance = root(nearest);
        const Lane fade = larger(1.0f - distance * (1.0f / std::max(glow.halo, 1.0f)), 0.0f);
        const Lane halo = fade * fade * fade * (0.62f * glow.alpha);
        const Lane core = unit(glow.core + 0.5f - distance) * (0.94f * glow.alpha);
        // The line lies over its halo.
        const Lane rest = halo * (1.0f - core);
        const Lane weight = core + rest;
        return {weight * whole, rest / larger(weight, 1e-6f)};
    }
};

// Where a row crosses an edge, half a pixel further out: left + slope * y, or right.
struct Cut {
    bool on_left;
    float offset;
    float slope;

    explicit Cut(const Edge& edge) {
        const float inverse = 1.0f / (std::fabs(edge.x) > 1e-6f ? edge.x : 1e-6f);
        on_left = inverse < 0.0f;
        offset = (0.5f - edge.offset) * inverse;
        slope = -edge.y * inverse;
    }

    void apply(Reach& reach, float y) const {
        const float place = offset + slope * y;
        if (on_left)
            reach.left = std::max(reach.left, place);
        else
            reach.right = std::min(reach.right, place);
    }
};

template <>
struct Form<RoundBox> {
    RoundBox box;
    float shade;
    std::array<Cut, 4> cuts;

    explicit Form(const RoundBox& shape)
        : box(shape),
          shade(0.5f / std::max(shape.half_h, 1.0f)),
          cuts{Cut({box.cosine, box.sine, -box.half_w}), Cut({-box.cosine, -box.sine, -box.half_w}),
               Cut({-box.sine, box.cosine, -box.half_h}), Cut({box.sine, -box.cosine, -box.half_h})} {}

    Reach reach(float y) const {
        Reach row;
        for (const Cut& cut : cuts) cut.apply(row, y - box.centre.y);
        return {row.left + box.centre.x, row.right + box.centre.x};
    }

    Dab dab(Lane x, float y) const {
        const Lane dx = x - box.centre.x;
        const float dy = y - box.centre.y;
        const Lane u = box.cosine * dx + box.sine * dy;
        const Lane v = box.cosine * dy - box.sine * dx;
        const Lane qx = magnitude(u) - (box.half_w - box.corner);
        const Lane qy = magnitude(v) - (box.half_h - box.corner);
        const Lane ox = larger(qx, 0.0f);
        const Lane oy = larger(qy, 0.0f);
        const Lane outside = smaller(larger(qx, qy), 0.0f) + root(ox * ox + oy * oy) - box.corner;
        return {unit(0.5f - outside) * weight_of(box.alpha), unit(v * shade + 0.5f)};
    }
};

template <>
struct Form<Polygon> {
    Polygon polygon;
    float top;
    float inverse_height;
    std::array<Cut, 4> cuts;

    explicit Form(const Polygon& shape)
        : polygon(shape),
          top(shape.corners.y0),
          inverse_height(1.0f / std::max(shape.corners.y1 - shape.corners.y0, 1.0f)),
          cuts{Cut(shape.edges[0]), Cut(shape.edges[1]), Cut(shape.edges[2]), Cut(shape.edges[3])} {}

    Reach reach(float y) const {
        Reach row;
        for (const Cut& cut : cuts) cut.apply(row, y);
        return row;
    }

    Lane outside(size_t i, Lane x, float y) const {
        const Edge& edge = polygon.edges[i];
        return edge.x * x + (edge.y * y + edge.offset);
    }

    Dab dab(Lane x, float y) const {
        const Lane furthest =
            larger(larger(outside(0, x, y), outside(1, x, y)), larger(outside(2, x, y), outside(3, x, y)));
        return {unit(0.5f - furthest) * weight_of(polygon.alpha),
                splat(clamp_to((y - top) * inverse_height, 0.0f, 1.0f))};
    }
};

// The form comes by value, so that writing pixels can't change it.
template <typename Brush, typename Shape>
void fill_rows(const PixelBuffer& target, const PixelBox& box, Form<Shape> form, Brush brush) {
    const auto left = static_cast<float>(box.x0);
    const auto right = static_cast<float>(box.x1);
    const bool narrow = box.x1 - box.x0 <= lanes;
    for (int y = box.y0; y < box.y1; ++y) {
        const float middle = static_cast<float>(y) + 0.5f;
        float first = left;
        float end = right;
        if (!narrow) {
            const Reach reach = form.reach(middle);
            first = std::floor(std::min(std::max(left, reach.left + 0.5f), right));
            end = std::floor(std::min(std::max(left, reach.right + 0.5f), right));
        }
        uint32_t* row = target.row(y);
        const uint32_t* stop = row + static_cast<int>(end);
        Lane x = centres_from(first);
        for (uint32_t* pixels = row + static_cast<int>(first); pixels < stop; pixels += lanes, x = x + lanes) {
            const Dab dab = form.dab(x, middle);
            lay(pixels, brush, only_before(x, end, dab.weight), dab.shade);
        }
    }
}

template <typename Shape>
void fill(const PixelBuffer& target, const PixelBox& box, const Shape& shape, const ShadeColors& colours) {
    const Form<Shape> form(shape);
    if (colours.light == colours.shade)
        fill_rows(target, box, form, FlatBrush(colours.light));
    else
        fill_rows(target, box, form, ShadedBrush(colours));
}
