/*
 * Keeps a picture as four separate 16-bit planes, three colors and how much is stamped, and lets
 * strokes mix a second picture into them. A stroke gathers the coverage of its dabs and computes
 * touched pixels anew from its start and its source. For display, sampled resamples the colors for
 * a render, while stamps derives a layer that gives the same colors when it lies over the
 * original.
 */
#include "retouch/StampedPicture.h"

#include "light/forRows.h"
#include "pictures/PixelLevels.h"

StampedPicture::StampedPicture(const cv::Mat& pixels)
{
    for (int channel = Red; channel <= Blue; ++channel) {
        cv::Mat plane;
        cv::extractChannel(pixels, plane, channel);
        m_planes[channel] = MaskPixels::fromPlane(plane);
    }
    // size() asks the red plane, so this has to come after the loop.
    m_planes[Stamped] = MaskPixels(size(), 0);
}

Tile StampedPicture::sampled(QRect rect, const QTransform& toPicture) const
{
    // The most reduced pixels that still hold all detail of the result.
    const double step = std::min(toPicture.m11(), toPicture.m22());
    // The axis with the finer step decides, so that neither loses detail. A step of 3 gives level
    // 1 and leaves 1.5 pixels of that level per result pixel; a step below 1 stays at level 0. The
    // factor 1.01 lets a step of 3.98 count as 4 and use level 2.
    const int level = std::clamp(std::ilogb(step * 1.01), 0, 8);
    const QTransform toLevel
        = toPicture * QTransform::fromScale(std::ldexp(1, -level), std::ldexp(1, -level));
    constexpr int reach = 6; // of the sharpest kernel
    // Counted in pixels of the chosen level, with a margin for the kernel. The transform below is
    // moved by the same origin, so that it fits the cut-out.
    const QRect needed
        = toLevel.mapRect(QRectF(rect)).toAlignedRect().adjusted(-reach, -reach, reach, reach);

    cv::Mat pixels;
    cv::merge(
        std::vector{m_planes[Red].readReduced(needed, level),
            m_planes[Green].readReduced(needed, level), m_planes[Blue].readReduced(needed, level)},
        pixels);
    Tile tile(rect);
    PixelLevels(pixels, needed.size())
        .sampleStraight(tile, toLevel * QTransform::fromTranslate(-needed.x(), -needed.y()),
            PixelLevels::Sharp);
    return tile;
}

// The color that needs to lie over the original to show the result.
static VECTORIZED void writeColors(const quint16* original, const quint16* result,
    const quint16* stamped, int count, quint16* __restrict to)
{
    for (int x = 0; x < count; ++x) {
        // Solves below * (1 - share) + color * share = result: from 20000 to 30000 at share 0.5
        // takes 40000. The lower bound prevents a division by zero and lies below 1 / 65535, the
        // smallest share that is not zero.
        const float below = original[x], share = std::max(stamped[x] * (1 / 65535.f), 1e-5f);
        to[4 * x] = quint16(int(clamped(below + (result[x] - below) / share, 0, 65535) + 0.5f));
    }
}

cv::Mat StampedPicture::stamps(const StampedPicture& original) const
{
    cv::Mat stamps(size().height(), size().width(), CV_16UC4);
    forRows(stamps.rows, [&](int begin, int end) {
        const QRect rows(0, begin, stamps.cols, end - begin);
        const cv::Mat stamped = m_planes[Stamped].read(rows);
        for (int channel = Red; channel <= Blue; ++channel) {
            const cv::Mat below = original.m_planes[channel].read(rows);
            const cv::Mat result = m_planes[channel].read(rows);
            for (int y = 0; y < rows.height(); ++y)
                writeColors(below.ptr<quint16>(y), result.ptr<quint16>(y), stamped.ptr<quint16>(y),
                    stamps.cols, stamps.ptr<quint16>(begin + y) + channel);
        }
        // The plane numbers are also the channel numbers here, so Stamped ends up as alpha, the
        // fourth one.
        cv::Mat target = stamps.rowRange(begin, end);
        cv::insertChannel(stamped, target, Stamped);
    });
    return stamps;
}

StampedPicture StampedPicture::asStamp() const
{
    StampedPicture stamp = *this;
    stamp.m_planes[Stamped] = MaskPixels(size(), 1);
    return stamp;
}

// ---- strokes

StampStroke::StampStroke(const StampedPicture& start, const StampedPicture& source, QPoint offset)
    : m_start(start)
    , m_source(source)
    , m_offset(offset)
    , m_coverage(start.size(), 0)
    , m_brush(m_coverage, 1)
{
}

// pixels must not overlap the inputs, as __restrict promises.
static VECTORIZED void mixRow(const quint16* start, const quint16* source, const quint16* coverage,
    int count, quint16* __restrict pixels)
{
    for (int x = 0; x < count; ++x)
        pixels[x] = quint16(int(mix(start[x], source[x], coverage[x] * (1 / 65535.f)) + 0.5f));
}

QRect StampStroke::add(const Dab& dab, StampedPicture& picture)
{
    const QRect all(QPoint(), picture.size());
    // Leaves only pixels whose source lies inside the picture. With a width of 100 and an offset
    // of 30 to the right, x ends at 69, which reads 99.
    const QRect touched = m_brush.add(dab, m_coverage) & all.translated(-m_offset);
    if (touched.isEmpty())
        return {};
    // The stamped plane is mixed like the colors: a source from asStamp raises it, one without
    // stamps lowers it. Mixing from m_start, not from the present picture, keeps overlapping dabs
    // from being laid on twice.
    tbb::parallel_for(0, 4, [&](int plane) {
        picture.m_planes[plane].change(touched, [&](QPoint origin, cv::Mat& part) {
            const QRect rect(origin, QSize(part.cols, part.rows));
            const cv::Mat start = m_start.m_planes[plane].read(rect);
            const cv::Mat source = m_source.m_planes[plane].read(rect.translated(m_offset));
            const cv::Mat coverage = m_coverage.read(rect);
            for (int y = 0; y < part.rows; ++y)
                mixRow(start.ptr<quint16>(y), source.ptr<quint16>(y), coverage.ptr<quint16>(y),
                    part.cols, part.ptr<quint16>(y));
        });
    });
    return touched;
}
