/*
 * Writes the holiday card's page to a folder among the downloads and opens it. `export_card` first
 * turns a request for a letter into one that carries the finished text; other kinds pass
 * unchanged. `write_card_page` then adds the request to the page as a fragment of its address.
 */
#include "shell/card_export.h"

#include "base/dates.h"
#include "platform/helpers.h"
#include "platform/links.h"
#include "shell/app.h"
#include "shell/card_page.h"
#include "shell/housekeeping.h"
#include "world/visitors/card_link.h"
#include "world/visitors/santa_letter.h"

#include <fstream>
#include <span>
#include <string>

namespace {

// Composed here, because this thread alone knows what the user has done so far.
UiRequest compose_letter(App& app, uint64_t number) {
    const LocalTime now = local_time();
    const uint64_t day = days_from_civil(now.year, now.month, now.day);
    // Today is recorded before the figures are used, so the letter can take it into account.
    record_usage_day(app, day, true);
    // The span's length is fixed, so `play_stats` must hold at least six values.
    const std::span<const uint32_t, 6> stats(app.settings.play_stats.data(), 6);
    return {.kind = UiRequestKind::LetterText,
            .number = 0,
            .text = compose_santa_letter(app.settings.santa_name, stats, now.hour, day * 31 + number)};
}

}  // namespace

std::optional<std::filesystem::path> write_card_page(const UiRequest& request) {
    namespace fs = std::filesystem;
    const fs::path folder = fs::path(downloads_folder()) / "Quillaby";
    std::error_code ignored;
    fs::create_directories(folder, ignored);
    fs::permissions(folder, fs::perms::owner_all, ignored);  // a letter is private

    // The page itself knows what to show, since it is opened by its path alone.
    std::string page(card_page());
    const std::string fragment = card_fragment(request);
    // `||=` sets the fragment only when the address has none. The script comes after the page's
    // own text, because it calls a function of the page.
    if (!fragment.empty()) page += "<script>location.hash ||= \"" + fragment + "\"; followAddress()</script>\n";
    const fs::path file = folder / "snow_card.html";
    std::ofstream written(file, std::ios::binary);
    // Flushed so that the test of the stream below also notices a full disk.
    written << page << std::flush;
    return written ? std::optional(file) : std::nullopt;
}

void export_card(App& app, UiRequest request) {
    if (request.kind == UiRequestKind::SantaLetter) request = compose_letter(app, request.number);
    if (const auto page = write_card_page(request)) open_url(page->string());
}
