#include "config/scene_file.h"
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

// Whatever a scene holds, what is written from it reads back the same.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
    const auto scene = parse_scene({data, size});
    if (!scene) return 0;
    const std::string text = scene_text(*scene);
    const auto again = parse_scene(text);
    if (!again || scene_text(*again) != text) std::abort();
    return 0;
}
