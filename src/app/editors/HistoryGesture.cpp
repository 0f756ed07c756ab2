#include "editors/HistoryGesture.h"

#include "history/KXHistoryManager.h"
#include "layers/KXImageEffect.h"

#include <limits>

static constexpr double kSecondsBetweenKeys = 1;
static constexpr double kUntilEnd = std::numeric_limits<double>::infinity();

void HistoryGesture::willChange(
    KXEffectParameter& parameter, const QString& stepName, bool isDrag, const QString& value)
{
    const auto effect = parameter.parent();
    willChange(effect ? effect->historyManager() : nullptr, stepName, isDrag, value);
}

void HistoryGesture::willChange(const std::shared_ptr<KXHistoryManager>& history,
    const QString& stepName, bool isDrag, const QString& value)
{
    const bool joins = currentTime() <= m_joinsUntil && (m_isDrag || !isDrag)
        && (!history || history->currentLevelOfHistory() == m_level);
    m_joinsUntil = kUntilEnd;
    if (!joins)
        m_isDrag = isDrag;
    if (!history || (joins && value.isEmpty()))
        return;
    if (!joins)
        history->closeStep(); // else the value would only be renewed
    history->registerHistoryWithActionName(stepName, value);
    m_level = history->currentLevelOfHistory();
}

// A mere click, too, parts the keys after it from those before.
void HistoryGesture::end()
{
    const bool hasChanged = m_joinsUntil == kUntilEnd;
    m_joinsUntil = hasChanged && !m_isDrag ? currentTime() + kSecondsBetweenKeys : 0;
    m_isDrag = false;
}
