#include "config/excluded_apps.h"

#include "base/utf8.h"
#include "config/files.h"
#include "config/settings.h"
#include "config/text_values.h"
#include "platform/links.h"

namespace {

constexpr std::string_view file_name = "excluded_apps.txt";

constexpr std::string_view file_head =
    "# Quillaby App Exclusion List\r\n"
    "# Add one executable name (e.g. zoom.exe) or window title keyword per line.\r\n"
    "# When any listed app is focused, desktop effects auto-pause.\r\n"
    "# Save this file and Quillaby will reload it automatically.\r\n"
    "\r\n";

}  // namespace

std::vector<std::string> default_excluded_apps() {
    return Settings{}.excluded_apps;
}

std::vector<std::string> parse_excluded_apps(std::string_view text) {
    std::vector<std::string> apps;
    for (const std::string_view line : split(without_byte_order_marks(text), '\n')) {
        const std::string_view app = trimmed(line);
        if (!app.empty() && app.front() != '#') apps.push_back(ascii_lower(app));
    }
    return apps;
}

std::vector<std::string> load_excluded_apps() {
    const auto file = program_file(file_name);
    const auto text = file ? read_text_file(*file) : std::nullopt;
    return text ? parse_excluded_apps(*text) : default_excluded_apps();
}

void open_excluded_apps_in_notepad() {
    const auto file = program_file(file_name);
    if (!file) return;
    std::error_code error;
    std::filesystem::create_directories(file->parent_path(), error);
    if (is_missing(*file)) {
        std::string text(file_head);
        for (const std::string& app : default_excluded_apps()) text += app + "\r\n";
        write_file_atomic(*file, file->string() + ".tmp", text);
    }
    open_text_editor(file->string());
}
