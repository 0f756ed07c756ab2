// How a document is kept and printed.

#include "defaults/KXUserDefaults.h"
#include "document/KXCommonHelper.h"
#include "document/KXDocument.h"
#include "document/KXDocumentController.h"
#include "document/KXMode.h"
#include "document/RWCommon.h"
#include "document/savingKeys.h"
#include "export/KXExportDocumentAccessoryController.h"
#include "files/KXFileWrapper.h"
#include "files/KXZipArchiveHelper.h"
#include "files/replacing.h"
#include "resources/KXSLocalization.h"
#include "sheets/KXProgress.h"
#include "sliders/numberField.h"
#include "time/threads.h"

static constexpr char warningKey[] = "KXSaveWarningWasShowKey";
static constexpr char folderKey[] = "KXLastSavedFileDirectory";

static KXUserDefaults& defaults() { return KXUserDefaults::standardUserDefaults(); }

QUrl KXDocument::lastSavedFileDirectoryURL()
{
    const QString path = defaults().stringForKey(folderKey);
    return path.isEmpty() ? QUrl() : QUrl::fromLocalFile(path);
}

void KXDocument::setLastSavedFileDirectoryURL(const QUrl& url)
{
    defaults().setObject(url.toLocalFile(), folderKey);
}

QUrl KXDocument::folderForNewFiles() const
{
    const QUrl folder = lastSavedFileDirectoryURL();
    if (!folder.isEmpty() || RWCommon::isSampleImage(m_originalImagePath))
        return folder;
    return originalImageURL().adjusted(QUrl::RemoveFilename);
}

bool KXDocument::isWinCompatibleEnabled() { return defaults().boolForKey(winCompatibleKey); }

bool KXDocument::savesFullHistory() const
{
    return needSaveFullHistory.value_or(defaults().boolForKey(saveHistoryKey));
}

bool KXDocument::leavesOutResources() const
{
    return deleteOrigResources.value_or(defaults().boolForKey(deleteOrigResourcesKey));
}

// ---- first out of the tool that is in use

void KXDocument::applyChangesBeforeAction(std::function<void(bool isInHandMode)> action)
{
    const auto& state = appState();
    endTyping(state->currentWindow); // the number counts too
    if (state->currentMode() == KXModeHand)
        return action(true);

    m_actionsInHandMode.push_back(std::move(action));
    if (m_actionsInHandMode.size() > 1)
        return;
    const auto perform = [this](bool isInHandMode) {
        m_wayToHandMode.clear();
        for (const auto& each : std::exchange(m_actionsInHandMode, {}))
            each(isInHandMode);
    };
    m_wayToHandMode.add(kKXTransitEndNotification, state, [=, this] {
        if (appState()->currentMode() == KXModeHand)
            perform(true);
        else // of an earlier way to somewhere else
            appState()->transitStartWithRelease(KXModeHand);
    });
    m_wayToHandMode.add(kKXForceShowSubbar, state, [=] { perform(false); }); // the user stays there
    state->transitStartWithRelease(KXModeHand);
}

// ---- what the menu does

// Once in the life of the program: its documents are nothing that others could open.
static void explainDocuments(QWidget* window, std::function<void(bool goesOn)> answer)
{
    if (defaults().boolForKey(warningKey))
        return answer(true);
    defaults().setObject(true, warningKey);
    defaults().synchronize();
    const KXAlert notice{localized("Important notice!"),
        localized("\"Save As...\" will save your image as .%@ (<AppName> native format). This will "
                  "save the progress, all layers separately and will let you continue editing the "
                  "same image.\n\nIf you are finished with editing and want to keep the file as it "
                  "is, go to \"Export\" and save image in traditional format (.png, .tiff, .jpeg, "
                  "etc).")
            .replace("%@", KXCommonHelper::documentExtension()),
        {localized("Continue"), localized("Cancel")}};
    KXDialogs::shared().alert(
        notice, window, [=](KXAlertAnswer choice) { answer(choice.button == 0); });
}

void KXDocument::saveDocument(Saved completion)
{
    save(m_fileURL.isEmpty(), std::move(completion));
}

void KXDocument::saveDocumentAs(Saved completion) { save(true, std::move(completion)); }

void KXDocument::save(bool asksWhere, Saved completion)
{
    const auto saveInHandMode = [=, this](bool isInHandMode) {
        if (!isInHandMode || !m_documentLoaded)
            completion(false);
        else if (asksWhere)
            askWhereToSave(completion);
        else
            saveToURL(m_fileURL, QFileInfo(m_fileURL.toLocalFile()).isFile(), completion);
    };
    explainDocuments(appState()->currentWindow, m_guard([=, this](bool goesOn) {
        goesOn ? applyChangesBeforeAction(saveInHandMode) : completion(false);
    }));
}

void KXDocument::askWhereToSave(Saved completion)
{
    const auto accessory = std::make_shared<KXExportDocumentAccessoryController>();
    accessory->setMainModel(shared_from_this());
    const auto panel = std::make_shared<KXFilePanel>();
    panel->saves = true;
    panel->allowedFileTypes = {KXCommonHelper::documentExtension()};
    panel->nameFieldString = nameOfWork();
    panel->directory = folderForNewFiles().toLocalFile();
    panel->accessoryView = accessory->view();
    KXDialogs::shared().filePanel(
        panel, appState()->currentWindow, m_guard([=, this](bool isChosen) {
            (void)accessory; // whose view was in the panel until now
            if (!isChosen)
                return completion(false);
            setLastSavedFileDirectoryURL(panel->URLs.front().adjusted(QUrl::RemoveFilename));
            saveToURL(panel->URLs.front(), isWinCompatibleEnabled(), completion);
        }));
}

// ---- writing

// Ends with an answer, however far it got.
struct KXDocument::Saving {
    QUrl url;
    bool isOneFile;
    Saved completion;
    std::shared_ptr<void> sheet;
    qint64 level = 0; // of the history, which the file holds

    void end(bool isSaved)
    {
        sheet = nullptr;
        if (const Saved answer = std::exchange(completion, {}))
            answer(isSaved);
    }
    ~Saving() { end(false); }
};

void KXDocument::saveToURL(const QUrl& url, bool isOneFile, Saved completion)
{
    const SavingRef saving(new Saving{url, isOneFile, std::move(completion),
        KXProgress::progressHold(appState()->currentWindow, "Saving document...")});
    m_imageProcessor->finishDrawing();
    // The photographs may still be on their way into the history.
    const auto write = m_guard([=, this] { writePackage(saving); });
    makeQuickLookThumbnail(
        m_guard([=, this] { pictureHistory()->saveBookmarksForPaths(sourcePaths(), write); }));
}

// A failure leaves the earlier document as it was.
static Result<> store(const KXFileWrapper& package, const QString& path, bool asOneFile)
{
    return replaceItem(path, [&](const QString& item) -> Result<> {
        const Result<> done = asOneFile ? KXZipArchiveHelper::zipDocument(package, item)
                                        : package.writeToPath(item);
        return done ? reachDisk(item) : done;
    });
}

void KXDocument::writePackage(const SavingRef& saving)
{
    saving->level = pictureHistory()->currentLevelOfHistory();
    performBackgroundBlock(
        [makePackage = fileWrapper(savesFullHistory(), leavesOutResources(), false),
            path = saving->url.toLocalFile(), asOneFile = saving->isOneFile]() -> Result<> {
            const Result<KXFileWrapper> package = makePackage();
            return package ? store(*package, path, asOneFile) : package.error();
        },
        m_guard([=, this](const Result<>& written) { finishSaving(saving, written); }));
}

void KXDocument::finishSaving(const SavingRef& saving, const Result<>& written)
{
    if (!written) {
        saving->sheet = nullptr;
        const KXAlert alert{localized("The document could not be saved."), written.error().text};
        return KXDialogs::shared().alert(
            alert, appState()->currentWindow, [saving](KXAlertAnswer) { saving->end(false); });
    }
    pictureHistory()->setLastSavedLevel(saving->level);
    m_fileURL = saving->url;
    setDisplayName(m_fileURL.fileName());
    KXDocumentController::sharedDocumentController()->recentFiles.note({m_fileURL});
    saving->end(true);
}
