#pragma once

#include "platform/x11.h"

#include <QObject>
#include <QTimer>
#include <functional>
#include <memory>

class QAction;

// Whether see-through windows are shown as such: black otherwise. Calls back whenever that changes.
class Compositor {
public:
    explicit Compositor(std::function<void()> changed);

    bool composes() const;
    // For a film or a game, for an overview, or while the desktop still starts; it goes on afterwards.
    bool pauses() const;

    // Whether another one has come since the last call.
    bool is_new();

    // With each frame: whether the desktop itself has the pointer.
    void look_for_overview(bool shell_has_pointer);

private:
    void await_gnome_shell();
    void ask_cinnamon();
    void watch_screen();
    void follow_screen(bool left);

    std::function<void()> changed_;
    std::unique_ptr<XEventWatch> watch_;
    bool new_ = false;
    QObject owner_;
    QAction* kwin_;  // checked while it composes, or doesn't run
    bool shell_starts_ = false;
    std::unique_ptr<XEventWatch> seen_in_whole_;
    QTimer asked_films_;
    bool left_screen_ = false;  // to the X server
    const bool cinnamon_ = qgetenv("XDG_CURRENT_DESKTOP").contains("Cinnamon");
    QTimer asked_cinnamon_;  // runs for a moment
    bool overview_ = false;
};
