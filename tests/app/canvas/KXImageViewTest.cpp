#include "canvas/KXImageView.h"

#include "canvas/cursors.h"
#include "pictures/KXImage.h"
#include "time/KXTestClock.h"

#include <QTest>
#include <QWheelEvent>

#include <gtest/gtest.h>

namespace {

// Writes down what the view tells, and answers for a tool.
struct Tool : KXImageViewDelegate {
    QStringList told;
    QList<QPointF> points;
    bool draws = false, navigates = true;
    QCursor brush = Qt::CrossCursor;

    void didReceiveRightClick(const KXMouseEvent&, bool insidePreview) override
    {
        told << (insidePreview ? "right click inside" : "right click outside");
    }
    void didEventDoubleClick(const KXMouseEvent&) override { told << "double click"; }
    void didEventSpaceBar(bool isDown) override { told << (isDown ? "hand" : "tool"); }
    void didScrollWheelUp(bool isUp) override { told << (isUp ? "larger" : "smaller"); }
    void didPassScrollWheel(QPointF) override { told << "scrolled in vain"; }
    void didBeginDrawing() override { told << "begin"; }
    void didDrawAtRelatedPoint(QPointF point, double) override { points << point; }
    void didEndDrawing() override { told << "end"; }
    void didPipetClickAtPoint(QPointF point) override { points << point; }
    void didVignetteClick(QPointF postCropOffset, QPointF) override { points << postCropOffset; }

    bool canNavigate() override { return navigates; }
    bool isDrawing() override { return draws; }
    bool shouldNavigateWithSpaceBar() override { return draws; }
    double brushRadiusForDrawing() override { return 20; }
    QCursor cursorForDrawing() override { return brush; }
};

class KXImageViewTest : public testing::Test {
protected:
    KXImageViewTest()
    {
        view.delegate = &tool;
        view.setAttribute(Qt::WA_DontShowOnScreen); // where the display's own pointer would disturb
        view.resize(680, 480);
        view.show();
        const auto image = KXImage::fromImage(QImage(60, 40, QImage::Format_RGB32));
        view.configureForOriginalImageWithSize({6000, 4000});
        view.configureForImage(image, {6000, 4000}, {}); // fits at 0.1, from (40, 40)
    }

    void wheel(QPoint angle, Qt::KeyboardModifiers modifiers = {}, QPoint at = {200, 150})
    {
        QWheelEvent event(
            at, view.mapToGlobal(at), {}, angle, Qt::NoButton, modifiers, Qt::NoScrollPhase, false);
        QApplication::sendEvent(&view, &event);
    }
    QPointF pixelAt(QPoint point) const // of a widget
    {
        return view.transformPointToCroppedImageCoordinateSystem(
            {double(point.x()), double(view.height() - point.y())});
    }
    void pointTo(QPoint point, Qt::MouseButtons buttons = {})
    {
        QMouseEvent event(
            QEvent::MouseMove, point, view.mapToGlobal(point), Qt::NoButton, buttons, {});
        QApplication::sendEvent(&view, &event);
    }
    void drag(QPoint from, QPoint to)
    {
        QTest::mousePress(&view, Qt::LeftButton, {}, from);
        pointTo((from + to) / 2, Qt::LeftButton);
        pointTo(to, Qt::LeftButton);
        QTest::mouseRelease(&view, Qt::LeftButton, {}, to);
    }

    KXTestClock clock;
    Tool tool;
    KXImageView view{false};
};

TEST_F(KXImageViewTest, ZoomsByAWheelAndMovesByTwoFingers)
{
    const QPoint pointer(200, 150);
    const QPointF pixel = pixelAt(pointer);
    wheel({0, 120});
    EXPECT_NEAR(view.imageScale(), 0.12, 1e-9);
    wheel({0, -120});
    EXPECT_NEAR(view.imageScale(), 0.1, 1e-9) << "never smaller than what fits";
    wheel({0, 1200});
    EXPECT_LT((pixelAt(pointer) - pixel).manhattanLength(), 4) << "about the pointer";

    const double scale = view.imageScale();
    const QPointF before = pixelAt({100, 100});
    wheel({-34, -50}); // no whole notches: a touchpad
    wheel({0, -120}); // belongs to the same movement
    EXPECT_EQ(view.imageScale(), scale);
    EXPECT_LT((pixelAt({100 - 17, 100 - 85}) - before).manhattanLength(), 4);
    clock.advance(0.2);
    wheel({0, -120}); // a wheel again
    EXPECT_LT(view.imageScale(), scale);

    clock.advance(0.2);
    const double zoomed = view.imageScale();
    wheel({0, 50}, Qt::AltModifier);
    EXPECT_GT(view.imageScale(), zoomed);
    const double held = view.imageScale();
    wheel({0, 50});
    wheel({0, 50}, Qt::AltModifier); // too late
    EXPECT_EQ(view.imageScale(), held);
}

TEST_F(KXImageViewTest, LeavesTheWheelToTheTool)
{
    wheel({0, 50});
    EXPECT_EQ(tool.told, QStringList("scrolled in vain"));
    clock.advance(0.2);
    tool = {};
    tool.draws = true;
    wheel({0, 120}, Qt::ShiftModifier);
    wheel({0, -120}, Qt::ShiftModifier);
    EXPECT_EQ(tool.told, QStringList({"larger", "smaller"}));
    tool.navigates = false;
    wheel({0, 120});
    EXPECT_NEAR(view.imageScale(), 0.1, 1e-9);
}

TEST_F(KXImageViewTest, ZoomsByAClickAndMovesByADrag)
{
    QTest::mouseClick(&view, Qt::LeftButton, {}, {10, 10});
    EXPECT_TRUE(view.isFit()) << "beside the picture";
    QTest::mouseClick(&view, Qt::LeftButton, {}, {200, 150});
    EXPECT_DOUBLE_EQ(view.imageScale(), 1);
    const QPointF pixel = pixelAt({200, 150});
    drag({200, 150}, {260, 130});
    EXPECT_DOUBLE_EQ(view.imageScale(), 1) << "a drag is no click";
    EXPECT_LT((pixelAt({260, 130}) - pixel).manhattanLength(), 1);
    QTest::mouseClick(&view, Qt::LeftButton, {}, {200, 150});
    EXPECT_TRUE(view.isFit());

    QTest::mouseClick(&view, Qt::RightButton, {}, {200, 150});
    QTest::mouseClick(&view, Qt::RightButton, {}, {5, 5});
    EXPECT_EQ(tool.told, QStringList({"right click inside", "right click outside"}));
}

TEST_F(KXImageViewTest, HandsStrokesAndPlacesToTheTool)
{
    tool.draws = true;
    view.setMode(KXImageView::Draw);
    drag({30, 240}, {340, 240}); // begins beside the picture, but under the brush
    EXPECT_EQ(tool.told, QStringList({"begin", "end"}));
    ASSERT_EQ(tool.points.size(), 3);
    EXPECT_NEAR(tool.points.first().x(), -10 / 600., 1e-9);
    EXPECT_EQ(tool.points.last(), QPointF(0.5, 0.5));
    drag({10, 240}, {340, 240});
    EXPECT_EQ(tool.points.size(), 3) << "began too far away";

    tool = {};
    view.setMode(KXImageView::Pipette);
    QTest::mouseClick(&view, Qt::LeftButton, {}, {340, 240});
    view.setMode(KXImageView::Vignette);
    QTest::mouseClick(&view, Qt::LeftButton, {}, {640, 40});
    EXPECT_EQ(tool.points, QList<QPointF>({{3000, 2000}, {100, 100}}));
}

TEST_F(KXImageViewTest, IsAHandWhileTheSpaceBarIsHeld)
{
    view.zoomToPercentage(100);
    view.setMode(KXImageView::Draw);
    pointTo({300, 200});
    QTest::keyPress(&view, Qt::Key_Space);
    EXPECT_EQ(view.mode(), KXImageView::Draw) << "not for this tool";

    tool.draws = true;
    QTest::keyPress(&view, Qt::Key_Space);
    EXPECT_EQ(view.mode(), KXImageView::Pan);
    const QPointF pixel = pixelAt({300, 200});
    QTest::mousePress(&view, Qt::LeftButton, {}, {300, 200});
    pointTo({320, 200}, Qt::LeftButton);
    QTest::keyRelease(&view, Qt::Key_Space);
    EXPECT_EQ(view.mode(), KXImageView::Pan) << "until the end of the drag";
    pointTo({330, 200}, Qt::LeftButton);
    QTest::mouseRelease(&view, Qt::LeftButton, {}, {330, 200});
    EXPECT_EQ(view.mode(), KXImageView::Draw);
    EXPECT_LT((pixelAt({330, 200}) - pixel).manhattanLength(), 1);
    EXPECT_EQ(tool.told, QStringList({"hand", "tool"}));
}

TEST_F(KXImageViewTest, PaintsPointersThatAreTooLargeForTheSystem)
{
    view.setMode(KXImageView::Draw);
    pointTo({300, 200});
    EXPECT_EQ(view.cursor().shape(), Qt::CrossCursor);
    const QImage without = view.grab().toImage();
    tool.brush = brushCursorWithDiameter(100, 50, false, false);
    view.invalidateCursor();
    EXPECT_EQ(view.cursor().shape(), Qt::BlankCursor);
    EXPECT_NE(view.grab().toImage().copy(240, 140, 120, 120), without.copy(240, 140, 120, 120));
    pointTo({3, 3});
    EXPECT_EQ(view.cursor().shape(), Qt::ArrowCursor);
    EXPECT_EQ(view.grab().toImage(), without);
}

} // namespace
