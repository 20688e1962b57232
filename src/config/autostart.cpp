#include "config/autostart.h"

#include "base/utf8.h"
#include "platform/autostart.h"
#include "platform/process.h"

#include <filesystem>

namespace {

// The program that a command starts; empty when the command is broken.
std::string_view program_of(std::string_view command) {
    command = trimmed(command);
    if (!command.starts_with('"')) return command.substr(0, command.find(' '));
    command.remove_prefix(1);
    const size_t end = command.find('"');
    return end == command.npos ? std::string_view{} : command.substr(0, end);
}

// None when this program can't be found.
std::optional<std::string> own_command() {
    const std::string program = program_path();
    if (program.empty()) return std::nullopt;
    return "\"" + program + "\" --startup";
}

}  // namespace

void set_launch_at_startup(bool on) {
    if (const auto command = own_command()) write_autostart(on ? command : std::nullopt);
}

bool sync_autostart_at_launch(Settings& settings) {
    const bool before = settings.launch_at_startup;
    const auto command = read_autostart();
    settings.launch_at_startup = command.has_value();
    if (command) {
        // The program may have moved since.
        std::error_code error;
        const bool moved = !std::filesystem::is_regular_file(program_of(*command), error);
        if (const auto here = own_command(); moved && here) change_autostart(*here);
    }
    return settings.launch_at_startup != before;
}
