/*
 * Loads and saves settings.ini, with a backup that follows one save behind and a notice for the
 * user when something was damaged. Loading takes the file if it is whole, else the backup, else
 * what could still be read, else start values. It also records in `own_text_slot` whether a whole
 * file was found, and write_settings relies on that to tell its own text from a file that it must
 * set aside before replacing it. So load_settings has to run before the first save.
 */
#include "config/settings_file.h"

#include "base/types.h"
#include "base/utf8.h"
#include "config/excluded_apps.h"
#include "config/file_writer.h"
#include "config/files.h"
#include "config/season_clock.h"
#include "config/text_values.h"

#include <algorithm>
#include <atomic>
#include <utility>

namespace fs = std::filesystem;

namespace {

constexpr const char* restored_notice = "Your settings file was damaged, so Quillaby restored your last backup.";
constexpr const char* kept_notice = "Your settings file was damaged, so Quillaby kept your valid settings.";
constexpr const char* defaults_notice = "Your settings file was damaged, so Quillaby started with default settings.";
constexpr const char* late_notice =
    "Your settings file came after the start, so Quillaby kept it as settings.damaged.ini.";

Locked<std::optional<std::string>> notice_slot;

// What this session has written last, if its start found no whole settings file.
Locked<std::optional<std::string>> own_text_slot;
std::atomic<bool> told = false;  // that a file was damaged or late

// Hands out a copy, so the caller holds nothing of the slot once the lock is released.
std::optional<std::string> get(Locked<std::optional<std::string>>& slot) {
    const std::scoped_lock lock(slot.mutex);
    return slot.value;
}

void set(Locked<std::optional<std::string>>& slot, std::optional<std::string> text) {
    const std::scoped_lock lock(slot.mutex);
    slot.value = std::move(text);
}

struct Loaded {
    Settings settings;
    std::optional<std::string> notice;
};

// None when the text holds no setting at all.
std::optional<ParsedSettings> parse_stored(std::string_view text) {
    // Malformed text is refused as a whole, not read in part.
    if (find_malformed(text)) return std::nullopt;
    ParsedSettings parsed = parse_settings(text);
    if (parsed.recognized_keys == 0) return std::nullopt;
    return parsed;
}

std::optional<ParsedSettings> parse_file(const fs::path& path) {
    std::error_code error;
    const auto text = read_file(path, error);
    return text ? parse_stored(*text) : std::nullopt;
}

// Whether something has cut the text off. Its backup shows it, which has the next key or more of the last line.
bool is_cut_off(std::string_view text, std::string_view next_key, std::string_view backup) {
    const std::string next_line = std::string(next_key) + "=";
    // Without a line break rfind gives npos, and npos + 1 wraps to 0, so the whole text is the
    // last line. After a final line break the last line is empty, and only the next key can tell.
    const std::string_view last_line = text.substr(text.rfind('\n') + 1);
    return std::ranges::any_of(split(backup, '\n'), [&](std::string_view line) {
        // A text ending in "wind=0.1" is cut off if the backup has a line "wind=0.12".
        const bool has_more = !last_line.empty() && line.size() > last_line.size() && line.starts_with(last_line);
        return has_more || (!next_key.empty() && line.starts_with(next_line));
    });
}

// For the settings file itself.
std::optional<ParsedSettings> parse_and_compare(std::string_view text, const fs::path& backup) {
    auto parsed = parse_stored(text);
    std::error_code error;
    const auto old_text = read_file(backup, error);
    // Without a readable backup a cut cannot be shown, and the verdict of the parser stands.
    if (parsed && old_text && is_cut_off(text, parsed->next_key, *old_text)) parsed->damaged = true;
    return parsed;
}

// A backup that can be read wins over the readable part of the damaged file, even though it may be
// one save older.
Loaded recover_settings_from_backup(const fs::path& backup, std::optional<ParsedSettings> partial) {
    if (auto parsed = parse_file(backup)) return {std::move(parsed->settings), restored_notice};
    if (partial) return {std::move(partial->settings), kept_notice};
    return {{}, defaults_notice};
}

Loaded load_stored_settings() {
    const auto file = program_file("settings.ini");
    const auto backup = program_file("settings.ini.bak");
    if (!file || !backup) return {};

    const auto text = read_patiently(*file);
    auto parsed = text ? parse_and_compare(*text, *backup) : std::nullopt;
    // Leaves `own_text_slot` without a value, which tells write_settings that the file on disk was
    // read whole and may be replaced.
    if (parsed && !parsed->damaged) return {std::move(parsed->settings), std::nullopt};
    set(own_text_slot, "");

    // Only when both files are missing is this a first run, which gets no notice. A file that
    // exists but cannot be read, or a backup left alone, goes through recovery.
    const bool first_run = !text && is_missing(*file) && is_missing(*backup);
    return first_run ? Loaded{} : recover_settings_from_backup(*backup, std::move(parsed));
}

// What was damaged, or comes to light only now, may hold more than the file that will replace it.
bool keep_beside(const fs::path& file, const std::optional<std::string>& text) {
    const fs::path kept = fs::path(file).replace_filename("settings.damaged.ini");
    std::error_code error;
    // Text that could be read is copied, and the original stays until the new file replaces it. A
    // file that could not be read can still be moved away as a whole.
    if (text) return !write_file_atomic(kept, kept.string() + ".tmp", *text, file);
    fs::rename(file, kept, error);
    return !error;
}

}  // namespace

Settings load_settings() {
    set(own_text_slot, {});
    Loaded loaded = load_stored_settings();
    // If the start has already told of damage, the first save must not replace that notice with
    // the late one.
    told = loaded.notice.has_value();
    set_settings_notice(std::move(loaded.notice));
    // The list has its own file, so it is filled in whichever way the settings were obtained.
    loaded.settings.excluded_apps = load_excluded_apps();
    return std::move(loaded.settings);
}

void save_settings(const Settings& settings) {
    if (settings.only_for_this_run) return;
    // With a writer the save is handed over to it; without one it happens here, before the call
    // returns.
    if (const auto& writer = file_writer()) {
        writer->write(settings);
    } else {
        write_settings(settings);
    }
}

// False means that the old file could not be set aside or the new one not written. A failed backup
// is not reported, and having no place for the file counts as done.
bool write_settings(const Settings& settings) {
    const auto file = program_file("settings.ini");
    if (!file) return true;
    const fs::path backup = file->string() + ".bak";
    const auto write = [&file](const fs::path& path, std::string_view text) {
        return !write_file_atomic(path, path.string() + ".tmp", text, *file);
    };

    std::error_code error;
    fs::create_directories(file->parent_path(), error);

    Settings by_day = settings;  // the next start finds out itself whether it is night
    bring_back_day_look(by_day);
    const std::string text = settings_text(by_day);
    const auto old_text = read_file(*file, error);
    // Besides sparing a write, this keeps the backup a step behind: saving the same text twice
    // would otherwise copy it there too.
    if (old_text == text) return true;
    const auto own_text = get(own_text_slot);
    // Applies only if the start found no whole file. The slot then holds "" until the first save
    // and the last written text after it, so anything else on disk came from elsewhere or is the
    // damaged original.
    if (own_text && old_text != own_text && !is_missing(*file)) {
        // Rather no save than the loss of what the old file holds.
        if (!keep_beside(*file, old_text)) return false;
        if (!told.exchange(true)) set_settings_notice(late_notice);
    }
    // Has to be judged before the backup changes below, because the backup is what reveals a cut.
    const auto old = old_text ? parse_and_compare(*old_text, backup) : std::nullopt;
    if (!write(*file, text)) return false;
    if (own_text) set(own_text_slot, text);

    // The backup follows one save behind, and never takes over damage.
    if (old && !old->damaged) {
        // After saves A, B and C the file holds C and the backup B.
        write(backup, *old_text);
    } else if (is_missing(backup)) {
        // With no sound old text the first backup equals the file. A backup that exists is left
        // alone, as it may be the only good copy.
        write(backup, text);
    }
    return true;
}

std::optional<Settings> load_config_file(std::string_view path, std::string& error) {
    const std::string name = "'" + std::string(path) + "'";
    std::error_code unreadable;
    const auto text = read_to_end(path, unreadable);
    if (!text) {
        error = "failed to read config " + name + ": " + unreadable.message();
        return std::nullopt;
    }
    // NUL bytes are valid UTF-8, so the check below would let them pass. An empty file is accepted
    // and gives start values.
    if (!text->empty() && text->find_first_not_of('\0') == text->npos) {
        error = "failed to parse config " + name + ": file contains all NUL bytes";
        return std::nullopt;
    }
    if (const auto position = find_malformed(*text)) {
        error = "failed to read config " + name + ": invalid UTF-8 (at byte " + std::to_string(*position) + ")";
        return std::nullopt;
    }
    Settings settings = parse_settings(*text).settings;
    // Makes save_settings return at once, so a trial does not overwrite the user's own file.
    settings.only_for_this_run = true;
    return settings;
}

// Reading does not clear the notice; it stays until another call sets or empties it.
std::optional<std::string> get_settings_notice() {
    return get(notice_slot);
}

void set_settings_notice(std::optional<std::string> notice) {
    set(notice_slot, std::move(notice));
}
