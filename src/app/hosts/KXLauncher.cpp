#include "hosts/KXLauncher.h"

#include "processes/applications.h"

#include <QEventLoop>
#include <QFileInfo>
#include <QProcess>

// ---- what is asked for

static const QStringList forPlugin{"-KXLightroomPluginOwner", "-KXPluginMode"};

static bool areFiles(const QStringList& arguments)
{
    return !arguments.isEmpty() && std::ranges::all_of(arguments, [](const QString& argument) {
        return QFileInfo(argument).isFile();
    });
}

static bool isTarget(const QString& application)
{
    const QString identifier = QFileInfo(application).completeBaseName();
    return identifier.compare(KXLauncher::targetedAppId(), Qt::CaseInsensitive) == 0
        && !commandOfApplication(application).isEmpty();
}

HostLaunch HostLaunch::fromArguments(const QStringList& arguments)
{
    HostLaunch launch;
    launch.application = KXLauncher::targetedAppURL();
    if (areFiles(arguments)) {
        for (const QString& file : arguments)
            launch.starts << QStringList(file) + forPlugin;
        return launch;
    }

    QStringList handedOn;
    for (auto argument = arguments.begin(); argument != arguments.end(); ++argument) {
        if (*argument == "-KXWait") {
            launch.waits = true;
        } else if (*argument == "-KXAppBundlePath") {
            if (++argument == arguments.end())
                break;
            launch.application = *argument;
        } else {
            launch.wantsVersion |= *argument == "-KXVersion";
            launch.isSilent |= *argument == "-KXExportPresets";
            handedOn << *argument;
        }
    }
    launch.starts << handedOn + forPlugin;
    if (!isTarget(launch.application))
        launch.application.clear();
    return launch;
}

// ---- the start

QString KXLauncher::targetedAppId() { return "com.kestrane.quello"; }

QString KXLauncher::targetedAppURL()
{
    const QString entry = applicationEntry(targetedAppId());
    return commandOfApplication(entry).isEmpty() ? QString() : entry;
}

static bool runCommand(QStringList command, bool waitUntilFinish)
{
    const QString program = command.takeFirst();
    return waitUntilFinish ? QProcess::execute(program, command) >= 0
                           : QProcess::startDetached(program, command);
}

bool KXLauncher::launchApplicationAtURL(
    const QString& application, const QStringList& arguments, bool waitUntilFinish, bool silent)
{
    const QStringList command = commandOfApplication(application);
    if (command.isEmpty())
        return false;
    if (silent)
        return runCommand(command + arguments, waitUntilFinish);
    if (!waitUntilFinish)
        return launchApplication(application, arguments);
    QEventLoop untilItEnds;
    const bool isStarted = launchApplication(application, arguments, [&] { untilItEnds.quit(); });
    if (isStarted)
        untilItEnds.exec();
    return isStarted;
}
