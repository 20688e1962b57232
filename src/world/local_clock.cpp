/*
 * Stores the local date and hour in the world and derives the golden day and the night from them.
 * set_local_time sets the hour before it asks is_night, which reads the stored value, and then
 * passes the answer to the figures.
 */
#include "base/dates.h"
#include "world/world.h"

#include <algorithm>

namespace {

// About one day in forty.
bool is_lucky_day(uint64_t day_number) {
    uint64_t hash = (day_number * 0x9E3779B97F4A7C15) ^ 0x5DEECE66;
    hash ^= hash >> 29;
    hash *= 0xBF58476D1CE4E5B9;
    hash ^= hash >> 32;
    return hash % 40 == 7;
}

bool is_golden_day(uint16_t month, uint16_t day, uint64_t day_number) {
    // Comes before the lucky-day hash, so a date without a month or day can't turn golden by
    // chance.
    if (month == 0 || day == 0) return false;
    const bool new_year = month == 1 && day == 1;
    const bool december_feast = month == 12 && (day == 24 || day == 25 || day == 31);
    return new_year || december_feast || is_lucky_day(day_number);
}

}  // namespace

void set_local_date(World& world, uint16_t year, uint16_t month, uint16_t day) {
    world.day_number = days_from_civil(year, month, day);
    world.santa_visit.day = world.day_number;
    world.month = month;
    world.day = day;
    world.golden_day = is_golden_day(month, day, world.day_number);
}

bool is_night(const World& world) {
    return world.local_hour < 6 || world.local_hour >= 22;
}

void set_local_time(World& world, uint16_t year, uint16_t month, uint16_t day, uint16_t hour, uint16_t minute,
                    uint16_t second) {
    set_local_date(world, year, month, day);
    // An hour past 23 is stored as 23 and so counts as night; the fireworks below get the hour as
    // it came in.
    world.local_hour = std::min<uint16_t>(hour, 23);
    const bool night = is_night(world);
    world.pet_director.night = night;
    world.fox.night = night;
    for (Pet& pet : world.companions) pet.night = night;
    world.fireworks_show.on_local_time(year, month, day, hour, minute, second);
}
