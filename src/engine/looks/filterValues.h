#pragma once

#include <QVariantMap>

// Values of filters, by filter and parameter. A list is a tone curve: [power, x0, y0, …].
using FilterValues = QMap<QString, QVariantMap>;

// What a look with these filters holds. It also has the others of new pictures, since a look
// replaces the filters of a layer, and the user is to find all there.
QVariantMap layersInfoWithValues(const FilterValues& values);
