#pragma once

#include "tables/KXUIMark.h"

#include <QMap>
#include <QString>

// The names of commands and modes and the keys of commands, as tables to look things up in.
class KXUIConst {
public:
    static QMap<KXUIMark, QString> uiIdDict();
    static QMap<char16_t, QMap<quint64, KXUIMark>> hotKeyDict(); // by character, then by modifiers
    static QMap<quint64, QString> modeDict();
};
