/*
 * Reads and changes the desktop picture by running other programs and reading the settings they
 * leave behind. The classes share `answer_of`, which runs one program to its end and hands back
 * its output only on success, so a setter needs no more than to see whether there was an answer.
 * Paths, `no_picture` and position numbers are translated to each desktop's own words and back,
 * the positions through tables of six names in one common order. With feh the position must be
 * told before the picture; the others take the two apart. The functions at the end pick the keys,
 * files and words.
 */
#include "platform/desktop_picture.h"

#include <QFile>
#include <QProcess>
#include <QProcessEnvironment>
#include <QSettings>
#include <QStandardPaths>
#include <QUrl>

// Blocks the caller for up to `longest_answer_ms`. A program that can't be started, takes too
// long, crashes or exits with another code than 0 gives nullopt; one that succeeds in silence
// gives an empty array, which still counts as success. The arguments go to the program as a list,
// not through a shell, so a path with spaces needs no quoting here.
std::optional<QByteArray> answer_of(const QString& program, const QStringList& arguments) {
    QProcess process;
    // Without a language of its own a desktop would get a question mark for every letter that ASCII lacks.
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("LC_ALL", "C.UTF-8");
    process.setProcessEnvironment(environment);
    process.start(program, arguments, QIODevice::ReadOnly);
    if (!process.waitForFinished(longest_answer_ms) || process.exitStatus() != QProcess::NormalExit ||
        process.exitCode() != 0) {
        // After a timeout the program is still running; it is ended and given a moment to go
        // before `process` is destroyed.
        process.kill();
        process.waitForFinished(100);
        return std::nullopt;
    }
    return process.readAllStandardOutput();
}

// Gives the text form in which gsettings reads a string: it's becomes 'it\'s'. Backslashes are
// doubled first; the other way round, those just put before the quotes would be doubled too.
QString quoted(const QString& text) {
    return '\'' + QString(text).replace('\\', "\\\\").replace('\'', "\\'") + '\'';
}

// Undoes `quoted` for what gsettings prints: the loop leaves out the first and last character, and
// a backslash hands over the character after it, so 'it\'s' becomes it's. Text that starts with no
// quote is only trimmed.
QString unquoted(QString text) {
    text = text.trimmed();
    if (text.size() < 2 || (text.front() != '\'' && text.front() != '"')) return text;
    QString plain;
    for (qsizetype i = 1; i + 1 < text.size(); ++i) {
        if (text[i] == '\\') ++i;
        plain += text[i];
    }
    return plain;
}

// Each space outside quotes starts the word anew, so the last one remains; spaces at the end are
// cut first, as they would clear it. For feh --bg-fill '/a/it'\''s.jpg' the quotes close after
// "it", the backslash adds a plain quote, and they open again for the rest: /a/it's.jpg.
std::string last_shell_word(std::string_view line) {
    while (!line.empty() && (line.back() == ' ' || line.back() == '\n')) line.remove_suffix(1);
    std::string word;
    bool in_quotes = false;
    for (size_t i = 0; i < line.size(); ++i) {
        if (line[i] == '\'') {
            in_quotes = !in_quotes;
        } else if (line[i] == ' ' && !in_quotes) {
            word.clear();
        } else {
            // Between single quotes a backslash is a letter like others, as in the shell.
            if (line[i] == '\\' && !in_quotes && i + 1 < line.size()) ++i;
            word += line[i];
        }
    }
    return word;
}

namespace {

class SettingsPicture : public DesktopPicture {
public:
    SettingsPicture(QString schema, QStringList keys) : schema_(std::move(schema)), keys_(std::move(keys)) {}

    // A picture for the day and one for the night are remembered like those of two monitors.
    std::vector<std::string> monitors() override {
        std::vector<std::string> found;
        // With one key there is nothing to tell apart and the list stays empty. The empty name
        // then does: `get` takes the first key for it, `set` every key.
        if (keys_.size() > 1) {
            for (const QString& key : keys_) found.push_back(key.toStdString());
        }
        return found;
    }

    std::optional<std::string> get(std::string_view monitor) override {
        const auto value = read(monitor.empty() ? keys_.first() : QString::fromUtf8(monitor));
        if (!value) return std::nullopt;
        // Either sign is enough for no picture. If "picture-options" can't be read, the comparison
        // is false and the path counts.
        if (value->isEmpty() || read("picture-options") == QString("none")) return std::string(no_picture);
        return (value->startsWith("file:") ? QUrl(*value).toLocalFile() : *value).toStdString();
    }

    // True as soon as one key was written; a monitor name that is none of the keys writes nothing
    // and gives false.
    bool set(std::string_view monitor, const std::string& path) override {
        bool done = false;
        if (path != no_picture && !names_file(path)) return false;
        for (const QString& key : keys_) {
            if (!monitor.empty() && key != QString::fromUtf8(monitor)) continue;
            const QString file = path == no_picture ? QString() : QString::fromStdString(path);
            // Keys that start with "picture-uri" get a URL, others the plain path. The empty text
            // for `no_picture` has no slash in front and stays empty, which `get` reads as no
            // picture again.
            const bool as_url = key.startsWith("picture-uri") && file.startsWith('/');
            if (write(key, as_url ? QUrl::fromLocalFile(file).toString(QUrl::FullyEncoded) : file)) done = true;
        }
        return done;
    }

    std::optional<int> position() override {
        return position_named(read("picture-options").value_or(QString()), names);
    }
    bool set_position(int position) override { return write("picture-options", names[position]); }

private:
    // The index is the position number, 0 to 5, and is used unchecked. The tables of the other
    // classes follow the same order, so an entry moved in one of them would change what a position
    // means there.
    static constexpr const char* names[] = {"centered", "wallpaper", "stretched", "scaled", "zoom", "spanned"};

    std::optional<QString> read(const QString& key) const {
        const auto answer = answer_of("gsettings", {"get", schema_, key});
        return answer ? std::optional(unquoted(QString::fromUtf8(*answer))) : std::nullopt;
    }
    bool write(const QString& key, const QString& value) const {
        return answer_of("gsettings", {"set", schema_, key, quoted(value)}).has_value();
    }

    QString schema_;
    QStringList keys_;
};

// A file manager that draws the desktop: it takes orders on its command line and keeps the picture in its settings.
class PcmanfmPicture : public DesktopPicture {
public:
    struct Kind {
        const char* program;
        // Called at each read, so a file that is created or replaced later is found.
        QStringList (*settings)();  // the files that may hold them
        const char* picture;
        const char* mode;
        const char* names[6];
    };
    explicit PcmanfmPicture(const Kind& kind) : kind_(kind) {}

    std::optional<std::string> get(std::string_view) override {
        const QString picture = read(kind_.picture);
        // The mode has to be asked too: `set` takes a picture away by the mode alone and says
        // nothing about the path.
        if (picture.isEmpty() || read(kind_.mode) == QString("color")) return std::string(no_picture);
        return picture.toStdString();
    }
    bool set(std::string_view monitor, const std::string& path) override {
        if (path == no_picture) return answer_of(kind_.program, {"--wallpaper-mode", "color"}).has_value();
        if (!monitor.empty() || !names_file(path)) return false;
        return answer_of(kind_.program, {"--set-wallpaper", QString::fromStdString(path)}).has_value();
    }
    std::optional<int> position() override { return position_named(read(kind_.mode), kind_.names); }
    bool set_position(int position) override {
        return answer_of(kind_.program, {"--wallpaper-mode", kind_.names[position]}).has_value();
    }

private:
    // The first file with a value that isn't empty wins. An empty name stands for a file that
    // wasn't found and is passed over.
    QString read(const char* key) const {
        for (const QString& file : kind_.settings()) {
            const QString value =
                file.isEmpty() ? QString() : QSettings(file, QSettings::IniFormat).value(key).toString();
            if (!value.isEmpty()) return value;
        }
        return {};
    }

    // Only a reference, so the `Kind` must outlive this object; the functions below keep theirs
    // static.
    const Kind& kind_;
};

// Sets pictures where no desktop does, and leaves a small script that sets the last one again.
class FehPicture : public DesktopPicture {
public:
    std::optional<std::string> get(std::string_view) override {
        const std::string picture = last_shell_word(last_order().toStdString());
        return picture.starts_with('/') ? std::optional(picture) : std::nullopt;
    }
    bool set(std::string_view monitor, const std::string& path) override {
        if (!monitor.empty() || !names_file(path)) return false;
        return answer_of("feh", {names[position_], QString::fromStdString(path)}).has_value();
    }
    std::optional<int> position() override {
        const QByteArray order = last_order();
        // Stops before the last name, which equals the one before it: position 5 is set with
        // --bg-fill and read back as 4.
        for (int i = 0; i < 5; ++i) {
            if (order.contains(names[i])) return i;
        }
        return std::nullopt;
    }
    // Runs nothing; the number takes effect with the next `set`. It is static, so it also holds
    // for a `FehPicture` created later.
    bool set_position(int position) override {
        position_ = position;
        return true;
    }

private:
    static constexpr const char* names[] = {"--bg-center", "--bg-tile", "--bg-scale",
                                            "--bg-max",    "--bg-fill", "--bg-fill"};

    static QByteArray last_order() {
        QFile script(QStandardPaths::writableLocation(QStandardPaths::HomeLocation) + "/.fehbg");
        // Trimming drops the newline at the end, after which `split` would find an empty last
        // line.
        return script.open(QIODevice::ReadOnly) ? script.readAll().trimmed().split('\n').last() : QByteArray();
    }

    static inline int position_ = 4;  // is told before the picture
};

}  // namespace

// `keys` must not be empty, since `get` without a monitor takes the first.
std::unique_ptr<DesktopPicture> settings_picture(QString schema, QStringList keys) {
    return std::make_unique<SettingsPicture>(std::move(schema), std::move(keys));
}

std::unique_ptr<DesktopPicture> pcmanfm_qt_picture() {
    constexpr auto settings = [] {
        constexpr const char* name = "pcmanfm-qt/lxqt/settings.conf";
        return QStringList{QStandardPaths::locate(QStandardPaths::GenericConfigLocation, name),
                           QStandardPaths::locate(QStandardPaths::GenericDataLocation, name)};
    };
    static constexpr PcmanfmPicture::Kind kind{"pcmanfm-qt",
                                               settings,
                                               "Desktop/Wallpaper",
                                               "Desktop/WallpaperMode",
                                               {"center", "tile", "stretch", "fit", "zoom", "zoom"}};
    return std::make_unique<PcmanfmPicture>(kind);
}

std::filesystem::path pcmanfm_desktop_file() {
    namespace fs = std::filesystem;
    const fs::path settings = QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation).toStdString();
    std::error_code error;
    // One folder for each profile; the one written last is in use.
    fs::directory_entry newest;
    // With `error` passed, a missing folder has no entries instead of throwing; the path returned
    // is then empty.
    for (const auto& profile : fs::directory_iterator(settings / "pcmanfm", error)) {
        const fs::directory_entry file(profile.path() / "desktop-items-0.conf", error);
        if (!file.exists(error)) continue;
        // The first file found is taken without comparing, as the empty entry has no time to
        // compare with.
        if (newest.path().empty() || file.last_write_time(error) > newest.last_write_time(error)) newest = file;
    }
    return newest.path();
}

std::unique_ptr<DesktopPicture> pcmanfm_picture() {
    constexpr auto settings = [] { return QStringList{QString::fromStdString(pcmanfm_desktop_file().string())}; };
    // The part before the slash is the section of the file, here the one named by an asterisk.
    static constexpr PcmanfmPicture::Kind kind{
        "pcmanfm", settings, "*/wallpaper", "*/wallpaper_mode", {"center", "tile", "stretch", "fit", "crop", "screen"}};
    return std::make_unique<PcmanfmPicture>(kind);
}

// Gives nullptr when feh isn't installed, so callers must check.
std::unique_ptr<DesktopPicture> feh_picture() {
    if (QStandardPaths::findExecutable("feh").isEmpty()) return nullptr;
    return std::make_unique<FehPicture>();
}
