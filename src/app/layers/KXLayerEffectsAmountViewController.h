#pragma once

#include "controllers/KXBundleViewController.h"
#include "effects/HistoryGesture.h"
#include "layers/KXLayer.h"
#include "sliders/KXVeltrixSliderView.h"

// How strongly the filters of a layer work, all together.
class KXLayerEffectsAmountViewController : public KXBundleViewController {
public:
    explicit KXLayerEffectsAmountViewController(std::shared_ptr<KXLayer> layer);

    KXVeltrixSliderView* sliderView = nullptr;

protected:
    QWidget* makeView() override;

private:
    const std::shared_ptr<KXLayer> m_layer;
    HistoryGesture m_gesture;
};
