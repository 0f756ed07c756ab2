#include "document/KXDocument.h"

#include "document/KXContentValidationService.h"
#include "document/KXImageOrientationModel.h"
#include "document/KXImageProcessorViewModel.h"
#include "document/KXLyrValidateURLs.h"
#include "document/RWCommon.h"
#include "hosts/KXSPluginModeManager.h"
#include "looks/KXWorkspaceService.h"
#include "notifications/KXNotification.h"
#include "processor/KXPresetHelpers.h"
#include "reporting/KXStatistics.h"
#include "reports/events.h"
#include "reports/openingPlace.h"
#include "resources/KXSLocalization.h"
#include "sheets/KXProgress.h"
#include "tables/KXMode.h"

#include <QFileInfo>

using Picture = std::shared_ptr<KXImage>;

// What stands while a picture loads: the change of mode waits, the window is covered, and nothing
// makes steps of the history. It ends with the load, however that ends, and takes nothing from a
// newer one.
struct KXDocument::Load {
    Loaded answer;
    KXWeak<KXImageProcessor> processor;
    std::shared_ptr<void> mode, sheet, history;
    KXDelayedCall sheetInFullScreen;

    void coverWindow(QWidget* window, const QString& title)
    {
        const auto cover = [=, this] { sheet = KXProgress::progressHold(window, title); };
        if (window && window->isFullScreen())
            sheetInFullScreen.start(2, cover); // a short load doesn't disturb there
        else
            cover();
    }

    void end()
    {
        sheetInFullScreen.cancel();
        history = nullptr;
        sheet = nullptr;
        mode = nullptr; // last, because the steps that waited follow in this call
    }

    void tell(LoadEnd how, const KXAlert& problem = {})
    {
        if (const Loaded tellOnce = std::exchange(answer, {}))
            tellOnce(how, problem);
    }
    ~Load() { tell(LoadEnd::Cancelled); }
};

static std::shared_ptr<void> pauseHistory(const KXDocument::History& history)
{
    history->setDisableHistoryRegistration(true);
    return {nullptr, [history](void*) { history->setDisableHistoryRegistration(false); }};
}

// ---- a picture begins to load on the way to the hand mode

void KXDocument::load(Loaded answer)
{
    const auto load = std::make_shared<Load>();
    load->answer = std::move(answer);
    goAndLoad(load);
}

// New users see at once what the program does for a photograph.
static void showWhatLooksDo(const KXDocument::Processor& processor)
{
    const KXPresets basic = KXPresetService::loadPresetsFromGroupIdentifier("Basic");
    const auto look = std::ranges::find(basic, QString("Image Enhancer"), &KXPreset::name);
    if (processor && look != basic.end())
        KXPresetHelpers::installLayersCreatedWithPreset(*look, processor);
}

void KXDocument::goAndLoad(const LoadRef& load)
{
    const auto& state = appState();
    m_transits.clear();
    if (state->currentMode() == KXModeTransit) {
        m_transits.add(kKXTransitEndNotification, state, [=, this] { goAndLoad(load); });
        return;
    }
    if (state->currentMode() == KXModeHand)
        return loadDocument(load);

    m_transits.add(kKXTransitPostEscapeNotification, state, [=, this] {
        const LoadRef started = load; // which the observation held until here
        m_transits.remove(kKXTransitPostEscapeNotification);
        loadDocument(started);
    });
    m_transits.add(kKXTransitEndNotification, state, [this] {
        if (appState()->currentMode() == KXModeHand && appState()->userLevel != 0)
            showWhatLooksDo(m_imageProcessor);
    });
    state->transitStartWithRelease(KXModeHand);
}

void KXDocument::loadDocument(const LoadRef& load)
{
    if (m_documentLoaded) {
        appState()->setWorkingProcessor(m_imageProcessor);
        pictureHistory()->restoreHistory();
        return load->tell(LoadEnd::Loaded);
    }
    load->mode = appState()->transitHold();
    load->coverWindow(appState()->currentWindow, loadingTitle());
    const std::optional<KXAlert> problem = missingPhotograph();
    problem ? failLoad(load, *problem) : startLoad(load);
}

// A kept document may have left its photographs out.
std::optional<KXAlert> KXDocument::missingPhotograph()
{
    const QList<QUrl> urls = urlsToLoad();
    const auto missing = std::ranges::find_if(
        urls, [](const QUrl& url) { return !QFileInfo::exists(url.toLocalFile()); });
    if (m_fileURL.isEmpty() || missing == urls.end())
        return {};
    return KXAlert{localized("The photograph \"%1\" is missing.").arg(missing->fileName()),
        localized("The document \"%1\" holds no copy of it, and it is no longer at this place: %2")
            .arg(m_displayName, missing->toLocalFile())};
}

void KXDocument::startLoad(const LoadRef& load)
{
    if (!m_imageProcessor) {
        setImageProcessor(newImageProcessor());
        configureImageProcessor();
    }
    load->processor = m_imageProcessor;
    load->history = pauseHistory(pictureHistory());
    postNotificationName(KXDocumentNotification::loadStarted, this);
    load->processor->loadImageFromURLs(
        urlsToLoad(), true, m_guard([=, this](const Picture& original, const Picture& thumbnail) {
            if (load->processor.lock() != m_imageProcessor || m_imageProcessor->isInvalid()) {
                load->end();
                load->tell(LoadEnd::Cancelled);
                postNotificationName(KXDocumentNotification::loadCancelled, this);
            } else if (!original) {
                failLoad(load, alertForUnreadablePicture(m_imageProcessor->loadFailure()));
            } else if (!KXContentValidationService::isValidImageSize(
                           m_imageProcessor->canvasSize())) {
                failLoad(load,
                    {RWCommon::messageTextForMinImageSize(),
                        RWCommon::informativeTextForMinImageSize()});
            } else {
                finishLoad(load, original, thumbnail);
            }
        }));
}

// ---- it is there

void KXDocument::finishLoad(const LoadRef& load, const Picture& original, const Picture& thumbnail)
{
    KXStatistics::imageDidLoad();
    setProcessedThumbnail(thumbnail);
    const bool isKept = pictureHistory()->levelOfHistoryNeededToApply() != KXNotFound;
    const qint64 keptSteps = pictureHistory()->levelsOfHistory();
    const RestoredStep restored = pictureHistory()->restoreHistory();
    const bool hadDamagedSteps = pictureHistory()->levelsOfHistory() < keptSteps;
    if (restored == RestoredStep::None)
        prepareNewPicture();
    nameFirstLayer(restored != RestoredStep::None);
    appState()->configureWithOriginalImage(original); // renders it, so all is in place by now
    appState()->setWorkingProcessor(m_imageProcessor);
    load->history = nullptr;
    applyLookOfHost();

    if (isKept && (restored != RestoredStep::Kept || m_isDamaged))
        leaveDamagedFile(restored);
    m_documentLoaded = true;
    load->end();
    load->tell(LoadEnd::Loaded);
    postNotificationName(KXDocumentNotification::loadCompleted, this);
    KXGenericAction::openImageInRAW(m_imageProcessor->exifInfo()->isRaw).fire();
    KXEditImageScreenAction::startEditing().fire();
    reportOpeningUnderPlaceOf(KXEditImageScreenAction::cropToolApply());
    if (restored == RestoredStep::Kept && hadDamagedSteps)
        tellNews(localized("Damaged steps have left the history."));
}

static KXAlert alertForDamage(RestoredStep restored)
{
    switch (restored) {
    case RestoredStep::Kept:
        return {localized("Parts of \"%1\" are damaged."),
            localized("You see what is left of them. The document stays as it is.")};
    case RestoredStep::Earlier:
        return {localized("Some editing steps of \"%1\" could not be read."),
            localized("You see the picture as it was before them. The document stays as it is.")};
    default:
        return {localized("The editing steps of \"%1\" could not be read."),
            localized("You see the photograph without them. The document stays as it is.")};
    }
}

// What can't be read today may be mended one day, so nothing is saved over it.
void KXDocument::leaveDamagedFile(RestoredStep restored)
{
    KXAlert alert = alertForDamage(restored);
    alert.messageText = alert.messageText.arg(m_displayName);
    m_isDamaged = false;
    m_fileURL.clear();
    setDisplayName(m_originalImageName);
    KXDialogs::shared().alert(alert, appState()->currentWindow, [](KXAlertAnswer) {});
}

void KXDocument::prepareNewPicture()
{
    KXWorkspaceService::resetToDefaultWorkspace(*m_imageProcessor->activeLayer());
}

// A kept document has the name that its user gave the layer.
void KXDocument::nameFirstLayer(bool isKept)
{
    const KXLayer::Ref layer = m_imageProcessor->initialLayer();
    if (layer && (!isKept || layer->name().isEmpty()))
        layer->setName(m_originalImageName);
}

void KXDocument::applyLookOfHost()
{
    const auto& host = KXSPluginModeManager::sharedManager();
    if (host.pluginOwner() != PluginOwner::Lightroom || host.presetName().isEmpty())
        return;
    if (const auto look = KXPresetService::extractPresetWithUUID(host.presetID()))
        KXPresetHelpers::installLayersCreatedWithPreset(look, m_imageProcessor);
}

// ---- it can't be opened

KXAlert KXDocument::alertForUnreadablePicture(const QString& reason)
{
    KXAlert alert = KXLyrValidateURLs::alertFileCouldNotBeOpened(originalImageURL());
    if (!reason.isEmpty())
        alert.informativeText = reason;
    return alert;
}

void KXDocument::failLoad(const LoadRef& load, const KXAlert& problem)
{
    setImageProcessor(nullptr);
    load->end();
    load->tell(LoadEnd::Failed, problem);
}

void KXDocument::cancelAllOperations()
{
    if (m_imageProcessor)
        m_imageProcessor->cancelImageReader();
}

// ---- what the picture is made with

KXDocument::Processor KXDocument::newImageProcessor()
{
    return std::make_shared<KXImageProcessor>();
}

void KXDocument::configureImageProcessor()
{
    m_imageProcessor->setHistoryManager(pictureHistory());
    appState()->settings<KXImageOrientationModel>()->setProcessor(m_imageProcessor);

    // Some steps of the history take a while to come back.
    const auto begin = [this] {
        m_restoring = KXProgress::progressHold(appState()->currentWindow, "Processing...");
    };
    m_observers.clear();
    m_observers.add(kKXImageProcessorHardStateStartChangeNotification, m_imageProcessor, begin);
    m_observers.add(kKXImageProcessorWillRestoreFromCropState, m_imageProcessor, begin);
    m_observers.add(kKXImageProcessorHardStateFinishChangeNotification, m_imageProcessor,
        [this] { m_restoring = nullptr; });
    m_observers.add(kKXImageProcessorLoadStateDidChangeNotification, m_imageProcessor,
        [this] { tellWhenReduced(); });
    m_observers.add(KXHistoryStepIsDamagedNotification, m_imageProcessor,
        [this] { tellNews(localized("A damaged step has left the history.")); });
}

// The file may have gone before all of it was read.
void KXDocument::tellWhenReduced()
{
    const auto picture = m_imageProcessor; // none when another load has taken over
    const QString reason = picture ? picture->loadFailure() : QString();
    if (reason.isEmpty() || picture->loadedImageState() != LoadState::Final)
        return;
    const KXAlert problem{localized("\"%1\" could not be read in full.").arg(m_originalImageName),
        reason + "\n\n"
            + localized("You can go on and save the document. To export the picture, open it again "
                        "when the file can be read.")};
    KXDialogs::shared().alert(problem, appState()->currentWindow, [](KXAlertAnswer) {});
}

QStringList KXDocument::sourcePaths() const { return {m_originalImagePath}; }

QList<QUrl> KXDocument::urlsToLoad()
{
    QList<QUrl> urls;
    for (const QString& path : sourcePaths())
        urls << cachedUrlForPath(path);
    return urls;
}
