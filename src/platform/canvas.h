#pragma once

#include "base/types.h"
#include "platform/pictures.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

// Smooth shapes and text for the settings panel and the speech bubble.

// Straight alpha.
struct Rgba {
    float r = 0;
    float g = 0;
    float b = 0;
    float a = 1;

    friend bool operator==(const Rgba&, const Rgba&) = default;
};

enum class TextAlign : uint8_t { Leading, Centre, Trailing };

struct TextStyle {
    bool serif = false;
    bool italic = false;
    bool at_top = false;  // else centred vertically
    int weight = 400;
    float size = 12;
    TextAlign align = TextAlign::Leading;
    int title_weight = 0;  // of the first line; 0 = as the rest
    float title_size = 0;
};

// One step of an outline: a line (radius 0) or a clockwise quarter circle.
struct PathStep {
    Vec2 to;
    float radius = 0;
};

// Draws on a picture of the caller, in units of `scale` px; colours blend over what is there.
class Canvas {
public:
    virtual ~Canvas() = default;

    // Everything that follows is scaled by `factor` about a point, then moved.
    virtual void set_transform(float factor, Vec2 about, Vec2 offset) = 0;

    virtual void fill_box(const Rect& box, float radius, Rgba colour) = 0;
    virtual void stroke_box(const Rect& box, float radius, Rgba colour, float line_width) = 0;
    virtual void line(Vec2 from, Vec2 to, Rgba colour, float line_width) = 0;
    virtual void disc(Vec2 centre, float radius, Rgba colour) = 0;
    virtual bool picture(const Rect& box, float radius, const Picture& picture) = 0;
    virtual void fill_path(Vec2 start, std::span<const PathStep> steps, Rgba colour) = 0;
    virtual void stroke_path(Vec2 start, std::span<const PathStep> steps, Rgba colour, float line_width) = 0;

    // Wraps at the width of the box and isn't clipped.
    virtual void text(std::string_view text, const Rect& box, const TextStyle& style, Rgba colour) = 0;
};

// Any thread.
std::unique_ptr<Canvas> make_canvas(std::span<uint32_t> pixels, int width, int height, float scale);

// Size of the text wrapped at `width`. Any thread.
Vec2 measure_text_block(std::string_view text, const TextStyle& style, float width);
