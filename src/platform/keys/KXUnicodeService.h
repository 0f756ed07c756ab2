#pragma once

#include <QKeyEvent>

inline constexpr char16_t firstFunctionKey = 0xf704; // F1 as a character; the others follow

// A key as the tables of commands name it: a character and the modifiers held with it.
struct KXUnicodeValues {
    enum Mask : quint64 {
        Shift = 0x20000,
        Meta = 0x40000,
        Alt = 0x80000,
        Control = 0x100000,
        Function = 0x800000, // arrows and F keys carry this mark by themselves
    };

    char16_t character = 0; // 0 for keys that no command uses
    quint64 mask = 0;

    bool operator==(const KXUnicodeValues&) const = default;
};

KXUnicodeValues unicodeValuesForEvent(const QKeyEvent* event);
