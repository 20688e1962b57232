#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// How one kind of desktop keeps its background picture; what the functions of platform/wallpaper.h ask.
// A picture may have been remembered on another kind of desktop: what isn't known here is refused.
struct DesktopPicture {
    virtual ~DesktopPicture() = default;
    virtual std::vector<std::string> monitors() { return {}; }
    virtual std::optional<std::string> get(std::string_view monitor) = 0;
    virtual bool set(std::string_view monitor, const std::string& path) = 0;
    virtual std::optional<int> position() = 0;
    virtual bool set_position(int position) = 0;
};

std::unique_ptr<DesktopPicture> xfce_picture();
std::unique_ptr<DesktopPicture> plasma_picture();

// GNOME, Cinnamon, MATE and their relatives; `keys` hold the picture, each by itself.
std::unique_ptr<DesktopPicture> settings_picture(QString schema, QStringList keys);

// The file managers that draw the desktop of LXQt and LXDE.
std::unique_ptr<DesktopPicture> pcmanfm_qt_picture();
std::unique_ptr<DesktopPicture> pcmanfm_picture();

// Where the latter keeps the picture and the icons of the desktop; empty when there is no such file.
std::filesystem::path pcmanfm_desktop_file();

// Null when no such program is installed.
std::unique_ptr<DesktopPicture> feh_picture();

// Only ends programs that hang: a slow one changes the picture all the same, whatever we say of it.
inline constexpr int longest_answer_ms = 10'000;

// What a program says, none when it fails or takes longer.
std::optional<QByteArray> answer_of(const QString& program, const QStringList& arguments);

// A text as `gsettings` writes it, in quotes.
QString quoted(const QString& text);
QString unquoted(QString text);

// The last picture in a line that feh keeps to set it again.
std::string last_shell_word(std::string_view line);

// Stands for a plain desktop, which has a colour but no picture.
inline constexpr std::string_view no_picture = "none";

// Not a word that another desktop uses for a picture of its own.
inline bool names_file(std::string_view path) {
    return path.find('/') != path.npos;
}

// Positions of platform/wallpaper.h in another program's words.
template <size_t count, typename Word>
std::optional<int> position_named(const Word& word, const char* const (&names)[count]) {
    for (size_t i = 0; i < count; ++i) {
        if (word == names[i]) return static_cast<int>(i);
    }
    return std::nullopt;
}
