#include "effects/Effect.h"
#include "effects/neutral.h"
#include "effects/wideMaps.h"

#include <opencv2/imgproc.hpp>
#include <tbb/parallel_for.h>

// The deviation is in parts of the longer side.
static Tile softened(const Tile& map, double deviation)
{
    // A wide blur needs few pixels.
    constexpr double pixels = 4;
    Tile blurred = reduced(map, std::min(768, int(pixels / deviation)));
    const double inPixels = deviation * std::max(blurred.width(), blurred.height());
    tbb::parallel_for(0, 3, [&](int channel) {
        cv::Mat soft; // the map itself belongs to others
        cv::GaussianBlur(
            blurred.planes[channel], soft, {}, std::max(1., inPixels), 0, cv::BORDER_REPLICATE);
        blurred.planes[channel] = soft;
    });
    return blurred;
}

VECTORIZED static void applyGlow(const Tile& light, float amount, Tile& tile)
{
    forEachPixelWith(tile, light, [=](Color value, Color around) {
        const auto glowing = [=](float x, float glow) {
            const float both = 1 - (1 - x) * (1 - clamped(glow));
            return mix(x, (0.75f * both + 0.25f) * both, amount);
        };
        return Color{
            glowing(value.r, around.r), glowing(value.g, around.g), glowing(value.b, around.b)};
    });
}

static TileWork prepareGlow(const EffectValues& values, const EffectInput& input)
{
    const float amount = 0.9 * values["Amount"] / 100;
    const double deviation = std::max(0.0005, 0.04 * values["Radius"] / 100);
    return [amount, light = softened(input.map, deviation)](const Place& place, Tile& tile) {
        applyGlow(enlarged(light, place, tile.rect()), amount, tile);
    };
}

static const bool registered = registerEffect({
    .identifier = "VQRLGlowEffect",
    .parameters = {slider("Amount"), slider("Radius", 50)},
    .isNeutral = whileZero({"Amount"}),
    .prepare = prepareGlow,
    .readsMap = true,
});
