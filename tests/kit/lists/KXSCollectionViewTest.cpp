#include "lists/KXSCollectionView.h"

#include "theme/painting.h"

#include <QAccessible>
#include <QApplication>
#include <QPushButton>
#include <QScrollBar>
#include <QTest>

TEST(CellGrid, PlacesCells)
{
    const QSize cell(100, 50), spacing(10, 5);
    const QMargins insets(15, 20, 15, 20);
    const struct {
        const char* what;
        CellGrid grid;
        int columns;
        QSize size;
        QRect last;
    } cases[] = {
        {"two rows", {5, cell, spacing, insets, 370}, 3, {370, 145}, {135, 75, 100, 50}},
        {"a point too narrow for three", {5, cell, spacing, insets, 369}, 2, {260, 200},
            {25, 130, 100, 50}},
        {"narrower than one", {2, cell, spacing, insets, 50}, 1, {150, 145}, {25, 75, 100, 50}},
        {"one row that isn't full", {1, cell, spacing, insets, 900}, 7, {150, 90},
            {25, 20, 100, 50}},
    };
    for (const auto& [what, grid, columns, size, last] : cases) {
        EXPECT_EQ(grid.columns(), columns) << what;
        EXPECT_EQ(grid.size(), size) << what;
        EXPECT_EQ(grid.rectOfItem(grid.count - 1), last) << what;
        EXPECT_EQ(grid.indexAt(last.center()), grid.count - 1) << what;
        EXPECT_EQ(grid.indexAt(last.topLeft() - QPoint(1, 0)), -1) << what;
    }
}

namespace {

// Cells of 50 points, four in a row with a button each; two rows show.
class KXSCollectionViewTest : public testing::Test, protected KXSCollectionViewDelegate {
protected:
    KXSCollectionViewTest()
    {
        grid.setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        grid.resize(200, 100);
        grid.setDelegate(this);
        grid.reloadData();
        grid.show();
        grid.activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&grid));
    }

    int numberOfCells() override { return count; }
    QSize sizeForCell() override { return {50, 50}; }
    QSize contentSize() override { return strip; }

    QWidget* cellForItemAtIndex(int index, QWidget* reusable) override
    {
        if (special && index == 1)
            return special;
        if (!reusable) {
            ++made;
            reusable = new QWidget;
            (new QPushButton(reusable))->setGeometry(0, 0, 20, 20);
        }
        reusable->setAccessibleName(QString::number(index));
        return reusable;
    }

    void didSelectItemAtIndex(int index) override { events << QString::number(index); }
    void didScrollToItemAtIndex(int index) override { events << QString("at %1").arg(index); }

    bool keyDown(QKeyEvent* event) override
    {
        if (event->key() == Qt::Key_Escape)
            events << "Escape";
        return event->key() == Qt::Key_Escape;
    }

    void click(QPoint place) { QTest::mouseClick(grid.windowHandle(), Qt::LeftButton, {}, place); }
    void type(int key) { QTest::keyClick(grid.windowHandle(), Qt::Key(key)); }

    int count = 2000, made = 0;
    QSize strip;
    QWidget* special = nullptr; // cell 1
    QStringList events;
    KXSCollectionView grid;
};

} // namespace

TEST_F(KXSCollectionViewTest, TabGoesThroughTheCellsInOrder)
{
    grid.setFocus();
    for (const int index : {0, 1, 2}) {
        type(Qt::Key_Tab);
        EXPECT_TRUE(grid.cellAtIndex(index)->isAncestorOf(QApplication::focusWidget())) << index;
    }
}

TEST_F(KXSCollectionViewTest, MakesOnlyTheCellsThatShow)
{
    EXPECT_EQ(grid.visibleIndexes(), (QList<int>{0, 1, 2, 3, 4, 5, 6, 7}));
    for (int y = 0; y <= 24900; y += 30) {
        grid.scrollToPoint({0, y});
        for (const int index : grid.visibleIndexes())
            ASSERT_EQ(grid.cellAtIndex(index)->accessibleName(), QString::number(index));
    }
    EXPECT_EQ(grid.visibleIndexes().back(), 1999);
    EXPECT_LE(made, 16);

    QWidget* last = grid.cellAtIndex(1999);
    grid.reloadData();
    EXPECT_EQ(grid.cellAtIndex(1999), last) << "gets back what stood there";
    count = 1;
    grid.reloadData();
    EXPECT_EQ(grid.visibleIndexes(), QList<int>{0});
    EXPECT_EQ(grid.cellAtIndex(1), nullptr);
    EXPECT_EQ(grid.widget()->childAt(75, 25), nullptr);
}

TEST_F(KXSCollectionViewTest, SelectingReportsAlways)
{
    const struct {
        const char* what;
        std::function<void()> select;
        QStringList expected;
        QList<int> selected;
    } cases[] = {
        {"in code", [this] { grid.selectItemAtIndex(2); }, {"2"}, {2}},
        {"again", [this] { grid.selectItemAtIndex(2); }, {"2"}, {2}},
        {"by a click",
            [this] {
                click({175, 25});
            },
            {"3"}, {3}},
        {"a button in the cell",
            [this] {
                click({5, 5});
            },
            {}, {3}},
        {"to the right", [this] { grid.moveRight(); }, {"at 4", "4"}, {4}},
        {"back to the left", [this] { grid.moveLeft(); }, {"at 3", "3"}, {3}},
        {"out of range", [this] { grid.selectItemAtIndex(2000); }, {}, {3}},
        {"several",
            [this] {
                grid.setAllowsMultipleSelection(true);
                grid.selectItemAtIndex(1);
            },
            {"1"}, {1, 3}},
    };
    for (const auto& [what, select, expected, selected] : cases) {
        events.clear();
        select();
        EXPECT_EQ(events, expected) << what;
        EXPECT_EQ(grid.selectedIndexes(), selected) << what;
    }
}

// Cells of a batch take clicks themselves, as several can be selected.
TEST_F(KXSCollectionViewTest, SpaceClicksACellThatTakesClicksItself)
{
    class Cell : public QWidget {
    public:
        int clicks = 0;

    protected:
        void mousePressEvent(QMouseEvent*) override { ++clicks; }
    };
    auto* cell = new Cell;
    special = cell;
    grid.setAllowsMultipleSelection(true);
    grid.reloadData();
    grid.setFocus(Qt::TabFocusReason);
    type(Qt::Key_Right);
    grid.setAttribute(Qt::WA_KeyboardFocusChange);
    type(Qt::Key_Space);
    EXPECT_EQ(cell->clicks, 1);
    EXPECT_TRUE(showsFocus(&grid)) << "still led by the keyboard";
    type(Qt::Key_Right);
    type(Qt::Key_Space);
    EXPECT_EQ(events, (QStringList{"at 1", "at 2", "2"}));
}

TEST_F(KXSCollectionViewTest, TheKeyboardMovesAndScrolls)
{
    EXPECT_FALSE(grid.hasFocus());
    grid.setFocus(Qt::TabFocusReason);
    for (const int key : {Qt::Key_Down, Qt::Key_Down, Qt::Key_Left, Qt::Key_Return, Qt::Key_Escape})
        type(key);
    EXPECT_EQ(events, (QStringList{"at 4", "4", "at 8", "8", "at 7", "7", "7", "Escape"}));
    EXPECT_EQ(grid.verticalScrollBar()->value(), 50);

    QAccessibleInterface* cell = QAccessible::queryAccessibleInterface(grid.cellAtIndex(7));
    EXPECT_EQ(cell->role(), QAccessible::ListItem);
    EXPECT_TRUE(cell->state().selected);
    EXPECT_EQ(cell->text(QAccessible::Name), "7");
}

// The focused cell scrolls out of sight, which must not bring the grid back.
TEST_F(KXSCollectionViewTest, TheWheelScrollsTheGridOrWhatLiesAroundIt)
{
    const auto turnWheel = [this] {
        QWheelEvent event({20, 20}, grid.mapToGlobal(QPointF(20, 20)), {}, {0, -120}, {}, {},
            Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(grid.viewport(), &event);
        return event.isAccepted();
    };
    grid.cellAtIndex(0)->findChild<QPushButton*>()->setFocus();
    EXPECT_TRUE(turnWheel());
    EXPECT_GT(grid.verticalScrollBar()->value(), 0);

    strip = {2000 * 50, 50};
    grid.reloadData();
    EXPECT_TRUE(turnWheel());
    EXPECT_GT(grid.horizontalScrollBar()->value(), 0);

    grid.setPassScrollWheelEvent(true);
    EXPECT_FALSE(turnWheel());
}
