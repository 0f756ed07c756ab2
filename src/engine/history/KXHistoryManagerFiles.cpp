// What the history manager keeps on the disk, and how documents take it along.

#include "history/KXHistoryManager.h"

#include "operations/KXOperationQueue.h"
#include "picturefiles/Source.h"
#include "time/threads.h"

#include <numeric>
#include <set>

#include <tbb/parallel_for.h>

static KXOperationQueue& writingQueue()
{
    static KXOperationQueue queue("History", 1, QThread::LowPriority);
    return queue;
}

void KXHistoryManager::noteWriting(const Result<>& written)
{
    const bool couldWrite = std::exchange(m_canWrite, written.has_value());
    if (const auto tell = writingDidFail; tell && couldWrite && !written)
        tell(written.error());
}

// Masks are large, so each state is written as soon as its step has ended. One that no level holds
// any more when its turn comes is left out.
void KXHistoryManager::writeSoon(const PictureState::Ref& state)
{
    const auto result = std::make_shared<std::optional<Result<>>>();
    const auto write = [=, files = std::weak_ptr(m_files), waiting = std::weak_ptr(state)](auto&) {
        const auto folder = files.lock();
        const Result<QString> file = folder ? folder->write(waiting) : QString();
        if (!file)
            *result = file.error();
        else if (!file->isEmpty())
            *result = Result<>();
    };
    const auto operation = std::make_shared<KXOperation>("State", write);
    operation->completionBlock = m_guard([=, this](auto&) {
        if (*result)
            noteWriting(**result);
    });
    writingQueue().addOperation(operation);
    letGoOfPictures();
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

// ---- pictures that only the history holds

static constexpr double mostPixels = 1.5e8; // about a gigabyte

using Pictures = std::set<std::shared_ptr<const Source>>;

// Those of layers, which have a file. The photograph stays in any case.
static Pictures picturesOf(const PictureState& state)
{
    Pictures pictures;
    for (const LayerState::Ref& layer : state.layers)
        if (layer->source && !layer->textureName.isEmpty())
            pictures.insert(layer->source);
    return pictures;
}

// Without this, each layer that was removed or merged would take its memory until the picture is
// closed. The levels farthest from the current one go first; showLevel() reads them again.
void KXHistoryManager::letGoOfPictures()
{
    const PictureState::Ref present = snapshot();
    if (!present)
        return;
    std::vector<qint64> nearestFirst(m_levels.size());
    std::iota(nearestFirst.begin(), nearestFirst.end(), 0);
    std::ranges::stable_sort(
        nearestFirst, {}, [this](qint64 level) { return std::abs(level - m_current); });

    Pictures kept = picturesOf(*present);
    double pixels = 0;
    const auto distant = std::make_shared<std::vector<Level>>();
    for (const qint64 level : nearestFirst) {
        const PictureState::Ref& state = m_levels[level].state;
        if (!state || state->cloning)
            continue;
        Pictures others = picturesOf(*state);
        std::erase_if(others, [&](const auto& picture) { return kept.contains(picture); });
        for (const auto& picture : others)
            pixels += double(picture->info().size.width()) * picture->info().size.height();
        if (pixels <= mostPixels)
            kept.merge(others);
        else if (!others.empty())
            distant->push_back({{}, {}, state, {}});
    }
    if (distant->empty())
        return;

    // Those that fail stay; the steps themselves have told.
    const auto write = [files = m_files, distant](auto&) { (void)writeLevels(*distant, *files); };
    const auto operation = std::make_shared<KXOperation>("Pictures", write);
    operation->completionBlock = m_guard([this, distant](auto&) {
        if (m_storing.use_count() > 1)
            return; // the files of later levels may go yet
        for (Level& level : m_levels) {
            const auto written = std::ranges::find(*distant, level.state, &Level::state);
            if (written == distant->end() || written->file.isEmpty()
                || &level == &m_levels[m_current])
                continue;
            level.file = written->file;
            level.state = nullptr;
        }
    });
    writingQueue().addOperation(operation);
}

// ---- documents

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
    noteWriting(writeLevels(m_levels, *m_files));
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
    return [=, files = m_files, storing = m_storing]() -> Result<QVariantMap> {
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
    QStringList levels;
    for (const HistoryLevel& level : history->levels)
        levels << level.file;
    m_files->setOpenedLevels(levels);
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

void KXHistoryManager::removeDamagedLevels()
{
    for (qint64 level = qint64(m_levels.size()) - 1; level >= 0; --level)
        if (!m_levels[level].state && !m_files->isWhole(m_levels[level].file))
            removeLevel(level);
}

RestoredStep KXHistoryManager::restoreHistory()
{
    if (m_levelToApply == KXNotFound || !snapshot())
        return RestoredStep::None;
    closeStep();
    const QString kept = m_levels[std::exchange(m_levelToApply, KXNotFound)].file;
    removeDamagedLevels();
    while (m_current >= 0 && !showLevel(m_current))
        removeLevel(m_current);

    RestoredStep restored = RestoredStep::None;
    if (m_current >= 0) {
        restored = m_levels[m_current].file == kept ? RestoredStep::Kept : RestoredStep::Earlier;
    } else {
        m_levels.insert(m_levels.begin(), {m_firstName, {}, snapshot(), {}});
        m_current = 0;
    }
    m_lastSaved = m_current;
    postLevel();
    return restored;
}

std::function<void(QSize canvasSize)> KXHistoryManager::preparationOfRestore() const
{
    QStringList stored;
    for (const Level& level : m_levels)
        if (!level.state)
            stored << level.file;
    const Level* level = levelAt(m_levelToApply);
    return [=, files = m_files, state = level ? level->file : QString()](QSize canvasSize) {
        if (state.isEmpty())
            return;
        files->readAhead(state, canvasSize);
        tbb::parallel_for(
            qsizetype(0), stored.size(), [&](qsizetype i) { files->isWhole(stored[i]); });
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
    return m_files->textures.newPath(extension);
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
        const Result<> written = writeLevels(levels, *files);
        return std::pair(written, files->size(filesOf(levels), withOriginalResources));
    };
    const std::function<void(const Result<>&)> note
        = m_guard([this](const Result<>& written) { noteWriting(written); });
    performBackgroundBlock(measure, [=](const std::pair<Result<>, double>& measured) {
        note(measured.first);
        answer(measured.second);
    });
}

void KXHistoryManager::clearHistoryStore() { HistoryFolder::removeThoseOfEarlierRuns(); }
