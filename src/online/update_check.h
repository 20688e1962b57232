#pragma once

#include "base/types.h"
#include "platform/https.h"

#include <atomic>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

enum class UpdateResult : uint8_t { UpToDate, Newer, NoReply, BadReply, NoSite };

std::atomic<bool>& update_check_running();

// The newest one that a check has found.
Locked<std::string>& latest_version();

// `done` comes on the main thread. Does nothing while one runs.
void start_update_check(bool manual, std::function<void(UpdateResult, bool manual)> done);

// What the site's answer means for a program of the `running` version; the newer one goes to `version`.
UpdateResult read_latest_version(const std::optional<HttpsReply>& reply, std::string_view running,
                                 std::string& version);

// Title and text of the message.
std::pair<std::string, std::string> update_check_texts(UpdateResult result, std::string_view version);
