#pragma once

#include "basics/KXWeak.h"
#include "layers/KXLayer.h"
#include "notifications/KXObservers.h"
#include "time/KXDelayedCall.h"

class KXDocument;

// For tools that work on a filter: once the active layer doesn't show it any more, their mode is
// left. Undo, a look or another layer may take it away.
class FilterInUse {
public:
    FilterInUse(const std::shared_ptr<KXDocument>& document, const KXWeak<KXLayer>& filter,
        std::function<void(KXDocument&)> leave = leaveMode);

    static void leaveMode(KXDocument& document);

private:
    KXObservers m_observers;
    KXDelayedCall m_leave;
};
