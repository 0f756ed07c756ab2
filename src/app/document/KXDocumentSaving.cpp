// How a document is written.

#include "defaults/KXUserDefaults.h"
#include "document/DocumentPackage.h"
#include "document/KXDocument.h"
#include "document/RecentFiles.h"
#include "document/savingKeys.h"
#include "files/KXFileWrapper.h"
#include "files/KXZipArchiveHelper.h"
#include "files/replacing.h"
#include "hosts/KXSPluginModeManager.h"
#include "sheets/KXProgress.h"
#include "sliders/numberField.h"
#include "tables/KXMode.h"
#include "time/threads.h"

static bool isChosen(const char* key)
{
    return KXUserDefaults::standardUserDefaults().boolForKey(key);
}

bool KXDocument::savesFullHistory() const
{
    return needSaveFullHistory.value_or(isChosen(saveHistoryKey));
}

// One file is made to travel, and the host of a plug-in has only a temporary photograph.
bool KXDocument::mustHoldResources(bool isOneFile)
{
    return isOneFile || KXSPluginModeManager::sharedManager().isPluginMode();
}

bool KXDocument::leavesOutResources(bool isOneFile) const
{
    return !mustHoldResources(isOneFile)
        && deleteOrigResources.value_or(isChosen(deleteOrigResourcesKey));
}

// ---- the file

void KXDocument::setFileURL(const QUrl& url, const QByteArray& version)
{
    m_fileURL = url;
    m_fileVersion = version;
}

bool KXDocument::isFileOfOthers() const
{
    const QString path = m_fileURL.toLocalFile(); // free again when somebody has moved it
    return QFileInfo::exists(path) && DocumentPackage::versionOf(path) != m_fileVersion;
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

// ---- writing

struct KXDocument::Saving {
    QUrl url;
    bool isOneFile;
    std::function<void(const Result<>& written)> completion;
    std::shared_ptr<void> sheet;
    qint64 level = 0; // of the history, which the file holds
};

void KXDocument::saveToURL(
    const QUrl& url, bool isOneFile, std::function<void(const Result<>& written)> completion)
{
    const std::shared_ptr<Saving> saving(new Saving{url, isOneFile, std::move(completion),
        KXProgress::progressHold(appState()->currentWindow, "Saving document...")});
    m_imageProcessor->finishDrawing();
    // The photographs may still be on their way into the history.
    const auto write = m_guard([=, this] { writePackage(saving); });
    makeQuickLookThumbnail(
        m_guard([=, this] { pictureHistory()->saveBookmarksForPaths(sourcePaths(), write); }));
}

static Result<> store(const KXFileWrapper& package, const QString& path, bool asOneFile)
{
    return replaceItem(path, [&](const QString& item) -> Result<> {
        const Result<> done = asOneFile ? KXZipArchiveHelper::zipDocument(package, item)
                                        : package.writeToPath(item);
        return done ? reachDisk(item) : done;
    });
}

void KXDocument::writePackage(const std::shared_ptr<Saving>& saving)
{
    saving->level = pictureHistory()->currentLevelOfHistory();
    performBackgroundBlock(
        [makePackage
            = fileWrapper(savesFullHistory(), leavesOutResources(saving->isOneFile), false),
            path = saving->url.toLocalFile(), asOneFile = saving->isOneFile]() -> Result<> {
            const Result<KXFileWrapper> package = makePackage();
            return package ? store(*package, path, asOneFile) : package.error();
        },
        m_guard([=, this](const Result<>& written) {
            saving->sheet = nullptr;
            finishSaving(*saving, written);
        }));
}

void KXDocument::finishSaving(const Saving& saving, const Result<>& written)
{
    if (written) {
        setFileURL(saving.url, DocumentPackage::versionOf(saving.url.toLocalFile()));
        // A host still waits for its own picture: its name stays, and so do the changes, without
        // which the end of the program would not ask for them.
        if (!KXSPluginModeManager::sharedManager().isPluginMode()) {
            pictureHistory()->setLastSavedLevel(saving.level);
            setDisplayName(m_fileURL.fileName());
        }
        RecentFiles().note({m_fileURL});
    }
    saving.completion(written);
}
