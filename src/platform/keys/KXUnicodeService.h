#pragma once

#include <QKeyEvent>

inline constexpr char16_t firstFunctionKey = 0xf704; // F1 as a character; the others follow

// A key as the tables of commands name it: a character and the modifiers held with it.
struct KXUnicodeValues {
    char16_t character = 0; // 0 for keys that no command uses
    quint64 mask = 0;

    bool operator==(const KXUnicodeValues&) const = default;
};

KXUnicodeValues unicodeValuesForEvent(const QKeyEvent* event);
