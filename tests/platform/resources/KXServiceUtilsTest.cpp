#include "resources/KXServiceUtils.h"

#include "time/KXTestClock.h"
#include "wait.h"

#include <QSslConfiguration>
#include <QSslKey>
#include <QSslServer>
#include <QSslSocket>

// Made for this test: the server of a newsletter on this machine.
static const QByteArray certificate = R"(-----BEGIN CERTIFICATE-----
MIIBXDCCAQKgAwIBAgIBATAKBggqhkjOPQQDAjAUMRIwEAYDVQQDDAlsb2NhbGhv
c3QwIBcNMjAwMTAxMDAwMDAwWhgPMjEyMDAxMDEwMDAwMDBaMBQxEjAQBgNVBAMM
CWxvY2FsaG9zdDBZMBMGByqGSM49AgEGCCqGSM49AwEHA0IABALU2bBJKqPHNM9g
FBxwIkX1dns59vN1ACl/XVgBx88abq375ypwhBGqMDyxU5ZClAhLeEQeg9knKtDR
wykj4TKjQzBBMA8GA1UdEwEB/wQFMAMBAf8wDwYDVR0RBAgwBocEfwAAATAdBgNV
HQ4EFgQU7o/vpn5oxQR5bb6Fdg71NQGZHREwCgYIKoZIzj0EAwIDSAAwRQIhAJaV
UST9uH5NoUA9C2nWDLXKzZPqm2qyFqiAP+VJkpmMAiBY2qnMcbkNxC2QoLNZGGsY
3kS51XApTiwasLFrxQ+Yiw==
-----END CERTIFICATE-----)";
static const QByteArray key = R"(-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgqjS19mOTpXce5hpO
CrUd6INhjmP7Qz9eEsZHCsa2siChRANCAAQC1NmwSSqjxzTPYBQccCJF9XZ7Ofbz
dQApf11YAcfPGm6t++cqcIQRqjA8sVOWQpQIS3hEHoPZJyrQ0cMpI+Ey
-----END PRIVATE KEY-----)";

struct Answers {
    std::vector<std::pair<bool, int>> all;

    KXServiceUtils::Answer take()
    {
        return [this](bool ok, int code) { all.push_back({ok, code}); };
    }
};
using Expected = std::vector<std::pair<bool, int>>;

static QUrl linkTo(const QTcpServer& server)
{
    return QString("https://127.0.0.1:%1/subscribe").arg(server.serverPort());
}

TEST(KXServiceUtils, ChecksEmailAddresses)
{
    for (const char* email : {"ann@example.org", "a.b+c@mail.example.org"})
        EXPECT_TRUE(KXServiceUtils::validateEmail(email)) << email;
    for (const char* email : {"", "ann", "@example.org", "ann@example", "ann@example.",
             "ann@exam ple.org", "ann@bob@example.org", "ann@example.org\n"})
        EXPECT_FALSE(KXServiceUtils::validateEmail(email)) << email;
}

TEST(KXServiceUtils, SubscribesOverHTTPS)
{
    QSslConfiguration configuration;
    configuration.setLocalCertificate(QSslCertificate(certificate));
    configuration.setPrivateKey(QSslKey(key, QSsl::Ec));
    QSslServer server;
    server.setSslConfiguration(configuration);
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));

    const QSslConfiguration usual = QSslConfiguration::defaultConfiguration();
    QSslConfiguration trusting = usual;
    trusting.addCaCertificate(QSslCertificate(certificate));
    QSslConfiguration::setDefaultConfiguration(trusting);

    QByteArray received, status;
    QObject::connect(&server, &QTcpServer::pendingConnectionAvailable, &server, [&] {
        QTcpSocket* socket = server.nextPendingConnection();
        QObject::connect(socket, &QTcpSocket::readyRead, socket, [&, socket] {
            received += socket->readAll();
            if (received.endsWith("org"))
                socket->write("HTTP/1.1 " + status + "\r\nContent-Length: 0\r\n\r\n");
        });
    });
    const struct {
        const char* status;
        Expected expected;
    } cases[] = {{"200 OK", {{true, 0}}}, {"400 Bad Request", {{false, 3}}}};
    for (const auto& answer : cases) {
        received.clear();
        status = answer.status;
        Answers answers;
        KXServiceUtils::subscribeUserWithName(
            "Ann & Bob", "ann+photo@example.org", linkTo(server), answers.take());
        EXPECT_TRUE(processEventsUntil([&] { return !answers.all.empty(); }));
        EXPECT_EQ(answers.all, answer.expected);
        EXPECT_TRUE(
            received.endsWith("\r\n\r\nname=Ann%20%26%20Bob&email=ann%2Bphoto%40example.org"));
    }
    QSslConfiguration::setDefaultConfiguration(usual);
}

TEST(KXServiceUtils, AnswersOnceWithoutAService)
{
    KXTestClock clock;
    QTcpServer silent;
    ASSERT_TRUE(silent.listen(QHostAddress::LocalHost));
    const struct {
        const char* what;
        QUrl link;
        double seconds;
        Expected expected;
    } cases[] = {
        {"no link", {}, 0, {{false, 3}}},
        {"a link that everybody can read along", QUrl("http://127.0.0.1/"), 0, {{false, 3}}},
        {"a service that keeps silent", linkTo(silent), 30, {{false, 4}}},
    };
    for (const auto& [what, link, seconds, expected] : cases) {
        Answers answers;
        KXServiceUtils::subscribeUserWithName("Ann", "ann@example.org", link, answers.take());
        EXPECT_EQ(answers.all, Expected{}) << what;
        clock.advance(seconds);
        clock.advance(60);
        EXPECT_EQ(answers.all, expected) << what;
    }
}
