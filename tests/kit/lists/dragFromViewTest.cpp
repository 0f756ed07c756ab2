/*
 * Runs real drags from a short-lived cell to a window that accepts them, and checks that the
 * result tells a drop from a cancelled drag.
 */
#include "lists/dragFromView.h"

#include "time/KXDelayedCall.h"

#include <QDropEvent>
#include <QMimeData>
#include <QTest>
#include <QWidget>

namespace {

class Receiver : public QWidget {
public:
    Receiver() { setAcceptDrops(true); }
    QByteArray received;

protected:
    void dragEnterEvent(QDragEnterEvent* event) override { event->acceptProposedAction(); }
    void dropEvent(QDropEvent* event) override
    {
        received = event->mimeData()->data("cell");
        event->acceptProposedAction();
    }
};

} // namespace

TEST(DragFromView, TellsWhetherAViewTookIt)
{
    Receiver window;
    window.setGeometry(100, 100, 200, 100);
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&window));
    const auto drag = [&] {
        auto* cell = new QWidget(&window);
        // The cell dies while the drag is still going on, so dragFromView must not use it
        // afterwards.
        callLater(0, [cell] { delete cell; }); // a list is made anew meanwhile
        return dragFromView(cell, "cell", "5", QPixmap(20, 20));
    };

    // The drag returns only when it has ended, so whatever ends it has to be scheduled beforehand.
    callLater(0.05, [&] { QTest::keyClick(window.windowHandle(), Qt::Key_Escape); });
    EXPECT_FALSE(drag());
    callLater(0.05, [&] {
        QTest::mouseMove(window.windowHandle(), {50, 50});
        QTest::mouseRelease(window.windowHandle(), Qt::LeftButton, {}, {50, 50});
    });
    EXPECT_TRUE(drag());
    EXPECT_EQ(window.received, "5");
}
