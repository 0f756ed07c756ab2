#include "keys/KXUnicodeService.h"

static bool isFunctionKey(int key) { return key >= Qt::Key_F1 && key <= Qt::Key_F35; }

static bool isArrow(int key) { return key >= Qt::Key_Left && key <= Qt::Key_Down; }

static char16_t characterOfKey(int key)
{
    static const std::map<int, char16_t> characters{{Qt::Key_Enter, 3}, {Qt::Key_Tab, 9},
        {Qt::Key_Backtab, 9}, {Qt::Key_Return, 13}, {Qt::Key_Escape, 27}, {Qt::Key_Left, 28},
        {Qt::Key_Right, 29}, {Qt::Key_Up, 30}, {Qt::Key_Down, 31}, {Qt::Key_Backspace, 127},
        {Qt::Key_Delete, 127}};
    if (const auto found = characters.find(key); found != characters.end())
        return found->second;
    if (isFunctionKey(key))
        return char16_t(firstFunctionKey + key - Qt::Key_F1);
    // Keys without a sign lie above all characters.
    return key > 0xffff ? 0 : QChar(char16_t(key)).toLower().unicode();
}

KXUnicodeValues unicodeValuesForEvent(const QKeyEvent* event)
{
    using Mask = KXUnicodeValues::Mask;
    quint64 mask = 0;
    if (isFunctionKey(event->key()) || isArrow(event->key()))
        mask |= Mask::Function;
    if (event->modifiers() & Qt::ShiftModifier)
        mask |= Mask::Shift;
    if (event->modifiers() & Qt::MetaModifier)
        mask |= Mask::Meta;
    if (event->modifiers() & Qt::AltModifier)
        mask |= Mask::Alt;
    if (event->modifiers() & Qt::ControlModifier)
        mask |= Mask::Control;
    // The text is no help: with Ctrl held it is a control character.
    return {characterOfKey(event->key()), mask};
}
