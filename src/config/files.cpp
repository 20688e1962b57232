/*
 * Finds, reads and replaces files, and reports failures as values instead of exceptions for the
 * cases it expects. The readers build on read_to_end(): read_file() first turns away pipes and
 * devices, read_patiently() repeats that, and read_text_file() adds the UTF-8 check.
 * write_file_atomic() fills a temporary file, flushes it and only then renames it over the target,
 * so a failure before that leaves the old file as it was.
 */
#include "config/files.h"

#include "base/utf8.h"
#include "platform/files.h"
#include "platform/helpers.h"

#include <array>
#include <cerrno>
#include <fstream>
#include <thread>

namespace fs = std::filesystem;

namespace {

// Why the last stream operation failed.
std::error_code stream_error() {
    // EIO stands in when errno is 0, because a code of 0 would read as success.
    return {errno != 0 ? errno : EIO, std::generic_category()};
}

std::string quoted(const fs::path& path) {
    return "'" + path.string() + "'";
}

// The file that a chain of symbolic links leads to; it may not exist yet.
fs::path end_of_links(fs::path path) {
    // Ends the walk when links lead round in a circle.
    constexpr int longest_chain = 40;
    std::error_code error;
    for (int links = 0; links < longest_chain && fs::is_symlink(path, error); ++links) {
        // A relative link counts from its own folder: /a/b/x leading to ../y becomes /a/b/../y. An
        // absolute one replaces the whole path, as the slash operator does.
        path = path.parent_path() / fs::read_symlink(path, error);
    }
    return path;
}

}  // namespace

std::optional<fs::path> program_file(std::string_view name) {
    const auto folder = config_folder();
    if (!folder) return std::nullopt;
    return fs::path(*folder) / "Quillaby" / name;
}

bool is_missing(const fs::path& path) {
    std::error_code error;
    return fs::status(path, error).type() == fs::file_type::not_found;
}

std::optional<std::string> read_file(const fs::path& path, std::error_code& error) {
    if (fs::is_other(path, error)) {
        error = std::make_error_code(std::errc::not_supported);
        return std::nullopt;
    }
    return read_to_end(path, error);
}

std::optional<std::string> read_patiently(const fs::path& path) {
    for (int attempt = 1;; ++attempt) {
        std::error_code error;
        auto text = read_file(path, error);
        // A missing file is final and isn't tried again. Otherwise there are three attempts with
        // two pauses, 80 ms of waiting at most.
        if (text || attempt == 3 || is_missing(path)) return text;
        std::this_thread::sleep_for(std::chrono::milliseconds(40));
    }
}

std::optional<std::string> read_to_end(const fs::path& path, std::error_code& error) {
    // Successful calls don't reset errno, so an old value could pass for the reason of a failure
    // here.
    errno = 0;
    std::ifstream file(path, std::ios::binary);
    std::string bytes;
    std::array<char, 16384> block;
    while (file) {
        file.read(block.data(), block.size());
        // The last read usually comes up short: 20000 bytes arrive as 16384 and 3616. It also sets
        // the stream's fail state, which is why only bad() is taken for an error below.
        bytes.append(block.data(), static_cast<size_t>(file.gcount()));
    }
    if (!file.is_open() || file.bad()) {
        error = stream_error();
        return std::nullopt;
    }
    error.clear();
    return bytes;
}

std::optional<std::string> read_text_file(const fs::path& path) {
    std::error_code error;
    auto text = read_file(path, error);
    if (text && find_malformed(*text)) return std::nullopt;
    return text;
}

std::optional<std::string> write_file_atomic(const fs::path& path, const fs::path& temporary_path,
                                             std::string_view bytes, const fs::path& original) {
    const fs::path target = end_of_links(path);
    // A rename can't cross file systems, so behind a link the temporary file moves to the folder
    // of the real target.
    const fs::path temporary = target == path ? temporary_path : target.parent_path() / temporary_path.filename();
    errno = 0;
    std::ofstream file(temporary, std::ios::binary | std::ios::trunc);
    if (!file) return "failed to create temp file " + quoted(temporary) + ": " + stream_error().message();

    std::error_code ignored;
    const fs::file_status old = fs::status(original.empty() ? target : original, ignored);
    // Set before any content goes in, so that a private file's new text isn't readable under wider
    // default permissions meanwhile. An old mode of 0440 becomes 0640.
    if (fs::is_regular_file(old)) fs::permissions(temporary, old.permissions() | fs::perms::owner_write, ignored);
    file.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    // Closing writes out the stream's buffer, so a full disk may show only now, and the state is
    // checked after it.
    file.close();
    const std::error_code unwritten = file ? flush_to_disk(temporary) : stream_error();
    if (unwritten) {
        fs::remove(temporary, ignored);
        return "failed to write temp file " + quoted(temporary) + ": " + unwritten.message();
    }

    std::error_code unmoved;
    // Comes after the flush: in the other order a crash could leave the new name on incomplete
    // content.
    fs::rename(temporary, target, unmoved);
    if (unmoved) {
        fs::remove(temporary, ignored);
        return "failed to rename " + quoted(temporary) + " to " + quoted(target) + ": " + unmoved.message();
    }
    return std::nullopt;
}
