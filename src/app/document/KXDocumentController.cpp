#include "document/KXDocumentController.h"

#include "defaults/KXUserDefaults.h"
#include "document/DocumentPackage.h"
#include "document/KXCommonHelper.h"
#include "document/KXInjectorService.h"
#include "document/KXLyrValidateURLs.h"
#include "document/KXMode.h"
#include "document/RWCommon.h"
#include "files/KXFileManager.h"
#include "files/urls.h"
#include "hosts/KXSPluginModeManager.h"
#include "looks/KXPresetConstants.h"
#include "looks/KXPresetService.h"
#include "notifications/KXNotification.h"
#include "notifications/names.h"
#include "processes/applications.h"
#include "processes/opening.h"
#include "reporting/KXAnalytics.h"
#include "reporting/KXStatistics.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "sheets/KXProgress.h"
#include "sliders/numberField.h"
#include "time/threads.h"
#include "window/KXWindowController.h"

#include <QApplication>

static KXDocumentController* shared = nullptr;

KXDocumentController::KXDocumentController() { shared = this; }

KXDocumentController::~KXDocumentController() { shared = nullptr; }

KXDocumentController* KXDocumentController::sharedDocumentController() { return shared; }

// ---- the start

static QString nameOfHost(PluginOwner owner)
{
    static const QStringList names{KXTrackedAppLaunchMode::asPluginLightroom,
        KXTrackedAppLaunchMode::asPluginPhotoshop, KXTrackedAppLaunchMode::asPluginAperture,
        KXTrackedAppLaunchMode::asPluginPhotoshopElements};
    return names.value(int(owner), KXTrackedAppLaunchMode::asStandalone);
}

void KXDocumentController::applicationWillFinishLaunching()
{
    const bool isOnlyCopy = !isOtherCopyRunning(); // every copy asks, because that also counts it
    const auto& host = KXSPluginModeManager::sharedManager();
    KXStatistics::start();
    KXAnalytics::loadConfiguration();
    if (host.isPluginMode()) {
        KXStatistics::openedAsPlugin(int(host.pluginOwner()));
        KXAppLaunchAction::executedAsPluginNamed(nameOfHost(host.pluginOwner())).fire();
    } else {
        KXAppLaunchAction::standaloneExecution().fire();
        if (isOnlyCopy)
            performBackgroundBlock(
                [] {
                    KXHistoryManager::clearHistoryStore();
                    KXFileManager::removeTemporaryDirectoriesOfBrokenRuns();
                },
                [] {});
    }
}

// ---- opening

KXDocumentController::Document KXDocumentController::currentMainModel() const
{
    return m_documents.empty() ? nullptr : m_documents.front();
}

// A host program gets back what is edited, so nothing may take the place of its picture.
bool KXDocumentController::canOpenDocument() const
{
    if (KXSPluginModeManager::sharedManager().isPluginMode())
        return false;
    const Document document = currentMainModel();
    return !document || !document->appState()->isCurrentMode({KXModeOnboarding, KXModeHDRMerge});
}

static constexpr char openFolderKey[] = "KXOpenDocumentDirURL";

static void rememberFolderOf(const QUrl& url)
{
    KXUserDefaults::standardUserDefaults().setObject(
        url.adjusted(QUrl::RemoveFilename).toString(), openFolderKey);
}

void KXDocumentController::noteOpened(const KXDocument& document)
{
    const bool isKept = !document.fileURL().isEmpty();
    const QUrl url = isKept ? document.fileURL() : document.originalImageURL();
    const QStringList photographs = document.sourcePaths();
    const bool isSet = !isKept && photographs.size() > 1;
    recentFiles.note({url, isSet ? URLsArray(photographs) : QList<QUrl>()});
    if (!RWCommon::isSampleImage(url.toLocalFile()))
        rememberFolderOf(url);
}

void KXDocumentController::openDocument()
{
    const auto panel = std::make_shared<KXFilePanel>();
    panel->allowsMultipleSelection = true;
    panel->directory
        = KXUserDefaults::standardUserDefaults().URLForKey(openFolderKey).toLocalFile();
    for (const QString& extension : KXCommonHelper::extensionsForDocumentType()) {
        if (!KXPresetConstants::isAllowedPresetPackFileExtension(extension))
            panel->allowedFileTypes << extension;
    }
    KXDialogs::shared().filePanel(panel, currentWindow(), m_guard([=, this](bool ok) {
        if (!ok || panel->URLs.isEmpty())
            return;
        rememberFolderOf(panel->URLs.front());
        openURLs(panel->URLs);
    }));
}

void KXDocumentController::openFiles(const QStringList& paths) { openURLs(URLsArray(paths)); }

bool KXDocumentController::canOpenFiles(const QList<QUrl>& urls) const
{
    const QString extension = QFileInfo(urls.back().fileName()).suffix().toLower();
    return canOpenDocument() && KXCommonHelper::extensionsForDocumentType().contains(extension)
        && extension != KXPresetConstants::presetPackFileExtension();
}

// The first one tells what all are meant for.
void KXDocumentController::openURLs(const QList<QUrl>& urls)
{
    if (urls.isEmpty())
        return;
    const QString extension = QFileInfo(urls.front().fileName()).suffix().toLower();
    if (extension == KXPresetConstants::presetPackFileExtension())
        importLooks(urls.first(1), &KXPresetService::addPresetPackWithContentOfURL);
    else if (extension == KXPresetConstants::presetFileExtension())
        importLooks(urls, [](const QUrl& url) {
            return KXPresetService::importPresetWithPath(url.toLocalFile());
        });
    else
        handleOpenDocumentsWithContentOfUrls(urls);
}

void KXDocumentController::openPictureOfHost()
{
    const auto& host = KXSPluginModeManager::sharedManager();
    host.psSmartObjectDataExists() ? openKeptStateOfHost() : openFiles(host.pathsToOpen());
}

// Without it the picture is edited from the beginning.
void KXDocumentController::openKeptStateOfHost()
{
    const auto& host = KXSPluginModeManager::sharedManager();
    const auto wrapper = KXFileWrapper::fromSerializedRepresentation(host.smartPressetData());
    const auto package = wrapper ? DocumentPackage::fromFileWrapper(*wrapper)
                                 : Result<DocumentPackage>(wrapper.error());
    if (!package)
        return openFiles(host.pathsToOpen());
    const Document document = emptyDocument();
    const QString picture = host.imagePath();
    document->readFromPackage(*package, picture, m_guard([=, this](const Result<>& read) {
        if (read)
            document->setDisplayNameWhenUrlOfContents(urlOfPath(picture));
        else
            openFiles(KXSPluginModeManager::sharedManager().pathsToOpen());
    }));
}

void KXDocumentController::importLooks(
    const QList<QUrl>& urls, std::function<bool(const QUrl& url)> import)
{
    if (m_documents.empty()) // looks alone leave the window as it is
        openUntitledDocumentAndDisplay();
    const QString extension = QFileInfo(urls.front().fileName()).suffix();
    const auto importAll = [=] {
        QUrl damaged;
        for (const QUrl& url : urls) {
            const bool isLook = url.fileName().endsWith('.' + extension, Qt::CaseInsensitive);
            if (isLook && !import(url))
                damaged = url;
        }
        return damaged;
    };
    performBackgroundBlock(importAll, m_guard([this](const QUrl& damaged) {
        if (!damaged.isEmpty())
            KXDialogs::shared().alert(KXLyrValidateURLs::alertFileCouldNotBeOpened(damaged),
                currentWindow(), [](KXAlertAnswer) {});
    }));
}

KXDocumentController::Document KXDocumentController::emptyDocument()
{
    Document document = currentMainModel();
    if (document && document->originalImagePath().isEmpty())
        return document;
    document = KXInjectorService::makeInstanceByProtocol<KXDocument>("KXMainModelProtocol");
    m_documents.insert(m_documents.begin(), document);
    document->makeWindowControllers();
    return document;
}

KXDocumentController::Document KXDocumentController::openUntitledDocumentAndDisplay()
{
    const Document document = emptyDocument();
    document->appState()->transitStartWithRelease(KXModeLoad);
    return document;
}

// ---- the file of the current document

QString KXDocumentController::showInFinderFilePath() const
{
    const Document document = currentMainModel();
    if (!document)
        return {};
    const QString path = document->fileURL().isEmpty() ? document->originalImagePath()
                                                       : document->fileURL().toLocalFile();
    return RWCommon::isSampleImage(path) ? QString() : path;
}

void KXDocumentController::showInFinder() { selectFile(showInFinderFilePath()); }

// ---- closing

void KXDocumentController::removeDocument(const KXDocument* document)
{
    std::erase_if(m_documents, [=](const Document& each) { return each.get() == document; });
}

void KXDocumentController::closeAllDocumentsExcept(const Document& document)
{
    const std::vector<Document> documents = m_documents;
    for (const Document& each : documents) {
        if (each != document)
            each->close();
    }
}

void KXDocumentController::closeFailedDocument(const Document& document)
{
    document->close();
    openUntitledDocumentAndDisplay();
}

void KXDocumentController::askToCloseDocuments(std::function<void(bool mayClose)> answer)
{
    endTyping(currentWindow()); // the number is a change too
    const auto edited = std::ranges::find_if(
        m_documents, [](const Document& document) { return document->hasChanges(); });
    if (edited == m_documents.end())
        return answer(true);

    const Document document = *edited;
    KXAlert question{
        localized("Do you want to save the changes to \"%1\"?").arg(document->displayName()),
        localized("They will be lost if you don't save them."),
        {localized("Cancel"), localized("Don't Save")}};
    if (!KXSPluginModeManager::sharedManager().isPluginMode()) // whose host keeps the picture
        question.buttons.prepend(localized("Save"));
    KXDialogs::shared().alert(question, currentWindow(), m_guard([=, this](KXAlertAnswer choice) {
        const QString chosen = question.buttons.value(choice.button);
        if (chosen == localized("Save"))
            return document->saveDocument(m_guard([=, this](bool isSaved) {
                isSaved ? askToCloseDocuments(answer) : answer(false);
            }));
        if (chosen != localized("Don't Save"))
            return answer(false);
        document->resetChanges();
        askToCloseDocuments(answer);
    }));
}

void KXDocumentController::quit()
{
    if (std::exchange(m_isAskingToQuit, true))
        return;
    const Document document = currentMainModel();
    if (document && document->documentLoaded() && KXProgress::isProgressActive(currentWindow()))
        return quitAfterWork();
    askToCloseDocuments(m_guard([this](bool mayClose) {
        m_isAskingToQuit = false;
        if (mayClose)
            terminate();
    }));
}

// A document or a picture on its way to the disk gets there, and a failure is told first.
void KXDocumentController::quitAfterWork()
{
    m_endOfWork.add(KXProgressEndProgressForWindow, currentWindow(), [this] {
        m_endOfWork.clear();
        callLater(0, m_guard([this] {
            m_isAskingToQuit = false;
            if (!QApplication::activeModalWidget())
                quit();
        }));
    });
}

void KXDocumentController::terminate()
{
    auto& host = KXSPluginModeManager::sharedManager();
    if (host.isPluginMode())
        return host.cancelEditImage(); // the host waits for an answer
    QCoreApplication::exit();
}

void KXDocumentController::handleQuitEvent()
{
    QWidget* question = QApplication::activeModalWidget();
    if (question)
        question->close();
    callLater(question ? 0.5 : 0, m_guard([this] {
        postNotificationName(kKXApplicationWillTerminateNotification);
        quit();
    }));
}

QWidget* KXDocumentController::currentWindow() const
{
    return KXWindowController::sharedWindowController().window();
}
