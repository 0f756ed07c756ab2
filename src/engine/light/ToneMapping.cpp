#include "light/Distribution.h"
#include "light/LocalTone.h"
#include "light/SceneRendering.h"
#include "light/forRows.h"
#include "light/sceneLight.h"
#include "light/tone.h"

namespace {

struct Style {
    float range; // stops that the scene may fill on the display
    float lowestSlope, highestSlope; // of the large differences
    float detail; // how much of it is kept
    float blacks, saturation;
};
constexpr Style mergedStyle{7.5f, 0.35f, 1, 1.45f, 0.5f, 1};
constexpr Style singleStyle{6.5f, 0.6f, 0.85f, 1.2f, 0.45f, 1};

// Large differences shrink towards the middle tone, fine detail grows a little.
struct Compression {
    float middle = 0, slope = 1, mostDetail = 1;

    float operator()(float stops, float detail) const
    {
        const float strength = std::min(mostDetail, 3 * slope) - slope; // more would make rims
        return middle + slope * (stops - middle) + strength * detail;
    }
};

// Some pixels of the map, enough to judge it.
struct Sample {
    std::vector<float> stops, detail;

    static std::vector<float> of(const cv::Mat& plane)
    {
        std::vector<float> values;
        for (size_t i = 0; i < plane.total(); i += 3)
            values.push_back(plane.ptr<float>()[i]);
        return values;
    }

    Distribution after(const Compression& compression) const
    {
        std::vector<float> tones(stops.size());
        std::transform(stops.begin(), stops.end(), detail.begin(), tones.begin(), compression);
        return Distribution(tones);
    }
};

}

static float rangeOf(const Distribution& stops)
{
    return stops.quantile(0.995) - stops.quantile(0.01);
}

// Only as much as it needs to fit the display.
static Compression fittingCompression(const Sample& sample, const Style& style)
{
    const Distribution scene(sample.stops);
    Compression compression{scene.quantile(0.5), style.highestSlope, style.detail};
    if (rangeOf(scene) <= style.range)
        return compression;
    float low = style.lowestSlope, high = style.highestSlope;
    for (int i = 0; i < 6; ++i) {
        compression.slope = (low + high) / 2;
        (rangeOf(sample.after(compression)) > style.range ? high : low) = compression.slope;
    }
    return compression;
}

// Brings middle and bright tones to their places, but a night stays a night.
static float fittingExposure(const Sample& sample, const Compression& compression, bool isMerged)
{
    const Distribution tones = sample.after(compression);
    const float bright = tones.quantile(0.97);
    const float wanted = (-2.3f - tones.quantile(0.5) - bright) / 2;
    if (isMerged)
        return clamped(wanted, -1.2f, 1.2f);
    // The photographer exposed a single picture as it is. Most of what the compression took from
    // the bright tones is given back, else lamps and windows turn grey in a dark picture.
    const float lost = 0.75f * (Distribution(sample.stops).quantile(0.97) - bright);
    return clamped(wanted, lost - 0.2f, lost + 0.2f);
}

VECTORIZED static void readStops(
    const Tile& map, float exposure, cv::Mat& stops, int begin, int end)
{
    for (int y = begin; y < end; ++y) {
        const float *r = map.row(0, y), *g = map.row(1, y), *b = map.row(2, y);
        float* __restrict out = stops.ptr<float>(y);
#pragma GCC ivdep
        for (int x = 0; x < stops.cols; ++x)
            out[x] = stopsOfScene(Color{r[x], g[x], b[x]}) + exposure;
    }
}

static cv::Mat stopsOfScene(const Tile& map, float exposure)
{
    cv::Mat stops(map.height(), map.width(), CV_32FC1);
    forRows(stops.rows, [&](int begin, int end) { readStops(map, exposure, stops, begin, end); });
    return stops;
}

// Turns what detail each place has into what it gains to fit the display, both in stops.
VECTORIZED static void turnIntoGain(cv::Mat& detail, const cv::Mat& stops, Compression compression,
    float exposure, float blacks, int begin, int end)
{
    for (int y = begin; y < end; ++y) {
        const float* before = stops.ptr<float>(y);
        float* __restrict gain = detail.ptr<float>(y);
#pragma GCC ivdep
        for (int x = 0; x < stops.cols; ++x) {
            const float after = compression(before[x], gain[x]) + exposure;
            gain[x] = after - lossOfBlacks(after, blacks) - before[x];
        }
    }
}

namespace {

struct SceneGain {
    GuidedGain gain;
    float exposure, darkest, saturation;
};

}

VECTORIZED static void renderScene(const SceneGain& scene, const Place& place, Tile& tile)
{
    const float factor = std::exp2(scene.exposure), darkest = scene.darkest;
    const float saturation = scene.saturation;
    forEachGuidedPixel(
        tile, place, scene.gain,
        [=](Color light) { return std::max(stopsOfScene(light * factor), darkest); },
        [=](Color light, float gain) {
            return displayValues(
                saturated(light * factor, saturation) * gain, [](float x) { return shoulder(x); });
        });
}

TileWork toneMapping(const EffectInput& input, bool isMerged)
{
    const Style& style = isMerged ? mergedStyle : singleStyle;
    const bool isScene = input.picture.isSceneLight;
    const float cameraExposure = displayExposure(input.picture);

    cv::Mat stops = isScene ? stopsOfScene(input.map, cameraExposure) : stopsOf(input.map);
    const Distribution scene(Sample::of(stops));
    const float darkest = std::max(scene.quantile(0.01) - 2, scene.quantile(0.995) - 18);
    if (isScene) // display values have an end of their own
        stops = cv::max(stops, darkest);
    cv::Mat detail = localDetail(stops, 1, [](float) { return 1.f; });

    const Sample sample{Sample::of(stops), Sample::of(detail)};
    const Compression compression = fittingCompression(sample, style);
    const float exposure = fittingExposure(sample, compression, isMerged);

    forRows(stops.rows, [&](int begin, int end) {
        turnIntoGain(detail, stops, compression, exposure, style.blacks, begin, end);
    });
    const GuidedGain gain(stops, detail, {0.02f, -0.75f, 0.5f});
    if (!isScene)
        return [gain](const Place& place, Tile& tile) { gain.applyToDisplayValues(place, tile); };
    return [scene = SceneGain{gain, cameraExposure, darkest, style.saturation}](
               const Place& place, Tile& tile) { renderScene(scene, place, tile); };
}
