#pragma once

#include "world/input/events.h"

#include <string>

// What the card page shows, as the end of its address from the "#" on; empty for a new card.
std::string card_fragment(const UiRequest& request);
