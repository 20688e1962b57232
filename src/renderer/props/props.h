/*
 * Declares the call that draws a prop into a pixel buffer.
 */
#pragma once

#include "draw/pixel_buffer.h"
#include "world/scenes/prop.h"

void draw_prop(const PixelBuffer& target, const Prop& prop, float scale);
