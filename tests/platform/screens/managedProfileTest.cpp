#include "screens/managedProfile.h"

#include "wait.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusObjectPath>
#include <QDBusServer>
#include <QDBusVariant>
#include <QDBusVirtualObject>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

// Stands in for the desktop's color manager, which knows one screen.
struct Manager : QDBusVirtualObject {
    QList<QDBusObjectPath> profiles;
    QString file;

    QString introspect(const QString&) const override { return {}; }

    bool handleMessage(const QDBusMessage& question, const QDBusConnection& connection) override
    {
        const QVariantList arguments = question.arguments();
        QDBusMessage answer = question.createErrorReply(QDBusError::Failed, "not known");
        if (question.member() == "FindDeviceByProperty"
            && arguments == QVariantList{"XRANDR_name", "DP-1"})
            answer = question.createReply(QVariant::fromValue(QDBusObjectPath("/devices/screen")));
        else if (question.path() == "/devices/screen" && arguments.last() == "Profiles")
            answer = question.createReply(
                QVariant::fromValue(QDBusVariant(QVariant::fromValue(profiles))));
        else if (question.path() == "/profiles/used" && arguments.last() == "Filename")
            answer = question.createReply(QVariant::fromValue(QDBusVariant(file)));
        return connection.send(answer);
    }
};

}

TEST(ManagedProfile, IsTheOneInUseForTheScreen)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("screen.icc");
    QFile file(path);
    ASSERT_TRUE(file.open(QFile::WriteOnly));
    file.write("colors");
    file.close();

    Manager manager;
    QDBusServer server("unix:dir=" + folder.path());
    std::optional<QDBusConnection> managers;
    QObject::connect(
        &server, &QDBusServer::newConnection, &server, [&](QDBusConnection connection) {
            connection.registerVirtualObject("/", &manager, QDBusConnection::SubPath);
            managers = connection;
        });
    const auto system = QDBusConnection::connectToPeer(server.address(), "system");
    ASSERT_TRUE(processEventsUntil([&] { return managers.has_value(); }));

    const QDBusObjectPath used("/profiles/used"), other("/profiles/other");
    const struct {
        const char *what, *screen;
        QList<QDBusObjectPath> profiles;
        QString file;
        QByteArray expected;
    } cases[] = {
        {"the first of two", "DP-1", {used, other}, path, "colors"},
        {"another screen", "DP-2", {used}, path, {}},
        {"no profile", "DP-1", {}, path, {}},
        {"a profile that ends meanwhile", "DP-1", {other}, path, {}},
        {"a missing file", "DP-1", {used}, folder.filePath("missing"), {}},
        {"no plain file", "DP-1", {used}, "/dev/zero", {}},
    };
    for (const auto& [what, screen, profiles, profileFile, expected] : cases) {
        manager.profiles = profiles;
        manager.file = profileFile;
        QByteArrayList told;
        askForManagedProfile(system, screen, [&](const QByteArray& icc) { told << icc; });
        EXPECT_TRUE(processEventsUntil([&] { return !told.isEmpty(); })) << what;
        EXPECT_EQ(told, QByteArrayList({expected})) << what;
    }
    QDBusConnection::disconnectFromPeer("system");

    QByteArrayList told;
    askForManagedProfile(
        QDBusConnection("nobody"), "DP-1", [&](const QByteArray& icc) { told << icc; });
    EXPECT_EQ(told, QByteArrayList({QByteArray()})) << "without a bus";
}
