#pragma once

#include "menus/KXAppStyleMenuItem.h"
#include "menus/swatch.h"

// A pair of colors, shown by a swatch of both.
class KXBiColorMenuItem : public KXAppStyleMenuItem {
public:
    KXBiColorMenuItem(const QString& title, int number, const QColor& topColor,
        const QColor& bottomColor, Action whenChosen)
        : KXAppStyleMenuItem(title, std::move(whenChosen))
    {
        tag = number;
        if (topColor.isValid() && bottomColor.isValid())
            setIcon(swatchIcon(topColor, bottomColor));
    }
};
