/*
 * Draws boxes, text and an hourglass in the units of a frame, turning places and lengths into
 * pixels just before they are painted.
 */
#include "renderer/toys/boards.h"

#include "draw/outlines.h"
#include "draw/pixel_font.h"

void draw_board(const PartFrame& frame, Vec2 centre, Vec2 half, float corner, Rgb colour, float alpha, float turn) {
    const Vec2 place = frame.at(centre);
    fill_rotated_round_rect(frame.target, place, half.x * frame.scale, half.y * frame.scale, corner * frame.scale, turn,
                            place, colour, alpha);
}

void write(const PartFrame& frame, std::string_view text, Vec2 place, float cell, Rgb colour, float alpha) {
    draw_text(frame.target, text, frame.at(place), cell * frame.scale, frame.scale, colour, alpha);
}

void write_centred(const PartFrame& frame, std::string_view text, Vec2 centre, float cell, Rgb colour, float alpha) {
    // Measured in frame units, since write() does the scaling. Text 40 wide starts 20 to the left
    // of the centre.
    write(frame, text, centre - Vec2{measure_text(text, cell) / 2, 0}, cell, colour, alpha);
}

void draw_hourglass(const PartFrame& place, Rgb sand, float alpha) {
    // Both triangles have their tip at the origin, so they meet there as the neck.
    for (const float y : {-4.5f, 4.5f}) place.triangle({-4, y}, {4, y}, {}, sand, alpha);
}
