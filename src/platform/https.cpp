#include "platform/https.h"

#include <QEventLoop>
#include <QNetworkAccessManager>
#include <QNetworkProxyFactory>
#include <QNetworkReply>
#include <QNetworkRequest>
#include <QTimer>
#include <QUrl>
#include <memory>

namespace {

constexpr qint64 largest_reply = 69632;
constexpr int longest_wait = 4;  // time-outs

}  // namespace

std::optional<HttpsReply> https_request(std::string_view host, std::string_view path, int timeout_ms) {
    QNetworkRequest request(QUrl("https://" + QString::fromUtf8(host) + QString::fromUtf8(path)));
    request.setHeader(QNetworkRequest::UserAgentHeader, "Quillaby/" QUILLABY_VERSION);
    request.setRawHeader("Accept-Language", "en");  // not the user's
    request.setTransferTimeout(timeout_ms);

    QNetworkAccessManager network;
    QNetworkProxyFactory::setUseSystemConfiguration(true);
    const std::unique_ptr<QNetworkReply> reply(network.get(request));

    QEventLoop wait;
    QByteArray body;
    bool cut = false;
    QObject::connect(reply.get(), &QNetworkReply::readyRead, &wait, [&] {
        body += reply->read(largest_reply - body.size());
        if (body.size() < largest_reply) return;
        cut = true;
        wait.quit();
    });
    QObject::connect(reply.get(), &QNetworkReply::finished, &wait, &QEventLoop::quit);
    QTimer::singleShot(longest_wait * timeout_ms, &wait, &QEventLoop::quit);
    if (!reply->isFinished()) wait.exec();

    const QVariant status = reply->attribute(QNetworkRequest::HttpStatusCodeAttribute);
    // A page that tells of an error is a reply too; one that broke off isn't.
    const bool whole = reply->isFinished() && (reply->error() == QNetworkReply::NoError ||
                                               reply->error() >= QNetworkReply::ContentAccessDenied);
    if (!status.isValid() || (!whole && !cut)) return std::nullopt;
    if (!cut) body += reply->read(largest_reply - body.size());
    return HttpsReply{static_cast<uint16_t>(status.toUInt()), QString::fromUtf8(body).toStdString()};
}
