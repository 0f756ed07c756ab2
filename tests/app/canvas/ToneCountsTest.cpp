#include "canvas/ToneCounts.h"

static int toneOfRed(float red)
{
    const cv::Mat pixel(1, 1, CV_32FC3, cv::Scalar(red, 0, 0));
    const ToneCounts counts = ToneCounts::of(KXImage(pixel, ColorProfile::sRGB()));
    const auto& tones = counts.channels[ToneCounts::Red];
    return int(std::ranges::find(tones, 1u) - tones.begin());
}

TEST(ToneCounts, KeepsTheLastToneForWhite)
{
    const struct {
        float value;
        int tone;
    } cases[] = {{0, 0}, {-0.5f, 0}, {NAN, 0}, {0.999f, 254}, {1, 255}, {INFINITY, 255}};
    for (const auto& [value, tone] : cases)
        EXPECT_EQ(toneOfRed(value), tone) << value;
}

TEST(ToneCounts, HasNoGapsInPicturesOf8Bits)
{
    cv::Mat ramp(1, 256, CV_8UC3);
    for (int tone = 0; tone < 256; ++tone)
        ramp.at<cv::Vec3b>(tone) = cv::Vec3b::all(uchar(tone));
    const ToneCounts counts = ToneCounts::of(KXImage(ramp, ColorProfile::sRGB()));
    for (const auto& tones : counts.channels)
        EXPECT_EQ(std::ranges::count(tones, 1u), 256);
}

TEST(ToneCounts, CountsWhatAScreenShows)
{
    const cv::Mat red(1, 1, CV_32FC3, cv::Scalar(1, 0, 0)); // more than sRGB can show
    const ToneCounts counts = ToneCounts::of(KXImage(red, ColorProfile::working()));
    EXPECT_EQ(counts.channels[ToneCounts::Red][255], 1u);
    EXPECT_EQ(counts.channels[ToneCounts::Green][0], 1u);
}
