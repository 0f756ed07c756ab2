#include "document/firstFilters.h"

#include "document/RWCommon.h"
#include "looks/KXWorkspaceService.h"
#include "processor/KXImageProcessor.h"

// Exposures lose their colored fringes before they are merged, a single photograph by its filters.
void giveFirstFilters(const std::shared_ptr<KXImageProcessor>& picture,
    const KXHDRSettings& settings, int photographs)
{
    KXWorkspaceService::resetToDefaultWorkspace(*picture->activeLayer());
    if (photographs < 2)
        RWCommon::setRemoveChromaticAberrationEnabled(
            settings.chromaticAbberationReduction, picture->initialLayer());
}
