#include "RenderedEffect.h"
#include "coloredPicture.h"

static Tile plain(QSize size, Color color)
{
    Tile picture(QRect({}, size));
    picture.planes[0] = color.r;
    picture.planes[1] = color.g;
    picture.planes[2] = color.b;
    return picture;
}

TEST(KXLensCorrectionEffect, BrightensCorners)
{
    const Tile grey = plain({600, 400}, {0.3f, 0.3f, 0.3f});
    RenderedEffect lens("VQRLLensCorrectionEffect", {{"Vignette", {100}}});
    lens.look(grey);
    for (const double scale : {1., 0.5}) {
        const Tile small = RenderedEffect::reduced(grey, scale);
        const Tile picture = lens.picture(small, scale);
        const Color corner = colorAt(picture, 0, 0),
                    middle = colorAt(picture, picture.width() / 2, picture.height() / 2);
        EXPECT_NEAR(middle.g, 0.3, 0.002);
        EXPECT_NEAR(decoded(corner.g) / decoded(0.3f), std::exp2(1.5 * 0.926), 0.05);
    }
}

// A white window in a dark wall with a purple rim, and a purple flower on the wall.
TEST(KXLensCorrectionEffect, TakesRimsFromEdges)
{
    const Color purple{0.55f, 0.2f, 0.7f};
    Tile picture = plain({2000, 60}, {0.1f, 0.1f, 0.1f});
    const auto paint = [&](int from, int to, Color color) {
        Tile part = picture.inside({from, 0, to - from, 60});
        part.planes[0] = color.r;
        part.planes[1] = color.g;
        part.planes[2] = color.b;
    };
    paint(1000, 2000, {0.95f, 0.95f, 0.95f});
    paint(998, 1000, purple);
    paint(300, 400, purple);

    RenderedEffect lens("VQRLLensCorrectionEffect", {{"DefringeOn", {10}}});
    lens.look(picture);
    const Tile clean = lens.part(picture, {0, 10, 2000, 40});
    const auto chroma = [&](int x) { return toOKLab(decoded(colorAt(clean, x, 20))).chroma(); };
    const float before = toOKLab(decoded(purple)).chroma();
    EXPECT_LT(chroma(998), 0.1 * before);
    EXPECT_LT(chroma(999), 0.1 * before);
    EXPECT_NEAR(chroma(350), before, 0.01);
}
