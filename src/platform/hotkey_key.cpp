#include "platform/hotkey_key.h"

#include <string_view>

namespace {

struct NamedKey {
    uint32_t vk;
    uint32_t keysym;
};
constexpr NamedKey named_keys[] = {{19, 0xff13}, {33, 0xff55}, {34, 0xff56}, {35, 0xff57}, {36, 0xff50}, {45, 0xff63},
                                   {186, ';'},   {188, ','},   {190, '.'},   {219, '['},   {221, ']'}};

struct KeyRow {
    uint8_t first;  // keycode
    std::string_view signs;
};
constexpr KeyRow us_rows[] = {
    {10, "1234567890"}, {24, "qwertyuiop[]"}, {38, "asdfghjkl;"}, {52, "zxcvbnm,."}, {65, " "}};

constexpr uint32_t f1_vk = 112;
constexpr uint32_t f1_keysym = 0xffbe;
constexpr uint8_t f13_place = 191;

uint32_t keysym_of(uint32_t vk) {
    if ((vk >= '0' && vk <= '9') || vk == ' ') return vk;
    if (vk >= 'A' && vk <= 'Z') return vk + ('a' - 'A');
    if (vk >= f1_vk && vk < f1_vk + 24) return f1_keysym + vk - f1_vk;
    for (const NamedKey& key : named_keys)
        if (key.vk == vk) return key.keysym;
    return 0;
}

}  // namespace

HotkeyKey hotkey_key(uint32_t vk) {
    const HotkeyKey key{keysym_of(vk)};
    if (vk >= f1_vk + 12 && vk < f1_vk + 24) return {key.keysym, static_cast<uint8_t>(f13_place + vk - f1_vk - 12)};
    for (const auto& [first, signs] : us_rows)
        if (const size_t at = key.keysym < 128 ? signs.find(static_cast<char>(key.keysym)) : signs.npos;
            at != signs.npos)
            return {key.keysym, static_cast<uint8_t>(first + at)};
    return key;
}
