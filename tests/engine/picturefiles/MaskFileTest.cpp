#include "picturefiles/MaskFile.h"

static cv::Mat ramp()
{
    cv::Mat plane(300, 520, CV_16UC1);
    for (int y = 0; y < plane.rows; ++y)
        for (int x = 0; x < plane.cols; ++x)
            plane.at<quint16>(y, x) = 65535 - x * y / 3;
    return plane;
}

TEST(MaskFile, KeepsEveryPixel)
{
    const Result<MaskPixels> read = maskFromData(*maskData(MaskPixels::fromPlane(ramp())));
    ASSERT_TRUE(read) << read.error().text.toStdString();
    EXPECT_EQ(cv::norm(read->plane(), ramp(), cv::NORM_INF), 0);
}

TEST(MaskFile, RefusesWhatIsNoWholeMask)
{
    const QByteArray whole = *maskData(MaskPixels::fromPlane(ramp()));
    QByteArray huge = *maskData(MaskPixels({1, 1}, 1));
    // The entries for width and height: tag, type 3 (short), count 1, value.
    for (const char* entry :
        {"\x00\x01\x03\x00\x01\x00\x00\x00", "\x01\x01\x03\x00\x01\x00\x00\x00"}) {
        const qsizetype at = huge.indexOf(QByteArray(entry, 8));
        ASSERT_GT(at, 0);
        huge.replace(at + 8, 2, "\xff\xff");
    }
    const struct {
        const char* what;
        QByteArray data;
        const char* reason;
    } cases[] = {
        {"nothing", {}, "damaged"},
        {"another kind of file", "GIF89a and so on", "damaged"},
        {"cut off", whole.left(whole.size() / 2), "damaged"},
        {"more pixels than a picture has", huge, "mask"},
    };
    for (const auto& [what, data, reason] : cases) {
        const Result<MaskPixels> read = maskFromData(data);
        ASSERT_FALSE(read) << what;
        EXPECT_TRUE(read.error().text.contains(reason))
            << what << ": " << qPrintable(read.error().text);
    }
    EXPECT_FALSE(readMask("/no/such/mask.tiff"));
}
