#include "merging/reducedFrame.h"

#include "light/Color.h"

#include <opencv2/imgproc.hpp>
#include <tbb/parallel_for.h>

int reductionFor(const cv::Mat& pixels)
{
    constexpr int narrowest = 48; // the side of the parts that are compared with each other
    const auto [shorter, longer] = std::minmax(pixels.cols, pixels.rows);
    return std::max(1, std::min((longer + 750) / 1500, shorter / narrowest));
}

template <class T> static VECTORIZED void addRow(const T* __restrict row, float* sums, int count)
{
    for (int i = 0; i < count; ++i)
        sums[i] += row[i];
}

static void addRow(const cv::Mat& pixels, int y, float* sums, int count)
{
    switch (pixels.depth()) {
    case CV_8U:
        return addRow(pixels.ptr<uchar>(y), sums, count);
    case CV_16U:
        return addRow(pixels.ptr<ushort>(y), sums, count);
    default:
        return addRow(pixels.ptr<float>(y), sums, count);
    }
}

cv::Mat reducedFrame(const cv::Mat& pixels, int reduction)
{
    if (std::min(pixels.cols, pixels.rows) < reduction) { // a mirror fills the first square
        cv::Mat wider;
        cv::copyMakeBorder(pixels, wider, 0, std::max(reduction - pixels.rows, 0), 0,
            std::max(reduction - pixels.cols, 0), cv::BORDER_REFLECT);
        return reducedFrame(wider, reduction);
    }
    const float largest = pixels.depth() == CV_8U ? 255 : pixels.depth() == CV_16U ? 65535 : 1;
    const float factor = 1 / (largest * reduction * reduction);
    cv::Mat reduced(pixels.rows / reduction, pixels.cols / reduction, CV_32FC3);
    tbb::parallel_for(tbb::blocked_range<int>(0, reduced.rows, 8), [&](const auto& rows) {
        std::vector<float> sums(size_t(reduced.cols) * reduction * 3);
        for (int y = rows.begin(); y < rows.end(); ++y) {
            std::fill(sums.begin(), sums.end(), 0.f);
            for (int i = 0; i < reduction; ++i)
                addRow(pixels, y * reduction + i, sums.data(), int(sums.size()));
            float* row = reduced.ptr<float>(y);
            const float* sum = sums.data();
            for (int x = 0; x < reduced.cols; ++x, row += 3) {
                float r = 0, g = 0, b = 0;
                for (int i = 0; i < reduction; ++i, sum += 3) {
                    r += sum[0];
                    g += sum[1];
                    b += sum[2];
                }
                row[0] = r * factor;
                row[1] = g * factor;
                row[2] = b * factor;
            }
        }
    });
    return reduced;
}

cv::Mat movedReducedFrame(const cv::Mat& reduced, const QTransform& toFrame, int reduction)
{
    if (toFrame.isIdentity())
        return reduced;
    // Pixels here have whole numbers at their centers.
    const double half = reduction / 2. - 0.5;
    const QPointF start = toFrame.map(QPointF(half + 0.5, half + 0.5));
    const cv::Matx23d matrix(toFrame.m11(), toFrame.m21(), (start.x() - half - 0.5) / reduction,
        toFrame.m12(), toFrame.m22(), (start.y() - half - 0.5) / reduction);
    cv::Mat moved;
    cv::warpAffine(reduced, moved, matrix, reduced.size(), cv::INTER_LINEAR | cv::WARP_INVERSE_MAP,
        cv::BORDER_CONSTANT, cv::Scalar::all(-1000));
    return moved;
}

cv::Mat partOfMap(const cv::Mat& map, int reduction, QRect part)
{
    const cv::Point first(part.left() / reduction - 1, part.top() / reduction - 1);
    const cv::Point end(part.right() / reduction + 2, part.bottom() / reduction + 2);
    return map(cv::Rect(first, end) & cv::Rect({}, map.size()));
}

VECTORIZED void enlargeRow(const cv::Mat& map, int channel, int reduction, int y, int left,
    int count, float* __restrict out)
{
    const float scale = 1.f / reduction;
    const auto place
        = [=](int pixel, int size) { return clamped((pixel + 0.5f) * scale - 0.5f, 0, size - 1); };
    const float placeY = place(y, map.rows);
    const int row = int(placeY), channels = map.channels();
    const float* above = map.ptr<float>(row) + channel;
    const float* below = map.ptr<float>(std::min(row + 1, map.rows - 1)) + channel;
    const int last = map.cols - 1;
#pragma GCC ivdep
    for (int x = 0; x < count; ++x) {
        const float placeX = place(left + x, last + 1);
        const int first = int(placeX) * channels;
        const int second = std::min(int(placeX) + 1, last) * channels;
        const float shareX = placeX - int(placeX);
        out[x] = mix(mix(above[first], above[second], shareX),
            mix(below[first], below[second], shareX), placeY - row);
    }
}
