#pragma once

#include "draw/shaded.h"

// Pairs of colours that follow from others.

constexpr ShadeColors flat(Rgb colour) {
    return {colour, colour};
}

constexpr ShadeColors dimmed(ShadeColors pair, float k) {
    return {scaled(pair.light, k), scaled(pair.shade, k)};
}

constexpr ShadeColors toward(ShadeColors pair, Rgb colour, float t) {
    return {mix(pair.light, colour, t), mix(pair.shade, colour, t)};
}

constexpr ShadeColors mixed(ShadeColors a, ShadeColors b, float t) {
    return {mix(a.light, b.light, t), mix(a.shade, b.shade, t)};
}

// The same fur, its light and shade nearer to each other or darker: each 0 = the light, 1 = the shade.
constexpr ShadeColors between(ShadeColors pair, float light, float shade) {
    return {mix(pair.light, pair.shade, light), mix(pair.light, pair.shade, shade)};
}

// The lit side stays on top of a part that is upside down.
constexpr ShadeColors upside_down(ShadeColors pair) {
    return {pair.shade, pair.light};
}
