#pragma once

#include "panel/layout.h"
#include "platform/canvas.h"

// The panel's text and its season icons.

// A text that is too long for its box gets smaller, then shorter. `keep_end` drops its beginning.
void draw_panel_text(Canvas& canvas, std::string_view text, const Rect& rect, PanelFont font, Rgba colour,
                     bool keep_end = false);

// On one line.
float panel_text_width(std::string_view text, PanelFont font);

// `size` is half of the icon's extent.
void draw_season_icon(Canvas& canvas, WeatherEffect season, Vec2 centre, float size, Rgba colour);

void draw_snowflake(Canvas& canvas, Vec2 centre, float size, Rgba colour);
