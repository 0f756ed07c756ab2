#include "keys/KXUnicodeService.h"

TEST(KXUnicodeService, NamesKeys)
{
    using enum KXUnicodeValues::Mask;
    const struct {
        const char* what;
        Qt::Key key;
        Qt::KeyboardModifiers modifiers;
        const char* text;
        KXUnicodeValues expected;
    } cases[] = {
        {"letter", Qt::Key_B, Qt::NoModifier, "b", {'b', 0}},
        {"capital letter", Qt::Key_B, Qt::ShiftModifier, "B", {'b', Shift}},
        {"Ctrl+letter", Qt::Key_Z, Qt::ControlModifier, "\x1a", {'z', Control}},
        {"Ctrl+Shift+letter", Qt::Key_Z, Qt::ControlModifier | Qt::ShiftModifier, "\x1a",
            {'z', Control | Shift}},
        {"sign typed with Shift", Qt::Key_BraceRight, Qt::ShiftModifier, "}", {'}', Shift}},
        {"Alt and Meta", Qt::Key_1, Qt::AltModifier | Qt::MetaModifier, "1", {'1', Alt | Meta}},
        {"sign on the keypad", Qt::Key_Plus, Qt::KeypadModifier, "+", {'+', 0}},
        {"Enter on the keypad", Qt::Key_Enter, Qt::KeypadModifier, "\r", {3, 0}},
        {"Return", Qt::Key_Return, Qt::NoModifier, "\r", {13, 0}},
        {"Tab", Qt::Key_Tab, Qt::NoModifier, "\t", {9, 0}},
        {"Shift+Tab", Qt::Key_Backtab, Qt::ShiftModifier, "", {9, Shift}},
        {"Escape", Qt::Key_Escape, Qt::NoModifier, "\x1b", {27, 0}},
        {"Backspace", Qt::Key_Backspace, Qt::NoModifier, "\b", {127, 0}},
        {"Delete", Qt::Key_Delete, Qt::ControlModifier, "\x7f", {127, Control}},
        {"left", Qt::Key_Left, Qt::NoModifier, "", {28, Function}},
        {"right", Qt::Key_Right, Qt::NoModifier, "", {29, Function}},
        {"up", Qt::Key_Up, Qt::ShiftModifier, "", {30, Function | Shift}},
        {"down on the keypad", Qt::Key_Down, Qt::KeypadModifier, "", {31, Function}},
        {"function key", Qt::Key_F5, Qt::NoModifier, "",
            {char16_t(firstFunctionKey + 4), Function}},
        {"modifier alone", Qt::Key_Control, Qt::NoModifier, "", {0, Control}},
    };
    for (const auto& [what, key, modifiers, text, expected] : cases) {
        const QKeyEvent event(QEvent::KeyPress, key, modifiers, text);
        EXPECT_EQ(unicodeValuesForEvent(&event), expected) << what;
    }
}

TEST(KXUnicodeService, FindsCommandsOnARussianKeyboard)
{
    const QKeyEvent event(QEvent::KeyPress, 0x0421, Qt::NoModifier, 54, 0, 0, "\u0441");
    EXPECT_EQ(unicodeValuesForEvent(&event), (KXUnicodeValues{'c', 0}));
}
