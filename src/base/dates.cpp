#include "base/dates.h"

#include <chrono>

uint64_t days_from_civil(int year, int month, int day) {
    const std::chrono::year_month_day date{std::chrono::year{year}, std::chrono::month{static_cast<unsigned>(month)},
                                           std::chrono::day{static_cast<unsigned>(day)}};
    const auto days = std::chrono::sys_days{date}.time_since_epoch().count();
    return days > 0 ? static_cast<uint64_t>(days) : 0;
}
