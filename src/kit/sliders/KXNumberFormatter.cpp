/*
 * Turns a value into text and typed text into a value, multiplying on the way out and dividing on
 * the way in.
 */
#include "sliders/KXNumberFormatter.h"

#include <cmath>

QString KXNumberFormatter::textOf(double value) const
{
    const int point = format.indexOf('.');
    // "0.00" has its point at 1 and a size of 4, which gives 2 decimals.
    const int decimals = point < 0 ? 0 : int(format.size()) - point - 1;
    const QString text = QString::number(value * multiplier, 'f', decimals);
    const double shown = text.toDouble();
    if (shown == 0)
        return QString::number(0.0, 'f', decimals); // never "-0"
    return shown > 0 && format.startsWith('+') ? '+' + text : text;
}

std::optional<double> KXNumberFormatter::valueOf(const QString& text) const
{
    bool isNumber = false;
    const QString plain = text.trimmed().replace(',', '.').replace(QChar(0x2212), '-');
    const double value = plain.toDouble(&isNumber) / multiplier;
    if (!isNumber || !std::isfinite(value))
        return {};
    return value;
}
