#pragma once

#include <QAction>
#include <QDBusConnection>
#include <functional>
#include <utility>

// A checkable action receives a signal's yes or no and hands on each change while its owner lives. On the system bus
// anybody may send it: only the service itself is heard. Anything but a yes or no would make Qt end the program.
inline QAction* on_switch(QObject* owner, QDBusConnection bus, const char* service, const char* interface,
                          const char* signal, std::function<void(bool)> changed) {
    auto* relay = new QAction(owner);
    relay->setCheckable(true);
    QObject::connect(relay, &QAction::toggled, owner, std::move(changed));
    bus.connect(service, {}, interface, signal, "b", relay, SLOT(setChecked(bool)));
    return relay;
}
