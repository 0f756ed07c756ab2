#pragma once

#include "tools/pipette/KXPipetSettings.h"

// A place that is grey in truth: its color tells the light, which the white balance then takes out.
class WhiteBalancePick : public KXPipetSettings {
public:
    void setHotSpot(QPointF place, const std::shared_ptr<KXDocument>& document, const KXGuard& pick,
        std::function<void()> whenUsed) override;
};
