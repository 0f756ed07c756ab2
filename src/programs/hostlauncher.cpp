// Host programs run this to open pictures in an application of ours, in plug-in mode:
//
//     hostlauncher pictures...      one after the other
//     hostlauncher [-KXWait] [-KXAppBundlePath entry] arguments...
//
// It ends with 0 whatever happens, because hosts rely on that.

#include "dialogs/KXWidgetDialogs.h"
#include "hosts/KXLauncher.h"
#include "resources/application.h"
#include "theme/theme.h"

#include <QApplication>
#include <QFile>

#include <cstdio>

static void open(const HostLaunch& launch)
{
    for (const QStringList& arguments : launch.starts) {
        const bool waits = launch.waits || &arguments != &launch.starts.last();
        if (!KXLauncher::launchApplicationAtURL(
                launch.application, arguments, waits, launch.isSilent))
            qWarning("Error: Could not launch application: %s", qPrintable(launch.application));
    }
}

static bool hasDisplay()
{
    return !qEnvironmentVariableIsEmpty("DISPLAY")
        || !qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY");
}

static void tellThatItIsMissing()
{
    QApplication::setApplicationDisplayName(applicationName());
    useDarkTheme();
    KXDialogs::setShared(std::make_unique<KXWidgetDialogs>());
    KXDialogs::shared().alert({"Error", "Could not find Kestrane Quello on your computer."},
        nullptr, [](KXAlertAnswer) { QCoreApplication::quit(); });
    QCoreApplication::exec();
}

int main(int argc, char** argv)
{
    QStringList arguments;
    for (int i = 1; i < argc; ++i)
        arguments << QFile::decodeName(argv[i]);
    const HostLaunch launch = HostLaunch::fromArguments(arguments);
    if (launch.wantsVersion) {
        std::fputs("1.0.11", stdout);
    } else if (launch.isSilent || !launch.application.isEmpty()) {
        const QCoreApplication application(argc, argv);
        if (!launch.application.isEmpty())
            open(launch);
    } else if (hasDisplay()) {
        const QApplication application(argc, argv);
        tellThatItIsMissing();
    }
    return 0;
}
