#include "config/preset_code.h"

#include <cstdlib>

// An accepted code leaves a look that can be shared again.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
    Settings settings;
    if (!preset_code_import(settings, {data, size})) return 0;
    const std::string code = preset_code_export(settings);
    if (!preset_code_import(settings, code) || preset_code_export(settings) != code) std::abort();
    return 0;
}
