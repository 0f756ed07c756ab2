#include "resources/KXServiceUtils.h"

#include "time/KXTestClock.h"
#include "wait.h"

#include <QProcess>
#include <QSslConfiguration>
#include <QSslKey>
#include <QSslServer>
#include <QSslSocket>
#include <QTemporaryDir>

// The certificate of a newsletter's server on this machine, with its key.
static QSslConfiguration configurationOfServer()
{
    const QTemporaryDir folder;
    const QString certificatePath = folder.filePath("certificate"),
                  keyPath = folder.filePath("key");
    QProcess openssl;
    openssl.start("openssl",
        {"req", "-x509", "-newkey", "rsa:2048", "-nodes", "-subj", "/CN=localhost", "-addext",
            "subjectAltName=IP:127.0.0.1", "-out", certificatePath, "-keyout", keyPath});
    EXPECT_TRUE(openssl.waitForFinished());
    QFile key(keyPath);
    EXPECT_TRUE(key.open(QIODevice::ReadOnly));

    QSslConfiguration configuration;
    configuration.setLocalCertificate(QSslCertificate::fromPath(certificatePath).value(0));
    configuration.setPrivateKey(QSslKey(&key, QSsl::Rsa));
    return configuration;
}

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
    const QSslConfiguration configuration = configurationOfServer();
    QSslServer server;
    server.setSslConfiguration(configuration);
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));

    const QSslConfiguration usual = QSslConfiguration::defaultConfiguration();
    QSslConfiguration trusting = usual;
    trusting.addCaCertificate(configuration.localCertificate());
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
        QCoreApplication::processEvents();
        EXPECT_EQ(answers.all, expected) << what;
    }
}
