#include "effects/Effect.h"
#include "effects/FilmGrain.h"
#include "effects/neutral.h"
#include "effects/wideMaps.h"

// Strongest in middle tones, none in black.
VECTORIZED static void addGrain(const Tile& grain, float amount, Tile& tile)
{
    forEachPixelWith(tile, grain, [=](Color value, Color noise) {
        const float b = clamped(brightness(value));
        return value + noise * (amount * 2 * std::sqrt(b * (1.05f - b)));
    });
}

static void applyGrain(const EffectValues& values, const Place& place, Tile& tile)
{
    const double cell = place.longerSide() / 3000 * (0.6 + 2.4 * values["Size"] / 100); // pixels
    const bool isColored = values["GrainType"] >= 10;
    const double colored = isColored ? values["ColorAmount"] / 100 : 0;
    const cv::Mat grey = filmGrain(tile.rect(), 1 / cell, 0);
    Tile grain;
    for (int channel = 0; channel < 3; ++channel)
        grain.planes[channel] = colored == 0
            ? grey
            : cv::Mat(std::sqrt(1 - colored) * grey
                + std::sqrt(colored) * filmGrain(tile.rect(), 1 / cell, 1 + channel));
    addGrain(grain, 0.055 * values["Amount"] / 100, tile);
}

static ParameterKind colorAmount()
{
    ParameterKind parameter = slider("ColorAmount", 50);
    parameter.hiddenCondition = "GrainType == 0";
    return parameter;
}

static const bool registered = registerEffect({
    .identifier = "VQRLGrainEffect",
    .parameters = {slider("Amount"), slider("Size", 30), menu("GrainType", {"Monochrome", "Color"}),
        colorAmount()},
    .isNeutral = whileZero({"Amount"}),
    .apply = applyGrain,
});
