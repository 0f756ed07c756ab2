#include "views/KXTrackingView.h"

#include <QMenu>
#include <QTest>

#include <gtest/gtest.h>

TEST(KXTrackingView, LearnsThatThePointerLeftWhileAMenuWasOpen)
{
    QWidget window;
    window.setGeometry(100, 100, 300, 200);
    KXTrackingView view(&window);
    view.resize(300, 50);
    bool isOver = false;
    view.updateCallback = [&](bool isEntered) { isOver = isEntered; };
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&window));

    for (const int y : {10, 150}) { // where the pointer is when the menu closes
        QCursor::setPos(window.mapToGlobal(QPoint(10, y)));
        QCoreApplication::processEvents();
        QEnterEvent enter({10, 10}, {10, 10}, view.mapToGlobal(QPointF(10, 10)));
        QCoreApplication::sendEvent(&view, &enter);
        QMenu menu;
        menu.addAction("Reset");
        menu.popup(window.mapToGlobal(QPoint(200, 100)));
        menu.close();
        EXPECT_EQ(isOver, y == 10);
        EXPECT_EQ(view.underMouse(), y == 10);
    }
}
