#include "tables/modes.h"

#include <algorithm>

#define NAMED(mode) mode, #mode

const std::vector<ModeKind>& modeKinds()
{
    using enum ModeFamily;
    static const std::vector<ModeKind> kinds{
        {NAMED(KXModeUnknown), Waiting},
        {NAMED(KXModeOnboarding), Waiting},
        {NAMED(KXModeLoad), Waiting},
        {NAMED(KXModeHDRMerge), Waiting},
        {NAMED(KXModeDocumentSwitch), Waiting},
        {NAMED(KXModeTransit), Waiting},

        {NAMED(KXModeHand), Hand},
        {NAMED(KXModeBrush), Mask},
        {NAMED(KXModeGradient), Mask},
        {NAMED(KXModeRadial), Mask},

        {NAMED(KXModeClone), Tool},
        {NAMED(KXModeErase), Tool},
        {NAMED(KXModeTransform), Tool},
        {NAMED(KXModeDenoise), Tool},
        {NAMED(KXModeCrop), Tool},

        {NAMED(KXModeVingette), Effect},
        {NAMED(KXModeBiColor), Effect},
        {NAMED(KXModeDodgeBurn), Effect},
        {NAMED(KXModeAdjGradient), Effect},
        {NAMED(KXModePipette), Effect},
        {NAMED(KXModeSunLightRays), Effect},

        {NAMED(KXModeFilterLensCorrection), Lens},
        {NAMED(KXModeFilterTransform), Lens},
    };
    return kinds;
}

bool belongsTo(quint64 mode, ModeFamilies families)
{
    const auto found = std::ranges::find(modeKinds(), mode, &ModeKind::mode);
    return found != modeKinds().end() && families.testFlag(found->family);
}
