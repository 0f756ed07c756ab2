#include "document/KXLyrDocumentController.h"

#include "document/DocumentPackage.h"
#include "document/KXCommonHelper.h"
#include "document/KXLyrDocument.h"
#include "document/KXLyrValidateURLs.h"
#include "document/KXMode.h"
#include "files/urls.h"
#include "hosts/KXSPluginModeManager.h"
#include "merge/KXHDRMergeViewController.h"
#include "notifications/KXNotification.h"
#include "sheets/KXProgress.h"
#include "time/threads.h"
#include "views/subviews.h"
#include "window/KXWindowController.h"

#include <QApplication>
#include <QFileInfo>

static const double secondsToGather = 0.5; // a desktop may hand over files one by one

KXLyrDocumentController::KXLyrDocumentController()
{
    // Of every document: the dialog lies over the window, which all of them share.
    m_observers.add(kKXTransitPreEscapeNotification, {}, [this](const KXNotification& transit) {
        if (transit.userInfo[kKXFromMode] == KXModeHDRMerge)
            hdrMergeHide();
    });
    m_observers.add(kKXTransitPreEnterNotification, {}, [this](const KXNotification& transit) {
        if (transit.userInfo[kKXToMode] == KXModeHDRMerge)
            hdrMergeShow();
    });
    m_observers.add(kKXForceShowSubbar, {}, [this] { enterMergeMode(); });
    m_observers.add(kKXTransitEndNotification, {}, [this] { enterMergeMode(); });
    m_observers.add(KXDocumentNotification::loadCompleted, {}, [this] {
        if (KXSPluginModeManager::sharedManager().isPluginMode())
            return; // its file is a temporary one
        noteOpened(*currentMainModel());
    });
}

KXLyrDocumentController::~KXLyrDocumentController() = default;

// ---- files gather

// Some desktops tell a file twice, and some users click twice.
bool KXLyrDocumentController::isOnItsWay(const QUrl& url) const
{
    QStringList paths = pathsArray(m_filesToOpen);
    if (m_hdrMergeHandler)
        paths += pathsArray(m_hdrMergeHandler->urls());
    const Document document = currentMainModel();
    if (document && !document->documentLoaded())
        paths += document->sourcePaths() << document->fileURL().toLocalFile();
    return paths.contains(url.toLocalFile());
}

void KXLyrDocumentController::handleOpenDocumentsWithContentOfUrls(const QList<QUrl>& urls)
{
    for (const QUrl& url : urls) {
        if (!isOnItsWay(url))
            m_filesToOpen << url;
    }
    if (!m_filesToOpen.isEmpty())
        gather();
}

void KXLyrDocumentController::gather()
{
    m_lobby.start(secondsToGather, [this] { prepareForHDRLobby(); });
}

void KXLyrDocumentController::prepareForHDRLobby()
{
    const Document current = currentMainModel();
    const bool isElsewhere
        = current && current->appState()->isCurrentMode({KXModeTransit, KXModeOnboarding});
    if (isElsewhere || m_hdrMergeHandler || QApplication::activeModalWidget()
        || KXProgress::isProgressActive(currentWindow()))
        return gather(); // until that has ended, or the question is answered

    const QList<QUrl> urls = std::exchange(m_filesToOpen, {});
    const auto package = std::ranges::find_if(urls, [](const QUrl& url) {
        return KXCommonHelper::isAllowedDocumentExtension(QFileInfo(url.fileName()).suffix());
    });
    if (package != urls.end())
        return openPackage(*package);

    auto sheet = KXProgress::progressHold(currentWindow(), "Loading...");
    performBackgroundBlock([=] { return KXLyrValidateURLs::problemWithURLsToEdit(urls); },
        m_guard([=, this](const std::optional<KXAlert>& problem) mutable {
            sheet = nullptr;
            if (problem)
                return refuse(*problem);
            replaceDocuments(
                [=, this](const Document& document) { showHDRMergeWindow(document, urls); });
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
    KXDialogs::shared().alert(reason, currentWindow(), [=](KXAlertAnswer) {
        if (isPluginMode)
            KXSPluginModeManager::sharedManager().cancelEditImage();
    });
}

void KXLyrDocumentController::replaceDocuments(std::function<void(const Document& document)> show)
{
    askToCloseDocuments(m_guard([=, this](bool mayClose) {
        if (!mayClose)
            return;
        const Document document = emptyDocument();
        closeAllDocumentsExcept(document);
        show(document);
    }));
}

// ---- a kept document

void KXLyrDocumentController::openPackage(const QUrl& url)
{
    auto sheet = KXProgress::progressHold(currentWindow(), "Loading...");
    performBackgroundBlock([=] { return DocumentPackage::read(url.toLocalFile()); },
        m_guard([=, this](const Result<DocumentPackage>& package) mutable {
            sheet = nullptr;
            if (!package)
                return refuse({KXLyrValidateURLs::alertFileCouldNotBeOpened(url).messageText,
                    package.error().text});
            replaceDocuments(
                [=, this](const Document& document) { showPackage(document, url, *package); });
        }));
}

void KXLyrDocumentController::showPackage(
    const Document& document, const QUrl& url, const DocumentPackage& package)
{
    const auto sheet = KXProgress::progressHold(currentWindow(), "Loading...");
    const auto show = [=, this, sheet = sheet](const Result<>& result) {
        if (!result)
            return refuse({KXLyrValidateURLs::alertFileCouldNotBeOpened(url).messageText,
                result.error().text});
        document->setFileURL(url);
        document->setDisplayNameWhenUrlOfContents(url);
    };
    document->readFromPackage(package, {}, m_guard(show));
}

// ---- exposures

void KXLyrDocumentController::showHDRMergeWindow(const Document& document, const QList<QUrl>& urls)
{
    m_hdrMergeHandler = std::make_shared<KXHDRMergeViewController>(document, urls);
    enterMergeMode();
}

void KXLyrDocumentController::enterMergeMode()
{
    const Document document = currentMainModel();
    if (m_hdrMergeHandler && document)
        document->appState()->transitStartWithRelease(KXModeHDRMerge);
}

void KXLyrDocumentController::hdrMergeShow()
{
    if (!m_hdrMergeHandler)
        return;
    embedInContainer(m_hdrMergeHandler->contentView(),
        KXWindowController::sharedWindowController().contentView());
    m_hdrMergeHandler->hdrMergeControllerShow();
}

// The transit waits until the dialog has gone.
void KXLyrDocumentController::hdrMergeHide()
{
    if (!m_hdrMergeHandler)
        return;
    auto hold = currentMainModel()->appState()->transitHold();
    m_hdrMergeHandler->hdrMergeControllerHideWithCompletion(m_guard([=, this]() mutable {
        m_hdrMergeHandler = nullptr;
        hold = nullptr;
    }));
}

void KXLyrDocumentController::doOpenDocumentWithURLs(
    const QList<QUrl>& urls, std::shared_ptr<KXHDRSettings> hdrSettings)
{
    const auto document = std::dynamic_pointer_cast<KXLyrDocument>(currentMainModel());
    if (!document || urls.isEmpty())
        return;
    document->setHdrSettings(std::move(hdrSettings));
    document->setBracketURLs(urls);
    document->setURL(urls[urls.size() / 2]);
    document->setDisplayNameWhenUrlOfContents(document->originalImageURL());
}
