#include "platform/helpers.h"

#include <QStandardPaths>

#include <cstdlib>
#include <ctime>
#include <mutex>

LocalTime local_time() {
    const std::time_t now = std::time(nullptr);
    std::tm parts{};
    {
        static std::mutex mutex;
        const std::lock_guard lock(mutex);
        tzset();  // the user may have travelled
        if (localtime_r(&now, &parts) == nullptr) return {};
    }
    const auto whole = [](int value) { return static_cast<uint16_t>(value); };
    return {whole(parts.tm_year + 1900), whole(parts.tm_mon + 1), whole(parts.tm_mday),
            whole(parts.tm_hour),        whole(parts.tm_min),     whole(parts.tm_sec)};
}

uint64_t unix_now() {
    const std::time_t now = std::time(nullptr);
    return now > 0 ? static_cast<uint64_t>(now) : 0;
}

std::chrono::nanoseconds time_asleep() {
    std::timespec awake{};
    std::timespec all{};
    clock_gettime(CLOCK_MONOTONIC, &awake);
    clock_gettime(CLOCK_BOOTTIME, &all);
    return std::chrono::seconds(all.tv_sec - awake.tv_sec) + std::chrono::nanoseconds(all.tv_nsec - awake.tv_nsec);
}

std::optional<std::string> config_folder() {
    const auto set = [](const char* name) -> std::optional<std::string> {
        const char* value = std::getenv(name);
        if (value == nullptr || *value == '\0') return std::nullopt;
        return value;
    };
    if (const auto folder = set("APPDATA")) return folder;
    if (const auto folder = set("XDG_CONFIG_HOME")) return folder;
    if (const auto home = set("HOME")) return *home + "/.config";
    return std::nullopt;
}

std::string downloads_folder() {
    return QStandardPaths::writableLocation(QStandardPaths::DownloadLocation).toStdString();
}
