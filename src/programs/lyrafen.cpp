// The editor.

#include "console/KXKeyboardPluginController.h"
#include "developer/developerMenu.h"
#include "files/KXFileManager.h"
#include "hosts/KXSPluginModeManager.h"
#include "keys/HeldKeys.h"
#include "looks/KXPresetService.h"
#include "opening/KXLyrDocumentController.h"
#include "opening/settingUp.h"
#include "presets/KXLyr2017PresetsMigrationService.h"
#include "processes/RunningProgram.h"
#include "processes/applications.h"
#include "processes/bringToFront.h"
#include "processes/quitSignals.h"
#include "reports/launch.h"
#include "resources/KXBundle.h"
#include "resources/KXSLocalization.h"
#include "resources/application.h"
#include "resources/pictures.h"
#include "sharing/handingOver.h"
#include "time/threads.h"
#include "window/KXWindowController.h"

#include <QApplication>
#include <QCommandLineParser>
#include <QDir>

static QStringList picturesToOpen()
{
    QCommandLineParser parser;
    parser.addHelpOption();
    parser.addVersionOption();
    parser.addPositionalArgument("pictures",
        localized("One photograph, or several exposures of the same scene."), "[pictures...]");
    parser.process(*qApp);
    QStringList paths;
    for (const QString& argument : parser.positionalArguments())
        paths << QDir::current().absoluteFilePath(argument);
    return paths;
}

static int exportLooks(const QString& path)
{
    setUpUserData();
    return KXPresetService::storePresetsInfoToPath(path) ? 0 : 1;
}

// A running copy takes only pictures. An option is meant for this copy.
static bool isDoneByRunningCopy(const QStringList& arguments)
{
    QStringList paths;
    for (const QString& argument : arguments) {
        if (argument.startsWith('-'))
            return false;
        paths << QDir::current().absoluteFilePath(argument);
    }
    return RunningProgram::handOver(paths);
}

// Every copy asks whether it is alone, because that also counts it.
static void removeWhatCrashesLeft()
{
    if (isOtherCopyRunning() || KXSPluginModeManager::sharedManager().isPluginMode())
        return;
    const auto remove = [] {
        KXHistoryManager::clearHistoryStore();
        KXFileManager::removeTemporaryDirectoriesOfBrokenRuns();
    };
    performBackgroundBlock(remove, [] {});
}

static int edit()
{
    const bool isPluginMode = KXSPluginModeManager::sharedManager().isPluginMode();
    const QStringList pictures = isPluginMode ? QStringList() : picturesToOpen();
    setUpUserData();
    setUpWindows();

    removeWhatCrashesLeft();
    performBackgroundBlock(removeOldHandedOverFiles, [] {});
    reportLaunch();

    KXLyrDocumentController controller;
    if (qEnvironmentVariableIntValue("LYRAFEN_DEVELOPER") == 1)
        addDeveloperMenu();
    handleQuitSignals([&] { controller.handleQuitEvent(); });
    if (isPluginMode)
        controller.openPictureOfHost();
    else
        controller.start(pictures);
    KXWindowController::sharedWindowController().window()->show();
    if (!isPluginMode)
        controller.whenNothingIsAsked(&KXLyr2017PresetsMigrationService::migrateIfNeeded);

    const KXKeyboardPluginController console;
    RunningProgram running;
    running.receive = [&](const QStringList& paths, const QByteArray& token) {
        KXWindowController::sharedWindowController().bringToFront();
        bringToFront(KXWindowController::sharedWindowController().window()->windowHandle(), token);
        if (!paths.isEmpty())
            controller.openFiles(paths);
    };

    const int result = QApplication::exec();
    controller.closeAllDocuments();
    KXWindowController::endSharedWindowController();
    return result;
}

// Nobody hears of an event before the application object does.
class Application : public QApplication {
public:
    using QApplication::QApplication;

private:
    bool notify(QObject* receiver, QEvent* event) override
    {
        return m_heldKeys.eventFilter(receiver, event) || QApplication::notify(receiver, event);
    }

    HeldKeys m_heldKeys;
};

int main(int argc, char** argv)
{
    QStringList arguments;
    for (int i = 1; i < argc; ++i)
        arguments << QFile::decodeName(argv[i]);
    auto& host = KXSPluginModeManager::sharedManager();
    host.configureWithArguments(arguments);
    if (!host.exportPresetsPath().isEmpty()) {
        const QCoreApplication application(argc, argv);
        return exportLooks(host.exportPresetsPath());
    }

    if (!host.isPluginMode() && isDoneByRunningCopy(arguments))
        return 0;

    const Application application(argc, argv);
    QApplication::setApplicationDisplayName(applicationName());
    QApplication::setApplicationVersion(longVersionString());
    QApplication::setWindowIcon(properImageNamed("lyrafen"));
    QApplication::setDesktopFileName(appBundle().infoDictionary()["CFBundleIdentifier"].toString());
    return edit();
}
