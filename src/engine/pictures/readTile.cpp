#include "pictures/readTile.h"

#include "light/fast.h"

#include <opencv2/core/hal/hal.hpp>

// A fixed number of channels makes the loop vector instructions.
template <int channels, class T>
static VECTORIZED void readRow(const T* from, int count, float factor, float* __restrict r,
    float* __restrict g, float* __restrict b)
{
    for (int x = 0; x < count; ++x) {
        r[x] = from[x * channels] * factor;
        g[x] = from[x * channels + 1] * factor;
        b[x] = from[x * channels + 2] * factor;
    }
}

template <class T>
static void readRow(
    const T* from, int channels, int count, float factor, float* r, float* g, float* b)
{
    (channels == 3 ? readRow<3, T> : readRow<4, T>)(from, count, factor, r, g, b);
}

static void readHalfFloats(
    const cv::float16_t* from, int channels, int count, float* r, float* g, float* b)
{
    std::vector<float> row(size_t(count) * channels);
    cv::hal::cvt16f32f(from, row.data(), int(row.size()));
    readRow(row.data(), channels, count, 1.f, r, g, b);
}

static void readRow(const cv::Mat& pixels, int y, int x, int count, float* r, float* g, float* b)
{
    const int channels = pixels.channels();
    switch (pixels.depth()) {
    case CV_8U:
        return readRow(pixels.ptr<quint8>(y) + x * channels, channels, count, 1 / 255.f, r, g, b);
    case CV_16U:
        return readRow(
            pixels.ptr<quint16>(y) + x * channels, channels, count, 1 / 65535.f, r, g, b);
    case CV_16F:
        return readHalfFloats(
            pixels.ptr<cv::float16_t>(y) + x * channels, channels, count, r, g, b);
    default:
        return readRow(pixels.ptr<float>(y) + x * channels, channels, count, 1.f, r, g, b);
    }
}

void readTile(const cv::Mat& pixels, QPoint corner, Tile& tile)
{
    const int width = tile.width();
    const int left = std::clamp(-corner.x(), 0, width - 1);
    const int first = std::clamp(corner.x(), 0, pixels.cols - 1);
    const int count = std::clamp(pixels.cols - first, 1, width - left);
    for (int y = 0; y < tile.height(); ++y) {
        const int from = std::clamp(corner.y() + y, 0, pixels.rows - 1);
        readRow(pixels, from, first, count, tile.row(0, y) + left, tile.row(1, y) + left,
            tile.row(2, y) + left);
        for (int channel = 0; channel < 3; ++channel) {
            float* row = tile.row(channel, y);
            std::fill(row, row + left, row[left]);
            std::fill(row + left + count, row + width, row[left + count - 1]);
        }
    }
}

Tile readTile(const cv::Mat& pixels, QRect rect)
{
    Tile tile(rect);
    readTile(pixels, rect.topLeft(), tile);
    return tile;
}
