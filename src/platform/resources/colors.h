#pragma once

#include <QColor>

QColor kxColorWithHEXString(const QString& text); // "#RRGGBB" or "RRGGBB"; else invalid
QColor kxColorWithRed(int red, int green, int blue, double alpha); // 0...255, alpha 0...1
