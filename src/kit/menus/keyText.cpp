/*
 * Spells out a character and its modifier mask for display, with the modifiers in a fixed order
 * whatever way the mask was put together.
 */
#include "menus/keyText.h"

static QString nameOfCharacter(char16_t character)
{
    static const std::map<char16_t, QString> names{{3, "Enter"}, {9, "Tab"}, {13, "Return"},
        {27, "Esc"}, {28, "←"}, {29, "→"}, {30, "↑"}, {31, "↓"}, {' ', "Space"}, {127, "Del"}};
    // The codes of F1 to F35 follow each other, so firstFunctionKey + 4 reads "F5". Without this
    // branch they would come out as bare characters.
    if (character >= firstFunctionKey && character < firstFunctionKey + 35)
        return QString("F%1").arg(character - firstFunctionKey + 1);
    const auto found = names.find(character);
    return found == names.end() ? QString(QChar(character).toUpper()) : found->second;
}

QString textOfKey(const KXUnicodeValues& key)
{
    if (key.character == 0)
        return {};
    QStringList parts;
    if (key.mask & KXUnicodeValues::Meta)
        parts << "Meta";
    if (key.mask & KXUnicodeValues::Control)
        parts << "Ctrl";
    if (key.mask & KXUnicodeValues::Alt)
        parts << "Alt";
    if (key.mask & KXUnicodeValues::Shift)
        parts << "Shift";
    return (parts << nameOfCharacter(key.character)).join('+');
}
