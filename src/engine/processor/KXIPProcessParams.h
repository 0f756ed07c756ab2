#pragma once

#include <QRectF>

// What to render and how, for renders with wishes of their own.
struct KXIPProcessParams {
    static KXIPProcessParams defaultParams() { return {}; }

    QRectF rect; // in the cropped picture; in the canvas when the crop is not applied
    QSizeF fitSize;
    bool applyCrop = true;
    int orientation = 1; // information: nothing is turned
    bool async = true;
    bool clampResult = false;
    bool disableCache = false;
};
