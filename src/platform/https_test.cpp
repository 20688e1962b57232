#include "platform/https.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QEventLoop>
#include <QSslCertificate>
#include <QSslConfiguration>
#include <QSslKey>
#include <QSslServer>
#include <QSslSocket>
#include <QTimer>
#include <chrono>
#include <future>
#include <string>
#include <thread>

namespace {

// Of "localhost", for a hundred years, and for this test alone.
constexpr char key[] = R"(-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgJTgkgNSBSceP9fYa
9F5Hjk9BXTRTuJ660UgUA5rJP+yhRANCAASGSBCMw6kWDJLI5pImrtFfOLmBj1px
lUMMgXckS9n5XrTgi/D+5ipfERmGV7RTsCKi3XqiMr85M6mJRPsRQ/8o
-----END PRIVATE KEY-----)";
constexpr char certificate[] = R"(-----BEGIN CERTIFICATE-----
MIIBljCCATugAwIBAgIUawxv6VOh3eBscGRfG/O3pBIhgYEwCgYIKoZIzj0EAwIw
FDESMBAGA1UEAwwJbG9jYWxob3N0MCAXDTI2MTIzMTIwMzIzMFoYDzIxMjYxMjA3
MjAzMjMwWjAUMRIwEAYDVQQDDAlsb2NhbGhvc3QwWTATBgcqhkjOPQIBBggqhkjO
PQMBBwNCAASGSBCMw6kWDJLI5pImrtFfOLmBj1pxlUMMgXckS9n5XrTgi/D+5ipf
ERmGV7RTsCKi3XqiMr85M6mJRPsRQ/8oo2kwZzAdBgNVHQ4EFgQU5dvVXCHhQE6R
w+OuClwoKf9Tc7EwHwYDVR0jBBgwFoAU5dvVXCHhQE6Rw+OuClwoKf9Tc7EwDwYD
VR0TAQH/BAUwAwEB/zAUBgNVHREEDTALgglsb2NhbGhvc3QwCgYIKoZIzj0EAwID
SQAwRgIhAJv6pCq3zNzYklNjfVN4bfoFC+tTQr0bvUqK5Hd297hRAiEAg3djq7Km
R0d3aqrJ5KCi+h5d/8J/9kNoLKk9HTu4law=
-----END CERTIFICATE-----)";

QSslCertificate own_certificate() {
    return QSslCertificate(certificate);
}

std::string page(const std::string& status, const std::string& body) {
    return "HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

// Answers on a thread of its own, each path in its own way.
class Site {
public:
    Site() {
        std::promise<int> listening;
        thread_ = std::thread([this, &listening] { run(listening); });
        port_ = listening.get_future().get();
    }
    ~Site() {
        QMetaObject::invokeMethod(loop_, &QEventLoop::quit, Qt::QueuedConnection);
        thread_.join();
    }

    std::string host() const { return "localhost:" + std::to_string(port_); }
    std::string last_request;

private:
    void run(std::promise<int>& listening) {
        QEventLoop loop;
        loop_ = &loop;
        QSslConfiguration identity = QSslConfiguration::defaultConfiguration();
        identity.setLocalCertificate(own_certificate());
        identity.setPrivateKey(QSslKey(key, QSsl::Ec));
        QSslServer server;
        server.setSslConfiguration(identity);
        server.listen(QHostAddress::LocalHost);
        QObject::connect(&server, &QSslServer::pendingConnectionAvailable, &server, [&] {
            QTcpSocket* visitor = server.nextPendingConnection();
            QObject::connect(visitor, &QTcpSocket::readyRead, visitor, [this, visitor] { answer(*visitor); });
        });
        listening.set_value(server.serverPort());
        loop.exec();
    }

    void answer(QTcpSocket& visitor) {
        last_request = visitor.readAll().toStdString();
        const std::string path = last_request.substr(4, last_request.find(' ', 4) - 4);
        const auto say = [&](const std::string& text) { visitor.write(text.data(), static_cast<qint64>(text.size())); };
        if (path == "/fine?format=%25C") {
            say(page("200 OK", "Light snow \xFF"));
        } else if (path == "/missing") {
            say(page("404 Not Found", "no such page"));
        } else if (path == "/long") {
            say(page("200 OK", std::string(70'000, 'x')));
        } else if (path == "/moved") {
            say("HTTP/1.1 302 Found\r\nLocation: /missing\r\nContent-Length: 0\r\n\r\n");
        } else if (path == "/unsafe") {
            say("HTTP/1.1 302 Found\r\nLocation: http://localhost/\r\nContent-Length: 0\r\n\r\n");
        } else if (path == "/broken") {
            say("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nonly this");
            visitor.disconnectFromHost();
        } else if (path == "/slow") {
            say("HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\n");
            auto* drip = new QTimer(&visitor);
            drip->callOnTimeout([&visitor] { visitor.write("."); });
            drip->start(20);
        }  // anything else gets no answer
    }

    std::thread thread_;
    QEventLoop* loop_ = nullptr;
    int port_ = 0;
};

void trust(const QList<QSslCertificate>& certificates) {
    QSslConfiguration config = QSslConfiguration::defaultConfiguration();
    config.setCaCertificates(certificates);
    QSslConfiguration::setDefaultConfiguration(config);
}

}  // namespace

TEST(Https, BringsWholeRepliesOnly) {
    int count = 0;
    const QCoreApplication application(count, nullptr);
    constexpr int patience = 20'000;  // ms
    Site site;
    EXPECT_FALSE(https_request(site.host(), "/missing", patience)) << "its certificate isn't trusted yet";
    trust({own_certificate()});

    const auto fine = https_request(site.host(), "/fine?format=%C", patience);
    ASSERT_TRUE(fine);
    EXPECT_EQ(fine->status, 200);
    EXPECT_EQ(fine->body, "Light snow \uFFFD");
    const auto request = QString::fromStdString(site.last_request);
    EXPECT_TRUE(request.contains("User-Agent: Quillaby/" QUILLABY_VERSION "\r\n", Qt::CaseInsensitive))
        << site.last_request;

    const auto missing = https_request(site.host(), "/moved", patience);
    ASSERT_TRUE(missing);
    EXPECT_EQ(missing->status, 404);
    EXPECT_EQ(missing->body, "no such page");

    const auto cut = https_request(site.host(), "/long", patience);
    ASSERT_TRUE(cut);
    EXPECT_EQ(cut->body, std::string(69632, 'x'));

    EXPECT_FALSE(https_request(site.host(), "/unsafe", patience));
    EXPECT_FALSE(https_request(site.host(), "/broken", patience));
    EXPECT_FALSE(https_request("127.0.0.1:1", "/", patience)) << "nobody listens";

    const auto start = std::chrono::steady_clock::now();
    EXPECT_FALSE(https_request(site.host(), "/slow", 250));
    EXPECT_FALSE(https_request(site.host(), "/silent", 250));
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(15));
    trust(QSslConfiguration::systemCaCertificates());
}
