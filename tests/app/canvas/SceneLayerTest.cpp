#include "canvas/SceneLayer.h"

#include "time/KXTestClock.h"

#include <QPainter>

#include <gtest/gtest.h>

// A view of 300 x 200 points, a layer over it that turns pictures upright, and a picture on that.
struct SceneLayerTest : testing::Test {
    SceneLayerTest()
    {
        view.addSublayer(&turned);
        turned.addSublayer(&picture);
        view.setFrame({0, 0, 300, 200});
    }

    SceneLayer view, turned, picture;
};

static const QTransform quarterLeft(0, 1, -1, 0, 0, 0), quarterRight(0, -1, 1, 0, 0, 0);

TEST_F(SceneLayerTest, ShowsEveryOrientationUpright)
{
    const struct {
        const char* what;
        QTransform transform;
        QSizeF size; // of the turned layer
        QPointF topLeft; // of the view, seen from that layer
    } cases[] = {
        {"1 as it is", {}, {300, 200}, {0, 200}},
        {"2 mirrored", QTransform::fromScale(-1, 1), {300, 200}, {300, 200}},
        {"3 upside down", QTransform::fromScale(-1, -1), {300, 200}, {300, 0}},
        {"4 top for bottom", QTransform::fromScale(1, -1), {300, 200}, {0, 0}},
        {"5 mirrored and turned", quarterLeft * QTransform::fromScale(1, -1), {200, 300}, {0, 300}},
        {"6 a quarter to the right", quarterRight, {200, 300}, {0, 0}},
        {"7 turned and mirrored", quarterRight * QTransform::fromScale(1, -1), {200, 300},
            {200, 0}},
        {"8 a quarter to the left", quarterLeft, {200, 300}, {200, 300}},
    };
    for (const auto& [what, transform, size, topLeft] : cases) {
        turned.setTransform(transform);
        turned.setFrame(view.bounds());
        EXPECT_EQ(turned.frame(), view.bounds()) << what;
        EXPECT_EQ(turned.bounds(), QRectF(QPointF(), size)) << what;
        EXPECT_EQ(turned.convertPoint({0, 200}, &view), topLeft) << what;
        EXPECT_EQ(view.convertPoint(topLeft, &turned), QPointF(0, 200)) << what;
    }
}

TEST_F(SceneLayerTest, PlaysTowardsWhatAlreadyHolds)
{
    KXTestClock clock;
    int stops = 0;
    picture.animationDidStop = [&] { ++stops; };
    picture.setPosition({100, 0});
    picture.animatePosition({0, 0}, 0.2);
    picture.animateTransform(QTransform::fromScale(3, 3), 0.2);
    EXPECT_EQ(picture.position(), QPointF(100, 0));
    EXPECT_EQ(picture.shownPosition(), QPointF(0, 0));
    EXPECT_TRUE(picture.isAnimating());

    clock.advance(0.1);
    EXPECT_NEAR(picture.shownPosition().x(), 50, 15);
    EXPECT_NEAR(picture.shownTransform().m11(), 2, 0.3);

    clock.advance(0.2);
    EXPECT_EQ(picture.shownPosition(), QPointF(100, 0));
    EXPECT_FALSE(picture.isAnimating());
    EXPECT_EQ(stops, 1);
}

TEST_F(SceneLayerTest, PaintsTheUpperRowAtTheTopAndTheLastLayerLast)
{
    QImage colors(1, 2, QImage::Format_RGB32);
    colors.setPixel(0, 0, 0xffff0000);
    colors.setPixel(0, 1, 0xff0000ff);
    SceneLayer cover;
    cover.setFrame({0, 0, 10, 10});
    QImage green(1, 1, QImage::Format_RGB32);
    green.fill(0xff00ff00);
    cover.setContents(green);
    turned.setTransform(quarterRight);
    turned.setFrame(view.bounds());
    picture.setFrame(turned.bounds());
    picture.setContents(colors);
    view.addSublayer(&cover);

    QImage screen(300, 200, QImage::Format_RGB32);
    QPainter painter(&screen);
    painter.setTransform({1, 0, 0, -1, 0, 200});
    view.paint(painter);
    painter.end();
    EXPECT_EQ(screen.pixel(299, 0), 0xffff0000); // a quarter to the right: the top is at the right
    EXPECT_EQ(screen.pixel(0, 0), 0xff0000ff);
    EXPECT_EQ(screen.pixel(5, 195), 0xff00ff00);
}
