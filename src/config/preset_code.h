#pragma once

#include "config/settings.h"

#include <string>
#include <string_view>

// A look as a short text that users can share.
std::string preset_code_export(const Settings& settings);
bool preset_code_import(Settings& settings, std::string_view code);
