#pragma once

#include "basics/Result.h"

#include <QMap>
#include <QVariantList>

struct KXLyr2017Parameter {
    double value = 0, minValue = 0, maxValue = 0;
    QVariantList curve; // [power, x0, y0, …]; other parameters have none
};

// A look as Lyrafen 2017 has stored it: effects and their parameters by their names of that time.
struct KXLyr2017Preset {
    QMap<QString, QMap<QString, KXLyr2017Parameter>> effects;

    static Result<KXLyr2017Preset> read(const QString& path);
};
