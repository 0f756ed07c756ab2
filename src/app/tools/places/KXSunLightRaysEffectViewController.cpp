#include "editors/KXFiltersVCFactory.h"
#include "editors/ListWithOperation.h"
#include "tables/KXMode.h"

// The editor of the rays of light.
class KXSunLightRaysEffectViewController : public ListWithOperation {
    quint64 modeForEffect() const override { return KXModeSunLightRays; }
    std::shared_ptr<KXFilterSettings> effectSettings() override
    {
        return std::make_shared<KXFilterSettings>();
    }
    void addButtons(QBoxLayout* row) override
    {
        addOperationButton(row, "Place the Sun", "dodge_icon");
    }
};

static const bool registered
    = KXFiltersVCFactory::registerFilterVC<KXSunLightRaysEffectViewController>(
        {"VQRLSunLightRaysEffect"});
