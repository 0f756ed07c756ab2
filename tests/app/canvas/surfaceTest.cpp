#include "canvas/surface.h"

#include <QMainWindow>
#include <QPainter>
#include <QTest>

TEST(surface, FillsItsParentBelowOtherViews)
{
    for (const bool isOpenGL : {false, true}) {
        if (isOpenGL && qApp->platformName() != "xcb")
            GTEST_SKIP() << "OpenGL needs a display";

        QMainWindow window;
        auto* canvas = new QWidget(&window);
        window.setCentralWidget(canvas);
        auto* button = new QWidget(canvas);
        button->setGeometry(10, 10, 20, 20);
        button->setStyleSheet("background: #00ff00");
        window.resize(200, 100);
        if (isOpenGL)
            prepareWindowForOpenGL(&window);
        window.show();
        ASSERT_TRUE(QTest::qWaitForWindowExposed(&window));
        const WId windowId = window.winId();

        QColor color = Qt::red;
        QRect painted;
        const auto paint = [&](QPainter& painter, QRect rect) {
            painter.fillRect(rect, color);
            painted = painter.clipBoundingRect().toRect(); // tools leave out what lies outside
        };
        QWidget* surface = makeSurface(isOpenGL, paint, canvas);
        EXPECT_TRUE(QTest::qWaitFor([&] { return painted == QRect(0, 0, 200, 100); }));
        EXPECT_EQ(window.winId(), windowId) << "the window has closed and opened again";

        window.resize(300, 150);
        EXPECT_TRUE(QTest::qWaitFor([&] { return painted == QRect(0, 0, 300, 150); }));

        color = Qt::blue;
        painted = {};
        surface->update(QRect(50, 50, 10, 10));
        const QRect expected = isOpenGL ? surface->rect() : QRect(50, 50, 10, 10);
        EXPECT_TRUE(QTest::qWaitFor([&] { return painted == expected; }));

        const QImage shown = window.grab().toImage();
        const double ratio = shown.devicePixelRatio();
        EXPECT_EQ(shown.pixelColor(QPoint(55, 55) * ratio), QColor(Qt::blue));
        EXPECT_EQ(shown.pixelColor(QPoint(15, 15) * ratio), QColor(Qt::green));
        EXPECT_EQ(canvas->childAt(100, 100), nullptr) << "it takes the mouse";
    }
}
