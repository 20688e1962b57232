// The program's shapes beside the same ones drawn by Qt with smooth edges.

#include "draw/discs.h"
#include "draw/lines.h"
#include "draw/shaded.h"

#include <benchmark/benchmark.h>
#include <QImage>
#include <QPainter>

#include <vector>

namespace {

constexpr int width = 1920;
constexpr int height = 200;
// Off the pixel grid, so that edges run through pixels. Even the largest shape, 40 px, reaches
// only about 20 px from here and stays inside the 200 rows.
constexpr Vec2 middle{900.3f, 100.6f};
constexpr Rgb colour{0.9f, 0.4f, 0.2f};
constexpr ShadeColors fur{{0.98f, 0.72f, 0.42f}, {0.62f, 0.32f, 0.14f}};

struct Frame {
    // Has to stand before `buffer`, which is built from it: members are initialised in the order
    // of their declaration.
    std::vector<uint32_t> pixels = std::vector<uint32_t>(width * height);
    PixelBuffer buffer{pixels, width, height};
};

// A line or limb of this length at 30 degrees.
Vec2 half_way(float size) {
    // Half the cosine and half the sine of 30 degrees: size 40 gives (17.32, 10), which is 20
    // long. Callers go this far from the middle to both sides.
    return {0.433f * size, 0.25f * size};
}

QPointF point(Vec2 place) {
    return {place.x, place.y};
}

QColor qt_colour(Rgb from, float alpha = 1.0f) {
    return QColor::fromRgbF(from.r, from.g, from.b, alpha);
}

void soft_disc(benchmark::State& state) {
    Frame frame;
    const float radius = 0.5f * static_cast<float>(state.range(0));
    // Nothing is cleared between rounds, here or with Qt, so only the first one draws on empty
    // pixels.
    for (auto _ : state) fill_soft_disc(frame.buffer, middle, radius, colour, 0.8f);
}

void soft_disc_qt(benchmark::State& state) {
    QImage image(width, height, QImage::Format_ARGB32_Premultiplied);
    image.fill(0);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    // The default pen would add an outline to the disc.
    painter.setPen(Qt::NoPen);
    const double radius = 0.5 * static_cast<double>(state.range(0));
    for (auto _ : state) {
        // Made within the loop, so that its cost is timed along with the drawing.
        QRadialGradient gradient(point(middle), radius);
        gradient.setColorAt(0, qt_colour(colour, 0.8f));
        // 0.6 of the 0.8 in the middle.
        gradient.setColorAt(0.45, qt_colour(colour, 0.48f));
        gradient.setColorAt(1, qt_colour(colour, 0.0f));
        painter.setBrush(gradient);
        painter.drawEllipse(point(middle), radius, radius);
    }
}

void line(benchmark::State& state) {
    Frame frame;
    const Vec2 half = half_way(static_cast<float>(state.range(0)));
    for (auto _ : state) draw_line(frame.buffer, middle - half, middle + half, 2.0f, colour, 0.8f);
}

void line_qt(benchmark::State& state) {
    QImage image(width, height, QImage::Format_ARGB32_Premultiplied);
    image.fill(0);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    const Vec2 half = half_way(static_cast<float>(state.range(0)));
    for (auto _ : state) {
        // The round cap adds half the pen's width, 1 px, at both ends.
        painter.setPen(QPen(qt_colour(colour, 0.8f), 2.0, Qt::SolidLine, Qt::RoundCap));
        painter.drawLine(point(middle - half), point(middle + half));
    }
}

void shaded_capsule(benchmark::State& state) {
    Frame frame;
    const auto size = static_cast<float>(state.range(0));
    // The axis takes 0.75 of the size and the two round ends 0.125 each: 30 + 5 + 5 at size 40.
    const Vec2 half = half_way(0.75f * size);
    for (auto _ : state) {
        fill_shaded_capsule(frame.buffer, middle - half, 0.125f * size, middle + half, 0.125f * size, fur, 1.0f);
    }
}

void shaded_capsule_qt(benchmark::State& state) {
    QImage image(width, height, QImage::Format_ARGB32_Premultiplied);
    image.fill(0);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    const auto size = static_cast<float>(state.range(0));
    const Vec2 half = half_way(0.75f * size);
    // At right angles to the axis and one radius long: (-2.5, 4.32) at size 40, about 5 px. The
    // gradient thus runs from one edge of the capsule to the other.
    const Vec2 across{-0.0625f * size, 0.108f * size};
    for (auto _ : state) {
        QLinearGradient gradient(point(middle - across), point(middle + across));
        gradient.setColorAt(0, qt_colour(fur.light));
        gradient.setColorAt(1, qt_colour(fur.shade));
        // A line two radii wide with round caps has the capsule's outline.
        painter.setPen(QPen(gradient, 0.25 * size, Qt::SolidLine, Qt::RoundCap));
        painter.drawLine(point(middle - half), point(middle + half));
    }
}

void sizes(benchmark::internal::Benchmark* bench) {
    // Reaches the benchmarks as state.range(0). Both of a pair get the same sizes, so soft_disc/40
    // stands beside soft_disc_qt/40.
    for (const int size : {4, 8, 16, 24, 40}) bench->Arg(size);
}

BENCHMARK(soft_disc)->Apply(sizes);
BENCHMARK(soft_disc_qt)->Apply(sizes);
BENCHMARK(line)->Apply(sizes);
BENCHMARK(line_qt)->Apply(sizes);
BENCHMARK(shaded_capsule)->Apply(sizes);
BENCHMARK(shaded_capsule_qt)->Apply(sizes);

}  // namespace
