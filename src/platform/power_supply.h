#pragma once

#include <filesystem>

// Whether the machine lives on its battery, from the kernel's folder of power supplies.
bool discharging(const std::filesystem::path& supplies);
