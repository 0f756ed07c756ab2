#pragma once

#include "editors/LayerValueSlider.h"

// The opacity of a layer. A reset brings back the one that it had when it came here.
class KXLayerAmountViewController : public LayerValueSlider {
public:
    explicit KXLayerAmountViewController(std::shared_ptr<KXLayer> layer)
        : LayerValueSlider({"Amount", "Opacity", kKXImageLayerAmountDidChange, &KXLayer::amount,
                               &KXLayer::setAmount, false},
            std::move(layer))
    {
    }

    using LayerValueSlider::setLayer;
};
