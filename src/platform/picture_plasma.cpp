/*
 * Reads and sets the Plasma wallpaper by sending short scripts to the desktop shell over the
 * session bus. Each method writes only the action for one desktop `d`; `for_each` wraps it in a
 * loop, sends it and returns what was printed, and `done_for_each` turns that into success or
 * failure. One string stands for a file, the theme's picture or the name of another plugin, so
 * whatever `get` returns can be handed to `set` later.
 */
#include "platform/desktop_picture.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QUrl>

namespace {

// Stands for the picture of the desktop's own theme, which names no file.
constexpr std::string_view theme_picture = "default";

// What shows pictures; a colour, a slide show and others have plugins of their own, with their own settings.
constexpr std::string_view picture_plugin = "org.kde.image";

// A dot and no slash tell a plugin such as org.kde.color from an absolute path and from "default".
// No quote is among the letters, so `set` can put the name between quotes as it stands.
bool is_plugin(std::string_view text) {
    constexpr std::string_view letters = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789._-";
    return text.find('.') != text.npos && text.find_first_not_of(letters) == text.npos;
}

// The desktop shell runs small scripts over its desktops, one for each monitor.
class PlasmaPicture : public DesktopPicture {
public:
    std::vector<std::string> monitors() override {
        std::vector<std::string> found;
        for (const QString& id : for_each("print(d.id + '\\n');").split('\n', Qt::SkipEmptyParts)) {
            found.push_back(id.trimmed().toStdString());
        }
        return found;
    }

    std::optional<std::string> get(std::string_view monitor) override {
        const QString answer = for_each("print(d.wallpaperPlugin + '=' + d.readConfig('Image') + '\\n');", monitor);
        const std::string plugin = answer.section('=', 0, 0).toStdString();
        // Another plugin is remembered by its name alone. A failed call leaves the name empty,
        // which has no dot and gives nullopt.
        if (plugin != picture_plugin) return is_plugin(plugin) ? std::optional(plugin) : std::nullopt;
        const QString picture = answer.section('\n', 0, 0).section('=', 1);
        if (picture.isEmpty()) return std::string(theme_picture);
        return (picture.startsWith("file:") ? QUrl(picture).toLocalFile() : picture).toStdString();
    }

    bool set(std::string_view monitor, const std::string& path) override {
        if (is_plugin(path))
            return done_for_each("d.wallpaperPlugin = '" + QString::fromStdString(path) + "';", monitor);
        if (path != theme_picture && !names_file(path)) return false;
        const QUrl picture = path == theme_picture ? QUrl() : QUrl::fromLocalFile(QString::fromStdString(path));
        // The encoding leaves an apostrophe alone, and it would end the quoted text in the script:
        // it's.jpg has to go in as it%27s.jpg. For the theme's picture the text is empty, which
        // `get` turns back into `theme_picture`.
        const QString text = picture.toString(QUrl::FullyEncoded).replace('\'', "%27");
        return done_for_each(
            "d.wallpaperPlugin = 'org.kde.image';"
            "d.currentConfigGroup = ['Wallpaper', 'org.kde.image', 'General'];"
            "d.writeConfig('Image', '" +
                text + "');",
            monitor);
    }

    std::optional<int> position() override {
        const QString mode = for_each("print(d.readConfig('FillMode') + '\\n');").section('\n', 0, 0);
        // Positions 4 and 5 share mode 2, so 5 is read back as 4.
        for (int i = 0; i < 6; ++i) {
            if (mode == QString::number(modes[i])) return i;
        }
        return fill;  // unless it was ever changed
    }

    bool set_position(int position) override {
        return done_for_each("d.writeConfig('FillMode', " + QString::number(modes[position]) + ");");
    }

private:
    // The word is printed after the action for each desktop reached, so a monitor id that matches
    // none gives false.
    static bool done_for_each(const QString& action, std::string_view monitor = {}) {
        return for_each(action + " print('done');", monitor).contains("done");
    }

    static constexpr int fill = 4;
    static constexpr int modes[] = {6, 3, 0, 1, 2, 2};

    // What `action` prints for the desktop `d`; an empty name means all of them.
    static QString for_each(const QString& action, std::string_view monitor = {}) {
        const QString wanted = QString::fromUtf8(monitor);
        // The id stands in the script without quotes, so only a number may pass: "12" does, "DP-1"
        // and "0" give an empty answer.
        if (!wanted.isEmpty() && wanted.toInt() == 0) return {};
        const QString script = "desktops().forEach(function(d) {" +
                               (wanted.isEmpty() ? QString() : "if (d.id != " + wanted + ") return;") +
                               "d.currentConfigGroup = ['Wallpaper', 'org.kde.image', 'General'];" + action + "});";
        QDBusMessage question = QDBusMessage::createMethodCall("org.kde.plasmashell", "/PlasmaShell",
                                                               "org.kde.PlasmaShell", "evaluateScript");
        question.setArguments({script});
        const QDBusMessage answer = QDBusConnection::sessionBus().call(question, QDBus::Block, longest_answer_ms);
        return answer.type() == QDBusMessage::ReplyMessage && !answer.arguments().isEmpty()
                   ? answer.arguments().first().toString()
                   : QString();
    }
};

}  // namespace

std::unique_ptr<DesktopPicture> plasma_picture() {
    return std::make_unique<PlasmaPicture>();
}
