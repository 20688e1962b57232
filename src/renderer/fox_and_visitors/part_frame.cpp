/*
 * Turns a table of figure parts into calls on a PartFrame, in table order, so later parts cover
 * earlier ones. The shape decides how the numbers of a part are read, as listed at PartShape.
 */
#include "renderer/fox_and_visitors/part_frame.h"

void draw_parts(const PartFrame& frame, std::span<const FigurePart> parts, float opacity) {
    for (const auto& [shape, n, colours, part_alpha] : parts) {
        const float alpha = part_alpha * opacity;
        // There is no default, so a compiler that warns about unhandled enum values can point out
        // a new shape that isn't drawn yet.
        switch (shape) {
            case PartShape::Capsule:
                frame.capsule({n[0], n[1]}, n[2], {n[3], n[4]}, n[5], colours, alpha);
                break;
            case PartShape::Ellipse:
                frame.ellipse({n[0], n[1]}, n[2], n[3], colours, alpha, n[4]);
                break;
            case PartShape::Box:
                frame.box({n[0], n[1]}, n[2], n[3], n[4], colours, alpha);
                break;
            case PartShape::Quad:
                frame.quad({n[0], n[1]}, {n[2], n[3]}, {n[4], n[5]}, {n[6], n[7]}, colours, alpha);
                break;
            case PartShape::Line:
                // From here down the flat shapes take a single colour; the shade in the table has
                // no effect on them.
                frame.line({n[0], n[1]}, {n[2], n[3]}, n[4], colours.light, alpha);
                break;
            case PartShape::Disc:
                frame.disc({n[0], n[1]}, n[2], colours.light, alpha);
                break;
            case PartShape::SoftDisc:
                frame.soft_disc({n[0], n[1]}, n[2], colours.light, alpha);
                break;
            case PartShape::Triangle:
                frame.triangle({n[0], n[1]}, {n[2], n[3]}, {n[4], n[5]}, colours.light, alpha);
                break;
            case PartShape::Glow:
                frame.glow({n[0], n[1]}, n[2], colours.light, alpha, n[3]);
                break;
        }
    }
}
