#include "history/KXHistoryManager.h"

#include "notifications/KXNotification.h"

// The active layer doesn't count, as the history doesn't keep it. One that was changed and changed
// back is the same.
static bool isSamePicture(const PictureState& a, const PictureState& b)
{
    const auto isSameLayer = [](const LayerState::Ref& one, const LayerState::Ref& other) {
        return one == other || *one == *other;
    };
    return std::ranges::equal(a.layers, b.layers, isSameLayer) && a.orientation == b.orientation
        && a.crop == b.crop && a.cloning == b.cloning;
}

static RestoredLook lookOfActiveLayer(const PictureState& state)
{
    const int active = state.activeLayer;
    if (active < 0 || active >= int(state.layers.size()))
        return {};
    const LayerState& layer = *state.layers[active];
    return {layer.presetUUID, layer.effectsAmount};
}

PictureState::Ref KXHistoryManager::snapshot() const
{
    const auto delegate = m_delegate.lock();
    return delegate ? delegate->historySnapshot() : nullptr;
}

void KXHistoryManager::postLevel() const
{
    postNotificationName(KXHistoryCurrentLevelDidChangeNotification, this);
}

void KXHistoryManager::setDelegate(const KXWeak<KXHistoryDelegate>& delegate)
{
    m_delegate = delegate;
    if (isRecording())
        addFirstLevel();
}

void KXHistoryManager::setDisableHistoryRegistration(bool disable)
{
    if (!disable && m_disabled == 0)
        return;
    m_disabled += disable ? 1 : -1;
    if (isRecording())
        addFirstLevel();
}

void KXHistoryManager::addFirstLevel()
{
    if (!m_levels.empty())
        return;
    const PictureState::Ref state = snapshot();
    if (!state)
        return;
    m_levels.push_back({m_firstName, {}, state, {}});
    writeSoon(state);
    postLevel();
}

// The current level takes what the picture shows.
void KXHistoryManager::closeStep()
{
    m_isOpen = false;
    m_joinKey.clear();
    m_turn.cancel();
    if (m_levels.empty() || m_temporary || m_levelToApply == m_current)
        return;
    const PictureState::Ref state = snapshot();
    if (!state || state == m_levels[m_current].state)
        return;
    m_levels[m_current].state = state;
    writeSoon(state);
}

void KXHistoryManager::openStep(Level step)
{
    const bool cutsOffSaved = m_lastSaved != KXNotFound && m_lastSaved > m_current;
    m_levels.resize(m_current + 1);
    if (m_levelToApply > m_current)
        m_levelToApply = KXNotFound;
    m_levels.push_back(std::move(step));
    ++m_current;
    m_isOpen = true;
    m_hasChange = false;
    if (cutsOffSaved)
        m_lastSaved = KXNotFound;
    postLevel();
    if (cutsOffSaved)
        postNotificationName(KXHistoryLastSavedLevelDidChangeNotification, this);
}

void KXHistoryManager::registerHistoryWithActionName(
    const QString& name, const QString& additionalInfo)
{
    if (!isRecording())
        return;
    if (m_temporary) {
        m_temporary->registered = Level{name, additionalInfo, {}, {}};
        return;
    }
    addFirstLevel();
    if (m_levels.empty())
        return;

    Level& current = m_levels[m_current];
    const bool setsSameValue = m_isOpen && !additionalInfo.isEmpty()
        && !current.additionalInfo.isEmpty() && current.name == name;
    if (setsSameValue) {
        current.additionalInfo = additionalInfo;
        postLevel();
    } else {
        closeStep();
        openStep({name, additionalInfo, {}, {}});
    }
    m_turn.start(0, [] {});
}

void KXHistoryManager::willChange(const QString& stepName, const QString& joinKey)
{
    if (m_temporary)
        m_temporary->lastChange = stepName;
    if (m_temporary || !isRecording())
        return;
    addFirstLevel();
    if (m_levels.empty() || (!joinKey.isEmpty() && joinKey == m_joinKey))
        return;

    if (m_turn.isPending()) {
        m_joinKey = m_hasChange ? QString() : joinKey;
    } else {
        closeStep();
        openStep({stepName, {}, {}, {}});
        m_joinKey = joinKey;
    }
    m_hasChange = true;
}

// ---- changes on trial

void KXHistoryManager::startTemporaryHistoryMode()
{
    applyTemporaryHistory();
    addFirstLevel();
    closeStep();
    if (const PictureState::Ref before = snapshot())
        m_temporary = {before, {}, {}};
}

bool KXHistoryManager::hasTemporaryChange() const
{
    const PictureState::Ref state = m_temporary ? snapshot() : nullptr;
    return state && !isSamePicture(*state, *m_temporary->before);
}

void KXHistoryManager::applyTemporaryHistory()
{
    const bool hasChange = hasTemporaryChange();
    const auto temporary = std::exchange(m_temporary, {});
    if (!hasChange)
        return;
    const PictureState::Ref state = snapshot();
    Level step = temporary->registered.value_or(Level{temporary->lastChange, {}, {}, {}});
    step.state = state;
    writeSoon(state);
    openStep(std::move(step));
    m_isOpen = false;
}

void KXHistoryManager::cancelTemporaryHistory()
{
    const bool hasChange = hasTemporaryChange();
    const auto temporary = std::exchange(m_temporary, {});
    if (!hasChange)
        return;
    restore(temporary->before);
    postLevel();
}

// ---- from level to level

void KXHistoryManager::undo()
{
    if (hasTemporaryChange())
        cancelTemporaryHistory();
    else
        goToNextLevel(-1);
}

void KXHistoryManager::redo() { goToNextLevel(1); }

void KXHistoryManager::goToNextLevel(qint64 direction)
{
    bool isThere = false;
    while (!isThere && (direction < 0 ? canUndo() : canRedo()))
        isThere = goToLevel(currentLevelOfHistory() + direction);
}

// The notice for a restore that takes longer than a moment; null for a quick one.
static const char* reasonToWait(const PictureState::Ref& state, const PictureState::Ref& present)
{
    if (!state)
        return kKXImageProcessorHardStateStartChangeNotification;
    return state->crop == present->crop ? nullptr : kKXImageProcessorWillRestoreFromCropState;
}

void KXHistoryManager::setCurrentLevelOfHistory(qint64 level) { goToLevel(level); }

bool KXHistoryManager::goToLevel(qint64 level)
{
    const auto delegate = m_delegate.lock();
    const PictureState::Ref present = snapshot();
    if (!levelAt(level) || !present || m_isRestoring)
        return true;
    closeStep();
    m_temporary.reset();
    m_levelToApply = KXNotFound;

    const char* reason = m_showsProgress ? reasonToWait(m_levels[level].state, present) : nullptr;
    if (reason)
        postNotificationName(reason, delegate);
    const bool isShown = showLevel(level);
    if (reason)
        postNotificationName(kKXImageProcessorHardStateFinishChangeNotification, delegate);
    if (!isShown) {
        removeLevel(level);
        postNotificationName(KXHistoryStepIsDamagedNotification, delegate);
    }
    letGoOfPictures();
    postLevel();
    return isShown;
}

// In the place of the current level comes the one before it.
void KXHistoryManager::removeLevel(qint64 level)
{
    m_levels.erase(m_levels.begin() + level);
    if (level <= m_current)
        --m_current;
    if (level == m_lastSaved)
        m_lastSaved = KXNotFound;
    else if (level < m_lastSaved && m_lastSaved != KXNotFound)
        --m_lastSaved;
}

bool KXHistoryManager::showLevel(qint64 level)
{
    Level& shown = m_levels[level];
    if (!shown.state) {
        const Result<PictureState::Ref> read = m_files->read(shown.file, snapshot());
        if (!read) {
            qWarning().noquote() << "A step can't be restored:" << read.error().text;
            return false;
        }
        shown.state = *read;
    }
    m_current = level;
    restore(PictureState::Ref(shown.state)); // observers may change the levels
    return true;
}

void KXHistoryManager::restore(const PictureState::Ref& state)
{
    const auto delegate = m_delegate.lock();
    if (!delegate)
        return;
    m_isRestoring = true;
    postNotificationName(KXHistoryStateWillRestoreNotification, delegate);
    delegate->restoreHistorySnapshot(state);
    postNotificationName(KXHistoryStateDidRestoreNotification, delegate, lookOfActiveLayer(*state));
    m_isRestoring = false;
}

const KXHistoryManager::Level* KXHistoryManager::levelAt(qint64 level) const
{
    return level >= 0 && level < qint64(m_levels.size()) ? &m_levels[level] : nullptr;
}

QString KXHistoryManager::actionNameOfLevel(qint64 level) const
{
    const Level* found = levelAt(level);
    return found ? found->name : QString();
}

QString KXHistoryManager::additionalInfoOfLevel(qint64 level) const
{
    const Level* found = levelAt(level);
    return found ? found->additionalInfo : QString();
}

QString KXHistoryManager::undoActionName() const
{
    return canUndo() ? actionNameOfLevel(currentLevelOfHistory()) : QString();
}

QString KXHistoryManager::redoActionName() const
{
    return canRedo() ? actionNameOfLevel(m_current + 1) : QString();
}

void KXHistoryManager::setLastSavedLevel(qint64 level)
{
    closeStep(); // else a value that is still being set would change the saved level
    m_lastSaved = level;
    postNotificationName(KXHistoryLastSavedLevelDidChangeNotification, this);
}

void KXHistoryManager::clearHistory()
{
    m_temporary.reset();
    m_levels.clear();
    m_current = 0;
    m_lastSaved = 0;
    m_levelToApply = KXNotFound;
    closeStep();
    m_files->clear();
    postLevel();
}
