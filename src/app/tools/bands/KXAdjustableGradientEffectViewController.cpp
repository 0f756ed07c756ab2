#include "editors/KXFiltersVCFactory.h"
#include "editors/ListWithOperation.h"
#include "tables/KXMode.h"

// The editor of filters that work on both sides of a band.
class KXAdjustableGradientEffectViewController : public ListWithOperation {
    quint64 modeForEffect() const override { return KXModeAdjGradient; }
    void addButtons(QBoxLayout* row) override
    {
        addOperationButton(row, "Place the Gradient", "band_icon");
    }
};

static const bool registered
    = KXFiltersVCFactory::registerFilterVC<KXAdjustableGradientEffectViewController>(
        {"VQRLAdjustableGraduatedEffect", "VQRLAdjustableGraduatedEffectHDR",
            "VQRLToolGraduatedNaturalDensityEffect"});
