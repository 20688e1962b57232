#pragma once

#include <string>
#include <system_error>

// Comes back when the disk holds everything that was written to the file. Any thread.
std::error_code flush_to_disk(const std::string& path);
