#include "sharing/KXSPluginsInstaller.h"

#include "notifications/KXObservers.h"
#include "processes/applications.h"
#include "time/KXDelayedCall.h"

#include <QStandardPaths>

KXSPluginsInstaller* KXSPluginsInstaller::sharedInstaller()
{
    static KXSPluginsInstaller installer;
    return &installer;
}

QString KXSPluginsInstaller::applicationSupportFolderPath()
{
    return QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
}

QString KXSPluginsInstaller::KXApplicationSupportFolderPath()
{
    return applicationSupportFolderPath() + "/Tarvell";
}

QStringList KXSPluginsInstaller::pathsForAppsWithBundleID(
    const QString& identifier, const QStringList&)
{
    const QString path = applicationPath(identifier);
    return path.isEmpty() ? QStringList() : QStringList(path);
}

void KXSPluginsInstaller::checkAndUpdatePluginsAsync()
{
    for (const Host host : {Photoshop, Lightroom, Aperture, Elements})
        validate(host);
}

void KXSPluginsInstaller::validate(Host host)
{
    callLater(0, [=, this] { postNotificationName(KXSPluginInstallStatusDidChange, this, host); });
}
