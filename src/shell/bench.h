#pragma once

#include "shell/app.h"

#include <string>

// What a run in bench mode tells at its end, one line each.

std::string bench_report(const PresentBench& present, const RenderBench& render, double seconds, uint64_t cpu_end);
std::string bench_diagnostics(const PresentBench& present, const RenderBench& render);

// The report goes to `path`, the diagnostics to the folder "target" when there is one. False when the report couldn't
// be written.
bool write_bench_reports(const App& app, const std::string& path);
