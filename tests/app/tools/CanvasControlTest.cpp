#include "canvas/KXPreviewLayer.h"
#include "canvas/PictureScene.h"
#include "pictures/KXImage.h"
#include "tools/controls/KXGradientControlView.h"
#include "tools/controls/KXRadialGradientControlView.h"

#include <gtest/gtest.h>

namespace {

// A picture of 1000 x 500 pixels, which are points of the view from (40, 40) on.
class CanvasControlTest : public testing::Test {
protected:
    CanvasControlTest()
    {
        QImage image(8, 8, QImage::Format_RGB32);
        image.fill(Qt::gray);
        scene.setSize({1080, 580});
        scene.configureForOriginalImageWithSize({1000, 500});
        scene.configureForImage(KXImage::fromImage(image), {1000, 500}, {});
    }

    // Points are pixels of the picture. Counts what the control tells.
    void drag(CanvasControl& control, QPointF from, QPointF to)
    {
        const QPointF origin(40, 40);
        steps = ends = 0;
        control.callback = [this](bool isDragging) { ++(isDragging ? steps : ends); };
        control.leftMouseDown({from + origin});
        control.leftMouseDragged({(from + to) / 2 + origin});
        control.leftMouseDragged({to + origin});
        control.leftMouseUp({to + origin});
    }

    PictureScene scene{std::make_unique<KXPreviewLayer>(), std::make_unique<KXPreviewLayer>()};
    int steps = 0, ends = 0;
};

double degrees(double radians) { return std::remainder(qRadiansToDegrees(radians), 360); }

} // namespace

TEST_F(CanvasControlTest, ChangesLines)
{
    const struct {
        const char* what;
        bool isNew;
        QPointF from, to, middle; // of lines that are full from 350 on, else in the middle
        double height, tilt;
        int ends = 1;
    } cases[] = {
        {"draws from the full side on", true, {500, 100}, {700, 100}, {600, 100}, 100, -90},
        {"goes on beside the picture", true, {500, 400}, {500, -200}, {500, 100}, 300, 0},
        {"keeps the middle of new ones inside", true, {500, 100}, {500, -300}, {500, 0}, 100, 0},
        {"begins inside", true, {500, -10}, {500, 100}, {500, 250}, 100, 0, 0},
        {"moves without a jump", false, {514, 240}, {564, 260}, {550, 270}, 100, 0},
        {"stops the middle at the edge", false, {500, 250}, {1200, 700}, {1000, 500}, 100, 0},
        {"turns about the middle", false, {600, 250}, {500, 150}, {500, 250}, 100, 90},
        {"pulls the full line", false, {300, 345}, {320, 445}, {500, 300}, 150, 0},
        {"pulls the empty line", false, {300, 160}, {300, 110}, {500, 225}, 125, 0},
        {"pulls one across the other", false, {300, 350}, {300, 50}, {500, 100}, 50, 180},
        {"pulls until the middle is at the edge", false, {300, 350}, {300, 950}, {500, 500}, 450,
            0},
        {"leaves them alone beside them", false, {300, 300}, {300, 200}, {500, 250}, 100, 0, 0},
    };
    for (const auto& [what, isNew, from, to, middle, height, tilt, expectedEnds] : cases) {
        KXGradientControlView control(scene);
        control.waitForBeginning = isNew;
        control.relativeHeight = 0.2;
        drag(control, from, to);
        EXPECT_NEAR(control.relativeOrigin.x() * 1000, middle.x(), 0.01) << what;
        EXPECT_NEAR(control.relativeOrigin.y() * 500, middle.y(), 0.01) << what;
        EXPECT_NEAR(control.relativeHeight * 500, height, 0.01) << what;
        EXPECT_NEAR(degrees(control.tilt - qDegreesToRadians(tilt)), 0, 0.01) << what;
        EXPECT_EQ(ends, expectedEnds) << what;
        EXPECT_EQ(steps, 2 * expectedEnds) << what;
    }
}

TEST_F(CanvasControlTest, ChangesOvals)
{
    const struct {
        const char* what;
        bool isNew;
        double aspectRatio; // of ovals in the middle, 50 and 100 pixels wide
        QPointF from, to, center;
        double inner, outer, expectedRatio, tilt;
    } cases[] = {
        {"draws around the press", true, 1, {300, 200}, {300, 260}, {300, 200}, 60, 120, 1, 0},
        {"moves by its inside", false, 1, {520, 270}, {570, 260}, {550, 240}, 50, 100, 1, 0},
        {"turns from outside", false, 1, {700, 250}, {500, 450}, {500, 250}, 50, 100, 1, 90},
        {"turns by its axis", false, 1, {575, 250}, {500, 325}, {500, 250}, 50, 100, 1, 90},
        {"widens the inner one", false, 1, {550, 250}, {600, 250}, {500, 250}, 100, 200, 0.5, 0},
        {"widens the outer one", false, 1, {397, 250}, {297, 250}, {500, 250}, 100, 200, 0.5, 0},
        {"lifts the inner one", false, 1, {500, 300}, {500, 325}, {500, 250}, 50, 100, 1.5, 0},
        {"lowers the outer one", false, 1, {500, 150}, {500, 200}, {500, 250}, 50, 100, 0.5, 0},
        {"scales by the inner line", false, 1, {530, 290}, {560, 330}, {500, 250}, 100, 200, 1, 0},
        {"fades further", false, 1, {560, 330}, {590, 370}, {500, 250}, 50, 150, 1, 0},
        {"keeps the outer line outside", false, 1, {560, 330}, {500, 250}, {500, 250}, 50, 56, 1,
            0},
        {"takes hold of high ones as they are", false, 2, {560, 410}, {560, 410}, {500, 250}, 50,
            100, 2, 0},
        {"never vanishes", false, 1, {550, 250}, {500, 250}, {500, 250}, 3, 9, 50 / 3., 0},
    };
    for (const auto& [what, isNew, ratio, from, to, center, inner, outer, expectedRatio, tilt] :
        cases) {
        KXRadialGradientControlView control(scene);
        control.waitForBeginning = isNew;
        control.area = {0, 0.1, 0.2, ratio, {0.5, 0.5}, false};
        drag(control, from, to);
        EXPECT_NEAR(control.area.relativeOrigin.x() * 1000, center.x(), 0.01) << what;
        EXPECT_NEAR(control.area.relativeOrigin.y() * 500, center.y(), 0.01) << what;
        EXPECT_NEAR(control.area.innerRadius * 500, inner, 0.01) << what;
        EXPECT_NEAR(control.area.outerRadius * 500, outer, 0.01) << what;
        EXPECT_NEAR(control.area.aspectRatio, expectedRatio, 0.01) << what;
        EXPECT_NEAR(degrees(control.area.tilt - qDegreesToRadians(tilt)), 0, 0.01) << what;
        EXPECT_EQ(ends, 1) << what;
    }
}

// Bitmaps turn or resize.
TEST_F(CanvasControlTest, TellsByItsCursorWhatADragDoes)
{
    KXGradientControlView lines(scene), thinLines(scene);
    KXRadialGradientControlView ovals(scene), newOvals(scene);
    lines.waitForBeginning = thinLines.waitForBeginning = ovals.waitForBeginning = false;
    lines.relativeHeight = 0.2;
    thinLines.relativeHeight = 0.01;
    ovals.area = {};
    const struct {
        const char* what;
        const CanvasControl& control;
        QPointF place;
        Qt::CursorShape shape;
    } cases[] = {
        {"the middle", lines, {514, 264}, Qt::OpenHandCursor},
        {"the line through it", lines, {516, 250}, Qt::BitmapCursor},
        {"an outer line", lines, {100, 364}, Qt::OpenHandCursor},
        {"beside it", lines, {100, 366}, Qt::ArrowCursor},
        {"beside the picture", lines, {-5, 350}, Qt::ArrowCursor},
        {"lines that first have to be pulled apart", thinLines, {700, 250}, Qt::OpenHandCursor},
        {"inside ovals", ovals, {530, 280}, Qt::OpenHandCursor},
        {"their line", ovals, {560, 330}, Qt::BitmapCursor},
        {"outside", ovals, {900, 400}, Qt::BitmapCursor},
        {"before there are some", newOvals, {530, 280}, Qt::BitmapCursor},
    };
    for (const auto& [what, control, place, shape] : cases)
        EXPECT_EQ(control.cursorAt(place + QPointF(40, 40)).shape(), shape) << what;
}

TEST_F(CanvasControlTest, DrawsNothingByAClick)
{
    KXGradientControlView lines(scene);
    drag(lines, {500, 100}, {500, 100});
    EXPECT_TRUE(lines.waitForBeginning);
    EXPECT_EQ(steps + ends, 0);
}

// As when its gradient is undone by a key.
TEST_F(CanvasControlTest, EndsADragWhenItWaitsAgain)
{
    KXRadialGradientControlView ovals(scene);
    int changes = 0;
    ovals.callback = [&](bool) {
        ++changes;
        ovals.reset();
    };
    ovals.leftMouseDown({{200, 200}});
    for (const double x : {250, 300})
        ovals.leftMouseDragged({{x, 200}});
    ovals.leftMouseUp({{300, 200}});
    EXPECT_EQ(changes, 1);
    EXPECT_TRUE(ovals.waitForBeginning);
}
