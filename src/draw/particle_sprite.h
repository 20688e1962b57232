#pragma once

#include "base/types.h"
#include "draw/pixel_buffer.h"

#include <cstdint>

// As `shape`; every other one is the outline of a leaf.
inline constexpr uint8_t petal_shape = 2;

// A leaf, petal or blossom, turned by `angle` and foreshortened by `flutter`.
void draw_particle_sprite(const PixelBuffer& target, Vec2 centre, float size, float angle, float flutter,
                          uint8_t variant, uint8_t shape, float alpha);

// The same picture at 80 x 80 px, for the sprite cache; `target` is empty.
void bake_particle_sprite(const PixelBuffer& target, uint8_t variant, uint8_t shape);
