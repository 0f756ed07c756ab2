#include "merging/PictureParts.h"

#include "light/fast.h"
#include "merging/MovedFrame.h"

#include <opencv2/imgproc.hpp>

#include <tbb/parallel_for.h>

constexpr int side = 48; // of a part
constexpr int most = 22; // parts along the longer side of the picture

// Of a shift in one direction, in pixels: beyond the first it is of no use, and the second is what
// lenses and file formats do to any.
constexpr double largestVariance = 0.5 * 0.5, smallestVariance = 0.05 * 0.05;

static VECTORIZED void findBrightness(const Tile& colors, int y, float* __restrict out)
{
    const float *r = colors.row(0, y), *g = colors.row(1, y), *b = colors.row(2, y);
    for (int x = 0; x < colors.width(); ++x)
        out[x] = (r[x] + 2 * g[x] + b[x]) / 4;
}

static void see(const Tile& tile, const LightCurve& tones, SeenLight& seen)
{
    Tile shown(QRect(0, 0, tile.width(), 1));
    for (int y = 0; y < tile.height(); ++y) {
        for (int channel = 0; channel < 3; ++channel)
            tones.findLight(tile.row(channel, y), shown.row(channel, 0), tile.width());
        findBrightness(shown, 0, seen.light.ptr<float>(y));
        findBrightness(tile, y, seen.isSeen.ptr<float>(y));
    }
    cv::threshold(seen.isSeen, seen.isSeen, 0.025, 1, cv::THRESH_BINARY);
}

SeenLight seenLight(const Tile& tile, const LightCurve& tones)
{
    const cv::Size size(tile.width(), tile.height());
    SeenLight seen{cv::Mat(size, CV_32F), cv::Mat(size, CV_32F)};
    see(tile, tones, seen);
    return seen;
}

// Beside the frame there is only its repeated edge.
static void forgetOutside(cv::Mat& isSeen, QPoint corner, const QTransform& toFrame, QSize frame)
{
    const QRectF inside({}, frame);
    if (inside.contains(toFrame.mapRect(QRectF(corner, QSize(side, side)))))
        return;
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x)
            if (!inside.contains(toFrame.map(QPointF(corner) + QPointF(x + 0.5, y + 0.5))))
                isSeen.at<float>(y, x) = 0;
}

static void readPart(QPoint corner, const cv::Mat& pixels, const QTransform& toFrame,
    const LightCurve& tones, SeenLight& part)
{
    Tile tile(QRect(corner, QSize(side, side)));
    readMoved(pixels, {toFrame, toFrame, toFrame}, tile);
    see(tile, tones, part);
    // The part ends at its border, though others follow in memory.
    constexpr int isolated = cv::BORDER_ISOLATED;
    cv::GaussianBlur(part.light, part.light, {3, 3}, 0, 0, cv::BORDER_DEFAULT | isolated);
    forgetOutside(part.isSeen, corner, toFrame, {pixels.cols, pixels.rows});
    cv::erode(part.isSeen, part.isSeen, {}, {-1, -1}, 2, cv::BORDER_CONSTANT | isolated);
}

PictureParts::PictureParts(const cv::Mat& pixels, const LightCurve& tones)
{
    const int step = std::max(side / 2, std::max(pixels.cols, pixels.rows) / most);
    const int columns = std::max(pixels.cols / step, 1), rows = std::max(pixels.rows / step, 1);
    const int count = columns * rows;
    m_corners.resize(count);
    m_parts.resize(count);
    // In one piece, since memory that is new in many places takes longer than the work.
    const SeenLight all{cv::Mat(count * side, side, CV_32F), cv::Mat(count * side, side, CV_32F)};
    tbb::parallel_for(0, count, [&](int i) {
        const auto cornerOf = [](int part, int parts, int length) {
            const int corner = length * (2 * part + 1) / (2 * parts) - side / 2;
            return std::clamp(corner, 0, std::max(length - side, 0));
        };
        m_corners[i] = QPoint(
            cornerOf(i % columns, columns, pixels.cols), cornerOf(i / columns, rows, pixels.rows));
        const cv::Range own(i * side, (i + 1) * side);
        m_parts[i] = {all.light.rowRange(own), all.isSeen.rowRange(own)};
        readPart(m_corners[i], pixels, {}, tones, m_parts[i]);
    });
}

// Six sums over a part, for each column by itself, which makes them vector instructions.
struct PartSums {
    std::array<std::array<float, side>, 6> columns{};

    double operator[](int i) const
    {
        return std::accumulate(columns[i].begin(), columns[i].end(), 0.0);
    }
};

static VECTORIZED void addLight(const float* a, const float* b, const float* isSeen, PartSums& sums)
{
    for (int x = 0; x < side; ++x) {
        sums.columns[0][x] += isSeen[x];
        sums.columns[1][x] += isSeen[x] * a[x];
        sums.columns[2][x] += isSeen[x] * b[x];
        sums.columns[3][x] += isSeen[x] * a[x] * a[x];
        sums.columns[4][x] += isSeen[x] * b[x] * b[x];
        sums.columns[5][x] += isSeen[x] * a[x] * b[x];
    }
}

// Exposures differ in brightness and contrast: b times gain plus offset is compared with a.
// Noise has slopes too, but not the same ones in both: only what these have in common counts.
static VECTORIZED void addSlopes(const std::array<const float*, 3>& a,
    const std::array<const float*, 3>& b, const float* isSeen, float gain, float offset,
    PartSums& sums)
{
    for (int x = 1; x < side - 1; ++x) {
        const float ax = (a[1][x + 1] - a[1][x - 1]) / 2, ay = (a[2][x] - a[0][x]) / 2;
        const float bx = (b[1][x + 1] - b[1][x - 1]) * gain / 2;
        const float by = (b[2][x] - b[0][x]) * gain / 2;
        const float rest = isSeen[x] * (a[1][x] - b[1][x] * gain - offset);
        sums.columns[0][x] += isSeen[x] * ax * bx;
        sums.columns[1][x] += isSeen[x] * (ax * by + ay * bx) / 2;
        sums.columns[2][x] += isSeen[x] * ay * by;
        sums.columns[3][x] += rest * (ax + bx) / 2;
        sums.columns[4][x] += rest * (ay + by) / 2;
        sums.columns[5][x] += rest * rest;
    }
}

struct Difference {
    cv::Vec2d way; // pixels
    cv::Matx22d certainty;
    double common = 0, contrast = 0; // covariance, and what it would be for equal parts
};

static std::array<const float*, 3> rowsAround(const cv::Mat& plane, int y)
{
    return {plane.ptr<float>(y - 1), plane.ptr<float>(y), plane.ptr<float>(y + 1)};
}

// One step towards the place where both are alike.
static std::optional<Difference> difference(
    const cv::Mat& a, const cv::Mat& b, const cv::Mat& isSeen)
{
    PartSums light;
    for (int y = 0; y < side; ++y)
        addLight(a.ptr<float>(y), b.ptr<float>(y), isSeen.ptr<float>(y), light);
    const double count = light[0];
    if (count < side * side / 4)
        return {};
    const double meanA = light[1] / count, meanB = light[2] / count;
    const double varianceA = light[3] / count - meanA * meanA;
    const double varianceB = light[4] / count - meanB * meanB;
    if (std::min(varianceA, varianceB) < 1e-7)
        return {};
    Difference found;
    found.common = light[5] / count - meanA * meanB;
    found.contrast = std::sqrt(varianceA * varianceB);

    const double gain = std::sqrt(varianceA / varianceB);
    PartSums slopes;
    for (int y = 1; y < side - 1; ++y)
        addSlopes(rowsAround(a, y), rowsAround(b, y), isSeen.ptr<float>(y), float(gain),
            float(meanA - meanB * gain), slopes);
    const cv::Vec2d sides(slopes[3], slopes[4]);
    cv::Vec2d strengths;
    cv::Matx22d directions;
    cv::eigen(cv::Matx22d(slopes[0], slopes[1], slopes[1], slopes[2]), strengths, directions);
    for (int i = 0; i < 2; ++i) {
        const cv::Vec2d direction(directions(i, 0), directions(i, 1));
        const double variance = slopes[5] / count / strengths[i];
        if (strengths[i] <= 0 || variance > largestVariance)
            continue;
        found.way += direction * (direction.dot(sides) / strengths[i]);
        found.certainty += direction * direction.t() * (1 / (variance + smallestVariance));
    }
    return found;
}

PictureParts::Comparison PictureParts::compare(
    const cv::Mat& pixels, const QTransform& toFrame, const LightCurve& tones) const
{
    std::vector<std::optional<Difference>> differences(m_parts.size());
    tbb::parallel_for(size_t(0), m_parts.size(), [&](size_t i) {
        SeenLight part{cv::Mat(side, side, CV_32F), cv::Mat(side, side, CV_32F)};
        readPart(m_corners[i], pixels, toFrame, tones, part);
        differences[i]
            = difference(m_parts[i].light, part.light, part.isSeen.mul(m_parts[i].isSeen));
    });

    Comparison comparison;
    double common = 0, contrast = 1e-9;
    for (size_t i = 0; i < m_parts.size(); ++i) {
        if (!differences[i])
            continue;
        common += differences[i]->common;
        contrast += differences[i]->contrast;
        const QPointF from = QPointF(m_corners[i]) + QPointF(side / 2., side / 2.);
        const QPointF to = toFrame.map(from);
        if (cv::trace(differences[i]->certainty) > 0)
            comparison.matches.push_back({{from.x(), from.y()},
                cv::Vec2d(to.x(), to.y()) + differences[i]->way, differences[i]->certainty});
    }
    comparison.likeness = common / contrast;
    return comparison;
}
