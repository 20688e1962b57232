/*
 * Turns the sums of a bench run into two lines of text, a JSON report and diagnostics, and writes
 * them to files. `write_bench_reports` takes the end times, copies the render thread's sums under
 * the lock and passes both sides to the two formatters. Averages of drawing are per rendered
 * frame, those of presenting per presented frame, and these two counts can differ.
 */
#include "shell/bench.h"

#include "config/text_values.h"
#include "platform/process.h"

#include <array>
#include <chrono>
#include <filesystem>
#include <fstream>

namespace {

std::string number(double value, int decimals) {
    return format_decimal(static_cast<float>(value), decimals);
}

double ratio(double part, double whole) {
    // A run without frames or time gives 0 here, where a division would put a "nan" or "inf" into
    // the JSON.
    return whole > 0 ? part / whole : 0;
}

double ms_each(uint64_t ns, uint64_t count) {
    return ratio(static_cast<double>(ns) / 1e6, static_cast<double>(count));
}

bool write_file(const std::filesystem::path& path, const std::string& text) {
    std::ofstream file(path, std::ios::binary | std::ios::trunc);
    // The flush brings a failed write to light before `good` is asked; otherwise it might show
    // only when the file closes.
    file << text << std::flush;
    return file.good();
}

}  // namespace

std::string bench_report(const PresentBench& present, const RenderBench& render, double seconds, uint64_t cpu_end) {
    // The times count in 100 ns, so 1e7 make a second: from 10'000'000 to 12'500'000 is 0.25 s, or
    // 12.5% of a run of 2 s. The comparison keeps the unsigned difference from wrapping.
    const double cpu = cpu_end > present.cpu_start ? static_cast<double>(cpu_end - present.cpu_start) / 1e7 : 0;
    const double dirty = ratio(static_cast<double>(render.dirty_tiles), static_cast<double>(render.tiles));
    std::string levels;
    for (const uint64_t count : render.levels) levels += (levels.empty() ? "" : ",") + std::to_string(count);

    return "{\"secs\":" + number(seconds, 3) + ",\"frames\":" + std::to_string(present.presents) +
           ",\"avg_fps\":" + number(ratio(static_cast<double>(present.presents), seconds), 2) +
           ",\"cpu_pct_one_core\":" + number(100 * ratio(cpu, seconds), 2) +
           ",\"peak_frame_ms\":" + number(present.peak_frame_ms, 3) +
           ",\"avg_update_ms\":" + number(ms_each(render.update_ns, render.frames), 3) +
           ",\"avg_render_ms\":" + number(ms_each(render.render_ns, render.frames), 3) +
           ",\"avg_present_ms\":" + number(ms_each(present.present_ns, present.presents), 3) +
           ",\"dirty_pct\":" + number(100 * dirty, 2) + ",\"idle_level_histogram\":[" + levels + "]}\n";
}

std::string bench_diagnostics(const PresentBench& present, const RenderBench& render) {
    const double dirty = ratio(static_cast<double>(present.dirty_pixels), static_cast<double>(present.window_pixels));
    // `present.update_ns` is time on the presenting side; the report's "avg_update_ms" comes from
    // the field of the same name in `render`.
    std::string text = "copy_ms=" + number(ms_each(present.copy_ns, present.presents), 3) +
                       " ulw_ms=" + number(ms_each(present.update_ns, present.presents), 3) +
                       " bbox_pct=" + number(100 * dirty, 2) + "% |";
    const FrameStats& stages = render.stages;
    const std::array<std::pair<const char*, uint64_t>, 6> sums{{{"clear", stages.clear},
                                                                {"snow", stages.snow},
                                                                {"piles", stages.piles},
                                                                {"chars", stages.chars},
                                                                {"pets", stages.pets},
                                                                {"fx", stages.fx}}};
    for (const auto& [name, ns] : sums) {
        text += std::string(" ") + name + "=" + number(ms_each(ns, std::max<uint64_t>(render.frames, 1)), 3);
    }
    return text + "\n";
}

bool write_bench_reports(const App& app, const std::string& path) {
    // Both clocks are read first, so that waiting for the lock and writing the files don't count.
    // `app.bench` must be set.
    const uint64_t cpu_end = process_cpu_time();
    const std::chrono::duration<double> passed = std::chrono::steady_clock::now() - app.bench->started;
    RenderBench render;
    {
        const std::lock_guard lock(app.frames->mutex);
        // When the render thread has left no sums, the zeros of the fresh `render` stay.
        render = app.frames->bench.value_or(render);
    }
    std::error_code ignored;
    const std::filesystem::path folder = std::filesystem::path(path).parent_path();
    // A bare file name has no folder to create. An error can be ignored, because the report then
    // fails to open and the result is false.
    if (!folder.empty()) std::filesystem::create_directories(folder, ignored);
    // Its result is dropped: the diagnostics are an extra, and only the report decides what is
    // returned.
    write_file("target/bench_diag.txt", bench_diagnostics(*app.bench, render));
    return write_file(path, bench_report(*app.bench, render, passed.count(), cpu_end));
}
