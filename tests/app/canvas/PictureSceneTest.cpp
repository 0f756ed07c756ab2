#include "canvas/PictureScene.h"

#include "canvas/KXPreviewLayer.h"
#include "pictures/KXImage.h"
#include "time/KXTestClock.h"
#include "wait.h"

#include <QPainter>

#include <gtest/gtest.h>

struct PictureSceneTest : testing::Test {
    // Each pixel has a color of its own.
    static std::shared_ptr<KXImage> picture(int width, int height)
    {
        QImage image(width, height, QImage::Format_RGB32);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                image.setPixel(x, y, qRgb(x, y, (x / 256) * 16 + y / 256));
        return KXImage::fromImage(image);
    }

    void show(QSize size, int orientation = 1, QSize view = {1040, 1000}, double screenScale = 1)
    {
        scene.setScreenScale(screenScale);
        scene.setSize(view);
        scene.setOrientation(orientation);
        scene.configureForOriginalImageWithSize(size);
        scene.configureForImage(picture(8, 8), size, {});
    }

    KXTestClock clock;
    PictureScene scene{std::make_unique<KXPreviewLayer>(), std::make_unique<KXPreviewLayer>()};
};

TEST_F(PictureSceneTest, FitsWithRoomAroundThePicture)
{
    const struct {
        const char* what;
        QSize picture, view;
        int orientation;
        double screenScale, scale;
        QRectF place;
    } cases[] = {
        {"on a dense screen", {4000, 2000}, {1040, 1000}, 1, 2, 0.48, {40, 260, 960, 480}},
        {"turned by a quarter", {4000, 2000}, {1040, 1000}, 6, 1, 0.23, {290, 40, 460, 920}},
        {"magnified, but not without end", {10, 10}, {1040, 1000}, 1, 1, 30, {370, 350, 300, 300}},
        {"in a view without room", {4000, 2000}, {60, 1000}, 1, 1, 0.00025, {30, 500, 1, 1}},
    };
    for (const auto& [what, picture, view, orientation, screenScale, scale, place] : cases) {
        show(picture, orientation, view, screenScale);
        EXPECT_DOUBLE_EQ(scene.imageScale(), scale) << what;
        EXPECT_EQ(scene.frameForImageVisiblePart(), place) << what;
        EXPECT_EQ(scene.croppedImageRegion(), QRectF(QPointF(), QSizeF(picture))) << what;
        EXPECT_TRUE(scene.isFit()) << what;
    }
}

TEST_F(PictureSceneTest, KeepsClearOfAStrip)
{
    const struct {
        const char* what;
        QSize picture;
        int orientation;
        QRectF place, besideStrip;
    } cases[] = {
        {"with room enough", {4000, 2000}, 1, {40, 260, 960, 480}, {40, 260, 960, 480}},
        {"with too little", {2000, 2000}, 1, {60, 40, 920, 920}, {80, 40, 880, 880}},
        {"turned by a quarter", {2000, 2000}, 6, {60, 40, 920, 920}, {80, 40, 880, 880}},
        {"turned the other way", {2000, 2000}, 8, {60, 40, 920, 920}, {80, 40, 880, 880}},
    };
    for (const auto& [what, picture, orientation, place, besideStrip] : cases) {
        show(picture, orientation);
        scene.setCoveredAbove(40);
        EXPECT_EQ(scene.frameForImageVisiblePart(), besideStrip) << what;
        EXPECT_TRUE(scene.isFit()) << what;
        scene.setCoveredAbove(0);
        EXPECT_EQ(scene.frameForImageVisiblePart(), place) << what;
    }

    show({6000, 4000});
    scene.zoomToPercentage(100);
    const QPointF pixel = scene.transformPointToCroppedImageCoordinateSystem({500, 500});
    scene.setCoveredAbove(40);
    EXPECT_EQ(scene.transformPointToCroppedImageCoordinateSystem({500, 500}), pixel);
    while (scene.moveBy({0, -700})) { }
    EXPECT_EQ(scene.frameForImageVisiblePart().bottom(), 920) << "its upper edge";
}

TEST_F(PictureSceneTest, ZoomsInSteps)
{
    show({9600, 6000}); // fits at 0.1
    EXPECT_EQ(scene.availableScales(), QList<double>({0.1, 0.25, 0.5, 1, 2, 3, 6, 12, 24, 30}));
    const struct {
        double from, in, out;
    } cases[] = {{0.1, 0.25, 0.1}, {1, 2, 0.5}, {1.005, 2, 0.5}, {2.995, 6, 2}, {30, 30, 24}};
    for (const auto& [from, in, out] : cases) {
        scene.zoomToPercentage(from * 100);
        scene.zoomIn();
        EXPECT_DOUBLE_EQ(scene.imageScale(), in) << from;
        scene.zoomToPercentage(from * 100);
        scene.zoomOut();
        EXPECT_DOUBLE_EQ(scene.imageScale(), out) << from;
    }
    scene.fitToScreen();
    EXPECT_TRUE(scene.isZoomInAvailable());
    EXPECT_FALSE(scene.isZoomOutAvailable());
    scene.scaleBy(1000, {500, 500});
    EXPECT_DOUBLE_EQ(scene.imageScale(), 30);
    EXPECT_FALSE(scene.isZoomInAvailable());
}

TEST_F(PictureSceneTest, IgnoresZoomWithoutPicture)
{
    scene.setScreenScale(2);
    scene.setSize({300, 200});
    EXPECT_EQ(scene.shownScale(), 1);
    scene.zoomIn();
    scene.smartZoom({10, 10});
    scene.scaleBy(2, {10, 10});
    EXPECT_FALSE(scene.isZoomInAvailable() || scene.isZoomOutAvailable());
    show({600, 400}, 1, {300, 200});
    EXPECT_DOUBLE_EQ(scene.imageScale(), 0.3);
}

TEST_F(PictureSceneTest, KeepsThePlaceUnderThePointer)
{
    for (const int orientation : {1, 6, 8, 5}) {
        show({6000, 4000}, orientation);
        const QPointF pointer(480, 610);
        const QPointF pixel = scene.transformPointToCroppedImageCoordinateSystem(pointer);
        scene.smartZoom(pointer);
        scene.scaleBy(1.2, pointer);
        const QPointF now = scene.transformPointToCroppedImageCoordinateSystem(pointer);
        EXPECT_LT((now - pixel).manhattanLength(), 2) << orientation;
        EXPECT_DOUBLE_EQ(scene.imageScale(), 1.2);
    }
}

TEST_F(PictureSceneTest, MovesUntilALittleIsUncovered)
{
    show({6000, 4000}, 6); // stored lying, seen standing
    scene.zoomToPercentage(100);
    EXPECT_TRUE(scene.moveBy({100, 0}));
    const QPointF pixel = scene.transformPointToCroppedImageCoordinateSystem({500, 500});
    EXPECT_TRUE(scene.moveBy({30, -20}));
    EXPECT_EQ(scene.transformPointToCroppedImageCoordinateSystem({530, 480}), pixel);

    while (scene.moveBy({700, 700})) { }
    EXPECT_EQ(scene.frameForImageVisiblePart(), QRectF(40, 40, 1000, 960));
}

TEST_F(PictureSceneTest, StaysUnderASlowPointer)
{
    show({6000, 4000}, 1, {1040, 1000}, 1.25);
    scene.zoomToPercentage(100);
    const QPointF pixel = scene.transformPointToCroppedImageCoordinateSystem({500, 500});
    for (int step = 0; step < 100; ++step)
        scene.moveBy({1, -0.2});
    const QPointF now = scene.transformPointToCroppedImageCoordinateSystem({600, 480});
    EXPECT_LT((now - pixel).manhattanLength(), 1.5);
}

TEST_F(PictureSceneTest, KeepsTheMiddleWhenTheViewGrows)
{
    show({6000, 4000});
    scene.zoomToPercentage(200);
    scene.moveBy({-333, 120});
    const QPointF middle = scene.transformPointToCroppedImageCoordinateSystem({520, 500});
    scene.setSize({1500, 800});
    EXPECT_LT(
        (scene.transformPointToCroppedImageCoordinateSystem({750, 400}) - middle).manhattanLength(),
        1);
    EXPECT_DOUBLE_EQ(scene.imageScale(), 2);

    scene.fitToScreen(false);
    scene.setSize({680, 1000});
    EXPECT_DOUBLE_EQ(scene.imageScale(), 0.1);
}

TEST_F(PictureSceneTest, AsksForAsManyPixelsAsThereAreAndAreSeen)
{
    show({6000, 4000}, 1, {1040, 1000}, 2);
    EXPECT_EQ(scene.croppedImageSize(), QSizeF(1920, 1280));
    scene.zoomToPercentage(100);
    EXPECT_EQ(scene.croppedImageSize(), QSizeF(2080, 2000));
    EXPECT_EQ(scene.croppedImageRegion().size(), QSizeF(2080, 2000));
    EXPECT_DOUBLE_EQ(scene.croppedImageLayerSizeScale(), 1);
    scene.zoomToPercentage(400);
    EXPECT_NEAR(scene.croppedImageSize().width(), 520, 1);
    EXPECT_EQ(scene.croppedImageSize(), scene.croppedImageRegion().size());
    EXPECT_NEAR(scene.croppedImageLayerSizeScale(), 4, 0.02);
}

// What was rendered comes to the screen pixel by pixel, also when the view has an odd size.
TEST_F(PictureSceneTest, IsSharpAtFullSize)
{
    const struct {
        int orientation;
        QPoint (*onScreen)(QPoint stored, QSize size);
    } cases[] = {
        {1, [](QPoint p, QSize) { return p; }},
        {6, [](QPoint p, QSize s) { return QPoint(s.height() - 1 - p.y(), p.x()); }},
    };
    for (const auto& [orientation, onScreen] : cases) {
        const QSize size(240, 160);
        show(size, orientation, {333, 355});
        scene.zoomToPercentage(100);
        clock.advance(0.3);
        scene.setPreviewImage(picture(240, 160));
        QImage screen(333, 355, QImage::Format_RGB32);
        screen.fill(Qt::black);
        QPainter painter(&screen);
        scene.paint(painter);
        painter.end();
        const QRectF place = scene.frameForImageVisiblePart();
        const QPoint corner(int(place.left()), int(355 - place.bottom()));
        for (const QPoint stored : {QPoint(0, 0), QPoint(239, 0), QPoint(17, 100)})
            EXPECT_EQ(QColor(screen.pixel(corner + onScreen(stored, size))),
                QColor(stored.x(), stored.y(), 0))
                << orientation;
    }
}

TEST_F(PictureSceneTest, FindsPixelsOfTheCroppedPictureAndOfThePhotograph)
{
    HWNCropDescription crop = HWNCropDescription::descriptionForImageSize({6000, 4000});
    crop.setCropRect({1000, 500, 2000, 1000});
    crop.setRotation(0.3);
    show({6000, 4000});
    scene.configureForImage(picture(8, 8), {2000, 1000}, crop);

    const QPointF middle(520, 500); // of the view and of the crop
    EXPECT_EQ(scene.transformPointToCroppedImageCoordinateSystem(middle), QPointF(1000, 500));
    const QPointF pixel = scene.transformPointToImageCoordinateSystem(middle);
    EXPECT_NEAR(pixel.x(), 2000, 1e-6);
    EXPECT_NEAR(pixel.y(), 1000, 1e-6);
    EXPECT_NEAR(scene.relativePoint(middle).y(), 0.25, 1e-9);
    const QPointF place(300, 450);
    const QPointF back = scene.transformPointFromImageCoordinateSystem(
        scene.transformPointToImageCoordinateSystem(place));
    EXPECT_LT((back - place).manhattanLength(), 1e-6);

    const QPointF overPixel = scene.transformPointFromCroppedImageCoordinateSystem({10.4, 20.7});
    EXPECT_EQ(scene.roiForPreviewCenteredAtLocation(overPixel, {5, 5}), QRectF(8, 18, 5, 5));
    EXPECT_TRUE(scene.roiForPreviewCenteredAtLocation({5, 5}, {5, 5}).isNull());
}

TEST_F(PictureSceneTest, ShowsEveryPictureInTheColorsOfTheScreen)
{
    const auto wide = ScreenColors::fromICC(ColorProfile::withCode(4)->icc());
    const auto green = std::make_shared<KXImage>(
        cv::Mat(8, 8, CV_32FC3, cv::Scalar(0.4, 0.7, 0.3)), ColorProfile::working());
    const QRgb onWide = green->CGImage(wide).pixel(0, 0), onOthers = green->CGImage().pixel(0, 0);
    ASSERT_GT(qRed(onWide), qRed(onOthers) + 10);

    PictureScene follower{std::make_unique<KXPreviewLayer>(), std::make_unique<KXPreviewLayer>()};
    follower.setSize({100, 100});
    scene.setSyncView(&follower);
    const auto colorOf = [](const PictureScene& shown) {
        QImage screen(100, 100, QImage::Format_RGB32);
        QPainter painter(&screen);
        shown.paint(painter);
        painter.end();
        return screen.pixel(50, 50);
    };
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"background",
            [&] {
                scene.configureForImage(green, {80, 80}, {});
            }},
        {"rendering", [&] { scene.setPreviewImage(green); }},
        {"before all changes",
            [&] {
                scene.setCompareCroppedLowRes(green);
                scene.setCompareVisible(true);
            }},
        {"whole photograph",
            [&] {
                scene.setCompareVisible(false);
                scene.setCropDescription(HWNCropDescription::descriptionForImageSize({80, 80}));
                scene.setProcessedNotCroppedLowResImage(green);
                scene.setShowsWholePhotograph(true);
            }},
        {"compared beside it",
            [&] {
                follower.configureForImage(green, {80, 80}, {});
            }},
    };
    show({80, 80}, 1, {100, 100});
    for (const auto& [what, showGreen] : cases) {
        showGreen();
        const PictureScene& shown = follower.hasPicture() ? follower : scene;
        for (const auto& [screen, expected] : {std::pair(wide, onWide), {nullptr, onOthers}}) {
            scene.setScreenColors(screen);
            EXPECT_TRUE(processEventsUntil([&] { return colorOf(shown) == expected; })) << what;
        }
    }
}
