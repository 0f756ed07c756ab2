#include "merging/mergedLight.h"

#include "merging/MovedFrame.h"
#include "pictures/parts.h"
#include "pictures/readTile.h"

#include <opencv2/imgproc.hpp>

namespace {

// Sums of a tile: its light and what the light weighs.
struct Sums {
    Tile light;
    cv::Mat weight;
};

struct RowOfFrame {
    const float *r, *g, *b; // values
    const float* fullness; // of the sensor, 1 where it is clipped
    const float* trust;
    const float* preference; // how much more it counts than others
    const float* curve;
    Color gain, inverseClipping;
    float time, least;
    float glare; // light to add where all colors are clipped
};

}

// What is clipped in the darkest frame too is a lamp or the sun. Nobody knows how bright, but
// white.
static constexpr float glareOfLamps = 2;

static inline float lightOf(const float* curve, float value)
{
    const float place = clamped(value) * LightCurve::steps;
    const int index = int(place);
    return curve[index] + (curve[index + 1] - curve[index]) * (place - index);
}

static VECTORIZED void addRow(const RowOfFrame& from, float* __restrict r, float* __restrict g,
    float* __restrict b, float* __restrict weights, int count)
{
    const float *fromR = from.r, *fromG = from.g, *fromB = from.b;
    const float *fullness = from.fullness, *trust = from.trust, *preference = from.preference,
                *curve = from.curve;
    const Color scale = from.inverseClipping, gain = from.gain * (1 / from.time);
    const float time = from.time, least = from.least, glare = from.glare;
#pragma GCC ivdep
    for (int x = 0; x < count; ++x) {
        const Color value{fromR[x], fromG[x], fromB[x]};
        const Color light{
            lightOf(curve, value.r), lightOf(curve, value.g), lightOf(curve, value.b)};
        const float weight
            = std::max(weightOfPixel(fullness[x], largest(light), time) * preference[x], least)
            * trust[x];
        const float share = weight * (1 + glare * smoothstep(0.985f, 1, smallest(value * scale)));
        r[x] += share * light.r * gain.r;
        g[x] += share * light.g * gain.g;
        b[x] += share * light.b * gain.b;
        weights[x] += weight;
    }
}

// A row of a reduced map at full size.
static void enlargeRow(
    const cv::Mat& map, int channel, int reduction, int y, int left, int count, float* out)
{
    const auto place = [=](int pixel, int size) {
        return clamped((pixel + 0.5f) / reduction - 0.5f, 0, size - 1);
    };
    const float placeY = place(y, map.rows);
    const int row = int(placeY), channels = map.channels();
    const float* above = map.ptr<float>(row) + channel;
    const float* below = map.ptr<float>(std::min(row + 1, map.rows - 1)) + channel;
    for (int x = 0; x < count; ++x) {
        const float placeX = place(left + x, map.cols);
        const int first = int(placeX) * channels;
        const int second = std::min(int(placeX) + 1, map.cols - 1) * channels;
        const float shareX = placeX - int(placeX);
        out[x] = mix(mix(above[first], above[second], shareX),
            mix(below[first], below[second], shareX), placeY - row);
    }
}

static VECTORIZED float findFullness(
    const float* r, const float* g, const float* b, Color inverseClipping, float* out, int count)
{
    float most = 0;
    for (int x = 0; x < count; ++x) {
        out[x] = largest(Color{r[x], g[x], b[x]} * inverseClipping);
        most = std::max(most, out[x]);
    }
    return most;
}

static VECTORIZED void raise(float* __restrict fullness, const float* nearby, int count)
{
    for (int x = 0; x < count; ++x)
        fullness[x] = mix(fullness[x], nearby[x], smoothstep(0.45f, 0.75f, fullness[x]));
}

// How full the sensor was, 0 to 1. Beside a clipped place bright pixels are clipped in part, though
// they may not look so.
static cv::Mat fullnessOf(const Tile& values, Color inverseClipping)
{
    cv::Mat fullness(values.height(), values.width(), CV_32FC1);
    float most = 0;
    for (int y = 0; y < values.height(); ++y)
        most = std::max(most,
            findFullness(values.row(0, y), values.row(1, y), values.row(2, y), inverseClipping,
                fullness.ptr<float>(y), values.width()));
    if (most < nearlyFull)
        return fullness;
    cv::Mat nearby;
    cv::dilate(fullness, nearby, {});
    cv::GaussianBlur(nearby, nearby, {3, 3}, 0);
    for (int y = 0; y < values.height(); ++y)
        raise(fullness.ptr<float>(y), nearby.ptr<float>(y), values.width());
    return fullness;
}

static VECTORIZED void findDetail(const float* highest, float* __restrict lowest, int count)
{
    for (int x = 0; x < count; ++x)
        lowest[x] = smoothstep(0.1f, 0.25f, highest[x] - lowest[x]);
}

// Fine detail hides noise, and moving a frame costs most of it.
static cv::Mat detailOf(const cv::Mat& fullness)
{
    cv::Mat highest, lowest;
    cv::dilate(fullness, highest, {});
    cv::erode(fullness, lowest, {});
    for (int y = 0; y < fullness.rows; ++y)
        findDetail(highest.ptr<float>(y), lowest.ptr<float>(y), fullness.cols);
    return lowest;
}

static VECTORIZED void findPreference(const float* r, const float* g, const float* b,
    const float* curve, float advantage, float* __restrict detail, int count)
{
#pragma GCC ivdep
    for (int x = 0; x < count; ++x) {
        const Color value{r[x], g[x], b[x]};
        const float brightest = largest(value);
        // Files halve their colors: beside a colored lamp the weaker ones are lost.
        const float colorsLeft = clamped(10 * smallest(value) / (brightest + 0.001f));
        detail[x] = 1
            + advantage * colorsLeft
                * std::max(smoothstep(0.01f, 0.06f, lightOf(curve, brightest)), 10 * detail[x]);
    }
}

// How much more each pixel of a frame counts than those of others that had to be moved.
static cv::Mat preferenceOf(const MergeFrame& frame, const Tile& values, const cv::Mat& fullness)
{
    cv::Mat preference = detailOf(fullness);
    for (int y = 0; y < values.height(); ++y)
        findPreference(values.row(0, y), values.row(1, y), values.row(2, y),
            frame.curve->light.data(), frame.advantage, preference.ptr<float>(y), values.width());
    return preference;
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

static void add(const MergeFrame& frame, const cv::Mat& trust, int reduction, Sums& sums)
{
    const QRect part = sums.light.rect();
    Tile around(part.adjusted(-2, -2, 2, 2));
    readMoved(frame.pixels, frame.toFrame, around);
    const Color full = frame.clippedFrom, inverseClipping{1 / full.r, 1 / full.g, 1 / full.b};
    const cv::Mat fullness = fullnessOf(around, inverseClipping);
    const Tile values = around.inside(part);
    const cv::Mat preference
        = frame.advantage > 0 ? preferenceOf(frame, around, fullness) : cv::Mat();
    std::vector<float> trusted(part.width(), 1.f);
    const std::vector<float> none(part.width(), 1.f);
    for (int y = 0; y < part.height(); ++y) {
        if (!trust.empty())
            enlargeRow(trust, 0, reduction, part.y() + y, part.x(), part.width(), trusted.data());
        const RowOfFrame row{values.row(0, y), values.row(1, y), values.row(2, y),
            fullness.ptr<float>(y + 2) + 2, trusted.data(),
            preference.empty() ? none.data() : preference.ptr<float>(y + 2) + 2,
            frame.curve->light.data(), frame.gain, inverseClipping, float(std::exp2(frame.stops)),
            frame.leastWeight, frame.isDarkest ? glareOfLamps : 0};
        addRow(row, sums.light.row(0, y), sums.light.row(1, y), sums.light.row(2, y),
            sums.weight.ptr<float>(y), part.width());
    }
}

static VECTORIZED void writeRow(
    const float* r, const float* g, const float* b, const float* weights, float* out, int count)
{
    for (int x = 0; x < count; ++x) {
        const float share = 1 / std::max(weights[x], 1e-20f);
        out[3 * x] = r[x] * share;
        out[3 * x + 1] = g[x] * share;
        out[3 * x + 2] = b[x] * share;
    }
}

// The reference alone, but brighter where it is clipped.
static void extendReference(
    const MergeFrame& reference, const Trust& trust, QRect rect, cv::Mat& light)
{
    Tile values(rect);
    bool isRead = false;
    std::vector<float> share(rect.width()), stops(rect.width());
    for (int y = 0; y < rect.height(); ++y) {
        const auto enlarge = [&](int channel, std::vector<float>& row) {
            enlargeRow(trust.beyondReference, channel, trust.reduction, rect.y() + y, rect.x(),
                rect.width(), row.data());
        };
        enlarge(3, share);
        if (std::none_of(share.begin(), share.end(), [](float part) { return part > 0; }))
            continue;
        if (!isRead)
            readMoved(reference.pixels, reference.toFrame, values);
        isRead = true;
        for (int channel = 0; channel < 3; ++channel) {
            enlarge(channel, stops);
            const float* value = values.row(channel, y);
            float* row = light.ptr<float>(rect.y() + y) + 3 * rect.x() + channel;
            for (int x = 0; x < rect.width(); ++x)
                row[3 * x]
                    = mix(row[3 * x], (*reference.curve)(value[x]) * fastExp2(stops[x]), share[x]);
        }
    }
}

cv::Mat mergedLight(
    const std::vector<MergeFrame>& frames, int reference, const Trust& trust, std::stop_token stop)
{
    const cv::Mat& pixels = frames[reference].pixels;
    cv::Mat light(pixels.rows, pixels.cols, CV_32FC3);
    const bool isDone = forEachPart(QRect(0, 0, light.cols, light.rows), 0, stop, [&](QRect part) {
        Sums sums{Tile(part), cv::Mat::zeros(part.height(), part.width(), CV_32FC1)};
        for (cv::Mat& plane : sums.light.planes)
            plane = 0;
        for (int frame = 0; frame < int(frames.size()); ++frame)
            // These two speak where all are clipped.
            if (frame == reference || frames[frame].isDarkest || !isClipped(frames[frame], part))
                add(frames[frame], trust.ofFrames.empty() ? cv::Mat() : trust.ofFrames[frame],
                    trust.reduction, sums);
        for (int y = 0; y < part.height(); ++y)
            writeRow(sums.light.row(0, y), sums.light.row(1, y), sums.light.row(2, y),
                sums.weight.ptr<float>(y), light.ptr<float>(part.y() + y) + 3 * part.x(),
                part.width());
        if (!trust.beyondReference.empty())
            extendReference(frames[reference], trust, part, light);
    });
    return isDone ? light : cv::Mat();
}
