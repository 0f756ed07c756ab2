#pragma once

#include <QIcon>

// A square of one color, crisp at every size. An invalid color leaves only its border.
QIcon swatchIcon(const QColor& color);
// From one color at the top to another one at the bottom.
QIcon swatchIcon(const QColor& topColor, const QColor& bottomColor);
