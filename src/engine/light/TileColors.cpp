#include "light/TileColors.h"

VECTORIZED static void decode(Tile& tile)
{
    forEachPixel(tile, [](Color value) { return decoded(value); });
}

VECTORIZED static void encode(Tile& tile)
{
    forEachPixel(tile, [](Color light) { return encoded(light); });
}

VECTORIZED static void perceive(Tile& tile)
{
    forEachPixel(tile, [](Color light) {
        const OKLab color = toOKLab(light);
        return Color{color.l, color.a, color.b};
    });
}

VECTORIZED static void shine(Tile& tile)
{
    forEachPixel(tile, [](Color c) { return fromOKLab({c.r, c.g, c.b}); });
}

void convert(Tile& tile, TileColors from, TileColors to)
{
    if (from == to)
        return;
    if (from == TileColors::Encoded)
        decode(tile);
    if (from == TileColors::Perceptual)
        shine(tile);
    if (to == TileColors::Encoded)
        encode(tile);
    if (to == TileColors::Perceptual)
        perceive(tile);
}
