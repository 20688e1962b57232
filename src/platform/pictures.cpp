/*
 * Loads the middle of a picture file, scaled to exactly the wanted size, as one 32-bit value per
 * pixel, row after row from the top. A size outside 1 to 1024, a missing file or an unreadable
 * picture gives an empty vector.
 */
#include "platform/pictures.h"

#include <QFileInfo>
#include <QImageReader>
#include <cstring>

std::vector<uint32_t> load_picture(std::string_view path, int width, int height) {
    constexpr int largest = 1024;
    if (width < 1 || height < 1 || width > largest || height > largest) return {};
    const QString file = QString::fromUtf8(path);
    if (!QFileInfo(file).isFile()) return {};

    QImageReader reader(file);
    const QSize size = reader.size();
    if (size.isEmpty()) return {};

    // The middle part that has the wanted proportion.
    const double proportion = static_cast<double>(width) / height;
    // A 4000x2000 picture wanted at 100x100 is too wide: 2000x2000 remain, cut out from x = 1000.
    // As 2000 is more than 4 * 100, it is read at 200x200.
    const bool too_wide = size.width() > size.height() * proportion;
    const int across = too_wide ? static_cast<int>(size.height() * proportion) : size.width();
    const int down = too_wide ? size.height() : static_cast<int>(size.width() / proportion);
    if (across < 1 || down < 1) return {};
    reader.setClipRect({(size.width() - across) / 2, (size.height() - down) / 2, across, down});
    // Readers are quick to give a coarser picture; twice the size leaves enough for smooth scaling.
    if (across > 4 * width) reader.setScaledSize({2 * width, 2 * height});

    // A failed read gives a null image, which passes through both conversions and is caught below.
    const QImage picture = reader.read()
                               .scaled(width, height, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
                               .convertToFormat(QImage::Format_RGB32);
    if (picture.isNull()) return {};
    std::vector<uint32_t> pixels(static_cast<size_t>(width) * static_cast<size_t>(height));
    for (int y = 0; y < height; ++y) {
        // Copied line by line, as the image decides for itself how many bytes a line takes.
        std::memcpy(&pixels[static_cast<size_t>(y) * static_cast<size_t>(width)], picture.constScanLine(y),
                    static_cast<size_t>(width) * sizeof(uint32_t));
    }
    return pixels;
}
