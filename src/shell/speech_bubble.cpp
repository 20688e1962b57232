/*
 * Paints a rounded speech bubble with a tail and blends it into the frame. The measured text fixes
 * the size of a small picture of its own, which is painted first and then laid over the target at
 * whole pixels, with the tiles it touches marked. While the bubble pops, it is painted anew for
 * each frame. At full size the picture is kept until the text, the scale or the tail's place
 * changes, so a fade costs just the blending.
 */
#include "shell/speech_bubble.h"

#include "base/num.h"
#include "platform/canvas.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

namespace {

constexpr Rgba outer_shadow{0.06f, 0.11f, 0.22f, 0.11f};
constexpr Rgba inner_shadow{0.06f, 0.11f, 0.22f, 0.16f};
constexpr Rgba body{0.99f, 0.995f, 1, 0.97f};
constexpr Rgba border{0.56f, 0.74f, 0.94f, 0.9f};
constexpr Rgba ink{0.11f, 0.16f, 0.25f, 1};

// A bubble's picture, in device px.
struct BubbleFrame {
    int width = 1;
    int height = 1;
    Rect box;
    float margin = 0;
    float radius = 0;
    float tail_half = 0;
    float scale = 1;
};

struct BubblePicture {
    std::string text;
    float scale = 0;
    int tail_key = 0;
    std::vector<uint32_t> pixels;
};

// Serves both measuring and painting; if the two differed, the text wouldn't fit the box made for
// it.
TextStyle bubble_text(float scale) {
    return {.at_top = true, .size = 12.2f * scale, .title_weight = 600, .title_size = 13 * scale};
}

BubbleFrame frame_around(std::string_view text, float scale) {
    const Vec2 words = measure_text_block(text, bubble_text(scale), 140 * scale);
    // At a scale of 1, words of 100 by 20 px ask for 128 by 39 and get the least size, 160 by 46.
    // With margins of 9 the picture is 178 by 73: one margin above and two below, the first of
    // which holds the tail.
    const float width = std::max(160 * scale, std::ceil(words.x) + 28 * scale);
    const float height = std::max(46 * scale, std::ceil(words.y) + 19 * scale);
    const float margin = 9 * scale;
    return {.width = std::max(to_whole<int>(std::ceil(width + 2 * margin)), 1),
            .height = std::max(to_whole<int>(std::ceil(height + 3 * margin)), 1),
            .box = {margin, margin, margin + width, margin + height},
            .margin = margin,
            .radius = std::min({13 * scale, width / 4, height * 0.4f}),
            .tail_half = 7.5f * scale,
            .scale = scale};
}

// The start point isn't in the list: `paint_bubble` passes it, and it must equal the last step's
// point. Steps with a second value are the corners. `tail_x` has to keep a radius and `tail_half`
// away from either side, or the bottom edge would fold back.
std::vector<PathStep> outline_steps(const BubbleFrame& frame, float tail_x) {
    const auto [x0, y0, x1, y1] = frame.box;
    const float r = frame.radius;
    return {{{x1 - r, y0}},
            {{x1, y0 + r}, r},
            {{x1, y1 - r}},
            {{x1 - r, y1}, r},
            {{tail_x + frame.tail_half, y1}},
            {{tail_x, y1 + frame.margin}},
            {{tail_x - frame.tail_half, y1}},
            {{x0 + r, y1}},
            {{x0, y1 - r}, r},
            {{x0, y0 + r}},
            {{x0 + r, y0}, r}};
}

std::vector<uint32_t> paint_bubble(const BubbleFrame& frame, std::string_view text, float tail_x, float pop,
                                   float opacity) {
    std::vector<uint32_t> pixels(static_cast<size_t>(frame.width) * static_cast<size_t>(frame.height));
    const auto canvas = make_canvas(pixels, frame.width, frame.height, 1);
    // `lay_over` draws nothing for an empty picture, and the kept one is tried again at the next
    // call.
    if (!canvas) return {};
    // The colours aren't premultiplied, so fading touches alpha alone.
    const auto faded = [opacity](Rgba colour) { return Rgba{colour.r, colour.g, colour.b, colour.a * opacity}; };
    const Vec2 start{frame.box.x0 + frame.radius, frame.box.y0};
    const Vec2 tip{tail_x, frame.box.y1 + frame.margin};
    const std::vector<PathStep> steps = outline_steps(frame, tail_x);

    // Painted from back to front, with the same `pop` and `tip` for each layer so that they stay
    // together.
    canvas->set_transform(pop, tip, {0, 3 * frame.scale});
    canvas->fill_path(start, steps, faded(outer_shadow));
    canvas->set_transform(pop, tip, {0, 1.2f * frame.scale});
    canvas->fill_path(start, steps, faded(inner_shadow));
    canvas->set_transform(pop, tip, {});
    canvas->fill_path(start, steps, faded(body));
    canvas->stroke_path(start, steps, faded(border), 1.35f * frame.scale);
    const Vec2 corner{frame.box.x0 + 14 * frame.scale, frame.box.y0 + 9.5f * frame.scale};
    // The text was measured with a width of 140, too, so its lines break alike. The insets of 14
    // and 9.5 are half of the 28 and 19 that `frame_around` adds.
    canvas->text(text, {corner.x, corner.y, corner.x + 140 * frame.scale, frame.box.y1}, bubble_text(frame.scale),
                 faded(ink));
    return pixels;
}

// Premultiplied source over, each product divided by 255 and rounded.
void lay_over(const PixelBuffer& target, DirtyTiles& tiles, const std::vector<uint32_t>& pixels,
              const BubbleFrame& frame, int left, int top, float opacity) {
    const uint32_t strength = to_whole<uint32_t>(std::round(clamp_to(opacity, 0, 1) * 255));
    const PixelBox part{std::max(left, 0), std::max(top, 0), std::min(target.width, left + frame.width),
                        std::min(target.height, top + frame.height)};
    // Comes before the marking, so a bubble that is faded out or off the target leaves no tiles to
    // send.
    if (strength == 0 || part.empty() || pixels.empty()) return;
    tiles.mark(part);

    const auto share = [](uint32_t value, uint32_t of_255) { return (value * of_255 + 127) / 255; };
    for (int y = part.y0; y < part.y1; ++y) {
        uint32_t* row = target.row(y);
        const uint32_t* source = &pixels[static_cast<size_t>(y - top) * static_cast<size_t>(frame.width)];
        for (int x = part.x0; x < part.x1; ++x) {
            // With a `left` of -5, the target's first column takes the picture's sixth pixel.
            const uint32_t pixel = source[x - left];
            // An alpha of 200 at strength 128 gives 25727 / 255 = 100, which leaves 155 parts of
            // 255 to what lies under it.
            const uint32_t alpha = share(pixel >> 24, strength);
            if (alpha == 0) continue;
            uint32_t mixed = 0;
            for (const int shift : {0, 8, 16, 24}) {
                const uint32_t over = share(pixel >> shift & 255, strength);
                const uint32_t under = share(row[x] >> shift & 255, 255 - alpha);
                // A sum above 255 would spill into the next channel.
                mixed |= std::min(over + under, 255u) << shift;
            }
            row[x] = mixed;
        }
    }
}

}  // namespace

void draw_speech_bubble(const PixelBuffer& target, DirtyTiles& tiles, const SpeechBubble& bubble, float display_scale) {
    if (!target.drawable() || !(clamp_to(bubble.alpha, 0, 1) > 0.01f)) return;
    const float scale = clamp_to(display_scale, 0.5f, 4);
    const BubbleFrame frame = frame_around(bubble.text, scale);

    // The box keeps to its monitor, the tail points at the head as far as the round corners allow.
    const float width = frame.box.x1 - frame.box.x0;
    const float height = frame.box.y1 - frame.box.y0;
    const float leftmost = (bubble.left + 10) * scale;
    // On a monitor too narrow for the bubble, the range shrinks to its left end instead of turning
    // round.
    const float rightmost = std::max((bubble.right - 10) * scale - width, leftmost);
    const float box_x = clamp_to(bubble.x * scale - width / 2, leftmost, rightmost);
    // At a scale of 1 and a height of 46, a `bubble.y` of 40 would give 9; the floor of 61 puts
    // the picture's top at 6.
    const float bottom = std::max((bubble.y - 31) * scale, 6 * scale + height + frame.margin);
    const int left = to_whole<int>(std::round(box_x - frame.margin));
    const int top = to_whole<int>(std::round(bottom - height - frame.margin));

    const float corner = frame.radius + frame.tail_half + 2 * scale;
    const float tail_low = std::min((frame.box.x0 + frame.box.x1) / 2, frame.box.x0 + corner);
    const float tail_high = std::max(frame.box.x1 - corner, tail_low);
    // Counted from the rounded `left`, so rounding doesn't shift the tip. At a scale of 1, an x of
    // 50 and a monitor from 0, a box 160 wide is held at 10; `left` is 1 and the tail 49, which is
    // 50 in the target.
    const float tail_x = clamp_to(bubble.x * scale - static_cast<float>(left), tail_low, tail_high);

    const float pop = clamp_to(bubble.pop, 0.25f, 1.15f);
    // Here alpha goes into the colours and the picture is laid over at 1; the still picture is
    // painted at full opacity and takes its alpha in `lay_over`.
    if (std::fabs(pop - 1) > 0.0001f) {
        lay_over(target, tiles, paint_bubble(frame, bubble.text, tail_x, pop, clamp_to(bubble.alpha, 0, 1)), frame,
                 left, top, 1);
        return;
    }
    thread_local BubblePicture still;
    // In quarter pixels: 49.0 and 49.1 both give 196, 49.2 gives 197.
    const int tail_key = to_whole<int>(std::round(4 * tail_x));
    if (still.text != bubble.text || still.scale != scale || still.tail_key != tail_key || still.pixels.empty()) {
        still = {bubble.text, scale, tail_key, paint_bubble(frame, bubble.text, tail_x, 1, 1)};
    }
    lay_over(target, tiles, still.pixels, frame, left, top, bubble.alpha);
}
