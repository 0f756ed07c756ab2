#include "document/turning.h"

#include "document/KXDocument.h"
#include "hosts/KXSPluginModeManager.h"
#include "tables/KXMode.h"

bool canTurnPicture(KXDocument& document)
{
    return document.appState()->isCurrentMode({KXModeBrush, KXModeHand, KXModeCrop})
        && !KXSPluginModeManager::sharedManager().needsSameSize();
}
