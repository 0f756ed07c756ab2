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
    quint64 mask = isFunctionKey(event->key()) || isArrow(event->key()) ? 0x800000 : 0;
    if (event->modifiers() & Qt::ShiftModifier)
        mask |= 0x20000;
    if (event->modifiers() & Qt::MetaModifier)
        mask |= 0x40000;
    if (event->modifiers() & Qt::AltModifier)
        mask |= 0x80000;
    if (event->modifiers() & Qt::ControlModifier)
        mask |= 0x100000;
    // The text is no help: with Ctrl held it is a control character.
    return {characterOfKey(event->key()), mask};
}
