#include "platform/links.h"

#include <QDesktopServices>
#include <QFileInfo>
#include <QSaveFile>
#include <QString>
#include <QUrl>

namespace {

QString to_qt(std::string_view text) {
    return QString::fromUtf8(text.data(), static_cast<qsizetype>(text.size()));
}

// Desktops open a local page by its path and lose what follows the "#". A small page beside it leads there.
QUrl forwarding_page(const QUrl& url) {
    const QFileInfo page(url.toLocalFile());
    const QString path = page.absolutePath() + "/." + page.completeBaseName() + "-open.html";
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly)) return url;
    file.write("<!DOCTYPE html><meta charset=\"utf-8\"><meta http-equiv=\"refresh\" content=\"0; url=" +
               QString::fromLatin1(url.toEncoded()).toHtmlEscaped().toUtf8() + "\">\n");
    return file.commit() ? QUrl::fromLocalFile(path) : url;
}

}  // namespace

void open_url(std::string_view text) {
    const QString address = to_qt(text);
    QUrl url = address.startsWith('/') ? QUrl::fromLocalFile(address) : QUrl(address);
    if (url.isLocalFile() && url.hasFragment()) url = forwarding_page(url);
    QDesktopServices::openUrl(url);
}

void open_text_editor(std::string_view path) {
    QDesktopServices::openUrl(QUrl::fromLocalFile(to_qt(path)));
}
