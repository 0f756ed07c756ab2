#include "merging/DuskPlaces.h"

#include "effects/Denoise.h"
#include "light/forRows.h"
#include "merging/ColorNoise.h"
#include "merging/ToldLight.h"
#include "merging/reducedFrame.h"
#include "merging/toneTable.h"
#include "pictures/readTile.h"

#include <opencv2/imgproc.hpp>
#include <tbb/parallel_invoke.h>

// Roots spread the dark. They reach 1 at this light of the reference, and dusk ends before.
static constexpr float brightest = 0.25f;

static float rootOf(float light) { return std::sqrt(clamped(light / brightest)); }

// ---- where it is

namespace {

// What the frames tell of a place: all of them, and those that got no more light than the
// reference.
struct Told {
    ToldLight byAll, byShort;
    float possibleWeight = 0; // if all could be trusted

    float shortShare() const { return byShort.weight / std::max(byAll.weight, 1e-20f); }
    float missing() const { return possibleWeight / std::max(byAll.weight, 1e-20f); }
};

}

static Told toldOf(int place, const std::vector<cv::Mat>& reduced,
    const std::vector<MergeFrame>& frames, const std::vector<float>& times, int reference,
    const std::vector<cv::Mat>& trust)
{
    const auto valuesIn = [&](int i) { return reduced[i].ptr<float>() + 3 * place; };
    Told told;
    const float expected = largest(lightOf(frames[reference], valuesIn(reference)));
    for (int i = 0; i < int(frames.size()); ++i) {
        if (valuesIn(i)[0] < 0)
            continue;
        const float time = times[i];
        if (i <= reference || expected * time < 0.6f) // else it would be clipped
            told.possibleWeight += weightOfPixel(0, expected * time, time);
        const ToldLight byFrame = toldBy(frames[i], valuesIn(i), time, trustAt(place, trust[i]));
        told.byAll.add(byFrame);
        if (i <= reference)
            told.byShort.add(byFrame);
    }
    return told;
}

// What all frames tell where the short ones tell a tone, as far as it is known.
static LightCurve asOthersTell(
    const cv::Mat& byShort, const cv::Mat& byAll, const cv::Mat& isKnown, int channel)
{
    constexpr int bins = 24;
    std::array<float, bins> differences{};
    std::array<std::vector<float>, bins> found;
    for (size_t i = 0; i < isKnown.total(); ++i)
        if (isKnown.ptr<float>()[i] > 0) {
            const float root = rootOf(byShort.ptr<float>()[3 * i + channel]);
            found[partOfTone(differences, root)].push_back(
                rootOf(byAll.ptr<float>()[3 * i + channel]) - root);
        }

    float last = 0;
    for (int bin = bins - 1; bin >= 0; --bin) {
        // What is darker than all that is known differs less, and a few places may be anything.
        last *= (bin + 0.5f) / (bin + 1.5f);
        std::vector<float>& some = found[bin];
        if (!some.empty()) {
            const auto middle = some.begin() + some.size() / 2;
            std::nth_element(some.begin(), middle, some.end());
            last = mix(last, *middle, some.size() / (some.size() + isKnown.total() / 1000.f));
        }
        differences[bin] = last * smoothstep(0.7f, 0.4f, float(bin) / bins);
    }
    return LightCurve::fromFunction(
        [&](float root) { return clamped(root + readTone(differences, root)); });
}

static bool isFullyTrusted(int place, const std::vector<cv::Mat>& trust)
{
    return std::ranges::all_of(
        trust, [=](const cv::Mat& map) { return map.empty() || map.ptr<float>()[place] > 0.99f; });
}

DuskPlaces duskPlacesIn(const std::vector<cv::Mat>& reduced, const std::vector<MergeFrame>& frames,
    int reference, const std::vector<cv::Mat>& trust)
{
    std::vector<float> times;
    for (const MergeFrame& frame : frames)
        times.push_back(float(std::exp2(frame.stops)));
    const auto toldAt
        = [&](int place) { return toldOf(place, reduced, frames, times, reference, trust); };
    const cv::Size size = reduced[reference].size();
    DuskPlaces dusk{cv::Mat(size, CV_32FC1)};
    forRows(size.height, [&](int begin, int end) {
        for (int place = begin * size.width; place < end * size.width; ++place) {
            float& share = dusk.share.ptr<float>()[place] = 0;
            if (isFullyTrusted(place, trust))
                continue;
            const Told told = toldAt(place);
            share = std::sqrt(told.shortShare()) * smoothstep(1.5f, 3, told.missing())
                * smoothstep(0.8f, 0.4f, rootOf(largest(told.byShort.mean())));
        }
    });
    double most = 0;
    cv::minMaxLoc(dusk.share, nullptr, &most);
    if (most < 0.1)
        return {};
    cv::GaussianBlur(dusk.share, dusk.share, {}, 1);

    // Every second pixel tells enough of the tones.
    const cv::Size half((size.width + 1) / 2, (size.height + 1) / 2);
    cv::Mat byShort(half, CV_32FC3), byAll(half, CV_32FC3), isKnown(half, CV_32FC1);
    forRows(half.height, [&](int begin, int end) {
        for (int y = begin; y < end; ++y)
            for (int x = 0; x < half.width; ++x) {
                const Told told = toldAt(2 * y * size.width + 2 * x);
                isKnown.at<float>(y, x) = told.shortShare() < 0.5f && told.missing() < 1.1f;
                byShort.at<Color>(y, x) = told.byShort.mean();
                byAll.at<Color>(y, x) = told.byAll.mean();
            }
    });
    // Single pixels would tell of their noise.
    const cv::Size around(5, 5);
    tbb::parallel_invoke([&] { cv::blur(byShort, byShort, around); },
        [&] { cv::blur(byAll, byAll, around); },
        [&] { cv::erode(isKnown, isKnown, cv::Mat::ones(around, CV_8U)); });
    tbb::parallel_for(0, 3, [&](int channel) {
        dusk.asOthersTell[channel] = asOthersTell(byShort, byAll, isKnown, channel);
    });
    return dusk;
}

// ---- what is done about it

template <class F> static void changeEach(Tile& tile, F f)
{
    for (cv::Mat& plane : tile.planes)
        for (int y = 0; y < plane.rows; ++y)
            for (float *value = plane.ptr<float>(y), *end = value + plane.cols; value < end;
                 ++value)
                *value = f(*value);
}

// In roots of light noise fades with brightness, and it is rather fine: all else is structure.
static NoiseProfile noiseOfRoots(const MergeFrame& frame)
{
    std::vector<Tile> samples = noiseSamples(frame.pixels);
    for (Tile& sample : samples)
        changeEach(sample, [&](float value) { return rootOf((*frame.curve)(value)); });
    NoiseProfile noise = measuredNoise(samples);
    for (NoiseProfile::Plane& plane : noise.planes) {
        const float coarsest = &plane == &noise.planes[0] ? 1.5f : 5;
        for (size_t i = 1; i < plane.deviation.size(); ++i)
            plane.deviation[i] = std::min(plane.deviation[i], plane.deviation[i - 1]);
        for (float& coarseness : plane.coarseness)
            coarseness = std::min(coarseness, coarsest);
    }
    return noise;
}

// Small ones, so that all cores have some: there is little dusk in most pictures.
static std::vector<QRect> partsWithDusk(const DuskPlaces& dusk, int reduction, const cv::Mat& light)
{
    const int side = 192 / reduction;
    const cv::Mat isDusk = dusk.share > 0.01;
    std::vector<QRect> parts;
    for (int y = 0; y < isDusk.rows; y += side)
        for (int x = 0; x < isDusk.cols; x += side) {
            const cv::Rect part = cv::Rect(x, y, side, side) & cv::Rect({}, isDusk.size());
            const cv::Rect found = cv::boundingRect(isDusk(part)) + part.tl();
            if (found.empty())
                continue;
            const QRect around(found.x - 1, found.y - 1, found.width + 2, found.height + 2);
            parts.push_back(QRect(around.topLeft() * reduction, around.size() * reduction)
                & QRect(0, 0, light.cols, light.rows));
        }
    return parts;
}

void calmDusk(cv::Mat& light, const MergeFrame& reference, const Trust& trust, std::stop_token stop)
{
    const DuskPlaces& dusk = trust.dusk;
    if (light.empty() || dusk.share.empty())
        return;
    const DenoiseStrength strength{.luminance = 38, .color = 100};
    const int reach = reachOfDenoise(strength, 1);
    const NoiseProfile noise = noiseOfRoots(reference);
    const std::vector<QRect> parts = partsWithDusk(dusk, trust.reduction, light);
    std::vector<cv::Mat> calm(parts.size()); // they look at each other, so they change at the end
    tbb::parallel_for(size_t(0), parts.size(), [&](size_t i) {
        if (stop.stop_requested())
            return;
        const QRect part = parts[i];
        Tile tile = readTile(light, part.adjusted(-reach, -reach, reach, reach));
        changeEach(tile, rootOf);
        denoise(tile, noise, strength, 1);
        const Tile roots = tile.inside(part);

        const cv::Rect rect(part.x(), part.y(), part.width(), part.height());
        cv::Mat result;
        light(rect).convertTo(result, CV_32F);
        std::vector<float> shares(rect.width);
        for (int y = 0; y < rect.height; ++y) {
            enlargeRow(
                dusk.share, 0, trust.reduction, rect.y + y, rect.x, rect.width, shares.data());
            for (int channel = 0; channel < 3; ++channel) {
                float* row = result.ptr<float>(y) + channel;
                for (int x = 0; x < rect.width; ++x) {
                    const float root = dusk.asOthersTell[channel](roots.row(channel, y)[x]);
                    row[3 * x] = mix(row[3 * x], root * root * brightest, shares[x]);
                }
            }
        }
        result.convertTo(calm[i], CV_16F);
    });
    for (size_t i = 0; i < parts.size() && !stop.stop_requested(); ++i)
        calm[i].copyTo(
            light(cv::Rect(parts[i].x(), parts[i].y(), parts[i].width(), parts[i].height())));
}
