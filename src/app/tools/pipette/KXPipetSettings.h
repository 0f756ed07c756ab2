#pragma once

#include "document/KXDocument.h"
#include "effects/KXFilterSettings.h"

// What a filter does with a place that is picked from the picture.
class KXPipetSettings : public KXFilterSettings {
public:
    // The place is a pixel of the photograph as it is stored, y up. Calls when it has been used,
    // which ends the mode.
    virtual void setHotSpot(
        QPointF place, const std::shared_ptr<KXDocument>& document, std::function<void()> whenUsed)
        = 0;
};
