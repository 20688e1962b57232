#pragma once

#include <string>

// Servers that the program asks. Chosen when it is built (QUILLABY_SITE_HOST, QUILLABY_WEATHER_HOST); environment
// variables of the same names win.
std::string site_host();
std::string weather_host();
