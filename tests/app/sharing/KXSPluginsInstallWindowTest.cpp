#include "sharing/KXSPluginsInstallWindow.h"

#include "time/KXTestClock.h"

#include <QLabel>

#include <gtest/gtest.h>

TEST(KXSPluginsInstallWindow, EachCheckUpdatesItsHost)
{
    struct Window : KXSPluginsInstallWindow {
        using KXSPluginsInstallWindow::KXSPluginsInstallWindow;
        QStringList updates;
        void updatePhotoshopPluginInstallStatus() override { updates << "Photoshop"; }
        void updateLightroomPluginInstallStatus() override { updates << "Lightroom"; }
        void updateAperturePluginInstallStatus() override { updates << "Aperture"; }
        void updateElementsPluginInstallStatus() override
        {
            updates << "Elements";
            KXSPluginsInstallWindow::updateElementsPluginInstallStatus();
        }
    };
    KXTestClock clock;
    Window window("Lyrafen", "Lyrafen", "");
    window.pluginsInstaller->validateApertureInstallStatusAsync();
    window.pluginsInstaller->validatePhotoshopInstallStatusAsync();
    window.pluginsInstaller->validateLightroomInstallStatusAsync();
    window.pluginsInstaller->validateElementsInstallStatusAsync();
    EXPECT_TRUE(window.updates.isEmpty());
    clock.advance(0);
    EXPECT_EQ(window.updates, QStringList({"Aperture", "Photoshop", "Lightroom", "Elements"}));
    EXPECT_EQ(window.elementsInstallStatus->text(), "Not installed");
}
