#pragma once

#include <QIcon>
#include <QObject>
#include <QSet>
#include <functional>

struct Notice {
    QString title;
    QString text;
    QString action;  // what a click does; empty = nothing
};

// The desktop's own messages, which need no tray.
class Notifications : public QObject {
    Q_OBJECT

public:
    explicit Notifications(const QIcon& picture);

    // `refused` is called when the desktop has no service for them.
    void show(const Notice& notice, int reading_ms, std::function<void()> refused);

signals:
    void clicked();

private slots:
    void act(uint id, const QString& action);

private:
    QIcon picture_;
    QSet<uint> shown_;
};
