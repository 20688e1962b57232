#include "platform/links.h"

#include <QDesktopServices>
#include <QString>
#include <QUrl>

namespace {

QString to_qt(std::string_view text) {
    return QString::fromUtf8(text.data(), static_cast<qsizetype>(text.size()));
}

}  // namespace

void open_url(std::string_view text) {
    const QString address = to_qt(text);
    QDesktopServices::openUrl(address.startsWith('/') ? QUrl::fromLocalFile(address) : QUrl(address));
}

void open_text_editor(std::string_view path) {
    QDesktopServices::openUrl(QUrl::fromLocalFile(to_qt(path)));
}
