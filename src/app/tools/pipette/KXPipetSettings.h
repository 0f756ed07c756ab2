#pragma once

#include "document/KXDocument.h"
#include "editors/KXFilterSettings.h"

// What a filter does with a place that is picked from the picture.
class KXPipetSettings : public KXFilterSettings {
public:
    // The place is a pixel of the photograph as it is stored, y up. Calls when it has been used,
    // which ends the mode. The guard ends when the pick is given up; then nothing changes any more.
    virtual void setHotSpot(QPointF place, const std::shared_ptr<KXDocument>& document,
        const KXGuard& pick, std::function<void()> whenUsed)
        = 0;
};
