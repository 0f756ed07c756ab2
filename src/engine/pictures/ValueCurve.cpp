#include "pictures/ValueCurve.h"

std::optional<TableCurve> TableCurve::fromFunction(const std::function<float(float)>& light)
{
    TableCurve curve;
    float highest = 0;
    for (int step = 0; step <= steps; ++step) {
        const float root = std::sqrt(clamped(light(float(step) / steps)));
        highest = std::isfinite(root) ? std::max(highest, root) : highest;
        curve.m_roots[step] = highest;
    }
    curve.m_roots[steps + 1] = highest;
    if (highest - curve.m_roots[0] < 0.5f)
        return {};

    int below = 0;
    for (int step = 0; step <= steps; ++step) {
        const float root = float(step) / steps;
        while (below < steps && curve.m_roots[below + 1] < root)
            ++below;
        const float rise = curve.m_roots[below + 1] - curve.m_roots[below];
        const float share = rise > 0 ? clamped((root - curve.m_roots[below]) / rise) : 0;
        curve.m_values[step] = std::min((below + share) / steps, 1.f);
    }
    curve.m_values[steps + 1] = curve.m_values[steps];
    return curve;
}
