#include "picturefiles/alpha.h"

#include "pictures/converting.h"

#include <atomic>

template <class Value>
constexpr float opaque = std::is_floating_point_v<Value> ? 1 : std::numeric_limits<Value>::max();

template <class Value> static void divideByAlpha(cv::Mat& pixels)
{
    const int colors = pixels.channels() - 1;
    forEachStrip(pixels, [&](cv::Range rows) {
        for (int y = rows.start; y < rows.end; ++y) {
            Value* pixel = pixels.ptr<Value>(y);
            for (int x = 0; x < pixels.cols; ++x, pixel += colors + 1) {
                const float share = pixel[colors] > 0 ? opaque<Value> / pixel[colors] : 0;
                for (int channel = 0; channel < colors; ++channel)
                    pixel[channel] = cv::saturate_cast<Value>(pixel[channel] * share);
            }
        }
    });
}

// Some programs write an alpha of zeros and mean none.
template <class Value> static bool saysNothing(const cv::Mat& pixels)
{
    const int colors = pixels.channels() - 1;
    std::atomic<bool> showsAll = true, showsNothing = true;
    forEachStrip(pixels, [&](cv::Range rows) {
        for (int y = rows.start; y < rows.end && (showsAll || showsNothing); ++y) {
            const Value* alpha = pixels.ptr<Value>(y) + colors;
            Value least = *alpha, most = *alpha;
            for (int x = 0; x < pixels.cols; ++x, alpha += colors + 1) {
                least = std::min(least, *alpha);
                most = std::max(most, *alpha);
            }
            if (least < opaque<Value>)
                showsAll = false;
            if (most > 0)
                showsNothing = false;
        }
    });
    return showsAll || showsNothing;
}

static cv::Mat colorsOf(const cv::Mat& pixels)
{
    const int colors = pixels.channels() - 1;
    cv::Mat result(pixels.size(), CV_MAKETYPE(pixels.depth(), colors));
    std::vector<int> pairs;
    for (int channel = 0; channel < colors; ++channel)
        pairs.insert(pairs.end(), {channel, channel});
    forEachStrip(pixels, [&](cv::Range rows) {
        cv::Mat strip = result.rowRange(rows);
        cv::mixChannels({pixels.rowRange(rows)}, {strip}, pairs);
    });
    return result;
}

template <class Value> static void separate(StoredPicture& picture)
{
    if (saysNothing<Value>(picture.pixels)) {
        picture.pixels = colorsOf(picture.pixels);
        picture.hasAlpha = false;
    } else if (picture.isMultiplied) {
        divideByAlpha<Value>(picture.pixels);
    }
}

void separateAlpha(StoredPicture& picture)
{
    if (!picture.hasAlpha)
        return;
    if (picture.pixels.depth() == CV_8U)
        separate<uchar>(picture);
    else if (picture.pixels.depth() == CV_16U)
        separate<ushort>(picture);
    else
        separate<float>(picture);
}
