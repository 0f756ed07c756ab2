#include "canvas/KXImageView.h"

#include "canvas/StrokeTool.h"
#include "canvas/cursors.h"
#include "pictures/KXImage.h"
#include "time/KXTestClock.h"
#include "tools/masks/KXBrushSettings.h"

#include <QPainter>
#include <QPushButton>
#include <QTest>
#include <QWheelEvent>

#include <gtest/gtest.h>

namespace {

// Writes down what the view tells, and answers for a mode.
struct Window : KXImageViewDelegate {
    QStringList told;
    bool draws = false, navigates = true;

    void didReceiveRightClick(const KXMouseEvent&, bool insidePreview) override
    {
        told << (insidePreview ? "right click inside" : "right click outside");
    }
    void didScrollWheelUp(bool isUp) override { told << (isUp ? "larger" : "smaller"); }
    bool canNavigate() override { return navigates; }
    bool isDrawing() override { return draws; }
};

struct Brush : StrokeTool {
    Brush(PictureScene& scene, KXBrushSettings& settings)
        : StrokeTool(scene, settings)
    {
        settings.setBrushRadius(20);
    }

    QStringList told;
    QList<QPointF> points;
    QCursor cursor = Qt::CrossCursor;

    QCursor brushCursor() const override { return cursor; }
    void beginStroke(const KXMouseEvent&) override { told << "begin"; }
    void drawTo(QPointF point, double) override { points << point; }
    void endStroke() override { told << "end"; }
    void handIsHeld(bool isHeld) override { told << (isHeld ? "hand" : "brush"); }
    void paint(QPainter& painter) const override { painter.fillRect(0, 0, 10, 20, Qt::red); }
};

class KXImageViewTest : public testing::Test {
protected:
    KXImageViewTest()
    {
        view.delegate = &window;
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
    Window window;
    KXImageView view{false};
    KXBrushSettings settings;
    Brush brush{view, settings};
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

TEST_F(KXImageViewTest, ChangesTheBrushByTheWheel)
{
    window.draws = true;
    wheel({0, 120}, Qt::ShiftModifier);
    wheel({0, -120}, Qt::ShiftModifier);
    EXPECT_EQ(window.told, QStringList({"larger", "smaller"}));
    window.navigates = false;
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
    EXPECT_EQ(window.told, QStringList({"right click inside", "right click outside"}));
}

TEST_F(KXImageViewTest, LeavesStrokesToTheTool)
{
    view.setTool(&brush);
    drag({30, 240}, {340, 240}); // begins beside the picture, but under the brush
    EXPECT_EQ(brush.told, QStringList({"begin", "end"}));
    ASSERT_EQ(brush.points.size(), 3);
    EXPECT_NEAR(brush.points.first().x(), -10 / 600., 1e-9);
    EXPECT_EQ(brush.points.last(), QPointF(0.5, 0.5));
    drag({10, 240}, {340, 240});
    EXPECT_EQ(brush.points.size(), 3) << "began too far away";
    EXPECT_TRUE(view.isFit()) << "no click of the hand";
}

TEST_F(KXImageViewTest, IsAHandWhileTheSpaceBarIsHeld)
{
    view.zoomToPercentage(100);
    view.setTool(&brush);
    pointTo({300, 200});
    QTest::keyPress(&view, Qt::Key_Space);
    EXPECT_EQ(view.cursor().shape(), Qt::OpenHandCursor);
    const QPointF pixel = pixelAt({300, 200});
    QTest::mousePress(&view, Qt::LeftButton, {}, {300, 200});
    pointTo({320, 200}, Qt::LeftButton);
    QTest::keyRelease(&view, Qt::Key_Space);
    EXPECT_EQ(view.cursor().shape(), Qt::ClosedHandCursor) << "until the end of the drag";
    pointTo({330, 200}, Qt::LeftButton);
    QTest::mouseRelease(&view, Qt::LeftButton, {}, {330, 200});
    EXPECT_EQ(view.cursor().shape(), Qt::CrossCursor);
    EXPECT_LT((pixelAt({330, 200}) - pixel).manhattanLength(), 1);

    QTest::keyPress(&view, Qt::Key_Space);
    QTest::mouseClick(&view, Qt::LeftButton, {}, {300, 200});
    EXPECT_FALSE(view.isFit()) << "this hand only moves";
    QFocusEvent elsewhere(QEvent::FocusOut);
    QApplication::sendEvent(&view, &elsewhere);
    EXPECT_EQ(brush.told, QStringList({"hand", "brush", "hand", "brush"}));
}

// What lay above the picture has gone, and the pointer rests.
TEST_F(KXImageViewTest, KnowsAPointerThatRests)
{
    view.setTool(&brush);
    pointTo({300, 200});
    QEvent leave(QEvent::Leave);
    QApplication::sendEvent(&view, &leave);
    QEnterEvent enter({300, 200}, {}, {});
    QApplication::sendEvent(&view, &enter);
    QTest::keyPress(&view, Qt::Key_Space);
    EXPECT_EQ(brush.told, QStringList({"hand"}));
}

TEST_F(KXImageViewTest, LeavesTheFocusToAControlInUse)
{
    QPushButton button(&view);
    for (const bool isInUse : {true, false}) {
        button.setVisible(isInUse);
        button.setFocus();
        QEvent leave(QEvent::Leave);
        QApplication::sendEvent(&view, &leave);
        QEnterEvent enter({}, {}, {});
        QApplication::sendEvent(&view, &enter);
        EXPECT_EQ(view.focusWidget() == &button, isInUse);
    }
}

TEST_F(KXImageViewTest, PaintsTheToolAboveThePicture)
{
    view.setTool(&brush);
    const QImage shown = view.grab().toImage();
    EXPECT_EQ(shown.pixelColor(5, shown.height() - 5), Qt::red);
    EXPECT_NE(shown.pixelColor(5, 5), Qt::red) << "y grows upwards";
}

TEST_F(KXImageViewTest, PaintsPointersThatAreTooLargeForTheSystem)
{
    view.setTool(&brush);
    pointTo({300, 200});
    EXPECT_EQ(view.cursor().shape(), Qt::CrossCursor);
    const QImage without = view.grab().toImage();
    brush.cursor = brushCursorWithDiameter(100, 50, BrushCursorType::Paint);
    view.invalidateCursor();
    EXPECT_EQ(view.cursor().shape(), Qt::BlankCursor);
    EXPECT_NE(view.grab().toImage().copy(240, 140, 120, 120), without.copy(240, 140, 120, 120));

    struct : QObject {
        QRegion painted;
        bool eventFilter(QObject*, QEvent* event) override
        {
            if (event->type() == QEvent::Paint)
                painted |= static_cast<QPaintEvent*>(event)->region();
            return false;
        }
    } watch;
    QCoreApplication::processEvents();
    for (QWidget* part : view.findChildren<QWidget*>())
        part->installEventFilter(&watch);
    brush.cursor = brushCursorWithDiameter(70, 50, BrushCursorType::Paint);
    view.invalidateCursor();
    QCoreApplication::processEvents();
    EXPECT_TRUE(watch.painted.contains(QPoint(300, 235))) << "nothing stays of a larger one";

    pointTo({3, 3});
    EXPECT_EQ(view.cursor().shape(), Qt::ArrowCursor);
    EXPECT_EQ(view.grab().toImage(), without);
}

} // namespace
