#pragma once

#include "world/input/events.h"

#include <string>
#include <string_view>

// A "file://" address; the text stands behind the "#".
std::string build_card_url(std::string_view page_path, const UiRequest& request);
