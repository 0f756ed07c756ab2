#pragma once

#include "editors/KXLayerAmountViewController.h"
#include "editors/KXSegmentModeEffectViewController.h"
#include "tables/KXMode.h"

class KXDodgeBurnSettings;

// The editor of the filter for light and shade: how much of what was painted shows, and the way to
// the brushes, which stay as they are from one use to the next.
class KXDodgeBurnViewController : public KXSegmentModeEffectViewController {
public:
    KXDodgeBurnViewController();

    KXContainer* amountContainer = nullptr;

    void setViewModel(std::shared_ptr<KXEffectViewModel> model) override;

protected:
    QWidget* makeView() override;
    quint64 modeForEffect() const override { return KXModeDodgeBurn; }
    std::shared_ptr<KXFilterSettings> effectSettings() override;
    std::shared_ptr<KXLayer> layerForSettings() const override;

private:
    const std::shared_ptr<KXDodgeBurnSettings> m_settings;
    KXLayerAmountViewController m_amountViewController{nullptr};
};
