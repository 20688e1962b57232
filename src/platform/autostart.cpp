/*
 * Manages the desktop entry that starts the program at log-in, in the user's autostart folder.
 * Reading finds a key in the [Desktop Entry] group, and commands pass through `to_exec` and
 * `from_exec` on their way to and from the file. `write_autostart` creates or removes the whole
 * entry, while `change_autostart` replaces just its Exec line. Nothing is cached: each question
 * reads the file anew.
 */
#include "platform/autostart.h"

#include "platform/links.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QProcess>
#include <QStandardPaths>
#include <QUrl>
#include <array>
#include <cstdio>

namespace {

QString autostart_folder() {
    return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/autostart";
}

QString entry_path() {
    return autostart_folder() + "/quillaby.desktop";
}

// An unreadable or absent file gives no lines, so every key then counts as missing.
QStringList entry_lines() {
    QFile file(entry_path());
    if (!file.open(QIODevice::ReadOnly | QIODevice::Text)) return {};
    return QString::fromUtf8(file.readAll()).split('\n');
}

// Line that holds a key of the [Desktop Entry] group; -1 for none.
qsizetype find_key(const QStringList& lines, const QString& key) {
    bool in_group = false;
    for (qsizetype i = 0; i < lines.size(); ++i) {
        const QString row = lines[i].trimmed();
        // Each group header switches this on or off, so an Exec key of another group, such as a
        // desktop action, isn't taken.
        if (row.startsWith('[')) in_group = row == "[Desktop Entry]";
        // A row without "=" would be returned whole by `section` and could pass for the key, hence
        // the last check.
        if (in_group && row.section('=', 0, 0).trimmed() == key && row.contains('=')) return i;
    }
    return -1;
}

std::optional<QString> entry_value(const QString& key) {
    const QStringList lines = entry_lines();
    const qsizetype line = find_key(lines, key);
    if (line < 0) return std::nullopt;
    // Everything after the first "=", so a command such as "env A=1 program" stays whole.
    return lines[line].section('=', 1).trimmed();
}

// By way of a file beside it, as `QSaveFile` does it, but without waiting for the disk, which may be busy.
bool write_entry(const QString& text) {
    const QFileInfo entry(entry_path());
    // Renaming onto a link would replace the link itself, so the file it points to is written
    // instead.
    const QString target = entry.isSymLink() ? entry.symLinkTarget() : entry.filePath();
    QFile file(target + ".tmp");
    if (!file.open(QIODevice::WriteOnly)) return false;
    file.write(text.toUtf8());
    file.close();
    // `close` writes out what was buffered, so errors are checked after it. `std::rename` replaces
    // an existing file, which `QFile::rename` refuses to do.
    const bool done = file.error() == QFileDevice::NoError &&
                      std::rename(QFile::encodeName(file.fileName()), QFile::encodeName(target)) == 0;
    if (!done) file.remove();
    return done;
}

// A command line as the entry's Exec key wants it: signs with a meaning of their own are escaped inside quotes, then
// every backslash once more for the file, and a percent sign stands for itself when doubled.
QString to_exec(const QString& command) {
    // A dollar sign gets two backslashes before it, a backslash becomes four, and "50%" becomes
    // "50%%". Quotes pass unchanged, so the command must already have them where it needs them.
    QString exec;
    for (const QChar sign : command) {
        if (sign == '\\')
            exec += "\\\\\\\\";
        else if (sign == '$' || sign == '`')
            exec += QStringLiteral("\\\\") + sign;
        else if (sign == '%')
            exec += "%%";
        else
            exec += sign;
    }
    return exec;
}

QString from_exec(const QString& exec) {
    const auto without = [](const QString& text, QChar escape) {
        QString plain;
        for (qsizetype i = 0; i < text.size(); ++i) {
            // Skips the escape and keeps the sign after it, even if that is another escape. A lone
            // one at the end stays.
            if (text[i] == escape && i + 1 < text.size()) ++i;
            plain += text[i];
        }
        return plain;
    };
    // Undoes the layers from the outside in: the file's backslashes, those inside the quotes, then
    // the doubled percent signs. Four backslashes become two, then one.
    return without(without(without(exec, '\\'), '\\'), '%');
}

}  // namespace

std::optional<std::string> read_autostart() {
    const auto exec = entry_value("Exec");
    if (!exec) return std::nullopt;
    return from_exec(*exec).toStdString();
}

bool write_autostart(std::optional<std::string> command) {
    // Nothing to remove counts as success.
    if (!command) return !QFile::exists(entry_path()) || QFile::remove(entry_path());
    QDir().mkpath(autostart_folder());
    // Starts afresh, so keys by which a desktop had switched the entry off are gone as well.
    return write_entry(QStringLiteral("[Desktop Entry]\n"
                                      "Type=Application\n"
                                      "Name=Quillaby\n"
                                      "Comment=Snow, pets and visitors on your desktop\n"
                                      "Exec=%1\n"
                                      "Terminal=false\n"
                                      "X-GNOME-Autostart-Delay=10\n")  // seconds; log-in is busy enough
                           .arg(to_exec(QString::fromStdString(*command))));
}

bool change_autostart(const std::string& command) {
    QStringList lines = entry_lines();
    const qsizetype exec = find_key(lines, "Exec");
    // Without an Exec line nothing is written, so this never creates an entry.
    if (exec < 0) return false;
    // The other lines stay, including those that switch the entry off.
    lines[exec] = "Exec=" + to_exec(QString::fromStdString(command));
    return write_entry(lines.join('\n'));
}

bool autostart_blocked() {
    // A missing key equals neither word, so it doesn't block.
    return entry_value("Hidden") == "true" || entry_value("X-GNOME-Autostart-enabled") == "false" ||
           entry_value("X-MATE-Autostart-enabled") == "false";
}

void open_startup_settings() {
    struct Desktop {
        const char* name;
        const char* program;
        QStringList arguments;
    };
    // Tried in order, so KDE's second program is used only if the first is absent or doesn't
    // start.
    const std::array desktops{
        Desktop{"KDE", "systemsettings", {"kcm_autostart"}},
        Desktop{"KDE", "systemsettings5", {"kcm_autostart"}},
        Desktop{"XFCE", "xfce4-session-settings", {}},
        Desktop{"MATE", "mate-session-properties", {}},
        Desktop{"Cinnamon", "cinnamon-settings", {"startup"}},
        Desktop{"LXQt", "lxqt-config-session", {}},
        Desktop{"GNOME", "gnome-tweaks", {}},
    };
    const QString current = qEnvironmentVariable("XDG_CURRENT_DESKTOP");
    for (const Desktop& desktop : desktops) {
        // The variable may hold several names, such as "ubuntu:GNOME", so a part of it is enough.
        if (current.contains(QLatin1String(desktop.name), Qt::CaseInsensitive) &&
            !QStandardPaths::findExecutable(desktop.program).isEmpty() &&
            QProcess::startDetached(desktop.program, desktop.arguments)) {
            return;
        }
    }
    // No program matched or started: show the folder with the entry instead.
    open_url(autostart_folder().toStdString());
}
