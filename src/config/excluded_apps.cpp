/*
 * Turns the user's text file into the list of programs and title words to exclude, and makes that
 * file when the user wants to edit it. Loading falls back on the defaults from Settings if the
 * file is absent, unreadable or still the untouched first list. Editing writes the present
 * defaults in those same cases, except that a file which is there but can't be read is left alone.
 */
#include "config/excluded_apps.h"

#include "base/utf8.h"
#include "config/files.h"
#include "config/settings.h"
#include "config/text_values.h"
#include "platform/links.h"

#include <fstream>

namespace {

constexpr std::string_view file_name = "excluded_apps.txt";

std::string file_text(std::string_view example, const std::vector<std::string>& apps) {
    std::string text = "# Quillaby App Exclusion List\r\n# Add one executable name (e.g. ";
    text += example;
    text +=
        ") or window title keyword per line.\r\n"
        "# When any listed app is focused, desktop effects auto-pause.\r\n"
        "# Save this file and Quillaby will reload it automatically.\r\n"
        "\r\n";
    for (const std::string& app : apps) text += app + "\r\n";
    return text;
}

// The first list named programs that nobody has here. Whoever has changed it keeps it.
bool is_outdated(std::string_view text) {
    // Compared byte for byte, so changing the wording in file_text() also changes which old files
    // are recognised.
    static const std::string first =
        file_text("zoom.exe", {"obs64.exe", "zoom.exe", "ms-teams.exe", "adobe premiere pro.exe"});
    return text == first;
}

}  // namespace

std::vector<std::string> default_excluded_apps() {
    return Settings{}.excluded_apps;
}

std::vector<std::string> parse_excluded_apps(std::string_view text) {
    std::vector<std::string> apps;
    for (const std::string_view line : split(without_byte_order_marks(text), '\n')) {
        // Splitting at the line feed leaves the carriage return of a Windows line end, and
        // trimming takes it off.
        const std::string_view app = trimmed(line);
        // A remark must start its line: "zoom.exe # twice" stays one entry as a whole.
        if (!app.empty() && app.front() != '#') apps.push_back(ascii_lower(app));
    }
    return apps;
}

std::vector<std::string> load_excluded_apps() {
    const auto file = program_file(file_name);
    const auto text = file ? read_text_file(*file) : std::nullopt;
    // A file with nothing but remarks gives an empty list, which excludes nothing; the defaults
    // don't step in for it.
    return text && !is_outdated(*text) ? parse_excluded_apps(*text) : default_excluded_apps();
}

void edit_excluded_apps() {
    const auto file = program_file(file_name);
    if (!file) return;
    std::error_code error;
    std::filesystem::create_directories(file->parent_path(), error);
    // An unreadable file counts as empty text here, which never equals the first list, so it isn't
    // overwritten.
    if (is_missing(*file) || is_outdated(read_text_file(*file).value_or(""))) {
        std::ofstream list(*file, std::ios::binary);
        list << file_text("zoom", default_excluded_apps()) << std::flush;
        // On a full disk it would be empty and exclude nothing. A link to a disk that isn't there stays.
        if (list.is_open() && !list) std::filesystem::remove(*file, error);
    }
    open_text_editor(file->string());
}
