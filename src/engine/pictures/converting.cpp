#include "pictures/converting.h"

#include <tbb/parallel_for.h>

static double largestValue(int type)
{
    const int depth = CV_MAT_DEPTH(type);
    return depth == CV_8U ? 255 : depth == CV_16U ? 65535 : 1;
}

int depthOfPixels(const cv::Mat& pixels) { return int(pixels.elemSize1()) * 8; }

void forEachStrip(const cv::Mat& pixels, const std::function<void(cv::Range rows)>& f)
{
    constexpr int pixelsOfStrip = 16384;
    const int rows = std::max(pixelsOfStrip / std::max(pixels.cols, 1), 1);
    tbb::parallel_for(0, (pixels.rows + rows - 1) / rows, [&](int strip) {
        f({strip * rows, std::min((strip + 1) * rows, pixels.rows)});
    });
}

Tile tileOfRows(const cv::Mat& pixels, cv::Range rows)
{
    Tile tile;
    tile.origin = {0, rows.start};
    cv::Mat values;
    pixels.rowRange(rows).convertTo(values, CV_32F, 1 / largestValue(pixels.type()));
    cv::split(values, tile.planes.data());
    return tile;
}

cv::Mat convertedPixels(
    const cv::Mat& pixels, const ColorProfile::Ref& from, const ColorProfile::Ref& to, int depth)
{
    const int channelType = depth == 8 ? CV_8U : depth == 16 ? CV_16U : CV_32F;
    cv::Mat result(pixels.size(), CV_MAKETYPE(channelType, pixels.channels()));
    forEachStrip(pixels, [&](cv::Range rows) {
        cv::Mat strip = result.rowRange(rows);
        const double largest = largestValue(result.type());
        if (from == to || pixels.channels() == 1) {
            pixels.rowRange(rows).convertTo(
                strip, result.type(), largest / largestValue(pixels.type()));
            return;
        }
        Tile tile = tileOfRows(pixels, rows);
        from->toWorking(tile);
        to->fromWorking(tile);
        cv::Mat values;
        cv::merge(tile.planes.data(), 3, values);
        values.convertTo(strip, result.type(), largest);
    });
    return result;
}
