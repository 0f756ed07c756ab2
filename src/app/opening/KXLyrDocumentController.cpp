#include "opening/KXLyrDocumentController.h"

#include "defaults/KXUserDefaults.h"
#include "document/Exposure.h"
#include "document/KXCommonHelper.h"
#include "document/KXLyrValidateURLs.h"
#include "document/RWCommon.h"
#include "document/RecentFiles.h"
#include "files/urls.h"
#include "hosts/KXSPluginModeManager.h"
#include "hosts/KXVelFrameworkPluginModeService.h"
#include "looks/KXPresetConstants.h"
#include "merge/askHowToMerge.h"
#include "presets/importLooks.h"
#include "sheets/KXProgress.h"
#include "tables/KXMode.h"
#include "time/threads.h"
#include "tour/KXOnboardingViewController.h"
#include "window/KXWindowController.h"

#include <QApplication>

static constexpr double secondsToGather = 0.5;

KXLyrDocumentController::~KXLyrDocumentController() = default;

QWidget* KXLyrDocumentController::currentWindow() const
{
    return KXWindowController::sharedWindowController().window();
}

KXLyrDocumentController::Document KXLyrDocumentController::currentMainModel() const
{
    return m_documents.empty() ? nullptr : m_documents.front();
}

void KXLyrDocumentController::start(const QStringList& paths)
{
    if (!KXOnboardingViewController::onboardingAlreadyShown())
        emptyDocument()->appState()->transitStartWithRelease(KXModeOnboarding);
    else if (paths.isEmpty())
        openUntitledDocumentAndDisplay();
    openFiles(paths);
}

// ---- what is brought

// A host program gets back what is edited, so nothing may take the place of its picture.
bool KXLyrDocumentController::canOpenDocument() const
{
    if (KXSPluginModeManager::sharedManager().isPluginMode())
        return false;
    const Document document = currentMainModel();
    return !document || !document->appState()->isCurrentMode({KXModeOnboarding, KXModeHDRMerge});
}

static QString extensionOf(const QUrl& url) { return QFileInfo(url.fileName()).suffix().toLower(); }

bool KXLyrDocumentController::canOpenFiles(const QList<QUrl>& urls) const
{
    const QString extension = extensionOf(urls.back());
    return canOpenDocument() && KXCommonHelper::extensionsForDocumentType().contains(extension);
}

static constexpr char openFolderKey[] = "KXOpenDocumentDirURL"; // the next search begins there

static void rememberFolderOf(const QUrl& url)
{
    KXUserDefaults::standardUserDefaults().setObject(
        url.adjusted(QUrl::RemoveFilename).toString(), openFolderKey);
}

void KXLyrDocumentController::openDocument()
{
    const auto panel = std::make_shared<KXFilePanel>();
    panel->allowsMultipleSelection = true;
    panel->directory
        = KXUserDefaults::standardUserDefaults().URLForKey(openFolderKey).toLocalFile();
    for (const QString& extension : KXCommonHelper::extensionsForDocumentType()) {
        if (extension != KXPresetConstants::presetPackFileExtension())
            panel->allowedFileTypes << extension;
    }
    KXDialogs::shared().filePanel(panel, currentWindow(), m_guard([=, this](bool ok) {
        if (!ok || panel->URLs.isEmpty())
            return;
        rememberFolderOf(panel->URLs.front());
        // A look that lies among photographs may be marked with them, as the first one.
        std::ranges::stable_partition(panel->URLs, std::not_fn(isLook));
        openFiles(pathsArray(panel->URLs));
    }));
}

// The first one tells what all are meant for: looks that lie among photographs are passed over, and
// photographs among looks.
void KXLyrDocumentController::openFiles(const QStringList& paths)
{
    QList<QUrl> urls = URLsArray(paths);
    if (urls.isEmpty())
        return;
    m_isQuitCalledOff = true;
    if (!isLook(urls.front())) {
        urls.removeIf(isLook);
        return gather(urls);
    }
    if (m_documents.empty()) // looks alone leave the window as it is
        openUntitledDocumentAndDisplay();
    whenNothingIsAsked([paths](QWidget* window) { openLooks(paths, window); });
}

// ---- files gather

// Some desktops tell a file twice, and some users click twice.
bool KXLyrDocumentController::isOnItsWay(const QUrl& url) const
{
    QStringList paths = pathsArray(m_filesToOpen + m_filesToMerge);
    const Document document = currentMainModel();
    if (document && !document->documentLoaded())
        paths += document->sourcePaths() << document->fileURL().toLocalFile();
    return paths.contains(url.toLocalFile());
}

static std::optional<QUrl> keptDocumentIn(const QList<QUrl>& urls)
{
    const auto found = std::ranges::find_if(urls, [](const QUrl& url) {
        return KXCommonHelper::isAllowedDocumentExtension(extensionOf(url));
    });
    return found == urls.end() ? std::nullopt : std::optional(*found);
}

void KXLyrDocumentController::gather(const QList<QUrl>& urls)
{
    for (const QUrl& url : urls) {
        if (!isOnItsWay(url))
            m_filesToOpen << url;
    }
    if (!m_filesToOpen.isEmpty())
        m_lobby.start(secondsToGather, [this] { lookAtFiles(); });

    const Document document = currentMainModel();
    if (!urls.isEmpty() && document && document->appState()->isCurrentMode({KXModeOnboarding}))
        postNotificationName(
            kKXOnboardingAutoCompleteNotification, document->appState(), !keptDocumentIn(urls));
}

bool KXLyrDocumentController::isBusy() const
{
    const Document document = currentMainModel();
    const bool isElsewhere = document
        && document->appState()->isCurrentMode({KXModeTransit, KXModeOnboarding, KXModeHDRMerge});
    return isElsewhere || QApplication::activeModalWidget()
        || KXProgress::isProgressActive(currentWindow());
}

void KXLyrDocumentController::whenNothingIsAsked(std::function<void(QWidget* window)> f)
{
    const Document document = currentMainModel();
    const bool isAtRest = document && m_filesToOpen.isEmpty() && !isBusy()
        && (document->documentLoaded() || document->appState()->currentMode() == KXModeLoad);
    if (isAtRest)
        return f(currentWindow());
    callLater(secondsToGather, m_guard([=, this] { whenNothingIsAsked(f); }));
}

void KXLyrDocumentController::lookAtFiles()
{
    if (isBusy())
        return gather({}); // until that has ended, or the question is answered

    const QList<QUrl> urls = std::exchange(m_filesToOpen, {});
    if (const auto package = keptDocumentIn(urls))
        return askToCloseDocuments(m_guard([=, this](bool mayClose) {
            if (mayClose) // only now is it read: the answer may have saved this very document
                openPackage(*package);
        }));

    auto sheet = KXProgress::progressHold(currentWindow(), "Loading...");
    performBackgroundBlock([=] { return KXLyrValidateURLs::problemWithURLsToEdit(urls); },
        m_guard([=, this](const std::optional<KXAlert>& problem) mutable {
            sheet = nullptr;
            if (problem)
                return refuse(*problem);
            replaceDocuments(
                [=, this](const Document& document) { askHowToMergeIn(document, urls); });
        }));
}

// The picture that is open stays open. An empty document that was made for this one shows the start
// screen.
void KXLyrDocumentController::refuse(const KXAlert& reason)
{
    const bool isPluginMode = KXSPluginModeManager::sharedManager().isPluginMode();
    const Document present = currentMainModel();
    if (!isPluginMode && (!present || present->appState()->currentMode() == KXModeUnknown))
        openUntitledDocumentAndDisplay();
    takeBackDontSave();
    KXDialogs::shared().alert(reason, currentWindow(), [=](KXAlertAnswer) {
        if (isPluginMode)
            KXSPluginModeManager::sharedManager().cancelEditImage();
    });
}

// ---- the window

// The present one where it has no picture.
KXLyrDocumentController::Document KXLyrDocumentController::emptyDocument()
{
    Document document = currentMainModel();
    if (document && !document->documentLoaded() && document->originalImagePath().isEmpty())
        return document;
    document = std::make_shared<KXLyrDocument>();
    m_documents.insert(m_documents.begin(), document);
    KXWindowController::sharedWindowController().setDocument(document);
    return document;
}

KXLyrDocumentController::Document KXLyrDocumentController::openUntitledDocumentAndDisplay()
{
    const Document document = emptyDocument();
    document->appState()->transitStartWithRelease(KXModeLoad);
    return document;
}

// The picture before stays behind the new document until that has its own.
void KXLyrDocumentController::replaceDocuments(std::function<void(const Document& document)> show)
{
    askToCloseDocuments(m_guard([=, this](bool mayClose) {
        if (!mayClose)
            return;
        const Document document = emptyDocument();
        const std::vector<Document> documents = m_documents;
        for (const Document& each : documents)
            if (each != document && !each->documentLoaded())
                close(each);
        show(document);
    }));
}

void KXLyrDocumentController::returnToPictureBefore(const Document& failed)
{
    const bool isOvertaken = failed != currentMainModel();
    close(failed);
    if (isOvertaken)
        return;
    const Document before = currentMainModel();
    if (!before) {
        openUntitledDocumentAndDisplay();
        return;
    }
    KXWindowController::sharedWindowController().setDocument(before);
    // Panels learn from changes of mode what is possible.
    before->appState()->transitStartWithRelease(KXModeDocumentSwitch);
    before->applyChangesBeforeAction([](bool) {});
    takeBackDontSave();
}

// ---- the picture

void KXLyrDocumentController::askHowToMergeIn(const Document& document, const QList<QUrl>& urls)
{
    m_filesToMerge = urls;
    if (KXSPluginModeManager::sharedManager().isProcessAutomatically())
        return mergeAsUsual();
    const auto go = [this](const std::optional<MergeChoice>& choice) {
        m_filesToMerge.clear();
        auto& host = KXSPluginModeManager::sharedManager();
        if (choice)
            doOpenDocumentWithURLs(choice->urls, choice->settings);
        else if (host.isPluginMode())
            host.cancelEditImage();
        else if (m_documents.size() > 1)
            cancelMerge();
        else
            openUntitledDocumentAndDisplay();
    };
    askHowToMerge(document, urls, m_guard(go));
}

// The dialog takes a moment to go.
void KXLyrDocumentController::cancelMerge()
{
    const auto state = currentMainModel()->appState();
    m_endOfMerge.add(kKXTransitEndNotification, state, [this] {
        callLater(0, m_guard([this] { returnToPictureBefore(currentMainModel()); }));
        m_endOfMerge.clear();
    });
    state->transitStartWithRelease(KXModeDocumentSwitch);
}

void KXLyrDocumentController::mergeAsUsual()
{
    auto sheet = KXProgress::progressHold(currentWindow(), "Loading...");
    performBackgroundBlock([urls = m_filesToMerge] { return sortedByLight(urls); },
        m_guard([=, this](const QList<QUrl>& urls) mutable {
            sheet = nullptr;
            m_filesToMerge.clear();
            doOpenDocumentWithURLs(urls, KXHDRSettings::settingsForNextMerge(urls.size()));
        }));
}

void KXLyrDocumentController::doOpenDocumentWithURLs(
    const QList<QUrl>& urls, std::shared_ptr<KXHDRSettings> hdrSettings)
{
    currentMainModel()->setPhotographs(urls, std::move(hdrSettings));
    load(currentMainModel());
}

static void noteOpened(const KXLyrDocument& document)
{
    if (KXSPluginModeManager::sharedManager().isPluginMode())
        return; // its file is a temporary one
    const bool isKept = !document.fileURL().isEmpty();
    const QUrl url = isKept ? document.fileURL() : document.originalImageURL();
    const bool isSet = !isKept && document.bracketURLs().size() > 1;
    RecentFiles().note({url, isSet ? document.bracketURLs() : QList<QUrl>()});
    if (!RWCommon::isSampleImage(url.toLocalFile()))
        rememberFolderOf(url);
}

void KXLyrDocumentController::load(const Document& document)
{
    const std::weak_ptr loaded = document;
    document->load(m_guard([=, this](LoadEnd end, const KXAlert& problem) {
        const Document shown = loaded.lock();
        if (shown && end == LoadEnd::Loaded) {
            closeAllDocumentsExcept(shown);
            m_takeBackDontSave = nullptr;
            callLater(0, [shown] { noteOpened(*shown); }); // the window shows the picture first
            if (KXSPluginModeManager::sharedManager().isProcessAutomatically())
                KXVelFrameworkPluginModeService::applyPluginWithDocument(shown);
        }
        if (shown && end == LoadEnd::Failed)
            KXDialogs::shared().alert(problem, currentWindow(),
                m_guard([=, this](KXAlertAnswer) { endFailedLoad(shown); }));
    }));
}

void KXLyrDocumentController::endFailedLoad(const Document& document)
{
    auto& host = KXSPluginModeManager::sharedManager();
    host.isPluginMode() ? host.cancelEditImage() : returnToPictureBefore(document);
}
