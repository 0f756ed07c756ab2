#pragma once

#include <QColor>
#include <QVariant>

// Colors, measures and flags by key, from resources/UIProperties.plist. A color there is "#RRGGBB",
// or such a text as "string" with an "alpha" from 0 to 1.
QVariant uiPropertiesObjectForKey(const QString& key); // invalid when missing
QColor uiPropertiesColorForKey(const QString& key); // invalid when missing or no color
double uiPropertiesFloatForKey(const QString& key); // 0 when missing or no number
bool uiPropertiesBoolForKey(const QString& key); // false when missing or no number
