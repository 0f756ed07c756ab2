#include "reports/launch.h"

#include "hosts/KXSPluginModeManager.h"
#include "reporting/KXAnalytics.h"
#include "reporting/KXStatistics.h"
#include "reports/events.h"

static QString nameOfHost(PluginOwner owner)
{
    static const QStringList names{KXTrackedAppLaunchMode::asPluginLightroom,
        KXTrackedAppLaunchMode::asPluginPhotoshop, KXTrackedAppLaunchMode::asPluginAperture,
        KXTrackedAppLaunchMode::asPluginPhotoshopElements};
    return names.value(int(owner), KXTrackedAppLaunchMode::asStandalone);
}

void reportLaunch()
{
    const auto& host = KXSPluginModeManager::sharedManager();
    KXStatistics::start();
    KXAnalytics::loadConfiguration();
    if (host.isPluginMode()) {
        KXStatistics::openedAsPlugin(int(host.pluginOwner()));
        KXAppLaunchAction::executedAsPluginNamed(nameOfHost(host.pluginOwner())).fire();
    } else {
        KXAppLaunchAction::standaloneExecution().fire();
    }
}
