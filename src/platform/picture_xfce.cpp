#include "platform/desktop_picture.h"

#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVariant>
#include <QVariantMap>
#include <algorithm>

namespace {

// Each monitor has a picture for each workspace: /backdrop/screen0/monitorDP-1/workspace0/last-image. The part between
// the screen and the last name stands for both.
class XfcePicture : public DesktopPicture {
public:
    std::vector<std::string> monitors() override {
        std::vector<std::string> found;
        const QVariantMap all = places("last-image");
        for (auto each = all.begin(); each != all.end(); ++each) {
            found.push_back(
                each.key().sliced(base.size() + 1).chopped(QStringLiteral("/last-image").size()).toStdString());
        }
        return found;
    }

    std::optional<std::string> get(std::string_view monitor) override {
        const QVariantMap all = places("last-image");
        const auto found = monitor.empty() ? all.begin() : all.find(place(monitor, "last-image"));
        if (found == all.end()) return std::nullopt;
        const QString style = QString(found.key()).replace("/last-image", "/image-style");
        if (places("image-style").value(style, 1).toInt() == 0) return std::string(no_picture);
        return found->toString().toStdString();
    }

    bool set(std::string_view monitor, const std::string& path) override {
        const bool plain = path == no_picture;
        if (!plain && !names_file(path)) return false;
        const char* const name = plain ? "image-style" : "last-image";
        const QVariant value = plain ? QVariant(0) : QVariant(QString::fromStdString(path));
        if (monitor.empty()) return write_all(name, value);
        return places("last-image").contains(place(monitor, "last-image")) && write(place(monitor, name), value);
    }

    // 0 is no picture at all, then come the known ones.
    std::optional<int> position() override {
        const QVariantMap all = places("image-style");
        const int style = all.isEmpty() ? 0 : all.first().toInt();
        return style >= 1 && style <= 6 ? std::optional(style - 1) : std::nullopt;
    }

    bool set_position(int position) override { return write_all("image-style", position + 1); }

private:
    static inline const QString base = QStringLiteral("/backdrop/screen0");

    static QString place(std::string_view monitor, const char* name) {
        return base + '/' + QString::fromUtf8(monitor.data(), static_cast<qsizetype>(monitor.size())) + '/' + name;
    }

    static QDBusMessage ask(const char* method, const QVariantList& arguments) {
        QDBusMessage question =
            QDBusMessage::createMethodCall(QStringLiteral("org.xfce.Xfconf"), QStringLiteral("/org/xfce/Xfconf"),
                                           QStringLiteral("org.xfce.Xfconf"), method);
        question.setArguments(QVariantList{QStringLiteral("xfce4-desktop")} + arguments);
        return QDBusConnection::sessionBus().call(question, QDBus::Block, 2000);
    }

    static QVariantMap places(const char* name) {
        const QDBusMessage answer = ask("GetAllProperties", {base});
        if (answer.type() != QDBusMessage::ReplyMessage || answer.arguments().isEmpty()) return {};
        QVariantMap all = qdbus_cast<QVariantMap>(answer.arguments().first());
        all.removeIf([end = QString('/') + name](const auto& each) {
            return !each.key().endsWith(end) || !each.key().contains("/workspace");
        });
        return all;
    }

    static bool write(const QString& property, const QVariant& value) {
        return ask("SetProperty", {property, QVariant::fromValue(QDBusVariant(value))}).type() ==
               QDBusMessage::ReplyMessage;
    }

    static bool write_all(const char* name, const QVariant& value) {
        const QStringList properties = places(name).keys();
        return !properties.isEmpty() && std::all_of(properties.begin(), properties.end(),
                                                    [&](const QString& each) { return write(each, value); });
    }
};

}  // namespace

std::unique_ptr<DesktopPicture> xfce_picture() {
    return std::make_unique<XfcePicture>();
}
