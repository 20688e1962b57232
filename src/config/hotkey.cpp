/*
 * Converts shortcuts between text and X key numbers. parse() splits the text at the plus signs,
 * collects modifiers and looks up the one key, then leaves the final check to from_parts().
 * to_text() goes the other way and uses one written name for each modifier and key, so several
 * spellings end in the same text. Both directions share the tables below, and a key added to just
 * one side would no longer read back.
 */
#include "config/hotkey.h"

#include "base/utf8.h"
#include "config/text_values.h"

#include <array>

namespace {

// These are their own keysyms, and their own names but for the case.
constexpr std::string_view sign_keys = "0123456789abcdefghijklmnopqrstuvwxyz;,.[]";

struct KeyName {
    uint32_t keysym;
    std::string_view name;
};

constexpr std::array<KeyName, 7> named_keys{{
    {' ', "Space"},
    {0xff13, "Pause"},
    {0xff50, "Home"},
    {0xff55, "PageUp"},
    {0xff56, "PageDown"},
    {0xff57, "End"},
    {0xff63, "Insert"},
}};

// Read, but never written.
constexpr std::array<KeyName, 3> short_key_names{{{0xff55, "PgUp"}, {0xff56, "PgDn"}, {0xff63, "Ins"}}};

struct ModifierName {
    uint32_t modifier = 0;
    std::string_view name;
};

// In the order of the text, the written name of each first.
constexpr std::array<ModifierName, 7> modifier_names{{
    {KeyModifier::Ctrl, "Ctrl"},
    {KeyModifier::Ctrl, "Control"},
    {KeyModifier::Alt, "Alt"},
    {KeyModifier::Shift, "Shift"},
    {KeyModifier::Win, "Win"},
    {KeyModifier::Win, "Windows"},
    {KeyModifier::Win, "Super"},
}};

// F keys are numbered in a row from here: F1 is 0xffbe, F9 is 0xffc6 and F24 is 0xffd5.
constexpr uint32_t before_f1 = 0xffbd;
constexpr uint32_t f_keys = 24;

// Returns 0 for a name that is no modifier, which parse() takes to mean that it must be the key.
uint32_t modifier_bit(std::string_view lower_name) {
    for (const ModifierName& entry : modifier_names) {
        if (ascii_lower(entry.name) == lower_name) return entry.modifier;
    }
    return 0;
}

std::optional<uint32_t> keysym_of(std::string_view lower_name) {
    // The length is checked because find() would also accept an empty name or a run such as "abc".
    if (lower_name.size() == 1 && sign_keys.find(lower_name) != sign_keys.npos) {
        return static_cast<uint32_t>(lower_name.front());
    }
    // A plain "f" was taken as a letter above, so a number has to follow here. "f25" is out of
    // range and matches no name further down either.
    if (lower_name.starts_with('f')) {
        const auto number = parse_number<uint32_t>(lower_name.substr(1));
        if (number && *number >= 1 && *number <= f_keys) return before_f1 + *number;
    }
    for (const KeyName& key : named_keys) {
        if (ascii_lower(key.name) == lower_name) return key.keysym;
    }
    for (const KeyName& key : short_key_names) {
        if (ascii_lower(key.name) == lower_name) return key.keysym;
    }
    return std::nullopt;
}

}  // namespace

// Also decides which keys are allowed, as from_parts() refuses those without a name: 41 signs, 24
// F keys and 7 named keys.
std::optional<std::string> Hotkey::key_name(uint32_t keysym) {
    for (const char sign : sign_keys) {
        if (keysym == static_cast<uint32_t>(sign)) return ascii_upper({&sign, 1});
    }
    if (keysym > before_f1 && keysym <= before_f1 + f_keys) return "F" + std::to_string(keysym - before_f1);
    for (const KeyName& key : named_keys) {
        if (key.keysym == keysym) return std::string(key.name);
    }
    return std::nullopt;
}

std::optional<Hotkey> Hotkey::from_parts(uint32_t modifiers, uint32_t keysym) {
    constexpr uint32_t able_alone = KeyModifier::Alt | KeyModifier::Ctrl | KeyModifier::Win;
    // Shift alone isn't enough, since Shift+P is ordinary typing of a capital letter.
    if ((modifiers & able_alone) == 0 || !key_name(keysym)) return std::nullopt;
    // Unknown modifier bits are dropped, so that they can't make two equal shortcuts compare as
    // different.
    return Hotkey{modifiers & (able_alone | KeyModifier::Shift), keysym};
}

std::optional<Hotkey> Hotkey::parse(std::string_view text) {
    uint32_t modifiers = 0;
    std::optional<uint32_t> keysym;
    for (const std::string_view part : split(text, '+')) {
        // Refuses "Ctrl+P+Alt" at its third part, as well as a second key.
        if (keysym) return std::nullopt;  // the key comes last
        const std::string name = ascii_lower(trimmed(part));
        if (const uint32_t modifier = modifier_bit(name)) {
            modifiers |= modifier;
        } else {
            keysym = keysym_of(name);
            // An empty part ends here too, so "Ctrl++P" is refused.
            if (!keysym) return std::nullopt;
        }
    }
    return keysym ? from_parts(modifiers, *keysym) : std::nullopt;
}

std::string Hotkey::to_text() const {
    std::string text;
    uint32_t written = 0;
    for (const ModifierName& entry : modifier_names) {
        // Names for the same modifier share a bit. Once "Ctrl" is written, "Control" is skipped.
        if ((modifiers & entry.modifier & ~written) == 0) continue;
        text += entry.name;
        text += '+';
        written |= entry.modifier;
    }
    return text + key_name(keysym).value_or("");
}
