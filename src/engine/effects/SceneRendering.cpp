#include "effects/SceneRendering.h"

#include "effects/sceneLight.h"

VECTORIZED static void renderPlainly(float exposure, Tile& tile)
{
    const float factor = std::exp2(exposure);
    forEachPixel(tile, [=](Color pixel) {
        const Color light = pixel * factor;
        return displayValues(light * fastExp2(-lossOfBlacks(stopsOfScene(light), 0.5f)),
            [](float x) { return shoulder(x); });
    });
}

VECTORIZED static void renderByCurve(float exposure, const std::vector<float>& levels, Tile& tile)
{
    const float factor = std::exp2(exposure);
    const int steps = levels.size() - 1;
    const float* level = levels.data();
    const auto curve = [=](float light) {
        const float place = clamped(light) * steps;
        const int i = std::min(int(place), steps - 1);
        return mix(level[i], level[i + 1], place - i);
    };
    forEachPixel(tile, [=](Color pixel) { return displayValues(pixel * factor, curve); });
}

TileWork plainRendering(const PictureInfo& picture, std::vector<float> toneCurve)
{
    if (toneCurve.size() < 2)
        return [exposure = displayExposure(picture)](
                   const Place&, Tile& tile) { renderPlainly(exposure, tile); };
    return [exposure = float(picture.baselineExposure), curve = std::move(toneCurve)](
               const Place&, Tile& tile) { renderByCurve(exposure, curve, tile); };
}
