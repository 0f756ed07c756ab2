#include "merging/ColorFringes.h"

#include "pictures/readTile.h"

#include <opencv2/imgproc.hpp>

// Files often hold colors at half the size of their brightness, so nothing finer is compared.
ColorScales measuredColorScales(const cv::Mat& pixels)
{
    return measuredColorScales(pixels.size() / 2, {}, [&](cv::Rect squares) {
        Tile tile = readTile(
            pixels, {2 * squares.x, 2 * squares.y, 2 * squares.width, 2 * squares.height});
        for (cv::Mat& color : tile.planes) {
            color = color.mul(color); // close to linear light
            cv::resize(color, color, squares.size(), 0, 0, cv::INTER_AREA);
        }
        return tile.planes;
    });
}
