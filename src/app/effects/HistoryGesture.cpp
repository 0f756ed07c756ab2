#include "effects/HistoryGesture.h"

#include "history/KXHistoryManager.h"
#include "layers/KXImageEffect.h"

#include <limits>

static constexpr double kSecondsBetweenKeys = 1;

void HistoryGesture::willChange(KXEffectParameter& parameter, const QString& stepName, bool isDrag)
{
    const auto effect = parameter.parent();
    willChange(effect ? effect->historyManager() : nullptr, stepName, isDrag);
}

void HistoryGesture::willChange(
    const std::shared_ptr<KXHistoryManager>& history, const QString& stepName, bool isDrag)
{
    if (currentTime() > m_joinsUntil || (isDrag && !m_isDrag)) {
        m_isDrag = isDrag;
        if (history)
            history->registerHistoryWithActionName(stepName);
    }
    m_joinsUntil = std::numeric_limits<double>::infinity();
}

void HistoryGesture::end()
{
    m_joinsUntil = m_isDrag ? 0 : currentTime() + kSecondsBetweenKeys;
    m_isDrag = false;
}
