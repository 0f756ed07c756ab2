#include "RenderedEffect.h"

// A soft edge between two greys.
static Tile softEdge(float dark, float bright)
{
    Tile picture(QRect(0, 0, 60, 20));
    for (cv::Mat& plane : picture.planes) {
        plane(cv::Rect(0, 0, 30, 20)) = dark;
        plane(cv::Rect(30, 0, 30, 20)) = bright;
        cv::GaussianBlur(plane, plane, {}, 1.2);
    }
    return picture;
}

static double steepness(const Tile& picture)
{
    return picture.row(1, 10)[30] - picture.row(1, 10)[29];
}

TEST(VQRLSharpenEffect, MakesEdgesCrispWithoutWhiteLines)
{
    const Tile picture = softEdge(0.3f, 0.6f);
    RenderedEffect sharpen("VQRLSharpenEffect", {{"Amount", {100}}, {"Radius", {15}}});
    sharpen.look(picture);
    const Tile crisp = sharpen.picture(picture);

    EXPECT_GT(steepness(crisp), 1.2 * steepness(picture));
    double darkest = 0, brightest = 0;
    cv::minMaxLoc(crisp.planes[1], &darkest, &brightest);
    EXPECT_GT(darkest, 0.3 - 0.02);
    EXPECT_LT(brightest, 0.6 + 0.02);
}
