#include "resources/colors.h"

#include <QRegularExpression>

QColor kxColorWithHEXString(const QString& text)
{
    static const QRegularExpression form("^#?([0-9A-Fa-f]{6})\\z");
    const QRegularExpressionMatch match = form.match(text);
    return match.hasMatch() ? QColor('#' + match.captured(1)) : QColor();
}

QColor kxColorWithRed(int red, int green, int blue, double alpha)
{
    QColor color(red, green, blue);
    color.setAlphaF(float(alpha));
    return color;
}
