#include "views/KXSMouseEventTrackingView.h"

#include <QPointingDevice>
#include <QTabletEvent>
#include <QTest>

#include <gtest/gtest.h>

namespace {

class Curve : public KXSMouseEventTrackingView {
public:
    QStringList events;
    KXMouseEvent last;

protected:
    void leftMouseDown(const KXMouseEvent& event) override { keep("down", event); }
    void leftMouseDragged(const KXMouseEvent& event) override { keep("dragged", event); }
    void leftMouseUp(const KXMouseEvent& event) override { keep("up", event); }
    void rightMouseDown(const KXMouseEvent& event) override { keep("right", event); }
    void mouseMoved(const KXMouseEvent& event) override { keep("moved", event); }

private:
    void keep(const QString& name, const KXMouseEvent& event)
    {
        const QPointF place = event.location;
        events << QString("%1 %2,%3 x%4")
                      .arg(name)
                      .arg(place.x())
                      .arg(place.y())
                      .arg(event.clickCount);
        last = event;
    }
};

} // namespace

TEST(KXSMouseEventTrackingView, TellsMouseEventsFromTheBottomLeft)
{
    Curve curve;
    curve.resize(200, 100);
    curve.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&curve));
    int blocks = 0;
    curve.mouseDownBlock = curve.mouseDraggedBlock = [&](const KXMouseEvent&) { ++blocks; };

    QWindow* window = curve.windowHandle();
    QTest::mousePress(window, Qt::LeftButton, Qt::AltModifier, {20, 90});
    EXPECT_EQ(curve.last.modifiers, Qt::AltModifier);
    QTest::mouseMove(window, {250, 40}); // goes on outside
    QTest::mouseRelease(window, Qt::LeftButton, {}, {250, 40});
    QTest::mouseClick(window, Qt::RightButton, {}, {30, 30});
    QTest::mouseDClick(window, Qt::LeftButton, {}, {50, 50});
    // The display's own pointer may move, too.
    curve.events.removeIf([](const QString& event) { return event.startsWith("moved"); });
    EXPECT_EQ(curve.events.join("; ").toStdString(),
        "down 20,10 x1; dragged 250,60 x1; up 250,60 x1; right 30,70 x1; "
        "down 50,50 x1; up 50,50 x1; down 50,50 x2; up 50,50 x1");
    EXPECT_EQ(blocks, 4);

    QMouseEvent move(QEvent::MouseMove, QPointF(20, 90), QPointF(20, 90), {}, {}, {});
    QCoreApplication::sendEvent(&curve, &move);
    EXPECT_EQ(curve.events.last().toStdString(), "moved 20,10 x1");
}

TEST(KXSMouseEventTrackingView, TellsThePressureOfAPen)
{
    Curve curve;
    curve.resize(200, 100);
    const QPointingDevice eraser("pen", 1, QInputDevice::DeviceType::Stylus,
        QPointingDevice::PointerType::Eraser, QInputDevice::Capability::Pressure, 1, 1);
    const auto send = [&](QEvent::Type type, QPointF place, Qt::MouseButtons buttons) {
        QTabletEvent event(
            type, &eraser, place, place, 0.4, 0, 0, 0, 0, 0, {}, Qt::LeftButton, buttons);
        QCoreApplication::sendEvent(&curve, &event);
        return event.isAccepted(); // else it comes once more, as a mouse event
    };
    EXPECT_TRUE(send(QEvent::TabletPress, {10, 10}, Qt::LeftButton));
    EXPECT_TRUE(send(QEvent::TabletMove, {12, 10}, Qt::LeftButton));
    EXPECT_TRUE(send(QEvent::TabletRelease, {12, 10}, Qt::NoButton));
    EXPECT_EQ(curve.events, QStringList({"down 10,90 x1", "dragged 12,90 x1", "up 12,90 x1"}));
    EXPECT_NEAR(curve.last.pressure, 0.4, 1e-6);
    EXPECT_TRUE(curve.last.eraser);
}
