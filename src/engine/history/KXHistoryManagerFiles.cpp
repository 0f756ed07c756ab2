// What the history manager keeps on the disk, and how documents take it along.

#include "history/KXHistoryManager.h"

#include "operations/KXOperationQueue.h"
#include "time/threads.h"

static void report(const Failure& failure) { qWarning().noquote() << failure.text; }

// Masks are large, so each state is written as soon as its step has ended. One that no level holds
// any more when its turn comes is left out.
void KXHistoryManager::writeSoon(const PictureState::Ref& state)
{
    static KXOperationQueue queue("History", 1, QThread::LowPriority);
    const auto write = [files = std::weak_ptr(m_files), waiting = std::weak_ptr(state)](auto&) {
        const auto folder = files.lock();
        const PictureState::Ref held = waiting.lock();
        if (!folder || !held)
            return;
        if (const Result<QString> written = folder->write(held); !written)
            report(written.error());
    };
    queue.addOperation(std::make_shared<KXOperation>("State", write));
}

// Gives each level its file.
static Result<> writeLevels(std::vector<HistoryLevel>& levels, HistoryFiles& files)
{
    for (HistoryLevel& level : levels) {
        if (!level.state)
            continue;
        const Result<QString> file = files.write(level.state);
        if (!file)
            return file.error();
        level.file = *file;
    }
    return {};
}

std::vector<HistoryLevel> KXHistoryManager::levelsToStore(bool allSteps)
{
    closeStep();
    if (allSteps || m_levels.empty())
        return m_levels;
    return {m_levels[m_current]};
}

void KXHistoryManager::saveCurrentSatateIfNeaded()
{
    closeStep();
    if (const Result<> written = writeLevels(m_levels, *m_files); !written)
        report(written.error());
}

static QSet<QString> filesOf(const std::vector<HistoryLevel>& levels)
{
    QSet<QString> files;
    for (const HistoryLevel& level : levels)
        files << level.file;
    return files;
}

std::function<Result<QVariantMap>()> KXHistoryManager::storingOfHistory(bool fullHistory)
{
    const StoredHistory taken{levelsToStore(fullHistory), fullHistory ? m_current : 0, {}};
    return [=, files = m_files]() -> Result<QVariantMap> {
        StoredHistory history = taken;
        if (const Result<> written = writeLevels(history.levels, *files); !written)
            return written.error();
        if (fullHistory)
            files->keepOnly(filesOf(history.levels));
        if (const Result<> made = files->makeStoredFolder(filesOf(history.levels)); !made)
            return made.error();
        history.cachedTextures = files->textures.files();
        return dictionaryFromHistory(history);
    };
}

bool KXHistoryManager::applyHistoryDict(const QVariantMap& dictionary, bool restoresHistory)
{
    std::optional<StoredHistory> history = historyFromDictionary(dictionary);
    if (!history)
        return false;
    if (const PictureState::Ref present = snapshot(); restoresHistory && present) {
        HistoryLevel& level = history->levels[history->currentLevel];
        const Result<PictureState::Ref> state = m_files->read(level.file, present);
        if (!state)
            return false;
        level.state = *state;
    }

    m_temporary.reset();
    m_levels = std::move(history->levels);
    m_current = m_lastSaved = m_levelToApply = history->currentLevel;
    closeStep();
    m_files->textures.add(history->cachedTextures);
    if (restoresHistory)
        restoreHistory();
    postLevel();
    return true;
}

void KXHistoryManager::restoreHistory()
{
    if (m_levelToApply == KXNotFound || !snapshot())
        return;
    closeStep();
    if (!showLevel(std::exchange(m_levelToApply, KXNotFound))) {
        // The picture as it is becomes a step of its own, and all stored ones can still be tried.
        m_current = levelsOfHistory() - 1;
        openStep({m_firstName, {}, snapshot(), {}});
        m_isOpen = false;
    }
    postLevel();
}

std::function<void(QSize canvasSize)> KXHistoryManager::preparationOfRestore() const
{
    const Level* level = levelAt(m_levelToApply);
    return [files = m_files, state = level ? level->file : QString()](QSize canvasSize) {
        if (!state.isEmpty())
            files->readAhead(state, canvasSize);
    };
}

void KXHistoryManager::migrateToNormalizedTemperatureAndTint()
{
    for (const HistoryLevel& level : m_levels)
        if (!level.state)
            m_files->normalizeTemperatureAndTint(level.file);
}

QString KXHistoryManager::newTexturePathWithExtension(const QString& extension) const
{
    return newFilePath(resourcesPath(), extension);
}

QString KXHistoryManager::cachedPathForTextureWithPath(const QString& path) const
{
    return m_files->textures.cachedPath(path);
}

QString KXHistoryManager::updateCacheTextureWithPath(const QString& path) const
{
    return m_files->textures.update(path);
}

QString KXHistoryManager::readablePathForPath(const QString& path) const
{
    return m_files->textures.readablePath(path);
}

void KXHistoryManager::saveBookmarksForPaths(
    const QStringList& paths, std::function<void()> completion)
{
    const auto copy = [files = std::weak_ptr(m_files),
                          all = paths + m_files->textures.files().keys()] {
        for (const QString& path : all)
            if (const auto held = files.lock(); held && held->textures.cachedPath(path).isEmpty())
                held->textures.update(path);
    };
    performBackgroundBlock(copy, std::move(completion));
}

void KXHistoryManager::historySizeInBytesAllSteps(
    bool allSteps, bool withOriginalResources, std::function<void(double bytes)> answer)
{
    const auto measure = [=, files = m_files, levels = levelsToStore(allSteps)]() mutable {
        if (const Result<> written = writeLevels(levels, *files); !written)
            report(written.error());
        return files->size(filesOf(levels), withOriginalResources);
    };
    performBackgroundBlock(measure, std::move(answer));
}

void KXHistoryManager::clearHistoryStore() { HistoryFolder::removeThoseOfEarlierRuns(); }
