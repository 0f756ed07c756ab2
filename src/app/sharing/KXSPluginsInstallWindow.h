#pragma once

#include "notifications/KXObservers.h"
#include "sharing/KXSPluginsInstaller.h"
#include "sheets/KXAbstractOverlayWindow.h"

class QFormLayout;
class QLabel;

// Tells in which other programs this one can be used as a plug-in.
class KXSPluginsInstallWindow : public KXAbstractOverlayWindow {
public:
    KXSPluginsInstallWindow(const QString& applicationName, const QString& pluginAppName,
        const QString& applicationUUID);

    KXSPluginsInstaller* const pluginsInstaller;
    QLabel* photoshopPluginInstallStatus;
    QLabel* lightRoomPluginInstallStatus;
    QLabel* aperturePluginInstallStatus;
    QLabel* elementsInstallStatus;

    void startForWindow(QWidget* window, std::function<void()> completion = {});
    void updateUI(); // texts
    void adjustInstallerStatus(); // of all four hosts, as far as known
    void checkAndReinstallPluginsIfNeeds(); // shows nothing

    // After each check.
    virtual void updatePhotoshopPluginInstallStatus();
    virtual void updateLightroomPluginInstallStatus();
    virtual void updateAperturePluginInstallStatus();
    virtual void updateElementsPluginInstallStatus();

protected:
    virtual QColor installedTextColor() const;
    virtual QColor notInstalledTextColor() const;

private:
    QLabel* addHost(QFormLayout* hosts, const QString& name, const char* outlet);
    void showStatus(QLabel* label, bool isInstalled);
    void statusDidChange(KXSPluginsInstaller::Host host);

    const QString m_pluginAppName;
    QLabel* m_explanation;
    KXObservers m_observers;
};
