#include "config/hotkey.h"

#include <cstdlib>

// An accepted shortcut reads back from its own text.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
    const auto hotkey = Hotkey::parse({data, size});
    if (hotkey && Hotkey::parse(hotkey->to_text()) != hotkey) std::abort();
    return 0;
}
