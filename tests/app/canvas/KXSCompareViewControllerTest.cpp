#include "canvas/KXSCompareViewController.h"

#include "time/KXTestClock.h"

#include <QTest>
#include <QWheelEvent>

#include <gtest/gtest.h>

namespace {

// A view 1200 wide with the picture in the middle.
class KXSCompareViewControllerTest : public testing::Test {
protected:
    KXSCompareViewControllerTest()
    {
        controller.setMainView(after);
        controller.setCompareView(before);
        controller.view()->resize(1200, 600);
        controller.view()->show();
        controller.setMainViewContentFrame({100, 0, 1000, 600});
        controller.setCompareMode(1);
    }

    int line() const { return controller.compareViewContainer->width(); }

    void drag(int byPoints)
    {
        const QPoint middle = controller.splitLineView->rect().center();
        QTest::mousePress(controller.splitLineView, Qt::LeftButton, {}, middle);
        QMouseEvent move(
            QEvent::MouseMove, middle + QPoint(byPoints, 0), {}, Qt::NoButton, Qt::LeftButton, {});
        QCoreApplication::sendEvent(controller.splitLineView, &move);
        QTest::mouseRelease(controller.splitLineView, Qt::LeftButton, {}, middle);
    }

    KXTestClock clock;
    QWidget *after = new QWidget, *before = new QWidget;
    KXSCompareViewController controller;
};

} // namespace

TEST_F(KXSCompareViewControllerTest, ShowsTheSamePlaceOnBothSidesOfTheLine)
{
    for (const int width : {1200, 1400}) {
        controller.view()->resize(width, 600);
        drag(-57);
        for (const QWidget* picture : {after, before}) {
            EXPECT_EQ(picture->mapTo(controller.view(), QPoint()), QPoint());
            EXPECT_EQ(picture->size(), QSize(width, 600));
        }
        EXPECT_EQ(controller.splitLineView->geometry().center().x() + 1, line());
    }
}

TEST_F(KXSCompareViewControllerTest, KeepsTheLineOverThePicture)
{
    const int middle = line();
    EXPECT_NEAR(middle, 600, 6);
    drag(40);
    EXPECT_EQ(line(), middle + 40);
    drag(5000);
    EXPECT_EQ(line(), 1050);
    EXPECT_EQ(controller.splitFactor(), 1);
    drag(-5000);
    EXPECT_EQ(line(), 150);
    QTest::mouseDClick(controller.splitLineView, Qt::LeftButton);
    EXPECT_EQ(line(), middle);

    QTest::keyClick(controller.splitLineView, Qt::Key_Left);
    EXPECT_EQ(line(), middle - 10);
    controller.setMainViewContentFrame({0, 0, 1200, 600}); // zoomed in: it stays where it is
    EXPECT_EQ(line(), middle - 10);
    controller.setMainViewContentFrame({700, 0, 500, 600}); // moved away from under the line
    clock.advance(1);
    EXPECT_GT(line(), 900);
}

TEST_F(KXSCompareViewControllerTest, LeavesTheWheelToThePictureBelowTheLine)
{
    struct PictureView : QWidget {
        QPointF place;
        void wheelEvent(QWheelEvent* event) override { place = event->position(); }
    };
    auto* canvas = new PictureView;
    controller.setMainView(canvas);
    const QPointF onLine(6, 200);
    QWheelEvent turn(onLine, controller.splitLineView->mapToGlobal(onLine), {}, {0, 120}, {}, {},
        Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(controller.splitLineView, &turn);
    EXPECT_EQ(canvas->place, QPointF(line(), 200));
}

TEST_F(KXSCompareViewControllerTest, LeavesTheLineOfANarrowPictureAlone)
{
    controller.setMainViewContentFrame({600, 0, 9, 600});
    const double factor = controller.splitFactor();
    drag(100);
    QTest::keyClick(controller.splitLineView, Qt::Key_Right);
    EXPECT_EQ(controller.splitFactor(), factor);
}

TEST_F(KXSCompareViewControllerTest, ShowsWhatTheModeWants)
{
    const struct {
        int mode;
        bool labelsVisible, beforeShown, lineShown, labelsShown;
    } cases[] = {
        {0, true, false, false, false},
        {1, false, true, true, false},
        {2, true, false, true, true},
        {1, true, true, true, true},
        {0, true, false, false, false},
    };
    for (const auto& [mode, labelsVisible, beforeShown, lineShown, labelsShown] : cases) {
        controller.setCompareMode(mode);
        controller.setBeforeAfterLabelsVisible(labelsVisible);
        EXPECT_EQ(before->isVisible(), beforeShown) << mode;
        clock.advance(1);
        EXPECT_EQ(controller.splitLineView->isVisible(), lineShown) << mode;
        EXPECT_EQ(controller.beforeAfterLabelsContainer->isVisible(), labelsShown) << mode;
    }
}
