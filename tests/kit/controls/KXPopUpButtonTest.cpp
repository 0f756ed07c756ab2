#include "controls/KXPopUpButton.h"

#include "wait.h"

#include <QAccessible>
#include <QTest>

#include <gtest/gtest.h>

static std::shared_ptr<KXSuperMenu> menuOf(const QList<std::pair<QString, int>>& titlesAndTags)
{
    auto menu = KXSuperMenu::menu();
    for (const auto& [title, tag] : titlesAndTags) {
        auto* item = KXSuperMenuItem::itemWithTitle(title);
        item->tag = tag;
        menu->addItem(item);
    }
    return menu;
}

static QStringList marked(const KXSuperMenu& menu)
{
    QStringList titles;
    for (const KXSuperMenuItem* item : menu.itemArray()) {
        if (item->isChecked())
            titles << item->text();
    }
    return titles;
}

TEST(KXPopUpButton, ShowsTheSelectedItem)
{
    KXPopUpButton button;
    EXPECT_EQ(button.selectedTag(), 0);
    button.setPopUpMenu(menuOf({{"One", 1}, {"A much longer title", 2}, {"Zero", 0}}));
    EXPECT_EQ(button.text(), "One");
    const QSize size = button.sizeHint();

    button.selectItemWithTag(2);
    button.selectItemWithTag(7); // no such item
    EXPECT_EQ(button.text(), "A much longer title");
    EXPECT_EQ(marked(*button.popUpMenu()), QStringList("A much longer title"));
    EXPECT_EQ(button.sizeHint(), size);
    EXPECT_EQ(QAccessible::queryAccessibleInterface(&button)->text(QAccessible::Value),
        "A much longer title");

    button.setPopUpMenu(menuOf({{"Eins", 1}, {"Zwei", 2}}));
    EXPECT_EQ(button.text(), "Zwei") << "keeps the tag";
    button.setPopUpMenu(menuOf({}));
    EXPECT_EQ(button.text(), "Zwei");
    EXPECT_EQ(button.sizeHint(), QSize(10, 0));
}

TEST(KXPopUpButton, TellsOnlyChoices)
{
    QWidget window;
    KXPopUpButton button(&window);
    button.setPopUpMenu(menuOf({{"One", 1}, {"Two", 2}, {"Three", 3}}));
    button.setGeometry(20, 100, 120, 24);
    window.show();
    processEventsUntil([&] { return window.windowHandle()->isExposed(); });
    QList<int> told;
    QObject::connect(&button, &KXPopUpButton::clicked, [&] { told << button.selectedTag(); });
    KXSuperMenu& menu = *button.popUpMenu();

    QTest::mouseClick(&button, Qt::LeftButton);
    EXPECT_TRUE(menu.isVisible());
    EXPECT_TRUE(button.isDown());
    QTest::keyClick(&menu, Qt::Key_Escape);
    EXPECT_FALSE(button.isDown());
    EXPECT_EQ(told, QList<int>());

    QTest::keyClick(&button, Qt::Key_Space); // on the selected item
    QTest::keyClick(&menu, Qt::Key_Down);
    QTest::keyClick(&menu, Qt::Key_Return);
    EXPECT_EQ(told, QList<int>({2}));

    QTest::mouseClick(&button, Qt::LeftButton);
    const QPoint row = menu.mapToGlobal(menu.actionGeometry(menu.itemArray()[1]).center());
    EXPECT_EQ(row.y(), button.mapToGlobal(button.rect().center()).y()) << "lies over the button";
    menu.hide();

    button.setEnabled(false);
    QTest::mouseClick(&button, Qt::LeftButton);
    EXPECT_FALSE(menu.isVisible());
}

TEST(KXPopUpButton, MayEndWhileItsMenuIsOpen)
{
    QWidget window;
    auto* button = new KXPopUpButton(&window);
    const auto menu = menuOf({{"One", 1}, {"Two", 2}});
    button->setPopUpMenu(menu);
    window.show();
    button->openMenu();
    delete button;
    EXPECT_FALSE(menu->isVisible());
    menu->choose(menu->itemArray()[1]);
}
