/*
 * Draws smooth boxes, paths, pictures and wrapped text into premultiplied ARGB pixels that belong
 * to the caller. make_canvas checks the sizes and returns a canvas that works directly in that
 * memory, so the pixels must outlive it. Boxes and discs are blended in by hand in
 * paint_round_box; the rest goes through a QPainter on the same memory, and both follow the
 * painter's transform. TextBlock lays out text for drawing and for measuring, so both break lines
 * alike at the same width.
 */
#include "platform/canvas.h"

#include <QFont>
#include <QFontDatabase>
#include <QFontMetricsF>
#include <QGuiApplication>
#include <QImage>
#include <QPainter>
#include <QPainterPath>
#include <QTextLayout>
#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace {

// Sizes are meant for letters whose x-height is half an em. `fit` brings other faces to about that height and width.
struct Face {
    const char* family;
    double fit;
};

// Searched from the front, so the order is a ranking.
constexpr std::array sans_faces{Face{"Segoe UI", 1.0},   Face{"Open Sans", 0.94},       Face{"Noto Sans", 0.935},
                                Face{"Cantarell", 0.97}, Face{"Liberation Sans", 0.95}, Face{"DejaVu Sans", 0.86}};
constexpr std::array serif_faces{Face{"Georgia", 1.0}, Face{"Noto Serif", 0.92}, Face{"Liberation Serif", 1.06},
                                 Face{"DejaVu Serif", 0.88}};

constexpr double line_height = 1.33;  // em

template <size_t n>
const Face& installed_face(const std::array<Face, n>& faces) {
    for (const Face& face : faces) {
        if (QFontDatabase::hasFamily(QLatin1String(face.family))) return face;
    }
    // With none installed the last face is named anyway. Qt then substitutes another, still sized
    // by this face's fit.
    return faces.back();
}

const Face& face_of(const TextStyle& style) {
    // Looked up at the first call and kept, so a font installed later goes unnoticed. The search
    // needs the application object, which is why callers check fonts_ready first.
    static const Face& sans = installed_face(sans_faces);
    static const Face& serif = installed_face(serif_faces);
    return style.serif ? serif : sans;
}

// Fonts exist only together with the application object.
bool fonts_ready() {
    return QGuiApplication::instance() != nullptr;
}

// Qt rounds the sizes of fonts to whole pixels. So a text is laid out large and drawn smaller, in its exact size.
constexpr double layout_size = 128;  // px

// `size` is the em height in px.
QFont font_of(const TextStyle& style, int weight, double size) {
    const Face& face = face_of(style);
    QFont font(QString::fromLatin1(face.family));
    // DejaVu Sans at 128 px becomes 110 (128 x 0.86 = 110.08). Qt refuses pixel sizes below 1.
    font.setPixelSize(std::max(static_cast<int>(std::lround(size * face.fit)), 1));
    font.setWeight(static_cast<QFont::Weight>(std::clamp(weight, 1, 1000)));
    font.setItalic(style.italic);
    font.setStyleStrategy(QFont::StyleStrategy(QFont::PreferAntialias | QFont::NoSubpixelAntialias));
    font.setHintingPreference(QFont::PreferNoHinting);
    return font;
}

// A text broken into lines, in px.
class TextBlock {
public:
    TextBlock(std::string_view utf8, const TextStyle& style, double width, double scale)
        : factor_(style.size * scale / layout_size) {
        QString text = QString::fromUtf8(utf8);
        // This is -1 without a line break and 0 when the text starts with one; neither counts as a
        // title below. The replacement swaps one character for one, so the index stays right.
        const auto title_end = text.indexOf(u'\n');
        // QTextLayout breaks lines at this separator, not at a newline character.
        text.replace(u'\n', QChar::LineSeparator);
        layout_.setText(text);
        layout_.setFont(font_of(style, style.weight, layout_size));

        const bool has_title = style.title_weight > 0 && title_end > 0;
        // In units of the layout: a title of 18 over text of 12 is set at 128 x 18 / 12 = 192.
        const double title_size = style.title_size > 0 ? layout_size * style.title_size / style.size : layout_size;
        const QFont title_font = font_of(style, style.title_weight, title_size);
        if (has_title) {
            QTextLayout::FormatRange title;
            title.start = 0;
            title.length = static_cast<int>(title_end);
            title.format.setFont(title_font);
            layout_.setFormats({title});
        }

        QTextOption option;
        option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
        option.setAlignment(style.align == TextAlign::Leading  ? Qt::AlignLeft
                            : style.align == TextAlign::Centre ? Qt::AlignHCenter
                                                               : Qt::AlignRight);
        layout_.setTextOption(option);

        // Capitals stand in the middle of their line, whatever the face leaves above and below them.
        layout_.beginLayout();
        for (QTextLine line = layout_.createLine(); line.isValid(); line = layout_.createLine()) {
            // Further lines of a wrapped title also start before its end, so they get the title's
            // height.
            const bool title = has_title && line.textStart() < title_end;
            const double height = (title ? title_size : layout_size) * line_height;
            const double capitals = QFontMetricsF(title ? title_font : layout_.font()).capHeight();
            // The layout is larger than the result, so its width grows by the same ratio: 96 px at
            // factor 0.1875 are 512 units. The minimum covers widths of zero or less.
            line.setLineWidth(std::max(width / factor_, 1.0));
            // Puts the baseline at y = 0, so draw only has to move the painter to the stored
            // baseline.
            line.setPosition({0.0, -line.ascent()});
            // With a height of 170 and capitals of 90 the baseline lies 130 below the line's top,
            // which leaves 40 above the capitals and 40 below them.
            baselines_.push_back(height_ + (height + capitals) / 2.0 * factor_);
            height_ += height * factor_;
            width_ = std::max(width_, line.naturalTextWidth() * factor_);
        }
        layout_.endLayout();
    }

    double width() const { return width_; }
    double height() const { return height_; }

    // Lines stand on whole pixels, where their letters are sharpest.
    void draw(QPainter& painter, double left, double top) const {
        for (int i = 0; i < layout_.lineCount(); ++i) {
            // Rounded only here: the stored baselines stay exact, so the rounding of one line
            // doesn't push the next.
            const double baseline = std::round(top + baselines_[static_cast<size_t>(i)]);
            painter.save();
            painter.translate(left, baseline);
            painter.scale(factor_, factor_);
            layout_.lineAt(i).draw(&painter, {0.0, 0.0});
            painter.restore();
        }
    }

private:
    QTextLayout layout_;
    double factor_;  // px for each of the layout's
    std::vector<double> baselines_;
    double width_ = 0;
    double height_ = 0;
};

QColor to_qt(Rgba colour) {
    return QColor::fromRgbF(std::clamp(colour.r, 0.0f, 1.0f), std::clamp(colour.g, 0.0f, 1.0f),
                            std::clamp(colour.b, 0.0f, 1.0f), std::clamp(colour.a, 0.0f, 1.0f));
}

QRectF to_qt(const Rect& box) {
    return QRectF(QPointF(box.x0, box.y0), QPointF(box.x1, box.y1));
}

// Distance of a pixel to the edge of a box with round corners, negative inside. In device px.
struct RoundBox {
    QRectF box;
    double radius;

    // Inside, the nearer side counts: the centre of a 100 x 40 box with radius 10 gives across -40
    // and down -10, so 0 - 10 - 10 = -20. At the box's sharp corner both are 10, and hypot gives
    // 14.1 - 10 = 4.1, outside the curve.
    double distance(double x, double y) const {
        const double across = std::fabs(x - box.center().x()) - box.width() / 2 + radius;
        const double down = std::fabs(y - box.center().y()) - box.height() / 2 + radius;
        return std::hypot(std::max(across, 0.0), std::max(down, 0.0)) + std::min(std::max(across, down), 0.0) - radius;
    }
};

// Share of a pixel that lies inside an edge, from the distance of its middle.
double inside(double distance) {
    // A pixel whose middle lies on the edge is half covered; from half a pixel inside it is full.
    return std::clamp(0.5 - distance, 0.0, 1.0);
}

// Source over for a row of pixels, two channels at a time.
void blend_row(uint32_t* row, int count, Rgba colour, double cover) {
    const double alpha = std::clamp<double>(colour.a, 0, 1) * cover;
    const auto channel = [alpha](double value) { return static_cast<uint32_t>(value * alpha * 255 + 0.5); };
    // At alpha 0.5 channel(1) is 128 and 127 is kept. While the colour's channels lie between 0
    // and 1, none exceeds channel(1), so new and kept parts sum to 255 at most and can't carry
    // into the neighbouring channel.
    const uint32_t keep = 255 - channel(1);
    const uint32_t red_blue = channel(colour.r) << 16 | channel(colour.b);
    const uint32_t alpha_green = channel(1) << 16 | channel(colour.g);
    // The two channels lie 16 bits apart, and 255 x 255 + 128 = 65153 still fits below the upper
    // one. For 255 x 127 = 32385 the result is 127.
    const auto kept = [keep](uint32_t pair) {  // pair x keep / 255, rounded
        const uint32_t product = pair * keep + 0x00800080u;
        return (product + (product >> 8 & 0x00FF00FFu)) >> 8 & 0x00FF00FFu;
    };
    for (int i = 0; i < count; ++i) {
        row[i] = (red_blue + kept(row[i] & 0x00FF00FFu)) | (alpha_green + kept(row[i] >> 8 & 0x00FF00FFu)) << 8;
    }
}

QPainterPath rounded(const Rect& box, float radius) {
    // The larger radius would make the corners overlap. A box turned inside out gives a negative
    // value, which the next line lifts to 0 to keep the clamp's bounds in order.
    const double most = std::min(box.x1 - box.x0, box.y1 - box.y0) / 2.0;
    const double corner = std::clamp<double>(radius, 0.0, std::max(most, 0.0));
    QPainterPath path;
    path.addRoundedRect(to_qt(box), corner, corner);
    return path;
}

QPainterPath outline(Vec2 start, std::span<const PathStep> steps) {
    QPainterPath path;
    path.moveTo(start.x, start.y);
    Vec2 from = start;
    for (const PathStep& step : steps) {
        const Vec2 way = step.to - from;
        // The radius only selects the arc; its size comes from the way to the next point. Unequal
        // sides give a quarter ellipse, and a level or upright step becomes a line.
        if (step.radius > 0 && way.x != 0 && way.y != 0) {
            const bool centre_below_start = way.x * way.y > 0;  // or above it
            const Vec2 centre = centre_below_start ? Vec2{from.x, step.to.y} : Vec2{step.to.x, from.y};
            // Qt counts angles anticlockwise from three o'clock, so -90 turns clockwise. From (0,
            // 0) to (10, 10) the centre is (0, 10): the arc starts above it, at 90, and ends to
            // its right, at 0.
            const double begin = way.x > 0 ? (way.y > 0 ? 90.0 : 180.0) : (way.y > 0 ? 0.0 : 270.0);
            const double across = std::fabs(way.x);
            const double down = std::fabs(way.y);
            path.arcTo(QRectF(centre.x - across, centre.y - down, 2 * across, 2 * down), begin, -90.0);
        } else {
            path.lineTo(step.to.x, step.to.y);
        }
        from = step.to;
    }
    path.closeSubpath();
    return path;
}

class PaintedCanvas final : public Canvas {
public:
    PaintedCanvas(std::span<uint32_t> pixels, int width, int height, float scale)
        : pixels_(pixels.data()),
          image_(reinterpret_cast<uchar*>(pixels.data()), width, height, static_cast<qsizetype>(width) * 4,
                 QImage::Format_ARGB32_Premultiplied),
          painter_(&image_),
          scale_(scale) {
        painter_.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
        painter_.scale(scale_, scale_);
    }

    void set_transform(float factor, Vec2 about, Vec2 offset) override {
        // Replaces the previous transform instead of adding to it. Points pass through the calls
        // below from last to first: with factor 2 about (10, 10) and offset (5, 0), the point (12,
        // 10) goes to (19, 10), then is multiplied by the canvas scale.
        painter_.resetTransform();
        painter_.scale(scale_, scale_);
        painter_.translate(about.x + offset.x, about.y + offset.y);
        painter_.scale(factor, factor);
        painter_.translate(-about.x, -about.y);
    }

    void fill_box(const Rect& box, float radius, Rgba colour) override {
        paint_round_box(box, radius, colour, 0, inside);
    }

    void stroke_box(const Rect& box, float radius, Rgba colour, float line_width) override {
        // Half the line in device px. One element of the matrix is enough because the transforms
        // here scale both axes alike and never turn.
        const double half = line_width * painter_.transform().m11() / 2;
        // The shape grown by half a line minus the shape shrunk by it. A line of 0.5 px covers
        // 0.75 - 0.25 = 0.5 of a pixel whose middle lies on the edge.
        paint_round_box(box, radius, colour, half,
                        [half](double distance) { return inside(distance - half) - inside(distance + half); });
    }

    void line(Vec2 from, Vec2 to, Rgba colour, float line_width) override {
        painter_.setPen(pen(colour, line_width));
        painter_.drawLine(QPointF(from.x, from.y), QPointF(to.x, to.y));
    }

    void disc(Vec2 centre, float radius, Rgba colour) override {
        fill_box({centre.x - radius, centre.y - radius, centre.x + radius, centre.y + radius}, radius, colour);
    }

    bool picture(const Rect& box, float radius, const Picture& picture) override {
        // The sizes are checked before the product, where a negative one would turn into a huge
        // number.
        if (picture.width < 1 || picture.height < 1 ||
            picture.pixels.size() < static_cast<size_t>(picture.width) * static_cast<size_t>(picture.height)) {
            return false;
        }
        const QImage source(reinterpret_cast<const uchar*>(picture.pixels.data()), picture.width, picture.height,
                            static_cast<qsizetype>(picture.width) * 4, QImage::Format_ARGB32_Premultiplied);
        const QRectF place = painter_.transform().mapRect(to_qt(box));
        // Scaled to device pixels before painting, and rounded up: a place 40.5 px wide gets a
        // picture of 41, which the brush then squeezes back into the box.
        const QSize size(static_cast<int>(std::ceil(place.width())), static_cast<int>(std::ceil(place.height())));
        if (size.isEmpty()) return false;
        const QImage fitted = source.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
        if (fitted.isNull()) return false;

        QBrush brush(fitted);
        // Without this the brush would start at the canvas origin and repeat from there.
        QTransform stretch = QTransform::fromTranslate(box.x0, box.y0);
        stretch.scale(to_qt(box).width() / size.width(), to_qt(box).height() / size.height());
        brush.setTransform(stretch);
        painter_.fillPath(rounded(box, radius), brush);
        return true;
    }

    void fill_path(Vec2 start, std::span<const PathStep> steps, Rgba colour) override {
        painter_.fillPath(outline(start, steps), to_qt(colour));
    }

    void stroke_path(Vec2 start, std::span<const PathStep> steps, Rgba colour, float line_width) override {
        painter_.strokePath(outline(start, steps), pen(colour, line_width));
    }

    void text(std::string_view text, const Rect& box, const TextStyle& style, Rgba colour) override {
        if (text.empty() || !fonts_ready()) return;
        const TextBlock block(text, style, (box.x1 - box.x0) * scale_, scale_);
        const double top = box.y0 * scale_;
        // Negative when the text is taller than the box. Centred text then sticks out equally
        // above and below: a block of 30 in a box of 20 starts 5 higher.
        const double spare = (box.y1 - box.y0) * scale_ - block.height();
        painter_.save();
        // The block is already in device px, so the canvas scale must not apply twice. The factor
        // from set_transform still does.
        painter_.scale(1.0 / scale_, 1.0 / scale_);
        painter_.setPen(to_qt(colour));
        block.draw(painter_, box.x0 * scale_, style.at_top ? top : top + spare / 2.0);
        painter_.restore();
    }

private:
    // Boxes are most of what is drawn, and Qt shares out each larger one among threads, which takes longer than filling
    // it. `cover` tells from a pixel's distance to the edge how much of it is painted, `reach` how far outside.
    template <typename Cover>
    void paint_round_box(const Rect& rect, float radius, Rgba colour, double reach, Cover cover) {
        const QRectF box = painter_.transform().mapRect(to_qt(rect));
        // Written this way round, the test also turns away NaN.
        if (!(box.width() > 0) || !(box.height() > 0)) return;
        const double most = std::min(box.width(), box.height()) / 2;
        const RoundBox shape{box, std::clamp(radius * painter_.transform().m11(), 0.0, most)};
        // The margin takes in partly covered pixels. The cut with the image keeps the writes below
        // within the caller's memory, and leaves no rows for a box wholly outside.
        const QRect part = box.adjusted(-reach - 1, -reach - 1, reach + 1, reach + 1).toAlignedRect() & image_.rect();

        // Between the corners a row is all alike.
        const int corner = static_cast<int>(std::ceil(shape.radius + 2 * reach)) + 3;
        const int middle = std::min(part.left() + corner, part.right() + 1);
        // Keeps the three runs apart, since a pixel blended twice would come out too strong. With
        // columns 0 to 9 and corner 8, middle and last are both 8: the run between is empty and
        // the right one takes 8 and 9.
        const int last = std::max(part.right() + 1 - corner, middle);
        for (int y = part.top(); y <= part.bottom(); ++y) {
            uint32_t* row = pixels_ + static_cast<ptrdiff_t>(y) * image_.width();
            const auto paint = [&](int from, int to, double x) {
                const double share = cover(shape.distance(x, y + 0.5));
                if (share > 0) blend_row(row + from, to - from, colour, share);
            };
            for (int x = part.left(); x < middle; ++x) paint(x, x + 1, x + 0.5);
            // One sample serves the whole run. The centre may lie outside the image, as it is used
            // only for the distance.
            paint(middle, last, box.center().x());
            for (int x = last; x <= part.right(); ++x) paint(x, x + 1, x + 0.5);
        }
    }

    static QPen pen(Rgba colour, float line_width) {
        return QPen(to_qt(colour), line_width, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin);
    }

    uint32_t* pixels_;
    QImage image_;
    // Declared after the image, so that it is destroyed first, while the image still exists.
    QPainter painter_;
    double scale_;
};

}  // namespace

std::unique_ptr<Canvas> make_canvas(std::span<uint32_t> pixels, int width, int height, float scale) {
    if (width < 1 || height < 1 || !(scale > 0) ||
        pixels.size() < static_cast<size_t>(width) * static_cast<size_t>(height)) {
        return nullptr;
    }
    return std::make_unique<PaintedCanvas>(pixels, width, height, scale);
}

Vec2 measure_text_block(std::string_view text, const TextStyle& style, float width) {
    if (text.empty() || !fonts_ready()) return {};
    // At scale 1 the result is in canvas units. The scale cancels out of the wrapping width, so
    // text() breaks the same lines in a box this wide.
    const TextBlock block(text, style, width, 1.0);
    return {static_cast<float>(block.width()), static_cast<float>(block.height())};
}
