#include "effects/SceneRendering.h"
#include "effects/sceneLight.h"
#include "light/Distribution.h"
#include "light/LocalTone.h"
#include "light/SceneTones.h"
#include "light/forRows.h"
#include "light/tone.h"

#include <tbb/parallel_invoke.h>

// Some pixels of the map, enough to judge it.
static std::vector<float> sampleOf(const cv::Mat& plane)
{
    std::vector<float> values;
    for (size_t i = 0; i < plane.total(); i += 11)
        values.push_back(plane.ptr<float>()[i]);
    return values;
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
static void turnIntoGain(cv::Mat& detail, const cv::Mat& stops, const SceneTones& tones)
{
    constexpr float blacks = 0.45f; // how much deeper they become
    forRows(stops.rows, [&](int begin, int end) {
        for (int y = begin; y < end; ++y) {
            const float* before = stops.ptr<float>(y);
            float* __restrict gain = detail.ptr<float>(y);
            for (int x = 0; x < stops.cols; ++x) {
                const float after = tones(before[x], gain[x]);
                gain[x] = after - lossOfBlacks(after, blacks) - before[x];
            }
        }
    });
}

// Less contrast makes colors pale. Strong ones would lose their detail, though, and greys show a
// tint. Light that hardly rises above noise has no color that anybody knows.
inline static Color vivid(Color light, float noise)
{
    const float paleness = clamped(smallest(light) / std::max(largest(light), 1e-6f));
    const float y = luminosity(light), known = y * y / (y * y + noise * noise + 1e-20f);
    return saturated(light, known * (1 + 0.6f * paleness * (1 - paleness)));
}

// Colored signs are many times brighter than the wall that they light, but a screen has no stronger
// red or blue for them: they fade, else nobody could read them. Pale light needn't.
inline static float fadingOf(Color light)
{
    const float paleness = clamped(smallest(light) / std::max(largest(light), 1e-6f));
    return mix(
        usualFading, 1, smoothstep(2.5f, 5, luminosity(light)) * smoothstep(0.7f, 0, paleness));
}

namespace {

struct SceneGain {
    GuidedGain gain;
    float exposure = 0, darkest = 0; // stops
    float noise = 0; // light
};

}

VECTORIZED static void renderScene(const SceneGain& scene, const Place& place, Tile& tile)
{
    const float factor = std::exp2(scene.exposure), darkest = scene.darkest, noise = scene.noise;
    forEachGuidedPixel(
        tile, place, scene.gain,
        [=](Color light) { return std::max(stopsOfScene(light * factor), darkest); },
        // GCC would call it for every pixel, ten times slower.
        [=](Color light, float gain) __attribute__((always_inline)) {
            const Color shown = vivid(light * factor, noise) * gain;
            return displayValues(
                shown, [](float x) { return shoulder(x); }, fadingOf(shown));
        });
}

static float colorOfWhites(const Tile& map)
{
    std::vector<float> seen, strongest;
    for (int y = 0; y < map.height(); y += 3)
        for (int x = 0; x < map.width(); x += 4) {
            const Color light{map.row(0, y)[x], map.row(1, y)[x], map.row(2, y)[x]};
            seen.push_back(stopsOfScene(light));
            strongest.push_back(fastLog2(std::max(largest(light), 1e-6f)));
        }
    return Distribution(strongest).quantile(0.97) - Distribution(seen).quantile(0.97);
}

TileWork toneMapping(const EffectInput& input, bool hasAnyExposure)
{
    if (!hasAnyExposure)
        return toneOfPhotograph(input);
    const float exposure = displayExposure(input.picture);
    const float brightestExposure = float(input.picture.brightestExposure);

    cv::Mat stops = stopsOfScene(input.map, exposure);
    const Distribution tones(sampleOf(stops));
    const float darkest = std::max(tones.quantile(0.01) - 2, tones.quantile(0.995) - 18);
    stops = cv::max(stops, darkest);
    cv::Mat detail;
    float whites = 0;
    BrightPart bright;
    tbb::parallel_invoke([&] { detail = localDetail(stops, 1, [](float) { return 1.f; }); },
        [&] { whites = colorOfWhites(input.map); },
        [&] {
            bright = BrightPart::of(stops, input.picture.orientation, input.picture.lightValue);
        });
    turnIntoGain(detail, stops,
        SceneTones(sampleOf(stops), sampleOf(detail),
            {brightestExposure, input.picture.isMiddleDark, input.picture.lightValue, whites,
                bright}));

    const float noise
        = input.picture.isMerged ? 0.002f * std::exp2(exposure - brightestExposure) : 0;
    const SceneGain scene{
        GuidedGain(stops, detail, {0.02f, -0.75f, 0.5f}), exposure, darkest, noise};
    return [scene](const Place& place, Tile& tile) { renderScene(scene, place, tile); };
}
