#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <system_error>

// A file of the program's own folder; none when this system has no place for it.
std::optional<std::filesystem::path> program_file(std::string_view name);

// False when the answer can't be had.
bool is_missing(const std::filesystem::path& path);

// The whole file; none with the system's reason in `error`. A pipe or a device in its place isn't waited for.
std::optional<std::string> read_file(const std::filesystem::path& path, std::error_code& error);

// The same, tried again: a folder on the network may not answer at once.
std::optional<std::string> read_patiently(const std::filesystem::path& path);

// The same for what the user names, be it a pipe.
std::optional<std::string> read_to_end(const std::filesystem::path& path, std::error_code& error);

// A file that must be UTF-8; none whatever the reason.
std::optional<std::string> read_text_file(const std::filesystem::path& path);

// Replaces the file as a whole or not at all, by way of the temporary file beside it. A symbolic link stays one: the
// file that it leads to is replaced. Whoever may read `original`, by default the old file, may read it. Tells what went
// wrong.
std::optional<std::string> write_file_atomic(const std::filesystem::path& path,
                                             const std::filesystem::path& temporary_path, std::string_view bytes,
                                             const std::filesystem::path& original = {});
