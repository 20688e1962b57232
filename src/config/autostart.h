#pragma once

#include "config/settings.h"

void set_launch_at_startup(bool on);

// The desktop's autostart entry decides the setting; true when it changed.
bool sync_autostart_at_launch(Settings& settings);
