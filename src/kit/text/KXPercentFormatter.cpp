#include "text/KXPercentFormatter.h"

static QString withoutSign(const QString& text)
{
    const QString sign = QLocale().percent();
    return (text.endsWith(sign) ? text.chopped(sign.size()) : text).trimmed();
}

std::optional<int> KXPercentFormatter::valueForText(const QString& text) const
{
    bool isNumber = false;
    const int value = withoutSign(text).toInt(&isNumber);
    return isNumber ? std::optional(std::clamp(value, bottom(), top())) : std::nullopt;
}

QString KXPercentFormatter::textForValue(int value) const
{
    return QString::number(value) + QLocale().percent();
}

QValidator::State KXPercentFormatter::validate(QString& text, int& cursor) const
{
    QString number = withoutSign(text);
    const State state = QIntValidator::validate(number, cursor);
    const auto value = valueForText(text);
    const bool isComplete = value && textForValue(*value) == text;
    return state == Acceptable && !isComplete ? Intermediate : state;
}

void KXPercentFormatter::fixup(QString& text) const
{
    if (const auto value = valueForText(text))
        text = textForValue(*value);
}
