#include "config/desktop_file.h"
#include "platform/files.h"
#include "platform/helpers.h"

#include <cstdlib>

// Reading a text needs none of these.
std::optional<std::string> config_folder() {
    return std::nullopt;
}
std::error_code flush_to_disk(const std::string&) {
    return {};
}

// Whatever a desktop holds, what is written from it reads back the same.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
    const auto desktop = parse_desktop({data, size});
    if (!desktop) return 0;
    const std::string text = desktop_text(*desktop);
    const auto again = parse_desktop(text);
    if (!again || desktop_text(*again) != text) std::abort();
    return 0;
}
