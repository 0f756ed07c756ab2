#include "tools/crop/KXCropRatioFormatter.h"

#include <QLocale>
#include <QRegularExpression>

static constexpr double minimum = 0.001, maximum = 99999;

// A comma sets thousands apart, as in the titles, or it begins the decimals.
static double numberIn(QString text)
{
    static const QRegularExpression ofThousands(",(?=[0-9]{3}(\\.|$))");
    return text.remove(ofThousands).replace(',', '.').toDouble();
}

double KXCropRatioFormatter::valueForText(QString text)
{
    return std::clamp(numberIn(text), minimum, maximum);
}

QString KXCropRatioFormatter::textForValue(double value)
{
    static const QRegularExpression idleZeros("\\.?0+$");
    return QLocale(QLocale::English).toString(value, 'f', 3).remove(idleZeros);
}

QValidator::State KXCropRatioFormatter::validate(QString& text, int&) const
{
    static const QRegularExpression number("^[0-9]*(,[0-9]{3})?[.,]?[0-9]*$");
    if (!number.match(text).hasMatch())
        return Invalid;
    return valueForText(text) == numberIn(text) ? Acceptable : Intermediate;
}
