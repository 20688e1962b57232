/*
 * Reads each supply's small fact files in one pass: a supply other than a battery that is online
 * settles the answer as false at once, else one discharging battery is enough.
 */
#include "platform/power_supply.h"

#include <fstream>
#include <string>

bool discharging(const std::filesystem::path& supplies) {
    bool battery_drains = false;
    std::error_code error;
    for (const auto& supply : std::filesystem::directory_iterator(supplies, error)) {
        const auto fact = [&supply](const char* name) {
            std::string value;
            // A missing file leaves the value empty, so a supply without a scope still counts.
            std::ifstream(supply.path() / name) >> value;
            return value;
        };
        if (fact("scope") == "Device") continue;  // of a mouse or a headset
        if (fact("type") != "Battery") {
            if (fact("online") == "1") return false;
        } else if (fact("status") == "Discharging") {
            battery_drains = true;
        }
    }
    return battery_drains;
}
