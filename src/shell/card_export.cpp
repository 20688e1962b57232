#include "shell/card_export.h"

#include "base/dates.h"
#include "config/files.h"
#include "platform/helpers.h"
#include "platform/links.h"
#include "shell/app.h"
#include "shell/card_page.h"
#include "shell/housekeeping.h"
#include "world/visitors/card_link.h"
#include "world/visitors/santa_letter.h"

#include <filesystem>
#include <fstream>
#include <span>

namespace {

// Composed here, because this thread alone knows what the user has done so far.
UiRequest compose_letter(App& app, uint64_t number) {
    const LocalTime now = local_time();
    const uint64_t day = days_from_civil(now.year, now.month, now.day);
    record_usage_day(app, day, true);
    const std::span<const uint32_t, 6> stats(app.settings.play_stats.data(), 6);
    return {.kind = UiRequestKind::LetterText,
            .number = 0,
            .text = compose_santa_letter(app.settings.santa_name, stats, now.hour, day * 31 + number)};
}

}  // namespace

void export_card(App& app, UiRequest request) {
    if (request.kind == UiRequestKind::SantaLetter) request = compose_letter(app, request.number);
    const auto page = program_file("snow_card.html");
    if (!page) return;
    std::error_code ignored;
    std::filesystem::create_directories(page->parent_path(), ignored);
    std::ofstream(*page, std::ios::binary) << card_page();
    open_url(build_card_url(page->string(), request));
}
