/*
 * Turns a calendar date into a day count, with month and day first held to 1..12 and 1..31 and
 * dates before 1970 giving 0.
 */
#include "base/dates.h"

#include <algorithm>
#include <chrono>

uint64_t days_from_civil(int year, int month, int day) {
    const auto within = [](int value, int most) { return static_cast<unsigned>(std::clamp(value, 1, most)); };
    const std::chrono::year_month_day date{std::chrono::year{year}, std::chrono::month{within(month, 12)},
                                           std::chrono::day{within(day, 31)}};
    // A day past the month's end runs on: 31 April counts as 1 May.
    const auto days = std::chrono::sys_days{date}.time_since_epoch().count();
    return days > 0 ? static_cast<uint64_t>(days) : 0;
}
