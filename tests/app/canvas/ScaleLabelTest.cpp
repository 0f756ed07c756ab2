#include "canvas/ScaleLabel.h"

#include "animation/alpha.h"
#include "time/KXTestClock.h"

#include <gtest/gtest.h>

TEST(ScaleLabel, TellsWholePercents)
{
    EXPECT_EQ(ScaleLabel::text(0.999), "Zoom: 100%");
    EXPECT_EQ(ScaleLabel::text(0.994), "Zoom: 99%");
    EXPECT_EQ(ScaleLabel::text(12), "Zoom: 1200%");
}

TEST(ScaleLabel, FadesAfterTheLastChange)
{
    KXTestClock clock;
    ScaleLabel label;
    label.showImageScale(1);
    clock.advance(1.5);
    label.showImageScale(2);
    clock.advance(1.9);
    EXPECT_EQ(alphaOf(&label), 1);
    clock.advance(0.6);
    EXPECT_LT(alphaOf(&label), 0.9);
    clock.advance(0.6);
    EXPECT_FALSE(label.isVisible());

    label.showImageScale(1);
    clock.advance(2.5);
    label.showImageScale(2); // while it fades
    clock.advance(1);
    EXPECT_TRUE(label.isVisible());
    EXPECT_EQ(alphaOf(&label), 1);
}
