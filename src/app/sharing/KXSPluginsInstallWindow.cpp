#include "sharing/KXSPluginsInstallWindow.h"

#include "resources/KXSLocalization.h"
#include "theme/theme.h"

#include <QDialogButtonBox>
#include <QFormLayout>
#include <QLabel>
#include <QPushButton>

KXSPluginsInstallWindow::KXSPluginsInstallWindow(
    const QString& applicationName, const QString& pluginAppName, const QString&)
    : pluginsInstaller(KXSPluginsInstaller::sharedInstaller())
    , m_pluginAppName(pluginAppName)
    , m_explanation(new QLabel)
{
    setWindowTitle(applicationName);
    auto* rows = new QVBoxLayout(this);
    rows->setContentsMargins(24, 20, 24, 20);
    rows->setSpacing(20);
    rows->setSizeConstraint(QLayout::SetFixedSize);
    m_explanation->setWordWrap(true);
    m_explanation->setFixedWidth(340);
    rows->addWidget(m_explanation);

    auto* hosts = new QFormLayout;
    hosts->setHorizontalSpacing(32);
    hosts->setVerticalSpacing(12);
    rows->addLayout(hosts);
    photoshopPluginInstallStatus = addHost(hosts, "Photoshop", "photoshopPluginInstallStatus");
    lightRoomPluginInstallStatus = addHost(hosts, "Lightroom", "lightRoomPluginInstallStatus");
    aperturePluginInstallStatus = addHost(hosts, "Aperture", "aperturePluginInstallStatus");
    elementsInstallStatus = addHost(hosts, "Photoshop Elements", "elementsInstallStatus");

    auto* buttons = new QDialogButtonBox;
    buttons->addButton(localized("Close"), QDialogButtonBox::AcceptRole);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    rows->addWidget(buttons);

    m_observers.add(KXSPluginInstallStatusDidChange, pluginsInstaller,
        [this](KXSPluginsInstaller::Host host) { statusDidChange(host); });
}

QLabel* KXSPluginsInstallWindow::addHost(
    QFormLayout* hosts, const QString& name, const char* outlet)
{
    auto* status = new QLabel;
    status->setObjectName(outlet);
    hosts->addRow(name, status);
    return status;
}

void KXSPluginsInstallWindow::startForWindow(QWidget* window, std::function<void()> completion)
{
    updateUI();
    adjustInstallerStatus();
    showInWindow(window, std::move(completion));
}

void KXSPluginsInstallWindow::updateUI()
{
    m_explanation->setText(
        localized("%1 can edit pictures for these programs where they are installed.")
            .arg(m_pluginAppName));
}

void KXSPluginsInstallWindow::adjustInstallerStatus()
{
    updatePhotoshopPluginInstallStatus();
    updateLightroomPluginInstallStatus();
    updateAperturePluginInstallStatus();
    updateElementsPluginInstallStatus();
}

void KXSPluginsInstallWindow::checkAndReinstallPluginsIfNeeds()
{
    pluginsInstaller->checkAndUpdatePluginsAsync();
}

void KXSPluginsInstallWindow::statusDidChange(KXSPluginsInstaller::Host host)
{
    switch (host) {
    case KXSPluginsInstaller::Photoshop:
        return updatePhotoshopPluginInstallStatus();
    case KXSPluginsInstaller::Lightroom:
        return updateLightroomPluginInstallStatus();
    case KXSPluginsInstaller::Aperture:
        return updateAperturePluginInstallStatus();
    case KXSPluginsInstaller::Elements:
        return updateElementsPluginInstallStatus();
    }
}

void KXSPluginsInstallWindow::updatePhotoshopPluginInstallStatus()
{
    showStatus(photoshopPluginInstallStatus, pluginsInstaller->isPhotoshopPluginInstalled());
}

void KXSPluginsInstallWindow::updateLightroomPluginInstallStatus()
{
    showStatus(lightRoomPluginInstallStatus, pluginsInstaller->isLightroomPluginInstalled());
}

void KXSPluginsInstallWindow::updateAperturePluginInstallStatus()
{
    showStatus(aperturePluginInstallStatus, pluginsInstaller->isAperturePluginInstalled());
}

void KXSPluginsInstallWindow::updateElementsPluginInstallStatus()
{
    showStatus(elementsInstallStatus, pluginsInstaller->isElementsPluginInstalled());
}

void KXSPluginsInstallWindow::showStatus(QLabel* label, bool isInstalled)
{
    label->setText(isInstalled ? localized("Installed") : localized("Not installed"));
    QPalette colors = label->palette();
    colors.setColor(
        QPalette::WindowText, isInstalled ? installedTextColor() : notInstalledTextColor());
    label->setPalette(colors);
}

QColor KXSPluginsInstallWindow::installedTextColor() const { return theme().accent; }

QColor KXSPluginsInstallWindow::notInstalledTextColor() const { return theme().secondaryText; }
