#include "editors/KXFiltersVCFactory.h"
#include "editors/ListWithOperation.h"
#include "tables/KXMode.h"

// The editor of the vignette.
class KXVignetteEffectViewController : public ListWithOperation {
    quint64 modeForEffect() const override { return KXModeVingette; }
    std::shared_ptr<KXFilterSettings> effectSettings() override
    {
        return std::make_shared<KXFilterSettings>();
    }
    void addButtons(QBoxLayout* row) override
    {
        addOperationButton(row, "Place the Center", "clon_cursor");
    }
};

static const bool registered
    = KXFiltersVCFactory::registerFilterVC<KXVignetteEffectViewController>({"VQRLVignetteEffect"});
