#include "effects/Band.h"

#include "crop/upright.h"

#include <numbers>

std::vector<ParameterKind> Band::withPlaces(std::vector<ParameterKind> parameters)
{
    parameters.push_back(place("Rotation", -180, 180, 0));
    parameters.push_back(place("HorizontalShift", 0, 100, 50));
    parameters.push_back(place("VerticalShift", 0, 100, 50));
    parameters.push_back(place("Blend", 0, 200, 25));
    return parameters;
}

Band::Band(const EffectValues& values, const Place& place)
{
    const QSizeF stored = place.croppedSize;
    const QTransform turn = uprightFromStored(place.orientation);
    const QSizeF upright = turn.mapRect(QRectF(QPointF(), stored)).size();

    const double angle = values["Rotation"] * std::numbers::pi / 180;
    const double lineWidth = std::max(1., values["Blend"] / 100 * upright.height());
    const double across = -std::sin(angle) / lineWidth, down = std::cos(angle) / lineWidth;
    const double x = (values["HorizontalShift"] / 100 - 0.5) * upright.width();
    const double y = (values["VerticalShift"] / 100 - 0.5) * upright.height();

    const double storedAcross = across * turn.m11() + down * turn.m12();
    const double storedDown = across * turn.m21() + down * turn.m22();
    m_across = storedAcross;
    m_down = storedDown;
    m_start = -across * x - down * y - storedAcross * stored.width() / 2
        - storedDown * stored.height() / 2;
}
