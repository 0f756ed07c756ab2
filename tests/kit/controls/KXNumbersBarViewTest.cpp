#include "controls/KXNumbersBarView.h"

#include "animation/alpha.h"
#include "time/KXTestClock.h"

#include <QTest>

#include <gtest/gtest.h>

namespace {

struct Counts : KXNumbersBarViewDelegate {
    void selectedCellCountDidChange(int count) override { told << count; }
    QList<int> told;
};

} // namespace

static void cross(QWidget* cell, bool enters)
{
    cell->setAttribute(Qt::WA_UnderMouse, enters);
    QEnterEvent enter({}, {}, {});
    QEvent leave(QEvent::Leave);
    QCoreApplication::sendEvent(cell, enters ? &enter : &leave);
}

TEST(KXNumbersBarView, CentersItsCells)
{
    KXNumbersBarView bar;
    bar.resize(300, 20);
    bar.show();
    EXPECT_EQ(bar.cells().size(), 11);
    EXPECT_EQ(bar.cells().front()->geometry(), QRect(30, 1, 19, 14));
    EXPECT_EQ(bar.cells().back()->geometry(), QRect(250, 1, 19, 14));
}

TEST(KXNumbersBarView, TellsClicksAndHovering)
{
    KXNumbersBarView bar;
    Counts counts;
    int hovered = 0;
    bar.setDelegate(&counts);
    bar.action = [&] { ++hovered; };
    bar.resize(300, 20);
    bar.show();
    const auto cells = bar.cells();

    QTest::mousePress(cells[3], Qt::LeftButton);
    QTest::mouseRelease(cells[3], Qt::LeftButton);
    QTest::mouseClick(cells[7], Qt::LeftButton);
    QTest::mouseClick(cells[7], Qt::RightButton);
    EXPECT_EQ(counts.told, QList({1, 2}));

    cross(cells[3], true);
    cross(cells[3], false);
    EXPECT_EQ(hovered, 0) << "a selected cell doesn't tell";
    cross(cells[5], true);
    EXPECT_EQ(hovered, 1);
    EXPECT_EQ(bar.activeNumbers(), QList({3, 5, 7}));

    bar.resetCells();
    EXPECT_EQ(bar.selectedCells().size(), 0);
    EXPECT_EQ(counts.told, QList({1, 2})) << "a reset tells nobody";
    cross(cells[5], false);
    bar.hide();
    cross(cells[5], true);
    EXPECT_EQ(hovered, 2) << "nobody sees it";
}

TEST(KXNumbersBarView, TheKeyboardFindsHiddenCells)
{
    KXTestClock clock;
    KXNumbersBarView bar;
    bar.show();
    bar.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&bar));
    const auto cells = bar.cells();
    cells[4]->setChecked(true);
    bar.hideUnactiveNumbersBarCells();
    clock.advance(1);
    EXPECT_EQ(alphaOf(cells[1]), 0);
    EXPECT_EQ(alphaOf(cells[4]), 1);

    cells[0]->setFocus(Qt::TabFocusReason);
    QTest::keyClick(cells[0], Qt::Key_Right);
    clock.advance(1);
    EXPECT_TRUE(cells[1]->hasFocus());
    EXPECT_EQ(alphaOf(cells[1]), 1);
    QTest::keyClick(cells[1], Qt::Key_Space);
    EXPECT_EQ(bar.selectedCells(), QList({cells[1], cells[4]}));

    cells[1]->clearFocus();
    clock.advance(1);
    EXPECT_EQ(alphaOf(cells[0]), 0);
    EXPECT_EQ(alphaOf(cells[1]), 1);

    bar.resetCells();
    clock.advance(1);
    QTest::mouseClick(cells[1], Qt::LeftButton);
    EXPECT_EQ(alphaOf(cells[1]), 1) << "what is selected shows";
}
