#include "commands/KXUIConst.h"

#include "tables/commands.h"
#include "tables/modes.h"

QMap<KXUIMark, QString> KXUIConst::uiIdDict()
{
    QMap<KXUIMark, QString> identifiers;
    for (const Command& command : commands())
        identifiers[command.mark] = command.identifier;
    return identifiers;
}

QMap<char16_t, QMap<quint64, KXUIMark>> KXUIConst::hotKeyDict()
{
    QMap<char16_t, QMap<quint64, KXUIMark>> marks;
    for (const Command& command : commands()) {
        for (const auto& [character, mask] : command.keys)
            marks[character][mask] = command.mark;
    }
    return marks;
}

QMap<quint64, QString> KXUIConst::modeDict()
{
    QMap<quint64, QString> names;
    for (const ModeKind& kind : modeKinds())
        names[kind.mode] = kind.name;
    return names;
}
