#include "platform/notifications.h"

#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QImage>
#include <QStringList>
#include <QVariantMap>

namespace {

constexpr const char* service = "org.freedesktop.Notifications";
constexpr const char* path = "/org/freedesktop/Notifications";
constexpr const char* whole_message = "default";  // the action of a click; some desktops show a button for it

QVariant as_argument(const QIcon& icon) {
    constexpr int size = 64;
    constexpr int bits = 8;
    constexpr int channels = 4;
    const QImage image = icon.pixmap(size).toImage().convertToFormat(QImage::Format_RGBA8888);
    const auto* bytes = reinterpret_cast<const char*>(image.constBits());
    QDBusArgument argument;
    argument.beginStructure();
    argument << image.width() << image.height() << static_cast<int>(image.bytesPerLine()) << true << bits << channels
             << QByteArray(bytes, image.sizeInBytes());
    argument.endStructure();
    return QVariant::fromValue(argument);
}

}  // namespace

Notifications::Notifications(const QIcon& picture) : picture_(picture) {
    QDBusConnection::sessionBus().connect(service, path, service, "ActionInvoked", "us", this,
                                          SLOT(act(uint, QString)));
}

void Notifications::show(const Notice& notice, int reading_ms, std::function<void()> refused) {
    constexpr uint replaces_none = 0;
    const QStringList actions = notice.action.isEmpty() ? QStringList() : QStringList{whole_message, notice.action};
    auto message = QDBusMessage::createMethodCall(service, path, service, "Notify");
    message << "Quillaby" << replaces_none << "" << notice.title << notice.text << actions
            << QVariantMap{{"image-data", as_argument(picture_)}} << reading_ms;
    auto* call = new QDBusPendingCallWatcher(QDBusConnection::sessionBus().asyncCall(message), this);
    connect(call, &QDBusPendingCallWatcher::finished, this, [this, call, refused = std::move(refused)] {
        const QDBusPendingReply<uint> reply = *call;
        if (reply.isValid()) {
            shown_.insert(reply.value());
        } else {
            refused();
        }
        call->deleteLater();
    });
}

void Notifications::act(uint id, const QString& action) {
    if (shown_.remove(id) && action == whole_message) emit clicked();
}
