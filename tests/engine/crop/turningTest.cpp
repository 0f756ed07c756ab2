#include "crop/turning.h"

TEST(turning, FindsTheTransformBetweenCorners)
{
    const std::array<QPointF, 3> corners{{{0, 40}, {0, 0}, {60, 0}}};
    const std::array<QPointF, 3> places{{{10, 10}, {50, 10}, {50, 130}}};
    const QTransform found = affineTransformForTransformPoints(corners, places);
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(found.map(corners[i]), places[i]);

    const std::array<QPointF, 3> onOneLine{{{0, 0}, {1, 1}, {2, 2}}};
    EXPECT_TRUE(affineTransformForTransformPoints(onOneLine, places).isIdentity());
}

TEST(turning, SplitsScaleAndRotation)
{
    const struct {
        const char* what;
        QSizeF scale;
        double rotation;
    } cases[] = {{"scaled", {2, 3}, 0}, {"turned", {2, 3}, 0.7}, {"beyond a quarter", {1, 1}, 2.5},
        {"mirrored", {-2, 3}, -1.2}};
    for (const auto& [what, scale, rotation] : cases) {
        const QTransform transform = QTransform().translate(5, 6).rotateRadians(rotation).scale(
            scale.width(), scale.height());
        QSizeF foundScale;
        double foundRotation = 0;
        ASSERT_TRUE(obtainScale(transform, foundScale, foundRotation)) << what;
        EXPECT_EQ(foundScale, scale) << what;
        EXPECT_NEAR(foundRotation, rotation, 1e-9) << what;
    }
    QSizeF scale;
    double rotation = 0;
    EXPECT_FALSE(obtainScale(QTransform::fromScale(0, 1), scale, rotation));
}
