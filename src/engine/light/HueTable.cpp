#include "light/HueTable.h"

static bool isWithin(float number, float least, float most)
{
    return number >= least && number <= most; // false for what is no number
}

HueTable::HueTable(
    const std::vector<float>& divisions, const std::vector<float>& numbers, bool hasEncodedValues)
    : m_hasEncodedValues(hasEncodedValues)
{
    if (divisions.size() < 2 || !isWithin(divisions[0], 1, 720) || !isWithin(divisions[1], 1, 256)
        || (divisions.size() > 2 && !isWithin(divisions[2], 1, 256)))
        return;
    m_hues = int(divisions[0]);
    m_saturations = int(divisions[1]);
    m_values = divisions.size() > 2 ? int(divisions[2]) : 1;
    if (numbers.size() != size_t(m_hues) * m_saturations * m_values * 3)
        return;
    for (size_t i = 0; i < numbers.size(); i += 3) {
        m_shifts.push_back(isWithin(numbers[i], -360, 360) ? numbers[i] / 60 : 0);
        m_saturationFactors.push_back(isWithin(numbers[i + 1], 0, 100) ? numbers[i + 1] : 1);
        m_valueFactors.push_back(isWithin(numbers[i + 2], 0, 100) ? numbers[i + 2] : 1);
    }
}

HueTable HueTable::mixedWith(const HueTable& other, float share) const
{
    HueTable mixed = *this;
    if (other.m_hues != m_hues || other.m_saturations != m_saturations
        || other.m_shifts.size() != m_shifts.size())
        return mixed;
    for (size_t i = 0; i < m_shifts.size(); ++i) {
        mixed.m_shifts[i] = mix(m_shifts[i], other.m_shifts[i], share);
        mixed.m_saturationFactors[i]
            = mix(m_saturationFactors[i], other.m_saturationFactors[i], share);
        mixed.m_valueFactors[i] = mix(m_valueFactors[i], other.m_valueFactors[i], share);
    }
    return mixed;
}

// A place in the grid and how far it is to the next one, for each of the three.
struct Shape {
    int hues, saturations, values;
};

template <bool dependsOnValue>
[[gnu::always_inline]] inline HueColor changed(HueColor color, float level, Shape shape,
    const float* shifts, const float* saturationFactors, const float* valueFactors)
{
    const float hueAt = color.hue * float(shape.hues) * (1 / 6.f);
    const float saturationAt = clamped(color.saturation) * float(shape.saturations - 1);
    const float valueAt = clamped(level) * float(shape.values - 1);
    const int hue = std::min(int(hueAt), shape.hues - 1);
    const int saturation = std::min(int(saturationAt), std::max(shape.saturations - 2, 0));
    const int value = std::min(int(valueAt), std::max(shape.values - 2, 0));
    const int plane = shape.hues * shape.saturations;
    const int nextHue = hue + 1 < shape.hues ? hue + 1 : 0;
    const int nextSaturation = shape.saturations > 1 ? 1 : 0;
    const int here = value * plane + hue * shape.saturations + saturation;
    const int there = value * plane + nextHue * shape.saturations + saturation;
    const float h = hueAt - float(hue), s = saturationAt - float(saturation),
                v = valueAt - float(value);

    const auto between = [=](const float* numbers) {
        const auto inPlane = [=](int offset) {
            const float* from = numbers + offset;
            return mix(mix(from[here], from[here + nextSaturation], s),
                mix(from[there], from[there + nextSaturation], s), h);
        };
        return dependsOnValue ? mix(inPlane(0), inPlane(plane), v) : inPlane(0);
    };
    const float turned = color.hue + between(shifts);
    return {turned - 6 * std::floor(turned * (1 / 6.f)),
        std::min(color.saturation * between(saturationFactors), 1.f),
        color.value * between(valueFactors)};
}

VECTORIZED static void changeAll(Tile& tile, bool hasEncodedValues, Shape shape,
    const float* shifts, const float* saturationFactors, const float* valueFactors)
{
    const auto change = [=](auto dependsOnValue, Color c, float level) {
        const HueColor found = changed<dependsOnValue>(
            {c.r, c.g, c.b}, level, shape, shifts, saturationFactors, valueFactors);
        return Color{found.hue, found.saturation, found.value};
    };
    constexpr std::true_type dependsOnValue;
    if (shape.values == 1)
        forEachPixel(tile, [=](Color c) { return change(std::false_type(), c, 0); });
    else if (hasEncodedValues)
        forEachPixel(tile, [=](Color c) { return change(dependsOnValue, c, encoded(c.b)); });
    else
        forEachPixel(tile, [=](Color c) { return change(dependsOnValue, c, c.b); });
}

void HueTable::apply(Tile& hueColors) const
{
    if (!isEmpty())
        changeAll(hueColors, m_hasEncodedValues, {m_hues, m_saturations, m_values}, m_shifts.data(),
            m_saturationFactors.data(), m_valueFactors.data());
}
