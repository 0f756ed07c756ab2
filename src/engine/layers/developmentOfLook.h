#pragma once

#include <QVariantMap>

// What a look keeps of the development, given as its entry: nothing by which a photograph was put
// straight. Empty when only that remains with which photographs are opened.
QVariantMap developmentOfLook(const QVariantMap& entry);
