#pragma once

#include "document/KXDocument.h"
#include "editors/PlacedEffect.h"
#include "sliders/SliderValues.h"

// The band of the filter in use, where its upper half goes over into the lower one. The controls on
// the canvas and in the option strip have one each; both follow the filter's values.
class KXTopBottomViewModel : public PlacedEffect {
public:
    explicit KXTopBottomViewModel(const std::shared_ptr<KXDocument>& document);

    QString title() const; // of the filter

    // Those that the option strip shows; the height of the band is set on the canvas alone.
    struct Value {
        const char* title;
        const char* identifier; // of the parameter
        SliderValues values;
        const char* suffix;
    };
    static constexpr Value shownValues[]{{"Rotation", "Rotation", {-180, 180, 0}, "°"},
        {"Shift", "HorizontalShift", {0, 100, 50}, ""}, {"Blend", "Blend", {0, 200, 25}, ""}};
};
