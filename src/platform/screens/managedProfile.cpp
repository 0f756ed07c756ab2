#include "screens/managedProfile.h"

#include "screens/profileFile.h"

#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusObjectPath>
#include <QDBusPendingCallWatcher>
#include <QDBusVariant>

static const QString service = "org.freedesktop.ColorManager";

using Then = std::function<void(const QVariant& answer)>;

static void ask(const QDBusConnection& system, QDBusMessage question, const Then& then)
{
    auto* pending = new QDBusPendingCallWatcher(system.asyncCall(question));
    QObject::connect(pending, &QDBusPendingCallWatcher::finished, pending, [=] {
        pending->deleteLater();
        const QVariantList answers = pending->reply().arguments();
        then(pending->isError() || answers.isEmpty() ? QVariant() : answers.first());
    });
}

static void askForProperty(const QDBusConnection& system, const QString& path,
    const QString& interface, const QString& property, const Then& then)
{
    QDBusMessage question
        = QDBusMessage::createMethodCall(service, path, "org.freedesktop.DBus.Properties", "Get");
    question << interface << property;
    ask(system, question,
        [=](const QVariant& answer) { then(qvariant_cast<QDBusVariant>(answer).variant()); });
}

void askForManagedProfile(const QDBusConnection& system, const QString& screen,
    std::function<void(const QByteArray& icc)> then)
{
    if (!system.isConnected()) // it would never answer
        return then({});
    const auto readFile = [=](const QVariant& path) { then(readProfileFile(path.toString())); };
    const auto askForFile = [=](const QVariant& profiles) {
        const auto paths = qdbus_cast<QList<QDBusObjectPath>>(profiles); // the one in use is first
        if (paths.isEmpty())
            return then({});
        askForProperty(system, paths.first().path(), service + ".Profile", "Filename", readFile);
    };
    QDBusMessage question = QDBusMessage::createMethodCall(
        service, "/org/freedesktop/ColorManager", service, "FindDeviceByProperty");
    question << "XRANDR_name" << screen;
    ask(system, question, [=](const QVariant& device) {
        const QString path = qvariant_cast<QDBusObjectPath>(device).path();
        if (path.isEmpty())
            return then({});
        askForProperty(system, path, service + ".Device", "Profiles", askForFile);
    });
}
