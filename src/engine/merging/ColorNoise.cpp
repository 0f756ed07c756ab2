#include "merging/ColorNoise.h"

#include "effects/Denoise.h"
#include "merging/roots.h"
#include "pictures/parts.h"
#include "pictures/readTile.h"

std::vector<Tile> noiseSamples(const cv::Mat& pixels)
{
    constexpr int count = 4, side = 128;
    std::vector<Tile> samples;
    for (int i = 0; i < count * count; ++i)
        samples.push_back(readTile(pixels,
            QRect(pixels.cols * (2 * (i % count) + 1) / (2 * count) - side / 2,
                pixels.rows * (2 * (i / count) + 1) / (2 * count) - side / 2, side, side)));
    return samples;
}

static VECTORIZED void writeRow(
    const float* r, const float* g, const float* b, ushort* out, int count)
{
    const auto number = [](float value) { return ushort(int(clamped(value) * 65535 + 0.5f)); };
    for (int x = 0; x < count; ++x) {
        out[3 * x] = number(r[x]);
        out[3 * x + 1] = number(g[x]);
        out[3 * x + 2] = number(b[x]);
    }
}

cv::Mat withoutColorNoise(const cv::Mat& pixels, std::stop_token stop)
{
    const DenoiseStrength strength{.color = 60};
    const int reach = reachOfDenoise(strength, 1);
    const NoiseProfile noise = measuredNoise(noiseSamples(pixels));
    const QRect all(0, 0, pixels.cols, pixels.rows);
    cv::Mat clean(pixels.size(), pixels.type());
    forEachPart(all, reach, stop, [&](QRect part) {
        Tile tile = readTile(pixels, part.adjusted(-reach, -reach, reach, reach) & all);
        denoise(tile, noise, strength, 1);
        const Tile inner = tile.inside(part);
        for (int y = 0; y < part.height(); ++y)
            writeRow(inner.row(0, y), inner.row(1, y), inner.row(2, y),
                clean.ptr<ushort>(part.y() + y) + 3 * part.x(), part.width());
    });
    return clean;
}

void removeColorNoise(PictureFile& file, std::stop_token stop)
{
    if (!file.info.isRaw || file.pixels.type() != CV_16UC3)
        return;
    takeRoots(file.pixels);
    file.pixels = withoutColorNoise(file.pixels, stop);
    takeSquares(file.pixels);
}
