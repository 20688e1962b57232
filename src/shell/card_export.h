#pragma once

#include "world/input/events.h"

#include <filesystem>
#include <optional>

struct App;

// Shows the holiday card's page in the browser, with what the world asked for.
void export_card(App& app, UiRequest request);

// The page opens with that. The next one takes its place; none when it can't be written.
std::optional<std::filesystem::path> write_card_page(const UiRequest& request);
