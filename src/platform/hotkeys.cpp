#include "platform/hotkeys.h"

#include "platform/timers.h"
#include "platform/x11.h"

#include <xcb/xcb_keysyms.h>

#include <algorithm>
#include <array>
#include <map>

namespace {

struct Key {
    xcb_keysym_t keysym;
    xcb_keycode_t place;
};

// A US keyboard, for layouts that lack a sign. Where a key has several, the first in this order counts.
constexpr auto us_keys = [] {
    constexpr std::pair<xcb_keycode_t, std::string_view> rows[] = {
        {10, "1234567890"}, {24, "qwertyuiop"}, {38, "asdfghjkl"}, {52, "zxcvbnm"},
        {47, ";"},          {59, ",."},         {34, "[]"},        {65, " "}};
    std::array<Key, 54> keys{};
    auto* next = keys.begin();
    for (auto [place, signs] : rows)
        for (const char sign : signs) *next++ = {static_cast<xcb_keysym_t>(sign), place++};
    xcb_keycode_t place = 191;
    for (xcb_keysym_t f13 = 0xffca; next != keys.end(); ++f13) *next++ = {f13, place++};  // to F24
    return keys;
}();

struct Grab {
    xcb_keycode_t key = 0;  // 0 = not held
    uint16_t modifiers = 0;
};

struct Keys {
    uint32_t modifiers = 0;  // of `KeyModifier`
    xcb_keysym_t keysym = 0;

    friend bool operator==(const Keys&, const Keys&) = default;
};

struct Registered {
    Keys keys;
    std::function<void(int)> handler;
    Grab grab;
};

class KeySymbols {
public:
    explicit KeySymbols(xcb_connection_t* x) : x_(x), symbols_(xcb_key_symbols_alloc(x)) {}
    KeySymbols(const KeySymbols&) = delete;
    KeySymbols& operator=(const KeySymbols&) = delete;
    ~KeySymbols() { xcb_key_symbols_free(symbols_); }

    // The key that gives this sign, best without Shift.
    xcb_keycode_t key(xcb_keysym_t keysym) const {
        const auto keys = keys_of(keysym);
        for (const xcb_keycode_t key : keys)
            if (plain_keysym(key) == keysym) return key;
        if (!keys.empty()) return keys.front();
        const auto* us_key = std::ranges::find(us_keys, keysym, &Key::keysym);
        return us_key == us_keys.end() ? 0 : us_key->place;
    }

    xcb_keysym_t plain_keysym(xcb_keycode_t key) const { return xcb_key_symbols_get_keysym(symbols_, key, 0); }

    // The bit that Num Lock sets in the state of the keyboard; it differs between keyboards.
    uint16_t num_lock() const {
        constexpr xcb_keysym_t num_lock_keysym = 0xff7f;
        XAsked<xcb_get_modifier_mapping_reply> asked(x_, xcb_get_modifier_mapping(x_));
        const auto* mapping = asked.get();
        if (mapping == nullptr) return 0;
        const xcb_keycode_t* codes = xcb_get_modifier_mapping_keycodes(mapping);
        const int width = mapping->keycodes_per_modifier;
        for (const xcb_keycode_t key : keys_of(num_lock_keysym))
            if (const auto* at = std::find(codes, codes + 8 * width, key); at != codes + 8 * width)
                return static_cast<uint16_t>(1 << ((at - codes) / width));
        return 0;
    }

private:
    std::vector<xcb_keycode_t> keys_of(xcb_keysym_t keysym) const {
        const std::unique_ptr<xcb_keycode_t, FreeReply> keys(xcb_key_symbols_get_keycode(symbols_, keysym));
        std::vector<xcb_keycode_t> list;
        for (const xcb_keycode_t* key = keys.get(); key != nullptr && *key != XCB_NO_SYMBOL; ++key)
            list.push_back(*key);
        return list;
    }

    xcb_connection_t* x_;
    xcb_key_symbols_t* symbols_;
};

uint16_t modifier_bits(uint32_t modifiers) {
    constexpr std::pair<uint32_t, uint16_t> bits[] = {{KeyModifier::Alt, XCB_MOD_MASK_1},
                                                      {KeyModifier::Ctrl, XCB_MOD_MASK_CONTROL},
                                                      {KeyModifier::Shift, XCB_MOD_MASK_SHIFT},
                                                      {KeyModifier::Win, XCB_MOD_MASK_4}};
    uint16_t all = 0;
    for (const auto& [modifier, bit] : bits)
        if ((modifiers & modifier) != 0) all |= bit;
    return all;
}

// The keys that we hold on the whole desktop.
class Hotkeys {
public:
    Hotkeys() : events_([this](const xcb_generic_event_t& event) { return hear(event); }) {
        constexpr std::string_view name = "XKEYBOARD";
        XAsked<xcb_query_extension_reply> keyboard(x_, xcb_query_extension(x_, name.size(), name.data()));
        if (keyboard.get() != nullptr) keyboard_event_ = keyboard.get()->first_event;
        read_locks();
    }

    bool add(int id, const Keys& keys, std::function<void(int)> handler) {
        remove(id);
        const auto taken = [&keys](const auto& entry) { return entry.second.keys == keys; };
        if (std::ranges::any_of(all_, taken)) return false;
        Registered made{keys, std::move(handler), grab(keys)};
        if (made.grab.key == 0) return false;
        all_.emplace(id, std::move(made));
        return true;
    }

    void remove(int id) {
        const auto found = all_.find(id);
        if (found == all_.end()) return;
        release(found->second.grab);
        all_.erase(found);
    }

private:
    void read_locks() {
        const uint16_t num = KeySymbols(x_).num_lock();
        locks_ = {0, XCB_MOD_MASK_LOCK, num, static_cast<uint16_t>(num | XCB_MOD_MASK_LOCK)};
    }

    // A grab counts for one exact state of the keyboard, so each state of Caps and Num Lock needs its own.
    Grab grab(const Keys& keys) const {
        const Grab wanted{KeySymbols(x_).key(keys.keysym), modifier_bits(keys.modifiers)};
        if (wanted.key == 0) return {};
        std::array<xcb_void_cookie_t, 4> asked{};
        for (size_t i = 0; i < locks_.size(); ++i)
            asked[i] = xcb_grab_key_checked(x_, 0, x_root(), wanted.modifiers | locks_[i], wanted.key,
                                            XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC);
        bool refused = false;
        for (const auto& cookie : asked)
            refused |= XReply<xcb_generic_error_t>(xcb_request_check(x_, cookie)) != nullptr;
        if (!refused) return wanted;
        release(wanted);
        return {};
    }

    void release(const Grab& grab) const {
        if (grab.key == 0) return;
        for (const uint16_t lock : locks_) xcb_ungrab_key(x_, grab.key, x_root(), grab.modifiers | lock);
        xcb_flush(x_);
    }

    // Another keyboard layout puts the signs on other keys.
    void grab_again() {
        changing_ = false;
        for (auto& [id, entry] : all_) release(entry.grab);
        read_locks();
        for (auto& [id, entry] : all_) entry.grab = grab(entry.keys);
    }

    bool hear(const xcb_generic_event_t& event) {
        const int type = event_type(event);
        if (type == XCB_KEY_PRESS || type == XCB_KEY_RELEASE) {
            const auto& key = reinterpret_cast<const xcb_key_press_event_t&>(event);
            return key.event == x_root() && (type == XCB_KEY_PRESS ? press(key) : release(key));
        }
        constexpr uint8_t new_keyboard = 0;
        constexpr uint8_t new_map = 1;
        const bool changed = type == keyboard_event_ && (event.pad0 == new_keyboard || event.pad0 == new_map);
        if (changed && !all_.empty() && !std::exchange(changing_, true)) post_to_main([this] { grab_again(); });
        return false;
    }

    // A key that is held down repeats itself, with or without releases in between; only its first press counts.
    bool press(const xcb_key_press_event_t& key) {
        const bool repeated = key.detail == last_key_ && (held_ || key.time == released_);
        last_key_ = key.detail;
        held_ = true;
        const auto modifiers = static_cast<uint16_t>(key.state & modifier_bits(~0u));
        for (const auto& [id, entry] : all_) {
            if (entry.grab.key != key.detail || entry.grab.modifiers != modifiers) continue;
            if (!repeated) post_to_main([handler = entry.handler, number = id] { handler(number); });
            return true;
        }
        return false;
    }

    bool release(const xcb_key_release_event_t& key) {
        if (key.detail == last_key_) held_ = false;
        released_ = key.time;
        return true;
    }

    xcb_connection_t* x_ = x_events();
    std::map<int, Registered> all_;
    std::array<uint16_t, 4> locks_{};
    int keyboard_event_ = -1;
    bool changing_ = false;
    xcb_keycode_t last_key_ = 0;
    bool held_ = false;
    xcb_timestamp_t released_ = 0;
    XEventWatch events_;
};

Hotkeys* hotkeys() {
    static Hotkeys* const all = x_events() != nullptr ? new Hotkeys : nullptr;
    return all;
}

}  // namespace

bool register_hotkey(int id, uint32_t modifiers, uint32_t keysym, std::function<void(int id)> handler) {
    return hotkeys() != nullptr && hotkeys()->add(id, {modifiers, keysym}, std::move(handler));
}

void unregister_hotkey(int id) {
    if (hotkeys() != nullptr) hotkeys()->remove(id);
}

uint32_t hotkey_keysym(uint32_t place) {
    xcb_connection_t* x = x_queries();
    if (x == nullptr) return 0;
    const KeySymbols symbols(x);
    const auto stands_here = [&](const Key& key) { return symbols.key(key.keysym) == place; };
    const auto* sign = std::ranges::find_if(us_keys, stands_here);
    return sign == us_keys.end() ? symbols.plain_keysym(static_cast<xcb_keycode_t>(place)) : sign->keysym;
}
