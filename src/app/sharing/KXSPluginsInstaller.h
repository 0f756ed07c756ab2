#pragma once

#include "notifications/Notice.h"

#include <QStringList>

// Looks after the plug-ins by which other programs hand their pictures to this one. None of those
// programs runs on this system, so no plug-in is ever installed and no other program is touched.
class KXSPluginsInstaller {
public:
    enum Host { Lightroom, Photoshop, Aperture, Elements };

    static KXSPluginsInstaller* sharedInstaller();

    static QString applicationSupportFolderPath(); // where programs of this user keep their data
    static QString KXApplicationSupportFolderPath(); // where the maker's programs keep theirs
    // At most one: a desktop doesn't tell versions apart.
    QStringList pathsForAppsWithBundleID(const QString& identifier, const QStringList& versions);

    // Each answers by the notification.
    void checkAndUpdatePluginsAsync(); // all hosts
    void validatePhotoshopInstallStatusAsync() { validate(Photoshop); }
    void validateLightroomInstallStatusAsync() { validate(Lightroom); }
    void validateApertureInstallStatusAsync() { validate(Aperture); }
    void validateElementsInstallStatusAsync() { validate(Elements); }

    bool isPhotoshopPluginInstalled() const { return isPluginInstalled(Photoshop); }
    bool isLightroomPluginInstalled() const { return isPluginInstalled(Lightroom); }
    bool isAperturePluginInstalled() const { return isPluginInstalled(Aperture); }
    bool isElementsPluginInstalled() const { return isPluginInstalled(Elements); }

private:
    void validate(Host host);
    bool isPluginInstalled(Host) const { return false; }
};

// Posted after a check of this program.
inline constexpr Notice<KXSPluginsInstaller::Host> KXSPluginInstallStatusDidChange{
    "KXSPluginInstallStatusDidChange"};
