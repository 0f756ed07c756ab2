#pragma once

#include <QApplication>
#include <QTest>

// With the left button held, which QTest doesn't say when it moves the mouse.
inline void moveMouse(QWidget& view, QPoint place)
{
    QMouseEvent event(
        QEvent::MouseMove, place, view.mapToGlobal(place), Qt::NoButton, Qt::LeftButton, {});
    QApplication::sendEvent(&view, &event);
}

inline void dragMouse(QWidget& view, QPoint from, QPoint to)
{
    QTest::mousePress(&view, Qt::LeftButton, {}, from);
    moveMouse(view, to);
    QTest::mouseRelease(&view, Qt::LeftButton, {}, to);
}
