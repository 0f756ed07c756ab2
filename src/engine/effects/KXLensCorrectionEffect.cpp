#include "effects/Defringe.h"
#include "effects/Effect.h"
#include "effects/LensProfile.h"
#include "effects/LensWarp.h"
#include "effects/RadialCurve.h"

// The warp of these values has moved the pixels before any effect sees them. What is left to do is
// to the light: dark corners and colored rims.

struct Vignette {
    float stops = 0, midpoint = 0.5f; // set by hand
    RadialCurve ofLens; // from the lens profile

    float gain(float radius) const
    {
        const float share = smoothstep(midpoint - 0.5f, midpoint + 0.7f, radius);
        return fastExp2(stops * share) * ofLens.at(radius);
    }
};

static Vignette vignetteOf(const EffectValues& values, const PictureInfo& picture)
{
    Vignette vignette{
        float(1.5 * values["Vignette"] / 100), float(values["Vignette Midpoint"] / 100), {}};
    if (values["AutoLensCorrectionOn"] > 0)
        if (const auto profile = LensProfile::of(picture))
            vignette.ofLens
                = RadialCurve::fitted([&](double radius) { return profile->brightening(radius); });
    return vignette;
}

VECTORIZED static void brightenRow(
    const Vignette& vignette, Tile& tile, int y, const float* fromCenterX, const float* fromCenterY)
{
    float* __restrict r = tile.row(0, y);
    float* __restrict g = tile.row(1, y);
    float* __restrict b = tile.row(2, y);
#pragma GCC ivdep
    for (int x = 0; x < tile.width(); ++x) {
        const float radius
            = std::sqrt(fromCenterX[x] * fromCenterX[x] + fromCenterY[x] * fromCenterY[x]);
        const float gain = vignette.gain(radius);
        r[x] *= gain;
        g[x] *= gain;
        b[x] *= gain;
    }
}

// The lens darkened the photograph as it was taken: what counts is where a pixel was then.
static void brighten(const Vignette& vignette, const Warp* warp, const Place& place, Tile& tile)
{
    const double step = 1 / place.scale;
    const double centerX = place.pictureSize.width() * step / 2,
                 centerY = place.pictureSize.height() * step / 2;
    const float unit = 1 / std::hypot(centerX, centerY);
    std::vector<float> xs(tile.width()), ys(tile.width());
    for (int y = 0; y < tile.height(); ++y) {
        const QPointF start((tile.origin.x() + 0.5) * step, (tile.origin.y() + y + 0.5) * step);
        if (warp)
            warp->places(1, start, {step, 0}, tile.width(), xs.data(), ys.data());
        for (int x = 0; x < tile.width(); ++x) {
            xs[x] = ((warp ? xs[x] : start.x() + x * step) - centerX) * unit;
            ys[x] = ((warp ? ys[x] : start.y()) - centerY) * unit;
        }
        brightenRow(vignette, tile, y, xs.data(), ys.data());
    }
}

// A thousandth of the longer side; none where that is less than half a pixel.
static int rimWidth(const EffectValues& values, const Place& place)
{
    return values["DefringeOn"] > 0 ? int(std::lround(place.longerSide() / 1000)) : 0;
}

static TileWork sceneWork(const EffectValues& values, const EffectInput& input)
{
    const Vignette vignette = vignetteOf(values, input.picture);
    const bool isVignetted = vignette.stops != 0 || values["AutoLensCorrectionOn"] > 0;
    return [=, warp = lensWarp(values, input.picture, input.orientation)](
               const Place& place, Tile& tile) {
        if (const int radius = rimWidth(values, place))
            defringe(tile, radius);
        if (isVignetted)
            brighten(vignette, warp.get(), place, tile);
    };
}

VECTORIZED static void openAll(Tile& tile)
{
    forEachPixel(tile, [](Color value) { return opened(value); });
}

VECTORIZED static void closeAll(Tile& tile)
{
    forEachPixel(tile, [](Color light) { return closed(light); });
}

// Pictures that have scene light got this work before they were made fit for the display.
static TileWork displayWork(const EffectValues& values, const EffectInput& input)
{
    if (input.picture.isSceneLight)
        return [](const Place&, Tile&) {};
    return [work = sceneWork(values, input)](const Place& place, Tile& tile) {
        openAll(tile);
        work(place, tile);
        closeAll(tile);
    };
}

static ParameterKind rotation()
{
    ParameterKind parameter = range("Rotate", -45, 45, 0);
    parameter.numberFormat = "+0.0";
    return parameter;
}

static ParameterKind correction(const char* identifier, const char* name)
{
    ParameterKind parameter = toggle(identifier, 0);
    parameter.name = name;
    return parameter;
}

static ParameterKind bending(ParameterKind parameter)
{
    parameter.bendsLines = true;
    return parameter;
}

static const bool registered = registerEffect({
    .identifier = "VQRLLensCorrectionEffect",
    .parameters = {correction("DefringeOn", "Defringe"),
        bending(correction("ChromaticAberrationOn", "Remove Chromatic Aberration")),
        bending(correction("AutoLensCorrectionOn", "Fix Lens Distortion")),
        bending(balance("Distortion")), balance("Vignette"), slider("Vignette Midpoint", 50),
        bending(balance("Vertical")), bending(balance("Horizontal")), bending(rotation()),
        bending(balance("Aspect")), bending(range("Scale", 50, 150, 100)),
        bending(balance("OffsetX")), bending(balance("OffsetY"))},
    .groups = {{"Lens Correction",
                   {"DefringeOn", "ChromaticAberrationOn", "AutoLensCorrectionOn", "Distortion",
                       "Vignette", "Vignette Midpoint"}},
        {"Transform",
            {"Vertical", "Horizontal", "Rotate", "Aspect", "Scale", "OffsetX", "OffsetY"}}},
    .isNeutral =
        [](const EffectValues& values) {
            return values["Vignette"] == 0 && values["DefringeOn"] == 0
                && values["AutoLensCorrectionOn"] == 0;
        },
    .reach = [](const EffectValues& values,
                 const Place& place) { return reachOfDefringe(rimWidth(values, place)); },
    .prepare = displayWork,
    .keepPlace
    = [](const EffectValues& values, const Place& before,
          const Place& after) { return turnedLens(values, before.orientation, after.orientation); },
    .warp = lensWarp,
    .prepareForScene = sceneWork,
});
