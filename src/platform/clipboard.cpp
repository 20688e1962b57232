#include "platform/clipboard.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

namespace {

QClipboard* clipboard() {
    return QGuiApplication::instance() != nullptr ? QGuiApplication::clipboard() : nullptr;
}

}  // namespace

std::optional<std::string> clipboard_get_text() {
    constexpr qsizetype longest = 1 << 20;
    const QClipboard* board = clipboard();
    const QMimeData* data = board != nullptr ? board->mimeData() : nullptr;
    if (data == nullptr || !data->hasText()) return std::nullopt;
    QString text = data->text().left(longest);
    if (const auto end = text.indexOf(QChar(0)); end >= 0) text.truncate(end);
    return text.toStdString();
}

bool clipboard_set_text(std::string_view text) {
    QClipboard* board = clipboard();
    if (board == nullptr) return false;
    board->setText(QString::fromUtf8(text.data(), static_cast<qsizetype>(text.size())));
    return board->ownsClipboard();
}
