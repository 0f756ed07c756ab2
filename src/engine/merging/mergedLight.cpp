#include "merging/mergedLight.h"

#include "merging/MovedFrame.h"
#include "merging/pixelWeights.h"
#include "merging/reducedFrame.h"
#include "pictures/parts.h"
#include "pictures/readTile.h"

#include <opencv2/core/hal/hal.hpp>

namespace {

// Sums of a tile: its light and what the light weighs.
struct Sums {
    Tile light;
    cv::Mat weight;
    Tile clipped; // the light of the reference where it is clipped; empty if it nowhere is
};

struct RowOfFrame {
    const float *r, *g, *b; // light
    const float* fullness; // of the sensor, 1 where it is clipped
    const float* trust;
    const float* preference; // how much more it counts than others
    const float* glare; // the share of light to add
    Color gain;
    float time, least;
};

}

static VECTORIZED void addRow(const RowOfFrame& from, float* __restrict r, float* __restrict g,
    float* __restrict b, float* __restrict weights, int count)
{
    const float *fromR = from.r, *fromG = from.g, *fromB = from.b;
    const float *fullness = from.fullness, *trust = from.trust, *preference = from.preference,
                *glare = from.glare;
    const Color gain = from.gain * (1 / from.time);
    const float time = from.time, least = from.least;
#pragma GCC ivdep
    for (int x = 0; x < count; ++x) {
        const Color light{fromR[x], fromG[x], fromB[x]};
        const float weight
            = std::max(weightOfPixel(fullness[x], largest(light), time) * preference[x], least)
            * trust[x];
        const float share = weight * (1 + glare[x]);
        r[x] += share * light.r * gain.r;
        g[x] += share * light.g * gain.g;
        b[x] += share * light.b * gain.b;
        weights[x] += weight;
    }
}

// What the frame shows where it is clipped, and black elsewhere.
static VECTORIZED void findClipped(const RowOfFrame& from, float* __restrict r, float* __restrict g,
    float* __restrict b, int count)
{
    const float *fromR = from.r, *fromG = from.g, *fromB = from.b, *fullness = from.fullness;
    const Color gain = from.gain * (1 / from.time);
#pragma GCC ivdep
    for (int x = 0; x < count; ++x) {
        const float share = smoothstep(nearlyFull, firstClipped, fullness[x]);
        r[x] = share * gain.r * fromR[x];
        g[x] = share * gain.g * fromG[x];
        b[x] = share * gain.b * fromB[x];
    }
}

// Where the reference is clipped there was at least as much light. Others may tell of the dark that
// came there since: the glitter of water would be full of holes.
static VECTORIZED void keepGlitter(Sums& sums)
{
    const Tile& clipped = sums.clipped;
    for (int y = 0; y < clipped.height(); ++y) {
        const float *r = clipped.row(0, y), *g = clipped.row(1, y), *b = clipped.row(2, y),
                    *weights = sums.weight.ptr<float>(y);
        float* __restrict toR = sums.light.row(0, y);
        float* __restrict toG = sums.light.row(1, y);
        float* __restrict toB = sums.light.row(2, y);
#pragma GCC ivdep
        for (int x = 0; x < clipped.width(); ++x) {
            const Color least = Color{r[x], g[x], b[x]} * weights[x];
            const Color light{toR[x], toG[x], toB[x]};
            const float rest = luminosity(light) / (luminosity(least) + 1e-20f);
            const Color kept = mix(light, least, smoothstep(0.75f, 0.4f, rest));
            toR[x] = kept.r;
            toG[x] = kept.g;
            toB[x] = kept.b;
        }
    }
}

static VECTORIZED bool isRowClipped(const Tile& pixels, Color inverseClipping)
{
    const float *r = pixels.row(0, 0), *g = pixels.row(1, 0), *b = pixels.row(2, 0);
    int open = 0;
    for (int x = 0; x < pixels.width(); ++x)
        open |= largest(Color{r[x], g[x], b[x]} * inverseClipping) < firstClipped;
    return !open;
}

// Whether a frame has nothing to tell of a part, which is found out sooner than it is moved there.
static bool isClipped(const MergeFrame& frame, QRect part)
{
    const Color inverseClipping
        = eachChannel(frame.clippedFrom, [](float value) { return 1 / value; });
    const QRect needed = frame.toFrame[1].mapRect(part).adjusted(-4, -4, 4, 4)
        & QRect(0, 0, frame.pixels.cols, frame.pixels.rows);
    for (int y = needed.top(); y <= needed.bottom(); ++y)
        if (!isRowClipped(
                readTile(frame.pixels, {needed.x(), y, needed.width(), 1}), inverseClipping))
            return false;
    return true;
}

static Tile blackTile(QRect rect)
{
    Tile tile(rect);
    for (cv::Mat& plane : tile.planes)
        plane = 0;
    return tile;
}

// Where nothing moved, there is nothing to read of the map.
static bool isTrustedIn(const cv::Mat& trust, int reduction, QRect part)
{
    double least = 1;
    if (!trust.empty())
        cv::minMaxLoc(partOfMap(trust, reduction, part), &least);
    return least >= 1;
}

static void add(
    const MergeFrame& frame, const cv::Mat& trust, int reduction, bool isReference, Sums& sums)
{
    const QRect part = sums.light.rect();
    Tile around(part.adjusted(-2, -2, 2, 2));
    readMoved(frame.pixels, frame.toFrame, around);
    const Color full = frame.clippedFrom, inverseClipping{1 / full.r, 1 / full.g, 1 / full.b};
    const auto [fullness, fullest] = fullnessOf(around, inverseClipping);
    const Tile values = around.inside(part);
    const cv::Mat preference
        = frame.advantage > 0 ? preferenceOf(frame, around, fullness) : cv::Mat();
    const cv::Mat glare
        = frame.isDarkest && fullest > firstClipped ? glareOf(around, inverseClipping) : cv::Mat();
    if (isReference && fullest > nearlyFull)
        sums.clipped = Tile(part);
    Tile light(QRect(0, 0, part.width(), 1));
    const bool isTrusted = isTrustedIn(trust, reduction, part);
    std::vector<float> trusted(part.width(), 1.f);
    const std::vector<float> one(part.width(), 1.f), nothing(part.width());
    for (int y = 0; y < part.height(); ++y) {
        if (!isTrusted)
            enlargeRow(trust, 0, reduction, part.y() + y, part.x(), part.width(), trusted.data());
        for (int channel = 0; channel < 3; ++channel)
            frame.curve->findLight(values.row(channel, y), light.row(channel, 0), part.width());
        const RowOfFrame row{light.row(0, 0), light.row(1, 0), light.row(2, 0),
            fullness.ptr<float>(y + 2) + 2, trusted.data(),
            preference.empty() ? one.data() : preference.ptr<float>(y + 2) + 2,
            glare.empty() ? nothing.data() : glare.ptr<float>(y + 2) + 2, frame.gain,
            float(std::exp2(frame.stops)), frame.leastWeight};
        addRow(row, sums.light.row(0, y), sums.light.row(1, y), sums.light.row(2, y),
            sums.weight.ptr<float>(y), part.width());
        if (isReference && sums.clipped.width() > 0)
            findClipped(row, sums.clipped.row(0, y), sums.clipped.row(1, y), sums.clipped.row(2, y),
                part.width());
    }
}

// The reference alone, but brighter where it is clipped.
static void extendReference(const MergeFrame& reference, const Trust& trust, Sums& sums)
{
    const QRect part = sums.light.rect();
    Tile values(part);
    bool isRead = false;
    std::vector<float> share(part.width()), stops(part.width());
    for (int y = 0; y < part.height(); ++y) {
        const auto enlarge = [&](int channel, std::vector<float>& row) {
            enlargeRow(trust.beyondReference, channel, trust.reduction, part.y() + y, part.x(),
                part.width(), row.data());
        };
        enlarge(3, share);
        if (std::none_of(share.begin(), share.end(), [](float some) { return some > 0; }))
            continue;
        if (!isRead)
            readMoved(reference.pixels, reference.toFrame, values);
        isRead = true;
        const float* weights = sums.weight.ptr<float>(y);
        for (int channel = 0; channel < 3; ++channel) {
            enlarge(channel, stops);
            const float* value = values.row(channel, y);
            float* light = sums.light.row(channel, y);
            for (int x = 0; x < part.width(); ++x)
                light[x] = mix(light[x],
                    weights[x] * (*reference.curve)(value[x]) * fastExp2(stops[x]), share[x]);
        }
    }
}

static VECTORIZED void joinRow(const float* r, const float* g, const float* b, const float* weights,
    float* __restrict out, int count)
{
    constexpr float largestHalfFloat = 65504;
    for (int x = 0; x < count; ++x) {
        const float share = 1 / std::max(weights[x], 1e-20f);
        out[3 * x] = std::min(r[x] * share, largestHalfFloat);
        out[3 * x + 1] = std::min(g[x] * share, largestHalfFloat);
        out[3 * x + 2] = std::min(b[x] * share, largestHalfFloat);
    }
}

// Half floats have finer steps than the noise of any frame and take half the room of floats.
static void write(const Sums& sums, cv::Mat& light)
{
    const QRect part = sums.light.rect();
    std::vector<float> row(3 * part.width());
    for (int y = 0; y < part.height(); ++y) {
        joinRow(sums.light.row(0, y), sums.light.row(1, y), sums.light.row(2, y),
            sums.weight.ptr<float>(y), row.data(), part.width());
        cv::hal::cvt32f16f(
            row.data(), light.ptr<cv::float16_t>(part.y() + y) + 3 * part.x(), int(row.size()));
    }
}

cv::Mat mergedLight(
    const std::vector<MergeFrame>& frames, int reference, const Trust& trust, std::stop_token stop)
{
    const cv::Mat& pixels = frames[reference].pixels;
    cv::Mat light(pixels.rows, pixels.cols, CV_16FC3);
    const bool isDone = forEachPart(QRect(0, 0, light.cols, light.rows), 0, stop, [&](QRect part) {
        Sums sums{blackTile(part), cv::Mat::zeros(part.height(), part.width(), CV_32FC1), {}};
        for (int frame = 0; frame < int(frames.size()); ++frame)
            // The reference and the darkest frame speak where all are clipped.
            if (frame == reference || frames[frame].isDarkest || !isClipped(frames[frame], part))
                add(frames[frame], trust.ofFrames.empty() ? cv::Mat() : trust.ofFrames[frame],
                    trust.reduction, frame == reference, sums);
        keepGlitter(sums);
        if (!trust.beyondReference.empty())
            extendReference(frames[reference], trust, sums);
        write(sums, light);
    });
    return isDone ? light : cv::Mat();
}
