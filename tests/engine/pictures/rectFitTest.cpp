#include "pictures/rectFit.h"

#include <gtest/gtest.h>

TEST(RectFit, TakesTheMiddleOfThePicture)
{
    const struct {
        QSize picture, target;
        QRect expected;
    } cases[] = {
        {{4000, 3000}, {100, 100}, {500, 0, 3000, 3000}},
        {{4000, 3000}, {300, 100}, {0, 833, 4000, 1333}}, {{3, 2}, {300, 200}, {0, 0, 3, 2}},
        {{2000, 1}, {1, 100}, {999, 0, 1, 1}}, // a panorama still shows something
    };
    for (const auto& [picture, target, expected] : cases)
        EXPECT_EQ(rectFit(picture, target), expected) << picture.width() << ' ' << target.width();
}
