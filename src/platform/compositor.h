#pragma once

#include "platform/x11.h"

#include <QObject>
#include <functional>
#include <memory>

class QAction;

// Whether see-through windows are shown as such: black otherwise. Calls back whenever that changes.
class Compositor {
public:
    explicit Compositor(std::function<void()> changed);

    bool composes() const;
    // For a film or a game, or while the desktop still starts; it goes on afterwards.
    bool pauses() const;

private:
    void await_gnome_shell();

    std::function<void()> changed_;
    std::unique_ptr<XEventWatch> watch_;
    QObject owner_;
    QAction* kwin_;  // checked while it composes, or doesn't run
    bool shell_starts_ = false;
};
