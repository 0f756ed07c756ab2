#include "commands/localKeys.h"

#include <QLocale>

namespace {

struct KeyPair {
    char16_t english, local;
    bool withControl;
};

// Ctrl and "+" enlarges the picture.
constexpr KeyPair germanKeys[] = {
    {';', u'ö', false},
    {'[', u'ü', false},
    {']', '+', false},
    {'[', ',', true},
    {']', '.', true},
};

KXUnicodeValues translated(
    const KXUnicodeValues& key, char16_t KeyPair::*from, char16_t KeyPair::*to)
{
    if (QLocale().language() != QLocale::German)
        return key;
    for (const KeyPair& pair : germanKeys) {
        if (pair.*from == key.character
            && pair.withControl == bool(key.mask & KXUnicodeValues::Control))
            return {pair.*to, key.mask};
    }
    return key;
}

} // namespace

KXUnicodeValues localKey(const KXUnicodeValues& key)
{
    return translated(key, &KeyPair::english, &KeyPair::local);
}

KXUnicodeValues commandKey(const KXUnicodeValues& pressedKey)
{
    return translated(pressedKey, &KeyPair::local, &KeyPair::english);
}
