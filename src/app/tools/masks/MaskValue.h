#pragma once

#include "editors/HistoryGesture.h"
#include "layers/KXLayer.h"
#include "layers/KXMask.h"
#include "sliders/KXNumberFormatter.h"

// One value of a mask, as its sliders show it: from 0 to 100.
struct MaskValue {
    const char* title;
    double (KXMask::*get)() const;
    void (KXMask::*set)(double);
    double unit = 1; // of the slider
    double multiplier = 1; // to the number beside it
    const char* toolTip = "";

    double shownOf(const KXLayer& layer) const { return ((*layer.mask()).*get)() / unit; }
    void change(const KXLayer& layer, double shown, HistoryGesture& gesture, bool isDrag) const
    {
        if (shown == shownOf(layer))
            return;
        gesture.willChange(layer.historyManager(), QString("Mask: ") + title, isDrag,
            KXNumberFormatter{.multiplier = multiplier}.textOf(shown));
        ((*layer.mask()).*set)(shown * unit);
    }
};

inline constexpr MaskValue maskDensity{.title = "Density",
    .get = &KXMask::density,
    .set = &KXMask::setDensity,
    .toolTip = "How much shows where the mask is black"};
inline constexpr MaskValue maskFeather{.title = "Feather",
    .get = &KXMask::feather,
    .set = &KXMask::setFeather,
    .unit = 10,
    .multiplier = 9.99}; // pixels, in three digits
