#include "commands/KXUIConst.h"

#include "commands/commands.h"
#include "document/KXMode.h"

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

#define NAMED(mode) mode, #mode

QMap<quint64, QString> KXUIConst::modeDict()
{
    return {
        {NAMED(KXModeUnknown)},
        {NAMED(KXModeBrush)},
        {NAMED(KXModeHand)},
        {NAMED(KXModeClone)},
        {NAMED(KXModeTransform)},
        {NAMED(KXModeErase)},
        {NAMED(KXModeDenoise)},
        {NAMED(KXModeCrop)},
        {NAMED(KXModeGradient)},
        {NAMED(KXModeRadial)},
        {NAMED(KXModeOnboarding)},
        {NAMED(KXModeLoad)},
        {NAMED(KXModeHDRMerge)},
        {NAMED(KXModeDocumentSwitch)},
        {NAMED(KXModeTransit)},
        {NAMED(KXModeVingette)},
        {NAMED(KXModeBiColor)},
        {NAMED(KXModeDodgeBurn)},
        {NAMED(KXModeAdjGradient)},
        {NAMED(KXModePipette)},
        {NAMED(KXModeFilterLensCorrection)},
        {NAMED(KXModeFilterTransform)},
        {NAMED(KXModeSunLightRays)},
    };
}
