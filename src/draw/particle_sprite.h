#pragma once

#include "base/types.h"
#include "draw/pixel_buffer.h"

#include <cstdint>

// A leaf, petal or blossom, turned by `angle` and foreshortened by `flutter`.
void draw_particle_sprite(const PixelBuffer& target, Vec2 centre, float size, float angle, float flutter,
                          uint8_t variant, uint8_t shape, float alpha);

// The same picture at 80 x 80 px, for the sprite cache; `target` is empty.
void bake_particle_sprite(const PixelBuffer& target, uint8_t variant, uint8_t shape);
