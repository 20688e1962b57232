#include "config/excluded_apps.h"
#include "platform/files.h"
#include "platform/helpers.h"
#include "platform/links.h"

#include <cstdlib>

// Reading a text needs none of these.
std::optional<std::string> config_folder() {
    return std::nullopt;
}
std::error_code flush_to_disk(const std::string&) {
    return {};
}
void open_text_editor(std::string_view) {}

// No entry is empty or holds more than a line.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
    for (const std::string& app : parse_excluded_apps({data, size})) {
        if (app.empty() || app.find('\n') != app.npos) std::abort();
    }
    return 0;
}
