#include "views/KXAbstractScroller.h"

#include "theme/theme.h"

#include <QListWidget>
#include <QTest>

#include <gtest/gtest.h>

TEST(KXAbstractScroller, ShowsAndDragsItsKnobBetweenItsMargins)
{
    useDarkTheme();
    const QColor blue("#3060C0");
    auto* scroller = new KXAbstractScroller(Qt::Vertical, blue);
    scroller->setContentsMargins(0, 20, 8, 20);
    QListWidget list;
    for (int number = 0; number < 100; ++number)
        list.addItem(QString::number(number));
    list.setVerticalScrollBar(scroller);
    list.resize(200, 240);
    list.show();
    EXPECT_EQ(scroller->width(), KXAbstractScroller::defaultScrollerWidth() + 8);
    EXPECT_EQ(list.viewport()->width(), list.contentsRect().width()) << "it lies over the rows";

    const auto showsKnob
        = [&](QPoint point) { return scroller->grab().toImage().pixelColor(point) == blue; };
    const QPoint top(5, 24), bottom(5, scroller->height() - 24);
    EXPECT_TRUE(showsKnob(top));
    EXPECT_FALSE(showsKnob({5, 10})) << "the upper margin";
    EXPECT_FALSE(showsKnob({12, 24})) << "the right margin";

    QTest::mousePress(scroller, Qt::LeftButton, {}, {scroller->width() - 1, 24});
    QTest::mouseMove(scroller, {5, 240});
    QTest::mouseRelease(scroller, Qt::LeftButton, {}, {5, 240});
    EXPECT_EQ(scroller->value(), scroller->maximum());
    EXPECT_TRUE(showsKnob(bottom));
}
