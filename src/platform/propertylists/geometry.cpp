#include "propertylists/geometry.h"

#include <QLocale>
#include <QRegularExpression>

#include <cmath>

// Shortest text that reads back as the same number, in every language.
static QString textOf(double number)
{
    return QString::number(number, 'f', QLocale::FloatingPointShortest);
}

static QString pairOf(double first, double second)
{
    return QString("{%1, %2}").arg(textOf(first), textOf(second));
}

// What the parentheses of the pattern hold; all zero when anything is unreadable.
static QList<double> numbersIn(const QString& text, const QString& pattern)
{
    const QRegularExpression expression(QRegularExpression::anchoredPattern(pattern));
    const QRegularExpressionMatch match = expression.match(QString(text).remove(' '));
    QList<double> numbers;
    bool isRead = match.hasMatch();
    for (int i = 1; i <= expression.captureCount(); ++i) {
        bool isNumber = false;
        numbers.append(match.captured(i).toDouble(&isNumber));
        isRead = isRead && isNumber && std::isfinite(numbers.back());
    }
    return isRead ? numbers : QList<double>(numbers.size(), 0.0);
}

static constexpr char pairPattern[] = R"(\{([^{},]+),([^{},]+)\})";

QString stringFromPoint(QPointF point) { return pairOf(point.x(), point.y()); }

QString stringFromSize(QSizeF size) { return pairOf(size.width(), size.height()); }

QString stringFromRect(QRectF rect)
{
    return QString("{%1, %2}").arg(stringFromPoint(rect.topLeft()), stringFromSize(rect.size()));
}

QPointF pointFromString(const QString& text)
{
    const QList<double> numbers = numbersIn(text, pairPattern);
    return {numbers[0], numbers[1]};
}

QSizeF sizeFromString(const QString& text)
{
    const QPointF numbers = pointFromString(text);
    return {numbers.x(), numbers.y()};
}

QRectF rectFromString(const QString& text)
{
    const QList<double> numbers = numbersIn(text, QString(R"(\{%1,%1\})").arg(pairPattern));
    return {numbers[0], numbers[1], numbers[2], numbers[3]};
}
