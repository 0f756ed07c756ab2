#include "layers/MaskGradient.h"

static constexpr double leastTransition = 1; // pixel: a hard edge still has no steps

MaskGradient MaskGradient::linear(QPointF point, double halfTransition, double direction)
{
    const double length = std::max(2 * halfTransition, leastTransition);
    MaskGradient gradient;
    gradient.m_toGradient = QTransform::fromTranslate(-point.x(), -point.y())
        * QTransform(std::sin(direction), 0, -std::cos(direction), 0, 0, 0)
        * QTransform::fromScale(1 / length, 1);
    gradient.m_start = 0.5;
    return gradient;
}

MaskGradient MaskGradient::radial(
    QPointF center, double rotation, double innerRadius, double outerRadius, double aspectRatio)
{
    const double length = std::max(outerRadius - innerRadius, leastTransition);
    MaskGradient gradient;
    gradient.m_toGradient = QTransform::fromTranslate(-center.x(), -center.y())
        * QTransform().rotateRadians(rotation)
        * QTransform::fromScale(1 / length, 1 / (length * aspectRatio));
    gradient.m_isRadial = true;
    gradient.m_start = 1 + innerRadius / length;
    gradient.m_slope = -1;
    return gradient;
}

MaskGradient MaskGradient::inverted() const
{
    MaskGradient gradient = *this;
    gradient.m_start = 1 - m_start;
    gradient.m_slope = -m_slope;
    return gradient;
}

VECTORIZED static void measureRow(
    float x, float y, float stepX, float stepY, bool isRadial, int count, float* __restrict to)
{
    for (int i = 0; i < count; ++i) {
        const float across = x + i * stepX, along = y + i * stepY;
        to[i] = isRadial ? std::sqrt(across * across + along * along) : across;
    }
}

VECTORIZED static void fadeRow(
    const float* distances, float start, float slope, int count, quint16* __restrict to)
{
    for (int i = 0; i < count; ++i)
        to[i] = quint16(faded(start + slope * distances[i]) * 65535 + 0.5f);
}

cv::Mat MaskGradient::values(QRect rect) const
{
    cv::Mat values(rect.height(), rect.width(), CV_16UC1);
    std::vector<float> distances(rect.width());
    for (int y = 0; y < rect.height(); ++y) {
        const QPointF first = m_toGradient.map(QPointF(rect.x() + 0.5, rect.y() + y + 0.5));
        measureRow(first.x(), first.y(), m_toGradient.m11(), m_toGradient.m12(), m_isRadial,
            rect.width(), distances.data());
        fadeRow(distances.data(), m_start, m_slope, rect.width(), values.ptr<quint16>(y));
    }
    return values;
}
