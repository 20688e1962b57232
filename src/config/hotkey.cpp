#include "config/hotkey.h"

#include "base/utf8.h"
#include "config/text_values.h"

#include <array>

namespace {

struct KeyName {
    uint32_t vk;
    std::string_view name;
};

constexpr std::array<KeyName, 12> named_keys{{
    {19, "Pause"},
    {32, "Space"},
    {33, "PageUp"},
    {34, "PageDown"},
    {35, "End"},
    {36, "Home"},
    {45, "Insert"},
    {186, ";"},
    {188, ","},
    {190, "."},
    {219, "["},
    {221, "]"},
}};

// Read, but never written.
constexpr std::array<KeyName, 3> short_key_names{{{33, "PgUp"}, {34, "PgDn"}, {45, "Ins"}}};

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

constexpr uint32_t before_f1 = 111;
constexpr uint32_t f_keys = 24;

bool is_digit_or_letter(uint32_t vk) {
    return (vk >= '0' && vk <= '9') || (vk >= 'A' && vk <= 'Z');
}

uint32_t modifier_bit(std::string_view lower_name) {
    for (const ModifierName& entry : modifier_names) {
        if (ascii_lower(entry.name) == lower_name) return entry.modifier;
    }
    return 0;
}

std::optional<uint32_t> key_code(std::string_view lower_name) {
    if (lower_name.size() == 1) {
        const auto character = static_cast<unsigned char>(lower_name.front());
        const uint32_t vk = character >= 'a' && character <= 'z' ? character - 'a' + 'A' : character;
        if (is_digit_or_letter(vk)) return vk;
    }
    if (lower_name.starts_with('f')) {
        const auto number = parse_number<uint32_t>(lower_name.substr(1));
        if (number && *number >= 1 && *number <= f_keys) return before_f1 + *number;
    }
    for (const KeyName& key : named_keys) {
        if (ascii_lower(key.name) == lower_name) return key.vk;
    }
    for (const KeyName& key : short_key_names) {
        if (ascii_lower(key.name) == lower_name) return key.vk;
    }
    return std::nullopt;
}

}  // namespace

std::optional<std::string> Hotkey::key_name(uint32_t vk) {
    if (is_digit_or_letter(vk)) return std::string(1, static_cast<char>(vk));
    if (vk > before_f1 && vk <= before_f1 + f_keys) return "F" + std::to_string(vk - before_f1);
    for (const KeyName& key : named_keys) {
        if (key.vk == vk) return std::string(key.name);
    }
    return std::nullopt;
}

std::optional<Hotkey> Hotkey::from_parts(uint32_t modifiers, uint32_t vk) {
    constexpr uint32_t able_alone = KeyModifier::Alt | KeyModifier::Ctrl | KeyModifier::Win;
    if ((modifiers & able_alone) == 0 || !key_name(vk)) return std::nullopt;
    return Hotkey{modifiers & (able_alone | KeyModifier::Shift), vk};
}

std::optional<Hotkey> Hotkey::parse(std::string_view text) {
    uint32_t modifiers = 0;
    std::optional<uint32_t> vk;
    for (const std::string_view part : split(text, '+')) {
        if (vk) return std::nullopt;  // the key comes last
        const std::string name = ascii_lower(trimmed(part));
        if (const uint32_t modifier = modifier_bit(name)) {
            modifiers |= modifier;
        } else {
            vk = key_code(name);
            if (!vk) return std::nullopt;
        }
    }
    return vk ? from_parts(modifiers, *vk) : std::nullopt;
}

std::string Hotkey::to_text() const {
    std::string text;
    uint32_t written = 0;
    for (const ModifierName& entry : modifier_names) {
        if ((modifiers & entry.modifier & ~written) == 0) continue;
        text += entry.name;
        text += '+';
        written |= entry.modifier;
    }
    return text + key_name(vk).value_or("");
}
