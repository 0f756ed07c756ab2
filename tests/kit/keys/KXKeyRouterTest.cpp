#include "keys/KXKeyRouter.h"
#include "keys/menuKeys.h"
#include "menus/KXSuperMenu.h"
#include "sheets/KXSheet.h"
#include "sliders/KXSSliderView.h"

#include <QLineEdit>
#include <QMainWindow>
#include <QMenuBar>
#include <QPushButton>
#include <QTest>

#include <gtest/gtest.h>

namespace {

// A main window with a text field and a slider; calls holds what the router told.
class KXKeyRouterTest : public testing::Test {
protected:
    void SetUp() override
    {
        window.resize(300, 200);
        router.addHandler([this](const KXUnicodeValues& key) {
            calls << QString("window ") + QChar(key.character);
            return key.character == 'f';
        });
        router.addHandler([this](const KXUnicodeValues& key) {
            calls << QString("service ") + QChar(key.character);
            return true;
        });
        window.show();
        window.activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    }
    QStringList press(Qt::Key key, Qt::KeyboardModifiers modifiers = {})
    {
        calls.clear();
        QTest::keyClick(window.windowHandle(), key, modifiers);
        return calls;
    }

    QMainWindow window;
    QLineEdit field{&window};
    KXKeyRouter router{&window};
    QStringList calls;
};

} // namespace

TEST_F(KXKeyRouterTest, AsksTheHandlersInOrder)
{
    EXPECT_EQ(press(Qt::Key_F), QStringList({"window f"})) << "Nobody clicked the text field";
    EXPECT_EQ(press(Qt::Key_B), QStringList({"window b", "service b"}));
    EXPECT_EQ(press(Qt::Key_Shift), QStringList());
}

TEST_F(KXKeyRouterTest, EditedTextKeepsItsKeys)
{
    const struct {
        const char* what;
        Qt::Key key;
        Qt::KeyboardModifiers modifiers;
        const char* text;
        QStringList calls;
    } cases[] = {
        {"a letter", Qt::Key_B, {}, "b", {}},
        {"a capital letter", Qt::Key_B, Qt::ShiftModifier, "bb", {}},
        {"Tab", Qt::Key_Tab, {}, "bb", {}},
        {"undo", Qt::Key_Z, Qt::ControlModifier, "", {}},
        {"a command", Qt::Key_B, Qt::ControlModifier, "", {"window b", "service b"}},
    };
    for (const auto& [what, key, modifiers, text, expected] : cases) {
        field.setFocus();
        EXPECT_EQ(press(key, modifiers), expected) << what;
        EXPECT_EQ(field.text(), text) << what;
    }

    field.setReadOnly(true);
    EXPECT_EQ(press(Qt::Key_F), QStringList({"window f"})) << "A text that is only read";
}

TEST_F(KXKeyRouterTest, SlidersKeepTheKeysThatMoveThem)
{
    auto* slider = new KXSSliderView(&window);
    slider->show();
    slider->setFocus();
    EXPECT_EQ(press(Qt::Key_Right), QStringList());
    EXPECT_EQ(press(Qt::Key_Up, Qt::ShiftModifier), QStringList());
    EXPECT_EQ(slider->value(), 11);
    EXPECT_EQ(press(Qt::Key_F), QStringList({"window f"}));
}

TEST_F(KXKeyRouterTest, TheKeyboardLeadsOnWhereItHasLed)
{
    QPushButton first(&window), second(&window);
    first.show();
    second.show();
    for (const bool hasLed : {false, true}) {
        first.setFocus();
        window.setAttribute(Qt::WA_KeyboardFocusChange, hasLed);
        EXPECT_FALSE(press(Qt::Key_Up, Qt::ShiftModifier).isEmpty()) << "chooses a layer";
        EXPECT_EQ(press(Qt::Key_Tab).isEmpty(), hasLed);
        EXPECT_EQ(second.hasFocus(), hasLed);
    }
}

TEST_F(KXKeyRouterTest, MenusAndSheetsKeepAllKeys)
{
    QMenu* menu = window.menuBar()->addMenu("&File");
    menu->addAction("Open");
    EXPECT_EQ(press(Qt::Key_F, Qt::AltModifier), QStringList());
    EXPECT_TRUE(menu->isVisible());
    EXPECT_EQ(press(Qt::Key_F), QStringList());
    menu->close();

    auto* sheet = new KXSheet(&window, new QLineEdit);
    sheet->begin();
    EXPECT_EQ(press(Qt::Key_F, Qt::ControlModifier), QStringList());
    sheet->end();
    EXPECT_EQ(press(Qt::Key_F), QStringList({"window f"}));
}

TEST_F(KXKeyRouterTest, TellsWhenKeysAreReleased)
{
    router.keyUp
        = [this](const KXUnicodeValues& key) { calls << QString("up ") + QChar(key.character); };
    router.optionKeyDidChange = [this](bool isPressed) { calls << (isPressed ? "Alt" : "no Alt"); };
    EXPECT_EQ(press(Qt::Key_F), QStringList({"window f", "up f"}));

    QTest::keyPress(window.windowHandle(), Qt::Key_Alt);
    EXPECT_TRUE(router.isOptionKeyPressed());
    QTest::keyPress(window.windowHandle(), Qt::Key_F);
    QTest::keyClick(window.windowHandle(), Qt::Key_Shift);
    calls.clear();
    QWidget other;
    other.show();
    other.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&other));
    EXPECT_EQ(calls, QStringList({"no Alt", "up f"})) << "Their releases go to the other window";
}

TEST_F(KXKeyRouterTest, TakesControlInPlaceOfAlt)
{
    using enum QEvent::Type;
    const struct {
        QEvent::Type type;
        Qt::Key key;
        Qt::KeyboardModifiers heldBefore;
        bool isPressed;
    } cases[] = {
        {KeyPress, Qt::Key_Control, {}, true},
        {KeyPress, Qt::Key_Alt, Qt::ControlModifier, true},
        {KeyRelease, Qt::Key_Control, Qt::ControlModifier | Qt::AltModifier, true},
        {KeyRelease, Qt::Key_Alt, Qt::AltModifier, false},
    };
    for (const auto& [type, key, heldBefore, isPressed] : cases) {
        QKeyEvent event(type, key, heldBefore);
        QCoreApplication::sendEvent(window.windowHandle(), &event);
        EXPECT_EQ(router.isOptionKeyPressed(), isPressed) << type << ' ' << key;
    }
}

TEST_F(KXKeyRouterTest, MenuItemsArePerformedByTheirKeys)
{
    const auto menu = KXSuperMenu::menu();
    const auto add
        = [&](char16_t key, const char* name, std::function<bool(KXSuperMenuItem*)> validate) {
              auto* item = KXSuperMenuItem::itemWithTitle(
                  name, [=, this](KXSuperMenuItem*) { calls << name; });
              item->keyEquivalent = {key, KXUnicodeValues::Control};
              item->validate = std::move(validate);
              menu->addItem(item);
          };
    add('s', "Save", [](KXSuperMenuItem*) { return true; });
    add('u', "Update", [](KXSuperMenuItem*) { return false; });
    add('h', "Hidden", [](KXSuperMenuItem* item) {
        item->setVisible(false);
        return true;
    });
    add('r', "Removed", {});
    menu->menuNeedsUpdate = [&] { menu->removeItem(menu->itemWithTag(9)); };
    menu->itemArray().last()->tag = 9;
    window.menuBar()->addMenu(menu.get());

    const auto perform = [&](char16_t key) {
        calls.clear();
        const bool isDone = performKeyEquivalent(window.menuBar(), {key, KXUnicodeValues::Control});
        return calls << (isDone ? "done" : "free");
    };
    EXPECT_EQ(perform('r'), QStringList({"free"})) << "The menu would not show it";
    EXPECT_EQ(perform('s'), QStringList({"Save", "done"}));
    EXPECT_EQ(perform('u'), QStringList({"done"})) << "A disabled item keeps its key";
    EXPECT_EQ(perform('h'), QStringList({"free"}));
    EXPECT_EQ(perform('x'), QStringList({"free"}));
}
