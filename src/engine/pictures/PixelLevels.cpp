#include "pictures/PixelLevels.h"

#include "pictures/Warp.h"
#include "pictures/readTile.h"

#include <opencv2/imgproc.hpp>

#include <tbb/parallel_for.h>

static constexpr int smallestSide = 16;

// ---- levels

template <int channels, class From, class To>
static VECTORIZED void halveRow(
    const From* above, const From* below, To* half, int count, float factor)
{
    for (int x = 0; x < count; ++x)
        for (int c = 0; c < channels; ++c) {
            const int left = 2 * x * channels + c, right = left + channels;
            const float sum = float(above[left]) + above[right] + below[left] + below[right];
            if constexpr (std::is_integral_v<To>)
                half[x * channels + c] = To(int(sum * factor + 0.5f));
            else
                half[x * channels + c] = sum * factor;
        }
}

template <class From, class To> static cv::Mat halved(const cv::Mat& pixels, float factor)
{
    cv::Mat half(std::max(pixels.rows / 2, 1), std::max(pixels.cols / 2, 1),
        CV_MAKETYPE(cv::DataType<To>::depth, pixels.channels()));
    const auto halve = pixels.channels() == 4 ? halveRow<4, From, To> : halveRow<3, From, To>;
    tbb::parallel_for(tbb::blocked_range<int>(0, half.rows, 16), [&](const auto& rows) {
        for (int y = rows.begin(); y < rows.end(); ++y)
            halve(pixels.ptr<From>(2 * y), pixels.ptr<From>(std::min(2 * y + 1, pixels.rows - 1)),
                half.ptr<To>(y), half.cols, factor);
    });
    return half;
}

static cv::Mat halvedHalfFloats(const cv::Mat& pixels)
{
    cv::Mat half(std::max(pixels.rows / 2, 1), std::max(pixels.cols / 2, 1), pixels.type());
    tbb::parallel_for(tbb::blocked_range<int>(0, half.rows, 16), [&](const auto& rows) {
        cv::Mat above;
        pixels.rowRange(2 * rows.begin(), std::min(2 * rows.end(), pixels.rows))
            .convertTo(above, CV_32F);
        halved<float, float>(above, 1 / 4.f)
            .convertTo(half.rowRange(rows.begin(), rows.end()), CV_16F);
    });
    return half;
}

// Eight bits become sixteen, so that a smooth sky stays smooth.
static cv::Mat halved(const cv::Mat& pixels)
{
    switch (pixels.depth()) {
    case CV_8U:
        return halved<quint8, quint16>(pixels, 257 / 4.f);
    case CV_16U:
        return halved<quint16, quint16>(pixels, 1 / 4.f);
    case CV_16F:
        return halvedHalfFloats(pixels);
    default:
        return halved<float, float>(pixels, 1 / 4.f);
    }
}

PixelLevels::PixelLevels(cv::Mat pixels, QSize fullSize)
    : m_fullSize(fullSize)
    , m_levels{std::move(pixels)}
{
}

double PixelLevels::finestStep() const
{
    return double(m_fullSize.width()) / m_levels.front().cols;
}

const cv::Mat& PixelLevels::level(int index) const
{
    for (int made = 1; made <= index; ++made)
        tbb::collaborative_call_once(m_isMade[made], [&] { // who needs it too helps to make it
            m_levels[made] = halved(m_levels[made - 1]);
            m_count = made + 1;
        });
    return m_levels[index];
}

int PixelLevels::levelFor(double step) const
{
    int index = 0;
    const cv::Mat& finest = m_levels.front();
    int side = std::min(finest.cols, finest.rows);
    for (double present = finestStep(); present * 2 <= step * 1.01 && side >= 2 * smallestSide;
         present *= 2, side /= 2)
        ++index;
    return index;
}

// ---- sampling without a turn: columns and rows are weighed one after the other

// How much of a source pixel lies under one of the result: as sharp as light can be reduced without
// ringing.
static float sharedArea(float distance, float step)
{
    return std::clamp((step + 1) / 2 - std::abs(distance), 0.f, 1.f);
}

static float sharpWeight(float x)
{
    const float a = std::abs(x);
    if (a < 1)
        return (1.5f * a - 2.5f) * a * a + 1;
    return a < 2 ? ((-0.5f * a + 2.5f) * a - 4) * a + 2 : 0;
}

// For each pixel of a row or column: the first source pixel and the weights from there on.
struct Taps {
    int count = 0;
    std::vector<int> first;
    std::vector<float> weights; // all first ones, then all second ones…
    int begin = 0, end = 0; // source pixels that are used

    Taps(int size, double start, double step, int sourceSize, PixelLevels::Kernel kernel)
        : first(size)
    {
        const double stretch = std::max(step, 1.0);
        const double reach = kernel == PixelLevels::Soft ? (stretch + 1) / 2 : 2 * stretch;
        count = int(std::ceil(2 * reach)) + 1;
        weights.resize(size_t(size) * count);
        for (int i = 0; i < size; ++i) {
            const double place = start + (i + 0.5) * step - 0.5;
            const double center // farther out there is only the edge
                = std::clamp(place, -reach - 1, sourceSize + reach);
            first[i] = int(std::ceil(center - reach));
            float sum = 0;
            for (int tap = 0; tap < count; ++tap) {
                const double distance = first[i] + tap - center;
                sum += weights[size_t(tap) * size + i] = kernel == PixelLevels::Soft
                    ? sharedArea(float(distance), float(stretch))
                    : sharpWeight(float(distance / stretch));
            }
            for (int tap = 0; tap < count; ++tap)
                weights[size_t(tap) * size + i] /= sum;
        }
        begin = first.front();
        end = first.back() + count;
    }

    bool isCopy() const // each pixel is one of the source
    {
        for (size_t i = 0; i < weights.size(); ++i)
            if (std::abs(weights[i]) > 1e-5f && std::abs(weights[i] - 1) > 1e-5f)
                return false;
        return true;
    }
};

static VECTORIZED void weighColumns(
    const float* from, const int* first, const float* weights, int taps, float* to, int count)
{
    std::fill(to, to + count, 0.f);
    for (int tap = 0; tap < taps; ++tap, weights += count)
        for (int x = 0; x < count; ++x)
            to[x] += weights[x] * from[first[x] + tap];
}

static VECTORIZED void addRow(const float* from, float weight, float* to, int count)
{
    for (int x = 0; x < count; ++x)
        to[x] += weight * from[x];
}

static void weigh(const Tile& from, const Taps& columns, const Taps& rows, Tile& to)
{
    std::vector<int> first = columns.first;
    for (int& column : first)
        column -= columns.begin;
    const int width = to.width(), height = to.height();
    cv::Mat narrow(from.height(), width, CV_32FC1);
    for (int channel = 0; channel < 3; ++channel) {
        for (int y = 0; y < from.height(); ++y)
            weighColumns(from.row(channel, y), first.data(), columns.weights.data(), columns.count,
                narrow.ptr<float>(y), width);
        for (int y = 0; y < height; ++y) {
            float* row = to.row(channel, y);
            std::fill(row, row + width, 0.f);
            for (int tap = 0; tap < rows.count; ++tap)
                if (const float weight = rows.weights[size_t(tap) * height + y])
                    addRow(narrow.ptr<float>(rows.first[y] - rows.begin + tap), weight, row, width);
        }
    }
}

void PixelLevels::sampleStraight(Tile& tile, const QTransform& toPicture, Kernel kernel) const
{
    constexpr double largestStep = 16; // of a picture that is squeezed to a line
    const cv::Mat& pixels = level(levelFor(std::min(toPicture.m11(), toPicture.m22())));
    const double scaleX = double(pixels.cols) / m_fullSize.width();
    const double scaleY = double(pixels.rows) / m_fullSize.height();
    const QPointF start = toPicture.map(QPointF(tile.origin));
    const double stepX = toPicture.m11() * scaleX, stepY = toPicture.m22() * scaleY;
    if (std::max(stepX, stepY) > largestStep)
        return sampleWarped(tile, toPicture, nullptr, kernel);
    const Taps columns(tile.width(), start.x() * scaleX, stepX, pixels.cols, kernel);
    const Taps rows(tile.height(), start.y() * scaleY, stepY, pixels.rows, kernel);

    // Far outside the weights are those of a copy, too, whatever the step.
    const bool hasSameSize = std::abs(stepX - 1) < 1e-3 && std::abs(stepY - 1) < 1e-3;
    if (hasSameSize && columns.isCopy() && rows.isCopy()) {
        const QPoint first(qRound(start.x() * scaleX), qRound(start.y() * scaleY));
        const Tile copy = readTile(pixels, {first, QSize(tile.width(), tile.height())});
        tile.planes = copy.planes;
        return;
    }
    const QRect needed(
        columns.begin, rows.begin, columns.end - columns.begin, rows.end - rows.begin);
    weigh(readTile(pixels, needed), columns, rows, tile);
}

// ---- sampling through a turn or a lens

// Where each pixel of the tile lies in the level, for one channel.
static void findPlaces(const Tile& tile, const QTransform& toPicture, const Warp* warp, int channel,
    double scaleX, double scaleY, cv::Mat& x, cv::Mat& y)
{
    x.create(tile.height(), tile.width(), CV_32FC1);
    y.create(tile.height(), tile.width(), CV_32FC1);
    for (int row = 0; row < tile.height(); ++row) {
        float* px = x.ptr<float>(row);
        float* py = y.ptr<float>(row);
        const QPointF start
            = toPicture.map(QPointF(tile.origin.x() + 0.5, tile.origin.y() + row + 0.5));
        if (warp)
            warp->places(channel, start, {toPicture.m11(), toPicture.m12()}, tile.width(), px, py);
        for (int column = 0; column < tile.width(); ++column) {
            if (!warp) {
                px[column] = float(start.x() + column * toPicture.m11());
                py[column] = float(start.y() + column * toPicture.m12());
            }
            px[column] = float(px[column] * scaleX - 0.5);
            py[column] = float(py[column] * scaleY - 0.5);
        }
    }
}

// The pixels that these places need, with their neighbors; never empty.
static QRect usedPart(const cv::Mat& x, const cv::Mat& y, const cv::Mat& pixels)
{
    double left, right, top, bottom;
    cv::minMaxLoc(x, &left, &right);
    cv::minMaxLoc(y, &top, &bottom);
    const auto first
        = [](double place, int size) { return std::clamp(int(place) - 2, 0, size - 1); };
    const auto last
        = [](double place, int size) { return std::clamp(int(place) + 3, 0, size - 1); };
    return {QPoint(first(left, pixels.cols), first(top, pixels.rows)),
        QPoint(last(right, pixels.cols), last(bottom, pixels.rows))};
}

void PixelLevels::sampleWarped(
    Tile& tile, const QTransform& toPicture, const Warp* warp, Kernel kernel) const
{
    const double step = std::sqrt(std::abs(toPicture.determinant()));
    const cv::Mat& pixels = level(levelFor(step));
    const double pixelsForOne = step * pixels.cols / m_fullSize.width();
    if (pixelsForOne < 1.2)
        return sampleLevel(pixels, tile, toPicture, warp, kernel);

    // The next level is too coarse, so this one is sampled twice as fine and averaged.
    Tile fine(QRect(tile.origin * 2, QSize(tile.width(), tile.height()) * 2));
    sampleLevel(pixels, fine, QTransform::fromScale(0.5, 0.5) * toPicture, warp, kernel);
    for (int channel = 0; channel < 3; ++channel)
        cv::resize(fine.planes[channel], tile.planes[channel], tile.planes[channel].size(), 0, 0,
            cv::INTER_AREA);
}

// Red, green and blue of a pixel, as the processor takes them at once.
using Pixel = float __attribute__((vector_size(16)));

static cv::Mat readPixels(const cv::Mat& pixels, QRect rect)
{
    const Tile tile = readTile(pixels, rect);
    cv::Mat together;
    cv::merge(std::array{tile.planes[0], tile.planes[1], tile.planes[2], tile.planes[2]}, together);
    return together;
}

// How much the pixels before, at, behind and farther behind a place count that lies t beyond one.
static std::array<float, 4> weightsFor(float t, PixelLevels::Kernel kernel)
{
    if (kernel == PixelLevels::Soft)
        return {0, 1 - t, t, 0};
    return {((-0.5f * t + 1) * t - 0.5f) * t, (1.5f * t - 2.5f) * t * t + 1,
        ((-1.5f * t + 2) * t + 0.5f) * t, (0.5f * t - 0.5f) * t * t};
}

static VECTORIZED void interpolate(const cv::Mat& pixels, const float* px, const float* py,
    PixelLevels::Kernel kernel, const std::array<float*, 3>& to, int count)
{
    const size_t stride = pixels.step1() / 4;
    for (int i = 0; i < count; ++i) {
        const int x = int(px[i]), y = int(py[i]);
        const auto columns = weightsFor(px[i] - x, kernel), rows = weightsFor(py[i] - y, kernel);
        const Pixel* row = pixels.ptr<Pixel>() + (y - 1) * stride + x - 1;
        Pixel sum{};
        for (int r = 0; r < 4; ++r, row += stride)
            sum += rows[r]
                * (columns[0] * row[0] + columns[1] * row[1] + columns[2] * row[2]
                    + columns[3] * row[3]);
        for (int channel = 0; channel < 3; ++channel)
            if (to[channel])
                to[channel][i] = sum[channel];
    }
}

// The pixels that these places need, with their neighbors. Beyond the edge the places move to it.
static QRect neededPart(cv::Mat& x, cv::Mat& y, const cv::Mat& pixels)
{
    x = cv::max(cv::min(x, pixels.cols), -1);
    y = cv::max(cv::min(y, pixels.rows), -1);
    double left, right, top, bottom;
    cv::minMaxLoc(x, &left, &right);
    cv::minMaxLoc(y, &top, &bottom);
    const QPoint first(int(std::floor(left)) - 1, int(std::floor(top)) - 1);
    x -= first.x();
    y -= first.y();
    return {first, QPoint(int(std::floor(right)) + 2, int(std::floor(bottom)) + 2)};
}

void PixelLevels::sampleLevel(const cv::Mat& pixels, Tile& tile, const QTransform& toPicture,
    const Warp* warp, Kernel kernel) const
{
    const double scaleX = double(pixels.cols) / m_fullSize.width();
    const double scaleY = double(pixels.rows) / m_fullSize.height();
    // Where a pixel shows many of the photograph, nobody sees a difference.
    const double step = std::sqrt(std::abs(toPicture.determinant()));
    const bool splitsColors = warp && warp->colorShift() > step / 4;
    for (int channel = 0; channel < (splitsColors ? 3 : 1); ++channel) {
        cv::Mat x, y;
        findPlaces(tile, toPicture, warp, channel, scaleX, scaleY, x, y);
        const cv::Mat needed = readPixels(pixels, neededPart(x, y, pixels));
        for (int row = 0; row < tile.height(); ++row) {
            std::array<float*, 3> to{};
            for (int i = 0; i < 3; ++i)
                if (!splitsColors || i == channel)
                    to[i] = tile.row(i, row);
            interpolate(needed, x.ptr<float>(row), y.ptr<float>(row), kernel, to, tile.width());
        }
    }
}

// ---- thumbnails

Tile PixelLevels::reduced(QSize size) const
{
    constexpr int readAcross = 8; // for each pixel: enough for a calm picture
    const int wanted = levelFor(double(m_fullSize.width()) / size.width());
    cv::Mat pixels = m_levels[std::min(wanted, m_count - 1)];

    const cv::Size few(std::min(pixels.cols, size.width() * readAcross),
        std::min(pixels.rows, size.height() * readAcross));
    if (few != pixels.size())
        cv::resize(pixels, pixels, few, 0, 0, cv::INTER_NEAREST);
    Tile tile = readTile(pixels, {0, 0, few.width, few.height});
    for (cv::Mat& plane : tile.planes)
        cv::resize(plane, plane, {size.width(), size.height()}, 0, 0, cv::INTER_AREA);
    return tile;
}

// ---- coverage

// Where a frame is seen in perspective, its edges are straight still: each takes away what lies
// beyond it, and a part of the pixels that it crosses.
static void cutAtFrame(cv::Mat& coverage, QPoint origin, const QTransform& toFrame, QSize frame)
{
    struct Edge {
        double x, y, at; // how these change the distance from the edge, in pixels of the coverage
    };
    const auto edge = [&](double left, double top, double w) {
        const QTransform& t = toFrame;
        const double x = left * t.m11() + top * t.m12() + w * t.m13(),
                     y = left * t.m21() + top * t.m22() + w * t.m23(),
                     at = left * t.m31() + top * t.m32() + w * t.m33();
        const double length = std::max(std::hypot(x, y), 1e-12);
        return Edge{x / length, y / length, at / length};
    };
    for (const Edge& e :
        {edge(1, 0, 0), edge(0, 1, 0), edge(-1, 0, frame.width()), edge(0, -1, frame.height())}) {
        for (int row = 0; row < coverage.rows; ++row) {
            const double start = e.x * (origin.x() + 0.5) + e.y * (origin.y() + row + 0.5) + e.at;
            if (std::min(start, start + e.x * (coverage.cols - 1)) >= 0.5)
                continue;
            float* values = coverage.ptr<float>(row);
            for (int column = 0; column < coverage.cols; ++column)
                values[column] *= clamped(float(start + e.x * column) + 0.5f);
        }
    }
}

cv::Mat PixelLevels::coverage(const Tile& tile, const QTransform& toPicture, const Warp* warp) const
{
    const double step = std::sqrt(std::abs(toPicture.determinant()));
    const cv::Mat& pixels = level(levelFor(step));
    const double scaleX = double(pixels.cols) / m_fullSize.width();
    const double scaleY = double(pixels.rows) / m_fullSize.height();
    cv::Mat x, y;

    cv::Mat coverage(tile.height(), tile.width(), CV_32FC1);
    if (hasAlpha()) {
        findPlaces(tile, toPicture, warp, 1, scaleX, scaleY, x, y);
        const QRect used = usedPart(x, y, pixels);
        cv::Mat alpha;
        cv::extractChannel(
            pixels(cv::Rect(used.x(), used.y(), used.width(), used.height())), alpha, 3);
        const double largest = alpha.depth() == CV_8U ? 255 : alpha.depth() == CV_16U ? 65535 : 1;
        alpha.convertTo(alpha, CV_32F, 1 / largest);
        const cv::Mat localX = x - used.x(), localY = y - used.y();
        cv::remap(alpha, coverage, localX, localY, cv::INTER_LINEAR, cv::BORDER_REPLICATE);
    } else {
        coverage = 1.f;
    }
    if (warp && !warp->toFrame().isIdentity())
        cutAtFrame(coverage, tile.origin, toPicture * warp->toFrame(), m_fullSize);
    findPlaces(tile, toPicture, nullptr, 0, scaleX, scaleY, x, y);
    const float edge
        = float(std::max(step * scaleX, 1e-6)); // pixels of the level for one of the tile
    for (int row = 0; row < coverage.rows; ++row) {
        float* values = coverage.ptr<float>(row);
        const float *px = x.ptr<float>(row), *py = y.ptr<float>(row);
        for (int column = 0; column < coverage.cols; ++column) {
            const float fromLeft = px[column] + 0.5f, fromTop = py[column] + 0.5f;
            const float inX = std::min(fromLeft, pixels.cols - fromLeft) / edge + 0.5f;
            const float inY = std::min(fromTop, pixels.rows - fromTop) / edge + 0.5f;
            values[column] *= clamped(inX) * clamped(inY);
        }
    }
    return coverage;
}
