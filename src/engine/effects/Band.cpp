#include "effects/Band.h"

#include <numbers>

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
    const double angle = values["Rotation"] * std::numbers::pi / 180;
    const double lineWidth = std::max(1., values["Blend"] / 100 * height);
    const double across = -std::sin(angle) / lineWidth, down = std::cos(angle) / lineWidth;
    m_across = across;
    m_down = down;
    m_start = -across * values["HorizontalShift"] / 100 * width
        - down * values["VerticalShift"] / 100 * height;
}
