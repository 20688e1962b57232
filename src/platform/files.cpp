#include "platform/files.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>

std::error_code flush_to_disk(const std::string& path) {
    const auto last_error = [] { return std::error_code(errno, std::generic_category()); };
    const int file = open(path.c_str(), O_WRONLY | O_CLOEXEC);
    if (file < 0) return last_error();
    const std::error_code error = fsync(file) == 0 ? std::error_code{} : last_error();
    close(file);
    return error;
}
