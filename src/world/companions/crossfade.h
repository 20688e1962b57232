#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <optional>

// How somebody goes from pose to pose. Each change begins at what is shown, also in the middle of another one.
template <typename Pose>
struct Crossfade {
    struct Change {
        Pose from{};
        float progress = 1;  // 1 = done
        float seconds = 0.3f;
    };
    std::array<Change, 4> changes;  // the newest first

    Change& newest() { return changes.front(); }
    const Change& newest() const { return changes.front(); }

    void begin(const Pose& from, float seconds) {
        std::copy_backward(changes.begin(), changes.end() - 1, changes.end());
        newest() = {from, 0, seconds};
    }

    void run(float dt) {
        for (Change& change : changes) {
            change.progress = std::min(change.progress + dt / std::max(change.seconds, 0.05f), 1.0f);
        }
    }

    void finish() {
        for (Change& change : changes) change.progress = 1;
    }

    // What is shown on the way to `now`: `solve(pose)` makes a figure, `mix(a, b, change, pose of b)` goes from one to
    // another.
    template <typename Solve, typename Mix>
    auto shown(const Pose& now, const Solve& solve, const Mix& mix) const {
        size_t count = 0;  // of the changes that still show
        while (count < changes.size() && changes[count].progress < 1) ++count;
        auto figure = solve(count > 0 ? changes[count - 1].from : now);
        for (size_t i = count; i-- > 0;) {
            const Pose& to = i > 0 ? changes[i - 1].from : now;
            figure = mix(figure, solve(to), changes[i], to);
        }
        return figure;
    }
};
