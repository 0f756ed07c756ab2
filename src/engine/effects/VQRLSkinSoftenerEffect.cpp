#include "effects/Effect.h"
#include "effects/Luma.h"
#include "effects/wideMaps.h"

#include <opencv2/imgproc.hpp>

// Skin is found by its color and smoothed in its brightness; pores stay, and so do eyes and hair.

namespace {

// A color that the photographer has picked, to be treated as skin or not.
struct Marker {
    OKLab color;
    float share = 1; // -1: no skin
};

}

static float likenessToSkin(Color value)
{
    const float brightest = largest(value), range = brightest - smallest(value);
    const float saturation = range / std::max(brightest, 1e-3f);
    const float hue = 60 * (value.g - value.b) / std::max(range, 1e-4f); // while red is brightest
    const float likeness = smoothstep(28, 14, std::abs(hue - 22))
        * smoothstep(0.08f, 0.16f, saturation) * smoothstep(0.68f, 0.5f, saturation)
        * smoothstep(0.2f, 0.35f, brightest);
    return value.r < brightest ? 0 : likeness;
}

static float likeness(OKLab a, OKLab b)
{
    const float da = (a.a - b.a) / 0.05f, db = (a.b - b.b) / 0.05f;
    return fastExp(-da * da - db * db);
}

VECTORIZED static cv::Mat skinIn(const Tile& map, const std::vector<Marker>& markers)
{
    cv::Mat skin(map.height(), map.width(), CV_32FC1);
    for (int y = 0; y < map.height(); ++y) {
        const float *r = map.row(0, y), *g = map.row(1, y), *b = map.row(2, y);
        float* __restrict to = skin.ptr<float>(y);
        for (int x = 0; x < map.width(); ++x)
            to[x] = likenessToSkin({r[x], g[x], b[x]});
        for (const Marker marker : markers)
            for (int x = 0; x < map.width(); ++x)
                to[x] += marker.share
                    * likeness(toOKLab(decoded(Color{r[x], g[x], b[x]})), marker.color);
        for (int x = 0; x < map.width(); ++x)
            to[x] = clamped(to[x]);
    }
    return skin;
}

// Stored as "included_color" or "excluded_color", each followed by its place in the full-size
// picture, y up.
static std::vector<Marker> markersIn(const QVariantList& stored, const EffectInput& input)
{
    const cv::Rect whole(0, 0, input.map.width(), input.map.height());
    std::vector<Marker> markers;
    for (int i = 0; i + 1 < stored.size(); i += 2) {
        const QVariantMap point = stored[i + 1].toMap();
        const QPointF place(point["X"].toDouble() * input.mapPlace.scale,
            whole.height - point["Y"].toDouble() * input.mapPlace.scale);
        const bool isInside = place.x() >= 0 && place.x() <= whole.width && place.y() >= 0
            && place.y() <= whole.height;
        if (!isInside)
            continue;
        const cv::Rect around = cv::Rect(int(place.x()) - 2, int(place.y()) - 2, 5, 5) & whole;
        const auto mean
            = [&](int channel) { return float(cv::mean(input.map.planes[channel](around))[0]); };
        markers.push_back({toOKLab(decoded(Color{mean(0), mean(1), mean(2)})),
            stored[i].toString() == "excluded_color" ? -1.f : 1.f});
    }
    return markers;
}

// Deviation of the blur that leaves out pores, in pixels.
static double poreSize(const Place& place) { return 0.0006 * place.longerSide(); }

static int reachOfSkinSoftener(const EffectValues&, const Place& place)
{
    return int(std::ceil(3 * poreSize(place)));
}

// The smooth skin with most of its pores. Hair and eyes vary so much that they are not smoothed.
VECTORIZED static void soften(cv::Mat& luma, const cv::Mat& withoutPores, const Lines& skin,
    const Lines& smooth, float amount)
{
    for (int y = 0; y < luma.rows; ++y) {
        const float *coarse = withoutPores.ptr<float>(y), *skinSlope = skin.slope.ptr<float>(y),
                    *skinOffset = skin.offset.ptr<float>(y), *slope = smooth.slope.ptr<float>(y),
                    *offset = smooth.offset.ptr<float>(y);
        float* __restrict value = luma.ptr<float>(y);
#pragma GCC ivdep
        for (int x = 0; x < luma.cols; ++x) {
            const float share = amount * clamped(skinSlope[x] * value[x] + skinOffset[x]);
            const float soft = slope[x] * value[x] + offset[x] + 0.6f * (value[x] - coarse[x]);
            value[x] = mix(value[x], soft, share);
        }
    }
}

static TileWork prepareSkinSoftener(const EffectValues& values, const EffectInput& input)
{
    const auto pixels = [side = input.mapPlace.longerSide()](
                            double share) { return std::max(1, int(std::lround(share * side))); };
    const cv::Mat luma = lumaOf(input.map);
    const cv::Mat likeness
        = skinIn(input.map, markersIn(values.data("Additional colors").toList(), input));
    const Lines skin = linesOver(luma, likeness, pixels(0.016), 0.001);
    const Lines smooth = linesOver(luma, luma, pixels(0.008), 0.0035);
    return [=, amount = float(values["Amount"] / 100)](const Place& place, Tile& tile) {
        cv::Mat value = lumaOf(tile), withoutPores;
        if (poreSize(place) >= 0.3)
            cv::GaussianBlur(value, withoutPores, {}, poreSize(place));
        else
            withoutPores = value; // pores are finer than a pixel
        soften(value, withoutPores, enlarged(skin, place, tile.rect()),
            enlarged(smooth, place, tile.rect()), amount);
        setLuma(tile, value);
    };
}

static const bool registered = registerEffect({
    .identifier = "VQRLSkinSoftenerEffect",
    .parameters = {slider("Amount"), data("Additional colors", DataType::Markers)},
    .isNeutral = [](const EffectValues& values) { return values["Amount"] == 0; },
    .reach = reachOfSkinSoftener,
    .prepare = prepareSkinSoftener,
    .readsMap = true,
});
