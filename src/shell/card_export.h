#pragma once

#include "world/input/events.h"

struct App;

// Writes the holiday card's page and opens it in the browser with what the world asked for.
void export_card(App& app, UiRequest request);
