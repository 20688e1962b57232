#pragma once

#include <xcb/xcb.h>
#include <cstdint>
#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

// A number that changes whenever something about the window may have: its place, its state or a property. Whoever
// remembers an answer asks again only then. To be safe it changes every few seconds anyway. Main thread.
uint64_t window_version(xcb_window_t window);

// What `Asked` found out about each window. Only those with news are asked again, all of them in one trip.
template <typename Asked>
class WindowMemory {
public:
    using Answer = decltype(std::declval<Asked&>().answer());

    // In the order of the windows. Others are forgotten.
    std::vector<Answer> look_at(const std::vector<xcb_window_t>& windows) {
        std::unordered_map<xcb_window_t, Known> known;
        std::vector<std::pair<Known*, Asked>> asked;
        asked.reserve(windows.size());
        for (const xcb_window_t window : windows) {
            const uint64_t version = window_version(window);
            Known& entry = known[window];
            if (const auto old = known_.find(window); old != known_.end()) entry = std::move(old->second);
            if (entry.answer && entry.version == version) continue;
            entry.version = version;
            asked.emplace_back(&entry, window);
        }
        for (auto& [entry, question] : asked) entry->answer = question.answer();
        known_ = std::move(known);

        std::vector<Answer> answers;
        answers.reserve(windows.size());
        for (const xcb_window_t window : windows) answers.push_back(*known_[window].answer);
        return answers;
    }

private:
    struct Known {
        uint64_t version = 0;
        std::optional<Answer> answer;
    };
    std::unordered_map<xcb_window_t, Known> known_;
};
