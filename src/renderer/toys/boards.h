#pragma once

#include "renderer/fox_and_visitors/part_frame.h"

#include <string_view>

// What cards, menus and signs are made of. Lengths are those of the frame; nothing turns with it but the place.

// A plain round box, turned by `turn` on the screen.
void draw_board(const PartFrame& frame, Vec2 centre, Vec2 half, float corner, Rgb colour, float alpha, float turn = 0);

// `place` is the left end, at half the height of the capitals.
void write(const PartFrame& frame, std::string_view text, Vec2 place, float cell, Rgb colour, float alpha);
void write_centred(const PartFrame& frame, std::string_view text, Vec2 centre, float cell, Rgb colour, float alpha);

void draw_hourglass(const PartFrame& place, Rgb sand, float alpha);
