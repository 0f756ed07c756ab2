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

// Letters of Greek, Russian or Arabic stand in no command. Those have the keys of an English
// keyboard then, as the shortcuts of Qt.
static char16_t characterOnEnglishKeyboard(quint32 scanCode)
{
    static constexpr quint32 firstKey = 24;
    static constexpr char keys[] = "qwertyuiop[]\0\0asdfghjkl;'`\0\\zxcvbnm,./";
    const quint32 place = scanCode - firstKey; // a smaller code gets very large
    return place < sizeof keys ? char16_t(keys[place]) : 0;
}

static char16_t characterOf(const QKeyEvent& event)
{
    const char16_t character = characterOfKey(event.key());
    const bool isLatin = character < 0x370 || character >= firstFunctionKey;
    const char16_t english = isLatin ? 0 : characterOnEnglishKeyboard(event.nativeScanCode());
    return english ? english : character;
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
    return {characterOf(*event), mask};
}
