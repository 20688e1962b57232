#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct TrayItem {
    int id = 0;
    std::string label;
    bool checked = false;
    bool radio = false;
    bool separator = false;
    std::vector<TrayItem> submenu;

    friend bool operator==(const TrayItem&, const TrayItem&) = default;
};

// TrayBack: a panel with a tray has (re)started.
enum class TrayEvent : uint8_t { Click, Item, MessageClick, TrayBack };

// The icon in the notification area.
class Tray {
public:
    virtual ~Tray() = default;

    // False while the desktop has no tray.
    virtual bool add() = 0;

    // `action` says what a click on it does.
    virtual void show_message(std::string_view title, std::string_view text, std::string_view action = {}) = 0;
};

// `icon`: size x size, straight alpha, A<<24 | R<<16 | G<<8 | B. `menu` is asked at each opening.
std::unique_ptr<Tray> create_tray(std::span<const uint32_t> icon, int size, std::string_view tip,
                                  std::function<std::vector<TrayItem>()> menu,
                                  std::function<void(TrayEvent, int id)> handler);
