#pragma once

#include "basics/KXGuard.h"
#include "basics/KXWeak.h"
#include "history/HistoryDict.h"
#include "history/HistoryFiles.h"
#include "notifications/Notice.h"
#include "time/KXDelayedCall.h"

#include <optional>

inline constexpr qint64 KXNotFound = 9223372036854775807; // no such index or level

// Around a restore, object: the delegate. The second one tells the look of the active layer.
struct RestoredLook {
    QString presetUUID; // empty: none
    double effectsAmount = 1;
};
inline constexpr char KXHistoryStateWillRestoreNotification[]
    = "KXHistoryStateWillRestoreNotification";
inline constexpr Notice<RestoredLook> KXHistoryStateDidRestoreNotification{
    "KXHistoryStateDidRestoreNotification"};

// Around a restore that takes longer because it changes the crop or reads files, object: the
// delegate. One of the first two, then always the third.
inline constexpr char kKXImageProcessorWillRestoreFromCropState[]
    = "kKXImageProcessorWillRestoreFromCropState";
inline constexpr char kKXImageProcessorHardStateStartChangeNotification[]
    = "kKXImageProcessorHardStateStartChangeNotification";
inline constexpr char kKXImageProcessorHardStateFinishChangeNotification[]
    = "kKXImageProcessorHardStateFinishChangeNotification";

// A step can't be restored: its files are damaged, and it has left the history. Object: the
// delegate.
inline constexpr char KXHistoryStepIsDamagedNotification[] = "KXHistoryStepIsDamagedNotification";

// Object: the history manager.
inline constexpr char KXHistoryCurrentLevelDidChangeNotification[]
    = "KXHistoryCurrentLevelDidChangeNotification";
inline constexpr char KXHistoryLastSavedLevelDidChangeNotification[]
    = "KXHistoryLastSavedLevelDidChangeNotification";

// What the steps of a document gave its picture.
enum class RestoredStep {
    None, // it is as it was opened
    Earlier, // the last whole one before that which it showed
    Kept,
};

// The picture whose states the history keeps.
class KXHistoryDelegate {
public:
    virtual ~KXHistoryDelegate() = default;

    virtual PictureState::Ref historySnapshot() const = 0; // null while there is no picture

    // Ends strokes and posts what changes; registers nothing.
    virtual void restoreHistorySnapshot(PictureState::Ref state) = 0;
};

// Named steps of one picture. A level is a snapshot with a name; that of the current level is taken
// when it is left, so a step is named first and changes the picture then.
class KXHistoryManager {
public:
    KXWeak<KXHistoryDelegate> delegate() const { return m_delegate; }
    void setDelegate(const KXWeak<KXHistoryDelegate>& delegate);

    // Opens a step for what changes in this turn of the event loop. Additional info is the value
    // being set: the same name again then only renews the info.
    void registerHistoryWithActionName(const QString& name, const QString& additionalInfo = {});

    // The open step is done: what follows is another one, of the same name too.
    void closeStep();

    // Called before every change of the picture. A change that no registered step owns gets a step
    // of this name; changes of the same key that follow directly join it.
    void willChange(const QString& stepName, const QString& joinKey = {});

    // Calls nest. Meanwhile neither function above opens steps, and changes belong to the open one.
    void setDisableHistoryRegistration(bool disable);

    // Changes meanwhile become one step or are taken back. A second start applies the first.
    void startTemporaryHistoryMode();
    void applyTemporaryHistory();
    void cancelTemporaryHistory();

    bool canUndo() const { return m_current > 0; }
    bool canRedo() const { return m_current + 1 < levelsOfHistory(); }
    void undo(); // both take damaged steps out on their way
    void redo();
    QString undoActionName() const; // keys for localized()
    QString redoActionName() const;

    // Levels count from 0, the oldest.
    qint64 levelsOfHistory() const { return qint64(m_levels.size()); }
    qint64 currentLevelOfHistory() const { return m_current; }
    void setCurrentLevelOfHistory(qint64 level); // restores it and always posts
    QString actionNameOfLevel(qint64 level) const;
    QString additionalInfoOfLevel(qint64 level) const;

    // KXNotFound once a new step has cut off the branch that held it.
    qint64 lastSavedLevel() const { return m_lastSaved; }
    void setLastSavedLevel(qint64 level);

    bool applyingHistoryLevel() const { return m_isRestoring; }
    void setFirstHistoryStepName(const QString& name) { m_firstName = name; }
    void setShowProgressByDefault(bool show) { m_showsProgress = show; }

    // What can't be written stays in the memory. Called on the main thread for the first step that
    // fails, and again when others have been written since.
    std::function<void(const Failure& reason)> writingDidFail;

    // Ends the open step and writes what is not yet on the disk. Later changes open a new step.
    void saveCurrentSatateIfNeaded();

    void clearHistory(); // forgets all levels and files
    static void clearHistoryStore(); // removes what broken runs have left

    // The folder with everything, and the one that a document takes along.
    QString historyPath() const { return m_files->path(); }
    QString storedHistoryPath() const { return m_files->storedPath(); }

    // Takes all levels or the current one as they are now. The answer makes the folder that a
    // document takes along, and tells what it keeps beside it. Large masks take a while to write,
    // so it runs on any thread.
    std::function<Result<QVariantMap>()> storingOfHistory(bool fullHistory);

    // Takes over stored levels. Their files have to be in the folder before one is restored. False,
    // with nothing changed, for damaged ones.
    bool applyHistoryDict(const QVariantMap& dictionary, bool restoresHistory);

    // For documents from before version 1.2.1, before a level is restored; any number of times.
    void migrateToNormalizedTemperatureAndTint();

    // The stored level that the picture has yet to show; KXNotFound when there is none.
    qint64 levelOfHistoryNeededToApply() const { return m_levelToApply; }
    RestoredStep restoreHistory(); // without damaged ones
    // Reads the masks and pictures of that level for a canvas of that size. Takes a while, on any
    // thread.
    std::function<void(QSize canvasSize)> preparationOfRestore() const;

    // Files that belong to the document. Any thread.
    QString resourcesPath() const { return m_files->resourcesPath(); }
    QString newTexturePathWithExtension(const QString& extension) const; // free
    std::shared_ptr<TextureCache> copiedFiles() const { return {m_files, &m_files->textures}; }
    QString updateCacheTextureWithPath(const QString& path) const;
    // The file itself or, where it has gone or changed since, its copy.
    QString readablePathForPath(const QString& path) const;
    // Copies these files, and known ones that an opened document had left out, where there is no
    // copy yet: then they may move away. Calls when that is done.
    void saveBookmarksForPaths(
        const QStringList& paths, std::function<void()> completion = [] {});

    void historySizeInBytesAllSteps(
        bool allSteps, bool withOriginalResources, std::function<void(double bytes)> answer);

private:
    using Level = HistoryLevel;
    struct Temporary {
        PictureState::Ref before;
        std::optional<Level> registered;
        QString lastChange;
    };

    bool isRecording() const { return m_disabled == 0 && !m_isRestoring; }
    PictureState::Ref snapshot() const;
    void addFirstLevel();
    void openStep(Level step);
    bool hasTemporaryChange() const;
    void goToNextLevel(qint64 direction);
    bool goToLevel(qint64 level); // false when it was damaged and has gone
    bool showLevel(qint64 level); // false when its files are damaged
    void removeLevel(qint64 level);
    void removeDamagedLevels();
    void restore(const PictureState::Ref& state);
    void writeSoon(const PictureState::Ref& state);
    void noteWriting(const Result<>& written);
    void letGoOfPictures();
    std::vector<Level> levelsToStore(bool allSteps);
    const Level* levelAt(qint64 level) const;
    void postLevel() const;

    KXWeak<KXHistoryDelegate> m_delegate;
    std::vector<Level> m_levels;
    qint64 m_current = 0, m_lastSaved = 0;
    qint64 m_levelToApply = KXNotFound;
    const std::shared_ptr<HistoryFiles> m_files = std::make_shared<HistoryFiles>();
    const std::shared_ptr<int> m_storing
        = std::make_shared<int>(); // shared while levels are stored
    int m_disabled = 0;
    bool m_isRestoring = false;
    bool m_showsProgress = true;
    bool m_canWrite = true; // as far as is known
    QString m_firstName = "Original";
    std::optional<Temporary> m_temporary;

    // The step that changes may still join.
    bool m_isOpen = false;
    bool m_hasChange = false;
    QString m_joinKey; // of its only changes
    KXDelayedCall m_turn; // pending while the registered step owns what changes

    KXGuard m_guard;
};
