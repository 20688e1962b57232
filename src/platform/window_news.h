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
        std::vector<Known*> entries;
        std::vector<std::pair<Known*, Asked>> asked;
        entries.reserve(windows.size());
        ++looks_;
        for (const xcb_window_t window : windows) {
            const uint64_t version = window_version(window);
            Known& entry = known_[window];
            entries.push_back(&entry);
            entry.last_look = looks_;
            if (entry.answer && entry.version == version) continue;
            entry.version = version;
            asked.emplace_back(&entry, window);
        }
        for (auto& [entry, question] : asked) entry->answer = question.answer();

        std::vector<Answer> answers;
        answers.reserve(windows.size());
        for (const Known* entry : entries) answers.push_back(*entry->answer);
        std::erase_if(known_, [this](const auto& entry) { return entry.second.last_look != looks_; });
        return answers;
    }

private:
    struct Known {
        uint64_t version = 0;
        uint64_t last_look = 0;
        std::optional<Answer> answer;
    };
    std::unordered_map<xcb_window_t, Known> known_;
    uint64_t looks_ = 0;
};
