#include "effects/KXToneCurve.h"

#include "propertylists/KXPropertyList.h"
#include "propertylists/geometry.h"

#include <algorithm>
#include <cmath>

static const QList<QPointF> straightLine{{0, 0}, {1, 1}};

// Beyond 0 to 1 the axis would bend backwards. What is no number counts as 0.
static double level(double number) { return number > 0 ? std::min(number, 1.0) : 0; }

// To the last bit: Qt calls points equal that are merely close.
static bool areEqual(const QList<QPointF>& a, const QList<QPointF>& b)
{
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
        [](QPointF p, QPointF q) { return p.x() == q.x() && p.y() == q.y(); });
}

static std::vector<double> secondDerivatives(const std::vector<QPointF>& knots)
{
    // A natural spline: 0 at both ends. Each row couples a knot with its neighbors.
    const size_t count = knots.size();
    std::vector<double> middle(count, 1), next(count), right(count);
    for (size_t i = 1; i + 1 < count; ++i) {
        const QPointF before = knots[i] - knots[i - 1], after = knots[i + 1] - knots[i];
        const double share = before.x() / 6 / middle[i - 1];
        middle[i] = (before.x() + after.x()) / 3 - share * next[i - 1];
        next[i] = after.x() / 6;
        right[i] = after.y() / after.x() - before.y() / before.x() - share * right[i - 1];
    }
    std::vector<double> derivatives(count);
    for (size_t i = count - 1; i-- > 1;)
        derivatives[i] = (right[i] - next[i] * derivatives[i + 1]) / middle[i];
    return derivatives;
}

// Levels at the positions 0 to count + 1. Knots are sorted, in units of positions.
static std::vector<double> splineCurve(const std::vector<QPointF>& knots, qint64 count)
{
    const std::vector<double> derivatives = secondDerivatives(knots);
    std::vector<double> levels(count + 2, knots.back().y() / count);
    std::fill_n(levels.begin(), qint64(knots.front().x()), knots.front().y() / count);
    for (size_t k = 0; k + 1 < knots.size(); ++k) {
        const double width = knots[k + 1].x() - knots[k].x();
        for (qint64 i = knots[k].x(); i < qint64(knots[k + 1].x()); ++i) {
            const double b = (i - knots[k].x()) / width, a = 1 - b;
            const double bend
                = (a * a * a - a) * derivatives[k] + (b * b * b - b) * derivatives[k + 1];
            const double y = a * knots[k].y() + b * knots[k + 1].y() + bend * width * width / 6;
            levels[i] = std::clamp(y, 0.0, double(count)) / count;
        }
    }
    return levels;
}

KXToneCurve KXToneCurve::curveWithPoints(QList<QPointF> points, double power)
{
    return {std::move(points), power};
}

KXToneCurve KXToneCurve::curveWithOptionalData(const QVariant& data, DataType type)
{
    const QVariantList numbers = type == DataType::ToneCurve ? data.toList() : QVariantList();
    if (numbers.size() % 2 == 0)
        return curveWithPoints(straightLine, 0.5);
    QList<QPointF> points;
    for (qsizetype i = 1; i < numbers.size(); i += 2)
        points.append({level(numbers[i].toFloat()), level(numbers[i + 1].toFloat())});
    return curveWithPoints(points.size() < 2 ? straightLine : points, level(numbers[0].toFloat()));
}

QVariant KXToneCurve::optionalData() const
{
    if (areEqual(controlPoints, straightLine) && power == 0.5)
        return {};
    QVariantList numbers{power};
    for (const QPointF& point : controlPoints)
        numbers << point.x() << point.y();
    return numbers;
}

static QPointF archivedPoint(const QVariant& point)
{
    const QVariant text = point.canConvert<KXArchivedObject>()
        ? point.value<KXArchivedObject>().values["NS.pointval"]
        : point;
    const QPointF read = pointFromString(text.toString());
    return {level(read.x()), level(read.y())};
}

KXToneCurve KXToneCurve::initWithCoder(const QVariantMap& coder)
{
    KXToneCurve curve;
    for (const QVariant& point : coder["controlPoints"].toList())
        curve.controlPoints.append(archivedPoint(point));
    curve.power = level(coder["power"].toDouble());
    curve.isEdited = coder["isEdited"].toBool();
    return curve;
}

QVariantMap KXToneCurve::encodeWithCoder() const
{
    QVariantList points;
    for (const QPointF& point : controlPoints)
        points.append(stringFromPoint(point));
    return {{"isEdited", isEdited}, {"controlPoints", points}, {"power", power}};
}

KXToneCurveTable KXToneCurve::tableWithNumberOfElements(qint64 count) const
{
    if (controlPoints.size() < 2)
        return {{}, count};
    const double exponent = 1 / KXToneCurvePowerFunction(level(power));
    std::vector<QPointF> knots;
    for (const QPointF& point : controlPoints)
        knots.push_back(QPointF(std::pow(level(point.x()), exponent), level(point.y())) * count);
    std::sort(knots.begin(), knots.end(), [](QPointF a, QPointF b) { return a.x() < b.x(); });
    const auto haveSameInput = [](QPointF a, QPointF b) { return b.x() - a.x() < 1e-9; };
    knots.erase(std::unique(knots.begin(), knots.end(), haveSameInput), knots.end());

    const std::vector<double> spline = splineCurve(knots, count);
    KXToneCurveTable table{std::vector<double>(count + 1), count};
    for (qint64 i = 0; i <= count; ++i)
        table.elements[i]
            = spline[std::lround(std::pow(float(double(i) / count), float(exponent)) * count)];
    return table;
}

bool KXToneCurve::isIdentical() const { return !isEdited && !optionalData().isValid(); }

bool KXToneCurve::operator==(const KXToneCurve& other) const
{
    return power == other.power && areEqual(controlPoints, other.controlPoints);
}

quint64 KXToneCurve::hash() const
{
    const auto bits = [](double number) { return quint64(qint64(number * 100000)); };
    quint64 all = bits(power);
    for (const QPointF& point : controlPoints)
        all ^= bits(point.x()) ^ bits(point.y());
    return all;
}

double KXToneCurvePowerFunction(double power)
{
    return 1 - (power - 0.5) * (power > 0.5 ? 1.5 : 5);
}
