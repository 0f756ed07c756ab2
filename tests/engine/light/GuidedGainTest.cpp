#include "light/LocalTone.h"

#include <gtest/gtest.h>

// Grey light with an edge between two tones, in a picture of this width.
static Tile step(float dark, float bright, int width, QRect part)
{
    Tile tile(part);
    for (int y = 0; y < tile.height(); ++y)
        for (int x = 0; x < tile.width(); ++x)
            for (int channel = 0; channel < 3; ++channel)
                tile.row(channel, y)[x]
                    = encoded(std::exp2(2 * (part.x() + x) < width ? dark : bright));
    return tile;
}

static float stopsAt(const Tile& tile, int x, int y)
{
    return stops(opened({tile.row(0, y)[x], tile.row(1, y)[x], tile.row(2, y)[x]}));
}

TEST(GuidedGain, KeepsEdgesSharpAtAnySize)
{
    const Tile map = step(-7, -3, 256, QRect(0, 0, 256, 160));
    const auto curve = [](float x) { return 0.6f * x - 1; };
    const GuidedGain gain = LocalTone{curve, [](float) { return 1.f; }}.gainFor(map);
    for (const int width : {64, 256, 2048}) {
        Place place;
        place.pictureSize = QSize(width, width * 160 / 256);
        Tile tile = step(-7, -3, width, QRect(width / 2 - 16, width / 4, 32, 8));
        gain.applyToDisplayValues(place, tile);
        for (const int x : {0, 8, 14, 15})
            EXPECT_NEAR(stopsAt(tile, x, 4), curve(-7), 0.2) << width << " at " << x;
        for (const int x : {16, 17, 23, 31})
            EXPECT_NEAR(stopsAt(tile, x, 4), curve(-3), 0.2) << width << " at " << x;
    }
}
