#include "propertylists/geometry.h"

#include <gtest/gtest.h>

TEST(Geometry, WritesWhatItReads)
{
    EXPECT_EQ(stringFromPoint({3, 4}), "{3, 4}");
    EXPECT_EQ(stringFromSize({0.1, 100000}), "{0.1, 100000}");
    const QRectF rect(-1.5, 1.0 / 3, 6000, 1e-7);
    EXPECT_EQ(stringFromRect({-1, 2, 3, 4.5}), "{{-1, 2}, {3, 4.5}}");
    EXPECT_EQ(rectFromString(stringFromRect(rect)), rect);
    EXPECT_EQ(rectFromString(stringFromRect(rect)).y(), rect.y()); // exactly
}

TEST(Geometry, ReadsTolerantly)
{
    const struct {
        const char* text;
        QRectF expected;
    } cases[] = {
        {"{{1,2},{3,4}}", {1, 2, 3, 4}},
        {" { { 1 , 2e1 } , { 3 , 4 } } ", {1, 20, 3, 4}},
        {"{{1, 2}, {3, x}}", {}},
        {"{{1, 2}, {3, inf}}", {}},
        {"{{1, 2}, {3, 4}", {}},
        {"{1, 2}", {}},
        {"", {}},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(rectFromString(text), expected) << text;
    EXPECT_EQ(pointFromString("{1.5,-2}"), QPointF(1.5, -2));
    EXPECT_EQ(sizeFromString("{640, 480}"), QSizeF(640, 480));
    EXPECT_EQ(sizeFromString("640, 480"), QSizeF(0, 0));
}
