#include "effects/Band.h"

#include <QtMath>

std::vector<ParameterKind> Band::withPlaces(std::vector<ParameterKind> parameters)
{
    parameters.push_back(place("Rotation", -180, 180, 0));
    parameters.push_back(place("HorizontalShift", 0, 100, 50));
    parameters.push_back(place("VerticalShift", 0, 100, 50));
    parameters.push_back(place("Blend", 0, 200, 25));
    return parameters;
}

Band::Band(const EffectValues& values, const Place& seen)
{
    const double width = seen.croppedSize.width(), height = seen.croppedSize.height();
    const double angle = qDegreesToRadians(values["Rotation"]);
    const double lineWidth = std::max(1., values["Blend"] / 100 * height);
    const double across = -std::sin(angle) / lineWidth, down = std::cos(angle) / lineWidth;
    m_across = across;
    m_down = down;
    m_start = -across * values["HorizontalShift"] / 100 * width
        - down * values["VerticalShift"] / 100 * height;
}

// Along the line there is always a place for its middle, as long as some of it is in the picture.
static QPointF middleIn(QSizeF picture, QPointF middle, QPointF acrossLine)
{
    if (QRectF(QPointF(), picture).contains(middle))
        return middle;
    const QPointF center(picture.width() / 2, picture.height() / 2);
    return center + acrossLine * QPointF::dotProduct(middle - center, acrossLine);
}

QMap<QString, double> Band::keepPlace(
    const EffectValues& values, const Place& before, const Place& after)
{
    if (after.isTurnOf(before))
        return {}; // the sky is at the top, also of a photograph that lay on its side
    const Place from = before.seen(), to = after.seen();
    const QSizeF old = from.croppedSize, size = to.croppedSize;
    const QTransform move = from.toCroppedOf(to);
    const double angle = qDegreesToRadians(values["Rotation"]);
    const QPointF place(values["HorizontalShift"] / 100 * old.width(),
        values["VerticalShift"] / 100 * old.height());
    const QPointF down
        = move.map(place + QPointF(-std::sin(angle), std::cos(angle))) - move.map(place);
    const QPointF middle = middleIn(size, move.map(place), down);
    return {{"Rotation", qRadiansToDegrees(std::atan2(-down.x(), down.y()))},
        {"HorizontalShift", 100 * middle.x() / size.width()},
        {"VerticalShift", 100 * middle.y() / size.height()},
        {"Blend", values["Blend"] * old.height() / size.height()}};
}
