#pragma once

#include <string>

// Servers that the program asks. Chosen when it is built (QUILLABY_SITE_HOST, QUILLABY_WEATHER_HOST); environment
// variables of the same names win.

// The program's own web site; empty = there is none yet.
std::string site_host();

// Answers "/?format=%C" with a line that names the weather where the question comes from.
std::string weather_host();
