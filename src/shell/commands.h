#pragma once

#include "platform/panel_window.h"
#include "shell/tray_menu.h"
#include "world/input/events.h"

#include <vector>

struct App;

// Changes the settings as the command wants; returns what the world has to do. Empty for commands that concern the
// program itself.
std::vector<InputEvent> apply_command(Settings& settings, Command command);

// A choice of the menu, or a hotkey.
void run_command(App& app, Command command);

// The panel takes the input; what it asks for is carried out.
void apply_panel_input(App& app, const PanelInput& input);

void toggle_panel(App& app);
void check_for_updates(App& app, bool manual);
