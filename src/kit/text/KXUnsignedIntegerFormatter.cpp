#include "text/KXUnsignedIntegerFormatter.h"

#include "dialogs/KXDialogs.h"
#include "resources/KXSLocalization.h"

#include <QRegularExpression>

Result<qint64> KXUnsignedIntegerFormatter::valueForText(const QString& text) const
{
    bool isNumber = false;
    const double number
        = (text.isEmpty() ? QString::number(defaultValue) : text).toDouble(&isNumber);
    if (!isNumber || !std::isfinite(number))
        return Failure{localized("Couldn’t convert to float", "Error converting")};

    const double limit = maximumValue ? maximumValue : std::numeric_limits<int>::max();
    const double value = number > limit ? limit : std::max(std::trunc(number), double(minValue));
    const bool isNegativeDecimal = std::ceil(number) < 0 && number != std::trunc(number);
    if (value < 0 || isNegativeDecimal)
        return Failure{};
    return qint64(value);
}

QString KXUnsignedIntegerFormatter::textForValue(qint64 value) const
{
    const auto allowed = valueForText(QString::number(value));
    return allowed ? QString::number(*allowed) : QString();
}

QValidator::State KXUnsignedIntegerFormatter::validate(QString& text, int&) const
{
    static const QRegularExpression wholeNumber("^-?[0-9]+$");
    if (text.isEmpty())
        return Intermediate;
    if (text.size() > maxLength || text == "-" || (excludeZero && text == "0"))
        return Invalid;
    if (!wholeNumber.match(text).hasMatch()) {
        KXDialogs::shared().beep();
        return Invalid;
    }
    return textForValue(text.toLongLong()) == text ? Acceptable : Intermediate;
}

void KXUnsignedIntegerFormatter::fixup(QString& text) const
{
    if (const auto value = valueForText(text))
        text = QString::number(*value);
}
