#include "hosts/HostSession.h"

#include "wait.h"

#include <QDBusConnection>
#include <QDBusServer>
#include <QTemporaryDir>

#include <gtest/gtest.h>

TEST(HostSession, HearsOnlyItsOwnAnswer)
{
    const QTemporaryDir folder;
    QDBusServer server("unix:dir=" + folder.path());
    std::optional<QDBusConnection> host;
    QObject::connect(&server, &QDBusServer::newConnection, &server,
        [&](const QDBusConnection& connection) { host = connection; });
    const auto editor = QDBusConnection::connectToPeer(server.address(), "editor");
    ASSERT_TRUE(processEventsUntil([&] { return host.has_value(); }));

    QString heard;
    const HostSession other([&](bool isApplied) { heard += isApplied ? 'a' : 'c'; }, *host);
    const HostSession session([&](bool isApplied) { heard += isApplied ? 'A' : 'C'; }, *host);
    HostSession::tell("guessed", true, editor);
    HostSession::tell(session.token(), false, editor);
    HostSession::tell(session.token(), true, editor);
    EXPECT_TRUE(processEventsUntil([&] { return heard.size() >= 2; }));
    EXPECT_EQ(heard, "CA");
    QDBusConnection::disconnectFromPeer("editor");
}
