#include "RenderedEffect.h"
#include "testPictures.h"

static Tile denoised(const Tile& picture, double luminance = 60, double color = 60)
{
    RenderedEffect denoise("VQRLDenoiseEffect", {{"Luminance", {luminance}}, {"Color", {color}}});
    denoise.look(picture);
    return denoise.picture(picture);
}

static double decibels(double ratio) { return 20 * std::log10(ratio); }

TEST(VQRLDenoiseEffect, RemovesNoise)
{
    const struct {
        const char* what;
        double noise, smoothness, luminance, color, gain;
    } cases[] = {
        {"of every pixel alone", 0.05, 0, 60, 60, 12},
        {"weak", 0.01, 0, 60, 60, 9},
        {"smoothed by a camera or file", 0.05, 0.8, 60, 60, 7},
        {"half", 0.05, 0, 30, 30, 4.5},
        {"in colors only", 0.05, 0, 0, 60, 3},
    };
    const Tile clean = coloredDiscs();
    for (const auto& [what, noise, smoothness, luminance, color, gain] : cases) {
        const Tile noisy = withNoise(clean, noise, smoothness);
        const Tile result = denoised(noisy, luminance, color);
        EXPECT_GT(decibels(deviation(noisy, clean) / deviation(result, clean)), gain) << what;
    }
}

TEST(VQRLDenoiseEffect, KeepsColorsWithinTheirEdges)
{
    const Tile clean = coloredDiscs();
    const Tile result = denoised(withNoise(clean, 0.05));
    const cv::Point center(clean.width() / 6, clean.height() / 2); // of the red disc
    const int radius = clean.height() / 5;
    for (int distance = radius + 3; distance < radius + 14; ++distance) {
        cv::Mat ring = cv::Mat::zeros(clean.height(), clean.width(), CV_8U);
        cv::circle(ring, center, distance, 255);
        const auto redness = [&](const Tile& picture) {
            return cv::mean(picture.planes[0], ring)[0] - cv::mean(picture.planes[1], ring)[0];
        };
        EXPECT_NEAR(redness(result), redness(clean), 0.03) << distance - radius;
    }
}

TEST(VQRLDenoiseEffect, KeepsFineTextureOfCleanPictures)
{
    Tile picture = coloredDiscs();
    for (cv::Mat& plane : picture.planes)
        for (int y = 0; y < plane.rows; ++y)
            for (int x = plane.cols / 2; x < plane.cols; ++x)
                plane.at<float>(y, x) += 0.04f * std::sin(x * 1.3f) * std::sin(y * 1.1f);
    const Tile noisy = withNoise(picture, 0.002);
    EXPECT_LT(deviation(denoised(noisy), picture), 0.003);
}

TEST(VQRLDenoiseEffect, LooksTheSameInPreviewsAndTiles)
{
    const Tile picture = withNoise(coloredDiscs(400, 300), 0.05);
    RenderedEffect denoise("VQRLDenoiseEffect", {{"Luminance", {100}}, {"Color", {100}}});
    denoise.look(picture);
    const Tile finished = denoise.picture(picture);
    for (const double scale : {0.5, 0.3}) {
        const Tile preview = denoise.picture(RenderedEffect::reduced(picture, scale), scale);
        EXPECT_LT(deviation(preview, RenderedEffect::reduced(finished, scale)), 0.006) << scale;
    }
    for (const QRect part : {QRect(0, 0, 171, 300), QRect(171, 0, 229, 149)})
        EXPECT_LT(largestDifference(denoise.part(picture, part), finished.inside(part)), 0.004);
}
