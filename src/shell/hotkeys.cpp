/*
 * Registers the program's shortcuts on the whole desktop and keeps their names in the panel up to
 * date. Three are fixed in a table; the one that pauses the effects comes from the settings and
 * can be replaced at run time, under an id of its own.
 */
#include "shell/hotkeys.h"

#include "platform/hotkeys.h"
#include "shell/app.h"
#include "shell/messages.h"

#include <algorithm>
#include <array>

namespace {

constexpr uint32_t ctrl_alt = KeyModifier::Ctrl | KeyModifier::Alt;
constexpr Hotkey usual_pause_hotkey{ctrl_alt, 'p'};

struct FixedHotkey {
    HotkeyId id;
    Hotkey hotkey;
    std::string ShortcutNames::*name;
};
constexpr std::array fixed_hotkeys{
    FixedHotkey{HotkeyId::Panel, {ctrl_alt, 'f'}, &ShortcutNames::panel},
    FixedHotkey{HotkeyId::SnowGlobe, {ctrl_alt, 's'}, &ShortcutNames::snow_globe},
    FixedHotkey{HotkeyId::Fireworks, {ctrl_alt, 'k'}, &ShortcutNames::fireworks},
};

// `name` becomes what the user can press.
bool listen(App& app, HotkeyId id, const Hotkey& hotkey, std::string& name) {
    const bool ours = register_hotkey(static_cast<int>(id), hotkey.modifiers, hotkey.keysym,
                                      [&app](int pressed) { on_hotkey(app, static_cast<HotkeyId>(pressed)); });
    // An empty name tells the panel that the shortcut doesn't work.
    name = ours ? hotkey.to_text() : "";
    return ours;
}

}  // namespace

bool is_taken_hotkey(const Hotkey& hotkey) {
    return std::ranges::find(fixed_hotkeys, hotkey, &FixedHotkey::hotkey) != fixed_hotkeys.end();
}

void register_hotkeys(App& app) {
    // A refusal is no reason to stop: the others are still tried.
    for (const FixedHotkey& fixed : fixed_hotkeys) listen(app, fixed.id, fixed.hotkey, app.panel.shortcuts.*fixed.name);
    renew_pause_hotkey(app);
}

void unregister_hotkeys() {
    for (const FixedHotkey& fixed : fixed_hotkeys) unregister_hotkey(static_cast<int>(fixed.id));
    // Not part of the table, so it needs its own call.
    unregister_hotkey(static_cast<int>(HotkeyId::Effects));
}

bool register_pause_hotkey(App& app, const Hotkey& hotkey) {
    // The old shortcut is gone even if the new one is refused; the caller then has to bring one
    // back.
    unregister_hotkey(static_cast<int>(HotkeyId::Effects));
    return listen(app, HotkeyId::Effects, hotkey, app.panel.shortcuts.effects);
}

void renew_pause_hotkey(App& app) {
    const Hotkey stored = Hotkey::parse(app.settings.pause_hotkey).value_or(usual_pause_hotkey);
    // Falls back to Ctrl+Alt+P when the stored text can't be read, belongs to a fixed shortcut or
    // is refused.
    if (is_taken_hotkey(stored) || !register_pause_hotkey(app, stored)) register_pause_hotkey(app, usual_pause_hotkey);
}
