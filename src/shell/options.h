#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The command line.
struct Options {
    std::optional<float> bench_seconds;  // 0.05..86400; present = measure, then end
    std::string out = "target/live_bench.json";
    std::optional<std::string> config;  // settings file to use instead of the user's own
    bool replace = false;               // take the place of a running copy
    bool startup = false;               // started by the desktop at log-on
};

// None with the reason in `error`.
std::optional<Options> parse_options(const std::vector<std::string_view>& arguments, std::string& error);
