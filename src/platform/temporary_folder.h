/*
 * Points APPDATA at a fresh folder for as long as the object lives, then puts the old value back
 * and deletes the folder with all it holds. path(), write() and read() work in its Quillaby
 * subfolder.
 */
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <optional>
#include <sstream>
#include <string>
#include <string_view>

// For tests: the program's files live in a folder of their own that goes away afterwards.
class TemporaryFolder {
public:
    TemporaryFolder() {
        std::string pattern = (std::filesystem::temp_directory_path() / "quillaby-XXXXXX").string();
        base_ = mkdtemp(pattern.data());
        // Copied before setenv(), which may invalidate the pointer. An APPDATA that was unset
        // leaves before_ empty, so the destructor unsets it again.
        if (const char* folder = std::getenv("APPDATA")) before_ = folder;
        setenv("APPDATA", base_.c_str(), 1);
        std::filesystem::create_directory(base_ / "Quillaby");
    }
    ~TemporaryFolder() {
        if (before_) {
            setenv("APPDATA", before_->c_str(), 1);
        } else {
            unsetenv("APPDATA");
        }
        std::filesystem::remove_all(base_);
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    std::filesystem::path path(std::string_view name) const { return base_ / "Quillaby" / name; }

    void write(std::string_view name, std::string_view text) const {
        // The stream closes at the end of the statement, so a read() right after sees the whole
        // text.
        std::ofstream(path(name), std::ios::binary) << text;
    }

    // "(none)" for a file that isn't there.
    std::string read(std::string_view name) const {
        const std::ifstream file(path(name), std::ios::binary);
        if (!file) return "(none)";
        std::ostringstream text;
        text << file.rdbuf();
        return text.str();
    }

private:
    std::filesystem::path base_;
    std::optional<std::string> before_;
};
