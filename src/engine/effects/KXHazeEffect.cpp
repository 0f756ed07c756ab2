#include "effects/Effect.h"
#include "effects/neutral.h"
#include "effects/wideMaps.h"
#include "light/TileColors.h"

#include <opencv2/imgproc.hpp>

// Haze lifts even the darkest channel of dark things towards the color of the air ("Single Image
// Haze Removal Using Dark Channel Prior").

namespace {

struct Haze {
    Color air; // linear light
    Lines density; // over how bright a pixel looks
    cv::Mat glow; // how bright mist would be at each place, beside the air
};

}

static float looks(Color light) { return fastPow(std::max(luminosity(light), 0.f), 1 / 2.2f); }

static cv::Mat darkest(const Tile& light, Color air, int radius)
{
    const cv::Mat r = light.planes[0] / air.r, g = light.planes[1] / air.g,
                  b = light.planes[2] / air.b;
    cv::Mat dark = cv::min(r, g);
    dark = cv::min(dark, b);
    const cv::Size window(2 * radius + 1, 2 * radius + 1);
    cv::erode(dark, dark, cv::getStructuringElement(cv::MORPH_RECT, window));
    return dark;
}

// The mean color of the haziest places.
static Color airIn(const Tile& light, int radius)
{
    const cv::Mat dark = darkest(light, {1, 1, 1}, radius);
    std::vector<float> sorted(dark.begin<float>(), dark.end<float>());
    const auto limit = sorted.begin() + (sorted.size() - 1) * 995 / 1000;
    std::nth_element(sorted.begin(), limit, sorted.end());
    const cv::Mat hazy = dark >= *limit;
    const auto mean = [&](int channel) {
        return std::max(0.25f, float(cv::mean(light.planes[channel], hazy)[0]));
    };
    return {mean(0), mean(1), mean(2)};
}

VECTORIZED static cv::Mat howBrightItLooks(const Tile& light)
{
    cv::Mat guide(light.height(), light.width(), CV_32FC1);
    for (int y = 0; y < light.height(); ++y) {
        const float *r = light.row(0, y), *g = light.row(1, y), *b = light.row(2, y);
        float* __restrict to = guide.ptr<float>(y);
        for (int x = 0; x < light.width(); ++x)
            to[x] = looks({r[x], g[x], b[x]});
    }
    return guide;
}

// Mist shines with the light around it: bright in front of a sky, dark at night.
static cv::Mat glowIn(const cv::Mat& brightness, Color air)
{
    cv::Mat small, wide;
    cv::resize(brightness, small, {}, 0.125, 0.125, cv::INTER_AREA);
    cv::GaussianBlur(
        small, wide, {}, 0.1 * std::max(small.cols, small.rows), 0, cv::BORDER_REPLICATE);
    return cv::min(wide / looks(air), 1);
}

static Haze hazeIn(const Tile& map)
{
    Tile light = reduced(map, 640).clone();
    convert(light, TileColors::Encoded, TileColors::Light);
    const int radius = std::max(3, int(0.012 * std::max(light.width(), light.height())));

    const Color air = airIn(light, radius);
    const cv::Mat brightness = howBrightItLooks(light);
    return {air, linesOver(brightness, darkest(light, air, radius), 4 * radius, 0.001),
        glowIn(brightness, air)};
}

namespace {

// Both 0 to 1, one of them 0.
struct Change {
    float cleared = 0, added = 0;

    Color appliedTo(Color light, Color air, float density, float glow) const
    {
        // Not quite all that the weakest channel holds is taken away, else colors break off.
        const float weakest = smallest({light.r / air.r, light.g / air.g, light.b / air.b});
        const float wanted = 0.85f * cleared * density, most = 0.85f * std::max(weakest, 1e-3f);
        const float through = 1 - wanted / std::sqrt(1 + wanted * wanted / (most * most));
        const float rest = 1 - 0.75f * added * (0.35f + 0.65f * density);
        const float fromAir = 0.9f * glow * (1 - rest) - (1 - through) / through;
        const Color changed = light * (rest / through) + air * fromAir;
        return eachChannel(changed, [](float x) { return std::max(x, 0.f); });
    }
};

}

VECTORIZED static void changeHaze(const Tile& places, Color air, const Change& change, Tile& tile)
{
    forEachPixelWith(tile, places, [=](Color value, Color here) {
        const Color light = decoded(value);
        const float seen = looks(light), density = clamped(here.r * seen + here.g, 0, 0.95f);
        const float glow = mix(here.b, 1, clamped(seen)); // what is bright shines through mist
        return encoded(change.appliedTo(light, air, density, glow));
    });
}

static TileWork prepareHaze(const EffectValues& values, const EffectInput& input)
{
    const float amount = values["Amount"] / 100;
    const Change change{std::max(amount, 0.f), std::max(-amount, 0.f)};
    return [change, haze = hazeIn(input.map)](const Place& place, Tile& tile) {
        const auto [slope, offset] = enlarged(haze.density, place, tile.rect());
        Tile places;
        places.planes = {slope, offset, enlarged(haze.glow, place, tile.rect())};
        changeHaze(places, haze.air, change, tile);
    };
}

static const bool registered = registerEffect({
    .identifier = "VQRLHazeEffect",
    .parameters = {balance("Amount")},
    .prepare = prepareHaze,
    .readsMap = true,
});
