#include "document/KXModeService.h"

#include "tables/modes.h"

#include <algorithm>

void KXModeService::addMode(quint64 mode)
{
    m_modes.prepend(mode);
    // From the hand or the brush nobody goes back further than one step.
    if (mode == KXModeHand || mode == KXModeBrush)
        m_modes = m_modes.first(std::min<qsizetype>(m_modes.size(), 2));
}

quint64 KXModeService::navigationMode() const
{
    const auto found = std::ranges::find_if(m_modes, [](quint64 mode) {
        return belongsTo(mode, ModeFamily::Hand | ModeFamily::Mask | ModeFamily::Tool);
    });
    return found == m_modes.end() ? KXModeHand : *found;
}

quint64 KXModeService::revertMode() const { return KXModeHand; }
