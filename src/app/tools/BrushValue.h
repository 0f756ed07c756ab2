#pragma once

#include "tables/KXUIMark.h"
#include "tools/KXBaseSettings.h"

// One value of a round brush, as its controls show it.
struct BrushValue {
    const char* title;
    SliderValues values;
    double (KXBaseSettings::*get)() const;
    void (KXBaseSettings::*set)(double);
    int unit = 1; // 2: shown as a diameter, kept as a radius of whole points
    const char* suffix = "%";
    KXUIMark less = KXUIIdNotFound, more = KXUIIdNotFound; // their keys change it

    double shownOf(const KXBaseSettings& brush) const { return unit * (brush.*get)(); }
    void change(KXBaseSettings& brush, double shown) const
    {
        (brush.*set)(unit == 1 ? shown : std::round(shown / unit));
    }
};

inline constexpr BrushValue brushSize{.title = "Size",
    .values = {2 * KXBaseSettings::sizeValues.min, 2 * KXBaseSettings::sizeValues.max,
        2 * KXBaseSettings::sizeValues.def},
    .get = &KXBaseSettings::brushRadius,
    .set = &KXBaseSettings::setBrushRadius,
    .unit = 2,
    .suffix = "",
    .less = KXUIIdBrushSizeDec,
    .more = KXUIIdBrushSizeInc};
inline constexpr BrushValue brushSoftness{.title = "Softness",
    .values = KXBaseSettings::softnessValues,
    .get = &KXBaseSettings::softness,
    .set = &KXBaseSettings::setSoftness,
    .less = KXUIIdBrushSoftDec,
    .more = KXUIIdBrushSoftInc};
inline constexpr BrushValue brushOpacity{.title = "Opacity",
    .values = KXBaseSettings::opacityValues,
    .get = &KXBaseSettings::opacity,
    .set = &KXBaseSettings::setOpacity};
