#pragma once

#include "base/types.h"

#include <atomic>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <utility>

enum class UpdateResult : uint8_t { UpToDate, Newer, NoReply, BadReply };

std::atomic<bool>& update_check_running();
Locked<std::string>& latest_version();

// `done` comes on the main thread. Does nothing while one runs.
void start_update_check(bool manual, std::function<void(UpdateResult, bool manual)> done);

// Title and text of the message.
std::pair<std::string, std::string> update_check_texts(UpdateResult result, std::string_view version);
