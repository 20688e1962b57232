#pragma once

#include "panel/panel.h"

// The boxes for a wish and for the user's name. Only one is open at a time.

void open_wish_text(Panel& panel, const Settings& settings);
void open_name_text(Panel& panel, const Settings& settings);

// False when no open box wants the character.
bool type_character(Panel& panel, Settings& settings, char32_t character);

// These close the box and store what it holds.
void commit_wish_text(Panel& panel, Settings& settings);
void commit_name_text(Panel& panel, Settings& settings);

// Sends the wish being written, else the stored one; opens the box when there is none.
void send_wish(Panel& panel, Settings& settings);
