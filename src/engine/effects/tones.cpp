#include "effects/tones.h"

#include "light/TileColors.h"
#include "light/tone.h"

VECTORIZED static void multiplyLight(Tile& tile, float factor)
{
    forEachPixel(tile, [=](Color light) { return relitLight(light, factor); });
}

VECTORIZED static void addContrast(Tile& tile, float amount)
{
    withContrast(amount, [&tile](auto contrast) {
        forEachPixelInSteps(
            tile, [=](Color value) { return contrast.gainOfLight(value); },
            [=](Color value, float gain) { return contrast.appliedTo(value, gain); });
    });
}

VECTORIZED static void moveEnds(Tile& tile, WhitesAndBlacks tone)
{
    forEachPixel(tile, [=](Color value) { return tone(value); });
}

VECTORIZED static void darkenWhites(Tile& tile, DarkerWhites tone)
{
    forEachPixel(tile, [=](Color value) { return tone(value); });
}

void changeExposure(Tile& tile, float stops)
{
    if (stops == 0)
        return;
    convert(tile, TileColors::Encoded, TileColors::Light);
    multiplyLight(tile, std::exp2(stops));
    convert(tile, TileColors::Light, TileColors::Encoded);
}

void changeContrast(Tile& tile, float amount)
{
    if (amount != 0)
        addContrast(tile, amount);
}

void changeWhitesAndBlacks(Tile& tile, float whites, float blacks)
{
    if (whites < 0)
        darkenWhites(tile, DarkerWhites(-whites));
    if (whites > 0 || blacks != 0)
        moveEnds(tile, WhitesAndBlacks(std::max(whites, 0.f), blacks));
}
