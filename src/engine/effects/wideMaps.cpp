#include "effects/wideMaps.h"

#include <opencv2/imgproc.hpp>
#include <tbb/parallel_for.h>

#include <vector>

Tile reduced(const Tile& map, int longerSide)
{
    const double scale = double(longerSide) / std::max(map.width(), map.height());
    if (scale >= 1)
        return map;
    const cv::Size size(std::max(1, int(std::lround(map.width() * scale))),
        std::max(1, int(std::lround(map.height() * scale))));
    Tile small;
    tbb::parallel_for(0, 3, [&](int channel) {
        cv::resize(map.planes[channel], small.planes[channel], size, 0, 0, cv::INTER_AREA);
    });
    return small;
}

namespace {

// The pixels along one side of a map that make up each pixel of a render, by the curve of Catmull
// and Rom.
struct Neighbors {
    std::vector<int> first;
    std::vector<float> weights[4];

    Neighbors(int mapSide, int pictureSide, int begin, int count)
        : first(count)
    {
        for (auto& weight : weights)
            weight.resize(count);
        const double step = double(mapSide) / pictureSide;
        for (int i = 0; i < count; ++i) {
            const double place = std::clamp((begin + i + 0.5) * step - 0.5, 0., mapSide - 1.);
            const float t = place - int(place);
            first[i] = int(place) - 1;
            weights[0][i] = ((2 - t) * t - 1) * t / 2;
            weights[1][i] = ((3 * t - 5) * t * t + 2) / 2;
            weights[2][i] = ((4 - 3 * t) * t + 1) * t / 2;
            weights[3][i] = (t - 1) * t * t / 2;
        }
    }
};

}

VECTORIZED static void mixRows(
    const float* const (&rows)[4], const float (&weights)[4], int count, float* __restrict to)
{
    for (int x = 0; x < count; ++x)
        to[x] = rows[0][x] * weights[0] + rows[1][x] * weights[1] + rows[2][x] * weights[2]
            + rows[3][x] * weights[3];
}

VECTORIZED static void mixColumns(
    const float* from, const Neighbors& columns, int count, float* __restrict to)
{
    const int* first = columns.first.data();
    const float *a = columns.weights[0].data(), *b = columns.weights[1].data(),
                *c = columns.weights[2].data(), *d = columns.weights[3].data();
#pragma GCC ivdep
    for (int x = 0; x < count; ++x) {
        const float* pixel = from + first[x];
        to[x] = pixel[0] * a[x] + pixel[1] * b[x] + pixel[2] * c[x] + pixel[3] * d[x];
    }
}

static cv::Mat enlarged(const cv::Mat& map, const Neighbors& columns, const Neighbors& rows)
{
    const int width = columns.first.size(), height = rows.first.size();
    std::vector<float> padded(map.cols + 3); // with a pixel before the first one and two behind
    // Rows of the map at full width; each serves several of the result.
    std::vector<float> wide[4];
    int held[4] = {-1, -1, -1, -1};
    const auto wideRow = [&](int row) {
        row = std::clamp(row, 0, map.rows - 1);
        std::vector<float>& buffer = wide[row % 4];
        if (std::exchange(held[row % 4], row) == row)
            return buffer.data();
        std::copy_n(map.ptr<float>(row), map.cols, padded.data() + 1);
        padded.front() = padded[1];
        padded[map.cols + 1] = padded[map.cols + 2] = padded[map.cols];
        buffer.resize(width);
        mixColumns(padded.data() + 1, columns, width, buffer.data());
        return buffer.data();
    };
    cv::Mat large(height, width, CV_32FC1);
    for (int y = 0; y < height; ++y) {
        const float* near[4];
        float weights[4];
        for (int i = 0; i < 4; ++i) {
            near[i] = wideRow(rows.first[y] + i);
            weights[i] = rows.weights[i][y];
        }
        mixRows(near, weights, width, large.ptr<float>(y));
    }
    return large;
}

static Neighbors columnsOf(const cv::Mat& map, const Place& place, QRect part)
{
    return {map.cols, place.pictureSize.width(), part.x(), part.width()};
}

static Neighbors rowsOf(const cv::Mat& map, const Place& place, QRect part)
{
    return {map.rows, place.pictureSize.height(), part.y(), part.height()};
}

cv::Mat enlarged(const cv::Mat& map, const Place& place, QRect part)
{
    return enlarged(map, columnsOf(map, place, part), rowsOf(map, place, part));
}

Tile enlarged(const Tile& map, const Place& place, QRect part)
{
    const Neighbors columns = columnsOf(map.planes[0], place, part);
    const Neighbors rows = rowsOf(map.planes[0], place, part);
    Tile large;
    large.origin = part.topLeft();
    for (int channel = 0; channel < 3; ++channel)
        large.planes[channel] = enlarged(map.planes[channel], columns, rows);
    return large;
}

static cv::Mat meanAround(const cv::Mat& plane, int radius)
{
    cv::Mat mean;
    cv::blur(plane, mean, {2 * radius + 1, 2 * radius + 1}, {-1, -1}, cv::BORDER_REFLECT);
    return mean;
}

Lines linesOver(const cv::Mat& guide, const cv::Mat& values, int radius, double variance)
{
    const cv::Mat guideMean = meanAround(guide, radius), mean = meanAround(values, radius);
    const cv::Mat spread = meanAround(guide.mul(guide), radius) - guideMean.mul(guideMean);
    const cv::Mat slope
        = (meanAround(guide.mul(values), radius) - guideMean.mul(mean)) / (spread + variance);
    return {meanAround(slope, radius), meanAround(mean - slope.mul(guideMean), radius)};
}

Lines enlarged(const Lines& map, const Place& place, QRect part)
{
    return {enlarged(map.slope, place, part), enlarged(map.offset, place, part)};
}
