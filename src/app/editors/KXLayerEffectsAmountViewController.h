#pragma once

#include "editors/LayerValueSlider.h"

// How strongly the filters of a layer work, all together.
class KXLayerEffectsAmountViewController : public LayerValueSlider {
public:
    explicit KXLayerEffectsAmountViewController(std::shared_ptr<KXLayer> layer)
        : LayerValueSlider({"Filters Amount", "Filters Amount", kKXImageLayerEffectsAmountDidChange,
                               &KXLayer::effectsAmount, &KXLayer::setEffectsAmount},
            std::move(layer))
    {
    }
};
