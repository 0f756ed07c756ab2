/*
 * Paints one stroke of a brush into a mask. dabAtRelativePoint turns a relative point into a dab
 * in pixels, and each call of add covers the way from the last dab to the new one. The stroke
 * keeps the mask as it was at the start and, for each pixel, the strongest coverage so far; the
 * pixels are always mixed anew from these two. So dabs that overlap within a stroke don't add up.
 */
#include "layers/BrushStroke.h"

#include "layers/MaskGradient.h"

std::optional<Dab> dabAtRelativePoint(
    QPointF point, double relativeRadius, double opacity, double softness, QSize picture)
{
    // One sum tests all five: a NaN or an infinity in any of them makes it not finite.
    if (!std::isfinite(point.x() + point.y() + relativeRadius + opacity + softness)
        || relativeRadius <= 0)
        return {};

    // Far outside nothing can be seen any more, and pixels have to stay countable.
    const auto nearby = [](double x) { return std::clamp(x, -10., 10.); };
    // Relative points count from the bottom, pixels from the top: in a picture of 400 x 200, the
    // point 0.25, 0.25 lies at 100, 150. A radius of 0.1 is 20 pixels, by the shorter side.
    return Dab{{nearby(point.x()) * picture.width(), (1 - nearby(point.y())) * picture.height()},
        nearby(relativeRadius) * std::min(picture.width(), picture.height()),
        std::clamp(opacity / 100, 0., 1.), std::clamp(softness / 100, 0., 1.)};
}

BrushStroke::BrushStroke(MaskPixels start, double towards)
    : m_start(std::move(start))
    , m_towards(cv::saturate_cast<quint16>(towards * 65535))
    // The system gives zeros without touching them, so a short stroke on a large mask needs little.
    , m_coverageMemory(static_cast<quint16*>(std::calloc(
                           size_t(m_start.size().width()) * m_start.size().height(), 2)),
          &std::free)
    , m_coverage(m_start.size().height(), m_start.size().width(), CV_16UC1, m_coverageMemory.get())
{
}

namespace {
// The way of the brush from one dab to the next.
struct Segment {
    float x, y, toX, toY; // start and way
    // Worked out once, so that the loop over the pixels needs no division for it.
    float perLength; // 1 / squared length
    float radius, moreRadius, opacity, moreOpacity, softness;
};
}

static Segment segment(const Dab& from, const Dab& to)
{
    const QPointF way = to.center - from.center;
    // The first dab has no way, and the lower limit avoids a division by zero: the product with
    // the way stays 0, which leaves a plain circle.
    return {float(from.center.x()), float(from.center.y()), float(way.x()), float(way.y()),
        float(1 / std::max(QPointF::dotProduct(way, way), 1e-6)), float(from.radius),
        float(to.radius - from.radius), float(from.opacity), float(to.opacity - from.opacity),
        float(to.softness)};
}

VECTORIZED static void coverRow(
    const Segment& s, float left, float top, int count, quint16* __restrict coverage)
{
    const float y = top - s.y;
    for (int i = 0; i < count; ++i) {
        const float x = left + i - s.x;
        // How far along the way the nearest point lies, from 0 to 1. Held at the ends, it makes
        // them round.
        const float passed = clamped((x * s.toX + y * s.toY) * s.perLength);
        const float dx = x - passed * s.toX, dy = y - passed * s.toY;
        const float radius = s.radius + passed * s.moreRadius;
        // A hard edge fades over the pixel that it runs through.
        const float fade = std::max(radius * s.softness, 1.f);
        // With a radius of 10 and softness 0, the share falls from 1 at a distance of 9.5 to 0 at
        // 10.5. With softness 0.5 it falls between 5 and 10.
        const float edge = radius + 0.5f * clamped(1 - radius * s.softness);
        const float share = faded((edge - std::sqrt(dx * dx + dy * dy)) / fade);
        const float value = share * (s.opacity + passed * s.moreOpacity) * 65535 + 0.5f;
        // The maximum, not the sum: going twice over a pixel at half opacity leaves it at half.
        coverage[i] = std::max(coverage[i], quint16(value));
    }
}

VECTORIZED static void paintRow(const quint16* start, const quint16* coverage, float towards,
    int count, quint16* __restrict pixels)
{
    for (int i = 0; i < count; ++i)
        pixels[i] = quint16(mix(start[i], towards, coverage[i] * (1 / 65535.f)) + 0.5f);
}

static QRect around(const Dab& dab)
{
    // One pixel more than the radius, for the half pixel by which a hard edge reaches beyond it.
    const double reach = dab.radius + 1;
    return QRectF(dab.center.x() - reach, dab.center.y() - reach, 2 * reach, 2 * reach)
        .toAlignedRect();
}

QRect BrushStroke::add(const Dab& dab, MaskPixels& pixels)
{
    const Dab from = m_last.value_or(dab);
    // Kept even if nothing is touched, so that a stroke that leaves the mask and comes back goes
    // on from where it really was.
    m_last = dab;
    // The rectangle around both ends also holds the way between them.
    const QRect touched = (around(from) | around(dab)) & pixels.rect();
    if (touched.isEmpty())
        return {};

    const Segment way = segment(from, dab);
    pixels.change(touched, [&](QPoint origin, cv::Mat& part) {
        const cv::Mat start = m_start.read({origin, QSize(part.cols, part.rows)});
        for (int y = 0; y < part.rows; ++y) {
            // Coverage is laid out like the whole mask, the part only from its origin on, hence
            // the offset. The pixels must have the size that the mask had at the start.
            auto* coverage = m_coverage.ptr<quint16>(origin.y() + y) + origin.x();
            coverRow(way, origin.x() + 0.5f, origin.y() + y + 0.5f, part.cols, coverage);
            paintRow(start.ptr<quint16>(y), coverage, m_towards, part.cols, part.ptr<quint16>(y));
        }
    });
    return touched;
}
