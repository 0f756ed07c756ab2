// The editor.

#include "defaults/KXUserDefaults.h"
#include "dialogs/KXWidgetDialogs.h"
#include "files/KXFileManager.h"
#include "hosts/KXSPluginModeManager.h"
#include "looks/KXPresetService.h"
#include "opening/KXLyrDocumentController.h"
#include "presets/KXLyr2017PresetsMigrationService.h"
#include "presets/ThumbnailCache.h"
#include "processes/RunningProgram.h"
#include "processes/applications.h"
#include "processes/bringToFront.h"
#include "processes/quitSignals.h"
#include "rendering/KXVqrlService.h"
#include "reports/launch.h"
#include "resources/KXBundle.h"
#include "resources/KXSLocalization.h"
#include "resources/KXServiceUtils.h"
#include "resources/application.h"
#include "resources/pictures.h"
#include "sharing/handingOver.h"
#include "theme/theme.h"
#include "time/threads.h"
#include "window/KXWindowController.h"

#include <QApplication>
#include <QCommandLineParser>
#include <QDir>
#include <QFile>

static QString containerIdentifier()
{
    const QString bundleIdentifier = appBundle().infoDictionary()["CFBundleIdentifier"].toString();
    return KXServiceUtils::containerIdentifier() + '.' + bundleIdentifier;
}

// With all filters open the list would be higher than any screen. An existing file stays, as it
// holds the user's choice.
static void collapseMostFilters()
{
    const QString file = "FiltersExpandedStates";
    QFile::copy(appBundle().pathForResource(file, "plist"),
        KXFileManager::containerDirectory() + '/' + file);
}

// Both the editor and the export of looks need this.
static void configure()
{
    KXVqrlProcessorConfigManager::loadFromFile(appBundle().pathForResource("KXVqrlConfig", "json"));
    KXFileManager::configureWithContainerIdentifier(containerIdentifier());
    KXUserDefaults::standardUserDefaults().registerDefaults(
        appBundle().dictionaryFromPlistNamed("UserDefaults"));
}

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
    configure();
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

// A document has its own small picture.
static void readThumbnail(
    const QString& path, int side, const std::function<void(const QImage&)>& answer)
{
    const QString file = QFileInfo(path).isDir() ? path + "/Contents/Thumbnail" : path;
    ThumbnailCache::getCachedThumbForPath(file, side,
        [=](const KXImage::Ref& image) { answer(image ? image->CGImage() : QImage()); });
}

static int edit()
{
    const bool isPluginMode = KXSPluginModeManager::sharedManager().isPluginMode();
    const QStringList pictures = isPluginMode ? QStringList() : picturesToOpen();
    configure();
    collapseMostFilters();
    KXDialogs::setShared(std::make_unique<KXWidgetDialogs>(readThumbnail));
    useDarkTheme();

    removeWhatCrashesLeft();
    performBackgroundBlock(removeOldHandedOverFiles, [] {});
    reportLaunch();

    KXLyrDocumentController controller;
    handleQuitSignals([&] { controller.handleQuitEvent(); });
    if (isPluginMode)
        controller.openPictureOfHost();
    else if (pictures.isEmpty())
        controller.openUntitledDocumentAndDisplay();
    else
        controller.openFiles(pictures);
    KXWindowController::sharedWindowController().window()->show();
    if (!isPluginMode)
        controller.whenNothingIsAsked(&KXLyr2017PresetsMigrationService::migrateIfNeeded);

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

    const QApplication application(argc, argv);
    QApplication::setApplicationDisplayName(applicationName());
    QApplication::setApplicationVersion(longVersionString());
    QApplication::setWindowIcon(properImageNamed("lyrafen"));
    QApplication::setDesktopFileName(appBundle().infoDictionary()["CFBundleIdentifier"].toString());
    return edit();
}
