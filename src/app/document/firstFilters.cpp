#include "document/firstFilters.h"

#include "document/RWCommon.h"
#include "looks/KXWorkspaceService.h"
#include "processor/KXImageProcessor.h"

void giveFirstFilters(const std::shared_ptr<KXImageProcessor>& picture,
    const KXHDRSettings& settings, int photographs)
{
    KXWorkspaceService::resetToDefaultWorkspace(*picture->activeLayer());
    picture->initialLayer()->developLayer();
    if (photographs < 2) // exposures have lost their fringes before they were merged
        RWCommon::setRemoveChromaticAberrationEnabled(
            settings.chromaticAbberationReduction, picture->initialLayer());
    picture->initialLayer()->keepOpenedLens();
}
