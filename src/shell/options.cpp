/*
 * Reads the arguments once from left to right into Options. A flag that needs a value takes the
 * next argument whatever it looks like, and a missing or bad value ends the reading. Unknown
 * arguments are passed over, and a repeated flag replaces what it set before.
 */
#include "shell/options.h"

#include "base/num.h"

#include <charconv>
#include <cmath>

namespace {

std::optional<double> parse_number(std::string_view text) {
    // from_chars accepts no plus sign, so one is dropped; "+-5" keeps it and fails.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    double value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // Something is left over, as the "s" of "5s".
    if (end != text.data() + text.size() || text.empty()) return std::nullopt;
    // Well formed but beyond a double, as "1e999": infinity lets the caller complain about the
    // range, not the spelling.
    if (error == std::errc::result_out_of_range) return HUGE_VAL;
    return error == std::errc() ? std::optional(value) : std::nullopt;
}

std::optional<float> parse_bench_seconds(std::string_view text, std::string& error) {
    const auto seconds = parse_number(text);
    if (!seconds) {
        error = "invalid --bench seconds '" + std::string(text) + "'";
        return std::nullopt;
    }
    // from_chars also reads "inf" and "nan", which end here.
    if (!std::isfinite(*seconds) || !(*seconds > 0)) {
        error = "--bench seconds must be > 0, got '" + std::string(text) + "'";
        return std::nullopt;
    }
    return clamp_to(static_cast<float>(*seconds), 0.05f, 86400.0f);
}

}  // namespace

std::optional<Options> parse_options(const std::vector<std::string_view>& arguments, std::string& error) {
    Options options;
    for (size_t i = 0; i < arguments.size(); ++i) {
        const auto value = [&](const char* name) -> std::optional<std::string> {
            // Moves the loop's own index on, so the value isn't read as a flag afterwards.
            if (i + 1 < arguments.size()) return std::string(arguments[++i]);
            error = std::string(arguments[i]) + " requires " + name;
            return std::nullopt;
        };
        if (arguments[i] == "--bench") {
            const auto text = value("<seconds>");
            if (!text) return std::nullopt;
            options.bench_seconds = parse_bench_seconds(*text, error);
            if (!options.bench_seconds) return std::nullopt;
        } else if (arguments[i] == "--out") {
            const auto path = value("<path>");
            if (!path) return std::nullopt;
            options.out = *path;
        } else if (arguments[i] == "--config") {
            options.config = value("<path-to-ini>");
            if (!options.config) return std::nullopt;
        } else if (arguments[i] == "--replace") {
            options.replace = true;
        } else if (arguments[i] == "--startup") {
            options.startup = true;
        }
    }
    return options;
}
