/*
 * Opens a menu and its submenu from a button in a real window and checks what they tell, in which
 * order, and where they appear. Callbacks and item actions add lines to one shared list, which is
 * compared as a whole, so a missing, extra or misplaced call fails a test. Tests that care only
 * about what follows the opening empty that list first. Hover delays are stepped with a test
 * clock, while showing and closing may need events to be processed.
 */
#include "menus/KXSuperMenu.h"

#include "time/KXTestClock.h"
#include "wait.h"

#include <QAccessible>
#include <QHBoxLayout>
#include <QLabel>
#include <QMenuBar>
#include <QPushButton>
#include <QSlider>
#include <QTest>

#include <gtest/gtest.h>

// A window with a button that opens a menu. The menu and its submenu note what they tell.
class KXSuperMenuTest : public testing::Test {
protected:
    KXSuperMenuTest()
    {
        window.resize(400, 300);
        button.setGeometry(150, 20, 100, 24);
        // The member is read at each click, so the button opens whichever menu the fixture holds
        // then.
        QObject::connect(&button, &QPushButton::clicked, &window, [this] { menu->show(&button); });
        note(*menu, "menu");
        note(*submenu, "submenu");
        add(*menu, "one");
        add(*menu, "two");
        add(*submenu, "inner");
        add(*menu, "more")->setSubmenu(submenu);
        window.show();
        processEventsUntil([this] { return window.windowHandle()->isExposed(); });
    }
    ~KXSuperMenuTest() override { menu->hide(); } // an open menu would outlive this fixture

    void note(KXSuperMenu& whose, const QString& name)
    {
        const auto noting = [this, name](const char* what) {
            return [this, text = name + " " + what] { told << text; };
        };
        whose.showCallback = noting("shown");
        whose.applyCallback = noting("applied");
        whose.closeCallback = noting("closed");
    }

    KXSuperMenuItem* add(KXSuperMenu& to, const QString& title)
    {
        auto* item = KXSuperMenuItem::itemWithTitle(title, [this](KXSuperMenuItem* chosen) {
            // The suffix tells a preview, which runs while the menu is open, from a final choice,
            // which runs once the menu is hidden.
            told << chosen->text() + (menu->isVisible() ? " while open" : "");
        });
        to.addItem(item);
        return item;
    }

    static QPoint placeOf(const KXSuperMenuItem* item)
    {
        // actionGeometry() wants a non-const action although it only looks up its place.
        return item->parentMenu()->actionGeometry(const_cast<KXSuperMenuItem*>(item)).center();
    }
    static void pointAt(KXSuperMenuItem* item) // a menu ignores the first little movement
    {
        KXSuperMenu* whose = item->parentMenu();
        // The pointer swings by one point between tries, so that each try is a real movement,
        // until the menu has taken the item as active.
        ASSERT_TRUE(processEventsUntil([=, step = 0]() mutable {
            QTest::mouseMove(whose, placeOf(item) + QPoint(step++ % 2, 0));
            return whose->activeAction() == item;
        }));
    }
    static void click(const KXSuperMenuItem* item)
    {
        QTest::mouseMove(item->parentMenu(), placeOf(item));
        QTest::mouseClick(item->parentMenu(), Qt::LeftButton, {}, placeOf(item));
    }
    void open()
    {
        QTest::mouseClick(&button, Qt::LeftButton);
        ASSERT_TRUE(menu->isVisible());
        ASSERT_TRUE(processEventsUntil([this] { return menu->windowHandle()->isExposed(); }));
    }
    void openSubmenu()
    {
        open();
        // Relies on the item with the submenu being the last one, so a test that adds further
        // items cannot use this helper.
        menu->setActiveAction(menu->itemArray().last());
        QTest::keyClick(menu.get(), Qt::Key_Right);
        ASSERT_TRUE(processEventsUntil([this] { return submenu->isVisible(); }));
    }

    QStringList told;
    QWidget window;
    QPushButton button{"Menu", &window};
    std::shared_ptr<KXSuperMenu> menu = KXSuperMenu::menu(), submenu = KXSuperMenu::menu();
};

TEST_F(KXSuperMenuTest, TellsInOrder)
{
    menu->menuNeedsUpdate = [this] { told << "update"; };
    menu->itemArray()[1]->validate = [this](auto*) {
        told << "validate";
        return true;
    };
    // The update comes before the validation, so items can still be changed before they are
    // judged, and both come before the menu is seen.
    const QStringList opened{"update", "validate", "menu shown", "submenu shown"};
    const struct {
        const char* what;
        std::function<void()> act;
        QStringList expected;
    } cases[] = {
        {"a click", [this] { click(submenu->itemArray()[0]); },
            {"inner", "submenu applied", "submenu closed", "menu closed"}},
        {"Return", [this] { QTest::keyClick(submenu.get(), Qt::Key_Return); },
            {"inner", "submenu applied", "submenu closed", "menu closed"}},
        {"code", [this] { submenu->choose(submenu->itemArray()[0]); },
            {"inner", "submenu applied", "submenu closed", "menu closed"}},
        {"a press outside",
            [this] {
                // The point is far outside, yet the event is sent to the submenu, as an open popup
                // receives the presses made elsewhere.
                QTest::mouseClick(submenu.get(), Qt::LeftButton, {}, {-50, -400});
            },
            {"submenu closed", "menu closed"}},
        {"hiding the menu", [this] { menu->hide(); }, {"submenu closed", "menu closed"}},
        {"hiding all", [this] { submenu->hideAll(); }, {"submenu closed", "menu closed"}},
        {"Escape",
            [this] {
                // Each Escape closes one level, so the submenu needs the first and the menu the
                // second.
                QTest::keyClick(submenu.get(), Qt::Key_Escape);
                QTest::keyClick(menu.get(), Qt::Key_Escape);
            },
            {"submenu closed", "menu closed"}},
    };
    for (const auto& [what, act, expected] : cases) {
        told.clear();
        openSubmenu();
        act();
        // The same two menus are opened again for each case, so this also checks that closing
        // leaves nothing behind that alters the next opening.
        EXPECT_EQ(told, opened + expected) << what;
        EXPECT_FALSE(menu->isVisible()) << what;
    }
}

TEST_F(KXSuperMenuTest, ServesTheMenuBar)
{
    QMenuBar bar(&window);
    // Here the menu bar opens the menu, without the fixture's button or show(), and the callbacks
    // must still come in the same order.
    QAction* title = bar.addMenu(menu.get());
    title->setText("Layer");
    bar.resize(bar.sizeHint());
    bar.show();
    QTest::mouseClick(&bar, Qt::LeftButton, {}, bar.actionGeometry(title).center());
    ASSERT_TRUE(menu->isVisible());
    click(menu->itemArray()[1]);
    EXPECT_EQ(told, QStringList({"menu shown", "two", "menu applied", "menu closed"}));
    EXPECT_EQ(bar.activeAction(), nullptr);
}

TEST_F(KXSuperMenuTest, PreviewsWhatStaysHighlighted)
{
    KXSuperMenuItem* one = menu->itemArray()[0];
    KXSuperMenuItem* two = menu->itemArray()[1];
    two->highlightAction = [this](auto*) { told << "two previewed"; };
    menu->settings.applyOnMouseOver = true;
    open();
    told.clear();

    KXTestClock clock;
    // Points at the item, lets the time pass, then returns what was told and empties the list for
    // the next step.
    const auto staysAt = [&](KXSuperMenuItem* item, double seconds) {
        pointAt(item);
        clock.advance(seconds);
        return std::exchange(told, {});
    };
    // The delay lies between 0.09 and 0.11 seconds: the shorter stay tells nothing, the longer one
    // previews.
    EXPECT_EQ(staysAt(one, 0.09), QStringList()) << "sweeps over it";
    pointAt(one);
    menu->setActiveAction(nullptr); // the pointer leaves the menu
    clock.advance(0.2);
    EXPECT_EQ(std::exchange(told, {}), QStringList()) << "leaves it too soon";
    // An item with a highlightAction previews through that; one without it, like the first, runs
    // its ordinary action while the menu stays open.
    EXPECT_EQ(staysAt(two, 0.11), QStringList("two previewed"));
    QTest::mouseMove(menu.get(), {-5, -5});
    EXPECT_EQ(staysAt(two, 0.11), QStringList()) << "comes back to the same";
    EXPECT_EQ(staysAt(one, 0.11), QStringList("one while open"));
    EXPECT_EQ(staysAt(two, 0.05), QStringList());
    // The click comes 0.05 seconds into the wait. The second that follows would let a pending
    // preview run, and none may.
    click(two);
    clock.advance(1);
    EXPECT_EQ(told, QStringList({"two", "menu applied", "menu closed"})) << "drops what waits";
}

TEST_F(KXSuperMenuTest, StaysOpenAfterSomeClicks)
{
    add(*menu, "heading")->action = {};
    add(*menu, "disabled")->validate = [](auto*) { return false; };
    KXSuperMenuItem* toggle = add(*menu, "toggle");
    toggle->multiClickable = true;
    // The action sets the check mark itself. It reads the old state first, so the menu must not
    // have switched it beforehand, or the first line would be "was on".
    toggle->action = [this](KXSuperMenuItem* item) {
        told << (item->isChecked() ? "was on" : "was off");
        item->setChecked(!item->isChecked());
    };
    auto* slider = new QSlider(Qt::Horizontal);
    menu->itemArray()[1]->makeView = [slider] { return slider; }; // after it was added
    menu->itemArray()[1]->action = {};
    open();
    told.clear();

    // Skips the three items of the fixture. The heading has no action and the disabled item is
    // refused, so only the toggle tells something, and it stays active for the Return that
    // follows.
    for (KXSuperMenuItem* item : menu->itemArray().mid(3))
        click(item);
    QTest::keyClick(menu.get(), Qt::Key_Return);
    EXPECT_EQ(told, QStringList({"was off", "was on"}));

    QTest::mousePress(slider, Qt::LeftButton, {}, {3, slider->height() / 2});
    // The pointer goes far below the menu while the slider is held. The slider has to keep the
    // drag, and the release out there must not close the menu.
    QTest::mouseMove(slider, {slider->width() / 2, 500});
    QTest::mouseRelease(slider, Qt::LeftButton, {}, {slider->width() / 2, 500});
    EXPECT_GT(slider->value(), 0);
    // Focus on the slider would take the keys away from the menu.
    EXPECT_FALSE(slider->hasFocus());
    EXPECT_TRUE(menu->isVisible());
}

TEST_F(KXSuperMenuTest, ChoosesThroughTheViewOfARow)
{
    KXSuperMenuItem* item = menu->itemArray()[0];
    item->itemEntered = [this](bool isEntered) { told << (isEntered ? "entered" : "left"); };
    item->makeView = [this] {
        auto* row = new QWidget;
        auto* columns = new QHBoxLayout(row);
        columns->addWidget(new QLabel("title"));
        auto* deleteButton = new QPushButton("Delete");
        QObject::connect(deleteButton, &QPushButton::clicked, [this] { told << "deleted"; });
        columns->addWidget(deleteButton);
        return row;
    };
    open();
    told.clear();

    pointAt(item);
    // The button keeps the click to itself, so the row is not chosen and the menu stays open. A
    // click on the label, which does nothing of its own, chooses the row.
    QTest::mouseClick(item->rowView()->findChild<QPushButton*>(), Qt::LeftButton);
    EXPECT_EQ(std::exchange(told, {}), QStringList({"entered", "deleted"}));
    QTest::mouseClick(item->rowView()->findChild<QLabel*>(), Qt::LeftButton);
    EXPECT_EQ(told, QStringList({"one", "menu applied", "left", "menu closed"}));
}

TEST_F(KXSuperMenuTest, LivesUntilItHasClosed)
{
    open();
    told.clear();
    // Gives up the fixture's hold on the open menu, which must then keep itself alive. The submenu
    // takes its place because the item's action and the fixture's destructor still call through
    // this member.
    const std::weak_ptr<KXSuperMenu> dropped = std::exchange(menu, submenu);
    EXPECT_FALSE(dropped.expired());
    dropped.lock()->choose(dropped.lock()->itemArray()[0]);
    EXPECT_EQ(told, QStringList({"one", "menu applied", "menu closed"}));
    // The menu may let go of itself only after the call that closed it, so events are processed
    // until it is gone.
    EXPECT_TRUE(processEventsUntil([&] { return dropped.expired(); }));
}

TEST_F(KXSuperMenuTest, AnActionShowsItAgain)
{
    menu->itemArray()[0]->action = [this](auto*) { menu->show(&button); };
    open();
    menu->choose(menu->itemArray()[0]);
    // The action asks for the menu while it is still being closed. The new showing has to wait for
    // "menu closed", as the order below demands, so it may come only with later events.
    EXPECT_TRUE(processEventsUntil([this] { return menu->isVisible(); }));
    menu->hide();
    EXPECT_EQ(told,
        QStringList({"menu shown", "menu applied", "menu closed", "menu shown", "menu closed"}));
}

TEST_F(KXSuperMenuTest, ClosesWithItsWindow)
{
    open();
    window.close();
    EXPECT_EQ(told, QStringList({"menu shown", "menu closed"}));
}

TEST_F(KXSuperMenuTest, StandsAtItsSender)
{
    const QRect screen = window.screen()->availableGeometry();
    // Taken from the closed menu, whose size hint lacks the 8 points that are added here.
    const QSize size = menu->sizeHint() + QSize(0, 8); // with the margins of an open one
    const struct {
        const char* what;
        KXSuperMenuSettings settings;
        int windowY;
        QPoint expected; // from the sender's top left corner
    } cases[] = {
        {"centered below", {}, 100, {50 - size.width() / 2, 24}},
        {"left edges together", {.senderPosition = 1}, 100, {0, 24}},
        {"right edges together", {.senderPosition = 2}, 100, {100 - size.width(), 24}},
        {"above", {.arrowDirection = 16}, 300, {50 - size.width() / 2, -size.height()}},
        {"above without room below", {}, screen.height() - 60,
            {50 - size.width() / 2, -size.height()}},
        {"moved", {.senderPosition = 1, .popoverOffset = {10, 3}}, 100, {10, 27}},
        {"never off the middle", {.senderPosition = 1, .popoverOffset = {300, 0}}, 100, {50, 24}},
    };
    // The sender is 100 wide and 24 high, so 24 is just below it and a negative height just above.
    // An offset of {10, 3} turns {0, 24} into {10, 27}. An offset of 300 is held at 50, so the
    // left edge gets no further than the sender's middle.
    for (const auto& [what, settings, windowY, expected] : cases) {
        window.move(300, windowY);
        // The platform may move the window later, and the sender's place on the screen is right
        // only after that.
        processEventsUntil([&] { return window.y() == windowY; });
        menu->settings = settings;
        menu->show(&button);
        EXPECT_EQ(menu->pos() - button.mapToGlobal(QPoint()), expected) << what;
        menu->hide();
    }
}

TEST_F(KXSuperMenuTest, CanBeReadAloud)
{
    KXSuperMenuItem* one = menu->itemArray()[0];
    // Qt menus read a single & as the mark of a shortcut letter, so the title has to come back
    // with it intact, both as the spoken name and as the item's text.
    one->setText("Dodge & Burn");
    one->keyEquivalent = {'s', KXUnicodeValues::Control};
    one->setChecked(true);
    auto* slider = new QSlider;
    menu->itemArray()[1]->makeView = [slider] { return slider; };
    open();

    QAccessibleInterface* reader = QAccessible::queryAccessibleInterface(menu.get());
    QAccessibleInterface* first = reader->child(0);
    EXPECT_EQ(first->text(QAccessible::Name), "Dodge & Burn");
    EXPECT_EQ(first->text(QAccessible::Accelerator), "Ctrl+S");
    EXPECT_TRUE(first->state().checked);
    // Both the rectangle and childAt() use screen coordinates, so the middle of an item must lead
    // back to that item.
    EXPECT_EQ(reader->childAt(first->rect().center().x(), first->rect().center().y()), first);
    // A row with a view of its own is read as that view, so that the slider can be worked as a
    // slider.
    EXPECT_EQ(reader->child(1)->object(), slider);
    EXPECT_EQ(reader->child(2)->child(0)->object(), submenu.get());

    // Pressing through the accessibility interface must take the same path as a click, with the
    // action, the callbacks and the closing.
    first->actionInterface()->doAction(QAccessibleActionInterface::pressAction());
    EXPECT_EQ(told, QStringList({"menu shown", "Dodge & Burn", "menu applied", "menu closed"}));
}
