#include "document/KXDocument.h"

#include "dialogs/KXDialogs.h"
#include "document/KXExportService.h"
#include "document/KXImageProcessorViewModel.h"
#include "document/RWCommon.h"
#include "files/urls.h"
#include "hosts/KXSPluginModeManager.h"
#include "notifications/KXNotification.h"
#include "picturefiles/KXImageUtils.h"
#include "resources/KXSLocalization.h"
#include "tables/commands.h"

KXDocument::KXDocument() = default;

KXDocument::~KXDocument()
{
    if (m_appState) // the canvas may hold it until its last answer
        m_appState->delegate = nullptr;
}

// ---- the parts

const std::shared_ptr<KXAppStateService>& KXDocument::appState()
{
    if (!m_appState) {
        m_appState = std::make_shared<KXAppStateService>();
        m_appState->delegate = this;
    }
    return m_appState;
}

void KXDocument::reactionMark(int mark) { executeCommand(*this, mark); }

// ---- the picture

QUrl KXDocument::originalImageURL() const
{
    return m_originalImagePath.isEmpty() ? QUrl() : urlOfPath(m_originalImagePath);
}

QUrl KXDocument::folderOfPhotograph() const
{
    const bool isTemporary = !KXSPluginModeManager::sharedManager().originalImageName().isEmpty();
    return isTemporary || RWCommon::isSampleImage(m_originalImagePath)
        ? QUrl()
        : originalImageURL().adjusted(QUrl::RemoveFilename);
}

void KXDocument::setURL(const QUrl& url)
{
    const auto& host = KXSPluginModeManager::sharedManager();
    m_originalImagePath = url.toLocalFile();
    QString name = url.fileName();
    if (host.isPluginMode())
        name = host.originalImageName().isEmpty() ? QFileInfo(host.imagePath()).fileName()
                                                  : host.originalImageName();
    setOriginalImageName(name);
    m_imageProperties.reset();
    pictureHistory()->saveBookmarksForPaths({m_originalImagePath});
}

void KXDocument::setOriginalImageName(const QString& name)
{
    if (std::exchange(m_originalImageName, name) != name)
        postNotificationName(kKXMainModelOriginalImageNameDidChange, this);
}

const QVariantMap& KXDocument::imageProperties()
{
    if (!m_imageProperties && !m_originalImagePath.isEmpty()) {
        const QString path = cachedUrlForPath(m_originalImagePath).toLocalFile();
        QVariantMap properties = KXImageUtils::imagePropertiesAtPath(path);
        QVariantMap tiff = properties["{TIFF}"].toMap();
        properties.remove("Orientation"); // what leaves is upright
        tiff.remove("Orientation");
        properties["{TIFF}"] = tiff;
        m_imageProperties = properties;
    }
    static const QVariantMap none;
    return m_imageProperties ? *m_imageProperties : none;
}

void KXDocument::setImageProcessor(Processor processor)
{
    if (m_imageProcessor == processor)
        return;
    m_imageProcessor = std::move(processor);
    m_imageProcessorWrapper = std::make_shared<KXImageProcessorViewModel>(m_imageProcessor);
    postNotificationName(KXDocumentNotification::didChangeImageProcessorWrapper, this);
    postNotificationName(KXDocumentNotification::didChangeImageProcessor, this);
}

void KXDocument::setProcessedThumbnail(std::shared_ptr<KXImage> thumbnail)
{
    if (m_processedThumbnail == thumbnail)
        return;
    m_processedThumbnail = std::move(thumbnail);
    postNotificationName(kKXProcessedThumbnailDidChange, this);
}

// ---- the history

const KXDocument::History& KXDocument::historyManager()
{
    return m_alternateHistoryManager ? m_alternateHistoryManager : pictureHistory();
}

const KXDocument::History& KXDocument::pictureHistory()
{
    if (!m_historyManager) {
        m_historyManager = std::make_shared<KXHistoryManager>();
        tellWhenUnwritten(*m_historyManager);
    }
    return m_historyManager;
}

void KXDocument::setHistoryManager(History manager)
{
    if (m_historyManager == manager)
        return;
    m_historyManager = std::move(manager);
    if (m_historyManager)
        tellWhenUnwritten(*m_historyManager);
    postNotificationName(KXMainModelDidChangeHistoryManagerNotification, this);
}

void KXDocument::setAlternateHistoryManager(History manager)
{
    if (m_alternateHistoryManager == manager)
        return;
    m_alternateHistoryManager = std::move(manager);
    if (m_alternateHistoryManager)
        tellWhenUnwritten(*m_alternateHistoryManager);
    postNotificationName(KXMainModelDidChangeHistoryManagerNotification, this);
}

void KXDocument::tellWhenUnwritten(KXHistoryManager& history)
{
    history.writingDidFail = m_guard([this](const Failure& reason) {
        const KXAlert problem{localized("The latest steps could not be kept on the disk."),
            reason.text + "\n\n"
                + localized("They can be undone as long as the picture is open. To keep them "
                            "longer, make room and save the document.")};
        KXDialogs::shared().alert(problem, appState()->currentWindow, [](KXAlertAnswer) {});
    });
}

QUrl KXDocument::cachedUrlForPath(const QString& path)
{
    return QUrl::fromLocalFile(pictureHistory()->readablePathForPath(path));
}

static bool hasUnsavedSteps(const KXDocument::History& history)
{
    return history && history->currentLevelOfHistory() != history->lastSavedLevel();
}

bool KXDocument::hasChanges() const
{
    return hasUnsavedSteps(m_historyManager) || hasUnsavedSteps(m_alternateHistoryManager);
}

void KXDocument::resetChanges()
{
    for (const History& history : {m_historyManager, m_alternateHistoryManager}) {
        if (history)
            history->setLastSavedLevel(history->currentLevelOfHistory());
    }
}

bool KXDocument::isDocumentEdited() const
{
    return !KXSPluginModeManager::sharedManager().isPluginMode() && hasChanges();
}

// ---- the file

void KXDocument::setDisplayName(const QString& name)
{
    if (std::exchange(m_displayName, name) != name)
        postNotificationName(KXDocumentNotification::displayNameDidChange, this);
}

QString KXDocument::nameOfWork() const { return QFileInfo(m_displayName).completeBaseName(); }

void KXDocument::setDisplayNameWhenUrlOfContents(const QUrl& url)
{
    QString name = (m_fileURL.isEmpty() ? url : m_fileURL).fileName();

    // Host programs hand over a temporary file and tell what it is called there.
    const auto& host = KXSPluginModeManager::sharedManager();
    const QFileInfo image(host.imagePath());
    const QString hostName = host.originalImageName();
    const PluginOwner owner = host.pluginOwner();
    const bool isPhotoshop
        = owner == PluginOwner::Photoshop || owner == PluginOwner::PhotoshopElements;
    if (isPhotoshop && !hostName.isEmpty() && !image.fileName().isEmpty()) {
        name = QFileInfo(hostName).completeBaseName() + '.' + image.suffix();
        setOriginalImageName(name);
    } else if (owner == PluginOwner::Lightroom && hostName.isEmpty()
        && image.suffix().compare("tif", Qt::CaseInsensitive) == 0) {
        name = image.completeBaseName() + ".tiff";
        setOriginalImageName(name);
    } else if (!hostName.isEmpty()) {
        setOriginalImageName(hostName);
    }
    setDisplayName(name);
}

// ---- what leaves the editor

KXExportService& KXDocument::exportService()
{
    if (!m_exportService)
        m_exportService = std::make_unique<KXExportService>(*this);
    return *m_exportService;
}

void KXDocument::tellNews(const QString& text)
{
    postNotificationName(KXDocumentNotification::hasNews, this, text);
}

// ---- the end

void KXDocument::close()
{
    cancelAllOperations();
    for (const auto& action : std::exchange(m_actionsInHandMode, {}))
        action(false);
    for (const History& history : {m_historyManager, m_alternateHistoryManager}) {
        if (history)
            history->clearHistory();
    }
    if (m_imageProcessor)
        m_imageProcessor->clearMemory(); // the next picture needs it
}
