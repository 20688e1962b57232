#pragma once

#include <cstdint>

// Days since 1970-01-01.
uint64_t days_from_civil(int year, int month, int day);
