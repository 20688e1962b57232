/*
 * Asks the site for its latest version on a thread of its own and compares it with the running
 * one. start_update_check lets one check run at a time, ask_site fetches and judges the reply, and
 * the result goes back through post_to_main. A newer version is stored in latest_version under its
 * mutex before the result is posted, so the callback can already read it.
 */
#include "online/update_check.h"

#include "base/utf8.h"
#include "config/hosts.h"
#include "platform/timers.h"

#include <array>
#include <charconv>
#include <system_error>
#include <thread>

namespace {

constexpr int patience = 6000;  // ms

// Major, minor, patch.
using Version = std::array<uint32_t, 3>;

// "v1.9" or "1.9.0-beta"; what follows the numbers doesn't count.
std::optional<Version> parse_version(std::string_view text) {
    text = trimmed(text);
    while (text.starts_with('v') || text.starts_with('V')) text.remove_prefix(1);
    // A suffix is cut off before comparing, so "1.9.0-beta" equals 1.9.0.
    text = text.substr(0, text.find_first_of(" +-"));

    // Parts left out stay zero: "2" becomes 2.0.0.
    Version version{};
    for (uint32_t& part : version) {
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), part);
        // Fails on an empty part, as in "1." or "1..0", and on a number too large for uint32_t.
        if (error != std::errc()) return std::nullopt;
        text.remove_prefix(static_cast<size_t>(end - text.data()));
        if (text.empty()) return version;
        if (!text.starts_with('.')) return std::nullopt;
        text.remove_prefix(1);
    }
    return std::nullopt;
}

std::string_view after_blanks(std::string_view text) {
    const size_t start = text.find_first_not_of(" \t\r\n");
    return start == text.npos ? std::string_view() : text.substr(start);
}

// The first text that belongs to the key.
std::optional<std::string_view> find_text(std::string_view json, std::string_view key) {
    const std::string quoted = '"' + std::string(key) + '"';
    // A match without a colon and a quoted text after it is some other use of the word, so the
    // search goes on behind it.
    for (size_t at = json.find(quoted); at != json.npos; at = json.find(quoted, at + 1)) {
        std::string_view rest = after_blanks(json.substr(at + quoted.size()));
        if (!rest.starts_with(':')) continue;
        rest = after_blanks(rest.substr(1));
        if (!rest.starts_with('"')) continue;
        const size_t end = rest.find('"', 1);
        if (end == rest.npos) return std::nullopt;
        return rest.substr(1, end - 1);
    }
    return std::nullopt;
}

UpdateResult ask_site() {
    std::string version;
    const auto reply = https_request(site_host(), "/assets/site-facts.json", patience);
    const UpdateResult result = read_latest_version(reply, QUILLABY_VERSION, version);
    if (result == UpdateResult::Newer) {
        const std::lock_guard lock(latest_version().mutex);
        latest_version().value = version;
    }
    return result;
}

}  // namespace

std::atomic<bool>& update_check_running() {
    static auto& running = *new std::atomic<bool>(false);  // a check may outlive everything else
    return running;
}

Locked<std::string>& latest_version() {
    static auto& version = *new Locked<std::string>;
    return version;
}

void start_update_check(bool manual, std::function<void(UpdateResult, bool)> done) {
    // Reading and setting the flag in one step keeps two callers from both starting a check.
    if (update_check_running().exchange(true)) return;
    const auto finish = [manual, done = std::move(done)](UpdateResult result) {
        // Cleared before `done` is posted, so that `done` may start the next check.
        update_check_running() = false;
        post_to_main([=] { done(result, manual); });
    };
    if (site_host().empty()) return finish(UpdateResult::NoSite);
    try {
        std::thread([finish] { finish(ask_site()); }).detach();
    } catch (const std::system_error&) {
        // No thread could be started, so the flag must be cleared from here or no later check
        // would run.
        finish(UpdateResult::NoReply);
    }
}

UpdateResult read_latest_version(const std::optional<HttpsReply>& reply, std::string_view running,
                                 std::string& version) {
    constexpr size_t longest = 32;
    if (!reply) return UpdateResult::NoReply;
    if (reply->status != 200) return UpdateResult::BadReply;
    const auto found = find_text(reply->body, "version");
    if (!found || found->size() > longest) return UpdateResult::BadReply;
    const auto latest = parse_version(*found);
    if (!latest) return UpdateResult::BadReply;
    // Parts compare as numbers, so 1.10.0 is above 1.8.0. A running version that can't be parsed
    // is an empty optional, which ranks below any version and makes the site's one newer.
    if (latest <= parse_version(running)) return UpdateResult::UpToDate;
    // Kept as the site spells it, suffix included; the other results leave `version` untouched.
    version = *found;
    return UpdateResult::Newer;
}

std::pair<std::string, std::string> update_check_texts(UpdateResult result, std::string_view version) {
    switch (result) {
        case UpdateResult::Newer:
            return {"Quillaby " + std::string(version) + " is available", "Click here to open the download page."};
        case UpdateResult::UpToDate:
            return {"You're up to date", "Quillaby " QUILLABY_VERSION " is the latest version."};
        case UpdateResult::NoSite:
            return {"Nowhere to look for updates", "Quillaby has no web site yet. Nothing was sent."};
        case UpdateResult::NoReply:
        case UpdateResult::BadReply:
            break;
    }
    return {"Couldn't check for updates", "Quillaby couldn't reach " + site_host() + ". Please try again later."};
}
