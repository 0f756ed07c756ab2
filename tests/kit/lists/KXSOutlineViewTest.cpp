/*
 * Drives a list of rows in a real window with mouse, keys, wheel and accessibility calls, and
 * checks what its delegate is told and where the rows stand. The fixture is itself the delegate:
 * it supplies the rows, notes drops and selections as strings, and can answer a drop by
 * reconfiguring or reloading the list. Movement is stepped with a test clock, so a test typically
 * acts, advances the time and then measures.
 */
#include "lists/KXSOutlineView.h"

#include "time/KXTestClock.h"
#include "wait.h"

#include <QAccessible>
#include <QApplication>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QScrollBar>
#include <QTest>
#include <QVBoxLayout>

namespace {

// 40 points high, with a button at the right. Grows when somebody opens it.
class Row : public KXBundleViewController {
public:
    QPushButton* button = nullptr;
    QWidget* body = nullptr;

protected:
    QWidget* makeView() override
    {
        auto* view = new QWidget;
        auto* parts = new QGridLayout(view);
        parts->setContentsMargins({});
        parts->setSpacing(0);
        // The label takes the first 100 points and the button the next 60, so a press at x 20 hits
        // the row and one at x 120 its control.
        auto* label = new QLabel("Row");
        label->setFixedSize(100, 40);
        parts->addWidget(label, 0, 0);
        parts->addWidget(button = new QPushButton, 0, 1);
        button->setFixedSize(60, 40);
        // Hidden, this takes no room in the layout; shown, it makes the row 40 + 60 = 100 high.
        parts->addWidget(body = new QWidget, 1, 0);
        body->setFixedHeight(60);
        body->hide();
        return view;
    }
};

// Five rows of a list in a window; the first is hidden, the last keeps its place.
class KXSOutlineViewTest : public testing::Test, protected KXSOutlineViewDelegate {
protected:
    KXSOutlineViewTest()
    {
        window.resize(200, 300);
        list.setGeometry(0, 0, 160, 300);
        list.setDelegate(this);
        // This calls back into the overrides below, which works because the members they read are
        // initialised before the constructor's body runs.
        list.reloadData();
        window.show();
        window.activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&window));
    }

    int numberOfPreloadChilds() override { return count; }
    std::shared_ptr<Item> child(int) override { return std::make_shared<Row>(); }
    // The hidden row still counts as index 0, so row 1 is the topmost one to be seen.
    bool isViewHiddenForItem(Item* item) override { return item == list.items().front(); }
    bool isItemDragable(Item* item) override { return item != list.items()[4]; }

    void didDropItemFromIndex(int from, int toIndex) override
    {
        events << QString("%1 to %2").arg(from).arg(toIndex);
        if (answersDrops)
            list.reconfigureItems();
        if (makesRowsAnew)
            list.reloadData();
    }

    // The list has to pass an event for selections by key or screen reader too, since its
    // modifiers are read here.
    void didSelectItemAtIndex(int index, const QMouseEvent* event) override
    {
        events
            << QString(event->modifiers() & Qt::ShiftModifier ? "add %1" : "select %1").arg(index);
    }

    // Look a row up again after a reload: child() makes a new Row each time, and the fixture keeps
    // no hold on the old one.
    Row* row(int index) { return static_cast<Row*>(list.items()[index]); }
    int top(int index) { return row(index)->view()->mapTo(&window, QPoint()).y(); }
    void press(QPoint place)
    {
        QTest::mousePress(window.windowHandle(), Qt::LeftButton, {}, place);
    }
    void release(QPoint place)
    {
        QTest::mouseRelease(window.windowHandle(), Qt::LeftButton, {}, place);
    }

    void drag(QPoint from, QPoint to) // and holds it there
    {
        press(from);
        // Multiplying before dividing makes the fourth step land exactly on the target.
        for (int step = 1; step <= 4; ++step)
            QTest::mouseMove(window.windowHandle(), from + (to - from) * step / 4);
    }

    KXTestClock clock;
    QStringList events;
    bool answersDrops = true;
    bool makesRowsAnew = false;
    int count = 5;
    QWidget window;
    // Declared after the window and so destroyed before it; otherwise the window would delete its
    // child, which is a member here.
    KXSOutlineView list{&window};
};

} // namespace

TEST_F(KXSOutlineViewTest, ADragEndsAtTheRowThatMadeRoom)
{
    // Rows 1 to 4 stand at 0, 40, 80 and 120.
    const struct {
        const char* what;
        QPoint from, to;
        QStringList expected;
    } cases[] = {
        {"a click selects", {20, 60}, {40, 61}, {"select 2"}},
        {"down by one", {20, 10}, {20, 40}, {"1 to 2"}},
        {"up by two", {20, 90}, {20, 20}, {"3 to 1"}},
        {"not far enough", {20, 50}, {20, 60}, {}},
        {"not below the last free place", {20, 10}, {20, 290}, {"1 to 3"}},
        {"above the list", {20, 50}, {20, -100}, {"2 to 1"}},
        {"a row that stays", {20, 130}, {20, 50}, {}},
        {"a control in the row", {120, 10}, {120, 60}, {}},
    };
    // Down by one: row 1 moves by 30 to 30, nearer to 40 than to 0, and drops at 2. Up by two: row
    // 3 moves from 80 to 10, nearest to 0, and drops at 1. Row 2 moved from 40 to 50 is still
    // nearest to its own place, so nothing is told. Places end at 1 and 3, between the hidden row
    // and the one that stays.
    for (const auto& [what, from, to, expected] : cases) {
        events.clear();
        drag(from, to);
        release(to);
        // Lets the rows settle, since the next case counts on their resting places.
        clock.advance(1);
        EXPECT_EQ(events, expected) << what;
    }
}

TEST_F(KXSOutlineViewTest, TheRowFollowsThePointerAndTheOthersMakeRoom)
{
    drag({20, 10}, {20, 55});
    // Pressed at 10 and held at 55, the row has moved by 45 from 0.
    EXPECT_EQ(top(1), 45);
    clock.advance(0.05);
    EXPECT_LT(top(2), 40);
    EXPECT_GT(top(2), 0);
    clock.advance(0.2);
    EXPECT_EQ(top(2), 0);
    EXPECT_EQ(top(3), 80);

    // The rows stay, what they show moves: nothing jumps.
    release({20, 55});
    EXPECT_EQ(events, QStringList{"1 to 2"});
    EXPECT_EQ(top(1), 0);
    // Row 2 now shows what was dragged, so it starts where the pointer left it and glides to its
    // place at 40.
    EXPECT_EQ(top(2), 45);
    clock.advance(1);
    EXPECT_EQ(top(2), 40);
}

TEST_F(KXSOutlineViewTest, ADragThatComesToNothingGivesTheRowsBack)
{
    answersDrops = false;
    const struct {
        const char* what;
        std::function<void()> end;
        int drops;
    } cases[] = {
        {"Escape", [this] { QTest::keyClick(window.windowHandle(), Qt::Key_Escape); }, 0},
        {"a reconfigure", [this] { list.reconfigureItems(); }, 0},
        {"no answer", [] {}, 1},
    };
    for (const auto& [what, end, drops] : cases) {
        events.clear();
        drag({20, 10}, {20, 55});
        end();
        // Escape and the reconfigure have already ended the drag, so this release must report no
        // drop. In the last case it is the drop, which the delegate leaves unanswered.
        release({20, 55});
        EXPECT_EQ(events.size(), drops) << what;
        clock.advance(1);
        EXPECT_EQ(top(1), 0) << what;
        EXPECT_EQ(top(2), 40) << what;
    }
}

TEST_F(KXSOutlineViewTest, ScrollsWhileARowIsHeldAtTheEdge)
{
    list.resize(160, 100);
    QList<bool> states;
    KXObservers observers;
    observers.add(kKXSOutlineViewDidChangeStateScrollNotification, &list,
        [&](bool isScrolled) { states << isScrolled; });

    drag({20, 10}, {20, 95});
    clock.advance(2);
    // Four rows of 40 in a view of 100 leave 60 to scroll.
    EXPECT_EQ(list.verticalScrollBar()->value(), 60);
    EXPECT_EQ(top(1), 60 - 40) << "at its last place, over the row that stays";
    release({20, 95});
    EXPECT_EQ(events, QStringList{"1 to 3"});
    list.scrollRectToVisible(list.rectOfItem(row(1)));
    clock.advance(1);
    EXPECT_EQ(list.verticalScrollBar()->value(), 0);
    EXPECT_EQ(states, (QList{true, false}));
}

TEST_F(KXSOutlineViewTest, APanelScrollsAListThatIsAsHighAsItsRows)
{
    QScrollArea panel;
    panel.resize(200, 100);
    panel.setFrameShape(QFrame::NoFrame);
    panel.setWidgetResizable(true);
    panel.setWidget(new QWidget);
    auto* parts = new QVBoxLayout(panel.widget());
    parts->setContentsMargins({});
    parts->addWidget(&list);
    list.setScrollEnabled(false);
    panel.show();
    row(2)->body->show();
    // Row 2 is 100 high now, so the list needs 40 + 100 + 40 + 40 = 220. The layout gets there
    // only while events are processed.
    EXPECT_TRUE(processEventsUntil([this] { return list.height() == 4 * 40 + 60; }));
    EXPECT_EQ(list.rectOfItem(row(3)), QRect(0, 140, list.width(), 40));
    EXPECT_TRUE(list.rectOfItem(row(0)).isNull());

    QWheelEvent wheel({20, 20}, list.mapToGlobal(QPointF(20, 20)), {}, {0, -120}, {}, {},
        Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(list.viewport(), &wheel);
    EXPECT_FALSE(wheel.isAccepted()) << "the panel gets it";
    list.scrollRectToVisible(list.rectOfItem(row(4)));
    clock.advance(1);
    // Row 4 ends at 220 and the panel shows 100, so 120 brings it fully into view.
    EXPECT_EQ(panel.verticalScrollBar()->value(), 220 - 100);
    // The panel would delete the list along with its other children, but the list is a member of
    // the fixture.
    list.setParent(nullptr);
}

TEST_F(KXSOutlineViewTest, TheRowThatComesUnderTheRestingPointerLearnsOfIt)
{
    list.setFixedHeight(80);
    QCursor::setPos(window.mapToGlobal(QPoint(20, 20)));
    ASSERT_TRUE(processEventsUntil([&] { return row(1)->view()->underMouse(); }));
    // The pointer is not moved after this, so the rows can learn of the change only from what the
    // scrolling sets off.
    list.verticalScrollBar()->setValue(40);
    clock.advance(0.3);
    EXPECT_FALSE(row(1)->view()->underMouse());
    EXPECT_TRUE(row(2)->view()->underMouse());
}

TEST_F(KXSOutlineViewTest, RowsMadeAnewLeaveAloneWhatOthersUse)
{
    struct Kept : KXSOutlineViewDelegate {
        std::shared_ptr<Row> row = std::make_shared<Row>();
        int numberOfPreloadChilds() override { return 1; }
        std::shared_ptr<Item> child(int) override { return row; }
    } kept;
    list.setDelegate(&kept);
    list.reloadData();
    // A QPointer becomes null when its widget is deleted, so it shows whether the reload destroyed
    // the view of a row that is used again.
    const QPointer<QWidget> view = kept.row->view();
    list.reloadData();
    EXPECT_EQ(view, kept.row->view());
    EXPECT_TRUE(view && view->isVisible());
}

TEST_F(KXSOutlineViewTest, RowsMayBeMadeAnewByTheirOwnNews)
{
    makesRowsAnew = true;
    drag({20, 10}, {20, 55});
    // The delegate reloads the list inside the drop callback, so the dragged row is replaced while
    // its release is still being handled. The next press meets a new row.
    release({20, 55});
    press({20, 10});
    release({20, 10});
    clock.advance(1);
    EXPECT_EQ(events, (QStringList{"1 to 2", "select 1"}));
    EXPECT_EQ(top(2), 40);
}

TEST_F(KXSOutlineViewTest, TheKeyboardGoesFromRowToRow)
{
    QLineEdit before(&window), after(&window);
    before.show();
    after.show();
    QWidget::setTabOrder(&before, &list);
    QWidget::setTabOrder(row(4)->button, &after);
    before.setFocus();
    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, {20, 90});
    EXPECT_TRUE(before.hasFocus()) << "a click leaves the text alone";

    const auto type = [this](int key, Qt::KeyboardModifiers modifiers = {}) {
        QTest::keyClick(window.windowHandle(), Qt::Key(key), modifiers);
    };
    type(Qt::Key_Tab); // the first control in the list
    EXPECT_EQ(QApplication::focusWidget(), row(1)->button);
    type(Qt::Key_Tab);
    type(Qt::Key_Tab); // the row that was clicked, then what is in it
    type(Qt::Key_Space);
    type(Qt::Key_Up);
    type(Qt::Key_Return, Qt::ShiftModifier);
    type(Qt::Key_Down, Qt::AltModifier);
    type(Qt::Key_Down, Qt::AltModifier); // where no drop is allowed
    type(Qt::Key_Return);
    // The first entry is the click at y 90. Space selects row 3 again, Up goes to row 2, Shift
    // adds it, and Alt+Down moves it to 3. The second Alt+Down tells nothing because row 4 stays,
    // and Return selects at 3, where the focus went along.
    EXPECT_EQ(events, (QStringList{"select 3", "select 3", "add 2", "2 to 3", "select 3"}));
    type(Qt::Key_Tab);
    EXPECT_EQ(QApplication::focusWidget(), row(3)->button);
}

TEST_F(KXSOutlineViewTest, ScreenReadersFindRows)
{
    row(2)->view()->setProperty("selected", true);
    QAccessibleInterface* spoken = QAccessible::queryAccessibleInterface(list.widget());
    ASSERT_TRUE(spoken);
    EXPECT_EQ(spoken->role(), QAccessible::List);
    // The hidden row is left out, so child 0 is row 1, child 1 the selected row 2, and child 2
    // answers as row 3.
    ASSERT_EQ(spoken->childCount(), 4);
    for (int index = 0; index < 4; ++index) {
        QAccessibleInterface* item = spoken->child(index);
        EXPECT_EQ(item->role(), QAccessible::ListItem);
        EXPECT_EQ(item->text(QAccessible::Name), "Row");
        EXPECT_EQ(item->state().selected, index == 1);
    }
    spoken->child(2)->actionInterface()->doAction(QAccessibleActionInterface::pressAction());
    EXPECT_EQ(events, QStringList{"select 3"});
}
