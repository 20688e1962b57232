#include "platform/links.h"

#include <QDesktopServices>
#include <QString>
#include <QUrl>

void open_url(std::string_view text) {
    const QString address = QString::fromUtf8(text);
    QDesktopServices::openUrl(address.startsWith('/') ? QUrl::fromLocalFile(address) : QUrl(address));
}

void open_text_editor(std::string_view path) {
    QDesktopServices::openUrl(QUrl::fromLocalFile(QString::fromUtf8(path)));
}
