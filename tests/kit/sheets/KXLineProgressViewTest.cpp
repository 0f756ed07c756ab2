#include "sheets/KXLineProgressView.h"

#include "time/KXTestClock.h"

#include <gtest/gtest.h>

static int filledWidth(KXLineProgressView& line)
{
    const QImage image = line.grab().toImage();
    int width = 0;
    for (int x = 0; x < image.width(); ++x)
        width += image.pixelColor(x, image.height() / 2).red() > 127;
    return width;
}

TEST(KXLineProgressView, FillsAsFarAsTheWorkIs)
{
    KXTestClock clock;
    KXLineProgressView line;
    line.resize(100, 4);
    line.setColor(Qt::red);
    line.setBackgroundColor(Qt::black);
    const std::pair<double, int> cases[] = {{0.25, 25}, {1.5, 100}, {-0.2, 0}, {NAN, 0}};
    for (const auto& [progress, width] : cases) {
        line.setProgress(progress);
        EXPECT_EQ(filledWidth(line), width) << progress;
    }
}

TEST(KXLineProgressView, ALightSweepsWhereNothingMovesForAWhile)
{
    KXTestClock clock;
    KXLineProgressView line;
    line.resize(400, 4);
    line.setProgress(1);
    const QImage still = line.grab().toImage();
    clock.advance(1.9);
    EXPECT_EQ(line.grab().toImage(), still);
    clock.advance(1.1);
    EXPECT_NE(line.grab().toImage(), still);
    line.setProgress(0.99);
    line.setProgress(1);
    EXPECT_EQ(line.grab().toImage(), still);
}

TEST(KXLineProgressView, AContinualOneEndsWithItsLastSweep)
{
    KXTestClock clock;
    KXLineProgressView line;
    line.continual = true;
    line.startProgress();
    clock.advance(5);
    line.stopProgress();
    clock.advance(1);
    line.startProgress(); // new work began before the line was gone
    clock.advance(5);
    EXPECT_TRUE(line.isVisible());

    line.stopProgress();
    clock.advance(5);
    EXPECT_FALSE(line.isVisible());
}
