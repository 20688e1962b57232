#pragma once

#include "panel/panel.h"

// What a control does to the settings and which wishes it leaves for the shell.

// What has to follow.
struct ClickResult {
    bool save = true;
    bool redraw = true;
};

// `x` is the pointer's, for sliders.
ClickResult click_control(Panel& panel, Settings& settings, const PanelHitRegion& region, float x, time_point now);

void set_slider(Settings& settings, uint8_t slider, float x, float track_x0, float track_x1);

// The end of the focus timer that was reached counts as no timer.
void stop_expired_focus(Panel& panel, time_point now);
