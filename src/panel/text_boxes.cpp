/*
 * Handles the panel's two text inputs, one for a wish and one for a name, from opening through
 * typing to closing or sending. Opening copies the stored setting into a working copy on the
 * panel, and typing changes that copy alone, so the settings stay as they were until a commit or a
 * send. Closing cleans the text and saves it if it differs; sending also queues an action that
 * carries the wish.
 */
#include "panel/text_boxes.h"

#include "base/utf8.h"
#include "config/settings_file.h"
#include "platform/clipboard.h"

#include <utility>

namespace {

// Both limits count characters, not bytes, so a letter that takes several bytes in UTF-8 still
// uses one place.
constexpr size_t longest_wish = 60;
constexpr size_t longest_name = 24;

enum Keystroke : char32_t { Backspace = 8, Enter = 13, Paste = 22, Escape = 27 };

// Surrogate halves and values above 0x10FFFF have no valid UTF-8 form, so they are refused along
// with the control codes.
bool is_printable(char32_t character) {
    const bool surrogate = character >= 0xD800 && character <= 0xDFFF;
    return character >= 32 && !(character >= 127 && character <= 159) && !surrogate && character <= 0x10FFFF;
}

void append_while_room(std::string& text, size_t longest, char32_t character) {
    if (is_printable(character) && count_characters(text) < longest) append_character(text, character);
}

// Cuts at a character boundary: "né" becomes "n", where dropping a single byte would leave half of
// the "é".
void drop_last(std::string& text) {
    const size_t length = count_characters(text);
    if (length > 0) text.resize(first_characters(text, length - 1).size());
}

// Typing and pasting; false for keys that mean nothing to a box.
bool edit(std::string& text, size_t longest, char32_t character) {
    if (character == Backspace) {
        drop_last(text);
    } else if (character == Paste) {
        const std::string pasted = clipboard_get_text().value_or("");
        // The loop header has no step because next_character moves i past what it read. White
        // space becomes a plain space first, since is_printable would drop a line break and join
        // two words.
        for (size_t i = 0; i < pasted.size() && count_characters(text) < longest;) {
            const char32_t next = next_character(pasted, i);
            append_while_room(text, longest, is_white_space(next) ? U' ' : next);  // lines follow each other
        }
    } else if (character < 32 || character == 127) {
        return false;
    } else {
        append_while_room(text, longest, character);
    }
    return true;
}

void store(Settings& settings, std::string Settings::*field, std::string text) {
    if (settings.*field == text) return;
    settings.*field = std::move(text);
    save_settings(settings);
}

}  // namespace

void open_wish_text(Panel& panel, const Settings& settings) {
    if (panel.wish_box_open) return;
    panel.wish_input = settings.wish_text;
    panel.wish_box_open = true;
}

void open_name_text(Panel& panel, const Settings& settings) {
    if (panel.name_box_open) return;
    panel.name_input = settings.santa_name;
    panel.name_box_open = true;
}

bool type_character(Panel& panel, Settings& settings, char32_t character) {
    if (!panel.name_box_open && !panel.wish_box_open) return false;
    const bool name = panel.name_box_open;
    if (character == Enter || character == Escape) {
        // Only the wish box tells the two keys apart: Enter sends, Escape closes and keeps the
        // text.
        if (name) {
            commit_name_text(panel, settings);
        } else if (character == Enter) {
            send_wish(panel, settings);
        } else {
            commit_wish_text(panel, settings);
        }
        return true;
    }
    return name ? edit(panel.name_input, longest_name, character) : edit(panel.wish_input, longest_wish, character);
}

void commit_wish_text(Panel& panel, Settings& settings) {
    if (!panel.wish_box_open) return;
    panel.wish_box_open = false;
    // The exchange empties composing as its text joins the input, so it is stored once and cannot
    // turn up in the next box.
    store(settings, &Settings::wish_text, normalize_user_text(panel.wish_input + std::exchange(panel.composing, {})));
}

void commit_name_text(Panel& panel, Settings& settings) {
    if (!panel.name_box_open) return;
    panel.name_box_open = false;
    store(settings, &Settings::santa_name, clean_santa_name(panel.name_input + std::exchange(panel.composing, {})));
}

void send_wish(Panel& panel, Settings& settings) {
    std::string wish = normalize_user_text(panel.wish_box_open ? panel.wish_input : settings.wish_text);
    panel.composing.clear();
    if (wish.empty()) {
        panel.wish_input.clear();
        panel.wish_box_open = true;
        return;
    }
    panel.wish_box_open = false;
    panel.wish_input = wish;
    // Passes a copy, because the action below takes the string itself.
    store(settings, &Settings::wish_text, wish);
    panel.pending_actions.push_back({.kind = PanelActionKind::SendWish, .text = std::move(wish)});
}
