#include "document/KXModeMachine.h"

#include "notifications/KXNotification.h"

#include <QScopedValueRollback>

bool KXModeMachine::transitStart(quint64 mode)
{
    if (m_currentMode == KXModeTransit)
        return false;
    const bool takesOver = belongsTo(mode, ModeFamily::Effect); // from another filter of its kind
    if (mode == m_currentMode && !takesOver)
        return false;

    const auto alive = weak_from_this().lock(); // an observer may close the document
    saveAdjustersPresetsMode();
    m_toMode = mode;
    m_fromMode = m_currentMode;
    m_currentMode = KXModeTransit;
    m_needCancel = false;
    m_transitStep = 0;
    m_transitCount = 1;
    const QScopedValueRollback posting(m_isPosting, true);
    transitNotification(kKXTransitStartNotification);
    return true;
}

bool KXModeMachine::transitStartWithRelease(quint64 mode)
{
    if (!transitStart(mode))
        return false;
    transitRelease();
    return true;
}

bool KXModeMachine::transitRevert() { return transitStartWithRelease(m_modeService.revertMode()); }

void KXModeMachine::transitCancel() { m_needCancel = true; }

void KXModeMachine::transitRetain()
{
    if (m_currentMode == KXModeTransit)
        ++m_transitCount;
}

void KXModeMachine::transitRelease()
{
    if (m_currentMode != KXModeTransit)
        return;
    if (m_transitCount == 0) {
        qWarning("A transit was released more often than it was held");
        return;
    }
    --m_transitCount;
    runSteps();
}

std::shared_ptr<void> KXModeMachine::transitHold()
{
    if (m_currentMode != KXModeTransit)
        return nullptr;
    transitRetain();
    return {this, m_guard([this](void*) { transitRelease(); })};
}

void KXModeMachine::onSubbarApplyOrCancel(bool apply)
{
    const bool earlier = m_needApply;
    m_needApply = apply;
    if (!transitRevert())
        m_needApply = earlier; // another change of mode runs, with a choice of its own
}

void KXModeMachine::runSteps()
{
    const auto alive = weak_from_this().lock(); // an observer may close the document
    while (m_currentMode == KXModeTransit && m_transitCount == 0 && !m_isPosting) {
        if (m_needCancel)
            rollBack();
        else
            runStep(++m_transitStep);
    }
}

void KXModeMachine::runStep(int step)
{
    if (step == 6)
        return transitEnd();

    const QScopedValueRollback posting(m_isPosting, true);
    switch (step) {
    case 1:
        return changeCheck();
    case 2:
        return transitNotification(kKXTransitPreEscapeNotification);
    case 3:
        transitNotification(kKXTransitPostEscapeNotification);
        return restoreAdjustersPresets();
    case 4:
        return transitNotification(kKXTransitPreEnterNotification);
    case 5:
        return transitNotification(kKXTransitPostEnterNotification);
    }
}

void KXModeMachine::changeCheck()
{
    postNotificationName(kKXTransitChangeCheckNotification, this, m_needApply);
    m_needApply = true;
    transitNotification(kKXTransitHideSubbarNotification);
}

void KXModeMachine::transitEnd()
{
    // An observer of the end may start the next transit, so this one is complete before the news.
    const quint64 from = m_fromMode;
    m_currentMode = m_toMode;
    m_modeService.addMode(m_toMode);
    transitNotification(kKXTransitEndNotification);
    transitDidEnd(from);
}

void KXModeMachine::rollBack()
{
    m_needApply = true; // else a later change of mode would follow this choice
    m_currentMode = m_fromMode;
    m_toMode = m_fromMode;
    transitNotification(kKXForceShowSubbar);
}

void KXModeMachine::transitNotification(const Notice<Transit>& notice)
{
    postNotificationName(notice, this, {m_fromMode, m_currentMode, m_toMode});
}
