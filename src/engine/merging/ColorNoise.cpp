#include "merging/ColorNoise.h"

#include "effects/Denoise.h"
#include "light/forRows.h"
#include "merging/reducedFrame.h"
#include "pictures/parts.h"
#include "pictures/readTile.h"

#include <opencv2/imgproc.hpp>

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

// Coarse noise goes at a quarter of the size, which shows it as well.
static constexpr int reduction = 4;
static const DenoiseStrength fineNoise{.color = 60, .levels = 2};
static const DenoiseStrength coarseNoise{.color = 60, .finest = 3};

// Noise of light grows with its brightness, that of its root doesn't.
static VECTORIZED void showRoots(Tile& tile)
{
    forEachPixel(tile, [](Color light) {
        return eachChannel(light, [](float value) { return std::sqrt(std::max(value, 0.f)); });
    });
}

static Tile readRoots(const cv::Mat& light, QRect rect)
{
    Tile tile = readTile(light, rect & QRect(0, 0, light.cols, light.rows));
    showRoots(tile);
    return tile;
}

static NoiseProfile noiseOfLight(const cv::Mat& light)
{
    std::vector<Tile> samples = noiseSamples(light);
    for (Tile& sample : samples)
        showRoots(sample);
    return measuredNoise(samples);
}

// What is to be taken away, reduced.
static cv::Mat coarseNoiseOf(const cv::Mat& light, const NoiseProfile& noise, std::stop_token stop)
{
    const cv::Mat reduced = reducedFrame(light, reduction);
    const int reach = reachOfDenoise(coarseNoise, 1. / reduction);
    cv::Mat found(reduced.size(), reduced.type());
    forEachPart(QRect(0, 0, reduced.cols, reduced.rows), reach, stop, [&](QRect part) {
        const Tile noisy = readRoots(reduced, part.adjusted(-reach, -reach, reach, reach));
        Tile clean = noisy.clone();
        denoise(clean, noise, coarseNoise, 1. / reduction);
        for (int channel = 0; channel < 3; ++channel)
            clean.planes[channel] = noisy.planes[channel] - clean.planes[channel];
        cv::Mat target = found(cv::Rect(part.x(), part.y(), part.width(), part.height()));
        cv::merge(clean.inside(part).planes.data(), 3, target);
    });
    return found;
}

static void takeAway(const cv::Mat& reduced, Tile& tile)
{
    const QRect rect = tile.rect();
    const QPoint corner = rect.topLeft() / reduction - QPoint(1, 1);
    const QPoint start = rect.topLeft() - corner * reduction;
    const Tile around = readTile(reduced, QRect(corner, rect.size() / reduction + QSize(3, 3)));
    for (int channel = 0; channel < 3; ++channel) {
        cv::Mat enlarged;
        cv::resize(around.planes[channel], enlarged, {}, reduction, reduction);
        tile.planes[channel]
            -= enlarged(cv::Rect(start.x(), start.y(), rect.width(), rect.height()));
    }
}

static VECTORIZED void writeRow(
    const float* r, const float* g, const float* b, bool asLight, ushort* out, int count)
{
    const auto number = [=](float root) {
        const float value = clamped(root);
        return ushort(int((asLight ? value * value : value) * 65535 + 0.5f));
    };
    for (int x = 0; x < count; ++x) {
        out[3 * x] = number(r[x]);
        out[3 * x + 1] = number(g[x]);
        out[3 * x + 2] = number(b[x]);
    }
}

static void copyRows(const cv::Mat& rows, cv::Mat& light, int top)
{
    forRows(rows.rows, [&](int begin, int end) {
        rows.rowRange(begin, end).copyTo(light.rowRange(top + begin, top + end));
    });
}

static void clean(cv::Mat& light, bool asLight, std::stop_token stop)
{
    const NoiseProfile noise = noiseOfLight(light);
    const cv::Mat coarse = coarseNoiseOf(light, noise, stop);
    const int reach = reachOfDenoise(fineNoise, 1);
    // Rows come to their place when those below, which look at them, are done too.
    constexpr int height = 512;
    cv::Mat above, rows;
    for (int top = 0; top < light.rows; top += height) {
        const QRect strip(0, top, light.cols, std::min(height, light.rows - top));
        rows.create(strip.height(), light.cols, light.type());
        forEachPart(strip, reach, stop, [&](QRect part) {
            Tile tile = readRoots(light, part.adjusted(-reach, -reach, reach, reach));
            denoise(tile, noise, fineNoise, 1);
            Tile inner = tile.inside(part);
            takeAway(coarse, inner);
            for (int y = 0; y < part.height(); ++y)
                writeRow(inner.row(0, y), inner.row(1, y), inner.row(2, y), asLight,
                    rows.ptr<ushort>(part.y() - top + y) + 3 * part.x(), part.width());
        });
        if (!above.empty())
            copyRows(above, light, top - height);
        std::swap(above, rows);
    }
    copyRows(above, light, light.rows - above.rows);
}

void takeRootsWithoutColorNoise(cv::Mat& light, std::stop_token stop) { clean(light, false, stop); }

void removeColorNoise(PictureFile& file, std::stop_token stop)
{
    if (file.info.isRaw && file.pixels.type() == CV_16UC3)
        clean(file.pixels, true, stop);
}
