#include "config/hosts.h"

#include <cstdlib>

// Names that lead nowhere, for builds that choose none.
#ifndef QUILLABY_SITE_HOST
#define QUILLABY_SITE_HOST "quillaby.invalid"
#endif
#ifndef QUILLABY_WEATHER_HOST
#define QUILLABY_WEATHER_HOST "weather.invalid"
#endif

namespace {

std::string host(const char* variable, const char* built_in) {
    const char* chosen = std::getenv(variable);
    return chosen != nullptr && *chosen != '\0' ? chosen : built_in;
}

}  // namespace

std::string site_host() {
    return host("QUILLABY_SITE_HOST", QUILLABY_SITE_HOST);
}

std::string weather_host() {
    return host("QUILLABY_WEATHER_HOST", QUILLABY_WEATHER_HOST);
}
