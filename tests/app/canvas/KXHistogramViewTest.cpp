#include "canvas/KXHistogramView.h"

#include "wait.h"

#include <QTest>

class HistogramTest : public testing::Test {
protected:
    // 400 pixels of two colors in sRGB. The diagram ends at 10 pixels of one tone.
    static std::shared_ptr<KXImage> picture(cv::Scalar color, int count, cv::Scalar rest)
    {
        cv::Mat pixels(20, 20, CV_32FC3, rest);
        pixels.reshape(3, 1).colRange(0, count).setTo(color);
        return std::make_shared<KXImage>(pixels, ColorProfile::sRGB());
    }

    bool hasBars() const
    {
        const QImage image = view.histogramImage({256, 10});
        return image != KXHistogramView().histogramImage({256, 10});
    }

    QRgb bottom(int x, int width = 256) const
    {
        return view.histogramImage({width, 10}).pixel(x, 9);
    }

    KXHistogramView view;
};

TEST_F(HistogramTest, MixesTheColorsOfItsBars)
{
    // Red and green share tone 127, the luminance is 118.
    view.setImage(picture({0.5, 0.5, 0}, 200, {1, 1, 1}));
    ASSERT_TRUE(processEventsUntil([&] { return hasBars(); }));

    constexpr QRgb none = 0, red = 0xffff0000, green = 0xff00ff00, blue = 0xff0000ff,
                   yellow = 0xffffff00, white = 0xffffffff, gray = 0xffbebebe, curve = 0xff919191;
    const struct {
        KXHistogramView::Type type;
        bool isCurve;
        QRgb at0, at118, at127, at255;
    } cases[] = {
        {KXHistogramView::Colors, false, blue, none, yellow, white},
        {KXHistogramView::Red, false, none, none, red, red},
        {KXHistogramView::Green, false, none, none, green, green},
        {KXHistogramView::Blue, false, blue, none, none, blue},
        {KXHistogramView::Luminance, false, none, gray, none, gray},
        {KXHistogramView::Colors, true, curve, none, curve, curve},
        {KXHistogramView::Blue, true, curve, none, none, curve},
    };
    for (const auto& [type, isCurve, at0, at118, at127, at255] : cases) {
        view.setType(type);
        view.setCurveHistogram(isCurve);
        EXPECT_EQ(bottom(0), at0) << type;
        EXPECT_EQ(bottom(118), at118) << type;
        EXPECT_EQ(bottom(127), at127) << type;
        EXPECT_EQ(bottom(255), at255) << type;
    }
}

TEST_F(HistogramTest, FitsTheBarsIntoTheView)
{
    view.setImage(picture({0.5, 0.5, 0.5}, 5, {1, 1, 1})); // half as high, and far too many
    ASSERT_TRUE(processEventsUntil([&] { return hasBars(); }));

    const QImage image = view.histogramImage({256, 10});
    EXPECT_EQ(qAlpha(image.pixel(127, 5)), 255);
    EXPECT_EQ(qAlpha(image.pixel(127, 4)), 0);
    EXPECT_EQ(qAlpha(image.pixel(255, 0)), 255);

    EXPECT_EQ(qAlpha(bottom(253, 512)), 0);
    EXPECT_EQ(qAlpha(bottom(254, 512)), 255);
    EXPECT_EQ(qAlpha(bottom(255, 512)), 255);
    EXPECT_EQ(qAlpha(bottom(256, 512)), 0);
}

TEST_F(HistogramTest, ShowsThePresentPictureOnly)
{
    view.setImage(picture({}, 0, {0, 0, 0}));
    view.setImage(picture({}, 0, {1, 1, 1}));
    ASSERT_TRUE(processEventsUntil([&] { return hasBars(); }));
    EXPECT_EQ(qAlpha(bottom(0)), 0);
    EXPECT_EQ(qAlpha(bottom(255)), 255);

    view.setImage(nullptr);
    EXPECT_FALSE(hasBars());
}

TEST_F(HistogramTest, GoesToTheNextTypeWithAClickOrTheSpaceBar)
{
    view.setType(KXHistogramView::Blue);
    QTest::mouseClick(&view, Qt::LeftButton);
    EXPECT_EQ(view.type(), KXHistogramView::Luminance);
    QTest::keyClick(&view, Qt::Key_Space);
    EXPECT_EQ(view.type(), KXHistogramView::Colors);

    view.setEnabled(false);
    QTest::mouseClick(&view, Qt::LeftButton);
    EXPECT_EQ(view.type(), KXHistogramView::Colors);
}
