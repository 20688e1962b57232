/*
 * Reads and changes the Xfce desktop picture through the Xfconf service on the session bus.
 * `places` fetches all properties below `base` and keeps those of one name, `pictures` adds an
 * entry without a value for each monitor that has none, and the public methods look things up in
 * these maps and change them with `write`. The picture and its style are two properties side by
 * side, so the path of one leads to the other. Nothing is cached; each call asks the service
 * again.
 */
#include "platform/desktop_picture.h"

#include "platform/desktop.h"
#include "platform/x11.h"

#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVariant>
#include <QVariantMap>
#include <algorithm>

namespace {

// Stands for the picture that Xfce shows until one is chosen.
constexpr std::string_view own_picture = "xfce";

// The handle of a monitor is used as an X atom, whose text is the name. Without an answer the name
// is empty.
QString name_of(const Monitor& monitor) {
    XAsked<xcb_get_atom_name_reply> asked(x_queries(),
                                          xcb_get_atom_name(x_queries(), static_cast<xcb_atom_t>(monitor.handle)));
    const xcb_get_atom_name_reply_t* answer = asked.get();
    if (answer == nullptr) return {};
    // The length is passed along because the name in an X reply has no zero at its end.
    return QString::fromUtf8(xcb_get_atom_name_name(answer), xcb_get_atom_name_name_length(answer));
}

// Each monitor has a picture for each workspace: /backdrop/screen0/monitorDP-1/workspace0/last-image. The part between
// the screen and the last name stands for both.
class XfcePicture : public DesktopPicture {
public:
    std::vector<std::string> monitors() override {
        std::vector<std::string> found;
        const QVariantMap all = pictures();
        for (auto each = all.begin(); each != all.end(); ++each) {
            // Cuts /backdrop/screen0/monitorDP-1/workspace0/last-image down to
            // monitorDP-1/workspace0; `place` puts both ends back.
            found.push_back(
                each.key().sliced(base.size() + 1).chopped(QStringLiteral("/last-image").size()).toStdString());
        }
        return found;
    }

    std::optional<std::string> get(std::string_view monitor) override {
        const QVariantMap all = pictures();
        // Without a monitor the first entry in the order of the keys speaks for all.
        const auto found = monitor.empty() ? all.begin() : all.find(place(monitor, "last-image"));
        if (found == all.end()) return std::nullopt;
        const QString style = QString(found.key()).replace("/last-image", "/image-style");
        // Style 0 means that no picture is shown, even if a path is still stored. A missing style
        // counts as 1, so the picture is taken as shown.
        if (places("image-style").value(style, 1).toInt() == 0) return std::string(no_picture);
        return found->isValid() ? found->toString().toStdString() : std::string(own_picture);
    }

    bool set(std::string_view monitor, const std::string& path) override {
        const QVariantMap all = pictures();
        // Names that `pictures` doesn't list are refused, so no properties are created for a
        // mistyped monitor.
        if (!monitor.empty() && !all.contains(place(monitor, "last-image"))) return false;
        // Taking the picture away changes the style alone; the path in last-image stays.
        if (path == no_picture)
            return monitor.empty() ? write_all(places("image-style"), 0) : write(place(monitor, "image-style"), 0);
        if (path != own_picture && !names_file(path)) return false;
        // The invalid variant makes `write` reset the property, which brings back the picture that
        // Xfce shows by itself.
        const QVariant value = path == own_picture ? QVariant() : QString::fromStdString(path);
        return monitor.empty() ? write_all(all, value) : write(place(monitor, "last-image"), value);
    }

    // 0 is no picture at all, then come the known ones.
    std::optional<int> position() override {
        const QVariantMap all = places("image-style");
        // Only the first style is looked at. Styles 1 to 6 become positions 0 to 5; an empty map
        // counts as 0 and gives nullopt.
        const int style = all.isEmpty() ? 0 : all.first().toInt();
        return style >= 1 && style <= 6 ? std::optional(style - 1) : std::nullopt;
    }

    // Writes 1 to 6 for positions 0 to 5, and so also replaces a style of 0 left by `no_picture`.
    // False if no style is stored anywhere.
    bool set_position(int position) override { return write_all(places("image-style"), position + 1); }

private:
    static inline const QString base = QStringLiteral("/backdrop/screen0");

    static QString place(std::string_view monitor, const char* name) {
        return base + '/' + QString::fromUtf8(monitor) + '/' + name;
    }

    static QDBusMessage ask(const char* method, const QVariantList& arguments) {
        QDBusMessage question =
            QDBusMessage::createMethodCall(QStringLiteral("org.xfce.Xfconf"), QStringLiteral("/org/xfce/Xfconf"),
                                           QStringLiteral("org.xfce.Xfconf"), method);
        question.setArguments(QVariantList{QStringLiteral("xfce4-desktop")} + arguments);
        return QDBusConnection::sessionBus().call(question, QDBus::Block, longest_answer_ms);
    }

    static QVariantMap places(const char* name) {
        const QDBusMessage answer = ask("GetAllProperties", {base});
        if (answer.type() != QDBusMessage::ReplyMessage || answer.arguments().isEmpty()) return {};
        QVariantMap all = qdbus_cast<QVariantMap>(answer.arguments().first());
        // The slash before the name makes it match a whole last part, and entries that belong to
        // no workspace are dropped.
        all.removeIf([end = QString('/') + name](const auto& each) {
            return !each.key().endsWith(end) || !each.key().contains("/workspace");
        });
        return all;
    }

    // Nothing stands where no picture was ever chosen for a monitor.
    static QVariantMap pictures() {
        QVariantMap all = places("last-image");
        for (const Monitor& monitor : ::monitors()) {
            // The slash at the end keeps monitorDP-1 from matching the entries of monitorDP-10.
            const QString place = base + "/monitor" + name_of(monitor) + '/';
            // The map is sorted, so if any key starts with `place`, the first one not below it
            // does.
            const auto first = all.lowerBound(place);
            if (first == all.end() || !first.key().startsWith(place))
                all.insert(place + "workspace0/last-image", QVariant());
        }
        return all;
    }

    // No value removes what was written.
    static bool write(const QString& property, const QVariant& value) {
        // The service expects a variant, hence the wrapping in `QDBusVariant`; a bare string would
        // be sent with another type. The false in the reset limits it to this one property,
        // without those below it.
        const QDBusMessage answer = value.isValid()
                                        ? ask("SetProperty", {property, QVariant::fromValue(QDBusVariant(value))})
                                        : ask("ResetProperty", {property, false});
        return answer.type() == QDBusMessage::ReplyMessage;
    }

    // Stops at the first failure, and what was written before it stays. With nothing to write it
    // reports false.
    static bool write_all(const QVariantMap& kept, const QVariant& value) {
        const QStringList properties = kept.keys();
        return !properties.isEmpty() && std::all_of(properties.begin(), properties.end(),
                                                    [&](const QString& each) { return write(each, value); });
    }
};

}  // namespace

std::unique_ptr<DesktopPicture> xfce_picture() {
    return std::make_unique<XfcePicture>();
}
