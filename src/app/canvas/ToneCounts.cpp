#include "canvas/ToneCounts.h"

#include "pictures/converting.h"

#include <mutex>

static int toneOf(float value)
{
    // Values of 8 bits lie on the borders between two tones; a rounding error must not decide.
    constexpr float roundingError = 0.001f;
    return value > 0 ? int(std::min(value, 1.0f) * 255 + roundingError) : 0; // also not a number
}

static ToneCounts countsOf(const Tile& tile)
{
    ToneCounts counts;
    auto& [luminances, reds, greens, blues] = counts.channels;
    for (int y = 0; y < tile.height(); ++y) {
        const float *red = tile.row(0, y), *green = tile.row(1, y), *blue = tile.row(2, y);
        for (int x = 0; x < tile.width(); ++x) {
            ++luminances[toneOf(0.2126f * red[x] + 0.7152f * green[x] + 0.0722f * blue[x])];
            ++reds[toneOf(red[x])];
            ++greens[toneOf(green[x])];
            ++blues[toneOf(blue[x])];
        }
    }
    return counts;
}

ToneCounts ToneCounts::of(const KXImage& image)
{
    const cv::Mat pixels = image.pixels();
    ToneCounts total;
    total.pixelCount = pixels.total();
    std::mutex lock;
    forEachStrip(pixels, [&](cv::Range rows) {
        Tile tile = tileOfRows(pixels, rows);
        if (image.colorSpace() != ColorProfile::sRGB()) {
            image.colorSpace()->toWorking(tile);
            ColorProfile::sRGB()->fromWorking(tile);
        }
        const ToneCounts counts = countsOf(tile);
        const std::lock_guard guard(lock);
        for (size_t channel = 0; channel < total.channels.size(); ++channel)
            std::ranges::transform(total.channels[channel], counts.channels[channel],
                total.channels[channel].begin(), std::plus());
    });
    return total;
}

quint32 ToneCounts::peak(Channel channel) const
{
    return std::min<quint64>(std::ranges::max(channels[channel]), pixelCount / 40);
}
