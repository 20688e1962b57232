/*
 * Picks the name of each server from an environment variable or, failing that, from the value
 * built in.
 */
#include "config/hosts.h"

#include <cstdlib>

#ifndef QUILLABY_SITE_HOST
#define QUILLABY_SITE_HOST ""
#endif
#ifndef QUILLABY_WEATHER_HOST
#define QUILLABY_WEATHER_HOST "wttr.in"
#endif

namespace {

std::string host(const char* variable, const char* built_in) {
    const char* chosen = std::getenv(variable);
    // A variable that is set but empty counts as not set.
    return chosen != nullptr && *chosen != '\0' ? chosen : built_in;
}

}  // namespace

std::string site_host() {
    return host("QUILLABY_SITE_HOST", QUILLABY_SITE_HOST);
}

std::string weather_host() {
    return host("QUILLABY_WEATHER_HOST", QUILLABY_WEATHER_HOST);
}
