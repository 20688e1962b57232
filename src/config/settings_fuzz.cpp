#include "config/settings_file.h"

#include <cstdlib>

// Whatever a settings file holds, what is written from it reads back the same.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
    const std::string text = settings_text(parse_settings({data, size}).settings);
    const ParsedSettings again = parse_settings(text);
    if (again.damaged || settings_text(again.settings) != text) std::abort();
    return 0;
}
