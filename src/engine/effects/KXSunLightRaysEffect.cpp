#include "effects/Effect.h"
#include "effects/neutral.h"
#include "effects/wideMaps.h"

#include <opencv2/imgproc.hpp>

#include <tbb/parallel_for.h>

// Light that comes from a point through what shades it: bright places drawn out away from the
// point ("Volumetric Light Scattering as a Post-Process"). Distances count in longer sides.

namespace {

struct Sun {
    float x = 0, y = 0; // pixels of the map
    float longerSide = 1;

    float distance(int column, int row) const
    {
        const float across = column + 0.5f - x, down = row + 0.5f - y;
        return std::sqrt(across * across + down * down) / longerSide;
    }
    float turn(int column, int row) const // 0 to 1; both ends are to the left
    {
        return fastAtan2(row + 0.5f - y, column + 0.5f - x) * 0.159154943f + 0.5f;
    }
};

// Sliders, 0 to 1.
struct Rays {
    float length = 0, threshold = 0, streaks = 0, glow = 0;
};

}

static Sun sunIn(const Tile& map, const EffectValues& values, const Place& seen)
{
    const QSizeF cropped = seen.croppedSize;
    const QPointF center = seen.toCropped.inverted().map(
        QPointF(values["X"] / 100 * cropped.width(), values["Y"] / 100 * cropped.height()));
    return {float(center.x() * map.width() / seen.pictureSize.width()),
        float(center.y() * map.height() / seen.pictureSize.height()),
        float(std::max(map.width(), map.height()))};
}

// The value below which this share of a plane lies.
static float quantile(const cv::Mat& plane, double share)
{
    std::vector<float> sorted(plane.begin<float>(), plane.end<float>());
    const auto place = sorted.begin() + std::ptrdiff_t((sorted.size() - 1) * share);
    std::nth_element(sorted.begin(), place, sorted.end());
    return *place;
}

static cv::Mat brightPlaces(const Tile& map, const Sun& sun, float threshold)
{
    cv::Mat bright = 0.2627 * map.planes[0] + 0.6780 * map.planes[1] + 0.0593 * map.planes[2];
    const float low = quantile(bright, 0.30 + 0.65 * threshold);
    const float high = std::max(low + 0.05f, quantile(bright, 0.995));
    const auto shining = [=](float light, float distance) {
        const float farAndNear = smoothstep(low, high, light) * fastExp(-1.2f * distance);
        // Clear sky shines around the sun, though other places may be brighter.
        const float sky = smoothstep(0.3f * low, 0.8f * low, light);
        return std::max(farAndNear, 0.6f * sky * fastExp(-distance / 0.15f));
    };
    tbb::parallel_for(0, bright.rows, [&](int y) {
        float* row = bright.ptr<float>(y);
        for (int x = 0; x < bright.cols; ++x)
            row[x] = shining(row[x], sun.distance(x, y));
    });
    return bright;
}

// Each step doubles the samples of the one before.
static cv::Mat drawnOut(cv::Mat light, const Sun& sun, float length)
{
    constexpr int steps = 7, samples = 1 << steps;
    for (int step = 0; step < steps; ++step) {
        const double scale = std::pow(1 - length / samples, 1 << step);
        const double share = std::pow(0.35, double(1 << step) / samples);
        const double x = sun.x - 0.5, y = sun.y - 0.5; // pixels are counted from their centers here
        const cv::Matx23d towardsSun(scale, 0, x * (1 - scale), 0, scale, y * (1 - scale));
        cv::Mat nearer;
        cv::warpAffine(light, nearer, towardsSun, light.size(),
            cv::INTER_LINEAR | cv::WARP_INVERSE_MAP, cv::BORDER_REPLICATE);
        light = (light + share * nearer) / (1 + share);
    }
    return light;
}

// Smooth noise, 0 to 1, of a number of cells around the sun; the last one joins the first.
static float noiseAround(float turn, int cells, quint32 seed)
{
    const auto level = [=](int cell) {
        quint32 hash = quint32(cell % cells) * 374761393u + seed * 668265263u;
        hash = (hash ^ (hash >> 13)) * 1274126177u;
        return ((hash ^ (hash >> 16)) & 0xffff) / 65535.f;
    };
    const float place = turn * cells;
    const int cell = int(place);
    return mix(level(cell), level(cell + 1), smoothstep(0, 1, place - cell));
}

static float withStreaksAndGlow(float light, float distance, float turn, const Rays& rays)
{
    const float noise = smoothstep(
        0.25f, 0.85f, 0.6f * noiseAround(turn, 48, 0) + 0.4f * noiseAround(turn, 131, 7));
    const float streak = 1 + rays.streaks * (1.8f * noise - 1) * smoothstep(0.01f, 0.1f, distance);
    const float glow
        = 0.9f * fastExp(-distance * distance / 0.005f) + 0.35f * fastExp(-distance / 0.12f);
    // The sun outshines its rays, unless the photographer wants hardly any glow.
    const float disc = 2.6f * std::min(rays.glow / 0.4f, 1.f) * fastExp(-distance / 0.028f);
    return 1.2f * light * streak + rays.glow * glow + disc;
}

static cv::Mat raysIn(const Tile& map, const Sun& sun, const Rays& rays)
{
    cv::Mat light
        = drawnOut(brightPlaces(map, sun, rays.threshold), sun, 0.15f + 0.8f * rays.length);
    tbb::parallel_for(0, light.rows, [&](int y) {
        float* row = light.ptr<float>(y);
        for (int x = 0; x < light.cols; ++x)
            row[x] = withStreaksAndGlow(row[x], sun.distance(x, y), sun.turn(x, y), rays);
    });
    cv::GaussianBlur(light, light, {}, 1, 0, cv::BORDER_REPLICATE);
    return light;
}

// The shade that a ray leaves. Only the brightest ones bend, else the sun would get an edge.
static float shadeBehind(float ray)
{
    const float t = std::max(ray - 0.8f, 0.f) * 5;
    return 1 - clamped(std::min(ray, 0.8f) + 0.2f * t / std::sqrt(1 + t * t));
}

VECTORIZED static void applyRays(const Tile& light, Color color, Tile& tile)
{
    forEachPixelWith(tile, light, [=](Color value, Color rays) {
        const Color dark = eachChannel(rays * color, shadeBehind);
        return Color{1, 1, 1} - (Color{1, 1, 1} - value) * dark;
    });
}

static TileWork prepareRays(const EffectValues& values, const EffectInput& input)
{
    const auto share = [&](const char* name) -> float { return values[name] / 100; };
    const Tile map = reduced(input.map, 768);
    const cv::Mat light = raysIn(map, sunIn(map, values, input.mapPlace.seen()),
        {share("Length"), share("Threshold"), share("Rays"), share("Glow")});
    const float warmth = share("Warmth");
    const Color color = Color{1, 1 - 0.16f * warmth, 1 - 0.55f * warmth} * share("Amount");
    return [light, color](const Place& place, Tile& tile) {
        Tile rays;
        rays.planes.fill(enlarged(light, place, tile.rect()));
        applyRays(rays, color, tile);
    };
}

static QMap<QString, double> keepSun(
    const EffectValues& values, const Place& before, const Place& after)
{
    if (after.isTurnOf(before))
        return {}; // it shines from above, also on a photograph that lay on its side
    const Place from = before.seen(), to = after.seen();
    const QPointF sun
        = from.toCroppedOf(to).map(QPointF(values["X"] / 100 * from.croppedSize.width(),
            values["Y"] / 100 * from.croppedSize.height()));
    return {{"X", 100 * sun.x() / to.croppedSize.width()},
        {"Y", 100 * sun.y() / to.croppedSize.height()}};
}

static const bool registered = registerEffect({
    .identifier = "VQRLSunLightRaysEffect",
    .parameters
    = {place("X", -50, 150, 50), place("Y", -50, 150, 20), slider("Amount"), slider("Length", 60),
        slider("Threshold", 50), slider("Rays", 50), slider("Glow", 40), slider("Warmth", 50)},
    .isNeutral = whileZero({"Amount"}),
    .prepare = prepareRays,
    .readsMap = true,
    .keepPlace = keepSun,
});
