#include "editors/HistoryGesture.h"

#include "history/KXHistoryManager.h"
#include "layers/KXImageEffect.h"

#include <limits>

static constexpr double kSecondsBetweenKeys = 1;
static constexpr double kUntilEnd = std::numeric_limits<double>::infinity();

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
    m_joinsUntil = kUntilEnd;
}

// A mere click, too, parts the keys after it from those before.
void HistoryGesture::end()
{
    const bool hasChanged = m_joinsUntil == kUntilEnd;
    m_joinsUntil = hasChanged && !m_isDrag ? currentTime() + kSecondsBetweenKeys : 0;
    m_isDrag = false;
}
